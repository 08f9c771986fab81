/*
 * Three searches hand `search_path` a test for arrival and a function that lists the ways on from
 * a position. `find_path` and `find_lvm_path` share `ways_on` and differ in how they test whether
 * the body fits, the latter also staying inside a box of map blocks. `find_theta_path` asks for
 * the theta variant and works out its own steps with sight lines and ground height. A body on its
 * feet is fitted to the ground, while one that flies or swims keeps the height of each step.
 */
#include "velmora/path_search.h"

namespace velmora {

using namespace engine;

namespace {

/// The steps of a body that floats, or of one on its feet, of whose `around` steps the last leads up.
std::span<const Pos> steps_of(const PathBody& body, std::span<const Pos> around) {
  if (body.fly || body.swim) return kFaceSteps;
  // `!body.climb` counts as one, so nine steps become eight for a body that can't climb, and the
  // upward one at the end is left out.
  return around.first(around.size() - !body.climb);
}

bool in_column(Pos at, Pos goal) { return at.x == goal.x && at.z == goal.z; }

/// `moveable` says whether the body fits.
template <class Moveable>
Ways ways_on(const Mob& self, const PathSearch& search, Pos at, Vec3 goal, const PathBody& body, Moveable moveable) {
  const World& world = self.server->world;
  Ways ways;
  for (const Pos offset : steps_of(body, std::span(kAround).first(9))) {
    Pos next = at + offset;
    bool allowed = false;
    // A position the search already knows stays disallowed, so it passes below only if it is the
    // goal.
    if (!search.known(next)) {
      allowed = moveable(next);
      if (!body.fly && !body.swim) {
        // A walker's blocked step is tried once more one node higher. A free step is lowered
        // instead, if there is lower ground and the body fits there.
        if (!allowed) {
          next = up(next);
          allowed = moveable(next);
        } else if (const Pos ground = get_ground_level(world, next, 1); ground.y < next.y && moveable(ground)) {
          next = ground;
        }
      }
    }
    if (!allowed && next != goal) continue;
    // A swimmer is held to liquid sources, even when the step is the goal.
    if (!body.swim || world.traits(next).liquid_source) ways.add(next);
  }
  return ways;
}

}  // namespace

Path find_path(Mob& self, Vec3 start, Vec3 to, const PathBody& body) {
  const World& world = self.server->world;
  const Pos goal = round_pos(to);
  // Unless the body flies, a target with nothing walkable beneath it counts as reached at any
  // height in its column.
  const bool exact = body.fly || is_walkable(world, down(goal));
  return search_path(
      self, start, to, {.open = size_t(std::max(body.max_open, 0))},
      [&](Pos at) { return exact ? at == goal : in_column(at, goal); },
      [&](PathSearch& search, Pos at, const Pos*) {
        return ways_on(self, search, at, to, body,
                       [&](Pos pos) { return is_pos_moveable(*self.server, pos, body.width, body.height); });
      });
}

Path find_lvm_path(Mob& self, Vec3 start, Vec3 to, const PathBody& body) {
  // Written as a negation so that a distance that is not a number fails too. Beyond the tracking
  // range the stored search is dropped along with the path.
  if (!(distance(start, to) <= self.tracking_range)) return self.path_search.reset(), Path();
  // A search under way keeps its first start, so the box below isn't shifted by how far the
  // creature has walked since.
  if (self.path_search) start = self.path_search->records[0].pos;
  const World& world = self.server->world;
  const Pos goal = round_pos(to);
  const bool exact = body.fly || is_walkable(world, down(goal));

  // It knows the map blocks around the middle of its way, and ends where they do.
  const Vec3 middle = (start + to) / 2, reach = Vec3{1, 1, 1} * std::max(distance(start, to), 24.0);
  // The box reaches at least 24 nodes each way from the middle, then out to whole blocks. From x =
  // 0 to x = 10 the middle is 5, so it spans at least -19 to 29.
  const Pos low = block_of(round_pos(middle - reach)), high = block_of(round_pos(middle + reach));
  const auto known = [&](Pos pos) {
    const Pos block = block_of(pos);
    for (int axis = 0; axis < 3; ++axis)
      if (block[axis] < low[axis] || block[axis] > high[axis]) return false;
    return true;
  };
  // Sizes are rounded up to whole nodes: a width of 0.5 and a height of 1 test three by three
  // columns, two nodes high.
  const int wide = int(std::ceil(body.width)), tall = int(std::ceil(body.height));
  const auto moveable = [&](Pos pos) {
    for (int z = -wide; z <= wide; ++z)
      for (int y = 0; y <= tall; ++y)
        for (int x = -wide; x <= wide; ++x)
          if (const Pos part = pos + Pos{x, y, z}; !known(part) || is_walkable(world, part)) return false;
    return true;
  };
  return search_path(
      self, start, to, {.open = size_t(std::max(body.max_open, 0))},
      [&](Pos at) { return exact ? at == goal : std::abs(at.x - goal.x) <= 1 && std::abs(at.z - goal.z) <= 1; },
      [&](PathSearch& search, Pos at, const Pos*) {
        Ways ways = ways_on(self, search, at, to, body, moveable);
        // One neighbour outside the known blocks is enough to discard the ways found inside them,
        // which makes the edge a dead end.
        for (const Pos offset : steps_of(body, std::span(kAround).first(9)))
          if (!known(at + offset)) ways.count = 0;
        if (ways.count == 0) search.open.clear();  // the first dead end is the end
        return ways;
      });
}

Path find_theta_path(Mob& self, Vec3 start, Vec3 to, const PathBody& body) {
  static constexpr Pos kOnFoot[] = {{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {0, 1, 0}};
  const Server& server = *self.server;
  const World& world = server.world;
  const Pos goal = round_pos(to);
  const bool exact = is_walkable(world, down(goal)), floats = body.fly || body.swim;
  const auto moveable = [&](Vec3 pos) { return is_pos_moveable(server, pos, body.width, body.height); };
  return search_path(
      self, start, to, {.theta = true, .open = size_t(std::max(body.max_open, 0))},
      [&](Pos at) { return exact ? at == goal : in_column(at, goal); },
      [&](PathSearch& search, Pos at, const Pos*) {
        Ways ways;
        for (const Pos offset : steps_of(body, kOnFoot)) {
          Pos next = at + offset;
          // Only level steps of a walker take the height of the ground; the upward step must keep
          // its own or climbing would be undone.
          if (next.y == at.y && !floats) next = get_ground_level(world, next, 1);
          // The line is drawn at the height of the new position, so a step down is checked level,
          // from above or below the old column's position.
          bool allowed = body.swim || sight_line(world, {at.x, next.y, at.z}, next);
          if (!moveable(next - Vec3{0, 0.49, 0})) {
            allowed = false;
            // Only a step that is still on the old level may be raised by a node. Fitting there
            // also overrides a blocked sight line.
            if (next.y == at.y && moveable(next + Vec3{0, 0.51, 0})) {
              next = up(next);
              allowed = true;
            }
          }
          // Asked only now because `next` may have changed height above. Unlike in `ways_on`, a
          // known position is skipped even if it is the goal.
          if ((!allowed && next != to) || search.known(next)) continue;
          // Up through the air there would be no end but that of loaded land.
          const bool climbs = body.climb && next.x == at.x && next.z == at.z && next.y > at.y && world.is_loaded(next);
          // A walker needs something walkable beneath each position, the goal included, unless it
          // is climbing straight up.
          if (!floats && !climbs && !is_walkable(world, down(next))) continue;
          if (!body.swim || world.traits(next).liquid_source) ways.add(next);
        }
        return ways;
      });
}

}  // namespace velmora
