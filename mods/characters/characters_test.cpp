/*
 * Plays scenes in a test world with one player, Ann: she hatches characters from eggs, time
 * passes, and the tests read positions, yaw, health and sounds. The numbers expected follow from
 * the speeds and distances in characters.cpp, so a change there needs one here.
 */
#include "characters/characters.h"

#include "app/packages.h"
#include "engine/server/test_world.h"
#include "velmora/velmora.h"

using namespace engine;

namespace {

class CharactersTest : public testing::Test {
 protected:
  /// From an egg on the floor.
  ObjectRef hatch(const std::string& name, Pos floor) {
    // Ann steps up to the floor to click and then goes back, so the distance a test has chosen for
    // her still holds when time passes.
    const Vec3 pos = ann->pos();
    ann->set_pos(floor + Vec3{-2, 0.5, 0});
    ann.hold(name + "_egg");
    ann.right(floor);
    ann->set_pos(pos);
    const auto all = world->objects.entities(name);
    // An empty reference means that no such entity is there.
    return all.empty() ? ObjectRef() : all.back();
  }
  double hp(const ObjectRef& character) { return character.entity<velmora::Mob>()->hp; }
  int calls(std::string_view sound) {
    int count = 0;
    for (const Effect& effect : world->take_effects()) count += effect.line.find(sound) != std::string::npos;
    return count;
  }

