/*
 * Writes a form as one string of elements such as `size[8,9]`, and describes what is read back
 * from such a string. Calls on a Form append to its single text and return the same Form, so they
 * chain and their order is the order of the elements. The way back starts with parse_form, whose
 * elements go to form_fields for the inputs and to form_lists for the inventories. Both directions
 * rely on the same escaping: a separator inside a value carries a backslash, and parsing takes it
 * off.
 */
#pragma once
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/text.h"
#include "engine/base/vec.h"

namespace engine {

/// Builds a form's text and escapes what it is given. Elements stand in the order of the calls.
/// In a node's form, `meta_text("key")` stands for that metadata, escaped when the form is shown.
class Form {
 public:
  Form() = default;

  Form& version(int n);  // first, or old coordinates hold
  Form& size(double w, double h, bool fixed = false);
  Form& position(double x, double y);
  Form& anchor(double x, double y);
  Form& padding(double x, double y);
  Form& no_prepend();
  // An empty argument at the end is left out: bgcolor("#080808BB", "true") writes
  // `bgcolor[#080808BB;true]`.
  Form& bgcolor(std::string_view color, std::string_view fullscreen = {}, std::string_view fullscreen_color = {});
  Form& background(double x, double y, double w, double h, std::string_view texture, bool whole_form = false);
  Form& background9(double x, double y, double w, double h, std::string_view texture, bool whole_form,
                    std::string_view middle);
  Form& list_colors(std::string_view slot, std::string_view hovered, std::string_view border = {},
                    std::string_view tooltip_background = {}, std::string_view tooltip_text = {});
  // Commas in `color` are written as they are, so `#FF0000,#0000FF` stays a list of colors.
  Form& box(double x, double y, double w, double h, std::string_view color);
  Form& image(double x, double y, double w, double h, std::string_view texture, std::string_view middle = {});
  Form& animated_image(double x, double y, double w, double h, std::string_view name, std::string_view texture,
                       int frames, int duration_ms, int start = 0);
  Form& item_image(double x, double y, double w, double h, std::string_view item);
  Form& model(double x, double y, double w, double h, std::string_view name, std::string_view mesh,
              const std::vector<std::string>& textures, double rot_x = 0, double rot_y = 0, bool continuous = false,
              bool mouse_control = true, std::string_view frames = {}, double speed = 0);
  Form& label(double x, double y, std::string_view text);
  Form& vertlabel(double x, double y, std::string_view text);
  Form& hypertext(double x, double y, double w, double h, std::string_view name, std::string_view text);
  Form& textarea(double x, double y, double w, double h, std::string_view name, std::string_view label,
                 std::string_view text);
  Form& field(double x, double y, double w, double h, std::string_view name, std::string_view label,
              std::string_view text);
  // form_fields knows this one by its first argument not being a pair of numbers, so a name like
  // `1,2` would be taken for a position.
  Form& field(std::string_view name, std::string_view label, std::string_view text);  // the short, unplaced one
  Form& pwdfield(double x, double y, double w, double h, std::string_view name, std::string_view label);
  // Works by name and may stand before or after its field, since form_fields applies it once all
  // fields are collected.
  Form& field_close_on_enter(std::string_view name, bool close);
  Form& button(double x, double y, double w, double h, std::string_view name, std::string_view label);
  Form& button_exit(double x, double y, double w, double h, std::string_view name, std::string_view label);
  Form& image_button(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                     std::string_view label = {});
  Form& image_button(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                     std::string_view label, bool noclip, bool border, std::string_view pressed = {});
  Form& image_button_exit(double x, double y, double w, double h, std::string_view texture, std::string_view name,
                          std::string_view label = {});
  Form& item_image_button(double x, double y, double w, double h, std::string_view item, std::string_view name,
                          std::string_view label = {});
  Form& checkbox(double x, double y, std::string_view name, std::string_view label, bool checked);
  // `selected` counts from 1; with 0 or a number past the last item, form_fields leaves the value
  // empty.
  Form& dropdown(double x, double y, double w, double h, std::string_view name, const std::vector<std::string>& items,
                 int selected, bool index_event = false);  // h 0: left out
  Form& text_list(double x, double y, double w, double h, std::string_view name, const std::vector<std::string>& items,
                  int selected = 0, bool transparent = false);
  Form& tabheader(double x, double y, std::string_view name, const std::vector<std::string>& captions, int current,
                  bool transparent = false, bool border = true);
  Form& table(double x, double y, double w, double h, std::string_view name, const std::vector<std::string>& cells,
              int selected = 0);
  Form& table_columns(const std::vector<std::string>& columns);
  Form& table_options(const std::vector<std::string>& options);
  Form& scrollbar(double x, double y, double w, double h, std::string_view orientation, std::string_view name,
                  int value);
  Form& scrollbaroptions(const std::vector<std::string>& options);
  Form& scroll_container(double x, double y, double w, double h, std::string_view scrollbar,
                         std::string_view orientation, double factor = 0.1);
  Form& scroll_container_end();
  Form& container(double x, double y);
  Form& container_end();
  /// `start` is the first slot's index, from 0.
  Form& list(std::string_view location, std::string_view list, double x, double y, double w, double h, int start = 0);
  Form& listring(std::string_view location, std::string_view list);
  Form& listring();
  Form& tooltip(std::string_view name, std::string_view text, std::string_view background = {},
                std::string_view color = {});
  Form& tooltip(double x, double y, double w, double h, std::string_view text, std::string_view background = {},
                std::string_view color = {});
  Form& style(std::string_view names, std::initializer_list<std::pair<std::string_view, std::string_view>> properties);
  Form& style_type(std::string_view types,
                   std::initializer_list<std::pair<std::string_view, std::string_view>> properties);
  Form& set_focus(std::string_view name, bool force = false);

