/*
 * Tests a server's objects by running a small test world step by step, 0.1 seconds at a time. The
 * entities under test write what happens to them into a shared list of strings, and the tests
 * compare that list, in order, with what the engine should have called. Around this, the tests
 * check positions, hit points and collision records after steps, moves of the player, restarts and
 * removals. Moving the player ann far off and back is the usual way to send a block to rest and
 * wake it. Two further entities, one that swims and one with a running task, bring tests of their
 * own.
 */
#include "engine/objects/objects.h"

#include <numbers>

#include "engine/base/task.h"
#include "engine/server/test_world.h"

namespace engine {
namespace {

/// Tells what happens to it, in order.
struct Witness : Entity {
  explicit Witness(std::vector<std::string>* told) : told(told) { properties.physical = true; }
  void say(std::string what) const { told->push_back(name + " " + what); }

  // Logs the static data, as `name` is still empty here. A "forgetful" one throws only when it
  // wakes after a rest, before `name` is set, so its `get_staticdata` would return an empty string
  // from then on.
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
  // Logs first, then answers through the comma operator. False, as from a "leaf", makes the engine
  // end the entity instead of storing it.
  bool on_unload() override { return say("unloads"), name != "leaf"; }
  void on_deactivate(bool removal) override { say(removal ? "ends" : "rests"); }
  // Calls back into the engine from within the callback: a detach of what is already being let go
  // and, for "clinging", a new attachment to the same parent. A player has no Witness, so its
  // player name is logged instead.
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
  // Stands before `world`, so it is destroyed after it: entities write here through their pointer
  // for as long as the world lasts.
  std::vector<std::string> told;
  TestWorld world{[this](Server& server) {
    server.content.register_entity("test:witness", Witness(&told));
    server.content.register_alias("test:onlooker", "test:witness");
  }};
  TestPlayer ann = world.join();

