/*
 * Runs a console for a person at a terminal, with typing, drawing and the world's steps sharing
 * one thread. Signal handlers just set flags; Terminal's loops look at them between short sleeps
 * in poll(), where bytes typed, output waiting and the next step's time all meet. At the prompt,
 * read_line() drives the steps itself; during a long command the console calls back through
 * `stepped`, and keep_time() does the waiting. run_at_terminal() goes through the menu first, if
 * there is one, then the world, and closes the console at the end.
 */
#include "app/terminal.h"

#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <chrono>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <deque>
#include <fstream>
#include <ostream>

#include "app/complete.h"
#include "app/line_editor.h"
#include "app/screen.h"
#include "app/words.h"

namespace console {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kStep = std::chrono::milliseconds(100);
constexpr auto kGlance = std::chrono::milliseconds(20);      // how often a page is served
constexpr auto kTimeToType = std::chrono::milliseconds(10);  // between steps that take too long

// Written by the signal handler and read by the loops, hence volatile and sig_atomic_t. Interrupt
// drops the current line or command, end leaves the terminal, and window_changed asks for
// resize().
volatile std::sig_atomic_t interrupt_wanted = 0, end_wanted = 0, window_changed = 0;

/// What is typed comes at once and unseen, as long as this lives.
class RawInput {
 public:
  RawInput() {
    tcgetattr(STDIN_FILENO, &before_);
    again();
  }
  ~RawInput() { tcsetattr(STDIN_FILENO, TCSANOW, &before_); }
  RawInput(const RawInput&) = delete;

  // Starts from the saved state each time, so it can be repeated. ISIG is left as it was, so
  // Ctrl+C still arrives as a signal rather than a byte. resize() calls this too, because a shell
  // may have changed the mode while the program was stopped.
  void again() {
    termios raw = before_;
    raw.c_lflag &= ~tcflag_t(ICANON | ECHO | IEXTEN);
    raw.c_cc[VMIN] = 1;
    raw.c_cc[VTIME] = 0;
    tcsetattr(STDIN_FILENO, TCSANOW, &raw);
  }

 private:
  termios before_{};
};

class Terminal {
 public:
  Terminal(Console& console, Screen& screen) : console_(console), screen_(screen) {
    resize();
    if (const char* const home = std::getenv("HOME")) history_file_ = std::string(home) + "/.brickhollow_history";
    std::ifstream history(history_file_);
    for (std::string line; std::getline(history, line);) editor_.history.push_back(line);
    editor_.clear();

    // These callbacks hold `this`, so the destructor has to take them back before the console can
    // outlive the Terminal.
    console_.notice = [this](std::string_view text) { show(text); };
    console_.stepped = [this](double) { keep_time(); };
    console_.interrupted = [] { return interrupt_wanted || end_wanted; };
  }
  ~Terminal() {
    console_.notice = nullptr;
    console_.stepped = nullptr;
    console_.interrupted = nullptr;
    if (!history_file_.empty()) std::ofstream(history_file_) << join(editor_.history, "\n") << '\n';
  }
  Terminal(const Terminal&) = delete;

  /// Until the end, or until a world opens out of the menu.
  void run() {
    const bool in_menu = console_.in_menu();
    while (console_.in_menu() == in_menu) {
      const auto line = read_line();
      if (!line) return;
      console_.run(*line);
      console_.out.flush();
      interrupt_wanted = 0;
      // A command may have taken longer than a step. Time already past is not made up for, so the
      // world doesn't race when the prompt returns.
      next_step_ = std::max(next_step_, Clock::now());
    }
  }

