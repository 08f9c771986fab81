#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/items/item_stack.h"

namespace engine {

/// Named lists of slots, counted from 1. Calls by packages run no callbacks. Lists and slots that don't exist read as
/// empty; what is put there comes back.
class Inventory {
 public:
  explicit Inventory(const Content& content);
  Inventory(const Inventory&);
  Inventory(Inventory&&) noexcept;
  Inventory& operator=(const Inventory&);
  Inventory& operator=(Inventory&&) noexcept;
  ~Inventory();

  int size(std::string_view list) const;
  bool has_list(std::string_view list) const;
  /// Makes, grows or cuts the list; answers what is cut off. 0 removes it.
  std::vector<ItemStack> set_size(std::string_view list, int size);
  const ItemStack& get_stack(std::string_view list, int slot) const;
  bool set_stack(std::string_view list, int slot, ItemStack stack);
  const std::vector<ItemStack>& get_list(std::string_view list) const;
  /// Makes the list or grows it where it is too short; slots beyond the given stacks become empty.
  void set_list(std::string_view list, std::vector<ItemStack> stacks);
  bool is_empty(std::string_view list) const;
  /// Into like stacks, then the first free slot; answers what is left over.
  ItemStack add(std::string_view list, ItemStack stack);
  /// Room for all of it.
  bool has_room(std::string_view list, const ItemStack& stack) const;
  bool contains(std::string_view list, const ItemStack& stack, bool match_meta = false) const;
  /// Over all slots; answers what was removed.
  ItemStack remove(std::string_view list, const ItemStack& stack);
  std::vector<std::string> lists() const;
  bool empty() const;  // no list at all
  void clear();
  /// {list = {item strings}}, every slot; and back.
  Table to_table() const;
  void from_table(const Table& table);
  const Content& content() const { return *content_; }
  /// Counts up with each change.
  uint32_t revision() const { return revision_.number; }
  Watcher watcher;

 private:
  struct List {
    std::string name;
    std::vector<ItemStack> stacks;
  };
  /// Assigning another inventory is a change as well.
  struct Revision {
    uint32_t number = 0;
    Revision() = default;
    Revision(const Revision&) {}
    Revision& operator=(const Revision&) { return count_up(), *this; }
    void count_up() { ++number; }
  };
  List* find(std::string_view list);
  const List* find(std::string_view list) const;
  void changed();

  const Content* content_;
  std::vector<List> lists_;  // by name
  Revision revision_;
};

}  // namespace engine
