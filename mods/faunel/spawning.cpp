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

  // Waits for the end of loading, when the biomes of other packages can be seen as well. Until
  // then the groups hold only their limits, so whatever reads their biome lists has to run after
  // this callback.
  server.on_packages_loaded([&server, &faunel] {
    for (const BiomeDef& biome : server.content.biomes())
      for (auto& [name, group] : faunel.registered_biome_groups) {
        // A biome that gives no heat counts as 0 and so fails the groups that ask for 10 or more;
        // one without humidity counts as 50, which is just within the limit of temperate.
        const double heat = biome.heat_point.value_or(0), humidity = biome.humidity_point.value_or(50);
        // Groups may overlap: heat 50, humidity 40 and grass on top fit both temperate and
        // grassland. The biome's whole height range has to fit, so a y_min of -1 fails the common
        // group, which asks for 1, and so does a y_min left out. A biome without a top node enters
        // no group.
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
  Names biome_groups{};  // none: everywhere
  std::string_view nodes = "group:soil", neighbors = "air";
  double interval = 30;
  int min_height = 0, max_height = 1024, min_light = 1;
};
constexpr std::string_view kMeadow = "air group:grass group:flora";
// Rows fill the fields of Rule by position, and columns left off at the end take the defaults: the
// cow gets an interval of 30, heights 0 to 1024 and a min_light of 1. Rows without biome groups
// add no biomes to their rule in register_spawning.
constexpr Rule kRules[] = {
    {"faunel:grizzly_bear", "predator", 1, 1, 5, "boreal", "group:sand", "air", 30, -1},
    {"faunel:chicken", "common", 3, 5, 3, "grassland tropical"},
    {"faunel:cat", "common", 1, 2, 5, "", "group:soil", "group:wood"},
    {"faunel:cow", "common", 3, 4, 3, "grassland", "group:soil", kMeadow},
    {"faunel:fox", "predator", 1, 2, 5, "boreal"},
    {"faunel:horse", "common", 3, 4, 3, "grassland", "group:soil", kMeadow},
    {"faunel:rat", "pest", 1, 3, 5, "", "group:crop", "air", 60, -1},
    {"faunel:owl", "predator", 1, 1, 1, "", "group:leaves", "air", 60, 3},
    {"faunel:opossum", "predator", 1, 2, 5, "boreal", "group:soil group:leaves", "air", 60, -1},
    {"faunel:pig", "common", 2, 3, 3, "temperate boreal"},
    {"faunel:reindeer", "common", 6, 8, 3, "boreal"},
    {"faunel:sheep", "common", 3, 6, 3, "grassland", "group:soil", kMeadow},
    {"faunel:turkey", "common", 3, 4, 3, "boreal"},
    {"faunel:wolf", "predator", 2, 3, 5, "boreal"},
    {"faunel:bat", "ambient", 3, 5, 6, "", "group:stone", "air", 30, -31000, 1, 0},
    {"faunel:song_bird", "ambient", 6, 12, 6, "", "group:leaves faunel:nest_song_bird", "group:leaves", 60, 1, 1024, 0},
    {"faunel:frog", "frog", 1, 2, 5, "", "group:soil", "group:water", 60, -1, 8, 0},
    {"faunel:tropical_fish", "ambient", 6, 12, 5, "", "group:water", "group:coral", 30, -128, 1},
};
struct Chance {
  std::string_view kind, setting;
  double usual, factor = 1;
};
// Each kind used in kRules needs a row, since chance_of uses the result of its search unchecked.
// The frog shares the setting of the ambient animals and scales it: the usual 9000 becomes 6750.
constexpr Chance kChances[] = {{"common", "faunel_common_chance", 60000},
                               {"ambient", "faunel_ambient_chance", 9000},
                               {"frog", "faunel_ambient_chance", 9000, 0.75},
                               {"pest", "faunel_pest_chance", 3000},
                               {"predator", "faunel_predator_chance", 45000}};

double chance_of(const Settings& settings, std::string_view kind) {
  const Chance& chance = *std::ranges::find(kChances, kind, &Chance::kind);
  // The lower limit keeps a setting of 0 or less from giving a chance below 1.
  return std::max(1.0, settings.get_number(chance.setting, chance.usual) * chance.factor);
}

/// A marker of new land becomes a herd that suits the place.
void bring_herd(Server& server, Pos pos, int objects) {
  // Goes first, so the marker is used up even when one of the checks below turns the herd away;
  // otherwise the block modifier would come back to it again and again.
  server.world.remove_node(pos);
  const auto biome = server.mapgen.biome_at(pos);
  if (objects > 4 || !biome) return;
  const std::string here = server.mapgen.biome_name(biome->id);
  std::vector<std::pair<std::string, const velmora::SpawnRule*>> fitting;
  for (const auto& [name, rule] : server.packages.get<velmora::Velmora>().registered_mob_spawns)
    if (name.starts_with("faunel:") && rule->biomes.contains(here)) fitting.emplace_back(name, rule.get());
  if (fitting.empty()) return;
  Random& random = server.random;
  const auto& [name, rule] = random.pick(fitting);
  // The inner max keeps the range valid when max_group is below min_group; the herd then has
  // min_group animals.
  const int count = int(random(rule->min_group, std::max(rule->min_group, rule->max_group)));
  if (count == 1) return void(velmora::add_wild(server, name, pos));
  // Whole division: a herd of 3 spreads 1 node each way, one of 8 spreads 4.
  const int64_t spread = count / 2;
  for (int i = 0; i < count; ++i) {
    Vec3 at = pos + Vec3{double(random(-spread, spread)), 0, double(random(-spread, spread))};
    at = velmora::get_ground_level(server.world, at, 3);
    // Where the ground found has no room, the animal appears at the marker's own position, so
    // several can start on the same spot.
    if (!velmora::is_pos_moveable(server, at, 0.5, 0.5)) at = pos;
    velmora::add_wild(server, name, at);
  }
}

/// One for a flock: the others find it.
void build_nest(Server& server, Pos pos) {
  constexpr std::string_view kNest = "faunel:nest_song_bird";
  World& world = server.world;
  const Vec3 reach{16, 16, 16};
  // One nest within 16 nodes along each axis is enough, so the later birds of a flock add none.
  if (!world.nodes_under_air(pos - reach, pos + reach, kNest).empty()) return;
  // If the bird appeared in a free cell, the nest goes right there. Otherwise the search covers
  // leaves up to 3 nodes to the side, 3 below and 7 above, and the nest goes on top of the first
  // one found; with no leaves there is no nest.
  if (world.cell(pos).id == kAir) return void(world.set_node(pos, kNest));
  const auto leaves = world.nodes_under_air(pos - Vec3{3, 3, 3}, pos + Vec3{3, 7, 3}, "group:leaves");
  if (!leaves.empty()) world.set_node(up(leaves[0]), kNest);
}

/// Dart frogs in the rainforest, and so on; none where no frogs live.
void suit_biome(Server& server, velmora::Mob& frog, Pos pos) {
  const auto biome = server.mapgen.biome_at(pos);
  const std::string here = biome ? server.mapgen.biome_name(biome->id) : "";
  const auto& groups = server.packages.get<Faunel>().registered_biome_groups;
  const auto in = [&](std::string_view group) {
    return std::ranges::count(groups.find(group)->second.biomes, here) > 0;
  };
  // The order decides where groups overlap: a biome in both temperate and grassland gives 1, not
  // 2. A biome in none of the four gives 0, and the frog is taken away.
  const int species = in("tropical") ? 3 : in("temperate") || in("boreal") ? 1 : in("grassland") ? 2 : 0;
  if (species == 0) return frog.object.remove();
  frog.set_mesh(species);
}

}  // namespace

// Rules are registered at once, but their biomes can be added only after loading, since
// register_biome_groups fills its groups in a callback of the same kind. That callback has to run
// before the one here, or the lists copied are still empty.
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
                                 .spawn_in_nodes = row.nodes == "group:crop",
                                 .spawn_cap = row.cap});
  server.on_packages_loaded([&server] {
    const auto& groups = server.packages.get<Faunel>().registered_biome_groups;
    const auto& rules = server.packages.get<velmora::Velmora>().registered_mob_spawns;
    // A row such as the pig's, with temperate and boreal, gets the biomes of both. The at calls
    // throw on a misspelt group or an animal without a rule.
    for (const Rule& row : kRules)
      for (const std::string& group : NameList(row.biome_groups))
        for (const std::string& biome : groups.at(group).biomes)
          rules.at(std::string(row.name))->biomes.push_back(biome);
  });

  velmora::register_on_spawn(server, "faunel:song_bird",
                             [&server](velmora::Mob&, Vec3 pos) { build_nest(server, round_pos(pos)); });
  velmora::register_on_spawn(server, "faunel:frog",
                             [&server](velmora::Mob& frog, Vec3 pos) { suit_biome(server, frog, round_pos(pos)); });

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
  // A marker is tried every 10 seconds with a chance of 1 in 16, so in loaded land it lasts about
  // 160 seconds on average. The herds of an area thus appear spread over time and not all at once.
  server.content.register_block_modifier(
      {.label = "[faunel] World Gen Spawning",
       .nodenames = "faunel:spawner",
       .interval = 10,
       .chance = 16,
       .action = [&server](Pos pos, const Node&, int objects, int) { bring_herd(server, pos, objects); }});
}

}  // namespace faunel
