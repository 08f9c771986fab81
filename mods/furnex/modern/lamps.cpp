/*
 * Builds lamps and the parts of a silver chain from constant tables and registers them. Each row
 * becomes a PieceDef through piece_of, is adjusted, and is then moved into a registering call.
 * Lamps that name a lit twin go to register_light, while the others get their light written into
 * the node and are registered as a single piece. The gold chandelier and the chain parts pass
 * through add_hanging with the same family, kSilverChain, as its bottom, top and medium parts.
 */
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

struct Lamp {
  // Where lit is given, this describes the unlit form, and the twin's name travels beside it to
  // register_light.
  PieceRow piece;
  std::string_view lit{};  // the twin's name; none: it always glows
  // Handed to register_light with the twin's name, or written straight to light_source when there
  // is no twin. A row that stops after lit gets 8, as the copper wall sconce does.
  int light = 8;
};
// Used in the table and again in register_lamps to find the row that hangs on the chain. Sharing
// one constant keeps the two equal; a row with another name would be registered without its
// hanging part.
constexpr std::string_view kChandelier = "gold_chandelier_with_glass_candles_off";
// Each box is two opposite corners, lower one first, in a node that spans -0.5 to 0.5. So
// kOnCeiling, with y from 0.4 to 0.5, is a plate in the top tenth, and kCandlestick is a flat foot
// with a thin stem up to 0.125.
constexpr Boxes kDeskLamp = {{-0.3, -0.5, -0.3, 0.3, 0.5, 0.3}},
                kCandlestick = {{-0.25, -0.5, -0.25, 0.25, -0.4, 0.25}, {-0.1, -0.4, -0.1, 0.1, 0.125, 0.1}},
                kOnCeiling = {{-0.375, 0.4, -0.375, 0.375, 0.5, 0.375}}, kChain = {{-0.1, -0.5, -0.1, 0.1, 0.5, 0.1}};
// Silver comes from elsewhere: what is made of it is for creative players.
constexpr Lamp kLamps[] = {
    {{"silvered_desk_lamp_off",
      "Silvered Desk Lamp",
      "metal",
      "silver_material! silvered_lampshade",
      kDeskLamp,
      {},
      {.mesh = "silvered_desk_lamp", .alpha = "blend", .scale = 0.4, .colorable = true}},
     "silvered_desk_lamp_on",
     10},
    {{"copper_wall_sconce_off",
      "Copper Wall Sconce",
      "glass",
      "copper_material bulb_surf glass_material",
      {{-0.2, 0, 0.3, 0.2, 0.4, 0.5}},
      grid("default:copper_ingot bulb - / default:copper_ingot - -"),
      {.mesh = "copper_wall_sconce", .scale = 0.4}},
     "copper_wall_sconce_on"},
    {{"plastic_desk_lamp_off",
      "Plastic Desk Lamp",
      "plastic",
      "plastic_material! plastic_desk_lampshade bulb_surf!",
      kDeskLamp,
      grid("plastic_sheet lampshade plastic_sheet / plastic_sheet bulb plastic_sheet / - plastic_sheet -"),
      {.mesh = "plastic_desk_lamp", .alpha = "blend", .scale = 0.4, .colorable = true}},
     "plastic_desk_lamp_on",
     10},
    {{kChandelier,
      "Gold Chandelier With Glass Candles",
      "metal",
      "gold_material glass_material bulb_surf",
      {{-0.15, 0, -0.15, 0.15, 0.5, 0.15}, {-0.5, -0.5, -0.5, 0.5, 0, 0.5}},
      {},
      {.mesh = "gold_chandelier_with_glass_candles", .alpha = "blend"}},
     "gold_chandelier_with_glass_candles_on",
     13},
    {{"metal_chandelier_with_plastic_plafonds_off",
      "Metal Chandelier With Plastic Plafonds",
      "metal",
      "metal_material plastic_material bulb_surf",
      {{-0.2, -0.1, -0.2, 0.2, 0.5, 0.2}, {-0.5, -0.5, -0.5, 0.5, -0.1, 0.5}},
      grid("metal_bar metal_bar four_lampshades_set / metal_bar metal_bar four_bulbs_set / metal_bar - -"),
      {.mesh = "metal_chandelier_with_plastic_plafonds",
       .alpha = "blend",
       .picture = "metal_chandelier",
       .scale = 0.4}},
     "metal_chandelier_with_plastic_plafonds_on",
     12},
    {{"kitchen_chandelier",
      "Kitchen Chandelier",
      "wood",
      "jungle_wood metal_material bulb_surf",
      {{-0.4, -0.5, -0.4, 0.4, 0, 0.4}, {-0.15, 0, -0.15, 0.15, 0.5, 0.15}},
      grid("jungleboard jungleboard metal_wire / plastic_sheet bulb saw", 1, "saw")},
     "kitchen_chandelier_on",
     12},
    {{"brass_candlestick", "Brass Candlestick", "metal", "brass_material wax_material", kCandlestick,
      grid("brass_sheet steel_scissors - / wax_candle - -")},
     "",
     10},
    {{"silver_candlestick",
      "Silver Candlestick",
      "metal",
      "silver_material wax_material",
      kCandlestick,
      {},
      {.mesh = "brass_candlestick"}},
     "",
     10},
    {{"ceiling_round_lamp", "Ceiling Round Lamp", "glass", "metal_material glass_material", kOnCeiling,
      grid("steel_stripe xpanes:pane_flat - / wolfram_wire steel_scissors -", 1, "steel_scissors")},
     "",
     12},
    {{"ceiling_wooden_lamp", "Ceiling Wooden Lamp", "glass", "jungle_wood glass_material", kOnCeiling,
      grid("jungleplank xpanes:pane_flat - / wolfram_wire saw -", 1, "saw")},
     "",
     12},
};

