// Crocodiles, frogs, snakes and their like.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kAnimals[] = {
    {.name = "clamydosaurus", .label = "Clamydosaurus", .traits = passive | runaway | spares_npcs | sinks | breeds,
     .attack = {1, 1, AttackType::none}, .hp = {10, 35}, .velocity = {2, 4}, .view_range = 6,
     .box = {-0.268, -0.01, -0.268, 0.268, 0.25, 0.268}, .heights = {5, 6, 6}, .fly_in = kWater, .drawtype = "front",
     .sounds = Sounds{.random = {"beastmere_monitor"}}, .follow = kInsects, .feed_count = 8, .capture = {15, 25, 0},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}}},
    {.name = "crocodile", .label = "Crocodile", .traits = monster | hunts_animals | sinks, .attack = {2, 12},
     .hp = {50, 95}, .velocity = {1, 2}, .view_range = 12, .box = {-0.6, -0.01, -0.6, 0.6, 0.95, 0.6},
     .heights = {1, 0.5, 2}, .fly_in = kWater, .follow = {kMeat, "beastmere:rawmollusk"}, .feed_count = 4,
     .capture = {0, 0, 25},
     .stay_near = {"default:dry_grass_1 default:dry_grass_2 default:dry_grass_3 default:dry_grass_4", 6},
     .drops = {{{"critterkit:meat_raw"}, {"beastmere:crocodilecorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass default:dirt_with_rainforest_litter", .neighbors = kTurf,
         .count = 3, .heights = {0, 3}, .time = Time::day}},
    {.name = "frog", .label = "Frog", .traits = passive | runaway | spares_npcs | sinks | breeds,
     .attack = {1, 1, AttackType::none}, .hp = {5, 25}, .velocity = {2, 3}, .view_range = 6,
     .box = {-0.268, -0.01, -0.268, 0.268, 0.25, 0.268}, .heights = {3, 6, 6}, .fly_in = kWater, .drawtype = "front",
     .sounds = Sounds{.random = {"beastmere_frog"}}, .follow = "beastmere:ant beastmere:termite beastmere:cockroach",
     .feed_count = 8, .capture = {15, 25, 0}, .stay_near = {"default:grass_2 default:grass_3", 5},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"critterkit:meat_raw"}}},
     .home = {.nodes = "default:dirt_with_grass default:dirt_with_rainforest_litter", .neighbors = kTurf,
         .chance = 1000, .count = 2, .heights = {-10, 2}}},
    {.name = "iguana", .label = "Iguana", .traits = group_attack | owner_loyal | pushable | sinks | breeds,
     .attack = {2, 2}, .hp = {15, 25}, .velocity = {1, 2}, .view_range = 10,
     .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {2, 4, 3}, .harm = {0, 5}, .fly_in = kWater,
     .textures = "textureiguana.png textureiguana2.png textureiguana3.png textureiguana4.png textureiguana5.png",
     .sounds = kSilent, .follow = "default:apple skytrove:paleojungle_clubmoss_fruit", .feed_count = 8,
     .capture = {15, 25, 0}, .stay_near = {"default:jungletree default:junglegrass", 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}}},
    {.name = "kobra", .label = "Cobra", .traits = monster | hunts_animals | sinks | silent_steps,
     .attack = {2, 8, AttackType::dogshoot}, .hp = {20, 60}, .velocity = {1, 2}, .view_range = 6,
     .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {2, 0, 3}, .fly_in = kCalmWater, .visual_size = 0.3,
     .shots = {"beastmere:snakepoison", 2.2, 1, 1, 12, 3}, .stay_near = {"default:jungletree default:junglegrass", 5},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "default:desert_sandstone default:desert_stone default:sandstone "
         "default:dirt_with_rainforest_litter", .neighbors = "default:junglegrass default:dry_shrub", .chance = 1000,
         .heights = {-30, 10}}},
    {.name = "monitor", .label = "Monitor Lizard", .traits = monster | hunts_animals | sinks, .attack = {2, 8},
     .hp = {20, 55}, .velocity = {1.5, 2.5}, .view_range = 8, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5},
     .heights = {1, 0.5, 2}, .fly_in = kWater, .follow = {kMeat, "beastmere:cockroach"}, .feed_count = 4,
     .capture = {0, 15, 25}, .drops = {{{"critterkit:meat_raw"}, {"beastmere:monitorcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:desert_sand default:desert_sandstone", .neighbors = "default:dry_shrub "
         "default:cactus", .chance = 500, .heights = {20, 45}, .time = Time::day}},
    {.name = "olm", .label = "Olm", .traits = passive | runaway | sinks | silent_steps | flies, .attack = {1, 1},
     .hp = {10, 25}, .velocity = {1, 2}, .view_range = 1, .box = {-0.3, -0.01, -0.3, 0.3, 0.3, 0.3},
     .heights = {0, 4, 2}, .harm = {0, 4, 1}, .fly_in = kWater, .fall_speed = 0, .walk_chance = 10, .sounds = kSilent,
     .follow = "beastmere:ant beastmere:termite beastmere:fishfood", .feed_count = 4, .capture = {15, 25, 0},
     .runaway_from = kHuntersAndPlayers,
     .home = {.nodes = kWater, .neighbors = "default:stone", .interval = 30, .count = 2, .heights = {-500, -25}}},
    {.name = "tortoise", .label = "Tortoise", .traits = runaway | owner_loyal | silent_steps | breeds,
     .attack = {2, 0, AttackType::none}, .hp = {45, 250}, .velocity = {0.2, 0.3}, .view_range = 4,
     .box = {-0.3, -0.01, -0.3, 0.3, 0.4, 0.3}, .heights = {1, 6, 2}, .drawtype = "front", .sounds = kSilent,
     .follow = "default:marram_grass_2", .feed_count = 8, .capture = {55, 75, 0},
     .stay_near = {"default:marram_grass_1 default:marram_grass_2 default:marram_grass_3 default:dry_shrub", 6},
     .runaway_from = kHuntersAndPlayers, .drops = {{{"critterkit:meat_raw"}}},
     .home = {.nodes = "default:sand", .neighbors = {"default:dry_shrub default:cactus", kTurf}, .heights = {5, 70},
         .time = Time::day}},
    {.name = "viper", .label = "Viper", .traits = monster | hunts_animals | sinks | silent_steps, .attack = {2, 6},
     .hp = {10, 30}, .velocity = {0.5, 1}, .view_range = 2, .box = {-0.3, -0.01, -0.3, 0.3, 0.8, 0.3},
     .heights = {3, 0, 4}, .fly_in = kCalmWater, .visual_size = 0.6,
     .textures = "textureviper.png textureviper2.png textureviper3.png textureviper4.png",
     .sounds = Sounds{.random = {"beastmere_kobra"}, .attack = {"beastmere_kobra"}},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}}},
};
// clang-format on

}  // namespace

void register_reptiles(Server& server) {
  // The array goes in whole, so a new row needs no further line here. Its fields must follow the
  // order in which Animal declares them, as designated initializers demand, and a field left out
  // keeps Animal's default: the clamydosaurus, iguana and viper rows set no home at all. The pairs
  // for hp, velocity and a home's heights have the lower number first, as in {10, 35} for the
  // clamydosaurus, and this holds below zero too, as in {-500, -25} for the olm. Traits are joined
  // with |, so a trait that a row doesn't list is simply not set there.
  add_all(server, kAnimals);
  // Of the rows above only the kobra fills in shots, together with the attack type dogshoot, and
  // it calls this projectile beastmere:snakepoison. The name passed here goes without that prefix,
  // so the two spellings belong together: renaming one alone would leave the kobra with a shot
  // that is registered nowhere in this table's company. The viper is a snake as well but sets
  // neither shots nor an attack type, so it doesn't depend on this call. Another animal may name
  // the same projectile in its row; one with a projectile of its own needs a further call beside
  // this one.
  add_shot(server, "snakepoison", 2, 6);
}

}  // namespace beastmere
