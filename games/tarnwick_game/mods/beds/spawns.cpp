#include <fmt/format.h>

#include "beds/parts.h"
#include "spawn/spawn.h"

namespace beds {
namespace {

using namespace engine;

constexpr const char* kFile = "beds_spawns";  // a line a player: X Y Z NAME
constexpr const char* kOldFile = "beds_player_spawns";

bool read_line(const std::string& line, Beds& beds) {
  const auto words = split(line, ' ');
  if (words.size() < 4) return false;
  const auto pos = parse_pos(words[0] + " " + words[1] + " " + words[2]);
  if (!pos) return false;
  beds.spawn[join({words.begin() + 3, words.end()}, " ")] = *pos;
  return true;
}

/// An older package kept all of it as one serialised table.
bool read_old_file(Server& server, Beds& beds) {
  const auto text = server.read_world_file(kOldFile);
  if (!text) return false;
  const auto old = deserialize(*text);
  if (!old || !old->table()) {
    server.log.error("[beds] " + std::string(kOldFile) + " can't be read and is left aside");
    server.keep_unreadable(kOldFile, *text);
    server.remove_world_file(kOldFile);
    return false;
  }
  for (const auto& [key, value] : *old->table())
    if (const auto* const name = std::get_if<std::string>(&key); name && value.pos()) beds.spawn[*name] = *value.pos();
  beds.save_spawns();
  server.write_world_file(std::string(kOldFile) + ".backup", *text);
  server.remove_world_file(kOldFile);
  return true;
}

void read_spawns(Server& server, Beds& beds) {
  if (read_old_file(server, beds)) return;
  const auto text = server.read_world_file(kFile);
  if (!text) return;
  bool whole = true;
  for (const std::string& line : split(*text, '\n', false)) whole = read_line(line, beds) && whole;
  if (!whole) server.keep_unreadable(kFile, *text);
}

}  // namespace

void add_spawns(Server& server, Beds& beds) {
  beds.save_spawns = [&server, &beds] {
    std::string text;
    for (const auto& [name, pos] : beds.spawn) text += fmt::format("{:.1f} {:.1f} {:.1f} {}\n", pos.x, pos.y, pos.z, name);
    server.write_world_file(kFile, text);
  };
  beds.read_spawns = [&server, &beds] { read_spawns(server, beds); };
  beds.set_spawns = [&server, &beds] {
    for (const auto& [name, physics] : beds.player) {
      Player* const player = server.get_player_by_name(name);
      if (player && !server.hooks.is_protected(round_pos(player->pos()), name)) beds.spawn[name] = player->pos();
    }
    beds.save_spawns();
  };
  beds.remove_spawns_at = [&beds](Pos pos) {
    std::erase_if(beds.spawn, [&](const auto& entry) { return round_away(entry.second) == pos; });
    beds.save_spawns();
  };

  beds.read_spawns();
  if (!server.settings.get_bool("enable_bed_respawn", true)) return;
  server.packages.get<spawn::Spawn>().register_on_spawn([&beds](Player& player, bool) {
    const auto spawn = beds.spawn.find(player.name());
    if (spawn != beds.spawn.end()) player.set_pos(spawn->second);
    return spawn != beds.spawn.end();
  });
}

}  // namespace beds
