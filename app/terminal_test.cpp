/*
 * Tests the terminal front end through a real pseudo-terminal: forkpty() starts a child that runs
 * the console on a flat world, while the test types bytes and reads what appears. The two
 * processes share just the terminal and a step counter in shared memory, which shows that the
 * world goes on even when nothing is printed. Each test calls start() first, and quit() checks
 * that the child ends in order.
 */
#include "app/terminal.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <iostream>

#include "engine/server/test_world.h"

using namespace engine;

namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kPatience = std::chrono::seconds(30);  // on a busy machine

/// A person at a terminal of their own, at which a process of its own runs a flat world.
class TerminalTest : public testing::Test {
 protected:
  void start(int columns) {
    // Mapped as shared before the fork, so both processes see the same counter; an ordinary member
    // would be copied and stay at 0 in the test. Anonymous memory starts zeroed.
    steps_ = static_cast<std::atomic<int>*>(
        mmap(nullptr, sizeof *steps_, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    const winsize size{.ws_row = 24, .ws_col = uint16_t(columns), .ws_xpixel = 0, .ws_ypixel = 0};
    child_ = forkpty(&terminal_, nullptr, nullptr, &size);
    // _exit() ends the child here, so it never returns into the test runner to run the remaining
    // tests a second time.
    if (child_ == 0) _exit(play());
    see("\033[K");  // the prompt
  }
  int play() {
    setenv("TERM", "xterm", 1);
    // Without HOME there is no history file, so tests neither read nor overwrite that of whoever
    // runs them.
    unsetenv("HOME");
    const auto add = [this](Server& server) {
      register_test_items(server);
      server.on_step([this, &server](double) {
        if (flood_) server.print(std::string(100'000, '.'));
        ++*steps_;
      });
      // Any chat text other than `flood` ends the flood again.
      server.on_chat([this](const std::string&, const std::string& text) { return flood_ = text == "flood", false; });
    };
    console::Console console(
        [&] {
          return ServerOptions{.generator = "flat", .single_player = true, .packages = {{.name = "test", .init = add}}};
        },
        std::cout);
    return console::run_at_terminal(console, [] { return "./run my_world"; }) ? 0 : 1;
  }
  ~TerminalTest() override {
    if (child_ > 0) {
      kill(child_, SIGKILL);
      waitpid(child_, nullptr, 0);
    }
  }

  void type(std::string_view text) { ASSERT_EQ(write(terminal_, text.data(), text.size()), ssize_t(text.size())); }
  /// Reads on until this comes; answers what came before it.
  std::string see(const std::string& wanted) {
    for (const auto end = Clock::now() + kPatience; Clock::now() < end;) {
      if (const size_t at = seen_.find(wanted); at != seen_.npos) {
        const std::string before = seen_.substr(0, at);
        // What was found and all before it is used up, so the next call can't match old output.
        // The rest stays for later.
        seen_.erase(0, at + wanted.size());
        return before;
      }
      char part[65536];
      pollfd output{.fd = terminal_, .events = POLLIN, .revents = 0};
      if (poll(&output, 1, 100) <= 0) continue;
      const ssize_t size = read(terminal_, part, sizeof part);
      if (size <= 0) break;
      seen_.append(part, size_t(size));
    }
    ADD_FAILURE() << "\"" << wanted << "\" never came, but: " << seen_.substr(0, 2000);
    return {};
  }
  /// The world goes on by itself.
  void expect_steps() {
    const int before = *steps_;
    for (const auto end = Clock::now() + kPatience; *steps_ < before + 3 && Clock::now() < end;) usleep(10'000);
    EXPECT_GE(*steps_, before + 3);
  }
  void quit() {
    type("quit\r");
    see("Good-bye.");
    int status = -1;
    // child_ becomes 0 so that the destructor doesn't kill a process number that has been waited
    // for and may belong to another by now.
    waitpid(std::exchange(child_, 0), &status, 0);
    EXPECT_EQ(status, 0);
  }

  pid_t child_ = 0;
  int terminal_ = -1;
  bool flood_ = false;  // in the child
  std::atomic<int>* steps_ = nullptr;
  std::string seen_;
};

TEST_F(TerminalTest, HalfALetterHoldsUpNobody) {
  start(80);
  // In UTF-8, 0xE4 opens a character of three bytes, and the other two never come. The steps must
  // go on, and the command after it must still be understood.
  type("\xe4");
  expect_steps();
  type("get 0,0,0\r");
  see("test:stone 0 0");
  quit();
}

TEST_F(TerminalTest, AnInterruptedWaitLeavesOnePrompt) {
  start(80);
  type("wait 1000\r");
  see("\n");
  expect_steps();
  type("\x03");
  see("> ");
  expect_steps();
  type("get 0,0,0\r");
  const std::string rows = see("test:stone");
  // The one line break is from Enter after `get`. A second prompt on a row of its own would add
  // another.
  EXPECT_EQ(std::count(rows.begin(), rows.end(), '\n'), 1) << rows;
  quit();
}

TEST_F(TerminalTest, ATerminalThatStopsReadingHoldsUpNobody) {
  start(80);
  type("say flood\r");
  // Nothing is read from the terminal during these rounds of three steps, while each flooded step
  // prints 100,000 characters, far more than a terminal's buffer takes. A blocking write would
  // stop the counter.
  for (int i = 0; i < 5; ++i) expect_steps();
  type("say enough\r");
  see("<singleplayer> enough");
  quit();
}

TEST_F(TerminalTest, AWindowMayBeTwoColumnsWide) {
  start(2);
  const std::string much(300, 'x');
  // The control bytes are Ctrl+A, Ctrl+E and Ctrl+U. The line has to be empty again afterwards, or
  // quit() would type its command behind the x's.
  type(much + "\x01\x05" + much + "\x15");
  expect_steps();
  quit();
}

}  // namespace
