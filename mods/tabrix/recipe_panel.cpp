// The right half while an item is looked up: what it is, how it is made, what it is good for, and the bookmarks.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

constexpr double kButton = 1.1;
// Heights of the boxes and the space between them: 1.4 + 2 × 4.045 + 2.23 + 3 × 0.1 = 12.02, just
// about kHeight. Whoever makes one taller has to take it from another.
constexpr double kTitle = 1.4, kRecipes = 4.045, kFavs = 2.23, kGap = 0.1;

// Lives for a single add_recipe_panels call and owns nothing but `told`. `t` is set from `screen`,
// so `screen` has to be declared before it.
struct Builder {
  Screen& screen;
  Player& player;
  PlayerData& data;
  Form& form;
  std::set<std::string> told{};  // buttons that have their tooltip
  const Translator& t = screen.t;

  const Content& content() const { return screen.server.content; }
  const std::string& language() const { return player.language; }
};

/// A tile as one texture: coloured, and of an animation the first frame.
std::string texture_of(const Tile& tile) {
  std::string texture = tile.name;
  if (tile.animation) {
    const int frames = std::max(1, tile.animation->frame_height);
    texture += "^[verticalframe:" + std::to_string(frames) + ":0";
  }
  // The low 24 bits are the colour and the top 8 its opacity, which the texture wants last:
  // 0xFF8040C0 becomes "#8040c0ff". With the text before it that takes 21 bytes of the 30.
  if (const auto color = tile.color.empty() ? std::nullopt : parse_color(tile.color)) {
    char text[30];
    std::snprintf(text, sizeof text, "^[multiply:#%06x%02x", *color & 0xFFFFFF, *color >> 24);
    texture += text;
  }
  return texture;
}

// Tries the alias's entity, then the alias's item or the item itself, and takes the first mesh. An
// alias to an entity that isn't there, or has no example, falls back to the item's own definition.
void add_model(Builder& b, const std::string& item) {
  const ItemDef* const own = b.content().find(item);
  const ModelAlias* const alias = model_alias(item);
  const EntityDef* const entity = alias && alias->entity ? b.content().find_entity(alias->name) : nullptr;
  const ItemDef* const def = alias && !alias->entity ? b.content().find(alias->name) : own;
  std::string mesh;
  std::vector<std::string> textures;
  if (entity && entity->example) {
    mesh = entity->example->properties.mesh;
    textures = entity->example->properties.textures;
  } else if (def && def->drawtype == DrawType::mesh) {
    mesh = def->mesh;
    for (const Tile& tile : def->tiles) textures.push_back(texture_of(tile));
  }
  // Without a mesh there is nothing to turn around, so the plain item picture takes the same
  // corner.
  if (mesh.empty()) {
    b.form.item_image(6.8, 0.17, 1.1, 1.1, item);
    return;
  }
  // The last texture is repeated up to six: of two, the second fills the remaining four places.
  if (!textures.empty() && textures.size() < 6) textures.resize(6, std::string(textures.back()));
  b.form.model(6.6, 0.05, 1.3, 1.3, "preview", mesh, textures, 0, 0, true, true, alias ? alias->frames : "");
}

