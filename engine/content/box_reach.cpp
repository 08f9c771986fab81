#include <algorithm>
#include <cmath>

#include "engine/content/content.h"

namespace engine {
namespace {

double farthest(const Box& b) { return std::max({-b.x1, -b.y1, -b.z1, b.x2, b.y2, b.z2}); }

double farthest(const NodeBox& boxes) {
  double far = 0.5;
  const auto see = [&](const std::vector<Box>& list) {
    for (const Box& box : list) far = std::max(far, farthest(box));
  };
  if (boxes.type == BoxType::wallmounted)
    far = std::max({far, farthest(boxes.wall_top), farthest(boxes.wall_bottom), farthest(boxes.wall_side)});
  if (boxes.type == BoxType::fixed || boxes.type == BoxType::connected) see(boxes.fixed);
  if (boxes.type == BoxType::connected)
    for (const auto* side : {&boxes.connect_front, &boxes.connect_left, &boxes.connect_back, &boxes.connect_right})
      see(*side);
  return far;
}

uint8_t reach(const ItemDef& def, const NodeBox& own) {
  const bool inherits = own.type == BoxType::unset && def.drawtype == DrawType::nodebox;
  return uint8_t(std::clamp(std::ceil(farthest(inherits ? def.node_box : own) - 0.5), 0.0, 3.0));
}

}  // namespace

void set_box_reach(NodeTraits& traits, const ItemDef& def) {
  traits.collision_reach = def.walkable ? reach(def, def.collision_box) : 0;
  traits.selection_reach = reach(def, def.selection_box);
}

}  // namespace engine
