/*
 * Checks crafting against one fixed set of items and recipes, built anew for each test. One test
 * runs a table of grids through `get_craft_result` and compares the outcome as text, first with
 * open and then with frozen content. The other lists, looks up and removes recipes, then tries
 * definitions that must be refused. Several recipes compete for the same grid, so a recipe added
 * to the fixture can change the outcome of existing cases.
 */
#include "engine/items/crafting.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"

namespace engine {
namespace {

struct CraftingTest : testing::Test {
  CraftingTest() {
    for (const char* name : {"oak", "pine"}) content.register_craft_item(name, {.groups = "wood=1 flammable=2"});
    content.register_craft_item("stone", {});
    content.register_craft_item("stick", {.stack_max = 10});
    content.register_craft_item("bucket", {});
    content.register_craft_item("bucket_water", {.groups = "water_bucket", .stack_max = 5});
    for (const char* name : {"axe", "hoe", "club", "pump"}) content.register_tool(name, {});
    content.register_alias("old_oak", "oak");
    // Oak above oak fits both the axe and the club, and pine is fuel by name as well as by group.
    // The axe recipe says `old_oak` while the grids hold `oak`, so it matches only if the alias is
    // resolved.
    const CraftDef kRecipes[] = {
        shaped("club", "- group:wood / - group:wood"),
        shaped("axe", "old_oak / oak"),
        shaped("hoe", "group:wood,flammable stone / - stick"),
        shaped("never:made", "pine"),
        shaped("stick 25", "pine"),
        shapeless("stone", "group:wood group:wood pine"),
        shapeless("stick", "oak pine stone"),
        {.type = CraftType::shapeless,
         .output = "pump",
         .recipe = {{"bucket_water", "bucket_water", "stone"}},
         .replacements = {{"group:water_bucket", "bucket"}, {"bucket_water", "bucket"}}},
        {.type = CraftType::toolrepair, .additional_wear = -0.02},
        cooking("stone", "stick", 5),
        fuel("group:wood", 7),
        fuel("pine", 0),
        {.type = CraftType::fuel,
         .recipe = {{"bucket_water"}},
         .replacements = {{"bucket_water", "bucket"}},
         .burntime = 60},
    };
    for (const CraftDef& def : kRecipes) crafting.register_craft(def);
  }
  // An empty stack shows as "-". Positions stay visible that way, and a list with one empty stack
  // ("-") differs from a list with none ("").
  static std::string text(const std::vector<ItemStack>& stacks) {
    std::string text;
    for (const ItemStack& stack : stacks) (text += text.empty() ? "" : ",") += stack.empty() ? "-" : stack.to_string();
    return text;
  }
  // `content` is built from `log` and `crafting` from `content`, so the three have to be declared
  // in this order.
  Log log;
  Content content{log};
  Crafting crafting{content};
};

TEST_F(CraftingTest, FollowsTheOrderOfRecipes) {
  // The two worn axes have 25536 and 35536 left, together 61072, which is a wear of 4464; the
  // bonus of 0.02 · 65536 = 1310.72 brings it to 3153. In the pump case the first slot still holds
  // a `bucket_water`, so its bucket goes to the replacements, while the second slot is used up and
  // its bucket lands there.
  const struct {
    std::string_view grid;  // cells by comma, three a row
    std::string_view item, remaining, replacements = "";
    CraftMethod method = CraftMethod::normal;
    double time = 0;
  } kCases[] = {
      {"oak,-,-,oak", "axe", "-,-,-,-"},                  // names before groups
      {"-,-,pine,-,-,oak 3", "club", "-,-,-,-,-,oak 2"},  // anywhere on the grid
      {"oak,stone,-,-,stick,-", "hoe", "-,-,-,-,-,-"},
      {"stone,oak,-,stick", "", "stone,oak,-,stick"},  // not mirrored
      {"pine", "stick 10", "-"},                       // the unregistered output never matches
      {"pine,oak,oak", "stone", "-,-,-"},              // pine has to serve the last entry
      {"oak,oak,oak", "", "oak,oak,oak"},
      {"stone,oak,pine", "stick", "-,-,-"},
      {"bucket_water 2,bucket_water,stone", "pump", "bucket_water,bucket,-", "bucket"},
      {"axe 1 40000,-,-,-,axe 1 30000", "axe 1 3153", "-,-,-,-,-"},
      {"axe 1 100,axe", "axe", "-,-"},
      {"axe,hoe", "", "axe,hoe"},
      {"unknown", "", "unknown"},
      {"-,-", "", "-,-"},
      {"stick 2", "stone", "stick", "", CraftMethod::cooking, 5},
      {"stick,stick", "", "stick,stick", "", CraftMethod::cooking, 0},
      {"oak", "", "-", "", CraftMethod::fuel, 7},
      {"pine", "", "-", "", CraftMethod::fuel, 0},
      {"bucket_water", "", "bucket", "", CraftMethod::fuel, 60},
  };
  for (const bool frozen : {false, true}) {
    if (frozen) content.freeze();
    for (const auto& c : kCases) {
      CraftInput input{.method = c.method};
      // A "-" becomes an empty stack and not a skipped one, or the cells after it would move to
      // other places on the grid.
      for (const std::string& cell : split(c.grid, ',')) input.items.emplace_back(cell == "-" ? "" : cell);
      const CraftResult result = crafting.get_craft_result(input);
      EXPECT_EQ(result.item.to_string(), c.item) << c.grid;
      EXPECT_EQ(text(result.remaining), c.remaining) << c.grid;
      EXPECT_EQ(text(result.replacements), c.replacements) << c.grid;
      EXPECT_EQ(result.time, c.time) << c.grid;
      // The recipe makes 25 sticks and a stack holds 10, so `item` carries the first 10 and `more`
      // the other 10 and 5.
      if (c.item == "stick 10") {
        EXPECT_EQ(text(result.more), "stick 10,stick 5");
      }
    }
  }
}

TEST_F(CraftingTest, ListsAndRemovesRecipes) {
  const auto recipes = crafting.recipes_for("stone");
  ASSERT_EQ(recipes.size(), 2u);  // newest first
  EXPECT_EQ(recipes[0].method, CraftMethod::cooking);
  // For cooking the width carries the cooking time; the shapeless recipe has no width and answers
  // 0.
  EXPECT_EQ(recipes[0].width, 5);
  EXPECT_EQ(recipes[1].width, 0);
  EXPECT_EQ(crafting.get_craft_recipe("hoe")->items,
            (std::vector<std::string>{"group:wood,flammable", "stone", "", "stick"}));
  EXPECT_FALSE(crafting.get_craft_recipe("never:made"));

  // The output alone selects both recipes for stone, the shapeless and the cooking one, so the
  // same call finds nothing the second time.
  EXPECT_TRUE(crafting.remove_craft({.output = "stone"}));
  EXPECT_FALSE(crafting.get_craft_recipe("stone"));
  EXPECT_FALSE(crafting.remove_craft({.output = "stone"}));
  // The recipe was registered as "oak pine stone": the order of a shapeless recipe doesn't count
  // here.
  EXPECT_TRUE(crafting.remove_craft({.type = CraftType::shapeless, .recipe = {{"stone", "pine", "oak"}}}));
  EXPECT_FALSE(crafting.remove_craft(shaped("", "oak oak")));
  // This finds the axe by its grid, alias included. The club's `group:wood` cells don't equal
  // `oak`, so the club stays and now gets the same grid.
  EXPECT_TRUE(crafting.remove_craft(shaped("", "oak / oak")));
  EXPECT_EQ(crafting.get_craft_result({.width = 1, .items = {"oak", "oak"}}).item, ItemStack("club"));

  // In turn: four cells in a row, no ingredient, no output, nothing to cook, a negative burn time,
  // and an output that doesn't parse.
  for (const CraftDef& wrong : {shaped("axe", "oak oak oak oak"), shaped("axe", "-"), shaped("", "oak"),
                                cooking("oak", ""), fuel("oak", -1), cooking("axe x", "oak")})
    EXPECT_THROW(crafting.register_craft(wrong), DefinitionError);
  content.freeze();
  EXPECT_THROW(crafting.register_craft(fuel("oak", 1)), DefinitionError);
  EXPECT_EQ(crafting.tool_repair(), -0.02);
  // The repair bonus belongs to the `Crafting` object, so a second one on the same content has
  // none.
  EXPECT_FALSE(Crafting(content).tool_repair());
}

}  // namespace
}  // namespace engine
