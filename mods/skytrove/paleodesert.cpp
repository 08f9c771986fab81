/*
 * Builds the desert biome with its litter, ferns, puzzle grass, two kinds of trees and rock
 * formations. Most of it is table data passed to the shared helpers. The puzzle grass differs: its
 * clumps are written as small maps of heights, which draw_clump turns into schematics. Nodes are
 * registered before the decorations that place them.
 */
#include "skytrove/parts.h"
#include "skytrove/shapes.h"

namespace skytrove {
namespace {

constexpr BiomeRow kDesert{.name = "paleodesert",
                           .litter = "paleodesert_litter",
                           .filler = "default:desert_sandstone",
                           .depth_filler = 30,
                           .riverbed = "default:desert_sand",
                           .depth_riverbed = 3,
                           .heat = 96,
                           .humidity = 15,
                           .dungeon = "default:desert_stonebrick",
                           .dungeon_alt = "default:desert_sandstone_brick",
                           .dungeon_stair = "stairs:stair_desert_sandstone"};

constexpr TreeRow kJoshua{.key = "joshua",
                          .land = "paleodesert",
                          .name = "Joshua",
                          .decay_radius = 3,
                          .leaves_as_plants = true,
                          .leaves_scale = 2,
                          .grown = forked_joshua};
// The three shapes together fill 0.00039 of the ground against 0.00021 for the paleopine, so
// nearly two Joshuas stand for each paleopine. The sapling's shape is chosen apart from this
// table, by grown in the tree's row.
constexpr StandRow kJoshuas[] = {
    {"paleodesert_joshua_tree", "paleodesert_joshua_tree", joshua, 0.00013, -1, 3},
    {"paleodesert_joshua_tree2", "paleodesert_joshua_tree2", young_joshua, 0.00013, -1, 3},
    {"paleodesert_joshua_tree3", "paleodesert_joshua_tree3", forked_joshua, 0.00013, -1, 3},
};
constexpr TreeRow kPaleopine{
    .key = "paleopine", .land = "paleodesert", .name = "Paleopine", .decay_radius = 6, .grown = paleopine};
constexpr StandRow kPaleopines[] = {
    {"paleodesert_paleopine", "paleodesert_paleopine", paleopine, 0.00021, -1, 3},
};
constexpr StandRow kRocks[] = {
    {"paleodesert_rockformation", "skytrove_paleodesert_rockformation", sandstone_arch, 0.00007, -3},
    {"paleodesert_rockformation2", "skytrove_paleodesert_rockformation2", mushroom_rocks, 0.00007, -3},
    {"paleodesert_rockformation3", "skytrove_paleodesert_rockformation3", table_rock, 0.00007, -3},
    {"paleodesert_rockformation4", "skytrove_paleodesert_rockformation4", rock_fins, 0.00007, -3},
};

/// Clumps of puzzle grass: how high each stem stands, tip included. Half of the clumps are one lower.
struct ClumpRow {
  // Each word of heights is one row along z and each character one step along x; a dot leaves the
  // place empty. The map must be square, with at least two rows and digits no higher than 4.
  std::string_view name, heights;
  Density density;
};
// The clumps share one seed and spread, so they gather in the same parts of the desert instead of
// being scattered independently.
constexpr ClumpRow kClumps[] = {
    {"puzzlegrass_patch", ".34 443 34.", {0, 0.003, 100, 436, 6, 0.6}},
    {"puzzlegrass_patch2", "3..3 .44. .43. ..3.", {0, 0.002, 100, 436, 6, 0.6}},
    {"puzzlegrass_patch3", "3.4 .3. 43.", {0, 0.003, 100, 436, 6, 0.6}},
    {"puzzlegrass_patch4", "43 3.", {0, 0.006, 100, 436, 3, 0.6}},
};

/// The lowest layer lies in the ground and fills its dips.
engine::Schematic draw_clump(std::string_view heights) {
  // The first space gives the width. A map of one row has none and would yield no usable size.
  const int width = int(heights.find(' '));
  // Five layers hold the one in the ground and stems up to 4 high. The layer above the ground is
  // left out half of the time, which lowers the whole clump by one.
  engine::Schematic clump{.size = {width, 5, width}, .layer_probability = {1, 0.5, 1, 1, 1}};
  clump.cells.resize(size_t(5 * width * width));
  for (int i = 0; i < width * width; ++i) {
    // Rows are width + 1 characters apart because of the space. In ".34 443 34." x = 1 and z = 2
    // give index 9, a '4'. A dot gives -2, so the loop below does not run and the cells keep their
    // default.
    const int x = i % width, z = i / width, height = heights[size_t(x + z * (width + 1))] - '0';
    // Height 3 puts stems at y = 0 to 2 and the tip at 3.
    for (int y = 0; y <= height; ++y)
      clump.at({x, y, z}).node = y < height ? "skytrove:puzzlegrass" : "skytrove:puzzlegrass_top";
  }
  return clump;
}

void register_puzzlegrass(Server& server) {
  for (const auto& [name, description] :
       {std::pair{"puzzlegrass", "Puzzlegrass"}, std::pair{"puzzlegrass_top", "Puzzlegrass Top"}}) {
    ItemDef def = small_plant(server, name, description, default_::sixteenths(-6, -8, -6, 6, 8, 6));
    def.groups = "snappy=3 flammable=2";
    def.visual_scale = 2;
    // The table is captured by reference, so it must live as long as the node's definition.
    // Digging a stem passes on to the ones above it in the digger's name, so protection there
    // still counts.
    def.after_dig_node = [&table = base(server)](Pos pos, const engine::Node& node, const engine::NodeTable&,
                                                 engine::Actor* digger) { table.dig_up(pos, node, digger, 100); };
    server.content.register_node(full_name(name), std::move(def));
  }
  for (const ClumpRow& row : kClumps) place_clumps(server, kDesert, row.name, draw_clump(row.heights), row.density);
}

}  // namespace

void register_paleodesert(Server& server) {
  // The litter is loose and falls when nothing holds it up; the sandstone filler below is what
  // carries it. It drops itself, not the sandstone.
  register_litter(server, {.name = kDesert.litter,
                           .description = "Paleodesert sand litter",
                           .soil = kDesert.filler,
                           .groups = "crumbly=3 falling_node=1 sand=1",
                           .drops_soil = false});
  register_biome(server, kDesert);
  register_fern(server, {"paleodesert_fern", "Desert Fern", 2});
  scatter(server, {.plant = "paleodesert_fern",
                   .place_on = "skytrove:paleodesert_litter",
                   .density = {0, 0.01, 200, 329, 3, 0.6},
                   .y_min = 2,
                   .biomes = "skytrove:paleodesert",
                   .param2 = 4});
  register_puzzlegrass(server);
  register_tree(server, kJoshua);
  place_trees(server, kDesert, kJoshua, kJoshuas);
  register_tree(server, kPaleopine);
  place_trees(server, kDesert, kPaleopine, kPaleopines);
  place_rocks(server, kDesert, {"default:desert_sandstone", "default:desert_stone"}, kRocks);
}

}  // namespace skytrove
