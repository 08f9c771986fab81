/*
 * Computes value noise: random values on a whole-numbered lattice, blended between neighbours and
 * summed over octaves. A single point hashes its surrounding lattice points anew, while a map
 * builds one Layer per octave, which keeps lattice planes and reuses them from row to row. Layers
 * are stateful: go_to_z must prepare a plane before add_row reads it. Both ways share the hash,
 * the placing of coordinates, the octave loop and the final scaling.
 */
#include "engine/base/noise.h"

#include <algorithm>
#include <cmath>

// Maps and single points go through the same steps in the same order, so that they agree to the last bit.

namespace engine {
namespace {

uint64_t mix(uint64_t h) {
  h = (h ^ (h >> 32)) * 0xd6e8feb86659fd93u;
  h = (h ^ (h >> 29)) * 0x9fb21c651e98df25u;
  return h ^ (h >> 32);
}

/// The random value of a lattice point, evenly in −1 ≤ v < 1.
float lattice_value(uint64_t seed, int64_t x, int64_t y, int64_t z) {
  const uint64_t h =
      seed + uint64_t(x) * 0x9e3779b97f4a7c15u + uint64_t(y) * 0xc2b2ae3d27d4eb4fu + uint64_t(z) * 0x165667b19e3779f9u;
  // The top 24 bits fit a float exactly. Times 2^-23 they run from 0 to just below 2, so the
  // result never reaches 1.
  return float(mix(h) >> 40) * 0x1p-23f - 1;
}

float blend(float a, float b, float t) { return a + (b - a) * t; }

/// Where a coordinate lies between two lattice points.
struct Place {
  int64_t left;
  float t;
  Place(double v, bool eased) {
    // Keeps the cast to int64_t defined. NaN fails the comparison and lands on -1e15 too.
    v = v > -1e15 ? std::min(v, 1e15) : -1e15;
    left = int64_t(v);
    // The cast cuts towards zero, so negatives need a step down: -0.25 gives left -1 and t 0.75.
    if (double(left) > v) --left;
    t = float(v - double(left));
    // Smoothstep, which flattens the slope at the lattice points: 0.25 becomes 0.15625, while 0,
    // 0.5 and 1 stay.
    if (eased) t = t * t * (3 - 2 * t);
  }
};

struct Octave {
  uint64_t seed;
  Vec3 frequency;
  float amplitude;
};

/// Flat noise is the layer at y = 0 of a noise that never changes along y.
template <class F>
void each_octave(const NoiseSpec& spec, uint64_t seed, bool flat, F use) {
  // A spread of 0 means no change along that axis, instead of a division by zero.
  const auto frequency = [](double spread) { return spread != 0 ? 1 / spread : 0; };
  Octave octave{seed, {frequency(spec.spread.x), flat ? 0 : frequency(spec.spread.y), frequency(spec.spread.z)}, 1};
  for (int i = 0; i < spec.octaves; ++i) {
    use(octave);
    // Each octave gets a seed of its own, or all of them would draw the same lattice at different
    // sizes. With the default spec the amplitudes are 1, 0.5, 0.25 and the frequencies 0.01, 0.02,
    // 0.04.
    octave.seed += 0x632be59bd9b4e019u;
    octave.frequency *= spec.lacunarity;
    octave.amplitude *= float(spec.persistence);
  }
}

float finish(const NoiseSpec& spec, float sum) { return float(spec.offset) + float(spec.scale) * sum; }

float point(const NoiseSpec& spec, uint64_t seed, Vec3 v, bool flat) {
  float sum = 0;
  each_octave(spec, seed, flat, [&](const Octave& octave) {
    const Place x(v.x * octave.frequency.x, spec.eased), y(v.y * octave.frequency.y, spec.eased),
        z(v.z * octave.frequency.z, spec.eased);
    // The blending goes along z, then y, then x. Layer keeps to this order, because float rounding
    // would differ in another.
    const auto along_z = [&](int64_t x, int64_t y) {
      return blend(lattice_value(octave.seed, x, y, z.left), lattice_value(octave.seed, x, y, z.left + 1), z.t);
    };
    const auto along_y = [&](int64_t x) {
      return flat ? along_z(x, 0) : blend(along_z(x, y.left), along_z(x, y.left + 1), y.t);
    };
    const float n = blend(along_y(x.left), along_y(x.left + 1), x.t);
    sum += octave.amplitude * (spec.absolute ? std::abs(n) : n);
  });
  return finish(spec, sum);
}

/// One axis of a map in one octave: the lattice points it needs, and where each coordinate lies among them.
struct Axis {
  std::vector<int64_t> lattice;
  std::vector<int> left;  // index into `lattice`; the right neighbour stands behind it
  std::vector<float> t;
  Axis(int min, int size, double frequency, bool eased) {
    lattice.reserve(size_t(size) + 1);
    left.reserve(size_t(size));
    t.reserve(size_t(size));
    for (int i = 0; i < size; ++i) {
      const Place place((double(min) + i) * frequency, eased);
      const size_t n = lattice.size();
      // Neighbouring cells share a lattice point. Coordinates 0 to 4 at frequency 0.5 need the
      // lattice 0, 1, 2, 3 and get left = 0, 0, 1, 1, 2. If the frequency is above 1 the cells may
      // lie apart, and then both ends are added.
      if (n < 2 || lattice[n - 2] != place.left) {
        if (n == 0 || lattice[n - 1] != place.left) lattice.push_back(place.left);
        lattice.push_back(place.left + 1);
      }
      left.push_back(int(lattice.size()) - 2);
      t.push_back(place.t);
    }
  }
};

/// One octave of a whole map.
class Layer {
 public:
  Layer(const Octave& octave, const NoiseSpec& spec, Pos min, Pos size)
      : octave_(octave),
        absolute_(spec.absolute),
        x_(min.x, size.x, octave.frequency.x, spec.eased),
        y_(min.y, size.y, octave.frequency.y, spec.eased),
        z_(min.z, size.z, octave.frequency.z, spec.eased),
        row_(x_.lattice.size()) {}

