// Snakes and frogs.
#include "web/bodies/plans.h"

namespace web {

Model snake(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, t = s * 0.085;
  const Coat skin = b.coat();
  constexpr int kPieces = 9;
  const double piece = s / kPieces;
  const bool hood = b.is("hood");
  to.part(Role::trunk, {0, t / 2, 0});
  for (int i = 0; i < kPieces; ++i) {
    // z runs from the head back to the tail, one piece at a time. The width is 0.9 t at the first
    // piece, 1.2 t for pieces 1 to 5, then 0.96, 0.72 and 0.48 t.
    const double z = s * 0.36 - i * piece, w = t * (i == 0 ? 0.9 : i > 5 ? 1.2 - (i - 5) * 0.24 : 1.2);
    // The last number falls by a sixth from piece to piece, so neighbours are never at the same
    // point of the wave.
    to.part(Role::wave, {0, t / 2, z}, 0, -i / 6.0);
    // A fifth longer than the spacing, so that neighbours overlap and no gap opens as they move.
    to.box({0, w * 0.5, z - piece / 2}, {w, w, piece * 1.2}, skin);
  }
  const Vec3 neck{0, t * 0.5, s * 0.36};
  to.part(Role::head, neck);
  // A kobra of size 1.5 lifts its head by 0.45, a viper of 1.1 by no more than 0.056.
  const double up = hood ? s * 0.3 : t * 0.6;
  const Vec3 head = neck + Vec3{0, up, hood ? s * 0.08 : piece * 0.9};
  to.beam(neck, head, t * 0.9, t * 0.9, skin);
  if (hood)
    to.block(neck + (head - neck) * 0.78, {t * 3.4, 0, 0}, {0, up * 0.55, up * 0.1}, {0, -t * 0.08, t * 0.5},
             to.coat("scales", b.kind.color, 0xd8c08a));
  const Vec3 skull{t * 1.4, t * 0.9, t * 2};
  to.box(head + Vec3{0, t * 0.1, t * 0.8}, skull, skin);
  b.eyes(head + Vec3{0, t * 0.3, t * 0.6}, skull, t * 0.36, 0x1b1718, 0xf0c030);
  to.box(head + Vec3{0, -t * 0.1, t * 2.3}, {t * 0.16, t * 0.08, t * 1.1}, b.plain(0xc22f3c));
  to.part(Role::top, head + Vec3{0, t * 4, 0});
  // The model is a member and not a local variable, so without the move it would be copied.
  return std::move(to.model);
}

Model frog(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, w = s * 0.9;
  const Coat skin = b.coat();
  to.part(Role::trunk, {0, s * 0.3, 0});
  to.beam({0, s * 0.26, -w * 0.46}, {0, s * 0.5, w * 0.3}, w * 0.8, s * 0.44, skin);
  to.box({0, s * 0.18, 0}, {w * 0.7, s * 0.24, w * 0.7}, b.plain(0xe6dfb0));
  to.pair([&](double side) {
    to.part(Role::leg, {side * w * 0.4, s * 0.3, -w * 0.3}, 0, 0.5);
    to.beam({side * w * 0.4, s * 0.3, -w * 0.36}, {side * w * 0.56, s * 0.32, w * 0.08}, w * 0.22, s * 0.3, skin);
    to.box({side * w * 0.56, s * 0.04, -w * 0.06}, {w * 0.26, s * 0.08, w * 0.5}, skin);
    // 0 here against 0.5 at the hind leg keeps the two legs of a side half a round apart.
    to.part(Role::leg, {side * w * 0.34, s * 0.36, w * 0.22}, 0, 0);
    to.beam({side * w * 0.34, s * 0.36, w * 0.22}, {side * w * 0.42, s * 0.03, w * 0.32}, w * 0.14, w * 0.14, skin);
    to.box({side * w * 0.44, s * 0.03, w * 0.4}, {w * 0.2, s * 0.06, w * 0.2}, skin);
  });
  to.part(Role::head, {0, s * 0.45, w * 0.25});
  to.box({0, s * 0.5, w * 0.42}, {w * 0.78, s * 0.36, w * 0.4}, skin);
  // At s 0.3, w is 0.27 and the band stands out from the head by 0.0077 on each side. Without
  // kApart it would be 0.0027, less than two colours need.
  to.box({0, s * 0.4, w * 0.42}, {w * 0.8 + 2 * kApart, s * 0.05, w * 0.42}, b.plain(0xe6dfb0));
  to.pair([&](double side) {
    to.box({side * w * 0.27, s * 0.74, w * 0.42}, {w * 0.24, s * 0.24, w * 0.24}, skin);
    to.block({side * w * 0.33, s * 0.76, w * 0.45}, {w * 0.16, 0, 0}, {0, s * 0.16, 0}, {0, 0, w * 0.22},
             to.coat("eye", kDark, 0xf0c030), true);
  });
  to.part(Role::top, {0, s * 1.6, 0});
  return std::move(to.model);
}

}  // namespace web
