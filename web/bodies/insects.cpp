// Insects, spiders and crabs, snails.
#include "web/bodies/plans.h"

namespace web {

// Builds the body along z, with the head in front and the rings behind, and then hangs legs and
// wings from it as moving parts. The traits choose the proportions first, so w, up and high settle
// nearly all the later places. b is the function's own copy and to refers into it, so the model
// can be moved out at the end.
Model insect(Body b) {
  Sculptor& to = b.to;
  // A slender body wins over a flat one if both are set. The flat one also gets half the height,
  // through high below.
  const double s = b.s, slim = b.is("slender") ? 0.12 : b.is("flat") ? 0.42 : 0.26, w = s * slim;
  const double up = s * (b.is("hovers") ? 0.5 : b.is("long_legs") ? 0.3 : 0.2);
  const Coat skin = b.coat(), dark = to.coat("plain", b.kind.face == kSame ? b.kind.color : b.kind.face),
             thin = b.plain(kDark);
  to.part(Role::trunk, {0, up, 0});
  const double high = b.is("flat") ? w * 0.5 : w;
  const bool thin_waist = b.is("waist");
  to.box({0, up, s * 0.08}, {w * (thin_waist ? 0.62 : 0.8), high * (thin_waist ? 0.66 : 0.9), s * 0.2}, dark);
  if (thin_waist) to.box({0, up, -s * 0.06}, {w * 0.24, high * 0.24, s * 0.12}, dark);
  // The hind part, ring by ring.
  const double from = thin_waist ? -0.08 : 0, length = b.is("slender") ? 0.62 : 0.42;
  constexpr int kRings = 5;
  for (int i = 0; i < kRings; ++i) {
    // With a waist, the hind part swells and then closes to a point: 0.59, 0.94, 0.97, 0.69 and
    // 0.08. This curve is fitted to five rings, and a sixth would have a negative size. Without a
    // waist, the rings shrink evenly from 1 to 0.84.
    const double round = thin_waist ? 1 - 0.16 * (i - 1.6) * (i - 1.6) : 1 - 0.04 * i, piece = length / kRings;
    to.box({0, up, s * (from - (i + 0.5) * piece)}, {w * round, high * round, s * piece * 1.02},
           b.kind.pattern != "bands" ? skin : b.plain(i % 2 ? b.kind.other : b.kind.color));
  }
  if (b.is("wing_cover")) {
    to.box({0, up + high * 0.45, -s * 0.16}, {w * 1.06, high * 0.3, s * 0.62}, skin);
    // The seam rises a little above the cover, or it would be buried in it.
    to.box({0, up + high * 0.48, -s * 0.16}, {w * 0.05, high * 0.32, s * 0.62}, thin);
  }
  for (int i = 0; i < 3; ++i)
    to.pair([&](double side) {
      const Vec3 root{side * w * 0.36, up - high * 0.2, s * (0.16 - i * 0.1)};
      // The front and hind legs of one side step with the middle leg of the other, so three feet
      // stay down while three move.
      to.part(Role::leg, root, 0, (i % 2 == 0) == (side > 0) ? 0 : 0.5);
      // Only the last pair is made for jumping: its knee is higher and farther back, and its thigh
      // is thicker and in the body's coat.
      const bool jumps = b.is("jumper") && i == 2;
      const Vec3 knee =
          root + Vec3{side * s * 0.16, s * (jumps ? 0.26 : 0.08), s * (0.08 - i * 0.1) * (jumps ? 1.6 : 1)};
      to.beam(root, knee, s * (jumps ? 0.06 : 0.035), s * (jumps ? 0.08 : 0.035), jumps ? skin : thin);
      // A hovering insect's feet hang 0.24 s below its body. Otherwise they are put on the ground
      // at height 0.
      to.beam(knee, {knee.x + side * s * 0.08, b.is("hovers") ? up - s * 0.24 : 0, knee.z - s * 0.03}, s * 0.028,
              s * 0.028, thin);
    });
  if (b.is("wings") || b.is("four_wings"))
    for (const double z : {0.1, -0.02}) {
      // The first round draws the front pair. The second pair needs four_wings, so plain wings
      // stop here.
      if (z < 0 && !b.is("four_wings")) break;
      to.pair([&](double side) {
        const Vec3 root{side * w * 0.3, up + high * 0.5, s * z};
        // Every wing is a part of its own, turning about its root on the back.
        to.part(Role::whirs, root);
        to.sheet(root + Vec3{0, 0, -s * 0.09}, {side * s * 0.56, s * 0.04, -s * 0.1}, {0, 0, s * 0.17},
                 b.plain(0xdfeaf0));
      });
    }
  to.part(Role::head, {0, up, s * 0.2});
  // The lower limit keeps a slender body from getting a tiny head: its width would give 0.096 s,
  // and 0.16 s is used.
  const double h = std::max(w * 0.8, s * 0.16);
  if (thin_waist) to.box({0, up, s * 0.2}, {w * 0.24, high * 0.24, s * 0.08}, dark);
  to.box({0, up, s * 0.2 + h * 0.4}, {h, h * (b.is("flat") ? 0.6 : 0.9), h * 0.8}, dark);
  if (b.is("jaws"))
    to.pair([&](double side) {
      to.beam({side * h * 0.34, up - h * 0.2, s * 0.2 + h * 0.7}, {side * h * 0.1, up - h * 0.2, s * 0.2 + h * 1.2},
              h * 0.16, h * 0.16, thin);
    });
  const double eye = h * (b.is("great_eyes") ? 0.6 : 0.28);
  to.pair([&](double side) {
    to.box({side * h * 0.42, up + h * 0.16, s * 0.2 + h * 0.6}, {eye, eye, eye},
           b.plain(b.is("great_eyes") ? 0x3fa06c : 0x171314));
    to.beam({side * h * 0.2, up + h * 0.4, s * 0.2 + h * 0.7}, {side * h * 0.7, up + h * 0.9, s * 0.2 + h * 1.9},
            s * 0.02, s * 0.02, thin);
  });
  // This is a thin beam pointing forwards and down from the head. In spider() the same trait
  // builds a tail instead.
  if (b.is("sting")) to.beam({0, up, s * 0.2 + h * 0.7}, {0, up - s * 0.16, s * 0.5}, s * 0.025, s * 0.025, thin);
  to.part(Role::top, {0, up + s, 0});
  return std::move(to.model);
}

// Shares one plan between several kinds: a middle body, eight legs and a head, with the abdomen,
// shell, tail and claws added by trait. The abdomen also sets the legs' reach, the height of the
// knees and the colour of the eyes, so it is more than a shape. As in insect(), the model is moved
// out of the function's own copy.
Model spider(Body b) {
  Sculptor& to = b.to;
  const Species& k = b.kind;
  const double s = b.s, up = s * 0.24, w = s * (b.is("carapace") ? 0.52 : 0.3);
  const Coat skin = b.coat(), limbs = to.coat("plain", k.color);
  to.part(Role::trunk, {0, up, 0});
  to.box({0, up, s * 0.06}, {w, s * 0.18, s * (b.is("carapace") ? 0.36 : 0.3)}, skin);
  if (b.is("abdomen")) {
    to.box({0, up + s * 0.05, -s * 0.28}, {s * 0.42, s * 0.32, s * 0.44}, skin);
    to.box({0, up + s * 0.2, -s * 0.28}, {s * 0.14, s * 0.06, s * 0.3}, b.plain(k.other));
  }
  if (b.is("whorl")) {
    // A shell that winds up to its tip.
    const Coat shell = b.plain(k.other), line = b.plain(0xa8765a);
    for (int i = 0; i < 5; ++i) {
      // The blocks shrink from 0.52 s to 0.12 s as they climb and move back, and the tilted edges
      // make the shell lean. A sixth would be only 0.02 s wide.
      const double size = s * (0.52 - i * 0.1);
      const Vec3 at{0, up + s * (0.14 + i * 0.09), -s * (0.12 + i * 0.09)};
      to.block(at, {size, 0, 0}, {0, size * 0.8, size * 0.4}, {0, -size * 0.3, size * 0.7}, i % 2 ? line : shell);
    }
  }
  if (b.is("fan_tail") || b.is("sting")) {
    for (int i = 0; i < 4; ++i)
      to.box({0, up - s * 0.01 * i, -s * (0.14 + i * 0.1)}, {w * (0.84 - i * 0.1), s * 0.15, s * 0.11}, skin);
    if (b.is("fan_tail"))
      for (const int side : {-1, 0, 1})
        to.block({side * s * 0.11, up - s * 0.05, -s * 0.6}, {s * 0.13, 0, 0}, {0, s * 0.03, 0},
                 {side * s * 0.06, 0, -s * 0.18}, limbs);
    if (b.is("sting")) {
      to.part(Role::tail, {0, up, -s * 0.5});
      // Arches up and forwards over the back, and the dark point then turns down, starting inside
      // the last piece.
      b.taper({{0, up, -s * 0.46},
               {0, up + s * 0.3, -s * 0.66},
               {0, up + s * 0.58, -s * 0.46},
               {0, up + s * 0.6, -s * 0.14}},
              s * 0.11, s * 0.09, skin);
      to.beam({0, up + s * 0.6, -s * 0.16}, {0, up + s * 0.44, -s * 0.02}, s * 0.05, s * 0.05, b.plain(kDark));
    }
  }
  for (int i = 0; i < 4; ++i)
    to.pair([&](double side) {
      // Spreads the legs from -0.75 to 0.75 radians in steps of 0.5. As out takes the negative
      // sine, the first pair points forwards and the last backwards.
      const double a = (i - 1.5) * 0.5, reach = s * (b.is("abdomen") ? 0.36 : 0.24);
      const Vec3 root{side * w * 0.45, up, s * (0.16 - i * 0.07)};
      const Vec3 out{side * std::cos(a), 0, -std::sin(a)};
      to.part(Role::leg, root, 0, (i % 2 == 0) == (side > 0) ? 0 : 0.5);
      const Vec3 knee = root + out * reach + Vec3{0, s * (b.is("abdomen") ? 0.2 : 0.08), 0};
      to.beam(root, knee, s * 0.05, s * 0.05, limbs);
      Vec3 foot = knee + out * (reach * 0.6);
      // Puts the foot on the ground however high the knee is. Without this it would stay at knee
      // height, because out is level.
      foot.y = 0;
      to.beam(knee, foot, s * 0.04, s * 0.04, limbs);
    });
  if (b.is("claws"))
    to.pair([&](double side) {
      const Vec3 root{side * w * 0.4, up, s * 0.2}, wrist{side * s * 0.34, up + s * 0.02, s * 0.42};
      to.part(Role::arm, root);
      to.beam(root, wrist, s * 0.07, s * 0.07, limbs);
      to.beam(wrist, wrist + Vec3{side * -s * 0.04, s * 0.02, s * 0.2}, s * 0.17, s * 0.12, limbs);
      // Two fingers begin 0.05 s either side of the hand's middle and close to 0.02 s at their
      // tips.
      for (const double x : {1.0, -1.0})
        to.beam(wrist + Vec3{side * -s * 0.04 + x * s * 0.05, s * 0.02, s * 0.2},
                wrist + Vec3{side * -s * 0.06 + x * s * 0.02, s * 0.02, s * 0.34}, s * 0.045, s * 0.06, limbs);
    });
  to.part(Role::head, {0, up, s * 0.2});
  if (b.is("stalks"))
    to.pair([&](double side) {
      to.box({side * s * 0.08, up + s * 0.16, s * 0.22}, {s * 0.03, s * 0.16, s * 0.03}, limbs);
      to.box({side * s * 0.08, up + s * 0.26, s * 0.22}, {s * 0.07, s * 0.07, s * 0.07}, b.plain(0x171314));
    });
  else
    for (int i = 0; i < 4; ++i)
      to.box({(i % 2 ? 1 : -1) * s * (i < 2 ? 0.05 : 0.11), up + s * (i < 2 ? 0.06 : 0.03), s * 0.215},
             {s * 0.05, s * 0.05, s * 0.03}, b.plain(b.is("abdomen") ? 0xc2281f : 0x171314));
  if (b.is("feelers"))
    to.pair([&](double side) {
      to.beam({side * s * 0.06, up + s * 0.05, s * 0.2}, {side * s * 0.3, up + s * 0.3, s * 0.95}, s * 0.02, s * 0.02,
              limbs);
    });
  to.part(Role::top, {0, up + s * 0.7, 0});
  return std::move(to.model);
}

// Builds the foot, a fixed shell and a head with two stalks. There are no legs, and the shell
// belongs to the trunk part, so it moves with the foot.
Model snail(Body b) {
  Sculptor& to = b.to;
  const double s = b.s;
  const Coat foot = b.coat();
  to.part(Role::trunk, {0, s * 0.1, 0});
  to.box({0, s * 0.08, 0}, {s * 0.3, s * 0.16, s * 1.0}, foot);
  // A round shell, ring in ring.
  const Vec3 hub{0, s * 0.48, -s * 0.1};
  // As the rings get smaller they get wider, so each one shows on both sides of the one before.
  for (const auto& [wide, size] : {std::pair{0.3, 0.68}, {0.38, 0.48}, {0.46, 0.28}, {0.52, 0.12}}) {
    // Picks the colour by comparing with the exact widths in the list above, so a width changed
    // there must be changed here too.
    const Coat ring = wide == 0.3 || wide == 0.46 ? b.plain(b.kind.other) : b.plain(0xd8a868);
    to.box(hub, {s * wide, s * size, s * size * 0.66}, ring);
    // The same box with height and depth exchanged rounds the ring off. The 0.98 keeps the side
    // faces of the two from coinciding.
    to.box(hub, {s * wide * 0.98, s * size * 0.66, s * size}, ring);
  }
  to.part(Role::head, {0, s * 0.12, s * 0.4});
  to.box({0, s * 0.2, s * 0.48}, {s * 0.26, s * 0.28, s * 0.2}, foot);
  to.pair([&](double side) {
    to.beam({side * s * 0.08, s * 0.3, s * 0.5}, {side * s * 0.14, s * 0.58, s * 0.6}, s * 0.04, s * 0.04, foot);
    to.box({side * s * 0.14, s * 0.6, s * 0.6}, {s * 0.08, s * 0.08, s * 0.08}, b.plain(kDark));
  });
  to.part(Role::top, {0, s * 1.2, 0});
  return std::move(to.model);
}

}  // namespace web
