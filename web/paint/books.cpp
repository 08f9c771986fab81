// Books, papers, maps and signs, and wallpaper on its roll.
#include "web/paint/sketch.h"

namespace web {
namespace {

// Draws things of paper and the signs. Each is a sketch of letters, 14 points wide, and a table
// row ties words of a texture's name to a sketch and up to two colours. draw_book hands the table,
// the name and the picture to draw_by and returns its answer, so a new thing takes a row, and a
// sketch if none fits, but no new code.
constexpr Sketch kRoll = R"(
..##########..
.#+########-#.
.#+########-#.
.############.
..#*##*##*##..
..##########..
..*##*##*##*..
..##########..
..#*##*##*##..
..##########..
..*##*##*##*..
..##########..
)";
constexpr Sketch kPaper = R"(
..##########..
..##########..
..#dddddd###..
..##########..
..#ddddddd##..
..##########..
..#dddd#####..
..##########..
..#dddddd###..
..##########..
..#########-..
..########--..
)";
constexpr Sketch kBook = R"(
...#########..
..##########-.
..##+++++###-.
..##+++++###-.
..##########-.
..##########-.
..##########-.
..##########-.
..##########-.
..#WWWWWWWWW..
..#WWWWWWWWW-.
...##########.
)";
// Has the outline and the page rows of kBook; only the cover differs. A change of shape has to go
// into both, or written and blank books no longer match.
constexpr Sketch kBookWritten = R"(
...#########..
..##########-.
..##yyyyy###-.
..##########-.
..##yyyyy###-.
..##########-.
..##########-.
..####yy####-.
..##########-.
..#WWWWWWWWW..
..#WWWWWWWWW-.
...##########.
)";
constexpr Sketch kMap = R"(
.ttttttttttt..
ttggtttbbbttt.
tgggttbbbbbtt.
ttggttbbbbttt.
tttrtttbbtttt.
ttttrtttttgtt.
tttttrttggggt.
tbbttttrtgggt.
tbbbtttttrrtt.
ttbbttttttrrt.
.tttttttttttt.
)";
constexpr Sketch kSign = R"(
##############
##############
##nnnnnnnnnn##
##############
##nnnnnnn#####
##############
##############
......ww......
......ww......
......ww......
......ww......
)";

// The patterned wallpapers stand above the plain one, whose word their own words contain.
constexpr Shape kBooks[] = {
    {"white_patterned_wallpaper", kRoll, 0xf0eee8, 0xc9b078},
    {"cyan_patterned_wallpaper", kRoll, 0x9cd4d6, 0xf0eee8},
    {"yellow_patterned_wallpaper", kRoll, 0xf2de94, 0xc9963c},
    {"wallpaper", kRoll, 0xf0eee8, 0xf0eee8},
    {"default_paper", kPaper, 0xf3efe4},
    {"book_written", kBookWritten, 0x9c4a3a},
    {"default_book$", kBook, 0x9c6a3a},
    {"libri_wyrmhold", kBookWritten, 0x9a3a4c},
    {"libri", kBookWritten, 0x5a7a44},
    {"mapping_kit", kMap},
    {"sign_wood", kSign, 0xb98f5f},
    {"sign_steel", kSign, 0xc3c8cf},
};

}  // namespace

bool draw_book(std::string_view name, Picture& picture) { return draw_by(kBooks, name, picture); }

}  // namespace web
