// Animals on four legs, from mice to elephants.
#include "web/bodies/plans.h"

namespace web {
namespace {

constexpr uint32_t kRose = 0xdf8f8c;

// Builds a body from the proportions in kind and a set of named traits, each of which adds shapes
// or alters a measure. The trunk, limbs and tail depend only on the measures below, while head()
// also sets c, which the snout, ears, horns, trunk and the top marker in run() all read. run()
// moves the model out, so it serves once per object.
class FourLegs : public Body {
 public:
  explicit FourLegs(const Body& body) : Body(body) {}
  // s is the height of the back: leg and deep share it between them, so a larger leg leaves a
  // shallower trunk. The head is measured in s too, but the snout is a fraction of h.
  const double leg = kind.leg * s, deep = s - leg, wide = kind.wide * s, len = kind.length * s, h = kind.head * s;
  // Holds no useful place until head() has set it, so nothing that reads it may run earlier.
  Vec3 c;  // the head's middle

  Model run() {
    to.part(Role::trunk, {0, leg, 0});
    trunk();
    for (const double z : {1.0, -1.0}) to.pair([&](double side) { limb(side, z); });
    tail();
    head();
    to.part(Role::seat, {0, s, 0});
    // Needs c, and so must stay after head().
    to.part(Role::top, c + Vec3{0, h, 0});
    return std::move(to.model);
  }

