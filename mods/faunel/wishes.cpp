// How much animals want to do what.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;
using velmora::Bid;

bool now_and_then(Animal& self, void (*utility)(Animal&), int chance) {
  return self.utility_is(utility) || self.server->random.chance(chance);
}

Bid wants_to_wander(Animal&) { return {0.1, wander}; }

Bid wants_to_flee(Animal& self) {
  if (!self.puncher) return {};
  return {0.6, flee, self.puncher};
}

Bid wants_to_breed(Animal& self) {
  if (!self.breeding || !self.get_nearby_mate()) return {};
  return {0.6, breed};
}

Bid wants_to_attack(Animal& self) {
  const double score = self.get_attack_score();
  return score > 0 ? Bid{score, attack, self.target} : Bid();
}

Bid wants_to_seek_crop(Animal& self) { return now_and_then(self, seek_crop) ? Bid{0.2, seek_crop} : Bid(); }

Bid wants_to_leave_water(Animal& self) { return self.in_liquid ? Bid{0.3, swim_seek_land} : Bid(); }

/// Its owner when told to, who leads it, or who has something to eat.
Bid wants_to_follow(Animal& self) {
  const Server& server = *self.server;
  Player* player = nullptr;
  if (!self.owner.empty() && self.order == "follow") {
    player = server.get_player_by_name(self.owner);
  } else if (const std::string* const leader = self.lassod_to.text()) {
    player = server.get_player_by_name(*leader);
  }
  if (!player) {
    player = velmora::get_nearby_player(self);
    if (!self.follows_wielded_item(player)) return {};
  }
  return {0.4, follow_player, player->ref()};
}

/// Where it was told to sit, or where its owner left it.
Bid wants_to_stay(Animal& self) {
  const bool waits = self.order == "follow" && !self.server->get_player_by_name(self.owner);
  return waits || self.order == "sit" ? Bid{0.5, idle, 1.0, std::string_view("stand")} : Bid();
}

Bid wants_to_seek_food(Animal& self) { return now_and_then(self, seek_food) ? Bid{0.3, seek_food} : Bid(); }
Bid wants_to_fly(Animal&) { return {0.1, fly_wander}; }
Bid wants_to_swim(Animal&) { return {0.1, swim_wander}; }

/// By day, when it isn't far.
Bid wants_to_go_home(Animal& self) {
  const auto home = self.home();
  const bool near = home && distance(self.object.pos(), *home) < 8;
  return near && self.server->packages.get<Faunel>().is_day ? Bid{0.4, fly_seek_home} : Bid();
}

}  // namespace faunel
