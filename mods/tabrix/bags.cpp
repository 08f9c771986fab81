// Backpacks. What is in one stands in its own metadata, so it goes along wherever the bag goes.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

// The content inventory has room for the largest bag, 4 columns by 4 rows; in smaller bags
// has_slot refuses the slots beyond their size.
constexpr int kContentSlots = 16, kColumns = 4;
constexpr const char* kContent = "content";

// Gives nothing for a bag that is empty or whose data is no table, so it also tells whether a bag
// holds anything.
std::optional<Value> content_of(const ItemStack& bag) {
  auto content = deserialize(bag.meta().get(kContent));
  return content && content->table() ? content : std::nullopt;
}

// The list has 16 stacks whatever the size of the bag. Stored slots count from 1 and the vector
// from 0, hence the shift.
std::vector<ItemStack> stacks_in(const ItemStack& bag) {
  std::vector<ItemStack> stacks(kContentSlots);
  if (const auto content = content_of(bag))
    for (int slot = 1; slot <= kContentSlots; ++slot)
      if (const std::string* const item = (*content)[slot].text()) stacks[size_t(slot) - 1] = ItemStack(*item);
  return stacks;
}

// Ties together the screen, the player and both inventories for the length of one with_bag call;
// it owns none of them.
struct Bag {
  Screen& screen;
  Player& player;
  PlayerData& data;
  Inventory& slot;
  Inventory& content;

  const ItemStack& stack() const { return slot.get_stack("main", 1); }
  // The 0 is what an allow callback returns to let nothing through, so callers can return this
  // call directly.
  int refuse(std::string_view why) const {
    screen.sound(player, "tabrix_cannot", 0.8);
    screen.message(player, why);
    return 0;
  }
  // Slot and player data change together, because set_up_bag later rebuilds both inventories from
  // data.bag alone.
  void put_in_slot(const ItemStack& bag) {
    slot.set_stack("main", 1, bag);
    data.bag = bag.to_string();
  }
  /// Writes what is in the bag into it, and how full that makes it.
  void keep_content() {
    ItemStack bag = stack();
    if (bag.empty()) return;
    // bag_name cuts off an earlier "(… full)", so the note is replaced and not added a second
    // time.
    std::string description = bag_name(screen, player, bag);
    Table stored;
    int used = 0;
    for (int i = 1; i <= kContentSlots; ++i)
      if (const ItemStack& item = content.get_stack("main", i); !item.empty()) {
        stored.set(i, item.to_string());
        ++used;
      }
    // Counts used slots, not items: 3 of the 8 slots of a small bag give 300 / 8 = 37%. The max
    // keeps the divisor above zero if the size comes out as 0.
    if (used > 0)
      description = screen.translated(
          player, screen.t("@1 (@2% full)", description, used * 100 / (kColumns * std::max(1, bag_size(screen, bag)))));
    // An empty bag with the name of its kind stores no description of its own, so it goes back to
    // the one it was registered with. With the fullness note added, the two names differ and the
    // description is stored.
    const bool own_name = description == bag_name(screen, player, ItemStack(bag.name(), 1));
    bag.meta().set("description", own_name ? "" : description);
    bag.meta().set(kContent, used > 0 ? serialize(stored) : "");
    put_in_slot(bag);
  }
};

/// Runs `use` on the bag of a player who is here.
template <class Use>
auto with_bag(Screen& screen, Actor* actor, Use&& use) -> decltype(use(std::declval<Bag&>())) {
  // If the actor is no player, or the data or one of the inventories is absent, `use` is not run
  // at all.
  Player* const player = as_player(actor);
  PlayerData* const data = player ? screen.data(*player) : nullptr;
  if (data) {
    Inventory* const slot = screen.server.detached(bag_place(*player));
    Inventory* const content = screen.server.detached(bag_content_place(*player));
    if (slot && content) {
      Bag bag{screen, *player, *data, *slot, *content};
      return use(bag);
    }
  }
  // Callers that expect a count then get 0, which refuses the move. The test is made at compile
  // time because some uses return nothing.
  if constexpr (!std::is_void_v<decltype(use(std::declval<Bag&>()))>) return 0;
}

