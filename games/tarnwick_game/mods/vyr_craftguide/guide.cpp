/*
 * Works out which recipes can be made from registered content and answers what makes an item and
 * what it is used for. All filtering happens once, in the constructor; the lookups then search the
 * stored recipes. An ingredient is an item name, a group list such as "group:wood", or empty for a
 * blank cell. Groups are resolved in two ways: one representative shows that something can serve,
 * while membership tests find every item that fits.
 */
#include "vyr_craftguide/guide.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>

namespace vyr_craftguide {
namespace {

using namespace engine;

// Preferred items for drawing a group. They are used only when a single group is asked for, and
// are returned without a check that they are registered.
constexpr std::pair<std::string_view, std::string_view> kStereotypes[] = {
    {"dye", "dye:white"},
    {"wool", "wool:white"},
    {"coal", "default:coal_lump"},
    {"vessel", "vessels:glass_bottle"},
    {"flower", "flowers:dandelion_yellow"},
};

// The keys must list their groups in sorted order, joined by a comma without a space, because
// group_tooltip sorts before it compares: "flower,color_red" is looked up as "color_red,flower".
constexpr std::pair<std::string_view, std::string_view> kGroupNames[] = {
    {"coal", "Any coal"},
    {"sand", "Any sand"},
    {"wool", "Any wool"},
    {"stick", "Any stick"},
    {"vessel", "Any vessel"},
    {"wood", "Any wood planks"},
    {"stone", "Any kind of stone block"},
    {"color_red,flower", "Any red flower"},
    {"color_blue,flower", "Any blue flower"},
    {"color_black,flower", "Any black flower"},
    {"color_green,flower", "Any green flower"},
    {"color_white,flower", "Any white flower"},
    {"color_orange,flower", "Any orange flower"},
    {"color_violet,flower", "Any violet flower"},
    {"color_yellow,flower", "Any yellow flower"},
    {"color_red,dye", "Any red dye"},
    {"color_blue,dye", "Any blue dye"},
    {"color_cyan,dye", "Any cyan dye"},
    {"color_grey,dye", "Any grey dye"},
    {"color_pink,dye", "Any pink dye"},
    {"color_black,dye", "Any black dye"},
    {"color_brown,dye", "Any brown dye"},
    {"color_green,dye", "Any green dye"},
    {"color_white,dye", "Any white dye"},
    {"color_orange,dye", "Any orange dye"},
    {"color_violet,dye", "Any violet dye"},
    {"color_yellow,dye", "Any yellow dye"},
    {"color_magenta,dye", "Any magenta dye"},
    {"color_dark_grey,dye", "Any dark grey dye"},
    {"color_dark_green,dye", "Any dark green dye"},
};

bool is_shown(const ItemDef& item) { return item.groups["not_in_craft_guide"] != 1 && !item.description.empty(); }

// An item has to be in all the groups. An empty list would match every item, so callers must pass
// at least one group.
bool belongs_to(const ItemDef& item, const std::vector<std::string>& groups) {
  return std::all_of(groups.begin(), groups.end(), [&](const std::string& group) { return item.groups.find(group); });
}

}  // namespace

// Cuts off the 6 characters of "group:", so the ingredient must already be known to be a group.
std::vector<std::string> groups_of(std::string_view ingredient) { return split(ingredient.substr(6), ','); }

// For a single group the table comes first, then an item of the default mod with the group's name.
// Otherwise the first registered item that has all the groups is taken, even one that the guide
// hides.
std::string representative(const Server& server, std::string_view ingredient) {
  const auto groups = groups_of(ingredient);
  if (groups.size() == 1) {
    for (const auto& [group, item] : kStereotypes)
      if (groups[0] == group) return std::string(item);
    if (server.content.find("default:" + groups[0])) return "default:" + groups[0];
  }
  for (const ItemDef& item : server.content.items())
    if (belongs_to(item, groups)) return item.name;
  return ":unknown";
}

std::string group_tooltip(const Translator& t, std::string_view ingredient) {
  auto groups = groups_of(ingredient);
  std::sort(groups.begin(), groups.end());
  const std::string key = join(groups, ",");
  for (const auto& [names, tooltip] : kGroupNames)
    if (key == names) return t(tooltip);
  for (std::string& group : groups) group = colorize("#FFFF00", group);
  return t("Any item belonging to the group(s): @1", join(groups, ", "));
}

// Drops recipes with an ingredient that nothing registered can fill, then lists the items that
// have a recipe left or serve in one. Pointers to item definitions are kept, so the content must
// outlive the guide.
Guide::Guide(const Server& server) : content_(server.content) {
  std::unordered_map<std::string, bool> known;  // ingredient → stands for something registered
  const auto can_have = [&](const std::string& ingredient) {
    if (ingredient.empty()) return true;
    // Each ingredient is resolved once; repeats take the stored answer, which saves searching all
    // items for a group again.
    const auto [it, fresh] = known.try_emplace(ingredient);
    if (fresh)
      it->second = content_.find(is_group(ingredient) ? representative(server, ingredient) : ingredient) != nullptr;
    return it->second;
  };
  std::set<std::string> used;
  for (const ItemDef& item : content_.items()) {
    if (!is_shown(item)) continue;
    std::vector<Recipe> found = server.crafting.recipes_for(item.name);
    std::erase_if(
        found, [&](const Recipe& recipe) { return !std::all_of(recipe.items.begin(), recipe.items.end(), can_have); });
    if (found.empty()) continue;
    // Only recipes that were kept count, so an item used solely in impossible ones is not listed
    // for that.
    for (const Recipe& recipe : found) used.insert(recipe.items.begin(), recipe.items.end());
    recipes_.emplace_back(&item, std::move(found));
  }

  // A set, since an item may both have recipes and fit several ingredients.
  std::unordered_set<const ItemDef*> listed;
  for (const auto& [item, recipes] : recipes_) listed.insert(item);
  for (const std::string& ingredient : used) {
    const auto groups = is_group(ingredient) ? groups_of(ingredient) : std::vector<std::string>();
    if (groups.empty()) {
      if (const ItemDef* const item = content_.find(ingredient); item && is_shown(*item)) listed.insert(item);
      continue;
    }
    for (const ItemDef& item : content_.items())
      if (belongs_to(item, groups) && is_shown(item)) listed.insert(&item);
  }
  items_.assign(listed.begin(), listed.end());
  // The set's order depends on addresses; sorting by name makes the list the same on every run.
  std::sort(items_.begin(), items_.end(), [](const ItemDef* a, const ItemDef* b) { return a->name < b->name; });
}

// Entries are compared by address, so the item must come from the same content. Null, or an item
// without recipes, gives an empty list.
std::vector<Recipe> Guide::recipes(const ItemDef* item) const {
  const auto made = std::find_if(recipes_.begin(), recipes_.end(), [&](auto& entry) { return entry.first == item; });
  return made == recipes_.end() ? std::vector<Recipe>() : made->second;
}

std::vector<Recipe> Guide::usages(const ItemDef* item) const {
  if (!item || !is_shown(*item)) return {};
  // The keys are views of strings inside recipes_, which does not change during the call.
  std::unordered_map<std::string_view, bool> serves_as;  // ingredient → the item will do
  const auto will_do = [&](const std::string& ingredient) {
    const auto [it, fresh] = serves_as.try_emplace(ingredient);
    if (fresh)
      it->second = is_group(ingredient) ? belongs_to(*item, groups_of(ingredient)) : content_.find(ingredient) == item;
    return it->second;
  };
  std::vector<Recipe> usages;
  for (const auto& [made, recipes] : recipes_)
    for (const Recipe& recipe : recipes) {
      const auto ingredient = std::find_if(recipe.items.begin(), recipe.items.end(), will_do);
      if (ingredient == recipe.items.end()) continue;
      std::vector<std::string>& items = usages.emplace_back(recipe).items;
      // The value to replace is read from the stored recipe, not from the copy being changed. All
      // cells equal to the first match are filled: for default:wood, "group:wood group:wood
      // group:stick" becomes "default:wood default:wood group:stick". A different ingredient that
      // the item would also fit stays as it is.
      std::replace(items.begin(), items.end(), *ingredient, item->name);
    }
  return usages;
}

}  // namespace vyr_craftguide
