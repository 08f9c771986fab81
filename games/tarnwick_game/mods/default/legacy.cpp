/*
 * Keeps old names and functions working by pointing them at the present ones. `add_legacy` runs
 * late in `init`, since it reads the finished forms, chest functions and liquids.
 */
#include "default/legacy.h"

#include "default/parts.h"

namespace default_ {

void register_aliases(Server&) {}  // no item of this game has had another name yet

void add_player_names(Server& server) {
  auto* const api = server.packages.find<player_api::PlayerApi>();
  if (!api) return;
  auto& names = server.packages.add<LegacyPlayerNames>();
  // The two maps are shared by address, so changes show under both names. The functions are
  // copied, so one replaced in `player_api` later is not followed here.
  names.registered_player_models = &api->registered_models;
  names.player_attached = &api->player_attached;
  names.player_register_model = api->register_model;
  names.player_get_animation = api->get_animation;
  names.player_set_model = api->set_model;
  names.player_set_textures = api->set_textures;
  names.player_set_animation = api->set_animation;
}

void add_legacy(Server& server, Default& default_) {
  add_player_names(server);
  default_.gui_suvival_form = default_.gui_survival_form;
  default_.register_chest = default_.chest.register_chest;
  // Both liquids must be registered by now, as the result of `find` is used directly.
  default_.WATER_VISC = server.content.find("default:water_source")->liquid_viscosity;
  default_.LAVA_VISC = server.content.find("default:lava_source")->liquid_viscosity;

  default_.register_falling_node = [&server](const std::string& nodename, const std::string&) {
    server.log.error("called by the package " + server.content.current_package);
    server.log.error("WARNING: default.register_falling_node is deprecated");
    // Once the content is frozen the call only logs; before that it adds the group, and only to a
    // name that is a node.
    if (server.content.frozen()) return;
    if (ItemDef* const def = server.content.edit(nodename); def && def->is_node()) def->groups.set("falling_node", 1);
  };
  default_.spawn_falling_node = [&server](Pos pos, const std::string&) { server.fall_at(pos); };
  default_.intersects_protection = [&server](Pos minp, Pos maxp, const std::string& player_name, int interval) {
    server.log.warning("default.intersects_protection() is deprecated, use tarnwick.is_area_protected() instead.");
    return server.is_area_protected(minp, maxp, player_name, interval);
  };
}

}  // namespace default_
