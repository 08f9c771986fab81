// Which commands there are, and what each does.
#include "app/names.h"
#include "app/words.h"

namespace console {
namespace {

std::string usage(const Command& command) {
  return std::string(command.name) + (command.words.empty() ? "" : " ") + std::string(command.words);
}

// The first match wins, in the order of command_groups(), so a name in the first group hides the
// same name in a later one. An unknown name gives null, which need_command() turns into a Failure.
const Command* find_command(std::string_view name, bool in_menu) {
  for (const CommandGroup* const group : command_groups(in_menu))
    for (const Command& command : group->commands)
      if (command.name == name) return &command;
  return nullptr;
}

std::string help(Console& c, Words& words) {
  if (words.more()) {
    const Command& command = need_command(c, words.word(""));
    words.end();
    return usage(command) + "\n  " + std::string(command.text) + "\n  Example: " + std::string(command.example);
  }
  std::string text;
  for (const CommandGroup* const group : command_groups(c.in_menu())) {
    if (!text.empty()) text += "\n\n";
    text += group->title;
    std::string line;
    for (const Command& command : group->commands) {
      // The check comes before the name and its space are added: at 70 signs a name of 6 still
      // fits and one of 7 starts a new row. The exchange leaves `line` empty for that row.
      if (line.size() + command.name.size() > 76) text += "\n " + std::exchange(line, {});
      (line += ' ') += command.name;
    }
    text += "\n " + line;
  }
  text += "\n\n`help COMMAND` explains one.";
  return c.in_menu()
             ? text
             : text + " Positions are X,Y,Z (y is up), here, here+1,0,0,\nor $ for the first in the last answer.";
}

std::string repeat(Console& c, Words& words) {
  const int times = words.whole("how often", 0, 1'000'000);
  const std::string line = words.rest();
  if (line.empty()) throw Failure("what to repeat is missing");
  // Nested counts would multiply past the limit of a million that `times` keeps.
  if (line.starts_with("repeat ")) throw Failure("a repeat inside a repeat isn't possible; multiply the numbers");
  std::string answer;
  // Both stops are asked for before each round, so a round that has begun is finished and its
  // answer is the one returned. With N = 0 nothing runs and the answer is empty. `interrupted` may
  // be unset, hence the test before the call.
  for (int i = 0; i < times && !c.ended() && !(c.interrupted && c.interrupted()); ++i) {
    answer = c.answer_of(line);
    if (c.for_people() && answer == "refused") break;  // each further one would only say so again
  }
  return answer;
}

constexpr Command kCommands[] = {
    {"help", "[COMMAND]", "Lists the commands, or explains one.", "help dig", help},
    {"repeat", "N COMMAND", "Does it N times and prints the last answer.", "repeat 10 wait 1", repeat},
};
const CommandGroup kGeneralCommands{"General", kCommands};

/// These do in the menu what they do in a world.
const CommandGroup& menu_commands() {
  // Static, because the group below and the pointers that find_command() hands out are used after
  // this call. The empty last fields are filled in below.
  static std::vector<Command> commands{
      {"form", "", "The screen that you see; in a script its text as a client gets it.", "form", {}},
      {"submit",
       "[KEY=VALUE]...",
       "Answers it; NAME=true presses a button, LIST=2 clicks the second row.",
       "submit btn_singleplayer=true",
       {}},
      {"close", "", "Goes back, as Escape does.", "close", {}},
      {"wait", "SECONDS [STEP]", "Lets that much time pass.", "wait 5", {}},
      {"log", "[TEXT]", "What was logged since the last time; with TEXT only lines that hold it.", "log error", {}},
      {"restart", "", "Opens the menu again.", "restart", {}},
      {"quit", "", "Ends.", "quit", {}},
  };
  static const CommandGroup group = [] {
    // Takes the function from the world's command of the same name. The pointer isn't checked, so
    // a name added above must exist in one of the world's groups too.
    for (Command& command : commands) command.run = find_command(command.name, false)->run;
    return CommandGroup{"Menu", commands};
  }();
  return group;
}

}  // namespace

std::span<const CommandGroup* const> command_groups(bool in_menu) {
  static const CommandGroup* const world[] = {&kPlayerCommands, &kWorldCommands, &kOperatorCommands, &kGeneralCommands};
  // This has to come before `menu`: building that calls menu_commands(), which looks up the
  // world's commands through this function again and must get its answer here.
  if (!in_menu) return world;
  static const CommandGroup* const menu[] = {&menu_commands(), &kGeneralCommands};
  return menu;
}
const Command& need_command(const Console& console, std::string_view name) {
  if (const Command* const command = find_command(name, console.in_menu())) return *command;
  // Names are gathered from the current mode only, so the message draws on commands that would
  // work now.
  Known known;
  for (const CommandGroup* const group : command_groups(console.in_menu()))
    for (const Command& command : group->commands) known.push_back(command.name);
  throw Failure("there is no command \"" + std::string(name) + "\"" + (console.in_menu() ? " in the menu" : "") +
                "; `help` lists them" + perhaps(known, name));
}

}  // namespace console
