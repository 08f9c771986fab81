// Birds and bats.
#include "web/bodies/plans.h"

namespace web {
namespace {

// Builds the models of birds and bats from boxes, beams and blocks, scaled by the proportions and
// traits of their kind. A bird goes through run(), which adds trunk, legs, wings, tail and head in
// turn; a bat is put together in one function. Shapes follow the part they belong to, so the order
// of calls matters: bill() and crest() open no part and must come straight after head(), which
// also sets the position they build on.
class Bird : public Body {
 public:
  explicit Bird(const Body& body) : Body(body) {}
  const bool chick = is("chick"), upright = is("upright");
  // Fields are initialised in the order they are declared, so leg must precede deep, and both
  // precede middle. With s = 1 and kind.leg = 0.3, deep is 0.7 and the trunk's middle lies at
  // 0.65.
  const double leg = kind.leg * s, deep = s - leg, wide = kind.wide * s, len = kind.length * s, h = kind.head * s;
  const Coat down = coat(), shank = plain(kind.legs), beak = horn(0xe0a030);
  // The axis from rump to neck; wings, tail and head are placed along it and so follow a change of
  // slope.
  const Vec3 middle{0, leg + deep * 0.5, 0}, along = upright ? slope(78) : slope(8);
  Vec3 c;  // the head's middle

  Model run() {
    trunk();
    to.pair([&](double side) { limb(side), wing(side); });
    tail();
    head();
    // The skull is 0.8 h deep around c, so c.z + 0.4 h is its front face, from which the bill is
    // measured.
    bill(c.z + h * 0.4, kind.snout * h);
    crest(c.z + h * 0.4, kind.snout * h);
    to.part(Role::seat, {0, s, 0});
    to.part(Role::top, c + Vec3{0, h, 0});
    return std::move(to.model);
  }

 private:
  void trunk() {
    to.part(upright ? Role::upright : Role::trunk, {0, leg, 0});
    if (upright) {
      // The second beam is thinner but longer, 0.96 len against 0.88, so it sticks out at both
      // ends and rounds them off.
      to.beam(middle - along * (len * 0.44), middle + along * (len * 0.44), wide, wide * 0.95, down);
      to.beam(middle - along * (len * 0.5), middle + along * (len * 0.46), wide * 0.8, wide * 0.78, down);
    } else {  // a full breast, and slim behind
      // These overlap lengthwise to leave no gap. Measured from the middle in units of len, they
      // span -0.24 to 0.32, -0.13 to 0.37, 0.26 to 0.40 and -0.47 to -0.17.
      to.box(middle + Vec3{0, 0, len * 0.04}, {wide, deep * 0.86, len * 0.56}, down);
      to.box(middle + Vec3{0, -deep * 0.05, len * 0.12}, {wide * 0.8, deep * 0.94, len * 0.5}, down);
      to.box(middle + Vec3{0, deep * 0.04, len * 0.33}, {wide * 0.74, deep * 0.6, len * 0.14}, down);
      to.box(middle + Vec3{0, deep * 0.12, -len * 0.32}, {wide * 0.78, deep * 0.56, len * 0.3}, down);
    }
    if (is("red_breast") || is("white_breast")) {
      // White wins if both traits are set. On a level bird the bib reaches 0.42 len forward, just
      // past the breast's 0.40, or it would be buried.
      const Coat bib = plain(is("white_breast") ? kSnow : kind.face);
      if (upright)
        to.beam(middle - along * (len * 0.4) + Vec3{0, 0, wide * 0.36},
                middle + along * (len * 0.34) + Vec3{0, 0, wide * 0.36}, wide * 0.74, wide * 0.3, bib);
      else
        to.box(middle + Vec3{0, -deep * 0.02, len * 0.33}, {wide * 0.86, deep * 0.72, len * 0.18}, bib);
    }
  }

