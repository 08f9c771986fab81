// What players do with items: dragging them, crafting, dropping.
#include <algorithm>
#include <cmath>

#include "engine/server/clicks.h"
#include "engine/server/clients_impl.h"
#include "engine/server/item_calls.h"

namespace engine {
namespace {

using Kind = InventoryAddress::Kind;

// Carries out what players do with stacks: dragging, crafting, dropping. `move_items` resolves
// both addresses, checks rights, slots and count, then hands over to a `Move`, whose `drag` or
// `craft` asks the handlers, changes the slots and sends the notices. Handlers can change
// inventories while being asked, so stacks are read again before they are written.
// `refresh_preview` runs before and after, to keep the crafting preview in line with the grid.
// Slots count from 1.
struct Place {
  InventoryAddress at;
  std::string list;
  int slot = 0;
};

/// Lists of a player's that others fill.
bool is_for_taking(const InventoryAddress& at, std::string_view list) {
  return at.kind == Kind::player && (list == "craftpreview" || list == "craftresult");
}

CraftInput craft_input(const Inventory& inventory) {
  const std::vector<ItemStack>& grid = inventory.get_list("craft");
  // The grid is taken as a square, rounded up: 9 slots give width 3, 4 give 2, and 5 give 3. An
  // empty list still gets width 1.
  return {.width = std::max(1, int(std::ceil(std::sqrt(double(grid.size()))))), .items = grid};
}

}  // namespace

/// One drag, with the questions and notices that go with it. Handlers may change the inventories, so slots are looked
/// up anew each time.
class Clients::Impl::Move {
 public:
  Move(Impl& clients, Player& player, Place from, Place to)
      : server_(clients.server), player_(player), from_(std::move(from)), to_(std::move(to)) {}

  /// Drags `count` items; answers how many went over.
  int drag(int count);
  /// Takes the crafting grid's result.
  Taken craft();

 private:
  // An inventory that has gone reads as an empty stack, so callers needn't tell the two apart.
  ItemStack stack(const Place& place) const {
    const Inventory* const inventory = server_.inventory(place.at);
    return inventory ? inventory->get_stack(place.list, place.slot) : ItemStack();
  }
  // False when the inventory has gone or doesn't take the stack.
  bool put(const Place& place, ItemStack stack) {
    Inventory* const inventory = server_.inventory(place.at);
    return inventory && inventory->set_stack(place.list, place.slot, std::move(stack));
  }
  // An empty slot has room for a full stack of the item, a slot with the same item for what is
  // missing, and any other slot for none. With a maximum of 99, a slot that holds 90 has room for
  // 9.
  int room(const ItemStack& target, const ItemStack& item) const {
    if (target.empty()) return item.stack_max(server_.content);
    return target.merges_with(item) ? target.free_space(server_.content) : 0;
  }

  /// Asks the handler of whatever holds the place: a node's is told its position, a detached inventory's itself.
  /// Without one, `all` is granted; after an error nothing.
  template <class NodeSlot, class DetachedSlot, class... A>
  int ask(const InventoryAddress& at, const char* what, NodeSlot node, DetachedSlot detached, int all,
          const A&... args);
  template <class NodeSlot, class DetachedSlot, class... A>
  void tell(const InventoryAddress& at, const char* what, NodeSlot node, DetachedSlot detached, const A&... args);

  int may_take(const Place& place, const ItemStack& item) {
    return ask(place.at, "allow_take", &ItemDef::allow_take, &DetachedCallbacks::allow_take, item.count(), place.list,
               place.slot, item);
  }
  int may_put(const Place& place, const ItemStack& item) {
    return ask(place.at, "allow_put", &ItemDef::allow_put, &DetachedCallbacks::allow_put, item.count(), place.list,
               place.slot, item);
  }
  // Only the holder of `from` is asked, which is enough because `may_go` comes here only when both
  // places are in the same inventory.
  int may_move(const Place& from, const Place& to, int count) {
    return ask(from.at, "allow_move", &ItemDef::allow_move, &DetachedCallbacks::allow_move, count, from.list, from.slot,
               to.list, to.slot, count);
  }
  /// After the move: the places' own handlers, then `on_inventory_action`.
  void moved(const Place& from, const Place& to, const ItemStack& item);
  /// How many of a stack its places let go over; all of an endless source's, which keeps them.
  struct Grant {
    int count = 0;
    // The source keeps its items although they go over; set when `allow_take` answers -1.
    bool endless = false;
  };
  Grant may_go(const Place& from, const Place& to, const ItemStack& item);
  bool change_places(const ItemStack& source, const ItemStack& target);