DetachedCallbacks slot_rules(Screen& screen) {
  return {.allow_put =
              [&screen](Inventory&, const std::string&, int, const ItemStack& stack, Actor* actor) {
                // Asked before the stack is in the slot, so stack() still shows what lay there
                // until now.
                return with_bag(screen, actor, [&](Bag& bag) {
                  if (!bag.stack().empty()) return bag.refuse(screen.t("There is already a bag"));
                  return bag_size(screen, stack) ? 1 : bag.refuse(screen.t("This is not a bag"));
                });
              },
          .on_put =
              [&screen](Inventory&, const std::string&, int, const ItemStack&, Actor* actor) {
                with_bag(screen, actor, [&](Bag& bag) {
                  // By now the new bag lies in the slot; it is noted in the player data and its
                  // content unpacked into the second inventory.
                  bag.data.bag = bag.stack().to_string();
                  bag.content.set_list("main", stacks_in(bag.stack()));
                  screen.refresh(bag.player);
                });
              },
          .on_take =
              [&screen](Inventory&, const std::string&, int, const ItemStack& stack, Actor* actor) {
                with_bag(screen, actor, [&](Bag& bag) {
                  // keep_content holds bag and inventory in step, so a bag that says it is empty
                  // should leave an empty inventory. If something is there all the same, it is the
                  // bag itself, moved among its own content. This has to be asked before the
                  // inventory is cleared below.
                  const bool swallowed = !content_of(stack) && !bag.content.is_empty("main");
                  bag.data.bag.clear();
                  bag.data.bag_rename = false;
                  // What was in the bag has left with its metadata; left standing here, it would
                  // exist twice.
                  bag.content.set_list("main", std::vector<ItemStack>(kContentSlots));
                  if (swallowed) bag.put_in_slot(stack);  // it was dragged into itself
                  screen.refresh(bag.player);
                });
              }};
}

DetachedCallbacks content_rules(Screen& screen) {
  // Runs after each change of the content, so the bag's metadata is up to date before the bag can
  // be taken out.
  const auto keep = [&screen](Actor* actor) {
    with_bag(screen, actor, [&](Bag& bag) {
      bag.keep_content();
      screen.refresh(bag.player);
    });
  };
  // A medium bag has 3 rows and so takes slots 1 to 12. Without a bag the size is 0 and no slot is
  // open.
  const auto has_slot = [&screen](const Bag& bag, int slot) {
    return slot <= kColumns * bag_size(screen, bag.stack());
  };
  return {.allow_move =
              [&screen, has_slot](Inventory&, const std::string&, int, const std::string&, int to, int count,
                                  Actor* actor) {
                // Only the target slot is tested, so things can be moved out of a slot beyond the
                // size but not into one.
                return with_bag(screen, actor, [&](Bag& bag) { return has_slot(bag, to) ? count : 0; });
              },
          .allow_put =
              [&screen, has_slot](Inventory&, const std::string&, int slot, const ItemStack& stack, Actor* actor) {
                return with_bag(screen, actor, [&](Bag& bag) {
                  if (!has_slot(bag, slot)) return 0;
                  // Only a bag that holds something is refused; an empty one counts as any other
                  // item.
                  return content_of(stack) ? bag.refuse("You cannot put a bag in another bag") : stack.count();
                });
              },
          .on_move = [keep](Inventory&, const std::string&, int, const std::string&, int, int,
                            Actor* actor) { keep(actor); },
          .on_put = [keep](Inventory&, const std::string&, int, const ItemStack&, Actor* actor) { keep(actor); },
          .on_take = [keep](Inventory&, const std::string&, int, const ItemStack&, Actor* actor) { keep(actor); }};
}

}  // namespace

// Each player has a pair of inventories under these names; set_up_bag creates them and with_bag
// finds them again.
std::string bag_place(const Player& player) { return "tabrix_bag_" + player.name(); }
std::string bag_content_place(const Player& player) { return "tabrix_content_" + player.name(); }

