/*
 * Registers tiles, bathroom furniture, taps, a toilet that flushes, curtains and their rail,
 * mostly from constant tables. A table row becomes a PieceDef through piece_of, gets its groups,
 * seat, tap or shelves, and is then moved into a register function, so extras must be added before
 * that last step. Rows holding {style} and {title} are templates that a FilledRow completes for
 * one style at a time. Extras are chosen by comparing row names or row addresses, which ties the
 * tables to the functions below them. register_bathroom is the entry point and runs through the
 * tables.
 */
#include <algorithm>
#include <numbers>
#include <span>

#include "furnex/decor_api/shelves.h"
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

/// The first six colour furniture, too.
struct TileStyle {
  // name goes into item names and textures; dyes is a piece of recipe text, so a dye written twice
  // fills two cells, as orange does for brown_dandelion.
  std::string_view name, dyes;
};
// Order matters: register_bathroom takes the leading six rows for furniture, so a row inserted
// above green_mosaic would push that style out of the set. Styles for tiles alone belong further
// down.
constexpr TileStyle kStyles[] = {
    {"darkceladon", "dye:dark_green"},
    {"darksea", "dye:blue"},
    {"light", "dye:white dye:yellow"},
    {"sand", "dye:yellow dye:grey"},
    {"red", "dye:red"},
    {"green_mosaic", "dye:green"},
    {"brown_flowers", "dye:brown dye:orange"},
    {"brown_dandelion", "dye:brown dye:orange dye:orange"},
    {"darkceladon_patterned", "dye:dark_green dye:cyan"},
    {"darksea_patterned", "dye:blue dye:cyan"},
    {"grey", "dye:grey"},
};
// Pairs of former and present style names. The present name must be a row of kStyles, since the
// alias points to what register_ceramic made for it.
constexpr std::pair<std::string_view, std::string_view> kOldTiles[] = {
    {"darkceladon_marble", "darkceladon_patterned"}, {"darksea_marble", "darksea_patterned"}, {"marble", "grey"}};

// For "sand" this makes bathroom_ceramic_sand_tile and bathroom_ceramic_sand_tiles_block, both
// showing furnex_bathroom_ceramic_sand_tile.png.
void register_ceramic(Server& server, const TileStyle& style) {
  // One declaration whose later strings are built from the earlier ones, so their order can't be
  // changed freely. For "sand" the recipe cells come out as "ceramic_tile dye:yellow dye:grey
  // paint_brush".
  const std::string name = "bathroom_ceramic_" + std::string(style.name), title = title_of(name), tile = name + "_tile",
                    block = name + "_tiles_block", texture = "furnex_" + tile + ".png",
                    dyes = "ceramic_tile " + std::string(style.dyes) + " paint_brush";
  register_tile(server, tile, title + " Tile", texture);
  register_recipe(server, tile, mix(dyes, 1, "paint_brush"));
  register_tiles_block(server, block, tile, title + " Tiles Block", texture, 0.5);
}

// Must stay the same word as in the cells of the recipes that use it, because those spell the
// scissors out as text.
constexpr std::string_view kScissors = "steel_scissors";

// ---- Furniture in several styles

constexpr Boxes kBathtubBoxes = {{-0.5, -0.5, -0.5, 1.5, -0.1, 0.5},
                                 {-0.5, -0.1, -0.5, 1.5, 0.5, -0.35},
                                 {-0.5, -0.1, 0.35, 1.5, 0.5, 0.5},
                                 {-0.5, -0.1, -0.35, -0.35, 0.5, 0.35},
                                 {1.35, -0.1, -0.35, 1.5, 0.5, 0.35}};
constexpr PieceRow kBathtub = {
    "bathtub",
    "Bathtub",
    "stone",
    "marble_material metal_material bathroom_leakage coarse_metal_material",
    kBathtubBoxes,
    grid("marble_sheet marble_sheet coarse_steel_sheet / marble_sheet marble_sheet steel_stripe / "
         "marble_sheet hammer -",
         1, "hammer")};
