#pragma once
#include "engine/engine.h"

namespace soloquarry {

struct Soloquarry : engine::Package {
  std::vector<std::string> items;  // what may fall, filled when all packages have loaded
};

void init(engine::Server& server);

}  // namespace soloquarry
