#include "web/land/hanging.h"

namespace web {
namespace {

constexpr int kSide = kSquareSide, kHigh = kSquareHigh;
constexpr int kWide = 8;    // nodes that lie open before a gap, or it is a hole in the ground that nobody looks into
constexpr int kNoCave = 8;  // nodes: a gap as high as that goes on in the next square
constexpr int kThick = 4;   // nodes; posts and walls are no thicker,
constexpr int kTall = 2;    // and more than so much higher than what is beside them

}  // namespace

bool Hanging::find(const std::vector<int>& tops, int lowest, bool has_ground) {
  if (!scan(tops, lowest) && has_ground) return false;
  look_through(has_ground);
  bool found = false;
  for (Column& column : columns_) {
    const Heights below = column.open & Heights::below(column.top);
    column.hangs = has_ground ? below.any() : column.all.any();
    if (column.hangs && has_ground) {
      column.ground = below.lowest() - 1;
      column.below = (column.firm & Heights::above(column.ground)).lowest() - 1;
    }
    found |= column.hangs;
  }
  if (found && has_ground) find_posts();
  return found;
}

/// Whether there is air below anything but trees: they stand by themselves, with all that lies on them or hangs there.
bool Hanging::scan(const std::vector<int>& tops, int lowest) {
  bool has_gap = false;
  for (int at = 0; at < kSide * kSide; ++at) {
    const int x = at % kSide, z = at / kSide;
    Column& column = columns_[size_t(at)] = {};
    int above = 0;
    bool in_tree = false;
    nodes_.go_down(x, z, tops[size_t(at)], lowest, [&](int y, ContentId id) {
      const FarLooks& looks = nodes_.looks(id);
      if (in_tree) column.all = column.all | (Heights::above(y) & Heights::below(above));  // leaves reach down to it
      column.all.add(y);
      above = y;
      in_tree |= looks.is_leaf;
      if (in_tree && (looks.is_leaf || looks.is_trunk || looks.is_thin)) return false;
      if (y > 0 && nodes_.looks(nodes_.id(x, y - 1, z)).is_leaf) return false;
      const int gap = column.top < 0 ? 0 : column.bottom - y - 1;
      has_gap |= gap > 0;
      if (gap >= kNoCave) column.tall = column.tall | (Heights::above(y) & Heights::below(column.bottom));
      in_tree = false;
      column.firm.add(y);
      column.top = std::max(column.top, y);
      column.bottom = y;
      return false;
    });
  }
  return has_gap;
}

/// Along straight lines, from the open into the open: below a bridge, but not into a cave.
void Hanging::look_through(bool has_ground) {
  for (const auto& [next, line] : {std::pair(1, kSide), {kSide, 1}})
    for (int i = 0; i < kSide; ++i) {
      Column* const first = &columns_[size_t(i * line)];
      std::array<Heights, kSide> there, back;
      look_along(first, next, has_ground, there);
      look_along(first + (kSide - 1) * next, -next, has_ground, back);
      for (int n = 0; n < kSide; ++n)
        first[n * next].open = first[n * next].open | (there[size_t(n)] & back[size_t(kSide - 1 - n)]);
    }
  for (Column& column : columns_) {
    column.open = column.open | Heights::above(column.top);
    if (!has_ground && column.bottom >= 0) column.open = column.open | Heights::below(column.bottom);
  }
}
/// What air one sees in each column of a line who looks along it from the first one.
void Hanging::look_along(const Column* first, int next, bool has_ground, std::array<Heights, kSide>& seen) {
  Heights now = first->tall;  // out of the next square
  for (int n = 0; n < kSide; ++n) {
    const Column& column = first[n * next];
    int top = -1, bottom = kHigh;
    for (int before = std::max(0, n - kWide); before < std::max(1, n); ++before) {
      const Column& other = first[before * next];
      top = std::max(top, other.top);
      if (other.bottom >= 0) bottom = std::min(bottom, other.bottom);
    }
    now = now | Heights::above(top);
    if (!has_ground) now = now | Heights::below(bottom);
    seen[size_t(n)] = now = now - column.firm;
  }
}

/// What is thin and tall counts as if it hung there, too, and so keeps its form.
void Hanging::find_posts() {
  std::vector<int> levels;
  for (const Column& column : columns_) levels.push_back(column.hangs ? column.ground : column.top);
  for (int at = 0; at < kSide * kSide; ++at) {
    Column& column = columns_[size_t(at)];
    if (column.hangs) continue;
    // How high it is on both sides of what is thin there.
    const auto beside = [&](int place, int step) {
      int thick = -1, high = -1;
      for (const int way : {-1, 1}) {
        int n = 1;
        while (n <= kThick && place + n * way >= 0 && place + n * way < kSide &&
               levels[size_t(at + n * way * step)] >= column.top - kTall)
          ++n;
        if (n > kThick || place + n * way < 0 || place + n * way >= kSide) return column.top;
        thick += n;
        high = std::max(high, levels[size_t(at + n * way * step)]);
      }
      return thick <= kThick ? high : column.top;
    };
    const int low = std::min(beside(at % kSide, 1), beside(at / kSide, kSide));
    if (column.top - low > kTall) {
      column.hangs = true;
      column.below = column.ground = low;
    }
  }
}

}  // namespace web
