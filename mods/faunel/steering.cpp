// How animals get to a place: round obstacles, cliffs, fire and water.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Context;
using velmora::Countdown;
using velmora::Mob;

namespace {

Vec3 own_cell(const Mob& self) {
  const Vec3 pos = self.object.pos();
  return {std::round(pos.x), std::round(pos.y), std::round(pos.z)};
}

/// What is solid in the next cell, or isn't safe to tread on.
Context get_steering_context(const Mob& self, Vec3 goal, Vec3 dir, Context given, double range) {
  const Vec3 from = own_cell(self), probe = from + dir;
  const auto solid = velmora::get_collision_single(self.server->world, probe);
  if (!solid && self.is_pos_safe(probe)) return given;
  const Vec3 obstacle = solid.value_or(probe);
  // An obstacle straight towards the goal takes 1 from the interest, one right behind adds 1. The
  // second value grows as the gap shrinks: with range 4, width 0.5 and an obstacle 1 node away it
  // is (4 - 0.5) / 4 = 0.875.
  return {given.interest - dot(normalize(obstacle - from), normalize(goal - from)),
          (range - (distance(obstacle, from) - self.width)) / range};
}

// The returned function is called again for each step and keeps its countdown and heading between
// calls. Gravity is set just once, when the mover is made. The function refers to self, which has
// to outlive it, and it returns false throughout, so arriving ends nothing here.
velmora::Mover mover(Mob& self, bool steers, bool floats) {
  self.set_gravity(floats ? 0 : -9.8);
  return [&self, steers, floats, countdown = Countdown(), heading = std::optional<Vec3>()](Vec3 goal,
                                                                                           double factor) mutable {
    const Vec3 way = goal - self.object.pos(), straight = normalize(way);
    const double speed = self.speed * factor * std::min(length(way), 1.0);
    // Steers anew about once per node travelled: at speed 4 every 0.25 seconds, and at speed 1 or
    // below every second.
    if (steers && countdown.over(self.dtime, 1 / std::max(speed, 1.0)))
      heading = velmora::calc_steering(
          self, goal, floats && self.max_breath == 0 ? velmora::get_context_small_aquatic : get_steering_context);
    // An old heading leads round and round a goal that is near.
    const Vec3 to = length(way) > 1 ? heading.value_or(straight) : straight;
    if (to.x != 0 || to.z != 0) self.turn_to(dir_yaw(to), self.turn_rate);
    self.set_forward_velocity(speed);
    if (floats) self.set_vertical_velocity(speed * straight.y);
    return false;
  };
}

/// How much nearer the ground is than the ceiling; a surface counts as ground.
double altitude(const Mob& self, Vec3 at) {
  // Free way up counts as positive and down as negative, each at most reach. For a height of 1
  // reach is 2.5: open air above and ground 1 below give (2.5 - 1) / 2.5 = 0.6, which lifts the
  // flier.
  const double half = self.height / 2, reach = half + 2;
  const Vec3 middle = at + Vec3{0, half, 0};
  const auto free_way = [&](double dir) {
    const auto hits = self.server->cast_ray(middle, middle + Vec3{0, reach * dir, 0}, false, true);
    return hits.empty() ? reach * dir : hits[0].pointed.above.y - middle.y;
  };
  return (free_way(1) + free_way(-1)) / reach;
}

}  // namespace

velmora::Mover steer(Mob& self) { return mover(self, true, false); }
velmora::Mover steer_no_gravity(Mob& self) { return mover(self, true, true); }
velmora::Mover move(Mob& self) { return mover(self, false, false); }
velmora::Mover move_no_gravity(Mob& self) { return mover(self, false, true); }

velmora::Mover fly_wide(Mob& self) {
  self.set_gravity(0);
  return [&self, countdown = Countdown(), heading = std::optional<Vec3>()](Vec3 goal, double factor) mutable {
    const Vec3 pos = self.object.pos();
    if (distance(pos, goal) < std::clamp(self.width, 0.5, 1.0)) return self.halt(), true;
    const double speed = std::abs(self.speed) * factor;
    if (countdown.over(self.dtime, 1 / std::max(speed, 1.0))) heading = velmora::calc_steering(self, goal);
    Vec3 dir = heading.value_or(normalize(goal - pos));
    if (const double lift = altitude(self, pos + dir); lift != 0) dir.y = lift;
    // Keeps the corrected climb for the steps until the next steering.
    if (heading) heading = dir;
    // Half the turn rate when the way lies more than roughly 78 degrees off makes the wide turns.
    self.turn_to(dir_yaw(dir), dot(dir, yaw_dir(self.object.yaw())) > 0.2 ? 5 : 2.5);
    self.set_forward_velocity(speed);
    self.set_vertical_velocity(speed * dir.y);
    return false;
  };
}

}  // namespace faunel
