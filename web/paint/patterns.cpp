// Patterns that several blocks have: soil, cobble, bricks, planks.
#include "web/paint/patterns.h"

#include <algorithm>
#include <cmath>

namespace web {

// Paints ground and building patterns on a 16 by 16 Brush, and picks painters from tables by name.
// paint_by runs the first motif whose words fit. The pattern painters mostly give a level of
// b.ramp for each point through b.each, and some then put points of other ramps on top, so base
// first and details after. Several replace b.ramp by a softer one, which whoever uses the brush
// afterwards will find.
bool paint_by(std::span<const Motif> motifs, Brush& brush) {
  const auto motif = std::find_if(motifs.begin(), motifs.end(), [&](const Motif& m) { return brush.is(m.words); });
  // A row without a painter ends the search: later rows are not tried, though their words may fit
  // too.
  if (motif == motifs.end() || !motif->paint) return false;
  motif->paint(brush);
  return true;
}

void soil(Brush& b) {
  b.each([&](int x, int y) {
    const double v = 0.7 * b.cloud(x, y, 2, 2) + 0.3 * b.dice(100, x / 2, y) / 100.0;
    return v < 0.34 ? -1 : v > 0.68 ? 1 : 0;
  });
  // The factor 7 spreads the five specks over columns 0, 7, 14, 5 and 12, dark and light in turn.
  for (int i = 0; i < 5; ++i) b.put(i * 7 % 16, (i * 10 + b.dice(4, i)) % 16, i & 1 ? 2 : -2);
}
void smooth(Brush& b) {
  b.ramp = Ramp(b.ramp[0], b.is("snow") ? 0.3 : 0.35);
  b.each([&](int x, int y) { return b.cloud(x, y, 4, 2) > 0.7 ? 1 : b.cloud(x, y, 4, 2, 1) < 0.26 ? -1 : 0; });
}
void cells(Brush& b, int rows, int joint) {
  // A stone in each field of a grid, somewhat off its middle.
  const double size = 16.0 / rows;
  b.each([&](int x, int y) {
    double first = 99, second = 99, dx = 0, dy = 0;
    int which = 0;
    for (int row = -1; row <= rows; ++row)
      for (int column = -1; column <= rows; ++column) {
        // Fields beyond the edges are wrapped copies with the same dice, so stones continue on the
        // opposite side and tiles join without a seam.
        const int r = (row + rows) % rows, c = (column + rows) % rows;
        const double at_x = (column + 0.5 + (b.dice(100, c, r + 20) - 50) / 160.0 + (r & 1) * 0.4) * size;
        const double at_y = (row + 0.5 + (b.dice(100, c, r + 40) - 50) / 190.0) * size;
        const double far = std::hypot(x + 0.5 - at_x, (y + 0.5 - at_y) * 1.15);
        if (far < first) {
          second = first;
          first = far;
          which = r * rows + c;
          dx = x + 0.5 - at_x;
          dy = y + 0.5 - at_y;
        } else if (far < second)
          second = far;
      }
    // Where the two nearest middles are almost equally far, the point lies between two stones.
    if (second - first < 0.9) return joint;
    // Light falls from the upper left: a point 1.5 left of and 1.5 above the middle, with fields
    // 5.33 wide, has slope -0.56 and is one level lighter.
    const double slope = (dx + dy) / size;
    return b.dice(3, which, 60) / 2 + (slope < -0.35 ? 1 : slope > 0.42 ? -1 : 0);
  });
}
void cobble(Brush& b) {
  cells(b, 3, -2);
  if (!b.is("mossy")) return;
  const Ramp moss(Colour(0x7c9a4a));
  constexpr int kClumps[][3] = {{2, 2, 2}, {9, 5, 1}, {13, 11, 2}, {5, 10, 1}};
  // Clumps are diamonds with a frayed rim and a darker lowest row; `& 15` carries them over the
  // edge, so column 16 becomes 0.
  for (const auto& [at_x, at_y, far] : kClumps)
    for (int y = -far; y <= far; ++y)
      for (int x = -far - 1; x <= far + 1; ++x)
        if (std::abs(x) + std::abs(y) <= far + b.dice(2, x + at_x, y + at_y))
          b.put((at_x + x) & 15, (at_y + y) & 15, moss[b.dice(3, x, y + at_y) - 1 - (y == far)]);
}
void bricks(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.75);
  const bool small = b.is("default_brick clay");
  const Ramp joint = small ? Ramp(Colour(0xbfb3a6)) : Ramp(b.ramp[-2]);
  const int high = small ? 4 : 8, wide = small ? 8 : 16;
  b.each([&](int x, int y) {
    // Odd rows are shifted by half a brick.
    const int row = y / high, along = (x + (row & 1) * wide / 2) & 15;
    // Nothing large: two bricks are all there is, and one would see it in every second row of a wall.
    const int speck = b.dice(9, (x + y) / 2 & 7, y), grain = speck == 0 ? 1 : speck == 1 ? -1 : 0;
    return (y % high == 0 || along % wide == 0 ? 1
            : y % high == high - 2             ? -1
                                               : grain) +
           (small && b.dice(3, row, along / wide) == 0 ? -1 : 0);
  });
  // The mortar has a ramp of its own, so it is laid over the finished bricks.
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x)
      if (y % high == high - 1 || (x + (y / high & 1) * wide / 2) % wide == wide - 1)
        b.put(x, y, joint[small ? 0 : -1]);
}
void rings(Brush& b) {
  const Ramp rim(colour_of_tree(b.name, TreePart::bark)), wood(colour_of_tree(b.name, TreePart::wood));
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const double dx = std::abs(x - 7.5), dy = std::abs(y - 7.5),
                   far = 0.6 * std::max(dx, dy) + 0.4 * std::hypot(dx, dy);
      const bool edge = dx > 7 || dy > 7 || dx + dy > 13.5;
      // Levels alternate with the distance; the four middle points, at 0.58, get -2.
      b.put(x, y, edge ? rim[b.dice(3, x, y) - 1] : wood[int(far + 0.4) % 2 ? 0 : -1 - (far < 1)]);
    }
  if (b.is("frozen scorched"))
    for (int i = 0; i < 40; ++i) b.put(b.dice(16, i, 1), b.dice(16, i, 2), b.ramp[b.dice(3, i) - 1]);
}
void planks(Brush& b) {
  b.ramp = Ramp(b.ramp[0], 0.8);
  b.each([&](int x, int y) {
    // The butt joint lies left in even boards and 8 points further right in odd ones.
    const int board = y / 4, row = y % 4, end = 3 + b.dice(4, board, 5) + (board & 1) * 8;
    if (row == 3) return -2;
    if (x == end) return -2;
    const int tone = b.dice(5, board, x > end ? 6 : 7) == 0 ? -1 : 0;
    return tone + (row == 0 ? 1 : b.cloud(x, y, 8, 1) > 0.72 ? -1 : 0);
  });
}

}  // namespace web
