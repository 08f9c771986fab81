// The left half: the player, the crafting grid, a page of a category, what is carried, and the settings.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr double kArea = 5.7;  // the width of what scrolls

/// A line of text over the full width, with a bar below it.
void add_subtitle(Form& form, std::string_view name, double y, double width, const char* font_size, bool bar,
                  std::string_view label) {
  // The text is a button rather than a label, so it is styled by name and a click on it is
  // reported under that name.
  form.style(name, {{"font", "bold"}, {"font_size", font_size}}).button(0, y, width, 0.5, name, label);
  if (bar) form.image(0, y + 0.55, width, 0.035, png("bar"));
}

// Only a mesh can be shown as a model. For other visuals the first texture stands in as a flat
// picture, and without textures nothing is drawn.
void add_model(const Player& player, double height, Form& form) {
  const ObjectProperties& looks = player.properties();
  if (looks.visual != "mesh" || looks.mesh.empty()) {
    if (!looks.textures.empty()) form.image(0.7, 0.2, 2.5, 2.5 * looks.visual_size.y, looks.textures[0]);
    return;
  }
  // The first animation range becomes the frame loop, so 0 and 79 give "0,79". A range that ends
  // at 0 leaves the text empty, which sets no loop.
  const auto [from, to] = player.local_animation.ranges[0];
  const std::string frames = to > 0 ? number_text(from) + ',' + number_text(to) : "";
  form.model(0.2, 0.2, 3.4, height, "player_model", looks.mesh, looks.textures, 0, -150, false, false, frames, 30);
}

// How far the left half scrolls, which must grow with what is drawn in it. With damage on, the
// modern layout and an open bag of three rows it is 12 + min(32, 6 + 20) = 38. Four rows would add
// 36 and are held at 32.
int scroll_steps(const Screen& screen, const PlayerData& data, int bag_rows) {
  int steps = (screen.damage_enabled() ? 12 : 7) + (data.legacy_inventory ? 2 : 0);
  if (data.subcat == 1 && bag_rows > 0) steps += std::min(32, 6 + 10 * (bag_rows - 1));
  const int waypoints = int(data.waypoints.size());
  // The steps per waypoint rise with the length of the list: 4 waypoints add 11 + 4 * 5 = 31, 5
  // add 11 + 5 * 6 = 41, and 9 add 11 + 9 * 7 = 74.
  if (data.subcat == 5 && waypoints > 0) steps += 11 + waypoints * (waypoints > 8 ? 7 : waypoints > 4 ? 6 : 5);
  return steps;
}

void add_hearts(const PlayerData& data, Form& form) {
  const auto heart = [&form](int number, const std::string& texture) {
    form.image(0.65 + 0.45 * number, 0.75, 0.35, 0.35, texture);
  };
  // Ten dark hearts form the background, and the full ones are drawn over them from the left.
  for (int i = 0; i < 10; ++i) heart(i, png("heart") + "^[colorize:#232428");
  // Two points make a heart: 13 points give six full ones and a half one in seventh place. Above
  // 20 points the row stays at ten full hearts.
  const int full = std::clamp(data.hp / 2, 0, 10);
  for (int i = 0; i < full; ++i) heart(i, png("heart"));
  if (data.hp % 2 && full < 10) heart(full, png("heart_half"));
}

// The position in kCategories plus one is the number kept in subcat, so reordering the categories
// changes which page a number opens.
void add_categories(const PlayerData& data, double y0, Form& form) {
  for (int i = 0; i < int(std::size(kCategories)); ++i) {
    const std::string category(kCategories[i]), name = "btn_" + category;
    const std::string hovered = png(category + "_hover");
    // The current category shows its hover picture all the time, which marks it as chosen.
    form.style(name, {{"fgimg", i + 1 == data.subcat ? hovered : png(category)}, {"fgimg_hovered", hovered}})
        .image_button(0.25 + 1.18 * i, y0 - 0.2, 0.5, 0.5, "", name);
    add_tooltip(form, name, title_case(category));
  }
  form.box(0, y0 + 0.4, kArea, 0.045, "#bababa50");
  // The highlight lies over the grey line and uses the same step of 1.18 as the icons. Being 1
  // wide and starting 0.25 before the icon of width 0.5, it is centred below it. With subcat 0 no
  // category is open and nothing is highlighted.
  if (data.subcat > 0) form.image(1.18 * (data.subcat - 1), y0 + 0.4, 1, 0.045, png("highlight"));
}

