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

// Copying, moving and deleting these is compiled in value.cpp alone: it would cost every file half a second.

/// A table's key: a flag, a number or a text, sorted in that order.
struct Key : std::variant<bool, double, std::string> {
  template <class T>
  requires std::is_arithmetic_v<T> Key(T v) : variant(std::is_same_v<T, bool> ? flag(v) : number(double(v))) {}
  Key(const char* s) : Key(std::string_view(s)) {}
  Key(std::string_view s);
  Key(std::string s);
  Key(const Key&);
  Key(Key&&) noexcept;
  Key& operator=(const Key&);
  Key& operator=(Key&&) noexcept;
  ~Key();

 private:
  static variant flag(bool v);
  static variant number(double v);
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
  Table();
  Table(const Table&);
  Table(Table&&) noexcept;
  Table& operator=(const Table&);
  Table& operator=(Table&&) noexcept;
  ~Table();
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
  Value() noexcept;
  template <class T>
  requires std::is_arithmetic_v<T> Value(T v) : Value() {
    if constexpr (std::is_same_v<T, bool>)
      set_flag(v);
    else
      set_number(double(v));
  }
  Value(const char* s) : Value(std::string_view(s)) {}
  Value(std::string_view s);
  Value(std::string s);
  Value(Table t);
  Value(const Value&);
  Value(Value&&) noexcept;
  Value& operator=(const Value&);
  Value& operator=(Value&&) noexcept;
  ~Value();
  Value(Vec3 v);
  Value(Pos v) : Value(Vec3(v)) {}

  bool empty() const { return index() == 0; }
  explicit operator bool() const { return !empty() && flag_or(true); }
  const bool* flag() const { return std::get_if<bool>(this); }
  const double* number() const { return std::get_if<double>(this); }
  const std::string* text() const { return std::get_if<std::string>(this); }
  const Table* table() const { return std::get_if<Table>(this); }
  Table* table() { return std::get_if<Table>(this); }
  bool flag_or(bool other) const { return flag() ? *flag() : other; }
  double number_or(double other) const { return number() ? *number() : other; }
  std::string text_or(std::string_view other) const;
  /// {x, y, z} with three finite numbers.
  std::optional<Vec3> pos() const;
  /// A table's entry; nothing when this is no table or has none.
  const Value& operator[](std::string_view key) const;
  const Value& operator[](int key) const;

 private:
  void set_flag(bool v);
  void set_number(double v);
};
bool operator==(const Value& a, const Value& b);
bool operator==(const Table& a, const Table& b);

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
