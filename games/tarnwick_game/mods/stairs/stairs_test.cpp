/*
 * Tries out shaped building nodes in a small world, from the builder's click down to the resulting
 * node and its param2. The placement tests act through the test player, while the crafting test
 * asks the world's recipes directly. The fixture gives each test a fresh world and player, so
 * nothing built in one shows up in another.
 */
#include "stairs/stairs.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class StairsTest : public testing::Test {
 protected:
  int param2(Pos pos) { return world->world.get_node(pos).param2; }

  // Declared before the player, who joins it and must not outlive it. The setting turns on the
  // replacing of old nodes that the last test waits for.
  TestWorld world{
      {.packages = all_packages(), .only = {"stairs"}, .settings = {{"enable_stairs_replace_abm", "true"}}}};
  TestPlayer ann = world.join();
};

// The half of the side that is aimed at decides which way up the stair goes: seen from negative x,
// the lower half gives param2 1 and the upper half 23.
TEST_F(StairsTest, StairsTurnTheirBackOnTheBuilder) {
  struct Case {
    Vec3 stand, aim;  // at a block at (0,2,0), or at the ground
    Pos at;
    int param2;
  };
  world.put({0, 2, 0}, "default:stone");
  world.put({-5, 3, 0}, "default:stone");
  world.put({5, 0, 1}, "air");
  for (const Case& c : std::initializer_list<Case>{
           {{0, 0.5, -3}, {0, 1.75, -0.5}, {0, 2, -1}, 0},   // lower half of a side
           {{0, 0.5, -3}, {0, 2.25, -0.5}, {0, 2, -1}, 20},  // upper half
           {{-3, 0.5, 0}, {-0.5, 1.75, 0}, {-1, 2, 0}, 1},
           {{-3, 0.5, 0}, {-0.5, 2.25, 0}, {-1, 2, 0}, 23},
           {{0, 0.5, 3}, {0, 2.25, 0.5}, {0, 2, 1}, 22},
           {{3, 0.5, 0}, {0.5, 2.25, 0}, {1, 2, 0}, 21},
           {{-6, 0.5, 0}, {-5, 2.5, 0}, {-5, 2, 0}, 23},    // a ceiling
           {{0, 0.5, -2}, {0, 0.5, -1}, {0, 1, -1}, 0},     // a floor
           {{5, 0.5, 0.7}, {5, -0.25, 0.5}, {5, 0, 1}, 2},  // down at the side of what carries the builder
           {{0.7, 2.5, 0}, {0.5, 2, 0}, {1, 2, 0}, 3},      // at its middle
       }) {
    SCOPED_TRACE(fmt::format("from {} at {}", pos_text(c.stand), pos_text(c.aim)));
    ann->set_pos(c.stand);
    // The eye is read after the move, since the angles hold for the new position alone.
    const Vec3 look = c.aim - ann->eye_pos();
    ann.clients().look(*ann, dir_yaw(look), dir_pitch(look));
    ann.hold({"stairs:stair_wood", 2});
    EXPECT_TRUE(ann.clients().right_click(*ann));
    EXPECT_EQ(world.node(c.at), "stairs:stair_wood");
    EXPECT_EQ(param2(c.at), c.param2);
    // Several cases build in the same cell, so it has to be free again.
    world->world.remove_node(c.at);
  }
}

// On top of slab 23 the new one turns to 3, and beneath slab 2 to 22. In the other cases it takes
// over the param2 that is there.
TEST_F(StairsTest, SlabsLieAsTheSlabThatTheyAreSetAgainst) {
  struct Case {
    int there;
    Pos face;
    int param2;
  };
  const Pos slab{2, 3, 0};
  for (const Case& c : std::initializer_list<Case>{
           {23, {0, 1, 0}, 3}, {2, {0, -1, 0}, 22}, {21, {-1, 0, 0}, 21}, {1, {0, 1, 0}, 1}, {6, {0, -1, 0}, 6}}) {
    SCOPED_TRACE(fmt::format("{} at {}", c.there, pos_text(c.face)));
    world.put(slab, "stairs:slab_stone", uint8_t(c.there));
    ann.hold({"stairs:slab_wood", 2});
    EXPECT_TRUE(ann.right(slab, c.face));
    EXPECT_EQ(world.node(slab + c.face), "stairs:slab_wood");
    EXPECT_EQ(param2(slab + c.face), c.param2);
    EXPECT_EQ(ann->wielded_item().count(), 1);
    ann.right(slab, c.face);  // taken
    EXPECT_EQ(ann->wielded_item().count(), 1);
    world->world.remove_node(slab + c.face);
  }
}

TEST_F(StairsTest, MaterialsComeInFourShapesAndBack) {
  const auto craft = [&](int width, std::vector<ItemStack> items) {
    return world->crafting.get_craft_result({.width = width, .items = std::move(items)}).item.to_string();
  };
  const ItemStack none, item("default:stone"), stair("stairs:stair_stone"), slab("stairs:slab_stone");
  EXPECT_EQ(craft(3, {none, none, item, none, item, item, item, item, item}), "stairs:stair_stone 8");
  EXPECT_EQ(craft(3, {none, item, none, item, none, item, item, item, item}), "stairs:stair_inner_stone 7");
  EXPECT_EQ(craft(3, {none, item, none, item, item, item}), "stairs:stair_outer_stone 6");
  EXPECT_EQ(craft(3, {item, item, item}), "stairs:slab_stone 6");
  // Going back neither gains nor loses: four stairs at six stones for eight are worth three
  // stones, and two slabs at three for six are worth one.
  EXPECT_EQ(craft(2, {stair, stair, stair, stair}), "default:stone 3");
  EXPECT_EQ(craft(1, {slab, slab}), "default:stone");

  for (const auto& [item, seconds] : std::map<std::string, int>{
           {"stair_wood", 5}, {"stair_inner_wood", 6}, {"stair_outer_wood", 4}, {"slab_wood", 3}, {"stair_stone", 0}})
    EXPECT_EQ(
        world->crafting.get_craft_result({.method = CraftMethod::fuel, .width = 1, .items = {"stairs:" + item}}).time,
        seconds)
        << item;
}

TEST_F(StairsTest, OldUpsideDownNodesGetTheirNewNames) {
  world.put({2, 1, 0}, "stairs:slab_woodupside_down", 1);
  world->step(16);
  EXPECT_EQ(world.node({2, 1, 0}), "stairs:slab_wood");
  // The old param2 of 1 turns into 23, the same pair as for the lower and upper half of a side in
  // the first test.
  EXPECT_EQ(param2({2, 1, 0}), 23);
}

}  // namespace
