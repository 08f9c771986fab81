/*
 * Tests boats in a small world with a lake and two players, Ann and Bob. Most tests have Ann place
 * a boat and click it to get in, then hold keys or punch while the world's clock is moved on.
 * Position, speed, inventory and chat show the outcome. Waits are needed wherever the boat acts
 * with a delay, as when it is removed.
 */
#include "boats/boats.h"

#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"
#include "player_api/player_api.h"

using namespace engine;
using boats::Boat;

namespace {

class BoatsTest : public testing::Test {
 protected:
  /// A lake, three deep, its surface at y = 0.5; land from x = 20 on.
  BoatsTest() {
    // Water fills y = -2 to 0, and the top node ends at 0.5, where a floating boat rests. The
    // players stand just outside its z range.
    const Pos min{-20, -2, -4}, max{19, 0, 4};
    VoxelBuffer lake(world->world, min, max);
    for (int z = min.z; z <= max.z; ++z)
      for (int y = min.y; y <= max.y; ++y)
        for (int x = min.x; x <= max.x; ++x)
          lake.ids[lake.index({x, y, z})] = world->content.id("default:water_source");
    lake.write();
    ann->set_pos({-18, 0.5, -5});
    bob->set_pos({-18, 0.5, 5});
  }
  // Ann looks along +x first, so that the boat has the length of the lake ahead. The result is the
  // last boat in the world, or empty if there is none.
  ObjectRef launch(Pos water = {-18, 0, -3}) {
    ann.clients().look(*ann, dir_yaw({1, 0, 0}), 0);
    ann.hold("boats:boat");
    EXPECT_TRUE(ann.right(water));
    const auto all = world->objects.entities("boats:boat");
    return all.empty() ? ObjectRef() : all.back();
  }
  bool held(const std::string& name) { return world->packages.get<player_api::PlayerApi>().player_attached[name]; }

  TestWorld world{{.packages = all_packages(), .only = {"boats", "creative"}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
};

// Thrust and drag balance at 5, so the top speed comes close without reaching it. The land's edge
// is at x = 19.5 and the boat reaches 0.5 ahead of its centre, so it stops near 19.
TEST_F(BoatsTest, ItNearlyMakesFiveNodesASecond) {
  ObjectRef boat = launch();
  ASSERT_TRUE(boat);
  EXPECT_TRUE(ann->wielded_item().empty());
  ann.right(boat);
  world.wait(0.5);
  EXPECT_TRUE(held("ann"));
  EXPECT_DOUBLE_EQ(boat.pos().y, 0.5);
  ann->held = {.up = true};
  double fastest = 0;
  for (int i = 0; i < 150; ++i) {
    world.wait(0.1);
    fastest = std::max(fastest, boat.velocity().x);
    EXPECT_NEAR(boat.pos().z, -3, 0.01);
  }
  EXPECT_GT(fastest, 4.75);
  EXPECT_LT(fastest, 5);
  // Land ends the trip.
  EXPECT_NEAR(boat.pos().x, 19, 1.1);
  EXPECT_LT(length(boat.velocity()), 0.5);
}

TEST_F(BoatsTest, TheDriverSteersAndCruises) {
  ObjectRef boat = launch();
  ann.right(boat);
  const auto go = [&](Keys keys, double seconds) {
    ann->held = keys;
    world.wait(seconds);
    return boat.entity<Boat>()->v;
  };
  // One second at 2 nodes per second squared, less a little drag.
  EXPECT_NEAR(go({.up = true}, 1), 1.9, 0.15);
  const double yaw = boat.yaw();
  go({.left = true}, 1);
  EXPECT_NEAR(boat.yaw() - yaw, 0.9, 1e-6);
  go({.right = true}, 1);
  EXPECT_NEAR(boat.yaw(), yaw, 1e-6);
  ann.heard();
  // Both keys together only switch cruising on and add no speed; without keys the boat then goes
  // on gaining.
  EXPECT_LT(go({.up = true, .down = true}, 0.2), 2);
  EXPECT_GT(go({}, 1), 2.5);
  EXPECT_LT(go({.down = true}, 3), -1);
  EXPECT_EQ(ann.heard(), (std::vector<std::string>{"Boat cruise mode on", "Boat cruise mode off"}));
  go({.left = true}, 0.5);  // backwards it turns the other way
  // Half a second at 0.9 radians a second, with the sign turned round.
  EXPECT_NEAR(boat.yaw() - yaw, -0.45, 1e-6);
  ann->held = {};
  ann.right(boat);
  EXPECT_FALSE(held("ann"));
  world.wait(0.2);
  EXPECT_GT(ann->pos().y, 0.5);
  // Drag takes the speed to exactly zero, so the comparison needs no tolerance.
  world.wait(20);
  EXPECT_EQ(boat.velocity(), Vec3());
}

TEST_F(BoatsTest, WhoMayTakeIt) {
  ObjectRef boat = launch();
  ann.right(boat);
  // Ann is driving, so Bob's punch gets him nothing.
  boat.punch({.puncher = bob->ref()});
  EXPECT_EQ(bob.count("boats:boat"), 0);
  boat.punch({.puncher = ann->ref(), .shot = true});
  EXPECT_TRUE(ann->ref().parent()) << "a shot takes no boat";
  // One punch by the driver both gets her off and picks up the boat.
  ann.left(boat);
  EXPECT_FALSE(ann->ref().parent());
  EXPECT_EQ(ann.count("boats:boat"), 1);
  // Still within the 0.1 s before the object goes.
  boat.punch({.puncher = bob->ref()});
  boat.rightclick(*bob);  // already on its way out
  EXPECT_FALSE(bob->ref().parent());
  EXPECT_EQ(bob.count("boats:boat"), 0);
  world.wait(0.3);
  EXPECT_FALSE(boat);

  // With every slot full the boat must drop as an item. Its saved data is deliberately not a
  // number.
  ann->inventory()->set_list("main", std::vector<ItemStack>(32, "default:stone"));
  boat = world->objects.add_entity({-18, 0.5, -3}, "boats:boat", "nonsense");
  boat.punch({.puncher = ann->ref()});
  EXPECT_EQ(world->objects.entities(DROPPED_ITEM).at(0).entity<DroppedItem>()->itemstring, "boats:boat");
}

TEST_F(BoatsTest, ItRisesAndFalls) {
  // One boat starts under water and one in the air; both must settle at the surface.
  for (const double y : {-2.0, 4.0}) {
    const ObjectRef boat = world->objects.add_entity({-10, y, 0}, "boats:boat", "0.5");
    // The first boat is still there when the second comes down on the same spot.
    boat.entity()->properties.collide_with_objects = false;
    // An empty boat without any motion is skipped by on_step, so it needs a nudge.
    ObjectRef(boat).set_velocity({0, -0.1, 0});
    world.wait(4);
    EXPECT_DOUBLE_EQ(boat.pos().y, 0.5) << y;
  }
  // On dry ground nothing is placed and Ann keeps her boat.
  launch({-18, 0, -6});  // no water
  EXPECT_EQ(ann.count("boats:boat"), 1);
}

}  // namespace
