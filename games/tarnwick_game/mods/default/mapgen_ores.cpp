/*
 * Lists the ores of the land in three shapes, bands, blobs and clusters, and expands each row into
 * an engine `OreDef` through `band`, `blob` or `cluster`. There are two independent sets, one for
 * generators with biomes and an old one without bands. `add_land_ores` stores a function for each
 * set in `default_`, and nothing is registered until one of them is called. The order inside these
 * functions matters, because an ore replaces only the nodes named in its `wherein`.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::NoiseSpec;
using engine::OreDef;
using engine::OreType;

// The ends of the height range, the same as those of the biome bands.
constexpr int kDeep = -31000, kHigh = 31000;

/// Clusters in stone: one in `spacing`³ nodes, of so many ores within a cube of edge `size`.
struct ClusterRow {
  std::string_view ore;
  // `ores` has to fit into `size`³ nodes. Coal above 1025 has 9 ores in a cube of 27 nodes, once
  // in 8³ = 512 nodes, or about 1.8% of the stone.
  int y_min, y_max, spacing, ores, size;
};
/// Rounded clumps.
struct BlobRow {
  std::string_view ore;
  // Can name several nodes, as the old sand does with two kinds of stone.
  engine::Names wherein;
  // The seed is the only part of the shape noise that differs between blobs.
  int y_min, y_max, seed;
  // Empty means no limit by biome. Only the new dirt sets it, which keeps it out of deserts,
  // savanna and the cold.
  engine::Names biomes{};
};
/// Bands that rise and fall around a height.
struct BandRow {
  std::string_view ore, wherein;
  // The mean height of the middle of the band, not its lower edge.
  int height, thickness;
  std::string_view biome;
};

// All bands use the same noise, so those of one biome rise and fall together and never cross: the
// desert's three keep their middles at distances of 4 and 3 nodes. Giving one its own seed would
// let them cut into each other.
constexpr BandRow kBands[] = {
    {"default:silver_sandstone", "default:stone", 28, 4, "cold_desert"},
    {"default:silver_sandstone", "default:stone", 24, 2, "cold_desert"},
    {"default:desert_sandstone", "default:desert_stone", 28, 4, "desert"},
    {"default:desert_sandstone", "default:desert_stone", 24, 2, "desert"},
    {"default:sandstone", "default:desert_stone", 21, 2, "desert"},
};

constexpr BlobRow kBlobs[] = {
    {"default:clay", "default:sand", -15, 0, -316},
    {"default:silver_sand", "default:stone", kDeep, kHigh, 2316},
    {"default:dirt", "default:stone", -31, kHigh, 17676,
     "taiga snowy_grassland grassland coniferous_forest deciduous_forest deciduous_forest_shore rainforest "
     "rainforest_swamp"},
    {"default:gravel", "default:stone", kDeep, kHigh, 766},
};

// The height ranges of one ore do not overlap here, so a single row decides its density at any
// depth. Between 65 and 1024 there is none of these ores.
constexpr ClusterRow kClusters[] = {
    {"default:stone_with_coal", 1025, kHigh, 8, 9, 3},
    {"default:stone_with_coal", -127, 64, 8, 8, 3},
    {"default:stone_with_coal", kDeep, -128, 12, 30, 5},
    {"default:stone_with_tin", 1025, kHigh, 10, 5, 3},
    {"default:stone_with_tin", -127, -64, 13, 4, 3},
    {"default:stone_with_tin", kDeep, -128, 10, 5, 3},
    {"default:stone_with_copper", 1025, kHigh, 9, 5, 3},
    {"default:stone_with_copper", -127, -64, 12, 4, 3},
    {"default:stone_with_copper", kDeep, -128, 9, 5, 3},
    {"default:stone_with_iron", 1025, kHigh, 9, 12, 3},
    {"default:stone_with_iron", -255, -128, 7, 5, 3},
    {"default:stone_with_iron", kDeep, -256, 12, 29, 5},
    {"default:stone_with_gold", 1025, kHigh, 13, 5, 3},
    {"default:stone_with_gold", -511, -256, 15, 3, 2},
    {"default:stone_with_gold", kDeep, -512, 13, 5, 3},
    {"default:stone_with_mese", 1025, kHigh, 14, 5, 3},
    {"default:stone_with_mese", -1023, -512, 18, 3, 2},
    {"default:stone_with_mese", kDeep, -1024, 14, 5, 3},
    {"default:stone_with_diamond", 1025, kHigh, 15, 4, 3},
    {"default:stone_with_diamond", -2047, -1024, 17, 4, 3},
    {"default:stone_with_diamond", kDeep, -2048, 15, 4, 3},
    {"default:mese", 1025, kHigh, 36, 3, 2},
    {"default:mese", -4095, -2048, 36, 3, 2},
    {"default:mese", kDeep, -4096, 28, 5, 3},
};

constexpr BlobRow kOldBlobs[] = {
    {"default:clay", "default:sand", -15, 0, -316},
    {"default:sand", "default:stone default:desert_stone", -31, 0, 2316},
    {"default:dirt", "default:stone", -31, kHigh, 17676},
    {"default:gravel", "default:stone", kDeep, kHigh, 766},
};

// Here ranges do overlap and add up: at y -100 coal comes both from the small clusters of 8 and
// from the large ones of 27.
constexpr ClusterRow kOldClusters[] = {
    {"default:stone_with_coal", 1025, kHigh, 8, 9, 3},
    {"default:stone_with_coal", kDeep, 64, 8, 8, 3},
    {"default:stone_with_coal", kDeep, 0, 24, 27, 6},
    {"default:stone_with_iron", 1025, kHigh, 9, 12, 3},
    {"default:stone_with_iron", kDeep, 0, 7, 5, 3},
    {"default:stone_with_iron", kDeep, -64, 24, 27, 6},
    {"default:stone_with_copper", 1025, kHigh, 9, 5, 3},
    {"default:stone_with_copper", -63, -16, 12, 4, 3},
    {"default:stone_with_copper", kDeep, -64, 9, 5, 3},
    {"default:stone_with_tin", 1025, kHigh, 10, 5, 3},
    {"default:stone_with_tin", -127, -32, 13, 4, 3},
    {"default:stone_with_tin", kDeep, -128, 10, 5, 3},
    {"default:stone_with_gold", 1025, kHigh, 13, 5, 3},
    {"default:stone_with_gold", -255, -64, 15, 3, 2},
    {"default:stone_with_gold", kDeep, -256, 13, 5, 3},
    {"default:stone_with_mese", 1025, kHigh, 14, 5, 3},
    {"default:stone_with_mese", -255, -64, 18, 3, 2},
    {"default:stone_with_mese", kDeep, -256, 14, 5, 3},
    {"default:stone_with_diamond", 1025, kHigh, 15, 4, 3},
    {"default:stone_with_diamond", -255, -128, 17, 4, 3},
    {"default:stone_with_diamond", kDeep, -256, 15, 4, 3},
    {"default:mese", 1025, kHigh, 36, 3, 2},
    {"default:mese", kDeep, -1024, 36, 3, 2},
};

// Clusters form in plain stone alone. Desert stone, sandstone and whatever bands or blobs have
// already replaced get none.
OreDef cluster(const ClusterRow& row) {
  return {.ore = std::string(row.ore),
          .wherein = "default:stone",
          .clust_scarcity = row.spacing * row.spacing * row.spacing,
          .clust_num_ores = row.ores,
          .clust_size = row.size,
          .y_min = row.y_min,
          .y_max = row.y_max};
}

OreDef blob(const BlobRow& row) {
  // Blobs share one rarity and size, one in 16³ = 4096 nodes within a cube of edge 5; the noise
  // then rounds them off.
  OreDef def{.ore_type = OreType::blob,
             .ore = std::string(row.ore),
             .wherein = row.wherein,
             .clust_scarcity = 16 * 16 * 16,
             .clust_size = 5,
             .y_min = row.y_min,
             .y_max = row.y_max,
             .noise_params = NoiseSpec{
                 .offset = 0.5, .scale = 0.2, .spread = {5, 5, 5}, .seed = row.seed, .octaves = 1, .persistence = 0}};
  // Left unset when empty, so that the blob is not tied to an empty list.
  if (!row.biomes.empty()) def.biomes = row.biomes;
  return def;
}

OreDef band(const BandRow& row) {
  // How far the middle of a band can move from its height. It is the scale of the noise and also
  // sets the height limits.
  constexpr int kSwing = 16;
  // The extra 2 nodes on each side leave room for half of the thickest band, which is 4. A height
  // of 28 puts the middle between 12 and 44 and the limits at 10 and 46. A thicker band would be
  // cut off at its crests and troughs unless the margin grows as well.
  return {
      .ore_type = OreType::stratum,
      .ore = std::string(row.ore),
      .wherein = row.wherein,
      .y_min = row.height - kSwing - 2,
      .y_max = row.height + kSwing + 2,
      .noise_params =
          NoiseSpec{
              .offset = double(row.height), .scale = kSwing, .spread = {128, 128, 128}, .seed = 90122, .octaves = 1},
      .biomes = row.biome,
      .stratum_thickness = row.thickness};
}

}  // namespace

// `content` is held by reference and must outlive both stored functions.
void add_land_ores(engine::Content& content, Default& default_) {
  // Earlier ores stay where later ones meet them: bands, then clumps, then what miners look for.
  default_.register_ores = [&content] {
    for (const BandRow& row : kBands) content.register_ore(band(row));
    for (const BlobRow& row : kBlobs) content.register_ore(blob(row));
    for (const ClusterRow& row : kClusters) content.register_ore(cluster(row));
  };
  default_.register_mgv6_ores = [&content] {
    // Blobs still come before clusters, for the same reason as above.
    for (const BlobRow& row : kOldBlobs) content.register_ore(blob(row));
    for (const ClusterRow& row : kOldClusters) content.register_ore(cluster(row));
  };
}

}  // namespace default_
