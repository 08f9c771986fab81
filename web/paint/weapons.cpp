// Guns, what they shoot, and what is thrown.
#include "web/paint/sketch.h"

namespace web {
namespace {

// Draws guns, their ammunition and thrown things from shared sketches, recoloured by a table.
// draw_weapon settles the throwing stars first, turns away names without the right prefix, and
// then paints the first row of kWeapons that the name tells of. '#', '+' and '-' take a row's
// first colour and '*', '^' and '=' its second, so one sketch serves many models. Guns have their
// barrel to the left and the grip or stock to the right.
constexpr Sketch kPistol = R"(
##############
#+++++++++++##
#############.
.....##..***#.
.....#.#.***..
......##.***..
.........***..
........****..
........****..
)";
constexpr Sketch kRevolver = R"(
............#.
############..
#++++####+###.
#####=##=####.
....#=##=#**..
....#####.***.
......#.#.***.
......##..****
..........****
)";
constexpr Sketch kMachinePistol = R"(
....#########.
###+++++++++##
###########=##
....#########.
....##..**..##
....##..**...#
....##..**....
....##........
....##........
)";
constexpr Sketch kSubmachineGun = R"(
.....######...
###########***
##+++++#######
..***##.#..***
.....##**..***
.....##**.....
.....##.......
.....##.......
)";
constexpr Sketch kRifle = R"(
..#.....#.....
..#..######...
##########****
..****##=#****
......##**.***
.....##.**....
....###.......
....##........
)";
// The '=' around the yellow rounds is the second colour in shade, so the box darkens along with
// the stock when a row changes that colour.
constexpr Sketch kHeavyGun = R"(
....#....##...
##############
##+##########*
..****####***.
....=yyy=**.**
...#=yyy=**...
..#.=====.....
.#..=====.....
)";
// The glass and mounts of the scope are fixed letters; a row colours only the barrel, body and
// stock.
constexpr Sketch kSniper = R"(
.....########.
.....cd####dc.
.......#..#...
##########*...
..*****##*****
.......##**.**
.......##.*...
........#.....
)";
constexpr Sketch kShotgun = R"(
#############.
#+++++++++###.
.############.
..*****..#***.
..*****...****
...........***
............**
)";
// The green head and the wooden grip are fixed, so the first colour changes the tube and its
// fittings and the second colour doesn't show.
constexpr Sketch kRocketLauncher = R"(
..GGG.........
.GGGGG.......#
GGGGG######w##
GGGGG######w##
.GGGGG.......#
..GGG.#..#....
......#..#....
)";
constexpr Sketch kGrenadeLauncher = R"(
.......##.....
#######****...
#+++++#****###
#######****.##
......#****..#
......##**.#..
........##.#..
...........#..
)";
// Casing and trigger are fixed letters. The first colour lights the coils and the window, which is
// all that tells one ray gun from another.
constexpr Sketch kRayGun = R"(
......WWWWW...
.#.#.WW###WWW.
#####WW###WWWW
.#.#.WWWWWWWW.
.......dd.WW..
........d.WW..
.........WWW..
.........WWW..
)";
// Only the tips are '#'; the cases keep their yellow and orange whatever the row says.
constexpr Sketch kRounds = R"(
..#....#....#.
.###..###..###
.###..###..###
.yyy..yyy..yyy
.yyy..yyy..yyy
.yyy..yyy..yyy
.yyy..yyy..yyy
.ooo..ooo..ooo
)";
constexpr Sketch kLongRounds = R"(
..#.....#.....
..#.....#.....
.###...###....
.###...###....
.yyy...yyy....
yyyyy.yyyyy...
yyyyy.yyyyy...
yyyyy.yyyyy...
yyyyy.yyyyy...
yyyyy.yyyyy...
yyyyy.yyyyy...
ooooo.ooooo...
)";
// There is no '#' or '*' here, so colours given in a row would change nothing. The same goes for
// kCase, kFatShell, kGrenade and kPin.
constexpr Sketch kShell = R"(
.rrrr...rrrr..
.rrrr...rrrr..
.rWrr...rWrr..
.rrrr...rrrr..
.rrrr...rrrr..
.rrrr...rrrr..
.rrrr...rrrr..
.yyyy...yyyy..
.yyyy...yyyy..
yyyyyy.yyyyyy.
)";
constexpr Sketch kCase = R"(
.....yyy......
.....kkk......
.....yyy......
.....yyy......
.....yyy......
.....yyy......
.....yyy......
....ooooo.....
)";
constexpr Sketch kFatShell = R"(
.....GG.......
....GGGG......
...GGGGGG.....
...GGGGGG.....
...GGGGGG.....
...yyyyyy.....
...yyyyyy.....
...yyyyyy.....
...yyyyyy.....
..oooooooo....
)";
// It flies to the upper right, with the fire at the lower left end. Tip and fins stay red, and
// only the body takes the first colour.
constexpr Sketch kRocket = R"(
..........rrr.
.........rrrr.
........####r.
.......####...
......####....
.....####.....
....####......
..r####.......
.rr###........
.rrr#.........
..oor.........
.yo...........
)";
constexpr Sketch kMagazine = R"(
...yyyyyy.....
...#######....
...#######....
...#+####-....
...#+####-....
...#+####-....
....#+####....
....#+####-...
.....#+####...
.....######-..
......######..
)";
constexpr Sketch kDrum = R"(
.....yyyy.....
.....####.....
....######....
..##########..
.###+++######.
.##++------##.
.##+-######-#.
.##+-##kk##-#.
.###-######-#.
.####------##.
..##########..
....######....
)";
constexpr Sketch kGrenade = R"(
.....ssss.....
..ssssssssss..
.s..s.ss...ss.
.s..s.ss....s.
..ss.GGGG...s.
...GGkGGkGG.s.
..GGGkGGkGGG..
..kkkkkkkkkk..
..GGGkGGkGGG..
..kkkkkkkkkk..
..GGGkGGkGGG..
...GGkGGkGG...
....GGGGGG....
)";
constexpr Sketch kPin = R"(
...yyyy.......
..yy..yy......
..y....y......
..yy..yy......
...yyyyy......
......ss......
.......ss.....
........ss....
.........ss...
)";
// 14 by 14 is the largest sketch that still leaves a free point on every side for the outline; a
// bigger one would lose part of it at the edge.
constexpr Sketch kStar = R"(
......#.......
......##......
.....###......
.....#+##...##
#######+#####.
.##+##kk##+##.
..###kkkk###..
...##kkkk###..
..##+#kk##+##.
.#####+######.
##...##+#.....
......###.....
......##......
.......#......
)";
constexpr Sketch kJavelin = R"(
............##
..........####
.........####.
.........###..
........ww....
.......ww.....
......ww......
.....ww.......
....ww........
...ww.........
..ww..........
.rr...........
rr............
)";
// The first colour glows in two rings around a white middle: '+' is the lit one, '#' the plain one
// outside it.
constexpr Sketch kCore = R"(
...ssssssss...
..sskkkkkkss..
..ss######ss..
..s##++++##s..
..s#+WWWW+#s..
..s#+WWWW+#s..
..s##++++##s..
..ss######ss..
..sskkkkkkss..
...ssssssss...
)";
constexpr Sketch kRay = R"(
...........###
.........##+##
.......##+##..
.....##+##....
...##+##......
.##+##........
###...........
)";

