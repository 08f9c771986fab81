/*
 * Tries the world's searches on a flat stone floor at height 0: nodes near a point or in a box,
 * lines of sight and walkable paths. The tests place a few nodes of their own and compare exact
 * positions, so the order of results counts too.
 */
#include "engine/world/test_map.h"

namespace engine {
namespace {

struct SearchesTest : TestMap {
  SearchesTest() {
    node("ore", {.groups = "metal=2"});
    node("gold", {.groups = "metal=1"});
    // This freezes the content, so both nodes are registered before it. The floor has to lie
    // inside this area, because set_node does nothing in a block that isn't loaded.
    start({-16, -16, -16}, {15, 15, 15});
    for (int x = -10; x <= 10; ++x)
      for (int z = -10; z <= 10; ++z) world.set_node({x, 0, z}, "test:stone");
  }
  std::string path(Pos from, Pos to, int distance = 5, int jump = 1, int drop = 2) {
    const auto found = world.find_path(from, to, distance, jump, drop);
    std::string text;
    for (const Pos pos : found.value_or(std::vector<Pos>{})) text += pos_text(pos);
    return found ? text : "none";
  }
};

TEST_F(SearchesTest, FindsNodesNearAndInBoxes) {
  world.set_node({3, 0, 0}, "test:ore");
  world.set_node({0, 0, -2}, "test:gold");
  world.set_node({0, 0, 0}, "test:gold");
  const NameList metal = "group:metal";
  // The starting cell counts only when the last argument is true; otherwise the gold two nodes
  // away beats the ore at three.
  EXPECT_EQ(world.nearest_node({0, 0, 0}, 5, metal), (Pos{0, 0, -2}));
  EXPECT_EQ(world.nearest_node({0, 0, 0}, 5, metal, true), (Pos{0, 0, 0}));
  EXPECT_EQ(world.nearest_node({0, 0, 0}, 2, "test:ore"), std::nullopt);
  EXPECT_EQ(world.nearest_node({0, 0, 0}, 9, "test:nothing"), std::nullopt);

  // The box cuts 11 by 11 cells out of the floor: 121 matches, made up of two gold, one ore and
  // 118 stone.
  const AreaNodes found = world.nodes_in_area({-5, -1, -5}, {5, 1, 5}, "group:metal test:stone");
  EXPECT_EQ(found.positions.size(), 121u);
  EXPECT_EQ(found.positions.front(), (Pos{-5, 0, -5}));
  EXPECT_EQ(found.counts.at("test:gold"), 2);
  EXPECT_EQ(found.counts.at("test:stone"), 118);
  EXPECT_EQ(world.nodes_by_name({-5, -1, -5}, {5, 1, 5}, metal).at("test:ore"), (std::vector<Pos>{{3, 0, 0}}));
  world.set_node({3, 1, 0}, "test:stone");
  EXPECT_EQ(world.nodes_under_air({-5, -1, -5}, {5, 1, 5}, metal), (std::vector<Pos>{{0, 0, -2}, {0, 0, 0}}));
}

TEST_F(SearchesTest, SeesUntilANodeStandsInTheWay) {
  world.set_node({2, 3, 0}, "test:glass");
  EXPECT_TRUE(world.line_of_sight({0, 2, 0}, {5, 2, 5}).clear);
  const Sight blocked = world.line_of_sight({0, 3, 0}, {5, 3, 0});
  EXPECT_FALSE(blocked.clear);
  EXPECT_EQ(blocked.pos, (Pos{2, 3, 0}));
}

TEST_F(SearchesTest, WalksAroundUpAndDown) {
  EXPECT_EQ(path({0, 1, 0}, {2, 1, 0}), "(0,1,0)(1,1,0)(2,1,0)");
  EXPECT_EQ(path({0, 1, 0}, {0, 1, 0}), "(0,1,0)");
  world.set_node({1, 1, 0}, "test:stone");  // a step to hop over
  EXPECT_EQ(path({0, 1, 0}, {1, 2, 0}), "(0,1,0)(1,2,0)");
  EXPECT_EQ(path({0, 1, 0}, {1, 2, 0}, 5, 0), "none");
  for (int z = -10; z <= 10; ++z)
    for (int y = 1; y <= 3; ++y) world.set_node({3, y, z}, "test:stone");  // a wall with a door far off
  // The wall is too high for a jump of 1 and reaches both ends of the floor.
  EXPECT_EQ(path({2, 1, 0}, {4, 1, 0}, 10), "none");
  for (int y = 1; y <= 3; ++y) world.remove_node({3, y, 4});
  const std::string around = path({2, 1, 0}, {4, 1, 0}, 10);
  EXPECT_NE(around.find("(3,1,4)"), around.npos);
  // The door lies 4 nodes along z from both ends of the path, out of reach for a distance of 3.
  EXPECT_EQ(path({2, 1, 0}, {4, 1, 0}, 3), "none");
  EXPECT_EQ(path({0, 5, 0}, {4, 1, 0}), "none");  // in the air

  for (int y = 1; y <= 3; ++y) world.set_node({6, y, 0}, "test:stone");  // down from a pillar
  // From y = 4 on the pillar to y = 1 on the floor is a drop of 3.
  EXPECT_EQ(path({6, 4, 0}, {7, 1, 0}, 5, 1, 2), "none");
  EXPECT_EQ(path({6, 4, 0}, {7, 1, 0}, 5, 1, 3), "(6,4,0)(7,1,0)");
}

}  // namespace
}  // namespace engine