  void limb(double side) {
    const double foot = std::max(0.012, s * 0.05);
    // The hip lies above the trunk's underside, so the leg starts inside the body and shows no gap
    // there.
    const Vec3 top{side * wide * 0.24, leg + deep * 0.15, upright ? 0 : -len * 0.02};
    to.part(Role::leg, top, 0, side > 0 ? 0 : 0.5);
    // The lower limits keep small birds' legs and feet visible: at s = 0.2, 0.06 s would be 0.012,
    // so t becomes 0.014.
    const double t = is("flightless") ? s * 0.08 : std::max(0.014, s * 0.06);
    if (is("flightless")) to.box({top.x, leg * 0.85, top.z}, {t * 2, leg * 0.5, t * 2.2}, down);
    to.box({top.x, top.y / 2, top.z}, {t, top.y, t}, shank);
    to.box({top.x, foot / 2, top.z + t * 1.2}, {t * 3, foot, t * 4}, shank);
  }

  /// Folded along the side; they open sideways from the shoulder.
  void wing(double side) {
    const Vec3 shoulder = middle + along * (len * 0.26) + Vec3{side * wide * 0.5, deep * (upright ? 0 : 0.28), 0};
    to.part(Role::wing, shoulder);
    const Coat quills =
        to.coat("feathers", is("blue_wings") ? kind.other : kind.color, is("blue_wings") ? kDark : kind.other);
    const double high = deep * (chick     ? 0.3
                                : upright ? 0.36
                                          : 0.62),
                 back = len * (chick ? 0.3 : 0.72), thick = std::max(0.012, s * 0.05);
    // The way the folded wing points from its shoulder: down the body of an upright bird,
    // otherwise back and slightly down.
    const Vec3 lie = upright ? -along : Vec3{0, -0.1, -1};
    // The centre lies 0.45 of the length along, so the wing starts a little ahead of the shoulder.
    // Moving it out by 0.6 of its thickness leaves its inner face 0.1 thick clear of the flank.
    to.block(shoulder + lie * (back * 0.45) + Vec3{side * thick * 0.6, upright ? 0 : -high * 0.42, 0}, {thick, 0, 0},
             upright ? Vec3{0, 0, high} : Vec3{0, high, 0}, lie * -back, quills);
    if (is("white_shoulders"))
      to.box(shoulder + Vec3{side * thick * 0.6, -high * 0.15, -back * 0.1},
             {thick + 2 * kApart, high * 0.4, back * 0.4}, plain(kSnow));
  }

  void tail() {
    const Vec3 rump = middle - along * (len * 0.4);
    // Opened even for chicks and flightless birds, which get no feathers on it unless they have a
    // fan.
    to.part(Role::tail, rump);
    const Coat train = is("white_tail") ? plain(kSnow) : to.coat("feathers", kind.other, kind.color);
    if (is("fan")) {
      // Nine feathers spread from -1.28 to 1.28 radians about a point above the rump. Neighbours
      // overlap, and the term with abs(i) gives them different depths so that their faces don't
      // coincide.
      for (int i = -4; i <= 4; ++i) {
        const double a = i * 0.32;
        to.block(rump + Vec3{std::sin(a) * s * 0.36, deep * 0.2 + std::cos(a) * s * 0.36, -s * 0.08},
                 {std::cos(a) * s * 0.15, -std::sin(a) * s * 0.15, 0},
                 {std::sin(a) * s * 0.6, std::cos(a) * s * 0.6, 0}, {0, 0, s * 0.03 + std::abs(i) * 0.001},
                 to.coat("bands", kind.color, kind.other), true);
      }
    } else if (!chick && !is("flightless")) {
      const double l = len * (is("long_feathers") ? 0.85 : 0.36);
      // Rise per length of tail, negative for sinking: with a comb and len = 1, l is 0.36 and the
      // tip ends about 0.25 above the tail's root.
      const double droop = upright ? -0.5 : is("comb") ? 0.7 : -0.05;
      to.beam(rump + Vec3{0, deep * 0.1, len * 0.06}, rump + Vec3{0, deep * 0.1 + l * droop, -l}, wide * 0.5, s * 0.06,
              train);
      if (is("lyre"))
        to.pair([&](double side) {
          to.beam(rump, rump + Vec3{side * wide * 0.7, deep * 0.3, -len * 0.5}, s * 0.1, s * 0.05, train);
        });
    }
  }

