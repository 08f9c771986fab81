#pragma once
#include <deque>

#include "engine/content/name_map.h"
#include "tabrix/tabrix.h"

namespace tabrix {

std::vector<std::string> groups_of(std::string_view ingredient);
/// Registered, with a description, and not hidden from the creative inventory.
bool is_shown(const engine::ItemDef* item);

/// Every thing there is, how it is made and what it is good for. Written in the first step, when definitions are
/// constant; what packages register later is added to its output's recipes alone.
class Guide {
 public:
  struct Thing {
    std::string_view name{};
    const engine::ItemDef* def = nullptr;  // none where only a recipe knows the name
    bool shown = false;
    std::vector<int> recipes{};
    struct Use {
      int recipe, ingredient;  // which the thing stands for; -1 when the recipe names it
    };
    std::vector<Use> uses{};  // the newest last
    int fuel = -1;            // a recipe
    int told = -1;            // the last recipe that it was given as a use
  };
  /// A name, or groups that a thing must be in.
  struct Ingredient {
    std::string text{};
    std::vector<std::string> groups{};
    std::vector<int> things{};  // those shown that will do, by name
  };
  struct Entry {
    Recipe recipe{};
    std::vector<int> needs{};  // ingredients, each once
  };

  void write(const engine::Server& server);
  /// From a package, at any time.
  void add(Recipe recipe);

  /// The things on the item list are the first `listed()`, by name.
  int listed() const { return listed_; }
  const std::vector<Thing>& things() const { return things_; }
  const std::vector<Entry>& entries() const { return entries_; }
  const std::deque<Ingredient>& ingredients() const { return ingredients_; }
  const std::vector<int>& group_ingredients() const { return group_ingredients_; }
  int find(std::string_view name) const;             // a thing, or -1
  int find_ingredient(std::string_view text) const;  // or -1
  std::vector<Recipe> recipes(int thing) const;
  std::vector<Recipe> usages(int thing) const;
  const Recipe* fuel(std::string_view item) const;
  /// Whether anything is told of it.
  bool known(int thing) const { return known_[size_t(thing)]; }

 private:
  int thing_for(std::string_view name);
  int ingredient_for(const std::string& text);
  int put(Recipe recipe);
  void add_crafts(const engine::Server& server);
  void add_drops(int thing);
  void add_fuels(const engine::Server& server);
  void tell_uses(int recipe);

  const engine::Content* content_ = nullptr;
  std::vector<Recipe> early_;  // registered before the guide was written
  int listed_ = 0;
  std::vector<Thing> things_;
  std::vector<char> known_;
  std::vector<Entry> entries_;
  std::deque<Ingredient> ingredients_;
  std::vector<int> group_ingredients_;
  std::deque<std::string> texts_;
  engine::NameMap<int> places_, ingredient_places_;
  std::unordered_map<std::string_view, std::vector<int>> by_group_;
};

}  // namespace tabrix
