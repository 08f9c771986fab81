// The land that is made of the `mapgen_*` aliases alone: what takes the place of biomes and trees there.
#include "engine/base/random.h"
#include "engine/mapgen/land.h"

namespace engine {
namespace {

// Gives what the kinds of land share, so a caller changes only what differs before storing it.
// `y_min` is the lowest height of the land; the shores drop it again.
BiomeDef biome(std::string name, double heat, double humidity, std::string top, std::string filler, int y_min) {
  return {.name = std::move(name),
          .node_top = std::move(top),
          .depth_top = 1,
          .node_filler = std::move(filler),
          .depth_filler = 3,
          .node_cave_liquid = "mapgen_water_source mapgen_lava_source",
          .node_dungeon = "mapgen_cobble",
          .node_dungeon_alt = "mapgen_mossycobble",
          .node_dungeon_stair = "mapgen_stair_cobble",
          .y_min = y_min,
          .heat_point = heat,
          .humidity_point = humidity};
}

/// A trunk with a crown around its top: full in the middle, thin at the edges.
Schematic tree(std::string_view trunk, std::string_view leaves, int height, int radius, int crown,
               std::string_view fruit = {}) {
  // Two layers more than the trunk is high: one for the ground under it, one for the leaves on
  // top. Height 5 and radius 2 give 5 x 7 x 5 cells.
  Schematic s{.size = {2 * radius + 1, height + 2, 2 * radius + 1}};
  s.cells.resize(size_t(s.size.x * s.size.y * s.size.z));
  // The crown has `crown` + 1 layers: with height 5 and crown 4 it fills y = 2 to 6.
  for (int z = -radius; z <= radius; ++z)
    for (int y = height + 1 - crown; y <= height + 1; ++y)
      for (int x = -radius; x <= radius; ++x) {
        // The larger of both distances makes square layers. The one above the trunk is a node
        // narrower on each side.
        const int out = std::max(std::abs(x), std::abs(z)), edge = y > height ? radius - 1 : radius;
        if (out > edge) continue;
        // Fruit hangs only right beside the middle column, where the sum divides by 3: x = 1, y =
        // 2, z = 0 has one. Negative sums work too, as -3 % 3 is 0.
        const bool is_fruit = !fruit.empty() && out == 1 && (x + y + z) % 3 == 0;
        // With radius 1 the top layer is a single cell; `edge == 0` keeps that one certain though
        // it is an edge.
        s.at({x + radius, y, z + radius}) = {.node = is_fruit ? fruit : leaves,
                                             .probability = out < edge || edge == 0 ? 1.0f : 0.55f};
      }
  // Must come after the leaves, since it overwrites them in the middle column. The leaf at height
  // + 1 stays as the tip.
  for (int y = 0; y <= height; ++y) s.at({radius, y, radius}) = {.node = trunk, .force = y > 0};
  // Clears the trunk's lowest cell again, so the bottom layer holds nothing but default cells.
  s.at({radius, 0, radius}) = {};
  return s;
}

/// Rings of needles that grow towards the ground.
Schematic pine(int height) {
  constexpr int kRadius = 2;
  // Needles end at height + 1, so the topmost layer stays at its default.
  Schematic s{.size = {2 * kRadius + 1, height + 3, 2 * kRadius + 1}};
  s.cells.resize(size_t(s.size.x * s.size.y * s.size.z));
  for (int y = height + 1; y > height / 3; --y)
    for (int z = -kRadius; z <= kRadius; ++z)
      for (int x = -kRadius; x <= kRadius; ++x) {
        // Counted from the tip, each third layer is one wider. With the extra from the fifth layer
        // on, a pine of 11 has the limits 0, 1, 1, 2, 2, 2, 3, 2, 2 from y = 12 down to 4.
        const int below = height + 1 - y, wide = below == 0 ? 0 : 1 + (below % 3 == 0 && below > 2);
        // The sum of both distances makes diamonds; a limit of 3 cuts off only the four corners of
        // the 5 x 5 square.
        if (std::abs(x) + std::abs(z) > wide + (below > 3)) continue;
        s.at({x + kRadius, y, z + kRadius}).node = "mapgen_pine_needles";
      }
  for (int y = 1; y <= height; ++y) s.at({kRadius, y, kRadius}) = {.node = "mapgen_pine_tree", .force = true};
  return s;
}

// `biomes` is a list in one string, such as "wood grass"; its names and `schematic` must match
// those that `v6_land` gives.
DecorationDef wood(std::string_view place_on, std::string schematic, std::string biomes, double offset, double scale,
                   int seed) {
  return {.deco_type = DecorationType::schematic,
          .place_on = place_on,
          .noise_params = NoiseSpec{.offset = offset, .scale = scale, .spread = {200, 200, 200}, .seed = seed},
          .biomes = NameList(biomes),
          .y_min = 1,
          .place_center_x = true,
          .place_center_z = true,
          .schematic = std::move(schematic),
          .rotation = Rotation::random};
}

}  // namespace

// Six climates on land come first, then a sea is derived from each, and a swamp for the jungle: 13
// biomes. Decorations find biomes and schematics by name, so a renamed one must be changed in both
// places.
LandSet v6_land() {
  LandSet set;
  const auto temperate = [&](const std::string& name, double heat, double humidity) {
    set.biomes.push_back(biome(name, heat, humidity, "mapgen_dirt_with_grass", "mapgen_dirt", 1));
  };
  temperate("grass", 50, 35);
  temperate("wood", 55, 65);
  temperate("jungle", 86, 65);
  BiomeDef desert = biome("desert", 90, 16, "mapgen_desert_sand", "mapgen_desert_sand", 1);
  desert.node_stone = desert.node_dungeon = "mapgen_desert_stone";
  // Otherwise the mossy cobble from `biome` would stay among the desert stone.
  desert.node_dungeon_alt.reset();
  desert.node_dungeon_stair = "mapgen_stair_desert_stone";
  set.biomes.push_back(std::move(desert));
  BiomeDef taiga = biome("taiga", 22, 70, "mapgen_dirt_with_snow", "mapgen_dirt", 1);
  taiga.node_dust = "mapgen_snow";
  set.biomes.push_back(std::move(taiga));
  BiomeDef tundra = biome("tundra", 10, 25, "mapgen_dirt_with_snow", "mapgen_dirt", 1);
  tundra.node_dust = "mapgen_snowblock";
  set.biomes.push_back(std::move(tundra));
  // What lies under water, in the same climates.
  for (size_t i = 0, count = set.biomes.size(); i < count; ++i) {
    // A copy, because the `push_back` below may move the whole list. The count is taken before the
    // loop, so that seas don't get seas of their own.
    BiomeDef shore = set.biomes[i];
    // Read before the name changes. Only taiga (22) and tundra (10) are cold.
    const bool cold = *shore.heat_point < 30, wet = shore.name == "jungle";
    shore.name += "_sea";
    shore.y_min.reset();
    // Land begins at 1, so a sea ends at 0. The jungle's ends at -1 and leaves 0 to the swamp.
    shore.y_max = wet ? -1 : 0;
    shore.node_dust.reset();
    shore.node_top = shore.node_filler = cold ? "mapgen_gravel" : "mapgen_sand";
    if (cold) {
      shore.node_water_top = "mapgen_ice";
      shore.depth_water_top = 2;
    }
    if (wet) {
      // Copied while `shore` is still whole; it keeps the jungle's climate but covers the single
      // layer y = 0.
      BiomeDef swamp = shore;
      swamp.name = "swamp";
      swamp.y_min = swamp.y_max = 0;
      swamp.node_top = swamp.node_filler = "mapgen_dirt";
      set.biomes.push_back(std::move(swamp));
    }
    set.biomes.push_back(std::move(shore));
  }

  set.schematics = {{"apple", tree("mapgen_tree", "mapgen_leaves", 5, 2, 4, "mapgen_apple")},
                    {"tree", tree("mapgen_tree", "mapgen_leaves", 5, 2, 4)},
                    {"jungle", tree("mapgen_jungletree", "mapgen_jungleleaves", 11, 3, 5)},
                    {"pine", pine(11)}};
  // Both "tree" and "apple" grow in the wood, only "apple" on the grass; desert and tundra get no
  // trees.
  set.decorations = {wood("mapgen_dirt_with_grass", "tree", "wood", 0.012, 0.012, 2),
                     wood("mapgen_dirt_with_grass", "apple", "wood grass", 0.002, 0.003, 2),
                     wood("mapgen_dirt_with_grass", "jungle", "jungle", 0.03, 0.015, 2),
                     wood("mapgen_dirt_with_snow", "pine", "taiga", 0.014, 0.014, 2)};
  set.decorations.push_back({.place_on = "mapgen_dirt_with_grass",
                             .fill_ratio = 0.08,
                             .biomes = NameList("jungle"),
                             .y_min = 1,
                             .decoration = "mapgen_junglegrass"});
  return set;
}

}  // namespace engine
