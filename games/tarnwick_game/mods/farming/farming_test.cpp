/*
 * Plays farming through simulated clicks and time steps, then checks the nodes, timers and item
 * stacks that result. The table tests lay `ground` and the cell `above` it afresh for each row.
 * Random waits are checked against their bounds, so the numbers here have to move together with
 * the delays in the growth code. One test starts a second server where another package adds
 * plants, and the last goes from seed to bread by console script.
 */
#include "farming/farming.h"

#include <sstream>

#include "app/console.h"
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

// googletest builds a new fixture for each test, so no world, timer or held stack carries over.
// The rows of a table do share one world, and so lay their own nodes.
class FarmingTest : public testing::Test {
 protected:
  /// The node there, with a star behind it while a timer runs.
  std::string timed_node(Pos pos) { return world.node(pos) + (world->world.timer(pos).is_running() ? "*" : ""); }

  TestWorld world{{.packages = all_packages(), .only = {"farming"}}};
  TestPlayer ann = world.join();
  const Pos ground{2, 0, 0}, above{2, 1, 0};
};

TEST_F(FarmingTest, HoesTill) {
  struct Case {
    std::string_view ground, above, guarded;  // guarded: `ground`, or `front` for the cell that the click came through
    std::string_view becomes;                 // "" = refused
  };
  // The click comes in by the -x side of `ground` at 2,0,0, so this is the cell it passes through.
  const Pos front{1, 0, 0};
  std::string_view guarded;
  std::vector<Pos> violations;
  world->on_violation([&](Pos pos, const std::string&) { violations.push_back(pos); });
  world->hooks.is_protected = [&](Pos pos, const std::string&) {
    return (guarded == "ground" && pos == ground) || (guarded == "front" && pos == front);
  };
  for (const Case& c : std::initializer_list<Case>{{"default:dirt_with_rainforest_litter", "air", "", "farming:soil"},
                                                   {"default:dry_dirt", "air", "", "farming:dry_soil"},
                                                   {"default:desert_sand", "air", "", "farming:desert_sand_soil"},
                                                   {"default:dirt", "default:grass_1", "", ""},
                                                   {"default:dirt_with_snow", "air", "", ""},
                                                   {"farming:soil", "air", "", ""},
                                                   {"default:sand", "air", "", ""},
                                                   {"default:dirt", "air", "ground", ""},
                                                   {"default:dirt", "air", "front", ""}}) {
    SCOPED_TRACE(fmt::format("{} below {}, guarded: {}", c.ground, c.above, c.guarded));
    // Nothing is protected while the row's nodes are laid; the guard of the row before would
    // otherwise still stand.
    guarded = "";
    world.put(front, "air");
    world.put(ground, c.ground);
    world.put(above, c.above);
    guarded = c.guarded;
    ann.hold("farming:hoe_stone");
    ann.left(ground, {-1, 0, 0});  // the side will do
    EXPECT_EQ(world.node(ground), c.becomes.empty() ? c.ground : c.becomes);
    EXPECT_EQ(ann->wielded_item().wear() > 0, !c.becomes.empty());
  }
  // Only the last two rows are protected, and each reports one cell: tilling stops at the first
  // refusal, the ground being asked before the cell in front.
  EXPECT_EQ(violations, (std::vector{ground, front}));
}

TEST_F(FarmingTest, AWoodenHoeBreaksOnItsThirtiethUse) {
  ann.hold("farming:hoe_wood");
  int uses = 0;
  for (; !ann->wielded_item().empty() && uses < 100; ++uses) {
    // The use before left tilled soil, which a hoe refuses, so the dirt is put back.
    world.put(ground, "default:dirt");
    // Drops the sounds of earlier uses, so that what is read after the loop comes from the last
    // one.
    world->take_effects();
    ann.left(ground);
  }
  EXPECT_EQ(uses, 30);
  EXPECT_EQ(world->take_effects().back().line, "sound default_tool_breaks gain=0.5 pos=2,1,0");
}

