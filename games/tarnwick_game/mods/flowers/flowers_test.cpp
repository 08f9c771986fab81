/*
 * Checks spreading of flowers and mushrooms and the placing of waterlilies in a small test world.
 * Most tests walk a table of cases: each row rebuilds a patch of ground, triggers one action and
 * compares the nodes found afterwards. The spread slots are called directly where a single attempt
 * matters, while the meadow test lets the timed block modifier run. Time of day is held still, so
 * that light depends on the row alone.
 */
#include "flowers/flowers.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class FlowersTest : public testing::Test {
 protected:
  // Holding noon keeps the light from changing while a test steps the world.
  FlowersTest() {
    world.join();
    world->time.set_time_of_day(0.5);
    world->time.hold_time_of_day(true);
  }
  // Both corners are included. A corner pair may name a single layer: from middle - {4, 1, 4} to
  // middle + {4, -1, 4} covers y = 0 alone, as middle has y = 1.
  void fill(Pos min, Pos max, std::string_view node) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) world.put({x, y, z}, node);
  }
  // Counts in a box that reaches 20 nodes to each side of middle, well past the reach of one
  // spread. The plant that spreads is counted too.
  int count(std::string_view names) { return int(world->world.nodes_in_area(min_, max_, names).positions.size()); }

  TestWorld world{{.packages = all_packages(), .only = {"flowers"}}};
  const Pos middle{10, 1, 0}, min_{-10, -2, -20}, max_{30, 6, 20};
};

TEST_F(FlowersTest, FlowersSpreadInTheLight) {
  struct Case {
    std::string_view ground, around;
    double time;
    int others;  // further flora nearby
    // Inclusive bounds, since spreading picks at random. One rose with three tries gives 2 to 4
    // plants: the first try succeeds, but later ones may hit the same spot. With two ferns the
    // start is 3, hence 4 to 6; with three ferns it is 4, which is too crowded to spread.
    int least, most;
    std::string_view becomes = "flowers:rose";
  };
  const auto& flowers = world->packages.get<flowers::Flowers>();
  // The dirt row fails because new flowers need the same soil as the parent. Plain sand is neither
  // soil nor turned to shrub, while silver sand makes a shrub even at midnight, as that check
  // comes before the one for light.
  for (const Case& c :
       std::initializer_list<Case>{{"default:dirt_with_grass", "default:dirt_with_grass", 0.5, 0, 2, 4},
                                   {"default:dirt_with_grass", "default:dirt_with_grass", 0.5, 2, 4, 6},
                                   {"default:dirt_with_grass", "default:dirt_with_grass", 0.5, 3, 4, 4},
                                   {"default:dirt_with_grass", "default:dirt_with_grass", 0.239, 0, 1, 1},  // light 12
                                   {"default:dirt_with_grass", "default:dirt", 0.5, 0, 1, 1},
                                   {"default:sand", "default:sand", 0.5, 0, 1, 1},
                                   {"default:silver_sand", "default:dirt", 0, 0, 0, 0, "default:dry_shrub"}}) {
    SCOPED_TRACE(fmt::format("on {} amid {}, {} others, at {}", c.ground, c.around, c.others, c.time));
    world->time.set_time_of_day(c.time);
    // The cleared square is as wide as the spread's reach of 4, so plants left by the row before
    // are gone.
    fill(middle - Pos{4, 0, 4}, middle + Pos{4, 0, 4}, "air");
    fill(middle - Pos{4, 1, 4}, middle + Pos{4, -1, 4}, c.around);
    world.put(middle - Pos{0, 1, 0}, c.ground);
    world.put(middle, "flowers:rose");
    for (int i = 0; i < c.others; ++i) world.put(middle + Pos{4, 0, i}, "default:fern_1");
    flowers.flower_spread(middle, world->world.get_node(middle));
    EXPECT_EQ(world.node(middle), c.becomes);
    const int found = count("group:flora");
    EXPECT_TRUE(c.least <= found && found <= c.most) << found;
  }
}

