// Quick crafting: as many at a press as "main" holds the things for.
#include "engine/items/craft_grid.h"
#include "tabrix/parts.h"

namespace tabrix {

using namespace engine;

namespace {

// An item that content can't find serves no ingredient, so def is tested before serves() gets it
// by reference.
bool will_do(const Content& content, const std::string& item, const std::string& wanted) {
  const ItemDef* const def = content.find(item);
  return def && serves(content, *def, wanted);
}

}  // namespace

Materials::Materials(const Content& content, const Inventory& inventory, const Recipe& recipe) {
  // Stacks with metadata are left out. quick_craft() passes over the same ones when it takes
  // things away, and the two tests must stay alike, or share() would count on things that no slot
  // gives up.
  std::map<std::string, int> stock;
  for (const ItemStack& stack : inventory.get_list("main"))
    if (!stack.empty() && stack.meta().empty()) stock[stack.name()] += stack.count();
  stock_.assign(stock.begin(), stock.end());

  std::map<std::string, int> cells;
  for (const std::string& item : recipe.items)
    if (!item.empty()) ++cells[item];
  for (const bool group : {false, true})  // who is content with anything takes what the others leave
    for (const auto& [text, count] : cells) {
      if (is_group(text) != group) continue;
      // A need's number is also its row in Sharing::taken, and a number in stock_ is the column,
      // so neither list may change its order afterwards.
      Need& need = needs_.emplace_back(Need{.text = text, .count = count});
      for (size_t i = 0; i < stock_.size(); ++i)
        if (will_do(content, stock_[i].first, text)) need.served_by.push_back(i);
    }
}

/// Takes up to `count` for a need, if need be by making another one turn to something else. Answers how many it got.
int Materials::claim(Sharing& sharing, size_t need, int count, std::vector<char>& asked) const {
  auto& taken = sharing.taken;
  // First what lies free. The answer may be smaller than count; divide() then asks again for the
  // rest.
  for (const size_t item : needs_[need].served_by)
    if (const int got = std::min(count, sharing.left[item]); got > 0 && !asked[item]) {
      sharing.left[item] -= got;
      taken[need][item] += got;
      return got;
    }
  // Nothing is free, so a need that holds a fitting item is asked to take another. Say there is
  // one oak and one pine, and group:any, which both serve, took the oak. When group:oak asks,
  // group:any gets the pine and the oak changes hands.
  for (const size_t item : needs_[need].served_by) {
    // An item is followed once in a search. Without the mark, two needs that share items could
    // send the question back and forth for ever.
    if (std::exchange(asked[item], true)) continue;
    for (size_t other = 0; other < needs_.size(); ++other) {
      if (other == need || taken[other][item] == 0) continue;
      const int got = claim(sharing, other, std::min(count, taken[other][item]), asked);
      if (got == 0) continue;
      // The inner call has already credited the other need with its substitute, so its total stays
      // as it was and left needs no change here.
      taken[other][item] -= got;
      taken[need][item] += got;
      return got;
    }
  }
  return 0;
}

bool Materials::divide(int crafts, Sharing& sharing) const {
  sharing.left.clear();
  // Both tables are filled as far as the stock goes even if the answer is false: missing() reads
  // the partial sharing.
  for (const auto& [item, count] : stock_) sharing.left.push_back(count);
  sharing.taken.assign(needs_.size(), std::vector<int>(stock_.size()));
  bool enough = true;
  for (size_t need = 0; need < needs_.size(); ++need)
    for (int wanted = needs_[need].count * crafts; wanted > 0;) {
      // New marks for each search, as old ones would hide items that can still give something.
      std::vector<char> asked(stock_.size());
      const int got = claim(sharing, need, wanted, asked);
      wanted -= got;
      if (got > 0) continue;
      enough = false;
      break;
    }
  return enough;
}

int Materials::most() const {
  // Without ingredients nothing would limit the search below but its cap.
  if (needs_.empty()) return 0;
  // Through the whole search, enough is a number that can be divided and too_many one that is
  // ruled out.
  int enough = 0, too_many = 1 << 20;
  for (const Need& need : needs_) {
    int all = 0;
    for (const size_t item : need.served_by) all += stock_[item].second;
    // Each need by itself sets a bound: 7 things for 2 cells allow 3 crafts, so 4 is ruled out.
    // This also keeps count * crafts in divide() within the stock.
    too_many = std::min(too_many, all / need.count + 1);
  }
  Sharing sharing;
  // The upper bound goes first, as it is the answer unless needs compete. With 10 pine for one
  // pine cell and one group:wood cell, 10 fails, 5 works, 7 and 6 fail, and 5 is left.
  for (int tried = too_many - 1; enough < too_many - 1; tried = (enough + too_many) / 2)
    (divide(tried, sharing) ? enough : too_many) = tried;
  return enough;
}

std::vector<std::pair<std::string, int>> Materials::missing() const {
  Sharing sharing;
  divide(1, sharing);
  std::vector<std::pair<std::string, int>> missing;
  for (size_t i = 0; i < needs_.size(); ++i) {
    int lacks = needs_[i].count;
    for (const int got : sharing.taken[i]) lacks -= got;
    if (lacks > 0) missing.emplace_back(needs_[i].text, lacks);
  }
  return missing;
}

std::optional<std::map<std::string, int>> Materials::share(int crafts) const {
  Sharing sharing;
  if (crafts < 1 || !divide(crafts, sharing)) return {};
  std::map<std::string, int> used;
  for (size_t i = 0; i < stock_.size(); ++i)
    if (const int count = stock_[i].second - sharing.left[i]) used[stock_[i].first] = count;
  return used;
}

void quick_craft(Screen& screen, Player& player, const RecipePanel& panel) {
  if (panel.number < 1 || panel.number > int(panel.list.size()) || !may_act(player)) return;
  const Recipe recipe = panel.list[size_t(panel.number) - 1];
  // The panels' lists also hold cooking, digging and fuel entries, which can't be made by hand.
  if (recipe.type != "normal") return;
  const Content& content = screen.server.content;
  Inventory& inventory = *player.inventory();
  const Materials materials(content, inventory, recipe);
  // The number chosen may be higher than what the stock allows now. If nothing can be made,
  // share() answers with nothing and the inventory stays untouched.
  const int crafts = std::min(panel.crafts, materials.most());
  auto used = materials.share(crafts);
  if (!used) return;

  // A copy to count down, since the replacements below still need to know what was used.
  auto to_take = *used;
  for (int slot = 1; slot <= inventory.size("main"); ++slot) {
    ItemStack stack = inventory.get_stack("main", slot);
    const auto wanted = stack.empty() || !stack.meta().empty() ? to_take.end() : to_take.find(stack.name());
    if (wanted == to_take.end() || wanted->second == 0) continue;
    wanted->second -= stack.take(wanted->second).count();
    inventory.set_stack("main", slot, std::move(stack));
  }

  const auto give_stacks = [&](const std::string& item, int count) {
    // At least 1, or the loop would never end. At 99 to a stack, 150 things go out as 99 and 51.
    const int most = std::max(1, ItemStack(item, 1).stack_max(content));
    for (; count > 0; count -= most) give(screen, player, ItemStack(item, std::min(count, most)));
  };
  // Each pair gives something back for one thing a craft.
  for (const auto& [old, back] : recipe.replacements) {
    int left = crafts;
    for (auto& [item, count] : *used)
      if (will_do(content, item, old)) {
        // What is replaced comes off the count, so that a later pair can't replace the same thing
        // again. Whatever is still left at the end found nothing to replace and gives nothing
        // back.
        const int replaced = std::min(left, count);
        count -= replaced;
        left -= replaced;
      }
    const ItemStack stack(back);
    give_stacks(stack.name(), stack.count() * (crafts - left));
  }
  const ItemStack output(recipe.output);
  give_stacks(output.name(), output.count() * crafts);
}

}  // namespace tabrix
