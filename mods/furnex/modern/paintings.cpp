/*
 * Turns a table of paintings into pieces to hang up, each with a recipe of dyes around a painting
 * frame, and registers that frame with its own recipe. A row's frame and size choose the mesh and
 * the box, its image and material the textures, and its dyes the recipe. The names of meshes,
 * images and pieces are put together from the row's words, so changing a word changes the piece's
 * name as well.
 */
#include <algorithm>

#include "furnex/parts.h"

namespace furnex {
namespace {

struct Painting {
  // The frame is part of the mesh's name and is looked up in kWide and kTall for its shape. Of the
  // material, wood gets the wood texture and anything else the dark plastic one.
  std::string_view image, frame, material;
  int size;  // 2: twice as wide and high
  // Needs four to eight names: cells_of puts the frame after the fourth, and a ninth cell is all
  // the grid has.
  std::string_view dyes;
};
constexpr Painting kPaintings[] = {
    {"alps", "quadratic", "wood", 1, "cyan dark_green grey white dark_grey"},
    {"cactus_valley", "quadratic", "plastic", 1, "brown green white yellow pink"},
    {"cefeus", "quadratic", "plastic", 1, "black white grey violet"},
    {"chamomile", "embossed_quadratic", "wood", 1, "green white yellow orange"},
    {"dark_forest", "ext_quadratic", "wood", 1, "black blue violet dark_green cyan"},
    {"elk", "quadratic", "plastic", 1, "yellow green brown white"},
    {"forest", "embossed_quadratic", "wood", 1, "yellow brown green white"},
    {"fruits_vase", "quadratic", "wood", 2, "blue dark_grey red pink green grey"},
    {"jupiter_and_saturn", "ext_quadratic", "plastic", 2, "black brown red pink yellow"},
    {"tarnwick_castle", "embossed_ext_quadratic", "wood", 1, "cyan white grey brown blue"},
    {"tarnwick_cathedral", "ext_quadratic2", "wood", 1, "cyan white yellow grey brown"},
    {"tarnwick_logo", "quadratic", "plastic", 1, "blue dark_green white yellow cyan"},
    {"prairie", "quadratic", "wood", 1, "yellow cyan white blue"},
    {"rose", "embossed_quadratic", "wood", 1, "red dark_green pink green"},
    {"ship_in_lava", "embossed_quadratic", "wood", 2, "black red orange yellow blue"},
    {"sky", "round", "plastic", 1, "cyan white red yellow green"},
    {"sunset_in_sea", "embossed_ext_quadratic2", "wood", 1, "white yellow blue violet"},
    {"supernova", "round", "wood", 2, "black pink white violet"},
    {"tropic", "ext_quadratic", "plastic", 1, "cyan blue green dark_green white"},
    {"physical_world_map", "ext_quadratic", "plastic", 2, "cyan white green yellow"},
};
// Frames listed here are doubled in one direction; one in neither list, such as quadratic, is
// square. A new oblong frame has to be added, or its box will be too small.
constexpr std::string_view kWide[] = {"ext_quadratic", "round", "embossed_ext_quadratic"},
                           kTall[] = {"ext_quadratic2", "embossed_ext_quadratic2"};
// Compares whole names, so ext_quadratic2 is not taken for ext_quadratic and stays tall, not wide.
bool is_one_of(std::string_view frame, std::span<const std::string_view> frames) {
  return std::find(frames.begin(), frames.end(), frame) != frames.end();
}

/// The frame lies in the middle, the dyes around it in order.
std::string cells_of(std::string_view dyes) {
  std::vector<std::string> cells = NameList(dyes);
  for (std::string& dye : cells) dye = "dye:" + dye;
  // Index 4 is the middle of nine cells read row by row. With fewer than four dyes this position
  // would lie past the end.
  cells.insert(cells.begin() + 4, "painting_frame");
  cells.resize(9, "-");
  // The later break goes in first, so that it doesn't shift the earlier one. For black, white,
  // grey and violet the result is "dye:black dye:white dye:grey / dye:violet painting_frame - / -
  // - -".
  for (const int end : {6, 3}) cells.insert(cells.begin() + end, "/");
  return join(cells, " ");
}

void register_painting(Server& server, const Painting& row) {
  // These build on each other from left to right. The supernova, round and of size 2, gets the
  // mesh upscaled_round_painting and the name upscaled_round_painting_supernova.
  const std::string mesh = (row.size == 2 ? "upscaled_" : "") + std::string(row.frame) + "_painting",
                    name = mesh + "_" + std::string(row.image), title = title_of(name), cells = cells_of(row.dyes),
                    textures = (row.material == "wood" ? "wood" : "plastic_material^[multiply:dimgray") +
                               (" image_" + std::string(row.image));
  // The frame's shape and the size multiply: the supernova is 2 x 2 = 4 wide and 1 x 2 = 2 high.
  // Its box then runs from -0.5 to 3.5 and from -0.5 to 1.5, growing right and up from the node it
  // is placed in.
  const double width = (is_one_of(row.frame, kWide) ? 2 : 1) * row.size,
               height = (is_one_of(row.frame, kTall) ? 2 : 1) * row.size;
  register_piece(server, piece_of({name,
                                   title,
                                   row.material,
                                   textures,
                                   {{-0.5, -0.5, 0.35, width - 0.5, height - 0.5, 0.5}},
                                   grid(cells),
                                   {.mesh = mesh}}));
}

}  // namespace

void register_paintings(Server& server) {
  for (const Painting& row : kPaintings) register_painting(server, row);
  // A plain craft item rather than a piece. Its full name has the mod's prefix, while the recipes
  // call it painting_frame for short.
  server.content.register_craft_item("furnex:painting_frame", {.description = Translator("modern")("Painting Frame"),
                                                               .inventory_image = "furnex_painting_frame.png"});
  register_recipe(server, "painting_frame", grid("default:paper plank saw", 1, "saw"));
}

}  // namespace furnex
