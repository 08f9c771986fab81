/*
 * Runs furnaces as two nodes, idle and active, that turn into each other. A change to an idle
 * furnace's inventory starts its timer; furnace_timer then loads the progress from the node's
 * metadata, lets a Run work through the elapsed seconds pass by pass, writes the progress back and
 * sets the form, the infotext and the node. Because a Run can take in a long stretch at once, a
 * furnace catches up on time in which its timer was not called. The handles of playing sounds are
 * kept in Furnaces, by position, and not in the metadata.
 */
#include <deque>

#include "default/parts.h"

namespace default_ {
namespace {

using engine::CraftMethod;
using engine::CraftResult;

constexpr double kSoundTime = 11;

/// The sounds of burning furnaces, oldest first, at most three a furnace.
using FurnaceSounds = std::map<Pos, std::deque<engine::SoundHandle>>;

// The callbacks hold plain references to this, so it must outlive them.
struct Furnaces {
  Server& server;
  Default& default_;
  FurnaceSounds sounds{};
};

Form furnace_form(const Default& default_, const std::string& flame, const std::string& arrow) {
  Form form;
  form.size(8, 8.5)
      .list("context", "src", 2.75, 0.5, 1, 1)
      .list("context", "fuel", 2.75, 2.5, 1, 1)
      .image(2.75, 1.5, 1, 1, flame)
      .image(3.75, 1.5, 1, 1, arrow)
      .list("context", "dst", 4.75, 0.96, 2, 2)
      .list("current_player", "main", 0, 4.25, 8, 1)
      .list("current_player", "main", 0, 5.5, 8, 3, 8);
  for (const char* list : {"dst", "src", "fuel"}) form.listring("context", list).listring("current_player", "main");
  return form.add(default_.get_hotbar_bg(0, 4.25));
}

// The callers take a time of 0 to mean that there is no such recipe.
CraftResult query(const Server& server, CraftMethod method, std::vector<ItemStack> items) {
  return server.crafting.get_craft_result({.method = method, .width = 1, .items = std::move(items)});
}

// What does not fit into dst is dropped in an air node next to the furnace, or above it if none is
// found.
void put_out(Server& server, Pos pos, const ItemStack& item) {
  const ItemStack left = server.world.meta(pos).inventory().add("dst", item);
  if (!left.empty()) server.objects.add_item(server.world.nearest_node(pos, 1, "air").value_or(up(pos)), left);
}

void start_sound(Furnaces& furnaces, Pos pos) {
  const auto handle =
      furnaces.server.play_sound("default_furnace_active", {.pos = pos, .gain = 0.25, .max_hear_distance = 16});
  if (!handle) return;
  auto& here = furnaces.sounds[pos];
  here.push_back(*handle);
  if (here.size() > 3) here.pop_front();
  // The entry is looked up afresh, as stop_sounds may have erased it by then. The handle is erased
  // by value, because later ones may have pushed it out already, and newer sounds at the same
  // place must stay.
  furnaces.server.after(kSoundTime, [&furnaces, pos, handle] {
    const auto at = furnaces.sounds.find(pos);
    if (at == furnaces.sounds.end()) return;
    std::erase(at->second, *handle);
    if (at->second.empty()) furnaces.sounds.erase(at);
  });
}

void stop_sounds(Furnaces& furnaces, Pos pos) {
  const auto at = furnaces.sounds.find(pos);
  if (at == furnaces.sounds.end()) return;
  for (const auto handle : at->second) furnaces.server.fade_sound(handle, -1, 0);
  furnaces.sounds.erase(at);
}

/// One run of a furnace over any length of time.
struct Run {
  Server& server;
  Pos pos;
  double fuel_time, fuel_total, cooked;  // fuel_time of fuel_total is burnt; cooked = seconds of the current item
  CraftResult cooking{};                 // of the last pass
  std::vector<ItemStack> src{}, fuel{};  // as read in the last pass
  int done = 0;
  bool output_full = false;
  std::optional<double> taken{};  // burn time of the fuel taken last

  bool cookable() const { return cooking.time != 0; }

