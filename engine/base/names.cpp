/*
 * Keeps one copy of each shared name for the whole program, and splits texts at blanks into lists
 * of names.
 */
#include "engine/base/names.h"

#include <algorithm>
#include <mutex>
#include <set>

namespace engine {

const std::string SharedName::kNone;
SharedName::SharedName(std::string_view name) {
  static std::mutex mutex;
  static std::set<std::string, std::less<>> names;
  if (name.empty()) return;
  const std::lock_guard lock(mutex);
  const auto known = names.find(name);
  // A set's nodes never move, so the pointer stays good as names are added. Equal texts get the
  // same pointer, which is why comparing pointers is enough for ==.
  text_ = &*(known == names.end() ? names.emplace(name).first : known);
}

NameList::NameList() = default;
NameList::NameList(std::string_view text) { add(text); }
NameList::NameList(std::initializer_list<std::string_view> texts) {
  for (const std::string_view text : texts) add(text);
}
NameList::NameList(const Names& names) {
  for (const std::string_view text : names.texts()) add(text);
}
// Taken as they are: unlike the other constructors from text, this one doesn't split at blanks.
NameList::NameList(std::vector<std::string> names) : vector(std::move(names)) {}
NameList::NameList(const NameList&) = default;
NameList::NameList(NameList&&) noexcept = default;
NameList& NameList::operator=(const NameList&) = default;
NameList& NameList::operator=(NameList&&) noexcept = default;
NameList::~NameList() = default;

void NameList::add(std::string_view text) {
  while (!text.empty()) {
    const size_t end = std::min(text.find(' '), text.size());
    // Blanks in a row give empty pieces, which are skipped: "a  b" adds a and b.
    if (end > 0) emplace_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
}

bool NameList::contains(std::string_view name) const { return std::find(begin(), end(), name) != end(); }

}  // namespace engine
