/*
 * Drives a console by typed lines and compares the text that it prints. Each test gets a
 * `Session`: a console on a small flat world whose database is in memory, so that `restart` finds
 * the same world again. `run.script` plays several lines, which the console echoes, while `run`
 * takes a single line and gives just its answer. Once a test sets `notice`, the console takes it
 * that a person reads along and lays answers out differently from what scripts get.
 */
#include "app/console.h"

#include <sstream>

#include "app/words.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// A console on a flat world of a few test nodes, with what it prints.
class ConsoleTest : public testing::Test {
 protected:
  // The console keeps a reference to `out` and its options capture `this`, so a session has to
  // stay where it was built. Two sessions share nothing, which lets a test compare them.
  struct Session {
    explicit Session(uint64_t seed = 0)
        : console(
              [this, seed] {
                // Asked anew whenever the world is opened, so what has to outlast a restart must
                // live outside of it, as `memory` does. The seed stays the same within a session.
                return ServerOptions{.memory = memory,
                                     .seed = seed,
                                     .generator = "flat",
                                     .packages = {{.name = "test", .init = add}},
                                     .clock = scripted_clock()};
              },
              out) {}
    static void add(Server& server) {
      register_test_items(server);
      // A slash ends a row and `-` is an empty cell: two coals above, a stone under the right one.
      server.hooks.register_craft(shaped("test:pick", "test:coal test:coal / - test:stone"));
      // Dirt vanishes by chance, which lets the seed show in how much of it is left after a
      // `wait`.
      server.content.register_block_modifier(
          {.label = "crumble",
           .nodenames = "test:dirt",
           .interval = 1,
           .chance = 4,
           .action = [&server](Pos pos, const Node&, int, int) { server.world.remove_node(pos); }});
    }
    /// Everything that a script prints; its status behind it when it fails.
    std::string script(const std::string& lines) {
      std::istringstream in(lines);
      const int status = console.run_script(in);
      // The console goes on writing to this same `out`; only its contents are swapped for empty
      // ones, so the next call starts afresh. Status 0 adds no line.
      return std::exchange(out, std::ostringstream()).str() + (status ? "status " + std::to_string(status) + "\n" : "");
    }
    /// One command's answer.
    std::string operator()(const std::string& line) {
      // The result can be dropped, as a failure shows in the text, which then starts with `error:
      // `.
      console.run(line);
      std::string text = std::exchange(out, std::ostringstream()).str();
      // Takes off the line break that ends the answer; a command that prints nothing gives "".
      if (!text.empty()) text.pop_back();
      return text;
    }
    // Declared before `console`, like `out`: members are built in this order and torn down in
    // reverse, so both are there for as long as the console is.
    std::shared_ptr<Database> memory = memory_database();
    std::ostringstream out;
    console::Console console;
  };
  Session run;
};

// The lines build on each other. `point` makes `$` stand for 0,0,0, and since `refused` names no
// position, `dig $` still means that node after the failed try on its neighbour. The box -1,0,-1
// to 1,1,1 has 18 nodes: 9 of ground less the one dug leave 8 stones, and 9 above less the chest,
// plus the hole, make 9 air. `find` goes along x first, then y. `time 0.5` sets the time, so that
// three repeats still give 0.5.
TEST_F(ConsoleTest, AScriptPlaysTheGame) {
  EXPECT_EQ(run.script(R"(
# Comments and blank lines are passed over.
get 0,0,0
join ann
player pos
look 0 -90
point
dig $+1,0,0
give test:pick
dig $
inv
set 1,1,1 test:chest
right 1,1,1
move player main 2 node:1,1,1 main 3
inv node:1,1,1
close
count -1,0,-1 1,1,1
count -1,0,-1 1,1,1 test:dirt
find test:stone -1,-1,-1 0,0,-1
say "hello \"you\""
say /help give
chat
repeat 3 time 0.5
time
)"),
            R"(> get 0,0,0
test:stone 0 0
> join ann
> player pos
0,0.5,0
> look 0 -90
> point
0,0,0 test:stone +y 1.47
> dig $+1,0,0
refused
> give test:pick
> dig $
0.5
> inv
main[1]=test:pick 1 1638
main[2]=test:stone
> set 1,1,1 test:chest
> right 1,1,1
> move player main 2 node:1,1,1 main 3
> inv node:1,1,1
main[3]=test:stone
> close
> count -1,0,-1 1,1,1
9 air
8 test:stone
1 test:chest
> count -1,0,-1 1,1,1 test:dirt
0 test:dirt
> find test:stone -1,-1,-1 0,0,-1
-1,-1,-1
0,-1,-1
-1,0,-1
0,0,-1
> say "hello \"you\""
> say /help give
> chat
<ann> hello "you"
/give PLAYER ITEM [COUNT]: Gives items to a player
> repeat 3 time 0.5
> time
0.5
)");
}

