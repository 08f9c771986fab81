/*
 * Turns the command line into one session of the console: at a terminal, for the page, or from a
 * script or standard input. main() fills Choices and reports what play() throws. play() picks the
 * clock, the seed and the port, then gives the console a callback that builds server options from
 * Choices as they are at that moment; the menu writes the chosen world into the same Choices, so
 * the next options are for that world. show() ties the console's hooks to the page.
 */
#include <malloc.h>
#include <unistd.h>

#include <CLI/CLI.hpp>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "app/pace.h"
#include "app/packages.h"
#include "app/settings.h"
#include "app/terminal.h"
#include "engine/world/database.h"
#include "web/menu.h"
#include "web/screen.h"

using namespace engine;

namespace {

// Optional fields tell "not given" from a value: port 0 means no page, while an unset port gets a
// default in play().
struct Choices {
  std::string world, generator, script;
  std::optional<std::string> menu;  // the folder that it keeps worlds in, if any
  std::optional<uint64_t> seed;
  bool single = false, is_public = false;
  std::optional<int> port;
  std::vector<std::string> settings, with, without, only;
  std::vector<std::string> typed;  // all of it, as it came
};

/// Time that goes on when the world is opened again.
class SharedClock : public Clock {
 public:
  // Each set of server options owns a clock, so each gets one of these, and all of them forward to
  // the one clock that play() holds.
  explicit SharedClock(std::shared_ptr<Clock> clock) : clock_(std::move(clock)) {}
  int64_t wall_time() override { return clock_->wall_time(); }
  int64_t cpu_time() override { return clock_->cpu_time(); }
  void stepped(int64_t microseconds) override { clock_->stepped(microseconds); }

 private:
  std::shared_ptr<Clock> clock_;
};

std::map<std::string, std::string> settings_of(const Choices& choices) {
  std::map<std::string, std::string> settings;
  for (const std::string& setting : choices.settings) {
    // Splits at the first =, so a=b=c sets a to "b=c". An empty value is allowed, an empty key
    // isn't, and of two settings with one key the later wins.
    const size_t mark = setting.find('=');
    if (mark == setting.npos || mark == 0) throw std::runtime_error("--set takes KEY=VALUE, not \"" + setting + '"');
    settings[setting.substr(0, mark)] = setting.substr(mark + 1);
    // A complaint is only a warning; the setting is passed on all the same.
    const std::string complaint = setting_complaint(setting.substr(0, mark), setting.substr(mark + 1));
    if (!complaint.empty()) std::cerr << "warning: " << complaint << std::endl;
  }
  return settings;
}

/// The command line that makes the same world again, in a folder.
std::string line_that_keeps(const Choices& choices, const Server& server) {
  std::string line = choices.menu ? "./run my_world --single" : "./run my_world";
  for (const std::string& word : choices.typed) {
    if (word == "--menu" || (choices.menu && word == "--single")) continue;
    // A word with signs that a shell would read goes into single quotes, and a quote inside
    // closes, escapes and reopens them: it's becomes 'it'\''s'.
    const bool plain = word.find_first_of(" \t\n\"'`$\\&|;<>()*?[]#~!{}") == word.npos;
    line += ' ' + (plain ? word : '\'' + replace_all(word, "'", "'\\''") + '\'');
  }
  // Without the seed the new folder would get other land than the world being played.
  return choices.seed ? line : line + " --seed " + server.world_setting("seed").value_or("");
}

/// What the console says while this is done, for the person who asked for it at the page.
std::string heard(console::Console& console, const std::function<void()>& act) {
  std::string lines;
  // The replacement below refers to `lines`, which ends with this call, so the old notice has to
  // be put back. Catching the error makes sure of that when `act` fails, and makes the error part
  // of the answer.
  const auto notice = console.notice;
  console.notice = [&](std::string_view line) {
    (lines += line) += '\n';
    notice ? notice(line) : void(console.out << line << std::endl);
  };
  try {
    act();
  } catch (const std::exception& error) {
    console.notice(error.what());
  }
  console.notice = notice;
  return lines;
}

/// Lets people see the world or the menu on a page, and answer there.
void show(console::Console& console, web::Screen& screen) {
  const web::Menu menu{.is_open = [&] { return console.in_menu(); },
                       .name = [&] { return console.form().name; },
                       .form = [&] { return console.form().text; },
                       .submit = [&](const Fields& fields) { return heard(console, [&] { console.submit(fields); }); },
                       .back = [&] { return heard(console, [&] { console.close_form(); }); }};
  // `menu` is copied because this function returns long before the hook is called. Console and
  // screen are held by reference and must outlive the use of these hooks.
  console.between = [&, menu](double dtime) {
    // In the menu the page is served without touching the console's server.
    if (console.in_menu()) return screen.serve(menu);
    screen.serve(&console.server(), dtime);
  };
  console.leaving = [&] { screen.let_go(); };
  console.waits = [&] { return screen.waits(); };
}

// Taken by value because it changes during play: the callbacks below write the chosen world and
// the seed into it, and they refer to this copy until the end.
int play(Choices choices) {
  std::ifstream script;
  if (!choices.script.empty()) {
    script.open(choices.script);
    if (!script) throw std::runtime_error("the script \"" + choices.script + "\" can't be read");
  }
  if (choices.is_public && (choices.single || choices.menu))
    throw std::runtime_error("a single player's world can't be public; leave out --single and --menu, or --public");
  const bool at_terminal = choices.script.empty() && isatty(STDIN_FILENO);
  // Scripts find the same each time; a public world is for people, even where nobody sits at its prompt.
  const bool is_scripted = !choices.script.empty() || (!at_terminal && !choices.is_public);
  const std::shared_ptr<Clock> clock = is_scripted ? scripted_clock() : real_clock();
  std::shared_ptr<Database> memory;
  const auto settings = settings_of(choices);
  const auto options = [&] {
    std::error_code unreadable;  // is said when the world is opened
    const bool is_new = choices.world.empty() || !std::filesystem::exists(choices.world + "/world.sqlite", unreadable);
    // New worlds in scripts get seed 0, so that each run finds the same land. A world that exists
    // is left to its own seed.
    if (is_scripted && is_new && !choices.seed) choices.seed = 0;
    // Made once and shared by later calls, so a world without a folder is still there when it is
    // opened again.
    if (choices.world.empty() && !memory) memory = memory_database();
    return ServerOptions{.folder = choices.world,
                         .memory = memory,
                         .seed = choices.seed,
                         .generator = choices.generator,
                         .single_player = choices.single,
                         .packages = all_packages(),
                         .only = choices.only,
                         .with = choices.with,
                         .without = choices.without,
                         .settings = settings,
                         .clock = std::make_unique<SharedClock>(clock),
                         .source_folder = source_folder()};
  };
  const auto choose = [&](const std::string& world) { choices.world = world, choices.single = true; };
  std::optional<console::MenuOptions> menu;
  if (choices.menu) menu = {.folder = *choices.menu, .settings = settings, .choose = choose};
  // With no --port, a terminal or a public world gets 8080 and other runs get no page. A given
  // port counts in scripts too.
  const int port = choices.port.value_or(at_terminal || choices.is_public ? 8080 : 0);
  std::unique_ptr<web::Screen> opened;  // a taken port is told before a world is made
  if (port > 0)
    opened = std::make_unique<web::Screen>(web::Screen::Options{
        .port = port, .is_public = choices.is_public, .source_folder = source_folder(), .world_folder = [&] {
          return choices.world;
        }});
  console::Console console(options, std::cout, std::move(menu));
  // The screen had to be made before the console, but locals are destroyed in reverse order. Moved
  // into a variable declared after the console, it goes first.
  const std::unique_ptr<web::Screen> screen = std::move(opened);  // goes before the world that it shows
  if (screen) show(console, *screen);
  if (at_terminal) {
    // Worked out when asked, since the menu may have chosen a folder by then; with a folder there
    // is nothing to keep and the line is empty.
    const auto keeping = [&] { return choices.world.empty() ? line_that_keeps(choices, console.server()) : ""; };
    return console::run_at_terminal(console, keeping, screen ? screen->address() : "") ? 0 : 1;
  }
  std::ifstream* const file = choices.script.empty() ? nullptr : &script;
  const int status = screen ? console::run_for_the_page(console, file, choices.is_public)
                            : console.run_script(file ? *file : std::cin);
  // A failed close gives 1 even if the script itself went well.
  return console.close() ? status : 1;
}

}  // namespace

