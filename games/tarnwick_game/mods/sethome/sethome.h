/*
 * Declares the package whose slots set, read and travel to a home by player name.
 */
#pragma once
#include "engine/engine.h"

namespace sethome {

struct Sethome : engine::Package {
  engine::Slot<bool(const std::string& name, std::optional<engine::Vec3> pos)> set;
  // None without such a player or a readable home.
  engine::Slot<std::optional<engine::Vec3>(const std::string& name)> get;
  engine::Slot<bool(const std::string& name)> go;
};

void init(engine::Server& server);

}  // namespace sethome
