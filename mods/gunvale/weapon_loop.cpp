// What goes on in players' hands from step to step: waiting, automatic fire, and guns that turn into their next state.
#include <cmath>

#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

// Held in the player's meta rather than the item's, so a wait goes on when he switches weapons.
constexpr const char* kCooldown = "gv_cooldown";
constexpr double kLongest = 60;  // seconds; no weapon makes anybody wait longer

const ItemStack& in_hand_of(Player& player) { return player.inventory()->get_stack("main", player.wield_index()); }

void fire_on(Server& server, Player& player) {
  if (!player.held.dig || player.dead || !player.privileges.contains("interact")) return;
  const std::string& name = in_hand_of(player).name();
  const auto* const firearm = extension<Firearm>(server.content, name);
  const auto* const powered = extension<Powered>(server.content, name);
  const bool shoots = firearm && firearm->gun->automatic;
  if (!shoots && !(powered && powered->gun->automatic)) return;
  // The shot works on a copy, which goes back only if it differs, so a step without effect leaves
  // the inventory alone.
  ItemStack stack = in_hand_of(player);
  (shoots ? shoot_gun : shoot_powergun)(server, stack, player);
  if (!(stack == in_hand_of(player))) player.set_wielded_item(std::move(stack));
}

void turn_into(Server& server, Player& player, const std::string& next, const std::string& sound) {
  if (!sound.empty()) play(server, sound, player.pos());
  ItemStack stack = in_hand_of(player);
  stack.set_name(next);
  player.set_wielded_item(std::move(stack));
}

void go_on(Server& server, Player& player) {
  const auto* state = extension<State>(server.content, in_hand_of(player).name());
  if (state && !state->loaded_gun.empty()) {
    turn_into(server, player, state->loaded_gun, state->loaded_sound);
    // The item has a new name now, and the state found before belongs to the old one.
    state = extension<State>(server.content, in_hand_of(player).name());
  }
  if (!state || state->gv_next_reload.empty()) return;
  // Read before turn_into replaces the stack; the wait holds back the next go_on, not this change.
  set_cooldown(player, in_hand_of(player).meta().get_float("GV_reload_delay"));
  turn_into(server, player, state->gv_next_reload, state->load_sound);
}

void step(Server& server, Player& player, double dtime) {
  const auto* const state = extension<State>(server.content, in_hand_of(player).name());
  aim(server, player, state ? state->weapon_zoom : 0);
  // A wait may run past its end: 0.05 left less a step of 0.1 stores -0.05, which counts as over
  // and is not lowered further.
  if (const double left = cooldown(player); left > 0) {
    const double now = left - dtime;
    set_cooldown(player, std::abs(now) < 1e-9 ? 0 : now);  // what rounding leaves would cost a step
  }
  fire_on(server, player);
  // Asked again after firing, so a wait that begins in this very step already holds back the
  // change of state.
  if (cooldown(player) <= 0) go_on(server, player);
}

}  // namespace

// NaN fails each comparison, so step would neither count it down nor find it over; it reads as 0.
// A stored 100 reads as 60, and the next step writes back 60 less its dtime.
double cooldown(Player& player) {
  const double left = player.meta().get_float(kCooldown);
  return std::isnan(left) ? 0 : std::min(left, kLongest);
}
void set_cooldown(Player& player, double seconds) { player.meta().set_float(kCooldown, seconds); }

void add_weapon_loop(Server& server) {
  server.on_step([&server](double dtime) {
    for (Player* const player : server.get_connected_players()) step(server, *player, dtime);
  });
}

}  // namespace gunvale