TEST_F(FarmingTest, SeedsGoOnTopOfTilledGround) {
  struct Case {
    std::string_view ground, above;
    Pos face;
    bool sown;
  };
  // Grass gives way to the seed and a torch does not; a click on the side or on untilled dirt is
  // refused too. The star behind the seed shows that placing it started its timer.
  for (const Case& c : std::initializer_list<Case>{{"farming:soil", "air", {0, 1, 0}, true},
                                                   {"farming:desert_sand_soil_wet", "default:grass_1", {0, 1, 0}, true},
                                                   {"farming:soil", "default:torch", {0, 1, 0}, false},
                                                   {"farming:soil", "air", {-1, 0, 0}, false},
                                                   {"default:dirt", "air", {0, 1, 0}, false}}) {
    SCOPED_TRACE(fmt::format("{} below {}", c.ground, c.above));
    world.put({1, 0, 0}, "air");
    world.put(ground, c.ground);
    world.put(above, c.above, 1);
    ann.hold({"farming:seed_wheat", 5});
    ann.right(ground, c.face);
    EXPECT_EQ(timed_node(above), c.sown ? "farming:seed_wheat*" : c.above);
    EXPECT_EQ(ann->wielded_item().count(), c.sown ? 4 : 5);
  }

  // What answers to a right click gets it, and keeps what it took.
  world.put(ground, "default:chest");
  ann.hold({"farming:seed_wheat", 5});
  ann.right(ground);
  EXPECT_EQ(ann->wielded_item().count(), 5);
  world.wait(0.3);
  EXPECT_EQ(ann.clients().form(*ann).name, "default:chest");
}

TEST_F(FarmingTest, PlantsGrowByGroundAndLight) {
  // Wheat grows at `kLight13` and not at `kLight12`, so these two times lie on either side of its
  // lower light limit.
  constexpr double kNoon = 0.5, kLight13 = 0.2475, kLight12 = 0.2425, kMidnight = 0;
  struct Case {
    std::string_view plant, ground;
    double time;
    std::string_view becomes;
    int least, most;  // seconds until it tries again
  };
  // Seeds ask only for the right ground, so wheat sprouts at midnight but stays a seed on desert
  // sand, with no timer left (0, 0). A plant waits 166 to 286 seconds after growing and 40 to 80
  // after failing for light or dry soil; `cotton_8` is a last stage and waits for nothing.
  for (const Case& c : std::initializer_list<Case>{
           {"farming:seed_wheat", "farming:soil", kMidnight, "farming:wheat_1", 166, 286},
           {"farming:seed_wheat", "farming:desert_sand_soil_wet", kNoon, "farming:seed_wheat", 0, 0},
           {"farming:seed_cotton", "farming:desert_sand_soil", kNoon, "farming:cotton_1", 166, 286},
           {"farming:wheat_1", "farming:soil_wet", kNoon, "farming:wheat_2", 166, 286},
           {"farming:wheat_1", "farming:soil_wet", kLight13, "farming:wheat_2", 166, 286},
           {"farming:wheat_1", "farming:soil_wet", kLight12, "farming:wheat_1", 40, 80},
           {"farming:wheat_1", "farming:soil", kNoon, "farming:wheat_1", 40, 80},
           {"farming:cotton_7", "farming:dry_soil_wet", kNoon, "farming:cotton_8", 0, 0}}) {
    SCOPED_TRACE(fmt::format("{} on {} at {}", c.plant, c.ground, c.time));
    world.put(ground, c.ground);
    world.put(above, c.plant);
    world->time.set_time_of_day(c.time);
    world->time.hold_time_of_day(true);
    world->world.timer(above).start(1);
    world->step(5000);  // however long it was away, one stage at most
    EXPECT_EQ(world.node(above), c.becomes);
    const double timeout = world->world.timer(above).timeout();
    EXPECT_TRUE(c.least <= timeout && timeout <= c.most) << timeout;
  }
}

