#include "dungeon_loot/dungeon_loot.h"
#include "farming/parts.h"

namespace farming {
namespace {

/// What `about` tells of fields and what grows on them.
engine::Table facts(const engine::Content& content, std::string_view name) {
  engine::Table told;
  const engine::ItemDef* const def = content.find(name);
  if (!def) return told;
  if (const auto* const soil = def->extensions.find<Soil>())
    told.set("soil", engine::Table{{"base", soil->base}, {"dry", soil->dry}, {"wet", soil->wet}});
  const auto* const growth = def->extensions.find<Growth>();
  if (!growth || growth->next_plant.empty()) return told;
  told.set("next_plant", growth->next_plant);
  told.set("minlight", growth->minlight);
  told.set("maxlight", growth->maxlight);
  engine::Table fertility;
  for (const std::string& group : growth->fertility.value_or(std::vector<std::string>())) fertility.push_back(group);
  if (!fertility.empty()) told.set("fertility", fertility);
  return told;
}

}  // namespace

void init(engine::Server& server) {
  auto& farming = server.packages.add<Farming>();
  farming.path = server.packages.path("farming");
  add_plants(server, farming);
  register_soils(server, farming);
  register_straw_and_grass(server, farming);
  add_hoes(server, farming);
  register_crops(server, farming);
  server.content.about.push_back([&content = server.content](std::string_view name) { return facts(content, name); });
  if (auto* loot = server.packages.find<dungeon_loot::DungeonLoot>())
    loot->register_({{.name = "farming:string", .chance = 0.5, .count = {{1, 8}}},
                     {.name = "farming:wheat", .chance = 0.5, .count = {{2, 5}}},
                     {.name = "farming:seed_cotton", .chance = 0.4, .count = {{1, 4}}, .types = "normal"}});
}

}  // namespace farming
