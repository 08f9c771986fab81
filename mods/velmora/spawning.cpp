/*
 * Spawns creatures in the world by rules tied to node types. register_abm_spawn stores a rule and
 * registers a block modifier whose action calls attempt with the matched position; attempt runs
 * its checks in turn and gives up at the first that fails. Creatures that pass are added through
 * add_wild, which also calls the callbacks given to register_on_spawn. register_mob_spawn only
 * translates a simpler description into such a rule.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

/// Creatures of one kind that come by one rule.
struct Spawning {
  Server& server;
  std::string name;
  // This is the same rule that register_abm_spawn returns, so later changes to its light, time,
  // group or biome values hold from the next attempt on.
  std::shared_ptr<const SpawnRule> rule;

  void attempt(Pos pos, int objects_around) const;
  bool is_time() const;
  bool is_biome(Pos pos) const;
  bool is_wanted(Pos pos) const;
  bool has_room(Pos pos) const;
  // Needs the entity to be registered; attempt makes sure of that before anything reaches this.
  const Box& box() const { return server.content.find_entity(name)->example->properties.collisionbox; }
};

void Spawning::attempt(Pos pos, int objects_around) const {
  const Settings& settings = server.settings;
  if (!settings.get_bool("critterkit_spawn", true) || !server.content.find_entity(name)) return;
  // The position handed in is the matched node itself, so the creature goes into the cell above
  // unless the rule wants it inside the node.
  if (!rule->spawn_in_nodes) pos = up(pos);
  // Protected areas are closed if either the rule or the setting says so: the rule can tighten the
  // setting but not loosen it.
  const bool keeps_out = rule->block_protected_spawn || !settings.get_bool("velmora_protected_spawn", true);
  if (keeps_out && server.hooks.is_protected(pos, "")) return;
  if (!is_time()) return;
  const int light = server.world.light_at(pos);
  if (light < rule->min_light || light > rule->max_light) return;
  if (objects_around >= settings.get_number("velmora_mapblock_limit", 12)) return;
  if (!is_biome(pos) || !is_wanted(pos) || !has_room(pos)) return;

  Random& random = server.random;
  const int group = int(random(rule->min_group, std::max(rule->min_group, rule->max_group)));
  // Members scatter by the half width rounded up: an x2 of 0.4 gives offsets from -1 to 1, an x2
  // of 1.5 from -2 to 2.
  const int spread = int(std::ceil(box().x2));
  int added = 0;
  for (int i = 0; i < group; ++i) {
    Pos at = pos;
    if (group > 1) {
      at = pos + Pos{int(random(-spread, spread)), 0, int(random(-spread, spread))};
      at = get_ground_level(server.world, at, 3);
      // The ground search may return a cell that doesn't fit; the original position has already
      // passed has_room, so it serves instead.
      if (!has_room(at)) at = pos;
    }
    added += bool(add_wild(server, name, at));
  }
  if (added > 0)
    server.log.action("[Velmora] [ABM Spawning] Spawned " + std::to_string(added) + ' ' + name + " at " +
                      pos_text(pos));
}

bool Spawning::is_time() const {
  const double now = server.time_of_day() * 24000, from = rule->min_time, to = rule->max_time;
  if (from == to) return true;
  // A span that starts later than it ends runs over midnight: from 19000 to 5000, 22000 and 3000
  // are in and 12000 is out. Equal bounds mean all day.
  return from < to ? now >= from && now <= to : now >= from || now <= to;
}

bool Spawning::is_biome(Pos pos) const {
  if (rule->biomes.empty()) return true;
  const std::optional<BiomeAt> biome = server.mapgen.biome_at(pos);
  // A rule that names biomes rejects a place whose biome can't be told; a rule without any never
  // asks.
  if (!biome) return false;
  const std::string here = server.mapgen.biome_name(biome->id);
  return std::ranges::any_of(rule->biomes, [&](const std::string& entry) { return entry.starts_with(here); });
}

/// A player is about, but not too near, and there aren't enough of them yet.
bool Spawning::is_wanted(Pos pos) const {
  const Settings& settings = server.settings;
  const double radius = 16 * std::max(1.0, settings.get_number("active_block_range"));
  // The near limit is held to half the radius, so there is a band left to spawn in: an
  // active_block_range of 2 gives a radius of 32 and a near limit of 16, even with the setting at
  // 32.
  const double nearest = std::min(settings.get_number("velmora_min_abm_dist", 32), radius / 2);
  const double most = std::min<double>(rule->spawn_cap, settings.get_number("velmora_abr_limit", 24));
  // Who never despawns lives on wherever it flies, asleep or awake: they count far around, or more would come for ever.
  const Mob* const kind = server.content.find_entity(name)->is<Mob>();
  const bool lives_on = kind && kind->despawn_after <= 0;
  const double counted = lives_on ? 4 * radius : radius;
  int kin = 0;
  bool player_about = false, player_near = false;
  const Vec3 reach{counted, counted, counted};
  // The visit covers a cube around the position, and the distance test cuts it to a sphere.
  // Players count within the plain radius only, even where kin are counted four times as far.
  server.objects.visit(pos - reach, pos + reach, [&](Object& object) {
    const double away = distance(object.pos, pos);
    if (object.removed || away > counted) return;
    player_about |= object.player && away <= radius;
    player_near |= object.player && away < nearest;
    kin += object.entity && object.def().name == name;
  });
  if (!player_about || player_near || kin > most) return false;
  // Sleeping kin are counted last, and only for creatures that never despawn, once the loaded ones
  // have left room.
  return !lives_on || kin + server.objects.count_asleep(name, pos, counted) <= most;
}

bool Spawning::has_room(Pos pos) const {
  const Box& body = box();
  // Rounding up keeps neighbouring samples at most one node apart, so no cell between them is
  // missed: an x2 of 1.5 gives two sides and samples 0.75 apart. The minimum of 1 also prevents a
  // division by zero for flat or thin boxes.
  const int sides = std::max(1, int(std::ceil(body.x2))), levels = std::max(1, int(std::ceil(body.y2)));
  for (int y = 0; y <= levels; ++y)
    for (int z = -sides; z <= sides; ++z)
      for (int x = -sides; x <= sides; ++x)
        if (is_walkable(server.world, pos + Vec3{body.x2 * x / sides, body.y2 * y / levels, body.x2 * z / sides}))
          return false;
  return true;
}

}  // namespace

ObjectRef add_wild(Server& server, const std::string& name, Vec3 pos) {
  const ObjectRef creature = server.objects.add_entity(pos, name);
  const auto& all = server.packages.get<Velmora>().registered_on_spawns;
  if (const auto callbacks = all.find(name); callbacks != all.end())
    for (const auto& call : callbacks->second)
      if (Mob* const mob = creature ? creature.entity<Mob>() : nullptr) call(*mob, pos);
  return creature;
}

SpawnRule& register_abm_spawn(Server& server, std::string_view name, SpawnRule given) {
  const auto rule = std::make_shared<SpawnRule>(std::move(given));
  // A second rule for the same name replaces this entry, but a modifier registered earlier keeps
  // the rule it was given.
  server.packages.get<Velmora>().registered_mob_spawns.insert_or_assign(std::string(name), rule);
  server.content.register_block_modifier({
      .label = std::string(name) + " spawning",
      .nodenames = rule->nodes,
      .neighbors = rule->neighbors,
      .interval = rule->interval,
      .chance = rule->chance,
      .catch_up = false,
      .min_y = rule->min_height,
      .max_y = rule->max_height,
      .action = [spawning = Spawning{server, std::string(name), rule}](Pos pos, const Node&, int,
                                                                       int around) { spawning.attempt(pos, around); },
  });
  return *rule;
}

SpawnRule& register_mob_spawn(Server& server, std::string_view name, const MobSpawn& spawn) {
  return register_abm_spawn(server, name,
                            {.chance = spawn.chance,
                             .min_height = spawn.min_height,
                             .max_height = spawn.max_height,
                             .min_time = spawn.min_time,
                             .max_time = spawn.max_time,
                             .min_light = spawn.min_light,
                             .max_light = spawn.max_light,
                             .min_group = spawn.min_group,
                             .max_group = spawn.max_group,
                             .biomes = spawn.biomes,
                             .nodes = spawn.nodes,
                             .spawn_on_load = spawn.spawn_on_gen});
}

void register_on_spawn(Server& server, std::string_view name, Slot<void(Mob&, Vec3)> func) {
  // Callbacks for one name add up and run in the order they were registered.
  server.packages.get<Velmora>().registered_on_spawns[std::string(name)].push_back(std::move(func));
}

}  // namespace velmora
