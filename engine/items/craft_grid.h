#pragma once
#include <string>
#include <vector>

#include "engine/items/item_stack.h"

namespace engine {

/// Rows of cells without empty rows and columns at the border.
template <class T>
struct CraftGrid {
  int width = 0, height = 0;
  std::vector<T> cells;

  const T& at(int x, int y) const { return cells[size_t(x + y * width)]; }
  template <class Empty>
  void trim(const Empty& is_empty) {
    int left = width, right = -1, top = height, bottom = -1;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        if (!is_empty(at(x, y))) {
          left = std::min(left, x);
          right = std::max(right, x);
          top = std::min(top, y);
          bottom = std::max(bottom, y);
        }
    CraftGrid trimmed{.width = std::max(0, right - left + 1), .height = std::max(0, bottom - top + 1)};
    for (int y = top; y <= bottom; ++y)
      for (int x = left; x <= right; ++x) trimmed.cells.push_back(std::move(cells[size_t(x + y * width)]));
    *this = std::move(trimmed);
  }
};

/// Whether an item serves a recipe's cell: a name, `group:a` or `group:a,b`.
bool serves(const Content& content, const ItemDef& item, std::string_view cell);

/// Whether each cell can have an item of its own.
bool assign_all(const Content& content, const std::vector<const ItemDef*>& items,
                const std::vector<std::string>& cells);

}  // namespace engine
