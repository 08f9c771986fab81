#pragma once
#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// In recipes and lists of names `group:NAME` stands for whatever is in that group.
constexpr bool is_group(std::string_view name) { return name.starts_with("group:"); }

/// A name that stands in thousands of places: its text is kept once, as long as the program runs.
class SharedName {
 public:
  SharedName() = default;
  SharedName(const char* name) : SharedName(std::string_view(name)) {}
  SharedName(const std::string& name) : SharedName(std::string_view(name)) {}
  SharedName(std::string_view name);
  const std::string& text() const { return *text_; }
  bool empty() const { return text_->empty(); }
  bool operator==(const SharedName&) const = default;

 private:
  static const std::string kNone;
  const std::string* text_ = &kNone;
};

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
  NameList();
  NameList(const char* text) : NameList(std::string_view(text)) {}
  NameList(std::string_view text);
  NameList(const std::string& text) : NameList(std::string_view(text)) {}
  NameList(std::initializer_list<std::string_view> texts);
  NameList(const Names& names);
  NameList(std::vector<std::string> names);
  NameList(const NameList&);
  NameList(NameList&&) noexcept;
  NameList& operator=(const NameList&);
  NameList& operator=(NameList&&) noexcept;
  ~NameList();
  void add(std::string_view text);
  bool contains(std::string_view name) const;
};

}  // namespace engine
