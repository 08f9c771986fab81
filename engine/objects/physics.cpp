#include "engine/objects/physics.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/objects.h"
#include "engine/world/boxes.h"

namespace engine {
namespace {

/// Boxes whose faces lie this near to each other touch: rounding makes neither walls nor gaps.
constexpr double kTouch = 1e-8;
/// Long ways are gone in pieces, so that only cells near the way are looked at.
constexpr double kPiece = 2;
/// Farther than anything in a world.
constexpr double kFarthest = 1e6;

Box grown(Box b, double by) { return {b.x1 - by, b.y1 - by, b.z1 - by, b.x2 + by, b.y2 + by, b.z2 + by}; }
Box along(Box b, Vec3 way) {
  return {b.x1 + std::min(way.x, 0.0), b.y1 + std::min(way.y, 0.0), b.z1 + std::min(way.z, 0.0),
          b.x2 + std::max(way.x, 0.0), b.y2 + std::max(way.y, 0.0), b.z2 + std::max(way.z, 0.0)};
}
Vec3 first_piece(Vec3 way) {
  const double longest = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)});
  return longest > kPiece ? way * (kPiece / longest) : way;
}
bool holds(const Box& a, const Box& b) { return a.contains(b.min()) && a.contains(b.max()); }
/// Keeps numbers that grew out of finite ones finite.
Vec3 bounded(Vec3 v) {
  for (const int axis : {0, 1, 2}) v[axis] = std::isnan(v[axis]) ? 0 : std::clamp(v[axis], -kFarthest, kFarthest);
  return v;
}
bool is_solid(const Box& b) { return b.x1 < b.x2 && b.y1 < b.y2 && b.z1 < b.z2; }

void add_nodes(const World& world, const Box& region, std::vector<Obstacle>& out) {
  thread_local std::vector<Box> boxes;
  const Pos low = round_pos(region.min()), high = round_pos(region.max());
  const BoxReach reach = reach_around(world, low, high, BoxUse::collision);
  const Pos first = low - Pos{reach.side, reach.up, reach.side}, last = high + Pos{reach.side, reach.down, reach.side};
  const MapBlock* block = nullptr;
  Pos block_pos{INT32_MIN, 0, 0};
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x; ++x) {
        const Pos pos{x, y, z};
        if (block_of(pos) != block_pos) block = world.find_block(block_pos = block_of(pos));
        if (is_beyond_edge(pos)) block = nullptr, block_pos = {INT32_MIN, 0, 0};
        const Cell cell = block ? block->cells[size_t(cell_index(pos))] : Cell{kIgnore};
        const NodeTraits& traits = world.content.traits(cell.id);
        if (block && !traits.walkable) continue;
        if (!block || traits.full_cube) {
          const Box cube = Box{}.at(pos);
          if (!reach.any() || touch(cube, region)) out.push_back({cube, pos});
          continue;
        }
        node_boxes(world, pos, cell, BoxUse::collision, boxes);
        for (const Box& box : boxes)
          if (is_solid(box) && touch(box, region)) out.push_back({box, pos});
      }
}

struct Hit {
  double when = 1;  // share of the way
  int axis = 1;
  const Obstacle* what = nullptr;
};

/// Whether a box that goes a way meets a solid one before `hit.when`. Boxes that overlap at the start don't meet.
bool meets(const Box& body, Vec3 way, const Obstacle& other, Hit& hit) {
  double enter = -1, leave = HUGE_VAL;
  int side = -1;
  for (const int axis : {1, 0, 2}) {  // a corner met exactly counts as its top
    const double low = other.box.min()[axis] - body.max()[axis], high = other.box.max()[axis] - body.min()[axis];
    if (way[axis] == 0) {
      if (low >= -kTouch || high <= kTouch) return false;
      continue;
    }
    const double speed = std::abs(way[axis]), ahead = way[axis] > 0 ? low : -high, behind = way[axis] > 0 ? high : -low;
    leave = std::min(leave, (behind - kTouch) / speed);
    const double entered = ahead < -kTouch ? -1 : ahead <= kTouch ? 0 : ahead / speed;
    if (entered > enter) enter = entered, side = axis;
  }
  if (side < 0 || enter >= leave || enter >= hit.when) return false;
  hit = {enter, side, &other};
  return true;
}

/// One body's move in one step.
class Move {
 public:
  Move(World& world, const Objects* objects, Body& body, MoveResult& result)
      : world_(world), objects_(objects), body_(body), result_(result) {}