  void head() {
    const Vec3 base = middle + along * (len * 0.36) + Vec3{0, upright ? 0 : deep * 0.12, upright ? 0 : -s * 0.02};
    const Vec3 end = base + slope(kind.lift) * (kind.neck * s);
    to.part(Role::head, base);
    const Coat bare = is("bare") || is("wattle") ? (kind.face == kSame ? down : plain(kind.face)) : down;
    // kind.face also colours the bib, so a red breast leaves the face in plain down unless
    // red_face asks for both.
    const Coat mask = kind.face == kSame || (is("red_breast") && !is("red_face")) ? down : plain(kind.face);
    // A shorter neck gets no beam. The beam starts 0.1 s behind the base, so that it is rooted in
    // the trunk.
    if (kind.neck > 0.12)
      to.beam(base - slope(kind.lift) * (s * 0.1), end + Vec3{0, h * 0.1, 0}, h * 0.52, h * 0.52, bare);
    if (is("ruff")) to.box(base, {h * 1.3, h * 0.6, h * 1.2}, plain(0xd8cfc0));
    // run(), bill() and crest() read this afterwards; before head() has run it isn't the head's
    // place.
    c = end + Vec3{0, h * 0.3, h * 0.08};
    const Vec3 skull{h * 0.8, h * 0.8, h * 0.8};
    to.box(c, skull, bare);
    const double front = c.z + h * 0.4;
    // A mask with the same picture as the down would add nothing. Otherwise it stands out by
    // kApart at the front and sides, so its faces don't coincide with the skull's.
    if (mask.picture != down.picture)
      to.box({0, c.y - h * 0.05, front - h * 0.12}, {h * 0.8 + 2 * kApart, h * 0.62, h * 0.24 + 2 * kApart}, mask);
    if (is("great_eyes")) {
      to.pair([&](double side) {
        to.block({side * h * 0.2, c.y + h * 0.06, front}, {h * 0.32, 0, 0}, {0, h * 0.32, 0}, {0, 0, h * 0.08},
                 to.coat("eye", 0x1b1718, 0xf0b020), true);
      });
    } else {
      eyes({0, c.y + h * 0.12, c.z}, skull, h * 0.2);
    }
  }

  void bill(double front, double l) {
    // The first matching trait decides, so a huge beak hides a thick or hooked one. These three
    // start slightly inside the skull, and the hook's tip hangs below the beak.
    if (is("huge_beak")) {
      to.box({0, c.y, front + l * 0.42}, {h * 0.36, h * 0.5, l * 0.9}, beak);
      to.box({0, c.y - h * 0.08, front + l * 0.95}, {h * 0.3, h * 0.4, l * 0.24}, plain(kDark));
    } else if (is("thick_beak")) {
      to.box({0, c.y - h * 0.02, front + l * 0.4}, {h * 0.3, h * 0.52, l * 0.9}, beak);
      to.box({0, c.y, front + l * 0.05}, {h * 0.32, h * 0.6, l * 0.16}, plain(0x4a5a6c));
    } else if (is("hook")) {
      to.box({0, c.y - h * 0.02, front + l * 0.4}, {h * 0.26, h * 0.32, l * 0.9}, beak);
      to.box({0, c.y - h * 0.2, front + l * 0.8}, {h * 0.18, h * 0.26, l * 0.24}, beak);
    } else {
      to.box({0, c.y - h * 0.06, front + l / 2}, {h * (is("flat_beak") ? 0.44 : 0.24), h * 0.2, l}, beak);
    }
  }

