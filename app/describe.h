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

/// What a person can do with the form that is open: its texts, fields, buttons and lists.
std::string form_summary(Console& console);

}  // namespace console
