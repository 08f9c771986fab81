// Kitchen cabinets: two sets with the same shapes, one with a worktop of granite, one of marble.
#include <numbers>

#include "furnex/decor_api/shelves.h"
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

constexpr std::string_view kDoorSound = "furnex_squeaky_door";

// y is the drawer's height relative to the middle of the cabinet; h is the number of slot rows,
// each 8 wide.
constexpr Shelf drawer(std::string_view part, double y, int h) {
  return {.opening = Opening::drawer, .part = part, .pos = {0, y, 0}, .w = 8, .h = h, .sound = "furnex_drawer"};
}
// The position is that of the hinge. The full-width door part reaches from x = -0.9 to 0 around
// its origin, so hung at 0.45 it covers the front from 0.45 to -0.45.
constexpr Shelf door(std::string_view part, int w, int h, Holds holds = Holds::storage) {
  return {.opening = Opening::door,
          .part = part,
          .pos = {0.45, 0, 0.4},
          .w = w,
          .h = h,
          .holds = holds,
          .side = Side::left,
          .sound = kDoorSound};
}
// Two half doors share one inventory of 8 by h. They hang at mirrored x positions, 0.85 apart.
constexpr Shelf doors(std::string_view part, int h, Vec3 left = {0.425, 0, 0.4}, Vec3 right = {-0.425, 0, 0.4}) {
  return {.opening = Opening::doors, .part = part, .pos = left, .pos2 = right, .w = 8, .h = h, .sound = kDoorSound};
}
// Lowered by 0.125 and reduced in height through visual_size_adds, to leave room for the drawer
// above in the one cabinet that has both.
constexpr Shelf kLowDoors = [] {
  Shelf low = doors("modern:kitchen_cabinet_floor_half_door", 2, {0.425, -0.125, 0.4}, {-0.425, -0.125, 0.4});
  low.visual_size_adds = {0, -1.75, 0};
  return low;
}();
// The hinges mirror each other across the diagonal x = z. They differ by 0.6 on each axis, so they
// are about 0.85 apart, the same as for straight half doors; the turn of an eighth of a circle
// sets the pair across the corner.
constexpr Shelf kCornerDoors = [] {
  Shelf corner = doors("modern:kitchen_cabinet_wall_half_glass_door", 4, {1.25, 0, 0.65}, {0.65, 0, 1.25});
  corner.turn = -std::numbers::pi / 4;
  return corner;
}();
constexpr std::string_view kLarge = "modern:kitchen_cabinet_large_drawer",
                           kSmall = "modern:kitchen_cabinet_small_drawer";

constexpr Boxes kOnFloor = {{-0.5, -0.5, -0.425, 0.5, 0.45, 0.5}, {-0.5, 0.45, -0.5, 0.5, 0.5, 0.5}},
                kOnWall = {{-0.5, -0.5, -0.45, 0.5, 0.5, 0.5}},
                kSink = {{-0.5, -0.5, -0.425, 0.5, 0.2, 0.5},    {-0.5, 0.2, -0.425, -0.35, 0.5, 0.5},
                         {0.35, 0.2, -0.425, 0.5, 0.5, 0.5},     {-0.35, 0.2, 0.35, 0.35, 0.5, 0.5},
                         {-0.35, 0.2, -0.425, 0.35, 0.5, -0.35}, {-0.5, 0.4, -0.5, 0.5, 0.5, -0.425}};

