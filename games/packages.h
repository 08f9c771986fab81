#pragma once
#include <vector>

#include "engine/content/packages.h"

/// All packages of the game, in the order in which they load unless their needs say else.
const std::vector<engine::PackageInfo>& all_packages();
