// The right half while nothing is looked up: all items, page by page, with the search above them.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

// A page is 12 rows of 8 cells. Changing one number without the other leaves a ragged last row or
// changes the height of the grid.
constexpr int kColumns = 8, kPerPage = 96;
constexpr double cell_x(int cell) { return 0.28 + 0.955 * (cell % kColumns); }
// The division is between integers and drops the remainder, so the eight cells of a row share one
// height.
constexpr double cell_y(int cell) { return 0.92 + 0.915 * (cell / kColumns); }

/// How the button of each cell begins. There are a hundred in each form, and forms are built all the time.
const std::vector<std::string>& cell_buttons() {
  // Made at the first call and shared by all players, as it depends on nothing but the cell.
  static const std::vector<std::string> buttons = [] {
    std::vector<std::string> made;
    for (int cell = 0; cell < kPerPage; ++cell) {
      // With item, name and label empty, the text ends in ";;]". Cutting these three characters
      // leaves a beginning to which "item;name;]" can be appended.
      const std::string text = Form().item_image_button(cell_x(cell), cell_y(cell), 0.85, 0.85, "", "");
      made.push_back(text.substr(0, text.size() - 3));
    }
    return made;
  }();
  return buttons;
}

void add_folded(const Screen& screen, const PlayerData& data, const std::string& name, int cell, Form& form) {
  // One group is open at a time: the one whose name is held in expand.
  const bool open = data.expand == name;
  form.raw(cell_buttons()[size_t(cell)]).raw(escape_form(name) + ';' + escape_form(name) + ";]");
  add_tooltip(form, name, screen.t(open ? "Click to hide" : "Click to expand"));
  // The label style would carry over to later labels, so the normal font and size are set again
  // after the sign.
  form.style_type("label", {{"font", "bold"}, {"font_size", "20"}})
      .label(cell_x(cell) + 0.65, cell_y(cell) + 0.7, open ? "-" : "+")
      .style_type("label", {{"font", "normal"}, {"font_size", "16"}});
}

// A button is put together from a beginning that depends on the cell and an end that depends on
// the item. The end is kept by the caller, so describing an item is needed once per language, not
// for each form.
void add_button(Screen& screen, const Player& player, const Guide::Thing& thing, bool again, std::string& end, int cell,
                Form& form) {
  if (again || end.empty()) {
    // An item shown again gets a leading underscore in its name, which keeps its button and
    // tooltip apart from the first one.
    const std::string item(thing.name), name = again ? '_' + item : item;
    Form tooltip;
    add_tooltip(tooltip, name, describe(screen, item, player.language));
    const std::string text = escape_form(item) + ';' + escape_form(name) + ";]" + tooltip.text();
    // This text holds the name with the underscore and must not be stored in end, which serves the
    // plain button.
    if (again) {
      form.raw(cell_buttons()[size_t(cell)]).raw(text);
      return;
    }
    end = text;
  }
  form.raw(cell_buttons()[size_t(cell)]).raw(end);
}

void add_items(Screen& screen, Player& player, PlayerData& data, Form& form) {
  const std::vector<ShownItem> shown = shown_items(screen, player, data);
  // Rounds up: 96 items make one page, 97 make two. An empty list still counts as one page, which
  // keeps the range for the clamp below valid.
  data.pagemax = std::max(1, (int(shown.size()) + kPerPage - 1) / kPerPage);
  // The list may have become shorter since the page was chosen, for instance through a search.
  data.pagenum = std::clamp(data.pagenum, 1, data.pagemax);
  const bool filtered = !screen.tabrix.recipe_filters.empty();
  if (shown.empty()) {
    // The hint about collecting is given when recipe filters are in use, the guide does list items
    // and nothing is being searched for. Otherwise there is simply no result.
    const bool collects = filtered && screen.guide.listed() > 0 && data.filter.empty();
    form.image(collects ? 2.75 : 2, 3.5, collects ? 2.5 : 4, collects ? 2.5 : 4,
               png(collects ? "find_more" : "no_result"))
        .button(0.1, 7, 8, 1, "no_item",
                screen.t(collects ? "Collect items to reveal more recipes" : "No item to show"));
    return;
  }

  // A reference, so that texts made by add_button stay for the next form. It is indexed by the
  // number of the thing in the guide, not by its place on the page.
  std::vector<std::string>& ends = wording(screen, player.language).buttons;
  // With 100 items, page 2 runs from index 96 up to but not including 100.
  const int first = (data.pagenum - 1) * kPerPage, last = std::min(first + kPerPage, int(shown.size()));
  for (int i = first; i < last; ++i) {
    const auto& [number, again] = shown[size_t(i)];
    const Guide::Thing& thing = screen.guide.things()[size_t(number)];
    const int cell = i - first;
    // The progress list can be shorter than the guide, and a thing beyond its end counts as
    // locked.
    const bool unlocked = size_t(number) < data.items_progress.size() && data.items_progress[size_t(number)];
    if (filtered && data.itab == 1 && screen.progressive && !unlocked) {
      // A locked item is a darkened picture without button or tooltip, so neither its name nor its
      // recipe can be reached from here. Items without an inventory image get a cube.
      const std::string& own = thing.def->inventory_image;
      form.image(cell_x(cell), cell_y(cell), 0.85, 0.85,
                 (own.empty() ? png("cube") : own) + "^[colorize:#232428^[opacity:245");
    } else if (!again && is_compressible(screen, data, thing.name)) {
      // Stands for a whole group. An item shown again is not folded a second time but gets an
      // ordinary button.
      add_folded(screen, data, std::string(thing.name), cell, form);
    } else {
      add_button(screen, player, thing, again, ends[size_t(number)], cell, form);
    }
  }
}

