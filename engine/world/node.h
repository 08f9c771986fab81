#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "engine/content/content.h"
#include "engine/items/inventory.h"

namespace engine {

/// A node as packages see it. `name` is the registry's own text.
struct Node {
  std::string_view name;
  uint8_t param1 = 0, param2 = 0;
  bool operator==(const Node&) const = default;
};

/// A node as blocks hold it.
struct Cell {
  ContentId id = kAir;
  uint8_t param1 = 0, param2 = 0;
  bool operator==(const Cell&) const = default;
};
static_assert(sizeof(Cell) == 4);

/// A node's metadata and inventories, taken out of the world: what handlers get after a dig.
struct NodeTable {
  Metadata texts;
  std::optional<Inventory> inventory;
};

/// Metadata of a cell. `infotext` and `form` have a meaning.
class NodeMeta : public Metadata {
 public:
  explicit NodeMeta(const Content& content) : inventory_(content) {}
  Inventory& inventory() { return inventory_; }
  const Inventory& inventory() const { return inventory_; }
  /// {fields = {...}, inventory = {...}}, and back.
  Table to_table() const;
  void from_table(const Table& table);
  /// Texts and inventories.
  void clear();
  bool empty() const { return Metadata::empty() && inventory_.empty(); }
  NodeTable copy() const { return {*this, inventory_}; }
  void assign(const NodeTable& table);

 private:
  Inventory inventory_;
};

}  // namespace engine
