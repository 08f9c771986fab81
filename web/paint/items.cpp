// Finds the file that draws an item, and draws what no other does: doors, boats, bags, lamps.
#include "web/paint/sketch.h"

namespace web {
namespace {

// The raw string opens with a line break, so the first row of cells is the line after it. All five
// rows are filled up with dots to ten cells, which keeps the columns of the letters under each
// other.
constexpr Sketch kLetters = R"(
..b....b..
..b...bb..
.b.b.b.b..
.bbb..bbb.
)";
// What villagers do, each on a white ground: it lies on a paper with letters.
constexpr Sketch kBuilder = R"(
WWWrrWWW
WWrrrrWW
WrrrrrrW
rrrrrrrr
WttttttW
WttnnttW
WttnnttW
WWWWWWWW
)";
// Eight by eight cells and, like the other hamletry sketches, without a single dot. A dot here
// would leave a hole in the white ground.
constexpr Sketch kFarmer = R"(
WWWWoWWW
WWoWyWoW
WWyoyoyW
WWoyoyoW
WWyoyoyW
WWWyoyWW
WWWWoWWW
WWWWoWWW
)";
constexpr Sketch kHerb = R"(
WWrrrWWW
WrrrrrWW
WrryrrWW
WrrrrrWW
WWrrrWWW
WgWgWgWW
WWgggWWW
WWWgWWWW
)";
constexpr Sketch kTorcher = R"(
WWWyWWWW
WWyoyWWW
WWoyoWWW
WWoooWWW
WWWwWWWW
WWWwWWWW
WWWwWWWW
WWWwWWWW
)";
constexpr Sketch kWoodcutter = R"(
WWWddWWW
WWddddwW
WdddddwW
WddddwdW
WWddwWWW
WWWwWWWW
WWwWWWWW
WwWWWWWW
)";
constexpr Sketch kFollower = R"(
WWWWWnnW
WWWWnnnW
WnnWnnnW
nnnWWnWW
nnnWWnnW
WnWWWWWW
WnnWWWWW
WWWWWWWW
)";
constexpr Sketch kGuard = R"(
dddddddd
dbbyybbd
dbbyybbd
dyyyyyyd
dbbyybbd
WdbyybdW
WWdbbdWW
WWWddWWW
)";
constexpr Sketch kSnowClearer = R"(
WWWbWWWW
WbWbWbWW
WWbbbWWW
bbbWbbbW
WWbbbWWW
WbWbWbWW
WWWbWWWW
WWWWWWWW
)";
// Two rows of kMarks share these sixteen by sixteen cells and differ only in their colour, so a
// changed cell changes both kinds of bush.
constexpr Sketch kStem = R"(
................
.#....#....##...
.##...##..##....
..##...#.##..#..
...##..###..##..
....##.##..##...
.#...####.##....
.##..#####......
..##.###........
...#####..##....
....####.##.....
.....#####......
.....####.......
.....###........
.....###........
.....####.......
)";
// Holds no cells but * and dots. Its row in kMarks gives 0 as the first colour and 0xf2f2f2 as the
// second, so the second is the one that matters here.
constexpr Sketch kSpots = R"(
.........**...
..........*...
.....*........
....***....**.
....***...***.
.....*.....*..
.........*....
...**....**...
...***........
....*.........
)";
constexpr Sketch kChair = R"(
...##.....##..
...##.....##..
...#########..
...#########..
...##.....##..
...##.....##..
...#########..
..##########..
..##########..
..##......##..
..##......##..
..##......##..
..##......##..
)";
constexpr Sketch kTable = R"(
.############.
#############-
.------------.
..##......##..
..##......##..
..##......##..
..##......##..
..##......##..
..##......##..
)";
// The + cells lie along the left edge and the - cells along the right one, as if light came from
// the left. kLampshade and kMound keep to the same side, and a new sketch should too.
constexpr Sketch kVase = R"(
....######....
.....####.....
.....####.....
....######....
...#++#####...
..#++#######..
..#+########..
..#########-..
..########--..
...#######-...
....#####-....
.....####.....
....######....
)";
constexpr Sketch kMound = R"(
......##......
.....####.....
.....#+##-....
....#+###-....
....#+-##-....
...#+####--...
...#+##k##-...
..#+##kk##--..
..#+#######-..
.#+###k####--.
.###########--
)";
constexpr Sketch kWaspNest = R"(
......nn......
.....####.....
...########...
..##--------..
..#+########..
.#----------#.
.#++#########.
.------------.
.##++####k##-.
..-----kkk--..
...####kk#-...
....-----.....
)";
// The three door sketches have one outline: columns 2 to 9 of twelve, in fourteen rows. Keep it
// when changing one of them, or doors will differ in size beside each other.
constexpr Sketch kDoor = R"(
..########..
..#-----##..
..#-###+##..
..#-###+##..
..#-++++##..
..########..
..######y#..
..########..
..#-----##..
..#-###+##..
..#-###+##..
..#-###+##..
..#-++++##..
..########..
)";
// The panes are filled with c and W cells and not with dots, so this door has no holes, unlike
// kBarDoor, where the dots between the bars are gaps.
constexpr Sketch kGlassDoor = R"(
..########..
..#cccccc#..
..#cWcccc#..
..#Wccccc#..
..#cccccc#..
..########..
..#cccccy#..
..#cccccc#..
..########..
..#cccWcc#..
..#ccWccc#..
..#cccccc#..
..#cccccc#..
..########..
)";
constexpr Sketch kBarDoor = R"(
..########..
..#.#..#.#..
..#.#..#.#..
..#.#..#.#..
..#.#..#.#..
..########..
..#.#..###..
..#.#..#.#..
..########..
..#.#..#.#..
..#.#..#.#..
..#.#..#.#..
..#.#..#.#..
..########..
)";
constexpr Sketch kBoat = R"(
...........nn.
..........nnn.
##.......nn..#
###.....nn..##
#-##...nn..##-
#--########---
.#############
.#++++++++++#-
..##########-.
...--------...
)";
// Small, medium and large bags all use this sketch, so nothing but the colour in their rows of
// kOthers tells them apart.
constexpr Sketch kBag = R"(
....nnnnnn....
...nn....nn...
..##########..
.#++#########.
.############.
.nnnnnyynnnnn.
.#####yy#####.
.############.
.#+#########-.
.############.
..##########..
)";
constexpr Sketch kBulb = R"(
....yyyyyy....
...yWWyyyyy...
..yWWyyyyyyy..
..yWyyyoyyyy..
..yyyyoyoyyy..
..yyyyoyoyyy..
...yyyoyoyy...
....yyoyoy....
.....ssss.....
.....dddd.....
.....ssss.....
......dd......
)";
constexpr Sketch kLampshade = R"(
.....####.....
....######....
....#+####....
...#++#####...
...#+######...
..#++#######..
..#+########..
.#++########-.
.#+#########-.
.------------.
)";
constexpr Sketch kCandle = R"(
......o.......
.....oyo......
.....oyo......
......k.......
....######....
....#+###-....
....#+###-....
....#+###-....
....#+###-....
....#+###-....
....#+###-....
...ssssssss...
)";
constexpr Sketch kDrawer = R"(
..##########..
.#----------#.
.#----------#.
.############.
.############.
.#####yy#####.
.############.
.############.
)";
// The middle, nine cells wide and seven high, is left as dots: this is the bare frame, with no
// painting in it.
constexpr Sketch kFrame = R"(
yyyyyyyyyyyyy.
ywwwwwwwwwwwy.
yw.........wy.
yw.........wy.
yw.........wy.
yw.........wy.
yw.........wy.
yw.........wy.
yw.........wy.
ywwwwwwwwwwwy.
yyyyyyyyyyyyy.
)";
constexpr Sketch kSyphon = R"(
..##......##..
..##......##..
..##......##..
..##......##..
..##......##..
..##......####
..##......####
..##......##..
..####..####..
...########...
....######....
)";
constexpr Sketch kCartTop = R"(
ssssssssssssssss
sddddddddddddddd
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdkkkkkkkkkkkkds
sdddddddddddddds
ssssssssssssssss
)";
constexpr Sketch kCartSide = R"(
ssssssssssssssss
sddddddddddddddd
sdssssssssssssdd
sdssssssssssssdd
sdssssssssssssdd
sdssssssssssssdd
sdssssssssssssdd
sdssssssssssssdd
sddddddddddddddd
dddddddddddddddd
.kkkk......kkkk.
.kddk......kddk.
.kddk......kddk.
.kkkk......kkkk.
)";
constexpr Sketch kHand = R"(
...t.t.t.t....
...t.t.t.t....
...t.t.t.t..t.
...ttttttt.tt.
...tttttttttt.
...ttttttttt..
...tttttttt...
....ttttttt...
.....ttttt....
.....bbbbb....
.....bbbbb....
)";
constexpr Sketch kUnknown = R"(
....vvvvvv....
...vvvvvvvv...
..vvv....vvv..
..vvv....vvv..
.........vvv..
.......vvvv...
......vvv.....
......vvv.....
..............
......vvv.....
......vvv.....
)";

