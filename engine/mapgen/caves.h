#pragma once
#include "engine/mapgen/land.h"

namespace engine {

/// Tunnels and caverns. Some levels of the depth are flooded: with water near the sea, with lava too further down.
class Caves {
 public:
  explicit Caves(uint64_t seed);
  void cut(Piece& piece) const;
  /// Whether a tunnel comes out of the ground there.
  bool opens(Pos surface, int depth = 0) const;

 private:
  Noise left_, right_, caverns_;
};

}  // namespace engine
