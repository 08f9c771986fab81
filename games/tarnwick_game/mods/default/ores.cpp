#include "default/parts.h"

namespace default_ {
namespace {

struct OreRow {
  std::string_view name, description, mineral, drop;
  double cracky;
};
constexpr OreRow kOres[] = {
    {"stone_with_coal", "Coal Ore", "coal", "default:coal_lump", 3},
    {"stone_with_iron", "Iron Ore", "iron", "default:iron_lump", 2},
    {"stone_with_copper", "Copper Ore", "copper", "default:copper_lump", 2},
    {"stone_with_tin", "Tin Ore", "tin", "default:tin_lump", 2},
    {"stone_with_mese", "Mese Ore", "mese", "default:mese_crystal", 1},
    {"stone_with_gold", "Gold Ore", "gold", "default:gold_lump", 2},
    {"stone_with_diamond", "Diamond Ore", "diamond", "default:diamond", 1},
};

struct BlockRow {
  std::string_view name, description, texture, groups;
  bool metal = true;
};
constexpr BlockRow kBlocks[] = {
    {"coalblock", "Coal Block", "default_coal_block.png", "cracky=3", false},
    {"steelblock", "Steel Block", "default_steel_block.png", "cracky=1 level=2"},
    {"copperblock", "Copper Block", "default_copper_block.png", "cracky=1 level=2"},
    {"tinblock", "Tin Block", "default_tin_block.png", "cracky=1 level=2"},
    {"bronzeblock", "Bronze Block", "default_bronze_block.png", "cracky=1 level=2"},
    {"mese", "Mese Block", "default_mese_block.png", "cracky=1 level=2", false},
    {"goldblock", "Gold Block", "default_gold_block.png", "cracky=1"},
    {"diamondblock", "Diamond Block", "default_diamond_block.png", "cracky=1 level=3", false},
};

}  // namespace

void register_ores(Server& server, Default& default_) {
  for (const OreRow& row : kOres) {
    ItemDef def{.description = default_.get_translator(row.description)};
    def.groups.set("cracky", row.cracky);
    def.tiles = {"default_stone.png^default_mineral_" + std::string(row.mineral) + ".png"};
    def.drop = std::string(row.drop);
    def.sounds = default_.node_sound_stone_defaults({});
    server.content.register_node("default:" + std::string(row.name), std::move(def));
  }
  for (const BlockRow& row : kBlocks) {
    ItemDef def{.description = default_.get_translator(row.description), .groups = row.groups};
    def.tiles = {std::string(row.texture)};
    def.is_ground_content = false;
    def.sounds = row.metal ? default_.node_sound_metal_defaults({}) : default_.node_sound_stone_defaults({});
    server.content.register_node("default:" + std::string(row.name), std::move(def));
  }
  server.content.override_item("default:mese", [](ItemDef& def) {
    def.is_ground_content = true;
    def.paramtype = engine::ParamType::light;
    def.light_source = 3;
  });
}

}  // namespace default_