  /// Consumes up to `left` seconds and says whether there is more to do.
  bool pass(double& left) {
    auto& inventory = server.world.meta(pos).inventory();
    src = inventory.get_list("src");
    fuel = inventory.get_list("fuel");
    cooking = query(server, CraftMethod::cooking, src);
    // A step ends at the first of three events: the time is used up, the fuel is burnt out or the
    // item is done. With 1 of 40 seconds burnt, 1 of 3 cooked and 10 left it is min(10, 39, 2) =
    // 2. With fuel_time equal to fuel_total it is 0, so taking new fuel costs no time.
    double step = std::min(left, fuel_total - fuel_time);
    if (cookable()) {
      // Without this cap, 9 seconds of progress on an item that needs 3 would give a step of -6
      // and put fuel and time back.
      cooked = std::min(cooked, cooking.time);  // another item may cook faster than the last one
      step = std::min(step, cooking.time - cooked);
    }
    const bool more = fuel_time < fuel_total ? burn(step, inventory) : take_fuel(inventory);
    left -= step;
    return more;
  }

  // Burns fuel even if nothing cooks. False ends the run: there is nothing to cook, or the output
  // is full.
  bool burn(double step, engine::Inventory& inventory) {
    fuel_time += step;
    if (!cookable()) return false;
    cooked += step;
    if (cooked < cooking.time) return true;
    ++done;
    // With a full output, cooked stays at cooking.time and the step of later passes is 0: the item
    // waits finished, and no fuel burns until there is room.
    if (!inventory.has_room("dst", cooking.item)) {
      output_full = true;
      return false;
    }
    inventory.add("dst", cooking.item);
    const ItemStack rest = cooking.remaining.empty() ? ItemStack() : cooking.remaining[0];
    const CraftResult next = query(server, CraftMethod::cooking, {rest});
    const bool stays = rest.empty() || next.time != 0 || !next.item.empty();
    inventory.set_stack("src", 1, stays ? rest : ItemStack());
    if (!stays) put_out(server, pos, rest);  // a container must not block the slot
    for (const ItemStack& replacement : cooking.replacements) put_out(server, pos, replacement);
    cooked -= cooking.time;
    return true;
  }

