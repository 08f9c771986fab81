/*
 * Lists the packages that can be loaded and finds the source tree at run time. The table is a
 * constant array, copied once into a vector that callers share by reference. The folders in it are
 * relative paths, while source_folder() gives the root in which this very file is found.
 */
#include "games/packages.h"

#include <filesystem>

#include "butterflies/butterflies.h"
#include "default/default.h"
#include "dye/dye.h"
#include "env_sounds/env_sounds.h"
#include "farming/farming.h"
#include "fireflies/fireflies.h"
#include "flowers/flowers.h"
#include "soloquarry/soloquarry.h"
#include "stairs/stairs.h"
#include "weather/weather.h"
#include "wool/wool.h"

namespace {

#define BASE_GAME "games/tarnwick_game/mods/"

// `needs` holds names separated by spaces, and each entry stands after those it needs. Adjacent
// literals join, so BASE_GAME "dye" is one path.
const engine::PackageInfo kPackages[] = {
    {.name = "default", .init = default_::init, .folder = BASE_GAME "default", .base = true},
    {.name = "stairs", .init = stairs::init, .needs = "default", .folder = BASE_GAME "stairs", .base = true},
    {.name = "farming", .init = farming::init, .needs = "default stairs", .folder = BASE_GAME "farming", .base = true},
    {.name = "flowers", .init = flowers::init, .needs = "default", .folder = BASE_GAME "flowers", .base = true},
    {.name = "dye", .init = dye::init, .folder = BASE_GAME "dye", .base = true},
    {.name = "wool", .init = wool::init, .needs = "default dye", .folder = BASE_GAME "wool", .base = true},
    {.name = "fireflies", .init = fireflies::init, .needs = "default", .folder = BASE_GAME "fireflies", .base = true},
    {.name = "butterflies", .init = butterflies::init, .needs = "default flowers fireflies", .folder = BASE_GAME "butterflies", .base = true},
    {.name = "weather", .init = weather::init, .folder = BASE_GAME "weather", .base = true},
    {.name = "env_sounds", .init = env_sounds::init, .needs = "default", .folder = BASE_GAME "env_sounds", .base = true},
    {.name = "soloquarry", .init = soloquarry::init, .folder = "mods/soloquarry", .off = true, .first = true},
};

#undef BASE_GAME

}  // namespace

// The vector is built on the first call and lives until the program ends, so the reference stays
// valid.
const std::vector<engine::PackageInfo>& all_packages() {
  static const std::vector<engine::PackageInfo> packages(std::begin(kPackages), std::end(kPackages));
  return packages;
}

std::string source_folder() {
  namespace fs = std::filesystem;
  std::error_code error;
  // Climbs from the running executable: for /a/build/game it tries that path, then /a/build, then
  // /a, and the nearest match wins. The root itself has no relative part and ends the loop, as
  // does the empty path from a failed link lookup. The error argument keeps both calls from
  // throwing on file system errors.
  for (fs::path at = fs::read_symlink("/proc/self/exe", error); at.has_relative_path(); at = at.parent_path())
    if (fs::exists(at / "games/packages.cpp", error)) return at;
  return {};
}
