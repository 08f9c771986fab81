// What animals do, one at a time, until it is done or they want something else more.
#include <cmath>
#include <numbers>

#include "faunel/faunel.h"
#include "player_api/player_api.h"

namespace faunel {

using namespace engine;
using velmora::Progress;

namespace {

/// Away from somebody, one node.
Vec3 away_from(const Animal& self, Vec3 pos) { return self.stand_pos + normalize(self.stand_pos - pos); }

/// The middle of its herd, or where it stands.
Vec3 herd_center(const Animal& self) {
  Vec3 sum;
  const auto herd = velmora::get_nearby_objects(self, std::string(self.object.entity_name()));
  for (const ObjectRef& other : herd) sum += other.pos();
  return herd.empty() ? self.stand_pos : sum / double(herd.size());
}

}  // namespace

void idle(Animal& self, double timeout, std::string_view animation) {
  // The function runs at every step, and its copy of left counts down across them. The animation
  // is kept as a view, so the text must live as long as the activity, as a literal does.
  self.set_utility([=, &self, left = timeout]() mutable {
    velmora::action_idle(self, left, animation);
    return (left -= self.dtime) <= 0;
  });
}

void wander(Animal& self) {
  self.set_utility([&self, range = self.tracking_range, target = Goal()]() mutable {
    Random& random = self.server->random;
    if (self.timer(2)) {
      // Tried every 2 seconds at 1 in 16, so a grazing animal takes a bite about every 32 seconds.
      if (!self.consumable_nodes.empty() && random.chance(16)) {
        const Vec3 turf = self.stand_pos + yaw_dir(self.object.yaw()) * self.width - Vec3{0, 0.5, 0};
        if (self.eat_turf(round_pos(turf))) {
          add_break_particle(*self.server, turf);
          velmora::action_idle(self, 1, "eat");
        }
      }
      if (self.is_herding_mob) {
        const Vec3 center = herd_center(self);
        // With a range of 16, an animal less than 4 from the herd's middle gets an empty goal; a
        // stray gets the middle as its goal.
        target = distance(center, self.stand_pos) < range / 4 ? Goal() : center;
      }
      if (self.is_skittish_mob) {
        Player* const player = velmora::get_nearby_player(self);
        // Comes after the herd, so that getting away from a player wins over staying together.
        if (player && self.get_target(player->ref()).in_sight) target = away_from(self, player->pos());
      }
    }
    if (self.has_action()) return false;
    // The exchange uses a goal for one walk only, so an old one isn't followed after its reason is
    // gone. The function has no end of its own: it returns false until another activity takes its
    // place.
    if (random.chance(3))
      action_walk(self, 3, 0.2, "walk", std::exchange(target, {}));
    else
      velmora::action_idle(self, double(random(1, 4)), "stand");
    return false;
  });
}

void seek_pos(Animal& self, Vec3 pos, double timeout) {
  self.set_utility([=, &self, left = timeout]() mutable {
    if (!self.has_action()) action_walk(self, 1, 1, self.can("run") ? "run" : "walk", pos);
    return (left -= self.dtime) <= 0;
  });
}

void flee(Animal& self, ObjectRef from) {
  self.set_utility([&self, from] {
    if (!from) return true;
    if (!self.has_action()) action_walk(self, 0.5, 1, "run", away_from(self, from.pos()));
    return false;
  });
}

void attack(Animal& self, ObjectRef target) {
  player_api::attack_begins(self.object, target);
  self.set_utility([&self, target, bitten = false]() mutable {
    if (!self.get_target(target).alive) return Progress(true);
    if (self.has_action()) return Progress();
    // The strike is an action that has to finish first; only then does the attack end.
    if (bitten) return Progress(true, 2);
    const Vec3 way = target.pos() - self.stand_pos;
    // With a width of 0.5 and a warning: up to 1.5 away it strikes, up to 2.5 it closes in, and
    // farther off it closes in only if the target is behind it, else it stands and warns. Without
    // warn_before_attack it closes in from any distance beyond the strike.
    const double away = length(way);
    if (away <= self.width + 1) {
      action_melee(self, target);
      bitten = true;
    } else if (!self.warn_before_attack || away <= self.width + 2) {
      action_pursue(self, target, 0.5);
    } else if (dot(way, yaw_dir(self.object.yaw())) < 0) {
      action_pursue(self, target);
    } else {
      velmora::action_idle(self, 0.5, "warn");
    }
    return Progress();
  });
}

void breed(Animal& self) {
  self.set_utility([&self, mate = self.get_nearby_mate(), close = 0.0]() mutable {
    Animal* const other = mate.entity<Animal>();
    if (!self.breeding || !other) return Progress(true);
    // Time together adds up and isn't reset when the two part.
    if (distance(self.object.pos(), mate.pos()) < self.width + 0.5) close += self.dtime;
    if (close > 2) {
      // Clearing the flag on both matters: the mate, if it runs this function too, then stops at
      // the check above and doesn't bear a second litter.
      for (Animal* const parent : {&self, other}) {
        parent->breeding = false;
        parent->breeding_cooldown = 300;
      }
      particle_spawner(*self.server, self.object.pos(), "heart.png");
      for (int i = 0; i < self.birth_count; ++i) self.add_child(mate);
      return Progress(true, 60);
    }
    if (!self.has_action()) action_pursue(self, mate);
    return Progress();
  });
}

void swim_seek_land(Animal& self) {
  self.set_gravity();
  self.set_utility([&self, shore = Goal()]() mutable {
    const World& world = self.server->world;
    // Looks in 12 directions, 30 degrees apart, and keeps the first bank with air above it; later
    // steps skip the search.
    for (int angle = 0; !shore && angle < 360; angle += 30) {
      const auto bank = self.find_collision(yaw_dir(angle * std::numbers::pi / 180));
      if (bank && world.cell(up(round_pos(*bank))).id == kAir) shore = *bank + Vec3{0, 1, 0};
    }
    if (!shore) return true;
    const Vec3 way = *shore - self.object.pos();
    self.turn_to(dir_yaw(way), 12);
    self.set_forward_velocity(self.speed * 0.5);
    self.animate("walk");
    return length(way) < 1 || (!self.in_liquid && self.touching_ground);
  });
}

void follow_player(Animal& self, ObjectRef player) {
  self.set_utility([&self, player, comes = false]() mutable {
    if (!player) return true;
    const bool is_far = distance(self.object.pos(), player.pos()) > self.width + 1;
    // A pursuit is cut short as soon as the player is near, while idling runs to its end. The flag
    // comes tells which of the two began last.
    if (self.has_action() && (is_far || !comes)) return false;
    comes = is_far;
    if (is_far)
      action_pursue(self, player);
    else
      velmora::action_idle(self, 1);  // beside him, not inside him
    return false;
  });
}

}  // namespace faunel
