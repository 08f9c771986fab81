// How players hear that something comes for them.
#include "player_api/player_api.h"

namespace player_api {
namespace {

using namespace engine;

constexpr double kPeace = 20;  // seconds without a new attack, and the next one is news again
struct Attackers {
  std::map<std::string, double, std::less<>> last_attack;  // game time, by kind
};

}  // namespace

void register_attacks(Server& server) {
  server.on_death([](Player& player, const HealthReason&) { player.extensions.remove<Attackers>(); });
}

void attack_begins(const ObjectRef& attacker, const ObjectRef& victim) {
  Player* const player = victim.player();
  if (!player) return;
  const Server& server = player->server();
  const double now = server.game_time();
  const auto [last, is_new] =
      player->extensions.get<Attackers>().last_attack.try_emplace(std::string(attacker.entity_name()), now);
  if (now - std::exchange(last->second, now) >= kPeace || is_new)
    server.packages.get<PlayerApi>().on_attacked(*player, attacker);
}

}  // namespace player_api
