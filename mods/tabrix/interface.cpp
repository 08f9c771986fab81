// What other packages may call.
#include <fmt/format.h>

#include <cstring>

#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

/// Logs why a call is refused.
void refuse(Screen& screen, std::string_view call, std::string_view why) {
  // Returns nothing, so a call without a result can log and leave in a single return statement.
  screen.server.log.error(fmt::format("tabrix.{}: {}", call, why));
}

// A single text counts as a list of one, so a definition may give one row or tool without a table.
// Entries that are not text become empty and keep their place; anything else gives an empty list.
std::vector<std::string> texts_of(const Value& list) {
  if (list.text()) return {*list.text()};
  std::vector<std::string> texts;
  for (int i = 1, n = list.table() ? list.table()->length() : 0; i <= n; ++i) texts.push_back(list[i].text_or(""));
  return texts;
}

std::vector<std::string> letters_of(const std::string& text) {
  std::vector<std::string> letters;
  for (const char c : text) {
    // A byte that does not start a letter joins the one before, so letters of several bytes stay
    // whole as keys. The test for an empty list keeps back() valid when the text begins with such
    // a byte.
    if (starts_letter(c) || letters.empty()) letters.emplace_back();
    letters.back() += c;
  }
  return letters;
}

/// A cell as it stands in a row of text; what still begins with a blank is empty.
std::string cell_of(const std::string& text) {
  // One leading colon, blank or underscore is dropped. So " a:b" and ":a:b" both give "a:b", "_"
  // gives an empty cell, and so does "  a:b", where a blank is still in front.
  std::string cell = text.empty() || !std::strchr(": _", text[0]) ? text : text.substr(1);
  if (cell.starts_with(' ')) return "";
  return std::string(trim(cell));
}

std::vector<std::vector<std::string>> rows_of(const Table& def) {
  std::vector<std::vector<std::string>> rows;
  // There are two ways to write a recipe. With a grid, each letter is looked up in the key: rows
  // "XX" and "X" with X for "a:b" give two cells and one. Letters without a key become empty
  // cells. Otherwise each row of items is split at its commas, as in "a:b, a:c".
  if (def.contains(std::string_view("grid"))) {
    for (const std::string& row : texts_of(def.get("grid"))) {
      rows.emplace_back();
      for (const std::string& letter : letters_of(row)) rows.back().push_back(def.get("key")[letter].text_or(""));
    }
  } else {
    for (const std::string& row : texts_of(def.get("items"))) {
      rows.push_back(split(row, ','));
      for (std::string& cell : rows.back()) cell = cell_of(cell);
    }
  }
  return rows;
}

void register_craft(Screen& screen, const Value& definition) {
  const Table* const def = definition.table();
  const std::string url = def ? def->get("url").text_or("") : "";
  // The definition is fetched and comes back through register_craft, so it passes the same checks
  // and may itself be a list. Nothing is registered until the answer arrives, which can be after
  // the guide is written; the guide takes recipes at any time.
  if (!url.empty() && screen.tabrix.fetch) {
    return screen.tabrix.fetch(url, "", [&screen](const std::optional<std::string>& body) {
      // A failed request, text that is not JSON and JSON that is no table all end here without a
      // line in the log.
      const auto answer = body ? parse_json(*body) : std::nullopt;
      if (answer && answer->table()) screen.tabrix.register_craft(*answer);
    });
  }
  if (!def || def->empty()) return refuse(screen, "register_craft", "craft definition missing");
  // Two or more numbered entries make it a list of definitions. Each goes through the whole call
  // by itself, so one that is refused does not stop the others.
  if (def->length() > 1) {
    for (int i = 1; i <= def->length(); ++i) screen.tabrix.register_craft(def->get(i));
    return;
  }
  // "result" is taken before "output" when both are given.
  const std::string output = def->get("result").text_or(def->get("output").text_or(""));
  // An address that cannot be fetched, for want of a fetch function, is passed over silently. Only
  // a definition without an address is reported.
  if (output.empty() && !url.empty()) return;
  if (output.empty()) return refuse(screen, "register_craft", "output missing");

  const auto rows = rows_of(*def);
  // The longest row sets the width. Without rows the recipe still gets width 1, so that nothing
  // divides by zero or lays out no columns.
  size_t width = 0;
  for (const auto& row : rows) width = std::max(width, row.size());
  Recipe recipe{.type = def->get("type").text_or(""),
                .width = double(std::max<size_t>(width, 1)),
                .output = output,
                .rarity = std::max(0.0, def->get("rarity").number_or(0)),
                .tools = texts_of(def->get("tools")),
                .custom = true};
  for (const auto& row : rows) {
    recipe.items.insert(recipe.items.end(), row.begin(), row.end());
    // Fills each row with empty cells up to the width, as the items are one flat list read by it.
    // Rows {a, b} and {c} give a, b, c and an empty cell. The subtraction cannot go below zero,
    // since no row is longer than the width.
    recipe.items.resize(recipe.items.size() + width - row.size());
  }
  // Pairs are read from 1 up to the first entry that is not a table; a missing half becomes empty.
  for (int i = 1; def->get("replacements")[i].table(); ++i)
    recipe.replacements.emplace_back(def->get("replacements")[i][1].text_or(""),
                                     def->get("replacements")[i][2].text_or(""));
  screen.guide.add(std::move(recipe));
}

