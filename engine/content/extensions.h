#pragma once
#include <any>
#include <utility>
#include <vector>

namespace engine {

/// What packages hang on nodes, items, entities and players: one struct a type. The engine stores and never reads them.
class Extensions {
 public:
  template <class T>
  T* find() {
    for (auto& [type, value] : values_)
      if (type == &kTag<T>) return std::any_cast<T>(&value);
    return nullptr;
  }
  template <class T>
  const T* find() const {
    return const_cast<Extensions*>(this)->find<T>();
  }
  /// The one of that type, made when missing.
  template <class T>
  T& get() {
    if (T* present = find<T>()) return *present;
    return *std::any_cast<T>(&values_.emplace_back(&kTag<T>, T()).second);
  }
  /// Adds or replaces; `.extensions = Extensions().with(Soil{...}).with(...)` in a definition.
  template <class T>
  Extensions with(T value) && {
    get<T>() = std::move(value);
    return std::move(*this);
  }
  template <class T>
  void remove() {
    std::erase_if(values_, [](auto& entry) { return entry.first == &kTag<T>; });
  }

 private:
  template <class T>
  static constexpr char kTag = 0;
  std::vector<std::pair<const char*, std::any>> values_;
};

}  // namespace engine
