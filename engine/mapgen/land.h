#pragma once
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/mapgen/biomes.h"
#include "engine/mapgen/ground.h"
#include "engine/world/map_block.h"

namespace engine {

class Caves;

using Cluster = std::vector<Pos>;  // its cells, from the lowest corner

/// An ore as the land needs it.
struct Ore {
  const OreDef* def = nullptr;
  ContentId id = kAir;
  NodeSet wherein{};
  std::vector<uint8_t> biomes{};  // by biome id; empty = everywhere
  std::optional<Noise> noise{};
  std::vector<Cluster> clusters{};  // ready-made
  bool in(const Biome* biome) const { return biomes.empty() || (biome && biomes[size_t(biome->id)]); }
};

/// The cells of the blob whose lowest corner lies there.
Cluster blob_at(const Ore& ore, Pos corner);

/// Whether two lists by biome id have one in common. An empty list is all of them.
inline bool share_a_biome(const std::vector<uint8_t>& biomes, const std::vector<uint8_t>& possible) {
  for (size_t id = 0; id < biomes.size(); ++id)
    if (biomes[id] && possible[id]) return true;
  return biomes.empty();
}

/// A cell that a schematic may set, from its lowest corner.
struct Stamp {
  Pos at;
  ContentId id;
  std::array<uint8_t, 4> param2;  // by the schematic's turn
  float probability;
  bool force;
};
struct Decoration {
  const DecorationDef* def = nullptr;
  int id = 0;
  std::vector<ContentId> nodes{};
  NodeSet place_on{}, spawn_by{};
  std::vector<uint8_t> biomes{};
  std::vector<uint8_t> grounds{};  // biomes that lay what it stands on, when nothing else does; empty = anywhere
  std::optional<Noise> noise{};
  std::vector<Stamp> stamps{};  // of a schematic
  const Schematic* schematic = nullptr;
  int y_min = 0, y_max = 0;  // of the surface, its biomes' heights taken into account
  struct {
    int below = 0, above = 0, beside = 0;
  } reach{};  // of its cells from the surface node
  bool noticed = false;
  bool in(const Biome* biome) const { return biomes.empty() || (biome && biomes[size_t(biome->id)]); }
};

/// Definitions that belong to a kind of land itself.
struct LandSet {
  std::vector<BiomeDef> biomes{};
  std::vector<DecorationDef> decorations{};
  std::map<std::string, Schematic, std::less<>> schematics{};
};
LandSet v6_land();

/// What packages want to be told of: kinds, and decorations by id.
struct Notices {
  std::vector<std::string> kinds{};
  std::vector<int> decorations{};
};

/// All that packages say about land, resolved to numbers once. Constant, so that every thread may read it.
struct Kit {
  uint64_t seed = 0;
  ContentId stone = kAir, water = kAir, river_water = kAir;
  Biomes biomes{};
  std::vector<Ore> ores{};
  std::vector<Decoration> decorations{};
  std::vector<NodeTraits> traits{};
  std::vector<uint8_t> ground{};  // by node: what layers of a biome take the place of
  LandSet own{};                  // `v6` alone has one
  Notices noticed{};
};

/// What a decoration lays over the border of its own piece of land.
struct Share {
  Pos pos;
  Cell cell;
  bool force;
};

/// A box of land in the making.
struct Piece {
  Piece(const Kit& kit, Pos min, Pos size, const Columns& columns, uint64_t seed)
      : kit(kit), min(min), max(min + size - Pos{1, 1, 1}), size(size), columns(columns), seed(seed) {}
  size_t index(Pos p) const {
    return size_t(p.x - min.x) + size_t(size.x) * (size_t(p.y - min.y) + size_t(size.y) * size_t(p.z - min.z));
  }
  bool contains(Pos p) const {
    return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y && p.z >= min.z && p.z <= max.z;
  }
  Cell& operator[](Pos p) { return cells[index(p)]; }
  Cell operator[](Pos p) const { return cells[index(p)]; }
  const Biome* biome(Pos p) const {
    if (everywhere) return everywhere;
    const size_t column = columns.at(p.x, p.z);
    const int band = kit.biomes.band(p.y);
    Known& known = known_[column];
    if (known.band == band) return known.biome;
    const Biome* const biome = kit.biomes.at(columns.heat[column], columns.humidity[column], p);
    if (!kit.biomes.blends(p.y)) known = {biome, band};
    return biome;
  }
  /// Whether a column has but one biome between these heights.
  bool one_biome(int low, int high) const {
    return everywhere || (kit.biomes.band(low) == kit.biomes.band(high) && !kit.biomes.blends(low));
  }
  /// Also a cell just outside: the ground as it is before caves and ores.
  ContentId look(Pos p) const;

  const Kit& kit;
  const Pos min, max, size;
  const Columns& columns;  // at least as wide as the piece; one row wider in new land
  const uint64_t seed;
  const Biome* everywhere = nullptr;  // in place of the climate's, whatever its heights
  bool given = false;                 // its ground was there before

  std::vector<Cell> cells;        // x fastest, then y, then z
  std::vector<uint8_t> possible;  // by biome id: may hold somewhere here
  std::vector<int> tops;          // of each column, x fastest: the highest cell that isn't air
  int& top(int x, int z) { return tops[size_t(x - min.x + size.x * (z - min.z))]; }
  std::vector<Share> shares;  // for the pieces around
  std::map<std::string, std::vector<Pos>, std::less<>> notices;

 private:
  /// The biome that a column was last asked for, at any height where the same ones compete.
  struct Known {
    const Biome* biome = nullptr;
    int band = -1;
  };
  mutable std::vector<Known> known_{columns.height.size()};
};

/// Writes what a decoration lays somewhere. Only air gives way, unless forced.
inline bool put_over(Piece& piece, Pos at, Cell cell, bool force) {
  Cell& there = piece[at];
  if (!force && there.id != kAir && there.id != kIgnore) return false;
  there = cell;
  if (int& top = piece.top(at.x, at.z); at.y > top && cell.id != kAir) top = at.y;
  return true;
}

// The steps in which land is made, in their order.
void fill_ground(Piece& piece);

void lay_biomes(Piece& piece);
void find_tops(Piece& piece);
void place_ores(Piece& piece);
void place_dungeons(Piece& piece);
void place_decorations(Piece& piece);
void lay_dust(Piece& piece, const Caves* caves = nullptr);

/// A seed for one step of one piece.
inline uint64_t step_seed(uint64_t seed, uint64_t step) {
  uint64_t h = seed ^ (step + 1) * 0x9E3779B97F4A7C15u;
  h = (h ^ (h >> 30)) * 0xBF58476D1CE4E5B9u;
  return h ^ (h >> 27);
}

/// Resolves what is registered. What names nothing that exists is left out, with a warning.
/// `v6` land has biomes of its own, which nobody else sees.
std::shared_ptr<Kit> make_kit(Content& content, Log& log, uint64_t seed, const Notices& noticed, bool v6 = false);

}  // namespace engine
