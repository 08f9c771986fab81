#pragma once
#include "engine/engine.h"

namespace gunvale {

void init(engine::Server& server);

/// What the items of firearms carry. Each gun is another one after each shot and in each step of loading.
struct GunState {
  std::string gun;     // the item that it is again afterwards
  bool loads = false;  // rounds are on their way in
};
/// Whether that is a shot, a throw or a ray on its way.
bool is_shot(const engine::Object& object);

}  // namespace gunvale
