// What dragons and wyverns do when they are left to themselves, fight, and serve.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

// Prey that is removed from the world as it dies, so a test sees the kill when its ObjectRef turns
// false.
struct Cow final : velmora::Mob {
  bool on_punch(const Punch& punch) override { return velmora::basic_punch_func(*this, punch), true; }
  bool death_func() override { return object.remove(), true; }
};

class MindsTest : public testing::Test {
 protected:
  // Kind must fit the entity registered under the name, since the result is dereferenced at once.
  // Without an owner the creature stays wild.
  template <class Kind = Dragon>
  Kind& add(std::string_view name, Vec3 pos, std::string_view owner = {}) {
    Kind& self = *world->objects.add_entity(pos, name).entity<Kind>();
    if (!owner.empty()) self.set_owner(owner);
    return self;
  }
  /// Steps until it holds; the seconds that it took, or none.
  template <class Holds>
  std::optional<double> wait_for(double seconds, Holds holds) {
    const double start = world->game_time();
    // The condition is checked before the first step, so one that already holds gives 0.0, which
    // still counts as a value and passes EXPECT_TRUE. An EXPECT_FALSE that passes has run for the
    // whole time.
    while (!holds()) {
      if (world->game_time() - start > seconds) return {};
      world.wait(0.1);
    }
    return world->game_time() - start;
  }

  TestWorld world{{.more = [](Server& server) { server.content.register_entity("test:cow", Cow()); },
                   .packages = all_packages(),
                   .settings = {{"active_block_range", "4"},
                                {"loaded_block_range", "7"},
                                {"critterkit_spawn", "false"},  // nobody else to hunt
                                {"spawn_mobs", "false"}}}};
  // Declared after the world because it joins that world, and so it is also destroyed first.
  TestPlayer ann = world.join("ann");
};

TEST_F(MindsTest, FliersReachWhatTheyCantTurnTo) {
  for (const std::string_view name : {"wyrmhold:fire_dragon", "wyrmhold:jungle_wyvern"})
    for (const Vec3 way : {Vec3{0, 0, 20}, {0, 0, -20}, {5, 1, 0}, {-4, 0, 1}, {0, -9, 0}, {6, 12, -6}}) {
      SCOPED_TRACE(std::string(name) + pos_text(way));
      Creature& self = add<Creature>(name, {0, 0.5, 0}, "bob");
      self.set_order("stay");
      world.wait(0.2);
      self.object.set_pos({0, 20, 0});
      bool arrived = false;
      // The goal is computed as the lambda is made, after the lift to height 20, and kept by
      // value: for the way {0, -9, 0} it stays at height 11.
      self.set_action([&self, &arrived, goal = self.object.pos() + way] {
        self.animate("fly");
        return arrived = self.move_to(goal, fly_simple, 0.5);
      });
      EXPECT_TRUE(wait_for(8, [&] { return arrived; }));
      // The action refers to arrived, which ends with this round, so the creature has to go before
      // it does.
      self.object.remove();
    }
}

TEST_F(MindsTest, PathsLeadAroundWalls) {
  // The wall at x = 10 is 5 wide and 8 high, and the straight line at height 8 from x = 0 to 16
  // runs into it, so arriving takes a detour.
  for (int z = -2; z <= 2; ++z)
    for (int y = 5; y <= 12; ++y) world.put({10, y, z}, "default:stone");
  Creature& self = add<Creature>("wyrmhold:jungle_wyvern", {0, 0.5, 0}, "bob");
  self.set_order("stay");
  world.wait(0.2);
  self.object.set_pos({0, 8, 0});
  bool arrived = false;
  self.set_action([&] {
    self.animate("fly");
    return arrived = self.move_to({16, 8, 0}, fly_pathfind, 0.3);
  });
  EXPECT_TRUE(wait_for(20, [&] { return arrived; }));
}

