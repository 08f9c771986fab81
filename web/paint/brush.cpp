// How points are put on a picture, and what seems to be chance.
#include "web/paint/brush.h"

#include <algorithm>
#include <cmath>

namespace web {
namespace {

// Sets points in a picture of four bytes each and supplies repeatable noise for them. A Brush
// hashes its texture's name once into a seed; dice mixes the seed with two numbers, and cloud
// blends several dice into soft noise. Boxes, lines and rows of letters all end in put, whose
// bounds check lets them run over the edge. Later strokes replace what earlier ones left, so the
// order of calls shapes the result.
uint32_t mixed(uint32_t h) {
  h ^= h >> 16;
  h *= 0x7feb352du;
  h ^= h >> 15;
  h *= 0x846ca68bu;
  return h ^ h >> 16;
}

uint32_t hash(std::string_view text) {
  uint32_t h = 2166136261u;
  for (const char c : text) h = (h ^ uint8_t(c)) * 16777619u;
  return h;
}

}  // namespace

// The frame does not enter the seed, so noise stays the same from frame to frame unless the caller
// mixes it in. The picture is held by reference and must outlive the brush.
Brush::Brush(std::string_view texture, Picture& picture, int frame_)
    : name(texture), frame(frame_), ramp(colour_of(texture)), picture_(picture), seed_(hash(texture)) {}

// Only a digit right before the first-from-the-end dot, or at the very end, counts: `wheat_5.png`
// gives 5, `wheat_12.png` gives 2, `wheat_5_top.png` gives 0.
int Brush::stage() const {
  const size_t end = name.find_last_of("0123456789"), dot = name.rfind('.');
  return end == name.npos || end + 1 != std::min(dot, name.size()) ? 0 : name[end] - '0';
}

int Brush::dice(int sides, int x, int y) const {
  return int(mixed(seed_ + uint32_t(x) * 0x9e3779b9u + uint32_t(y) * 0x85ebca6bu) % uint32_t(sides));
}

double Brush::cloud(int x, int y, int wide, int high, int kind) const {
  // The mask wraps the grid of knots, which makes the noise seamless: with `wide` 4 there are
  // columns 0 to 3, and column 4 is 0 again. It works only while 16 / `wide` is a power of two.
  const auto knot = [&](int column, int row) {
    return dice(1024, (column & (16 / wide - 1)) + kind * 64 + 1000, (row & (16 / high - 1)) + high * 64) / 1023.0;
  };
  const auto soft = [](double t) { return t * t * (3 - 2 * t); };
  x &= 15;
  y &= 15;
  const int column = x / wide, row = y / high;
  const double right = soft((x % wide + 0.5) / wide), down = soft((y % high + 0.5) / high);
  const double above = knot(column, row) * (1 - right) + knot(column + 1, row) * right;
  const double below = knot(column, row + 1) * (1 - right) + knot(column + 1, row + 1) * right;
  return above * (1 - down) + below * down;
}

void Brush::put(int x, int y, Colour colour) {
  if (x < 0 || y < 0 || x >= picture_.width || y >= picture_.height) return;
  uint8_t* const at = picture_.at(x, y);
  at[0] = colour.r;
  at[1] = colour.g;
  at[2] = colour.b;
  at[3] = colour.a;
}
void Brush::clear(int x, int y) {
  if (x >= 0 && y >= 0 && x < picture_.width && y < picture_.height) picture_.at(x, y)[3] = 0;
}
bool Brush::empty(int x, int y) const {
  return x < 0 || y < 0 || x >= picture_.width || y >= picture_.height || picture_.at(x, y)[3] == 0;
}

void Brush::fill(const Ramp& with, int x, int y, int wide, int high, int level) {
  for (int row = y; row < y + high; ++row)
    for (int column = x; column < x + wide; ++column) put(column, row, with[level]);
}

void Brush::raised(const Ramp& with, int x, int y, int wide, int high, int level) {
  fill(with, x, y, wide, high, level);
  fill(with, x, y, wide, 1, level + 1);
  fill(with, x, y, 1, high, level + 1);
  fill(with, x, y + high - 1, wide, 1, level - 2);
  // Drawn last, so the right edge takes both of its corners.
  fill(with, x + wide - 1, y, 1, high, level - 1);
}

void Brush::line(const Ramp& with, double x0, double y0, double x1, double y1, int from_level, int to_level) {
  // One step for each point of the longer side: from (0, 0) to (3, 1) takes 3 steps and sets 4
  // points. At least 1, or a line without length would divide by zero.
  const int steps = std::max(1, int(std::ceil(std::max(std::abs(x1 - x0), std::abs(y1 - y0)))));
  for (int i = 0; i <= steps; ++i) {
    const double part = double(i) / steps;
    put(int(std::floor(x0 + (x1 - x0) * part)), int(std::floor(y0 + (y1 - y0) * part)),
        with[int(std::lround(from_level + (to_level - from_level) * part))]);
  }
}

void Brush::draw(std::initializer_list<std::string_view> rows, int x, int y, const Ramp& first, const Ramp& second,
                 const Ramp& third) {
  for (const std::string_view row : rows) {
    for (int column = 0; column < int(row.size()); ++column) {
      const char c = row[size_t(column)];
      if (c >= '0' && c <= '6') put(x + column, y, first[c - '3']);
      if (c >= 'a' && c <= 'g') put(x + column, y, second[c - 'd']);
      if (c >= 'A' && c <= 'G') put(x + column, y, third[c - 'D']);
    }
    ++y;
  }
}

}  // namespace web
