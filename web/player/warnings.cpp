// What hurts players, and what killed them, in words that help.
#include "web/player/warnings.h"

#include <cmath>
#include <numbers>

#include "player_api/player_api.h"

namespace web {
namespace {

// Nobody may be asking for the warnings, so the list stops growing here: a sixth is dropped and
// the five earlier ones stay.
constexpr size_t kMostWarnings = 5;

// One row for a type of harm. In the sentences `@` stands for the culprit, and an empty `hurts`
// means that this table gives no warning for it, only last words.
struct Cause {
  std::string_view type, hurts, kills;
};
constexpr Cause kCauses[] = {
    {"fall", "That was a long fall", "You fell to your death"},
    {"drown", "You're drowning: swim up!", "You drowned"},
    {"node_damage", "Get out of the @!", "The @ killed you"},
    {"punch", "", "You were killed by @"},
    {"explosion", "", "You were blown up"},
};

/// What a player hasn't been told yet.
struct Harm {
  std::vector<std::string> warnings;
  std::string last_words;
  bool carried = false;    // he had things when he died
  int64_t warned_at = -1;  // game time in seconds: the same harm comes each second
};

/// "polar bear", "lava"
std::string word_for(const Server& server, std::string_view thing) {
  // Where the description is just the name again, the name itself is made readable. "Lava Source"
  // becomes "lava source" and then "lava", so still and flowing liquid get the same word.
  const std::string name = strip_escapes(ItemStack(thing).short_description(server.content));
  return replace_all(replace_all(lower(name == thing ? plain_name(thing) : name), " source", ""), "flowing ", "");
}
std::string somebody(const Server& server, const ObjectRef& object) {
  if (object.is_player()) return object.player_name();
  const std::string word = word_for(server, object.entity_name());
  return (word.find_first_of("aeiou") == 0 ? "an " : "a ") + word;
}
std::string culprit(const Server& server, const HealthReason& reason) {
  if (reason.object) return somebody(server, reason.object);
  return reason.node.empty() ? "something" : word_for(server, reason.node);
}

void warn(Player& player, std::string text) {
  auto& warnings = player.extensions.get<Harm>().warnings;
  if (warnings.size() < kMostWarnings) warnings.push_back(std::move(text));
}

std::string side_of(const Player& player, Vec3 pos) {
  constexpr std::string_view kSides[] = {"the front", "the left", "behind", "the right"};
  const double turn = dir_yaw(pos - player.ref().pos()) - player.look_yaw;
  // Rounds to the nearest quarter turn, and `& 3` drops whole turns and negative signs: a quarter
  // to the right is -1, which becomes 3, "the right".
  return std::string(kSides[std::lround(turn / (std::numbers::pi / 2)) & 3]);
}

}  // namespace

std::string plain_name(std::string_view entity) {
  // Without a colon `find` gives `npos`, and adding 1 wraps round to 0, so the whole name is kept.
  std::string name(entity.substr(entity.find(':') + 1));
  std::replace(name.begin(), name.end(), '_', ' ');
  if (!name.empty()) name[0] = char(std::toupper(uint8_t(name[0])));
  return name;
}

void watch_harm(Server& server) {
  if (auto* const players = server.packages.find<player_api::PlayerApi>())
    players->on_attacked.wrap([&server](const auto& former, Player& player, const ObjectRef& attacker) {
      // What was there before runs first, so wrapping adds the warning and takes nothing away.
      former(player, attacker);
      std::string text = somebody(server, attacker);
      text[0] = 'A';
      warn(player, text + " is coming for you from " + side_of(player, attacker.pos()) + '!');
    });
  server.on_health_change([&server](Player& player, int change, const HealthReason& reason) {
    if (change >= 0) return;
    server.play_sound({"player_damage", 0.6}, {.object = player.ref(), .max_hear_distance = 16}, true);
    Harm& harm = player.extensions.get<Harm>();
    // The change is added here because `hp()` is read as still without it: 3 points and a change
    // of -4 make -1, which is deadly.
    const bool deadly = player.hp() + change <= 0;
    // Cleared at each harm, so that a death of a type that isn't in the table doesn't repeat words
    // from an earlier one.
    harm.last_words.clear();
    // Noted now, for `last_words` to compare with what he has left when it is asked.
    harm.carried = !player.inventory()->is_empty("main");
    for (const Cause& cause : kCauses) {
      if (cause.type != reason.type) continue;
      std::string text = replace_all(std::string(deadly ? cause.kills : cause.hurts), "@", culprit(server, reason));
      if (!deadly && reason.object.is_player())
        text = reason.object.player_name() + " hits you from " + side_of(player, reason.object.pos()) + '!';
      if (deadly)
        harm.last_words = std::move(text);
      else if (const auto now = int64_t(server.game_time());
               !text.empty() && (harm.warned_at < 0 || now > harm.warned_at + 5)) {
        // Set only when something is really said. After a warning at second 100 the next can come
        // at 106, whatever the type of harm, while deadly harm is never held back by this.
        harm.warned_at = now;
        warn(player, std::move(text));
      }
    }
  });
}

json take_warnings(Player& player) {
  // `find` instead of `get`, so that asking makes no record for somebody who was never harmed.
  Harm* const harm = player.extensions.find<Harm>();
  return harm && !harm->warnings.empty() ? json(std::exchange(harm->warnings, {})) : json::array();
}
std::string last_words(Player& player) {
  const Harm* const harm = player.extensions.find<Harm>();
  if (!harm) return {};
  // The sentence about his things is added only if he had some at the last harm and his main list
  // is empty now.
  if (!harm->carried || !player.inventory()->is_empty("main")) return harm->last_words;
  return harm->last_words + (harm->last_words.empty() ? "" : ". ") + "Your things lie where you died.";
}

}  // namespace web