TEST_F(FarmingTest, PlantsGoOnFromWhateverStageTheyAreSetTo) {
  world->time.set_time_of_day(0.5);
  world->time.hold_time_of_day(true);
  world.put(ground, "farming:soil_wet");
  // Water two cells off keeps the soil wet for the whole wait; on dry soil `wheat_7` would only
  // try again.
  world.put(ground + Pos{0, 0, 2}, "default:water_source");
  world.put(above, "farming:wheat_8");
  EXPECT_EQ(timed_node(above), "farming:wheat_8");
  world.put(above, "farming:wheat_7");  // something has eaten of it
  // 286 seconds is the longest wait for a stage, so the one from `wheat_7` to `wheat_8` must be
  // over by then.
  for (int i = 0; i < 286; ++i) world->step(1);
  EXPECT_EQ(timed_node(above), "farming:wheat_8");
}

TEST_F(FarmingTest, FieldsTakeWaterAndDryOut) {
  struct Case {
    std::string_view soil, above;
    int water;  // how far away, 0 = none
    std::string_view becomes;
  };
  world->random.set_mode(Random::Mode::low);  // every chosen one comes true
  // Water reaches three cells and not four. Soil without it falls back one step at a time, wet to
  // dry and dry to its base, and a plant or seed holds off the second step. Stone on top turns
  // even watered soil straight to dirt.
  for (const Case& c : std::initializer_list<Case>{{"farming:soil", "air", 3, "farming:soil_wet"},
                                                   {"farming:soil", "air", 4, "default:dirt"},
                                                   {"farming:soil", "farming:wheat_3", 0, "farming:soil"},
                                                   {"farming:soil", "farming:seed_wheat", 0, "farming:soil"},
                                                   {"farming:soil", "default:torch", 3, "farming:soil_wet"},
                                                   {"farming:soil_wet", "air", 3, "farming:soil_wet"},
                                                   {"farming:soil_wet", "farming:wheat_3", 4, "farming:soil"},
                                                   {"farming:soil_wet", "default:stone", 3, "default:dirt"},
                                                   {"farming:dry_soil", "air", 0, "default:dry_dirt"},
                                                   {"farming:desert_sand_soil", "air", 0, "default:desert_sand"}}) {
    SCOPED_TRACE(fmt::format("{} below {}, water {} away", c.soil, c.above, c.water));
    const Pos water = ground + Pos{0, 0, c.water};
    // With 0 the position would be `ground` itself, so no water is placed.
    if (c.water) world.put(water, "default:water_source");
    world.put(ground, c.soil);
    world.put(above, c.above, 1);
    world->step(15);
    EXPECT_EQ(world.node(ground), c.becomes);
    if (c.water) world.put(water, "default:stone");
  }

  // Where the land ends there may be water.
  const Pos edge{47, 0, 0};
  ASSERT_FALSE(world->world.is_loaded(edge + Pos{1, 0, 0}));
  world.put(edge, "farming:soil_wet");
  // Three cells in from 47 is 44, whose reach towards the edge ends at 47, still loaded, so it is
  // known to be without water and dries. From 47 the reach goes on to 50, past the loaded land,
  // and that soil stays wet.
  world.put(edge - Pos{3, 0, 0}, "farming:soil_wet");
  world->step(15);
  EXPECT_EQ(world.node(edge), "farming:soil_wet");
  EXPECT_EQ(world.node(edge - Pos{3, 0, 0}), "farming:soil");
}

