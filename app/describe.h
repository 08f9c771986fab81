#pragma once
#include "app/console.h"

namespace console {

class Words;

/// `LIST[SLOT]=ITEM` for each filled slot.
std::vector<std::string> inventory_lines(Console& console, const Inventory& inventory);
/// Creatures keep a health of their own.
double health(const ObjectRef& object);
/// KEY=VALUE lines: everything known of an object, and what it would save.
std::string object_text(Console& console, const ObjectRef& object);
/// The same of a player; with a key that value alone.
std::string player_text(Console& console, Player& player, std::string_view key);
/// HUD elements and flags, one a line.
std::string hud_text(Console& console, const Player& player);

/// A table's key, as one names it in a list of fields.
std::string key_text(const Key& key);

/// The command that tells all that is registered under a name.
std::string about(Console& console, Words& words);

/// The form that is open, laid out to be read.
std::string form_sketch(Console& console);
/// The same for a form that just opened, and how to answer it.
std::string form_summary(Console& console);

}  // namespace console
