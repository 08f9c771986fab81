#pragma once
#include <any>
#include <tuple>
#include <type_traits>
#include <utility>

namespace velmora {

class Mob;

/// A utility with its arguments, and how much a creature wants it: `return {0.6, flee, self.attacker};`.
/// A utility is a function of the creature that installs its work with `set_utility`.
class Bid {
 public:
  Bid() = default;
  template <class M, class... P>
  Bid(double score, void (*start)(M&, P...), std::type_identity_t<std::decay_t<P>>... args)
      : score(score), start_(Start(start)), args_(Args<P...>(std::move(args)...)), type_(&kType<M, P...>) {}

  explicit operator bool() const { return start_ != nullptr; }
  void run(Mob& mob) const { type_->run(*this, mob); }
  template <class M, class... P>
  bool is(void (*start)(M&, P...)) const {
    return start_ == Start(start);
  }
  bool is(void (*start)()) const { return start_ == start; }
  /// The same utility, whatever its arguments.
  bool like(const Bid& o) const { return start_ == o.start_; }
  /// With equal arguments, too; objects count as equal when they are the same.
  bool operator==(const Bid& o) const { return like(o) && (!start_ || type_->same(*this, o)); }

  double score = 0;

 private:
  using Start = void (*)();
  template <class... P>
  using Args = std::tuple<std::decay_t<P>...>;
  struct Type {
    void (*run)(const Bid&, Mob&);
    bool (*same)(const Bid&, const Bid&);
  };
  template <class M, class... P>
  static void run_as(const Bid& bid, Mob& mob) {
    auto args = *std::any_cast<Args<P...>>(&bid.args_);
    std::apply(
        [&](auto&... a) { reinterpret_cast<void (*)(M&, P...)>(bid.start_)(static_cast<M&>(mob), std::move(a)...); },
        args);
  }
  template <class... P>
  static bool same_args(const Bid& a, const Bid& b) {
    return *std::any_cast<Args<P...>>(&a.args_) == *std::any_cast<Args<P...>>(&b.args_);
  }
  template <class M, class... P>
  static constexpr Type kType{run_as<M, P...>, same_args<P...>};

  Start start_ = nullptr;
  std::any args_;
  const Type* type_ = nullptr;
};

/// An entry of a creature's utilities: a function that says what the creature would do now, and how much it wants to.
/// With a delay (seconds) the utility works only that often; motion goes on in between.
class Utility {
 public:
  template <class M>
  Utility(Bid (*wish)(M&), double step_delay = 0)
      : step_delay(step_delay),
        wish_(reinterpret_cast<void (*)()>(wish)),
        ask_([](void (*wish)(), Mob& mob) { return reinterpret_cast<Bid (*)(M&)>(wish)(static_cast<M&>(mob)); }) {}
  /// Names the utility too, for one that is also started directly: it stops as soon as the wish is gone.
  template <class M, class N, class... P>
  Utility(Bid (*wish)(M&), void (*start)(N&, P...), double step_delay = 0) : Utility(wish, step_delay) {
    start_ = reinterpret_cast<void (*)()>(start);
  }
  Bid wish(Mob& mob) const { return ask_(wish_, mob); }
  bool starts(const Bid& bid) const { return start_ && bid.is(start_); }

  double step_delay;

 private:
  void (*wish_)();
  void (*start_)() = nullptr;
  Bid (*ask_)(void (*wish)(), Mob& mob);
};

/// What a utility's work answers each time: whether it is done, and for how many seconds its entry then rests.
struct Progress {
  Progress(bool done = false, double cooldown = 0) : done(done), cooldown(cooldown) {}
  bool done;
  double cooldown;
};

}  // namespace velmora
