// Shelves of four woods, and a rack. Closed ones hold things themselves; those on walls are for looks.
#include "furnex/decor_api/shelves.h"

#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

/// B and P stand for the wood's board and plank, S for its wall shelf, % for its place in names and titles.
struct ShelfRow {
  // The name and description must hold % where the wood belongs, or all woods would end up with
  // the same name.
  std::string_view name, description, mesh;  // without a mesh it is made of its boxes, and holds 7 x 2 stacks
  Boxes boxes;
  Craft craft;
  std::string_view more_textures{};
};
// Boards a tenth of a node thick. The sides stop at -0.4 and 0.4 in height, just where the bottom
// and top begin, so the four meet without overlapping.
constexpr Box kLeft = {-0.5, -0.4, -0.5, -0.4, 0.4, 0.5}, kRight = {0.4, -0.4, -0.5, 0.5, 0.4, 0.5},
              kBottom = {-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}, kTop = {-0.5, 0.4, -0.5, 0.5, 0.5, 0.5},
              kWallBack = {-0.5, -0.5, 0.4, 0.5, 0, 0.5}, kWallLeft = {-0.5, -0.5, 0.15, -0.4, 0, 0.4},
              kWallRight = {0.4, -0.5, 0.15, 0.5, 0, 0.4};
// The two closed shelves differ by their back, a box that fills the opening left between the four
// boards, and by their recipes. The corner shelf and the one with books are made from the plain
// wall shelf of the same wood.
constexpr ShelfRow kShelves[] = {
    {"modern_wooden_%closed_shelf",
     "Modern Wooden %Closed Shelf (without back)",
     "",
     {kLeft, kRight, kBottom, kTop},
     grid("B B B / B B -")},
    {"modern_wooden_%closed_shelf_with_back",
     "Modern Wooden %Closed Shelf (with back)",
     "",
     {kLeft, kRight, kBottom, kTop, {-0.4, -0.4, 0.4, 0.4, 0.4, 0.5}},
     grid("B B - / B B -")},
    {"modern_wooden_%wall_shelf",
     "Modern Wooden %Wall Shelf",
     "furnex_wall_shelf.obj",
     {kWallBack, kWallLeft, kWallRight},
     mix("P P")},
    {"modern_corner_wooden_%wall_shelf",
     "Modern Corner Wooden %Wall Shelf",
     "furnex_corner_wall_shelf.b3d",
     {kWallBack, kWallRight, {-0.5, 0, 0.4, 0, 0.5, 0.5}, {-0.5, 0.4, 0.15, 0, 0.5, 0.4}},
     mix("S P")},
    {"modern_wooden_%wall_shelf_with_books",
     "Modern Wooden %Wall Shelf With Books",
     "furnex_wall_shelf_with_books.b3d",
     {kWallBack, kWallLeft, kWallRight},
     mix("S books_stack"),
     "book_envelope^[multiply:red^book book_envelope^[multiply:darkorange^book "
     "book_envelope^[multiply:blue^book_pattern^book book_envelope^[multiply:green^book_pattern2^book "
     "book_envelope^[multiply:darkmagenta^book_pattern^book"},
};

// Builds one shelf in one wood. The row's mesh decides its kind: without one it is drawn from its
// boxes and gets storage, with one it hangs on a wall and holds nothing.
void register_shelf(Server& server, const ShelfRow& row, const Wood& wood) {
  PieceDef piece;
  // The prefix goes in as it is, so it has to bring its own separator. A prefix of pine_ would
  // give modern_wooden_pine_closed_shelf.
  piece.name = replace_all(std::string(row.name), "%", wood.prefix);
  piece.type = "table";
  piece.material = "wood";
  ItemDef& node = piece.node;
  node.description = t(replace_all(std::string(row.description), "%", wood.title));
  node.tiles = {"furnex_" + std::string(wood.texture) + "wood.png^[sheet:2x2:0,0"};
  // Added behind the wood, which stays the first tile. Only the shelf with books lists more.
  for (const std::string& texture : textures(row.more_textures)) node.tiles.emplace_back(texture);
  piece.boxes.assign(row.boxes.begin(), row.boxes.end());
  if (row.mesh.empty()) {
    node.drawtype = DrawType::nodebox;
    node.visual_scale = 1;
    // The name serves as the common name, so it must be filled in before this call.
    add_shelves(server, piece, {.common_name = piece.name, .list = {{.w = 7, .h = 2}}});
  } else {
    node.mesh = row.mesh;
    // Makes param2 hold the side the shelf is fixed to, as the engine does for torches and signs.
    node.paramtype2 = ParamType2::wallmounted;
  }
  const std::string prefix(wood.prefix);
  std::string cells;
  // Goes letter by letter, so a capital B, P or S anywhere in a recipe is replaced, even inside an
  // item's name. With pine_ as prefix, "S books_stack" becomes "modern_wooden_pine_wall_shelf
  // books_stack", and all other characters are copied.
  for (const char c : row.craft.cells)
    cells += c == 'B'   ? prefix + "board"
             : c == 'P' ? prefix + "plank"
             : c == 'S' ? "modern_wooden_" + prefix + "wall_shelf"
                        : std::string(1, c);
  // Copies the whole recipe first, then swaps the cells, so that its other settings are kept.
  piece.craft = row.craft;
  piece.craft.cells = cells;
  register_piece(server, std::move(piece));
}

}  // namespace

void register_shelves(Server& server) {
  for (const Wood& wood : kWoods)
    for (const ShelfRow& row : kShelves) register_shelf(server, row, wood);

  // Made once and by hand, outside the loop over woods, from plain planks and boards.
  PieceDef rack;
  rack.name = "three_level_wooden_rack";
  rack.type = "table";
  rack.material = "wood";
  rack.node.description = t("Three Level Wooden Rack");
  rack.node.mesh = "furnex_three_level_wooden_rack.b3d";
  rack.node.tiles = {"furnex_wood.png"};
  rack.boxes = {Box()};
  rack.craft = grid("plank board plank / plank board plank / - board -");
  // 8 x 3 gives room for 24 stacks, against 14 in a closed shelf. It comes before the move, as it
  // changes the piece.
  add_shelves(server, rack, {.common_name = rack.name, .list = {{.w = 8, .h = 3}}});
  register_piece(server, std::move(rack));
}

}  // namespace furnex
