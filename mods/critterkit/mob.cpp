/*
 * Prepares kinds of creatures and runs a creature's life from waking to removal. add_kind adjusts
 * the example that a kind is registered with; names in its fields become node sets and entity
 * definitions when the first of the kind wakes. on_activate repairs what was loaded and counts the
 * creature in the shared Critterkit, and on_deactivate takes it out again. on_step then lets
 * several timers decide what is due: senses and expiry, harm from the surroundings, and slower
 * choices such as breeding and walking. Hooks may remove the object on the way, so its existence
 * is checked again after several of them.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

/// Who lives this long never expires.
constexpr double kForEver = 20000;

Meant find_meant(const Content& content, const Names& names) {
  const NameList list(names);
  Meant meant{.players = list.contains("player"), .nodes = content.node_set(list)};
  for (const std::string& name : list)
    if (!is_group(name)) {
      if (const EntityDef* const def = content.find_entity(name)) meant.creatures.push_back(def);
    } else {
      for (const EntityDef& def : content.entities())
        if (content.matches(def.name, {name})) meant.creatures.push_back(&def);
    }
  // Sorted by address because Meant::has searches them by halving. A creature named both directly
  // and by a group is listed twice, which does no harm to that search.
  std::ranges::sort(meant.creatures);
  return meant;
}

void resolve_nodes(Critterkit& kit, const Content& content) {
  kit.water = content.node_set("group:water");
  kit.lava = content.node_set("group:lava");
  kit.fire = content.node_set("group:fire");
  kit.liquid = content.node_set("group:liquid");
  kit.trees = content.node_set("group:tree group:leaves");
  // Barriers go by a part of their name instead of a group, so default:fence_wood counts through
  // fence, and so does a node with wall anywhere in its name.
  for (size_t id = 0; id < content.id_count(); ++id)
    for (const std::string_view part : {"fence", "gate", "wall"})
      if (content.name(ContentId(id)).find(part) != std::string_view::npos) kit.fences.add(ContentId(id));
}

void resolve(Kind& kind, Critterkit& kit, const Mob& example, const Content& content) {
  // The sets are shared by all kinds, so the first kind to wake fills them and later ones find
  // them there.
  if (kit.liquid.empty() && kit.fences.empty()) resolve_nodes(kit, content);
  kind.fly_in = find_meant(content, example.fly_in);
  kind.stay_near = find_meant(content, example.stay_near.nodes);
  kind.runaway_from = find_meant(content, example.runaway_from);
  kind.attack_ignore = find_meant(content, example.attack_ignore);
  kind.specific_attack = find_meant(content, example.specific_attack);
  kind.resolved = true;
}

Box scaled(const Box& box, double width, double height) {
  return {box.x1 * width, box.y1 * height, box.z1 * width, box.x2 * width, box.y2 * height, box.z2 * width};
}

}  // namespace

bool Meant::has(const Object& object) const {
  return object.player ? players : std::ranges::binary_search(creatures, &object.def());
}

bool Meant::any_awake(const Objects& objects) const {
  return std::ranges::any_of(creatures, [&](const EntityDef* def) { return objects.any_of(*def); });
}

// ---- Kinds

Mob::Mob() {
  properties.physical = true;
  properties.visual = "mesh";
  properties.damage_texture_modifier = "^[colorize:#c9900070";
  set_box({-0.25, -0.25, -0.25, 0.25, 0.25, 0.25});
}
Mob::Mob(const Mob&) = default;
Mob::~Mob() = default;

void Mob::set_box(const Box& collision, std::optional<Box> selection) {
  properties.collisionbox = collision;
  properties.selectionbox = selection;
}

EntityDef& add_kind(Server& server, EntityDef& def) {
  auto& kit = server.packages.get<Critterkit>();
  Mob& mob = *def.is<Mob>();
  mob.kit = &kit;
  mob.kind = &kit.kinds[def.name];
  kit.spawning_mobs[def.name] = 1;
  kit.loyal_kinds |= mob.owner_loyal;
  if (mob.hears()) kit.listeners.insert(def.name);

  // Rounded down first and then kept at 1 or more: 10 at a difficulty of 1.5 gives 15, and 1 at
  // 0.5 gives 0 and so 1.
  mob.hp_max = std::clamp(std::floor(mob.hp_max * kit.difficulty), 1.0, 65535.0);
  mob.hp_min = std::max(1.0, mob.hp_min * kit.difficulty);
  mob.damage = std::max(0.0, mob.damage * kit.difficulty);
  if (mob.drawtype == "side") mob.rotate = 90;
  // An explicit 0 stays, as the optional then holds a value; is_cliff takes 0 as no fear at all.
  if (!mob.fear_height) mob.fear_height = mob.fly ? 0 : 2;
  if (!mob.dogshoot_count2_max) mob.dogshoot_count2_max = mob.dogshoot_count_max;

  ObjectProperties& is = mob.properties;
  is.hp_max = int(mob.hp_max);
  is.visual_size = mob.visual_size;
  is.mesh = mob.mesh;
  is.makes_footstep_sound = mob.makes_footstep_sound;
  is.stepheight = mob.stepheight;
  is.glow = mob.glow;
  if (Box& box = is.collisionbox; kit.height_fix && box.y2 - box.y1 < 1.01) box.y2 = box.y1 + 0.99;
  // What swims has no use for steps: it would leave a pond with flat shores for good.
  const NameList medium(mob.fly_in);
  // Each name in the list has to contain water, so one that also flies in air keeps its steps.
  if (mob.fly && std::ranges::all_of(medium, [&](const std::string& name) { return name.find("water") != name.npos; }))
    is.stepheight = 0;
  def.extensions.get<default_::BlastEntity>().on_blast = [](Entity& self, double harm) {
    return static_cast<Mob&>(self).on_blast(harm);
  };
  return def;
}

const Mob* find_kind(const Content& content, std::string_view name) {
  const EntityDef* const def = content.find_entity(name);
  return def ? def->is<Mob>() : nullptr;
}

// ---- Waking and going

void Mob::on_activate(const std::string& staticdata, double dtime_s) {
  if (!kind->resolved) resolve(*kind, *kit, *def->is<Mob>(), server->content);
  // Turned away before awake_ is set, so on_deactivate won't take off a count that was never
  // added.
  if (kit->at_limit() && !tamed) return object.remove();
  awake_ = true;
  ++kit->active;
  // Counted by the type of the kind's example, since a creature's own type may differ by the time
  // on_deactivate subtracts it.
  ++kit->awake[size_t(static_cast<const Mob&>(*def->example).type)];

  Random& random = server->random;
  // What was saved may be of any size.
  if (!(health > 0)) health = hp_min + double(random(0, int64_t(std::max(0.0, hp_max - hp_min))));
  health = std::min(health, double(properties.hp_max));
  hornytimer = std::clamp(hornytimer, 0.0, 1e6);
  food = std::clamp(food, 0, 1000);
  protection = std::clamp(protection, 0, 2);
  for (double* const size : {&base_scale_.x, &base_scale_.y}) *size = std::clamp(*size, 0.01, 10.0);
  if (base_texture.empty() && !textures.empty()) base_texture = NameList(random.pick(textures));
  update_looks();

  Groups armor_now = armor_groups;
  if (armor_now.empty()) armor_now = {{"fleshy", armor}, {"immortal", 1}};  // all harm goes through `health`
  object.set_armor_groups(std::move(armor_now));
  old_y = object.pos().y;
  old_health_ = health;
  turn_to(double(random(0, 360) - 180) / 180 * std::numbers::pi, 6);
  set_animation("stand");
  object.set_texture_modifier(texture_mods);
  if (!on_spawn_run) on_spawn_run = on_spawn();
  if (object) after_activate(staticdata, dtime_s);
  if (!object) return;
  update_saving();
  update_tag();
}

/// A monster that nobody has tamed is gone with its area, whatever it is about.
void Mob::update_saving() {
  if (state != State::die) properties.static_save = tamed || type != MobType::monster || !kit->remove_far_mobs;
}

// Dying creatures get false; tamed ones, npcs and those with kForEver or more to live get true
// wherever they are. Others need their place to be still awake and, where far mobs are removed, to
// be in a fight.
bool Mob::on_unload() {
  update_saving();
  const bool stays = tamed || type == MobType::npc || lifetimer >= kForEver;
  // Who leaves the land that is awake by himself would never expire there, and others take his place without end.
  const bool left_behind = server->world.is_active(round_pos(object.pos()));
  return state != State::die && (stays || (left_behind && (state == State::attack || !kit->remove_far_mobs)));
}

void Mob::on_deactivate(bool) {
  if (!std::exchange(awake_, false)) return;
  --kit->active;
  --kit->awake[size_t(static_cast<const Mob&>(*def->example).type)];
}

void Mob::remove() { object.remove(); }

bool Mob::expire(double dtime) {
  // Where far mobs are removed, on_unload decides, so no lifetime runs down here.
  if (kit->remove_far_mobs || type == MobType::npc || tamed || state == State::attack || lifetimer >= kForEver)
    return false;
  lifetimer -= dtime;
  if (lifetimer > 0) return false;
  const Vec3 pos = object.pos();
  // With a player within 15 nodes it gets 20 more seconds rather than vanish before somebody's
  // eyes.
  for (const Player* const player : server->get_connected_players())
    if (distance(player->pos(), pos) <= 15) return lifetimer = 20, false;
  effect(*server, pos, {.amount = 15, .min_size = 2, .max_size = 4, .gravity = 0});
  remove();
  return true;
}

// ---- Looks and sounds

void Mob::scale(double width, double height, bool for_good) {
  // Lasting changes are multiplied into base_scale_, and sizes are computed afresh from the
  // example, so repeated calls for a passing size don't pile up. A child's 0.5 makes a box top of
  // 0.9 into 0.45.
  if (for_good) {
    base_scale_.x *= width;
    base_scale_.y *= height;
    width = height = 1;
  }
  width *= base_scale_.x;
  height *= base_scale_.y;
  const ObjectProperties& usual = def->example->properties;
  properties.visual_size = {usual.visual_size.x * width, usual.visual_size.y * height, usual.visual_size.z * width};
  properties.collisionbox = scaled(usual.collisionbox, width, height);
  if (usual.selectionbox) properties.selectionbox = scaled(*usual.selectionbox, width, height);
}

void Mob::show_textures(std::vector<std::string> shown) { properties.textures = std::move(shown); }

void Mob::update_looks() {
  const double size = child ? 0.5 : 1;
  scale(size, size);
  properties.mesh = gotten && !gotten_mesh.empty() ? gotten_mesh : mesh;
  if (child && !child_texture.empty())
    show_textures(NameList(child_texture[0]));
  else if (gotten && !gotten_texture.empty())
    show_textures(NameList(gotten_texture[0]));
  else
    show_textures(base_texture);
}

void Mob::mob_sound(const Sound& sound) {
  if (sound.name.empty()) return;
  const double usual = sounds.distance > 0 ? sounds.distance : 10;
  server->play_sound(std::string(sound.name),
                     {.object = object,
                      .gain = sound.gain,
                      .pitch = sound.pitch + double(server->random(-10, 10)) * 0.005 + (child ? 0.3 : 0),
                      .max_hear_distance = sound.max_hear_distance > 0 ? sound.max_hear_distance : usual},
                     true);
}

default_::EntityBlastAnswer Mob::on_blast(double harm) {
  // The blast's harm goes through a punch by the creature itself; the answer then declines the
  // blast's own harm and push, which would come on top.
  object.punch({.puncher = object,
                .time_from_last_punch = 1,
                .tool_capabilities = {.full_punch_interval = 1, .damage_groups = {{"fleshy", harm}}}});
  return {.do_damage = false, .do_knockback = false};
}

// ---- Steps

void Mob::on_step(double dtime, const MoveResult& moved) {
  if (state == State::die) return;
  node_timer_ += dtime;
  if (node_timer_ > kit->node_timer_interval) {
    // do_jump relies on the nodes that look_around has just noted, so the order matters. A cliff
    // stops it unless it is paused, as when somebody has thrown it.
    look_around();
    at_cliff = is_at_cliff();
    if (*at_cliff && pause_timer <= 0) set_velocity(0);
    // expire gets the whole time since the last look, and after true the object is gone.
    if (expire(std::exchange(node_timer_, 0))) return;
    do_jump();
  }
  if (falling()) return;
  if (turn_steps_ > 0) go_on_turning();
  env_damage_timer_ += dtime;
  if (env_damage_timer_ > 1) {
    env_damage_timer_ = 0;
    update_saving();
    if (do_env_damage() || !object) return;
    replace();
    check_item_pickup();
  }
  if (pause_timer > 0) {
    pause_timer -= dtime;
    if (pause_timer <= 0 && (order == "stand" || state == State::stand)) {
      pause_timer = 0;
      set_velocity(0);
      set_animation("stand", true);
    }
    return;
  }
  if (!do_custom(dtime, moved) || !object) return;
  timer += dtime;
  if (timer > 100) timer = 1;
  detour_timer_ = std::max(0.0, detour_timer_ - dtime);
  // A fight is handled in each step, unless a detour is under way; other states wait for the main
  // timer below.
  if (state == State::attack && detour_timer_ == 0 && (do_states(dtime) || !object)) return;

  constexpr double kRounding = 1e-6;  // ten steps of 0.1 s are a second
  main_timer_ += dtime;
  if (main_timer_ + kRounding < kit->main_timer_interval) return;
  main_timer_ = 0;
  if (server->random.chance(100)) mob_sound(sounds.random);
  breed();
  // Called once per main interval, as it compares the way gone since its last call with what the
  // speed should have given; on a detour no new choice is made below.
  if (go_round(moved)) return;
  general_attack();
  follow_flop();
  if (state != State::attack && do_states(kit->main_timer_interval)) return;
  if (!object) return;
  do_runaway_from();
  do_stay_near();
}

}  // namespace critterkit
