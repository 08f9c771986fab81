#pragma once
#include "engine/engine.h"

namespace tabrix {

/// How a thing is made, found or burnt.
struct Recipe {
  std::string type{};                // normal, cooking, fuel, digging, digging_chance, or another craft type
  double width = 0;                  // cells a row, 0 without a shape; cooking: its time
  std::vector<std::string> items{};  // item strings and `group:a,b` by cell, row by row
  std::string output{};              // an item string
  std::vector<std::pair<std::string, std::string>> replacements{};  // used, given back
  double burntime = 0;
  double rarity = 0;                 // drops 1 in so many times; 0 = always
  std::vector<std::string> tools{};  // only when dug with one of these
  bool custom = false;               // registered for the guide alone
  bool operator==(const Recipe&) const = default;
};
struct RecipeLists {
  std::vector<Recipe> recipes{}, usages{};
};

struct Waypoint : engine::Saved {
  std::string name = saved(name, "name");
  std::string pos = saved(pos, "pos");
  int color = saved(color, "color", 0xFFFFFF);
  std::string image = saved(image, "image");
  bool hide = saved(hide, "hide");
  int id = 0;  // its HUD element, while it is shown
};

/// What the world keeps of a player.
struct Kept : engine::Saved {
  std::string bag = saved(bag, "bag");     // the bag in its slot, as an item string
  std::string home = saved(home, "home");  // a position
  std::vector<Waypoint> waypoints = saved(waypoints, "waypoints");
  int sort = saved(sort, "sort", 1);                 // the sorting method, from 1
  int font_size = saved(font_size, "font_size", 0);  // -8 to 8, added to every letter
  bool collapse = saved(collapse, "collapse", true);
  bool inv_compress = saved(inv_compress, "inv_compress", true);
  bool hide_tabs = saved(hide_tabs, "hide_tabs");
  bool auto_sorting = saved(auto_sorting, "auto_sorting");
  bool wielditem_hud = saved(wielditem_hud, "wielditem_hud");
  bool ignore_hotbar = saved(ignore_hotbar, "ignore_hotbar");
  bool reverse_sorting = saved(reverse_sorting, "reverse_sorting");
  bool legacy_inventory = saved(legacy_inventory, "legacy_inventory");
  std::vector<std::string> inv_items = saved(inv_items, "inv_items");  // ever held, newest first
  int known_recipes = saved(known_recipes, "known_recipes");
};

/// Recipes that a player turns the pages of.
struct RecipePanel {
  std::vector<Recipe> list{};
  int number = 1;         // the one shown
  bool crafting = false;  // quick crafting is open
  int crafts = 1;         // how often a press crafts
};

/// A notice that slides over the screen's corner.
struct Notice {
  bool show = true;  // rises
  double max_y = -125, timer = 0;
  int bg = 0, img = 0, text = 0;  // HUD elements
};

struct PlayerData : Kept {
  bool here = false;     // has joined, with a client that can show the screen
  bool changed = false;  // since the last save, without being here
  std::string player_name{};
  int hp = 0;
  bool sort_due = false;  // in the next step: the form is also built in the middle of things, like a bite

  // The right half.
  int tab = 1, itab = 1;     // places in `tabs`, 0 for none, and in `minitabs`
  std::string filter{};      // the search, in lower case
  std::vector<int> items{};  // what search and category leave, by place in the guide
  std::string expand{};      // the thing whose group is unfolded
  int pagenum = 1, pagemax = 1;
  bool enable_search = false, goto_page = false;
  std::string query_item{};  // whose recipes are shown
  RecipePanel recipes{}, usages{};
  std::vector<std::string> favs{};
  uint32_t inventory_seen = 0;  // its revision when the form was built

  // The left half.
  int subcat = 1;  // place in the categories, 0 for none
  int scrbar_inv = 0;
  std::string show_setting = "home";
  bool show_settings = false, confirm_trash = false, bag_rename = false;
  int waypoint_see = 0;

  // On the HUD.
  std::vector<Notice> notices{};
  int wielditem = 0;
  double timer = 0;
  int old_wieldidx = 0;

