// How a villager moves: falling and swimming, steps, fences and doors.
#include <algorithm>
#include <cmath>

#include "doors/doors.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr double kSpeed = 1.5;

/// How high a node stands out of its cell's floor, as its highest box has it.
double height_of(const ItemDef& def) {
  double highest = def.node_box.fixed.empty() ? 1 : 0;
  for (const Box& box : def.node_box.fixed) highest = std::max(highest, box.y2 - box.y1);
  return highest;
}

}  // namespace

bool Villager::is_near(Vec3 pos, double distance) const {
  return engine::distance(object.pos() + Vec3{0, 0.5, 0}, pos) < distance;
}

Pos Villager::cell_towards(int sign) const {
  const Vec3 look = look_dir() * sign;
  const auto step = [](double v) { return std::abs(v) >= 0.5 ? (v > 0 ? 1 : -1) : 0; };
  return round_pos(object.pos()) + Pos{step(look.x), 0, step(look.z)};
}

Pos Villager::standing_at() const {
  const Vec3 pos = object.pos();
  const Pos cell = round_pos(pos);
  if (!server->world.traits(cell).walkable) return cell;
  if (hamletry_->nodes().fences.has(server->world.cell(cell).id)) {  // it fills only the middle of its cell
    const Vec3 away = pos - cell;
    return round_pos(pos + Vec3{std::copysign(0.25, away.x), 0, std::copysign(0.25, away.z)});
  }
  const auto other = [](double v, int rounded) { return v + 0.5 == std::floor(v + 0.5) ? rounded - 1 : rounded; };
  return {other(pos.x, cell.x), other(pos.y, cell.y), other(pos.z, cell.z)};
}

void Villager::set_animation(Frames frames) {
  if (frames.first == frames_.first && frames.last == frames_.last && frames_.last > 0) return;
  frames_ = frames;
  object.set_animation({.from = frames.first, .to = frames.last, .speed = 15});
  const Vec3 look = look_dir();
  const double x = 0.5 + 0.5 * std::abs(look.x), z = 0.5 + 0.5 * std::abs(look.z);
  const bool lies = frames.first == LAY.first;
  properties.collisionbox = lies ? Box{-x, 0, -z, x, 0.5, z} : Box{-0.25, 0, -0.25, 0.25, 1.75, 0.25};
}

void Villager::set_yaw_by_direction(Vec3 direction) { object.set_yaw(dir_yaw(direction)); }

/// Who works for himself turns back where the land around players ends: beyond it he would fall asleep, and others come
/// in his place without end.
void Villager::walk(Vec3 velocity) {
  way_ = {velocity.x, 0, velocity.z};
  if (is_leaving()) way_ = way_ * -1;
  object.set_velocity({way_.x, object.velocity().y, way_.z});
}

bool Villager::is_leaving() const {
  return owner_name == kSelfEmployed && !server->world.is_active(round_pos(object.pos() + normalize(way_)));
}

/// Running into something takes his speed; he goes on all the same, or no jump would carry him up a step.
void Villager::keep_going() {
  if (way_ == Vec3()) return;
  if (is_leaving()) return walk(way_);
  const Vec3 now = object.velocity();
  if (now.x != way_.x || now.z != way_.z) object.set_velocity({way_.x, now.y, way_.z});
}

void Villager::change_direction(Vec3 towards) {
  Vec3 direction = towards - object.pos();
  direction.y = 0;
  direction = normalize(direction);
  walk(direction * kSpeed);
  set_yaw_by_direction(direction);
}

void Villager::change_direction_randomly() {
  constexpr double kWays[] = {-5, -3, -1, 1, 3, 5};
  const double x = kWays[server->random(0, 5)], z = kWays[server->random(0, 5)];
  const Vec3 direction = normalize({x, 0, z});
  walk(direction * kSpeed);
  set_yaw_by_direction(direction);
  set_animation(WALK);
}

