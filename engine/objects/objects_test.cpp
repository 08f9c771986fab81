#include "engine/objects/objects.h"

#include "engine/server/test_world.h"

namespace engine {
namespace {

/// Tells what happens to it, in order.
struct Witness : Entity {
  explicit Witness(std::vector<std::string>* told) : told(told) { properties.physical = true; }
  void say(std::string what) const { told->push_back(name + " " + what); }

  void on_activate(const std::string& staticdata, double dtime_s) override {
    told->push_back(staticdata + " wakes " + number_text(dtime_s));
    if (staticdata == "forgetful" && dtime_s > 0) throw std::runtime_error("can't read this");
    name = staticdata;
    if (name == "stillborn") object.remove();
  }
  void on_step(double, const MoveResult&) override {
    ++steps;
    if (name == "mother") server->objects.add_entity(object.pos(), "test:witness", "child" + std::to_string(steps));
    if (name == "clumsy") throw std::runtime_error("stumbles");
  }
  std::string get_staticdata() const override { return name; }
  bool on_unload() override { return say("unloads"), name != "leaf"; }
  void on_deactivate(bool removal) override { say(removal ? "ends" : "rests"); }
  void on_detach_child(const ObjectRef& child) override {
    ObjectRef ref = child;
    ref.detach();  // harmless
    if (name == "clinging") ref.attach(object);
    say("lets go of " + (child.entity<Witness>() ? child.entity<Witness>()->name : child.player_name()));
  }

  std::vector<std::string>* told;
  std::string name;
  int steps = 0;
};

struct ObjectsTest : testing::Test {
  std::vector<std::string> told;
  TestWorld world{[this](Server& server) { server.content.register_entity("test:witness", Witness(&told)); }};
  TestPlayer ann = world.join();

