/*
 * Declares look_at, which turns the player's look, and commands that read their words and answer
 * with text.
 */
#pragma once
#include "app/console.h"

namespace console {

void look_at(Console& console, Vec3 pos);
std::string point(Console& console, Words& words);
std::string left(Console& console, Words& words);
std::string right(Console& console, Words& words);
std::string dig(Console& console, Words& words);
std::string walk(Console& console, Words& words);

}  // namespace console
