#pragma once
#include "engine/engine.h"

namespace gunvale {

void init(engine::Server& server);

}  // namespace gunvale
