/*
 * Keeps the recipes and finds the one that a grid of items makes. register_craft checks a
 * definition and stores it with its cells brought into a form that can be compared;
 * get_craft_result reduces its input in a like way, asks match for the recipe and works out the
 * output, the time and what stays behind. Until the content is frozen, match goes through all
 * recipes of a method; afterwards it asks the index for those filed under the items at hand. The
 * index is dropped when recipes change and built again on demand.
 */
#include "engine/items/crafting.h"

#include <algorithm>
#include <cmath>

#include "engine/content/checks.h"
#include "engine/items/craft_grid.h"

namespace engine {
namespace {

constexpr int kNewTool = 65536;  // what a new tool can wear

CraftMethod method_of(CraftType type) {
  return type == CraftType::cooking ? CraftMethod::cooking
         : type == CraftType::fuel  ? CraftMethod::fuel
                                    : CraftMethod::normal;
}

// Pads short rows to the widest one, so cell (x, y) is at x + y * width: {a, b} and {c} become a,
// b, c and an empty cell.
CraftGrid<std::string> rows_of(const CraftDef& def) {
  CraftGrid<std::string> grid{.height = int(def.recipe.size())};
  for (const auto& row : def.recipe) grid.width = std::max(grid.width, int(row.size()));
  for (const auto& row : def.recipe) {
    grid.cells.insert(grid.cells.end(), row.begin(), row.end());
    grid.cells.resize(grid.cells.size() + size_t(grid.width) - row.size());
  }
  return grid;
}

std::string title(const CraftDef& def) {
  if (!def.output.empty()) return "recipe for " + def.output;
  return "recipe with " + (def.recipe.empty() || def.recipe[0].empty() ? "nothing" : def.recipe[0][0]);
}

void check(const DefinitionCheck& is, const CraftDef& def) {
  const auto rows = rows_of(def);
  const auto filled = std::count_if(rows.cells.begin(), rows.cells.end(), [](auto& cell) { return !cell.empty(); });
  const bool single = def.type == CraftType::cooking || def.type == CraftType::fuel;
  if (def.type == CraftType::shaped)
    is.require(rows.width <= 3 && rows.height <= 3, "recipe", "more than 3 rows or columns");
  if (def.type == CraftType::shapeless) is.require(filled <= 9, "recipe", "more than 9 items");
  if (single) is.require(filled == 1, "recipe", "must be one item");
  if (def.type != CraftType::toolrepair) is.require(filled > 0, "recipe", "empty");
  if (def.type != CraftType::toolrepair && def.type != CraftType::fuel)
    is.require(!ItemStack(def.output).empty(), "output", "\"" + def.output + "\" is no item string");
  is.at_least("cooktime", def.cooktime, 0);
  is.at_least("burntime", def.burntime, 0);
  is.within("additional_wear", def.additional_wear, -1, 1);
  for (const auto& [used, back] : def.replacements)
    is.require(!used.empty() && !ItemStack(back).empty(), "replacements", "\"" + back + "\" is no item string");
}

}  // namespace

struct Crafting::Craft {
  CraftDef def;
  ItemStack output;
  CraftGrid<std::string> cells;  // trimmed; in one row without empty ones for all but `shaped`
  bool has_groups;
  uint32_t number;  // by registration

