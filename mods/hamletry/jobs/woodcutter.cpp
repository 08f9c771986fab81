/*
 * Runs the woodcutter's round: he picks up saplings, plants one where there is room, then fells
 * one log. Most of the code works out where to stand, since logs may hang high above him or behind
 * branches. The search for a trunk accepts a log only if such a place exists, and the felling step
 * computes the place again to walk there. Positions where planting or cutting failed are recorded,
 * and the trunk search passes over them.
 */
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr Range kRange{10, 10, 10, 5}, kTallRange{10, 45, 10, 56};
constexpr int kTallest = 64;  // from which he looks for the ground

bool is_sapling(const Server& server, const ItemStack& item) {
  return server.content.group(item.name(), "sapling") > 0;
}
// Asks with an empty name, so the owner's own rights don't count: what is closed to a nameless
// visitor is left alone.
bool is_free_for_all(const Server& server, Pos pos) { return !server.hooks.is_protected(pos, ""); }

/// The ground under a log, through the crown and what is left of the trunk.
std::optional<Pos> foot_of(Server& server, const Ground& ground, Pos log) {
  // Goes down past air, leaves and trunk to the first other walkable node. For a log at height 20
  // with dirt at 3 and nothing solid between, it stops at step 17 and returns height 4. If 64
  // steps find no ground, there is no foot.
  for (int i = 1; i <= kTallest; ++i) {
    const Pos below = down(log, i);
    const std::string_view name = server.world.get_node(below).name;
    if (!ground.walkable(below) || server.content.group(name, "leaves") != 0 || server.content.group(name, "tree") != 0)
      continue;
    return up(below);
  }
  return {};
}

/// The ground on his side of the branches that hang down around a log.
std::optional<Pos> place_before_branches(Villager& self, const Ground& ground, Pos log) {
  const World& world = self.server->world;
  const NodeSet& leaves = world.content.node_set("group:leaves");
  const auto is_leaf = [&](Pos pos) { return leaves.has(world.cell(pos).id); };
  // A side counts if the leaf is level with the log or one higher. Without leaves on any side this
  // method has no answer.
  const auto has_leaf = [&](Pos side) { return is_leaf(log + side) || is_leaf(up(log + side)); };
  if (std::none_of(std::begin(kFaces), std::end(kFaces), has_leaf)) return {};
  const Vec3 here = self.object.pos();
  std::optional<Pos> nearest;
  // Looks up to 3 nodes out in x and z and keeps the place nearest to him. The callback answers
  // false even after a hit, since a later column may be nearer.
  visit_columns({3, 0, 3}, [&](int x, int z) {
    const auto place = ground.at(log + Pos{x, 0, z}, 2, 4);
    // A spot on top of leaves is refused, so that he ends up on real ground and not in the crown.
    if (place && ground.clear(*place) && !is_leaf(down(*place)) &&
        (!nearest || distance(*place, here) < distance(*nearest, here)))
      nearest = place;
    return false;
  });
  return nearest;
}

/// Where to stand for a log: beside it, or under it however high it is.
std::optional<Pos> place_for(Villager& self, Pos log) {
  const Ground ground(self.hamletry());
  // Two nodes above his feet: if he stands at height 10, logs from 12 up count as overhead.
  const int head = round_pos(self.object.pos()).y + 2;
  const auto beside = ground.find_adjacent_clear(log);
  const auto place = beside ? ground.find_ground_below(*beside) : std::nullopt;
  // Standing at 10 with a log at 15, a place beside it at 14 is too high, so the foot of the tree
  // is tried first. A place at 10 is kept.
  if (log.y >= head && (!place || place->y >= head))
    if (const auto foot = foot_of(*self.server, ground, log); foot && ground.clear(*foot)) return foot;
  // A clear neighbour without ground below gives the log itself as goal. Only a log with no clear
  // neighbour is left to the search before branches, which may find nothing.
  return beside ? place.value_or(log) : place_before_branches(self, ground, log);
}

std::optional<Pos> find_trunk(Villager& self) {
  Server& server = *self.server;
  const NodeSet& trees = server.content.node_set("group:tree");
  // The tall range is tried only when the smaller one yields no trunk, so low logs go first.
  for (const Range& range : {kRange, kTallRange}) {
    const auto trunk = find_around(server.world, round_pos(self.object.pos()), range, trees, [&](Pos pos) {
      if (!is_free_for_all(server, pos) || self.hamletry().failed_pos_test(pos) ||
          self.hamletry().is_part_of_house(pos))
        return false;
      // Comes last because it scans many nodes, while the tests before it can reject a log without
      // that.
      const auto place = place_for(self, pos);
      return place && !is_fenced_off(self, *place);
    });
    if (trunk) return trunk;
  }
  return {};
}

