/*
 * Turns spawn rules into world modifiers that place mobs, and places single mobs on request.
 * spawn() applies the operator's settings to a rule, records the kind's cap in spawning_mobs and
 * registers either a block modifier or a load modifier; both lead to attempt(). That runs its
 * filters, finds room for the body, adds the entity and may call add_herd(), which goes through
 * add_mob() and so through the cap again. The modifier and the facts callback share one Spawning
 * through a shared_ptr, which keeps it alive as long as they are.
 */
#include <algorithm>
#include <cmath>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

/// How many of a kind are around.
int count_mobs(const Server& server, double radius, Vec3 pos, std::string_view name) {
  const auto all = server.objects.entities(name);
  return int(std::ranges::count_if(all, [&](const ObjectRef& one) { return distance(one.pos(), pos) <= radius; }));
}

bool player_within(const Server& server, double radius, Vec3 pos) {
  return std::ranges::any_of(server.get_connected_players(),
                             [&](const Player* player) { return distance(player->pos(), pos) <= radius; });
}

// An unloaded position counts as solid, so no body is placed where the nodes are unknown.
bool is_solid(const World& world, Pos pos) { return !world.is_loaded(pos) || world.traits(pos).walkable; }

/// Where a body that is wider than the cell stands free of walls: there, or up to half a node aside.
std::optional<Vec3> free_place(const World& world, Vec3 pos, Box box) {
  // The box is moved so that its foot is at 0 and its height stays: -1 to 0.5 becomes 0 to 1.5.
  // attempt() makes up for the foot later.
  box.y2 -= box.y1;
  box.y1 = 0;
  for (const double x : {0.0, 0.5, -0.5})
    for (const double z : {0.0, 0.5, -0.5}) {
      const Box body = box.at(pos + Vec3{x, -0.5, z});
      // The tiny inset keeps a face that merely touches the next cell from counting. A body 1 wide
      // at x = 3 spans 2.5 to 3.5, and its inset ends both round to 3.
      const Pos low = round_pos(body.min() + Vec3{1e-6, 1e-6, 1e-6}),
                high = round_pos(body.max() - Vec3{1e-6, 1e-6, 1e-6});
      bool is_free = true;
      for (int cz = low.z; cz <= high.z; ++cz)
        for (int y = low.y; y <= high.y; ++y)
          for (int cx = low.x; cx <= high.x; ++cx) is_free &= !is_solid(world, {cx, y, cz});
      if (is_free) return pos + Vec3{x, 0, z};
    }
  return {};
}

/// A rule as it holds here, with the operator's own numbers for the kind.
struct Spawning {
  Server& server;
  const Critterkit& kit;
  std::string name;
  NameList nodes, neighbors;
  int min_light, max_light, min_height, max_height;
  double interval, chance;
  int active_object_count;
  // Empty means at any time, true by day, false by night.
  std::optional<bool> day_toggle;
  bool on_map_load;
  // Called for the first mob, not for its herd.
  Slot<void(Mob&, Vec3)> on_spawn;
  int herd;
  NameList herd_nodes;
  bool herd_level;
  int number = 0;  // of the kind's rules, from 1

  void attempt(Pos ground) const;
  bool is_time() const;
  bool is_allowed(Pos pos, MobType type) const;
  std::optional<Vec3> room(Pos pos, const Box& box) const;
  void add_herd(Vec3 pos) const;
  Table facts() const;
};

bool Spawning::is_time() const {
  // The clock runs to 24000 and day lies between 4500 and 19500, both excluded: a time of 0.1
  // gives 2400, which is night.
  const double now = server.time_of_day() * 24000;
  return !day_toggle || *day_toggle == (now > 4500 && now < 19500);
}

bool Spawning::is_allowed(Pos pos, MobType type) const {
  // Monsters need both settings to come on protected land, other types just spawn_protected. If
  // they have them, the protection hook isn't asked.
  const bool on_protected_land = kit.spawn_protected && (kit.spawn_monster_protected || type != MobType::monster);
  return on_protected_land || !server.hooks.is_protected(pos, "");
}

