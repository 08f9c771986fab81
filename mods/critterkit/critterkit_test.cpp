/*
 * Drives critterkit inside a running test world with a deer, an ogre derived from it and a
 * listening variant. The fixture registers these kinds and their spawn rules while the world is
 * built, then joins a player whose position decides where mobs may appear or stay. Tests change
 * the land, clock, settings or saved data, let world time pass with wait, and then read counts and
 * mob fields. DifficultTest reuses the same kinds under other operator settings.
 */
#include "critterkit/critterkit.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;
using critterkit::Mob;

namespace {

constexpr std::string_view kCoats[] = {"brown.png"}, kFawn[] = {"spots.png"};

struct Deer : Mob {
  Deer() {
    type = critterkit::MobType::animal;
    // Equal bounds leave no random spread, so tests can expect exactly 10, or 20 when
    // mob_difficulty is 2.
    hp_min = hp_max = 10;
    set_box({-0.4, 0, -0.4, 0.4, 0.9, 0.4});
    textures = kCoats;
    child_texture = kFawn;
    walk_chance = 0;
    passive = true;
    fly_in = "air";
    // The space separates two entries: the facts reported later show this string as a list of an
    // item and a group.
    follow = "default:apple group:grass";
    feed_count = 4;
    capture = {.hand = 0, .net = 5, .lasso = 25};
  }
};
struct Ogre : Deer {
  // Deer's constructor has already run, so the ogre keeps its health, box and textures and differs
  // only in type.
  Ogre() { type = critterkit::MobType::monster; }
};
/// Notes what it hears.
struct Watcher : Deer {
  bool hears() const override { return true; }
  void on_sound(const critterkit::HeardSound& sound) override { heard.emplace_back(sound.sound, sound.loudness); }
  std::vector<std::pair<std::string, double>> heard;
};

class CritterkitTest : public testing::Test {
 protected:
  // The map replaces the default as a whole, so a derived fixture that passes its own settings
  // does not inherit the limit of 9.
  explicit CritterkitTest(std::map<std::string, std::string> settings = {{"mob_active_limit", "9"}})
      : world({.more = register_kinds,
               .packages = all_packages(),
               .only = {"critterkit", "default", "player_api"},
               .settings = std::move(settings)}) {}
  static void register_kinds(Server& server) {
    critterkit::register_mob(server, "test:deer", Deer());
    critterkit::register_mob(server, "test:ogre", Ogre());
    critterkit::register_mob(server, "test:watcher", Watcher());
    critterkit::spawn(server, {.name = "test:deer",
                               .nodes = "default:sandstone",
                               .interval = 1,
                               .chance = 1,
                               .active_object_count = 3,
                               .day_toggle = true,
                               .herd = 2});
    // Two rules for one kind are kept side by side, the later one being reported under the prefix
    // spawn2.
    critterkit::spawn(server, {.name = "test:ogre", .nodes = "default:clay"});
    critterkit::spawn(server, {.name = "test:ogre", .nodes = "default:sand"});
  }
  // The entity is dereferenced at once, so the add must succeed. A test that expects the active
  // limit to refuse mobs calls add_entity itself.
  Mob& add(Vec3 pos, std::string_view name = "test:deer", const std::string& data = {}) {
    return *world->objects.add_entity(pos, name, data).entity<Mob>();
  }
  size_t count(std::string_view name = "test:deer") { return world->objects.entities(name).size(); }
  void clear() {
    for (ObjectRef one : world->objects.entities()) one.remove();
  }