  /// Which of two recipes that match counts.
  bool before(const Craft& o) const {
    // The order of CraftType comes first, then exact names before groups, then the earlier
    // registration.
    if (def.type != o.def.type) return def.type < o.def.type;
    if (has_groups != o.has_groups) return o.has_groups;
    return number < o.number;
  }
};

struct Crafting::Grid {
  struct Cell {
    const ItemStack* stack = nullptr;
    const ItemDef* def = nullptr;
  };
  CraftGrid<Cell> cells{};
  std::vector<const ItemDef*> items{};  // the filled ones
  // Runs parallel to `items` and points into the caller's input, which must outlive the grid.
  std::vector<const ItemStack*> stacks{};
};

/// Recipes by what they give, and after the freeze by what they take: each stands with the rarest of its cells.
struct Crafting::Index {
  Index(const Content& content, const std::vector<std::unique_ptr<Craft>>& crafts)
      : content(content), revision(content.revision()) {
    // The views point into the crafts' own strings, so an index must not be used after the crafts
    // it was made from are gone.
    std::unordered_map<std::string_view, int> uses;
    for (const auto& craft : crafts) {
      if (!craft->output.empty()) by_output[content.resolve(craft->output.name())].push_back(craft.get());
      for (const std::string& cell : craft->cells.cells) ++uses[cell];
    }
    if (!content.frozen()) return;
    // One place per recipe is enough: a grid that makes it has some item for its rarest cell. If
    // sticks fill 50 cells and gems 3, a recipe of both stands under gems.
    for (const auto& craft : crafts) {
      // Stays empty for a repair without cells, which `with` looks up under the empty name.
      std::string_view rarest;
      for (const std::string& cell : craft->cells.cells)
        if (!cell.empty() && (rarest.empty() || uses[cell] < uses[rarest])) rarest = cell;
      (is_group(rarest) ? by_group[rarest] : by_name[content.resolve(rarest)]).push_back(craft.get());
    }
  }

  const std::vector<const Craft*>& with(const ItemDef& item) const {
    const auto [at, is_new] = by_item.try_emplace(&item);
    if (!is_new) return at->second;
    std::vector<const Craft*>& found = at->second;
    if (const auto named = by_name.find(item.name); named != by_name.end()) found = named->second;
    for (const auto& [cell, crafts] : by_group)
      if (serves(content, item, cell)) found.insert(found.end(), crafts.begin(), crafts.end());
    if (const auto repairs = by_name.find(""); repairs != by_name.end() && item.kind == ItemKind::tool)
      found.insert(found.end(), repairs->second.begin(), repairs->second.end());
    return found;
  }