std::optional<Vec3> Spawning::room(Pos pos, const Box& box) const {
  if (kit.area_spawn) return can_spawn(server, pos, name);
  for (int y = 0; y <= int(box.y2 - box.y1); ++y)
    if (is_solid(server.world, up(pos, y))) return {};
  return free_place(server.world, pos, box);
}

/// The checks that cost least come first.
void Spawning::attempt(Pos ground) const {
  const Pos pos = up(ground);
  if (!is_time() || kit.at_limit() || pos.y < min_height || pos.y > max_height || !server.world.is_loaded(pos)) return;
  const int light = server.world.light_at(pos);
  if (light < min_light || light > max_light) return;
  // Mobs come in a ring around players: nobody may be within nospawn_range, yet somebody has to be
  // within counting_radius.
  if (player_within(server, kit.nospawn_range, pos) || !player_within(server, kit.counting_radius, ground)) return;
  const Mob* const kind = find_kind(server.content, name);
  if (!kind || !is_allowed(pos, kind->type)) return;
  if (kit.spawn_abm_check(ground, server.world.get_node(ground), name)) return;
  // find() is dereferenced without a test because spawn() stores the entry before it registers the
  // modifier that leads here; an entry must not be erased while its rules are active.
  if (count_mobs(server, kit.counting_radius, ground, name) >= kit.spawning_mobs.find(name)->second) return;
  const Box& box = kind->properties.collisionbox;
  std::optional<Vec3> place = room(pos, box);
  if (!place || server.world.nearest_node(ground, 16, "critterkit:mob_repellent", true)) return;

  // room() gives the centre height of the cell, and the box's foot is put there, half a node above
  // the floor. With a box from -1 and a place at y 10, the origin becomes 11.
  place->y -= box.y1;
  const ObjectRef added = server.objects.add_entity(*place, name);
  if (kit.log_spawn) server.log.action("[CRITTERKIT] Spawned " + name + " at " + pos_text(*place));
  if (!added) return;
  if (on_spawn) on_spawn(*added.entity<Mob>(), *place);
  if (herd > 0) add_herd(*place);
}

void Spawning::add_herd(Vec3 pos) const {
  const Mob& kind = *find_kind(server.content, name);
  const int fall = kind.fly ? 1 : 0;  // whales need room for that, too: else they lie on the ice beside their water
  Box body = kind.properties.collisionbox;
  body.y2 += fall;
  std::vector<Pos> places = server.world.nodes_under_air(pos - Vec3{4, 3, 4}, pos + Vec3{4, 3, 4}, herd_nodes);
  // A failed try uses up a turn as well, so the herd can be smaller than asked. With no places the
  // loop doesn't start, and pick() doesn't get an empty list.
  for (int left = std::min(herd, int(places.size())); left > 0; --left) {
    Pos& found = server.random.pick(places);
    const bool child = server.random.chance(4);
    const Pos place = up(found, 2);
    // found refers into the list, so without herd_level the entry itself climbs by 2: a node at y
    // 5 leads to a try at 7, and picking that entry again leads to one at 9.
    if (!herd_level) found = place;
    if (server.world.cell(place).id != kAir) continue;
    // For a kind that flies, the test starts one node lower with a body one node taller, and the
    // mob is then put back up.
    if (const auto free = free_place(server.world, down(place, fall), body))
      add_mob(server, *free + Vec3{0, double(fall), 0}, {.name = name, .child = child});
  }
}

