#include <algorithm>
#include <array>

#include "engine/world/light.h"

namespace engine {
namespace {

enum : uint8_t { kOpaque = 0, kDims = 1, kClear = 2 };  // how a cell passes the sun

/// A chunk's cells with a rim of opaque ones around, so that no step needs a check.
struct Grid {
  explicit Grid(int edge) : edge(edge), row(edge + 2), layer(row * row), passes(size_t(layer) * size_t(row)) {}
  size_t at(int x, int y, int z) const { return size_t((x + 1) + (y + 1) * row + (z + 1) * layer); }
  int edge, row, layer;
  std::vector<uint8_t> passes;
};

using Levels = std::vector<uint8_t>;
using Waiting = std::array<std::vector<uint32_t>, 16>;

/// Hands light on, brightest first.
void spread(const Grid& grid, Levels& levels, Waiting& waiting) {
  const int steps[6] = {1, -1, grid.row, -grid.row, grid.layer, -grid.layer};
  for (size_t level = 15; level > 1; --level) {
    for (const uint32_t from : waiting[level]) {
      if (levels[from] > level) continue;
      for (const int step : steps) {
        const auto to = uint32_t(int(from) + step);
        if (grid.passes[to] == kOpaque || levels[to] + 1u >= level) continue;
        levels[to] = uint8_t(level - 1);
        waiting[level - 1].push_back(to);
      }
    }
  }
}

/// The sun's straight way down, and which columns it enters in each block.
void shine(const Grid& grid, LandChunk& chunk, Levels& levels) {
  const int blocks = grid.edge / kBlock;
  const auto rows = [&](int x, int y, int z) -> uint16_t& {
    return chunk.sun[size_t((x / kBlock + blocks * (y / kBlock + blocks * (z / kBlock))) * kBlock + z % kBlock)];
  };
  for (int z = 0; z < grid.edge; ++z)
    for (int x = 0; x < grid.edge; ++x) {
      const auto column = uint16_t(1 << x % kBlock);
      bool enters = rows(x, grid.edge - 1, z) & column;
      for (int y = grid.edge - 1; y >= 0; --y) {
        if (y % kBlock == kBlock - 1) {
          uint16_t& row = rows(x, y, z);
          row = uint16_t(enters ? row | column : row & ~column);
        }
        if (!enters) continue;
        const size_t here = grid.at(x, y, z);
        levels[here] = grid.passes[here] == kClear ? 15 : grid.passes[here] == kDims ? 14 : 0;
        enters = levels[here] == 15;
      }
    }
}

}  // namespace

void light_chunk(LandChunk& chunk, const std::vector<NodeTraits>& traits) {
  Grid grid(chunk.max.x - chunk.min.x + 1);
  Levels sun(grid.passes.size()), lamps(grid.passes.size());
  Waiting waiting;
  const auto each_cell = [&](auto see) {
    size_t i = 0;
    for (int z = 0; z < grid.edge; ++z)
      for (int y = 0; y < grid.edge; ++y)
        for (int x = 0; x < grid.edge; ++x) see(chunk.cells[i++], grid.at(x, y, z));
  };

  each_cell([&](Cell cell, size_t at) {
    const NodeTraits& node = traits[cell.id];
    if (node.light) grid.passes[at] = node.sunlight_propagates ? kClear : kDims;
    if (node.light_source == 0) return;
    const int source = std::min<int>(node.light_source, 14);
    if (node.light) lamps[at] = uint8_t(source);
    waiting[size_t(source)].push_back(uint32_t(at));
  });
  spread(grid, lamps, waiting);

  for (auto& level : waiting) level.clear();
  shine(grid, chunk, sun);
  const int steps[6] = {1, -1, grid.row, -grid.row, grid.layer, -grid.layer};
  each_cell([&](Cell, size_t at) {
    const uint8_t level = sun[at];
    if (level < 14) return;
    for (const int step : steps) {
      const size_t to = size_t(ptrdiff_t(at) + step);
      if (grid.passes[to] == kOpaque || sun[to] + 1 >= level) continue;
      waiting[level].push_back(uint32_t(at));
      return;
    }
  });
  spread(grid, sun, waiting);
  each_cell([&](Cell& cell, size_t at) { cell.param1 = uint8_t(sun[at] | lamps[at] << 4); });
}

}  // namespace engine
