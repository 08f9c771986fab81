/*
 * Turns a form's text into elements and draws from them the fields and inventories it holds.
 * parse_form walks the text once, undoing escapes while it splits, so later steps compare plain
 * strings. form_fields asks field_of about each element, which picks name, value and items by
 * argument position for the element's type, and then applies field_close_on_enter. Absent
 * arguments read as empty, so short elements need no checks of their own.
 */
#include <algorithm>
#include <cmath>

#include "engine/forms/form.h"

namespace engine {

std::vector<FormElement> parse_form(std::string_view text) {
  std::vector<FormElement> form;
  size_t at = 0;
  while (at < text.size()) {
    const size_t open = text.find('[', at);
    if (open == text.npos) break;
    // One empty argument with one empty entry to begin with, so the back() calls below have
    // something to append to.
    FormElement element{.type = std::string(trim(text.substr(at, open - at))), .args = {""}, .lists = {{""}}};
    element.args.reserve(8);
    element.lists.reserve(8);
    for (at = open + 1; at < text.size() && text[at] != ']';) {
      if (text[at] == ';') {
        element.args.emplace_back();
        element.lists.emplace_back(1);
        ++at;
        continue;
      }
      if (text[at] == ',') {
        element.args.back() += text[at++];
        element.lists.back().emplace_back();
        continue;
      }
      // The character after a backslash is taken unseen, as the search for the end starts behind
      // it: `a\,b` adds `a`, then `,b`. A backslash that ends the text stands for itself.
      if (text[at] == '\\' && at + 1 < text.size()) ++at;
      size_t end = at + 1;
      while (end < text.size() && text[end] != ';' && text[end] != ',' && text[end] != ']' && text[end] != '\\') ++end;
      element.args.back().append(text, at, end - at);
      element.lists.back().back().append(text, at, end - at);
      at = end;
    }
    ++at;  // past the `]`
    // `type[]` has no arguments, while `type[;]` has two empty ones.
    if (element.args.size() == 1 && element.args[0].empty()) {
      element.args.clear();
      element.lists.clear();
    }
    form.push_back(std::move(element));
  }
  return form;
}

namespace {

using Kind = FormField::Kind;

const std::string& arg(const FormElement& element, size_t i) {
  // Static, so that the reference outlives the call.
  static const std::string none;
  return i < element.args.size() ? element.args[i] : none;
}
std::vector<std::string> list_arg(const FormElement& element, size_t i) {
  return i < element.lists.size() ? element.lists[i] : std::vector<std::string>();
}
bool is_pair(const FormElement& element, size_t i) {
  return i < element.lists.size() && element.lists[i].size() == 2 && parse_number(element.lists[i][0]) &&
         parse_number(element.lists[i][1]);
}

/// Buttons: where their name stands, and whether they close the form.
struct ButtonType {
  std::string_view type;
  // Index into the element's arguments; 3 where a texture or item stands before the name.
  size_t name;
  bool exit;
};
constexpr ButtonType kButtons[] = {
    {"button", 2, false},           {"button_exit", 2, true},        {"image_button", 3, false},
    {"image_button_exit", 3, true}, {"item_image_button", 3, false},
};

std::optional<FormField> field_of(const FormElement& element) {
  const auto& type = element.type;
  for (auto& button : kButtons)
    if (type == button.type)
      return FormField{.kind = button.exit ? Kind::exit_button : Kind::button, .name = arg(element, button.name)};
  // Must come before the next test, which would take the third argument, here the text, for the
  // name.
  if (type == "field" && !is_pair(element, 0))
    return FormField{.kind = Kind::text, .name = arg(element, 0), .value = arg(element, 2)};
  if (type == "field" || type == "textarea")
    return FormField{.kind = Kind::text, .name = arg(element, 2), .value = arg(element, 4)};
  if (type == "pwdfield") return FormField{.kind = Kind::text, .name = arg(element, 2)};
  if (type == "checkbox")
    return FormField{
        .kind = Kind::checkbox, .name = arg(element, 1), .value = arg(element, 3) == "true" ? "true" : "false"};
  if (type == "tabheader") {
    // `0,0;tabs;one,two;2` has its name at 1, so the captions are at 2 and the current tab at 3;
    // with a size, all move up by one.
    const size_t name = is_pair(element, 1) || parse_number(arg(element, 1)) ? 2 : 1;  // a size may stand before it
    return FormField{.kind = Kind::tabheader,
                     .name = arg(element, name),
                     .value = arg(element, name + 2),
                     .items = list_arg(element, name + 1)};
  }
  if (type == "text_list" || type == "table")
    return FormField{.kind = type == "table" ? Kind::table : Kind::text_list,
                     .name = arg(element, 2),
                     .value = arg(element, 4),
                     .items = list_arg(element, 3)};
  if (type == "scrollbar") {
    const double value = parse_number(arg(element, 4)).value_or(0);
    return FormField{.kind = Kind::scrollbar, .name = arg(element, 3), .value = number_text(std::round(value))};
  }
  if (type == "hypertext") return FormField{.kind = Kind::hypertext, .name = arg(element, 2)};
  if (type != "dropdown") return {};

  FormField field{.kind = Kind::dropdown,
                  .name = arg(element, 2),
                  .items = list_arg(element, 3),
                  .index_event = arg(element, 5) == "true"};
  const double selected = parse_number(arg(element, 4)).value_or(0);
  // Compared as a double before the cast, since a number like 9e99 doesn't fit size_t.
  if (selected < 1 || selected > double(field.items.size())) return field;
  // 2.7 counts as 2 either way: floor gives `2`, the cast picks the second item.
  field.value = field.index_event ? number_text(std::floor(selected)) : field.items[size_t(selected) - 1];
  return field;
}

}  // namespace

std::vector<FormField> form_fields(const std::vector<FormElement>& form) {
  std::vector<FormField> fields;
  for (auto& element : form)
    if (auto field = field_of(element); field && !field->name.empty()) fields.push_back(std::move(*field));
  // A second pass, so the setting also reaches a field that stands after it.
  for (auto& element : form) {
    if (element.type != "field_close_on_enter") continue;
    for (auto& field : fields)
      if (field.name == arg(element, 0)) field.close_on_enter = arg(element, 1) != "false";
  }
  return fields;
}

std::vector<ListAddress> form_lists(const std::vector<FormElement>& form) {
  std::vector<ListAddress> lists;
  for (auto& element : form)
    if (element.type == "list" && element.args.size() >= 2) lists.push_back({element.args[0], element.args[1]});
  return lists;
}

}  // namespace engine
