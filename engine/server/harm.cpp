// Who is hurt: blows, health and pushes of all objects, what harms players, and what becomes of them.
#include <algorithm>
#include <cmath>

#include "engine/objects/impl.h"
#include "engine/server/impl.h"

namespace engine {
namespace {

// Turns blows, falls, harmful nodes and lack of air into lost health, and decides what follows.
// `Objects::punch` works out the damage and splits the path: entities lose health there and are
// removed at 0, while players go on to `Server::Impl::punch`. For players the sources meet in
// `Server::Impl::set_hp`, which tells the callbacks and leads to `die` at 0. The `dead` flag then
// blocks further harm until `revive` clears it.
const Translator t;

// Halves go up, so 2.5 gives 3 and -2.5 gives -2. The clamp keeps the value within what an int
// holds, and NaN counts as 0.
int round_half_up(double v) { return std::isnan(v) ? 0 : int(std::floor(std::clamp(v, -1e9, 1e9) + 0.5)); }

/// Over the damage groups for which the target has armour, at full strength when the last punch is long ago.
int damage_of(const Punch& punch, const Groups& armor) {
  if (armor["immortal"] > 0) return 0;
  const ToolCapabilities& tool = punch.tool_capabilities;
  const double time = punch.time_from_last_punch.value_or(tool.full_punch_interval);
  // With an interval of 1, a blow after 0.5 has strength 0.5: 5 damage against armour 80 makes 4,
  // of which 2 remain. An unknown time or an interval of 0 counts as full strength.
  const double strength = tool.full_punch_interval > 0 ? std::clamp(time / tool.full_punch_interval, 0.0, 1.0) : 1;
  double sum = 0;
  for (const auto& [group, value] : tool.damage_groups) sum += value * armor[group] / 100;
  return round_half_up(sum * strength);
}

/// What hangs on something else stays there.
void push(Server& server, Object& object, const Punch& punch) {
  if (!punch.dir || object.removed || object.parent) return;
  const double far = punch.puncher ? distance(punch.puncher.pos(), object.pos) : 0;
  const double speed = server.hooks.knockback(object.ref(), punch.puncher, punch.time_from_last_punch,
                                              punch.tool_capabilities, punch.dir, far, punch.damage);
  object.ref().add_velocity(normalize(*punch.dir) * speed);
}

}  // namespace

bool Objects::punch(Object& object, Punch punch) {
  punch.damage = damage_of(punch, object.armor_groups);
  if (object.player) return server_.impl_->punch(*object.player, std::move(punch)), true;
  const EntityDef& def = object.def();
  bool handled = false;
  impl_->run(def, "on_punch", [&] { handled = def.on_punch(*object.entity, punch); });
  // The callback may have removed the object, and then neither health nor push applies. False is
  // answered only when the callback handled the blow.
  if (handled || object.removed) return !handled;
  if (punch.damage != 0) set_hp(object, object.hp - punch.damage, "punch");
  push(server_, object, punch);
  return true;
}

void Objects::set_hp(Object& object, double hp, std::string_view reason) {
  if (std::isnan(hp)) return;
  // The inner `max` keeps the bounds in order should `hp_max` be negative.
  const int whole = std::clamp(round_half_up(hp), 0, std::max(0, object.properties().hp_max));
  if (object.player) return server_.impl_->set_hp(*object.player, whole, {.type = std::string(reason)});
  object.hp = whole;
  if (whole == 0) remove(object);
}

/// Everything that changes a player's health comes through here.
void Server::Impl::set_hp(Player& player, int hp, const HealthReason& reason) {
  Object& object = *player.ref().record();
  if (player.dead) return;
  const int wanted = std::clamp(hp, 0, std::max(0, player.properties().hp_max));
  const int change = wanted - object.hp;
  // With damage switched off, gains still pass.
  if (change == 0 || (change < 0 && !server.settings.get_bool("enable_damage", true))) return;
  // Callbacks run while the old health is still in place. `wanted` was settled before them, so it
  // overwrites any change of theirs that doesn't kill.
  run_all(server, "on_health_change", server.on_health_change, player, change, reason);
  if (player.dead) return;  // a callback's own change has killed
  object.hp = wanted;
  if (wanted == 0) die(player, reason);
}

void Server::Impl::die(Player& player, const HealthReason& reason) {
  // Set first, so that health changes made by the `on_death` callbacks return at once.
  player.dead = true;
  player.ref().detach();
  server.world.generate_area(player.pos(), player.pos());  // for what is left behind, even just after a long jump
  run_all(server, "on_death", server.on_death, player, reason);
  show_death(player);
}

void Server::Impl::show_death(Player& player) {
  server.show_form(
      player, "engine:death",
      Form().version(6).size(6, 3).label(2, 1, t("You died")).button_exit(1.5, 1.5, 3, 0.8, "respawn", t("Respawn")));
}

void Server::Impl::revive(Player& player) {
  if (!player.dead) return;
  // Has to be cleared before `set_hp`, which ignores the dead.
  player.dead = false;
  player.breath = player.properties().breath_max;
  player.harm_clock = 0;
  player.ref().set_velocity({});
  set_hp(player, player.properties().hp_max, {.type = "respawn"});
  server.respawn(player);
}

void Server::Impl::punch(Player& player, Punch punch) {
  if (player.dead) return;
  // The callbacks are asked even when damage is off. One that answers true takes the damage away,
  // but the push still follows, with damage 0.
  if (run_all(server, "on_player_punched", server.on_player_punched, player, punch.puncher, punch.time_from_last_punch,
              punch.tool_capabilities, punch.dir, punch.damage) ||
      !server.settings.get_bool("enable_damage", true))
    punch.damage = 0;
  if (punch.damage > 0) set_hp(player, player.hp() - punch.damage, {.type = "punch", .object = punch.puncher});
  if (!player.dead) push(server, *player.ref().record(), punch);
}

/// Once a second, the nodes that the player stands in.
void Server::Impl::harm(Player& player, double dtime) {
  if (player.dead) return;
  player.harm_clock += dtime;
  // A step of 2.5 seconds makes two rounds and leaves 0.5 on the clock. The small tolerance lets
  // ten steps of 0.1, whose sum falls just short of 1, count as a second.
  while (player.harm_clock > 1 - 1e-9 && !player.dead) {
    player.harm_clock -= 1;
    const Vec3 feet = player.pos();
    const Pos head = round_pos(player.eye_pos());
    // Feet, body and eyes are looked at, but only the most harmful of these nodes counts.
    const Pos inside[] = {round_pos(feet), round_pos(feet + Vec3{0, 0.85, 0}), head};
    const ItemDef* worst = nullptr;
    for (const Pos pos : inside)
      if (const ItemDef* def = server.world.def(pos);
          def && (!worst || def->damage_per_second > worst->damage_per_second))
        worst = def;
    if (worst && worst->damage_per_second > 0)
      set_hp(player, player.hp() - worst->damage_per_second, {.type = "node_damage", .node = worst->name});

    const ItemDef* const breathed = server.world.def(head);
    const int drowning = breathed ? breathed->drowning : 0;
    // Breath returns by 3 a round and goes down by 1. Health suffers only once it is 0, so a
    // breath of 10 lasts ten rounds.
    if (drowning <= 0 || !server.settings.get_bool("enable_damage", true))
      player.breath = std::min(player.properties().breath_max, player.breath + 3);
    else if (player.breath > 0)
      --player.breath;
    else
      set_hp(player, player.hp() - drowning, {.type = "drown", .node = breathed->name});
  }
}

void Server::Impl::land(Player& player, double height, Pos ground) {
  const double whole = std::floor(height + 1e-6);
  if (player.dead || whole <= 4) return;
  const std::string_view name = server.world.get_node(ground).name;
  // A fall of 7.3 counts as 7, and the 3 beyond the free 4 cost 3 health. With
  // `fall_damage_add_percent` at -50 that is 1.5, rounded to 2; at -100 it is nothing.
  const double harm = (whole - 4) * (100 + server.content.group(name, "fall_damage_add_percent")) / 100;
  const int damage = int(std::round(std::clamp(harm, 0.0, 1e9)));
  if (damage > 0) set_hp(player, player.hp() - damage, {.type = "fall", .node = std::string(name)});
}

}  // namespace engine
