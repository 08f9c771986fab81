#pragma once
#include <optional>
#include <vector>

#include "engine/base/noise.h"

namespace engine {

inline constexpr int kSeaLevel = 1;  // the highest cell that holds water

/// Height and climate of a rectangle of columns, x fastest, then z. Caves and what packages put there come later.
struct Columns {
  Pos min{};  // y counts for nothing
  int width = 0, depth = 0;
  std::vector<int> height;     // the topmost solid cell; water fills what lies below the sea
  std::vector<int> bottom;     // of floating islands, their lowest cell; else empty: the ground goes down for ever
  std::vector<uint8_t> river;  // its water is a river's
  std::vector<float> heat, humidity;
  int lowest = 0, highest = 0;
  static constexpr int kNone = -32000;  // the height where there is no island
  size_t at(int x, int z) const { return size_t(x - min.x) + size_t(width) * size_t(z - min.z); }
};

/// The shape of the land: continents, plains, hills, mountain ranges, river valleys, mesas.
class Ground {
 public:
  explicit Ground(uint64_t seed);
  Columns columns(int x, int z, int width, int depth) const;

  /// Floating islands lie in layers, so far apart that no chunk meets two of them.
  static std::optional<int> island_layer(int y_min, int y_max);
  Columns islands(int layer, int x, int z, int width, int depth) const;

 private:
  /// What changes so slowly that it is worked out at every eighth column only.
  struct Region {
    float base, roughness, range, ridge, river, coast, shelf;
  };
  struct Climate {
    float heat, humidity;
  };
  template <class T>
  class Lattice;
  static constexpr int kStep = 8;
  Region region(double x, double z) const;
  Climate climate(double x, double z) const;
  void set_climate(Columns& columns) const;
  /// Rivers flow where this is 0.
  double course(double x, double z) const;

  Noise land_, roughness_, range_, range_gate_, course_, coast_, shelf_, heat_, humidity_;
  Noise hills_, ridges_, mesas_, jitter_;
  const uint64_t seed_;
  double turn_x_, turn_z_;            // the climate belts' direction
  double home_heat_, home_humidity_;  // the wind at the origin, where it is mild
  double home_course_ = 0;            // what leads a river past the origin
};

}  // namespace engine
