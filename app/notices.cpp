#include "app/notices.h"

#include "app/words.h"

namespace console {
namespace {

/// Air for so many seconds is worth a word. Whoever swims at the surface keeps more.
constexpr int kAirLeft[] = {12, 5};

struct Cause {
  std::string_view type, hurts, kills;
};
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

}  // namespace

void Notices::listen(Server& server) {
  server.on_health_change([this, &server](Player& player, int change, const HealthReason& reason) {
    if (change >= 0) return;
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
  const auto [place, is_new] = seen_.try_emplace(player.name(), now);
  const Seen before = std::exchange(place->second, now);
  std::string harm = std::exchange(harm_[player.name()], {});

  if (now.dead && (is_new || !before.dead))
    return {(harm.empty() ? "You are dead" : harm) + " at " + cell_text(round_pos(player.pos())) +
            ". `submit respawn=true` begins again."};
  std::vector<std::string> news;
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
