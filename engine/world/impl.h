#pragma once
// The world's inside; only for engine/world/*.cpp.
#include "engine/world/liquids.h"
#include "engine/world/modifiers.h"
#include "engine/world/world.h"

namespace engine {

struct World::Impl {
  explicit Impl(World& world) : liquids(world), modifiers(world), nowhere(world.content) {}
  Liquids liquids;
  Modifiers modifiers;
  NodeMeta nowhere;
  std::vector<MapBlock*> active;  // by z, y, x
};

}  // namespace engine
