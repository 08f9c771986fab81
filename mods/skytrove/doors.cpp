/*
 * Gives each wood in a table a trapdoor and a door, both registered through the doors package. A
 * row supplies the names, the tree whose planks and trunk are the material, and the stem of the
 * picture names. The trapdoor's recipe is registered separately here, while the door carries its
 * recipe inside its definition.
 */
#include "doors/doors.h"

#include "skytrove/parts.h"

namespace skytrove {
namespace {

/// A door and a trapdoor of each wood.
struct WoodRow {
  // The names are kept apart because they often differ: the key coldsteppe goes with the tree
  // coldsteppe_pine and the texture coldsteppe1. The tree has to be one whose "_wood" and "_trunk"
  // nodes exist.
  std::string_view key, name, tree, texture;
};
constexpr WoodRow kWoods[] = {
    {"clubmoss", "Clubmoss", "paleojungle_clubmoss", "clubmoss"},
    {"coldsteppe", "Red Pine", "coldsteppe_pine", "coldsteppe1"},
    {"coldsteppe2", "Norway Spruce", "coldsteppe_pine2", "coldsteppe2"},
    {"coldsteppe3", "Siberian Larix", "coldsteppe_pine3", "coldsteppe3"},
    {"conifere", "Conifere", "paleojungle_conifere", "conifere"},
    {"joshua", "Joshua", "paleodesert_joshua", "joshua"},
    {"paleooak", "Paleo Oak", "giantforest_paleooak", "paleooak"},
    {"paleopalm", "Paleo Palm", "paleojungle_paleopalm", "paleopalm"},
    {"paleopine", "Paleo Pine", "paleodesert_paleopine", "paleopine"},
    {"paleoredwood", "Paleo Redwood", "giantforest_paleoredwood", "redwood"},
};
constexpr double kGainOpen = 0.06, kGainClose = 0.13;

void register_doors_of(Server& server, const WoodRow& row) {
  const auto& doors = server.packages.get<doors::Doors>();
  const std::string key(row.key), name(row.name), texture(row.texture);
  const std::string wood = full_name(row.tree) + "_wood", trunk = full_name(row.tree) + "_trunk";
  const std::string trapdoor = "skytrove:" + key + "_trapdoor", front = picture(texture + "_trapdoor");
  doors.register_trapdoor(trapdoor, {.node = {.description = translate(name + " Trapdoor"),
                                              .inventory_image = front,
                                              .wield_image = front,
                                              .groups = "choppy=2 oddly_breakable_by_hand=2 flammable=2 door=1"},
                                     .tile_front = front,
                                     .tile_side = picture(texture + "_trapdoor_side"),
                                     .gain_open = kGainOpen,
                                     .gain_close = kGainClose});
  const std::string row_of_wood = wood + " " + wood;
  // A slash ends a row of the grid. The trapdoor takes three wood over wood, trunk, wood: five
  // wood and one trunk for two trapdoors. The door below takes four wood and two trunks, with the
  // trunks in the middle row.
  server.hooks.register_craft(
      engine::shaped(trapdoor + " 2", row_of_wood + " " + wood + " / " + wood + " " + trunk + " " + wood));

  doors::DoorDef door{.node = {.description = translate(name + " Door"),
                               .inventory_image = picture("item_" + texture + "_door"),
                               .groups = "node=1 choppy=2 oddly_breakable_by_hand=2 flammable=2"},
                      .gain_open = kGainOpen,
                      .gain_close = kGainClose,
                      .recipe = row_of_wood + " / " + trunk + " " + trunk + " / " + row_of_wood};
  door.node.tiles = {engine::Tile(picture(texture + "_door"), true)};
  // The door is registered under a plain name with an underscore, while the trapdoor above passes
  // a full name with a colon.
  doors.register_("skytrove_" + key + "_door", std::move(door));
}

}  // namespace

void register_doors(Server& server) {
  for (const WoodRow& row : kWoods) register_doors_of(server, row);
}

}  // namespace skytrove
