// The screen's frame: how everything looks, and in which order it is put together.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

/// Textures that aren't called as one would think.
constexpr std::pair<std::string_view, std::string_view> kTextures[] = {
    {"prev", "tabrix_next.png^[transformFX"},
    {"prev_hover", "tabrix_next_hover.png^[transformFX"},
    {"next_hover", "tabrix_next_hover.png"},
    {"slot", "tabrix_slot.png^[resize:128x128"},
    {"pagenum_hover", "tabrix_slot.png^[resize:128x128^[opacity:130"},
    {"tab_top", "tabrix_tab.png^[transformFY"},
    {"tab_hover", "tabrix_tab_hover.png"},
    {"tab_hover_top", "tabrix_tab_hover.png^[transformFY"},
    {"tab_small_hover", "tabrix_tab_small_hover.png"},
    {"trash_hover", "tabrix_trash.png^[brighten^[colorize:#f00:100"},
    {"bag_hover", "tabrix_bag_hover.png"},
    {"armor_hover", "tabrix_armor_hover.png"},
    {"awards", "tabrix_award.png"},
    {"awards_hover", "tabrix_award_hover.png"},
    {"skins", "tabrix_skin.png"},
    {"skins_hover", "tabrix_skin_hover.png"},
    {"waypoints", "tabrix_waypoint.png"},
    {"waypoints_hover", "tabrix_waypoint_hover.png"},
    {"visible", "tabrix_visible.png^[brighten"},
    {"nonvisible", "tabrix_non_visible.png"},
    {"all_hover", "tabrix_all_on.png^[brighten"},
    {"node_hover", "tabrix_node_on.png^[brighten"},
    {"item_hover", "tabrix_item_on.png^[brighten"},
    {"home_px_hover", "tabrix_home_px_hover.png"},
};

// make_form() calls this once and adds the result to each form, so nothing in here may depend on a
// player.
Form make_style() {
  const std::string slot = png("slot");
  Form form;
  form.list_colors("#bababa50", "#bababa99")
      .style_type("list", {{"size", "1"}, {"spacing", "0.15"}})
      .style_type("field", {{"border", "false"}, {"bgcolor", "transparent"}})
      .style_type("label,field", {{"font_size", "16"}})
      .style_type("button", {{"border", "false"}, {"content_offset", "0"}})
      .style_type("image_button,item_image_button,checkbox,dropdown", {{"border", "false"}, {"sound", "tabrix_click"}})
      .style_type("item_image_button", {{"bgimg_middle", "9"}, {"padding", "-9"}})
      .style_type("item_image_button:hovered", {{"bgimg", slot}})
      .style("", {{"sound", ""}})
      .style("nofav", {{"sound", "tabrix_cannot"}})
      .style("search", {{"content_offset", "0"}})
      .style("pagenum,no_item,no_rcp", {{"font", "bold"}, {"font_size", "18"}})
      .style("enable_search:hovered", {{"bgimg", png("search_outline")}});
  // Sets the plain and the hovered picture for a list of names. The mark goes behind each name,
  // not behind the list: "prev_page,prev_usage" becomes "prev_page:hovered,prev_usage:hovered".
  const auto icon = [&form](std::string_view names, std::string_view key) {
    form.style(names, {{"fgimg", png(key)}, {"content_offset", "0"}});
    std::vector<std::string> hovered = split(names, ',');
    for (std::string& name : hovered) name += ":hovered";
    form.style(join(hovered, ","), {{"fgimg", png(std::string(key) + "_hover")}});
  };
  icon("exit", "exit");
  icon("cancel", "cancel");
  icon("waypoint_add", "add");
  icon("bag_rename", "edit");
  icon("prev_page,prev_recipe,prev_usage,prev_skin", "prev");
  icon("next_page,next_recipe,next_usage,next_skin", "next");
  form.style("btn_bag,btn_armor,btn_skins",
             {{"font", "bold"}, {"font_size", "18"}, {"content_offset", "0"}, {"sound", "tabrix_click"}});
  const std::string_view framed = "craft_rcp,craft_usg,confirm_trash_yes,confirm_trash_no,set_home";
  form.style(framed, {{"noclip", "true"},
                      {"font_size", "16"},
                      {"bgimg", "tabrix_btn9.png"},
                      {"bgimg_hovered", "tabrix_btn9_hovered.png"},
                      {"bgimg_pressed", "tabrix_btn9_pressed.png"},
                      {"bgimg_middle", "4,6"}});
  form.style("craft_rcp,craft_usg", {{"sound", "tabrix_craft"}})
      .style("confirm_trash_yes", {{"sound", "tabrix_trash"}});
  return form;
}