void add_bag_page(Screen& screen, const Player& player, const PlayerData& data, const ItemStack& bag, double y0,
                  Form& form) {
  // The slot for the bag itself is shown even when it is empty, as this is where a bag is put in.
  // The rest of the page needs a bag with rows.
  form.list("detached:" + bag_place(player), "main", 0, y0 + 0.7, 1, 1);
  const int rows = bag_size(screen, bag);
  if (rows == 0) return;
  // The look of the background behind the bag's slots, which depends on the number of rows.
  struct Frame {
    // Height of the frame in form units.
    double height;
    // The part of the picture that is stretched, given as bgimg_middle, while the borders keep
    // their size.
    const char* middle;
    // How far the frame is moved down from its usual place, used for the lower frames.
    double down;
  };
  // Indexed by rows minus one, so bag_size must stay between 1 and 4 here. A bag with more rows
  // needs another entry.
  constexpr Frame kFrames[] = {{1.9, "10,2", 0.12}, {3.05, "10,5", 0.06}, {4.2, "10,10", 0}, {4.75, "10,10", 0}};
  const Frame& frame = kFrames[rows - 1];
  // The frame is an image button with blank pictures, because its style allows a background with a
  // stretched middle. The empty sound keeps clicks on it silent. It comes before the title and the
  // slots so that they lie on top.
  form.image(0.5, y0 + 1.85, 0.6, 0.6, png("arrow_content"))
      .style(
          "bg_content",
          {{"bgimg", png("bg_content")}, {"fgimg", "tabrix_blank.png"}, {"bgimg_middle", frame.middle}, {"sound", ""}})
      .image_button(1.1, y0 + 0.5 + frame.down, 4.75, frame.height, "tabrix_blank.png", "bg_content");
  const std::string name = bag_name(screen, player, bag);
  // While renaming, a field with the present name and an OK link replace the title. Enter does not
  // close the form, and the focus goes straight to the field.
  if (data.bag_rename) {
    form.box(1.3, y0 + 0.82, 2.6, 0.4, "#707070")
        .field(1.35, y0 + 0.82, 2.5, 0.4, "bag_newname", "", name)
        .field_close_on_enter("bag_newname", false)
        .set_focus("bag_newname", true)
        .hypertext(4, y0 + 0.88, 0.8, 0.6, "confirm_rename",
                   "<global size=16 halign=center><b><action name=ok color=#fff hovercolor=#ffd866>OK</action></b>");
  } else {
    // The description is put inside hypertext, where a "<" would begin a tag, so it is escaped
    // first.
    form.hypertext(1.3, y0 + 0.8, 4.3, 0.6, "content",
                   "<global size=16 halign=center><b>" +
                       escape_markup(screen.translated(player, bag.description(screen.server.content))) + "</b>")
        .image_button(5.22, y0 + 0.835, 0.25, 0.25, "", "bag_rename");
    add_tooltip(form, "bag_rename", screen.t("Rename the bag"));
  }
  // Four rows need smaller slots. At size 0.9 and spacing 0.12 they would end at 1.3 + 3.96 = 5.26
  // below y0, past the frame's end at 5.25; at 0.8 and 0.1 they end at 4.8. The last call restores
  // the list style, which would otherwise carry over to later lists.
  const bool large = rows == 4;
  form.style_type("list", {{"size", large ? "0.8" : "0.9"}, {"spacing", large ? "0.1" : "0.12"}})
      .list("detached:" + bag_content_place(player), "main", large ? 1.7 : 1.45, y0 + 1.3, 4, rows)
      .style_type("list", {{"size", "1"}, {"spacing", "0.15"}});
}

