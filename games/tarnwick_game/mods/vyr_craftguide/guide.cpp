#include "vyr_craftguide/guide.h"

#include <algorithm>
#include <set>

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

void Guide::build(const Server& server) {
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
  std::map<std::string, std::vector<const ItemDef*>, std::less<>> members;  // of each group ingredient
  const auto members_of = [&](const std::string& ingredient) -> const auto& {
    const auto [it, fresh] = members.try_emplace(ingredient);
    if (fresh)
      for (const ItemDef* const item : shown)
        if (belongs_to(*item, groups_of(ingredient))) it->second.push_back(item);
    return it->second;
  };

  for (const ItemDef* const item : shown) {
    std::vector<Recipe> found = server.crafting.recipes_for(item->name);
    std::erase_if(found, [&](const Recipe& recipe) { return !std::all_of(recipe.items.begin(), recipe.items.end(), can_have); });
    for (const Recipe& recipe : found) {
      std::set<std::string> has_it;  // an item gets at most one entry a recipe
      for (const std::string& ingredient : std::set(recipe.items.begin(), recipe.items.end())) {
        if (ingredient.empty()) continue;
        if (!is_group(ingredient)) {
          const ItemDef* const used = server.content.find(ingredient);
          if (used && is_shown(*used) && has_it.insert(used->name).second) usages[used->name].push_back(recipe);
          continue;
        }
        for (const ItemDef* const member : members_of(ingredient)) {
          if (!has_it.insert(member->name).second) continue;
          Recipe& own = usages[member->name].emplace_back(recipe);
          std::replace(own.items.begin(), own.items.end(), ingredient, member->name);
        }
      }
    }
    if (!found.empty()) recipes[item->name] = std::move(found);
  }
  for (const ItemDef* const item : shown)
    if (recipes.contains(item->name) || usages.contains(item->name)) items.push_back(item->name);
  std::sort(items.begin(), items.end());
}

}  // namespace vyr_craftguide