  // Appended as it is, since the other form's calls have escaped it already; a second escaping
  // would turn its brackets into plain characters.
  Form& add(const Form& other) { return text_ += other.text_, *this; }
  /// An element written out: `raw("size[8,9]")`. The caller has escaped it.
  Form& raw(std::string_view text) { return text_ += text, *this; }
  // The reference lives as long as this Form, so one taken from a temporary chain must be used or
  // copied within the same expression.
  const std::string& text() const { return text_; }
  operator const std::string&() const { return text_; }
  operator std::string_view() const { return text_; }

 private:
  std::string text_;
};
// Kept apart from a plain `$`, which is escaped: meta_text("text") + "$]" in a field comes out as
// `${text}\$\]`.
std::string meta_text(std::string_view key);

/// One element of a parsed form, its arguments unescaped, lists in them split.
struct FormElement {
  std::string type{};
  // A comma stays in, so a position is one argument such as `1,2`; empty brackets give no
  // arguments.
  std::vector<std::string> args{};                // parted by `;`
  // As many entries as `args`. An escaped comma doesn't part: `a\,b,c` is {"a,b", "c"} here but
  // `a,b,c` in `args`.
  std::vector<std::vector<std::string>> lists{};  // each argument parted by `,`
};
std::vector<FormElement> parse_form(std::string_view text);

/// What a client knows of a form: the fields that it would send along, as they stand.
struct FormField {
  enum class Kind { text, dropdown, button, exit_button, checkbox, tabheader, text_list, table, scrollbar, hypertext };
  Kind kind{};
  std::string name{}, value{};
  // Choices of a dropdown, tabheader, text_list or table; empty for other kinds.
  std::vector<std::string> items{};
  // Makes a dropdown's value the number of its item instead of the item's text.
  bool index_event = false;
  bool close_on_enter = true;
};
// Elements without a name or of a type that sends nothing are left out; the rest keep the form's
// order.
std::vector<FormField> form_fields(const std::vector<FormElement>& form);

/// An inventory that a form shows: `current_player`, `player:NAME`, `context`, `nodemeta:X,Y,Z`, `detached:NAME`.
struct ListAddress {
  std::string location, list;
};
// One entry for each `list` element with both arguments, so an inventory shown in two parts comes
// twice.
std::vector<ListAddress> form_lists(const std::vector<FormElement>& form);

using Fields = std::map<std::string, std::string>;

}  // namespace engine
