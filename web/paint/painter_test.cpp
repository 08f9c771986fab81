/*
 * Checks the painter from the outside, by the points it returns for a text. The fixture writes
 * tiny PNG files into a temporary folder with png(), so reading and writing are tested together,
 * and compares results as hexadecimal text. Other tests feed it broken, huge or deeply nested
 * texts and look at sizes, or just that it returns. The last ones use no folder and compare
 * painted names with each other, so they hold no fixed colours.
 */
#include "web/paint/painter.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

namespace web {
namespace {

// `points` must hold width * height * 4 bytes, as nothing here checks it.
Picture plain(int width, int height, std::vector<uint8_t> points) {
  Picture picture;
  picture.width = width;
  picture.height = height;
  picture.points = std::move(points);
  return picture;
}

/// A folder with pictures of its own.
struct Media : testing::Test {
  Media() {
    // The process number keeps test programs that run at the same time from removing each other's
    // folder.
    folder = std::filesystem::temp_directory_path() / ("media_" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "inner");
    // Red and green above blue and white.
    four = plain(2, 2, {200, 0, 0, 255, 0, 200, 0, 255, 0, 0, 200, 255, 250, 250, 250, 255});
    // The same picture lies in a folder below, so that a refusal of `inner/four.png` is due to its
    // name and not to a lacking file.
    write("inner/four.png", four);
    write("four.png", four);
    write("two.png", plain(1, 2, {10, 0, 0, 255, 20, 0, 0, 255}));
    std::ofstream(folder / "broken.png") << "no picture";
  }
  ~Media() override { std::filesystem::remove_all(folder); }
  void write(const std::string& name, const Picture& picture) {
    // The stream is a temporary, so the file is closed at the end of this statement and can be
    // read by the next one.
    std::ofstream(folder / name, std::ios::binary) << png(picture);
  }
  /// The red, green, blue and alpha of all points, as texts of hexadecimal digits.
  std::string paint(std::string_view texture, int frame = -1) {
    std::string points;
    // The picture is held by the loop itself; ranging over the points of a temporary would leave
    // them dangling.
    for (const Picture picture = Painter({folder}).paint(texture, frame); const uint8_t value : picture.points)
      points += fmt::format("{:02x}", value);
    return points;
  }

