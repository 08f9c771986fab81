// Animals, as on the items that hold them, and what is made of them.
#include <algorithm>

#include "web/paint/sketch.h"

namespace web {
namespace {

// ---- On four legs

constexpr Sketch kBear = R"(
.#..#.........
.#####.#####..
##k##########.
k####+++#####.
.############.
..###########.
..###########.
..###..######.
..###...##.##.
..###...##.##.
)";
// The raw string starts right after its parenthesis, so it opens with a line break before the
// first row. Each row here has 14 characters, with dots filling the space around the animal;
// leaving one out would shorten its row.
constexpr Sketch kPanda = R"(
.k..k.........
.#####.kk###..
##k##+kkk####.
k#####kk#####.
.#####kk#####.
..####kk#####.
..kkk########.
..kkk..##kkkk.
..kkk...kk.kk.
..kkk...kk.kk.
)";
// Fox, hyena and wolf share it and differ only in their two colours, so a stroke changed here
// shows on all three.
constexpr Sketch kDog = R"(
.#.#..........
.####.......*#
##k##......###
k*####....###.
.**########...
...########...
...*######*...
...##...###...
...#.#..#.#...
...#.#..#.#...
...*.*..*.*...
)";
// Serves cat, lycaenops, smilodon, snowleopard and tiger, so its marks have to do for all five.
constexpr Sketch kCat = R"(
............##
.#.#.........#
.####........#
#k##*#*##*###.
*####*##*#*##.
.**##*#*##*#..
..###*##*###..
..##.....###..
..##.....#.#..
..##.....#.#..
)";
// Gnu, muskox and yak are this one in different colours.
constexpr Sketch kOx = R"(
W..W..........
WW.WW.........
.####..####...
.k###########.
#############.
*############.
*############.
...##########.
...#**####**#.
...##......##.
...**......**.
)";
// Only cow uses it. The patches of * among the # belong to the drawing, so other colours would
// keep their shape.
constexpr Sketch kCow = R"(
W..W..........
W..W..........
.####..*****..
.k####*****##.
###.##**######
pp#.######***#
....####*****#
....#########.
....##pp..##..
....##....##..
....**....**..
)";
constexpr Sketch kSheep = R"(
.....WWWWWWW..
.**.WWWWWWWWW.
*k**WWWWWWWWWW
****WWWWWWWWWW
.**WWWWWWWWWWW
...WWWWWWWWWW.
....WWWWWWWW..
....**....**..
....**....**..
....**....**..
)";
// For moose and reindeer. The antlers are n, a letter apart from the # and * of the body.
constexpr Sketch kStag = R"(
n.n.n.........
nnn.nn........
..nnn.........
..###.........
.#k##......W..
####.########.
..#####+#####.
...##########.
...##*****###.
...##.....##..
...##.....##..
...**.....**..
)";
// For ibex and oryx, which therefore have the same curved horns.
constexpr Sketch kIbex = R"(
....nnn.......
..nnn..n......
..n.....n.....
.###..........
.k###......#..
####.########.
*.###########.
...##########.
...##*****###.
...##.....##..
...**.....**..
)";
// For deinotherium, elephant and mammooth. The block of - sets the ear off from the # around it.
constexpr Sketch kElephant = R"(
..####.######.
.#############
.#k##---######
.####---######
##W##---######
#WW##--#######
#W..##########
##..####..####
.#..###....###
....###....###
....***....***
)";
// For indianrhino and woollyrhino, both with the horn in W.
constexpr Sketch kRhino = R"(
W.............
W...#.#.......
WW..###.####..
.W#k#########.
##############
##############
.#############
....##########
....###...###.
....###...###.
)";
constexpr Sketch kHippo = R"(
...##.........
..####..####..
.##k#########.
*#############
**############
**############
####W#########
.W..##########
....###..####.
....###...###.
)";
constexpr Sketch kGiraffe = R"(
..n...........
..##..........
.#k##.........
*##*#.........
...##.........
...*#.........
...##.........
...#*#*##.....
...##*##*##...
...*##*##*#...
...##*##*##...
....##...##...
....##...##...
....**...**...
)";
constexpr Sketch kCamel = R"(
.##...#...#...
#k##.###.###..
*##.##########
..#.##########
..############
...###########
....#########.
....##....##..
....##....##..
....##....##..
....##....##..
)";
constexpr Sketch kKangaroo = R"(
...#.#........
...##.........
.#k###........
*####.........
...###........
..#####.......
.#.#####......
...**####.....
...**#####....
....######....
.....####.##..
....###....###
..#####.......
)";
// For horse and wildhorse; zebra has a sketch of its own, since its stripes are part of the
// drawing.
constexpr Sketch kHorse = R"(
..#*..........
.###**........
#k###**.......
####.#*.......
.....########.
.....########*
.....########*
.....#######.*
.....##..###..
.....##...##..
.....##...##..
.....**...**..
)";
// Here # and * take turns along the trunk, where kHorse has # alone. The outlines are close but
// not the same, so neither can be had from the other by colours.
constexpr Sketch kZebra = R"(
..#*..........
.#*#**........
#k*#*#*.......
kk#.*#*.......
.....#*#*#*##.
.....#*#*#*#**
.....#*#*#*#.*
.....#*#*#*#..
.....#*..*##..
.....#*...#*..
.....#*...#*..
.....**...**..
)";
constexpr Sketch kPig = R"(
...#.#........
..####..####.#
.#k##########.
*############.
*############.
..###########.
...##########.
...##.##..##..
...**.**..**..
)";
// For boar, entelodon and wildboar, tusks included.
constexpr Sketch kBoar = R"(
....*.****....
..###*******..
.#k#########.*
##############
*W###########.
.WW##########.
...##########.
...##.##..##..
...**.**..**..
)";
constexpr Sketch kTapir = R"(
...#.#........
..###...****..
.#k##..*******
####.#*******#
#..##########.
...##########.
...##########.
...##.....##..
...##.....##..
)";
// Opossum borrows it from rat, with the long tail in p.
constexpr Sketch kRat = R"(
...##.........
...###.####...
.#k#########..
p###########..
..##########..
...##..###..p.
...pp..pp..p..
.......ppppp..
)";
// For beaver, marmot and otter, so all three get the tail drawn in n.
constexpr Sketch kBeaver = R"(
..#...........
.####.#####...
#k##########..
W###########..
.############.
..**#########.
...##...##.nnn
..........nnnn
)";
constexpr Sketch kHare = R"(
...#.#........
...#p#p.......
...#p#p.......
...####.......
..#k###.......
..#####.####..
...##########.
....######+##W
....########WW
...###..#####.
)";
// Seen from the front and the same on both sides of the middle, so a stroke on the left needs its
// mirror on the right. Gigantopithecus, monkey and orangutan share it.
constexpr Sketch kApe = R"(
....######....
...########...
.##tttttttt##.
.##tkttttkt##.
...tttttttt...
....tkkkkt....
....######....
..##########..
.###.****.###.
.##..****..##.
.##.######.##.
.tt.##..##.tt.
....tt..tt....
)";
// Mirrored down the middle like kApe, but used by koala alone.
constexpr Sketch kKoala = R"(
.###......###.
#*###....###*#
#**########**#
##############
..##k####k##..
..###kkkk###..
..###kkkk###..
...########...
..##******##..
.###******###.
.##.******.##.
...########...
...###..###...
)";
constexpr Sketch kSpiny = R"(
....W.W.W.W...
...WnWnWnWnW..
..WnWnWnWnWn..
..nWnWnWnWnWn.
.#knWnWnWnWnn.
k#############
....##...##...
)";
constexpr Sketch kAnteater = R"(
.........####.
....#######.##
...#########.#
..#k#*######.#
.##.**######..
##...##..##...
#....##..##...
)";
constexpr Sketch kMole = R"(
.....#######..
...##########.
..###+#######.
.############.
p############.
.##pp####pp##.
...ppp...ppp..
)";