  TestWorld world{{.packages = all_packages(),
                   .only = {"ninvar_mob", "capeforce_mob", "dreadling_mob", "default", "fire", "bones", "creative"}}};
  // Must stay below `world`, which its initialiser uses: members are set up in the order they are
  // declared.
  TestPlayer ann = world.join("ann");
};

TEST_F(CharactersTest, WalkStraightOnForThreeSeconds) {
  for (int z = 4; z <= 5; ++z) world.put({0, 0, z}, "default:water_source");
  world.put({0, 1, 7}, "default:stone");
  const ObjectRef naruto = hatch("ninvar_mob:naruto", {0, 0, 0});
  world.wait(2);
  // Two seconds at speed 3 make 6 nodes, with water at 4 and 5 on the way.
  EXPECT_NEAR(naruto.pos().z, 6, 0.4);  // through the pond
  EXPECT_EQ(naruto.animation().from, 168);
  world.wait(0.4);
  EXPECT_NEAR(naruto.pos().y, 1.5, 0.1);  // and up a step
  world.wait(0.6);
  // Exactly 3 seconds have passed, which is not yet more than 3; the next 0.1 brings the turn.
  EXPECT_EQ(naruto.yaw(), 0);
  world.wait(0.1);
  EXPECT_NE(naruto.yaw(), 0);

  for (int y = 1; y <= 2; ++y) world.put({10, y, 3}, "default:stone");
  const ObjectRef sasuke = hatch("ninvar_mob:sasuke", {10, 0, 0});
  world.wait(2.5);
  // The wall two nodes high begins at z 2.5, and 2.5 seconds are too few for a turn that would
  // lead away from it.
  EXPECT_LT(sasuke.pos().z, 2.5);
}

TEST_F(CharactersTest, NothingBringsThemDown) {
  ObjectRef hulk = hatch("capeforce_mob:hulk", {0, 0, 0});
  ann.hold("default:sword_steel");
  for (int i = 0; i < 20; ++i) {
    ann->set_pos(hulk.pos() + Vec3{1, 0, 0});
    ann.left(hulk);
    world.wait(0.1);
  }
  EXPECT_EQ(hp(hulk), 20);
  hulk.entity<velmora::Mob>()->hurt(100);
  EXPECT_TRUE(world->save());
  world.restart();
  world.join("ann");
  world.wait(0.2);
  // The restart makes new objects, so the reference has to be looked up again.
  hulk = world->objects.entities("capeforce_mob:hulk").at(0);
  const Vec3 before = hulk.pos();
  world.wait(1);
  EXPECT_EQ(hp(hulk), 0);
  // The wander timer isn't saved and starts at 0 again. After 1.2 seconds no turn is due, so one
  // second of walking is 3 nodes in a straight line.
  EXPECT_NEAR(distance(hulk.pos(), before), 3, 0.1);
}

TEST_F(CharactersTest, StalkersHuntWhoComesNear) {
  // One node beyond the 20 at which a stalker notices anybody, hence no call.
  ann->set_pos({0, 0.5, 21});
  const ObjectRef granny = hatch("dreadling_mob:granny", {0, 0, 0});
  ann->inventory()->add("main", "default:stone 5");
  world.wait(1);
  EXPECT_EQ(calls("granny_call"), 0);
  for (int i = 0; i < 20; ++i) {
    // Put back before every wait, so that she stays in the calling band for two seconds; one call
    // is expected, not twenty.
    ann->set_pos({11, 0.5, 0});
    world.wait(0.1);
  }
  EXPECT_EQ(calls("granny_call"), 1);
  EXPECT_NEAR(length(granny.velocity()), 0, 0.1);
  ann->set_pos({7, 0.5, 0});
  world.wait(1);
  EXPECT_NEAR(granny.pos().x, 3, 0.4);
  // From 7 nodes away the stalker must cover 5.4 to come within 1.6, which takes 1.8 seconds.
  // After 2.2 in all she is striking.
  world.wait(1.2);
  world.wait(1);
  EXPECT_EQ(ann->hp(), 0);
  world.wait(20);  // she goes on striking
  int bones = 0;
  for (int x = -2; x <= 9; ++x)
    for (int z = -2; z <= 2; ++z) bones += world.node({x, 1, z}) == "bones:bones";
  // Ann carried stone when she died. The blows that go on afterwards must not leave a second heap.
  EXPECT_EQ(bones, 1);
  ann.leave();
  world.wait(1);
}

TEST_F(CharactersTest, ACrowdGoesOnStalking) {
  ann->set_pos({0, 0.5, 30});
  for (int i = 0; i < 11; ++i) hatch("dreadling_mob:slenderman", {0, 0, 0});
  world.wait(6);
  ann->set_pos({15, 0.5, 0});
  world.wait(0.2);
  for (const ObjectRef& slenderman : world->objects.entities("dreadling_mob:slenderman")) {
    // Even with health below zero they must still turn: at 15 Ann is near enough to be seen and
    // too far to be called or chased.
    EXPECT_EQ(hp(slenderman), -1);
    EXPECT_NEAR(yaw_dir(slenderman.yaw()).x, 1, 0.01);
  }
}

TEST_F(CharactersTest, Eggs) {
  world.put({3, 1, 0}, "default:chest");
  ann->set_pos({1, 0.5, 0});
  ann.hold("capeforce_mob:batman_egg 2");
  ann.right({3, 1, 0}, {-1, 0, 0});
  ASSERT_EQ(world->objects.entities("capeforce_mob:batman").size(), 1u);
  // The click met the chest's side towards -x, so the egg hatches in the node beside it, at x 2.
  EXPECT_NEAR(world->objects.entities("capeforce_mob:batman")[0].pos().x, 2, 0.01);
  EXPECT_EQ(ann->wielded_item().count(), 1);
  world->hooks.is_creative = [](const std::string&) { return true; };
  // In creative mode the count drops only for batman, whose row doesn't set `stays_in_creative`.
  for (const auto& [egg, left] : {std::pair{"capeforce_mob:batman_egg", 1},
                                  {"capeforce_mob:black_panther_egg", 2},
                                  {"ninvar_mob:naruto_egg", 2},
                                  {"dreadling_mob:mimicer_egg", 2}}) {
    ann.hold(std::string(egg) + " 2");
    ann.right({1, 0, 2});
    EXPECT_EQ(ann->wielded_item().count(), left) << egg;
  }
}

}  // namespace
