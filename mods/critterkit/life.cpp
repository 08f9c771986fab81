/*
 * Runs what mobs do over time: growing up, finding mates, bearing young, grazing and picking up
 * items. Mob::breed is the clock, and it counts in hornytimer both the age of a child and the
 * stage of a horny adult. When two ready mobs of one family meet, both leave the ready stage at
 * once, and bear_child follows five seconds later. It gets object references because either parent
 * may be gone by then.
 */
#include <algorithm>

#include "critterkit/critterkit.h"
#include "engine/server/dropped_item.h"

namespace critterkit {

using namespace engine;

namespace {

// In main ticks, a second each.
constexpr double kHornyTime = 30, kHornyAgainTime = 300, kChildGrowTime = 1200;

/// `sheep` of `farm:sheep_white`: those of one package and one first word can have young together.
std::string_view family(std::string_view name) { return name.substr(0, name.find('_', name.find(':') + 1)); }

// horny stays true through the rest after mating, so the timer is what tells the stages apart: up
// to 30 a mob is ready, and from 31 it rests until breed clears the flag at 330.
bool is_ready(const Mob& mob) {
  return mob.horny && !mob.child && mob.hornytimer <= kHornyTime && mob.state != State::die;
}

// Takes the first fit within 3, not the nearest. farm:sheep_white and farm:sheep_black both
// shorten to farm:sheep and so can pair.
Mob* find_mate(const Mob& self) {
  for (const ObjectRef& ref : self.server->objects.objects_near(self.object.pos(), 3))
    if (Mob* const other = ref.entity<Mob>(); other && other != &self && is_ready(*other))
      if (family(other->name()) == family(self.name())) return other;
  return nullptr;
}

// The mother must still live, but if the father is gone she stands in for him in on_breed, which
// can refuse the birth by returning false.
void bear_child(ObjectRef mother, const ObjectRef& father, Vec3 pos) {
  Mob* const self = mother.entity<Mob>();
  if (!self || self->state == State::die) return;
  Mob* const mate = father.entity<Mob>();
  if (!self->on_breed(mate ? *mate : *self)) return;
  const std::string kind = self->name();
  // The limit was checked when the pair met, so this birth isn't held back by the count.
  Mob* const young =
      add_mob(*self->server, pos, {.name = kind, .child = true, .ignore_count = true, .owner = self->owner});
  if (!young) return;
  // The mother's look is kept twice: as the young one's present look, and in mommy_tex, from which
  // breed restores it when the child is grown.
  young->base_texture = young->mommy_tex = self->base_texture;
  young->update_looks();
}

}  // namespace

// ---- Following food

bool Mob::follows(const ItemStack& item) const {
  return !item.empty() && !follow.empty() && check_for(server->content, item.name(), follow);
}

bool Mob::follow_holding(Player& player) const { return follows(player.wielded_item()); }

// ---- Young

void Mob::on_grown() {
  // Lifts the mob until its feet are 0.1 above where its origin was: with y1 = -1 it rises by 1.1.
  // This keeps the grown body from starting in the ground.
  object.set_pos(object.pos() + Vec3{0, 0.1 - properties.collisionbox.y1, 0});
  object.set_velocity({0, 2, 0});
}

void Mob::breed() {
  if (child) {
    // A child stays one through tick 1200 and grows up on the next.
    if (++hornytimer <= kChildGrowTime) return;
    child = false;
    hornytimer = 0;
    if (!mommy_tex.empty()) base_texture = std::exchange(mommy_tex, {});
    // The box is saved before update_looks can change it, because make_room needs the size the mob
    // had as a child.
    const Box before = properties.collisionbox;
    update_looks();
    make_room(before);
    return on_grown();
  }
  if (!horny) return;
  if (++hornytimer >= kHornyTime + kHornyAgainTime) {
    hornytimer = 0;
    horny = false;
  }
  update_tag();
  if (!is_ready(*this)) return;

  const Vec3 pos = object.pos();
  effect(*server, pos + Vec3{0, properties.collisionbox.y2, 0},
         {.amount = 8,
          .texture = "critterkit_heart_particle.png",
          .min_size = 3,
          .max_size = 4,
          .radius = 1,
          .gravity = 0.1,
          .glow = 1,
          .fall = false});
  Mob* const mate = find_mate(*this);
  if (!mate) return;
  turn_to(mate->object.pos());
  mate->turn_to(pos);
  // Puts both at 31, just past ready. Otherwise the mate's own breed could pair them again for a
  // second child. As this comes before the limit check, a full limit also costs them their turn.
  hornytimer = mate->hornytimer = kHornyTime + 1;
  update_tag();
  if (kit->at_limit()) {
    server->chat_to(owner, Translator("critterkit")("Active Mob Limit Reached!") + "  (" + std::to_string(kit->active) +
                               " / " + number_text(kit->active_limit) + ")");
    return;
  }
  server->after(5, [mother = object, father = mate->object, pos] { bear_child(mother, father, pos); });
}

// ---- Grazing

void Mob::replace() {
  // A mob moving up or down doesn't graze, since the spot is worked out from its height at this
  // moment.
  if (!kit->griefing || replace_rate <= 0 || replace_what.empty() || child || object.velocity().y != 0) return;
  if (!server->random.chance(replace_rate)) return;
  const Replacement& row = server->random.pick(replace_what);
  World& world = server->world;
  // The reach spreads sideways only, so the search is one layer high; with a reach of 0 it is the
  // single spot at the offset.
  const Vec3 middle = object.pos() + Vec3{0, double(row.y_offset), 0}, reach{double(row.reach), 0, double(row.reach)};
  const auto found = world.nodes_in_area(middle - reach, middle + reach, row.what).positions;
  if (found.empty()) return;
  const Pos spot = server->random.pick(found);
  // on_replace can forbid the change, and it is asked while the old node is still there to be
  // named.
  if (!on_replace(spot, world.get_node(spot).name, row.with)) return;
  world.set_node(spot, row.with);
  mob_sound(sounds.replace);
}

void Mob::check_item_pickup() {
  if (pick_up.empty()) return;
  for (const ObjectRef& ref : server->objects.objects_near(object.pos(), 2)) {
    auto* const item = ref.entity<DroppedItem>();
    if (!item) continue;
    for (const std::string_view wanted : pick_up) {
      // on_pick_up or set_item may end the object while further names are tried, so ref is tested
      // before item is used again. The name may stand anywhere in the text: farming:wheat would
      // also match farming:wheat_flour.
      if (!ref || item->itemstring.find(wanted) == std::string::npos) continue;
      // What on_pick_up returns is left on the ground as the new content; without a result the
      // dropped item isn't changed here.
      if (std::optional<ItemStack> left = on_pick_up(ItemStack(item->itemstring))) item->set_item(std::move(*left));
    }
  }
}

}  // namespace critterkit
