/*
 * Registers kitchen machines and a ceiling fan from constant rows that give their shape, textures
 * and recipe. Cooker, microwave and fridge are shelves with doors, and their door entities are
 * registered from a table of their own. The cooker and the microwave also get a glowing twin, and
 * the hood a lit one. The fan is a still node with moving blades as its companion entity.
 */
#include "furnex/decor_api/shelves.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// The defaults suit a cooker, with a single slot; the fridge passes its own size and
// Holds::storage.
constexpr Shelf door(std::string_view part, Vec3 pos, Side side, int w = 1, int h = 1, Holds holds = Holds::cooker) {
  return {.opening = Opening::door,
          .part = part,
          .pos = pos,
          .w = w,
          .h = h,
          .holds = holds,
          .side = side,
          .sound = "furnex_cabinet_door"};
}

/// It glows while something cooks in it.
void register_cooker(Server& server, const PieceRow& row, const Shelf& shelf) {
  PieceDef piece = piece_of(row);
  // The shelf goes on before the twin is made, so that the twin has it too and can be opened while
  // it glows. The common name is that of the unlit piece for both.
  add_shelves(server, piece, {.common_name = piece.name, .list = {shelf}});
  register_piece(server, lit_twin(piece, piece.name + "_activated", 8));
  // Moved from last, because the twin above is made from the same piece.
  register_piece(server, std::move(piece));
}

constexpr PieceRow kCooker = {"kitchen_cooker",
                              "Kitchen Cooker",
                              "metal",
                              "metal_material kitchen_cooker_black_metal metal_material3 kitchen_cooker_grid",
                              {Box()},
                              grid("steel_sheet steel_sheet plastic_sheet / bulb xpanes:pane_flat steel_sheet"),
                              {.picture = "kitchen_cooker"}};
constexpr PieceRow kMicrowave = {"microwave",
                                 "Microwave",
                                 "plastic",
                                 "plastic_material microwave_interior metal_material3",
                                 {{-0.45, -0.5, -0.3, 0.45, 0, 0.3}},
                                 grid("plastic_sheet plastic_sheet plastic_sheet / "
                                      "steel_sheet xpanes:pane_flat wolfram_wire / chainlink steel_sheet -")};
// The box reaches from -0.5 to 1.5 in y, so it is two nodes high.
constexpr PieceRow kFridge = {"kitchen_fridge",
                              "Kitchen Fridge",
                              "metal",
                              "fridge_base fridge_interior plastic_material",
                              {{-0.5, -0.5, -0.5, 0.5, 1.5, 0.5}},
                              grid("steel_sheet steel_sheet steel_sheet / steel_sheet plastic_sheet plastic_sheet / "
                                   "metal_bar xpanes:pane_flat wolfram_wire"),
                              {.mesh = "fridge", .picture = "fridge"}};
constexpr PieceRow kHood = {"kitchen_hood",
                            "Kitchen Hood",
                            "metal",
                            "kitchen_hood_body kitchen_hood_net",
                            {{-0.5, -0.5, -0.5, 0.5, 0, 0.5}, {-0.3, 0, -0.3, 0.3, 0.5, 0.3}},
                            grid("steel_sheet steel_sheet dye:black / chainlink bulb -")};
constexpr PieceRow kFan = {"ceiling_fan",
                           "Ceiling Fan",
                           "plastic",
                           "ceiling_fan",
                           {{-0.2, 0, -0.2, 0.2, 0.5, 0.2}},
                           grid("plastic_sheet plastic_sheet - / metal_bar - -"),
                           {.picture = "ceiling_fan"}};

constexpr const char* kFridgeTextures = "fridge_interior metal_material plastic_material";
// Named without the "modern:" that the shelves put before them; otherwise the names must match, or
// a shelf would ask for a door that isn't there. Each box is measured from the door's own hinge:
// the upper fridge door hangs at y = 0.7 and its box goes from -0.5 to 0.8, so it covers 0.2 to
// 1.5, up to the top of the fridge.
constexpr ShelfPartRow kParts[] = {
    {"kitchen_cooker_oven_door",
     "kitchen_cooker_oven_door",
     "kitchen_cooker_oven_door metal_material",
     {-0.5, 0, 0.1, 0.5, 0.6, 0}},
    {"microwave_door", "microwave_door", "black_plastic_material microwave_net", {-0.575, -0.25, 0.075, 0, 0.25, 0}},
    {"kitchen_fridge_upper_door", "fridge_upper_door", kFridgeTextures, {0, -0.5, 0, 1, 0.8, 0.1}},
    {"kitchen_fridge_lower_door", "fridge_lower_door", kFridgeTextures, {0, -0.5, 0, 1, 0.15, 0.1}},
};

// Shared by the fan and the registration of the entity, which must agree.
constexpr const char* kBlades = "modern:ceiling_fan_blades";

/// They turn and hum for as long as their fan hangs there.
class Blades final : public Companion {
 public:
  // Only looks and boxes are set here, as they are the same for each fan; what needs a living
  // object waits for wake().
  Blades() {
    properties.physical = true;
    properties.selectionbox = {-0.5, -0.2, -0.5, 0.5, 0, 0.5};
    properties.visual = "mesh";
    properties.visual_size = {5, 5, 5};
    properties.mesh = "furnex_ceiling_fan_blades.b3d";
    properties.textures = {"furnex_ceiling_fan.png"};
    properties.backface_culling = false;
  }

 protected:
  void wake() override {
    // Bound to the object and looped, so the hum stays with the blades and needs no timer.
    server->play_sound("furnex_fan_noise", {.object = object, .fade = 1, .max_hear_distance = 15, .loop = true});
    // Frames 1 to 40 at 30 a second: one round of the animation takes about 1.3 seconds.
    object.set_animation({.from = 1, .to = 40, .speed = 30});
  }
};

}  // namespace

void register_appliances(Server& server) {
  // The oven door opens downwards and the microwave's to the left; the rest of the two is the
  // same.
  register_cooker(server, kCooker, door("modern:kitchen_cooker_oven_door", {0, -0.35, 0.4}, Side::down));
  register_cooker(server, kMicrowave, door("modern:microwave_door", {0.425, -0.25, 0.225}, Side::left));

  PieceDef fridge = piece_of(kFridge);
  // Two stores, one behind each door: 8 * 4 = 32 slots above and 8 * 2 = 16 below.
  add_shelves(server, fridge,
              {.common_name = fridge.name,
               .list = {door("modern:kitchen_fridge_upper_door", {-0.5, 0.7, 0.4}, Side::right, 8, 4, Holds::storage),
                        door("modern:kitchen_fridge_lower_door", {-0.5, 0, 0.4}, Side::right, 8, 2, Holds::storage)}});
  register_piece(server, std::move(fridge));
  for (const ShelfPartRow& row : kParts) register_shelf_part(server, row);

  register_light(server, piece_of(kHood), {.name = "kitchen_hood_on", .light_level = 9});

  PieceDef fan = piece_of(kFan);
  // Has to come before the piece is moved into its registration, as it changes the node.
  add_companion(server, fan.node, kBlades);
  register_piece(server, std::move(fan));
  // The leading colon lets a package register a name whose prefix isn't its own; it isn't part of
  // the name.
  make_steadfast(server.content.register_entity(":" + std::string(kBlades), Blades()));
}

}  // namespace furnex
