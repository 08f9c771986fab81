#include "skytrove/shapes.h"

// What stands and lies in the giant forests.
namespace skytrove {
namespace {

constexpr Pos kAround[] = {{1, 0, 0},  {1, 0, 1},   {0, 0, 1},  {-1, 0, 1},
                           {-1, 0, 0}, {-1, 0, -1}, {0, 0, -1}, {1, 0, -1}};

/// Roots that hold the stem, each as high as it likes.
void roots(Drawing& tree, int height) {
  constexpr int kShorter[] = {0, 2, 3, 1};
  for (int i = 0; i < 4; ++i) tree.limb(kAround[2 * i], kAround[2 * i] + Pos{0, height - kShorter[i], 0});
}

/// A round stem that tapers off from a wide foot.
void stem(Drawing& tree, int height, double foot) {
  for (int y = 0; y < height; ++y) {
    const double radius = foot * (1 - 1.2 * y / height) + (y < 5 ? 0.15 * (5 - y) : 0);
    const int reach = std::max(0, int(radius));
    for (int z = -reach; z <= reach; ++z)
      for (int x = -reach; x <= reach; ++x)
        if (std::hypot(x, z) <= std::max(radius, 0.5)) tree.put({x, y, z}, Drawing::trunk);
  }
}

/// Short boughs up the stem, each further round, with their needles in clouds that hang.
void crown(Drawing& tree, int from, int top, double reach) {
  for (int y = from, i = 0; y < top - 1; y += 1 + i % 2, ++i) {
    const double above = double(top - y) / (top - from);
    const Pos way = kAround[i * 3 % 8];
    const int length = std::max(1, int(reach * std::min(1.0, 0.35 + above) * (way.x && way.z ? 0.75 : 1)));
    const Pos tip = Pos{0, y, 0} + Pos{way.x * length, 0, way.z * length};
    tree.limb({0, y, 0}, tip);
    tree.cushion(tip, 1.7 + above, 1);
    tree.disc(tip + Pos{0, -1, 0}, 1.2);
  }
  tree.ball({0, top, 0}, 1.9, 2);
}

/// Shelves on all sides of a stem.
void shelves(Drawing& tree, int from, int to) {
  for (int y = from, i = 0; y <= to; y += 1 + i % 3 / 2, ++i) tree.fungus_beyond({0, y, 0}, kAround[i * 6 % 8], 0.8);
}

}  // namespace

/// Wide boughs from a short bole, each with a crown of its own.
Drawing paleooak() {
  Drawing oak(7, 20, 8);
  oak.limb({0, 0, 0}, {0, 12, 0});
  roots(oak, 5);
  oak.bough({0, 7, 0}, {4, 11, 2}, 3.9, 2);
  oak.bough({0, 8, 0}, {-4, 12, -3}, 3.9, 2);
  oak.bough({0, 8, 0}, {-2, 11, 5}, 3.8, 2);
  oak.bough({0, 9, 0}, {3, 13, -5}, 3.9, 2);
  oak.bough({0, 10, 0}, {-4, 14, 2}, 3.7, 2);
  oak.bough({0, 12, 0}, {1, 16, 0}, 4.9, 3);
  oak.hang(8, 0.12, 0.7);
  return oak;
}
/// Straight and bare, until it spreads over the others.
Drawing high_paleooak() {
  Drawing oak(10, 24, 10);
  oak.limb({0, 0, 0}, {0, 17, 0});
  roots(oak, 7);
  oak.put({1, 9, 0}, Drawing::trunk, 0.5, 12);  // what is left of a bough
  oak.put({0, 11, -1}, Drawing::trunk, 0.5, 4);
  oak.bough({0, 13, 0}, {-6, 16, 2}, 4.5, 2);
  oak.bough({0, 13, 0}, {5, 16, 5}, 4.6, 2);
  oak.bough({0, 14, 0}, {3, 17, -6}, 4.4, 2);
  oak.bough({0, 15, 0}, {-3, 18, -5}, 4.3, 2);
  oak.bough({0, 17, 0}, {0, 20, 1}, 5.4, 3);
  oak.hang(13, 0.12, 0.7);
  oak.may_lack(8);
  oak.may_lack(10);
  return oak;
}
/// Old and bent, wider than high.
Drawing leaning_paleooak() {
  Drawing oak(11, 16, 10);
  oak.limb({0, 0, 0}, {0, 4, 0});
  oak.limb({0, 4, 0}, {2, 9, 0});
  roots(oak, 4);
  oak.bough({0, 5, 0}, {-7, 9, -1}, 4.6, 2);
  oak.bough({1, 7, 0}, {-2, 10, 6}, 4.5, 2);
  oak.bough({1, 7, 0}, {7, 10, 4}, 4.4, 2);
  oak.bough({2, 8, 0}, {4, 11, -6}, 4.6, 2);
  oak.bough({2, 9, 0}, {-1, 11, -5}, 4.3, 2);
  oak.bough({2, 9, 0}, {2, 12, 0}, 5.1, 3);
  oak.hang(7, 0.12, 0.7);
  return oak;
}

Drawing paleoredwood() {
  Drawing tree(3, 32, 3);
  stem(tree, 28, 1.2);
  crown(tree, 15, 29, 1);
  for (const int y : {10, 11}) tree.may_lack(y);
  return tree;
}
Drawing paleoredwood_with_fungus() {
  Drawing tree = paleoredwood();
  shelves(tree, 4, 13);
  return tree;
}
Drawing high_paleoredwood() {
  Drawing tree(7, 42, 7);
  stem(tree, 38, 1.5);
  crown(tree, 21, 39, 3.9);
  for (const int y : {14, 15, 17}) tree.may_lack(y);
  return tree;
}
Drawing high_paleoredwood_with_fungus() {
  Drawing tree = high_paleoredwood();
  shelves(tree, 4, 18);
  return tree;
}
/// Five nodes thick at the foot: others end where its crown begins.
Drawing giant_paleoredwood() {
  Drawing tree(8, 52, 8);
  stem(tree, 48, 2.3);
  crown(tree, 25, 49, 4.9);
  shelves(tree, 6, 11);
  return tree;
}

/// An oak that fell long ago, with the stub of a bough.
Drawing fallen_oak() {
  Drawing log(6, 5, 3);
  log.limb({-5, 2, 0}, {5, 2, 0});
  log.limb({-4, 2, 1}, {2, 2, 1});
  log.limb({2, 2, 0}, {3, 4, -1});
  for (const int x : {-4, -1, 1, 4}) log.fungus_beyond({x, 2, 0}, {0, 0, x % 2 ? 1 : -1}, 0.8);
  log.fungus_beyond({-2, 2, 0}, {0, 1, 0}, 0.6);
  return log;
}
/// Its stump still stands.
Drawing broken_oak() {
  Drawing log(7, 7, 3);
  for (const Pos at : {Pos{-6, 4, 0}, {-5, 5, 0}, {-6, 3, 1}, {-5, 4, 1}}) log.limb({at.x, 0, at.z}, at);
  log.limb({-3, 2, 0}, {6, 2, 0});
  log.limb({-2, 2, -1}, {3, 2, -1});
  log.limb({-2, 3, 0}, {1, 3, 0});
  log.fungus_beyond({-6, 3, 0}, {0, 0, -1});
  log.fungus_beyond({-5, 4, 1}, {1, 0, 0}, 0.8);
  for (const int x : {-1, 2, 5}) log.fungus_beyond({x, 2, 0}, {0, 0, x % 2 ? 1 : -1}, 0.8);
  return log;
}
/// Three nodes thick, and long.
Drawing fallen_redwood() {
  Drawing log(9, 6, 3);
  for (int y = 2; y <= 4; ++y)
    for (int z = -1; z <= 1; ++z) log.limb({-8 + y % 2, y, z}, {8 - y - std::abs(z), y, z});
  for (const int x : {-7, -5, -2, 0, 2}) log.fungus_beyond({x, x % 3 ? 3 : 2, 0}, {0, 0, x % 2 ? 1 : -1}, 0.8);
  log.fungus_beyond({-4, 4, 0}, {0, 1, 0}, 0.6);
  return log;
}
/// It took its roots along.
Drawing uprooted_redwood() {
  Drawing log(8, 7, 3);
  log.boulder({-7, 3, 0}, {0.9, 3.1, 2.9});
  for (int y = 2; y <= 3; ++y)
    for (int z = 0; z <= 1; ++z) log.limb({-7, y, z}, {8 - 2 * (y - 2) - z, y, z});
  for (const int x : {-4, -1, 1, 4}) log.fungus_beyond({x, x % 2 ? 2 : 3, 0}, {0, 0, x % 2 ? 1 : -1}, 0.8);
  log.fungus_beyond({-3, 3, 1}, {0, 1, 0}, 0.6);
  return log;
}

}  // namespace skytrove
