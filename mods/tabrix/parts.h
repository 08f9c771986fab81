#pragma once
#include "tabrix/guide.h"

namespace tabrix {

constexpr int kMostFavs = 6, kMostWaypoints = 30, kMostTabs = 6;
constexpr int kLargestFont = 8;
constexpr double kLeftWidth = 10.23, kHeight = 12;
constexpr std::string_view kCategories[] = {"bag", "armor", "skins", "awards", "waypoints"};
constexpr const char *kTooltipBack = "#32333899", *kTooltipText = "#fff";

/// The guide's things in one language.
struct Wording {
  std::vector<std::string> search{};   // the name, a blank and the description, in lower case
  std::vector<std::string> buttons{};  // the end of an item button and its tooltip, once shown
};

/// All that the package's files share.
struct Screen {
  engine::Server& server;
  Tabrix& tabrix;
  engine::Translator t{"tabrix"};
  Guide guide{};
  std::map<std::string, std::string, std::less<>> stored{};  // players' records as they were last saved
  std::map<std::string, Wording, std::less<>> wordings{};
  std::vector<char> folded{};  // by place in the guide: others stand for it on the list
  size_t folded_names = 0;     // how many names that is made of
  bool progressive = false;

  /// None for those who haven't joined, or can't be shown the screen.
  PlayerData* data(std::string_view player) const {
    const auto found = tabrix.data.find(player);
    return found == tabrix.data.end() || !found->second.here ? nullptr : &found->second;
  }
  PlayerData* data(const engine::Player& player) const { return data(player.name()); }
  bool is_creative(const engine::Player& player) const { return server.hooks.is_creative(player.name()); }
  bool damage_enabled() const { return server.settings.get_bool("enable_damage", true); }
  std::string translated(const engine::Player& player, std::string_view text) const {
    return server.translations.translate(player.language, text);
  }
  /// The form, built anew; `sorts` in the next step when the player's settings say so.
  void refresh(engine::Player& player, bool sorts = true);
  /// The same in the next step, when everybody else has had their turn.
  void refresh_later(const std::string& player);
  void message(const engine::Player& player, std::string_view text) const;
  void sound(const engine::Player& player, const char* name, double gain) const;
};

// records.cpp: what the world keeps.
void load_records(Screen& screen);
void save_records(Screen& screen);
/// Back to what is kept; the rest is for those who are here.
void shrink(PlayerData& data);

// interface.cpp
void add_interface(Screen& screen);

// tables.cpp
std::string_view stereotype(std::string_view group);  // "" when there is none
/// What any of these groups is called, or "".
std::string_view group_name(std::vector<std::string> groups);
struct ModelAlias {
  std::string_view item, name;
  bool entity = false;
  std::string_view frames{};
};
const ModelAlias* model_alias(std::string_view item);
void add_compression(Tabrix& tabrix);

// texts.cpp
/// Letters of several bytes go on after the first.
inline bool starts_letter(char c) { return (uint8_t(c) & 0xC0) != 0x80; }
/// The name that players read: in their language, on one line, beginning with a capital.
std::string describe(const Screen& screen, std::string_view item, std::string_view language);
/// Shortened to so many letters, fewer when they are large; none when it fits.
std::optional<std::string> snip(std::string_view text, int limit, int font_size);
/// Empty, on several lines, or without a capital.
bool is_weird(std::string_view description);
bool is_repairable(const Screen& screen, std::string_view item);
struct TooltipInfo {
  std::vector<std::string> groups{};  // stands for anything in them
  std::string meta_desc{};
  double cooktime = 0, burntime = 0;
  std::string type{};                  // of the recipe that replaces
  std::vector<std::string> replace{};  // item strings
  bool repair = false;
  std::optional<double> rarity{};
  std::vector<std::string> tools{};
};
std::string tooltip_text(const Screen& screen, std::string_view item, const TooltipInfo& info,
                         std::string_view language);
/// A stack's own description.
std::string meta_description(const engine::ItemStack& stack);
std::string cube_picture(const engine::ItemDef& node);
bool is_cube(const engine::ItemDef& item);
/// What an item looks like on a flat picture, or "".
std::string flat_picture(const engine::ItemDef& item);

// search.cpp: the item list.
bool compression_active(const Screen& screen, const PlayerData& data);
bool is_compressible(const Screen& screen, const PlayerData& data, std::string_view item);
void search(Screen& screen, const engine::Player& player, PlayerData& data);
void sort_by_category(Screen& screen, const engine::Player& player, PlayerData& data);
/// Back to the whole list.
void reset_browsing(Screen& screen, const engine::Player& player, PlayerData& data);
/// After the recipe filters. Both empty: nothing is to be told of the item.
RecipeLists visible_recipes(const Screen& screen, engine::Player& player, std::string_view item);
struct ShownItem {
  int thing;
  bool again = false;  // the head of an unfolded group, among its members
};
std::vector<ShownItem> shown_items(Screen& screen, engine::Player& player, const PlayerData& data);
Wording& wording(Screen& screen, const std::string& language);

// inventory.cpp
int hotbar_length(const PlayerData& data);
void update_inventory_size(Screen& screen, engine::Player& player, const PlayerData& data);
void sort_inventory(Screen& screen, engine::Player& player, PlayerData& data);
void add_sorting_methods(Screen& screen);
/// Into "main" when there is room for all of it, else thrown ahead.
void give(Screen& screen, engine::Player& player, const engine::ItemStack& stack);
void throw_ahead(Screen& screen, engine::Player& player, const engine::ItemStack& stack);
/// Alive and allowed to touch things.
bool may_act(const engine::Player& player);

// crafting.cpp
/// What "main" holds for a recipe. Each thing serves one cell, and none that has metadata of its own.
class Materials {
 public:
  Materials(const engine::Content& content, const engine::Inventory& inventory, const Recipe& recipe);
  /// How often they are enough for it.
  int most() const;
  /// What a single craft lacks.
  std::vector<std::pair<std::string, int>> missing() const;
  /// Item → count for so many crafts; none when they aren't enough.
  std::optional<std::map<std::string, int>> share(int crafts) const;