/// Light soil with air all around.
std::optional<Pos> find_sapling_spot(Villager& self) {
  World& world = self.server->world;
  const NodeSet& soil = world.content.node_set("group:soil");
  return search_surrounding(self, kRange, "air", [&](Pos pos) {
    if (!soil.has(world.cell(down(pos)).id)) return false;
    // Walks a cube of 27 nodes whose lowest layer is level with the sapling: i = 14 gives the
    // offset 1, 1, 0. One node that isn't air rules the spot out.
    for (int i = 0; i < 27; ++i)
      if (world.cell(pos + Pos{i % 3 - 1, i / 9, i / 3 % 3 - 1}).id != kAir) return false;
    // Light must be at least 13 here.
    return world.light_at(pos) > 12 && is_free_for_all(*self.server, pos) && !self.hamletry().is_near_house(pos);
  });
}

/// Leaves a place alone from now on, and wonders.
void give_up(Villager& self, Pos pos, std::string_view wonder) {
  self.hamletry().failed_pos_record(pos);
  self.set_displayed_action(wonder);
  self.delay(100);
}

void plant(Villager& self) {
  // The same test serves to check the pack and to choose what to place, so a sapling of any
  // species will do.
  const ItemTest sapling = [&self](const ItemStack& item) { return is_sapling(*self.server, item); };
  if (!self.has(sapling)) return;
  const auto spot = find_sapling_spot(self);
  if (!spot) return;
  self.set_displayed_action("planting a tree");
  // The result of the walk isn't looked at; the placing that follows decides whether the attempt
  // failed.
  self.go_to(Ground(self.hamletry()).find_adjacent_clear(*spot).value_or(*spot));
  if (self.place(sapling, *spot) != Failure::none) give_up(self, *spot, "confused as to why planting failed");
}

/// In a thicket his axe gets farther than he does.
bool reaches_through_branches(Villager& self, Pos log) {
  constexpr double kReach = 5, kStep = 0.25;
  const World& world = self.server->world;
  const NodeSet& wood = world.content.node_set("group:leaves group:tree");
  const Vec3 eye = self.eye_pos(), way = log - eye;
  // Reach is measured from his position, but the line below starts at his eyes.
  if (distance(self.object.pos(), log) > kReach) return false;
  // Samples the line every quarter node: for a way of 4 that is 16 points, from 0 to 3.75. Leaves,
  // logs and nodes he could walk through don't stop the axe; other solid nodes do. At length zero
  // the loop is skipped, so no zero vector is normalized.
  for (double gone = 0; gone < length(way); gone += kStep) {
    const Cell cell = world.cell(round_pos(eye + normalize(way) * gone));
    if (world.content.traits(cell.id).walkable && !wood.has(cell.id)) return false;
  }
  return true;
}

void fell(Villager& self) {
  const auto trunk = find_trunk(self);
  if (!trunk) return;
  // Read before the cut, because the dig needs the kind and the node is gone afterwards.
  const std::string_view kind = self.server->world.get_node(*trunk).name;
  self.set_displayed_action("cutting a tree");
  const bool hemmed_in = !Ground(self.hamletry()).find_adjacent_clear(*trunk);
  const Failure walk = self.go_to(place_for(self, *trunk).value_or(*trunk), hemmed_in ? 1 : 3);
  // A failed walk isn't the end: if he stopped close enough with just wood in between, he cuts
  // from there.
  if (walk != Failure::none && !reaches_through_branches(self, *trunk))
    return give_up(self, *trunk, "looking at the unreachable log");
  if (self.dig(*trunk, {.collect_drops = true, .wanted = kind, .overhead = true}) != Failure::none)
    give_up(self, *trunk, "confused as to why cutting failed");
}

void cut_wood(Villager& self) {
  const auto keeps = [](Villager& self, const ItemStack& stack) {
    return self.server->content.group(stack.name(), "axe") != 0 ||
           self.server->content.group(stack.name(), "food") != 0;
  };
  self.handle_night();
  // The second test is the exact opposite of the first, so axes and food are not both wanted and
  // given away.
  self.handle_chest(keeps, [&](Villager& self, const ItemStack& stack) { return !keeps(self, stack); });
  self.handle_job_pos();
  self.count_timer("woodcutter:search");
  self.count_timer("woodcutter:change_dir");
  self.handle_obstacles();
  if (!self.timer_exceeded("woodcutter:search", 20)) return wander(self, "woodcutter:change_dir");
  self.collect_nearest_item_by_condition([&](const ItemStack& item) { return is_sapling(*self.server, item); }, 10);
  // Planting follows the gathering, so a sapling picked up in this round can go into the ground at
  // once.
  plant(self);
  fell(self);
  self.set_displayed_action("looking for work");
}

}  // namespace

void add_woodcutter(Server& server) {
  register_job(
      server, "hamletry:job_woodcutter",
      {.description = "woodcutter (hamletry)",
       .long_description =
           "I look for any Tree trunks around and chop them down.\n"
           "I might also chop down a house. Don't get angry please I'm not the best at my job.\n"
           "When I find a sappling I'll plant it on some soil near a bright place so a new tree can grow from it.",
       .inventory_image = "default_paper.png^hamletry_woodcutter.png",
       .jobfunc = cut_wood});
}

}  // namespace hamletry
