/*
 * Describes what grows and lies on the ground as compact table rows and expands them into the
 * engine's `DecorationDef`. `decoration` does the expansion for two separate tables, one tied to
 * biomes and one that names none. `add_land_decorations` stores one function for each table in
 * `default_`, and rows are registered only when those functions are called, in table order. The
 * world's chunk size is read at that time as well, to decide whether the tallest tree can be used.
 */
#include "default/parts.h"
#include "engine/mapgen/chunks.h"

namespace default_ {
namespace {

using engine::DecorationDef;

// Rows fill this by position, so the order of the fields matters. A spread of 0 means that there
// is no noise, and `fill` then sets the density.
struct Density {
  // Density at a spot is offset plus scale times the noise there. The apple tree with 0.024 and
  // 0.015 has 0.039 where the noise is 1 and 0.009 where it is -1. The aspen with 0 and -0.015 has
  // none at 1 and 0.015 at -1, so it takes over where apple trees thin out. The two meet at -0.8,
  // where both have 0.012.
  double offset = 0, scale = 0, spread = 0;
  int seed = 0;
  double persistence = 0;
  int octaves = 3;
  bool eased = false, absolute = false;
};

/// What stands on the land: a schematic, one of `nodes`, or else the node that has the decoration's own name.
struct DecorationRow {
  // `name` and `schematic` are separate because one schematic can serve two rows: `jungle_tree`
  // also stands in the swamp under a name of its own. A row without a name must list `nodes` or a
  // schematic, since there is no node to fall back on. `nodes` is ignored where a schematic is
  // given.
  std::string_view name{}, schematic{}, nodes{};  // the first two without package and ending
  // Full names, separated by spaces. Biomes are the band names from the biome table, so a band
  // renamed there must be renamed here. Empty biomes set no limit.
  std::string_view place_on{}, biomes{};
  int y_min = 1, y_max = 31000, side = 16;
  // Rows with noise leave this at 0.
  double fill = 0;  // where there is no noise
  Density noise{};
  // `centred` applies to both horizontal axes. `turned` has an effect on schematics only.
  bool centred = false, turned = false;
  // Overrides `offset`, `spawn_by` and the centring along x.
  bool log = false;              // lies on flat ground, turned anyhow
  // Puts the decoration one node lower and forces it into the ground already there; `offset` is
  // then ignored.
  bool replaces_ground = false;  // the surface node itself
  // Moves the decoration up or down from its usual place: the emergent tree is sunk by 4 nodes,
  // the blueberry bush raised by 1.
  int offset = 0;
  // With a maximum the value varies between the two, so a cactus is 2 to 5 nodes high and kelp has
  // a `param2` from 48 to 96. A maximum of 0 keeps the first value.
  int height = 1, height_max = 0, param2 = 0, param2_max = 0;
  std::string_view spawn_by{};  // at least one beside it
};

constexpr std::string_view kGrass = "default:dirt_with_grass", kDryGrass = "default:dry_dirt_with_dry_grass",
                           kJungleFloor = "default:dirt_with_rainforest_litter",
                           kPineFloor = "default:dirt_with_snow default:dirt_with_coniferous_litter";

// Grass of all lengths shares one noise, so that the long grows in the middle of the short.
constexpr DecorationRow grass(std::string_view name, double offset, double scale) {
  // The five lengths meet at a density of 0.06 where the noise is 1: -0.03 + 0.09 for `grass_5`,
  // 0.03 + 0.03 for `grass_1`. Where it is 0, `grass_1` still has 0.03 while `grass_5` is below
  // zero and missing. A change to seed, spread or persistence for one length alone would break
  // this nesting.
  return {.name = name,
          .place_on = kGrass,
          .biomes = "grassland deciduous_forest",
          .noise = {offset, scale, 200, 329, 0.6}};
}
// Works like `grass`, again with 0.06 for each length at a noise of 1. The two shortest have a
// negative scale, so they thicken as the noise falls: at -1 `dry_grass_1` has 0.12 and
// `dry_grass_5` none. The bare earth at the top of the table uses the same seed and spread and
// starts where its own noise drops below -1.
constexpr DecorationRow dry_grass(std::string_view name, double offset, double scale) {
  return {.name = name, .place_on = kDryGrass, .biomes = "savanna", .noise = {offset, scale, 200, 329, 0.6}};
}
// Unlike the grasses, each length has its own seed, so their patches lie independently of one
// another. The lowest height of 6 is that of the coniferous forest's upper band.
constexpr DecorationRow fern(std::string_view name, int seed) {
  return {.name = name,
          .place_on = "default:dirt_with_coniferous_litter",
          .biomes = "coniferous_forest",
          .y_min = 6,
          .noise = {0, 0.2, 100, seed, 0.7}};
}

// In order: what comes later stands on and between what comes first. Trees that part a forest among them share a noise
// with opposite signs, as do swamp trees and papyrus, long dry grass and bare ground.
// clang-format off
constexpr DecorationRow kDecorations[] = {
    {.nodes = "default:dry_dirt", .place_on = kDryGrass, .biomes = "savanna", .side = 4,
     .noise = {-1.5, -1.5, 200, 329, 1, 4}, .replaces_ground = true},
    {.name = "apple_tree", .schematic = "apple_tree", .place_on = kGrass, .biomes = "deciduous_forest",
     .noise = {0.024, 0.015, 250, 2, 0.66}, .centred = true, .turned = true},
    {.name = "apple_log", .schematic = "apple_log", .place_on = kGrass, .biomes = "deciduous_forest",
     .noise = {0.0012, 0.0007, 250, 2, 0.66}, .log = true},
    {.name = "emergent_jungle_tree", .schematic = "emergent_jungle_tree", .place_on = kJungleFloor,
     .biomes = "rainforest", .y_max = 32, .side = 80, .noise = {0, 0.0025, 250, 2685, 0.7}, .centred = true,
     .turned = true, .offset = -4},
    {.name = "jungle_tree", .schematic = "jungle_tree", .place_on = kJungleFloor, .biomes = "rainforest", .side = 80,
     .fill = 0.1, .centred = true, .turned = true},
    {.name = "jungle_tree(swamp)", .schematic = "jungle_tree", .place_on = "default:dirt", .biomes = "rainforest_swamp",
     .y_min = -1, .y_max = 0, .noise = {0, -0.1, 200, 354, 0.5, 1}, .centred = true, .turned = true},
    {.name = "jungle_log", .schematic = "jungle_log", .place_on = kJungleFloor, .biomes = "rainforest", .side = 80,
     .fill = 0.005, .log = true},
    {.name = "pine_tree", .schematic = "pine_tree", .place_on = kPineFloor, .biomes = "taiga coniferous_forest",
     .y_min = 4, .noise = {0.01, 0.048, 250, 2, 0.66}, .centred = true},
    {.name = "small_pine_tree", .schematic = "small_pine_tree", .place_on = kPineFloor,
     .biomes = "taiga coniferous_forest", .y_min = 4, .noise = {0.01, -0.048, 250, 2, 0.66}, .centred = true},
    {.name = "pine_log", .schematic = "pine_log", .place_on = kPineFloor, .biomes = "taiga coniferous_forest",
     .y_min = 4, .side = 80, .fill = 0.0018, .log = true},
    {.name = "acacia_tree", .schematic = "acacia_tree", .place_on = kDryGrass, .biomes = "savanna",
     .noise = {0, 0.002, 250, 2, 0.66}, .centred = true, .turned = true},
    {.name = "acacia_log", .schematic = "acacia_log", .place_on = kDryGrass, .biomes = "savanna",
     .noise = {0, 0.001, 250, 2, 0.66}, .log = true},
    {.name = "aspen_tree", .schematic = "aspen_tree", .place_on = kGrass, .biomes = "deciduous_forest",
     .noise = {0, -0.015, 250, 2, 0.66}, .centred = true},
    {.name = "aspen_log", .schematic = "aspen_log", .place_on = kGrass, .biomes = "deciduous_forest",
     .noise = {0, -0.0008, 250, 2, 0.66}, .log = true},
    {.name = "large_cactus", .schematic = "large_cactus", .place_on = "default:desert_sand", .biomes = "desert",
     .y_min = 4, .noise = {-0.0003, 0.0009, 200, 230, 0.6}, .centred = true, .turned = true},
    {.name = "cactus", .place_on = "default:desert_sand", .biomes = "desert", .y_min = 4,
     .noise = {-0.0003, 0.0009, 200, 230, 0.6}, .height = 2, .height_max = 5},
    {.name = "papyrus_on_dirt", .schematic = "papyrus_on_dirt", .place_on = "default:dirt",
     .biomes = "rainforest_swamp", .y_min = 0, .y_max = 0, .noise = {-0.3, 0.7, 200, 354, 0.7}},
    {.name = "papyrus_on_dry_dirt", .schematic = "papyrus_on_dry_dirt", .place_on = "default:dry_dirt",
     .biomes = "savanna_shore", .y_min = 0, .y_max = 0, .noise = {-0.3, 0.7, 200, 354, 0.7}},
    {.name = "bush", .schematic = "bush", .place_on = kGrass, .biomes = "grassland deciduous_forest",
     .noise = {-0.004, 0.01, 100, 137, 0.7}, .centred = true},
    {.name = "blueberry_bush", .schematic = "blueberry_bush",
     .place_on = "default:dirt_with_grass default:dirt_with_snow", .biomes = "grassland snowy_grassland",
     .noise = {-0.004, 0.01, 100, 697, 0.7}, .centred = true, .offset = 1},
    {.name = "acacia_bush", .schematic = "acacia_bush", .place_on = kDryGrass, .biomes = "savanna",
     .noise = {-0.004, 0.01, 100, 90155, 0.7}, .centred = true},
    {.name = "pine_bush", .schematic = "pine_bush", .place_on = "default:dirt_with_snow",
     .biomes = "taiga snowy_grassland", .y_min = 4, .noise = {-0.004, 0.01, 100, 137, 0.7}, .centred = true},
    grass("grass_5", -0.03, 0.09),
    grass("grass_4", -0.015, 0.075),
    grass("grass_3", 0, 0.06),
    grass("grass_2", 0.015, 0.045),
    grass("grass_1", 0.03, 0.03),
    dry_grass("dry_grass_5", 0.01, 0.05),
    dry_grass("dry_grass_4", 0.03, 0.03),
    dry_grass("dry_grass_3", 0.05, 0.01),
    dry_grass("dry_grass_2", 0.07, -0.01),
    dry_grass("dry_grass_1", 0.09, -0.03),
    fern("fern_3", 14936),
    fern("fern_2", 801),
    fern("fern_1", 5),
    {.name = "junglegrass", .place_on = kJungleFloor, .biomes = "rainforest", .side = 80, .fill = 0.1},
    {.name = "dry_shrub", .place_on = "default:desert_sand default:sand default:silver_sand",
     .biomes = "desert sandstone_desert cold_desert", .y_min = 2, .noise = {0, 0.02, 200, 329, 0.6}, .param2 = 4},
    {.name = "marram_grass", .nodes = "default:marram_grass_1 default:marram_grass_2 default:marram_grass_3",
     .place_on = "default:sand", .biomes = "coniferous_forest_dunes grassland_dunes", .y_min = 4, .y_max = 6, .side = 4,
     .noise = {-0.7, 4, 16, 513337, 0, 1, true, true}},
    {.nodes = "default:permafrost_with_moss", .place_on = "default:permafrost_with_stones", .biomes = "tundra",
     .y_min = 2, .y_max = 50, .side = 4, .noise = {-0.8, 2, 100, 53995, 1}, .replaces_ground = true},
    {.nodes = "default:snow",
     .place_on = "default:permafrost_with_moss default:permafrost_with_stones default:stone default:gravel",
     .biomes = "tundra tundra_beach", .y_max = 50, .side = 4, .noise = {0, 1, 100, 172555, 1}},
    {.name = "corals",
     .nodes = "default:coral_green default:coral_pink default:coral_cyan default:coral_brown default:coral_orange "
              "default:coral_skeleton",
     .place_on = "default:sand", .biomes = "desert_ocean savanna_ocean rainforest_ocean", .y_min = -8, .y_max = -2,
     .side = 4, .noise = {-4, 4, 50, 7013, 0.7}, .replaces_ground = true},
    {.name = "kelp", .nodes = "default:sand_with_kelp", .place_on = "default:sand",
     .biomes = "taiga_ocean snowy_grassland_ocean grassland_ocean coniferous_forest_ocean deciduous_forest_ocean "
               "sandstone_desert_ocean cold_desert_ocean",
     .y_min = -10, .y_max = -5, .noise = {-0.04, 0.1, 200, 87112, 0.7}, .replaces_ground = true, .param2 = 48,
     .param2_max = 96},
};

// For the generator served by `register_mgv6_decorations`. No row names a biome, so ground and
// height alone decide. The grass lengths have equal noise and are thus equally dense. Papyrus
// keeps the default lowest height of 1 and so grows at exactly y 1, beside water.
constexpr DecorationRow kOldDecorations[] = {
    {.name = "papyrus", .place_on = kGrass, .y_max = 1, .noise = {-0.3, 0.7, 100, 354, 0.7}, .height = 2,
     .height_max = 4, .spawn_by = "default:water_source"},
    {.name = "cactus", .place_on = "default:desert_sand", .y_max = 30, .noise = {-0.012, 0.024, 100, 230, 0.6},
     .height = 3, .height_max = 4},
    {.name = "grass_1", .place_on = kGrass, .y_max = 30, .noise = {0, 0.007, 100, 329, 0.6}},
    {.name = "grass_2", .place_on = kGrass, .y_max = 30, .noise = {0, 0.007, 100, 329, 0.6}},
    {.name = "grass_3", .place_on = kGrass, .y_max = 30, .noise = {0, 0.007, 100, 329, 0.6}},
    {.name = "grass_4", .place_on = kGrass, .y_max = 30, .noise = {0, 0.007, 100, 329, 0.6}},
    {.name = "grass_5", .place_on = kGrass, .y_max = 30, .noise = {0, 0.007, 100, 329, 0.6}},
    {.name = "dry_shrub", .place_on = "default:desert_sand default:dirt_with_snow", .y_max = 30,
     .noise = {0, 0.035, 100, 329, 0.6}, .param2 = 4},
};
// clang-format on
DecorationDef decoration(const DecorationRow& row) {
  // The fields that need no decision are copied directly. A row with `spawn_by` asks for one such
  // neighbour, and 0 goes with an empty one.
  DecorationDef def{.place_on = row.place_on,
                    .sidelen = row.side,
                    .fill_ratio = row.fill,
                    .y_min = row.y_min,
                    .y_max = row.y_max,
                    .spawn_by = row.spawn_by,
                    .num_spawn_by = row.spawn_by.empty() ? 0 : 1,
                    .place_offset_y = row.replaces_ground ? -1 : row.offset,
                    .force_placement = row.replaces_ground,
                    .place_center_x = row.centred,
                    .place_center_z = row.centred,
                    .height = row.height,
                    .height_max = row.height_max,
                    .param2 = row.param2,
                    .param2_max = row.param2_max};
  // Serves both as the registered name and, further down, as the node to place. For a nameless row
  // it is just the prefix and must not be used, hence the test on `row.name` and not on this
  // string.
  const std::string name = "default:" + std::string(row.name);
  if (!row.name.empty()) def.name = name;
  if (!row.biomes.empty()) def.biomes = row.biomes;
  // Without noise the parameters stay unset, and `fill_ratio` counts: 0.1 for the jungle tree. The
  // one spread is used for all three axes.
  if (const Density& d = row.noise; d.spread > 0)
    def.noise_params = engine::NoiseSpec{.offset = d.offset,
                                         .scale = d.scale,
                                         .spread = {d.spread, d.spread, d.spread},
                                         .seed = d.seed,
                                         .octaves = d.octaves,
                                         .persistence = d.persistence,
                                         .eased = d.eased,
                                         .absolute = d.absolute};
  // Plain nodes end here, so `turned` and `log` are never looked at for them.
  if (row.schematic.empty()) {
    def.decoration = row.nodes.empty() ? name : row.nodes;
    return def;
  }
  def.deco_type = engine::DecorationType::schematic;
  // The bare file name; the row holds it without its ending.
  def.schematic = std::string(row.schematic) + ".schem";
  // A schematic with neither flag keeps the default rotation, as pines and aspens do.
  if (row.turned || row.log) def.rotation = engine::Rotation::random;
  if (row.log) {
    def.place_center_x = true;
    // Lifts the log by one, so that it rests on the surface instead of replacing it.
    def.place_offset_y = 1;
    // Needs `place_on` to be set already. Together with the count of 8, for the eight neighbours
    // around a node, it demands the same kind of ground on every side, so no log hangs over an
    // edge or a bank.
    def.spawn_by = def.place_on;
    def.num_spawn_by = 8;
  }
  return def;
}

}  // namespace

// Both stored functions refer to `server`, which must outlive them.
void add_land_decorations(Server& server, Default& default_) {
  default_.register_decorations = [&server] {
    // An emergent tree stands 32 nodes high and needs a chunk that holds it.
    const bool tall_trees = engine::parse_chunks(server.world_setting("chunksize").value_or("5")).blocks >= 5;
    // In a smaller chunk just this one row is dropped and the others keep their order. The test
    // compares the row's name without its package, so it must change along with the table.
    for (const DecorationRow& row : kDecorations)
      if (tall_trees || row.name != "emergent_jungle_tree") server.content.register_decoration(decoration(row));
  };
  default_.register_mgv6_decorations = [&server] {
    for (const DecorationRow& row : kOldDecorations) server.content.register_decoration(decoration(row));
  };
}

}  // namespace default_