// Template for register_style. With "light" the name becomes bathtub_with_shields_light and the
// recipe asks for two bathroom_wooden_light_panel. The mesh has no placeholder, so the styles
// share it and differ in their last texture.
constexpr PieceRow kShieldedBathtub = {
    "bathtub_with_shields_{style}",
    "Bathtub With {title} Shields",
    "stone",
    "marble_material metal_material bathroom_leakage coarse_metal_material bathroom_{style}_material",
    kBathtubBoxes,
    mix("bathtub bathroom_wooden_{style}_panel bathroom_wooden_{style}_panel"),
    {.mesh = "bathtub_with_shields"}};

// The name ends in the style while the picture has it in the middle: bathroom_washbasin_light is
// shown by bathroom_light_washbasin. The address of this constant is what gives the basin its tap
// in register_style.
constexpr PieceRow kWashbasin = {
    "bathroom_washbasin_{style}",
    "Bathroom Washbasin With {title} Doors",
    "stone",
    "marble_material metal_material coarse_metal_material bathroom_leakage bathroom_{style}_material",
    {{-0.35, -0.5, -0.08, 0.35, 0.1, 0.5}, {-0.45, 0.1, -0.3, 0.45, 0.4, 0.5}},
    grid("bathroom_sink bathroom_tap_with_cap_flap syphon / bathroom_wooden_{style}_panel "
         "bathroom_wooden_{style}_panel bathroom_wooden_{style}_panel / saw steel_stripe -",
         1, "saw"),
    {.mesh = "bathroom_washbasin", .picture = "bathroom_{style}_washbasin"}};
// The textures here hold no placeholder; the style's own texture joins in through base_texture
// when register_style adds the shelf.
constexpr PieceRow kWallCabinet = {
    "bathroom_wall_cabinet_{style}",
    "Bathroom Wall Cabinet With {title} Doors",
    "wood",
    "white_pine_wood",
    {{-0.5, -0.5, -0.1, 0.5, 0.5, 0.5}},
    grid("pine_board pine_board pine_board / pine_board dye:white steel_stripe / bathroom_wooden_{style}_panel saw -",
         1, "saw"),
    {.mesh = "bathroom_wall_cabinet", .picture = "bathroom_{style}_wall_cabinet"}};
// Starts at y = -1, half a node below the lower edge of the node it stands in.
constexpr PieceRow kWallSet = {
    "bathroom_wall_set_with_mirror_{style}",
    "Bathroom {title} Wall Set With Mirror",
    "wood",
    "white_pine_wood gloss",
    {{-0.5, -1, -0.125, 0.5, 0.5, 0.5}},
    grid("pine_board pine_board xpanes:pane_flat / pine_plank bathroom_wooden_{style}_panel plastic_sheet / "
         "steel_stripe saw -",
         1, "saw"),
    {.mesh = "bathroom_wall_set_with_mirror", .picture = "bathroom_{style}_wall_set_with_mirror"}};

// Basis of the three cupboard shelves below: doors() starts from it too, so a change of side or
// sound here reaches them all.
constexpr Shelf door(std::string_view part, Vec3 pos, int w, int h) {
  return {.opening = Opening::door,
          .part = part,
          .pos = pos,
          .w = w,
          .h = h,
          .side = Side::left,
          .sound = "furnex_squeaky_door"};
}
// The second door is the first one mirrored at x = 0, {0.35, -0.2, 0.08} giving {-0.35, -0.2,
// 0.08}. It therefore fits furniture that is symmetrical around its middle.
constexpr Shelf doors(std::string_view part, Vec3 pos, int w, int h) {
  Shelf both = door(part, pos, w, h);
  both.opening = Opening::doors;
  both.pos2 = {-pos.x, pos.y, pos.z};
  return both;
}
// Positions follow the boxes of the rows: x is the box's side edge and y the middle of the part
// with the door. The basin's lower box spans -0.5 to 0.1, hence -0.2; the wall set spans -1 to
// 0.5, hence -0.25.
constexpr Shelf kBasinDoors = doors("modern:bathroom_washbasin_door", {0.35, -0.2, 0.08}, 5, 3),
                kCabinetDoors = doors("modern:bathroom_wall_cabinet_door", {0.5, 0, 0.1}, 6, 4),
                kSetDoor = door("modern:bathroom_wall_set_with_mirror_door", {0.5, -0.25, 0.05}, 5, 2);
