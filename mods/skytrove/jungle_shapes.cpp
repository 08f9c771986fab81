#include "skytrove/shapes.h"

// What stands in the paleo jungle: palms below, clubmosses above them, and coniferes over all.
namespace skytrove {
namespace {

constexpr Pos kAround[] = {{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}};

/// Fronds that spring from a palm's tip and hang over.
void fronds(Drawing& palm, Pos tip) {
  palm.leaf(tip + Pos{0, 1, 0});
  for (const Pos way : kAround) {
    palm.leaf(tip + way);
    palm.leaf(tip + Pos{2 * way.x, -1, 2 * way.z}, 0.8);
    palm.leaf(tip + Pos{way.x - way.z, 0, way.z + way.x}, 0.5);
  }
}

/// A tuft at the end of a clubmoss's twig, with its fruit.
void tuft(Drawing& moss, Pos tip) {
  for (const Pos way : kAround) moss.leaf(tip + way, 0.5);
  moss.disc(tip + Pos{0, 1, 0}, 2.3);
  moss.disc(tip + Pos{0, 2, 0}, 1.1);
  moss.leaf(tip + Pos{0, 3, 0}, 0.6);
}

/// Boughs on all sides that carry a plate of needles, drooping at the rim.
void tier(Drawing& tree, Pos middle, int x_reach, int z_reach) {
  for (const Pos way : kAround)
    tree.limb(middle, middle + Pos{way.x * (x_reach * 2 / 3), 0, way.z * (z_reach * 2 / 3)});
  for (int z = -z_reach; z <= z_reach; ++z)
    for (int x = -x_reach; x <= x_reach; ++x) {
      const double away = std::hypot(double(x) / x_reach, double(z) / z_reach);
      const double lobe = 0.78 + 0.26 * std::abs(std::cos(4 * std::atan2(z, x)));  // eight boughs
      if (away > lobe) continue;
      const double chance = away > lobe - 0.2 ? 0.6 : 1;
      if (away < 0.85) tree.leaf(middle + Pos{x, 0, z}, chance);
      if (away > 0.7) tree.leaf(middle + Pos{x, -1, z}, chance);
      if (away < 0.45) tree.leaf(middle + Pos{x, 1, z}, 0.8);
    }
}

}  // namespace

Drawing paleopalm() {
  Drawing palm(4, 10, 4);
  palm.limb({0, 0, 0}, {0, 4, 0});
  palm.limb({0, 4, 0}, {1, 8, 0});
  fronds(palm, {1, 8, 0});
  palm.may_lack(2);
  palm.may_lack(3);
  return palm;
}
Drawing high_paleopalm() {
  Drawing palm(4, 12, 4);
  palm.limb({0, 0, 0}, {0, 6, 0});
  palm.limb({0, 6, 0}, {1, 10, 1});
  fronds(palm, {1, 10, 1});
  palm.may_lack(3);
  palm.may_lack(4);
  palm.may_lack(5);
  return palm;
}
/// Two stems from one root.
Drawing twin_paleopalm() {
  Drawing palm(5, 9, 5);
  palm.limb({0, 0, 0}, {0, 2, 0});
  palm.limb({0, 2, 0}, {-2, 7, -1});
  palm.limb({0, 2, 0}, {2, 5, 1});
  fronds(palm, {-2, 7, -1});
  fronds(palm, {2, 5, 1});
  return palm;
}

/// A bare pole that forks and forks again.
Drawing clubmoss() {
  Drawing moss(4, 19, 2);
  moss.limb({0, 0, 0}, {0, 10, 0});
  moss.limb({0, 10, 0}, {-2, 13, 0});
  moss.limb({0, 10, 0}, {2, 12, 0});
  for (const auto& [from, tip] : {std::pair<Pos, Pos>{{-2, 13, 0}, {-3, 15, -1}},
                                  {{-2, 13, 0}, {-1, 15, 1}},
                                  {{2, 12, 0}, {3, 13, 1}},
                                  {{2, 12, 0}, {1, 14, -1}}}) {
    moss.limb(from, tip);
    tuft(moss, tip);
  }
  moss.hang(9, 0.3, 0.6);
  for (const int y : {3, 5, 7}) moss.may_lack(y);
  return moss;
}
Drawing high_clubmoss() {
  Drawing moss(5, 21, 5);
  moss.limb({0, 0, 0}, {0, 12, 0});
  moss.limb({0, 12, 0}, {0, 14, 3});
  moss.limb({0, 12, 0}, {0, 15, -2});
  for (const auto& [from, tip] : {std::pair<Pos, Pos>{{0, 14, 3}, {2, 16, 3}},
                                  {{0, 14, 3}, {-2, 15, 3}},
                                  {{0, 15, -2}, {3, 17, -2}},
                                  {{0, 15, -2}, {-2, 17, -3}}}) {
    moss.limb(from, tip);
    tuft(moss, tip);
  }
  moss.hang(11, 0.3, 0.6);
  for (const int y : {3, 5, 8}) moss.may_lack(y);
  return moss;
}
/// Forked low, a wide V.
Drawing wide_clubmoss() {
  Drawing moss(6, 15, 4);
  moss.limb({0, 0, 0}, {0, 4, 0});
  moss.limb({0, 4, 0}, {-4, 10, 1});
  moss.limb({0, 4, 0}, {3, 8, -1});
  for (const auto& [from, tip] : {std::pair<Pos, Pos>{{-4, 10, 1}, {-4, 11, 2}},
                                  {{-3, 9, 1}, {-2, 11, -1}},
                                  {{3, 8, -1}, {4, 10, -2}},
                                  {{3, 8, -1}, {3, 10, 2}}}) {
    moss.limb(from, tip);
    tuft(moss, tip);
  }
  moss.hang(6, 0.3, 0.6);
  moss.may_lack(2);
  return moss;
}

/// Tier over tier, wide below and narrow above.
Drawing conifere() {
  Drawing tree(7, 33, 8);
  tree.limb({0, 0, 0}, {0, 31, 0});
  for (const Pos way : kAround) tree.limb(way, way + Pos{0, way.x != 0 ? 9 : 6, 0});
  struct Tier {
    int y, reach;
  };
  for (const Tier t : {Tier{11, 7}, {16, 7}, {20, 6}, {24, 5}, {27, 4}, {30, 2}})
    tier(tree, {0, t.y, 0}, t.reach, t.reach + (t.reach == 7));
  tree.ball({0, 31, 0}, 1.4, 1);
  for (const int y : {5, 8, 10}) tree.may_lack(y);
  return tree;
}
/// Its tiers have lost boughs, now on this side and now on that.
Drawing old_conifere() {
  Drawing tree(7, 28, 7);
  tree.limb({0, 0, 0}, {0, 26, 0});
  for (const Pos way : kAround) tree.limb(way, way + Pos{0, way.z != 0 ? 7 : 4, 0});
  struct Tier {
    Pos middle;
    int reach;
  };
  for (const Tier& t : {Tier{{2, 10, 0}, 5}, {{-1, 13, -2}, 5}, {{-1, 16, 2}, 5}, {{1, 19, -1}, 4}, {{0, 22, 1}, 3}}) {
    tree.limb({0, t.middle.y, 0}, t.middle);
    tier(tree, t.middle, t.reach, t.reach);
  }
  tier(tree, {0, 25, 0}, 2, 2);
  tree.leaf({0, 27, 0});
  for (const int y : {4, 7}) tree.may_lack(y);
  return tree;
}

}  // namespace skytrove
