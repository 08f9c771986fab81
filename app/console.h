#pragma once
#include <functional>
#include <iosfwd>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/engine.h"
#include "engine/server/clients.h"

namespace console {

using namespace engine;

/// A command can't be carried out as typed, or the server turns it away. Says what to do.
struct Failure : std::runtime_error {
  using runtime_error::runtime_error;
};

class Console;
class MainMenu;
class Notices;
class Words;

/// A row in the list of commands. `run` gives the answer, without a line break at its end.
struct Command {
  std::string_view name, words, text, example;
  std::string (*run)(Console&, Words&);
  bool searches = false;  // after a search without a hit `$` stands for nothing
};
struct CommandGroup {
  std::string_view title;
  std::span<const Command> commands;
};
extern const CommandGroup kWorldCommands, kOperatorCommands, kPlayerCommands;
/// Those of a world, or of the menu.
std::span<const CommandGroup* const> command_groups(bool in_menu = false);
const Command& need_command(const Console& console, std::string_view name);

/// What fits on a terminal: letters in a line, and lines.
struct Window {
  int columns = 80, lines = 24;
};

struct MenuOptions {
  std::string folder{};                           // holds the worlds and the menu's settings; "" keeps neither
  std::map<std::string, std::string> settings{};  // for this run
  /// Says which world the console's options are about from now on; "" is one that isn't kept.
  std::function<void(const std::string& folder)> choose{};
};

/// Runs a world by commands, one a line, or the menu until a world is chosen there.
class Console {
 public:
  /// `options` is asked anew each time that the world is opened; its sinks are the console's own.
  Console(std::function<ServerOptions()> options, std::ostream& out, std::optional<MenuOptions> menu = {});
  ~Console();

  /// Carries a line out and prints its answer; false when the command failed. Blank lines and comments do nothing.
  bool run(std::string_view line);
  /// Echoes and runs line by line until one fails, `quit`, or the end. Answers the program's exit status.
  int run_script(std::istream& in);
  bool ended() const { return ended_; }
  /// Saves and stops the world. False when something went wrong on the way; the errors have been printed.
  bool close();

  // For the commands.
  bool in_menu() const { return bool(menu_); }
  Server& server() { return *server_; }  // not in the menu
  /// The one named last by `join` or `as`. A single player comes in by being asked for.
  Player& player();
  Player* player_or_none();
  void act_as(std::string name) { acting_ = std::move(name); }
  /// Loads these cells, or generates them.
  void load(Pos min, Pos max) { server_->world.generate_area(min, max); }
  void step(double dtime);
  /// A step while no command runs, unless the world waits for whoever plays on its page.
  void live(double dtime);
  void wait(double seconds, double dtime = 0.1);
  void restart(bool crash);
  void quit() { ended_ = true; }

  /// The form that is open, the player's or the menu's, and its answers.
  ShownForm form();
  bool form_open();
  Taken submit(const Fields& changed);
  Taken close_form();

  std::string answer_of(std::string_view line);
  /// A text as people read it: translated and without colours.
  std::string readable(std::string_view text);
  /// The same on one line, a line break as `\n`.
  std::string plain(std::string_view text);
  /// A value as it is when it is a text, word, number or flag, else as a literal.
  std::string plain_value(const Value& value);
  /// A stack as an item string, the texts in its metadata plain as well; people read what it is called in their place.
  std::string plain_item(ItemStack stack);

  /// A line on the standard output, unasked.
  void print(std::string_view line);
  void log(const LogLine& line);
  std::vector<LogLine> take_log() { return std::exchange(log_, {}); }
  /// Errors and warnings for people, from before there was a `notice`. What packages are warned of while they load is
  /// for those who write them, and only in the log.
  std::vector<std::string> take_early() { return std::exchange(early_, {}); }
  std::vector<std::string> take_chat(const std::string& name);
  /// Takes what players hear and see out of the server, so that it outlasts what follows. Answers whether a person was
  /// told of it.
  bool gather();

  /// The first position or object in the last answer that had one; nothing after a search without a hit.
  using Mark = std::variant<std::monostate, Vec3, int>;
  const Mark& mark() const { return mark_; }

  /// Boxes that nobody but their owner changes; `-` owns what is free again. The youngest holds.
  const BoxIndex& protections() const { return protections_; }
  void protect(Pos min, Pos max, const std::string& owner);

  /// Whether a person reads along. Only then may answers be other than scripts get them: laid out, rounded, with
  /// advice.
  bool for_people() const { return bool(notice); }

  // Set at a terminal. `stepped` runs after each step and may slow it down; `interrupted` says that a long command is
  // to end; `notice` prints what comes unasked: chat, health, forms, errors, printed lines.
  std::function<void(double dtime)> stepped;
  /// Many times between two steps; before the world closes, `leaving`.
  std::function<void(double dtime)> between;
  std::function<void()> leaving;
  /// Whether the one who plays is away from his page.
  std::function<bool()> waits;
  std::function<bool()> interrupted;
  std::function<void(std::string_view)> notice;
  Window window;
  std::ostream& out;

 private:
  void open();
  bool gather_menu();

  std::function<ServerOptions()> options_;
  std::string acting_;
  std::vector<LogLine> log_;
  std::vector<std::string> early_;
  bool loads_package_ = false;
  std::map<std::string, std::vector<std::string>, std::less<>> chat_;
  std::map<std::string, std::string, std::less<>> open_forms_;  // as people know
  Mark mark_;
  bool searched_ = false;  // by the command that ran last
  BoxIndex protections_;   // a world file, too
  std::unique_ptr<Notices> notices_;
  bool plays_here_ = false;  // by commands, since somebody last looked at the page
  bool ended_ = false;
  bool stopped_in_order_ = true;  // when the world was closed last
  std::unique_ptr<MainMenu> menu_;
  ShownForm menu_seen_;             // by the person who reads along
  std::unique_ptr<Server> server_;  // goes first: it still logs
};

}  // namespace console
