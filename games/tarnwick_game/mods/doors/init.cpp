/*
 * Sets up the package and fills it with the standard doors, trapdoors and fence gates. `init`
 * first has the registrars put functions into the slots of `Doors`, and then `register_base_doors`
 * calls those slots for the rows of two constant tables, so that order must hold. Trapdoors are
 * written out one by one in `register_trapdoors`, since they differ in more than a table row would
 * show. Recipes and fuels are registered along with them.
 */
#include "doors/parts.h"

namespace doors {
namespace {

using namespace engine;
using Sounds = Slot<NodeSounds(NodeSounds)> default_::Default::*;

// One row per standard door. `name` goes into the node name as well as the image names: "wood"
// gives "door_wood", "doors_item_wood.png" and "doors_door_wood.png". `sounds` is a pointer to a
// member, so the table can be constant while the sounds are fetched from the live package at
// registration.
struct DoorRow {
  std::string_view name, description, groups, material;
  Sounds sounds;
  std::string_view sound_prefix;  // of the opening and closing sounds
  double gain_open, gain_close;
  bool locked = false, culled = false;
};
constexpr DoorRow kDoors[] = {
    {"wood", "Wooden Door", "node=1 choppy=2 oddly_breakable_by_hand=2 flammable=2", "group:wood",
     &default_::Default::node_sound_wood_defaults, "doors_door", 0.06, 0.13, false, true},
    {"steel", "Steel Door", "node=1 cracky=1 level=2", "default:steel_ingot",
     &default_::Default::node_sound_metal_defaults, "doors_steel_door", 0.2, 0.2, true, true},
    {"glass", "Glass Door", "node=1 cracky=3 oddly_breakable_by_hand=3", "default:glass",
     &default_::Default::node_sound_glass_defaults, "doors_glass_door", 0.3, 0.25},
    {"obsidian_glass", "Obsidian Glass Door", "node=1 cracky=3", "default:obsidian_glass",
     &default_::Default::node_sound_glass_defaults, "doors_glass_door", 0.3, 0.25},
};

// `wood` also names the material and its texture: "pine_wood" stands for "default:pine_wood" and
// "default_pine_wood.png".
struct GateRow {
  std::string_view wood, description, groups;
  double burntime;
};
constexpr GateRow kGates[] = {
    {"wood", "Apple Wood Fence Gate", "choppy=2 oddly_breakable_by_hand=2 flammable=2", 7},
    {"acacia_wood", "Acacia Wood Fence Gate", "choppy=2 oddly_breakable_by_hand=2 flammable=2", 8},
    {"junglewood", "Jungle Wood Fence Gate", "choppy=2 oddly_breakable_by_hand=2 flammable=2", 9},
    {"pine_wood", "Pine Wood Fence Gate", "choppy=3 oddly_breakable_by_hand=2 flammable=3", 6},
    {"aspen_wood", "Aspen Wood Fence Gate", "choppy=3 oddly_breakable_by_hand=2 flammable=3", 5},
};

void register_trapdoors(Server& server, const Doors& doors, const default_::Default& default_) {
  // Fills in what both kinds share. The front image also serves as the item's, and the edge has
  // its own with "_side" added. Protection, sounds and gains keep their defaults until set below.
  const auto trapdoor = [](std::string_view description, const std::string& image, std::string_view groups) {
    TrapdoorDef def{.node = {.description = t(description),
                             .inventory_image = image + ".png",
                             .wield_image = image + ".png",
                             .groups = groups},
                    .tile_front = image + ".png",
                    .tile_side = image + "_side.png"};
    return def;
  };
  TrapdoorDef wood =
      trapdoor("Wooden Trapdoor", "doors_trapdoor", "choppy=2 oddly_breakable_by_hand=2 flammable=2 door=1");
  wood.gain_open = 0.06;
  wood.gain_close = 0.13;
  doors.register_trapdoor("doors:trapdoor", std::move(wood));
  TrapdoorDef steel = trapdoor("Steel Trapdoor", "doors_trapdoor_steel", "cracky=1 level=2 door=1");
  steel.protected_ = true;
  steel.node.sounds = default_.node_sound_metal_defaults({});
  steel.sound_open = "doors_steel_door_open";
  steel.sound_close = "doors_steel_door_close";
  steel.gain_open = steel.gain_close = 0.2;
  doors.register_trapdoor("doors:trapdoor_steel", std::move(steel));
  // Six pieces of wood in two rows of three make two trapdoors; the steel one takes four ingots in
  // a square and makes one.
  server.hooks.register_craft(
      shaped("doors:trapdoor 2", "group:wood group:wood group:wood / group:wood group:wood group:wood"));
  server.hooks.register_craft(shaped("doors:trapdoor_steel",
                                     "default:steel_ingot default:steel_ingot / "
                                     "default:steel_ingot default:steel_ingot"));
}

}  // namespace

void register_base_doors(Server& server, Doors& doors) {
  // The default package must already be there, as its sound functions are called while the doors
  // are registered.
  const auto& default_table = server.packages.get<default_::Default>();
  for (const DoorRow& row : kDoors) {
    // The recipe is three rows of this pair, two wide and three high, so a door costs six of its
    // material.
    const std::string name(row.name), material(row.material), sound(row.sound_prefix), pair = material + " " + material;
    DoorDef door{.node = {.description = t(row.description),
                          .inventory_image = "doors_item_" + name + ".png",
                          .groups = row.groups},
                 .protected_ = row.locked,
                 .sound_open = sound + "_open",
                 .sound_close = sound + "_close",
                 .gain_open = row.gain_open,
                 .gain_close = row.gain_close,
                 .recipe = pair + " / " + pair + " / " + pair};
    Tile tile("doors_door_" + name + ".png");
    // Set for rows that ask for it; the glass doors keep the tile's own default.
    if (row.culled) tile.backface_culling = true;
    door.node.tiles = {tile};
    door.node.sounds = (default_table.*row.sounds)({});
    // No package is given here: `register_door` puts "doors:" in front, which makes
    // "doors:door_wood".
    doors.register_("door_" + name, std::move(door));
  }
  register_trapdoors(server, doors, default_table);
  for (const GateRow& row : kGates) {
    const std::string wood(row.wood), gate = "doors:gate_" + wood;
    doors.register_fencegate(gate, {.description = t(row.description),
                                    .material = "default:" + wood,
                                    .texture = "default_" + wood + ".png",
                                    .groups = row.groups});
    // The closed form is the one given a burn time, so the suffix has to be added to the gate's
    // name.
    server.hooks.register_craft(fuel(gate + "_closed", row.burntime));
  }
  server.hooks.register_craft(fuel("doors:trapdoor", 7));
  server.hooks.register_craft(fuel("doors:door_wood", 14));
}

// `doors` is kept by reference in the handlers set up here, so it has to stay where the server's
// packages hold it for as long as they can run.
void init(Server& server) {
  auto& doors = server.packages.add<Doors>();
  add_toggles(server, doors);
  add_door_registrar(server, doors);
  add_trapdoor_registrar(server, doors);
  add_fencegate_registrar(server, doors);
  register_base_doors(server, doors);
}

}  // namespace doors
