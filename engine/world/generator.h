#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/map_block.h"

namespace engine {

/// A finished piece of land. Cells x fastest, then y, then z, lit.
struct LandChunk {
  Pos min, max;               // cells, both included
  std::vector<Cell> cells;    // none when all of it is open air
  std::vector<uint16_t> sun;  // 16 rows for each of its blocks, blocks x fastest, as in MapBlock
  std::vector<int> heights;   // of the surface, x fastest; empty when the chunk has none
  std::map<std::string, std::vector<Pos>, std::less<>> notices;  // kind or decoration id → positions
  uint64_t seed = 0;
  /// Once it is cut into map blocks, x fastest: each with its record for the storage.
  std::vector<std::pair<std::unique_ptr<MapBlock>, std::string>> blocks;
};

/// Makes land that is not stored yet. A function of seed and place alone; the world's only view of `mapgen`.
class Generator {
 public:
  virtual ~Generator() = default;
  /// The chunk's range of cells that holds a cell.
  virtual void chunk_bounds(Pos cell, Pos& min, Pos& max) const = 0;
  /// Begins the chunk that holds this cell in the background. Asking twice does no harm.
  virtual void request(Pos cell) = 0;
  /// The finished chunk; waits for it, and makes it when nobody asked before.
  virtual LandChunk take(Pos cell) = 0;
  /// The same for somebody who only looks, on any thread: it may be unlit, and what was asked for stays so.
  virtual LandChunk look(Pos cell) { return take(cell); }
  /// What the world wants done to chunks where and when they are made: on any thread.
  std::function<void(LandChunk&)> prepare;
};

}  // namespace engine
