/*
 * Turns falls, want of air, fire, crowding and blows into lost health, and plays out a death.
 * `vitals` gathers the harm of one step and passes it to `hurt` and `indicate_damage`;
 * `basic_punch_func` does the same for a blow. `hurt` only lowers `hp` and doesn't start a death,
 * whereas `suffer_crowd` calls `death_func` itself. `die` lets the body fall over, then replaces
 * it with smoke and drops.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

void Mob::hurt(double n) {
  // Damage is rounded up, so 0.2 costs a whole point, and health stops at zero.
  if (!is_protected && n > 0) hp = std::max(0.0, hp - std::ceil(n));
}

void Mob::heal(double n) {
  if (!is_protected && n > 0) hp = std::min(max_health, hp + std::ceil(n));
}

void Mob::indicate_damage() {
  // Stored only the first time; a second blow within the tint would otherwise record the red as
  // the normal look.
  if (!untinted_) untinted_ = object.texture_modifier();
  object.set_texture_modifier(*untinted_ + "^[colorize:#FF000040");
  // The closure holds a reference to the object, not `this`, as the creature may be gone by then.
  // A dead one keeps its tint.
  server->after(0.2, [ref = object]() mutable {
    const Mob* const self = ref.entity<Mob>();
    if (self && self->is_alive()) ref.set_texture_modifier(*self->untinted_);
  });
}

void Mob::punch_target(const ObjectRef& target) {
  if (!target) return;
  Punch punch{.puncher = object, .time_from_last_punch = 1.0};
  punch.tool_capabilities.full_punch_interval = 1;
  punch.tool_capabilities.damage_groups["fleshy"] = damage;
  ObjectRef(target).punch(punch);
}

// ---- What happens to it

void Mob::vitals() {
  const Vec3 pos = object.pos();
  const Pos cell = round_pos(pos);
  const ContentId here = server->world.cell(cell).id;
  // In such a cell the whole step is skipped, and a fall already begun keeps its starting height.
  if (here == kIgnore) return;
  double harm = 0;
  if (server->content.traits(here).liquid) {
    // Landing in liquid forgets the fall, so it does no harm.
    fall_start_.reset();
  } else if (max_fall > 0) {
    // Where it left the ground: it has been falling for this step already.
    if (!fall_start_ && !touching_ground) fall_start_ = pos.y - object.velocity().y * dtime / 2;
    if (fall_start_ && touching_ground) {
      // The 0.01 lets a drop of 2.995 count as 3. The whole height hurts, not just the excess:
      // falling 6 with a `max_fall` of 3 and a resistance of 0.5 costs 3.
      const double fallen = std::floor(*fall_start_ - pos.y + 0.01);
      if (fallen >= max_fall) harm += fallen * (1 - fall_resistance);
      fall_start_.reset();
    }
  }
  if (timer(1)) harm += harm_by_surroundings(pos);
  if (harm > 0) {
    hurt(harm);
    indicate_damage();
    if (server->random.chance(4)) play_sound("hurt");
  }
  if (timer(5)) suffer_crowd(pos);
}

/// Under water or in solid rock. Whoever floats has its nose above the topmost water, however small it is.
static bool is_airless(const World& world, Pos head, bool floats) {
  const ItemDef* const node = world.def(head);
  if (!node) return false;
  if (node->groups["water"] > 0) {
    const NodeTraits& above = world.traits(up(head));
    return !floats || above.liquid || above.walkable;
  }
  return node->walkable && node->drawtype == DrawType::normal && node->groups["disable_suffocation"] != 1;
}

/// Each second: damage for want of air and by fire.
double Mob::harm_by_surroundings(Vec3 pos) {
  const World& world = server->world;
  double harm = 0;
  if (max_breath > 0) {
    // Just under the top of the box, so that a box ending exactly on the border of two nodes is
    // judged by the lower one.
    const Pos head = round_pos(pos + Vec3{0, properties.collisionbox.y2 - 0.01, 0});
    // Breath comes back three times as fast as it goes, and harm starts only once it is used up:
    // with 10 left, in the eleventh second. `on_activate` must have filled `breath` before this.
    if (!is_airless(world, head, liquid_submergence < 1))
      breath = std::min(max_breath, *breath + 3);
    else if (*breath > 0)
      *breath -= 1;
    else
      harm += 1;
  }
  if (fire_resistance < 1) {
    const ItemDef* const node = world.def(round_pos(pos));
    if (node && node->groups["igniter"] > 0) harm += node->damage_per_second * (1 - fire_resistance);
  }
  return harm;
}

/// Too many on one spot crush each other.
void Mob::suffer_crowd(Vec3 pos) {
  constexpr int kMost = 10;
  constexpr double kReach = 0.2;
  int crowd = 0;
  const Vec3 reach{kReach, kReach, kReach};
  // Objects of any kind count, the creature included, so it takes eleven within reach to crush it.
  server->objects.visit(pos - reach, pos + reach, [&](Object& o) { crowd += distance(o.pos, pos) <= kReach; });
  if (crowd <= kMost) return;
  indicate_damage();
  // Set directly, so `is_protected` doesn't help here.
  hp = -1;
  death_func();
}

// ---- Blows and drops

void basic_punch_func(Mob& self, const Punch& punch) {
  if (!punch.puncher) return;
  // For a shot the player counts as empty-handed: what is held then neither triggers immunity nor
  // wears out.
  Player* const player = punch.shot ? nullptr : punch.puncher.player();
  ItemStack tool = player ? player->wielded_item() : ItemStack();
  if (!tool.name().empty() && NameList(self.immune_to).contains(tool.name())) return;

  const ToolCapabilities& capabilities = punch.tool_capabilities;
  const double interval = capabilities.full_punch_interval;
  // A blow 0.5 seconds after the last, with an interval of 1, has half strength. Without a time or
  // a positive interval it has full strength.
  const double strength =
      punch.time_from_last_punch && interval > 0 ? std::clamp(*punch.time_from_last_punch / interval, 0.0, 1.0) : 1;
  const Groups armor = self.object.armor_groups();
  double damage = 0;
  for (const auto& [group, rating] : capabilities.damage_groups) damage += rating * strength * armor[group] / 100;

  if (damage > 0) {
    if (self.touching_ground && punch.dir) {
      const double away = distance(self.object.pos(), punch.puncher.pos());
      // Falls off with distance up to a cap of 8: 3 damage from 6 nodes away gives 4, from 2 nodes
      // 12, cut to 8. The 0.01 avoids dividing by zero.
      self.apply_knockback({punch.dir->x, 0.2, punch.dir->z}, std::min(8.0, damage / std::max(away, 0.01) * 8));
    }
    self.hurt(damage);
  }
  if (player && !self.server->hooks.is_creative(player->name())) {
    if (interval > 0) tool.add_wear(self.server->content, int(std::min(interval, 500.0) * 120));
    // `tool` is a copy, so the wear is lost unless it is put back.
    player->set_wielded_item(std::move(tool));
  }
  if (punch.time_from_last_punch.value_or(1) > 0.5) {
    self.play_sound("hit");
    if (self.server->random.chance(2)) self.play_sound("hurt");
  }
  self.indicate_damage();
}

void drop_items(Mob& self) {
  Random& random = self.server->random;
  for (const Drop& drop : self.drops) {
    // An empty name ends the whole list, while an unknown one is only passed over.
    if (drop.name.empty()) return;
    if (!self.server->content.find(drop.name)) continue;  // of a package that is switched off
    if (!random.chance(drop.chance)) continue;
    const ItemStack items(std::string(drop.name), int(random(drop.min, std::max(drop.min, drop.max))));
    const Vec3 aside{double(random(-5, 5)) / 10, 0, double(random(-5, 5)) / 10};
    ObjectRef item = self.server->objects.add_item(self.object.pos() + aside, items);
    item.set_velocity({double(random(-2, 2)), 1.5, double(random(-2, 2))});
  }
}

static void puff(Server& server, Vec3 pos) {
  Random& random = server.random;
  const auto any = [&](int most) { return double(random(-most, most)); };
  server.particle({.amount = 8,
                   .time = 0.25,
                   .texture = "velmora_smoke_particle.png",
                   .pos = {pos - Vec3{0.1, 0, 0.1}, pos + Vec3{0.1, 0.1, 0.1}},
                   .velocity = {{any(1), -0.25, any(1)}, {any(2), -0.25, any(2)}},
                   .acceleration = {{0, 2, 0}, {0, 3, 0}},
                   .min_life = 0.75,
                   .min_size = 4,
                   .max_size = 4,
                   .animation = Animation2D{4, 4, 1},
                   .glow = 1});
}

void die(Mob& self) {
  self.play_sound("death");
  action_fallover(self);
  // The fall takes about half a second, so the body lies for another second. The work never
  // reports itself done; removing the object ends it, and the check for the object keeps the drops
  // from falling twice.
  self.set_utility([&self, left = 1.5]() mutable {
    if ((left -= self.dtime) > 0 || !self.object) return false;
    puff(*self.server, self.object.pos());
    drop_items(self);
    self.object.remove();
    return false;
  });
}

}  // namespace velmora
