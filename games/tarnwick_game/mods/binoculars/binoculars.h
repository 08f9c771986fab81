/*
 * Declares the binoculars package and its slot for updating a player.
 */
#pragma once
#include "engine/engine.h"

namespace binoculars {

struct Binoculars : engine::Package {
  engine::Slot<void(engine::Player&)> update_player_property;
};

void init(engine::Server& server);

}  // namespace binoculars