void add_tab_bar(Screen& screen, Player& player, PlayerData& data, Form& form) {
  struct Shown {
    const Tab* tab;
    int number;
  };
  // Tabs without access are left out, but the others keep their number in the full list, counted
  // from 1, because data.tab is compared with it.
  std::vector<Shown> tabs;
  for (size_t i = 0; i < screen.tabrix.tabs.size(); ++i)
    if (const Tab& tab = screen.tabrix.tabs[i]; !tab.access || tab.access(player, data))
      tabs.push_back({&tab, int(i) + 1});
  // A single tab leaves nothing to choose.
  if (tabs.size() < 2) return;

  constexpr int kRow = 3;
  for (int i = 0; i < int(tabs.size()); ++i) {
    const auto& [tab, number] = tabs[size_t(i)];
    const bool above = i >= kRow, current = number == data.tab;
    // The first three tabs hang below the form and the rest stand above it, so each row is centred
    // by its own number of tabs.
    const int in_row = above ? int(tabs.size()) - kRow : std::min(kRow, int(tabs.size()));
    // Buttons are 3 wide and start 3.1 apart. Three of them begin at 4.575 and 1.475 left of the
    // middle and 1.625 right of it; two begin at 3.05 left and 0.05 right.
    const double x = kLeftWidth / 2 + i % kRow * 3.1 - 3.05 * in_row / 2, y = above ? -0.5 : kHeight;
    // choose_tab() cuts off these four letters and looks for the rest among the tabs' names, so
    // the prefix must stay the same in both places.
    const std::string name = "tab_" + tab->name, side = above ? "_top" : "";
    form.style(name, {{"bgimg", png((current ? "tab_hover" : "tab") + side)},
                      {"bgimg_hovered", png("tab_hover" + side)},
                      {"bgimg_middle", above ? "16,16,-16,-16" : "16,0,-16,-16"},
                      {"padding", above ? "-16,-16,16,16" : "-16,0,16,16"},
                      {"noclip", "true"},
                      {"font", "bold"},
                      {"font_size", "16"},
                      {"content_offset", "0"},
                      {"sound", "tabrix_tab"},
                      {"textcolor", current ? "#fff" : "#bbb"}})
        .style(name + ":hovered", {{"textcolor", "#fff"}})
        .image_button(x, y, 3, 0.5, "", name, tab->description);
    if (tab->image.empty()) continue;
    // Translated first, since the width that the player sees depends on the words in the player's
    // language.
    const std::string label = screen.translated(player, tab->description);
    // Counts letters instead of bytes, as one letter may take several bytes.
    const auto letters = std::count_if(label.begin(), label.end(), starts_letter);
    // Puts the picture left of the centred label, whose half width is guessed at 0.05 a letter.
    // With 10 letters and no larger font it starts at x + 0.45 and ends at x + 0.8, with the text
    // from about x + 1. The style is switched on for this one image, which lies outside the form,
    // and off again for those that follow.
    form.style_type("image", {{"noclip", "true"}})
        .image(x + 1.5 - 0.05 * double(letters + data.font_size) - 0.55, y + 0.05, 0.35, 0.35, tab->image)
        .style_type("image", {{"noclip", "false"}});
  }
}

