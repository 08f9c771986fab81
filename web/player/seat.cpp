// Whom something carries or holds: where his eye is, from which the picture is drawn and he aims, and what it is.
#include "web/player/seat.h"

#include <algorithm>

#include "carts/cart.h"
#include "critterkit/critterkit.h"
#include "web/bodies/models.h"
#include "wyrmhold/wyrmhold.h"

namespace web {
namespace {

constexpr double kSeated = 0.85;  // from a seat to the eyes
constexpr double kFar = 3;        // nodes; a nearer eye stays inside or above him

/// An eye behind him comes nearer before a wall or a tree hides him.
Vec3 with_room(const Server& server, const Player& player, Vec3 offset) {
  const double far = length(offset);
  if (far < kFar) return offset;
  const Vec3 ahead = yaw_dir(player.look_yaw), right{ahead.z, 0, -ahead.x};
  const Vec3 head = player.eye_pos() + Vec3{0, 1, 0};
  const Vec3 eye = head + right * offset.x + Vec3{0, offset.y, 0} + ahead * offset.z;
  for (const RayHit& hit : server.cast_ray(head, eye, false))
    if (server.world.traits(hit.pointed.under).walkable) return offset * std::max(0.2, (hit.distance - 1) / far);
  return offset;
}

}  // namespace

Seat seat_of(const Shared& shared, const Player& player) {
  const Vec3 offset = player.eye_offset_first / 10;  // as packages say
  const Object* const carrier = player.ref().record()->parent;
  if (!carrier) return {with_room(shared.server, player, offset)};
  // On a chair, whose seat has no form of its own, and over a horse's ears: packages had other models in mind.
  const double back = shared.models.back(*carrier);
  if (back > 0 || shared.models.of(*carrier) < 0)
    return {{0, back * size_of(*carrier).y + kSeated - eye_height(player), 0}};
  const double lift = doing(*carrier).lift;
  return {with_room(shared.server, player, offset) + Vec3{0, lift, 0}, lift};
}

std::string_view ride_of(const Player& player) {
  const Object* const carrier = player.ref().record()->parent;
  const Entity* const entity = carrier ? carrier->entity.get() : nullptr;
  if (!entity || wyrmhold::breath_around(*carrier)) return {};  // ice holds him
  if (const auto* const dragon = dynamic_cast<const wyrmhold::Dragon*>(entity))
    return dragon->passenger == player.ref() ? "animal" : "dragon";
  if (dynamic_cast<const wyrmhold::Wyvern*>(entity)) return "wyvern";
  if (dynamic_cast<const carts::Cart*>(entity)) return "cart";
  const bool lives = dynamic_cast<const velmora::Mob*>(entity) || dynamic_cast<const critterkit::Mob*>(entity);
  return lives ? "animal" : "seat";
}

}  // namespace web
