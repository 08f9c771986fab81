// What animals do in water and in the air.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

// Goes on until another utility replaces it, since it never reports being done. A new action is
// chosen only when the last one has ended.
void swim_wander(Animal& self) {
  self.set_utility([&self] {
    if (self.has_action()) return false;
    Random& random = self.server->random;
    if (!self.in_liquid)
      velmora::action_idle(self, 1, "flop");
    else if (self.idle_in_water && random.chance(2))
      action_float(self, double(random(1, 4)), "float");
    else
      action_swim(self, 0.5);
    return false;
  });
}

void fly_wander(Animal& self) {
  self.set_utility([&self] {
    // In a liquid it aims 4 nodes up to get out; elsewhere the flight has no goal.
    const Vec3 up = self.object.pos() + Vec3{0, 4, 0};
    if (!self.has_action()) action_fly(self, 1, 0.5, "fly", self.in_liquid ? Goal(up) : Goal());
    return false;
  });
}

void fly_seek_home(Animal& self) {
  self.set_utility([&self] {
    // Asked anew each time, so a home that changes on the way is followed. Without one the utility
    // ends.
    const auto home = self.home();
    if (!home) return true;
    if (self.has_action()) return false;
    if (self.is_home())
      self.roost();
    else
      velmora::action_move(self, *home, 3, steer_no_gravity, 1, "fly");
    return false;
  });
}

void fly_seek_land(Animal& self) {
  // The flag lets the short rest play out first: it is set together with the rest, and the utility
  // ends once that action is over.
  self.set_utility([&self, landed = false]() mutable {
    if (self.has_action()) return false;
    if (landed) return true;
    if (self.touching_ground) {
      velmora::action_idle(self, 0.5);
      landed = true;
    } else {
      // A floor reading of 7 lowers the next wander position by 7, so the bird sinks while it
      // drifts.
      const Vec3 down{0, velmora::sensor_floor(self, 10, true), 0};
      velmora::action_move(self, self.get_wander_pos_3d(3, 6) - down, 3, move_no_gravity, 0.6, "fly");
    }
    return false;
  });
}

void eagle_attack(Animal& self, ObjectRef prey) {
  self.set_utility([&self, prey] {
    // Checked before the running action, so the attack ends at once when the prey dies.
    const velmora::Target target = self.get_target(prey);
    if (!target.alive) return true;
    if (self.has_action()) return false;
    const Vec3 above = target.pos + Vec3{0, 6, 0};
    // Gets near a point 6 above the prey before diving. Level with it and 6 to the side it is 8.5
    // from that point and flies on; at 5 to the side it is 7.8 and may dive, if it sees the prey,
    // or else glides.
    if (distance(self.object.pos(), above) > 8)
      action_fly(self, 1, 1, "fly", above, 2);
    else if (!target.in_sight)
      action_fly(self, 1, 0.5, "glide", above, 4);
    else
      action_dive_attack(self, prey, 6);
    return false;
  });
}

}  // namespace faunel
