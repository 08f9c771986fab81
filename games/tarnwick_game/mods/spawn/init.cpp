/*
 * Places new and respawning players on land of a friendly biome near the middle of the world.
 * Registered callbacks are asked first, in order, and the searched position is used when none of
 * them answers true. The search runs at the first request and its result is kept, so biomes added
 * after that have no effect. Some generators and two settings leave the search out, while the
 * callbacks still run.
 */
#include <set>

#include "spawn/spawn.h"

namespace spawn {
namespace {

using namespace engine;

constexpr int kSpacing = 64, kMostPoints = 128 * 128;
constexpr Pos kStart{0, 8, 0};
constexpr Pos kDirections[4] = {{0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {1, 0, 0}};

/// Walks a square spiral away from the middle until it meets friendly land. Once a run.
struct Search {
  Server& server;
  std::set<std::string> biomes{};
  bool done = false;
  std::optional<Vec3> found{};

  // The biome is tested first, so the spawn level is asked just for points in a friendly one.
  // Either can rule the point out.
  std::optional<Vec3> stand_at(Pos point) const {
    const auto biome = server.mapgen.biome_at(point);
    if (!biome || !biomes.contains(biome->name)) return {};
    const auto level = server.mapgen.spawn_level(point.x, point.z);
    return level ? std::optional(Vec3{double(point.x), double(*level), double(point.z)}) : std::nullopt;
  }

  std::optional<Vec3> run() const {
    const auto [low, high] = server.mapgen.world_corners();
    Pos point = kStart;
    // Here run counts the finished legs and left the steps still to go in this one. Legs grow
    // after each second turn: the lengths are 1, 1, 2, 2, 3, 3 and so on.
    for (int i = 0, run = 0, left = 1; i < kMostPoints; ++i) {
      if (const auto pos = stand_at(point)) return pos;
      point = point + kDirections[run % 4] * kSpacing;
      // The first point beyond a corner ends the whole search; the spiral isn't continued on the
      // other sides.
      if (point.x < low.x || point.x > high.x || point.z < low.z || point.z > high.z) return {};
      if (--left == 0) left = ++run / 2 + 1;
    }
    return {};
  }

  std::optional<Vec3> result() {
    // A search without a result is remembered too, and isn't repeated.
    if (!std::exchange(done, true)) found = run();
    return found;
  }
};

void search_for_land(Server& server, Spawn& spawn) {
  // Both closures below own the search together, which keeps it alive after this function returns.
  const auto search = std::make_shared<Search>(Search{server});
  for (const char* biome : {"taiga", "coniferous_forest", "deciduous_forest", "grassland", "savanna"})
    search->biomes.insert(biome);
  spawn.get_default_pos = [search] { return search->result(); };
  spawn.add_suitable_biome = [&server, search](const std::string& biome) {
    const auto& biomes = server.content.biomes();
    // A biome must be registered before it can be named here, otherwise this throws.
    if (std::none_of(biomes.begin(), biomes.end(), [&](const BiomeDef& def) { return def.name == biome; }))
      throw DefinitionError(server.content.current_package, biome, "biome", "is not registered");
    search->biomes.insert(biome);
  };
}

}  // namespace

void init(Server& server) {
  auto& spawn = server.packages.add<Spawn>();
  spawn.register_on_spawn = [&spawn](auto callback) { spawn.registered_on_spawn.push_back(std::move(callback)); };
  // Elsewhere there are no biomes, or one place is as good as another.
  const std::string generator = server.world_setting("mg_name").value_or("terrain");
  if (generator != "v6" && generator != "singlenode" && generator != "flat") search_for_land(server, spawn);

  const bool default_pos =
      !server.settings.get("static_spawnpoint") && !server.settings.get_bool("engine_spawn", false);
  const auto place = [&server, &spawn, default_pos](Player& player, bool is_new) {
    for (const auto& callback : spawn.registered_on_spawn)
      if (callback(player, is_new)) return true;
    const auto pos = default_pos ? spawn.get_default_pos() : std::nullopt;
    // The place may have been built over since the search, so room is looked for each time: three
    // tree nodes on the spot put the player three higher.
    if (pos) player.set_pos(server.room_at(*pos));
    return pos.has_value();
  };
  server.on_first_join([place](Player& player) { return place(player, true); });
  server.on_respawn([place](Player& player) { return place(player, false); });
}

}  // namespace spawn
