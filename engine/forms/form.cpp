/*
 * Writes a form as text, one element for each call. The methods turn their arguments into strings,
 * `element` joins these with semicolons inside brackets, and `raw` takes the result and hands the
 * form back, so that calls can be chained. Texts from the caller are escaped on the way, by `esc`
 * as a whole or by `esc_list` and `esc_parts` where commas must go on parting them. Optional
 * arguments become empty strings, which `element` cuts off at the end.
 */
#include "engine/forms/form.h"

namespace engine {

namespace {

// Stands in front of `{key}` in what `meta_text` answers. No player's text holds it: it is no UTF-8.
constexpr char kMetaMark = '\xFF';

// Escapes a text but lets the marks of `meta_text` through as `${key}`. It goes from mark to mark:
// what stands before one is escaped, and the braces with the key are copied as they are.
std::string esc(std::string_view text) {
  std::string out;
  while (!text.empty()) {
    const size_t mark = std::min(text.find(kMetaMark), text.size());
    out += escape_form(text.substr(0, mark));
    text.remove_prefix(mark);
    const size_t end = text.find('}');
    // A mark without `{` right behind it or without any `}` after it is dropped alone, and what
    // follows is treated as plain text. At the end of the text there is nothing left to remove,
    // hence the `min`.
    if (text.size() < 2 || text[1] != '{' || end == text.npos) {
      text.remove_prefix(std::min<size_t>(1, text.size()));
      continue;
    }
    (out += '$') += text.substr(1, end);
    text.remove_prefix(end + 1);
  }
  return out;
}
// The commas between items stay bare while each item is escaped for itself. An empty list and a
// list with one empty item give the same text.
std::string esc_list(const std::vector<std::string>& items) {
  std::string out;
  for (size_t i = 0; i < items.size(); ++i) out += (i ? "," : "") + esc(items[i]);
  return out;
}
/// For texts in which commas part something: a position in an address, names of styles, options of a column.
std::string esc_parts(std::string_view text) { return esc_list(split(text, ',')); }
/// What sums leave behind the sixth decimal is of no use to anybody.
std::string coordinate(double v) { return number_text(std::round(v * 1e6) / 1e6); }
// A sum such as 0.1 + 0.2, which is slightly above 0.3 as a double, is rounded to 0.3 before it is
// written.
std::string pair(double a, double b) { return coordinate(a) + ',' + coordinate(b); }
// For arguments that are written out either way. Where false may be left out, the methods pass an
// empty string instead, as `element` cuts only empty ones.
std::string flag(bool on) { return on ? "true" : "false"; }

/// `type[arg;arg;...]`. Empty arguments at the end are left out, but never the first `keep`.
std::string element(std::string_view type, std::vector<std::string> args, size_t keep = 99) {
  while (args.size() > keep && args.back().empty()) args.pop_back();
  // Only the end is cut, so an empty argument before a filled one holds its place. The argument
  // lists written out in this file are far shorter than the default `keep` of 99, so a call
  // without `keep` leaves them whole.
  return std::string(type) + '[' + join(args, ";") + ']';
}
// The names come first, then one argument for each property: names `a,b` with `border` set to
// `false` give `style[a,b;border=false]`. The `=` is put in after escaping and stays bare.
std::string style_text(std::string_view type, std::string_view names,
                       std::initializer_list<std::pair<std::string_view, std::string_view>> properties) {
  std::vector<std::string> args{esc_parts(names)};
  for (auto& [name, value] : properties) args.push_back(esc(name) + '=' + esc(value));
  return element(type, std::move(args));
}
// Each option is an argument of its own and may hold commas: `color` and `text,align=right` give
// `[color;text,align=right]`.
std::string options_text(std::string_view type, const std::vector<std::string>& options) {
  std::vector<std::string> args;
  for (auto& option : options) args.push_back(esc_parts(option));
  return element(type, std::move(args));
}

}  // namespace

// The result is meant for the methods of `Form`, where `esc` turns it into `${key}`. The key must
// not hold `}`, which would end it early, nor a comma where the argument goes through `esc_parts`,
// which would split the mark from its closing brace.
std::string meta_text(std::string_view key) { return std::string(1, kMetaMark) + '{' + std::string(key) + '}'; }

Form& Form::version(int n) { return raw(element("form_version", {number_text(n)})); }
// Not fixed is written as nothing: 8 by 9 gives `size[8,9]`, and fixed gives `size[8,9;true]`.
Form& Form::size(double w, double h, bool fixed) { return raw(element("size", {pair(w, h), fixed ? "true" : ""}, 1)); }
Form& Form::position(double x, double y) { return raw(element("position", {pair(x, y)})); }
Form& Form::anchor(double x, double y) { return raw(element("anchor", {pair(x, y)})); }
Form& Form::padding(double x, double y) { return raw(element("padding", {pair(x, y)})); }
Form& Form::no_prepend() { return raw("no_prepend[]"); }

// A `fullscreen_color` without `fullscreen` leaves a gap, as in `bgcolor[red;;blue]`, so that it
// is still read as the third argument.
Form& Form::bgcolor(std::string_view color, std::string_view fullscreen, std::string_view fullscreen_color) {
  return raw(element("bgcolor", {esc(color), esc(fullscreen), esc(fullscreen_color)}, 1));
}
Form& Form::background(double x, double y, double w, double h, std::string_view texture, bool whole_form) {
  return raw(element("background", {pair(x, y), pair(w, h), esc(texture), whole_form ? "true" : ""}, 3));
}
// `whole_form` is written even when false, unlike in `background`, because `middle` stands behind
// it. `middle` can be several numbers, so its commas stay bare.
Form& Form::background9(double x, double y, double w, double h, std::string_view texture, bool whole_form,
                        std::string_view middle) {
  return raw(element("background9", {pair(x, y), pair(w, h), esc(texture), flag(whole_form), esc_parts(middle)}));
}
Form& Form::list_colors(std::string_view slot, std::string_view hovered, std::string_view border,
                        std::string_view tooltip_background, std::string_view tooltip_text) {
  return raw(
      element("list_colors", {esc(slot), esc(hovered), esc(border), esc(tooltip_background), esc(tooltip_text)}, 2));
}
Form& Form::box(double x, double y, double w, double h, std::string_view color) {
  return raw(element("box", {pair(x, y), pair(w, h), esc_parts(color)}));
}
Form& Form::image(double x, double y, double w, double h, std::string_view texture, std::string_view middle) {
  return raw(element("image", {pair(x, y), pair(w, h), esc(texture), esc_parts(middle)}, 3));
}
// A `start` of 0 means that none is given, and the argument is left out.
Form& Form::animated_image(double x, double y, double w, double h, std::string_view name, std::string_view texture,
                           int frames, int duration_ms, int start) {
  return raw(element("animated_image",
                     {pair(x, y), pair(w, h), esc(name), esc(texture), number_text(frames), number_text(duration_ms),
                      start ? number_text(start) : ""},
                     6));
}
Form& Form::item_image(double x, double y, double w, double h, std::string_view item) {
  return raw(element("item_image", {pair(x, y), pair(w, h), esc(item)}));
}
// Without `frames` and `speed` the element ends after `mouse_control`. A speed of 0 counts as not
// given, so it can't be used to write a standstill; a speed alone leaves an empty place for the
// frames.
Form& Form::model(double x, double y, double w, double h, std::string_view name, std::string_view mesh,
                  const std::vector<std::string>& textures, double rot_x, double rot_y, bool continuous,
                  bool mouse_control, std::string_view frames, double speed) {
  return raw(element("model",
                     {pair(x, y), pair(w, h), esc(name), esc(mesh), esc_list(textures), pair(rot_x, rot_y),
                      flag(continuous), flag(mouse_control), esc_parts(frames), speed ? number_text(speed) : ""},
                     8));
}

Form& Form::label(double x, double y, std::string_view text) { return raw(element("label", {pair(x, y), esc(text)})); }
Form& Form::vertlabel(double x, double y, std::string_view text) {
  return raw(element("vertlabel", {pair(x, y), esc(text)}));
}
Form& Form::hypertext(double x, double y, double w, double h, std::string_view name, std::string_view text) {
  return raw(element("hypertext", {pair(x, y), pair(w, h), esc(name), esc(text)}));
}
Form& Form::textarea(double x, double y, double w, double h, std::string_view name, std::string_view label,
                     std::string_view text) {
  return raw(element("textarea", {pair(x, y), pair(w, h), esc(name), esc(label), esc(text)}));
}
Form& Form::field(double x, double y, double w, double h, std::string_view name, std::string_view label,
                  std::string_view text) {
  return raw(element("field", {pair(x, y), pair(w, h), esc(name), esc(label), esc(text)}));
}
// Without place and size the element has three arguments instead of five.
Form& Form::field(std::string_view name, std::string_view label, std::string_view text) {
  return raw(element("field", {esc(name), esc(label), esc(text)}));
}
// There is no argument for a text, so a password field can't be given a value to start with.
Form& Form::pwdfield(double x, double y, double w, double h, std::string_view name, std::string_view label) {
  return raw(element("pwdfield", {pair(x, y), pair(w, h), esc(name), esc(label)}));
}
Form& Form::field_close_on_enter(std::string_view name, bool close) {
  return raw(element("field_close_on_enter", {esc(name), flag(close)}));
}

Form& Form::button(double x, double y, double w, double h, std::string_view name, std::string_view label) {
  return raw(element("button", {pair(x, y), pair(w, h), esc(name), esc(label)}));
}
// Takes the same arguments as `button`, but a press on this one also closes the form.
Form& Form::button_exit(double x, double y, double w, double h, std::string_view name, std::string_view label) {
  return raw(element("button_exit", {pair(x, y), pair(w, h), esc(name), esc(label)}));
}
Form& Form::image_button(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                         std::string_view label) {
  return raw(element("image_button", {pair(x, y), pair(w, h), esc(texture), esc(name), esc(label)}));
}
// `noclip` and `border` are both written out even at their usual values, so this form has at least
// seven arguments where the shorter one has five. Only an empty `pressed` is left out.
Form& Form::image_button(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                         std::string_view label, bool noclip, bool border, std::string_view pressed) {
  return raw(element(
      "image_button",
      {pair(x, y), pair(w, h), esc(texture), esc(name), esc(label), flag(noclip), flag(border), esc(pressed)}, 7));
}
Form& Form::image_button_exit(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                              std::string_view label) {
  return raw(element("image_button_exit", {pair(x, y), pair(w, h), esc(texture), esc(name), esc(label)}));
}
Form& Form::item_image_button(double x, double y, double w, double h, std::string_view item, std::string_view name,
                              std::string_view label) {
  return raw(element("item_image_button", {pair(x, y), pair(w, h), esc(item), esc(name), esc(label)}));
}
Form& Form::checkbox(double x, double y, std::string_view name, std::string_view label, bool checked) {
  return raw(element("checkbox", {pair(x, y), esc(name), esc(label), flag(checked)}));
}
// With a height of 0 only the width is written, as in `3` instead of `3,1`; the width then skips
// the rounding of `pair`. `selected` is written even when it is 0.
Form& Form::dropdown(double x, double y, double w, double h, std::string_view name,
                     const std::vector<std::string>& items, int selected, bool index_event) {
  return raw(element("dropdown",
                     {pair(x, y), h ? pair(w, h) : number_text(w), esc(name), esc_list(items), number_text(selected),
                      index_event ? "true" : ""},
                     5));
}
// `transparent` stands behind `selected`, so it forces the number out: nothing selected but
// transparent ends in `;0;true`. With neither, both arguments are left out, and with row 3
// selected the element ends in `;3`.
Form& Form::text_list(double x, double y, double w, double h, std::string_view name,
                      const std::vector<std::string>& items, int selected, bool transparent) {
  return raw(element("text_list",
                     {pair(x, y), pair(w, h), esc(name), esc_list(items),
                      selected || transparent ? number_text(selected) : "", transparent ? "true" : ""},
                     4));
}
// Here false is what `border` has to spell out, and it needs `transparent` in front of it: no
// border and not transparent ends in `;false;false`. Transparent with a border ends in `;true`,
// and the usual case has neither.
Form& Form::tabheader(double x, double y, std::string_view name, const std::vector<std::string>& captions, int current,
                      bool transparent, bool border) {
  return raw(element("tabheader",
                     {pair(x, y), esc(name), esc_list(captions), number_text(current),
                      transparent || !border ? flag(transparent) : "", border ? "" : "false"},
                     4));
}
// The cells are one flat list, row after row; how many make a row isn't written here but follows
// from the columns set with `table_columns`.
Form& Form::table(double x, double y, double w, double h, std::string_view name, const std::vector<std::string>& cells,
                  int selected) {
  return raw(
      element("table", {pair(x, y), pair(w, h), esc(name), esc_list(cells), selected ? number_text(selected) : ""}, 4));
}
Form& Form::table_columns(const std::vector<std::string>& columns) {
  return raw(options_text("table_columns", columns));
}
Form& Form::table_options(const std::vector<std::string>& options) {
  return raw(options_text("table_options", options));
}

Form& Form::scrollbar(double x, double y, double w, double h, std::string_view orientation, std::string_view name,
                      int value) {
  return raw(element("scrollbar", {pair(x, y), pair(w, h), esc(orientation), esc(name), number_text(value)}));
}
Form& Form::scrollbaroptions(const std::vector<std::string>& options) {
  return raw(options_text("scrollbaroptions", options));
}
// A factor of 0.1 is taken as the default and left out. The comparison is exact, so a factor that
// was calculated and is off by a hair is simply written out.
Form& Form::scroll_container(double x, double y, double w, double h, std::string_view scrollbar,
                             std::string_view orientation, double factor) {
  return raw(
      element("scroll_container",
              {pair(x, y), pair(w, h), esc(scrollbar), esc(orientation), factor == 0.1 ? "" : number_text(factor)}, 4));
}
Form& Form::scroll_container_end() { return raw("scroll_container_end[]"); }
Form& Form::container(double x, double y) { return raw(element("container", {pair(x, y)})); }
Form& Form::container_end() { return raw("container_end[]"); }

// The location can hold a position such as `nodemeta:1,2,3`, whose commas must stay bare. There is
// no `keep` here: without a `start` the last argument is empty but stays, and the element ends in
// `;]`.
Form& Form::list(std::string_view location, std::string_view list, double x, double y, double w, double h, int start) {
  return raw(
      element("list", {esc_parts(location), esc(list), pair(x, y), pair(w, h), start ? number_text(start) : ""}));
}
Form& Form::listring(std::string_view location, std::string_view list) {
  return raw(element("listring", {esc_parts(location), esc(list)}));
}
Form& Form::listring() { return raw("listring[]"); }
// Name and text are kept even when empty. A `color` without a `background` leaves an empty place
// between, so that it isn't read as the background.
Form& Form::tooltip(std::string_view name, std::string_view text, std::string_view background, std::string_view color) {
  return raw(element("tooltip", {esc(name), esc(text), esc(background), esc(color)}, 2));
}
// Here place, size and text are the three that stay, as the tooltip belongs to an area instead of
// a named element.
Form& Form::tooltip(double x, double y, double w, double h, std::string_view text, std::string_view background,
                    std::string_view color) {
  return raw(element("tooltip", {pair(x, y), pair(w, h), esc(text), esc(background), esc(color)}, 3));
}
Form& Form::style(std::string_view names,
                  std::initializer_list<std::pair<std::string_view, std::string_view>> properties) {
  return raw(style_text("style", names, properties));
}
Form& Form::style_type(std::string_view types,
                       std::initializer_list<std::pair<std::string_view, std::string_view>> properties) {
  return raw(style_text("style_type", types, properties));
}
// Without `force` only the name is written.
Form& Form::set_focus(std::string_view name, bool force) {
  return raw(element("set_focus", {esc(name), force ? "true" : ""}, 1));
}

}  // namespace engine
