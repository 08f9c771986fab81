#pragma once
#include "engine/engine.h"

namespace fire {

struct Fire : engine::Package {
  engine::Slot<void(engine::Player&)> update_player_sound;  // empty while the setting `flame_sound` is off
  engine::Slot<void()> update_sounds_around;                // does nothing any more
};

void init(engine::Server& server);

}  // namespace fire