 private:
  /// The next line that is typed, or nothing at the end. While it waits the world goes on.
  std::optional<std::string> read_line() {
    // Whose turn it is, when there is a choice.
    const Player* const player = console_.player_or_none();
    prompt_ = (player && console_.server().get_connected_players().size() > 1 ? player->name() : "") + "> ";
    prompting_ = redraw_ = true;
    const bool in_menu = console_.in_menu();  // its page may leave it, too
    while (!console_.ended() && !end_wanted && console_.in_menu() == in_menu) {
      // exchange() reads and clears the flag together, so one Ctrl+C empties the line once. Bytes
      // not yet looked at go as well.
      if (std::exchange(interrupt_wanted, 0)) {
        editor_.clear();
        typed_.clear();
        redraw_ = true;
      }
      // Returning at a finished line leaves the remaining bytes in typed_, so several pasted lines
      // are run one after another by later calls.
      while (!typed_.empty()) {
        const char byte = typed_.front();
        typed_.pop_front();
        redraw_ = true;
        const LineEditor::Typed typed = editor_.type(byte);
        if (typed == LineEditor::Typed::tab) tab();
        // The bytes still queued are looked at first; then the outer loop sees the flag and ends.
        if (typed == LineEditor::Typed::end) end_wanted = 1;
        if (typed != LineEditor::Typed::line) continue;
        draw();
        screen_.draw("\n");
        prompting_ = false;
        return editor_.take_line();
      }
      if (std::exchange(redraw_, false)) draw();
      if (sleep(true))
        read_more();
      else if (!interrupt_wanted && !end_wanted)
        step();
    }
    screen_.draw("\n");
    prompting_ = false;
    return {};
  }
  void draw() { screen_.draw(editor_.row(prompt_, console_.window.columns)); }

  void read_more() {
    char bytes[4096];
    const ssize_t size = read(STDIN_FILENO, bytes, sizeof bytes);
    if (size > 0) typed_.insert(typed_.end(), bytes, bytes + size);
    // Zero bytes means that the input was closed. A read broken off by a signal is no end, as the
    // loop looks at the flags next.
    if (size == 0 || (size < 0 && errno != EINTR)) end_wanted = 1;
  }

  void step() {
    console_.live(0.1);
    if (!console_.in_menu() && console_.server().shutdown_requested()) console_.quit();
    // Normally 100 ms after the last due time, so small delays don't add up. If a step was due at
    // 0 and ended at 250 ms, the next comes at 260 ms: the missed ones are dropped, and 10 ms
    // remain for typing.
    next_step_ = std::max(next_step_ + kStep, Clock::now() + kTimeToType);
  }

  /// Prints above the prompt, which then stands there again with what was typed.
  void show(std::string_view text) {
    // Goes to the start of the row and wipes it, so the text doesn't land behind a half-typed
    // line. read_line() draws the prompt anew.
    if (prompting_) {
      screen_.draw("\r\033[K");
      redraw_ = true;
    }
    console_.out << text << std::endl;
  }

  void resize() {
    input_.again();
    console_.window = screen_.window();
    redraw_ = true;
  }

  /// Sleeps until the next step is due, and lets the terminal take what it hasn't yet. True when something was typed.
  bool sleep(bool listens) {
    while (!interrupt_wanted && !end_wanted) {
      if (std::exchange(window_changed, 0)) resize();
      auto next = next_step_;
      if (console_.between) {
        if (Clock::now() >= next_glance_) {
          console_.between(0.02);
          next_glance_ = std::max(next_glance_ + kGlance, Clock::now());
        }
        next = std::min(next, next_glance_);
      }
      // Rounded up: with 0.4 ms left, rounding down would give poll() a wait of 0 and the loop
      // would spin until the time came.
      const auto left = std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()).count();
      // Compares with the step and not with `next`: when just a glance is due, the loop goes round
      // again to serve the page.
      if (next_step_ <= Clock::now()) break;
      // poll() passes over an entry whose descriptor is -1. Keys are thus left alone while a
      // command runs, and the output is watched just while push() says that something remains, as
      // a writable terminal would otherwise wake poll() at once.
      pollfd ends[] = {{.fd = listens ? STDIN_FILENO : -1, .events = POLLIN, .revents = 0},
                       {.fd = screen_.push() ? -1 : screen_.terminal(), .events = POLLOUT, .revents = 0}};
      if (poll(ends, 2, int(std::max<int64_t>(left, 0))) > 0 && ends[0].revents) return true;
    }
    return false;
  }

