#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <memory>

namespace engine {

/// The outside's clocks. Tests and scripts inject their own.
class Clock {
 public:
  virtual ~Clock() = default;
  /// Seconds since 1970.
  virtual int64_t wall_time() = 0;
  /// Microseconds of some processor clock.
  virtual int64_t cpu_time() = 0;
  /// Told of each step, so that an injected clock can move with the game.
  virtual void stepped(int64_t /*microseconds*/) {}
};
/// Seconds as the clocks count them, however many; what is longer never ends anyway.
inline int64_t micros(double seconds) { return std::llround(std::clamp(seconds, 0.0, 1e12) * 1e6); }

std::unique_ptr<Clock> real_clock();
/// Wall time starts at a fixed date and moves with the steps; the processor clock gains 1 µs a reading.
std::unique_ptr<Clock> scripted_clock();

/// The world's own time, in whole microseconds, so that equal steps never drift.
class WorldTime {
 public:
  double game_time() const { return double(micros_) / 1e6; }
  int64_t micros() const { return micros_; }
  /// When this run of the world began: where the one before it ended.
  int64_t began() const { return began_; }
  /// 0 ≤ t < 1, 0 midnight.
  double time_of_day() const;
  void set_time_of_day(double t);
  void hold_time_of_day(bool held) { held_ = held; }
  bool held() const { return held_; }
  void advance(int64_t micros, double day_seconds);
  /// What is stored with the world.
  struct State {
    int64_t micros = 0;
    double time_of_day = 0.25;
    bool held = false;
  };
  State state() const { return {micros_, time_of_day_, held_}; }
  void restore(const State& s) { micros_ = began_ = s.micros, time_of_day_ = s.time_of_day, held_ = s.held; }

 private:
  int64_t micros_ = 0, began_ = 0;
  double time_of_day_ = 0.25;
  bool held_ = false;
};

}  // namespace engine
