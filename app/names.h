#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/content.h"

namespace console {

// What people type for a name: `torch` for default:torch, `coal` for default:stone_with_coal.

/// The name behind its package.
std::string_view short_name(std::string_view name);
/// Whether a word is one of those that a name is made of.
bool has_word(std::string_view name, std::string_view word);

using Known = std::vector<std::string_view>;
Known item_names(const engine::Content& content);
Known node_names(const engine::Content& content);
Known entity_names(const engine::Content& content);
/// The first that a word is short for; "" when there is none.
std::string_view find_short(const Known& names, std::string_view word);

/// `; perhaps A or B` when something is nearly what was typed, else nothing.
std::string perhaps(const Known& names, std::string_view typed);

}  // namespace console
