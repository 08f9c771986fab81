#pragma once
#include <memory>

#include "engine/mapgen/chunks.h"
#include "engine/mapgen/land.h"

namespace engine {

/// Land with everything on it, made by so many processors side by side: all there are unless said.
std::unique_ptr<Generator> terrain_generator(Chunks chunks, std::shared_ptr<const Kit> kit,
                                             std::shared_ptr<const Ground> ground, size_t processors = 0);

}  // namespace engine
