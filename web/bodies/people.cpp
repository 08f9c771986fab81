// People and apes.
#include "web/bodies/plans.h"

namespace web {
namespace {

// Builds people and apes out of boxes, with the words that is() finds deciding build, clothes and
// face. run lays the trunk first, dresses it, adds legs and arms side by side, then the head and
// the places without form; apes branch off early and share just the head. Boxes go to the part
// begun last, so the order of calls decides what moves with what. Small differences in size and
// depth keep one layer in front of another.
constexpr double kManHigh = 1.76;

// Works on its own copy of the body and moves the model out at the end, so one Person makes one
// model.
class Person : public Body {
 public:
  explicit Person(const Body& body) : Body(body) {}

  Model run() {
    // The species' colours are put to other uses here: legs colours the shoes, horn the hair, and
    // other the trousers.
    const Coat skin = plain(kind.face), shirt = cloth(kind.color), trousers = cloth(kind.other),
               shoes = plain(kind.legs), hair = to.coat("fur", kind.horn);
    // Leaves before any clothing is made, so words such as cape or belt do nothing for an ape.
    if (is("ape")) return ape(skin, to.coat("fur", kind.color));
    // Shares of the standing height: at size 1 the waist is at 0.72 and the shoulder at 1.31
    // nodes. Someone both broad and thin counts as broad.
    const double waist = at(0.41), shoulder = at(0.745),
                 w = at(0.262) * (is("broad")  ? 1.3
                                  : is("thin") ? 0.8
                                               : 1),
                 d = at(0.145) * (is("broad") ? 1.3 : 1),
                 limb = at(0.1) * (is("broad")  ? 1.35
                                   : is("thin") ? 0.65
                                                : 1);
    // Must be the first part: the limbs below take parent 0 by default, and clothe adds its boxes
    // to it.
    to.part(Role::trunk, {0, waist, 0});
    to.box({0, (waist + shoulder) / 2, 0}, {w, shoulder - waist, d}, shirt);
    clothe(waist, shoulder, w, d, trousers);

    to.pair([&](double side) {
      const double x = side * w * 0.25;
      // Most people's legs touch, or one would see light between them.
      const double wide = std::min(w * 0.5, limb * 1.31), knee = waist * 0.5;
      // Half a turn between the two sides makes the legs swing against each other; the shin has
      // the phase of its leg.
      const int leg = to.part(Role::leg, {x, waist, 0}, 0, side > 0 ? 0 : 0.5);
      to.box({x, (waist + knee) / 2, 0}, {wide, waist - knee, d * 0.92}, trousers);
      to.part(Role::shin, {x, knee, 0}, leg, side > 0 ? 0 : 0.5);
      // Reaches a little above the knee, so that no gap opens when it bends. Its inner side is
      // level with the thigh's, and the outer one lies slightly within.
      to.box({x - side * wide * 0.01, knee / 2, 0}, {wide * 0.98, knee * 1.08, d * 0.9}, trousers);
      to.box({x, at(0.035), at(0.012)}, {wide * 1.04, at(0.07), d * (is("bare_feet") ? 1.3 : 1.1)}, shoes);

      // The joint lies half an arm's width outside the trunk and a little below the shoulder,
      // while the arm's boxes begin at shoulder height.
      const Vec3 root{side * (w / 2 + limb / 2), shoulder - at(0.03), 0};
      const int arm = to.part(Role::arm, root);
      const double l = at(0.335), top = root.y + at(0.03);
      // Three pieces cover 0 to 0.56, 0.54 to 0.86 and 0.84 to 1 of the arm; the overlaps close
      // the seams, and each piece can be skin or cloth on its own.
      to.box({root.x, top - l * 0.28, 0}, {limb, l * 0.56, d * 0.86}, is("bare_arms") ? skin : shirt);
      to.box({root.x, top - l * 0.7, 0}, {limb * 0.94, l * 0.32, d * 0.8}, is("rope") || is("vest") ? skin : shirt);
      to.box({root.x, top - l * 0.92, 0}, {limb * 0.96, l * 0.16, d * 0.82}, is("cowl") ? shoes : skin);
      if (is("claws"))
        for (const double z : {-0.3, 0.0, 0.3})
          to.beam({root.x, top - l, d * z}, {root.x, top - l * 1.3, d * z + 0.05}, 0.012, 0.02, plain(0xd0d4da));
      // Goes on the arm that has no hand part. The small boss is set further out, so it shows in
      // front of the larger plate.
      if (is("shield") && side < 0)
        to.box({root.x - limb * 0.65, top - l * 0.62, 0}, {0.03, at(0.26), at(0.26)},
               to.coat("bands", 0xc2281f, kSnow)),
            to.box({root.x - limb * 0.75, top - l * 0.62, 0}, {0.03, at(0.1), at(0.1)}, plain(0x2a4fa8));
      // Made after the arm's last box, as anything added later would belong to the hand.
      if (side > 0) to.part(Role::hand, {root.x, top - l * 0.94, d * 0.2}, arm);
    });
    head(shoulder, skin, hair);
    to.part(Role::seat, {-w * 0.6, shoulder, 0});  // on his shoulder
    // The bare head ends at about 0.99 of the height, so 1.1 leaves room above it.
    to.part(Role::top, {0, at(1.1), 0});
    return std::move(to.model);
  }

