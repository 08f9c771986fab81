// What dragons breathe on.
#include "default/test_game.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

struct BreathTest : default_::GameTest {
  BreathTest() : GameTest({"wyrmhold", "faunel", "boats"}, {{"active_block_range", "4"}}) {}
  /// At the origin, looking north, its head 4.5 above the ground and 7 ahead.
  Dragon& dragon(Element element, std::string_view owner = "bob") {
    const ObjectRef added =
        world->objects.add_entity({0, 0.5, 0}, "wyrmhold:" + std::string(word(element)) + "_dragon");
    Dragon& self = *added.entity<Dragon>();
    self.set_owner(owner);
    self.set_order("stay");
    return self;
  }
  void breathe(Dragon& self, Vec3 at, double seconds) {
    // The dragon is put back before each call, so that its own movement can't spoil the aim. dtime
    // is set by hand because breathe() reads it. Ten seconds make 100 calls and about 25 breaths.
    for (int i = 0; i < seconds * 10; ++i) {
      self.object.set_pos({0, 0.5, 0});
      self.object.set_rotation({});
      self.dtime = 0.1;
      self.breathe(at);
      world.wait(0.1);
    }
  }
  void fill(Pos min, Pos max, std::string_view node) {
    for (int x = min.x; x <= max.x; ++x)
      for (int y = min.y; y <= max.y; ++y)
        for (int z = min.z; z <= max.z; ++z) world.put({x, y, z}, node);
  }
  int count(Vec3 min, Vec3 max, const NameList& names) {
    return int(world->world.nodes_in_area(min, max, names).positions.size());
  }
  ObjectRef add(Vec3 pos, std::string_view name) { return world->objects.add_entity(pos, name); }
};

TEST_F(BreathTest, FireScorchesAWallAndNothingBehindIt) {
  fill({-9, 1, 15}, {9, 12, 15}, "default:stone");
  fill({-9, 1, 16}, {9, 6, 18}, "default:dirt");
  // She stands on the dirt right behind the wall, which is higher than she is, so only a breath
  // that goes through stone could hurt her.
  ann->set_pos({0, 6.5, 17});
  Dragon& self = dragon(Element::fire);
  breathe(self, {0, 5, 20}, 10);
  // Breathing costs 4 a second and living gives back 1: 100 - 40 + 10 = 70 after ten seconds.
  EXPECT_NEAR(self.attack_stamina, 70, 1.1);
  EXPECT_GT(count({-9, 1, 15}, {9, 12, 15}, "wyrmhold:stone_scorched"), 4);
  // Every single block of the dirt has to be left.
  EXPECT_EQ(count({-9, 1, 16}, {9, 9, 18}, "default:dirt"), 19 * 6 * 3);
  EXPECT_EQ(count({-9, 1, 16}, {9, 16, 25}, "group:fire"), 0);
  EXPECT_EQ(ann->hp(), 20);

  self.attack_stamina = 0;
  // One call is enough, as breathe() looks at the stamina before anything else.
  breathe(self, {0, 5, 20}, 0.1);
  EXPECT_TRUE(self.attack_disabled);
  self.set_owner("");
  self.attack_stamina = 50;
  breathe(self, {0, 5, 20}, 5);
  EXPECT_GE(self.attack_stamina, 50) << "a wild one never tires";
}

TEST_F(BreathTest, ProtectedTorchesStand) {
  // A terrace whose owner has protected the air above the floor, and not the floor.
  world->hooks.is_protected = [](Pos pos, const std::string&) { return pos.y >= 1 && pos.x >= 0; };
  fill({-12, 1, 8}, {12, 1, 30}, "default:torch");
  Dragon& self = dragon(Element::fire, "");
  // Nine targets from near to far, so that the breath passes over the whole terrace.
  for (int z = 12; z <= 28; z += 2) breathe(self, {0, 0, double(z)}, 8);
  EXPECT_GT(count({0, 0, 8}, {12, 0, 30}, "wyrmhold:stone_scorched"), 0);
  // 13 columns by 23 rows: not one torch is missing.
  EXPECT_EQ(count({0, 1, 8}, {12, 1, 30}, "default:torch"), 13 * 23);
  // Proves that flames do replace torches where nothing forbids it. Without this the count above
  // would mean little.
  EXPECT_GT(count({-12, 1, 8}, {-1, 1, 30}, "group:fire"), 0);
}

TEST_F(BreathTest, IceFreezesAPond) {
  fill({-12, 0, 8}, {12, 0, 30}, "default:water_source");
  Dragon& self = dragon(Element::ice, "");
  // The pond is one node deep, so all its water lies at the surface, and any cell of it may
  // freeze.
  for (int z = 12; z <= 28; z += 2) breathe(self, {0, 0, double(z)}, 4);
  EXPECT_GT(count({-12, 0, 8}, {12, 0, 30}, "default:ice"), 20);
}

