// Animals, people and dragons: each plan builds its body out of what `Species` tells.
#include <algorithm>
#include <cmath>

#include "web/bodies/models.h"
#include "web/bodies/species.h"

namespace web {
namespace {

constexpr uint32_t kDark = 0x2c2624, kIvory = 0xf2ead6, kRose = 0xdf8f8c, kSnow = 0xf4f1ea;
constexpr double kManHigh = 1.76;
constexpr double kApart = 0.005;  // nodes between two colours, or they flicker

uint32_t between(uint32_t a, uint32_t b) { return (a >> 1 & 0x7f7f7f) + (b >> 1 & 0x7f7f7f); }

Vec3 slope(double degrees) {
  const double a = degrees * 3.14159265 / 180;
  return {0, std::sin(a), std::cos(a)};
}

/// What all plans share: the colours, and the words that tell kinds apart.
class Body {
 public:
  Body(const Species& kind, Pictures& pictures, double long_) : kind(kind), to(pictures, long_), s(kind.size) {}
  const Species& kind;
  Sculptor to;
  const double s;
  Coat coat() { return to.coat(kind.pattern, kind.color, or_color(kind.marks == kSame ? kind.other : kind.marks)); }
  Coat face() { return kind.face == kSame ? coat() : to.coat("fur", kind.face); }
  Coat legs() {
    return kind.legs == kSame ? to.coat(limb_pattern(), kind.color, or_color(kind.other)) : to.coat("fur", kind.legs);
  }
  std::string_view limb_pattern() const {
    return kind.pattern == "patches" || kind.pattern == "belly" || kind.pattern == "wool" ? "fur" : kind.pattern;
  }
  Coat horn(uint32_t usual = kIvory) { return to.coat("plain", kind.horn == kSame ? usual : kind.horn); }
  Coat plain(uint32_t color) { return to.coat("plain", color); }
  bool is(std::string_view word) const { return kind.is(word); }
  /// At the corners of a face, to be seen from ahead and from aside.
  void eyes(Vec3 middle, Vec3 head, double size, uint32_t color = 0x1b1718, uint32_t around = 0x1b1718,
            uint8_t look = 0) {
    Coat eye = to.coat("eye", color, around);
    eye.look = look;
    to.pair([&](double side) {
      to.block({middle.x + side * (head.x / 2 - size * 0.4), middle.y, middle.z + head.z / 2 - size * 0.4},
               {size, 0, 0}, {0, size, 0}, {0, 0, size}, eye, true);
    });
  }
  /// Thinner and thinner, from place to place.
  void taper(std::initializer_list<Vec3> way, double from, double until, Coat coat) {
    const double steps = double(way.size() - 1);
    double done = 0;
    for (auto at = way.begin(); at + 1 != way.end(); ++at, ++done) {
      const double wide = from + (until - from) * done / std::max(1.0, steps - 1);
      to.beam(*at, at[1], wide, wide, coat);
    }
  }

 private:
  static uint32_t or_color(uint32_t color) { return color == kSame ? 0 : color; }
};

// ---- Four legs

class FourLegs : public Body {
 public:
  FourLegs(const Species& kind, Pictures& pictures) : Body(kind, pictures, kind.size * kind.length) {}
  const double leg = kind.leg * s, deep = s - leg, wide = kind.wide * s, len = kind.length * s, h = kind.head * s;
  Vec3 c;  // the head's middle

  Model run() {
    to.part(Role::trunk, {0, leg, 0});
    trunk();
    for (const double z : {1.0, -1.0}) to.pair([&](double side) { limb(side, z); });
    tail();
    head();
    to.part(Role::seat, {0, s, 0});
    to.part(Role::top, c + Vec3{0, h, 0});
    return std::move(to.model);
  }

 private:
  void trunk() {
    const Coat fur = coat();
    const double middle = leg + deep / 2;
    if (is("slim")) {  // a deep chest, and a waist
      to.box({0, middle, len * 0.2}, {wide * 0.84, deep, len * 0.54}, fur);
      to.box({0, middle - deep * 0.03, len * 0.21}, {wide, deep * 0.8, len * 0.56}, fur);
      to.box({0, middle + deep * 0.1, -len * 0.22}, {wide * 0.8, deep * 0.74, len * 0.54}, fur);
    } else {
      to.box({0, middle, 0}, {wide * 0.84, deep, len * 0.95}, fur);
      to.box({0, middle - deep * 0.03, 0}, {wide, deep * 0.76, len}, fur);
    }
    if (is("shoulders")) to.box({0, s - deep * 0.12, len * 0.24}, {wide * 0.8, deep * 0.5, len * 0.42}, fur);
    if (is("skirt")) {
      to.box({0, leg + deep * 0.2, 0}, {wide * 1.14, deep * 0.9, len * 0.97}, fur);
      to.box({0, leg - deep * 0.18, 0}, {wide * 1.04, deep * 0.3, len * 0.86},
             to.coat(kind.pattern, kind.other, kind.other));
    }
    if (is("fleece")) to.box({0, middle + deep * 0.06, -len * 0.01}, {wide * 1.22, deep * 1.16, len * 1.06}, fur);
    if (is("yoke")) {  // dark shoulders
      to.box({0, middle, len * 0.27}, {wide * 1.03, deep * 1.03, len * 0.3}, plain(kDark));
    }
    if (is("saddle_white"))
      to.box({0, middle + deep * 0.03, -len * 0.16}, {wide * 1.03, deep * 1.02, len * 0.5}, to.coat("hide", 0xe8e4da));
    if (is("side_band"))
      to.box({0, middle + deep * 0.12, 0}, {wide * 1.03, deep * 0.16, len * 0.9}, to.coat("fur", kind.other));
    if (is("haunches")) to.box({0, middle - deep * 0.1, -len * 0.32}, {wide * 1.16, deep * 0.9, len * 0.4}, fur);
    if (is("humps"))
      for (const double z : {0.2, -0.2}) {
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
          const Vec3 root{i * wide * 0.2, s - std::abs(i) * deep * 0.16, len * (0.34 - row * 0.18)};
          to.beam(root, root + Vec3{i * wide * 0.09, deep * 0.42, -len * 0.12}, s * 0.05, s * 0.05,
                  row % 2 ? horn() : plain(kDark));
        }
    if (is("dome_shell")) {
      const Coat shell = to.coat("shell", kind.horn, 0xc9a868);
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
        const double z = len * (0.5 - i * 0.125), high = deep * (0.75 - std::abs(i - 4) * 0.13);
        const double x = (i % 2 ? 1 : -1) * wide * 0.13;
        to.block({x, s + high * 0.35, z}, {wide * 0.08, 0, 0}, {0, high * 0.72, high * 0.72},
                 {0, -high * 0.5, high * 0.5}, horn());
      }
  }

