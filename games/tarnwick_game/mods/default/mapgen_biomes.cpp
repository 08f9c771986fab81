/*
 * Turns a table of climates into biomes for the engine. Each climate has one heat and humidity and
 * up to four height bands, stacked without gaps from y 31000 down to -255; one more band below
 * that is made in code. `add_land_biomes` registers nothing itself but stores a function in
 * `default_`. When that function is called, it walks the table, has `biome` translate each named
 * band into a `BiomeDef`, and passes the result to `content`.
 */
#include "default/parts.h"

namespace default_ {
namespace {

struct Dungeon {
  // Full node names with their package, unlike the names in `Ground`, because `biome` passes them
  // on without a prefix. Only cobble has a second kind of wall; the empty one of the others
  // becomes an unset alternative.
  std::string_view walls, other_walls, stair;
};
constexpr Dungeon kCobble{"default:cobble", "default:mossycobble", "stairs:stair_cobble"};
constexpr Dungeon kIce{"default:ice", "", "stairs:stair_ice"};
constexpr Dungeon kDesertStone{"default:desert_stone", "", "stairs:stair_desert_stone"};
constexpr Dungeon kSandstone{"default:sandstonebrick", "", "stairs:stair_sandstone_block"};

/// The ground of one height band. Node names without their package; "" and 0 are left to the generator.
struct Ground {
  std::string_view name{};
  // The defaults are the two ends of the stack: the highest band of a climate names only `y_min`
  // and the sea only `y_max`. The -255 must stay one above the -256 where the deep band begins, or
  // a gap or an overlap appears. Bands between must meet too, as tundra does with 47 and up, 2 to
  // 46, -3 to 1, and -4 down.
  int y_min = -255, y_max = 31000;
  std::string_view top{}, filler{};
  int filler_depth = 0;
  // `cave_liquid` is the exception among these names: it is passed on unchanged, so it needs its
  // package and can list several nodes separated by spaces.
  std::string_view stone{}, dust{}, water_top{}, river_water{}, riverbed{}, cave_liquid{};
  int blend = 0;
  Dungeon dungeon = kCobble;
};

// Completes a sea band inside the constant table. It overwrites top, filler, filler depth and cave
// liquid, so setting those in the argument has no effect, while the rest is kept: the icesheet's
// ocean keeps its snow dust and its ice on the water.
constexpr Ground ocean(Ground ground) {
  ground.top = ground.filler = "sand";
  ground.filler_depth = 3;
  ground.cave_liquid = "default:water_source";
  return ground;
}

/// Grounds of one climate, from the highest to the sea. Below them, all lie on the same deep stone.
struct Family {
  std::string_view name;
  // Shared by all bands of the climate and by the deep one, so that height alone decides between
  // them.
  double heat, humidity;
  // A climate with fewer than four bands leaves the last entries with empty names, which
  // registration skips. A fifth band needs a larger array.
  std::array<Ground, 4> grounds;
};

// clang-format off
constexpr Family kFamilies[] = {
    {"icesheet", 0, 73, {{
        {.name = "icesheet", .y_min = -8, .top = "snowblock", .filler = "snowblock", .filler_depth = 3,
         .stone = "cave_ice", .dust = "snowblock", .water_top = "ice", .river_water = "ice", .riverbed = "gravel",
         .dungeon = kIce},
        ocean({.name = "icesheet_ocean", .y_max = -9, .dust = "snowblock", .water_top = "ice"}),
    }}},
    {"tundra", 0, 40, {{
        {.name = "tundra_highland", .y_min = 47, .dust = "snow", .riverbed = "gravel"},
        {.name = "tundra", .y_min = 2, .y_max = 46, .top = "permafrost_with_stones", .filler = "permafrost",
         .filler_depth = 1, .riverbed = "gravel", .blend = 4},
        {.name = "tundra_beach", .y_min = -3, .y_max = 1, .top = "gravel", .filler = "gravel", .filler_depth = 2,
         .riverbed = "gravel", .blend = 1},
        ocean({.name = "tundra_ocean", .y_max = -4, .riverbed = "gravel", .blend = 1}),
    }}},
    {"taiga", 25, 70, {{
        {.name = "taiga", .y_min = 4, .top = "dirt_with_snow", .filler = "dirt", .filler_depth = 3, .dust = "snow",
         .riverbed = "sand"},
        ocean({.name = "taiga_ocean", .y_max = 3, .dust = "snow", .riverbed = "sand", .blend = 1}),
    }}},
    {"snowy_grassland", 20, 35, {{
        {.name = "snowy_grassland", .y_min = 4, .top = "dirt_with_snow", .filler = "dirt", .filler_depth = 1,
         .dust = "snow", .riverbed = "sand"},
        ocean({.name = "snowy_grassland_ocean", .y_max = 3, .dust = "snow", .riverbed = "sand", .blend = 1}),
    }}},
    {"grassland", 50, 35, {{
        {.name = "grassland", .y_min = 6, .top = "dirt_with_grass", .filler = "dirt", .filler_depth = 1,
         .riverbed = "sand"},
        {.name = "grassland_dunes", .y_min = 4, .y_max = 5, .top = "sand", .filler = "sand", .filler_depth = 2,
         .riverbed = "sand", .blend = 1},
        ocean({.name = "grassland_ocean", .y_max = 3, .riverbed = "sand"}),
    }}},
    {"coniferous_forest", 45, 70, {{
        {.name = "coniferous_forest", .y_min = 6, .top = "dirt_with_coniferous_litter", .filler = "dirt",
         .filler_depth = 3, .riverbed = "sand"},
        {.name = "coniferous_forest_dunes", .y_min = 4, .y_max = 5, .top = "sand", .filler = "sand", .filler_depth = 3,
         .riverbed = "sand", .blend = 1},
        ocean({.name = "coniferous_forest_ocean", .y_max = 3, .riverbed = "sand"}),
    }}},
    {"deciduous_forest", 60, 68, {{
        {.name = "deciduous_forest", .y_min = 1, .top = "dirt_with_grass", .filler = "dirt", .filler_depth = 3,
         .riverbed = "sand"},
        {.name = "deciduous_forest_shore", .y_min = -1, .y_max = 0, .top = "dirt", .filler = "dirt", .filler_depth = 3,
         .riverbed = "sand"},
        ocean({.name = "deciduous_forest_ocean", .y_max = -2, .riverbed = "sand", .blend = 1}),
    }}},
    {"desert", 92, 16, {{
        {.name = "desert", .y_min = 4, .top = "desert_sand", .filler = "desert_sand", .filler_depth = 1,
         .stone = "desert_stone", .riverbed = "sand", .dungeon = kDesertStone},
        ocean({.name = "desert_ocean", .y_max = 3, .stone = "desert_stone", .riverbed = "sand", .blend = 1,
               .dungeon = kDesertStone}),
    }}},
    {"sandstone_desert", 60, 0, {{
        {.name = "sandstone_desert", .y_min = 4, .top = "sand", .filler = "sand", .filler_depth = 1,
         .stone = "sandstone", .riverbed = "sand", .dungeon = kSandstone},
        ocean({.name = "sandstone_desert_ocean", .y_max = 3, .stone = "sandstone", .riverbed = "sand",
               .dungeon = kSandstone}),
    }}},
    {"cold_desert", 40, 0, {{
        {.name = "cold_desert", .y_min = 4, .top = "silver_sand", .filler = "silver_sand", .filler_depth = 1,
         .riverbed = "sand"},
        ocean({.name = "cold_desert_ocean", .y_max = 3, .riverbed = "sand", .blend = 1}),
    }}},
    {"savanna", 89, 42, {{
        {.name = "savanna", .y_min = 1, .top = "dry_dirt_with_dry_grass", .filler = "dry_dirt", .filler_depth = 1,
         .riverbed = "sand"},
        {.name = "savanna_shore", .y_min = -1, .y_max = 0, .top = "dry_dirt", .filler = "dry_dirt", .filler_depth = 3,
         .riverbed = "sand"},
        ocean({.name = "savanna_ocean", .y_max = -2, .riverbed = "sand", .blend = 1}),
    }}},
    {"rainforest", 86, 65, {{
        {.name = "rainforest", .y_min = 1, .top = "dirt_with_rainforest_litter", .filler = "dirt", .filler_depth = 3,
         .riverbed = "sand"},
        {.name = "rainforest_swamp", .y_min = -1, .y_max = 0, .top = "dirt", .filler = "dirt", .filler_depth = 3,
         .riverbed = "sand"},
        ocean({.name = "rainforest_ocean", .y_max = -2, .riverbed = "sand", .blend = 1}),
    }}},
};
// clang-format on

engine::BiomeDef biome(const Family& family, const Ground& ground) {
  // Adds the package, and turns an empty name into an unset optional instead of the bare prefix
  // "default:".
  const auto node = [](std::string_view name) {
    return name.empty() ? std::nullopt : std::optional("default:" + std::string(name));
  };
  // For names that already carry their package, such as the dungeon's.
  const auto text = [](std::string_view name) {
    return name.empty() ? std::nullopt : std::optional(std::string(name));
  };
  // Ties a depth to its node, so that no depth is given for a node that is left out. The tundra
  // highland has no top, so its `depth_top` is unset, while tundra gets 1.
  const auto depth = [](std::string_view name, int nodes) {
    return name.empty() ? std::nullopt : std::optional(nodes);
  };
  // Top, water top and riverbed have the same depth in each biome that names them: 1, 10 and 2
  // nodes. Only the filler's depth comes from the table. The strings are copied here, so the
  // definition does not depend on the views in `ground`.
  return {.name = std::string(ground.name),
          .node_top = node(ground.top),
          .depth_top = depth(ground.top, 1),
          .node_filler = node(ground.filler),
          .depth_filler = depth(ground.filler, ground.filler_depth),
          .node_stone = node(ground.stone),
          .node_dust = node(ground.dust),
          .node_water_top = node(ground.water_top),
          .depth_water_top = depth(ground.water_top, 10),
          .node_river_water = node(ground.river_water),
          .node_riverbed = node(ground.riverbed),
          .depth_riverbed = depth(ground.riverbed, 2),
          .node_cave_liquid = ground.cave_liquid,
          .node_dungeon = text(ground.dungeon.walls),
          .node_dungeon_alt = text(ground.dungeon.other_walls),
          .node_dungeon_stair = text(ground.dungeon.stair),
          .y_min = ground.y_min,
          .y_max = ground.y_max,
          .vertical_blend = ground.blend ? std::optional(ground.blend) : std::nullopt,
          .heat_point = family.heat,
          .humidity_point = family.humidity};
}

}  // namespace

// The stored function keeps a reference to `content`, which must therefore still exist whenever
// the function is called.
void add_land_biomes(engine::Content& content, Default& default_) {
  default_.register_biomes = [&content] {
    for (const Family& family : kFamilies) {
      // Bands go in from the highest to the sea, followed by the deep one. Tundra thus gives five
      // biomes, its four bands and `tundra_under`.
      for (const Ground& ground : family.grounds)
        if (!ground.name.empty()) content.register_biome(biome(family, ground));
      // Must be a named string that lives through the next statement, because `Ground` only holds
      // a view of it.
      const std::string under = std::string(family.name) + "_under";
      // Fields not named here keep the defaults of `Ground`: no top, filler or stone of its own,
      // and cobble dungeons even under the deserts and the ice. Lava joins water as a cave liquid
      // only at this depth.
      content.register_biome(biome(
          family,
          {.name = under, .y_min = -31000, .y_max = -256, .cave_liquid = "default:water_source default:lava_source"}));
    }
  };
}

}  // namespace default_
