/*
 * Turns a click with a node in hand into a node in the world, and holds the default handlers for
 * placing, dropping, eating and handing out drops. A click first goes to the pointed node's own
 * handler, unless the player sneaks; if that doesn't answer, a free cell is chosen, then param2,
 * and `put_node` sets the node and runs the callbacks. Stacks are passed by value and what is left
 * is returned, so the caller has to store the result. A PlaceResult without a position means that
 * nothing was placed, though the stack may still have changed in a click handler.
 */
#include <algorithm>
#include <cmath>

#include "engine/server/clicks.h"
#include "engine/server/item_calls.h"

namespace engine {
namespace {

bool is_facing(ParamType2 type) {
  return type == ParamType2::facedir || type == ParamType2::fourdir || type == ParamType2::colorfacedir ||
         type == ParamType2::color4dir;
}
bool is_mounted(ParamType2 type) { return type == ParamType2::wallmounted || type == ParamType2::colorwallmounted; }

/// Players wall in neither themselves nor each other.
bool is_in_the_way(Server& server, Actor* placer, const ItemDef& def, Pos pos) {
  // The traits are those of the node to be placed, not of what is in the cell now. Anything that
  // isn't a walkable full cube, such as a ladder, may share a cell with a player.
  const NodeTraits& traits = server.content.traits(server.content.id(def.name));
  return placer && placer->is_player() && traits.walkable && traits.full_cube && is_anybody_in(server, pos);
}

/// The cell into which a clicked node goes: the pointed one when it can be built over, else the one before it.
std::optional<Pos> free_cell(Server& server, Actor* placer, const Pointed& pointed, const ItemDef& def) {
  for (const Pos pos : {pointed.under, pointed.above}) {
    // The load check comes first, so that traits are asked of loaded cells alone.
    if (!server.world.is_loaded(pos) || !server.world.traits(pos).buildable_to) continue;
    if (is_in_the_way(server, placer, def, pos)) continue;
    // A refusal ends the search instead of trying the next cell. The hook is asked last, so it
    // hears of a cell that would otherwise have been used, and at most once a click.
    if (server.hooks.refuses(pos, name_of(placer))) return {};
    return pos;
  }
  return {};
}

int natural_param2(const ItemDef& def, Actor* placer, const Pointed& pointed, Pos target) {
  // A fixed value in the definition wins over any direction.
  if (def.place_param2) return *def.place_param2;
  if (is_mounted(def.paramtype2))
    return dir_wallmounted(target == pointed.under ? Pos{0, -1, 0} : pointed.under - target);
  // Without a placer there is no direction to take, and the node gets 0.
  return is_facing(def.paramtype2) && placer ? dir_facedir(target - placer->pos()) : 0;
}

struct PlaceRules {
  bool own_callback = true;  // `after_place_node` runs
  bool keep = false;         // the stack isn't used up
};

/// What placing does once cell and param2 are known.
PlaceResult put_node(Server& server, ItemStack stack, const ItemDef& def, Actor* placer, const Pointed& pointed,
                     Pos target, int param2, PlaceRules rules = {}) {
  // Checked before anything changes: a node that would have nothing to hold on to leaves world and
  // stack as they were.
  if (lacks_carrier(server.world, def, target, param2)) return {std::move(stack), {}};
  // The old node must be read before it is overwritten, as the callbacks get it. Param2 is cut to
  // a byte, so 300 would become 44.
  const Node old = server.world.get_node(target), node{def.name, 0, uint8_t(param2)};
  if (!server.world.set_node(target, node)) return {std::move(stack), {}};
  play_at(server, def.sounds.place, target);

  bool keep = rules.keep;
  // Runs before an item is taken, so the callback sees the full count, and what it changes on the
  // stack carries over to the later callbacks and the result.
  if (rules.own_callback && def.after_place_node)
    keep |= server.content.run(def.package, "after_place_node",
                               [&] { return def.after_place_node(target, placer, stack, pointed); });
  // `|=` doesn't short-circuit: the server-wide callbacks run even when the stack is already to be
  // kept.
  keep |= server.node_placed(target, node, placer, old, stack, pointed);
  if (!keep) stack.take(1);
  // Comes last, so the callbacks find the node where it was placed before anything starts to fall.
  server.fall_around(target);
  return {std::move(stack), target};
}

/// The node that a stack is, or none.
const ItemDef* placeable(const Server& server, const ItemStack& stack, const Pointed& pointed) {
  const ItemDef* const def = stack.empty() || !pointed.is_node() ? nullptr : stack.definition(server.content);
  return def && def->is_node() ? def : nullptr;
}

/// Across the wall that is looked at: the axis of a lying trunk.
int lying_along(Actor* placer, const Pointed& pointed) {
  // Without a placer, the line from the clicked face into the node stands in for the look.
  const Vec3 look = placer ? placer->look_dir() : Vec3(pointed.under - pointed.above);
  // A tie between x and z gives 4, as does a look straight up or down.
  return std::abs(look.x) > std::abs(look.z) ? 12 : 4;
}

}  // namespace

bool stands_in(const Player& player, Pos pos) {
  // Only the column that the player's centre rounds to counts, from the feet up to the top of the
  // collision box. Someone standing across two columns doesn't block the second.
  const Pos feet = round_pos(player.pos());
  const Pos head = round_pos(player.pos() + Vec3{0, player.properties().collisionbox.y2, 0});
  return pos.x == feet.x && pos.z == feet.z && pos.y >= feet.y && pos.y <= head.y;
}
bool is_anybody_in(const Server& server, Pos pos) {
  return std::ranges::any_of(server.get_connected_players(), [&](const Player* one) { return stands_in(*one, pos); });
}

bool Server::node_placed(Pos pos, const Node& newnode, Actor* placer, const Node& oldnode, const ItemStack& stack,
                         const Pointed& pointed) {
  return run_all(*this, "on_node_placed", on_node_placed, pos, newnode, placer, oldnode, stack, pointed);
}

// An empty result means that the node has no say and the caller may go on to place. A stack, even
// an unchanged one, means that the click is used up.
std::optional<ItemStack> Server::click_node(const ItemStack& stack, Actor* clicker, const Pointed& pointed) {
  if (!pointed.is_node()) return {};
  const Node node = world.get_node(pointed.under);
  const ItemDef* const def = content.find(node.name);
  if (!def || !def->on_rightclick) return {};
  auto kept = content.run(def->package, "on_rightclick",
                          [&] { return def->on_rightclick(pointed.under, node, clicker, stack, pointed); });
  if (kept) return kept;
  return clicker ? clicker->wielded_item() : stack;  // the handler may have taken from it
}
std::optional<ItemStack> Server::click_through(const ItemStack& stack, Actor* clicker, const Pointed& pointed) {
  // Sneaking skips the node's handler, which is how one builds against a node that reacts to
  // clicks.
  return sneaks(clicker) ? std::nullopt : click_node(stack, clicker, pointed);
}

// Doesn't ask the clicked node first; `place_item` does that before it comes here.
PlaceResult Server::place_node_item(ItemStack stack, Actor* placer, const Pointed& pointed, std::optional<int> param2) {
  const ItemDef* const def = placeable(*this, stack, pointed);
  const auto target = def ? free_cell(*this, placer, pointed, *def) : std::nullopt;
  if (!target) return {std::move(stack), {}};
  // A param2 from the caller beats even the definition's fixed one.
  const int turn = param2 ? *param2 : natural_param2(*def, placer, pointed, *target);
  return put_node(*this, std::move(stack), *def, placer, pointed, *target, turn);
}

PlaceResult Server::place_item(ItemStack stack, Actor* placer, const Pointed& pointed, std::optional<int> param2) {
  if (auto kept = click_through(stack, placer, pointed)) return {std::move(*kept), {}};
  return place_node_item(std::move(stack), placer, pointed, param2);
}

// Places for code, not for a click: players in the cell don't prevent it and param2 is used as
// given. Protection, support and callbacks still count. The stack is made up here, so nobody pays
// for the node.
bool Server::place_node(Pos pos, const Node& node, Actor* placer) {
  ItemStack stack(std::string(node.name), 1);
  const Pointed at = Pointed::node(pos, pos);
  const ItemDef* const def = placeable(*this, stack, at);
  if (!def || !world.is_loaded(pos) || !world.traits(pos).buildable_to || hooks.refuses(pos, name_of(placer)))
    return false;
  return put_node(*this, std::move(stack), *def, placer, at, pos, node.param2).pos.has_value();
}

PlaceResult Server::rotate_and_place(ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (auto kept = click_through(stack, placer, pointed)) return {std::move(*kept), {}};
  const ItemDef* const def = placeable(*this, stack, pointed);
  const auto target = def ? free_cell(*this, placer, pointed, *def) : std::nullopt;
  if (!target) return {std::move(stack), {}};

  // When the pointed node itself is built over, the face doesn't matter and the node is treated as
  // standing on the ground.
  const bool at_side = *target != pointed.under && pointed.above.y == pointed.under.y;
  const bool hangs = *target != pointed.under && pointed.above.y < pointed.under.y;
  // Sneaking swaps the two: at a side the node then stands upright with 0, on a floor or ceiling
  // it lies.
  const bool lies = at_side != sneaks(placer);
  const int param2 = lies ? lying_along(placer, pointed) : hangs ? 20 : 0;
  // Skips `after_place_node`, but the server-wide callbacks still run.
  return put_node(*this, std::move(stack), *def, placer, pointed, *target, param2,
                  {.own_callback = false, .keep = hooks.is_creative(name_of(placer))});
}

void Server::give(Actor& actor, ItemStack stack, std::optional<Vec3> else_at) {
  // What doesn't fit comes back from `add` and falls to the ground below; with no inventory that
  // is the whole stack.
  if (Inventory* const inventory = actor.inventory()) stack = inventory->add("main", std::move(stack));
  if (!stack.empty()) objects.add_item(else_at ? *else_at : actor.pos(), stack);
}

ItemStack Server::drop_item(ItemStack stack, Actor* dropper, Vec3 pos) {
  // Lifts the given position by the height of the dropper's aim, so the item leaves from there and
  // not from the feet.
  if (dropper) pos += dropper->aim_pos() - dropper->pos();
  ObjectRef dropped = objects.add_item(pos, stack, dropper);
  // If no object came to be, the stack goes back to the caller, or it would be lost.
  if (!dropped) return stack;
  if (dropper) dropped.set_velocity(dropper->look_dir() * 2);
  return {};
}

Slot<std::optional<ItemStack>(ItemStack, Actor*, const Pointed&)> Server::eat(int hp, std::string leftover) {
  // The handler keeps `this`, so the server must outlive it.
  return [this, hp, leftover = std::move(leftover)](ItemStack stack, Actor* user,
                                                    const Pointed&) -> std::optional<ItemStack> {
    // Looked up before the take, which may empty the stack.
    const ItemDef* const item = stack.definition(content);
    const ItemStack whole = stack;
    if (!user || stack.take(1).empty()) return stack;
    if (item) play_at(*this, item->sound.eat, user->pos());
    // The leftover goes into the eaten stack when there is room, as after the last bite. Otherwise
    // it goes to the inventory or the ground.
    ItemStack rest = stack.add(content, ItemStack(leftover));
    if (!rest.empty()) give(*user, std::move(rest));
    // Who dies of the meal leaves behind what it has left in the hand.
    if (hp < 0 && user->wielded_item() == whole) user->set_wielded_item(stack);
    // Health changes last, since a deadly meal must find the hand already updated.
    if (ObjectRef eater = user->ref(); hp != 0) eater.set_hp(eater.hp() + hp);
    return stack;
  };
}

// The handlers hold a reference to the server, which has to outlive them.
void add_item_defaults(Server& server) {
  server.content.defaults.on_place = [&server](ItemStack stack, Actor* placer,
                                               const Pointed& pointed) -> std::optional<ItemStack> {
    return server.place_item(std::move(stack), placer, pointed).stack;
  };
  server.content.defaults.on_drop = [&server](ItemStack stack, Actor* dropper, Vec3 pos) -> std::optional<ItemStack> {
    return server.drop_item(std::move(stack), dropper, pos);
  };
  server.content.defaults.on_dig = [&server](Pos pos, const Node& node, Actor* digger) {
    return server.default_dig(pos, node, digger);
  };
  server.hooks.give_drops = [&server](Pos pos, const std::vector<ItemStack>& drops, Actor* digger) {
    Inventory* const inventory = digger ? digger->inventory() : nullptr;
    // Copies each stack, as the list of drops is const and `add` uses the stack up.
    for (ItemStack stack : drops) {
      if (inventory && inventory->has_list("main")) stack = inventory->add("main", std::move(stack));
      if (stack.empty()) continue;
      // Scatters what is left by up to a quarter of a node, so several drops don't lie in one
      // spot.
      const double x = server.random.between(-0.25, 0.25), z = server.random.between(-0.25, 0.25);
      server.objects.add_item(pos + Vec3{x, 0, z}, stack);
    }
  };
}

}  // namespace engine
