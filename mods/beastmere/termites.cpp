// Termites, their mounds, and the concrete that these are dug into.
#include "beastmere/beastmere.h"
#include "stairs/stairs.h"
#include "walls/walls.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kTermite =
    {.name = "termite", .label = "Termite", .traits = monster, .attack = {1, 1}, .hp = {1, 10}, .velocity = {0.5, 0.7},
     .view_range = 3, .box = {-0.1, -0.01, -0.1, 0.1, 0.1, 0.1}, .heights = {3, 0, 3}, .harm = {1}, .walk_chance = 70,
     .speed_normal = 200,
     .moves = {{{"stand", 0, 0}, {"walk", 0, 100}, {"punch", 100, 200}, {"die", 100, 200, 50, false}}},
     .stay_near = {"beastmere:termitemould", 3}, .drops = {{{"beastmere:termite"}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass", .neighbors = "beastmere:termitemould", .chance = 1,
              .interval = 30, .count = 7, .heights = {0, 50}}};
// clang-format on

struct Color {
  // The key goes into node and texture names, the word into labels, where its leading space parts
  // it from "Concrete", and dye completes an item name after "dye:". Key and dye may differ, as in
  // darkgreen and dark_green.
  std::string_view key, word, dye;
};
// Each row becomes a block with its walls and stairs, so a new colour needs a row here and a
// texture named after its key.
constexpr Color kColors[] = {{"", "", ""},
                             {"blue", " Blue", "blue"},
                             {"green", " Green", "green"},
                             {"yellow", " Yellow", "yellow"},
                             {"red", " Red", "red"},
                             {"orange", " Orange", "orange"},
                             {"violet", " Violet", "violet"},
                             {"white", " White", "white"},
                             {"black", " Black", "black"},
                             {"grey", " Grey", "grey"},
                             {"darkgreen", " Dark Green", "dark_green"},
                             {"brown", " Brown", "brown"},
                             {"pink", " Pink", "pink"},
                             {"magenta", " Magenta", "magenta"},
                             {"cyan", " Cyan", "cyan"}};

// Makes all that one colour offers, with every name derived from the row. For darkgreen the block
// is beastmere:termiteconcretedarkgreen, its texture termiteconcretedarkgreen.png and its label
// "Termite Concrete Dark Green".
void add_concrete(Server& server, const Color& color) {
  const Translator t("beastmere");
  const std::string key = "termiteconcrete" + std::string(color.key), block = "beastmere:" + key;
  const std::string label = "Termite Concrete" + std::string(color.word);
  const std::vector<Tile> tiles{key + ".png"};
  const NodeSounds stone = sounds(server).node_sound_stone_defaults({});
  server.content.register_node(":" + block, {.description = t(label),
                                             .groups = "cracky=3 pickaxey=1 stone=2",
                                             .tiles = tiles,
                                             .is_ground_content = false,
                                             .sounds = stone});
  auto& crafting = server.crafting;
  // A row without a dye gets no recipe here. The others turn a single undyed block, with dye, sand
  // and water, into 16 coloured ones.
  if (!color.dye.empty())
    crafting.register_craft(shapeless(block + " 16", "beastmere:termiteconcrete dye:" + std::string(color.dye) +
                                                         " default:sand bucket:bucket_water"));
  // Walls are optional: find gives null when that package isn't there, and then neither the wall
  // nor its recipe is registered.
  if (const auto* const walls = server.packages.find<walls::Walls>()) {
    const std::string wall = block + "_wall";
    walls->register_(":" + wall, t(label + " Wall"), tiles, wall, stone);
    std::string six;
    // Repeats the block's name six times, with a space after each to keep the ingredients apart.
    // Six blocks make one wall.
    for (int i = 0; i < 6; ++i) six += block + ' ';
    crafting.register_craft(shapeless(wall, six));
  }
  if (const auto* const stairs = server.packages.find<stairs::Stairs>()) {
    stairs::StairSetDef set;
    // The subname is the bare key, whereas recipeitem needs the full name with its prefix.
    set.subname = key;
    set.recipeitem = block;
    set.groups = "cracky=2";
    set.images = tiles;
    set.description = t(label + " Stair");
    set.desc_slab = t(label + " Slab");
    set.sounds = stone;
    stairs->register_stair_and_slab(set);
  }
}

}  // namespace

// Sets up the termite, its food, its mound and then the concrete. Recipe, decoration and animal
// mention nodes by name before these are registered further down, so the names have to agree
// exactly.
void register_termites(Server& server) {
  const Translator t("beastmere");
  add(server, kTermite);
  add_food(server, "beastmere", {"termitequeen", "Termite Queen", 2, "food_meat_raw=1 flammable=2"});
  // The result stands first: cooking a block of concrete yields a termite queen.
  server.crafting.register_craft(cooking("beastmere:termitequeen", "beastmere:termiteconcrete"));
  // Ground and heights match the home of kTermite, which appears on the same dry dirt between 0
  // and 50 with a mound as its neighbor. Move one without the other and termites lose the places
  // where they can appear.
  server.content.register_decoration({.place_on = "default:dry_dirt_with_dry_grass",
                                      .sidelen = 16,
                                      .noise_params = NoiseSpec{0.0012, 0.0007, {250, 250, 250}, 2, 3, 0.66},
                                      .y_min = 0,
                                      .y_max = 50,
                                      .decoration = "beastmere:termitemould"});
  // Digging a mound yields 16 blocks of undyed concrete, which is the base of every dyeing recipe
  // in add_concrete.
  server.content.register_node(":beastmere:termitemould",
                               {.description = t("Termite Mound"),
                                .inventory_image = "atermitemould.png",
                                .groups = "cracky=3 pickaxey=1 stone=2",
                                .drawtype = DrawType::mesh,
                                .tiles = {"texturetermitemould.png"},
                                .mesh = "Termitemould.b3d",
                                .paramtype = ParamType::light,
                                .paramtype2 = ParamType2::facedir,
                                .walkable = false,
                                .collision_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 0.5, 0.5}),
                                .selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 0.5, 0.5}),
                                .drop = "beastmere:termiteconcrete 16",
                                .sounds = sounds(server).node_sound_dirt_defaults({})});
  // Must include the undyed block, since the mound's drop, the queen's recipe and the dyeing
  // recipes all name it.
  for (const Color& color : kColors) add_concrete(server, color);
}

}  // namespace beastmere
