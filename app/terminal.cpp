#include "app/terminal.h"

#include <fcntl.h>
#include <histedit.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#include <chrono>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <cwchar>
#include <ostream>

#include "app/complete.h"
#include "app/screen.h"
#include "app/words.h"

namespace console {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kStep = std::chrono::milliseconds(100);
constexpr auto kTimeToType = std::chrono::milliseconds(10);  // between steps that take too long
constexpr wchar_t kClearLine = 'U' - '@';

volatile std::sig_atomic_t interrupt_wanted = 0, end_wanted = 0, window_changed = 0;

/// The line editor crashes when a line doesn't fit the window. So it works in one of its own, as wide as the real one
/// and endlessly high; what it writes goes to the screen.
class EditorWindow {
 public:
  EditorWindow() : master_(posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC)) {
    if (master_ < 0 || grantpt(master_) != 0 || unlockpt(master_) != 0 ||
        (fd = open(ptsname(master_), O_RDWR | O_NOCTTY | O_CLOEXEC)) < 0)
      throw std::runtime_error("no terminal can be opened for the line editor");
  }
  ~EditorWindow() { close(fd), close(master_); }
  EditorWindow(const EditorWindow&) = delete;

  void resize(int columns) {
    const winsize size{.ws_row = 1000, .ws_col = uint16_t(std::max(columns, 10)), .ws_xpixel = 0, .ws_ypixel = 0};
    ioctl(fd, TIOCSWINSZ, &size);
  }

  int fd = -1;

 private:
  int master_;
};

/// What is typed comes at once and unseen, as long as this lives.
class RawInput {
 public:
  RawInput() {
    tcgetattr(STDIN_FILENO, &before_);
    again();
  }
  ~RawInput() { tcsetattr(STDIN_FILENO, TCSADRAIN, &before_); }
  RawInput(const RawInput&) = delete;

  void again() {
    termios raw = before_;
    raw.c_lflag &= ~tcflag_t(ICANON | ECHO | IEXTEN);
    raw.c_cc[VMIN] = 1, raw.c_cc[VTIME] = 0;
    tcsetattr(STDIN_FILENO, TCSADRAIN, &raw);
  }

 private:
  termios before_{};
};

class Terminal {
 public:
  Terminal(Console& console, Screen& screen) : console_(console), screen_(screen) {
    resize();
    editor_ = el_init_fd("brickhollow", stdin, screen.raw(), screen.raw(), window_.fd, window_.fd, window_.fd);
    history_ = history_init();
    HistEvent event;
    history(history_, &event, H_SETSIZE, 1000);
    history(history_, &event, H_SETUNIQUE, 1);
    if (const char* const home = std::getenv("HOME")) history_file_ = std::string(home) + "/.brickhollow_history";
    if (!history_file_.empty()) history(history_, &event, H_LOAD, history_file_.c_str());

    el_set(editor_, EL_CLIENTDATA, this);
    el_set(
        editor_, EL_PROMPT, +[](EditLine* editor) { return of(editor).prompt_.data(); });
    el_set(editor_, EL_EDITOR, "emacs");
    el_set(editor_, EL_HIST, history, history_);
    el_set(
        editor_, EL_ADDFN, "complete", "Completes names", +[](EditLine* editor, int) { return of(editor).tab(); });
    el_set(editor_, EL_BIND, "^I", "complete", nullptr);
    el_set(editor_, EL_BIND, "^R", "em-inc-search-prev", nullptr);
    el_set(
        editor_, EL_GETCFN, +[](EditLine* editor, wchar_t* c) { return of(editor).read(*c); });

    console_.notice = [this](std::string_view text) { show(text); };
    console_.stepped = [this](double) { keep_time(); };
    console_.interrupted = [] { return interrupt_wanted || end_wanted; };
  }
  ~Terminal() {
    console_.notice = nullptr, console_.stepped = nullptr, console_.interrupted = nullptr;
    HistEvent event;
    if (!history_file_.empty()) history(history_, &event, H_SAVE, history_file_.c_str());
    history_end(history_);
    el_end(editor_);
  }
  Terminal(const Terminal&) = delete;

  void run() {
    while (!console_.ended() && !end_wanted) {
      int length = 0;
      // Whose turn it is, when there is a choice.
      const Player* const player = console_.player_or_none();
      prompt_ = (player && console_.server().get_connected_players().size() > 1 ? player->name() : "") + "> ";
      prompting_ = true;
      const char* const text = el_gets(editor_, &length);
      prompting_ = false;
      if (error_) std::rethrow_exception(error_);
      if (!text || length <= 0) break;
      const std::string line(trim(std::string_view(text, size_t(length))));
      if (line.empty()) continue;
      HistEvent event;
      history(history_, &event, H_ENTER, line.c_str());
      interrupt_wanted = 0;
      console_.run(line);
      console_.out.flush();
      interrupt_wanted = 0;
      next_step_ = Clock::now() + kStep;
    }
    if (!console_.ended()) console_.out << std::endl;  // the prompt stands there still
  }

 private:
  static Terminal& of(EditLine* editor) {
    void* self = nullptr;
    el_get(editor, EL_CLIENTDATA, &self);
    return *static_cast<Terminal*>(self);
  }

  /// Prints above the prompt, which then stands there again with what was typed.
  void show(std::string_view text) {
    if (prompting_ && !redraw_) {
      const LineInfo* const line = el_line(editor_);
      const size_t before = prompt_.size() + size_t(line->cursor - line->buffer);
      if (const size_t rows = before / size_t(console_.window.columns)) std::fprintf(screen_.raw(), "\033[%zuA", rows);
      std::fputs("\r\033[J", screen_.raw());
      std::fflush(screen_.raw());
      redraw_ = true;
    }
    console_.out << text << std::endl;
  }

