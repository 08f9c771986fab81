#pragma once
#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/random.h"
#include "engine/items/inventory.h"

namespace engine {

enum class CraftMethod { normal, cooking, fuel };

struct CraftInput {
  CraftMethod method = CraftMethod::normal;
  int width = 3;
  std::vector<ItemStack> items;
};
struct CraftResult {
  ItemStack item;   // empty when nothing matches
  double time = 0;  // cooking or burning
  std::vector<ItemStack> replacements;
  std::vector<ItemStack> remaining;  // the input after one craft
  std::vector<ItemStack> more;       // further stacks of an output above its stack maximum
};
struct Recipe {
  CraftMethod method = CraftMethod::normal;
  double width = 0;                // 0 shapeless; cooking: its time
  std::vector<std::string> items;  // by cell
  std::string output;
  std::vector<std::pair<std::string, std::string>> replacements;
};

/// All recipes, found by their items.
class Crafting {
 public:
  explicit Crafting(const Content& content);
  ~Crafting();
  void register_craft(CraftDef def);
  /// By output, or by type and recipe (when `output` is empty). False when none was there.
  bool remove_craft(const CraftDef& which);

  /// Works while packages load, too.
  CraftResult get_craft_result(const CraftInput& input) const;
  /// Newest first.
  std::vector<Recipe> recipes_for(std::string_view output) const;
  std::optional<Recipe> get_craft_recipe(std::string_view output) const;
  /// `additional_wear` of the repair that two worn tools get; none when they can't be joined.
  std::optional<double> tool_repair() const;

 private:
  struct Craft;
  struct Grid;
  struct Index;
  const Craft* match(CraftMethod method, const Grid& grid) const;
  const Index& index() const;

  const Content& content_;
  std::vector<std::unique_ptr<Craft>> crafts_;
  std::array<std::vector<const Craft*>, 3> by_method_;  // packages ask while they load, before there is an index
  uint32_t registered_ = 0;
  mutable std::unique_ptr<Index> index_;  // made when first asked, anew when names or recipes have changed
};

}  // namespace engine
