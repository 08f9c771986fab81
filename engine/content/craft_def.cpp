/*
 * Builds craft definitions from short strings. `shaped` cuts its text at each `/` and `shapeless`
 * takes one row; both pass rows through cells_of, which splits them into names. `cooking` and
 * `fuel` wrap their single item unsplit as a one-cell recipe.
 */
#include "engine/content/craft_def.h"

#include "engine/base/names.h"

namespace engine {
namespace {

std::vector<std::string> cells_of(std::string_view text) {
  std::vector<std::string> cells = NameList(text);
  for (std::string& cell : cells)
    if (cell == "-") cell.clear();
  return cells;
}

}  // namespace

CraftDef shaped(std::string_view output, std::string_view rows) {
  CraftDef def{.type = CraftType::shaped, .output = std::string(output)};
  while (true) {
    // Without a `/`, find gives npos and min makes it the length, so the last row is stored before
    // returning.
    const size_t end = std::min(rows.find('/'), rows.size());
    def.recipe.push_back(cells_of(rows.substr(0, end)));
    if (end == rows.size()) return def;
    rows.remove_prefix(end + 1);
  }
}
CraftDef shapeless(std::string_view output, std::string_view cells) {
  return {.type = CraftType::shapeless, .output = std::string(output), .recipe = {cells_of(cells)}};
}
CraftDef cooking(std::string_view output, std::string_view item, double cooktime) {
  return {
      .type = CraftType::cooking, .output = std::string(output), .recipe = {{std::string(item)}}, .cooktime = cooktime};
}
CraftDef fuel(std::string_view item, double burntime) {
  return {.type = CraftType::fuel, .recipe = {{std::string(item)}}, .burntime = burntime};
}

}  // namespace engine
