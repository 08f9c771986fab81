/*
 * Turns what a creature wants into velocity, yaw and step height, and gathers what it sees of the
 * land. look_around notes the nodes in, under and before the body, and set_velocity, do_jump and
 * go_round rely on these notes, so it has to run first. turn_to may just set a goal that
 * go_on_turning reaches over several steps, bending the velocity along. Helpers test a way for
 * walls, cliffs, fences and trees before it is taken. Those that fly or swim are kept in their
 * medium by rise and attempt_flight_correction.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "critterkit/critterkit.h"
#include "engine/objects/physics.h"

namespace critterkit {

using namespace engine;

namespace {

constexpr double kHighStep = 1.1;
constexpr double kTurn = 2 * std::numbers::pi;

double wrapped(double yaw) {
  yaw = std::isfinite(yaw) ? std::fmod(yaw, kTurn) : 0;
  return yaw < 0 ? yaw + kTurn : yaw;
}

/// Just ahead of its body, `height` above its feet.
Vec3 point_ahead(const Mob& self, double height) {
  const Box& box = self.properties.collisionbox;
  return self.object.pos() + self.heading() * (box.x2 + 0.5) + Vec3{0, box.y1 + height, 0};
}

/// How players who stand too near push it.
Vec3 push_of_players(const Mob& self) {
  const Box& box = self.properties.collisionbox;
  // A cow 0.8 wide feels players within 1.3. One that stands 0.5 beside it at the same height
  // pushes with 0.5 * 2 * (1.3 - 0.5) = 0.8.
  const double width = box.x2 - box.x1 + 0.5;
  const Vec3 pos = self.object.pos();
  Vec3 push;
  for (const Player* const player : self.server->get_connected_players()) {
    Vec3 away = pos - player->pos();
    if (length(away) > width) continue;
    away.y = 0;
    push += away * (2 * std::max(0.0, width - length(away)));
  }
  return push;
}

/// With high steps it would walk up on trees and, though nobody leads it, out of pens: near those it takes none.
bool may_step(const Mob& self, bool onto_trees) {
  const Box body = self.properties.collisionbox.at(self.object.pos());
  const double around = self.run_velocity * (self.kit->node_timer_interval + 0.1);  // until it looks again
  const Pos low = round_pos(body.min() + Vec3{-around, 0.5, -around});
  // The highest node whose top a step can reach: feet at 0.5 and a step of 2 come up to 2.5, the
  // top of node 2.
  const Pos high = round_pos({body.x2 + around, body.y1 + self.stepheight - 1, body.z2 + around});
  for (int z = low.z; z <= high.z; ++z)
    for (int y = low.y; y <= high.y; ++y)
      for (int x = low.x; x <= high.x; ++x)
        if (const ContentId id = self.server->world.cell({x, y, z}).id;
            id != kAir && ((!self.following && self.kit->fences.has(id)) || (!onto_trees && self.kit->trees.has(id))) &&
            self.server->content.traits(id).walkable)
          return false;
  return true;
}

/// Whether nothing but trees carries it.
bool is_up_a_tree(const Mob& self) {
  const Box body = self.properties.collisionbox.at(self.object.pos());
  const Pos low = round_pos({body.x1 + 0.01, body.y1 - 0.25, body.z1 + 0.01});
  const Pos high = round_pos({body.x2 - 0.01, body.y1 - 0.25, body.z2 - 0.01});
  bool is_tree = false;
  for (int z = low.z; z <= high.z; ++z)
    for (int x = low.x; x <= high.x; ++x) {
      const ContentId id = self.server->world.cell({x, low.y, z}).id;
      if (self.kit->trees.has(id))
        is_tree = true;
      else if (self.server->content.traits(id).walkable)
        return false;
    }
  return is_tree;
}

/// Whether it goes down too far beyond an edge, or into harm.
bool is_cliff(const Mob& self, Vec3 edge) {
  const double fear = self.fear_height.value_or(2);
  if (self.fly || self.driver || fear <= 0) return false;
  Pos cell = round_pos(edge);
  ContentId ground = kAir;
  const auto look_down = [&](double depth) {
    // Any node other than air ends the search, walkable or not, so water is a landing unless it is
    // dangerous.
    for (const int lowest = round_up(edge.y - std::min(depth, 100.0)); ground == kAir && cell.y >= lowest; --cell.y)
      ground = self.server->world.cell(cell).id;
  };
  look_down(fear);
  // The cell keeps its place between both calls, so the second look goes on below the first, while
  // its depth still counts from the edge. With 10 health that is 5 + 1 = 6 nodes.
  if (ground == kAir && is_up_a_tree(self)) look_down(5 + self.health / 10);  // it comes down for a scratch
  return ground == kAir || self.is_node_dangerous(ground);
}

/// How far it could go that way, up to a wall or a cliff.
double way_free(const Mob& self, double yaw, double wanted) {
  const ObjectProperties& is = self.properties;
  const Vec3 way = yaw_dir(yaw + self.rotate * std::numbers::pi / 180), from = self.object.pos();
  // A trial move of one second on a copy of the body, so it covers about as many nodes as wanted
  // says. It ignores other objects and leaves this one where it is.
  Body body{.pos = from,
            .velocity = way * wanted,
            .box = is.collisionbox,
            .stepheight = is.stepheight,
            .collide_with_objects = false};
  MoveResult moved;
  move_body(self.server->world, nullptr, body, 1, moved);
  const double free = dot(body.pos - from, way);
  for (double far = 0; far < free; ++far)
    if (is_cliff(self, from + way * (far + is.collisionbox.x2 + 0.5) + Vec3{0, is.collisionbox.y1, 0})) return far;
  return free;
}

}  // namespace

// ---- Speed and direction

Vec3 Mob::heading() const { return yaw_dir(object.yaw() + rotate * std::numbers::pi / 180); }

double Mob::horizontal_speed() const {
  const Vec3 v = object.velocity();
  return std::hypot(v.x, v.z);
}

void Mob::set_velocity(double speed) {
  const double fall = object.velocity().y;
  wanted_speed_ = order == "stand" ? 0 : speed;
  if (order == "stand") return object.set_velocity({0, fall, 0});
  const int viscosity = std::min<int>(server->content.traits(standing_in).viscosity, 7);
  // Viscosity 1 halves the speed and the cap of 7 leaves an eighth; the creature's own medium
  // doesn't slow it, nor is going backwards slowed.
  if (speed > 0 && viscosity > 0 && !kind->fly_in.nodes.has(standing_in)) speed /= viscosity + 1;
  Vec3 v = heading() * speed;
  if (pushable) v += push_of_players(*this);
  object.set_velocity({v.x, fall, v.z});
}

void Mob::rise(double speed) {
  Vec3 v = object.velocity();
  if (speed != 0) {
    constexpr double kStep = 0.1;  // seconds until it looks again
    const Box& box = properties.collisionbox;
    const Vec3 edge = object.pos() + Vec3{0, (speed > 0 ? box.y2 : box.y1) + speed * kStep, 0};
    // Vertical speed ends where the edge of its box would leave the medium within the next 0.1
    // seconds, so a fish stays under the surface.
    if (!kind->fly_in.nodes.has(server->world.cell(round_pos(edge)).id)) speed = 0;
  }
  if (v.y == speed) return;
  v.y = speed;
  object.set_velocity(v);
}

void Mob::level_with(Vec3 goal) {
  // For a goal at 0.5 the first floor gives 1, so it rises from 0.9, holds at 1.2 and sinks from
  // 2.1.
  const double way = std::floor(goal.y + 1) - std::floor(object.pos().y);
  rise(way > 0 ? walk_velocity : way < 0 ? -walk_velocity : 0);
}

// With no steps the yaw is set at once; otherwise on_step brings it there through go_on_turning.
// The return value is the goal, not the present yaw.
double Mob::turn_to(double yaw, int steps) {
  yaw = wrapped(yaw);
  turn_steps_ = kit->smooth_rotate ? steps : 0;
  target_yaw_ = yaw;
  if (turn_steps_ <= 0) object.set_yaw(yaw);
  return yaw;
}

double Mob::turn_to(Vec3 target, double aside) {
  const Vec3 way = target - object.pos();
  const double yaw = way.x == 0 && way.z == 0 ? std::numbers::pi / 2 : dir_yaw(way);
  return turn_to(yaw + aside - rotate * std::numbers::pi / 180, int(aside));
}

/// It goes where it looks while it turns, unless somebody has thrown it.
void Mob::go_on_turning() {
  const double from = object.yaw();
  // The remainder picks the shorter way round, and sharing it among the steps left ends at the
  // goal: from 6.0 to 0.2 in two steps it adds about 0.24 twice. turn_steps_ must be above zero
  // here, which on_step checks.
  const double turn = std::remainder(target_yaw_ - from, kTurn) / turn_steps_--;
  object.set_yaw(wrapped(from + turn));
  const Vec3 v = object.velocity();
  if (pause_timer > 0 || (v.x == 0 && v.z == 0)) return;
  const double c = std::cos(turn), s = std::sin(turn);
  object.set_velocity({v.x * c - v.z * s, v.y, v.x * s + v.z * c});
}

void Mob::make_room(const Box& before) { engine::make_room(server->world, object, before); }

// ---- Animation and particles

const Animation* Animations::find(std::string_view name) const {
  const auto found = std::ranges::find(sets, name, &Animation::name);
  return found == sets.end() ? nullptr : &*found;
}

void Mob::set_animation(std::string_view name, bool force) {
  if (animation.sets.empty() || name.empty()) return;
  const bool is_deed = name == "punch" || name == "shoot";
  // A running walk2 contains walk, so asking for walk again doesn't pick another variant.
  if (!force && !is_deed && current_animation_.find(name) != current_animation_.npos) return;
  const auto variant = [&](char digit) -> const Animation* {
    for (const Animation& set : animation.sets)
      if (set.name.size() == name.size() + 1 && set.name.back() == digit && set.name.starts_with(name)) return &set;
    return nullptr;
  };
  char last = '4';
  while (last > '0' && !variant(last)) --last;
  // 0 stands for the plain name. With variants up to 3, one of four is drawn; a gap among them
  // finds nothing and leaves the running animation.
  const char pick = last > '0' ? char(server->random('0', last)) : '0';
  const Animation* const chosen = pick == '0' ? animation.find(name) : variant(pick);
  if (!chosen || (chosen->name == current_animation_ && !force)) return;
  current_animation_ = chosen->name;
  object.set_animation({.from = chosen->start,
                        .to = chosen->end,
                        .speed = chosen->speed > 0 ? chosen->speed : animation.speed_normal,
                        .loop = chosen->loop});
}

void effect(Server& server, Vec3 pos, const Burst& burst) {
  const double r = burst.radius, lowest = !burst.fall ? -r : *burst.fall ? 0 : r;
  ParticleDef def{.amount = burst.amount, .time = 0.25, .texture = std::string(burst.texture)};
  def.pos = {pos, pos};
  def.velocity = {{-r, lowest, -r}, {r, r, r}};
  def.acceleration = {{0, burst.gravity, 0}, {0, burst.gravity, 0}};
  def.min_life = 0.1;
  def.max_life = 1;
  def.min_size = burst.min_size;
  def.max_size = burst.max_size;
  def.glow = burst.glow;
  server.particle_spawner(def);
}

// ---- Senses

ContentId Mob::node_within() const {
  const Box& box = properties.collisionbox;
  // Low bodies are probed at half their height, so the point lies within them: 0.2 up for a box
  // 0.4 high instead of 0.25.
  const double height = box.y1 + std::min(0.25, (box.y2 - box.y1) / 2);
  const ContentId id = server->world.cell(round_pos(object.pos() + Vec3{0, height, 0})).id;
  return server->content.traits(id).defined ? id : kAir;
}

void Mob::look_around() {
  // Where nothing moves it looks again each second only.
  const Vec3 pos = object.pos();
  const double yaw = object.yaw();
  // Three unchanged looks in a row are skipped and the fourth is taken, so a change of the land
  // round a still creature is noticed late.
  if (pos == looked_from_ && yaw == looked_to_ && ++same_looks_ < 4) return;
  looked_from_ = pos;
  looked_to_ = yaw;
  same_looks_ = 0;

  const World& world = server->world;
  const auto defined = [&](Vec3 at, ContentId otherwise) {
    const ContentId id = world.cell(round_pos(at)).id;
    return world.content.traits(id).defined ? id : otherwise;
  };
  standing_in = node_within();
  standing_on = defined(pos + Vec3{0, properties.collisionbox.y1 - 0.25, 0}, kAir);
  const Vec3 ahead = point_ahead(*this, 0.25);
  looking_at = defined(ahead, kit->fallback_node);
  looking_above = defined(ahead + Vec3{0, 1, 0}, kit->fallback_node);
  facing_fence = kit->fences.has(looking_at);
  if (stepheight >= 1 && !fly && (horizontal_speed() > 0 || following)) {
    const auto swims = [&] { return kit->liquid.has(standing_in) || kit->liquid.has(standing_on); };
    const bool onto_trees = stepheight <= kHighStep || hemmed_in_ || swims();  // it may have to land between them
    // Steps are taken away altogether near what may_step objects to, and given back at a later
    // look once none of it is near.
    properties.stepheight = driver || may_step(*this, onto_trees) ? stepheight : 0;
  }
}

bool Mob::line_of_sight(Vec3 from, Vec3 to) const {
  const World& world = server->world;
  const Vec3 way = to - from;
  for (double share = 0; share < 1;) {
    const Sight sight = world.line_of_sight(from + way * share, to);
    if (sight.clear) return true;
    const NodeTraits& node = world.traits(sight.pos);
    if (node.walkable && node.pointable) {
      // A full cube blocks for certain. For other shapes a ray along the whole way tells whether
      // something walkable is really hit.
      if (node.full_cube) return false;
      return std::ranges::none_of(server->cast_ray(from, to, false),
                                  [&](const RayHit& hit) { return world.traits(hit.pointed.under).walkable; });
    }
    // On from behind what can be seen through.
    double out = 1;
    // Finds the share of the way at which the line leaves this node: from 0 to 4 through node 2 it
    // is 2.5 / 4 = 0.625.
    for (int axis = 0; axis < 3; ++axis)
      if (way[axis] != 0)
        out = std::min(out, (sight.pos[axis] + std::copysign(0.5, way[axis]) - from[axis]) / way[axis]);
    // The little extra puts the next start beyond the face, without which the loop might meet the
    // same node for ever.
    share = std::max(share, out) + 1e-6;
  }
  return true;
}

bool Mob::is_at_cliff() const { return is_cliff(*this, point_ahead(*this, 0)); }

bool Mob::go_round(const MoveResult& moved) {
  const Vec3 pos = object.pos(), gone = pos - std::exchange(was_at_, pos);
  if (detour_timer_ > 0) return true;
  if (wanted_speed_ <= 0 || is_out_of_element()) return false;
  constexpr double kHeld = 0.2;  // of the way that it would have gone
  if (std::hypot(gone.x, gone.z) > kHeld * wanted_speed_ * kit->main_timer_interval) return hemmed_in_ = false;
  const auto sideways = [](const Collision& one) { return one.axis != 1; };
  if (horizontal_speed() > wanted_speed_ / 2 && std::ranges::none_of(moved.collisions, sideways)) return false;
  if (state == State::attack && pathfinding == 2 && kit->griefing) return false;  // it digs
  const bool is_step = server->content.traits(looking_at).walkable && !server->content.traits(looking_above).walkable;
  if (is_step && following && !fly && !facing_fence) return false;  // it jumps, and comes up sooner or later

  constexpr double kAside = 2, kLeast = 0.3;
  const double yaw = object.yaw(), side = server->random.chance(2) ? 1 : -1;
  double farthest = kLeast, chosen = yaw;
  // Smaller turns come first and a later one has to offer over 0.1 more, so it doesn't stray for a
  // trifling gain. More than 0.4 nodes must be free for a turn to be taken.
  for (const double turn : {0.8, -0.8, 1.6, -1.6, 2.4, -2.4, 3.1})
    if (const double free = way_free(*this, yaw + side * turn, kAside); free > farthest + 0.1) {
      farthest = free;
      chosen = yaw + side * turn;
    }
  // No direction was free enough. look_around then allows steps up near trees, which may be the
  // way out.
  hemmed_in_ = chosen == yaw;
  if (hemmed_in_) return false;
  turn_to(chosen);
  set_velocity(wanted_speed_);
  // Two free nodes at speed 3 take 0.67 seconds; a wanted speed of zero has been ruled out above.
  detour_timer_ = farthest / wanted_speed_;
  return true;
}

bool Mob::is_inside(const NameList& nodes) const {
  const Box body = properties.collisionbox.at(object.pos());
  return !server->world.nodes_in_area(body.min(), body.max(), nodes).positions.empty();
}

// ---- Those that fly and swim

bool Mob::flight_check() const {
  if (kind->fly_in.nodes.has(standing_in)) return true;
  const DrawType looks = server->content.node(standing_in).drawtype;
  return looks != DrawType::airlike && looks != DrawType::liquid && looks != DrawType::flowingliquid;
}

bool Mob::attempt_flight_correction(bool always) {
  if (!always && flight_check()) return true;
  const World& world = server->world;
  const Vec3 pos = object.pos();
  const auto flies_in = [&](Pos cell) { return kind->fly_in.nodes.has(world.cell(cell).id); };
  std::array<Pos, 27> near;
  size_t count = 0;
  const Pos middle = round_pos(pos);
  // Counts through the 27 cells about it, x fastest: 13 is its own cell and 14 the one at x + 1.
  for (int i = 0; i < 27; ++i)
    if (const Pos cell = middle + Pos{i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1}; flies_in(cell)) near[count++] = cell;
  if (count == 0) return false;
  const Pos goal = near[size_t(server->random(0, int64_t(count) - 1))];
  Vec3 way = goal - pos;
  // Doesn't head upwards to the topmost layer of its medium, so a fish isn't sent out through the
  // surface.
  if (way.y > 0 && !flies_in(up(goal))) way.y = 0;
  object.set_velocity(normalize(way));
  return true;
}

// ---- Ways to go

bool Mob::do_stay_near() {
  if (state != State::stand && state != State::walk) return false;
  if (stay_near.nodes.empty() || !server->random.chance(stay_near.chance)) return false;
  const Vec3 pos = object.pos(), around{view_range, 1, view_range};
  const auto found = server->world.nodes_in_area(pos - around, pos + around, stay_near.nodes).positions;
  if (found.empty()) return false;
  turn_to(Vec3(server->random.pick(found)));
  set_animation("walk");
  set_velocity(walk_velocity);
  return true;
}

bool Mob::do_jump() {
  const Content& content = server->content;
  if (state == State::stand || order == "stand" || child) return false;
  const Vec3 v = object.velocity();
  const bool met_wall = content.traits(looking_at).walkable;
  bool blocked = fly ? met_wall : content.traits(looking_above).walkable;
  if (!fly) {
    if (v.y != 0 || !content.traits(standing_on).walkable) return false;
    if (can_leap) blocked = facing_fence = false;
    const bool is_step = met_wall && content.node(looking_at).drawtype == DrawType::normal;
    if (jump_height > 0 && (walk_chance == 0 || is_step) && !blocked && !facing_fence &&
        content.node(standing_on).groups["disable_jump"] != 1) {
      object.set_velocity({v.x, jump_height, v.z});
      set_animation("jump");
      // The push forward comes 0.3 seconds after the jump, when it has gained height. The ref is
      // captured instead of this, as the mob may be gone by then.
      server->after(0.3, [ref = object, v]() mutable { ref.set_acceleration({2 * v.x, 0, 2 * v.z}); });
      if (v.x != 0 || v.z != 0) mob_sound(sounds.jump);
      jump_count_ = 0;
      return true;
    }
  }
  // The third time it is blocked it turns by 1.35, 2.35 or 3.35 radians; one that follows keeps
  // its direction.
  if (following || !(facing_fence || blocked) || ++jump_count_ <= 2) return false;
  turn_to(object.yaw() + double(server->random(0, 2)) + 1.35, 12);
  jump_count_ = 0;
  return false;
}

}  // namespace critterkit
