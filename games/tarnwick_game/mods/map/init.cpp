/*
 * Decides who may use the minimap and the radar, and registers the mapping kit. The rule sits in a
 * slot that runs on joining, every 5.3 seconds and whenever the kit is used, so the flags catch up
 * with inventory and creative standing.
 */
#include "map/map.h"
#include "player_api/player_api.h"

namespace map {

using namespace engine;

void init(Server& server) {
  auto& map = server.packages.add<Map>();
  map.update_hud_flags = [&server](Player& player) {
    const bool creative = server.hooks.is_creative(player.name());
    // Both flags are written each time, so they also go off when the kit or creative standing is
    // lost.
    player.hud_flags["minimap"] = creative || player.inventory()->contains("main", "map:mapping_kit");
    player.hud_flags["radar"] = creative;
  };
  // Calls through the slot, so that a wrap added later takes effect here too.
  player_api::keep_fresh(server, 5.3, [&map](Player& player) { map.update_hud_flags(player); });

  const Translator t("map");
  server.content.register_craft_item(
      "map:mapping_kit", {.description = t("Mapping Kit") + "\n" + t("Use with 'Minimap' key"),
                          .inventory_image = "map_mapping_kit.png",
                          .groups = "flammable=3 tool=1",
                          .stack_max = 1,
                          .on_use = [&map](ItemStack, Actor* user, const Pointed&) -> std::optional<ItemStack> {
                            if (Player* const player = as_player(user)) map.update_hud_flags(*player);
                            return {};
                          }});
  server.hooks.register_craft(shaped("map:mapping_kit",
                                     "default:glass default:paper group:stick / "
                                     "default:steel_ingot default:paper default:steel_ingot / "
                                     "group:wood default:paper dye:black"));
  server.hooks.register_craft(fuel("map:mapping_kit", 5));
}

}  // namespace map