// Gives the number of rows, 1 to 4, from the item's "bag" group. Anything else, an empty stack
// included, gives 0, which callers read as "not a bag".
int bag_size(const Screen& screen, const ItemStack& bag) {
  const double rows = bag.empty() ? 0 : screen.server.content.group(bag.name(), "bag");
  return rows >= 1 && rows <= 4 ? int(rows) : 0;
}

// "Small Backpack (37% full)" becomes "Small Backpack". Without a bracket, find returns npos and
// the whole text is kept.
std::string bag_name(const Screen& screen, const Player& player, const ItemStack& bag) {
  const std::string full = screen.translated(player, bag.description(screen.server.content));
  return title_case(trim(std::string_view(full).substr(0, full.find('('))));
}

void register_bags(Screen& screen) {
  struct Row {
    const char *size, *title, *recipe;
    int rows;
  };
  // The last number is the rows: 2, 3 and 4 make 8, 12 and 16 slots. Each larger bag takes two of
  // the next smaller one.
  constexpr Row kBags[] = {
      {"small", "Small", "- farming:string - / group:wool group:wool group:wool / group:wool group:wool group:wool", 2},
      {"medium", "Medium",
       "farming:string tabrix:bag_small farming:string / farming:string tabrix:bag_small farming:string", 3},
      {"large", "Large",
       "farming:string tabrix:bag_medium farming:string / farming:string tabrix:bag_medium farming:string", 4},
  };
  for (const Row& row : kBags) {
    const std::string name = "tabrix:bag_" + std::string(row.size);
    // bag_size reads the rows back from the group set here. Bags do not stack, since each carries
    // its own content.
    screen.server.content.register_craft_item(name, {.description = std::string(row.title) + " Backpack",
                                                     .inventory_image = "tabrix_bag_" + std::string(row.size) + ".png",
                                                     .groups = "bag=" + std::to_string(row.rows),
                                                     .stack_max = 1});
    screen.server.hooks.register_craft(shaped(name, row.recipe));
    screen.server.hooks.register_craft(fuel(name, 3));
  }
  // A bag that becomes part of something gives back what is in it.
  screen.server.on_item_crafted([&screen](ItemStack&, Player& player, const std::vector<ItemStack>& grid,
                                          Inventory&) -> std::optional<ItemStack> {
    // Two small bags go into a medium one, for instance; the new bag starts empty and the player
    // gets the content of both.
    for (const ItemStack& used : grid)
      if (bag_size(screen, used))
        for (const ItemStack& item : stacks_in(used))
          if (!item.empty()) give(screen, player, item);
    return {};
  });
}

// Builds both inventories from data.bag, replacing what they held. An empty string gives an empty
// slot and 16 empty stacks.
void set_up_bag(Screen& screen, Player& player, PlayerData& data) {
  const ItemStack bag(data.bag);
  screen.server.create_detached(bag_place(player), slot_rules(screen), player.name()).set_list("main", {bag});
  screen.server.create_detached(bag_content_place(player), content_rules(screen), player.name())
      .set_list("main", stacks_in(bag));
}

void drop_bag(Screen& screen, Player& player, PlayerData& data) {
  // The stored bag carries its content in its metadata, so throwing this one stack throws
  // everything. The data is cleared before set_up_bag reads it again.
  if (const ItemStack bag(data.bag); !bag.empty()) throw_ahead(screen, player, bag);
  data.bag.clear();
  set_up_bag(screen, player, data);  // empty
}

void rename_bag(Screen& screen, Player& player, PlayerData& data, const std::string& name) {
  with_bag(screen, &player, [&](Bag& bag) {
    ItemStack stack = bag.stack();
    if (stack.empty()) return;
    // Brackets are taken out because bag_name cuts the name at the first one.
    const std::string plain = clean_name(replace_all(replace_all(name, "(", ""), ")", ""));
    stack.meta().set("description", title_case(plain));  // without one it is called by its kind again
    // The renamed bag goes into the slot first, as keep_content reads it from there and adds the
    // fullness note to the new name.
    bag.put_in_slot(stack);
    bag.keep_content();
  });
  // Renaming ends here even when there was no bag to rename, as the return above leaves only the
  // lambda.
  data.bag_rename = false;
}

}  // namespace tabrix
