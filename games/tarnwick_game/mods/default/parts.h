#pragma once
#include "default/default.h"

// The package's files in the order in which `init` runs them. Later ones rely on earlier ones.
namespace default_ {

// functions
void add_node_sounds(Default& default_);
void register_growth_rules(Server& server, Default& default_);
void add_fence_registrars(Server& server, Default& default_);
void add_leafdecay(Server& server, Default& default_);
void add_action_log(Server& server, Default& default_);
void add_interaction(Server& server, Default& default_);
// trees
void add_saplings(Server& server, Default& default_);
void add_tree_shapes(Server& server, Default& default_);
void register_schematics(Server& server);
// nodes
void register_stone_and_soil(Server& server, Default& default_);
struct SaplingRow {
  std::string_view kind;  // the tree or bush that it belongs to
  std::string_view name, description, texture;
  double flammable = 2;
  engine::Box selection{};
  Pos from{}, to{};  // what its tree may fill, relative to the sapling
  int interval = 4;
};
void register_sapling_node(Server& server, Default& default_, const SaplingRow& row);
void register_tree_nodes(Server& server, Default& default_);
void register_ores(Server& server, Default& default_);
void register_plants(Server& server, Default& default_);
void register_bushes(Server& server, Default& default_);
void register_sea_and_liquids(Server& server, Default& default_);
void register_bookshelf_and_signs(Server& server, Default& default_);
void register_building_nodes(Server& server, Default& default_);
// the rest
void register_chests(Server& server, Default& default_);
void register_furnace(Server& server, Default& default_);
void register_torches(Server& server, Default& default_);
void register_tools(Server& server, Default& default_);
void register_item_entity(Server& server);
void register_craft_items(Server& server, Default& default_);
void register_books(Server& server, Default& default_);
void register_crafting(Server& server);
void add_land_biomes(engine::Content& content, Default& default_);
void add_land_ores(engine::Content& content, Default& default_);
void add_land_decorations(Server& server, Default& default_);
void register_mapgen(Server& server, Default& default_);
void lower_chat_privileges(Server& server, Default& default_);
void register_aliases(Server& server);
void add_legacy(Server& server, Default& default_);

/// This package's picture of that name.
inline std::string texture(std::string_view name, std::string_view suffix = {}) {
  return "default_" + std::string(name) + std::string(suffix) + ".png";
}

}  // namespace default_
