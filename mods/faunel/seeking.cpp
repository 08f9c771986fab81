// Animals that pick something out, go there and do something to it.
#include <cmath>

#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Progress;

namespace {

// Callers override just what differs: {3, lost} shortens the limit and leaves the 10 seconds of
// rest afterwards.
struct Seek {
  double limit = 12;            // seconds
  double lost = 30, done = 10;  // seconds of rest when there is nothing, and afterwards
};

/// `where` is gone when somebody else was faster.
template <class Where, class Approach, class Arrive>
void seek(Animal& self, const Seek& times, Where where, Approach approach, Arrive arrive) {
  // Everything but the animal is captured by value, because the closure goes on running after seek
  // has returned. It works in two phases: up to arrival it asks for the goal on each call and
  // approaches it, afterwards it waits for the action that `arrive` began.
  self.set_utility([=, &self, left = times.limit, reached = false]() mutable {
    if (!reached) {
      const Goal goal = where();
      if (!goal) return Progress(true, times.lost);
      if (distance(self.object.pos(), *goal) < self.width + 0.5) {
        // From here on `where` isn't asked again. That lets `arrive` remove its own goal, as
        // break_vessel does, without the search counting as lost.
        reached = true;
        arrive(*goal);
      } else if (!self.has_action()) {
        approach(*goal);
      }
    } else if (!self.has_action()) {
      return Progress(true, times.done);
    }
    // The limit covers both phases, and running out of it sets no rest.
    return Progress((left -= self.dtime) <= 0);
  });
}

void eat_for_a_moment(Animal& self) { velmora::action_idle(self, 1, self.can("eat") ? "eat" : "stand"); }
auto walk_there(Animal& self) {
  return [&self](Vec3 goal) { action_walk(self, 2, 0.5, "walk", goal); };
}

/// A node that is still one of these.
auto still_there(Animal& self, std::optional<Pos> pos, std::string_view nodes) {
  // The list of names is built once, at capture, while the node is compared anew on each call.
  // Without a position the goal is empty from the start, and seek ends with the rest for `lost`.
  return [&self, pos, nodes = NameList(nodes)]() -> Goal {
    if (!pos || !self.server->content.matches(self.server->world.get_node(*pos).name, nodes)) return {};
    return Vec3(*pos);
  };
}

std::optional<Pos> any_node(const Animal& self, std::string_view nodes) {
  const Vec3 pos = self.object.pos(), reach{6, 6, 6};
  const auto found = self.server->world.nodes_in_area(pos - reach, pos + reach, nodes).positions;
  // Nothing within six nodes each way gives an empty result, which still_there accepts.
  if (found.empty()) return {};
  return self.server->random.pick(found);
}

void seek_dropped_food(Animal& self, double lost, void (*approach)(Animal&, Vec3)) {
  // One item is chosen at the start. Its handle goes empty when it is picked up, and that ends the
  // search.
  const auto where = [food = self.get_dropped_food()]() -> Goal { return food ? Goal(food.pos()) : Goal(); };
  seek(
      self, {3, lost}, where, [&self, approach](Vec3 goal) { approach(self, goal); },
      [&self](Vec3) {
        // The meal is gone at once, but seek lets the animation finish before it ends.
        eat_for_a_moment(self);
        self.eat_dropped_item();
      });
}

}  // namespace

void seek_food(Animal& self) {
  seek_dropped_food(self, 10,
                    [](Animal& self, Vec3 goal) { action_walk(self, 1, 1, self.can("run") ? "run" : "walk", goal); });
}

void fly_seek_food(Animal& self) {
  seek_dropped_food(self, 5, [](Animal& self, Vec3 goal) { action_fly(self, 1, 1, "fly", goal, 3); });
}

void seek_crop(Animal& self) {
  seek(self, {}, still_there(self, self.find_crop(), "group:crop"), walk_there(self), [&self](Vec3 crop) {
    eat_for_a_moment(self);
    // Goals are plain vectors, so the position is rounded back to that of the node.
    self.eat_crop(round_pos(crop));
  });
}