constexpr ShelfPartRow kParts[] = {
    {"bathroom_washbasin_door",
     "bathroom_washbasin_door",
     "white_pine_wood metal_material",
     {-0.35, -0.3, -0.05, 0, 0.3, 0}},
    {"bathroom_wall_cabinet_door",
     "bathroom_wall_cabinet_door",
     "white_pine_wood metal_material",
     {-0.5, -0.53, 0, 0, 0.53, 0.05}},
    {"bathroom_wall_set_with_mirror_door",
     "bathroom_wall_set_with_mirror_door",
     "white_pine_wood metal_material",
     {-0.35, -0.8, 0, 0, 0.7, 0.075}},
    {"underwear_tank_cover", "underwear_tank_cover", "shred metal_material", {-0.4, 0, 0.05, 0.4, 0.15, 0.55}, false},
};

// Shared by the plain and the shielded tub. It takes its own copy of the definition, which it may
// change and give away.
void register_bathtub(Server& server, PieceDef tub) {
  tub.node.groups.set("sink", 1);
  // The seat lies one node along x, in the second half of the tub, and is turned by a quarter so
  // that the bather looks along its length.
  add_seat(server, tub, {{1, 0.1, 0}, {0, -std::numbers::pi / 2, 0}, "sit1 sit2"});
  register_piece(server, std::move(tub));
}

// Makes the wooden panel of a style first, then the tub and three cupboards whose recipes use that
// panel.
void register_style(Server& server, const TileStyle& style) {
  // The texture serves twice, as the panel's inventory image and as the base texture of the
  // cupboards' shelves. For "sand" the cells read "pine_board dye:yellow dye:grey paint_brush".
  const std::string name(style.name), title = title_of(name), panel = "bathroom_wooden_" + name + "_panel",
                                      cells = "pine_board " + std::string(style.dyes) + " paint_brush",
                                      texture = "furnex_bathroom_" + name + "_material.png";
  server.content.register_craft_item("furnex:" + panel,
                                     {.description = t(title_of(panel)), .inventory_image = texture});
  register_recipe(server, panel, mix(cells, 1, "paint_brush"));
  register_bathtub(server, piece_of(FilledRow(kShieldedBathtub, {{"style", name}, {"title", title}})));

  // Captures by reference, which holds because it is called within this function and never stored.
  // The row has to come by reference as well, for the address test below.
  const auto register_cupboard = [&](const PieceRow& row, const Shelf& shelf) {
    const FilledRow own(row, {{"style", name}, {"title", title}});
    PieceDef piece = piece_of(own);
    piece.type = "table";
    // Compares addresses, not contents: a copy of the row, or the filled one, would miss this
    // branch and leave the basin without sink and tap.
    if (&row == &kWashbasin) {
      piece.node.groups.set("sink", 1);
      // Both corners are the same, so the water comes from a single point, at 0.65 above the
      // basin's top of 0.4. The search for a sink is switched off since the basin is its own.
      add_tap(server, piece.node,
              {.min_pos = {0, 0.65, -0.1}, .max_pos = {0, 0.65, -0.1}, .amount = 30, .check_for_sink = false});
    }
    // Reads piece.name, so it has to stand before the move in the next statement.
    add_shelves(server, piece, {.common_name = piece.name, .list = {shelf}, .base_texture = texture});
    register_piece(server, std::move(piece));
  };
  register_cupboard(kWashbasin, kBasinDoors);
  register_cupboard(kWallCabinet, kCabinetDoors);
  register_cupboard(kWallSet, kSetDoor);
}

// ---- Single pieces

