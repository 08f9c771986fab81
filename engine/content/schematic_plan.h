#pragma once
#include <span>
#include <string_view>

#include "engine/content/land_def.h"

namespace engine {

/// What a sign in a plan stands for. `.` always leaves the cell alone.
struct PlanSign {
  char sign = 0;
  std::string_view node;
  double probability = 1;
  bool force = false;
  uint8_t param2 = 0;
};

/// Reads a schematic drawn as floor plans: layers from the lowest up, side by side, north at the top. The line above
/// them says how many times each layer comes; with `?` chance leaves out half of these. After a blank line the layers
/// go on. Throws for a plan that isn't even or has unknown signs.
///
///     1    2?   1
///     ...  ...  .o.
///     .#.  .#.  o#o
///     ...  ...  .o.
Schematic read_plan(std::string_view plan, std::span<const PlanSign> signs);

}  // namespace engine