  ObjectRef add(Vec3 pos, const std::string& name) { return world->objects.add_entity(pos, "test:witness", name); }
  // Empties the list as it returns it, so each expectation covers just what came since the last
  // call.
  std::vector<std::string> heard() { return std::exchange(told, {}); }
};
using Told = std::vector<std::string>;

TEST_F(ObjectsTest, EntitiesStepFromTheNextStepOnAndStayReadableUntilTheirLastEnds) {
  const ObjectRef mother = add({3, 5, 3}, "mother");
  world->step();
  EXPECT_EQ(heard(), (Told{"mother wakes 0", "child1 wakes 0"}));
  // The list goes by id, so the mother comes first and her child second. The child was activated
  // during the mother's step but waits for the next one to step itself.
  const ObjectRef child = world->objects.entities().at(1);
  EXPECT_EQ(child.entity<Witness>()->steps, 0);
  world->step();
  EXPECT_EQ(child.entity<Witness>()->steps, 1);

  // A copy refers to the same object, so removing through `gone` makes the const `mother` false
  // too. The entity itself stays readable until the step below sweeps it away.
  ObjectRef gone = mother;
  gone.remove();
  gone.remove();
  EXPECT_FALSE(mother);
  EXPECT_EQ(mother.pos(), (Vec3{3, 5, 3}));
  EXPECT_EQ(mother.entity<Witness>()->name, "mother");
  // Calls on a removed object must do no harm, and the two removals above must log just one
  // "mother ends".
  gone.set_hp(3);
  gone.punch({});
  gone.attach(child);
  gone.set_pos({1, 1, 1});
  for (const ObjectRef& other : world->objects.objects_near({3, 5, 3}, 2)) EXPECT_NE(other, mother);
  // The hash has to outlast the entity, or a reference used as a key in a hashed container could
  // no longer be found.
  const size_t hash = std::hash<ObjectRef>()(mother);
  world->step();
  EXPECT_EQ(mother.entity(), nullptr);
  EXPECT_EQ(std::hash<ObjectRef>()(mother), hash);
  EXPECT_EQ(std::count(told.begin(), told.end(), "mother ends"), 1);
  // Three ways to get no reference: it removes itself in `on_activate`, its name is unknown, its
  // place isn't loaded.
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
  // The cart went 5 * 0.1 = 0.5 nodes. The rider has exactly the cart's position: neither its own
  // velocity nor the attachment's offset counts.
  EXPECT_EQ(rider.pos(), (Vec3{1.5, 2, 1}));
  EXPECT_EQ(rider.attachment().bone, "seat");
  // loops
  cart.attach(rider);
  cart.attach(cart);
  EXPECT_FALSE(cart.parent());
  heard();

  rider.attach(boat);
  ann->ref().attach(boat);
  // Attaching to a new parent lets go of the old one first, which hears of it.
  EXPECT_EQ(heard(), Told{"cart lets go of rider"});
  EXPECT_EQ(boat.children().size(), 2u);
  boat.remove();
  // Children are let go in the order they came, before the parent's own `on_deactivate`.
  EXPECT_EQ(heard(), (Told{"boat lets go of rider", "boat lets go of ann", "boat ends"}));
  EXPECT_FALSE(rider.parent());
  EXPECT_EQ(ann->pos(), (Vec3{4, 2, 4}));
}

TEST_F(ObjectsTest, PunchesCountArmourAndTimeAndPush) {
  ObjectRef target = add({1, 2, 1}, "target");
  target.set_armor_groups({"fleshy=50 icy=100"});
  Punch punch{.tool_capabilities = {.full_punch_interval = 2, .damage_groups = {{"fleshy", 5}, {"fiery", 9}}},
              .dir = Vec3{1, 0, 0}};
  // Fleshy: 5 * 50% = 2.5, so 3 off 10 leaves 7. Fiery finds no such group in the armour and adds
  // nothing.
  target.punch(punch);  // 2.5, rounded half up
  EXPECT_EQ(target.hp(), 7);
  EXPECT_EQ(target.velocity(), (Vec3{3, 0, 0}));
  // 0.5 of a full interval of 2 seconds gives 2.5 / 4 = 0.625, which rounds to 1.
  punch.time_from_last_punch = 0.5;
  target.punch(punch);  // a quarter of it
  EXPECT_EQ(target.hp(), 6);
  target.set_armor_groups({"fleshy=50 immortal=1"});
  target.punch(punch);
  EXPECT_EQ(target.hp(), 6);
  target.set_hp(99);
  EXPECT_EQ(target.hp(), 10);
  // Less than half a point rounds to 0, and that ends the entity.
  target.set_hp(0.4);
  EXPECT_FALSE(target);
}

TEST_F(ObjectsTest, RestWithTheirBlockAndWakeAsTheyWere) {
  ObjectRef sleeper = add({40.123456789, 30.1, 2.7}, "sleeper");
  add({41, 30, 2}, "leaf");
  add({42, 30, 2}, "clumsy");
  sleeper.set_velocity({0.25, 0, 0});
  sleeper.set_rotation({1, 9.5, -7});
  sleeper.set_hp(4);
  const Vec3 there = sleeper.pos();
  ann->set_pos({2000, 1, 0});
  heard();
  world->step();
  EXPECT_EQ(heard(),
            (Told{"sleeper unloads", "sleeper rests", "leaf unloads", "leaf ends", "clumsy unloads", "clumsy rests"}));
  EXPECT_TRUE(world->objects.entities().empty());
  // Long enough that waking has to go through the stored block and not one still in memory.
  world.wait(60);  // the block is unloaded, too
  EXPECT_FALSE(world->world.is_loaded(round_pos(there)));

  ann->set_pos({0, 1, 0});
  world->step();
  // 60 seconds of waiting and the step that wakes them. The leaf is missing, as it refused to be
  // stored.
  EXPECT_EQ(heard(), (Told{"sleeper wakes 60.1", "clumsy wakes 60.1"}));
  EXPECT_EQ(world.take_errors().size(), 1u);  // clumsy stumbles once, then sleeps
  world->step();
  EXPECT_TRUE(world.take_errors().empty());
  const ObjectRef again = world->objects.entities("test:witness").at(0);
  // Two steps of 0.1 seconds since waking, with the stored velocity. The comparison is exact, so
  // storing must not round positions.
  EXPECT_EQ(again.pos(), (there + Vec3{0.25, 0, 0} * 0.2));
  EXPECT_EQ(again.rotation(), (Vec3{1, 9.5, -7}));
  EXPECT_EQ(again.hp(), 4);
}

TEST_F(ObjectsTest, WhoCanNotReadItsDataKeepsThem) {
  world->step();
  add({42, 30, 2}, "forgetful");
  heard();
  // The second trip is the real check: had the failed waking stored the entity's own empty answer,
  // "forgetful" would not be heard again.
  for (int trip = 0; trip < 2; ++trip) {
    ann->set_pos({2000, 1, 0});
    world->step();
    ann->set_pos({0, 1, 0});
    world->step();
    EXPECT_EQ(heard().back(), "forgetful wakes 0.1");
    EXPECT_EQ(world.take_errors().size(), 1u);
  }
}

TEST_F(ObjectsTest, EntitiesOfARetiredNameWakeUnderTheNewOne) {
  const Pos there{500, 30, 3};
  world->world.generate_area(there, there);
  // Put straight into the block under the old name, as a world saved before the renaming would
  // have it.
  world->world.find_block(block_of(there))
      ->entities.push_back({.name = "test:onlooker", .pos = there, .hp = 7, .staticdata = "elder", .since = 0});
  ann->set_pos(there);
  world->step();
  const auto awake = world->objects.entities("test:onlooker");
  ASSERT_EQ(awake.size(), 1u);
  EXPECT_EQ(awake[0].entity_name(), "test:witness");
  EXPECT_EQ(awake[0].entity<Witness>()->name, "elder");
  EXPECT_EQ(awake[0].hp(), 7);
}

TEST_F(ObjectsTest, EntitiesOfUnknownNameSleepOn) {
  const Pos there{500, 30, 3};
  // Looks the block up anew at each call, since a pointer to it wouldn't outlive the restart.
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
  // Neither dropped nor doubled by activation, saving and loading.
  ASSERT_EQ(stored().size(), 1u);
  EXPECT_EQ(stored()[0].staticdata, "hungry");
  EXPECT_EQ(stored()[0].hp, 7);
}

TEST_F(ObjectsTest, WhoComesIntoARestingBlockRestsInItAndClearingFindsAll) {
  ObjectRef runner = add({3, 30, 3}, "runner"), rider = add({3, 30, 3}, "rider");
  rider.attach(ann->ref());
  runner.set_pos({500, 30, 3});
  ObjectRef lost = add({3, 30, 3}, "lost");
  // Beyond any place a block could hold, so it ends with the step instead of going to rest.
  lost.set_pos({1e300, 0, 0});
  world->step();
  EXPECT_FALSE(lost);
  EXPECT_FALSE(runner);
  // The player arrives where blocks aren't active yet. Her rider must stay awake with her and not
  // be put to rest as a stray.
  world->after(0, [&] { ann->set_pos({800, 30, 0}); });  // in the middle of a step, with the rider
  world->step();
  ASSERT_TRUE(rider);
  EXPECT_EQ(rider.pos(), ann->pos());

  world.restart();
  world.join();
  world->step();
  // The rider, stored where ann had been. The runner still sleeps at 500 until she goes there.
  EXPECT_EQ(world->objects.entities().size(), 1u);
  ann->set_pos({500, 30, 0});
  world->step();
  ASSERT_EQ(world->objects.entities().size(), 1u);
  EXPECT_EQ(world->objects.entities()[0].pos(), (Vec3{500, 30, 3}));
  // Must reach the rider asleep at 800 as well as the runner awake here: going to 800 below finds
  // nobody, and coming back finds just the latecomer.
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
  // The nurse attaches ann again from within `on_detach_child`, so leaving must not end with that
  // one detach.
  ann.leave();
  EXPECT_TRUE(nurse.children().empty());
}

TEST_F(ObjectsTest, WhoIsInWhoseWay) {
  struct Kind {
    const char* name;
    bool collides, hits_all, is_obstacle;
  };
  constexpr Kind kPig{"pig", true, false, true}, kGhost{"ghost", false, false, true},
      kBullet{"bullet", false, true, false}, kItem{"item", false, false, false};
  // A runner that collides is stopped by obstacles that collide too, so a pig passes a ghost. One
  // with `hits_all` is stopped by any obstacle, ghosts included. Who is no obstacle stops nobody,
  // and a runner with neither flag meets nobody.
  const struct {
    Kind runner, other;
    bool meet;
  } cases[] = {{kPig, kPig, true},     {kPig, kGhost, false},   {kGhost, kPig, false},
               {kPig, kBullet, false}, {kBullet, kPig, true},   {kBullet, kGhost, true},
               {kItem, kPig, false},   {kBullet, kItem, false}, {kBullet, kBullet, false}};
  const auto make = [&](const Kind& kind, Vec3 pos) {
    ObjectRef made = add(pos, kind.name);
    // A reference, so the flags go into the object itself, in time for the step that reads them.
    ObjectProperties& is = made.properties();
    is.collide_with_objects = kind.collides;
    is.hits_all = kind.hits_all;
    is.is_obstacle = kind.is_obstacle;
    return made;
  };
  for (const auto& c : cases) {
    ObjectRef runner = make(c.runner, {0, 5, 8}), other = make(c.other, {5, 5, 8});
    runner.set_velocity({100, 0, 0});
    world->step();
    // Free, it goes 100 * 0.1 = 10 nodes. Blocked, it stops where the faces touch: 5 - 0.5 - 0.5 =
    // 4.
    EXPECT_EQ(runner.pos().x, c.meet ? 4 : 10) << c.runner.name << " " << c.other.name;
    const std::vector<Collision>& met = runner.record()->moved.collisions;
    EXPECT_EQ(met.empty() ? ObjectRef() : met[0].object, c.meet ? other : ObjectRef());
    runner.remove();
    other.remove();
  }
}

TEST_F(ObjectsTest, WhoRidesIsInTheWayOfAllButWhatCarriesIt) {
  // The bullet spans 6.3 to 6.5 in height, above the boat's top at 5 and within ann's 5.1 to 6.5,
  // so she is all it can meet.
  ObjectRef boat = add({5, 5, 8}, "boat"), bullet = add({0, 6.4, 8}, "bullet");
  boat.properties().collisionbox = {-0.5, -0.3, -0.5, 0.5, 0, 0.5};
  ann->properties().collisionbox = {-0.3, 0.1, -0.3, 0.3, 1.5, 0.3};
  bullet.properties().collisionbox = {-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
  ann->ref().attach(boat);
  bullet.set_velocity({300, 0, 0});
  boat.set_velocity({0, 2, 0});
  world->step();
  ASSERT_EQ(bullet.record()->moved.collisions.size(), 1u);
  EXPECT_EQ(bullet.record()->moved.collisions[0].object, ann->ref());
  // The gap between boat and rider is 0.1, yet the boat rises the full 2 * 0.1 = 0.2: stopped by
  // its own rider, it would end at 5.1.
  EXPECT_EQ(ann->pos().y, 5.2);
}

TEST_F(ObjectsTest, CollisionsSayWhereTheyWere) {
  ObjectRef rocket = add({0, 5, 8}, "rocket");
  rocket.set_velocity({300, 0, 100});
  world.put({10, 5, 11}, "test:stone");
  world->step();
  const std::vector<Collision>& met = rocket.record()->moved.collisions;
  ASSERT_EQ(met.size(), 1u);
  // The way is 30 along x and 10 along z. The faces meet at x = 9, after 9 / 30 of it, when z is 8
  // + 3 = 11. Then x is stopped while z runs on to 18.
  EXPECT_LT(distance(met[0].pos, {9, 5, 11}), 1e-9) << pos_text(met[0].pos);
  EXPECT_EQ(met[0].old_velocity, (Vec3{300, 0, 100}));
  EXPECT_LT(distance(rocket.pos(), {9, 5, 18}), 1e-9);
}

TEST_F(ObjectsTest, BodiesTurnAfterTheirMove) {
  ObjectRef arrow = add({0, 5, 8}, "arrow"), coin = add({3, 5, 3}, "coin");
  arrow.properties().face_movement = 90;
  arrow.set_velocity({-4, 1, 0});
  coin.properties().spin = 2;
  coin.set_yaw(6);
  world.wait(1);
  EXPECT_DOUBLE_EQ(arrow.yaw(), std::numbers::pi);
  // 6 + 2 * 1 second, not wrapped at a full turn.
  EXPECT_DOUBLE_EQ(coin.yaw(), 8);
  // Without velocity there is no direction to face, so a yaw set by hand stays.
  arrow.set_velocity({});
  arrow.set_yaw(1);
  world->step();
  EXPECT_EQ(arrow.yaw(), 1);
}

/// Rises in water, falls in the air, and runs on.
struct Goat : Entity {
  Goat() {
    properties.physical = true;
    properties.collisionbox = {-0.45, 0, -0.45, 0.45, 1.3, 0.45};
    properties.stepheight = 1.1;
  }
  // Sets x anew each time, as running into the bank zeroes it. In water, the damping of 0.9 and 2
  // * 0.1 gained per step keep the rise below 2 nodes per second.
  void on_step(double, const MoveResult&) override {
    const bool in_water = server->world.traits(round_pos(object.pos())).liquid;
    object.set_acceleration({0, in_water ? 2.0 : -9.81, 0});
    object.set_velocity({1, object.velocity().y * (in_water ? 0.9 : 1), 0});
  }
};

TEST(Shores, WhoFellIntoAPondGetsOut) {
  TestWorld world{[](Server& server) { server.content.register_entity("test:goat", Goat()); }};
  TestPlayer ann = world.join();
  // Three layers of water, with their surface one node below the surrounding ground. The bank's
  // top is at 0.5, so with a step height of 1.1 the feet must come up to -0.6, still in water: the
  // climb has to work while swimming.
  for (int x = 0; x < 5; ++x)
    for (int z = 0; z < 5; ++z)
      for (int y = -3; y <= 0; ++y) world.put({x, y, z}, y < 0 ? "test:water" : "air");
  const ObjectRef goat = world->objects.add_entity({1, 3, 2}, "test:goat");
  double lowest = 0;
  // At most 60 seconds, so a goat that stays stuck fails the test instead of hanging it.
  for (int i = 0; i < 600 && goat.pos().x < 6; ++i) {
    world->step();
    lowest = std::min(lowest, goat.pos().y);
  }
  EXPECT_LT(lowest, -1);
  EXPECT_GE(goat.pos().x, 6);
  EXPECT_EQ(goat.pos().y, 0.5);
}

/// Entity and actor in one, with work under way that looks around as it ends.
struct Villager : Entity, Actor {
  explicit Villager(std::vector<std::string>* told) : told(told) {}
  ObjectRef ref() const override { return object; }
  void on_activate(const std::string&, double) override {
    work = Task([this] { wander(); });
  }
  void on_step(double dtime, const MoveResult&) override { work.resume(dtime); }
  void wander() {
    // The loop below never ends by itself, so this destructor runs when the task is ended from
    // outside. It asks for the position and the objects nearby, so both object and server must
    // still stand then.
    struct Rest {
      ~Rest() {
        villager.told->push_back("rests at " + pos_text(villager.pos()) + ", " +
                                 std::to_string(villager.server->objects.objects_near({}, 99).size()) + " near");
      }
      Villager& villager;
    } const rest{*this};
    for (;;) {
      next_step();
      object.set_pos(pos() + look_dir());
    }
  }

  std::vector<std::string>* told;
  // Declared last and so destroyed first, while the members that `Rest` reads are still there.
  Task work;
};

TEST(Villagers, EndTheirWorkWhileTheServerStands) {
  for (const bool crash : {false, true}) {
    std::vector<std::string> told;
    TestWorld world{[&](Server& server) { server.content.register_entity("test:villager", Villager(&told)); }};
    TestPlayer ann = world.join();
    const ObjectRef villager = world->objects.add_entity({1, 3, 2}, "test:villager");
    EXPECT_EQ(world->pointed_by(*villager.entity<Villager>()).type, Pointed::Type::nothing);
    world.wait(0.3);
    EXPECT_TRUE(told.empty());
    world.restart(crash);
    // Three steps make two moves of one node, from z = 2 to 4, as the first runs just up to
    // `next_step`. The 18 characters leave out the number of objects nearby.
    EXPECT_EQ(told.at(0).substr(0, 18), "rests at (1,3,4), ");
  }
}

}  // namespace
}  // namespace engine
