// Eggs: for the kitchen, of dragons, and those that hold a creature.
#include "web/paint/sketch.h"

namespace web {
namespace {

// Draws eggs from letter sketches, in colours chosen by the texture's name. draw_egg first looks
// for a creature whose name the texture starts with and paints the spotted egg in its two colours;
// other names go on to the table of plain eggs through draw_by. draw_spawn_egg serves callers that
// bring their own colours, and falls back on the same spotted egg when draw_animal has nothing to
// draw.
constexpr Sketch kEgg = R"(
.....####.....
....#++###....
...#++#####...
...#+######...
..#++#######..
..#+########..
..#########-..
..#########-..
..########--..
...######--...
....#####-....
)";
// Point for point the outline of kEgg, with spots laid over it; keep the two in step when the
// shape changes.
constexpr Sketch kSpawnEgg = R"(
.....####.....
....#++#**....
...#++##**#...
...#*####*#...
..#***####**..
..#***###***..
..##*####***..
..#####**#*-..
..**##****--..
...**##**--...
....*####-....
)";
constexpr Sketch kDragonEgg = R"(
.....####.....
....#+##-#....
...#+#-#+##...
..##-#+##-##..
..#+##-#+##-..
.#+#-#+##-#+#.
.##+##-#+##-#.
.#-#+##-#+##-.
.##-#+##-#+#-.
..#+##-#+##-..
..##-#+##-#-..
...######--...
)";
constexpr Sketch kFriedEgg = R"(
....WWWWW.....
..WWWWWWWWW...
.WWWWWWWWWWWW.
.WWWyyyyWWWWWW
WWWyyyyyyWWWWW
WWWyyyyyyWWWW.
WWWWyyyyWWWWW.
.WWWWWWWWWWWW.
..WWWW.WWWWW..
)";

// The dragon egg's sketch serves four rows. Three give it a colour of their own, while
// `dragon_egg` names none.
constexpr Shape kEggs[] = {
    {"egg_fried", kFriedEgg},
    {"dragon_egg", kDragonEgg},
    {"creative_egg_fire", kDragonEgg, 0xb83c34},
    {"creative_egg_ice", kDragonEgg, 0x8fbfe0},
    {"creative_egg_jungle", kDragonEgg, 0x659a45},
    {"chicken_egg faunel_egg$", kEgg, 0xf3e6cd},
    {"song_bird_egg", kEgg, 0x9fcbd4},
    {"spawning_crystal_primary", kEgg, 0xf2f2f2},
};

/// Who comes out of an egg.
struct Hatchling {
  std::string_view name;
  uint32_t first, second;
};
// Searched from the top with starts_with, and the first hit ends the search. A name that begins
// with another row's name must therefore stand above it, or the shorter one takes its eggs.
constexpr Hatchling kHatchlings[] = {
    {"naruto", 0xf28a2c, 0x2f3c6c},
    {"sasuke", 0x3a3f7a, 0x2a2a34},
    {"sakura", 0xf09ab0, 0xc8453c},
    {"kakashi", 0xc9ccd4, 0x3f6a4c},
    {"hashirama", 0x5c3a2a, 0xb04a3c},
    {"tobirama", 0xdfe6ee, 0x3f62b0},
    {"hiruzen", 0xf0eee8, 0xc03c34},
    {"minato", 0xf2d04c, 0xf0eee8},
    {"tsunade", 0xf0e0a0, 0x5c9a5c},
    {"pain", 0xe0803c, 0x2a2a34},
    {"itachi", 0x2a2a34, 0xc03c34},
    {"kisame", 0x5a7fa0, 0x2a2a34},
    {"deidara", 0xf2d878, 0x2a2a34},
    {"sasori", 0xb8403a, 0x2a2a34},
    {"shikamaru", 0x5c7a4c, 0x3a3a40},
    {"rocklee", 0x4a9a4c, 0xe0803c},
    {"neji", 0xf0eee8, 0x8a7a9a},
    {"hinata", 0xb8a8d8, 0x3f3a6c},
    {"gaara", 0xb8503a, 0xd9b98a},
    {"batman", 0x3a3c48, 0xf2cf4c},
    {"superman", 0x3f62c8, 0xd0403a},
    {"wonder_woman", 0xd0403a, 0x3f62c8},
    {"flash", 0xd83c34, 0xf2cf4c},
    {"aquaman", 0xe88a34, 0x3f9a6a},
    {"green_lantern", 0x3f9a4c, 0xf0eee8},
    {"cyborg", 0xa4a9b3, 0xd0403a},
    {"shazam", 0xd0403a, 0xf2e08a},
    {"nightwing", 0x2c3044, 0x3f8ad8},
    {"robin", 0xd0403a, 0x4a9a4c},
    {"ironman", 0xc03c34, 0xe9bf4c},
    {"captain_america", 0x3f62b8, 0xf0eee8},
    {"thor", 0x8a909b, 0xd0403a},
    {"hulk", 0x5aa446, 0x6a4c9a},
    {"spiderman", 0xd0403a, 0x3f62b8},
    {"black_panther", 0x2a2a34, 0x8a7ac8},
    {"doctor_strange", 0x3f5cb0, 0xc03c34},
    {"scarlet_witch", 0xc8304a, 0x7a2038},
    {"captain_marvel", 0xc83c40, 0x2f4a9a},
    {"wolverine", 0xf2cf3c, 0x3a4c9a},
    {"granny", 0xa8a4a0, 0x7a5c6a},
    {"mimicer", 0x8a5a34, 0xe9bf4c},
    {"slenderman", 0xf0eee8, 0x2a2a34},
    {"villager_male", 0x9a6b3f, 0xd9a88a},
    {"villager_female", 0xc06a7a, 0xd9a88a},
};

}  // namespace

// The colours matter only when draw_animal returns false; otherwise its picture stands and they
// are not used.
void draw_spawn_egg(std::string_view name, const Colours& colours, Picture& picture) {
  if (!draw_animal(name, picture)) paint_sketch(kSpawnEgg, colours, picture);
}

bool draw_egg(std::string_view name, Picture& picture) {
  // Without this check a creature's other textures, which start with the same name, would become
  // eggs too. A name such as `granny_egg.png` gets 0xa8a4a0 and 0x7a5c6a, while `chicken_egg.png`
  // starts with no creature's name and goes on to kEggs.
  if (tells(name, "_egg"))
    for (const Hatchling& one : kHatchlings)
      if (name.starts_with(one.name))
        return paint_sketch(kSpawnEgg, {Colour(one.first), Colour(one.second)}, picture), true;
  return draw_by(kEggs, name, picture);
}

}  // namespace web
