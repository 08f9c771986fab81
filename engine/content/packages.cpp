/*
 * Settles which packages run and in what order, and keeps their tables by C++ type. `choose`
 * checks the whole list, gathers what is asked for, takes away what is off together with whatever
 * needs it, and lays the rest into `chosen_` so that needs come first. `has` and `path` read
 * `chosen_`, and `choose` itself relies on `has` while it fills the list.
 */
#include "engine/content/packages.h"

#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <set>

namespace engine {

// A second table of the same type replaces and destroys the first, so references to that one are
// dead afterwards.
Package& Packages::put(const std::type_info& type, std::unique_ptr<Package> table) {
  return *(tables_[std::type_index(type)] = std::move(table));
}
Package* Packages::table(const std::type_info& type) const {
  const auto found = tables_.find(std::type_index(type));
  return found == tables_.end() ? nullptr : found->second.get();
}
void Packages::not_loaded(const std::type_info& type) {
  throw std::logic_error(std::string("package not loaded: ") + type.name());
}

bool Packages::has(std::string_view name) const {
  return std::any_of(chosen_.begin(), chosen_.end(), [&](const PackageInfo& p) { return p.name == name; });
}

std::string Packages::path(std::string_view name) const {
  for (const PackageInfo& package : chosen_)
    if (package.name == name)
      return source_folder.empty() ? std::string(package.folder) : fmt::format("{}/{}", source_folder, package.folder);
  return "";
}

void Packages::choose(const std::vector<PackageInfo>& all, const std::vector<std::string>& only,
                      const std::vector<std::string>& with, const std::vector<std::string>& without) {
  std::map<std::string_view, const PackageInfo*> by_name;
  // Mistakes in the names are gathered and thrown together, before `chosen_` is touched, so the
  // earlier choice survives them.
  std::string wrong;
  for (const PackageInfo& package : all)
    if (!by_name.emplace(package.name, &package).second)
      wrong += fmt::format("\n  {} is in the list twice", package.name);
  for (const PackageInfo& package : all)
    for (const std::string& need : NameList(package.needs))
      if (!by_name.contains(need))
        wrong += fmt::format("\n  {} needs {}, which the game doesn't have", package.name, need);
  for (const auto* names : {&only, &with, &without})
    for (const std::string& name : *names)
      if (name != "base" && !by_name.contains(name)) wrong += fmt::format("\n  the game has no package {}", name);
  if (!wrong.empty()) throw std::invalid_argument("packages:" + wrong);

  const auto named = [](const std::vector<std::string>& names, const PackageInfo& package) {
    return std::any_of(names.begin(), names.end(),
                       [&](auto& n) { return n == package.name || (package.base && n == "base"); });
  };

  // Packages asked for by name bring what they need.
  std::set<const PackageInfo*> on;
  const std::function<void(const PackageInfo&)> want = [&](const PackageInfo& package) {
    if (!on.insert(&package).second) return;
    for (const std::string& need : NameList(package.needs)) want(*by_name.at(need));
  };
  for (const PackageInfo& package : all)
    if (named(only, package) || named(with, package)) want(package);
  // Packages that are on by default don't bring their needs: when one needs a package that is
  // `off` and that nobody asked for, both are dropped below.
  if (only.empty())
    for (const PackageInfo& package : all)
      if (!package.off) on.insert(&package);

  // Whoever needs one that is off is off too.
  std::set<const PackageInfo*> off;
  const std::function<void(const PackageInfo&)> drop = [&](const PackageInfo& package) {
    if (!off.insert(&package).second) return;
    for (const PackageInfo& other : all)
      if (NameList(other.needs).contains(package.name)) drop(other);
  };
  // A package named in both `with` and `without` ends up off.
  for (const PackageInfo& package : all)
    if (named(without, package) || !on.contains(&package)) drop(package);

  chosen_.clear();
  std::set<const PackageInfo*> seen;
  // A package goes in after its needs. One that is in `seen` but not in `chosen_` is still waiting
  // for its needs, so meeting it again means a circle. `off` needs no check here, since `drop` has
  // already spread from each need to those that need it.
  const std::function<void(const PackageInfo&)> load = [&](const PackageInfo& package) {
    if (has(package.name)) return;
    if (!seen.insert(&package).second)
      throw std::invalid_argument(fmt::format("packages: {} needs itself, by way of others", package.name));
    for (const std::string& need : NameList(package.needs)) load(*by_name.at(need));
    chosen_.push_back(package);
  };
  // Needs go even before `first`: with A, B and C in the list, B being `first` and needing C, the
  // order is C, B, A.
  for (const bool first : {true, false})
    for (const PackageInfo& package : all)
      if (package.first == first && !off.contains(&package)) load(package);
}

}  // namespace engine
