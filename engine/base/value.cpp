/*
 * Holds nested values (nothing, flag, number, text or table), orders the keys of tables, and turns
 * values into literals and back. Writing recurses through the `write` overloads; reading goes
 * through Reader, whose `read` and `read_table` call each other while they use up a view of the
 * text. Both sides share `name_length`, `word_value`, `plain_length` and the depth limit, so a
 * change to one of these changes what is written and what is understood together. `serialize` and
 * `deserialize` add a leading "return " and treat the text as one value, while `read_literal`
 * takes a value off the front and leaves the rest to the caller.
 */
#include "engine/base/value.h"

#include <charconv>
#include <cmath>
#include <limits>
#include <stdexcept>

namespace engine {
namespace {

// Bounds the recursion, and with it the stack, in both directions. The outermost table has depth
// 0, so 100 tables inside each other still pass.
constexpr int kDeepest = 100;
// What lookups refer to when they find nothing. It has to outlive the call, because they answer by
// reference.
const Value kNothing;

/// Every number has a place, so that one that isn't a number can't break a table's order: it comes first.
bool number_less(double a, double b) { return a < b || (std::isnan(a) && !std::isnan(b)); }

bool is_letter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }
bool is_digit(char c) { return c >= '0' && c <= '9'; }
bool is_blank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// The length of the name at the front; 0 when the text is empty or begins with something else,
// such as a digit.
size_t name_length(std::string_view text) {
  size_t n = 0;
  while (n < text.size() && (is_letter(text[n]) || (n > 0 && is_digit(text[n])))) ++n;
  return n;
}

/// Words that stand for values; none when `word` is a name like any other.
std::optional<Value> word_value(std::string_view word) {
  constexpr double kInfinite = std::numeric_limits<double>::infinity();
  // An optional that holds the empty value, unlike the empty optional at the end, which means that
  // the word is no value.
  if (word == "nil") return Value();
  if (word == "true") return true;
  if (word == "false") return false;
  if (word == "inf") return kInfinite;
  if (word == "nan") return std::numeric_limits<double>::quiet_NaN();
  return {};
}

void write(std::string& out, double v) {
  // `to_chars` may add a sign or more to a nan, which `word_value` wouldn't know.
  if (std::isnan(v)) {
    out += "nan";
    return;
  }
  // The shortest form that reads back as the same number takes at most 24 characters, as in
  // -1.7976931348623157e+308. Infinities come out as "inf" and "-inf", which Reader knows.
  char buffer[32];
  out.append(buffer, std::to_chars(buffer, std::end(buffer), v).ptr);
}

/// How much of a text stands in a literal as it is. Long books go through here at each save.
size_t plain_length(std::string_view text) {
  // Bytes from 128 on are plain, so UTF-8 stays as it is.
  const auto is_special = [](char c) { return (uint8_t(c) < 32) | (c == '"') | (c == '\\') | (c == 127); };
  return size_t(std::find_if(text.begin(), text.end(), is_special) - text.begin());
}

void write(std::string& out, std::string_view text) {
  out += '"';
  while (true) {
    const size_t plain = plain_length(text);
    out += text.substr(0, plain);
    if (plain == text.size()) break;
    const char c = text[plain];
    text.remove_prefix(plain + 1);
    if (c == '"' || c == '\\') {
      (out += '\\') += c;
    } else if (c == '\n') {
      out += "\\n";
    } else if (c == '\r') {
      out += "\\r";
    } else if (c == '\t') {
      out += "\\t";
    } else {
      // Always three digits, so that a digit after it isn't taken for part of the code: character
      // 1 before a "2" is `\0012`. Just codes below 32 and 127 get here, so `c` isn't negative.
      out += '\\';
      out += char('0' + c / 100);
      out += char('0' + c / 10 % 10);
      out += char('0' + c % 10);
    }
  }
  out += '"';
}

// Tables and values write each other, so one has to be declared ahead.
void write(std::string& out, const Value& value, int depth);

void write_key(std::string& out, const Key& key) {
  const auto* text = std::get_if<std::string>(&key);
  // A bare name must be a name from end to end and none of the value words. "my key" and "true"
  // become `["my key"]=` and `["true"]=`.
  if (text && !text->empty() && name_length(*text) == text->size() && !word_value(*text)) {
    out += *text;
  } else {
    out += '[';
    if (text) {
      write(out, std::string_view(*text));
    } else if (const auto* flag = std::get_if<bool>(&key)) {
      out += *flag ? "true" : "false";
    } else {
      write(out, std::get<double>(key));
    }
    out += ']';
  }
  out += '=';
}

void write(std::string& out, const Table& table, int depth) {
  if (depth == kDeepest) throw std::length_error("a table nested deeper than 100 can't be written");
  out += '{';
  // Counts the entries written without a key. Numbers come in rising order, so 1, 2, 4 gives two
  // bare entries and then `[4]=`. `read_table` counts bare entries the same way and restores the
  // keys.
  double listed = 0;
  bool first = true;
  for (const auto& [key, value] : table) {
    if (!first) out += ',';
    first = false;
    const auto* number = std::get_if<double>(&key);
    if (number && *number == listed + 1) {
      ++listed;
    } else {
      write_key(out, key);
    }
    write(out, value, depth + 1);
  }
  out += '}';
}

void write(std::string& out, const Value& value, int depth) {
  if (const auto* number = value.number()) {
    write(out, *number);
  } else if (const auto* text = value.text()) {
    write(out, std::string_view(*text));
  } else if (const auto* table = value.table()) {
    write(out, *table, depth);
  } else if (const auto* flag = value.flag()) {
    out += *flag ? "true" : "false";
  } else {
    out += "nil";
  }
}

// Reads from the front of a view, which must outlive it. When a method fails, the position and the
// output may be half-way, so callers give up on both. Copying a Reader is cheap and serves to look
// ahead.
class Reader {
 public:
  explicit Reader(std::string_view text) : text_(text) {}
  std::string_view rest() const { return text_; }

