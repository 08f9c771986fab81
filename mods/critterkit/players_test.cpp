// What players do with creatures: feed, name, protect, catch, ride and hit them.
#include "app/packages.h"
#include "critterkit/critterkit.h"
#include "engine/server/test_world.h"
#include "player_api/player_api.h"

using namespace engine;
using critterkit::Mob;

namespace {

// The base for the other creatures here. Four apples tame it, and the catching test counts on the
// lasso working at the first try.
struct Doe : Mob {
  Doe() {
    type = critterkit::MobType::animal;
    hp_min = hp_max = 20;
    set_box({-0.4, 0, -0.4, 0.4, 0.9, 0.4});
    walk_chance = 0;
    follow = "default:apple";
    feed_count = 4;
    passive = true;
    capture = {.hand = 0, .lasso = 100};
  }
};
struct Troll : Doe {
  Troll() { type = critterkit::MobType::monster; }
};
// Its box reaches 1 to each side and its top speed is 6. The hatching and riding tests take their
// expected distances from these numbers.
struct Steed : Doe {
  Steed() {
    set_box({-1, 0, -1, 1, 2, 1});
    feed_count = 0;
    mount.accel = 6;
    mount.max_speed_forward = 6;
  }
  bool do_custom(double dtime, const MoveResult&) override {
    // Called with or without a rider, so a steed that has lost its rider still slows down.
    critterkit::drive(*this, "walk", "stand", false, dtime);
    return false;
  }
};
// Its 3 points of harm are what the timing test subtracts for the dart.
struct Dart : critterkit::Arrow {
  Dart() { velocity = 8, drop = 1, drop_item = "default:stick"; }
  void hit_mob(const ObjectRef& mob) override { strike(mob, 3); }
};

class CritterPlayersTest : public testing::Test {
 protected:
  static void register_kinds(Server& server) {
    critterkit::register_mob(server, "test:doe", Doe());
    critterkit::register_mob(server, "test:troll", Troll());
    critterkit::register_mob(server, "test:steed", Steed());
    server.content.register_entity("test:dart", Dart());
    critterkit::register_egg(server, {"test:doe", "Doe", "adoe.png"});
    critterkit::register_egg(server, {"test:troll", "Troll", "atroll.png"});
    critterkit::register_egg(server, {"test:steed", "Steed", "asteed.png"});
    critterkit::alias_mob(server, "test:deer", "test:doe");
  }
  // The reference is good only while the entity lives. Tests that remove the mob keep an ObjectRef
  // or look it up again.
  Mob& add(std::string_view name = "test:doe", Vec3 pos = {2, 0.5, 0}) {
    return *world->objects.add_entity(pos, name).entity<Mob>();
  }
  // Sets the fields directly, so tests about owned creatures need not feed them first.
  Mob& tame(std::string_view name = "test:doe") {
    Mob& mob = add(name);
    mob.tamed = true;
    mob.owner = "ann";
    return mob;
  }
  void use(const Mob& mob, const std::string& item) {
    ann.hold(item);
    ann.right(mob.object);
  }

