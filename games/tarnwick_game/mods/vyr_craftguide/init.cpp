/*
 * Adds an inventory page where a player can search and page through items and click one to read
 * its recipes or usages. One Book, shared by the callbacks, holds a Reader for each player name.
 * Submitted fields go to answer, which changes that Reader and says whether the page must be drawn
 * again; guide_form then draws the page from the Reader. Button names tie the two halves together:
 * an item's button is named after the item, so a click on it can be told from the fixed buttons by
 * its colon.
 */
#include "creative/parts.h"
#include "inventory_pages/inventory_pages.h"
#include "vyr_craftguide/guide.h"
#include "vyr_craftguide/vyr_craftguide.h"

namespace vyr_craftguide {
namespace {

using namespace engine;
using inventory_pages::Context;
using inventory_pages::Page;

// Four rows of eight. A fifth row would run into the controls that guide_form puts at y 4.05.
constexpr int kPerPage = 32;

/// What a player is reading.
struct Reader {
  // search lowers the texts it looks through but not this, so an uppercase letter in here would
  // match nothing.
  std::string filter{};
  // An empty vector is not the same as none: the search ran and matched nothing.
  std::optional<std::vector<const ItemDef*>> found{};  // none = all
  int pagenum = 1;
  std::string prev_item{};  // clicked last
  std::vector<Recipe> recipes{};
  // Counted from 1 and used as an index by add_recipe, so it must go back to 1 whenever recipes is
  // replaced.
  int rnum = 1;
  bool show_usages = false;
};

struct Book {
  Server& server;
  std::map<std::string, Reader> readers{};
  Translator t{"vyr_craftguide"};
  std::optional<Guide> written{};

