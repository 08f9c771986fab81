/*
 * Moves a cart along rails by deciding anew about once a node. The engine carries the object on by
 * its velocity and acceleration; roll then compares where it is with old_pos and old_dir, left by
 * the last decision, puts it back on the rail if need be and sets both for the next stretch. A
 * punch isn't applied at once but waits in velocity and punched for the next roll. Sound and
 * attached items are released both when a player takes the cart and when it is deactivated.
 */
#include "carts/cart.h"

#include <numbers>

#include "default/default.h"
#include "engine/server/dropped_item.h"
#include "engine/world/boxes.h"

namespace carts {

using namespace engine;

Cart::Cart() {
  properties.physical = false;
  properties.collisionbox = {-0.5, -0.5, -0.5, 0.5, 0.5, 0.5};
  properties.visual = "mesh";
  properties.mesh = "carts_cart.b3d";
  properties.textures = {"carts_cart.png"};
}

Carts& Cart::carts() const { return server->packages.get<Carts>(); }

void Cart::on_activate(const std::string& staticdata, double) {
  object.set_armor_groups("immortal=1");
  World& world = server->world;
  const Pos here = round_pos(object.pos());
  // Stored numbers may be of any size, so they are cut to -1, 0 or 1 with one horizontal axis:
  // (5,-9,3) becomes (1,-1,0).
  old_dir = velocity_to_dir(old_dir);  // whatever was stored
  if (!is_rail(world, here, {})) return;
  old_pos = here;  // where a blast can't throw it off
  if (const Pos climb = climb_of(world, here, *world.def(here)); climb != Pos{}) {
    turn_to(up(climb));
  } else if (staticdata.empty()) {
    const Pos way = get_rail_direction(world, here, old_dir, {}, {}, {}).dir;
    turn_to({way.x, 0, way.z});
  }
}

void Cart::on_deactivate(bool) {
  if (sound_handle) server->stop_sound(*sound_handle);
  let_items_go();
}

void Cart::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player) return;
  if (driver == player->name()) {
    carts().manage_attachment(*player, {});
  } else if (driver.empty()) {
    carts().manage_attachment(*player, object);
    if (player->ref().parent() == object) driver = player->name();
  }
}

void Cart::on_detach_child(const ObjectRef& child) {
  Player* const player = child.player();
  if (!player || player->name() != driver) return;
  // Cleared before manage_attachment, so that a detach set off from there finds no driver and ends
  // at the check above.
  driver.clear();
  carts().manage_attachment(*player, {});
}

std::optional<Keys> Cart::driver_keys() const {
  const Player* const player = driver.empty() ? nullptr : server->get_player_by_name(driver);
  return player ? std::optional(player->keys()) : std::nullopt;
}

bool Cart::on_punch(const Punch& punch) {
  const Vec3 pos = object.pos();
  // A standing cart takes on the kind of rail under it; a rolling one keeps the kind it has.
  if (!railtype || object.velocity() == Vec3())
    railtype = int(server->content.group(server->world.get_node(round_pos(pos)).name, "connect_to_raillike"));
  Player* const player = punch.puncher.player();
  if (!player) {
    const Way way = get_rail_direction(server->world, pos, old_dir, {}, {}, railtype);
    if (way.dir == Pos{}) return true;
    velocity = Vec3(way.dir) * 2;
    punched = true;
  } else if (player->keys().sneak && !punch.shot) {
    pick_up(*player);
  } else {
    push(*player, punch);
  }
  return true;
}

// Turns the player's look into a push along the rail. The sum of x and z serves as speed because a
// cart on rails moves along one of them. A hit before the full interval is weaker: 0.5 s of 1 s
// gives 2 * 0.5 / 1 = 1. An unknown time counts as full.
void Cart::push(Player& player, const Punch& punch) {
  const Vec3 now = object.velocity();
  if (player.name() == driver && std::abs(now.x + now.z) > carts().punch_speed_max) return;
  Pos look = velocity_to_dir(player.look_dir());
  look.y = 0;
  const Way way = get_rail_direction(server->world, object.pos(), look, {}, {}, railtype);
  if (way.dir == Pos{}) return;
  const double full = punch.tool_capabilities.full_punch_interval;
  const double interval = full > 0 ? full : 1;
  const double strength = 2 * std::min(punch.time_from_last_punch.value_or(interval), interval) / interval;
  velocity = Vec3(way.dir) * strength;
  old_dir = way.dir;
  punched = true;
}

