// Nodes whose looks are a mesh, built of boxes: their own ones tell how large they are, their names what they are.
#include <algorithm>

#include "web/land/kinds.h"

namespace web {
namespace {

/// Puts a piece of furniture together.
class Joiner {
 public:
  explicit Joiner(const ItemDef& def) : name_(def.name + " " + def.mesh), tiles_(def.tiles.size()) {
    // What keeps its own colour is the frame of what is covered with cloth.
    const auto own = std::ranges::find_if(def.tiles, [](const Tile& tile) { return !tile.color.empty(); });
    if (own != def.tiles.end()) {
      frame_ = int(own - def.tiles.begin());
      cloth_ = frame_ == 0 ? 1 : 0;
    }
    if (is("metallic_legs")) frame_ = 1;
    if (is("metallic_table")) cloth_ = 1;
  }

  std::vector<Part> run(const std::vector<Box>& boxes) {
    if (furnish(name_, tiles_, parts_)) return std::move(parts_);
    if (is("fencegate")) return gate(), std::move(parts_);
    if (is("trophy")) return trophy(boxes.front()), std::move(parts_);
    if (is("pelt", "skin")) return hide(boxes.front()), std::move(parts_);
    if (is("Pillow")) return pillow(boxes.front()), std::move(parts_);
    if (is("ivorychair")) return chair(boxes.front()), std::move(parts_);
    if (is("egg_", "waspnest")) return layers(boxes.front(), {0.6, 0.9, 1, 0.95, 0.75, 0.45}), std::move(parts_);
    if (is("anthill", "termitemould")) return layers(boxes.front(), {1, 0.8, 0.65, 0.4, 0.25}), std::move(parts_);
    if (is("nest_")) return nest(boxes.front()), std::move(parts_);
    if (is("chest_open")) {
      constexpr double kRim = 0.1875, kIn = 0.4375;
      add({-kIn, -0.5, -kIn, kIn, 0.1, kIn}, 5);
      add({-0.5, kRim, kIn, 0.5, 0.875, 0.5}, 0);
      for (const double x : {-0.5, kIn}) add({x, -0.5, -kIn, x + 0.0625, kRim, kIn}, 2);
      add({-0.5, -0.5, kIn, 0.5, kRim, 0.5}, 3);
      add({-0.5, -0.5, -0.5, 0.5, kRim, -kIn}, 4);
      return std::move(parts_);
    }
    for (const Box& box : boxes) piece(box);
    fronts(boxes.front());
    return std::move(parts_);
  }

 private:
  bool is(std::string_view word) const { return name_.find(word) != name_.npos; }
  template <class... Words>
  bool is(std::string_view word, Words... more) const {
    return is(word) || is(more...);
  }
  void add(const Box& box, int tile = 0, Part::How how = Part::How::cut) {
    parts_.push_back({box, uint8_t(std::min(size_t(tile), std::max<size_t>(1, tiles_) - 1)), how});
  }
  void piece(const Box& b) {
    const double high = b.y2 - b.y1, wide = std::min(b.x2 - b.x1, b.z2 - b.z1);
    const bool stands = b.y1 < -0.45 && high > 0.3 && wide > 0.3, stores = is("cabinet", "cupboard");
    if (is("sofa_") && b.x2 - b.x1 < 0.2) {
      // Between two that stand together there is no arm, and a corner has its back there.
      const bool left = b.x1 < 0, is_joined = is("_middle", "_corner", left ? "_right_side" : "_left_side");
      add({b.x1, b.y1, b.z1, b.x2, is_joined ? 0 : b.y2, b.z2}, cloth_);
      if (is("_corner"))
        left ? add({-0.5, b.y1, -0.5, -0.225, 0.6, b.z2}, cloth_) : add({-0.225, b.y1, -0.5, 0.5, 0, b.z1}, cloth_);
    } else if (is("_painting")) {
      add(b);
      add({b.x1, b.y1, b.z1 - 0.01, b.x2, b.y2, b.z1}, 1, Part::How::whole);
    } else if (is("banister") && high > 0.7 && b.x2 - b.x1 + b.z2 - b.z1 > 0.3) {
      railing(b);
    } else if (is("window_", "glass_door", "japanese_door") && !stores) {
      framed(b);
    } else if (is("slotted_door", "louvers")) {
      is("louvers") ? louvers(b) : slats(b);
    } else if (is("corrugated", "curtain", "slatted_wooden_fence")) {
      ribs(b);
    } else if (is("furnex") && is("door") && !stores && !is("doorjamb", "sliding")) {
      door(b);
    } else if (is("_bed") && !is("bedside")) {
      if (b.z2 - b.z1 < 1) return add(b, frame_);  // at its head or foot
      add({b.x1, b.y1, b.z1, b.x2, b.y2 - 0.2, b.z2}, frame_);
      add({b.x1 + 0.04, b.y2 - 0.2, b.z1 + 0.04, b.x2 - 0.04, b.y2, b.z2}, cloth_);
      along({b.x1, b.y2, b.z2 - 0.42, b.x2, b.y2 + 0.08, b.z2 - 0.06}, int(std::lround(b.x2 - b.x1)),
            [&](const Box& pillow, int) {
              add({pillow.x1 + 0.14, pillow.y1, pillow.z1, pillow.x2 - 0.14, pillow.y2, pillow.z2}, cloth_);
            });
    } else if (stands && is("table", "desk ", "desk.", "desk_") && !is("bedside", "lamp")) {
      on_legs(b, 0.1, 0.1);
    } else if (stands && is("chair", "stool", "bench") && !is("armchair")) {
      on_legs(b, 0.1, 0.08);
    } else if (is("marble_cabinet", "granite_cabinet")) {
      add(b, b.y1 > 0.3 ? 1 : 0);
    } else {
      add(b, is("sofa", "armchair") || (is("soft_") && high < 0.1) ? cloth_ : 0);
    }
  }

