// Commands on the whole game, as scripts and as people see them.
#include <gtest/gtest.h>

#include <sstream>

#include "app/console.h"
#include "app/packages.h"
#include "engine/world/database.h"

using namespace engine;

namespace {

/// Things with every kind of field, for `about`.
void add_odd_things(Server& server) {
  // Its constructor fills the properties, so registering a default Lamp below is enough for
  // `about` to have entity fields to tell.
  struct Lamp : Entity {
    Lamp() {
      properties.collisionbox = {-0.2, 0, -0.2, 0.2, 1, 0.2};
      // The expected answer has entity.collisionbox and no selection box: one that equals the
      // collision box goes untold.
      properties.selectionbox = properties.collisionbox;
      properties.textures = {"lamp.png"};
      // Zero is set on purpose here, and `about` has to print entity.face_movement=0 rather than
      // take it for unset.
      properties.face_movement = 0;
    }
  };
  Content& content = server.content;
  // Zeros, false and the empty drop must show up in the answer, as range=0, walkable=false and
  // drop=. The line break in the description has to come out as \n, or one field would take two
  // lines. A plain tile or sound is told as a bare name, one with more to it as a table.
  content.register_node("odd:lamp", {.description = "Lamp\nshines",
                                     .groups = {{"cracky", 0.5}, {"hot", 0}},
                                     .range = 0,
                                     .tiles = {{"a.png"}, {"b.png", true}},
                                     .place_param2 = 0,
                                     .light_source = 14,
                                     .walkable = false,
                                     .selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 0, 0.5}),
                                     .drop = "",
                                     .sounds = {.dig = Sound{"tick"}, .place = Sound{"tock", 0.5}}});
  // Only rating 2 has a time, so the answer must name the index, [2]=1.5; a list that starts at 1
  // is told without indexes.
  content.register_tool("odd:tool", {.tool_capabilities = ToolCapabilities{
                                         .dig_groups = {{"hot", {.times = {{2, 1.5}}}}}, .punch_attack_uses = 0}});
  // The entity shares its name with the node, so one answer of `about` has to hold the fields of
  // both.
  content.register_entity("odd:lamp", Lamp());
  content.register_entity("odd:ghost", Entity());
  content.register_alias("odd:light", "odd:lamp");
  // Registered before the shapeless recipe, yet expected after it in the answer.
  server.hooks.register_craft(cooking("odd:lamp 2", "odd:tool", 2.5));
  // The comma joins two groups that one ingredient must have; the space parts it from the next
  // ingredient.
  CraftDef filled = shapeless("odd:lamp", "group:dye,color_red odd:tool");
  filled.replacements = {{"odd:tool", "odd:tool"}};
  server.hooks.register_craft(filled);
  // Extra facts for a name; the empty table adds none. The floats check rounding: 0.3f widened to
  // double is about 0.30000001, but the answer must say 0.3.
  content.about.push_back([](std::string_view name) {
    return name == "odd:lamp" ? Table{{"heat", 0.3f}, {"feeds", false}, {"entity.glow", 3}, {"list", Table{{1, 0.1f}}}}
                              : Table();
  });
}

