/*
 * Tests where players appear, with the map generator's answers replaced. The fixture decides which
 * columns are friendly and records each point that is asked for, so the tests can check the path
 * of the search as well as its result. They cover land that is found, a search that finds nothing,
 * and cases where a callback or a setting takes over.
 */
#include "spawn/spawn.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// Land where one biome covers what `friendly` says, and the columns asked for.
class SpawnTest : public testing::Test {
 protected:
  // The game_commands package is there for /killme, which the last test uses.
  static TestSetup setup(std::map<std::string, std::string> settings = {}, std::string generator = "terrain") {
    return {.packages = all_packages(),
            .only = {"spawn", "game_commands"},
            .settings = std::move(settings),
            .generator = std::move(generator)};
  }
  // Has to come before the first placing, as the search keeps its result. The closure writes to
  // the fixture's list, so the fixture must outlive the world; the tests ensure this by making the
  // world a local variable.
  void explore(TestWorld& world, std::function<bool(int x, int z)> friendly) {
    world->mapgen.instead.biome_at = [=, this](Pos pos) {
      // Search points are multiples of 64, so the division is exact and gives steps from the
      // middle.
      asked.emplace_back(pos.x / 64, pos.z / 64);
      return std::optional(BiomeAt{.name = friendly(pos.x, pos.z) ? "grassland" : "desert"});
    };
    world->mapgen.instead.spawn_level = [](int, int) { return std::optional(kLevel); };  // far above all land
  }
  static constexpr int kLevel = 500;
  using Points = std::vector<std::pair<int, int>>;
  Points asked;
};

TEST_F(SpawnTest, NewcomersStandOnFriendlyLandNearTheMiddle) {
  TestWorld world(setup());
  // This is step (1, 2), the tenth point of the spiral.
  explore(world, [](int x, int z) { return x == 64 && z == 128; });
  TestPlayer ann = world.join();
  EXPECT_EQ(ann->pos(), (Vec3{64, kLevel, 128}));
  EXPECT_EQ(asked, (Points{{0, 0}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}, {1, 0}, {1, 1}, {1, 2}}));
  ann->set_pos({0, 1, 0});
  ann->set_hp(0);
  ann.clients().submit(*ann, {{"respawn", "true"}});
  EXPECT_EQ(ann->pos(), (Vec3{64, kLevel, 128}));
  EXPECT_EQ(asked.size(), 10u);  // looked for once

  for (int y = 0; y < 3; ++y) world.put({64, kLevel + y, 128}, "default:tree");
  world->respawn(*ann);
  EXPECT_EQ(ann->pos(), (Vec3{64, kLevel + 3, 128}));
}

TEST_F(SpawnTest, TheSearchEnds) {
  TestWorld world(setup());
  explore(world, [](int, int) { return false; });
  auto& spawn = world->packages.get<spawn::Spawn>();
  EXPECT_FALSE(spawn.get_default_pos());
  // 128 * 128 points, the search's own limit, reached before the edge of the world.
  EXPECT_EQ(asked.size(), 16384u);
  // After 254 full legs, which are 16256 steps, the walk stands at (-64, 64). The remaining 127
  // steps go towards -z and end at -63.
  EXPECT_EQ(asked.back(), std::pair(-64, -63));
  EXPECT_FALSE(spawn.get_default_pos());
  // An unchanged count shows that the failed search wasn't run again.
  EXPECT_EQ(asked.size(), 16384u);
}

TEST_F(SpawnTest, OthersMayPlaceThem) {
  struct Case {
    std::map<std::string, std::string> settings;
    std::string generator;
    bool bed;
    double x;
  };
  // The x values tell who placed the player: 7 is the callback, 3 the static point, 0 nobody.
  // Friendly land lies at x 64, so a search that ran by mistake would show.
  for (const Case& c : std::initializer_list<Case>{{{{"engine_spawn", "true"}}, "terrain", false, 0},
                                                   {{}, "flat", true, 7},
                                                   {{}, "flat", false, 0},
                                                   {{{"static_spawnpoint", "3,1,0"}}, "flat", false, 3}}) {
    SCOPED_TRACE(c.generator + (c.bed ? " with a bed" : ""));
    TestWorld world(setup(c.settings, c.generator));
    explore(world, [](int x, int) { return x == 64; });
    std::vector<bool> newcomers;
    world->packages.get<spawn::Spawn>().register_on_spawn([&](Player& player, bool is_new) {
      newcomers.push_back(is_new);
      if (c.bed) player.set_pos({7, 1, 0});
      return c.bed;
    });
    TestPlayer ann = world.join();
    EXPECT_EQ(ann->pos().x, c.x);
    // Away from all the expected places, so that x 1 after the command means nobody moved her.
    ann->set_pos({1, 1, 1});
    world->settings.set("enable_damage", "false");
    ann.say("/killme");  // only moves
    const bool placed = c.bed || c.x != 0;
    EXPECT_EQ(ann->pos().x, placed ? c.x : 1);
    EXPECT_EQ(ann.heard().empty(), placed);
    EXPECT_EQ(newcomers.front(), true);
    EXPECT_EQ(newcomers.back(), c.x == 3);  // the command stops at the first that places the player
  }
}

}  // namespace