// The first check has to come before anybody joins, as the others need a player.
TEST_F(ConsoleTest, FailuresSayWhatToDoAndEndScripts) {
  EXPECT_EQ(run("inv"), "error: nobody has joined; `join NAME` brings a player");
  run("join ann");
  // Each line with a part of the reason that it must be answered with.
  const std::pair<const char*, const char*> kFailures[] = {
      {"fly", "there is no command \"fly\"; `help` lists them"},
      {"get", "a position is missing"},
      {"get 1,2", "a position has to be X,Y,Z, here or $"},
      {"get 1e9,0,0", "the world reaches from -31000 to 31000"},
      {"get 0,0,0 more", "\"more\" is one word too many"},
      {"set 0,0,0 test:coal", "test:coal is no node"},
      {"set 0,0,0 test:stone 256", "param2 has to be a whole number from 0 to 255"},
      {"give none:such", "there is no item \"none:such\""},
      {"say \"open", "a double quote is missing"},
      {"left 0,0,30", "out of reach"},
      {"object #99", "there is no object #99"},
      {"submit a=b", "the form has no field \"a\""},
      {"move player main 1 node:9,1,0 main 1", "out of reach"},
      {"join ann", "ann is already here"},
      {"wait -1", "the seconds have to be 0 or more"},
      {"run fly", "there is no chat command \"fly\""},
      {"grant ann wings", "there is no privilege \"wings\""},
      {"grant zoe give", "no player \"zoe\" is known"},
      {"spawn test:cow 0,2,0", "there is no entity \"test:cow\""},
  };
  // Searching backwards from position 0 matches only at the very start of the answer.
  for (const auto& [line, reason] : kFailures) EXPECT_EQ(run(line).rfind("error: ", 0), 0u) << line;
  // Every line runs a second time here, and a third time for the message when the check fails, so
  // the list can only hold commands whose failure leaves the world as it was.
  for (const auto& [line, reason] : kFailures)
    EXPECT_NE(run(line).find(reason), std::string::npos) << line << ": " << run(line);
  // A `-` before a command lets the script go on after its failure. Without it the script ends
  // with status 1, and `time 0.5` isn't even echoed.
  EXPECT_EQ(run.script("-fly\ntime 0.25\nfly\ntime 0.5"),
            "> -fly\nerror: there is no command \"fly\"; `help` lists them\n> time 0.25\n> fly\n"
            "error: there is no command \"fly\"; `help` lists them\nstatus 1\n");
}

// The fill puts 17 x 8 x 17 = 2312 dirt nodes down, and the counts tell how many crumbled by then.
// Both kinds of restart are in the script, so chance has to go on in the same way after each of
// them.
TEST_F(ConsoleTest, EqualInputGivesEqualOutputAcrossRestarts) {
  const std::string script =
      "join ann\nfill -8,1,-8 8,1,8 test:dirt\nwait 3\nkeys up jump\nwait 2\nplayer pos\ncount -8,1,-8 "
      "8,1,8\nrestart\njoin ann\nwait 3\n"
      "player\ncount -8,1,-8 8,1,8\nrestart crash\njoin ann\nwait 2\ncount -8,1,-8 8,1,8\ntime\nlog\neffects";
  const std::string first = run.script(script);
  // `again` has the default seed like `run`, but a memory of its own.
  Session again, other(7);
  EXPECT_EQ(again.script(script), first);
  // Another seed has to show, or the equality above would prove nothing about chance.
  EXPECT_NE(other.script(script), first);
  // Two runs that fail alike would be equal, too.
  EXPECT_EQ(first.find("error"), std::string::npos) << first;
}

// What came after `save` is lost as a whole: the second dirt is air again, and there are 3 coals,
// not 8. Ann has to join again, as a restart leaves nobody in the world.
TEST_F(ConsoleTest, ACrashGoesBackToTheLastSave) {
  run.script(
      "join ann\ngive test:coal 3\nset 1,1,1 test:dirt\nsave\nset 2,1,1 test:dirt\ngive test:coal 5\nrestart crash");
  EXPECT_EQ(run.script("get 1,1,1\nget 2,1,1\njoin ann\ninv"),
            "> get 1,1,1\ntest:dirt 0 0\n> get 2,1,1\nair 15 0\n> join ann\n> inv\nmain[1]=test:coal 3\n");
  // Without `crash` a restart saves first, so the same change stays.
  run.script("set 2,1,1 test:dirt\nrestart");
  EXPECT_EQ(run("get 2,1,1"), "test:dirt 0 0");
}