// ---- With wings

constexpr Sketch kBat = R"(
#...........#.
##...#.#...##.
###..###..###.
####.k#k.####.
#############.
#############.
#.####*####.#.
...#.###.#....
......#.......
)";
// For fire_dragon, ice_dragon and jungle_wyvern. All three have an underscore in their names, so
// draw_animal() finds them only behind ":spawn_".
constexpr Sketch kDragon = R"(
..#.....***...
.##....****=..
#k##..****=...
####..***=#...
..##.****=#...
..##########.#
...########.##
...#########..
..##..-##.....
..#...#.#.....
)";
// Blackbird, robin and song_bird stand in the same pose and are told apart by colour.
constexpr Sketch kSmallBird = R"(
....####......
...######.....
...#k####.....
oo########....
..*########...
..**########..
..***########.
...****###..##
....****......
.....n.n......
.....n.n......
....nn.nn.....
)";
// For blackgrouse, chicken and turkey, so the r around the head comes with each of them.
constexpr Sketch kHen = R"(
...rr.........
..r##.........
.#k##......##.
oo###.....###.
.r###########.
.r###+#######.
...##++#####..
...########...
....######....
.....o..o.....
.....o..o.....
....oo.oo.....
)";
constexpr Sketch kGoose = R"(
..###.........
.#k##.........
oo*##.........
...##.........
...##......##.
...##########.
...##+#######.
...#########..
....#######...
......o.o.....
.....oo.oo....
)";
// For gastornis, nandu and roadrunner, whatever their size.
constexpr Sketch kRunner = R"(
.##...........
o#k#..........
..##..........
...#..........
...#..####....
...####+####..
...##########.
....########..
......###.....
......n.n.....
......n.n.....
......n.n.....
.....nn.nn....
)";
// For cockatoo, parrot and parrotfly. The long row of n is the perch: it is part of the drawing
// and comes along wherever the bird is painted.
constexpr Sketch kParrot = R"(
.....####.....
....##W###....
...kkWk###....
..kkk#####....
..k..######...
....**#####...
....**######..
....***#####..
.....***####..
.....n.n*###..
..nnnnnnnn##..
..........**..
..........**..
)";
// Puffin borrows it from toucan, perch and large beak included.
constexpr Sketch kToucan = R"(
......####....
ooooo#WW##....
oooooWkW##....
k.ooo*****....
.....****##...
.....***####..
......*#####..
......######..
.......#####..
.......n.n##..
....nnnnnnnn..
..........##..
)";
constexpr Sketch kOwl = R"(
..##......##..
..###....###..
..##########..
..#yyy##yyy#..
..#yky##yky#..
..#yyy##yyy#..
..####oo####..
..##*#oo#*##..
..#**#**#**#..
..#*#**#**##..
..##*#**#*##..
...########...
....oo..oo....
)";
// For stellerseagle and vulture.
constexpr Sketch kEagle = R"(
....****......
...**k***.....
.yyy*****.....
.y..*****.....
....######....
...########...
...#########..
...##########.
....#########.
....#######.##
.....#####..**
.....y.y...**.
....yy.yy.....
)";

