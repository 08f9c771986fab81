// Insects, spiders and snails, and where they live.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kAnimals[] = {
    {.name = "ant", .label = "Ant", .traits = monster, .attack = {1, 1}, .hp = {1, 10}, .velocity = {0.5, 0.7},
     .view_range = 3, .box = {-0.1, -0.01, -0.1, 0.1, 0.1, 0.1}, .heights = {3, 0, 3}, .harm = {1, 4},
     .walk_chance = 70, .stay_near = {"beastmere:anthill", 4}, .drops = {{{"beastmere:ant"}}},
     .home = {.nodes = "default:dirt_with_coniferous_litter", .neighbors = "beastmere:anthill", .chance = 1,
         .interval = 30, .count = 7, .heights = {0, 50}, .time = Time::day}},
    {.name = "cockroach", .label = "Cockroach", .traits = passive | runaway | owner_loyal | pushable | breeds,
     .attack = {2, 1}, .hp = {5, 10}, .velocity = {1, 2}, .view_range = 2, .box = {-0.3, -0.01, -0.2, 0.3, 0.3, 0.2},
     .heights = {3, 8, 4}, .harm = {2, 5}, .child_texture = "texturecockroachbaby.png",
     .sounds = Sounds{.random = {"beastmere_ant"}, .damage = {"beastmere_ant"}},
     .follow = "default:apple farming:wheat farming:bread beastmere:chicken_raw beastmere:pork_raw "
         "beastmere:rabbit_raw beastmere:raw_athropod beastmere:whalemeat_raw skytrove:largemammalraw "
         "skytrove:ornithischiaraw skytrove:sauropodraw skytrove:theropodraw critterkit:meat_raw "
         "critterkit:meatblock_raw", .feed_count = 8, .capture = {25, 0, 0},
     .stay_near = {"default:jungletree default:junglegrass", 5}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"beastmere:cockroach"}}}},
    {.name = "divingbeetle", .label = "Diving Beetle",
     .traits = monster | pushable | sinks | silent_steps | flies | breeds, .attack = {2, 1}, .hp = {5, 25},
     .velocity = {1, 2}, .view_range = 6, .box = {-0.3, -0.01, -0.3, 0.3, 0.3, 0.3}, .heights = {1, 3, 2},
     .harm = {0, 5, 1}, .fly_in = kWater, .sounds = kSilent, .feed_count = 8, .capture = {5, 25, 0},
     .stay_near = {"default:sand_with_kelp flowers:waterlily_waving default:clay", 4},
     .drops = {{{"beastmere:fishfood", 1, 0, 2}}},
     .home = {.nodes = "default:water_source default:river_water_source", .neighbors = "default:papyrus",
         .chance = 500, .interval = 30, .count = 2, .heights = {-10, 30}}},
    {.name = "dragonfly", .label = "Dragonfly",
     .traits = passive | owner_loyal | hunts_animals | sinks | silent_steps | flies, .attack = {2, 1}, .hp = {5, 25},
     .velocity = {5, 7}, .view_range = 5, .box = {-0.1, -0.01, -0.1, 0.1, 0.2, 0.1}, .heights = {3, 6, 0},
     .harm = {4, 4}, .fall_speed = 0, .walk_chance = 15, .sounds = Sounds{.random = {"beastmere_dragonfly"}},
     .follow = "beastmere:termitequeen beastmere:ant beastmere:termite", .feed_count = 4, .capture = {0, 25, 0},
     .home = {.nodes = "air", .neighbors = "flowers:waterlily_waving", .interval = 30, .count = 2, .heights = {0,
         40}, .time = Time::day}},
    {.name = "locust", .label = "Locust", .traits = passive | runaway | sinks | silent_steps, .attack = {2, 0},
     .hp = {5, 20}, .velocity = {3, 4}, .view_range = 4, .box = {-0.1, -0.01, -0.1, 0.1, 0.2, 0.1},
     .heights = {3, 6, 10}, .harm = {1, 4}, .walk_chance = 15,
     .sounds = Sounds{.random = {"beastmere_locust"}, .distance = 16},
     .follow = {"default:dry_shrub default:grass_1 farming:seed_wheat default:junglegrass default:apple", kTurf},
     .feed_count = 4, .capture = {15, 25, 0},
     .stay_near = {"default:dry_grass_1 default:dry_grass_2 default:dry_grass_3 default:dry_grass_4", 4},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"beastmere:locust"}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass", .neighbors = kTurf, .count = 2, .heights = {10, 75},
         .time = Time::day}},
    {.name = "mosquito", .label = "Mosquito", .traits = monster | sinks | silent_steps | flies, .attack = {1, 1},
     .hp = {1, 5}, .velocity = {2, 3}, .view_range = 15, .box = {-0.1, -0.01, -0.1, 0.1, 0.1, 0.1},
     .heights = {3, 6, 0}, .harm = {1, 4},
     .sounds = Sounds{.random = {"beastmere_mosquito"}, .attack = {"beastmere_mosquito"},
         .damage = {"beastmere_mosquito"}, .death = {"beastmere_mosquito"}}},
    {.name = "notoptera", .label = "Notoptera",
     .traits = passive | runaway | group_attack | owner_loyal | pushable | sinks | breeds, .attack = {2, 1},
     .hp = {20, 35}, .velocity = {0.5, 1}, .view_range = 5, .box = {-0.3, -0.01, -0.2, 0.3, 0.3, 0.2},
     .heights = {2, 6, 3}, .harm = {2, 5}, .sounds = kSilent,
     .follow = "default:junglegrass default:dry_shrub default:blueberry_bush_leaves flowers:dandelion_yellow",
     .feed_count = 8, .capture = {25, 0, 0}, .stay_near = {{"default:pine_needles", kAllShrubs}, 4},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"beastmere:notoptera"}}},
     .home = {.nodes = "default:permafrost default:permafrost_with_moss", .neighbors = kShrubs, .chance = 1000,
         .interval = 30, .count = 4, .heights = {5, 60}, .time = Time::day}},
    {.name = "nymph", .label = "Dragonfly Nymph",
     .traits = passive | runaway | group_attack | owner_loyal | pushable | spares_npcs | sinks | silent_steps | flies
         | breeds, .attack = {2, 0}, .hp = {5, 15}, .velocity = {0.6, 2}, .view_range = 6,
     .box = {-0.2, -0.01, -0.2, 0.2, 0.2, 0.2}, .heights = {1, 3, 2}, .harm = {0, 5, 1}, .fly_in = kWater,
     .sounds = kSilent, .feed_count = 8, .capture = {0, 25, 0},
     .stay_near = {"default:sand_with_kelp flowers:waterlily_waving default:clay", 4},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"beastmere:fishfood", 1, 0, 2}}},
     .home = {.nodes = "default:water_source default:river_water_source", .neighbors = "flowers:waterlily_waving",
         .chance = 500, .interval = 30, .count = 2, .heights = {-10, 30}}},
    {.name = "scorpion", .label = "Scorpion", .traits = monster | hunts_animals, .attack = {2, 10}, .hp = {5, 30},
     .velocity = {0.5, 2}, .view_range = 5, .box = {-0.4, -0.01, -0.4, 0.4, 0.5, 0.4}, .heights = {3, 0, 3},
     .harm = {1, 4}, .sounds = kSilent, .stay_near = {"default:dry_shrub", 4},
     .drops = {{{"beastmere:raw_athropod", 1, 0, 2}}},
     .home = {.nodes = "default:desert_sand default:desert_sandstone default:sandstone",
         .neighbors = "default:dry_shrub", .chance = 500, .count = 2, .heights = {-20, 50}, .time = Time::night}},
    {.name = "snail", .label = "Snail",
     .traits = passive | group_attack | owner_loyal | pushable | spares_npcs | breeds, .attack = {2, 0},
     .hp = {10, 20}, .velocity = {0.2, 0.4}, .view_range = 5, .box = {-0.2, -0.01, -0.2, 0.2, 0.3, 0.2},
     .heights = {3, 3, 3}, .harm = {1, 5}, .sounds = kSilent,
     .follow = "default:apple default:dry_dirt_with_dry_grass farming:seed_wheat default:junglegrass",
     .feed_count = 8, .capture = {25, 0, 0}, .stay_near = {"flowers:dandelion_yellow", 6},
     .drops = {{{"beastmere:snail", 3, 1, 1}}},
     .home = {.nodes = "default:dirt_with_grass", .neighbors = "flowers:dandelion_yellow", .chance = 800,
         .interval = 30, .count = 3, .heights = {6, 40}}},
    {.name = "spider", .label = "Spider", .traits = monster | hunts_animals, .attack = {6, 6, AttackType::shoot},
     .hp = {10, 35}, .velocity = {1, 3}, .view_range = 6, .box = {-0.4, -0.01, -0.4, 0.4, 0.4, 0.4},
     .heights = {4, 0, 8}, .harm = {1, 4}, .visual_size = 0.3, .shots = {"beastmere:silk_arrow", 0.5, 2},
     .drops = {{{"beastmere:raw_athropod", 1, 0, 2}, {"wool:white", 1, 0, 2}}},
     .home = {.nodes = "default:stone default:desert_stone default:sandstone", .chance = 8000, .count = 2,
         .heights = {-30, 1}}},
    {.name = "spidermale", .label = "Spider Male", .traits = monster | hunts_animals, .attack = {1, 2}, .hp = {5, 30},
     .velocity = {0.5, 2}, .view_range = 5, .box = {-0.2, -0.01, -0.2, 0.2, 0.2, 0.2}, .heights = {4, 0, 8},
     .harm = {1, 4}, .visual_size = 0.1, .mesh = "Spider.b3d", .textures = "texturespider.png",
     .sounds = Sounds{.random = {"beastmere_spider"}, .attack = {"beastmere_spider"}},
     .drops = {{{"beastmere:raw_athropod", 1, 0, 2}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass default:dirt_with_rainforest_litter", .neighbors = kTurf,
         .chance = 1, .count = 2, .heights = {-10, 50}, .time = Time::night}},
    {.name = "treelobster", .label = "Tree Lobster", .traits = group_attack | owner_loyal | pushable | sinks | breeds,
     .attack = {2, 1}, .hp = {20, 35}, .velocity = {0.5, 1}, .view_range = 10,
     .box = {-0.3, -0.01, -0.3, 0.3, 0.3, 0.3}, .heights = {2, 3, 2}, .harm = {2, 5}, .walk_chance = 20,
     .sounds = kSilent,
     .follow = "default:junglegrass default:jungleleaves default:blueberry_bush_leaves "
         "default:blueberry_bush_leaves_with_berries", .feed_count = 8, .capture = {25, 55, 0},
     .drops = {{{"beastmere:raw_athropod", 1, 0, 2}}},
     .home = {.nodes = "default:dirt_with_rainforest_litter", .neighbors = "default:junglegrass", .interval = 30,
         .count = 4, .heights = {5, 40}, .time = Time::night}},
    {.name = "wasp", .label = "Wasp", .traits = monster | sinks | silent_steps | flies, .attack = {1, 2},
     .hp = {1, 10}, .velocity = {1, 2}, .view_range = 7, .box = {-0.1, -0.01, -0.1, 0.1, 0.1, 0.1},
     .heights = {3, 6, 0}, .harm = {1, 4}, .walk_chance = 70,
     .sounds = Sounds{.random = {"beastmere_wasp"}, .attack = {"beastmere_wasp2"}, .damage = {"beastmere_wasp4"},
         .death = {"beastmere_wasp3"}}, .stay_near = {"beastmere:waspnest", 3},
     .home = {.nodes = "beastmere:waspnest", .chance = 1, .interval = 30, .count = 7, .heights = {0, 50},
         .time = Time::day}},
};
// clang-format on

