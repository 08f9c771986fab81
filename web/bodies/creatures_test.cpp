/*
 * Sculpts every species without a texture and fails if faces with different pictures overlap in
 * one plane. faces_of() flattens the limbs into faces in whole nodes, shared() measures the
 * overlap of two, and the test adds this up over all pairs of a species.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "web/bodies/models.h"
#include "web/paint/pictures.h"

using namespace web;

namespace {

struct Face {
  Vec3 at, right, up, out;
  uint16_t picture = 0;
};
std::vector<Face> faces_of(const Model& model) {
  const auto vec = [](const int16_t(&v)[3]) { return Vec3{v[0] / 512.0, v[1] / 512.0, v[2] / 512.0}; };
  std::vector<Face> faces;
  for (const Limb& limb : model)
    for (const Quad& quad : limb.quads) {
      Face face{vec(quad.at) + limb.pivot, vec(quad.right), vec(quad.up), {}, quad.picture};
      face.out = normalize(cross(face.up, face.right));
      // Faces turned down close to the ground are left out of the comparison.
      const bool is_sole = face.out.y < -0.9 && face.at.y < 0.05;
      if (!is_sole) faces.push_back(face);
    }
  return faces;
}

/// How much of two faces lies in one plane, so that a screen shows now one, now the other.
double shared(const Face& a, const Face& b) {
  // Faces looking opposite ways don't count, even in one plane.
  if (dot(a.out, b.out) < 0.9995 || std::abs(dot(b.at - a.at, a.out)) > 0.001) return 0;
  // Lays b's corners along one edge of a and measures the common stretch: on an edge of 1, a span
  // from 0.6 to 1.4 shares 0.4.
  const auto along = [&](Vec3 edge) {
    const double size = length(edge);
    const auto where = [&](Vec3 corner) { return dot(corner - a.at, edge) / size; };
    const auto [from, to] =
        std::minmax({where(b.at), where(b.at + b.right), where(b.at + b.up), where(b.at + b.right + b.up)});
    return std::max(0.0, std::min(size, to) - std::max(0.0, from));
  };
  const double wide = along(a.right), high = along(a.up);
  return wide < 0.01 || high < 0.01 ? 0 : wide * high;
}

TEST(Creatures, ColoursDontFlickerWhereTheyMeet) {
  Painter painter;
  Pictures pictures{painter};
  for (const Species& species : all_species()) {
    const std::vector<Face> faces = faces_of(sculpt_creature(species, "", pictures));
    ASSERT_FALSE(faces.empty()) << species.name;
    double flickers = 0;
    for (auto a = faces.begin(); a != faces.end(); ++a)
      for (auto b = a + 1; b != faces.end(); ++b)
        if (a->picture != b->picture) flickers += shared(*a, *b);
    EXPECT_LT(flickers, 0.01) << species.name << ", in square nodes";
  }
}

}  // namespace
