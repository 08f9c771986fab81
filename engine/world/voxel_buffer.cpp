/*
 * Copies an area of the world into flat arrays, lets the caller edit them, and puts the changes
 * back in bulk. The constructor loads the area and fills the arrays, write() sends the cells that
 * differ, and update_liquids() afterwards wakes liquids around the cells written so far.
 */
#include "engine/world/world.h"

namespace engine {

VoxelBuffer::VoxelBuffer(World& world, Pos a, Pos b) : world_(world) {
  const Box box = sorted_box(a, b);
  // The area grows to whole blocks: x from 5 to 20 becomes 0 to 31, which is 32 cells.
  min_ = block_min(block_of(round_pos(box.min())));
  max_ = block_min(block_of(round_pos(box.max()))) + Pos{15, 15, 15};
  size_ = max_ - min_ + Pos{1, 1, 1};
  world.load_area(min_, max_);

  // Cells of a block that can't be found keep kIgnore.
  before_.resize(size_t(size_.x) * size_t(size_.y) * size_t(size_.z), Cell{kIgnore});
  const Pos first = block_of(min_), last = block_of(max_);
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x; ++x)
        if (const MapBlock* const block = world.find_block({x, y, z}))
          for (int row = 0; row < 4096; row += 16)
            std::copy_n(&block->cells[size_t(row)], 16, &before_[index(cell_pos(block->pos, row))]);

  written_.resize(before_.size());
  ids.resize(before_.size());
  param1.resize(before_.size());
  param2.resize(before_.size());
  for (size_t i = 0; i < before_.size(); ++i) {
    ids[i] = before_[i].id;
    param1[i] = before_[i].param1;
    param2[i] = before_[i].param2;
  }
}

void VoxelBuffer::write() {
  std::vector<uint8_t> changed(before_.size());
  for (size_t i = 0; i < before_.size(); ++i) {
    // A different param1 alone isn't a change, and the world keeps its own param1 when a cell is
    // written.
    if (ids[i] == before_[i].id && param2[i] == before_[i].param2) continue;
    changed[i] = written_[i] = true;
    // A second write() thus sends only later edits, while written_ adds up over all writes.
    before_[i] = {ids[i], param1[i], param2[i]};
  }
  world_.write_cells(min_, max_, before_.data(), changed.data());
}

void VoxelBuffer::update_liquids() {
  // Only where there is some, or where it may be right outside.
  const auto row = size_t(size_.x), layer = row * size_t(size_.y);
  const auto is_liquid = [&](size_t i) { return world_.content.traits(before_[i].id).liquid; };
  const auto has_some = [&](size_t i) {
    return is_liquid(i) || is_liquid(i - 1) || is_liquid(i + 1) || is_liquid(i - row) || is_liquid(i + row) ||
           is_liquid(i - layer) || is_liquid(i + layer);
  };
  size_t i = 0;
  for (int z = min_.z; z <= max_.z; ++z)
    for (int y = min_.y; y <= max_.y; ++y)
      for (int x = min_.x; x <= max_.x; ++x, ++i) {
        if (!written_[i]) continue;
        const bool inside = x > min_.x && x < max_.x && y > min_.y && y < max_.y && z > min_.z && z < max_.z;
        // The edge test must come first: has_some looks at neighbours by index, and at i = 0 the
        // index i - 1 would lie outside the array.
        if (!inside || has_some(i)) world_.touch_liquids({x, y, z});
      }
}

}  // namespace engine
