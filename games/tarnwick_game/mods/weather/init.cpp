/*
 * Gives each player's sky clouds and shadows that change with game time and with the humidity
 * where the player stands. update asks the get slot for a Sky for each connected player and
 * applies the parts that are present. init first fills the slot with a getter that returns an
 * empty Sky, and replaces it only if weather is enabled and the map generator suits it; the
 * callbacks read the slot on each run, so they pick up the replacement.
 */
#include "weather/weather.h"

namespace weather {
namespace {

using namespace engine;

constexpr double kUpdate = 8;

void light_sky(Player& player, const Lighting& lighting) {
  player.lighting.set("shadow_intensity", lighting.shadow_intensity);
  player.lighting.set("bloom_intensity", lighting.bloom_intensity);
  player.lighting.set("volumetric_light", lighting.volumetric_light);
}

void update(Server& server, Weather& weather) {
  for (Player* const player : server.get_connected_players()) {
    const Sky sky = weather.get(*player);
    if (sky.clouds) {
      player->clouds.set("density", sky.clouds->density);
      player->clouds.set("thickness", sky.clouds->thickness);
      player->clouds.set("speed", Table{{"x", sky.clouds->speed_x}, {"z", sky.clouds->speed_z}});
    }
    if (sky.lighting) light_sky(*player, *sky.lighting);
  }
}

/// Wanders with the game's time.
Noise wander(double offset, double scale, int seed) {
  // A single octave keeps the value within scale of offset: 0.5 and 0.5 give 0 to 1, 0 and 1 give
  // -1 to 1. clouded_sky multiplies by its limits on that ground.
  return Noise(
      {.offset = offset, .scale = scale, .spread = {600, 600, 600}, .seed = seed, .octaves = 1, .persistence = 0});
}

struct Wandering {
  Noise density = wander(0.5, 0.5, 813), thickness = wander(0.5, 0.5, 96), speed_x = wander(0, 1, 911923),
        speed_z = wander(0, 1, 5728);
};

Sky clouded_sky(const Wandering& noise, double t, double humidity) {
  // Humidity 50 gives a limit of 16 for thickness and 0.8 for density. At 0 they are 8 (raised
  // from 0) and 0.25, at 100 they are 32 and 1.0 (cut from 1.35).
  const double thickest = std::clamp(32 * humidity / 100, 8.0, 32.0);
  const double densest = std::clamp(0.8 + (humidity - 50) / 50 * 0.55, 0.2, 1.0);  // few small clouds even when dry
  const double density = noise.density.at(t, 0) * densest;
  return {.clouds = Clouds{.density = density,
                           .thickness = std::max(2.0, std::floor(noise.thickness.at(t, 0) * thickest)),
                           .speed_x = noise.speed_x.at(t, 0) * 4,
                           .speed_z = noise.speed_z.at(t, 0) * 4},
          .lighting = Lighting{.shadow_intensity = 0.7 * (1 - density)}};
}

/// Drawn once per world, so that worlds differ in their weather.
int64_t time_offset(Server& server) {
  PackageStorage storage = server.storage();
  // Tests for empty text and not for zero, because 0 is one of the numbers that can be drawn.
  if (storage.get("time_offset").empty()) storage.set_int("time_offset", server.random(0, 300000));
  return storage.get_int("time_offset");
}

}  // namespace

void init(Server& server) {
  auto& weather = server.packages.add<Weather>();
  weather.get = [](Player&) { return Sky(); };
  server.every(
      kUpdate, [&server, &weather] { update(server, weather); }, 0);
  // Spares a newcomer the wait for the next regular update; the other players are refreshed along
  // the way.
  server.on_join([&server, &weather](Player&, std::optional<int64_t>) { update(server, weather); });
  if (!server.settings.get_bool("enable_weather", true)) return;

  const auto generator = server.world_setting("mg_name");
  if (generator == "v6" || generator == "singlenode") {
    // While get returns an empty Sky, update doesn't touch the lighting, so these shadows stay as
    // set at the join.
    server.on_join([](Player& player, std::optional<int64_t>) { light_sky(player, {.shadow_intensity = 0.33}); });
    return;
  }
  weather.get = [&server, offset = time_offset(server), noise = Wandering()](Player& player) {
    const double t = std::floor(server.game_time() - double(offset));
    // Without a biome the humidity counts as 50.
    const auto biome = server.mapgen.biome_at(round_pos(player.pos()));
    return clouded_sky(noise, t, biome ? biome->humidity : 50);
  };
}

}  // namespace weather
