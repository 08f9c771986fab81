#include "engine/mapgen/mapgen.h"

#include <algorithm>
#include <stdexcept>

#include "engine/mapgen/chunks.h"

namespace engine {

Chunks parse_chunks(std::string_view text) {
  std::optional<double> blocks = parse_number(text);
  if (const auto three = parse_pos(text); three && three->x == three->y && three->y == three->z) blocks = three->x;
  if (!blocks || *blocks != std::floor(*blocks) || *blocks < 1 || *blocks > 10)
    throw std::runtime_error("world setting chunksize: \"" + std::string(text) + "\" is no size from 1 to 10");
  return {int(*blocks)};
}

uint64_t chunk_seed(uint64_t world_seed, Pos min) {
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
  std::optional<int> ground_level{};  // of flat land
  const LandChunk* current = nullptr;
};

Mapgen::Mapgen(Content& content, World& world, Log& log) : impl_(new Impl{content, world, log}) {}
Mapgen::~Mapgen() = default;

bool Mapgen::known_generator(std::string_view name) {
  return name == "terrain" || name == "v6" || name == "singlenode" || name == "flat";
}

void Mapgen::start(std::string_view name, uint64_t seed, std::string_view chunksize) {
  if (!known_generator(name)) throw std::runtime_error("no map generator is called \"" + std::string(name) + "\"");
  impl_->chunks = parse_chunks(chunksize);
  const bool flat = name != "singlenode";
  if (flat) impl_->ground_level = 1;
  const ContentId ground = flat ? impl_->content.id(impl_->content.resolve("mapgen_stone")) : kAir;
  impl_->world.generator = flat_generator(impl_->chunks, seed, ground);
}
void Mapgen::stop() { impl_->world.generator.reset(); }

void Mapgen::want_notices(const std::vector<std::string>&, const std::vector<int>&) {}
std::optional<int> Mapgen::decoration_id(std::string_view name) const {
  const auto& all = impl_->content.decorations();
  const auto at = std::find_if(all.begin(), all.end(), [&](auto& d) { return !name.empty() && d.name == name; });
  return at == all.end() ? std::nullopt : std::optional(int(at - all.begin()));
}
void Mapgen::set_current_chunk(const LandChunk* chunk) { impl_->current = chunk; }
const std::map<std::string, std::vector<Pos>, std::less<>>& Mapgen::chunk_notices() const {
  static const std::map<std::string, std::vector<Pos>, std::less<>> none;
  return impl_->current ? impl_->current->notices : none;
}
const std::vector<int>& Mapgen::chunk_heights() const {
  static const std::vector<int> none;
  return impl_->current ? impl_->current->heights : none;
}

std::optional<BiomeAt> Mapgen::biome_at(Pos pos) const {
  return instead.biome_at ? instead.biome_at(pos) : std::nullopt;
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
  return instead.spawn_level ? instead.spawn_level(x, z) : impl_->ground_level;
}
std::pair<Pos, Pos> Mapgen::world_corners() const {
  const Chunks& c = impl_->chunks;
  int low = c.min({-kWorldEdge, 0, 0}).x, high = c.max({kWorldEdge, 0, 0}).x;
  if (low < -kWorldEdge) low += c.edge();
  if (high > kWorldEdge) high -= c.edge();
  return {{low, low, low}, {high, high, high}};
}

bool Mapgen::dress(VoxelBuffer&, std::string_view, uint64_t) { return false; }
void Mapgen::dress(VoxelBuffer&, Climate, uint64_t) {}

}  // namespace engine