constexpr PieceRow kPieces[] = {
    {"bathroom_fluffy_rug",
     "Bathroom Fluffy Rug",
     "plastic",
     "bathroom_fluffy_rug",
     {{-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}},
     mix("wool_cloth wool_cloth steel_scissors", 2, kScissors)},
    {"bathroom_sink",
     "Bathroom Sink",
     "stone",
     "marble_material metal_material bathroom_leakage",
     {{-0.15, -0.5, 0, 0.15, 0, 0.5}, {-0.4, 0, -0.3, 0.4, 0.4, 0.5}},
     grid("marble_sheet marble_sheet steel_sheet / syphon marble_sheet hammer", 1, "hammer")},
    {"bathroom_shower_base",
     "Bathroom Shower Base",
     "stone",
     "marble_material bathroom_leakage",
     {{-0.5, -0.5, -0.5, 0.5, -0.3, 0.5}},
     grid("marble_sheet steel_stripe hammer / marble_sheet - -", 1, "hammer"),
     {.mesh = "shower_base"}},
    {"bathroom_slatted_ceiling",
     "Bathroom Slatted Ceiling",
     "plastic",
     "plastic_material",
     {{-0.5, 0.35, -0.5, 0.5, 0.5, 0.5}},
     grid("plastic_sheet - / plastic_sheet steel_scissors", 1, kScissors),
     {.mesh = "slatted_ceiling"}},
    {"bathroom_slatted_ceiling_with_lamp",
     "Bathroom Slatted Ceiling With Lamp",
     "plastic",
     "plastic_material metal_material bulb_surf",
     {{-0.5, 0.35, -0.5, 0.5, 0.5, 0.5}},
     grid("plastic_sheet bulb steel_stripe / plastic_sheet steel_scissors -", 1, kScissors),
     {.mesh = "slatted_ceiling_with_lamp"}},
    {"toilet",
     "Toilet",
     "stone",
     "marble_material metal_material water",
     {{-0.25, -0.5, -0.35, 0.25, -0.1, 0.5}, {-0.3, -0.1, 0.3, 0.3, 0.475, 0.5}},
     grid("marble_sheet marble_sheet bucket:bucket_water / marble_sheet metal_bar hammer", 1, "hammer")},
    {"bathroom_tap_with_cap_flap",
     "Bathroom Tap With Cap Flap",
     "metal",
     "metal_material",
     {{-0.15, -0.15, -0.1, 0.15, 0.15, 0.5}},
     grid("steel_sheet metal_bar steel_sheet")},
    {"bathroom_tap_with_side_flaps",
     "Bathroom Tap With Side Flaps",
     "metal",
     "metal_material",
     {{-0.25, -0.275, -0.1, 0.25, 0.1, 0.5}},
     grid("steel_sheet metal_bar metal_bar")},
    {"shower_head",
     "Shower Head",
     "metal",
     "metal_material plastic_material",
     {{-0.2, -0.2, 0, 0.2, 0.3, 0.5}},
     grid("metal_bar plastic_sheet")},
    {"crooked_shower_head",
     "Crooked Shower Head",
     "metal",
     "coarse_metal_material plastic_material",
     {{-0.3, -0.35, -0.3, 0.3, -0.2, 0.3}, {-0.05, -0.2, 0, 0.05, 0.3, 0.5}},
     grid("coarse_steel_sheet coarse_steel_sheet plastic_sheet / coarse_steel_sheet - -")},
    {"bathroom_mirror",
     "Bathroom Mirror",
     "glass",
     "gloss metal_material",
     {{-0.5, -0.5, 0.45, 0.5, 0.5, 0.5}},
     mix("stairs:slab_glass hammer", 2, "hammer")},
    {"toilet_paper_reel",
     "Toilet Paper Reel",
     "plastic",
     "metal_material toilet_paper",
     {{-0.2, -0.15, 0.2, 0.2, 0.15, 0.5}},
     grid("default:paper default:paper default:paper / metal_bar - -")},
    {"underwear_tank",
     "Underwear Tank",
     "plastic",
     "shred metal_material",
     {{-0.4, -0.5, -0.25, 0.4, 0.225, 0.25}},
     grid("wool_cloth wool_cloth dye:yellow / wool_cloth plastic_sheet dye:cyan")},
};
// Matched against row names by register_single. A name that is misspelt here raises no error; the
// piece just goes without its group.
constexpr std::string_view kSinks[] = {"bathroom_sink", "bathroom_shower_base", "bathroom_slatted_ceiling",
                                       "bathroom_slatted_ceiling_with_lamp"};
