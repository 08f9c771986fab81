#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "engine/base/vec.h"

namespace engine {

struct Value;

/// A table's key: a flag, a number or a text, sorted in that order.
struct Key : std::variant<bool, double, std::string> {
  template <class T>
  requires std::is_arithmetic_v<T> Key(T v) : variant(make(v)) {}
  Key(const char* s) : variant(std::string(s)) {}
  Key(std::string_view s) : variant(std::string(s)) {}
  Key(std::string s) : variant(std::move(s)) {}

 private:
  template <class T>
  static variant make(T v) {
    if constexpr (std::is_same_v<T, bool>)
      return variant(v);
    else
      return variant(double(v));
  }
};
struct KeyLess {
  using is_transparent = void;
  bool operator()(const Key& a, const Key& b) const;
  bool operator()(const Key& a, std::string_view b) const;
  bool operator()(std::string_view a, const Key& b) const;
};

/// A table of values. Its list is what stands under 1, 2, 3 ... without a hole.
struct Table : std::map<Key, Value, KeyLess> {
  using map::map;
  Table() = default;
  /// The value under a key; nothing when there is none.
  const Value& get(std::string_view key) const;
  const Value& get(int key) const;
  /// Setting nothing removes the entry.
  void set(Key key, Value value);
  /// The length of its list.
  int length() const;
  void push_back(Value value);
};

/// Plain data of any shape: nothing, a flag, a number, a text or a table.
struct Value : std::variant<std::monostate, bool, double, std::string, Table> {
  Value() = default;
  template <class T>
  requires std::is_arithmetic_v<T> Value(T v) {
    if constexpr (std::is_same_v<T, bool>)
      emplace<bool>(v);
    else
      emplace<double>(double(v));
  }
  Value(const char* s) { emplace<std::string>(s); }
  Value(std::string_view s) { emplace<std::string>(s); }
  Value(std::string s) { emplace<std::string>(std::move(s)); }
  Value(Table t) { emplace<Table>(std::move(t)); }
  Value(Vec3 v);
  Value(Pos v) : Value(Vec3(v)) {}

  bool empty() const { return index() == 0; }
  explicit operator bool() const { return !empty() && !(std::get_if<bool>(this) && !std::get<bool>(*this)); }
  const bool* flag() const { return std::get_if<bool>(this); }
  const double* number() const { return std::get_if<double>(this); }
  const std::string* text() const { return std::get_if<std::string>(this); }
  const Table* table() const { return std::get_if<Table>(this); }
  Table* table() { return std::get_if<Table>(this); }
  bool flag_or(bool other) const { return flag() ? *flag() : other; }
  double number_or(double other) const { return number() ? *number() : other; }
  std::string text_or(std::string_view other) const { return text() ? *text() : std::string(other); }
  /// {x, y, z} with three finite numbers.
  std::optional<Vec3> pos() const;
  /// A table's entry; nothing when this is no table or has none.
  const Value& operator[](std::string_view key) const;
  const Value& operator[](int key) const;
};
bool operator==(const Value& a, const Value& b);
inline bool operator==(const Table& a, const Table& b) {
  return static_cast<const std::map<Key, Value, KeyLess>&>(a) == static_cast<const std::map<Key, Value, KeyLess>&>(b);
}

// Writing a value whose tables nest deeper than 100 throws, since nobody could read it back.

/// The one text form of a value: begins with `return `, keys sorted, numbers (`inf`, `-inf` and `nan` too) read back
/// bit-equal.
std::string serialize(const Value& value);
/// Parsed, never run; none for anything else, nesting above 100 or trailing text.
std::optional<Value> deserialize(std::string_view text);
/// The literal without `return `, as item strings carry it.
std::string write_literal(const Value& value);
/// Reads one literal from the front of `text` and cuts it off there.
std::optional<Value> read_literal(std::string_view& text);

/// A list is an array, any other table an object with text keys. What JSON has no form for becomes null.
std::string write_json(const Value& value);
std::optional<Value> parse_json(std::string_view text);

}  // namespace engine
