/*
 * Registers tables, a desk and a bedside table, together with the drawer and the door that move
 * when storage is opened. Kitchen tables go to register_joining with a mesh for each way of
 * standing next to others, and the round and metal-legged ones are registered as they are. The
 * desk and the bedside table go through register_cupboard, which adds their compartments. Those
 * refer to the moving parts by name, and the parts themselves are registered at the end of
 * register_tables.
 */
#include "furnex/decor_api/shelves.h"
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

// These rows name no mesh: register_tables derives five from each name, so a renamed table needs
// renamed mesh files too.
constexpr PieceRow kKitchenTables[] = {
    {"kitchen_modern_wooden_table",
     "Kitchen Modern Wooden Table",
     "wood",
     "wood",
     {Box()},
     grid("- board - / plank - plank / default:stick default:stick default:stick"),
     {.scale = 0.4}},
    {"kitchen_modern_wooden_table_with_cloth",
     "Kitchen Modern Wooden Table With Cloth",
     "wood",
     "wood! wool_material",
     {Box()},
     grid("- board - / plank wool_cloth plank / default:stick default:stick default:stick"),
     {.scale = 0.4, .colorable = true}},
};
// Single tables that don't join up. Each mesh is given here, unlike those of the kitchen tables.
constexpr PieceRow kTables[] = {
    {"round_modern_metallic_table",
     "Round Modern Metallic Table",
     "metal",
     "metal_material aspen_wood",
     {Box()},
     grid("- aspen_board - / metal_bar metal_bar metal_bar / - metal_bar -"),
     {.mesh = "round_metallic_table", .scale = 0.4}},
    {"round_modern_wooden_table",
     "Round Modern Wooden Table",
     "wood",
     "jungle_wood",
     {Box()},
     grid("jungleboard - - / jungleplank jungleplank - / default:stick - -"),
     {.mesh = "round_wooden_table.obj", .scale = 0.4}},
    {"modern_wooden_table_with_metallic_legs",
     "Modern Wooden Table With Metallic Legs",
     "metal",
     "aspen_wood metal_material",
     {Box()},
     grid("- pine_board - / metal_bar pine_board metal_bar / metal_bar - metal_bar"),
     {.mesh = "wooden_table_with_metallic_legs", .scale = 0.4}},
};
// The box runs from -0.5 to 1.5, so the desk is two nodes wide and reaches into the one on its
// right.
constexpr PieceRow kDesk = {"modern_wooden_desk",
                            "Modern Wooden Desk",
                            "wood",
                            "jungle_wood",
                            {{-0.5, -0.5, -0.5, 1.5, 0.5, 0.5}},
                            grid("jungleboard jungleboard jungleboard / jungleboard drawer jungleboard / "
                                 "jungleboard jungleboard jungleboard"),
                            {.mesh = "wooden_desk.obj", .scale = 0.4}};
constexpr PieceRow kBedside = {"modern_bedside_table",
                               "Modern Bedside Table",
                               "wood",
                               "pine_wood2 hardboard",
                               {Box()},
                               grid("pine_board pine_board pine_board / pine_board pine_drawer pine_board / "
                                    "pine_board pine_drawer pine_board"),
                               {.mesh = "bedside_table"}};

// Holds what all drawers have in common, so that a call gives just the place and, if wanted, an
// addition to the visual size. No height is set, which leaves the default of Shelf.
constexpr Shelf drawer(Vec3 pos, Vec3 larger = {}) {
  return {.opening = Opening::drawer,
          .part = "modern:wooden_drawer",
          .pos = pos,
          .w = 6,
          .length = 0.8,
          .sound = "furnex_drawer",
          .visual_size_adds = larger};
}
// Holds 6 x 3 = 18 stacks. The part's name must match the wooden_door registered in
// register_tables.
constexpr Shelf kDeskDoor{.opening = Opening::door,
                          .part = "modern:wooden_door",
                          .pos = {-0.825, -0.15, 0.4},
                          .w = 6,
                          .h = 3,
                          .side = Side::left,
                          .sound = "furnex_squeaky_door"};
// Shared by both drawers of the bedside table, so they keep the same visual size.
constexpr Vec3 kBedsideDrawer{2.64, 3.3, -1.76};

// Registers a table with storage. shelves and texture are taken by value and moved on, so callers
// can pass temporaries.
void register_cupboard(Server& server, const PieceRow& row, std::vector<Shelf> shelves, std::string texture) {
  PieceDef piece = piece_of(row);
  piece.type = "table";
  // Reads the piece's name for the common name and changes the piece, so it belongs between
  // piece_of and the move into register_piece.
  add_shelves(server, piece,
              {.common_name = piece.name, .list = std::move(shelves), .base_texture = std::move(texture)});
  register_piece(server, std::move(piece));
}

}  // namespace

void register_tables(Server& server) {
  for (const PieceRow& row : kKitchenTables) {
    PieceDef table = piece_of(row);
    table.type = "table";
    const std::string mesh(row.name);
    // For kitchen_modern_wooden_table the first is kitchen_modern_wooden_table_1. The place in
    // this array decides the role below: 1 edge, 2 corner, 3 middle, 4 edge_middle, 5 off_edge.
    const std::string meshes[] = {mesh + "_1", mesh + "_2", mesh + "_3", mesh + "_4", mesh + "_5"};
    register_joining(server, std::move(table), Joins::around,
                     {{"edge", meshes[0]},
                      {"corner", meshes[1]},
                      {"middle", meshes[2]},
                      {"edge_middle", meshes[3]},
                      {"off_edge", meshes[4]}});
  }
  for (const PieceRow& row : kTables) {
    PieceDef table = piece_of(row);
    table.type = "table";
    register_piece(server, std::move(table));
  }
  register_cupboard(server, kDesk, {drawer({-1.15, 0.225, 0.025}), kDeskDoor}, "");
  // The two drawers differ in height alone, -0.22 and 0.205, which sets one above the other.
  register_cupboard(server, kBedside,
                    {drawer({0, -0.22, 0.2375}, kBedsideDrawer), drawer({0, 0.205, 0.2375}, kBedsideDrawer)},
                    "furnex_pine_wood2.png");
  constexpr const char* kTextures = "jungle_wood metal_material";
  // Shelves ask for this as modern:wooden_drawer. Its box is centred on the origin, 0.7 wide, 0.3
  // high and 0.8 deep.
  register_shelf_part(
      server, {"wooden_drawer", "wooden_drawer", kTextures, {-0.35, -0.15, -0.4, 0.35, 0.15, 0.4}, false, true});
  // Unlike the drawer's, this box ends at the origin on one side, from -0.65 to 0, so the door's
  // position is that of its edge and not of its middle.
  register_shelf_part(server, {"wooden_door", "wooden_door", kTextures, {-0.65, -0.25, 0, 0, 0.25, 0.05}, false, true});
}

}  // namespace furnex
