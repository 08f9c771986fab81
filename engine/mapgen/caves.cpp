#include "engine/mapgen/caves.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr int kStep = 4;  // noise is worked out at every fourth cell, and runs straight between
constexpr float kTunnel = 0.085f;

constexpr NoiseSpec noise(int seed, Vec3 spread, int octaves) {
  return {.spread = spread / kStep, .seed = seed, .octaves = octaves, .persistence = 0.4, .eased = true};
}

/// Caverns are wide where the noise is above this: none near the surface, more of them further down. The uppermost
/// close in a vault.
constexpr int kCaverns = -20;
float cavern_edge(int y) {
  if (y > kCaverns) return 9;
  const auto deep = float(kCaverns - y);
  return 0.80f - 0.14f * std::min(deep / 160, 1.f) + 0.7f * std::max(1 - deep / 30, 0.f);
}

/// Tunnels run where two noises are near 0. Few come out of the ground.
bool in_tunnel(float left, float right, int depth) {
  const float size = kTunnel * std::min(1.f, 0.45f + 0.05f * float(depth));
  return left * left + right * right < size * size;
}

// Flooded levels: liquid fills every cave from `kFlood` cells below the surface up to it. Beneath them the rock stays
// whole, and so does that of biomes without a cave liquid, so that nothing can run out.
constexpr int kFirstLevel = -60, kLevels = 140, kFlood = 6, kLid = 2;
struct Flood {
  int level = -1;    // counted downwards; −1 = dry
  bool lid = false;  // rock beneath the liquid
};
Flood flood(int y) {
  if (y > kFirstLevel) return {};
  const int level = (kFirstLevel - y) / kLevels, below = (kFirstLevel - y) % kLevels;
  if (below >= kFlood + kLid) return {};
  return {level, below >= kFlood};
}

/// One noise in a piece of land, cut into cubes between its lattice points.
class Cubes {
 public:
  Cubes(const Noise& noise, const Piece& p)
      : row_(size_t(p.size.x / kStep) + 1), layer_(row_ * (size_t(p.size.y / kStep) + 1)), low_(row_), high_(row_) {
    const Pos from{p.min.x / kStep, p.min.y / kStep, p.min.z / kStep};
    values_ = noise.map3(from, {p.size.x / kStep + 1, p.size.y / kStep + 1, p.size.z / kStep + 1});
  }
  /// Goes on to a row of cubes.
  void go_to(int y, int z) {
    const float* const first = at_ = &values_[row_ * size_t(y) + layer_ * size_t(z)];
    const float *const above = first + row_, *const behind = first + layer_, *const last = behind + row_;
    for (size_t x = 0; x < row_; ++x) {
      low_[x] = std::min(std::min(first[x], above[x]), std::min(behind[x], last[x]));
      high_[x] = std::max(std::max(first[x], above[x]), std::max(behind[x], last[x]));
    }
  }
  float highest(int x) const { return std::max(high_[size_t(x)], high_[size_t(x) + 1]); }
  /// How near to 0 it comes in a cube.
  float least(int x) const {
    const float low = std::min(low_[size_t(x)], low_[size_t(x) + 1]);
    return std::max({low, -highest(x), 0.f});
  }
  /// A column of a cube: the noise at its foot, and how much it grows with each cell.
  struct Line {
    float foot, growth;
    float at(int y) const { return foot + growth * float(y); }
  };
  Line line(int cube, int x, int z) const {
    const auto between = [](float a, float b, int cells) { return a + (b - a) * (float(cells) / kStep); };
    const auto along_x = [&](const float* v) { return between(v[cube], v[cube + 1], x); };
    const float foot = between(along_x(at_), along_x(at_ + layer_), z);
    const float head = between(along_x(at_ + row_), along_x(at_ + row_ + layer_), z);
    return {foot, (head - foot) / kStep};
  }

 private:
  const size_t row_, layer_;
  std::vector<float> values_;
  std::vector<float> low_, high_;  // of the row's cubes on each side of a lattice point
  const float* at_ = nullptr;
};

