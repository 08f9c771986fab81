/*
 * Declares the package's entry point, which works on the given server.
 */
#pragma once
#include "engine/engine.h"

namespace skytrove {

void init(engine::Server& server);

}  // namespace skytrove
