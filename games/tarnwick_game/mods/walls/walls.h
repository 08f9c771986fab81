/*
 * Offers a slot through which other packages can register a wall from its name, textures, material
 * and sounds.
 */
#pragma once
#include "engine/engine.h"

namespace walls {

struct Walls : engine::Package {
  engine::Slot<void(const std::string& wall_name, const std::string& wall_desc,
                    const std::vector<engine::Tile>& wall_texture_table, const std::string& wall_mat,
                    const engine::NodeSounds& wall_sounds)>
      register_;
};

void init(engine::Server& server);

}  // namespace walls
