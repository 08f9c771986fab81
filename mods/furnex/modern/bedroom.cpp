/*
 * Registers two beds, each in a single and a double form, and a dresser with a mirror and six
 * drawers. The rows describe the single beds and the dresser; the double form comes from the names
 * passed along to register_bed. The dresser's drawers are shelves that share one moving part,
 * registered last.
 */
#include "furnex/decor_api/shelves.h"
#include "furnex/decor_api/uses.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// The boxes reach back to z = -1.5, so the bed covers two nodes in length, with the headboard
// between 0.3 and 0.5. The mesh is written with its .obj ending, and so is the double one in
// register_bedroom.
constexpr PieceRow kJungleBed = {"jungle_bed",
                                 "Jungle Bed (single)",
                                 "wood",
                                 "modern_jungle_bed! wool_material",
                                 {{-0.5, -0.5, -1.5, 0.5, 0, 0.3}, {-0.5, -0.5, 0.3, 0.5, 0.5, 0.5}},
                                 grid("jungleboard wool:white jungleboard / jungleboard wool:white jungleboard / "
                                      "jungleplank jungleplank jungleplank"),
                                 {.mesh = "jungle_bed.obj", .picture = "jungle_bed", .scale = 0.4, .colorable = true}};
// Three boxes: a footboard up to 0.35, the lying surface at 0.1 and a headboard up to 0.55. No
// mesh is named here, unlike for the jungle bed.
constexpr PieceRow kWoodenBed = {
    "wooden_bed_with_legs",
    "Wooden bed with legs (single)",
    "wood",
    "wood! wool_material wooden_bed_legs!",
    {{-0.5, -0.5, -1.5, 0.5, 0.35, -1.3}, {-0.5, -0.5, -1.3, 0.5, 0.1, 0.3}, {-0.5, -0.5, 0.3, 0.5, 0.55, 0.5}},
    grid("board wool:white plank / board wool:white plank / board plank -"),
    {.picture = "wooden_bed", .scale = 0.4, .colorable = true}};

// Two nodes wide, from -0.5 to 1.5 in x. The recipe takes six drawers, as many as register_bedroom
// puts in.
constexpr PieceRow kDresser = {"dresser_with_mirror",
                               "Dresser With Mirror",
                               "wood",
                               "aspen_wood gloss",
                               {{-0.5, -0.5, -0.5, 1.5, 0.5, 0.5}},
                               grid("aspen_board aspen_drawer aspen_drawer / aspen_board aspen_drawer aspen_drawer / "
                                    "xpanes:pane_flat aspen_drawer aspen_drawer"),
                               {.alpha = "blend", .picture = "dresser_with_mirror"}};

// The drawers differ in their place alone; size, sound and part are common, so changing one of
// these here changes all six.
constexpr Shelf drawer(double x, double y) {
  return {.opening = Opening::drawer,
          .part = "modern:wooden_drawer_with_round_handle",
          .pos = {x, y, 0},
          .w = 6,
          .sound = "furnex_drawer",
          .visual_size_adds = {1.5, 1.5, 1.2}};
}

}  // namespace

void register_bedroom(Server& server) {
  register_bed(server, piece_of(kJungleBed), {t("Jungle Bed (double)"), "double_jungle_bed.obj", "double_jungle_bed"});
  register_bed(server, piece_of(kWoodenBed),
               {t("Wooden bed with legs (double)"), "double_wooden_bed_with_legs", "double_wooden_bed", true});

  PieceDef dresser = piece_of(kDresser);
  dresser.type = "table";
  // Two columns, at x = -0.02 and -1, by three rows 0.28 apart. This has to precede the move into
  // register_piece, which takes the dresser away.
  add_shelves(server, dresser,
              {.common_name = dresser.name,
               .list = {drawer(-0.02, 0.28), drawer(-0.02, 0), drawer(-0.02, -0.28), drawer(-1, 0.28), drawer(-1, 0),
                        drawer(-1, -0.28)},
               .base_texture = "furnex_aspen_wood.png"});
  register_piece(server, std::move(dresser));
  // The name must equal the part in drawer() without its "modern:", or the drawers would refer to
  // a part that isn't there.
  register_shelf_part(server, {"wooden_drawer_with_round_handle",
                               "wooden_drawer_with_round_handle",
                               "aspen_wood metal_material",
                               {-0.5, -0.16, -0.45, 0.525, 0.16, 0.575},
                               false,
                               true});
}

}  // namespace furnex
