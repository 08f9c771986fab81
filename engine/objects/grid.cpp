/*
 * Keeps each piece's objects in one list sorted by column, and changes it without sorting anew. An
 * object's `piece`, `column` and `index` must always tell where it stands in there. `pieces_` owns
 * the pieces, while `found_` only remembers lookups, so it is corrected whenever a piece comes or
 * goes.
 */
#include "engine/objects/grid.h"

#include <utility>

namespace engine {
namespace {

// Node x = 5, z = 3 gives 2 | 1 << 3 = 10. The mask also suits negative places: -1 becomes 7, the
// last in its row.
int column_at(Vec3 pos) { return (round_up(pos.x) >> 1 & 7) | (round_up(pos.z) >> 1 & 7) << 3; }

}  // namespace

/// Each column on the way gives one of its own, so that the list stays whole.
void ObjectGrid::change_column(Object& object, int to) {
  GridPiece& piece = *object.piece;
  const Placed moved = piece.all[size_t(object.index)];
  int gap = object.index;
  const auto fill_from = [&](int from) {
    if (from == gap) return;
    piece.all[size_t(gap)] = piece.all[size_t(from)];
    piece.all[size_t(gap)].object->index = gap;
    gap = from;
  };
  // Going up, the last of each column fills the gap; going down, the first does. In a b | c d,
  // moving a to the third column gives b | d c | a.
  for (; object.column < to; ++object.column) fill_from(--piece.starts[size_t(object.column + 1)]);
  for (; object.column > to; --object.column) fill_from(piece.starts[size_t(object.column)]++);
  piece.all[size_t(gap)] = moved;
  object.index = gap;
}

void ObjectGrid::enter(Object& object) {
  const Pos pos = piece_of(round_pos(object.pos));
  auto& piece = pieces_[pos];
  if (!piece) {
    piece = std::make_unique<GridPiece>();
    piece->pos = pos;
    found_[found_index(pos)] = {pos, piece.get()};
  }
  object.piece = piece.get();
  // Begins behind the last column, where appending shifts nobody.
  object.column = GridPiece::kColumns;
  object.index = int(piece->all.size());
  piece->all.push_back({object.pos, &object, object.ref()});
  change_column(object, column_at(object.pos));
}

void ObjectGrid::leave(Object& object) {
  // Brings it to the very end, so that `pop_back` removes just this one.
  change_column(object, GridPiece::kColumns);
  object.piece->all.pop_back();
  if (!object.piece->all.empty()) return;
  const Pos pos = object.piece->pos;
  // Otherwise `find` would still return the erased piece.
  found_[found_index(pos)] = {pos, nullptr};
  pieces_.erase(pos);
}

void ObjectGrid::follow(Object& object) {
  if (piece_of(round_pos(object.pos)) != object.piece->pos) {
    // Works after the move, since `leave` goes by the stored piece and index, not by `pos`.
    leave(object);
    enter(object);
    return;
  }
  object.piece->all[size_t(object.index)].pos = object.pos;
  if (const int column = column_at(object.pos); column != object.column) change_column(object, column);
}

void ObjectGrid::clear() {
  pieces_.clear();
  found_.fill({});
}

const GridPiece* ObjectGrid::look_up(Pos pos) const {
  const auto at = pieces_.find(pos);
  return (found_[found_index(pos)] = {pos, at == pieces_.end() ? nullptr : at->second.get()}).piece;
}

}  // namespace engine
