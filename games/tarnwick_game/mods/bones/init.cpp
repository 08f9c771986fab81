/*
 * Decides what becomes of a player's belongings at death: they stay, are scattered, or go into a
 * bones node. The node's metadata carries its state: "owner" says who may take things, "time" how
 * long it has aged, and "infotext" tells a grave from bones placed by hand. A node timer ages the
 * grave until the owner is blanked, which opens it to others. Whoever empties it, by punch or
 * through the form, gets the bones item, and the node goes away.
 */
#include "bones/bones.h"
#include "default/default.h"

namespace bones {
namespace {

using namespace engine;

// Matches the 8 by 4 grid in bones_form; change both together.
constexpr int kSlots = 32;
// Seconds between two calls of age, and so the steps in which a grave grows old.
constexpr double kTick = 10;

// What the callbacks share. Server and package are held by reference and must outlive it. A
// share_time of 0 means the bones stay the owner's; a share_time_early of 0 means no head start on
// protected ground.
struct Grave {
  Server& server;
  Bones& bones;
  double share_time, share_time_early;
  Translator t{"bones"};
};

// A missing or blank owner lets anyone in, which is how old bones and those placed by hand open
// up. Otherwise it takes the owner's name or the protection_bypass privilege.
bool is_owner(const Server& server, Pos pos, const std::string& name) {
  const NodeMeta* const meta = server.world.find_meta(pos);
  const std::string owner = meta ? meta->get("owner") : "";
  return owner.empty() || owner == name || server.has_privilege(name, "protection_bypass");
}

void throw_item(Server& server, Vec3 pos, const ItemStack& stack) {
  ObjectRef item = server.objects.add_item(pos, stack);
  // Sideways speed lies between -10/9 and 10/9, about 1.1 each way, so several stacks spread out.
  const double x = double(server.random(-10, 10)) / 9, z = double(server.random(-10, 10)) / 9;
  if (item) item.set_velocity({x, 5, z});
}

// Whether bones may take the place of this node. The order of the tests matters: air passes even
// on protected ground, while liquids and plants there are refused.
bool may_replace(const Server& server, Pos pos, Player& player) {
  const Node node = server.world.get_node(pos);
  const ItemDef* const def = server.world.def(pos);
  if (!def) return false;
  if (node.name == "air") return true;
  if (server.hooks.is_protected(pos, player.name())) return false;
  if (def->is_liquid()) return true;
  // A node that refuses digging, perhaps because of what it holds, is not overwritten even if it
  // is buildable_to.
  if (def->can_dig && !def->can_dig(pos, &player)) return false;
  return def->buildable_to;
}

// The player's main list is shown in two parts: a row of 8, then three rows whose last argument,
// 8, skips the slots already shown.
Form bones_form(const Server& server) {
  Form form;
  return form.size(8, 9)
      .list("current_name", "main", 0, 0.3, 8, 4)
      .list("current_player", "main", 0, 4.85, 8, 1)
      .list("current_player", "main", 0, 6.08, 8, 3, 8)
      .listring("current_name", "main")
      .listring("current_player", "main")
      .add(server.packages.get<default_::Default>().get_hotbar_bg(0, 4.85));
}

int facing_of(const Player& player) { return dir_facedir(player.look_dir()); }

/// Hands over what the player carried, stack by stack.
void empty_pockets(const Bones& bones, Player& player, const std::function<void(const ItemStack&)>& take) {
  Inventory& inventory = *player.inventory();
  // The order of the lists decides who gets room first: what comes later is the first to be left
  // out of a full grave.
  for (const std::string& list : bones.player_inventory_lists)
    for (int slot = 1; slot <= inventory.size(list); ++slot) {
      const ItemStack stack = inventory.get_stack(list, slot);
      // Cleared before the stack is handed on, so it is never in two places.
      inventory.set_stack(list, slot, {});
      if (!stack.empty()) take(stack);
    }
}

/// What the player carried goes into the bones, or lies beside them.
void bury(Grave& grave, Pos pos, Player& player) {
  auto& [server, bones, share_time, share_time_early, t] = grave;
  server.world.set_node(pos, "bones:bones", uint8_t(facing_of(player)));
  auto& meta = server.world.meta(pos);
  // Sized before anything is added, since a list without slots has no room.
  meta.inventory().set_size("main", kSlots);
  empty_pockets(bones, player, [&](const ItemStack& stack) {
    // Asked anew for each stack, so a later one may still fit after an earlier one was thrown out.
    if (meta.inventory().has_room("main", stack))
      meta.inventory().add("main", stack);
    else
      throw_item(grave.server, pos, stack);
  });
  meta.set("form", bones_form(server).text());
  meta.set("owner", player.name());
  // No timer and no "fresh": these bones never age.
  if (share_time == 0) return meta.set("infotext", t("@1's bones", player.name()));
  meta.set("infotext", t("@1's fresh bones", player.name()));
  // Others could not dig on protected ground anyway, so bones there may open sooner.
  const bool sooner = share_time_early != 0 && server.hooks.is_protected(pos, player.name());
  // Starts the clock ahead: with 1200 and 300 it begins at 900 and has 300 seconds left.
  meta.set_int("time", sooner ? int64_t(share_time - share_time_early) : 0);
  server.world.timer(pos).start(kTick);
}

void scatter(Grave& grave, Pos pos, Player& player) {
  empty_pockets(grave.bones, player, [&](const ItemStack& stack) { throw_item(grave.server, pos, stack); });
  throw_item(grave.server, pos, "bones:bones");
}

// Settles the outcome before touching the inventory. Only "keep" and "drop" are compared, so an
// unknown bones_mode acts like "bones".
void on_death(Grave& grave, Player& player) {
  Server& server = grave.server;
  const std::string mode = server.settings.get("bones_mode").value_or("bones"), name = player.name();
  const Pos pos = round_away(player.pos());
  // Logs each death, but chats only when the setting asks for it. The position told is that of the
  // death, even if the bones stand beside it.
  const auto tell = [&](const char* log, const char* chat) {
    server.log.action(name + " dies at " + pos_text(pos) + log);
    if (server.settings.get_bool("bones_position_message", false))
      server.chat_to(name, grave.t(chat, name, pos_text(pos)));
  };
  const auto& lists = grave.bones.player_inventory_lists;
  // Also true when no lists are named at all.
  const bool nothing = std::all_of(lists.begin(), lists.end(),
                                   [&](const std::string& list) { return player.inventory()->is_empty(list); });
  if (mode == "keep" || nothing || server.hooks.is_creative(name)) return tell(". No bones placed", "@1 died at @2.");

  std::optional<Pos> place;
  if (mode != "drop") {
    // Below y = 0 the feet's height rounds down into the floor: under water no air is beside that.
    for (const Pos cell : {pos, round_pos(player.pos())})
      if (!place && may_replace(server, cell, player)) place = cell;
    // Neither cell will do, so look for air among the direct neighbours.
    if (!place) place = server.world.nearest_node(pos, 1, "air");
  }
  // Reached in "drop" mode and when there is no place for a node.
  if (!place) {
    scatter(grave, pos, player);
    return tell(". Inventory dropped", "@1 died at @2, and dropped their inventory.");
  }
  bury(grave, *place, player);
  tell(". Bones placed", "@1 died at @2, and bones were placed.");
}

// The node must go first, so that what rested on it finds the gap.
void clear_away(Server& server, Pos pos) {
  server.world.remove_node(pos);
  server.fall_around(pos);
}

// Last step of emptying a grave: the bones item goes to the taker, or to the ground without room,
// and the node is removed.
void give_bones(Server& server, Pos pos, Actor& taker) {
  const ItemStack bones("bones:bones", 1);
  if (taker.inventory() && taker.inventory()->has_room("main", bones))
    taker.inventory()->add("main", bones);
  else
    server.objects.add_item(pos, bones);
  clear_away(server, pos);
}

// A punch by someone entitled empties the grave into their main list, as far as it fits.
void collect(Server& server, Pos pos, Actor* puncher) {
  if (!is_owner(server, pos, default_::name_of(puncher))) return;
  auto& meta = server.world.meta(pos);
  auto& inventory = meta.inventory();
  Player* const player = as_player(puncher);
  // Punchers that are not players get no items: the contents fly out, and no bones item is given.
  if (!player) {
    for (const ItemStack& stack : inventory.get_list("main"))
      if (!stack.empty()) throw_item(server, pos, stack);
    clear_away(server, pos);
    return;
  }
  if (meta.get("infotext").empty()) return;  // placed by hand
  for (int slot = 1; slot <= inventory.size("main"); ++slot) {
    const ItemStack stack = inventory.get_stack("main", slot);
    // Stops at the first stack that doesn't fit. What was moved stays moved, and a later punch
    // goes on with the rest.
    if (!player->inventory()->has_room("main", stack)) return;
    inventory.set_stack("main", slot, {});
    player->inventory()->add("main", stack);
  }
  give_bones(server, pos, *player);
}

// Timer callback; true keeps the timer running. With a share_time of 1200, a stored 1180 plus 10
// is saved as 1190, and the next 10 reach 1200, which is no longer below the limit.
bool age(Grave& grave, Pos pos, double elapsed) {
  auto& meta = grave.server.world.meta(pos);
  const double time = double(meta.get_int("time")) + elapsed;
  if (time < grave.share_time) {
    meta.set_int("time", std::llround(time));
    return true;
  }
  // Reads the owner for the text, so it has to come before the owner is blanked.
  meta.set("infotext", grave.t("@1's old bones", meta.get("owner")));
  meta.set("owner", "");
  return false;
}

void register_bones(const std::shared_ptr<Grave>& grave) {
  Server& server = grave->server;
  const auto& default_table = server.packages.get<default_::Default>();
  // The allow callbacks answer with the number of items that may move, so 0 forbids it.
  const auto if_owner = [&server](Pos pos, Actor* player, int count) {
    return is_owner(server, pos, default_::name_of(player)) ? count : 0;
  };
  ItemDef def{.description = grave->t("Bones"), .groups = "dig_immediate=2"};
  def.tiles = {"bones_top.png^[transform2",
               "bones_bottom.png",
               "bones_side.png",
               "bones_side.png",
               "bones_rear.png",
               "bones_front.png"};
  def.paramtype2 = ParamType2::facedir;
  def.sounds = default_table.node_sound_gravel_defaults({});
  // Even the owner can't dig bones that still hold something, so contents aren't lost with the
  // node.
  def.can_dig = [&server](Pos pos, Actor* digger) {
    return is_owner(server, pos, default_::name_of(digger)) && server.world.meta(pos).inventory().is_empty("main");
  };
  def.allow_move = [if_owner](Pos pos, const std::string&, int, const std::string&, int, int count, Actor* player) {
    return if_owner(pos, player, count);
  };
  // Things only come out; not even the owner can put any in.
  def.allow_put = [](Pos, const std::string&, int, const ItemStack&, Actor*) { return 0; };
  def.allow_take = [if_owner](Pos pos, const std::string&, int, const ItemStack& stack, Actor* player) {
    return if_owner(pos, player, stack.count());
  };
  // Runs after each take, and finishes the grave once the last stack is gone.
  def.on_take = [&server](Pos pos, const std::string&, int, const ItemStack&, Actor* player) {
    if (player && server.world.meta(pos).inventory().is_empty("main")) give_bones(server, pos, *player);
  };
  def.on_punch = [&server](Pos pos, const Node&, Actor* puncher, const Pointed&) { collect(server, pos, puncher); };
  def.on_timer = [grave](Pos pos, double elapsed) { return age(*grave, pos, elapsed); };
  default_table.set_inventory_action_loggers(def, "bones");
  // Leaves the node as it is and returns an empty list.
  def.extensions.get<default_::BlastNode>().on_blast = [](Pos, double) { return std::vector<std::string>(); };
  server.content.register_node("bones:bones", std::move(def));
}

}  // namespace

void init(Server& server) {
  auto& bones = server.packages.add<Bones>();
  // Without settings this gives 1200 and a quarter of it, 300; setting only share_bones_time to
  // 600 makes the early time 150.
  const double share_time = server.settings.get_number("share_bones_time", 1200);
  const auto grave = std::make_shared<Grave>(
      Grave{server, bones, share_time, server.settings.get_number("share_bones_time_early", share_time / 4)});
  register_bones(grave);
  // The handler shares ownership of the Grave, which thus outlives init.
  server.on_death([grave](Player& player, const HealthReason&) { on_death(*grave, player); });
}

}  // namespace bones