// While writes fail, neither `restart` nor `quit` may close the world, since what is in memory
// would be lost with it.
TEST_F(ConsoleTest, AWorldThatCannotBeSavedStaysOpenUntilItCan) {
  run("set 1,1,1 test:dirt");
  run.console.server().storage_engine->fail_writes(true);
  EXPECT_NE(run("save").find("could not be saved"), std::string::npos);
  for (const char* const end : {"restart", "quit"}) {
    EXPECT_NE(run(end).find("error: "), std::string::npos);
    EXPECT_FALSE(run.console.ended());
  }
  // The change made before the failures must still be there to be written now.
  run.console.server().storage_engine->fail_writes(false);
  EXPECT_EQ(run("restart"), "");
  EXPECT_EQ(run("get 1,1,1"), "test:dirt 0 0");
}

// Unlike a failed save, an error during the shutdown can't leave the world open: the console ends,
// and `close` passes the disorder on as false.
TEST_F(ConsoleTest, AWorldThatStoppedInDisorderIsNotCalledSaved) {
  run.console.server().on_shutdown([] { throw std::runtime_error("stuck"); });
  EXPECT_NE(run("restart").find("stays closed"), std::string::npos);
  EXPECT_TRUE(run.console.ended());
  EXPECT_FALSE(run.console.close());
}

TEST_F(ConsoleTest, ASinglePlayerIsThereForTheFirstCommand) {
  // A new console for each command, so that each of them is the first one and has to bring the
  // player in by itself.
  for (const std::string command : {"inv", "player hp", "point", "objects"}) {
    std::ostringstream out;
    console::Console console([] { return ServerOptions{.generator = "flat", .single_player = true}; }, out);
    EXPECT_TRUE(console.run(command)) << out.str();
  }
}

// A typed command keeps the world going although the player is away from his page, until he has
// been seen there again.
TEST_F(ConsoleTest, TheWorldWaitsForWhoeverHasLeftItsPageUnlessHeTypes) {
  bool is_away = true;
  run.console.waits = [&] { return is_away; };
  // Tells by the game time whether `live` made a step or waited.
  const auto goes_on = [&] {
    const double before = run.console.server().game_time();
    run.console.live(0.1);
    return run.console.server().game_time() > before;
  };
  EXPECT_FALSE(goes_on());
  run("get 0,0,0");
  EXPECT_TRUE(goes_on());
  is_away = false;
  // The one call made while he is there, and so the one in which the console forgets that he
  // typed. Without it the last check would fail.
  EXPECT_TRUE(goes_on());
  is_away = true;
  EXPECT_FALSE(goes_on()) << "he was back in the meantime";
}

// Elements are ordered by where they lie, not by when they were added.
TEST_F(ConsoleTest, AtATerminalFormsAreLaidOutToBeRead) {
  run("join ann");
  run.console.server().show_form(*run.console.player_or_none(), "test:guide",
                                 Form()
                                     .size(8, 9)
                                     .field(0, 4.2, 2, 1, "filter", "", "pick axe\nspade")
                                     .button(3, 4, 1, 1, "clear", "Reset")
                                     .container(0, 5)
                                     .item_image_button(0, 0, 1, 1, "test:coal", "test:coal")
                                     .item_image_button(2, 0, 1, 1, "test:coal", "test:coal")
                                     .item_image_button(1, 1, 1, 1, "test:stone", "test:stone.cracky", "G")
                                     .image(3, 1, 1, 1, "arrow.png")
                                     .item_image_button(4, 1, 1, 1, "test:pick", "test:pick")
                                     .container_end()
                                     .tooltip("test:stone.cracky", "Any stone"));
  EXPECT_TRUE(run("form").starts_with("test:guide\nsize[8,9]"));
  // Even a `notice` that does nothing counts as a person reading along.
  run.console.notice = [](std::string_view) {};
  // Elements at nearly the same height share a line, such as 4 and 4.2. The container moves its
  // contents down by 5, and a gap in its grid becomes `-`: in the last row x = 0 and 2 are empty,
  // 1 is the stone, 3 the arrow and 4 the pick.
  EXPECT_EQ(run("form"),
            "test:guide\n"
            "  filter=\"pick axe\\nspade\"  [clear: Reset]\n"
            "  [test:coal]  -  [test:coal]\n"
            "  -  [test:stone.cracky]  -  ->  [test:pick]\n"
            "  test:stone.cracky: Any stone");

  run.console.server().create_detached("crate", {}).set_size("main", 1);
  // Two backgrounds side by side make two panels. Each is read to its end before the next, with a
  // blank line between them, although the list and the text on the right are both at height 1.
  run.console.server().show_form(*run.console.player_or_none(), "test:panels",
                                 Form()
                                     .background9(0, 0, 4, 9, "back.png", false, "9")
                                     .list("detached:crate", "main", 0, 1, 1, 1)
                                     .image_button(0, 2, 1, 1, "go.png", "go")
                                     .tooltip("go", "Away")
                                     .background9(5, 0, 4, 9, "back.png", false, "9")
                                     .hypertext(5, 1, 3, 1, "sure", "<b>Sure\\<?</b> <action name=yes>Yes</action>")
                                     .scrollbaroptions({"min=1", "max=6"})
                                     .scrollbar(5, 2, 3, 0.3, "horizontal", "times", 2));
  EXPECT_EQ(run("form"),
            "test:panels\n"
            "  detached:crate main: empty\n"
            "  [go: Away]\n\n"
            "  Sure<? Yes [sure=action:yes]\n"
            "  times=2 (1 to 6)");
}

