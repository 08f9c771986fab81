// Animals, people and dragons, by what `Species` tells. Each plan's file builds its bodies.
#include "web/bodies/plans.h"

namespace web {
namespace {

/// In the order of `Plan`.
constexpr Model (*kPlans[])(Body) = {four_legs, two_legs, bird,  fish, seal, ray,    snake, insect,
                                     spider,    snail,    squid, frog, bat,  dragon, person};
// Catches a plan added without a builder as long as `person` stays the last one. It can't notice
// two builders in the wrong order.
static_assert(std::size(kPlans) == size_t(Plan::person) + 1);

// Sculpts the saddle apart and then adds its quads to the first limb, so that it moves with the
// trunk. Its part takes that limb's pivot, because quads are stored relative to it. The measures
// grow with the animal's size and width.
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

// A vector of length 1 that points ahead at 0 degrees and straight up at 90.
Vec3 slope(double degrees) {
  const double a = degrees * 3.14159265 / 180;
  return {0, std::sin(a), std::cos(a)};
}

// The second colour is `marks`, else `other`, else black.
Coat Body::coat() {
  const uint32_t other = kind.marks == kSame ? kind.other : kind.marks;
  return to.coat(kind.pattern, kind.color, other == kSame ? 0 : other);
}

Coat Body::face() { return kind.face == kSame ? coat() : to.coat("fur", kind.face); }

Coat Body::legs() {
  if (kind.legs != kSame) return to.coat("fur", kind.legs);
  return to.coat(limb_pattern(), kind.color, kind.other == kSame ? 0 : kind.other);
}

// These three turn into fur, which never mixes in the second colour, so such legs show the main
// colour alone.
std::string_view Body::limb_pattern() const {
  return kind.pattern == "patches" || kind.pattern == "belly" || kind.pattern == "wool" ? "fur" : kind.pattern;
}

Coat Body::horn(uint32_t usual) { return plain(kind.horn == kSame ? usual : kind.horn); }

void Body::eyes(Vec3 middle, Vec3 head, double size, uint32_t color, uint32_t around, uint8_t look) {
  Coat eye = to.coat("eye", color, around);
  eye.look = look;
  to.pair([&](double side) {
    to.block({middle.x + side * (head.x / 2 - size * 0.4), middle.y, middle.z + head.z / 2 - size * 0.4}, {size, 0, 0},
             {0, size, 0}, {0, 0, size}, eye, true);
  });
}

// One beam for each stretch, each of even width. Four points from 1 to 0.4 give 1, 0.7 and 0.4;
// with two points max() prevents a division by zero and the one beam is `from` wide.
void Body::taper(std::initializer_list<Vec3> way, double from, double until, Coat coat) {
  const double steps = double(way.size() - 1);
  double done = 0;
  for (auto at = way.begin(); at + 1 != way.end(); ++at, ++done) {
    const double wide = from + (until - from) * done / std::max(1.0, steps - 1);
    to.beam(*at, at[1], wide, wide, coat);
  }
}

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
  // Only the bare texture counts: with a wool layer over it, or with no texture given, the sheep
  // keeps its wool.
  if (shorn) {
    kind.pattern = "fur";
    kind.color = 0xeae2d3;
    kind.has = "side_ears stub hooves";
  }
  // The saddle has to wait until the body is built, since it needs the first limb.
  Model model = kPlans[size_t(kind.plan)](Body(kind, pictures));
  if (texture.find("saddle") != texture.npos) add_saddle(model, kind, pictures);
  return model;
}

}  // namespace web
