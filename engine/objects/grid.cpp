#include "engine/objects/grid.h"

#include "engine/objects/objects.h"

namespace engine {
namespace {

size_t column_at(Vec3 pos) { return size_t((round_up(pos.x) >> 1 & 7) | (round_up(pos.z) >> 1 & 7) << 3); }

}  // namespace

void ObjectGrid::put(Block& block, Object& object) {
  const size_t column = column_at(object.pos);
  std::vector<Placed>& all = block.columns[column];
  object.spot = {&block, column, all.size()};
  all.push_back({object.pos, &object, object.ref()});
  block.filled |= 1ull << column;
}

void ObjectGrid::take(Object& object) {
  const auto [block, column, index] = object.spot;
  std::vector<Placed>& all = block->columns[column];
  all[index] = all.back();
  all[index].object->spot.index = index;
  all.pop_back();
  if (all.empty()) block->filled &= ~(1ull << column);
}

void ObjectGrid::enter(Object& object) {
  const Pos pos = block_of(round_pos(object.pos));
  auto& block = blocks_[pos];
  if (!block) block = std::make_unique<Block>(), block->pos = pos;
  ++block->count;
  put(*block, object);
}

void ObjectGrid::leave(Object& object) {
  Block& block = *object.spot.block;
  take(object);
  if (--block.count == 0) blocks_.erase(block.pos);
}

void ObjectGrid::follow(Object& object) {
  if (column_at(object.pos) == object.spot.column) {
    object.spot.block->columns[object.spot.column][object.spot.index].pos = object.pos;
    return;
  }
  take(object);
  put(*object.spot.block, object);
}

}  // namespace engine
