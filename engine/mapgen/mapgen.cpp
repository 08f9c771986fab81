/*
 * Runs land making for a world and answers questions about it. Starting resolves the registered
 * content into a kit and hands the world a generator built on it; later requests for more notices
 * build both anew. Questions about biomes and spawn heights don't read made land: they go to the
 * ground's columns, worked out from the seed and kept for a while, so they hold for places that
 * nobody has generated yet. Dressing takes the other way round: it reads the ground out of a
 * buffer, describes it as columns and runs some of the steps for new land over it.
 */
#include "engine/mapgen/mapgen.h"

#include <algorithm>
#include <stdexcept>

#include "engine/mapgen/caves.h"
#include "engine/mapgen/chunks.h"
#include "engine/mapgen/terrain.h"

namespace engine {

Chunks parse_chunks(std::string_view text) {
  std::optional<double> blocks = parse_number(text);
  // Three equal numbers count as one, so "(5,5,5)" means 5, while "(5,4,5)" gives no size here.
  if (const auto three = parse_pos(text); three && three->x == three->y && three->y == three->z) blocks = three->x;
  // The range is tested before the cast to `int`, and fractions such as 2.5 are refused instead of
  // being cut to 2.
  if (!blocks || *blocks != std::floor(*blocks) || *blocks < 1 || *blocks > 10)
    throw std::runtime_error("world setting chunksize: \"" + std::string(text) + "\" is no size from 1 to 10");
  return {int(*blocks)};
}

uint64_t chunk_seed(uint64_t world_seed, Pos min) {
  // The product is taken before the xor. The shifts and multiplications then spread each bit over
  // the whole number, so that neighbouring chunks get unlike seeds.
  uint64_t h = world_seed ^ uint64_t(hash_pos(min)) * 0x9E3779B97F4A7C15u;
  h = (h ^ (h >> 30)) * 0xBF58476D1CE4E5B9u;
  h = (h ^ (h >> 27)) * 0x94D049BB133111EBu;
  return h ^ (h >> 31);
}

struct Mapgen::Impl {
  Content& content;
  World& world;
  Log& log;
  Chunks chunks{};
  std::string name{};
  uint64_t seed = 0;
  Notices noticed{};
  std::shared_ptr<const Ground> ground{};
  std::optional<Caves> caves{};
  std::shared_ptr<const Kit> kit{};
  // Not owned: whoever sets it keeps the chunk alive until the former one is put back.
  const LandChunk* current = nullptr;

