#pragma once
#include <deque>
#include <functional>
#include <string>
#include <utility>

#include "engine/content/content.h"

namespace engine {

/// Functions that all run, in order. Packages may walk the list and call single ones.
template <class F>
class Callbacks;
template <class R, class... A>
class Callbacks<R(A...)> {
 public:
  struct Entry {
    std::string package;
    std::function<R(A...)> call;
  };
  using Function = std::function<R(A...)>;
  explicit Callbacks(const Content& content) : content_(content) {}
  /// Registers by calling the list itself: `server.on_join([&](Player& p, ...) { ... })`.
  void operator()(Function f, bool first = false) {
    entries_.insert(first ? entries_.begin() : entries_.end(), Entry{content_.current_package, std::move(f)});
  }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }
  size_t size() const { return entries_.size(); }
  const Entry& operator[](size_t i) const { return entries_[i]; }

 private:
  const Content& content_;
  std::deque<Entry> entries_;  // one that runs stays where it is when others are added
};

}  // namespace engine
