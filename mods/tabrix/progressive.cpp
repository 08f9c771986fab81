// Progressive mode: recipes come to light once a player has held everything that they ask for.
#include "engine/items/craft_grid.h"
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

// The flags by place in the guide answer first. An item that the guide doesn't know is looked up
// by name among those held before, so that new_items reports it once and not at each poll.
bool has_held(const Screen& screen, const PlayerData& data, std::string_view item) {
  const int thing = screen.guide.find(item);
  if (thing >= 0 && size_t(thing) < data.held.size()) return data.held[size_t(thing)];
  return std::find(data.inv_items.begin(), data.inv_items.end(), item) != data.inv_items.end();
}

// An ingredient that the guide doesn't list, here a negative number, counts as not served, which
// keeps its recipe hidden.
bool is_served(const PlayerData& data, int ingredient) {
  return ingredient >= 0 && size_t(ingredient) < data.served.size() && data.served[size_t(ingredient)];
}

/// Notes what an item serves for.
void hold(const Screen& screen, PlayerData& data, const std::string& item) {
  const Guide& guide = screen.guide;
  // Flags are only added, never dropped, and this comes before the return for unknown items:
  // count_known reads `held` without checking its size.
  data.held.resize(std::max(data.held.size(), guide.things().size()));
  data.served.resize(std::max(data.served.size(), guide.ingredients().size()));
  const ItemDef* const def = screen.server.content.find(item);
  if (!def) return;
  if (const int thing = guide.find(def->name); thing >= 0) data.held[size_t(thing)] = true;
  if (const int ingredient = guide.find_ingredient(def->name); ingredient >= 0) data.served[size_t(ingredient)] = true;
  // An item can serve several groups at once. Those served already are skipped, as nothing here
  // takes a flag back.
  for (const int group : guide.group_ingredients())
    if (!data.served[size_t(group)])
      data.served[size_t(group)] = serves(screen.server.content, *def, guide.ingredients()[size_t(group)].text);
}

// For the cells "", "group:wood" and "mod:stick", the blank passes, the group needs its served
// flag and the stick must have been held. One failing cell removes the recipe.
std::vector<Recipe> unlocked(const Screen& screen, const PlayerData& data, std::vector<Recipe> recipes) {
  std::erase_if(recipes, [&](const Recipe& recipe) {
    return !std::all_of(recipe.items.begin(), recipe.items.end(), [&](const std::string& item) {
      return item.empty() ||
             (is_group(item) ? is_served(data, screen.guide.find_ingredient(item)) : has_held(screen, data, item));
    });
  });
  return recipes;
}

/// How many recipes and usages the player can see, and of which items. Counted over the guide's own lists: a recipe
/// copied for each item of its groups would take a hundred times as long.
int count_known(Screen& screen, Player& player, PlayerData& data) {
  const Guide& guide = screen.guide;
  // Cleared before the early return, so that nobody who has held nothing keeps old marks.
  data.items_progress.assign(size_t(guide.listed()), false);
  if (data.inv_items.empty()) return 0;
  // One flag for each of the guide's entries, in their order: `recipes` and `uses` below are
  // indexes into it.
  std::vector<char> visible;
  for (const Guide::Entry& entry : guide.entries())
    visible.push_back(std::all_of(entry.needs.begin(), entry.needs.end(), [&](int i) { return is_served(data, i); }));

  const bool alone = screen.tabrix.recipe_filters.size() == 1;
  int all = 0;
  for (int i = 0; i < guide.listed(); ++i) {
    const Guide::Thing& thing = guide.things()[size_t(i)];
    int count = 0;
    for (const int recipe : thing.recipes) count += visible[size_t(recipe)];
    // Ways to make a thing count even if it was never held; its usages, burning among them, only
    // once it was.
    if (data.held[size_t(i)]) {
      for (const auto& use : thing.uses) count += visible[size_t(use.recipe)];
      if (thing.fuel >= 0) ++count;
    }
    // Further filters may hide more, so the guide's count then only picks whom to ask about. A
    // thing counted 3 times, of which the filters leave one recipe and one usage, adds 2.
    if (count > 0 && !alone) {  // others have a say, too
      const RecipeLists lists = visible_recipes(screen, player, thing.name);
      count = int(lists.recipes.size() + lists.usages.size());
    }
    data.items_progress[size_t(i)] = count > 0;
    all += count;
  }
  return all;
}

std::vector<std::string> new_items(const Screen& screen, Player& player, const PlayerData& data) {
  std::vector<std::string> found;
  for (const char* const list : {"main", "craft", "craftpreview"})
    for (const ItemStack& stack : player.inventory()->get_list(list))
      if (!stack.empty())
        if (const ItemDef* const def = stack.definition(screen.server.content);
            def && !has_held(screen, data, def->name))
          found.push_back(def->name);
  return found;
}

}  // namespace

void poll(Screen& screen, Player& player, PlayerData& data, bool joins) {
  // An unchanged inventory ends the poll here, which makes frequent calls cheap. Joining goes on
  // regardless, as the flags must be built.
  if (!joins && data.polled == player.inventory()->revision()) return;
  data.polled = player.inventory()->revision();
  if (joins) {
    hold(screen, data, "");
    for (const std::string& item : data.inv_items) hold(screen, data, item);
  }
  std::vector<std::string> found = new_items(screen, player, data);
  // A joining player needs the count even with nothing new, or items_progress would stay unfilled.
  if (!joins && found.empty()) return;
  // After new_items, which would find nothing new otherwise, and before count_known, which reads
  // these flags.
  for (const std::string& item : found) hold(screen, data, item);
  data.inv_items.insert(data.inv_items.begin(), found.begin(), found.end());

  // The exchange stores the new count and hands back the old one: from 12 to 15 recipes,
  // `discovered` is 3. It can be zero or negative, and then there is no notice.
  const int before = std::exchange(data.known_recipes, count_known(screen, player, data));
  data.discovered = data.known_recipes - before;
  if (data.discovered > 0) {
    const ItemDef* const first = found.empty() ? nullptr : screen.server.content.find(found[0]);
    add_notice(screen, player, data,
               std::to_string(data.discovered) + " new recipe" + (data.discovered > 1 ? "s" : "") + " unlocked!",
               first ? flat_picture(*first) : "");
  }
  // Only now, since the sorter of "unlocked" reads the items_progress that count_known has just
  // filled.
  sort_by_category(screen, player, data);
  screen.refresh(player);
}

void add_progressive_mode(Screen& screen) {
  screen.progressive = true;
  Tabrix& tabrix = screen.tabrix;
  tabrix.remove_minitab("nodes");
  tabrix.remove_minitab("items");
  tabrix.new_minitab(
      "unlocked", {.description = screen.t("Unlocked"), .sorter = [&screen](std::string_view item, PlayerData& data) {
                     // items_progress covers only the listed things; whatever lies beyond it, or
                     // isn't in the guide, stays off this tab.
                     const int thing = screen.guide.find(item);
                     return thing >= 0 && size_t(thing) < data.items_progress.size() &&
                            data.items_progress[size_t(thing)];
                   }});
  // The lambda keeps a reference to `screen`, which must outlive the filter. Those without data,
  // or who have held nothing yet, get no recipes at all.
  tabrix.add_recipe_filter("Default progressive filter", [&screen](std::vector<Recipe> recipes, Player& player) {
    const PlayerData* const data = screen.data(player);
    if (!data || data->inv_items.empty()) return std::vector<Recipe>();
    return unlocked(screen, *data, std::move(recipes));
  });
}

}  // namespace tabrix
