/*
 * Checks the rounding, turning and text functions of vec.h against worked values and against each
 * other. Inverse functions are run in a circle, and the facedir test proves the 24 turns as a set
 * before it spot-checks single ones.
 */
#include "engine/base/vec.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>
#include <set>

namespace engine {
namespace {

TEST(Vec, PointsBecomeCells) {
  EXPECT_EQ(round_pos({0.5, -0.5, -1.5}), (Pos{1, 0, -1}));
  EXPECT_EQ(round_away({0.5, -0.5, -1.5}), (Pos{1, -1, -2}));
  EXPECT_EQ(hash_pos({-32768, -32768, -32768}), 0);
  EXPECT_EQ(hash_pos({1, -2, 3}), 32771 * 4294967296 + 32766 * 65536 + 32769);
  const Pos far = round_pos({1e300, -1e300, std::numeric_limits<double>::quiet_NaN()});
  // The cap of 1e9 lies well inside a 32-bit int, so stepping to a neighbour can't wrap round to
  // the other sign.
  EXPECT_GT(up(far).x, 0);
  EXPECT_LT(down(far).y, 0);
  EXPECT_EQ(far.z, 0);
}

TEST(Vec, FacedirsAreTheTwentyFourTurns) {
  const Pos kUps[6] = {{0, 1, 0}, {0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}, {0, -1, 0}};
  std::set<std::pair<Pos, Pos>> seen;
  for (int facedir = 0; facedir < 24; ++facedir) {
    const Pos x = turn_facedir(Pos{1, 0, 0}, facedir), y = turn_facedir(Pos{0, 1, 0}, facedir);
    EXPECT_EQ(y, kUps[facedir / 4]) << facedir;
    // Turned x cross turned y must be turned z, as facedir_dir gives it; a turn that mirrored
    // would yield the opposite.
    EXPECT_EQ(cross(x, y), Vec3(facedir_dir(facedir))) << facedir << " mirrors";
    seen.emplace(x, y);
  }
  EXPECT_EQ(seen.size(), 24u);

  struct Case {
    int facedir;
    Pos back;
  };
  // Tilts 1 and 2 turn about x and leave a back at ±x alone; 3 to 5 about z and leave one at ±z.
  const Case kCases[] = {{0, {0, 0, 1}},   {1, {1, 0, 0}},   {2, {0, 0, -1}},  {3, {-1, 0, 0}}, {4, {0, -1, 0}},
                         {5, {1, 0, 0}},   {8, {0, 1, 0}},   {11, {-1, 0, 0}}, {12, {0, 0, 1}}, {13, {0, -1, 0}},
                         {17, {0, 1, 0}},  {18, {0, 0, -1}}, {20, {0, 0, 1}},  {23, {1, 0, 0}}, {22, {0, 0, -1}},
                         {21, {-1, 0, 0}}, {24, {0, 0, 1}},  {31, {0, 0, 1}},  {33, {1, 0, 0}}};
  for (const auto& [facedir, back] : kCases) EXPECT_EQ(facedir_dir(facedir), back) << facedir;

  const Box slope{-0.5, -0.5, 0, 0.25, 0, 0.5};
  // Turn 1 maps (x, y, z) to (z, y, -x), so x from -0.5 to 0.25 becomes z from -0.25 to 0.5 once
  // the corners are sorted.
  EXPECT_EQ(turn_facedir(slope, 1), (Box{0, -0.5, -0.25, 0.5, 0, 0.5}));
  EXPECT_EQ(turn_facedir(slope, 20), (Box{-0.25, 0, 0, 0.5, 0.5, 0.5}));
}

TEST(Vec, DirectionsBecomeParam2AndBack) {
  for (int i = 0; i < 4; ++i) EXPECT_EQ(dir_facedir(facedir_dir(i)), i);
  // Stops before 6 because 6 and 7 repeat up and down and would come back as 0 and 1.
  for (int i = 0; i < 6; ++i) EXPECT_EQ(dir_wallmounted(wallmounted_dir(i)), i);
  EXPECT_EQ(wallmounted_dir(0), (Pos{0, 1, 0}));
  EXPECT_EQ(wallmounted_dir(2), (Pos{1, 0, 0}));
  EXPECT_EQ(wallmounted_dir(4), (Pos{0, 0, 1}));
  EXPECT_EQ(wallmounted_dir(7 + 8), (Pos{0, -1, 0}));
  EXPECT_EQ(dir_facedir({1, 5, -1}), 2) << "z on a tie";
  EXPECT_EQ(dir_wallmounted({0.6, -0.5, 0.1}), 2);

  constexpr double kQuarter = std::numbers::pi / 2;
  // The yaws stay within −π to π, the range atan2 can give back.
  for (const double yaw : {0.0, 1.0, kQuarter, -2.5}) EXPECT_NEAR(dir_yaw(yaw_dir(yaw)), yaw, 1e-12);
  EXPECT_NEAR(yaw_dir(kQuarter).x, -1, 1e-12);
  EXPECT_FALSE(std::signbit(dir_yaw({0, 0, 1})));
  EXPECT_NEAR(dir_pitch({0, 3, 3}), kQuarter / 2, 1e-12);
  EXPECT_EQ(dir_pitch({}), 0);
}

TEST(Vec, TextsOfNumbersAndPlaces) {
  const std::pair<double, const char*> kNumbers[] = {
      {3, "3"},        {-0.0, "0"},       {4.25, "4.25"},   {0.1 + 0.2, "0.30000000000000004"},
      {1e5, "100000"}, {1e-5, "0.00001"}, {1e300, "1e+300"}};
  for (const auto& [number, text] : kNumbers) {
    EXPECT_EQ(number_text(number), text);
    EXPECT_EQ(parse_number(text), number);
  }
  for (const char* bad : {"", " ", "-", "+-1", "1x", "1 2", "nan", "inf", "1e999", "0x10"})
    EXPECT_FALSE(parse_number(bad)) << bad;
  EXPECT_EQ(parse_number(" +2.5\n"), 2.5);

  EXPECT_EQ(pos_text({1, -2.5, -0.0}), "(1,-2.5,0)");
  // As a double, 2.55 lies slightly below its decimal value, so one decimal gives 2.5; the tiny
  // -0.001 loses its minus along with its digits.
  EXPECT_EQ(pos_text({1, -2.55, -0.001}, 1), "(1.0,-2.5,0.0)");
  for (const char* good : {"(1,-2.5,3)", "1,-2.5,3", " ( 1 , -2.5 3 ) ", "1 -2.5 3"})
    EXPECT_EQ(parse_pos(good), (Vec3{1, -2.5, 3})) << good;
  for (const char* bad : {"", "1,2", "1,2,3,4", "(1,2,3", "1,2,3)", "1,,2,3", "1,2,nan", "1-2-3", ",1,2,3"})
    EXPECT_FALSE(parse_pos(bad)) << bad;
}

}  // namespace
}  // namespace engine