void add_title(Builder& b) {
  const std::string& item = b.data.query_item;
  const bool marked = std::count(b.data.favs.begin(), b.data.favs.end(), item) > 0;
  // A bookmarked item keeps its button even when the list is full, or it could never be taken off.
  // Only an unmarked one meets the limit.
  if (marked || int(b.data.favs.size()) < kMostFavs) {
    const std::string star = marked ? "tabrix_fav.png" : "tabrix_fav_off.png";
    b.form.style("fav", {{"fgimg", star}, {"fgimg_hovered", star}}).image_button(0.3, 0.2, 0.4, 0.4, "", "fav");
    add_tooltip(b.form, "fav", b.t(marked ? "Unbookmark this item" : "Bookmark this item"));
  } else {
    b.form
        .style("nofav",
               {{"fgimg", "tabrix_fav_off.png"}, {"fgimg_hovered", png("cancel")}, {"fgimg_pressed", png("cancel")}})
        .image_button(0.3, 0.2, 0.4, 0.4, "", "nofav");
    add_tooltip(b.form, "nofav", b.t("Unable to bookmark this item, limit reached"));
  }
  b.form.image_button(0.35, 0.8, 0.4, 0.4, "", "exit");
  add_tooltip(b.form, "exit", b.t("Back to item list"));

  // snip gives nothing for a text that fits, which is then drawn as it is. A shortened one gets
  // the full text as a tooltip over its area.
  const auto line = [&](const std::string& text, int limit, double y) {
    const auto shorter = snip(text, limit, b.data.font_size);
    b.form.label(0.95, y, shorter.value_or(text));
    if (shorter) add_area_tooltip(b.form, 0.95, y - 0.1, 5.7, 0.24, text);
  };
  b.form.style_type("label", {{"font", "bold"}, {"font_size", "20"}});
  line(describe(b.screen, item, b.language()), 34, 0.47);
  b.form.style_type("label", {{"font", "mono"}, {"font_size", "16"}, {"textcolor", "#7bf"}});
  line(item, 35, 0.97);
  // A style_type holds for the elements after it, so the labels are set back to normal here;
  // otherwise the boxes below would be in blue mono.
  b.form.style_type("label", {{"font", "normal"}, {"font_size", "16"}, {"textcolor", "#fff"}});
  add_model(b, item);
}

void add_favs(Builder& b) {
  b.form.label(0.4, 0.4, b.t("Bookmarks"));
  for (int i = 0; i < int(b.data.favs.size()); ++i) {
    const std::string& item = b.data.favs[size_t(i)];
    // The sixth bookmark starts at 0.5 + 1.2 × 5 = 6.5 and ends at 7.6, within the box. A higher
    // kMostFavs needs narrower steps.
    const double x = 0.5 + 1.2 * i;
    // Drawn before the button, so that it lies behind it and marks the item being looked up.
    if (item == b.data.query_item) add_slot(b.form, x, 0.8, kButton, kButton);
    b.form.item_image_button(x, 0.8, kButton, kButton, item, '_' + item);
  }
}

/// What stands for a group in a recipe.
std::string representative(const Builder& b, const Guide::Ingredient& ingredient) {
  // Only a single group can have a usual item. Next comes the first of the guide's things that
  // fit, then any registered item in all the groups. The result is "" when there is none, and the
  // cell stays without an item and a tooltip.
  if (ingredient.groups.size() == 1) {
    const std::string_view usual = stereotype(ingredient.groups[0]);
    if (is_shown(b.content().find(usual))) return std::string(usual);
  }
  if (!ingredient.things.empty()) return std::string(b.screen.guide.things()[size_t(ingredient.things[0])].name);
  for (const ItemDef& item : b.content().items())
    if (!item.name.empty() && std::all_of(ingredient.groups.begin(), ingredient.groups.end(),
                                          [&](auto& group) { return item.groups.has(group); }))
      return item.name;
  return "";
}

/// Up to ten of a group's things, one below the other, to be shown in turn.
struct Frames {
  std::string texture{};
  int count = 0;
};
Frames frames_of(const Builder& b, const Guide::Ingredient& ingredient) {
  std::vector<std::string> pictures;
  for (const int thing : ingredient.things) {
    std::string picture = flat_picture(*b.screen.guide.things()[size_t(thing)].def);
    if (!picture.empty()) pictures.push_back(std::move(picture));
    // Things without a flat picture are passed over and don't count towards the ten.
    if (pictures.size() == 10) break;
  }
  // One picture has nothing to take turns with. The count of 0 makes add_ingredient draw the
  // representative instead.
  if (pictures.size() < 2) return {};
  // Three pictures make a strip of 64x192 with tiles at 0,0, 0,64 and 0,128. The "^" and ":"
  // inside a picture are escaped so that they belong to it and don't end its part of the combine.
  Frames frames{"[combine:64x" + std::to_string(64 * pictures.size()), int(pictures.size())};
  for (size_t i = 0; i < pictures.size(); ++i)
    frames.texture += ":0," + std::to_string(64 * i) + '=' +
                      replace_all(replace_all(pictures[i], "^", "\\^"), ":", "\\:") + "\\^[resize\\:64x64";
  return frames;
}

