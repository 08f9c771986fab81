// Chat, and the commands and privileges that are always there.
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/text.h"
#include "engine/server/impl.h"

namespace engine {
namespace {

using Names = std::vector<std::string>;

constexpr int kMostChat = 1000;  // lines that wait for a client

/// Cuts the first word off.
std::string first_word(std::string_view& text) {
  // Changes the caller's view: from "bob  test:coal 5" it returns "bob" and leaves "test:coal 5".
  // Without a blank the whole text is the word and nothing is left; an empty text gives an empty
  // word.
  text = trim(text);
  const size_t end = std::min(text.find(' '), text.size());
  const std::string word(text.substr(0, end));
  text = trim(text.substr(end));
  return word;
}

// The optional parts bring their own separators, so a command without parameters reads
// "/pulverize: Destroys what you hold".
std::string usage(const CommandDef& command) {
  return fmt::format("/{}{}{}{}{}", command.name, command.params.empty() ? "" : " ", command.params,
                     command.description.empty() ? "" : ": ", command.description);
}

// The words privs and all are looked at before the commands, so a command of that name could not
// be explained here. "all" shows every command, while no topic lists only those the asker has the
// privileges for.
CommandAnswer help(Server& server, const std::string& name, const std::string& param) {
  const std::string topic = lower(trim(param));
  std::string text;
  if (topic == "privs") {
    text = "Privileges:";
    for (const PrivilegeDef& privilege : server.content.privileges())
      text += fmt::format("\n{}: {}", privilege.name, privilege.description);
    return {true, text};
  }
  if (!topic.empty() && topic != "all") {
    const CommandDef* const command = server.content.commands().find(topic);
    if (!command) return {false, "There is no command /" + topic + "."};
    return {true, usage(*command)};
  }
  Names mine;
  for (const CommandDef& command : server.content.commands())
    if (topic == "all" || server.has_privileges(name, command.privileges).ok)
      mine.push_back(topic == "all" ? usage(command) : command.name);
  std::sort(mine.begin(), mine.end());
  if (topic == "all") return {true, join(mine, "\n")};
  return {true, "Commands: " + join(mine, " ") +
                    "\n/help NAME explains one, /help all explains all, /help privs lists privileges."};
}

CommandAnswer give_item(Server& server, const std::string& by, const std::string& name, std::string_view item) {
  Player* const player = server.get_player_by_name(name);
  if (!player) return {false, fmt::format("{} is not here.", name)};
  ItemStack stack(item);
  if (stack.empty()) return {false, fmt::format("\"{}\" is no item.", item)};
  // The name is resolved before the definition is looked up, so the log, the answer and the
  // inventory all have the resolved name.
  stack.set_name(server.content.resolve(stack.name()));
  if (!stack.definition(server.content)) return {false, fmt::format("There is no item {}.", stack.name())};
  // Written down now because the stack is moved away in the next line.
  const std::string given = stack.to_string();
  // What fits stays with the player even when the answer is a failure. With room for 60 of 100
  // coal, he keeps 60 and the answer speaks of the other 40.
  const ItemStack left = player->inventory()->add("main", std::move(stack));
  server.log.action(fmt::format("{} gives {} to {}", by, given, name));
  if (!left.empty()) return {false, fmt::format("{} has no room for {} of them.", name, left.count())};
  return {true, fmt::format("{} gets {}.", name, given)};
}

CommandAnswer clear_inventory(Server& server, const std::string& by, const std::string& param) {
  // Without a name the caller means himself. He may have no player, as when a command comes from
  // outside the game, which is why the player is checked again below with another answer.
  const std::string name = trim(param).empty() ? by : std::string(trim(param));
  if (name != by && !server.get_player_by_name(name)) return {false, fmt::format("{} is not here.", name)};
  Player* const player = server.get_player_by_name(name);
  if (!player) return {false, "You have no inventory."};
  // Each list is filled with as many empty stacks as it has slots, so it keeps its size.
  for (const char* list : {"main", "craft", "craftpreview", "craftresult"})
    player->inventory()->set_list(list, std::vector<ItemStack>(size_t(player->inventory()->size(list))));
  server.log.action(fmt::format("{} clears the inventory of {}", by, name));
  if (name != by) server.chat_to(name, by + " has cleared your inventory.");
  return {true, name == by ? "Your inventory is empty." : fmt::format("The inventory of {} is empty.", name)};
}

CommandAnswer pulverize(Server& server, const std::string& name) {
  Player* const player = server.get_player_by_name(name);
  if (!player || player->wielded_item().empty()) return {false, "You hold nothing."};
  // Logged before the hand is emptied, while the stack can still be named. The whole stack goes,
  // not one item of it.
  server.log.action(fmt::format("{} pulverizes {}", name, player->wielded_item().to_string()));
  player->set_wielded_item({});
  return {true, "It is gone."};
}

/// `NAME PRIVILEGE...`, parted by commas or blanks; `all` stands for every one.
CommandAnswer change_privileges(Server& server, const std::string& by, const std::string& param, bool grant) {
  std::string_view rest = param;
  const std::string name = first_word(rest);
  // Commas become blanks before the split, so "bob give,teleport" and "bob give teleport" ask for
  // the same.
  const Names wanted = split(replace_all(std::string(rest), ",", " "), ' ', false);
  // A failure without a message makes obey answer with the usage of the command.
  if (name.empty() || wanted.empty()) return {false, {}};
  // The player has to be known but need not be connected, so privileges can be changed while he is
  // away.
  if (!server.knows_player(name)) return {false, fmt::format("No player {} is known here.", name)};
  // The loop works on a copy that is stored only after it. One unknown privilege therefore ends
  // the command with nothing changed, even if others before it were right.
  auto privileges = server.privileges_of(name);
  for (const std::string& privilege : wanted) {
    if (privilege == "all") {
      // Clearing also removes privileges that are no longer registered, which going through the
      // registered ones would leave behind.
      if (!grant) privileges.clear();
      for (const PrivilegeDef& def : server.content.privileges())
        if (grant) privileges.insert(def.name);
    } else if (!server.content.privileges().find(privilege)) {
      return {false, fmt::format("There is no privilege {}.", privilege)};
    } else if (grant) {
      privileges.insert(privilege);
    } else {
      privileges.erase(privilege);
    }
  }
  server.set_privileges(name, privileges, by);
  server.log.action(fmt::format("{} {} {}: {}", by, grant ? "grants" : "revokes from", name, join(wanted, " ")));
  const std::string now = join({privileges.begin(), privileges.end()}, " ");
  if (name != by) server.chat_to(name, fmt::format("{} has changed your privileges: {}", by, now));
  return {true, fmt::format("Privileges of {}: {}", name, now)};
}

}  // namespace

// Registers the built-in privileges and commands. The functions keep a reference to the server
// itself, not to the local name for it, so they stay valid after this returns and as long as the
// server lives.
void Server::Impl::add_commands() {
  Server& s = server;
  const auto privilege = [&](const char* name, const char* description) {
    s.content.register_privilege(name, {.description = description});
  };
  privilege("interact", "Can dig, place and use things");
  privilege("give", "Can use /give, /giveme, /pulverize and /clearinv");
  privilege("server", "Can manage the server");
  privilege("teleport", "Can move to any place");
  privilege("debug", "Can see debugging displays");
  privilege("protection_bypass", "Can open and use what others have locked");

  const auto command = [&](const char* name, const char* params, const char* description, const char* privileges,
                           auto func) {
    s.content.register_command(
        name, {.params = params, .description = description, .privileges = privileges, .func = std::move(func)});
  };
  command("help", "[COMMAND | all | privs]", "Explains commands and privileges", "",
          [&s](const std::string& by, const std::string& param) { return help(s, by, param); });
  // The first word is the player and the whole rest is the item text, so "bob test:coal 5" gives
  // bob five coal. Without an item the failure carries no message and the usage is shown.
  command("give", "PLAYER ITEM [COUNT]", "Gives items to a player", "give",
          [&s](const std::string& by, const std::string& param) -> CommandAnswer {
            std::string_view item = param;
            const std::string name = first_word(item);
            return item.empty() ? CommandAnswer{false, {}} : give_item(s, by, name, item);
          });
  command("giveme", "ITEM [COUNT]", "Gives items to yourself", "give",
          [&s](const std::string& by, const std::string& param) -> CommandAnswer {
            return trim(param).empty() ? CommandAnswer{false, {}} : give_item(s, by, by, trim(param));
          });
  command("clearinv", "[PLAYER]", "Empties your inventory; somebody else's with the privilege server", "give",
          [&s](const std::string& by, const std::string& param) -> CommandAnswer {
            const bool other = !trim(param).empty() && trim(param) != by;
            // The privilege give opens the command, and somebody else's inventory needs server as
            // well. A caller who has no player here is not asked for it, since such a caller comes
            // from outside the game.
            if (other && s.get_player_by_name(by) && !s.has_privilege(by, "server"))
              return {false, "You lack the privilege server for somebody else's inventory."};
            return clear_inventory(s, by, param);
          });
  command("pulverize", "", "Destroys what you hold", "give",
          [&s](const std::string& by, const std::string&) { return pulverize(s, by); });
  command("grant", "PLAYER PRIVILEGE... | all", "Gives privileges", "server",
          [&s](const std::string& by, const std::string& param) { return change_privileges(s, by, param, true); });
  command("revoke", "PLAYER PRIVILEGE... | all", "Takes privileges away", "server",
          [&s](const std::string& by, const std::string& param) { return change_privileges(s, by, param, false); });
  command("clear_objects", "", "Removes all creatures and things that lie about", "server",
          [&s](const std::string&, const std::string&) -> CommandAnswer {
            s.hooks.clear_objects();
            return {true, "All objects are gone."};
          });
  command("kick", "PLAYER [REASON]", "Sends a player away", "server",
          [&s](const std::string&, const std::string& param) -> CommandAnswer {
            std::string_view reason = param;
            const std::string name = first_word(reason);
            if (name.empty()) return {false, {}};
            if (!s.get_player_by_name(name)) return {false, fmt::format("{} is not here.", name)};
            // Whatever follows the name is the reason, which may be empty.
            s.kick(name, reason);
            return {true, fmt::format("{} is sent away.", name)};
          });
  command("shutdown", "", "Saves the world and stops the server", "server",
          [&s](const std::string& by, const std::string&) -> CommandAnswer {
            s.log.action(by + " stops the server");
            s.request_shutdown();
            return {true, "The server stops."};
          });
}

// Looks the command up, checks privileges, offers it to the on_command handlers and only then runs
// it, so handlers don't see commands that are unknown or not allowed. An operator skips the
// privilege check but not the handlers.
CommandAnswer Server::Impl::obey(const std::string& name, std::string_view line, bool operator_asks) {
  // The order matters: first_word cuts the word off the line, and param is then made from what
  // remains.
  const std::string word = first_word(line), param(line);
  const CommandDef* const command = server.content.commands().find(word);
  if (!command) return {false, fmt::format("There is no command /{}. /help lists them.", word)};
  if (!operator_asks)
    if (const PrivilegeCheck check = server.has_privileges(name, command->privileges); !check.ok)
      return {false, fmt::format("You can't use /{}: you lack {}.", word, engine::join(check.missing, " "))};
  // A handler that returns true has dealt with the command. The answer then has no message, and
  // the player is told nothing more.
  if (run_until_true(server, "on_command", server.on_command, name, word, param)) return {};
  // Set beforehand so that it remains the answer if the function below ends without giving one.
  CommandAnswer answer{false, "The command has failed."};
  server.content.run(command->package, "/" + word,
                     [&] { answer = command->func ? command->func(name, param) : CommandAnswer(); });
  // No message at all stands for wrong use. An empty message is different: it is kept, and typed
  // sends nothing for it.
  if (!answer.ok && !answer.message) answer.message = "Usage: " + usage(*command);
  return answer;
}

// The slash may be left out here, and the command runs as an operator's, without regard to the
// privileges of the name given. What players type goes through typed instead.
CommandAnswer Server::run_command(std::string_view name, std::string_view text) {
  text = trim(text);
  if (text.starts_with('/')) text.remove_prefix(1);
  return impl_->obey(std::string(name), text, true);
}

void Server::Impl::typed(const std::string& name, const std::string& text) {
  if (text.starts_with('/')) {
    // Logged before it is run, so commands that are refused or unknown are in the log too.
    server.log.action(fmt::format("{} runs {}", name, text));
    const CommandAnswer answer = obey(name, std::string_view(text).substr(1), false);
    if (answer.message && !answer.message->empty()) server.chat_to(name, *answer.message);
    return;
  }
  // The first handler that returns true keeps the line to itself: it is neither logged as chat nor
  // sent to anybody.
  if (run_until_true(server, "on_chat", server.on_chat, name, text)) return;
  const std::string line = fmt::format("<{}> {}", name, text);
  server.log.action("chat: " + line);
  server.chat_to_all(line);
}

void Server::chat_to(std::string_view name, std::string_view text) {
  // Lines for somebody who is not here are dropped and not kept for later.
  if (!get_player_by_name(name)) return;
  auto& lines = impl_->chat[std::string(name)];
  // When 1000 lines wait, the oldest 500 go at once. This bounds the memory for a client that
  // doesn't fetch them, and the shifting is needed only once in 500 lines.
  if (lines.size() >= kMostChat) lines.erase(lines.begin(), lines.begin() + kMostChat / 2);
  lines.emplace_back(text);
  if (audience) audience->chat(name, text);
}
void Server::chat_to_all(std::string_view text) {
  for (const Player* player : get_connected_players()) chat_to(player->name(), text);
}

}  // namespace engine
