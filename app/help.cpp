// Which commands there are, and what each does.
#include "app/names.h"
#include "app/words.h"

namespace console {
namespace {

std::string usage(const Command& command) {
  return std::string(command.name) + (command.words.empty() ? "" : " ") + std::string(command.words);
}

std::string help(Console&, Words& words) {
  if (words.more()) {
    const Command& command = need_command(words.word(""));
    words.end();
    return usage(command) + "\n  " + std::string(command.text) + "\n  Example: " + std::string(command.example);
  }
  std::string text;
  for (const CommandGroup* const group : command_groups()) {
    if (!text.empty()) text += "\n\n";
    text += group->title;
    std::string line;
    for (const Command& command : group->commands) {
      if (line.size() + command.name.size() > 76) text += "\n " + std::exchange(line, {});
      (line += ' ') += command.name;
    }
    text += "\n " + line;
  }
  return text +
         "\n\n`help COMMAND` explains one. Positions are X,Y,Z (y is up), here, here+1,0,0,\n"
         "or $ for the first in the last answer.";
}

std::string repeat(Console& c, Words& words) {
  const int times = words.whole("how often", 0, 1'000'000);
  const std::string line = words.rest();
  if (line.empty()) throw Failure("what to repeat is missing");
  if (line.starts_with("repeat ")) throw Failure("a repeat inside a repeat isn't possible; multiply the numbers");
  std::string answer;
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

}  // namespace

std::span<const CommandGroup* const> command_groups() {
  static const CommandGroup* const groups[] = {&kPlayerCommands, &kWorldCommands, &kOperatorCommands,
                                               &kGeneralCommands};
  return groups;
}
const Command* find_command(std::string_view name) {
  for (const CommandGroup* const group : command_groups())
    for (const Command& command : group->commands)
      if (command.name == name) return &command;
  return nullptr;
}
const Command& need_command(std::string_view name) {
  if (const Command* const command = find_command(name)) return *command;
  Known known;
  for (const CommandGroup* const group : command_groups())
    for (const Command& command : group->commands) known.push_back(command.name);
  throw Failure("there is no command \"" + std::string(name) + "\"; `help` lists them" + perhaps(known, name));
}

}  // namespace console
