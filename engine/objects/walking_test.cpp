/*
 * Puts a test player through walking, jumping, climbing, swimming, sliding and falling, and
 * compares where he ends up with values worked out by hand. The fixture registers its nodes before
 * the player joins, then sets him on the ground. The tests change held keys, physics factors or
 * velocity, let time pass with `step` or `wait`, and read back position, velocity or reported
 * landings. Nodes are centred on whole numbers, so the top of the ground at y = 0 lies at 0.5.
 */
#include "engine/server/test_world.h"

namespace engine {
namespace {

/// On the ground (feet at 0.5) with nodes to swim in, climb and slide on.
struct Walking : testing::Test {
  TestWorld world{[](Server& server) {
    server.content.register_node("test:ladder", {.walkable = false, .climbable = true});
    server.content.register_entity("test:seat", Entity());
    server.content.register_node("test:ice", {.groups = "slippery=3"});
    const NodeBox high{.type = BoxType::fixed, .fixed = {{-0.5, -0.5, -0.5, 0.5, 0.75, 0.5}}};
    server.content.register_node("test:high", {.drawtype = DrawType::nodebox, .node_box = high});
  }};
  TestPlayer ann = world.join();

  Walking() { stand({0, 0.5, 0}); }
  // The step at the end runs without keys, so the new place has taken effect before a test presses
  // any. With yaw 0, `up` leads along +z.
  void stand(Vec3 pos) {
    ann->set_pos(pos);
    ann->held = {};
    ann->set_look_yaw(0);
    world->step();
  }
  void fill(Pos min, Pos max, std::string_view node) {
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x) world.put({x, y, z}, node);
  }
};

TEST_F(Walking, GoesAsFastAsTheKeysSay) {
  // Two keys at right angles share the speed: 4 / √2 = √8, about 2.83 along each axis. Opposite
  // keys cancel out.
  const struct {
    Keys keys;
    Vec3 way;  // in a second
  } cases[] = {{{.up = true}, {0, 0, 4}},
               {{.down = true, .sneak = true}, {0, 0, -1.5}},
               {{.right = true, .aux1 = true}, {6, 0, 0}},
               {{.up = true, .left = true}, {-std::sqrt(8), 0, std::sqrt(8)}},
               {{.up = true, .down = true}, {}}};
  for (const auto& c : cases) {
    stand({0, 0.5, 0});
    ann->held = c.keys;
    world.wait(1);
    EXPECT_LT(distance(ann->pos(), Vec3{0, 0.5, 0} + c.way), 1e-9) << pos_text(ann->pos());
    EXPECT_TRUE(ann->ref().record()->moved.touching_ground);
  }
  stand({0, 0.5, 0});
  ann->physics.speed = 2;
  ann->set_look_yaw(std::numbers::pi / 2);  // west
  ann->held = {.up = true};
  // A single step of a whole second: 4 × 2 = 8 to the west, which is -x.
  world->step(1);
  EXPECT_LT(distance(ann->pos(), {-8, 0.5, 0}), 1e-9);
}

TEST_F(Walking, AJumpLiftsExactlyAsHighAsItShould) {
  ann->held = {.jump = true};
  double highest = 0;
  world->step();
  ann->held = {};
  for (int i = 0; i < 20; ++i) {
    // The peak can fall between two steps, where no position shows it, so the height is read from
    // `fall_from`.
    highest = std::max(highest, ann->fall_from);
    world->step();
  }
  EXPECT_NEAR(highest, 0.5 + 1.25, 1e-12);
  EXPECT_EQ(ann->pos().y, 0.5);
  ann->held = {.jump = true};
  // Above zero, yet it lifts him by next to nothing. The jump onto the box below starts from the
  // state that this one leaves.
  ann->physics.jump = 1e-200;
  world->step();
  ann->physics.jump = 1;
  world.put({0, 1, 2}, "test:high");  // 1.25 above the ground
  ann->held = {.up = true, .jump = true};
  // The box at z = 2 begins at 1.5, so getting that far means that its side hasn't stopped him.
  for (int i = 0; i < 20 && ann->pos().z < 1.5; ++i) world->step();
  EXPECT_GE(ann->pos().z, 1.5);
}

TEST_F(Walking, ClimbsSwimsAndSlides) {
  fill({0, 1, 0}, {0, 9, 0}, "test:ladder");
  stand({0, 0.5, 0});
  ann->held = {.jump = true};
  world.wait(2);
  // Three nodes a second: 0.5 + 2 × 3 = 6.5. Without keys he stays there, and a second of sneaking
  // takes him down by 3.
  EXPECT_DOUBLE_EQ(ann->pos().y, 6.5);
  ann->held = {};
  world.wait(1);
  EXPECT_DOUBLE_EQ(ann->pos().y, 6.5);
  ann->held = {.sneak = true};
  world.wait(1);
  EXPECT_DOUBLE_EQ(ann->pos().y, 3.5);

  // A pool whose surface lies a node below the shore.
  fill({10, -5, 0}, {14, -1, 4}, "test:water");
  fill({10, 0, 0}, {14, 0, 4}, "air");
  stand({12, -4, 1});
  ann->held = {.up = true};
  world.wait(0.5);
  // Swimming covers 2 a second, so half a second leads from z = 1 to 2; without `jump` he sinks
  // meanwhile.
  EXPECT_NEAR(ann->pos().z, 2, 1e-9);
  EXPECT_LT(ann->pos().y, -4);
  ann->held = {.up = true, .jump = true};
  world.wait(6);
  // The pool ends at z = 4.5, so he is out of it and past its edge.
  EXPECT_GT(ann->pos().z, 5);

  fill({-20, 0, 0}, {-20, 0, 30}, "test:ice");
  stand({-20, 0.5, 0});
  ann->ref().add_velocity({0, 0, 4});
  world.wait(1);
  const double slid = ann->pos().z;
  EXPECT_GT(slid, 2.5);
  EXPECT_GT(ann->velocity().z, 1);
}

TEST_F(Walking, PushesFadeAndRidersAreCarried) {
  ann->ref().add_velocity({0, 0, 6});
  world.wait(2);
  EXPECT_GT(ann->pos().z, 1);
  EXPECT_LT(ann->pos().z, 2);
  EXPECT_EQ(ann->velocity(), Vec3{});

  const ObjectRef seat = world->objects.add_entity({5, 9, 5}, "test:seat");
  ASSERT_TRUE(seat);
  ann->ref().attach(seat);
  ann->held = {.up = true, .jump = true};
  world->step();
  EXPECT_EQ(ann->pos(), seat.pos());
}

TEST_F(Walking, WhoGetsOffHasGroundUnderHimAtOnce) {
  const Box body = std::exchange(ann->properties().collisionbox, {0, 0, 0, 0, 0, 0});  // as in a dragon's saddle
  world->step();
  ann->properties().collisionbox = body;
  ann->set_pos({0, 0.5, 0});
  // No world step comes between, so the ground must be found with the box he has just got back,
  // not with the empty one.
  for (int i = 0; i < 5; ++i) world->objects.walk_ahead(0.02);
  EXPECT_EQ(ann->pos().y, 0.5);
}

TEST_F(Walking, TheWorldEndsAtItsEdge) {
  stand({30998, 0.5, 0});
  ann->set_look_yaw(-std::numbers::pi / 2);  // east
  ann->held = {.up = true};
  world.wait(3);
  // Three seconds at 4 a second would otherwise lead to 31010.
  EXPECT_DOUBLE_EQ(ann->pos().x, 31000.2);
}

TEST_F(Walking, FallsCountFromTheHighestPointSinceGroundLiquidOrLadder) {
  std::vector<double> falls;
  world->objects.landed = [&](Player&, double height, Pos ground) {
    falls.push_back(height);
    EXPECT_EQ(ground.y, 0);
  };
  stand({0, 10.5, 0});
  world.wait(3);
  EXPECT_EQ(falls, std::vector<double>{10});
  world.put({3, 5, 0}, "test:ladder");
  stand({3, 20.5, 0});
  world.wait(3);
  EXPECT_EQ(falls.size(), 1u);  // the ladder holds
  ann->held = {.sneak = true};
  world.wait(3);
  ASSERT_EQ(falls.size(), 2u);
  // Counted from within the ladder's cell, whose top is at 5.5, and not from 20.5: less than 5.5 -
  // 0.5 = 5.
  EXPECT_LT(falls[1], 5);
}

}  // namespace
}  // namespace engine
