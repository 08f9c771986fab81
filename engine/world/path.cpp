/*
 * Finds a walking route with an A* search over cells where a walker can stand. `stand_beside`
 * yields the neighbours, `seen` remembers the best known way to each, and the route is read
 * backwards from the goal.
 */
#include <algorithm>
#include <queue>
#include <unordered_map>

#include "engine/world/world.h"

namespace engine {
namespace {

/// Where a walker who steps off towards `side` comes to stand: level, up a jump, or down a drop.
std::optional<Pos> stand_beside(const World& world, Pos from, Pos side, int max_jump, int max_drop) {
  const auto blocked = [&](Pos p) { return world.traits(p).walkable; };
  Pos to = from + side;
  if (!blocked(to)) {
    // Each pass has found the cell below free, so moving down into it needs no further test.
    // Deeper than `max_drop`, the side is refused.
    for (int drop = 0; drop <= max_drop; ++drop, to = down(to))
      if (blocked(down(to))) return to;
    return {};
  }
  for (int jump = 1; jump <= max_jump; ++jump) {
    to = up(to);
    // The walker rises above its own cell first, so that column must be free at each height. A
    // free `to` has a floor, since the cell below it was blocked.
    if (blocked(up(from, jump))) return {};  // no headroom to jump
    if (!blocked(to)) return to;
  }
  return {};
}

}  // namespace

std::optional<std::vector<Pos>> World::find_path(Pos from, Pos to, int search_distance, int max_jump, int max_drop,
                                                 PathAlgorithm) const {
  const auto can_stand = [&](Pos p) { return !traits(p).walkable && traits(down(p)).walkable; };
  if (!can_stand(from) || !can_stand(to)) return {};
  const Pos low{std::min(from.x, to.x) - search_distance, std::min(from.y, to.y) - search_distance,
                std::min(from.z, to.z) - search_distance};
  const Pos high{std::max(from.x, to.x) + search_distance, std::max(from.y, to.y) + search_distance,
                 std::max(from.z, to.z) + search_distance};

  struct Open {
    int estimate, steps;
    Pos pos;
    // Among equal estimates the entry further along wins, then the smaller position, so that ties
    // are settled the same way each time.
    bool operator<(const Open& o) const {  // the queue gives its greatest first
      if (estimate != o.estimate) return estimate > o.estimate;
      if (steps != o.steps) return steps < o.steps;
      return o.pos < pos;
    }
  };
  struct Seen {
    Pos before;
    int steps;
  };
  // Height is left out because one step may climb or drop several cells. The estimate therefore
  // never exceeds the steps needed, and the first arrival at the goal is a shortest route.
  const auto estimate = [&](Pos p) { return std::abs(p.x - to.x) + std::abs(p.z - to.z); };
  std::priority_queue<Open> open;
  std::unordered_map<Pos, Seen, PosHash> seen{{from, {from, 0}}};
  open.push({estimate(from), 0, from});
  while (!open.empty()) {
    const Open here = open.top();
    open.pop();
    if (here.pos == to) {
      std::vector<Pos> path{to};
      while (path.back() != from) path.push_back(seen.at(path.back()).before);
      std::reverse(path.begin(), path.end());
      return path;
    }
    // The queue can't update an entry, so a cell reached again in fewer steps is queued twice. The
    // older entry is dropped here.
    if (seen.at(here.pos).steps < here.steps) continue;
    for (const Pos side : {Pos{1, 0, 0}, Pos{-1, 0, 0}, Pos{0, 0, 1}, Pos{0, 0, -1}}) {
      const auto next = stand_beside(*this, here.pos, side, max_jump, max_drop);
      if (!next || next->x < low.x || next->y < low.y || next->z < low.z || next->x > high.x || next->y > high.y ||
          next->z > high.z)
        continue;
      const int steps = here.steps + 1;
      const auto [known, fresh] = seen.try_emplace(*next, Seen{here.pos, steps});
      if (!fresh && known->second.steps <= steps) continue;
      known->second = {here.pos, steps};
      open.push({steps + estimate(*next), steps, *next});
    }
  }
  return {};
}

}  // namespace engine