// Names only the top and the medium part. The bottom is the chandelier, which register_lamps adds
// to the same family.
constexpr HangingFamily kSilverChain{"silver_chain_tip", "silver_chain"};
// The tip has to stay first: register_lamps takes the first row for the top and what follows for
// the medium part.
constexpr PieceRow kChainParts[] = {
    {"silver_chain_tip", "Silver Chain Tip", "metal", "silver_material gold_material", kChain},
    {"silver_chain", "Silver Chain", "metal", "silver_material", kChain},
};

}  // namespace

void register_lamps(Server& server) {
  for (const Lamp& row : kLamps) {
    PieceDef piece = piece_of(row.piece);
    if (row.piece.name == kChandelier) {
      piece.node.wield_scale = {0.3, 0.3, 0.3};
      // Has to come before the piece is moved away below, as it works on the piece itself.
      add_hanging(server, piece, kSilverChain, HangingPart::bottom);
    }
    if (!row.lit.empty()) {
      // The piece is moved out here, so the loop must go on to the next row; falling through would
      // register an emptied piece.
      register_light(server, std::move(piece), {.name = row.lit, .light_level = row.light});
      continue;
    }
    piece.type = "light";
    piece.node.light_source = row.light;
    // Matches the end of the name, so both candlesticks get the flame as one more tile after those
    // they have. The chandelier with glass candles doesn't come this far, since it has a twin.
    if (row.piece.name.ends_with("candlestick"))
      piece.node.tiles.emplace_back("furnex_flame_anim.png", std::nullopt, Animation2D{.length = 3});
    register_piece(server, std::move(piece));
  }
  for (const PieceRow& row : kChainParts) {
    PieceDef piece = piece_of(row);
    // Compares addresses, which works because row is a reference into the array. With a copy in
    // row, no part would count as the tip.
    const bool tip = &row == kChainParts;
    add_hanging(server, piece, kSilverChain, tip ? HangingPart::top : HangingPart::medium);
    // Keeps the plain link out of the creative inventory, where the tip alone stands for the
    // chain.
    if (!tip) piece.node.groups.set("not_in_creative_inventory", 1);
    register_piece(server, std::move(piece));
  }
}

}  // namespace furnex
