#pragma once
#include <functional>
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

}  // namespace engine
