/*
 * Moves arrows, tells them what they hit, and sets off explosions. An arrow's step ages it, draws
 * its tail, steers it and then hands the first collision to one of the `hit_` methods before
 * removing it. Explosions go to the tnt package where nodes may break; otherwise `safe_boom` only
 * hurts what is near.
 */
#include <algorithm>
#include <cmath>

#include "critterkit/critterkit.h"
#include "tnt/tnt.h"

namespace critterkit {

using namespace engine;

namespace {

Punch blow(const ObjectRef& from, double damage, std::string_view group) {
  Punch punch{.puncher = from, .time_from_last_punch = 1};
  punch.tool_capabilities = {.full_punch_interval = 1, .damage_groups = {{std::string(group), damage}}};
  return punch;
}

}  // namespace

Arrow::Arrow() {
  properties.physical = true;
  properties.hits_all = true;
  properties.is_obstacle = false;
  properties.static_save = false;
  properties.collisionbox = {-0.1, -0.1, -0.1, 0.1, 0.1, 0.1};
}

// Copied at activation because a derived kind sets `rotate` after `Arrow()` has run.
void Arrow::on_activate(const std::string&, double) { properties.face_movement = rotate; }

void Arrow::strike(const ObjectRef& victim, double damage, std::string_view group) {
  Punch punch = blow(object, damage, group);
  punch.shot = true;
  ObjectRef(victim).punch(punch);
}

void Arrow::on_step(double dtime, const MoveResult& moved) {
  const Vec3 pos = object.pos();
  timer += dtime;
  if (timer > lifetime) return object.remove();
  if (!tail_texture.empty()) {
    ParticleDef tail{.texture = std::string(tail_texture), .pos = {pos, pos}};
    tail.min_life = tail.max_life = expire;
    tail.min_size = tail.max_size = tail_size;
    tail.glow = properties.glow;
    server->particle(tail);
  }
  // Steers only while the target is in sight. Behind a wall the arrow keeps its last course.
  if (homing_target && server->world.line_of_sight(pos, homing_target.pos()).clear)
    object.set_velocity(normalize(homing_target.pos() - pos) * velocity);
  if (moved.collisions.empty()) return;
  // Only the first collision counts, even if the step brought several.
  const Collision met = moved.collisions.front();
  // Stored before the `hit_` methods run, so that they can read it.
  moveresult = moved;
  if (met.node) {
    hit_node(pos, met.node_pos);
    // With `drop` 4 one arrow in four leaves an item; 0 leaves none. Without a `drop_item` it is
    // the arrow's own.
    if (drop > 0 && server->random.chance(drop))
      server->objects.add_item(pos, std::string(drop_item.empty() ? object.entity_name() : drop_item));
  } else if (Player* const player = met.object.player()) {
    hit_player(*player);
  } else if (met.object.entity<Mob>()) {
    hit_mob(met.object);
  } else if (met.object) {
    hit_object(met.object);
  }
  // Comes last because `strike`, called from a `hit_` method, names this object as the puncher.
  object.remove();
}

void safe_boom(Server& server, Vec3 pos, double radius, const Sounds& sounds) {
  // No distance given means 32 nodes here.
  SoundParams params{.pos = pos, .gain = 1, .max_hear_distance = sounds.distance > 0 ? sounds.distance : 32};
  server.play_sound(sounds.explode.name.empty() ? "tnt_explode" : std::string(sounds.explode.name), params, true);
  for (ObjectRef object : server.objects.objects_near(pos, 2 * radius)) {
    // Counting at least 1 keeps the division sound at the centre. With radius 3 an object there
    // takes 24, and one 4 nodes away takes 6.
    const double away = std::max(1.0, distance(object.pos(), pos));
    object.punch(blow(object, std::floor(4 / away * 2 * radius), "fleshy"));
  }
  effect(server, pos, {.amount = 32, .min_size = 3 * radius, .max_size = 5 * radius, .radius = radius, .gravity = 1});
}

void boom(Server& server, Vec3 pos, double radius, double damage_radius, const Sounds& sounds) {
  const auto* const tnt = server.packages.find<tnt::Tnt>();
  // Asked with an empty name, so protection holds as it would against nobody in particular. In the
  // fallback `damage_radius` plays no part: the reach is twice `radius`.
  if (!tnt || !server.packages.get<Critterkit>().griefing || server.hooks.is_protected(round_pos(pos), ""))
    return safe_boom(server, pos, radius, sounds);
  tnt::ExplosionDef explosion{.radius = radius, .damage_radius = damage_radius, .explode_center = true};
  if (!sounds.explode.name.empty()) explosion.sound = sounds.explode.name;
  tnt->boom(pos, explosion);
}

}  // namespace critterkit
