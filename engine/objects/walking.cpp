// How players move by keys.
#include "engine/objects/impl.h"
#include "engine/objects/physics.h"

namespace engine {
namespace {

// Nodes a second.
constexpr double kWalking = 4, kSneaking = 1.5, kFast = 6, kClimbing = 3;
/// How high a jump lifts the feet, whatever the world's gravity.
constexpr double kJump = 1.25;
/// Longer steps are walked in pieces, so that keys do the same in steps of any length.
constexpr double kPiece = 0.1, kShortest = 1e-4;
// How much speed is lost in a second: after a push, and on ground that is slippery 1.
constexpr double kPushFades = 12, kSlideFades = 6;

/// `from` nearer to `to` on the ground plan, by at most `by`.
Vec3 approach(Vec3 from, Vec3 to, double by) {
  const Vec3 left{to.x - from.x, 0, to.z - from.z};
  const double far = length(left);
  return far <= by ? Vec3{to.x, from.y, to.z} : from + left * (by / far);
}

/// The nodes around a player's feet and around his middle.
std::pair<const NodeTraits&, const NodeTraits&> around(const World& world, Vec3 pos) {
  return {world.traits(round_pos(pos + Vec3{0, 0.05, 0})), world.traits(round_pos(pos + Vec3{0, 0.85, 0}))};
}
double pace(const Player& player, const NodeTraits& feet, const NodeTraits& middle) {
  const Keys& keys = player.held;
  const double dry = (keys.sneak ? kSneaking : keys.aux1 ? kFast : kWalking) * player.physics.speed;
  if (!feet.liquid && !middle.liquid) return dry;
  return dry / (2 * std::max<int>(1, std::max(feet.liquid ? feet.viscosity : 0, middle.liquid ? middle.viscosity : 0)));
}

}  // namespace

double walking_pace(const World& world, const Player& player) {
  const Object& object = *player.ref().record();
  if (player.dead || object.parent) return 0;
  const auto [feet, middle] = around(world, object.pos);
  return pace(player, feet, middle);
}

/// One player's way through one step.
class Walk {
 public:
  Walk(World& world, Objects& objects, Player& player)
      : world_(world), objects_(objects), player_(player), object_(*player.ref().record()) {}

  void go(double dtime) {
    if (player_.dead || object_.parent) return rest();
    for (double left = dtime; left > 0 && !player_.dead && !object_.parent;) left -= piece(std::min(left, kPiece));
  }

 private:
  /// The dead lie still, riders are carried.
  void rest() {
    object_.moved = {};
    object_.velocity = player_.walking_ = {};
    player_.fall_from = object_.pos.y;
  }

  /// Answers how long it took: a jump's highest point ends a piece, so that it is reached exactly.
  double piece(double time) {
    look_around();
    const bool on_ground = object_.moved.touching_ground;
    steer(time, on_ground);
    Vec3& v = object_.velocity;
    const double pull = world_.settings.get_number("movement_gravity");
    double gravity = pull * player_.physics.gravity;
    if (climbing_) {
      v.y = (player_.held.jump - player_.held.sneak) * kClimbing * player_.physics.speed;
      gravity = 0;
    } else if (swims_) {
      v.y = player_.held.jump ? pace_ : std::clamp(v.y - gravity * time, -pace_, pace_);
      if (player_.held.jump && ashore()) v.y = jump_speed(pull);
      gravity = 0;
    } else if (on_ground && player_.held.jump) {
      v.y = jump_speed(pull);
    }

    const bool to_the_top = gravity > 0 && v.y > 0 && v.y / gravity <= time;
    if (to_the_top) time = v.y / gravity;
    move_object(world_, objects_, object_, {0, -gravity, 0}, time);
    if (to_the_top) v.y = std::min(v.y, 0.0);
    if (v.x == 0) player_.walking_.x = 0;
    if (v.z == 0) player_.walking_.z = 0;
    note_fall();
    return std::max(time, kShortest);  // hops without height come to an end, too
  }

  void look_around() {
    const auto [feet, middle] = around(world_, object_.pos);
    climbing_ = feet.climbable || middle.climbable;
    swims_ = feet.liquid || middle.liquid;
    pace_ = pace(player_, feet, middle);
  }

  /// Sets the speed on the ground plan: the walk holds at once, pushes fade; on slippery ground all changes slowly.
  void steer(double time, bool on_ground) {
    const Keys& keys = player_.held;
    const Vec3 ahead = yaw_dir(player_.look_yaw), right{ahead.z, 0, -ahead.x};
    const Vec3 wish = normalize(ahead * (keys.up - keys.down) + right * (keys.right - keys.left)) * pace_;
    Vec3& v = object_.velocity;
    const double slippery = on_ground ? world_.content.group(world_.get_node(ground()).name, "slippery") : 0;
    if (slippery > 0) {
      v = approach(v, wish, kSlideFades / slippery * time);
      player_.walking_ = {v.x, 0, v.z};
      return;
    }
    const double fades = kPushFades * time;
    const Vec3 push = approach(v - player_.walking_, {}, fades);
    if (player_.physics.gravity == 0) v.y -= std::clamp(v.y, -fades, fades);  // or sleepers would float away
    v = {push.x + wish.x, v.y, push.z + wish.z};
    player_.walking_ = wish;
  }

  double jump_speed(double gravity) const {
    return std::sqrt(2 * std::max(gravity, 0.0) * kJump) * player_.physics.jump;
  }

  /// Swimming against the shore, with the chest above the liquid.
  bool ashore() const {
    if (world_.traits(round_pos(object_.pos + Vec3{0, 0.85, 0})).liquid) return false;
    return std::any_of(object_.moved.collisions.begin(), object_.moved.collisions.end(),
                       [](const Collision& met) { return met.node && met.axis != 1; });
  }

  /// What the player stands on.
  Pos ground() const {
    for (const Collision& met : object_.moved.collisions)
      if (met.node && met.axis == 1) return met.node_pos;
    return round_pos(object_.pos - Vec3{0, 0.05, 0});
  }

  void note_fall() {
    const double feet = object_.pos.y;
    look_around();
    if (swims_ || climbing_) {
      player_.fall_from = feet;
    } else if (!object_.moved.touching_ground) {
      player_.fall_from = std::max(player_.fall_from, feet);
    } else if (const double height = std::exchange(player_.fall_from, feet) - feet; height > 0 && objects_.landed) {
      objects_.landed(player_, height, ground());
    }
  }

  World& world_;
  Objects& objects_;
  Player& player_;
  Object& object_;
  bool climbing_ = false, swims_ = false;
  double pace_ = kWalking;  // of the wanted speed
};

void walk(World& world, Objects& objects, Player& player, double dtime) { Walk(world, objects, player).go(dtime); }

}  // namespace engine
