// What players press and type.
#include "creative/parts.h"
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

/// Buttons that are only there to be read.
constexpr const char* kInert[] = {"player_name",    "awards",      "home_pos",   "no_item",       "no_rcp",
                                  "select_sorting", "sort_method", "bg_content", "quick_crafting"};

// One submission on its way through the handlers. It borrows the screen, player and data and owns
// its fields, which submitted() has already cut down with on_screen().
struct Answer {
  Screen& screen;
  Player& player;
  PlayerData& data;
  Fields fields;

  // Not the same as a text that isn't empty: text() answers "" both for a field that is missing
  // and for one that was left blank.
  bool has(std::string_view name) const { return fields.contains(std::string(name)); }
  std::string text(const std::string& name) const {
    const auto field = fields.find(name);
    return field == fields.end() ? "" : field->second;
  }
  /// The number behind a slider's word.
  std::optional<int> number(const std::string& name) const {
    const std::string value = text(name);
    // Takes what follows the colon, so "CHG:42" gives 42. Without a colon, find() answers npos,
    // which becomes 0 when 1 is added, and the whole text is read.
    const auto number = parse_number(value.substr(std::min(value.find(':') + 1, value.size())));
    // Held to a million either way, because a double beyond the range of int has no defined
    // conversion.
    return number ? std::optional(int(std::clamp(*number, -1e6, 1e6))) : std::nullopt;
  }
  bool moved(const std::string& name) const { return text(name).starts_with("CHG"); }
};

/// The fields that the player's form has: whatever else comes was never on the screen.
Fields on_screen(const Player& player, const Fields& fields) {
  Fields known;
  // These three tell of closing and of the Enter key. They are no elements of a form, so the
  // search below wouldn't find them.
  for (const char* const name : {"quit", "key_enter", "key_enter_field"})
    if (const auto sent = fields.find(name); sent != fields.end()) known.insert(*sent);
  // known is a part of fields, so equal sizes mean that nothing is left to look up and the form
  // needn't be parsed.
  if (known.size() == fields.size()) return known;
  for (const FormField& field : form_fields(parse_form(player.inventory_form)))
    if (const auto sent = fields.find(field.name); sent != fields.end()) known.insert(*sent);
  return known;
}

/// One on, round the corner at both ends.
int turned(int page, int last, bool forward) {
  // Page 5 of 5 turns forward to 1, and page 1 turns back to 5. With an empty list, where last is
  // 0, both ways lead to 1, so the answer is never below 1.
  page += forward ? 1 : -1;
  return page < 1 ? std::max(1, last) : page > last ? 1 : page;
}

void choose_tab(Answer& a) {
  // The first tab button found decides, and the rest of the fields aren't looked at, whether the
  // tab could be opened or not.
  for (const auto& [name, value] : a.fields) {
    Tabrix& tabrix = a.screen.tabrix;
    if (name.starts_with("tab_")) {
      for (const Tab& tab : tabrix.tabs)
        if (tab.name == name.substr(4) && (!tab.access || tab.access(a.player, a.data)))
          return tabrix.set_tab(a.player, std::string(tab.name));
      return;
    }
    if (!name.starts_with("itab_")) continue;
    // Anything that isn't a number becomes 0, which the next line turns away, as minitabs count
    // from 1.
    const int number = int(parse_number(name.substr(5)).value_or(0));
    if (number < 1 || number > int(tabrix.minitabs.size())) return;
    const Minitab& tab = tabrix.minitabs[size_t(number) - 1];
    if (tab.access && !tab.access(a.player, a.data)) return;
    // Another minitab means another list, in which the old page may not exist.
    a.data.pagenum = 1;
    a.data.itab = number;
    return sort_by_category(a.screen, a.player, a.data);
  }
}

void enter_search(Answer& a) {
  const std::string text = creative::search_text(a.text("filter"));
  // A blank search is the same as cancelling. The same text again changes nothing, so that the
  // player stays on the page.
  if (text.empty()) return reset_browsing(a.screen, a.player, a.data);
  if (text == a.data.filter) return;
  a.data.filter = text;
  a.data.pagenum = 1;
  // The first minitab goes straight to the search; for the others the list is put together by
  // category again.
  a.data.itab > 1 ? sort_by_category(a.screen, a.player, a.data) : search(a.screen, a.player, a.data);
}

