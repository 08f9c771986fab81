/*
 * Takes a creature's health for what surrounds it and for falls, shows its condition in tag and
 * infotext, and ends it. do_env_damage and falling lower `health` first and then ask
 * check_for_death, which compares it with the value it last saw. On death the cause is stored
 * before the drops are made, as these depend on who killed it and whether the end was a hot one.
 */
#include <algorithm>
#include <cmath>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

constexpr Burst kBubbles{.amount = 5, .texture = "critterkit_bubble_particle.png", .radius = 1};
constexpr Burst kGasps{.amount = 3,
                       .texture = "critterkit_bubble_particle.png",
                       .min_size = 1,
                       .max_size = 1,
                       .radius = 1,
                       .gravity = 0.2};
constexpr Burst kFlames{.amount = 15,
                        .texture = "critterkit_fire_particle.png",
                        .min_size = 1,
                        .max_size = 5,
                        .radius = 1,
                        .gravity = 0.2,
                        .glow = 15,
                        .fall = false};
constexpr Burst kSmoke{.amount = 5};

/// What a node does to it each second by itself.
double harm_of(const Mob& self, ContentId id) {
  const Content& content = self.server->content;
  if (!self.node_damage || !content.traits(id).harmful) return 0;
  const int usual = content.node(id).damage_per_second;
  const auto immune = std::ranges::find(self.immune_to, content.name(id), &Immunity::name);
  // An entry for the node replaces the usual harm instead of lowering it: 4 a second with an entry
  // of 1 gives 1. Nodes whose usual harm is 0 stay at 0, entry or not.
  return usual == 0 || immune == self.immune_to.end() ? usual : immune->damage;
}

/// Whoever is in such a node has no air.
bool suffocates(const Content& content, ContentId id) {
  if (!content.traits(id).walkable) return false;
  const auto whole = [](const NodeBox& box) { return box.type == BoxType::unset || box.type == BoxType::regular; };
  const ItemDef& def = content.node(id);
  return whole(def.collision_box) && whole(def.node_box) && def.groups["disable_suffocation"] != 1;
}

std::string_view health_color(double share) {
  constexpr std::string_view kColors[] = {"#FF0000", "#FF7A00", "#FFB500", "#FFFF00", "#B4FF00", "#00FF00"};
  // Half of the health is 3 of 6 steps, which gives index 2. The 1e-9 keeps a rounding error just
  // above 3 from slipping into the next color, and the clamp holds dead or overhealed ones at the
  // ends.
  return kColors[size_t(std::clamp(std::ceil(share * 6 - 1e-9) - 1, 0.0, 5.0))];
}

int looting_level(const Mob& self) {
  Player* const player = self.cause_of_death.puncher.player();
  if (!player) return 0;
  const ItemStack tool = player->wielded_item();
  return int(std::clamp(parse_number(tool.meta().get("looting_level")).value_or(0), 0.0, 3.0));
}

void drop_one(const Mob& self, std::string_view name, int chance, int min, int max, int looting) {
  Server& server = *self.server;
  if (!server.content.find(name)) return;  // of a package that is switched off
  if (server.random(1, std::max(1, chance)) != 1) return;
  min = std::clamp(min, 0, 1000);
  const int count = int(server.random(min, std::clamp(max, min, 1000))) + looting;
  // A `min` of 0 marks a drop that needs a player as the killer.
  if (min == 0 && !self.cause_of_death.puncher.is_player()) return;
  ItemStack stack{name};
  if (self.cause_of_death.hot) {
    // The recipe is asked for a single piece and the count is set afterwards, so each raw piece
    // becomes one cooked one. What has no cooked form drops as it is.
    const CraftResult cooked = server.crafting.get_craft_result({CraftMethod::cooking, 1, {stack}});
    if (!cooked.item.empty()) stack = cooked.item;
  }
  stack.set_count(count);
  ObjectRef item = server.objects.add_item(self.object.pos(), stack);
  item.set_velocity({server.random() - 0.5, 4, server.random() - 0.5});
}

}  // namespace

// ---- What surrounds it

bool Mob::is_node_dangerous(ContentId node) const {
  return (water_damage > 0 && kit->water.has(node)) || (lava_damage > 0 && kit->lava.has(node)) ||
         (fire_damage > 0 && kit->fire.has(node)) || harm_of(*this, node) > 0;
}

