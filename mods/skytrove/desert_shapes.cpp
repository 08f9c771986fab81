#include "skytrove/shapes.h"

// What stands in the paleo desert.
namespace skytrove {
namespace {

constexpr auto kHardBed = Drawing::leaves;  // a rock's second stone

/// An arm of a joshua, and the tuft in which it ends.
void arm(Drawing& joshua, Pos from, Pos elbow, Pos tip) {
  joshua.limb(from, elbow);
  joshua.limb(elbow, tip);
  joshua.leaf(tip + Pos{0, 1, 0});
  for (const Pos way : {Pos{1, 0, 0}, Pos{0, 0, 1}, Pos{-1, 0, 0}, Pos{0, 0, -1}}) {
    joshua.leaf(tip + way, 0.85);
    joshua.leaf(tip + way + Pos{0, 1, 0}, 0.3);
  }
}

}  // namespace

Drawing joshua() {
  Drawing tree(5, 12, 5);
  tree.limb({0, 0, 0}, {0, 6, 0});
  arm(tree, {0, 5, 0}, {3, 5, 0}, {3, 9, 0});
  arm(tree, {0, 6, 0}, {-2, 6, 0}, {-2, 10, 0});
  arm(tree, {0, 6, 0}, {0, 6, 3}, {0, 7, 3});
  arm(tree, {0, 6, 0}, {0, 7, -2}, {0, 8, -3});
  for (const int y : {2, 4}) tree.may_lack(y);
  return tree;
}
/// Young, with a single arm.
Drawing young_joshua() {
  Drawing tree(3, 9, 3);
  arm(tree, {0, 0, 0}, {0, 5, 0}, {0, 7, 0});
  arm(tree, {0, 4, 0}, {2, 4, 0}, {2, 5, 0});
  tree.may_lack(2);
  return tree;
}
Drawing forked_joshua() {
  Drawing tree(3, 11, 3);
  tree.limb({0, 0, 0}, {0, 5, 0});
  arm(tree, {0, 4, 0}, {2, 4, 0}, {2, 7, 0});
  arm(tree, {0, 5, 0}, {-1, 5, 0}, {-2, 9, 0});
  arm(tree, {0, 5, 0}, {0, 5, 2}, {0, 6, 2});
  arm(tree, {0, 5, 0}, {0, 6, -1}, {0, 7, -2});
  for (const int y : {2, 3}) tree.may_lack(y);
  return tree;
}

/// A parasol: boughs like ribs under one wide dome.
Drawing paleopine() {
  Drawing pine(5, 16, 5);
  pine.limb({0, 0, 0}, {0, 12, 0});
  for (const Pos rib : {Pos{3, 12, 0}, Pos{2, 12, 3}, Pos{-2, 12, 2}, Pos{-3, 12, -1}, Pos{0, 12, -3}})
    pine.limb({0, 9, 0}, rib);
  pine.cushion({0, 12, 0}, 5.7, 2);
  for (const int y : {3, 5, 6}) pine.may_lack(y);
  return pine;
}

/// Rocks that stick out of the sand, their lowest four layers in it. The hard bed on top wears last.
Drawing sandstone_arch() {
  Drawing rock(6, 11, 2);
  rock.boulder({-4, 2, 0}, {2.1, 6, 1.9});
  rock.boulder({4, 3, 0}, {2.3, 6, 2.1});
  rock.boulder({0, 8, 0}, {5.2, 1.9, 1.5});
  return rock;
}
Drawing mushroom_rocks() {
  Drawing rock(5, 12, 4);
  rock.boulder({-1, 2, 0}, {3.4, 3.2, 3});
  rock.boulder({-1, 5, 0}, {1.5, 5, 1.4});
  rock.boulder({-1, 10, 0}, {3.2, 1.6, 2.9}, kHardBed);
  rock.boulder({3, 3, 2}, {1.3, 5, 1.3});
  rock.boulder({3, 7, 2}, {2, 1.1, 2}, kHardBed);
  return rock;
}
Drawing table_rock() {
  Drawing rock(7, 9, 5);
  const double wide[] = {6.9, 6.9, 6.6, 6.6, 5.4, 5.2, 4.9, 4.9, 4.7};
  for (int y = 0; y < 9; ++y)
    rock.boulder({0, y, 0}, {wide[y], 0.9, wide[y] * 0.68}, y == 5 || y == 8 ? kHardBed : Drawing::trunk);
  return rock;
}
/// Thin walls side by side.
Drawing rock_fins() {
  Drawing rock(5, 10, 6);
  rock.boulder({-4, 2, 1}, {1.1, 5, 3.6});
  rock.boulder({-1, 3, -1}, {1.2, 6.7, 4.8});
  rock.boulder({3, 2, 0}, {1.4, 4.6, 4.2});
  return rock;
}

}  // namespace skytrove