 private:
  void trunk() {
    const Coat fur = coat();
    const double middle = leg + deep / 2;
    if (is("slim")) {  // a deep chest, and a waist
      // The chest box ends at -0.07 len and the hind box begins at 0.05 len, so they overlap. The
      // hind underside sits 0.23 deep higher, which makes the waist.
      to.box({0, middle, len * 0.2}, {wide * 0.84, deep, len * 0.54}, fur);
      to.box({0, middle - deep * 0.03, len * 0.21}, {wide, deep * 0.8, len * 0.56}, fur);
      to.box({0, middle + deep * 0.1, -len * 0.22}, {wide * 0.8, deep * 0.74, len * 0.54}, fur);
    } else {
      // Two crossed boxes soften the edges: this one is taller but narrower and shorter, and the
      // next is lower but full in width and length.
      to.box({0, middle, 0}, {wide * 0.84, deep, len * 0.95}, fur);
      to.box({0, middle - deep * 0.03, 0}, {wide, deep * 0.76, len}, fur);
    }
    if (is("shoulders")) to.box({0, s - deep * 0.12, len * 0.24}, {wide * 0.8, deep * 0.5, len * 0.42}, fur);
    if (is("skirt")) {
      // Hangs to a quarter of deep below the trunk's underside, and the fringe below goes on to
      // 0.33 deep, hiding the tops of the legs.
      to.box({0, leg + deep * 0.2, 0}, {wide * 1.14, deep * 0.9, len * 0.97}, fur);
      to.box({0, leg - deep * 0.18, 0}, {wide * 1.04, deep * 0.3, len * 0.86},
             to.coat(kind.pattern, kind.other, kind.other));
    }
    if (is("fleece")) to.box({0, middle + deep * 0.06, -len * 0.01}, {wide * 1.22, deep * 1.16, len * 1.06}, fur);
    if (is("yoke")) {  // dark shoulders
      // The 1.03 lets the patch stand a little outside the fur. At exactly 1 the two surfaces
      // would share a plane and flicker. The saddle and the side band do the same.
      to.box({0, middle, len * 0.27}, {wide * 1.03, deep * 1.03, len * 0.3}, plain(kDark));
    }
    if (is("saddle_white"))
      to.box({0, middle + deep * 0.03, -len * 0.16}, {wide * 1.03, deep * 1.02, len * 0.5}, to.coat("hide", 0xe8e4da));
    if (is("side_band"))
      to.box({0, middle + deep * 0.12, 0}, {wide * 1.03, deep * 0.16, len * 0.9}, to.coat("fur", kind.other));
    // This trait also changes the gait in limb(), where both hind legs then move together.
    if (is("haunches")) to.box({0, middle - deep * 0.1, -len * 0.32}, {wide * 1.16, deep * 0.9, len * 0.4}, fur);
    if (is("humps"))
      for (const double z : {0.2, -0.2}) {
        // The lower box sinks 0.13 deep into the back, and the upper one starts inside it, so no
        // gap shows.
        to.box({0, s + deep * 0.12, z * len}, {wide * 0.6, deep * 0.5, len * 0.24}, fur);
        to.box({0, s + deep * 0.36, z * len}, {wide * 0.4, deep * 0.28, len * 0.14}, fur);
      }
    if (is("folds"))
      for (const double z : {0.26, -0.24})
        to.box({0, middle, z * len}, {wide * 1.06, deep * 1.05, len * 0.05}, to.coat("hide", kind.other));
    if (is("udder")) to.box({0, leg - deep * 0.06, -len * 0.22}, {wide * 0.5, deep * 0.2, len * 0.2}, plain(0xe9a9a2));
    if (is("bristles"))
      to.box({0, s + deep * 0.07, len * 0.16}, {wide * 0.16, deep * 0.18, len * 0.62},
             to.coat("shaggy", kind.other, kDark));
    if (is("ridge"))
      for (int i = 0; i < 7; ++i)
        to.pair([&](double side) {
          to.box({side * wide * 0.2, s + deep * 0.04, len * (0.42 - i * 0.14)}, {wide * 0.1, deep * 0.16, len * 0.06},
                 to.coat("scales", kind.other, kDark));
        });
    if (is("crest_back"))
      for (int i = 0; i < 8; ++i)
        to.box({0, s + deep * 0.12, len * (0.42 - i * 0.12)}, {wide * 0.08, deep * (0.42 - i * 0.03), len * 0.06},
               horn(0xb8c46a));
    if (is("quills"))
      for (int row = 0; row < 5; ++row)
        for (int i = -2; i <= 2; ++i) {
          // Quills farther from the middle start lower, to follow the round of the back, and lean
          // farther out. At i = 2 the root is 0.4 wide aside and 0.32 deep below the top.
          const Vec3 root{i * wide * 0.2, s - std::abs(i) * deep * 0.16, len * (0.34 - row * 0.18)};
          to.beam(root, root + Vec3{i * wide * 0.09, deep * 0.42, -len * 0.12}, s * 0.05, s * 0.05,
                  row % 2 ? horn() : plain(kDark));
        }
    if (is("dome_shell")) {
      const Coat shell = to.coat("shell", kind.horn, 0xc9a868);
      // Three shrinking tiers make the dome, measured up from the leg height: 0.12 to 0.72 deep,
      // 0.6 to 1.1 and 1.0 to 1.3. Each must start below the top of the last one, or the shell
      // would split.
      to.box({0, leg + deep * 0.42, 0}, {wide * 1.16, deep * 0.6, len * 1.04}, shell);
      to.box({0, leg + deep * 0.85, 0}, {wide * 0.9, deep * 0.5, len * 0.8}, shell);
      to.box({0, leg + deep * 1.15, 0}, {wide * 0.55, deep * 0.3, len * 0.5}, shell);
    }
    if (is("armour")) {
      to.box({0, s - deep * 0.1, 0}, {wide * 1.06, deep * 0.4, len * 0.94}, to.coat("shell", kind.color, kind.other));
      for (int i = 0; i < 6; ++i)
        to.pair([&](double side) {
          const double z = len * (0.4 - i * 0.16);
          to.beam({side * wide * 0.48, s - deep * 0.25, z}, {side * wide * 0.78, s - deep * 0.16, z - len * 0.03},
                  s * 0.1, s * 0.08, horn());
          to.box({side * wide * 0.2, s + deep * 0.12, z}, {wide * 0.14, deep * 0.14, len * 0.08}, horn());
        });
    }
    if (is("plates"))
      for (int i = 0; i < 9; ++i) {
        // Nine plates run from front to rear, tallest in the middle: 0.75 deep at i = 4 and 0.23
        // deep at either end. Odd and even plates stand on opposite sides of the midline.
        const double z = len * (0.5 - i * 0.125), high = deep * (0.75 - std::abs(i - 4) * 0.13);
        const double x = (i % 2 ? 1 : -1) * wide * 0.13;
        // The last two edges slant up and forward and down and forward, so the plate stands on a
        // corner instead of lying square.
        to.block({x, s + high * 0.35, z}, {wide * 0.08, 0, 0}, {0, high * 0.72, high * 0.72},
                 {0, -high * 0.5, high * 0.5}, horn());
      }
  }