TEST_F(FlowersTest, AMeadowFillsUntilItIsCrowded) {
  fill({5, 0, -8}, {25, 0, 8}, "default:dirt_with_grass");
  world.put({20, 1, 6}, "flowers:rose");
  world->random.set_mode(Random::Mode::low);  // every "1 in n" comes true
  // Steps of 13 match the interval of the flower modifier.
  for (int i = 0; i < 10; ++i) world->step(13);
  const int roses = count("flowers:rose");
  EXPECT_GT(roses, 3);
  // Ten more rounds must add nothing, which shows that growth comes to a halt.
  for (int i = 0; i < 10; ++i) world->step(13);
  EXPECT_EQ(count("flowers:rose"), roses);
}

TEST_F(FlowersTest, MushroomsLoveTheDark) {
  struct Case {
    bool cave;
    std::string_view ground;
    double time;
    int mushrooms;
  };
  const auto& flowers = world->packages.get<flowers::Flowers>();
  // Counts include the first mushroom. In the open at noon it is removed; at 0.2 it stays but
  // doesn't spread, since the light at noon still counts against it. In the cave it gains one
  // neighbour on dirt or tree and none on stone.
  for (const Case& c : std::initializer_list<Case>{{false, "default:dirt", 0.5, 0},
                                                   {false, "default:dirt", 0.2, 1},  // bright at noon, dim now
                                                   {true, "default:dirt", 0.5, 2},
                                                   {true, "default:tree", 0.5, 2},
                                                   {true, "default:stone", 0.5, 1}}) {
    SCOPED_TRACE(fmt::format("in a cave: {}, on {}, at {}", c.cave, c.ground, c.time));
    world->time.set_time_of_day(c.time);
    // For a cave this makes a stone block from y = 0 to 3, then hollows out 3 by 3 by 2 nodes and
    // lays the tested floor under them. The floor is as wide as a mushroom's reach of 1.
    fill(middle - Pos{2, 1, 2}, middle + Pos{2, 2, 2}, c.cave ? "default:stone" : "air");
    fill(middle - Pos{1, 0, 1}, middle + Pos{1, 1, 1}, "air");
    fill(middle - Pos{1, 1, 1}, middle + Pos{1, -1, 1}, c.ground);
    world.put(middle, "flowers:mushroom_red");
    world->random.set_mode(Random::Mode::low);
    flowers.mushroom_spread(middle, world->world.get_node(middle));
    EXPECT_EQ(count("flowers:mushroom_red"), c.mushrooms);
  }
}

TEST_F(FlowersTest, WaterliliesLieOnWater) {
  struct Case {
    std::string_view below, front, becomes;  // "" = refused
    bool guarded = false;
  };
  TestPlayer ann = world.join("bea");
  bool guarded = false;
  // Reads the local flag at each call, so a row can switch protection on.
  world->hooks.is_protected = [&](Pos, const std::string&) { return guarded; };
  const Pos water{2, 0, 0}, front{2, 1, 0};
  // Grass gives way to the lily, but a chest doesn't, and neither does water lying above water.
  // River water gets the still variant.
  for (const Case& c :
       std::initializer_list<Case>{{"default:water_source", "air", "flowers:waterlily_waving"},
                                   {"default:river_water_source", "air", "flowers:waterlily"},
                                   {"default:water_source", "default:grass_1", "flowers:waterlily_waving"},
                                   {"default:water_source", "default:chest", ""},
                                   {"default:water_source", "default:water_source", ""},
                                   {"default:lava_source", "air", ""},
                                   {"default:dirt", "air", ""},
                                   {"default:water_source", "air", "", true}}) {
    SCOPED_TRACE(fmt::format("{} below {}", c.below, c.front));
    world.put(water, c.below);
    world.put(front, c.front);
    guarded = c.guarded;
    ann.heard();
    ann.hold({"flowers:waterlily", 5});
    ann.right(water);
    EXPECT_EQ(world.node(front), c.becomes.empty() ? c.front : c.becomes);
    EXPECT_EQ(ann->wielded_item().count(), c.becomes.empty() ? 5 : 4);
    EXPECT_EQ(ann.heard(), guarded ? std::vector<std::string>{"Node is protected"} : std::vector<std::string>());
  }
  // The last row left protection on, which would get in the way of digging. The waving variant
  // must drop the plain item.
  guarded = false;
  world.put(front, "flowers:waterlily_waving");
  ann.hold({});
  ann.dig(front);
  EXPECT_EQ(ann.count("flowers:waterlily"), 1);
}

}  // namespace
