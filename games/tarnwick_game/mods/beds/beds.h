#pragma once
#include "engine/engine.h"

namespace beds {

struct BedDef {
  std::string description{}, inventory_image{}, wield_image{};
  struct {
    std::vector<engine::Tile> bottom{}, top{};
  } tiles{};
  struct {
    std::vector<engine::Box> bottom{}, top{};
  } nodebox{};
  engine::Box selectionbox{};  // of the lower half, over the upper one's cell
  std::string recipe{};        // rows as in engine::shaped
  std::optional<engine::NodeSounds> sounds{};
};

struct Beds : engine::Package {
  std::map<std::string, engine::PhysicsOverride, std::less<>> player;  // who lies in bed, with their former physics
  std::map<std::string, engine::Vec3, std::less<>> bed_position;
  std::map<std::string, engine::Vec3, std::less<>> pos;    // where they stood before
  std::map<std::string, engine::Vec3, std::less<>> spawn;  // respawn points
  engine::Translator get_translator{"beds"};
  engine::Form form;  // what every form in bed begins with
  struct {
    double start = 0.2, finish = 0.805;
  } day_interval;  // strictly between these nobody sleeps

  engine::Slot<void(const std::string& name, const BedDef&)> register_bed;
  engine::Slot<void(engine::Vec3 pos, engine::Player&)> on_rightclick;
  engine::Slot<int(engine::Vec3 bed_pos)> facing;  // how the bed there stands, 0 to 3
  engine::Slot<bool(engine::Vec3 bed_pos)> can_dig;
  engine::Slot<bool(engine::Vec3 kick_pos)> kick_player_at;
  engine::Slot<void()> kick_players, skip_night, read_spawns, save_spawns, set_spawns;
  engine::Slot<void(engine::Pos)> remove_spawns_at;
};

/// Out of bed and off whatever else holds them: until then nobody can be moved.
void set_free(engine::Server& server, engine::Player& player);

void init(engine::Server& server);

}  // namespace beds
