#pragma once
#include <memory>

#include "engine/mapgen/chunks.h"
#include "engine/mapgen/land.h"

namespace engine {

/// Land with everything on it, made by all processors side by side.
std::unique_ptr<Generator> terrain_generator(Chunks chunks, std::shared_ptr<const Kit> kit,
                                             std::shared_ptr<const Ground> ground);

}  // namespace engine
