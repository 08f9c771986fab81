// Furniture: bathroom, bedroom, kitchen and living room.
#include "web/paint/sketch.h"

namespace web {
namespace {

// ---- Where one washes

constexpr Sketch kWashbasin = R"(
......ss......
.....ss.......
WWWWWWWWWWWWWW
WWccccccccccWW
.WWWWWWWWWWWW.
.#####-######.
.#####-######.
.####y-y#####.
.#####-######.
.#####-######.
.#####-######.
)";
// The first five rows, tap and basin, are those of kWashbasin, and both sketches are 11 rows high.
// Only what carries the basin differs, so a change to the tap belongs in both.
constexpr Sketch kSink = R"(
......ss......
.....ss.......
WWWWWWWWWWWWWW
WWccccccccccWW
.WWWWWWWWWWWW.
...WWWWWWWW...
.....WWWW.....
.....WWWW.....
.....WWWW.....
.....WWWW.....
....WWWWWW....
)";
// Serves the light set, which the table paints in kWhite, and the others, which take their colour
// from the name.
constexpr Sketch kMirrorSet = R"(
####cccccc####
#++#cWcccc#++#
#++#Wccccc#++#
####cccccc####
#++#cccWcc#++#
#++#ccWccc#++#
####cccccc####
##############
)";
constexpr Sketch kMirror = R"(
..ssssssssss..
.sccccccccccs.
.scccWWcccccs.
.sccWWccccccs.
.scWWcccccWcs.
.sWWcccccWWcs.
.scccccccWccs.
.sccccccccccs.
..ssssssssss..
)";
constexpr Sketch kBathtub = R"(
..ss..........
...s..........
WWWWWWWWWWWWWW
WccccccccccccW
.############.
.############.
.############.
..##########..
..W........W..
)";
constexpr Sketch kToilet = R"(
.WWWW.........
.WWWW.........
.WWsW.........
.WWWW.........
.WWWWWWWWWWWW.
.WWWdddddddddd
.WWWWWWWWWWWWW
...WWWWWWWWWW.
....WWWWWWWW..
.....WWWWW....
.....WWWWW....
....WWWWWWW...
)";
// The water's rows are shifted by one column in turn, which makes falling drops of what would
// otherwise be upright stripes.
constexpr Sketch kShower = R"(
.....sssssss..
....ss.....s..
...ss......s..
.ssssss....s..
.ssssss....s..
.c.c.c.....s..
..c.c.c....s..
.c.c.c.....s..
..c.c.c....s..
.c.c.c.....s..
)";
constexpr Sketch kTap = R"(
...ss..ss.....
...ssssss.....
.....ss.......
...sssssssss..
...ssssssssss.
...sss....sss.
...sss....ccc.
...sss.....c..
)";
constexpr Sketch kPaperReel = R"(
ssssssssssssss
s.WWWWWWWWWW.s
sWWWWWWWWWWWWs
.WWWWWWWWWWWW.
.WWWWWWWWWWWW.
.WWWWWWWWWWWW.
.WWWWWWWWWWWW.
.........WWWW.
.........WWWW.
.........W.WW.
)";
// The last row leaves out the darker folds, which gives the hem its gaps; the rows between it and
// the rings are all alike, so the curtain can be made longer or shorter by repeating one.
constexpr Sketch kBathCurtain = R"(
ssssssssssssss
.s..s..s..s.s.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##-##-##-##-.
.##.##.##.##..
)";

constexpr Sketch kLaundry = R"(
...rr...bb....
..rrrrWWbbb...
.ttttttttttttt
.tntntntntntnt
.ntntntntntnt.
.tntntntntntn.
..tntntntntn..
..ntntntntnt..
..tttttttttt..
)";

// ---- Where one sleeps and sits

constexpr Sketch kBed = R"(
nn............
nn............
nWWWW.........
nWWWW####.....
nWWW########..
n#++########nn
n###########nn
nnnnnnnnnnnnnn
nnnnnnnnnnnnnn
nn..........nn
nn..........nn
)";
// The rows of - part the three drawers from one another; each drawer is a single row with its
// handle in the middle.
constexpr Sketch kDresser = R"(
....cccccc....
...cccWcccc...
...ccWccccc...
...cWcccccc...
....cccccc....
.############.
.#####yy#####.
.------------.
.#####yy#####.
.------------.
.#####yy#####.
.############.
.##........##.
)";
constexpr Sketch kArmchair = R"(
...########...
..##+++#####..
..#++#######..
..#+########..
..##########..
###--------###
#+#########+##
#+#++######+##
#+#########+##
##############
##############
.ww........ww.
.ww........ww.
)";