  /// What else one knows it by.
  void crest(double front, double l) {
    // The traits are tested one by one and may be combined. The comb's lower edge, 0.31 h above c,
    // is sunk into the skull, whose top is at 0.4 h.
    if (is("comb")) to.box(c + Vec3{0, h * 0.48, h * 0.04}, {h * 0.12, h * 0.34, h * 0.6}, plain(0xd22f24));
    if (is("wattle")) to.box({0, c.y - h * 0.42, front + l * 0.2}, {h * 0.2, h * 0.36, h * 0.14}, plain(0xd22f24));
    if (is("red_brow"))
      to.pair([&](double side) {
        to.box({side * h * 0.36, c.y + h * 0.32, c.z + h * 0.16}, {h * 0.12, h * 0.12, h * 0.34}, plain(0xd22f24));
      });
    if (is("crest")) to.beam(c + Vec3{0, h * 0.3, h * 0.1}, c + Vec3{0, h * 0.72, -h * 0.5}, h * 0.24, h * 0.16, down);
    // Three feathers, each rooted further back than the one before, with a lower tip that leans
    // further back: tips at 1.1, 0.94 and 0.78 h.
    if (is("tall_crest"))
      for (int i = 0; i < 3; ++i)
        to.beam(c + Vec3{0, h * 0.36, h * (0.2 - i * 0.16)}, c + Vec3{0, h * (1.1 - i * 0.16), -h * (0.1 + i * 0.3)},
                h * 0.12, h * 0.12, plain(0xf2cf3c));
    if (is("ear_tufts"))
      to.pair([&](double side) {
        to.beam(c + Vec3{side * h * 0.28, h * 0.34, h * 0.1}, c + Vec3{side * h * 0.42, h * 0.66, 0}, h * 0.16,
                h * 0.12, down);
      });
  }
};

}  // namespace

Model bird(Body body) { return Bird(body).run(); }

Model bat(Body b) {
  Sculptor& to = b.to;
  const double s = b.s, h = s * 0.34;
  const Coat fur = b.coat(), skin = to.coat("hide", b.kind.other);
  const double y = s * 0.4;
  to.part(Role::trunk, {0, y, 0});
  to.beam({0, y, -s * 0.24}, {0, y + s * 0.04, s * 0.2}, s * 0.26, s * 0.26, fur);
  to.pair([&](double side) {
    const Vec3 root{side * s * 0.11, y + s * 0.08, s * 0.08};
    // The index of this part is handed to the wing tip below, which hangs on the arm and moves
    // with it.
    const int arm = to.part(Role::wide_wing, root);
    to.block(root + Vec3{side * s * 0.27, 0, -s * 0.12}, {side * s * 0.54, 0, 0}, {0, s * 0.025, 0}, {0, 0, s * 0.5},
             skin);
    to.beam(root, root + Vec3{side * s * 0.55, 0, s * 0.12}, s * 0.045, s * 0.045, fur);
    // The inner skin ends 0.54 s from the root and the outer one begins at 0.52 s, so the two
    // overlap around the joint.
    const Vec3 joint = root + Vec3{side * s * 0.53, 0, 0};
    to.part(Role::wing_tip, joint, arm);
    to.block(joint + Vec3{side * s * 0.24, 0, -s * 0.1}, {side * s * 0.5, 0, -s * 0.06}, {0, s * 0.022, 0},
             {0, 0, s * 0.36}, skin);
    to.beam(joint + Vec3{0, 0, s * 0.1}, joint + Vec3{side * s * 0.5, 0, s * 0.02}, s * 0.035, s * 0.035, fur);
  });
  if (b.is("kite")) {
    to.part(Role::tail, {0, y, -s * 0.22});
    to.beam({0, y, -s * 0.2}, {0, y, -s * 0.85}, s * 0.05, s * 0.05, fur);
    // Its two diagonal edges make a square standing on its corner, which reaches from -0.78 s to
    // -1.06 s and so covers the end of the tail.
    to.block({0, y, -s * 0.92}, {s * 0.02, 0, 0}, {0, s * 0.14, s * 0.14}, {0, -s * 0.14, s * 0.14}, skin);
  }
  to.part(Role::head, {0, y + s * 0.06, s * 0.18});
  const Vec3 head{0, y + s * 0.12, s * 0.32}, skull{h * 0.8, h * 0.76, h * 0.8};
  to.box(head, skull, fur);
  b.eyes(head + Vec3{0, h * 0.1, 0}, skull, h * 0.2);
  // Beaked ones get neither ears nor muzzle. The else has no braces: the comma after the pair
  // joins ears and muzzle into one statement, and a semicolon there would give the muzzle to
  // beaked ones too.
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

}  // namespace web