// Tooltips go by the button's name, and the same ingredient in several cells has the same name.
// The first call within a box decides the text, later ones do nothing.
void tell(Builder& b, const std::string& button, std::string_view item, const TooltipInfo& info) {
  if (b.told.insert(button).second) add_tooltip(b.form, button, tooltip_text(b.screen, item, info, b.language()));
}

/// What holds of an item wherever it is shown.
TooltipInfo info_of(const Builder& b, const ItemStack& stack) {
  const Recipe* const fuel = b.screen.guide.fuel(stack.name());
  return {.meta_desc = b.screen.translated(b.player, meta_description(stack)), .burntime = fuel ? fuel->burntime : 0};
}

// `large` cells belong to a grid beyond 3 × 3; they go without a slot behind them and without the
// changing pictures.
struct Cell {
  double x, y, size;
  bool large;
};

void add_ingredient(Builder& b, const Recipe& recipe, const std::string& ingredient, const Cell& cell, int crafts) {
  ItemStack stack(is_group(ingredient) ? "" : ingredient);
  TooltipInfo info;
  std::string name = stack.name(), marks;
  Frames frames;
  if (is_group(ingredient)) {
    const Guide& guide = b.screen.guide;
    const int number = guide.find_ingredient(ingredient);
    // A group that the guide doesn't list is put together on the spot. It has no things, so
    // representative has to search the registered items.
    const Guide::Ingredient group =
        number >= 0 ? guide.ingredients()[size_t(number)] : Guide::Ingredient{ingredient, groups_of(ingredient)};
    stack = ItemStack(representative(b, group), 1);
    if (!cell.large) frames = frames_of(b, group);
    // Only the first group goes into the name: groups wood and soft, shown by mod:planks, give
    // "group!wood!mod:planks".
    name = "group!" + (group.groups.empty() ? "" : group.groups[0]) + '!' + stack.name();
    info = info_of(b, stack);
    info.groups = group.groups;
    marks = "\nG";
  } else {
    info = info_of(b, stack);
  }
  // The width of a cooking recipe is its time, which is why add_grid doesn't take it for columns.
  if (recipe.type == "cooking") info.cooktime = recipe.width;
  info.type = recipe.type;
  // A replacement may name the shown item or the ingredient as it is written, such as
  // "group:water". Each thing given back is noted once.
  for (const auto& [used, back] : recipe.replacements)
    if ((used == stack.name() || used == ingredient) && !std::count(info.replace.begin(), info.replace.end(), back)) {
      info.replace.push_back(back);
      marks += "\nR";
    }
  // "\nG\nR" has four characters; without the first line break it becomes "G\nR" and starts at the
  // top.
  if (marks.size() == 4) marks.erase(0, 1);  // two lines fill the button

  const int count = stack.count() * crafts;
  if (!cell.large) add_slot(b.form, cell.x, cell.y, cell.size, cell.size);
  // The button has no item of its own here. The animation and the marks are drawn after it to lie
  // on top, and the count needs a label.
  if (frames.count > 1) {
    b.form.item_image_button(cell.x, cell.y, cell.size, cell.size, "", name)
        .animated_image(cell.x, cell.y, cell.size, cell.size, "", frames.texture, frames.count, 1500)
        .label(cell.x + 0.45, cell.y + 0.18, marks);
    if (count > 1) b.form.label(cell.x + 0.8, cell.y + 0.9, std::to_string(count));
  } else {
    // For things that don't stack the item is shown once and the number written beside it: one
    // bucket a craft, three crafts, gives a label "3".
    const bool single = stack.stack_max(b.content()) == 1;
    ItemStack shown = stack;
    if (!shown.empty()) shown.set_count(single ? 1 : count);
    b.form.item_image_button(cell.x, cell.y, cell.size, cell.size, shown.to_string(), name, marks);
    if (single && count > 1) b.form.label(cell.x + 0.95, cell.y + 0.95, std::to_string(count));
  }
  if (!stack.empty()) tell(b, name, stack.name(), info);
}

