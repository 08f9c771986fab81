#pragma once
#include "default/default.h"

namespace fireflies {

/// An insect is two nodes, a visible and a hidden one, that turn into each other by the light.
struct InsectDef {
  std::string name, hidden_name;
  std::string description, hidden_description;
  std::string texture;  // of the item; the tile is TEXTURE_animated
  double cycle = 1;     // of the animation
  int light_source = 0;
  bool hidden_buildable_to = false;
  engine::Slot<bool(int light)> visible_at;
};
void register_insect(engine::Server& server, const InsectDef& def);

/// Insects that the terrain brings get their first timer when their chunk is made. `heights`: decoration → how far the
/// insect stands above the reported ground.
void wake_generated(engine::Server& server, std::vector<std::pair<std::string, int>> heights);

void init(engine::Server& server);

}  // namespace fireflies
