/*
 * Steers a creature towards a goal around nearby obstacles. calc_steering weighs eight level
 * directions, each tilted by the goal's slope, and asks a context function how much interest and
 * danger each one holds. The context functions differ in how they look for an obstacle, and pass
 * what they find to judge. get_context_steering picks one of them by the creature's size and by
 * whether it swims.
 */
#include <cmath>
#include <numbers>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

constexpr double kDiagonal = std::numbers::sqrt2 / 2;
constexpr Vec3 kSteerDirections[] = {{1, 0, 0},
                                     {kDiagonal, 0, kDiagonal},
                                     {0, 0, 1},
                                     {-1, 0, 0},
                                     {0, 0, -1},
                                     {-kDiagonal, 0, -kDiagonal},
                                     {kDiagonal, 0, -kDiagonal},
                                     {-kDiagonal, 0, kDiagonal}};

/// Bad as far as the obstacle is near, and no good as far as it lies towards the goal.
Context judge(const Mob& self, Vec3 from, Vec3 goal, Vec3 obstacle, Context given, double range) {
  // The body's width is taken off the distance: 2.5 away with a width of 0.5 and a range of 4
  // gives a danger of 0.5. Once the obstacle is closer than the width, danger exceeds 1.
  const double far = distance(from, obstacle) - self.width;
  return {given.interest - dot(normalize(obstacle - from), normalize(goal - from)), (range - far) / range};
}

/// Whether a short line could meet anything solid: a ray is costly, and most lines are free.
bool any_solid_between(const World& world, Vec3 from, Vec3 to) {
  // Checks the whole box of cells around the line, so a slanted line can be reported though it is
  // free. The ray cast afterwards settles that; a false here needs no ray.
  const Box box = sorted_box(from, to);
  const Pos low = round_pos(box.min()), high = round_pos(box.max());
  for (int z = low.z; z <= high.z; ++z)
    for (int y = low.y; y <= high.y; ++y)
      for (int x = low.x; x <= high.x; ++x)
        if (is_walkable(world, Pos{x, y, z})) return true;
  return false;
}

}  // namespace

Context get_context_default(const Mob& self, Vec3 goal, Vec3 dir, Context given, double range) {
  const World& world = self.server->world;
  // Looks from step height, so that what lies lower passes beneath a level line, but not from
  // above the creature's own head.
  const Vec3 from = self.object.pos() + Vec3{0, std::min(self.properties.stepheight, self.height), 0};
  const Vec3 to = from + dir * (self.width + range);
  if (!any_solid_between(world, from, to)) return given;
  const auto hits = self.server->cast_ray(from, to, false);
  // Whatever comes first hides the rest, plants and torches, too.
  if (hits.empty() || !is_walkable(world, hits[0].pointed.under)) return given;
  return judge(self, from, goal, hits[0].pointed.under, given, range);
}

Context get_context_large(const Mob& self, Vec3 goal, Vec3 dir, Context given, double range) {
  const Vec3 from = self.object.pos() + Vec3{0, self.properties.stepheight, 0};
  // The range is capped at 64 before it becomes a whole number, which bounds the collision search
  // for large values.
  const auto obstacle = get_collision(self, dir, int(std::min(range, 64.0)));
  return obstacle ? judge(self, from, goal, *obstacle, given, range) : given;
}

Context get_context_small(const Mob& self, Vec3 goal, Vec3 dir, Context given, double range) {
  const Vec3 from = round_pos(self.object.pos());
  // Looks just one step ahead, from the centre of the creature's cell; the range only scales the
  // danger.
  const auto obstacle = get_collision_single(self.server->world, from + dir);
  return obstacle ? judge(self, from, goal, *obstacle, given, range) : given;
}

Context get_context_small_aquatic(const Mob& self, Vec3 goal, Vec3 dir, Context given, double range) {
  const Vec3 from = round_pos(self.object.pos());
  // For a swimmer the obstacle is any place ahead that isn't liquid, open air included.
  return is_liquid(self.server->world, from + dir) ? given : judge(self, from, goal, from + dir, given, range);
}

Vec3 calc_steering(const Mob& self, Vec3 goal, ContextFunc context, double range) {
  if (!self.object || !finite(goal)) return {};
  range = std::max(range, 2.0);
  const Vec3 to_goal = normalize(goal - self.object.pos());
  Vec3 sum{0, to_goal.y, 0};
  for (const Vec3& level : kSteerDirections) {
    const Vec3 dir{level.x, to_goal.y, level.z};
    Context found{std::clamp(dot(to_goal, dir), 0.0, 1.0), 0};
    // Directions across or away from the goal have no interest and are skipped, so obstacles there
    // neither attract nor repel.
    if (found.interest > 0) found = context(self, goal, dir, found, range);
    // A negative balance pushes back: with the goal and an obstacle both straight ahead, interest
    // falls from 1 to 0, and a danger of 0.5 adds half a step the other way.
    sum += dir * (found.interest - found.danger);
  }
  return normalize(sum);
}

Vec3 get_context_steering(const Mob& self, Vec3 goal, double range, bool water) {
  // Size is decided first, so the water flag matters only for creatures at most 0.5 wide and 1
  // high.
  const bool large = self.width > 0.5 || self.height > 1;
  return calc_steering(self, goal,
                       large   ? get_context_large
                       : water ? get_context_small_aquatic
                               : get_context_default,
                       range);
}

}  // namespace velmora