// Gives a test its own console on a small flat world, with ann joined and acting. Tests type
// commands through run or play and compare the answers; after sit_down the same commands are
// answered as for a person.
class PlayTest : public testing::Test {
 protected:
  PlayTest()
      : console(
            [this] {
              // `auto` makes a copy, so the odd package is added for these tests alone and the
              // program's own list stays as it is.
              auto packages = all_packages();
              // It needs dye because its shapeless recipe asks for a group:dye item.
              packages.push_back({.name = "odd", .init = add_odd_things, .needs = "dye"});
              // The fixed seed, flat ground and scripted clock make positions and times
              // repeatable, which the word-for-word comparisons below rely on. A server made from
              // these options gets the same `memory`.
              return ServerOptions{.memory = memory,
                                   .seed = 0,
                                   .generator = "flat",
                                   .packages = packages,
                                   .settings = {{"active_block_range", "2"}, {"loaded_block_range", "3"}},
                                   .clock = scripted_clock(),
                                   .source_folder = source_folder()};
            },
            out) {
    run("join ann");
    // Answers such as `air 15 0` are compared whole, light included, so the time of day must not
    // move on during a test.
    run("time hold 0.5");
  }
  /// A command's answer.
  std::string run(const std::string& line) {
    console.run(line);
    // Takes what was written and leaves a new stream behind, so the next answer starts empty.
    std::string text = std::exchange(out, std::ostringstream()).str();
    // Drops the line break at the end. A silent command leaves the text empty, and pop_back on an
    // empty string is undefined.
    if (!text.empty()) text.pop_back();
    return text;
  }
  /// That of the last of several, one a line.
  std::string play(const std::string& lines) {
    std::istringstream in(lines);
    std::string answer;
    // Answers before the last are dropped, so an error in the setup shows only through what
    // follows. Empty text runs nothing and answers "", which the first ways in
    // WalkingGoesAsAPersonWould use.
    for (std::string line; std::getline(in, line);) answer = run(line);
    return answer;
  }
  /// From now on a person reads along.
  void sit_down() {
    // Setting this callback is what switches the console from script to person; what it hears is
    // kept line by line in `notices`.
    console.notice = [this](std::string_view text) { notices += std::string(text) + '\n'; };
  }
  // Members are made in the order they stand in and destroyed in reverse: `memory` and `out` must
  // come before `console`, which uses both.
  std::shared_ptr<Database> memory = memory_database();
  std::ostringstream out;
  std::string notices;
  console::Console console;
};

TEST_F(PlayTest, AboutTellsWhatIsNotAsUsual) {
  // In a recipe / parts the rows and - is an empty cell, the same writing that `craft` reads.
  EXPECT_EQ(run("about boats:boat"), R"(name=boats:boat
kind=craft
description=Boat
inventory_image=boats_inventory.png
wield_image=boats_wield.png
wield_scale={x=2,y=2,z=1}
groups={flammable=2}
liquids_pointable=true
recipe=shaped group:wood,-,group:wood/group:wood,group:wood,group:wood makes 1
entity.physical=true
entity.collisionbox={-0.5,-0.35,-0.5,0.5,0.3,0.5}
entity.visual=mesh
entity.mesh=boats_boat.obj
entity.textures={"default_wood.png"})");
  // Asked by its alias, the answer still begins with the real name.
  EXPECT_EQ(run("about odd:light"), R"(name=odd:lamp
kind=node
description=Lamp\nshines
groups={cracky=0.5,hot=0}
range=0
tiles={"a.png",{backface_culling=true,name="b.png"}}
place_param2=0
light_source=14
walkable=false
selection_box={fixed={{-0.5,-0.5,-0.5,0.5,0,0.5}},type="fixed"}
drop=
sounds={dig="tick",place={gain=0.5,name="tock"}}
recipe=shapeless group:dye,color_red,odd:tool makes 1 returns odd:tool
recipe=cooking odd:tool makes 2 in 2.5 s
entity.collisionbox={-0.2,0,-0.2,0.2,1,0.2}
entity.textures={"lamp.png"}
entity.face_movement=0
entity.glow=3
feeds=false
heat=0.3
list={0.1})");
  EXPECT_EQ(run("about odd:tool"),
            "name=odd:tool\nkind=tool\ntool_capabilities={dig_groups={hot={times={[2]=1.5}}},punch_attack_uses=0}");
  EXPECT_EQ(run("about odd:ghost"), "") << "an entity with nothing unusual";
  // A pattern lists names in alphabetical order; the alias odd:light is not among them.
  EXPECT_EQ(run("about odd:*"), "odd:ghost\nodd:lamp\nodd:tool");
  EXPECT_EQ(run("about odd:lmap"), "error: nothing is registered as \"odd:lmap\"; perhaps odd:lamp");
  EXPECT_NE(run("about farming:soil").find("soil={base=\"default:dirt\""), std::string::npos);
  const std::string cow = run("about faunel:cow");
  // The line breaks at the end matter: without one, max_health=20 would also be found in
  // max_health=200.
  for (const char* const fact :
       {"entity.max_health=20\n", "entity.damage=0\n", "\"farming:wheat\"", "spawn.biomes={\"",
        "entity.drops={{chance=1,max=3,min=1,name=\"faunel:beef_raw\"}", "spawn.max_group=4\n"})
    EXPECT_NE(cow.find(fact), std::string::npos) << fact << cow;
  EXPECT_NE(run("about wyrmhold:ice_dragon").find("name=\"wyrmhold:dragon_bone\""), std::string::npos);
}

