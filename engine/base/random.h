#pragma once
#include <cstddef>
#include <cstdint>

namespace engine {

/// PCG32: equal on every machine. `server.random` is the shared source; others are private.
class Random {
 public:
  explicit Random(uint64_t seed = 0) { this->seed(seed); }
  void seed(uint64_t seed);
  /// 0 ≤ x < 1.
  double operator()();
  /// A whole number from a to b, both included.
  int64_t operator()(int64_t a, int64_t b);
  /// Evenly in a ≤ x < b, of real numbers.
  double between(double a, double b) { return a + (b - a) * (*this)(); }
  /// Any of a list that isn't empty.
  template <class List>
  auto& pick(List& all) {
    return all[size_t((*this)(0, int64_t(all.size()) - 1))];
  }
  /// True 1 in n; n is real, n ≤ 1 always.
  bool chance(double n);
  uint32_t next();

  /// `high` and `low` make every draw the highest or the lowest possible; with `low` every "1 in n" comes true.
  enum class Mode { fair, high, low };
  void set_mode(Mode mode) { mode_ = mode; }
  Mode mode() const { return mode_; }

 private:
  uint64_t state_ = 0, inc_ = 1;
  Mode mode_ = Mode::fair;
};

}  // namespace engine
