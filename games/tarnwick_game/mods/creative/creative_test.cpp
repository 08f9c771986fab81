/*
 * Plays a client against a test world and checks the creative inventory from both ends: what the
 * submitted form fields lead to, and what the detached lists and the player's own inventory hold
 * afterwards. Fields go in through submit(); results come back through found(), the server's list
 * of matches, and page(), a digest of the form last built. The fixture's ann holds the creative
 * privilege in an otherwise ordinary world, while the last test adds a second world that is
 * creative as a whole.
 */
#include "creative/creative.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class CreativeTest : public testing::Test {
 protected:
  void submit(const Fields& fields) { ann.clients().submit(*ann, fields); }
  void open_tab(int tab) { submit({{"inventory_pages_nav_tabs", std::to_string(tab)}}); }
  void search(const std::string& text) { submit({{"creative_filter", text}, {"creative_search", "true"}}); }
  const std::vector<ItemStack>& found() { return world->detached("creative_ann")->get_list("main"); }
  /// The first slot shown and the page's number, as the form has them.
  std::string page() {
    // The second of three pages reads "2 / 3;32". On the first page the list's start is empty, so
    // the text ends at the semicolon.
    std::string start, number;
    for (const FormElement& element : parse_form(ann->inventory_form)) {
      if (element.type == "list" && element.args[0] == "detached:creative_ann") start = element.args[4];
      if (element.type == "label") number += strip_escapes(element.args[1]) + ";";
    }
    return number + start;
  }

  TestWorld world{{.packages = all_packages(), .only = {"creative", "default", "vessels", "screwdriver"}}};
  // The comma sets the privileges before the join, so ann's first form is already the creative
  // one. The world must stay declared above, as members are built in order.
  TestPlayer ann = (world->set_privileges("ann", {"interact", "creative"}), world.join());
};

TEST_F(CreativeTest, EveryItemIsFoundByItsName) {
  EXPECT_EQ(found().front().name(), "default:acacia_bush_leaves");
  for (const ItemStack& stack : found())
    EXPECT_NE(world->content.group(stack.name(), "not_in_creative_inventory"), 1) << stack.name();

  world->translations.add("de", "default", "Stone", "Stein");
  ann->language = "de";
  for (const auto& [text, first] :
       {std::pair{"stone", "default:stone"}, {"STEIN", "default:stone"}, {"\x01vessels:sh\x7f", "vessels:shelf"}}) {
    search(text);
    EXPECT_EQ(found().front().name(), first) << text;
  }
  // The text is cut to 128 bytes before the search, which leaves only the x's and finds nothing.
  search(std::string(128, 'x') + "stone");
  EXPECT_EQ(page(), "No items to show.;1 / 1;");
  // Enter in the field sends no creative_search, only the name of the field it was pressed in.
  submit({{"creative_filter", "stone"}, {"key_enter", "true"}, {"key_enter_field", "creative_filter"}});
  EXPECT_GT(found().size(), 10u);

  // The search stays over the tabs: Crafting, All, Nodes, Tools, Items.
  search("screw");
  open_tab(3);
  EXPECT_TRUE(found().empty());
  open_tab(5);
  EXPECT_TRUE(found().empty());
  open_tab(4);
  EXPECT_EQ(found().size(), 1u);
}

TEST_F(CreativeTest, PagesTurn) {
  // Counted from zero: 70 items give 69 / 32 = 2, so there are three pages and the last starts at
  // slot 64.
  const int last = int(found().size() - 1) / 32;
  const std::string pages = std::to_string(last + 1);
  EXPECT_EQ(page(), "1 / " + pages + ";");
  submit({{"creative_prev", "true"}});
  EXPECT_EQ(page(), pages + " / " + pages + ";" + std::to_string(last * 32));
  submit({{"creative_next", "true"}});
  EXPECT_EQ(page(), "1 / " + pages + ";");
  submit({{"creative_next", "true"}});
  EXPECT_EQ(page(), "2 / " + pages + ";32");
  // Closing neither turns the page nor forgets it; entering a tab does start again at the first.
  ann.clients().close(*ann);
  EXPECT_EQ(page(), "2 / " + pages + ";32");
  open_tab(3);
  EXPECT_EQ(page().substr(0, 4), "1 / ");
}

TEST_F(CreativeTest, ThingsNeverRunOut) {
  const auto drag = [&](const char* from, int slot, const char* to, int to_slot) {
    ann.clients().move_items(*ann, from, "main", slot, to, "main", to_slot, 1);
  };
  search("default:dirt");
  // Both drags take from the same slot, which must still be full for the second.
  for (int slot : {1, 2}) drag("detached:creative_ann", 1, "current_player", slot);
  EXPECT_EQ(ann.count("default:dirt"), 2);
  EXPECT_EQ(found().front().name(), "default:dirt");
  // The creative list accepts nothing back, so the count stays; the trash accepts the stack and
  // destroys it.
  drag("current_player", 2, "detached:creative_ann", 1);
  EXPECT_EQ(ann.count("default:dirt"), 2);
  drag("current_player", 2, "detached:trash", 1);
  EXPECT_EQ(ann.count("default:dirt"), 1);
  EXPECT_TRUE(world->detached("trash")->is_empty("main"));

  ann.right({1, 0, 1});
  EXPECT_EQ(world.node({1, 1, 1}), "default:dirt");
  // Dirt is already carried, so digging it yields none; the sand below is not, so one is given.
  EXPECT_TRUE(ann.dig({1, 1, 1}));
  EXPECT_EQ(ann.count("default:dirt"), 1);
  world.put({1, 1, 1}, "default:sand");
  EXPECT_TRUE(ann.dig({1, 1, 1}));
  EXPECT_EQ(ann.count("default:sand"), 1);

  world->run_command("", "/revoke ann creative");
  world.wait(0.2);
  EXPECT_EQ(page(), "");  // at home again
  // This take is refused, and placing now uses up the last dirt. Had either still been free, the
  // count would not be 0.
  drag("detached:creative_ann", 1, "current_player", 5);
  ann.right({1, 0, 1});
  EXPECT_EQ(ann.count("default:dirt"), 0);
}

TEST_F(CreativeTest, TheListGoesAndComesWithItsPlayer) {
  search("default:dirt");
  ann.leave();
  EXPECT_EQ(world->detached("creative_ann"), nullptr);
  world.join();
  EXPECT_EQ(found().front().name(), "default:acacia_bush_leaves");
}

TEST_F(CreativeTest, InACreativeWorldHandsAreQuick) {
  TestWorld all{{.packages = all_packages(), .only = {"creative", "default"}, .settings = {{"creative_mode", "true"}}}};
  TestPlayer bob = all.join("bob");
  EXPECT_NEAR(bob.dig({7, 0, 0}).value_or(0), 0.2, 0.001);
  // The privilege alone does not quicken the hand, so ann's dig fails in her own world.
  EXPECT_FALSE(ann.dig({1, 0, 0}));
}

}  // namespace