void Cart::pick_up(Player& player) {
  if (sound_handle) server->stop_sound(*std::exchange(sound_handle, std::nullopt));
  if (!driver.empty()) {
    if (old_pos) object.set_pos(*old_pos);
    if (Player* const out = server->get_player_by_name(driver)) carts().manage_attachment(*out, {});
  }
  let_items_go();
  if (!server->hooks.is_creative(player.name()) || !player.inventory()->contains("main", "carts:cart"))
    server->give(player, "carts:cart", object.pos());
  object.remove();
}

void Cart::load_items(Vec3 pos) {
  for (ObjectRef item : server->objects.objects_near(pos, 1)) {
    auto* const dropped = item.entity<DroppedItem>();
    if (!dropped || !dropped->physical_state) continue;
    dropped->disable_physics();
    item.attach(object);
    attached_items.push_back(item);
  }
}

/// They fall again where the cart leaves them.
void Cart::let_items_go() {
  // The list is emptied first, so that on_deactivate finds nothing left to do after pick_up. An
  // item may be gone by now, hence the test of its reference.
  for (ObjectRef item : std::exchange(attached_items, {})) {
    auto* const dropped = item ? item.entity<DroppedItem>() : nullptr;
    if (!dropped) continue;
    item.detach();
    dropped->enable_physics();
  }
}

/// Where a step leads.
struct Cart::Course {
  Vec3 pos, velocity;
  Pos dir;
  double acceleration = 0;           // along `dir`
  bool moved = false, sped = false;  // `pos` or `velocity` aren't what the cart has by itself
};

void Cart::roll(double dtime) {
  Course to{.pos = object.pos(), .velocity = object.velocity()};
  if (punched) {
    to.velocity += velocity;
    object.set_velocity(to.velocity);
    old_dir.y = 0;
  } else if (to.velocity == Vec3()) {
    return;
  }
  to.dir = velocity_to_dir(to.velocity);
  const bool turned = to.dir != old_dir;
  if (old_pos && !punched && !turned && round_pos(to.pos) == *old_pos) return;  // one decision a node

  const auto keys = driver_keys();
  bool wiggles = false;
  if (old_pos && !turned) {
    // How far this step can have taken it, v*t + a*t²/2; pathfinder derives from it how many nodes
    // to walk.
    const double way = dtime * (length(to.velocity) + 0.5 * dtime * length(object.acceleration()));
    if (const auto right =
            pathfinder(server->world, carts(), to.pos, *old_pos, old_dir, way, keys, old_switch, railtype)) {
      to.pos = right->pos;
      to.dir = right->dir;
      to.moved = true;
    }
  } else if (old_pos && old_dir.y != 1 && !punched) {
    // The direction changed without a push or a climb to roll back from. So ends a ride on level
    // rail: friction goes on as acceleration until the velocity reverses, and come_to_rest stops
    // the cart.
    wiggles = true;
  }

  const Way way = get_rail_direction(server->world, to.pos, to.dir, keys, old_switch, railtype);
  to.dir = way.dir;
  if (wiggles || to.dir == Pos{})
    come_to_rest(to, wiggles);
  else
    follow_rail(to, keys, dtime);

  const double speed = length(to.velocity), most = carts().speed_max;
  if (speed > most) {
    to.velocity = normalize(to.velocity) * most;
    to.sped = true;
  }
  if (speed >= most && to.acceleration > 0) to.acceleration = 0;
  object.set_acceleration(Vec3(to.dir) * to.acceleration);
  old_pos = round_pos(to.pos);
  old_dir = to.dir;
  old_switch = way.old_switch;
  if (punched) {
    load_items(to.pos);
    punched = false;
    to.sped = true;
  }
  if (to.moved || to.sped) turn_to(to.dir);
  if (to.sped) object.set_velocity(to.velocity);
  if (to.moved) object.set_pos(to.pos);
  if (const RailParams* const rail = params_at(to.pos)) rail->on_step(*this, dtime);
}

