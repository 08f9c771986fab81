/*
 * Fills the server's content with the animal pack. init hands the server to one register function
 * per animal group, then to two optional ones that a setting can switch off, all between building
 * a CustomSpawn and applying it. add_shot serves those functions: it builds a Shot, whose damage
 * is the same for players and mobs.
 */
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;

namespace {

struct Shot final : critterkit::Arrow {
  Shot(std::string_view texture, double damage, double speed) : damage(damage) {
    properties.visual = "sprite";
    properties.visual_size = {0.5, 0.5, 0.5};
    properties.textures = {std::string(texture)};
    velocity = speed;
  }
  double damage;
  void hit_player(Player& player) override { strike(player.ref(), damage); }
  void hit_mob(const ObjectRef& mob) override { strike(mob, damage); }
};

}  // namespace

void add_shot(Server& server, std::string_view name, double damage, double velocity) {
  const std::string shot(name);
  // "pooball" becomes the entity ":beastmere:pooball" with the picture "beastmere_pooball.png";
  // the animal tables refer to it as "beastmere:pooball", without the leading colon.
  server.content.register_entity(":beastmere:" + shot, Shot("beastmere_" + shot + ".png", damage, velocity));
}

void init(Server& server) {
  critterkit::CustomSpawn rules(server, "beastmere");
  register_grazers(server);
  register_yak(server);
  register_mammals(server);
  register_birds(server);
  register_eggs(server);
  register_swimmers(server);
  register_insects(server);
  register_reptiles(server);
  register_termites(server);
  if (server.settings.get_bool("beastmere.tundravegetation", true)) register_shrubs(server);
  if (server.settings.get_bool("beastmere.trophies", true)) register_trophies(server);
  rules.apply();
  server.print("[MOD] Critterkit Animals loaded");
}

}  // namespace beastmere
