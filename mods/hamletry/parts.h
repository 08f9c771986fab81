#pragma once
#include "hamletry/hamletry.h"
#include "hamletry/surroundings.h"

namespace hamletry {

/// A name as it is shown: without control characters, at most 64 bytes.
std::string shown_name(std::string_view typed);
/// A typed position, if it lies in the world.
std::optional<Vec3> typed_pos(std::string_view text);
constexpr int kLowest = -30912, kHighest = 30927;
constexpr bool out_of_limit(Vec3 p) {
  for (const double v : {p.x, p.y, p.z})
    if (!(v >= kLowest && v <= kHighest)) return true;
  return false;
}
/// A world file's table; an unreadable file is kept beside the new one.
Table read_table(Server& server, std::string_view file);

// What `init` loads, in order.
void add_groups(Server& server);
void add_forms(Hamletry& hamletry);
void add_talking(Hamletry& hamletry);
void add_sites(Hamletry& hamletry);
void add_marker(Hamletry& hamletry);
void add_villagers(Hamletry& hamletry);
void add_sceptre(Hamletry& hamletry);
void add_empty_job(Server& server);
void add_builder(Server& server);
void add_follower(Server& server);
void add_guard(Server& server);
void add_herb_collector(Server& server);
void add_farmer(Server& server);
void add_woodcutter(Server& server);
void add_torcher(Server& server);
void add_snow_clearer(Server& server);
void add_spawning(Hamletry& hamletry);
void add_neighbor_tool(Server& server);

// ---- What the jobs share

/// What herb collectors gather.
inline const engine::NameList kHerbs =
    "default:apple default:cactus default:papyrus default:dry_shrub flowers:mushroom_brown flowers:mushroom_red "
    "group:flora";

/// Where to stand beside a target: on the ground there, or the target itself when there is no such place.
Pos destination_beside(Villager& self, Pos target);
/// The last steps of a pass without work in sight: wanders.
void wander(Villager& self, std::string_view direction_timer);
/// Follows the nearest player for one step.
void follow(Villager& self);
/// Goes along an offset, as fast as it is long, and stops close by.
void walk_in_direction(Villager& self, Vec3 offset);
void stop_following(Villager& self);

}  // namespace hamletry
