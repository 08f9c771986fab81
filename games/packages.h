#pragma once
#include <string>
#include <vector>

#include "engine/content/packages.h"

/// All packages of the game, in the order in which they load unless their needs say else.
const std::vector<engine::PackageInfo>& all_packages();

/// The source tree that this program was built in: packages keep read-only texts there.
std::string source_folder();
