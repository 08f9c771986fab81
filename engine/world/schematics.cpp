/*
 * Places schematics in the world, turned in quarter steps and thinned by chance. Placement draws
 * the rotation, then the layers, then the cells, collects the result in a buffer of the turned
 * size and writes it in one go. The order of draws matters wherever the same random state should
 * give the same result.
 */
#include "engine/world/schematics.h"

#include "engine/world/world.h"

namespace engine {
namespace {

Pos turn_about_y(Pos v, int quarters) {
  // One turn takes +z to +x and +x to -z. The mask makes -1 count as 3 turns.
  for (int i = 0; i < (quarters & 3); ++i) v = {v.z, v.y, -v.x};
  return v;
}

/// The facedir that points up and back where this one does after the turn.
int turned_facedir(int facedir, int quarters) {
  // Two directions at right angles fix an orientation, so comparing up and back is enough to find
  // the match among the 24.
  const Pos top = turn_about_y(turn_facedir(Pos{0, 1, 0}, facedir), quarters);
  const Pos back = turn_about_y(turn_facedir(Pos{0, 0, 1}, facedir), quarters);
  for (int candidate = 0; candidate < 24; ++candidate)
    if (turn_facedir(Pos{0, 1, 0}, candidate) == top && turn_facedir(Pos{0, 0, 1}, candidate) == back) return candidate;
  return facedir;
}

}  // namespace

std::vector<int> layer_levels(const Schematic& schematic, Random& random) {
  std::vector<int> levels(size_t(schematic.size.y));
  int next = 0;
  for (size_t y = 0; y < levels.size(); ++y) {
    const double chance = schematic.layer_probability.empty() ? 1 : schematic.layer_probability[y];
    // Chances of 1, 0, 1 give levels 0, -1, 1. No number is drawn for a certain layer.
    levels[y] = chance >= 1 || random() < chance ? next++ : -1;
  }
  return levels;
}

uint8_t turn_param2(ParamType2 type, uint8_t param2, int quarters) {
  if ((quarters & 3) == 0) return param2;
  switch (type) {
    case ParamType2::facedir:
    case ParamType2::colorfacedir:
      // The low five bits hold the direction, and the bits above them stay as they are.
      return uint8_t((param2 & ~31) | turned_facedir(param2 & 31, quarters));
    case ParamType2::fourdir:
    case ParamType2::color4dir:
      // Only the low two bits turn: 7 after two turns keeps 4 and gets (7 + 2) & 3 = 1, so 5.
      return uint8_t((param2 & ~3) | ((param2 + quarters) & 3));
    case ParamType2::wallmounted:
    case ParamType2::colorwallmounted:
      // Directions 0 and 1 lie along the axis of the turn, and 6 and 7 aren't turned either.
      if ((param2 & 7) < 2 || (param2 & 7) > 5) return param2;
      return uint8_t((param2 & ~7) | dir_wallmounted(turn_about_y(wallmounted_dir(param2), quarters)));
    default:
      return param2;
  }
}

bool World::place_schematic(Pos pos, std::string_view name, const SchematicPlacement& how) {
  const Schematic* const schematic = content.schematic(name);
  return schematic && place_schematic(pos, *schematic, how);
}

bool World::place_schematic(Pos pos, const Schematic& schematic, const SchematicPlacement& how) {
  const int quarters = how.rotation == Rotation::random ? int(random(0, 3)) : quarter_turns(how.rotation);
  const Pos size = turned_size(schematic.size, quarters);
  // Uses the size after turning. A width of 3 moves the corner by 1, a width of 2 by 0.
  if (how.place_center_x) pos.x -= (size.x - 1) / 2;
  if (how.place_center_z) pos.z -= (size.z - 1) / 2;

  const std::vector<int> levels = layer_levels(schematic, random);
  std::vector<Cell> cells(size_t(size.x) * size_t(size.y) * size_t(size.z));
  // Marks the cells to write; the others leave the world as it is.
  std::vector<uint8_t> write(cells.size());
  for (int z = 0; z < schematic.size.z; ++z)
    for (int y = 0; y < schematic.size.y; ++y) {
      if (levels[size_t(y)] < 0) continue;
      for (int x = 0; x < schematic.size.x; ++x) {
        const SchematicCell& from = schematic.at({x, y, z});
        if (from.node.empty()) continue;
        if (from.probability < 1 && random() >= from.probability) continue;
        const Pos to = turned({x, levels[size_t(y)], z}, schematic.size, quarters);
        // The world isn't written until the end, so this sees what stood there before the
        // placement.
        const ContentId there = cell(pos + to).id;
        if (there != kAir && there != kIgnore && !from.force && !how.force) continue;
        const auto other = how.replacements.find(from.node.text());
        const std::string& name = other == how.replacements.end() ? from.node.text() : other->second;
        const ContentId id = content.id(content.resolve(name));
        const auto i = size_t(to.x + size.x * (to.y + size.y * to.z));
        // The replacement's own param2 type decides how the value turns.
        cells[i] = {id, 0, turn_param2(content.node(id).paramtype2, from.param2, quarters)};
        write[i] = true;
      }
    }
  write_cells(pos, pos + size - Pos{1, 1, 1}, cells.data(), write.data());
  return true;
}

}  // namespace engine