  void limb(double side, double front) {
    const bool sprawls = is("sprawl");
    const double thick = std::min(wide * 0.36, s * 0.24) * (is("sprawl") ? 0.8 : 1);
    const double x = side * (wide / 2 - thick * (sprawls ? -0.3 : 0.5) + kApart),
                 z = front * (len / 2 - thick * 0.525 + kApart);
    const double top = leg + deep * 0.3;
    // Two across go together; hares hop.
    to.part(Role::leg, {x, top, z}, 0, is("haunches") ? (front > 0 ? 0 : 0.4) : side * front > 0 ? 0 : 0.5);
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
      const double big = is("plume") ? 1.7 : 1;
      const Vec3 bend = root + Vec3{0, -s * 0.12, -s * 0.3 * big}, tip = bend + Vec3{0, -s * 0.12, -s * 0.32 * big};
      to.beam(root, bend, t * 2.2 * big, t * 2.4 * big, fur);
      to.beam(bend + Vec3{0, s * 0.02, s * 0.04}, tip, t * 2.8 * big, t * 3.2 * big, fur);
      to.beam(tip, tip + Vec3{0, -s * 0.05, -s * 0.12}, t * 1.9, t * 2, is("white_tip") ? plain(kSnow) : end);
    } else if (is("long_tail") || is("thick_tail")) {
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
      to.beam(root, root + Vec3{s * 0.05, s * 0.1, -s * 0.12}, t * 0.9, t * 0.9, fur);
      to.beam(root + Vec3{s * 0.05, s * 0.1, -s * 0.12}, root + Vec3{-s * 0.04, s * 0.16, -s * 0.06}, t * 0.9, t * 0.9,
              fur);
    } else if (is("reptile_tail") || is("club")) {
      const double w = std::min(wide * 0.62, deep * 0.9), l = len * 0.95;
      const Vec3 low{0, std::min(0.0, -root.y + deep * 0.3 + s * 0.05), 0};
      const Vec3 a = root + Vec3{0, -deep * 0.2, s * 0.08}, b = a + low * 0.5 + Vec3{0, 0, -l * 0.4},
                 c = a + low * 0.85 + Vec3{0, 0, -l * 0.75}, d = a + low + Vec3{0, 0, -l * 1.15};
      to.beam(a, b, w, w, fur), to.beam(b + Vec3{0, 0, s * 0.03}, c, w * 0.66, w * 0.66, fur),
          to.beam(c + Vec3{0, 0, s * 0.03}, d, w * 0.34, w * 0.36, fur);
      if (is("club")) to.box(d, {w * 0.95, w * 0.5, w * 0.8}, horn());
      if (is("tail_spikes"))
        for (const double along : {0.2, 0.65})
          to.pair([&](double side) {
            const Vec3 p = c + (d - c) * along;
            to.beam(p, p + Vec3{side * s * 0.2, s * 0.16, -s * 0.08}, s * 0.05, s * 0.05, horn(kIvory));
          });
    } else if (is("stub")) {
      to.box(root + Vec3{0, 0, -s * 0.03}, {s * 0.12, s * 0.16, s * 0.1}, fur);
    }
  }