constexpr Food kFoods[] = {
    {"anteggs_raw", "Raw Ant Eggs", 2, "food_meat_raw=1 flammable=2", "anteggs_cooked"},
    {"anteggs_cooked", "Cooked Ant Eggs", 6, "food_meat=1 flammable=2"},
    {"roastroach", "Roasted Cockroach", 2, "food_meat_raw=1 flammable=2"},
    {"locust_roasted", "Roasted Locust", 8, "food_meat=1 flammable=2"},
    {"bugice", "Bug on Ice", 2, "food_meat_raw=1 flammable=2"},
    {"fishfood", "Fish Food"},
    {"escargots", "Escargots", 2, "food_meat_raw=1 flammable=2"},
    {"raw_athropod", "Raw Athropod", 3, "food_meat_raw=1 flammable=2", "cooked_athropod"},
    {"cooked_athropod", "Cooked Athropod", 5, "food_meat=1 flammable=2"},
};

/// A nest or hill that the land brings, with all that goes for both.
struct Nest {
  // These are views, not copies, so a Nest must not outlive its text; the rows of kNests point at
  // string literals, which last as long as the program. The name is bare and gets its "beastmere:"
  // prefix in add_nest, while drop is passed on as it stands and so needs the full item name.
  std::string_view name, label, image, mesh, texture, groups, drop;
  // With false, as for the ant hill, players and animals pass through the node. The wasp nest has
  // true and is solid within its box.
  bool walkable;
  // Measured in nodes from the centre of the node, and used both for bumping into the nest and for
  // pointing at it. The ant hill runs from -0.5 to 0.1, so it is 0.6 high. The leaf under a wasp
  // nest fills -1.5 to -0.5, and the nest's box fills -2.5 to -1.5, so it begins exactly at the
  // underside of that leaf.
  Box box;
  // The ground that the nest may be placed on, by full node name.
  std::string_view place_on;
  // Together they set how dense the nests are: the noise is multiplied by scale and added to
  // offset, giving a share of the ground columns. At offset 0.0012 a square of 16 by 16 columns
  // gets 256 * 0.0012, about 0.3 ant hills on average. The wasp nest's 1 is roughly a try for each
  // column, but only aspen leaves accept it, so the trees limit the number.
  double offset, scale;
  // Upper end of the height range for placing; the lower end is fixed at 0 in add_nest.
  int highest;
};
// The rows are filled by position, and the first seven fields all have the same type, so two
// swapped strings still compile and only show up in the game as a wrong picture, mesh or drop.
// Keep the order of the struct when adding a row.
constexpr Nest kNests[] = {
    {"anthill",
     "Anthill",
     "aanthil.png",
     "Anthil.b3d",
     "textureanthil.png",
     "crumbly=3 shovely=1 handy=1 sand=2",
     "beastmere:anteggs_raw",
     false,
     {-0.5, -0.5, -0.5, 0.5, 0.1, 0.5},
     "default:dirt_with_coniferous_litter",
     0.0012,
     0.0007,
     50},
    // It hangs below the leaf that it stands on.
    {"waspnest",
     "Wasp Nest",
     "awaspnest.png",
     "Waspnest.b3d",
     "texturewaspnest.png",
     "choppy=3 axey=1 handy=1",
     "default:paper",
     true,
     {-0.5, -2.5, -0.5, 0.5, -1.5, 0.5},
     "default:aspen_leaves",
     1,
     1,
     75},
};

