#pragma once
#include <string_view>

#include "web/paint/painter.h"

namespace web {

/// Paints an item by the name of its texture; false when that isn't an item's.
bool draw_shape(std::string_view name, Picture& picture);

}  // namespace web
