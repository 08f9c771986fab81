/*
 * Checks the random source and the noise, partly against fixed values and partly by statistics.
 * The seeds are fixed, so each run sees the same draws and the tolerances can't fail by chance.
 * The noise tests compare whole maps with single points, then look at the spread of lattice values
 * and at the blend between them.
 */
#include "engine/base/random.h"

#include <gtest/gtest.h>

#include <array>

#include "engine/base/noise.h"

namespace engine {
namespace {

TEST(Random, EqualOnEveryMachine) {
  Random random(42);
  const std::array<uint32_t, 3> first{random.next(), random.next(), random.next()};
  // PCG32's published first numbers for seed 42, sequence 54.
  EXPECT_EQ(first, (std::array<uint32_t, 3>{0xa15c02b7, 0x7b47f409, 0xba1d3330}));
}

TEST(Random, DrawsAreEvenAndInRange) {
  Random random(1);
  std::array<int, 7> counts{};
  for (int i = 0; i < 70000; ++i) ++counts[size_t(random(-3, 3) + 3)];
  // 70000 draws over 7 numbers make 10000 for each.
  for (const int count : counts) EXPECT_NEAR(count, 10000, 500);

  int high = 0, chances = 0;
  const int64_t third = 3074457345618258602;  // a plain remainder would draw the lower half twice as often
  for (int i = 0; i < 30000; ++i) {
    // The range holds 4 * third + 1 numbers, about two thirds of 2^64, so a draw joins two calls
    // of next() and about one draw in three is skipped.
    const int64_t drawn = random(-2 * third, 2 * third);
    ASSERT_TRUE(drawn >= -2 * third && drawn <= 2 * third);
    high += drawn > 0;
    chances += random.chance(2.5);
  }
  EXPECT_NEAR(high, 15000, 500);
  // 30000 / 2.5 = 12000.
  EXPECT_NEAR(chances, 12000, 500);
  // Here the count of numbers wraps to 0, which must not reach the remainder.
  random(std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max());
  EXPECT_EQ(random(5, 5), 5);
  EXPECT_TRUE(random.chance(1));
  EXPECT_TRUE(random.chance(-1));
}

TEST(Random, ModesGiveTheExtremes) {
  Random random(1);
  random.set_mode(Random::Mode::high);
  EXPECT_EQ(random(1, 6), 6);
  EXPECT_LT(random(), 1);
  EXPECT_GT(random(), 0.999999);
  // The highest fraction is just under 1 and so above 1 / 1.5, while the lowest, 0, is below 1 / n
  // for each n above 1.
  EXPECT_FALSE(random.chance(1.5));
  random.set_mode(Random::Mode::low);
  EXPECT_EQ(random(1, 6), 1);
  EXPECT_EQ(random(), 0);
  EXPECT_TRUE(random.chance(1e9));
}

TEST(Noise, MapsEqualSinglePoints) {
  const NoiseSpec kSpecs[] = {
      {},
      {.offset = 5, .scale = 20, .spread = {40, 15, 30}, .seed = 7, .octaves = 4, .eased = true},
      {.spread = {3, 1.7, 0.6}, .octaves = 3, .lacunarity = 1.8, .absolute = true},
      {.spread = {-9, 0, 1}, .octaves = 2, .lacunarity = -3}};
  const Pos min{-37, -5, 30990}, size{50, 9, 20};
  for (const NoiseSpec& spec : kSpecs) {
    const Noise noise(spec, 99);
    const std::vector<float> flat = noise.map2(min, size), box = noise.map3(min, size);
    ASSERT_EQ(flat.size(), 50u * 20);
    ASSERT_EQ(box.size(), 50u * 9 * 20);
    size_t i = 0, j = 0;
    for (int z = 0; z < size.z; ++z) {
      // A flat map runs through x and then z; a box has y between them.
      for (int x = 0; x < size.x; ++x) ASSERT_EQ(flat[i++], noise.at(min.x + x, min.z + z));
      for (int y = 0; y < size.y; ++y)
        for (int x = 0; x < size.x; ++x) ASSERT_EQ(box[j++], noise.at(min + Pos{x, y, z}));
    }
  }
}

TEST(Noise, LatticeValuesAreSpreadEvenlyAndSeeded) {
  const NoiseSpec spec{.spread = {1, 1, 1}, .octaves = 1};
  const Noise noise(spec, 1), other(spec, 2);
  const std::vector<float> a = noise.map3({-30, -30, -30}, {60, 60, 60}), b = other.map3({-30, -30, -30}, {60, 60, 60});
  std::array<int, 10> counts{};
  double neighbours = 0, worlds = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    // Values from -1 to just under 1 go to buckets 0 to 9, and at() throws for a value of 1. The
    // 60 * 60 * 60 values make 21600 for each bucket.
    ++counts.at(size_t((a[i] + 1) * 5));
    worlds += a[i] * b[i];
    // The next values along x, y and z lie 1, 60 and 3600 further on; the remainder wraps round at
    // the end of the box. Products of unrelated values around 0 average out to about 0.
    neighbours += a[i] * (a[(i + 1) % a.size()] + a[(i + 60) % a.size()] + a[(i + 3600) % a.size()]);
  }
  for (const int count : counts) EXPECT_NEAR(count, 21600, 700);
  EXPECT_NEAR(worlds / double(a.size()), 0, 0.005);
  EXPECT_NEAR(neighbours / double(a.size()), 0, 0.005);
}

TEST(Noise, BlendsBetweenLatticePoints) {
  for (const bool eased : {false, true}) {
    const Noise noise({.spread = {10, 10, 10}, .octaves = 1, .eased = eased}, 5);
    const double a = noise.at(20, 30), b = noise.at(30, 30);
    EXPECT_NEAR(noise.at(25, 30), (a + b) / 2, 1e-6);
    // A fifth of the way along, easing gives 3 * 0.2² - 2 * 0.2³ = 0.104.
    EXPECT_NEAR(noise.at(22, 30), a + (b - a) * (eased ? 0.104 : 0.2), 1e-6);
  }
  EXPECT_TRUE(std::isfinite(Noise({}).at({1e300, -1e300, 0})));
}

}  // namespace
}  // namespace engine
