/*
 * Chooses whom a creature fights, flees from or follows, and finds it a way there when something
 * stands between. Attack and flight share one search for the nearest target. The methods steer
 * each other through `state`: do_attack turns down a creature that already fights or flees unless
 * forced, and follow_flop leads no such creature after a player. smart_mobs keeps its memory in
 * `path` from step to step, and may dig or build where no path is found.
 */
#include <algorithm>
#include <cmath>
#include <functional>

#include "critterkit/critterkit.h"
#include "player_api/player_api.h"
#include "velmora/velmora.h"

namespace critterkit {

using namespace engine;

namespace {

/// What `go_to` sends a creature to: it strikes it when it gets there, and that is the end of both ways.
struct Marker final : Entity {
  Marker() {
    properties.hp_max = 1;
    properties.pointable = properties.is_visible = properties.static_save = false;
  }
  double counter = 0;
  void on_step(double dtime, const MoveResult&) override {
    if ((counter += dtime) > 20) object.remove();
  }
};

bool is_peaceful(const Critterkit& kit, const Player& player) {
  return kit.peaceful_player || player.privileges.contains("peaceful_player");
}

/// The nearest within its view that it wants and sees.
template <class Wants>
ObjectRef find_nearest(const Mob& self, bool players_only, Wants wants) {
  const Vec3 pos = self.object.pos(), eye = pos + Vec3{0, 1, 0};
  const double range = self.view_range;
  // One more than the range, so that somebody exactly at its edge still passes `far >= nearest`.
  double nearest = range + 1;
  const Object* found = nullptr;
  const auto see = [&](Object& other) {
    const double far = distance(other.pos, pos);
    // `wants` is asked just about those nearer than the best so far, so it must not count on
    // seeing everybody. Sight comes last, as it has to walk through the world.
    if (far > range || far >= nearest || other.removed || !wants(other, far)) return;
    if (!self.line_of_sight(eye, other.pos + Vec3{0, 1, 0})) return;
    nearest = far;
    found = &other;
  };
  // The box reaches further than the range at its corners: with 10 a corner is about 17.3 away.
  // The distance check in `see` drops those.
  const Vec3 around{range, range, range};
  if (players_only)
    for (const Player* const player : self.server->get_connected_players()) see(*player->ref().record());
  else
    self.server->objects.visit(pos - around, pos + around, std::ref(see));
  return found ? found->ref() : ObjectRef();
}

bool hunts_player(const Mob& self, const Player& player) {
  return self.kit->enable_damage && self.attack_players && player.hp() > 0 &&
         !(self.tamed && self.type != MobType::monster) && player.name() != self.owner &&
         !is_peaceful(*self.kit, player);
}

// Creatures of this kit are judged by their type and the attack settings; whatever else it meets
// goes on to the velmora check. One of type `none` is hunted whatever those settings say, unless
// it is dying or to be ignored.
bool hunts_creature(const Mob& self, const Object& other) {
  if (const auto* const mob = dynamic_cast<const Mob*>(other.entity.get())) {
    if (mob->state == State::die || mob->health <= 0 || self.kind->attack_ignore.has(other)) return false;
    switch (mob->type) {
      case MobType::none:
        return true;
      case MobType::animal:
        return self.attack_animals;
      case MobType::monster:
        return self.attack_monsters;
      case MobType::npc:
        return self.attack_npcs;
    }
  }
  if (!self.kit->attack_velmora) return false;
  const auto* const other_kind = dynamic_cast<const velmora::Mob*>(other.entity.get());
  if (!other_kind || !other_kind->is_alive()) return false;
  return self.type == MobType::monster || (!self.owner.empty() && other_kind->target.player_name() == self.owner);
}

// ---- Ways that it makes for itself

/// By the node's own rules, as everybody digs: what is full or locked stays.
bool dig(Server& server, Pos pos) {
  const ContentId id = server.world.cell(pos).id;
  const ItemDef& def = server.content.node(id);
  if (id == kIgnore || !server.content.traits(id).defined || def.drawtype == DrawType::airlike) return false;
  for (const char* const group : {"level", "unbreakable", "liquid"})
    if (def.groups.find(group)) return false;
  return !server.hooks.is_protected(pos, "") && server.dig_node(pos);
}

// Picks by height: a goal two or more above means building up, two or more below means digging
// down, and anything between means digging the two cells ahead.
void make_way(Mob& self, Pos from, Pos goal) {
  Server& server = *self.server;
  World& world = server.world;
  if (goal.y > from.y + 1) {
    const NodeTraits& here = server.content.traits(self.standing_in);
    if ((here.buildable_to || here.liquid) && !server.hooks.is_protected(from, ""))
      world.set_node(from, server.content.name(self.kit->fallback_node));
    // Makes room for the head too: a box that ends at 1.8 gives 3, so the cells 2 and 3 above
    // `from` are dug.
    const int top = int(std::ceil(self.properties.collisionbox.y2)) + 1;
    bool is_free = true;
    for (int y = 2; y <= top; ++y) {
      dig(server, up(from, y));
      // Looked at after digging, since `dig` may have refused. With one cell still solid the
      // creature stays where it is.
      is_free &= !world.traits(up(from, y)).walkable;
    }
    if (is_free) self.object.set_pos(up(from, 2));
  } else if (goal.y < from.y - 1) {
    dig(server, down(from));
  } else {
    const Pos ahead = round_pos(from + self.heading());
    dig(server, ahead);
    dig(server, up(ahead));
  }
}

/// Unless it is gone by then, a second later it goes on without its way.
void leave_way_soon(const Mob& self) {
  self.server->after(1, [ref = self.object] {
    if (Mob* const mob = ref.entity<Mob>()) mob->path.following = false;
  });
}

}  // namespace

void register_marker(Server& server) { server.content.register_entity("critterkit:_pos", Marker()); }

// ---- Whom it fights

void Mob::do_attack(const ObjectRef& target, bool force) {
  if (state == State::die || (!force && (state == State::attack || state == State::runaway))) return;
  attack = target;
  state = State::attack;
  player_api::attack_begins(object, target);
  sight_timer_ = 0;
  if (server->random(1, 100) < 90) mob_sound(sounds.war_cry);
}

void Mob::stop_attack() {
  attack = following = {};
  if (std::exchange(v_start_, false)) show_fuse(false);
  timer = blinktimer_ = 0;
  path.way.clear();
  set_velocity(0);
  state = State::stand;
  set_animation("stand", true);
}

bool Mob::day_docile() const { return docile_by_day && time_of_day > 0.2 && time_of_day < 0.8; }

void Mob::general_attack() {
  if (passive || state == State::runaway || state == State::attack || day_docile()) return;
  const bool is_choosy = !specific_attack.empty();
  const auto& awake = kit->awake;
  // Its own type must count more than one, as it is itself among them: for a lone monster 1 > 1 is
  // false. With nothing else to hunt, the search below goes through the players alone.
  const auto is_there = [&](MobType wanted) { return awake[size_t(wanted)] > (wanted == type); };
  const bool hunts = is_there(MobType::none) || (attack_animals && is_there(MobType::animal)) ||
                     (attack_monsters && is_there(MobType::monster)) || (attack_npcs && is_there(MobType::npc)) ||
                     kit->attack_velmora;
  const ObjectRef target = find_nearest(*this, !hunts, [&](const Object& other, double far) {
    // Distance 0 is the creature itself; whoever shares its exact spot is passed over too.
    if (far == 0 || (is_choosy && !kind->specific_attack.has(other))) return false;
    if (other.player) return hunts_player(*this, *other.player);
    return &other.def() != def && hunts_creature(*this, other);
  });
  // A higher attack_chance means fewer attacks: at 0 it attacks each time, at 95 in 5 of 100
  // cases, at 100 not at all.
  if (target && server->random(1, 100) > attack_chance) do_attack(target);
}

int Mob::dogswitch(double dtime) {
  if (dogshoot_switch != 1 && dogshoot_switch != 2) return 0;
  dogshoot_count += dtime;
  // Phase 2 uses its own limit if one is set, else that of phase 1. `3 - x` then turns 1 into 2
  // and 2 into 1.
  if (dogshoot_count > (dogshoot_switch == 1 ? dogshoot_count_max : dogshoot_count2_max.value_or(dogshoot_count_max))) {
    dogshoot_count = 0;
    dogshoot_switch = 3 - dogshoot_switch;
  }
  return dogshoot_switch;
}

void Mob::go_to(Vec3 pos) {
  if (const ObjectRef marker = server->objects.add_entity(pos, "critterkit:_pos")) do_attack(marker, true);
}

// ---- Whom it flees

void Mob::run_away(Vec3 from) {
  turn_to(from, 3);
  state = State::runaway;
  // do_runaway_from may call this again during a flight, and each call starts the three anew, so
  // it runs on while the threat is seen.
  runaway_timer = 3;
  following = {};
}

void Mob::do_runaway_from() {
  if (runaway_from.empty() || state == State::die) return;
  const Meant& feared = kind->runaway_from;
  if (feared.players || !feared.creatures.empty()) {
    // Creatures and players come before nodes: a threat seen here ends the method. With no feared
    // creature awake, the players alone are searched.
    const ObjectRef threat = find_nearest(*this, !feared.any_awake(server->objects), [&](const Object& other, double) {
      if (!feared.has(other)) return false;
      return other.player ? other.player->name() != owner : &other.def() != def;
    });
    if (threat) return run_away(threat.pos());
  }
  if (feared.nodes.empty()) return;
  const Pos pos = round_pos(object.pos());
  if (const auto node = server->world.nearest_node(pos, int(view_range), runaway_from, true)) run_away(*node);
}

// ---- Whom it follows

void Mob::follow_flop() {
  const bool is_busy = state == State::attack || state == State::runaway;
  const Vec3 pos = object.pos();
  // Takes the first player in the server's list who is near enough, not the nearest one.
  if (!following && !is_busy && (order == "follow" || !follow.empty()))
    for (const Player* const player : server->get_connected_players())
      if (distance(player->pos(), pos) < view_range) {
        following = player->ref();
        break;
      }
  if (type == MobType::npc && order == "follow" && state != State::attack && !owner.empty()) {
    if (following && following.player_name() != owner) following = {};
  } else if (Player* const player = following.player()) {
    if (horny || !follow_holding(*player)) following = {};
  }

  if (following && !is_busy) {
    const Vec3 goal = following.pos();
    const double far = distance(goal, pos);
    if (far <= view_range) {
      turn_to(goal);
      at_cliff = is_at_cliff();
      const bool goes = far >= reach && order != "stand" && walk_chance != 0 && !*at_cliff;
      if (fly) level_with(goal);
      state = goes ? State::walk : State::stand;
      set_velocity(goes ? walk_velocity : 0);
      return set_animation(goes ? "walk" : "stand");
    }
    following = {};
  }

  if (!fly) return;
  if (attempt_flight_correction()) {
    if (state == State::flop) state = State::stand;
    return;
  }
  state = State::flop;
  if (on_flop()) return;
  object.set_velocity({0, -5, 0});
  set_animation("stand");
}

// ---- Ways around what stands between

void Mob::smart_mobs(Vec3 pos, Vec3 goal, double dtime) {
  const World& world = server->world;
  // `lastpos` moves along only once half a node is covered, so slow steps add up: at 0.2 a step
  // the third one, 0.6 from the start, clears the timer.
  if (std::abs(path.lastpos.x - pos.x) + std::abs(path.lastpos.z - pos.z) < 0.5) {
    path.stuck_timer += dtime;
  } else {
    path.stuck_timer = 0;
    path.lastpos = pos;
  }
  bool searches = false;
  const bool in_sight = world.line_of_sight(pos + Vec3{0, 0.5, 0}, goal + Vec3{0, 1.5, 0}).clear;
  // The moment when sight is lost starts a search, not each step without it. When sight returns,
  // the old way holds for one more second.
  if (in_sight != path.los_switcher) {
    path.los_switcher = in_sight;
    searches = !in_sight;
    if (in_sight) leave_way_soon(*this);
  }
  if (path.stuck_timer > (path.following ? kit->stuck_path_timeout : kit->stuck_timeout)) {
    searches = true;
    path.stuck_timer = 0;
    if (in_sight) leave_way_soon(*this);
  }
  if (const bool is_level = std::abs(pos.y - goal.y) <= stepheight; is_level != path.height_switcher) {
    path.height_switcher = is_level;
    searches = !is_level;
  }
  if (!searches) return;

  Pos from = round_pos(pos);
  const Vec3 middle{double(from.x), pos.y, double(from.z)};
  // The path has to start on the ground, even in mid-jump: a ray goes 4 down, and the cell above
  // the node it hits is taken. If it hits nothing, the rounded position stays.
  if (const Sight ground = world.line_of_sight(middle, middle - Vec3{0, 4, 0}); !ground.clear)
    from.y = ground.pos.y + 1;
  const Pos to = round_pos(goal);
  const double drop = fear_height.value_or(0) > 0 ? *fear_height : kit->max_drop;
  const auto found =
      world.find_path(from, to, int(kit->searchdistance), stepheight > 0.5 ? 1 : 0, int(std::min(drop, 100.0)));
  path.way.clear();
  if (found) path.way.assign(found->begin(), found->end());
  // do_attack turns down a creature already in the attack state, so the state is cleared before
  // the same target is attacked again.
  state = State::undecided;
  if (attack) do_attack(attack);
  path.following = found.has_value();
  if (!found) {
    if (pathfinding == 2 && kit->griefing) make_way(*this, from, to);
    // Without a path the limit is stuck_timeout, so a creature that stays stuck tries again after
    // about 2 seconds instead of the full time.
    path.stuck_timer = kit->stuck_timeout - 2;
  } else if (from.y < to.y && !fly) {
    do_jump();
  } else {
    mob_sound(attack ? sounds.war_cry : sounds.random);
    set_velocity(walk_velocity);
  }
}

}  // namespace critterkit
