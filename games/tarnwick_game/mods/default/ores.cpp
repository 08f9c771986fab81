/*
 * Registers the ore nodes and the mineral blocks from one table. Whether a row has a `drop`
 * decides if it is treated as an ore or as a block, and this sets texture, ground flag and drop
 * together. The translator and the sound functions in `default_` are called at once, so they must
 * be in place beforehand.
 */
#include "default/parts.h"

namespace default_ {
namespace {

struct Row {
  std::string_view name, description;
  std::string_view tile;  // an ore's lies over plain stone
  std::string_view groups;
  // An ore row without a drop would be registered as a block.
  std::string_view drop{};  // "" = itself
  // Chooses metal sounds over those of stone; coal, mese and diamond blocks keep the latter.
  bool metal = false;
};

// Each ore with the block of its mineral.
constexpr Row kRows[] = {
    {"stone_with_coal", "Coal Ore", "mineral_coal", "cracky=3", "default:coal_lump"},
    {"coalblock", "Coal Block", "coal_block", "cracky=3"},
    {"stone_with_iron", "Iron Ore", "mineral_iron", "cracky=2", "default:iron_lump"},
    {"steelblock", "Steel Block", "steel_block", "cracky=1 level=2", "", true},
    {"stone_with_copper", "Copper Ore", "mineral_copper", "cracky=2", "default:copper_lump"},
    {"copperblock", "Copper Block", "copper_block", "cracky=1 level=2", "", true},
    {"stone_with_tin", "Tin Ore", "mineral_tin", "cracky=2", "default:tin_lump"},
    {"tinblock", "Tin Block", "tin_block", "cracky=1 level=2", "", true},
    {"bronzeblock", "Bronze Block", "bronze_block", "cracky=1 level=2", "", true},
    {"stone_with_mese", "Mese Ore", "mineral_mese", "cracky=1", "default:mese_crystal"},
    {"mese", "Mese Block", "mese_block", "cracky=1 level=2"},
    {"stone_with_gold", "Gold Ore", "mineral_gold", "cracky=2", "default:gold_lump"},
    {"goldblock", "Gold Block", "gold_block", "cracky=1", "", true},
    {"stone_with_diamond", "Diamond Ore", "mineral_diamond", "cracky=1", "default:diamond"},
    {"diamondblock", "Diamond Block", "diamond_block", "cracky=1 level=3"},
};

}  // namespace

void register_ores(Server& server, Default& default_) {
  for (const Row& row : kRows) {
    const bool is_ore = !row.drop.empty();
    ItemDef def{.description = default_.get_translator(row.description), .groups = row.groups};
    // An ore overlays its mineral on stone, as in `default_stone.png^default_mineral_coal.png`,
    // while a block uses its own texture, as in `default_coal_block.png`.
    def.tiles = {(is_ore ? "default_stone.png^default_" : "default_") + std::string(row.tile) + ".png"};
    // Blocks are built by players and so are not natural ground, except mese, which is corrected
    // below.
    def.is_ground_content = is_ore;
    if (is_ore) def.drop = std::string(row.drop);
    def.sounds = row.metal ? default_.node_sound_metal_defaults({}) : default_.node_sound_stone_defaults({});
    server.content.register_node("default:" + std::string(row.name), std::move(def));
  }
  // Has to follow the loop, since the node must exist first. Mese drops itself and thus counts as
  // a block above, yet the ore tables also place it in the ground, so it needs the flag; it also
  // glows faintly.
  server.content.override_item("default:mese", [](ItemDef& def) {
    def.is_ground_content = true;
    def.paramtype = engine::ParamType::light;
    def.light_source = 3;
  });
}

}  // namespace default_
