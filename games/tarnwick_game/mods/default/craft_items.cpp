/*
 * Registers the plain craft items of the game, such as lumps, ingots, paper and books, with the
 * recipes, smelting and fuel values that belong to them. Constant tables hold the data, and one
 * function walks through them in a fixed order: items, the edible berries, shaped recipes, the
 * book copy, cooking, fuels. Tables after the first use full names with the "default:" prefix, as
 * plain strings, so the compiler won't notice a misspelt one.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// The name has no prefix because two strings are built from it: "coal_lump" becomes the item
// "default:coal_lump" and the picture "default_coal_lump.png". Rows may leave out the groups.
struct ItemRow {
  std::string_view name, description, groups{};
};
constexpr ItemRow kItems[] = {
    {"blueberries", "Blueberries", "food_blueberries=1 food_berry=1"},
    {"book", "Book", "book=1 flammable=3"},
    {"book_written", "Book with Text", "book=1 not_in_creative_inventory=1 flammable=3"},
    {"bronze_ingot", "Bronze Ingot"},
    {"clay_brick", "Clay Brick"},
    {"clay_lump", "Clay Lump"},
    {"coal_lump", "Coal Lump", "coal=1 flammable=1"},
    {"copper_ingot", "Copper Ingot"},
    {"copper_lump", "Copper Lump"},
    {"diamond", "Diamond"},
    {"flint", "Flint"},
    {"gold_ingot", "Gold Ingot"},
    {"gold_lump", "Gold Lump"},
    {"iron_lump", "Iron Lump"},
    {"mese_crystal", "Mese Crystal"},
    {"mese_crystal_fragment", "Mese Crystal Fragment"},
    {"obsidian_shard", "Obsidian Shard"},
    {"paper", "Paper", "flammable=3"},
    {"steel_ingot", "Steel Ingot"},
    {"stick", "Stick", "stick=1 flammable=2"},
    {"tin_ingot", "Tin Ingot"},
    {"tin_lump", "Tin Lump"},
};

// Output first, then the grid: spaces part the cells and "/" parts the rows, so eight copper
// ingots around one tin ingot give 9 bronze. Where a block is unpacked, the number must match what
// the square in crafting.cpp takes, 9 for 3x3 and 4 for 2x2, or crafting back and forth would
// create or destroy items.
constexpr std::pair<std::string_view, std::string_view> kRecipes[] = {
    {"default:book", "default:paper / default:paper / default:paper"},
    {"default:bronze_ingot 9",
     "default:copper_ingot default:copper_ingot default:copper_ingot / "
     "default:copper_ingot default:tin_ingot default:copper_ingot / "
     "default:copper_ingot default:copper_ingot default:copper_ingot"},
    {"default:clay_brick 4", "default:brick"},
    {"default:clay_lump 4", "default:clay"},
    {"default:coal_lump 9", "default:coalblock"},
    {"default:copper_ingot 9", "default:copperblock"},
    {"default:diamond 9", "default:diamondblock"},
    {"default:gold_ingot 9", "default:goldblock"},
    {"default:mese_crystal",
     "default:mese_crystal_fragment default:mese_crystal_fragment default:mese_crystal_fragment / "
     "default:mese_crystal_fragment default:mese_crystal_fragment default:mese_crystal_fragment / "
     "default:mese_crystal_fragment default:mese_crystal_fragment default:mese_crystal_fragment"},
    {"default:mese_crystal 9", "default:mese"},
    {"default:mese_crystal_fragment 9", "default:mese_crystal"},
    {"default:obsidian_shard 9", "default:obsidian"},
    {"default:paper", "default:papyrus default:papyrus default:papyrus"},
    {"default:steel_ingot 9", "default:steelblock"},
    {"default:stick 4", "group:wood"},
    {"default:tin_ingot 9", "default:tinblock"},
};

// Input first, then output, the reverse of kRecipes.
constexpr std::pair<std::string_view, std::string_view> kCooking[] = {
    {"default:clay_lump", "default:clay_brick"}, {"default:copper_lump", "default:copper_ingot"},
    {"default:gold_lump", "default:gold_ingot"}, {"default:iron_lump", "default:steel_ingot"},
    {"default:tin_lump", "default:tin_ingot"},
};
// Burn times: a coal lump lasts as long as forty sheets of paper. The group row covers
// default:stick through its stick=1 above.
constexpr std::pair<std::string_view, double> kFuels[] = {{"default:book", 3},
                                                          {"default:book_written", 3},
                                                          {"default:coal_lump", 40},
                                                          {"default:paper", 1},
                                                          {"group:stick", 1}};

}  // namespace

// Calls register_craft_metadata_copy through the package table, so that slot has to be filled
// before this runs.
void register_craft_items(Server& server, Default& default_) {
  for (const ItemRow& row : kItems)
    server.content.register_craft_item("default:" + std::string(row.name),
                                       {.description = default_.get_translator(row.description),
                                        .inventory_image = "default_" + std::string(row.name) + ".png",
                                        .groups = row.groups});
  // Must follow the loop, since it alters a definition that has to exist already. A row has no
  // place for a handler.
  server.content.override_item("default:blueberries", [&](ItemDef& def) { def.on_use = server.eat(2); });
  for (const auto& [output, rows] : kRecipes) server.hooks.register_craft(engine::shaped(output, rows));
  // The ingredient comes first here and the result second, unlike in kRecipes.
  default_.register_craft_metadata_copy("default:book", "default:book_written");
  for (const auto& [item, output] : kCooking) server.hooks.register_craft(engine::cooking(output, item));
  for (const auto& [item, burntime] : kFuels) server.hooks.register_craft(engine::fuel(item, burntime));
}

}  // namespace default_
