// The short pieces that dragons' and wyverns' doings are made of. Each runs until it answers true.
#include <cmath>
#include <numbers>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

/// Breath that passes over the target from one side to the other.
template <class Stay>
void action_sweep(Dragon& self, ObjectRef target, double time, Stay stay) {
  // The breath starts 45 degrees to a side left to chance and runs towards the same angle on the
  // other side. All its state lives in the closure, so a new sweep starts afresh.
  const double side = self.server->random.chance(2) ? 1 : -1;
  constexpr double kWidest = std::numbers::pi / 4;
  self.set_action([=, &self, left = time, aside = side * kWidest, end = -side * kWidest]() mutable {
    // Otherwise follow_with_head would steer the neck at the target itself, against the sweep.
    self.head_tracking = {};
    if (!target || !self.object) return true;
    const Vec3 pos = self.object.pos(), way = target.pos() - pos, dir = normalize(way);
    const double yaw = dir_yaw(dir) + aside;
    // Each step covers a share of what is left, so the sweep slows down and never quite arrives;
    // hence the 0.1 in the last test. From a gap of 1.57 that takes about 2.75 seconds, which ends
    // it even when more time was given. The cap of 1 keeps a long step from overshooting.
    aside += (end - aside) * std::min(self.dtime, 1.0);
    // The body turns to the target, not to the swept angle, and only when that angle is over 0.5
    // radians off. Up to there the neck alone does the sweeping.
    if (std::abs(turn_between(self.object.yaw(), yaw)) > 0.5) self.turn_to(dir_yaw(dir), 4);
    const Vec3 aim = yaw_dir(yaw) * std::hypot(dir.x, dir.z) + Vec3{0, dir.y, 0};  // also at who stands below
    self.move_head(yaw, dir.y);
    stay(self);
    // The breath ends 10 beyond the target, so that it passes over him instead of stopping short.
    self.breathe(pos + aim * (length(way) + 10));
    left -= self.dtime;
    return left <= 0 || std::abs(end - aside) < 0.1;
  });
}

/// All that live near a point, but for itself, who sits on it, its owner and what else is his.
std::vector<ObjectRef> those_near(const Creature& self, Vec3 pos, double radius) {
  std::vector<ObjectRef> near = self.server->objects.objects_near(pos, radius);
  // Players and other things are told apart: a player is spared when he owns the creature,
  // anything else when it shares the owner.
  std::erase_if(near, [&](const ObjectRef& other) {
    const Player* const player = other.player();
    return other == self.object || other.parent() == self.object || !velmora::is_alive(other) ||
           (player ? self.owned_by(*player) : shared_owner(self.object, other));
  });
  return near;
}

/// Strikes all in front of it at once, when so large a part of the animation is left.
template <class Hit>
void action_strike(Creature& self, std::string_view animation, double radius, double part, Hit hit) {
  self.set_gravity();
  self.halt();
  // An unknown animation has length 0; the blow then falls in the first step that takes any time,
  // and the action ends with it.
  const double length = self.length_of(animation);
  self.set_action([=, &self, left = length, struck = false]() mutable {
    if (!self.object) return true;
    self.animate(animation);
    left -= self.dtime;
    // With part 0.5 and a clip of 2 seconds it strikes once less than 1 second is left. The
    // exchange lets that happen only once, and as the end is tested later, a step that overshoots
    // the whole clip still strikes.
    if (left < part * length && !std::exchange(struck, true)) {
      self.alert_timer = 15;
      // The circle is centred one width ahead, so it reaches further to the front than to the
      // back.
      hit(self, those_near(self, self.object.pos() + yaw_dir(self.object.yaw()) * self.width, radius));
    }
    if (left <= 0) self.animate("stand");
    return left <= 0;
  });
}

void push(const Creature& self, ObjectRef other, double level, double upwards) {
  // The direction keeps its height: whoever stands higher is thrown up, whoever stands lower is
  // pressed down. Both shares grow with the creature's damage.
  const Vec3 dir = normalize(other.pos() - self.object.pos());
  other.add_velocity(Vec3{dir.x * level, dir.y * upwards, dir.z * level} * self.damage);
}

void sound(const Creature& self, const char* name, double far) {
  self.server->play_sound(name, {.object = self.object, .max_hear_distance = far});
}

}  // namespace

