#include "engine/mapgen/ground.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/random.h"

namespace engine {
namespace {

/// Heat and humidity rise and fall along two directions, each within this many nodes; wind bends the belts. So every
/// pair of them lies within 3,000 nodes of any place.
constexpr double kHeatPeriod = 3000, kHumidityPeriod = 2500;
constexpr double kWind = 520;
/// At the origin it is warm and moist enough for woods, in shares of the wind: about 57 and 60.
constexpr double kHomeHeat = 0.2, kHomeHumidity = 0.24;
constexpr double kHomeRiver = 70;       // about how far from the origin the nearest river is
constexpr double kLeastSlope = 0.0012;  // of a river's course
constexpr double kBend = 60;            // how far mountains are pushed aside

constexpr NoiseSpec smooth(int seed, double spread, int octaves, double persistence = 0.5, bool absolute = false) {
  return {.spread = {spread, spread, spread},
          .seed = seed,
          .octaves = octaves,
          .persistence = persistence,
          .eased = true,
          .absolute = absolute};
}

/// 0 below a, 1 above b; a may be the greater.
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
float belt(float v) {
  const float t = v + 0.25f - std::floor(v + 0.25f);
  return 100 * (t < 0.5 ? 2 * t : 2 - 2 * t);
}

}  // namespace

Ground::Ground(uint64_t seed)
    : land_(smooth(5101, 1150, 5), int64_t(seed)),
      roughness_(smooth(5102, 420, 2), int64_t(seed)),
      range_(smooth(5103, 1300, 3, 0.4), int64_t(seed)),
      range_gate_(smooth(5104, 800, 2), int64_t(seed)),
      course_(smooth(5105, 620, 3, 0.3), int64_t(seed)),
      coast_(smooth(5106, 260, 1), int64_t(seed)),
      shelf_(smooth(5107, 350, 1), int64_t(seed)),
      heat_(smooth(5108, 900, 3), int64_t(seed)),
      humidity_(smooth(5109, 800, 3), int64_t(seed)),
      hills_(smooth(5110, 110, 5, 0.5), int64_t(seed)),
      ridges_(smooth(5111, 280, 3, 0.5, true), int64_t(seed)),
      mesas_(smooth(5112, 150, 3, 0.4), int64_t(seed)),
      jitter_(smooth(5113, 44, 3, 0.6), int64_t(seed)),
      seed_(seed) {
  const double turn = Random(seed ^ 0x5EEDu)() * 2 * M_PI;
  turn_x_ = std::cos(turn);
  turn_z_ = std::sin(turn);
  home_course_ = course(kHomeRiver * turn_x_, kHomeRiver * turn_z_);
  home_heat_ = heat_.at(0, 0) - kHomeHeat;
  home_humidity_ = humidity_.at(0, 0) - kHomeHumidity;
}

double Ground::course(double x, double z) const {
  // At the origin itself the noise is level, and the river would run round it.
  return course_.at(x + 230, z + 205) - home_course_ * std::exp(-(x * x + z * z) / (500.0 * 500.0));
}

Ground::Region Ground::region(double x, double z) const {
  Region r{};
  // People begin on gentle land.
  const float home = float(std::exp(-(x * x + z * z) / (420.0 * 420.0)));
  const float land = mix(float(land_.at(x, z)) * 0.9f + 0.13f, 0.24f, home);
  r.base = base_height(land);
  r.roughness = step(-0.25f, 0.65f, float(roughness_.at(x, z)));
  // Mountains bend and run aslant; on the noise's own grid they would stand in rows and squares.
  const double coast = coast_.at(x, z), shelf = shelf_.at(x, z);
  const double u = 0.8 * x - 0.6 * z + kBend * coast, v = 0.6 * x + 0.8 * z + kBend * shelf;
  const float ridge_line = 1 - std::abs(float(range_.at(u, v))) * 2.4f;
  r.range = step(0, 0.85f, ridge_line) * step(-0.3f, 0.2f, float(range_gate_.at(u, v))) * step(0.02f, 0.2f, land);
  r.range *= 1 - home;  // mountains are a walk away
  if (r.range > 0) r.ridge = std::max(0.f, 1.25f - float(ridges_.at(u, v)));
  const double here = course(x, z);
  const double slope = std::hypot(course(x + kStep, z) - here, course(x, z + kStep) - here) / kStep;
  // About how many nodes away; where the course is uncertain the river widens to a lake.
  r.river = float(std::min(std::abs(here) / std::max(slope, kLeastSlope), 400.0));
  r.coast = step(-0.3f, 0.4f, float(coast));
  r.shelf = float(shelf);
  return r;
}

Ground::Climate Ground::climate(double x, double z) const {
  const double along = x * turn_x_ + z * turn_z_, across = z * turn_x_ - x * turn_z_;
  return {float((along + kWind * (heat_.at(x, z) - home_heat_)) / kHeatPeriod),
          float((across + kWind * (humidity_.at(x, z) - home_humidity_)) / kHumidityPeriod)};
}

/// Values at every eighth column of a rectangle, straight between.
template <class T>
class Ground::Lattice {
 public:
  template <class Make>
  Lattice(const Columns& c, Make make) : left_(cell(c.min.x) - 1), front_(cell(c.min.z) - 1) {
    across_ = cell(c.min.x + c.width - 1) - left_ + 3;
    const int deep = cell(c.min.z + c.depth - 1) - front_ + 3;
    values.reserve(size_t(across_) * size_t(deep));
    for (int z = 0; z < deep; ++z)
      for (int x = 0; x < across_; ++x) values.push_back(make((left_ + x) * kStep, (front_ + z) * kStep));
  }
  /// The four around a column, and how far it lies towards the second and the third.
  struct Near {
    const T *front, *back;
    float x, z;
    float operator()(float T::*field) const {
      return mix(mix(front[0].*field, front[1].*field, x), mix(back[0].*field, back[1].*field, x), z);
    }
  };
  Near near(int x, int z) const {
    const int cell_x = cell(x), cell_z = cell(z);
    const T* const front = &values[size_t(cell_x - left_ + across_ * (cell_z - front_))];
    return {front, front + across_, float(x - cell_x * kStep) / kStep, float(z - cell_z * kStep) / kStep};
  }
  /// The nine around a column, blended without creases.
  float smooth(int x, int z, float T::*field) const {
    const int cell_x = cell(x + kStep / 2), cell_z = cell(z + kStep / 2);
    const auto weights = [](float d) {
      return std::array{0.5f * (0.5f - d) * (0.5f - d), 0.75f - d * d, 0.5f * (0.5f + d) * (0.5f + d)};
    };
    const auto wx = weights(float(x - cell_x * kStep) / kStep), wz = weights(float(z - cell_z * kStep) / kStep);
    float sum = 0;
    for (int k = 0; k < 3; ++k) {
      const T* const row = &values[size_t(cell_x - left_ - 1 + across_ * (cell_z - front_ - 1 + k))];
      sum += wz[size_t(k)] * (wx[0] * row[0].*field + wx[1] * row[1].*field + wx[2] * row[2].*field);
    }
    return sum;
  }
  std::vector<T> values;

