/*
 * Gives a player zoom according to what he carries and whether he is in creative mode. One slot
 * works out the value; it is called through keep_fresh and when the binoculars are used. It reads
 * the main inventory list anew each time, so nothing is remembered between calls.
 */
#include "binoculars/binoculars.h"
#include "player_api/player_api.h"

namespace binoculars {
using namespace engine;

void init(Server& server) {
  auto& binoculars = server.packages.add<Binoculars>();
  binoculars.update_player_property = [&server](Player& player) {
    const bool carried = player.inventory()->contains("main", "binoculars:binoculars");
    // Binoculars come first, so a creative player who carries them gets 10, the narrower view, and
    // not 15. With neither, 0 turns zoom off.
    const double zoom = carried ? 10 : server.hooks.is_creative(player.name()) ? 15 : 0;
    if (player.properties().zoom_fov != zoom) player.properties().zoom_fov = zoom;
  };
  player_api::keep_fresh(server, 4.7, [&binoculars](Player& player) { binoculars.update_player_property(player); });

  const Translator t("binoculars");
  server.content.register_craft_item(
      "binoculars:binoculars",
      {.description = t("Binoculars") + "\n" + t("Use with 'Zoom' key"),
       .inventory_image = "binoculars_binoculars.png",
       .groups = "tool=1",
       .stack_max = 1,
       .on_use = [&binoculars](ItemStack, Actor* user, const Pointed&) -> std::optional<ItemStack> {
         // Using them brings the zoom up to date at once.
         if (Player* const player = as_player(user)) binoculars.update_player_property(*player);
         return {};
       }});
  server.hooks.register_craft(shaped("binoculars:binoculars",
                                     "default:obsidian_glass - default:obsidian_glass / "
                                     "default:bronze_ingot default:bronze_ingot default:bronze_ingot / "
                                     "default:obsidian_glass - default:obsidian_glass"));
}

}  // namespace binoculars
