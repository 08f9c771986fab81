/*
 * Handles a player's right click on a mob: on_rightclick() tries feeding and naming, then
 * protection, then capture, and stops at the first that returns true. Renaming spans two events.
 * feed_tame() opens the form and notes the mob in kit.naming under the player's name, and the
 * handler from register_taming() looks it up when the form comes back, checks the right to name
 * again and sets the tag.
 */
#include <algorithm>
#include <cmath>

#include "critterkit/critterkit.h"

namespace critterkit {

using namespace engine;

namespace {

const Translator t("critterkit");

std::string short_name(const Mob& mob) {
  const std::string name = mob.name();
  // Without a colon find() gives npos, and adding 1 wraps it to 0, so the whole name is returned.
  return name.substr(name.find(':') + 1);
}

void use_up(Player& player) {
  ItemStack stack = player.wielded_item();
  stack.take();
  player.set_wielded_item(std::move(stack));
}

bool holds(Player& player, const Content& content, std::string_view item) {
  const ItemStack held = player.wielded_item();
  return !held.empty() && content.resolve(held.name()) == item;
}

bool may_name(const Mob& mob, Player& player) {
  return mob.object && mob.state != State::die && holds(player, mob.server->content, "critterkit:nametag") &&
         (mob.owner == player.name() || mob.server->has_privilege(player.name(), "protection_bypass"));
}

void feed(Mob& mob, Player& clicker, int feed_count, bool breed, bool tame) {
  const std::string by = clicker.name();
  if (!mob.kit->is_creative(*mob.server, by)) use_up(clicker);
  mob.health = std::min(mob.health + 4, double(mob.properties.hp_max));
  if (mob.child) {
    // Feeding a child takes a tenth off what is left to 1200: 200 becomes 300. It doesn't count
    // towards food.
    mob.hornytimer = std::floor(mob.hornytimer + std::max(0.0, 1200 - mob.hornytimer) * 0.1);
    return mob.update_tag();
  }
  // With a feed_count of 8 and two meals before, this is the third and 5 are left.
  const int left = feed_count - ++mob.food;
  mob.breed_countdown = breed ? std::optional(left) : std::nullopt;
  mob.tame_countdown = tame && !mob.tamed ? std::optional(left) : std::nullopt;
  if (left <= 0) {
    mob.food = 0;
    mob.breed_countdown = mob.tame_countdown = std::nullopt;
    // A mob whose hornytimer isn't at 0 doesn't become horny from this meal.
    if (breed && mob.hornytimer == 0) mob.horny = true;
    if (tame) {
      if (!mob.tamed) mob.server->chat_to(by, t("@1 has been tamed!", short_name(mob)));
      mob.tamed = true;
      // An owner from before stays; the feeder becomes owner only of a mob without one.
      if (mob.owner.empty()) mob.owner = by;
      if (mob.owner == by && mob.attack == clicker.ref()) mob.stop_attack();  // friends from now on
      mob.update_saving();
    }
    mob.mob_sound(mob.sounds.random);
  }
  mob.update_tag();
}

}  // namespace

bool feed_tame(Mob& mob, Player& clicker, int feed_count, bool breed, bool tame) {
  Server& server = *mob.server;
  if (mob.follow_holding(clicker)) return feed(mob, clicker, feed_count, breed, tame), true;
  if (may_name(mob, clicker)) {
    server.packages.get<Critterkit>().naming[clicker.name()] = mob.object;
    server.show_form(clicker, "critterkit_nametag",
                     Form()
                         .size(8, 4)
                         .field(0.5, 1, 7.5, 0, "name", t("Enter name:"), mob.nametag)
                         .button_exit(2.5, 3.5, 3, 1, "mob_rename", t("Rename")));
    return true;
  }
  // Listing the foods doesn't use up the click: false is returned below, and protection or capture
  // may still follow.
  if (!mob.follow.empty() && clicker.keys().sneak) {
    std::string text = t("@1 follows:", short_name(mob));
    for (const std::string& food : NameList(mob.follow)) text += "\n- " + food;
    server.chat_to(clicker.name(), text);
  }
  return false;
}

void register_taming(Server& server) {
  server.on_form_submitted([&server](Player& player, const std::string& form, const Fields& fields) {
    const auto name = fields.find("name");
    if (form != "critterkit_nametag" || name == fields.end() || name->second.empty()) return false;
    auto& kit = server.packages.get<Critterkit>();
    const auto pending = kit.naming.find(player.name());
    Mob* const mob = pending == kit.naming.end() ? nullptr : pending->second.entity<Mob>();
    // The mob may have died, or the player may have put the tag away, while the form was open.
    if (!mob || !may_name(*mob, player)) return true;
    // Control characters go before the cut, so they don't use up the 64.
    const std::string given = cut_text(remove_controls(name->second), 64);
    if (given.empty()) return true;
    mob->update_tag(given);
    if (!kit.is_creative(server, player.name())) use_up(player);
    kit.naming.erase(pending);
    return true;
  });
  // A player who leaves with the form open would otherwise leave an entry behind.
  server.on_leave([&server](Player& player) { server.packages.get<Critterkit>().naming.erase(player.name()); });
}

bool protect(Mob& mob, Player& clicker) {
  Server& server = *mob.server;
  const int level = holds(clicker, server.content, "critterkit:protector")    ? 1
                    : holds(clicker, server.content, "critterkit:protector2") ? 2
                                                                              : 0;
  if (level == 0) return false;
  if (!mob.tamed) return server.chat_to(clicker.name(), t("Not tamed!")), true;
  // A mob at 1 can still be raised to 2, but a weaker protector doesn't lower it.
  if (mob.protection >= level) return server.chat_to(clicker.name(), t("Already protected!")), true;
  if (!mob.kit->is_creative(server, clicker.name())) use_up(clicker);
  mob.protection = level;
  if (level == 2) mob.fire_damage = 0;
  effect(server, mob.object.pos() + Vec3{0, mob.properties.collisionbox.y2, 0},
         {.amount = 25, .texture = "critterkit_protect_particle.png", .max_size = 4, .gravity = 15});
  mob.mob_sound({.name = "critterkit_spell"});
  mob.update_tag();
  return true;
}

void Mob::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  // A feed_count of 0 or less switches off protection and capture as well. Written as !(health >
  // 0), the test also turns away a NaN.
  if (!player || feed_count <= 0 || !object || state == State::die || !(health > 0)) return;
  feed_tame(*this, *player, feed_count, breeds) || protect(*this, *player) || capture_mob(*this, *player, capture);
}

void alias_mob(Server& server, std::string_view old_name, std::string_view new_name) {
  // An entity that is really registered under the old name keeps it.
  if (server.content.find_entity(old_name)) return;
  server.content.register_alias(old_name, new_name);
  server.content.register_alias(std::string(old_name) + "_set", std::string(new_name) + "_set");
}

}  // namespace critterkit