  // Draws one leg, with side choosing left or right and front being 1 or -1. Legs on a diagonal
  // share a step offset, unless haunches are set: then both front legs have 0 and both hind legs
  // 0.4.
  void limb(double side, double front) {
    const bool sprawls = is("sprawl");
    // The smaller limit wins, so a broad, low body does not get pillars: with wide 0.4 s the leg
    // is 0.144 s thick, and from a width of about 0.67 s on it stays at 0.24 s.
    const double thick = std::min(wide * 0.36, s * 0.24) * (is("sprawl") ? 0.8 : 1);
    // Puts the leg's outer face level with the flank, and kApart then keeps the two faces from
    // coinciding. For sprawling legs the factor is negative, so the leg's middle lies outside the
    // body. The 0.525 is half the leg's depth of 1.05 thick.
    const double x = side * (wide / 2 - thick * (sprawls ? -0.3 : 0.5) + kApart),
                 z = front * (len / 2 - thick * 0.525 + kApart);
    // The leg reaches 0.3 deep up into the trunk, so that no gap opens at the hip as it swings.
    const double top = leg + deep * 0.3;
    // Two across go together; hares hop.
    to.part(Role::leg, {x, top, z}, 0, is("haunches") ? (front > 0 ? 0 : 0.4) : side * front > 0 ? 0 : 0.5);
    // The upper leg takes the body's colours only where the species has its own leg colour and no
    // yoke. Otherwise the whole leg is of one coat.
    const Coat skin = legs(),
               upper = kind.legs == kSame || is("yoke") ? skin : to.coat(limb_pattern(), kind.color, kind.other);
    // Thinner from the knee on.
    const double shank = thick * (sprawls || is("stout") ? 1 : is("hooves") ? 0.7 : 0.8), knee = leg * 0.56;
    to.box({x, (top + knee) / 2, z}, {thick, top - knee, thick * 1.05}, upper);
    to.box({x, knee / 2, z}, {shank, knee, shank * 1.05}, skin);
    if (!sprawls && front < 0)
      to.box({x, leg * 0.92, z + thick * 0.05}, {thick * 1.12, leg * 0.56, thick * 1.4}, upper);  // thighs
    if (is("hooves"))
      to.box({x, leg * 0.07, z}, {shank * 1.16, leg * 0.14, shank * 1.24}, plain(kDark));
    else
      to.box({x, leg * 0.07, z + shank * 0.2}, {shank * 1.14, leg * 0.15, shank * 1.5},
             is("claws") ? plain(kDark) : skin);
  }

  // Draws one tail: the first matching trait wins, so the order of the tests matters when a
  // species has several. If none matches, the part is still opened but stays empty.
  void tail() {
    const Vec3 root{0, s - deep * 0.2, -len * 0.48};
    to.part(Role::tail, root);
    const Coat fur = coat(), end = to.coat("fur", kind.other);
    const double t = s * 0.07;
    if (is("tuft")) {
      to.beam(root, root + Vec3{0, -s * 0.34, -s * 0.09}, t, t, legs());
      to.beam(root + Vec3{0, -s * 0.3, -s * 0.08}, root + Vec3{0, -s * 0.5, -s * 0.1}, t * 1.9, t * 1.9, plain(kDark));
    } else if (is("hair")) {
      to.beam(root, root + Vec3{0, -s * 0.16, -s * 0.14}, t * 1.6, t * 1.6, end);
      to.beam(root + Vec3{0, -s * 0.1, -s * 0.12}, root + Vec3{0, -s * 0.6, -s * 0.16}, t * 2.2, t * 1.8, end);
    } else if (is("bushy") || is("plume")) {
      // Scales both length and thickness, though not the end piece. The two main pieces reach 0.62
      // s back when bushy and about 1.05 s as a plume.
      const double big = is("plume") ? 1.7 : 1;
      const Vec3 bend = root + Vec3{0, -s * 0.12, -s * 0.3 * big}, tip = bend + Vec3{0, -s * 0.12, -s * 0.32 * big};
      to.beam(root, bend, t * 2.2 * big, t * 2.4 * big, fur);
      to.beam(bend + Vec3{0, s * 0.02, s * 0.04}, tip, t * 2.8 * big, t * 3.2 * big, fur);
      to.beam(tip, tip + Vec3{0, -s * 0.05, -s * 0.12}, t * 1.9, t * 2, is("white_tip") ? plain(kSnow) : end);
    } else if (is("long_tail") || is("thick_tail")) {
      // Both traits follow the same path, which sags and then lifts at the end. Only the width
      // differs, the thick one being twice the other.
      const double w = is("thick_tail") ? t * 2.2 : t * 1.1;
      taper({root, root + Vec3{0, -s * 0.14, -s * 0.34}, root + Vec3{0, -s * 0.1, -s * 0.66},
             root + Vec3{0, s * 0.1, -s * 0.9}},
            w, w * 0.9, fur);
    } else if (is("thin_tail")) {
      taper({root, root + Vec3{0, -deep * 0.5, -s * 0.5}, root + Vec3{0, -deep * 0.6, -s * 1.3}}, t * 1.3, t * 0.8,
            plain(0xe3aaa0));
    } else if (is("flat_tail")) {
      to.beam(root + Vec3{0, -deep * 0.5, s * 0.05}, root + Vec3{0, -deep * 0.72, -s * 0.95}, wide * 0.62, s * 0.09,
              to.coat("scales", 0x3f332c, kDark));
    } else if (is("ball_tail")) {
      to.box(root + Vec3{0, s * 0.02, -s * 0.05}, {s * 0.2, s * 0.2, s * 0.16}, plain(kSnow));
    } else if (is("curl")) {
      // The two pieces lean to one side and then back across the middle. This is not mirrored,
      // since there is only one tail.
      to.beam(root, root + Vec3{s * 0.05, s * 0.1, -s * 0.12}, t * 0.9, t * 0.9, fur);
      to.beam(root + Vec3{s * 0.05, s * 0.1, -s * 0.12}, root + Vec3{-s * 0.04, s * 0.16, -s * 0.06}, t * 0.9, t * 0.9,
              fur);
    } else if (is("reptile_tail") || is("club")) {
      const double w = std::min(wide * 0.62, deep * 0.9), l = len * 0.95;
      // The drop that brings the tail's end down to 0.1 deep + 0.05 s above the ground. With leg
      // 0.2 s and deep 0.8 s, the root is at 0.84 s, the drop 0.55 s and the end at 0.13 s. The
      // min keeps a low root from making the tail rise.
      const Vec3 low{0, std::min(0.0, -root.y + deep * 0.3 + s * 0.05), 0};
      // Shares the drop and the length out unevenly: half of the drop comes in the first 0.4 l, so
      // the tail sinks early and then levels out.
      const Vec3 a = root + Vec3{0, -deep * 0.2, s * 0.08}, b = a + low * 0.5 + Vec3{0, 0, -l * 0.4},
                 c = a + low * 0.85 + Vec3{0, 0, -l * 0.75}, d = a + low + Vec3{0, 0, -l * 1.15};
      to.beam(a, b, w, w, fur);
      to.beam(b + Vec3{0, 0, s * 0.03}, c, w * 0.66, w * 0.66, fur);
      to.beam(c + Vec3{0, 0, s * 0.03}, d, w * 0.34, w * 0.36, fur);
      if (is("club")) to.box(d, {w * 0.95, w * 0.5, w * 0.8}, horn());
      if (is("tail_spikes"))
        for (const double along : {0.2, 0.65})
          to.pair([&](double side) {
            // Spikes sit at 0.2 and 0.65 of the way along the last piece, on both sides.
            const Vec3 p = c + (d - c) * along;
            to.beam(p, p + Vec3{side * s * 0.2, s * 0.16, -s * 0.08}, s * 0.05, s * 0.05, horn(kIvory));
          });
    } else if (is("stub")) {
      to.box(root + Vec3{0, 0, -s * 0.03}, {s * 0.12, s * 0.16, s * 0.1}, fur);
    }
  }