 private:
  static int cell(int v) { return v >> 3; }
  static_assert(kStep == 1 << 3);
  const int left_, front_;
  int across_;
};

void Ground::set_climate(Columns& c) const {
  const Lattice<Climate> climates(c, [&](int x, int z) { return climate(x, z); });
  const std::vector<float> jitter = jitter_.map2(c.min, {c.width, 1, c.depth});
  c.heat.resize(jitter.size());
  c.humidity.resize(jitter.size());
  size_t i = 0;
  for (int z = c.min.z; z < c.min.z + c.depth; ++z)
    for (int x = c.min.x; x < c.min.x + c.width; ++x, ++i) {
      const auto near = climates.near(x, z);
      c.heat[i] = std::clamp(belt(near(&Climate::heat)) + jitter[i] * 2.2f, 0.f, 100.f);
      c.humidity[i] = std::clamp(belt(near(&Climate::humidity)) - jitter[i] * 2.2f, 0.f, 100.f);
    }
}

Columns Ground::columns(int x0, int z0, int width, int depth) const {
  Columns c{.min = {x0, 0, z0}, .width = width, .depth = depth};
  const size_t count = size_t(width) * size_t(depth);
  c.height.resize(count);
  c.river.resize(count);
  set_climate(c);

  const Lattice<Region> regions(c, [&](int x, int z) { return region(x, z); });
  const Pos size{width, 1, depth};
  const std::vector<float> hills = hills_.map2(c.min, size);
  std::vector<float> mesas;  // only where there are any
  const auto dryness = [&](size_t i) { return step(74, 84, c.heat[i]) * step(32, 20, c.humidity[i]); };
  for (size_t i = 0; i < count && mesas.empty(); i += 3)
    if (c.heat[i] > 70 && c.humidity[i] < 36) mesas = mesas_.map2(c.min, size);

  size_t i = 0;
  for (int z = z0; z < z0 + depth; ++z)
    for (int x = x0; x < x0 + width; ++x, ++i) {
      const auto here = regions.near(x, z);
      const float base = regions.smooth(x, z, &Region::base), roughness = here(&Region::roughness),
                  range = regions.smooth(x, z, &Region::range);

      float h = base + hills[i] * (6 + 20 * std::max(range, roughness * roughness));
      if (range > 0) {
        const float ridge = regions.smooth(x, z, &Region::ridge);
        h += range * (10 + (50 + 75 * ridge) * ridge);
      }
      if (const float dry = mesas.empty() ? 0 : dryness(i) * step(3, 7, base); dry > 0) {
        const float rise = step(0.06f, 0.13f, mesas[i]) * 13 + step(0.30f, 0.36f, mesas[i]) * 12;
        h = h + dry * rise;
      }
      // Beaches and shallows, but for steep coasts.
      const float beach = 0.1f + mix(1.5f, 7, here(&Region::coast)) * step(12, 5, base),
                  over = h - (1.5f + here(&Region::shelf) * 1.6f);
      h -= over * beach / (std::abs(over) + beach);

      const float river = here(&Region::river);
      constexpr float kWidth = 7;
      if (river < 400 && h > -3) {
        const bool dry_land = h >= 0.5f;
        const float valley = 24 + 1.1f * std::max(h, 0.f);
        // Meadows reach down to the water where it is warm and wet; elsewhere sand would cover them.
        const float meadow = mix(6.2f, 2.4f, step(48, 58, c.heat[i]) * step(30, 42, c.humidity[i]));
        if (h > meadow) h = mix(meadow, h, step(kWidth + 1, kWidth + valley, river));
        const float across = river / kWidth,
                    bed = across < 1 ? -3.4f + 5.4f * across * across : 2 + (river - kWidth) * 0.9f;
        if (bed < h) h = bed;
        c.river[i] = dry_land && h < kSeaLevel && bed <= h;
      }
      c.height[i] = int(std::floor(h));
    }
  const auto [low, high] = std::minmax_element(c.height.begin(), c.height.end());
  c.lowest = *low;
  c.highest = *high;
  return c;
}

// ---- Floating islands

namespace {
constexpr int kFirstIslands = 1070, kIslandLayers = 280, kLastIslands = 30950;
constexpr int kOver = 36, kUnder = 74;  // how far a layer's islands reach up and down
}  // namespace

std::optional<int> Ground::island_layer(int y_min, int y_max) {
  const int layer = std::max(0, (y_max + kUnder - kFirstIslands) / kIslandLayers);
  const int level = kFirstIslands + layer * kIslandLayers;
  if (level > kLastIslands || y_max < level - kUnder || y_min > level + kOver) return {};
  return layer;
}

Columns Ground::islands(int layer, int x0, int z0, int width, int depth) const {
  Columns c{.min = {x0, 0, z0}, .width = width, .depth = depth};
  set_climate(c);
  const Pos size{width, 1, depth};
  const auto noise = [&](int seed, double spread, int octaves, bool absolute = false) {
    return Noise(smooth(seed + layer * 10, spread, octaves, 0.5, absolute), int64_t(seed_)).map2(c.min, size);
  };
  const std::vector<float> extent = noise(7001, 150, 4);
  c.height.assign(extent.size(), Columns::kNone);
  c.bottom.assign(extent.size(), 0);
  c.river.assign(extent.size(), 0);
  constexpr float kShore = 0.47f;
  c.lowest = c.highest = Columns::kNone;
  if (*std::max_element(extent.begin(), extent.end()) <= kShore) return c;

  const std::vector<float> level = noise(7002, 420, 1), hills = noise(7003, 60, 3), rocks = noise(7004, 34, 3, true);
  for (size_t i = 0; i < extent.size(); ++i) {
    const float inland = (extent[i] - kShore) / (1 - kShore);
    if (inland <= 0) continue;
    const float top =
        float(kFirstIslands + layer * kIslandLayers) + level[i] * 14 + step(0, 0.3f, inland) * (4 + 5 * hills[i]);
    const float thick = 2 + std::sqrt(std::min(inland, 1.f)) * (44 - 34 * std::min(rocks[i], 1.f));
    c.height[i] = int(std::floor(top));
    c.bottom[i] = int(std::floor(top - thick));
    c.highest = std::max(c.highest, c.height[i]);
  }
  return c;
}

}  // namespace engine