  TestWorld world;
  // Must stay declared after world, because members are initialised in declaration order and this
  // one joins through it.
  TestPlayer ann = world.join("ann");
};

TEST_F(CritterkitTest, AMeadowHasAsManyAsItsRuleAllows) {
  // Holding the clock keeps noon from drifting during the waits, as the rule has day_toggle set.
  world->time.hold_time_of_day(true);
  world->time.set_time_of_day(0.5);
  // Five nodes could carry five deer, so a count of 3 comes from active_object_count and not from
  // lack of room.
  for (int x = 20; x < 25; ++x) world.put({x, 0, 0}, "default:sandstone");
  world.wait(5);
  EXPECT_EQ(count(), 3u);
  for (const ObjectRef& deer : world->objects.entities("test:deer")) EXPECT_EQ(round_pos(deer.pos()).y, 1);

  clear();
  // From x = 13 the sandstone at 20 to 24 is 7 to 11 nodes away, wholly inside the 12 node limit.
  // Going back to 0 lifts that limit before the next check.
  ann->set_pos({13, 0.5, 0});
  world.wait(3);
  EXPECT_EQ(count(), 0u) << "within 12 nodes of a player";
  ann->set_pos({0, 0.5, 0});
  // The reach is measured per axis: the offsets from the sandstone are at most 10, 10 and 16,
  // though the straight distance is about 20 or more.
  world.put({30, 10, 16}, "critterkit:mob_repellent");
  world.wait(3);
  EXPECT_EQ(count(), 0u) << "within 16 nodes of a repellent";
  world.put({30, 10, 16}, "air");
  world->time.set_time_of_day(0.1);
  world.wait(3);
  EXPECT_EQ(count(), 0u) << "by night";
  world->time.set_time_of_day(0.5);
  world.wait(3);
  EXPECT_EQ(count(), 3u);
}

TEST_F(CritterkitTest, TheTamedStayAndTheWildAreForgotten) {
  for (const char* kind : {"test:deer", "test:ogre"}) {
    // A wild mob beside the owned one makes the later count of 1 show both that the wild one went
    // and that the owned one stayed.
    add({3, 0.5, 3}, kind);
    Mob& mine = *critterkit::add_mob(
        *world, {5, 0.5, 5}, {.name = kind, .child = true, .ignore_count = true, .owner = "ann", .nametag = "Bo"});
    // Below the full 10, so a reload that merely reset health would be noticed.
    mine.health = 7;
  }
  world.wait(2);
  const auto expect_mine = [&](const char* when) {
    for (const char* kind : {"test:deer", "test:ogre"}) {
      SCOPED_TRACE(std::string(kind) + when);
      ASSERT_EQ(count(kind), 1u);
      const Mob& mine = *world->objects.entities(kind)[0].entity<Mob>();
      EXPECT_TRUE(mine.tamed && mine.child);
      // Joins three values in one comparison: owner "ann", the mob's own nametag "Bo" and the
      // displayed "Bo".
      EXPECT_EQ(mine.owner + mine.nametag + mine.properties.nametag, "annBoBo");
      EXPECT_EQ(mine.health, 7);
      EXPECT_EQ(mine.properties.textures, std::vector<std::string>{"spots.png"});
      // A child has half the adult box, 0.9 / 2 = 0.45.
      EXPECT_EQ(mine.properties.collisionbox.y2, 0.45);
    }
  };
  ann->set_pos({300, 0.5, 0});
  world.wait(1);
  EXPECT_EQ(world->packages.get<critterkit::Critterkit>().active, 0);
  ann->set_pos({0, 0.5, 0});
  world.wait(1);
  expect_mine(" after a walk");
  // Saved before the loop, so the crash round has stored state to come back to.
  world->save();
  for (const bool crash : {true, false}) {
    world.restart(crash);
    world.join("ann");
    world.wait(1);
    expect_mine(crash ? " after a crash" : " after a restart");
  }
}

TEST_F(CritterkitTest, OnlySoManyAreAwake) {
  // Twelve attempts against a limit of 9 leave nine ogres; the other three are refused.
  for (int i = 0; i < 12; ++i) world->objects.add_entity({3, 0.5, 3}, "test:ogre");
  EXPECT_EQ(count("test:ogre"), 9u);
  EXPECT_FALSE(critterkit::add_mob(*world, {3, 0.5, 3}, {.name = "test:deer"}));
  // Saved data marking the mob as tamed gets it past the full limit, and the same mark lets it
  // survive clear_mobs below, leaving one active.
  EXPECT_TRUE(world->objects.add_entity({3, 0.5, 3}, "test:deer", "return {tamed=true}"));
  world->run_command("ann", "clear_mobs");
  EXPECT_EQ(count("test:ogre") + count(), 1u);
  EXPECT_EQ(world->packages.get<critterkit::Critterkit>().active, 1);
}

TEST_F(CritterkitTest, NonsenseInSavedDataHarmsNobody) {
  for (const char* data :
       {"no table", "return {health=nan,hornytimer=inf,food=1e300,owner=5,tamed=\"yes\",base_texture=7}",
        "return {health=1e300,hornytimer=-1e300,child=true,food=-7,protected=99,base_scale={x=1e9,y=-1,z=0}}",
        "return {health=-5,lifetimer=nan,drops={{name=5},{chance=0,max=1e9}},_nametag={}}"}) {
    Mob& deer = add({3, 0.5, 3}, "test:deer", data);
    const ObjectRef ref = deer.object;
    world.wait(2.5);
    // Stops here if the mob is gone, since deer refers into that entity and must not be read
    // afterwards.
    ASSERT_TRUE(ref) << data;
    // Negative, huge, NaN and absent health all end at the kind's maximum of 10.
    EXPECT_EQ(deer.health, 10) << data;
    EXPECT_LE(deer.properties.collisionbox.x2, 4) << data;
    clear();
  }
}

TEST_F(CritterkitTest, SpawnersTakeSoundLinesOnly) {
  const Pos pos{4, 1, 4};
  world.put(pos, "critterkit:spawner");
  // Empties what ann has heard so far, so the sizes checked below count only the sounds of one
  // submission.
  ann.heard();
  const auto submit = [&](const std::string& line) {
    world->content.find("critterkit:spawner")->on_receive_fields(pos, "", {{"text", line}}, *ann);
    // A line counts as accepted when it is stored unchanged in the node's metadata, double space
    // included.
    return world->world.meta(pos).get("command") == line;
  };
  for (const char* line : {"test:deer nan 15 3 0", "test:deer 0 1e999 3 0", "test:deer 0 15 11 0", "test:cow 0 15 3 0",
                           "test:deer 0 15 3 0 10", "test:deer 0 15", " "}) {
    EXPECT_FALSE(submit(line)) << line;
    EXPECT_EQ(ann.heard().size(), 2u) << line;
  }
  EXPECT_TRUE(submit("test:ogre  0 15 3 20"));
  world.wait(300);
  EXPECT_EQ(count("test:ogre"), 3u);
}

TEST_F(CritterkitTest, WhoListensHearsWhatPlaysNearBy) {
  auto& watcher = static_cast<Watcher&>(add({3, 0.5, 3}, "test:watcher"));
  const Vec3 pos = watcher.object.pos();
  world->play_sound("bell", {.pos = pos + Vec3{16, 0, 0}});
  world->play_sound({"dig", 0.5}, {.pos = pos, .gain = 0.5});
  world->play_sound("far", {.pos = pos + Vec3{0, 0, 33}});
  world->play_sound("moo", {.object = watcher.object});
  // Loudness is gain times a linear fade over 32 nodes: bell gives 1 * (1 - 16/32) = 0.5, and dig
  // at no distance gives 0.5 * 0.5 = 0.25. The sound 33 nodes off and the one from the watcher's
  // own object are not heard.
  EXPECT_EQ(watcher.heard, (std::vector<std::pair<std::string, double>>{{"bell", 0.5}, {"dig", 0.25}}));
}

class DifficultTest : public CritterkitTest {
 protected:
  DifficultTest()
      : CritterkitTest(
            {{"mob_difficulty", "2"}, {"test:deer", "x,2"}, {"remove_far_mobs", "no"}, {"mob_height_fix", "yes"}}) {}
};

TEST_F(DifficultTest, TheOperatorsNumbersHold) {
  Table facts;
  // Order matters: deer comes last and overwrites the keys it shares with ogre. Since deer has one
  // spawn rule, the spawn2 entries remain the ogre's.
  for (const char* const kind : {"test:ogre", "test:deer"})
    for (const auto& tell : world->content.about)
      for (const auto& [key, value] : tell(kind)) facts[key] = value;
  const auto fact = [&](std::string_view name) { return write_literal(facts.get(name)); };
  EXPECT_EQ(fact("entity.hp_max"), "20");
  EXPECT_EQ(fact("entity.capture"), "{0,5,25}");
  EXPECT_EQ(fact("entity.follow"), R"({"default:apple","group:grass"})");
  EXPECT_EQ(fact("entity.fear_height"), "2");
  EXPECT_EQ(fact("spawn.chance"), "1");
  EXPECT_EQ(fact("spawn.active_object_count"), "2");
  EXPECT_EQ(fact("spawn.herd"), "2");
  EXPECT_EQ(fact("spawn2.nodes"), R"({"default:sand"})") << "a kind may have several rules";
  // With mob_height_fix on, the 0.9 high box becomes 0.99.
  EXPECT_EQ(add({3, 0.5, 3}).properties.collisionbox.y2, 0.99);

  add({30, 0.5, 3});
  // Three minutes are 180 seconds, and the extra five leave time for the removal. The deer near
  // ann at x = 3 is the one to remain.
  world.wait(185);
  EXPECT_EQ(count(), 1u) << "an idle one goes after three minutes, unless a player is near";
  add({3, 0.5, 3}).object.set_pos({60, 0.5, 3});
  world.wait(0.2);
  ann->set_pos({60, 0.5, 0});
  world.wait(0.2);
  // Zero covers two deer: the one left at x = 3 when ann moved away, and the one placed at x = 60
  // before she got there.
  EXPECT_EQ(count(), 0u) << "nor do they gather outside the land around players";
}

}  // namespace