  void head() {
    const Vec3 base{0, s - deep * (is("droop") ? 0.4 : 0.28), len / 2 - s * 0.07};
    const Vec3 way = slope(kind.lift), end = base + way * (kind.neck * s);
    const int part = to.part(Role::head, base);
    const Coat fur = kind.pattern == "belly" || kind.pattern == "spots" ? to.coat("fur", kind.color) : coat(),
               skin = kind.face == kSame ? fur : face();
    const double thick = std::min({h * 0.66, deep * 0.8, kind.neck > 0.6 ? s * 0.17 : 1e9});
    if (kind.neck > 0.6 && kind.size > 1)
      to.beam(base - way * (s * 0.08), base + (end - base) * 0.5, thick * 1.25, thick * 1.45, coat());
    to.beam(base - way * (s * 0.14), end + way * (h * 0.12), thick, thick * (is("slim") && is("mane") ? 1.6 : 1.2),
            kind.pattern == "net" || kind.pattern == "stripes" ? coat() : fur);
    c = end + Vec3{0, h * 0.1, h * 0.24};
    const Vec3 skull{h * 0.72, h * 0.72, h * 0.8};
    const double front = c.z + skull.z / 2;
    to.box(c, skull, skin);
    if (is("dome")) to.box(c + Vec3{0, h * 0.45, -h * 0.05}, {h * 0.5, h * 0.35, h * 0.5}, skin);
    if (is("ruff"))
      to.box(base + way * (kind.neck * s * 0.3), {thick * 1.45, thick * 1.68, thick * 1.23},
             to.coat("shaggy", kind.other == 0 ? kSnow : kind.other, 0xc8beb0));
    snout(skin, front);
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
        to.block(end + Vec3{side * h * 0.62, h * 0.05, -h * 0.05}, {h * 0.9, 0, side * -h * 0.3}, {0, h * 1.3, 0},
                 {0, 0, h * 0.06}, horn());
      });
    if (is("gills"))
      for (const double up : {0.3, 0.0, -0.25})
        to.pair([&](double side) {
          to.beam(c + Vec3{side * h * 0.3, h * up, -h * 0.3}, c + Vec3{side * h * 0.8, h * (up * 1.6 + 0.1), -h * 0.7},
                  h * 0.12, h * 0.12, horn());
        });
    if (is("dewlap")) to.box({0, c.y - h * 0.5, c.z}, {h * 0.08, h * 0.5, h * 0.5}, skin);
    if (is("long_trunk") || is("short_trunk")) trunk_of(part, skin, front);
  }

  void snout(Coat skin, double front) {
    const double l = kind.snout * h, y = c.y - h * 0.16;
    const bool broad = is("broad_snout") || is("muzzle") || is("heavy_nose"), jaws = is("jaws");
    Coat muzzle = skin;
    if (is("white_muzzle") || is("blaze")) muzzle = plain(kSnow);
    if (is("pale_snout")) muzzle = to.coat("fur", 0xc9a882);
    if (is("muzzle")) muzzle = plain(0xe0b8a8);
    if (is("dark_nose")) muzzle = plain(0x3a322e);
    if (is("broad_snout") || is("tube")) muzzle = skin;
    if (l > 0) {
      const bool is_long = l > h * 0.6 && !jaws && !is("tube");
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
        to.box({0, y + h * 0.05, front + l * 0.25}, {w * 1.12, high * 1.15, l * 0.6}, skin);
        to.box({0, y, front + l * 0.62}, {w, high, l * 0.5}, muzzle);
      } else {
        to.box({0, y, front + l / 2 - h * 0.02}, {w, high, l + h * 0.04}, muzzle);
      }
      const double tip = front + l * (is_long ? 0.87 : 1);
      if (is("disc")) {
        to.box({0, y + h * 0.03, tip + h * 0.03}, {w * 1.1, high * 0.9, h * 0.08}, plain(0xd98880));
        to.pair([&](double side) {
          to.box({side * h * 0.1, y + h * 0.04, tip + h * 0.07}, {h * 0.07, h * 0.12, h * 0.03}, plain(0x8a4844));
        });
      } else if (jaws) {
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
        taper({{side * h * 0.12, c.y - h * 0.3, front - h * 0.1},
               {side * h * 0.14, c.y - h * 0.72, front + h * 0.06},
               {side * h * 0.14, c.y - h * 0.95, front - h * 0.14}},
              h * 0.12, h * 0.09, horn());
      });
  }

  void trunk_of(int head, Coat skin, double front) {
    const bool is_long = is("long_trunk");
    const Vec3 root{0, c.y - h * 0.05, front - h * 0.04};
    const double drop = is_long ? c.y - h * 0.1 - s * 0.16 : h * 0.3, w = h * (is_long ? 0.3 : 0.26);
    const int upper = to.part(Role::tail, root, head);
    const Vec3 bend = root + Vec3{0, -drop * 0.5, h * (is_long ? 0.22 : 0.3)};
    to.beam(root + Vec3{0, h * 0.08, -h * 0.06}, bend, w, w, skin);
    to.part(Role::tail, bend, upper);
    to.beam(bend + Vec3{0, w * 0.2, 0}, bend + Vec3{0, -drop * 0.5, h * 0.02}, w * 0.78, w * 0.78, skin);
    to.go_on(head);
  }

  void ears(Coat skin) {
    const Coat inside = plain(is("pink_ears") ? kRose : 0xc99a8c), ear = is("dark_ears") ? plain(kDark) : skin;
    to.pair([&](double side) {
      const Vec3 root{side * h * 0.25, c.y + h * 0.34, c.z - h * 0.18};
      if (is("ears")) {
        // Pointed, and larger on those that hunt.
        const double big = is("front_eyes") ? 1.35 : 1;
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
        to.block({side * h * (0.34 + 0.3 * big), c.y - h * 0.06 * big, c.z - h * 0.2},
                 {side * h * 0.74 * big, 0, -h * 0.34 * big}, {0, h * 1.06 * big, 0}, {0, 0, h * 0.07},
                 to.coat(kind.pattern, kind.other, kind.other));
      }
    });
  }

  void horns() {
    const Coat bone = horn();
    const double y = c.y + h * 0.32, t = h * 0.11;
    to.pair([&](double side) {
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

// ---- On two legs, with a long tail behind

Model two_legs(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  const double s = b.s, leg = k.leg * s, deep = s - leg, wide = k.wide * s, len = k.length * s, h = k.head * s;
  const Coat hide = b.coat(), bare = b.legs();
  const bool upright = b.is("upright");
  to.part(Role::trunk, {0, leg, 0});
  const Vec3 hip{0, leg + deep * 0.35, -len * 0.12}, chest = hip + slope(upright ? 62 : 14) * (len * 0.62);
  to.beam(hip - slope(upright ? 62 : 14) * (len * 0.2), chest, wide, deep * (upright ? 0.85 : 0.9), hide);
  to.beam(hip, chest + slope(upright ? 62 : 14) * (len * 0.12), wide * 0.8, deep * 0.66, hide);
  to.pair([&](double side) {
    const Vec3 top{side * wide * 0.52, hip.y + deep * 0.05, hip.z};
    to.part(Role::leg, top, 0, side > 0 || upright ? 0 : 0.5);
    const Vec3 knee = top + Vec3{0, -top.y * 0.46, s * 0.1}, heel = Vec3{top.x, leg * 0.24, top.z - s * 0.1};
    to.beam(top + Vec3{0, deep * 0.15, 0}, knee, wide * 0.42, s * 0.22, bare);
    to.beam(knee + Vec3{0, s * 0.03, 0}, heel, wide * 0.26, s * 0.12, bare);
    to.beam(heel, {top.x, s * 0.03, top.z + s * 0.02}, wide * 0.2, s * 0.08, bare);
    to.box({top.x, s * 0.025, top.z + s * 0.1}, {wide * 0.36, s * 0.05, s * (upright ? 0.3 : 0.22)}, bare);
    if (!upright) to.box({top.x, s * 0.025, top.z + s * 0.23}, {wide * 0.3, s * 0.04, s * 0.05}, b.plain(kDark));
    const Vec3 shoulder = chest + Vec3{side * wide * 0.5, -deep * 0.18, 0};
    to.part(Role::arm, shoulder, 0, side * 0.25);
    const double arm = s * (b.is("long_arms") ? 0.26 : upright ? 0.24 : 0.13);
    to.beam(shoulder, shoulder + Vec3{0, -arm * 0.7, arm * 0.3}, s * 0.06, s * 0.06, bare);
    to.beam(shoulder + Vec3{0, -arm * 0.7, arm * 0.3}, shoulder + Vec3{0, -arm * 0.8, arm * 0.85}, s * 0.05, s * 0.05,
            bare);
  });
  const Vec3 root = hip + Vec3{0, deep * 0.1, -len * 0.16};
  to.part(Role::tail, root);
  const double drop = upright ? -root.y * 0.8 : deep * 0.15;
  const Vec3 a = root + Vec3{0, drop * 0.5, -len * 0.42}, c2 = root + Vec3{0, drop, -len * 0.95};
  to.beam(root + Vec3{0, 0, len * 0.1}, a, wide * 0.62, deep * 0.52, hide),
      to.beam(a + Vec3{0, 0, s * 0.03}, c2, wide * 0.36, deep * 0.3, hide);
  to.part(Role::tail, c2, int(to.model.size()) - 1);
  to.beam(c2 + Vec3{0, 0, s * 0.03}, c2 + Vec3{0, 0, -len * 0.5}, wide * 0.18, deep * 0.16, hide);

  const Vec3 base = chest, end = base + slope(k.lift) * (k.neck * s + deep * 0.2);
  to.part(Role::head, base);
  const Coat skin = k.pattern == "belly" ? to.coat("fur", k.color) : k.face == kSame ? hide : b.face();
  to.beam(base - slope(k.lift) * (s * 0.08), end, wide * 0.56, deep * 0.46, k.pattern == "belly" ? skin : hide);
  const Vec3 head = end + Vec3{0, h * 0.12, h * 0.2}, skull{h * 0.6, h * 0.62, h * 0.7};
  to.box(head, skull, skin);
  const double front = head.z + h * 0.35, l = k.snout * h;
  if (b.is("jaws")) {
    to.box({0, head.y + h * 0.02, front + l / 2 - h * 0.02}, {h * 0.48, h * 0.36, l}, skin);
    to.box({0, head.y - h * 0.19, front + l / 2 - h * 0.04}, {h * 0.44, h * 0.07, l * 0.94}, b.plain(kIvory));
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
  to.part(Role::seat, {0, s, -len * 0.05});
  to.part(Role::top, head + Vec3{0, h * 0.7, 0});
  return std::move(to.model);
}

// ---- Birds

Model bird(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  const bool chick = b.is("chick"), upright = b.is("upright");
  const double s = b.s, leg = k.leg * s, deep = s - leg, wide = k.wide * s, len = k.length * s, h = k.head * s;
  const Coat down = b.coat(), shank = b.plain(k.legs), beak = b.horn(0xe0a030);
  const Vec3 middle{0, leg + deep * 0.5, 0}, along = upright ? slope(78) : slope(8);
  to.part(Role::trunk, {0, leg, 0}, 0, upright ? 1.2 : 0);
  if (upright) {
    to.beam(middle - along * (len * 0.44), middle + along * (len * 0.44), wide, wide * 0.95, down);
    to.beam(middle - along * (len * 0.5), middle + along * (len * 0.46), wide * 0.8, wide * 0.78, down);
  } else {  // a full breast, and slim behind
    to.box(middle + Vec3{0, 0, len * 0.04}, {wide, deep * 0.86, len * 0.56}, down);
    to.box(middle + Vec3{0, -deep * 0.05, len * 0.12}, {wide * 0.8, deep * 0.94, len * 0.5}, down);
    to.box(middle + Vec3{0, deep * 0.04, len * 0.33}, {wide * 0.74, deep * 0.6, len * 0.14}, down);
    to.box(middle + Vec3{0, deep * 0.12, -len * 0.32}, {wide * 0.78, deep * 0.56, len * 0.3}, down);
  }
  if (b.is("red_breast") || b.is("white_breast")) {
    const Coat bib = b.plain(b.is("white_breast") ? kSnow : k.face);
    if (upright)
      to.beam(middle - along * (len * 0.4) + Vec3{0, 0, wide * 0.36},
              middle + along * (len * 0.34) + Vec3{0, 0, wide * 0.36}, wide * 0.74, wide * 0.3, bib);
    else
      to.box(middle + Vec3{0, -deep * 0.02, len * 0.33}, {wide * 0.86, deep * 0.72, len * 0.18}, bib);
  }
  const double foot = std::max(0.012, s * 0.05);
  to.pair([&](double side) {
    const Vec3 top{side * wide * 0.24, leg + deep * 0.15, upright ? 0 : -len * 0.02};
    to.part(Role::leg, top, 0, side > 0 ? 0 : 0.5);
    const double t = b.is("flightless") ? s * 0.08 : std::max(0.014, s * 0.06);
    if (b.is("flightless")) to.box({top.x, leg * 0.85, top.z}, {t * 2, leg * 0.5, t * 2.2}, down);
    to.box({top.x, top.y / 2, top.z}, {t, top.y, t}, shank);
    to.box({top.x, foot / 2, top.z + t * 1.2}, {t * 3, foot, t * 4}, shank);
    // Folded along the side; they open sideways from the shoulder.
    const Vec3 shoulder = middle + along * (len * 0.26) + Vec3{side * wide * 0.5, deep * (upright ? 0 : 0.28), 0};
    to.part(Role::wing, shoulder, 0, side);
    const Coat quills =
        to.coat("feathers", b.is("blue_wings") ? k.other : k.color, b.is("blue_wings") ? kDark : k.other);
    const double high = deep * (chick     ? 0.3
                                : upright ? 0.36
                                          : 0.62),
                 back = len * (chick ? 0.3 : 0.72), thick = std::max(0.012, s * 0.05);
    const Vec3 lie = upright ? -along : Vec3{0, -0.1, -1};
    to.block(shoulder + lie * (back * 0.45) + Vec3{side * thick * 0.6, upright ? 0 : -high * 0.42, 0}, {thick, 0, 0},
             upright ? Vec3{0, 0, high} : Vec3{0, high, 0}, lie * -back, quills);
    if (b.is("white_shoulders"))
      to.box(shoulder + Vec3{side * thick * 0.6, -high * 0.15, -back * 0.1},
             {thick + 2 * kApart, high * 0.4, back * 0.4}, b.plain(kSnow));
  });
  const Vec3 rump = middle - along * (len * 0.4);
  to.part(Role::tail, rump);
  const Coat train = b.is("white_tail") ? b.plain(kSnow) : to.coat("feathers", k.other, k.color);
  if (b.is("fan")) {
    for (int i = -4; i <= 4; ++i) {
      const double a = i * 0.32;
      to.block(rump + Vec3{std::sin(a) * s * 0.36, deep * 0.2 + std::cos(a) * s * 0.36, -s * 0.08},
               {std::cos(a) * s * 0.15, -std::sin(a) * s * 0.15, 0}, {std::sin(a) * s * 0.6, std::cos(a) * s * 0.6, 0},
               {0, 0, s * 0.03 + std::abs(i) * 0.001}, to.coat("bands", k.color, k.other), true);
    }
  } else if (!chick && !b.is("flightless")) {
    const double l = len * (b.is("long_feathers") ? 0.85 : 0.36);
    const double droop = upright ? -0.5 : b.is("comb") ? 0.7 : -0.05;
    to.beam(rump + Vec3{0, deep * 0.1, len * 0.06}, rump + Vec3{0, deep * 0.1 + l * droop, -l}, wide * 0.5, s * 0.06,
            train);
    if (b.is("lyre"))
      to.pair([&](double side) {
        to.beam(rump, rump + Vec3{side * wide * 0.7, deep * 0.3, -len * 0.5}, s * 0.1, s * 0.05, train);
      });
  }
  const Vec3 base = middle + along * (len * 0.36) + Vec3{0, upright ? 0 : deep * 0.12, upright ? 0 : -s * 0.02};
  const Vec3 end = base + slope(k.lift) * (k.neck * s);
  to.part(Role::head, base);
  const Coat bare = b.is("bare") || b.is("wattle") ? (k.face == kSame ? down : b.plain(k.face)) : down;
  const Coat mask = k.face == kSame || (b.is("red_breast") && !b.is("red_face")) ? down : b.plain(k.face);
  if (k.neck > 0.12) to.beam(base - slope(k.lift) * (s * 0.1), end + Vec3{0, h * 0.1, 0}, h * 0.52, h * 0.52, bare);
  if (b.is("ruff")) to.box(base, {h * 1.3, h * 0.6, h * 1.2}, b.plain(0xd8cfc0));
  const Vec3 head = end + Vec3{0, h * 0.3, h * 0.08}, skull{h * 0.8, h * 0.8, h * 0.8};
  to.box(head, skull, bare);
  const double front = head.z + h * 0.4, l = k.snout * h;
  if (mask.picture != down.picture)
    to.box({0, head.y - h * 0.05, front - h * 0.12}, {h * 0.8 + 2 * kApart, h * 0.62, h * 0.24 + 2 * kApart}, mask);
  if (b.is("great_eyes")) {
    to.pair([&](double side) {
      to.block({side * h * 0.2, head.y + h * 0.06, front}, {h * 0.32, 0, 0}, {0, h * 0.32, 0}, {0, 0, h * 0.08},
               to.coat("eye", 0x1b1718, 0xf0b020), true);
    });
  } else {
    b.eyes({0, head.y + h * 0.12, head.z}, skull, h * 0.2);
  }
  if (b.is("huge_beak")) {
    to.box({0, head.y, front + l * 0.42}, {h * 0.36, h * 0.5, l * 0.9}, beak);
    to.box({0, head.y - h * 0.08, front + l * 0.95}, {h * 0.3, h * 0.4, l * 0.24}, b.plain(kDark));
  } else if (b.is("thick_beak")) {
    to.box({0, head.y - h * 0.02, front + l * 0.4}, {h * 0.3, h * 0.52, l * 0.9}, beak);
    to.box({0, head.y, front + l * 0.05}, {h * 0.32, h * 0.6, l * 0.16}, b.plain(0x4a5a6c));
  } else if (b.is("hook")) {
    to.box({0, head.y - h * 0.02, front + l * 0.4}, {h * 0.26, h * 0.32, l * 0.9}, beak);
    to.box({0, head.y - h * 0.2, front + l * 0.8}, {h * 0.18, h * 0.26, l * 0.24}, beak);
  } else {
    to.box({0, head.y - h * 0.06, front + l / 2}, {h * (b.is("flat_beak") ? 0.44 : 0.24), h * 0.2, l}, beak);
  }
  if (b.is("comb")) to.box(head + Vec3{0, h * 0.48, h * 0.04}, {h * 0.12, h * 0.34, h * 0.6}, b.plain(0xd22f24));
  if (b.is("wattle")) to.box({0, head.y - h * 0.42, front + l * 0.2}, {h * 0.2, h * 0.36, h * 0.14}, b.plain(0xd22f24));
  if (b.is("red_brow"))
    to.pair([&](double side) {
      to.box({side * h * 0.36, head.y + h * 0.32, head.z + h * 0.16}, {h * 0.12, h * 0.12, h * 0.34},
             b.plain(0xd22f24));
    });
  if (b.is("crest"))
    to.beam(head + Vec3{0, h * 0.3, h * 0.1}, head + Vec3{0, h * 0.72, -h * 0.5}, h * 0.24, h * 0.16, down);
  if (b.is("tall_crest"))
    for (int i = 0; i < 3; ++i)
      to.beam(head + Vec3{0, h * 0.36, h * (0.2 - i * 0.16)},
              head + Vec3{0, h * (1.1 - i * 0.16), -h * (0.1 + i * 0.3)}, h * 0.12, h * 0.12, b.plain(0xf2cf3c));
  if (b.is("ear_tufts"))
    to.pair([&](double side) {
      to.beam(head + Vec3{side * h * 0.28, h * 0.34, h * 0.1}, head + Vec3{side * h * 0.42, h * 0.66, 0}, h * 0.16,
              h * 0.12, down);
    });
  to.part(Role::seat, {0, s, 0});
  to.part(Role::top, head + Vec3{0, h, 0});
  return std::move(to.model);
}

// ---- In the water

Model fish(Body b) {
  const Species& k = b.kind;
  Sculptor& to = b.to;
  const double s = b.s, wide = k.wide * s, high = k.head * s, fluke = b.is("fluke") ? 1 : 0;
  const Coat skin = b.coat(), fin = to.coat("plain", k.pattern == "belly" || fluke ? k.color
                                                     : k.other == 0                ? k.color
                                                                                   : k.other);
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
    return std::move(to.model);
  }
  to.box({0, y, s * 0.06}, {wide, high, s * 0.5}, skin);
  to.box({0, y, s * 0.34}, {wide * 0.8, high * 0.76, s * 0.2}, skin);
  if (!b.is("melon")) to.box({0, y - high * 0.06, s * 0.44}, {wide * 0.55, high * 0.46, s * 0.14}, skin);
  if (b.is("melon"))
    to.box({0, y + high * 0.12, s * 0.42}, {wide * 0.66, high * 0.6, s * 0.14}, skin),
        to.box({0, y - high * 0.22, s * 0.5}, {wide * 0.4, high * 0.16, s * 0.1}, skin);
  if (b.is("jaws")) to.box({0, y - high * 0.26, s * 0.44}, {wide * 0.66, high * 0.1, s * 0.1}, b.plain(kIvory));
  if (b.is("whiskers")) to.box({0, y - high * 0.2, s * 0.52}, {wide * 0.5, high * 0.24, s * 0.06}, b.plain(0xb8a898));
  b.eyes({0, y + high * 0.12, s * 0.34}, {wide * 0.82, 0, s * 0.12}, std::max(s * 0.035, high * 0.11));
  if (!fluke) {
    const double big = b.is("great_fin") ? 1.5 : 1;
    to.block({0, y + high * 0.5 + high * 0.2 * big, -s * 0.02}, {std::max(0.012, s * 0.015), 0, 0},
             {0, high * 0.5 * big, -high * 0.3 * big}, {0, 0, s * 0.2}, fin);
  }
  to.pair([&](double side) {
    to.part(Role::sail, {side * wide * 0.48, y - high * 0.22, s * 0.14}, 0, side * 0.2);
    const double l = s * (fluke || b.is("great_fin") ? 0.24 : 0.14);
    to.block({side * (wide * 0.5 + l * 0.4), y - high * 0.3, s * 0.1}, {side * l, -l * 0.3, -l * 0.5},
             {0, std::max(0.012, s * 0.015), 0}, {0, 0, l * 0.6}, fin);
  });
  const int tail = to.part(Role::tail, {0, y, -s * 0.18});
  to.box({0, y, -s * 0.26}, {wide * 0.62, high * 0.6, s * 0.22}, skin);
  to.part(Role::tail, {0, y, -s * 0.36}, tail);
  to.box({0, y, -s * 0.38}, {wide * 0.34, high * 0.34, s * 0.12}, skin);
  if (fluke)
    to.pair([&](double side) {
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
    to.part(Role::sail, {side * s * 0.18, t, 0}, 0, side * 0.75);
    to.box({side * s * 0.3, t, s * 0.02}, {s * 0.26, t * 0.8, s * 0.46}, skin);
    to.box({side * s * 0.46, t, -s * 0.02}, {s * 0.14, t * 0.5, s * 0.26}, skin);
    to.go_on(0);
    to.box({side * s * 0.1, t * 2, s * 0.2}, {s * 0.07, t * 0.7, s * 0.08}, b.plain(kDark));
  });
  to.part(Role::tail, {0, t, -s * 0.25});
  to.beam({0, t, -s * 0.24}, {0, t, -s * 0.6}, s * 0.06, t * 0.7, skin),
      to.beam({0, t, -s * 0.58}, {0, t, -s * 1.05}, s * 0.03, t * 0.4, skin);
  to.part(Role::top, {0, t * 5, 0});
  return std::move(to.model);
}

Model squid(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, w = s * 0.3;
  const Coat skin = b.coat();
  to.part(Role::trunk, {0, w * 0.6, 0});
  to.box({0, w * 0.6, -s * 0.14}, {w, w, s * 0.5}, skin),
      to.box({0, w * 0.6, -s * 0.44}, {w * 0.6, w * 0.6, s * 0.14}, skin);
  to.pair([&](double side) {
    to.block({side * w * 0.62, w * 0.6, -s * 0.4}, {side * w * 0.7, 0, -w * 0.3}, {0, s * 0.03, 0}, {0, 0, s * 0.2},
             skin);
  });
  to.box({0, w * 0.6, s * 0.18}, {w * 0.76, w * 0.76, s * 0.16}, skin);
  b.eyes({0, w * 0.66, s * 0.18}, {w * 0.82, 0, s * 0.1}, w * 0.3, 0x1b1718, kSnow);
  for (int i = 0; i < 8; ++i) {
    const double a = i * 3.14159 / 4 + 0.39;
    const Vec3 root{std::cos(a) * w * 0.26, w * 0.6 + std::sin(a) * w * 0.26, s * 0.26};
    to.part(Role::wave, root, 0, i / 8.0);
    to.beam(root, root + Vec3{std::cos(a) * w * 0.2, std::sin(a) * w * 0.2, s * (i % 4 == 0 ? 0.6 : 0.36)}, w * 0.14,
            w * 0.14, skin);
  }
  to.part(Role::top, {0, w * 1.8, 0});
  return std::move(to.model);
}

// ---- Low on the ground

Model snake(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, t = s * 0.085;
  const Coat skin = b.coat();
  constexpr int kPieces = 9;
  const double piece = s / kPieces;
  const bool hood = b.is("hood");
  to.part(Role::trunk, {0, t / 2, 0});
  for (int i = 0; i < kPieces; ++i) {
    const double z = s * 0.36 - i * piece, w = t * (i == 0 ? 0.9 : i > 5 ? 1.2 - (i - 5) * 0.24 : 1.2);
    to.part(Role::wave, {0, t / 2, z}, 0, -i / 6.0);
    to.box({0, w * 0.5, z - piece / 2}, {w, w, piece * 1.2}, skin);
  }
  const Vec3 neck{0, t * 0.5, s * 0.36};
  to.part(Role::head, neck);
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
  return std::move(to.model);
}

Model insect(Body b) {
  Sculptor& to = b.to;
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
    const double round = thin_waist ? 1 - 0.16 * (i - 1.6) * (i - 1.6) : 1 - 0.04 * i, piece = length / kRings;
    to.box({0, up, s * (from - (i + 0.5) * piece)}, {w * round, high * round, s * piece * 1.02},
           b.kind.pattern != "bands" ? skin : b.plain(i % 2 ? b.kind.other : b.kind.color));
  }
  if (b.is("wing_cover"))
    to.box({0, up + high * 0.45, -s * 0.16}, {w * 1.06, high * 0.3, s * 0.62}, skin),
        to.box({0, up + high * 0.48, -s * 0.16}, {w * 0.05, high * 0.32, s * 0.62}, thin);
  for (int i = 0; i < 3; ++i)
    to.pair([&](double side) {
      const Vec3 root{side * w * 0.36, up - high * 0.2, s * (0.16 - i * 0.1)};
      to.part(Role::leg, root, 0, (i % 2 == 0) == (side > 0) ? 0 : 0.5);
      const bool jumps = b.is("jumper") && i == 2;
      const Vec3 knee =
          root + Vec3{side * s * 0.16, s * (jumps ? 0.26 : 0.08), s * (0.08 - i * 0.1) * (jumps ? 1.6 : 1)};
      to.beam(root, knee, s * (jumps ? 0.06 : 0.035), s * (jumps ? 0.08 : 0.035), jumps ? skin : thin);
      to.beam(knee, {knee.x + side * s * 0.08, b.is("hovers") ? up - s * 0.24 : 0, knee.z - s * 0.03}, s * 0.028,
              s * 0.028, thin);
    });
  if (b.is("wings") || b.is("four_wings"))
    for (const double z : {0.1, -0.02}) {
      if (z < 0 && !b.is("four_wings")) break;
      to.pair([&](double side) {
        const Vec3 root{side * w * 0.3, up + high * 0.5, s * z};
        to.part(Role::sail, root, 0, side * 0.75);
        to.sheet(root + Vec3{0, 0, -s * 0.09}, {side * s * 0.56, s * 0.04, -s * 0.1}, {0, 0, s * 0.17},
                 b.plain(0xdfeaf0));
      });
    }
  to.part(Role::head, {0, up, s * 0.2});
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
  if (b.is("sting")) to.beam({0, up, s * 0.2 + h * 0.7}, {0, up - s * 0.16, s * 0.5}, s * 0.025, s * 0.025, thin);
  to.part(Role::top, {0, up + s, 0});
  return std::move(to.model);
}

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
      const double a = (i - 1.5) * 0.5, reach = s * (b.is("abdomen") ? 0.36 : 0.24);
      const Vec3 root{side * w * 0.45, up, s * (0.16 - i * 0.07)};
      const Vec3 out{side * std::cos(a), 0, -std::sin(a)};
      to.part(Role::leg, root, 0, (i % 2 == 0) == (side > 0) ? 0 : 0.5);
      const Vec3 knee = root + out * reach + Vec3{0, s * (b.is("abdomen") ? 0.2 : 0.08), 0};
      to.beam(root, knee, s * 0.05, s * 0.05, limbs);
      Vec3 foot = knee + out * (reach * 0.6);
      foot.y = 0;
      to.beam(knee, foot, s * 0.04, s * 0.04, limbs);
    });
  if (b.is("claws"))
    to.pair([&](double side) {
      const Vec3 root{side * w * 0.4, up, s * 0.2}, wrist{side * s * 0.34, up + s * 0.02, s * 0.42};
      to.part(Role::arm, root, 0, side * 0.25);
      to.beam(root, wrist, s * 0.07, s * 0.07, limbs);
      to.beam(wrist, wrist + Vec3{side * -s * 0.04, s * 0.02, s * 0.2}, s * 0.17, s * 0.12, limbs);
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

Model snail(Body b) {
  Sculptor& to = b.to;
  const double s = b.s;
  const Coat foot = b.coat();
  to.part(Role::trunk, {0, s * 0.1, 0});
  to.box({0, s * 0.08, 0}, {s * 0.3, s * 0.16, s * 1.0}, foot);
  // A round shell, ring in ring.
  const Vec3 hub{0, s * 0.48, -s * 0.1};
  for (const auto& [wide, size] : {std::pair{0.3, 0.68}, {0.38, 0.48}, {0.46, 0.28}, {0.52, 0.12}}) {
    const Coat ring = wide == 0.3 || wide == 0.46 ? b.plain(b.kind.other) : b.plain(0xd8a868);
    to.box(hub, {s * wide, s * size, s * size * 0.66}, ring),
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
    to.part(Role::leg, {side * w * 0.34, s * 0.36, w * 0.22}, 0, 0);
    to.beam({side * w * 0.34, s * 0.36, w * 0.22}, {side * w * 0.42, s * 0.03, w * 0.32}, w * 0.14, w * 0.14, skin);
    to.box({side * w * 0.44, s * 0.03, w * 0.4}, {w * 0.2, s * 0.06, w * 0.2}, skin);
  });
  to.part(Role::head, {0, s * 0.45, w * 0.25});
  to.box({0, s * 0.5, w * 0.42}, {w * 0.78, s * 0.36, w * 0.4}, skin);
  to.box({0, s * 0.4, w * 0.42}, {w * 0.8 + 2 * kApart, s * 0.05, w * 0.42}, b.plain(0xe6dfb0));
  to.pair([&](double side) {
    to.box({side * w * 0.27, s * 0.74, w * 0.42}, {w * 0.24, s * 0.24, w * 0.24}, skin);
    to.block({side * w * 0.33, s * 0.76, w * 0.45}, {w * 0.16, 0, 0}, {0, s * 0.16, 0}, {0, 0, w * 0.22},
             to.coat("eye", kDark, 0xf0c030), true);
  });
  to.part(Role::top, {0, s * 1.6, 0});
  return std::move(to.model);
}

// ---- In the air

Model bat(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, h = s * 0.34;
  const Coat fur = b.coat(), skin = to.coat("hide", b.kind.other);
  const double y = s * 0.4;
  to.part(Role::trunk, {0, y, 0});
  to.beam({0, y, -s * 0.24}, {0, y + s * 0.04, s * 0.2}, s * 0.26, s * 0.26, fur);
  to.pair([&](double side) {
    const Vec3 root{side * s * 0.11, y + s * 0.08, s * 0.08};
    const int arm = to.part(Role::sail, root, 0, side);
    to.block(root + Vec3{side * s * 0.27, 0, -s * 0.12}, {side * s * 0.54, 0, 0}, {0, s * 0.025, 0}, {0, 0, s * 0.5},
             skin);
    to.beam(root, root + Vec3{side * s * 0.55, 0, s * 0.12}, s * 0.045, s * 0.045, fur);
    const Vec3 joint = root + Vec3{side * s * 0.53, 0, 0};
    to.part(Role::sail, joint, arm, side * 0.5);
    to.block(joint + Vec3{side * s * 0.24, 0, -s * 0.1}, {side * s * 0.5, 0, -s * 0.06}, {0, s * 0.022, 0},
             {0, 0, s * 0.36}, skin);
    to.beam(joint + Vec3{0, 0, s * 0.1}, joint + Vec3{side * s * 0.5, 0, s * 0.02}, s * 0.035, s * 0.035, fur);
  });
  if (b.is("kite")) {
    to.part(Role::tail, {0, y, -s * 0.22});
    to.beam({0, y, -s * 0.2}, {0, y, -s * 0.85}, s * 0.05, s * 0.05, fur);
    to.block({0, y, -s * 0.92}, {s * 0.02, 0, 0}, {0, s * 0.14, s * 0.14}, {0, -s * 0.14, s * 0.14}, skin);
  }
  to.part(Role::head, {0, y + s * 0.06, s * 0.18});
  const Vec3 head{0, y + s * 0.12, s * 0.32}, skull{h * 0.8, h * 0.76, h * 0.8};
  to.box(head, skull, fur);
  b.eyes(head + Vec3{0, h * 0.1, 0}, skull, h * 0.2);
  if (b.is("beaked"))
    to.beam(head + Vec3{0, -h * 0.05, h * 0.3}, head + Vec3{0, -h * 0.12, h * 1.7}, h * 0.3, h * 0.3,
            b.plain(0xd8b878));
  else
    to.pair([&](double side) {
      to.beam(head + Vec3{side * h * 0.26, h * 0.3, 0}, head + Vec3{side * h * 0.42, h * 0.98, -h * 0.05}, h * 0.36,
              h * 0.1, skin);
    }),
        to.box(head + Vec3{0, -h * 0.1, h * 0.46}, {h * 0.3, h * 0.24, h * 0.14}, b.plain(0xb08070));
  to.part(Role::top, {0, y + s * 0.7, 0});
  return std::move(to.model);
}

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
    const int arm = to.part(Role::sail, root, 0, side);
    const double span = s * 1.05;
    to.beam(root, root + Vec3{side * span, s * 0.1, s * 0.08}, s * 0.09, s * 0.09, hide);
    to.block(root + Vec3{side * span * 0.5, s * 0.04, -s * 0.36}, {side * span, s * 0.1, 0}, {0, s * 0.025, 0},
             {0, 0, s * 0.84}, skin);
    const Vec3 joint = root + Vec3{side * span, s * 0.1, s * 0.06};
    to.part(Role::sail, joint, arm, side * 0.5);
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
  const int neck = to.part(Role::head, base, 0, 1);
  to.beam(base - Vec3{0, s * 0.05, s * 0.08}, bend, s * 0.24, s * 0.28, hide);
  const int upper = to.part(Role::head, bend, neck, 2);
  to.beam(bend - Vec3{0, s * 0.04, s * 0.03}, end, s * 0.18, s * 0.22, hide);
  for (const Vec3 p :
       {base + Vec3{0, s * 0.24, 0}, bend + Vec3{0, s * 0.08, -s * 0.1}, end + Vec3{0, s * 0.02, -s * 0.14}})
    to.beam(p, p + Vec3{0, s * 0.12, -s * 0.1}, s * 0.04, s * 0.08, spike);
  const Vec3 head = end + Vec3{0, h * 0.16, h * 0.2}, skull{h * 0.78, h * 0.66, h * 0.9};
  const int face = to.part(Role::head, end, upper, 3);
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

// ---- People

class Person : public Body {
 public:
  Person(const Species& kind, Pictures& pictures) : Body(kind, pictures, 0.62) {}

  Model run() {
    const Coat skin = plain(kind.face), shirt = cloth(kind.color), trousers = cloth(kind.other),
               shoes = plain(kind.legs), hair = to.coat("fur", kind.horn);
    if (is("ape")) return ape(skin, to.coat("fur", kind.color));
    const double waist = at(0.41), shoulder = at(0.745),
                 w = at(0.262) * (is("broad")  ? 1.3
                                  : is("thin") ? 0.8
                                               : 1),
                 d = at(0.145) * (is("broad") ? 1.3 : 1),
                 limb = at(0.1) * (is("broad")  ? 1.35
                                   : is("thin") ? 0.65
                                                : 1);
    to.part(Role::trunk, {0, waist, 0});
    to.box({0, (waist + shoulder) / 2, 0}, {w, shoulder - waist, d}, shirt);
    clothe(waist, shoulder, w, d, trousers);

    to.pair([&](double side) {
      const double x = side * w * 0.25;
      const double wide = std::min(w * 0.49, limb * 1.25), knee = waist * 0.5;
      const int leg = to.part(Role::leg, {x, waist, 0}, 0, side > 0 ? 0 : 0.5);
      to.box({x, (waist + knee) / 2, 0}, {wide, waist - knee, d * 0.92}, trousers);
      to.part(Role::shin, {x, knee, 0}, leg, side > 0 ? 0 : 0.5);
      to.box({x, knee / 2, 0}, {wide * 0.98, knee * 1.08, d * 0.9}, trousers);
      to.box({x, at(0.035), at(0.012)}, {wide * 1.04, at(0.07), d * (is("bare_feet") ? 1.3 : 1.1)}, shoes);

      const Vec3 root{side * (w / 2 + limb / 2), shoulder - at(0.03), 0};
      const int arm = to.part(Role::arm, root, 0, side);
      const double l = at(0.335), top = root.y + at(0.03);
      to.box({root.x, top - l * 0.28, 0}, {limb, l * 0.56, d * 0.86}, is("bare_arms") ? skin : shirt);
      to.box({root.x, top - l * 0.7, 0}, {limb * 0.94, l * 0.32, d * 0.8}, is("rope") || is("vest") ? skin : shirt);
      to.box({root.x, top - l * 0.92, 0}, {limb * 0.96, l * 0.16, d * 0.82}, is("cowl") ? shoes : skin);
      if (is("claws"))
        for (const double z : {-0.3, 0.0, 0.3})
          to.beam({root.x, top - l, d * z}, {root.x, top - l * 1.3, d * z + 0.05}, 0.012, 0.02, plain(0xd0d4da));
      if (is("shield") && side < 0)
        to.box({root.x - limb * 0.65, top - l * 0.62, 0}, {0.03, at(0.26), at(0.26)},
               to.coat("bands", 0xc2281f, kSnow)),
            to.box({root.x - limb * 0.75, top - l * 0.62, 0}, {0.03, at(0.1), at(0.1)}, plain(0x2a4fa8));
      if (side > 0) to.part(Role::hand, {root.x, top - l * 0.94, d * 0.2}, arm);
    });
    head(shoulder, skin, hair);
    to.part(Role::seat, {-w * 0.6, shoulder, 0});  // on his shoulder
    to.part(Role::top, {0, at(1.1), 0});
    return std::move(to.model);
  }

 private:
  double at(double share) const { return share * kManHigh * kind.size; }

  /// Apes go on their knuckles, with a human face ahead.
  Model ape(Coat skin, Coat hair) {
    const Coat fur = to.coat("fur", kind.color), pale = to.coat("fur", lighter(kind.color));
    const double big = is("broad") ? 1.3 : 1, w = at(0.25) * big;
    const Vec3 hip{0, at(0.36), -at(0.17)}, shoulders{0, at(0.56), at(0.13)}, way = shoulders - hip;
    to.part(Role::trunk, {0, hip.y, 0});
    to.beam(hip - way * 0.2, shoulders + way * 0.2, w * 0.9, at(0.21) * big, fur);
    to.beam(hip + way * 0.5, shoulders + way * 0.3, w * 1.2, at(0.26) * big, fur);
    to.beam(hip + way * 0.1 - Vec3{0, at(0.04), 0}, shoulders - Vec3{0, at(0.05), 0}, w * 0.7, at(0.22) * big, pale);
    to.pair([&](double side) {
      const Vec3 leg = hip + Vec3{side * w * 0.42, 0, 0}, arm = shoulders + Vec3{side * w * 0.66, at(0.04), at(0.02)};
      to.part(Role::leg, leg, 0, side > 0 ? 0.5 : 0);
      to.box({leg.x, leg.y * 0.55, leg.z}, {at(0.1) * big, leg.y * 0.9, at(0.13) * big}, fur);
      to.box({leg.x, at(0.03), leg.z + at(0.05)}, {at(0.1) * big + 2 * kApart, at(0.06), at(0.2)}, skin);
      to.part(Role::leg, arm, 0, side > 0 ? 0 : 0.5);
      to.box({arm.x, arm.y * 0.75, arm.z}, {at(0.11) * big, arm.y * 0.56, at(0.12) * big}, fur);
      to.box({arm.x, arm.y * 0.3, arm.z}, {at(0.09) * big, arm.y * 0.46, at(0.1) * big}, fur);
      to.box({arm.x, at(0.035), arm.z + at(0.01)}, {at(0.11) * big, at(0.07), at(0.12)}, skin);
    });
    if (!is("broad")) {
      const Vec3 root = hip - way * 0.2;
      to.part(Role::tail, root);
      taper({root, root + Vec3{0, -at(0.08), -at(0.2)}, root + Vec3{0, at(0.06), -at(0.38)},
             root + Vec3{0, at(0.3), -at(0.36)}, root + Vec3{0, at(0.38), -at(0.22)}},
            at(0.045), at(0.035), fur);
    }
    head(shoulders.y + at(0.06), skin, hair);
    to.model.back().pivot.z += at(0.24);
    to.part(Role::top, {0, at(0.95), at(0.2)});
    return std::move(to.model);
  }
  Coat cloth(uint32_t color) { return to.coat("plain", color); }

  void clothe(double waist, double shoulder, double w, double d, Coat trousers) {
    const double high = shoulder - waist, front = d / 2;
    const auto patch = [&](double x, double up, double wide, double tall, uint32_t color, double out = 0.012) {
      to.box({x, waist + high * up, front}, {wide, high * tall, out * 2}, plain(color));
    };
    if (is("skirt"))
      to.box({0, waist * 0.62, 0}, {w * 1.12, waist * 0.8, d * 1.35}, trousers),
          to.box({0, waist * 0.96, 0}, {w * 1.03, waist * 0.2, d * 1.16}, trousers);
    if (is("apron"))
      to.box({0, waist * 0.68, d * 0.68}, {w * 0.7, waist * 0.66, 0.02}, plain(0xece4d2)),
          patch(0, 0.25, w * 0.6, 0.5, 0xece4d2);
    if (is("belt"))
      to.box({0, waist + high * 0.05, 0}, {w * 1.04, high * 0.11, d * 1.08},
             plain(is("cowl") || is("star") ? 0xe2b23c : 0x3a2a1e)),
          patch(0, 0.05, w * 0.18, 0.12, 0xe2c26a, 0.02);
    if (is("vest"))
      to.pair([&](double side) {
        to.box({side * w * 0.33, waist + high * 0.55, 0}, {w * 0.38, high * 0.92, d * 1.1}, plain(darker(kind.color)));
      });
    if (is("star")) patch(0, 0.68, w * 0.4, 0.3, 0xf4e6b0), patch(0, 0.68, w * 0.22, 0.16, 0xe2b23c, 0.018);
    if (is("band")) patch(0, 0.72, w * 0.96, 0.14, 0x3f9ad8);
    if (is("core")) patch(0, 0.68, w * 0.24, 0.2, 0xbdf2ff, 0.016), to.model.back().quads.back().look = kGlows;
    if (is("collar")) patch(0, 0.92, w * 0.8, 0.08, 0xc9ccd4);
    if (is("tie")) patch(0, 0.7, w * 0.3, 0.6, 0xf0ede6), patch(0, 0.62, w * 0.12, 0.6, 0x8a1f24, 0.018);
    if (is("clouds"))
      to.pair([&](double side) { patch(side * w * 0.24, 0.3 + side * 0.12, w * 0.3, 0.16, 0xc2281f); }),
          to.box({0, waist * 0.7, 0}, {w * 1.12, waist * 0.8, d * 1.25}, plain(kind.color)),
          to.box({0, shoulder, 0}, {w * 0.74, high * 0.16, d * 1.2}, plain(kind.color));
    if (is("rope")) to.box({0, waist + high * 0.05, 0}, {w * 1.08, high * 0.14, d * 1.14}, plain(0x7a5f9a));
    if (is("gourd"))
      to.box({0, waist + high * 0.5, -d * 1.1}, {w * 0.7, high * 0.9, d * 0.9}, to.coat("plain", 0xc9a468));
    if (is("cape")) {
      const uint32_t color = is("red_cape")          ? 0xb3261e
                             : is("yellow_cape")     ? 0xe8c23c
                             : kind.legs == 0x22232a ? 0x22232a
                                                     : 0xece6da;
      to.part(Role::tail, {0, shoulder, -d * 0.55}, 0, 2);
      to.block({0, shoulder - at(0.3), -d * 0.62 - at(0.03)}, {w * 1.3, 0, 0}, {0, at(0.62), at(0.06)}, {0, 0, 0.025},
               plain(color));
      to.go_on(0);
    }
  }
  static uint32_t darker(uint32_t color) { return (color >> 1 & 0x7f7f7f) + (color >> 2 & 0x3f3f3f); }
  static uint32_t lighter(uint32_t color) { return darker(color) + 0x383430; }

  void head(double shoulder, Coat skin, Coat hair) {
    const double h = at(is("ape") ? 0.28 : 0.235), y = shoulder + h * (is("ape") ? 0.42 : 0.54), front = h * 0.5;
    to.part(Role::head, {0, shoulder, 0});
    const bool ape = is("ape"), cowl = is("cowl"), bald = is("bald");
    to.box({0, y, 0}, {h, h, h * 0.96}, ape || cowl ? hair : skin);
    const auto patch = [&](double x, double up, double wide, double tall, Coat coat, double out = 0.01) {
      to.box({x * h, y + up * h, front * 0.96}, {wide * h, tall * h, out * 2}, coat);
    };
    if (ape) {
      patch(0, 0.02, 0.74, 0.5, skin), to.box({0, y - h * 0.24, front}, {h * 0.62, h * 0.36, h * 0.36}, skin);
      patch(0, -0.1, 0.2, 0.07, plain(kDark), h * 0.23), patch(0, -0.3, 0.44, 0.04, plain(kDark), h * 0.23);
      to.pair([&](double side) {
        if (!is("broad"))  // monkeys have great ears
          to.box({side * h * 0.6, y + h * 0.04, 0}, {h * 0.2, h * 0.36, h * 0.1}, skin);
        else if (is("cheeks"))
          to.box({side * h * 0.46, y - h * 0.04, front * 0.86}, {h * 0.22, h * 0.62, h * 0.16},
                 to.coat("fur", kind.face));
      });
      to.box({0, y + h * 0.24, front * 0.94}, {h * 0.8, h * 0.12, h * 0.16}, hair);  // brows
    }
    if (cowl && kind.face != kind.horn) patch(0, -0.26, 0.76, 0.42, skin);
    const uint32_t white = is("white_eyes") || is("pointed") ? 0xf6f6f2 : 0x2f4a6a;
    if (!is("faceless") && !is("mask"))
      to.pair([&](double side) {
        if (!ape) patch(side * 0.23, 0.02, 0.24, 0.13, plain(is("glow_eyes") ? 0xbdf2ff : 0xf6f4ee), 0.012);
        patch(side * (ape ? 0.2 : 0.19), 0.02, is("white_eyes") && cowl ? 0.01 : 0.11, 0.13,
              plain(is("red_eyes") ? 0xc2281f
                    : ape          ? kDark
                                   : white),
              0.016);
        if (is("brows")) patch(side * 0.22, 0.16, 0.3, 0.09, plain(kDark), 0.02);
      });
    if (!is("faceless") && !ape && !is("veil") && !is("beard"))
      patch(0, -0.28, is("grin") ? 0.6 : 0.28, is("grin") ? 0.1 : 0.05, plain(is("grin") ? kDark : 0xa8685c), 0.014);
    if (is("veil")) to.box({0, y - h * 0.28, 0}, {h * 1.03, h * 0.46, h * 1.0}, plain(0x28304a));
    if (is("mask"))
      to.box({0, y + h * 0.03, front * 0.5}, {h * 1.03, h * 0.2, h * 0.52}, plain(0x1f1e24)),
          to.pair([&](double side) { patch(side * 0.21, 0.03, 0.18, 0.1, plain(0xf6f4ee), h * 0.06); });
    if (!ape && !cowl && !bald) {
      to.box({0, y + h * 0.43, -h * 0.01}, {h * 1.07, h * 0.24, h * 1.05}, hair);
      to.box({0, y + h * 0.12, -h * 0.34}, {h * 1.07, h * 0.6, h * 0.4}, hair);
      if (is("long_hair")) to.box({0, y - h * 0.24, -h * 0.42}, {h * 1.04, h * 1.0, h * 0.28}, hair);
      if (is("spiky"))
        for (int i = 0; i < 9; ++i) {
          const Vec3 root{(i % 3 - 1) * h * 0.32, y + h * 0.5, (i / 3 - 1) * h * 0.3};
          to.beam(root, root + Vec3{(i % 3 - 1) * h * 0.2, h * 0.26, (i / 3 - 1.3) * h * 0.16}, h * 0.2, h * 0.2, hair);
        }
      if (is("top_knot")) to.beam({0, y + h * 0.5, -h * 0.3}, {0, y + h * 0.9, -h * 0.5}, h * 0.34, h * 0.3, hair);
    }
    if (is("beard"))
      to.box({0, y - h * 0.38, front * 0.62}, {h * 0.84, h * 0.34, h * 0.42}, hair),
          patch(0, -0.28, 0.26, 0.05, plain(0x8a5048), h * 0.13);
    if (is("hat"))
      to.box({0, y + h * 0.46, 0}, {h * 1.7, h * 0.09, h * 1.7}, to.coat("bands", 0xd8b868, 0xc49f52)),
          to.box({0, y + h * 0.64, 0}, {h * 1.02, h * 0.34, h * 1.02}, to.coat("bands", 0xd8b868, 0xc49f52));
    if (is("cone_hat"))
      to.box({0, y + h * 0.5, 0}, {h * 1.6, h * 0.12, h * 1.6}, plain(0xc23a2c)),
          to.box({0, y + h * 0.66, 0}, {h * 0.9, h * 0.28, h * 0.9}, plain(0xc23a2c));
    if (is("headband"))
      to.box({0, y + h * 0.24, 0}, {h * 1.1, h * 0.16, h * 1.16}, plain(0x28304a)),
          patch(0, 0.24, 0.6, 0.13, plain(0xb8bec8), h * 0.12);
    if (is("tiara"))
      to.box({0, y + h * 0.26, 0}, {h * 1.1, h * 0.09, h * 1.16}, plain(0xe8b82c)),
          patch(0, 0.3, 0.16, 0.18, plain(0xc2281f), h * 0.12);
    if (is("helmet")) to.box({0, y + h * 0.4, 0}, {h * 1.1, h * 0.32, h * 1.1}, plain(0xb8bec8));
    if (is("pointed") || is("helmet"))
      to.pair([&](double side) {
        to.beam({side * h * 0.4, y + h * 0.4, 0}, {side * h * 0.46, y + h * 0.82, -h * 0.06}, h * 0.14, h * 0.1,
                is("helmet") ? plain(0xe8ecf0) : hair);
      });
  }
};

void add_saddle(Model& model, const Species& kind, Pictures& pictures) {
  Sculptor to(pictures, 1);
  const double s = kind.size, wide = kind.wide * s;
  to.part(Role::trunk, model[0].pivot);
  const Coat leather = to.coat("plain", 0x4c2b1a), iron = to.coat("plain", 0xb4bac2);
  to.box({0, s * 0.91, -s * 0.02}, {wide * 1.1, s * 0.24, s * 0.46}, to.coat("bands", 0xa8392f, 0xc9a24c));
  to.box({0, s * 1.04, -s * 0.02}, {wide * 0.86, s * 0.05, s * 0.36}, leather);
  for (const double z : {0.15, -0.2}) to.box({0, s * 1.09, s * z}, {wide * 0.6, s * 0.08, s * 0.05}, leather);
  to.pair([&](double side) {
    to.box({side * wide * 0.58, s * 0.78, 0}, {s * 0.02, s * 0.34, s * 0.04}, leather);
    to.box({side * wide * 0.6, s * 0.6, 0}, {s * 0.05, s * 0.03, s * 0.1}, iron);
  });
  model[0].quads.insert(model[0].quads.end(), to.model[0].quads.begin(), to.model[0].quads.end());
}

}  // namespace

