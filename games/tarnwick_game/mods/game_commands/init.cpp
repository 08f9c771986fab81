/*
 * Registers the killme command, which kills the calling player if damage is enabled and otherwise
 * goes straight to the respawn callbacks.
 */
#include "game_commands/game_commands.h"

namespace game_commands {

using namespace engine;

void init(Server& server) {
  const Translator t("game_commands");
  server.content.register_command("killme",
                                  {.description = t("Kill yourself to respawn"),
                                   .func = [&server, t](const std::string& name, const std::string&) -> CommandAnswer {
                                     // Null if no such player is online.
                                     Player* const player = server.get_player_by_name(name);
                                     if (!player) return {false, t("You need to be online to be killed!")};
                                     // Damage counts as enabled when the setting is absent.
                                     if (server.settings.get_bool("enable_damage", true)) {
                                       player->set_hp(0);
                                       return {true, {}};
                                     }
                                     // Without damage, callbacks are tried in order until one
                                     // returns true, meaning it handled the respawn; later ones
                                     // aren't called.
                                     for (const auto& callback : server.on_respawn)
                                       if (callback.call(*player)) return {true, {}};
                                     return {false, t("No static_spawnpoint defined")};
                                   }});
}

}  // namespace game_commands