// ---- The kitchen

constexpr Sketch kDrawers = R"(
##############
##############
.wwwwwwwwwwww.
.wwwwwssswwww.
.nnnnnnnnnnnn.
.wwwwwssswwww.
.wwwwwwwwwwww.
.nnnnnnnnnnnn.
.wwwwwssswwww.
.wwwwwwwwwwww.
.nnnnnnnnnnnn.
)";
// The t along the top and left of each panel is repeated, not mirrored, so both doors are lit from
// the same side. Only the handles mirror, at columns 5 and 8 counted from 0.
constexpr Sketch kDoors = R"(
##############
##############
.wwwwwnnwwwww.
.wtttwnnwtttw.
.wtwwwnnwtwww.
.wtwwsnnstwww.
.wtwwsnnstwww.
.wtwwwnnwtwww.
.wwwwwnnwwwww.
.nnnnnnnnnnnn.
)";
// Takes the worktop and the first drawer of kDrawers and puts a shorter pair of doors below, with
// one row of handles where kDoors has two.
constexpr Sketch kDrawerAndDoor = R"(
##############
##############
.wwwwwwwwwwww.
.wwwwwssswwww.
.nnnnnnnnnnnn.
.wwwwwnnwwwww.
.wtttwnnwtttw.
.wtwwsnnstwww.
.wtwwwnnwtwww.
.wwwwwnnwwwww.
.nnnnnnnnnnnn.
)";
// The last six rows are the doors of kDrawerAndDoor. The tap takes three rows on top, so there is
// no room for a drawer, and the whole stays at 11 rows.
constexpr Sketch kKitchenSink = R"(
.....sss......
.....s.s......
.......s......
##############
##dddddddddd##
.wwwwwnnwwwww.
.wtttwnnwtttw.
.wtwwsnnstwww.
.wtwwwnnwtwww.
.wwwwwnnwwwww.
.nnnnnnnnnnnn.
)";
constexpr Sketch kWallCabinet = R"(
.############.
.#++++-#++++-.
.#+###-#+###-.
.#+###-#+###-.
.#+##y-y+###-.
.#+###-#+###-.
.#+###-#+###-.
.############.
)";
// The frame and the two lowest door rows are those of kWallCabinet; glass replaces the panels
// above them. Where the two hang side by side, their edges meet only as long as both keep this
// frame.
constexpr Sketch kGlassCabinet = R"(
.############.
.#cccc-#cccc-.
.#cWcc-#cWcc-.
.#Wccc-#Wccc-.
.#ccccyycccc-.
.#+###-#+###-.
.#+###-#+###-.
.############.
)";
constexpr Sketch kCupboard = R"(
nnnnnnnnnnnnnn
nwwwwwnnwwwwwn
nwcccwnnwcccwn
nwcWcwnnwcWcwn
nwWccwnnwWccwn
nwcccynnycccwn
nwwwwwnnwwwwwn
nwcccwnnwcccwn
nwcccwnnwcccwn
nwwwwwnnwwwwwn
nnnnnnnnnnnnnn
nn..........nn
)";
constexpr Sketch kCooker = R"(
.kkkk....kkkk.
ssssssssssssss
sksksssssksksd
ssssssssssssss
sddddddddddddd
skkkkkkkkkkkks
skkoooooooookd
skkkkkkkkkkkkd
skkkkkkkkkkkkd
ssssssssssssss
ssssssssssssss
)";
constexpr Sketch kFridge = R"(
..WWWWWWWWWW..
..WWWWWWWWWW..
..WWWWWWWWdW..
..WWWWWWWWdW..
..WWWWWWWWWW..
..dddddddddd..
..WWWWWWWWdW..
..WWWWWWWWdW..
..WWWWWWWWdW..
..WWWWWWWWWW..
..WWWWWWWWWW..
..WWWWWWWWWW..
..kk......kk..
)";
constexpr Sketch kMicrowave = R"(
WWWWWWWWWWWWWW
WkkkkkkkkkWggW
WkddkkkkkkWWWW
WkdkkkkkkkWddW
WkkkkkkkkkWddW
WkkkkkkkkkWddW
WWWWWWWWWWWWWW
.dd........dd.
)";
constexpr Sketch kHood = R"(
.....dddd.....
.....dddd.....
.....dddd.....
....dddddd....
...dddddddd...
..dddddddddd..
.dddddddddddd.
dddddddddddddd
dkskskskskskkd
)";
constexpr Sketch kPlate = R"(
....WWWWWW....
..WWWWWWWWWW..
.WWWbWbbWbWWW.
.WWbWWWWWWbWW.
WWWWWWWWWWWWWW
WWbWWWWWWWWbWW
WWWWWWWWWWWWWW
.WWbWWWWWWbWW.
.WWWbWbbWbWWW.
..WWWWWWWWWW..
....WWWWWW....
)";
// The plate is 8 columns wide here against the 14 of kPlate, to make room for the fork on its left
// and the knife on its right.
constexpr Sketch kLaidPlate = R"(
s.s..........s
s.s.WWWWWW..ss
s.sWWWWWWWW.ss
sssWbWbbWbW.ss
.s.WWWWWWWW.ss
.s.WbWWWWbW.s.
.s.WWWWWWWW.s.
.s.WbWbbWbW.s.
.s.WWWWWWWW.s.
.s..WWWWWW..s.
)";
constexpr Sketch kCup = R"(
.WWWWWWWWW....
.WddddddddWWW.
.WWWWWWWWWW.W.
.WWbbWWbbWW.W.
.WWWWWWWWWW.W.
.WWWWWWWWWWWW.
..WWWWWWWW....
...WWWWWW.....
)";
// The cup is drawn smaller than in kCup, 7 rows in place of 8, so that the saucer fits below it.
constexpr Sketch kSaucer = R"(
..WWWWWWWW....
..WnnnnnnWWWW.
..WWWWWWWW..W.
..WbbWWbbW..W.
..WWWWWWWWWWW.
...WWWWWW.....
....WWWW......
WWWWWWWWWWWWWW
.WWbbWWWWbbWW.
...WWWWWWWW...
)";
constexpr Sketch kGlass = R"(
..cc......cc..
..ccWccccccc..
..ccWccccccc..
..ccWccccccc..
..ccWccccccc..
...cWcccccc...
...cWcccccc...
...cWcccccc...
...cccccccc...
)";
constexpr Sketch kTeapot = R"(
......bb......
.....WWWW.....
...WWWWWWWW...
W.WWWWWWWWWWW.
WWWWWbWWbWWW.W
.WWWbWWWWbWW.W
..WWWbWWbWWW.W
..WWWWWWWWWWW.
..WWWWWWWWWW..
...WWWWWWWW...
....WWWWWW....
)";
// Has no #, and its row in kPieces names no colour. The same holds for the other sketches without
// a #, such as kToilet, kFridge and kTeapot.
constexpr Sketch kPan = R"(
............ww
...........ww.
..........ww..
...kkkkkkww...
..kkddddkk....
.kkddddddkk...
.kddddddddk...
.kddddddddk...
.kkddddddkk...
..kkddddkk....
...kkkkkk.....
)";
constexpr Sketch kPot = R"(
......kk......
...ssssssss...
..ssssssssss..
..dddddddddd..
kksWsssssssskk
k.sWssssssss.k
..sWssssssss..
..sWssssssss..
..ssssssssss..
)";
constexpr Sketch kHanger = R"(
ssssssssssssss
..s...s....s..
..s...s...www.
..s..sss..www.
..s..s.s..www.
..s..sss..www.
.sss..s...www.
.sss..s...www.
..s...........
)";
constexpr Sketch kCutlery = R"(
..s.s..ss..s..
..sss..ss.sss.
...s...ss.sss.
...s...s...s..
..##########..
..#+########..
..#+########..
..#+########..
..#+########..
..##########..
)";
constexpr Sketch kNapkins = R"(
...WWWWWWWW...
...WWWWWWWW...
...WWWWWWWW...
.ssWWWWWWWWss.
.s.WWWWWWWW.s.
.s.WWWWWWWW.s.
.ssssssssssss.
.ssssssssssss.
)";

