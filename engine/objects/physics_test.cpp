/*
 * Checks move_body in a small loaded world of cubes, slabs, fences and thin plates: where a body
 * ends, what it hit and whether it stands on ground. A test builds a fresh Room, sets nodes in it
 * and steps a Body through Room::move, which changes the body in place and returns the collisions
 * of that one step. Hand-placed cases pin exact positions for rest, speed, overlap and climbing.
 * The last test fills the room at random and compares the sweep with Slow, which creeps the same
 * way in tiny steps over its own list of boxes.
 */
#include "engine/objects/physics.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/base/log.h"

namespace engine {
namespace {

/// A few blocks of air around (0, 0, 0) in which single nodes stand.
struct Room {
  Room() {
    settings.set("active_block_range", "1");
    settings.set("loaded_block_range", "1");
    const auto box = [&](std::string_view name, std::vector<Box> boxes) {
      content.register_node(name,
                            {.drawtype = DrawType::nodebox, .node_box = {.type = BoxType::fixed, .fixed = boxes}});
    };
    content.register_node("cube", {});
    box("slab", {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}});
    box("upper_slab", {{-0.5, 0, -0.5, 0.5, 0.5, 0.5}});
    box("fence", {{-0.125, -0.5, -0.125, 0.125, 1, 0.125}});
    box("plate", {{-0.5, -0.5, -0.5, -0.4375, 0.5, 0.5}});
    box("sheet", {{0, -0.5, -0.5, 0, 0.5, 0.5}});
    content.register_node("water", {.walkable = false, .liquidtype = LiquidType::source});
    content.freeze();
    // One position, the origin, with a range of 1 loads nodes -16 to 31 along x and z. floor()
    // fills just these, and the tests that run to the loaded edge count on them.
    world.update_blocks({{}});
  }
  // Cubes reach half a node above their centre, so floor(0) is stood on at y 0.5.
  void floor(int y) {
    for (int z = -16; z < 32; ++z)
      for (int x = -16; x < 32; ++x) world.set_node({x, y, z}, "cube");
  }
  // Passes no other objects, so that nodes and the loaded edge are all that can block.
  MoveResult move(Body& body, double dtime = 0.1) {
    MoveResult result;
    move_body(world, nullptr, body, dtime, result);
    return result;
  }

