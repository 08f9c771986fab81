/*
 * Probes the nodes round a creature for what is in its way and suggests how to get past.
 * get_collision samples a grid over the body, ring by ring ahead, and get_avoidance_dir turns its
 * find into a level direction that leads off. The two lift functions share one scan up and down
 * from the body's middle and differ only in what they take for a bound.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

/// Pieces of at most one node that an extent is looked at in.
int pieces(double extent) { return int(std::clamp(std::ceil(extent), 1.0, 64.0)); }

/// How much nearer the lower bound is than the upper one, for a body with its feet at `pos`.
template <class IsBound>
double lift_between(const Mob& self, Vec3 pos, double range, IsBound is_bound) {
  if (!finite(pos) || !std::isfinite(range)) return 0;
  // Whole nodes and at least one, so the division below can't be by zero.
  const double far = std::ceil(std::max(range, 0.5)), half = self.height / 2;
  const World& world = self.server->world;
  const Vec3 middle = pos + Vec3{0, half, 0};
  std::optional<double> above, below;
  for (double i = 1; i <= far && !(above && below); i += 0.5) {
    if (!above && is_bound(world, middle + Vec3{0, i, 0})) above = i;
    if (!below && is_bound(world, middle - Vec3{0, i, 0})) below = i;
  }
  // A bound that wasn't found counts as farther than the scan goes. With height 2 and range 2, a
  // ceiling at 1.5 and no floor give (1.5 - 3) / 2 = -0.75, that is, downwards.
  return (above.value_or(half + far) - below.value_or(half + far)) / far;
}

}  // namespace

std::optional<Vec3> get_collision(const Mob& self, std::optional<Vec3> dir, int range) {
  if (!self.object) return {};
  const double yaw = self.object.yaw(), width = self.width, height = self.height;
  const double lowest = std::max(self.properties.stepheight, 0.0);
  const Vec3 way = dir.value_or(yaw_dir(yaw)), aside{std::cos(yaw), 0, std::sin(yaw)};
  if (height < lowest || !finite(way)) return {};
  const Vec3 front = self.object.pos() + Vec3{way.x, 0, way.z} * width, middle = front + Vec3{0, height / 2, 0};
  const int columns = pieces(width), rows = pieces(height);

  // The nearest ring with a hit decides; farther ones aren't looked at.
  for (int ring = 1; ring <= range; ++ring) {
    std::optional<Vec3> found;
    double lowest_score = 0;
    for (int column = -columns; column <= columns; ++column)
      for (int row = 0; row <= rows; ++row) {
        const double y = height - height * row / rows;
        // What is lower can be stepped over. Height 1.8 gives samples at 1.8, 0.9 and 0, and a
        // step height of 0.6 leaves out the last.
        if (y < lowest) break;
        const Vec3 sample = front + way * ring + aside * (width * column / columns) + Vec3{0, y, 0};
        if (!is_walkable(self.server->world, sample)) continue;
        // Lowest near half the body's height, where it is 0; at equal heights, samples farther
        // aside score less. Ties keep the first.
        const double score = std::abs(middle.y - sample.y) * dot(way, normalize(sample - middle));
        if (found && score >= lowest_score) continue;
        found = sample;
        lowest_score = score;
      }
    if (found) return found;
  }
  return {};
}

std::optional<Vec3> get_avoidance_dir(const Mob& self) {
  const std::optional<Vec3> obstacle = get_collision(self);
  if (!obstacle) return {};
  const Vec3 v = self.object.velocity(), level{v.x, 0, v.z};
  const Vec3 ahead = normalize(level), off = self.object.pos() + ahead - *obstacle;
  // Speed and long steps push harder, as more ground is covered before the next look: 2 nodes a
  // second with a delay of 0.5 s give 3.
  const double push = std::max(1.0, length(level) * (1 + self.step_delay));
  return normalize(ahead + normalize({off.x, 0, off.z}) * push);
}

std::optional<Vec3> get_collision_single(const World& world, Vec3 pos) {
  if (!is_walkable(world, pos)) return {};
  const Vec3 above = pos + Vec3{0, 1, 0};
  // With a free node above, that is the place to go; otherwise the blocked position itself is
  // returned.
  return is_walkable(world, above) ? pos : above;
}

double get_avoidance_lift(const Mob& self, Vec3 pos, double range) {
  return lift_between(self, pos, range,
                      [](const World& world, Vec3 at) { return is_walkable(world, at) || is_liquid(world, at); });
}

double get_avoidance_lift_aquatic(const Mob& self, Vec3 pos, double range) {
  // Everything but liquid is a bound, so the air above the surface repels just as the bottom does.
  return lift_between(self, pos, range, [](const World& world, Vec3 at) { return !is_liquid(world, at); });
}

}  // namespace velmora