  // Sets the neck and skull first, then hands the face's plane to snout() and trunk_of(), while
  // ears() and horns() work from c. All of them draw into the part opened here, so a new part
  // opened in between must be followed by a return to this one.
  void head() {
    const Vec3 base{0, s - deep * (is("droop") ? 0.4 : 0.28), len / 2 - s * 0.07};
    const Vec3 way = slope(kind.lift), end = base + way * (kind.neck * s);
    const int part = to.part(Role::head, base);
    // Bodies patterned with a belly or spots get a plain head, so that the pattern does not start
    // afresh on the small boxes.
    const Coat fur = kind.pattern == "belly" || kind.pattern == "spots" ? to.coat("fur", kind.color) : coat(),
               skin = kind.face == kSame ? fur : face();
    // The neck is never thicker than the head or the trunk allows. The third limit counts for long
    // necks only, 1e9 being too large to matter. With h 0.4 s and deep 0.5 s, a neck of 0.8 is
    // 0.17 s thick, but one of 0.3 is 0.264 s.
    const double thick = std::min({h * 0.66, deep * 0.8, kind.neck > 0.6 ? s * 0.17 : 1e9});
    if (kind.neck > 0.6 && kind.size > 1)
      to.beam(base - way * (s * 0.08), base + (end - base) * 0.5, thick * 1.25, thick * 1.45, coat());
    // Starts inside the trunk and ends inside the skull, which hides both joints.
    to.beam(base - way * (s * 0.14), end + way * (h * 0.12), thick, thick * (is("slim") && is("mane") ? 1.6 : 1.2),
            kind.pattern == "net" || kind.pattern == "stripes" ? coat() : fur);
    // Everything from here on is placed around c, so it must be set before the calls below.
    c = end + Vec3{0, h * 0.1, h * 0.24};
    const Vec3 skull{h * 0.72, h * 0.72, h * 0.8};
    const double front = c.z + skull.z / 2;
    to.box(c, skull, skin);
    if (is("dome")) to.box(c + Vec3{0, h * 0.45, -h * 0.05}, {h * 0.5, h * 0.35, h * 0.5}, skin);
    // A second colour of 0 counts as none here and becomes snow. For the beard below, the same 0
    // becomes dark.
    if (is("ruff"))
      to.box(base + way * (kind.neck * s * 0.3), {thick * 1.45, thick * 1.68, thick * 1.23},
             to.coat("shaggy", kind.other == 0 ? kSnow : kind.other, 0xc8beb0));
    snout(skin, front);
    // Blind kinds skip the patches as well as the eyes. Front eyes are set in the face's plane,
    // while the other kind goes through eyes() with a size that shrinks for a long trunk or eye
    // patches.
    if (!is("blind")) {
      if (is("eye_patches"))
        to.pair([&](double side) {
          to.box({side * h * 0.22, c.y + h * 0.06, front}, {h * 0.22, h * 0.26, h * 0.03}, plain(kDark));
        });
      if (is("front_eyes"))
        to.pair([&](double side) {
          to.block({side * h * 0.22, c.y + h * 0.1, front - h * 0.04}, {h * 0.17, 0, 0}, {0, h * 0.17, 0},
                   {0, 0, h * 0.1}, to.coat("eye", kDark, 0xd8b84c), true);
        });
      else
        eyes({0, c.y + h * 0.1, c.z}, skull, h * (is("long_trunk") ? 0.1 : is("eye_patches") ? 0.12 : 0.16));
    }
    ears(skin);
    horns();
    if (is("mane")) {
      const Coat hair =
          is("dark_nose") ? to.coat("stripes", kind.color, kind.other) : to.coat("shaggy", kind.other, kDark);
      // The cross product points out of the back of the neck: straight up for a level neck and
      // backwards for an upright one. Swapping the operands would put the mane on the throat.
      const Vec3 nape = cross(way, {1, 0, 0}) * (thick * 0.72);
      to.beam(base + nape - way * (s * 0.06), end + nape + way * (h * 0.42), s * 0.08, thick * 0.4, hair);
      to.box(c + Vec3{0, h * 0.4, h * 0.1}, {h * 0.2, h * 0.16, h * 0.5}, hair);
      if (is("hair"))  // it falls to both sides
        to.pair([&](double side) {
          const Vec3 aside = nape * 0.75 + Vec3{side * thick * 0.52, 0, 0};
          to.beam(base + aside, end + aside, s * 0.03, thick * 0.6, hair);
        });
    }
    if (is("beard"))
      to.box({0, c.y - h * 0.56, c.z + h * 0.28}, {h * 0.16, h * 0.5, h * 0.2},
             to.coat("shaggy", kind.other == 0 ? kDark : kind.other, kDark));
    if (is("neck_frill"))
      to.pair([&](double side) {
        // The slant's sign follows side, so the outer edge of both panels sweeps backwards.
        to.block(end + Vec3{side * h * 0.62, h * 0.05, -h * 0.05}, {h * 0.9, 0, side * -h * 0.3}, {0, h * 1.3, 0},
                 {0, 0, h * 0.06}, horn());
      });
    if (is("gills"))
      for (const double up : {0.3, 0.0, -0.25})
        to.pair([&](double side) {
          // The outer ends spread more than the roots: heights of 0.3, 0 and -0.25 h become 0.58,
          // 0.1 and -0.3 h.
          to.beam(c + Vec3{side * h * 0.3, h * up, -h * 0.3}, c + Vec3{side * h * 0.8, h * (up * 1.6 + 0.1), -h * 0.7},
                  h * 0.12, h * 0.12, horn());
        });
    if (is("dewlap")) to.box({0, c.y - h * 0.5, c.z}, {h * 0.08, h * 0.5, h * 0.5}, skin);
    // Takes the head's part number, as the trunk hangs from it in parts of its own.
    if (is("long_trunk") || is("short_trunk")) trunk_of(part, skin, front);
  }

