/*
 * Plays a tool's sound to the player who crafts with it or scrapes, and keeps that player from
 * hearing another until its time is up. `current_sounds` holds the seconds left by player name:
 * `play_tool` adds an entry, and the server step counts it down and removes it.
 */
#include "furnex/decor_api/decor.h"

namespace furnex {
namespace {

struct Tool {
  std::string_view name;
  double seconds;  // for which its user hears no other
};
// The order must match `ToolSound`, which is cast to and from an index into this table.
constexpr Tool kTools[] = {{"saw", 3}, {"steel_scissors", 2}, {"hammer", 1}, {"scraping", 4}};

/// The first tool on the grid is heard.
void hear_crafting(Server& server, const Player& player, const std::vector<ItemStack>& grid) {
  for (const ItemStack& stack : grid)
    for (size_t i = 0; i < std::size(kTools); ++i)
      if (stack.name() == "furnex:" + std::string(kTools[i].name))
        return play_tool(server, player.name(), ToolSound(i));
}

}  // namespace

void play_tool(Server& server, const std::string& player, ToolSound sound) {
  const Tool& tool = kTools[size_t(sound)];
  // `emplace` changes nothing when the player has an entry, so a hammer during a saw's 3 seconds
  // stays silent and doesn't prolong them.
  if (!server.packages.get<Furnex>().current_sounds.emplace(player, tool.seconds).second) return;
  server.play_sound("furnex_" + std::string(tool.name), {.to_player = player}, true);
}

void add_tool_sounds(Server& server) {
  server.on_item_crafted([&server](ItemStack&, Player& player, const std::vector<ItemStack>& old_grid, Inventory&) {
    hear_crafting(server, player, old_grid);
    return std::optional<ItemStack>();
  });
  server.on_step([&server](double dtime) {
    auto& sounds = server.packages.get<Furnex>().current_sounds;
    // The small tolerance absorbs rounding: thirty steps of 0.1 may not bring 3 to exactly 0.
    for (const Player* const player : server.get_connected_players())
      if (const auto at = sounds.find(player->name()); at != sounds.end() && (at->second -= dtime) < 1e-6)
        sounds.erase(at);
  });
}

void wear_scraper(Server& server, Actor& user) {
  ItemStack scraper = user.wielded_item();
  // Whole-number division gives 1310 a use, so fifty uses add up to 65500. The stack is a copy and
  // has to be put back into the hand.
  scraper.add_wear(server.content, 65535 / 50);
  user.set_wielded_item(scraper);
  play_tool(server, user.name(), ToolSound::scraping);
}

}  // namespace furnex
