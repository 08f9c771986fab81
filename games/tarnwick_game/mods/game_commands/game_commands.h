/*
 * Declares the entry point that registers the killme command.
 */
#pragma once
#include "engine/engine.h"

namespace game_commands {

void init(engine::Server& server);

}  // namespace game_commands
