/*
 * Registers the fences. The low rusty fence joins with its neighbours in a row, the high rusty one
 * is registered as a pair with an extended form, and the slatted and corrugated ones are plain
 * pieces. Each high fence is mixed from two of its low counterpart, so the recipes depend on the
 * low names.
 */
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

// Both stand at the z = -0.5 face, 0.1 deep. The low rusty fence uses neither and has its own box
// at the opposite face.
constexpr Box kLow = {-0.5, -0.5, -0.5, 0.5, 0.5, -0.4}, kHigh = {-0.5, -0.5, -0.5, 0.5, 1.5, -0.4};
// Tiles go to the mesh's materials in order, so the order of these words matters. The rusty gates
// name the same first two textures the other way round, and the strings cannot be swapped.
constexpr const char *kRusty = "dark_metal_rusty_fence fence_chainlink wood",
                     *kCorrugated = "plastic_material^[multiply:darkgreen";

constexpr PieceRow kRustyFence = {"dark_rusty_fence",
                                  "Dark Rusty Fence",
                                  "metal",
                                  kRusty,
                                  {{-0.5, -0.5, 0.4, 0.5, 0.5, 0.5}},
                                  grid("metal_bar dye:black metal_bar / - chainlink - / metal_bar - metal_bar")};
constexpr PieceRow kHighRustyFence = {"high_dark_rusty_fence",
                                      "High Dark Rusty Fence",
                                      "metal",
                                      kRusty,
                                      {kHigh},
                                      mix("dark_rusty_fence dark_rusty_fence")};
constexpr PieceRow kFences[] = {
    {"slatted_wooden_fence",
     "Slatted Wooden Fence",
     "wood",
     "wood^fence_nail_knob",
     {kLow},
     grid("plank plank - / plank metal_bar - / plank steel_scissors -", 1, "steel_scissors"),
     {.alpha = "blend"}},
    {"high_slatted_wooden_fence",
     "High Slatted Wooden Fence",
     "wood",
     "wood^fence_nail_knob2",
     {kHigh},
     mix("slatted_wooden_fence slatted_wooden_fence"),
     {.alpha = "blend"}},
    {"corrugated_fence",
     "Corrugated Fence",
     "metal",
     kCorrugated,
     {kLow},
     grid("steel_sheet steel_sheet steel_sheet / steel_scissors dye:dark_green -", 1, "steel_scissors")},
    {"high_corrugated_fence",
     "High Corrugated Fence",
     "metal",
     kCorrugated,
     {kHigh},
     mix("corrugated_fence corrugated_fence")},
};

}  // namespace

// The two rusty fences are built apart from the table because they need a type and their own way
// of being registered.
void register_fences(Server& server) {
  PieceDef low = piece_of(kRustyFence), high = piece_of(kHighRustyFence);
  // Must come before the std::move calls below, which hand the definitions over.
  low.type = high.type = "hedge";
  // Each role in the row is tied to a numbered name, and the numbers do not follow the order of
  // the list. The last argument is an L of two boxes: a strip along the back, and a side at x =
  // -0.5 that stops at z = 0.4, where the strip begins.
  register_joining(server, std::move(low), Joins::in_row,
                   {{"left_side", "dark_rusty_fence_2"},
                    {"right_side", "dark_rusty_fence_1"},
                    {"middle", "dark_rusty_fence_3"},
                    {"corner", "dark_rusty_fence_4"}},
                   {{-0.5, -0.5, 0.4, 0.5, 0.5, 0.5}, {-0.5, -0.5, -0.5, -0.4, 0.5, 0.4}});
  register_pair(server, std::move(high), {"High Dark Rusty Fence (extended)", "high_ext_dark_rusty_fence"});
  for (const PieceRow& row : kFences) register_piece(server, piece_of(row));
}

}  // namespace furnex
