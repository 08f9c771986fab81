/*
 * Works out the boxes with which a node collides, is pointed at or is drawn where it stands.
 * `node_boxes` settles the plain collision cases first, then climbing rails, then picks the boxes
 * for the use and turns, mounts or connects them by param2 and the cells beside. Boxes are turned
 * about the cell's centre and moved to their place last. `reach_around` gathers from the blocks
 * how far boxes stand out of their cells.
 */
#include "engine/world/boxes.h"

#include "engine/world/world.h"

namespace engine {
namespace {

constexpr Box kCell{};
constexpr Pos kDown{0, -1, 0};

bool is_facedir(ParamType2 type) { return type == ParamType2::facedir || type == ParamType2::colorfacedir; }
bool is_fourdir(ParamType2 type) { return type == ParamType2::fourdir || type == ParamType2::color4dir; }
bool is_wallmounted(ParamType2 type) { return type == ParamType2::wallmounted || type == ParamType2::colorwallmounted; }

/// Where a node's carrier stands; below all but wallmounted ones.
Pos carrier_of(const ItemDef& def, int param2) {
  return is_wallmounted(def.paramtype2) ? wallmounted_dir(param2) : kDown;
}

/// The facedir by which fixed boxes are turned. Wallmounted nodes stand on a floor, hang upside down from a ceiling,
/// and keep upright on a wall with their back to it.
int turn_of(const ItemDef& def, int param2) {
  if (is_facedir(def.paramtype2)) return param2 & 31;
  // Higher bits can hold a colour and are cut off: a color4dir of 30 is 7 · 4 + 2 and turns by 2.
  if (is_fourdir(def.paramtype2)) return param2 & 3;
  if (!is_wallmounted(def.paramtype2)) return 0;
  const Pos carrier = wallmounted_dir(param2);
  return carrier.y > 0 ? 20 : carrier.y < 0 ? 0 : dir_facedir(carrier);
}

/// The box for the wall at −x, about the vertical axis to the wall at `carrier`.
Box on_wall(const Box& b, Pos carrier) {
  if (carrier.x < 0) return b;
  // Negating swaps the ends, so the new x1 is −x2. A box with x from −0.5 to −0.25 and z from
  // −0.125 to 0.375 gets x from 0.25 to 0.5 and z from −0.375 to 0.125.
  if (carrier.x > 0) return {-b.x2, b.y1, -b.z2, -b.x1, b.y2, -b.z1};
  if (carrier.z < 0) return {-b.z2, b.y1, b.x1, -b.z1, b.y2, b.x2};
  // Whatever is left is taken for +z, so callers must not pass a carrier above or below.
  return {b.z1, b.y1, -b.x2, b.z2, b.y2, -b.x1};
}

/// A sixteenth thick, across the whole face.
Box plate_at(Pos carrier) {
  constexpr double kInner = 0.5 - 1.0 / 16;
  // The default box fills the cell, so it's enough to move one face: a plate on the floor has y
  // from −0.5 to −0.4375.
  Box box;
  if (carrier.x < 0) box.x2 = -kInner;
  if (carrier.x > 0) box.x1 = kInner;
  if (carrier.y < 0) box.y2 = -kInner;
  if (carrier.y > 0) box.y1 = kInner;
  if (carrier.z < 0) box.z2 = -kInner;
  if (carrier.z > 0) box.z1 = kInner;
  return box;
}

/// Whether a node lets itself be joined on the side that faces `to`.
bool can_join(const ItemDef& def, int param2, Pos to) {
  if (!def.connect_sides) return true;
  static constexpr std::pair<std::string_view, Pos> kSides[] = {{"top", {0, 1, 0}},    {"bottom", {0, -1, 0}},
                                                                {"front", {0, 0, -1}}, {"left", {-1, 0, 0}},
                                                                {"back", {0, 0, 1}},   {"right", {1, 0, 0}}};
  const int turn = turn_of(def, param2);
  // Sides are named as on an unturned node, so each is turned along until one faces `to`. With
  // facedir 1 the front looks to −x, and a node that allows only left and right can't be joined
  // from there.
  for (const auto& [side, dir] : kSides)
    if (turn_facedir(dir, turn) == to) return def.connect_sides->contains(side);
  return false;
}

void add_connected(const World& world, Pos pos, const ItemDef& def, const NodeBox& boxes, std::vector<Box>& out) {
  for (const Box& box : boxes.fixed) out.push_back(box.at(pos));
  const std::pair<Pos, const std::vector<Box>*> sides[] = {{{0, 0, -1}, &boxes.connect_front},
                                                           {{-1, 0, 0}, &boxes.connect_left},
                                                           {{0, 0, 1}, &boxes.connect_back},
                                                           {{1, 0, 0}, &boxes.connect_right}};
  const NodeSet& joined = world.content.node_set(def.connects_to);
  for (const auto& [dir, list] : sides) {
    if (list->empty()) continue;
    const Cell beside = world.cell(pos + dir);
    // Both nodes have a say. `-dir` leads from the neighbour back to this node, and the
    // neighbour's own param2 turns its sides.
    if (!joined.has(beside.id) || !can_join(world.content.node(beside.id), beside.param2, -dir)) continue;
    for (const Box& box : *list) out.push_back(box.at(pos));
  }
}

/// Which boxes hold for a use; none when the draw type decides.
const NodeBox* boxes_for(const ItemDef& def, BoxUse use) {
  if (use == BoxUse::looks) return def.node_box.type != BoxType::unset ? &def.node_box : nullptr;
  const NodeBox& own = use == BoxUse::collision ? def.collision_box : def.selection_box;
  if (own.type != BoxType::unset) return &own;
  // With another draw type, a node box counts for looks only.
  if (def.drawtype == DrawType::nodebox && def.node_box.type != BoxType::unset) return &def.node_box;
  return nullptr;
}

bool is_plate(DrawType type) {
  return type == DrawType::torchlike || type == DrawType::signlike || type == DrawType::raillike;
}

/// A rail's that climbs: stairs along its slant.
void add_slope(Pos pos, Pos climb, std::vector<Box>& out) {
  constexpr double kStep = 0.25;
  // Four steps climb towards −x before being turned: the first has x from 0.25 to 0.5 and y from
  // −0.5 to −0.25, the last x from −0.5 to −0.25 and y from 0.25 to 0.5. Quarters add up exactly
  // in binary, so there is no fifth.
  for (double from = -0.5; from < 0.5; from += kStep)
    out.push_back(on_wall({-from - kStep, from, -0.5, -from, from + kStep, 0.5}, climb).at(pos));
}

}  // namespace

Pos climb_of(const World& world, Pos pos, const ItemDef& rail) {
  if (rail.drawtype != DrawType::raillike) return {};
  const auto family = [](const ItemDef& def) { return def.groups["connect_to_raillike"]; };
  Pos climb;
  // The loop doesn't stop at a match, so the last one wins: with rails above at +z and −x, it
  // climbs to −x. A rail whose group value is 0 goes up only to its own kind.
  for (const Pos way : {Pos{0, 0, 1}, Pos{1, 0, 0}, Pos{0, 0, -1}, Pos{-1, 0, 0}}) {
    const ItemDef& next = world.content.node(world.cell(up(pos + way)).id);
    if (next.drawtype == DrawType::raillike && (family(rail) ? family(next) == family(rail) : &next == &rail))
      climb = way;
  }
  return climb;
}

void node_boxes(const World& world, Pos pos, Cell cell, BoxUse use, std::vector<Box>& out) {
  out.clear();
  if (use == BoxUse::collision) {
    const NodeTraits& traits = world.content.traits(cell.id);
    // In a loaded block, kIgnore goes by its own traits; it is solid only where the block is
    // missing.
    const bool unloaded = cell.id == kIgnore && !world.is_loaded(pos);
    if (!traits.walkable && !unloaded) return;
    if (traits.full_cube || unloaded) return out.push_back(kCell.at(pos));
  }
  const ItemDef& def = world.content.node(cell.id);
  // The slant is for pointing only; collision and looks go on to the boxes below.
  if (const Pos climb = use == BoxUse::selection ? climb_of(world, pos, def) : Pos{}; climb != Pos{})
    return add_slope(pos, climb, out);
  const NodeBox* const boxes = boxes_for(def, use);
  if (!boxes) {
    const bool plate = use == BoxUse::selection && is_plate(def.drawtype);
    return out.push_back((plate ? plate_at(carrier_of(def, cell.param2)) : kCell).at(pos));
  }
  switch (boxes->type) {
    case BoxType::unset:
    case BoxType::regular:
      return out.push_back(kCell.at(pos));
    case BoxType::fixed: {
      const int turn = turn_of(def, cell.param2);
      for (const Box& box : boxes->fixed) out.push_back((turn ? turn_facedir(box, turn) : box).at(pos));
      return;
    }
    case BoxType::wallmounted: {
      const Pos carrier = carrier_of(def, cell.param2);
      const Box& box = carrier.y > 0 ? boxes->wall_top : carrier.y < 0 ? boxes->wall_bottom : boxes->wall_side;
      return out.push_back((carrier.y ? box : on_wall(box, carrier)).at(pos));
    }
    case BoxType::connected:
      return add_connected(world, pos, def, *boxes, out);
  }
}

BoxReach reach_around(const World& world, Pos min, Pos max, BoxUse use) {
  const auto reach_of = [use](const MapBlock* block) {
    // A missing block adds nothing to the reach. Any use but collision gets the reach for
    // selection.
    if (!block) return BoxReach();
    return use == BoxUse::collision ? block->reach_around.collision : block->reach_around.selection;
  };
  const Pos first = block_of(min), last = block_of(max);
  if (first == last) return reach_of(world.find_block(first));
  BoxReach reach;
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x; ++x) reach.widen(reach_of(world.find_block({x, y, z})));
  return reach;
}

}  // namespace engine
