/*
 * Finds out where a villager can stand, which way he can walk and what a fence keeps from him.
 * Ground judges cells by the node sets that Hamletry::nodes builds once, and find_path runs an A*
 * search over the columns of a Ground. find_path_toward and get_reachable wrap that search, one
 * for walking to a place, the other for testing a destination and trying again at ground level.
 * may_hold rules out whole areas by what their blocks list, before cells are looked at one by one.
 */
#include "hamletry/surroundings.h"

#include <algorithm>
#include <array>
#include <unordered_map>

namespace hamletry {

using namespace engine;

const Hamletry::Nodes& Hamletry::nodes() {
  // Built at the first call and kept: a node registered after that is in none of the sets.
  if (known_nodes) return *known_nodes;
  const Content& content = server->content;
  Nodes& nodes = known_nodes.emplace();
  for (size_t i = 0; i < content.id_count(); ++i) {
    const auto id = ContentId(i);
    const std::string_view name = content.name(id);
    // Doors count as free although they are walkable, or paths would end at them.
    if (!content.traits(id).walkable || name.find("doors:") != std::string_view::npos) nodes.free.add(id);
    if (name.find("doors:door") != std::string_view::npos || name.find("doors:gate") != std::string_view::npos)
      nodes.doors.add(id);
    if (content.group(name, "fence") != 0) nodes.fences.add(id);
    if (content.group(name, "leaves") != 0) nodes.leaves.add(id);
  }
  return nodes;
}

// Holds references to the world and the node sets, so it must not outlive them.
Ground::Ground(Hamletry& hamletry, bool over_fences)
    : world_(hamletry.server->world),
      free_(hamletry.nodes().free),
      fences_(hamletry.nodes().fences),
      leaves_(hamletry.nodes().leaves),
      over_fences_(over_fences) {}

std::optional<Pos> Ground::at(Pos pos, int climb, int drop) const {
  // From a solid cell the way goes up to the first free one, from a free cell down to the first
  // solid one, with the feet above it. With a drop of 2 and pos at y 5, solid ground at y 3 gives
  // 4, and ground at y 2 gives nothing. Room for the head is not looked at here.
  const int way = walkable(pos) ? 1 : -1, farthest = way > 0 ? climb : drop;
  for (int i = 1; i <= farthest; ++i) {
    const Pos next = up(pos, i * way);
    if (walkable(next) == (way > 0)) continue;
    const Pos feet = way > 0 ? next : up(next);
    return over_fences_ || !is_above_fence(feet) ? std::optional(feet) : std::nullopt;
  }
  return {};
}

std::optional<Pos> Ground::find_adjacent_clear(Pos pos) const {
  // The first that fits wins. Being clear takes two cells, so the place one below needs the node
  // itself to be free; two below, his head is right under a solid node.
  constexpr Pos kBeside[] = {{0, 0, 0},  {0, 1, 0}, {0, -1, 0}, {1, 0, 0},
                             {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, -2, 0}};
  for (const Pos side : kBeside)
    if (clear(pos + side) && !is_above_fence(pos + side)) return pos + side;
  return {};
}

bool Ground::is_above_fence(Pos pos) const {
  for (int i = 1; i <= 10; ++i) {
    const ContentId node = world_.cell(down(pos, i)).id;
    // Asked before the test for solid nodes, as a fence may be solid itself and would end the look
    // down. Leaves are looked through.
    if (fences_.has(node)) return true;
    if (!free_.has(node) && !leaves_.has(node)) return false;
  }
  return false;
}

std::optional<Pos> Ground::find_ground_below(Pos pos, int depth) const {
  // Ground three cells down gives the cell two down; with a depth of 10 the feet end at most 9
  // lower.
  for (int i = 1; i <= depth; ++i)
    if (walkable(down(pos, i))) return down(pos, i - 1);
  return {};
}

// ---- The way from cell to cell

int octile(Pos a, Pos b) {
  // For 5 along x and 2 along z: 14 * 2 + 10 * 3 = 58. Height is left out.
  const int x = std::abs(a.x - b.x), z = std::abs(a.z - b.z);
  return 14 * std::min(x, z) + 10 * std::abs(x - z);
}

namespace {

// More waiting cells than kMostOpen end a search, and a way with more steps than kLongest is
// refused; both keep the cost of a far goal bounded.
constexpr size_t kMostOpen = 100, kLongest = 100;

// Here clear says whether he fits through on his way in, and climbs whether the cell beside him is
// solid at the height of his feet.
struct Column {
  std::optional<Pos> pos;  // its ground
  bool clear = false, climbs = false;
};

/// The nine columns around a cell, its own in the middle: z by z, and x by x in them.
std::array<Column, 9> columns_around(const Ground& ground, Pos here, const Walker& walker) {
  const auto room = [&](Pos pos) {
    for (int i = 0; i < walker.height; ++i)
      if (ground.walkable(up(pos, i))) return false;
    return true;
  };
  std::array<Column, 9> columns;
  for (int i = 0; i < 9; ++i) {
    // Column 0 is at x - 1, z - 1; column 5 at x + 1, z + 0.
    const Pos beside = here + Pos{i % 3 - 1, 0, i / 3 - 1};
    Column& column = columns[size_t(i)];
    column.climbs = ground.walkable(beside);
    column.pos = ground.at(beside, walker.jump_height, walker.fear_height);
    if (!column.pos) continue;
    const bool higher = column.pos->y > here.y;
    // For a step up he needs a free cell over his present head and room where he lands. Otherwise
    // he walks out at his own height first, so the room has to be there.
    column.clear = higher ? !ground.walkable(up(here, walker.height)) && room(*column.pos) : room(beside);
  }
  return columns;
}

/// Nobody cuts a corner past a wall or a step.
bool may_enter(const std::array<Column, 9>& columns, size_t i) {
  // For each corner the two sides it touches: corner 0 lies between columns 1 and 3.
  constexpr size_t kCorners[9][2] = {{1, 3}, {}, {1, 5}, {}, {}, {}, {3, 7}, {}, {5, 7}};
  if (!columns[i].pos || !columns[i].clear) return false;
  // The middle column matters when the cell hangs in the air: it then leads down. On firm ground
  // it is the cell itself, which find_path skips.
  if (i % 2 == 1 || i == 4) return true;
  return std::all_of(std::begin(kCorners[i]), std::end(kCorners[i]),
                     [&](size_t side) { return columns[side].clear && !columns[side].climbs; });
}

// A parent is an index into the list of seen cells, which stays good while the list grows; -1
// marks the start.
struct Seen {
  Pos pos;
  int cost = 0, estimate = 0, parent = -1;
  bool closed = false;
};

}  // namespace

std::optional<std::vector<Pos>> find_path(const Ground& ground, Pos from, Pos to, Walker walker) {
  std::vector<Seen> seen{{from, 0, octile(from, to)}};
  std::unordered_map<Pos, int, PosHash> places{{from, 0}};
  std::vector<int> open{0};
  const auto sooner = [&](int a, int b) {
    const Seen &s = seen[size_t(a)], &t = seen[size_t(b)];
    const int total = s.cost + s.estimate, other = t.cost + t.estimate;
    // Of equal totals, the cell closer to the goal goes first.
    return total != other ? total < other : s.estimate < t.estimate;
  };
  while (!open.empty()) {
    const auto best = std::min_element(open.begin(), open.end(), sooner);
    // Taken out before the last entry overwrites its place. The order in open is of no importance,
    // as the best is looked for each time.
    const int current = *best;
    *best = open.back();
    open.pop_back();
    seen[size_t(current)].closed = true;
    // A copy, because adding to seen below may move its elements.
    const Seen here = seen[size_t(current)];
    if (here.pos == to) {
      std::vector<Pos> way;
      // The start has no parent and is left out, so a search that starts at its goal gives an
      // empty way, answered below with `to`.
      for (int i = current; seen[size_t(i)].parent >= 0; i = seen[size_t(i)].parent) way.push_back(seen[size_t(i)].pos);
      if (way.size() > kLongest) return {};
      std::reverse(way.begin(), way.end());
      return way.empty() ? std::vector{to} : way;
    }

    const auto columns = columns_around(ground, here.pos, walker);
    for (size_t i = 0; i < columns.size(); ++i) {
      if (!may_enter(columns, i) || *columns[i].pos == here.pos) continue;
      const Pos next = *columns[i].pos;
      // A level step costs 10, one that also goes up or down by one 10 * 2 = 20, so he prefers
      // flat ground.
      const int cost = here.cost + octile(here.pos, next) * (std::abs(next.y - here.pos.y) + 1);
      // The index given here is the one push_back is about to fill; nothing may be added to seen
      // in between.
      const auto [place, is_new] = places.try_emplace(next, int(seen.size()));
      if (is_new) {
        open.push_back(place->second);
        seen.push_back({next, cost, octile(next, to), current});
      } else if (Seen& known = seen[size_t(place->second)]; !known.closed && cost < known.cost) {
        known.cost = cost;
        known.parent = current;
      }
    }
    if (open.size() > kMostOpen) return {};
  }
  // Looks the same as a way of a single step, which callers have to reckon with.
  return std::vector{to};
}

std::optional<std::vector<Pos>> find_path_toward(Villager& self, Vec3 place) {
  const Ground ground(self.hamletry());
  Pos goal = round_pos(place);
  // A place inside a solid node is lifted to the first free cell above it, if there is one within
  // reach.
  if (ground.walkable(goal)) goal = ground.level(goal).value_or(goal);
  auto way = find_path(ground, goal, self.standing_at());
  // A single cell means that nothing was found or that he is as good as there; neither leaves a
  // way to walk.
  if (!way || way->size() == 1) return {};
  std::reverse(way->begin(), way->end());
  return way;
}

std::optional<std::vector<Pos>> get_reachable(Hamletry& hamletry, Pos from, Pos to) {
  const Ground ground(hamletry);
  auto way = find_path(ground, from, to);
  if (way) return way;
  hamletry.server->print("get_reachable corrected position to ground level");
  // Starting one lower keeps `to` when there is ground right under it: the solid cell is climbed.
  // If that cell is free, the look goes down to the ground instead.
  if (const auto level = ground.level(down(to))) way = find_path(ground, from, *level);
  if (!way) hamletry.server->print("but it was of no use");
  return way;
}

// ---- Work around a villager

bool may_hold(const World& world, Pos min, Pos max, const NodeSet& kinds) {
  const Pos first = block_of(min), last = block_of(max);
  for (int z = first.z; z <= last.z; ++z)
    for (int y = first.y; y <= last.y; ++y)
      for (int x = first.x; x <= last.x; ++x) {
        const MapBlock* const block = world.find_block({x, y, z});
        // The list is that of the whole block, so a hit may lie outside the box. A block that
        // isn't found counts as holding none.
        if (block && std::any_of(block->holds.begin(), block->holds.end(), [&](ContentId id) { return kinds.has(id); }))
          return true;
      }
  return false;
}

bool is_fenced_off(Villager& self, Pos place) {
  constexpr int kUpAndDown = 4, kFar = 48;  // fences follow the land
  const World& world = self.server->world;
  const NodeSet& fences = self.hamletry().nodes().fences;
  const Pos from = self.standing_at(), low = down(from, kUpAndDown), high = up(from, kUpAndDown);
  const Pos way = place - from;
  // One sample for each cell along the longer side: for a way of 6 by 3, the second lies 2 and 1
  // further. With 0 or 1 steps the loop below does nothing, so there is no division by zero.
  const int steps = std::max(std::abs(way.x), std::abs(way.z));
  if (steps > kFar) return true;  // whatever stands there
  if (!may_hold(world, {std::min(from.x, place.x), low.y, std::min(from.z, place.z)},
                {std::max(from.x, place.x), high.y, std::max(from.z, place.z)}, fences))
    return false;
  // Both ends are left out: a fence in his own column or in that of the place doesn't count.
  for (int i = 1; i < steps; ++i)
    for (int y = low.y; y <= high.y; ++y) {
      const Vec3 at = from + Vec3(way) * (double(i) / steps);
      if (fences.has(world.cell({round_up(at.x), y, round_up(at.z)}).id)) return true;
    }
  return false;
}

bool is_chest(const Server& server, Pos pos) {
  const std::string_view name = server.world.get_node(pos).name;
  // Somebody may be looking into it.
  return name == "default:chest" || name == "default:chest_open" || server.content.group(name, "chest") != 0;
}

}  // namespace hamletry
