/*
 * Drives the console in step with the clock and serves the page in between. The hook `stepped`
 * holds each step back until its time has come and calls `between` about every 20 ms meanwhile;
 * commands come from a script or from standard input. Waiting for input also moves the world on. A
 * signal only sets a flag, which `interrupted` and `stepped` look at.
 */
#include "app/pace.h"

#include <poll.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <istream>
#include <streambuf>
#include <thread>

namespace console {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kGlance = std::chrono::milliseconds(20);

volatile std::sig_atomic_t end_wanted = 0;

/// What is piped in while the world goes on.
class PipedInput final : public std::streambuf {
 public:
  explicit PipedInput(Console& console) : console_(console) {}

 private:
  int_type underflow() override {
    console_.out.flush();
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
    // Asks without waiting and lives 0.1 s whenever nothing is there. A closed pipe also ends the
    // loop; read then gives 0, which is the end of the input.
    while (poll(&input, 1, 0) <= 0) {
      if (console_.ended()) return traits_type::eof();
      console_.live(0.1);
    }
    const ssize_t size = read(STDIN_FILENO, bytes_, sizeof bytes_);
    if (size <= 0) return traits_type::eof();
    setg(bytes_, bytes_, bytes_ + size);
    return traits_type::to_int_type(*gptr());
  }
  Console& console_;
  char bytes_[4096];
};

}  // namespace

int run_for_the_page(Console& console, std::istream* script, bool until_ended) {
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, [](int) { end_wanted = 1; });
  auto next_step = Clock::now(), next_glance = next_step;
  console.interrupted = [] { return end_wanted != 0; };
  console.stepped = [&](double dtime) {
    // A step that took too long isn't made up for: the next one is then due at once. With a dtime
    // of 0.1 there are about five glances.
    next_step = std::max(next_step + std::chrono::microseconds(std::llround(dtime * 1e6)), Clock::now());
    do {
      if (Clock::now() >= next_glance) {
        console.between(0.02);
        next_glance = std::max(next_glance + kGlance, Clock::now());
      }
      std::this_thread::sleep_until(std::min(next_glance, next_step));
    } while (Clock::now() < next_step);
    if (end_wanted || (!console.in_menu() && console.server().shutdown_requested())) console.quit();
  };
  PipedInput piped(console);
  std::istream input(&piped);
  const int status = console.run_script(script ? *script : input);
  while (until_ended && status == 0 && !console.ended()) console.live(0.1);
  // The hook refers to local variables here, so it must go before they do.
  console.stepped = nullptr;
  console.interrupted = nullptr;
  return status;
}

}  // namespace console
