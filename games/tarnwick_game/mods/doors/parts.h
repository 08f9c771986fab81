#pragma once
#include "doors/doors.h"

namespace doors {

inline constexpr const char* kHidden = "doors:hidden";
inline const engine::Translator t("doors");

void add_toggles(engine::Server& server, Doors& doors);
void add_door_registrar(engine::Server& server, Doors& doors);
void add_trapdoor_registrar(engine::Server& server, Doors& doors);
void add_fencegate_registrar(engine::Server& server, Doors& doors);
void register_base_doors(engine::Server& server, Doors& doors);

/// Gives a node of a locked kind its dig check and its answers to keys. `kind`: "door" or "trapdoor".
void lock_node(engine::Server& server, const Doors& doors, engine::ItemDef& def, const std::string& kind);
/// Wood's sounds where none are given.
engine::NodeSounds sounds_or_wood(const engine::Server& server, const engine::NodeSounds& given);
/// Writes down whose it is.
void own_node(engine::Server& server, engine::Pos pos, const std::string& description, const engine::Actor* placer);

}  // namespace doors
