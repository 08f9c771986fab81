/*
 * Sets up two forest biomes that share one litter, filler and riverbed, along with their plants,
 * nuts, fungus and trees. The constant tables hold the data, and register_giantforests passes them
 * row by row to the shared helpers. The litter is registered once, from the oak row, and serves
 * both biomes, so the redwood half adds only its biome and its trees. Some plant rows also name
 * the paleojungle's litter, so these plants reach beyond the two forests.
 */
#include "skytrove/parts.h"
#include "skytrove/shapes.h"

// Two forests on one ground: oaks where it is warmer, redwoods where it is cooler.
namespace skytrove {
namespace {

constexpr BiomeRow kOakForest{.name = "giantforest",
                              .litter = "giantforest_litter",
                              .filler = "default:dirt",
                              .depth_filler = 2,
                              .riverbed = "default:clay",
                              .depth_riverbed = 1,
                              .heat = 52,
                              .humidity = 71};
// Changes only name and climate, so a later change to the oak row's ground reaches both biomes. As
// both have the same litter, place_stand keeps oaks and redwoods apart by the biome's name, not by
// the ground.
constexpr BiomeRow redwood_forest() {
  BiomeRow land = kOakForest;
  land.name = "coldgiantforest";
  land.heat = 47;
  land.humidity = 66;
  return land;
}
constexpr BiomeRow kRedwoodForest = redwood_forest();

// Names are separated by spaces and carry their prefix, because scatter hands place_on over as it
// stands and completes only the plant's name.
constexpr std::string_view kLitter = "skytrove:giantforest_litter",
                           kLitters = "skytrove:giantforest_litter skytrove:paleojungle_litter";
constexpr PlantRow kPlants[] = {
    {"giantforest_grass", "Wood Anemone"},
    {"giantforest_grass2", "Periwinkle"},
    {"giantforest_grass3", "Giant Forest Grass"},
};
// With an offset of -0.03 and a scale of 0.1 the density rises above zero only where the raw noise
// exceeds 0.3, which leaves bare ground between the flowers. The fern has no such offset; it also
// names its biomes, starts at y = 2 and carries the same param2 that register_fern gives to ferns
// placed by hand.
constexpr ScatterRow kScattered[] = {
    {"giantforest_fern",
     kLitters,
     {0, 0.01, 200, 329, 3, 0.6},
     2,
     "skytrove:giantforest skytrove:coldgiantforest skytrove:paleojungle",
     4},
    {"giantforest_grass", kLitter, {-0.03, 0.1, 100, 2929, 5}},
    {"giantforest_grass2", kLitter, {-0.03, 0.1, 100, 1123, 7}},
    {"giantforest_grass3", kLitters, {-0.03, 0.1, 100, 6633, 4}},
};

constexpr TreeRow kOak{.key = "paleooak",
                       .land = "giantforest",
                       .name = "Paleo Oak",
                       .fruit = "giantforest_oaknut",
                       .decay_radius = 6,
                       .winleafdecay = false,
                       .grown = paleooak};
// The fill is a share of the ground nodes: 0.00265 is about one tree of that shape on 377 nodes.
// The three standing oaks add up to 0.00795 and the two rotten ones to 0.0005, so about sixteen
// stand for each one that lies.
constexpr StandRow kOaks[] = {
    {"giantforest_paleooak_tree", "giantforest_paleooak_tree", paleooak, 0.00265},
    {"giantforest_paleooak_tree2", "giantforest_paleooak_tree2", high_paleooak, 0.00265},
    {"giantforest_paleooak_tree3", "giantforest_paleooak_tree3", leaning_paleooak, 0.00265},
    {"giantforest_rottenwood", "skytrove_giantforest_rottenwood", fallen_oak, 0.00025, -1, 2},
    {"giantforest_rottenwood4", "skytrove_giantforest_rottenwood4", broken_oak, 0.00025, -1, 2},
};
// The land stays "giantforest" although the biome is "coldgiantforest", since it makes up the node
// names, as in giantforest_paleoredwood_trunk. Changing it would rename nodes in worlds that
// already hold them.
constexpr TreeRow kRedwood{
    .key = "paleoredwood", .land = "giantforest", .name = "Paleo Redwood", .decay_radius = 6, .grown = paleoredwood};
constexpr StandRow kRedwoods[] = {
    {"giantforest_paleoredwood_tree", "giantforest_paleoredwood_tree", paleoredwood, 0.00235},
    {"giantforest_paleoredwood_treemush", "giantforest_paleoredwood_treemush", paleoredwood_with_fungus, 0.00147, -1,
     2},
    {"giantforest_paleoredwood_tree2", "giantforest_paleoredwood_tree2", high_paleoredwood, 0.00141},
    {"giantforest_paleoredwood_tree2mush", "giantforest_paleoredwood_tree2mush", high_paleoredwood_with_fungus, 0.0009,
     -1, 2},
    {"giantforest_paleoredwood_treegiant", "giantforest_paleoredwood_treegiant", giant_paleoredwood, 0.00085},
    {"giantforest_rottenwood2", "skytrove_giantforest_rottenwood2", fallen_redwood, 0.00028, -1, 2},
    {"giantforest_rottenwood3", "skytrove_giantforest_rottenwood3", uprooted_redwood, 0.00028, -1, 2},
};

void register_fungus(Server& server) {
  const std::string name = "skytrove:giantforest_tinderfungus";
  ItemDef fungus{.description = translate("Tinder Fungus"),
                 .groups = "coal=1 choppy=2 winleafdecay=3 oddly_breakable_by_hand=1 flammable=1 winleafdecay_drop=1"};
  // Tiles are read as top, bottom, then sides, and the last one serves all four sides, so the
  // order of these suffixes matters.
  for (const char* side : {"_top", "_bottom", "_side"})
    fungus.tiles.push_back(picture(std::string("giantforest_tinderfungus") + side));
  fungus.sounds = base(server).node_sound_wood_defaults({});
  // With facedir the engine reads param2 as the node's rotation; without it a turn stored at
  // placing would not show.
  fungus.paramtype2 = engine::ParamType2::facedir;
  fungus.on_place = turned_as_pointed(server);
  server.content.register_node(name, std::move(fungus));
  server.hooks.register_craft(engine::fuel(name, 120));
}

void register_oaknuts(Server& server) {
  // The cracked name is built from the whole nut's, so the nut must be declared first. It must
  // also match the name that register_nut completes from "giantforest_oaknut" below, or the recipe
  // would ask for an unknown item.
  const std::string nut = "skytrove:giantforest_oaknut", cracked = nut + "_cracked";
  ItemDef def{.description = translate("Cracked Oaknut"),
              .inventory_image = picture("giantforest_oaknut_cracked"),
              .groups = "food=1 flammable=2"};
  // Cracking pays: the whole nut gives 2 when eaten, as set in register_nut.
  def.on_use = server.eat(5);
  server.content.register_craft_item(cracked, std::move(def));
  server.hooks.register_craft(engine::shapeless(cracked, nut + " group:stone"));
  register_nut(server, {"giantforest_oaknut", "Oaknut", "", "winleafdecay_drop=1"});
}

}  // namespace

void register_giantforests(Server& server) {
  register_litter(server, {kOakForest.litter, "Giant Forest dirt with Grass", kOakForest.filler});
  register_biome(server, kOakForest);
  register_ground(server, {"giantforest_litter_walkway", "Giant Forest Ground Walkway"});
  register_ground(server, {"giantforest_litter_with_moss", "Giant Forest Ground with Moss"});
  add_patches(server, "giantforest_litter_walkway", kOakForest.litter, {0, 0.2, 50, 9233, 7});
  add_patches(server, "giantforest_litter_with_moss", kOakForest.litter, {0, 0.2, 50, 1874, 8});
  register_fern(server, {"giantforest_fern", "Giant Forest Fern", 4});
  for (const PlantRow& plant : kPlants) register_plant(server, plant);
  for (const ScatterRow& row : kScattered) scatter(server, row);
  register_fungus(server);
  register_oaknuts(server);
  // The tree's nodes are registered before the stands whose shapes are made of them.
  register_tree(server, kOak);
  place_trees(server, kOakForest, kOak, kOaks);

  register_biome(server, kRedwoodForest);
  register_tree(server, kRedwood);
  place_trees(server, kRedwoodForest, kRedwood, kRedwoods);
}

}  // namespace skytrove
