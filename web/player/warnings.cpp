// What hurts players, and what killed them, in words that help.
#include "web/player/warnings.h"

#include <cmath>
#include <numbers>

#include "player_api/player_api.h"

namespace web {
namespace {

constexpr size_t kMostWarnings = 5;

struct Cause {
  std::string_view type, hurts, kills;
};
constexpr Cause kCauses[] = {
    {"fall", "That was a long fall", "You fell from too high up"},
    {"drown", "You are drowning: swim up!", "You drowned"},
    {"node_damage", "@ hurts you: get away from it!", "@ killed you"},
    {"punch", "", "@ killed you"},
    {"explosion", "", "An explosion killed you"},
};

/// What a player hasn't been told yet.
struct Harm {
  std::vector<std::string> warnings;
  std::string last_words;
  bool carried = false;    // he had things when he died
  int64_t warned_at = -1;  // game time in seconds: the same harm comes each second
};

std::string name_of(const Server& server, const HealthReason& reason) {
  if (reason.object.is_player()) return reason.object.player_name();
  if (reason.object) return plain_name(reason.object.entity_name());
  const ItemDef* const node = server.content.find(reason.node);
  return node ? strip_escapes(node->description) : "Something";
}

void warn(Player& player, std::string text) {
  auto& warnings = player.extensions.get<Harm>().warnings;
  if (warnings.size() < kMostWarnings) warnings.push_back(std::move(text));
}

std::string side_of(const Player& player, Vec3 pos) {
  constexpr std::string_view kSides[] = {"ahead", "the left", "behind", "the right"};
  const double turn = dir_yaw(pos - player.ref().pos()) - player.look_yaw;
  return std::string(kSides[std::lround(turn / (std::numbers::pi / 2)) & 3]);
}

}  // namespace

std::string plain_name(std::string_view entity) {
  std::string name(entity.substr(entity.find(':') + 1));
  std::replace(name.begin(), name.end(), '_', ' ');
  if (!name.empty()) name[0] = char(std::toupper(uint8_t(name[0])));
  return name;
}

void watch_harm(Server& server) {
  if (auto* const players = server.packages.find<player_api::PlayerApi>())
    players->on_attacked.wrap([](const auto& former, Player& player, const ObjectRef& attacker) {
      former(player, attacker);
      warn(player, plain_name(attacker.entity_name()) + " comes for you from " + side_of(player, attacker.pos()) + '!');
    });
  server.on_health_change([&server](Player& player, int change, const HealthReason& reason) {
    if (change >= 0) return;
    Harm& harm = player.extensions.get<Harm>();
    const bool deadly = player.hp() + change <= 0;
    harm.last_words.clear();
    harm.carried = !player.inventory()->is_empty("main");
    for (const Cause& cause : kCauses) {
      if (cause.type != reason.type) continue;
      std::string text = replace_all(std::string(deadly ? cause.kills : cause.hurts), "@", name_of(server, reason));
      if (!deadly && reason.object.is_player())
        text = name_of(server, reason) + " hits you from " + side_of(player, reason.object.pos()) + '!';
      if (deadly)
        harm.last_words = std::move(text);
      else if (const auto now = int64_t(server.game_time());
               !text.empty() && (harm.warned_at < 0 || now > harm.warned_at + 5))
        harm.warned_at = now, warn(player, std::move(text));
    }
  });
}

json take_warnings(Player& player) {
  Harm* const harm = player.extensions.find<Harm>();
  return harm && !harm->warnings.empty() ? json(std::exchange(harm->warnings, {})) : json::array();
}
std::string last_words(Player& player) {
  const Harm* const harm = player.extensions.find<Harm>();
  if (!harm) return {};
  if (!harm->carried || !player.inventory()->is_empty("main")) return harm->last_words;
  return harm->last_words + (harm->last_words.empty() ? "" : ". ") + "What you carried lies where you fell.";
}

}  // namespace web