// Goes to the same kind of crop as seek_crop, but helps it grow instead of eating it.
void tend_crop(Animal& self) {
  seek(self, {}, still_there(self, self.find_crop(), "group:crop"), walk_there(self), [&self](Vec3 crop) {
    velmora::action_idle(self, 1, "clean_crop");
    grow_crop(*self.server, round_pos(crop), 1);
  });
}

void break_vessel(Animal& self) {
  constexpr std::string_view kVessels = "vessels:glass_bottle vessels:drinking_glass";
  seek(
      self, {.lost = 10, .done = 0}, still_there(self, any_node(self, kVessels), kVessels),
      [&self](Vec3 goal) { action_walk(self, 1, 1, "run", goal); },
      [&self](Vec3 goal) {
        velmora::action_idle(self, 1);
        const Pos vessel = round_pos(goal);
        // The cat still comes and makes its pause at a protected vessel, but leaves it whole.
        if (self.server->hooks.is_protected(vessel, "")) return;
        self.server->world.remove_node(vessel);
        self.server->objects.add_item(vessel, "vessels:glass_fragments");
      });
}

void catch_bug(Animal& self) {
  const Vec3 pos = self.object.pos(), reach{3, 3, 3};
  // What the animal follows doubles as the list of nodes it hunts.
  const NameList bugs = self.follow;
  const auto found = self.server->world.nodes_in_area(pos - reach, pos + reach, bugs).positions;
  const std::optional<Pos> bug = found.empty() ? std::nullopt : std::optional(found[0]);
  seek(self, {}, still_there(self, bug, join(bugs, " ")), walk_there(self), [&self](Vec3 bug) {
    // Turns body and head to the bug before the tongue shoots out. The length is passed in tenths,
    // cut to a whole number: 0.55 becomes 5.
    const Vec3 way = bug - self.object.pos();
    self.object.set_yaw(dir_yaw(way));
    self.move_head(dir_yaw(way), normalize(way).y);
    velmora::action_idle(self, 0.4, self.tongue(int(length(way) * 10)));
    self.server->world.remove_node(round_pos(bug));
  });
}

void raid_chest(Animal& self) {
  const World& world = self.server->world;
  // Judged by metadata instead of by node name: anything with a "main" list and no "owner" entry
  // counts as a chest.
  const auto is_open = [&world](Pos pos) {
    const NodeMeta* const meta = world.find_meta(pos);
    return meta && !meta->has("owner") && meta->inventory().has_list("main");
  };
  std::optional<Pos> chest;
  const Pos here = round_pos(self.object.pos()), reach{6, 6, 6};
  // With several chests in reach, the last one listed is taken.
  for (const Pos pos : world.nodes_with_meta(here - reach, here + reach))
    if (is_open(pos)) chest = pos;
  // Checked again on each call, so a chest that is removed or gets an owner on the way ends the
  // search.
  const auto where = [chest, is_open]() -> Goal { return chest && is_open(*chest) ? Goal(*chest) : Goal(); };
  seek(self, {}, where, walk_there(self), [&self](Vec3 goal) {
    eat_for_a_moment(self);
    Inventory& inventory = self.server->world.meta(round_pos(goal)).inventory();
    // Slots count from 1. The first stack with a group such as "food_wheat" loses one item, and
    // the return stops the raid there.
    for (int slot = 1; slot <= inventory.size("main"); ++slot) {
      ItemStack stack = inventory.get_stack("main", slot);
      const ItemDef* const item = stack.definition(self.server->content);
      const bool food = item && std::ranges::any_of(item->groups, [](const auto& group) {
                          return group.first.find("food_") != std::string::npos;
                        });
      if (!food) continue;
      // The name is read before take(), which may empty the stack.
      self.add_food_particle(stack.name());
      stack.take();
      // `stack` is a local copy, so the chest changes only when it is written back.
      inventory.set_stack("main", slot, std::move(stack));
      return;
    }
  });
}

}  // namespace faunel
