/*
 * Registers the crafting materials of furnex with their recipes: a fixed table of ingredients, and
 * a set of wooden parts repeated for each wood in kWoods. register_ingredients is the way in; it
 * does the wooden parts first, then the oil with its bucket, then the table. Recipes are written
 * as short texts in a Craft and handed to register_recipe. Those of the wooden parts are
 * templates, filled in for each wood before they get there.
 */
#include "bucket/bucket.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("craft_ingredients");

struct Ingredient {
  std::string_view name;
  Craft craft;
};
constexpr std::string_view kScissors = "steel_scissors";
// In the cells a slash parts the rows of a grid and a dash leaves a place empty. Where a third
// argument is given, it names a tool that also stands in the cells, such as the scissors.
constexpr Ingredient kIngredients[] = {
    {"cabinet_door", grid("board steel_stripe steel_scissors")},
    {"cabinet_half_door", grid("plank steel_stripe steel_scissors")},
    {"cabinet_half_glass_door", grid("plank steel_stripe steel_scissors / xpanes:pane_flat - -")},
    {"saw", mix("default:stick default:stick steel_sheet")},
    {"wool_cloth", mix("wool:white steel_scissors", 7, kScissors)},
    {"metal_bar", mix("default:steel_ingot default:steel_ingot steel_scissors", 2, kScissors)},
    {"steel_sheet", mix("default:steel_ingot steel_scissors", 5, kScissors)},
    {"brass_sheet", mix("brass_ingot steel_scissors", 5, kScissors)},
    {"coarse_steel_sheet", mix("steel_sheet scraper", 1, "scraper")},
    {"steel_scissors", mix("default:stick default:steel_ingot")},
    {"hammer", mix("default:stick metal_bar")},
    {"bulb", grid("vessels:glass_bottle wolfram_wire - / steel_stripe steel_scissors -", 1, kScissors)},
    {"lampshade", mix("wool:white metal_wire steel_scissors", 3, kScissors)},
    {"plastic_sheet", cooked("default:leaves", 10)},
    {"plastic_strip", mix("steel_scissors plastic_sheet", 2, kScissors)},  // in a row the other way round: cornices
    {"metal_wire", mix("metal_bar steel_scissors", 5, kScissors)},
    {"metal_chain", mix("metal_wire metal_wire metal_wire")},
    {"four_bulbs_set", mix("bulb bulb bulb bulb")},
    {"wolfram_wire", mix("wolfram_ingot steel_scissors", 4, kScissors)},
    {"silver_wire", mix("moreores:silver_ingot steel_scissors", 4, kScissors)},
    {"four_lampshades_set", mix("lampshade lampshade lampshade lampshade")},
    {"digital_dial", grid("plastic_sheet dye:white dye:black / steel_scissors - -", 1, kScissors)},
    {"brass_ingot", cooked("copper_and_tin", 8)},
    {"steel_stripe", mix("steel_sheet steel_scissors", 4, kScissors)},
    {"brass_stripe", mix("brass_sheet steel_scissors", 4, kScissors)},
    {"gear", mix("steel_sheet default:tin_ingot steel_scissors", 1, kScissors)},
    {"spring", mix("metal_wire metal_wire")},
    {"wax_lump", cooked("oil_source", 10)},
    {"wax_candle", mix("wax_lump", 2)},
    {"chainlink", grid("metal_wire metal_wire metal_wire / metal_wire metal_wire metal_wire / "
                       "metal_wire metal_wire metal_wire")},
    {"terracotta_fragment", cooked("clay_and_iron", 12)},
    {"porcelain_fragment", cooked("clay_and_sand", 15)},
    {"clay_and_iron", mix("default:clay_lump default:iron_lump")},
    {"clay_and_sand", mix("default:clay_lump default:sand")},
    {"copper_and_tin", mix("default:copper_ingot default:tin_ingot")},
    {"copper_and_zinc", mix("default:copper_ingot zinc_ingot")},
    {"marble_sheet", mix("stairs:slab_marble hammer", 2, "hammer")},
    {"syphon", grid("steel_sheet metal_bar steel_scissors")},
};

/// Boards, planks and drawers; W stands for the wood.
struct WoodItem {
  // An empty title marks a further recipe for an item that another row registers, so each name
  // needs exactly one row with a title.
  std::string_view name, title;
  Craft craft;
};
constexpr WoodItem kWoodItems[] = {
    {"board", "Board", mix("default:Wwood saw", 4, "saw")},
    {"board", "", mix("stairs:slab_Wwood saw", 2, "saw")},
    {"plank", "Plank", mix("Wboard saw", 2, "saw")},
    {"drawer", "Drawer", grid("Wplank Wplank Wplank / Wplank Wboard -")},
};

void register_wood_items(Server& server) {
  for (const Wood& wood : kWoods)
    for (const WoodItem& row : kWoodItems) {
      const std::string name = std::string(wood.prefix) + std::string(row.name),
                        image = "furnex_" + std::string(wood.texture) + std::string(row.name) + ".png";
      if (!row.title.empty())
        server.content.register_craft_item(
            "furnex:" + name,
            {.description = t(std::string(wood.title) + std::string(row.title)), .inventory_image = image});
      // The row is const and serves every wood, so a copy is changed. craft.cells only refers to
      // the text in cells, which must therefore live until register_recipe returns.
      Craft craft = row.craft;
      // A prefix of pine_ turns "default:Wwood saw" into "default:pine_wood saw", and an empty one
      // gives "default:wood saw". Each capital W is replaced, so a template can't use that letter
      // for anything else.
      const std::string cells = replace_all(std::string(craft.cells), "W", wood.prefix);
      craft.cells = cells;
      register_recipe(server, name, craft);
    }
}

}  // namespace

void register_ingredients(Server& server) {
  register_wood_items(server);
  // The colon before the bucket's name allows a prefix other than the registering mod's own.
  server.packages.get<bucket::Bucket>().register_liquid(
      {{"furnex:oil_source", "furnex:oil_flowing", ":craft_ingredients:oil_bucket", true},
       "furnex_oil_bucket.png",
       "Oil Bucket"});
  for (const Ingredient& row : kIngredients) {
    // "saw" becomes the item furnex:saw with the image furnex_saw.png, so a new row needs a
    // picture named to match.
    const std::string name(row.name);
    server.content.register_craft_item(
        "furnex:" + name, {.description = t(title_of(name)), .inventory_image = "furnex_" + name + ".png"});
    register_recipe(server, name, row.craft);
  }
}

}  // namespace furnex
