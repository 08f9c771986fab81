/*
 * Plays a player who searches, turns pages and clicks items in the recipe guide, and compares the
 * form she gets with short texts. add_things registers a few items with recipes of each kind, and
 * the fixture's helpers submit fields and parse the resulting inventory form. What a click shows
 * depends on the clicks before it, so the order of steps within a test matters.
 */
#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

void add_things(Server& server) {
  Content& content = server.content;
  for (const char* name : {"red", "blue", "part", "thing", "dream"})
    content.register_craft_item("test:" + std::string(name), {.description = name});
  // Both items are paint, but only this one has color_red. The first recipe below therefore takes
  // red in both group slots and blue in one, and with the shapeless recipe red comes to two usages
  // and blue to one.
  content.edit("test:red")->groups = "paint=1 color_red=1";
  content.edit("test:blue")->groups = "paint=1 color_blue=1";
  content.register_craft_item("test:hidden", {.description = "hidden", .groups = "not_in_craft_guide=1"});
  // A recipe below is registered under this alias and must still count among those of test:thing.
  content.register_alias("test:old_thing", "test:thing");
  const auto& craft = server.hooks.register_craft;
  craft(shaped("test:old_thing 2", "group:paint,color_red - / test:part group:paint"));
  craft(shapeless("test:thing", "test:part test:part test:part test:part test:red"));
  // No test:dream_wood is registered here, and the tests expect this recipe to be left out:
  // test:thing shows two recipes, not three.
  craft(shaped("test:thing", "test:dream_wood"));
  craft(cooking("test:part", "test:thing", 4.5));
  craft(fuel("test:part", 2));
  // The only recipe that uses test:dream makes a hidden item, so neither of the two is expected in
  // the list.
  craft(shaped("test:hidden", "test:dream"));
}

class CraftGuideTest : public testing::Test {
 protected:
  void SetUp() override { submit({{"inventory_pages_nav_tabs", "2"}}); }
  void submit(const Fields& fields) { ann.clients().submit(*ann, fields); }
  void search(const std::string& text) { submit({{"filter", text}, {"search", "true"}}); }
  std::string click(const std::string& item) {
    // A click may name an item that the current page doesn't show, such as beds:bed after the
    // search for Shelf.
    ann.clients().submit_raw(*ann, "", {{item, "true"}});
    return recipe();
  }
  /// The recipe below the list: labels, then things as ITEM@COLUMN,ROW, the result last.
  std::string recipe() {
    std::string text;
    bool below = false;
    for (const FormElement& element : parse_form(ann->inventory_form)) {
      // Stays true from the first container on, which skips the buttons of the list above.
      below |= element.type == "container";
      if (!below) continue;
      if (element.type == "label") text += strip_escapes(element.args[1]) + " ";
      if (element.type == "item_image_button") text += element.args[3] + "@" + element.args[0] + " ";
      // Three arguments mean a tooltip over an area (position, size, text), which is how the
      // shapeless and cooking marks are read. A button's tooltip starts with the button's name
      // instead.
      if (element.type == "tooltip" && element.args.size() == 3) text += "(" + strip_escapes(element.args[2]) + ") ";
    }
    return text;
  }
  /// What a button says when pointed at.
  std::string tooltip(const std::string& button) {
    for (const FormElement& element : parse_form(ann->inventory_form))
      if (element.type == "tooltip" && element.args[0] == button) return strip_escapes(element.args[1]);
    return "";
  }
  std::vector<std::string> list() {
    std::vector<std::string> items;
    for (const FormElement& element : parse_form(ann->inventory_form)) {
      if (element.type == "container") break;
      if (element.type == "item_image_button") items.push_back(element.args[3]);
    }
    return items;
  }

  // Must be declared before ann: members are built in this order, and she joins this world.
  TestWorld world{{.more = add_things,
                   .packages = all_packages(),
                   .only = {"vyr_craftguide", "default", "vessels", "wool", "beds"}}};
  TestPlayer ann = world.join();
};