  void go_to_z(int z) {
    const int left = z_.left[size_t(z)];
    if (left != left_) {
      // One cell further, the old far plane is the new near one, so a single plane has to be
      // hashed anew.
      if (left == left_ + 1) {
        near_.swap(far_);
      } else {
        fill(near_, z_.lattice[size_t(left)]);
      }
      fill(far_, z_.lattice[size_t(left) + 1]);
      left_ = left;
    }
    plane_.resize(near_.size());
    for (size_t i = 0; i < plane_.size(); ++i) plane_[i] = blend(near_[i], far_[i], z_.t[size_t(z)]);
  }

  void add_row(int y, float* out) {
    // Planes are stored row by row along x, so the row for the next lattice y starts row_.size()
    // values later.
    const float* low = plane_.data() + size_t(y_.left[size_t(y)]) * row_.size();
    for (size_t i = 0; i < row_.size(); ++i) row_[i] = blend(low[i], low[i + row_.size()], y_.t[size_t(y)]);
    const float amplitude = octave_.amplitude;
    const float* const t = x_.t.data();
    const int size = int(x_.t.size());
    for (int start = 0, end; start < size; start = end) {
      const int left = x_.left[size_t(start)];
      // Finds the run of coordinates within one lattice cell. They share a and step, which leaves
      // a plain loop over t.
      for (end = start + 1; end < size && x_.left[size_t(end)] == left;) ++end;
      const float a = row_[size_t(left)], step = row_[size_t(left) + 1] - a;
      if (absolute_) {
        // Adds to what is there, so the caller must clear the row before the first octave.
        for (int i = start; i < end; ++i) out[i] += amplitude * std::abs(a + step * t[i]);
      } else {
        for (int i = start; i < end; ++i) out[i] += amplitude * (a + step * t[i]);
      }
    }
  }

 private:
  void fill(std::vector<float>& plane, int64_t z) {
    plane.clear();
    for (const int64_t y : y_.lattice)
      for (const int64_t x : x_.lattice) plane.push_back(lattice_value(octave_.seed, x, y, z));
  }

  const Octave octave_;
  const bool absolute_;
  const Axis x_, y_, z_;
  // Not -1: the first cell has index 0 and would then pass for the next one, swapping in planes
  // that were never filled.
  int left_ = -2;
  std::vector<float> near_, far_, plane_, row_;
};

void map(const NoiseSpec& spec, uint64_t seed, Pos min, Pos size, bool flat, float* out) {
  if (size.x <= 0 || size.y <= 0 || size.z <= 0) return;
  std::vector<Layer> layers;
  // Without the max, a negative count would turn into a huge size. With no octaves the map is
  // filled with the offset.
  layers.reserve(size_t(std::max(0, spec.octaves)));
  each_octave(spec, seed, flat, [&](const Octave& octave) { layers.emplace_back(octave, spec, min, size); });
  for (int z = 0; z < size.z; ++z) {
    for (Layer& layer : layers) layer.go_to_z(z);
    for (int y = 0; y < size.y; ++y, out += size.x) {
      std::fill_n(out, size.x, 0.f);
      for (Layer& layer : layers) layer.add_row(y, out);
      for (int x = 0; x < size.x; ++x) out[x] = finish(spec, out[x]);
    }
  }
}

}  // namespace

Noise::Noise(const NoiseSpec& spec, int64_t world_seed)
    : spec_(spec), seed_(mix(mix(uint64_t(world_seed)) + uint64_t(int64_t(spec.seed)))) {}

double Noise::at(double x, double z) const { return point(spec_, seed_, {x, 0, z}, true); }
double Noise::at(Vec3 v) const { return point(spec_, seed_, v, false); }

void Noise::map2(Pos min, Pos size, float* out) const {
  // One layer at y = 0 with frequency 0 gives t = 0, and blending by 0 returns the near value
  // unchanged. That matches `point`, which skips the blend along y when flat.
  map(spec_, seed_, {min.x, 0, min.z}, {size.x, 1, size.z}, true, out);
}
void Noise::map3(Pos min, Pos size, float* out) const { map(spec_, seed_, min, size, false, out); }

std::vector<float> Noise::map2(Pos min, Pos size) const {
  // A negative size counts as 0, giving an empty vector, and `map` returns before it writes.
  std::vector<float> out(size_t(std::max(size.x, 0)) * size_t(std::max(size.z, 0)));
  map2(min, size, out.data());
  return out;
}
std::vector<float> Noise::map3(Pos min, Pos size) const {
  std::vector<float> out(size_t(std::max(size.x, 0)) * size_t(std::max(size.y, 0)) * size_t(std::max(size.z, 0)));
  map3(min, size, out.data());
  return out;
}

}  // namespace engine
