#pragma once
#include <string>
#include <string_view>

#include "engine/content/content.h"
#include "engine/items/metadata.h"

namespace engine {

/// Some items of one kind. Empty = no name or count 0. What depends on definitions takes the `Content`.
class ItemStack {
 public:
  ItemStack();
  ItemStack(const ItemStack&);
  ItemStack(ItemStack&&) noexcept;
  ItemStack& operator=(const ItemStack&);
  ItemStack& operator=(ItemStack&&) noexcept;
  ~ItemStack();
  /// An item string: `name`, `name count`, `name count wear`, `name count wear META`. What doesn't parse is empty.
  ItemStack(std::string_view item_string);
  ItemStack(const std::string& item_string) : ItemStack(std::string_view(item_string)) {}
  ItemStack(const char* item_string) : ItemStack(std::string_view(item_string)) {}
  ItemStack(std::string name, int count, int wear = 0);

  bool empty() const { return count_ == 0; }
  const std::string& name() const { return name_; }
  int count() const { return count_; }
  int wear() const { return wear_; }
  Metadata& meta() { return meta_; }
  const Metadata& meta() const { return meta_; }

  /// Keeps count, wear and metadata, and leaves an empty stack empty.
  void set_name(std::string_view name);
  void set_count(int count);
  void clear();
  /// Up to n of them, taken off this stack.
  ItemStack take(int n = 1);
  /// The same, without changing this stack.
  ItemStack peek(int n = 1) const;
  /// Trailing parts at their default are left out; reads back equal.
  std::string to_string() const;
  /// Equal name, wear and metadata.
  bool merges_with(const ItemStack& o) const;
  bool operator==(const ItemStack& o) const;

  /// None for unknown items.
  const ItemDef* definition(const Content& content) const { return content.find(name_); }
  int stack_max(const Content& content) const;
  int free_space(const Content& content) const;
  /// Puts in what merges and fits; answers what is left over.
  ItemStack add(const Content& content, ItemStack other);
  /// Only tools take wear; past 65535 the stack is empty.
  void set_wear(const Content& content, int wear);
  void add_wear(const Content& content, int amount) { set_wear(content, wear_ + amount); }
  /// To the next of the values floor(65536·k/n): a new tool breaks on exactly the n-th use. 0 = no wear.
  void add_wear_by_uses(const Content& content, int uses);
  /// The shown names: the metadata's, else the definition's, else the name itself.
  std::string description(const Content& content) const;
  std::string short_description(const Content& content) const;
  /// The metadata's own, else the definition's.
  std::optional<ToolCapabilities> tool_capabilities(const Content& content) const;
  void set_tool_capabilities(const std::optional<ToolCapabilities>& capabilities);

 private:
  std::string name_;
  int count_ = 0, wear_ = 0;
  Metadata meta_;
};

}  // namespace engine
