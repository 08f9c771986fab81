/*
 * Lets creatures live through simulated seconds in a test world and checks where they end up, how
 * much health they keep and what they leave behind. The kinds are structs that set the fields of
 * Mob in their constructors, often by varying an earlier kind, and register_kinds makes them known
 * to the server. A test then shapes the land with fill, puts creatures into it with add and lets
 * time pass with world.wait. Node centres lie on whole numbers, so the ground's top is at 0.5.
 * Since creatures choose at random, many expectations are bounds rather than exact values.
 */
#include <cmath>

#include "app/packages.h"
#include "critterkit/critterkit.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;
using critterkit::AttackType;
using critterkit::Mob;
using critterkit::MobType;
using critterkit::State;

namespace {

constexpr critterkit::Drop kMeat[] = {{"farming:flour", 1, 2, 2}, {"default:stick", 1, 0, 1}};
constexpr critterkit::Replacement kGrazes[] = {{"group:flora", "air", 0, 1}};

struct Cow : Mob {
  Cow() {
    type = MobType::animal;
    // With equal bounds the random span in on_activate is zero, and health starts at exactly 10.
    hp_min = hp_max = 10;
    // The feet are 0.01 below the position, so a cow on ground whose top is at 0.5 rests at 0.51,
    // the height at which many tests put it.
    set_box({-0.4, -0.01, -0.4, 0.4, 0.9, 0.4});
    view_range = 12;
    follow = "default:apple";
    passive = true;
    drops = kMeat;
  }
};
struct Grazer : Cow {
  Grazer() {
    replace_what = kGrazes;
    replace_rate = 1;
    walk_chance = 0;
  }
  bool on_replace(Pos, std::string_view from, std::string_view) override { return ate = from, true; }
  std::string ate;
};
struct Hare : Cow {
  Hare() {
    // Without this the apple inherited from Cow would still draw it towards the player it should
    // flee.
    follow = {};
    runaway_from = "player";
    run_velocity = 3;
  }
};
struct Fish : Mob {
  Fish() {
    type = MobType::animal;
    hp_min = hp_max = 5;
    set_box({-0.3, -0.2, -0.3, 0.3, 0.2, 0.3});
    fly = true;
    // The one name here contains water, so add_kind takes its step height away and it can't climb
    // ashore.
    fly_in = "default:water_source";
    air_damage = 1;
    passive = true;
  }
};
struct Shark : Fish {
  Shark() {
    passive = false;
    attack_type = AttackType::dogfight;
    damage = 5;
    run_velocity = 4;
    view_range = 12;
  }
};
struct Bird : Fish {
  Bird() {
    fly_in = "air";
    air_damage = 0;
  }
};
struct Wolf : Cow {
  Wolf() {
    type = MobType::monster;
    passive = false;
    attack_type = AttackType::dogfight;
    damage = 1;
    run_velocity = 3;
    attack_chance = 0;
    attack_animals = true;
    reach = 2;
  }
};
struct Bomber : Wolf {
  Bomber() { attack_type = AttackType::explode; }
};
/// As wide as a gap between trees, with steps that lead over fences.
struct Giant : Wolf {
  Giant() {
    hp_min = hp_max = 100;
    set_box({-1, -0.01, -1, 1, 1.9, 1});
    // Above 1, so look_around asks may_step before it lets the giant use it; fences and the leaves
    // in its pen are each one node high and would otherwise be no hindrance.
    stepheight = 2;
    jump_height = 6;
    walk_chance = 100;
    stand_chance = 0;
    view_range = 20;
    // It ignores players of its own accord; a test that wants a hunt calls do_attack itself.
    attack_players = false;
  }
};
struct Ape : Cow {
  Ape() {
    hp_min = hp_max = 100;
    stepheight = 3;
    water_damage = 1;
  }
};
struct Digger : Wolf {
  // With 2, go_round leaves a blocked attacker alone so that it can dig, provided that griefing is
  // on.
  Digger() { pathfinding = 2; }
};

class CritterLifeTest : public testing::Test {
 protected:
  static void register_kinds(Server& server) {
    critterkit::register_mob(server, "test:cow", Cow());
    critterkit::register_mob(server, "test:grazer", Grazer());
    critterkit::register_mob(server, "test:hare", Hare());
    critterkit::register_mob(server, "test:fish", Fish());
    critterkit::register_mob(server, "test:shark", Shark());
    critterkit::register_mob(server, "test:bird", Bird());
    critterkit::register_mob(server, "test:wolf", Wolf());
    critterkit::register_mob(server, "test:bomber", Bomber());
    critterkit::register_mob(server, "test:digger", Digger());
    critterkit::register_mob(server, "test:giant", Giant());
    critterkit::register_mob(server, "test:ape", Ape());
  }
  // The reference is good while the creature exists; tests that expect it to vanish keep its
  // ObjectRef, which then turns false.
  Mob& add(std::string_view name, Vec3 pos) { return *world->objects.add_entity(pos, name).entity<Mob>(); }
  void fill(Pos a, Pos b, std::string_view node) {
    // Both corners are included, and a must not exceed b on any axis, or nothing is placed.
    for (int z = a.z; z <= b.z; ++z)
      for (int y = a.y; y <= b.y; ++y)
        for (int x = a.x; x <= b.x; ++x) world.put({x, y, z}, node);
  }
  double far(const ObjectRef& one) { return distance(one.pos(), ann->pos()); }

