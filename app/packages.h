#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/packages.h"

/// All packages of the game, in the order in which they load unless their needs say else.
const std::vector<engine::PackageInfo>& all_packages();

/// What the menu says of the base game (`tarnwick_game`) and of the packages outside it.
struct PackageText {
  std::string_view title{}, sentence{};
};
PackageText package_text(std::string_view name);

/// The source tree that this program was built in: packages keep read-only texts there.
std::string source_folder();
