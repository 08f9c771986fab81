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

/// Caverns are wide where the noise is above this: none near the surface, more of them further down.
float cavern_edge(int y) {
  const float depth = std::clamp(float(-20 - y) / 160, 0.f, 1.f);
  return y > -20 ? 9 : 0.80f - 0.14f * depth;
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

}  // namespace

Caves::Caves(uint64_t seed)
    : left_(noise(6101, {64, 42, 64}, 2), int64_t(seed)),
      right_(noise(6102, {64, 42, 64}, 2), int64_t(seed)),
      caverns_(noise(6103, {96, 40, 96}, 3), int64_t(seed)) {}

void Caves::cut(Piece& p) const {
  const Columns& columns = p.columns;
  if (columns.highest < p.min.y || !columns.bottom.empty() || !p.kit.traits[p.kit.stone].ground_content) return;

  // The highest cell of each column that may be cut: under water the bed stays whole, and all that is beside it.
  std::vector<int> roofs(size_t(p.size.x) * size_t(p.size.z));
  for (int z = p.min.z; z <= p.max.z; ++z)
    for (int x = p.min.x; x <= p.max.x; ++x) {
      const int* const around = &columns.height[columns.at(x - 1, z - 1)];
      int low = around[0];
      for (int dz = 0; dz < 3; ++dz)
        for (int dx = 0; dx < 3; ++dx) low = std::min(low, around[dx + dz * columns.width]);
      const int height = columns.height[columns.at(x, z)];
      roofs[size_t(x - p.min.x + p.size.x * (z - p.min.z))] = low < kSeaLevel ? low - 4 : height;
    }

  const Pos cells{p.size.x / kStep, p.size.y / kStep, p.size.z / kStep}, corners = cells + Pos{1, 1, 1};
  const Pos from{p.min.x / kStep, p.min.y / kStep, p.min.z / kStep};
  const std::vector<float> left = left_.map3(from, corners), right = right_.map3(from, corners);
  std::vector<float> wide;
  if (p.min.y < -20) wide = caverns_.map3(from, corners);

  const size_t row = size_t(corners.x), layer = row * size_t(corners.y);
  const size_t offsets[8] = {0, 1, row, row + 1, layer, layer + 1, layer + row, layer + row + 1};
  struct Corners {
    float v[8];
    float low, high;
    /// Along x, between the four corners of one side and of the other.
    float at(float x, float y, float z) const {
      const float a = v[0] + (v[1] - v[0]) * x, b = v[2] + (v[3] - v[2]) * x;
      const float c = v[4] + (v[5] - v[4]) * x, d = v[6] + (v[7] - v[6]) * x;
      const float near = a + (b - a) * y, far = c + (d - c) * y;
      return near + (far - near) * z;
    }
    float least() const { return low > 0 ? low : high < 0 ? -high : 0; }  // how near to 0 it comes
  };
  const auto corners_of = [&](const std::vector<float>& noise, size_t at) {
    Corners c;
    c.low = c.high = noise[at];
    for (size_t i = 0; i < 8; ++i) {
      c.v[i] = noise[at + offsets[i]];
      c.low = std::min(c.low, c.v[i]), c.high = std::max(c.high, c.v[i]);
    }
    return c;
  };

  for (int cz = 0; cz < cells.z; ++cz)
    for (int cy = 0; cy < cells.y; ++cy) {
      const int bottom = p.min.y + cy * kStep;
      if (bottom > columns.highest) continue;
      const float edge = std::min(cavern_edge(bottom), cavern_edge(bottom + kStep - 1));
      for (int cx = 0; cx < cells.x; ++cx) {
        const size_t at = size_t(cx) + row * size_t(cy) + layer * size_t(cz);
        const Corners a = corners_of(left, at), b = corners_of(right, at);
        const float near_a = a.least(), near_b = b.least();
        const bool tunnel = near_a * near_a + near_b * near_b < kTunnel * kTunnel;
        Corners w{};
        if (!wide.empty()) w = corners_of(wide, at);
        const bool cavern = !wide.empty() && w.high > edge;
        if (!tunnel && !cavern) continue;
        for (int z = 0; z < kStep; ++z)
          for (int x = 0; x < kStep; ++x) {
            const Pos foot{p.min.x + cx * kStep + x, bottom, p.min.z + cz * kStep + z};
            const int roof = roofs[size_t(foot.x - p.min.x + p.size.x * (foot.z - p.min.z))];
            const int height = columns.height[columns.at(foot.x, foot.z)];
            for (int y = 0; y < kStep && foot.y + y <= roof; ++y) {
              const float fx = float(x) / kStep, fy = float(y) / kStep, fz = float(z) / kStep;
              const Pos here = up(foot, y);
              bool open = cavern && w.at(fx, fy, fz) > cavern_edge(here.y);
              if (!open && tunnel) {
                const float l = a.at(fx, fy, fz), r = b.at(fx, fy, fz);
                open = in_tunnel(l, r, height - here.y);
              }
              if (!open) continue;
              Cell& cell = p[here];
              if (cell.id != p.kit.stone) continue;
              const Flood flood = engine::flood(here.y);
              if (flood.lid) continue;
              if (flood.level < 0) {
                cell = {kAir};
                continue;
              }
              const Biome* const biome = p.biome({here.x, kFirstLevel - flood.level * kLevels, here.z});
              if (!biome || biome->cave_liquids.empty()) continue;
              cell = {biome->cave_liquids[size_t(flood.level + 1) % biome->cave_liquids.size()]};
            }
          }
      }
    }
}

bool Caves::opens(Pos p) const {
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
  return in_tunnel(at(left_), at(right_), 0);
}

}  // namespace engine
