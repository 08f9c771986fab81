/*
 * Decides what a blow does to a mob. on_punch first turns away blows that a rune shields, then
 * works out the harm from tool, timing, armor and immunities, and lets do_punch veto it. What
 * remains wears the tool, shows the hit and lowers health. A mob that survives may be knocked
 * back, run away or strike back, and alarm then draws in others nearby. Steps that can remove the
 * mob are followed by a check before it is used again.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

/// Whether a rune keeps the blow off.
bool is_shielded(const Mob& mob, const ObjectRef& hitter) {
  if (mob.protection == 0) return false;
  Server& server = *mob.server;
  const Player* const player = hitter.player();
  // The owner and hitters that are not players get through whatever the rune.
  if (!player || player->name() == mob.owner) return false;
  // The rune counts only where the mob now stands on ground protected against this player.
  if (!server.hooks.is_protected(round_pos(mob.object.pos()), player->name())) return false;
  server.chat_to(player->name(), Translator("critterkit")("Mob has been protected!"));
  return true;
}

double harm_of(const Mob& mob, const ToolCapabilities& tool, double time, std::string_view by) {
  // A blow after half the interval has a share of 0.5, so 4 points against an armor of 100 do 2.
  // The lower bound of 1e-6 prevents division by zero.
  const double share = std::clamp(time / std::max(tool.full_punch_interval, 1e-6), 0.0, 1.0);
  const Groups armor = mob.object.armor_groups();
  double harm = 0;
  for (const auto& [group, value] : tool.damage_groups) harm += value * share * armor[group] / 100;
  for (const Immunity& row : mob.immune_to) {
    // An immunity replaces the harm outright, without share or armor. A row for this very hitter
    // ends the search, so it wins over "all" whether it comes before or after it.
    if (row.name == "all" || row.name == by) harm = row.damage;
    if (row.name == by) break;
  }
  return harm;
}

void wear_out(const Mob& mob, Player& player, const ToolCapabilities& tool) {
  if (tool.punch_attack_uses == 0 || mob.kit->is_creative(*mob.server, player.name())) return;
  ItemStack stack = player.wielded_item();
  if (stack.empty()) return;
  // Comes to 120 for each second of the interval, capped at 65536.
  stack.add_wear(mob.server->content, int(std::clamp(tool.full_punch_interval / 75 * 9000, 0.0, 65536.0)));
  // The stack is a copy, so the wear counts only once it is put back.
  player.set_wielded_item(std::move(stack));
}

void show_hit(Mob& mob, double harm, const ItemDef* tool) {
  Server& server = *mob.server;
  const std::string sound = tool && tool->sound.use ? tool->sound.use->name : "critterkit_punch";
  server.play_sound(sound, {.object = mob.object, .max_hear_distance = 8}, true);
  const Box& box = mob.properties.collisionbox;
  if (!mob.kit->disable_blood && mob.blood_amount > 0) {
    const NameList textures(mob.blood_texture);
    if (!textures.empty())
      effect(server, mob.object.pos() + Vec3{0, (box.y2 - box.y1) / 2, 0},
             {.amount = mob.blood_amount * (harm > 10 ? 2 : 1),
              .texture = server.random.pick(textures),
              .min_size = 1,
              .max_size = 2,
              .radius = 1.75,
              .fall = true});
  }
  if (!mob.kit->hit_effect) return;
  mob.object.set_texture_modifier(mob.texture_mods + mob.properties.damage_texture_modifier);
  // The mob may be gone after 0.3 seconds, so it is looked up again through its reference.
  server.after(0.3, [ref = mob.object]() mutable {
    if (const Mob* const hit = ref.entity<Mob>()) ref.set_texture_modifier(hit->texture_mods);
  });
}

/// Those that stand by the one that was hit, and those that stand by whoever hit it.
void alarm(Mob& mob, const ObjectRef& hitter) {
  const std::string player = hitter.player_name();
  // Skips the search when nobody could answer the call.
  if (!mob.group_attack && mob.group_helper.empty() && (player.empty() || !mob.kit->loyal_kinds)) return;
  // The search is centred on the hitter but uses the view range of the mob that was hit.
  for (const ObjectRef& ref : mob.server->objects.objects_near(hitter.pos(), mob.view_range)) {
    Mob* const other = ref.entity<Mob>();
    if (!other || !(other->group_attack || other->owner_loyal)) continue;
    const bool is_his = !player.empty() && other->owner == player;
    const std::string name = other->name();
    // Helpers are of the same kind or the named helper kind, not yet attacking, and not owned by
    // the hitter.
    if (other->group_attack && other->state != State::attack && !is_his &&
        (name == mob.name() || name == mob.group_helper))
      other->do_attack(hitter);
    if (is_his && other->owner_loyal && other != &mob) other->do_attack(mob.object);
  }
}

}  // namespace

bool Mob::on_punch(const Punch& punch) {
  const ObjectRef hitter = punch.puncher;
  if (!(health > 0) || !hitter || is_shielded(*this, hitter)) return true;
  Player* const player = hitter.player();
  const ToolCapabilities& tool = punch.tool_capabilities;
  double time = punch.time_from_last_punch.value_or(tool.full_punch_interval);
  // A time of 0 counts as 0.2, which is a fifth of the harm at an interval of 1.
  if (time == 0) time = 0.2;
  const ItemDef* const item = player ? player->wielded_item().definition(server->content) : nullptr;
  const double harm = harm_of(*this, tool, time, player ? (item ? item->name : "") : hitter.entity_name());
  if (!do_punch(punch, harm)) return true;
  // Negative harm heals: -5 adds 5 to health. Nothing further follows, neither wear nor anger.
  if (harm <= -1) return health -= std::floor(harm), true;
  // A shot did not touch the wielded item, so that item takes no wear.
  if (player && !punch.shot) wear_out(*this, *player, tool);
  if (harm >= 1) {
    show_hit(*this, harm, item);
    // Without friendly_fire, an entity of the mob's own arrow kind shows a hit but takes no
    // health.
    if (friendly_fire || player || arrow.empty() || hitter.entity_name() != arrow) health -= std::floor(harm);
    if (check_for_death({CauseOfDeath::Type::punch, hitter, tool.damage_groups.contains("fire")})) return true;
  }
  if (!object) return true;

  // Only a fully charged blow pushes. The strength is the tool's knockback value if it has one,
  // otherwise 1 or the harm, depending on the kit.
  if (knock_back && time >= tool.full_punch_interval) {
    const auto given = tool.damage_groups.find("knockback");
    const double strength = given != tool.damage_groups.end() ? given->second : kit->disable_damage_kb ? 1 : harm;
    const Vec3 dir = punch.dir.value_or(Vec3{});
    // No lift while flying or already rising.
    const double lift = fly || object.velocity().y > 0 ? 0 : 2;
    object.set_velocity({dir.x * strength, lift, dir.z * strength});
    turn_to(double(server->random(-180, 180)) * std::numbers::pi / 180, 12);
    set_animation(animation.find("injured") && harm >= 1 ? "injured" : "walk");
    pause_timer = 0.25;
  }
  detour_timer_ = 0;
  // Running away does not end the method, so a mob that is not passive goes on to attack.
  if (runaway && order != "stand") run_away(hitter.pos());
  const bool is_owner = player && player->name() == owner;
  // The last test covers a mob that punches itself, as a ridden one does in harmful liquid: it
  // must not become its own target.
  if (passive || state == State::flop || child || is_owner || hitter == object) return true;
  state = State::undecided;
  do_attack(hitter);
  alarm(*this, hitter);
  return true;
}

}  // namespace critterkit
