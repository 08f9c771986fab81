#include "critterkit/collection.h"
#include "skytrove/parts.h"
#include "skytrove/skytrove.h"

namespace skytrove {

void init(Server& server) {
  critterkit::CustomSpawn rules(server, "skytrove");
  register_animals(server);
  register_coldsteppe(server);
  register_paleodesert(server);
  register_paleojungle(server);
  rules.apply();
}

}  // namespace skytrove