/// The highest cell of each column that may be cut: under water the bed stays whole, and all that is beside it.
std::vector<int> find_roofs(const Piece& p) {
  const Columns& columns = p.columns;
  std::vector<int> roofs;
  roofs.reserve(size_t(p.size.x) * size_t(p.size.z));
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const int* const front = &columns.height[columns.at(x - 1, z - 1)];
      int low = front[0];
      for (const int* row = front; row <= front + 2 * columns.width; row += columns.width)
        low = std::min({low, row[0], row[1], row[2]});
      roofs.push_back(low < kSeaLevel ? low - 4 : front[columns.width + 1]);
    }
  return roofs;
}

void cut_cell(Piece& p, Pos at) {
  Cell& cell = p[at];
  const Flood flood = engine::flood(at.y);
  if (cell.id != p.kit.stone || flood.lid) return;
  if (flood.level < 0) {
    cell = {kAir};
    return;
  }
  const Biome* const biome = p.biome({at.x, kFirstLevel - flood.level * kLevels, at.z});
  if (!biome || biome->cave_liquids.empty()) return;
  cell = {biome->cave_liquids[size_t(flood.level + 1) % biome->cave_liquids.size()]};
}

}  // namespace

Caves::Caves(uint64_t seed)
    : left_(noise(6101, {64, 42, 64}, 2), int64_t(seed)),
      right_(noise(6102, {64, 42, 64}, 2), int64_t(seed)),
      caverns_(noise(6103, {96, 40, 96}, 3), int64_t(seed)) {}

void Caves::cut(Piece& p) const {
  const Columns& columns = p.columns;
  if (columns.highest < p.min.y || !columns.bottom.empty() || !p.kit.traits[p.kit.stone].ground_content) return;
  const std::vector<int> roofs = find_roofs(p);
  Cubes left(left_, p), right(right_, p);
  std::optional<Cubes> wide;
  if (p.min.y <= kCaverns) wide.emplace(caverns_, p);

  const auto cut_cube = [&](int cube, Pos corner, bool tunnel, bool cavern) {
    for (int z = 0; z < kStep; ++z)
      for (int x = 0; x < kStep; ++x) {
        const int roof = roofs[size_t(corner.x + x - p.min.x + p.size.x * (corner.z + z - p.min.z))];
        const int height = columns.height[columns.at(corner.x + x, corner.z + z)];
        if (corner.y > roof) continue;
        const Cubes::Line l = left.line(cube, x, z), r = right.line(cube, x, z);
        const Cubes::Line w = cavern ? wide->line(cube, x, z) : Cubes::Line{};
        for (int y = 0; y < kStep && corner.y + y <= roof; ++y) {
          const Pos at = corner + Pos{x, y, z};
          if ((cavern && w.at(y) > cavern_edge(at.y)) || (tunnel && in_tunnel(l.at(y), r.at(y), height - at.y)))
            cut_cell(p, at);
        }
      }
  };
  for (int z = 0; z < p.size.z / kStep; ++z)
    for (int y = 0; y < p.size.y / kStep && p.min.y + y * kStep <= columns.highest; ++y) {
      const int bottom = p.min.y + y * kStep;
      left.go_to(y, z);
      right.go_to(y, z);
      if (wide) wide->go_to(y, z);
      for (int x = 0; x < p.size.x / kStep; ++x) {
        const float near_left = left.least(x), near_right = right.least(x);
        const bool tunnel = near_left * near_left + near_right * near_right < kTunnel * kTunnel;
        const bool cavern = wide && wide->highest(x) > cavern_edge(bottom);
        if (tunnel || cavern) cut_cube(x, {p.min.x + x * kStep, bottom, p.min.z + z * kStep}, tunnel, cavern);
      }
    }
}

bool Caves::opens(Pos p, int depth) const {
  const auto at = [&](const Noise& noise) {
    float v = 0;
    for (int corner = 0; corner < 8; ++corner) {
      const Pos side{corner & 1, corner >> 1 & 1, corner >> 2};
      float share = 1;
      for (int axis = 0; axis < 3; ++axis) {
        const float t = float(p[axis] & (kStep - 1)) / kStep;
        share *= side[axis] ? t : 1 - t;
      }
      const Pos lattice{p.x >> 2, p.y >> 2, p.z >> 2};
      if (share > 0) v += share * float(noise.at(Vec3(lattice + side)));
    }
    return v;
  };
  static_assert(kStep == 1 << 2);
  return in_tunnel(at(left_), at(right_), depth);
}

}  // namespace engine