/// % stands for the worktop's stone, W for what is needed of it. Wall cabinets have none, and come in one set.
struct Cabinet {
  // Replacement is by plain text, so a cell name must not contain a capital W, nor a description
  // or image name a % meant to be shown.
  std::string_view kind, description, mesh, inventory_image, cells;
  // A reference on purpose: register_kitchen tells wall cabinets by the address of kOnWall. A row
  // with an equal but separate set of boxes would pass for a floor cabinet.
  const Boxes& boxes;
  // Rows list up to three; the rest stay default-made with an empty part and are skipped.
  std::array<Shelf, 3> shelves;
};
// An empty inventory_image, as on the corner cabinet, leaves that field of the node unset.
constexpr Cabinet kCabinets[] = {
    {"two_floor_drws",
     "Kitchen % Two Shelves Cabinet With Drawers",
     "cabinet_two_shelves",
     "%_cabinet_with_two_drawers",
     "board board board / board drawer drawer / hammer W -",
     kOnFloor,
     {drawer(kLarge, -0.15, 2), drawer(kLarge, 0.25, 2)}},
    {"three_floor_drws",
     "Kitchen % Three Shelves Cabinet With Drawers",
     "cabinet_three_shelves",
     "%_cabinet_with_three_drawers",
     "board board board / board drawer drawer / drawer hammer W",
     kOnFloor,
     {drawer(kSmall, -0.2, 1), drawer(kSmall, 0.05, 1), drawer(kSmall, 0.3, 1)}},
    {"two_floor_doors",
     "Kitchen % Two Shelves Cabinet With Doors",
     "cabinet_two_shelves",
     "%_cabinet_with_doors",
     "board board board / board cabinet_half_door cabinet_half_door / hammer W -",
     kOnFloor,
     {doors("modern:kitchen_cabinet_floor_half_door", 2)}},
    {"three_floor_doors",
     "Kitchen % Three Shelves Cabinet With Doors",
     "cabinet_three_shelves",
     "%_cabinet_with_doors",
     "board board board / board board cabinet_half_door / cabinet_half_door hammer W",
     kOnFloor,
     {doors("modern:kitchen_cabinet_floor_half_door", 3)}},
    {"three_floor_drw_door",
     "Kitchen % Three Shelves Cabinet With Drawer And Door",
     "cabinet_three_shelves",
     "%_cabinet_with_door_and_drawer",
     "board board board / board cabinet_door - / drawer hammer W",
     kOnFloor,
     {drawer(kSmall, 0.3, 2), kLowDoors}},
    {"sink",
     "Kitchen % Sink Cabinet",
     "sink_cabinet",
     "%_sink",
     "board board board / board cabinet_door bathroom_tap_with_cap_flap / syphon hammer W",
     kSink,
     {door("modern:kitchen_cabinet_floor_door", 1, 1, Holds::trash)}},
    {"two_wall_door",
     "Kitchen Two Shelves Wall Cabinet With Door",
     "wall_cabinet_two_shelves",
     "wall_cabinet_with_door",
     "board board board / board cabinet_door hammer",
     kOnWall,
     {door("modern:kitchen_cabinet_wall_door", 8, 2)}},
    {"two_wall_hdoor",
     "Kitchen Two Shelves Wall Cabinet With Half Doors",
     "wall_cabinet_two_shelves",
     "wall_cabinet_with_half_door",
     "board board board / board cabinet_half_door cabinet_half_door / hammer - -",
     kOnWall,
     {doors("modern:kitchen_cabinet_wall_half_door", 2)}},
    {"two_wall_hgldoor",
     "Kitchen Two Shelves Wall Cabinet With Half Glass Doors",
     "wall_cabinet_two_shelves",
     "wall_cabinet_with_half_glass_doors",
     "board board board / board cabinet_half_glass_door cabinet_half_glass_door / hammer - -",
     kOnWall,
     {doors("modern:kitchen_cabinet_wall_half_glass_door", 2)}},
    {"two_wall_crn_hgldoor",
     "Kitchen Two Shelves Wall Corner Cabinet With Half Glass Doors",
     "wall_corner_cabinet_two_shelves",
     "",
     "board board board / board board board / cabinet_half_glass_door cabinet_half_glass_door hammer",
     kOnWall,
     {kCornerDoors}},
};

