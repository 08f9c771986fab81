// How a sketch of letters becomes a picture with light and an outline.
#include "web/paint/sketch.h"

#include <algorithm>
#include <vector>

namespace web {
namespace {

// Turns rows of letters into a lit, outlined picture of 16 by 16 points. draw_by picks the first
// shape whose words the name tells of, settles its two colours and hands the sketch to
// paint_sketch. That splits it into rows, centres them and asks the neighbours of each point for
// light, shade and outline, with the light coming from the upper left.
struct Paint {
  char letter;
  uint32_t rgb;
};
constexpr Paint kPaints[] = {
    {'w', 0x9a6b3f},  // wood
    {'n', 0x6b4630},  // dark wood, leather
    {'t', 0xd9b98a},  // tan
    {'W', 0xf4f1e8},  // white
    {'s', 0xb4bac4},  // steel
    {'d', 0x70757f},  // dark steel
    {'k', 0x33323c},  // black
    {'r', 0xc8453c}, {'o', 0xe58a35}, {'y', 0xf2cf4c}, {'g', 0x6ba046}, {'G', 0x3f7040},
    {'b', 0x4a6fc0}, {'c', 0x8fd3e2}, {'v', 0x8a5bb2}, {'p', 0xeaa5a8},
};

}  // namespace

void paint_sketch(Sketch sketch, const Colours& colours, Picture& picture, bool upside_down, bool outlined) {
  std::vector<std::string_view> rows;
  size_t wide = 0;
  while (!sketch.empty()) {
    const size_t end = std::min(sketch.find('\n'), sketch.size());
    if (end > 0) {
      rows.push_back(sketch.substr(0, end));
      wide = std::max(wide, end);
    }
    // The last row may have no newline; end is then the whole size, and remove_prefix must not go
    // past it.
    sketch.remove_prefix(std::min(end + 1, sketch.size()));
  }
  if (upside_down) std::reverse(rows.begin(), rows.end());
  // An odd point left over goes to the right or below: 11 rows get 2 free above and 3 below.
  const int left = (16 - int(wide)) / 2, top = (16 - int(rows.size())) / 2;
  const auto letter = [&](int x, int y) {
    x -= left;
    y -= top;
    if (y < 0 || y >= int(rows.size()) || x < 0 || x >= int(rows[size_t(y)].size())) return '.';
    return rows[size_t(y)][size_t(x)];
  };
  const auto colour = [&](char c) {
    if (c == '#' || c == '+' || c == '-') return colours.first;
    if (c == '*' || c == '^' || c == '=') return colours.second;
    for (const Paint& paint : kPaints)
      if (paint.letter == c) return Colour(paint.rgb);
    return Colour(0xff00ff);
  };
  const auto put = [&](int x, int y, Colour c) {
    uint8_t* const at = picture.at(x, y);
    at[0] = c.r;
    at[1] = c.g;
    at[2] = c.b;
    at[3] = c.a;
  };
  for (int y = 0; y < 16; ++y)
    for (int x = 0; x < 16; ++x) {
      const char c = letter(x, y);
      if (c != '.') {
        int level = c == '+' || c == '^' ? 2 : c == '-' || c == '=' ? -2 : 0;
        // A '+' open only to the left gets 2 + 1 = 3; open above and below as well, it is back at
        // 2.
        if (letter(x, y - 1) == '.' || letter(x - 1, y) == '.') ++level;
        if (letter(x, y + 1) == '.' || letter(x + 1, y) == '.') --level;
        put(x, y, Ramp(colour(c))[level]);
        continue;
      }
      if (!outlined) continue;
      // The first neighbour with a letter colours the outline: above, left, right, then below.
      for (const auto& [u, v] : {std::pair(x, y - 1), {x - 1, y}, {x + 1, y}, {x, y + 1}})
        if (const char beside = letter(u, v); beside != '.') {
          put(x, y, mix(Ramp(colour(beside))[-3], Colour(0x1c1826), 0.45));
          break;
        }
    }
}

bool draw_by(std::span<const Shape> shapes, std::string_view name, Picture& picture) {
  const auto shape = std::ranges::find_if(shapes, [&](const Shape& s) { return tells(name, s.words); });
  if (shape == shapes.end()) return false;
  // 0 means that none is given, so pure black can't be asked for in a shape.
  const Colour own = shape->first ? Colour(shape->first) : colour_of(name);
  paint_sketch(shape->sketch, {own, shape->second ? Colour(shape->second) : Ramp(own)[-1]}, picture);
  return true;
}

}  // namespace web