// Turns one row into three registrations under one name: the decoration that spreads the nest over
// new land, the node itself, and a fuel recipe. Land that was generated earlier gets no nests from
// this, since decorations are placed while the map is being made.
void add_nest(Server& server, const Nest& nest) {
  // For the row "anthill" this gives "beastmere:anthill", the same text that the ant's row uses
  // for its home and for the place it stays near. The string_view is copied into a std::string
  // because the two can't be joined directly with a plus.
  const std::string name = "beastmere:" + std::string(nest.name);
  // The decoration comes before the node it places, so all it can carry is the node's name. The
  // square of 16 is the area over which one density value holds, and the spread of 250 makes rich
  // and poor regions change slowly over the land. The seed, 2, is the same for both nests, so
  // their noise has the same pattern and differs only in offset and scale.
  server.content.register_decoration({.place_on = nest.place_on,
                                      .sidelen = 16,
                                      .noise_params = NoiseSpec{nest.offset, nest.scale, {250, 250, 250}, 2, 3, 0.66},
                                      .y_min = 0,
                                      .y_max = nest.highest,
                                      .decoration = name});
  // The colon in front belongs to the registration alone; the decoration and the fuel recipe use
  // the plain name. A mesh doesn't fill its cube, so the node keeps a light value of its own,
  // without which it would be drawn dark. Digging gives the row's drop instead of the nest: raw
  // ant eggs from an ant hill, paper from a wasp nest. One box serves for collision and selection,
  // so what can be pointed at matches what can be bumped into.
  server.content.register_node(":" + name, {.description = Translator("beastmere")(nest.label),
                                            .inventory_image = std::string(nest.image),
                                            .groups = nest.groups,
                                            .drawtype = DrawType::mesh,
                                            .tiles = {std::string(nest.texture)},
                                            .mesh = std::string(nest.mesh),
                                            .visual_scale = 0.5,
                                            .paramtype = ParamType::light,
                                            .paramtype2 = ParamType2::facedir,
                                            .walkable = nest.walkable,
                                            .collision_box = fixed_box(nest.box),
                                            .selection_box = fixed_box(nest.box),
                                            .drop = std::string(nest.drop),
                                            .sounds = sounds(server).node_sound_dirt_defaults({})});
  // The nest burns for a single second, half as long as a hare hide.
  server.crafting.register_craft(fuel(name, 1));
}

}  // namespace

