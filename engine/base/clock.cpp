/*
 * Supplies a clock that asks the system and one that moves only when told, and keeps the world's
 * time of day. Game time is summed in whole microseconds, while the time of day is a fraction
 * wrapped into one day.
 */
#include "engine/base/clock.h"

#include <chrono>
#include <cmath>
#include <ctime>

namespace engine {
namespace {

class RealClock final : public Clock {
 public:
  int64_t wall_time() override { return std::time(nullptr); }
  int64_t cpu_time() override {
    timespec t{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
    return int64_t(t.tv_sec) * 1'000'000 + t.tv_nsec / 1000;
  }
};

class ScriptedClock final : public Clock {
 public:
  int64_t wall_time() override { return kStart + micros_ / 1'000'000; }
  int64_t cpu_time() override { return ++readings_; }
  void stepped(int64_t microseconds) override { micros_ += microseconds; }

 private:
  static constexpr int64_t kStart = 1767225600;  // 2026-01-01, 0:00 UTC
  int64_t micros_ = 0, readings_ = 0;
};

}  // namespace

std::unique_ptr<Clock> real_clock() { return std::make_unique<RealClock>(); }
std::unique_ptr<Clock> scripted_clock() { return std::make_unique<ScriptedClock>(); }

double WorldTime::time_of_day() const { return time_of_day_; }

void WorldTime::set_time_of_day(double t) {
  if (!std::isfinite(t)) return;
  // Floor wraps both ways: 2.25 becomes 0.25, and -0.25 becomes 0.75.
  t -= std::floor(t);
  time_of_day_ = t < 1 ? t : 0;  // a hair below midnight rounds to 1
}

void WorldTime::advance(int64_t micros, double day_seconds) {
  micros_ += micros;
  // Holding the day, or a day length of 0 or less, stops the time of day but not micros_.
  if (!held_ && day_seconds > 0) set_time_of_day(time_of_day_ + double(micros) / 1e6 / day_seconds);
}

}  // namespace engine