Table Spawning::facts() const {
  const auto list = [](const NameList& names) {
    Table table;
    for (const std::string& one : names) table.push_back(one);
    return table;
  };
  Table table;
  const auto add = [&](const char* field, Value value) {
    // The first rule's keys start with "spawn.", the second's with "spawn2.", so several rules of
    // a kind don't overwrite each other.
    table.set("spawn" + (number > 1 ? std::to_string(number) : "") + '.' + field, std::move(value));
  };
  add("nodes", list(nodes));
  add("neighbors", list(neighbors));
  add("min_light", min_light);
  add("max_light", max_light);
  add("interval", interval);
  add("chance", chance);
  add("active_object_count", active_object_count);
  add("min_height", min_height);
  add("max_height", max_height);
  if (day_toggle) add("day_toggle", *day_toggle);
  if (on_map_load) add("on_map_load", true);
  if (herd > 0) {
    add("herd", herd);
    add("herd_nodes", list(herd_nodes));
  }
  return table;
}

/// `CHANCE,COUNT` from the settings, under the kind's name; what isn't a number changes nothing. False: it never comes.
bool read_setting(Server& server, Spawning& rule) {
  const auto text = server.settings.get(rule.name);
  if (!text) return true;
  std::vector<std::string> pieces = split(*text, ',', false);
  // A missing piece becomes empty and an extra one is dropped: 5000 alone sets the chance and
  // leaves the count as the rule gave it.
  pieces.resize(2);
  const auto read = [&](const std::string& piece) {
    std::optional<double> number = parse_number(piece);
    if (number && *number < 0) number.reset();
    if (!number && !piece.empty())
      server.log.warning("[critterkit] " + rule.name + ": " + write_literal(piece) + " is no number of 0 or more");
    return number;
  };
  const auto chance = read(pieces[0]), count = read(pieces[1]);
  if (!chance && !count) return true;
  if (chance) rule.chance = *chance;
  // Limited before the conversion, because a double outside the range of int has no defined
  // result.
  if (count) rule.active_object_count = int(std::min(*count, 1e6));
  if (rule.chance == 0) {
    server.log.warning("[critterkit] " + rule.name + " has spawning disabled");
    return false;
  }
  server.log.action("[critterkit] Chance setting for " + rule.name + " changed to " + number_text(rule.chance) +
                    " (total: " + std::to_string(rule.active_object_count) + ")");
  return true;
}

}  // namespace

void spawn(Server& server, const SpawnRule& given) {
  auto& kit = server.packages.get<Critterkit>();
  const Mob* const kind = find_kind(server.content, given.name);
  // A kind has to be registered before its rule, else the rule is dropped without a message.
  if (!kit.spawns || !kind || (kit.only_peaceful_mobs && kind->type == MobType::monster)) return;
  auto rule =
      std::make_shared<Spawning>(Spawning{.server = server,
                                          .kit = kit,
                                          .name = std::string(given.name),
                                          .nodes = given.nodes,
                                          .neighbors = given.neighbors,
                                          .min_light = given.min_light,
                                          .max_light = given.max_light,
                                          .min_height = given.min_height,
                                          .max_height = given.max_height,
                                          .interval = given.interval,
                                          .chance = given.chance,
                                          .active_object_count = given.active_object_count,
                                          .day_toggle = given.day_toggle,
                                          .on_map_load = given.on_map_load,
                                          .on_spawn = given.on_spawn,
                                          .herd = given.herd,
                                          .herd_nodes = given.herd_nodes.empty() ? given.nodes : given.herd_nodes,
                                          .herd_level = given.herd_level});
  // A disabled rule leaves before it enters the cap, so by itself it doesn't make its kind
  // available to add_mob() or the spawner node.
  if (!read_setting(server, *rule)) return;
  // Rules of one kind share this entry, and the one registered last decides the cap.
  kit.spawning_mobs[rule->name] = rule->active_object_count;
  rule->number = ++kind->kind->spawn_rules;
  server.content.about.push_back(
      [rule](std::string_view name) { return name == rule->name ? rule->facts() : Table(); });

  // Kept at 1 or more: a chance of 50 with a multiplier of 0.01 would give 0.5.
  const double chance = std::max(1.0, rule->chance * kit.chance_multiplier);
  if (!rule->on_map_load)
    return server.content.register_block_modifier({.label = rule->name + " spawning",
                                                   .nodenames = rule->nodes,
                                                   .neighbors = rule->neighbors,
                                                   .interval = rule->interval,
                                                   .chance = chance,
                                                   .catch_up = false,
                                                   .min_y = rule->min_height,
                                                   .max_y = rule->max_height,
                                                   .only_while = [rule] { return rule->is_time(); },
                                                   .action =
                                                       [rule](Pos pos, const Node&, int, int around) {
                                                         if (around < rule->kit.max_objects_per_block)
                                                           rule->attempt(pos);
                                                       }});
  server.content.register_load_modifier({.label = rule->name + " spawning",
                                         .name = ":" + rule->name + "_spawning",
                                         .nodenames = rule->nodes,
                                         .action = [rule, chance](Pos pos, const Node&, double) {
                                           const Server& on = rule->server;
                                           // The load modifier is registered without limits of
                                           // height, chance or neighbors, so they are tested here,
                                           // the node search last.
                                           if (pos.y >= rule->min_height && pos.y <= rule->max_height &&
                                               rule->server.random.chance(chance) &&
                                               on.world.nearest_node(pos, 1, rule->neighbors, true))
                                             rule->attempt(pos);
                                         }});
}

