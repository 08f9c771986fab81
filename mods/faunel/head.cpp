// Heads that turn to players, and what else is to be seen.
#include <cmath>
#include <numbers>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

// Turns an animal's head towards a player it has noticed, tilts the body of a flying one, and
// makes the small bursts of particles. follow_with_head decides whom to look at and passes a
// direction to move_head, which eases the stored head angles towards it and writes them to the
// bone. Angles are in radians until they reach the bone. blend mixes sines and cosines instead of
// the angles themselves, so that a turn across the seam at half a circle doesn't go the long way
// round.
constexpr double kPi = std::numbers::pi, kDegrees = 180 / kPi;
/// Part of the way from one angle to another, the short way round.
double blend(double from, double to, double weight) {
  return std::atan2((1 - weight) * std::sin(from) + weight * std::sin(to),
                    (1 - weight) * std::cos(from) + weight * std::cos(to));
}

// A node shows its first tile, other items their inventory image. An unknown name gives an empty
// text, on which the callers make no particles.
std::string image_of(const Content& content, std::string_view name) {
  const ItemDef* const item = content.find(name);
  if (!item) return {};
  return item->tiles.empty() ? item->inventory_image : item->tiles[0].name;
}

}  // namespace

Vec3 Animal::head_pos() const {
  return object.pos() + yaw_dir(object.yaw()) * head_data.pivot_h + Vec3{0, head_data.pivot_v, 0};
}

void Animal::follow_with_head() {
  const double yaw = object.yaw();
  const Vec3 v = object.velocity();
  // The square of the speed, so the limit is 2. Anything faster loses interest in its player and
  // looks ahead again.
  if (dot(v, v) > 4) {
    watched_ = {};
  } else if (watched_) {
    // Aims 1.4 above the player's position, from the head and not from the feet.
    const Vec3 dir = normalize(watched_.pos() + Vec3{0, 1.4, 0} - head_pos());
    const double to = dir_yaw(dir);
    // Beyond 18 degrees the body turns as well, but only while it stands, so that walking isn't
    // disturbed.
    if (std::abs(turn_between(yaw, to)) > kPi / 10 && animation_is("stand")) turn_to(to, 1);
    return move_head(to, dir.y);
  } else if (timer(6) && server->random.chance(4)) {
    const std::vector<Player*> near = velmora::get_nearby_players(*this, 6);
    if (!near.empty()) watched_ = server->random.pick(near)->ref();
  }
  move_head(yaw, 0);
}

void Animal::move_head(double target_yaw, double pitch) {
  // The head makes half of the turn: a player 60 degrees aside gives 30. Past 90 degrees the half
  // exceeds 45, and the head goes back to the middle.
  double yaw = turn_between(target_yaw, object.yaw()) / 2;
  if (yaw == 0 && pitch == 0 && std::abs(head_yaw_) + std::abs(head_pitch_) < 1e-3) return;  // it looks ahead
  if (std::abs(yaw) > kPi / 4) yaw = 0;
  const Vec3 dir{-std::sin(yaw), pitch, std::cos(yaw)};
  double up = std::hypot(dir.x, dir.y) / dir.z;
  // Written as a negation so that a value that isn't a number also ends up as 0.
  if (!(std::abs(up) <= kPi / 4)) up = 0;
  // The weight is at most three times the step's length, 0.3 for a step of 0.1 seconds, and
  // shrinks with the angle that is left, so the movement runs out softly.
  head_yaw_ = blend(head_yaw_, yaw, std::min(dtime * 3, std::abs(turn_between(head_yaw_, yaw))));
  head_pitch_ = blend(head_pitch_, up, std::min(dtime * 3, std::abs(turn_between(head_pitch_, up))));
  object.set_bone(head_data.bone, {head_data.offset,
                                   {head_data.pitch_correction + head_pitch_ * kDegrees, 0,
                                    std::clamp(head_yaw_ * kDegrees, -45.0, 45.0)}});
}

void Animal::rotate_to_pitch() {
  Vec3 rotation = object.rotation();
  if (!animation_is("fly")) {
    // Levels the body once after a flight; the test spares a call for an animal that is level
    // already.
    if (rotation.x != 0) object.set_rotation({0, rotation.y, rotation.z});
    return;
  }
  // The upward part of the unit velocity, from -1 to 1, serves as the angle. The clamp below stops
  // it at 0.75, about 43 degrees.
  const double to = normalize(object.velocity()).y;
  rotation.x =
      std::clamp(blend(rotation.x, to, std::min(dtime * 5, std::abs(turn_between(rotation.x, to)))), -0.75, 0.75);
  object.set_rotation(rotation);
}

bool has_shared_owner(const ObjectRef& a, const ObjectRef& b) {
  const Animal* const one = a.entity<Animal>();
  const Animal* const other = b.entity<Animal>();
  // Two animals without an owner don't count as having the same one.
  return one && other && !one->owner.empty() && one->owner == other->owner;
}

// ---- Particles

void particle_spawner(Server& server, Vec3 pos, std::string_view texture, Burst kind) {
  if (kind == Burst::rising) {
    server.particle({.amount = 16,
                     .time = 0.25,
                     .texture = std::string(texture),
                     .pos = {pos - Vec3{1, 1, 1}, pos + Vec3{1, 1, 1}},
                     .velocity = {{0, 0.2, 0}, {0, 0.25, 0}},
                     .min_life = 0.75,
                     .min_size = 4,
                     .max_size = 4,
                     .glow = 1});
    return;
  }
  constexpr double kHalf = 7.0 / 16;
  server.particle({.amount = 6,
                   .time = 0.25,
                   .texture = std::string(texture),
                   .pos = {pos + Vec3{-kHalf, 0.6, -kHalf}, pos + Vec3{kHalf, 0.6, kHalf}},
                   .velocity = {{-1, 2, -1}, {1, 5, 1}},
                   .acceleration = {{0, -9.81, 0}, {0, -9.81, 0}},
                   .min_size = 2,
                   .max_size = 4,
                   .collision = true});
}

void Animal::add_food_particle(std::string_view item) {
  const std::string image = image_of(server->content, item);
  if (image.empty()) return;
  Random& random = server->random;
  const Vec3 head = head_pos();
  server->particle(
      {.amount = 12,
       .time = 0.5,
       .texture = image + "^[sheet:4x4:" + std::to_string(random(1, 4)) + "," + std::to_string(random(1, 4)),
       .pos = {head, head},
       .velocity = {{-1, 1, -1}, {1, 2, 1}},
       .acceleration = {{0, -9.8, 0}, {0, -9.8, 0}},
       .max_size = 2,
       .collision = true,
       .collision_removal = true});
}

void add_break_particle(Server& server, Vec3 pos) {
  const Pos node = round_pos(pos);
  const std::string image = image_of(server.content, server.world.get_node(node).name);
  if (image.empty()) return;
  // Just above the floor of the node, 0.49 below its middle.
  const Vec3 from = node - Vec3{0, 0.49, 0};
  server.particle({.amount = 6,
                   .time = 0.1,
                   .texture = image + "^[resize:8x8",
                   .pos = {from, from},
                   .velocity = {{-1, 1, -1}, {1, 2, 1}},
                   .acceleration = {{0, -9, 0}, {0, -5, 0}},
                   .max_life = 1.5,
                   .max_size = 2,
                   .collision = true});
}

}  // namespace faunel