// ---- In the water

constexpr Sketch kCarp = R"(
......###.....
....#######..#
..##+++####.##
.##k+++#######
.###########.#
..**********..
...******..##.
......**......
)";
constexpr Sketch kShark = R"(
......#.......
.....##......#
....###.....##
..###########.
.#k#########..
##########.##.
.W*****##...##
...**##......#
....##........
)";
// For leopardseal and seal.
constexpr Sketch kSeal = R"(
...###........
..#####.......
.kk#k##.......
.W#####.......
..*#####......
..**######....
..**########..
.############.
.###.########.
###...*****###
............##
)";
// Manatee borrows it from beluga, flukes included.
constexpr Sketch kWhale = R"(
...######.....
..########....
.###++######..
.#k##########.
.#############
.##***######.#
..*****###..##
.....##....###
)";
constexpr Sketch kSquid = R"(
......##......
.....####.....
....######....
....######....
....######....
....WkWWkW....
....######....
...########...
...#.##.##.#..
..#..#.#.#..#.
..#.#..#..#.#.
....#..#..#...
)";
constexpr Sketch kRay = R"(
......##......
....######....
..##k####k##..
.############.
##############
.############.
...########...
.....####.....
......##......
......##......
.......#......
.......#......
)";
constexpr Sketch kSeahorse = R"(
....####......
...######.....
###k####......
.....###......
....####......
...####*#.....
...####*##....
...####*#.....
....####......
.....###......
......##......
...#..##......
...####.......
)";
constexpr Sketch kCrab = R"(
.##........##.
##.#......#.##
##..#....#..##
.###k.##.k###.
...########...
..##########..
..##########..
#.##########.#
.#.########.#.
#.#..####..#.#
.#..........#.
)";
constexpr Sketch kLobster = R"(
.##........##.
###........###
#.##......##.#
..##.#..#.##..
...##k##k##...
....######....
..#.######.#..
...########...
..#.######.#..
...########...
....######....
.....####.....
....######....
...##.##.##...
)";