 private:
  double at(double share) const { return share * kManHigh * kind.size; }

  /// Apes go on their knuckles, with a human face ahead.
  Model ape(Coat skin, Coat hair) {
    const Coat fur = to.coat("fur", kind.color), pale = to.coat("fur", lighter(kind.color));
    const double big = is("broad") ? 1.3 : 1, w = at(0.25) * big;
    // The back slants up from the hips to the shoulders; way is that line, and the beams below are
    // measured along it.
    const Vec3 hip{0, at(0.36), -at(0.17)}, shoulders{0, at(0.56), at(0.13)}, way = shoulders - hip;
    to.part(Role::trunk, {0, hip.y, 0});
    // One beam runs the whole length, a thicker one makes the chest, and a pale one lies lower so
    // that it shows as the belly.
    to.beam(hip - way * 0.2, shoulders + way * 0.2, w * 0.9, at(0.21) * big, fur);
    to.beam(hip + way * 0.5, shoulders + way * 0.3, w * 1.2, at(0.26) * big, fur);
    to.beam(hip + way * 0.1 - Vec3{0, at(0.04), 0}, shoulders - Vec3{0, at(0.05), 0}, w * 0.7, at(0.22) * big, pale);
    to.pair([&](double side) {
      const Vec3 leg = hip + Vec3{side * w * 0.42, 0, 0}, arm = shoulders + Vec3{side * w * 0.66, at(0.04), at(0.02)};
      // With the arms at the opposite phase, a hind leg steps together with the arm of the other
      // side.
      to.part(Role::leg, leg, 0, side > 0 ? 0.5 : 0);
      to.box({leg.x, leg.y * 0.55, leg.z}, {at(0.1) * big, leg.y * 0.9, at(0.13) * big}, fur);
      to.box({leg.x, at(0.03), leg.z + at(0.05)}, {at(0.1) * big + 2 * kApart, at(0.06), at(0.2)}, skin);
      // The arms are legs by role, since an ape walks on them. There is no seat, so back_of still
      // gives 0.
      to.part(Role::leg, arm, 0, side > 0 ? 0 : 0.5);
      to.box({arm.x, arm.y * 0.75, arm.z}, {at(0.11) * big, arm.y * 0.56, at(0.12) * big}, fur);
      to.box({arm.x, arm.y * 0.3, arm.z}, {at(0.09) * big, arm.y * 0.46, at(0.1) * big}, fur);
      to.box({arm.x, at(0.035), arm.z + at(0.01)}, {at(0.11) * big, at(0.07), at(0.12)}, skin);
    });
    if (!is("broad")) {
      // The same point at which the trunk's beam ends, so the tail grows out of the body.
      const Vec3 root = hip - way * 0.2;
      to.part(Role::tail, root);
      taper({root, root + Vec3{0, -at(0.08), -at(0.2)}, root + Vec3{0, at(0.06), -at(0.38)},
             root + Vec3{0, at(0.3), -at(0.36)}, root + Vec3{0, at(0.38), -at(0.22)}},
            at(0.045), at(0.035), fur);
    }
    head(shoulders.y + at(0.06), skin, hair);
    // Quads are stored from the pivot, so moving it carries the whole finished head forward. The
    // head must still be the last part at this moment.
    to.model.back().pivot.z += at(0.24);
    to.part(Role::top, {0, at(0.95), at(0.2)});
    return std::move(to.model);
  }
  Coat cloth(uint32_t color) { return to.coat("plain", color); }

