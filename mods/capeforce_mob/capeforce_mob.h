/*
 * Declares the one call that adds this package's creatures to a server.
 */
#pragma once
#include "engine/engine.h"

/// Superheroes.
namespace capeforce_mob {
void init(engine::Server& server);
}
