#include "sethome/sethome.h"

namespace sethome {
namespace {

using namespace engine;

constexpr const char* kHome = "sethome:home";
constexpr const char* kOldHomes = "homes";  // a line a player: X Y Z NAME

using Homes = std::map<std::string, Vec3>;

bool is_name(std::string_view text) {
  return !text.empty() && text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-") ==
                              std::string_view::npos;
}

/// A last line without its end is no home.
Homes read_homes(const std::string& text) {
  Homes homes;
  std::vector<std::string> lines = split(replace_all(text, "\r", "\n"), '\n');
  lines.pop_back();
  for (const std::string& line : lines) {
    const auto words = split(line, ' ');
    if (words.size() != 4 || !is_name(words[3])) continue;
    if (const auto pos = parse_pos(words[0] + " " + words[1] + " " + words[2])) homes[words[3]] = *pos;
  }
  return homes;
}

void write_homes(Server& server, const Homes& homes) {
  std::string text;
  for (const auto& [name, pos] : homes) {
    const std::string numbers = pos_text(pos, 1);
    text += replace_all(numbers.substr(1, numbers.size() - 2), ",", " ") + " " + name + "\n";
  }
  server.write_world_file(kOldHomes, text);
}

}  // namespace

void init(Server& server) {
  auto& sethome = server.packages.add<Sethome>();
  const auto old_homes = std::make_shared<Homes>(read_homes(server.read_world_file(kOldHomes).value_or("")));

  sethome.set = [&server, old_homes](const std::string& name, std::optional<Vec3> pos) {
    Player* const player = server.get_player_by_name(name);
    if (!player || !pos) return false;
    player->meta().set(kHome, pos_text(*pos));
    if (old_homes->erase(name) > 0) write_homes(server, *old_homes);
    return true;
  };
  sethome.get = [&server, old_homes](const std::string& name) -> std::optional<Vec3> {
    Player* const player = server.get_player_by_name(name);
    if (!player) return {};
    if (const auto pos = parse_pos(player->meta().get(kHome))) return pos;
    const auto old = old_homes->find(name);
    return old == old_homes->end() ? std::nullopt : std::optional(old->second);
  };
  sethome.go = [&server, &sethome](const std::string& name) {
    const auto pos = sethome.get(name);
    if (pos) server.get_player_by_name(name)->set_pos(*pos);
    return pos.has_value();
  };

  const Translator t("sethome");
  server.content.register_privilege("home", {.description = t("Can use /sethome and /home"), .singleplayer_default = false});
  server.content.register_command(
      "home", {.description = t("Teleport you to your home point"),
               .privileges = "home",
               .func = [&server, &sethome, t](const std::string& name, const std::string&) -> CommandAnswer {
                 if (!server.get_player_by_name(name)) return {false, t("This command can only be executed in-game!")};
                 if (sethome.go(name)) return {true, t("Teleported to home!")};
                 return {false, t("Set a home using /sethome")};
               }});
  server.content.register_command(
      "sethome", {.description = t("Set your home point"),
                  .privileges = "home",
                  .func = [&server, &sethome, t](const std::string& name, const std::string&) -> CommandAnswer {
                    Player* const player = server.get_player_by_name(name);
                    if (player && sethome.set(name, player->pos())) return {true, t("Home set!")};
                    return {false, t("Player not found!")};
                  }});
}

}  // namespace sethome
