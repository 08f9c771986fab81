#include "engine/objects/physics.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/objects/objects.h"
#include "engine/world/boxes.h"

namespace engine {
namespace {

/// Boxes whose faces lie this near to each other touch: rounding makes neither walls nor gaps.
constexpr double kTouch = 1e-8;
/// Long ways are gone in pieces, so that only cells near the way are looked at.
constexpr double kPiece = 8;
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

/// Numbers from `first` to `last` that lie in 0 to `end` − 1, as bits.
unsigned bits_between(int first, int last, int end) {
  first = std::max(first, 0);
  last = std::min(last, end - 1);
  return first <= last ? (2u << last) - (1u << first) : 0;
}
/// The same bits in each of these rows, of four.
uint64_t in_rows(unsigned bits, unsigned rows) {
  return bits * (uint64_t(rows & 1) | uint64_t(rows & 2) << 15 | uint64_t(rows & 4) << 30 | uint64_t(rows & 8) << 45);
}

const Walls kUnloaded = [] {
  Walls walls;
  walls.cubes.fill(0xFFFF);
  return walls;
}();

/// Adds what nodes have in a region: the boxes that go into it.
class Surroundings {
 public:
  Surroundings(const World& world, const Box& region, const Box& body, std::vector<Obstacle>& out)
      : world_(world), region_(region), body_(body), out_(out) {}

  void add() {
    const BoxReach reach = reach_around(world_, low_, high_, BoxUse::collision);
    first_ = low_ - Pos{reach.side, reach.up, reach.side};
    last_ = high_ + Pos{reach.side, reach.down, reach.side};
    const Pos from = block_of(first_), to = block_of(last_);
    for (int z = from.z; z <= to.z; ++z)
      for (int y = from.y; y <= to.y; ++y)
        for (int x = from.x; x <= to.x; ++x) add_block({x, y, z});
  }

 private:
  void add_block(Pos at) {
    MapBlock* const block = world_.find_block(at);
    const Walls& walls = block ? world_.walls(*block) : kUnloaded;
    const Pos corner = block_min(at), first = first_ - corner, last = last_ - corner, low = low_ - corner,
              high = high_ - corner;
    const unsigned all = bits_between(first.x, last.x, kBlock), inside = bits_between(low.x, high.x, kBlock);
    for (int y = std::max(first.y, 0); y <= std::min(last.y, kBlock - 1); y += 4) {  // four rows at once
      const int rows = std::min(4, kBlock - y);
      const uint64_t around = in_rows(all, bits_between(0, last.y - y, rows));
      const uint64_t within = in_rows(inside, bits_between(low.y - y, high.y - y, rows));
      for (int z = std::max(first.z, 0); z <= std::min(last.z, kBlock - 1); ++z) {
        const size_t row = size_t(y + 16 * z);
        if (const uint64_t others = Walls::four_rows(walls.others, row) & around)
          add_others(*block, corner + Pos{0, y, z}, others);
        if (z < low.z || z > high.z) continue;
        if (const uint64_t cubes = Walls::four_rows(walls.cubes, row) & within) add_cubes(corner + Pos{0, y, z}, cubes);
      }
    }
  }

  /// Whole cubes side by side make one wall, but for those that the body may be in.
  void add_cubes(Pos row, uint64_t cubes) {
    while (cubes) {
      const int bit = std::countr_zero(cubes), x = bit % 16;
      const Pos first = row + Pos{x, bit / 16, 0};
      const bool may_join = body_.y1 > first.y + 0.5 - kTouch || body_.y2 < first.y - 0.5 + kTouch ||
                            body_.z1 > first.z + 0.5 - kTouch || body_.z2 < first.z - 0.5 + kTouch;
      const int count = may_join ? std::min(std::countr_one(cubes >> bit), 16 - x) : 1;
      Box box = Box{}.at(first);
      box.x2 += count - 1;
      out_.push_back({box, first, count});
      cubes &= ~(((1ull << count) - 1) << bit);
    }
  }

  void add_others(const MapBlock& block, Pos row, uint64_t others) {
    thread_local std::vector<Box> boxes;
    for (; others; others &= others - 1) {
      const int bit = std::countr_zero(others);
      const Pos pos = row + Pos{bit % 16, bit / 16, 0};
      node_boxes(world_, pos, block.cells[size_t(cell_index(pos))], BoxUse::collision, boxes);
      for (const Box& box : boxes)
        if (is_solid(box) && touch(box, region_)) out_.push_back({box, pos});
    }
  }

  const World& world_;
  const Box region_, body_;
  std::vector<Obstacle>& out_;
  const Pos low_ = round_pos(region_.min()), high_ = round_pos(region_.max());
  Pos first_, last_;  // where nodes stand whose boxes may go into it
};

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
    const Box& box = other.box;
    double enter = -1, leave = HUGE_VAL;
    int side = -1;
    const auto comes_by = [&](int axis, double way, double per, double low, double high) {
      if (way == 0) return low < -kTouch && high > kTouch;
      const double ahead = way > 0 ? low : -high, behind = way > 0 ? high : -low;
      leave = std::min(leave, (behind - kTouch) * per);
      const double entered = ahead < -kTouch ? -1 : ahead <= kTouch ? 0 : ahead * per;
      if (entered > enter) {
        enter = entered;
        side = axis;
      }
      return true;
    };
    // A corner met exactly counts as its top.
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
    if (way.y < 0) {  // who stands needs no look at how far down it goes
      look(first_piece(way));
      if (const Obstacle* const ground = support()) {
        stop({.axis = 1, .what = ground}, false);
        way.y = 0;
      }
    }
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
    Surroundings(world_, seen_, box(), obstacles_).add();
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
    Pos node = hit.what->node;
    node.x += std::clamp(round_up(body_.pos.x + body_.box.x1 + kTouch) - node.x, 0, hit.what->nodes - 1);
    result_.collisions.push_back({.node = !hit.what->object,
                                  .axis = axis,
                                  .node_pos = node,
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
  // What hangs at rest in air or water runs into nobody: a thousand boats on one spot would look at each other for
  // ever.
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

/// Side by side it grows from its middle, and goes back by what it met, but no farther than it has grown: so it stays
/// where it is when it has become too wide for the place.
void make_room(World& world, ObjectRef object, std::optional<Box> before) {
  if (!object) return;
  const Box& now = object.properties().collisionbox;
  const Box was = before.value_or(Box{0, now.y1, 0, 0, now.y2, 0});
  Vec3 pos = object.pos(), low = was.min(), high = was.max();
  for (const int axis : {0, 2}) {
    const double from = pos[axis], first = now.min()[axis], last = now.max()[axis];
    const double more[] = {std::max(0.0, low[axis] - first), std::max(0.0, last - high[axis])};
    low[axis] = high[axis] = 0;
    for (const int side : {0, 1}) {
      const double way = side == 0 ? first : last;
      Body body{.pos = pos, .box = {low.x, low.y, low.z, high.x, high.y, high.z}, .collide_with_objects = false};
      body.pos[axis] = from;
      body.velocity[axis] = way;
      MoveResult moved;
      move_body(world, nullptr, body, 1, moved);
      pos[axis] += std::clamp(body.pos[axis] - from - way, -more[side], more[side]);
    }
    low[axis] = first;
    high[axis] = last;
  }
  object.set_pos(pos);
}

}  // namespace engine