void toggle_fav(PlayerData& data) {
  // Takes the item off if it is there. Otherwise it is added, unless the list is full or no item
  // is open; then nothing happens.
  const auto at = std::find(data.favs.begin(), data.favs.end(), data.query_item);
  if (at != data.favs.end())
    data.favs.erase(at);
  else if (int(data.favs.size()) < kMostFavs && !data.query_item.empty())
    data.favs.push_back(data.query_item);
}

void choose_item(Answer& a, std::string name) {
  // Asked with the name as the button sent it, before anything is cut off below.
  if (is_compressible(a.screen, a.data, name)) {
    const int thing = a.screen.guide.find(name);
    const bool listed = std::count(a.data.items.begin(), a.data.items.end(), thing) > 0;
    // A second press folds the item up again. A name that isn't in the present list folds up
    // whatever was open.
    a.data.expand = a.data.expand == name || !listed ? "" : name;
    return;
  }
  // The underscore has to go first, or the group mark behind it wouldn't be seen:
  // "_group!wood!mod:pine" becomes "group!wood!mod:pine" and then "mod:pine".
  if (name.starts_with('_')) name.erase(0, 1);
  if (name.starts_with("group!")) name.erase(0, name.rfind('!') + 1);
  const ItemDef* const item = a.screen.server.content.find(name);
  if (!item || item->name.empty()) return;
  // In creative mode a press hands out a full stack and never opens the recipes, even when giving
  // is refused.
  if (a.screen.is_creative(a.player)) {
    if (may_act(a.player) && is_shown(item))
      give(a.screen, a.player, ItemStack(item->name, ItemStack(item->name, 1).stack_max(a.screen.server.content)));
    return;
  }
  // Pressing the open item again keeps the recipe number and the crafting slider as they are.
  if (item->name == a.data.query_item) return;
  RecipeLists lists = visible_recipes(a.screen, a.player, item->name);
  // The item's own name is kept, not the one pressed, which may be an older one. New panels also
  // put number, crafts and crafting back to their defaults.
  a.data.query_item = item->name;
  a.data.recipes = {.list = std::move(lists.recipes)};
  a.data.usages = {.list = std::move(lists.usages)};
}

/// What belongs to the recipes, or in the same way to the usages. Whether anything did.
bool answer_panel(Answer& a, RecipePanel& panel, const std::string& kind, const std::string& suffix) {
  if (a.has("prev_" + kind) || a.has("next_" + kind)) {
    panel.number = turned(panel.number, int(panel.list.size()), a.has("next_" + kind));
    panel.crafting = false;
  } else if (a.has("crafting_" + suffix)) {
    panel.crafting = !panel.crafting;
    // Opening the slider and moving it return early. Whatever else is answered here falls through
    // to the end, where crafts goes back to 1.
    if (panel.crafting) return true;
  } else if (a.moved("scrbar_" + suffix)) {
    // At least one, also when the slider's word holds no number.
    panel.crafts = std::max(1, a.number("scrbar_" + suffix).value_or(1));
    return true;
  } else if (a.has("craft_" + suffix)) {
    // Has to come before the reset below, since quick_craft() reads panel.crafts.
    quick_craft(a.screen, a.player, panel);
    panel.crafting = false;
  } else {
    return false;
  }
  panel.crafts = 1;
  return true;
}

