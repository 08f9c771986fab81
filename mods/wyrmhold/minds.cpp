// What dragons and wyverns want, and what they do about it until it is done or they want something else more.
#include <cmath>

#include "player_api/player_api.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;
using velmora::Bid;

namespace {

const Translator t("wyrmhold");

bool is_night(Server& server) {
  const double hour = server.time_of_day() * 24;
  return hour > 19.5 || hour < 4.5;
}

bool may_fly(const Creature& self) { return self.wild() || self.fly_allowed; }
// A wild creature counts as aggressive whatever stance is stored in it; the stored one matters
// once it has an owner.
std::string_view stance_of(const Creature& self) { return self.wild() ? "aggressive" : std::string_view(self.stance); }
double stamina_of(const Creature& self) { return self.flight_stamina.value_or(self.full_stamina); }
double floor_below(const Creature& self, double range) { return velmora::sensor_floor(self, range, true); }
/// Or drops to its feet as soon as it rests.
bool stands(const Creature& self) { return self.touching_ground || self.in_liquid || floor_below(self, 5) <= 4; }

/// Waits where it is; in the air it comes down first.
void rest(Creature& self, double time, std::string_view animation = "stand") {
  if (stands(self))
    velmora::action_idle(self, time, animation);
  else
    action_descend(self);
}

/// Mostly stands about, and never goes far from a place.
void stroll(Creature& self, Vec3 center) {
  Random& random = self.server->random;
  if (random.chance(5)) {
    const Vec3 goal = self.get_wander_pos(3, 6);
    if (distance(goal, center) <= 16) return velmora::action_move(self, goal);
  }
  velmora::action_idle(self, double(random(2, 5)));
}

/// Flies on for a few seconds, so many nodes at least and at most.
void fly_on(Creature& self, int least, int most, std::optional<Vec3> towards, double factor) {
  std::optional<Vec3> dir;
  if (towards) dir = normalize(*towards - self.object.pos());
  action_fly(self, self.get_wander_pos_3d(least, most, dir), 3, factor);
}

/// A place in the air to fly about, 10 nodes above whatever ground lies below.
struct Airspace {
  explicit Airspace(const Creature& self) : center(self.object.pos()) {}
  void follow_ground(const Creature& self) {
    // Counts down four seconds between looks at the ground; left starts at 0, so the first call
    // looks at once.
    if ((left -= self.dtime) > 0) return;
    left = 4;
    // At height 50 with the ground 18 below, the centre comes to 50 + 10 - 18 = 42, ten above the
    // ground at 32.
    center.y = self.object.pos().y + 10 - floor_below(self, 30);
  }
  /// Where to, once it is so far off.
  std::optional<Vec3> back(const Creature& self, double far) const {
    return distance(self.object.pos(), center) > far ? std::optional(center) : std::nullopt;
  }
  Vec3 center;
  double left = 0;  // seconds
};

// ---- What they do

void sleep(Dragon& self) {
  // The function given to set_utility() runs again and again: true ends the behaviour, false
  // carries it on. This one returns just false and lasts until something else is wanted more.
  // has_action() keeps it from starting an action while the last one is under way. The behaviours
  // below are built alike.
  self.set_utility([&self] {
    if (self.has_action()) return false;
    if (stands(self)) self.object.set_rotation({0, self.object.yaw(), 0});
    rest(self, 3, "sleep");
    return false;
  });
}

void wander(Wyvern& self) {
  self.set_utility([&self, center = self.object.pos()] {
    if (!self.has_action()) stroll(self, center);
    return false;
  });
}

void aerial_wander(Wyvern& self, double factor) {
  // The function keeps its own Airspace, which changes from call to call, hence mutable. With a
  // factor of 0.3 it flies 3 to 4 nodes at a time (2.4 and 3.6 rounded up) and turns back beyond
  // 16.8 nodes.
  self.set_utility([=, &self, air = Airspace(self)]() mutable {
    air.follow_ground(self);
    if (!self.has_action())
      fly_on(self, int(std::ceil(8 * factor)), int(std::ceil(12 * factor)), air.back(self, 56 * factor), factor);
    return false;
  });
}

/// Some time on the ground, some time in the air.
void fly_and_roost(Dragon& self) {
  // Both places are fixed at the start: it strolls around the ground below and flies around a
  // point 12 nodes up.
  const Vec3 pos = self.object.pos(), ground = pos - Vec3{0, floor_below(self, 10), 0}, sky = pos + Vec3{0, 12, 0};
  const auto some_time = [&self] { return double(self.server->random(10, 120)); };
  self.set_utility([=, &self, flies = false, left = some_time()]() mutable {
    left -= self.dtime;
    if (self.has_action()) return false;
    // A ban on flying brings it down before its time, and water drives it up, if it may fly.
    const bool lands = flies && (left <= 0 || !may_fly(self));
    const bool leaves = !flies && (left <= 0 || self.in_liquid) && may_fly(self);
    // Renewed even when its time is up but it may not fly; otherwise left would stay below zero
    // and it would take off the moment it was allowed to.
    if (left <= 0 || lands || leaves) left = some_time();
    if (lands || leaves) flies = leaves;
    if (leaves)
      action_takeoff(self, 3);
    else if (flies)
      fly_on(self, 6, 9, sky, 0.75);
    else if (stands(self))
      stroll(self, ground);
    else
      action_descend(self);
    return false;
  });
}

void fly_to_land(Wyvern& self) {
  self.set_utility([&self, begun = false]() mutable {
    if (self.has_action()) return false;
    // stands() already holds up to 4 nodes above the floor, so it must have begun a descent before
    // this counts as landed.
    if (begun && stands(self)) return true;
    begun = true;
    action_descend(self);
    return false;
  });
}

void stay(Creature& self) {
  self.set_utility([&self] {
    if (!self.has_action()) rest(self, 2);
    return false;
  });
}

void follow_player(Creature& self, ObjectRef player) {
  self.set_utility([&self, player] {
    if (self.order != "follow" || !player) return true;
    if (self.has_action()) return false;
    const Vec3 way = player.pos() - self.object.pos();
    // Near grows with the creature between 2 and 12: a scale of 1 gives 8, a scale of 2 would give
    // 16 and is held at 12.
    const double near = std::clamp(8 * self.scale(), 2.0, 12.0), high = floor_below(self, 8);
    // Half that distance short of the player, measured on the level, so that it stops beside him.
    const Vec3 beside = player.pos() - normalize({way.x, 0, way.z}) * (near / 2);
    // Even without permission it flies when the player is more than 8 nodes above it or when it is
    // in the air already.
    const bool flies = self.fly_allowed || way.y > 8 || high > 2;
    if (length(way) < near) {
      // Close by, it idles on the ground. In the air it hovers if it may fly or he is less than 2
      // nodes lower, and otherwise comes down.
      if (high <= 2)
        velmora::action_idle(self, 2);
      else if (self.fly_allowed || way.y > -2)
        action_hover(self, 2);
      else
        action_descend(self);
    } else if (!flies) {
      velmora::action_move(self, beside, 3, velmora::context_based_steering);
    } else if (self.touching_ground) {
      action_takeoff(self);
    } else {
      action_fly(self, beside + Vec3{0, near / 3, 0}, 2, 1);
    }
    return false;
  });
}

/// Unless it is after somebody else already.
void forget(Creature& self, const ObjectRef& target) {
  if (self.target == target) self.target = {};
}

void attack(Dragon& self, ObjectRef target) {
  player_api::attack_begins(self.object, target);
  // flies is the manner of fighting, off the seconds for which the target hasn't been in front,
  // and left the seconds until walking or flying is weighed again.
  self.set_utility([&self, target, begun = false, flies = false, off = 0.0, left = 20.0]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (!seen.alive) return forget(self, target), true;
    const Vec3 way = seen.pos - self.stand_pos;
    const double away = length(way);
    // 0.3 radians are about 17 degrees. This and the countdown come before the test for an action,
    // so they run on during one.
    if (std::abs(turn_between(self.object.yaw(), dir_yaw(way))) > 0.3) off += self.dtime;
    left -= self.dtime;
    if (self.has_action()) return false;

    Random& random = self.server->random;
    if (!std::exchange(begun, true)) {
      flies = floor_below(self, 7) > 6 || is_target_flying(target);
    } else if (left <= 0) {
      left = 20;
      flies = flies ? random.chance(3) : away > 8 || random.chance(6);  // who can't get there on foot flies
    }
    // Overrules the choice above, and it stays in the air afterwards until left runs out.
    if (self.in_liquid) flies = true;

    if (flies && self.touching_ground) {
      action_takeoff(self);
    } else if (flies) {
      // From afar it heads for a point 14 nodes above the target; its fire is for 16 nodes and
      // less.
      if (away > 16)
        action_fly(self, seen.pos + Vec3{0, 14, 0}, 5, 1);
      else if (random.chance(3))
        action_flight_fire(self, target);
      else
        action_hover_fire(self, target, 3);
    } else if (!stands(self)) {
      action_descend(self, is_target_flying(target) ? self.object.pos() : seen.pos);
    } else if (away > 8) {
      // So long that it doesn't tread on him.
      action_pursue(self, target, std::min(2.0, (away - 6) / (0.75 * self.speed)), velmora::obstacle_avoidance, 0.75,
                    "walk_slow");
    } else if (off < 1 && target.is_player()) {
      // Reached on the ground within 8 nodes. A player who has been out of line for less than a
      // second in total is repelled; after that, and for whatever isn't a player, it slams.
      action_repel(self);
    } else {
      action_slam(self);
      // After the slam it takes to the air, and the time out of line starts afresh.
      flies = true;
      off = 0;
    }
    return false;
  });
}

