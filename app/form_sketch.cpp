// A form as people read it: what stands side by side in it stands in one line.
#include <algorithm>
#include <map>
#include <set>

#include "app/describe.h"
#include "app/words.h"

namespace console {
namespace {

struct Part {
  double x = 0, y = 0;
  std::string text;
  int grid = 0;         // items in rows and columns belong to one; 0 for all else
  int panel = 0;        // parts of different ones never share a line
  double w = 0, h = 0;  // of an item's button
  bool names_item = false;
  std::string name{}, tip{};  // and what it says beyond its item's name when pointed at
};
/// Part of a form with a background of its own, or one that scrolls.
struct Panel {
  double x, y, w, h;
  int number;
};

/// A text's lines in one.
std::string one_line(Console& c, std::string_view text) {
  std::string out;
  for (const std::string& line : split(text, '\n')) {
    if (trim(line).empty()) continue;
    if (!out.empty()) out += std::string_view(":.!?").find(out.back()) != std::string_view::npos ? " " : ", ";
    out += c.plain(trim(line));
  }
  return out;
}

/// Text that is only there to be read, line by line.
std::string lines_text(Console& c, const std::string& text) {
  std::vector<std::string> lines = split(trim(text), '\n');
  for (std::string& line : lines) line = c.plain(line);
  return join(lines, "\n  ");
}

/// What people read of a rich text, and how they press what can be pressed in it. Pages of a book keep their lines.
std::string rich_text(Console& c, const std::string& field, std::string_view text) {
  std::string out, action;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '\\' && i + 1 < text.size()) {
      out += text[++i];
    } else if (text[i] != '<') {
      out += text[i];
    } else {
      const size_t end = std::min(text.find('>', i), text.size());
      const std::string tag(text.substr(i + 1, end - i - 1));
      if (const size_t name = tag.find("name="); tag.starts_with("action ") && name != tag.npos)
        action = tag.substr(name + 5, tag.find(' ', name) - name - 5);
      if (tag == "/action") out += " [" + field + "=action:" + action + ']';
      i = end;
    }
  }
  return out.size() > 200 && action.empty() ? lines_text(c, out) : one_line(c, out);
}

std::string field_text(Console& c, const FormElement& element, const FormField& field,
                       const std::map<std::string, std::string>& tooltips) {
  using Kind = FormField::Kind;
  if (element.type == "item_image_button") {
    const std::string& item = element.args[2];
    const std::string name(ItemStack(item).name());
    if (name == field.name) return '[' + item + ']';
    if (!name.empty() && field.name == '_' + name) return "[_" + item + ']';
    const bool told = field.name.starts_with(name) || field.name.ends_with(name);
    return '[' + field.name + (told ? "" : ": " + item) + ']';
  }
  if (field.kind == Kind::button || field.kind == Kind::exit_button) {
    const bool drawn = element.type.starts_with("image") && element.args.size() > 4;
    std::string label = c.plain(drawn ? element.args[4] : element.args.back());
    if (const auto tooltip = tooltips.find(field.name); label.empty() && tooltip != tooltips.end())
      label = one_line(c, tooltip->second);
    if (drawn && label.empty() && element.args[2].find("blank") != std::string::npos) return {};  // a mere frame
    return '[' + field.name + (label.empty() || label == field.name ? "" : ": " + label) + ']';
  }
  if (field.kind == Kind::hypertext) return rich_text(c, field.name, element.args.back());
  std::string text = field.name + '=' + remove_controls(quoted(c.readable(field.value)), "\t");
  if (field.kind == Kind::checkbox && element.args.size() > 2) return text + " (" + c.plain(element.args[2]) + ')';
  for (size_t i = 0; i < field.items.size(); ++i)
    text += (i ? ", " : " (") + std::to_string(i + 1) + ' ' + c.plain(field.items[i]);
  return text + (field.items.empty() ? "" : ")");
}

/// What the columns of text say in each row of a table.
std::vector<std::string> rows_of(const std::vector<std::string>& cells, const FormElement& columns) {
  if (columns.lists.empty()) return cells;
  std::vector<std::string> rows;
  for (size_t i = 0; i < cells.size(); ++i) {
    const size_t column = i % columns.lists.size();
    if (column == 0) rows.emplace_back();
    if (columns.lists[column][0] == "text") rows.back() += (rows.back().empty() ? "" : ": ") + cells[i];
  }
  return rows;
}

/// A place as `move` wants it.
std::string place_text(const InventoryAddress& at) {
  if (at.kind == InventoryAddress::Kind::player) return "player";
  return at.kind == InventoryAddress::Kind::node ? "node:" + cell_text(at.pos) : "detached:" + at.name;
}

