#pragma once
#include "app/console.h"

namespace console {

/// What is around a player, drawn from above with a legend: the land, or under a roof the rooms and caves that lead
/// here. Scripts get `radius` nodes each way (14). For people it fills the window; a wider radius makes the signs stand
/// for more land.
std::string map_sketch(Console& console, std::optional<int> radius);

}  // namespace console