  void skip_blanks() {
    while (!text_.empty() && is_blank(text_.front())) text_.remove_prefix(1);
  }
  // Skips blanks even when `c` doesn't follow.
  bool take(char c) {
    skip_blanks();
    if (text_.empty() || text_.front() != c) return false;
    text_.remove_prefix(1);
    return true;
  }

  // Chooses by the first character and fills `out` in place, so nested tables are built where they
  // stay.
  bool read(Value& out, int depth) {
    skip_blanks();
    if (text_.empty()) return false;
    const char c = text_.front();
    if (c == '{') return read_table(out.emplace<Table>(), depth);
    if (c == '"') return read_text(out.emplace<std::string>());
    if (c == '-' || c == '.' || is_digit(c)) return read_number(out.emplace<double>());
    const size_t length = name_length(text_);
    // Looks up the whole name, so "nilly" isn't nil. Where no name begins, the word is empty and
    // reading fails.
    auto value = word_value(text_.substr(0, length));
    if (!value) return false;
    text_.remove_prefix(length);
    out = std::move(*value);
    return true;
  }

 private:
  // Expects a digit, "-" or "." at the front, as `read` has checked.
  bool read_number(double& out) {
    const bool negative = text_.front() == '-';
    const std::string_view digits = text_.substr(negative);
    if (digits.empty()) return false;
    if (negative && digits.substr(0, name_length(digits)) == "inf") {
      out = -std::numeric_limits<double>::infinity();
      text_ = digits.substr(3);
      return true;
    }
    // `from_chars` would also take "-nan" and "-infinity", which the writer doesn't produce.
    if (!is_digit(digits[0]) && digits[0] != '.') return false;
    const auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), out);
    // Fails for a lone "." and for numbers out of range, such as 1e999.
    if (error != std::errc()) return false;
    text_.remove_prefix(size_t(end - text_.data()));
    // A letter right after the number makes it invalid: of "0x10" `from_chars` would take just the
    // 0.
    return text_.empty() || !is_letter(text_.front());
  }

  bool read_text(std::string& out) {
    text_.remove_prefix(1);
    while (true) {
      const size_t plain = plain_length(text_);
      // The text ended before its closing quote.
      if (plain == text_.size()) return false;
      out += text_.substr(0, plain);
      const char c = text_[plain];
      text_.remove_prefix(plain + 1);
      if (c == '"') return true;
      if (c != '\\')
        out += c;  // a control character that somebody wrote as it is
      else if (!read_escape(out))
        return false;
    }
  }

  // Reads what follows a backslash: one of five signs, or a decimal code of up to three digits.
  bool read_escape(std::string& out) {
    if (text_.empty()) return false;
    const char c = text_.front();
    if (!is_digit(c)) {
      if (c != 'n' && c != 'r' && c != 't' && c != '\\' && c != '"') return false;
      out += c == 'n' ? '\n' : c == 'r' ? '\r' : c == 't' ? '\t' : c;
      text_.remove_prefix(1);
      return true;
    }
    int code = 0;
    for (int i = 0; i < 3 && !text_.empty() && is_digit(text_.front()); ++i) {
      code = code * 10 + (text_.front() - '0');
      text_.remove_prefix(1);
    }
    out += char(code);
    // Three digits reach 999, but a byte ends at 255, so `\300` fails the whole text.
    return code < 256;
  }

  bool read_table(Table& out, int depth) {
    if (depth == kDeepest) return false;
    text_.remove_prefix(1);
    int listed = 0;
    // Checked before each entry, so both `{}` and a comma before the closing brace are accepted.
    while (!take('}')) {
      Key key = 0;
      if (!read_key(key, listed)) return false;
      Value value;
      if (!read(value, depth + 1)) return false;
      // Written tables come in key order, so the hint at the end makes each insertion cheap. Other
      // orders work too, and of equal keys the last one wins: `{a=1,a=2}` holds 2.
      out.insert_or_assign(out.end(), std::move(key), std::move(value));
      // After an entry comes a comma or the end; the brace is left for the loop to take.
      if (!take(',') && (text_.empty() || text_.front() != '}')) return false;
    }
    return true;
  }

  /// `[key]=` or `name=`; a bare entry gets the next number.
  bool read_key(Key& key, int& listed) {
    if (take('[')) {
      Value value;
      skip_blanks();
      // A table can't be a key. Refusing it before reading also means that brackets can't be used
      // to start again at depth 0 and pass the limit.
      if (text_.starts_with('{') || !read(value, 0)) return false;
      if (auto* text = std::get_if<std::string>(&value)) {
        key = std::move(*text);
      } else if (const auto* number = value.number()) {
        key = *number;
      } else if (const auto* flag = value.flag()) {
        key = *flag;
      } else {
        return false;
      }
      return take(']') && take('=');
    }
    // A name is a key only if "=" follows; in `{true,x=1}` the first entry is a value. The copy
    // looks ahead, and this Reader moves on only when it finds the sign.
    Reader ahead = *this;
    const size_t length = name_length(text_);
    ahead.text_.remove_prefix(length);
    if (length > 0 && ahead.take('=')) {
      // Has to be taken before the position moves on, since `text_` changes with it.
      key = text_.substr(0, length);
      *this = ahead;
    } else {
      key = ++listed;
    }
    return true;
  }

  std::string_view text_;
};

}  // namespace

