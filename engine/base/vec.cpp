/*
 * Converts between directions, yaw and pitch angles and param2 numbers, and turns vectors and
 * boxes. The facedir turns all go through one template, turn(), for whole and fractional vectors
 * alike, so a node's box and its direction can't drift apart.
 */
#include "engine/base/vec.h"

#include <algorithm>
#include <numbers>

namespace engine {
namespace {

// First facedir % 4 quarter turns about y, then one tilt chosen by facedir / 4; the order matters.
// For 13, {0,0,1} becomes {1,0,0} by one turn and then {0,-1,0} by tilt 3.
template <class V>
V turn(V v, int param2) {
  const int facedir = (param2 & 31) < 24 ? param2 & 31 : 0;
  for (int i = 0; i < facedir % 4; ++i) v = {v.z, v.y, -v.x};
  switch (facedir / 4) {
    case 1:
      return {v.x, -v.z, v.y};
    case 2:
      return {v.x, v.z, -v.y};
    case 3:
      return {v.y, -v.x, v.z};
    case 4:
      return {-v.y, v.x, v.z};
    case 5:
      return {-v.x, -v.y, v.z};
  }
  return v;
}

}  // namespace

Pos round_away(Vec3 v) { return round_pos({std::round(v.x), std::round(v.y), std::round(v.z)}); }

Vec3 yaw_dir(double yaw) { return {0 - std::sin(yaw), 0, std::cos(yaw)}; }

double dir_yaw(Vec3 d) { return 0 - std::atan2(d.x, d.z); }
double turn_between(double from, double to) { return std::remainder(to - from, 2 * std::numbers::pi); }

// Rounding can leave a unit vector's y a hair above 1, where asin would give NaN; adding 0 turns
// -0 into 0.
double dir_pitch(Vec3 d) { return 0 + std::asin(std::clamp(normalize(d).y, -1.0, 1.0)); }

Pos facedir_dir(int param2) { return turn(Pos{0, 0, 1}, param2); }

Pos wallmounted_dir(int param2) {
  constexpr Pos kCarriers[8] = {{0, 1, 0}, {0, -1, 0}, {1, 0, 0}, {-1, 0, 0},
                                {0, 0, 1}, {0, 0, -1}, {0, 1, 0}, {0, -1, 0}};
  return kCarriers[param2 & 7];
}

int dir_facedir(Vec3 d) {
  if (std::abs(d.x) > std::abs(d.z)) return d.x > 0 ? 1 : 3;
  return d.z < 0 ? 2 : 0;
}

int dir_wallmounted(Vec3 d) {
  const double x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
  if (y >= x && y >= z) return d.y > 0 ? 0 : 1;  // no direction at all is down
  if (x > z) return d.x > 0 ? 2 : 3;
  return d.z > 0 ? 4 : 5;
}

Vec3 turn_facedir(Vec3 v, int param2) { return turn(v, param2) + Vec3{}; }  // + 0: never negative zero
Pos turn_facedir(Pos v, int param2) { return turn(v, param2); }

Box sorted_box(Vec3 a, Vec3 b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z),
          std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

Box turn_facedir(const Box& box, int param2) {
  // Opposite corners stay opposite, but either may now be the lower one on an axis.
  return sorted_box(turn_facedir(box.min(), param2), turn_facedir(box.max(), param2));
}

}  // namespace engine