TEST_F(ConsoleTest, PeopleHearWhatKillsThemAndWhatHelps) {
  std::string heard;
  run.console.notice = [&](std::string_view text) { (heard += text) += '\n'; };
  run.console.stepped = [](double) {};
  run("join ann");
  // Three nodes of water, so that standing on the ground leaves the head under it.
  run("fill 0,1,0 0,3,0 test:water");
  run("wait 40");
  // Compares up to the second loss of health and leaves open how many more messages follow before
  // the death.
  EXPECT_EQ(heard.substr(0, heard.find("18 of 20")),
            "You can't breathe here: `keys jump` swims up. Your air lasts 12 s more.\n"
            "You can't breathe here: `keys jump` swims up. Your air lasts 5 s more.\n"
            "You are drowning: `keys jump` swims up. Your health: 19 of 20\n"
            "You are drowning: `keys jump` swims up. Your health: ");
  EXPECT_TRUE(heard.ends_with("You drowned at 0,1,0. `submit respawn=true` begins again.\n")) << heard;
  heard.clear();
  run("submit respawn=true");
  // Away from the water at x = 0, which would break the fall.
  run("go 3,30,0");
  run("wait 5");
  EXPECT_EQ(heard, "Your health: 20 of 20\nYou fell to your death at 3,1,0. `submit respawn=true` begins again.\n");
}

// `look` has to aim from the moved eyes, not from the head. The second offset also goes sideways,
// so that the direction is off to the side as well as up and down.
TEST_F(ConsoleTest, WhoSeesHimselfFromBehindHitsWhatHeNames) {
  run("join ann");
  run("set 4,2,3 test:stone");
  for (const Vec3 eyes : {Vec3{0, 80, -160}, Vec3{45, 80, -110}}) {  // tenths of a node
    run.console.player().eye_offset_first = eyes;
    run("look 4,2,3");
    // Five letters are the position; the face and the distance behind it don't matter here.
    EXPECT_EQ(run("point").substr(0, 5), "4,2,3");
  }
}

// Solid stone with a room of 3 x 3 cut out around ann and a passage to the north. Each node takes
// two letters in the map. It reaches two nodes north and south of her, so just the first node of
// the passage shows.
TEST_F(ConsoleTest, PeopleSeeTheRoomThatTheyAreIn) {
  run("join ann");
  run("fill -9,1,-9 9,5,9 test:stone");
  run("fill -1,1,-1 1,2,1 air");
  run("fill 0,1,2 0,2,5 air");
  run("fill -5,1,-5 -4,2,-4 air");  // behind the walls
  run("set 1,1,0 test:chest");
  EXPECT_EQ(run("map 2").find("##"), std::string::npos) << "a script gets the surface";
  run.console.notice = [](std::string_view) {};
  run.console.window = {40, 11};
  EXPECT_EQ(run("map"),
            "                 north\n"
            "                ## .##\n"
            "              ## . . .##\n"
            "              ## .@^ch##\n"
            "              ## . . .##\n"
            "                ######\n"
            "You are @ at 0,1,0, looking north.  ## walls  ch chest\n"
            "Ground: . level with you, +2 ' higher by so much, -2 , lower, ^^ vv 10 or more.");
}

