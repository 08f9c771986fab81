/*
 * Puts creatures of a few small kinds into a simulated world, lets time pass and checks what
 * became of them: health, memory, choice of work, motion, flocks and appearance by rule. The kinds
 * build on one plain animal and are registered before a test begins; a test adds them by name and
 * reaches into the entity to set wishes, clocks or health. Time moves only through `world.wait`,
 * so what stands between two waits happens at one moment. Spawn rules need a player at the right
 * distance, hence the one that joins with the fixture.
 */
#include "velmora/velmora.h"

#include <sstream>

#include "app/console.h"
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;
using velmora::Bid;
using velmora::Mob;

namespace {

struct Cow : Mob {
  Cow() {
    max_health = 10;
    despawn_after = 300;
  }
  // The initializer names the field itself and the key it is stored under, so the value comes back
  // after a restart.
  std::string owner = saved(owner, "owner");
  int deaths = 0;
  // The count turned into a bool is true from the first dead step on, so this kind stays dead in
  // place of going on.
  bool death_func() override { return ++deaths; }
  bool on_punch(const Punch& punch) override { return velmora::basic_punch_func(*this, punch), true; }
};

/// What a creature did, for the scheduler's tests.
struct Thinker : Cow {
  // The scores that the two wishes offer, set by hand in the tests. 0 means no wish, and 9 for
  // `want_a` also tells its work to finish.
  double want_a = 0, want_b = 0;
  // Goes into the bid as an argument: 2 in place of 1 makes it another bid, which starts `work_a`
  // anew.
  int number = 1;
  // One entry for each start, not for each run, because the starters write it outside the work
  // they hand over.
  std::vector<std::string> log;
};
void work_a(Thinker& self, int number) {
  self.log.push_back("a" + std::to_string(number));
  self.set_utility([&self] { return velmora::Progress(self.want_a == 9, 3); });
}
// Its work never reports being done, so it ends only when it is outbid, no longer wanted or
// cleared.
void work_b(Thinker& self) {
  self.log.push_back("b");
  self.set_utility([] { return false; });
}
// Without a wish this answers an empty bid, while `wants_b` answers its function with a score of
// 0. The scheduler has to take both for no.
Bid wants_a(Thinker& self) { return self.want_a > 0 ? Bid{self.want_a, work_a, self.number} : Bid{}; }
Bid wants_b(Thinker& self) { return {self.want_b, work_b}; }
const velmora::Utility kThoughts[] = {{wants_a, work_a}, {wants_b}};

/// Works four times a second, walking on meanwhile.
struct Plodder : Cow {
  std::vector<double> runs;
};
// Sets the velocity only when it runs. In the steps between, the creature itself has to keep it
// up, which the distance walked in the test shows.
void plod(Plodder& self) {
  self.set_utility([&self] {
    self.runs.push_back(self.dtime);
    self.set_forward_velocity(2);
    return false;
  });
}
// The plus turns the lambda into a plain function pointer. The 0.25 is the delay in seconds
// between two runs.
const velmora::Utility kPlodding[] = {{+[](Plodder&) { return Bid{1, plod}; }, 0.25}};

/// Comes to whoever holds what it likes.
struct Follower : Cow {};
// Aims at where the player stands when a walk begins. Whoever moves on meanwhile is followed by
// the next walk, once the action has ended. The work is done when the player is gone.
void come(Follower& self, ObjectRef player) {
  self.set_utility([&self, player] {
    if (!self.has_action()) velmora::action_move(self, player.pos());
    return !player;
  });
}
Bid wants_to_come(Follower& self) {
  Player* const player = velmora::get_nearby_player(self);
  return self.follows_wielded_item(player) ? Bid{0.5, come, player->ref()} : Bid{};
}
const velmora::Utility kFollowing[] = {{wants_to_come, come}};

/// Is gone in the middle of its own step.
struct Ghost : Cow {
  std::string when;
  // Removes the creature while one of its own methods is still running. The caller goes on
  // afterwards, so the rest of the step has to bear an object that is no longer there.
  void go(std::string_view now) {
    if (when == now) object.remove();
  }
  void vitals() override { Cow::vitals(), go("vitals"); }
  void physics() override { Cow::physics(), go("physics"); }
  void step_func(double, const MoveResult&) override { go("step"); }
  bool death_func() override { return go("death"), true; }
};
// The action is set before the utility may vanish, so with "utility" an action is already waiting
// for a creature that is gone.
void haunt(Ghost& self) {
  self.set_utility([&self] {
    self.set_action([&self] { return self.go("action"), false; });
    return self.go("utility"), false;
  });
}
// With "wish" the creature is removed while it is being asked, and a valid bid of 1 still comes
// back.
const velmora::Utility kHaunting[] = {{+[](Ghost& self) { return self.go("wish"), Bid{1, haunt}; }, 0.1}};

// At the default speed of 30 frames a second the jump from 10 to 24 lasts 14 / 30 = 0.47 seconds.
constexpr velmora::Animation kAnimations[] = {{"stand", 0, 9}, {"jump", 10, 24}, {"fall", 30, 40}};
// One in one, and from 3 to 3: the sticks come for certain and as one stack. The apple stands
// behind the empty row to show that it isn't reached.
constexpr velmora::Drop kDrops[] = {{"default:stick", 1, 3, 3}, {}, {"default:apple"}};
constexpr std::string_view kRed[] = {"red.png", "pink.png"}, kBlue[] = {"blue.png"};
constexpr velmora::Mesh kMeshes[] = {{"bull.b3d", kRed}, {"calf.b3d", kBlue}};

class VelmoraTest : public testing::Test {
 protected:
  static void register_kinds(Server& server) {
    server.content.register_entity("test:cow", Cow());
    Cow crowded;
    crowded.fancy_collide = true;
    server.content.register_entity("test:crowded", crowded);
    Thinker thinker;
    thinker.utilities = kThoughts;
    server.content.register_entity("test:thinker", thinker);
    Plodder plodder;
    plodder.utilities = kPlodding;
    server.content.register_entity("test:plodder", plodder);
    Follower follower;
    follower.follow = "default:apple";
    follower.utilities = kFollowing;
    server.content.register_entity("test:follower", follower);
    Ghost ghost;
    ghost.utilities = kHaunting;
    server.content.register_entity("test:ghost", ghost);
    Cow flat;
    // A body without any size, so that the rule below has to place something that has no extent.
    flat.properties.collisionbox = {};
    server.content.register_entity("test:flat", flat);
    // The group runs from 5 down to -1, a range turned round on purpose.
    // `RulesAndSettingsOfAnyKind` checks that this doesn't bring a flood.
    velmora::register_abm_spawn(
        server, "test:flat",
        {.chance = 1, .interval = 1, .min_light = 0, .min_group = 5, .max_group = -1, .nodes = "default:gravel"});
    Cow varied;
    varied.meshes = kMeshes;
    varied.animations = kAnimations;
    varied.drops = kDrops;
    server.content.register_entity("test:varied", varied);
    Cow immortal;
    // 0 is never, so sheep and owls stay until a test removes them, and count against the cap even
    // while unloaded.
    immortal.despawn_after = 0;
    for (const char* kind : {"test:sheep", "test:owl"}) {
      server.content.register_entity(kind, immortal);
      // The string_view makes this compare letters; two plain `const char*` would compare
      // addresses.
      const bool owl = kind == std::string_view("test:owl");
      // Certain to come each second, and in twos. With the default cap of 5 the count goes 0, 2,
      // 4, 6: at 4 the cap isn't passed yet, at 6 it is.
      velmora::register_abm_spawn(server, kind,
                                  {.chance = 1,
                                   .interval = 1,
                                   .min_time = owl ? 19000.0 : 0,
                                   .max_time = owl ? 5000.0 : 24000,
                                   .min_light = 0,
                                   .min_group = 2,
                                   .max_group = 2,
                                   .nodes = owl ? "default:dirt" : "default:sandstone"});
    }
    velmora::register_spawn_egg(server, "test:owl", "ffffff", "000000");
    velmora::register_spawn_item(server, "test:cow", {.col1 = "ffffff", .col2 = "000000"});
  }
  ObjectRef add(Vec3 pos, std::string_view name = "test:cow") { return world->objects.add_entity(pos, name); }
  double hp(const ObjectRef& cow) { return cow.entity<Mob>()->hp; }