TEST_F(FarmingTest, PackagesAddPlants) {
  std::optional<farming::PlantNames> names;
  bool ripe = false;
  TestWorld other({.more =
                       [&](Server& server) {
                         auto& farming = server.packages.get<farming::Farming>();
                         EXPECT_FALSE(farming.register_plant("test:nothing", {}));
                         names = farming.register_plant("test:rye", {.steps = 1, .fertility = {"grassland"}});
                         farming.register_plant("bog:moss", {.steps = 2});
                         farming.grow_plant = nullptr;  // those above keep theirs
                         farming.can_grow = [&](Pos) { return ripe; };
                       },
                   .packages = all_packages(),
                   .only = {"farming"}});
  ASSERT_TRUE(names);
  EXPECT_EQ(names->seed + " " + names->harvest, "test:seed_rye test:rye");
  EXPECT_EQ(other->content.find("test:rye")->description, "Rye");

  const auto grown = [&](std::string_view plant) {
    other.put(ground, "farming:soil");
    other.put(above, plant);
    other->world.timer(above).start(1);
    other->step(1);
    return other.node(above);
  };
  other.join();
  other->time.set_time_of_day(0.5);
  EXPECT_EQ(grown("test:seed_rye"), "test:rye_1");
  // An empty fertility list is still a list: no group in it can match, so the seed does not
  // sprout.
  EXPECT_EQ(grown("bog:seed_moss"), "bog:seed_moss") << "no ground suits it";
  EXPECT_EQ(grown("bog:moss_1"), "bog:moss_1");
  ripe = true;
  EXPECT_EQ(grown("bog:moss_1"), "bog:moss_2");
}

TEST(FarmingPlay, WheatFromSeedToBread) {
  std::ostringstream out;
  console::Console console(
      [] {
        return ServerOptions{.generator = "flat",
                             .packages = all_packages(),
                             .only = {"farming"},
                             .settings = {{"active_block_range", "1"}, {"loaded_block_range", "1"}},
                             .clock = scripted_clock()};
      },
      out);
  /// The last line's answer.
  const auto play = [&](const std::string& lines) {
    std::istringstream in(lines);
    EXPECT_EQ(console.run_script(in), 0) << out.str();
    const std::string text = std::exchange(out, std::ostringstream()).str();
    return text.substr(text.find('\n', text.rfind("> ")) + 1);
  };
  // The water at z 5 is three cells from the field at z 2, just close enough to wet it.
  play(R"(
join ann
time hold 0.5
fill -1,0,2 2,0,2 default:dirt_with_grass
set 0,0,5 default:water_source
give farming:hoe_steel
give farming:seed_wheat 4
left -1,0,2 +y
left 0,0,2 +y
left 1,0,2 +y
left 2,0,2 +y
hold farming:seed_wheat
right -1,0,2 +y
right 0,0,2 +y
right 1,0,2 +y
right 2,0,2 +y)");
  // From seed to `wheat_8` is eight growths of at least 166 seconds, 1328 in all, so none can be
  // ripe after 1320.
  EXPECT_EQ(play("wait 1320 1\ncount -1,1,2 2,1,2 farming:wheat_8"), "0 farming:wheat_8\n");
  // Eight waits of at most 286 seconds make 2288, and 1320 + 1030 = 2350 is past that, so all four
  // are ripe.
  EXPECT_EQ(play("wait 1030 1\ncount -1,1,2 2,1,2 farming:wheat_8"), "4 farming:wheat_8\n");
  // A ripe plant drops one wheat for sure, so four plants give the four that the recipe needs.
  EXPECT_EQ(play(R"(
dig -1,1,2
dig 0,1,2
dig 1,1,2
dig 2,1,2
craft farming:wheat,farming:wheat/farming:wheat,farming:wheat)"),
            "farming:flour\n");
  // The inventory is emptied first, so that flour lands in slot 1 and coal in slot 2, where the
  // moves look for them. The bread then lifts 10 hp to 15.
  EXPECT_EQ(play(R"(
run /clearinv ann
give farming:flour
give default:coal_lump
set 1,1,2 default:furnace
right 1,1,2
move player main 1 node:1,1,2 src 1
move player main 2 node:1,1,2 fuel 1
wait 17
move node:1,1,2 dst 1 player main 1
close
hp 10
hold farming:bread
left
player hp)"),
            "15\n");
}

}  // namespace
