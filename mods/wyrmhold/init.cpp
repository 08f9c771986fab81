/*
 * Sets the package up by calling the register function of one part after another with the same
 * server, and logs that it has loaded once the last has returned.
 */
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

void init(Server& server) {
  register_registry(server);
  register_species(server);
  register_commands(server);
  register_forms(server);
  register_riding(server);
  register_targets(server);
  register_loyalty(server);
  register_nodes(server);
  register_materials(server);
  register_breath(server);
  register_eggs(server);
  register_steel(server);
  register_forges(server);
  register_dragonbinder(server);
  register_libri(server);
  register_nests(server);
  server.log.action("[MOD] Wyrmhold [2.0] loaded");
}

}  // namespace wyrmhold