// ---- The living room

constexpr Sketch kFan = R"(
......dd......
......dd......
......dd......
wwwwwddddwwwww
wwwwwddddwwwww
.....dyyd.....
......yy......
)";
// Three rows of the table share this sketch and differ in metal or wood alone: brass, oak and
// silver. The candles and flames have letters of their own, W and y, apart from the # of the
// frame.
constexpr Sketch kChandelier = R"(
......##......
......##......
y...y.##.y...y
W...W.##.W...W
W...W.##.W...W
##.##.##.##.##
.##.######.##.
..##########..
.....####.....
......##......
)";
// Shared by the brass candlestick and the silver one, so a change here shows in both.
constexpr Sketch kCandlestick = R"(
.y....y....y..
.W....W....W..
.W....W....W..
.##..###..##..
..#...#...#...
..#########...
......#.......
......#.......
......#.......
....#####.....
...#######....
)";
constexpr Sketch kDeskLamp = R"(
.....###......
....#####.....
...#####.##...
..#####...##..
..yy##.....#..
..yyy.....##..
.........##...
........##....
.......##.....
....#######...
...#########..
)";
// The lit glass keeps its own letters, y and W, while the # of the rim is what differs between the
// silver lamp and the oak one.
constexpr Sketch kCeilingLamp = R"(
......dd......
.############.
.############.
..yWWyyyyyyy..
..yWyyyyyyyy..
...yyyyyyyy...
.....yyyy.....
)";
constexpr Sketch kSconce = R"(
.yyyyyyy......
..yyyyy.......
..yyyyy.......
.#######....##
..#####.....##
...###......##
....##########
.....######.##
............##
)";
// At 14 rows this is the tallest sketch of the file, as high as it is wide; the fan, with 7, is
// the lowest. Sketches need not agree in height, only the rows of one sketch in width.
constexpr Sketch kFloorClock = R"(
....wwwwww....
...wwwwwwww...
...wWWkWWWw...
...wWWkWWWw...
...wWWkkkWw...
...wWWWWWWw...
...wwwwwwww...
....wkkkkw....
....wkykkw....
....wkykkw....
....wkyykw....
....wkyykw....
...wwwwwwww...
...wwwwwwww...
)";
constexpr Sketch kAlarmClock = R"(
..############
.#############
.#kkkkkkkkkkk#
.#kggkgggkgkk#
.#kkgkkkgkgkk#
.#kkgkgggkggk#
.#kkkkkkkkkkk#
.############.
..##.....##...
)";
constexpr Sketch kVase = R"(
....cccccc....
.....cccc.....
.....cccc.....
....cWcccc....
...cWcccccc...
...cWcccccc...
...cWcccccc...
...cccccccc...
....cccccc....
....cccccc....
)";
// One pot for three rows of the table: terracotta, green and white. The soil is n and not #, so it
// is not tied to the pot's colour.
constexpr Sketch kFlowerpot = R"(
..nnnnnnnnnn..
.############.
.#++#########.
.############.
..##########..
..#+########..
..#+########..
...########...
...########...
....######....
)";

