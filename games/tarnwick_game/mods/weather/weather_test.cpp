/*
 * Checks that clouds change with game time yet come back the same after a rejoin and a restart,
 * that they keep to the limits the humidity sets, and that they stay away where weather is off.
 */
#include "weather/weather.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

TestSetup weather_only(std::string generator = "flat", std::map<std::string, std::string> settings = {}) {
  return {.packages = all_packages(),
          .only = {"weather"},
          .settings = std::move(settings),
          .generator = std::move(generator)};
}

TEST(Weather, CloudsDriftOnWhereTheyWere) {
  TestWorld world(weather_only());
  TestPlayer ann = world.join();
  world->step(3000);
  // A step as long as the update interval follows the long one, so that the clouds are set for the
  // new time before they are read.
  world->step(8);
  const Table early = ann->clouds;
  world->step(100);
  world->step(8);
  EXPECT_NE(serialize(early), serialize(ann->clouds));

  ann.leave();
  world.join();
  const Table clouds = ann->clouds;
  world.restart();
  // Equal clouds need an equal time offset, so it must have come back from storage and not been
  // drawn anew.
  EXPECT_EQ(serialize(world.join()->clouds), serialize(clouds));
}

TEST(Weather, FollowsTheHumidity) {
  TestWorld world(weather_only());
  TestPlayer ann = world.join();
  for (const auto& [humidity, densest, thickest] : {std::tuple(0, 0.25, 8), {50, 0.8, 16}, {100, 1.0, 32}}) {
    SCOPED_TRACE(humidity);
    world->mapgen.instead.biome_at = [h = humidity](Pos) { return BiomeAt{.humidity = double(h)}; };
    double most_dense = 0, most_thick = 0;
    // Fifty steps of 300 cover 25 times the noise's spread of 600, enough for the highest values
    // to come near their limits.
    for (int i = 0; i < 50; ++i) {
      world->step(300);
      // A missing density reads as -1 and fails the range check below.
      const double density = ann->clouds["density"].number_or(-1), thickness = ann->clouds["thickness"].number_or(0);
      EXPECT_TRUE(density >= 0 && density <= densest + 1e-9) << density;
      EXPECT_TRUE(thickness >= 2 && thickness <= thickest) << thickness;
      EXPECT_NEAR(ann->lighting["shadow_intensity"].number_or(-1), 0.7 * (1 - density), 1e-9);
      most_dense = std::max(most_dense, density);
      most_thick = std::max(most_thick, thickness);
    }
    EXPECT_GT(most_dense, densest * 0.8);
    EXPECT_GT(most_thick, thickest * 0.8);
  }
}

TEST(Weather, StaysAwayWhereItIsNotWanted) {
  TestWorld off(weather_only("flat", {{"enable_weather", "false"}})), void_world(weather_only("singlenode"));
  TestPlayer ann = off.join(), bob = void_world.join("bob");
  // Gives the regular update a chance to run, so empty tables don't just mean that nothing has
  // happened yet.
  off.wait(1);
  void_world.wait(1);
  EXPECT_TRUE(ann->clouds.empty() && ann->lighting.empty() && bob->clouds.empty());
  EXPECT_EQ(bob->lighting["shadow_intensity"].number_or(0), 0.33);
}

}  // namespace