// y is cos 60 = 0.5 and z is sin 60 = 0.866, so the length remains 1, as 0.25 + 0.75 shows.
constexpr Vec3 kBeforeShower{0, 0.5, 0.8660254037844386};  // up, turned by 60 degrees to the front
// The two positions are corners of the area the water comes from. Equal corners make a point, at
// the lower edge of the tap's box, as -0.15 and -0.275 show; the crooked head rains from a square
// of 0.5 by 0.5 at its underside. Values left out keep the defaults of Tap.
constexpr std::pair<std::string_view, Tap> kTaps[] = {
    {"bathroom_tap_with_cap_flap", {{0, -0.15, 0}, {0, -0.15, 0}}},
    {"bathroom_tap_with_side_flaps", {{0, -0.275, -0.025}, {0, -0.275, -0.025}}},
    {"shower_head", {{-0.15, 0.05, 0}, {0.15, 0.2, 0}, 150, 2, kBeforeShower}},
    {"crooked_shower_head", {{-0.25, -0.35, -0.25}, {0.25, -0.35, 0.25}, 250}},
};
// Sits at y = 0.225, the top of the tank's box, and opens upwards. Its part is the last row of
// kParts.
constexpr Shelf kLid{.opening = Opening::door,
                     .part = "modern:underwear_tank_cover",
                     .pos = {0, 0.225, -0.3},
                     .w = 5,
                     .h = 4,
                     .side = Side::up,
                     .sound = "furnex_plastic"};

// Runs on each punch at the toilet: a burst of drops out of the bowl, and the sound.
void flush(Server& server, Pos pos, const Node& toilet) {
  const int turn = front_turn(toilet.param2);
  // The corners need sorting even for an unturned toilet, where z goes from 0.05 down to -0.175.
  // Sorted, the box reaches from {-0.125, -0.2, -0.175} to {0.125, -0.2, 0.05}, and turning by
  // quarters can swap x and z bounds as well.
  const Box bowl =
      sorted_box(turn_facedir(Vec3{-0.125, -0.2, 0.05}, turn), turn_facedir(Vec3{0.125, -0.2, -0.175}, turn));
  // The jet is turned with the toilet, while the fall points down whatever the facing.
  const Vec3 jet = turn_facedir(Vec3{0, 0, 0.5}, turn), fall{0, -9.8, 0};
  // Forty drops within a tenth of a second look like a gush, not a stream. Lower and upper
  // velocity are equal, so the drops differ in starting place, life and size alone, and they
  // vanish on hitting something.
  server.particle_spawner({.amount = 40,
                           .time = 0.1,
                           .texture = "furnex_water_drop.png",
                           .pos = {pos + bowl.min(), pos + bowl.max()},
                           .velocity = {jet, jet},
                           .acceleration = {fall, fall},
                           .min_life = 3,
                           .max_life = 5,
                           .min_size = 0.8,
                           .max_size = 1.5,
                           .collision = true,
                           .collision_removal = true,
                           .object_collision = true});
  server.play_sound("furnex_toilet_flush", {.pos = Vec3(pos), .max_hear_distance = 15}, true);
}

// Gives a piece its behaviour by its name, so renaming a row of kPieces means changing the tests
// here, kSinks and kTaps too.
void register_single(Server& server, const PieceRow& row) {
  PieceDef piece = piece_of(row);
  ItemDef& node = piece.node;
  if (std::find(std::begin(kSinks), std::end(kSinks), row.name) != std::end(kSinks)) node.groups.set("sink", 1);
  if (row.name == "bathroom_slatted_ceiling_with_lamp") node.light_source = 12;
  for (const auto& [name, tap] : kTaps)
    if (row.name == name) add_tap(server, node, tap);
  if (row.name == "underwear_tank") add_shelves(server, piece, {.common_name = piece.name, .list = {kLid}});
  if (row.name == "toilet") {
    add_seat(server, piece, {{0, -0.1, 0}});
    // The handler runs long after this function has returned. It therefore holds the server and
    // takes place and facing from its arguments, nothing from the local piece.
    node.on_punch = [&server](Pos pos, const Node& here, Actor*, const Pointed&) { flush(server, pos, here); };
  }
  register_piece(server, std::move(piece));
}