/// What is in a list; `inv` shows people their own.
std::string list_text(Console& c, const InventoryAddress& at, const std::string& list) {
  if (at.kind == InventoryAddress::Kind::player && list == "main") return {};
  std::vector<std::string> stacks;
  if (const Inventory* const inventory = c.server().inventory(at))
    for (const ItemStack& stack : inventory->get_list(list))
      if (!stack.empty()) stacks.push_back(c.plain_item(stack));
  return place_text(at) + ' ' + list + ": " + (stacks.empty() ? "empty" : join(stacks, ", "));
}

double coordinate(std::string_view text) { return std::clamp(parse_number(text).value_or(0), -100.0, 100.0); }

/// Whose part something at a place is: that of the panel it stands on, else of the one above or below.
int panel_at(const std::vector<Panel>& panels, double x, double y) {
  int number = 0;
  double nearest = 1e9;
  for (const Panel& panel : panels) {
    if (x < panel.x - 0.01 || x > panel.x + panel.w) continue;
    const double away = std::max({0.0, panel.y - y, y - panel.y - panel.h});
    if (away <= nearest) {
      nearest = away;
      number = panel.number;
    }
  }
  return number;
}

/// What is written on an item's button belongs to it: how many, or a sign. Whether there was one.
bool add_to_button(std::vector<Part>& parts, const Part& label) {
  for (Part& part : parts) {
    const bool on_it = part.w > 0 && part.panel == label.panel && label.x > part.x && label.x < part.x + part.w &&
                       label.y > part.y && label.y < part.y + part.h;
    if (!on_it) continue;
    if (label.text.find("\\n") == label.text.npos) part.text.insert(part.text.size() - 1, ' ' + label.text);
    return true;  // marks on lines of their own are told by the tooltip
  }
  return false;
}

/// Two numbers of an element: a place or a size.
Vec3 pair_of(const FormElement& element, size_t argument) {
  if (element.lists.size() <= argument || element.lists[argument].size() != 2) return {};
  return {coordinate(element.lists[argument][0]), coordinate(element.lists[argument][1]), 0};
}

/// Goes through a form, element by element.
class FormReader {
 public:
  FormReader(Console& c, const ShownForm& form) : c_(c), form_(form) {}

  std::vector<Part> read() {
    const std::vector<FormElement> elements = parse_form(form_.text);
    for (const FormElement& element : elements) {
      if (element.type == "tooltip" && element.args.size() > 1) tooltips_[element.args[0]] = element.args[1];
      if (element.type == "scroll_container" && element.args.size() > 2) scrolls_.insert(element.args[2]);
    }
    for (const FormElement& element : elements) {
      const Vec3 at = corners_.back() + pair_of(element, element.type == "list" ? 2 : 0);
      follow(element, at);
      if (element.type == "tooltip" && element.args.size() > 1) add_tip(element.args[0], element.args[1]);
      if (Part part = part_of(element, at); !part.text.empty()) parts_.push_back(std::move(part));
    }
    return std::move(parts_);
  }

 private:
  /// What holds for the elements that come after this one.
  void follow(const FormElement& element, Vec3 at) {
    const std::string& type = element.type;
    if (type.ends_with("container")) {
      corners_.push_back(at);
      ++grid_;
    }
    if (type.ends_with("container_end") && corners_.size() > 1) {
      corners_.pop_back();
      ++grid_;
    }
    if (type == "scroll_container") scrolling_ = ++last_panel_;
    if (type == "scroll_container_end") scrolling_ = 0;
    if (type == "background9" && element.args.size() > 3 && element.args[3] != "true")
      panels_.push_back({at.x, at.y, pair_of(element, 1).x, pair_of(element, 1).y, ++last_panel_});
    if (type == "table_columns") columns_ = element;
    if (type == "scrollbaroptions")
      for (const std::string& option : element.args) {
        if (option.starts_with("min=")) low_ = option.substr(4);
        if (option.starts_with("max=")) high_ = option.substr(4);
      }
  }

  void add_tip(const std::string& name, const std::string& tip) {
    const auto button =
        std::find_if(parts_.rbegin(), parts_.rend(), [&](const Part& part) { return part.name == name; });
    if (button != parts_.rend() && (!button->names_item || tip.find('\n') != tip.npos)) button->tip = tip;
  }

  /// Without a text there is nothing to read.
  Part part_of(const FormElement& element, Vec3 at) {
    const auto& [type, args, lists] = element;
    Part part{.x = at.x, .y = at.y, .text = {}, .panel = scrolling_ ? scrolling_ : panel_at(panels_, at.x, at.y)};
    if (type.ends_with("label") && args.size() > 1) {
      part.text = c_.plain(trim(args[1]));
      if (add_to_button(parts_, part)) part.text.clear();
    } else if (type == "textarea" && args.size() > 4 && args[2].empty()) {
      part.text = lines_text(c_, args[3] + '\n' + args[4]);
    } else if (type == "list" && args.size() > 1) {
      const auto address = c_.server().parse_address(args[0], &c_.player(), form_.node);
      if (address) part.text = list_text(c_, *address, args[1]);
    } else if (type == "image" && args.size() > 2 && args[2].find("arrow") != std::string::npos) {
      part.text = "->";
      part.grid = grid_;
    } else if (type == "tooltip" && pair_of(element, 0) != Vec3{}) {  // of a place, not of a button
      part.text = '(' + one_line(c_, args[2]) + ')';
    } else if (std::vector<FormField> fields = form_fields({element}); !fields.empty()) {
      add_field(element, fields[0], part);
    }
    return part;
  }

