// A form as people read it: what stands side by side in it stands in one line.
#include <algorithm>
#include <set>

#include "app/describe.h"
#include "app/words.h"

namespace console {
namespace {

struct Part {
  double x = 0, y = 0;
  std::string text;
  int grid = 0;  // items in rows and columns belong to one; 0 for all else
};

std::string field_text(Console& c, const FormElement& element, const FormField& field) {
  using Kind = FormField::Kind;
  if (element.type == "item_image_button") {
    const std::string& item = element.args[2];
    const std::string name(ItemStack(item).name());
    if (name == field.name) return '[' + item + ']';
    return '[' + field.name + (field.name.starts_with(name) ? "" : ": " + item) + ']';
  }
  if (field.kind == Kind::button || field.kind == Kind::exit_button) {
    const std::string label = c.plain(element.args.back());
    const bool labelled = element.type.starts_with("button") && !label.empty() && label != field.name;
    return '[' + field.name + (labelled ? ": " + label : "") + ']';
  }
  if (field.kind == Kind::scrollbar) return {};
  if (field.kind == Kind::hypertext) return c.plain(field.value);
  std::string text = field.name + '=' + quoted(c.plain(field.value));
  if (field.kind == Kind::checkbox && element.args.size() > 2) return text + " (" + c.plain(element.args[2]) + ')';
  for (size_t i = 0; i < field.items.size(); ++i)
    text += (i ? ", " : " (") + std::to_string(i + 1) + ' ' + c.plain(field.items[i]);
  return text + (field.items.empty() ? "" : ")");
}

/// Text that is only there to be read, line by line.
std::string lines_text(Console& c, const std::string& text) {
  std::vector<std::string> lines = split(trim(text), '\n');
  for (std::string& line : lines) line = c.plain(line);
  return join(lines, "\n  ");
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

/// What is in a list; `inv` shows people their own.
std::string list_text(Console& c, const InventoryAddress& at, const std::string& list) {
  if (at.kind == InventoryAddress::Kind::player && list == "main") return {};
  std::vector<std::string> stacks;
  if (const Inventory* const inventory = c.server().inventory(at))
    for (const ItemStack& stack : inventory->get_list(list))
      if (!stack.empty()) stacks.push_back(c.plain_item(stack));
  return list + ": " + (stacks.empty() ? "empty" : join(stacks, ", "));
}

double coordinate(std::string_view text) { return std::clamp(parse_number(text).value_or(0), -100.0, 100.0); }

std::vector<Part> parts_of(Console& c, const ShownForm& form) {
  std::vector<Part> parts;
  std::vector<Vec3> corners{{}};
  int grid = 1;
  FormElement columns;  // of the tables that follow
  for (const FormElement& element : parse_form(form.text)) {
    const size_t where = element.type == "list" ? 2 : 0;
    Vec3 at = corners.back();
    if (element.lists.size() > where && element.lists[where].size() == 2)
      at += Vec3{coordinate(element.lists[where][0]), coordinate(element.lists[where][1]), 0};
    if (element.type.ends_with("container")) corners.push_back(at), ++grid;
    if (element.type.ends_with("container_end") && corners.size() > 1) corners.pop_back(), ++grid;

    Part part{.x = at.x, .y = at.y, .text = {}};
    std::vector<FormField> fields = form_fields({element});
    if (element.type == "table_columns") columns = element;
    if (element.type == "table" && !fields.empty()) fields[0].items = rows_of(fields[0].items, columns);
    if (element.type.ends_with("label") && element.args.size() > 1) {
      part.text = c.plain(element.args[1]);
    } else if (element.type == "textarea" && element.args.size() > 4 && element.args[2].empty()) {
      part.text = lines_text(c, element.args[3] + '\n' + element.args[4]);
    } else if (element.type == "list" && element.args.size() > 1) {
      const auto address = c.server().parse_address(element.args[0], &c.player(), form.node);
      if (address) part.text = list_text(c, *address, element.args[1]);
    } else if (element.type == "image" && element.args.size() > 2 &&
               element.args[2].find("arrow") != std::string::npos) {
      part.text = "->", part.grid = grid;
    } else if (!fields.empty()) {
      part.text = field_text(c, element, fields[0]);
      if (element.type == "tabheader") part.y -= 1;  // stands on the form's upper edge
      if (element.type == "item_image_button") part.grid = grid;
    }
    if (!part.text.empty()) parts.push_back(std::move(part));
  }
  return parts;
}

/// What buttons say that stand for more than the item they show, like any kind of wood.
std::string tooltips(Console& c, const std::vector<FormElement>& elements) {
  std::set<std::string> names;
  for (const FormElement& e : elements)
    if (e.type == "item_image_button" && e.args.size() > 3 && ItemStack(e.args[2]).name() != e.args[3])
      names.insert(e.args[3]);
  std::string text;
  for (const FormElement& e : elements)
    if (e.type == "tooltip" && e.args.size() > 1 && names.erase(e.args[0]))
      text += "\n  " + e.args[0] + ": " + c.plain(e.args[1]);
  return text;
}

}  // namespace

std::string form_sketch(Console& console) {
  const ShownForm form = console.form();
  std::vector<Part> parts = parts_of(console, form);
  std::stable_sort(parts.begin(), parts.end(), [](const Part& a, const Part& b) { return a.y < b.y; });
  std::string text;
  for (size_t begin = 0, end = 0; begin < parts.size(); begin = end) {
    while (end < parts.size() && parts[end].y < parts[begin].y + 0.4) ++end;
    std::stable_sort(&parts[begin], &parts[begin] + (end - begin),
                     [](const Part& a, const Part& b) { return a.x < b.x; });
    text += text.empty() ? "  " : "\n  ";
    double column = 0;
    for (size_t i = begin; i < end; ++i) {
      const Part& part = parts[i];
      if (i > begin) text += "  ";
      if (part.grid) {  // empty cells of a recipe, written as `craft` wants them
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
  }
  return text + tooltips(console, parse_form(form.text));
}

std::string form_summary(Console& console) {
  const ShownForm form = console.form();
  const std::string sketch = form_sketch(console);
  std::string text = "A form opens: " + console.plain(form.name) + (sketch.empty() ? "" : '\n' + sketch);
  for (const ListAddress& list : form_lists(parse_form(form.text))) {
    const auto at = console.server().parse_address(list.location, &console.player(), form.node);
    if (!at || at->kind == InventoryAddress::Kind::player) continue;
    const std::string place =
        at->kind == InventoryAddress::Kind::node ? "node:" + cell_text(at->pos) : "detached:" + at->name;
    text += "\n  `move player main 1 " + place + ' ' + list.list + " 1` puts items in.";
    break;
  }
  return text + "\n  `submit KEY=VALUE` answers it, `close` closes it.";
}

}  // namespace console