  void snout(Coat skin, double front) {
    // A snout of 0 leaves the face flat, but the teeth, tongue and tusks further down are still
    // drawn, measured from the face itself.
    const double l = kind.snout * h, y = c.y - h * 0.16;
    const bool broad = is("broad_snout") || is("muzzle") || is("heavy_nose"), jaws = is("jaws");
    Coat muzzle = skin;
    // Later tests overwrite earlier ones, so the last match decides: a blaze with a dark nose ends
    // up dark, and a broad snout or a tube goes back to the skin.
    if (is("white_muzzle") || is("blaze")) muzzle = plain(kSnow);
    if (is("pale_snout")) muzzle = to.coat("fur", 0xc9a882);
    if (is("muzzle")) muzzle = plain(0xe0b8a8);
    if (is("dark_nose")) muzzle = plain(0x3a322e);
    if (is("broad_snout") || is("tube")) muzzle = skin;
    if (l > 0) {
      const bool is_long = l > h * 0.6 && !jaws && !is("tube");
      // Here the first match decides instead. Jaws have a width of their own but share the default
      // height.
      const double w = h * (broad              ? 0.7
                            : is("tube")       ? 0.3
                            : jaws             ? 0.52
                            : is("short_face") ? 0.4
                                               : 0.46),
                   high = h * (broad              ? 0.5
                               : is("tube")       ? 0.3
                               : is("short_face") ? 0.28
                                                  : 0.42);
      if (is_long) {  // long faces run to a muzzle
        // The two boxes overlap between 0.37 and 0.55 of the length, and the second ends at 0.87.
        // That is why tip below uses 0.87 for long faces: change one and the nose will float or
        // sink.
        to.box({0, y + h * 0.05, front + l * 0.25}, {w * 1.12, high * 1.15, l * 0.6}, skin);
        to.box({0, y, front + l * 0.62}, {w, high, l * 0.5}, muzzle);
      } else {
        // Begins 0.04 h inside the skull and ends exactly at front + l.
        to.box({0, y, front + l / 2 - h * 0.02}, {w, high, l + h * 0.04}, muzzle);
      }
      const double tip = front + l * (is_long ? 0.87 : 1);
      if (is("disc")) {
        to.box({0, y + h * 0.03, tip + h * 0.03}, {w * 1.1, high * 0.9, h * 0.08}, plain(0xd98880));
        to.pair([&](double side) {
          to.box({side * h * 0.1, y + h * 0.04, tip + h * 0.07}, {h * 0.07, h * 0.12, h * 0.03}, plain(0x8a4844));
        });
      } else if (jaws) {
        // The strip is slightly wider and longer than the jaw, so it shows as a line around it.
        to.box({0, y - high * 0.1, front + l / 2}, {w * 1.03, high * 0.12, l + 2 * kApart}, plain(kIvory));
        to.pair([&](double side) {
          to.box({side * w * 0.3, y + high * 0.5, front + l * 0.94}, {h * 0.1, h * 0.08, h * 0.1}, skin);
        });
      } else if (is("beaked")) {
        to.box({0, y - high * 0.15, tip + h * 0.04}, {w * 0.7, high * 0.8, h * 0.2}, plain(0x3a342c));
      } else if (broad) {
        to.pair([&](double side) {
          to.box({side * w * 0.26, y + high * 0.28, tip}, {h * 0.1, h * 0.08, h * 0.05}, plain(0x6a4a44));
        });
      } else if (is("nostrils")) {
        to.pair([&](double side) {
          to.box({side * w * 0.34, y + high * 0.16, tip - h * 0.03}, {w * 0.36, high * 0.24, h * 0.1}, plain(kDark));
        });
        to.box({0, y - high * 0.3, tip}, {w * 0.7, high * 0.06, h * 0.02}, plain(kDark));
      } else {
        to.box({0, y + high * 0.34, tip}, {w * 0.5, high * 0.36, h * 0.1}, plain(is("pink_nose") ? kRose : kDark));
      }
    }
    if (is("big_nose")) to.box({0, c.y, front + h * 0.06}, {h * 0.2, h * 0.3, h * 0.14}, plain(kDark));
    if (is("teeth")) to.box({0, y - h * 0.24, front + l - h * 0.02}, {h * 0.16, h * 0.16, h * 0.04}, plain(0xe8c27a));
    if (is("tongue")) to.box({0, y - h * 0.1, front + l + h * 0.2}, {h * 0.05, h * 0.03, h * 0.4}, plain(0x9a3a4c));
    if (is("sabres"))
      to.pair([&](double side) {
        to.box({side * h * 0.17, y - h * 0.42, front + l * 0.7}, {h * 0.08, h * 0.5, h * 0.1}, plain(kIvory));
      });
    if (is("tusks"))
      to.pair([&](double side) {
        to.beam({side * h * 0.26, y - h * 0.1, front + l * 0.66}, {side * h * 0.36, y + h * 0.22, front + l * 0.76},
                h * 0.09, h * 0.09, plain(kIvory));
      });
    if (is("great_tusks"))
      to.pair([&](double side) {
        taper({{side * h * 0.26, c.y - h * 0.3, front - h * 0.05},
               {side * h * 0.36, c.y - h * 0.75, front + h * 0.25},
               {side * h * 0.34, c.y - h * 0.78, front + h * 0.62},
               {side * h * 0.24, c.y - h * 0.55, front + h * 0.86}},
              h * 0.13, h * 0.08, horn());
      });
    if (is("down_tusks"))
      to.pair([&](double side) {
        // Curves down and then back towards the neck, unlike the great tusks, which turn forwards
        // and up.
        taper({{side * h * 0.12, c.y - h * 0.3, front - h * 0.1},
               {side * h * 0.14, c.y - h * 0.72, front + h * 0.06},
               {side * h * 0.14, c.y - h * 0.95, front - h * 0.14}},
              h * 0.12, h * 0.09, horn());
      });
  }