  void go(Vec3 way) {
    while (way != Vec3{}) {
      const Vec3 piece = first_piece(way);
      look(piece);
      Hit hit = first_hit(body_.pos, piece);
      body_.pos += piece * hit.when;
      way -= piece * hit.when;
      if (!hit.what) continue;
      const Obstacle met = *hit.what;  // looking around anew forgets the others
      hit.what = &met;
      if (hit.axis != 1 && climb(way, hit)) continue;
      stop(hit, way[hit.axis] > 0);
      way[hit.axis] = 0;
    }
    if (!result_.touching_ground && body_.velocity.y <= 0) come_to_stand();
  }

 private:
  Box box() const { return body_.box.at(body_.pos); }

  /// Gathers what can be met on a way from here, and what is touched without going.
  void look(Vec3 way) {
    const Box needed = along(box(), way);
    if (looked_ && holds(seen_, needed)) return;
    looked_ = true;
    seen_ = grown(needed, 1e-6);
    obstacles_.clear();
    add_nodes(world_, seen_, obstacles_);
    if (objects_) objects_->add_obstacles(seen_, body_, obstacles_);
  }

  Hit first_hit(Vec3 from, Vec3 way) const {
    Hit hit;
    const Box body = body_.box.at(from);
    for (const Obstacle& other : obstacles_) meets(body, way, other, hit);
    return hit;
  }

  /// Puts the body exactly against what it met.
  void stop(const Hit& hit, bool upwards) {
    const Box& wall = hit.what->box;
    const int axis = hit.axis;
    body_.pos[axis] = upwards ? wall.min()[axis] - body_.box.max()[axis] : wall.max()[axis] - body_.box.min()[axis];
    result_.collides = true;
    result_.touching_ground |= axis == 1 && !upwards;
    result_.collisions.push_back({.node = !hit.what->object,
                                  .axis = axis,
                                  .node_pos = hit.what->node,
                                  .object = hit.what->object ? hit.what->object->ref() : ObjectRef(),
                                  .pos = body_.pos,
                                  .old_velocity = body_.velocity});
    body_.velocity[axis] = 0;
  }

  /// What the body stands on, if anything.
  const Obstacle* support() const {
    const Box feet = box();
    for (const Obstacle& other : obstacles_)
      if (std::abs(other.box.y2 - feet.y1) <= kTouch && other.box.x1 < feet.x2 - kTouch &&
          feet.x1 < other.box.x2 - kTouch && other.box.z1 < feet.z2 - kTouch && feet.z1 < other.box.z2 - kTouch)
        return &other;
    return nullptr;
  }

  /// Ends a move that brought the body down to the ground without running into it.
  void come_to_stand() {
    look({});
    const Obstacle* const ground = support();
    if (!ground) return;
    if (body_.velocity.y < 0) return stop({.axis = 1, .what = ground}, false);
    result_.touching_ground = true;
  }

  /// Whether the feet are in a liquid.
  bool swims() const { return world_.traits(round_pos(body_.pos + Vec3{0, body_.box.y1 + kTouch, 0})).liquid; }

  /// Up a low wall, when there is room above it. `way` is what is left to go.
  bool climb(Vec3 way, Hit hit) {
    if (body_.stepheight <= 0) return false;
    if (!swims() && (way.y > 0 || !(result_.touching_ground || support()))) return false;
    way = first_piece({way.x, 0, way.z});
    const Vec3 from = body_.pos;
    const int axis = hit.axis;
    for (;;) {
      if (hit.what->object) return false;
      const double rise = hit.what->box.y2 - (from.y + body_.box.y1);
      if (rise > body_.stepheight + kTouch) return false;
      const double top = hit.what->box.y2 - body_.box.y1;
      look(Vec3{way.x, rise, way.z});
      if (first_hit(from, {0, rise, 0}).what) return false;
      const Vec3 above{from.x, top, from.z};
      hit = first_hit(above, way);
      if (!hit.what || hit.axis != axis || hit.when * std::abs(way[axis]) > kTouch) {
        body_.pos = above;
        return true;
      }
    }
  }

  World& world_;
  const Objects* objects_;
  Body& body_;
  MoveResult& result_;
  Box seen_;
  bool looked_ = false;
  static thread_local std::vector<Obstacle> obstacles_;  // reused, so that moving needs no memory of its own
};
thread_local std::vector<Obstacle> Move::obstacles_;

}  // namespace

void move_body(World& world, const Objects* objects, Body& body, double dtime, MoveResult& result) {
  result.touching_ground = result.collides = false;
  result.collisions.clear();
  const Vec3 way = bounded(body.velocity * dtime + body.acceleration * (dtime * dtime / 2));
  body.velocity = bounded(body.velocity + body.acceleration * dtime);
  if (body.box.min() == body.box.max()) {
    body.pos += way;
    return;
  }
  Move(world, objects, body, result).go(way);
}

}  // namespace engine