/// No way on, or rolling back.
void Cart::come_to_rest(Course& to, bool wiggles) {
  // The new direction is zero or unwanted, so the old one stays. Off the rails the cart returns to
  // old_pos; at the end of the way it stands in the middle of its node; after a reversal just its
  // height is rounded.
  to.dir = old_dir;
  if (old_pos && !is_rail(server->world, round_pos(to.pos), railtype)) {
    to.pos = *old_pos;
  } else if (!wiggles) {
    to.pos = round_pos(to.pos);
    to.dir.y = 0;
  } else {
    to.pos.y = std::floor(to.pos.y + 0.5);
  }
  to.velocity = {};
  to.moved = to.sped = true;
}

void Cart::follow_rail(Course& to, const std::optional<Keys>& keys, double dtime) {
  const Pos heading = velocity_to_dir(to.velocity);
  const bool at_foot = heading.y < 0 && to.dir.y > 0;  // down one slope, and only another one to go on
  if (to.dir != old_dir || at_foot) {
    // With x or z at zero their sum is the speed along the ground, which bends and slopes keep: 2
    // to the east becomes (2,2,0) on a climb.
    to.velocity = Vec3(to.dir) * std::abs(to.velocity.x + to.velocity.z);
    to.sped = true;
    if (to.dir.y != old_dir.y || at_foot) {
      to.pos = round_pos(to.pos);
      to.moved = true;
    }
  }
  for (const int axis : {0, 2})  // back to the middle of the rail
    if (to.dir[2 - axis] != 0 && to.pos[axis] != std::floor(to.pos[axis])) {
      to.pos[axis] = std::floor(to.pos[axis] + 0.5);
      to.moved = true;
    }
  // Plain rail adds friction of 0.4, which makes -4.4 uphill and 3.6 downhill. A rail with an
  // acceleration of 5 still gives 1 uphill.
  to.acceleration = -4 * to.dir.y;
  const RailParams* const rail = params_at(to.pos);
  if (rail && rail->acceleration != 0)
    to.acceleration += rail->acceleration;
  else
    to.acceleration -= keys && keys->down ? 3 : 0.4;
  if (at_foot && length(to.velocity) < -to.acceleration * dtime)
  // too slow to climb
  {
    to.velocity = {};
    to.acceleration = 0;
  }
}

const RailParams* Cart::params_at(Vec3 pos) const {
  const auto it = carts().railparams.find(server->world.get_node(round_pos(pos)).name);
  return it == carts().railparams.end() ? nullptr : &it->second;
}

void Cart::turn_to(Pos dir) {
  constexpr double kPi = std::numbers::pi;
  object.set_yaw(dir.x < 0 ? 0.5 * kPi : dir.x > 0 ? 1.5 * kPi : dir.z < 0 ? kPi : 0);
  // The animation stands still on one frame, which is also the record that slope_of reads: 1 down,
  // 2 up.
  const double frame = dir.y == -1 ? 1 : dir.y == 1 ? 2 : 0;
  object.set_animation({.from = frame, .to = frame, .speed = 1});
}

double slope_of(const Object& object) {
  if (!dynamic_cast<const Cart*>(object.entity.get()) || object.animation.from == 0) return 0;
  return (object.animation.from == 1 ? -1 : 1) * std::numbers::pi / 4;
}

// Restarts the loop about once a second so that its gain follows the speed, up to 0.5 at
// speed_max. The old sound runs on for 0.2 s to cover the change. The callback holds the server
// and the handle but not the cart, which may be gone by then.
void Cart::renew_sound(double dtime) {
  if (!sound_ttl) {
    sound_ttl = 1;
    return;
  }
  if (*sound_ttl > 0) {
    *sound_ttl -= dtime;
    return;
  }
  sound_ttl = 1;
  if (const auto old = std::exchange(sound_handle, std::nullopt))
    server->after(0.2, [server = server, old] { server->stop_sound(*old); });
  const double speed = length(object.velocity());
  if (speed > 0)
    sound_handle = server->play_sound("carts_cart_moving",
                                      {.object = object, .gain = speed / carts().speed_max / 2, .loop = true});
}

void Cart::on_step(double dtime, const MoveResult&) {
  roll(dtime);
  renew_sound(dtime);
}

}  // namespace carts
