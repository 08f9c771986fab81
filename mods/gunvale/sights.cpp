// What shooters see: the scope, and a mark when they have hit.
#include "binoculars/binoculars.h"
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

constexpr std::string_view kNothing = "gunvale_empty_icon.png";

// Kept with each player. The two numbers are the ids that `add_hud` gave when the player joined.
struct Sights {
  int marker = 0, scope = 0;
  double zoom = 0;  // of the scoped weapon in hand
};

// Passes over an element that doesn't exist and doesn't write a text that is already there, so it
// can be called again and again.
void show(Player& player, int element, std::string_view image) {
  HudElement* const hud = player.hud(element);
  if (hud && hud->text != image) hud->text = image;
}

}  // namespace

void aim(Server& server, Player& player, double weapon_zoom) {
  Sights& sights = player.extensions.get<Sights>();
  show(player, sights.scope, weapon_zoom > 0 && player.held.zoom ? "gunvale_scopehud.png" : kNothing);
  if (sights.zoom == weapon_zoom) return;
  // Has to be stored before the update below, because the wrapped function reads the zoom from
  // here.
  sights.zoom = weapon_zoom;
  server.packages.get<binoculars::Binoculars>().update_player_property(player);
}

void mark_hit(Player& shooter, bool critical) {
  show(shooter, shooter.extensions.get<Sights>().marker, critical ? "gunvale_crithit.png" : "gunvale_hit.png");
}

void add_sights(Server& server) {
  // A scoped weapon decides the view; without one the former function does, so that binoculars
  // work as before.
  server.packages.get<binoculars::Binoculars>().update_player_property.wrap([](const auto& former, Player& player) {
    const double zoom = player.extensions.get<Sights>().zoom;
    if (zoom > 0)
      player.properties().zoom_fov = zoom;
    else
      former(player);
  });
  server.on_join([](Player& player, std::optional<int64_t>) {
    Sights& sights = player.extensions.get<Sights>();
    const HudElement middle{.type = "image", .position_x = 0.5, .position_y = 0.5, .text = std::string(kNothing)};
    HudElement marker = middle, scope = middle;
    marker.scale_x = marker.scale_y = 2;
    scope.scale_x = scope.scale_y = -100;  // percent of the screen
    sights.marker = player.add_hud(marker);
    sights.scope = player.add_hud(scope);
  });
  // One beat clears the marks of all players, so a mark stays for up to about a second, depending
  // on when the hit fell.
  server.on_step([&server, passed = 0.0](double dtime) mutable {
    passed += dtime;
    const auto players = server.get_connected_players();
    // The small tolerance lets ten steps of 0.1, which add up to slightly less than 1, count as a
    // second.
    if (passed < 1 - 1e-9 || players.empty()) return;
    passed = 0;
    for (Player* const player : players) show(*player, player->extensions.get<Sights>().marker, kNothing);
  });
}

}  // namespace gunvale
