/*
 * Finds the way along the rails from the nodes in the world, without touching a cart.
 * check_front_up_down looks for a rail one node on, get_rail_direction picks among the sides with
 * it, and pathfinder repeats that choice node by node to find where a fast cart should be.
 */
#include "carts/carts.h"

namespace carts {

using namespace engine;

int get_sign(double z) { return z == 0 ? 0 : z > 0 ? 1 : -1; }

Pos velocity_to_dir(Vec3 v) {
  // Equal x and z go to z, so the result never has both: (9,12,3) gives (1,1,0).
  if (std::abs(v.x) > std::abs(v.z)) return {get_sign(v.x), get_sign(v.y), 0};
  return {0, get_sign(v.y), get_sign(v.z)};
}

bool is_rail(World& world, Pos pos, std::optional<int> railtype) {
  // Loaded first, or a rail in an area not yet loaded would look like the end of the line.
  if (!world.is_loaded(pos)) world.load_area(pos, pos);
  const Node node = world.get_node(pos);
  if (!world.content.group(node.name, "rail")) return false;
  return !railtype || world.content.group(node.name, "connect_to_raillike") == *railtype;
}

std::optional<Pos> check_front_up_down(World& world, Pos pos, Pos dir, bool check_up, std::optional<int> railtype) {
  for (const int y : {0, 1, -1}) {
    const Pos way{dir.x, y, dir.z};
    if ((y != 1 || check_up) && is_rail(world, pos + way, railtype)) return way;
  }
  return {};
}

Way get_rail_direction(World& world, Vec3 pos, Pos dir, const std::optional<Keys>& ctrl, std::optional<int> old_switch,
                       std::optional<int> railtype) {
  const Pos here = round_pos(pos);
  Pos left, right;
  if (dir.z != 0 && dir.x == 0) {
    left = {-dir.z, 0, 0};
    right = {dir.z, 0, 0};
  } else if (dir.x != 0 && dir.z == 0) {
    left = {0, 0, dir.x};
    right = {0, 0, -dir.x};
  }
  const auto ahead = [&] { return check_front_up_down(world, here, dir, true, railtype); };
  // Side ways are tried level and down but not up, so a cart doesn't turn off onto a climb.
  const auto aside = [&](Pos side) { return check_front_up_down(world, here, side, false, railtype); };

  const bool straight_first = ctrl && dir.y != 0;  // a driven cart on a slope
  if (straight_first)
    if (const auto way = ahead()) return {*way, {}};
  bool try_left = true, try_right = true;
  if (ctrl) {
    // The key that made the last turn doesn't count again at the next node, so holding it doesn't
    // lead the cart round in a circle.
    try_left = old_switch != 1;
    try_right = old_switch != 2;
    if (ctrl->left && try_left) {
      if (const auto way = aside(left)) return {*way, 1};
      try_left = false;
    }
    if (ctrl->right && try_right) {
      if (const auto way = aside(right)) return {*way, 2};
      try_right = false;
    }
  }
  if (!straight_first)
    if (const auto way = ahead()) return {*way, {}};
  if (try_left)
    if (const auto way = aside(left)) return {*way, {}};
  if (try_right)
    if (const auto way = aside(right)) return {*way, {}};
  if (!old_switch)
    if (const auto way = check_front_up_down(world, here, {-dir.x, dir.y, -dir.z}, true, railtype)) return {*way, {}};
  return {};
}

std::optional<Correction> pathfinder(World& world, const Carts& carts, Vec3 pos, Pos old_pos, Pos old_dir,
                                     double distance, const std::optional<Keys>& ctrl, std::optional<int> pf_switch,
                                     std::optional<int> railtype) {
  const Pos here = round_pos(pos);
  if (old_pos == here) return {};
  Pos at = old_pos;
  Way way{old_dir, pf_switch};
  // A distance of 0.7 gives one node, 1.75 gives two, and path_distance_max is the limit.
  const int steps = std::min(carts.path_distance_max, int(std::floor(distance + 1)));
  for (int i = 0; i < steps; ++i) {
    // None becomes 0 here, which keeps the walk from turning back at a dead end.
    way = get_rail_direction(world, at, way.dir, ctrl, way.old_switch.value_or(0), railtype);
    if (way.dir == Pos{}) return Correction{at, {}};
    at = at + way.dir;
    if (at == here) return {};
  }
  return Correction{at, way.dir};
}

}  // namespace carts
