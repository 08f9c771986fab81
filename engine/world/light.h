#pragma once
#include "engine/world/map_block.h"

namespace engine {

class World;

// param1 of a light-carrying cell: the sun's part in the low four bits, the lamps' in the high four.
constexpr int sun_part(uint8_t param1) { return param1 & 15; }
constexpr int lamp_part(uint8_t param1) { return param1 >> 4; }

/// Makes light right around one cell that was just written.
void relight_cell(World& world, Pos pos, Cell before);
/// Makes light right in and around a box that was written in one go.
void relight_area(World& world, Pos min, Pos max);
/// A block has come in: light that changed at its edges while it was away.
void relight_borders(World& world, MapBlock& block);

}  // namespace engine
