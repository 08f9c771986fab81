// What creatures and people are about, as their packages tell it.
#include <algorithm>
#include <numbers>

#include "carts/carts.h"
#include "critterkit/critterkit.h"
#include "faunel/faunel.h"
#include "furnex/furnex.h"
#include "web/bodies/models.h"

namespace web {
namespace {

/// The frames of the one model that all people share.
Doing::Pose person(const ObjectAnimation& shown) {
  // Only the first frame of the range is compared, so a start that isn't listed here counts as
  // standing.
  if (shown.from == 81) return Doing::sits;
  if (shown.from == 162) return Doing::lies;
  return shown.from == 189 || shown.from == 200 ? Doing::strikes : Doing::stands;
}

// Death comes before all else, whatever animation still plays. Then the first name in the table
// that fits decides, and an animation that the table doesn't know ends as standing.
Doing::Pose of(const velmora::Mob& mob) {
  if (mob.hp <= 0) return Doing::dies;
  static constexpr struct {
    std::string_view animation;
    Doing::Pose pose;
  } kPoses[] = {{"sleep", Doing::lies},      {"lay", Doing::lies},          {"sit", Doing::sits},
                {"eat", Doing::eats},        {"graze", Doing::eats},        {"fly", Doing::flies},
                {"hover", Doing::flies},     {"fly_idle", Doing::flies},    {"hover_fire", Doing::flies},
                {"fly_punch", Doing::flies}, {"takeoff", Doing::flies},     {"glide", Doing::flies},
                {"fly_fire", Doing::flies},  {"dive", Doing::flies},        {"land", Doing::flies},
                {"swim", Doing::swims},      {"swim_idle", Doing::swims},   {"float", Doing::swims},
                {"flop", Doing::dies},       {"punch", Doing::strikes},     {"attack", Doing::strikes},
                {"bite", Doing::strikes},    {"leap", Doing::strikes},      {"slam", Doing::strikes},
                {"melee", Doing::strikes},   {"warn", Doing::strikes},      {"feint", Doing::dies},
                {"clean_crop", Doing::eats}, {"latch_ceiling", Doing::lies}};
  for (const auto& [animation, pose] : kPoses)
    if (mob.animation_is(animation)) return pose;
  // A pet that was told to sit does.
  const auto* const animal = dynamic_cast<const faunel::Animal*>(&mob);
  // The order alone isn't enough: a pet that was told to sit but plays another animation, one
  // unknown to the table, is shown standing.
  return animal && animal->order == "sit" && mob.animation_is("stand") ? Doing::sits : Doing::stands;
}

Doing::Pose of(const critterkit::Mob& mob, const Object& object) {
  if (mob.state == critterkit::State::die) return Doing::dies;
  // An attacker that moves at 0.5 or faster isn't striking yet and goes on to the tests for flying
  // and standing.
  if (mob.state == critterkit::State::attack && length(object.velocity) < 0.5) return Doing::strikes;
  if (mob.fly && !object.moved.touching_ground) return Doing::flies;
  return Doing::stands;
}

/// Where its neck leads its head: the joints add up. And whether its mouth is open.
void look_about(const Object& object, const velmora::Mob& mob, Doing& now) {
  constexpr double kDegree = std::numbers::pi / 180;
  const auto* const animal = dynamic_cast<const faunel::Animal*>(&mob);
  now.calls = mob.anim.ends_with("_fire");
  for (const auto& [bone, pose] : object.bones) {
    // Bones have their angles in degrees. The |= keeps a mouth open that the animation's name has
    // already opened.
    if (bone == "Jaw.CTRL") now.calls |= pose.rotation.x < -10;
    if (!bone.starts_with("Head") && !bone.starts_with("Neck")) continue;
    // Animals' heads turn by half of what they want to see.
    now.aside += pose.rotation.z * kDegree * (animal ? -2 : 1);
    // Joints at 10 and 20 degrees of z add up to -60 degrees aside for an animal, about -1.05, and
    // to 30 degrees for another mob, about 0.52. An animal's pitch correction is taken off at each
    // Head or Neck bone, not once for the sum.
    now.tilt += animal ? (pose.rotation.x - animal->head_data.pitch_correction) * kDegree : -pose.rotation.x * kDegree;
  }
}

}  // namespace

// The first test that fits returns, and the last lines serve whatever is left, so each object gets
// an answer.
Doing doing(const Object& object) {
  if (object.player) return {object.hp <= 0 ? Doing::dies : person(object.animation), double(object.hp)};
  if (const auto* const mob = dynamic_cast<const velmora::Mob*>(object.entity.get())) {
    Doing now{of(*mob), mob->hp};
    // A dead one is never upright, even if it stopped in one of these.
    for (const std::string_view upright : {"rear", "punch_aoe", "latch_ceiling"})
      now.upright |= mob->hp > 0 && mob->animation_is(upright);
    look_about(object, *mob, now);
    return now;
  }
  if (const auto* const mob = dynamic_cast<const critterkit::Mob*>(object.entity.get()))
    return {of(*mob, object), mob->health, mob->rotate * std::numbers::pi / 180};
  // What the rotation has beyond the shut one is the opening. Its y goes out twice with opposite
  // signs: at 1.5, turn is -1.5 and aside is 1.5.
  if (const auto shut = furnex::shut_rotation(object)) {
    const Vec3 open = object.rotation - *shut;
    return {.health = double(object.hp), .turn = -open.y, .aside = open.y, .tilt = open.x};
  }
  // Not a player, but it wears the players' model, so the same frames tell its pose.
  if (shown(object).mesh == "character.b3d") return {person(object.animation), double(object.hp)};
  const double climbs = carts::slope_of(object);
  return {.health = double(object.hp),
          .calls = furnex::clock_goes(object).value_or(false),
          .climbs = climbs,
          .lift = climbs != 0 ? 0.5 : 0};  // over a slope's middle
}

}  // namespace web
