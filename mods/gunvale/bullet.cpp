/*
 * Flies shots from the muzzle to their end, and does to nodes, players and creatures what they do
 * on the way. launch() adds the entities and fills them from the gun's Launch; register_bullet()
 * has to have registered their kind before. In a step, on_step() hands what was met to fly_on(),
 * where meet() picks an Outcome and the bullet moves on through the time that is left, until
 * nothing more is met or it ends. The rounds share `from`, `passed_` and the collision box: where
 * the stretch began, what has been gone through, and how thin the bullet is meanwhile.
 */
#include "gunvale/bullet.h"

#include <algorithm>

#include "engine/objects/physics.h"
#include "tnt/tnt.h"

namespace gunvale {

using namespace engine;

namespace {

/// What a bullet meets at most in one step; more only happens in cracks between two walls that throw it back.
constexpr int kMostMet = 100;
/// So far into a thing, and it is no longer in the way.
constexpr double kInside = 1e-6;
/// Half an edge of a bullet that has just gone through something: it would get caught by what stands beside its way.
constexpr double kThin = 1e-4;

Box cube(double half) { return {-half, -half, -half, half, half, half}; }
Range3 within(Vec3 a, Vec3 b) { return {a, b}; }

void make_sparks(Server& server, Vec3 pos) {
  play(server, "gunvail_ricochet", pos, 0.75);
  server.particle({.amount = 9,
                   .texture = "gunvale_spark.png",
                   .pos = within(pos, pos),
                   .velocity = within({-6, -10, -6}, {6, 15, 6}),
                   .acceleration = within({-9, -15, -9}, {9, -3, 9}),
                   .max_size = 2,
                   .collision = true,
                   .glow = 25});
}

/// Pushes a player away from where the shot came in, and up.
void push(Player& victim, Vec3 from, double knockback) {
  // A hit further from the victim's own position in height lifts more: with knockback 2 and d =
  // {0.3, -1.6, 0} the player gets {1.2, 1.6, 0}.
  const Vec3 d = victim.pos() - from;
  victim.add_velocity({knockback * 2 * d.x, knockback * std::abs(d.y) / 2, knockback * 2 * d.z});
}

}  // namespace

Bullet::Bullet() {
  properties.hp_max = 420;
  properties.physical = true;
  properties.hits_all = true;
  properties.is_obstacle = false;
  properties.collisionbox = cube(missile.size);
  properties.visual = "wielditem";
  properties.visual_size = {0.75, 0.75, 0.75};
  properties.textures = {"gunvale:shot_bullet_visual"};
  properties.static_save = false;
  properties.glow = 100;
}

void Bullet::on_step(double dtime, const MoveResult& moved) {
  // launch() sets the owner right after adding the entity; one that came into being in another way
  // has none, and goes in its first step.
  if (owner.empty()) return object.remove();
  if (missile.trail) leave_trail();
  timer += dtime;
  properties.collisionbox = cube(missile.size);  // again, if it went through something in the step before
  // Something that now covers the starting point comes before anything on the way, so it replaces
  // the collisions of the engine's move, and fly_on() works out the whole step afresh from `from`.
  if (auto met = run_over()) {
    MoveResult only;
    only.collides = true;
    only.collisions.push_back(std::move(*met));
    fly_on(dtime, std::move(only));
  } else if (moved.collides) {
    fly_on(dtime, moved);
  }
  from = object.pos();
  if (timer > lifetime) object.remove();
}

void Bullet::leave_trail() {
  const Trail& trail = *missile.trail;
  const double away = trail.pos_randomness / 100;
  const Vec3 pos = object.pos(), around{away, away, away}, pull{0, trail.gravity, 0};
  server->particle({.amount = int(server->random(trail.least, trail.most)),
                    .texture = std::string(trail.texture),
                    .pos = within(pos - around, pos + around),
                    .velocity = within(-trail.velocity, trail.velocity),
                    .acceleration = within(-trail.acceleration - pull, trail.acceleration - pull),
                    .min_life = trail.lifetime,
                    .max_life = trail.lifetime,
                    .min_size = trail.minsize / 10,
                    .max_size = trail.maxsize / 10,
                    .collision = trail.collisiondetection,
                    .animation = Animation2D{8, 8, trail.lifetime + 0.1},
                    .glow = trail.glow});
}

/// Who has walked over the bullet since the last step: nothing in which a flight begins is in its way.
std::optional<Collision> Bullet::run_over() const {
  if (missile.size <= 0) return {};
  const Object* const shooter = object.shooter().record();
  const Object* found = nullptr;
  const Vec3 reach{1, 3, 1};
  server->objects.visit(from - reach, from + reach, [&](Object& other) {
    if (!other.is_obstacle || !other.box.at(other.pos).contains(from)) return;
    // Whatever shares its root with the shooter is left out, or a shot could hit the shooter, or
    // what they are attached to, right at the muzzle.
    if (shooter && &root(other) == &root(*shooter)) return;
    if (!has_passed({.node = false, .object = other.ref()})) found = &other;
  });
  if (!found) return {};
  // A collision may already have changed the object's velocity, so the one from before it is
  // taken. The axis is the stronger of the two horizontal ones: {3, -40, 8} gives axis 2, although
  // it falls faster.
  const Vec3 v =
      object.record()->moved.collides ? object.record()->moved.collisions.front().old_velocity : object.velocity();
  const int axis = std::abs(v.x) > std::abs(v.z) ? 0 : 2;
  return Collision{.node = false, .axis = axis, .object = found->ref(), .pos = from, .old_velocity = v};
}

/// Goes on from the first thing that it met: `left` seconds are left from `from` on.
void Bullet::fly_on(double left, MoveResult moved) {
  // Only the first round needs the acceleration, for the move that the engine made; the moves
  // below get a velocity and no pull.
  Vec3 pull = object.acceleration();
  for (int count = 0; moved.collides; ++count, pull = {}) {
    if (count == kMostMet) return object.remove();
    const Collision met = moved.collisions.front();
    // The velocity is taken as the one at the end of the way, hence the minus before the pull. The
    // share of the way already covered then comes off the time: without pull, 200 a second for 0.1
    // seconds make 20, and a hit after 5 of them leaves 0.075 seconds.
    const double way = length(met.old_velocity * left - pull * (left * left / 2));
    left *= way > 0 ? std::clamp(1 - distance(from, met.pos) / way, 0.0, 1.0) : 0;
    object.set_pos(met.pos);
    object.set_velocity(met.old_velocity);

    Vec3 next = met.pos;
    switch (meet(met)) {
      case Outcome::stops:
        // Removed before arrives() is called. That call belongs to this outcome alone: a shot that
        // vanishes or outlives its lifetime does not make it.
        object.remove();
        if (missile.arrives) missile.arrives(*this);
        return;
      case Outcome::vanishes:
        return object.remove();
      case Outcome::passes:
        // The bullet stays at the surface for now: when the next round meets the same thing,
        // has_passed() knows it, and Outcome::enters moves the bullet inside. The thin box lasts
        // until the next on_step() restores it.
        properties.collisionbox = cube(std::min(missile.size, kThin));
        object.set_velocity(met.old_velocity);  // whatever it has set off
        passed_.push_back(met);
        break;
      case Outcome::enters:
        // A hair further the way it was flying: with -50 on the x axis, x shrinks by a millionth.
        // Left on the surface, it could meet the same face again and again.
        next[met.axis] += std::copysign(kInside, met.old_velocity[met.axis]);
        break;
      case Outcome::bounces:
        passed_.clear();
        break;
    }
    from = next;
    Body body{.pos = next,
              .velocity = object.velocity(),
              .box = properties.collisionbox,
              .hits_all = true,
              .self = object.record()};
    move_body(server->world, &server->objects, body, left, moved);
    object.set_pos(body.pos);
    object.set_velocity(body.velocity);
  }
}

bool Bullet::has_passed(const Collision& met) const {
  return std::ranges::any_of(passed_, [&](const Collision& passed) {
    return passed.node == met.node && (met.node ? passed.node_pos == met.node_pos : passed.object == met.object);
  });
}

Bullet::Outcome Bullet::meet(const Collision& met) {
  // Between two bounces a thing is hit once, however often the moves report it. What is neither a
  // node nor an object that still exists is flown through.
  if (has_passed(met) || (!met.node && !met.object)) return Outcome::enters;
  return met.node ? meet_node(met) : meet_object(met);
}

// ---- Nodes

Bullet::Outcome Bullet::meet_node(const Collision& met) {
  const Pos pos = met.node_pos;
  server->fall_around(pos);
  // This comes before anything is set off or broken, since the chips take their texture from the
  // node that still stands here.
  if (impact_particles) show_impact(pos);
  play(*server, "default_dig_cracky", met.pos);
  if (missile.ignites) ignite(pos);
  if (hit.door_breaking && server->settings.get_bool("gunvale_door_breaking", true)) break_door(pos);
  if (missile.glass_breaking && server->settings.get_bool("gunvale_glass_breaking", true)) break_glass(pos);

  // The node is looked up again for the tests below, as it may be a different one by now: a window
  // that was just shot is judged as broken glass.
  const World& world = server->world;
  if (server->content.group(world.get_node(pos).name, "level") > 1) return bounce(met);
  // A penetration of 30 lets through 30 shots in 100 on average, 0 none and 100 all. Leaves let
  // through the rest as well.
  if (double(server->random(1, 100)) <= hit.node_penetration) {
    smoke();
    return Outcome::passes;
  }
  if (!(server->content.group(world.get_node(pos).name, "leaves") > 0)) return Outcome::stops;
  play(*server, "default_dig_snappy", met.pos, 1.5);
  if (impact_particles)
    server->particle({.amount = int(server->random(3, 6)),
                      .texture = "gunvale_leaf.png",
                      .pos = within(met.pos, met.pos),
                      .velocity = within({-2, 3, -2}, {2, 6, 2}),
                      .acceleration = within({-2, -6, -2}, {2, -3, 2}),
                      .min_life = 2,
                      .max_life = 4,
                      .min_size = 6,
                      .max_size = 9,
                      .collision = true,
                      .animation = Animation2D{8, 8, 0.8},
                      .glow = 15});
  return Outcome::passes;
}

Bullet::Outcome Bullet::bounce(const Collision& met) {
  if (!server->settings.get_bool("gunvale_bullet_ricochet", true)) return Outcome::vanishes;
  if (missile.sparks) make_sparks(*server, met.pos);
  Vec3 v = met.old_velocity;
  // Only the part against the surface turns round, and no speed is lost: {30, -4, 0} against a
  // face on the x axis becomes {-30, -4, 0}.
  v[met.axis] = -v[met.axis];
  object.set_velocity(v);
  const Vec3 turned = object.rotation();
  object.set_rotation({0, turned.y + (met.axis == 1 ? 3 : 0), turned.z + 3});
  return Outcome::bounces;
}

void Bullet::show_impact(Pos node) {
  const ItemDef* const def = server->world.def(node);
  if (!def || def->tiles.empty()) return;
  const Vec3 pos = object.pos();
  server->particle(
      {.texture = "gunvale_bullethole.png", .pos = within(pos, pos), .min_life = 30, .max_life = 30, .max_size = 2});
  server->particle({.amount = int(server->random(4, 8)),
                    .texture = def->tiles[0].name + "^[resize:4x4",
                    .pos = within(pos, pos),
                    .velocity = within({-3, 2, -3}, {3, 5, 3}),
                    .acceleration = within({-3, -15, -3}, {3, -10, 3}),
                    .min_life = 0.5,
                    .max_life = 0.5,
                    .max_size = 2,
                    .collision = true});
}

void Bullet::ignite(Pos pos) {
  const std::string_view name = server->world.get_node(pos).name;
  const bool barrel = name == "gunvale:barrel";
  if ((!barrel && name != "tnt:tnt") || server->hooks.refuses(pos, owner)) return;
  if (barrel) {
    // The barrel goes first: still standing, it could be caught by its own blast, and its on_blast
    // would set off a second one.
    server->world.remove_node(pos);
    server->packages.get<tnt::Tnt>().boom(pos, {.radius = 3});
  } else {
    server->world.swap_node(pos, Node{"tnt:tnt_burning"});
    play(*server, "tnt_ignite", pos);
    server->world.timer(pos).start(3);
  }
  server->fall_around(pos);
}

/// What is shot to pieces leaves something, and what stood on it falls.
void Bullet::shoot_away(Pos pos, std::string_view drop, std::string_view sound) {
  server->world.remove_node(pos);
  server->objects.add_item(pos, ItemStack(drop));
  play(*server, sound, pos);
  server->fall_around(pos);
}

void Bullet::break_door(Pos pos) {
  if (server->world.get_node(pos).name.find("door_wood") == std::string_view::npos) return;
  if (!server->hooks.refuses(pos, owner)) shoot_away(pos, "default:wood 5", "gunvale_woodbreak");
}

void Bullet::break_glass(Pos pos) {
  const std::string_view name = server->world.get_node(pos).name;
  const bool window = name == "default:glass", pane = name == "xpanes:pane" || name == "xpanes:pane_flat",
             door = name.find("door_glass") != std::string_view::npos;
  // The setting may have come on since the start, when there was no broken glass.
  if ((!window && !pane && !door) || !server->content.find("gunvale:broken_glass")) return;
  if (server->hooks.refuses(pos, owner)) return;
  if (!window) return shoot_away(pos, pane ? "gunvale:glass_shards" : "vessels:glass_fragments 5", "glass_break");
  server->world.swap_node(pos, Node{"gunvale:broken_glass"});
  play(*server, "glass_break", pos);
  server->fall_around(pos);
}

void Bullet::smoke() {
  const Vec3 pos = object.pos();
  play(*server, "default_dig_cracky", pos);
  if (!impact_particles) return;
  server->particle({.amount = 10,
                    .texture = "tnt_smoke.png",
                    .pos = within(pos, pos),
                    .velocity = within({1.5, 1.5, 1.5}, {1.5, 1.5, 1.5}),
                    .acceleration = within({-3, -4, -3}, {3, 4, 3}),
                    .min_life = 1.25,
                    .max_life = 1.25,
                    .min_size = 3,
                    .max_size = 6,
                    .glow = 2});
}

// ---- Players, creatures and whatever else has a body

Bullet::Outcome Bullet::meet_object(const Collision& met) {
  // Without a shooter there is no punch and so no damage, but the draw below still decides whether
  // the shot stops or goes on.
  if (object.shooter()) punch(met.object);
  if (double(server->random(1, 100)) > hit.mob_penetration) return Outcome::stops;
  smoke();
  return Outcome::passes;
}

void Bullet::punch(ObjectRef victim) {
  const ObjectRef shooter = object.shooter();
  const Vec3 pos = object.pos();
  double times = factor(*server, "gunvale_mob_dmg_multiplier", 1);
  if (Player* const player = victim.player()) {
    times = factor(*server, "gunvale_player_dmg_multiplier", 1);
    // More than 1.5 above the player's position counts as a headshot. The factor comes on top of
    // the player's one, and raises the push as well as the damage.
    if (pos.y - player->pos().y > 1.5) times *= factor(*server, "gunvale_headshot_dmg_multiplier", 1.75);
    push(*player, pos, hit.damage.knockback * times);
  }
  // Skill 1 leaves the chance as it is, and each tenth above adds one point: crit 10 with skill
  // 1.5 gives 15 in 100.
  const bool critical = double(server->random(1, 100)) <= hit.crit + (skill * 10 - 10);
  // Flight time adds damage that neither skill nor the multipliers change, but a critical hit
  // does: damage 10, times 1.75, skill 1 and dps 2 after 0.5 seconds make 18.5, or 37 with a
  // crit_effect of 2.
  const auto worked_out = [&](double damage) {
    return (damage * times * skill + hit.dps * timer) * (critical ? hit.crit_effect : 1);
  };
  if (critical)
    server->particle({.texture = "gunvale_crit.png",
                      .pos = within(pos, pos),
                      .acceleration = within({0, 5, 0}, {0, 5, 0}),
                      .min_life = 0.75,
                      .max_life = 0.75,
                      .min_size = 12,
                      .max_size = 12,
                      .glow = 30});
  victim.punch({.puncher = shooter,
                .time_from_last_punch = 1,
                .tool_capabilities = {.full_punch_interval = 1,
                                      .damage_groups = {{"fleshy", worked_out(hit.damage.fleshy)},
                                                        {"knockback", worked_out(hit.damage.knockback)}}},
                .shot = true});
  if (Player* const player = shooter.player()) mark_hit(*player, critical);
  bleed();
}

void Bullet::bleed() {
  // The default of 10 gives 7 to 15 drops, and 0 gives none. The clamp holds even the largest
  // setting to about 1500.
  const double much = std::clamp(server->settings.get_number("gunvale_bloodyness", 10), 0.0, 1000.0);
  const int amount = int(server->random(int64_t(std::ceil(0.66 * much)), int64_t(std::ceil(1.5 * much))));
  const Vec3 pos = object.pos();
  if (amount > 0)
    server->particle({.amount = amount,
                      .texture = "gunvale_blood.png",
                      .pos = within(pos, pos),
                      .velocity = within({-1.5, 2, -1.5}, {1.5, 5, 1.5}),
                      .acceleration = within({-3, -15, -3}, {3, -10, 3}),
                      .min_life = 0.75,
                      .max_life = 0.75,
                      .max_size = 2,
                      .collision = true,
                      .animation = Animation2D{8, 8, 0.8}});
}

// ---- Launching

void launch(Server& server, Player& player, const Launch& shot) {
  const Vec3 ahead = player.look_dir(), muzzle = player.launch_pos(1.45);
  server.play_sound(std::string(shot.sound), {.pos = player.pos(), .max_hear_distance = 500}, true);
  if (shot.smoke > 0)
    server.particle({.texture = "tnt_smoke.png",
                     .pos = within(muzzle, muzzle),
                     .velocity = within(ahead * 3 - Vec3{1, 1, 1}, ahead * 3 + Vec3{1, 1, 1}),
                     .acceleration = within({-3 * ahead.x, 2, -3 * ahead.z}, {-3 * ahead.x, 2, -3 * ahead.z}),
                     .min_life = 0.5,
                     .max_life = 1,
                     .min_size = shot.smoke / 2,
                     .max_size = shot.smoke / 2,
                     .source = player.ref(),
                     .glow = 5});

  // Accuracy 90 with skill 1 gives up to 1 either way on each axis, skill 2 half of that. It is
  // added to the velocity, so a slow shot strays by a wider angle than a fast one.
  const double spread = (100 - shot.hit.accuracy) / 10 / shot.skill;
  const auto astray = [&] { return server.random.between(-spread, spread); };
  for (int i = 0; i < shot.projectiles; ++i) {
    ObjectRef object = server.objects.add_entity(muzzle, "gunvale:shot_bullet");
    Bullet* const bullet = object.entity<Bullet>();
    if (!bullet) continue;
    object.set_shooter(player.ref());
    bullet->owner = player.name();
    bullet->hit = shot.hit;
    bullet->missile = shot.missile;
    bullet->skill = shot.skill;
    // A velocity of 300 begins with 0.15 seconds, which count towards the dps part in punch() and
    // towards the lifetime.
    bullet->timer = shot.hit.velocity / 2000;
    bullet->wear = shot.wear;
    bullet->from = muzzle;
    bullet->properties.textures = {std::string(shot.missile.texture)};
    bullet->properties.visual = shot.missile.visual;
    bullet->properties.collisionbox = cube(shot.missile.size);
    bullet->properties.glow = shot.missile.glow;
    const double x = astray(), y = astray(), z = astray();
    object.set_velocity(ahead * shot.hit.velocity + Vec3{x, y, z});
    object.set_acceleration({0, -shot.hit.gravity, 0});
    object.set_rotation(turned_ahead(player));
  }
}

// An object without an entity holds a null pointer, which the cast passes on, so the answer is
// false.
bool is_shot(const Object& object) { return dynamic_cast<const Bullet*>(object.entity.get()); }

void register_bullet(Server& server) {
  register_look(server, "gunvale:shot_bullet_visual", {1, 1, 1}, "gunvale_bulletshot.png");
  Bullet bullet;
  // launch() leaves this field and impact_particles alone, so bullets fly with what is read here;
  // other settings are asked for at the hit itself.
  bullet.lifetime = std::clamp(server.settings.get_number("gunvale_bullet_lifetime", 10), 0.0, 600.0);
  bullet.impact_particles = server.settings.get_bool("gunvale_impact_particles", true);
  server.content.register_entity("gunvale:shot_bullet", std::move(bullet));
}

}  // namespace gunvale