// ---- Small ones

constexpr Sketch kHermit = R"(
......*****...
.....**==***..
....**=**=**..
....**=*=***..
.....**==***..
.#.##.******..
#k####****....
.###########..
##.#.#.#.#....
)";
constexpr Sketch kSnail = R"(
.....*****....
....**==***...
#.#.*=**=**...
#.#.*=*=***...
.##.**==***...
.##..*****....
.############.
..###########.
)";
constexpr Sketch kScorpion = R"(
.......####...
......##..##..
.....k.....##.
...........##.
.##........##.
#..#...#####..
#.#########...
.##k#######...
##.#.#.#.#....
..#.#.#.#.....
)";
// For spider and spidermale, which only their colours tell apart.
constexpr Sketch kSpider = R"(
.#..........#.
#.#..####..#.#
...#######.#..
.##.######.##.
#..########..#
..##r####r##..
.#..######..#.
#..#.####.#..#
..#...##...#..
.#..........#.
)";
// For ant and termite.
constexpr Sketch kAnt = R"(
#..#..........
.#..#.........
..###.........
.#k###...####.
.##########+##
..##.###.#####
....#.#.#.###.
...#..#..#....
..#..#....#...
)";
// For cockroach and divingbeetle, both seen from above.
constexpr Sketch kBeetle = R"(
..#........#..
...#.####.#...
....######....
.##.######.##.
...##++-###...
...#+##-###...
.#####+-#####.
#..####-###..#
...####-###...
..#.###-##.#..
.#...#####..#.
)";
constexpr Sketch kDragonfly = R"(
.....k##k.....
ccccc.##.ccccc
cccccc##cccccc
.ccccc##ccccc.
..cccc##cccc..
.ccccc##ccccc.
cccc..##..cccc
......##......
......##......
......##......
......##......
......##......
)";
constexpr Sketch kWasp = R"(
......ccc.....
.....cccc.....
#...cccc......
.####ccc......
.#k####*##*...
.######*##*##.
..###.#*##*#k.
..#.#..*##*...
.#..#.........
)";
constexpr Sketch kMosquito = R"(
......ccc.....
.....ccc......
....ccc.......
..######......
.#k#######....
#.#.#.#.####..
#.#.#.#...###.
.#..#..#......
.#..#..#......
)";
// For locust, notoptera, nymph and treelobster, so all four have the long hind leg.
constexpr Sketch kLocust = R"(
.........##...
#.......#.#...
.#.....#..#...
..####+#####..
.#k######.###.
.###########..
..#.#.#...#...
..#.#.#...##..
)";

// ---- With scales

constexpr Sketch kLizard = R"(
..##..........
.#k##.####....
####+######...
############..
..***#######..
...##..##.###.
..##..##...###
.............#
)";
constexpr Sketch kCrocodile = R"(
....#.........
...#k##.#.#.#.
##############
W#W###########
.#####****####
....##..##..##
...##..##.....
)";
constexpr Sketch kFrog = R"(
..##....##....
.#WW#..#WW#...
.#Wk####kW#...
.##########...
############..
#*kkkkkkkk*#..
.#**********#.
.###******###.
##.##....##.##
)";
constexpr Sketch kTortoise = R"(
.....*****....
...**=**=***..
..**=****=***.
##.**=**=****.
#k#*=****=**..
.############.
..###....####.
..##......##..
)";
// For kobra and viper.
constexpr Sketch kSnake = R"(
..####........
.#k####.......
r.#####.......
....###.......
...###........
..###..####...
.###.####*###.
.##*.....#*##.
.###*##*##*##.
..##########..
)";
// For carnotaurus, oviraptor, tyrannosaurus and velociraptor: size doesn't tell them apart here,
// only the colours do.
constexpr Sketch kTyrant = R"(
.#####........
#k#####.......
#######.......
W.W####.......
.#######....##
...########.##
..#.#########.
....########..
....*####.....
....##.##.....
....#...#.....
...##..##.....
)";
constexpr Sketch kLongNeck = R"(
.##...........
#k##..........
.###..........
..##..........
..##..........
..##.####.....
..#########...
..###########.
...###########
...########.##
...##...##...#
...##...##....
)";
constexpr Sketch kStegosaur = R"(
.....*.*.*....
....**.**.**..
...########.*.
..###########.
.#############
#k##########.#
###.#######...
...##....##...
...##....##...
)";
constexpr Sketch kTriceratops = R"(
....***.......
.W.*###*......
..W####*.###..
W.##k########.
.W############
##############
.#####.#####.#
....###..##...
....###..##...
)";
constexpr Sketch kAnkylosaur = R"(
....W.W.W.W...
...*W*W*W*W*..
..**********..
.#k#########.#
.####.#####.##
...##....##..#
)";
constexpr Sketch kDuckbill = R"(
...****.......
..**..........
.###..........
#k###.........
##*#.##.......
..#########...
...##########.
..#.#########.
....######..##
....##.##....#
....##.##.....
)";