  /// During `wait` and `dig`: the next step comes when its time has come.
  void keep_time() {
    // At the prompt, read_line() has already slept before step(); sleeping here too would wait
    // twice.
    if (prompting_) return;
    sleep(false);
    next_step_ += kStep;
  }

  void tab() {
    const Completion fits = complete(console_, editor_.before_cursor());
    const std::string common = fits.common();
    // Completes as far as all candidates agree. With `sto` typed and `stone` and `stonebrick`
    // fitting, the common `stone` is longer than the 3 replaced letters and goes in; a second tab
    // adds nothing and so lists both.
    if (common.size() > fits.replaced) return editor_.complete(fits.replaced, common);
    std::string list;
    size_t shown = 0;
    for (const std::string& name : fits.names)
      if (++shown <= 60) list += (list.empty() ? "" : "  ") + name;
    // `shown` counts on past the 60 names that are listed, so 75 matches end with "... 75 in all".
    if (shown > 60) list += "  ... " + std::to_string(shown) + " in all";
    if (shown > 0) show(list);
  }

  Console& console_;
  Screen& screen_;
  RawInput input_;
  LineEditor editor_;
  std::string history_file_, prompt_;
  std::deque<char> typed_;  // not yet looked at
  Clock::time_point next_step_ = Clock::now() + kStep, next_glance_ = Clock::now();
  bool prompting_ = false, redraw_ = false;
};

void welcome(Console& console, const std::string& page) {
  if (console.server().is_single_player()) {
    console.out << "Welcome to Brickhollow, " << console.player().name() << ".\n";
    if (!page.empty()) console.out << "Open " << page << " in a browser, and you stand in your world. Or play here:\n";
    console.out << "`map` shows the land around you, `nearest group:tree` finds trees, `walk $` goes to the first, "
                << "`dig` digs. `inv` shows what you carry, `craft` makes things of it, and `about furnace` says how. "
                << "`help` lists everything else, `quit` ends.\n";
  } else {
    console.out << "The server runs. `join NAME` brings a player, `help` lists the commands, `quit` ends.\n";
    if (!page.empty()) console.out << "Look at it, and play, at " << page << '\n';
  }
}

}  // namespace

bool run_at_terminal(Console& console, const std::function<std::string()>& keeping, const std::string& page) {
  // A locale with one byte per character can't hold UTF-8 letters, so C.UTF-8 stands in for it, as
  // it does when the environment's locale can't be set.
  if (!std::setlocale(LC_CTYPE, "") || MB_CUR_MAX == 1) std::setlocale(LC_CTYPE, "C.UTF-8");
  struct sigaction action {};
  // It does no more than set a flag, which is allowed at any moment. Without SA_RESTART in the
  // zeroed flags, a blocking read() returns early and the loops see the flag soon.
  action.sa_handler = [](int signal) {
    (signal == SIGINT ? interrupt_wanted : signal == SIGWINCH || signal == SIGCONT ? window_changed : end_wanted) = 1;
  };
  for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGWINCH, SIGCONT}) sigaction(signal, &action, nullptr);

  Screen screen(console.out);
  for (const std::string& line : console.take_early()) console.out << line << '\n';
  Terminal terminal(console, screen);
  if (console.in_menu()) {
    console.gather();
    if (!page.empty()) console.out << "You can choose at " << page << ", too.\n" << std::flush;
    terminal.run();
  }
  // Still in the menu after run() means that the person left without opening a world, so there is
  // nothing to welcome to or say good-bye from.
  if (console.in_menu()) return console.close();

  welcome(console, page);
  const std::string line = keeping(), how = "To keep one like it, start with\n  " + line + '\n';
  console.out << (line.empty() ? "The world saves itself.\n" : "This world is gone when you leave. " + how)
              << std::flush;
  terminal.run();
  const bool in_order = console.close();
  if (!line.empty())
    console.out << "This world is gone now. " << how << "Good-bye." << std::endl;
  else if (in_order)
    console.out << "The world is saved. Good-bye." << std::endl;
  return in_order;
}

}  // namespace console