TEST_F(MindsTest, AWyvernBitesInTheOpenOnly) {
  for (int x = -9; x <= 9; ++x)  // a step is no obstacle
    for (int z = -9; z <= 9; ++z)
      if (std::abs(x) == 9 || std::abs(z) == 9) world.put({x, 1, z}, "default:stone");
  Wyvern& self = add<Wyvern>("wyrmhold:jungle_wyvern", {30, 1, 0});
  // Each round expects exactly 5 less: the first wait ends once health is below 20, and it must
  // then be 15. Two bites within one step would fail the check.
  for (const int health : {15, 10, 5, 0}) {
    EXPECT_TRUE(wait_for(15, [&] { return ann->hp() < health + 5; }));
    EXPECT_EQ(ann->hp(), health);
  }
  ann.clients().submit(*ann, {{"respawn", ""}});
  ann->set_pos({0, 0.5, 0});
  // Walls and a roof at height 4 close ann into a room 5 wide and 3 high.
  for (int x = -3; x <= 3; ++x)
    for (int z = -3; z <= 3; ++z)
      for (int y = 1; y <= 4; ++y)
        if (std::abs(x) == 3 || std::abs(z) == 3 || y == 4) world.put({x, y, z}, "default:stone");
  self.object.set_pos({12, 8, 0});
  // Being walled in doesn't keep ann from becoming the target; the wyvern has to drop the chase
  // later, and a further minute must cost no health.
  EXPECT_TRUE(wait_for(5, [&] { return bool(self.target); }));
  EXPECT_TRUE(wait_for(15, [&] { return !self.target; })) << "it gives up";
  world.wait(60);
  EXPECT_EQ(ann->hp(), 20);
}

TEST_F(MindsTest, WildDragonsSleepUntilSomebodyIsNear) {
  Dragon& self = add("wyrmhold:fire_dragon", {0, 0.5, 0});
  ann->set_pos({50, 0.5, 0});
  world.wait(5);
  EXPECT_EQ(self.anim, "sleep");
  ann->set_pos({60, 0.5, 0});
  // With the timer set, the dragon notices ann at 60, farther than the 50 at which it slept on.
  self.alert_timer = 15;
  world.wait(2);
  EXPECT_EQ(self.target, ann->ref());
  self.alert_timer = 0;
  self.object.set_pos({0, 0.5, 0});
  ann->set_pos({50, 0.5, 0});
  world.wait(5);
  EXPECT_NE(self.target, ann->ref());

  // Creative mode, the blacklist and an age of 19 must each protect ann without the others, so one
  // is lifted before the next is tried. The hook reads the flag by reference, so changing the
  // variable is enough.
  bool creative = true;
  world->hooks.is_creative = [&](const std::string&) { return creative; };
  ann->set_pos(self.object.pos() + Vec3{10, 0, 0});
  world.wait(3);
  EXPECT_NE(self.target, ann->ref());
  creative = false;
  auto& blacklist = wyrmhold::wyrmhold(*world).attack_blacklist;
  blacklist.insert("ann");
  world.wait(3);
  EXPECT_NE(self.target, ann->ref());
  blacklist.clear();
  self.age = 19;
  world.wait(3);
  EXPECT_NE(self.target, ann->ref());
  self.age = 20;
  // 46 nodes are near enough to be noticed, while 50 were not.
  ann->set_pos(self.object.pos() + Vec3{46, 0, 0});
  world.wait(2);
  EXPECT_EQ(self.target, ann->ref());
  // Long enough for some of everything, and without an error when he goes.
  ann->properties().hp_max = 60000;
  ann->set_hp(60000);
  double ground = 0, air = 0;
  // 1500 steps of 0.1 make 150 seconds, and each step counts for either ground or air. Both need
  // more than 15 seconds, so a dragon that stays down or stays up fails.
  for (int i = 0; i < 1500; ++i) {
    world.wait(0.1);
    (self.touching_ground ? ground : air) += 0.1;
  }
  EXPECT_GT(ground, 15);
  EXPECT_GT(air, 15);
  EXPECT_LT(ann->hp(), 59900);
  ann.leave();
}