// Ties words of a name to a sketch and to its main colour. Several pieces may share a sketch, as
// the four beds do, and then the colour alone tells them apart.
struct Piece {
  std::string_view words;
  Sketch sketch;
  // Since 0 means no colour, pure black cannot be asked for here; a piece that should be black
  // needs a value such as 0x010101.
  uint32_t first = 0;  // 0 = as the name tells
};
// Colours that several rows share, so that pieces of one material match; changing one repaints all
// of its rows. Colours used by a single row are written in that row.
constexpr uint32_t kWhite = 0xf0eee8, kBrass = 0xe0b64a, kSilver = 0xc3c8cf, kOak = 0xb08456;

// The first row that a name tells of decides.
constexpr Piece kPieces[] = {
    {"bathroom_light_washbasin washbasin_light", kWashbasin, kWhite},
    {"washbasin", kWashbasin},
    {"light_wall_set_with_mirror", kMirrorSet, kWhite},
    {"wall_set_with_mirror", kMirrorSet},
    {"light_wall_cabinet", kWallCabinet, kWhite},
    {"half_glass_doors hgldoor", kGlassCabinet, kOak},
    {"kitchen_wall_cabinet", kWallCabinet, kOak},
    {"wall_cabinet", kWallCabinet},
    {"bathtub$ shields_light", kBathtub, kWhite},
    {"bathtub", kBathtub},
    {"bathroom_sink", kSink},
    {"toilet$", kToilet},
    {"toilet_paper_reel", kPaperReel},
    {"shower_head", kShower},
    {"bathroom_tap", kTap},
    {"bathroom_mirror", kMirror},
    {"underwear_tank", kLaundry},
    {"bathroom_curtain", kBathCurtain, kWhite},
    {"beds_bed$", kBed, 0xc8584c},
    {"beds_bed_fancy$", kBed, 0x9c4a8a},
    {"jungle_bed_inv", kBed, 0x5c8f4c},
    {"wooden_bed_inv", kBed, 0x4f7fb8},
    {"dresser_with_mirror", kDresser, 0xd6cbab},
    {"armchair", kArmchair, 0xb05a48},
    {"bedside_table", kDrawers, 0xd2ad72},
    {"door_and_drawer", kDrawerAndDoor},
    {"drawers", kDrawers},
    {"cabinet_with_doors", kDoors},
    {"granite_sink marble_sink", kKitchenSink},
    {"cupboard", kCupboard},
    {"cooker_inv", kCooker},
    {"fridge_inv", kFridge},
    {"microwave", kMicrowave},
    {"kitchen_hood", kHood},
    {"plate_with_fork", kLaidPlate},
    {"porcelain_plate", kPlate},
    {"saucer", kSaucer},
    {"porcelain_cup", kCup},
    {"glass_cup faceted_glass", kGlass},
    {"teapot", kTeapot},
    {"cast_iron_pan", kPan},
    {"saucepans", kPot},
    {"metallic_hanger", kHanger},
    {"kitchen_organiser", kCutlery, kOak},
    {"napkins_rack", kNapkins},
    {"ceiling_fan", kFan},
    {"gold_chandelier", kChandelier, kBrass},
    {"kitchen_chandelier", kChandelier, kOak},
    {"chandelier", kChandelier, kSilver},
    {"brass_candlestick", kCandlestick, kBrass},
    {"candlestick", kCandlestick, kSilver},
    {"plastic_desk_lamp", kDeskLamp, kWhite},
    {"desk_lamp", kDeskLamp, 0x8fa0b4},
    {"ceiling_round_lamp", kCeilingLamp, kSilver},
    {"ceiling_wooden_lamp", kCeilingLamp, kOak},
    {"sconce", kSconce, 0xd9875a},
    {"floor_clock", kFloorClock},
    {"alarm_clock", kAlarmClock, 0x8a5c3c},
    {"glass_vase", kVase},
    {"terracotta_flowerpot", kFlowerpot, 0xc07a55},
    {"green_small_flowerpot", kFlowerpot, 0x659a45},
    {"white_plastic_flowerpot", kFlowerpot, kWhite},
};

}  // namespace