// One craft uses two coals and a stone, so 3 and 2 become 1 and 1. Whatever fails must put
// everything back, which the repeated `inv` shows.
TEST_F(ConsoleTest, CraftLaysOutTakesAndClearsUp) {
  run.script("join ann\ngive test:coal 3\ngive test:stone 2");
  EXPECT_EQ(run("craft test:coal,test:coal/-,test:stone"), "test:pick");
  EXPECT_EQ(run("inv"), "main[1]=test:coal\nmain[2]=test:stone\nmain[3]=test:pick");
  EXPECT_EQ(run("craft test:coal/test:stone"), "nothing");
  EXPECT_EQ(run("craft test:coal,test:coal"),
            "error: there is not enough \"test:coal\" in \"main\"; `inv` shows what there is");
  EXPECT_EQ(run("inv"), "main[1]=test:coal\nmain[2]=test:stone\nmain[3]=test:pick");
  // Fills the inventory: 6 coals and 2 stones take a slot each, and 30 picks one each, 32 in all.
  // Crafting would leave 4 coals and 1 stone, so no slot comes free for the pick.
  run.script("give test:stone 1\ngive test:coal 5\ngive test:pick 29");
  EXPECT_EQ(run("craft test:coal,test:coal/-,test:stone"),
            "error: \"main\" has no room for test:pick; `drop` makes some");
  EXPECT_TRUE(run("inv").starts_with("main[1]=test:coal 6\nmain[2]=test:stone 2\n"));
}

TEST_F(ConsoleTest, TextsOnItemsAreReadable) {
  run("join ann");
  // The text is a template with its argument, between control characters. `@1` has to be replaced
  // by `ann` and the characters have to go.
  run(R"(give "test:stone 1 0 {description=\"\\028test\\031Key to @1\\031ann\\029\"}")");
  EXPECT_EQ(run("inv"), "main[1]=test:stone 1 0 {description=\"Key to ann\"}");
}

TEST_F(ConsoleTest, ProtectionHoldsForEverybodyElseUntilItIsLifted) {
  run.script("join bob\ngive test:pick\nprotect -5,-5,-5 5,5,5 ann\nlog");
  EXPECT_EQ(run("dig 1,0,0"), "refused");
  EXPECT_EQ(run("log violates"), "action: bob violates a protection at (1,0,0)");
  // Whoever joined last acts from here on, so it is the owner who digs.
  run.script("join ann\ngive test:pick");
  EXPECT_EQ(run("dig 1,0,0"), "0.5");
  // The newer box, owned by `-`, covers the same nodes and overrules ann's.
  run.script("as bob\nprotect -5,-5,-5 5,5,5 -");
  EXPECT_EQ(run("dig 0,0,1"), "0.5");
  run("look 0 0");
  EXPECT_EQ(run("dig"), "0.5") << "the ground, when there is nothing ahead";
  // The node under bob's feet is the one that went.
  EXPECT_EQ(run("get 0,0,0"), "air 15 0");
}

/// Whatever is typed, the console answers and goes on.
TEST_F(ConsoleTest, AnyLineIsAnswered) {
  run("join ann");
  // A fixed seed, so that a line that fails comes again in the next run.
  Random random(11);
  std::vector<std::string> words{"here",
                                 "$",
                                 "0,1,0",
                                 "1,0,0",
                                 "here+0,-1,0",
                                 "-1",
                                 "0",
                                 "1",
                                 "3",
                                 "1e99",
                                 "nan",
                                 "player",
                                 "node:0,1,0",
                                 "main",
                                 "craft",
                                 "craftpreview",
                                 "test:chest",
                                 "test:coal",
                                 "test:sand",
                                 "group:cracky",
                                 "ann",
                                 "+y",
                                 "#1",
                                 "#player:ann",
                                 "\"a b\"",
                                 "\"",
                                 "\\",
                                 "a=b",
                                 "quit=true",
                                 "-",
                                 "high",
                                 "low",
                                 "hold",
                                 "interact",
                                 "\xff",
                                 "/help",
                                 "test:coal 5 70000 {[\"a\"]=1}"};
  std::vector<std::string> commands;
  for (const auto* const group : console::command_groups())
    for (const auto& command : group->commands)
      if (command.name != "quit" && command.name != "crash" && command.name != "repeat")
        commands.emplace_back(command.name);
  for (int i = 0; i < 1500; ++i) {
    // Both ends of the range can come up, hence the size less one.
    std::string line = commands[size_t(random(0, int64_t(commands.size()) - 1))];
    for (int64_t n = random(0, 6); n > 0; --n) line += ' ' + words[size_t(random(0, int64_t(words.size()) - 1))];
    // Commands such as `restart` may have left nobody to act.
    if (!run.console.player_or_none()) run("join ann");
    run(line);
    // The answers themselves don't matter, errors included; the line is printed for the one that
    // ended the console.
    ASSERT_FALSE(run.console.ended()) << line;
  }
}

}  // namespace