TEST_F(PlayTest, ARecipeCanBeTypedAsAboutTellsIt) {
  // The comma stands inside one cell here: a single rose that is in both groups makes 4 dyes.
  EXPECT_EQ(play("give flowers:rose\ncraft group:flower,color_red"), "dye:red 4");
  // Uses the dye from the line before. The first comma joins two groups, the second parts two
  // cells, because group:wool has a colon of its own.
  EXPECT_EQ(play("give wool:white\ncraft group:dye,color_red,group:wool"), "wool:red");
}

TEST_F(PlayTest, WalkingGoesAsAPersonWould) {
  // `land` holds the commands that shape the plain before the walk, `to` what is typed after
  // `walk`, and `answer` the whole reply: where the walk ended and, if it stopped short, why.
  const struct {
    const char *what, *land, *to, *answer;
  } kWays[] = {
      {"to the middle of a cell", "", "3.2,1,-4", "at 3,1,-4"},
      {"so many nodes", "", "3 west", "at -3,1,0"},
      {"to the ground below", "", "4,9,0", "at 4,1,0"},
      {"through a gap", "fill 2,1,-6 2,3,6 default:stone\nfill 2,1,4 2,2,4 air", "5,1,0", "at 5,1,0"},
      {"up and down steps",
       "fill 2,1,-9 9,1,9 default:stone\nfill 4,2,-9 6,2,9 stairs:slab_stone\nfill 5,2,-9 5,2,9 "
       "default:stone",
       "5,3,0", "at 5,3,0"},
      {"no higher than a jump", "fill 3,1,-9 9,2,9 default:stone", "5,3,0",
       "at 2,1,0; default:stone at 3,1,0 is in the way"},
      {"up a ladder", "fill 3,1,-9 9,5,9 default:stone\nfill 2,1,0 2,5,0 default:ladder_wood 2", "5,6,0", "at 5,6,0"},
      {"beside a trunk", "fill 4,1,0 4,6,0 default:tree", "4,2,0", "at 3,1,0; default:tree at 4,1,0 is in the way"},
      {"through water where there is no other way", "fill 3,-3,-40 8,0,40 default:water_source", "12,1,0", "at 12,1,0"},
      {"around lava", "fill 3,0,-4 8,0,40 default:lava_source", "12,1,0", "at 12,1,0"},
      {"not into a pit", "fill 3,-9,-9 20,0,9 air\nfill 11,-9,0 11,0,0 default:stone", "11,1,0",
       "at 2,1,0; there is no way on foot"},
      {"not through a closed door",
       "fill 2,1,-3 9,3,3 default:stone\nfill 3,1,-2 8,2,2 air\nset 2,1,0 doors:door_wood_a 1\nset 2,2,0 air", "5,1,0",
       "at 1,1,0; doors:door_wood_a at 2,1,0 is in the way"},
      {"through an open one",
       "fill 2,1,-3 9,3,3 default:stone\nfill 3,1,-2 8,2,2 air\nset 2,1,0 doors:door_wood_c 2\nset 2,2,0 air", "5,1,0",
       "at 5,1,0"},
  };
  for (const auto& way : kWays) {
    // The fills reach beyond what any `land` changes, at most 40 to the side and 9 down, so
    // nothing is left over from the way before. Height 0.5 is the top of the stone cell at y 0, so
    // the feet stand in cell 0,1,0.
    play("fill -9,1,-41 41,9,41 air\nfill -9,-9,-41 41,0,41 default:stone\ngo 0,0.5,0");
    play(way.land);
    EXPECT_EQ(run(std::string("walk ") + way.to), way.answer) << way.what;
    // Full health shows that the way led through nothing that hurts, such as the lava or a deep
    // fall.
    EXPECT_EQ(run("player hp"), "20") << way.what;
  }
}

