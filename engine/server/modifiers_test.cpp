/*
 * Tests the modifiers that packages register for nodes, both those run at intervals and those run
 * when land is loaded. Each test hands TestWorld a set-up function, has a player join, puts nodes,
 * lets time pass with `wait` and then compares what the modifiers did. The fixture's counters live
 * outside the world, so a test clears them by hand before it measures a new stretch of time.
 */
#include "engine/server/test_world.h"

namespace engine {
namespace {

constexpr Pos kHere{3, 5, 3};

struct ModifiersTest : testing::Test {
  /// Counts how often a modifier comes by, in all and at each place.
  void counting(Server& server, BlockModifier modifier) {
    // The label is copied before the modifier is moved into the registry. The counters are reached
    // through `this`, so the fixture must outlive the server.
    modifier.action = [this, label = modifier.label](Pos pos, const Node&, int, int) { ++runs[label], ++places[pos]; };
    server.content.register_block_modifier(std::move(modifier));
  }
  std::map<std::string, int> runs;
  std::map<Pos, int> places;
};

TEST_F(ModifiersTest, RunOnceAnIntervalWhereTheirRulesHold) {
  TestWorld world([this](Server& server) {
    counting(server, {.label = "any", .nodenames = "test:coal_block"});
    counting(server, {.label = "slow", .nodenames = "group:coal", .interval = 7});
    counting(server, {.label = "low", .nodenames = "group:coal", .max_y = 4});
    counting(server, {.label = "beside", .nodenames = "group:coal", .neighbors = "test:dirt"});
    // An empty list differs from no list: nothing can match it, so this modifier doesn't run,
    // while "any" leaves the field out and does.
    counting(server, {.label = "nobody", .nodenames = "group:coal", .neighbors = NameList()});
    counting(server, {.label = "rare", .nodenames = "group:coal", .chance = 50});
    server.content.register_node("test:coal_block", {.groups = "coal=1"});
  });
  world.join();
  world.put(kHere, "test:coal_block");
  world.wait(70);
  EXPECT_EQ(runs["any"], 70);
  // 70 seconds at an interval of 7 make 10 rounds.
  EXPECT_EQ(runs["slow"], 10);
  EXPECT_EQ(runs["low"] + runs["beside"] + runs["nobody"], 0);
  // At 1 in 50, 70 rounds give 1.4 runs on average, so chance has ample room below 10.
  EXPECT_LT(runs["rare"], 10);
  // A diagonal cell counts as a neighbour too.
  world.put(kHere + Pos{1, 1, -1}, "test:dirt");
  world->random.set_mode(Random::Mode::low);
  runs.clear();
  world.wait(10);
  EXPECT_EQ(runs["beside"], 10);
  EXPECT_EQ(runs["rare"], 10);
}

TEST_F(ModifiersTest, JudgeEachCellWhenItsTurnComes) {
  TestWorld world([](Server& server) {
    for (const char* const name : {"test:seed", "test:plant"}) server.content.register_node(name, {});
    // Whoever is taken by its neighbour has no turn of its own any more.
    server.content.register_block_modifier(
        {.label = "eat", .nodenames = "test:seed", .action = [&server](Pos pos, const Node&, int, int) {
           server.world.set_node(pos, "test:plant");
           server.world.remove_node(pos + Pos{1, 0, 0});
         }});
    server.content.register_block_modifier(
        {.label = "fail", .nodenames = "test:plant", .action = [](Pos, const Node&, int, int) {
           throw std::runtime_error("no sun");
         }});
  });
  world.join();
  // Cells come up by rising x: 0 becomes a plant and removes 1, then 2 does the same to 3. Working
  // from a list of matches made beforehand would leave four plants.
  for (int x = 0; x < 4; ++x) world.put({x, 5, 3}, "test:seed");
  world.wait(1);
  std::string row;
  for (int x = 0; x < 4; ++x) row += world.node({x, 5, 3}) + ' ';
  EXPECT_EQ(row, "test:plant air test:plant air ");
  world.wait(1);
  const std::vector<std::string> errors = world.take_errors();
  ASSERT_FALSE(errors.empty());
  EXPECT_EQ(errors[0], "test: error in block modifier \"fail\": no sun");
}

TEST_F(ModifiersTest, CatchUpWithWhatTheyMissed) {
  TestWorld world([this](Server& server) {
    server.content.register_node("test:grass", {});
    counting(server, {.label = "grow", .nodenames = "test:grass", .interval = 10, .chance = 3});
    counting(server, {.label = "forget", .nodenames = "test:grass", .interval = 10, .chance = 3, .catch_up = false});
  });
  TestPlayer ann = world.join();
  ann->set_pos({3, 5.5, 3});
  for (int x = 0; x < 10; ++x)
    for (int z = 0; z < 10; ++z) world.put({x, 5, z}, "test:grass");
  // So far off that the grass gets no rounds, as the zero after 20 seconds confirms.
  ann->set_pos({3000, 5.5, 3});
  world.wait(0.1);
  runs.clear();
  world.wait(20);
  EXPECT_EQ(runs["grow"], 0);
  ann->set_pos({3, 5.5, 3});
  world.wait(0.1);
  // Both rounds pass a cell by with a chance of 2/3 * 2/3 = 4/9, so about 56 of the 100 cells
  // should have run.
  EXPECT_NEAR(runs["grow"], 100 * (1 - 4. / 9), 20);  // two rounds of 1 in 3
  EXPECT_LT(runs["forget"], 40);
}

TEST_F(ModifiersTest, LoadTimeOnesSeeOldLandOnceOrEachTime) {
  std::vector<std::string> loads;
  // Captured by reference, so the set-up function sees the new value when a restart runs it again.
  bool is_new_version = false;
  TestWorld world([&](Server& server) {
    const auto note = [&loads](const char* name) {
      return [&loads, name](Pos pos, const Node& node, double away) {
        loads.push_back(fmt::format("{} {} {} {:.0f}", name, pos_text(pos), node.name, away));
      };
    };
    server.content.register_load_modifier(
        {.name = "test:always", .nodenames = "test:chest", .every_load = true, .action = note("always")});
    if (is_new_version)
      server.content.register_load_modifier({.name = "test:mend", .nodenames = "test:chest", .action = note("mend")});
  });
  world.join();
  world.put(kHere, "test:chest");
  world.wait(1);
  // Putting a node into land that is already loaded isn't a load.
  EXPECT_EQ(loads, std::vector<std::string>{});
  is_new_version = true;
  // The first restart runs both. By the second, "mend" has had its one run on this land and
  // "always" comes alone.
  for (const std::vector<std::string>& expected :
       {std::vector<std::string>{"always (3,5,3) test:chest 0", "mend (3,5,3) test:chest 0"},
        {"always (3,5,3) test:chest 0"}}) {
    world.restart();
    world.join();
    world.wait(0.1);
    EXPECT_EQ(loads, expected);
    loads.clear();
  }
}

}  // namespace
}  // namespace engine
