/*
 * Declares the entry point that adds butterflies to a server.
 */
#pragma once
#include "engine/engine.h"

namespace butterflies {

void init(engine::Server& server);

}  // namespace butterflies