ContentId Mob::node_around() const {
  if (standing_in != kAir) return standing_in;
  const Vec3 feet = object.pos() + Vec3{0, properties.collisionbox.y1, 0};
  const ContentId under_feet = server->world.cell(round_pos(feet)).id;
  return kit->lava.has(under_feet) ? under_feet : kAir;
}

bool Mob::do_env_damage() {
  if (!object) return false;
  update_tag();
  time_of_day = server->time_of_day();
  const ContentId in = node_around();
  // The world is not loaded here, so the creature is held still and the caller gets true, as for a
  // dead one.
  if (in == kIgnore) return object.set_velocity({}), true;

  const Vec3 pos = object.pos();
  // Checks for death after each harm, so the cause stored is that of the very blow that killed. A
  // negative harm heals.
  const auto hurt = [&](double harm, const Burst* burst, CauseOfDeath::Type type, bool hot = false) {
    health -= harm;
    if (burst) effect(*server, pos + Vec3{0, properties.collisionbox.y2, 0}, *burst);
    return check_for_death({.type = type, .hot = hot});
  };
  using Cause = CauseOfDeath::Type;
  const bool is_lava = kit->lava.has(in), is_fire = kit->fire.has(in);
  if (water_damage != 0 && kit->water.has(in) && hurt(water_damage, &kBubbles, Cause::environment)) return true;
  if (lava_damage != 0 && is_lava && hurt(lava_damage, &kFlames, Cause::environment, true)) return true;
  if (fire_damage != 0 && is_fire && hurt(fire_damage, &kFlames, Cause::environment, true)) return true;
  // Lava and fire have harm values of their own above, so the node's damage per second is left out
  // here, even where those values are 0.
  if (!is_lava && !is_fire)
    if (const double harm = harm_of(*this, in);
        harm != 0 && hurt(harm, harm > 0 ? &kSmoke : nullptr, Cause::environment))
      return true;
  if (air_damage != 0 && in == kAir && hurt(air_damage, &kGasps, Cause::environment)) return true;
  if (light_damage != 0) {
    const Pos cell = round_pos(pos);
    // A maximum of 16 is the sign that sunlight alone hurts; otherwise lamps count as well.
    const int level = light_damage_max == 16 ? server->world.sunlight_at(cell) : server->world.light_at(cell);
    if (level >= light_damage_min && level <= light_damage_max && hurt(light_damage, &kSmoke, Cause::light))
      return true;
  }
  if (suffocation != 0 && protection != 2 && suffocates(server->content, in)) {
    if (hurt(suffocation, nullptr, Cause::suffocation)) return true;
    object.set_velocity({0, jump_height, 0});  // it tries to get out
  }
  // Picks up what was taken from or added to `health` elsewhere since the last check.
  return check_for_death({});
}

bool Mob::falling() {
  const Vec3 v = object.velocity();
  if (fly) {
    if (v.y != 0 && state != State::flop && kind->fly_in.nodes.has(standing_in)) rise(v.y);
    return false;
  }
  if (disable_falling) return false;
  const Vec3 pos = object.pos();
  // `old_y` is where it last rested or swam, so this is the depth fallen since; without one it is
  // 0.
  const double height = old_y.value_or(pos.y) - pos.y;
  const bool lands = v.y == 0 && height > 5;
  // On its way up or down it comes into other nodes sooner than it looks around.
  if (lands) {
    same_looks_ = 4;
    look_around();
  } else if (v.y != 0)
    standing_in = node_within();

  double gravity = fall_speed;
  if (kit->liquid.has(standing_in)) {
    old_y = pos.y;  // whoever is in a liquid has fallen softly
    if (floats) {
      object.set_velocity({v.x, 0.6, v.z});
      gravity = -1.2 / (std::min<int>(server->content.traits(standing_in).viscosity, 7) + 1);
    }
  } else if (v.y == 0) {
    old_y = pos.y;
    if (lands && fall_damage) {
      const double more = server->content.node(standing_on).groups["fall_damage_add_percent"];
      // The first 5 nodes are free: a fall of 9 onto a node with 50 percent more costs floor(4 *
      // 1.5) = 6. Below -100 percent the maximum keeps the fall from healing.
      health -= std::floor(std::max(0.0, (height - 5) * (1 + more / 100)));
      effect(*server, pos, {.amount = 5, .min_size = 1, .max_size = 2});
      if (check_for_death({.type = CauseOfDeath::Type::fall})) return true;
    }
  }
  object.set_acceleration({0, gravity, 0});
  return false;
}