// `x` is where the grid's rightmost cell begins. With 2.7 and a size of 1.1, the arrow stands at
// 4.0 and the result at 5.2.
void add_output(Builder& b, const Recipe& recipe, double x, double size, int crafts) {
  const auto type = b.screen.tabrix.craft_types.find(recipe.type);
  const bool typed = type != b.screen.tabrix.craft_types.end(), cooking = recipe.type == "cooking";
  const bool shapeless = !recipe.custom && recipe.width == 0 && recipe.type == "normal";
  if (typed || shapeless || cooking) {
    const double at = x + size + 0.42;
    if (cooking)
      b.form.animated_image(at, 0.9, 0.5, 0.5, "", png("furnace_anim"), 8, 180);
    else
      b.form.image(at, 0.9, 0.5, 0.5,
                   typed && !type->second.icon.empty() ? type->second.icon : png(shapeless ? "shapeless" : "blank"));
    add_area_tooltip(b.form, at, 0.9, 0.5, 0.5,
                     typed && !type->second.description.empty() ? type->second.description
                                                                : b.t(shapeless ? "Shapeless" : "Cooking"));
  }
  x += 0.2 + size;
  b.form.image(x, 1.46, 1, 1, png("arrow"));
  x += 1.2;
  // Burning makes no item: a fire takes the place of the result, and the rest is skipped.
  if (recipe.type == "fuel") {
    b.form.animated_image(x, 1.4, kButton, kButton, "", png("fire_anim"), 8, 180);
    return;
  }

  ItemStack stack(recipe.output);
  const std::string name = '_' + stack.name();
  const int count = stack.count() * crafts;
  const bool single = stack.stack_max(b.content()) == 1;
  TooltipInfo info = info_of(b, stack);
  info.repair = is_repairable(b.screen, stack.name());
  if (recipe.rarity > 0) info.rarity = recipe.rarity;
  info.tools = recipe.tools;
  if (!stack.empty()) stack.set_count(single ? 1 : count);
  add_slot(b.form, x, 1.4 - 0.11, 1.2 * kButton, 1.2 * kButton);
  b.form.item_image_button(x + 0.11, 1.4, kButton, kButton, stack.to_string(), name);
  if (single && count > 1) b.form.label(x + 1.05, 2.4, std::to_string(count));
  const ItemDef* const def = b.content().find(stack.name());
  // A tooltip is written only if there is more to tell than an ordinary description, or if that is
  // of no use by itself.
  const bool speaks = !def || is_weird(def->description) || info.burntime > 0 || info.repair || info.rarity ||
                      !info.tools.empty() || !info.meta_desc.empty();
  if (speaks) tell(b, name, stack.name(), info);
}