  // Members are built in the order of declaration, and World is built from the others, so it has
  // to stay last.
  Log log;
  Content content{log};
  Settings settings;
  Random random;
  WorldTime time;
  World world{content, settings, random, time, log};
};

// The position is the middle of the underside: a pig at y 0.5 has its feet at 0.5 and its back at
// 1.4.
constexpr Box kPig{-0.4, 0, -0.4, 0.4, 0.9, 0.4};

TEST(Physics, StandsStillInEveryStepOfAnyLength) {
  Room room;
  room.floor(0);
  room.world.set_node({5, 0, 5}, "fence");
  for (const double dtime : {1e-6, 0.001, 0.1, 3.0}) {
    for (const double gravity : {-9.81, 0.0}) {
      Body body{.pos = {0.3, 0.5, 0.3}, .acceleration = {0, gravity, 0}, .box = kPig};
      for (int i = 0; i < 200; ++i) {
        // Compared exactly, not nearly: a tiny sinking or bounce in each step would add up. Ground
        // must be felt even without gravity.
        const MoveResult result = room.move(body, dtime);
        ASSERT_TRUE(result.touching_ground && body.velocity.y == 0 && body.pos == Vec3(0.3, 0.5, 0.3))
            << dtime << " " << i;
      }
    }
  }
  // Boxes may stand out of their own cell.
  Body body{.pos = {5.2, 3, 5.2}, .acceleration = {0, -9.81, 0}, .box = kPig};
  // The fence's box ends at 1, half a node above its cell, so a search of only the cells that the
  // pig passes through would miss it.
  for (int i = 0; i < 20; ++i) room.move(body);
  EXPECT_EQ(body.pos.y, 1);
}

TEST(Physics, NothingTunnels) {
  Room room;
  for (int y = -2; y <= 2; ++y)
    for (int z = -2; z <= 12; ++z) room.world.set_node({10, y, z}, "plate");
  room.world.set_node({5, 0, 0}, "sheet");  // without thickness: stops nothing
  for (const double speed : {1.0, 30.0, 1e4, 1e9, 1e300}) {
    // The wall ends at z 12.5. Fast bodies get no sideways speed, as they would slide past that
    // end in the same step and meet more than this one wall.
    Body body{.velocity = {speed, 0, speed < 1e4 ? speed / 2 : 0}, .box = kPig};
    MoveResult result;
    for (int i = 0; i < 200 && !result.collides; ++i) result = room.move(body);
    // The plate's near face is at 10 - 0.5, and the pig's front is 0.4 ahead of its position.
    EXPECT_DOUBLE_EQ(body.pos.x, 9.5 - 0.4) << speed;
    ASSERT_EQ(result.collisions.size(), 1u);
    EXPECT_EQ(result.collisions[0].node_pos.x, 10);
    EXPECT_GT(result.collisions[0].old_velocity.x, 0);
    EXPECT_EQ(body.velocity.x, 0);
  }
  // An edge met exactly from the corner; a gap exactly as wide as the body; the end of what is loaded.
  room.world.set_node({0, 0, 5}, "cube");
  // Both gaps are 1 node, from -1.5 to -0.5 on x and from 3.5 to 4.5 on z, and close at the same
  // moment. Neither axis overlaps before the other, yet the cube must stop it.
  Body corner{.pos = {-2, 0, 3}, .velocity = {40, 0, 40}, .box = {-0.5, 0, -0.5, 0.5, 0.4, 0.5}};
  EXPECT_TRUE(room.move(corner).collides);
  for (const int x : {-4, -6}) room.world.set_node({x, 0, 0}, "cube");
  Body narrow{.pos = {-5, 0, -3}, .velocity = {0, 0, 50}, .box = {-0.5, 0, -0.5, 0.5, 0.4, 0.5}};
  EXPECT_FALSE(room.move(narrow).collides);
  Body leaving{.pos = {0, 8, 0}, .velocity = {0, 0, -1e5}, .box = kPig};
  room.move(leaving);
  EXPECT_DOUBLE_EQ(leaving.pos.z, -16.5 + 0.4);
}

TEST(Physics, OverlapAtTheStartDoesNotBlock) {
  Room room;
  room.floor(0);
  room.world.set_node({3, 1, 0}, "cube");
  room.world.set_node({5, 1, 0}, "cube");
  // Its box, 0.8 to 1 high, starts inside the cube at x 3. It must leave that one freely and still
  // be stopped by the cube at x 5.
  Body body{.pos = {3, 0.8, 0}, .velocity = {50, 0, 0}, .box = {-0.2, 0, -0.2, 0.2, 0.2, 0.2}};
  const MoveResult result = room.move(body);
  ASSERT_EQ(result.collisions.size(), 1u);
  EXPECT_EQ(result.collisions[0].node_pos, (Pos{5, 1, 0}));
  Body point{.pos = {0, 2, 0}, .velocity = {0, -50, 0}, .box = {0, 0, 0, 0, 0, 0}};
  EXPECT_FALSE(room.move(point).collides);
}

TEST(Physics, ClimbsLowWallsInTheSameMove) {
  // The floor's top is 0.5. A cube on it ends at 1.5, which takes a step of 1 from the floor but
  // 0.9 from 0.6 in the water, so there 1 is enough and 0.8 is not. Low walls are climbed from the
  // ground or from within a liquid, not from the air or from just above a liquid.
  struct {
    const char* what;
    std::vector<std::pair<Pos, const char*>> nodes;
    double stepheight, height;  // height that it gets to
    bool standing = true;
  } const cases[] = {
      {"a slab", {{{2, 1, 0}, "slab"}}, 0.6, 1},
      {"stairs", {{{2, 1, 0}, "slab"}, {{3, 1, 0}, "cube"}}, 0.6, 1.5},
      {"a slab as high as the step", {{{2, 1, 0}, "slab"}}, 0.5, 1},
      {"a cube", {{{2, 1, 0}, "cube"}}, 0.6, 0.5},
      {"a cube, with longer legs", {{{2, 1, 0}, "cube"}}, 1.1, 1.5},
      {"a wall of two boxes", {{{2, 1, 0}, "slab"}, {{2, 2, 0}, "cube"}}, 1.1, 0.5},
      {"a wall of two boxes, with longer legs", {{{2, 1, 0}, "cube"}, {{2, 2, 0}, "cube"}}, 2, 2.5},
      {"no headroom", {{{2, 1, 0}, "slab"}, {{1, 2, 0}, "cube"}}, 0.6, 0.5},
      {"no headroom above the wall", {{{2, 1, 0}, "slab"}, {{2, 2, 0}, "cube"}}, 0.6, 0.5},
      {"in the air", {{{2, 1, 0}, "slab"}}, 0.6, 0.6, false},
      {"in a liquid", {{{2, 1, 0}, "cube"}, {{1, 1, 0}, "water"}}, 1, 1.5, false},
      {"in a liquid below a high bank", {{{2, 1, 0}, "cube"}, {{1, 1, 0}, "water"}}, 0.8, 0.6, false},
      {"above a liquid", {{{2, 1, 0}, "cube"}, {{1, 0, 0}, "water"}}, 2, 0.6, false},
  };
  for (const auto& c : cases) {
    Room room;
    room.floor(0);
    for (const auto& [pos, node] : c.nodes) room.world.set_node(pos, node);
    Body body{.pos = {0.5, c.standing ? 0.5 : 0.6, 0},
              .velocity = {25, 0, 0},
              .acceleration = {0, c.standing ? -9.81 : 0, 0},
              .box = kPig,
              .stepheight = c.stepheight};
    const MoveResult result = room.move(body);
    EXPECT_DOUBLE_EQ(body.pos.y, c.height) << c.what;
    // Unhindered, 25 * 0.1 leads from 0.5 to 3; a wall that begins at 1.5 stops the pig at 1.1.
    // Those that fail stay at 0.5 or 0.6 and those that climb reach at least 1, so 0.7 tells them
    // apart.
    EXPECT_DOUBLE_EQ(body.pos.x, c.height > 0.7 ? 3 : 1.1) << c.what;
    EXPECT_EQ(result.touching_ground, c.standing) << c.what;
    EXPECT_EQ(body.velocity.x, c.height > 0.7 ? 25 : 0) << c.what;
  }
}

TEST(Physics, ClimbsHoweverSlowlyOrFastItComes) {
  Room room;
  room.floor(0);
  for (const Pos side : {Pos{1, 1, 0}, {-1, 1, 0}, {0, 1, 1}, {0, 1, -1}}) room.world.set_node(side, "slab");
  // Goes a million nodes in one step: over the slab at its full height, then on to the loaded edge
  // at 31.5, less 0.4.
  Body fast{.pos = {0, 0.5, 0}, .velocity = {1e7, 0, 0}, .acceleration = {0, -9.81, 0}, .box = kPig, .stepheight = 0.6};
  room.move(fast);
  EXPECT_EQ(fast.pos, (Vec3{31.1, 1, 0}));
  for (const Vec3 way : {Vec3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}}) {
    // Starts with its side at 0.5, already touching the slab, and wants to go just 0.02 further.
    Body body{.pos = Vec3{0, 0.5, 0} + way * 0.1,
              .velocity = way * 0.2,
              .acceleration = {0, -9.81, 0},
              .box = kPig,
              .stepheight = 0.6};
    EXPECT_TRUE(room.move(body).touching_ground);
    EXPECT_EQ(body.pos.y, 1);
  }
}

