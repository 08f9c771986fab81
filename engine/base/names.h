#pragma once
#include <algorithm>
#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A list of names in a constexpr table: up to four texts, names parted by blanks.
class Names {
 public:
  constexpr Names() = default;
  constexpr Names(const char* a) : texts_{a} {}
  constexpr Names(std::string_view a, std::string_view b = {}, std::string_view c = {}, std::string_view d = {})
      : texts_{a, b, c, d} {}
  constexpr bool empty() const { return texts_ == std::array<std::string_view, 4>{}; }
  constexpr const std::array<std::string_view, 4>& texts() const { return texts_; }

 private:
  std::array<std::string_view, 4> texts_{};
};

/// A list of names in a definition. Every text it is made of may hold several, parted by blanks.
class NameList : public std::vector<std::string> {
 public:
  NameList() = default;
  NameList(const char* text) { add(text); }
  NameList(std::string_view text) { add(text); }
  NameList(const std::string& text) { add(text); }
  NameList(std::initializer_list<std::string_view> texts) {
    for (auto t : texts) add(t);
  }
  NameList(const Names& names) {
    for (auto t : names.texts()) add(t);
  }
  NameList(std::vector<std::string> names) : vector(std::move(names)) {}
  void add(std::string_view text) {
    while (!text.empty()) {
      const size_t end = std::min(text.find(' '), text.size());
      if (end > 0) emplace_back(text.substr(0, end));
      text.remove_prefix(std::min(end + 1, text.size()));
    }
  }
  bool contains(std::string_view name) const {
    for (auto& n : *this)
      if (n == name) return true;
    return false;
  }
};

}  // namespace engine
