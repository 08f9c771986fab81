/*
 * Turns attacks, harm and dwindling air into sentences for the terminal. Callbacks on the server
 * store text by player name as things happen; `news` later takes that text out and compares
 * health, breath and death with its previous call for that player. What was told once is thereby
 * not told again. The callbacks keep `this`, so the object must stay in place as long as the
 * server can call them.
 */
#include "app/notices.h"

#include <cmath>

#include "app/words.h"
#include "player_api/player_api.h"

namespace console {
namespace {

/// Air for so many seconds is worth a word. Whoever swims at the surface keeps more.
constexpr int kAirLeft[] = {12, 5};

struct Cause {
  std::string_view type, hurts, kills;
};
// An @ stands for the culprit's name. The death texts have no full stop, since `news` goes on with
// the place.
constexpr Cause kCauses[] = {
    {"fall", "That was a long fall.", "You fell to your death"},
    {"drown", "You are drowning: `keys jump` swims up.", "You drowned"},
    {"node_damage", "@ hurts you, get away from it!", "You died: @ kills who stays in it,"},
    {"punch", "@ hits you.", "@ killed you"},
    {"explosion", "An explosion hits you.", "An explosion killed you"},
};

std::string name_of(const Server& server, const HealthReason& reason) {
  if (reason.object.is_player()) return reason.object.player_name();
  if (reason.object) return std::string(reason.object.entity_name());
  const ItemDef* const node = server.content.find(reason.node);
  return node ? strip_escapes(server.translations.translate("", node->description)) : "Something";
}

std::string warning(const Player& player, const ObjectRef& attacker) {
  const Vec3 way = attacker.pos() - player.pos();
  // Rounds the yaw to quarter turns; & 3 brings 4 back to 0 and -1 to 3. A yaw of 6.0 gives 3.82,
  // rounded 4, thus 0, and the way out is 2.
  const int quarter = int(std::lround(dir_yaw(way) / (std::numbers::pi / 2))) & 3;
  return fmt::format("{} comes for you from the {}, {} nodes away! `walk 40 {}` leads away from it.",
                     attacker.entity_name(), kCompass[quarter].first, std::lround(length(way)),
                     kCompass[(quarter + 2) % 4].first);
}

}  // namespace

void Notices::listen(Server& server) {
  if (auto* const players = server.packages.find<player_api::PlayerApi>())
    players->on_attacked.wrap([this](const auto& former, Player& player, const ObjectRef& attacker) {
      former(player, attacker);
      warnings_[player.name()].push_back(warning(player, attacker));
    });
  server.on_health_change([this, &server](Player& player, int change, const HealthReason& reason) {
    if (change >= 0) return;
    // Counts with hp as it was before this change: 3 with a change of -4 is deadly. A cause
    // missing from the table leaves `You died` or an empty text, and later harm replaces earlier.
    const bool deadly = player.hp() + change <= 0;
    std::string text = deadly ? "You died" : "";
    for (const Cause& cause : kCauses)
      if (cause.type == reason.type)
        text = replace_all(std::string(deadly ? cause.kills : cause.hurts), "@", name_of(server, reason));
    harm_[player.name()] = text;
  });
}

std::vector<std::string> Notices::news(const Player& player) {
  const Seen now{player.hp(), player.breath, player.dead};
  // On a first call `before` equals `now`, so neither health nor air is news, but `is_new` still
  // lets a player who is dead already hear of it.
  const auto [place, is_new] = seen_.try_emplace(player.name(), now);
  const Seen before = std::exchange(place->second, now);
  std::string harm = std::exchange(harm_[player.name()], {});
  std::vector<std::string> news = std::exchange(warnings_[player.name()], {});

  if (now.dead && (is_new || !before.dead))
    return {(harm.empty() ? "You are dead" : harm) + " at " + cell_text(round_pos(player.pos())) +
            ". `submit respawn=true` begins again."};
  if (now.hp != before.hp && !now.dead)
    news.push_back(harm + (harm.empty() ? "" : " ") + "Your health: " + std::to_string(now.hp) + " of " +
                   std::to_string(player.properties().hp_max));
  for (const int air : kAirLeft)
    if (now.breath <= air && before.breath > air)
      news.push_back("You can't breathe here: `keys jump` swims up. Your air lasts " + std::to_string(now.breath) +
                     " s more.");
  return news;
}

}  // namespace console