void ignore(Creature& self, const ObjectRef& other) {
  if (std::ranges::find(self.ignored, other) == self.ignored.end()) self.ignored.push_back(other);
}

/// It gives up whom it can't see, and those around him.
void give_up(Wyvern& self, const ObjectRef& target) {
  ignore(self, target);
  const Vec3 reach{8, 8, 8};
  // choose_target() passes over those on the list, so it doesn't turn at once to a neighbour of
  // the one it gave up. Players beside the target stay off the list.
  for (const ObjectRef& other : self.server->objects.objects_in_box(target.pos() - reach, target.pos() + reach))
    if (!other.is_player() && other != self.object) ignore(self, other);
  forget(self, target);
}

void wyvern_attack(Wyvern& self, ObjectRef target) {
  player_api::attack_begins(self.object, target);
  // hidden starts at 1, so a target that is not seen at all is given up after about four seconds,
  // one that was seen after five.
  self.set_utility([&self, target, hidden = 1.0]() mutable {
    const velmora::Target seen = self.get_target(target);
    if (!seen.alive) return forget(self, target), true;
    hidden = seen.in_sight ? 0 : hidden + self.dtime;
    if (hidden >= 5) return give_up(self, target), true;
    if (self.has_action()) return false;
    if (distance(self.object.pos(), seen.pos) > 14)
      action_fly(self, seen.pos, 3, 0.5);
    else
      action_flight_attack(self, target, 12);
    return false;
  });
}