// The table's words alone would also fit the textures of the nodes' sides, so a name has to pass
// here first: by its prefix, by ending in exactly `_inv.png`, or as one of the two beds, whose
// names have neither. A new piece named in another way must be let in here as well as get its row.
bool draw_furniture(std::string_view name, Picture& picture) {
  // Their nodes' surfaces have names much like theirs.
  if (!name.starts_with("furnex:") && !name.ends_with("_inv.png") && !tells(name, "beds_bed$ beds_bed_fancy$"))
    return false;
  // Order is what settles names that fit several rows. `gold_chandelier` and `kitchen_chandelier`
  // stand above `chandelier`, which their words contain; below it they would come out silver. The
  // same goes for `light_wall_cabinet` and `kitchen_wall_cabinet` above `wall_cabinet`, and for
  // the light washbasin above the other. Put a new row above any whose words are part of its own.
  for (const Piece& piece : kPieces) {
    if (!tells(name, piece.words)) continue;
    // An armchair is painted with its row's 0xb05a48; a teapot has 0 there, so colour_of works a
    // colour out from the name. The second colour stays empty, and accordingly no sketch of this
    // file has the * found in the two-coloured eggs and signs. The comma drops what paint_sketch
    // returns and answers true.
    return paint_sketch(piece.sketch, {piece.first ? Colour(piece.first) : colour_of(name), {}}, picture), true;
  }
  // The name passed the first check, but no row knows it. Nothing has been painted by then, so on
  // false the caller has its picture back unchanged and can try something else.
  return false;
}

}  // namespace web