TEST_F(PlayTest, WhoCannotWalkIsTold) {
  // `$` stands for the cart just spawned; the right click seats ann in it.
  play("spawn carts:cart 1,1,0\nright $");
  EXPECT_NE(run("walk 5,1,0").find("error: you sit in #"), std::string::npos);
  // Joining makes bob the one who acts, so ann's seat in the cart plays no part here.
  EXPECT_NE(play("join bob\nhp 0\nwalk 5,1,0").find("`submit respawn=true`"), std::string::npos);
  // Health can't be given to the dead: `hp` answers with the hint and leaves it unset.
  EXPECT_NE(run("hp 20").find("`submit respawn=true`"), std::string::npos);
}

TEST_F(PlayTest, AfterASearchWithoutAHitTheMarkStandsForNothing) {
  // `time` finds nothing and marks nothing, so `$` still stands for the stone.
  EXPECT_EQ(play("find default:stone 0,0,0 0,0,0\ntime\nget $"), "default:stone 0 0");
  EXPECT_NE(play("find default:chest 0,0,0 0,0,0\nget $").find("error: "), std::string::npos);
  // Distances count from the feet at 0,0.5,0: the tree straight above is 4 - 0.5 = 3.5 away, the
  // other the root of 16 + 9 + 0.25, about 5.02, told as 5.
  EXPECT_EQ(play("set 4,1,3 default:tree\nset 0,4,0 default:tree\nnearest group:tree"),
            "0,4,0 default:tree 3.5\n4,1,3 default:tree 5");
  EXPECT_EQ(run("get $"), "default:tree 0 0");
}

TEST_F(PlayTest, ProtectionOutlastsARestart) {
  // The second `protect`, with - for the name, lifts the protection of a part inside bob's area.
  // After the restart ann has to join again before she can act.
  play("protect 0,0,0 9,0,9 bob\nprotect 2,0,2 3,0,3 -\nrestart\njoin ann\ngive default:pick_diamond");
  // 1,0,0 lies in bob's area but outside the lifted part from 2,0,2 to 3,0,3, where the next line
  // digs.
  EXPECT_EQ(run("dig 1,0,0"), "refused");
  EXPECT_NE(run("dig 2,0,2"), "refused");
}

TEST_F(PlayTest, AnItemAtOnesFeetHidesNoGround) {
  // The pick is in slot 1 and the dirt in slot 2. Dropped while looking straight down, the dirt
  // lies in the line of sight after the wait, and `dig` without a place must reach the ground
  // behind it.
  play("give default:pick_diamond\ngive default:dirt\nhold 2\nlook 0 -90\ndrop\nwait 2\nhold 1");
  EXPECT_NE(run("dig"), "refused");
  EXPECT_EQ(run("get 0,0,0"), "air 15 0");
}

TEST_F(PlayTest, PeopleMayBeBrief) {
  // Scripts must write full names, so short ones are errors as long as nobody reads along.
  for (const char* const line : {"set 1,1,0 torch", "give torch", "hold torch", "about torch", "nearest torch"})
    EXPECT_TRUE(run(line).starts_with("error: ")) << line << " in a script";
  sit_down();
  // The order matters, as lines build on earlier ones. One tree makes 4 wood in slot 2, the sticks
  // use up one of them, and so the move to slot 9 finds 3.
  const std::pair<const char*, const char*> kLines[] = {
      {"here", "0,1,0"},
      {"look south", ""},
      {"look", "You look south, at nothing"},
      {"get here-1,1,0", "air 15 0"},
      {"give torch 3", "You get default:torch 3."},
      {"give tree", "You get default:tree."},
      {"hold torch", "You hold default:torch 3."},
      {"right 0,0,2 +y", "default:torch stands at 0,1,2 now."},
      {"craft tree", "default:wood 4"},
      {"craft wood", "default:stick 4"},
      {"move player main 2 player main 9", "main 9 holds default:wood 3 now."},
      {"set 2,1,0 door_wood_a", ""},
      {"right 2,1,0", "doors:door_wood_a at 2,1,0 is doors:door_wood_c now."},
      {"right 0,0,1 +y", "default:torch stands at 0,1,1 now."},
      {"hold 20", "Your hand is empty."},
      {"right 0,0,-1 +y", "Nothing happens."},
      {"give makarov", "You get gunvale:makarov."},
      {"hold makarov", "You hold gunvale:makarov."},
      {"right", "Nothing happens."},
      {"give 9mm 20", "You get gunvale:9mm 20."},
      {"right", "gunvale:makarov_r shows 8 now."},
      {"hold gunvale:makarov_r", "You hold gunvale:makarov_r, shows 8."},
      {"give apple", "You get default:apple."},
      {"hold apple", "You hold default:apple."},
      {"left", "You use up default:apple."},
      {"give boats:boat", "You get boats:boat."},
      {"hold boats:boat", "You hold boats:boat."},
      {"set 0,0,-2 water_source", ""},
      {"right 0,0,-2", "#3 boats:boat is there now."},
      {"go 0,-3,0", "You are inside of default:stone; `dig` gets you out."},
      {"giv torch", "error: there is no command \"giv\"; `help` lists them; perhaps give"},
      {"give tirch", "error: there is no item \"tirch\"; perhaps default:torch"},
      {"about boats", "error: nothing is registered as \"boats\"; perhaps boats:boat"},
  };
  for (const auto& [line, answer] : kLines) EXPECT_EQ(run(line), answer) << line;
}