  void clothe(double waist, double shoulder, double w, double d, Coat trousers) {
    const double high = shoulder - waist, front = d / 2;
    // Centred on the front of the trunk, so half its depth is buried and it stands out by `out`.
    // Where two overlap, the one meant to be seen needs the larger value: 0.018 lies over 0.012.
    const auto patch = [&](double x, double up, double wide, double tall, uint32_t color, double out = 0.012) {
      to.box({x, waist + high * up, front}, {wide, high * tall, out * 2}, plain(color));
    };
    // Belongs to the trunk, so it stays still while the legs swing inside it.
    if (is("skirt")) {
      to.box({0, waist * 0.62, 0}, {w * 1.12, waist * 0.8, d * 1.35}, trousers);
      to.box({0, waist * 0.96, 0}, {w * 1.03, waist * 0.2, d * 1.16}, trousers);
    }
    if (is("apron")) {
      to.box({0, waist * 0.68, d * 0.68}, {w * 0.7, waist * 0.66, 0.02}, plain(0xece4d2));
      patch(0, 0.25, w * 0.6, 0.5, 0xece4d2);
    }
    // The comma ties the buckle to the same condition as the belt.
    if (is("belt"))
      to.box({0, waist + high * 0.05, 0}, {w * 1.04, high * 0.11, d * 1.08},
             plain(is("cowl") || is("star") ? 0xe2b23c : 0x3a2a1e)),
          patch(0, 0.05, w * 0.18, 0.12, 0xe2c26a, 0.02);
    if (is("vest"))
      to.pair([&](double side) {
        to.box({side * w * 0.33, waist + high * 0.55, 0}, {w * 0.38, high * 0.92, d * 1.1}, plain(darker(kind.color)));
      });
    if (is("star")) {
      patch(0, 0.68, w * 0.4, 0.3, 0xf4e6b0);
      patch(0, 0.68, w * 0.22, 0.16, 0xe2b23c, 0.018);
    }
    if (is("band")) patch(0, 0.72, w * 0.96, 0.14, 0x3f9ad8);
    if (is("core")) {
      patch(0, 0.68, w * 0.24, 0.2, 0xbdf2ff, 0.016);
      to.model.back().quads.back().look = kGlows;
    }
    if (is("collar")) patch(0, 0.92, w * 0.8, 0.08, 0xc9ccd4);
    if (is("tie")) {
      patch(0, 0.7, w * 0.3, 0.6, 0xf0ede6);
      patch(0, 0.62, w * 0.12, 0.6, 0x8a1f24, 0.018);
    }
    if (is("clouds")) {
      // The two sit at different heights, 0.42 on one side and 0.18 on the other.
      to.pair([&](double side) { patch(side * w * 0.24, 0.3 + side * 0.12, w * 0.3, 0.16, 0xc2281f); });
      to.box({0, waist * 0.7, 0}, {w * 1.12, waist * 0.8, d * 1.25}, plain(kind.color));
      to.box({0, shoulder, 0}, {w * 0.74, high * 0.16, d * 1.2}, plain(kind.color));
    }
    if (is("rope")) to.box({0, waist + high * 0.05, 0}, {w * 1.08, high * 0.14, d * 1.14}, plain(0x7a5f9a));
    if (is("gourd"))
      to.box({0, waist + high * 0.5, -d * 1.1}, {w * 0.7, high * 0.9, d * 0.9}, to.coat("plain", 0xc9a468));
    if (is("cape")) {
      // The named colours come first; otherwise the cape is dark for one exact shoe colour and
      // pale for the rest.
      const uint32_t color = is("red_cape")          ? 0xb3261e
                             : is("yellow_cape")     ? 0xe8c23c
                             : kind.legs == 0x22232a ? 0x22232a
                                                     : 0xece6da;
      to.part(Role::cape, {0, shoulder, -d * 0.55});
      // The upright edge leans, so the lower end hangs 0.06 of the height further back than the
      // upper one.
      to.block({0, shoulder - at(0.3), -d * 0.62 - at(0.03)}, {w * 1.3, 0, 0}, {0, at(0.62), at(0.06)}, {0, 0, 0.025},
               plain(color));
      // Makes the trunk current again, so that further clothing would not wave with the cape.
      to.go_on(0);
    }
  }
  // Three quarters of each channel: 0x80 gives 0x40 + 0x20 = 0x60. The masks drop the bits that
  // the shift brings over from the neighbouring channel.
  static uint32_t darker(uint32_t color) { return (color >> 1 & 0x7f7f7f) + (color >> 2 & 0x3f3f3f); }
  // Cannot spill into the next channel: 0xff becomes 0xbe, and with 0x38 that is 0xf6.
  static uint32_t lighter(uint32_t color) { return darker(color) + 0x383430; }