int main(int argc, char** argv) {
  Choices choices{.typed = {argv + 1, argv + argc}};
  CLI::App app("Brickhollow: a world of blocks, played and run by commands.", "brickhollow");
  CLI::Option* const world = app.add_option(
      "WORLD", choices.world, "The world's folder, made when missing; without it a world that is gone at the end");
  // Kept apart from Choices since the folder may be left out: an empty string can't tell a bare
  // --menu from none, so the option itself is asked after parsing.
  std::string menu;
  CLI::Option* const with_menu =
      app.add_option("--menu", menu,
                     "Opens the menu; the folder holds its worlds and settings, without it both are "
                     "gone at the end")
          ->type_name("[FOLDER]")
          ->expected(0, 1)
          ->excludes(world);
  app.add_option("--seed", choices.seed, "What a new world's land comes from");
  app.add_option("--generator", choices.generator, "A new world's land: terrain (as usual), v6, singlenode, flat");
  app.add_flag("--single", choices.single, "A single player's world");
  app.add_option("--set", choices.settings, "KEY=VALUE, a setting; may be given several times")
      ->allow_extra_args(false);
  // One value for each use. Otherwise `--with NAME my_world` would take the world's folder as a
  // second package.
  app.add_option("--with", choices.with, "Switches a package on")->allow_extra_args(false);
  app.add_option("--without", choices.without, "Switches a package off")->allow_extra_args(false);
  app.add_option("--only", choices.only, "Loads just this package and what it needs; base is the whole base game")
      ->allow_extra_args(false);
  app.add_option("--port", choices.port, "Where the page is on which people see the game (8080); 0 for none")
      ->check(CLI::Range(0, 65535));
  app.add_flag("--public", choices.is_public, "Others may come in from their own computers and phones");
  app.add_option("--script", choices.script, "Runs the commands in a file");
  // On --help or a wrong argument this returns from main() with the parser's status.
  CLI11_PARSE(app, argc, argv);
  if (*with_menu) choices.menu = menu;

  // From 1 MiB up, glibc maps a block by itself and unmaps it when freed. Setting the threshold
  // also stops glibc from raising it as it runs.
  mallopt(M_MMAP_THRESHOLD, 1 << 20);  // pieces of land give their memory back when they are done
  // By default the signal kills the process; when it is ignored, the write fails with an error
  // instead.
  std::signal(SIGXFSZ, SIG_IGN);       // a file that may not grow is an error to report, not the end
  try {
    return play(std::move(choices));
  } catch (const std::exception& e) {
    // What was already printed should stand before the error.
    std::cout.flush();
    std::cerr << "error: " << e.what() << std::endl;
    return 1;
  }
}