  void add_field(const FormElement& element, FormField& field, Part& part) {
    if (field.kind == FormField::Kind::scrollbar) {
      if (!scrolls_.contains(field.name))
        part.text = field.name + '=' + field.value + " (" + low_ + " to " + high_ + ')';
      return;
    }
    if (element.type == "table") field.items = rows_of(field.items, columns_);
    part.text = field_text(c_, element, field, tooltips_);
    if (element.type == "tabheader") part.y -= 1;  // stands on the form's upper edge
    if (element.type != "item_image_button") return;
    const Vec3 size = pair_of(element, 1);
    const std::string item = ItemStack(element.args[2]).name();
    part.grid = grid_;
    part.w = size.x;
    part.h = size.y;
    part.name = field.name;
    part.names_item = field.name == item || field.name == '_' + item;
  }

  Console& c_;
  const ShownForm& form_;
  std::map<std::string, std::string> tooltips_;
  std::set<std::string> scrolls_;  // sliders that only move what is shown
  std::vector<Part> parts_;
  std::vector<Panel> panels_;
  int last_panel_ = 0, scrolling_ = 0;
  std::vector<Vec3> corners_{{}};
  int grid_ = 1;
  FormElement columns_;                    // of the tables that follow
  std::string low_ = "0", high_ = "1000";  // of the sliders that follow
};

/// What a panel's buttons say that stand for more than the item they show, like any kind of wood.
std::string tips_of(Console& c, const std::vector<Part>& parts, int panel) {
  std::set<std::string> told;
  std::string text;
  for (const Part& part : parts)
    if (part.panel == panel && !part.tip.empty() && told.insert(part.name).second)
      text += "\n  " + part.name + ": " + one_line(c, part.tip);
  return text;
}

}  // namespace

std::string form_sketch(Console& console) {
  const ShownForm form = console.form();
  std::vector<Part> parts = FormReader(console, form).read();
  std::set<int> grids;  // those that hold items
  for (const Part& part : parts)
    if (part.w > 0) grids.insert(part.grid);
  std::map<int, size_t> turns;  // panels in the order in which they were filled
  for (const Part& part : parts) turns.try_emplace(part.panel, turns.size());
  std::stable_sort(parts.begin(), parts.end(), [&](const Part& a, const Part& b) {
    return a.panel == b.panel ? a.y < b.y : turns[a.panel] < turns[b.panel];
  });
  std::string text;
  for (size_t begin = 0, end = 0; begin < parts.size(); begin = end) {
    const Part& first = parts[begin];
    while (end < parts.size() && parts[end].panel == first.panel && parts[end].y < first.y + 0.4) ++end;
    if (begin > 0 && parts[begin - 1].panel != first.panel) text += '\n';
    std::stable_sort(&parts[begin], &parts[begin] + (end - begin),
                     [](const Part& a, const Part& b) { return a.x < b.x; });
    text += text.empty() ? "  " : "\n  ";
    double column = 0;
    for (size_t i = begin; i < end; ++i) {
      const Part& part = parts[i];
      if (i > begin) text += "  ";
      if (grids.contains(part.grid)) {  // empty cells of a recipe, written as `craft` wants them
        if (i == begin || parts[i - 1].grid != part.grid) {
          column = part.x;
          for (const Part& other : parts)
            if (other.grid == part.grid) column = std::min(column, other.x);
        }
        for (; column < part.x - 0.5; ++column) text += "-  ";
        column = part.x + 1;
      }
      text += part.text;
    }
    if (end == parts.size() || parts[end].panel != first.panel) text += tips_of(console, parts, first.panel);
  }
  return text;
}

std::string form_summary(Console& console) {
  const ShownForm form = console.form();
  const std::string sketch = form_sketch(console);
  std::string text = "A form opens: " + console.plain(form.name) + (sketch.empty() ? "" : '\n' + sketch);
  for (const ListAddress& list : form_lists(parse_form(form.text))) {
    const auto at = console.server().parse_address(list.location, &console.player(), form.node);
    if (!at || at->kind == InventoryAddress::Kind::player) continue;
    text += "\n  `move player main 1 " + place_text(*at) + ' ' + list.list + " 1` puts items in.";
    break;
  }
  return text + "\n  `submit KEY=VALUE` answers it, `close` closes it.";
}

}  // namespace console
