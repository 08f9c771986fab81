#include "games/packages.h"

#include "default/default.h"

const std::vector<engine::PackageInfo>& all_packages() {
  static const std::vector<engine::PackageInfo> packages = {
      {.name = "default", .init = default_::init, .folder = "games/tarnwick_game/mods/default", .base = true},
  };
  return packages;
}
