/*
 * Plays the client's part for a form: translates its texts, works out which fields come back, and
 * reads clicks on rows. `answer_form` first refuses unknown names, then lays untouched values,
 * changed values and at last the signs of Enter and closing into one answer. `typed` belongs to
 * the caller and carries what was filled in from one answer to the next.
 */
#include "engine/forms/answer.h"

#include <algorithm>

namespace engine {
namespace {

using Kind = FormField::Kind;

constexpr size_t kMostNames = 40;  // of fields in a message

bool goes_along(const FormField& field) {
  return field.kind == Kind::text || field.kind == Kind::dropdown || field.kind == Kind::scrollbar;
}

/// The names that the form doesn't have, and those that it has.
std::string refusal(const std::vector<FormField>& known, const Fields& changed) {
  for (const auto& [name, value] : changed) {
    if (name == "quit" || name == "key_enter" || name == "key_enter_field") continue;
    if (std::ranges::count(known, name, &FormField::name)) continue;
    std::vector<std::string> names;
    for (const FormField& field : known)
      if (!std::ranges::count(names, field.name)) names.push_back(field.name);
    // With 45 names `more` is 5 and the first 40 stay in the message.
    const size_t more = names.size() - std::min(names.size(), kMostNames);
    names.resize(names.size() - more);
    return "the form has no field \"" + name + "\"" + (names.empty() ? "" : "; it has " + join(names, ", ")) +
           (more ? " and " + std::to_string(more) + " more" : "");
  }
  return {};
}

}  // namespace

std::string translate_form(const Translations& translations, std::string_view language, std::string_view form) {
  // Control characters stand for marked texts here; a form without them goes back as it came.
  const auto is_mark = [](char c) { return uint8_t(c) < 32 && c != '\n' && c != '\t'; };
  if (std::none_of(form.begin(), form.end(), is_mark)) return std::string(form);
  std::string out;
  while (!form.empty()) {
    std::string text;
    size_t end = 0;
    for (; end < form.size() && std::string_view("[];,").find(form[end]) == std::string_view::npos; ++end) {
      // The sign after a backslash belongs to the text, so an escaped `;` doesn't end it. `text`
      // thus holds the unescaped words that are looked up.
      if (form[end] == '\\' && end + 1 < form.size()) ++end;
      text += form[end];
    }
    const std::string translated = translations.translate(language, text);
    // A text without a translation is copied with its own escapes instead of being escaped anew.
    out += translated == text ? std::string(form.substr(0, end)) : escape_form(translated);
    if (end < form.size()) out += form[end++];
    form.remove_prefix(end);
  }
  return out;
}

FormAnswer answer_form(std::string_view form, const Fields& changed, Fields& typed) {
  const std::vector<FormField> known = form_fields(parse_form(form));
  if (std::string no = refusal(known, changed); !no.empty()) return {.refusal = std::move(no)};

  Fields fields;
  bool closes = changed.contains("quit");
  for (const FormField& field : known) {
    const auto own = changed.find(field.name);
    const auto left = typed.find(field.name);
    // An untouched scrollbar reports `VAL:`, a moved one `CHG:`. `typed` therefore keeps the bare
    // number: after a move to 40 the answer has `CHG:40`, and the next one, if it isn't touched,
    // `VAL:40`.
    const std::string mark = field.kind == Kind::scrollbar ? "VAL:" : "";
    if (own == changed.end() && goes_along(field))
      fields[field.name] = mark + (left == typed.end() ? field.value : left->second);
    if (own != changed.end() && field.kind == Kind::exit_button) closes = true;
  }
  if (changed.contains("key_enter")) {
    const auto name = changed.find("key_enter_field");
    const auto entered = name == changed.end() ? known.end() : std::ranges::find(known, name->second, &FormField::name);
    // Enter without a known field closes the form; with one, that field decides.
    closes = closes || entered == known.end() || entered->close_on_enter;
  }
  for (const auto& [name, value] : changed) {
    fields[name] = value;
    const auto field = std::ranges::find(known, name, &FormField::name);
    if (field == known.end()) continue;
    if (goes_along(*field))
      typed[name] = field->kind == Kind::scrollbar && value.starts_with("CHG:") ? value.substr(4) : value;
    const bool moves = field->kind == Kind::text_list || field->kind == Kind::table || field->kind == Kind::scrollbar;
    if (moves && parse_number(value)) fields[name] = "CHG:" + value;  // as people write it
  }
  // Text alone is sent by Enter: in a form that has nothing else, and where Enter leaves the form open, as in a search.
  const auto is_text = [](const FormField& field) { return field.kind == Kind::text; };
  const auto typed_in = std::ranges::find_if(known, [&](auto& field) { return changed.contains(field.name); });
  const bool only_text = !known.empty() && std::ranges::all_of(known, is_text);
  const bool stays = changed.size() == 1 && typed_in != known.end() && is_text(*typed_in) && !typed_in->close_on_enter;
  // A form with a button and a search field that stays open on Enter gets `key_enter` as soon as
  // that field alone is changed. In a form of nothing but text fields this happens even when
  // nothing is changed, and then the first field counts as the entered one.
  if ((only_text || stays) && !closes && !changed.contains("key_enter")) {
    const FormField& entered = typed_in == known.end() ? known.front() : *typed_in;
    fields["key_enter"] = "true";
    fields["key_enter_field"] = entered.name;
    closes = entered.close_on_enter;
  }
  if (closes) fields["quit"] = "true";
  return {.fields = std::move(fields)};
}

// `DCL:3:2` is a double click on row 3, `CHG:3` a single one. Other values, and rows below 1, give
// nothing; the upper bound keeps the row within an `int`.
std::optional<RowClick> row_click(std::string_view value) {
  const bool twice = value.starts_with("DCL:");
  if (!twice && !value.starts_with("CHG:")) return {};
  value.remove_prefix(4);
  const auto row = parse_number(value.substr(0, value.find(':')));  // a table names the column, too
  if (!row || *row < 1 || *row > 1e9) return {};
  return RowClick{int(*row), twice};
}

}  // namespace engine