  /// What one sees of a piece besides its boxes. Its drawers and doors are bodies of their own.
  void fronts(const Box& b) {
    if (is("cooker"))
      for (const double x : {-0.23, 0.23})
        for (const double z : {-0.2, 0.24})
          add_round({x - 0.16, b.y2, z - 0.16, x + 0.16, b.y2 + 0.03, z + 0.16}, is("_activated") ? kExtra : 1, parts_);
  }

  /// Instead of a block down to the floor: a board on four legs.
  void on_legs(const Box& b, double board, double leg) {
    const double under = b.y2 - board, in = is("round_") ? (b.x2 - b.x1) * 0.16 : 0;
    const Box top{b.x1, under, b.z1, b.x2, b.y2, b.z2};
    is("round_") ? add_round(top, uint8_t(cloth_), parts_) : add(top, cloth_);
    // Tables that stand together have their legs at the corners of the whole: one of these has the next on its left,
    // and a corner another one before it.
    if (is("_middle", "_off_edge")) return;
    for (const double x : {b.x1 + in, b.x2 - in - leg})
      for (const double z : {b.z1 + in, b.z2 - in - leg})
        if (!(is("_edge", "table_corner", "cloth_corner") && x < 0) && !(is("table_corner", "cloth_corner") && z < 0))
          add({x, b.y1, z, x + leg, under, z + leg}, frame_);
  }

