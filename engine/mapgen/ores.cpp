#include <algorithm>
#include <cmath>

#include "engine/base/random.h"
#include "engine/mapgen/land.h"

namespace engine {
namespace {

/// Where in a piece an ore may lie.
struct Range {
  int low, high;
  bool empty() const { return low > high; }
};

void put(Piece& p, const Ore& ore, Pos at) {
  Cell& cell = p[at];
  if (ore.wherein.has(cell.id) && ore.in(ore.biomes.empty() ? nullptr : p.biome(at))) cell = {ore.id};
}

/// How many clusters a piece gets: the fraction by chance.
int cluster_count(const Piece& p, const Ore& ore, Range range, Random& random) {
  const double volume = double(p.size.x) * p.size.z * (range.high - range.low + 1);
  const double count = volume / ore.def->clust_scarcity;
  return int(count) + (random() < count - std::floor(count));
}

/// The lowest corners of all clusters, spread evenly from south to north: memory is then walked through once.
std::vector<Pos> corners(const Piece& p, const Ore& ore, Range range, Random& random) {
  const int edge = ore.def->clust_size, count = cluster_count(p, ore, range, random);
  const auto along = [&](int low, int high) {
    return low + int(uint64_t(random.next()) * uint64_t(std::max(1, high - low - edge + 2)) >> 32);
  };
  const double strip = double(std::max(1, p.size.z - edge + 1)) / count;
  std::vector<Pos> all;
  all.reserve(size_t(count));
  for (int i = 0; i < count; ++i) {
    const int z = p.min.z + int((i + random.next() * 0x1p-32) * strip), y = along(range.low, range.high);
    all.push_back({along(p.min.x, p.max.x), y, z});
  }
  return all;
}

void clusters(Piece& p, const Ore& ore, Range range, Random& random) {
  const std::vector<Pos> all = corners(p, ore, range, random);
  for (size_t i = 0; i < all.size(); ++i) {
    const Cluster here = ore.clusters.empty() ? blob_at(ore, all[i]) : Cluster{};
    const Cluster& cells = ore.clusters.empty() ? here : ore.clusters[random.next() % ore.clusters.size()];
    for (const Pos offset : cells) {
      const Pos at = all[i] + offset;
      if (at.x <= p.max.x && at.y <= range.high && at.z <= p.max.z) put(p, ore, at);
    }
  }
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
      const int middle = int(std::floor(noise[i++] - float(def.stratum_thickness) / 2 + 0.5f));
      const int low = std::max(middle, range.low), high = std::min(middle + def.stratum_thickness - 1, range.high);
      if (low > high) continue;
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
    Random random(step_seed(p.seed, 1000 + i));
    switch (ore.def->ore_type) {
      case OreType::scatter:
      case OreType::blob:
        clusters(p, ore, range, random);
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
