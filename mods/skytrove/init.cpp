/*
 * Starts the mod: clears biomes, decorations and ores where the settings ask for it, then
 * registers animals and lands, and applies the spawn rules last. Clearing after the lands were
 * registered would wipe out their own entries too.
 */
#include "critterkit/collection.h"
#include "skytrove/parts.h"
#include "skytrove/skytrove.h"

namespace skytrove {

void init(Server& server) {
  const auto wanted = [&server](const char* key) { return server.settings.get_bool(key, false); };
  if (wanted("skytrove.clear_biomes")) server.content.clear_biomes();
  if (wanted("skytrove.clear_decos")) server.content.clear_decorations();
  if (wanted("skytrove.clear_ores")) server.content.clear_ores();

  critterkit::CustomSpawn rules(server, "skytrove");
  register_animals(server);
  register_coldsteppe(server);
  register_paleodesert(server);
  register_giantforests(server);
  register_paleojungle(server);
  register_dyes(server);
  register_doors(server);
  rules.apply();
  server.print("[MOD] Critterkit Animals loaded");
}

}  // namespace skytrove