std::optional<Vec3> can_spawn(const Server& server, Vec3 pos, std::string_view name) {
  const Mob* const kind = find_kind(server.content, name);
  if (!kind) return {};
  const Box& box = kind->properties.collisionbox;
  const int wide = std::max(1, int(std::ceil(box.x2 - box.x1))), deep = std::max(1, int(std::ceil(box.z2 - box.z1)));
  const int high = std::max(1, int(std::ceil(box.y2 - box.y1)));
  const Pos first = round_pos(pos) - Pos{(wide - 1) / 2, 0, (deep - 1) / 2};
  for (int y = 0; y < high; ++y)
    for (int z = 0; z < deep; ++z)
      for (int x = 0; x < wide; ++x)
        if (is_solid(server.world, first + Pos{x, y, z})) return {};
  // An even width has no middle cell. With 2, the tested cells are the given one and the next, so
  // the result moves by 0.5 to stand between them; with 3 they reach one to each side and it
  // stays.
  return pos + Vec3{wide % 2 ? 0 : 0.5, 0, deep % 2 ? 0 : 0.5};
}

Mob* add_mob(Server& server, Vec3 pos, const AddOptions& options) {
  const auto& kit = server.packages.get<Critterkit>();
  const auto wanted = kit.spawning_mobs.find(options.name);
  if (wanted == kit.spawning_mobs.end() || kit.at_limit()) return nullptr;
  if (!player_within(server, kit.counting_radius, pos)) return nullptr;
  // ignore_count lifts the kind's cap alone; the overall limit and the need for a player nearby
  // stay.
  if (!options.ignore_count && count_mobs(server, kit.counting_radius, pos, options.name) >= wanted->second)
    return nullptr;
  const ObjectRef added = server.objects.add_entity(pos, options.name);
  Mob* const mob = added.entity<Mob>();
  if (!mob) return nullptr;
  effect(server, pos, {.amount = 15, .min_size = 1, .max_size = 2, .gravity = 15, .glow = 5});

  if (!options.texture.empty()) mob->base_texture = options.texture;
  // A child copies the base texture, so a texture from the options has to be set before this.
  if (options.child) mob->mommy_tex = mob->base_texture;
  mob->child = options.child;
  mob->update_looks();
  if (options.owner) {
    mob->tamed = true;
    mob->owner = *options.owner;
  }
  mob->update_saving();
  if (options.nametag) mob->update_tag(cut_text(remove_controls(*options.nametag), 64));
  return mob;
}

}  // namespace critterkit
