// What only forms show: the papers that they lie on, books above all, and their signs.
#include <algorithm>

#include "web/paint/brush.h"
#include "web/paint/sketch.h"

namespace web {
namespace {

// Paints what forms are made of, in three ways: papers are built with a Brush on a blank, fully
// transparent picture; likenesses take over the picture that Painter makes of another texture;
// signs are letter sketches in two colours. draw_form turns away names without a form's words,
// then tries the papers, which return at once, and last the two tables, where a likeness goes
// before a sign. Only pictures from the tables can be faded afterwards.
Picture blank(int width, int height) {
  return {.width = width, .height = height, .points = std::vector<uint8_t>(size_t(width * height * 4))};
}

// ---- Papers

/// Two pages and what one sees of the binding.
Picture book() {
  Picture picture = blank(140, 92);
  Brush brush("", picture);
  const Ramp leather(Colour(0x7a4f30)), paper(Colour(0xe8dcbc));
  brush.raised(leather, 0, 0, 140, 92);
  // Covers columns 68 to 71. The pages painted next take 68 and 71, so 69 and 70 are what stays in
  // sight of the binding.
  brush.fill(leather, 68, 1, 4, 90, -2);
  for (const int left : {3, 71}) {
    brush.fill(paper, left, 3, 66, 86, -1);
    // One point narrower and one lower than the fill before it, so the darker paper shows as an
    // edge below and on the outer side: column 3 on the left page, column 136 on the right.
    brush.fill(paper, left + (left == 3), 3, 65, 85, 1);
  }
  for (int i = 0; i < 5; ++i)  // the pages bend down to the middle
    for (const int x : {68 - i, 71 + i}) brush.fill(paper, x, 3, 1, 85, i < 2 ? -1 : 0);
  return picture;
}

/// A board, and a lighter field on it.
Picture board(uint32_t colour, int width, int height) {
  Picture picture = blank(width, height);
  Brush brush("", picture);
  // The braces matter: with round ones, `Ramp wood(Colour(colour))` would declare a function that
  // takes a Colour, not a ramp.
  const Ramp wood{Colour(colour)};
  brush.raised(wood, 0, 0, width, height);
  brush.fill(wood, 1, 1, width - 2, height - 2);
  return picture;
}

/// Metal runs in it, up from below; at a bend it comes in from the left.
Picture channel(bool full, bool bends) {
  Picture picture = blank(16, bends ? 32 : 16);
  Brush brush("", picture);
  const Ramp metal(Colour(full ? 0xf08a2c : 0x1d1b1e));
  // Points not painted keep their zero alpha, so the form shows through beside the metal. At a
  // bend the upright part ends with row 26, the last row of the arm that joins it.
  brush.fill(metal, 5, 0, 6, bends ? 27 : 16);
  // Columns 0 to 5 of rows 21 to 26; column 5 overlaps the upright part, which leaves no gap
  // between them.
  if (bends) brush.fill(metal, 0, 21, 6, 6);
  return picture;
}

/// How a forge is built, layer by layer: blocks, bricks, and the forge itself.
Picture plan() {
  constexpr std::string_view kLayers[] = {"#...#.***..***..***.#...#", "#***#*###**###**###*#***#",
                                          "#*.*#*#.#*..f..*#.#*#*.*#", "#***#*###**#.#**###*#***#",
                                          "......#*#..*.*..#*#......", "......#*#..*.*..#*#......"};
  Picture picture = blank(50, 100);
  Brush brush("", picture);
  for (int layer = 0; layer < 6; ++layer)
    for (int cell = 0; cell < 25; ++cell) {
      const char kind = kLayers[layer][size_t(cell)];
      const Ramp stone(Colour(kind == '#' ? 0x5a4a52 : kind == '*' ? 0xa8705c : 0xf08a2c));
      // Layers stand two abreast in three rows, each 5 by 5 cells of 4 points. Division rounds
      // down before the multiplication: layer 3, cell 7 gives x = 2 + 25 + 8 = 35 and y = 14 + 28
      // + 4 = 46. The last cell ends at column 46 and row 89, inside the 50 by 100 picture.
      const int x = 2 + layer % 2 * 25 + cell % 5 * 4, y = 14 + layer / 2 * 28 + cell / 5 * 4;
      if (kind != '.') brush.raised(stone, x, y, 4, 4);
    }
  return picture;
}

// ---- Signs

struct Sign {
  std::string_view words;
  Sketch sketch;
  // Used by each row of kSigns that names no colours; a row with one colour keeps the second from
  // here.
  uint32_t first = 0xdfe6ee, second = 0x8e9bab;
};
// The signs' sketches close right after their last row, without the line break that ends those in
// the other files.
constexpr Sketch kWings = R"(
.##..........##.
####........####
#####......#####
######.**.######
#.#####**#####.#
..#.###**###.#..
....#.#**#.#....
......#**#......
.......**.......
........*.......)";
// The first row whose words the name tells of is taken, so put narrower words above wider ones.
constexpr Sign kSigns[] = {
    {"disallowed", kWings, 0x5d6673, 0x47505c},
    {"flight stamina", kWings, 0x8fd3e2, 0xdfe6ee},
    {"hunger", R"(
.......###..
.....######.
....#######.
....########
...########.
...#######..
...######...
..W####.....
.WW.........
WWW.........
.WW.........)",
     0xb9744a},
    {"_stay", R"(
......##......
.....#..#.....
......##......
...########...
......##......
......##......
#.....##.....#
##....##....##
.###..##..###.
..##########..
....######....)"},
    {"_follow", R"(
.........##.
..##....####
.####...####
.####...####
.####....##.
..##........
.........##.
..##.....##.
..##........)"},
    {"_wander", R"(
....####....
..##....##..
.#......r.#.
.#....rrr.#.
#....rrr...#
#...WWr....#
#..WWW.....#
.#.W......#.
.#........#.
..##....##..
....####....)"},
    {"_aggressive", R"(
s..........s
ss........ss
.ss......ss.
..ss....ss..
...ss..ss...
....ssss....
.....ss.....
....ssss....
.n.ss..ss.n.
..ns....sn..
..nn....nn..
.n..n..n..n.)"},
    {"_neutral", R"(
############
#****##****#
#****##****#
#****##****#
############
#****##****#
.#***##***#.
.#***##***#.
..#**##**#..
...#*##*#...
....####....)",
     0xc3ccd8, 0x4a6fc0},
    {"shapeless", R"(
.........#...
###...#####..
...#.#...#...
....#........
...#.#...#...
###...#####..
.........#...)"},
    {"_passive", R"(
.......####.
....#######.
...####*###.
..####*####.
..###*#####.
.###*#####..
.##*#####...
.#*####.....
.*##........
*...........)",
     0x6ba046, 0xc8e0a0},
};

/// Those that look like a thing one knows.
struct Likeness {
  // `like` is a whole texture string for Painter, not only a file name.
  std::string_view words, like;
};
// The strings use Luanti's texture modifiers. `[combine:72x24:4,4=` puts a picture at 4,4 on a
// canvas of 72 by 24, and inside `[inventorycube` an & stands for the ^ that lays one texture on
// another.
constexpr Likeness kLikenesses[] = {
    {"no_screenshot",
     "[combine:96x64:16,0=[inventorycube{default_grass.png{default_dirt.png&default_grass_side.png{default_dirt.png&"
     "default_grass_side.png"},
    {"home_px", "[combine:72x24:4,4=gui_home.png"},
    {"libri_icon_next", "gui_next.png^[multiply:#8a5a38"},
    {"libri_icon_last", "gui_prev.png^[multiply:#8a5a38"},
    {"libri_true", "gui_true.png"},
    {"libri_false", "gui_false.png"},
    {"shelf_slot", "default_book.png"},
    {"_health_", "gui_heart.png"},
    {"forms_breath furnex_cooker_ _furnace", "gui_fire.png"},
    {"gunvale_handgun_img", "gunvale_glock17.png"},
    {"gunvale_machinepistol_img", "gunvale_uzi.png"},
    {"gunvale_smg_img", "gunvale_mp5.png"},
    {"gunvale_shotgun_img", "gunvale_remington.png"},
    {"gunvale_heavy_img", "gunvale_rpk.png"},
    {"gunvale_arifle_img", "gunvale_m16.png"},
    {"gunvale_revolver_img", "gunvale_python.png"},
    {"gunvale_rifle_img", "gunvale_svd.png"},
    {"gunvale_yeetable_img", "gunvale_hand_grenade.png"},
    {"libri_img_crucible", "[combine:64x40:24,24=wyrmhold_dragonstone_crucible.png"},
    {"libri_img_ice_forge", "wyrmhold_draconic_forge_ice.png"},
    {"libri_img_forge_demo", "wyrmhold_draconic_forge_fire.png"},
};

}  // namespace

bool draw_form(std::string_view name, Picture& picture) {
  // A gate before everything else: a new row in kSigns or kLikenesses is reached only by names
  // that also tell of one of these words.
  if (!tells(name,
             "_libri_ _form_ _forms_ _img furnex_cooker_ shelf_slot home_px shapeless craftguide_furnace "
             "tabrix_furnace no_screenshot"))
    return false;
  if (tells(name, "libri_bg")) return picture = book(), true;
  // Claims the name but leaves the picture just as the caller passed it in.
  if (tells(name, "libri_info")) return true;
  if (tells(name, "libri_img_forge_instructions")) return picture = plan(), true;
  if (tells(name, "form_forge_bg")) return picture = board(0x352f33, 110, 100), true;
  if (tells(name, "form_horse_bg")) return picture = board(0x4a3c2e, 105, 52), true;
  if (tells(name, "forms_bg")) return picture = board(0x2c2a33, 160, 100), true;
  if (tells(name, "form_fire_")) return picture = channel(tells(name, "full"), tells(name, "down")), true;

  const auto likeness = std::ranges::find_if(kLikenesses, [&](auto& row) { return tells(name, row.words); });
  const auto sign = std::ranges::find_if(kSigns, [&](auto& row) { return tells(name, row.words); });
  // Both tables have been searched by now; when both have a row, the likeness wins and the sign is
  // dropped.
  if (likeness != std::end(kLikenesses))
    picture = Painter().paint(tells(name, "vessels") ? "vessels_glass_bottle.png" : likeness->like);
  else if (sign != std::end(kSigns))
    paint_sketch(sign->sketch, {Colour(sign->first), Colour(sign->second)}, picture);
  else
    return false;
  // Every fourth byte from index 3 is an alpha. Dividing it by 4 turns 255 into 63 and leaves the
  // colours as they are, so the mark is faint but keeps its hue.
  if (tells(name, "_slot _bg _off"))  // a mark of what will be there
    for (size_t i = 3; i < picture.points.size(); i += 4) picture.points[i] = uint8_t(picture.points[i] / 4);
  return true;
}

}  // namespace web
