// Birds, bats among them.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kAnimals[] = {
    {.name = "bat", .label = "Bat", .traits = passive | runaway | sinks | silent_steps | flies, .attack = {2, 2},
     .hp = {5, 35}, .velocity = {5, 6}, .view_range = 4, .box = {-0.2, -0.01, -0.2, 0.2, 0.5, 0.2},
     .heights = {3, 6, 0}, .harm = {1, 4}, .fall_speed = 0, .sounds = Sounds{.random = {"beastmere_bat"}},
     .follow = "beastmere:rawfish", .feed_count = 4, .capture = {0, 25, 0}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "default:dirt_with_grass default:dry_dirt_with_dry_grass default:dirt_with_rainforest_litter "
         "default:dirt_with_coniferous_litter", .chance = 8000, .count = 5, .heights = {-100, 50},
         .time = Time::night}},
    {.name = "blackbird", .label = "Blackbird", .traits = passive | runaway | sinks, .attack = {2, 2}, .hp = {5, 30},
     .velocity = {2, 4}, .view_range = 4, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3}, .heights = {3, 4, 4},
     .harm = {1, 4}, .fall_speed = -1, .sounds = Sounds{.random = {"beastmere_blackbird"}},
     .follow = "farming:seed_wheat beastmere:bugice beastmere:termitequeen beastmere:notoptera beastmere:anteggs_raw "
         "farming:seed_cotton", .feed_count = 4, .capture = {15, 25, 0},
     .stay_near = {"default:tree default:leaves flowers:dandelion_yellow default:bush_leaves default:grass_1", 6},
     .runaway_from = kHuntersAndPlayers,
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}, {"beastmere:blackbirdcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_grass", .neighbors = kTurf, .count = 2, .heights = {0, 100},
         .time = Time::day}},
    {.name = "cockatoo", .label = "Cockatoo", .traits = passive | runaway | sinks, .attack = {2, 2}, .hp = {10, 35},
     .velocity = {2, 4}, .view_range = 4, .box = {-0.3, -0.01, -0.3, 0.3, 0.3, 0.3}, .heights = {3, 6, 10},
     .harm = {1, 4},
     .sounds = Sounds{.random = {"beastmere_cockatoo"}, .attack = {"beastmere_cockatoo3"},
         .damage = {"beastmere_cockatoo2"}}, .follow = "default:apple farming:wheat farming:bread", .feed_count = 4,
     .capture = {15, 25, 0}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}}},
    {.name = "goose", .label = "Goose", .traits = passive | runaway | owner_loyal, .attack = {2, 1}, .hp = {15, 30},
     .velocity = {1, 3}, .view_range = 5, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3}, .heights = {1, 6, 2},
     .fly_in = kWater,
     .sounds = Sounds{.random = {"beastmere_goose"}, .attack = {"beastmere_goose2"}, .damage = {"beastmere_goose3"}},
     .follow = {"default:dry_dirt_with_dry_grass farming:seed_wheat default:junglegrass", kGrass}, .feed_count = 4,
     .capture = {15, 25, 0}, .runaway_from = kHunters,
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}},
     .home = {.nodes = "default:permafrost", .neighbors = {kTurf, "beastmere:beastmere_tundrashrub1 "
         "beastmere:beastmere_tundrashrub2"}, .chance = 1000, .count = 4, .heights = {-1, 3}, .time = Time::day}},
    {.name = "parrot", .label = "Parrot", .traits = runaway | owner_loyal | sinks, .attack = {2, 2}, .hp = {15, 40},
     .velocity = {2, 4}, .view_range = 5, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3}, .heights = {3, 3, 10},
     .harm = {1, 4}, .fall_speed = -1, .mesh = "Parrot3.b3d",
     .sounds = Sounds{.random = {"beastmere_parrot"}, .attack = {"beastmere_parrot3"},
         .damage = {"beastmere_parrot2"}, .death = {"beastmere_parrot4"}},
     .follow = "default:apple farming:wheat farming:bread", .feed_count = 4, .capture = {0, 25, 0},
     .runaway_from = kHunters, .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}}},
    {.name = "parrotflying", .label = "Flying Parrot", .traits = passive | runaway | sinks | flies, .attack = {2, 2},
     .hp = {15, 40}, .velocity = {6, 8}, .view_range = 5, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 6, 10}, .harm = {1, 4}, .walk_chance = 80, .mesh = "Parrot.b3d", .egg_image = "aparrotfly.png",
     .textures = "textureparrot.png",
     .sounds = Sounds{.random = {"beastmere_parrot"}, .attack = {"beastmere_parrot3"},
         .damage = {"beastmere_parrot2"}, .death = {"beastmere_parrot4"}},
     .follow = "default:apple farming:wheat farming:bread", .feed_count = 4, .capture = {0, 25, 0},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}}},
    {.name = "puffin", .label = "Puffin", .traits = passive | runaway | sinks | silent_steps | flies,
     .attack = {2, 1}, .hp = {5, 35}, .velocity = {5, 6}, .view_range = 4, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 6, 0}, .fly_in = "air default:water_source default:river_water_source", .fall_speed = 0,
     .sounds = kSilent, .follow = "beastmere:rawfish", .feed_count = 4, .capture = {0, 25, 0},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}},
     .home = {.nodes = "default:snowblock default:ice", .neighbors = "default:water_source", .count = 2,
         .heights = {-1, 10}, .time = Time::day}},
    {.name = "roadrunner", .label = "Roadrunner", .traits = passive | runaway | sinks, .attack = {2, 2},
     .hp = {5, 30}, .velocity = {3, 5}, .view_range = 7, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 3, 4}, .harm = {1, 4}, .fall_speed = -1, .sounds = Sounds{.random = {"beastmere_roadrunner"}},
     .follow = "farming:seed_wheat beastmere:ant beastmere:termite beastmere:cockroach", .feed_count = 4,
     .capture = {5, 25, 0}, .stay_near = {"default:dry_shrub", 5}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}},
     .home = {.nodes = "default:sand", .neighbors = "default:dry_shrub", .chance = 1000, .interval = 30,
         .heights = {0, 100}, .time = Time::day}},
    {.name = "robin", .label = "Robin", .traits = passive | runaway | sinks, .attack = {2, 2}, .hp = {5, 30},
     .velocity = {2, 4}, .view_range = 4, .box = {-0.2, -0.01, -0.2, 0.2, 0.2, 0.2}, .heights = {5, 4, 6},
     .harm = {1, 4}, .fall_speed = -1,
     .sounds = Sounds{.random = {"beastmere_robin"}, .damage = {"beastmere_robin2"}, .death = {"beastmere_robin3"}},
     .follow = "farming:seed_wheat", .feed_count = 4, .capture = {0, 15, 0}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"beastmere:chicken_raw", 1, 0, 1}, {"beastmere:chicken_feather", 1, 0, 1}}}},
    {.name = "toucan", .label = "Toucan", .traits = passive | runaway | sinks, .attack = {2, 1}, .hp = {5, 30},
     .velocity = {2, 4}, .view_range = 4, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3}, .heights = {6, 4, 10},
     .harm = {1, 4}, .fall_speed = -1, .sounds = Sounds{.random = {"beastmere_toucan"}}, .follow = kInsects,
     .feed_count = 4, .capture = {15, 25, 0},
     .stay_near = {"default:acacia_tree default:acacia_leaves default:jungleleaves default:jungletree", 5},
     .runaway_from = kHunters, .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}},
     .home = {.nodes = "default:dirt_with_rainforest_litter", .neighbors = "default:jungletree default:jungleleaves",
         .count = 2, .heights = {15, 50}, .time = Time::day}},
    {.name = "owl", .label = "Owl", .traits = monster | owner_loyal | hunts_animals | sinks | silent_steps | flies,
     .attack = {2, 3}, .hp = {5, 35}, .velocity = {5, 5}, .view_range = 10, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 6, 0}, .harm = {1, 4}, .fall_speed = 0, .sounds = Sounds{.random = {"beastmere_owl"}},
     .follow = "beastmere:rabbit_raw critterkit:meat_raw beastmere:chicken_raw", .feed_count = 4,
     .capture = {0, 25, 0},
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}, {"beastmere:owlcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:pine_needles", .heights = {10, 60}, .time = Time::night}},
    {.name = "stellerseagle", .label = "Stellers Sea Eagle",
     .traits = monster | owner_loyal | hunts_animals | sinks | silent_steps | flies, .attack = {2, 6}, .hp = {25, 45},
     .velocity = {5, 5}, .view_range = 16, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3}, .heights = {3, 6, 0},
     .harm = {1, 4}, .fall_speed = 0,
     .sounds = Sounds{.random = {"beastmere_stellerseagle"}, .attack = {"beastmere_stellerseagle2"}},
     .follow = "beastmere:rabbit_raw critterkit:meat_raw beastmere:chicken_raw beastmere:rawfish "
         "beastmere:rawmollusk", .feed_count = 4, .capture = {0, 25, 0},
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}}},
     .home = {.nodes = "default:permafrost default:permafrost_with_moss default:permafrost_with_stones",
         .neighbors = {"default:pine_tree", kShrubs}, .chance = 800, .count = 2, .heights = {30, 100},
         .time = Time::day}},
    {.name = "vulture", .label = "Vulture", .traits = passive | runaway | sinks | silent_steps | flies,
     .attack = {2, 1}, .hp = {5, 45}, .velocity = {5, 6}, .view_range = 10, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 6, 0}, .harm = {1, 4}, .fall_speed = 0, .sounds = Sounds{.random = {"beastmere_vulture"}},
     .follow = "beastmere:rawfish critterkit:meat_raw beastmere:rabbit_raw beastmere:pork_raw", .feed_count = 4,
     .capture = {0, 25, 0},
     .runaway_from = "beastmere:bear beastmere:crocodile beastmere:tiger beastmere:spider beastmere:spidermale "
         "beastmere:shark beastmere:hyena beastmere:kobra beastmere:monitor beastmere:snowleopard beastmere:volverine "
         "skytrove:deinotherium skytrove:carnotaurus skytrove:lycaenops skytrove:smilodon skytrove:tyrannosaurus "
         "skytrove:velociraptor beastmere:divingbeetle beastmere:scorpion beastmere:polarbear beastmere:leopardseal "
         "beastmere:stellerseagle player",
     .drops = {{{"beastmere:chicken_raw"}, {"beastmere:chicken_feather"}, {"beastmere:vulturecorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_grass default:dry_dirt_with_dry_grass default:desert_sand default:stone",
         .neighbors = {kTurf, "default:dry_shrub"}, .count = 3, .heights = {50, 300}, .time = Time::day}},
};
// clang-format on

}  // namespace

// Registers a plain Mob for each row of the table, so a new bird needs a row and no code, as long
// as it behaves like the others. A corpse must stay the last of a row's drops, as with the
// blackbird, the owl and the vulture, because add looks for it there when trophies are off. Names
// are repeated as text elsewhere: stellerseagle also stands in kHuntersOfTheNorth and in the
// vulture's own list, so renaming a row means changing those too.
void register_birds(Server& server) { add_all(server, kAnimals); }

}  // namespace beastmere
