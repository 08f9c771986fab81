// Dragons and wyverns.
#include "web/bodies/plans.h"

namespace web {
namespace {

// Averages two 0xRRGGBB colours channel by channel. Halving first and masking with 0x7f7f7f drops
// the bit that each channel would spill into its neighbour, so the sum cannot carry: 0x204060 and
// 0x406080 give 0x305070. Odd channels round down.
uint32_t between(uint32_t a, uint32_t b) { return (a >> 1 & 0x7f7f7f) + (b >> 1 & 0x7f7f7f); }

// Builds the model in one pass of run(). The measures, coats and neck points are fixed at
// construction, in the order they are declared, so a field may use only those above it. run()
// moves the model out at the end, so call it once per object.
class Dragon : public Body {
 public:
  explicit Dragon(const Body& body) : Body(body) {}
  const bool four = is("four_legs");
  // The trunk's middle lies at 0.66 s, and its main box is 0.48 s high, so its underside meets the
  // leg height of 0.42 s exactly.
  const double leg = s * 0.42, wide = s * 0.4, len = s * 1.25, h = s * 0.32, y = leg + s * 0.24;
  const Coat hide = coat(), belly = to.coat("bands", kind.face, kind.face), spike = horn(),
             skin = to.coat("hide", kind.wings == kSame ? kind.other : between(kind.other, kind.wings));
  // Along the neck, to the head's middle.
  const Vec3 base{0, y + s * 0.1, len * 0.44}, bend = base + Vec3{0, s * 0.28, s * 0.34},
                                               nape = bend + Vec3{0, s * 0.18, s * 0.32},
                                               c = nape + Vec3{0, h * 0.16, h * 0.2};

  Model run() {
    trunk();
    if (four) to.pair([&](double side) { limb(side, 1); });
    to.pair([&](double side) { limb(side, -1); });
    to.pair([&](double side) { wing(side); });
    tail();
    // The neck must be built first, because the head hangs on the part number it returns.
    head(neck());
    to.part(Role::seat, {0, y + s * 0.26, len * 0.28});
    to.part(Role::top, c + Vec3{0, h, 0});
    return std::move(to.model);
  }

 private:
  void trunk() {
    to.part(Role::trunk, {0, leg, 0});
    to.box({0, y, 0}, {wide * 0.84, s * 0.48, len}, hide);
    to.box({0, y + s * 0.02, len * 0.12}, {wide, s * 0.42, len * 0.66}, hide);
    to.box({0, y - s * 0.2, len * 0.06}, {wide * 0.7, s * 0.16, len * 0.9}, belly);
    for (int i = 0; i < 5; ++i)
      to.beam({0, y + s * 0.2, len * (0.4 - i * 0.2)}, {0, y + s * 0.38, len * (0.34 - i * 0.2)}, s * 0.05, s * 0.12,
              spike);
  }

  void limb(double side, double front) {
    const Vec3 top{side * wide * 0.5, y, front * len * 0.36};
    // Legs on a diagonal share an offset and the other diagonal is half a cycle away. With hind
    // legs alone, the same rule makes left and right alternate.
    to.part(Role::leg, top, 0, side * front > 0 ? 0 : 0.5);
    const Vec3 knee = top + Vec3{side * s * 0.04, -y * 0.48, front * -s * 0.02 + s * 0.05},
               foot{top.x + side * s * 0.04, s * 0.05, top.z - s * 0.02};
    to.beam(top + Vec3{0, s * 0.08, 0}, knee, s * 0.18, s * 0.26, hide);
    to.beam(knee + Vec3{0, s * 0.04, 0}, foot, s * 0.12, s * 0.14, hide);
    // The foot's middle is at 0.04 s and it is 0.08 s high, so the sole rests at height 0.
    to.box(foot + Vec3{0, -s * 0.01, s * 0.08}, {s * 0.18, s * 0.08, s * 0.28}, hide);
    for (const double x : {-1.0, 0.0, 1.0})
      to.box(foot + Vec3{x * s * 0.06, -s * 0.02, s * 0.25}, {s * 0.035, s * 0.05, s * 0.08}, spike);
  }

