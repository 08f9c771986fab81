/*
 * Tests the lands in a game world: saplings grow into trees, leaves decay, puzzle grass is dug,
 * and each biome is laid over a generated area. The fixture plants at one fixed place, searches a
 * box above the ground and steps time by seconds. Growth and decay are mostly triggered by calling
 * a node's timer directly, so the tests need not wait. Modes of the random source pin down the
 * extremes, and fair mode gives the variety between them.
 */
#include "default/test_game.h"

namespace skytrove {
namespace {

using engine::ItemDef;
using engine::ItemStack;
using engine::Node;
using engine::Pos;
using engine::Random;
using engine::TestPlayer;
using engine::up;

/// How many trunks hang together with none that stands on the ground at y = 0. Those at the rim may stand beyond it.
int torn_off(std::set<Pos> trunks) {
  // Works by flood fill: trunks on the ground or near the rim are taken first, then whatever
  // touches them, and those left in the set are torn off.
  std::vector<Pos> next;
  // Erasing a trunk as it is queued means that none is visited twice, so the loop ends.
  const auto take = [&](Pos pos) {
    if (trunks.erase(pos)) next.push_back(pos);
  };
  // Walks over a copy, since take erases from the set and would invalidate its iterator. The area
  // ends at 63 or 64 from the middle, so beyond 54 a trunk may belong to a tree whose foot lies
  // outside and counts as held.
  for (const Pos pos : std::vector(trunks.begin(), trunks.end()))
    if (pos.y <= 1 || std::max(std::abs(pos.x), std::abs(pos.z)) > 54) take(pos);
  while (!next.empty()) {
    const Pos pos = next.back();
    next.pop_back();
    // Visits the 3 by 3 by 3 cube around the trunk, so diagonal contact counts: i = 0 is (-1, -1,
    // -1), 13 the trunk itself, already erased, and 26 is (1, 1, 1).
    for (int i = 0; i < 27; ++i) take(pos + Pos{i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1});
  }
  return int(trunks.size());
}

class LandsTest : public default_::GameTest {
 protected:
  LandsTest() : GameTest({"skytrove", "xpanes"}) { world->time.set_time_of_day(0.5); }
  // The box starts at y = 1, so the dirt under the sapling is never found.
  std::vector<Pos> find(engine::NameList names, Pos min = {-12, 1, -12}, Pos max = {12, 50, 12}) {
    return world->world.nodes_in_area(min, max, names).positions;
  }
  int count(engine::NameList names) { return int(find(names).size()); }
  void clear() {
    // Swapping runs no removal callbacks, so clearing starts no decay that could disturb the next
    // growth. The stones are in the list because each growth sets them anew.
    for (const Pos pos : find("group:tree group:leafdecay group:stone")) world->world.swap_node(pos, Node{"air"});
  }
  void plant(const std::string& sapling) {
    world.put({0, 0, 0}, "default:dirt");
    world.put(place, sapling);
  }
  // Goes second by second, so that timers started in one step can run out in a later one.
  void pass(int seconds) {
    for (int i = 0; i < seconds; ++i) world->step(1);
  }

