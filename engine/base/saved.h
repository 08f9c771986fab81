#pragma once
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/base/value.h"

namespace engine {

class Saved;

// What a saved member may be: flags, numbers, texts, positions, values, tables, optionals, vectors, other Saved
// records, and enums with a `words(E)` that lists their words. from_value leaves the member alone on a mismatch.
template <class T>
requires std::is_arithmetic_v<T> Value to_value(T v) { return Value(v); }
inline Value to_value(const std::string& v) { return v; }
inline Value to_value(const Vec3& v) { return v; }
inline Value to_value(const Pos& v) { return v; }
inline Value to_value(const Value& v) { return v; }
inline Value to_value(const Table& v) { return v; }
template <class E>
requires std::is_enum_v<E> Value to_value(E e) { return std::string(words(e)[size_t(e)]); }
Value to_value(const Saved& v);
template <class T>
Value to_value(const std::optional<T>& v);
template <class T>
Value to_value(const std::vector<T>& v);

template <class T>
requires std::is_arithmetic_v<T>
bool from_value(const Value& v, T& f) {
  if constexpr (std::is_same_v<T, bool>) {
    if (v.flag()) return f = *v.flag(), true;
  } else if (const double* n = v.number()) {
    if constexpr (std::is_integral_v<T>) {
      using Limits = std::numeric_limits<T>;
      if (!(*n >= double(Limits::min()) && *n < std::ldexp(1.0, Limits::digits))) return false;
    }
    return f = T(*n), true;
  }
  return false;
}
inline bool from_value(const Value& v, std::string& f) { return v.text() ? (f = *v.text(), true) : false; }
inline bool from_value(const Value& v, Vec3& f) {
  const auto p = v.pos();
  return p ? (f = *p, true) : false;
}
inline bool from_value(const Value& v, Pos& f) {
  const auto p = v.pos();
  return p ? (f = round_pos(*p), true) : false;
}
inline bool from_value(const Value& v, Value& f) { return f = v, true; }
inline bool from_value(const Value& v, Table& f) { return v.table() ? (f = *v.table(), true) : false; }
template <class E>
requires std::is_enum_v<E>
bool from_value(const Value& v, E& e) {
  for (size_t i = 0; v.text() && i < std::size(words(e)); ++i)
    if (words(e)[i] == *v.text()) return e = E(i), true;
  return false;
}
bool from_value(const Value& v, Saved& f);
template <class T>
bool from_value(const Value& v, std::optional<T>& f);
template <class T>
bool from_value(const Value& v, std::vector<T>& f);

template <class T>
Value to_value(const std::optional<T>& v) {
  return v ? to_value(*v) : Value();
}
template <class T>
Value to_value(const std::vector<T>& v) {
  Table t;
  for (size_t i = 0; i < v.size(); ++i) t.emplace(i + 1, to_value(v[i]));
  return t;
}
template <class T>
bool from_value(const Value& v, std::optional<T>& f) {
  if (v.empty()) return f.reset(), true;
  T t{};
  return from_value(v, t) ? (f = std::move(t), true) : false;
}
template <class T>
bool from_value(const Value& v, std::vector<T>& f) {
  if (!v.table()) return false;
  f.clear();
  for (int i = 1, n = v.table()->length(); i <= n; ++i) {
    T t{};
    if (from_value(v[i], t)) f.push_back(std::move(t));
  }
  return true;
}

/// Base of what remembers fields. Declaring a member with `saved(member, "name", default)` is all there is to it.
/// An example records its fields as it is built; copies share the record.
class Saved {
 public:
  /// Sets the fields; names that it doesn't know are kept and written back.
  void load(Table table);
  /// What differs from `example`, or everything without one.
  Table save(const Saved* example = nullptr) const;
  /// The same by order of declaration.
  std::vector<Value> save_list() const;
  void load_list(std::span<const Value> list);
  bool operator==(const Saved& o) const;

 protected:
  template <class T>
  T saved(T& field, const char* name, std::type_identity_t<T> value = {}) {
    record(&field, name, &kType<T>);
    return value;
  }

 private:
  struct Type {
    Value (*put)(const void*);
    void (*get)(void*, const Value&);
    bool (*same)(const void*, const void*);
  };
  template <class T>
  static constexpr Type kType{
      [](const void* p) { return to_value(*static_cast<const T*>(p)); },
      [](void* p, const Value& v) { from_value(v, *static_cast<T*>(p)); },
      [](const void* a, const void* b) { return *static_cast<const T*>(a) == *static_cast<const T*>(b); }};
  struct Field {
    const char* name;
    std::ptrdiff_t offset;
    const Type* type;
  };
  /// Throws when a name or member is given twice.
  void record(const void* field, const char* name, const Type* type);
  const void* at(const Field& f) const { return reinterpret_cast<const char*>(this) + f.offset; }
  void* at(const Field& f) { return reinterpret_cast<char*>(this) + f.offset; }

  std::shared_ptr<std::vector<Field>> fields_ = std::make_shared<std::vector<Field>>();
  std::shared_ptr<const Table> unknown_;
};

}  // namespace engine
