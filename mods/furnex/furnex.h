#pragma once
#include "engine/engine.h"

namespace furnex {

void init(engine::Server& server);

/// How a door or a flap of a piece is turned when it is shut: pitch and yaw. None for everything else.
std::optional<engine::Vec3> shut_rotation(const engine::Object& part);
/// Whether a clock goes, by what moves in it. None for everything else.
std::optional<bool> clock_goes(const engine::Object& wheel);
/// Whether that is a part of a piece: a drawer, a door, a wheel, or what covers a wall.
bool is_part(const engine::Object& object);

bool sits(const engine::Player& player);
/// As another click on the seat does, which is hard to see for whoever sits on it.
void get_up(engine::Player& player);

}  // namespace furnex
