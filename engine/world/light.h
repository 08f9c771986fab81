#pragma once
#include <memory>
#include <vector>

#include "engine/world/generator.h"

namespace engine {

class World;

// param1 of a light-carrying cell: the sun's part in the low four bits, the lamps' in the high four.
constexpr int sun_part(uint8_t param1) { return param1 & 15; }
constexpr int lamp_part(uint8_t param1) { return param1 >> 4; }

/// Lights a whole chunk from nothing. `chunk.sun` says which columns the sun enters from above in the uppermost
/// blocks; that of the blocks below is filled in. Uses nothing but its arguments, so it may run on any thread.
void light_chunk(LandChunk& chunk, const std::vector<NodeTraits>& traits);

/// Keeps the light of loaded blocks right: only what a change reaches is looked at.
class Light {
 public:
  explicit Light(World& world);
  ~Light();
  /// A cell was written; its param1 still holds the former light. `settle` follows after the last.
  void written(MapBlock& block, int index, Cell before);
  void settle();
  /// These blocks have come in together: what changed at their edges and above them while they were away.
  void joined(Pos min, Pos max);

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace engine
