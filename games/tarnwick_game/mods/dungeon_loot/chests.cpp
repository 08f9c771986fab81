/*
 * Fills a chest with loot: draws a few of the entries that fit its height and dungeon type, rolls
 * chance and amount for each, and scatters the stacks over the slots.
 */
#include "dungeon_loot/parts.h"

namespace dungeon_loot {
namespace {

using engine::ItemStack;

/// What one drawn entry yields.
std::vector<ItemStack> stacks_of(engine::Server& server, const Loot& loot, engine::Random& random) {
  // The roll includes both ends, so a chance of 0.4 passes for 0 to 400.
  if (double(random(0, 1000)) / 1000 > loot.chance) return {};
  const int amount = loot.count ? int(random(loot.count->min, loot.count->max)) : 1;
  const engine::ItemDef* const def = server.content.find(loot.name);
  if (!def) {
    server.log.warning("Registered loot item " + loot.name + " does not exist");
    return {};
  }
  if (!def->tool_capabilities && def->stack_max > 1) return {ItemStack(loot.name, amount)};
  // Tools and unstackable items take a slot each. The max keeps a negative amount from turning
  // into a huge size.
  std::vector<ItemStack> stacks(size_t(std::max(amount, 0)), ItemStack(loot.name, 1));
  // Wear lies between 13107 and 49151, or 20 to 75 percent.
  if (def->tool_capabilities)
    for (ItemStack& tool : stacks) tool.set_wear(server.content, int(random(65535 * 20 / 100, 65535 * 75 / 100)));
  return stacks;
}

}  // namespace

// The generator is taken by value, so draws here leave the caller's sequence untouched.
void fill_chest(engine::Server& server, const DungeonLoot& loot, engine::Pos chest, engine::Random random,
                std::string_view dungeon_type) {
  std::vector<Loot> entries = loot._internal_get_loot(chest.y, dungeon_type);
  const int draws = std::min(int(entries.size()), DungeonLoot::STACKS_PER_CHEST_MAX);
  std::vector<ItemStack> stacks;
  for (const Loot& entry : random_sample(random, std::move(entries), draws))
    for (ItemStack& stack : stacks_of(server, entry, random)) stacks.push_back(std::move(stack));

  engine::Inventory& inventory = server.world.meta(chest).inventory();
  for (ItemStack& stack : stacks) {
    const int slot = int(random(1, inventory.size("main")));
    if (inventory.get_stack("main", slot).empty())
      inventory.set_stack("main", slot, std::move(stack));
    else
      inventory.add("main", std::move(stack));
  }
}

}  // namespace dungeon_loot