TEST_F(MindsTest, TamedOnesDoAsTheyAreTold) {
  Dragon& fire = add("wyrmhold:fire_dragon", {0, 0.5, 0}, "ann");
  Dragon& ice = add("wyrmhold:ice_dragon", {-12, 0.5, 0}, "ann");
  Wyvern& wyvern = add<Wyvern>("wyrmhold:jungle_wyvern", {-6, 0.5, 8}, "ann");
  ann->set_pos({40, 0.5, 0});
  // Ann punches a new cow 2 nodes away, and the cow's ref is returned to show whether it lives.
  const auto strikes = [&] {
    const ObjectRef cow = world->objects.add_entity({42, 0.5, 0}, "test:cow");
    ann.left(cow);
    return cow;
  };
  for (Creature* const self :
       {static_cast<Creature*>(&fire), static_cast<Creature*>(&ice), static_cast<Creature*>(&wyvern)})
    self->set_order("stay");
  ObjectRef cow = strikes();
  world.wait(30);
  EXPECT_TRUE(cow);
  // The same cow outlived 30 seconds while all three had to stay; now one of them is free to go
  // for it.
  fire.set_order("wander");
  EXPECT_TRUE(wait_for(60, [&] { return !cow; }));
  EXPECT_TRUE(wait_for(2, [&] { return !fire.target; }));
  EXPECT_EQ(ann->hp(), 20);

  // After its owner: on foot, unless it may fly.
  fire.object.set_pos({0, 0.5, 0});
  fire.set_order("follow");
  ann->set_pos({60, 0.5, 0});
  const auto is_near = [&](const Creature& self) { return distance(self.object.pos(), ann->pos()) < 12; };
  EXPECT_FALSE(wait_for(8, [&] { return !fire.touching_ground; }));
  fire.object.set_pos({0, 0.5, 0});
  fire.fly_allowed = true;
  EXPECT_TRUE(wait_for(10, [&] { return is_near(fire); }));
  fire.fly_allowed = false;
  EXPECT_TRUE(wait_for(10, [&] { return fire.touching_ground; }));
  // Ann stands at 19.5, so coming within 12 takes a height above 7.5: the dragon must leave the
  // ground although fly_allowed is false.
  for (int y = 1; y < 20; ++y) world.put({60, y, 0}, "default:stone");
  ann->set_pos({60, 19.5, 0});
  EXPECT_TRUE(wait_for(10, [&] { return is_near(fire); })) << "he stands too high";

  // Left behind, it waits; in the air it comes down first.
  ann->set_pos({60, 0.5, 10});
  ann.leave();
  // Bob owns none of the creatures, so the dragon's order to follow has nobody to lead it.
  TestPlayer bob = world.join("bob");
  bob->set_pos({50, 0.5, 0});
  fire.object.set_pos({50, 25, 10});
  EXPECT_TRUE(wait_for(15, [&] { return fire.touching_ground; }));
  const Vec3 pos = fire.object.pos();
  world.wait(20);
  EXPECT_LT(distance(fire.object.pos(), pos), 5);

  fire.set_order("wander");
  world->time.set_time_of_day(0.5);
  EXPECT_FALSE(wait_for(200, [&] { return fire.object.pos().y > 2; })) << "it may not fly";
  fire.fly_allowed = true;
  EXPECT_TRUE(wait_for(200, [&] { return fire.object.pos().y > 8; }));
  EXPECT_TRUE(wait_for(200, [&] { return fire.touching_ground && (fire.anim == "stand" || fire.anim == "sleep"); }));
}

TEST_F(MindsTest, TheyHuntWhatCanDie) {
  const Wyrmhold& own = wyrmhold::wyrmhold(*world);
  EXPECT_TRUE(own.fire_dragon_targets.contains("wyrmhold:ice_dragon"));
  EXPECT_FALSE(own.fire_dragon_targets.contains("wyrmhold:fire_dragon"));
  // The cow came in through the fixture's own registration, so the lists must take in entities
  // from outside this mod.
  EXPECT_TRUE(own.wyvern_targets.contains("test:cow"));
  EXPECT_FALSE(own.wyvern_targets.contains("wyrmhold:ice_dragon"));
  for (const std::string& name : own.fire_dragon_targets) {
    EXPECT_FALSE(name.starts_with("capeforce_mob:") || name.starts_with("ninvar_mob:")) << name;
    EXPECT_FALSE(name.starts_with("wyrmhold:") && name.find("egg") != name.npos) << name;
  }
  for (const auto& [height, flies] : {std::pair{0.5, false}, {7.5, false}, {8.5, true}}) {
    ann->set_pos({0, height, 0});
    EXPECT_EQ(is_target_flying(ann->ref()), flies);
  }
  // Ann is still at 8.5, which counted as flying a moment ago; the water there changes the answer.
  world.put({0, 8, 0}, "default:water_source");
  EXPECT_FALSE(is_target_flying(ann->ref()));
}

}  // namespace
