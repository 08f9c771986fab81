/*
 * Tests the liquid sounds by placing nodes near a player and comparing the effects sent, with
 * their gain and position. They cover loudness by amount, repetition over time, and the setting
 * for still river water.
 */
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class EnvSoundsTest : public testing::Test {
 protected:
  void fill(Pos min, Pos size, std::string_view node) {
    // Counts along x first, then y, then z: with a size of 5, 2, 1 the index 7 is the cell 2, 1,
    // 0.
    for (int i = 0; i < size.x * size.y * size.z; ++i)
      world.put(min + Pos{i % size.x, i / size.x % size.y, i / size.x / size.y}, node);
  }
  /// What ann hears, a line each.
  std::string heard() {
    std::string lines;
    for (const Effect& effect : world->take_effects()) lines += effect.line + "\n";
    return lines;
  }

  TestWorld world{{.packages = all_packages(), .only = {"env_sounds"}}};
};

TEST_F(EnvSoundsTest, MoreLiquidIsLouder) {
  struct Case {
    std::string_view node;
    Pos min, size;
    std::string hears;
  };
  // Ten flowing water nodes give 0.04 + 10 * 0.004 = 0.08; 125 would give 0.54 and are held at
  // 0.4. The position is the mean of the nodes, so x from 2 to 6 gives 4.
  for (const Case& c : std::initializer_list<Case>{
           {"default:water_source", {2, 1, 0}, {5, 5, 5}, ""},
           {"default:water_flowing", {2, 1, 0}, {5, 2, 1}, "water gain=0.08 pos=4,1.5,0"},
           {"default:river_water_flowing", {2, 1, 0}, {5, 5, 5}, "water gain=0.4 pos=4,3,2"},
           {"default:river_water_source", {2, 1, 0}, {5, 2, 1}, ""},
           {"default:water_flowing", {8, 1, 0}, {3, 1, 1}, "water gain=0.044 pos=8,1,0"},  // one of them in range
           {"default:lava_source", {2, 1, 0}, {5, 2, 1}, "lava gain=0.08 pos=4,1.5,0"},
           {"default:lava_flowing", {2, 1, 0}, {5, 2, 1}, "lava gain=0.02 pos=4,1.5,0"},
           {"default:lava_source", {2, 1, 0}, {5, 5, 5}, "lava gain=0.6 pos=4,3,2"}}) {
    SCOPED_TRACE(c.node);
    fill(c.min, c.size, c.node);
    TestPlayer ann = world.join();  // hears it at once
    EXPECT_EQ(heard(), c.hears.empty() ? "" : "sound env_sounds_" + c.hears + " player=ann\n");
    ann.leave();
    fill(c.min, c.size, "air");
  }
}

TEST_F(EnvSoundsTest, ItGoesOn) {
  world.join();
  world.put({3, 1, 0}, "default:lava_source");
  // A water source makes no sound by default. The ten seconds below let it spread into flowing
  // water, which does.
  world.put({-3, 3, 0}, "default:water_source");
  world.wait(10);
  // Discards what was heard so far, so that only the next seven seconds count.
  heard();
  world.wait(7);
  const std::string lines = heard();
  for (const std::string kind : {"sound env_sounds_water", "sound env_sounds_lava"}) {
    // Seven seconds hold two intervals of 3.5, so each sound must come exactly twice.
    const size_t first = lines.find(kind), second = lines.find(kind, first + 1);
    EXPECT_TRUE(second != lines.npos && lines.find(kind, second + 1) == lines.npos) << lines;
  }
}

TEST(EnvSounds, StillRiversSoundWhenAsked) {
  // The setting is read when the package starts, so it needs a world of its own.
  TestWorld world({.packages = all_packages(), .only = {"env_sounds"}, .settings = {{"river_source_sounds", "true"}}});
  world.put({2, 1, 0}, "default:river_water_source");
  world.join();
  ASSERT_EQ(world->take_effects().size(), 1u);
}

}  // namespace
