/*
 * Answers what a creature can sense and where it could go: whether a point or an item concerns it,
 * whether a target is alive and in sight, whether a position is safe, and which spot to wander to.
 * The wander methods share begin_walk, which draws the start, heading and step count; each then
 * advances step by step and returns the last open position it reached.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

Vec3 Mob::get_center_pos() const { return object.pos() + Vec3{0, height / 2, 0}; }

bool Mob::pos_in_box(Vec3 pos, std::optional<double> size) const {
  const Vec3 off = pos - get_center_pos();
  // The limits are half-sides measured from the centre: a size of 2 accepts up to 2 either way on
  // each axis. Without a size the sides reach the width, at least 0.5, and the vertical limit is
  // half the height.
  const double side = size.value_or(std::max(width, 0.5));
  return std::abs(off.x) <= side && std::abs(off.z) <= side && std::abs(off.y) <= size.value_or(height / 2);
}

bool Mob::follows(const ItemStack& item) const {
  if (item.empty()) return false;
  for (const std::string& wanted : NameList(follow)) {
    if (item.name() == wanted) return true;
    const size_t colon = wanted.find(':');
    // An entry with a colon that isn't the item's exact name is tried as a group, taken from
    // behind the colon: "group:food" asks for "food".
    if (colon != std::string::npos && server->content.group(item.name(), wanted.substr(colon + 1)) != 0) return true;
  }
  return false;
}

bool Mob::follows_wielded_item(Player* player) const { return player && follows(player->wielded_item()); }

Target Mob::get_target(const ObjectRef& other) const {
  if (!velmora::is_alive(other)) return {};
  Vec3 to = other.pos();
  to.y = round_up(to.y);
  const Vec3 from = get_center_pos();
  const Vec3 dir = normalize(to - from);
  bool in_sight = true;
  // Samples the line at whole distances from the centre, starting with the centre itself: a
  // distance of 3.6 gives samples at 0, 1, 2 and 3. A blocked line clears only the sight flag; the
  // position is returned all the same.
  for (int i = 0, far = int(distance(from, to)); in_sight && i <= far; ++i)
    in_sight = !is_walkable(server->world, from + dir * i);
  return {true, in_sight, to};
}

bool Mob::is_pos_safe(Vec3 pos, bool ignore_liquid) const {
  if (!finite(pos)) return false;
  const World& world = server->world;
  const Pos cell = round_pos(pos);
  if (world.in_group(cell, "igniter")) return false;
  if (!ignore_liquid && (world.traits(cell).liquid_source || world.traits(down(cell)).liquid_source)) return false;
  if (max_fall <= 0) return true;
  // Solid ground must lie within max_fall cells: with 3, the cells one to three below are tried. A
  // max_fall of zero or less has already skipped this test.
  for (int i = 1; i <= max_fall; ++i)
    if (is_walkable(world, down(cell, i))) return true;
  return false;
}

// ---- Where it could wander

namespace {

struct Walk {
  Vec3 at, dir;
  int steps;
};

/// A free cell beside the creature, and a direction that leads on from there.
Walk begin_walk(const Mob& self, int min_range, int max_range, std::optional<Vec3> dir, std::optional<double> rise) {
  const World& world = self.server->world;
  Random& random = self.server->random;
  const Vec3 pos = self.object.pos();
  Vec3 start = round_pos(pos);
  if (is_walkable(world, start)) {  // a small one, pressed against a fence
    // Moves out from the cell's centre towards the side the creature stands on: at x 10.4 the cell
    // is 10, and the start becomes 11.5.
    start += normalize(pos - start) * 1.5;
    start = get_ground_level(world, start, 1);
  }
  // A max_range below min_range counts as min_range, so the bounds stay in order.
  const int steps = int(random(min_range, std::max(min_range, max_range)));
  Vec3 way{double(random(-10, 10)) / 10, rise.value_or(0), double(random(-10, 10)) / 10};
  way = normalize(way);
  const double aside = std::max(self.width, 0.6);
  Vec3 at = start + way * aside;
  for (int turns = 0; !dir && turns < 3 && is_walkable(world, at); ++turns) {
    // A quarter turn about the vertical axis: (1,0,0) becomes (0,0,-1). Three turns at most cover
    // the remaining sides, and the rise is kept.
    way = {way.z, way.y, -way.x};
    at = start + way * aside;
  }
  return {at, dir.value_or(way), steps};
}

}  // namespace

Vec3 Mob::get_wander_pos(int min_range, int max_range, std::optional<Vec3> dir) const {
  const World& world = server->world;
  Walk walk = begin_walk(*this, min_range, max_range, dir, {});
  for (int i = 1; i <= walk.steps; ++i) {
    Vec3 next = walk.at + walk.dir * i;
    if (is_walkable(world, next) || !is_walkable(world, next - Vec3{0, 1, 0}))
      next = get_ground_level(world, next, int(properties.stepheight));
    // The ground search may end in a solid cell, so the result is tested again; the walk then
    // stops at the last open position.
    if (is_walkable(world, next)) break;
    walk.at = next;
  }
  return walk.at;
}

Vec3 Mob::get_wander_pos_3d(int min_range, int max_range, std::optional<Vec3> dir,
                            std::optional<double> vert_bias) const {
  const World& world = server->world;
  const double rise = vert_bias.value_or(double(server->random(-10, 10)) / 10);
  Walk walk = begin_walk(*this, min_range, max_range, dir, rise);
  for (int i = 1; i <= walk.steps; ++i) {
    Vec3 next = walk.at + walk.dir * i;
    // Unlike the walk on the ground, this one seeks ground only when the way is solid, so open air
    // stays a valid place.
    if (is_walkable(world, next)) next = get_ground_level(world, next, int(properties.stepheight));
    if (is_walkable(world, next)) break;
    walk.at = next;
  }
  return walk.at;
}

}  // namespace velmora
