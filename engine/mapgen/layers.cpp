// Bare ground, and the layers that biomes lay over it.
#include <algorithm>
#include <bit>
#include <cstring>
#include <set>
#include <tuple>

#include "engine/mapgen/caves.h"
#include "engine/mapgen/land.h"

namespace engine {

namespace {

void fill_islands(Piece& p) {
  p.cells.assign(size_t(p.size.x) * size_t(p.size.y) * size_t(p.size.z), Cell{kAir});
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const size_t at = p.columns.at(x, z);
      for (int y = std::max(p.min.y, p.columns.bottom[at]); y <= std::min(p.max.y, p.columns.height[at]); ++y)
        p[{x, y, z}] = {p.kit.stone};
    }
}

}  // namespace

/// Ground up to each column's height, water up to the sea's, air above.
void fill_ground(Piece& p) {
  if (!p.columns.bottom.empty()) return fill_islands(p);
  const Cell air{kAir}, stone{p.kit.stone}, water{p.kit.water};
  const size_t width = size_t(p.size.x), area = width * size_t(p.size.y);
  p.cells.resize(area * size_t(p.size.z));
  Cell* slice = p.cells.data();
  for (int z = p.min.z; z <= p.max.z; ++z, slice += area) {
    const int* const height = &p.columns.height[p.columns.at(p.min.x, z)];
    const auto [low, high] = std::minmax_element(height, height + width);
    // From the bottom up: rows of rock, those that the surface runs through, then water and air.
    const auto row = [&](int y) { return slice + width * size_t(y - p.min.y); };
    const int rock = std::clamp(*low, p.min.y - 1, p.max.y), surface = std::clamp(*high, rock, p.max.y);
    std::fill(slice, row(rock + 1), stone);
    for (int y = rock + 1; y <= surface; ++y) {
      const Cell above = y <= kSeaLevel ? water : air;
      Cell* const cells = row(y);
      for (size_t x = 0; x < width; ++x) cells[x] = y <= height[x] ? stone : above;
    }
    Cell* const sky = row(std::clamp(kSeaLevel, surface, p.max.y) + 1);
    std::fill(row(surface + 1), sky, water);
    std::fill(sky, slice + area, air);
  }
}

namespace {

/// One column of a piece, from the surface or the piece's top down.
class Column {
 public:
  Column(Piece& piece, int x, int z) : p_(piece), x_(x), z_(z), at_(piece.index({x, 0, z})) {}
  Cell& operator[](int y) const { return p_.cells[at_ + size_t(p_.size.x) * size_t(y)]; }
  bool is_ground(int y) const { return p_.kit.ground[(*this)[y].id]; }

  /// Where the ground begins that lies open to the sky: below `height` when a cave has cut it away.
  int surface(int height) const {
    int y = std::min(height, p_.max.y);
    if (height <= p_.max.y)
      while (y >= p_.min.y && (*this)[y].id == kAir) --y;
    return y;
  }

 private:
  Piece& p_;
  const int x_, z_;
  const size_t at_;
};

}  // namespace

namespace {

/// Heights between which a column has one kind of stone.
struct Band {
  int low, high;
  bool other_stone;  // some of its biomes have a stone of their own
};

/// The bands of a piece from the top down, and which biomes may hold in it.
std::vector<Band> find_bands(Piece& p) {
  const Biomes& biomes = p.kit.biomes;
  const auto stone_of = [&](const Biome& b) { return b.stone == kIgnore ? p.kit.stone : b.stone; };
  p.possible.assign(biomes.all().size() + 1, 0);
  if (p.everywhere) {
    p.possible[size_t(p.everywhere->id)] = 1;
    return {{p.min.y, p.max.y, stone_of(*p.everywhere) != p.kit.stone}};
  }
  std::vector<uint8_t> climate(Biomes::kAllCells);
  for (size_t i = 0; i < p.columns.heat.size(); ++i)
    climate[Biomes::cell(p.columns.heat[i], p.columns.humidity[i])] = 1;

  // Where the same climates lead to the same stone, biomes above one another count as one.
  std::vector<Band> bands;
  std::set<std::tuple<size_t, float, float, ContentId>> leads_to, above;
  for (int y = p.max.y; y >= p.min.y;) {
    const int band = biomes.band(y), low = std::max(p.min.y, biomes.band_start(band));
    bool other_stone = false;
    leads_to.clear();
    for (size_t cell = 0; cell < climate.size(); ++cell)
      if (climate[cell])
        biomes.each_possible(band, cell, [&](const Biome& b) {
          p.possible[size_t(b.id)] = 1;
          other_stone |= stone_of(b) != p.kit.stone;
          leads_to.emplace(cell, b.heat, b.humidity, stone_of(b));
        });
    if (!bands.empty() && leads_to == above)
      bands.back().low = low;
    else
      bands.push_back({low, y, other_stone});
    std::swap(leads_to, above);
    y = low - 1;
  }
  return bands;
}

/// Biomes' own stone in one slice of a band.
void lay_stone(Piece& p, const Band& band, int z) {
  const auto bits = [](ContentId id) { return std::bit_cast<uint32_t>(Cell{id}); };
  const uint32_t stone = bits(p.kit.stone);
  const auto width = size_t(p.size.x);
  std::vector<uint32_t> stones(width, stone), row(width);  // whole cells in one number each, so that it goes quickly
  const int* const height = &p.columns.height[p.columns.at(p.min.x, z)];
  int high = p.min.y - 1;
  for (int x = 0; x < p.size.x; ++x) {
    if (height[x] < band.low) continue;
    const int top = std::min(height[x], band.high);
    const Biome* const biome = p.biome({p.min.x + x, top, z});
    if (!biome || biome->stone == kIgnore || biome->stone == p.kit.stone) continue;
    stones[size_t(x)] = bits(biome->stone);
    high = std::max(high, top);
  }
  for (int y = band.low; y <= high; ++y) {
    Cell* const cells = &p[{p.min.x, y, z}];
    std::memcpy(row.data(), cells, width * sizeof(Cell));
    for (size_t x = 0; x < width; ++x) row[x] = row[x] == stone ? stones[x] : row[x];
    std::memcpy(static_cast<void*>(cells), row.data(), width * sizeof(Cell));
  }
}

ContentId given(ContentId id, ContentId otherwise) { return id == kIgnore ? otherwise : id; }

/// What lies over a column's rock, from its surface down.
class Layers {
 public:
  Layers(const Biome& b, bool river) {
    if (river && b.riverbed != kIgnore) {
      top_ = b.riverbed;
      tops_ = count = b.depth_riverbed;
      return;
    }
    top_ = b.top;
    filler_ = b.filler;
    tops_ = top_ == kIgnore ? 0 : b.depth_top;
    count = tops_ + (filler_ == kIgnore ? 0 : b.depth_filler);
  }
  ContentId at(int depth) const { return depth < tops_ ? top_ : filler_; }
  int count = 0;

