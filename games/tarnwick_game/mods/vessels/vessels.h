/*
 * Declares the call that registers the vessels mod's content.
 */
#pragma once
#include "engine/engine.h"

namespace vessels {

void init(engine::Server& server);

}  // namespace vessels
