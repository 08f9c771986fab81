/*
 * Works out how many cells beyond its own a node's collision and selection boxes extend, and
 * stores that in the node's traits. The boxes that apply are picked first, then each is turned
 * into whole cells to the side, up and down, and the results are merged.
 */
#include <algorithm>
#include <cmath>

#include "engine/content/content.h"

namespace engine {
namespace {

// An edge at 0.5 gives 0, one at 0.75 gives 1 and one at 1.5 still 1; edges short of the cell's
// border clamp to 0.
uint8_t cells(double edge) { return uint8_t(std::clamp(std::ceil(edge - 0.5), 0.0, double(kBoxReach))); }

BoxReach reach(const Box& b) { return {cells(std::max({-b.x1, -b.z1, b.x2, b.z2})), cells(b.y2), cells(-b.y1)}; }

/// Whether fixed boxes may come to lie on their side.
bool can_tip(ParamType2 type) {
  return type == ParamType2::facedir || type == ParamType2::colorfacedir || type == ParamType2::wallmounted ||
         type == ParamType2::colorwallmounted;
}

BoxReach reach(const ItemDef& def, const NodeBox& own) {
  const bool inherits = own.type == BoxType::unset && def.drawtype == DrawType::nodebox;
  const NodeBox& boxes = inherits ? def.node_box : own;
  BoxReach far;
  const auto see = [&](const std::vector<Box>& list) {
    for (const Box& box : list) far.widen(reach(box));
  };
  if (boxes.type == BoxType::wallmounted) see({boxes.wall_top, boxes.wall_bottom, boxes.wall_side});
  if (boxes.type == BoxType::fixed || boxes.type == BoxType::connected) see(boxes.fixed);
  if (boxes.type == BoxType::connected)
    for (const auto* side : {&boxes.connect_front, &boxes.connect_left, &boxes.connect_back, &boxes.connect_right})
      see(*side);
  if (boxes.type == BoxType::fixed && can_tip(def.paramtype2)) {
    // A tipped box can swing its longest extent into another direction, so the greatest one is
    // taken for all three.
    const uint8_t farthest = std::max({far.side, far.up, far.down});
    far = {farthest, farthest, farthest};
  }
  return far;
}

}  // namespace

void set_box_reach(NodeTraits& traits, const ItemDef& def) {
  if (def.walkable) traits.collision_reach = reach(def, def.collision_box);
  traits.selection_reach = reach(def, def.selection_box);
}

}  // namespace engine
