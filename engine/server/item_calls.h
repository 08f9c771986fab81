#pragma once
// Shared by what digs, places, clicks and falls.
#include "engine/server/impl.h"

namespace engine {

inline std::string name_of(Actor* actor) { return actor ? actor->name() : std::string(); }
inline bool sneaks(Actor* actor) { return actor && actor->is_player() && actor->keys().sneak; }
inline void play_at(Server& server, const std::optional<Sound>& sound, Vec3 pos) {
  if (sound) server.play_sound(*sound, {.pos = pos}, true);
}

/// Whether a node of group `attached_node` would fall off at once: its carrier is loaded and not walkable.
bool lacks_carrier(const World& world, const ItemDef& def, Pos pos, int param2);
/// Removes a node that has lost its hold; its drops lie there.
void fall_off(Server& server, Pos pos, const Node& node, const ItemDef& def);

/// How many digs of a node of that level a new tool lasts; 0 = no wear.
int dig_uses(const DigGroup& group, double level);

}  // namespace engine
