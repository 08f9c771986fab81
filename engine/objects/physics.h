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
  bool collide_with_objects = true, hits_all = false;
  const Object* self = nullptr;
};
inline bool is_solid(const Box& b) { return b.x1 < b.x2 && b.y1 < b.y2 && b.z1 < b.z2; }
inline bool touch(const Box& a, const Box& b) {
  return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2 && a.z1 <= b.z2 && b.z1 <= a.z2;
}

/// A solid box in the world: a node's, or another body's.
struct Obstacle {
  Box box;
  Pos node;
  int nodes = 1;  // so many side by side, `node` and those east of it
  Object* object = nullptr;
};
/// Sweeps the box along its way against walkable nodes, cells that aren't loaded or lie outside the world, and other
/// bodies. Nothing tunnels.
/// Boxes that overlap at the start don't block. `result` is cleared and filled.
void move_body(World& world, const Objects* objects, Body& body, double dtime, MoveResult& result);
/// Moves an object whose box was smaller before, or that was put into a cell, beside the walls that it is in: else it
/// would walk out through them.
void make_room(World& world, ObjectRef object, std::optional<Box> before = {});

/// Nodes a second that a player's keys bring him forward where he is; 0 for the dead and for riders.
double walking_pace(const World& world, const Player& player);

}  // namespace engine