TEST_F(CraftGuideTest, FromAThingToItsRecipeAndOnToItsUses) {
  search("Shelf");
  EXPECT_EQ(list(), (std::vector<std::string>{"default:bookshelf", "vessels:shelf"}));
  EXPECT_EQ(click("vessels:shelf"),
            "Recipe 1 of 1 default:wood.wood@0,0 default:wood.wood@1,0 default:wood.wood@2,0 "
            "vessels:glass_bottle.vessel@0,1 vessels:glass_bottle.vessel@1,1 vessels:glass_bottle.vessel@2,1 "
            "default:wood.wood@0,2 default:wood.wood@1,2 default:wood.wood@2,2 vessels:shelf@4,1 ");
  EXPECT_EQ(tooltip("default:wood.wood"), "Any wood planks");
  EXPECT_EQ(click("vessels:glass_bottle.vessel"),
            "Recipe 1 of 1 default:glass@0,0 default:glass@2,0 default:glass@0,1 default:glass@2,1 default:glass@1,2 "
            "vessels:glass_bottle@4,1 ");
  // The click on the group's button above already opened the glass bottle, so this one flips to
  // its usages and the next one back.
  EXPECT_EQ(click("vessels:glass_bottle").substr(0, 13), "Usage 1 of 2 ");
  EXPECT_EQ(click("vessels:glass_bottle").substr(0, 14), "Recipe 1 of 1 ");

  // A bed is crafted under an older name.
  EXPECT_EQ(click("beds:bed").substr(0, 14), "Recipe 1 of 1 ");
  // beds:bed led to this same item, so the click counts as the second one and asks for usages.
  EXPECT_EQ(click("beds:bed_bottom"), "No usages.\nClick again to show recipes. ");
}

TEST_F(CraftGuideTest, RecipesOfAllKinds) {
  search("test:");
  EXPECT_EQ(list(), (std::vector<std::string>{"test:blue", "test:part", "test:red", "test:thing"}));
  EXPECT_EQ(tooltip("test:part"), "part\nFuel");
  EXPECT_EQ(tooltip("test:red"), "");

  EXPECT_EQ(
      click("test:thing"),
      "Recipe 1 of 2 test:part@0,0 test:part@1,0 test:part@2,0 test:part@0,1 test:red@1,1 (Shapeless) test:thing@4,1 ");
  // Going back from the first recipe wraps round to the last.
  submit({{"recipe_prev", "true"}});
  // Two columns start at x 1. The empty slot at 2,0 is skipped but keeps its place, so the second
  // row still begins below the first item.
  EXPECT_EQ(recipe(),
            "Recipe 2 of 2 test:red.paint+color_red@1,0 test:part@1,1 test:red.paint@2,1 test:old_thing@4,1 ");
  EXPECT_EQ(tooltip("test:red.paint+color_red"), "Any item belonging to the group(s): color_red, paint");
  submit({{"recipe_next", "true"}});
  EXPECT_EQ(recipe().substr(0, 13), "Recipe 1 of 2");
  EXPECT_EQ(click("test:part"), "Recipe 1 of 1 test:thing@2,1 (Cooking time: 4.5) test:part@4,1 ");

  EXPECT_EQ(click("test:red"), "No recipes.\nClick again to show usages. ");
  EXPECT_EQ(click("test:red").substr(0, 13), "Usage 1 of 2 ");
  EXPECT_EQ(click("test:blue"), "No recipes.\nClick again to show usages. ");
  // Among usages, a group is drawn as the item asked about where that item fits: blue stands for
  // group:paint, but not for group:paint,color_red.
  EXPECT_EQ(click("test:blue"),
            "Usage 1 of 1 test:red.paint+color_red@1,0 test:part@1,1 test:blue@2,1 test:old_thing@4,1 ");
}

TEST_F(CraftGuideTest, PagesTurnAndSearchesEnd) {
  const auto first = list();
  // Back from page 1 leads to the last page, and the step forward after it returns to page 1.
  submit({{"prev", "true"}});
  EXPECT_NE(list(), first);
  submit({{"next", "true"}});
  EXPECT_EQ(list(), first);
  search(std::string(60'000, 'x'));
  EXPECT_TRUE(list().empty());
  // Turning the pages of an empty list and clicking an unknown item must leave a state that clear
  // can still reset.
  submit({{"next", "true"}});
  click("no such:thing");
  submit({{"clear", "true"}});
  EXPECT_EQ(list(), first);
  EXPECT_EQ(recipe(), "");

  world->translations.add("de", "default", "Furnace", "Ofen");
  ann->language = "de";
  // The uppercase search has to find the translated description, whatever the case of either.
  search("OFEN");
  EXPECT_EQ(list(), std::vector<std::string>{"default:furnace"});
}

}  // namespace
