/*
 * Matches what somebody typed with the names in the content. Lists of names are gathered from
 * items, nodes or entities, and then either searched for the exact name behind the package or
 * ranked by closeness for a hint. The lists hold views and own no text, so whatever owns the names
 * has to outlive them. Their order matters, since both kinds of search favour the earlier of equal
 * matches.
 */
#include "app/names.h"

#include <algorithm>
#include <numeric>

#include "engine/base/text.h"

namespace console {
namespace {

/// How many letters have to be changed, added, left out or exchanged with their neighbour to get from one to the other.
size_t slips_between(std::string_view a, std::string_view b) {
  // Three rows of the edit distance table are enough: `before` for i - 2 letters of a, `last` for
  // i - 1 and `now` for i. The exchange of neighbours needs the oldest: `troch` to `torch` counts
  // 1 with it and 2 without.
  std::vector<size_t> before, last(b.size() + 1), now(b.size() + 1);
  std::iota(last.begin(), last.end(), size_t(0));
  for (size_t i = 1; i <= a.size(); ++i) {
    now[0] = i;
    for (size_t j = 1; j <= b.size(); ++j) {
      now[j] = std::min({last[j] + 1, now[j - 1] + 1, last[j - 1] + (a[i - 1] != b[j - 1])});
      if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1]) now[j] = std::min(now[j], before[j - 2] + 1);
    }
    before = std::exchange(last, now);
  }
  return last[b.size()];
}

/// Present names first, then old ones.
template <class Wanted>
Known names_of(const engine::Content& content, const Wanted& wanted) {
  Known names;
  for (const engine::ItemDef& def : content.items())
    if (!def.name.empty() && wanted(def)) names.push_back(def.name);
  for (const auto& [old, name] : content.aliases())
    if (const engine::ItemDef* const def = content.find(old); def && !def->name.empty() && wanted(*def))
      names.push_back(old);
  return names;
}

}  // namespace

// Without a colon, find gives npos and npos + 1 wraps to 0, so `air` stays whole.
std::string_view short_name(std::string_view name) { return name.substr(name.find(':') + 1); }

bool has_word(std::string_view name, std::string_view word) {
  const std::vector<std::string> words = engine::split(short_name(name), '_');
  return std::find(words.begin(), words.end(), word) != words.end();
}

Known item_names(const engine::Content& content) {
  return names_of(content, [](const auto&) { return true; });
}
Known node_names(const engine::Content& content) {
  return names_of(content, [](const auto& def) { return def.is_node(); });
}
Known entity_names(const engine::Content& content) {
  Known names;
  for (const engine::EntityDef& def : content.entities()) names.push_back(def.name);
  return names;
}

std::string_view find_short(const Known& names, std::string_view word) {
  const auto found = std::find_if(names.begin(), names.end(), [&](auto name) { return short_name(name) == word; });
  return found == names.end() || word.empty() ? std::string_view() : *found;
}

std::string perhaps(const Known& names, std::string_view typed) {
  const std::string_view word = short_name(typed);
  if (word.empty()) return {};
  // Five letters allow 1 slip, six allow 2, twelve allow 3.
  const size_t most = 1 + word.size() / 6;  // slips
  std::vector<std::pair<size_t, std::string_view>> near;
  for (const std::string_view name : names) {
    const std::string_view own = short_name(name);
    const bool as_long = own.size() <= word.size() + most && word.size() <= own.size() + most;
    const bool of_package = own.size() < name.size() && name.substr(0, name.size() - own.size() - 1) == word;
    if (own == word)
      near.emplace_back(0, name);
    else if (of_package || has_word(name, word))
      near.emplace_back(1, name);
    else if (const size_t slips = as_long ? slips_between(own, word) : most + 1; slips <= most)
      near.emplace_back(1 + slips, name);
  }
  // Stable, so that at equal distance present names stay before old ones. The distance is 0 for
  // the name itself, 1 for its package or a word in it and 1 + slips for a misspelling; only names
  // at the least distance are offered.
  std::ranges::stable_sort(near, {}, [](const auto& found) { return found.first; });
  std::vector<std::string> best;
  for (const auto& [far, name] : near)
    if (best.size() < 3 && far == near.front().first && std::ranges::find(best, name) == best.end())
      best.emplace_back(name);
  return best.empty() ? "" : "; perhaps " + engine::join(best, " or ");
}

}  // namespace console
