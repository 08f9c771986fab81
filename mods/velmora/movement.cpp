/*
 * Supplies the movement methods: each takes a creature and returns a Mover, to be called with the
 * goal and a speed factor until it returns true. A Mover first checks for arrival, which halts the
 * creature, and otherwise chooses a direction and passes yaw and speed on to the Mob. What it
 * remembers between calls, such as a path or a heading, lives in the Mover itself, while an
 * unfinished path search lives in the creature. Movers hold the creature by reference, so they
 * must not outlive it.
 */
#include <cmath>
#include <numbers>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

double arrival_radius(const Mob& self) { return std::clamp(self.width, 0.5, 1.0); }

/// Halts a creature that has come near enough.
bool arrive(Mob& self, Vec3 goal, double radius) {
  if (distance(self.object.pos(), goal) >= radius) return false;
  self.halt();
  return true;
}

void turn_towards(Mob& self, Vec3 dir) {
  // A direction straight up or down has no yaw, so the present one stays.
  if (dir.x != 0 || dir.z != 0) self.turn_to(dir_yaw(dir), std::abs(self.turn_rate));
}

// Turns first, because a speed that is applied at once goes where the creature faces by then.
void drive(Mob& self, Vec3 dir, double speed) {
  turn_towards(self, dir);
  self.set_forward_velocity(speed);
}

// Faster ones look more often: 4 nodes a second give 0.25 s, and anything up to 1 gives a full
// second.
double steering_interval(double speed) { return 1 / std::max(speed, 1.0); }

Mover steer(Mob& self, ContextFunc context) {
  self.set_gravity();
  return [&self, context, countdown = Countdown(), heading = std::optional<Vec3>()](Vec3 goal, double factor) mutable {
    if (arrive(self, goal, arrival_radius(self))) return true;
    const double speed = std::abs(self.speed) * factor;
    if (countdown.over(self.dtime, steering_interval(speed))) heading = calc_steering(self, goal, context);
    // The last heading serves until the next look; before there is one, it goes straight for the
    // goal.
    drive(self, heading.value_or(goal - self.object.pos()), speed);
    return false;
  };
}

using PathFinder = Path (*)(Mob& self, Vec3 start, Vec3 goal, pathfinder::Gait gait);

struct PathFollower {
  Mob& self;
  PathFinder find;
  double radius;
  Path path{};
  size_t next = 0;  // the point that it heads for
  Countdown countdown{};
  std::optional<Vec3> heading{};

  bool operator()(Vec3 goal, double factor) {
    if (arrive(self, goal, radius)) return true;
    const double speed = std::abs(self.speed) * factor;
    const bool steers = countdown.over(self.dtime, steering_interval(speed));
    // While points are left, the path rules, even if the goal has moved. Only without one does it
    // steer and search, and a path found now is followed from the next call on.
    if (!follow_path()) {
      if (steers) heading = calc_steering(self, goal);
      seek_path(goal);
    }
    drive(self, heading.value_or(goal - self.object.pos()), speed);
    return false;
  }

  /// Heads for the next point that it hasn't reached; false when there is none.
  bool follow_path() {
    const Vec3 pos = self.object.pos();
    // `next` only grows here, so a point once passed isn't headed for again.
    for (; next < path.size(); ++next) {
      const Vec3 way{path[next].x - pos.x, 0, path[next].z - pos.z};  // heights differ on slabs and in water
      if (length(way) < radius) continue;
      heading = way;
      return true;
    }
    return false;
  }

  void seek_path(Vec3 goal) {
    const Vec3 feet = self.object.pos() + Vec3{0, 0.01, 0};  // not in the ground
    path = find(self, feet, goal, pathfinder::Gait::walk);
    // Who has moved on during a long search goes back to its start first.
    next = !path.empty() && path[0] == round_pos(feet) ? 1 : 0;
  }
};

Mover follow(Mob& self, PathFinder find) {
  self.set_gravity();
  // A search keeps its own start, so an old one would lead off from there.
  self.path_search.reset();  // one that was broken off began elsewhere
  return PathFollower{self, find, arrival_radius(self)};
}

}  // namespace

Mover pathfind_theta(Mob& self) { return follow(self, pathfinder::find_path_theta); }
Mover pathfind(Mob& self) { return follow(self, pathfinder::find_path); }
Mover steer_small(Mob& self) { return steer(self, get_context_default); }
Mover steer_large(Mob& self) { return steer(self, get_context_large); }
Mover context_based_steering(Mob& self) { return steer_large(self); }

Mover walk_simple(Mob& self) {
  self.set_gravity();
  return [&self](Vec3 goal, double factor) {
    if (arrive(self, goal, arrival_radius(self))) return true;
    drive(self, goal - self.object.pos(), std::abs(self.speed) * factor);
    return false;
  };
}

Mover obstacle_avoidance(Mob& self) {
  constexpr double kInterval = 0.25;
  // Wider than the other methods' radius: a width of 0.4 gives 0.665 instead of 0.5.
  const double radius = 1.33 * std::clamp(self.width, 0.5, 1.5);
  return [&self, radius, countdown = Countdown{kInterval}, aside = std::optional<Vec3>()](Vec3 goal,
                                                                                          double factor) mutable {
    self.set_gravity();
    if (arrive(self, goal, radius)) return true;
    if (countdown.over(self.dtime, kInterval)) aside = get_avoidance_dir(self);
    const Vec3 dir = aside.value_or(goal - self.object.pos());
    const double off = turn_between(self.object.yaw(), dir_yaw(dir));
    // Way round an obstacle, or less than 45 degrees off, it goes at full speed; else at a third,
    // so that it doesn't run far the wrong way while turning.
    const bool ahead = aside || std::abs(off) < std::numbers::pi / 4;
    self.set_forward_velocity(std::abs(self.speed) * factor * (ahead ? 1 : 0.33));
    turn_towards(self, dir);
    return false;
  };
}

}  // namespace velmora
