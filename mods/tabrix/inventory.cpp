// What players carry: how much, and in which order.
#include "inventory_pages/inventory_pages.h"
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

/// Like things in as few stacks as they fit in, then what is one of a kind.
std::vector<ItemStack> merged(const Content& content, std::vector<ItemStack> stacks) {
  // The map is ordered by name, so the merged stacks come out alphabetically by item name,
  // whatever slots they came from.
  std::map<std::string, int> sums;
  std::vector<ItemStack> whole, result;
  for (ItemStack& stack : stacks) {
    // Metadata or wear would be lost by adding up counts, and a full stack gains nothing from
    // merging, so these pass through untouched.
    if (!stack.meta().empty() || stack.wear() > 0 || stack.count() >= stack.stack_max(content))
      whole.push_back(std::move(stack));
    else
      sums[stack.name()] += stack.count();
  }
  // Cuts a sum into full stacks and a rest: 250 of an item that stacks to 99 become 99, 99 and 52.
  // The lower bound of 1 for the stack size keeps the inner loop moving towards its end.
  for (auto& [name, sum] : sums)
    for (const int most = std::max(1, ItemStack(name, 1).stack_max(content)); sum > 0; sum -= most)
      result.emplace_back(name, std::min(sum, most));
  std::move(whole.begin(), whole.end(), std::back_inserter(result));
  return result;
}

// Computes the key once per stack and sorts pairs of key and index, then moves the stacks into
// place. The key type is taken from an unevaluated expression, so an empty list is fine.
template <class Key>
std::vector<ItemStack> sorted_by(std::vector<ItemStack> stacks, bool reverse, const Key& key) {
  std::vector<std::pair<decltype(key(stacks[0])), size_t>> order;
  for (size_t i = 0; i < stacks.size(); ++i) order.emplace_back(key(stacks[i]), i);
  // Reversing swaps the comparison instead of turning the result around, so stacks with equal keys
  // keep their order in both directions.
  std::stable_sort(order.begin(), order.end(),
                   [&](auto& a, auto& b) { return reverse ? b.first < a.first : a.first < b.first; });
  std::vector<ItemStack> sorted;
  for (const auto& [k, i] : order) sorted.push_back(std::move(stacks[i]));
  return sorted;
}

}  // namespace

// Also the number of columns in the main inventory, which has four rows: 32 slots in the legacy
// layout, 36 otherwise.
int hotbar_length(const PlayerData& data) { return data.legacy_inventory ? 8 : 9; }

void update_inventory_size(Screen& screen, Player& player, const PlayerData& data) {
  player.hotbar_length = hotbar_length(data);
  inventory_pages::resize_main(screen.server, player, 4 * hotbar_length(data));
  // The base game has its own idea of the hotbar for those who join.
  screen.server.after(0, [&screen, name = player.name()] {
    // The player may have left before this runs, so both player and data are looked up again by
    // name instead of being captured.
    Player* const player = screen.server.get_player_by_name(name);
    const PlayerData* const data = screen.data(name);
    if (!player || !data) return;
    player->hotbar_image = !data->legacy_inventory                 ? "tabrix_hotbar.png"
                           : screen.server.packages.has("default") ? "gui_hotbar.png"
                                                                   : "";
  });
}

void add_sorting_methods(Screen& screen) {
  screen.tabrix.add_sorting_method(
      "alphabetical", {.description = screen.t("Sort items by name (A-Z)"),
                       .func = [&screen](std::vector<ItemStack> stacks, Player& player, PlayerData& data) {
                         // The key is the short description in the player's own language, so the
                         // same items can be ordered differently for two players.
                         return sorted_by(std::move(stacks), data.reverse_sorting, [&](const ItemStack& stack) {
                           return screen.translated(player, stack.short_description(screen.server.content));
                         });
                       }});
  screen.tabrix.add_sorting_method("numerical", {.description = screen.t("Sort items by number of items per stack"),
                                                 .func = [](std::vector<ItemStack> stacks, Player&, PlayerData& data) {
                                                   // Small stacks come first, unless reverse sorting is
                                                   // on.
                                                   return sorted_by(
                                                       std::move(stacks), data.reverse_sorting,
                                                       [](const ItemStack& stack) { return stack.count(); });
                                                 }});
}

// Works on a copy of the main list and writes it back at the end, so an early return leaves the
// inventory as it was.
void sort_inventory(Screen& screen, Player& player, PlayerData& data) {
  const auto& methods = screen.tabrix.sorting_methods;
  // The chosen method is counted from 1, as in the dropdown of the settings.
  if (data.sort < 1 || data.sort > int(methods.size())) return;
  const std::vector<ItemStack>& main = player.inventory()->get_list("main");
  // The slots before this index are left alone. The minimum keeps it within a list shorter than
  // the hotbar.
  const size_t first = data.ignore_hotbar ? std::min(size_t(hotbar_length(data)), main.size()) : 0;
  std::vector<ItemStack> stacks;
  std::copy_if(main.begin() + long(first), main.end(), std::back_inserter(stacks),
               [](const ItemStack& stack) { return !stack.empty(); });
  // Without compression, plain stacks go ahead of those with metadata or wear. As the partition is
  // stable, a stable sorting method keeps that order among equal keys.
  if (data.inv_compress)
    stacks = merged(screen.server.content, std::move(stacks));
  else
    std::stable_partition(stacks.begin(), stacks.end(),
                          [](const ItemStack& stack) { return stack.meta().empty() && stack.wear() == 0; });
  auto sorted = methods[size_t(data.sort) - 1].func(std::move(stacks), player, data);
  // A method may return nothing or more stacks than there are slots. Writing that back could lose
  // items, so the sorting is given up.
  if (!sorted || sorted->size() > main.size() - first) return;
  // The untouched hotbar goes back in front, and the resize fills the end with empty stacks in
  // place of those dropped above.
  sorted->insert(sorted->begin(), main.begin(), main.begin() + long(first));
  sorted->resize(main.size());
  if (*sorted != main) player.inventory()->set_list("main", std::move(*sorted));
}

void throw_ahead(Screen& screen, Player& player, const ItemStack& stack) {
  const Vec3 eyes = player.aim_pos(), ahead = eyes + player.look_dir();
  // If the node ahead is walkable, the item would appear inside it, so it starts at the eyes
  // instead.
  const bool wall = screen.server.world.traits(round_pos(ahead)).walkable;
  screen.server.objects.add_item(wall ? eyes : ahead, stack, &player);
}

// A stack is not split: it goes into the inventory if there is room for it, and is thrown as a
// whole otherwise.
void give(Screen& screen, Player& player, const ItemStack& stack) {
  if (player.inventory()->has_room("main", stack))
    player.inventory()->add("main", stack);
  else
    throw_ahead(screen, player, stack);
}

bool may_act(const Player& player) { return !player.dead && player.privileges.contains("interact"); }

}  // namespace tabrix