template <class List>
auto find_named(List& list, std::string_view name) {
  // Gives the first of several with the same name, or the end of the list.
  return std::find_if(list.begin(), list.end(), [&](auto& entry) { return entry.name == name; });
}
/// All but the first, which always stays.
template <class List>
void remove_named(List& list, std::string_view name) {
  // An empty list has no begin() + 1. The first entries are "inventory" and "all", put there by
  // add_interface, so there is always a first tab for refresh to fall back on.
  if (!list.empty())
    list.erase(std::remove_if(list.begin() + 1, list.end(), [&](auto& entry) { return entry.name == name; }),
               list.end());
}

void add_registers(Screen& screen) {
  Tabrix& tabrix = screen.tabrix;
  // The calls below check their arguments first and change nothing when they refuse. Those that
  // store under a name replace what had that name before.
  tabrix.register_craft_type = [&screen](const std::string& name, CraftType type) {
    if (name.empty()) return refuse(screen, "register_craft_type", "name missing");
    if (type.description.empty() && type.icon.empty())
      return refuse(screen, "register_craft_type", "definition missing");
    screen.tabrix.craft_types[name] = std::move(type);
  };
  tabrix.register_craft = [&screen](const Value& definition) { register_craft(screen, definition); };
  tabrix.add_recipe_filter = [&screen](const std::string& name, RecipeFilter filter) {
    if (name.empty()) return refuse(screen, "add_recipe_filter", "name missing");
    if (!filter) return refuse(screen, "add_recipe_filter", "function missing");
    screen.tabrix.recipe_filters[name] = std::move(filter);
  };
  tabrix.set_recipe_filter = [&screen](const std::string& name, RecipeFilter filter) {
    if (!filter) return refuse(screen, "set_recipe_filter", "function missing");
    // Unlike add_recipe_filter, this throws out all other filters and leaves this one alone.
    screen.tabrix.recipe_filters = {{name, std::move(filter)}};
  };
  tabrix.add_search_filter = [&screen](const std::string& name, SearchFilter filter) {
    if (name.empty()) return refuse(screen, "add_search_filter", "name missing");
    if (!filter) return refuse(screen, "add_search_filter", "function missing");
    screen.tabrix.search_filters[name] = std::move(filter);
  };
  tabrix.add_sorting_method = [&screen](const std::string& name, SortingMethod method) {
    if (name.empty()) return refuse(screen, "add_sorting_method", "name missing");
    if (!method.func) return refuse(screen, "add_sorting_method", "function missing");
    method.name = name;
    // Methods are kept in order and not by name: a second one of the same name is added, not
    // exchanged.
    screen.tabrix.sorting_methods.push_back(std::move(method));
  };
  tabrix.compress = [&screen](const std::string& item, const std::string& replace, const std::vector<std::string>& by) {
    if (item.empty()) return refuse(screen, "compress", "item name missing");
    if (replace.empty()) return refuse(screen, "compress", "replace string missing");
    if (by.empty()) return refuse(screen, "compress", "replace substrings missing");
    // A member of one group cannot lead another. The leading item is not itself put among the
    // compressed, so a further call for it adds to its group.
    if (screen.tabrix.compressed.contains(item))
      return refuse(screen, "compress", fmt::format("item '{}' is already compressed", item));
    for (const std::string& word : by) {
      // "wool:white" with "white" replaced by "red" and "blue" gets the members "wool:red" and
      // "wool:blue".
      const std::string member = replace_all(item, replace, word);
      screen.tabrix.compress_groups[item].push_back(member);
      screen.tabrix.compressed.insert(member);
    }
  };
  tabrix.get_recipes = [&screen](const std::string& item) {
    const int thing = screen.guide.find(screen.server.content.resolve(item));
    return RecipeLists{screen.guide.recipes(thing), screen.guide.usages(thing)};
  };
  tabrix.set_fs = [&screen](Player& player) { screen.refresh(player); };
}

