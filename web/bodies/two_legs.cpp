// On two legs with a long tail behind: dinosaurs and kangaroos.
#include "web/bodies/plans.h"

namespace web {

// Each to.part call comes before the beams and boxes meant for it, so keep that order when adding
// shapes. The ground is at y 0 and the nose looks to +z.
Model two_legs(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  // What the legs leave of s is the depth of the trunk: s 2 with k.leg 0.6 gives leg 1.2 and deep
  // 0.8.
  const double s = b.s, leg = k.leg * s, deep = s - leg, wide = k.wide * s, len = k.length * s, h = k.head * s;
  const Coat hide = b.coat(), bare = b.legs();
  const bool upright = b.is("upright");
  to.part(Role::trunk, {0, leg, 0});
  const Vec3 hip{0, leg + deep * 0.35, -len * 0.12}, chest = hip + slope(upright ? 62 : 14) * (len * 0.62);
  to.beam(hip - slope(upright ? 62 : 14) * (len * 0.2), chest, wide, deep * (upright ? 0.85 : 0.9), hide);
  to.beam(hip, chest + slope(upright ? 62 : 14) * (len * 0.12), wide * 0.8, deep * 0.66, hide);
  to.pair([&](double side) {
    const Vec3 top{side * wide * 0.52, hip.y + deep * 0.05, hip.z};
    // The condition reads (side > 0 || upright): upright bodies give both legs 0, while others
    // give 0.5 to the leg on the negative side.
    to.part(Role::leg, top, 0, side > 0 || upright ? 0 : 0.5);
    // The knee lies before the hip and the heel behind it, which bends the leg twice. The knee is
    // 0.46 of the way down, the heel at 0.24 of the leg's height.
    const Vec3 knee = top + Vec3{0, -top.y * 0.46, s * 0.1}, heel = Vec3{top.x, leg * 0.24, top.z - s * 0.1};
    to.beam(top + Vec3{0, deep * 0.15, 0}, knee, wide * 0.42, s * 0.22, bare);
    to.beam(knee + Vec3{0, s * 0.03, 0}, heel, wide * 0.26, s * 0.12, bare);
    to.beam(heel, {top.x, s * 0.03, top.z + s * 0.02}, wide * 0.2, s * 0.08, bare);
    to.box({top.x, s * 0.025, top.z + s * 0.1}, {wide * 0.36, s * 0.05, s * (upright ? 0.3 : 0.22)}, bare);
    // The foot ends at s * 0.21 and the dark strip begins at s * 0.205, so the two overlap and
    // leave no gap.
    if (!upright) to.box({top.x, s * 0.025, top.z + s * 0.23}, {wide * 0.3, s * 0.04, s * 0.05}, b.plain(kDark));
    const Vec3 shoulder = chest + Vec3{side * wide * 0.5, -deep * 0.18, 0};
    to.part(Role::arm, shoulder);
    // "long_arms" is asked first and so wins over upright.
    const double arm = s * (b.is("long_arms") ? 0.26 : upright ? 0.24 : 0.13);
    to.beam(shoulder, shoulder + Vec3{0, -arm * 0.7, arm * 0.3}, s * 0.06, s * 0.06, bare);
    to.beam(shoulder + Vec3{0, -arm * 0.7, arm * 0.3}, shoulder + Vec3{0, -arm * 0.8, arm * 0.85}, s * 0.05, s * 0.05,
            bare);
  });
  const Vec3 root = hip + Vec3{0, deep * 0.1, -len * 0.16};
  to.part(Role::tail, root);
  // Added to the root's height, so a negative value sinks: an upright body with its root at 1.0
  // has c2 at 0.2, near the ground. Other tails rise a little.
  const double drop = upright ? -root.y * 0.8 : deep * 0.15;
  const Vec3 a = root + Vec3{0, drop * 0.5, -len * 0.42}, c2 = root + Vec3{0, drop, -len * 0.95};
  to.beam(root + Vec3{0, 0, len * 0.1}, a, wide * 0.62, deep * 0.52, hide);
  to.beam(a + Vec3{0, 0, s * 0.03}, c2, wide * 0.36, deep * 0.3, hide);
  // Passes the index of the model's last entry, here the one for the root of the tail. Opening
  // another part in between would hang the tip on that one.
  to.part(Role::tail, c2, int(to.model.size()) - 1);
  to.beam(c2 + Vec3{0, 0, s * 0.03}, c2 + Vec3{0, 0, -len * 0.5}, wide * 0.18, deep * 0.16, hide);

  const Vec3 base = chest, end = base + slope(k.lift) * (k.neck * s + deep * 0.2);
  to.part(Role::head, base);
  // The pattern "belly" goes before k.face. With it the neck takes this coat too; otherwise the
  // neck keeps the hide.
  const Coat skin = k.pattern == "belly" ? to.coat("fur", k.color) : k.face == kSame ? hide : b.face();
  to.beam(base - slope(k.lift) * (s * 0.08), end, wide * 0.56, deep * 0.46, k.pattern == "belly" ? skin : hide);
  const Vec3 head = end + Vec3{0, h * 0.12, h * 0.2}, skull{h * 0.6, h * 0.62, h * 0.7};
  to.box(head, skull, skin);
  // Half the skull's depth of h * 0.7, thus its front face. The boxes of the snout begin h * 0.02
  // behind it.
  const double front = head.z + h * 0.35, l = k.snout * h;
  if (b.is("jaws")) {
    to.box({0, head.y + h * 0.02, front + l / 2 - h * 0.02}, {h * 0.48, h * 0.36, l}, skin);
    to.box({0, head.y - h * 0.19, front + l / 2 - h * 0.04}, {h * 0.44, h * 0.07, l * 0.94}, b.plain(kIvory));
    // The third vector runs forward and down, so the lower jaw hangs open below the teeth.
    to.block({0, head.y - h * 0.33, front + l * 0.3}, {h * 0.42, 0, 0}, {0, h * 0.16, 0}, {0, -h * 0.12, l * 1.1},
             skin);
  } else {
    to.box({0, head.y - h * 0.1, front + l / 2 - h * 0.02}, {h * 0.4, h * 0.36, l}, skin);
    to.box({0, head.y - h * (b.is("beaked") ? 0.1 : 0.0), front + l},
           {h * (b.is("beaked") ? 0.34 : 0.18), h * (b.is("beaked") ? 0.3 : 0.14), h * 0.1},
           b.plain(b.is("beaked") ? 0xd8c08a : kDark));
  }
  b.eyes({0, head.y + h * 0.14, head.z}, skull, h * 0.14, 0x1b1718, upright ? 0x1b1718 : 0xe0b83c);
  if (b.is("long_ears"))
    to.pair([&](double side) {
      to.beam(head + Vec3{side * h * 0.2, h * 0.26, -h * 0.14}, head + Vec3{side * h * 0.34, h * 0.95, -h * 0.24},
              h * 0.22, h * 0.08, skin);
    });
  if (b.is("brow_horns"))
    to.pair([&](double side) {
      to.beam(head + Vec3{side * h * 0.2, h * 0.26, h * 0.1}, head + Vec3{side * h * 0.5, h * 0.56, h * 0.06}, h * 0.14,
              h * 0.14, b.horn());
    });
  if (b.is("crest")) to.box(head + Vec3{0, h * 0.46, h * 0.12}, {h * 0.1, h * 0.4, h * 0.6}, b.horn());
  if (b.is("tube_crest"))
    to.beam(head + Vec3{0, h * 0.2, h * 0.2}, head + Vec3{0, h * 0.8, -h * 1.25}, h * 0.2, h * 0.22, b.horn());
  // At height s, where leg and deep add up to the top of the trunk.
  to.part(Role::seat, {0, s, -len * 0.05});
  to.part(Role::top, head + Vec3{0, h * 0.7, 0});
  // The model is a member reached through a reference, so without the move it would be copied. The
  // sculptor's model is spent afterwards.
  return std::move(to.model);
}

}  // namespace web
