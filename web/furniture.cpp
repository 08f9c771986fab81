// Nodes whose looks are a mesh, built of boxes: their own ones tell how large they are, their names what they are.
#include <algorithm>

#include "web/kinds.h"

namespace web {
namespace {

bool has_any(std::string_view text, std::initializer_list<std::string_view> words) {
  return std::any_of(words.begin(), words.end(), [&](std::string_view word) { return text.find(word) != text.npos; });
}

Vec3 size_of(const Box& b) { return {b.x2 - b.x1, b.y2 - b.y1, b.z2 - b.z1}; }

/// Instead of a block down to the floor: a board on four legs.
void on_legs(const Box& b, double board, double leg, std::vector<Part>& out) {
  const double under = b.y2 - board;
  out.push_back({{b.x1, under, b.z1, b.x2, b.y2, b.z2}});
  for (const double x : {b.x1, b.x2 - leg})
    for (const double z : {b.z1, b.z2 - leg}) out.push_back({{x, b.y1, z, x + leg, under, z + leg}, 1});
}

}  // namespace

std::vector<Part> parts_of(const ItemDef& def) {
  const std::string name = def.name + " " + def.mesh;
  const NodeBox* boxes = nullptr;
  for (const NodeBox* const each : {&def.node_box, &def.selection_box, &def.collision_box})
    if (!boxes && each->type == BoxType::fixed && !each->fixed.empty()) boxes = each;
  if (!boxes) return {};

  std::vector<Part> parts;
  if (has_any(name, {"fencegate_closed"})) {
    for (const double x : {-0.5, 0.375}) parts.push_back({{x, -0.5, -0.0625, x + 0.125, 0.5, 0.0625}});
    for (const double y : {-0.25, 0.1875}) parts.push_back({{-0.375, y, -0.04, 0.375, y + 0.1875, 0.04}});
    parts.push_back({{-0.0625, -0.0625, -0.04, 0.0625, 0.1875, 0.04}});
    return parts;
  }
  if (has_any(name, {"fencegate_open"})) {
    for (const double x : {-0.5, 0.375}) {
      parts.push_back({{x, -0.5, -0.0625, x + 0.125, 0.5, 0.0625}});
      for (const double y : {-0.25, 0.1875}) parts.push_back({{x + 0.02, y, -0.4375, x + 0.1, y + 0.1875, -0.0625}});
    }
    return parts;
  }
  if (has_any(name, {"chest_open"})) {
    parts.push_back({{-0.5, -0.5, -0.5, 0.5, 0.1875, 0.5}, 5});
    parts.push_back({{-0.5, 0.1875, 0.4375, 0.5, 0.875, 0.5}, 0});  // the lid, up against the back
    return parts;
  }
  for (const Box& box : boxes->fixed) {
    const Vec3 size = size_of(box);
    const bool stands = box.y1 < -0.45 && size.y > 0.3 && size.x > 0.3 && size.z > 0.3;
    if (stands && has_any(name, {"table", "desk"}) && !has_any(name, {"bedside", "lamp"})) on_legs(box, 0.1, 0.1, parts);
    else if (stands && has_any(name, {"chair", "stool", "bench"}) && !has_any(name, {"armchair"})) on_legs(box, 0.1, 0.08, parts);
    else parts.push_back({box});
  }
  return parts;
}

}  // namespace web
