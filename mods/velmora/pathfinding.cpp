/*
 * Finds ways through the node grid for a creature by handing search_path a goal test and a functor
 * that lists the cells to go on to from one cell. The functor picks a ground or a floating variant
 * by gait, and both sift the neighbours through sight_line and is_blocked. The two public
 * functions differ only in the theta flag they pass to the shared find.
 */
#include "velmora/path_search.h"

namespace velmora {

using namespace engine;

bool sight_line(const World& world, Pos from, Pos to) {
  if (is_walkable(world, from) || is_walkable(world, to)) return false;
  // The distance is cut to whole steps: 2.83 gives two steps and so one sample halfway, while
  // anything under 2 rests on the two ends tested above.
  const int steps = int(distance(from, to));
  const Vec3 way = to - Vec3(from);
  for (int i = 1; i < steps; ++i)
    if (is_walkable(world, from + way * (double(i) / steps))) return false;
  return true;
}

namespace pathfinder {
namespace {

constexpr size_t kMaxOpened = 300;

/// Where a creature gets to from one cell by its gait.
struct Surroundings {
  const World& world;
  double width, height;
  Gait gait;

  bool blocked(Pos pos) const { return is_blocked(world, pos, width, height); }

  Ways operator()(PathSearch& search, Pos at, const Pos* parent) const {
    return gait == Gait::walk || gait == Gait::climb ? on_foot(search, at, parent) : floating(search, at, parent);
  }

  Ways on_foot(PathSearch& search, Pos at, const Pos* parent) const {
    Ways ways;
    const bool climbs = gait == Gait::climb;
    for (const Pos offset : std::span(kAround).first(climbs ? 10 : 8)) {
      Pos next = at + offset;
      if (climbs ? search.known(next) : search.looked_at(next)) continue;
      // Marked before the tests below, so a cell that a walker rejects counts as looked at too.
      if (!climbs) search.look_at(next);
      if (!sight_line(world, {at.x, next.y, at.z}, next)) continue;
      // Drops cells nearer to the parent than to this cell: with the parent at (0,0,0) and this
      // cell at (1,0,0), (0,0,1) goes and (1,0,1) stays.
      if (!climbs && parent && distance(next, *parent) < distance(next, at)) continue;
      if (blocked(next)) {
        next = up(next);
        if (blocked(next)) continue;
      } else if (offset.y == 0 && !is_walkable(world, down(next)) && !blocked(down(next))) {
        // A level step with nothing solid under it sinks by one cell at most, and only where the
        // body fits.
        next = down(next);
      }
      ways.add(next);
    }
    return ways;
  }

  Ways floating(PathSearch& search, Pos at, const Pos* parent) const {
    Ways ways;
    for (const Pos offset : kFaceSteps) {
      const Pos next = at + offset;
      if (search.known(next) || !sight_line(world, at, next)) continue;
      if (parent && distance(next, *parent) < distance(next, at)) continue;
      if (gait == Gait::swim && !world.traits(next).liquid_source) continue;
      if (!blocked(next)) ways.add(next);
    }
    return ways;
  }
};

Path find(Mob& self, Vec3 start, Vec3 to, Gait gait, bool theta) {
  const World& world = self.server->world;
  const Pos goal = round_pos(to);
  // On foot a place in the air is reached below or above it.
  const bool exact = gait != Gait::walk || is_walkable(world, down(goal));
  return search_path(
      self, start, to, {.theta = theta, .opened = kMaxOpened, .clock_every = 16},
      [&](Pos at) { return at.x == goal.x && at.z == goal.z && (!exact || at.y == goal.y); },
      Surroundings{world, self.width, self.height, gait});
}

}  // namespace

Path find_path(Mob& self, Vec3 start, Vec3 goal, Gait gait) { return find(self, start, goal, gait, false); }
Path find_path_theta(Mob& self, Vec3 start, Vec3 goal, Gait gait) { return find(self, start, goal, gait, true); }

}  // namespace pathfinder
}  // namespace velmora
