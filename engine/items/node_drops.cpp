/*
 * Gives the stacks that a node leaves for a tool: itself when no drop is set, a single item, or a
 * list tried entry by entry, without empty stacks or those that have no definition.
 */
#include "engine/items/crafting.h"

namespace engine {

std::vector<ItemStack> node_drops(const Content& content, Random& random, const ItemDef& node, std::string_view tool) {
  std::vector<ItemStack> drops;
  const auto add = [&](ItemStack stack) {
    if (stack.empty() || !stack.definition(content)) return;
    stack.set_name(content.resolve(stack.name()));
    drops.push_back(std::move(stack));
  };
  if (std::holds_alternative<std::monostate>(node.drop)) add(ItemStack(node.name, 1));
  if (const auto* const text = std::get_if<std::string>(&node.drop)) add(*text);
  if (const auto* const list = std::get_if<DropList>(&node.drop)) {
    int succeeded = 0;
    for (const DropEntry& entry : list->items) {
      if (!entry.tools.empty() && !content.matches(tool, entry.tools)) continue;
      if (!random.chance(entry.rarity)) continue;
      for (const std::string& item : entry.items) add(item);
      // An entry counts even if add() turned its items away. The count is already 1 at the first
      // test, so a max_items of 0 sets no limit.
      if (++succeeded == list->max_items) break;
    }
  }
  return drops;
}

}  // namespace engine
