/*
 * Declares the map package, whose slot sets a player's map flags.
 */
#pragma once
#include "engine/engine.h"

namespace map {

struct Map : engine::Package {
  engine::Slot<void(engine::Player&)> update_hud_flags;
};

void init(engine::Server& server);

}  // namespace map