void answer_right_half(Answer& a) {
  PlayerData& data = a.data;
  if (!data.hide_tabs && a.has("filter") && a.text("filter").empty()) data.enable_search = false;
  // A filter's text alone is no wish to search. Without this test, text sent along with another
  // button would start a search and swallow that button.
  const bool entered = a.has("search") || a.text("key_enter_field") == "filter";
  if (a.has("cancel")) {
    reset_browsing(a.screen, a.player, data);
  } else if (a.has("exit")) {
    // The name alone decides what the right half shows: make_form() puts the item list there when
    // it is empty.
    data.query_item.clear();
  } else if (a.has("enable_search")) {
    // With the tabs in sight this only opens the search field; with hidden tabs it opens and
    // closes it.
    data.enable_search = !data.hide_tabs || !data.enable_search;
  } else if (a.has("filter") && entered) {
    enter_search(a);
  } else if (a.has("pagenum")) {
    data.goto_page = !data.goto_page;
  } else if (a.has("goto_page")) {
    // clamp() needs pagemax to be at least 1. A text that is no number leaves the page as it is.
    data.pagenum = std::clamp(a.number("goto_page").value_or(data.pagenum), 1, data.pagemax);
    data.goto_page = false;
  } else if (a.has("prev_page") || a.has("next_page")) {
    data.pagenum = turned(data.pagenum, data.pagemax, a.has("next_page"));
  } else if (a.has("fav")) {
    toggle_fav(data);
  } else if (!answer_panel(a, data.recipes, "recipe", "rcp") && !answer_panel(a, data.usages, "usage", "usg")) {
    // Reached only if neither panel had an answer. Item names have a colon, as in "mod:pine", so
    // the first field with one is taken for a pressed item.
    const auto item = std::find_if(a.fields.begin(), a.fields.end(),
                                   [](auto& field) { return field.first.find(':') != std::string::npos; });
    if (item != a.fields.end()) choose_item(a, item->first);
  }
}

// ---- The inventory's tab

void set_switch(Answer& a, const std::string& name, bool on) {
  // Maps the name behind "cb_" to the flag it sets. A name that isn't here changes nothing.
  constexpr std::pair<std::string_view, bool Kept::*> kSwitches[] = {
      {"hide_tabs", &Kept::hide_tabs},         {"legacy_inventory", &Kept::legacy_inventory},
      {"wielditem_hud", &Kept::wielditem_hud}, {"collapse", &Kept::collapse},
      {"inv_compress", &Kept::inv_compress},   {"reverse_sorting", &Kept::reverse_sorting},
      {"ignore_hotbar", &Kept::ignore_hotbar}, {"auto_sorting", &Kept::auto_sorting},
  };
  for (const auto& [key, value] : kSwitches)
    if (key == name) a.data.*value = on;
  // These two have effects beyond the flag and run after it is set, because they are handed the
  // data and not the new value.
  if (name == "legacy_inventory") update_inventory_size(a.screen, a.player, a.data);
  if (name == "collapse") sort_by_category(a.screen, a.player, a.data);
}

void empty_pockets(Player& player) {
  // As many empty stacks as the list has slots, so that its size stays the same.
  for (const char* const list : {"main", "craft"})
    player.inventory()->set_list(list, std::vector<ItemStack>(size_t(player.inventory()->size(list))));
}

void go_home(Answer& a) {
  if (a.data.home.empty()) return a.screen.message(a.player, "No home set");
  if (!a.screen.server.has_privilege(a.player.name(), "home"))
    return a.screen.message(a.player, "'home' privilege missing");
  if (teleport(a.screen, a.player, a.data.home)) a.screen.message(a.player, a.screen.t("Welcome back home!"));
}

void press_left_button(Answer& a) {
  PlayerData& data = a.data;
  // One press, one action: the first match wins. Closing the form comes first and puts away
  // whatever was open, but a search field with a filter in it stays.
  if (a.has("quit")) {
    data.confirm_trash = data.show_settings = data.bag_rename = data.goto_page = false;
    data.waypoint_see = 0;
    if (data.filter.empty()) data.enable_search = false;
  } else if (a.has("trash")) {
    data.show_settings = false;
    // Only asks. The pockets are emptied by confirm_trash_yes; the question and the settings never
    // stand open together.
    data.confirm_trash = true;
  } else if (a.has("settings")) {
    data.show_settings = !data.show_settings;
    data.confirm_trash = false;
  } else if (a.has("confirm_trash_yes") || a.has("confirm_trash_no")) {
    if (a.has("confirm_trash_yes")) empty_pockets(a.player);
    data.confirm_trash = false;
  } else if (a.has("close_settings")) {
    data.show_settings = false;
  } else if (a.has("close_preview")) {
    data.waypoint_see = 0;
  } else if (a.has("sort")) {
    sort_inventory(a.screen, a.player, data);
  } else if (a.has("home")) {
    go_home(a);
  } else if (a.has("set_home")) {
    data.home = pos_text(a.player.pos(), 1);
  } else if (a.has("bag_rename")) {
    data.bag_rename = true;
  } else if (a.has("confirm_rename") && a.has("bag_newname")) {
    rename_bag(a.screen, a.player, data, a.text("bag_newname"));
  } else if (a.has("waypoint_add")) {
    add_waypoint_here(a.screen, a.player, data, a.text("waypoint_name"));
  }
}