// ---- Curtains and their rail

constexpr PieceRow kCurtains[] = {
    {"bathroom_curtain_with_rings",
     "Bathroom Curtain With Rings",
     "plastic",
     "cloth metal_material!",
     {{-0.5, -0.5, -0.1, 0.5, 0.5, 0.1}},
     grid("wool_cloth metal_bar steel_scissors", 1, kScissors),
     {.mesh = "curtain_with_rings", .colorable = true}},
    {"bathroom_curtain",
     "Bathroom Curtain",
     "plastic",
     "cloth",
     {{-0.5, -0.5, -0.1, 0.5, 0.5, 0.1}},
     grid("wool_cloth steel_scissors", 1, kScissors),
     {.mesh = "curtain", .colorable = true}},
};
// The mesh named here is the rail standing alone; the joined shapes are listed in register_rail.
constexpr PieceRow kRail = {"plastic_quadratic_cornice",
                            "Plastic Quadratic Cornice",
                            "plastic",
                            "plastic_material",
                            {{-0.5, -0.45, -0.1, 0.5, -0.25, 0.1}},
                            grid("plastic_sheet steel_scissors", 5, kScissors),
                            {.mesh = "quadratic_cornice"}};

void register_rail(Server& server) {
  PieceDef rail = piece_of(kRail);
  rail.type = "table";
  rail.node.groups.set("hanger", 1);
  // Curtains hang in the node below the rail, so digging the rail has to bring them down;
  // otherwise they would stay in the air.
  rail.node.after_dig_node = [&server](Pos pos, const Node&, const NodeTable&, Actor*) {
    drop_curtains(server, down(pos));
  };
  // Each pair ties a place in the row to the mesh shown there.
  register_joining(server, std::move(rail), Joins::in_row,
                   {{"left_side", "quadratic_cornice_1"},
                    {"right_side", "quadratic_cornice_2"},
                    {"middle", "quadratic_cornice_3"},
                    {"corner", "quadratic_cornice_4"}});
}

}  // namespace

// The plain tile comes before the coloured ones, which have it as an ingredient.
void register_bathroom(Server& server) {
  register_bathtub(server, piece_of(kBathtub));
  register_tile(server, "ceramic_tile", "Ceramic Tile", "default_clay.png");
  register_recipe(server, "ceramic_tile", mix("default:clay_lump default:clay_lump"));
  for (const TileStyle& style : kStyles) register_ceramic(server, style);
  // Two aliases for each former style, six in all: furnex:bathroom_ceramic_marble_tile leads to
  // furnex:bathroom_ceramic_grey_tile, and the block likewise.
  for (const auto& [old, now] : kOldTiles)
    for (const char* kind : {"_tile", "_tiles_block"})
      server.content.register_alias("furnex:bathroom_ceramic_" + std::string(old) + kind,
                                    "furnex:bathroom_ceramic_" + std::string(now) + kind);
  for (const TileStyle& style : std::span(kStyles).first(6)) register_style(server, style);
  for (const PieceRow& row : kPieces) register_single(server, row);
  for (const PieceRow& row : kCurtains) {
    PieceDef piece = piece_of(row);
    // The last value is true for the first row of kCurtains, the one with rings, so the order of
    // that table matters. The loop must keep taking rows by reference, or the addresses would not
    // match.
    add_curtain(server, piece, {"bathroom_curtain", "furnex_curtain_sliding", &row == kCurtains});
    register_piece(server, std::move(piece));
  }
  register_rail(server);
  // These are the doors and the lid that the shelves above refer to by name.
  for (const ShelfPartRow& row : kParts) register_shelf_part(server, row);
}

}  // namespace furnex
