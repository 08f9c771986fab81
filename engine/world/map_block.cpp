/*
 * Keeps a block's cells shared between copies until one is written to: writing goes through
 * `take_own` or `renew`, which allocate unless the cells have a single owner, and both reset the
 * write number that is given out on demand.
 */
#include "engine/world/map_block.h"

#include <cstring>

namespace engine {

const std::array<Cell, 4096> BlockCells::kAllOpenAir = [] {
  std::array<Cell, 4096> cells;
  cells.fill(kOpenAir);
  return cells;
}();

std::vector<ContentId> BlockCells::ids() const {
  if (are_open_air()) return {kAir};
  thread_local std::vector<uint8_t> seen(1 << 16);  // all 0 between two calls
  uint8_t* const first = seen.data();
  const Cell* const cells = cells_;
  ContentId last = 0;
  for (size_t i = 0; i < size(); ++i) last = std::max(last, cells[i].id);
  for (size_t i = 0; i < size(); ++i) first[cells[i].id] = 1;
  std::vector<ContentId> found;
  // The highest number is marked and comes last, so memchr always finds something. Each mark is
  // cleared as it is found.
  for (uint8_t* next = first; next <= first + last; ++next) {
    next = static_cast<uint8_t*>(std::memchr(next, 1, size_t(first + last + 1 - next)));
    *next = 0;
    found.push_back(ContentId(next - first));
  }
  return found;
}

Cell* BlockCells::take_own() {
  // This second owner keeps the old cells alive for the copy and makes `renew` allocate new ones.
  const BlockCells shared = *this;
  std::copy(shared.begin(), shared.end(), renew());
  return own_.get();
}

Cell* BlockCells::renew() {
  if (!is_alone()) own_ = std::make_shared_for_overwrite<Cell[]>(size());
  cells_ = own_.get();
  writes_ = 0;
  return own_.get();
}

uint32_t BlockCells::number_writes() const {
  // Shared by all blocks, so that numbers differ between them too; the loop passes over 0, which
  // means none yet.
  static std::atomic<uint32_t> last = 0;
  while (!writes_) writes_ = ++last;
  return writes_;
}

}  // namespace engine