  TestWorld world{{.more = register_kinds,
                   .packages = all_packages(),
                   .only = {"critterkit", "default", "player_api", "farming", "fire"}}};
  // Declared after world because it is made by joining it, and it is destroyed first.
  TestPlayer ann = world.join("ann");
};

TEST_F(CritterLifeTest, FallsHurtOnlyOnLand) {
  ann->set_pos({12, 0.5, 12});
  // It drops 8.4 nodes to its resting height of 0.51, which costs 3 of its 10 health.
  Mob& cow = add("test:cow", {3, 0.51 + 8.4, 3});
  cow.order = "stand";
  world.wait(3);
  EXPECT_EQ(cow.health, 7);

  fill({-3, 0, -3}, {-3, 0, -3}, "default:water_source");
  Mob& diver = add("test:cow", {-3, 17.5, -3});
  diver.order = "stand";
  world.wait(5);
  EXPECT_EQ(diver.health, 10);
  // Without the water it sinks into the hole; the long fall before must no longer count.
  world.put({-3, 0, -3}, "air");
  world.wait(2);
  EXPECT_LT(diver.object.pos().y, 0.4);
  EXPECT_EQ(diver.health, 10);
}

TEST_F(CritterLifeTest, FishKeepToTheirPoolAndBirdsToTheAir) {
  ann->set_pos({20, 0.5, 20});
  fill({-3, -2, -3}, {3, 0, 3}, "default:water_source");
  std::vector<ObjectRef> shoal;
  for (int i = 0; i < 8; ++i) shoal.push_back(add("test:fish", {0, -1, 0}).object);
  const ObjectRef bird = add("test:bird", {0, 10, 0}).object;
  double lowest = 0, highest = -9, way = 0;
  for (int second = 0; second < 240; ++second) {
    const Vec3 before = bird.pos();
    world.wait(1);
    way += distance(before, bird.pos());
    for (const ObjectRef& fish : shoal) {
      lowest = std::min(lowest, fish.pos().y);
      highest = std::max(highest, fish.pos().y);
    }
  }
  for (const ObjectRef& fish : shoal) {
    ASSERT_TRUE(fish);
    EXPECT_EQ(fish.entity<Mob>()->health, 5);
  }
  EXPECT_LT(lowest, -1.5);
  EXPECT_GT(highest, -0.9);
  EXPECT_GT(way, 50) << "a bird isn't afraid of heights";
  // On land 5 health at 1 of air_damage a time last longer than 4 seconds but less than 7.
  shoal[0].set_pos({10, 0.8, 0});
  world.wait(4);
  EXPECT_TRUE(shoal[0]);
  world.wait(3);
  EXPECT_FALSE(shoal[0]);
}

TEST_F(CritterLifeTest, SharksThatComeAboveTheWavesFallInBeforeTheyHunt) {
  fill({4, -3, -4}, {12, 0, 4}, "default:water_source");
  Mob& shark = add("test:shark", {7, 1.2, 0});
  world.wait(6);
  EXPECT_LT(shark.object.pos().y, 0.5);
  EXPECT_GE(shark.health, 3);
  EXPECT_EQ(ann->hp(), 20);
}

TEST_F(CritterLifeTest, FoodLeadsThemAndFearDrivesThemAway) {
  Mob& cow = add("test:cow", {9, 0.51, 0});
  ann.hold({"default:apple"});
  world.wait(10);
  EXPECT_LT(far(cow.object), 3.5);
  world.wait(5);
  EXPECT_LT(far(cow.object), 3.5);

  // Up a step that it has to jump for, without a way round.
  fill({-2, 1, -9}, {5, 1, 9}, "default:stone");
  ann->set_pos({0, 1.5, 0});
  cow.properties.stepheight = 1;
  cow.object.set_pos({9, 0.51, 0});
  // Staying within 0.5 of z = 0 shows that it takes the bank head-on: go_round leaves a follower
  // at a step to do_jump.
  for (int i = 0; i < 12; ++i) {
    world.wait(1);
    EXPECT_LT(std::abs(cow.object.pos().z), 0.5);
  }
  EXPECT_GT(cow.object.pos().y, 1);
  fill({-2, 1, -9}, {5, 1, 9}, "air");
  ann->set_pos({0, 0.5, 0});

  // The ravine lies between cow and apple and is five nodes deep, more than the fear_height of 2
  // that add_kind gives when none is set.
  fill({4, -4, -9}, {7, 0, 9}, "air");
  cow.object.set_pos({10, 0.51, 0});
  world.wait(12);
  EXPECT_GT(cow.object.pos().y, 0) << "not into a ravine";

  Mob& hare = add("test:hare", {-2, 0.51, 0});
  world.wait(10);
  EXPECT_GT(far(hare.object), 8);
}

TEST_F(CritterLifeTest, TwoHaveOneYoung) {
  ann->set_pos({15, 0.5, 0});
  for (double x : {0.0, 1.5}) {
    Mob& parent = add("test:cow", {x, 0.51, 0});
    parent.horny = true;
    parent.order = "stand";
  }
  const auto herd = [&] { return world->objects.entities("test:cow"); };
  world.wait(5.5);
  EXPECT_EQ(herd().size(), 2u);
  world.wait(2);
  ASSERT_EQ(herd().size(), 3u);
  world.wait(60);
  ASSERT_EQ(herd().size(), 3u);
  Mob& young = *herd()[2].entity<Mob>();
  EXPECT_TRUE(young.child);
  EXPECT_NEAR(young.properties.collisionbox.y2, 0.45, 1e-9);
  // The rest of its youth now passes within the wait below instead of some twenty minutes.
  young.hornytimer = 1195;
  young.order = "stand";
  fill({-9, 1, -9}, {-9, 2, 9}, "default:stone");
  fill({-9, 1, -9}, {9, 2, -9}, "default:stone");
  // The walls' faces are at -8.5. At half size it reaches 0.2 from its middle, so it touches both
  // at -8.3; full grown it needs 0.4 and has to be moved to -8.1.
  young.object.set_pos({-8.3, 0.51, -8.3});
  world.wait(7);
  EXPECT_FALSE(young.child);
  EXPECT_NEAR(distance(young.object.pos(), {-8.1, 0.51, -8.1}), 0, 0.05) << "not into the walls of its pen";
  EXPECT_EQ(young.properties.collisionbox.y2, 0.9);
}

TEST_F(CritterLifeTest, TheyGrowInNarrowStablesToo) {
  ann->set_pos({15, 0.5, 0});
  fill({-2, 1, -2}, {2, 2, 2}, "default:stone");
  fill({-1, 1, -1}, {1, 2, 1}, "air");
  Mob& young = *critterkit::add_mob(*world, {0, 0.51, 0}, {.name = "test:cow", .child = true});
  world.wait(100);
  EXPECT_NEAR(young.hornytimer, 100, 1);
}

TEST_F(CritterLifeTest, TheyGraze) {
  auto& grazer = static_cast<Grazer&>(add("test:grazer", {0, 0.51, 3}));
  world.put({1, 1, 4}, "default:grass_3");
  world.wait(3);
  EXPECT_EQ(world.node({1, 1, 4}), "air");
  EXPECT_EQ(grazer.ate, "default:grass_3");
}

TEST_F(CritterLifeTest, FireCooksWhatTheyLeave) {
  ann->set_pos({15, 0.5, 0});
  Mob& cow = add("test:cow", {0, 0.51, 0});
  cow.order = "stand";
  fill({0, 1, 0}, {0, 1, 0}, "fire:permanent_flame");
  // A paused creature neither walks nor chooses, but on_step does its env damage before it looks
  // at pause_timer, so the flame still kills it.
  cow.pause_timer = 100;
  world.wait(4);
  const auto items = world->objects.entities(DROPPED_ITEM);
  ASSERT_EQ(items.size(), 1u) << "sticks are for players only";
  EXPECT_EQ(items[0].entity<DroppedItem>()->itemstring, "farming:bread 2");
}

TEST_F(CritterLifeTest, WolvesBiteAllButTheirMaster) {
  Mob& wolf = add("test:wolf", {6, 0.51, 0});
  world.wait(5);
  const int before = ann->hp();
  world.wait(5);
  EXPECT_NEAR(before - ann->hp(), 5, 1);
  wolf.tamed = true;
  wolf.owner = "ann";
  wolf.stop_attack();
  const int now = ann->hp();
  world.wait(5);
  EXPECT_EQ(ann->hp(), now);

  const ObjectRef cow = add("test:cow", {3, 0.51, 3}).object;
  world.wait(2);
  EXPECT_EQ(wolf.attack, cow);
  ObjectRef(cow).remove();
  world.wait(1);
  EXPECT_NE(wolf.state, State::attack);
}

TEST_F(CritterLifeTest, AFuseBurnsAndGoesOut) {
  Mob& bomber = add("test:bomber", {1.5, 0.51, 0});
  const ObjectRef ref = bomber.object;
  // Polling in steps of 0.1 seconds keeps the waits that follow within one step of the attack's
  // start.
  const auto wait_for_attack = [&] {
    while (bomber.state != State::attack) world.wait(0.1);
  };
  wait_for_attack();
  world.wait(0.4);
  EXPECT_EQ(bomber.properties.glow, 3);
  ann->set_pos({30, 0.5, 0});
  world.wait(0.1);
  EXPECT_EQ(bomber.properties.glow, 0) << "nobody is there any more";
  ann->set_pos({0, 0.5, 0});
  wait_for_attack();
  world.wait(1.2);
  ann->set_pos({9, 0.5, 0});
  world.wait(0.3);
  // The fuse has to start anew after the break. Since this return 0.2 + 1.2 = 1.4 seconds pass and
  // the bomber is still there, though with the 1.2 from before it would have burnt for 2.6; after
  // 1.9 it is gone.
  ann->set_pos({0, 0.5, 0});
  world.wait(0.2);
  EXPECT_TRUE(ref);
  ann->set_pos(ref.pos());
  world.wait(1.2);
  EXPECT_TRUE(ref);
  world.wait(0.5);
  EXPECT_FALSE(ref);
}

TEST_F(CritterLifeTest, GiantsStayInPensAndOffTreesAndComeDownFromThem) {
  ann->set_pos({0, 0.5, 12});
  fill({-7, 1, -7}, {7, 1, 7}, "default:fence_wood");
  fill({-6, 1, -6}, {6, 1, 6}, "air");
  fill({-1, 1, -1}, {1, 1, 1}, "default:leaves");
  fill({0, 2, 0}, {0, 9, 0}, "default:tree");
  Mob& giant = add("test:giant", {4, 0.51, 4});
  double highest = 0, widest = 0;
  Vec3 last;
  double gone = 0;
  for (int i = 0; i < 300; ++i) {
    world.wait(1);
    const Vec3 pos = giant.object.pos();
    highest = std::max(highest, pos.y);
    widest = std::max({widest, std::abs(pos.x), std::abs(pos.z)});
    gone += distance(pos, std::exchange(last, pos));
  }
  EXPECT_LT(highest, 1.5);  // it may hop
  EXPECT_LT(widest, 6);
  EXPECT_GT(gone, 100);

  fill({14, 1, -4}, {20, 8, 4}, "default:leaves");
  // The top is at 8.5, far above its usual fear, but is_cliff lets one that stands on nothing but
  // tree nodes look 5 + 100 / 10 = 15 nodes down, so it dares to leave.
  Mob& climber = add("test:giant", {17, 8.51, 0});
  world.wait(60);
  EXPECT_LT(climber.object.pos().y, 1);
}

TEST_F(CritterLifeTest, FencesHoldWhoeverIsNotLed) {
  fill({4, 1, -4}, {12, 1, 4}, "default:fence_wood");
  fill({5, 1, -3}, {11, 1, 3}, "air");
  for (int z = -3; z <= 3; ++z) add("test:hare", {8, 0.51, double(z)});
  world.wait(60);
  for (const ObjectRef& hare : world->objects.entities("test:hare"))
    EXPECT_LT(distance(hare.pos(), {8, 0.5, 0}), 5) << pos_text(hare.pos());

  const ObjectRef cow = add("test:cow", {8, 0.51, 2}).object;
  world.wait(20);
  EXPECT_LT(distance(cow.pos(), {8, 0.5, 0}), 5);
  // Following makes may_step disregard fences, so the same pen no longer holds it.
  ann.hold({"default:apple"});
  world.wait(12);
  EXPECT_LT(far(cow), 3.5) << "it is led out";
}

TEST_F(CritterLifeTest, WhoeverDrownsComesAshoreAmongTrees) {
  ann->set_pos({20, 0.5, 20});
  fill({-4, 0, -4}, {4, 0, 4}, "default:water_source");
  // Trunks stand at -4, -1 and 2 along each side, which leaves gaps two nodes wide; because the
  // ape swims, look_around lets it step up near trees.
  for (int i = -4; i <= 4; i += 3)
    for (const Pos trunk : {Pos{i, 1, -5}, Pos{i, 1, 5}, Pos{-5, 1, i}, Pos{5, 1, i}})
      fill(trunk, up(trunk, 4), "default:tree");
  Mob& ape = add("test:ape", {0, 0.2, 0});
  world.wait(15);
  EXPECT_GT(ape.object.pos().y, 0.5);
  EXPECT_GT(ape.health, 85);
}

TEST_F(CritterLifeTest, WhoeverFloatsOnLavaRunsForLand) {
  ann->set_pos({20, 0.5, 20});
  fill({-2, 0, -2}, {2, 0, 2}, "default:lava_source");
  Mob& ape = add("test:ape", {0, 0.1, 0});
  world.wait(12);
  EXPECT_GT(ape.object.pos().y, 0.5);
  EXPECT_GT(ape.health, 50);
}

TEST_F(CritterLifeTest, HuntersAndPreyGoRoundTrees) {
  fill({5, 1, -1}, {5, 4, 1}, "default:tree");
  Mob& hunter = add("test:giant", {10, 0.51, 0.3});
  hunter.do_attack(ann->ref());
  world.wait(12);
  EXPECT_LT(far(hunter.object), 3);
  hunter.object.remove();

  // A trunk at its back doesn't hold what flees.
  Mob& hare = add("test:hare", {0, 0.51, 3});
  fill({-1, 1, 4}, {1, 4, 4}, "default:tree");
  world.wait(8);
  EXPECT_GT(far(hare.object), 8);

  // A low bank hides nobody, however often the hunter has lost sight before.
  ann->set_hp(20);
  fill({3, 1, -15}, {3, 1, 15}, "default:dirt");
  Mob& wolf = add("test:wolf", {7, 0.51, 8});
  wolf.target_time_lost = 60;
  world.wait(8);
  EXPECT_LT(far(wolf.object), 3);
}

TEST_F(CritterLifeTest, TheyFindAWayOrDigOne) {
  fill({3, 1, -4}, {3, 3, 4}, "default:stone");
  Mob& digger = add("test:digger", {6, 0.51, 0});
  digger.do_attack(ann->ref());
  digger.attack_patience = 60;
  world.wait(20);
  EXPECT_LT(far(digger.object), 3);

  digger.object.remove();
  // Two layers of dirt round a hollow of three by three, with the filled chest in the inner layer
  // on the straight line between both; digging must spare it.
  fill({-3, 1, -3}, {3, 3, 3}, "default:dirt");
  fill({-1, 1, -1}, {1, 3, 1}, "air");
  world.put({2, 1, 0}, "default:chest");
  world->world.meta({2, 1, 0}).inventory().set_stack("main", 1, {"default:diamond"});
  Mob& next = add("test:digger", {6, 0.51, 0});
  next.do_attack(ann->ref());
  next.attack_patience = 60;
  world.wait(30);
  EXPECT_EQ(world.node({2, 1, 0}), "default:chest");
}

}  // namespace
