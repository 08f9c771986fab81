/*
 * Checks that crafting alone leads from flowers and cotton to wool of each colour: it collects the
 * dyes that flowers give, mixes them, and then dyes a block of wool.
 */
#include "app/packages.h"
#include "dye/dye.h"
#include "engine/server/test_world.h"
#include "flowers/flowers.h"

using namespace engine;

namespace {

TEST(Wool, EveryColorComesFromFlowersAndCotton) {
  TestWorld world({.packages = all_packages(), .only = {"farming", "flowers", "wool"}});
  const auto craft = [&](int width, std::vector<ItemStack> items) {
    return world->crafting.get_craft_result({.width = width, .items = std::move(items)}).item;
  };
  std::set<std::string> dyes;
  for (const flowers::Flower& flower : world->packages.get<flowers::Flowers>().datas)
    dyes.insert(craft(1, {"flowers:" + flower.name}).name());
  EXPECT_EQ(dyes.size(), 8u);
  // Mixes every pair until a round adds no new dye. The inner loops run over copies because dyes
  // grows meanwhile.
  for (size_t before = 0; before != dyes.size();) {
    before = dyes.size();
    for (const std::string& one : std::set(dyes))
      for (const std::string& other : std::set(dyes))
        if (const ItemStack mixed = craft(2, {one, other}); !mixed.empty()) dyes.insert(mixed.name());
  }

  const std::string cotton = "farming:cotton";
  ItemStack wool = craft(2, {cotton, cotton, cotton, cotton});
  EXPECT_EQ(wool.name(), "wool:white");
  const auto& colors = world->packages.get<dye::Dye>().dyes;
  EXPECT_EQ(colors.size(), 15u);
  for (const dye::Color& color : colors) {
    EXPECT_TRUE(dyes.contains("dye:" + color.name)) << color.name;
    // Dyes the wool left from the previous colour, which also shows that the recipe isn't limited
    // to white.
    wool = craft(2, {wool, "dye:" + color.name});
    EXPECT_EQ(wool.name(), "wool:" + color.name);
  }
}

}  // namespace
