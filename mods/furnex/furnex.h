#pragma once
#include "engine/engine.h"

namespace furnex {

void init(engine::Server& server);

/// How a door or a flap of a piece is turned when it is shut: pitch and yaw. None for everything else.
std::optional<engine::Vec3> shut_rotation(const engine::Object& part);

}  // namespace furnex