  void resize() {
    input_.again();
    console_.window = screen_.window();
    window_.resize(console_.window.columns);
    if (!prompting_) return;
    el_resize(editor_);
    redraw_ = true;
  }

  /// Sleeps until the next step is due, and lets the terminal take what it hasn't yet. True when something was typed.
  bool sleep(bool listens) {
    while (!interrupt_wanted && !end_wanted) {
      if (std::exchange(window_changed, 0)) resize();
      const auto left = std::chrono::ceil<std::chrono::milliseconds>(next_step_ - Clock::now()).count();
      if (left <= 0) break;
      pollfd ends[] = {{.fd = listens ? STDIN_FILENO : -1, .events = POLLIN, .revents = 0},
                       {.fd = screen_.push() ? -1 : screen_.terminal(), .events = POLLOUT, .revents = 0}};
      if (poll(ends, 2, int(left)) > 0 && ends[0].revents) return true;
    }
    return false;
  }

  /// During `wait` and `dig`: the next step comes when its time has come.
  void keep_time() {
    if (prompting_) return;
    sleep(false);
    next_step_ += kStep;
  }

  /// One letter for the editor. While it waits the world goes on. No error may leave it: its caller is C.
  int read(wchar_t& c) {
    while (!end_wanted) {
      if (std::exchange(interrupt_wanted, 0)) return c = kClearLine, 1;
      if (std::exchange(redraw_, false)) el_set(editor_, EL_REFRESH);
      if (sleep(true)) {
        if (const auto count = read_letter(c)) return *count;
      } else if (!interrupt_wanted && !end_wanted) {
        try {
          console_.step(0.1);
        } catch (...) {
          error_ = std::current_exception();
          return -1;
        }
        if (console_.server().shutdown_requested()) return console_.quit(), 0;
        next_step_ = std::max(next_step_ + kStep, Clock::now() + kTimeToType);
      }
    }
    return 0;
  }
  /// Nothing while a letter is incomplete: its other bytes may never come.
  std::optional<int> read_letter(wchar_t& c) {
    char byte = 0;
    const ssize_t count = ::read(STDIN_FILENO, &byte, 1);
    if (count < 0 && errno == EINTR) return {};
    if (count <= 0) return 0;
    size_t length = std::mbrtowc(&c, &byte, 1, &letter_);
    if (length == size_t(-1)) length = std::mbrtowc(&c, &byte, 1, &(letter_ = {}));  // begins another one
    if (length == size_t(-2)) return {};
    if (length == size_t(-1)) letter_ = {}, c = L'?';
    return 1;
  }

  unsigned char tab() {
    const LineInfo* const line = el_line(editor_);
    const Completion fits = complete(console_, {line->buffer, size_t(line->cursor - line->buffer)});
    if (fits.names.empty()) return CC_ERROR;
    const std::string common = fits.common();
    if (common.size() > fits.replaced) {
      el_deletestr(editor_, int(fits.replaced));
      return el_insertstr(editor_, common.c_str()), CC_REFRESH;
    }
    std::string list;
    size_t shown = 0;
    for (const std::string& name : fits.names)
      if (++shown <= 60) list += (list.empty() ? "" : "  ") + name;
    if (shown > 60) list += "  ... " + std::to_string(shown) + " in all";
    show(list);
    return CC_NORM;
  }

  Console& console_;
  Screen& screen_;
  RawInput input_;
  EditorWindow window_;
  EditLine* editor_ = nullptr;
  History* history_ = nullptr;
  std::string history_file_, prompt_;
  std::mbstate_t letter_{};
  Clock::time_point next_step_ = Clock::now() + kStep;
  bool prompting_ = false, redraw_ = false;
  std::exception_ptr error_;
};

}  // namespace

bool run_at_terminal(Console& console, std::string_view keeping) {
  if (!std::setlocale(LC_CTYPE, "") || MB_CUR_MAX == 1) std::setlocale(LC_CTYPE, "C.UTF-8");
  struct sigaction action {};
  action.sa_handler = [](int signal) {
    (signal == SIGINT ? interrupt_wanted : signal == SIGWINCH || signal == SIGCONT ? window_changed : end_wanted) = 1;
  };
  for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGWINCH, SIGCONT}) sigaction(signal, &action, nullptr);

  Screen screen(console.out);
  for (const LogLine& line : console.take_log())
    if (line.level <= Level::warning) console.out << level_word(line.level) << ": " << strip_escapes(line.text) << '\n';
  if (console.server().is_single_player()) {
    Player& player = console.player();
    console.out << "Welcome to Brickhollow, " << player.name()
                << ". `map` shows the land around you, `look` and `point` what is near. "
                << "`dig here+0,-1,0` digs the ground, `inv` shows what you carry, `craft` makes things of it. "
                << "`help` lists everything else, `quit` ends.\n";
  } else {
    console.out << "The server runs. `join NAME` brings a player, `help` lists the commands, `quit` ends.\n";
  }
  const std::string how = "`" + std::string(keeping) + "` makes one like it that stays.";
  console.out << (keeping.empty() ? "The world saves itself." : "This world is gone when you leave. " + how)
              << std::endl;
  Terminal(console, screen).run();
  const bool in_order = console.close();
  if (!keeping.empty())
    console.out << "This world is gone now. " << how << " Good-bye." << std::endl;
  else if (in_order)
    console.out << "The world is saved. Good-bye." << std::endl;
  return in_order;
}

}  // namespace console
