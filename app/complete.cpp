// What Tab offers: after `hold` what is carried, after `submit` the form's fields.
#include "app/complete.h"

#include <algorithm>

#include "app/describe.h"
#include "app/words.h"

namespace console {
namespace {

using Names = std::set<std::string>;

// Sorted by name; a name in two groups keeps the command of the first, as emplace doesn't
// overwrite.
std::map<std::string, const Command*> commands(const Console& c) {
  std::map<std::string, const Command*> all;
  for (const CommandGroup* const group : command_groups(c.in_menu()))
    for (const Command& command : group->commands) all.emplace(command.name, &command);
  return all;
}
Names carried(Console& c) {
  Names names;
  if (Player* const player = c.player_or_none())
    for (const ItemStack& stack : player->inventory()->get_list("main")) names.emplace(stack.name());
  return names;
}
Names fields(Console& c) {
  Names names;
  // Console::form() asks for the player, and that can bring one into the game or throw. With this
  // test Tab does neither: without menu or player there are no fields.
  if (!c.in_menu() && !c.player_or_none()) return names;
  for (const FormField& field : form_fields(parse_form(c.form().text))) {
    const bool pressed = field.kind == FormField::Kind::button || field.kind == FormField::Kind::exit_button;
    // A button's value is there at once; other fields end in = and wait for theirs.
    names.insert(field.name + (pressed ? "=true" : "="));
  }
  return names;
}
/// The first words of KEY=VALUE lines.
Names keys_of(const std::string& text) {
  Names names;
  for (const std::string& line : split(text, '\n')) names.insert(line.substr(0, line.find('=')));
  return names;
}
Names nodes(const Content& content) {
  Names names;
  for (const ItemDef& item : content.items())
    if (item.is_node()) names.insert(item.name);
  return names;
}

/// What a command takes, as its line in `help` names it.
Names words_of(Console& c, const Command& command) {
  const std::string_view name = command.name;
  if (name == "hold" || name == "craft") return carried(c);
  if (name == "submit") return fields(c);
  if (c.in_menu()) return {};
  if (name == "keys") return {"up", "down", "left", "right", "jump", "sneak", "aux1", "zoom", "dig", "place"};
  if (name == "player") return c.player_or_none() ? keys_of(player_text(c, c.player(), "")) : Names();

  Names names;
  const Content& content = c.server().content;
  // Finds a word anywhere in the command's help line, so what a command offers follows from how
  // that line is written.
  const auto takes = [&](std::string_view word) { return command.words.find(word) != std::string_view::npos; };
  if (takes("POS") || takes("TARGET")) names.insert({"here", "$"});
  if (takes("PLACE")) names.insert({"player", "node:", "detached:", "main"});
  if (takes("BIOME"))
    for (const BiomeDef& biome : content.biomes()) names.insert(biome.name);
  if (name == "as" || takes("PLAYER") || takes("OWNER"))
    for (const Player* const player : c.server().get_connected_players()) names.insert(player->name());
  if (name == "spawn" || name == "about")
    for (const EntityDef& entity : content.entities()) names.insert(entity.name);
  // `about` gets entities and items together. `spawn` is kept out of the branch for nodes, since
  // its names are entities.
  if (name == "give" || name == "about")
    for (const ItemDef& item : content.items()) names.insert(item.name);
  else if (name == "nearest" || (takes("NAME") && takes("POS") && name != "spawn"))
    names.merge(nodes(content));
  return names;
}

}  // namespace

std::string Completion::common() const {
  if (names.empty()) return {};
  // The set is sorted, so what its first and last name share is shared by those between:
  // default:stick and default:stone_brick give default:st.
  std::string text = *names.begin();
  const std::string& last = *names.rbegin();
  text.resize(size_t(std::mismatch(text.begin(), text.end(), last.begin(), last.end()).first - text.begin()));
  return names.size() > 1 || text.ends_with(':') || text.ends_with('=') ? text : text + ' ';
}

Completion complete(Console& console, std::string_view line) {
  // Without a separator find_last_of answers npos, and npos + 1 is 0, the start of the line. Comma
  // and slash count too, so in `craft a,b/c` only c is completed.
  const size_t start = line.find_last_of(" \t,/") + 1;
  const std::string_view word = line.substr(start);
  // Only finished words count here. A leading `repeat N` is taken off below, so `repeat 3 hold `
  // is completed like `hold `.
  std::vector<std::string> before = split(line.substr(0, start), ' ', false);
  while (before.size() >= 2 && before[0] == "repeat") before.erase(before.begin(), before.begin() + 2);

  Names names;
  const auto known = commands(console);
  if (before.empty() || before[0] == "help")
    for (const auto& [name, command] : known) names.insert(name);
  else if (const auto command = known.find(before[0]); command != known.end())
    names = words_of(console, *command->second);

  Completion fits{.replaced = word.size()};
  // Compares the word with what follows `front` in a name; with "" that is the whole name, and a
  // name without a colon is compared whole, too. Names that begin with __ are never offered.
  const auto take = [&](std::string_view front) {
    for (const std::string& name : names)
      if (!name.empty() && !name.starts_with("__") && name.substr(name.find(front) + front.size()).starts_with(word))
        fits.names.insert(name);
  };
  take("");
  if (fits.names.empty()) take(":");  // `torch` is enough for default:torch
  return fits;
}

}  // namespace console