/// Takes a piece of what a wyvern eats out of the rider's first slot; none when there is none.
ItemStack take_bait(const Wyvern& self, Player& rider) {
  ItemStack stack = rider.inventory()->get_stack("main", 1);
  if (!self.follows(stack)) return {};
  const ItemStack bait = stack.take(1);
  rider.inventory()->set_stack("main", 1, stack);
  return bait;
}

void throw_crumbs(const Wyvern& self, const ItemDef& food) {
  const Vec3 pos = self.object.pos() + normalize(self.object.velocity()) * 12;
  self.server->particle({.amount = 8,
                         .time = 0.1,
                         .texture = food.inventory_image.empty() ? food.wield_image : food.inventory_image,
                         .pos = {pos, pos},
                         .velocity = {{-1, 1, -1}, {1, 2, 1}},
                         .acceleration = {{0, -9, 0}, {0, -5, 0}},
                         .min_size = 4,
                         .max_size = 6,
                         .collision = true});
}

/// The ride on a wild wyvern, which it takes ten meals to break in.
void wyvern_breaking(Wyvern& self, ObjectRef rider) {
  // Meals come every 10 seconds and bring 10 percent each, so taming takes ten pieces of food and
  // about 100 seconds on its back.
  self.set_utility([&self, rider, air = Airspace(self), progress = 0, next_meal = 10.0]() mutable {
    Player* const player = rider.player();
    if (!player || self.rider != rider) return true;
    if (player->keys().sneak) return detach_player(*player), true;
    air.follow_ground(self);
    if ((next_meal -= self.dtime) <= 0) {
      next_meal = 10;
      const ItemStack bait = take_bait(self, *player);
      // Nothing to eat in the first slot ends the ride, and the progress made so far is lost with
      // this function.
      if (bait.empty()) return detach_player(*player), true;
      const ItemDef& food = *bait.definition(self.server->content);
      progress += 10;
      throw_crumbs(self, food);
      const auto tell = [&](const std::string& text) { self.server->chat_to(player->name(), text); };
      tell(t("The Jungle Wyvern ate some @1! Taming is at @2%", food.description, progress));
      if (progress >= 100) {
        tell(t("The Jungle Wyvern has been tamed!"));
        // With an owner it is no longer wild, so wants_to_be_broken() bids 0 and
        // wants_to_be_ridden() takes the rider over.
        self.set_owner(player->name());
        return true;
      }
    }
    if (self.has_action()) return false;
    // In the air it flies about and turns back beyond 16 nodes; on the ground it has to take off,
    // and without room for that the rider gets down.
    if (!self.touching_ground)
      fly_on(self, 6, 9, air.back(self, 16), 0.6);
    else if (can_takeoff(self, self.object.pos()))
      action_takeoff(self);
    else
      return detach_player(*player), true;
    return false;
  });
}