void answer_left_half(Answer& a) {
  PlayerData& data = a.data;
  if (a.has("dd_sorting_method")) {
    const int method = a.number("dd_sorting_method").value_or(0);
    // Methods count from 1, and a number outside the list leaves the choice as it was.
    if (method >= 1 && method <= int(a.screen.tabrix.sorting_methods.size())) data.sort = method;
  } else if (a.has("sb_font_size")) {
    data.font_size = std::clamp(a.number("sb_font_size").value_or(data.font_size), -kLargestFont, kLargestFont);
  }
  for (const auto& [name, value] : a.fields) {
    if (name.starts_with("btn_")) {
      const auto category = std::find(std::begin(kCategories), std::end(kCategories), name.substr(4));
      // Categories count from 1 here, and 0 stands for a name that isn't among them.
      data.subcat = category == std::end(kCategories) ? 0 : int(category - std::begin(kCategories)) + 1;
      // Down to its page, with the buttons still in sight. A number of its own for each, or the bar would stay.
      data.scrbar_inv = 50 + data.subcat;
      break;
    }
    if (name.starts_with("cb_")) set_switch(a, name.substr(3), value == "true");
    if (name.starts_with("setting_")) data.show_setting = name.substr(8);
    // The digit tells a waypoint's own buttons from waypoint_add and waypoint_name. For a bare
    // "waypoint_", name[9] is the closing zero and no digit.
    if (name.starts_with("waypoint_") && std::isdigit(uint8_t(name[9]))) {
      // When this answers false, the left buttons are skipped as well.
      if (!waypoint_pressed(a.screen, a.player, data, name)) return;
      break;
    }
  }
  press_left_button(a);
}

}  // namespace

bool submitted(Screen& screen, Player& player, const std::string& form_name, const Fields& fields) {
  if (form_name == "tabrix_outdated") screen.server.kick(player.name(), "Your Tarnwick client needs updating");
  // The inventory's form comes with an empty name; for forms with any other name data stays null
  // and the answer is false.
  PlayerData* const data = form_name.empty() ? screen.data(player) : nullptr;
  if (!data || std::any_of(std::begin(kInert), std::end(kInert), [&](auto name) { return fields.contains(name); }))
    return false;
  Answer a{screen, player, *data, on_screen(player, fields)};
  // Scrolling only notes where the bar stands and leaves before refresh(), so the form isn't made
  // anew at each movement.
  if (a.moved("scrbar_inv")) {
    data->scrbar_inv = std::max(0, a.number("scrbar_inv").value_or(0));
    return false;
  }
  // Goes first because it may change data->tab: what follows already works for the newly opened
  // tab.
  choose_tab(a);
  answer_right_half(a);
  if (data->tab >= 1 && data->tab <= int(screen.tabrix.tabs.size())) {
    const Tab tab = screen.tabrix.tabs[size_t(data->tab) - 1];
    if (tab.slots) answer_left_half(a);
    // A tab that answers false stops here, without the automatic sorting and the refresh.
    if (tab.fields && !tab.fields(player, *data, fields)) return false;
  }
  // After all handlers, so that things crafted or given by this press are sorted in, and before
  // the refresh, which shows the result.
  if (data->auto_sorting) sort_inventory(screen, player, *data);
  screen.refresh(player, false);
  return true;
}

}  // namespace tabrix
