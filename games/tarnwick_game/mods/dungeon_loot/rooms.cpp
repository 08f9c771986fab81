/*
 * Measures a dungeon room by walking from a floor cell in four directions to the first solid node,
 * and tells its type from the biome.
 */
#include "dungeon_loot/parts.h"

namespace dungeon_loot {
namespace {

using engine::Pos;

constexpr int kReach = 9;  // half of the largest room

std::string_view dungeon_type(engine::Server& server, Pos pos, bool is_temple) {
  const auto biome = server.mapgen.biome_at(pos);
  const std::string name = biome ? biome->name : "";
  // Prefixes also catch variants such as "icesheet_ocean". "sandstone_desert" does not start with
  // "desert", so it reaches its own test.
  if (is_temple || name.starts_with("desert")) return "desert";
  if (name.starts_with("sandstone_desert")) return "sandstone";
  if (name.starts_with("icesheet")) return "ice";
  return "normal";
}

}  // namespace

Room find_walls(engine::Server& server, Pos middle, bool is_temple) {
  const auto is_solid = [&](Pos pos) {
    const std::string_view node = server.world.get_node(pos).name;
    return node != "air" && node != "ignore";
  };
  Room room;
  int half_x = 0, half_z = 0;
  for (const Pos way : {Pos{1, 0, 0}, Pos{-1, 0, 0}, Pos{0, 0, 1}, Pos{0, 0, -1}}) {
    int steps = 1;
    while (steps <= kReach && !is_solid(middle + way * steps)) ++steps;
    if (steps > kReach) continue;
    const Pos wall = middle + way * steps, floor = wall - way - Pos{0, 1, 0};
    // An opening at floor level or above the wall node disqualifies that direction.
    if (!is_solid(floor) || !is_solid(wall + Pos{0, 1, 0})) continue;
    room.walls.push_back({wall, -way});
    int& half = way.x != 0 ? half_x : half_z;
    // The nearer wall counts: 3 and 5 free cells give a size of 6. Zero means not measured yet.
    half = half == 0 ? steps - 1 : std::min(half, steps - 1);
  }
  room.size_x = 2 * half_x;
  room.size_z = 2 * half_z;
  room.type = dungeon_type(server, middle, is_temple);
  return room;
}

}  // namespace dungeon_loot
