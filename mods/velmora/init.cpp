/*
 * Sets up the package: `init` stores its state with the server, reads two time limits from the
 * settings and registers a node. It also adds a callback that gathers facts about a kind by name,
 * from its entity definition and from its spawn rule. Either source may be absent, and a name
 * found in neither gives an empty table.
 */
#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

Value list_of(const std::vector<std::string>& names) {
  Value list;
  // No names leave the value unset rather than an empty list.
  if (!names.empty()) write_field(list, names);
  return list;
}

/// What players want to know of a kind before they meet it.
void tell(Table& facts, const Mob& kind) {
  Table drops;
  for (const Drop& drop : kind.drops)
    drops.push_back(Table{{"name", drop.name}, {"chance", drop.chance}, {"min", drop.min}, {"max", drop.max}});
  facts.set("entity.max_health", kind.max_health);
  facts.set("entity.damage", kind.damage);
  facts.set("entity.follow", list_of(NameList(kind.follow)));
  // Unlike `entity.follow`, this key is missing altogether when there is nothing to drop.
  if (!drops.empty()) facts.set("entity.drops", std::move(drops));
}

/// And where it comes by itself.
void tell(Table& facts, const SpawnRule& rule) {
  const std::pair<const char*, double> numbers[] = {
      {"chance", rule.chance},         {"interval", rule.interval},   {"min_height", rule.min_height},
      {"max_height", rule.max_height}, {"min_time", rule.min_time},   {"max_time", rule.max_time},
      {"min_light", rule.min_light},   {"max_light", rule.max_light}, {"min_group", rule.min_group},
      {"max_group", rule.max_group},   {"spawn_cap", rule.spawn_cap}};
  for (const auto& [name, number] : numbers) facts.set("spawn." + std::string(name), number);
  facts.set("spawn.biomes", list_of(rule.biomes));
  facts.set("spawn.nodes", list_of(rule.nodes));
  facts.set("spawn.neighbors", list_of(rule.neighbors));
}

}  // namespace

void init(Server& server) {
  auto& velmora = server.packages.add<Velmora>();
  // The value already in the package serves as the default when the setting is absent.
  velmora.a_star_alloted_time = server.settings.get_number("velmora_a_star_alloted_time", velmora.a_star_alloted_time);
  velmora.theta_star_alloted_time =
      server.settings.get_number("velmora_theta_star_alloted_time", velmora.theta_star_alloted_time);
  server.content.register_node(
      "velmora:spawn_node",
      {.groups = "not_in_creative_inventory=1", .drawtype = DrawType::airlike, .walkable = false});
  // Both are captured by reference and must outlive the callback. Looking up the name at each call
  // also finds kinds and rules registered after `init`.
  server.content.about.push_back([&server, &velmora](std::string_view name) {
    Table facts;
    const EntityDef* const def = server.content.find_entity(name);
    if (const Mob* const kind = def ? def->is<Mob>() : nullptr) tell(facts, *kind);
    const auto rule = velmora.registered_mob_spawns.find(name);
    if (rule != velmora.registered_mob_spawns.end()) tell(facts, *rule->second);
    return facts;
  });
}

}  // namespace velmora
