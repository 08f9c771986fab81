#pragma once
#include "web/land/heights.h"

namespace web {

/// What hangs in the air of a square, with what carries it: bridges, platforms, houses on stilts, islands.
class Hanging {
 public:
  explicit Hanging(FarNodes& nodes) : nodes_(nodes), columns_(size_t(kSquareSide * kSquareSide)) {}

  /// Looks for it. `tops`: how high each column is, x fastest; nothing below `lowest` can be seen from beside. Without
  /// ground there is nothing but air below the square.
  bool find(const std::vector<int>& tops, int lowest, bool has_ground);
  /// From where on down one finds what stands on a column's ground, below what hangs there; none where nothing does.
  std::optional<int> below(size_t column) const {
    const Column& c = columns_[column];
    return c.hangs ? std::optional(c.below) : std::nullopt;
  }
  /// Its faces, as exact as fits in so many. For each block that has some there is a number that says where it is in
  /// the square and how many they are; then one for each of them. `tops`: those that look up, too.
  std::vector<int32_t> faces(size_t most, bool tops, FarColours& colours);

 private:
  struct Column {
    Heights all, firm;          // what is to be seen, and that without trees
    int top = -1, bottom = -1;  // of what is firm; −1: nothing is
    Heights tall;               // air between these, where there is more than in a cave
    Heights open;               // air that one sees from afar
    bool hangs = false;
    int below = -1, ground = -1;  // the highest place below what hangs there, and the ground; −1: there is none
  };
  /// The same in cells of one or more nodes each way.
  struct Grid {
    int side = 0, high = 1;  // cells along its edge; so many heights are alike
    struct Cell {
      Heights things, solid, open;
      Heights shade;  // where something is above
    };
    std::vector<Cell> cells;  // x fastest
    int step() const { return kSquareSide / side; }
    Grid halved() const;
    /// Where things have a face that looks east, north, up, west, south or down.
    std::array<std::vector<Heights>, 6> faces() const;
  };

  bool scan(const std::vector<int>& tops, int lowest);
  void look_through(bool has_ground);
  static void look_along(const Column* first, int next, bool has_ground, std::array<Heights, kSquareSide>& seen);
  void find_posts();
  ContentId node_in(const Grid& grid, int x, int y, int z) const;
  bool add_faces(const Grid& grid, size_t most, bool tops, FarColours& colours, std::vector<int32_t>& to) const;

  FarNodes& nodes_;
  std::vector<Column> columns_;  // x fastest
};

}  // namespace web