  // Progressive mode: what has been held, by place in the guide, and which of its ingredients that serves.
  std::vector<char> held{}, served{}, items_progress{};
  int discovered = 0;
  double poll_timer = 0;
  uint32_t polled = 0;  // the inventory's revision then
};

struct CraftType {
  std::string description{}, icon{};
};
/// A page in the left half. Without `access` everybody sees it.
struct Tab {
  std::string name{}, description{}, image{};
  engine::Slot<void(engine::Player&, PlayerData&, engine::Form&)> form{};
  engine::Slot<bool(engine::Player&, PlayerData&, const engine::Fields&)> fields{};  // false: leave the form as it is
  engine::Slot<bool(engine::Player&, PlayerData&)> access{};
  bool slots = false;  // shows what the player carries
};
/// A category of items.
struct Minitab {
  std::string name{}, description{};
  engine::Slot<bool(std::string_view item, PlayerData&)> sorter{};
  engine::Slot<bool(engine::Player&, PlayerData&)> access{};
};
struct SortingMethod {
  std::string name{}, description{};
  /// None leaves the inventory as it is.
  engine::Slot<std::optional<std::vector<engine::ItemStack>>(std::vector<engine::ItemStack>, engine::Player&,
                                                             PlayerData&)>
      func{};
};
using RecipeFilter = engine::Slot<std::vector<Recipe>(std::vector<Recipe>, engine::Player&)>;
using SearchFilter = engine::Slot<bool(std::string_view item, const std::vector<std::string>& values)>;

/// The inventory screen. Calls that it refuses are logged as errors and change nothing.
struct Tabrix : engine::Package {
  int version = 1161;
  std::map<std::string, PlayerData, std::less<>> data;  // of everybody who was ever here
  std::vector<Tab> tabs;
  std::vector<Minitab> minitabs;
  std::vector<SortingMethod> sorting_methods;
  std::map<std::string, CraftType, std::less<>> craft_types;
  std::map<std::string, RecipeFilter, std::less<>> recipe_filters;
  std::map<std::string, SearchFilter, std::less<>> search_filters;
  std::map<std::string, std::vector<std::string>, std::less<>> compress_groups;  // a thing that stands for others
  std::set<std::string, std::less<>> compressed;                                 // the others

  /// Fetches a web address, or posts a text there, and tells what came back, if anything did. Empty: there is no web.
  engine::Slot<void(const std::string& url, const std::string& post,
                    const std::function<void(const std::optional<std::string>&)>& answer)>
      fetch;
  std::string export_url;  // is sent all recipes, once they are known

  engine::Slot<void(const std::string& name, CraftType)> register_craft_type;
  /// A table {output, items = rows, cells parted by commas}, {output, grid = rows, key = {character = item}} or
  /// {url}, or a list of them; besides these `type`, `rarity`, `tools`, `replacements`.
  engine::Slot<void(const engine::Value& definition)> register_craft;
  engine::Slot<void(const std::string&name, RecipeFilter)> add_recipe_filter, set_recipe_filter;
  engine::Slot<void(const std::string& name, SearchFilter)> add_search_filter;
  engine::Slot<RecipeLists(const std::string& item)> get_recipes;
  engine::Slot<void(engine::Player&)> set_fs;  // builds the form anew

  engine::Slot<void(const std::string&name, Tab)> new_tab, override_tab;
  engine::Slot<void(const std::string&name)> remove_tab, remove_minitab;
  engine::Slot<std::optional<int>(engine::Player&)> get_current_tab;
  engine::Slot<void(engine::Player&, const std::string& name)> set_tab;  // "" shows none
  engine::Slot<void(const std::string& name, Minitab)> new_minitab;
  engine::Slot<void(const std::string& name, SortingMethod)> add_sorting_method;
  /// `item` stands on the list for all whose names have one of `by` in place of `replace`.
  engine::Slot<void(const std::string& item, const std::string& replace, const std::vector<std::string>& by)> compress;

  engine::Slot<void(const std::string& player, const std::string& message, const std::string& image)> hud_notif;
  engine::Slot<void(const std::string& player, const std::string& name, engine::Vec3 pos, int color,
                    const std::string& image)>
      add_waypoint;
  engine::Slot<void(const std::string& player, const std::string& name)> remove_waypoint;
  engine::Slot<std::vector<Waypoint>*(const std::string& player)> get_waypoints;
};

void init(engine::Server& server);

}  // namespace tabrix
