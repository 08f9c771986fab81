/*
 * Adds butterflies in three colours and scatters them over flowery grassland and forest. Each
 * colour is registered through the shared insect code of fireflies, with a visible and a hidden
 * node. The visible names are gathered on the way, so that one decoration can place any of the
 * colours.
 */
#include "butterflies/butterflies.h"
#include "fireflies/fireflies.h"

namespace butterflies {

void init(engine::Server& server) {
  const engine::Translator t("butterflies");
  constexpr std::pair<const char*, const char*> kColors[] = {
      {"white", "White Butterfly"}, {"red", "Red Butterfly"}, {"violet", "Violet Butterfly"}};
  engine::NameList all;
  for (const auto& [color, description] : kColors) {
    const std::string name = "butterfly_" + std::string(color);
    all.add("butterflies:" + name);
    // For "red" this makes butterflies:butterfly_red and butterflies:hidden_butterfly_red. They
    // show from light 11 upwards.
    fireflies::register_insect(server, {.name = "butterflies:" + name,
                                        .hidden_name = "butterflies:hidden_" + name,
                                        .description = t(description),
                                        .hidden_description = "",
                                        .texture = "butterflies_" + name,
                                        .cycle = 3,
                                        .visible_at = [](int light) { return light >= 11; }});
  }
  // Needs a flower nearby, and sits two nodes higher than usual, above the plants.
  server.content.register_decoration({.name = "butterflies:butterfly",
                                      .place_on = "default:dirt_with_grass",
                                      .sidelen = 80,
                                      .fill_ratio = 0.005,
                                      .biomes = "grassland deciduous_forest",
                                      .y_min = 1,
                                      .spawn_by = "group:flower",
                                      .num_spawn_by = 1,
                                      .place_offset_y = 2,
                                      .decoration = all});
  // Refers to the decoration by name, so the two strings must stay the same.
  fireflies::wake_generated(server, {{"butterflies:butterfly", 3}});
}

}  // namespace butterflies
