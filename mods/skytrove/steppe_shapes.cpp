#include "skytrove/shapes.h"

// What stands on the cold steppe.
namespace skytrove {

/// Tall and bare, with its needles in clouds high up.
Drawing red_pine() {
  Drawing pine(6, 22, 6);
  pine.limb({0, 0, 0}, {0, 11, 0});
  pine.limb({0, 11, 0}, {1, 17, 0});
  pine.put({0, 8, 1}, Drawing::trunk, 0.5, 4);  // what is left of dead boughs
  pine.put({-1, 10, 0}, Drawing::trunk, 0.5, 12);
  pine.bough({0, 11, 0}, {4, 13, -1}, 2.5, 1);
  pine.bough({0, 13, 0}, {-3, 15, 2}, 2.9, 1);
  pine.bough({1, 15, 0}, {2, 16, 4}, 2.4, 1);
  pine.bough({1, 15, 0}, {-1, 17, -3}, 2.9, 1);
  pine.bough({1, 17, 0}, {1, 19, 0}, 3.6, 2);
  pine.hang(11, 0.12, 0.7);
  for (const int y : {3, 5, 7}) pine.may_lack(y);
  return pine;
}

/// Bent by the wind, its clouds on one side.
Drawing leaning_red_pine() {
  Drawing pine(8, 18, 5);
  pine.limb({0, 0, 0}, {0, 6, 0});
  pine.limb({0, 6, 0}, {4, 14, 0});
  pine.bough({1, 9, 0}, {-2, 11, 1}, 2.3, 1);
  pine.bough({2, 11, 0}, {5, 12, -2}, 2.5, 1);
  pine.bough({3, 12, 0}, {4, 13, 3}, 2.4, 1);
  pine.bough({4, 14, 0}, {5, 16, 0}, 3.3, 1);
  pine.hang(9, 0.14, 0.7);
  for (const int y : {2, 4}) pine.may_lack(y);
  return pine;
}

/// A dark cone down to the ground, in drooping tiers.
static Drawing spruce(int reach, int height, double skirt) {
  Drawing spruce(reach, height, reach);
  spruce.limb({0, 0, 0}, {0, height - 3, 0});
  for (int y = 1; y < height - 2; ++y) {
    const double tier[] = {0.9, 0.1, -0.7};
    spruce.disc({0, y, 0}, std::max(1.0, 1.1 + skirt * (height - 2 - y) / (height - 3) + tier[y % 3]));
  }
  spruce.leaf({0, height - 2, 0});
  spruce.leaf({0, height - 1, 0}, 0.6);
  spruce.hang(height / 4, 0.2, 0.6);
  return spruce;
}
Drawing norway_spruce() { return spruce(7, 24, 4.6); }
Drawing young_spruce() { return spruce(5, 14, 3.4); }

/// Thin: sprays of needles on both sides of the stem, with the sky between them.
static Drawing larch(int height, int bare, double reach) {
  Drawing larch(4, height, 4);
  larch.limb({0, 0, 0}, {0, height - 2, 0});
  for (int y = bare; y < height - 1; y += 2) {
    const double length = 1.2 + reach * (height - 1 - y) / (height - 1 - bare);
    const bool straight = (y - bare) % 4 == 0;
    for (const Pos way : {Pos{1, 0, 0}, Pos{0, 0, 1}, Pos{-1, 0, 0}, Pos{0, 0, -1}}) {
      const Pos step = straight ? way : way + Pos{-way.z, 0, way.x};
      const int last = int(straight ? length : length * 0.75);
      for (int i = 1; i <= last; ++i) larch.leaf({step.x * i, y, step.z * i}, i == 1 || i < last ? 1 : 0.5);
      larch.leaf(way + Pos{0, y + 1, 0}, 0.25);
    }
  }
  larch.leaf({0, height - 1, 0});
  larch.hang(bare - 2, 0.35, 0.6);
  larch.may_lack(2);
  return larch;
}
Drawing tall_larch() { return larch(19, 6, 3.4); }
Drawing small_larch() { return larch(13, 4, 2.4); }

/// A tor: a great granite boulder, and what broke off it.
Drawing granite_tor() {
  Drawing rock(4, 9, 4);
  rock.boulder({0, 3, 0}, {3.2, 4.6, 2.7});
  rock.boulder({3, 4, 2}, {1.5, 1.6, 1.7});
  return rock;
}
Drawing granite_boulders() {
  Drawing rock(5, 7, 4);
  rock.boulder({-2, 2, 0}, {2.8, 4.2, 3.1});
  rock.boulder({3, 2, 1}, {2.1, 2.7, 1.8});
  rock.boulder({1, 2, -3}, {1.4, 2.2, 1.4});
  return rock;
}
/// Limestone lies in beds, each a step back from the one below.
Drawing limestone_beds() {
  Drawing rock(5, 6, 5);
  const double wide[] = {4.9, 4.9, 4.6, 3.4, 3.2, 1.9};
  for (int y = 0; y < 6; ++y) rock.boulder({y / 3, y, -(y / 4)}, {wide[y], 0.9, wide[y] * 0.8});
  return rock;
}

}  // namespace skytrove
