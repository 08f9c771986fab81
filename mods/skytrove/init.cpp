#include "skytrove/parts.h"
#include "skytrove/skytrove.h"

namespace skytrove {

void init(Server& server) {
  register_coldsteppe(server);
  register_paleodesert(server);
  register_paleojungle(server);
}

}  // namespace skytrove
