// What the dragons' world is built of.
#include "default/test_game.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;

namespace {

struct MaterialsTest : default_::GameTest {
  MaterialsTest() : GameTest({"wyrmhold"}) {}
  /// What a grid makes; rows as recipes have them.
  std::string craft(std::string_view rows) {
    // Three by three even for smaller recipes; cells left out stay empty.
    CraftInput input{.method = CraftMethod::normal, .width = 3, .items = std::vector<ItemStack>(9)};
    size_t row = 0;
    for (const std::string& line : split(rows, '/')) {
      size_t column = 0;
      // The third cell of the second row lands at 1 * 3 + 2 = 5. A dash leaves its cell empty but
      // takes up the place.
      for (const std::string& cell : NameList(line)) input.items[row * 3 + column++] = cell == "-" ? "" : cell;
      ++row;
    }
    return world->crafting.get_craft_result(input).item.to_string();
  }
};

TEST_F(MaterialsTest, OnlyDragonhideBreaksScorchedStone) {
  world.put({2, 1, 0}, "wyrmhold:stone_scorched");
  ann.hold("default:pick_steel");
  EXPECT_FALSE(ann.dig({2, 1, 0}));
  ann.hold("wyrmhold:pick_dragonhide_ice_slate");
  // 1.2 is the dragonhide pickaxe's time at rating 1, and 0.11 the slack. A dig that fails counts
  // as 0 and misses it.
  EXPECT_NEAR(ann.dig({2, 1, 0}).value_or(0), 1.2, 0.11);
  EXPECT_EQ(ann.count("wyrmhold:stone_scorched"), 1);
}

TEST_F(MaterialsTest, RecipesAndOldNames) {
  const std::string scales = "wyrmhold:scales_fire_dragon_red", bone = "wyrmhold:dragon_bone";
  const std::string row = bone + " " + scales + " " + bone;
  EXPECT_EQ(craft(row + "/" + row + "/" + row), "wyrmhold:dragonhide_block_fire_red");
  EXPECT_EQ(craft(scales + "/" + scales + "/" + bone), "wyrmhold:sword_dragonhide_fire_red");
  // The frozen tree is an old name; the recipe asks for log_frozen, so this works through an
  // alias.
  EXPECT_EQ(craft("wyrmhold:frozen_tree"), "wyrmhold:wood_planks_frozen");
  EXPECT_EQ(craft("wyrmhold:stone_frozen wyrmhold:stone_frozen/wyrmhold:stone_frozen wyrmhold:stone_frozen"),
            "wyrmhold:stone_bricks_frozen 4");

  const Content& content = world->content;
  EXPECT_EQ(content.resolve("wyrmhold:axe_dragonbone"), "wyrmhold:axe_dragonhide_fire_black");
  EXPECT_EQ(content.resolve("wyrmhold:ice_scale_brick_sapphire"), "wyrmhold:stone_bricks_frozen");
  EXPECT_EQ(content.resolve("wyrmhold:egg_ice_dragon_white"), "wyrmhold:egg_ice_white");
  // An empty result means that the name leads to no item.
  EXPECT_EQ(content.resolve("wyrmhold:manuscript"), "");
  EXPECT_EQ(strip_escapes(content.find("wyrmhold:egg_ice_light_blue")->description), "Ice Dragon Egg\nLight Blue");
}

TEST(Materials, StairsAreASetting) {
  // A world of its own for either setting, since the stairs are registered while it is set up.
  for (const char* const on : {"true", "false"}) {
    TestWorld world(
        {.packages = all_packages(), .only = {"stairs", "wyrmhold"}, .settings = {{"register_stairs", on}}});
    int stairs = 0;
    // The prefix alone isn't enough, since other packages may register stairs under it too.
    for (const ItemDef& def : world->content.items())
      stairs += def.name.starts_with("stairs:") && def.package == "wyrmhold";
    EXPECT_EQ(stairs, is_yes(on) ? 48 : 0);
  }
}

}  // namespace
