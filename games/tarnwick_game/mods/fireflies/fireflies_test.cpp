/*
 * Checks insects through their whole life: switching form by the light, being caught with the net,
 * leaving a bottle, and getting a timer when the terrain brings them. Most tests share a fixture
 * with a held time of day and one place where nodes are put. The last one generates real terrain
 * instead, because it is about insects that were never placed by a call that starts their timer.
 */
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class InsectsTest : public testing::Test {
 protected:
  // The clock is held so that the light stays the same while the tests wait.
  InsectsTest() { world->time.hold_time_of_day(true); }

  TestWorld world{{.packages = all_packages(), .only = {"butterflies"}}};
  TestPlayer ann = world.join();
  const Pos place{2, 1, 0};
};

TEST_F(InsectsTest, ComeAndGoWithTheLight) {
  const std::string firefly = "fireflies:firefly", no_firefly = "fireflies:hidden_firefly",
                    butterfly = "butterflies:butterfly_red", no_butterfly = "butterflies:hidden_butterfly_red";
  struct Case {
    double time;
    int light;
    std::string_view firefly, butterfly;
  };
  // The rows sit on both sides of each limit. Fireflies show at light 11 but not at 12,
  // butterflies at 11 but not at 10, so at 11 both are visible.
  for (const Case& c : std::initializer_list<Case>{{0.5, 15, no_firefly, butterfly},
                                                   {0.2365, 12, no_firefly, butterfly},
                                                   {0.232, 11, firefly, butterfly},
                                                   {0.2268, 10, firefly, no_butterfly},
                                                   {0, 3, firefly, no_butterfly}}) {
    SCOPED_TRACE(c.light);
    world->time.set_time_of_day(c.time);
    EXPECT_EQ(world->world.light_at(place), c.light);
    // Starts from the visible and the hidden form of each insect, so both the switch and staying
    // as it is are checked at every light.
    for (const auto& [insect, becomes] : {std::pair(firefly, c.firefly),
                                          {no_firefly, c.firefly},
                                          {butterfly, c.butterfly},
                                          {no_butterfly, c.butterfly}}) {
      world.put(place, insect);
      // A new insect first looks at the light after one second.
      world.wait(1.1);
      EXPECT_EQ(world.node(place), becomes) << insect;
      // The interval must be 30 even after a switch, although the newly set form begins with a
      // timer of one second.
      EXPECT_EQ(world->world.timer(place).timeout(), 30);
      world.put(place, "air");
    }
  }
}

TEST_F(InsectsTest, TheNetAloneCatchesThem) {
  world->time.set_time_of_day(0.5);
  world.put(place, "butterflies:butterfly_white");
  // The hand and the sword come first and must leave the butterfly in place, so that the net still
  // finds one to catch.
  for (const char* const item : {"", "default:sword_steel", "fireflies:bug_net"}) {
    ann.hold(item);
    const Vec3 look = Vec3(place) - ann->eye_pos();
    ann.clients().look(*ann, dir_yaw(look), dir_pitch(look));
    const bool net = item == std::string_view("fireflies:bug_net");
    // Pointing and digging are checked apart, because an insect that can't be pointed at might
    // still be dug by a direct call.
    EXPECT_EQ(world->pointed_by(*ann).under == place, net) << item;
    EXPECT_EQ(ann.dig(place).has_value(), net) << item;
  }
  EXPECT_EQ(ann.count("butterflies:butterfly_white"), 1);
}

TEST_F(InsectsTest, BottlesLetTheirFireflyOut) {
  struct Case {
    std::string_view above, second;
    int guarded;  // height of the cell that is protected, -1 = none
    int flies;    // to which height, 0 = it stays inside
  };
  int guarded = -1;
  // A guarded height of -1 means the cell below the bottle, which letting a firefly out doesn't
  // ask about.
  world->hooks.is_protected = [&](Pos pos, const std::string&) { return pos == place + Pos{0, guarded, 0}; };
  // The firefly prefers the upper cell and takes the lower one if the upper is blocked or
  // protected. Glass directly above keeps it inside even though the cell beyond is free.
  for (const Case& c : std::initializer_list<Case>{{"air", "air", -1, 2},
                                                   {"air", "default:stone", -1, 1},
                                                   {"default:glass", "air", -1, 0},
                                                   {"air", "air", 2, 1},
                                                   {"air", "default:stone", 1, 0},
                                                   {"air", "air", 0, 0}}) {
    SCOPED_TRACE(fmt::format("below {} and {}, guarded: {}", c.above, c.second, c.guarded));
    world.put(place, "fireflies:firefly_bottle");
    world.put(place + Pos{0, 1, 0}, c.above);
    world.put(place + Pos{0, 2, 0}, c.second);
    guarded = c.guarded;
    ann.right(place);
    EXPECT_EQ(world.node(place), c.flies ? "vessels:glass_bottle" : "fireflies:firefly_bottle");
    for (const int height : {1, 2})
      EXPECT_EQ(world.node(place + Pos{0, height, 0}) == "fireflies:firefly", height == c.flies) << height;
    guarded = -1;
  }
}

TEST(GeneratedInsects, HaveTheirTimer) {
  TestWorld world({.packages = all_packages(), .only = {"butterflies"}, .generator = "terrain"});
  size_t fireflies = 0, butterflies = 0;
  // Walks along x in steps of 80 until both kinds have turned up, skipping other biomes so that no
  // time goes into generating them.
  for (int x = -1000; x <= 1000 && (fireflies == 0 || butterflies == 0); x += 80) {
    if (world->mapgen.biome_at({x, 5, 0})->name != "deciduous_forest") continue;
    const Vec3 min(x - 40, 1, -40), max(x + 40, 40, 40);
    world->world.generate_area(min, max);
    // The terrain places fireflies in their hidden form, which isn't catchable, so they have to be
    // searched for by name.
    const auto found = world->world.nodes_by_name(min, max, "fireflies:hidden_firefly group:catchable");
    for (const auto& [name, places] : found) {
      (name == "fireflies:hidden_firefly" ? fireflies : butterflies) += places.size();
      for (const Pos pos : places) EXPECT_TRUE(world->world.timer(pos).is_running()) << name << pos_text(pos);
    }
  }
  // Without this the test would pass on terrain that has no insects at all.
  EXPECT_TRUE(fireflies > 0 && butterflies > 0) << fireflies << " and " << butterflies;
}

}  // namespace
