/*
 * Keeps one home position for each player and lets them return to it by chat command. New homes
 * live in the player's own metadata; homes from the older world file are read once at start and
 * serve as a fallback until that player sets a new one. The commands are thin wrappers round the
 * package's slots, which find the player by name and fail when there is none.
 */
#include "beds/beds.h"
#include "player_api/player_api.h"
#include "sethome/sethome.h"

namespace sethome {
namespace {

using namespace engine;

constexpr const char* kHome = "sethome:home";
constexpr const char* kOldHomes = "homes";

}  // namespace

void init(Server& server) {
  auto& sethome = server.packages.add<Sethome>();
  // Shared by the set and get closures, so an entry erased by one is gone for the other at once.
  const auto old_homes = std::make_shared<player_api::Places>(player_api::read_places(server, kOldHomes, false));

  sethome.set = [&server, old_homes](const std::string& name, std::optional<Vec3> pos) {
    Player* const player = server.get_player_by_name(name);
    if (!player || !pos) return false;
    player->meta().set(kHome, pos_text(*pos));
    // Runs after the new home is stored. The file is rewritten just when the name had an old
    // entry.
    if (old_homes->erase(name) > 0) player_api::write_places(server, kOldHomes, *old_homes);
    return true;
  };
  sethome.get = [&server, old_homes](const std::string& name) -> std::optional<Vec3> {
    Player* const player = server.get_player_by_name(name);
    if (!player) return {};
    // Text that doesn't parse counts as no home here, and the search goes on to the old homes.
    if (const auto pos = parse_pos(player->meta().get(kHome))) return pos;
    const auto old = old_homes->find(name);
    return old == old_homes->end() ? std::nullopt : std::optional(old->second);
  };
  sethome.go = [&server, &sethome](const std::string& name) {
    const auto pos = sethome.get(name);
    if (!pos) return false;
    // Can't be null: get gives a position just for a player it has found.
    Player& player = *server.get_player_by_name(name);
    beds::set_free(server, player);
    player.set_pos(*pos);
    return true;
  };

  const Translator t("sethome");
  server.content.register_privilege("home",
                                    {.description = t("Can use /sethome and /home"), .singleplayer_default = false});
  server.content.register_command(
      "home", {.description = t("Teleport you to your home point"),
               .privileges = "home",
               .func = [&server, &sethome, t](const std::string& name, const std::string&) -> CommandAnswer {
                 // Checked first, so that a failure of go below can only mean that there is no
                 // home.
                 if (!server.get_player_by_name(name)) return {false, t("This command can only be executed in-game!")};
                 if (sethome.go(name)) return {true, t("Teleported to home!")};
                 return {false, t("Set a home using /sethome")};
               }});
  server.content.register_command(
      "sethome", {.description = t("Set your home point"),
                  .privileges = "home",
                  .func = [&server, &sethome, t](const std::string& name, const std::string&) -> CommandAnswer {
                    Player* const player = server.get_player_by_name(name);
                    if (player && sethome.set(name, player->pos())) return {true, t("Home set!")};
                    return {false, t("Player not found!")};
                  }});
}

}  // namespace sethome