  /// Calls `each(from, to)` for so many parts side by side along x, or along z where that is the longer way.
  template <class Each>
  static void along(const Box& b, int parts, const Each& each) {
    const bool by_z = b.z2 - b.z1 > b.x2 - b.x1;
    const double from = by_z ? b.z1 : b.x1, size = ((by_z ? b.z2 : b.x2) - from) / parts;
    for (int i = 0; i < parts; ++i) {
      Box part = b;
      (by_z ? part.z1 : part.x1) = from + i * size;
      (by_z ? part.z2 : part.x2) = from + (i + 1) * size;
      each(part, i);
    }
  }
  /// Folds, waves or boards with gaps between them.
  void ribs(Box b) {
    if (b.z2 - b.z1 > 0.5) b.z1 = b.z2 - 0.15;
    const bool gaps = is("slatted"), by_z = b.z2 - b.z1 > b.x2 - b.x1;
    const double deep = (by_z ? b.x2 - b.x1 : b.z2 - b.z1) * 0.35;
    along(b, gaps ? 4 : 8, [&](Box part, int i) {
      if (gaps) {
        (by_z ? part.z1 : part.x1) += 0.02;
        (by_z ? part.z2 : part.x2) -= 0.02;
      } else if (i % 2)
        (by_z ? part.x1 : part.z1) += deep;
      else
        (by_z ? part.x2 : part.z2) -= deep;
      add(part);
    });
    if (!gaps) return;
    for (const double y : {b.y1 + 0.15, b.y2 - 0.3}) add({b.x1, y, b.z2 - 0.03, b.x2, y + 0.15, b.z2 + 0.03});
  }
  void slats(const Box& b) {
    constexpr int kCount = 16;
    const double size = (b.y2 - b.y1) / kCount;
    for (int i = 0; i < kCount; ++i) add({b.x1, b.y1 + i * size, b.z1, b.x2, b.y1 + (i + 0.7) * size, b.z2});
    for (const double x : {b.x1, b.x2 - 0.08}) add({x, b.y1, b.z1 - 0.01, x + 0.08, b.y2, b.z2 + 0.01});
  }
  /// They lie flat when one looks through them, and stand when not.
  void louvers(const Box& b) {
    constexpr double kSize = 0.125;
    for (double y = b.y1; y < b.y2 - 0.01; y += kSize)
      is("_open") ? add({b.x1, y, -0.06, b.x2, y + 0.015, 0.06}) : add({b.x1, y, -0.01, b.x2, y + 0.9 * kSize, 0.02});
    for (const double x : {-0.32, 0.3}) add({x, b.y1, -0.02, x + 0.02, b.y2, 0.03}, 1);
  }
  void railing(const Box& b) {
    const bool by_z = b.z2 - b.z1 > b.x2 - b.x1;
    const double foot = std::max(b.y1, b.y2 - (is("spiral") ? 1.4 : 1));  // where its stairs are
    along(b, std::max(1, int(std::lround(std::max(b.x2 - b.x1, b.z2 - b.z1) * 4))), [&](const Box& part, int) {
      const double x = (part.x1 + part.x2) / 2, z = (part.z1 + part.z2) / 2;
      add({x - 0.03, foot, z - 0.03, x + 0.03, b.y2 - 0.08, z + 0.03});
    });
    add({b.x1, b.y2 - 0.08, b.z1, b.x2, b.y2, b.z2}, 1);
    add({by_z ? b.x1 + 0.02 : b.x1, foot + 0.1, by_z ? b.z1 : b.z1 + 0.02, by_z ? b.x2 - 0.02 : b.x2, foot + 0.16,
         by_z ? b.z2 : b.z2 - 0.02});
  }
  /// Panes in a frame, with bars between them.
  void framed(const Box& b) {
    constexpr double kFrame = 0.12;
    const double middle = (b.z1 + b.z2) / 2, high = b.y2 - b.y1;
    const int pane = is("glass_door") && !is("sliding") ? 2 : 1;
    const double sill = pane == 2 ? b.y1 + high * 0.4 : b.y1 + kFrame;
    for (const double x : {b.x1, b.x2 - kFrame}) add({x, b.y1, b.z1, x + kFrame, b.y2, b.z2});
    add({b.x1 + kFrame, b.y1, b.z1, b.x2 - kFrame, sill, b.z2});
    add({b.x1 + kFrame, b.y2 - kFrame, b.z1, b.x2 - kFrame, b.y2, b.z2});
    add({b.x1 + kFrame, sill, middle - 0.01, b.x2 - kFrame, b.y2 - kFrame, middle + 0.01}, pane, Part::How::whole);
    const double bar = is("thick") ? 0.05 : 0.025;
    const int rows = is("japanese") ? 5 : is("slats") ? int(std::lround(high * 2)) : pane == 2 ? 2 : 1;
    const int columns = is("japanese") ? 3 : is("slats") || pane == 2 ? 2 : 1;
    for (int i = 1; i < rows; ++i) {
      const double y = sill + (b.y2 - kFrame - sill) * i / rows;
      add({b.x1 + kFrame, y - bar, b.z1 + 0.02, b.x2 - kFrame, y + bar, b.z2 - 0.02});
    }
    for (int i = 1; i < columns; ++i) {
      const double x = b.x1 + kFrame + (b.x2 - b.x1 - 2 * kFrame) * i / columns;
      add({x - bar, sill, b.z1 + 0.02, x + bar, b.y2 - kFrame, b.z2 - 0.02});
    }
    if (is("glass_door") || is("window_door")) handle(b, is("glass_door") ? 1 : 0);
  }
  void door(const Box& b) {
    add({b.x1, b.y1, b.z1 + 0.02, b.x2, b.y2, b.z2 - 0.02});
    // Its frame stands out, and two fields in it.
    for (const auto& [from, to] : {std::pair(0.15, 0.95), {1.1, 1.85}})
      if (!is("simple")) add({b.x1 + 0.18, b.y1 + from, b.z1, b.x2 - 0.18, b.y1 + to, b.z2});
    handle(b, 1);
  }
  void handle(const Box& b, int tile) {
    const double y = b.y1 + 1;
    add({b.x2 - 0.15, y - 0.08, b.z1 - 0.03, b.x2 - 0.07, y + 0.08, b.z2 + 0.03}, tile);
    for (const double z : {b.z1 - 0.07, b.z2 + 0.03})
      add({b.x2 - 0.26, y - 0.02, z, b.x2 - 0.07, y + 0.03, z + 0.04}, tile);
  }

  // ---- What beasts leave