  // Called when the last fuel is burnt out. New fuel is looked up only if something can cook, so
  // none is wasted on an empty furnace. Without fuel the progress of the item is lost, and
  // fuel_total 0 tells furnace_timer that the fire is out.
  bool take_fuel(engine::Inventory& inventory) {
    // At most 0 here: what was burnt beyond the total is taken off the next fuel. 40.5 of 40 would
    // give -0.5, and a following 40 would last 39.5.
    const double over = fuel_total - std::exchange(fuel_time, 0);
    CraftResult burning = cookable() ? query(server, CraftMethod::fuel, fuel) : CraftResult();
    if (burning.time == 0) {
      fuel_total = cooked = 0;
      return false;
    }
    ItemStack rest = burning.remaining.empty() ? ItemStack() : burning.remaining[0];
    // A container that does not burn itself has to leave the slot, so that more fuel can go in.
    if (!rest.empty() && query(server, CraftMethod::fuel, {rest}).time == 0)
      burning.replacements.push_back(std::exchange(rest, {}));
    inventory.set_stack("fuel", 1, rest);
    for (const ItemStack& replacement : burning.replacements) put_out(server, pos, replacement);
    fuel_total = burning.time + over;
    taken = burning.time;
    return true;
  }
};

bool any(const std::vector<ItemStack>& stacks) {
  return std::any_of(stacks.begin(), stacks.end(), [](const ItemStack& stack) { return !stack.empty(); });
}

// Keeps param1 and param2, so the furnace faces the same way after the change.
void become(Server& server, Pos pos, std::string_view name) {
  const Node node = server.world.get_node(pos);
  if (node.name != name) server.world.swap_node(pos, Node{name, node.param1, node.param2});
}

// The result goes back to the timer, where true lets it run on. With elapsed 0 no pass is made and
// the stored state is just written out as form and texts, which is what on_construct needs.
bool furnace_timer(Furnaces& furnaces, Pos pos, double elapsed) {
  auto& [server, default_, sounds] = furnaces;
  const auto& t = default_.get_translator;
  auto& meta = server.world.meta(pos);
  const int ticks = int(meta.get_int("timer_elapsed"));
  meta.set_int("timer_elapsed", ticks + 1);

  Run run{.server = server,
          .pos = pos,
          .fuel_time = meta.get_float("fuel_time"),
          .fuel_total = meta.get_float("fuel_totaltime"),
          .cooked = meta.get_float("src_time")};
  while (elapsed > 0 && run.pass(elapsed)) {
  }
  if (run.done > 0)
    server.play_sound("default_cool_lava", {.pos = pos, .gain = 0.07 * std::min(run.done, 7), .max_hear_distance = 16},
                      true);
  if (run.taken) run.fuel_total = std::min(run.fuel_total, *run.taken);
  // Progress is dropped if the slot was read and found empty. After no pass at all the list has no
  // stacks, and the stored value stays.
  if (!run.src.empty() && !any(run.src)) run.cooked = 0;

  int item_percent = 0;
  std::string item_state = t(any(run.src) ? "Not cookable" : "Empty");
  if (run.cookable()) {
    item_percent = int(run.cooked / run.cooking.time * 100);
    item_state = run.output_full ? t("100% (output full)") : t("@1%", item_percent);
  }

  const bool active = run.fuel_total != 0;
  std::string fuel_state = any(run.fuel) ? t("@1%", 0) : t("Empty");
  if (active) {
    // The burnt part is cut to a whole number before it is taken from 100: 1 of 40 seconds is 2.5,
    // cut to 2, which shows 98. Since active is true, fuel_total is not 0.
    const int fuel_percent = 100 - int(run.fuel_time / run.fuel_total * 100);
    fuel_state = t("@1%", fuel_percent);
    meta.set("form", default_.get_furnace_active_form(fuel_percent, item_percent));
    become(server, pos, "default:furnace_active");
    // Plays on calls 1, 5, 10, 15 and so on, counted from when the fire started; the count goes
    // back to 0 when it goes out.
    if (ticks == 0 || (ticks + 1) % 5 == 0) start_sound(furnaces, pos);
  } else {
    meta.set("form", default_.get_furnace_inactive_form());
    become(server, pos, "default:furnace");
    server.world.timer(pos).stop();
    meta.set_int("timer_elapsed", 0);
    stop_sounds(furnaces, pos);
  }
  meta.set_float("fuel_totaltime", run.fuel_total);
  meta.set_float("fuel_time", run.fuel_time);
  meta.set_float("src_time", run.cooked);
  meta.set("infotext", t(active ? "Furnace active" : "Furnace inactive") + "\n" +
                           t("(Item: @1; Fuel: @2)", item_state, fuel_state));
  return active;
}

// Says how many may go in: src takes whatever is offered, fuel just what burns, and dst nothing.
int allow_put(Server& server, Default& default_, Pos pos, const std::string& list, const ItemStack& stack,
              Actor* player) {
  if (server.hooks.is_protected(pos, name_of(player))) return 0;
  if (list == "src") return stack.count();
  if (list != "fuel" || query(server, CraftMethod::fuel, {stack}).time == 0) return 0;
  auto& meta = server.world.meta(pos);
  if (meta.inventory().is_empty("src")) meta.set("infotext", default_.get_translator("Furnace is empty"));
  return stack.count();
}

ItemDef furnace_def(Furnaces& furnaces) {
  auto& [server, default_, sounds] = furnaces;
  ItemDef def{.description = default_.get_translator("Furnace"), .groups = "cracky=2"};
  def.tiles = {"default_furnace_top.png",  "default_furnace_bottom.png", "default_furnace_side.png",
               "default_furnace_side.png", "default_furnace_side.png",   "default_furnace_front.png"};
  def.paramtype2 = engine::ParamType2::facedir;
  def.is_ground_content = false;
  def.sounds = default_.node_sound_stone_defaults({});
  def.on_timer = [&furnaces](Pos pos, double elapsed) { return furnace_timer(furnaces, pos, elapsed); };
  def.can_dig = [&server](Pos pos, Actor*) {
    const auto& inventory = server.world.meta(pos).inventory();
    return inventory.is_empty("fuel") && inventory.is_empty("dst") && inventory.is_empty("src");
  };
  def.allow_put = [&server, &default_](Pos pos, const std::string& list, int, const ItemStack& stack, Actor* player) {
    return allow_put(server, default_, pos, list, stack, player);
  };
  def.allow_move = [&server, &default_](Pos pos, const std::string& from_list, int from_index,
                                        const std::string& to_list, int, int count, Actor* player) {
    // A move is judged like a put into the target list. The whole source stack is passed, so the
    // answer is cut down to count.
    const ItemStack stack = server.world.meta(pos).inventory().get_stack(from_list, from_index);
    return std::min(count, allow_put(server, default_, pos, to_list, stack, player));
  };
  def.allow_take = [&server](Pos pos, const std::string&, int, const ItemStack& stack, Actor* player) {
    return server.hooks.is_protected(pos, name_of(player)) ? 0 : stack.count();
  };
  def.extensions.get<BlastNode>().on_blast = [&server, &default_](Pos pos, double) {
    std::vector<std::string> drops;
    // The contents are collected first, before the node and its inventory go.
    for (const char* list : {"src", "fuel", "dst"}) default_.get_inventory_drops(pos, list, drops);
    drops.push_back("default:furnace");
    server.world.remove_node(pos);
    return drops;
  };
  return def;
}

}  // namespace

void register_furnace(Server& server, Default& default_) {
  const std::string arrow = "gui_furnace_arrow_bg.png^[transformR270", flame = "default_furnace_fire_bg.png";
  default_.get_furnace_inactive_form = [&default_, arrow, flame] {
    return furnace_form(default_, flame, arrow).text();
  };
  // Thousands of furnaces ask each second. What the texts are made of is final once loading is over.
  default_.get_furnace_active_form = [&server, &default_, flame, known = std::map<std::pair<int, int>, std::string>()](
                                         int fuel_percent, int item_percent) mutable {
    const auto write = [&] {
      return furnace_form(default_,
                          flame + "^[lowpart:" + std::to_string(fuel_percent) + ":default_furnace_fire_fg.png",
                          "gui_furnace_arrow_bg.png^[lowpart:" + std::to_string(item_percent) +
                              ":gui_furnace_arrow_fg.png^[transformR270")
          .text();
    };
    if (!server.content.frozen()) return write();
    // A new key starts with an empty text, which marks it as not yet written. With whole
    // percentages from 0 to 100 the map holds up to 101 * 101 = 10201 texts.
    std::string& form = known[{fuel_percent, item_percent}];
    if (form.empty()) form = write();
    return form;
  };

  const auto owned = std::make_shared<Furnaces>(Furnaces{server, default_});
  Furnaces& furnaces = *owned;
  server.on_shutdown([owned] { owned->sounds.clear(); });  // the list keeps it as long as the server runs

  ItemDef idle = furnace_def(furnaces);
  idle.on_construct = [&furnaces](Pos pos) {
    auto& inventory = furnaces.server.world.meta(pos).inventory();
    inventory.set_size("src", 1);
    inventory.set_size("fuel", 1);
    inventory.set_size("dst", 4);
    furnace_timer(furnaces, pos, 0);
  };
  // An idle furnace has stopped its timer, so a change to its inventory has to start it.
  const auto wake = [&server](Pos pos) { server.world.timer(pos).start(1); };
  idle.on_move = [wake](Pos pos, const std::string&, int, const std::string&, int, int, Actor*) { wake(pos); };
  idle.on_put = idle.on_take = [wake](Pos pos, const std::string&, int, const ItemStack&, Actor*) { wake(pos); };
  default_.set_inventory_action_loggers(idle, "furnace");
  server.content.register_node("default:furnace", std::move(idle));

  // Needs no wake calls, as its timer is running, and no on_construct, as it comes from an idle
  // furnace that has its inventory.
  ItemDef active = furnace_def(furnaces);
  active.tiles.back() = engine::Tile("default_furnace_front_active.png", false, engine::Animation2D{.length = 1.5});
  active.groups.set("not_in_creative_inventory", 1);
  active.light_source = 8;
  active.drop = "default:furnace";
  // When the fire goes out, furnace_timer stops the sounds; this covers a furnace that is removed
  // while it burns.
  active.on_destruct = [&furnaces](Pos pos) { stop_sounds(furnaces, pos); };
  default_.set_inventory_action_loggers(active, "furnace");
  server.content.register_node("default:furnace_active", std::move(active));

  server.hooks.register_craft(engine::shaped(
      "default:furnace",
      "group:stone group:stone group:stone / group:stone - group:stone / group:stone group:stone group:stone"));
}

}  // namespace default_
