/*
 * Adds overloads of write_field and read_field, so that maps and sets of texts can be declared as
 * saved fields. Reading replaces the former content but leaves it alone when the value is no
 * table; entries that don't fit are dropped one by one.
 */
#pragma once
// For whoever saves maps, or sets of texts: both become a table.
#include <map>
#include <set>

#include "engine/base/saved.h"

namespace engine {

template <class K, class T, class Less>
void write_field(Value& to, const std::map<K, T, Less>& field) {
  Table table;
  for (const auto& [key, item] : field) write_field(table[key], item);
  to = std::move(table);
}
template <class Less>
void write_field(Value& to, const std::set<std::string, Less>& field) {
  Table table;
  for (const std::string& text : field) table.set(text, true);
  to = std::move(table);
}

template <class K, class T, class Less>
bool read_field(const Value& from, std::map<K, T, Less>& field) {
  if (!from.table()) return false;
  field.clear();
  // Items are copied from this one, so those derived from Saved share its field list instead of
  // recording their fields anew.
  const T empty{};
  for (const auto& [key, value] : *from.table()) {
    K name{};
    T item = empty;
    if (std::visit([&](const auto& k) { return read_field(Value(k), name); }, key) && read_field(value, item))
      field.insert_or_assign(std::move(name), std::move(item));
  }
  return true;
}
template <class Less>
bool read_field(const Value& from, std::set<std::string, Less>& field) {
  if (!from.table()) return false;
  field.clear();
  // Only the key counts: {5} has the number 1 as its key and adds nothing.
  for (const auto& [key, value] : *from.table())
    if (const auto* const text = std::get_if<std::string>(&key)) field.insert(*text);
  return true;
}

}  // namespace engine