/// Raises the letters' sizes in styles and at the head of rich texts; what players have written stays.
std::string with_font_size(std::string_view form, int more) {
  std::string out;
  while (!form.empty()) {
    // Takes one element a turn, from its name to the closing bracket. Without a further '[' the
    // whole rest is the element, so each turn removes something and the loop ends.
    const size_t open = std::min(form.find('['), form.size());
    // A backslash takes the next letter with it, so an escaped ']' within a text doesn't end the
    // element. With a backslash at the very end the step may go past the form, which is why the
    // length is limited below.
    size_t end = open;
    while (end < form.size() && form[end] != ']') end += form[end] == '\\' ? 2 : 1;
    std::string_view element = form.substr(0, std::min(end + 1, form.size()));
    form.remove_prefix(element.size());
    // Elements of other kinds get an empty mark and are copied as they are. "style" also covers
    // style_type.
    const std::string_view mark = element.starts_with("style")       ? ";font_size="
                                  : element.starts_with("hypertext") ? ";<global size="
                                                                     : "";
    // Only the first mark counts. A size tag further on in a rich text may be a player's own and
    // is copied unchanged.
    const size_t at = mark.empty() ? element.npos : element.find(mark);
    if (at != element.npos) {
      out += element.substr(0, at + mark.size());
      element.remove_prefix(at + mark.size());
      int size = 0;
      for (; !element.empty() && std::isdigit(uint8_t(element[0])); element.remove_prefix(1))
        size = size * 10 + (element[0] - '0');
      // The old digits have been skipped and the sum takes their place: with 2 more,
      // "font_size=16" becomes "font_size=18". A negative number makes the letters smaller.
      out += std::to_string(size + more);
    }
    out += element;
  }
  return out;
}

}  // namespace

std::string png(std::string_view key) {
  // The table goes first, so a hover picture of its own wins over the brightened one made below.
  for (const auto& [name, texture] : kTextures)
    if (name == key) return std::string(texture);
  if (!key.ends_with("_hover")) return "tabrix_" + std::string(key) + ".png";
  // Cuts off the six letters of "_hover" and brightens the plain picture: "exit_hover" gives
  // "tabrix_exit.png^[brighten".
  return "tabrix_" + std::string(key.substr(0, key.size() - 6)) + ".png^[brighten";
}

void add_slot(Form& form, double x, double y, double w, double h) {
  static const std::string slot = png("slot");
  form.image(x, y, w, h, slot, "9");
}
void add_tooltip(Form& form, std::string_view element, std::string_view text) {
  form.tooltip(element, text, kTooltipBack, kTooltipText);
}
void add_area_tooltip(Form& form, double x, double y, double w, double h, std::string_view text) {
  form.tooltip(x, y, w, h, text, kTooltipBack, kTooltipText);
}

std::string make_form(Screen& screen, Player& player, PlayerData& data) {
  // Built at the first call and shared by all players from then on.
  static const Form style = make_style();
  Form form;
  form.version(6)
      .size(kLeftWidth + 8, kHeight)
      .no_prepend()
      .bgcolor("#0000")
      .add(style)
      .background9(0, 0, kLeftWidth, kHeight, png("bg_full"), false, "12");
  // With a tab number outside the list the left half stays empty, but the rest of the form is
  // still made.
  if (data.tab >= 1 && data.tab <= int(screen.tabrix.tabs.size())) {
    const Tab& tab = screen.tabrix.tabs[size_t(data.tab) - 1];
    tab.form(player, data, form);
    if (tab.slots) add_slots(screen, data, form);
  }
  // From here to container_end() places count from the left edge of the right half. The tab bar
  // comes after that because it counts from the form's own corner.
  form.container(kLeftWidth, 0);
  if (data.query_item.empty())
    add_items_panel(screen, player, data, form);
  else
    add_recipe_panels(screen, player, data, form);
  // The minitabs belong to the item list, so they are gone while an item's recipes are open.
  if (data.query_item.empty() && !data.hide_tabs) add_minitabs(screen, player, data, form);
  form.container_end();
  add_tab_bar(screen, player, data, form);
  // Done last and on the finished text, so that it reaches the sizes set by the tabs as well as
  // those in the shared style. At 0 the text needs no second pass.
  return data.font_size ? with_font_size(form, data.font_size) : form.text();
}

}  // namespace tabrix