Model sculpt_creature(const Species& species, std::string_view texture, Pictures& pictures) {
  Species kind = dressed(species, texture);
  if (texture.find("tadpole") != texture.npos)
    kind = {.name = "tadpole",
            .plan = Plan::fish,
            .size = 0.3,
            .pattern = "plain",
            .color = 0x4c4a30,
            .other = 0x4c4a30,
            .wide = 0.3,
            .head = 0.3};
  // Shorn, or a lamb: short hair.
  const bool shorn = has_word(kind.name, "sheep") && texture == "faunel_sheep.png";
  if (shorn) kind.pattern = "fur", kind.color = 0xeae2d3, kind.has = "side_ears stub hooves";
  const Body body(kind, pictures, kind.size * kind.length);
  Model model;
  switch (kind.plan) {
    case Plan::four:
      model = FourLegs(kind, pictures).run();
      break;
    case Plan::two:
      model = two_legs(body);
      break;
    case Plan::bird:
      model = bird(body);
      break;
    case Plan::fish:
      model = fish(body);
      break;
    case Plan::seal:
      model = seal(body);
      break;
    case Plan::ray:
      model = ray(body);
      break;
    case Plan::snake:
      model = snake(body);
      break;
    case Plan::insect:
      model = insect(body);
      break;
    case Plan::spider:
      model = spider(body);
      break;
    case Plan::snail:
      model = snail(body);
      break;
    case Plan::squid:
      model = squid(body);
      break;
    case Plan::frog:
      model = frog(body);
      break;
    case Plan::bat:
      model = bat(body);
      break;
    case Plan::dragon:
      model = dragon(body);
      break;
    case Plan::person:
      model = Person(kind, pictures).run();
      break;
  }
  if (texture.find("saddle") != texture.npos) add_saddle(model, kind, pictures);
  return model;
}

}  // namespace web
