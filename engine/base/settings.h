#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// true, yes, on, 1 and y in any case.
bool is_yes(std::string_view text);

/// A live store text → text. Keys may hold colons; a read sees the latest value.
class Settings {
 public:
  /// Starts with the engine's own keys at their defaults.
  Settings();
  std::optional<std::string> get(std::string_view key) const;
  double get_number(std::string_view key, double other) const;
  double get_number(std::string_view key) const;  // the engine's own keys, with their defaults
  bool get_bool(std::string_view key, bool other) const;
  std::optional<bool> get_bool(std::string_view key) const;
  void set(std::string_view key, std::string_view value);
  void remove(std::string_view key);
  const std::map<std::string, std::string, std::less<>>& all() const { return values_; }

 private:
  std::map<std::string, std::string, std::less<>> values_;
};

}  // namespace engine
