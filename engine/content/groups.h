#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

/// Group ratings as written, fractions and 0 kept: `{"cracky=3 stone=1"}`, or pairs. A name alone means 1.
class Groups {
 public:
  Groups();
  Groups(const Groups&);
  Groups(Groups&&) noexcept;
  Groups& operator=(const Groups&);
  Groups& operator=(Groups&&) noexcept;
  ~Groups();
  Groups(const char* text) : Groups(std::string_view(text)) {}
  Groups(std::string_view text);
  Groups(const std::string& text) : Groups(std::string_view(text)) {}
  Groups(std::initializer_list<std::pair<std::string_view, double>> pairs);
  /// The rating; 0 when there is none.
  double operator[](std::string_view name) const;
  std::optional<double> find(std::string_view name) const;
  /// Whether the rating is not 0.
  bool has(std::string_view name) const { return (*this)[name] != 0; }
  void set(std::string_view name, double rating);
  void remove(std::string_view name);
  bool empty() const { return ratings_.empty(); }
  size_t size() const { return ratings_.size(); }
  auto begin() const { return ratings_.begin(); }
  auto end() const { return ratings_.end(); }
  bool operator==(const Groups&) const = default;

 private:
  std::vector<std::pair<std::string, double>> ratings_;  // by name
};

}  // namespace engine
