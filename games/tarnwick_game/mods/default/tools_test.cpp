/*
 * Checks how fast tools dig and when they wear out, plays a player's first crafts through the
 * console, and tests the commands for discarding items and the wording of the action log. The
 * ToolsTest cases share the fixture's world and its player ann, while the other two tests set up
 * servers of their own. Several checks first empty a record of sounds or log lines, so that they
 * see only what their own steps caused.
 */
#include <sstream>

#include "app/console.h"
#include "default/test_game.h"

namespace default_ {
namespace {

class ToolsTest : public GameTest {};

// Each case puts down a fresh node, so one that couldn't be dug doesn't get in the way of the
// next. A dig that fails has no value and is counted as 0, which is why 0 stands for never in the
// table.
TEST_F(ToolsTest, DigAsFastAsTheyShould) {
  struct Case {
    const char *tool, *node;
    double seconds;  // 0: never
  };
  // The expected values are in tenths of a second: 0.5 / 3 is about 0.167 but 0.2 is expected. The
  // stick has no powers of its own and digs dirt as fast as the empty hand.
  for (const Case& c : std::initializer_list<Case>{{"", "default:dirt", 0.7},
                                                   {"", "default:gravel", 3},
                                                   {"", "default:leaves", 0.4},
                                                   {"", "default:tree", 3.5},
                                                   {"", "default:cobble", 0},
                                                   {"", "default:cloud", 0},
                                                   {"default:stick", "default:dirt", 0.7},
                                                   {"default:pick_wood", "default:stone", 1.6},
                                                   {"default:pick_wood", "default:stone_with_iron", 0},
                                                   {"default:pick_stone", "default:stone_with_iron", 2},
                                                   {"default:pick_stone", "default:obsidian", 0},
                                                   {"default:pick_steel", "default:obsidian", 4},
                                                   {"default:pick_steel", "default:diamondblock", 0},
                                                   {"default:pick_diamond", "default:diamondblock", 2},
                                                   {"default:pick_diamond", "default:stone", 0.2},  // 0.5 / 3
                                                   {"default:pick_diamond", "default:cloud", 0},
                                                   {"default:axe_steel", "default:tree", 0.7},  // 1.4 / 2
                                                   {"default:shovel_steel", "default:sand", 0.2}}) {
    SCOPED_TRACE(std::string(c.tool) + " on " + c.node);
    world.put({1, 1, 1}, c.node);
    ann.hold(c.tool);
    EXPECT_NEAR(ann.dig({1, 1, 1}).value_or(0), c.seconds, 1e-6);
  }
  // A wooden pickaxe lasts for forty stones: ten uses for nodes one level up, four times that for these.
  ann.hold("default:pick_wood");
  // Throws away the sounds of the cases above, so that only this pickaxe's breaking is counted
  // below.
  sounds();
  int stones = 0;
  // Runs until the pickaxe is gone from the hand. The dig that breaks it is counted too, since the
  // condition is tested after the increment.
  for (; ann->wielded_item().name() == "default:pick_wood"; ++stones) {
    world.put({1, 1, 1}, "default:stone");
    ann.dig({1, 1, 1});
  }
  EXPECT_EQ(stones, 40);
  const std::vector<std::string> heard = sounds();
  EXPECT_EQ(std::count(heard.begin(), heard.end(), "default_tool_breaks"), 1);
}

// Four trunks give 16 planks. Two of them become 8 sticks, the pickaxe takes 3 planks and 2
// sticks, and the chest takes 8 planks, which leaves 3 planks and 6 sticks. The eight stones dug
// supply exactly the cobble for the furnace.
TEST(FirstHourTest, FourTrunksBecomeAHome) {
  std::ostringstream out;
  console::Console console(
      [] {
        return engine::ServerOptions{
            .generator = "flat", .packages = all_packages(), .clock = engine::scripted_clock()};
      },
      out);
  std::istringstream script(R"(join ann
give default:tree 4
repeat 4 craft default:tree
repeat 2 craft default:wood
craft default:wood,default:wood,default:wood/-,default:stick,-/-,default:stick,-
hold default:pick_wood
dig 1,0,0
dig 2,0,0
dig 1,0,1
dig 2,0,1
dig 1,0,-1
dig 2,0,-1
dig 1,0,2
dig 2,0,2
craft default:cobble,default:cobble,default:cobble/default:cobble,-,default:cobble/default:cobble,default:cobble,default:cobble
craft default:wood,default:wood,default:wood/default:wood,-,default:wood/default:wood,default:wood,default:wood
inv
)");
  EXPECT_EQ(console.run_script(script), 0);
  const std::string text = out.str();
  // Skips the echoed command and its line break, six characters, to compare only the last
  // inventory. The wear follows from the pickaxe's forty stones: 65535 * 8 / 40 = 13107.
  EXPECT_EQ(text.substr(text.rfind("> inv") + 6),
            "main[1]=default:stick 6\n"
            "main[2]=default:wood 3\n"
            "main[3]=default:pick_wood 1 13107\n"
            "main[4]=default:furnace\n"
            "main[5]=default:chest\n");
}

// Bob's dirt has to survive ann's attempt, or his own /clearinv at the end would prove nothing.
TEST_F(ToolsTest, ThingsOfOnesOwnMayBeThrownAway) {
  engine::TestPlayer bob = world.join("bob");
  ann.hold("default:dirt 5");
  bob.hold("default:dirt 5");
  ann.say("/pulverize");
  EXPECT_EQ(ann.count("default:dirt"), 0);
  ann.say("/clearinv bob");
  EXPECT_EQ(bob.count("default:dirt"), 5) << "somebody else's need more than a player's privileges";
  bob.say("/clearinv");
  EXPECT_EQ(bob.count("default:dirt"), 0);
}

/// A machine that may say what it is.
struct Digger : engine::Actor {
  explicit Digger(engine::Value kind) : kind(std::move(kind)) {}
  std::string name() const override { return "ann"; }
  // The test passes a string, true and an empty value here, to see how each is written behind the
  // name.
  engine::Value is_fake_player() const override { return kind; }
  engine::Value kind;
};

// Runs with log_non_player_actions off and on. A real player's line must be the same both times, a
// machine's must appear only when it is on.
TEST(ActionLogTest, LinesReadAsWritten) {
  for (const bool others : {false, true}) {
    engine::TestWorld world({.packages = all_packages(),
                             .only = {"default"},
                             .settings = {{"log_non_player_actions", others ? "true" : "false"}}});
    engine::TestPlayer ann = world.join("ann");
    const auto line = [&](engine::Actor* actor, const std::vector<LogPart>& parts) {
      // Drops earlier lines, such as those from joining, so that the first line taken afterwards
      // belongs to this action. No line at all reads as "".
      world->log.take();
      world->packages.get<Default>().log_player_action(actor, parts);
      const auto lines = world->log.take();
      return lines.empty() ? "" : lines[0].text;
    };
    // Parts are joined by spaces, except before one that starts with a comma or full stop.
    EXPECT_EQ(line(&*ann, {"digs", 3, "at", Pos{10, 5, -3}, ", then", "rests", "."}),
              "ann digs 3 at (10,5,-3), then rests.");
    // All three share ann's name, so only the bracket tells them from her. A string is shown as
    // given; true and the empty value both become an asterisk.
    Digger drill("drill"), something(true), nobody({});
    EXPECT_EQ(line(&drill, {"digs"}), others ? "ann(drill) digs" : "");
    EXPECT_EQ(line(&something, {"digs"}), others ? "ann(*) digs" : "");
    EXPECT_EQ(line(&nobody, {"digs"}), others ? "ann(*) digs" : "");
  }
}

}  // namespace
}  // namespace default_