// ---- What is made of them

constexpr Sketch kHide = R"(
.##........##.
.###.####.###.
..##########..
...########...
...##+++###...
...#++#####...
...#+######...
...########...
..##########..
.###.####.###.
.##...##...##.
......##......
)";
// The + lies towards the upper left and the - towards the lower right, as if light fell from the
// upper left.
constexpr Sketch kPillow = R"(
.##........##.
.############.
..##++######..
..#++#######..
..#+########..
..#########-..
..########--..
..#######---..
.############.
.##........##.
)";
constexpr Sketch kCurtain = R"(
nnnnnnnnnnnnnn
.##-##..##-##.
.##-##..##-##.
.##-##..##-##.
.##-##..##-##.
.yyyy....yyyy.
.##-......-##.
.##-#....#-##.
.##-#....#-##.
.##-#....#-##.
.##-##..##-##.
.##-##..##-##.
)";
constexpr Sketch kStool = R"(
..##########..
.#+++########.
.############.
.-##########-.
..ww......ww..
..ww......ww..
..ww......ww..
..ww......ww..
..ww......ww..
..ww......ww..
)";
// A head on a board, and the same head for each animal: draw_animal() changes the colours and
// nothing else, so "awasptrophy.png" has the shape of "abeartrophy.png".
constexpr Sketch kTrophy = R"(
..nnnnnnnnnn..
.nnnwwwwwwnnn.
.n##*wwww*##n.
.n##*####*##n.
.nn########nn.
.nn#k####k#nn.
.nn########nn.
.nnw######wnn.
.nnw##**##wnn.
..nn#kkkk#nn..
..nnn####nnn..
...nnnnnnnn...
.....nnnn.....
)";

// Several names may have one sketch and differ by colour only. The table fills these fields by
// position, so first and second exchanged would still compile and would exchange the colours that
// paint_sketch() gets.
struct Animal {
  // Without anything before or after it, such as "wolf" in "awolfpelt.png". It is compared letter
  // by letter, so capitals would not fit.
  std::string_view name;  // as textures have it
  Sketch sketch;
  // Made into Colours in this order by draw_animal(), for the animal as well as for what is made
  // of it.
  uint32_t first, second;
};

