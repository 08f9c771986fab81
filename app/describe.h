#pragma once
#include "app/console.h"

namespace console {

/// `LIST[SLOT]=ITEM` for each filled slot.
std::vector<std::string> inventory_lines(Console& console, const Inventory& inventory);
/// KEY=VALUE lines: everything known of an object, and what it would save.
std::string object_text(Console& console, const ObjectRef& object);
/// The same of a player; with a key that value alone.
std::string player_text(Console& console, Player& player, std::string_view key);
/// HUD elements and flags, one a line.
std::string hud_text(Console& console, const Player& player);

/// The form that is open, laid out to be read.
std::string form_sketch(Console& console);
/// The same for a form that just opened, and how to answer it.
std::string form_summary(Console& console);

}  // namespace console
