/*
 * Builds an index of how things are made and what they are used for, from the server's crafts,
 * drops and fuels and from recipes added by hand. Things, recipes and ingredients refer to one
 * another by their numbers in things_, entries_ and ingredients_. write() first sorts the things
 * and so fixes their numbers, then collects recipes through put(), and at the end walks them to
 * tell each ingredient's things about their uses. Recipes that come before write() wait in early_.
 * The questions at the end of the code copy recipes out of these lists or, for fuel, point into
 * them.
 */
#include "tabrix/guide.h"

#include "engine/items/craft_grid.h"

namespace tabrix {
namespace {

using namespace engine;

// Cuts off the count and whatever else follows the name: "mod:pine 4" gives "mod:pine". Without a
// space npos takes the whole string.
std::string_view item_name(std::string_view item_string) { return item_string.substr(0, item_string.find(' ')); }

/// The item string with the name that the item has now.
std::string present(const Content& content, std::string item_string) {
  const std::string_view name = item_name(item_string), now = content.resolve(name);
  // Only the name is exchanged, so a count behind it stays: "old:pine 4" becomes "mod:pine 4".
  if (now != name) item_string.replace(0, name.size(), std::string(now));
  return item_string;
}

// Takes the engine's recipe apart by moving, and brings older names up to date. Groups are left
// alone, as they aren't item names.
Recipe read(const Content& content, engine::Recipe&& from) {
  Recipe recipe{.type = from.method == CraftMethod::cooking ? "cooking" : "normal",
                .width = from.width,
                .items = std::move(from.items),
                .output = present(content, std::move(from.output)),
                .replacements = std::move(from.replacements)};
  for (std::string& item : recipe.items)
    if (!item.empty() && !is_group(item)) item = present(content, std::move(item));
  for (auto& [used, back] : recipe.replacements) {
    if (!is_group(used)) used = present(content, std::move(used));
    back = present(content, std::move(back));
  }
  return recipe;
}

}  // namespace

std::vector<std::string> groups_of(std::string_view ingredient) {
  // Skips the six letters of "group:", so "group:wood,tree" gives wood and tree. A shorter text
  // gives an empty rest instead of a start beyond its end.
  return split(ingredient.substr(std::min<size_t>(6, ingredient.size())), ',', false);
}
bool is_shown(const ItemDef* item) {
  // Only a rating of exactly 1 hides an item. A null item counts as not shown, so callers may pass
  // the result of a search directly.
  return item && !item->description.empty() && item->groups["not_in_creative_inventory"] != 1;
}

int Guide::find(std::string_view name) const {
  const int* const place = places_.find(name);
  return place ? *place : -1;
}
int Guide::find_ingredient(std::string_view text) const {
  const int* const place = ingredient_places_.find(text);
  return place ? *place : -1;
}

int Guide::thing_for(std::string_view name) {
  if (const int* const place = places_.find(name)) return *place;
  const ItemDef* const def = content_->find(name);
  // The thing keeps a view and no copy, so the name must live elsewhere: in the item's definition
  // if it has this very name, otherwise in texts_.
  const std::string_view kept = def && def->name == name ? std::string_view(def->name) : texts_.emplace_back(name);
  // Added behind the sorted part without raising listed_, so the loops over listed things pass it
  // by. known_ grows along with it to keep the numbers equal.
  things_.push_back({.name = kept, .def = def});
  known_.push_back(false);
  places_.add(kept, int(things_.size()) - 1);
  return int(things_.size()) - 1;
}

int Guide::ingredient_for(const std::string& text) {
  if (const int* const place = ingredient_places_.find(text)) return *place;
  const int number = int(ingredients_.size());
  Ingredient& ingredient = ingredients_.emplace_back(Ingredient{.text = text});
  ingredient_places_.add(ingredient.text, number);
  if (is_group(text)) {
    ingredient.groups = groups_of(text);
    group_ingredients_.push_back(number);
    // The first group gives the candidates, and serves() then checks the whole text. by_group_
    // holds only shown things and must be complete before the first recipe is put in.
    const auto first = ingredient.groups.empty() ? by_group_.end() : by_group_.find(ingredient.groups[0]);
    if (first != by_group_.end())
      for (const int thing : first->second)
        if (serves(*content_, *things_[size_t(thing)].def, text)) ingredient.things.push_back(thing);
  } else if (const int thing = find(text); thing >= 0 && things_[size_t(thing)].shown) {
    ingredient.things.push_back(thing);
  }
  return number;
}

int Guide::put(Recipe recipe) {
  Entry entry{.recipe = std::move(recipe)};
  for (const std::string& item : entry.recipe.items) {
    if (item.empty()) continue;
    const int ingredient = ingredient_for(item);
    // An ingredient is noted once, however many cells it fills: nine cells of the same planks make
    // one need.
    if (!std::count(entry.needs.begin(), entry.needs.end(), ingredient)) entry.needs.push_back(ingredient);
  }
  entries_.push_back(std::move(entry));
  return int(entries_.size()) - 1;
}

void Guide::add(Recipe recipe) {
  // Names can't be brought up to date without the content, which write() sets.
  if (!content_) return early_.push_back(std::move(recipe));
  recipe.output = present(*content_, std::move(recipe.output));
  for (std::string& item : recipe.items)
    if (!item.empty() && !is_group(item)) item = present(*content_, std::move(item));
  const int thing = thing_for(item_name(recipe.output));
  things_[size_t(thing)].recipes.push_back(put(std::move(recipe)));
  known_[size_t(thing)] = true;
}

void Guide::write(const Server& server) {
  content_ = &server.content;
  // The things point into the server's content, which therefore has to outlive the guide.
  for (const ItemDef& item : content_->items())
    if (is_shown(&item)) things_.push_back({.name = item.name, .def = &item, .shown = true});
  // Hidden things are listed, too, when they are crafted under an older name.
  for (const auto& [old, now] : content_->aliases()) {
    const ItemDef* const item = content_->find(old);
    if (!item || item->name.empty() || is_shown(item)) continue;
    const auto crafts = server.crafting.recipes_for(item->name);
    const bool by_old_name = std::any_of(crafts.begin(), crafts.end(),
                                         [&, &old = old](auto& recipe) { return item_name(recipe.output) == old; });
    // Several older names may lead to the same item, which is listed once all the same.
    if (by_old_name && std::none_of(things_.begin(), things_.end(), [&](auto& thing) { return thing.def == item; }))
      things_.push_back({.name = item->name, .def = item});
  }
  // Sorting moves the things, so it has to come before the first number is handed out in places_
  // and by_group_.
  std::sort(things_.begin(), things_.end(), [](const Thing& a, const Thing& b) { return a.name < b.name; });
  listed_ = int(things_.size());
  known_.resize(things_.size());
  for (int i = 0; i < listed_; ++i) {
    places_.add(things_[size_t(i)].name, i);
    if (!things_[size_t(i)].shown) continue;
    for (const auto& [group, rating] : things_[size_t(i)].def->groups)
      if (rating != 0) by_group_[group].push_back(i);
  }

  // This order is also the order in a thing's list: crafts first, then what was added by hand,
  // then drops.
  add_crafts(server);
  for (Recipe& recipe : std::exchange(early_, {})) add(std::move(recipe));
  for (int i = 0; i < listed_; ++i)
    if (things_[size_t(i)].shown) add_drops(i);
  add_fuels(server);

  // Uses come last, when the recipes are complete. Those of hidden things aren't told, so a shown
  // ingredient doesn't lead to them.
  for (int i = 0; i < listed_; ++i) {
    if (!things_[size_t(i)].shown) continue;
    for (const int recipe : things_[size_t(i)].recipes) tell_uses(recipe);
  }
  for (size_t i = 0; i < things_.size(); ++i)
    known_[i] = !things_[i].recipes.empty() || !things_[i].uses.empty() || things_[i].fuel >= 0;
}

void Guide::add_crafts(const Server& server) {
  for (int i = 0; i < listed_; ++i) {
    std::vector<engine::Recipe> crafts = server.crafting.recipes_for(things_[size_t(i)].name);
    // Newest first, but what gives something back is told in the order in which it was thought of.
    if (std::any_of(crafts.begin(), crafts.end(), [](auto& craft) { return !craft.replacements.empty(); }))
      std::reverse(crafts.begin(), crafts.end());
    // This reference lasts through the loop because put() adds entries and ingredients but no
    // things.
    std::vector<int>& recipes = things_[size_t(i)].recipes;
    for (engine::Recipe& craft : crafts) {
      Recipe recipe = read(*content_, std::move(craft));
      const bool known = std::any_of(recipes.begin(), recipes.end(),
                                     [&](int other) { return entries_[size_t(other)].recipe == recipe; });
      if (!known) recipes.push_back(put(std::move(recipe)));  // once, also when an older name has it, too
    }
  }
}

void Guide::add_drops(int thing) {
  // Refers to the content and not to things_, so it stays good while add() puts new things there.
  const ItemDef& node = *things_[size_t(thing)].def;
  const auto record = [&](const char* type, std::string output, const DropEntry* entry) {
    Recipe recipe{.type = type, .width = 1, .items = {node.name}, .output = std::move(output), .custom = true};
    if (entry && entry->rarity > 1) recipe.rarity = entry->rarity;
    if (entry) recipe.tools = entry->tools;
    add(std::move(recipe));
  };
  if (const auto* const text = std::get_if<std::string>(&node.drop)) {
    const ItemStack drop(*text);
    // A node that drops itself tells the player nothing new, also when the drop has an older name
    // for it.
    if (!drop.empty() && content_->resolve(drop.name()) != node.name) record("digging", *text, nullptr);
  }
  const auto* const list = std::get_if<DropList>(&node.drop);
  if (!list) return;
  // Counts the entries without chance, for these use up max_items in their order. With a limit of
  // 1 and two sure entries followed by one of rarity 5, the first and the third are recorded. A
  // limit of 0 or less means none.
  int sure = 0;
  for (const DropEntry& entry : list->items) {
    const bool by_chance = entry.rarity > 1;
    if (by_chance || list->max_items <= 0 || sure < list->max_items)
      for (const std::string& item : entry.items) {
        const ItemStack drop(item);
        const std::string name(content_->resolve(drop.name()));
        // The node itself is worth recording only when more than one of it drops.
        if (!drop.empty() && (name != node.name || drop.count() > 1))
          record(by_chance ? "digging_chance" : "digging", name + ' ' + std::to_string(drop.count()), &entry);
      }
    if (!by_chance) ++sure;
  }
}

void Guide::add_fuels(const Server& server) {
  for (int i = 0; i < listed_; ++i) {
    if (!things_[size_t(i)].shown) continue;
    const std::string& name = things_[size_t(i)].def->name;
    const CraftResult burnt =
        server.crafting.get_craft_result({.method = CraftMethod::fuel, .width = 1, .items = {ItemStack(name, 1)}});
    // A burning time of 0 or less means that the item is no fuel; its fuel number then stays as it
    // was.
    if (burnt.time <= 0) continue;
    Recipe fuel{.type = "fuel", .items = {name}, .burntime = burnt.time};
    for (const ItemStack& left : burnt.remaining)
      if (!left.empty()) fuel.replacements.emplace_back(name, left.to_string());
    // Kept apart from the thing's recipes, since burning makes nothing. tell_uses() doesn't see
    // it, and usages() adds it by itself.
    things_[size_t(i)].fuel = put(std::move(fuel));
  }
}

void Guide::tell_uses(int recipe) {
  for (const int need : entries_[size_t(recipe)].needs) {
    const Ingredient& ingredient = ingredients_[size_t(need)];
    for (const int thing : ingredient.things) {
      Thing& item = things_[size_t(thing)];
      // A thing may serve two ingredients of one recipe, say group:wood and its own name. told
      // remembers the last recipe, so the use is noted once, with the first ingredient that fits.
      // This works because recipes are told one after the other.
      if (std::exchange(item.told, recipe) != recipe)
        item.uses.push_back({recipe, ingredient.groups.empty() ? -1 : need});
    }
  }
}

std::vector<Recipe> Guide::recipes(int thing) const {
  std::vector<Recipe> recipes;
  if (thing >= 0)
    for (const int recipe : things_[size_t(thing)].recipes) recipes.push_back(entries_[size_t(recipe)].recipe);
  return recipes;
}

std::vector<Recipe> Guide::usages(int thing) const {
  std::vector<Recipe> usages;
  if (thing < 0) return usages;
  const Thing& item = things_[size_t(thing)];
  // Backwards, so the uses told last come first.
  for (auto use = item.uses.rbegin(); use != item.uses.rend(); ++use) {
    // A copy, because the cells are changed for this one thing: asked for mod:pine, a cell of
    // group:wood shows mod:pine. Cells with other groups stay as they are.
    Recipe& recipe = usages.emplace_back(entries_[size_t(use->recipe)].recipe);
    if (use->ingredient >= 0)
      std::replace(recipe.items.begin(), recipe.items.end(), ingredients_[size_t(use->ingredient)].text,
                   std::string(item.name));
  }
  if (item.fuel >= 0) usages.push_back(entries_[size_t(item.fuel)].recipe);
  return usages;
}

const Recipe* Guide::fuel(std::string_view item) const {
  const int thing = find(item);
  if (thing < 0 || things_[size_t(thing)].fuel < 0) return nullptr;
  // Points into entries_, so don't hold on to it while recipes are being added.
  return &entries_[size_t(things_[size_t(thing)].fuel)].recipe;
}

}  // namespace tabrix
