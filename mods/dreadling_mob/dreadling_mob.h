#pragma once
#include "engine/engine.h"

/// Three who hunt players.
namespace dreadling_mob {
void init(engine::Server& server);
}