Key::Key(std::string_view s) : variant(std::string(s)) {}
Key::Key(std::string s) : variant(std::move(s)) {}
Key::Key(const Key&) = default;
Key::Key(Key&&) noexcept = default;
Key& Key::operator=(const Key&) = default;
Key& Key::operator=(Key&&) noexcept = default;
Key::~Key() = default;
Key::variant Key::flag(bool v) { return v; }
Key::variant Key::number(double v) { return v; }

bool KeyLess::operator()(const Key& a, const Key& b) const {
  // Kinds are kept apart first, so all numbers of a table lie together, in rising order.
  if (a.index() != b.index()) return a.index() < b.index();
  if (const auto* text = std::get_if<std::string>(&a)) return *text < *std::get_if<std::string>(&b);
  if (const auto* number = std::get_if<double>(&a)) return number_less(*number, *std::get_if<double>(&b));
  return *std::get_if<bool>(&a) < *std::get_if<bool>(&b);
}
bool KeyLess::operator()(const Key& a, std::string_view b) const {
  const auto* text = std::get_if<std::string>(&a);
  // Puts keys that aren't texts before all texts. This agrees with the order by kind above only
  // while text is the last kind in Key's variant.
  return !text || *text < b;
}
bool KeyLess::operator()(std::string_view a, const Key& b) const {
  const auto* text = std::get_if<std::string>(&b);
  return text && a < *text;
}

Table::Table() = default;
Table::Table(const Table&) = default;
Table::Table(Table&&) noexcept = default;
Table& Table::operator=(const Table&) = default;
Table& Table::operator=(Table&&) noexcept = default;
Table::~Table() = default;

