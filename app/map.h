#pragma once
#include "app/console.h"

namespace console {

/// The surface around a player, seen from above, with a legend.
std::string map_sketch(Server& server, Player& player, int radius);

}  // namespace console
