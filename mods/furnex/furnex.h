#pragma once
#include "engine/engine.h"

namespace furnex {

void init(engine::Server& server);

/// How a door or a flap of a piece is turned when it is shut: pitch and yaw. None for everything else.
std::optional<engine::Vec3> shut_rotation(const engine::Object& part);
/// Whether that belongs to a clock which goes.
bool goes(const engine::Object& wheel);

}  // namespace furnex
