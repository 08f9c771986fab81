// Buckets, bottles and glasses, and what is in them.
#include "web/paint/sketch.h"

namespace web {
namespace {

// Draws vessels from a few sketches in which '#' is the part that changes, mostly what is inside,
// while letters such as 's' or 'k' keep their own colours. draw_vessel handles the plain bucket
// itself and leaves the other names to draw_by and the table. The line break that opens each
// sketch makes an empty row, which paint_sketch drops.
constexpr Sketch kBucket = R"(
....ssssss....
..ss......ss..
.s..........s.
.ssssssssssss.
.s##########s.
.ss########ss.
.ssssssssssss.
.ssWsssssssss.
..sWssssssss..
..sWssssssss..
..sWssssssss..
...ssssssss...
)";
constexpr Sketch kBottle = R"(
......ww......
......ww......
.....####.....
......##......
......##......
.....####.....
....#+####....
...#++#####...
...#+######...
...#+######...
...#+#####-...
...#######-...
....######....
)";
constexpr Sketch kFireflies = R"(
....nnnnnn....
....cccccc....
...cccccccc...
..cccyccccccc.
..ccyyycccccc.
..cccyccccycc.
..cWcccccyyyc.
..cWccycccycc.
..cWcyyyccccc.
..cccWycccccc.
...ccccccccc..
)";
constexpr Sketch kGlass = R"(
..cc......cc..
..cc......cc..
..cc......cc..
..c########c..
..c########c..
..cW#######c..
...cW#####c...
...cW#####c...
...cW#####c...
...c######c...
...cccccccc...
)";
constexpr Sketch kCrucible = R"(
.kkkkkkkkkkkk.
.k##########k.
.kk########kk.
..kkkkkkkkkk..
..kddkkkkkkk..
..kddkkkkkkk..
...kdkkkkkk...
...kkkkkkkk...
....kk..kk....
...kkk..kkk...
)";

// The first match wins, so crucible_full has to stand above crucible. The fireflies need no
// colour, as their sketch has none of the signs that would use it.
constexpr Shape kVessels[] = {
    {"crucible_full", kCrucible, 0xf5923c}, {"crucible", kCrucible, 0x4d4a55},
    {"bucket_lava", kBucket, 0xf08030},     {"bucket_river_water", kBucket, 0x5fa8d0},
    {"bucket_water", kBucket, 0x3f74c4},    {"milk_bucket bucket_milk", kBucket, 0xf6f3ea},
    {"oil_bucket", kBucket, 0x34303a},      {"guano_bucket", kBucket, 0xd9d3bd},
    {"fireflies_bottle$", kFireflies},      {"glass_milk", kGlass, 0xf6f3ea},
    {"drinking_glass", kGlass, 0xdff2f6},   {"glass_bottle", kBottle, 0xbfe3ec},
    {"steel_bottle", kBottle, 0xb4bac4},
};

}  // namespace

bool draw_vessel(std::string_view name, Picture& picture) {
  // Only this exact name is the empty bucket, shown with a dark inside. The second colour can stay
  // blank because kBucket has no '*', '^' or '='.
  if (name == "bucket.png") return paint_sketch(kBucket, {Colour(0x565b66), {}}, picture), true;
  return draw_by(kVessels, name, picture);
}

}  // namespace web
