/*
 * Keeps named lists of item stacks in a vector sorted by name and moves items in and out of their
 * slots. Stacks are brought to the present name of their item on the way in, and so are the stacks
 * asked for, so plain name comparisons with the slots suffice. Reading a missing list or slot
 * gives a shared empty object. Changes end in `changed()`, which raises the revision and touches
 * the watcher; calls that find nothing to do return before it.
 */
#include "engine/items/inventory.h"

#include <algorithm>

namespace engine {
namespace {

// `get_stack` and `get_list` answer references, so they need objects that outlive the call when
// there is nothing to refer to.
const ItemStack kEmpty;
const std::vector<ItemStack> kNoSlots;

/// Stacks go by the present name of their item; names that are to vanish leave nothing.
ItemStack renamed(const Content& content, ItemStack stack) {
  // An alias to the empty name, such as "dust" to "", makes `set_name` clear the whole stack.
  const std::string_view name = content.resolve(stack.name());
  if (name != stack.name()) stack.set_name(name);
  return stack;
}

}  // namespace

Inventory::Inventory(const Content& content) : content_(&content) {}
Inventory::Inventory(const Inventory&) = default;
Inventory::Inventory(Inventory&&) noexcept = default;
Inventory& Inventory::operator=(const Inventory&) = default;
Inventory& Inventory::operator=(Inventory&&) noexcept = default;
Inventory::~Inventory() = default;

// `as_const` picks the const overload; without it this function would call itself. Casting the
// const away is allowed because this inventory isn't const here.
Inventory::List* Inventory::find(std::string_view list) { return const_cast<List*>(std::as_const(*this).find(list)); }
const Inventory::List* Inventory::find(std::string_view list) const {
  for (const List& l : lists_)
    if (l.name == list) return &l;
  return nullptr;
}
void Inventory::changed() {
  revision_.count_up();
  watcher.touch();
}

int Inventory::size(std::string_view list) const { return int(get_list(list).size()); }
bool Inventory::has_list(std::string_view list) const { return find(list) != nullptr; }

std::vector<ItemStack> Inventory::set_size(std::string_view name, int size) {
  List* list = find(name);
  if (size <= 0 && !list) return {};
  if (!list) {
    // The first list with a greater name marks the place that keeps the vector sorted. Inserting
    // can move the other lists in memory, so pointers from an earlier `find` don't survive it; the
    // new one comes from the returned iterator.
    const auto at = std::find_if(lists_.begin(), lists_.end(), [&](const List& l) { return l.name > name; });
    list = &*lists_.insert(at, {std::string(name), {}});
  }
  std::vector<ItemStack> cut;
  // Only filled slots are answered, without their slot numbers. The stacks moved from here are
  // dropped by the resize or the erase below. A negative size cuts everything, just as 0 does.
  for (size_t i = size_t(std::max(0, size)); i < list->stacks.size(); ++i)
    if (!list->stacks[i].empty()) cut.push_back(std::move(list->stacks[i]));
  if (size > 0)
    list->stacks.resize(size_t(size));
  else
    std::erase_if(lists_, [&](const List& l) { return l.name == name; });
  changed();
  return cut;
}

const ItemStack& Inventory::get_stack(std::string_view list, int slot) const {
  const auto& stacks = get_list(list);
  // Slots count from 1. The reference points into the list, so it doesn't outlast a change of the
  // list's size.
  return slot >= 1 && size_t(slot) <= stacks.size() ? stacks[size_t(slot) - 1] : kEmpty;
}
bool Inventory::set_stack(std::string_view name, int slot, ItemStack stack) {
  List* const list = find(name);
  // Slots are not made on demand: a slot past the end is refused and nothing changes, so
  // `set_size` has to come first.
  if (!list || slot < 1 || size_t(slot) > list->stacks.size()) return false;
  list->stacks[size_t(slot) - 1] = renamed(*content_, std::move(stack));
  changed();
  return true;
}

const std::vector<ItemStack>& Inventory::get_list(std::string_view list) const {
  const List* const found = find(list);
  return found ? found->stacks : kNoSlots;
}
void Inventory::set_list(std::string_view name, std::vector<ItemStack> stacks) {
  // The size asked for is never below the present one, so nothing is cut off and the answer can be
  // ignored. For a missing list and no stacks it is 0, no list is made, and the check below
  // returns.
  set_size(name, std::max(size(name), int(stacks.size())));
  List* const list = find(name);
  if (!list) return;
  // Pads with empty stacks, so the loop also clears the slots beyond those given.
  stacks.resize(list->stacks.size());
  for (size_t i = 0; i < stacks.size(); ++i) list->stacks[i] = renamed(*content_, std::move(stacks[i]));
  changed();
}

bool Inventory::is_empty(std::string_view list) const {
  const auto& stacks = get_list(list);
  return std::all_of(stacks.begin(), stacks.end(), [](const ItemStack& s) { return s.empty(); });
}

ItemStack Inventory::add(std::string_view name, ItemStack stack) {
  stack = renamed(*content_, std::move(stack));
  List* const list = find(name);
  if (!list || stack.empty()) return stack;
  const int before = stack.count();
  // The first pass visits filled slots, the second free ones. With "clay 8" in slot 3 and a limit
  // of 10, adding 15 puts 2 into slot 3, then 10 into slot 1 and 3 into slot 2. A single pass
  // would start a new stack in slot 1 before reaching the one in slot 3.
  for (const bool into_free : {false, true})
    for (ItemStack& slot : list->stacks)
      if (slot.empty() == into_free && !stack.empty()) stack = slot.add(*content_, std::move(stack));
  if (stack.count() != before) changed();
  return stack;
}

bool Inventory::has_room(std::string_view list, const ItemStack& stack) const {
  const ItemStack wanted = renamed(*content_, stack);
  // Follows the rules of `add` without moving anything: slots of clay with 10, 3 and 10 plus a
  // free one have room for 0 + 7 + 0 + 10 = 17. The sum is 64 bits wide since many slots could
  // exceed an int. An empty stack fits even into a missing list.
  int64_t room = 0;
  for (const ItemStack& slot : get_list(list)) {
    if (slot.empty())
      room += wanted.stack_max(*content_);
    else if (slot.merges_with(wanted))
      room += slot.free_space(*content_);
  }
  return room >= wanted.count();
}

bool Inventory::contains(std::string_view list, const ItemStack& stack, bool match_meta) const {
  const ItemStack wanted = renamed(*content_, stack);
  int64_t there = 0;
  // Wear doesn't count here, even with `match_meta`. An empty stack asks for 0 and is found
  // everywhere.
  for (const ItemStack& slot : get_list(list))
    if (slot.name() == wanted.name() && (!match_meta || slot.meta() == wanted.meta())) there += slot.count();
  return there >= wanted.count();
}

ItemStack Inventory::remove(std::string_view name, const ItemStack& stack) {
  const ItemStack wanted = renamed(*content_, stack);
  List* const list = find(name);
  ItemStack removed;
  if (!list) return removed;
  // Those that equal the wanted ones go first.
  for (const bool like : {true, false})
    for (ItemStack& slot : list->stacks) {
      // Leaves only the inner loop; the second pass then stops at its first slot. An empty wish
      // has count 0 and stops at once.
      if (removed.count() == wanted.count()) break;
      if (slot.empty() || slot.name() != wanted.name() || slot.merges_with(wanted) != like) continue;
      const ItemStack taken = slot.take(wanted.count() - removed.count());
      if (removed.empty())
        removed = taken;
      else
        removed.set_count(removed.count() + taken.count());
    }
  if (!removed.empty()) changed();
  return removed;
}

std::vector<std::string> Inventory::lists() const {
  std::vector<std::string> names;
  for (const List& list : lists_) names.push_back(list.name);
  return names;
}
bool Inventory::empty() const { return lists_.empty(); }
void Inventory::clear() {
  if (lists_.empty()) return;
  lists_.clear();
  changed();
}

Table Inventory::to_table() const {
  Table table;
  for (const List& list : lists_) {
    Table stacks;
    // Empty slots are written as "", which keeps the slot numbers and the size of the list.
    for (const ItemStack& stack : list.stacks) stacks.push_back(stack.to_string());
    table.emplace(list.name, std::move(stacks));
  }
  return table;
}
void Inventory::from_table(const Table& table) {
  clear();
  for (const auto& [key, value] : table) {
    const auto* const name = std::get_if<std::string>(&key);
    // Entries without a text key or a table as value are skipped. Within a list, a slot that isn't
    // text reads as empty and still takes up its place.
    if (!name || !value.table()) continue;
    std::vector<ItemStack> stacks;
    for (int slot = 1, size = value.table()->length(); slot <= size; ++slot)
      stacks.emplace_back(value[slot].text_or(""));
    set_list(*name, std::move(stacks));
  }
}

}  // namespace engine
