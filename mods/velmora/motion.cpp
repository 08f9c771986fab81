/*
 * Turns a creature's wishes for speed and yaw into the velocity, rotation and acceleration of its
 * object. While step_delay is above zero, the setters only note their values in `movement`, and
 * keep_moving applies them each time it is called; otherwise they act on the object at once. The
 * physics first settle whether the creature is in liquid, since the braking depends on it, then
 * push it off its neighbours and slow it sideways.
 */
#include <cmath>
#include <numbers>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

void Mob::move(Vec3 goal, MovementMethod method, double speed_factor, std::string_view animation) {
  movement.goal = goal;
  movement.method = method;
  movement.speed = speed * speed_factor;
  // An empty name keeps the animation of the order before.
  if (!animation.empty()) movement.animation = animation;
}

void Mob::halt() {
  // Everything else falls back to its default, the noted velocities and yaw included, so
  // keep_moving has nothing left to apply.
  movement = {.gravity = movement.gravity};
  path_search.reset();
}

void Mob::keep_moving() {
  if (step_delay <= 0 || !object) return;
  if (movement.forward || movement.vertical) {
    Vec3 v = object.velocity();
    // Only the level part follows the yaw; the old y stays, so that a fall isn't cut short.
    if (movement.forward) v = facing() * *movement.forward + Vec3{0, v.y, 0};
    if (movement.vertical) v.y = *movement.vertical;
    object.set_velocity(v);
  }
  if (movement.yaw) turn(*movement.yaw, movement.turn_rate);
}

/// Where it looks. Most go straight on for a while.
Vec3 Mob::facing() {
  if (const double yaw = object.yaw(); yaw != faced_yaw_) {
    faced_yaw_ = yaw;
    facing_ = yaw_dir(yaw);
  }
  return facing_;
}

void Mob::turn_to(double yaw, double rate) {
  if (!std::isfinite(yaw)) return;
  if (step_delay <= 0) return turn(yaw, rate);
  movement.yaw = yaw;
  movement.turn_rate = rate;
}

/// Blends the two directions: large turns take a few steps, small ones one.
void Mob::turn(double yaw, double rate) {
  if (!object) return;
  Vec3 rotation = object.rotation();
  const double from = rotation.y;
  double left = yaw - from;
  if (std::abs(left) > std::numbers::pi) left = std::remainder(left, 2 * std::numbers::pi);
  if (std::abs(left) < 1e-6) return;
  // The share of the new direction in the blend. With 0.1 s at rate 5 it is 0.5, and a quarter
  // turn then gets atan2(0.5, 0.5), half of its way.
  const double weight = std::min(dtime * rate, std::abs(left));
  // Opposite directions have no blend: what lies behind is reached by the left.
  if (std::abs(left) > std::numbers::pi - 1e-3) left = std::numbers::pi / 2;
  rotation.y = from + std::atan2(weight * std::sin(left), 1 - weight + weight * std::cos(left));
  // Keeps the yaw within half a turn of zero, however often the creature goes round.
  if (std::abs(rotation.y) > std::numbers::pi) rotation.y = std::remainder(rotation.y, 2 * std::numbers::pi);
  if (std::isfinite(rotation.y)) object.set_rotation(rotation);
}

void Mob::set_forward_velocity(double forward) {
  if (step_delay > 0) {
    movement.forward = forward;
    return;
  }
  object.set_velocity(facing() * forward + Vec3{0, object.velocity().y, 0});
}

void Mob::set_vertical_velocity(double vertical) {
  if (step_delay > 0) {
    movement.vertical = vertical;
    return;
  }
  Vec3 v = object.velocity();
  v.y = vertical;
  object.set_velocity(v);
}

void Mob::apply_knockback(Vec3 dir, double power) {
  if (finite(dir * power)) object.add_velocity(dir * power);
}

// ---- Physics

