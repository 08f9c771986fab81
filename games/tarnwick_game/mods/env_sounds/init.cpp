/*
 * Plays the sound of nearby water and lava to each player, once on joining and then at a fixed
 * interval. play_around looks for the liquids in a cube around the player's eyes and plays at most
 * one sound per ambience, placed at the middle of the nodes found and louder the more there are.
 */
#include "env_sounds/env_sounds.h"

namespace env_sounds {
namespace {

using namespace engine;

constexpr double kInterval = 3.5;
constexpr int kRadius = 8;

struct Trigger {
  std::string_view node;
  double gain;  // of each
};
struct Ambience {
  std::string_view sound;
  // The base is added once if any trigger is near; the other value caps the total.
  double base_gain, most_gain;
  std::vector<Trigger> triggers;
};

void play_around(Server& server, const std::vector<Ambience>& ambiences, const NameList& nodes, Player& player) {
  const Vec3 eyes = player.eye_pos(), reach{kRadius, kRadius, kRadius};
  // One search serves all ambiences, which then pick their own nodes from the result.
  const auto found = server.world.nodes_by_name(eyes - reach, eyes + reach, nodes);
  for (const Ambience& ambience : ambiences) {
    Vec3 sum;
    double count = 0, gain = ambience.base_gain;
    for (const Trigger& trigger : ambience.triggers) {
      const auto here = found.find(trigger.node);
      if (here == found.end()) continue;
      for (const Pos pos : here->second) sum += pos;
      count += double(here->second.size());
      gain += trigger.gain * double(here->second.size());
    }
    // Without nodes there is no mean position to divide out, and the base gain alone must not be
    // heard.
    if (count == 0) continue;
    server.play_sound(std::string(ambience.sound),
                      {.pos = sum / count, .to_player = player.name(), .gain = std::min(gain, ambience.most_gain)},
                      true);
  }
}

}  // namespace

void init(Server& server) {
  std::vector<Ambience> ambiences = {
      {"env_sounds_water", 0.04, 0.4, {{"default:water_flowing", 0.004}, {"default:river_water_flowing", 0.004}}},
      {"env_sounds_lava", 0, 0.6, {{"default:lava_source", 0.008}, {"default:lava_flowing", 0.002}}},
  };
  // Index 0 is the water entry. The addition has to come before the node list and the callback are
  // made, as both copy from ambiences.
  if (server.settings.get_bool("river_source_sounds", false))
    ambiences[0].triggers.push_back({"default:river_water_source", 0.004});
  NameList nodes;
  for (const Ambience& ambience : ambiences)
    for (const Trigger& trigger : ambience.triggers) nodes.add(trigger.node);

  // The lists are captured by value because they are local to init, while the callbacks live on.
  const auto play = [&server, ambiences, nodes](Player& player) { play_around(server, ambiences, nodes, player); };
  server.on_join([play](Player& player, std::optional<int64_t>) { play(player); });
  server.every(
      kInterval,
      [&server, play] {
        for (Player* const player : server.get_connected_players()) play(*player);
      },
      0);
}

}  // namespace env_sounds
