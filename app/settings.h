#pragma once
#include <string>
#include <string_view>

/// What is wrong with KEY=VALUE as a setting of the engine or of a package; empty when it can be used as it stands.
std::string setting_complaint(std::string_view key, std::string_view value);