/// Who isn't in water or on a ladder falls.
void Villager::handle_liquids() {
  const NodeTraits& here = server->world.traits(round_pos(object.pos()));
  const double fall = here.liquid ? weight / (100 * std::max<int>(here.viscosity, 1)) : here.climbable ? 0.1 : weight;
  if (object.acceleration().y != -fall) object.set_acceleration({0, -fall, 0});
}

bool Villager::jump() {
  const Cell below = server->world.cell(round_pos(object.pos() - Vec3{0, 1, 0}));
  if (below.id == kAir) return false;
  const NodeTraits& ground = server->content.traits(below.id);
  double strength = std::sqrt(weight) * 1.5;
  if (ground.liquid) strength /= 100 * std::max<int>(ground.viscosity, 1);
  const Vec3 now = object.velocity();
  object.set_velocity({now.x, strength, now.z});
  return true;
}

/// A jump or a tree may carry him over a fence: he turns back to where he came from.
bool Villager::get_off_fence() {
  const bool on_fence = Ground(*hamletry_).is_above_fence(standing_at());
  if (!on_fence && object.velocity().y == 0) before_fence_ = object.pos();
  if (!on_fence || !before_fence_) return false;
  change_direction(*before_fence_);
  return true;
}

void Villager::handle_obstacles(bool ignore_fence, bool ignore_doors) {
  World& world = server->world;
  const Ground ground(*hamletry_);
  const auto& [free, fences, doors, leaves] = hamletry_->nodes();
  const Vec3 pos = object.pos(), look = look_dir();
  const Pos cell = standing_at();
  if (!(ignore_fence && over_fences_) && get_off_fence()) return;
  const double level = std::floor(pos.y) + 0.5;
  const bool swims = world.traits(cell).liquid;  // water carries him up any bank
  for (const Vec3 ahead : {Vec3{look.x, 0, 0}, Vec3{}, Vec3{0, 0, look.z}, look}) {
    const Pos probe = round_pos(Vec3{double(cell.x), level, double(cell.z)} + ahead);
    const ContentId node = world.cell(probe).id;
    // From a stone beside it he would walk over it.
    const bool is_fence = fences.has(node) || ground.is_above_fence(probe);
    if (!ignore_fence && is_fence) {
      change_direction_randomly();
    } else if (!ignore_doors && doors.has(node)) {
      open_door(probe);
    } else if ((over_fences_ || !is_fence) && !free.has(node) && (swims || free.has(world.cell(up(probe)).id)) &&
               object.velocity().y == 0) {
      if (height_of(world.content.node(node)) + level > pos.y + 0.5) jump();
    }
  }
  if (ignore_doors) return;
  if (const Pos behind = get_back(); doors.has(world.cell(behind).id)) shut_door(behind);
}

/// A door or gate that stands across his way.
void Villager::open_door(Pos pos) {
  const Vec3 look = look_dir();
  const Pos across = facedir_dir(server->world.get_node(pos).param2);
  if ((across.x != 0) != (std::abs(look.x) > std::abs(look.z))) return;
  const auto door = server->packages.get<doors::Doors>().get(pos);
  if (door ? !door->toggle() : !doors::set_gate(*server, pos, true)) return;
  opened_door_ = pos;
  in_doorway_ = false;
}

void Villager::shut_door(Pos pos) {
  if (const auto door = server->packages.get<doors::Doors>().get(pos))
    door->close();
  else
    doors::set_gate(*server, pos, false);
}

/// Whichever way he went after he had opened it.
void Villager::shut_door_behind() {
  Vec3 away = object.pos() - *opened_door_;
  away.y = 0;
  const double distance = length(away);
  if (distance < 0.6) in_doorway_ = true;
  if (distance < (in_doorway_ ? 0.8 : 2.2)) return;
  shut_door(*opened_door_);
  opened_door_.reset();
}

}  // namespace hamletry
