#pragma once
#include <concepts>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/value.h"

namespace engine {

/// Base of whatever remembers fields, every entity among them. Declaring a field is all there is to it:
///
///   double egg_timer = saved(egg_timer, "egg_timer", 300);
///   std::optional<Pos> nest = saved(nest, "nest");
///
/// It may be a flag, a number, a text, a position, a Value, a Table, another Saved, an enum with `words(E)` that lists
/// its words, and an optional or a vector of these.
class Saved {
 public:
  Saved();
  Saved(const Saved&);  // what is moved from stays whole
  Saved& operator=(const Saved&);
  ~Saved();

  /// The fields; with an example only those that differ from it.
  Table save(const Saved* example = nullptr) const;
  /// Sets the fields that it finds and that fit. Names that it doesn't know are kept and written back.
  void load(Table table);
  /// The same by order of declaration.
  std::vector<Value> save_list() const;
  void load_list(std::span<const Value> list);
  bool operator==(const Saved& o) const;

 protected:
  template <class T>
  T saved(T& field, const char* name, std::type_identity_t<T> value = {}) {
    record(&field, name, kType<T>);
    return value;
  }

 private:
  struct Type {
    void (*write)(Value& to, const void* field, const void* example);
    void (*read)(const Value& from, void* field);
    bool (*same)(const void* field, const void* other);
  };
  template <class T>
  static const Type kType;
  struct Field {
    const char* name;
    std::ptrdiff_t place;  // behind the start of this base
    const Type* type;
  };
  /// Throws when a name or member is given twice.
  void record(const void* field, const char* name, const Type& type);
  const void* at(const Field& f) const { return reinterpret_cast<const char*>(this) + f.place; }
  void* at(const Field& f) { return reinterpret_cast<char*>(this) + f.place; }

  std::shared_ptr<std::vector<Field>> fields_;  // one for all copies
  std::shared_ptr<const Table> unknown_;
};

// ---- How a field becomes plain data, and back unless the value doesn't fit: then the field stays as it is.

template <class T>
void write_field(Value& to, const T& field) {
  to = field;
}
template <class T>
requires std::is_enum_v<T>
void write_field(Value& to, const T& field) { to = words(field)[size_t(field)]; }
template <std::derived_from<Saved> T>
void write_field(Value& to, const T& field) {
  to = field.save();
}
template <class T>
void write_field(Value& to, const std::optional<T>& field) {
  to = {};
  if (field) write_field(to, *field);
}
template <class T>
void write_field(Value& to, const std::vector<T>& field) {
  Table list;
  for (const T& item : field) write_field(list.emplace_hint(list.end(), list.size() + 1, Value())->second, item);
  to = std::move(list);
}

inline bool read_field(const Value& from, Value& field) { return field = from, true; }
inline bool read_field(const Value& from, bool& field) { return from.flag() && (field = *from.flag(), true); }
inline bool read_field(const Value& from, std::string& field) { return from.text() && (field = *from.text(), true); }
inline bool read_field(const Value& from, Table& field) { return from.table() && (field = *from.table(), true); }
bool read_field(const Value& from, Vec3& field);
bool read_field(const Value& from, Pos& field);
template <class T>
requires std::is_arithmetic_v<T>
bool read_field(const Value& from, T& field) {
  using Limits = std::numeric_limits<T>;
  const double* const n = from.number();
  const double above = std::is_integral_v<T> ? 2 * double(Limits::max() / 2 + 1) : Limits::infinity();
  return n && *n >= double(Limits::lowest()) && *n < above && (field = T(*n), true);
}
template <class T>
requires std::is_enum_v<T>
bool read_field(const Value& from, T& field) {
  const auto& all = words(field);
  for (size_t i = 0; i < std::size(all); ++i)
    if (from.text_or("") == all[i]) return field = T(i), true;
  return false;
}
template <std::derived_from<Saved> T>
bool read_field(const Value& from, T& field) {
  return from.table() && (field.load(*from.table()), true);
}
template <class T>
bool read_field(const Value& from, std::optional<T>& field) {
  if (from.empty()) return field.reset(), true;
  T item{};
  return read_field(from, item) && (field = std::move(item), true);
}
template <class T>
bool read_field(const Value& from, std::vector<T>& field) {
  if (!from.table()) return false;
  field.clear();
  const T empty{};
  for (int i = 1, n = from.table()->length(); i <= n; ++i)
    if (T item = empty; read_field(from[i], item)) field.push_back(std::move(item));
  return true;
}

template <class T>
inline constexpr Saved::Type Saved::kType{
    [](Value& to, const void* field, [[maybe_unused]] const void* example) {
      if constexpr (std::derived_from<T, Saved>)
        to = static_cast<const T*>(field)->save(static_cast<const T*>(example));
      else
        write_field(to, *static_cast<const T*>(field));
    },
    [](const Value& from, void* field) { read_field(from, *static_cast<T*>(field)); },
    [](const void* field, const void* other) {
      return *static_cast<const T*>(field) == *static_cast<const T*>(other);
    }};

}  // namespace engine
