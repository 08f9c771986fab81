// Rounds on their way between the pack and a gun.
#include <algorithm>

#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

struct Found {
  std::string round;
  int count = 0, clip = 0;  // in that slot; what fills the gun
};

/// The first slot that holds anything suitable decides.
std::optional<Found> find_rounds(const Gun& gun, const Inventory& pack) {
  // Pack order beats clip order: an uzi with 45acp in an earlier slot than 9mm gets 45acp and a
  // clip of 22.
  for (const ItemStack& stack : pack.get_list("main"))
    for (const Clip& clip : gun.clips)
      if (!stack.empty() && stack.name() == clip.round) return Found{stack.name(), stack.count(), clip.size};
  return {};
}

/// Empties a gun into the pack; what finds no room there lies at the player's feet.
void give_back(Server& server, const Gun& gun, const ItemStack& stack, Player& player) {
  const std::string& round = stack.meta().get("GV_ammo_name");
  const int count = loaded_rounds(gun, stack);
  // Rounds whose item is not registered are not handed back.
  if (count > 0 && server.content.find(round)) server.give(player, ItemStack(round, count));
}

/// Every attempt takes its time, whether or not there is anything to load.
std::optional<Found> begin_loading(Server& server, const Firearm& firearm, ItemStack& stack, Player& player) {
  if (!firearm.unload_sound.empty()) play(server, firearm.unload_sound, player.pos());
  stack.meta().set_float("GV_reload_delay", firearm.gun->reload);
  set_cooldown(player, firearm.gun->reload);
  return find_rounds(*firearm.gun, *player.inventory());
}

void drop_magazine(Server& server, const Player& player, std::string_view look) {
  ObjectRef magazine = server.objects.add_entity(player.launch_pos(1.4), "gunvale:mag");
  // A magazine that cannot be spawned is skipped; the gun is loaded all the same.
  if (!magazine) return;
  magazine.properties().textures = {std::string(look)};
  magazine.set_velocity(player.look_dir() * 2);
  magazine.set_acceleration({0, -5, 0});
  magazine.set_rotation({0, turned_ahead(player).y, 0});
}

}  // namespace

int loaded_rounds(const Gun& gun, const ItemStack& stack) {
  int most = 0;
  for (const Clip& clip : gun.clips) most = std::max(most, clip.size);
  // The stored count is held to the largest clip, whichever round is loaded: for the uzi 60 reads
  // as 40, and -3 as 0.
  return int(std::clamp<int64_t>(stack.meta().get_int("GV_bullets"), 0, most));
}

// Both entries hold the same count, so change it through here to keep them in step.
void set_loaded_rounds(ItemStack& stack, int rounds) {
  stack.meta().set_int("GV_bullets", rounds);
  stack.meta().set("count_meta", std::to_string(rounds));
}

void reload_gun(Server& server, ItemStack& stack, Player& player) {
  const auto* const firearm = extension<Firearm>(server.content, stack.name());
  if (!firearm) return;
  const auto found = begin_loading(server, *firearm, stack, player);
  if (!found) return;

  // With infinite ammo the clip is filled whole and the pack left alone, yet find_rounds must
  // still have met one suitable round.
  int rounds = found->clip;
  if (!server.settings.get_bool("gunvale_infinite_ammo", false)) {
    Inventory& pack = *player.inventory();
    // Must come before the pack is counted, so that returned rounds can help fill the clip. An uzi
    // with 10 left and 35 of 9mm in the pack makes 45, enough for 40. With only 20 in the slot
    // found the sum is 30, so it loads those 20 and the 10 stay in the pack.
    give_back(server, *firearm->gun, stack, player);
    if (!pack.contains("main", ItemStack(found->round, rounds))) rounds = std::min(rounds, found->count);
    pack.remove("main", ItemStack(found->round, rounds));
  }
  stack.meta().set("GV_ammo_name", found->round);
  set_loaded_rounds(stack, rounds);
  if (!firearm->gun->loading.magazine.empty()) drop_magazine(server, player, firearm->gun->loading.magazine);
  stack.set_name(firearm->unloaded);
}

void single_load_gun(Server& server, ItemStack& stack, Player& player) {
  const auto* const firearm = extension<Firearm>(server.content, stack.name());
  if (!firearm) return;
  const auto found = begin_loading(server, *firearm, stack, player);
  if (!found) return;

  int rounds = loaded_rounds(*firearm->gun, stack);
  // Kinds never mix in one gun: the old rounds go back and counting starts again from zero.
  if (stack.meta().get("GV_ammo_name") != found->round) {
    give_back(server, *firearm->gun, stack, player);
    rounds = 0;
  }
  // A python goes from 5 to 6 here; at 6 nothing is taken, though the attempt has already cost its
  // delay.
  if (rounds < found->clip) {
    if (!server.settings.get_bool("gunvale_infinite_ammo", false))
      player.inventory()->remove("main", ItemStack(found->round, 1));
    ++rounds;
  }
  stack.meta().set("GV_ammo_name", found->round);
  set_loaded_rounds(stack, rounds);
  stack.set_name(firearm->unloaded);
}

}  // namespace gunvale
