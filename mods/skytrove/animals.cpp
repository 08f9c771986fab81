// The animals of the islands, and what they leave.
#include "critterkit/collection.h"
#include "skytrove/parts.h"

namespace skytrove {

using namespace engine;
using namespace critterkit;

namespace {

// Lists that several animals share, as players are shown them.
constexpr std::string_view
    kDesertPlants = "skytrove:paleodesert_fern skytrove:puzzlegrass",
    kJunglePlants =
        "skytrove:paleojungle_littler_leaves skytrove:paleojungle_smallpalm skytrove:giantforest_grass3 "
        "skytrove:paleojungle_ferngrass",
    kSteppePlants =
        "skytrove:coldsteppe_shrub skytrove:coldsteppe_grass1 skytrove:coldsteppe_grass2 skytrove:coldsteppe_grass3 "
        "skytrove:coldsteppe_grass4",
    kForestGrass = "skytrove:giantforest_grass skytrove:giantforest_grass2 skytrove:giantforest_grass3",
    kHunters =
        "beastmere:bear beastmere:crocodile beastmere:tiger beastmere:spider beastmere:spidermale beastmere:shark "
        "beastmere:hyena beastmere:kobra beastmere:monitor beastmere:snowleopard beastmere:volverine "
        "skytrove:deinotherium skytrove:carnotaurus skytrove:lycaenops skytrove:smilodon skytrove:tyrannosaurus "
        "skytrove:velociraptor",
    kMeat =
        "ethereal:fish_raw beastmere:rawfish critterkit_fish:tropical critterkit:meat_raw beastmere:rabbit_raw "
        "beastmere:pork_raw water_life:meat_raw beastmere:chicken_raw skytrove:ornithischiaraw skytrove:sauropodraw "
        "skytrove:theropodraw critterkit:meatblock_raw beastmere:chicken_raw skytrove:ornithischiaraw "
        "skytrove:largemammalraw skytrove:theropodraw skytrove:sauropodraw beastmere:raw_athropod "
        "beastmere:whalemeat_raw beastmere:rabbit_raw nativevillages:chicken_raw critterkit:meat_raw "
        "beastmere:pork_raw people:mutton:raw",
    kOrchard =
        "ethereal:banana_single farming:corn_cob farming:cabbage default:apple farming:cabbage farming:carrot "
        "farming:cucumber farming:grapes farming:pineapple ethereal:orange ethereal:coconut ethereal:coconut_slice",
    kGreens =
        "default:dry_shrub default:grass_1 ethereal:dry_shrub farming:seed_wheat farming:seed_rye default:junglegrass "
        "default:apple farming:cabbage farming:carrot farming:cucumber farming:grapes farming:pineapple "
        "ethereal:orange ethereal:coconut ethereal:coconut_slice skytrove:paleojungle_clubmoss_fruit "
        "skytrove:giantforest_oaknut skytrove:paleojungle_ferngrass";

// clang-format off
constexpr Animal kAnimals[] = {
    {.name = "carnotaurus", .label = "Carnotaurus", .traits = monster | hunts_animals | stands_firm | finds_ways,
     .attack = {6, 20}, .hp = {100, 350}, .velocity = {3, 6}, .view_range = 20, .box = {-1, -0.01, -1, 1, 3, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .mesh = "Carnotaurus5.b3d",
     .textures = "texturecarnotaurus.png texturecarnotaurus2.png",
     .sounds = Sounds{.random = {"skytrove_carnotaurus"}, .attack = {"skytrove_carnotaurus2"}, .distance = 20},
     .speed_normal = 30,
     .moves = {{{"stand", 250, 350}, {"walk", 0, 100, 50}, {"run", 0, 100, 80}, {"punch", 100, 200, 100},
         {"die", 100, 200, 50, false}, {"stand1", 450, 550}}}, .follow = kMeat, .feed_count = 4, .capture = {0, 0, 15},
     .stay_near = {kJunglePlants, 6}, .drops = {{{"skytrove:theropodraw"}}},
     .home = {.nodes = "skytrove:paleojungle_litter", .neighbors = "skytrove:paleojungle_smallpalm",
     .heights = {1000, 31000}}},
    {.name = "nigersaurus", .label = "Nigersaurus", .traits = passive | hunts_animals | stands_firm | finds_ways,
     .attack = {6, 20}, .hp = {100, 400}, .velocity = {2, 3}, .view_range = 25, .box = {-1, -0.01, -1, 1, 1.5, 1},
     .heights = {2, 6, 3}, .walk_chance = 20,
     .sounds = Sounds{.random = {"skytrove_nigersaurus"}, .damage = {"skytrove_nigersaurus2"}, .distance = 15},
     .speed_normal = 50, .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 50}, {"die", 100, 200, 50, false}}},
     .follow = kGreens, .feed_count = 4, .capture = {0, 0, 5}, .stay_near = {kJunglePlants, 5},
     .runaway_from = kHunters, .drops = {{{"skytrove:sauropodraw"}}}, .home = {.nodes = "skytrove:paleojungle_litter",
     .neighbors = "skytrove:paleojungle_ferngrass", .count = 2, .heights = {1000, 31000}, .herd = 2,
     .herd_level = true}},
    {.name = "deinotherium", .label = "Deinotherium", .traits = hunts_monsters | finds_ways, .attack = {4, 20},
     .hp = {175, 320}, .velocity = {2, 4}, .view_range = 12, .box = {-1, -0.01, -1, 1, 2, 1}, .heights = {2, 6, 3},
     .sounds = Sounds{.random = {"skytrove_deinotherium"}, .attack = {"skytrove_deinotherium2"}, .distance = 15},
     .speed_normal = 70,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200}, {"punch", 250, 350}, {"die", 250, 350, 50, false},
         {"stand2", 350, 450, 45}}},
     .follow = {kOrchard, "skytrove:paleojungle_clubmoss_fruit skytrove:giantforest_oaknut "
         "skytrove:paleojungle_ferngrass"}, .feed_count = 4, .capture = {0, 0, 5}, .stay_near = {kForestGrass, 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"skytrove:largemammalraw"}}},
     .home = {.nodes = "skytrove:giantforest_litter", .neighbors = "skytrove:giantforest_paleooak_trunk", .count = 2,
     .heights = {1000, 31000}, .time = Time::day, .herd = 2, .herd_level = true}},
    {.name = "mammooth", .label = "Mammooth", .traits = group_attack | hunts_monsters | stands_firm | finds_ways,
     .attack = {3, 16}, .hp = {100, 180}, .velocity = {2, 4}, .view_range = 12,
     .box = {-0.8, -0.01, -0.8, 0.8, 1.5, 0.8}, .heights = {2, 6, 3},
     .textures = "texturemammooth.png texturemammooth2.png texturemammooth3.png",
     .sounds = Sounds{.random = {"skytrove_mammooth"}, .attack = {"skytrove_mammooth"}, .distance = 15},
     .speed_normal = 70,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200}, {"punch", 250, 350}, {"die", 250, 350, 50, false}}},
     .follow = {kOrchard, "skytrove:coldsteppe_pine3_sapling skytrove:coldsteppe_pine2_sapling "
         "skytrove:coldsteppe_pine_sapling skytrove:coldsteppe_bulbous_chervil_root"}, .feed_count = 4,
     .capture = {0, 0, 20}, .stay_near = {kSteppePlants, 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"skytrove:largemammalraw"}}},
     .home = {.nodes = "skytrove:coldsteppe_litter",
     .neighbors = "skytrove:coldsteppe_grass1 skytrove:coldsteppe_grass2 skytrove:coldsteppe_grass3", .count = 4,
     .heights = {1000, 31000}, .time = Time::day, .herd = 4, .herd_level = true}},
    {.name = "gastornis", .label = "Gastornis",
     .traits = runaway | group_attack | owner_loyal | spares_npcs | hunts_monsters | breeds, .attack = {2, 12},
     .hp = {80, 120}, .velocity = {1.5, 3}, .view_range = 10, .box = {-0.7, -0.01, -0.5, 0.5, 1.5, 0.7},
     .heights = {2, 6, 3}, .harm = {1, 5}, .child_texture = "texturegastornis.png",
     .sounds = Sounds{.random = {"skytrove_gastornis"}, .distance = 15}, .speed_normal = 50,
     .moves = {{{"stand", 1, 100}, {"walk", 100, 200, 75}, {"run", 100, 200, 100}, {"punch", 200, 300, 50},
         {"die", 200, 300, 50, false}, {"stand1", 1, 100}}},
     .follow = "farming:seed_wheat farming:seed_cotton farming:seed_barley farming:seed_oat farming:seed_rye "
         "critterkit:meat_raw beastmere:rabbit_raw beastmere:pork_raw water_life:meat_raw beastmere:chicken_raw "
         "skytrove:ornithischiaraw skytrove:sauropodraw skytrove:theropodraw skytrove:giantforest_oaknut",
     .feed_count = 8, .capture = {0, 0, 15}, .stay_near = {kForestGrass, 5}, .runaway_from = kHunters,
     .drops = {{{"critterkit:meat_raw"}, {"skytrove:dinosaur_feather", 1, 0, 2}}},
     .home = {.nodes = "skytrove:giantforest_litter",
     .neighbors = "skytrove:giantforest_paleoredwood_trunk skytrove:giantforest_paleooak_trunk", .count = 2,
     .heights = {1000, 31000}, .time = Time::day}},
    {.name = "woollyrhino", .label = "Woolly Rhino",
     .traits = group_attack | hunts_monsters | stands_firm | finds_ways, .attack = {3, 14}, .hp = {90, 140},
     .velocity = {1.5, 3}, .view_range = 10, .box = {-0.8, -0.01, -0.8, 0.8, 1.5, 0.8}, .heights = {2, 6, 3},
     .walk_chance = 20, .textures = "texturewoollyrhino.png texturewoollyrhino2.png",
     .sounds = Sounds{.random = {"skytrove_woollyrhino"}, .attack = {"skytrove_woollyrhino2"}, .distance = 13},
     .speed_normal = 50,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200}, {"punch", 250, 350}, {"die", 250, 350, 50, false}}},
     .follow = {kOrchard, "default:grass_3 default:dry_grass_3 ethereal:dry_shrub farming:lettuce farming:seed_wheat "
         "default:junglegrass skytrove:coldsteppe_pine3_sapling skytrove:coldsteppe_pine2_sapling "
         "skytrove:coldsteppe_pine_sapling skytrove:coldsteppe_bulbous_chervil_root"}, .feed_count = 4,
     .capture = {0, 0, 25}, .stay_near = {kSteppePlants, 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"skytrove:largemammalraw"}}},
     .home = {.nodes = "skytrove:coldsteppe_litter",
     .neighbors = "skytrove:coldsteppe_grass1 skytrove:coldsteppe_grass2 skytrove:coldsteppe_grass3", .count = 2,
     .heights = {1000, 31000}, .time = Time::day}},
    {.name = "velociraptor", .label = "Velociraptor", .traits = monster | hunts_animals, .attack = {2, 9},
     .hp = {60, 80}, .velocity = {3, 6}, .view_range = 10, .box = {-0.7, -0.01, -0.4, 0.7, 0.7, 0.4},
     .heights = {2, 10, 3}, .walk_chance = 20,
     .sounds = Sounds{.random = {"skytrove_velociraptor2"}, .attack = {"skytrove_velociraptor"}}, .speed_normal = 60,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 100}, {"run", 100, 200, 200}, {"punch", 250, 350, 100},
         {"die", 250, 350, 50, false}}}, .follow = kMeat, .feed_count = 4, .capture = {0, 10, 0},
     .stay_near = {kDesertPlants, 6}, .drops = {{{"skytrove:theropodraw"}, {"skytrove:dinosaur_feather", 1, 0, 2}}},
     .home = {.nodes = "skytrove:paleodesert_litter", .neighbors = "skytrove:paleodesert_fern skytrove:puzzlegrass",
     .count = 3, .heights = {1000, 31000}, .herd = 3, .herd_level = true}},
    {.name = "triceratops", .label = "Triceratops", .traits = group_attack | hunts_monsters | stands_firm | finds_ways,
     .attack = {3, 25}, .hp = {250, 400}, .velocity = {2, 4}, .view_range = 10, .box = {-1, -0.01, -1, 1, 2, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .textures = "texturetriceratops.png texturetriceratops2.png",
     .sounds = Sounds{.random = {"skytrove_triceratops"}, .attack = {"default_punch"}, .distance = 17},
     .speed_normal = 50,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200}, {"punch", 250, 350}, {"die", 250, 350, 50, false}}},
     .follow = {kOrchard, "skytrove:paleojungle_clubmoss_fruit skytrove:giantforest_oaknut "
         "skytrove:paleojungle_ferngrass"}, .feed_count = 4, .capture = {0, 0, 5}, .stay_near = {kJunglePlants, 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"skytrove:ornithischiaraw"}}},
     .home = {.nodes = "skytrove:paleojungle_litter", .neighbors = "skytrove:giantforest_grass3", .count = 2,
     .heights = {1000, 31000}, .time = Time::day, .herd = 2, .herd_level = true}},
    {.name = "smilodon", .label = "Smilodon", .traits = monster | hunts_animals, .attack = {2, 13}, .hp = {75, 95},
     .velocity = {2, 4}, .view_range = 15, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {2, 6, 3},
     .sounds = Sounds{.random = {"skytrove_smilodon2"}, .attack = {"skytrove_smilodon"}}, .speed_normal = 75,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200}, {"punch", 250, 350}, {"die", 250, 350, 50, false}}},
     .follow = kMeat, .feed_count = 4, .capture = {0, 5, 0}, .stay_near = {kSteppePlants, 6},
     .drops = {{{"critterkit:meat_raw"}}}, .home = {.nodes = "skytrove:coldsteppe_litter",
     .neighbors = "skytrove:coldsteppe_shrub skytrove:coldsteppe_grass1 skytrove:coldsteppe_grass2 "
         "skytrove:coldsteppe_grass3", .heights = {1000, 31000}}},
    {.name = "parasaurolophus", .label = "Parasaurolophus", .traits = passive | runaway | stands_firm | finds_ways,
     .attack = {6, 20}, .hp = {350, 450}, .velocity = {2, 4}, .view_range = 20, .box = {-1, -0.01, -1, 1, 3, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .textures = "textureparasaurolophus.png textureparasaurolophus2.png",
     .sounds = Sounds{.random = {"skytrove_parasaurolophus"}, .damage = {"skytrove_parasaurolophus2"}, .distance = 25},
     .speed_normal = 50, .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 50}, {"die", 100, 200, 50, false}}},
     .follow = kGreens, .feed_count = 4, .capture = {0, 0, 5}, .stay_near = {kJunglePlants, 5},
     .runaway_from = kHunters, .drops = {{{"skytrove:ornithischiaraw"}}},
     .home = {.nodes = "skytrove:paleojungle_litter", .neighbors = "skytrove:paleojungle_smallpalm", .count = 2,
     .heights = {1000, 31000}, .herd = 2, .herd_level = true}},
    {.name = "gigantopithecus", .label = "Gigantopithecus",
     .traits = group_attack | owner_loyal | pushable | spares_npcs | hunts_monsters | breeds, .attack = {3, 11},
     .hp = {85, 120}, .velocity = {2, 3}, .view_range = 10, .box = {-0.8, -0.01, -0.8, 0.8, 1.6, 0.8},
     .heights = {3, 3, 6}, .harm = {0, 5}, .walk_chance = 20,
     .sounds = Sounds{.random = {"skytrove_gigantopithecus2"}, .attack = {"skytrove_gigantopithecus"}, .distance = 20},
     .speed_normal = 50,
     .moves = {{{"stand", 350, 450}, {"walk", 0, 100, 75}, {"punch", 150, 250, 100}, {"die", 150, 250, 50, false}}},
     .follow = "default:apple farming:potato farming:melon_slice farming:cucumber farming:cabbage farming:lettuce "
         "farming:bread ethereal:banana_single skytrove:giantforest_oaknut farming:melon_8 farming:pumpkin_8 "
         "ethereal:strawberry farming:blackberry naturalbiomes:blackberry naturalbiomes:cowberry naturalbiomes:banana "
         "naturalbiomes:banana_bunch farming:blueberries ethereal:orange livingdesert:figcactus_fruit "
         "skytrove:paleojungle_clubmoss_fruit ethereal:banana livingdesert:date_palm_fruits farming:melon_slice "
         "naturalbiomes:wildrose naturalbiomes:banana", .feed_count = 8, .capture = {0, 5, 5},
     .stay_near = {kForestGrass, 5}, .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "skytrove:giantforest_litter", .neighbors = "skytrove:giantforest_paleooak_trunk", .count = 2,
     .heights = {1000, 31000}}},
    {.name = "wildhorse", .label = "Wild Horse", .traits = passive | runaway | hunts_animals, .attack = {2, 20},
     .hp = {50, 70}, .velocity = {2, 4}, .view_range = 15, .box = {-0.5, -0.01, -0.5, 0.7, 1.2, 0.7},
     .heights = {2, 6, 3}, .walk_chance = 20,
     .sounds = Sounds{.random = {"skytrove_wildhorse"}, .damage = {"skytrove_wildhorse"}}, .speed_normal = 50,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 75}, {"run", 200, 300, 100}, {"die", 100, 200, 50, false}}},
     .follow = "default:grass_3 default:dry_grass_3 ethereal:dry_shrub farming:lettuce farming:seed_wheat "
         "default:junglegrass skytrove:coldsteppe_pine3_sapling skytrove:coldsteppe_pine2_sapling "
         "skytrove:coldsteppe_pine_sapling skytrove:coldsteppe_bulbous_chervil_root livingdesert:coldsteppe_grass1",
     .feed_count = 4, .capture = {0, 0, 15},
     .stay_near = {{kSteppePlants, "livingdesert:coldsteppe_grass1 livingdesert:coldsteppe_grass2 "
         "livingdesert:coldsteppe_grass3"}, 5}, .runaway_from = kHunters, .drops = {{{"critterkit:meat_raw"}}},
     .home = {.nodes = "skytrove:coldsteppe_litter livingdesert:coldsteppe_ground2",
     .neighbors = "skytrove:coldsteppe_grass1 skytrove:coldsteppe_grass2 skytrove:coldsteppe_grass3 "
         "livingdesert:coldsteppe_grass1 livingdesert:coldsteppe_grass2 livingdesert:coldsteppe_grass3", .count = 4,
     .heights = {1000, 31000}, .herd = 5, .herd_level = true}},
    {.name = "entelodon", .label = "Entelodon",
     .traits = group_attack | hunts_animals | hunts_monsters | stands_firm | finds_ways, .attack = {3, 13},
     .hp = {100, 150}, .velocity = {2, 3}, .view_range = 12, .box = {-0.8, -0.01, -0.8, 0.8, 1.8, 0.8},
     .heights = {2, 6, 3}, .sounds = Sounds{.random = {"skytrove_entelodon2"}, .attack = {"skytrove_entelodon"}},
     .speed_normal = 50,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 75}, {"punch", 250, 350, 100}, {"die", 250, 350, 50, false}}},
     .follow = {kOrchard, "critterkit:meat_raw beastmere:rabbit_raw beastmere:pork_raw water_life:meat_raw "
         "beastmere:chicken_raw skytrove:ornithischiaraw skytrove:sauropodraw skytrove:theropodraw "
         "skytrove:giantforest_oaknut"}, .feed_count = 4, .capture = {0, 0, 15}, .stay_near = {kForestGrass, 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"skytrove:largemammalraw"}}},
     .home = {.nodes = "skytrove:giantforest_litter",
     .neighbors = "skytrove:giantforest_paleoredwood_trunk skytrove:giantforest_paleooak_trunk", .count = 2,
     .heights = {1000, 31000}, .time = Time::day, .herd = 2, .herd_level = true}},
    {.name = "oviraptor", .label = "Oviraptor", .traits = runaway | hunts_monsters, .attack = {2, 6}, .hp = {30, 60},
     .velocity = {2, 4}, .view_range = 15, .box = {-0.7, -0.01, -0.5, 0.7, 0.9, 0.5}, .heights = {2, 8, 3},
     .walk_chance = 20,
     .sounds = Sounds{.random = {"skytrove_oviraptor2"}, .attack = {"skytrove_oviraptor"}, .distance = 13},
     .speed_normal = 30,
     .moves = {{{"stand", 250, 350}, {"walk", 0, 100, 100}, {"punch", 100, 200, 75}, {"die", 100, 200, 50, false}}},
     .follow = "ethereal:fish_raw beastmere:rawfish critterkit_fish:tropical critterkit:meat_raw beastmere:rabbit_raw "
         "beastmere:pork_raw water_life:meat_raw beastmere:chicken_raw default:apple farming:potato "
         "farming:melon_slice farming:cucumber farming:cabbage farming:lettuce farming:bread skytrove:ornithischiaraw "
         "skytrove:sauropodraw skytrove:theropodraw skytrove:paleodesert_joshua_sapling skytrove:paleodesert_fern",
     .feed_count = 4, .capture = {0, 20, 0}, .stay_near = {kDesertPlants, 5}, .runaway_from = kHunters,
     .drops = {{{"skytrove:theropodraw"}, {"skytrove:dinosaur_feather", 1, 0, 2}}},
     .home = {.nodes = "skytrove:paleodesert_litter", .neighbors = "skytrove:paleodesert_fern skytrove:puzzlegrass",
     .count = 3, .heights = {1000, 31000}, .herd = 3, .herd_level = true}},
    {.name = "stegosaurus", .label = "Stegosaurus", .traits = group_attack | hunts_monsters | stands_firm | finds_ways,
     .attack = {5, 16}, .hp = {250, 350}, .velocity = {2, 3}, .view_range = 15, .box = {-1, -0.01, -1, 1, 2.5, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .textures = "texturestegosaurus.png texturestegosaurus2.png",
     .sounds = Sounds{.random = {"skytrove_stegosaurus"}, .attack = {"default_punch"}, .distance = 16},
     .speed_normal = 25,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 50}, {"punch", 250, 350, 100}, {"die", 250, 350, 50, false}}},
     .follow = "default:grass_3 default:dry_grass_3 ethereal:dry_shrub farming:lettuce farming:seed_wheat "
         "default:junglegrass skytrove:paleojungle_clubmoss_fruit skytrove:giantforest_oaknut "
         "skytrove:paleojungle_ferngrass", .feed_count = 4, .capture = {0, 0, 5}, .stay_near = {kJunglePlants, 5},
     .drops = {{{"skytrove:ornithischiaraw"}}}, .home = {.nodes = "skytrove:paleojungle_litter",
     .neighbors = "skytrove:paleojungle_ferngrass", .count = 2, .heights = {1000, 31000}, .herd = 2,
     .herd_level = true}},
    {.name = "ankylosaurus", .label = "Ankylosaurus", .traits = group_attack | hunts_monsters | stands_firm,
     .attack = {5, 10}, .hp = {650, 850}, .velocity = {1, 2}, .view_range = 10, .box = {-1.5, -0.01, -1, 1.1, 1.5, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .textures = "textureankylosaurus.png textureankylosaurus2.png",
     .sounds = Sounds{.random = {"skytrove_ankylosaurus"}, .attack = {"default_punch"}, .distance = 15},
     .speed_normal = 25,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 50}, {"punch", 250, 350, 100}, {"die", 250, 350, 50, false}}},
     .follow = "default:apple default:dry_dirt_with_dry_grass farming:seed_wheat default:junglegrass farming:seed_oat "
         "skytrove:paleodesert_joshua_sapling skytrove:paleodesert_fern", .feed_count = 4, .capture = {0, 0, 15},
     .stay_near = {kDesertPlants, 6}, .drops = {{{"skytrove:ornithischiaraw"}}},
     .home = {.nodes = "skytrove:paleodesert_litter", .neighbors = "skytrove:paleodesert_fern skytrove:puzzlegrass",
     .count = 3, .heights = {1000, 31000}, .herd = 3, .herd_level = true}},
    {.name = "lycaenops", .label = "Lycaenops", .traits = monster | hunts_animals, .attack = {2, 10}, .hp = {25, 65},
     .velocity = {2, 3}, .view_range = 8, .box = {-0.4, -0.01, -0.4, 0.4, 0.5, 0.4}, .heights = {2, 6, 3},
     .sounds = Sounds{.random = {"skytrove_lycaenops2"}, .attack = {"skytrove_lycaenops"}}, .speed_normal = 50,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 75}, {"punch", 250, 350, 100}, {"die", 250, 350, 50, false}}},
     .follow = "beastmere:rawfish critterkit:meat_raw beastmere:rabbit_raw beastmere:chicken_raw water_life:meat_raw "
         "skytrove:ornithischiaraw skytrove:sauropodraw skytrove:theropodraw critterkit:meatblock_raw "
         "beastmere:chicken_raw skytrove:ornithischiaraw skytrove:largemammalraw skytrove:theropodraw "
         "skytrove:sauropodraw beastmere:raw_athropod beastmere:whalemeat_raw beastmere:rabbit_raw "
         "nativevillages:chicken_raw critterkit:meat_raw beastmere:pork_raw people:mutton:raw", .feed_count = 4,
     .capture = {0, 25, 0}, .stay_near = {kForestGrass, 6},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "skytrove:giantforest_litter",
     .neighbors = "skytrove:giantforest_grass skytrove:giantforest_grass2 skytrove:giantforest_grass3",
     .heights = {1000, 31000}}},
    {.name = "tyrannosaurus", .label = "Tyrannosaurus", .traits = monster | hunts_animals | stands_firm | finds_ways,
     .attack = {6, 30}, .hp = {300, 550}, .velocity = {3, 3}, .view_range = 20, .box = {-1, -0.01, -1, 1, 3, 1},
     .heights = {2, 6, 3}, .walk_chance = 20, .mesh = "Tyrannosaurus4.b3d",
     .textures = "texturetyrannosaurus.png texturetyrannosaurus2.png",
     .sounds = Sounds{.random = {"skytrove_tyrannosaurus"}, .attack = {"skytrove_tyrannosaurus2"}, .distance = 20},
     .speed_normal = 30,
     .moves = {{{"stand", 250, 350}, {"walk", 0, 100, 75}, {"punch", 100, 200, 100}, {"die", 100, 200, 50, false},
         {"stand1", 450, 550}}}, .follow = kMeat, .feed_count = 4, .capture = {0, 0, 1},
     .stay_near = {kJunglePlants, 6}, .drops = {{{"skytrove:theropodraw"}}},
     .home = {.nodes = "skytrove:paleojungle_litter", .neighbors = "skytrove:paleojungle_smallpalm",
     .heights = {1000, 31000}}},
    {.name = "cavebear", .label = "Cave Bear", .traits = hunts_animals | stands_firm, .attack = {2, 10},
     .hp = {95, 120}, .velocity = {1.5, 2.5}, .view_range = 10, .box = {-0.6, -0.01, -0.6, 1, 1.5, 0.6},
     .heights = {3, 6, 4}, .sounds = Sounds{.random = {"skytrove_cavebear"}, .attack = {"skytrove_cavebear"}},
     .speed_normal = 30,
     .moves = {{{"stand", 0, 100}, {"walk", 100, 200, 60}, {"punch", 250, 350, 60}, {"die", 250, 350, 50, false}}},
     .follow = "ethereal:fish_raw beastmere:rawfish critterkit_fish:tropical critterkit:meat_raw beastmere:rabbit_raw "
         "beastmere:pork_raw water_life:meat_raw beastmere:chicken_raw default:apple farming:potato "
         "ethereal:banana_bread farming:melon_slice farming:carrot farming:seed_rice farming:corn "
         "skytrove:ornithischiaraw skytrove:sauropodraw skytrove:theropodraw skytrove:roasted_pine_nuts "
         "skytrove:coldsteppe_pine3_sapling skytrove:coldsteppe_pine2_sapling skytrove:coldsteppe_pine_sapling "
         "skytrove:coldsteppe_bulbous_chervil_root", .feed_count = 4, .capture = {0, 5, 15},
     .stay_near = {kSteppePlants, 6}, .drops = {{{"critterkit:meat_raw"}}},
     .home = {.nodes = "skytrove:coldsteppe_litter", .neighbors = "skytrove:coldsteppe_shrub",
     .heights = {1000, 31000}}},
    {.name = "rhamphorhynchus", .label = "Rhamphorhynchus", .traits = passive | runaway | silent_steps | flies,
     .attack = {2, 1}, .hp = {5, 35}, .velocity = {3, 4}, .view_range = 10, .box = {-0.3, -0.01, -0.3, 0.3, 0.5, 0.3},
     .heights = {3, 6, 0}, .fly_in = "air default:water_source default:river_water_source",
     .sounds = Sounds{.random = {"skytrove_rhamphorhynchus"}, .distance = 15}, .speed_normal = 100,
     .moves = {{{"stand", 150, 250}, {"die", 0, 100, 50, false}, {"fly", 0, 100}}},
     .follow = "beastmere:rawfish critterkit:clownfish_raw critterkit:bluefish_raw fishing:bait_worm "
         "fishing:clownfish_raw fishing:bluewhite_raw fishing:exoticfish_raw fishing:fish_raw fishing:carp_raw "
         "fishing:perch_raw xocean:fish_edible", .feed_count = 4, .capture = {0, 25, 0},
     .runaway_from = {kHunters, "player"}, .drops = {{{"skytrove:dinosaur_feather"}}},
     .home = {.nodes = "skytrove:giantforest_paleoredwood_trunk skytrove:paleojungle_litter", .chance = 200,
     .count = 2, .heights = {1000, 31000}, .time = Time::day}},
};
// clang-format on

