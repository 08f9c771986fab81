#pragma once
#include <cstddef>
#include <type_traits>
#include <utility>

namespace engine {

/// A function as a slot keeps it. Copying and deleting one looks the same whatever its signature, so that it is
/// compiled once and not in every file that has a definition.
class KeptFunction {
 public:
  KeptFunction() = default;
  KeptFunction(const KeptFunction& o);
  KeptFunction(KeptFunction&& o) noexcept;
  KeptFunction& operator=(const KeptFunction& o);
  KeptFunction& operator=(KeptFunction&& o) noexcept;
  ~KeptFunction();
  explicit operator bool() const { return kept_ != nullptr; }
  /// Whether this is a copy of the other, as far as its code goes.
  bool is_like(const KeptFunction& o) const { return manage_ == o.manage_; }

 protected:
  template <class F>
  void keep(F f) {
    kept_ = new F(std::move(f));
    manage_ = copy_or_delete<F>;
  }
  void* kept() const { return kept_; }

 private:
  template <class F>
  static void* copy_or_delete(void* kept, bool copy) {
    if (copy) return new F(*static_cast<const F*>(kept));
    delete static_cast<F*>(kept);
    return nullptr;
  }

  void* kept_ = nullptr;
  void* (*manage_)(void* kept, bool copy) = nullptr;
};

/// A function that others may replace or wrap. An empty one does nothing and answers a default value.
template <class F>
class Slot;
template <class R, class... A>
class Slot<R(A...)> : public KeptFunction {
 public:
  Slot() = default;
  Slot(std::nullptr_t) {}
  template <class F>
  requires(!std::is_same_v<F, Slot> && std::is_invocable_v<F&, A...>) Slot(F f) {
    if constexpr (requires { f.operator bool(); })
      if (!f) return;  // another empty slot
    keep(std::move(f));
    call_ = call<F>;
  }

  R operator()(A... a) const {
    if (kept()) return call_(kept(), std::forward<A>(a)...);
    return R();
  }
  /// Puts `w` in its place; `w` gets the former function as its first argument.
  template <class W>
  void wrap(W w) {
    *this = [former = Slot(std::move(*this)), w = std::move(w)](A... a) -> R {
      return w(former, std::forward<A>(a)...);
    };
  }

 private:
  template <class F>
  static R call(void* f, A&&... a) {
    return R((*static_cast<F*>(f))(std::forward<A>(a)...));
  }
  R (*call_)(void* kept, A&&... a) = nullptr;
};

}  // namespace engine