const Value& Table::get(std::string_view key) const {
  const auto found = find(key);
  return found == end() ? kNothing : found->second;
}
const Value& Table::get(int key) const {
  const auto found = find(Key(key));
  return found == end() ? kNothing : found->second;
}

// Setting an empty value removes the entry.
void Table::set(Key key, Value value) {
  if (value.empty()) {
    erase(key);
  } else {
    insert_or_assign(std::move(key), std::move(value));
  }
}

// Counts 1, 2, 3 and so on up to the first gap. Keys in between are passed over: 1, 1.5, 2, 4
// gives 2, because 1.5 is below the awaited 2 and 4 is above the awaited 3.
int Table::length() const {
  int length = 0;
  for (auto it = lower_bound(Key(1)); it != end(); ++it) {
    const auto* number = std::get_if<double>(&it->first);
    if (!number || *number > length + 1) break;
    if (*number == length + 1) ++length;
  }
  return length;
}

// The key after the length is free by definition, so `emplace` finds no entry in its way. It fills
// a gap: a table with 1, 2, 4 gets 3, and its length is then 4. Each call counts from 1 again.
void Table::push_back(Value value) { emplace(length() + 1, std::move(value)); }

Value::Value() noexcept = default;
Value::Value(std::string_view s) : variant(std::string(s)) {}
Value::Value(std::string s) : variant(std::move(s)) {}
Value::Value(Table t) : variant(std::move(t)) {}
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;
void Value::set_flag(bool v) { emplace<bool>(v); }
void Value::set_number(double v) { emplace<double>(v); }
std::string Value::text_or(std::string_view other) const { return text() ? *text() : std::string(other); }

Value::Value(Vec3 v) { emplace<Table>(Table{{"x", v.x}, {"y", v.y}, {"z", v.z}}); }

// Empty unless x, y and z are all numbers and pass `finite`. A value that isn't a table gives no
// numbers either.
std::optional<Vec3> Value::pos() const {
  const double *x = (*this)["x"].number(), *y = (*this)["y"].number(), *z = (*this)["z"].number();
  if (!x || !y || !z || !finite({*x, *y, *z})) return {};
  return Vec3{*x, *y, *z};
}

// Works on values of each kind, so lookups can be chained: `v["a"]["b"]` is the empty value when
// "a" is missing or no table.
const Value& Value::operator[](std::string_view key) const { return table() ? table()->get(key) : kNothing; }
const Value& Value::operator[](int key) const { return table() ? table()->get(key) : kNothing; }

// Kinds don't mix, so true isn't 1. Numbers compare as doubles, so a nan differs from itself, and
// so does a table that holds one as a value.
bool operator==(const Value& a, const Value& b) {
  if (a.index() != b.index()) return false;
  if (const auto* number = a.number()) return *number == *b.number();
  if (const auto* text = a.text()) return *text == *b.text();
  if (const auto* table = a.table()) return *table == *b.table();
  // What is left is a flag or nothing, and nothing equals nothing.
  return !a.flag() || *a.flag() == *b.flag();
}

bool operator==(const Table& a, const Table& b) {
  // Without the casts this operator would call itself for ever.
  return static_cast<const Table::map&>(a) == static_cast<const Table::map&>(b);
}

// Throws `std::length_error` when tables are nested too deep, as `serialize` does.
std::string write_literal(const Value& value) {
  std::string out;
  write(out, value, 0);
  return out;
}

std::string serialize(const Value& value) {
  std::string out = "return ";
  write(out, value, 0);
  return out;
}

// On success `text` begins right after the value, so literals can be read one after another. On
// failure it stays as it was.
std::optional<Value> read_literal(std::string_view& text) {
  Reader reader(text);
  Value value;
  if (!reader.read(value, 0)) return {};
  text = reader.rest();
  return value;
}

std::optional<Value> deserialize(std::string_view text) {
  constexpr std::string_view kStart = "return ";
  if (!text.starts_with(kStart)) return {};
  Reader reader(text.substr(kStart.size()));
  Value value;
  if (!reader.read(value, 0)) return {};
  // Blanks may follow the value; anything else makes the whole text invalid.
  reader.skip_blanks();
  if (!reader.rest().empty()) return {};
  return value;
}

}  // namespace engine
