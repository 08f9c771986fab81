/*
 * Turns a player's clicks into calls of item, node and object handlers, and writes the resulting
 * stacks back into the inventory. A left click goes to the item's `on_use` or else becomes a
 * punch; a right click opens a node's form, places, or uses the item on what is pointed at.
 * Handlers may change the inventory, kill the player or remove the target, so the code notes the
 * slot beforehand and looks again at what it needs afterwards.
 */
#include "engine/server/clicks.h"

#include <algorithm>

#include "engine/server/item_calls.h"

namespace engine {
namespace {

/// What a player wields at the click. A handler's stack goes back into that very slot, over whatever it did there; but
/// not when the player has died of it: then death has dealt with what was carried.
class Wielded {
 public:
  // List and slot are noted now, so an answer goes back there even if the handler makes the player
  // wield another slot.
  Wielded(Server& server, Player& player)
      : server_(server),
        player_(player),
        list_(player.wield_list()),
        slot_(player.wield_index()),
        stack(player.inventory()->get_stack(list_, slot_)) {
    // An unknown item falls back to the hand as an empty slot does. Without a registered hand
    // `def` stays null, so callers test it before `run`, which dereferences it.
    const ItemDef* const own = stack.empty() ? nullptr : stack.definition(server.content);
    def = own ? own : server.content.find("");
  }
  void put(std::optional<ItemStack> left) {
    // Without an answer the slot stays as the handler left it.
    if (left && !player_.dead) player_.inventory()->set_stack(list_, slot_, std::move(*left));
  }
  /// Runs an item's `on_use` or the like, and keeps what it answers.
  template <class S>
  bool run(std::string_view what, const S& callback, const Pointed& pointed) {
    // False means that there is no handler. One that ran counts as true whatever it answered, and
    // `left_click` then leaves out the punch.
    if (!callback) return false;
    put(server_.content.run(def->package, what, [&] { return callback(stack, &player_, pointed); }));
    return true;
  }

 private:
  Server& server_;
  Player& player_;
  std::string list_;
  int slot_;

 public:
  // Declared after `player_`, `list_` and `slot_` because members are initialised in the order of
  // declaration, and this one reads all three.
  const ItemStack stack;
  const ItemDef* def;  // the hand's for an empty slot
};

void punch_node(Server& server, Player& player, const Pointed& pointed) {
  const auto node = server.world.get_loaded_node(pointed.under);
  if (!node) return;
  const ItemDef* const def = server.content.find(node->name);
  if (def && def->on_punch)
    server.content.run(def->package, "on_punch", [&] { def->on_punch(pointed.under, *node, &player, pointed); });
  // Runs after the node's own `on_punch`, and also for nodes that have no definition.
  run_all(server, "on_node_punched", server.on_node_punched, pointed.under, *node, &player, pointed);
}

/// How many hits a new tool lasts, 0 = no wear. One that doesn't say wears as from digging nodes of level 0, with the
/// group that lasts longest.
int hit_uses(const ToolCapabilities& tool) {
  if (tool.punch_attack_uses) return *tool.punch_attack_uses;
  int most = 0;
  for (const auto& [name, group] : tool.dig_groups) {
    // One group without wear spares the whole tool, whatever the others say. Otherwise, of groups
    // that last 10 and 30 hits, 30 counts; a tool with no groups gives 0.
    if (group.uses == 0) return 0;
    most = std::max(most, dig_uses(group, 0));
  }
  return most;
}

void punch_object(Server& server, Player& player, ObjectRef target) {
  const ItemStack tool = player.wielded_item();
  auto capabilities = tool.empty() ? std::nullopt : tool.tool_capabilities(server.content);
  const bool armed = capabilities.has_value();
  const ItemDef* const hand = server.content.find("");
  // The hand's capabilities decide the hit, but `armed` stays false, so an item without its own
  // doesn't wear.
  if (!armed && hand) capabilities = hand->tool_capabilities;

  // The time since the last punch must be taken before `last_punch` is set below, or it would be 0
  // each time.
  Punch punch{.puncher = player.ref(), .time_from_last_punch = server.game_time() - player.last_punch};
  if (capabilities) punch.tool_capabilities = *capabilities;
  const Vec3 way = normalize(target.pos() - player.pos());
  // Two objects at the same place give no direction; the look stands in for it.
  punch.dir = way == Vec3{} ? player.look_dir() : way;
  player.last_punch = server.game_time();
  const bool by_our_rules = target.punch(punch);

  const int uses = armed && by_our_rules ? hit_uses(*capabilities) : 0;
  if (uses == 0 || server.hooks.is_creative(player.name())) return;
  ItemStack now = player.wielded_item();  // the handler may have changed it
  // If the handler has put another item into the hand, that one must not wear for this hit.
  if (now.name() != tool.name()) return;
  // Fetched before the wear, since a stack that breaks is empty and no longer leads to its
  // definition and sound.
  const ItemDef* const def = now.definition(server.content);
  now.add_wear_by_uses(server.content, uses);
  if (now.empty() && def) play_at(server, def->sound.breaks, player.pos());
  player.set_wielded_item(std::move(now));
}

}  // namespace

void left_click(Server& server, Player& player, const Pointed& pointed) {
  Wielded wielded(server, player);
  if (wielded.def && wielded.run("on_use", wielded.def->on_use, pointed)) return;
  if (pointed.is_node()) punch_node(server, player, pointed);
  if (pointed.is_object()) punch_object(server, player, pointed.ref);
}

std::optional<Pos> right_click(Server& server, Player& player, const Pointed& pointed) {
  if (pointed.is_node() && !sneaks(&player)) {
    // A form in the metadata opens only for a node without its own `on_rightclick`, and sneaking
    // skips it, so that one can build against such a node.
    const ItemDef* const node = server.world.def(pointed.under);
    const NodeMeta* const meta = std::as_const(server.world).find_meta(pointed.under);
    if (meta && meta->has("form") && !(node && node->on_rightclick)) return pointed.under;
  }
  Wielded wielded(server, player);
  if (!wielded.def) return {};
  if (pointed.is_node()) {
    wielded.run("on_place", wielded.def->on_place, pointed);
    return {};
  }
  wielded.run("on_secondary_use", wielded.def->on_secondary_use, pointed);
  // Tested after `on_secondary_use`, which may have removed the object.
  if (ObjectRef ref = pointed.ref; pointed.is_object() && ref) ref.rightclick(player);
  return {};
}

bool finish_dig(Server& server, Player& player, Pos under) { return server.dig_node(under, &player); }

void drop_wielded(Server& server, Player& player, int count) {
  Wielded wielded(server, player);
  const ItemStack part = wielded.stack.peek(count);
  if (part.empty() || !wielded.def) return;
  const auto& on_drop = wielded.def->on_drop ? wielded.def->on_drop : server.content.defaults.on_drop;
  const auto left =
      server.content.run(wielded.def->package, "on_drop", [&] { return on_drop(part, &player, player.pos()); });
  if (!left) return;
  // The handler saw just the part to drop and answers what is left of it. With 10 wielded, 3 to
  // drop and 1 left over, the slot gets 10 - 3 + 1 = 8. What doesn't fit on the stack, such as
  // another item, is given to the player separately.
  ItemStack rest = wielded.stack;
  rest.take(part.count());
  const ItemStack over = rest.add(server.content, *left);
  wielded.put(std::move(rest));
  if (!over.empty()) server.give(player, over);
}

}  // namespace engine
