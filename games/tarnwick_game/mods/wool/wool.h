/*
 * Declares the entry point that registers the wool blocks.
 */
#pragma once
#include "engine/engine.h"

namespace wool {

void init(engine::Server& server);

}  // namespace wool
