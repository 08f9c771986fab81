/*
 * Gives animals the things they can do: walk, swim, fly, cling, pursue, strike and play. Each
 * function hands set_action a closure that does one step per call and returns true when the action
 * is over. The closure carries its own clock, stage or goal from call to call where it needs one,
 * while `self` is held by reference. Swimming and flying share one helper, striking and playing
 * another.
 */
#include <cmath>
#include <numbers>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

/// Some way beside the one ahead: who wanders there goes in a wavering line.
Vec3 any_side(Animal& self) { return yaw_dir(std::floor(2 * std::numbers::pi * self.server->random()) + 1); }

Vec3 way_to(const Animal& self, const Goal& towards) {
  return towards ? normalize(*towards - self.object.pos()) : yaw_dir(self.object.yaw());
}

/// Swimming and flying.
void action_float_on(Animal& self, double time, double factor, std::string_view animation, Goal towards, double ahead,
                     double rise, bool in_water) {
  self.set_action([=, &self, left = time]() mutable {
    if (in_water && !self.in_liquid) return true;
    const Vec3 pos = self.object.pos();
    Vec3 dir = way_to(self, towards);
    if (!towards) {
      const Vec3 up{0, double(self.server->random(-10, 10)) / 10 * rise, 0};
      // Ahead weighs 2.5 for swimming and `2 + turn` for flying, against 2 for the side, so it
      // wavers but gets on. With a goal given it heads straight there.
      dir = normalize(dir * ahead + any_side(self) * 2 + up);
    }
    if (self.uses_boids)
      if (const auto flock = velmora::get_boid_dir(self)) dir = (dir + *flock) / 2;
    // A time of 0 or less just stops it. After a normal run it is not halted, so the next action
    // takes over in motion.
    if (left <= 0) return self.halt(), true;
    self.move_to(pos + dir * (self.width + 2), steer_no_gravity, factor);
    if ((left -= self.dtime) <= 0) return true;
    self.animate(animation);
    return false;
  });
}

/// Lunges at somebody, and does something to him once it is there.
template <class Reach>
void action_lunge(Animal& self, ObjectRef target, std::string_view animation, Reach reach) {
  const bool animated = self.can(animation);
  self.set_action([=, &self, stage = 1, left = 1.0]() mutable {
    if (!target) return true;
    const Vec3 way = target.pos() - self.stand_pos, dir = normalize(way);
    // Without the animation there is nothing to wait for. Otherwise `stand` coming back tells that
    // the lunge has been played through.
    const bool played = !animated || self.animate(animation, "stand") == "stand";
    // Stage 1 leaps, 2 waits until the target is near enough, 3 waits for the animation, so
    // `reach` runs at most once. After a second it is over, near or not.
    if (stage == 1) {
      self.object.add_velocity({3 * dir.x, 2, 3 * dir.z});
      stage = 2;
    }
    if (stage == 3 && played) return true;
    if (stage == 2 && length(way) < self.width + 1) {
      reach(self, target, dir);
      stage = 3;
    }
    return (left -= self.dtime) <= 0;
  });
}

}  // namespace

void action_walk(Animal& self, double time, double factor, std::string_view animation, Goal towards) {
  self.set_action([=, &self, left = time]() mutable {
    const Vec3 goal = self.object.pos() + way_to(self, towards) * 2.5 + any_side(self) * 2;
    if (left <= 0 || !self.is_pos_safe(goal)) return self.halt(), true;
    self.move_to(goal, steer, factor);
    if ((left -= self.dtime) <= 0) return true;
    self.animate(animation);
    return false;
  });
}

void action_swim(Animal& self, double time, double factor, std::string_view animation, Goal towards) {
  action_float_on(self, time, factor, animation, towards, 2.5, 1, true);
}

void action_fly(Animal& self, double time, double factor, std::string_view animation, Goal towards, double turn) {
  action_float_on(self, time, factor, animation, towards, 2 + turn, turn, false);
}

/// Clings to a ceiling or a wall for good.
void action_latch(Animal& self) {
  const World& world = self.server->world;
  const Vec3 pos = self.object.pos();
  // The surfaces are looked for once, at the start, and a ceiling goes before a wall.
  const bool ceiling = self.can("latch_ceiling") && velmora::is_walkable(world, pos + Vec3{0, 1, 0});
  std::optional<Vec3> wall;
  if (self.can("latch_wall"))
    for (const Vec3 side : {Vec3{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}})
      if (!wall && velmora::is_walkable(world, self.stand_pos + side)) wall = side;
  self.set_action([=, &self] {
    self.set_gravity(0);
    // With nothing to hold on to it just stays without gravity. Since no branch returns true, the
    // action does not end by itself.
    if (!ceiling && !wall) return false;
    self.animate(ceiling ? "latch_ceiling" : "latch_wall");
    if (!ceiling) self.object.set_yaw(dir_yaw(*wall));
    self.set_vertical_velocity(ceiling ? 1 : 0);
    self.set_forward_velocity(ceiling ? 0 : 1);
    return false;
  });
}

void action_pursue(Animal& self, ObjectRef target, double timeout, velmora::MovementMethod method, double factor,
                   std::string_view animation) {
  self.set_action([=, &self, left = timeout, goal = Goal()]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (!seen.alive) return true;
    if (!goal) goal = seen.pos;
    left -= self.dtime;
    self.animate(animation);
    const bool safe = self.max_fall <= 0 || self.is_pos_safe(*goal);
    // The goal is renewed only while the target is seen and has gone more than 3 from it, so out
    // of sight the animal heads for the last goal it had.
    if (seen.in_sight && distance(*goal, seen.pos) > 3) goal = seen.pos;
    return left <= 0 || !safe || self.move_to(*goal, method, factor);
  });
}

void action_melee(Animal& self, ObjectRef target) {
  action_lunge(self, target, "melee", [](Animal& self, ObjectRef target, Vec3 dir) {
    self.punch_target(target);
    // The punch may have removed it.
    if (!target) return;
    ToolCapabilities bite;
    // These serve to reckon the knockback; the blow itself was dealt by punch_target.
    bite.damage_groups["fleshy"] = self.damage;
    target.add_velocity(dir * self.server->hooks.knockback(target, self.object, 1.0, bite, dir, 2.0, int(self.damage)));
  });
}

void action_play(Animal& self, ObjectRef target) {
  action_lunge(self, target, "play",
               [](Animal& self, const ObjectRef& target, Vec3) { self.add_trust(target.player_name()); });
}

void action_float(Animal& self, double time, std::string_view animation) {
  self.set_action([=, &self, left = time]() mutable {
    self.set_gravity(-0.14);
    self.halt();
    self.animate(animation);
    return (left -= self.dtime) <= 0;
  });
}

void action_dive_attack(Animal& self, ObjectRef target, double timeout) {
  self.set_action([=, &self, left = timeout, struck = false]() mutable {
    if ((left -= self.dtime) <= 0 || !target) return true;
    const double away = distance(self.stand_pos, target.pos());
    if (!struck)
      self.animate("fly");
    else if (self.animate("fly_punch", "fly") == "fly")
      return true;
    // Beyond 4 it steers, closer it goes straight at the target. `struck` turns true with the
    // blow, so it strikes once and then waits until the animation falls back to `fly`.
    if (away > self.width + 1)
      self.move_to(target.pos(), away > 4 ? steer_no_gravity : move_no_gravity, 1);
    else if (!std::exchange(struck, true))
      self.punch_target(target);
    return false;
  });
}

}  // namespace faunel