  const Content& content;
  uint32_t revision;
  std::unordered_map<std::string_view, std::vector<const Craft*>> by_output, by_name, by_group;
  mutable std::unordered_map<const ItemDef*, std::vector<const Craft*>> by_item;
};

Crafting::Crafting(const Content& content) : content_(content) {}
// Defined here because deleting Craft and Index takes their full types, which the header only
// declares.
Crafting::~Crafting() = default;

void Crafting::register_craft(CraftDef def) {
  const DefinitionCheck is(content_.current_package, title(def));
  is.require(!content_.frozen(), "", "recipes are constant from the first step on");
  check(is, def);
  Craft craft{.def = def, .output = def.output, .cells = rows_of(def), .has_groups = false, .number = registered_++};
  if (def.type == CraftType::shaped) {
    // Without its empty border a pattern matches wherever it lies in the grid.
    craft.cells.trim([](const std::string& cell) { return cell.empty(); });
  } else {
    // Width and height may no longer fit the cells after this; match compares them for shaped
    // recipes only.
    std::erase(craft.cells.cells, "");
  }
  craft.has_groups = std::any_of(craft.cells.cells.begin(), craft.cells.cells.end(), is_group);
  crafts_.push_back(std::make_unique<Craft>(std::move(craft)));
  by_method_[size_t(method_of(def.type))].push_back(crafts_.back().get());
  index_.reset();
}

bool Crafting::remove_craft(const CraftDef& which) {
  DefinitionCheck(content_.current_package, title(which))
      .require(!content_.frozen(), "", "recipes are constant from the first step on");
  const std::string output(content_.resolve(ItemStack(which.output).name()));
  // One form for both sides of the comparison: names resolved, shaped recipes trimmed, all others
  // sorted so that the order of their items doesn't matter.
  const auto cells_of = [&](const CraftDef& def) {
    auto grid = rows_of(def);
    for (std::string& cell : grid.cells) cell = content_.resolve(cell);
    if (def.type == CraftType::shaped) {
      grid.trim([](const std::string& cell) { return cell.empty(); });
    } else {
      std::erase(grid.cells, "");
      std::sort(grid.cells.begin(), grid.cells.end());
      grid.width = grid.height = 0;
    }
    return grid;
  };
  const auto wanted = cells_of(which);
  // Dropped first, as it points to crafts that are about to be freed.
  index_.reset();
  const auto is_meant = [&](const auto& craft) {
    if (!output.empty()) return content_.resolve(craft->output.name()) == output;
    // An output that was given but names nothing removes nothing, rather than falling back on the
    // recipe.
    if (!which.output.empty() || craft->def.type != which.type) return false;
    const auto cells = cells_of(craft->def);
    return cells.width == wanted.width && cells.height == wanted.height && cells.cells == wanted.cells;
  };
  // Before crafts_, because is_meant still reads the crafts through these pointers.
  for (auto& crafts : by_method_) std::erase_if(crafts, is_meant);
  return std::erase_if(crafts_, is_meant) > 0;
}

const Crafting::Index& Crafting::index() const {
  // A new revision means that names may resolve differently, so the lists no longer hold.
  if (!index_ || index_->revision != content_.revision()) index_ = std::make_unique<Index>(content_, crafts_);
  return *index_;
}

namespace {

/// What is left of two tools adds up.
int repaired_wear(const ItemStack& a, const ItemStack& b, double additional_wear) {
  // Wears of 40000 and 50000 with 0.02 on top give 90000 - 65536 + 1311 = 25775; two unworn tools
  // would come out below 0 and are held there.
  return std::max(0, a.wear() + b.wear() - kNewTool + int(std::lround(additional_wear * kNewTool)));
}

}  // namespace

const Crafting::Craft* Crafting::match(CraftMethod method, const Grid& grid) const {
  const auto matches = [&](const Craft& craft) {
    if (craft.def.type == CraftType::toolrepair)
      return grid.items.size() == 2 && grid.items[0] == grid.items[1] && grid.items[0]->kind == ItemKind::tool &&
             repaired_wear(*grid.stacks[0], *grid.stacks[1], craft.def.additional_wear) < kNewTool;
    if (craft.def.type != CraftType::shaped) return assign_all(content_, grid.items, craft.cells.cells);
    // Equal sizes also make sure that std::equal finds as many grid cells as recipe cells.
    if (craft.cells.width != grid.cells.width || craft.cells.height != grid.cells.height) return false;
    return std::equal(craft.cells.cells.begin(), craft.cells.cells.end(), grid.cells.cells.begin(),
                      [&](const std::string& cell, const Grid::Cell& item) {
                        return item.def ? serves(content_, *item.def, cell) : cell.empty();
                      });
  };
  // A recipe whose output has no definition is passed over, which leaves room for another match.
  const auto has_output = [&](const Craft& craft) { return craft.output.empty() || craft.output.definition(content_); };
  const Craft* best = nullptr;
  const auto consider = [&](const Craft& craft) {
    if (method_of(craft.def.type) == method && (!best || craft.before(*best)) && matches(craft) && has_output(craft))
      best = &craft;
  };
  if (!content_.frozen()) {
    for (const Craft* craft : by_method_[size_t(method)]) consider(*craft);
    return best;
  }
  for (size_t i = 0; i < grid.items.size(); ++i)
    if (std::find(grid.items.begin(), grid.items.begin() + long(i), grid.items[i]) == grid.items.begin() + long(i))
      for (const Craft* craft : index().with(*grid.items[i])) consider(*craft);
  return best;
}

CraftResult Crafting::get_craft_result(const CraftInput& input) const {
  CraftResult result;
  // Set before anything can return, so a failed craft gives the input back whole.
  result.remaining = input.items;

  Grid grid;
  // At least 1, since the height is found by dividing by it.
  grid.cells.width = std::max(1, input.width);
  for (const ItemStack& stack : input.items) {
    grid.cells.cells.push_back({&stack, stack.empty() ? nullptr : stack.definition(content_)});
    if (stack.empty()) continue;
    if (!grid.cells.cells.back().def) return result;
    grid.items.push_back(grid.cells.cells.back().def);
    grid.stacks.push_back(&stack);
  }
  if (grid.items.empty()) return result;
  // Rounds up: 7 stacks at width 3 make 3 rows, and resize adds the 2 cells missing from the last.
  grid.cells.height = (int(input.items.size()) + grid.cells.width - 1) / grid.cells.width;
  grid.cells.cells.resize(size_t(grid.cells.width) * size_t(grid.cells.height));
  grid.cells.trim([](const Grid::Cell& cell) { return !cell.def; });

  const Craft* const craft = match(input.method, grid);
  if (!craft) return result;

  const auto present = [&](ItemStack stack) {
    stack.set_name(content_.resolve(stack.name()));
    return stack;
  };
  if (craft->def.type == CraftType::toolrepair) {
    result.item =
        ItemStack(grid.items[0]->name, 1, repaired_wear(*grid.stacks[0], *grid.stacks[1], craft->def.additional_wear));
  } else if (craft->def.type == CraftType::fuel) {
    result.time = craft->def.burntime;
  } else {
    ItemStack output = present(craft->output);
    const int most = output.stack_max(content_);
    // An output of 150 with a maximum of 99 gives 99 here and 51 in `more`.
    result.item = output.take(most);
    while (!output.empty()) result.more.push_back(output.take(most));
    if (craft->def.type == CraftType::cooking) result.time = craft->def.cooktime;
  }

  // A copy, because each pair serves one stack and is then struck off.
  auto pairs = craft->def.replacements;
  for (ItemStack& stack : result.remaining) {
    if (stack.empty()) continue;
    // Not null here: a filled stack without a definition has made the function return above.
    const ItemDef& item = *stack.definition(content_);
    stack.take();
    const auto pair =
        std::find_if(pairs.begin(), pairs.end(), [&](auto& p) { return serves(content_, item, p.first); });
    if (pair == pairs.end()) continue;
    ItemStack back = present(pair->second);
    pairs.erase(pair);
    if (!back.definition(content_)) continue;
    // Goes into the cell if that was its last item, otherwise beside the grid.
    if (stack.empty())
      stack = std::move(back);
    else
      result.replacements.push_back(std::move(back));
  }
  return result;
}

std::vector<Recipe> Crafting::recipes_for(std::string_view output) const {
  std::vector<Recipe> recipes;
  const ItemDef* const item = content_.find(ItemStack(output).name());
  if (!item) return recipes;
  const auto found = index().by_output.find(item->name);
  if (found == index().by_output.end()) return recipes;
  // Crafts were added in order of registration, so backwards is newest first; match prefers the
  // older of two equals.
  for (auto craft = found->second.rbegin(); craft != found->second.rend(); ++craft) {
    const CraftDef& def = (*craft)->def;
    Recipe recipe{.method = method_of(def.type),
                  .items = (*craft)->cells.cells,
                  .output = def.output,
                  .replacements = def.replacements};
    if (def.type == CraftType::cooking) recipe.width = def.cooktime;
    if (def.type == CraftType::shaped) recipe.width = (*craft)->cells.width;
    recipes.push_back(std::move(recipe));
  }
  return recipes;
}

std::optional<Recipe> Crafting::get_craft_recipe(std::string_view output) const {
  auto recipes = recipes_for(output);
  return recipes.empty() ? std::nullopt : std::optional(std::move(recipes.front()));
}

std::optional<double> Crafting::tool_repair() const {
  for (const auto& craft : crafts_)
    if (craft->def.type == CraftType::toolrepair) return craft->def.additional_wear;
  return {};
}

}  // namespace engine
