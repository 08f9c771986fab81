/*
 * Registers a cupboard with two compartments, one above the other, and the door parts that go with
 * them. register_wardrobes fills a PieceDef, lets add_shelves work with it, and only then gives it
 * away to register_piece. The door parts come from kDoors, whose names match what the compartments
 * write after "modern:".
 */
#include "furnex/decor_api/shelves.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

// Gives 8 by 6, or 48, slots. The two positions mirror each other at x 0.5 and -0.5; only part and
// height vary.
constexpr Shelf doors(std::string_view part, double y) {
  return {.opening = Opening::doors,
          .part = part,
          .pos = {0.5, y, 0.25},
          .pos2 = {-0.5, y, 0.25},
          .w = 8,
          .h = 6,
          .sound = "furnex_squeaky_door"};
}

// Half a node wide, so two of them span the cupboard's width of 1.
constexpr Box kDoor = {-0.5, -0.53, 0, 0, 0.53, 0.075};
constexpr ShelfPartRow kDoors[] = {
    {"wardrobe_wooden_glass_door", "wardrobe_wooden_glass_door",
     "metal_material jungle_wood^[resize:32x32 glass_material", kDoor},
    {"wardrobe_wooden_door", "wardrobe_wooden_door", "metal_material jungle_wood^[resize:32x32", kDoor, false},
};

}  // namespace

void register_wardrobes(Server& server) {
  PieceDef cupboard;
  cupboard.name = "modern_cupboard_with_glass_doors";
  cupboard.type = "table";
  cupboard.material = "wood";
  cupboard.node.description = Translator("modern")("Wooden cupboard with glass doors");
  cupboard.node.inventory_image = "furnex_cupboard_inv.png";
  cupboard.node.mesh = "furnex_cupboard_with_glass_doors.b3d";
  cupboard.node.tiles = {"furnex_jungle_wood.png", "furnex_glass_material.png", "furnex_metal_material.png"};
  cupboard.boxes = {{-0.5, -0.5, -0.25, 0.5, 2.2, 0.5}};
  cupboard.craft = grid(
      "jungleboard jungleboard xpanes:pane_flat / jungleboard jungleboard xpanes:pane_flat / "
      "jungleboard jungleboard jungleboard");
  // Reads the cupboard and its name, so it must run before the move below.
  add_shelves(
      server, cupboard,
      {.common_name = cupboard.name,
       .list = {doors("modern:wardrobe_wooden_glass_door", 1.6625), doors("modern:wardrobe_wooden_door", 0.2375)}});
  register_piece(server, std::move(cupboard));
  for (const ShelfPartRow& row : kDoors) register_shelf_part(server, row);
}

}  // namespace furnex