void add_grid(Builder& b, const Recipe& recipe, int crafts) {
  // Up to the last cell in use: "a", "", "b", "" counts 3. Blanks in between keep their place,
  // those at the end are dropped.
  int cells = 0;
  for (size_t i = 0; i < recipe.items.size(); ++i)
    if (!recipe.items[i].empty()) cells = int(i) + 1;
  // Clamped before the conversion, as a huge double doesn't fit an int, and at least 1 because it
  // divides below.
  int width = std::max(1, int(std::clamp(recipe.width, 0.0, 1e3)));
  if (recipe.type == "cooking") width = 1;
  // Shapeless recipes have no width of their own: one item takes one column, two to four take two,
  // five or more take three.
  if (recipe.width == 0 && !recipe.custom) width = cells > 1 && cells < 5 ? 2 : std::clamp(cells, 1, 3);
  const int rows = std::max(1, (cells + width - 1) / width);
  const bool large = width > 3 || rows > 3;

  double across = 3, down = 3, right = 0, lower = 0, size = kButton;
  // The more cells, the smaller: 4 × 4 gives 3/4 × 3/4 + 0.3 = 0.8625. A narrow or low grid gets
  // other proportions and is moved right or down: 2 columns and 5 rows give 4/2 × 1/5 + 0.3 = 0.7.
  if (large) {
    if (width < 3) {
      across = 2 * width;
      down = 1;
      right = 2;
    }
    if (rows < 3) {
      across = 1;
      down = 2 * rows;
      lower = 1.4;
    }
    size = across / width * down / rows + 0.3;
  }
  double rightmost = 0;
  for (int i = 0; i < cells; ++i) {
    const int column = i % width, row = i / width;
    // Small grids are counted from the right, so that their last column is at 2.7 beside the
    // arrow, whatever the width. One row lies at 1.4, two at 0.25 and 1.4, and a third is added at
    // 2.55.
    const Cell cell = large
                          ? Cell{0.3 + column * (size + 0.05) + right, 0.2 + row * (size + 0.05) + lower, size, true}
                          : Cell{3.9 + 1.2 * (column - width), 1.4 + 1.15 * (row + 1 - std::min(2, rows)), size, false};
    rightmost = std::max(rightmost, cell.x);
    if (!recipe.items[size_t(i)].empty()) {
      // Large cells have no slot behind them, so the button's border sets them apart. It is
      // switched off again at once for the buttons that follow.
      if (large) b.form.style_type("item_image_button", {{"border", "true"}});
      add_ingredient(b, recipe, recipe.items[size_t(i)], cell, crafts);
      if (large) b.form.style_type("item_image_button", {{"border", "false"}});
    } else if (!large) {
      add_slot(b.form, cell.x, cell.y, cell.size, cell.size);
    }
  }
  add_output(b, recipe, rightmost, size, crafts);
}

void add_missing(Builder& b, const Materials& materials) {
  std::string text = b.t("Missing materials for crafting") + ":";
  for (const auto& [ingredient, count] : materials.missing()) {
    // A group without a known name is shown as the recipe writes it; the others are translated.
    std::string name = is_group(ingredient) ? std::string(group_name(groups_of(ingredient)))
                                            : describe(b.screen, ingredient, b.language());
    if (is_group(ingredient)) name = name.empty() ? ingredient : b.t(name);
    text += '\n' + colorize("#ff0", std::to_string(count) + "×") + ' ' + name;
  }
  // On the very spot of the quick crafting button. add_panel draws one or the other, depending on
  // whether a craft is possible.
  b.form.image(7.35, 0.2, 0.45, 0.45, png("crafting") + "^[opacity:100");
  add_area_tooltip(b.form, 7.35, 0.2, 0.45, 0.45, text);
}

void add_quick_crafting(Builder& b, RecipePanel& panel, int most, const std::string& suffix) {
  const std::string toggle = "crafting_" + suffix, hovered = png("crafting_hover");
  b.form.style(toggle, {{"fgimg", panel.crafting ? hovered : png("crafting")}, {"fgimg_hovered", hovered}})
      .image_button(7.35, 0.2, 0.45, 0.45, "", toggle);
  add_tooltip(b.form, toggle, b.t("Quick Crafting"));
  if (!panel.crafting) return;
  // The box reaches to 6.8 + 3 = 9.8, beyond the panel, and would be cut off without noclip. The
  // last line of the chain takes that back for later elements.
  b.form.style_type("image,button,scrollbar", {{"noclip", "true"}})
      .image(6.8, 0.8, 3, 2, png("bg_content"))
      .style("quick_crafting", {{"font_size", "16"}, {"textcolor", "#ddd"}})
      .button(6.8, 0.9, 3, 0.4, "quick_crafting", b.t("Quick Crafting"))
      .scrollbaroptions({"min=1", "max=" + std::to_string(most), "smallstep=1"})
      .scrollbar(7.05, 1.4, 2.5, 0.35, "horizontal", "scrbar_" + suffix, panel.crafts)
      .image_button(7.05, 1.95, 2.5, 0.7, "", "craft_" + suffix, b.t("Craft (×@1)", panel.crafts))
      .style_type("image,button,scrollbar", {{"noclip", "false"}});
}

