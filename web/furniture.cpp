// Nodes whose looks are a mesh, built of boxes: their own ones tell how large they are, their names what they are.
#include <algorithm>

#include "web/kinds.h"

namespace web {
namespace {

/// Puts a piece of furniture together. Its front looks to −z.
class Joiner {
 public:
  // The space between name and mesh matters: a word such as "toilet " matches a name that ends
  // there, and "desk." matches a mesh file. Among the first six tiles the last one with a colour
  // becomes the frame, and cloth takes tile 0, or 1 if the frame has 0. Without such a tile both
  // are 0.
  explicit Joiner(const ItemDef& def) : name_(def.name + " " + def.mesh), tiles_(def.tiles.size()) {
    // What keeps its own colour is the frame of what is covered with cloth.
    for (size_t i = 0; i < tiles_ && i < 6; ++i)
      if (!def.tiles[i].color.empty()) frame_ = int(i), cloth_ = i == 0 ? 1 : 0;
  }

  // Gates and open chests ignore the boxes given. For the rest there must be at least one box, as
  // front() is taken. The parts are moved out, so a Joiner serves for one run.
  std::vector<Part> run(const std::vector<Box>& boxes) {
    if (is("fencegate")) return gate(), std::move(parts_);
    if (is("chest_open")) {
      // The lid stands upright at the back edge, over a body that ends at 0.1875.
      add({-0.5, -0.5, -0.5, 0.5, 0.1875, 0.5}, 5), add({-0.5, 0.1875, 0.4375, 0.5, 0.875, 0.5}, 0);
      return std::move(parts_);
    }
    for (const Box& box : boxes) piece(box, boxes);
    fronts(boxes.front());
    return std::move(parts_);
  }

 private:
  bool is(std::string_view word) const { return name_.find(word) != name_.npos; }
  template <class... Words>
  bool is(std::string_view word, Words... more) const {
    return is(word) || is(more...);
  }
  void add(const Box& box, int tile = 0, bool grows = false) {
    // Keeps the tile in range: 5 of three tiles becomes 2, and with no tiles it is 0 instead of
    // wrapping round.
    parts_.push_back({box, uint8_t(std::min(size_t(tile), std::max<size_t>(1, tiles_) - 1)), grows});
  }

  void piece(const Box& b, const std::vector<Box>& all) {
    const double high = b.y2 - b.y1, wide = std::min(b.x2 - b.x1, b.z2 - b.z1);
    // The address is compared to find the last box, so b must be an element of all, not a copy.
    const bool stands = b.y1 < -0.45 && high > 0.3 && wide > 0.3, is_top = &b == &all.back() || b.y2 > 0.35;
    // The first case that fits wins, so the narrower ones stand before the plain box at the end.
    if (is("flowerpot", "vase")) {
      add({b.x1, b.y1, b.z1, b.x2, b.y1 + high * 0.7, b.z2});
      if (is("_with_flower")) add({-0.4, b.y1 + high * 0.6, -0.4, 0.4, b.y1 + high * 0.6 + 0.8, 0.4}, 5, true);
    } else if (is("_bed") && !is("bedside") && &b == &all.front()) {
      // The frame ends 0.2 below the top, the mattress lies on it 0.04 further in, and the pillow
      // goes to the +z end.
      add({b.x1, b.y1, b.z1, b.x2, b.y2 - 0.2, b.z2}, frame_);
      add({b.x1 + 0.04, b.y2 - 0.2, b.z1 + 0.04, b.x2 - 0.04, b.y2, b.z2}, cloth_);
      add({b.x1 + 0.14, b.y2, b.z2 - 0.42, b.x2 - 0.14, b.y2 + 0.08, b.z2 - 0.06}, cloth_);
    } else if (is("washbasin", "bathroom_sink", "toilet ") && is_top && high > 0.2) {
      hollow(b);
    } else if (stands && is("table", "desk ", "desk.", "desk_") && !is("bedside", "lamp")) {
      on_legs(b, 0.1, 0.1);
    } else if (stands && is("chair", "stool", "bench") && !is("armchair")) {
      on_legs(b, 0.1, 0.08);
    } else if (is("marble_cabinet", "granite_cabinet")) {
      add(b, b.y1 > 0.3 ? 1 : 0);
    } else {
      add(b, is("sofa", "armchair") ? cloth_ : 0);
    }
  }

  /// What one sees of a piece besides its boxes. Its drawers and doors are bodies of their own.
  void fronts(const Box& b) {
    // Four plates, each 0.32 wide and 0.03 high, on top of the first box.
    if (is("cooker"))
      for (const double x : {-0.23, 0.23})
        for (const double z : {-0.2, 0.24}) add({x - 0.16, b.y2, z - 0.16, x + 0.16, b.y2 + 0.03, z + 0.16}, 1);
    if (is("floor_clock"))
      add({-0.28, 1.2, b.z1 - 0.03, 0.28, 1.76, b.z1}, 3),
          add({b.x1 + 0.03, -0.47, b.z1 - 0.03, b.x2 - 0.03, 1.07, b.z1});
  }

  /// Instead of a block down to the floor: a board on four legs.
  void on_legs(const Box& b, double board, double leg) {
    const double under = b.y2 - board;
    // Legs end where the board begins, so no faces overlap: a top at 0 with a board of 0.1 gives
    // legs up to -0.1. Their outer sides are flush with the board.
    add({b.x1, under, b.z1, b.x2, b.y2, b.z2}, cloth_);
    for (const double x : {b.x1, b.x2 - leg})
      for (const double z : {b.z1, b.z2 - leg}) add({x, b.y1, z, x + leg, under, z + leg}, frame_);
  }
  void hollow(const Box& b) {
    constexpr double kRim = 0.07;
    // Solid for the lowest 0.4 of the height, then four walls around the hollow, the back one
    // twice as thick.
    add({b.x1, b.y1, b.z1, b.x2, b.y1 + (b.y2 - b.y1) * 0.4, b.z2});
    add({b.x1, b.y1, b.z1, b.x1 + kRim, b.y2, b.z2}), add({b.x2 - kRim, b.y1, b.z1, b.x2, b.y2, b.z2});
    add({b.x1, b.y1, b.z1, b.x2, b.y2, b.z1 + kRim}), add({b.x1, b.y1, b.z2 - 2 * kRim, b.x2, b.y2, b.z2});
  }
  void gate() {
    const bool open = is("open");
    // Each post carries two rails. Open, they reach back to −z from it; closed, they meet at x 0,
    // where a small block joins them.
    for (const double x : {-0.5, 0.375}) {
      add({x, -0.5, -0.0625, x + 0.125, 0.5, 0.0625});
      for (const double y : {-0.25, 0.1875})
        open ? add({x + 0.02, y, -0.4375, x + 0.1, y + 0.1875, -0.0625})
             : add({x < 0 ? -0.375 : 0, y, -0.04, x < 0 ? 0 : 0.375, y + 0.1875, 0.04});
    }
    if (!open) add({-0.0625, -0.0625, -0.04, 0.0625, 0.1875, 0.04});
  }

  std::string name_;
  size_t tiles_;
  int frame_ = 0, cloth_ = 0;
  std::vector<Part> parts_;
};

}  // namespace

std::vector<Part> parts_of(const ItemDef& def) {
  // The first list of fixed boxes that isn't empty wins, the node's own before those for selection
  // and collision. Without one the answer is empty.
  for (const NodeBox* const each : {&def.node_box, &def.selection_box, &def.collision_box})
    if (each->type == BoxType::fixed && !each->fixed.empty()) return Joiner(def).run(each->fixed);
  return {};
}

}  // namespace web