constexpr Food kMeats[] = {
    {"ornithischiaraw", "Raw Ornithischia Meat", 3, "food_meat_raw=1 flammable=2", "ornithischiacooked", 30},
    {"ornithischiacooked", "Cooked Ornithischia Meat", 5, "food_meat=1 flammable=2"},
    {"theropodraw", "Raw Theropod Meat", 3, "food_meat_raw=1 flammable=2", "theropodcooked", 40},
    {"theropodcooked", "Cooked Theropod Meat", 5, "food_meat=1 flammable=2"},
    {"largemammalraw", "Raw meat of a large Mammal", 3, "food_meat_raw=1 flammable=2", "largemammalcooked", 40},
    {"largemammalcooked", "Cooked meat of a large Mammal", 5, "food_meat=1 flammable=2"},
    {"sauropodraw", "Raw Sauropod Meat", 3, "food_meat_raw=1 flammable=2", "sauropodcooked", 30},
    {"sauropodcooked", "Cooked Sauropod Meat", 5, "food_meat=1 flammable=2"},
    {"dinosaur_feather", "Dinosaur Feather", 0, "flammable=2"},
};

}  // namespace

// Walks the two tables above and then adds one recipe, so a new animal or food needs only a new
// row. Members that a row leaves out keep the defaults of its type: just carnotaurus and
// tyrannosaurus name a mesh, for example. Designated initializers must follow the order in which
// Animal declares its members, so a member added to a row has to go in its proper place. Animals
// are added before foods although their drops name some of those foods, so add_animal() is given
// item names that this function hasn't registered yet.
void register_animals(Server& server) {
  // Rows carry bare names and the mod's name is passed beside them, while the lists above use full
  // names such as "skytrove:smilodon". Renaming a row therefore means changing kHunters too, or
  // nigersaurus, gastornis, parasaurolophus, wildhorse, oviraptor and rhamphorhynchus, which run
  // away from that list, would no longer have the animal in it. Each home has heights from 1000 to
  // 31000, so a row copied without them falls back on the default range. Where a row sets herd it
  // also sets herd_level. Each "die" move reuses the range of another move in its row:
  // tyrannosaurus has 100 to 200 for both "punch" and "die".
  for (const Animal& animal : kAnimals) add_animal(server, "skytrove", animal);
  // A raw meat names its cooked form by the bare name of another row, so the two have to be
  // changed together: "theropodraw" with food value 3 leads to "theropodcooked" with 5. The
  // animals' drops and the lists of what they follow use the full name, "skytrove:theropodraw",
  // and must match as well. Cooked rows name no further form. The feather is in this table only to
  // be registered the same way; its food value is 0. Drops such as "critterkit:meat_raw" and
  // "critterkit:leather" aren't made here and have to come from their own mod.
  for (const Food& meat : kMeats) add_food(server, "skytrove", meat);
  // The feather is the one item here that gets a fuel recipe, separate from the flammable group
  // that its row shares with the meats. The recipe takes the full name, unlike the row, and comes
  // after the loop that adds the item. Gastornis, velociraptor and oviraptor drop feathers beside
  // their meat, and rhamphorhynchus drops nothing else, so renaming the feather touches those four
  // rows, its own row and this line.
  server.crafting.register_craft(fuel("skytrove:dinosaur_feather", 2));
}

}  // namespace skytrove
