/*
 * Carries a node down as an entity and makes it a node again where something stops it. on_step
 * looks through the cells passed since the last step, and land then tries to place the node. If
 * takes_cell refuses the place, the node's drops and the contents of its inventories are laid
 * there as items.
 */
#include "engine/server/falling_node.h"

#include <cmath>

#include "engine/server/item_calls.h"

namespace engine {
namespace {

// The border of the loaded world stops a node like solid ground.
bool stops(const World& world, Pos pos) { return !world.is_loaded(pos) || world.traits(pos).walkable; }

/// The next cell above with nothing solid in it: a node that rested on the way may have been overtaken.
Pos first_above(const World& world, Pos pos) {
  // Gives up after 16 cells; takes_cell then judges whatever cell was reached.
  for (int tries = 0; tries < 16 && world.is_loaded(pos) && world.traits(pos).walkable; ++tries) pos = up(pos);
  return pos;
}

/// Whether a falling node can stand where it came to rest: what is in its way has then gone.
bool takes_cell(Server& server, const ItemDef* falling, const NodeMeta& meta, Pos pos) {
  if (!server.world.is_loaded(pos)) return false;
  const NodeTraits& there = server.world.traits(pos);
  // Such a cell is simply overwritten, without drops or callbacks.
  if (there.buildable_to || there.liquid) return true;
  const ItemDef* const def = server.world.def(pos);
  if (!def || there.walkable || !falling || !falling->crushes) return false;
  // Both sides have to agree before anything is removed, each callback running under its own
  // package. There is no digger, hence the null actor.
  if (!server.content.run(def->package, "can_dig", [&] { return def->can_dig(pos, nullptr); })) return false;
  if (!server.content.run(falling->package, "crushes", [&] { return falling->crushes(pos, meta.copy()); }))
    return false;
  fall_off(server, pos, server.world.get_node(pos), *def);
  return true;
}

}  // namespace

FallingNode::FallingNode() { properties.visual = "node"; }

// The keys have to match those of the saved fields in the class, or the node loses its name,
// param2 or metadata.
std::string FallingNode::staticdata_of(const Node& node, const NodeMeta* meta) {
  return serialize(Table{
      {"name", node.name}, {"param2", node.param2}, {"meta", meta && !meta->empty() ? meta->to_table() : Table()}});
}

void FallingNode::on_activate(const std::string&, double) {
  if (name_.empty()) return object.remove();
  properties.wield_item = name_;
  height_ = object.pos().y;
  object.set_armor_groups("immortal=1");
  object.set_acceleration({0, -server->settings.get_number("movement_gravity"), 0});
}

void FallingNode::on_step(double, const MoveResult&) {
  const Vec3 pos = object.pos();
  Pos cell = round_pos(pos);
  // Falling from 5 to 2.4 in one step checks the cells 5, 4 and 3, so a fast node can't pass
  // through a thin floor. Cell 2 gets its turn once the node has come down to its middle.
  for (cell.y = int(std::floor(height_)); cell.y >= pos.y; --cell.y) {
    if (stops(server->world, cell)) return land(first_above(server->world, cell));  // filled while it came down
    if (stops(server->world, down(cell))) return land(cell);
  }
  height_ = pos.y;
}

void FallingNode::land(Pos pos) {
  Server& game = *server;
  object.remove();
  NodeMeta meta(game.content);
  meta.from_table(meta_);
  if (takes_cell(game, game.content.find(name_), meta, pos)) {
    game.world.set_node(pos, name_, param2_);
    if (!meta.empty()) game.world.meta(pos).assign(meta.copy());
    // The new node may itself lack support or change what its neighbours rest on.
    return game.fall_around(pos);
  }
  for (const ItemStack& drop : game.node_drops(Node{name_, 0, param2_})) game.objects.add_item(pos, drop);
  for (const std::string& list : meta.inventory().lists())
    for (const ItemStack& stack : meta.inventory().get_list(list)) game.objects.add_item(pos, stack);
}

void add_falling_node(Server& server) {
  server.content.register_entity(":" + std::string(FALLING_NODE), FallingNode());
}

}  // namespace engine
