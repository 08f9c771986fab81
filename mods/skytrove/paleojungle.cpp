/*
 * Sets up one land: its ground, two small plants, three kinds of tree and two patches of other
 * ground. What describes the land and its trees stands in constant rows, and register_paleojungle
 * hands these to the helpers declared in parts.h. The clubmoss fruit has to be registered before
 * place_trees, which makes it decay along with the leaves. The tree rows have static lifetime
 * because saplings keep looking them up while the game runs.
 */
#include "skytrove/parts.h"
#include "skytrove/shapes.h"

namespace skytrove {
namespace {

// The filler has two uses: it lies under the litter, and register_paleojungle passes it on as the
// soil that digging the litter leaves.
constexpr BiomeRow kJungle{.name = "paleojungle",
                           .litter = "paleojungle_litter",
                           .filler = "default:dirt",
                           .depth_filler = 4,
                           .riverbed = "default:sand",
                           .depth_riverbed = 2,
                           .heat = 95,
                           .humidity = 63};

// The fruit named here is also put into the clubmoss drawings and the decay rule. A sapling grows
// into the plain clubmoss, while the high and wide ones come only from kClubmosses.
constexpr TreeRow kClubmoss{.key = "clubmoss",
                            .land = "paleojungle",
                            .name = "Clubmoss",
                            .fruit = "paleojungle_clubmoss_fruit",
                            .decay_radius = 6,
                            .sapling_rarity = 4,
                            .grown = clubmoss};
// The last number is the offset: 0 sets the lowest layer one higher than the default of -1, which
// the palms below keep.
constexpr StandRow kClubmosses[] = {
    {"giantforest_clubmoss_tree", "paleojungle_clubmoss_tree", clubmoss, 0.00045, 0},
    {"giantforest_clubmoss_tree2", "paleojungle_clubmoss_tree2", high_clubmoss, 0.00045, 0},
    {"giantforest_clubmoss_tree3", "paleojungle_clubmoss_tree3", wide_clubmoss, 0.00045, 0},
};
constexpr TreeRow kConifere{.key = "conifere",
                            .land = "paleojungle",
                            .name = "Conifere",
                            .decay_radius = 8,
                            .sapling_rarity = 10,
                            .grown = conifere};
constexpr StandRow kConiferes[] = {
    {"giantforest_conifere_tree", "paleojungle_conifere_tree", conifere, 0.00045, 0},
    {"giantforest_conifere_tree2", "paleojungle_conifere_tree2", old_conifere, 0.00045, 0},
};
// The trunk has its own text because the name would give "Paleo Palm Trunk".
constexpr TreeRow kPaleopalm{.key = "paleopalm",
                             .land = "paleojungle",
                             .name = "Paleo Palm",
                             .decay_radius = 3,
                             .trunk_description = "Paleopalm Trunk",
                             .leaves_as_plants = true,
                             .leaves_scale = 4,
                             .sapling_rarity = 8,
                             .grown = paleopalm};
// Three rows of 0.00245 make 0.00735 in all, more than five times the 0.00135 of the clubmosses.
constexpr StandRow kPaleopalms[] = {
    {"giantforest_paleopalm_tree", "paleojungle_paleopalm_tree", paleopalm, 0.00245},
    {"giantforest_paleopalm_tree2", "paleojungle_paleopalm_tree2", high_paleopalm, 0.00245},
    {"giantforest_paleopalm_tree3", "paleojungle_paleopalm_tree3", twin_paleopalm, 0.00245},
};

void register_fruit(Server& server) {
  const std::string name = "skytrove:paleojungle_clubmoss_fruit";
  ItemDef fruit{.description = translate("Clubmoss Fruit"),
                .groups = "food=1 snappy=3 leafdecay=3 flammable=2 winleafdecay_drop=1 winleafdecay=3"};
  fruit.on_use = server.eat(5);
  fruit.drawtype = engine::DrawType::allfaces_optional;
  fruit.tiles = fruit.special_tiles = {picture("paleojungle_clubmoss_fruit")};
  fruit.waving = 1;
  fruit.paramtype = engine::ParamType::light;
  fruit.is_ground_content = false;
  // This has to be the name that Kind::node builds from land and key of kClubmoss; changing either
  // there means changing it here. The fruit otherwise drops itself.
  fruit.drop = sapling_or("skytrove:paleojungle_clubmoss_sapling", 50, name);
  fruit.sounds = base(server).node_sound_leaves_defaults({});
  fruit.after_place_node = stays_where_placed(server);
  server.content.register_node(name, std::move(fruit));
}

}  // namespace

void register_paleojungle(Server& server) {
  const std::string litter = full_name(kJungle.litter);
  register_litter(server, {kJungle.litter, "Paleojungle dirt with Grass", kJungle.filler});
  register_biome(server, kJungle);
  register_plant(server, {"paleojungle_ferngrass", "Paleojungle Fern"});
  register_plant(server, {"paleojungle_smallpalm", "Small Paleojungle Palm", 4});
  // The negative offset keeps much of the ground bare: -0.03 + 0.1 × noise rises above zero only
  // where the noise exceeds 0.3. The small palm, with a scale of 0.05, needs more than 0.6 and so
  // is rarer.
  scatter(server, {"paleojungle_ferngrass", litter, {-0.03, 0.1, 200, 1123, 9}});
  scatter(server, {"paleojungle_smallpalm", litter, {-0.03, 0.05, 40, 405, 6}});

  register_fruit(server);
  register_tree(server, kClubmoss);
  place_trees(server, kJungle, kClubmoss, kClubmosses);
  register_tree(server, kConifere);
  place_trees(server, kJungle, kConifere, kConiferes);
  register_tree(server, kPaleopalm);
  place_trees(server, kJungle, kPaleopalm, kPaleopalms);

  // The picture names differ from the node names by a letter, so they are given here instead of
  // being left to the default. add_patches has to use the node names exactly as spelled here.
  register_ground(server, {"paleojungle_littler_dirt", "Paleo Jungle Ground with dirt", "paleojungle_litter_dirt"});
  register_ground(server,
                  {"paleojungle_littler_leaves", "Paleo Jungle Ground with leaves", "paleojungle_litter_leaves"});
  // Different seeds let the two grounds form their patches independently of each other.
  add_patches(server, "paleojungle_littler_dirt", kJungle.litter, {0, 0.2, 50, 9233, 7});
  add_patches(server, "paleojungle_littler_leaves", kJungle.litter, {0, 0.2, 50, 1874, 8});
}

}  // namespace skytrove
