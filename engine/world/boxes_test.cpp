/*
 * Checks the boxes of single nodes against worked numbers, for the ways a node can stand and for
 * nodes that connect. Each test registers its nodes first and then runs through a table of cases.
 * `of` puts each case at the origin of a new world, so the boxes come back unshifted.
 */
#include "engine/world/boxes.h"

#include <gtest/gtest.h>

#include "engine/world/world.h"

namespace engine {
namespace {

struct Boxes : testing::Test {
  Log log;
  Settings settings;
  Random random;
  WorldTime time;
  Content content{log};

  // Freezes the content on the first call, so a test must register all its nodes before. The
  // neighbour goes to +x. The area is generated first, since an unloaded cell would count as
  // solid.
  std::vector<Box> of(std::string_view node, int param2, BoxUse use, std::string_view beside = "air", int beside2 = 0) {
    if (!content.frozen()) content.freeze();
    World world(content, settings, random, time, log);
    world.generate_area(Pos{}, Pos{});
    world.set_node({}, node, uint8_t(param2));
    world.set_node({1, 0, 0}, beside, uint8_t(beside2));
    std::vector<Box> boxes;
    node_boxes(world, {}, world.cell({}), use, boxes);
    return boxes;
  }
};

TEST_F(Boxes, TurnAsTheNodeStands) {
  const Box low{-0.5, -0.5, -0.5, 0.5, -0.25, 0.25};  // on the floor, free at the back
  const auto add = [&](std::string_view name, ParamType2 type) {
    content.register_node(name, {.drawtype = DrawType::nodebox, .paramtype2 = type, .node_box = fixed_box(low)});
  };
  // The leading colon is for registering only; the cases below ask for "t:still".
  add(":t:still", ParamType2::none);
  add(":t:turned", ParamType2::facedir);
  add(":t:painted", ParamType2::color4dir);
  add(":t:hung", ParamType2::wallmounted);
  const Box top{-0.25, 0.25, -0.25, 0.25, 0.5, 0.25}, bottom{-0.25, -0.5, -0.25, 0.25, -0.25, 0.25};
  // Uneven in y and z, so that a turn the wrong way gives other numbers.
  const Box side{-0.5, -0.25, -0.125, -0.25, 0.5, 0.375};
  content.register_node(":t:sign", {.paramtype2 = ParamType2::colorwallmounted,
                                    .walkable = false,
                                    .selection_box = wallmounted_box(top, bottom, side)});
  content.register_node(":t:rail", {.drawtype = DrawType::raillike, .walkable = false});
  content.register_node(":t:torch", {.drawtype = DrawType::torchlike, .paramtype2 = ParamType2::wallmounted});

  // Colours must not matter: 7 · 4 + 2 is colour 7 with turn 2, and 8 + 6 and 8 + 7 are ceiling
  // and floor with colour 1. The rail and the torch have no boxes of their own and get a plate a
  // sixteenth thick.
  const struct {
    std::string_view node;
    int param2;
    Box box;
  } cases[] = {
      {"t:still", 3, low},
      {"t:turned", 1, {-0.5, -0.5, -0.5, 0.25, -0.25, 0.5}},  // back to +x
      {"t:turned", 20, {-0.5, 0.25, -0.5, 0.5, 0.5, 0.25}},   // upside down, back to +z
      {"t:turned", 4, {-0.5, -0.25, -0.5, 0.5, 0.5, -0.25}},  // its top to +z
      {"t:painted", 7 * 4 + 2, {-0.5, -0.5, -0.25, 0.5, -0.25, 0.5}},
      {"t:hung", 1, low},
      {"t:hung", 0, {-0.5, 0.25, -0.5, 0.5, 0.5, 0.25}},
      {"t:hung", 2, {-0.5, -0.5, -0.5, 0.25, -0.25, 0.5}},  // upright with its back to the wall
      {"t:sign", 8 + 6, top},
      {"t:sign", 8 + 7, bottom},
      {"t:sign", 3, side},
      {"t:sign", 2, {0.25, -0.25, -0.375, 0.5, 0.5, 0.125}},
      {"t:sign", 4, {-0.125, -0.25, 0.25, 0.375, 0.5, 0.5}},
      {"t:sign", 5, {-0.375, -0.25, -0.5, 0.125, 0.5, -0.25}},
      {"t:rail", 0, {-0.5, -0.5, -0.5, 0.5, -0.4375, 0.5}},
      {"t:torch", 2, {0.4375, -0.5, -0.5, 0.5, 0.5, 0.5}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(of(c.node, c.param2, BoxUse::selection), std::vector{c.box}) << c.node << " " << c.param2;
  // A node that isn't walkable has no collision boxes, whatever its selection box is.
  EXPECT_TRUE(of("t:sign", 3, BoxUse::collision).empty());
  // The plate is for pointing only; a walkable torch collides as a whole cell.
  EXPECT_EQ(of("t:torch", 2, BoxUse::collision), std::vector{Box()});
  EXPECT_EQ(of("t:unknown", 0, BoxUse::collision), std::vector{Box()});
}

TEST_F(Boxes, ConnectedNodesReachForWhatLetsItselfBeJoined) {
  const Box post{-0.125, -0.5, -0.125, 0.125, 0.5, 0.125}, arm{0.125, 0, -0.125, 0.5, 0.25, 0.125};
  // Only the right arm is given, which is the side where `of` puts the neighbour.
  content.register_node(":t:fence", {.groups = "fence=1",
                                     .drawtype = DrawType::nodebox,
                                     .node_box = {.type = BoxType::connected, .fixed = {post}, .connect_right = {arm}},
                                     .connects_to = "group:fence t:wall"});
  content.register_node(":t:wall", {});
  content.register_node(":t:stone", {});
  content.register_node(
      ":t:gate", {.groups = "fence=1", .paramtype2 = ParamType2::facedir, .connect_sides = NameList("left right")});
  // Two boxes are the post and its arm, one is the post alone. The gate can be joined at its left
  // and right: at turns 0 and 2 one of these faces the fence, at turn 1 its front does.
  const struct {
    std::string_view beside;
    int param2;
    bool joins;
  } cases[] = {{"t:fence", 0, true}, {"t:wall", 0, true},  {"t:stone", 0, false},
               {"t:gate", 0, true},  {"t:gate", 1, false}, {"t:gate", 2, true}};
  for (const auto& c : cases)
    EXPECT_EQ(of("t:fence", 0, BoxUse::collision, c.beside, c.param2).size(), c.joins ? 2u : 1u)
        << c.beside << c.param2;
}

}  // namespace
}  // namespace engine
