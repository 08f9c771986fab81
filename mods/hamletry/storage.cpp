/*
 * Keeps tables under string keys, serialized in the storage and, once read, in memory. A
 * villager's own methods use his inventory_name as the key.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

Table& Hamletry::get_stored_table(const std::string& key) {
  // The caller gets the table in memory; changes reach the storage only through set_stored_table.
  const auto cached = cached_tables.find(key);
  if (cached != cached_tables.end()) return cached->second;
  auto data = deserialize(storage->get(key));
  // Kept apart from the cached ones, so the next call asks the storage again before it falls back
  // on this table.
  if (!data || !data->table()) return new_tables[key];
  return cached_tables[key] = std::move(*data->table());
}

void Hamletry::set_stored_table(const std::string& key, const Table& table) { storage->set(key, serialize(table)); }

void Hamletry::clear_cached_table(const std::string& key) {
  cached_tables.erase(key);
  new_tables.erase(key);
}

Table& Villager::get_stored_table() { return hamletry_->get_stored_table(inventory_name); }
void Villager::set_stored_table(const Table& table) { hamletry_->set_stored_table(inventory_name, table); }
void Villager::clear_cached_table() { hamletry_->clear_cached_table(inventory_name); }

}  // namespace hamletry