 private:
  ContentId top_ = kIgnore, filler_ = kIgnore;
  int tops_ = 0;
};

ContentId water_at(const Kit& kit, const Biome& b, bool river, int y) {
  if (river) return given(b.river_water, kit.river_water);
  return y > kSeaLevel - b.depth_water_top ? given(b.water_top, kit.water) : kit.water;
}

}  // namespace

void lay_biomes(Piece& p) {
  const Kit& kit = p.kit;
  const std::vector<Band> bands = find_bands(p);
  if (kit.biomes.empty()) return;
  for (int z = p.min.z; z <= p.max.z; ++z) {
    for (const Band& band : bands)
      if (band.other_stone) lay_stone(p, band, z);
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const size_t at = p.columns.at(x, z);
      const int height = p.columns.height[at];
      constexpr int kDeepest = 64;  // layers end far above rock that lies deeper
      if (height > p.max.y + kDeepest || (height < p.min.y && p.min.y > kSeaLevel)) continue;
      const Biome* const biome = p.biome({x, height, z});
      if (!biome) continue;
      const Column column(p, x, z);
      const bool river = p.columns.river[at];

      for (int y = std::min(kSeaLevel, p.max.y); y > height && y >= p.min.y; --y) {
        const ContentId water = water_at(kit, *biome, river, y);
        if (water == kit.water) break;
        if (column[y].id == kit.water) column[y].id = water;
      }
      const Layers layers(*biome, river);
      const int surface = column.surface(height), first = height <= p.max.y ? surface : height;
      // Where a cave opens, its floor may lie below the biome's own heights.
      if (surface < height && height <= p.max.y && p.biome({x, surface, z}) != biome) continue;
      for (int depth = first - surface; depth < layers.count; ++depth) {
        const int y = first - depth;
        if (y < p.min.y || !column.is_ground(y)) break;
        column[y] = {layers.at(depth)};
      }
    }
  }
}

ContentId Piece::look(Pos p) const {
  if (contains(p)) return (*this)[p].id;
  const int x = p.x - columns.min.x, z = p.z - columns.min.z;
  if (x < 0 || z < 0 || x >= columns.width || z >= columns.depth || given) return kIgnore;
  const size_t column = columns.at(p.x, p.z);
  const int height = columns.height[column];
  const bool island = !columns.bottom.empty(), river = columns.river[column];
  const bool ground = p.y <= height && (!island || p.y >= columns.bottom[column]);
  if (!ground && p.y > kSeaLevel) return kAir;
  const Biome* const here = biome({p.x, height, p.z});
  if (!ground) return here ? water_at(kit, *here, river, p.y) : kit.water;
  if (!here) return kit.stone;
  const Layers layers(*here, river);
  if (height - p.y < layers.count) return layers.at(height - p.y);
  const Biome* const deep = biome(p);
  return deep ? engine::given(deep->stone, kit.stone) : kit.stone;
}

void find_tops(Piece& p) {
  p.tops.resize(size_t(p.size.x) * size_t(p.size.z));
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const int height = std::max(kSeaLevel, p.columns.height[p.columns.at(x, z)]);
      int& top = p.top(x, z) = p.given ? p.max.y : std::clamp(height, p.min.y - 1, p.max.y);
      const Column column(p, x, z);
      while (top >= p.min.y && column[top].id == kAir) --top;
    }
}

void lay_dust(Piece& p, const Caves* caves) {
  const auto& all = p.kit.biomes.all();
  if (std::none_of(all.begin(), all.end(),
                   [&](const Biome& b) { return b.dust != kIgnore && p.possible[size_t(b.id)]; }))
    return;
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const int height = p.columns.height[p.columns.at(x, z)];
      if (height > p.max.y || height == Columns::kNone) continue;
      const Column column(p, x, z);
      const int y = p.top(x, z);
      if (y == p.max.y) continue;
      // On the lowest layer it lies on the ground of the piece below, unless a cave has taken that away.
      if (y < p.min.y && caves && caves->opens({x, y, z}, height - y)) continue;
      const ContentId ground = y >= p.min.y ? column[y].id : p.look({x, y, z});
      const Biome* const biome = p.biome({x, y, z});
      if (!biome || biome->dust == kIgnore || biome->dust == ground) continue;
      const NodeTraits& traits = p.kit.traits[ground];
      if (traits.walkable && traits.full_cube && ground != kIgnore) column[y + 1] = {biome->dust};
    }
}

}  // namespace engine
