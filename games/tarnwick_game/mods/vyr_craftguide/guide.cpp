#include "vyr_craftguide/guide.h"

#include <algorithm>

namespace vyr_craftguide {
namespace {

using namespace engine;

constexpr std::pair<std::string_view, std::string_view> kStereotypes[] = {
    {"dye", "dye:white"},
    {"wool", "wool:white"},
    {"coal", "default:coal_lump"},
    {"vessel", "vessels:glass_bottle"},
    {"flower", "flowers:dandelion_yellow"},
};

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

bool belongs_to(const ItemDef& item, const std::vector<std::string>& groups) {
  return std::all_of(groups.begin(), groups.end(), [&](const std::string& group) { return item.groups.find(group); });
}

}  // namespace

bool is_group(std::string_view ingredient) { return ingredient.starts_with("group:"); }

std::vector<std::string> groups_of(std::string_view ingredient) { return split(ingredient.substr(6), ','); }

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

Guide::Guide(const Server& server) {
  std::vector<const ItemDef*> shown;
  for (const ItemDef& item : server.content.items())
    if (is_shown(item)) shown.push_back(&item);

  std::map<std::string, bool, std::less<>> known;  // ingredient → stands for something registered
  const auto can_have = [&](const std::string& ingredient) {
    if (ingredient.empty()) return true;
    const auto [it, fresh] = known.try_emplace(ingredient);
    if (fresh)
      it->second = server.content.find(is_group(ingredient) ? representative(server, ingredient) : ingredient) != nullptr;
    return it->second;
  };
  std::map<std::string, std::vector<const ItemDef*>, std::less<>> members;  // of each ingredient
  const auto members_of = [&](const std::string& ingredient) -> const auto& {
    const auto [it, fresh] = members.try_emplace(ingredient);
    if (!fresh) return it->second;
    if (is_group(ingredient)) {
      const auto groups = groups_of(ingredient);
      std::copy_if(shown.begin(), shown.end(), std::back_inserter(it->second),
                   [&](const ItemDef* item) { return belongs_to(*item, groups); });
    } else if (const ItemDef* const item = server.content.find(ingredient); item && is_shown(*item)) {
      it->second = {item};
    }
    return it->second;
  };

  for (const ItemDef* const item : shown) {
    std::vector<Recipe> found = server.crafting.recipes_for(item->name);
    std::erase_if(found, [&](const Recipe& recipe) { return !std::all_of(recipe.items.begin(), recipe.items.end(), can_have); });
    if (found.empty()) continue;
    const std::vector<Recipe>& recipes = entries_[item].recipes = std::move(found);
    for (const Recipe& recipe : recipes)
      for (const std::string& ingredient : recipe.items) {
        if (ingredient.empty()) continue;
        const std::string_view group = is_group(ingredient) ? std::string_view(ingredient) : "";
        for (const ItemDef* const member : members_of(ingredient)) {
          std::vector<Usage>& usages = entries_[member].usages;
          // One entry a recipe, however often it asks for the item.
          if (usages.empty() || usages.back().recipe != &recipe) usages.push_back({&recipe, group});
        }
      }
  }
  std::copy_if(shown.begin(), shown.end(), std::back_inserter(items_),
               [&](const ItemDef* item) { return entries_.contains(item); });
  std::sort(items_.begin(), items_.end(), [](const ItemDef* a, const ItemDef* b) { return a->name < b->name; });
}

std::vector<Recipe> Guide::recipes(const ItemDef* item) const {
  const auto entry = entries_.find(item);
  return entry == entries_.end() ? std::vector<Recipe>() : entry->second.recipes;
}

std::vector<Recipe> Guide::usages(const ItemDef* item) const {
  std::vector<Recipe> usages;
  const auto entry = entries_.find(item);
  if (entry == entries_.end()) return usages;
  for (const Usage& usage : entry->second.usages) {
    Recipe& recipe = usages.emplace_back(*usage.recipe);
    if (!usage.group.empty())
      std::replace(recipe.items.begin(), recipe.items.end(), std::string(usage.group), item->name);
  }
  return usages;
}

}  // namespace vyr_craftguide
