#include "app/pace.h"

#include <chrono>
#include <csignal>
#include <thread>

namespace console {
namespace {
volatile std::sig_atomic_t end_wanted = 0;
}

int run_for_the_page(Console& console, std::istream& in, bool until_ended) {
  using Clock = std::chrono::steady_clock;
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int) { end_wanted = 1; });
  auto due = Clock::now();
  console.interrupted = [] { return end_wanted != 0; };
  console.stepped = [&](double dtime) {
    due = std::max(due + std::chrono::microseconds(std::llround(dtime * 1e6)), Clock::now());
    do {
      console.between(0.02);
      std::this_thread::sleep_for(std::min<Clock::duration>(std::chrono::milliseconds(20), due - Clock::now()));
    } while (Clock::now() < due);
  };
  const int status = console.run_script(in);
  while (until_ended && status == 0 && !end_wanted && !console.ended() && !console.server().shutdown_requested())
    console.step(0.1);
  console.stepped = nullptr, console.interrupted = nullptr;
  return status;
}

}  // namespace console
