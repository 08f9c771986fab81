#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/content/content.h"

namespace engine {

/// A biome as the land needs it. Nodes that are absent are `kIgnore`.
struct Biome {
  int id = 0;  // its place in the order
  float heat = 50, humidity = 50;
  int y_min = -31000, y_max = 31000, vertical_blend = 0;
  ContentId top = kIgnore, filler = kIgnore, stone = kIgnore, dust = kIgnore, water_top = kIgnore;
  ContentId river_water = kIgnore, riverbed = kIgnore;
  ContentId dungeon = kIgnore, dungeon_alt = kIgnore, dungeon_stair = kIgnore;
  int depth_top = 0, depth_filler = 0, depth_water_top = 0, depth_riverbed = 0;
  std::vector<ContentId> cave_liquids{};
  bool temple = false;  // what is built in it is one
};

/// Finds the biome of a place. Constant once it is made, so any thread may ask.
class Biomes {
 public:
  Biomes() : Biomes({}, 0) {}
  Biomes(std::vector<Biome> all, uint64_t seed);
  /// None where no biome's heights hold y.
  const Biome* at(float heat, float humidity, Pos pos) const;
  const std::vector<Biome>& all() const { return all_; }
  bool empty() const { return all_.empty(); }
  /// Heights between which the same biomes compete, lowest first: where each band begins.
  int band(int y) const { return band_of_[size_t(std::clamp(y, -kEdge, kEdge) + kEdge)]; }
  int band_start(int band) const { return starts_[size_t(band)]; }
  /// Whether a biome fades out at that height.
  bool blends(int y) const { return bands_[size_t(band(y))].blends; }
  /// The part of the climate that a place belongs to; in each only a few biomes can win.
  static size_t cell(float heat, float humidity) {
    const auto along = [](float v) { return std::clamp(int(v * (kCells / 100.f)), 0, kCells - 1); };
    return size_t(along(heat) + kCells * along(humidity));
  }
  static constexpr size_t kAllCells = 32 * 32;
  /// Calls see(biome) for each that can win in that band and cell.
  template <class See>
  void each_possible(int band, size_t cell, See see) const {
    for (const Table* table : {&bands_[size_t(band)].normal, &bands_[size_t(band)].blending})
      if (!table->begin.empty())
        for (uint32_t i = table->begin[cell]; i < table->begin[cell + 1]; ++i) see(all_[table->near[i]]);
  }

 private:
  static constexpr int kEdge = 31500, kCells = 32;  // above and below all chunks that reach into the world
  /// For each cell of the climate, those of a group that are nearer than all others somewhere in it.
  struct Table {
    std::vector<uint32_t> begin;
    std::vector<uint16_t> near;
  };
  struct Band {
    Table normal, blending;
    bool blends = false;
  };
  struct Found {
    const Biome* biome = nullptr;
    float distance = 0;
  };
  Table table(const std::vector<uint16_t>& group, const std::vector<uint16_t>& rivals) const;
  Found nearest(const Table& table, float heat, float humidity) const;

  std::vector<Biome> all_;
  uint64_t seed_;
  std::vector<int> starts_;
  std::vector<uint8_t> band_of_;  // by height
  std::vector<Band> bands_;
};

/// An even number from 0 to 1 that belongs to a cell.
inline float cell_chance(uint64_t seed, Pos p) {
  uint64_t h = seed + uint64_t(hash_pos(p)) * 0x9E3779B97F4A7C15u;
  h = (h ^ (h >> 31)) * 0xBF58476D1CE4E5B9u;
  h = (h ^ (h >> 29)) * 0x94D049BB133111EBu;
  return float(h >> 40) * 0x1p-24f;
}

}  // namespace engine