constexpr const char* kPartTextures = "wood metal_material glass_material";
// The shelves above refer to these by the same names with "modern:" in front, so a rename must be
// made in both places. Door boxes end at x = 0, the hinge edge, while drawer boxes are centred on
// their origin.
constexpr ShelfPartRow kParts[] = {
    {"kitchen_cabinet_floor_door", "kitchen_cabinet_door", kPartTextures, {-0.9, -0.5, 0, 0, 0.4, 0.075}},
    {"kitchen_cabinet_floor_half_door", "kitchen_cabinet_half_door", kPartTextures, {-0.45, -0.5, 0, 0, 0.4, 0.075}},
    {"kitchen_cabinet_wall_door", "kitchen_wall_cabinet_door", kPartTextures, {-0.9, -0.5, 0, 0, 0.4, 0.075}},
    {"kitchen_cabinet_wall_half_door",
     "kitchen_wall_cabinet_half_door",
     kPartTextures,
     {-0.45, -0.5, 0, 0, 0.4, 0.075}},
    {"kitchen_cabinet_wall_half_glass_door",
     "kitchen_wall_cabinet_half_glass_door",
     kPartTextures,
     {-0.45, -0.5, 0, 0, 0.4, 0.075}},
    {"kitchen_cabinet_large_drawer",
     "kitchen_cabinet_two_shelves_drawer",
     kPartTextures,
     {-0.3, -0.2, -0.4, 0.3, 0.2, 0.4}},
    {"kitchen_cabinet_small_drawer",
     "kitchen_cabinet_three_shelves_drawer",
     kPartTextures,
     {-0.3, -0.15, -0.4, 0.3, 0.15, 0.4}},
};

// stone goes into names, title and textures, material only into the recipe. For marble, "hammer W
// -" becomes "hammer marble_sheet -". The tap and shelves are added while piece is still whole,
// because register_piece takes it by move.
void register_cabinet(Server& server, const Cabinet& row, const std::string& stone, const std::string& material) {
  PieceDef piece;
  piece.name = "kitchen_modern_" + stone + "_cabinet_" + std::string(row.kind);
  piece.type = "table";
  piece.material = "wood";
  piece.node.description = t(replace_all(std::string(row.description), "%", title_of(stone)));
  piece.node.mesh = "furnex_kitchen_" + std::string(row.mesh) + ".b3d";
  if (!row.inventory_image.empty())
    piece.node.inventory_image =
        "furnex_kitchen_" + replace_all(std::string(row.inventory_image), "%", stone) + "_inv.png";
  // The same five tiles go to each cabinet, sink or not, with the worktop's stone in second place.
  for (const std::string& texture : textures("wood " + stone + "_material metal_material sink_leakage plastic_bucket"))
    piece.node.tiles.emplace_back(texture);
  piece.boxes.assign(row.boxes.begin(), row.boxes.end());
  const std::string cells = replace_all(std::string(row.cells), "W", material);
  piece.craft = grid(cells, 1, "hammer");
  // Equal minimum and maximum make the water start from a single point, a quarter of a node above
  // the cabinet's top.
  if (row.kind == "sink")
    add_tap(server, piece.node, {.min_pos = {0, 0.75, -0.05}, .max_pos = {0, 0.75, -0.05}, .check_for_sink = false});

  Shelves shelves{.common_name = piece.name};
  for (const Shelf& shelf : row.shelves)
    if (!shelf.part.empty()) shelves.list.push_back(shelf);
  add_shelves(server, piece, std::move(shelves));
  register_piece(server, std::move(piece));
}

}  // namespace

// Ten cabinets in granite and the six floor ones in marble. The four wall cabinets use no stone,
// yet their names still contain "granite", because they are registered in the first pass. Running
// them through the second would add copies that differ only in name and an unneeded texture.
void register_kitchen(Server& server) {
  for (const Cabinet& row : kCabinets) register_cabinet(server, row, "granite", "stairs:slab_granite");
  for (const Cabinet& row : kCabinets)
    if (&row.boxes != &kOnWall) register_cabinet(server, row, "marble", "marble_sheet");
  for (const ShelfPartRow& row : kParts) register_shelf_part(server, row);
}

}  // namespace furnex
