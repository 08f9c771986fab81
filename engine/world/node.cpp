/*
 * Turns a node's texts and inventories into a table and back, and clears or replaces both
 * together.
 */
#include "engine/world/node.h"

namespace engine {

Table NodeMeta::to_table() const { return {{"fields", Metadata::to_table()}, {"inventory", inventory_.to_table()}}; }

void NodeMeta::from_table(const Table& table) {
  // A missing or wrongly typed part is read as an empty table.
  const Value &fields = table.get("fields"), &inventory = table.get("inventory");
  Metadata::from_table(fields.table() ? *fields.table() : Table());
  inventory_.from_table(inventory.table() ? *inventory.table() : Table());
}

void NodeMeta::clear() {
  Metadata::clear();
  inventory_.clear();
}

void NodeMeta::assign(const NodeTable& table) {
  // Assigns the base part alone; inventories follow separately.
  static_cast<Metadata&>(*this) = table.texts;
  if (table.inventory)
    inventory_ = *table.inventory;
  else
    inventory_.clear();
}

}  // namespace engine
