// How dragons and wyverns fly to a place, and whom they go for.
#include <cmath>

#include "characters/characters.h"
#include "critterkit/critterkit.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// Steers flying creatures and chooses their targets. fly_simple and fly_pathfind each return a
// closure that is called step by step with a goal and a speed factor; it keeps its own steering
// state and a Flight, and returns true once the goal is reached. The first steers by what stands
// in the way, the second follows a found path and steers like that while it has none. find_target
// picks a player or an object of the given kinds, and register_targets sorts the entity
// definitions into such sets of names.
constexpr double kSteeringInterval = 0.25;  // seconds

/// What both ways of flying share.
struct Flight {
  // The mob must be a Creature, or the cast throws. A turn rate of zero or less becomes 6, which
  // also keeps the division sound: a width of 3 then gives an arrival distance of 3.5. Gravity
  // goes off here, before the first step.
  explicit Flight(velmora::Mob& mob)
      : self(dynamic_cast<Creature&>(mob)),
        rate(self.turn_rate > 0 ? self.turn_rate : 6),
        arrival(self.width + self.width / rate) {
    self.set_gravity(0);
  }

  bool arrived(Vec3 goal) {
    if (distance(self.object.pos(), goal) >= arrival) return false;
    self.halt();
    return true;
  }
  /// Slower near the goal: at full speed it would circle what it can't turn to, and pass its height again and again.
  void fly(Vec3 way, Vec3 goal, double factor) {
    const Vec3 left = goal - self.object.pos();
    // Both limits shrink with what is left: 1.5 from the goal the speed is at most 3, and half a
    // node below it the climb is at most 1.
    const double speed = std::min(std::abs(self.speed) * factor, 2 * length(left)), climb = 2 * std::abs(left.y);
    // A way that leads almost straight up or down has no usable yaw, so the creature keeps the one
    // it has.
    if (std::hypot(way.x, way.z) > 1e-3) self.tilt_to(dir_yaw(way), rate);
    self.set_forward_velocity(speed);
    self.set_vertical_velocity(blocked() ? speed / 2 : std::clamp(speed * way.y, -climb, climb));
  }
  /// It ran against something too low to be steered around, which it flies over.
  bool blocked() const {
    // Contacts along the vertical axis don't count, so touching the ground doesn't make it climb.
    return self.moveresult && std::ranges::any_of(self.moveresult->collisions,
                                                  [](const Collision& met) { return met.node && met.axis != 1; });
  }

  /// Straight on while nothing stands there: looking all around costs five times as much.
  Vec3 steer(Vec3 goal, int range) const {
    const Vec3 straight = normalize(goal - self.object.pos());
    return velmora::get_collision(self, straight, range) ? velmora::get_context_steering(self, goal, range) : straight;
  }

  Creature& self;
  // The order of these members matters: arrival is computed from rate, which must be initialized
  // first.
  double rate, arrival;
};

}  // namespace

bool is_prey(const EntityDef& def) {
  // For this kind of mob the answer is final: a protected one or a character doesn't go on to the
  // test below.
  if (const auto* const mob = def.is<velmora::Mob>()) return !mob->is_protected && !characters::is_character(def);
  return def.is<critterkit::Mob>();
}

std::string owner_of(const ObjectRef& object) {
  const Entity* const entity = object.entity();
  // Reading the owner from the saved state works for entities of different classes, but saves the
  // whole entity for one field. No entity or no owner gives an empty string.
  return entity ? Value(entity->save())["owner"].text_or("") : "";
}

velmora::Mover fly_simple(velmora::Mob& mob) {
  return
      [flight = Flight(mob), left = kSteeringInterval, way = std::optional<Vec3>()](Vec3 goal, double factor) mutable {
        Creature& self = flight.self;
        if (!self.object) return false;
        if (flight.arrived(goal)) return true;
        // With steps of 0.1 seconds the third one brings 0.25 below zero and steers. Until that
        // first time way is empty and the flight goes straight for the goal; later the last way
        // holds between two looks.
        if ((left -= self.dtime) <= 0) {
          left = kSteeringInterval;
          way = flight.steer(goal, 4);
        }
        flight.fly(way.value_or(normalize(goal - self.object.pos())), goal, factor);
        return false;
      };
}