// Registers the animals first and then the things that their rows name: the spider's shot, the
// food they drop, and the nests that ants and wasps live at. These links are plain strings, so the
// compiler notices nothing when one side is renamed; search both tables and the recipes before
// changing a name.
void register_insects(Server& server) {
  // The ant's home has the height range 0 to 50, the same as the ant hill's row in kNests, so
  // raising one without the other leaves hills without ants or ants looking for hills that aren't
  // there. Rows for the mosquito and the cockroach have no home of their own.
  add_all(server, kAnimals);
  // The spider's row fires "beastmere:silk_arrow", so the bare name here must stay the part after
  // the colon. A hit does 2 damage through the Shot, whatever the spider's own attack numbers say,
  // and the shot travels at 6.
  add_shot(server, "silk_arrow", 2, 6);
  // Names in kFoods are bare, and the prefix is passed along here. The fifth field follows the
  // same rule: raw ant eggs name "anteggs_cooked", which has to be another row of the table. Some
  // rows are also drops, such as anteggs_raw for the ant hill and raw_athropod for the spider, so
  // removing one leaves that drop without an item. The fish food row ends after its label and
  // takes the defaults for the rest.
  for (const Food& food : kFoods) add_food(server, "beastmere", food);
  // One call per row, so a new nest needs only a row in kNests.
  for (const Nest& nest : kNests) add_nest(server, nest);
  // A reference, so that the recipes go into the server's own registry and not into a copy.
  auto& crafting = server.crafting;
  // The result comes first, then the ingredients, separated by spaces and laid in the grid in any
  // order. The cockroach here is the item that the animal drops under its own name.
  crafting.register_craft(shapeless("beastmere:roastroach", "beastmere:cockroach default:torch"));
  crafting.register_craft(shapeless("beastmere:bugice", "beastmere:notoptera default:snow"));
  // Again the result comes before the input, and the last number is the cooking time, 2 for a
  // locust against 5 for a rat. The locust is what the animal drops.
  crafting.register_craft(cooking("beastmere:locust_roasted", "beastmere:locust", 2));
  // Four different items, one of each, make one portion. The name has to match the escargots row
  // in kFoods, which is what gives the result its label and food value.
  crafting.register_craft(
      shapeless("beastmere:escargots", "beastmere:snail farming:garlic_clove beastmere:butter farming:bread"));
}

}  // namespace beastmere
