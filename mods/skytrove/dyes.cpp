/*
 * Lets plants and nuts of several lands be crafted into dyes, one shaped recipe for each row of a
 * table that pairs a bare item key with a colour.
 */
#include "skytrove/parts.h"

namespace skytrove {
namespace {

constexpr std::pair<std::string_view, std::string_view> kDyes[] = {
    {"coldsteppe_grass1", "brown"},   {"coldsteppe_grass2", "brown"},
    {"coldsteppe_grass3", "black"},   {"coldsteppe_bulbouschervil_plant", "yellow"},
    {"giantforest_grass", "white"},   {"giantforest_grass2", "blue"},
    {"giantforest_grass3", "yellow"}, {"giantforest_oaknut", "brown"},
    {"puzzlegrass", "cyan"},          {"puzzlegrass_top", "cyan"},
};

}  // namespace

void register_dyes(Server& server) {
  // One plant yields two dyes: coldsteppe_grass3 gives "dye:black 2".
  for (const auto& [plant, colour] : kDyes)
    server.hooks.register_craft(engine::shaped("dye:" + std::string(colour) + " 2", full_name(plant)));
}

}  // namespace skytrove
