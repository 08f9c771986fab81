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
  if (std::abs(v.x) < kFarthest && std::abs(v.y) < kFarthest && std::abs(v.z) < kFarthest) return v;
  for (const int axis : {0, 1, 2}) v[axis] = std::isnan(v[axis]) ? 0 : std::clamp(v[axis], -kFarthest, kFarthest);
  return v;
}

void add_nodes(const World& world, const Box& region, std::vector<Obstacle>& out) {
  thread_local std::vector<Box> boxes;
  const Pos low = round_pos(region.min()), high = round_pos(region.max());
  const BoxReach reach = reach_around(world, low, high, BoxUse::collision);
  const Pos first = low - Pos{reach.side, reach.up, reach.side}, last = high + Pos{reach.side, reach.down, reach.side};
  const auto add_cube = [&](Pos pos) {
    const Box cube = Box{}.at(pos);
    if (!reach.any() || touch(cube, region)) out.push_back({cube, pos});
  };
  const auto add = [&](Pos pos, Cell cell) {
    const NodeTraits& traits = world.content.traits(cell.id);
    if (!traits.walkable) return;
    if (traits.full_cube) return add_cube(pos);
    node_boxes(world, pos, cell, BoxUse::collision, boxes);
    for (const Box& box : boxes)
      if (is_solid(box) && touch(box, region)) out.push_back({box, pos});
  };
  const bool at_edge = is_beyond_edge(first) || is_beyond_edge(last);
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x;) {
        const MapBlock* const block = world.find_block(block_of({x, y, z}));
        for (const int end = std::min(last.x, x | 15); x <= end; ++x)
          if (!block || (at_edge && is_beyond_edge({x, y, z})))
            add_cube({x, y, z});
          else if (const Cell cell = block->cells[size_t(cell_index({x, y, z}))]; cell.id != kAir)
            add({x, y, z}, cell);
      }
}

struct Hit {
  double when = 1;  // share of the way
  int axis = 1;
  const Obstacle* what = nullptr;
};

/// A box on its way through others.
class Sweep {
 public:
  Sweep(const Box& body, Vec3 way)
      : body_(body), way_(way), per_{1 / std::abs(way.x), 1 / std::abs(way.y), 1 / std::abs(way.z)} {}

  /// Whether it meets a solid box before `hit.when`. Boxes that overlap at the start don't meet.
  bool meets(const Obstacle& other, Hit& hit) const {
    double enter = -1, leave = HUGE_VAL;
    int side = -1;
    const auto comes_by = [&](int axis, double way, double per, double low, double high) {
      if (way == 0) return low < -kTouch && high > kTouch;
      const double ahead = way > 0 ? low : -high, behind = way > 0 ? high : -low;
      leave = std::min(leave, (behind - kTouch) * per);
      const double entered = ahead < -kTouch ? -1 : ahead <= kTouch ? 0 : ahead * per;
      if (entered > enter) enter = entered, side = axis;
      return true;
    };
    const Box& box = other.box;  // a corner met exactly counts as its top
    if (!comes_by(1, way_.y, per_.y, box.y1 - body_.y2, box.y2 - body_.y1) ||
        !comes_by(0, way_.x, per_.x, box.x1 - body_.x2, box.x2 - body_.x1) ||
        !comes_by(2, way_.z, per_.z, box.z1 - body_.z2, box.z2 - body_.z1))
      return false;
    if (side < 0 || enter >= leave || enter >= hit.when) return false;
    hit = {enter, side, &other};
    return true;
  }

 private:
  const Box body_;
  const Vec3 way_, per_;
};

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
    const Sweep sweep(body_.box.at(from), way);
    for (const Obstacle& other : obstacles_) sweep.meets(other, hit);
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
  // What hangs at rest in air or water runs into nobody: a thousand boats on one spot would look at each other for ever.
  if (!result.touching_ground && body.velocity == Vec3{} && body.acceleration == Vec3{}) objects = nullptr;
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
