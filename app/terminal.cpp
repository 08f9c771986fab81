#include "app/terminal.h"

#include <histedit.h>
#include <poll.h>
#include <unistd.h>

#include <chrono>
#include <clocale>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cwchar>
#include <set>

#include "app/words.h"

namespace console {
namespace {

using Clock = std::chrono::steady_clock;
constexpr auto kStep = std::chrono::milliseconds(100);
constexpr wchar_t kClearLine = 'U' - '@';

volatile std::sig_atomic_t interrupt_wanted = 0, end_wanted = 0;

class Terminal {
 public:
  explicit Terminal(Console& console) : console_(console) {
    editor_ = el_init("brickhollow", stdin, stdout, stderr);
    history_ = history_init();
    HistEvent event;
    history(history_, &event, H_SETSIZE, 1000);
    history(history_, &event, H_SETUNIQUE, 1);
    if (const char* const home = std::getenv("HOME")) history_file_ = std::string(home) + "/.brickhollow_history";
    if (!history_file_.empty()) history(history_, &event, H_LOAD, history_file_.c_str());

    el_set(editor_, EL_CLIENTDATA, this);
    el_set(
        editor_, EL_PROMPT, +[](EditLine*) { return const_cast<char*>("> "); });
    el_set(editor_, EL_EDITOR, "emacs");
    el_set(editor_, EL_HIST, history, history_);
    el_set(
        editor_, EL_ADDFN, "complete", "Completes names", +[](EditLine* editor, int) { return of(editor).complete(); });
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
      next_step_ = Clock::now() + kStep;
    }
    if (!console_.ended()) std::puts("");  // the prompt stands there still
  }

 private:
  static Terminal& of(EditLine* editor) {
    void* self = nullptr;
    el_get(editor, EL_CLIENTDATA, &self);
    return *static_cast<Terminal*>(self);
  }

  /// Prints above the prompt, which then stands there again with what was typed.
  void show(std::string_view text) {
    console_.out.flush();
    if (prompting_) std::fputs("\r\033[K", stdout);
    std::fwrite(text.data(), 1, text.size(), stdout);
    std::fputc('\n', stdout);
    redraw_ = prompting_;
    std::fflush(stdout);
  }

  /// During `wait` and `dig`: the next step comes when its time has come.
  void keep_time() {
    if (prompting_) return;
    while (Clock::now() < next_step_ && !interrupt_wanted && !end_wanted)
      usleep(useconds_t(std::chrono::duration_cast<std::chrono::microseconds>(next_step_ - Clock::now()).count() + 1));
    next_step_ += kStep;
  }

  /// One character for the editor. While it waits the world goes on. No error may leave it: its caller is C.
  int read(wchar_t& c) {
    while (!end_wanted) {
      if (std::exchange(interrupt_wanted, 0)) return c = kClearLine, 1;
      const auto left = std::chrono::ceil<std::chrono::milliseconds>(next_step_ - Clock::now()).count();
      pollfd input{.fd = STDIN_FILENO, .events = POLLIN, .revents = 0};
      const int ready = left > 0 ? poll(&input, 1, int(left)) : 0;
      if (ready > 0) return read_character(c);
      if (ready < 0) continue;  // a signal
      try {
        console_.step(0.1);
      } catch (...) {
        error_ = std::current_exception();
        return -1;
      }
      if (console_.server().shutdown_requested()) return console_.quit(), 0;
      next_step_ = std::max(next_step_ + kStep, Clock::now());
      if (std::exchange(redraw_, false)) el_set(editor_, EL_REFRESH);
    }
    return 0;
  }
  int read_character(wchar_t& c) {
    std::mbstate_t state{};
    for (char byte; ::read(STDIN_FILENO, &byte, 1) == 1;) {
      const size_t length = std::mbrtowc(&c, &byte, 1, &state);
      if (length == size_t(-1)) return c = L'?', 1;
      if (length != size_t(-2)) return 1;
    }
    return 0;
  }

  /// Commands at the front, names of the game behind them.
  unsigned char complete() {
    const LineInfo* const line = el_line(editor_);
    std::string_view before(line->buffer, size_t(line->cursor - line->buffer));
    const size_t start = before.find_last_of(" \t,/") + 1;
    const std::string_view word = before.substr(start);
    const std::string_view leading = trim(before.substr(0, start));
    std::set<std::string> fits;
    const auto offer = [&](std::string_view name) {
      if (!name.empty() && !name.starts_with("__") && name.starts_with(word)) fits.emplace(name);
    };
    if (leading.empty() || leading == "help" || leading.starts_with("repeat")) {
      for (const CommandGroup* const group : command_groups())
        for (const Command& command : group->commands) offer(command.name);
    }
    if (!leading.empty() && leading != "help") {
      const Content& content = console_.server().content;
      for (const ItemDef& item : content.items()) offer(item.name);
      for (const EntityDef& entity : content.entities()) offer(entity.name);
      for (const BiomeDef& biome : content.biomes()) offer(biome.name);
      for (const Player* const player : console_.server().get_connected_players()) offer(player->name());
      for (const char* const text : {"here", "player", "node:", "detached:"}) offer(text);
    }
    if (fits.empty()) return CC_ERROR;
    std::string common = *fits.begin();
    for (const std::string& name : fits)
      common.resize(
          size_t(std::mismatch(common.begin(), common.end(), name.begin(), name.end()).first - common.begin()));
    if (fits.size() == 1 && !common.ends_with(':')) common += ' ';
    if (common.size() > word.size()) return el_insertstr(editor_, common.substr(word.size()).c_str()), CC_REFRESH;

    std::string list;
    size_t shown = 0;
    for (const std::string& name : fits) {
      if (++shown > 60) break;
      list += name + "  ";
    }
    if (fits.size() > 60) list += "... " + std::to_string(fits.size()) + " in all";
    std::printf("\n%s\n", list.c_str());
    return CC_REDISPLAY;
  }

  Console& console_;
  EditLine* editor_ = nullptr;
  History* history_ = nullptr;
  std::string history_file_;
  Clock::time_point next_step_ = Clock::now() + kStep;
  bool prompting_ = false, redraw_ = false;
  std::exception_ptr error_;
};

}  // namespace

bool run_at_terminal(Console& console) {
  if (!std::setlocale(LC_CTYPE, "") || MB_CUR_MAX == 1) std::setlocale(LC_CTYPE, "C.UTF-8");
  struct sigaction action {};
  action.sa_handler = [](int signal) { (signal == SIGINT ? interrupt_wanted : end_wanted) = 1; };
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaction(signal, &action, nullptr);

  for (const LogLine& line : console.take_log())
    if (line.level <= Level::warning) console.out << level_word(line.level) << ": " << strip_escapes(line.text) << '\n';
  if (console.server().is_single_player()) {
    Player& player = console.player();
    console.out << "Welcome to Brickhollow, " << player.name()
                << ". `map` shows the land around you, `look` and `point` what is near.\n"
                << "`dig here+0,-1,0` digs the ground, `inv` shows what you carry, `craft` makes things of it.\n"
                << "`help` lists everything else. The world saves itself; `quit` ends." << std::endl;
  } else {
    console.out << "The server runs. `join NAME` brings a player, `help` lists the commands, `quit` saves and ends."
                << std::endl;
  }
  Terminal(console).run();
  const bool saved = console.close();
  if (saved) console.out << "The world is saved. Good-bye.\n";
  console.out.flush();
  return saved;
}

}  // namespace console
