/*
 * Holds the list of dye colours, which init fills.
 */
#pragma once
#include "engine/engine.h"

namespace dye {

struct Color {
  std::string name, description;
};
struct Dye : engine::Package {
  std::vector<Color> dyes;
};

void init(engine::Server& server);

}  // namespace dye
