// What punches and clicks do to objects.
#include "engine/objects/impl.h"

namespace engine {
namespace {

// Halves go up, so 2.5 gives 3 and -2.5 gives -2. The clamp comes before the cast, as int can't
// hold every double.
int round_half_up(double v) { return std::isnan(v) ? 0 : int(std::floor(std::clamp(v, -1e9, 1e9) + 0.5)); }

/// Over the damage groups for which the target has armour, at full strength when the last punch is long ago.
int damage_of(const Punch& punch, const Groups& armor) {
  if (armor["immortal"] > 0) return 0;
  const ToolCapabilities& tool = punch.tool_capabilities;
  const double time = punch.time_from_last_punch.value_or(tool.full_punch_interval);
  // An interval of zero means full strength and avoids dividing by it.
  const double strength = tool.full_punch_interval > 0 ? std::clamp(time / tool.full_punch_interval, 0.0, 1.0) : 1;
  double sum = 0;
  // Armour is a percentage: 8 against 50 makes 4, and half the interval later 2.
  for (const auto& [group, value] : tool.damage_groups) sum += value * armor[group] / 100;
  return round_half_up(sum * strength);
}

}  // namespace

void Objects::punch(Object& object, Punch punch) {
  // Worked out first, so that the hook and on_punch see it.
  punch.damage = damage_of(punch, object.armor_groups);
  if (object.player) {
    if (hooks.punch_player) hooks.punch_player(*object.player, punch);
    return;
  }
  const EntityDef& def = object.def();
  bool handled = false;
  impl_->run(def, "on_punch", [&] { handled = def.on_punch(*object.entity, punch); });
  // The handler may have dealt with the punch itself or removed the object.
  if (handled || object.removed) return;
  if (punch.damage != 0) set_hp(object, object.hp - punch.damage, "punch");
  // set_hp may just have removed it; attached objects aren't pushed.
  if (!punch.dir || object.removed || !object.parent.expired()) return;
  const double far = punch.puncher ? distance(punch.puncher.pos(), object.pos) : 0;
  const double speed = hooks.knockback ? hooks.knockback(object.ref(), punch, far) : std::min(8, punch.damage);
  object.ref().add_velocity(normalize(*punch.dir) * speed);
}

void Objects::set_hp(Object& object, double hp, std::string_view reason) {
  if (std::isnan(hp)) return;
  // Rounded before the zero test: 0.4 becomes 0 and removes an entity. The inner max keeps the
  // clamp's bounds in order.
  const int whole = std::clamp(round_half_up(hp), 0, std::max(0, object.properties().hp_max));
  // With the hook set, storing a player's health is left to it.
  if (object.player && hooks.set_player_hp) return hooks.set_player_hp(*object.player, whole, reason);
  object.hp = whole;
  if (whole == 0) remove(object);
}

void Objects::rightclick(Object& object, Actor& clicker) {
  if (!object.entity) return;
  const EntityDef& def = object.def();
  impl_->run(def, "on_rightclick", [&] { def.on_rightclick(*object.entity, clicker); });
}

}  // namespace engine
