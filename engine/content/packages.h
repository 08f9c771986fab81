#pragma once
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

#include "engine/base/names.h"
#include "engine/base/slot.h"
#include "engine/content/forward.h"

namespace engine {

/// A row in the list of all packages. The order is fixed: by needs, then by place in that list.
struct PackageInfo {
  std::string_view name;
  Slot<void(Server&)> init;
  Names needs;
  std::string_view folder;     // from the source tree's root
  bool base = false;           // part of the base game
  bool off = false;            // only when a world switches it on
  bool first = false;          // then loads before all others
  std::string_view generator;  // is a world of its own, made by this one
};

/// Base of a package's table of public functions and data.
struct Package {
  virtual ~Package() = default;
};

/// Which packages are on, in what order they load, and their tables.
class Packages {
 public:
  /// Makes a package's table.
  template <class T>
  T& add() {
    return static_cast<T&>(put(typeid(T), std::make_unique<T>()));
  }
  /// Another package's table, or none when it is off or not loaded yet.
  template <class T>
  T* find() const {
    return static_cast<T*>(table(typeid(T)));
  }
  /// The same for what this package needs.
  template <class T>
  T& get() const {
    if (T* table = find<T>()) return *table;
    not_loaded(typeid(T));
  }
  /// Which packages are on.
  bool has(std::string_view name) const;
  /// The package's folder, for read-only texts.
  std::string path(std::string_view name) const;

  /// Which of `all` load, in order. `only` empty: all that are on by default. A name that the game doesn't have
  /// throws; a package whose needs are off is off too. `base` stands for the whole base game.
  void choose(const std::vector<PackageInfo>& all, const std::vector<std::string>& only,
              const std::vector<std::string>& with, const std::vector<std::string>& without);
  const std::vector<PackageInfo>& chosen() const { return chosen_; }
  /// What the packages' folders are counted from.
  std::string source_folder;

 private:
  Package& put(const std::type_info& type, std::unique_ptr<Package> table);
  Package* table(const std::type_info& type) const;
  [[noreturn]] static void not_loaded(const std::type_info& type);

  std::vector<PackageInfo> chosen_;
  std::map<std::type_index, std::unique_ptr<Package>> tables_;
};

}  // namespace engine
