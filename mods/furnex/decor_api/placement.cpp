/*
 * Measures which cells a piece takes up and whether they are clear. cells_around() makes a range
 * of cells out of boxes; has_room() turns that range the way the node stands and asks is_free()
 * about it, leaving out the piece's own cell. The node has to stand already, unless the caller
 * gives its turn.
 */
#include <algorithm>
#include <cmath>

#include "furnex/decor_api/decor.h"

namespace furnex {
namespace {

/// How many cells on a side reaches into; one that ends at a cell's border stays in it.
int cells(double side) {
  // 0.5 gives 0, 0.6 gives 1 and -1.6 gives -2. The 1e-9 keeps a border such as 1.5 from reaching
  // into the next cell through a rounding error.
  const int out = std::max(0, int(std::ceil(std::abs(side) - 0.5 - 1e-9)));
  return side < 0 ? -out : out;
}

/// The quarter turns by which a piece's boxes are turned; none when it lies or hangs from a ceiling.
std::optional<int> turns(const ItemDef& def, int param2) {
  switch (def.paramtype2) {
    case ParamType2::facedir:
    case ParamType2::colorfacedir:
      return param2 % 32 < 4 ? std::optional(param2 % 32) : std::nullopt;
    case ParamType2::wallmounted:
    case ParamType2::colorwallmounted: {
      const Pos wall = wallmounted_dir(param2 % 8);
      return wall.y == 0 ? std::optional(dir_facedir(wall)) : std::nullopt;
    }
    default:
      return {};
  }
}

}  // namespace

bool is_free(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  // A loaded node without a definition isn't free, but a cell that isn't loaded is; callers who
  // mind have to ask is_loaded() themselves.
  return !server.world.is_loaded(pos) || (def && def->drawtype == DrawType::airlike);
}

std::pair<Pos, Pos> cells_around(const std::vector<Box>& boxes) {
  if (boxes.empty()) return {};
  Vec3 low = boxes.front().min(), high;
  for (const Box& box : boxes)
    for (int axis = 0; axis < 3; ++axis) {
      low[axis] = std::min(low[axis], box.min()[axis]);
      high[axis] = std::max(high[axis], box.max()[axis]);
    }
  return {{cells(low.x), cells(low.y), cells(low.z)}, {cells(high.x), cells(high.y), cells(high.z)}};
}

bool has_room(const Server& server, Pos pos, std::string_view name, std::optional<int> turn) {
  const ItemDef *const piece = server.content.find(name), *const here = server.world.def(pos);
  const Piece* const rules = piece ? piece->extensions.find<Piece>() : nullptr;
  if (!rules || !rules->needs_room || !here) return true;
  if (!turn) turn = turns(*here, server.world.get_node(pos).param2);
  if (!turn) return true;

  const auto [low, high] = cells_around(piece->selection_box.fixed);
  // Turning can swap the ends: a half turn takes (1, 0, 0) to (-1, 0, 0), so the loops sort them
  // anew.
  const Pos a = turn_facedir(low, *turn), b = turn_facedir(high, *turn);
  for (int x = std::min(a.x, b.x); x <= std::max(a.x, b.x); ++x)
    for (int y = std::min(a.y, b.y); y <= std::max(a.y, b.y); ++y)
      for (int z = std::min(a.z, b.z); z <= std::max(a.z, b.z); ++z)
        if (Pos{x, y, z} != Pos{} && !is_free(server, pos + Pos{x, y, z})) return false;
  return true;
}

}  // namespace furnex
