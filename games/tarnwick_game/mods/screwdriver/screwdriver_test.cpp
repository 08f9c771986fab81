/*
 * Clicks on nodes with a screwdriver as a test player would, then checks the node's param2 and the
 * wear on the tool. The registering function runs while the world is being set up and adds one
 * node for each rule to be tried. The fixture keeps the world, the player and one position, which
 * both tests use. The first test goes through a table of starting values and expected results; the
 * second wears a tool out, then tries a protected place and a creative player.
 */
#include "screwdriver/screwdriver.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

// Reads the screwdriver package for its ready-made handlers, so that package has to exist by the
// time this runs.
void add_nodes(Server& server) {
  const auto add = [&](const char* name, ParamType2 type, const char* groups = "cracky=3") -> ItemDef& {
    ItemDef def{.groups = groups};
    def.paramtype2 = type;
    return server.content.register_node("test:" + std::string(name), std::move(def));
  };
  const auto& screwdriver = server.packages.get<screwdriver::Screwdriver>();
  add("facedir", ParamType2::facedir);
  add("colorfacedir", ParamType2::colorfacedir);
  add("4dir", ParamType2::fourdir);
  add("color4dir", ParamType2::color4dir);
  add("wallmounted", ParamType2::wallmounted);
  add("sign", ParamType2::wallmounted, "attached_node=1");
  add("plain", ParamType2::none);
  add("full", ParamType2::facedir).can_dig = [](Pos, Actor*) { return false; };
  // The bare call leaves a RotateNode whose on_rotate is unset. The table expects this to refuse
  // both clicks, whereas a node without the extension turns by its paramtype2.
  add("never", ParamType2::facedir).extensions.get<default_::RotateNode>();
  add("refuses", ParamType2::facedir).extensions.get<default_::RotateNode>() = screwdriver.disallow;
  add("upright", ParamType2::facedir).extensions.get<default_::RotateNode>() = screwdriver.rotate_simple;
  // Stores the offered value plus 7 by itself. Starting from 1, both clicks end at 8, so for a
  // paramtype2 of none the value offered is the current one. Answering true makes the click count
  // as a use and wears the tool.
  add("own", ParamType2::none).extensions.get<default_::RotateNode>().on_rotate =
      [&server](Pos pos, const Node& node, Actor&, default_::RotateMode, int param2) {
        server.world.swap_node(pos, Node{node.name, 0, uint8_t(param2 + 7)});
        return std::optional(true);
      };
}

class ScrewdriverTest : public testing::Test {
 protected:
  TestWorld world{{.more = add_nodes, .packages = all_packages(), .only = {"screwdriver", "creative", "default"}}};
  TestPlayer ann = world.join();
  const Pos pos{1, 1, 1};
};

TEST_F(ScrewdriverTest, LeftTurnsTheFaceRightTheAxis) {
  constexpr int kNo = -1;  // refused, so without wear
  struct Case {
    std::string_view node;
    int param2, face, axis;
  };
  // A facedir value is a group of four plus a turn within it. Left stays in the group, so 3 wraps
  // to 0 and 10 becomes 11; right goes to the start of the next group, so 10 becomes 12 and 23
  // wraps to 0. Colour bits above that survive: 33 is 32 + 1 and becomes 34 or 36. Values out of
  // range, such as facedir 26 or wallmounted 7, restart at 0.
  for (const Case& c : std::initializer_list<Case>{{"facedir", 3, 0, 4},
                                                   {"facedir", 10, 11, 12},
                                                   {"facedir", 23, 20, 0},
                                                   {"facedir", 26, 0, 0},
                                                   {"colorfacedir", 33, 34, 36},
                                                   {"4dir", 3, 0, kNo},
                                                   {"color4dir", 7, 4, kNo},
                                                   {"wallmounted", 0, 1, 3},
                                                   {"wallmounted", 1, 0, 0},
                                                   {"wallmounted", 2, 5, 5},
                                                   {"wallmounted", 3, 4, 4},
                                                   {"wallmounted", 4, 2, 2},
                                                   {"wallmounted", 5, 3, 1},
                                                   {"wallmounted", 7, 0, 0},
                                                   {"sign", 2, 2, 1},  // only the ground and the wall
                                                                       // at +x carry it
                                                   {"plain", 0, kNo, kNo},
                                                   {"full", 1, kNo, kNo},
                                                   {"never", 1, kNo, kNo},
                                                   {"refuses", 1, kNo, kNo},
                                                   {"upright", 1, 2, kNo},
                                                   {"own", 1, 8, 8}})
    for (const bool left : {true, false}) {
      SCOPED_TRACE(fmt::format("{} {} {}", c.node, c.param2, left ? "left" : "right"));
      world.put(pos + Pos{1, 0, 0}, "default:stone");
      world.put(pos, "test:" + std::string(c.node), uint8_t(c.param2));
      // A fresh tool for each click, so wear above zero can come from this click alone.
      ann.hold("screwdriver:screwdriver");
      left ? ann.left(pos) : ann.right(pos);
      const int expected = left ? c.face : c.axis;
      EXPECT_EQ(world->world.get_node(pos).param2, expected == kNo ? c.param2 : expected);
      EXPECT_EQ(ann->wielded_item().wear() > 0, expected != kNo);
    }
}

TEST_F(ScrewdriverTest, ItBreaksOnItsTwoHundredthUse) {
  world.put(pos, "test:facedir");
  ann.hold("screwdriver:screwdriver");
  int uses = 0;
  // The bound of 999 ends the loop even if the tool never breaks.
  for (; !ann->wielded_item().empty() && uses < 999; ++uses) ann.left(pos);
  EXPECT_EQ(uses, 200);

  ann.hold("screwdriver:screwdriver");
  std::vector<Pos> violations;
  world->on_violation([&](Pos at, const std::string&) { violations.push_back(at); });
  world->hooks.is_protected = [](Pos, const std::string&) { return true; };
  ann.left(pos);
  EXPECT_EQ(violations, std::vector{pos});
  world->hooks.is_protected = [](Pos, const std::string&) { return false; };
  world->set_privileges("ann", {"interact", "creative"});
  ann.left(pos);
  // 200 left turns run through four values 50 times and end at 0, and the protected click changes
  // nothing, so the creative click gives 1.
  EXPECT_EQ(world->world.get_node(pos).param2, 1);
  EXPECT_EQ(ann->wielded_item().wear(), 0);
}

}  // namespace
