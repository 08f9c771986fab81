#pragma once
#include "engine/engine.h"

namespace furnex {

void init(engine::Server& server);

}  // namespace furnex
