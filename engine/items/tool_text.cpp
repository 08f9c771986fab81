/*
 * Turns tool capabilities into a serialized table and back. A text that doesn't yield a table
 * reads as nothing at all, while a single missing or unfit field falls back to a default or is
 * left out. Both directions spell out the same keys, so a key changed in one must be changed in
 * the other.
 */
#include "engine/items/tool_text.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

// Infinity and NaN give way to `other` too.
double number(const Value& value, double other) {
  const double read = value.number_or(other);
  return std::isfinite(read) ? read : other;
}
// The clamp has to come before the cast, as a double beyond the range of int can't be converted:
// 1e12 becomes 1000000000, −5 becomes 0 and 2.7 becomes 2.
int whole(const Value& value, int other) { return int(std::clamp(number(value, other), 0.0, 1e9)); }

DigGroup read_dig_group(const Value& from) {
  DigGroup group{.uses = whole(from["uses"], 0), .maxlevel = whole(from["maxlevel"], 1)};
  // Ratings are cut to whole numbers, so 2.9 is filed under 2. The bound keeps that cast in range
  // and also turns away a NaN key.
  if (const Table* const times = from["times"].table())
    for (const auto& [rating, seconds] : *times)
      if (const auto* const key = std::get_if<double>(&rating); key && std::abs(*key) < 1e9 && seconds.number())
        group.times[int(*key)] = std::max(0.0, number(seconds, 0));
  return group;
}

}  // namespace

std::string write_tool(const ToolCapabilities& tool) {
  Table dig_groups, damage_groups;
  for (const auto& [name, group] : tool.dig_groups) {
    Table times;
    for (const auto& [rating, seconds] : group.times) times.emplace(rating, seconds);
    dig_groups.emplace(name, Table{{"times", times}, {"uses", group.uses}, {"maxlevel", group.maxlevel}});
  }
  for (const auto& [name, damage] : tool.damage_groups) damage_groups.emplace(name, damage);
  Table table{{"full_punch_interval", tool.full_punch_interval},
              {"max_drop_level", tool.max_drop_level},
              {"dig_groups", dig_groups},
              {"damage_groups", damage_groups}};
  // Left out when unset, so that read_tool() leaves it unset as well instead of making it 0.
  if (tool.punch_attack_uses) table.set("punch_attack_uses", *tool.punch_attack_uses);
  return serialize(table);
}

std::optional<ToolCapabilities> read_tool(std::string_view text) {
  const auto from = deserialize(text);
  if (!from || !from->table()) return {};
  const Value& value = *from;
  ToolCapabilities tool;
  tool.full_punch_interval = std::max(0.0, number(value["full_punch_interval"], tool.full_punch_interval));
  tool.max_drop_level = whole(value["max_drop_level"], 0);
  if (value["punch_attack_uses"].number()) tool.punch_attack_uses = whole(value["punch_attack_uses"], 0);
  if (const Table* const groups = value["dig_groups"].table())
    for (const auto& [name, group] : *groups)
      if (const auto* const key = std::get_if<std::string>(&name)) tool.dig_groups[*key] = read_dig_group(group);
  if (const Table* const groups = value["damage_groups"].table())
    for (const auto& [name, damage] : *groups)
      if (const auto* const key = std::get_if<std::string>(&name)) tool.damage_groups[*key] = number(damage, 0);
  return tool;
}

}  // namespace engine
