#pragma once
#include "engine/objects/object_ref.h"
#include "engine/world/world.h"

namespace engine {

class Objects;

/// One object's move in one step.
struct Body {
  Vec3 pos, velocity, acceleration;
  Box box;
  double stepheight = 0;
  bool collide_with_objects = true;
  const Object* self = nullptr;
};
/// Sweeps the box along its way against walkable nodes, unloaded cells and other bodies. Nothing tunnels.
/// Boxes that overlap at the start don't block.
MoveResult move_body(World& world, const Objects* objects, Body& body, double dtime);

}  // namespace engine
