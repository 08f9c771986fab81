/*
 * Lets a player ride a mob, with the riding state split between the mob and player_api. attach
 * seats the player and records the driver, and on_detach_child clears that record when the rider
 * comes off. While the mob lives, drive or fly is to be called each step: both read the rider's
 * keys and set velocity, yaw and animation. drive carries its speed from one call to the next in
 * the mob, while fly works it out anew from the look direction.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"
#include "player_api/player_api.h"

namespace critterkit {

using namespace engine;

namespace {

constexpr double kQuarter = std::numbers::pi / 2;

double view_offset(const Mob& mob) { return mob.mount.player_rotation.y == 90 ? kQuarter : 0; }

Vec3 free_place(const World& world, Vec3 pos) {
  // Each side is tried at the same height and then one higher, and the first fit wins. With no fit
  // the position comes back unchanged.
  for (const Pos side : {Pos{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}})
    for (int y = 0; y <= 1; ++y) {
      const Vec3 at = pos + up(side, y);
      const NodeTraits& node = world.traits(round_pos(at));
      if (world.is_loaded(round_pos(at)) && node.defined && !node.walkable && !node.liquid) return at;
    }
  return pos;
}

enum class Ground { air, liquid, lava, other };
Ground ground_of(const Mob& mob) {
  if (mob.standing_on == kAir) return Ground::air;
  // Lava is asked for before liquid, so a node in both sets counts as lava.
  if (mob.kit->lava.has(mob.standing_on)) return Ground::lava;
  return mob.kit->liquid.has(mob.standing_on) ? Ground::liquid : Ground::other;
}

void harm_in_liquid(Mob& mob, Ground ground, double dtime) {
  double& seconds = mob.kit->mount_harm_timer;
  // Time adds up over calls until it passes one second, and the surplus is dropped. The count sits
  // in the kit, so mobs that point to the same kit share it.
  if ((seconds += dtime) <= 1) return;
  seconds = 0;
  const double harm = ground == Ground::lava ? mob.lava_damage : mob.water_damage;
  if (harm >= 1)
    mob.object.punch({.puncher = mob.object,
                      .time_from_last_punch = 1,
                      .tool_capabilities = {.full_punch_interval = 1, .damage_groups = {{"fleshy", harm}}}});
}

/// Toward 0 by a step, and no farther.
double toward_zero(double speed, double step) {
  return speed > 0 ? std::max(0.0, speed - step) : std::min(0.0, speed + step);
}

}  // namespace

void Mob::on_detach_child(const ObjectRef& child) {
  // Another child coming off leaves the driver as it is, but any player among the children is
  // still told to get off.
  if (driver == child) driver = {};
  if (Player* const player = child.player()) player_api::get_off(*player);
}

void attach(Mob& mob, Player& player) {
  if (!mob.object || mob.state == State::die) return;
  if (Player* const before = mob.driver.player()) player_api::get_off(*before);
  const Mob::Mount& mount = mob.mount;
  // The driver is recorded only after player_api accepts the rider, so a refusal leaves no driver
  // set here.
  if (!player_api::get_on(player, mob.object,
                          {.offset = mount.driver_attach_at,
                           .rotation = mount.player_rotation,
                           .eyes_first = mount.driver_eye_offset,
                           .sits_after = 0.2}))
    return;
  mob.driver = player.ref();
  player.properties().visual_size = mount.driver_scale;
  player.set_look_yaw(mob.object.yaw() - view_offset(mob));
}

void detach(Player& player) {
  if (player.ref().parent().entity<Mob>()) player_api::get_off(player);
  Server& server = player.server();
  // The delayed call keeps the name, not the player, who may have left by then. Someone who has
  // mounted again in the meantime is not moved.
  server.after(0.1, [&server, name = player.name()] {
    Player* const out = server.get_player_by_name(name);
    if (out && !out->ref().parent()) out->set_pos(free_place(server.world, out->ref().pos()) + Vec3{0, 0.5, 0});
  });
}

void drive(Mob& mob, std::string_view moving_anim, std::string_view stand_anim, bool can_fly, double dtime) {
  ObjectRef object = mob.object;
  if (!object) return;
  const Mob::Mount& mount = mob.mount;
  const double yaw = object.yaw();
  Vec3 velocity = object.velocity();
  const Vec3 before = velocity;
  double bonus = 0;
  // As fast as it got ahead, were it not wading.
  mob.v = mob.v == 0 || mob.v2 == 0 ? 0 : std::hypot(velocity.x, velocity.z) * mob.v / std::abs(mob.v2);
  if (Player* const rider = mob.driver.player()) {
    const Keys keys = rider->keys();
    if (keys.up) {
      mob.v += mount.accel * dtime;
    } else if (keys.down) {
      // Without a reverse gear, a standing mount ends the step here, before it turns or changes
      // its animation.
      if (mount.max_speed_reverse == 0 && mob.v == 0) return;
      mob.v -= mount.accel * dtime;
    }
    // With alt_turn the keys turn it by 0.05 radians a call, whatever dtime is. Otherwise it
    // follows the rider's look.
    const double turn = mount.alt_turn ? yaw + 0.05 * (keys.left - keys.right) : rider->look_yaw;
    object.set_yaw(turn - mob.rotate * std::numbers::pi / 180);
    if (can_fly) {
      if (keys.jump)
        velocity.y = std::min(velocity.y + 1, mount.accel);
      else if (velocity.y > 0)
        velocity.y = toward_zero(velocity.y, dtime);
      if (keys.sneak)
        velocity.y = std::max(velocity.y - 1, -mount.accel);
      else if (velocity.y < 0)
        velocity.y = toward_zero(velocity.y, dtime);
    } else if (keys.jump && velocity.y == 0 && mob.standing_on != kIgnore && ground_of(mob) == Ground::other) {
      velocity.y += mob.jump_height;
      bonus = 1;
    }
  }
  const Ground ground = ground_of(mob);
  const bool wades = ground == Ground::liquid || ground == Ground::lava;
  if (wades) harm_in_liquid(mob, ground, dtime);
  // The harm just done may have killed or removed the mob, so both are checked again.
  if (!mob.object || mob.state == State::die) return;
  if (mob.v == 0 && before == Vec3{} && velocity == Vec3{}) return mob.set_animation(stand_anim);
  mob.set_animation(moving_anim);
  // Friction takes 0.02 a call. When that uses up the speed, the mount stops dead, vertical
  // movement included.
  if (mob.v != 0 && (mob.v = toward_zero(mob.v, 0.02)) == 0) return object.set_velocity({});
  // The inner max keeps the upper bound from falling below the lower one, which std::clamp does
  // not allow.
  mob.v = std::clamp(mob.v, -mount.max_speed_reverse, std::max(mount.max_speed_forward, -mount.max_speed_reverse));

  double fall = mob.fall_speed, speed = mob.v;
  if (ground == Ground::air && can_fly) {
    fall = bonus = 0;
  } else if (wades && (mount.terrain_type == 2 || mount.terrain_type == 3)) {
    fall = 0;
    if (mob.kit->liquid.has(mob.standing_in)) {
      velocity.y = std::min(velocity.y, 5.0);
      // Upward acceleration is stronger while it still sinks, 20 against 5.
      fall = velocity.y < 0 ? 20 : 5;
    } else if (std::abs(velocity.y) < 1) {
      const Vec3 pos = object.pos();
      // Near rest at the surface it is set to half height, so a y of 1.3 becomes 1.5.
      object.set_pos({pos.x, std::floor(pos.y) + 0.5, pos.z});
      velocity.y = 0;
    }
  } else if (wades) {
    speed /= 4;
  }
  // This is the yaw read at the start, so a turn made above steers the movement from the next call
  // on.
  const Vec3 ahead = yaw_dir(yaw - view_offset(mob)) * speed;
  object.set_velocity({ahead.x, velocity.y, ahead.z});
  object.set_acceleration({0, fall + bonus, 0});
  // Kept so that the next call can undo the wading: with v at 6 and 1.5 sent, a measured 1.5 gives
  // 1.5 * 6 / 1.5 = 6. Without it the speed would be quartered again at each step.
  mob.v2 = speed;
}

void fly(Mob& mob, double speed, bool shoots, std::string_view arrow, std::string_view moving_anim,
         std::string_view stand_anim) {
  Player* const rider = mob.driver.player();
  ObjectRef object = mob.object;
  if (!rider || !object) return;
  const Keys keys = rider->keys();
  const Vec3 dir = rider->look_dir(), before = object.velocity();
  // Backwards reverses only the horizontal part. With neither key held the mount sinks at 2.
  object.set_velocity(keys.up     ? Vec3{dir.x * speed, dir.y * speed + 2, dir.z * speed}
                      : keys.down ? Vec3{-dir.x * speed, dir.y * speed + 2, -dir.z * speed}
                                  : Vec3{0, -2, 0});
  object.set_yaw(rider->look_yaw + 1.57 + 3 * kQuarter - mob.rotate * std::numbers::pi / 180);
  if (shoots && keys.dig && keys.sneak) {
    // The shot starts 2.5 ahead along the horizontal look and above the mount's position.
    const Vec3 from = object.pos() + Vec3{dir.x * 2.5, 1.5 + dir.y, dir.z * 2.5};
    ObjectRef shot = mob.server->objects.add_entity(from, arrow);
    shot.set_shooter(object);
    shot.set_yaw(rider->look_yaw + kQuarter);
    shot.set_velocity(dir * 6);
  }
  // Judged by the velocity before this call, so the animation follows one call behind.
  mob.set_animation(before == Vec3{} ? stand_anim : moving_anim);
}

}  // namespace critterkit
