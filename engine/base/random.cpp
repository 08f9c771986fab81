/*
 * Turns a 64-bit state into 32-bit draws and builds fractions, whole numbers within bounds and
 * chances on them. Each of these goes through next() or looks at the mode itself, so a forced mode
 * reaches them all.
 */
#include "engine/base/random.h"

#include <limits>

namespace engine {

void Random::seed(uint64_t seed) {
  state_ = 0;
  inc_ = 109;
  // A forced mode makes next() return before it touches the state, so seeding has to run in fair
  // mode.
  const Mode mode = mode_;
  mode_ = Mode::fair;
  next();
  state_ += seed;
  next();
  mode_ = mode;
}

uint32_t Random::next() {
  if (mode_ != Mode::fair) return mode_ == Mode::high ? std::numeric_limits<uint32_t>::max() : 0;
  const uint64_t old = state_;
  state_ = old * 6364136223846793005u + inc_;
  const auto shifted = uint32_t(((old >> 18) ^ old) >> 27);
  const auto turn = uint32_t(old >> 59);
  return shifted >> turn | shifted << (-turn & 31);
}

double Random::operator()() {
  // 27 and 26 bits make the 53 that a double holds exactly, so the highest result is 1 - 2^-53.
  const uint64_t high = next() >> 5, low = next() >> 6;
  return double(high << 26 | low) * 0x1p-53;
}

int64_t Random::operator()(int64_t a, int64_t b) {
  if (b <= a) return a;
  if (mode_ != Mode::fair) return mode_ == Mode::high ? b : a;
  const uint64_t count = uint64_t(b) - uint64_t(a) + 1;  // 0 for all there are
  const auto draw = [&] { return count >> 32 == 0 && count != 0 ? next() : uint64_t(next()) << 32 | next(); };
  if (count == 0) return int64_t(draw());
  // The first few draws are skipped, so that as many remain for each result.
  const uint64_t skipped = count >> 32 == 0 ? -uint32_t(count) % uint32_t(count) : -count % count;
  // For a count of 6, 2^32 % 6 is 4: draws 0 to 3 are skipped, and what remains divides evenly by
  // 6.
  uint64_t drawn = draw();
  while (drawn < skipped) drawn = draw();
  return int64_t(uint64_t(a) + drawn % count);
}

bool Random::chance(double n) { return n <= 1 || (*this)() < 1 / n; }

}  // namespace engine
