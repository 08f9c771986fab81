/*
 * Puts loot chests into the dungeons of newly generated land. At start, init fills the slots of
 * DungeonLoot, registers the table of loot and asks the generator to report dungeons and temples.
 * After that, each generated chunk goes through furnish_dungeons, which measures the reported
 * rooms with find_walls, draws up to two of them and has place_chest set and fill a chest in each.
 * Randomness comes from noise at a position, so the same world gives the same chests.
 */
#include "dungeon_loot/parts.h"

namespace dungeon_loot {
namespace {

using engine::Pos;
using engine::Random;
using engine::Server;

// The two ranges leave a gap: a chest at y = -300 gets neither sand nor obsidian.
constexpr Range kNearTheSurface{-64, 32768}, kDeep{-32768, -512};

// What a row leaves out means one item, at any height, in any dungeon.
struct LootRow {
  std::string_view name;
  double chance;
  Range count{1, 1};
  std::optional<Range> y{};
  std::string_view types{};
};
constexpr LootRow kLoot[] = {
    // From all over the world
    {"default:stick", 0.6, {3, 6}},
    {"default:flint", 0.4, {1, 3}},
    {"default:apple", 0.4, {1, 4}},
    {"default:cactus", 0.4, {1, 4}, {}, "sandstone desert"},
    // Minerals and what is made of them
    {"default:coal_lump", 0.9, {1, 12}},
    {"default:gold_ingot", 0.5},
    {"default:steel_ingot", 0.4, {1, 6}},
    {"default:mese_crystal", 0.1, {2, 3}},
    // Tools
    {"default:sword_wood", 0.6},
    {"default:pick_stone", 0.3},
    {"default:axe_diamond", 0.05},
    // What lies around
    {"default:sand", 0.8, {4, 32}, kNearTheSurface, "normal"},
    {"default:desert_sand", 0.8, {4, 32}, kNearTheSurface, "sandstone"},
    {"default:desert_cobble", 0.8, {4, 32}, {}, "desert"},
    {"default:snow", 0.8, {8, 64}, kNearTheSurface, "ice"},
    {"default:dirt", 0.6, {2, 16}, kNearTheSurface, "normal sandstone desert"},
    {"default:obsidian", 0.25, {1, 3}, kDeep},
    {"default:mese", 0.15, {1, 1}, kDeep},
};

constexpr int kRoomsExamined = 8;  // bounds the time that a chunk takes
// Sizes are twice the free cells from the middle to the nearer wall, so 4 asks for two free cells
// on either side.
constexpr int kSmallestRoom = 4, kFewestWalls = 3;

/// Draws that depend on the world and the place alone.
Random random_at(const engine::Noise& noise, Pos pos) {
  // The absolute value comes before the cast because a negative double cannot be converted to an
  // unsigned type. Noise of -0.5 gives the seed 1073741824.
  return Random(uint64_t(std::abs(std::floor(noise.at(engine::Vec3(pos)) * 2147483647))));
}

void place_chest(Server& server, const DungeonLoot& loot, const engine::Noise& noise, const Room& room,
                 Random& random) {
  // Needs at least one wall, which kFewestWalls ensures. The draw starts at 1, hence the
  // subtraction.
  const Wall& wall = room.walls[size_t(random(1, int64_t(room.walls.size())) - 1)];
  const Pos along = wall.facing.x != 0 ? Pos{0, 0, 1} : Pos{1, 0, 0};
  const int size = wall.facing.x != 0 ? room.size_z : room.size_x;
  // Keeps the chest out of the corners: a room of size 8 gives offsets from -3 to 3, the smallest
  // one of size 4 from -1 to 1.
  const Pos chest = wall.pos + wall.facing + along * int(random(1 - size / 2, size / 2 - 1));
  if (server.world.get_node(chest).name != "air") return;
  server.world.set_node(chest, "default:chest", uint8_t(engine::dir_facedir(-wall.facing)));
  // The loot gets a generator of its own, seeded by the chest's place, so it does not depend on
  // how many draws came before.
  fill_chest(server, loot, chest, random_at(noise, chest), room.type);
}

void furnish_dungeons(Server& server, const DungeonLoot& loot, const engine::Noise& noise) {
  std::vector<std::pair<Pos, bool>> places;  // and whether in a temple
  // Dungeons come first, so temples are examined only if fewer than eight dungeons were reported.
  for (const bool temple : {false, true})
    if (const auto found = server.mapgen.chunk_notices().find(temple ? "temple" : "dungeon");
        found != server.mapgen.chunk_notices().end())
      for (const Pos pos : found->second) places.emplace_back(pos, temple);
  if (places.empty()) return;

  // Reads the first place, so the check for an empty list has to come before it.
  Random random = random_at(noise, places[0].first);
  places.resize(std::min(places.size(), size_t(kRoomsExamined)));
  std::vector<Room> rooms;
  for (const auto& [pos, temple] : places)
    if (Room room = find_walls(server, pos, temple);
        std::min(room.size_x, room.size_z) >= kSmallestRoom && room.walls.size() >= kFewestWalls)
      rooms.push_back(std::move(room));
  // The cap matters beyond the count: random_sample would draw from an empty list if asked for
  // more rooms than there are.
  const int chests = std::min(int(random(DungeonLoot::CHESTS_MIN, DungeonLoot::CHESTS_MAX)), int(rooms.size()));
  for (const Room& room : random_sample(random, std::move(rooms), chests))
    place_chest(server, loot, noise, room, random);
}

}  // namespace

void init(Server& server) {
  auto& loot = server.packages.add<DungeonLoot>();
  loot.register_ = [&loot](std::vector<Loot> entries) {
    for (Loot& entry : entries) loot.registered_loot.push_back(std::move(entry));
  };
  loot._internal_get_loot = [&loot](int pos_y, std::string_view type) {
    std::vector<Loot> fitting;
    for (const Loot& entry : loot.registered_loot)
      if ((!entry.y || entry.y->holds(pos_y)) && (entry.types.empty() || entry.types.contains(type)))
        fitting.push_back(entry);
    return fitting;
  };
  for (const LootRow& row : kLoot)
    loot.register_({{.name = std::string(row.name),
                     .chance = row.chance,
                     .count = row.count.max > 1 ? std::optional(row.count) : std::nullopt,
                     .y = row.y,
                     .types = row.types}});

  server.mapgen.want_notices({"dungeon", "temple"});
  // Seeds are read as unsigned and wrapped into the signed type, so 18446744073709551615 becomes
  // -1.
  const auto world_seed = int64_t(std::stoull(server.world_setting("seed").value_or("0")));
  const engine::Noise noise({.spread = {1, 1, 1}, .seed = 10115, .octaves = 4}, world_seed);
  // The callback takes its own copy of noise, which is local to init.
  server.on_chunk_generated([&server, &loot, noise](Pos, Pos, uint64_t) { furnish_dungeons(server, loot, noise); });
}

}  // namespace dungeon_loot
