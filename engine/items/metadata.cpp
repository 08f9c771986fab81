/*
 * Stores texts under keys in a vector sorted by key, and reads and writes numbers as text. Empty
 * texts aren't stored, so setting one removes the key, and an absent key reads as "". The setters
 * and the table import go through `set`, which touches the watcher only when something differs.
 */
#include "engine/items/metadata.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace engine {
namespace {

const std::string kNone;

// Gives the entry with this key or, if absent, the place where it belongs; callers have to compare
// the key to know which. `auto&` lets it serve const and changeable vectors alike.
auto place_of(auto& texts, std::string_view key) {
  return std::lower_bound(texts.begin(), texts.end(), key, [](auto& entry, auto k) { return entry.first < k; });
}

}  // namespace

const std::string& Metadata::get(std::string_view key) const {
  const auto at = place_of(texts_, key);
  return at != texts_.end() && at->first == key ? at->second : kNone;
}

int64_t Metadata::get_int(std::string_view key) const {
  const double value = get_float(key);
  constexpr double kEdge = 9007199254740992;  // up to here doubles hold every whole number
  // Text that isn't a number reads as 0 and leaves here as well.
  if (std::abs(value) < kEdge) return int64_t(value);
  // Without an exponent the digits are read exactly, and a fraction is dropped. With one,
  // `from_chars` would stop at the "e", so the double is used while it fits 64 bits. Anything
  // larger ends at the limit of its sign: "9300000000000000000" gives the maximum.
  if (const std::string& text = get(key); text.find_first_of("eE") == text.npos) {
    int64_t whole = 0;
    const auto error = std::from_chars(text.data(), text.data() + text.size(), whole).ec;
    if (error == std::errc()) return whole;
  } else if (std::abs(value) < 0x1p63) {
    return int64_t(value);
  }
  return value > 0 ? std::numeric_limits<int64_t>::max() : std::numeric_limits<int64_t>::min();
}

double Metadata::get_float(std::string_view key) const {
  const std::string& text = get(key);
  double value = 0;
  const auto error = std::from_chars(text.data(), text.data() + text.size(), value).ec;
  // A number at the front is enough: "5 apples" reads as 5. `from_chars` also accepts "inf" and
  // "nan", which count as 0.
  return error == std::errc() && std::isfinite(value) ? value : 0;
}

bool Metadata::has(std::string_view key) const { return !get(key).empty(); }

void Metadata::set(std::string_view key, std::string_view text) {
  const auto at = place_of(texts_, key);
  const bool present = at != texts_.end() && at->first == key;
  // A present key with the same text, or an absent one with an empty text, changes nothing.
  if (present ? at->second == text : text.empty()) return;
  if (text.empty())
    texts_.erase(at);
  else if (present)
    at->second = text;
  else
    texts_.emplace(at, key, text);
  watcher.touch();
}
void Metadata::set_int(std::string_view key, int64_t value) { set(key, fmt::format("{}", value)); }
// `fmt` writes the shortest digits that read back as the same double.
void Metadata::set_float(std::string_view key, double value) { set(key, fmt::format("{}", value)); }

void Metadata::clear() {
  if (texts_.empty()) return;
  texts_.clear();
  watcher.touch();
}

Table Metadata::to_table() const {
  Table table;
  for (const auto& [key, text] : texts_) table.emplace(key, text);
  return table;
}
void Metadata::from_table(const Table& table) {
  clear();
  for (const auto& [key, value] : table) {
    const auto* const name = std::get_if<std::string>(&key);
    if (!name) continue;
    if (value.text()) set(*name, *value.text());
    // Numbers become text here; values that are neither text nor number are skipped.
    if (value.number()) set_float(*name, *value.number());
  }
}

}  // namespace engine