/// Those are laid on another picture or stand in the land, and have no outline.
constexpr Shape kMarks[] = {
    {"acacia_bush_stem", kStem, 0x8b8074},
    {"bush_stem", kStem, 0x77573e},
    {"memorandum_letters", kLetters},
    {"spawning_crystal_secondary", kSpots, 0, 0xf2f2f2},
    {"hamletry_builder", kBuilder},
    {"hamletry_farmer", kFarmer},
    {"hamletry_herb_collector", kHerb},
    {"hamletry_torcher", kTorcher},
    {"hamletry_woodcutter", kWoodcutter},
    {"hamletry_follower", kFollower},
    {"hamletry_guard", kGuard},
    {"hamletry_snow_clearer", kSnowClearer},
};

// Sketches made of letters alone, such as kBulb or kHand, have no colour in their row, while a
// colour is given only to sketches with # cells. The steel, glass and obsidian doors stand above
// the row with doors_item, because a name like doors_item_steel_bar holds words of both.
constexpr Shape kOthers[] = {
    {"carts_cart_top", kCartTop},
    {"carts_cart_front carts_cart_side", kCartSide},
    {"bulb$ bulbs", kBulb},
    {"furnex_lampshade four_lampshades", kLampshade, 0xf0dca8},
    {"candle", kCandle, 0xf3e8c8},
    {"_drawer$", kDrawer},
    {"painting_frame", kFrame},
    {"syphon", kSyphon, 0xb4bac4},
    {"item_steel_bar", kBarDoor, 0xb4bac4},
    {"item_glass half_glass_door", kGlassDoor, 0xdfe8ea},
    {"item_obsidian_glass", kGlassDoor, 0x4a4070},
    {"doors_item skytrove_item cabinet_door cabinet_half_door", kDoor},
    {"wieldhand", kHand},
    {"unknown_item :spawn_", kUnknown},
    {"boats_inventory boats_wield", kBoat, 0xa87d50},
    {"bag_small", kBag, 0xc08a54},
    {"bag_medium", kBag, 0x9a6a44},
    {"bag_large", kBag, 0x5c7a4c},
    {"aivorychair", kChair, 0xefe6cf},
    {"aivorytable", kTable, 0xefe6cf},
    {"aivoryvase", kVase, 0xefe6cf},
    {"aanthil", kMound, 0xa87a4c},
    {"atermitemould", kMound, 0xa85c44},
    {"awaspnest", kWaspNest, 0xcdb98c},
};

}  // namespace