void add_search(const Screen& screen, const PlayerData& data, Form& form) {
  const auto& t = screen.t;
  form.image_button(0.35, 0.32, 0.35, 0.35, png("search_hover"), "search");
  add_tooltip(form, "search", t("Search"));
  // The field appears once the search is enabled. Until then a label imitates it, with an
  // unlabelled button on top that reports enable_search when clicked.
  if (data.enable_search) {
    form.style("filter", {{"font_size", "18"}})
        .field(0.85, 0.2, 3.35, 0.6, "filter", "", data.filter)
        .field_close_on_enter("filter", false);
    if (data.filter.empty()) form.image(0.85, 0.75, 4, 0.01, png("search_outline_trim") + "^[opacity:100");
  } else {
    form.style_type("label", {{"font", "italic"}, {"font_size", "18"}, {"textcolor", "#aaa"}})
        .label(0.9, 0.49, t("Search..."))
        .style_type("label", {{"font", "normal"}, {"font_size", "16"}, {"textcolor", "#fff"}})
        .button(0.8, 0.12, 4, 0.8, "enable_search", "");
  }
  // The button for clearing and the coloured line appear only while there is something to clear.
  if (data.filter.empty()) return;
  form.image_button(4.3, 0.4, 0.2, 0.2, "", "cancel").box(0.85, 0.75, 3.74, 0.01, "#f9826c");
  add_tooltip(form, "cancel", t("Clear"));
}

/// In the style without tabs: all in one row of icons.
void add_icons(const Screen& screen, const PlayerData& data, Form& form) {
  const std::string hovered = png("search_hover");
  form.style("enable_search", {{"bgimg", data.enable_search ? hovered : png("search")},
                               {"bgimg_hovered", hovered},
                               {"bgimg_pressed", hovered}})
      .image_button(0.3, 0.2, 0.5, 0.5, "", "enable_search");
  add_tooltip(form, "enable_search", screen.t("Search"));
  // In this style the search field opens in a box below the icons instead of standing in the row.
  if (data.enable_search)
    form.image(0.4, 0.75, 3.4, 0.8, png("bg_goto"))
        .style("filter", {{"font_size", "16"}})
        .field(0.6, 0.95, 3, 0.45, "filter", "", data.filter)
        .field_close_on_enter("filter", false);
  form.box(1, 0.2, 0.01, 0.5, "#bababa50");

  // The first icon is there in any case. The others depend on the registered tabs and are left out
  // when recipe filters are in use.
  std::vector<std::pair<std::string, std::string>> icons{{"all", "all items"}};
  if (screen.tabrix.recipe_filters.empty())
    for (const Minitab& tab : screen.tabrix.minitabs) {
      if (tab.name == "nodes") icons.emplace_back("node", "nodes only");
      if (tab.name == "items") icons.emplace_back("item", "items only");
    }
  for (int i = 0; i < int(icons.size()); ++i) {
    const auto& [key, text] = icons[size_t(i)];
    // The field names are the same as in add_minitabs, which counts positions in the list of tabs.
    // The order here has to agree with that list for a number to mean the same tab in both styles.
    const std::string name = "itab_" + std::to_string(i + 1), lit = png(key + "_hover");
    form.style(name, {{"bgimg", i + 1 == data.itab ? lit : png(key)},
                      {"bgimg_hovered", lit},
                      {"bgimg_pressed", lit},
                      {"sound", "tabrix_tab"}})
        .image_button(1.25 + 0.7 * i, 0.2, 0.5, 0.5, "", name);
    add_tooltip(form, name, screen.t("Show " + text));
  }
}

