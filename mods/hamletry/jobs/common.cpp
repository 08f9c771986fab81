/*
 * Shared helpers for jobs: one turns a target node into a spot to stand on beside it, one turns
 * idle villagers, one registers a job without work.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

// Without a clear neighbour that has ground below it, the target itself comes back, so callers
// need no empty case.
Pos destination_beside(Villager& self, Pos target) {
  const Ground ground(self.hamletry());
  if (const auto beside = ground.find_adjacent_clear(target))
    if (const auto place = ground.find_ground_below(*beside)) return *place;
  self.server->print("failure: no adjacent walkable found");
  return target;
}

void wander(Villager& self, std::string_view direction_timer) {
  if (self.timer_exceeded(direction_timer, 50)) self.change_direction_randomly();
}

void add_empty_job(Server& server) {
  register_job(
      server, "hamletry:job_empty",
      {.description = "empty (hamletry)", .inventory_image = "default_paper.png", .jobfunc = [](Villager&) {}});
  server.hooks.register_craft(shaped("hamletry:job_empty", "default:paper default:obsidian"));
}

}  // namespace hamletry