// A row of the table. Unlike in Shape, 0 has no special meaning here: it would be painted as
// black. A row that gives no colours gets the two greys below.
struct Weapon {
  std::string_view words;
  Sketch sketch;
  uint32_t first = 0x54565f, second = 0x3c3a40;
};
// Used for second colours only. The magazine of the assault rifle has the same value written out,
// so a change here doesn't reach it.
constexpr uint32_t kWalnut = 0x8a5634;

// The first match wins, so narrower words go first: shelldrop_shotgun above shelldrop,
// golden_deagle above deagle. Colours are given by position, so a row that changes only the
// second, such as tec9, must repeat the first. With python, for example, the revolver gets a
// blue-grey body from 0x5f6c8a and a walnut grip.
constexpr Weapon kWeapons[] = {
    {"hand_grenade", kGrenade},
    {"_pin$", kPin},
    {"drum_mag", kDrum, 0x5c5f68},
    {"handgun_mag_white", kMagazine, 0xd4d6dc},
    {"machinepistol_mag", kMagazine, 0x5c7a4c},
    {"assaultrifle_mag", kMagazine, 0x8a5634},
    {"rifle_mag", kMagazine, 0x4c6a9a},
    {"magazine_handgun", kMagazine, 0x44464f},
    {"shelldrop_shotgun", kShell},
    {"shelldrop", kCase},
    {"gunvale_shell", kShell},
    {"40mm", kFatShell},
    // What fits which gun is known by its tip.
    {"308winchester", kLongRounds, 0x4a6fc0},
    {"408cheytac", kLongRounds, 0x33323c},
    {"556mm", kLongRounds, 0x6ba046},
    {"762mm", kLongRounds, 0xb9744a},
    {"9mm", kRounds, 0xb9744a},
    {"10mm", kRounds, 0xdfe6ee},
    {"357", kRounds, 0x4a6fc0},
    {"gunvale_44", kRounds, 0xc8453c},
    {"45acp", kRounds, 0x6ba046},
    {"50ae", kRounds, 0x33323c},
    {"rocket", kRocket, 0x5c7a4c},
    {"javelin", kJavelin, 0xb4bac4},
    {"power_core", kCore, 0x4fd0e0},
    {"power_particle", kCore, 0xe08a4c},
    {"blue_ray", kRay, 0x4f8af0},
    {"red_ray", kRay, 0xf0483c},
    {"green_ray", kRay, 0x5cc84c},
    {"bulletshot", kRay, 0xe0b04c},
    {"golden_deagle", kPistol, 0xe9bf4c},
    {"deagle", kPistol, 0xa4a9b3},
    {"m1991", kPistol, 0x8a909b, kWalnut},
    {"beretta", kPistol, 0x70757f},
    {"luger", kPistol, 0x4c4e57, 0xb9834a},
    {"makarov", kPistol, 0x4c4e57, 0x7a2f2a},
    {"glock17", kPistol, 0x3f4048, 0x33343a},
    {"python", kRevolver, 0x5f6c8a, kWalnut},
    {"taurus", kRevolver, 0xb4bac4},
    {"uzi", kMachinePistol},
    {"tec9", kMachinePistol, 0x54565f, kWalnut},
    {"tmp", kMachinePistol, 0x6c7a5c},
    {"mp40", kSubmachineGun, 0x54565f, kWalnut},
    {"thompson", kSubmachineGun, 0x7f848e, 0xb9834a},
    {"mp5", kSubmachineGun},
    {"ump", kSubmachineGun, 0x6c7a5c},
    {"kriss", kSubmachineGun, 0x8a7a5c, 0x54565f},
    {"ak47", kRifle, 0x4c4e57, 0xa0643a},
    {"scar", kRifle, 0x8a7a5c, 0xa8946c},
    {"g36", kRifle, 0x6c7a5c},
    {"m16", kRifle},
    {"rpk", kHeavyGun, 0x4c4e57, 0xa0643a},
    {"m60", kHeavyGun},
    {"svd", kSniper, 0x4c4e57, 0xa0643a},
    {"awp", kSniper, 0x4c4e57, 0x5c7a4c},
    {"m200", kSniper, 0x4c4e57, 0x8a7a5c},
    {"remington", kShotgun, 0x5c5f68, 0xa0643a},
    {"benelli", kShotgun},
    {"spas12", kShotgun, 0x7f848e},
    {"aa12", kShotgun, 0x6c7a5c},
    {"jackhammer", kShotgun, 0x5f6c8a},
    {"rpg", kRocketLauncher, 0x6c7268},
    {"m79", kGrenadeLauncher, 0x5c5f68, kWalnut},
    {"milkor", kGrenadeLauncher, 0x54565f, 0x6c7268},
    {"forcegun", kRayGun, 0xc8453c},
    {"laser_blaster", kRayGun, 0x4a6fc0},
    {"laser_rifle", kRayGun, 0x6ba046},
    {"laser_shotgun", kRayGun, 0xe58a35},
};

}  // namespace

bool draw_weapon(std::string_view name, Picture& picture) {
  // This comes before the test of the prefix, so a star is drawn whatever its name begins with.
  // Its colour comes from the name, and the second may stay blank because kStar doesn't use it.
  if (tells(name, "shuriken")) return paint_sketch(kStar, {colour_of(name), {}}, picture), true;
  // The table has short words such as 357, scar and ump; without this test they could claim items
  // that have nothing to do with guns.
  if (!name.starts_with("gunvale_")) return false;
  // The rows aren't passed to draw_by, since their colours are always taken from the table and
  // never from the name. When none fits, the picture is left untouched and the caller gets false.
  for (const Weapon& weapon : kWeapons)
    if (tells(name, weapon.words))
      return paint_sketch(weapon.sketch, {Colour(weapon.first), Colour(weapon.second)}, picture), true;
  return false;
}

}  // namespace web
