/*
 * Plays through beds as players meet them: placing, lying down, skipping the night, respawning,
 * turning, digging and blasting, then reading stored spawn points. Players act through clicks and
 * submitted forms, and the tests look at the map, the forms, the time of day and the state of the
 * beds package. Most tests set the time to dusk first, since beds refuse sleepers by day. A night
 * that may be skipped ends about two seconds after the last needed player lies down, so waits just
 * short of or past that matter.
 */
#include "beds/beds.h"

#include "app/packages.h"
#include "engine/server/test_world.h"
#include "tnt/tnt.h"

using namespace engine;

namespace {

// Just past the 0.805 at which the beds' day interval finishes, so sleeping is allowed.
constexpr double kDusk = 0.81;

TestSetup setup(bool single_player = false) {
  return {.packages = all_packages(), .only = {"beds", "bones", "screwdriver", "tnt"}, .single_player = single_player};
}

// The fixture's world is for several players; the one test that needs a single-player world makes
// its own.
class BedsTest : public testing::Test {
 protected:
  /// A simple bed, its head to the north.
  void put_bed(Pos foot) {
    // The halves are set one by one, without the bed item, so neither the checks nor the callbacks
    // of placing by hand are tested here.
    world.put(foot, "beds:bed_bottom");
    world.put(foot + head, "beds:bed_top");
  }
  bool in_bed(const TestPlayer& player) { return beds().player.contains(player.name()); }
  beds::Beds& beds() { return world->packages.get<beds::Beds>(); }
  /// What the player's open form says, and its buttons.
  std::string form(const TestPlayer& player) {
    if (!player.clients().form_open(*player)) return "";
    std::string text;
    for (const FormElement& element : parse_form(player.clients().form(*player).text)) {
      // The label goes in front and the buttons are appended, so the text reads the same wherever
      // the label stands in the form. For a button the third argument is its name, the key that a
      // submit sends, as in "leave".
      if (element.type == "label") text = element.args[1] + text;
      if (element.type == "button_exit") text += " " + element.args[2];
    }
    return text;
  }

