/*
 * Runs the animals in a test world and checks what a player or an operator would notice: their
 * drops, milking, eggs, damaged saves, the trophies setting and the spawn file. BeastmereTest
 * keeps one world with one player, and its helpers add an animal, feed it and gather what lies on
 * the ground. NoTrophiesTest changes a setting that is read while the animals are registered, so
 * it has to pass it before the world is built. SpawnFileTest starts a server of its own for each
 * text and turns the outcome, rules or refusal, into one string.
 */
#include "beastmere/beastmere.h"

#include <filesystem>
#include <fstream>

#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;
using critterkit::Mob;

namespace {

class BeastmereTest : public testing::Test {
 protected:
  // Natural spawning is off by default, so that the animals in a test are those it added. Settings
  // passed in replace this default as a whole, and a caller must repeat critterkit_spawn if it
  // wants that too.
  explicit BeastmereTest(std::map<std::string, std::string> settings = {{"critterkit_spawn", "false"}})
      : world({.packages = all_packages(), .only = {"beastmere"}, .settings = std::move(settings)}) {}
  // The kind must be registered, because the result is dereferenced without a check.
  Mob& add(std::string_view kind, Vec3 pos = {3, 0.5, 0}) {
    return *world->objects.add_entity(pos, "beastmere:" + std::string(kind)).entity<Mob>();
  }
  // Right-clicks the animal with the item in hand. The player is moved to its side each time,
  // since the animal may have walked off since the last meal.
  void feed(Mob& animal, std::string_view item) {
    ann.hold(ItemStack(std::string(item)));
    ann->set_pos(animal.object.pos() + Vec3{1.5, 0, 0});
    ann.right(animal.object);
  }
  // Gathers the dropped items and removes them, so a second call tells just what fell after the
  // first.
  std::vector<std::string> lying() {
    std::vector<std::string> items;
    for (ObjectRef object : world->objects.entities(DROPPED_ITEM)) {
      items.push_back(object.entity<DroppedItem>()->itemstring);
      object.remove();
    }
    return items;
  }
  // Must stay above ann: members are built in this order, and ann joins through the world.
  TestWorld world;
  TestPlayer ann = world.join("ann");
};

// Drops and arrows are plain names in the tables, so a misspelt one would compile. This looks up
// each of them among what was registered.
TEST_F(BeastmereTest, WhatAnimalsNameIsThere) {
  int kinds = 0;
  for (const EntityDef& def : world->content.entities()) {
    const Mob* const kind = critterkit::find_kind(world->content, def.name);
    // Other packages' creatures and entities that are no mobs, such as the thrown egg, are passed
    // over.
    if (!kind || !def.name.starts_with("beastmere:")) continue;
    ++kinds;
    SCOPED_TRACE(def.name);
    for (const critterkit::Drop& drop : kind->drops) EXPECT_TRUE(world->content.find(drop.name)) << drop.name;
    EXPECT_TRUE(kind->arrow.empty() || world->content.entities().find(kind->arrow)) << kind->arrow;
  }
  // A lower bound, for a loop that had skipped everything would otherwise pass.
  EXPECT_GE(kinds, 90);
}

TEST_F(BeastmereTest, AYakGivesMilkAgainOnceItHasEaten) {
  Mob& yak = add("yak");
  feed(yak, "bucket:bucket_empty");
  EXPECT_EQ(ann.count("beastmere:bucket_milk"), 1);
  // Six meals are one too few. The name tag that follows is also a right-click with an item, and
  // it must not count as the seventh.
  for (int meal = 0; meal < 6; ++meal) feed(yak, "farming:wheat");
  ItemStack tag("critterkit:nametag");
  feed(yak, "critterkit:nametag");
  feed(yak, "bucket:bucket_empty");
  EXPECT_EQ(ann.heard().back(), "Yak already milked!") << "six meals, and a look at its name";
  // The seventh meal, after which the yak can be milked again.
  feed(yak, "farming:wheat");
  while (ann->inventory()->has_room("main", "default:dirt")) ann->inventory()->add("main", "default:dirt 99");
  // Two buckets, so that one is left and keeps the slot taken. With a single one the emptied slot
  // would have room for the milk, and nothing would fall.
  feed(yak, "bucket:bucket_empty 2");
  EXPECT_EQ(lying(), std::vector<std::string>{"beastmere:bucket_milk"}) << "no room for it";
  EXPECT_EQ(ann.count("bucket:bucket_empty"), 1);
}

TEST_F(BeastmereTest, ThrownEggsHatchUnderTheSkyOnly) {
  // In low mode the one-in-ten chance of a chick comes true for each egg, which the count below
  // relies on.
  world->random.set_mode(Random::Mode::low);
  const auto throw_one = [&] {
    ann.hold(ItemStack("beastmere:egg"));
    ann.clients().look(*ann, 0, 0);
    ann.clients().left_click(*ann);
  };
  throw_one();
  world.wait(3);
  const auto chicks = world->objects.entities("beastmere:nandu");
  // Stops the test if there is no chick, as the next line reads the first one.
  ASSERT_EQ(chicks.size(), 1u);
  const Mob& chick = *chicks[0].entity<Mob>();
  // A level throw from 1.5 above the ground falls for the root of 2 * 1.5 / 9, about 0.58 s. At a
  // speed of 19, slowed by 3, it covers about 10.5 in that time, and the margin of 2 takes up the
  // rest.
  EXPECT_NEAR(chicks[0].pos().z, 10, 2);
  EXPECT_TRUE(chick.child && chick.tamed);
  EXPECT_EQ(chick.owner, "ann");
  EXPECT_EQ(chick.properties.visual_size.x, 0.5);

  throw_one();
  // The egg is still in the air at this point. It has to land and vanish without its thrower.
  ann.leave();
  world.wait(3);
  EXPECT_EQ(world->objects.entities("beastmere:egg_entity").size(), 0u) << "its thrower left";
}

// Entities restore their fields from text that may hold anything. The yak and the nandu get huge,
// negative and undefined numbers here, and the server must go on running and the birds must go on
// laying.
TEST_F(BeastmereTest, SavedNonsenseHarmsNobody) {
  for (const char* kind : {"beastmere:yak", "beastmere:nandu"})
    for (const char* data : {"return {food=-1e300,egg_timer=1e300,gotten=7}", "return {egg_timer=0/0,food=2^80}"})
      world->objects.add_entity({3, 0.5, 3}, kind, data);
  world->random.set_mode(Random::Mode::low);
  // Just over the 10 s of the laying timer, so that a bird whose timer was reset to 0 also comes
  // to its turn.
  world.wait(11);
  EXPECT_GT(world->objects.entities(DROPPED_ITEM).size(), 0u) << "they lay every 10 s";
}

class NoTrophiesTest : public BeastmereTest {
 protected:
  // Critterkit_spawn is given again because these settings replace the defaults of the base class.
  NoTrophiesTest() : BeastmereTest({{"critterkit_spawn", "false"}, {"beastmere.trophies", "false"}}) {}
};
TEST_F(NoTrophiesTest, AnimalsLeaveNoBodies) {
  EXPECT_FALSE(world->content.find("beastmere:bearcorpse"));
  world->random.set_mode(Random::Mode::low);
  Mob& bear = add("bear");
  // Kills the bear without a fight: health is set to 0 and the death check called by hand. Low
  // mode makes the draws for its drops predictable, and whatever falls must be a registered item,
  // since a body is none here.
  bear.health = 0;
  bear.check_for_death({});
  for (const std::string& item : lying()) EXPECT_TRUE(world->content.find(ItemStack(item).name())) << item;
}

// The operator's own rules for which animals come

class SpawnFileTest : public testing::TestWithParam<std::pair<const char*, const char*>> {
 protected:
  SpawnFileTest() { std::filesystem::create_directories(folder / "mods/beastmere"); }
  ~SpawnFileTest() override { std::filesystem::remove_all(folder); }
  // Writes the text as the spawn file, starts a server on it and returns the labels of the
  // package's spawning rules, one to a line. If the start is refused it returns the message of the
  // exception. An empty result therefore means that the server started and no animal comes.
  std::string start(const std::string& text) {
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before the server reads it.
    std::ofstream(folder / "mods/beastmere/spawn") << text;
    ServerOptions options{.memory = memory_database(), .generator = "flat", .packages = all_packages()};
    options.only = {"beastmere"};
    options.source_folder = folder;
    try {
      const Server server(std::move(options));
      std::string coming;
      for (const BlockModifier& rule : server.content.block_modifiers())
        if (rule.label.starts_with("beastmere:")) coming += rule.label + '\n';
      return coming;
    } catch (const std::exception& refused) {
      return refused.what();
    }
  }
  // The process number keeps test processes that run side by side out of each other's folder.
  // Within one process the path repeats, and the destructor clears it between cases.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("beastmere_" + std::to_string(getpid()));
};

TEST_P(SpawnFileTest, HoldsOrStopsTheStart) {
  const auto [text, expected] = GetParam();
  const std::string outcome = start(text);
  // An empty expectation asks for an empty outcome, and any other text has to occur somewhere in
  // it. The two must be told apart, because an empty string is found in everything.
  EXPECT_TRUE(*expected ? outcome.find(expected) != outcome.npos : outcome.empty()) << text << '\n' << outcome;
}

// An empty file and an empty list both mean that no animal comes. The other texts give one valid
// rule, then a call instead of a list, a rule that is no table, an unknown creature, a chance that
// is no number and an unknown field. The call to os.exit() must come back as a refusal, for
// running it would end the test itself.
INSTANTIATE_TEST_SUITE_P(
    All, SpawnFileTest,
    testing::Values(std::pair("", ""), std::pair("return {}", ""),
                    std::pair(R"(return {{name="beastmere:gnu",nodes={"default:stone"},chance=5,herd=2}})",
                              "beastmere:gnu spawning\n"),
                    std::pair("os.exit()", "mods/beastmere/spawn: this is no list of rules"),
                    std::pair("return {5}", "spawn: a rule must be a table, not 5"),
                    std::pair(R"(return {{name="beastmere:unicorn"}})", "there is no creature beastmere:unicorn"),
                    std::pair(R"(return {{name="beastmere:gnu",chance="often"}})", "chance must be a number from 1 to"),
                    std::pair(R"(return {{name="beastmere:gnu",colour=1}})", "a rule has no field \"colour\"")));

}  // namespace
