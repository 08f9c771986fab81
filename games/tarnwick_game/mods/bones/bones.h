#pragma once
#include "engine/engine.h"

namespace bones {

struct Bones : engine::Package {
  std::vector<std::string> player_inventory_lists{"main", "craft"};  // what a death empties
};

void init(engine::Server& server);

}  // namespace bones
