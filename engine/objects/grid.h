#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/objects/object_ref.h"
#include "engine/world/map_block.h"

namespace engine {

/// Objects by place: by map block, and in it by columns of 2 x 2 nodes, since most stand side by side.
class ObjectGrid {
 public:
  struct Placed {
    Vec3 pos;
    Object* object;
    ObjectRef ref;
  };
  struct Block {
    Pos pos;
    int count = 0;
    uint64_t filled = 0;  // which of its columns hold any
    std::array<std::vector<Placed>, 64> columns;
  };
  /// Where an object stands in the grid.
  struct Spot {
    Block* block = nullptr;
    size_t column = 0, index = 0;
  };

  void enter(Object& object);
  void leave(Object& object);
  /// After a move within its block.
  void follow(Object& object);
  void clear() { blocks_.clear(); }

  const Block* find(Pos block) const {
    const auto at = blocks_.find(block);
    return at == blocks_.end() ? nullptr : at->second.get();
  }

  /// For each in the columns that the box touches. `see` neither adds, moves nor removes any. It goes faster when
  /// `home`, the block of whoever asks, is at hand.
  template <class See>
  void each_near(Vec3 min, Vec3 max, See see, const Block* home = nullptr) const {
    if (!(min.x <= max.x && min.y <= max.y && min.z <= max.z)) return;
    const Pos low = round_pos(min), high = round_pos(max), first = block_of(low), last = block_of(high);
    const double count = (last.x - first.x + 1.0) * (last.y - first.y + 1.0) * (last.z - first.z + 1.0);
    if (count > double(blocks_.size())) {
      for (const auto& [pos, block] : blocks_)
        if (pos.x >= first.x && pos.y >= first.y && pos.z >= first.z && pos.x <= last.x && pos.y <= last.y &&
            pos.z <= last.z)
          each_in(*block, low, high, see);
      return;
    }
    for (int z = first.z; z <= last.z; ++z)
      for (int y = first.y; y <= last.y; ++y)
        for (int x = first.x; x <= last.x; ++x)
          if (const Block* const block = home && home->pos == Pos{x, y, z} ? home : find({x, y, z}))
            each_in(*block, low, high, see);
  }

 private:
  template <class See>
  static void each_in(const Block& block, Pos low, Pos high, See& see) {
    const Pos corner = block_min(block.pos);
    const int x1 = std::max(0, low.x - corner.x) / 2, x2 = std::min(kBlock - 1, high.x - corner.x) / 2;
    const int z1 = std::max(0, low.z - corner.z) / 2, z2 = std::min(kBlock - 1, high.z - corner.z) / 2;
    const uint64_t row = 0xFFu >> (7 - x2 + x1) << x1, rows = 0x0101010101010101u >> 8 * (7 - z2 + z1) << 8 * z1;
    for (uint64_t columns = block.filled & row * rows; columns; columns &= columns - 1)
      for (const Placed& placed : block.columns[size_t(std::countr_zero(columns))]) see(placed);
  }
  static void put(Block& block, Object& object);
  static void take(Object& object);

  std::unordered_map<Pos, std::unique_ptr<Block>, PosHash> blocks_;
};

}  // namespace engine
