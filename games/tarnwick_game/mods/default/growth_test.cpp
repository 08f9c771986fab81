/*
 * Checks that nodes grow, spread, decay and come back by the package's rules, on flat stone with
 * the player `ann` as the hand that plants and digs. The tests set up nodes through `world`, let
 * time run with `pass` or `wait`, and then read single nodes or counts back. Light is steered by
 * the time of day, 0.5 for noon and 0 for midnight, so the same setup can be tried in both. Tests
 * that reuse the ground empty it between rounds, since what an earlier round grew would spoil the
 * next.
 */
#include "default/test_game.h"

namespace default_ {
namespace {

using engine::up;

class GrowthTest : public GameTest {
 protected:
  // `stairs` is loaded as well because the last row of the first test puts a stair from it by the
  // water.
  GrowthTest() : GameTest({"default", "stairs"}) {}
  /// The land around the middle as it was made.
  void clear() {
    // One index runs over an 11 by 11 by 8 box: x fastest, then z, then y from -1 to 6. For
    // example, i = 130 gives x = 130 % 11 - 5 = 4, z = 11 % 11 - 5 = -5 and y = 1 - 1 = 0, so
    // stone. Nodes outside the box are left as they are.
    for (int i = 0; i < 11 * 11 * 8; ++i) {
      const Pos pos{i % 11 - 5, i / 121 - 1, i / 11 % 11 - 5};
      const char* const node = pos.y > 0 ? "air" : "default:stone";
      // Only cells that differ are written, so an untouched box costs no node changes.
      if (world.node(pos) != node) world.put(pos, node);
    }
    // Comes last, so that items left lying by the round before, or by the clearing itself, are not
    // found by the next.
    pick_up();
  }
  // Several names may be given, separated by spaces. Only x and z from -8 to 8 and y from 0 to 16
  // are seen; a node at x = 10 is not counted.
  int count(const char* names) {
    return int(world->world.nodes_in_area({-8, 0, -8}, {8, 16, 8}, names).positions.size());
  }
  // Steps one second at a time instead of taking one long step, so timers and rules get their turn
  // in between.
  void pass(int seconds) {
    for (int i = 0; i < seconds; ++i) world->step(1);
  }
};

TEST_F(GrowthTest, TheWorldChangesByItself) {
  struct Put {
    Pos at;
    const char* node;
    uint8_t param2 = 0;
  };
  // One row: the nodes to put, in order, then the cell to look at and what must be there after a
  // minute. `param2` is the expected value at that cell, not the one put.
  struct Case {
    const char* name;
    std::vector<Put> nodes;
    Pos at;
    const char* becomes;
    double time = 0.5;
    int param2 = 0;
  };
  const Put sand{{0, 0, 0}, "default:sand"}, soil{{0, 0, 0}, "default:dirt_with_grass"},
      dirt{{0, 0, 0}, "default:dirt"};
  const Put cactus{{0, 1, 0}, "default:cactus"}, papyrus{{0, 1, 0}, "default:papyrus"},
      roof{{0, 1, 0}, "default:stone"};
  // With no second argument this is river water, which serves the rows for papyrus, lava, grass
  // and cobble alike.
  const auto still = [](Pos at, const char* node = "default:river_water_source") { return Put{at, node}; };
  // Rows come in pairs that bracket a limit. Cactus on sand fills y = 1 to 4 but leaves 5 as air;
  // papyrus grows with water at (3,0,3) but not at (4,0,0). Where nothing should happen, the row
  // expects the air, glass or dirt that was there from the start.
  for (const Case& c : std::initializer_list<Case>{
           {"cactus", {sand, cactus}, {0, 4, 0}, "default:cactus"},
           {"cactus, no higher", {sand, cactus}, {0, 5, 0}, "air"},
           {"cactus at night", {sand, cactus}, {0, 2, 0}, "air", 0},
           {"cactus on its side", {sand, {{0, 1, 0}, "default:cactus", 4}}, {0, 2, 0}, "air"},
           {"cactus beside sand", {{{1, 0, 0}, "default:sand"}, cactus}, {0, 2, 0}, "air"},
           {"cactus under glass", {sand, cactus, {{0, 2, 0}, "default:glass"}}, {0, 2, 0}, "default:glass"},
           {"papyrus", {soil, papyrus, still({3, 0, 3})}, {0, 4, 0}, "default:papyrus"},
           {"papyrus far from water", {soil, papyrus, still({4, 0, 0})}, {0, 2, 0}, "air"},
           {"papyrus on sand", {sand, papyrus, still({3, 0, 0})}, {0, 2, 0}, "air"},
           {"lava beside water", {{{0, 0, 0}, "default:lava_source"}, still({1, 0, 0})}, {0, 0, 0}, "default:obsidian"},
           {"running lava beside ice",
            {{{0, 1, 0}, "default:lava_source"}, {{3, 1, 0}, "default:ice"}},
            {2, 1, 0},
            "default:stone"},
           {"bare dirt", {dirt}, {0, 0, 0}, "default:dirt"},
           {"dirt beside a cover",
            {dirt, {{1, 0, 1}, "default:dirt_with_dry_grass"}, {{0, 1, 0}, "default:grass_1"}},
            {0, 0, 0},
            "default:dirt_with_dry_grass"},
           {"dirt under grass", {dirt, {{0, 1, 0}, "default:grass_1"}}, {0, 0, 0}, "default:dirt_with_grass"},
           {"dirt under dry grass",
            {dirt, {{0, 1, 0}, "default:dry_grass_2"}},
            {0, 0, 0},
            "default:dirt_with_dry_grass"},
           {"dirt under snow", {dirt, {{0, 1, 0}, "default:snow"}}, {0, 0, 0}, "default:dirt_with_snow"},
           {"dirt under grass at night", {dirt, {{0, 1, 0}, "default:grass_1"}}, {0, 0, 0}, "default:dirt", 0},
           {"grass under glass", {soil, {{0, 1, 0}, "default:glass"}}, {0, 0, 0}, "default:dirt_with_grass"},
           {"grass under stone", {soil, roof}, {0, 0, 0}, "default:dirt"},
           {"grass under water", {soil, still({0, 1, 0})}, {0, 0, 0}, "default:dirt"},
           {"savanna under stone",
            {{{0, 0, 0}, "default:dry_dirt_with_dry_grass"}, roof},
            {0, 0, 0},
            "default:dry_dirt"},
           {"cobble by the water", {{{0, 0, 0}, "default:cobble"}, still({1, 0, 0})}, {0, 0, 0}, "default:mossycobble"},
           {"stairs by the water",
            {{{0, 0, 0}, "stairs:stair_cobble", 22}, still({1, 0, 0})},
            {0, 0, 0},
            "stairs:stair_mossycobble",
            0.5,
            22},
       }) {
    SCOPED_TRACE(c.name);
    // The ground has to be restored before the row's nodes are put, or it would wipe them out
    // again.
    clear();
    world->time.set_time_of_day(c.time);
    for (const Put& put : c.nodes) world.put(put.at, put.node, put.param2);
    world->random.set_mode(engine::Random::Mode::low);
    pass(60);
    EXPECT_EQ(world.node(c.at), c.becomes);
    // Most rows expect 0; the stair expects 22, so turning mossy must not lose the way it faces.
    EXPECT_EQ(world->world.get_node(c.at).param2, c.param2);
  }
}

TEST_F(GrowthTest, SaplingsGrowInDueTimeAndOnlyInTheLight) {
  // Plants as a player does, by a click on the soil. The empty hand afterwards shows that the one
  // sapling was used up.
  const auto plant = [&](Pos soil, const char* sapling) {
    world.put(soil, "default:dirt");
    ann->set_pos(soil + engine::Vec3{0, 0.5, -1});
    ann.hold(sapling);
    ann.right(soil);
    EXPECT_EQ(world.node(up(soil)), sapling);
    EXPECT_TRUE(ann->wielded_item().empty());
  };
  // A grid of four by four, four nodes apart: i = 5 gives (-4,0,-4). All of it lies within reach
  // of `count`, while the tree sapling at x = 10 is looked up by its position.
  for (int i = 0; i < 16; ++i) plant({i % 4 * 4 - 8, 0, i / 4 * 4 - 8}, "default:bush_sapling");
  plant({10, 0, 0}, "default:sapling");
  EXPECT_EQ(logged().back(), "ann places node default:sapling at (10,1,0)");
  pass(299);
  EXPECT_EQ(count("default:bush_sapling"), 16);
  pass(600);
  // After 899 seconds the remainder is 0 both for none and for all 16 left, so this asks that some
  // have grown and some have not.
  EXPECT_NE(count("default:bush_sapling") % 16, 0) << "all at once";
  // Brings the total to 1501 seconds. Together with the check at 299, this pins growth between 300
  // and 1500 seconds after planting.
  pass(602);
  EXPECT_EQ(count("default:bush_sapling"), 0);
  EXPECT_EQ(count("default:bush_stem"), 16);
  EXPECT_EQ(world.node({10, 1, 0}), "default:tree");

  clear();
  world->time.set_time_of_day(0);
  plant({0, 0, 0}, "default:sapling");
  world.put({2, 1, 2}, "default:sapling");  // on stone
  // Twice as long as any sapling needed above, so only the dark can have held it back.
  pass(3000);
  EXPECT_EQ(world.node({0, 1, 0}), "default:sapling");
  world->time.set_time_of_day(0.5);
  // 300 seconds of day must be enough for a sapling that is overdue; the one on stone has waited
  // as long and still must not grow.
  pass(300);
  EXPECT_EQ(world.node({0, 1, 0}), "default:tree");
  EXPECT_EQ(world.node({2, 1, 2}), "default:sapling");
}

TEST_F(GrowthTest, SaplingsLeaveRoomForOthers) {
  world.put({0, 0, 0}, "default:dirt");
  Pos garden;
  // The hook reads `garden` by reference, so setting it in the loop moves the single protected
  // node for each row.
  world->hooks.is_protected = [&](Pos pos, const std::string&) { return pos == garden; };
  struct Case {
    Pos garden;
    const char* sapling;
    // An empty text is not the same as none: it means the sapling is refused without a word, as
    // when its own cell is protected.
    const char* said;  // none: it may stand there
  };
  // The sapling would stand at (0,1,0), so a garden at (3,7,-3) is 3 aside and 6 up, still inside
  // the tree's room, and one at x = 4 is outside.
  for (const Case& c : std::initializer_list<Case>{
           {{0, 1, 0}, "default:sapling", ""},
           {{3, 7, -3}, "default:sapling", "Apple Tree Sapling will intersect protection on growth."},
           {{4, 7, -3}, "default:sapling", nullptr},
           {{1, 2, 1}, "default:bush_sapling", "Bush Sapling will intersect protection on growth."},
           {{3, 1, 0}, "default:bush_sapling", nullptr}}) {
    garden = c.garden;
    ann.hold({c.sapling, 2});
    // Throws away what was said before, so that only the answer to this click is compared.
    ann.heard();
    ann.right({0, 0, 0});
    EXPECT_EQ(world.node({0, 1, 0}), c.said ? "air" : c.sapling);
    EXPECT_EQ(ann->wielded_item().count(), c.said ? 2 : 1);
    EXPECT_EQ(engine::strip_escapes(engine::join(ann.heard(), "")), c.said ? c.said : "");
    world->world.remove_node({0, 1, 0});
  }
  // Beside a wall, over nothing, it falls off at once.
  ann.hold("default:sapling");
  world.put({1, 3, 1}, "default:stone");
  ann.right({1, 3, 1}, {0, 0, -1});
  EXPECT_EQ(world.node({1, 3, 0}), "air");
  EXPECT_EQ(pick_up(), "default:sapling");
}

TEST_F(GrowthTest, TreesGrowCellByCellInTheOldLand) {
  const Default& trees = world->packages.get<Default>();
  const Pos foot{0, 1, 0};
  // Counts trunk nodes upwards from the foot and stops at the first other node, so a gap would end
  // the trunk.
  const auto height = [&](const char* trunk) {
    int y = 0;
    while (world.node(up(foot, y)) == trunk) ++y;
    return y;
  };
  // Empties a box wide enough for the trees tried here, snow included, so the next one finds free
  // cells.
  const auto fell = [&] {
    for (const Pos pos :
         world->world.nodes_in_area({-9, 1, -9}, {9, 24, 9}, "group:leaves group:tree default:apple default:snow")
             .positions)
      world->world.swap_node(pos, Node{"air"});
  };
  int apples = 0;
  for (int i = 0; i < 20; ++i) {
    trees.grow_tree(foot, i % 2 == 0);
    EXPECT_TRUE(height("default:tree") == 4 || height("default:tree") == 5);
    EXPECT_TRUE(i % 2 == 0 || count("default:apple") == 0);
    apples += count("default:apple");
    fell();
    trees.grow_jungle_tree(foot);
    EXPECT_TRUE(8 <= height("default:jungletree") && height("default:jungletree") <= 12);
    fell();
    trees.grow_pine_tree(foot, i % 2 == 0);
    const int top = height("default:pine_tree");
    EXPECT_TRUE(10 <= top && top <= 14);
    // With a trunk of 10 from y = 1, the needles are looked for at y = 12 and the snow at y = 13.
    // The cell at y = 11 is not checked.
    EXPECT_EQ(world.node(up(foot, top + 1)), "default:pine_needles");
    EXPECT_EQ(world.node(up(foot, top + 2)), i % 2 == 0 ? "default:snow" : "air");
    fell();
  }
  // Ten of the twenty trees may bear apples, so this asks for more than 3 and fewer than 10 on
  // average.
  EXPECT_GT(apples, 30);
  EXPECT_LT(apples, 100);

  // What stands in the way stays; only its own kind's leaves become trunk.
  world.put(up(foot, 2), "default:leaves");
  world.put(up(foot, 3), "default:jungleleaves");
  world.put({1, 4, 0}, "default:glass");
  trees.grow_tree(foot, false);
  EXPECT_EQ(world.node(up(foot, 2)), "default:tree");
  EXPECT_EQ(world.node(up(foot, 3)), "default:jungleleaves");
  EXPECT_EQ(world.node({1, 4, 0}), "default:glass");
}

TEST_F(GrowthTest, LeavesFallWithTheirTrunk) {
  world.put({0, 0, 0}, "default:dirt");
  world->packages.get<Default>().grow_new_apple_tree({0, 1, 0});
  ASSERT_GT(count("default:leaves"), 20);
  ann.hold("default:leaves");
  // Lands at (1,1,1) and is the one leaf that must outlast the tree, as a player placed it.
  ann.right({1, 0, 1});
  world.put({3, 1, 0}, "default:jungleleaves");
  for (const Pos trunk : world->world.nodes_in_area({-8, 1, -8}, {8, 9, 8}, "default:tree").positions) {
    // Decay timers run for 12 seconds at most, so 13 lets all those started by the trunk removed
    // before run out while another trunk still stands.
    pass(13);
    EXPECT_GT(count("default:leaves"), 10) << "a trunk is still near";
    world->world.remove_node(trunk);
  }
  // The shortest timer is 2 seconds, so nothing may fall yet; the next wait makes it 12.1, past
  // the longest.
  world.wait(1.9);
  EXPECT_GT(count("default:leaves"), 10);
  world.wait(10.2);
  EXPECT_EQ(count("default:leaves"), 1) << "but for what ann hung there";
  EXPECT_EQ(count("default:jungleleaves"), 1);
  EXPECT_EQ(count("default:apple default:apple_mark"), 0);
  EXPECT_EQ(pick_up().find("default:leaves"), std::string::npos);
}

TEST_F(GrowthTest, ApplesAndBerriesComeBack) {
  world.put({1, 3, 1}, "default:leaves");
  world.put({1, 2, 1}, "default:apple");
  world.put({-1, 1, 1}, "default:blueberry_bush_leaves_with_berries");
  ann.hold("default:stick");  // an apple in hand would be eaten
  EXPECT_TRUE(ann.dig({1, 2, 1}));
  EXPECT_EQ(world.node({1, 2, 1}), "default:apple_mark");
  EXPECT_TRUE(ann.dig({-1, 1, 1}));
  EXPECT_EQ(ann.count("default:blueberries"), 1);
  world->time.set_time_of_day(0);
  // Neither may return in the dark; 200 seconds of day are then enough for both.
  pass(1600);
  EXPECT_EQ(count("default:apple default:blueberry_bush_leaves_with_berries"), 0);
  world->time.set_time_of_day(0.5);
  pass(200);
  EXPECT_EQ(count("default:apple default:blueberry_bush_leaves_with_berries"), 2);

  EXPECT_TRUE(ann.dig({1, 2, 1}));
  // With the leaves gone the mark has nothing to bear an apple, so it must give way to air.
  world->world.remove_node({1, 3, 1});
  pass(1500);
  EXPECT_EQ(world.node({1, 2, 1}), "air");
  ann.hold("default:apple 3");
  // Places one of the three apples at (1,1,1); the left click then eats one for 2 health, which
  // leaves one in hand.
  ann.right({1, 0, 1});
  ann->set_hp(10);
  ann.left({1, 0, 1});
  EXPECT_EQ(ann->hp(), 12);
  EXPECT_EQ(ann->wielded_item().to_string(), "default:apple");
  ann.hold("default:stick");
  EXPECT_TRUE(ann.dig({1, 1, 1}));
  EXPECT_EQ(world.node({1, 1, 1}), "air") << "it had been placed by hand";
}

}  // namespace
}  // namespace default_