  void trunk_of(int head, Coat skin, double front) {
    const bool is_long = is("long_trunk");
    const Vec3 root{0, c.y - h * 0.05, front - h * 0.04};
    // A long trunk is measured from the ground, so its end stays at 0.16 s + 0.05 h however high
    // the head is: 0.18 s for h 0.4 s. A short one simply drops 0.3 h.
    const double drop = is_long ? c.y - h * 0.1 - s * 0.16 : h * 0.3, w = h * (is_long ? 0.3 : 0.26);
    const int upper = to.part(Role::tail, root, head);
    const Vec3 bend = root + Vec3{0, -drop * 0.5, h * (is_long ? 0.22 : 0.3)};
    to.beam(root + Vec3{0, h * 0.08, -h * 0.06}, bend, w, w, skin);
    // The lower half hangs on the upper one, so the trunk can bend in the middle.
    to.part(Role::tail, bend, upper);
    to.beam(bend + Vec3{0, w * 0.2, 0}, bend + Vec3{0, -drop * 0.5, h * 0.02}, w * 0.78, w * 0.78, skin);
    // Gives drawing back to the head, so that shapes added after this do not swing with the trunk.
    to.go_on(head);
  }

  // Picks one ear shape per animal, the first that matches, and draws it on both sides.
  void ears(Coat skin) {
    const Coat inside = plain(is("pink_ears") ? kRose : 0xc99a8c), ear = is("dark_ears") ? plain(kDark) : skin;
    to.pair([&](double side) {
      const Vec3 root{side * h * 0.25, c.y + h * 0.34, c.z - h * 0.18};
      if (is("ears")) {
        // Pointed, and larger on those that hunt.
        const double big = is("front_eyes") ? 1.35 : 1;
        // Three boxes narrow as they climb, which gives a stepped point. They rise by 0.12 h but
        // are 0.14 h high, so each overlaps the one below.
        for (const auto& [up, wide_] : {std::pair{0.02, 0.28}, {0.14, 0.2}, {0.26, 0.1}})
          to.box(root + Vec3{side * h * 0.02, h * up * big, 0}, {h * wide_ * big, h * 0.14 * big, h * 0.11}, ear);
        to.box(root + Vec3{side * h * 0.02, h * 0.08 * big, h * 0.045}, {h * 0.13 * big, h * 0.2 * big, h * 0.05},
               inside);
      } else if (is("round_ears")) {
        to.box(root + Vec3{side * h * 0.05, h * 0.06, 0}, {h * 0.24, h * 0.22, h * 0.1},
               is("eye_patches") ? plain(kDark) : ear);
        if (!is("eye_patches"))
          to.box(root + Vec3{side * h * 0.05, h * 0.05, h * 0.04}, {h * 0.12, h * 0.12, h * 0.04}, inside);
      } else if (is("fluffy_ears")) {
        to.box(root + Vec3{side * h * 0.24, 0, h * 0.05}, {h * 0.46, h * 0.46, h * 0.18}, to.coat("wool", kind.color));
        to.box(root + Vec3{side * h * 0.24, -h * 0.04, h * 0.13}, {h * 0.26, h * 0.26, h * 0.06}, plain(kSnow));
      } else if (is("long_ears")) {
        to.beam(root, root + Vec3{side * h * 0.08, h * 0.95, -h * 0.12}, h * 0.17, h * 0.09, ear);
        to.beam(root + Vec3{0, h * 0.1, h * 0.04}, root + Vec3{side * h * 0.07, h * 0.8, -h * 0.05}, h * 0.09, h * 0.05,
                inside);
      } else if (is("side_ears")) {
        to.beam({side * h * 0.32, c.y + h * 0.14, c.z - h * 0.2}, {side * h * 0.74, c.y + h * 0.12, c.z - h * 0.28},
                h * 0.07, h * 0.2, ear);
      } else if (is("lop_ears")) {
        to.beam({side * h * 0.26, c.y + h * 0.38, c.z - h * 0.05}, {side * h * 0.38, c.y + h * 0.2, c.z + h * 0.34},
                h * 0.24, h * 0.06, ear);
      } else if (is("flaps") || is("small_flaps")) {
        const double big = is("flaps") ? 1 : 0.55;
        // The middle moves out as the flap grows, which keeps the inner edge inside the skull:
        // 0.27 h from the midline for large flaps and about 0.3 h for small ones.
        to.block({side * h * (0.34 + 0.3 * big), c.y - h * 0.06 * big, c.z - h * 0.2},
                 {side * h * 0.74 * big, 0, -h * 0.34 * big}, {0, h * 1.06 * big, 0}, {0, 0, h * 0.07},
                 to.coat(kind.pattern, kind.other, kind.other));
      }
    });
  }