// ---- In the air

void action_flight_fire(Dragon& self, ObjectRef target, double timeout) {
  self.set_action([=, &self, left = timeout, goal = std::optional<Vec3>()]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (left <= 0 || !seen.alive || !self.object) return true;
    self.head_tracking = target;
    // Over his head, not along the ground.
    const Vec3 over = seen.pos + Vec3{0, self.height, 0};
    // A new point is chosen on arrival or when the timer of 4 comes round, so it keeps circling
    // about the target while it breathes.
    if (!goal || self.timer(4)) goal = self.get_wander_pos_3d(6, 8, normalize(over - self.stand_pos));
    if (self.move_to(*goal, fly_simple, 0.5)) goal.reset();
    if (seen.in_sight) self.breathe(seen.pos);
    self.animate(seen.in_sight ? "fly_fire" : "fly");
    left -= self.dtime;
    return false;
  });
}

void action_flight_attack(Creature& self, ObjectRef target, double timeout) {
  const double length = self.length_of("fly_punch");
  // Three clocks run here: left for the whole attack, punching for the bite's clip and rest for
  // the time spent away. While aside holds a point, it flies there and not at the target.
  self.set_action([=, &self, left = timeout, punching = 0.0, rest = 0.0, aside = std::optional<Vec3>()]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (left <= 0 || !seen.alive || !self.object) return true;
    const double away = distance(self.stand_pos, seen.pos);
    if (away > 32) return true;
    self.animate(punching > 0 ? "fly_punch" : "fly");
    punching -= self.dtime;
    // After each bite it climbs away for a while.
    if (rest > 0) {
      // Reaching the point before the rest is over empties aside, and the next step picks another.
      if (!aside) aside = self.get_wander_pos_3d(3, 6, {}, 1);
      rest -= self.dtime;
    } else {
      aside.reset();
    }
    if (aside) {
      if (self.move_to(*aside, fly_simple, 0.25)) aside.reset();
    } else if (self.move_to(seen.pos, fly_simple, 0.5) && away < self.width + 4) {
      self.punch_target(target);
      // With a timeout of 12 it keeps away for 4 seconds after a bite before it comes back.
      rest = timeout / 3;
      punching = length;
    }
    left -= self.dtime;
    return false;
  });
}

void action_fly(Creature& self, Vec3 pos, double timeout, double speed_factor, velmora::MovementMethod method,
                std::string_view animation) {
  velmora::action_move(self, pos, timeout, method, speed_factor, animation);
}

void action_hover(Creature& self, double time) {
  // The speeds are cleared in each step, so a push from outside does not carry it off. With no
  // time given it still hovers for one step.
  self.set_action([&self, left = time]() mutable {
    self.set_gravity(0);
    self.set_forward_velocity(0);
    self.set_vertical_velocity(0);
    self.animate("hover");
    return (left -= self.dtime) <= 0;
  });
}

void action_hover_fire(Dragon& self, ObjectRef target, double time) {
  // While it sweeps, it backs away and rises slowly. The callback runs before the breath in each
  // step of action_sweep.
  action_sweep(self, target, time, [](Dragon& self) {
    self.set_gravity(0);
    self.set_forward_velocity(-2);
    self.set_vertical_velocity(0.5);
    self.animate("hover_fire");
  });
}

// ---- Up and down

bool can_takeoff(const Creature& self, Vec3 pos) {
  // The space tested begins half a unit above its own height: at height 3, that is 3.5 above pos.
  return velmora::is_pos_moveable(*self.server, pos + Vec3{0, self.height + 0.5, 0}, self.width, self.height);
}

void action_takeoff(Creature& self, double height) {
  const double length = self.length_of("takeoff");
  // The start height is noted in the first step, not when the action is set, as the creature may
  // have moved by then.
  self.set_action([=, &self, left = length, start = std::optional<double>()]() mutable {
    if (!self.object) return true;
    if ((left -= self.dtime) <= 0) {
      self.animate("hover");
      self.set_vertical_velocity(0);
      return true;
    }
    if (!start) {
      start = self.object.pos().y;
      self.animate("takeoff");
    }
    // The first half of the clip is spent on the ground: of 2 seconds, the push begins when less
    // than 1 is left. It is not renewed above the wanted height.
    if (left < length / 2 && self.object.pos().y < *start + height) {
      self.set_gravity(0);
      self.set_forward_velocity(0);
      self.set_vertical_velocity(length * height);
    }
    return false;
  });
}

