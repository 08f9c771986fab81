/*
 * Holds group ratings in a vector sorted by name. Both the text and the pair constructor hand
 * their ratings to `set`, which keeps that order and lets a later rating replace an earlier one.
 * Look-ups walk the vector and compare names.
 */
#include "engine/content/groups.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "engine/base/names.h"

namespace engine {

Groups::Groups() = default;
Groups::Groups(const Groups&) = default;
Groups::Groups(Groups&&) noexcept = default;
Groups& Groups::operator=(const Groups&) = default;
Groups& Groups::operator=(Groups&&) noexcept = default;
Groups::~Groups() = default;

Groups::Groups(std::string_view text) {
  for (const std::string& word : NameList(text)) {
    const size_t equals = word.find('=');
    double rating = 1;
    if (equals != std::string::npos) {
      const char* const end = word.data() + word.size();
      const auto [at, error] = std::from_chars(word.data() + equals + 1, end, rating);
      // The number must reach the word's end: `cracky=3` passes, while `cracky=` and `cracky=3x`
      // throw.
      if (error != std::errc() || at != end) throw std::invalid_argument("groups: no rating in \"" + word + "\"");
    }
    set(std::string_view(word).substr(0, equals), rating);
  }
}

Groups::Groups(std::initializer_list<std::pair<std::string_view, double>> pairs) {
  for (const auto& [name, rating] : pairs) set(name, rating);
}

double Groups::operator[](std::string_view name) const {
  for (const auto& [group, rating] : ratings_)
    if (group == name) return rating;
  return 0;
}

// Unlike operator[], this tells a stored 0 from a missing group.
std::optional<double> Groups::find(std::string_view name) const {
  for (const auto& [group, rating] : ratings_)
    if (group == name) return rating;
  return {};
}

void Groups::set(std::string_view name, double rating) {
  // Insertion at the sorted place makes the defaulted == ignore the order in which groups were
  // written.
  const auto at = std::lower_bound(ratings_.begin(), ratings_.end(), name, [](auto& r, auto n) { return r.first < n; });
  if (at != ratings_.end() && at->first == name)
    at->second = rating;
  else
    ratings_.emplace(at, name, rating);
}

void Groups::remove(std::string_view name) {
  std::erase_if(ratings_, [&](auto& r) { return r.first == name; });
}

}  // namespace engine