TEST_F(PlayTest, PeopleSeeWhatAFormNoLongerShows) {
  sit_down();
  const std::string icons = "  [trash: Clear inventory]  [sort: Sort inventory]  [settings: Settings]  [home: Go home]";
  // The same button is pressed twice; the answer compared is that of the second press, just the
  // row of icons.
  EXPECT_EQ(play("give dirt\ngive cobble\nsubmit settings=true\nsubmit settings=true"), icons);
  // Sorting neither adds nor removes an item, so the change can only be told as a new order. It
  // takes two kinds of items to see one.
  EXPECT_EQ(run("submit sort=true"), "Your things are in another order now.");
}

TEST_F(PlayTest, PeopleDigThroughLeavesButNotThroughChests) {
  play("go 0,0.5,0\nset 0,2,2 default:tree\nset 0,2,1 default:leaves");
  // The leaves stand between the eyes and the trunk. A script gets an error, where a person has
  // them dug along the way.
  EXPECT_NE(run("dig 0,2,2").find("error: 0,2,1 default:leaves stands in between"), std::string::npos);
  sit_down();
  EXPECT_TRUE(run("dig 0,2,2").starts_with("You get default:tree, after ")) << notices;
  EXPECT_EQ(run("get 0,2,1"), "air 15 0");
  play("set 0,2,2 default:tree\nset 0,2,1 default:chest");
  EXPECT_NE(run("dig 0,2,2").find("error: 0,2,1 default:chest stands in between"), std::string::npos);
  // Compares the 13 letters of the name only, leaving out the light and the turn of the chest that
  // follow.
  EXPECT_EQ(run("get 0,2,1").substr(0, 13), "default:chest");
}

TEST_F(PlayTest, WhoDigsWithAnAppleInHandHearsThatItIsEaten) {
  play("go 0,0.5,0\nset 0,2,2 default:tree\ngive default:apple");
  sit_down();
  EXPECT_EQ(run("dig 0,2,2"), "refused");
  // The first try ate the only apple, so the same command below works with an empty hand.
  EXPECT_NE(notices.find("default:apple is used that way; hold something else to dig"), std::string::npos) << notices;
  EXPECT_TRUE(run("dig 0,2,2").starts_with("You get default:tree, after ")) << notices;
}

TEST_F(PlayTest, PeopleHearOnceALifeThatAnAnimalComesForThem) {
  sit_down();
  run("spawn beastmere:moose 2,1,9");
  // In the first life the moose starts at z 9, to the north. After the respawn it may be on any
  // side, so the empty text accepts whatever direction is named.
  for (const char* const from : {"north", ""}) {
    for (int seconds = 0; seconds < 15; ++seconds) run("wait 1");
    const size_t warning = notices.find("beastmere:moose comes for you from the " + std::string(from));
    // ASSERT ends the test here, because the lines below use `warning` as a position in the text.
    ASSERT_NE(warning, std::string::npos) << notices;
    // The warning has to come before the first hit; without a hit find gives npos, which is larger
    // than any position.
    EXPECT_LT(warning, notices.find("hits you")) << notices;
    // The name has 15 letters, so starting 20 further on skips the warning already found and looks
    // for a second one.
    EXPECT_EQ(notices.find(" comes for you", warning + 20), std::string::npos) << notices;
    run("submit respawn=true");
    // Without this the second round would find the warning of the first life.
    notices.clear();
  }
}

}  // namespace
