#pragma once
#include <algorithm>
#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/objects/objects.h"

namespace engine {

/// An object in the grid, with what most only ask for at hand.
struct Placed {
  Vec3 pos;
  Object* object;
  ObjectRef ref;
};

/// The objects in a piece of the world, 16 x 64 x 16 nodes, by columns 2 nodes wide: most stand side by side. Column
/// after column in one list, x fastest, so that those of neighbouring columns are found in one go.
struct GridPiece {
  static constexpr int kColumns = 64;
  Pos pos;
  std::array<int, kColumns + 1> starts{};  // where each column begins; behind the last is where objects come and go
  std::vector<Placed> all;
};

/// Objects by place.
class ObjectGrid {
 public:
  void enter(Object& object);
  void leave(Object& object);
  /// After a move.
  void follow(Object& object);
  void clear();

  /// Which piece holds a cell. The ground and what goes about on it mostly lie in one.
  static constexpr Pos piece_of(Pos cell) { return {cell.x >> 4, (cell.y + 32) >> 6, cell.z >> 4}; }
  const GridPiece* find(Pos piece) const {
    const Found& found = found_[found_index(piece)];
    return found.pos == piece ? found.piece : look_up(piece);
  }

  /// For each in the columns that the box touches. `see` neither adds, moves nor removes any.
  template <class See>
  void each_near(Vec3 min, Vec3 max, See see) const {
    if (!(min.x <= max.x && min.y <= max.y && min.z <= max.z)) return;
    const Pos low = round_pos(min), high = round_pos(max), first = piece_of(low), last = piece_of(high);
    const double count = (last.x - first.x + 1.0) * (last.y - first.y + 1.0) * (last.z - first.z + 1.0);
    if (count > double(pieces_.size())) {
      for (const auto& [pos, piece] : pieces_)
        if (pos.x >= first.x && pos.y >= first.y && pos.z >= first.z && pos.x <= last.x && pos.y <= last.y &&
            pos.z <= last.z)
          each_in(*piece, low, high, see);
      return;
    }
    for (int z = first.z; z <= last.z; ++z)
      for (int y = first.y; y <= last.y; ++y)
        for (int x = first.x; x <= last.x; ++x)
          if (const GridPiece* const piece = find({x, y, z})) each_in(*piece, low, high, see);
  }

 private:
  template <class See>
  static void each_in(const GridPiece& piece, Pos low, Pos high, See& see) {
    const int x = piece.pos.x * 16, z = piece.pos.z * 16;
    const int x1 = std::max(0, low.x - x) / 2, x2 = std::min(15, high.x - x) / 2;
    const int z1 = std::max(0, low.z - z) / 2, z2 = std::min(15, high.z - z) / 2;
    for (int row = 8 * z1; row <= 8 * z2; row += 8)
      for (int i = piece.starts[size_t(row + x1)], end = piece.starts[size_t(row + x2 + 1)]; i < end; ++i)
        see(piece.all[size_t(i)]);
  }
  static void change_column(Object& object, int to);

  /// Looked up lately, by the low bits of its place: where there is none, too.
  struct Found {
    Pos pos{INT32_MIN, 0, 0};
    const GridPiece* piece = nullptr;
  };
  static size_t found_index(Pos piece) { return size_t((piece.x & 7) | (piece.y & 3) << 3 | (piece.z & 7) << 5); }
  const GridPiece* look_up(Pos piece) const;
  mutable std::array<Found, 256> found_;

  std::unordered_map<Pos, std::unique_ptr<GridPiece>, PosHash> pieces_;
};

}  // namespace engine
