/*
 * Declares the entry point that registers the keys with a server.
 */
#pragma once
#include "engine/engine.h"

namespace keys {

void init(engine::Server& server);

}  // namespace keys
