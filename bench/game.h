#pragma once
// The whole game on a world in memory, and the time that its steps take.
#include <algorithm>
#include <chrono>
#include <ctime>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "app/packages.h"
#include "engine/server/clients.h"
#include "engine/world/database.h"

inline std::unique_ptr<engine::Server> open_game(std::shared_ptr<engine::Database> memory,
                                                 std::string generator = "terrain",
                                                 std::vector<engine::PackageInfo> more = {}, uint64_t seed = 5) {
  engine::ServerOptions options{.memory = std::move(memory),
                                .seed = seed,
                                .generator = std::move(generator),
                                .packages = all_packages(),
                                .clock = engine::scripted_clock()};
  options.packages.insert(options.packages.end(), more.begin(), more.end());
  options.source_folder = source_folder();
  return std::make_unique<engine::Server>(std::move(options));
}

/// Milliseconds that this thread has computed, or all of the process.
inline double computed(clockid_t whose = CLOCK_PROCESS_CPUTIME_ID) {
  timespec time{};
  clock_gettime(whose, &time);
  return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// Times pieces of work, in milliseconds. What this thread computes holds on a busy machine, too; what a player feels
/// is the time that passes, waiting for the land makers included.
struct Timing {
  double mean = 0, longest = 0, real_mean = 0, real_longest = 0;
  int count = 0;

  /// With a pace no piece begins sooner than so many milliseconds after the one before: others work meanwhile.
  template <class Work>
  double time(Work&& work, int pace = 0) {
    std::this_thread::sleep_until(next_);
    const auto began = std::chrono::steady_clock::now();
    next_ = began + std::chrono::milliseconds(pace);
    const double start = computed(CLOCK_THREAD_CPUTIME_ID);
    work();
    const double own = computed(CLOCK_THREAD_CPUTIME_ID) - start;
    const double real = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - began).count();
    ++count;
    mean += (own - mean) / count;
    real_mean += (real - real_mean) / count;
    longest = std::max(longest, own);
    real_longest = std::max(real_longest, real);
    return own;
  }

  template <class State>
  void tell(State& state) const {
    state.counters["longest_ms"] = longest;
    state.counters["real_ms"] = real_mean;
    state.counters["real_longest_ms"] = real_longest;
  }

 private:
  std::chrono::steady_clock::time_point next_{};
};