// Bag and waypoints have pages of their own and return first. Zero means that no category is open.
void add_category_page(Screen& screen, Player& player, PlayerData& data, const ItemStack& bag, double y0, Form& form) {
  if (data.subcat == 1) return add_bag_page(screen, player, data, bag, y0, form);
  if (data.subcat == 5) return add_waypoints_page(screen, player, data, form, y0);
  if (data.subcat < 1) return;
  // Holds the names for categories 2 to 4, hence the offset of 2 below. A new category needs a
  // page above or an entry here.
  constexpr const char* kMissing[] = {"3d_armor", "skinsdb", "awards"};
  form.hypertext(0, y0 + 0.9, kArea, 0.6, "not_installed",
                 "<global size=16 halign=center><style color=#7bf font=mono>" + std::string(kMissing[data.subcat - 2]) +
                     "</style> not installed");
}

// One name serves for the picture, its hover variant and the field that a click reports. The
// content offset of 0 keeps the picture from shifting while pressed.
void add_icon(Form& form, double x, double y, double size, const std::string& name, std::string_view tooltip) {
  form.style(name, {{"fgimg", png(name)}, {"fgimg_hovered", png(name + "_hover")}, {"content_offset", "0"}})
      .image_button(x, y, size, size, "", name);
  add_tooltip(form, name, tooltip);
}

// ---- Settings

struct Switch {
  // Position within the settings box, which add_overlay draws in a slightly shifted container.
  double x, y;
  const char *name, *label;
  // A pointer to a member, so that a constant table can say which setting a checkbox shows without
  // knowing the player.
  bool Kept::*value;
  const char* tooltip;
};
constexpr Switch kStyle[] = {
    {2.6, 9.95, "cb_hide_tabs", "Hide tabs", &Kept::hide_tabs,
     "Enable this option to change the style of the right panel"},
    {2.6, 10.4, "cb_legacy_inventory", "Legacy inventory", &Kept::legacy_inventory,
     "Enable this option to set the classic inventory size in Tarnwick"},
    {2.6, 10.85, "cb_wielditem_hud", "HUD description", &Kept::wielditem_hud,
     "Enable this option to show the wielded item description in your HUD"},
    {5.3, 9.95, "cb_collapse", "Collapse list", &Kept::collapse,
     "Enable this option to collapse the inventory list by grouping some items"},
};
// These share their places with the switches of the style page, which works because one settings
// page is drawn at a time.
constexpr Switch kSorting[] = {
    {2.6, 9.95, "cb_inv_compress", "Compression", &Kept::inv_compress, "Enable this option to compress your inventory"},
    {2.6, 10.4, "cb_reverse_sorting", "Reverse mode", &Kept::reverse_sorting,
     "Enable this option to sort your inventory in reverse order"},
    {2.6, 10.85, "cb_ignore_hotbar", "Ignore hotbar", &Kept::ignore_hotbar,
     "Enable this option to sort your inventory except the hotbar slots"},
    {5.3, 9.95, "cb_auto_sorting", "Automation", &Kept::auto_sorting,
     "Enable this option to sort your inventory automatically"},
};

void add_switch(const Screen& screen, const PlayerData& data, const Switch& one, Form& form) {
  // The box starts out as the setting stands in the player's data, read through the member
  // pointer.
  form.checkbox(one.x, one.y, one.name, screen.t(one.label), data.*one.value);
  add_tooltip(form, one.name, screen.t(one.tooltip));
}

void add_home_settings(const Screen& screen, const PlayerData& data, Form& form) {
  std::string text = screen.t("No home set");
  // When the stored text gives no position, the message above stays.
  if (const auto home = parse_pos(data.home)) {
    text.clear();
    // Coordinates are cut towards zero, so -12.7 shows as -12. Adding 0.0 turns a negative zero
    // into a plain one: -0.4 is truncated to -0.0 and becomes 0.
    for (int axis = 0; axis < 3; ++axis)
      text += std::string(axis ? "  " : "") + "<b>" + "XYZ"[axis] + ":</b> <style color=#7bf font=mono>" +
              number_text(std::trunc((*home)[axis]) + 0.0) + "</style>";
  }
  form.hypertext(2.1, 9.9, 6, 0.6, "home_pos", "<global size=16 halign=center>" + text)
      .style("set_home", {{"fgimg", png("home_px")}, {"fgimg_hovered", png("home_px_hover")}, {"padding", "-4,-6"}})
      .image_button(4.1, 10.4, 2.2, 0.7, "", "set_home")
      .label(4.75, 10.75, screen.t("Set home"));
}

