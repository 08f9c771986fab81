/*
 * Sets up the mod: the Hamletry instance gets its server, log and storage first, and then the add
 * functions register everything that works with it. The order of the job calls decides the order
 * in which players see the jobs.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

void init(Server& server) {
  const int64_t began = server.clock->cpu_time();
  auto& hamletry = server.packages.add<Hamletry>();
  hamletry.server = &server;
  hamletry.log.log = &server.log;
  hamletry.log.action("loading init");
  hamletry.storage = std::make_unique<PackageStorage>(server.storage());
  add_groups(server);
  add_forms(hamletry);
  add_talking(hamletry);
  add_sites(hamletry);
  add_marker(hamletry);
  add_villagers(hamletry);
  add_sceptre(hamletry);
  add_empty_job(server);
  add_builder(server);
  add_follower(server);
  add_guard(server);
  add_herb_collector(server);
  add_farmer(server);
  add_woodcutter(server);
  add_torcher(server);
  add_snow_clearer(server);
  if (server.settings.get_bool("hamletry_enable_spawn", false)) add_spawning(hamletry);
  if (server.settings.get_bool("hamletry_enable_debug_tools", false)) add_neighbor_tool(server);
  // The processor time is in microseconds, so 2500 is logged as 0.0025 s.
  hamletry.log.action(fmt::format("loaded init in {:.4f} s", double(server.clock->cpu_time() - began) / 1e6));
}

}  // namespace hamletry
