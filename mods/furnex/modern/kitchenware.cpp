/*
 * Registers tableware and other small kitchen pieces from one table, and wall and floor tiles from
 * another. Each tile row also yields a block of those tiles. The cup of tea has a behaviour on
 * top: a block modifier periodically finds it in the world and lets a puff of steam rise from it.
 */
#include "furnex/parts.h"

namespace furnex {
namespace {

// Shared by the table row and the steam modifier, so that the modifier cannot drift away from the
// name under which the cup is registered.
constexpr const char* kTeaCup = "porcelain_saucer_with_tea_cup";

// The cup on the saucer starts at y = -0.4, exactly where the plate's box ends, so the two boxes
// stack without a gap or overlap.
constexpr Box kPlate = {-0.3, -0.5, -0.3, 0.3, -0.4, 0.3}, kCup = {-0.2, -0.5, -0.2, 0.2, -0.15, 0.2},
              kCupOnSaucer = {-0.175, -0.4, -0.175, 0.175, -0.225, 0.175};
// A thin rail across the node and a bracket at each end reaching back to z = 0.5. Both hangers use
// this set, so the ladle and board add nothing to the outline.
constexpr Boxes kHanger = {{-0.425, 0.175, 0.225, 0.425, 0.275, 0.3},
                           {-0.5, 0.1, 0.195, -0.425, 0.3, 0.5},
                           {0.425, 0.1, 0.195, 0.5, 0.3, 0.5}};
// kPatterned is a single tile, the pattern laid over the porcelain by ^. The teapot names the same
// two images with a space instead, which makes two tiles, so the constant would not fit there.
// kEmptied has two sides, the full bucket that goes in and the empty one that comes back, while
// kScissors names a single item.
constexpr std::string_view kPatterned = "porcelain_material^porcelain_plate_pattern", kScissors = "steel_scissors",
                           kEmptied = "bucket:bucket_water=bucket:bucket_empty";
// Some rows build on others: a cup and a plate make porcelain_saucer_with_cup, and that with a
// bucket of water and default:grass_1 makes the cup of tea. Changing a name breaks the recipes
// further along that chain. The glass cup borrows the porcelain cup's mesh and differs from it in
// texture and blending.
constexpr PieceRow kWares[] = {
    {"porcelain_plate",
     "Porcelain Plate",
     "glass",
     kPatterned,
     {kPlate},
     grid("porcelain_fragment brass_stripe porcelain_fragment")},
    {"porcelain_plate_with_fork_and_knife",
     "Porcelain Plate With Fork And Knife",
     "glass",
     "porcelain_material^porcelain_plate_pattern metal_material wood",
     {kPlate, {-0.45, -0.5, -0.3, -0.35, -0.45, 0.3}, {0.35, -0.5, -0.3, 0.45, -0.45, 0.3}},
     grid("default:stick - steel_stripe / - porcelain_plate steel_scissors", 1, kScissors)},
    {"porcelain_cup",
     "Porcelain Cup",
     "glass",
     "porcelain_material",
     {kCup},
     grid("porcelain_fragment / porcelain_fragment", 2)},
    {"glass_cup",
     "Glass Cup",
     "glass",
     "glass_material",
     {kCup},
     grid("xpanes:pane_flat / xpanes:pane_flat", 2),
     {.mesh = "porcelain_cup", .alpha = "blend"}},
    {"napkins_rack",
     "Rack for paper napkins",
     "plastic",
     "metal_material paper_napkins",
     {{-0.2, -0.5, -0.1, 0.2, -0.1, 0.1}},
     grid("steel_sheet wool_cloth - / wool_cloth wool_cloth wool_cloth", 2)},
    {"saucepans_set",
     "Saucepans set (put it on the cooker top)",
     "metal",
     "metal_material metal_material3 glass_material kitchen_cooker_black_metal",
     {{-0.5, -0.5, 0, 0.1, -0.1, 0.5}, {0, -0.5, -0.3, 0.4, -0.2, 0}},
     grid("steel_sheet xpanes:pane_flat dye:black / steel_sheet xpanes:pane_flat plastic_strip / steel_sheet - -"),
     {.alpha = "blend"}},
    {"cast_iron_pan",
     "Cast Iron Pan",
     "metal",
     "coarse_metal_material wood",
     {{-0.25, -0.5, -0.25, 0.25, -0.35, 0.25}},
     grid("coarse_steel_sheet plank - / coarse_steel_sheet - -")},
    {"porcelain_saucer_with_cup",
     "Porcelain Saucer With Cup",
     "glass",
     kPatterned,
     {kPlate, kCupOnSaucer},
     mix("porcelain_cup porcelain_plate")},
    {kTeaCup,
     "Porcelain Saucer With Tea Cup",
     "glass",
     "porcelain_material^porcelain_plate_pattern tea",
     {kPlate, kCupOnSaucer},
     mix("porcelain_saucer_with_cup bucket:bucket_water default:grass_1", 1, kEmptied)},
    {"faceted_glass",
     "Faceted Glass",
     "glass",
     "glass_material",
     {{-0.15, -0.5, -0.15, 0.15, -0.1, 0.15}},
     mix("xpanes:pane_flat hammer", 2, "hammer"),
     {.alpha = "blend"}},
    {"porcelain_teapot",
     "Porcelain Teapot",
     "glass",
     "porcelain_material porcelain_plate_pattern",
     {{-0.25, -0.5, -0.25, 0.25, -0.15, 0.25}},
     grid("porcelain_fragment porcelain_fragment bucket:bucket_water / porcelain_fragment default:grass_1 -", 1,
          kEmptied)},
    {"kitchen_metallic_hanger", "Kitchen Metallic Hanger", "metal", "metal_material3 coarse_metal_material", kHanger,
     grid("coarse_steel_sheet metal_bar -")},
    {"kitchen_metallic_hanger_with_ladle_and_board", "Kitchen Metallic Hanger With Ladle And Board", "metal",
     "metal_material3 coarse_metal_material wood metal_material kitchen_cooker_black_metal", kHanger,
     grid("coarse_steel_sheet metal_bar cast_iron_pan / coarse_steel_sheet board -")},
    {"kitchen_organiser",
     "Kitchen Cutlery Organiser",
     "plastic",
     "kitchen_cooker_black_metal metal_material metal_material3",
     {{-0.15, -0.5, 0, 0.15, 0.15, 0.3}},
     grid("steel_sheet plastic_sheet dye:black / steel_stripe steel_scissors -", 1, kScissors),
     {.mesh = "kitchen_cutlery_organiser"}},
};

// The texture is separate from the name because they do not always agree: kitchen_ceramic_tile_1
// uses kitchen_ceramic_tile1. The cells always include a paint_brush, which register_kitchenware
// passes to grid by name.
struct KitchenTile {
  std::string_view name, description, texture, cells;
};
// The two ceramic tiles share a description, and so do their blocks; players can tell them apart
// by the texture alone.
constexpr KitchenTile kTiles[] = {
    {"kitchen_ceramic_tile_1", "Kitchen Wall Ceramic Tile", "kitchen_ceramic_tile1",
     "ceramic_tile dye:yellow - / paint_brush - -"},
    {"kitchen_ceramic_tile_2", "Kitchen Wall Ceramic Tile", "kitchen_ceramic_tile2",
     "ceramic_tile dye:brown - / paint_brush - -"},
    {"kitchen_marble_tile", "Kitchen Wall Marble Tile", "kitchen_marble_tile",
     "ceramic_tile dye:white - / paint_brush dye:grey dye:dark_grey"},
    {"kitchen_floor_black_tile", "Kitchen Floor Black Tile", "kitchen_floor_black_tile",
     "ceramic_tile dye:black - / paint_brush - -"},
    {"kitchen_floor_white_tile", "Kitchen Floor White Tile", "kitchen_floor_white_tile",
     "ceramic_tile dye:white - / paint_brush - -"},
};

// Spawns one particle within a second, in a small box whose bottom at y = -0.2 lies just above the
// cup's top at -0.225. It drifts up slowly and lives 2 to 5 seconds. As the modifier calls this
// every 2 seconds, one puff can still be there when the next appears, which gives a thin but
// lasting wisp.
void steam(Server& server, Pos pos) {
  server.particle_spawner({.amount = 1,
                           .time = 1,
                           .texture = "furnex_steam.png",
                           .pos = {pos + Vec3{-0.075, -0.2, -0.075}, pos + Vec3{0.075, -0.15, 0.075}},
                           .velocity = {{-0.003, 0.01, -0.003}, {0.003, 0.01, -0.003}},
                           .acceleration = {{0, 0, 0}, {0, 0.003, 0}},
                           .min_life = 2,
                           .max_life = 5,
                           .min_size = 2,
                           .max_size = 2.4});
}

}  // namespace

void register_kitchenware(Server& server) {
  for (const PieceRow& row : kWares) register_piece(server, piece_of(row));
  for (const KitchenTile& row : kTiles) {
    // Names are built by adding to the singular, so kitchen_marble_tile gives
    // kitchen_marble_tiles_block, and kitchen_ceramic_tile_1 gives kitchen_ceramic_tile_1s_block.
    // The description gets its "s Block" in the same way and must therefore end in a word that
    // takes a plain s.
    const std::string name(row.name), block = name + "s_block", texture = "furnex_" + std::string(row.texture) + ".png";
    // Tile and block share one texture. The block's registration is given the tile's name as well,
    // so both must use the same name string.
    register_tile(server, name, row.description, texture);
    register_recipe(server, name, grid(row.cells, 1, "paint_brush"));
    register_tiles_block(server, block, name, std::string(row.description) + "s Block", texture);
  }
  // A block modifier works on cups wherever the map around them is active, so no timer has to be
  // started when one is placed. The action keeps a reference to server, which must outlive the
  // registration.
  server.content.register_block_modifier({
      .label = "tea steam",
      .nodenames = "furnex:" + std::string(kTeaCup),
      .interval = 2,
      .action = [&server](Pos pos, const Node&) { steam(server, pos); },
  });
}

}  // namespace furnex