// True means that the name has been dealt with, which includes names for which nothing is painted.
// Each step is reached only when all before it have declined, so moving a step can change the
// picture of every name that two of them know.
bool draw_item(std::string_view name, Picture& picture) {
  // The first to whom the name tells something draws it.
  for (const auto& draw : {draw_form, draw_animal, draw_particle, draw_weapon, draw_furniture})
    if (draw(name, picture)) return true;
  // Returns true with the picture untouched. With false the search would go on, and a later step
  // might draw something for an icon that is meant to be empty.
  if (tells(name, "empty_icon empty_craftitem")) return true;  // there is nothing to see
  // The loop stops at the first row that fits, so acacia_bush_stem has to stay above bush_stem,
  // which is a part of it. The other way round, acacia stems would get 0x77573e and not 0x8b8074.
  // The comma in the return drops whatever paint_sketch gives back and answers true.
  for (const Shape& mark : kMarks)
    if (tells(name, mark.words))
      return paint_sketch(mark.sketch, {Colour(mark.first), Colour(mark.second)}, picture, false, false), true;
  // The type of the list is deduced from its entries, so a painter added here must have the same
  // signature as the others, or the loop does not compile.
  for (const auto& draw : {draw_egg, draw_tool, draw_food, draw_vessel, draw_book, draw_material})
    if (draw(name, picture)) return true;
  // The last resort, so its answer is the answer of the whole search. The question mark is an
  // ordinary row in this table, for names with unknown_item or :spawn_, and not a fallback for
  // every name that was declined.
  return draw_by(kOthers, name, picture);
}

}  // namespace web
