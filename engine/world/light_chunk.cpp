/*
 * Lights a cube of cells from nothing, in a grid of one byte per cell that lasts for one call.
 * Lamps come first, if there are any: their light spreads, is put aside, and the grid goes back to
 * unlit cells. Then the sun goes straight down the columns, lit cells beside darker ones are
 * found, and their light spreads in the same way. At the end both halves replace the cells' former
 * param1. The chunk needs its cells filled in and an edge that is a multiple of a block's.
 */
#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

#include "engine/world/light.h"

namespace engine {
namespace {

// A cell in one byte: its light in the low bits, and how it lets the sun pass.
enum : uint8_t { kOpaque = 0, kDims = 16, kClear = 32 };
constexpr int kLevel = 15;

/// A chunk's cells with a rim of opaque ones around, so that no step needs a check.
struct Grid {
  // The rim stays 0, which is opaque, so spreading stops there by itself. An edge of 16 gives rows
  // of 18, layers of 324 and 5832 bytes in all, with cell 0, 0, 0 at 343.
  explicit Grid(int edge) : edge(edge), row(edge + 2), layer(row * row), cells(size_t(layer) * size_t(row)) {}
  size_t at(int x, int y, int z) const { return size_t((x + 1) + (y + 1) * row + (z + 1) * layer); }
  int edge, row, layer;
  std::vector<uint8_t> cells;
};

bool all_are(const uint8_t* cells, int count, uint8_t what) {
  uint8_t others = 0;
  for (int i = 0; i < count; ++i) others |= cells[i] ^ what;
  return others == 0;
}

using Waiting = std::array<std::vector<uint32_t>, 16>;

/// Hands light on, brightest first.
void spread(Grid& grid, Waiting& waiting) {
  const int steps[6] = {1, -1, grid.row, -grid.row, grid.layer, -grid.layer};
  uint8_t* const cells = grid.cells.data();
  // Each level adds only to the next lower list, so the one being walked never grows. Level 1 has
  // nothing left to give.
  for (size_t level = 15; level > 1; --level) {
    std::vector<uint32_t>& next = waiting[level - 1];
    for (const uint32_t from : waiting[level]) {
      if (size_t(cells[from] & kLevel) > level) continue;
      for (const int step : steps) {
        const auto to = uint32_t(int(from) + step);
        const uint8_t there = cells[to];
        // At level 9 a neighbour with 7 rises to 8, and one with 8 is left as it is.
        if (there < kDims || (there & kLevel) + 1u >= level) continue;
        cells[to] = uint8_t((there & ~kLevel) | (level - 1));
        next.push_back(to);
      }
    }
  }
}

/// The sun's straight way down, and which columns it enters in each block. Answers how far down each column is lit.
std::vector<int> shine(Grid& grid, LandChunk& chunk) {
  const int edge = grid.edge, blocks = edge / kBlock;
  // The rim keeps its -1, so it never raises the maximum in find_shadows. Inside the chunk, a
  // value of `edge` means that the column got no sun at all.
  std::vector<int> lit(size_t(grid.row) * size_t(grid.row), -1);
  std::vector<uint8_t> enters(static_cast<size_t>(edge));
  for (int z = 0; z < edge; ++z) {
    const auto rows = [&](int x, int y) -> uint16_t& {
      return chunk.sun[size_t((x / kBlock + blocks * (y / kBlock + blocks * (z / kBlock))) * kBlock + z % kBlock)];
    };
    int* const lowest = &lit[size_t(1 + (z + 1) * grid.row)];
    int open = 0;
    for (int x = 0; x < edge; ++x) {
      open += enters[size_t(x)] = rows(x, edge - 1) >> x % kBlock & 1;
      lowest[x] = edge;
    }
    for (int y = edge - 1; y >= 0; --y) {
      if (y % kBlock == kBlock - 1)
        for (int x = 0; x < edge; x += kBlock) {
          uint16_t row = 0;
          for (int i = 0; i < kBlock; ++i) row = uint16_t(row | enters[size_t(x + i)] << i);
          rows(x, y) = row;
        }
      // Goes on rather than leaving the loop, as the blocks below still need their rows filled
      // with zeros.
      if (open == 0) continue;
      uint8_t* const cells = &grid.cells[grid.at(0, y, z)];
      if (open == edge && all_are(cells, edge, kClear)) {
        std::fill_n(cells, edge, uint8_t(kClear | 15));
        std::fill_n(lowest, edge, y);
        continue;
      }
      for (int x = 0; x < edge; ++x) {
        if (!enters[size_t(x)]) continue;
        if (cells[x] == kClear) {
          cells[x] = kClear | 15;
          lowest[x] = y;
          continue;
        }
        // The column's sun ends here. A node that dims still takes 14, an opaque one nothing.
        enters[size_t(x)] = 0;
        --open;
        if (cells[x] == kDims) {
          cells[x] = kDims | 14;
          lowest[x] = y;
        }
      }
    }
  }
  return lit;
}

/// Lit cells beside darker ones that let light in: all of them lie no higher than a neighbouring column's light ends.
void find_shadows(const Grid& grid, const std::vector<int>& lit, Waiting& waiting) {
  const int steps[6] = {1, -1, grid.row, -grid.row, grid.layer, -grid.layer};
  for (int z = 0; z < grid.edge; ++z)
    for (int x = 0; x < grid.edge; ++x) {
      const int* const low = &lit[size_t(x + 1 + (z + 1) * grid.row)];
      // Above the highest of these ends, nothing beside the column can still take light. With sun
      // down to 5 here and to 20 in the next column, y 5 to 20 are looked at.
      const int end = std::min(grid.edge - 1, std::max({*low, low[1], low[-1], low[grid.row], low[-grid.row]}));
      for (int y = *low; y <= end; ++y) {
        const size_t at = grid.at(x, y, z);
        const int level = grid.cells[at] & kLevel;
        for (const int step : steps) {
          const uint8_t there = grid.cells[size_t(ptrdiff_t(at) + step)];
          if (there < kDims || (there & kLevel) + 1 >= level) continue;
          waiting[size_t(level)].push_back(uint32_t(at));
          break;
        }
      }
    }
}

}  // namespace

void light_chunk(LandChunk& chunk, const std::vector<NodeTraits>& traits) {
  const int edge = chunk.max.x - chunk.min.x + 1;
  Grid grid(edge);
  Waiting waiting;
  bool lamps = false;
  const auto each_row = [&](auto see) {
    Cell* row = chunk.cells.data();
    for (int z = 0; z < edge; ++z)
      for (int y = 0; y < edge; ++y, row += edge) see(row, grid.at(0, y, z));
  };
  // Marks lamps only while the rows are read. It is cleared again below, because shine compares
  // whole bytes with kClear and kDims.
  constexpr uint8_t kShines = 64;
  std::vector<uint8_t> passes(traits.size());
  for (size_t id = 0; id < traits.size(); ++id)
    passes[id] = uint8_t((!traits[id].light                ? kOpaque
                          : traits[id].sunlight_propagates ? kClear
                                                           : kDims) |
                         (traits[id].light_source > 0 ? kShines : 0));
  std::vector<uint32_t> bits(static_cast<size_t>(edge));  // a row's cells, each as one number: so they go quickly
  const auto read = [&](const Cell* row) { std::memcpy(bits.data(), row, bits.size() * sizeof(Cell)); };
  each_row([&](const Cell* row, size_t at) {
    uint8_t* const cells = &grid.cells[at];
    read(row);
    uint32_t others = 0;
    for (const uint32_t cell : bits) others |= cell ^ bits[0];
    uint8_t shines = passes[row[0].id];
    if (others == 0)
      std::fill_n(cells, edge, shines);
    else
      for (int x = 0; x < edge; ++x) shines |= cells[x] = passes[row[x].id];
    if (!(shines & kShines)) return;
    lamps = true;
    for (int x = 0; x < edge; ++x)
      if (cells[x] & kShines) {
        cells[x] ^= kShines;
        waiting[std::min<size_t>(traits[row[x].id].light_source, 14)].push_back(uint32_t(at) + uint32_t(x));
      }
  });

  std::vector<uint8_t> lamp_light;
  if (lamps) {
    const std::vector<uint8_t> dark = grid.cells;
    // An opaque lamp stays at 0 itself, but it still waits in its list and so lights its
    // neighbours.
    for (size_t level = 1; level < waiting.size(); ++level)
      for (const uint32_t at : waiting[level])
        if (grid.cells[at] != kOpaque) grid.cells[at] = uint8_t(grid.cells[at] | level);
    spread(grid, waiting);
    lamp_light = std::exchange(grid.cells, dark);
    for (auto& level : waiting) level.clear();
  }
  const std::vector<int> lit = shine(grid, chunk);
  find_shadows(grid, lit, waiting);
  spread(grid, waiting);

  // Setting param1 alone shows where it lies in the number, whatever the byte order. This compiles
  // only while a Cell is as large as a uint32_t.
  constexpr uint32_t kLight = std::bit_cast<uint32_t>(Cell{0, 255, 0});
  constexpr int kShift = std::countr_zero(kLight);
  each_row([&](Cell* row, size_t at) {
    const uint8_t* const sun = &grid.cells[at];
    read(row);
    for (size_t x = 0; x < bits.size(); ++x) bits[x] = (bits[x] & ~kLight) | uint32_t(sun[x] & kLevel) << kShift;
    std::memcpy(static_cast<void*>(row), bits.data(), bits.size() * sizeof(Cell));
    if (!lamps) return;
    // The cast drops the bits above the light: for a clear cell at 5, 0x25 << 4 is 0x250, which
    // leaves 0x50, and with sun 15 the cell gets 0x5F.
    for (int x = 0; x < edge; ++x) row[x].param1 = uint8_t(row[x].param1 | lamp_light[at + size_t(x)] << 4);
  });
}

}  // namespace engine
