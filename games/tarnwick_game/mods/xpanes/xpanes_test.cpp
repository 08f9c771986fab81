/*
 * Builds panes and walls in a small test world and checks the shapes they take beside their
 * neighbours. A player places and digs them by clicks as in play, and look_at turns the node that
 * results into a short text to compare. The first test sets up the neighbours before the pane
 * comes, the second lets panes change one another, and the third casts rays at a wall to find its
 * arms. The world loads three packages, and whatever these need.
 */
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class PanesTest : public testing::Test {
 protected:
  // Cuts the package name off and adds param2, so "xpanes:pane_flat" turned by 2 reads "pane_flat
  // 2". A name without a colon stays whole, because npos + 1 is 0: air reads "air 0".
  std::string look_at(Pos pos) {
    const Node node = world->world.get_node(pos);
    return fmt::format("{} {}", node.name.substr(node.name.find(':') + 1), node.param2);
  }
  TestWorld world{{.packages = all_packages(), .only = {"xpanes", "walls", "doors"}}};
  TestPlayer ann = world.join();
  const Pos pos{2, 1, 0};
};

TEST_F(PanesTest, PanesJoinWhatStandsBeside) {
  struct Case {
    std::string_view north, east, south, west;  // +z +x -z -x; "" = nothing
    std::string_view becomes;                   // looking along +x, it would face the builder with 1
  };
  // One joined side turns a flat pane towards it: north 1, east 2, west 0. Two opposite sides give
  // a straight pane, 3 for north and south or 0 for east and west, and a corner or more needs the
  // full "pane". Dirt and a door do not join, so the second case ends like the first.
  for (const Case& c :
       std::initializer_list<Case>{{"", "", "", "", "pane_flat 1"},
                                   {"default:dirt", "doors:door_wood_a", "", "", "pane_flat 1"},
                                   {"xpanes:pane_flat", "", "", "", "pane_flat 1"},
                                   {"", "xpanes:bar_flat", "", "", "pane_flat 2"},
                                   {"", "", "", "default:tree", "pane_flat 0"},
                                   {"", "default:wood", "", "walls:cobble", "pane_flat 0"},
                                   {"default:glass", "", "default:stone", "", "pane_flat 3"},
                                   {"default:stone", "default:stone", "", "", "pane 0"},
                                   {"default:stone", "default:stone", "default:stone", "default:stone", "pane 0"}}) {
    SCOPED_TRACE(fmt::format("{}|{}|{}|{}", c.north, c.east, c.south, c.west));
    int k = 0;
    // facedir_dir counts 0 to 3 as +z, +x, -z, -x, the order of the fields in Case. A side left
    // empty is set to air, which clears what the case before put there.
    for (const std::string_view side : {c.north, c.east, c.south, c.west})
      world.put(pos + facedir_dir(k++), side.empty() ? "air" : side);
    // The view along +x decides the result where nothing joins, so it is set again in each round.
    ann.clients().look(*ann, dir_yaw({1, 0, 0}), 0);
    ann->set_pos(pos - Pos{2, 0, 0});
    ann.hold("xpanes:pane_flat");
    // The click goes to the node under pos, and so the pane lands in pos itself.
    ann.right(down(pos));
    EXPECT_EQ(look_at(pos), c.becomes);
    EXPECT_TRUE(ann.dig(pos));
    // Whatever shape the pane had taken, digging gives back the flat one that was placed.
    EXPECT_EQ(ann.count("xpanes:pane_flat"), 1);
    // Clears the inventory, so that the count in the next round starts from nothing.
    ann->inventory()->set_list("main", std::vector<ItemStack>(32));
  }
}

// Three panes along x use three of the four in hand, and the fourth makes the branch. The first
// pane is alone when placed and turns to 2 as its east side fills, which shows that placing a pane
// also updates the ones beside it.
TEST_F(PanesTest, ARowJoinsAndComesApart) {
  const Pos row[] = {{2, 1, 2}, {3, 1, 2}, {4, 1, 2}};
  ann.hold({"xpanes:pane_flat", 4});
  for (const Pos at : row) ann.right(down(at));
  const auto all = [&] { return look_at(row[0]) + ", " + look_at(row[1]) + ", " + look_at(row[2]); };
  EXPECT_EQ(all(), "pane_flat 2, pane_flat 0, pane_flat 0");
  ann.right(down(row[1]) + Pos{0, 0, 1});  // a branch in the middle
  EXPECT_EQ(all(), "pane_flat 2, pane 0, pane_flat 0");
  ann.dig(row[1]);
  // With the middle gone the outer panes have no neighbour left in the row, yet they keep their
  // directions 2 and 0.
  EXPECT_EQ(all(), "pane_flat 2, air 0, pane_flat 0");
}

TEST_F(PanesTest, WallsReachOutToStoneAndFences) {
  world.put(pos, "walls:cobble");
  const auto has_arm = [&](std::string_view beside) {  // looked at from above, between the two
    world.put(pos + Pos{1, 0, 0}, beside);
    // At 0.4 from the middle the point is still inside the wall's own cell, which ends at 0.5, but
    // beyond its post. A ray straight down there meets the wall just where an arm reaches east,
    // and it cannot hit the neighbour by mistake.
    const Vec3 gap = Vec3(pos) + Vec3{0.4, 0, 0};
    const auto hits = world->cast_ray(gap + Vec3{0, 1, 0}, gap, false);
    return !hits.empty() && hits[0].pointed.under == pos;
  };
  for (const char* joined : {"default:stone", "walls:mossycobble", "default:fence_wood"})
    EXPECT_TRUE(has_arm(joined)) << joined;
  for (const char* other : {"air", "default:dirt"}) EXPECT_FALSE(has_arm(other)) << other;
  world.put(pos + Pos{1, 0, 0}, "doors:gate_wood_closed");
  EXPECT_TRUE(has_arm("doors:gate_wood_closed"));
  world->world.swap_node(pos + Pos{1, 0, 0}, Node{"doors:gate_wood_closed", 0, 1});  // its front is no side to join
  EXPECT_EQ(world->crafting.recipes_for("walls:cobble").at(0).output, "walls:cobble 6");
}

}  // namespace
