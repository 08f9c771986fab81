#pragma once
#include <span>
#include <string>
#include <string_view>

struct Setting {
  enum class Kind { yes_or_no, number, position, text };

  std::string_view key;
  Kind kind;
  std::string_view usual;    // what holds while nobody has set it
  std::string_view meaning;  // as docs/settings.md says it
};

struct SettingSection {
  std::string_view title;
  std::span<const Setting> settings;
};

/// All settings that somebody reads, in the order of docs/settings.md.
std::span<const SettingSection> all_settings();

/// What is wrong with KEY=VALUE as a setting of the engine or of a package; empty when it can be used as it stands.
std::string setting_complaint(std::string_view key, std::string_view value);
