#pragma once
#include "stairs/stairs.h"

namespace stairs {

/// What a node of an older world is called now.
struct ReplaceName {
  std::string name;
};

void register_materials(engine::Server& server, Stairs& stairs);

}  // namespace stairs