// Sorted by name, though the search doesn't need it: it looks at all entries and keeps the longest
// name that fits. The order does show in animal_names(). One name may begin with another, as
// anteater with ant, parrotfly with parrot and spidermale with spider. Spellings have to match, so
// volverine and wolverine each have an entry, alike in sketch and colours; bear and grizzly_bear
// are alike in the same way.
constexpr Animal kAnimals[] = {
    {"ankylosaurus", kAnkylosaur, 0xa08a5c, 0x6f5c40},
    {"ant", kAnt, 0x7a3a2c, 0x5a2a20},
    {"anteater", kAnteater, 0x7d7268, 0x2f2c30},
    {"bat", kBat, 0x5c4a48, 0x8a6a5c},
    {"bear", kBear, 0x7a5338, 0x5a3c28},
    {"beaver", kBeaver, 0x8a5a38, 0x6a4228},
    {"beluga", kWhale, 0xe6ecef, 0xc4ced6},
    {"blackbird", kSmallBird, 0x33333c, 0x4a4a54},
    {"blackgrouse", kHen, 0x34384c, 0xe9e9ea},
    {"boar", kBoar, 0x665044, 0x3f322c},
    {"camel", kCamel, 0xcda46c, 0xa47c4c},
    {"carnotaurus", kTyrant, 0xa8604a, 0xd0a07c},
    {"carp", kCarp, 0xc08a4a, 0xe8c88a},
    {"cat", kCat, 0xd9934c, 0xf0e0c0},
    {"cavebear", kBear, 0x5c463a, 0x44342c},
    {"chicken", kHen, 0xf0eee6, 0xc8453c},
    {"clamydosaurus", kLizard, 0xa88a5c, 0xd86a3c},
    {"cockatoo", kParrot, 0xf0eee6, 0xf2cf4c},
    {"cockroach", kBeetle, 0x8a4c2c, 0x5c3020},
    {"cow", kCow, 0x5c4434, 0xf0eee8},
    {"crab", kCrab, 0xd9603c, 0xb04a30},
    {"crocodile", kCrocodile, 0x6c8048, 0xc4c08a},
    {"deinotherium", kElephant, 0x8a7464, 0x5c4c40},
    {"divingbeetle", kBeetle, 0x4c5a3c, 0xc9a04c},
    {"dragonfly", kDragonfly, 0x3f8ab0, 0x2c5c80},
    {"echidna", kSpiny, 0x6a4c38, 0x4a3428},
    {"elephant", kElephant, 0x97949a, 0x6c6a72},
    {"entelodon", kBoar, 0x8a6a4c, 0x5c4632},
    {"fire_dragon", kDragon, 0xb0382c, 0xe0953c},
    {"fox", kDog, 0xd9743a, 0xf3ece0},
    {"frog", kFrog, 0x6aa446, 0xd4dc9a},
    {"gastornis", kRunner, 0x5c7a9a, 0xc9a04c},
    {"gigantopithecus", kApe, 0x7a4630, 0x5c3424},
    {"giraffe", kGiraffe, 0xe6c078, 0x9a6236},
    {"gnu", kOx, 0x6f6460, 0x38343a},
    {"goby", kCarp, 0xd8b45c, 0x5c8ab0},
    {"goldenmole", kMole, 0xc9a04c, 0x9a7430},
    {"goose", kGoose, 0xefeee8, 0xd9d6cc},
    {"grizzly_bear", kBear, 0x7a5338, 0x5a3c28},
    {"hare", kHare, 0xb08a60, 0xe8dcc8},
    {"hermitcrab", kHermit, 0xd9603c, 0xe0c79a},
    {"hippo", kHippo, 0x8a7580, 0xc49aa0},
    {"horse", kHorse, 0x8a5634, 0x33282a},
    {"hyena", kDog, 0xb09a6e, 0x4c4038},
    {"ibex", kIbex, 0xa08468, 0xe6dcc8},
    {"ice_dragon", kDragon, 0x8fb8d4, 0x5a86ac},
    {"iguana", kLizard, 0x6aa446, 0xa8c070},
    {"indianrhino", kRhino, 0x8e8a92, 0x6c6a72},
    {"jungle_wyvern", kDragon, 0x4f7f3a, 0x8aa84c},
    {"kangaroo", kKangaroo, 0xb98358, 0xe6c8a0},
    {"koala", kKoala, 0x9a9aa2, 0xe9e6e2},
    {"kobra", kSnake, 0x4f4a3c, 0xd9c06a},
    {"leopardseal", kSeal, 0x8a929c, 0xd4d8dc},
    {"lobster", kLobster, 0xb8402e, 0x8a3024},
    {"locust", kLocust, 0x9aa04c, 0x6c7434},
    {"lycaenops", kCat, 0x9a7c5c, 0x7a5c42},
    {"mammooth", kElephant, 0x7a4e34, 0x4e3222},
    {"manatee", kWhale, 0x84848c, 0x9c9ca4},
    {"marmot", kBeaver, 0xa8845a, 0x7a5c40},
    {"monitor", kLizard, 0x7a7450, 0xc4b47a},
    {"monkey", kApe, 0x8a6242, 0xc49a70},
    {"moose", kStag, 0x5f4432, 0x3f2e24},
    {"mosquito", kMosquito, 0x4c4a50, 0x33323c},
    {"muskox", kOx, 0x5c4535, 0x3c2e26},
    {"nandu", kRunner, 0x9a8a78, 0x6c6054},
    {"nigersaurus", kLongNeck, 0x8aa06a, 0x6a7c50},
    {"notoptera", kLocust, 0xb08a54, 0x7a5c38},
    {"nymph", kLocust, 0x7a7c4c, 0x5c5e3a},
    {"olm", kLizard, 0xf0c4bc, 0xd87a78},
    {"opossum", kRat, 0xa8a4a0, 0xe0b0a8},
    {"orangutan", kApe, 0xc8642e, 0xa04c24},
    {"oryx", kIbex, 0xd9cbb4, 0x4c4238},
    {"otter", kBeaver, 0x6c4c38, 0xb08c68},
    {"oviraptor", kTyrant, 0x5c8a9a, 0xd9a04c},
    {"owl", kOwl, 0xa8845a, 0xe6d0a8},
    {"panda", kPanda, 0xf0eee8, 0x33323c},
    {"parasaurolophus", kDuckbill, 0x9aa45c, 0xc86a44},
    {"parrot", kParrot, 0xd0403a, 0x4a6fc0},
    {"parrotfly", kParrot, 0x4a9a4c, 0xf2cf4c},
    {"pig", kPig, 0xeaa5a8, 0xd07c80},
    {"polarbear", kBear, 0xefece2, 0xcfcabc},
    {"puffin", kToucan, 0x38363e, 0xf0eee8},
    {"rat", kRat, 0x8a7c74, 0xd8a8a0},
    {"reindeer", kStag, 0xa08a74, 0xe8e0d0},
    {"rhamphorhynchus", kBat, 0xb0703c, 0xe6c078},
    {"roadrunner", kRunner, 0x8a7a60, 0xe6dcc8},
    {"robin", kSmallBird, 0x7a684c, 0xe0713a},
    {"scorpion", kScorpion, 0x5c4434, 0x3c2c24},
    {"seahorse", kSeahorse, 0xe6a03c, 0xc8743a},
    {"seal", kSeal, 0x6c727c, 0x9aa0a8},
    {"shark", kShark, 0x7f93a4, 0xe6ecef},
    {"sheep", kSheep, 0xf4f1e8, 0x4c4440},
    {"smilodon", kCat, 0xc49a5c, 0x9a7440},
    {"snail", kSnail, 0xd9c08c, 0xa8683c},
    {"snowleopard", kCat, 0xd8d5cc, 0x6c6a70},
    {"song_bird", kSmallBird, 0x4f84c8, 0xe08a4c},
    {"spider", kSpider, 0x3c343a, 0x5c4c50},
    {"spidermale", kSpider, 0x6c4a34, 0x8a6a4c},
    {"squid", kSquid, 0xc8605c, 0xa04848},
    {"stegosaurus", kStegosaur, 0x7a9a54, 0xd9803c},
    {"stellerseagle", kEagle, 0x4c3a34, 0xf0eee8},
    {"stingray", kRay, 0x8a7c64, 0x6c6050},
    {"tapir", kTapir, 0x3f3c44, 0xe6e4e0},
    {"termite", kAnt, 0xe0b47a, 0xb08450},
    {"tiger", kCat, 0xe28a3c, 0x3c2c28},
    {"tortoise", kTortoise, 0x9aa05c, 0x8a6236},
    {"toucan", kToucan, 0x2f2e38, 0xf3ead0},
    {"treelobster", kLocust, 0x5c4030, 0x3c2a20},
    {"triceratops", kTriceratops, 0x8a8a5c, 0xb0603c},
    {"tropical_fish", kCarp, 0xf0883c, 0xf4f1e8},
    {"trout", kCarp, 0x7a9070, 0xe0b0a0},
    {"turkey", kHen, 0x6a4434, 0xc8453c},
    {"tyrannosaurus", kTyrant, 0x6f7a44, 0xb4a86c},
    {"velociraptor", kTyrant, 0xc08a4c, 0xe6c890},
    {"viper", kSnake, 0x8a9a4c, 0x4c4434},
    {"volverine", kBear, 0x54402f, 0xc4a070},
    {"vulture", kEagle, 0x4c3f3c, 0xe0a49a},
    {"wasp", kWasp, 0xf0c43c, 0x2f2c30},
    {"wildboar", kBoar, 0x5c4a40, 0x342a26},
    {"wildhorse", kHorse, 0xc49a60, 0x4c3828},
    {"wolf", kDog, 0x84868e, 0xc9cacf},
    {"wolverine", kBear, 0x54402f, 0xc4a070},
    {"woollyrhino", kRhino, 0x7a5038, 0x4e3424},
    {"yak", kOx, 0x4d3c34, 0x30262a},
    {"zebra", kZebra, 0xf0eee8, 0x2f2e36},
};