// ---- What they want

Bid wants_to_roost(Dragon&) { return {0.1, fly_and_roost}; }

Bid wants_to_sleep(Dragon& self) {
  // A tame dragon sleeps at night, with 0.2 just above roosting. A wild one sleeps by day as well,
  // when it is on the ground without alarm or target; 0.7 keeps that below an attack at 0.9.
  if (!self.wild()) return {is_night(*self.server) ? 0.2 : 0, sleep};
  return {self.alert_timer <= 0 && self.touching_ground && !self.target ? 0.7 : 0, sleep};
}

/// Also when its owner has left: he finds it where he went.
Bid wants_to_stay(Creature& self) {
  if (self.wild()) return {};
  const bool alone = self.order == "follow" && !self.server->get_player_by_name(self.owner);
  return {self.order == "stay" || alone ? 1.0 : 0, stay};
}

Bid wants_to_follow(Creature& self) {
  if (self.wild() || self.order != "follow") return {};
  const Player* const owner = self.server->get_player_by_name(self.owner);
  // An aggressive creature follows with 0.8, so an attack at 0.9 goes first. In the other stances
  // following wins with 1.
  return owner ? Bid{self.stance == "aggressive" ? 0.8 : 1, follow_player, owner->ref()} : Bid{};
}

/// Looks for somebody new to go for.
ObjectRef choose_target(const Creature& self, const Kinds& kinds) {
  const ObjectRef found = find_target(self, kinds);
  const bool spared = std::ranges::find(self.ignored, found) != self.ignored.end() || shared_owner(self.object, found);
  return spared ? ObjectRef() : found;
}

template <class Kind>
Bid go_for_target(Kind& self, void (*how)(Kind&, ObjectRef), std::string_view chapter) {
  if (Player* const player = self.target.player()) add_page(*player, chapter);
  return {0.9, how, self.target};
}