void add_tab_calls(Screen& screen) {
  Tabrix& tabrix = screen.tabrix;
  tabrix.new_tab = [&screen](const std::string& name, Tab tab) {
    if (name.empty()) return refuse(screen, "new_tab", "tab name missing");
    if (tab.description.empty()) return refuse(screen, "new_tab", "description missing");
    if (int(screen.tabrix.tabs.size()) >= kMostTabs)
      return refuse(screen, "new_tab", fmt::format("cannot add '{}' tab. Limit reached ({}).", name, kMostTabs));
    tab.name = name;
    screen.tabrix.tabs.push_back(std::move(tab));
  };
  tabrix.override_tab = [&screen](const std::string& name, Tab tab) {
    if (name.empty()) return refuse(screen, "override_tab", "tab name missing");
    if (tab.description.empty()) return refuse(screen, "override_tab", "description missing");
    // The new tab takes the place of the old one, so the numbers that players' records hold still
    // point to it. An unknown name is ignored without a line in the log.
    const auto present = find_named(screen.tabrix.tabs, name);
    if (present == screen.tabrix.tabs.end()) return;
    tab.name = name;
    *present = std::move(tab);
  };
  tabrix.remove_tab = [&screen](const std::string& name) {
    if (name.empty()) return refuse(screen, "remove_tab", "tab name missing");
    remove_named(screen.tabrix.tabs, name);
  };
  tabrix.get_current_tab = [&screen](Player& player) {
    const PlayerData* const data = screen.data(player);
    return data ? std::optional(data->tab) : std::nullopt;
  };
  tabrix.set_tab = [&screen](Player& player, const std::string& name) {
    PlayerData* const data = screen.data(player);
    const auto tab = find_named(screen.tabrix.tabs, name);
    if (!name.empty() && tab == screen.tabrix.tabs.end())
      return refuse(screen, "set_tab", fmt::format("tab name '{}' does not exist", name));
    // An empty name chooses no tab, stored as 0; the first tab is 1. The form is not rebuilt here,
    // so the caller has to follow with set_fs to show the change.
    if (data) data->tab = name.empty() ? 0 : int(tab - screen.tabrix.tabs.begin()) + 1;
  };
  tabrix.new_minitab = [&screen](const std::string& name, Minitab tab) {
    if (int(screen.tabrix.minitabs.size()) >= kMostTabs)
      return refuse(screen, "new_minitab", fmt::format("limit reached ({})", kMostTabs));
    if (name.empty()) return refuse(screen, "new_minitab", "name missing");
    // The sorter decides which items the minitab holds, so it is the one part besides the name
    // that is required.
    if (!tab.sorter) return refuse(screen, "new_minitab", "definition missing");
    tab.name = name;
    screen.tabrix.minitabs.push_back(std::move(tab));
  };
  tabrix.remove_minitab = [&screen](const std::string& name) {
    if (name.empty()) return refuse(screen, "remove_minitab", "name missing");
    remove_named(screen.tabrix.minitabs, name);
  };
}

/// The record of a player, who may be away. None, and a line in the log, for one who was never here.
PlayerData* record(Screen& screen, std::string_view call, const std::string& player) {
  // Looks in the stored records directly, so it also finds players who have left.
  const auto found = screen.tabrix.data.find(player);
  if (player.empty())
    refuse(screen, call, "player name missing");
  else if (found == screen.tabrix.data.end())
    refuse(screen, call, "no player data initialized");
  else
    return &found->second;
  return nullptr;
}

