#pragma once
#include <initializer_list>
#include <string_view>

#include "web/paint/painter.h"
#include "web/paint/palette.h"

namespace web {

/// Paints on a picture what a name tells of. Chance is the same for equal names, and all noise is seamless.
class Brush {
 public:
  Brush(std::string_view name, Picture& picture, int frame = 0);

  std::string_view name;  // of the texture
  int frame;              // 0 to 7 of what moves
  Ramp ramp;              // its material; everything is painted with it where nothing else is said

  bool is(std::string_view words) const { return tells(name, words); }
  /// The number at the end of a name, as in `wheat_5`; 0 when there is none.
  int stage() const;

  /// 0 to `sides` - 1, for a place or whatever `x` and `y` count.
  int dice(int sides, int x, int y = 0) const;
  /// 0 to 1, soft, with features of this size: 2, 4, 8 or 16. `kind` tells one noise from the next.
  double cloud(int x, int y, int wide, int high, int kind = 0) const;

  /// Places outside of the picture are passed over.
  void put(int x, int y, Colour colour);
  void put(int x, int y, int level) { put(x, y, ramp[level]); }
  void clear(int x, int y);
  bool empty(int x, int y) const;
  void fill(const Ramp& with, int x, int y, int wide, int high, int level = 0);
  void fill(int x, int y, int wide, int high, int level = 0) { fill(ramp, x, y, wide, high, level); }
  /// A box that stands out: lit above and left, shaded below and right.
  void raised(const Ramp& with, int x, int y, int wide, int high, int level = 0);
  void line(const Ramp& with, double x0, double y0, double x1, double y1, int from_level, int to_level);
  /// Rows of points: 0 to 6 are the levels -3 to 3 of the first ramp, a to g those of the second, A to G of the third;
  /// anything else leaves what is there.
  void draw(std::initializer_list<std::string_view> rows, int x, int y, const Ramp& first, const Ramp& second,
            const Ramp& third);
  void draw(std::initializer_list<std::string_view> rows, int x, int y, const Ramp& first) {
    draw(rows, x, y, first, first, first);
  }
  /// Calls `level(x, y)` for each point.
  template <class Level>
  void each(const Level& level) {
    for (int y = 0; y < picture_.height; ++y)
      for (int x = 0; x < picture_.width; ++x) put(x, y, ramp[int(level(x, y))]);
  }

 private:
  Picture& picture_;
  uint32_t seed_;
};

/// What grows and what else stands free before the view; false when the name tells of no such thing.
bool paint_plant(Brush& brush);
/// What lies on buttons and under forms.
bool paint_icon(Brush& brush);
/// What people made: doors, chests, rails, furniture.
bool paint_made_block(Brush& brush);
/// Ground, stones, ores, trees and liquids, and a parcel for whatever has a name that says nothing.
void paint_surface(Brush& brush);

}  // namespace web