 private:
  struct Need {
    std::string text;
    int count = 0;
    std::vector<size_t> served_by{};
  };
  struct Sharing {
    std::vector<int> left;
    std::vector<std::vector<int>> taken;  // by need and item
  };
  bool divide(int crafts, Sharing& sharing) const;
  int claim(Sharing& sharing, size_t need, int count, std::vector<char>& asked) const;

  std::vector<Need> needs_;
  std::vector<std::pair<std::string, int>> stock_;
};
void quick_craft(Screen& screen, engine::Player& player, const RecipePanel& panel);

// bags.cpp
void register_bags(Screen& screen);
void set_up_bag(Screen& screen, engine::Player& player, PlayerData& data);
void drop_bag(Screen& screen, engine::Player& player, PlayerData& data);
void rename_bag(Screen& screen, engine::Player& player, PlayerData& data, const std::string& name);
std::string bag_place(const engine::Player& player);
std::string bag_content_place(const engine::Player& player);
int bag_size(const Screen& screen, const engine::ItemStack& bag);  // rows of 4, 0 for what is no bag
std::string bag_name(const Screen& screen, const engine::Player& player, const engine::ItemStack& bag);

// form.cpp
std::string png(std::string_view key);
std::string make_form(Screen& screen, engine::Player& player, PlayerData& data);
void add_slot(engine::Form& form, double x, double y, double w, double h);
void add_tooltip(engine::Form& form, std::string_view element, std::string_view text);
void add_area_tooltip(engine::Form& form, double x, double y, double w, double h, std::string_view text);

// inventory_panel.cpp
void add_inventory_tab(Screen& screen, engine::Player& player, PlayerData& data, engine::Form& form);
void add_slots(Screen& screen, const PlayerData& data, engine::Form& form);

// items_panel.cpp and recipe_panel.cpp: the right half, counted from its own corner.
void add_items_panel(Screen& screen, engine::Player& player, PlayerData& data, engine::Form& form);
void add_minitabs(Screen& screen, engine::Player& player, PlayerData& data, engine::Form& form);
void add_recipe_panels(Screen& screen, engine::Player& player, PlayerData& data, engine::Form& form);

// waypoints.cpp
void add_waypoints_page(Screen& screen, engine::Player& player, PlayerData& data, engine::Form& form, double y0);
void add_waypoint_here(Screen& screen, engine::Player& player, PlayerData& data, const std::string& name);
/// False for a waypoint that isn't there.
bool waypoint_pressed(Screen& screen, engine::Player& player, PlayerData& data, std::string_view field);
void show_marker(engine::Player& player, Waypoint& waypoint);
void hide_marker(engine::Player& player, Waypoint& waypoint);
/// Out of bed and vehicle, and there.
bool teleport(Screen& screen, engine::Player& player, std::string_view pos);
/// What players call things: without control characters, at most 64 bytes.
std::string clean_name(const std::string& text);

// hud.cpp
void set_up_hud(Screen& screen, engine::Player& player, PlayerData& data);
void add_notice(Screen& screen, engine::Player& player, PlayerData& data, const std::string& message,
                const std::string& image);
void step_hud(Screen& screen, engine::Player& player, PlayerData& data, double dtime);

// fields.cpp
bool submitted(Screen& screen, engine::Player& player, const std::string& form_name, const engine::Fields& fields);

// progressive.cpp
void add_progressive_mode(Screen& screen);
void poll(Screen& screen, engine::Player& player, PlayerData& data, bool joins);

}  // namespace tabrix
