// What grows on bodies: fur, feathers, scales, skin, cloth.
#include <algorithm>
#include <cmath>

#include "web/bodies/models.h"

namespace web {
namespace {

// A hash and not a random number: the same x, y and seed give the same value from 0 to 1, so a
// coat comes out alike each time it is painted. Unsigned arithmetic lets the products wrap without
// harm, and each use takes its own seed to keep patterns independent.
double noise(int x, int y, unsigned seed) {
  unsigned h = unsigned(x) * 374761393u + unsigned(y) * 668265263u + seed * 2246822519u;
  h = (h ^ (h >> 13)) * 1274126177u;
  return double((h ^ (h >> 16)) & 0xffff) / 65535;
}

/// How near the two nearest of some scattered points are: what lies between them makes nets and cracks.
struct Cell {
  double nearest = 99, next = 99;
};
Cell cell(int x, int y) {
  static constexpr double kPoints[][2] = {{2, 2},  {7, 1},    {12.5, 3}, {4.5, 6.5}, {10, 7.5},
                                          {15, 8}, {1.5, 11}, {7, 12},   {12.5, 13}};
  Cell cell;
  for (const auto& point : kPoints)
    for (const int dx : {-16, 0, 16})
      for (const int dy : {-16, 0, 16}) {
        // Every point also counts 16 to each side, so the cells run on across the picture's edge.
        // From (0, 8) the point at (15, 8) is 1 away, not 15.
        const double d = std::hypot(x - point[0] - dx, y - point[1] - dy);
        if (d < cell.nearest) {
          // The old nearest becomes the second nearest; without this step `next` would miss it.
          cell.next = cell.nearest;
          cell.nearest = d;
        } else
          cell.next = std::min(cell.next, d);
      }
  return cell;
}

struct Point {
  double other = 0, shade = 1;  // how much of the second colour, how bright
};

// Each function answers for one pixel of a 16 by 16 picture. The first row is also the fallback
// for unknown names, so "plain" must stay there.
constexpr struct {
  std::string_view name;
  Point (*at)(int x, int y);
} kPatterns[] = {
    {"plain",
     [](int x, int y) {
       return Point{0, 0.97 + 0.05 * noise(x / 2, y / 2, 1)};
     }},
    {"fur",
     [](int x, int y) {
       // Strands three pixels long. Each column is shifted by its own noise, so that the breaks
       // don't line up into rows.
       return Point{0, 0.9 + 0.16 * noise(x, (y + int(noise(x, 0, 2) * 4)) / 3, 3)};
     }},
    {"shaggy",
     [](int x, int y) {
       const int down = y + int(noise(x / 2, 0, 4) * 5);
       return Point{0.25 * noise(x / 2, down / 5, 5), down % 5 == 0 ? 0.78 : 0.92 + 0.12 * noise(x, down / 4, 6)};
     }},
    {"wool",
     [](int x, int y) {
       // Doubled coordinates shrink the cells to half, and they repeat every 8 pixels: x = 9 gives
       // 18 % 16 = 2, the same as x = 1.
       const Cell c = cell(x * 2 % 16, y * 2 % 16);
       return Point{0, (c.next - c.nearest < 1.2 ? 0.93 : 1) + 0.04 * noise(x, y, 21)};
     }},
    {"patches",
     [](int x, int y) {
       static constexpr double kBlots[][3] = {{3, 3, 3.4}, {6, 5, 2.6}, {12.5, 9, 3.6}, {4, 13, 2.2}, {14, 1, 2}};
       bool inside = false;
       for (const auto& blot : kBlots) inside |= std::hypot(x - blot[0], y - blot[1]) < blot[2];
       return Point{inside ? 1.0 : 0.0, 0.96 + 0.06 * noise(x, y / 2, 7)};
     }},
    {"spots",
     [](int x, int y) {
       // Odd rows are moved by half the spacing of 4, and the last noise leaves out roughly one
       // spot in seven.
       const int row = y / 3, across = x + row % 2 * 2 + int(noise(x / 4, row, 8) * 2);
       const bool inside = across % 4 < 2 && y % 3 < 2 && noise(across / 4, row, 20) < 0.85;
       return Point{inside ? 0.85 : 0, 0.97 + 0.05 * noise(x, y, 9)};
     }},
    {"dots",
     [](int x, int y) {
       const int row = y / 2, across = x + row * 2 + int(noise(row, 0, 22) * 2);
       const bool inside = y % 2 == 0 && across % 4 == 0 && noise(across / 4, row, 23) < 0.9;
       return Point{inside ? 0.9 : 0, 0.96 + 0.06 * noise(x, y, 24)};
     }},
    {"net",
     [](int x, int y) {
       // The second colour fills the cells and the first remains as the lines between them;
       // "shell" does it the other way round.
       return Point{cell(x, y).next - cell(x, y).nearest > 1.3 ? 1.0 : 0.0, 0.97 + 0.05 * noise(x, y, 10)};
     }},
    {"stripes",
     [](int x, int y) {
       const int at = (x + (noise(0, y / 3, 11) > 0.5 ? 1 : 0)) % 4;
       return Point{at < 2 ? 1.0 : 0.0, 0.97 + 0.04 * noise(x, y, 12)};
     }},
    {"tiger",
     [](int x, int y) {
       // The wave can bring x down to -1. There & 3 gives 3, where % 4 would give -1 and break the
       // stripe.
       const int at = (x + int(1.5 * std::sin(y * 0.9))) & 3;
       return Point{at == 0 && y < 12 && noise(x / 4, y / 5, 13) < 0.85 ? 1.0 : 0.0, 0.95 + 0.08 * noise(x, y / 2, 14)};
     }},
    {"bands",
     [](int x, int) {
       return Point{x / 3 % 2 ? 1.0 : 0.0, 1.0};
     }},
    {"belly",
     [](int x, int y) {
       // Fades in over two rows: without noise, row 10 gets (10 - 8.5) / 2 = 0.75 and row 11 all
       // of the second colour.
       return Point{std::clamp((y - 8.5 - noise(x, 0, 15) * 2) / 2, 0.0, 1.0), 0.95 + 0.08 * noise(x, y / 2, 16)};
     }},
    {"scales",
     [](int x, int y) {
       const int at = (x + (y / 3 % 2) * 2) % 4;
       return Point{at == 0 || y % 3 == 2 ? 0.5 : 0, at == 1 && y % 3 == 0 ? 1.08 : 0.97};
     }},
    {"feathers",
     [](int x, int y) {
       const int at = (x + (y / 4 % 2) * 2) % 4;
       return Point{y % 4 == 3 && at != 0 ? 0.55 : 0, at == 0 ? 0.9 : 0.96 + 0.06 * noise(x, y / 4, 17)};
     }},
    {"shell",
     [](int x, int y) {
       const Cell c = cell(x, y);
       return Point{c.next - c.nearest < 1.1 ? 1.0 : 0.0, 1.08 - c.nearest * 0.04};
     }},
    {"hide",
     [](int x, int y) {
       return Point{0, 0.93 + 0.08 * noise(x / 3, y, 18) + (noise(x, y / 2, 19) > 0.93 ? -0.08 : 0)};
     }},
    // A dark eye with light in it; the second colour shows around.
    {"eye",
     [](int x, int y) {
       // A shade above 8 is a signal to paint_coat(), which then adds 235 to each part, so that
       // even a black eye gets its light.
       if (std::hypot(x - 10.5, y - 4.5) < 2.6) return Point{0, 9};
       return Point{x < 2 || x > 13 || y < 1 || y > 14 ? 1.0 : 0.0, 1};
     }},
};

}  // namespace

// Reads a pattern's name and two colours of six hex digits. In "fur-8a5a2b-000000" the dash is at
// 3, so the colours begin at 4 and 11.
Picture paint_coat(std::string_view text) {
  const size_t colors = std::min(text.find('-'), text.size());
  const std::string_view name = text.substr(0, colors);
  const auto color = [&](size_t from) {
    // Clamping the start keeps substr() from throwing on a short text; a colour that isn't there
    // reads as 0, black.
    return uint32_t(std::strtoul(std::string(text.substr(std::min(from, text.size()), 6)).c_str(), nullptr, 16));
  };
  const uint32_t one = color(colors + 1), other = color(colors + 8);
  auto pattern = std::ranges::find(kPatterns, name, [](const auto& row) { return row.name; });
  if (pattern == std::end(kPatterns)) pattern = kPatterns;
  Picture picture;
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const Point point = pattern->at(x, y);
      uint8_t* const to = picture.at(x, y);
      for (int part = 0; part < 3; ++part) {
        const int shift = 16 - part * 8;
        const double a = one >> shift & 255, b = other >> shift & 255;
        // What lies in shadow is a little bluer.
        const double shade = point.shade > 1 ? point.shade : 1 - (1 - point.shade) * (part == 2 ? 0.8 : 1);
        // With 200 and 100 mixed by 0.5 and a shade of 0.9, red gives 150 * 0.9 = 135 but blue 150
        // * 0.92 = 138. Shades go above 1, so the clamp must come before the cast, or bright
        // pixels would wrap to dark ones.
        to[part] = uint8_t(std::clamp((a + (b - a) * point.other) * shade + (point.shade > 8 ? 235 : 0), 0.0, 255.0));
      }
      to[3] = 255;
    }
  return picture;
}

}  // namespace web
