// How the screens see packages.
#include <algorithm>

#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

int place_of(const Package& package) { return package.type == "game" ? 0 : package.type == "txp" ? 1 : 2; }

}  // namespace

std::string plain(std::string_view text) {
  std::string plain = remove_controls(strip_escapes(text), "\n");
  std::erase(plain, '\xFF');  // in no valid text, and a mark to whoever builds forms
  return plain;
}

std::string title_of(const Package& package) {
  const std::string title = plain(package.title);
  return trim(title).empty() ? plain(package.name) : title;
}

std::vector<Package> installed_packages(Ui& ui) {
  std::vector<Package> packages = ui.outside.packages();
  std::ranges::stable_sort(
      packages, {}, [](const Package& package) { return std::pair(place_of(package), lower(title_of(package))); });
  return packages;
}

}  // namespace mainmenu