  // Must stand before `ann`, whose initializer joins this world. Members are built in this order
  // and destroyed in reverse, so she goes before it does.
  TestWorld world{{.more = register_kinds, .packages = all_packages(), .only = {"velmora", "default", "fire"}}};
  TestPlayer ann = world.join("ann");
};

TEST_F(VelmoraTest, FallsHurtOnLand) {
  struct Case {
    double height;
    bool lake;
    double hp;
  };
  // With `max_fall` at 3, a fall of 2.9 is free, one of exactly 3 costs 3, and one of 5.2 costs 5,
  // the whole nodes only. Water takes the fall of 9.9 away.
  for (const Case& c : {Case{2.9, false, 10}, {3, false, 7}, {5.2, false, 5}, {9.9, true, 10}}) {
    SCOPED_TRACE(c.height);
    for (int y = 1; y <= 2; ++y) world.put({3, y, 3}, c.lake ? "default:water_source" : "air");
    const ObjectRef cow = add({3, 0.5 + c.height, 3});
    world.wait(3);
    EXPECT_EQ(hp(cow), c.hp);
    // Being set elsewhere is no fall, so health must stay as it was. The temporary is a second
    // handle to the same creature.
    ObjectRef(cow).set_pos({6, 0.5, 6});
    world.wait(1);
    EXPECT_EQ(hp(cow), c.hp);
    ObjectRef(cow).remove();
    world.wait(0.1);
  }
}

TEST_F(VelmoraTest, AirAndFire) {
  for (int y = 1; y <= 4; ++y)
    for (Pos p : {Pos{3, y, 3}}) world.put(p, "default:water_source");
  const ObjectRef diver = add({3, 0.5, 3});
  const ObjectRef buried = add({6, 0.5, 6});
  // The stone's underside is at 1.5 and the feet are at 0.5, so a body 1 high just touches it.
  // Touching must not count as being stuck in stone.
  world.put({6, 2, 6}, "default:stone");
  for (int y = -2; y <= 0; ++y) world.put({-6, y, 6}, "default:water_source");
  const ObjectRef kitten = add({-6, -1, 6});
  kitten.entity<Cow>()->set_hitbox(0.2, 0.4);
  for (Pos side : {Pos{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}})
    for (int y = 1; y <= 4; ++y) world.put(Pos{3, y, 3} + side, "default:glass");
  dynamic_cast<Cow*>(diver.entity())->liquid_submergence = 1;  // sinks
  // Breath lasts 30 seconds: at 29 nothing is lost yet, and at 41 the whole health of 10 is.
  world.wait(29);
  EXPECT_EQ(hp(diver), 10);
  world.wait(12);
  EXPECT_EQ(hp(diver), 0);
  EXPECT_EQ(hp(buried), 10);  // one node high, in a room of that height
  EXPECT_EQ(hp(kitten), 10);  // floats

  const ObjectRef burning = add({-3, 0.5, -3});
  world.put({-3, 0, -3}, "default:stone");
  world.put({-3, 1, -3}, "fire:permanent_flame");
  world.wait(2);
  EXPECT_EQ(hp(burning), 6);
}

TEST_F(VelmoraTest, BlowsWearTheirTool) {
  const ObjectRef cow = add({3, 0.5, 3});
  world.wait(0.5);
  ann->set_pos({1, 0.5, 3});
  ann.hold("default:sword_steel");
  ann.left(cow);
  EXPECT_EQ(hp(cow), 4);
  EXPECT_EQ(ann->wielded_item().wear(), 96);
  world.wait(0.1);
  ann.left(cow);
  // A second blow 0.1 seconds after the first takes 1 where that took 6, yet it wears the sword by
  // the same 96.
  EXPECT_EQ(hp(cow), 3);
  EXPECT_EQ(ann->wielded_item().wear(), 192);
  world->hooks.is_creative = [](const std::string&) { return true; };
  ann.left(cow);
  EXPECT_EQ(ann->wielded_item().wear(), 192);
  EXPECT_TRUE(cow.texture_modifier().ends_with("^[colorize:#FF000040"));
  world.wait(0.5);
  EXPECT_EQ(cow.texture_modifier(), "");
}

TEST_F(VelmoraTest, FollowsWhatItLikes) {
  const ObjectRef cow = add({9, 0.5, 0}, "test:follower");
  ann->set_pos({0, 0.5, 0});
  ann.hold("default:stone");
  world.wait(4);
  EXPECT_NEAR(cow.pos().x, 9, 0.1);
  ann.hold("default:apple");
  world.wait(8);
  EXPECT_LT(distance(cow.pos(), ann->pos()), 2);
}

TEST_F(VelmoraTest, BlowsOfAnyKind) {
  const ObjectRef cow = add({3, 0.5, 3});
  world.wait(0.5);
  Punch punch;
  punch.tool_capabilities.damage_groups["fleshy"] = 1;
  ObjectRef(cow).punch(punch);  // by nobody
  EXPECT_EQ(hp(cow), 10);
  punch.puncher = ann->ref();
  double left = 10;
  // Intervals that would spoil a division. Each blow still has to take exactly 1, from 10 down to
  // 6, and its push must leave position and velocity finite.
  for (const double interval : {1.0, 0.0, -1.0, double(NAN)}) {  // without time and direction
    punch.tool_capabilities.full_punch_interval = interval;
    ObjectRef(cow).punch(punch);
    // The macro evaluates its arguments once, so `left` goes down by one a blow.
    EXPECT_EQ(hp(cow), --left) << interval;
    world.wait(0.1);
    EXPECT_TRUE(finite(cow.pos()) && finite(cow.velocity()));
  }
}

TEST_F(VelmoraTest, MayVanishInItsOwnStep) {
  for (const char* when : {"vitals", "physics", "wish", "utility", "action", "step", "death"}) {
    const ObjectRef ghost = add({3, 0.5, 3}, "test:ghost");
    ghost.entity<Ghost>()->when = when;
    // `death_func` is called only for the dead, so this case needs a creature without health.
    if (when == std::string_view("death")) ghost.entity<Ghost>()->hp = 0;
    world.wait(0.5);
    EXPECT_FALSE(ghost) << when;
  }
}

TEST_F(VelmoraTest, RulesAndSettingsOfAnyKind) {
  // A word, negative numbers, no number at all and one too large for a double: loading has to cope
  // with each of them and the spawn rules must still keep a bound. Only the upper limit is
  // checked, as fewer may come.
  TestWorld odd{{.more = register_kinds,
                 .packages = all_packages(),
                 .only = {"velmora", "default", "fire"},
                 .settings = {{"velmora_a_star_alloted_time", "soon"},
                              {"velmora_theta_star_alloted_time", "-1"},
                              {"velmora_mapblock_limit", "nan"},
                              {"velmora_abr_limit", "-5"},
                              {"velmora_min_abm_dist", "1e999"}}}};
  odd.join("bob")->set_pos({0, 0.5, 0});
  odd.put({20, 0, 0}, "default:gravel");
  odd.wait(3);
  EXPECT_LE(odd->objects.entities("test:flat").size(), 6u);
}

TEST_F(VelmoraTest, MemoryOutlastsARestart) {
  // Looks the creature up anew at each call, because a restart destroys the entity and a pointer
  // kept across it would dangle.
  const auto cow = [&] { return world->objects.entities("test:cow").at(0).entity<Cow>(); };
  add({3, 0.5, 3});
  cow()->owner = "sam";
  // 10 less 3.5 would be 6.5; what is read back after the restart is 6, a whole number.
  cow()->hurt(3.5);
  for (const bool crash : {false, true}) {
    world.wait(1);
    EXPECT_TRUE(world->save());
    world.restart(crash);
    world.join("ann");
    world.wait(0.2);
    EXPECT_EQ(cow()->hp, 6);
    EXPECT_EQ(cow()->owner, "sam");
    EXPECT_GT(cow()->active_time, 1);
  }
  // Reaches `despawn_after`. The creature isn't removed while it is loaded; it is marked, and gone
  // when it wakes after the restart.
  cow()->active_time = 300;
  world.wait(0.1);
  world.restart();
  world.join("ann");
  world.wait(0.2);
  EXPECT_TRUE(world->objects.entities("test:cow").empty());
}

TEST_F(VelmoraTest, StaysLoadedAndGoesAtTwiceItsTime) {
  const ObjectRef cow = add({3, 0.5, 3});
  // Twice 300 is 600. After 0.3 seconds it is at 599.8 and still there, after 0.4 more at 600.2
  // and gone.
  cow.entity<Cow>()->active_time = 599.5;
  world.wait(0.3);
  EXPECT_TRUE(cow);
  world.wait(0.4);
  EXPECT_FALSE(cow);
}

TEST_F(VelmoraTest, WhoLeavesThePlayersLandIsGoneUnlessKept) {
  add({-20, 0.5, 3});  // will be left behind
  const ObjectRef wild = add({3, 0.5, 3}), kept = add({3, 0.5, 6});
  kept.entity<Cow>()->despawn_after = 0;
  for (ObjectRef cow : {wild, kept}) cow.set_pos({60, 0.5, 3});
  // Takes the player to x and answers where the cows loaded there stand. The order of the three
  // calls matters: the first leaves the two at 60 to be unloaded, the second wakes them, and only
  // the kept one is left. The third shows that the cow at -20, which the player left rather than
  // the other way round, is still there.
  const auto at = [&](double x) {
    ann->set_pos({x, 0.5, 0});
    world.wait(0.2);
    std::vector<double> found;
    for (const ObjectRef& cow : world->objects.entities("test:cow")) found.push_back(cow.pos().x);
    return found;
  };
  EXPECT_EQ(at(0), std::vector<double>{-20});
  EXPECT_EQ(at(60), std::vector<double>{60});
  EXPECT_EQ(at(0), std::vector<double>{-20});
}

TEST_F(VelmoraTest, WhoNeverDespawnsCountsWhereverItIs) {
  for (int i = 0; i < 6; ++i) add({3, 0.5, 3}, "test:sheep").set_pos({60, 0.5, 3});  // asleep, and 85 away
  world.put({-25, 0, 0}, "default:sandstone");
  world.wait(3);
  // The list holds loaded creatures only, so empty means that the six asleep were counted against
  // the cap of 5 and none was added.
  EXPECT_TRUE(world->objects.entities("test:sheep").empty());
}

TEST_F(VelmoraTest, AnyStaticData) {
  // Nothing, text that isn't a table, wrong types, and numbers that are infinite, undefined or too
  // large for an int. In each case the creature must stay and have its full health of 10.
  for (const char* data : {"", "rubbish", "return 5", "return {perm_data=3,hp=\"x\",texture_no=-7,mesh_no=1e300}",
                           "return {hp=nan,perm_data={active_time=inf,_breath=\"a\",despawn_after={}}}"}) {
    const ObjectRef cow = world->objects.add_entity({3, 0.5, 3}, "test:cow", data);
    world.wait(1.2);
    ASSERT_TRUE(cow) << data;
    EXPECT_EQ(hp(cow), 10) << data;
    ObjectRef(cow).remove();
  }
}

TEST_F(VelmoraTest, TheStrongestWishRuns) {
  const ObjectRef object = add({3, 0.5, 3}, "test:thinker");
  auto& self = *object.entity<Thinker>();
  using Log = std::vector<std::string>;
  self.want_a = 0.6;
  self.want_b = 0.5;
  world.wait(1.5);
  EXPECT_EQ(self.log, Log{"a1"});  // 0.5 doesn't displace 0.6, and equal arguments change nothing
  self.number = 2;
  world.wait(1);
  EXPECT_EQ(self.log, (Log{"a1", "a2"}));
  self.want_b = 0.6;  // a tie goes to the later
  world.wait(1);
  EXPECT_EQ(self.log, (Log{"a1", "a2", "b"}));
  self.want_b = 0;  // stops at once
  world.wait(1);
  EXPECT_EQ(self.log, (Log{"a1", "a2", "b", "a2"}));
  self.want_a = 9;  // done, and rests for three looks, of which there is one a step
  world.wait(0.2);
  EXPECT_FALSE(self.has_utility());
  world.wait(0.4);
  EXPECT_EQ(self.log.back(), "a2");
  // The four entries from before and one new start: a finished, rested and was wanted again.
  EXPECT_EQ(self.log.size(), 5u);

  self.clear_utility();
  self.want_a = 0;
  // Goes past the table. With nothing running 0.7 is taken, and then 0.6 is refused as the weaker.
  // The 5 comes from this bid and not from `number`, so the log says a5.
  EXPECT_TRUE(self.try_initiate_utility({0.7, work_a, 5}));
  EXPECT_FALSE(self.try_initiate_utility({0.6, work_b}));
  world.wait(0.1);
  EXPECT_EQ(self.log.back(), "a5");
  world.wait(1.1);
  EXPECT_FALSE(self.has_utility());  // its entry wants nothing
}

TEST_F(VelmoraTest, DelayedUtilitiesKeepMoving) {
  const ObjectRef object = add({3, 0.5, 3}, "test:plodder");
  world.wait(1);
  const std::vector<double>& runs = object.entity<Plodder>()->runs;
  ASSERT_EQ(runs.size(), 3u);  // every fourth step
  EXPECT_NEAR(runs[1], 0.35, 1e-9);
  const double z = object.pos().z;
  world.wait(1);
  EXPECT_NEAR(object.pos().z - z, 2, 0.1);
}

TEST_F(VelmoraTest, LooksAndDrops) {
  const ObjectRef object = add({3, 0.5, 3}, "test:varied");
  Mob& self = *object.entity<Mob>();
  world.wait(0.1);
  self.set_mesh(2);
  EXPECT_EQ(self.properties.mesh, "calf.b3d");
  EXPECT_EQ(self.properties.textures, NameList("blue.png"));
  EXPECT_FALSE(self.set_texture(2));
  const std::string data = self.get_staticdata();
  for (const std::string& saved : {data, std::string("return {mesh_no=nan,texture_no=-nan}")}) {
    const ObjectRef again = world->objects.add_entity({6, 0.5, 6}, "test:varied", saved);
    const Mob& other = *again.entity<Mob>();
    // Only the genuine data must bring back mesh 2. With the spoilt numbers either mesh will do,
    // as long as the number is a valid one, counted from 1.
    EXPECT_TRUE(other.mesh_no == 2 || saved != data);
    EXPECT_EQ(other.properties.mesh, kMeshes[other.mesh_no - 1].file);
  }

  EXPECT_EQ(self.animate("swim"), "");
  std::string played;
  // The world stands still in this loop, so the calls themselves must run the jump down. The first
  // letter tells jump from fall.
  for (int step = 0; step < 8; ++step) played += self.animate("jump", "fall")[0];  // 0.47 s long
  EXPECT_EQ(played, "jjjjjjff");
  EXPECT_EQ(object.animation().from, 30);
  EXPECT_EQ(self.animate("stand"), "stand");

  velmora::drop_items(self);
  const auto items = world->objects.entities(DROPPED_ITEM);
  ASSERT_EQ(items.size(), 1u);  // a row without a name ends the list
}

TEST_F(VelmoraTest, OlderFlocks) {
  std::vector<ObjectRef> herd;
  for (int i = 0; i < 10; ++i) herd.push_back(add({i % 5 * 1.0, 0.5, i / 5 * 1.0}));
  Mob& self = *herd[0].entity<Mob>();
  EXPECT_EQ(velmora::get_boid_members(*world, herd[0].pos(), 8, "test:cow").size(), 8u);  // seven others
  EXPECT_FALSE(velmora::get_boid_angle(self, herd));                                      // they stand
  for (ObjectRef& cow : herd) {
    cow.set_yaw(1);
    cow.set_velocity(yaw_dir(1));
  }
  // A distance of 0 would spoil a division, hence the check that both angles are finite.
  self.boid_seperation = 0;
  const auto angle = velmora::get_boid_angle(self, std::vector(herd.begin(), herd.begin() + 4));
  ASSERT_TRUE(angle);
  EXPECT_TRUE(std::isfinite(angle->yaw) && std::isfinite(angle->vertical));
}

TEST_F(VelmoraTest, TurnsToWhatLiesBehind) {
  const ObjectRef object = add({3, 0.5, 3});
  auto& cow = *object.entity<Cow>();
  world.wait(0.1);
  // Half a turn is where both ways round are equally long and where angles wrap. The cosine is
  // compared because the yaw may end as pi or as minus pi.
  for (int i = 0; i < 40; ++i) cow.turn_to(M_PI, 2);
  EXPECT_NEAR(std::cos(object.yaw()), -1, 1e-3);
  cow.set_forward_velocity(3);
  EXPECT_NEAR(object.velocity().z, -3, 1e-2);
}

TEST_F(VelmoraTest, CrowdsSpreadOrDie) {
  // Eleven on one spot: those with `fancy_collide` push apart and live, while the plain cows stay
  // crammed and die of it.
  for (const char* kind : {"test:crowded", "test:cow"}) {
    std::vector<ObjectRef> all;
    for (int i = 0; i < 11; ++i) all.push_back(add({3, 0.5, 3}, kind));
    world.wait(6);
    for (ObjectRef& cow : all) {
      EXPECT_EQ(hp(cow) > 0, kind == std::string_view("test:crowded"));
      cow.remove();
    }
    world.wait(0.1);
  }
}

TEST_F(VelmoraTest, SpawnItems) {
  world.put({3, 1, 3}, "default:chest");
  ann->set_pos({2, 0.5, 2});
  ann.hold("test:spawn_cow 2");
  ann.right({3, 1, 3});
  EXPECT_TRUE(world->objects.entities("test:cow").empty());
  // A plain click goes to the chest and uses up no item; sneaking gets past it. The cow then
  // stands at 1.51, just above the chest's top at 1.5, and one of the two items is left.
  ann->held.sneak = true;
  ann.right({3, 1, 3});
  ASSERT_EQ(world->objects.entities("test:cow").size(), 1u);
  EXPECT_NEAR(world->objects.entities("test:cow")[0].pos().y, 1.51, 0.001);
  EXPECT_EQ(ann->wielded_item().count(), 1);
  EXPECT_EQ(ann->wielded_item().description(world->content), "Spawn Cow");
  ann->held.sneak = false;
  ann.hold("test:spawn_owl");
  ann.right({4, 0, 3});
  EXPECT_EQ(world->objects.entities("test:owl").size(), 1u);
  EXPECT_TRUE(ann->wielded_item().empty());
}

TEST_F(VelmoraTest, ComeByRuleUntilThereAreEnough) {
  const auto count = [&](std::string_view kind) { return world->objects.entities(kind).size(); };
  world.put({20, 0, 0}, "default:sandstone");
  world.put({20, 0, 4}, "default:dirt");
  world->time.set_time_of_day(0.5);
  ann->set_pos({10, 0.5, 0});  // half the active range around a player stays free
  world.wait(3);
  EXPECT_EQ(count("test:sheep"), 0u);
  ann->set_pos({0, 0.5, 0});
  world.wait(8);
  EXPECT_EQ(count("test:sheep"), 6u);
  EXPECT_EQ(count("test:owl"), 0u);
  for (ObjectRef& sheep : world->objects.entities("test:sheep")) sheep.remove();
  // 0.95 of 24000 is 22800, within the owl's 19000 to 5000 over midnight. Noon, at 12000, was
  // outside it.
  world->time.set_time_of_day(0.95);
  world.wait(1.1);
  EXPECT_GE(count("test:owl"), 2u);
}

TEST_F(VelmoraTest, RulesKnowDistanceBiomeAndProtection) {
  TestWorld wide{{.more = register_kinds,
                  .packages = all_packages(),
                  .only = {"velmora", "default", "fire"},
                  .settings = {{"active_block_range", "4"}, {"loaded_block_range", "4"}}}};
  TestPlayer bob = wide.join("bob");
  // A reference to the registered rule itself, so the changes made for each case take effect in
  // the running world.
  velmora::SpawnRule& rule = *wide->packages.get<velmora::Velmora>().registered_mob_spawns.at("test:sheep");
  wide.put({0, 0, 0}, "default:sandstone");
  wide->mapgen.instead.biome_at = [&](Pos) { return BiomeAt{.id = *wide->mapgen.biome_id("grassland")}; };
  wide->hooks.is_protected = [](Pos, const std::string&) { return true; };
  struct Case {
    double away;
    const char* biomes;
    bool keeps_out;
    size_t come;
  };
  // 28 is too near the player, 66 too far, and 40 right. The case that brings sheep has to be
  // last, since they never despawn and would be counted in the ones after it. There the biome
  // grassland matches as the beginning of `grassland_dunes`.
  for (const Case& c : {Case{28, "", false, 0},
                        {66, "", false, 0},
                        {40, "desert", false, 0},
                        {40, "", true, 0},
                        {40, "desert grassland_dunes", false, 6}}) {
    SCOPED_TRACE(testing::Message() << c.away << c.biomes << c.keeps_out);
    bob->set_pos({c.away, 0.5, 0});
    rule.biomes = c.biomes;
    rule.block_protected_spawn = c.keeps_out;
    wide.wait(5);
    EXPECT_EQ(wide->objects.entities("test:sheep").size(), c.come);
  }
}

TEST_F(VelmoraTest, ActionsEnd) {
  // Keeps the rule for movers: halts first, then answers true. It turns before it sets the speed,
  // because forward is where the creature faces.
  static const velmora::MovementMethod straight = [](Mob& self) -> velmora::Mover {
    return [&self](Vec3 goal, double factor) {
      const Vec3 way = goal - self.object.pos();
      if (length(way) < 0.7) return self.halt(), true;
      self.turn_to(dir_yaw(way));
      self.set_forward_velocity(self.speed * factor);
      return false;
    };
  };
  const ObjectRef object = add({3, 0.5, 3}, "test:thinker");
  auto& self = *object.entity<Thinker>();
  // An endless utility that sets no action of its own, so those given below run undisturbed.
  self.want_b = 1;
  world.wait(0.5);
  // Half of speed 4 is 2 nodes a second. From 3 to within 0.7 of 6 are 2.3 nodes, a little over a
  // second, well inside the timeout of 4.
  velmora::action_move(self, {6, 0.6, 3}, 4, straight);
  world.wait(3);
  EXPECT_FALSE(self.has_action());
  EXPECT_NEAR(object.pos().x, 5.6, 0.4);
  world.put({6, 1, 5}, "default:water_source");
  velmora::action_move(self, {6, 1, 5}, 4, straight);  // into water: not safe
  world.wait(0.1);
  EXPECT_FALSE(self.has_action());
  velmora::action_fallover(self);
  world.wait(0.4);
  EXPECT_TRUE(self.has_action());
  world.wait(0.2);
  EXPECT_FALSE(self.has_action());
  EXPECT_GE(std::abs(object.rotation().z), M_PI / 2 - 1e-6);
}

TEST_F(VelmoraTest, WhoFloatsGetsAshore) {
  for (int x = 3; x <= 6; ++x)
    for (int y = -1; y <= 0; ++y) world.put({x, y, 3}, "default:water_source");
  for (const bool swims : {false, true}) {
    const ObjectRef object = add({4, 0.2, 3}, "test:thinker");
    auto& self = *object.entity<Thinker>();
    self.want_b = 1;
    world.wait(1);
    // Without gravity it counts as a swimmer and must stay in the water; the other one has to
    // climb out. The shore begins at 6.5, the edge of the last water cell.
    if (swims) self.set_gravity(0);
    for (int i = 0; i < 80; ++i) {
      self.turn_to(dir_yaw({1, 0, 0}));
      self.set_forward_velocity(2);
      world.wait(0.1);
    }
    EXPECT_EQ(object.pos().x > 6.5, !swims) << pos_text(object.pos());
  }
}

TEST_F(VelmoraTest, TheConsoleTellsItsOwnHealthAndMemory) {
  std::ostringstream out;
  console::Console console(
      [] {
        return ServerOptions{.generator = "flat",
                             .packages = {{.name = "velmora", .init = velmora::init},
                                          {.name = "test",
                                           .init =
                                               [](Server& server) {
                                                 register_test_items(server);
                                                 Cow cow;
                                                 // Set on the prototype, so that the spawned cow has
                                                 // a memory of its own for the console to tell.
                                                 cow.owner = "sam";
                                                 server.content.register_entity("test:cow", cow);
                                               }}},
                             .clock = scripted_clock()};
      },
      out);
  std::istringstream in("join ann\nspawn test:cow here+2,0,0\nobjects\nobject #test:cow\n");
  console.run_script(in);
  const std::string said = out.str();
  EXPECT_NE(said.find(" hp=10\n"), said.npos) << said;
  EXPECT_NE(said.find("\nhp=10\n"), said.npos);
  EXPECT_NE(said.find("\nowner=sam\n"), said.npos);
  // The key under which memory is stored must not show; its fields appear on lines of their own.
  EXPECT_EQ(said.find("perm_data"), said.npos);
}

}  // namespace
