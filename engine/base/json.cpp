/*
 * Turns values into JSON text and back. Writing recurses through the tables and appends to one
 * string; reading lets nlohmann's parser call a builder, which puts each value straight into the
 * innermost open table. Both directions stop at the same depth, so nesting that can be written can
 * also be read.
 */
#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/base/value.h"

namespace engine {
namespace {

constexpr size_t kDeepest = 100;

void write_text(std::string& out, const std::string& text) {
  // The replace handler puts U+FFFD in place of broken UTF-8, where the default one would throw.
  out += nlohmann::json(text).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
}

void write(std::string& out, const Value& value, size_t depth);

void write(std::string& out, const Table& table, size_t depth) {
  // The outermost table has depth 0, so 100 tables inside one another pass and the 101st throws.
  if (depth == kDeepest) throw std::length_error("a table nested deeper than 100 can't be written");
  // A table whose length covers all its entries becomes an array. An empty one could be either and
  // is written as {}.
  const bool list = !table.empty() && size_t(table.length()) == table.size();
  out += list ? '[' : '{';
  bool first = true;
  for (const auto& [key, value] : table) {
    if (!first) out += ',';
    first = false;
    if (!list) {
      // JSON keys must be strings, so in a mixed table the number key 1 becomes "1" and reads back
      // as text.
      if (const auto* text = std::get_if<std::string>(&key)) {
        write_text(out, *text);
      } else if (const auto* number = std::get_if<double>(&key)) {
        write_text(out, number_text(*number));
      } else {
        out += std::get<bool>(key) ? "\"true\"" : "\"false\"";
      }
      out += ':';
    }
    write(out, value, depth + 1);
  }
  out += list ? ']' : '}';
}

void write(std::string& out, const Value& value, size_t depth) {
  // Infinity and NaN have no form in JSON; they fall through the other branches and end as null.
  if (const auto* number = value.number(); number && std::isfinite(*number)) {
    char buffer[32];
    out.append(buffer, std::to_chars(buffer, std::end(buffer), *number).ptr);
    if (*number == 0 && std::signbit(*number)) out += ".0";  // a whole -0 reads back as 0
  } else if (const auto* text = value.text()) {
    write_text(out, *text);
  } else if (const auto* table = value.table()) {
    write(out, *table, depth);
  } else if (const auto* flag = value.flag()) {
    out += *flag ? "true" : "false";
  } else {
    out += "null";
  }
}

/// Builds the value as nlohmann's parser reads it.
class Builder {
 public:
  using Json = nlohmann::json;
  bool null() { return add(Value()); }
  bool boolean(bool v) { return add(v); }
  bool number_integer(Json::number_integer_t v) { return add(v); }
  bool number_unsigned(Json::number_unsigned_t v) { return add(v); }
  bool number_float(Json::number_float_t v, const std::string&) { return add(v); }
  bool string(std::string& v) { return add(std::move(v)); }
  bool binary(Json::binary_t&) { return false; }
  bool start_object(size_t) { return open(false); }
  bool start_array(size_t) { return open(true); }
  bool key(std::string& v) { return key_ = std::move(v), true; }
  bool end_object() { return open_.pop_back(), true; }
  bool end_array() { return open_.pop_back(), true; }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) { return false; }

  Value value;

 private:
  struct Open {
    // Points into the tree under `value`. It stays good because entries are added to the innermost
    // open table alone, so a parent doesn't change while its child is open.
    Table* table;
    bool list;
  };
  Value* place(Value v) {
    if (open_.empty()) return &(value = std::move(v));
    auto& [table, list] = open_.back();
    // Array elements are numbered from 1, by the entries already there. In an object a repeated
    // key overwrites the earlier value.
    Key key = list ? Key(table->size() + 1) : Key(std::move(key_));
    return &table->insert_or_assign(std::move(key), std::move(v)).first->second;
  }
  bool add(Value v) { return place(std::move(v)), true; }
  bool open(bool list) {
    // Returning false makes the parser stop, and parse_json then gives nothing.
    if (open_.size() == kDeepest) return false;
    open_.push_back({place(Table())->table(), list});
    return true;
  }

  std::vector<Open> open_;
  std::string key_;
};

}  // namespace

std::string write_json(const Value& value) {
  std::string out;
  write(out, value, 0);
  return out;
}

std::optional<Value> parse_json(std::string_view text) {
  if (text.find('\0') != text.npos) return {};  // the parser would take it for the end
  Builder builder;
  if (!nlohmann::json::sax_parse(text.begin(), text.end(), &builder)) return {};
  return std::move(builder.value);
}

}  // namespace engine