// A word that may follow an animal's name, and what is drawn for it in that animal's colours.
struct Thing {
  std::string_view word;
  Sketch sketch;
};
// Pelt and skin are two words for one sketch. A word has to match all that is left of the name, so
// "pelt" fits and "pelts" doesn't, and the order of the entries makes no difference.
constexpr Thing kThings[] = {
    {"pelt", kHide},       {"skin", kHide},   {"pillow", kPillow},
    {"curtain", kCurtain}, {"stool", kStool}, {"trophy", kTrophy},
};

}  // namespace

// The views point to the string literals of kAnimals, which last as long as the program, so they
// may be kept without a copy.
std::vector<std::string_view> animal_names() {
  std::vector<std::string_view> names;
  for (const Animal& animal : kAnimals) names.push_back(animal.name);
  return names;
}

// Cuts the name down until it begins with an animal, then looks at what follows: nothing means the
// animal itself, a word from kThings what is made of it. It understands "x:spawn_wolf",
// "x_wolfcorpse.png" and, with a leading a and no underscore, "awolf.png" or "awolfpelt.png". An
// underscore inside an animal's name survives only in the first form. The view is passed by value,
// so the cutting leaves the caller's alone. When the answer is false, nothing has been painted.
bool draw_animal(std::string_view name, Picture& picture) {
  // Goes first, on the whole name: these words have an underscore, which the form with the leading
  // a refuses. The brown is given here, not taken from kAnimals. The comma paints and then returns
  // true, as it does further down.
  if (tells(name, "rabbit_hide pelt_bear")) return paint_sketch(kHide, {Colour(0x8a5f40), {}}, picture), true;
  // Has to be read before ".png" is cut off, since that is part of the ending looked for.
  const bool dead = name.ends_with("corpse.png");
  // A position counted from the front, so it still holds after the end is cut.
  const size_t spawned = name.find(":spawn_");
  if (name.ends_with(".png")) name.remove_suffix(4);
  // ":spawn_" has 7 characters: in "x:spawn_wolf" it stands at 1, and cutting 8 leaves "wolf".
  if (spawned != name.npos)
    name.remove_prefix(spawned + 7);
  else if (dead) {
    // Takes off "corpse", six letters, then all up to the last underscore: "x_wolfcorpse" becomes
    // "x_wolf" and then "wolf". Without an underscore rfind() gives npos, and npos + 1 wraps round
    // to 0, so nothing is cut in front.
    name.remove_suffix(6);
    name.remove_prefix(name.rfind('_') + 1);
  } else if (!name.starts_with('a') || name.find('_') != name.npos)
    return false;
  else
    name.remove_prefix(1);

  // Stays null when no name fits, as for "apple.png": it passes as the form with a leading a, but
  // no animal begins "pple".
  const Animal* animal = nullptr;
  // The longest name wins: "anteater" begins with ant as well, and taking that would leave
  // "eater", which is no word of kThings. As it has to be strictly longer, the first of two equal
  // entries would stay.
  for (const Animal& each : kAnimals)
    if (name.starts_with(each.name) && (!animal || each.name.size() > animal->name.size())) animal = &each;
  if (!animal) return false;
  name.remove_prefix(animal->name.size());
  const Colours colours{Colour(animal->first), Colour(animal->second)};
  // Only the animal itself is painted with dead; what is made of it goes without.
  if (name.empty()) return paint_sketch(animal->sketch, colours, picture, dead), true;
  // Anything else after the name, as the "hound" of "wolfhound", fits no word here, and the answer
  // is false.
  for (const Thing& thing : kThings)
    if (name == thing.word) return paint_sketch(thing.sketch, colours, picture), true;
  return false;
}

}  // namespace web