void Mob::physics() {
  // Has to come first: it sets `in_liquid`, which decides below about the braking.
  default_water_physics();
  if (fancy_collide && is_alive()) push_apart();
  if (in_liquid || movement.gravity == 0) return;
  Vec3 v = object.velocity();
  if (v.x == 0 && v.z == 0) return;
  // Loses 7 times the step's length, at most half: 0.05 s keeps 0.65 of the level speed, 0.1 s
  // keeps 0.5. The cap stops a long step from reversing it.
  const double kept = 1 - std::min(dtime * 7, 0.5);
  object.set_velocity({v.x * kept, v.y, v.z * kept});
}

/// The highest liquid under air in the column from its feet on, or none.
static std::optional<double> surface_above(const World& world, Vec3 feet) {
  std::optional<double> surface;
  const Pos lowest = round_pos(feet);
  // Goes upwards and overwrites, so the highest match remains.
  for (int i = 0; i <= 3; ++i)
    if (is_liquid(world, up(lowest, i)) && world.cell(up(lowest, i + 1)).id == kAir) surface = lowest.y + i;
  return surface;
}

void Mob::default_water_physics() {
  in_liquid = server->content.traits(stand_node).liquid;
  double acceleration = movement.gravity;
  if (in_liquid) {
    if (liquid_submergence < 1) {
      const double float_line = stand_pos.y + height * liquid_submergence;
      const double surface =
          std::floor(surface_above(server->world, stand_pos).value_or(stand_pos.y + height + 3) + 0.9);
      // With feet at 0, height 1 and submergence 0.5, the line lies at 0.5. A surface at 1 gives
      // 0.5 / 0.5 = 1, a lift of the full width; at a depth of 0 it is half of that. Above the
      // surface, gravity stays.
      if (const double depth = surface - float_line; depth >= 0)
        acceleration = std::clamp(depth / std::max(liquid_submergence, 1e-3), 0.5, 1.0) * width;
    }
    // A long step stops the creature at worst, as the factor can't go below zero.
    object.set_velocity(object.velocity() * std::max(0.0, 1 - dtime * liquid_drag));
  }
  object.set_acceleration({0, acceleration, 0});
  // Who floats climbs ashore; who swims by itself stays in.
  const bool swims = in_liquid && movement.gravity == 0;
  // Written only on a change, so a step height that was set in between survives.
  if (std::exchange(swims_, swims) != swims) properties.stepheight = swims ? 0 : def->example->properties.stepheight;
}

void Mob::push_apart() {
  static constexpr size_t kMost = 4;
  struct {
    int self;
    std::array<Object*, kMost> all;  // by id
    size_t count;
    void add(Object& other) {
      if (other.id == self || other.removed) return;
      size_t at = count;
      while (at > 0 && all[at - 1]->id > other.id) --at;
      // Keeps the four lowest ids whatever order they come in: with 2, 5, 7, 9 held, 3 goes to
      // place 1 and 9 drops out.
      if (at == kMost) return;
      count = std::min(count + 1, kMost);
      for (size_t i = count - 1; i > at; --i) all[i] = all[i - 1];
      all[at] = &other;
    }
  } near{object.last_id(), {}, 0};
  const Vec3 reach = Vec3{1, 1, 1} * (width + 0.25);
  server->objects.visit(stand_pos - reach, stand_pos + reach, [&near](Object& other) { near.add(other); });
  if (near.count == 0 || object.parent()) return;
  for (const Object* const found : std::span(near.all).first(near.count)) {
    const ObjectRef other = found->ref();
    if (found->parent || !velmora::is_alive(other)) continue;
    Vec3 away = normalize(found->pos - stand_pos);
    away.y = 0;
    // Straight above or below there is no level direction, so chance picks one.
    if (away.x == 0 && away.z == 0) {
      Random& random = server->random;
      away.x = double(random(-1, 1)) * random();
      away.z = double(random(-1, 1)) * random();
    }
    object.add_velocity(away * -2);
    ObjectRef(other).add_velocity(away * 1.5);
  }
}

}  // namespace velmora
