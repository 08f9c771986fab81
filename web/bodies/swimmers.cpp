// Fish and whales, seals, rays, squids.
#include "web/bodies/plans.h"

namespace web {

// Lengths are shares of s and run along z with the head at +z; heights are shares of high and are
// centred on y. The seahorse branch leaves early with its own tail and head and without a seat, so
// later additions to the common body don't reach it.
Model fish(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  const double s = b.s, wide = k.wide * s, high = k.head * s, fluke = b.is("fluke") ? 1 : 0;
  // Fins take the body's colour for a belly pattern, for flukes, or when the second colour is 0;
  // otherwise they take that second colour.
  const Coat skin = b.coat(), fin = to.coat("plain", k.pattern == "belly" || fluke ? k.color
                                                     : k.other == 0                ? k.color
                                                                                   : k.other);
  // The trunk is high tall, so a middle at 0.7 of that leaves its underside at 0.2 high above the
  // ground and its back at 1.2 high, where the seat is put later.
  const double y = high * 0.7;
  to.part(Role::trunk, {0, y, 0});
  if (b.is("upright")) {  // a seahorse
    const double h = s * 0.24;
    to.beam({0, s * 0.3, 0}, {0, s * 0.74, s * 0.03}, wide, wide * 1.3, skin);
    to.beam({0, s * 0.42, s * 0.02}, {0, s * 0.62, s * 0.05}, wide * 0.9, wide * 1.9, skin);
    to.box({0, s * 0.5, -s * 0.16}, {0.01, s * 0.2, s * 0.12}, fin);
    to.part(Role::tail, {0, s * 0.3, 0});
    b.taper({{0, s * 0.32, 0}, {0, s * 0.14, -s * 0.04}, {0, s * 0.03, s * 0.05}, {0, s * 0.08, s * 0.14}}, wide * 0.8,
            wide * 0.5, skin);
    to.part(Role::head, {0, s * 0.76, 0});
    to.box({0, s * 0.84, s * 0.05}, {h * 0.7, h * 0.8, h}, skin);
    to.box({0, s * 0.81, s * 0.24}, {h * 0.34, h * 0.34, h * 0.9}, skin);
    to.box({0, s * 0.97, s * 0.02}, {h * 0.2, h * 0.4, h * 0.3}, fin);
    b.eyes({0, s * 0.86, s * 0.05}, {h * 0.7, h, h}, h * 0.24);
    to.part(Role::top, {0, s * 1.1, 0});
    // The sculptor is only referred to here and its model is a member, so a plain return would
    // copy it. After the move it must not be built upon.
    return std::move(to.model);
  }
  // The boxes narrow towards the nose and overlap: this one ends at 0.31 s, the next spans 0.24 to
  // 0.44 s and the snout 0.37 to 0.51 s. Moving one alone can open a gap.
  to.box({0, y, s * 0.06}, {wide, high, s * 0.5}, skin);
  to.box({0, y, s * 0.34}, {wide * 0.8, high * 0.76, s * 0.2}, skin);
  if (!b.is("melon")) to.box({0, y - high * 0.06, s * 0.44}, {wide * 0.55, high * 0.46, s * 0.14}, skin);
  if (b.is("melon")) {
    to.box({0, y + high * 0.12, s * 0.42}, {wide * 0.66, high * 0.6, s * 0.14}, skin);
    to.box({0, y - high * 0.22, s * 0.5}, {wide * 0.4, high * 0.16, s * 0.1}, skin);
  }
  // At 0.66 of the width this is broader than the snout's 0.55, so it shows on both sides; were it
  // narrower, it would vanish inside.
  if (b.is("jaws")) to.box({0, y - high * 0.26, s * 0.44}, {wide * 0.66, high * 0.1, s * 0.1}, b.plain(kIvory));
  if (b.is("whiskers")) to.box({0, y - high * 0.2, s * 0.52}, {wide * 0.5, high * 0.24, s * 0.06}, b.plain(0xb8a898));
  // The lower bound keeps the eyes of slim kinds from shrinking away: with high at 0.2 s, 0.035 s
  // wins over 0.022 s.
  b.eyes({0, y + high * 0.12, s * 0.34}, {wide * 0.82, 0, s * 0.12}, std::max(s * 0.035, high * 0.11));
  if (!fluke) {
    const double big = b.is("great_fin") ? 1.5 : 1;
    // The fin's middle rises with big, so its root stays sunk in the back: a plain one spans 0.45
    // to 0.95 high above y, a great one 0.425 to 1.175. Its thickness stops shrinking once s is
    // below 0.8.
    to.block({0, y + high * 0.5 + high * 0.2 * big, -s * 0.02}, {std::max(0.012, s * 0.015), 0, 0},
             {0, high * 0.5 * big, -high * 0.3 * big}, {0, 0, s * 0.2}, fin);
  }
  to.pair([&](double side) {
    to.part(Role::fin, {side * wide * 0.48, y - high * 0.22, s * 0.14});
    const double l = s * (fluke || b.is("great_fin") ? 0.24 : 0.14);
    // The middle lies 0.4 l out from the body's side and half the length is 0.5 l, so a tenth of
    // the fin is buried in the body.
    to.block({side * (wide * 0.5 + l * 0.4), y - high * 0.3, s * 0.1}, {side * l, -l * 0.3, -l * 0.5},
             {0, std::max(0.012, s * 0.015), 0}, {0, 0, l * 0.6}, fin);
  });
  const int tail = to.part(Role::tail, {0, y, -s * 0.18});
  to.box({0, y, -s * 0.26}, {wide * 0.62, high * 0.6, s * 0.22}, skin);
  // The first tail's number is given as parent, so this end piece and the fin after it follow the
  // front of the tail as well as their own joint.
  to.part(Role::tail, {0, y, -s * 0.36}, tail);
  to.box({0, y, -s * 0.38}, {wide * 0.34, high * 0.34, s * 0.12}, skin);
  if (fluke)
    to.pair([&](double side) {
      // Flukes lie flat and meet in the middle, each reaching from 0 to 0.2 s sideways. The other
      // fishes get two upright lobes instead, the lower one 0.85 as long.
      to.block({side * s * 0.1, y, -s * 0.5}, {side * s * 0.2, 0, -s * 0.06}, {0, s * 0.03, 0}, {0, 0, s * 0.13}, fin);
    });
  else
    for (const double up : {1.0, -0.85})
      to.block({0, y + up * high * 0.3, -s * 0.49}, {std::max(0.012, s * 0.015), 0, 0},
               {0, up * high * 0.62, -s * 0.08}, {0, 0, s * 0.11}, fin);
  to.part(Role::seat, {0, y + high * 0.5, 0});
  to.part(Role::top, {0, y + high * 1.1, 0});
  return std::move(to.model);
}

Model seal(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  const double s = b.s, w = k.wide * s, h = k.head * s;
  const Coat skin = b.coat(), plain = to.coat("fur", k.color);
  to.part(Role::trunk, {0, w * 0.4, 0});
  to.beam({0, w * 0.42, -s * 0.28}, {0, w * 0.56, s * 0.26}, w, w * 0.8, skin);
  // Thinner but longer than the beam before, this one sticks out 0.08 s at both ends and so rounds
  // the body off.
  to.beam({0, w * 0.42, -s * 0.36}, {0, w * 0.6, s * 0.34}, w * 0.78, w * 0.6, skin);
  to.pair([&](double side) {
    to.part(Role::leg, {side * w * 0.45, w * 0.3, s * 0.16}, 0, side > 0 ? 0 : 0.5);
    to.block({side * w * 0.72, w * 0.12, s * 0.1}, {side * w * 0.6, -w * 0.14, -w * 0.2}, {0, w * 0.08, 0},
             {0, 0, w * 0.36}, to.coat("plain", k.other));
  });
  to.part(Role::tail, {0, w * 0.35, -s * 0.34});
  to.box({0, w * 0.34, -s * 0.42}, {w * 0.5, w * 0.42, s * 0.18}, skin);
  to.pair([&](double side) {
    to.block({side * w * 0.24, w * 0.2, -s * 0.56}, {w * 0.3, 0, 0}, {0, w * 0.1, 0}, {side * w * 0.16, 0, -s * 0.18},
             to.coat("plain", k.other));
  });
  to.part(Role::head, {0, w * 0.62, s * 0.3});
  to.beam({0, w * 0.55, s * 0.26}, {0, w * 0.95, s * 0.42}, h * 0.9, h * 0.9, plain);
  const Vec3 head{0, w * 0.98, s * 0.45}, skull{h * 0.8, h * 0.74, h * 0.8};
  to.box(head, skull, plain);
  to.box(head + Vec3{0, -h * 0.12, h * 0.5}, {h * 0.52, h * 0.4, h * (b.is("jaws") ? 0.66 : 0.36)},
         b.plain(b.is("jaws") ? 0xcfd4d8 : 0xc9c8c6));
  // The nose follows the length of the snout: that ends at 0.83 h with jaws and at 0.68 h without,
  // and in both cases the nose stands out 0.04 h. Change the two together.
  to.box(head + Vec3{0, h * 0.06, h * (b.is("jaws") ? 0.84 : 0.69)}, {h * 0.18, h * 0.12, h * 0.06}, b.plain(kDark));
  b.eyes({0, head.y + h * 0.12, head.z}, skull, h * 0.2);
  to.part(Role::top, head + Vec3{0, h, 0});
  return std::move(to.model);
}

Model ray(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, t = s * 0.09;
  const Coat skin = b.coat();
  to.part(Role::trunk, {0, t, 0});
  to.box({0, t, s * 0.02}, {s * 0.4, t * 1.6, s * 0.56}, skin);
  to.box({0, t, s * 0.32}, {s * 0.22, t * 1.2, s * 0.12}, skin);
  to.pair([&](double side) {
    to.part(Role::sail, {side * s * 0.18, t, 0});
    to.box({side * s * 0.3, t, s * 0.02}, {s * 0.26, t * 0.8, s * 0.46}, skin);
    to.box({side * s * 0.46, t, -s * 0.02}, {s * 0.14, t * 0.5, s * 0.26}, skin);
    // Back to the trunk, or the dark box on the back would belong to the sail and move with it.
    to.go_on(0);
    to.box({side * s * 0.1, t * 2, s * 0.2}, {s * 0.07, t * 0.7, s * 0.08}, b.plain(kDark));
  });
  to.part(Role::tail, {0, t, -s * 0.25});
  to.beam({0, t, -s * 0.24}, {0, t, -s * 0.6}, s * 0.06, t * 0.7, skin);
  to.beam({0, t, -s * 0.58}, {0, t, -s * 1.05}, s * 0.03, t * 0.4, skin);
  to.part(Role::top, {0, t * 5, 0});
  return std::move(to.model);
}

Model squid(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, w = s * 0.3;
  const Coat skin = b.coat();
  to.part(Role::trunk, {0, w * 0.6, 0});
  to.box({0, w * 0.6, -s * 0.14}, {w, w, s * 0.5}, skin);
  to.box({0, w * 0.6, -s * 0.44}, {w * 0.6, w * 0.6, s * 0.14}, skin);
  to.pair([&](double side) {
    to.block({side * w * 0.62, w * 0.6, -s * 0.4}, {side * w * 0.7, 0, -w * 0.3}, {0, s * 0.03, 0}, {0, 0, s * 0.2},
             skin);
  });
  to.box({0, w * 0.6, s * 0.18}, {w * 0.76, w * 0.76, s * 0.16}, skin);
  b.eyes({0, w * 0.66, s * 0.18}, {w * 0.82, 0, s * 0.1}, w * 0.3, 0x1b1718, kSnow);
  for (int i = 0; i < 8; ++i) {
    // Steps of an eighth of a turn, shifted by about half a step, so that no arm lies straight up,
    // down or sideways. Arms 0 and 4, opposite each other, are the long ones: 0.6 s against 0.36
    // s.
    const double a = i * 3.14159 / 4 + 0.39;
    const Vec3 root{std::cos(a) * w * 0.26, w * 0.6 + std::sin(a) * w * 0.26, s * 0.26};
    to.part(Role::wave, root, 0, i / 8.0);
    to.beam(root, root + Vec3{std::cos(a) * w * 0.2, std::sin(a) * w * 0.2, s * (i % 4 == 0 ? 0.6 : 0.36)}, w * 0.14,
            w * 0.14, skin);
  }
  to.part(Role::top, {0, w * 1.8, 0});
  return std::move(to.model);
}

}  // namespace web
