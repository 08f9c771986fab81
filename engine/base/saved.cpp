#include "engine/base/saved.h"

#include <algorithm>

namespace engine {

Value to_value(const Saved& v) { return v.save(); }

bool from_value(const Value& v, Saved& f) {
  if (!v.table()) return false;
  f.load(*v.table());
  return true;
}

void Saved::load(Table table) {
  for (const Field& field : *fields_) {
    const auto found = table.find(std::string_view(field.name));
    if (found == table.end()) continue;
    field.type->get(at(field), found->second);
    table.erase(found);
  }
  unknown_ = table.empty() ? nullptr : std::make_shared<const Table>(std::move(table));
}

Table Saved::save(const Saved* example) const {
  Table table = unknown_ ? *unknown_ : Table();
  for (const Field& field : *fields_)
    if (!example || !field.type->same(at(field), example->at(field)))
      table.insert_or_assign(field.name, field.type->put(at(field)));
  return table;
}

std::vector<Value> Saved::save_list() const {
  std::vector<Value> list;
  list.reserve(fields_->size());
  for (const Field& field : *fields_) list.push_back(field.type->put(at(field)));
  return list;
}

void Saved::load_list(std::span<const Value> list) {
  for (size_t i = 0; i < std::min(list.size(), fields_->size()); ++i) {
    const Field& field = (*fields_)[i];
    field.type->get(at(field), list[i]);
  }
}

bool Saved::operator==(const Saved& o) const {
  if (fields_ != o.fields_ && fields_->size() != o.fields_->size()) return false;
  for (const Field& field : *fields_)
    if (!field.type->same(at(field), o.at(field))) return false;
  return true;
}

void Saved::record(const void* field, const char* name, const Type* type) {
  const auto offset = static_cast<const char*>(field) - reinterpret_cast<const char*>(this);
  for (const Field& other : *fields_)
    if (other.offset == offset || std::string_view(other.name) == name)
      throw std::logic_error(std::string("saved twice: ") + name);
  fields_->push_back({name, offset, type});
}

}  // namespace engine
