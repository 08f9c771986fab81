/*
 * Draws into a grid of cells and then turns the grid into a schematic of named nodes. Limbs and
 * boulders overwrite what is there, while leaves fill only empty cells or replace leaves of a
 * lower chance. hang() and fungus_beyond() look at cells already drawn, so they belong after the
 * wood and leaves they depend on. Cells outside the grid are dropped.
 */
#include "skytrove/drawing.h"

#include <cmath>

namespace skytrove {
namespace {

// high_paleooak() writes the same 12 and 4 by hand, so a change here has to be made there too.
constexpr uint8_t kAlongX = 12, kAlongZ = 4;  // param2 of a trunk that lies

/// 0 to 1, always the same for a cell: what makes drawn shapes uneven.
double rough(Pos at) {
  uint32_t h = uint32_t(at.x) * 0x8da6b343u + uint32_t(at.y) * 0xd8163841u + uint32_t(at.z) * 0xcb1ab31fu;
  h = (h ^ h >> 16) * 0x85ebca6bu;
  h = (h ^ h >> 13) * 0xc2b2ae35u;
  return double(h >> 8) / (1 << 24);
}

}  // namespace

void Drawing::put(Pos pos, Part part, double chance, uint8_t param2) {
  if (holds(pos)) at(pos) = {part, param2, float(chance)};
}

void Drawing::limb(Pos from, Pos to) {
  const Pos way = to - from;
  const int length[] = {std::abs(way.x), std::abs(way.y), std::abs(way.z)};
  uint8_t param2 = 0;
  if (std::max(length[0], length[2]) > length[1]) param2 = length[0] >= length[2] ? kAlongX : kAlongZ;
  int gone[] = {0, 0, 0};
  put(from, trunk, 1, param2);
  for (int steps = length[0] + length[1] + length[2]; steps > 0; --steps) {
    int next = -1;  // the axis that is furthest behind
    // Compares (gone + 0.5) / length by cross-multiplying; a tie goes to y, then x. For a way of
    // {2, 1, 0} the steps are x, y, x. Moving along one axis at a time is what keeps the cells
    // face to face.
    for (const int axis : {1, 0, 2})
      if (gone[axis] < length[axis] &&
          (next < 0 || (2 * gone[axis] + 1) * length[next] < (2 * gone[next] + 1) * length[axis]))
        next = axis;
    ++gone[next];
    from[next] += way[next] < 0 ? -1 : 1;
    put(from, trunk, 1, param2);
  }
}

void Drawing::leaf(Pos pos, double chance) {
  if (!holds(pos)) return;
  Cell& cell = at(pos);
  if (cell.part == nothing || (cell.part == leaves && cell.chance < float(chance))) cell = {leaves, 0, float(chance)};
}

void Drawing::blob(Pos middle, engine::Vec3 radius, int lowest) {
  const int x_reach = int(radius.x), y_reach = int(radius.y), z_reach = int(radius.z);
  for (int z = -z_reach; z <= z_reach; ++z)
    for (int y = lowest * y_reach; y <= y_reach; ++y)
      for (int x = -x_reach; x <= x_reach; ++x) {
        // The extra 0.5 keeps the top layer from shrinking to a single cell: at height 2 its
        // centre is 2 / 2.5 = 0.8 away instead of 1.
        const double away = std::hypot(x / radius.x, y / (radius.y + 0.5), z / radius.z);
        if (away > 1) continue;
        const Pos pos = middle + Pos{x, y, z};
        const bool rim = away > 0.72;
        leaf(pos, !rim || rough(pos) < 0.45 ? 1 : 0.55);
      }
}

void Drawing::hang(int from, double share, double chance) {
  for (int z = -reach_.z; z <= reach_.z; ++z)
    for (int x = -reach_.x; x <= reach_.x; ++x)
      for (int y = size_.y - 1; y > from; --y) {
        const Cell& above = at({x, y, z});
        Cell& cell = at({x, y - 1, z});
        // The swapped coordinates give a different number from the one blob() used for this leaf.
        // Sure leaves at the rim all had less than 0.45 there, so reusing it would turn a share of
        // 0.12 into about 0.27 among them.
        if (above.part == leaves && above.chance == 1 && cell.part == nothing && rough({z, x, y}) < share)
          cell = {fruit, 0, float(chance)};
      }
}

// The way must not be zero, or the walk would never leave a trunk cell.
void Drawing::fungus_beyond(Pos from, Pos way, double chance) {
  while (holds(from) && at(from).part == trunk) from = from + way;
  if (holds(from) && at(from).part != leaves) put(from, fungus, chance);
}

void Drawing::boulder(Pos middle, engine::Vec3 radius, Part part) {
  const int x_reach = int(radius.x), y_reach = int(radius.y), z_reach = int(radius.z);
  for (int z = -z_reach; z <= z_reach; ++z)
    for (int y = -y_reach; y <= y_reach; ++y)
      for (int x = -x_reach; x <= x_reach; ++x) {
        const Pos pos = middle + Pos{x, y, z};
        if (std::hypot(x / radius.x, y / radius.y, z / radius.z) <= 0.94 + 0.12 * rough(pos)) put(pos, part);
      }
}

engine::Schematic Drawing::schematic(const Nodes& nodes, int unforced) const {
  // Indexed by Part, so the order has to follow that enum.
  const engine::SharedName names[] = {"", nodes.trunk, nodes.leaves, nodes.fruit, "skytrove:giantforest_tinderfungus"};
  engine::Schematic schematic{.size = size_};
  schematic.cells.resize(cells_.size());
  for (size_t i = 0; i < cells_.size(); ++i) {
    const Cell& cell = cells_[i];
    if (cell.part == nothing) continue;
    // Undoes the index made in at(). In a grid of size {3, 4, 3}, cell 19 gives 19 / 3 = 6, and 6
    // % 4 = layer 2.
    const int y = int(i) / size_.x % size_.y;
    schematic.cells[i] = {names[cell.part], cell.param2, cell.part == trunk && y >= unforced, cell.chance};
  }
  for (const double chance : layer_chance_)
    if (chance < 1) schematic.layer_probability = layer_chance_;
  return schematic;
}

}  // namespace skytrove