  ObjectRef add(Vec3 pos, const std::string& name) { return world->objects.add_entity(pos, "test:witness", name); }
  std::vector<std::string> heard() { return std::exchange(told, {}); }
};
using Told = std::vector<std::string>;

TEST_F(ObjectsTest, EntitiesStepFromTheNextStepOnAndStayReadableUntilTheirLastEnds) {
  const ObjectRef mother = add({3, 5, 3}, "mother");
  world->step();
  EXPECT_EQ(heard(), (Told{"mother wakes 0", "child1 wakes 0"}));
  const ObjectRef child = world->objects.entities().at(1);
  EXPECT_EQ(child.entity<Witness>()->steps, 0);
  world->step();
  EXPECT_EQ(child.entity<Witness>()->steps, 1);

  ObjectRef gone = mother;
  gone.remove(), gone.remove();
  EXPECT_FALSE(mother);
  EXPECT_EQ(mother.pos(), (Vec3{3, 5, 3}));
  EXPECT_EQ(mother.entity<Witness>()->name, "mother");
  gone.set_hp(3), gone.punch({}), gone.attach(child), gone.set_pos({1, 1, 1});
  for (const ObjectRef& other : world->objects.objects_near({3, 5, 3}, 2)) EXPECT_NE(other, mother);
  const size_t hash = mother.hash();
  world->step();
  EXPECT_EQ(mother.entity(), nullptr);
  EXPECT_EQ(mother.hash(), hash);
  EXPECT_EQ(std::count(told.begin(), told.end(), "mother ends"), 1);
  EXPECT_FALSE(add({3, 5, 3}, "stillborn"));
  EXPECT_FALSE(world->objects.add_entity({3, 5, 3}, "test:nobody"));
  EXPECT_FALSE(add({3000, 5, 3}, "far"));
}

TEST_F(ObjectsTest, ChildrenHangOnTheirParentAndAreLetGoCompletely) {
  ObjectRef cart = add({1, 2, 1}, "cart"), boat = add({4, 2, 4}, "boat"), rider = add({9, 9, 9}, "rider");
  rider.attach(cart, "seat", {0, 5, 0});
  rider.set_velocity({3, 0, 0});
  cart.set_velocity({5, 0, 0});
  world->step();
  EXPECT_EQ(rider.pos(), (Vec3{1.5, 2, 1}));
  EXPECT_EQ(rider.attachment().bone, "seat");
  cart.attach(rider), cart.attach(cart);  // loops
  EXPECT_FALSE(cart.parent());
  heard();

  rider.attach(boat);
  ann->ref().attach(boat);
  EXPECT_EQ(heard(), Told{"cart lets go of rider"});
  EXPECT_EQ(boat.children().size(), 2u);
  boat.remove();
  EXPECT_EQ(heard(), (Told{"boat lets go of rider", "boat lets go of ann", "boat ends"}));
  EXPECT_FALSE(rider.parent());
  EXPECT_EQ(ann->pos(), (Vec3{4, 2, 4}));
}

TEST_F(ObjectsTest, PunchesCountArmourAndTimeAndPush) {
  ObjectRef target = add({1, 2, 1}, "target");
  target.set_armor_groups({"fleshy=50 icy=100"});
  Punch punch{.tool_capabilities = {.full_punch_interval = 2, .damage_groups = {{"fleshy", 5}, {"fiery", 9}}},
              .dir = Vec3{1, 0, 0}};
  target.punch(punch);  // 2.5, rounded half up
  EXPECT_EQ(target.hp(), 7);
  EXPECT_EQ(target.velocity(), (Vec3{3, 0, 0}));
  punch.time_from_last_punch = 0.5;
  target.punch(punch);  // a quarter of it
  EXPECT_EQ(target.hp(), 6);
  target.set_armor_groups({"fleshy=50 immortal=1"});
  target.punch(punch);
  EXPECT_EQ(target.hp(), 6);
  target.set_hp(99);
  EXPECT_EQ(target.hp(), 10);
  target.set_hp(0.4);
  EXPECT_FALSE(target);
}

TEST_F(ObjectsTest, RestWithTheirBlockAndWakeAsTheyWere) {
  ObjectRef sleeper = add({40.123456789, 30.1, 2.7}, "sleeper"), leaf = add({41, 30, 2}, "leaf");
  add({42, 30, 2}, "clumsy");
  sleeper.set_velocity({0.25, 0, 0}), sleeper.set_rotation({1, 9.5, -7}), sleeper.set_hp(4);
  const Vec3 there = sleeper.pos();
  ann->set_pos({2000, 1, 0});
  heard();
  world->step();
  EXPECT_EQ(heard(),
            (Told{"sleeper unloads", "sleeper rests", "leaf unloads", "leaf ends", "clumsy unloads", "clumsy rests"}));
  EXPECT_TRUE(world->objects.entities().empty());
  world.wait(60);  // the block is unloaded, too
  EXPECT_FALSE(world->world.is_loaded(round_pos(there)));

  ann->set_pos({0, 1, 0});
  world->step();
  EXPECT_EQ(heard(), (Told{"sleeper wakes 60.1", "clumsy wakes 60.1"}));
  EXPECT_EQ(world.take_errors().size(), 1u);  // clumsy stumbles once, then sleeps
  world->step();
  EXPECT_TRUE(world.take_errors().empty());
  const ObjectRef again = world->objects.entities("test:witness").at(0);
  EXPECT_EQ(again.pos(), (there + Vec3{0.25, 0, 0} * 0.2));
  EXPECT_EQ(again.rotation(), (Vec3{1, 9.5, -7}));
  EXPECT_EQ(again.hp(), 4);
}

TEST_F(ObjectsTest, WhoCanNotReadItsDataKeepsThem) {
  world->step();
  add({42, 30, 2}, "forgetful");
  heard();
  for (int trip = 0; trip < 2; ++trip) {
    ann->set_pos({2000, 1, 0});
    world->step();
    ann->set_pos({0, 1, 0});
    world->step();
    EXPECT_EQ(heard().back(), "forgetful wakes 0.1");
    EXPECT_EQ(world.take_errors().size(), 1u);
  }
}

TEST_F(ObjectsTest, EntitiesOfUnknownNameSleepOn) {
  const Pos there{500, 30, 3};
  const auto stored = [&]() -> std::vector<StoredEntity>& {
    return world->world.find_block(block_of(there))->entities;
  };
  world->world.generate_area(there, there);
  stored().push_back({.name = "gone:horse", .pos = there, .hp = 7, .staticdata = "hungry", .since = 0});
  ann->set_pos(there);
  world->step();
  world.restart();
  world.join()->set_pos({0, 1, 0});
  world->step();
  world->world.load_area(there, there);
  ASSERT_EQ(stored().size(), 1u);
  EXPECT_EQ(stored()[0].staticdata, "hungry");
  EXPECT_EQ(stored()[0].hp, 7);
}

TEST_F(ObjectsTest, WhoComesIntoARestingBlockRestsInItAndClearingFindsAll) {
  ObjectRef runner = add({3, 30, 3}, "runner"), rider = add({3, 30, 3}, "rider");
  rider.attach(ann->ref());
  runner.set_pos({500, 30, 3});
  ObjectRef lost = add({3, 30, 3}, "lost");
  lost.set_pos({1e300, 0, 0});
  world->step();
  EXPECT_FALSE(lost);
  EXPECT_FALSE(runner);
  world->after(0, [&] { ann->set_pos({800, 30, 0}); });  // in the middle of a step, with the rider
  world->step();
  ASSERT_TRUE(rider);
  EXPECT_EQ(rider.pos(), ann->pos());

  world.restart();
  world.join();
  world->step();
  EXPECT_EQ(world->objects.entities().size(), 1u);
  ann->set_pos({500, 30, 0});
  world->step();
  ASSERT_EQ(world->objects.entities().size(), 1u);
  EXPECT_EQ(world->objects.entities()[0].pos(), (Vec3{500, 30, 3}));
  world->objects.clear();
  add({500, 30, 3}, "latecomer");
  ann->set_pos({800, 30, 0});
  world->step();
  EXPECT_TRUE(world->objects.entities().empty());
  world.restart();
  world.join();
  ann->set_pos({500, 30, 0});
  world->step();
  ASSERT_EQ(world->objects.entities().size(), 1u);
  EXPECT_EQ(world->objects.entities()[0].entity<Witness>()->name, "latecomer");
}

TEST_F(ObjectsTest, NothingHoldsAPlayerWhoLeaves) {
  ObjectRef nurse = add({3, 5, 3}, "clinging");
  ann->ref().attach(nurse);
  ann.leave();
  EXPECT_TRUE(nurse.children().empty());
}

TEST_F(ObjectsTest, MeetEachOtherUnlessTheyDoNotCollide) {
  ObjectRef runner = add({0, 5, 8}, "runner"), wall = add({5, 5, 8}, "wall"), ghost = add({3, 5, 8}, "ghost");
  ghost.properties().collide_with_objects = false;
  runner.set_velocity({300, 0, 0});
  world->step();
  EXPECT_EQ(runner.pos().x, 4);
  const MoveResult& moved = runner.record()->moved;
  ASSERT_EQ(moved.collisions.size(), 1u);
  EXPECT_EQ(moved.collisions[0].object, wall);
}

}  // namespace
}  // namespace engine
