/*
 * Registers the recipes for the game's building nodes, along with tool repair, the cooking of
 * nodes and the fuel values of wood, plants and the like. Irregular patterns are written out as
 * text, while patterns that fill a square with one item are kept as a name and an edge length and
 * expanded on registration. Everything goes through the server's craft hook in a single pass.
 * Items and groups are named by plain strings, so a typing error here still compiles.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// Output with its yield first, then the grid, where "-" keeps a cell empty: a steel sign takes six
// ingots above one centred stick and gives 3. A tree trunk gives 4 planks but a bush stem only 1.
// The rows for bronze, snow and the sands undo squares from the next table, so their yields must
// equal the cells used there, for instance 4 sand for a 2x2 sandstone.
constexpr std::pair<std::string_view, std::string_view> kRecipes[] = {
    {"default:wood 4", "default:tree"},
    {"default:junglewood 4", "default:jungletree"},
    {"default:pine_wood 4", "default:pine_tree"},
    {"default:acacia_wood 4", "default:acacia_tree"},
    {"default:aspen_wood 4", "default:aspen_tree"},
    {"default:wood", "default:bush_stem"},
    {"default:acacia_wood", "default:acacia_bush_stem"},
    {"default:pine_wood", "default:pine_bush_stem"},
    {"default:sign_wall_steel 3",
     "default:steel_ingot default:steel_ingot default:steel_ingot / default:steel_ingot default:steel_ingot "
     "default:steel_ingot / - group:stick -"},
    {"default:sign_wall_wood 3",
     "group:wood group:wood group:wood / group:wood group:wood group:wood / - group:stick -"},
    {"default:bronze_ingot 9", "default:bronzeblock"},
    {"default:snow 9", "default:snowblock"},
    {"default:sand 4", "default:sandstone"},
    {"default:desert_sand 4", "default:desert_sandstone"},
    {"default:silver_sand 4", "default:silver_sandstone"},
    {"default:bookshelf",
     "group:wood group:wood group:wood / default:book default:book default:book / group:wood group:wood group:wood"},
    {"default:ladder_wood 5",
     "group:stick - group:stick / group:stick group:stick group:stick / group:stick - group:stick"},
    {"default:ladder_steel 15",
     "default:steel_ingot - default:steel_ingot / default:steel_ingot default:steel_ingot default:steel_ingot / "
     "default:steel_ingot - default:steel_ingot"},
    {"default:meselamp", "default:glass / default:mese_crystal"},
    {"default:large_cactus_seedling",
     "- default:cactus - / default:cactus default:cactus default:cactus / - default:cactus -"},
};

/// A square full of one item.
struct SquareRow {
  // The output may carry a count, and one craft uses up edge times edge of the item: edge 2 takes
  // 4, edge 3 takes 9.
  std::string_view output, item;
  int edge;
};
// Two kinds of rows share this table. Storage blocks pack 4 or 9 items into one, and their
// unpacking recipes, here or in craft_items.cpp, must give the same number back. Bricks and cut
// blocks return as many as they take, such as 4 for 4 or 9 for 9. One item may appear with both
// edges, as default:stone does, because the grids differ in size.
constexpr SquareRow kSquares[] = {
    {"default:coalblock", "default:coal_lump", 3},
    {"default:steelblock", "default:steel_ingot", 3},
    {"default:copperblock", "default:copper_ingot", 3},
    {"default:tinblock", "default:tin_ingot", 3},
    {"default:bronzeblock", "default:bronze_ingot", 3},
    {"default:goldblock", "default:gold_ingot", 3},
    {"default:diamondblock", "default:diamond", 3},
    {"default:mese", "default:mese_crystal", 3},
    {"default:obsidian", "default:obsidian_shard", 3},
    {"default:snowblock", "default:snow", 3},
    {"default:sandstone", "default:sand", 2},
    {"default:sandstonebrick 4", "default:sandstone", 2},
    {"default:sandstone_block 9", "default:sandstone", 3},
    {"default:desert_sandstone", "default:desert_sand", 2},
    {"default:desert_sandstone_brick 4", "default:desert_sandstone", 2},
    {"default:desert_sandstone_block 9", "default:desert_sandstone", 3},
    {"default:silver_sandstone", "default:silver_sand", 2},
    {"default:silver_sandstone_brick 4", "default:silver_sandstone", 2},
    {"default:silver_sandstone_block 9", "default:silver_sandstone", 3},
    {"default:clay", "default:clay_lump", 2},
    {"default:brick", "default:clay_brick", 2},
    {"default:stonebrick 4", "default:stone", 2},
    {"default:stone_block 9", "default:stone", 3},
    {"default:desert_stonebrick 4", "default:desert_stone", 2},
    {"default:desert_stone_block 9", "default:desert_stone", 3},
    {"default:obsidianbrick 4", "default:obsidian", 2},
    {"default:obsidian_block 9", "default:obsidian", 3},
    {"default:emergent_jungle_sapling", "default:junglesapling", 3},
};

// Input first, then output, the reverse of kRecipes. Both cobble and mossy cobble end as the same
// stone, so cooking loses the moss.
constexpr std::pair<std::string_view, std::string_view> kCooking[] = {
    {"group:sand", "default:glass"},
    {"default:obsidian_shard", "default:obsidian_glass"},
    {"default:cobble", "default:stone"},
    {"default:mossycobble", "default:stone"},
    {"default:desert_cobble", "default:desert_stone"},
};

// clang-format off
constexpr std::pair<std::string_view, double> kFuels[] = {
    {"group:tree", 30},
    {"default:aspen_tree", 22}, {"default:pine_tree", 26}, {"default:acacia_tree", 34}, {"default:jungletree", 38},
    {"group:wood", 7},
    {"default:aspen_wood", 5}, {"default:pine_wood", 6}, {"default:acacia_wood", 8}, {"default:junglewood", 9},
    {"group:sapling", 5},
    {"default:bush_sapling", 3}, {"default:acacia_bush_sapling", 4}, {"default:pine_bush_sapling", 2},
    {"default:aspen_sapling", 4}, {"default:pine_sapling", 5}, {"default:acacia_sapling", 6},
    {"default:junglesapling", 6}, {"default:emergent_jungle_sapling", 7},
    {"default:fence_aspen_wood", 5}, {"default:fence_pine_wood", 6}, {"default:fence_wood", 7},
    {"default:fence_acacia_wood", 8}, {"default:fence_junglewood", 9},
    {"default:fence_rail_aspen_wood", 3}, {"default:fence_rail_pine_wood", 4}, {"default:fence_rail_wood", 5},
    {"default:fence_rail_acacia_wood", 6}, {"default:fence_rail_junglewood", 7},
    {"default:bush_stem", 7}, {"default:acacia_bush_stem", 8}, {"default:pine_bush_stem", 6},
    {"group:leaves", 4},
    {"default:junglegrass", 3}, {"default:cactus", 15}, {"default:large_cactus_seedling", 5}, {"default:papyrus", 3},
    {"default:grass_1", 2}, {"default:dry_grass_1", 2}, {"default:fern_1", 2}, {"default:marram_grass_1", 2},
    {"default:dry_shrub", 2},
    {"default:bookshelf", 30}, {"default:ladder_wood", 7}, {"default:lava_source", 60},
    {"default:sign_wall_wood", 10}, {"default:coalblock", 370},
};
// clang-format on

}  // namespace

// In kFuels a group row sets the general figure and single items get their own beside it, for
// example 30 for group:tree and 22 for default:aspen_tree. Fences burn as long as the planks of
// their wood, and rails 2 less. A coal block's 370 is slightly more than the 360 of nine lumps at
// 40, so packing coal pays off.
void register_crafting(Server& server) {
  // A reference to the hook itself, so the calls below reach the server's own slot and not a copy.
  const auto& register_craft = server.hooks.register_craft;
  for (const auto& [output, rows] : kRecipes) register_craft(engine::shaped(output, rows));
  // Builds the grid as edge rows of edge equal cells: default:clay_brick with edge 2 becomes two
  // rows of two bricks. The item is turned into a std::string first because the vector's element
  // type is deduced from it, and a string_view would give a grid of another type.
  for (const SquareRow& row : kSquares)
    register_craft({.output = std::string(row.output),
                    .recipe = std::vector(size_t(row.edge), std::vector(size_t(row.edge), std::string(row.item)))});
  // A single rule without output or grid, as it is not tied to one tool. The negative wear is a
  // bonus: the joined tool comes out 2 percent less worn than it otherwise would.
  register_craft({.type = engine::CraftType::toolrepair, .additional_wear = -0.02});
  // The table holds the input first but cooking() takes the output first, so the names are swapped
  // here. Both are strings, and a mix-up would compile.
  for (const auto& [item, output] : kCooking) register_craft(engine::cooking(output, item));
  for (const auto& [item, burntime] : kFuels) register_craft(engine::fuel(item, burntime));
}

}  // namespace default_