  /// Calls `add` with places told as parts of a box.
  void within(const Box& b, const Box& part, int tile = 0, Part::How how = Part::How::plain) {
    const Vec3 size{b.x2 - b.x1, b.y2 - b.y1, b.z2 - b.z1};
    parts_.push_back({{b.x1 + part.x1 * size.x, b.y1 + part.y1 * size.y, b.z1 + part.z1 * size.z,
                       b.x1 + part.x2 * size.x, b.y1 + part.y2 * size.y, b.z1 + part.z2 * size.z},
                      uint8_t(tile),
                      how});
  }
  /// A board; trophies.cpp has the head.
  void trophy(const Box& b) {
    const double up = is("elephant") ? 0.35 : 0;  // a trunk hangs down
    within(b, {0.15, 0.05 + up, 0.94, 0.85, 0.95 + up, 1}, kExtra, Part::How::cut);
  }
  /// Thick in the middle, leaning on a wall.
  void pillow(const Box& b) {
    within(b, {0.06, 0, 0.3, 0.94, 1, 0.9}, 0, Part::How::cut);
    within(b, {0, 0.07, 0.36, 1, 0.93, 0.84}, 0, Part::How::cut);
    within(b, {0.14, 0.12, 0.12, 0.86, 0.88, 1}, 0, Part::How::cut);
  }
  void chair(const Box& b) {
    const double seat = (b.y1 + b.y2) / 2;
    on_legs({b.x1, b.y1, b.z1, b.x2, seat, b.z2}, 0.1, 0.1);
    add({b.x1, seat, b.z2 - 0.1, b.x2, b.y2, b.z2});
  }
  /// Spread out on the floor or on a wall: the back, four legs, neck and tail.
  void hide(const Box& b) {
    const bool lies = b.y2 - b.y1 < 0.1;
    constexpr double kPieces[][4] = {{0.22, 0.15, 0.78, 0.85}, {0, 0.1, 0.22, 0.24},  {0.78, 0.1, 1, 0.24},
                                     {0, 0.72, 0.22, 0.88},    {0.78, 0.72, 1, 0.88}, {0.38, 0.85, 0.62, 1},
                                     {0.46, 0, 0.54, 0.15}};
    for (const auto& [u1, v1, u2, v2] : kPieces) {
      const double x1 = b.x1 + u1 * (b.x2 - b.x1), x2 = b.x1 + u2 * (b.x2 - b.x1);
      lies ? add({x1, b.y1, b.z1 + v1 * (b.z2 - b.z1), x2, b.y1 + 0.03, b.z1 + v2 * (b.z2 - b.z1)})
           : add({x1, b.y1 + v1 * (b.y2 - b.y1), b.z2 - 0.03, x2, b.y1 + v2 * (b.y2 - b.y1), b.z2});
    }
  }
  /// Round ones on each other, so wide from below to the top.
  void layers(const Box& b, std::initializer_list<double> widths) {
    const double x = (b.x1 + b.x2) / 2, z = (b.z1 + b.z2) / 2, high = (b.y2 - b.y1) / double(widths.size());
    double y = b.y1;
    for (const double wide : widths) {
      const double dx = (b.x2 - b.x1) * wide / 2, dz = (b.z2 - b.z1) * wide / 2;
      add_round({x - dx, y, z - dz, x + dx, y + high, z + dz}, 0, parts_);
      y += high;
    }
  }
  void nest(const Box& b) {
    within(b, {0.1, 0, 0.1, 0.9, 0.4, 0.9}, 0, Part::How::cut);
    for (const double at : {0.0, 0.85}) {
      within(b, {at, 0.2, 0.1, at + 0.15, 1, 0.9}, 0, Part::How::cut);
      within(b, {0.1, 0.2, at, 0.9, 1, at + 0.15}, 0, Part::How::cut);
    }
  }

  /// Open, its halves are folded back on the left, where one bumps into them.
  void gate() {
    const bool open = is("open");
    for (const double x : {-0.5, 0.375}) {
      add({x, -0.5, -0.0625, x + 0.125, 0.5, 0.0625});
      const double fold = x < 0 ? -0.495 : -0.435;
      for (const double y : {-0.25, 0.1875})
        open ? add({fold, y, -0.4375, fold + 0.05, y + 0.1875, -0.0625})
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

std::string extra_of(const ItemDef& def) {
  if (def.name.find("cooker") != def.name.npos) return "body:plain-e8602c-e8602c";  // a hot plate
  return def.name.find("trophy") != def.name.npos ? "default_wood.png" : "furnex_bulb_surf.png";
}

std::vector<Part> parts_of(const ItemDef& def) {
  for (const NodeBox* const each : {&def.node_box, &def.selection_box, &def.collision_box})
    if (each->type == BoxType::fixed && !each->fixed.empty()) return Joiner(def).run(each->fixed);
  return {};
}

}  // namespace web
