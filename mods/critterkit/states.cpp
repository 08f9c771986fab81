/*
 * Carries out one step of a mob's behaviour. do_states() first deals with dangerous nodes and a
 * wrong element, then hands over by state to a fight or to standing, strolling or fleeing. A Fight
 * is built anew for the step and keeps just what the step needs; timers, sight, fuse and path stay
 * in the Mob from step to step. In a fight look() decides first whether it goes on, then go_on()
 * picks the way of attacking. A true result means that the mob has removed itself in an explosion.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

/// Where it can get out of what hurts it.
std::optional<Pos> find_land(const Mob& self) {
  static const NameList kLand = "group:cracky group:crumbly group:choppy group:solid";
  const Vec3 pos = self.object.pos(), around{7, 1, 7};
  const std::vector<Pos> land = self.server->world.nodes_under_air(pos - around, pos + around, kLand);
  if (land.empty()) return {};
  return self.server->random.pick(land);
}

bool is_alive(const ObjectRef& ref) {
  if (!ref) return false;
  const Mob* const mob = ref.entity<Mob>();
  // A mob is judged by its own health and state, as a dying one can still have an object; other
  // objects go by hp.
  return mob ? mob->health > 0 && mob->state != State::die : ref.hp() > 0;
}

constexpr Vec3 above(Vec3 pos, double height) { return {pos.x, pos.y + height, pos.z}; }

}  // namespace

/// One step of a fight.
struct Fight {
  Mob& self;
  double dtime;
  // Members are initialised in the order of declaration, so distance has to stay after pos and
  // goal.
  Vec3 pos = self.object.pos(), goal = self.attack.pos();
  double distance = engine::distance(pos, goal);
  bool in_sight = false;
  bool looks = false;  // in this step

  /// Whether there is somebody to fight. It looks four times a second.
  bool look() {
    if (!self.attack || distance > self.view_range) return false;
    // With steps of 0.1 the look comes at the third, when 0.25 has gone down to -0.05; the steps
    // between use the last result.
    looks = (self.sight_timer_ -= dtime) <= 0;
    if (looks) {
      self.sight_timer_ = 0.25;
      if (!is_alive(self.attack)) return false;
      // What it saw when it chose its target is in sight, over low steps too: else it would stop as soon as it began.
      self.sees_target_ =
          self.line_of_sight(above(pos, 0.5), above(goal, 0.5)) || self.line_of_sight(above(pos, 1), above(goal, 1));
    }
    in_sight = self.sees_target_;
    self.target_time_lost = in_sight ? 0 : self.target_time_lost + dtime;
    return self.target_time_lost <= self.attack_patience;
  }

  /// True: it has blown itself up.
  bool go_on() {
    if (!look()) return self.stop_attack(), false;
    if (self.fly) self.rise(0);
    switch (self.attack_type) {
      case AttackType::none:
        break;
      case AttackType::explode:
        return explode();
      case AttackType::dogfight:
        close_in();
        break;
      case AttackType::shoot:
        shoot();
        break;
      case AttackType::dogshoot:
        // dogswitch() stands first so that it gets the step's time even when the target is in
        // reach.
        if (self.dogswitch(dtime) == 2 || distance <= self.reach)
          close_in();
        else
          shoot();
    }
    return false;
  }

  void run() {
    self.set_velocity(self.run_velocity);
    self.set_animation(self.animation.find("run") ? "run" : "walk");
  }

  bool explode() {
    self.turn_to(goal);
    const bool is_near = distance <= self.reach && in_sight;
    // Once lit, the fuse burns on out of reach or sight unless allow_fuse_reset is set.
    if (!self.v_start_ && is_near) {
      self.v_start_ = true;
      self.timer = self.blinktimer_ = 0;
      self.mob_sound(self.sounds.fuse);
    } else if (self.v_start_ && !is_near && self.allow_fuse_reset) {
      self.v_start_ = false;
      self.timer = self.blinktimer_ = 0;
      self.show_fuse(false);
    }
    if (self.v_start_ && (self.stop_to_explode || distance < 1.5))
      self.set_velocity(0);
    else
      run();
    if (!self.v_start_) return false;
    self.timer += dtime;  // as each step does, too: it burns twice as fast as it says
    self.blinktimer_ += dtime;
    if (self.blinktimer_ > 0.2) {
      self.blinktimer_ = 0;
      self.show_fuse(!self.bright_);
    }
    if (self.timer <= self.explosion_timer) return false;
    blow_up();
    return true;
  }

  void blow_up() {
    Server& server = *self.server;
    // The harm comes from the full explosion_radius even where the blast is cut to 1: a radius of
    // 3 beside water gives blast 1 and harm 6, unless explosion_damage_radius is set.
    const double harm = self.explosion_damage_radius.value_or(2 * self.explosion_radius);
    const bool is_wet = server.world.nearest_node(round_pos(pos), 1, "group:water", true).has_value();
    const double radius = is_wet || server.hooks.is_protected(round_pos(pos), "") ? 1 : self.explosion_radius;
    // The mob goes first so that it isn't there for its own blast. Its sounds are read afterwards,
    // so remove() must leave the Mob itself in place.
    self.remove();
    boom(server, pos, radius, harm, self.sounds);
  }

  /// False: the way that it followed is at its end.
  bool follow_way() {
    Mob::Path& path = self.path;
    if (path.way.empty() || path.way.size() > 60 || distance < self.reach) return path.following = false;
    // From here on the step heads for the next waypoint, but distance still measures to the
    // target.
    goal = path.way.front();
    // The waypoint is dropped when the two offsets add up to less than 0.6, as 0.3 and 0.2 do;
    // goal is a copy and outlasts the erase.
    if (std::abs(goal.x - pos.x) + std::abs(goal.z - pos.z) < 0.6) path.way.erase(path.way.begin());
    return true;
  }

  void close_in() {
    if (self.fly && distance > self.reach && self.flight_check()) self.level_with(goal);
    if (self.attack_type != AttackType::dogshoot && self.path.following && !follow_way()) return;
    // Between two looks it goes on as it was, unless it has to find its way.
    if (looks || self.pathfinding) self.turn_to(goal);
    // reach_ext_ is 0.8 after a stop at a cliff or almost right above or below the goal, so a mob
    // with a reach of 3 then strikes up to 3.8.
    if (distance <= self.reach + self.reach_ext_) return strike();
    if (!looks && !self.pathfinding) return;
    if (self.pathfinding && self.kit->pathfinding_enable) self.smart_mobs(pos, goal, dtime);
    self.reach_ext_ = 0;
    if (self.at_cliff.value_or(false) || std::abs(goal.x - pos.x) + std::abs(goal.z - pos.z) < 0.2) {
      self.reach_ext_ = 0.8;
      self.set_velocity(0);
      self.set_animation("stand");
    } else {
      run();
    }
  }

  void strike() {
    self.path.stuck_timer = 0;
    self.path.following = false;
    if (self.horizontal_speed() > 0) {
      self.set_animation("stand");
      self.set_velocity(0);
    }
    self.punch_timer += dtime;
    // Ten steps of 0.1 add up to slightly less than 1, and without the tolerance the punch would
    // come a step late.
    if (self.punch_timer + 1e-6 < self.punch_interval) return;
    self.punch_timer = 0;
    // A false result takes the place of the ordinary punch, and the object is tested again in case
    // the call removed it.
    if (!self.custom_attack(goal) || !self.object) return;
    self.set_animation("punch");
    // The timer is already back at 0, so a blocked blow costs a full interval.
    if (!self.line_of_sight(above(goal, 0.5), above(pos, 0.5))) return;
    self.mob_sound(self.sounds.attack);
    // attack itself is changed, so later steps go after what the target rides.
    if (const ObjectRef vehicle = self.attack.parent()) self.attack = vehicle;
    ObjectRef target = self.attack;
    target.punch({.puncher = self.object,
                  .time_from_last_punch = 1,
                  .tool_capabilities = {.full_punch_interval = 1,
                                        .damage_groups = {{std::string(self.damage_group), self.damage}}}});
  }

  void shoot() {
    self.turn_to(goal);
    self.set_velocity(0);
    Server& server = *self.server;
    // Once the interval is over, a step fires with a chance of 60 in 100; otherwise the timer is
    // kept and the next step tries again. Without an interval it doesn't shoot.
    if (!self.shoot_interval || self.timer <= *self.shoot_interval || server.random(1, 100) > 60) return;
    self.timer = 0;
    self.set_animation("shoot");
    self.mob_sound(self.sounds.shoot_attack);
    const Box& box = self.properties.collisionbox;
    ObjectRef shot = server.objects.add_entity(above(pos, (box.y1 + box.y2) / 2), self.arrow);
    if (!shot) return;
    shot.set_shooter(self.object);
    double speed = 1;
    if (auto* const arrow = shot.entity<Arrow>()) {
      if (self.homing) arrow->homing_target = self.attack;
      self.arrow_override(*arrow);
      speed = arrow->velocity;
    }
    Vec3 way = above(goal, -0.5) - above(pos, 0.5);
    // The way is zero when the goal is exactly 1 above pos, and its length is a divisor below.
    if (way == Vec3{}) way = self.heading();
    const double length = engine::length(way);
    shot.set_velocity(above(way, self.shoot_offset) * (speed / length));
  }
};

void Mob::show_fuse(bool bright) {
  bright_ = bright;
  object.set_texture_modifier(texture_mods + (bright ? "^[brighten" : ""));
  properties.glow = glow + (bright ? 3 : 0);
}

namespace {

void rest(Mob& self) {
  self.set_velocity(0);
  self.state = State::stand;
  self.set_animation("stand", true);
}

/// Looks about, or at whoever is near, until it goes for a walk.
void stand_about(Mob& self) {
  Random& random = self.server->random;
  if (self.randomly_turn && random.chance(4)) {
    const bool must_turn = self.facing_fence || self.at_cliff.value_or(false);
    // A fence or cliff allows a turn up to half a circle, otherwise 0.5 radians, about 29 degrees,
    // to either side.
    const double most = must_turn ? std::numbers::pi : 0.5;
    double yaw = self.object.yaw() + random.between(-most, most);
    for (const Player* const player : self.server->get_connected_players())
      if (distance(player->pos(), self.object.pos()) <= 3) {
        yaw = self.turn_to(player->pos());
        break;
      }
    self.turn_to(yaw, 8);
  }
  self.set_velocity(0);
  self.set_animation("stand");
  // at_cliff has to be known and false; an empty one keeps the mob standing.
  const bool is_free = self.order != "stand" && !self.facing_fence && self.at_cliff && !*self.at_cliff;
  if (!is_free || self.walk_chance == 0 || random(1, 100) > self.walk_chance) return;
  self.set_velocity(self.walk_velocity);
  self.state = State::walk;
  self.set_animation("walk");
}

void stroll(Mob& self) {
  Random& random = self.server->random;
  if (self.randomly_turn && random(1, 100) <= 30) {
    self.turn_to(self.object.yaw() + random.between(-0.5, 0.5), 8);
    if (self.fly) self.attempt_flight_correction(true);
  }
  if (self.facing_fence || self.at_cliff.value_or(false) || random(1, 100) <= self.stand_chance) {
    // A mob that keeps flying skips the rest but still returns, so its velocity stays as it was.
    if (!(self.fly && self.keep_flying)) rest(self);
    return;
  }
  self.set_velocity(self.walk_velocity);
  const bool on_foot = self.server->content.traits(self.standing_on).walkable && !self.kit->water.has(self.standing_in);
  self.set_animation(!on_foot && self.animation.find("fly") && self.flight_check() ? "fly" : "walk");
}

void flee(Mob& self) {
  // runaway_timer counts steps, not seconds: from 5 it runs for four steps and rests on the fifth.
  if (--self.runaway_timer <= 0 || self.at_cliff.value_or(false) || self.order == "stand") {
    rest(self);
    self.turn_to(self.object.yaw() + 1.5 * double(self.server->random(-1, 1)), 4);
  } else {
    self.set_velocity(self.run_velocity);
    self.set_animation("walk");
  }
}

}  // namespace

bool Mob::do_states(double dtime) {
  if (!object) return false;
  if (is_node_dangerous(node_around())) {
    // With no land in range it carries on with its usual state.
    if (const std::optional<Pos> land = find_land(*this)) {
      turn_to(Vec3(*land));
      pause_timer = 3;
      // Whom it followed is forgotten, so that it doesn't turn back into the danger.
      following = {};
      set_velocity(run_velocity);
      set_animation("walk");
      return false;
    }
  }
  if (is_out_of_element()) return false;  // it is on its way back
  if (state == State::attack) return Fight{*this, dtime}.go_on();
  const bool wanders = state == State::stand || state == State::walk;
  if (wanders && following) return false;  // it goes after somebody
  if (fly && (wanders || state == State::runaway)) rise(0);
  if (state == State::stand)
    stand_about(*this);
  else if (state == State::walk)
    stroll(*this);
  else if (state == State::runaway)
    flee(*this);
  return false;
}

}  // namespace critterkit