Bid wants_to_attack(Dragon& self) {
  const std::string_view stance = stance_of(self);
  if (self.age < 20 || stance == "passive") return {};
  if (!velmora::is_alive(self.target)) {
    self.target = {};
    // A neutral dragon looks for nobody, but still goes for a living target that it already has.
    if (stance != "aggressive") return {};
    const Wyrmhold& own = wyrmhold(*self.server);
    const ObjectRef found =
        choose_target(self, self.element == Element::fire ? own.fire_dragon_targets : own.ice_dragon_targets);
    const std::optional<Vec3> nest = self.nest_pos.pos();
    if (!found || (nest && distance(*nest, found.pos()) > 192)) return {};
    self.target = found;
  }
  // Wild ones aren't disturbed from afar.
  if (self.wild() && self.alert_timer <= 0 && distance(self.object.pos(), self.target.pos()) > 48 * self.scale() &&
      floor_below(self, 3) < 3)
    return self.target = {}, Bid();
  return go_for_target(self, attack, "dragons");
}

Bid wants_to_be_ridden(Dragon& self) { return {!self.wild() && self.rider ? 1.0 : 0, mount}; }

Bid wants_to_wander(Wyvern&) { return {0.1, wander}; }

Bid wants_to_fly(Wyvern& self) {
  if (!may_fly(self)) return {};
  if (self.in_liquid) {
    if (self.target) ignore(self, self.target);
    // Getting out of the water comes first: with 200 more stamina and is_landed cleared,
    // wants_to_land() doesn't find it tired, and 0.4 beats the 0.3 of an ordinary landing.
    self.flight_stamina = stamina_of(self) + 200;
    self.is_landed = false;
    return {0.4, aerial_wander, 0.3};
  }
  return {self.is_landed ? 0 : 0.2, aerial_wander, 0.3};
}

Bid wants_to_attack(Wyvern& self) {
  const std::string_view stance = stance_of(self);
  if (stance == "passive") return {};
  if (!velmora::is_alive(self.target)) {
    self.target = {};
    if (stance == "aggressive") self.target = choose_target(self, wyrmhold(*self.server).wyvern_targets);
    if (!self.target) return {};
  }
  return go_for_target(self, wyvern_attack, "wyverns");
}

Bid wants_to_be_broken(Wyvern& self) { return {self.wild() && self.rider ? 0.9 : 0, wyvern_breaking, self.rider}; }
Bid wants_to_be_ridden(Wyvern& self) { return {!self.wild() && self.rider ? 1.0 : 0, wyvern_mount}; }

Bid wants_to_land(Wyvern& self) {
  if (velmora::is_alive(self.target) || self.utility_is(wyvern_breaking)) return {};
  const bool tired = stamina_of(self) < 15;
  // Two limits keep it from going up and down all the time: at 200 a flying wyvern flies on, while
  // a landed one rests until 300.
  self.is_landed = stamina_of(self) < (self.is_landed ? 300 : 15);  // it rests until flying is worth while
  // A ban on flying or the order to stay brings it down too, whatever its stamina.
  if (!self.is_landed && may_fly(self) && self.order != "stay") return {};
  // Once begun, it goes all the way.
  if (floor_below(self, 5) <= 4 && !self.utility_is(fly_to_land)) return {};
  return {tired ? 1 : 0.3, fly_to_land};
}

}  // namespace

std::span<const velmora::Utility> dragon_behavior() {
  // The table is static, since the span that is returned points into it. wants_to_attack() and
  // wants_to_be_ridden() exist for both kinds, so the casts choose the right one.
  static const velmora::Utility kWishes[] = {wants_to_roost,  static_cast<Bid (*)(Dragon&)>(wants_to_attack),
                                             wants_to_sleep,  wants_to_stay,
                                             wants_to_follow, static_cast<Bid (*)(Dragon&)>(wants_to_be_ridden)};
  return kWishes;
}

std::span<const velmora::Utility> wyvern_behavior() {
  static const velmora::Utility kWishes[] = {{wants_to_wander, 0.3},
                                             wants_to_fly,
                                             wants_to_stay,
                                             wants_to_follow,
                                             static_cast<Bid (*)(Wyvern&)>(wants_to_attack),
                                             wants_to_be_broken,
                                             static_cast<Bid (*)(Wyvern&)>(wants_to_be_ridden),
                                             wants_to_land};
  return kWishes;
}

}  // namespace wyrmhold