  // `head` is an offset and not a position: the upper half stands at foot + head, here {1, 1, 2}.
  const Pos foot{1, 1, 1}, head{0, 0, 1};
  TestWorld world{setup()};
};

TEST_F(BedsTest, ANightInBed) {
  TestWorld alone(setup(true));
  TestPlayer ann = alone.join();
  ann->set_look_yaw(0);
  ann.hold("beds:bed");
  // The click is on the ground, so the lower half comes to stand above it at {0, 1, 2} and, with
  // yaw 0, the upper one at {0, 1, 3}.
  ann.right({0, 0, 2});
  EXPECT_EQ(alone.node({0, 1, 3}), "beds:bed_top");
  EXPECT_TRUE(ann->wielded_item().empty());

  alone->time.set_time_of_day(0.5);
  ann.right({0, 1, 2});
  EXPECT_EQ(ann.heard(), std::vector<std::string>{"You can only sleep at night."});

  // Midway between the halves at z 2 and 3. `before` must be taken now, as getting up brings her
  // back there.
  const Vec3 before = ann->pos(), lying{0, 1.07, 2.5};
  alone->time.set_time_of_day(kDusk);
  ann.right({0, 1, 2});
  EXPECT_EQ(ann->pos(), lying);
  EXPECT_EQ(ann->physics, (PhysicsOverride{0, 0, 0}));
  EXPECT_FALSE(ann->hud_flags["wielditem"]);
  EXPECT_FALSE(ann.clients().form_open(*ann));
  // 1.9 s is too early for the skip and 2.1 s is past it. The time has moved on a little by then,
  // hence the tolerance on 0.23.
  alone.wait(1.9);
  EXPECT_GT(alone->time_of_day(), kDusk);
  alone.wait(0.2);
  EXPECT_NEAR(alone->time_of_day(), 0.23, 0.001);
  EXPECT_EQ(ann->pos(), before);
  EXPECT_EQ(ann->physics, PhysicsOverride());
  EXPECT_TRUE(ann->hud_flags["wielditem"]);

  // The bed is where the next life begins, after a restart too, for as long as it stands.
  for (const bool stands : {true, true, false}) {
    // Losing the upper half alone is enough to forget the spawn point. The second round differs
    // from the first only in that a restart lies before it.
    if (!stands) alone->world.remove_node({0, 1, 3});
    ann->set_pos({5, 0.5, 5});
    ann->set_hp(0);
    ann.clients().submit(*ann, {{"respawn", "true"}});
    EXPECT_LT(distance(ann->pos(), stands ? lying : Vec3{0, 0.5, 0}), 0.1);
    alone.restart();
    alone.join();
  }
}

TEST_F(BedsTest, MostSleepersDecide) {
  const Pos second = foot + Pos{2, 0, 0};
  put_bed(foot);
  put_bed(second);
  TestPlayer ann = world.join("ann"), bob = world.join("bob"), cat = world.join("cat");
  world->time.set_time_of_day(kDusk);
  ann.right(foot);
  // One of three is too few, so there is no force button; with the second sleeper it appears for
  // both.
  EXPECT_EQ(form(ann), "1 of 3 players are in bed leave");
  bob.right(foot);
  bob->add_velocity({0.1, 0, 0});
  bob.right(second);
  EXPECT_EQ(bob.heard(), (std::vector<std::string>{"This bed is already occupied!",
                                                   "You have to stop moving before going to bed!"}));
  world.wait(0.5);
  bob.right(second);
  for (const TestPlayer& sleeper : {ann, bob}) EXPECT_EQ(form(sleeper), "2 of 3 players are in bed leave force");

  // Who is up has no say, whatever their client sends.
  EXPECT_EQ(form(cat), "");
  // cat has no such form open, so the made-up submit is turned down.
  EXPECT_FALSE(cat.clients().submit_raw(*cat, "beds_form", {{"force", "true"}}));
  bob.clients().submit(*bob, {{"leave", "true"}});
  EXPECT_EQ(form(ann), "1 of 3 players are in bed leave");
  bob.right(second);
  world->settings.set("enable_bed_night_skip", "false");
  // The setting was changed after the form had been shown. The submit is accepted, yet the night
  // goes on: the setting counts at the moment of forcing.
  EXPECT_TRUE(ann.clients().submit_raw(*ann, "beds_form", {{"force", "true"}}));
  EXPECT_GT(world->time_of_day(), 0.8);

  world->settings.set("enable_bed_night_skip", "true");
  // up, and down again
  ann.right(foot);
  ann.right(foot);
  EXPECT_EQ(form(bob), "2 of 3 players are in bed leave force");
  bob.clients().submit(*bob, {{"force", "true"}});
  // Exact here, unlike after a wait: forcing sets the time at once and no step has run since.
  EXPECT_EQ(world->time_of_day(), 0.23);
  EXPECT_FALSE(in_bed(ann) || in_bed(bob));
  EXPECT_EQ(form(ann), "Good morning. leave");
  world.wait(2.1);
  EXPECT_FALSE(ann.clients().form_open(*ann));
}

TEST_F(BedsTest, LeavingAndDyingEndTheNight) {
  put_bed(foot);
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  world->time.set_time_of_day(kDusk);
  ann.right(foot);
  // With bob gone, ann is everyone there is, so the night is skipped without another click.
  bob.leave();
  world.wait(2.1);
  EXPECT_NEAR(world->time_of_day(), 0.23, 0.001);

  world->time.set_time_of_day(kDusk);
  ann.right(foot);
  const Vec3 lying = ann->pos();
  ann->set_hp(0);
  EXPECT_FALSE(in_bed(ann));
  // Dying ends the sleep but leaves the body where it lay; only the respawn moves her.
  EXPECT_EQ(ann->pos(), lying);
  EXPECT_EQ(ann->physics, PhysicsOverride());
  ann.clients().submit(*ann, {{"respawn", "true"}});

  ann.right(foot);
  ann.leave();
  world.join("ann");
  EXPECT_LT(distance(ann->pos(), lying), 0.1);
  // She left while lying down, with her physics at 0. Those values must not come back with her,
  // nor may the bed still count as occupied.
  EXPECT_EQ(ann->physics, PhysicsOverride());
  EXPECT_TRUE(beds().can_dig(foot));
}

TEST_F(BedsTest, NobodyFloatsOutOfBed) {
  put_bed(foot);
  // bob stays up, or the night would be skipped during the wait and ann would be out of bed
  // anyway.
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  world->time.set_time_of_day(kDusk);
  ann.right(foot);
  const Vec3 lying = ann->pos();
  ann->add_velocity({0, 2, 0});
  world.wait(20);
  EXPECT_LT(distance(ann->pos(), lying), 0.2);
}

TEST_F(BedsTest, BedsComeAndGoWhole) {
  TestPlayer ann = world.join();
  std::vector<Pos> violations;
  // The hooks below hold this by reference, so assigning to it moves the protected cell. Up at y
  // 99 it concerns no bed.
  Pos guarded{0, 99, 0};
  world->on_violation([&](Pos pos, const std::string&) { violations.push_back(pos); });
  world->hooks.is_protected = [&](Pos pos, const std::string&) { return pos == guarded; };
  const auto place = [&] {
    ann.hold("beds:fancy_bed");
    ann->set_look_yaw(0);
    ann.right(down(foot));
    return world.node(foot) + " " + world.node(foot + head);
  };
  world.put(foot + head, "default:stone");
  // Both cells must be free before either is written: a blocked upper half leaves the lower cell
  // as air and the item in hand.
  EXPECT_EQ(place(), "air default:stone");
  EXPECT_FALSE(ann->wielded_item().empty());
  world.put(foot + head, "default:grass_1");
  guarded = foot + head;
  // Grass may be built over, so here it is the protection of the upper cell alone that refuses the
  // bed.
  EXPECT_EQ(place(), "air default:grass_1");
  EXPECT_EQ(violations, std::vector{guarded});
  guarded = {0, 99, 0};
  EXPECT_EQ(place(), "beds:fancy_bed_bottom beds:fancy_bed_top");

  // The screwdriver turns it on the ground, and neither into a wall nor on its side.
  ann.hold("screwdriver:screwdriver");
  ann.right(foot);
  EXPECT_EQ(world.node(foot + head), "beds:fancy_bed_top");
  ann.left(foot);
  // One turn takes the upper half from north, z + 1, to east, x + 1. The next would take it south
  // to foot - head, where the stone now stands, so param2 stays 1.
  EXPECT_EQ(world->world.get_node(foot).param2, 1);
  EXPECT_EQ(world.node(foot + head), "air");
  EXPECT_EQ(world.node(foot + Pos{1, 0, 0}), "beds:fancy_bed_top");
  world.put(foot - head, "default:stone");
  ann.left(foot);
  EXPECT_EQ(world->world.get_node(foot).param2, 1);

  // Nobody digs it from under a sleeper. A stray head leaves nothing.
  world->time.set_time_of_day(kDusk);
  ann.hold({});
  ann.right(foot);
  EXPECT_FALSE(ann.dig(foot));
  world->world.remove_node(foot + Pos{1, 0, 0});
  // Removing either half takes the other along and gets the sleeper up.
  EXPECT_EQ(world.node(foot), "air");
  EXPECT_FALSE(in_bed(ann));
  world.put(foot, "beds:fancy_bed_top");
  EXPECT_TRUE(ann.dig(foot));
  EXPECT_EQ(ann.count("beds:fancy_bed_bottom"), 0);
  put_bed(foot);
  EXPECT_TRUE(ann.dig(foot));
  EXPECT_EQ(world.node(foot + head), "air");
  // Digging a whole bed yields one item, counted under the name of its lower half.
  EXPECT_EQ(ann.count("beds:bed_bottom"), 1);
}

TEST_F(BedsTest, UnderALowCeilingOneGetsUpBesideTheBed) {
  put_bed(foot);
  for (int x = -2; x <= 4; ++x)
    for (int z = -2; z <= 5; ++z) world.put({x, 3, z}, "default:stone");
  // Both sides and the far end are walled two nodes high, which leaves the cell south of the foot
  // as the way out.
  for (const Pos wall : {Pos{0, 0, 0}, {2, 0, 0}, {0, 0, 1}, {2, 0, 1}, {1, 0, 2}})  // it stands in a nook
    for (const int y : {1, 2}) world.put({wall.x, y, foot.z + wall.z}, "default:stone");
  TestPlayer sleeper = world.join("ann");
  world->time.set_time_of_day(kDusk);
  sleeper->set_pos({1, 0.5, 0});
  sleeper.right(foot);
  const Vec3 lying = sleeper->pos();
  sleeper.leave();
  TestPlayer ann = world.join("ann");
  // The ceiling begins at 2.5, only 1.43 above the lying height of 1.07. Where she stood before,
  // {1, 0.5, 0}, is about 1.61 from {1, 1.07, 1.5}, so it passes, while a y of 0.7 or more would
  // mean she is on the bed.
  const auto stands_beside = [&] { return ann->pos().y < 0.7 && distance(ann->pos(), lying) < 1.7; };
  EXPECT_TRUE(stands_beside()) << pos_text(ann->pos());
  ann->set_pos({9, 0.5, 9});
  ann->set_hp(0);
  world.wait(0.5);  // she lies down
  ann.clients().submit(*ann, {{"respawn", "true"}});
  EXPECT_TRUE(stands_beside()) << pos_text(ann->pos());
}

TEST_F(BedsTest, ABlastTakesTheWholeBedFromUnderItsSleeper) {
  put_bed(foot);
  TestPlayer ann = world.join();
  world->time.set_time_of_day(kDusk);
  ann.right(foot);
  // Without this the last check would also pass if no spawn point had ever been set.
  ASSERT_TRUE(beds().spawn.contains("ann"));
  world->packages.get<tnt::Tnt>().boom(foot + head, {.radius = 1});
  // Four letters of each name, joined: "air" has only three, and the upper cell may hold any node
  // whose name begins with "fire".
  EXPECT_EQ(world.node(foot).substr(0, 4) + world.node(foot + head).substr(0, 4), "airfire");
  EXPECT_FALSE(in_bed(ann));
  EXPECT_FALSE(beds().spawn.contains("ann"));
}

TEST_F(BedsTest, OldFilesAreRead) {
  struct Case {
    std::string_view old, file, ann;  // files and where Ann's life begins
    std::string_view file_after, kept, error;
  };
  // In turn: a good newer file stays as it is; a good older one wins over it and is rewritten with
  // one decimal, 2.25 becoming 2.2 in the file but not in memory; an unreadable older one is set
  // aside and the newer one counts; a partly bad newer one still gives its good line.
  for (const Case& c : std::initializer_list<Case>{
           {"", "12.5 9.1 -40.0 ann\n", "(12.5,9.1,-40)", "12.5 9.1 -40.0 ann\n", "", ""},
           {"return {ann = {x = 1, y = 2.25, z = 3}}", "7.0 7.0 7.0 ann\n", "(1,2.25,3)", "1.0 2.2 3.0 ann\n",
            "beds_player_spawns.backup", ""},
           {"return {ann", "7.0 7.0 7.0 ann\n", "(7,7,7)", "7.0 7.0 7.0 ann\n", "beds_player_spawns.unreadable",
            "World file beds_player_spawns can't be read; it is kept as beds_player_spawns.unreadable."},
           {"", "1 2 bob\n7.0 7.0 7.0 ann\n1e9 0.0 0.0 cat", "(7,7,7)", "1 2 bob\n7.0 7.0 7.0 ann\n1e9 0.0 0.0 cat",
            "beds_spawns.unreadable", "World file beds_spawns can't be read; it is kept as beds_spawns.unreadable."}}) {
    SCOPED_TRACE(c.old.empty() ? c.file : c.old);
    TestWorld fresh{setup()};
    if (!c.old.empty()) fresh->write_world_file("beds_player_spawns", std::string(c.old));
    fresh->write_world_file("beds_spawns", std::string(c.file));
    // The files are written into a running world, so it takes a restart to have them read.
    fresh.restart();
    EXPECT_EQ(fresh.take_errors(), c.error.empty() ? std::vector<std::string>() : std::vector{std::string(c.error)});
    auto& spawn = fresh->packages.get<beds::Beds>().spawn;
    // operator[] would add a missing ann at a default place, so it is the position that proves she
    // was read. The size then shows that bob and cat were not.
    EXPECT_EQ(pos_text(spawn["ann"]), c.ann);
    EXPECT_EQ(spawn.size(), 1u);
    EXPECT_EQ(fresh->read_world_file("beds_spawns"), c.file_after);
    EXPECT_FALSE(fresh->read_world_file("beds_player_spawns"));
    // Whichever file was set aside must be kept to the letter, so that nothing in it is lost.
    const std::string_view damaged = c.old.empty() ? c.file : c.old;
    EXPECT_TRUE(c.kept.empty() || fresh->read_world_file(c.kept) == damaged);
  }
}

}  // namespace
