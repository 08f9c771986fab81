#pragma once
#include "engine/engine.h"

namespace spawn {

struct Spawn : engine::Package {
  std::vector<std::function<bool(engine::Player&, bool is_new)>> registered_on_spawn;
  /// The first that answers true has placed the player.
  engine::Slot<void(std::function<bool(engine::Player&, bool is_new)>)> register_on_spawn;
  engine::Slot<std::optional<engine::Vec3>()> get_default_pos;
  engine::Slot<void(const std::string& biome)> add_suitable_biome;
};

void init(engine::Server& server);

}  // namespace spawn