  std::filesystem::path folder;
  Picture four;
};

TEST_F(Media, ModifiersChangeAPictureFromLeftToRight) {
  const std::string red = "c80000ff", green = "00c800ff", blue = "0000c8ff", white = "fafafaff";
  const std::pair<std::string_view, std::string> cases[] = {
      {"four.png", red + green + blue + white},
      {"four.png^[transformFX", green + red + white + blue},
      {"four.png^[transformR90", green + white + red + blue},
      {"four.png^[transform46", white + blue + green + red},
      {"four.png^[multiply:#ff0000",
       "c80000ff"
       "000000ff"
       "000000ff"
       "fa0000ff"},
      {"four.png^[colorize:#000000:255",
       "000000ff"
       "000000ff"
       "000000ff"
       "000000ff"},
      {"four.png^[makealpha:0,200,0^[opacity:128",
       "c8000080"
       "00c80000"
       "0000c880"
       "fafafa80"},
      {"four.png^[lowpart:50:four.png\\^[brighten", red + green +
                                                        "7f7fe3ff"
                                                        "fcfcfcff"},
      {"four.png^(four.png^[transformFX^[lowpart:0:four.png)", green + red + white + blue},
      {"[combine:2x1:0,0=four.png:1,0=four.png", red + red},
      {"two.png^[verticalframe:2:1", "140000ff"},
      {"hung:two.png", "0a0000ff140000ff"},
  };
  // With 2 by 2 points a case can be followed by hand. `[transform46` mirrors sideways and then
  // upside down, so red ends at the bottom right. `[brighten` takes 200 to (200 + 255) / 2 = 227,
  // which is e3.
  for (const auto& [texture, points] : cases) EXPECT_EQ(paint(texture), points) << texture;
  // Two frames are spread over eight: 0 * 2 / 8 is the first and 7 * 2 / 8 = 1 the second. Without
  // a frame, the strip stays whole, as in the case of `hung:two.png`.
  EXPECT_EQ(paint("two.png", 0), "0a0000ff");
  EXPECT_EQ(paint("two.png", 7), "140000ff");
}

TEST_F(Media, NoNameLeavesTheFolderAndNoTextIsTooMuch) {
  // The files have other widths, so 16 shows that the name was painted instead.
  for (const std::string_view name : {"inner/four.png", "../four.png", "broken.png"})
    EXPECT_EQ(Painter({folder}).paint(name).width, 16) << name;
  EXPECT_LE(Painter().paint("x^[resize:999999x999999").points.size(), 512u * 512 * 4);
  const Picture white = plain(512, 512, std::vector<uint8_t>(512 * 512 * 4, 255));
  // Catches a sum that is too narrow: 262144 points of 255 * 255 don't fit into 32 bits.
  EXPECT_EQ(scaled(white, 1, 1).points, std::vector<uint8_t>(4, 255));
  // A side of -5 or 0 becomes 1, which leaves one point of four bytes.
  EXPECT_LE(Painter().paint("[combine:-5x0:9,9=x").points.size(), 4u);
  for (const std::string_view odd : {"((((", "^^^", "[", "[sheet:0x0:1,1", "x^[sheet:9x9:-1,99", "[inventorycube{",
                                     "x\\", "[combine:4x4:-9,-9=four.png", "x^[lowpart::"})
    Painter({folder}).paint(odd);
  Painter().paint(std::string(5000, '('));
  std::string long_one = "[resize:512x512";
  for (int i = 0; i < 500; ++i) long_one += "^[transform11111111111111111111";
  // The resize and 19 of the transforms use up the work allowed, so the final `[resize:2x2` isn't
  // reached and the width stays 512.
  EXPECT_EQ(Painter().paint(long_one + "^[resize:2x2").width, 512) << "the rest is left out";
}

/// Everything that nodes show is painted, and what differs looks different.
TEST(Painter, OresStonesAndWoodsCanBeToldApart) {
  std::set<std::vector<uint8_t>> seen;
  const auto kNames = {"default_stone.png",
                       "default_cobble.png",
                       "default_stone.png^default_mineral_coal.png",
                       "default_stone.png^default_mineral_iron.png",
                       "default_stone.png^default_mineral_gold.png",
                       "default_wood.png",
                       "default_pine_wood.png",
                       "default_tree.png",
                       "default_tree_top.png",
                       "default_dirt.png",
                       "default_grass.png",
                       "farming_soil.png",
                       "farming_soil_wet.png"};
  for (const std::string_view name : kNames) seen.insert(Painter().paint(name).points);
  // The set drops pictures that are alike, so one equal pair among the names makes it smaller than
  // the list.
  EXPECT_EQ(seen.size(), kNames.size());
}

/// Whoever adds a block gives its tile a name, and no picture.
TEST(Painter, NamesAreTakenAtTheirWord) {
  // Compares the four bytes of a single point, by default the top left one, so equality there says
  // nothing about the rest of the tile.
  const auto differ = [](std::string_view one, std::string_view other, int x = 0, int y = 0) {
    const Picture a = Painter().paint(one), b = Painter().paint(other);
    return !std::equal(a.at(x, y), a.at(x, y) + 4, b.at(x, y));
  };
  const std::string_view stripes = "wool_striped_white_red.png", chequers = "walls_chequered_stone.png";
  EXPECT_FALSE(differ(stripes, "wool_white.png", 1));
  EXPECT_FALSE(differ(stripes, "wool_red.png", 5));
  // The word `chequered` ends in the letters of a colour, which must not be taken for one.
  EXPECT_FALSE(differ(chequers, "walls_stone.png"));  // not red
  EXPECT_TRUE(differ(chequers, "walls_stone.png", 8));
  EXPECT_FALSE(differ("walls_dotted_stone_obsidian.png", "walls_obsidian.png", 3, 3));
  EXPECT_TRUE(differ("walls_blue_brick.png", "walls_brick.png"));
  // The same name gives a clear corner when it is carried and an opaque one when it hangs, so the
  // prefix must reach the choice of painter.
  EXPECT_EQ(Painter().paint("furnex_white_wallpaper.png").at(0, 0)[3], 0) << "a roll";
  EXPECT_EQ(Painter().paint("hung:furnex_white_wallpaper.png").at(0, 0)[3], 255) << "the whole wall";
}

}  // namespace
}  // namespace web