void add_panel(Builder& b, RecipePanel& panel, bool recipes) {
  // Returns before the container is opened, so there is none to close.
  if (panel.list.empty()) {
    b.form.button(0.1, kRecipes / 2 - 0.5, 7.8, 1, "no_rcp", b.t(recipes ? "No recipes" : "No usages"));
    return;
  }
  // Counted from 1, and the list may have become shorter since the number was set. Must come
  // before the index below, and after the check for an empty list.
  panel.number = std::clamp(panel.number, 1, int(panel.list.size()));
  const Recipe& recipe = panel.list[size_t(panel.number) - 1];
  // Goes into the field names, so that the buttons of recipes and usages can be told apart.
  const std::string suffix = recipes ? "rcp" : "usg", kind = recipes ? "recipe" : "usage";
  b.form.container(0, 0.075);
  // Stays 0 for cooking, fuel and other types, which thereby never offer quick crafting.
  int most = 0;
  if (recipe.type == "normal") {
    const Materials materials(b.content(), *b.player.inventory(), recipe);
    most = materials.most();
    if (most == 0) add_missing(b, materials);
  }
  // The inventory may have changed since the last form: with 10 crafts chosen and materials left
  // for 4, it becomes 4. When nothing can be crafted the choice closes, and the grid shows a
  // single craft.
  if (most == 0) panel.crafting = false;
  panel.crafts = std::clamp(panel.crafts, 1, std::max(1, most));
  if (most > 0) add_quick_crafting(b, panel, most, suffix);

  const auto type = b.screen.tabrix.craft_types.find(recipe.type);
  if (recipe.custom && type != b.screen.tabrix.craft_types.end())
    b.form.hypertext(4.8, 0.12, 3, 1, "custom_rcp",
                     "<global size=16 halign=right><i>" + b.t("Custom recipe") + "\n<style size=15>" +
                         escape_markup(type->second.description) + "</style></i>");
  const int count = int(panel.list.size());
  // Moved left by 0.75 when the two arrows need the room beside it.
  b.form.hypertext(
      count > 1 ? 3.95 : 4.7, 3.3, 3, 0.6, "rcp_num",
      "<global size=16 halign=right>" + b.t(recipes ? "Recipe @1 of @2" : "Usage @1 of @2", panel.number, count));
  if (count > 1)
    b.form.image_button(7.05, 3.3, 0.3, 0.3, "", "prev_" + kind).image_button(7.5, 3.3, 0.3, 0.3, "", "next_" + kind);
  add_grid(b, recipe, panel.crafts);
  b.form.container_end();
}

}  // namespace

void add_recipe_panels(Screen& screen, Player& player, PlayerData& data, Form& form) {
  Builder b{screen, player, data, form};
  double y = 0;
  const auto panel = [&](double height, auto&& fill) {
    form.background9(0.1, y, 7.9, height, png("bg_full"), false, "12").container(0, y);
    // Each box starts afresh with its tooltips, as the same button may tell something else among
    // the usages than among the recipes.
    b.told.clear();
    fill();
    form.container_end();
    // The boxes begin at 0, 1.5, 5.645 and 9.79, so the order of the calls below is the order on
    // the screen.
    y += height + kGap;
  };
  panel(kTitle, [&] { add_title(b); });
  panel(kRecipes, [&] { add_panel(b, data.recipes, true); });
  panel(kRecipes, [&] { add_panel(b, data.usages, false); });
  panel(kFavs, [&] { add_favs(b); });
}

}  // namespace tabrix