  /// Written when somebody first opens it: definitions are constant by then, and nobody waits for it at the start.
  const Guide& guide() {
    if (!written) written.emplace(server);
    return *written;
  }
  // The reference points into the reader or the guide, so it must not be kept across a new search
  // or a reset of that reader.
  const std::vector<const ItemDef*>& items(const Reader& reader) {
    return reader.found ? *reader.found : guide().items();
  }
  // Rounds up: 33 items give (33 + 31) / 32 = 2 pages. An empty list still has one page, so that
  // page 1 exists.
  int pagemax(const Reader& reader) { return std::max(1, (int(items(reader).size()) + kPerPage - 1) / kPerPage); }
};

/// What burns says so.
void add_fuel_tooltip(const Book& book, Form& form, const std::string& button, const std::string& item) {
  const auto burning =
      book.server.crafting.get_craft_result({.method = CraftMethod::fuel, .width = 1, .items = {item}});
  if (burning.time <= 0) return;
  // The definition can be null, and then the tooltip falls back to a general text.
  const ItemDef* const def = book.server.content.find(item);
  form.tooltip(button, (def ? def->description : book.t("Unknown Item")) + "\n" + colorize("#FFA500", book.t("Fuel")));
}

void add_ingredient(const Book& book, Form& form, double x, double y, const std::string& ingredient) {
  if (!is_group(ingredient)) {
    form.item_image_button(x, y, 1.1, 1.1, ingredient, ingredient);
    return add_fuel_tooltip(book, form, ingredient, ingredient);
  }
  // The groups are added to the button's name after a dot, as in test:red.paint+color_red. Two
  // groups drawn with the same item thus keep separate tooltips, and clicked_item cuts the tail
  // off again.
  const std::string item = representative(book.server, ingredient);
  const std::string button = item + "." + join(groups_of(ingredient), "+");
  form.item_image_button(x, y, 1.1, 1.1, item, button, "\n" + book.t("G"))
      .tooltip(button, group_tooltip(book.t, ingredient));
}

// Columns to lay the recipe out in. Without a width of its own, a recipe gets the smallest square
// that holds its filled slots: four fit in 2 columns, five need 3.
int grid_width(const Recipe& recipe) {
  // Has to come before the test of width, which holds the cooking time here: 4.5 would be taken
  // for 4 columns.
  if (recipe.method == CraftMethod::cooking) return 1;
  if (recipe.width > 0) return int(recipe.width);
  const auto filled = std::count_if(recipe.items.begin(), recipe.items.end(), [](auto& item) { return !item.empty(); });
  return filled <= 1 ? 1 : filled <= 4 ? 2 : 3;
}

// Needs at least one recipe and an rnum between 1 and their number; guide_form checks the first.
void add_recipe(const Book& book, Form& form, const Reader& reader) {
  const auto& t = book.t;
  const Recipe& recipe = reader.recipes[size_t(reader.rnum) - 1];
  const double count = double(reader.recipes.size());
  form.label(5.5, 1,
             reader.show_usages ? t("Usage @1 of @2", reader.rnum, count) : t("Recipe @1 of @2", reader.rnum, count));
  if (reader.recipes.size() > 1)
    form.image_button(5.5, 1.6, 0.8, 0.8, "craftguide_prev_icon.png", "recipe_prev")
        .image_button(6.2, 1.6, 0.8, 0.8, "craftguide_next_icon.png", "recipe_next")
        .tooltip("recipe_prev", t("Previous recipe"))
        .tooltip("recipe_next", t("Next recipe"));

  const int width = grid_width(recipe);
  // One past the last filled slot, so empty slots at the end add no rows. With width 3 and the
  // last item at index 6 this is 7, and rows is (7 + 2) / 3 = 3.
  int last = 0;
  for (size_t i = 0; i < recipe.items.size(); ++i)
    if (!recipe.items[i].empty()) last = int(i) + 1;
  const int rows = (last + width - 1) / width;
  if (width > 3 || rows > 3) {
    form.label(0, 1, t("Recipe is too big to be displayed."));
    return;
  }
  // Two columns start at x 1, three at 0. A single row moves down to y 1, level with the arrow and
  // the result.
  const double left = 3 - width, top = rows == 1 ? 1 : 0;  // the right edge meets the arrow
  for (int i = 0; i < last; ++i)
    if (!recipe.items[size_t(i)].empty())
      add_ingredient(book, form, left + i % width, top + i / width, recipe.items[size_t(i)]);

  // This asks for the recipe's own width, not the computed one, because 0 is what marks a
  // shapeless recipe.
  if (recipe.method == CraftMethod::cooking || recipe.width == 0) {
    const bool cooking = recipe.method == CraftMethod::cooking;
    form.image(3.2, 0.5, 0.5, 0.5, cooking ? "craftguide_furnace.png" : "craftguide_shapeless.png")
        .tooltip(3.2, 0.5, 0.5, 0.5,
                 cooking ? t("Cooking time: @1", colorize("#FFFF00", number_text(recipe.width))) : t("Shapeless"));
  }
  form.image(3, 1, 1, 1, "inventory_pages_crafting_arrow.png");
  // The output may carry a count, as in "test:old_thing 2". The image gets all of it, the button
  // only the name; without a space, substr takes the whole text.
  const std::string output = recipe.output.substr(0, recipe.output.find(' '));
  form.item_image_button(4, 1, 1.1, 1.1, recipe.output, output);
  add_fuel_tooltip(book, form, output, output);
}

std::string guide_form(Book& book, const Reader& reader) {
  const auto& t = book.t;
  Form form;
  // Enter in the filter field must send the form without closing it, since answer takes that key
  // for a search.
  form.style_type("item_image_button", {{"padding", "2"}})
      .field(0.3, 4.2, 2.8, 1.2, "filter", "", reader.filter)
      .field_close_on_enter("filter", false);
  struct Button {
    double x;
    const char *name, *tooltip;
  };
  for (const Button& button : {Button{2.63, "search", "Search"}, Button{3.25, "clear", "Reset"},
                               Button{5, "prev", "Previous page"}, Button{7.25, "next", "Next page"}})
    form.image_button(button.x, 4.05, 0.8, 0.8, "craftguide_" + std::string(button.name) + "_icon.png", button.name)
        .tooltip(button.name, t(button.tooltip));
  form.label(5.9, 4.15,
             colorize("#FFFF00", std::to_string(reader.pagenum)) + " / " + std::to_string(book.pagemax(reader)));

  const auto& items = book.items(reader);
  if (items.empty()) form.label(3, 2, t("No items to show."));
  // With 40 items, page 2 runs from 32 up to 40; the min keeps the last page from reading past the
  // list.
  const size_t first = size_t(reader.pagenum - 1) * kPerPage, last = std::min(first + kPerPage, items.size());
  for (size_t i = first; i < last; ++i) {
    const std::string& item = items[i]->name;
    form.item_image_button(double((i - first) % 8), double((i - first) / 8), 1.1, 1.1, item, item);
    add_fuel_tooltip(book, form, item, item);
  }

  form.container(0, 5.6);
  if (!reader.recipes.empty())
    add_recipe(book, form, reader);
  else if (!reader.prev_item.empty())
    form.label(2, 1,
               reader.show_usages ? t("No usages.") + "\n" + t("Click again to show recipes.")
                                  : t("No recipes.") + "\n" + t("Click again to show usages."));
  return form.container_end();
}

// An item matches if the filter occurs anywhere in its name or in its description as translated
// for the player's language. An empty filter leaves found at none, which shows the whole list.
void search(Book& book, Reader& reader, const std::string& language) {
  reader.found.reset();
  if (reader.filter.empty()) return;
  const auto has_it = [&](const std::string& text) { return lower(text).find(reader.filter) != std::string::npos; };
  std::vector<const ItemDef*> found;
  for (const ItemDef* const item : book.guide().items())
    if (has_it(item->name) || has_it(book.server.translations.translate(language, item->description)))
      found.push_back(item);
  reader.found = std::move(found);
}

/// Page 0 is the last one, and the one after the last is the first.
int wrapped(int page, int last) { return page < 1 ? last : page > last ? 1 : page; }

/// Of a group's button, the item that is drawn for it.
std::string clicked_item(const Content& content, const Fields& fields) {
  const auto button = std::find_if(fields.begin(), fields.end(),
                                   [](auto& field) { return field.first.find(':') != std::string::npos; });
  if (button == fields.end()) return "";
  const std::string& name = button->first;
  // Stops at the first character that item names don't use, so test:red.paint+color_red gives
  // test:red. The unsigned char keeps isalnum defined for bytes above 127.
  const auto end =
      std::find_if(name.begin(), name.end(), [](unsigned char c) { return !std::isalnum(c) && c != '_' && c != ':'; });
  return std::string(content.resolve({name.begin(), end}));
}

void show_item(Book& book, Reader& reader, const std::string& name) {
  const ItemDef* const item = book.server.content.find(name);
  // A second click on the same item flips between recipes and usages, and another item starts with
  // its recipes. This must be worked out before prev_item is overwritten, or each click would look
  // like a repeat.
  reader.show_usages = name == reader.prev_item && !reader.show_usages;
  reader.recipes = reader.show_usages ? book.guide().usages(item) : book.guide().recipes(item);
  reader.prev_item = name;
  reader.rnum = 1;
}

/// Whether the page has changed.
bool answer(Book& book, Reader& reader, const Fields& fields, const std::string& language) {
  const auto entered = fields.find("key_enter_field"), filter = fields.find("filter");
  if (fields.contains("clear")) {
    reader = {};
    return true;
  }
  // The filter field can come along with other buttons, so its presence alone doesn't start a
  // search.
  if (filter != fields.end() &&
      (fields.contains("search") || (entered != fields.end() && entered->second == "filter"))) {
    const std::string text = creative::search_text(filter->second);
    if (text == reader.filter) return false;
    reader.filter = text;
    reader.pagenum = 1;
    search(book, reader, language);
    return true;
  }
  if (fields.contains("prev") || fields.contains("next")) {
    const int last = book.pagemax(reader);
    reader.pagenum = wrapped(reader.pagenum + (fields.contains("next") ? 1 : -1), last);
    // With a single page, turning leads back to it and there is nothing to redraw.
    return last > 1;
  }
  if (fields.contains("recipe_next") || fields.contains("recipe_prev")) {
    // Without recipes, wrapped could return 0, which is no valid rnum.
    if (reader.recipes.empty()) return false;
    reader.rnum = wrapped(reader.rnum + (fields.contains("recipe_next") ? 1 : -1), int(reader.recipes.size()));
    return true;
  }
  const std::string item = clicked_item(book.server.content, fields);
  if (item.empty()) return false;
  show_item(book, reader, item);
  return true;
}

}  // namespace

void init(Server& server) {
  // The leave callback holds the shared pointer while the page's callbacks use a plain reference,
  // so the book lives as long as the leave callback does.
  const auto owned = std::make_shared<Book>(Book{server});
  Book& book = *owned;
  server.on_leave([owned](Player& player) { owned->readers.erase(player.name()); });

  auto& pages = server.packages.get<inventory_pages::InventoryPages>();
  pages.register_page("vyr_craftguide:craftguide",
                      {.title = escape_form(book.t("Recipes")),
                       .get =
                           [&book, &pages](const Page&, Player& player, Context& context) {
                             return pages.make_form(player, context, guide_form(book, book.readers[player.name()]),
                                                    false, "");
                           },
                       .on_player_receive_fields =
                           [&book, &pages](const Page&, Player& player, Context&, const Fields& fields) {
                             if (answer(book, book.readers[player.name()], fields, player.language))
                               pages.set_player_inventory_form(player);
                             return false;
                           }});
}

}  // namespace vyr_craftguide
