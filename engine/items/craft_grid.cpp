/*
 * Decides whether items fit a recipe's cells. serves judges one item and one cell; assign_all
 * builds on it, handing out the items cell by cell and moving earlier ones when needed.
 */
#include "engine/items/craft_grid.h"

#include <functional>

namespace engine {

bool serves(const Content& content, const ItemDef& item, std::string_view cell) {
  if (!is_group(cell)) return !cell.empty() && content.resolve(cell) == item.name;
  // Cuts off `group:`; the item needs every group listed.
  cell.remove_prefix(6);
  while (true) {
    const size_t end = std::min(cell.find(','), cell.size());
    if (!item.groups.has(cell.substr(0, end))) return false;
    if (end == cell.size()) return true;
    cell.remove_prefix(end + 1);
  }
}

bool assign_all(const Content& content, const std::vector<const ItemDef*>& items,
                const std::vector<std::string>& cells) {
  if (items.size() != cells.size()) return false;
  if (items.size() == 1) return serves(content, *items[0], cells[0]);
  std::vector<int> cell_of(items.size(), -1);
  std::vector<bool> tried;
  // Gives a cell an item, and whoever had that item another one.
  const std::function<bool(int)> give = [&](int cell) {
    for (size_t i = 0; i < items.size(); ++i) {
      if (tried[i] || !serves(content, *items[i], cells[size_t(cell)])) continue;
      // Marked before the recursion, so a chain of moves can't come back to the same item.
      tried[i] = true;
      if (cell_of[i] >= 0 && !give(cell_of[i])) continue;
      cell_of[i] = cell;
      return true;
    }
    return false;
  };
  for (size_t cell = 0; cell < cells.size(); ++cell) {
    // Each new cell may move any item again.
    tried.assign(items.size(), false);
    if (!give(int(cell))) return false;
  }
  return true;
}

}  // namespace engine