TEST_F(BreathTest, StoneMeltsOnce) {
  Dragon& self = dragon(Element::fire, "");
  const auto melt = [&](const char* items) {
    world->objects.add_item({0, 1, 12}, items);
    breathe(self, {0, 1, 12}, 10);
    return pick_up();
  };
  // 99 is exactly one heap and leaves no rest, 98 is one short, and the blocks are spared for
  // their name although there are enough of them.
  EXPECT_EQ(melt("default:stone 99"), "wyrmhold:dragonstone_block_fire");
  EXPECT_EQ(melt("default:stone 98"), "default:stone 98");
  EXPECT_EQ(melt("wyrmhold:dragonstone_block_fire 99"), "wyrmhold:dragonstone_block_fire 99");
}

TEST_F(BreathTest, WhoeverIsFrozenThawsWhereHeStood) {
  // The face of the stone is at x = 5.5, only 0.35 away from him. Ice that was wider than he is
  // would overlap it and might be pushed aside.
  const Vec3 feet{5.15, 0.5, 3.3};
  const Vec3 size = ann->properties().visual_size;
  world.put({6, 1, 3}, "default:stone");  // close by
  const auto freeze = [&] {
    ann->set_pos(feet);
    // Outlasts the 40 seconds for which an earlier freezing spares him. Otherwise the next one
    // would do nothing.
    world.wait(41);
    freeze_object(*world, ann->ref());
    ASSERT_TRUE(ann->ref().parent());
    world.wait(1);
    EXPECT_NE(ann->properties().visual_size, size);
  };
  const auto is_free = [&] {
    EXPECT_FALSE(ann->ref().parent());
    EXPECT_EQ(ann->properties().visual_size, size);
    EXPECT_NEAR(distance(ann->pos(), feet), 0, 0.01);
    EXPECT_EQ(ann->hp(), 20);
  };
  freeze();
  // With the second in freeze() this makes 9.8, just under the 10 that the ice lasts. The next
  // wait brings it to 10.3.
  world.wait(8.8);
  EXPECT_TRUE(ann->ref().parent());
  world.wait(0.5);
  is_free();
  // He was frozen some 10 seconds ago and is still spared, from fire as well as from ice.
  freeze_object(*world, ann->ref());
  burn_object(*world, ann->ref());
  EXPECT_TRUE(!ann->ref().parent() && ann->ref().children().empty()) << "not at once";

  freeze();
  // Here the ice is taken away from outside and doesn't run out, yet he has to get his size back
  // all the same.
  world->hooks.clear_objects();
  world.wait(0.1);
  is_free();
  freeze();
  // The ice loses its only child and goes by itself. Joining again shows that the shrunken size
  // hasn't stuck to him.
  ann.leave();
  world.wait(0.2);
  EXPECT_TRUE(world->objects.entities("wyrmhold:dragon_ice").empty());
  world.join("ann");
  is_free();

  // High up: he comes down with the ice.
  ann->set_pos(feet + Vec3{0, 20, 0});
  freeze_object(*world, ann->ref());
  // A fall of 20 nodes at 9.8 takes about 2 seconds, so he lands well before the ice is gone and
  // takes no harm.
  world.wait(11);
  is_free();
}

TEST_F(BreathTest, WhatBurnsToDeathIsRoasted) {
  ObjectRef cow = add({5, 0.5, 0}, "faunel:cow");
  world->random.set_mode(Random::Mode::low);
  const auto kill = [&] {
    auto& mob = *cow.entity<velmora::Mob>();
    mob.hurt(mob.hp);
    world.wait(3);
    return pick_up();
  };
  burn_object(*world, cow);
  // Two seconds of burning mustn't kill the cow, as the fire's own punches carry no damage.
  world.wait(2);
  const double health = cow.entity<velmora::Mob>()->hp;
  EXPECT_GT(health, 0);
  EXPECT_NE(kill().find("faunel:beef_cooked"), std::string::npos);
  // A second cow that never burnt shows that roasting has left the usual drops of its kind as they
  // were.
  cow = add({5, 0.5, 0}, "faunel:cow");
  EXPECT_NE(kill().find("faunel:beef_raw"), std::string::npos);

  cow = add({5, 0.5, 0}, "faunel:cow");
  burn_object(*world, cow);
  world.put({5, 1, 0}, "default:water_source");
  // A height of 0.6 rounds to 1, the node that holds the water.
  cow.set_pos({5, 0.6, 0});
  world.wait(0.2);
  EXPECT_TRUE(world->objects.entities("wyrmhold:dragon_fire").empty()) << "water puts it out";
}

}  // namespace
