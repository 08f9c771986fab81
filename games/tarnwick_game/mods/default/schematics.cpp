#include "default/parts.h"

namespace default_ {

void register_schematics(Server&) {}

}  // namespace default_
