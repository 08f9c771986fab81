#pragma once
// What the packages of characters share: people who hatch from eggs and never die. Each package brings a table.
#include <span>
#include <string_view>

#include "engine/engine.h"

namespace characters {

struct Character {
  std::string_view name;  // also that of its media
  std::string_view egg;   // as players read it
  bool stays_in_creative = false;
};

/// They walk straight on, and another way every three seconds.
void register_wanderers(engine::Server& server, std::string_view package, std::span<const Character> all);
/// They watch for players, call, run at them and strike.
void register_stalkers(engine::Server& server, std::string_view package, std::span<const Character> all);
/// Of any of these packages: nobody need hunt them.
bool is_character(const engine::EntityDef& def);

}  // namespace characters
