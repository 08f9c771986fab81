// Where animals live, how they appear there, and the herds of new land.
#include <algorithm>
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

// ---- Biomes by what lives there

void register_biome_groups(Server& server) {
  const BiomeGroup groups[] = {
      {.name = "temperate", .turf_kw = "grass", .min_heat = 45, .max_heat = 70, .max_humidity = 50},
      {.name = "urban", .turf_kw = "grass"},
      {.name = "grassland", .turf_kw = "grass", .min_heat = 45, .max_heat = 90, .max_humidity = 80},
      {.name = "boreal", .turf_kw = "litter", .min_heat = 10, .max_heat = 55, .max_humidity = 80},
      {.name = "ocean", .name_kw = "ocean", .max_height = 0},
      {.name = "swamp",
       .min_heat = 55,
       .max_heat = 90,
       .min_humidity = 55,
       .max_humidity = 90,
       .min_height = -20,
       .max_height = 10},
      {.name = "tropical", .turf_kw = "litter", .min_heat = 70, .max_heat = 90, .min_humidity = 65, .max_humidity = 90},
      {.name = "cave", .name_kw = "under", .max_height = 5},
      {.name = "common", .min_heat = 25, .max_heat = 75, .min_humidity = 20, .max_humidity = 80, .min_height = 1},
  };
  auto& faunel = server.packages.get<Faunel>();
  for (const BiomeGroup& group : groups) faunel.registered_biome_groups.emplace(std::string(group.name), group);

  server.on_packages_loaded([&server, &faunel] {
    for (const BiomeDef& biome : server.content.biomes())
      for (auto& [name, group] : faunel.registered_biome_groups) {
        const double heat = biome.heat_point.value_or(0), humidity = biome.humidity_point.value_or(50);
        if (biome.node_top && biome.name.find(group.name_kw) != std::string::npos &&
            biome.node_top->find(group.turf_kw) != std::string::npos && heat >= group.min_heat &&
            heat <= group.max_heat && humidity >= group.min_humidity && humidity <= group.max_humidity &&
            (!group.min_height || (biome.y_min && *biome.y_min >= *group.min_height)) &&
            (!group.max_height || (biome.y_max && *biome.y_max <= *group.max_height)))
          group.biomes.push_back(biome.name);
      }
  });
}

namespace {

struct Rule {
  std::string_view name, chance;  // the setting that says how rare
  int min_group = 1, max_group = 1, cap = 5;
  Names biome_groups{};
  std::string_view nodes = "group:soil", neighbors = "air";
  double interval = 30;
  int min_height = 0, max_height = 1024, min_light = 1;
};
constexpr Rule kRules[] = {
    {"faunel:chicken", "common", 3, 5, 3, "grassland tropical"},
    {"faunel:cow", "common", 3, 4, 3, "grassland", "group:soil", "air group:grass group:flora"},
    {"faunel:pig", "common", 2, 3, 3, "temperate boreal"},
    {"faunel:reindeer", "common", 6, 8, 3, "boreal"},
    {"faunel:sheep", "common", 3, 6, 3, "grassland", "group:soil", "air group:grass group:flora"},
    {"faunel:turkey", "common", 3, 4, 3, "boreal"},
};
struct Chance {
  std::string_view kind, setting;
  double usual;
};
constexpr Chance kChances[] = {{"common", "faunel_common_chance", 60000}};

double chance_of(const Settings& settings, std::string_view kind) {
  const Chance& chance = *std::ranges::find(kChances, kind, &Chance::kind);
  return std::max(1.0, settings.get_number(std::string(chance.setting), chance.usual));
}

/// One animal, with whatever goes with its coming.
void add_wild(Server& server, const std::string& name, Vec3 pos) {
  const ObjectRef object = server.objects.add_entity(pos, name);
  const auto& all = server.packages.get<velmora::Velmora>().registered_on_spawns;
  const auto callbacks = all.find(name);
  if (callbacks == all.end()) return;
  for (const auto& call : callbacks->second)
    if (velmora::Mob* const mob = object.entity<velmora::Mob>()) call(*mob, pos);
}

/// A marker of new land becomes a herd that suits the place.
void bring_herd(Server& server, Pos pos, int objects) {
  server.world.remove_node(pos);
  const auto biome = server.mapgen.biome_at(pos);
  if (objects > 4 || !biome) return;
  const std::string here = server.mapgen.biome_name(biome->id);
  std::vector<std::pair<std::string, const velmora::SpawnRule*>> fitting;
  for (const auto& [name, rule] : server.packages.get<velmora::Velmora>().registered_mob_spawns)
    if (name.starts_with("faunel:") && rule->biomes.contains(here)) fitting.emplace_back(name, rule.get());
  if (fitting.empty()) return;
  Random& random = server.random;
  const auto& [name, rule] = fitting[size_t(random(0, int64_t(fitting.size()) - 1))];
  const int count = int(random(rule->min_group, std::max(rule->min_group, rule->max_group)));
  if (count == 1) return add_wild(server, name, pos);
  const int64_t spread = count / 2;
  for (int i = 0; i < count; ++i) {
    Vec3 at = pos + Vec3{double(random(-spread, spread)), 0, double(random(-spread, spread))};
    at = velmora::get_ground_level(server.world, at, 3);
    if (!velmora::is_pos_moveable(server, at, 0.5, 0.5)) at = pos;
    add_wild(server, name, at);
  }
}

}  // namespace

void register_spawning(Server& server) {
  for (const Rule& row : kRules)
    velmora::register_abm_spawn(server, row.name,
                                {.chance = chance_of(server.settings, row.chance),
                                 .interval = row.interval,
                                 .min_height = row.min_height,
                                 .max_height = row.max_height,
                                 .min_light = row.min_light,
                                 .min_group = row.min_group,
                                 .max_group = row.max_group,
                                 .nodes = row.nodes,
                                 .neighbors = row.neighbors,
                                 .spawn_cap = row.cap});
  server.on_packages_loaded([&server] {
    const auto& groups = server.packages.get<Faunel>().registered_biome_groups;
    const auto& rules = server.packages.get<velmora::Velmora>().registered_mob_spawns;
    for (const Rule& row : kRules)
      for (const std::string& group : NameList(row.biome_groups))
        for (const std::string& biome : groups.at(group).biomes)
          rules.at(std::string(row.name))->biomes.push_back(biome);
  });

  server.content.register_node("faunel:spawner", {.description = "???",
                                                  .groups = "oddly_breakable_by_hand=1 not_in_creative_inventory=1",
                                                  .drawtype = DrawType::airlike,
                                                  .paramtype = ParamType::light,
                                                  .sunlight_propagates = true,
                                                  .walkable = false,
                                                  .pointable = false});
  server.content.register_decoration({.name = "faunel:world_gen_spawning",
                                      .place_on = "group:stone group:sand group:soil",
                                      .sidelen = 1,
                                      .fill_ratio = 0.0001,
                                      .decoration = "faunel:spawner"});
  server.content.register_block_modifier(
      {.label = "[faunel] World Gen Spawning",
       .nodenames = "faunel:spawner",
       .interval = 10,
       .chance = 16,
       .action = [&server](Pos pos, const Node&, int objects, int) { bring_herd(server, pos, objects); }});
}

}  // namespace faunel
