/*
 * Checks schematic placement on a small map: turning, centring, replacing, forcing and chance. The
 * fixture registers one lopsided shape, whose cells land in different places for each turn, and
 * the tests compare the nodes that stand afterwards.
 */
#include "engine/world/schematics.h"

#include "engine/world/test_map.h"

namespace engine {
namespace {

struct SchematicsTest : TestMap {
  SchematicsTest() {
    node("log", {.paramtype2 = ParamType2::facedir});
    node("ladder", {.paramtype2 = ParamType2::wallmounted});
    // An L of stone with a log in the corner, two layers; the upper one has a ladder.
    shape.size = {3, 2, 2};
    // Matches 3 × 2 × 2 and must come before `at` is used. Cells not set below have no node name
    // and are skipped when placing.
    shape.cells.resize(12);
    for (const Pos pos : {Pos{0, 0, 0}, Pos{1, 0, 0}, Pos{2, 0, 0}}) shape.at(pos).node = "test:stone";
    shape.at({0, 0, 1}) = {.node = "test:log", .param2 = 1};
    shape.at({2, 1, 0}) = {.node = "test:ladder", .param2 = 2};
    content.register_schematic("shape", shape);
    start({-16, -16, -16}, {15, 15, 15});
  }
  /// What stands there, as NAME PARAM2 POSITION.
  std::vector<std::string> standing() {
    // Lines come with x fastest, then y, then z, and the expected lists rely on that order.
    // `substr(5)` cuts off "test:".
    std::vector<std::string> all;
    for (const Pos pos :
         world.nodes_in_area({-8, -8, -8}, {8, 8, 8}, "test:stone test:log test:ladder test:glass").positions)
      all.push_back(std::string(world.get_node(pos).name.substr(5)) + std::to_string(world.get_node(pos).param2) +
                    pos_text(pos));
    return all;
  }
  // Removes just the four kinds listed, so a test that leaves any other node behind must overwrite
  // it itself.
  void clear() {
    for (const Pos pos :
         world.nodes_in_area({-8, -8, -8}, {8, 8, 8}, "test:stone test:log test:ladder test:glass").positions)
      world.remove_node(pos);
  }
  using Lines = std::vector<std::string>;
  Schematic shape;
};

TEST_F(SchematicsTest, TurnsCellsAndWhatHangsOnThem) {
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, "shape"));
  EXPECT_EQ(standing(), (Lines{"stone0(0,0,0)", "stone0(1,0,0)", "stone0(2,0,0)", "ladder2(2,1,0)", "log1(0,0,1)"}));
  clear();
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, "shape", {.rotation = Rotation::r90}));
  // In a box 3 wide, the log at (0,0,1) goes to (z, y, 2 - x) = (1,0,2).
  EXPECT_EQ(standing(), (Lines{"stone0(0,0,0)", "ladder5(0,1,0)", "stone0(0,0,1)", "stone0(0,0,2)", "log2(1,0,2)"}));
  clear();
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, "shape", {.rotation = Rotation::r180, .place_center_x = true}));
  // Centring a width of 3 moves all by -1 in x, so the log turned to (2,0,0) stands at (1,0,0).
  EXPECT_EQ(standing(), (Lines{"log3(1,0,0)", "stone0(-1,0,1)", "stone0(0,0,1)", "stone0(1,0,1)", "ladder3(-1,1,1)"}));
}

TEST_F(SchematicsTest, LeavesAloneWhatStandsUnlessForced) {
  world.set_node({1, 0, 0}, "test:glass");
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, "shape", {.replacements = {{"test:log", "test:leaves"}}}));
  EXPECT_EQ(world.get_node({1, 0, 0}).name, "test:glass");
  EXPECT_EQ(world.get_node({0, 0, 1}).name, "test:leaves");
  // Also puts the log back over the leaves, which `clear` would not remove.
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, "shape", {.force = true}));
  EXPECT_EQ(world.get_node({1, 0, 0}).name, "test:stone");
  clear();
  world.set_node({0, 0, 1}, "test:glass");
  // Forces this one cell, without the flag for the whole placement.
  shape.at({0, 0, 1}).force = true;
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, shape));
  EXPECT_EQ(world.get_node({0, 0, 1}).name, "test:log");
  EXPECT_FALSE(world.place_schematic({0, 0, 0}, "no such thing"));
}

TEST_F(SchematicsTest, ChanceLeavesOutCellsAndLayers) {
  // Chances of exactly 0 and 1 leave nothing to luck, so the results are fixed.
  shape.at({1, 0, 0}).probability = 0;
  shape.layer_probability = {1, 0};
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, shape));
  EXPECT_EQ(standing(), (Lines{"stone0(0,0,0)", "stone0(2,0,0)", "log1(0,0,1)"}));
  clear();
  shape.layer_probability = {0, 1};  // what lies above moves down
  EXPECT_TRUE(world.place_schematic({0, 0, 0}, shape));
  // With the lower layer left out, the ladder comes down from y 1 to 0.
  EXPECT_EQ(standing(), (Lines{"ladder2(2,0,0)"}));
}

}  // namespace
}  // namespace engine