void action_land(Creature& self) {
  self.set_action([&self, left = self.length_of("land") / 2, begun = false]() mutable {
    if (!self.object) return true;
    // Only the first step levels it. Yaw is kept, while the pitch and bank left over from flight
    // are dropped.
    if (!std::exchange(begun, true)) {
      self.set_gravity();
      self.object.set_rotation({0, self.object.yaw(), 0});
      self.animate("land");
    }
    return (left -= self.dtime) <= 0;
  });
}

void action_descend(Creature& self, std::optional<Vec3> towards) {
  // Chosen once, so that it glides to one place instead of picking a new one each step.
  const Vec3 over = towards.value_or(self.get_wander_pos_3d(3, 6));
  self.set_action([=, &self, left = 3.0]() mutable {
    if (!self.object) return true;
    // The comma sets the landing as the new action and then answers false, so that this step does
    // not report the action as done.
    if (self.touching_ground || self.in_liquid) return action_land(self), false;
    // Below the floor, so that it gets there.
    const double floor = self.object.pos().y - velmora::sensor_floor(self, 10, true);
    // At height 20 with the floor 8 below and a width of 2, it aims at 9, which is 3 under the
    // floor at 12.
    self.move_to({over.x, floor - self.width - 1, over.z}, fly_simple, 0.6);
    self.animate("fly");
    // After 3 seconds it ends even if still in the air, so whoever set it can't take a landing for
    // granted.
    return (left -= self.dtime) <= 0;
  });
}

// ---- On the ground

void action_pursue(Creature& self, ObjectRef target, double timeout, velmora::MovementMethod method,
                   double speed_factor, std::string_view animation) {
  self.set_action([=, &self, left = timeout, goal = std::optional<Vec3>()]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (!seen.alive || !self.object) return true;
    self.head_tracking = target;
    if ((left -= self.dtime) <= 0) return true;
    // Out of sight it goes on to where it last saw him.
    if (!goal || (seen.in_sight && distance(*goal, seen.pos) > 3)) goal = seen.pos;
    // Arriving halts it; running out of time above does not.
    if (self.move_to(*goal, method, speed_factor)) return self.halt(), true;
    self.animate(animation);
    return false;
  });
}

void action_idle_fire(Dragon& self, ObjectRef target, double time) {
  // Gravity and halt are renewed in each step, so it stands its ground for the whole sweep.
  action_sweep(self, target, time, [](Dragon& self) {
    self.set_gravity();
    self.halt();
    self.animate("stand_fire");
  });
}

void action_slam(Dragon& self) {
  action_strike(self, "slam", 8 * self.scale(), 0.5, [](Creature& self, const std::vector<ObjectRef>& near) {
    for (const ObjectRef& other : near) {
      push(self, other, 1, 0.5);
      self.punch_target(other);
    }
    // The ground breaks only when somebody was hit. The cast holds because the creature handed to
    // action_strike above is a Dragon.
    if (!near.empty()) static_cast<Dragon&>(self).destroy_terrain();
    sound(self, "wyrmhold_slam", 64);
  });
}

void action_repel(Creature& self) {
  sound(self, "wyrmhold_repel", 64);
  // It pushes harder than the slam and does no damage. At 0.7 it comes sooner too, after the first
  // three tenths of the clip.
  action_strike(self, "repel", 8 * self.scale(), 0.7, [](Creature& self, const std::vector<ObjectRef>& near) {
    for (const ObjectRef& other : near) push(self, other, 1.5, 2);
  });
}

void action_punch(Creature& self) {
  // The reach of 2 does not grow with its scale, and the sound comes even when nobody was hit.
  action_strike(self, "bite", 2, 0.5, [](Creature& self, const std::vector<ObjectRef>& near) {
    for (const ObjectRef& other : near) self.punch_target(other);
    sound(self, "wyrmhold_jungle_wyvern_bite", 16);
  });
}

}  // namespace wyrmhold
