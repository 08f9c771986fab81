/*
 * Keeps settings as text in a sorted map and interprets them as numbers or flags at each read, so
 * a change counts from the next read on. The constructor fills in the defaults of kOwn, and
 * get_number(key) falls back on that same table when a value was removed or is no number.
 */
#include "engine/base/settings.h"

#include <algorithm>
#include <utility>

#include "engine/base/text.h"
#include "engine/base/vec.h"

namespace engine {

bool is_yes(std::string_view text) {
  const std::string word = lower(trim(text));
  return word == "true" || word == "yes" || word == "on" || word == "1" || word == "y";
}

namespace {

constexpr std::pair<std::string_view, std::string_view> kOwn[] = {
    {"enable_damage", "true"},   {"creative_mode", "false"},   {"active_block_range", "4"},
    {"loaded_block_range", "7"}, {"movement_gravity", "9.81"}, {"max_objects_per_block", "99"},
    {"item_lifetime", "1200"},   {"day_seconds", "1200"},
};

}  // namespace

Settings::Settings() {
  for (const auto& [key, value] : kOwn) set(key, value);
}

std::optional<std::string> Settings::get(std::string_view key) const {
  const auto found = values_.find(key);
  if (found == values_.end()) return {};
  return found->second;
}

double Settings::get_number(std::string_view key, double other) const {
  const auto found = values_.find(key);
  return found == values_.end() ? other : parse_number(found->second).value_or(other);
}

// The default is parsed without a check, even when a stored value exists, so a key listed in kOwn
// must have a number there. Other keys fall back on 0.
double Settings::get_number(std::string_view key) const {
  const auto* const own = std::ranges::find(kOwn, key, [](const auto& entry) { return entry.first; });
  return get_number(key, own == std::end(kOwn) ? 0 : *parse_number(own->second));
}

// Empty means unset. A text that is_yes() doesn't know counts as false, so get_bool(key, true) is
// true for a missing key but false for "maybe".
std::optional<bool> Settings::get_bool(std::string_view key) const {
  const auto found = values_.find(key);
  if (found == values_.end()) return {};
  return is_yes(found->second);
}

bool Settings::get_bool(std::string_view key, bool other) const { return get_bool(key).value_or(other); }

void Settings::set(std::string_view key, std::string_view value) {
  values_.insert_or_assign(std::string(key), std::string(value));
}

void Settings::remove(std::string_view key) {
  const auto found = values_.find(key);
  if (found != values_.end()) values_.erase(found);
}

}  // namespace engine
