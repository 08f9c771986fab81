#pragma once
#include <cstdint>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

struct NoiseSpec {
  double offset = 0, scale = 1;
  Vec3 spread{100, 100, 100};
  int seed = 0;
  int octaves = 3;
  double persistence = 0.5;
  double lacunarity = 2;
  bool eased = false, absolute = false;
};

/// offset + scale · Σ persistence^i · n(lacunarity^i · v / spread), n value noise in −1..1.
class Noise {
 public:
  explicit Noise(const NoiseSpec& spec, int64_t world_seed = 0);
  double at(double x, double z) const;
  double at(Vec3 v) const;
  /// Whole rectangles and boxes at once, x fastest, then y, then z; equal to `at` at each whole coordinate.
  /// map2 lies flat: x fastest, then z; y counts for nothing.
  std::vector<float> map2(Pos min, Pos size) const;
  std::vector<float> map3(Pos min, Pos size) const;
  /// The same into memory that the caller keeps.
  void map2(Pos min, Pos size, float* out) const;
  void map3(Pos min, Pos size, float* out) const;

 private:
  NoiseSpec spec_;
  uint64_t seed_;
};

}  // namespace engine
