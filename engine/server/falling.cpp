/*
 * Decides which nodes lose their hold and sets them loose. fall_at turns an unsupported falling
 * node into a FALLING_NODE entity, or an attached node without its carrier into dropped items.
 * fall_around spreads this from one cell to its neighbours through a queue shared by nested calls.
 */
#include <utility>

#include "engine/server/falling_node.h"
#include "engine/server/item_calls.h"

namespace engine {
namespace {

/// Where an attached node's carrier stands.
Pos carrier_dir(const ItemDef& def, int param2) {
  // Only the wallmounted types read a direction from param2; others stand on the cell below.
  const bool mounted = def.paramtype2 == ParamType2::wallmounted || def.paramtype2 == ParamType2::colorwallmounted;
  return mounted ? wallmounted_dir(param2) : Pos{0, -1, 0};
}

// An unloaded cell counts as support, so nothing falls into it.
bool gives_way(const World& world, Pos pos) { return world.is_loaded(pos) && !world.traits(pos).walkable; }

}  // namespace

void fall_off(Server& server, Pos pos, const Node& node, const ItemDef& def) {
  std::vector<ItemStack> drops = server.node_drops(node);
  const NodeMeta* const meta = std::as_const(server.world).find_meta(pos);
  if (def.preserve_metadata) {
    const NodeTable contents = meta ? meta->copy() : NodeTable();
    // Runs while the node still stands, and may change the drops before they are laid out.
    server.content.run(def.package, "preserve_metadata", [&] { def.preserve_metadata(pos, node, contents, drops); });
  }
  server.world.remove_node(pos);
  for (const ItemStack& stack : drops) server.objects.add_item(pos, stack);
}

bool lacks_carrier(const World& world, const ItemDef& def, Pos pos, int param2) {
  return def.groups["attached_node"] > 0 && gives_way(world, pos + carrier_dir(def, param2));
}

bool Server::fall_at(Pos pos) {
  const Cell cell = world.cell(pos);
  if (cell.id == kAir || cell.id == kIgnore) return false;
  const ItemDef& def = content.node(cell.id);
  if (def.groups["falling_node"] > 0 && gives_way(world, down(pos))) {
    const Node node = world.get_node(pos);
    const NodeMeta* const meta = std::as_const(world).find_meta(pos);
    // The entity comes first: if it can't be created, the node stays and nothing is lost.
    if (!objects.add_entity(pos, FALLING_NODE, FallingNode::staticdata_of(node, meta))) return false;
    world.remove_node(pos);
    return true;
  }
  if (!lacks_carrier(world, def, pos, cell.param2)) return false;
  fall_off(*this, pos, world.get_node(pos), def);
  return true;
}

void Server::fall_around(Pos start) {
  std::deque<Pos>& unsettled = impl_->unsettled;
  unsettled.push_back(start);
  if (unsettled.size() > 1) return;  // asked by a callback: the call that is at work goes on with it
  // Empties the queue even when a callback throws. Leftovers would make later calls return at
  // once.
  struct Settled {
    std::deque<Pos>& cells;
    ~Settled() { cells.clear(); }
  } const settled{unsettled};
  // A cell is popped only after its work is done, so the queue is never empty while callbacks run,
  // and a nested call can tell that it is nested.
  for (; !unsettled.empty(); unsettled.pop_front()) {
    const Pos pos = unsettled.front();
    fall_at(pos);
    for (const Pos side : kFaces)
      if (fall_at(pos + side)) unsettled.push_back(pos + side);
  }
}

}  // namespace engine