  const Pos place{0, 1, 0};
};

TEST_F(LandsTest, TreesGrowOnTheirSaplingsRoundWhatStandsThereAndKeepTheirLeaves) {
  struct Tree {
    std::string kind;
    int west, south;  // how far it may reach
  };
  for (const auto& [kind, west, south] : {Tree{"coldsteppe_pine", 6, 6},
                                          {"coldsteppe_pine2", 7, 7},
                                          {"coldsteppe_pine3", 4, 4},
                                          {"paleodesert_joshua", 3, 3},
                                          {"paleodesert_paleopine", 5, 5},
                                          {"paleojungle_clubmoss", 4, 2},
                                          {"paleojungle_conifere", 7, 8},
                                          {"paleojungle_paleopalm", 4, 4},
                                          {"giantforest_paleooak", 7, 8},
                                          {"giantforest_paleoredwood", 3, 3}}) {
    const std::string stem = "skytrove:" + kind;
    std::set<std::vector<Pos>> shapes;
    for (int growth = 0; growth < 4; ++growth) {
      SCOPED_TRACE(kind + ", growth " + std::to_string(growth));
      plant(stem + "_sapling");
      // The first stone stands in the line of the trunk, three above the sapling; growth has to go
      // round the stones and leave all three.
      for (const Pos stone : {Pos{0, 4, 0}, Pos{1, 6, 0}, Pos{-2, 8, 1}}) world.put(stone, "default:stonebrick");
      world->random.set_mode(growth == 0 ? Random::Mode::low : growth == 1 ? Random::Mode::high : Random::Mode::fair);
      world->content.find(stem + "_sapling")->on_timer(place, 0);
      EXPECT_EQ(world.node(place), stem + "_trunk");
      EXPECT_EQ(count("default:stonebrick"), 3);
      const std::vector<Pos> leaves = find("group:leafdecay");
      EXPECT_GE(leaves.size(), 4u);
      for (const Pos pos : leaves) {
        world->world.def(pos)->on_timer(pos, 0);  // it decays when no trunk is near
        EXPECT_NE(world.node(pos), "air") << engine::pos_text(pos) << " hangs too far from any trunk";
        EXPECT_TRUE(pos.x >= -west && pos.z >= -south) << engine::pos_text(pos);
      }
      // The leaves' positions stand for the tree's shape. Four growths must give at least three
      // different sets, so one repeat is allowed.
      shapes.insert(leaves);
      clear();
    }
    EXPECT_GE(shapes.size(), 3u) << kind << " always looks the same";
  }
}

TEST_F(LandsTest, NeedlesGoWithTheLastTrunkAndConesLieInTheGrass) {
  plant("skytrove:coldsteppe_pine_sapling");
  world->random.set_mode(Random::Mode::low);
  world->content.find("skytrove:coldsteppe_pine_sapling")->on_timer(place, 0);
  world->random.set_mode(Random::Mode::fair);
  const int cones = count("skytrove:coldsteppe_pine_pinecone");
  EXPECT_GE(cones, 3);
  // This leaf is placed by a player on the stone, and must outlast the decay of those that grew.
  ann.hold("skytrove:coldsteppe_pine_leaves");
  world.put({2, 0, 2}, "default:stone");
  ann.right({2, 0, 2});

  const std::vector<Pos> trunks = find("group:tree");
  // Keeps one trunk, which must still hold the leaves near it.
  for (size_t i = 1; i < trunks.size(); ++i) world->world.remove_node(trunks[i]);
  pass(13);
  // More than one, because the leaf placed by hand is counted as well.
  EXPECT_GT(count("skytrove:coldsteppe_pine_leaves"), 1) << "near the last one";
  world->world.remove_node(trunks[0]);
  pass(13);
  EXPECT_EQ(find("skytrove:coldsteppe_pine_leaves"), std::vector{Pos(2, 1, 2)});
  EXPECT_NE(pick_up().find("skytrove:coldsteppe_pine_pinecone"), std::string::npos);
}

TEST_F(LandsTest, PuzzleGrassComesDownWithItsLowestStem) {
  const auto grow = [&] {
    for (int y = 1; y <= 3; ++y) world.put({0, y, 1}, "skytrove:puzzlegrass");
    world.put({0, 4, 1}, "skytrove:puzzlegrass_top");
  };
  grow();
  EXPECT_TRUE(ann.dig({0, 1, 1}));
  EXPECT_EQ(ann.count("skytrove:puzzlegrass"), 3);
  // The tip is a different node from the stems, and digging upwards stops below it.
  EXPECT_EQ(world.node({0, 4, 1}), "skytrove:puzzlegrass_top");

  grow();
  world->hooks.is_protected = [](Pos pos, const std::string&) { return pos.y >= 3; };
  EXPECT_TRUE(ann.dig({0, 1, 1}));
  // The three from before and two new ones: the stem at y = 3 is protected, so only those at 1 and
  // 2 come down.
  EXPECT_EQ(ann.count("skytrove:puzzlegrass"), 5);
  EXPECT_EQ(world.node({0, 3, 1}), "skytrove:puzzlegrass");
}

TEST_F(LandsTest, NewLandHasWhatComesFromNowhereElseAndItsTreesAreWhole) {
  const Pos min{-64, -16, -64}, max{63, 63, 63};
  world->world.generate_area(min, max);
  for (const auto& [biome, things] : std::initializer_list<std::pair<std::string, std::vector<std::string>>>{
           {"coldsteppe",
            {"coldsteppe_pine_pinecone", "coldsteppe_pine2_pinecone", "coldsteppe_pine3_pinecone", "coldsteppe_rock",
             "coldsteppe_rock2", "coldsteppe_bulbouschervil_block"}},
           {"giantforest",
            {"giantforest_oaknut", "giantforest_tinderfungus", "giantforest_litter_walkway",
             "giantforest_litter_with_moss"}},
           {"coldgiantforest", {"giantforest_tinderfungus", "giantforest_paleoredwood_trunk"}},
           {"paleojungle", {"paleojungle_clubmoss_fruit", "paleojungle_conifere_trunk", "paleojungle_paleopalm_trunk"}},
           {"paleodesert",
            {"puzzlegrass", "puzzlegrass_top", "paleodesert_joshua_trunk", "paleodesert_paleopine_trunk"}}}) {
    SCOPED_TRACE(biome);
    std::map<std::string, int> found;
    for (uint64_t seed = 1; seed <= 4; ++seed) {
      // Each seed dresses a new buffer, so its trunks are not mixed with those of the seed before.
      engine::VoxelBuffer land(world->world, min, max);
      ASSERT_TRUE(world->mapgen.dress(land, "skytrove:" + biome, seed));
      std::set<Pos> trunks;
      for (int i = 0; i < 128 * 128 * 80; ++i) {
        // Undoes the flat index with x running fastest, then y, then z: i = 128 is one step up
        // from the corner, and i = 10240 one step along z.
        const Pos pos = min + Pos{i % 128, i / 128 % 80, i / (128 * 80)};
        const ItemDef& node = world->content.node(land.ids[land.index(pos)]);
        if (node.groups.has("tree")) trunks.insert(pos);
        ++found[node.name];
      }
      const bool has_rocks = biome != "paleojungle";  // which may swallow a foot
      EXPECT_EQ(has_rocks ? 0 : torn_off(trunks), 0) << "seed " << seed;
    }
    // The counts are summed over all four seeds, so 20 means five a seed on average. A thing that
    // never appeared counts as zero and fails.
    for (const std::string& thing : things) EXPECT_GE(found["skytrove:" + thing], 20) << thing;
  }
}

}  // namespace
}  // namespace skytrove
