/*
 * Replaces cells of a piece of land with ore. place_ores goes through the kit's ores in order, so
 * a later one finds the cells that earlier ones have already changed, and it picks the way to lay
 * each by its type. Clusters are seeded from each map block, while sheets and strata draw from one
 * generator seeded by the piece and the ore's index. A cell changes only if the ore's wherein set
 * holds its present id and the biome suits.
 */
#include <algorithm>
#include <cmath>

#include "engine/base/random.h"
#include "engine/mapgen/chunks.h"
#include "engine/mapgen/land.h"

namespace engine {
namespace {

/// Where in a piece an ore may lie.
struct Range {
  int low, high;
  bool empty() const { return low > high; }
};

// The position must lie in the piece, as nothing is checked here. An ore without biomes passes
// null and so needs no lookup.
void put(Piece& p, const Ore& ore, Pos at) {
  Cell& cell = p[at];
  if (ore.wherein.has(cell.id) && ore.in(ore.biomes.empty() ? nullptr : p.biome(at))) cell = {ore.id};
}

/// Clusters are drawn for one map block after another, so that pieces of land agree on those that cross their border.
void clusters(Piece& p, const Ore& ore, uint64_t step) {
  const OreDef& def = *ore.def;
  // A cluster of size 5 whose corner lies 4 cells before the piece still touches its first cell,
  // so the search begins that much earlier.
  const int beyond = def.clust_size - 1;
  const Pos first = block_of(p.min - Pos{beyond, beyond, beyond}), last = block_of(p.max);
  std::vector<Pos> cells;
  const auto in_block = [&](Pos from) {
    const int low = std::max(from.y, def.y_min - beyond), high = std::min(from.y + kBlock - 1, def.y_max);
    if (low > high) return;
    Random random(step_seed(chunk_seed(p.given ? p.seed : p.kit.seed, from), step));
    // The fraction becomes a chance: a count of 2.3 gives two clusters, and a third when the draw
    // is below 0.3.
    const double count = double(kBlock * kBlock * (high - low + 1)) / def.clust_scarcity;
    cells.clear();
    for (int left = int(count) + (random() < count - std::floor(count)); left > 0; --left) {
      // Both numbers are drawn before a cluster can be skipped. Otherwise pieces that skip
      // different ones would disagree on the rest of the block.
      const uint32_t place = random.next(), shape = random.next();
      const Pos corner = {from.x + int(place % kBlock), low + int((place >> 8) % uint32_t(high - low + 1)),
                          from.z + int(place / kBlock % kBlock)};
      if (corner.x + beyond < p.min.x || corner.y + beyond < p.min.y || corner.z + beyond < p.min.z) continue;
      const Cluster here = ore.clusters.empty() ? blob_at(ore, corner) : Cluster{};
      for (const Pos offset : ore.clusters.empty() ? here : ore.clusters[shape % ore.clusters.size()]) {
        const Pos at = corner + offset;
        if (!p.contains(at) || at.y < def.y_min || at.y > def.y_max) continue;
        __builtin_prefetch(&p[at]);  // they lie far apart in memory: all are on their way before the first is needed
        cells.push_back(at);
      }
    }
    for (const Pos at : cells) put(p, ore, at);
  };
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x; ++x) in_block(block_min({x, y, z}));
}

void sheet(Piece& p, const Ore& ore, Range range, Random& random) {
  const OreDef& def = *ore.def;
  const int level = int(random(range.low, range.high));
  const std::vector<float> noise = ore.noise->map2(p.min, p.size);
  size_t i = 0;
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      if (noise[i++] <= float(def.threshold)) continue;
      const int height = int(random(def.column_height_min, def.column_height_max));
      // With level 20, height 5 and factor 0.5 the column covers 18 to 22, before it is cut to the
      // range.
      const int low = level - int(double(height) * def.column_midpoint_factor);
      for (int y = std::max(low, range.low); y < low + height && y <= range.high; ++y) put(p, ore, {x, y, z});
    }
}

void stratum(Piece& p, const Ore& ore, Range range, Random& random) {
  const OreDef& def = *ore.def;
  const std::vector<float> noise = ore.noise->map2(p.min, p.size);
  size_t i = 0;
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      // This is the lowest layer: noise 10 and thickness 4 give 8, so the stratum fills 8 to 11.
      const int middle = int(std::floor(noise[i++] - float(def.stratum_thickness) / 2 + 0.5f));
      const int low = std::max(middle, range.low), high = std::min(middle + def.stratum_thickness - 1, range.high);
      if (low > high) continue;
      // When one biome fills the whole span, a single test serves the column and put's lookup for
      // each cell is spared.
      const bool one_biome = !ore.biomes.empty() && p.one_biome(low, high);
      if (one_biome && !ore.in(p.biome({x, low, z}))) continue;
      for (int y = low; y <= high; ++y) {
        if (!random.chance(def.clust_scarcity)) continue;
        if (!one_biome)
          put(p, ore, {x, y, z});
        else if (Cell& cell = p[{x, y, z}]; ore.wherein.has(cell.id))
          cell = {ore.id};
      }
    }
}

}  // namespace

Cluster blob_at(const Ore& ore, Pos corner) {
  const int size = ore.def->clust_size;
  const float middle = float(size - 1) / 2, threshold = float(ore.def->threshold);
  const std::vector<float> noise = ore.noise->map3(corner, {size, size, size});
  Cluster cells;
  size_t i = 0;
  for (int z = 0; z < size; ++z)
    for (int y = 0; y < size; ++y)
      for (int x = 0; x < size; ++x) {
        const float dx = float(x) - middle, dy = float(y) - middle, dz = float(z) - middle;
        // For size 5 the centre has distance 0 and the middle of a face 0.4, so noise must exceed
        // the threshold by more towards the outside.
        const float distance = std::sqrt(dx * dx + dy * dy + dz * dz) / float(size);
        if (noise[i++] - distance > threshold) cells.push_back({x, y, z});
      }
  return cells;
}

void place_ores(Piece& p) {
  for (size_t i = 0; i < p.kit.ores.size(); ++i) {
    const Ore& ore = p.kit.ores[i];
    const Range range{std::max(p.min.y, ore.def->y_min), std::min(p.max.y, ore.def->y_max)};
    if (range.empty() || !share_a_biome(ore.biomes, p.possible)) continue;
    // The index is part of the seed, so moving an ore in the list changes where it lies.
    const uint64_t step = 1000 + i;
    Random random(step_seed(p.seed, step));
    switch (ore.def->ore_type) {
      case OreType::scatter:
      case OreType::blob:
        clusters(p, ore, step);
        break;
      case OreType::sheet:
        sheet(p, ore, range, random);
        break;
      case OreType::stratum:
        stratum(p, ore, range, random);
        break;
    }
  }
}

}  // namespace engine
