/*
 * Writes recorded fields to tables or lists and reads them back without knowing the class that
 * declares them. Each record holds a field's name, its distance from this base and the functions
 * for its type. Copies share the list, since the distances are the same in each of them. Names
 * that load() finds no field for wait in unknown_ until save() writes them back.
 */
#include "engine/base/saved.h"

#include <algorithm>
#include <stdexcept>

namespace engine {

Saved::Saved() : fields_(std::make_shared<std::vector<Field>>()) {}
Saved::Saved(const Saved&) = default;
Saved& Saved::operator=(const Saved&) = default;
Saved::~Saved() = default;

Table Saved::save(const Saved* example) const {
  Table table = unknown_ ? *unknown_ : Table();
  for (const Field& field : *fields_) {
    // The example is reached by this object's distances, so it must have the same fields at the
    // same places.
    if (example && field.type->same(at(field), example->at(field))) continue;
    field.type->write(table[field.name], at(field), example ? example->at(field) : nullptr);
  }
  return table;
}

void Saved::load(Table table) {
  for (const Field& field : *fields_) {
    const auto found = table.find(std::string_view(field.name));
    if (found == table.end()) continue;
    field.type->read(found->second, at(field));
    // The name goes even when read() refused the value, so only names without a field are left as
    // unknown.
    table.erase(found);
  }
  // Leftovers of an earlier load are replaced, not merged.
  unknown_ = table.empty() ? nullptr : std::make_shared<const Table>(std::move(table));
}

std::vector<Value> Saved::save_list() const {
  std::vector<Value> list(fields_->size());
  for (size_t i = 0; i < list.size(); ++i) (*fields_)[i].type->write(list[i], at((*fields_)[i]), nullptr);
  return list;
}

// Stops at the shorter of the two: a field without a value stays as it is, and surplus values are
// ignored.
void Saved::load_list(std::span<const Value> list) {
  for (size_t i = 0; i < std::min(list.size(), fields_->size()); ++i)
    (*fields_)[i].type->read(list[i], at((*fields_)[i]));
}

bool Saved::operator==(const Saved& o) const {
  return fields_->size() == o.fields_->size() &&
         std::all_of(fields_->begin(), fields_->end(),
                     [&](const Field& field) { return field.type->same(at(field), o.at(field)); }) &&
         (unknown_ == o.unknown_ || (unknown_ && o.unknown_ && *unknown_ == *o.unknown_));
}

// Runs before the field itself is initialised, so it may take the address but not read the value.
void Saved::record(const void* field, const char* name, const Type& type) {
  const auto place = static_cast<const char*>(field) - reinterpret_cast<const char*>(this);
  for (const Field& other : *fields_)
    if (other.place == place || std::string_view(other.name) == name)
      throw std::logic_error(std::string("saved twice: ") + name);
  // A kind that begins as a copy of another one's example has a list of its own from here on.
  if (fields_.use_count() > 1) fields_ = std::make_shared<std::vector<Field>>(*fields_);
  fields_->push_back({name, place, &type});
}

bool read_field(const Value& from, Vec3& field) {
  const auto pos = from.pos();
  return pos && (field = *pos, true);
}
bool read_field(const Value& from, Pos& field) {
  const auto pos = from.pos();
  return pos && (field = round_pos(*pos), true);
}

}  // namespace engine
