/*
 * Each function installs a closure that runs step by step through `set_action`, carries its own
 * remaining time or angle, and answers true when the action is over.
 */
#include <numbers>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

void action_move(Mob& self, Vec3 goal, double timeout, MovementMethod method, double speed_factor,
                 std::string_view animation) {
  self.set_action([=, &self, left = timeout]() mutable {
    left -= self.dtime;
    self.animate(animation);
    // With `max_fall` at zero or less the goal isn't checked; otherwise an unsafe goal ends the
    // action before `move_to` is called.
    const bool safe = self.max_fall <= 0 || self.is_pos_safe(goal);
    return left <= 0 || !safe || self.move_to(goal, method, speed_factor);
  });
}

void action_idle(Mob& self, double time, std::string_view animation) {
  self.set_action([=, &self, left = time]() mutable {
    self.set_gravity();
    self.halt();
    self.animate(animation);
    left -= self.dtime;
    return left <= 0;
  });
}

/// Rolls over to one side, half a turn a second.
void action_fallover(Mob& self) {
  self.set_action([&self, side = 0, roll = 0.0]() mutable {
    if (side == 0) {
      self.animate("stand");
      side = self.server->random.chance(2) ? 1 : -1;
    }
    // The cap lets one long step add at most a quarter turn.
    roll += std::numbers::pi * std::min(self.dtime, 0.5);
    Vec3 rotation = self.object.rotation();
    rotation.z = side * roll;
    self.object.set_rotation(rotation);
    return roll >= std::numbers::pi / 2;
  });
}

}  // namespace velmora