// ---- What is told of it

void Mob::update_tag(std::optional<std::string> new_name) {
  if (!object) return;
  if (new_name) nametag = std::move(*new_name);
  Told now{.health = health,
           .hp_max = double(properties.hp_max),
           .timer = horny || child ? hornytimer : 0,
           .tame = tame_countdown.value_or(-1),
           .breed = breed_countdown.value_or(-1),
           .protection = protection,
           .horny = horny,
           .child = child,
           .owner = owner,
           .nametag = nametag};
  // Ends here unless something in `Told` has changed. A changing value that is shown below but
  // missing from it would go stale.
  if (now == told_) return;
  told_ = std::move(now);
  // A living creature keeps at least 1, so that a health of 0.4 does not reach the object as less.
  if (health > 0) object.set_hp(std::max(1.0, health));

  if (!nametag.empty() || !properties.nametag.empty()) {
    properties.nametag = nametag;
    properties.nametag_color = health_color(health / std::max(1, properties.hp_max));
  }
  if (!kit->infotext) return;
  static const Translator t("critterkit");
  std::string text = t("Entity: @1", name()) + " | " + t("Type: @1", words(type)[size_t(type)]) + '\n' +
                     t("Health: @1", health) + " / " + number_text(properties.hp_max);
  if (!owner.empty()) text += '\n' + t("Owner: @1", owner);
  if (horny)
    text += '\n' + t("Loving: @1", hornytimer - 330);
  else if (child)
    text += '\n' + t("Growing: @1", hornytimer - 1200);
  else if (tame_countdown)
    text += '\n' + t("Taming: @1", *tame_countdown);
  else if (breed_countdown)
    text += '\n' + t("Breeding: @1", *breed_countdown);
  if (protection) text += '\n' + (protection == 2 ? t("Protection: Level 2") : t("Protection: Level 1"));
  properties.infotext = std::move(text);
}

// ---- Its end

void Mob::item_drop() {
  // The flag is set by the first run that gets this far, so a second one drops nothing. A child
  // returns before that and leaves it unset.
  if (!kit->drop_items || child || std::exchange(dropped_, true)) return;
  const int looting = looting_level(*this);
  if (own_drops) {
    for (const OwnDrop& drop : *own_drops) drop_one(*this, drop.name, drop.chance, drop.min, drop.max, looting);
  } else {
    for (const Drop& drop : drops) drop_one(*this, drop.name, drop.chance, drop.min, drop.max, looting);
  }
}

bool Mob::check_for_death(const CauseOfDeath& cause) {
  if (state == State::die) return true;
  if (health == old_health_ && health > 0) return false;
  const bool hurt = health < old_health_;
  old_health_ = health;
  if (health > 0) {
    if (hurt) mob_sound(sounds.damage);
    // Both are capped together, otherwise the cap would look like a fresh wound at the next check.
    old_health_ = health = std::min(health, double(properties.hp_max));
    update_tag();
    return false;
  }

  // item_drop reads this for looting, cooking and the drops that need a player, so it has to be
  // set first.
  cause_of_death = cause;
  item_drop();
  mob_sound(sounds.death);
  if (Player* const rider = driver.player()) detach(*rider);
  const Vec3 pos = object.pos();
  // A kind that handles its own end returns true and is removed at once, without the scene below.
  if (on_die(pos, cause.puncher.is_player() ? cause.puncher : ObjectRef())) return remove(), true;

  attack = following = {};
  v_start_ = false;
  timer = blinktimer_ = 0;
  passive = true;
  state = State::die;
  fly = false;
  const Animation* const scene = animation.find("die");
  if (!scene) {
    remove();
    effect(*server, pos, {.amount = 20});
    return true;
  }
  // Not saved, since the timer that removes the body would be gone after a restart.
  properties.pointable = properties.collide_with_objects = properties.static_save = false;
  if (animation.die_rotate) properties.spin = 5;
  set_velocity(0);
  set_animation("die", true);
  // 30 frames at a speed of 15 last 2 seconds; a speed of 0 or less counts as 15.
  const double length = std::max(0.0, scene->end - scene->start) / (scene->speed > 0 ? scene->speed : 15);
  server->after(length, [ref = object]() mutable { ref.remove(); });
  return true;
}

}  // namespace critterkit