void add_header(const Screen& screen, const PlayerData& data, Form& form) {
  // The forced focus also applies when an open form is updated, so typing can go on in the search
  // field while the results change.
  form.set_focus("filter", true);
  data.hide_tabs ? add_icons(screen, data, form) : add_search(screen, data, form);
  form.image_button(5.27, 0.3, 0.35, 0.35, "", "prev_page")
      .image_button(7.45, 0.3, 0.35, 0.35, "", "next_page")
      .style("pagenum", {{"bgimg", data.goto_page ? png("pagenum_hover") : ""},
                         {"bgimg_hovered", png("pagenum_hover")},
                         {"bgimg_middle", "9"},
                         {"padding", "-9"},
                         {"sound", "tabrix_click"}})
      .button(5.8, 0.14, 1.48, 0.7, "pagenum",
              colorize("#ffd866", std::to_string(data.pagenum)) + " / " + std::to_string(data.pagemax));
  // The box for jumping to a page starts with the current number and takes the focus over from the
  // search. The label style is restored at the end for whatever follows.
  if (!data.goto_page) return;
  form.image(4.8, 0.85, 2.9, 0.8, png("bg_goto"))
      .style_type("label", {{"font_size", "16"}, {"textcolor", "#ddd"}})
      .label(5, 1.25, screen.t("Go to page") + ":")
      .box(6.5, 1.02, 1, 0.45, "#bababa10")
      .style("goto_page", {{"font", "mono,bold"}, {"font_size", "16"}, {"textcolor", "#ffd866"}})
      .field(6.5, 1.02, 1, 0.45, "goto_page", "", std::to_string(data.pagenum))
      .field_close_on_enter("goto_page", false)
      .set_focus("goto_page", true)
      .style_type("label", {{"font_size", "16"}, {"textcolor", "#fff"}});
}

}  // namespace

void add_items_panel(Screen& screen, Player& player, PlayerData& data, Form& form) {
  form.background9(0.1, 0, 7.9, kHeight, png("bg_full"), false, "12");
  // Has to run before the header, which prints the page number and the page count that are set
  // here.
  add_items(screen, player, data, form);
  add_header(screen, data, form);
}

void add_minitabs(Screen& screen, Player& player, PlayerData& data, Form& form) {
  // Counts the tabs that are really drawn, which decides their place. The loop index gives their
  // number instead, so a hidden tab leaves no gap but the names of the others stay the same.
  int shown = 0;
  for (int i = 0; i < int(screen.tabrix.minitabs.size()); ++i) {
    const Minitab& tab = screen.tabrix.minitabs[size_t(i)];
    // A tab without an access function is open to everyone.
    if (tab.access && !tab.access(player, data)) continue;
    // Three tabs fit below the panel, and from the fourth on they go above it, flipped upside
    // down. The fourth has shown = 3 and so starts again at x = -0.65 + 1.9 = 1.25, but at height
    // -0.5.
    const bool above = shown >= 3, current = i + 1 == data.itab;
    const std::string name = "itab_" + std::to_string(i + 1), turn = above ? "^[transformFY" : "";
    // The tabs lie outside the edge of the form, so clipping is switched off for them.
    form.style(name, {{"bgimg", png(current ? "tab_small_hover" : "tab_small") + turn},
                      {"bgimg_hovered", png("tab_small_hover") + turn},
                      {"bgimg_middle", "14,0,-14,-14"},
                      {"padding", "-14,0,14,14"},
                      {"noclip", "true"},
                      {"font", "bold"},
                      {"font_size", "16"},
                      {"textcolor", current ? "#fff" : "#bbb"},
                      {"content_offset", "0"},
                      {"sound", "tabrix_tab"}})
        .style(name + ":hovered", {{"textcolor", "#fff"}})
        .image_button(-0.65 + 1.9 * (shown % 3 + 1), above ? -0.5 : kHeight, 1.8, 0.5, "", name, tab.description);
    ++shown;
  }
}

}  // namespace tabrix
