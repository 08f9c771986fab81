#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/settings.h"
#include "engine/base/slot.h"
#include "engine/world/world.h"

namespace engine {

struct BiomeAt {
  int id = 0;
  std::string name;
  double heat = 50, humidity = 50;
};
struct Climate {
  double heat = 50, humidity = 50;
};

/// Makes land and answers questions about it.
class Mapgen {
 public:
  Mapgen(Content& content, World& world, Log& log);
  ~Mapgen();

  /// After the freeze: resolves biomes, ores and decorations and puts the generator into the world. Throws for an
  /// unknown name (`terrain`, `v6`, `singlenode`, `flat`) or a senseless chunk size.
  void start(std::string_view name, uint64_t seed, std::string_view chunksize);
  /// Ends what the processors are making.
  void stop();
  static bool known_generator(std::string_view name);

  /// Kinds `dungeon` and `temple`, and decorations by id.
  void want_notices(const std::vector<std::string>& kinds, const std::vector<int>& decoration_ids = {});
  std::optional<int> decoration_id(std::string_view name) const;
  /// Inside `on_chunk_generated`: kind or decoration id → positions.
  const std::map<std::string, std::vector<Pos>, std::less<>>& chunk_notices() const;
  /// Inside the callback: surface heights, x fastest; empty when the chunk has no surface.
  const std::vector<int>& chunk_heights() const;
  /// Answers the former one: a callback may ask for more land.
  const LandChunk* set_current_chunk(const LandChunk* chunk);

  std::optional<BiomeAt> biome_at(Pos pos) const;  // none without biomes
  std::optional<int> biome_id(std::string_view name) const;
  std::string biome_name(int id) const;
  /// The cell in which a player's feet can be, on dry ground, or none: surface + 1.
  std::optional<int> spawn_level(int x, int z) const;
  /// The outermost whole chunks.
  std::pair<Pos, Pos> world_corners() const;

  /// Lays biome layers, ores and decorations on any ground at any height. A named biome holds in the whole box,
  /// whatever its own heights and those of its decorations; false for an unknown one.
  bool dress(VoxelBuffer& buffer, std::string_view biome, uint64_t seed);
  void dress(VoxelBuffer& buffer, Climate climate, uint64_t seed);

  /// For tests: what the land says in place of the generator's own answers.
  struct {
    Slot<std::optional<BiomeAt>(Pos)> biome_at;
    Slot<std::optional<int>(int x, int z)> spawn_level;
  } instead;

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
