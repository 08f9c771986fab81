// Dragons and wyverns.
#include "web/bodies/plans.h"

namespace web {
namespace {

uint32_t between(uint32_t a, uint32_t b) { return (a >> 1 & 0x7f7f7f) + (b >> 1 & 0x7f7f7f); }

}  // namespace

Model dragon(Body b) {
  Sculptor& to = b.to;
  const Species& k = b.kind;
  const bool four = b.is("four_legs");
  const double s = b.s, leg = s * 0.42, wide = s * 0.4, len = s * 1.25, h = s * 0.32;
  const Coat hide = b.coat(), belly = to.coat("bands", k.face, k.face), spike = b.horn(),
             skin = to.coat("hide", k.wings == kSame ? k.other : between(k.other, k.wings));
  const double y = leg + s * 0.24;
  to.part(Role::trunk, {0, leg, 0});
  to.box({0, y, 0}, {wide * 0.84, s * 0.48, len}, hide),
      to.box({0, y + s * 0.02, len * 0.12}, {wide, s * 0.42, len * 0.66}, hide);
  to.box({0, y - s * 0.2, len * 0.06}, {wide * 0.7, s * 0.16, len * 0.9}, belly);
  for (int i = 0; i < 5; ++i)
    to.beam({0, y + s * 0.2, len * (0.4 - i * 0.2)}, {0, y + s * 0.38, len * (0.34 - i * 0.2)}, s * 0.05, s * 0.12,
            spike);
  for (const double front : {1.0, -1.0}) {
    if (front > 0 && !four) continue;
    to.pair([&](double side) {
      const Vec3 top{side * wide * 0.5, y, front * len * 0.36};
      to.part(Role::leg, top, 0, side * front > 0 ? 0 : 0.5);
      const Vec3 knee = top + Vec3{side * s * 0.04, -y * 0.48, front * -s * 0.02 + s * 0.05},
                 foot{top.x + side * s * 0.04, s * 0.05, top.z - s * 0.02};
      to.beam(top + Vec3{0, s * 0.08, 0}, knee, s * 0.18, s * 0.26, hide),
          to.beam(knee + Vec3{0, s * 0.04, 0}, foot, s * 0.12, s * 0.14, hide);
      to.box(foot + Vec3{0, -s * 0.01, s * 0.08}, {s * 0.18, s * 0.08, s * 0.28}, hide);
      for (const double x : {-1.0, 0.0, 1.0})
        to.box(foot + Vec3{x * s * 0.06, -s * 0.02, s * 0.25}, {s * 0.035, s * 0.05, s * 0.08}, spike);
    });
  }
  to.pair([&](double side) {
    const Vec3 root{side * wide * 0.42, y + s * 0.2, len * 0.26};
    const int arm = to.part(Role::wide_wing, root);
    const double span = s * 1.05;
    to.beam(root, root + Vec3{side * span, s * 0.1, s * 0.08}, s * 0.09, s * 0.09, hide);
    to.block(root + Vec3{side * span * 0.5, s * 0.04, -s * 0.36}, {side * span, s * 0.1, 0}, {0, s * 0.025, 0},
             {0, 0, s * 0.84}, skin);
    const Vec3 joint = root + Vec3{side * span, s * 0.1, s * 0.06};
    to.part(Role::wing_tip, joint, arm);
    to.beam(joint, joint + Vec3{side * span * 1.05, 0, -s * 0.3}, s * 0.06, s * 0.06, hide);
    to.block(joint + Vec3{side * span * 0.3, -s * 0.02, -s * 0.44}, {side * span * 0.62, 0, -s * 0.14},
             {0, s * 0.022, 0}, {0, 0, s * 0.72}, skin);
    to.block(joint + Vec3{side * span * 0.76, -s * 0.02, -s * 0.42}, {side * span * 0.4, 0, -s * 0.1}, {0, s * 0.02, 0},
             {0, 0, s * 0.4}, skin);
    to.beam(joint, joint + Vec3{side * s * 0.04, s * 0.02, s * 0.2}, s * 0.05, s * 0.05, spike);
  });
  Vec3 at{0, y + s * 0.04, -len * 0.46};
  int tail = 0;
  for (int i = 0; i < 4; ++i) {
    const Vec3 next = at + Vec3{0, i < 2 ? -s * 0.09 : s * 0.01, -s * 0.42};
    tail = to.part(Role::tail, at, tail);
    const double w = s * (0.3 - i * 0.066);
    to.beam(at + Vec3{0, 0, s * 0.05}, next, w, w * 1.05, hide);
    to.beam(at + Vec3{0, w * 0.4, -s * 0.1}, at + Vec3{0, w * 0.5 + s * 0.13, -s * 0.2}, s * 0.04, s * 0.1, spike);
    at = next;
  }
  if (!four) to.block(at, {s * 0.24, 0, s * 0.24}, {0, s * 0.04, 0}, {-s * 0.24, 0, s * 0.24}, spike);
  const Vec3 base{0, y + s * 0.1, len * 0.44}, bend = base + Vec3{0, s * 0.28, s * 0.34},
                                               end = bend + Vec3{0, s * 0.18, s * 0.32};
  const int neck = to.part(Role::neck, base);
  to.beam(base - Vec3{0, s * 0.05, s * 0.08}, bend, s * 0.24, s * 0.28, hide);
  const int upper = to.part(Role::neck, bend, neck);
  to.beam(bend - Vec3{0, s * 0.04, s * 0.03}, end, s * 0.18, s * 0.22, hide);
  for (const Vec3 p :
       {base + Vec3{0, s * 0.24, 0}, bend + Vec3{0, s * 0.08, -s * 0.1}, end + Vec3{0, s * 0.02, -s * 0.14}})
    to.beam(p, p + Vec3{0, s * 0.12, -s * 0.1}, s * 0.04, s * 0.08, spike);
  const Vec3 head = end + Vec3{0, h * 0.16, h * 0.2}, skull{h * 0.78, h * 0.66, h * 0.9};
  const int face = to.part(Role::head, end, upper);
  to.box(head, skull, hide);
  to.box(head + Vec3{0, -h * 0.04, h * 0.85}, {h * 0.54, h * 0.38, h * 0.95}, hide);
  to.box(head + Vec3{0, -h * 0.24, h * 0.82}, {h * 0.5, h * 0.07, h * 0.86}, b.plain(kIvory));
  to.part(Role::jaw, head + Vec3{0, -h * 0.3, 0}, face);
  to.block(head + Vec3{0, -h * 0.4, h * 0.56}, {h * 0.5, 0, 0}, {0, h * 0.17, 0}, {0, -h * 0.16, h * 1.2}, belly);
  to.go_on(face);
  to.pair([&](double side) {
    to.box(head + Vec3{side * h * 0.17, h * 0.18, h * 1.24}, {h * 0.12, h * 0.1, h * 0.16}, hide);
    b.taper({head + Vec3{side * h * 0.26, h * 0.28, -h * 0.3}, head + Vec3{side * h * 0.44, h * 0.62, -h * 0.75},
             head + Vec3{side * h * 0.46, h * 0.76, -h * 1.35}},
            h * 0.18, h * 0.11, spike);
  });
  if (k.eyes == k.color)  // shut
    to.pair([&](double side) {
      to.box(head + Vec3{side * skull.x * 0.5, h * 0.1, skull.z * 0.4}, {h * 0.05, h * 0.05, h * 0.24}, spike);
    });
  else
    b.eyes(head + Vec3{0, h * 0.14, 0}, skull, h * 0.2, 0x1b1718, k.eyes != kSame ? k.eyes : 0xd8e03c,
           four ? kGlows : 0);
  to.part(Role::seat, {0, y + s * 0.26, len * 0.28});
  to.part(Role::top, head + Vec3{0, h, 0});
  return std::move(to.model);
}

}  // namespace web
