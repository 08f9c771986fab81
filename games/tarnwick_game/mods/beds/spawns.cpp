#include "beds/parts.h"
#include "player_api/player_api.h"
#include "spawn/spawn.h"

namespace beds {
namespace {

using namespace engine;

constexpr const char* kFile = "beds_spawns";
constexpr const char* kOldFile = "beds_player_spawns";

/// An older package kept all of it as one serialised table.
bool read_old_file(Server& server, Beds& beds) {
  const auto text = server.read_world_file(kOldFile);
  if (!text) return false;
  server.remove_world_file(kOldFile);
  const auto old = deserialize(*text);
  if (!old || !old->table()) {
    server.keep_unreadable(kOldFile, *text);
    return false;
  }
  beds.spawn.clear();
  for (const auto& [key, value] : *old->table()) {
    const auto* const name = std::get_if<std::string>(&key);
    if (const auto pos = value.pos(); name && pos && player_api::in_world(*pos))
      beds.spawn[*name] = *pos;
    else
      server.log.warning("[beds] a respawn point in " + std::string(kOldFile) +
                         " can't be read: " + write_literal(value));
  }
  beds.save_spawns();
  server.write_world_file(std::string(kOldFile) + ".backup", *text);
  return true;
}

/// In a house two nodes high nobody can stand on a bed, his head would be in the ceiling: he gets up beside its foot,
/// as its head may be nearer to what lies behind a wall.
Vec3 place_to_stand(Server& server, const Beds& beds, Vec3 lying) {
  const Pos above = round_pos(lying + Vec3{0, 1.7, 0});
  server.world.generate_area(lying, above);
  if (!server.world.traits(above).walkable) return lying;
  const Pos foot = round_pos(lying - Vec3(facedir_dir(beds.facing(lying))) / 2);
  return server.room_at(foot - Vec3{0, 0.5, 0});
}

}  // namespace

void add_spawns(Server& server, Beds& beds) {
  beds.save_spawns = [&server, &beds] { player_api::write_places(server, kFile, beds.spawn); };
  beds.read_spawns = [&server, &beds] {
    if (!read_old_file(server, beds)) beds.spawn = player_api::read_places(server, kFile, true);
  };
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
  server.on_join([&server, &beds](Player& player, std::optional<int64_t>) {  // he may have left in bed
    const auto spawn = beds.spawn.find(player.name());
    if (spawn != beds.spawn.end() && distance(player.pos(), spawn->second) < 0.1)
      player.set_pos(place_to_stand(server, beds, player.pos()));
  });
  if (!server.settings.get_bool("enable_bed_respawn", true)) return;
  server.packages.get<spawn::Spawn>().register_on_spawn([&server, &beds](Player& player, bool) {
    const auto spawn = beds.spawn.find(player.name());
    if (spawn != beds.spawn.end()) player.set_pos(place_to_stand(server, beds, spawn->second));
    return spawn != beds.spawn.end();
  });
}

}  // namespace beds