velmora::Mover fly_pathfind(velmora::Mob& mob) {
  return [flight = Flight(mob), left = 0.0, way = Vec3(), path = velmora::Path()](Vec3 goal, double factor) mutable {
    Creature& self = flight.self;
    if (!self.object) return false;
    if (flight.arrived(goal)) return true;
    const Vec3 pos = self.object.pos();
    // A path is used up before a new one is sought, even if the goal has moved meanwhile. Without
    // one, the search runs again at each step, bounded by max_open, while the steering keeps to
    // its interval; left starts at 0, so that there is a way from the first step on.
    if (path.size() < 2) {
      if ((left -= self.dtime) <= 0) {
        left = kSteeringInterval;
        way = flight.steer(goal, 8);
      }
      path = velmora::find_path(self, pos, goal,
                                {.width = self.width, .height = self.height, .max_open = 200, .fly = true});
    }
    if (path.size() >= 2) {
      way = normalize(path[1] - pos);
      // Being near the next cell also drops the first, so a cell that was missed doesn't call the
      // creature back. The way was taken before that and still leads to the old path[1] in this
      // step.
      if (distance(pos, path[0]) < self.width || distance(pos, path[1]) < self.width) path.erase(path.begin());
      // Into a bend slowly, or it would pass the next cell again and again.
      if (std::abs(turn_between(self.object.yaw(), dir_yaw(way))) > 0.5) factor /= 3;
    }
    flight.fly(way, goal, factor);
    return false;
  };
}

ObjectRef find_target(const Creature& self, const Kinds& kinds) {
  Server& server = *self.server;
  if (const auto players = velmora::get_nearby_players(self); !players.empty()) {
    // One player is drawn, and if that one is spared, the search goes on among the objects without
    // trying another player.
    const Player& player = *server.random.pick(players);
    const bool spared = self.owned_by(player) || server.hooks.is_creative(player.name()) ||
                        wyrmhold(server).attack_blacklist.contains(player.name());
    if (!spared) return player.ref();
  }
  static thread_local std::vector<ObjectRef> found;
  // The buffer outlives the call to save allocations, so what the last search found must go first.
  found.clear();
  const Vec3 pos = self.object.pos();
  const double range = std::max(8.0, self.tracking_range);
  const Vec3 corner{range, range, range};
  server.objects.visit(pos - corner, pos + corner, [&](Object& object) {
    // The visit covers a box whose corners are 13.9 away at a range of 8; the distance cuts it
    // down to a sphere.
    if (object.entity && object.ref() != self.object && kinds.contains(object.def().name) &&
        distance(object.pos, pos) <= range && velmora::is_alive(object.ref()))
      found.push_back(object.ref());
  });
  if (found.empty()) return {};
  const auto pick = found.begin() + server.random(0, int64_t(found.size()) - 1);
  std::nth_element(found.begin(), pick, found.end());  // by id: the same one after a restart
  return *pick;
}

bool shared_owner(const ObjectRef& a, const ObjectRef& b) {
  const std::string owner = owner_of(a);
  // Two objects without an owner don't share one, though their strings are equal.
  return !owner.empty() && owner == owner_of(b);
}

bool is_target_flying(const ObjectRef& target) {
  if (!target) return false;
  const World& world = target.player() ? target.player()->server().world : target.entity()->server->world;
  const Pos cell = round_pos(target.pos());
  if (world.in_group(cell, "igniter") || world.traits(cell).liquid || world.traits(down(cell)).liquid) return false;
  // A target in cell y = 9 flies if the cells from 8 down to 1 are all open; ground at 1 means it
  // doesn't.
  for (int i = 1; i <= 8; ++i)
    if (velmora::is_walkable(world, down(cell, i))) return false;
  return true;
}

void register_targets(Server& server) {
  // Waits until the packages are loaded, so that entities registered after this call are in the
  // list too.
  server.on_packages_loaded([&server] {
    Wyrmhold& own = wyrmhold(server);
    for (const EntityDef& def : server.content.entities()) {
      if (!is_prey(def)) continue;
      if (def.name != "wyrmhold:fire_dragon") own.fire_dragon_targets.insert(def.name);
      if (def.name != "wyrmhold:ice_dragon") own.ice_dragon_targets.insert(def.name);
      // A maximum health of 20 is still in, 21 is not. Prey that isn't a velmora mob gives null
      // here and stays out of the wyverns' set.
      if (const auto* const mob = def.is<velmora::Mob>(); mob && mob->max_health < 21)
        own.wyvern_targets.insert(def.name);
    }
  });
}

}  // namespace wyrmhold
