#pragma once
#include <deque>
#include <functional>
#include <string>
#include <type_traits>
#include <utility>

namespace engine {

/// A function that others may replace or wrap. An empty one does nothing and answers a default value.
template <class F>
class Slot;
template <class R, class... A>
class Slot<R(A...)> {
 public:
  Slot() = default;
  Slot(std::nullptr_t) {}
  template <class F>
  requires(!std::is_same_v<std::decay_t<F>, Slot>) Slot(F f) : f_(std::move(f)) {}
  explicit operator bool() const { return bool(f_); }
  R operator()(A... a) const {
    if (f_) return f_(std::forward<A>(a)...);
    return R();
  }
  /// Puts `w` in its place; `w` gets the former function as its first argument.
  template <class W>
  void wrap(W w) {
    f_ = [former = Slot(std::move(*this)), w = std::move(w)](A... a) -> R { return w(former, std::forward<A>(a)...); };
  }

 private:
  std::function<R(A...)> f_;
};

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
  /// Registers by calling the list itself: `server.on_join([&](Player& p, ...) { ... })`.
  void operator()(Function f, bool first = false) {
    Entry entry{current_package ? *current_package : std::string(), std::move(f)};
    entries_.insert(first ? entries_.begin() : entries_.end(), std::move(entry));
  }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }
  size_t size() const { return entries_.size(); }
  const Entry& operator[](size_t i) const { return entries_[i]; }
  /// Whose name new entries carry; set by the server.
  const std::string* current_package = nullptr;

 private:
  std::deque<Entry> entries_;  // one that runs stays where it is when others are added
};

}  // namespace engine