  void wing(double side) {
    const Vec3 root{side * wide * 0.48, y + s * 0.27, len * 0.26};
    const int arm = to.part(Role::wide_wing, root);
    const double span = s * 1.05;
    to.beam(root, root + Vec3{side * span, s * 0.1, s * 0.08}, s * 0.09, s * 0.09, hide);
    to.block(root + Vec3{side * span * 0.5, s * 0.04, -s * 0.36}, {side * span, s * 0.1, 0}, {0, s * 0.025, 0},
             {0, 0, s * 0.84}, skin);
    const Vec3 joint = root + Vec3{side * span, s * 0.1, s * 0.06};
    // The tip hangs on the arm part, so it follows the arm and can also bend at the joint.
    to.part(Role::wing_tip, joint, arm);
    to.beam(joint, joint + Vec3{side * span * 1.05, 0, -s * 0.3}, s * 0.06, s * 0.06, hide);
    // The two skins of the tip overlap: this one runs to 0.61 of the span and the next starts at
    // 0.56.
    to.block(joint + Vec3{side * span * 0.3, -s * 0.01, -s * 0.44}, {side * span * 0.62, 0, -s * 0.14},
             {0, s * 0.022, 0}, {0, 0, s * 0.72}, skin);
    to.block(joint + Vec3{side * span * 0.76, -s * 0.01, -s * 0.42}, {side * span * 0.4, 0, -s * 0.1},
             {0, s * 0.014, 0}, {0, 0, s * 0.4}, skin);
    to.beam(joint, joint + Vec3{side * s * 0.04, s * 0.02, s * 0.2}, s * 0.05, s * 0.05, spike);
  }

  void tail() {
    Vec3 at{0, y + s * 0.04, -len * 0.46};
    int tail = 0;
    for (int i = 0; i < 4; ++i) {
      const Vec3 next = at + Vec3{0, i < 2 ? -s * 0.09 : s * 0.01, -s * 0.42};
      // Each link becomes the parent of the next, so a bend carries on down the tail.
      tail = to.part(Role::tail, at, tail);
      const double w = s * (0.3 - i * 0.066);
      to.beam(at + Vec3{0, 0, s * 0.05}, next, w, w * 1.05, hide);
      to.beam(at + Vec3{0, w * 0.4, -s * 0.1}, at + Vec3{0, w * 0.5 + s * 0.13, -s * 0.2}, s * 0.04, s * 0.1, spike);
      at = next;
    }
    // After the loop, at is the tail's end. The two slanting edges make a flat diamond with
    // corners 0.24 s away.
    if (!four) to.block(at, {s * 0.24, 0, s * 0.24}, {0, s * 0.04, 0}, {-s * 0.24, 0, s * 0.24}, spike);
  }

  /// Answers the part on which the head sits.
  int neck() {
    const int lower = to.part(Role::neck, base);
    to.beam(base - Vec3{0, s * 0.05, s * 0.08}, bend, s * 0.24, s * 0.28, hide);
    const int upper = to.part(Role::neck, bend, lower);
    to.beam(bend - Vec3{0, s * 0.04, s * 0.03}, nape, s * 0.18, s * 0.22, hide);
    for (const Vec3 p :
         {base + Vec3{0, s * 0.24, 0}, bend + Vec3{0, s * 0.08, -s * 0.1}, nape + Vec3{0, s * 0.02, -s * 0.14}})
      to.beam(p, p + Vec3{0, s * 0.12, -s * 0.1}, s * 0.04, s * 0.08, spike);
    return upper;
  }

  void head(int neck) {
    const Vec3 skull{h * 0.78, h * 0.66, h * 0.9};
    const int face = to.part(Role::head, nape, neck);
    to.box(c, skull, hide);
    to.box(c + Vec3{0, -h * 0.04, h * 0.85}, {h * 0.54, h * 0.38, h * 0.95}, hide);
    to.box(c + Vec3{0, -h * 0.24, h * 0.82}, {h * 0.52, h * 0.07, h * 0.86}, plain(kIvory));
    to.part(Role::jaw, c + Vec3{0, -h * 0.3, 0}, face);
    to.block(c + Vec3{0, -h * 0.4, h * 0.56}, {h * 0.5, 0, 0}, {0, h * 0.17, 0}, {0, -h * 0.16, h * 1.2}, belly);
    // Returns to the face after the jaw, or the horns and eyes would move with the mouth.
    to.go_on(face);
    to.pair([&](double side) {
      to.box(c + Vec3{side * h * 0.17, h * 0.18, h * 1.24}, {h * 0.12, h * 0.1, h * 0.16}, hide);
      taper({c + Vec3{side * h * 0.26, h * 0.28, -h * 0.3}, c + Vec3{side * h * 0.44, h * 0.62, -h * 0.75},
             c + Vec3{side * h * 0.46, h * 0.76, -h * 1.35}},
            h * 0.18, h * 0.11, spike);
    });
    // An eye colour equal to the hide's means shut eyes, drawn as thin bars. Otherwise kSame falls
    // back to 0xd8e03c, and kGlows is passed only for four legs.
    if (kind.eyes == kind.color)  // shut
      to.pair([&](double side) {
        to.box(c + Vec3{side * skull.x * 0.5, h * 0.1, skull.z * 0.4}, {h * 0.05, h * 0.05, h * 0.24}, spike);
      });
    else
      eyes(c + Vec3{0, h * 0.14, 0}, skull, h * 0.2, 0x1b1718, kind.eyes != kSame ? kind.eyes : 0xd8e03c,
           four ? kGlows : 0);
  }
};

}  // namespace

Model dragon(Body body) { return Dragon(body).run(); }

}  // namespace web