void add_style_settings(const Screen& screen, const PlayerData& data, Form& form) {
  // The switch for collapsing is left out as soon as any recipe filter is registered.
  for (const Switch& one : kStyle)
    if (one.value != &Kept::collapse || screen.tabrix.recipe_filters.empty()) add_switch(screen, data, one, form);
  const std::string limit = std::to_string(kLargestFont);
  // A plus sign is added for sizes above zero, while negative ones bring their own sign. The
  // slider runs the same distance both ways from 0.
  form.label(5.3, 10.4, screen.t("Font size") + ": " + (data.font_size > 0 ? "+" : "") + number_text(data.font_size))
      .scrollbaroptions({"min=-" + limit, "max=" + limit, "smallstep=1", "largestep=1", "thumbsize=2"})
      .scrollbar(5.3, 10.7, 2.55, 0.3, "horizontal", "sb_font_size", data.font_size);
}

void add_sorting_settings(const Screen& screen, const PlayerData& data, Form& form) {
  for (const Switch& one : kSorting) add_switch(screen, data, one, form);
  std::vector<std::string> names;
  // The names keep the order of the registered methods, because the dropdown selects by position.
  // The last argument makes it report the position instead of the text, which is how data.sort is
  // counted.
  for (const SortingMethod& method : screen.tabrix.sorting_methods) names.push_back(title_case(method.name));
  form.label(5.3, 10.4, screen.t("Sorting method") + ":")
      .dropdown(5.3, 10.6, 2.6, 0.5, "dd_sorting_method", names, data.sort, true);
  // A number beyond the last method has no description, so the tooltip is skipped.
  if (data.sort <= int(names.size()))
    if (const std::string& text = screen.tabrix.sorting_methods[size_t(data.sort) - 1].description; !text.empty())
      add_area_tooltip(form, 5.3, 10.6, 2.6, 0.5, text);
}

// Shows one thing at a time: the question about the trash comes before the settings, even if those
// are open.
void add_overlay(const Screen& screen, const PlayerData& data, Form& form) {
  const auto& t = screen.t;
  if (data.confirm_trash) {
    form.image(2.8, 10.65, 4.6, 0.7, png("bg_goto"))
        .label(3.02, 11, t("Confirm trash?"))
        .image_button(5.07, 10.75, 1, 0.5, "", "confirm_trash_yes", t("Yes"))
        .image_button(6.17, 10.75, 1, 0.5, "", "confirm_trash_no", t("No"));
    return;
  }
  if (!data.show_settings) return;
  // Everything up to container_end is moved by this offset, so the container must be closed on the
  // way out.
  form.container(-0.06, 0).image(2.2, 9, 6.1, 2.35, png("bg_content"));
  struct Page {
    double x;
    const char *name, *label;
  };
  for (const Page& page : {Page{2.5, "home", "Home"}, Page{4.2, "style", "Style"}, Page{5.9, "sorting", "Sorting"}}) {
    // The page name is what show_setting holds, and with "setting_" in front it is the name of the
    // button. The current page keeps its highlighted look without the mouse over it.
    const bool current = data.show_setting == page.name;
    const std::string name = "setting_" + std::string(page.name);
    form.style(name, {{"font", "bold"},
                      {"font_size", "16"},
                      {"sound", "tabrix_click"},
                      {"textcolor", current ? "#ffd866" : "#ddd"},
                      {"bgimg", current ? png("pagenum_hover") : ""},
                      {"bgimg_hovered", png("pagenum_hover")},
                      {"bgimg_middle", "9"},
                      {"padding", "-9"}})
        .style(name + ":hovered", {{"textcolor", current ? "#ffd866" : "#fff"}})
        .button(page.x, 9.1, 1.6, 0.55, name, t(page.label));
  }
  form.image_button(7.62, 9.2, 0.25, 0.25, png("cancel_hover") + "^[brighten", "close_settings");
  if (data.show_setting == "home") add_home_settings(screen, data, form);
  if (data.show_setting == "style") add_style_settings(screen, data, form);
  if (data.show_setting == "sorting") add_sorting_settings(screen, data, form);
  form.container_end();
}

}  // namespace

