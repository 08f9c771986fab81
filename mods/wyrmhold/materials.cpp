// What a dragon leaves, and what is made of it: bones, scales, dragonhide and its tools. Recipes for the package's
// blocks, its binder and its book.
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// A tool that is registered in the colours of both elements. The kind goes into names and
// pictures, the noun into the description.
struct ToolRow {
  std::string_view kind, noun, group, dig_group;
  double interval;
  int drop_level;
  double times[3];  // by rating 1, 2, 3
  double damage;
  std::optional<double> range;
  std::string_view recipe;  // M: scales, B: a bone
};
constexpr ToolRow kTools[] = {
    {"pick", "Pickaxe", "pickaxe", "cracky", 0.6, 3, {1.2, 0.8, 0.6}, 4, {}, "M M M / - B - / - B -"},
    {"shovel", "Shovel", "shovel", "crumbly", 0.6, 1, {0.8, 0.6, 0.4}, 4, {}, "M / B / B"},
    {"axe", "Axe", "axe", "choppy", 0.6, 1, {1.2, 0.8, 0.6}, 6, {}, "M M / M B / - B"},
    {"sword", "Sword", "sword", "snappy", 0.1, 1, {0.4, 0.2, 0.1}, 12, 6.0, "M / M / B"},
};

// The output lacks the package's prefix, which craft() adds, and may end in a count such as " 4".
// Rows without an M need no material.
struct RecipeRow {
  std::string_view output, rows;
  std::string_view material{};  // M
};
// craft() replaces capital M and B wherever they stand, so items written out in rows have to be in
// lower case.
constexpr std::string_view kSquare = "M M / M M", kAroundFurnace = "M M M / M default:furnace M / M M M";
constexpr RecipeRow kRecipes[] = {
    {"dragon_flute", "- - B / - B B / default:steelblock B -"},
    {"dragonbinder", "- - default:goldblock / - B default:goldblock / B B -"},
    {"libri_wyrmhold", "- - - / group:dragon_scales - - / group:book group:color_red -"},
    {"libri_wyrmhold", "- - - / group:dragon_scales - - / group:book group:unicolor_red -"},
    {"wood_planks_frozen", "M", "log_frozen"},
    {"wood_planks_scorched", "M", "log_scorched"},
    {"draconic_steel_forge_ice", kAroundFurnace, "stone_frozen"},
    {"draconic_steel_forge_fire", kAroundFurnace, "stone_scorched"},
    {"dragonstone_bricks_fire 4", kSquare, "dragonstone_block_fire"},
    {"dragonstone_bricks_ice 4", kSquare, "dragonstone_block_ice"},
    {"stone_bricks_frozen 4", kSquare, "stone_frozen"},
    {"stone_bricks_scorched 4", kSquare, "stone_scorched"},
};

constexpr std::string_view kBone = "wyrmhold:dragon_bone";

void craft(Server& server, std::string_view output, std::string_view rows, std::string_view material) {
  // The bone goes in first and the material last. "M / M / B" with red fire scales becomes
  // "wyrmhold:scales_fire_dragon_red / wyrmhold:scales_fire_dragon_red / wyrmhold:dragon_bone".
  std::string cells = replace_all(std::string(rows), "B", kBone);
  cells = replace_all(std::move(cells), "M", "wyrmhold:" + std::string(material));
  server.hooks.register_craft(shaped("wyrmhold:" + std::string(output), cells));
}

void register_tool(Server& server, const ToolRow& row, std::string_view name, std::string_view color, bool is_shown,
                   const Translator& t) {
  DigGroup digs{.uses = 40, .maxlevel = 3};
  // The row counts from 0 and ratings from 1: the pickaxe gets 1.2 at rating 1, 0.8 at 2 and 0.6
  // at 3.
  for (int rating = 1; rating <= 3; ++rating) digs.times[rating] = row.times[rating - 1];
  ItemDef def{.description = t("Dragonhide " + std::string(row.noun)),
              .inventory_image = "wyrmhold_dragonhide_" + std::string(row.kind) + "_" + std::string(color) + ".png",
              .wield_scale = {1.5, 1.5, 1},
              .groups = {{std::string(row.group), 1}},
              .range = row.range,
              .tool_capabilities = ToolCapabilities{.full_punch_interval = row.interval,
                                                    .max_drop_level = row.drop_level,
                                                    .dig_groups = {{std::string(row.dig_group), digs}},
                                                    .damage_groups = {{"fleshy", row.damage}}},
              .sound = {.breaks = Sound{"default_tool_breaks"}}};
  // Kept out of the creative inventory but still registered, so its recipe has something to make.
  if (!is_shown) def.groups.set("not_in_creative_inventory", 1);
  server.content.register_tool(name, std::move(def));
}

// Makes the scales of one colour and what is crafted from them: the recipe of the dragonhide block
// and the tools with theirs. Names are put together from element and colour, for instance
// wyrmhold:pick_dragonhide_fire_red, and the aliases in register_materials() depend on that
// pattern.
void register_color(Server& server, Element element, const Color& color, const Translator& t) {
  const std::string key(color.name), kind(word(element));
  const std::string scales = "scales_" + kind + "_dragon_" + key;
  server.content.register_craft_item(
      "wyrmhold:" + scales,
      {.description = t(correct_name(kind) + " Dragon Scales") + "\n" + infotext(t(correct_name(key))),
       .inventory_image = "wyrmhold_dragon_scales.png^[multiply:#" + std::string(color.hex),
       .groups = "dragon_scales=1"});
  // Six bones enclose three scales in the middle column.
  craft(server, "dragonhide_block_" + kind + "_" + key, "B M B / B M B / B M B", scales);
  const bool is_shown = key == "red" || key == "sapphire";  // one colour of each element is enough to choose from
  for (const ToolRow& row : kTools) {
    const std::string name = std::string(row.kind) + "_dragonhide_" + kind + "_" + key;
    register_tool(server, row, "wyrmhold:" + name, key, is_shown, t);
    craft(server, name, row.recipe, scales);
  }
}

}  // namespace

void register_materials(Server& server) {
  const Translator t("wyrmhold");
  server.content.register_craft_item(
      kBone, {.description = t("Dragon Bone"), .inventory_image = "wyrmhold_dragon_bone.png", .groups = "bone=1"});
  // Scales, tools and recipes follow from the colour lists, so a colour added there gets its set
  // here.
  for (const Element element : {Element::fire, Element::ice})
    for (const Color& color : colors(element)) register_color(server, element, color, t);
  for (const RecipeRow& row : kRecipes) craft(server, row.output, row.rows, row.material);

  // Both old names lead to the dragonbinder. The flute row of kRecipes names the same item through
  // this alias.
  for (const char* const old : {"wyrmhold:dragon_horn", "wyrmhold:dragon_flute"})
    server.content.register_alias(old, "wyrmhold:dragonbinder");
  // wyrmhold:axe_dragonbone becomes wyrmhold:axe_dragonhide_fire_black, so black has to stay among
  // the fire colours.
  for (const ToolRow& row : kTools) {
    const std::string kind = "wyrmhold:" + std::string(row.kind);
    server.content.register_alias(kind + "_dragonbone", kind + "_dragonhide_fire_black");
  }
  // This alias is what makes an old bestiary count as the book, since is_book() resolves names
  // before it compares them.
  server.content.force_alias("wyrmhold:bestiary", "wyrmhold:libri_wyrmhold");
  server.content.force_alias("wyrmhold:lectern", "wyrmhold:log_scorched");
}

}  // namespace wyrmhold
