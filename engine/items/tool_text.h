#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/content/item_def.h"

namespace engine {

// Tool capabilities as a text, as the metadata of a single item keeps them.
std::string write_tool(const ToolCapabilities& tool);
std::optional<ToolCapabilities> read_tool(std::string_view text);

}  // namespace engine
