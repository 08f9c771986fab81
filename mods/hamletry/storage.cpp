#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

Table& Hamletry::get_stored_table(const std::string& key) {
  const auto cached = cached_tables.find(key);
  if (cached != cached_tables.end()) return cached->second;
  auto data = deserialize(storage->get(key));
  return cached_tables[key] = data && data->table() ? std::move(*data->table()) : Table();
}

void Hamletry::set_stored_table(const std::string& key, const Table& table) { storage->set(key, serialize(table)); }

void Hamletry::clear_cached_table(const std::string& key) { cached_tables.erase(key); }

}  // namespace hamletry
