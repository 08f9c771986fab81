#pragma once
#include "engine/engine.h"

namespace weather {

struct Clouds {
  double density = 0, thickness = 0, speed_x = 0, speed_z = 0;
};
struct Lighting {
  double shadow_intensity = 0, bloom_intensity = 0.05, volumetric_light = 0.2;
};
/// What isn't given leaves that side of the player's sky as it is.
struct Sky {
  std::optional<Clouds> clouds{};
  std::optional<Lighting> lighting{};
};

struct Weather : engine::Package {
  engine::Slot<Sky(engine::Player&)> get;
};

void init(engine::Server& server);

}  // namespace weather
