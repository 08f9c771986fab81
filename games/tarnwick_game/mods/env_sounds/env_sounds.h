/*
 * Declares the start of the sounds of nearby water and lava.
 */
#pragma once
#include "engine/engine.h"

namespace env_sounds {

void init(engine::Server& server);

}  // namespace env_sounds
