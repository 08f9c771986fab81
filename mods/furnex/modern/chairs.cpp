/*
 * Registers chairs, a stool and an armchair as single pieces, and a sofa whose neighbours join up
 * in a row. Each is a Chair, a furniture row together with its seat height and sitting poses.
 * chair_of turns that into a PieceDef with a seat, which then goes to register_piece or, for the
 * sofa, to register_joining.
 */
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

// Keeps what add_seat needs beside the row, since a PieceRow describes just the piece itself.
struct Chair {
  PieceRow piece;
  double seat;  // how high one sits, from the middle
  // Names of poses separated by spaces; rows that leave it out get the one pose.
  std::string_view poses = "sit1";
};
// For the armchair and the sofa, which offer three poses.
constexpr std::string_view kComfortable = "sit1 sit2 sit3";
// Shared by the two kitchen chairs, so a change moves both. The back rises to 0.9375, well above
// the node's upper edge at 0.5.
constexpr Box kChairSeat = {-0.29, -0.5, -0.29, 0.29, 0.145, 0.21},
              kChairBack = {-0.29, -0.5, 0.21, 0.29, 0.9375, 0.285};
// The inner braces hold the furniture row, followed by the seat height and, for the armchair, the
// poses. Seat heights lie within 0.05 of the top of the sitting box: 0.225 against 0.23 for the
// soft kitchen chair, 0.1 against 0.1 for the jungle chair. When a box changes, the height should
// follow.
constexpr Chair kChairs[] = {
    {{"kitchen_modern_wooden_chair",
      "Kitchen Modern Wooden Chair",
      "wood",
      "wood",
      {kChairSeat, kChairBack},
      grid("board board - / default:stick default:stick default:stick / - default:stick -"),
      {.scale = 0.4}},
     0.15},
    {{"soft_kitchen_modern_wooden_chair",
      "Soft Kitchen Modern Wooden Chair",
      "wood",
      "wood! wool_material",
      {kChairSeat, kChairBack, {-0.32, 0.145, -0.32, 0.32, 0.23, 0.21}},
      grid("board board wool:white / default:stick default:stick default:stick / - default:stick -"),
      {.scale = 0.4, .colorable = true}},
     0.225},
    {{"soft_modern_jungle_chair",
      "Soft Modern Jungle Chair",
      "wood",
      "jungle_wood! wool_material",
      {{-0.35, -0.5, -0.35, 0.35, 0.1, 0.3}, {-0.35, -0.5, 0.3, 0.35, 0.85, 0.4}},
      grid("jungleboard jungleboard default:stick / default:stick default:stick default:stick / "
           "default:stick default:stick -"),
      {.scale = 0.4, .colorable = true}},
     0.1},
    {{"soft_round_modern_metallic_chair",
      "Soft Round Modern Metallic Chair",
      "metal",
      "wool_material metal_material!",
      {{-0.3, -0.5, -0.3, 0.3, 0.2, 0.3}, {-0.3, 0.2, 0.2, 0.3, 0.9, 0.3}},
      grid("wool:white wool:white / metal_bar metal_bar / metal_bar metal_bar"),
      {.mesh = "round_soft_metallic_chair", .scale = 0.4, .colorable = true}},
     0.2},
    {{"round_modern_metallic_stool",
      "Round Modern Metallic Stool",
      "metal",
      "wool_material metal_material!",
      {{-0.3, -0.5, -0.3, 0.3, 0.175, 0.3}},
      grid("wool_cloth - - / metal_bar metal_bar metal_bar / metal_bar metal_bar -"),
      {.mesh = "modern_round_metallic_stool", .scale = 0.4, .colorable = true}},
     0.15},
    {{"armchair_with_wooden_legs",
      "Armchair with wooden legs",
      "wood",
      "pine_wood2! wool_material wool_material",
      {{-0.4, -0.5, -0.4, 0.4, 0.05, 0.25},
       {-0.5, -0.5, -0.4, -0.4, 0.3, 0.25},
       {0.4, -0.5, -0.4, 0.5, 0.3, 0.25},
       {-0.5, -0.5, 0.25, 0.5, 0.8, 0.45}},
      grid("wool:white stairs:slab_pine_wood pine_plank / wool:white pine_plank -"),
      {.picture = "armchair_with_wooden_legs", .colorable = true}},
     0.1,
     kComfortable},
};
// Stands apart from kChairs because it is registered as a joining piece. Its seat is at -0.1,
// below the middle of the node and a little under the cushion's top at 0. The boxes are the
// cushion, two armrests and the back.
constexpr Chair kSofa = {{"sofa",
                          "Sofa",
                          "plastic",
                          "modern_sofa! cloth",
                          {{-0.4, -0.5, -0.325, 0.4, 0, 0.225},
                           {-0.5, -0.5, -0.325, -0.4, 0.2, 0.225},
                           {0.4, -0.5, -0.325, 0.5, 0.2, 0.225},
                           {-0.5, -0.5, 0.225, 0.5, 0.6, 0.5}},
                          grid("wool:white wool:white wool:white / plastic_sheet plastic_sheet - / plastic_sheet - -"),
                          {.mesh = "modern_sofa", .colorable = true}},
                         -0.1,
                         kComfortable};

// Puts the row's height into y of the seat and leaves its turn empty, so one sits centred and
// facing as the chair does. The caller still has to register the result.
PieceDef chair_of(Server& server, const Chair& row) {
  PieceDef piece = piece_of(row.piece);
  add_seat(server, piece, {{0, row.seat, 0}, {}, row.poses});
  return piece;
}

}  // namespace

void register_chairs(Server& server) {
  for (const Chair& row : kChairs) register_piece(server, chair_of(server, row));
  // The row's own mesh, modern_sofa, is the sofa standing alone; the four here replace it by place
  // in the row, with both armrests needed only when there is no neighbour.
  register_joining(server, chair_of(server, kSofa), Joins::in_row,
                   {{"left_side", "modern_sofa_1"},
                    {"right_side", "modern_sofa_2"},
                    {"middle", "modern_sofa_3"},
                    {"corner", "modern_sofa_4"}});
}

}  // namespace furnex
