/*
 * Plays through placing, digging, washing away and burning in a small test world, with the player
 * `ann` clicking on nodes as a client would. A test sets up nodes with `world.put`, gives her an
 * item, clicks or digs, and compares node, param2, wielded stack, chat or sounds. The tests work
 * around the same two cells, so loops clear up what a round leaves behind. Hooks, random mode and
 * sneak are changed in place and stay as set until a test changes them again.
 */
#include "default/test_game.h"

namespace default_ {
namespace {

using engine::down;
using engine::up;

// `kCell` is {1, 1, 1}, the cell into which a click on the top of `kFloor` places.
const Pos kFloor{1, 0, 1}, kCell = up(kFloor);

class PlacingTest : public GameTest {
 protected:
  // Name and param2 in one text, such as "default:torch_wall 4", so that a single comparison
  // checks both the kind of node and its direction.
  std::string look(Pos pos) { return world.node(pos) + " " + std::to_string(world->world.get_node(pos).param2); }
};

TEST_F(PlacingTest, NodesTakeTheFormOfTheirPlace) {
  // A single stone off the ground gives a ceiling below it and walls at its sides. The cells tried
  // there are {1, 3, 3}, {1, 4, 2} and {0, 4, 3}.
  world.put({1, 4, 3}, "default:stone");
  struct Case {
    const char* item;
    Pos under, face;
    const char* becomes;
    bool sneak = false;
  };
  // Offsets from the clicked node to the cell in front of the clicked face; `under + face` is
  // where the new node is expected.
  const Pos wall{1, 4, 3}, top{0, 1, 0}, bottom{0, -1, 0}, side{0, 0, -1}, left{-1, 0, 0};
  for (const Case& c :
       std::initializer_list<Case>{{"default:torch", kFloor, top, "default:torch 1"},
                                   {"default:torch", wall, bottom, "default:torch_ceiling 0"},
                                   {"default:torch", wall, side, "default:torch_wall 4"},
                                   {"default:torch", wall, left, "default:torch_wall 2"},
                                   {"default:tree", kFloor, top, "default:tree 0"},
                                   {"default:tree", wall, side, "default:tree 4"},
                                   {"default:tree", wall, side, "default:tree 0", true},
                                   {"default:cactus", kFloor, top, "default:cactus 4", true},
                                   {"default:tree", wall, bottom, "default:tree 20"},
                                   {"default:wood", kFloor, top, "default:wood 0"},
                                   {"default:leaves", kFloor, top, "default:leaves 1"},
                                   {"default:sign_wall_wood", wall, side, "default:sign_wall_wood 4"}}) {
    SCOPED_TRACE(c.item + std::string(" at ") + engine::pos_text(c.face));
    ann->held.sneak = c.sneak;
    // A fixed yaw keeps a param2 that depends on the player's view the same from run to run.
    ann->look_yaw = 0;
    ann.hold({c.item, 2});
    ann.right(c.under, c.face);
    const Pos cell = c.under + c.face;
    EXPECT_EQ(look(cell), c.becomes);
    // Two were held and one was placed. The one left is written without a count, so the text
    // equals the item's name; it's still the plain torch even where a wall or ceiling form was
    // placed.
    EXPECT_EQ(ann->wielded_item().to_string(), c.item);
    ann.hold({});
    ann->held.sneak = false;
    // Whichever of the three forms stands there, digging it must give back the plain torch. The
    // hand was emptied above, so what it holds now came from the dig.
    if (std::string(c.item) == "default:torch") {
      EXPECT_TRUE(ann.dig(cell));
      EXPECT_EQ(ann->wielded_item().to_string(), "default:torch");
    }
    // The next case may use the same cell and must find it empty.
    world->world.remove_node(cell);
  }

  // A clicked chest opens, and nothing is placed; with sneak held it's the other way round.
  world.put(kCell, "default:chest");
  // These four items are placed in different ways, and in each of them the click has to go to the
  // chest first. Closing the form at the end of a round lets the next one start with a chest that
  // nobody has open.
  for (const char* item : {"default:torch", "default:sapling", "default:tree", "default:grass_1"}) {
    ann.hold({item, 2});
    ann.right(kCell);
    EXPECT_EQ(world.node(kCell), "default:chest_open");
    EXPECT_EQ(world.node(up(kCell)), "air");
    EXPECT_EQ(ann->wielded_item().count(), 2);
    world.wait(0.2);
    ann.clients().close(*ann);
    world.wait(0.2);
  }
  ann->held.sneak = true;
  ann.hold("default:torch");
  ann.right(kCell);
  EXPECT_EQ(world.node(up(kCell)), "default:torch");
}

// If the heights are equally likely, one of the five stays out of 60 placings with a chance of
// 0.8^60, about 1.5 in a million, so the check for five names practically can't fail by chance.
// The count goes from 99 to 39, and a refused placing must leave it there.
TEST_F(PlacingTest, GrassComesInAllHeights) {
  std::set<std::string> heights;
  ann.hold({"default:grass_1", 99});
  for (int i = 0; i < 60; ++i) {
    ann.right(kFloor);
    heights.insert(world.node(kCell));
    world->world.remove_node(kCell);
  }
  EXPECT_EQ(heights.size(), 5u);
  EXPECT_EQ(ann->wielded_item().to_string(), "default:grass_1 39");
  world->hooks.is_protected = [](Pos, const std::string&) { return true; };
  ann.right(kFloor);
  EXPECT_EQ(ann->wielded_item().to_string(), "default:grass_1 39");
}

TEST_F(PlacingTest, WhatLivesInTheSea) {
  // Rebuilds the column above the floor up to y = 6, so nothing remains of the case before. With
  // `deep` 3, cells 1 to 3 hold water and 4 to 6 air.
  const auto sea = [&](const char* floor, const char* water, int deep) {
    world.put(kFloor, floor);
    for (int y = 1; y <= 6; ++y) world.put(up(kFloor, y), y <= deep ? water : "air");
  };
  struct Case {
    const char *item, *floor, *water;
    int deep;
    const char* becomes;
  };
  // What is planted replaces the floor node itself. Kelp needs sand under four cells of water,
  // fresh or salt: four are enough, three are refused. Coral needs a coral skeleton and salt
  // water.
  for (const Case& c : std::initializer_list<Case>{
           {"default:sand_with_kelp", "default:sand", "default:water_source", 4, "default:sand_with_kelp 64"},
           {"default:sand_with_kelp", "default:sand", "default:river_water_source", 4, "default:sand_with_kelp 64"},
           {"default:sand_with_kelp", "default:sand", "default:water_source", 3, "default:sand 0"},
           {"default:sand_with_kelp", "default:desert_sand", "default:water_source", 4, "default:desert_sand 0"},
           {"default:coral_pink", "default:coral_skeleton", "default:water_source", 1, "default:coral_pink 0"},
           {"default:coral_pink", "default:coral_skeleton", "default:river_water_source", 1,
            "default:coral_skeleton 0"},
           {"default:coral_pink", "default:sand", "default:water_source", 1, "default:sand 0"}}) {
    SCOPED_TRACE(std::string(c.item) + " on " + c.floor + " under " + std::to_string(c.deep) + " " + c.water);
    sea(c.floor, c.water, c.deep);
    // Low mode takes the chance out of the kelp's param2, which can then be compared with exactly
    // 64.
    world->random.set_mode(engine::Random::Mode::low);
    ann.hold({c.item, 2});
    ann.right(kFloor);
    EXPECT_EQ(look(kFloor), c.becomes);
    // A refused case expects the old floor, whose text doesn't begin with the item's name:
    // "default:sand 0" against "default:sand_with_kelp".
    const bool placed = std::string(c.becomes).starts_with(c.item);
    EXPECT_EQ(ann->wielded_item().count(), placed ? 1 : 2);
    if (!placed) continue;
    ann.hold({});
    EXPECT_TRUE(ann.dig(kFloor));
    EXPECT_EQ(world.node(kFloor), c.floor);
    EXPECT_EQ(ann->wielded_item().to_string(), c.item);
  }
  sea("default:sand", "default:water_source", 4);
  // Protects just the topmost of the four water cells. The refusal shows that the cells into which
  // the kelp reaches are checked too, not merely the clicked floor.
  world->hooks.is_protected = [](Pos pos, const std::string&) { return pos == up(kFloor, 4); };
  ann.hold("default:sand_with_kelp");
  ann.right(kFloor);
  EXPECT_EQ(ann.heard(), std::vector<std::string>{"Node is protected"});
  EXPECT_EQ(world.node(kFloor), "default:sand");
}

TEST_F(PlacingTest, WhatStandsOnOthersGoesWithThem) {
  // Digging the lowest of three stems must bring down the two above it, and all three end up in
  // the hand.
  for (int y = 1; y <= 3; ++y) world.put(up(kFloor, y), "default:papyrus");
  ann.hold({});
  EXPECT_TRUE(ann.dig(kCell));
  EXPECT_EQ(ann->wielded_item().to_string(), "default:papyrus 3");

  world.put(kFloor, "default:dirt_with_grass");
  // Snow laid on grass changes the ground below it as well. It can be built over, so the torch
  // that follows takes its cell.
  ann.hold("default:snow");
  ann.right(kFloor);
  EXPECT_EQ(world.node(kFloor), "default:dirt_with_snow");
  ann.hold("default:torch");
  ann.right(kFloor);
  EXPECT_EQ(world.node(kCell), "default:torch") << "in the snow's place";

  // Washed away: water hisses, lava doesn't.
  for (const char* liquid : {"default:water_source", "default:lava_source"}) {
    world.put(kCell, "default:torch", 1);
    // Reading the sounds also empties the list, so the count further down covers the washing away
    // alone.
    sounds();
    world.put(kCell + Pos{1, 0, 0}, liquid);
    world.wait(4);
    EXPECT_EQ(pick_up(), "default:torch");
    EXPECT_EQ(sounds().size(), liquid == std::string("default:water_source") ? 1u : 0u);
    world->world.remove_node(kCell + Pos{1, 0, 0});
    // Gives the liquid time to drain before the next one is tried in the same place.
    world.wait(4);
  }
}

TEST_F(PlacingTest, OldWorldsAreBroughtUpToDate) {
  // Runs one load modifier by its name, straight on `kCell`, without unloading and loading the
  // map. A name that isn't registered fails the test.
  const auto upgrade = [&](const char* name) {
    for (const engine::LoadModifier& modifier : world->content.load_modifiers())
      if (modifier.name == name) return modifier.action(kCell, world->world.get_node(kCell), 0);
    ADD_FAILURE() << "no " << name;
  };
  // The old torch was one node whose param2 held its direction: 0 becomes the ceiling form, 1
  // stays on the floor and 5 goes to the wall form, which keeps the value.
  for (const auto& [param2, becomes] :
       {std::pair(0, "default:torch_ceiling 0"), {1, "default:torch 1"}, {5, "default:torch_wall 5"}}) {
    world.put(kCell, "default:torch", uint8_t(param2));
    upgrade("default:3dtorch");
    EXPECT_EQ(look(kCell), becomes);
  }
  world.put(kCell, "default:chest");
  meta(kCell).set("form", "size[8,9]");
  auto& inventory = meta(kCell).inventory();
  // An old chest kept its things in a list called "default:chest". With "main" emptied, the 32
  // slots and the diamonds in the third can come only from the modifier.
  inventory.set_size("main", 0);
  inventory.set_list("default:chest", {"default:dirt", "", "default:diamond 3"});
  upgrade("default:upgrade_chest_v2");
  EXPECT_EQ(inventory.size("main"), 32);
  EXPECT_EQ(inventory.get_stack("main", 3).to_string(), "default:diamond 3");
  EXPECT_FALSE(inventory.has_list("default:chest") || meta(kCell).has("form"));

  world.put(kCell, "default:sapling");
  // Stopped first, so that a timer which runs afterwards was started by the modifier.
  world->world.timer(kCell).stop();
  upgrade("default:convert_saplings_to_node_timer");
  EXPECT_TRUE(world->world.timer(kCell).is_running());
}

TEST_F(PlacingTest, FlammableThingsBurnInLava) {
  // Nine stones fill a 3 by 3 square around `kCell`; lava then replaces the middle one and is held
  // in by the other eight.
  for (int i = 0; i < 9; ++i) world.put({i % 3, 1, i / 3}, "default:stone");
  world.put(kCell, "default:lava_source");
  const auto drop = [&](const char* item) { world->objects.add_item(kCell, ItemStack(item)); };
  drop("default:stick 5");
  drop("default:iron_lump");
  // After ten seconds both items still lie there; just after that the sticks go up with one smoke
  // sound, and the iron lump stays. Picking the lump up leaves the later sticks as the sole item
  // to count.
  world.wait(10);
  EXPECT_EQ(world->objects.entities(engine::DROPPED_ITEM).size(), 2u);
  sounds();
  world.wait(0.2);
  EXPECT_EQ(sounds(), std::vector<std::string>{"default_item_smoke"});
  EXPECT_EQ(pick_up(), "default:iron_lump");
  drop("default:stick 5");
  // The dropped sticks outlast the restart, and their time runs from there: present after 9
  // seconds, gone after 10.3.
  world.restart();
  world.join("ann");
  world.wait(9);
  EXPECT_EQ(world->objects.entities(engine::DROPPED_ITEM).size(), 1u);
  world.wait(1.3);
  EXPECT_EQ(world->objects.entities(engine::DROPPED_ITEM).size(), 0u);
}

}  // namespace
}  // namespace default_
