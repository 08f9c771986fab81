/*
 * Declares the one call that registers this mod's figures with a server.
 */
#pragma once
#include "engine/engine.h"

/// Anime figures.
namespace ninvar_mob {
void init(engine::Server& server);
}