  void horns() {
    const Coat bone = horn();
    // Horns start just under the skull's top, which is 0.36 h above c, so their roots are buried.
    const double y = c.y + h * 0.32, t = h * 0.11;
    to.pair([&](double side) {
      // Turns offsets in head heights into a mirrored point: sideways from the midline, up from y
      // and ahead from the head's middle. Unlike the ears, the tests below are independent, so
      // several kinds of horn can be combined.
      const auto at = [&](double x, double up, double ahead) {
        return Vec3{side * h * x, y + h * up, c.z + h * ahead};
      };
      if (is("horns")) taper({at(0.24, 0, -0.1), at(0.52, 0.06, -0.08), at(0.58, 0.32, -0.02)}, t * 1.1, t * 0.8, bone);
      if (is("wide_horns"))
        taper({at(0.26, 0, -0.1), at(0.78, 0.02, -0.1), at(0.95, 0.3, 0), at(0.84, 0.62, -0.04)}, t * 1.4, t * 0.8,
              bone);
      if (is("hook_horns"))
        taper({at(0.14, 0.02, 0), at(0.5, -0.12, 0.04), at(0.68, 0.06, 0.04), at(0.52, 0.36, 0)}, t * 1.5, t * 0.8,
              bone);
      if (is("plate_horns")) {
        // The left and right halves meet at the midline, each being 0.34 h wide with its middle at
        // 0.17 h.
        to.box(at(0.17, 0.06, 0.12), {h * 0.34, h * 0.14, h * 0.44}, bone);
        taper({at(0.34, 0.04, 0.1), at(0.48, -0.4, 0.14), at(0.62, -0.46, 0.3), at(0.66, -0.2, 0.42)}, t * 1.5, t * 0.8,
              bone);
      }
      if (is("straight_horns")) taper({at(0.14, 0, -0.1), at(0.18, 0.85, -0.5), at(0.24, 1.6, -1.0)}, t, t * 0.7, bone);
      if (is("curved_horns"))
        taper({at(0.16, 0, 0), at(0.22, 0.6, -0.06), at(0.32, 0.98, -0.5), at(0.42, 0.86, -1.0), at(0.46, 0.48, -1.24)},
              t * 1.6, t, bone);
      if (is("knobs")) {
        to.beam(at(0.2, 0, -0.15), at(0.22, 0.42, -0.2), t, t, coat());
        to.box(at(0.22, 0.45, -0.2), {t * 1.7, t * 1.5, t * 1.7}, bone);
      }
      if (is("antlers")) {
        taper({at(0.16, 0, -0.1), at(0.5, 0.62, -0.5), at(0.66, 1.3, -0.36), at(0.52, 1.8, 0)}, t * 0.9, t * 0.7, bone);
        for (const double up : {0.62, 1.1, 1.4})
          to.beam(at(0.42 + up * 0.15, up, -0.46), at(0.36 + up * 0.2, up + 0.3, -0.02), t * 0.65, t * 0.65, bone);
        to.beam(at(0.2, 0.1, -0.1), at(0.16, 0.36, 0.5), t * 0.7, t * 0.7, bone);
      }
      if (is("palms")) {
        to.beam(at(0.2, 0, -0.1), at(0.7, 0.2, -0.14), t, t, bone);
        to.block(at(1.15, 0.62, -0.3), {side * h * 1.0, h * 0.36, -h * 0.1}, {side * -h * 0.1, h * 0.5, -h * 0.2},
                 {0, h * 0.05, h * 0.1}, bone);
        for (int i = 0; i < 4; ++i)
          to.beam(at(0.66 + i * 0.3, 0.72 + i * 0.1, -0.38), at(0.66 + i * 0.34, 1.1 + i * 0.12, -0.36), t * 0.8,
                  t * 0.8, bone);
      }
    });
    // Here front is the end of the snout, not the face's plane that head() passes around under
    // that name. The 0.4 h is half the skull's depth and must change with it.
    const double front = c.z + h * 0.4 + kind.snout * h;
    if (is("nose_horn"))
      taper({{0, c.y, front - h * 0.2}, {0, c.y + h * 0.42, front - h * 0.08}, {0, c.y + h * 0.86, front - h * 0.22}},
            h * 0.22, h * 0.13, bone);
    if (is("second_horn"))
      to.beam({0, c.y + h * 0.1, front - h * 0.55}, {0, c.y + h * 0.5, front - h * 0.56}, h * 0.14, h * 0.16, bone);
    if (is("three_horns")) {
      to.beam({0, c.y, front - h * 0.12}, {0, c.y + h * 0.38, front + h * 0.02}, h * 0.12, h * 0.12, bone);
      to.pair([&](double side) {
        taper({{side * h * 0.24, y - h * 0.05, c.z + h * 0.2},
               {side * h * 0.32, y + h * 0.3, c.z + h * 0.66},
               {side * h * 0.3, y + h * 0.44, c.z + h * 1.1}},
              h * 0.14, h * 0.1, bone);
      });
    }
    if (is("frill")) {
      to.block({0, c.y + h * 0.42, c.z - h * 0.42}, {h * 1.5, 0, 0}, {0, h * 0.95, -h * 0.45}, {0, h * 0.05, h * 0.1},
               to.coat("scales", kind.other, kind.color));
      for (int i = -3; i <= 3; ++i)
        to.box({i * h * 0.24, c.y + h * (0.94 - std::abs(i) * 0.05), c.z - h * 0.68}, {h * 0.12, h * 0.14, h * 0.1},
               bone);
    }
  }
};

}  // namespace

Model four_legs(Body body) { return FourLegs(body).run(); }

}  // namespace web
