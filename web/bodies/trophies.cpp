// Heads on the wall: those of the living, cut off at the neck.
#include <algorithm>

#include "web/bodies/models.h"
#include "web/land/kinds.h"

namespace web {
namespace {

constexpr double kBoard = 0.06, kOver = 1.25;  // how thick it is; how far antlers reach over it
constexpr double kPart = 512;                  // of a node, in which quads are told

Vec3 vec(const int16_t (&v)[3]) { return Vec3{double(v[0]), double(v[1]), double(v[2])} / kPart; }

/// All of a body that moves with its head. Fish have none of their own: their front.
std::vector<Kind::Piece> head_of(const Model& body, double size) {
  std::vector<bool> mine(body.size());
  for (size_t i = 0; i < body.size(); ++i)
    mine[i] = body[i].role == Role::head || (body[i].parent >= 0 && mine[size_t(body[i].parent)]);
  const bool whole = std::ranges::find(mine, true) == mine.end();
  std::vector<Kind::Piece> head;
  for (size_t i = 0; i < body.size(); ++i)
    for (const Quad& quad : body[i].quads) {
      const Kind::Piece piece{.at = vec(quad.at) + body[i].pivot,
                              .right = vec(quad.right),
                              .up = vec(quad.up),
                              .tile = {.picture = quad.picture, .look = quad.look, .tint = quad.tint},
                              .part = {quad.part[0], quad.part[1], quad.part[2], quad.part[3]}};
      if (mine[i] || (whole && i == 0 && (piece.at + (piece.right + piece.up) / 2).z > size * 0.2))
        head.push_back(piece);
    }
  return head;
}

}  // namespace

std::vector<Kind::Piece> trophy_of(const ItemDef& def, Pictures& pictures) {
  const size_t end = def.name.rfind("trophy");
  if (end == def.name.npos || def.collision_box.fixed.empty()) return {};
  const std::string name = def.name.substr(0, end);
  // One animal's trophy isn't called as the animal is.
  const auto species = find_species(name == "beastmere:wolverine" ? "beastmere:volverine" : name);
  if (!species) return {};

  std::vector<Kind::Piece> head = head_of(sculpt_creature(*species, "", pictures), species->size);
  Vec3 low{99, 99, 99}, high = -low;
  for (const auto& [at, right, up, tile, part] : head)
    for (const Vec3 corner : {at, at + right, at + up, at + right + up})
      for (int axis = 0; axis < 3; ++axis) {
        low[axis] = std::min(low[axis], corner[axis]);
        high[axis] = std::max(high[axis], corner[axis]);
      }
  const Box& room = def.collision_box.fixed[0];
  const Vec3 size = high - low;
  const double scale = std::min({(room.x2 - room.x1) * kOver / size.x, (room.y2 - room.y1) * kOver / size.y,
                                 (room.z2 - room.z1 - kBoard) / size.z});
  // Bodies look north, trophies away from the wall behind them.
  const auto turned = [&](Vec3 v) { return Vec3{-v.x, v.y, -v.z} * scale; };
  const Vec3 neck = turned({(low.x + high.x) / 2, (low.y + high.y) / 2, low.z});
  const Vec3 place{(room.x1 + room.x2) / 2, (room.y1 + room.y2) / 2, room.z2 - kBoard};
  for (Kind::Piece& piece : head) {
    piece.at = turned(piece.at) - neck + place;
    piece.right = turned(piece.right);
    piece.up = turned(piece.up);
  }
  return head;
}

}  // namespace web