void add_player_calls(Screen& screen) {
  Tabrix& tabrix = screen.tabrix;
  tabrix.hud_notif = [&screen](const std::string& name, const std::string& message, const std::string& image) {
    // With an empty name this test is skipped, so that record can report the missing name instead.
    if (!name.empty() && message.empty()) return refuse(screen, "hud_notif", "message missing");
    PlayerData* const data = record(screen, "hud_notif", name);
    Player* const player = screen.server.get_player_by_name(name);
    // A notice is not kept for later: for a player who is away it is dropped.
    if (data && data->here && player) add_notice(screen, *player, *data, message, image);
  };
  tabrix.add_waypoint = [&screen](const std::string& name, const std::string& title, Vec3 pos, int color,
                                  const std::string& image) {
    if (title.empty()) return refuse(screen, "add_waypoint", "name missing");
    PlayerData* const data = record(screen, "add_waypoint", name);
    if (!data) return;
    Waypoint waypoint;
    waypoint.name = title;
    waypoint.pos = pos_text(pos, 1);
    waypoint.image = image;
    waypoint.color = std::clamp(color, 0, 0xFFFFFF);
    // No player while they are away: the waypoint is still stored, and set_up_hud shows its marker
    // when they join.
    Player* const player = data->here ? screen.server.get_player_by_name(name) : nullptr;
    // Must come before the push_back below, which moves the waypoint's texts out of this variable.
    if (player) show_marker(*player, waypoint);
    data->waypoints.push_back(std::move(waypoint));
    data->changed = true;
    // The new waypoint stands at the end of its list, so the scroll position is moved on if that
    // category is open.
    if (data->subcat == int(std::size(kCategories))) data->scrbar_inv += 1000;
    if (player) screen.refresh(*player);
  };
  tabrix.remove_waypoint = [&screen](const std::string& name, const std::string& title) {
    if (!name.empty() && title.empty()) return refuse(screen, "remove_waypoint", "waypoint name missing");
    PlayerData* const data = record(screen, "remove_waypoint", name);
    if (!data) return;
    Player* const player = data->here ? screen.server.get_player_by_name(name) : nullptr;
    // Every waypoint of that title goes, not just the first. Its marker is taken down here, while
    // the waypoint that knows it still exists.
    std::erase_if(data->waypoints, [&](Waypoint& waypoint) {
      if (waypoint.name != title) return false;
      if (player) hide_marker(*player, waypoint);
      return true;
    });
    data->changed = true;
    if (player) screen.refresh(*player);
  };
  tabrix.get_waypoints = [&screen](const std::string& name) {
    PlayerData* const data = record(screen, "get_waypoints", name);
    // The caller gets the list itself and not a copy, and changes made through the pointer cannot
    // be noticed here. So the record counts as changed from the moment it is handed out.
    if (data) data->changed = true;  // by whoever asks
    return data ? &data->waypoints : nullptr;
  };
}

}  // namespace

void add_interface(Screen& screen) {
  // These three fill in the functions that the rest of this one calls, so they have to run first.
  // The package's own tabs and filters then pass the same checks as those of others.
  add_registers(screen);
  add_tab_calls(screen);
  add_player_calls(screen);

  Tabrix& tabrix = screen.tabrix;
  const auto& t = screen.t;
  const Content& content = screen.server.content;
  // Has to be the first tab: refresh sends players back to tab 1, and remove_tab spares the first.
  tabrix.new_tab("inventory", {.description = t("Inventory"),
                               .form = [&screen](Player& player, PlayerData& data,
                                                 Form& form) { add_inventory_tab(screen, player, data, form); },
                               .slots = true});
  tabrix.register_craft_type("digging", {t("Digging"), "tabrix_steelpick.png"});
  tabrix.register_craft_type("digging_chance", {t("Digging (by chance)"), "tabrix_mesepick.png"});
  // An item passes when it is in all the groups asked for. With no groups any defined item passes,
  // while an unknown name never does.
  tabrix.add_search_filter("groups", [&content](std::string_view item, const std::vector<std::string>& groups) {
    const ItemDef* const def = content.find(item);
    return def && std::all_of(groups.begin(), groups.end(), [&](auto& group) { return def->groups.find(group); });
  });
  add_sorting_methods(screen);
  // Added first, so that remove_minitab cannot take it away.
  tabrix.new_minitab("all", {.description = t("All"), .sorter = [](std::string_view, PlayerData&) { return true; }});
  const auto of_kind = [&content](bool nodes) {
    // The flag is copied, as the parameter is gone once the sorter is returned. An item without a
    // definition is neither node nor item and shows up under "all" alone.
    return [&content, nodes](std::string_view item, PlayerData&) {
      const ItemDef* const def = content.find(item);
      return def && def->is_node() == nodes;
    };
  };
  tabrix.new_minitab("nodes", {.description = t("Nodes"), .sorter = of_kind(true)});
  tabrix.new_minitab("items", {.description = t("Items"), .sorter = of_kind(false)});
}

}  // namespace tabrix