/// The same move in very small steps, each axis by itself: what is true but slow.
struct Slow {
  const World& world;
  std::vector<Box> solid{};

  // Strict comparisons: boxes that merely touch are free, so a body can rest on a floor or slide
  // along a wall.
  bool free(const Box& b) const {
    for (const Box& s : solid)
      if (b.x1 < s.x2 && s.x1 < b.x2 && b.y1 < s.y2 && s.y1 < b.y2 && b.z1 < s.z2 && s.z1 < b.z2) return false;
    return true;
  }
  Vec3 move(const Box& box, Vec3 pos, Vec3 way) const {
    constexpr int kSteps = 4000;
    // With ways of up to 8 nodes an axis, a step is at most 0.002, far less than the thinnest box
    // used here.
    way *= 1.0 / kSteps;
    for (int i = 0; i < kSteps; ++i)
      for (const int axis : {0, 1, 2}) {
        Vec3 next = pos;
        next[axis] += way[axis];
        if (free(box.at(next)))
          pos = next;
        else
          way[axis] = 0;
      }
    return pos;
  }
};

TEST(Physics, GoesWhereVerySmallStepsLead) {
  Room room;
  Random random(7);
  Slow slow{room.world};
  const std::pair<const char*, Box> nodes[] = {{"cube", {}},
                                               {"slab", {-0.5, -0.5, -0.5, 0.5, 0, 0.5}},
                                               {"fence", {-0.125, -0.5, -0.125, 0.125, 1, 0.125}},
                                               {"upper_slab", {-0.5, 0, -0.5, 0.5, 0.5, 0.5}}};
  for (int i = 0; i < 60; ++i) {
    const Pos pos{int(random(-3, 3)), int(random(-3, 3)), int(random(-3, 3))};
    const auto& [name, box] = nodes[random(0, 3)];
    // One node to a cell, or the list would keep the box of a node that was since replaced.
    if (room.world.get_node(pos).name != "air") continue;
    room.world.set_node(pos, name);
    slow.solid.push_back(box.at(pos));
  }
  int compared = 0;
  for (int i = 0; i < 300; ++i) {
    const auto any = [&](double far) {
      return Vec3{random.between(-far, far), random.between(-far, far), random.between(-far, far)};
    };
    const double width = random.between(0.05, 0.6);
    const Box box{-width, 0, -width, width, random.between(0.1, 1.8), width};
    const Vec3 pos = any(5), way = any(8);
    // A start within a box can't be compared: the sweep ignores such a box, while Slow would be
    // stuck in it.
    if (!slow.free(box.at(pos))) continue;
    const Vec3 end = slow.move(box, pos, way);
    // Where a hair's breadth decides, small steps decide nothing.
    bool clear = true;
    // Starts shifted by 0.01 on each axis lie about 0.017 away, so ends within 0.03 still count as
    // the same way.
    for (const double off : {-0.01, 0.01})
      clear &= distance(slow.move(box, pos + Vec3{off, -off, off}, way), end) < 0.03;
    // With legs it comes to places that are free, too, and comes to an end.
    Body walker{
        .pos = pos, .velocity = way, .acceleration = {0, -9.81, 0}, .box = box, .stepheight = random.between(0.1, 3)};
    for (int step = 0; step < 30; ++step) {
      room.move(walker);
      // Shrunk by a millionth on each side, so that rounding at a touching face doesn't count as
      // overlap.
      EXPECT_TRUE(slow.free(
          Box{box.x1 + 1e-6, 1e-6, box.z1 + 1e-6, box.x2 - 1e-6, box.y2 - 1e-6, box.z2 - 1e-6}.at(walker.pos)));
      // A stopped axis gets new speed, so that the walker keeps running into things.
      if (walker.velocity.x == 0) walker.velocity.x = random.between(-4, 4);
      if (walker.velocity.z == 0) walker.velocity.z = random.between(-4, 4);
    }
    if (!clear) continue;
    Body body{.pos = pos, .velocity = way, .box = box};
    // One second makes the velocity equal to the way that Slow went.
    room.move(body, 1);
    EXPECT_LT(distance(body.pos, end), 0.02)
        << i << pos_text(pos) << pos_text(way) << pos_text(body.pos) << pos_text(end);
    ++compared;
  }
  // Guards against passing because nearly every start was skipped.
  EXPECT_GT(compared, 100);
}

}  // namespace
}  // namespace engine