  void begin();
  /// `v6` land has biomes of its own, which aren't those that packages know.
  bool has_biomes() const { return kit && name != "v6" && !content.biomes().empty(); }
  /// Columns around a place; those asked for lately are kept.
  const Columns& columns(int x, int z);
  // By the lowest corner of a square of 16 by 16 columns, with y = 0. Bound to the seed, hence
  // emptied by `start`.
  std::map<Pos, Columns> near{};
  void dress(VoxelBuffer& buffer, const Biome* biome, Climate climate, uint64_t seed) const;
};

Mapgen::Mapgen(Content& content, World& world, Log& log) : impl_(new Impl{content, world, log}) {}
Mapgen::~Mapgen() = default;

bool Mapgen::known_generator(std::string_view name) {
  return name == "terrain" || name == "v6" || name == "singlenode" || name == "flat";
}

// Both checks that can refuse the arguments come before the first assignment, so a refused name or
// size leaves the former state as it was.
void Mapgen::start(std::string_view name, uint64_t seed, std::string_view chunksize) {
  if (!known_generator(name)) throw std::runtime_error("no map generator is called \"" + std::string(name) + "\"");
  impl_->chunks = parse_chunks(chunksize);
  impl_->name = name;
  impl_->seed = seed;
  impl_->ground = std::make_shared<const Ground>(seed);
  impl_->caves.emplace(seed);
  impl_->near.clear();
  impl_->begin();
}
void Mapgen::stop() { impl_->world.generator.reset(); }

// Runs at the start and again when notices are added, so it must work from the stored settings
// alone.
void Mapgen::Impl::begin() {
  kit = make_kit(content, log, seed, noticed, name == "v6");
  if (name == "flat" || name == "singlenode")
    world.generator = flat_generator(chunks, seed, name == "flat" ? kit->stone : kAir);
  else
    world.generator = terrain_generator(chunks, kit, ground);
}

// The reference holds only until the next call, which may empty the map.
const Columns& Mapgen::Impl::columns(int x, int z) {
  constexpr int kWidth = 16;
  // Masking rounds down for negative numbers too: 17 gives 16, -1 gives -16 and -20 gives -32.
  const Pos at{x & -kWidth, 0, z & -kWidth};
  if (const auto known = near.find(at); known != near.end()) return known->second;
  if (near.size() > 1000) near.clear();
  return near.emplace(at, ground->columns(at.x, at.z, kWidth, kWidth)).first->second;
}

void Mapgen::want_notices(const std::vector<std::string>& kinds, const std::vector<int>& decoration_ids) {
  // Answers whether the list has grown. Both lists are joined below with `|`, not `||`, because
  // the second must be filled even when the first has grown.
  const auto add = [](auto& all, const auto& more) {
    const size_t before = all.size();
    for (const auto& one : more)
      if (std::find(all.begin(), all.end(), one) == all.end()) all.push_back(one);
    return all.size() > before;
  };
  // Land under way doesn't know of them.
  const bool more = add(impl_->noticed.kinds, kinds) | add(impl_->noticed.decorations, decoration_ids);
  // Before the start the wishes just wait for `begin`. Afterwards the generator is replaced, so a
  // reference to the old one must not be kept.
  if (more && impl_->world.generator) impl_->begin();
}
std::optional<int> Mapgen::decoration_id(std::string_view name) const {
  const auto& all = impl_->content.decorations();
  // An empty name finds nothing, though decorations may be registered without one.
  const auto at = std::find_if(all.begin(), all.end(), [&](auto& d) { return !name.empty() && d.name == name; });
  return at == all.end() ? std::nullopt : std::optional(int(at - all.begin()));
}
const LandChunk* Mapgen::set_current_chunk(const LandChunk* chunk) { return std::exchange(impl_->current, chunk); }
const std::map<std::string, std::vector<Pos>, std::less<>>& Mapgen::chunk_notices() const {
  static const std::map<std::string, std::vector<Pos>, std::less<>> none;
  return impl_->current ? impl_->current->notices : none;
}
const std::vector<int>& Mapgen::chunk_heights() const {
  static const std::vector<int> none;
  return impl_->current ? impl_->current->heights : none;
}

std::optional<BiomeAt> Mapgen::biome_at(Pos pos) const {
  if (instead.biome_at) return instead.biome_at(pos);
  if (!impl_->has_biomes()) return {};
  double heat = 50, humidity = 50;  // flat land is the same everywhere
  if (impl_->name != "flat") {
    const Columns& columns = impl_->columns(pos.x, pos.z);
    const size_t at = columns.at(pos.x, pos.z);
    heat = columns.heat[at];
    humidity = columns.humidity[at];
  }
  // The kit's ids serve as indices into the registered biomes in `biome_name`. That holds because
  // `has_biomes` has ruled out `v6`, whose kit has biomes of its own.
  const Biome* const biome = impl_->kit->biomes.at(heat, humidity, pos);
  if (!biome) return {};
  return BiomeAt{biome->id, biome_name(biome->id), heat, humidity};
}
std::optional<int> Mapgen::biome_id(std::string_view name) const {
  const auto& all = impl_->content.biomes();
  const auto at = std::find_if(all.begin(), all.end(), [&](auto& b) { return b.name == name; });
  return at == all.end() ? std::nullopt : std::optional(int(at - all.begin()));
}
std::string Mapgen::biome_name(int id) const {
  const auto& all = impl_->content.biomes();
  return id >= 0 && size_t(id) < all.size() ? all[size_t(id)].name : "";
}
std::optional<int> Mapgen::spawn_level(int x, int z) const {
  if (instead.spawn_level) return instead.spawn_level(x, z);
  if (!impl_->ground || impl_->name == "singlenode") return {};
  if (impl_->name == "flat") return 1;
  const Columns& columns = impl_->columns(x, z);
  const int height = columns.height[columns.at(x, z)];
  // `start` sets the caves together with the ground, so the test for the ground above covers both.
  if (height < kSeaLevel || impl_->caves->opens({x, height, z})) return {};
  return height + 1;
}
std::pair<Pos, Pos> Mapgen::world_corners() const {
  const Chunks& c = impl_->chunks;
  int low = c.min({-kWorldEdge, 0, 0}).x, high = c.max({kWorldEdge, 0, 0}).x;
  // A chunk that sticks out over the edge of the world doesn't count as whole, so the corner moves
  // in by one chunk. Chunks are cubes, so one axis answers for all three.
  if (low < -kWorldEdge) low += c.edge();
  if (high > kWorldEdge) high -= c.edge();
  return {{low, low, low}, {high, high, high}};
}

// ---- Dressing land that was made elsewhere

void Mapgen::Impl::dress(VoxelBuffer& buffer, const Biome* biome, Climate climate, uint64_t seed) const {
  const Pos min = buffer.min(), size = buffer.size();
  const size_t area = size_t(size.x) * size_t(size.z);
  Columns columns{.min = min, .width = size.x, .depth = size.z};
  columns.height.assign(area, Columns::kNone);
  columns.river.assign(area, 0);
  // `find_bands` uses heat and humidity to index a table of fixed size, so any climate is first
  // brought into 0 to 100.
  columns.heat.assign(area, float(std::clamp(climate.heat, 0.0, 100.0)));
  columns.humidity.assign(area, float(std::clamp(climate.humidity, 0.0, 100.0)));
  for (int z = 0; z < size.z; ++z)
    for (int x = 0; x < size.x; ++x) {
      int y = size.y - 1;
      const auto is_ground = [&] {
        // Ids beyond the kit's tables are read as the last entry.
        return kit->ground[std::min(size_t(buffer.ids[buffer.index(min + Pos{x, y, z})]), kit->ground.size() - 1)];
      };
      while (y >= 0 && !is_ground()) --y;
      // Ground that goes on above the box has its surface elsewhere.
      if (y >= 0) columns.height[size_t(x + size.x * z)] = y == size.y - 1 ? kWorldEdge * 2 : min.y + y;
    }
  const auto [low, high] = std::minmax_element(columns.height.begin(), columns.height.end());
  columns.lowest = *low;
  columns.highest = *high;

  // The piece refers to the kit and the columns, and sizes its memory of biomes by the heights, so
  // the columns must be complete by now and outlive it.
  Piece piece(*kit, min, size, columns, seed);
  piece.everywhere = biome;
  // Makes `look` answer `kIgnore` outside the box and `find_tops` search from the box's top, since
  // the columns tell nothing of what stands above the ground.
  piece.given = true;
  piece.cells.reserve(buffer.ids.size());
  // Stands for any id that the kit's tables don't reach. Such cells are left out when writing back
  // and so keep their real id.
  const auto unknown = ContentId(kit->traits.size() - 1);
  for (size_t i = 0; i < buffer.ids.size(); ++i)
    piece.cells.push_back({std::min(buffer.ids[i], unknown), 0, buffer.param2[i]});
  // The order matters: `lay_biomes` fills `possible`, which `lay_dust` reads, and `find_tops` must
  // run before decorations raise the tops and dust settles on them.
  lay_biomes(piece);
  place_ores(piece);
  find_tops(piece);
  place_decorations(piece);
  lay_dust(piece);
  for (size_t i = 0; i < piece.cells.size(); ++i)
    if (piece.cells[i].id != unknown) {
      buffer.ids[i] = piece.cells[i].id;
      buffer.param2[i] = piece.cells[i].param2;
    }
}

bool Mapgen::dress(VoxelBuffer& buffer, std::string_view biome, uint64_t seed) {
  const auto id = biome_id(biome);
  if (!id || !impl_->has_biomes()) return false;
  // Its own heat and humidity go along as the climate, so that the columns agree with the biome
  // that is forced.
  const Biome& everywhere = impl_->kit->biomes.all()[size_t(*id)];
  impl_->dress(buffer, &everywhere, {everywhere.heat, everywhere.humidity}, seed);
  return true;
}
void Mapgen::dress(VoxelBuffer& buffer, Climate climate, uint64_t seed) {
  if (impl_->kit) impl_->dress(buffer, nullptr, climate, seed);
}

}  // namespace engine