// Draws the model at a fixed place and the rest in a scroll container beside it. The scroll length
// is worked out before the contents are added, so a change to their height must be matched in
// scroll_steps.
void add_inventory_tab(Screen& screen, Player& player, PlayerData& data, Form& form) {
  const double height = data.legacy_inventory ? 6.1 : 6.3;
  // Stands in when the player has no detached bag inventory. It lives to the end of the function
  // because bag may refer into it.
  const Inventory nothing(screen.server.content);
  const Inventory* const slot = screen.server.detached(bag_place(player));
  const ItemStack& bag = (slot ? *slot : nothing).get_stack("main", 1);
  add_model(player, height, form);
  const int steps = scroll_steps(screen, data, bag_size(screen, bag));
  // The thumb is a third of the scroll length: 12 steps give a thumb of 4. The options hold for
  // all later scrollbars, so the defaults are set again right after this one; the font size
  // slider, for example, does not set its arrows itself.
  form.scrollbaroptions({"arrows=hide", "thumbsize=" + std::to_string(steps / 3), "max=" + std::to_string(steps)})
      .scrollbar(9.8, 0.2, 0.2, height, "vertical", "scrbar_inv", data.scrbar_inv)
      .scrollbaroptions({"arrows=default", "thumbsize=0", "max=1000"})
      .scroll_container(3.9, 0.2, kArea, height, "scrbar_inv", "vertical");

  const std::string& nametag = player.properties().nametag;
  add_subtitle(form, "player_name", 0, kArea, "22", true, nametag.empty() ? player.name() : nametag);
  // Without damage there are no hearts, and everything below moves up by half a unit to close the
  // gap. Categories and page get the same shifted height so that they stay together.
  const double up = screen.damage_enabled() ? 0 : 0.5;
  if (screen.damage_enabled()) add_hearts(data, form);
  form.list("current_player", "craft", 0, 1.45 - up, 3, 3)
      .image(3.47, 2.69 - up, 0.85, 0.85, png("arrow"))
      .list("current_player", "craftpreview", 4.45, 2.6 - up, 1, 1)
      .list("detached:tabrix_trash", "main", 4.45, 3.75 - up, 1, 1)
      .image(4.45, 3.75 - up, 1, 1, png("trash"));
  add_categories(data, 5.5 - up, form);
  add_category_page(screen, player, data, bag, 5.5 - up, form);
  form.scroll_container_end();
}

void add_slots(Screen& screen, const PlayerData& data, Form& form) {
  const bool legacy = data.legacy_inventory;
  const int columns = hotbar_length(data);
  // Both layouts fill about the same width: 8 slots with gaps of 0.25 take 9.75, and 9 slots with
  // gaps of 0.1 take 9.8.
  const double x = legacy ? 0.23 : 0.22, y = legacy ? 6.7 : 6.9, gap = legacy ? 0.25 : 0.1;
  // The boxes mark the hotbar, so their step of one plus the gap has to match the horizontal
  // spacing of the list below.
  for (int i = 0; i < columns; ++i) form.box(x + i * (1 + gap), y, 1, 1, "#77777710,#77777710,#777,#777");
  // The main list is drawn in two parts: the hotbar row, then three rows that start at the index
  // after it. The list ring lets a shift-click move items between the crafting grid and the
  // inventory.
  form.style_type("list", {{"size", "1"}, {"spacing", legacy ? "0.25,0.15" : "0.1,0.1"}})
      .list("current_player", "main", x, y, columns, 1)
      .list("current_player", "main", x, y + (legacy ? 1.25 : 1.15), columns, 3, columns)
      .style_type("list", {{"size", "1"}, {"spacing", "0.15"}})
      .listring("current_player", "craft")
      .listring("current_player", "main");
  add_icon(form, 4.03, 11.43, 0.35, "trash", screen.t("Clear inventory"));
  add_icon(form, 4.63, 11.43, 0.35, "sort", screen.t("Sort inventory"));
  add_icon(form, 5.23, 11.43, 0.35, "settings", screen.t("Settings"));
  add_icon(form, 5.83, 11.43, 0.35, "home", screen.t("Go home"));
  // Comes last so that the settings and the trash question lie over the slots and icons.
  add_overlay(screen, data, form);
}

}  // namespace tabrix
