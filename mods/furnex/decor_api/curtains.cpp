/*
 * Hangs curtains under rails and lets a right click slide a whole column sideways. The top piece
 * has rings and hangs on the rail; those without rings hang below another curtain. A click gives a
 * direction along the rail, and slide() then moves the column node by node from the top, pushing
 * columns of the same family ahead. Digging one piece drops all that hang below it.
 */
#include "furnex/decor_api/uses.h"

namespace furnex {
namespace {

constexpr int kLongest = 50;  // nodes above and below the one that is pulled

const Curtain* curtain_at(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  return def ? def->extensions.find<Curtain>() : nullptr;
}
bool is_rail(const Server& server, Pos pos) { return server.world.in_group(pos, "hanger"); }

bool can_hang(const Server& server, Pos pos, const Curtain& curtain) {
  return is_rail(server, up(pos)) ? curtain.with_rings : !curtain.with_rings && curtain_at(server, up(pos));
}

/// Along the rail, to the side that the player looks to.
std::optional<Pos> pull(const Node& node, const Actor& player) {
  const Pos along = right_of(node.param2 % 32);
  const double way = dot(player.look_dir(), along);
  // Looking straight at the curtain gives no side, so nothing moves.
  if (std::abs(way) < 1e-6) return {};
  return way > 0 ? along : -along;
}

void move_node(Server& server, Pos from, Pos to) {
  const Node node = server.world.get_node(from);
  // Node and metadata are copied before the old cell is cleared, and it is cleared only if the new
  // one took the node. Removing isn't digging, so the pieces below don't drop.
  const NodeTable meta = server.world.meta(from).copy();
  if (!server.world.set_node(to, node)) return;
  server.world.meta(to).assign(meta);
  server.world.remove_node(from);
}

/// The whole column goes, as far down as there is room. One in its way goes first.
bool slide(Server& server, Pos pos, Pos way, const Curtain& kind) {
  const auto same = [&](Pos at) {
    const Curtain* const there = curtain_at(server, at);
    return there && there->family == kind.family ? there : nullptr;
  };
  int height = 0;
  while (height < kLongest && same(up(pos, height + 1))) ++height;
  const Pos rail = up(pos, height + 1);
  // The caller must pass a curtain of this family at `pos`, as the top is dereferenced unchecked.
  // The missing rail at the end also stops a chain of pushed columns.
  if (!same(down(rail))->with_rings || !is_rail(server, rail) || !is_rail(server, rail + way)) return false;
  server.play_sound(std::string(kind.sound), {.pos = Vec3(pos), .max_hear_distance = 10}, true);
  bool moved = false;
  for (; height >= -kLongest && same(up(pos, height)); --height) {
    const Pos from = up(pos, height), to = from + way;
    // The neighbour is moved by the same step, and if it can't, this column stops as well. The
    // cell is still tested afterwards, since the neighbour may have moved only in part.
    if (same(to) && !slide(server, to, way, kind)) break;
    if (!server.world.is_loaded(to) || !is_free(server, to)) break;
    move_node(server, from, to);
    moved = true;
  }
  return moved;
}

}  // namespace

void drop_curtains(Server& server, Pos top) {
  for (; curtain_at(server, top); top = down(top)) {
    // The drops are read first, while the node is still there.
    const auto drops = server.node_drops(server.world.get_node(top));
    server.world.remove_node(top);
    server.hooks.give_drops(top, drops, nullptr);
  }
}

void add_curtain(Server& server, PieceDef& piece, const Curtain& curtain) {
  piece.type = "curtain";
  ItemDef& node = piece.node;
  node.extensions.get<Curtain>() = curtain;
  node.extensions.get<default_::RotateNode>();  // it hangs along its rail
  node.after_place_node = [&server, curtain](Pos pos, Actor*, ItemStack&, const Pointed&) {
    // False lets the engine take the item; true, after the removal, leaves it in the hand.
    if (can_hang(server, pos, curtain)) return false;
    server.world.remove_node(pos);
    return true;
  };
  node.after_dig_node = [&server](Pos pos, const Node&, const NodeTable&, Actor*) { drop_curtains(server, down(pos)); };
  node.on_rightclick = [&server, curtain](Pos pos, const Node& here, Actor* clicker, ItemStack,
                                          const Pointed&) -> std::optional<ItemStack> {
    if (const auto way = clicker ? pull(here, *clicker) : std::nullopt) slide(server, pos, *way, curtain);
    return {};
  };
}

}  // namespace furnex
