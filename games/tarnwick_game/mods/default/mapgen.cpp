/*
 * Connects the map generator to this package's nodes, then has ores, decorations and, outside
 * `v6`, biomes registered. The `add_land_` calls run for every generator; the world's `mg_name`
 * only decides which of the functions in `Default` are called afterwards.
 */
#include "default/parts.h"

namespace default_ {
namespace {

/// What the generator calls its materials. All but the first three are for `v6` alone.
constexpr std::pair<std::string_view, std::string_view> kMaterials[] = {
    {"stone", "default:stone"},
    {"water_source", "default:water_source"},
    {"river_water_source", "default:river_water_source"},
    {"lava_source", "default:lava_source"},
    {"dirt", "default:dirt"},
    {"dirt_with_grass", "default:dirt_with_grass"},
    {"sand", "default:sand"},
    {"gravel", "default:gravel"},
    {"desert_stone", "default:desert_stone"},
    {"desert_sand", "default:desert_sand"},
    {"dirt_with_snow", "default:dirt_with_snow"},
    {"snowblock", "default:snowblock"},
    {"snow", "default:snow"},
    {"ice", "default:ice"},
    {"tree", "default:tree"},
    {"leaves", "default:leaves"},
    {"apple", "default:apple"},
    {"jungletree", "default:jungletree"},
    {"jungleleaves", "default:jungleleaves"},
    {"junglegrass", "default:junglegrass"},
    {"pine_tree", "default:pine_tree"},
    {"pine_needles", "default:pine_needles"},
    {"cobble", "default:cobble"},
    {"stair_cobble", "stairs:stair_cobble"},
    {"mossycobble", "default:mossycobble"},
    {"stair_desert_stone", "stairs:stair_desert_stone"},
};

}  // namespace

void register_mapgen(Server& server, Default& default_) {
  // Each material becomes an alias with a prefix, so `stone` makes `mapgen_stone` stand for
  // `default:stone`. The aliases are made for every generator, even those that only `v6` asks for.
  for (const auto& [material, node] : kMaterials)
    server.content.register_alias("mapgen_" + std::string(material), std::string(node));
  add_land_biomes(server.content, default_);
  add_land_ores(server.content, default_);
  add_land_decorations(server, default_);

  // `v6` takes its own ores and decorations and registers no biomes here.
  if (server.world_setting("mg_name") == "v6") {
    default_.register_mgv6_ores();
    default_.register_mgv6_decorations();
  } else {
    default_.register_biomes();  // the others name them
    default_.register_ores();
    default_.register_decorations();
  }
}

}  // namespace default_
