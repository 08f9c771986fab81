/*
 * Sets up the farming package on a server: the `Farming` object is added first, since the steps
 * after it are all handed it, and loot is offered only if the dungeon package is there.
 */
#include "dungeon_loot/dungeon_loot.h"
#include "farming/parts.h"

namespace farming {

void init(engine::Server& server) {
  auto& farming = server.packages.add<Farming>();
  farming.path = server.packages.path("farming");
  add_plants(server, farming);
  register_soils(server, farming);
  register_straw_and_grass(server, farming);
  add_hoes(server, farming);
  register_crops(server, farming);
  if (auto* loot = server.packages.find<dungeon_loot::DungeonLoot>())
    loot->register_({{.name = "farming:string", .chance = 0.5, .count = {{1, 8}}},
                     {.name = "farming:wheat", .chance = 0.5, .count = {{2, 5}}},
                     {.name = "farming:seed_cotton", .chance = 0.4, .count = {{1, 4}}, .types = "normal"}});
}

}  // namespace farming
