#include "engine/mapgen/ground.h"

#include <algorithm>
#include <cmath>

#include "engine/base/random.h"

namespace engine {
namespace {

/// Heat and humidity rise and fall along two directions, each within this many nodes; wind bends the belts. So every
/// pair of them lies within 3,000 nodes of any place.
constexpr double kHeatPeriod = 3000, kHumidityPeriod = 2500;
constexpr double kWind = 520;

constexpr NoiseSpec smooth(int seed, double spread, int octaves, double persistence = 0.5, bool absolute = false) {
  return {.spread = {spread, spread, spread},
          .seed = seed,
          .octaves = octaves,
          .persistence = persistence,
          .eased = true,
          .absolute = absolute};
}

/// 0 below a, 1 above b.
inline float step(float a, float b, float v) {
  const float t = std::clamp((v - a) / (b - a), 0.f, 1.f);
  return t * t * (3 - 2 * t);
}
inline float mix(float a, float b, float t) { return a + (b - a) * t; }

/// Height over the sea by how far inland a place is.
float base_height(float land) {
  constexpr std::pair<float, float> kProfile[] = {{-0.80f, -70}, {-0.45f, -42}, {-0.26f, -24}, {-0.17f, -10},
                                                  {-0.08f, -4},  {-0.02f, 0},   {0.04f, 5},    {0.14f, 9},
                                                  {0.35f, 14},   {0.60f, 24},   {1.00f, 40}};
  if (land <= kProfile[0].first) return kProfile[0].second;
  for (size_t i = 1; i < std::size(kProfile); ++i) {
    const auto [left, low] = kProfile[i - 1];
    const auto [right, high] = kProfile[i];
    if (land < right) return mix(low, high, (land - left) / (right - left));
  }
  return std::end(kProfile)[-1].second;
}

/// 0..100 and back as v goes on by 1; 50 at whole numbers.
double belt(double v) {
  const double t = v + 0.25 - std::floor(v + 0.25);
  return 100 * (t < 0.5 ? 2 * t : 2 - 2 * t);
}

}  // namespace

Ground::Ground(uint64_t seed)
    : land_(smooth(5101, 1150, 5), int64_t(seed)),
      roughness_(smooth(5102, 420, 2), int64_t(seed)),
      range_(smooth(5103, 1300, 3, 0.4), int64_t(seed)),
      range_gate_(smooth(5104, 800, 2), int64_t(seed)),
      course_(smooth(5105, 620, 3, 0.45), int64_t(seed)),
      coast_(smooth(5106, 260, 1), int64_t(seed)),
      shelf_(smooth(5107, 350, 1), int64_t(seed)),
      heat_(smooth(5108, 900, 3), int64_t(seed)),
      humidity_(smooth(5109, 800, 3), int64_t(seed)),
      hills_(smooth(5110, 120, 4, 0.45), int64_t(seed)),
      ridges_(smooth(5111, 280, 5, 0.5, true), int64_t(seed)),
      mesas_(smooth(5112, 150, 3, 0.4), int64_t(seed)),
      jitter_(smooth(5113, 22, 2), int64_t(seed)) {
  const double turn = Random(seed ^ 0x5EEDu)() * 2 * M_PI;
  turn_x_ = std::cos(turn), turn_z_ = std::sin(turn);
}

Ground::Region Ground::region(double x, double z) const {
  Region r{};
  // People begin on land.
  const float home = float(std::exp(-(x * x + z * z) / (700.0 * 700.0)));
  const float land = float(land_.at(x, z)) * 0.9f + 0.08f + 0.3f * home;
  r.base = base_height(land);
  r.roughness = step(-0.25f, 0.65f, float(roughness_.at(x, z)));
  const float ridge_line = 1 - std::abs(float(range_.at(x, z))) * 3.2f;
  r.range = step(0, 0.9f, ridge_line) * step(-0.35f, 0.15f, float(range_gate_.at(x, z))) * step(0, 0.22f, land);
  const double here = course(x, z);
  const double slope = std::hypot(course(x + kStep, z) - here, course(x, z + kStep) - here) / kStep;
  r.river = float(std::min(std::abs(here) / std::max(slope, 1e-5), 400.0));  // about how many nodes away
  r.coast = step(-0.3f, 0.4f, float(coast_.at(x, z)));
  r.shelf = float(shelf_.at(x, z));
  const double along = x * turn_x_ + z * turn_z_, across = z * turn_x_ - x * turn_z_;
  r.heat = float((along + kWind * heat_.at(x, z)) / kHeatPeriod);
  r.humidity = float((across + kWind * humidity_.at(x, z)) / kHumidityPeriod);
  return r;
}

Columns Ground::columns(int x0, int z0, int width, int depth) const {
  Columns c{.min = {x0, 0, z0}, .width = width, .depth = depth};
  const size_t count = size_t(width) * size_t(depth);
  c.height.resize(count), c.river.resize(count), c.heat.resize(count), c.humidity.resize(count);

  const auto floor_step = [](int v) { return (v >= 0 ? v : v - kStep + 1) / kStep; };
  const int left = floor_step(x0), front = floor_step(z0);
  const int across = floor_step(x0 + width - 1) - left + 2, deep = floor_step(z0 + depth - 1) - front + 2;
  std::vector<Region> regions;
  regions.reserve(size_t(across) * size_t(deep));
  for (int z = 0; z < deep; ++z)
    for (int x = 0; x < across; ++x) regions.push_back(region((left + x) * kStep, (front + z) * kStep));

  const Pos min{x0, 0, z0}, size{width, 1, depth};
  const std::vector<float> hills = hills_.map2(min, size), jitter = jitter_.map2(min, size);
  std::vector<float> ridges, mesas;  // only where there are any
  const auto some = [&](auto has) { return std::any_of(regions.begin(), regions.end(), has); };
  if (some([](const Region& r) { return r.range > 0; })) ridges = ridges_.map2(min, size);
  mesas = mesas_.map2(min, size);

  size_t i = 0;
  for (int z = z0; z < z0 + depth; ++z)
    for (int x = x0; x < x0 + width; ++x, ++i) {
      const int cell_x = floor_step(x), cell_z = floor_step(z);
      const float tx = float(x - cell_x * kStep) / kStep, tz = float(z - cell_z * kStep) / kStep;
      const Region* const near = &regions[size_t(cell_x - left + across * (cell_z - front))];
      const Region* const far = near + across;
      const auto blend = [&](float Region::*field) {
        return mix(mix(near[0].*field, near[1].*field, tx), mix(far[0].*field, far[1].*field, tx), tz);
      };
      const float base = blend(&Region::base), roughness = blend(&Region::roughness), range = blend(&Region::range);
      const float heat = float(belt(blend(&Region::heat))), humidity = float(belt(blend(&Region::humidity)));
      c.heat[i] = std::clamp(heat + jitter[i] * 1.6f, 0.f, 100.f);
      c.humidity[i] = std::clamp(humidity - jitter[i] * 1.6f, 0.f, 100.f);

      float h = base + hills[i] * (1.8f + 17 * roughness * roughness);
      if (range > 0) {
        const float ridge = std::max(0.f, 1 - ridges[i] * 0.95f);
        h += range * (14 + 150 * ridge * ridge);
      }
      const float dry = step(74, 84, heat) * step(32, 20, humidity);
      if (dry > 0 && base > 3) {
        const float rise = step(0.06f, 0.13f, mesas[i]) * 13 + step(0.30f, 0.36f, mesas[i]) * 12;
        h = h + dry * rise;
      }
      // Beaches and shallows, but for steep coasts.
      const float beach = mix(1.5f, 7, blend(&Region::coast)), over = h - (1.5f + blend(&Region::shelf) * 1.6f);
      h -= over * beach / (std::abs(over) + beach);

      const float river = blend(&Region::river);
      constexpr float kWidth = 7;
      if (river < 200 && h > -3) {
        const bool dry_land = h >= 0.5f;
        const float valley = 24 + 1.1f * std::max(h, 0.f);
        if (h > 2.6f) h = mix(2.6f, h, step(kWidth + 1, kWidth + valley, river));
        const float bed = -3.4f + 5.6f * (river / kWidth) * (river / kWidth);
        if (bed < h) h = bed;
        c.river[i] = dry_land && h < kSeaLevel;
      }
      c.height[i] = int(std::floor(h));
    }
  const auto [low, high] = std::minmax_element(c.height.begin(), c.height.end());
  c.lowest = *low, c.highest = *high;
  return c;
}

}  // namespace engine
