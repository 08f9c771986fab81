// Bears, monkeys, wolves and whoever else has fur and doesn't graze.
#include "beastmere/beastmere.h"

namespace beastmere {

using namespace engine;
using namespace critterkit;

namespace {

// clang-format off
constexpr Animal kAnimals[] = {
    {.name = "anteater", .label = "Anteater", .traits = group_attack | owner_loyal | pushable | spares_npcs | breeds,
     .attack = {2, 10}, .hp = {25, 65}, .velocity = {0.7, 2}, .view_range = 10,
     .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {1, 3, 2}, .harm = {0, 5}, .sounds = kSilent,
     .follow = "beastmere:ant beastmere:termitequeen beastmere:termite beastmere:anteggs_raw", .feed_count = 8,
     .capture = {0, 25, 0}, .stay_near = {"default:jungletree default:junglegrass", 6}, .runaway_from = kHunters,
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}, {"beastmere:anteatercorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_rainforest_litter", .neighbors = "default:jungletree", .interval = 1,
         .count = 2, .heights = {1, 50}, .time = Time::day}},
    {.name = "bear", .label = "Bear", .traits = monster | hunts_animals, .attack = {2, 8}, .hp = {15, 60},
     .velocity = {1, 3}, .view_range = 8, .box = {-0.6, -0.01, -0.6, 0.6, 0.95, 0.6}, .heights = {1, 6, 2},
     .sounds = Sounds{.random = {"beastmere_bear"}},
     .follow = "beastmere:whalemeat_raw beastmere:rawfish critterkit:meat_raw beastmere:rabbit_raw "
         "beastmere:chicken_raw", .feed_count = 4, .capture = {0, 0, 25},
     .stay_near = {"default:fern_1 default:fern_2 farming:straw", 6},
     .drops = {{{"critterkit:meat_raw"}, {"beastmere:bearcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_coniferous_litter default:permafrost_with_moss", .neighbors = {kShrubs,
         "default:fern_1 default:fern_2"}, .chance = 1000, .heights = {-15, 120}}},
    {.name = "beaver", .label = "Beaver", .traits = monster | spares_npcs, .attack = {2, 6}, .hp = {35, 65},
     .velocity = {1, 2}, .view_range = 5, .box = {-0.6, -0.01, -0.6, 0.6, 0.95, 0.6}, .heights = {2, 6, 3},
     .fly_in = kWater, .sounds = kSilent,
     .follow = "default:sapling default:junglesapling default:pine_sapling default:acacia_sapling "
         "default:aspen_sapling", .feed_count = 4, .capture = {15, 25, 0}, .stay_near = {"beastmere:beaver_nest", 4},
     .drops = {{{"critterkit:meat_raw"}}},
     .home = {.nodes = "default:water_source default:river_water_source", .neighbors = "beastmere:beaver_nest",
         .chance = 1, .count = 2, .heights = {0, 6}, .time = Time::day}},
    {.name = "echidna", .label = "Echidna", .traits = group_attack | owner_loyal | pushable | breeds,
     .attack = {3, 15}, .hp = {25, 65}, .velocity = {0.5, 0.5}, .view_range = 3,
     .box = {-0.2, -0.01, -0.2, 0.2, 0.95, 0.2}, .heights = {1, 3, 2}, .harm = {1, 5},
     .child_texture = "textureechidnababy.png", .sounds = kSilent, .follow = "beastmere:ant beastmere:termite",
     .feed_count = 8, .capture = {15, 25, 0}, .stay_near = {"beastmere:termitemould", 6},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}}},
    {.name = "fox", .label = "Fox", .traits = runaway | group_attack | owner_loyal | pushable | spares_npcs | breeds,
     .attack = {2, 3}, .hp = {10, 25}, .velocity = {2, 3}, .view_range = 12,
     .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {1, 6, 2}, .harm = {1, 5},
     .textures = "texturefox.png texturefox2.png texturefox3.png",
     .sounds = Sounds{.random = {"beastmere_fox3"}, .attack = {"beastmere_fox"}, .damage = {"beastmere_fox2"}},
     .follow = {"default:apple", kMeat}, .feed_count = 8, .capture = {0, 25, 0},
     .stay_near = {{"default:pine_needles", kAllShrubs}, 6}, .runaway_from = kHuntersAndPlayers,
     .drops = {{{"critterkit:leather", 7, 1, 1}}},
     .home = {.nodes = "default:permafrost default:permafrost_with_moss default:permafrost_with_stones",
         .neighbors = kShrubs, .chance = 1000, .count = 2, .heights = {1, 80}}},
    {.name = "hare", .label = "Hare", .traits = passive | runaway | silent_steps | breeds, .attack = {1, 5},
     .hp = {15, 40}, .velocity = {3, 6}, .view_range = 8, .box = {-0.268, -0.01, -0.268, 0.268, 0.5, 0.268},
     .heights = {1, 6, 2}, .drawtype = "front", .textures = "texturehare.png texturehare.png texturehare.png",
     .sounds = kSilent, .follow = kGrass, .feed_count = 4, .capture = {0, 5, 0}, .runaway_from = kHuntersAndPlayers,
     .replaces = {"flowers:geranium flowers:rose", "air"},
     .drops = {{{"beastmere:rabbit_raw"}, {"beastmere:rabbit_hide", 1, 0, 1}}},
     .home = {.nodes = "default:dirt_with_grass", .neighbors = kTurf, .count = 2, .heights = {5, 100},
         .time = Time::day}},
    {.name = "monkey", .label = "Monkey", .traits = group_attack | owner_loyal | pushable | breeds,
     .attack = {2, 4, AttackType::dogshoot}, .hp = {15, 35}, .velocity = {2, 3}, .view_range = 15,
     .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {3, 8, 4}, .harm = {1, 5}, .walk_chance = 20,
     .textures = "texturemonkey.png texturemonkey2.png texturemonkey3.png texturemonkey4.png texturemonkey5.png",
     .sounds = Sounds{.random = {"beastmere_monkey"}, .attack = {"beastmere_monkey2"},
         .damage = {"beastmere_monkey3"}}, .shots = {"beastmere:pooball", 1, 0.8, 1, 3, 5},
     .follow = "default:apple farming:wheat farming:bread beastmere:termitequeen beastmere:locust_roasted",
     .feed_count = 8, .capture = {0, 25, 0},
     .stay_near = {"default:acacia_tree default:acacia_leaves default:jungleleaves", 5},
     .replaces = {"farming:soil farming:soil_wet", "default:dirt"}, .drops = {{{"critterkit:meat_raw", 1, 1, 3}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass default:dirt_with_rainforest_litter default:jungleleaves",
         .neighbors = {"default:jungletree", kTurf}, .count = 6, .heights = {30, 75}, .time = Time::day, .herd = 6}},
    {.name = "orangutan", .label = "Orang Utan",
     .traits = group_attack | owner_loyal | pushable | spares_npcs | breeds, .attack = {2, 6, AttackType::dogshoot},
     .hp = {35, 65}, .velocity = {1, 2}, .view_range = 10, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5},
     .heights = {3, 6, 4}, .harm = {1, 5}, .child_texture = "textureorangutanbaby.png",
     .sounds = Sounds{.random = {"beastmere_orangutan2"}, .attack = {"beastmere_orangutan"},
         .damage = {"beastmere_orangutan4"}, .death = {"beastmere_orangutan3"}, .distance = 13},
     .shots = {"beastmere:pooball", 1, 0.8, 1, 3, 5}, .follow = "skytrove:paleojungle_clubmoss_fruit",
     .feed_count = 8, .capture = {0, 25, 0}, .stay_near = {"default:jungleleaves", 5},
     .drops = {{{"critterkit:meat_raw", 1, 1, 3}, {"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "default:dirt_with_rainforest_litter default:jungleleaves", .neighbors = "default:jungletree",
         .count = 4, .heights = {3, 500}, .time = Time::day, .herd = 6, .herd_nodes =
         "default:dry_dirt_with_dry_grass default:dirt_with_rainforest_litter default:jungleleaves"}},
    {.name = "goldenmole", .label = "Golden Mole", .traits = passive | group_attack | pushable | spares_npcs,
     .attack = {1, 0}, .hp = {35, 135}, .velocity = {1, 3}, .view_range = 10,
     .box = {-0.3, -0.01, -0.3, 0.3, 0.3, 0.3}, .heights = {1, 6, 2}, .harm = {5, 5},
     .sounds = Sounds{.random = {"beastmere_goldenmole"}},
     .follow = "beastmere:ant beastmere:termite beastmere:cockroach", .stay_near = {"default:dry_shrub", 5},
     .runaway_from = kHunters, .drops = {{{"critterkit:meat_raw", 1, 1, 3}}},
     .home = {.nodes = "default:desert_sand", .neighbors = "default:dry_shrub default:cactus", .count = 2,
         .heights = {10, 55}, .min_light = 14}},
    {.name = "hyena", .label = "Hyena", .traits = monster | hunts_animals, .attack = {2, 16}, .hp = {35, 65},
     .velocity = {1, 3}, .view_range = 10, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {2, 6, 4},
     .follow = kMeat, .feed_count = 4, .capture = {0, 15, 0},
     .drops = {{{"critterkit:meat_raw"}, {"beastmere:hyenacorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dry_dirt_with_dry_grass", .neighbors = kTurf, .count = 3, .heights = {20, 60},
         .herd = 3}},
    {.name = "koala", .label = "Koala", .traits = group_attack | owner_loyal | pushable | breeds, .attack = {2, 1},
     .hp = {5, 30}, .velocity = {0.5, 1}, .view_range = 6, .box = {-0.3, -0.01, -0.3, 0.3, 0.2, 0.3},
     .heights = {8, 8, 9}, .harm = {1, 5}, .walk_chance = 25,
     .sounds = Sounds{.random = {"beastmere_koala"}, .attack = {"beastmere_koala2"}, .damage = {"beastmere_koala2"}},
     .feed_count = 8, .capture = {15, 25, 0}, .drops = {{{"critterkit:meat_raw"}}}},
    {.name = "panda", .label = "Panda", .traits = monster | hunts_animals, .attack = {2, 5}, .hp = {35, 50},
     .velocity = {1, 3}, .view_range = 4, .box = {-0.6, -0.01, -0.6, 0.6, 0.95, 0.6}, .heights = {6, 6, 7},
     .sounds = Sounds{.random = {"beastmere_bear"}}, .feed_count = 4, .capture = {0, 0, 25},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}}},
    {.name = "polarbear", .label = "Polar Bear", .traits = monster | hunts_animals | stands_firm, .attack = {2, 10},
     .hp = {25, 80}, .velocity = {1, 3}, .view_range = 12, .box = {-0.5, -0.01, -0.5, 0.5, 1.4, 0.5},
     .heights = {2, 6, 2}, .fly_in = kWater, .sounds = Sounds{.random = {"beastmere_bear"}},
     .follow = {kMeat, "beastmere:rawmollusk"}, .feed_count = 4, .capture = {0, 0, 25},
     .stay_near = {"default:snow", 5}, .drops = {{{"critterkit:meat_raw"}, {"beastmere:polarbearcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:ice default:snowblock", .neighbors = "default:water_source", .heights = {-10, 10},
         .time = Time::day}},
    {.name = "rat", .label = "Rat", .traits = group_attack | pushable | spares_npcs, .attack = {2, 3}, .hp = {5, 35},
     .velocity = {2, 3}, .view_range = 10, .box = {-0.4, -0.01, -0.4, 0.4, 0.6, 0.4}, .heights = {3, 6, 6},
     .harm = {0, 5}, .textures = "texturerat.png texturerat.png",
     .follow = "farming:wheat farming:bread beastmere:cockroach beastmere:escargots farming:seed_cotton "
         "farming:seed_wheat skytrove:roasted_pine_nuts skytrove:giantforest_oaknut "
         "skytrove:giantforest_oaknut_cracked skytrove:coldsteppe_pine3_pinecone skytrove:coldsteppe_pine_pinecone "
         "skytrove:coldsteppe_pine2_pinecone", .drops = {{{"critterkit:meat_raw", 1, 1, 3}}},
     .home = {.nodes = "default:stone default:mossycobble default:dirt", .count = 2, .heights = {-100, 0}}},
    {.name = "snowleopard", .label = "Snow Leopard", .traits = monster | hunts_animals, .attack = {2, 9},
     .hp = {45, 75}, .velocity = {3, 4}, .view_range = 15, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5},
     .heights = {5, 6, 10}, .follow = kMeat, .feed_count = 4, .capture = {0, 25, 0},
     .stay_near = {{"default:pine_needles", kAllShrubs}, 6},
     .drops = {{{"critterkit:meat_raw"}, {"beastmere:snowleopardcorpse", 7, 1, 1}}},
     .home = {.nodes = "default:snowblock default:dirt_with_snow default:permafrost default:stone",
         .neighbors = {"default:pine_needles", kShrubs}, .chance = 500, .heights = {60, 300}}},
    {.name = "tiger", .label = "Tiger", .traits = monster | hunts_animals | stands_firm, .attack = {2, 13},
     .hp = {45, 75}, .velocity = {2, 4}, .view_range = 15, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5},
     .heights = {2, 6, 4}, .follow = kMeat, .feed_count = 4, .capture = {0, 0, 0},
     .stay_near = {"default:jungletree default:junglegrass", 6},
     .drops = {{{"critterkit:meat_raw"}, {"beastmere:tigercorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_rainforest_litter", .neighbors = {"default:jungleleaves", kTurf},
         .heights = {10, 50}}},
    {.name = "volverine", .label = "Wolverine", .traits = monster | hunts_animals, .attack = {2, 12}, .hp = {15, 45},
     .velocity = {3, 4}, .view_range = 10, .box = {-0.4, -0.01, -0.4, 0.4, 0.5, 0.4}, .heights = {3, 6, 6},
     .sounds = Sounds{.random = {"beastmere_volverine"}}, .follow = kMeat, .feed_count = 4, .capture = {0, 25, 0},
     .stay_near = {{"default:pine_needles", kAllShrubs}, 6},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}, {"beastmere:wolverinecorpse", 7, 1, 1}}},
     .home = {.nodes = "default:dirt_with_snow default:permafrost_with_moss default:snowblock default:snow",
         .neighbors = {"default:pine_needles", kShrubs}, .chance = 500, .heights = {20, 60}, .time = Time::night}},
    {.name = "wolf", .label = "Wolf", .traits = monster | hunts_animals, .attack = {2, 9}, .hp = {25, 45},
     .velocity = {2, 3}, .view_range = 10, .box = {-0.5, -0.01, -0.5, 0.5, 0.95, 0.5}, .heights = {2, 6, 4},
     .textures = "texturewolf.png texturewolf2.png texturewolf.png texturewolf3.png texturewolf.png texturewolf.png",
     .sounds = Sounds{.random = {"beastmere_wolf"}, .attack = {"beastmere_wolf2"}, .damage = {"beastmere_wolf3"}},
     .follow = kMeat, .feed_count = 4, .capture = {0, 25, 0}, .stay_near = {"default:fern_1 default:fern_2", 6},
     .drops = {{{"critterkit:meat_raw"}, {"critterkit:leather", 1, 0, 2}}},
     .home = {.nodes = "default:dirt_with_coniferous_litter", .neighbors = "default:pine_needles", .chance = 500,
         .count = 4, .heights = {30, 31000}, .time = Time::night, .herd = 4}},
};
// clang-format on

constexpr Food kFoods[] = {
    {"rabbit_raw", "Raw Hare", 3, "food_meat_raw=1 food_rabbit_raw=1 flammable=2", "rabbit_cooked"},
    {"rabbit_cooked", "Cooked Hare", 5, "food_meat=1 food_rabbit=1 flammable=2"},
    {"rabbit_hide", "Hare Hide", 0, "flammable=2"},
    {"rat_cooked", "Cooked Rodent Meat", 3, "food_rat=1 flammable=2", {}, 5, "beastmere_cooked_rat.png"},
};

}  // namespace

// Registers the animals, then the food, the shot, the alias, the recipes and the beaver nest. The
// parts are tied together by name only: the hare drops rabbit_raw and rabbit_hide from kFoods, the
// monkey and the orangutan throw the pooball, and the beaver lives by the beaver_nest. A name
// changed in one place compiles and then fails to match in the game, so change both sides
// together.
void register_mammals(Server& server) {
  // A field that a row leaves out takes the default of Animal, and the fields that are given must
  // follow the order of its declaration, or the row doesn't compile. The echidna, the koala and
  // the panda have no home, so their rows ask for no natural spawning place. Look animals up by
  // name and not by label: the row labelled Wolverine is called "volverine", while its corpse is
  // "beastmere:wolverinecorpse", and each spelling must stay as it is for the strings to match.
  add_all(server, kAnimals);
  // The rows are filled by position, which is why rat_cooked has an empty pair of braces in fifth
  // place: without it the 5 would land in a text field and the row wouldn't compile. That same
  // field holds "rabbit_cooked" in the rabbit_raw row, bare of its prefix, and must name another
  // row. The last field gives rat_cooked a picture of its own, "beastmere_cooked_rat.png", whose
  // words stand in a different order from the item's name. The hide is no meal but sits in this
  // table too, with 0 as its third value.
  for (const Food& food : kFoods) add_food(server, "beastmere", food);
  // Both the monkey and the orangutan name "beastmere:pooball" in their shots, so a change here
  // alters both animals at once. The 13 is the damage of a hit and the 12 its speed, against 2 and
  // 6 for the spider's silk_arrow. The damage sits in the Shot and not in the animal's attack, so
  // lowering the monkey's 2 to 4 leaves its throws as strong as before. Pass the bare name, since
  // add_shot puts the prefix in front.
  add_shot(server, "pooball", 13, 12);
  // The first name is the alias and the second the animal that it stands for. Only the second has
  // a row in kAnimals, so the two can't be swapped. If the anteater's row is ever renamed, this
  // target has to follow, or the alias points at nothing.
  alias_mob(server, "beastmere:manteater", "beastmere:anteater");

  // Taken by reference, so that each recipe below is added to the server's registry itself.
  auto& crafting = server.crafting;
  // The input is the rat under its own name, not the critterkit:meat_raw that its row lists as a
  // drop, so cooking that meat doesn't go through this recipe. The time is 5. The raw rat has no
  // row in kFoods that could name its cooked form, as rabbit_raw names rabbit_cooked, so the link
  // between the two is made here.
  crafting.register_craft(cooking("beastmere:rat_cooked", "beastmere:rat", 5));
  // Each word in the list fills one slot of the grid, so four hides have to be written out four
  // times; there is no count to raise. The hare's drop entry runs from 0 to 1 hide, so a piece of
  // leather normally takes several hares. The result is the same critterkit:leather that the wolf,
  // the fox and the panda drop directly, so whatever is made from leather can also be made from
  // hides.
  crafting.register_craft(shapeless(
      "critterkit:leather", "beastmere:rabbit_hide beastmere:rabbit_hide beastmere:rabbit_hide beastmere:rabbit_hide"));
  // The 2 is a burning time for the furnace. It is a separate thing from the flammable=2 in the
  // hide's row of kFoods, which is a group rating, so changing one doesn't change the other.
  crafting.register_craft(fuel("beastmere:rabbit_hide", 2));
  // Uses the same text domain as the nests in the insects' file, so one set of translations covers
  // both. It is needed for the nest's description only; the labels in kAnimals and kFoods are
  // passed to their helpers as plain text.
  const Translator t("beastmere");
  // The beaver's row looks for water with this node beside it, at heights 0 to 6 and by day, with
  // a chance of 1 and a count of 2, and keeps the animal near the nest afterwards. So a nest set
  // down at the waterside is what brings beavers. Unlike the ant hill and the wasp nest it gets no
  // decoration here, and with no mesh or drop given it is an ordinary full cube that drops itself,
  // with the one picture on all six sides. is_ground_content is false so that cave generation
  // doesn't cut through it.
  server.content.register_node(":beastmere:beaver_nest",
                               {.description = t("Beaver Nest"),
                                .groups = "wood=1 choppy=2 axey=2 handy=1 oddly_breakable_by_hand=1 flammable=3",
                                .tiles = {"beastmere_beaver_nest.png"},
                                .is_ground_content = false,
                                .sounds = sounds(server).node_sound_wood_defaults({})});
}

}  // namespace beastmere
