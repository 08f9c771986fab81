/*
 * Sets up the cold steppe from constant tables: its ground, plants, pines and stones, with their
 * recipes and where they stand. register_coldsteppe() is the way in; it handles the ground first,
 * then walks the plant, pine and stone tables, handing each stone to register_stone(). kSteppe
 * ties the parts together, since the biome, the trees and the rocks are all placed with that same
 * row. The tables refer to each other by name alone, so a renamed key has to be changed wherever
 * it is spelled out.
 */
#include "skytrove/parts.h"
#include "skytrove/shapes.h"
#include "stairs/stairs.h"
#include "walls/walls.h"

namespace skytrove {
namespace {

constexpr BiomeRow kSteppe{.name = "coldsteppe",
                           .litter = "coldsteppe_litter",
                           .filler = "default:permafrost",
                           .depth_filler = 6,
                           .riverbed = "default:sand",
                           .depth_riverbed = 3,
                           .heat = 38,
                           .humidity = 27};

constexpr PlantRow kPlants[] = {
    {"coldsteppe_bulbouschervil_plant", "Bulbous Chervil Plant"},
    {"coldsteppe_grass1", "Coldsteppe Grass"},
    {"coldsteppe_grass2", "Coldsteppe Grass"},
    {"coldsteppe_grass3", "Coldsteppe Grass"},
    {"coldsteppe_grass4", "Coldsteppe Grass"},
    {"coldsteppe_shrub", "Coldsteppe Shrub", 2},
};
// kChervil is a bare key and kLitter carries the "skytrove:" prefix, so they are not
// interchangeable. The litter's bare key is kSteppe.litter, and both spellings have to name the
// same node.
constexpr std::string_view kChervil = "coldsteppe_bulbouschervil_block", kLitter = "skytrove:coldsteppe_litter";
// The first name in each row repeats a key from kPlants, and the second is a full node name. The
// shrub carries its trailing 2 in both tables.
constexpr ScatterRow kScattered[] = {
    {"coldsteppe_bulbouschervil_plant", "skytrove:coldsteppe_bulbouschervil_block", {-0.03, 0.1, 10, 5, 1}},
    {"coldsteppe_grass1", kLitter, {-0.03, 0.1, 100, 4602, 6}},
    {"coldsteppe_grass2", kLitter, {-0.03, 0.1, 100, 4602, 8}},
    {"coldsteppe_grass3", kLitter, {-0.03, 0.1, 100, 3602, 7}},
    {"coldsteppe_grass4", kLitter, {-0.03, 0.1, 100, 3602, 7}},
    {"coldsteppe_shrub", kLitter, {-0.1, 0.1, 100, 3602, 7}, 2},
};

/// A pine, its cone, and where it stands.
struct PineRow {
  // tree.fruit serves three times: register_tree() receives it with the row, register_nut()
  // registers it as the cone, and the roasting recipe takes it as input.
  TreeRow tree;
  std::string_view cone_description;
  // In each row the first stand draws the same shape as tree.grown, and the second is a variant
  // that is placed but does not grow from this row.
  StandRow stands[2];
};
constexpr PineRow kPines[] = {
    {.tree = {.key = "pine",
              .land = "coldsteppe",
              .name = "Red Pine",
              .fruit = "coldsteppe_pine_pinecone",
              .decay_radius = 5,
              .sapling_rarity = 35,
              .grown = red_pine},
     .cone_description = "Unroasted Red Pinecone",
     .stands = {{"coldsteppe_pine_tree", "skytrove_coldsteppe_pine", red_pine, 0.00013, -1, 3},
                {"coldsteppe_pine_tree11", "skytrove_coldsteppe_pine11", leaning_red_pine, 0.00013, -1, 3}}},
    {.tree = {.key = "pine2",
              .land = "coldsteppe",
              .name = "Norway Spruce",
              .fruit = "coldsteppe_pine2_pinecone",
              .decay_radius = 6,
              .grown = norway_spruce},
     .cone_description = "Unroasted Norway Spruce Pinecone",
     .stands = {{"coldsteppe_pine2_tree", "skytrove_coldsteppe_pine2", norway_spruce, 0.00017, -1, 3},
                {"coldsteppe_pine22_tree", "skytrove_coldsteppe_pine22", young_spruce, 0.00015, 0, 3}}},
    {.tree = {.key = "pine3",
              .land = "coldsteppe",
              .name = "Siberian Larix",
              .fruit = "coldsteppe_pine3_pinecone",
              .decay_radius = 5,
              .grown = tall_larch},
     .cone_description = "Unroasted Siberian Larix Pinecone",
     .stands = {{"coldsteppe_pine3_tree", "skytrove_coldsteppe_pine3", tall_larch, 0.00057, 0, 3},
                {"coldsteppe_pine33_tree", "skytrove_coldsteppe_pine33", small_larch, 0.00137, 0, 3}}},
};

/// A kind of stone and what is built of it.
struct StoneRow {
  // The wall has a field of its own because its name does not follow from the rock:
  // coldsteppe_rock2 has the brick coldsteppe_rock2_brick, but the wall coldsteppe_brick2_wall.
  std::string_view rock, wall;  // nodes; the brick is the rock and "_brick"
  std::string_view name, brick_description;
  StandRow stands[2];
};
// The last limestone stand has no drawing and names skytrove_rockformation, which the first
// granite stand pairs with granite_tor. Renaming it in one row affects the other.
constexpr StoneRow kStones[] = {
    {.rock = "coldsteppe_rock",
     .wall = "coldsteppe_brick_wall",
     .name = "Coldsteppe Granite",
     .brick_description = "Coldsteppe Granite Brick",
     .stands = {{"coldsteppe_rockformation", "skytrove_rockformation", granite_tor, 0.00007, -4},
                {"coldsteppe_rockformation11", "skytrove_rockformation11", granite_boulders, 0.00007, -2}}},
    {.rock = "coldsteppe_rock2",
     .wall = "coldsteppe_brick2_wall",
     .name = "Coldsteppe Limestone",
     .brick_description = "Coldsteppe limestone Brick",
     .stands = {{"coldsteppe_rockformation2", "skytrove_rockformation2", limestone_beds, 0.00007, -1},
                {"coldsteppe_rockformation22", "skytrove_rockformation", nullptr, 0.00007, -1}}},
};

void register_stone(Server& server, const StoneRow& row) {
  const std::string rock = full_name(row.rock), brick = rock + "_brick", wall = full_name(row.wall);
  // Brick, wall, stair and slab share this one picture, for example that of coldsteppe_rock_brick;
  // only the raw rock has its own.
  const std::string texture = picture(std::string(row.rock) + "_brick"), name(row.name);
  const engine::NodeSounds sounds = base(server).node_sound_stone_defaults({});

  ItemDef rock_def{.description = translate(name + " Rock"), .groups = "cracky=3 stone=1"};
  rock_def.tiles = {picture(row.rock)};
  rock_def.sounds = sounds;
  server.content.register_node(rock, std::move(rock_def));

  ItemDef brick_def{.description = translate(row.brick_description), .groups = "cracky=3 stone=2"};
  brick_def.tiles = {texture};
  brick_def.is_ground_content = false;
  brick_def.sounds = sounds;
  server.content.register_node(brick, std::move(brick_def));
  // Two rocks go into one brick, and further down one brick makes one wall.
  server.hooks.register_craft(engine::shapeless(brick, rock + " " + rock));

  // Of walls the registrar makes walls again; a brick makes the first.
  server.packages.get<walls::Walls>().register_(wall, translate(name + " Brick Wall"), {texture}, wall, sounds);
  server.hooks.register_craft(engine::shapeless(wall, brick));

  stairs::StairSetDef set;
  // Joined with an underscore, since this is only a part of a name, not a full node name with a
  // colon. The mod's name in it keeps the set apart from stairs of other mods.
  set.subname = "skytrove_" + std::string(row.rock) + "_brick";
  set.recipeitem = brick;
  set.groups = "cracky=2";
  set.images = {texture};
  set.description = translate(name + " Brick Stair");
  set.desc_slab = translate(name + " Brick Slab");
  set.sounds = sounds;
  server.packages.get<stairs::Stairs>().register_stair_and_slab(set);

  // Only the trunk gets a node, so the drawings in row.stands have to consist of trunk cells,
  // which is what boulder() draws by default. A leaves or fruit cell would end up with an empty
  // node name.
  const Drawing::Nodes nodes{rock};
  place_rocks(server, kSteppe, nodes, row.stands);
}

}  // namespace

void register_coldsteppe(Server& server) {
  register_litter(server, {kSteppe.litter, "Coldsteppe dirt with Grass", kSteppe.filler});
  register_biome(server, kSteppe);
  register_ground(server, {kChervil, "Bulbous Chervil Node", "", "coldsteppe_bulbous_chervil_root"});
  // The key has "bulbous_chervil" and the third string "bulbouschervil". The ground registered
  // just before refers to the root by the key, so that spelling has to match there.
  register_nut(server, {"coldsteppe_bulbous_chervil_root", "Bulbous Chervil Root", "coldsteppe_bulbouschervil_root"});
  for (const PlantRow& plant : kPlants) register_plant(server, plant);
  // Spreads the block with which the first row of kScattered pairs the chervil plant. Both names
  // are bare keys here, unlike the node names in that table.
  add_patches(server, kChervil, kSteppe.litter, {0, 0.1, 50, 3456, 6});
  for (const ScatterRow& row : kScattered) scatter(server, row);

  ItemDef nuts{.description = translate("Roasted Pine Nuts"),
               .inventory_image = picture("coldsteppe_pine_nuts_roasted"),
               .groups = "food=1 flammable=2"};
  nuts.on_use = server.eat(5);
  // Registered once, ahead of the loop, because the cones of all three pines roast into this same
  // item.
  server.content.register_craft_item("skytrove:roasted_pine_nuts", std::move(nuts));
  for (const PineRow& pine : kPines) {
    register_tree(server, pine.tree);
    register_nut(server, {pine.tree.fruit, pine.cone_description, "", "winleafdecay_drop=1 winleafdecay=3"});
    server.hooks.register_craft(engine::cooking("skytrove:roasted_pine_nuts", full_name(pine.tree.fruit), 10));
    place_trees(server, kSteppe, pine.tree, pine.stands);
  }
  for (const StoneRow& stone : kStones) register_stone(server, stone);
}

}  // namespace skytrove