  TestWorld world{{.more = register_kinds, .packages = all_packages()}};
  // Declared after the world because joining needs it, and therefore also destroyed before it.
  TestPlayer ann = world.join("ann");
};

TEST_F(CritterPlayersTest, TheFourthMealTames) {
  Mob& doe = add();
  ann.hold("default:apple 5");
  for (const int left : {3, 2, 1}) {
    ann.right(doe.object);
    EXPECT_EQ(doe.tame_countdown, left);
  }
  EXPECT_FALSE(doe.tamed);
  // Gives the doe a target first, so that the check below proves taming clears it.
  doe.do_attack(ann->ref());
  // The result is dropped on purpose: earlier messages must not mix with the one expected next.
  ann.heard();
  ann.right(doe.object);
  EXPECT_EQ(ann.heard(), std::vector<std::string>{"doe has been tamed!"});
  EXPECT_EQ(doe.owner, "ann");
  EXPECT_FALSE(doe.tame_countdown);
  EXPECT_FALSE(doe.attack) << "nobody bites his new owner";
  EXPECT_EQ(ann.count("default:apple"), 1);

  // The fifth apple goes to a child, where a meal moves the timer on by 60 instead of taming.
  doe.child = true;
  doe.hornytimer = 600;
  ann.right(doe.object);
  EXPECT_EQ(doe.hornytimer, 660);
}

TEST_F(CritterPlayersTest, AMonsterTamedWhereItStandsOutlivesACrash) {
  Mob& troll = add("test:troll");
  // Saved once while wild, then again after taming. After the restart there must be exactly one
  // troll: none would mean it was lost, two that the older record came back as well.
  world->save();
  ann.hold("default:apple 4");
  for (int i = 0; i < 4; ++i) ann.right(troll.object);
  world.wait(0.1);
  world->save();
  world.restart(true);
  world.join("ann");
  EXPECT_EQ(world->objects.entities("test:troll").size(), 1u);
}

TEST_F(CritterPlayersTest, ATagIsUsedUpWhenItNames) {
  Mob& doe = tame();
  use(doe, "critterkit:nametag 10");
  // Ten tags in all, one in hand and nine in another slot, so naming must take the held one and
  // leave nine.
  ann->inventory()->set_stack("main", 5, "critterkit:nametag 9");
  ann.hold("critterkit:nametag");
  const Fields fields{{"name", "Bo\n" + std::string(70, 'x')}};
  EXPECT_TRUE(ann.clients().submit(*ann, fields));
  // The line break is dropped and the name cut to 64 characters: 2 for "Bo" and 62 of the 70 x's.
  EXPECT_EQ(doe.nametag, "Bo" + std::string(62, 'x'));
  EXPECT_EQ(ann.count("critterkit:nametag"), 9);
  // The form has already been answered, so sending it a second time must not rename the doe.
  ann.clients().submit_raw(*ann, "critterkit_nametag", {{"name", "again"}});
  EXPECT_EQ(doe.nametag.substr(0, 2), "Bo");

  use(doe, "critterkit:nametag 2");
  // The owner changes while the form is open, so ownership has to be checked on submitting and not
  // just on opening.
  doe.owner = "bob";
  ann.clients().submit(*ann, {{"name", "mine"}});
  EXPECT_EQ(doe.nametag.substr(0, 2), "Bo") << "no longer hers";
}

TEST_F(CritterPlayersTest, WhatIsCaughtComesOutAsItWas) {
  Mob& doe = tame();
  // Health, tag and protection all differ from a fresh doe, so each would show if it were lost on
  // the way.
  doe.health = 7;
  doe.update_tag("Bo");
  use(doe, "critterkit:protector2");
  EXPECT_EQ(doe.protection, 2);
  use(doe, "critterkit:lasso");
  world.wait(0.1);
  EXPECT_TRUE(world->objects.entities("test:doe").empty());
  ASSERT_EQ(ann.count("test:doe_set"), 1);

  ItemStack egg;
  for (const ItemStack& stack : ann->inventory()->get_list("main"))
    if (stack.name() == "test:doe_set") egg = ItemStack(stack.to_string());
  TestPlayer bob = world.join("bob");
  bob.hold(egg);
  bob.right({2, 0, 1});
  const auto placed = world->objects.entities("test:doe");
  ASSERT_EQ(placed.size(), 1u);
  const Mob& again = *placed[0].entity<Mob>();
  // Both values are joined into one check: whoever places the egg becomes the owner, while the tag
  // stays.
  EXPECT_EQ(again.owner + again.properties.nametag, "bobBo");
  EXPECT_EQ(again.health, 7);
  EXPECT_EQ(again.protection, 2);
  EXPECT_EQ(again.fire_damage, 0);
  EXPECT_EQ(bob.count("test:doe_set"), 0);

  Mob& troll = add("test:troll");
  ann.heard();
  use(troll, "critterkit:lasso");
  EXPECT_EQ(ann.heard(), std::vector<std::string>{"Not tamed!"});
  // Even tamed and owned, the monster stays where it is, and the failed try costs the lasso no
  // wear.
  troll.tamed = true;
  troll.owner = "ann";
  use(troll, "critterkit:lasso");
  EXPECT_TRUE(troll.object);
  EXPECT_EQ(ann->wielded_item().wear(), 0);
}

TEST_F(CritterPlayersTest, TheBigOnesHatchBesideWallsNotInThem) {
  for (int i = -3; i <= 3; ++i) {
    world.put({3, 1, i}, "default:stone");
    world.put({i, 1, 3}, "default:stone");
  }
  ann.hold("test:steed");
  ann.right({2, 0, 2});
  const Vec3 pos = world->objects.entities("test:steed").at(0).pos();
  // The walls stand at 3, so their near faces are at 2.5. A box reaching 1 to each side fits with
  // its middle at 2.5 - 1 = 1.5, not at the 2 that was clicked. Height is left out of the
  // distance.
  EXPECT_NEAR(distance({pos.x, 0, pos.z}, {1.5, 0, 1.5}), 0, 0.01);
}

TEST_F(CritterPlayersTest, BlowsCountByTheirTiming) {
  Mob& doe = add();
  // Knocked back, the doe would leave the line the dart flies along later.
  doe.knock_back = false;
  // Long enough for the first blow to count in full, which takes 4 of the 20 points.
  world.wait(2);
  ann.hold("default:pick_steel");
  ann.left(doe.object);
  EXPECT_EQ(doe.health, 16);
  EXPECT_EQ(doe.object.hp(), 16);
  const int wear = ann->wielded_item().wear();
  EXPECT_GT(wear, 0);
  world.wait(0.6);
  ann.left(doe.object);
  // Struck before the full interval has passed, the blow counts for a share, rounded down to 2.
  EXPECT_EQ(doe.health, 14);
  // Wear follows the tool's interval, not the time waited, so the weaker blow costs as much as the
  // full one.
  EXPECT_EQ(ann->wielded_item().wear(), 2 * wear);

  ObjectRef dart = world->objects.add_entity(doe.object.pos() + Vec3{0, 0.5, 3}, "test:dart");
  // At 8 a second the 3 nodes take less than the half second waited, and 14 - 3 leaves 11.
  dart.set_velocity({0, 0, -8});
  world.wait(0.5);
  EXPECT_EQ(doe.health, 11);
  EXPECT_FALSE(dart);
  // No time is given, so on_punch takes the blow as fully charged.
  doe.object.punch({.puncher = ann->ref(), .tool_capabilities = {.damage_groups = {{"fleshy", 99}}}});
  world.wait(0.1);
  EXPECT_TRUE(world->objects.entities("test:doe").empty());
}

TEST_F(CritterPlayersTest, AMountCarriesItsRiderUntilItDies) {
  Mob& steed = add("test:steed");
  // Kept apart because the steed reference must not be used once the mob has died.
  const ObjectRef ref = steed.object;
  critterkit::attach(steed, *ann);
  ann.clients().set_keys(*ann, {.up = true});
  // At an acceleration of 6, top speed comes after little more than a second, so the next second
  // measures steady riding.
  world.wait(2);
  const Vec3 from = ann->ref().pos();
  world.wait(1);
  EXPECT_NEAR(distance(from, ann->ref().pos()), 6, 0.1);
  // Water replaces the ground well beyond the distance the steed can still cover, so the whole
  // second measurement is made while wading.
  for (int x = -9; x <= 9; ++x)
    for (int z = 0; z <= 99; ++z) world.put({x, 0, z}, "default:water_source");
  world.wait(2);
  const Vec3 ford = ann->ref().pos();
  world.wait(1);
  EXPECT_NEAR(distance(ford, ann->ref().pos()), 1.5, 0.1) << "it wades at a quarter of its speed";

  auto& attached = world->packages.get<player_api::PlayerApi>().player_attached;
  EXPECT_TRUE(attached["ann"]);
  steed.health = 0;
  world.wait(2);
  EXPECT_FALSE(ref);
  EXPECT_FALSE(attached["ann"]);
  EXPECT_FALSE(ann->ref().parent());
}

TEST_F(CritterPlayersTest, RidersMayLeaveAtAnyTime) {
  Mob& steed = tame("test:steed");
  TestPlayer bob = world.join("bob");
  critterkit::attach(steed, *bob);
  // Three ways for a ride to end: the rider leaves the game, the mount is removed, and the server
  // restarts with someone still mounted. The last has no check after it and need only run through.
  bob.leave();
  world.wait(0.5);
  EXPECT_FALSE(steed.driver);
  critterkit::attach(steed, *ann);
  steed.remove();
  world.wait(0.5);
  EXPECT_FALSE(ann->ref().parent());
  EXPECT_FALSE(world->packages.get<player_api::PlayerApi>().player_attached["ann"]);
  critterkit::attach(add("test:steed"), *ann);
  world.restart();
}

TEST_F(CritterPlayersTest, TheResetStickActsOnCreaturesAlone) {
  Mob& doe = tame();
  doe.child = true;
  doe.health = 9;
  doe.update_tag("Bo");
  ann.hold("critterkit:mob_reset_stick");
  ann.left(doe.object);
  // Looked up again, since the stick may put a new entity in place of the old one. Being a child
  // is undone, while owner, tag and health stay.
  const auto all = world->objects.entities("test:doe");
  ASSERT_EQ(all.size(), 1u);
  const Mob& renewed = *all[0].entity<Mob>();
  EXPECT_FALSE(renewed.child);
  EXPECT_EQ(renewed.owner + renewed.nametag, "annBo");
  EXPECT_EQ(renewed.health, 9);
  // A boat is an entity but no Mob, so the stick must leave it alone.
  const ObjectRef boat = world->objects.add_entity({0, 0.5, 2}, "boats:boat");
  ann.left(boat);
  EXPECT_TRUE(boat);

  // Two players dress theirs at the same time.
  TestPlayer bob = world.join("bob");
  bob.hold("critterkit:mob_reset_stick");
  const ObjectRef hers = all[0], his = add("test:troll", {0, 0.5, -2}).object;
  // Both forms are opened before either is answered. If the chosen creature were remembered once
  // for everybody, ann's texture would land on bob's troll.
  for (TestPlayer* const player : {&ann, &bob}) {
    player->clients().set_keys(**player, {.sneak = true});
    player->left(player == &ann ? hers : his);
  }
  ann.clients().submit(*ann, {{"name", "ann.png"}});
  bob.clients().submit(*bob, {{"name", "bob.png"}});
  EXPECT_EQ(hers.entity<Mob>()->base_texture[0] + his.entity<Mob>()->base_texture[0], "ann.pngbob.png");
}

}  // namespace
