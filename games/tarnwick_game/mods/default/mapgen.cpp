#include "default/parts.h"

namespace default_ {

void register_mapgen(Server& server) { server.content.register_alias("mapgen_stone", "default:stone"); }

}  // namespace default_