  Server& server_;
  Player& player_;
  Place from_, to_;
};

template <class NodeSlot, class DetachedSlot, class... A>
int Clients::Impl::Move::ask(const InventoryAddress& at, const char* what, NodeSlot node, DetachedSlot detached,
                             int all, const A&... args) {
  Actor* const actor = &player_;
  if (at.kind == Kind::node) {
    const ItemDef* const def = server_.world.def(at.pos);
    // No definition or no handler means no objection. A player's own inventory ends the same way
    // further down, as it is neither a node nor detached.
    if (!def || !(def->*node)) return all;
    return server_.content.run(def->package, what, [&] { return (def->*node)(at.pos, args..., actor); });
  }
  const auto entry = server_.impl_->detached.find(at.name);
  if (at.kind != Kind::detached || entry == server_.impl_->detached.end()) return all;
  // `held` keeps the inventory alive if the handler removes it. The callbacks and the package are
  // copied as well, since `create_detached` exchanges them inside the same entry.
  const auto held = entry->second;
  const auto callbacks = held->callbacks;
  const std::string package = held->package;
  if (!((*callbacks).*detached)) return all;
  return server_.content.run(package, what, [&] { return ((*callbacks).*detached)(held->inventory, args..., actor); });
}

// Looks the holder up at the moment of telling, because an earlier notice may have replaced the
// node or removed the inventory. Whatever is no longer there is passed over, and so are players'
// inventories.
template <class NodeSlot, class DetachedSlot, class... A>
void Clients::Impl::Move::tell(const InventoryAddress& at, const char* what, NodeSlot node, DetachedSlot detached,
                               const A&... args) {
  Actor* const actor = &player_;
  if (at.kind == Kind::node) {
    const ItemDef* const def = server_.world.def(at.pos);
    if (def) server_.content.run(def->package, what, [&] { (def->*node)(at.pos, args..., actor); });
  }
  const auto entry = server_.impl_->detached.find(at.name);
  if (at.kind != Kind::detached || entry == server_.impl_->detached.end()) return;
  const auto held = entry->second;
  const auto callbacks = held->callbacks;
  const std::string package = held->package;
  server_.content.run(package, what, [&] { ((*callbacks).*detached)(held->inventory, args..., actor); });
}

void Clients::Impl::Move::moved(const Place& from, const Place& to, const ItemStack& item) {
  // Within one inventory there is a single `on_move`. Between two, the source hears `on_take`
  // before the target hears `on_put`.
  if (from.at == to.at) {
    tell(to.at, "on_move", &ItemDef::on_move, &DetachedCallbacks::on_move, from.list, from.slot, to.list, to.slot,
         item.count());
  } else {
    tell(from.at, "on_take", &ItemDef::on_take, &DetachedCallbacks::on_take, from.list, from.slot, item);
    tell(to.at, "on_put", &ItemDef::on_put, &DetachedCallbacks::on_put, to.list, to.slot, item);
  }
  const bool takes = from.at.kind == Kind::player, puts = to.at.kind == Kind::player;
  // `on_inventory_action` is about players' inventories, so a move between two others isn't
  // reported to it.
  if (!takes && !puts) return;
  InventoryActionInfo info{.count = item.count(), .stack = item};
  if (takes) {
    info.from_list = info.list = from.list;
    info.from_index = info.index = from.slot;
  }
  // Comes second on purpose: for a move within the player's inventory, `list` and `index` end up
  // naming the target, while `from_list` and `from_index` keep the source.
  if (puts) {
    info.to_list = info.list = to.list;
    info.to_index = info.index = to.slot;
  }
  const auto action = takes && puts ? InventoryAction::move : puts ? InventoryAction::put : InventoryAction::take;
  run_all(server_, "on_inventory_action", server_.on_inventory_action, player_, action, info);
}

Clients::Impl::Move::Grant Clients::Impl::Move::may_go(const Place& from, const Place& to, const ItemStack& item) {
  if (from.at == to.at) return {std::min(item.count(), may_move(from, to, item.count()))};
  // The source is asked before the target, and the target only about what the source granted. If
  // 10 are wanted and the source grants 4, the answer is at most 4; if it grants 0, `allow_put`
  // isn't asked.
  const int taken = may_take(from, item);
  const bool endless = taken == -1;
  const int granted = endless ? item.count() : std::min(item.count(), taken);
  return {granted > 0 ? std::min(granted, may_put(to, item)) : 0, endless};
}

int Clients::Impl::Move::drag(int count) {
  // `source` and `in_the_way` record both slots as they were before any handler ran; the exchange
  // below compares against them.
  const ItemStack source = stack(from_), asked = source.peek(count), in_the_way = stack(to_);
  const Grant grant = may_go(from_, to_, asked);
  ItemStack left = stack(from_), grown = stack(to_);  // `allow_put` may have made room
  // A handler has put something else into the source slot or emptied it, so the grant no longer
  // fits what is there.
  if (!left.merges_with(asked)) return 0;
  // A whole stack dropped on a different item is an exchange. It needs the full grant and two
  // unchanged slots; otherwise nothing moves, since different items can't be merged.
  if (count == source.count() && !grown.empty() && !grown.merges_with(source)) {
    const bool whole = grant.count == count && !grant.endless && left == source && grown == in_the_way;
    return whole && change_places(source, grown) ? count : 0;
  }

  // The smallest limit wins: with 10 granted, 8 still in the source and room for 3, 3 go over. A
  // negative answer from a handler ends here too.
  const int granted = std::min({grant.count, left.count(), room(grown, asked)});
  if (granted <= 0) return 0;
  const ItemStack item = left.take(granted);
  // The source is written first. If that fails, the target stays as it was and no items are
  // doubled.
  if (!grant.endless && !put(from_, left)) return 0;
  grown.add(server_.content, item);
  put(to_, grown);
  moved(from_, to_, item);
  return granted;
}

/// The way there has been granted; the way back has to be as well, for the whole stack.
bool Clients::Impl::Move::change_places(const ItemStack& source, const ItemStack& target) {
  // The target's stack would land in a list that is only for taking. `move_items` checks this for
  // the target alone, so the way back is checked here.
  if (is_for_taking(from_.at, from_.list)) return false;
  const Grant back = may_go(to_, from_, target);
  // An exchange can't be partial, and an endless stack would stay where `source` has to go.
  if (back.count < target.count() || back.endless) return false;
  // The questions about the way back ran handlers too, so both slots are compared once more before
  // being overwritten.
  if (!(stack(from_) == source) || !(stack(to_) == target)) return false;
  put(from_, target);
  put(to_, source);
  // Both slots are already exchanged when the first notice goes out, so handlers of either
  // direction see the final state.
  moved(from_, to_, source);
  moved(to_, from_, target);
  return true;
}

// Crafts once, whatever count was asked for. The checks come before the grid is touched, so a
// refusal costs nothing; after that the result has to end up somewhere, in the target or with the
// player.
Taken Clients::Impl::Move::craft() {
  Inventory& own = *player_.inventory();
  // A copy, because the handlers are shown the grid as it was before its items were used up.
  const std::vector<ItemStack> grid = own.get_list("craft");
  CraftResult result = server_.crafting.get_craft_result(craft_input(own));
  if (result.item.empty()) return {true, "nothing can be crafted from that"};
  // The result goes over whole or not at all: with room for 3, a result of 4 isn't crafted.
  if (room(stack(to_), result.item) < result.item.count()) return {true, "there is no room for the result"};
  if (may_put(to_, result.item) < result.item.count()) return {true, "the result is not accepted there"};

  own.set_list("craft", result.remaining);
  for (const ItemStack& item : result.replacements) server_.give(player_, item);
  const auto finished = [&](ItemStack stack) {
    for (size_t i = 0; i < server_.on_item_crafted.size(); ++i)
      if (auto other = run_one(server_, "on_item_crafted", server_.on_item_crafted[i], stack, player_, grid, own))
        stack = std::move(*other);
    return stack;
  };
  const ItemStack crafted = finished(result.item);
  for (ItemStack& item : result.more) item = finished(std::move(item));

  // Read again after the handlers. They may also have changed the item, so what doesn't fit any
  // more becomes `rest` and goes to the player.
  ItemStack target = stack(to_);
  const int before = target.count();
  const ItemStack rest = target.add(server_.content, crafted);
  // Only what was added is reported: a slot that grew from 5 to 9 gives a stack of 4.
  const ItemStack went = target.peek(target.count() - before);
  if (!went.empty()) put(to_, target);
  server_.give(player_, rest);
  for (const ItemStack& item : result.more) server_.give(player_, item);
  // Handlers see `craftresult` as the source, although the player took the item from
  // `craftpreview`.
  if (!went.empty()) moved({from_.at, "craftresult", 1}, to_, went);
  return {};
}

// ---- What clients ask for

Taken Clients::Impl::may_use(Player& player, const InventoryAddress& at, std::string_view list) {
  // Players reach their own inventory without a form. A node's or a detached one has to be shown
  // by a form, and a node's has to be near as well. The right is checked before the list, so a
  // refusal for lack of it doesn't tell whether the list exists.
  const Inventory* const inventory = server.inventory(at);
  const auto unknown = [&] { return refuse(player, "there is no such inventory or list"); };
  if (at.kind == Kind::player) {
    if (at.name != player.name()) return refuse(player, "that inventory is another player's");
    return inventory && inventory->has_list(list) ? Taken() : unknown();
  }

  const OpenForm* const open = open_form(player);
  const auto shows = [&](const std::string& form) {
    // Locations are compared as parsed addresses, so `context` and the full `nodemeta:` text of
    // the same node both match.
    for (const ListAddress& shown : form_lists(parse_form(form)))
      if (server.parse_address(shown.location, &player, open ? open->node : std::nullopt) == at) return true;
    return false;
  };
  if (at.kind == Kind::node) {
    if (!is_near(server.content, player, at.pos)) return refuse(player, "out of reach");
    // The node's own form is enough even if it doesn't list the inventory. Any other open form has
    // to show it.
    if (!open || (open->node != at.pos && !shows(shown(player).text)))
      return refuse(player, "no form is open that shows this inventory; a right click opens it");
  }
  if (at.kind == Kind::detached) {
    const auto entry = server.impl_->detached.find(at.name);
    if (entry == server.impl_->detached.end()) return unknown();
    if (!entry->second->only_for.empty() && entry->second->only_for != player.name())
      return refuse(player, "that inventory is another player's");
    // The inventory form counts even while another form is open.
    if (!(open && shows(shown(player).text)) && !shows(player.inventory_form))
      return refuse(player, "no form is open that shows this inventory");
  }
  return inventory && inventory->has_list(list) ? Taken() : unknown();
}

void Clients::Impl::refresh_preview(Player& player) {
  Inventory& own = *player.inventory();
  uint32_t& previewed = client(player).previewed;
  // An unchanged revision means the grid is unchanged too, so the recipe search is skipped.
  if (own.revision() == previewed || !own.has_list("craftpreview")) return;
  const ItemStack result = server.crafting.get_craft_result(craft_input(own)).item;
  // Written only when it differs, so that an equal result doesn't touch the inventory.
  if (!(own.get_stack("craftpreview", 1) == result)) own.set_stack("craftpreview", 1, result);
  // Taken after the write, so the preview's own change isn't mistaken for a new one next time.
  previewed = own.revision();
}

Taken Clients::move_items(Player& player, std::string_view from, std::string_view from_list, int from_slot,
                          std::string_view to, std::string_view to_list, int to_slot, int count) {
  const Impl::Request request(*impl_, player);
  if (const Taken allowed = impl_->may_act(player); !allowed) return allowed;
  // The preview has to be current before the count in its slot is checked below.
  impl_->refresh_preview(player);
  const OpenForm* const open = impl_->open_form(player);
  const std::optional<Pos> context = open ? open->node : std::nullopt;
  const auto source = server_.parse_address(from, &player, context),
             target = server_.parse_address(to, &player, context);
  if (!source || !target) return impl_->refuse(player, "there is no such inventory");
  if (const Taken allowed = impl_->may_use(player, *source, from_list); !allowed) return allowed;
  if (const Taken allowed = impl_->may_use(player, *target, to_list); !allowed) return allowed;

  // `may_use` has answered yes for both, which it does only when the inventory exists.
  const Inventory &giving = *server_.inventory(*source), &getting = *server_.inventory(*target);
  if (from_slot < 1 || from_slot > giving.size(from_list) || to_slot < 1 || to_slot > getting.size(to_list))
    return impl_->refuse(player, "there is no such slot");
  if (is_for_taking(*target, to_list))
    return impl_->refuse(player, '"' + std::string(to_list) + "\" is only for taking");
  const int present = giving.get_stack(from_list, from_slot).count();
  if (count < 1 || count > present)
    return impl_->refuse(player, present ? "the slot holds " + std::to_string(present) : "the slot is empty");
  // `drag` works on separate copies of the two slots. With one slot as both, moving 4 of 10 would
  // write 6 and then 14.
  if (*source == *target && from_list == to_list && from_slot == to_slot) return {};

  Impl::Move move(*impl_, player, {*source, std::string(from_list), from_slot},
                  {*target, std::string(to_list), to_slot});
  Taken taken;
  if (from_list == "craftpreview" && source->kind == Kind::player)
    taken = move.craft();
  else if (move.drag(count) == 0)
    taken.reason = "nothing moved";
  impl_->refresh_preview(player);
  return taken;
}

Taken Clients::drop(Player& player, int count) {
  const Impl::Request request(*impl_, player);
  if (const Taken allowed = impl_->may_act(player); !allowed) return allowed;
  const int present = player.wielded_item().count();
  if (count < 1 || count > present)
    return impl_->refuse(player, present ? "the wielded stack holds " + std::to_string(present) : "nothing is wielded");
  drop_wielded(server_, player, count);
  // The wielded stack may lie in the crafting grid's inventory, whose revision the drop can
  // change.
  impl_->refresh_preview(player);
  return {};
}

}  // namespace engine
