#include "games/packages.h"

#include <filesystem>

#include "default/default.h"

const std::vector<engine::PackageInfo>& all_packages() {
  static const std::vector<engine::PackageInfo> packages = {
      {.name = "default", .init = default_::init, .folder = "games/tarnwick_game/mods/default", .base = true},
  };
  return packages;
}

std::string source_folder() {
  namespace fs = std::filesystem;
  std::error_code error;
  for (fs::path at = fs::read_symlink("/proc/self/exe", error); at.has_relative_path(); at = at.parent_path())
    if (fs::exists(at / "games/packages.cpp", error)) return at;
  return {};
}
