// What players read of items.
#include <cstdio>

#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

// Only A to Z count. A text in another script has no capital in this sense.
bool has_capital(std::string_view text) {
  return std::any_of(text.begin(), text.end(), [](char c) { return c >= 'A' && c <= 'Z'; });
}
std::string yellow(std::string_view text) { return colorize("#ff0", text); }
// Fourteen digits hide rounding errors and "g" drops zeros at the end: 100 / 16 gives "6.25%" and
// 100 / 1 gives "100%".
std::string percent(double share) {
  char text[40];
  std::snprintf(text, sizeof text, "%.14g%%", share);
  return text;
}

}  // namespace

// Takes button names as well, whose leading "_" is dropped. Only the first line of a description
// is used. If it is empty, the part of the name after the colon serves, so "test:tub" becomes
// "Tub"; without a colon, npos + 1 is 0 and the whole name is used.
std::string describe(const Screen& screen, std::string_view item, std::string_view language) {
  if (item.starts_with('_')) item.remove_prefix(1);
  if (item.empty()) return "";
  const ItemDef* const def = screen.server.content.find(item);
  if (!def) return screen.server.translations.translate(language, screen.t("Unknown Item (@1)", item));
  std::string text = screen.server.translations.translate(
      language, def->short_description.empty() ? def->description : def->short_description);
  text = trim(std::string_view(text).substr(0, text.find('\n')));
  if (text.empty()) return title_case(def->name.substr(def->name.find(':') + 1));
  std::replace(text.begin(), text.end(), '_', ' ');
  return has_capital(text) ? text : title_case(text);
}

// Gives nothing when the text fits, so callers keep the original. A bigger font leaves less room:
// a limit of 22 at font size 8 becomes 22 - 9 = 13, and a longer text keeps 10 letters before the
// dots. Letters are counted, not bytes, so none is cut in half.
std::optional<std::string> snip(std::string_view text, int limit, int font_size) {
  limit -= font_size > 3 ? font_size + 1 : font_size;
  if (std::count_if(text.begin(), text.end(), starts_letter) <= limit) return {};
  size_t end = 0;
  for (int letters = 0; end < text.size(); ++end)
    if (starts_letter(text[end]) && ++letters > limit - 3) break;
  return std::string(text.substr(0, end)) + "...";
}

bool is_weird(std::string_view description) {
  return description.empty() || description.find('\n') != description.npos || !has_capital(description);
}

bool is_repairable(const Screen& screen, std::string_view item) {
  const ItemDef* const def = screen.server.content.find(item);
  return def && def->kind == ItemKind::tool && def->groups["disable_repair"] != 1 &&
         screen.server.crafting.tool_repair();
}

std::string meta_description(const ItemStack& stack) {
  const std::string& text = stack.meta().get("short_description");
  return text.empty() ? stack.meta().get("description") : text;
}

// The first line names the item, its own description or its groups; each further fact adds a line
// after it, in a fixed order.
std::string tooltip_text(const Screen& screen, std::string_view item, const TooltipInfo& info,
                         std::string_view language) {
  const auto& t = screen.t;
  const auto name = [&](std::string_view of) { return yellow(describe(screen, ItemStack(of).name(), language)); };
  std::string text;
  const auto line = [&](const std::string& more) { (text += '\n') += more; };
  if (info.groups.empty()) {
    text = info.meta_desc.empty() ? describe(screen, item, language) : info.meta_desc;
  } else if (const std::string_view known = group_name(info.groups); !known.empty()) {
    text = t(known);
  } else {
    // Sorted in a copy, so the same groups read the same in whatever order they came.
    std::vector<std::string> groups = info.groups;
    std::sort(groups.begin(), groups.end());
    for (std::string& group : groups) group = yellow(group);
    text = t("Any item belonging to the groups: @1", join(groups, ", "));
  }
  if (info.cooktime > 0) line(t("Cooking time: @1", yellow(number_text(info.cooktime))));
  if (info.burntime > 0) line(t("Burning time: @1", yellow(number_text(info.burntime))));
  for (const std::string& other : info.replace)
    line(t(info.type == "cooking" ? "Replaced by @1 on smelting"
           : info.type == "fuel"  ? "Replaced by @1 on burning"
                                  : "Replaced by @1 on crafting",
           name(other)));
  // The share is stored as negative wear, so -0.02 becomes 2%.
  if (info.repair)
    line(t("Repairable by step of @1", yellow(percent(-100 * screen.server.crafting.tool_repair().value_or(0)))));
  // A rarity of 16 is 100 / 16 = 6.25%; below 1 it is held at 1, as no chance exceeds 100%.
  if (info.rarity) line(t("@1 of chance to drop", yellow(percent(100 / std::max(1.0, *info.rarity)))));
  if (info.tools.size() == 1) line(t("Only drop if using this tool: @1", name(info.tools[0])));
  if (info.tools.size() > 1) {
    std::string tools;
    for (const std::string& tool : info.tools) tools += "\n\t\t- " + name(tool);
    line(t("Only drop if using one of these tools: @1", tools));
  }
  return text;
}

bool is_cube(const ItemDef& item) {
  switch (item.drawtype) {
    case DrawType::normal:
    case DrawType::liquid:
    case DrawType::glasslike:
    case DrawType::glasslike_framed:
    case DrawType::allfaces:
    case DrawType::allfaces_optional:
      return item.is_node();
    default:
      return false;
  }
}

// Tile 0 is the top, 2 and 4 are the two sides. A missing one takes the picture before it, so a
// single tile covers all three.
std::string cube_picture(const ItemDef& node) {
  const auto tile = [&](size_t number, const std::string& other) {
    return number < node.tiles.size() ? node.tiles[number].name : other;
  };
  if (node.tiles.empty()) return "tabrix_blank.png";
  const std::string top = tile(0, ""), left = tile(2, top), right = tile(4, left);
  // Inside [inventorycube a "^" would end the picture, so it is written as "&".
  return "[inventorycube{" + replace_all(top + '{' + left + '{' + right, "^", "&");
}

std::string flat_picture(const ItemDef& item) {
  if (!item.inventory_image.empty()) return item.inventory_image;
  return is_cube(item) ? cube_picture(item) : "";
}

}  // namespace tabrix