  // Begins the head's own part at the neck and adds no other, which ape relies on. Nearly
  // everything is measured in h, the side of the head; hats, hair and faces are layers over one
  // box.
  void head(double shoulder, Coat skin, Coat hair) {
    const double h = at(is("ape") ? 0.28 : 0.235), y = shoulder + h * (is("ape") ? 0.42 : 0.54), front = h * 0.5;
    to.part(Role::head, {0, shoulder, 0});
    const bool ape = is("ape"), cowl = is("cowl"), bald = is("bald");
    to.box({0, y, 0}, {h, h, h * 0.96}, ape || cowl ? hair : skin);
    // Place and size are shares of h, but `out` is in nodes, so callers who must clear a thicker
    // layer pass a multiple of h.
    const auto patch = [&](double x, double up, double wide, double tall, Coat coat, double out = 0.01) {
      to.box({x * h, y + up * h, front * 0.96}, {wide * h, tall * h, out * 2}, coat);
    };
    if (ape) {
      patch(0, 0.02, 0.74, 0.5, skin);
      to.box({0, y - h * 0.24, front}, {h * 0.62, h * 0.36, h * 0.36}, skin);
      // The muzzle ends at 0.68 h from the middle; 0.48 h for the face and 0.23 h more bring the
      // nose to 0.71 h, just in front of it.
      patch(0, -0.1, 0.2, 0.07, plain(kDark), h * 0.23);
      patch(0, -0.3, 0.44, 0.04, plain(kDark), h * 0.23);
      to.pair([&](double side) {
        if (!is("broad"))  // monkeys have great ears
          to.box({side * h * 0.6, y + h * 0.04, 0}, {h * 0.2, h * 0.36, h * 0.1}, skin);
        else if (is("cheeks"))
          to.box({side * h * 0.46, y - h * 0.04, front * 0.86}, {h * 0.22, h * 0.62, h * 0.16},
                 to.coat("fur", kind.face));
      });
      to.box({0, y + h * 0.24, front * 0.94}, {h * 0.8, h * 0.12, h * 0.16}, hair);  // brows
    }
    // A cowl is a head in the hair's colour with a patch of skin low on the face; where both
    // colours are equal there is no face to show.
    if (cowl && kind.face != kind.horn) patch(0, -0.26, 0.76, 0.42, skin);
    // Despite its name this is the colour of the inner part of the eye, which is dark unless one
    // of these words makes it pale.
    const uint32_t white = is("white_eyes") || is("pointed") ? 0xf6f6f2 : 0x2f4a6a;
    if (!is("faceless") && !is("mask"))
      to.pair([&](double side) {
        if (!ape) patch(side * 0.23, 0.02, 0.24, 0.13, plain(is("glow_eyes") ? 0xbdf2ff : 0xf6f4ee), 0.012);
        // Lies in front of the eyeball, 0.016 against 0.012, with the brow at 0.02 over both.
        patch(side * (ape ? 0.2 : 0.19), 0.02, is("white_eyes") && cowl ? 0.01 : 0.11, 0.13,
              plain(is("red_eyes") ? 0xc2281f
                    : ape          ? kDark
                                   : white),
              0.016);
        if (is("brows")) patch(side * 0.22, 0.16, 0.3, 0.09, plain(kDark), 0.02);
      });
    // Apes got their mouth above, a veil hides it, and a beard brings its own further down.
    if (!is("faceless") && !ape && !is("veil") && !is("beard"))
      patch(0, -0.28, is("grin") ? 0.6 : 0.28, is("grin") ? 0.1 : 0.05, plain(is("grin") ? kDark : 0xa8685c), 0.014);
    if (is("veil")) to.box({0, y - h * 0.28, 0}, {h * 1.03, h * 0.46, h * 1.0}, plain(0x28304a));
    if (is("mask")) {
      to.box({0, y + h * 0.03, front * 0.5}, {h * 1.03, h * 0.2, h * 0.52}, plain(0x1f1e24));
      // The mask ends at 0.51 h, so the eyes are brought out to 0.54 h to lie on it.
      to.pair([&](double side) { patch(side * 0.21, 0.03, 0.18, 0.1, plain(0xf6f4ee), h * 0.06); });
    }
    if (!ape && !cowl && !bald) {
      to.box({0, y + h * 0.43, -h * 0.01}, {h * 1.07, h * 0.24, h * 1.05}, hair);
      to.box({0, y + h * 0.12, -h * 0.34}, {h * 1.07, h * 0.6, h * 0.4}, hair);
      if (is("long_hair")) to.box({0, y - h * 0.24, -h * 0.42}, {h * 1.04, h * 1.0, h * 0.28}, hair);
      // Three rows of three, each leaning away from the middle. The 1.3 instead of 1 tips them all
      // a little backwards.
      if (is("spiky"))
        for (int i = 0; i < 9; ++i) {
          const Vec3 root{(i % 3 - 1) * h * 0.32, y + h * 0.5, (i / 3 - 1) * h * 0.3};
          to.beam(root, root + Vec3{(i % 3 - 1) * h * 0.2, h * 0.26, (i / 3 - 1.3) * h * 0.16}, h * 0.2, h * 0.2, hair);
        }
      if (is("top_knot")) to.beam({0, y + h * 0.5, -h * 0.3}, {0, y + h * 0.9, -h * 0.5}, h * 0.34, h * 0.3, hair);
    }
    if (is("beard")) {
      to.box({0, y - h * 0.38, front * 0.62}, {h * 0.84, h * 0.34, h * 0.42}, hair);
      // The beard reaches 0.52 h and would cover an ordinary mouth, so this one comes out to 0.61
      // h.
      patch(0, -0.28, 0.26, 0.05, plain(0x8a5048), h * 0.13);
    }
    if (is("hat")) {
      to.box({0, y + h * 0.46, 0}, {h * 1.7, h * 0.09, h * 1.7}, to.coat("bands", 0xd8b868, 0xc49f52));
      to.box({0, y + h * 0.64, 0}, {h * 1.02, h * 0.34, h * 1.02}, to.coat("bands", 0xd8b868, 0xc49f52));
    }
    if (is("cone_hat")) {
      to.box({0, y + h * 0.5, 0}, {h * 1.6, h * 0.12, h * 1.6}, plain(0xc23a2c));
      to.box({0, y + h * 0.66, 0}, {h * 0.9, h * 0.28, h * 0.9}, plain(0xc23a2c));
    }
    if (is("headband")) {
      to.box({0, y + h * 0.24, 0}, {h * 1.1, h * 0.16, h * 1.16}, plain(0x28304a));
      // The band ends at 0.58 h in front and the plate at 0.60 h, so it is not swallowed.
      patch(0, 0.24, 0.6, 0.13, plain(0xb8bec8), h * 0.12);
    }
    if (is("tiara")) {
      to.box({0, y + h * 0.26, 0}, {h * 1.1, h * 0.09, h * 1.16}, plain(0xe8b82c));
      patch(0, 0.3, 0.16, 0.18, plain(0xc2281f), h * 0.12);
    }
    if (is("helmet")) to.box({0, y + h * 0.4, 0}, {h * 1.1, h * 0.32, h * 1.1}, plain(0xb8bec8));
    // The same pair serves as points in the hair's colour or as a helmet's horns; with both words
    // the helmet decides the colour.
    if (is("pointed") || is("helmet"))
      to.pair([&](double side) {
        to.beam({side * h * 0.4, y + h * 0.4, 0}, {side * h * 0.46, y + h * 0.82, -h * 0.06}, h * 0.14, h * 0.1,
                is("helmet") ? plain(0xe8ecf0) : hair);
      });
  }
};

}  // namespace

Model person(Body body) { return Person(body).run(); }

}  // namespace web
