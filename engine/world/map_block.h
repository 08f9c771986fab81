#pragma once
#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>
#include <map>
#include <memory>
#include <vector>

#include "engine/world/node.h"

namespace engine {

inline constexpr int kBlock = 16;
inline constexpr int kWorldEdge = 31000;
/// Cells that the outermost blocks hold, and nobody gets to.
constexpr bool is_beyond_edge(Pos p) {
  return p.x < -kWorldEdge || p.y < -kWorldEdge || p.z < -kWorldEdge || p.x > kWorldEdge || p.y > kWorldEdge ||
         p.z > kWorldEdge;
}

/// The map block of a cell, and a block's lowest cell.
constexpr Pos block_of(Pos p) { return {p.x >> 4, p.y >> 4, p.z >> 4}; }
constexpr Pos block_min(Pos block) { return {block.x * 16, block.y * 16, block.z * 16}; }
/// A cell's place in its block: x fastest, then y, then z.
constexpr int cell_index(Pos p) { return (p.x & 15) | (p.y & 15) << 4 | (p.z & 15) << 8; }

/// The cell's place in the world.
constexpr Pos cell_pos(Pos block, int index) {
  return {block.x * 16 + (index & 15), block.y * 16 + (index >> 4 & 15), block.z * 16 + (index >> 8)};
}

/// An entity at rest: what is kept of it while its block isn't active.
struct StoredEntity {
  std::string name;
  Vec3 pos, velocity, rotation;
  int hp = 0;
  std::string staticdata;
  int64_t since = 0;  // game time in µs when it was put to rest
};

struct TimerState {
  int64_t start = 0, due = 0;  // game time in µs
};

/// A block's 16³ nodes, x fastest, then y, then z. Copies share them until one is written to: what is being saved costs
/// nothing until then. Air under open sky is kept once for all blocks.
class BlockCells {
 public:
  const Cell& operator[](size_t index) const { return cells_[index]; }
  const Cell* begin() const { return cells_; }
  const Cell* end() const { return cells_ + size(); }
  static constexpr size_t size() { return 4096; }
  bool operator==(const BlockCells& other) const { return std::equal(begin(), end(), other.begin()); }
  bool are_open_air() const { return !own_; }
  /// Which node numbers they hold, lowest first.
  std::vector<ContentId> ids() const;
  /// To write to, at once: who writes later asks again.
  Cell* own() {
    writes_ = 0;
    return is_alone() ? own_.get() : take_own();
  }
  /// To write all of them.
  Cell* renew();
  /// Another number after each time that somebody asked to write; none comes back for other nodes, not even after the
  /// block was unloaded.
  uint32_t writes() const { return writes_ ? writes_ : number_writes(); }

  static constexpr Cell kOpenAir{kAir, 15, 0};

 private:
  /// Whoever had them, too, has read what it wanted before it let go of them.
  bool is_alone() const {
    if (own_.use_count() != 1) return false;
    std::atomic_thread_fence(std::memory_order_acquire);
    return true;
  }
  Cell* take_own();
  uint32_t number_writes() const;
  static const std::array<Cell, 4096> kAllOpenAir;
  std::shared_ptr<Cell[]> own_;  // none: open air
  const Cell* cells_ = kAllOpenAir.data();
  mutable uint32_t writes_ = 0;  // 0 = gets its number when somebody wants to know
};

/// Which cells of a block stop bodies. Each row has a bit for each x; rows go by y + 16·z.
struct Walls {
  using Rows = std::array<uint16_t, 256 + 3>;  // so that four can be read from anywhere
  Rows cubes{};                                // whole cells
  Rows others{};                               // nodes with boxes of their own
  void set(int cell, const NodeTraits& node) {
    const int row = cell >> 4, x = cell & 15, is_cube = node.walkable && node.full_cube;
    const auto write = [x](uint16_t& bits, int bit) { bits = uint16_t((bits & ~(1 << x)) | bit << x); };
    write(cubes[size_t(row)], is_cube);
    write(others[size_t(row)], node.walkable && !is_cube);
  }
  static uint64_t four_rows(const Rows& rows, size_t first) {
    uint64_t four;
    std::memcpy(&four, &rows[first], sizeof four);
    return four;
  }
};

/// A piece of the map with what belongs to it.
struct MapBlock {
  Pos pos;  // in blocks
  /// How far boxes of nodes go out of their cells, at most: of its own nodes, and with those of the blocks around.
  /// Those that have gone since it was loaded still count.
  struct Reach {
    BoxReach collision, selection;
  } reach, reach_around;
  std::shared_ptr<Walls> walls;  // none until the first body comes; see World::walls
  BlockCells cells;
  /// By x + 16·z: whether the sun enters that column from above.
  std::array<uint16_t, 16> sun{};
  std::map<int, NodeMeta> metas;       // by cell index
  std::map<int, TimerState> timers;    // by cell index
  std::vector<StoredEntity> entities;  // at rest here; while the block is active only those of unknown name
  std::vector<int> waiting_liquids;    // cell indices that liquids will look at again, saved with the block
  int64_t active_until = 0;            // game time when it last was active, in µs; −1 = never yet
  uint32_t known_load_modifiers = 0;   // generation of load-time modifiers that it has had
  int64_t needed_at = 0;               // game time when somebody last needed it, in µs
  size_t place = 0;                    // in the world's list of blocks
  bool active = false;
  ChangeMark changed;            // since it was last handed to storage
  ChangeMark rewritten;          // its cells, since `World::take_rewritten`
  bool stored_entities = false;  // its record in storage holds some
  /// Which node numbers it holds: at least these; may hold names that have gone since the last recount.
  std::vector<ContentId> holds;
  std::array<MapBlock*, 6> beside{};  // loaded neighbours, as kFaces
};

}  // namespace engine
