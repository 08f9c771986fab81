/*
 * Turns a block of nodes into lists of textured, lit quads. run() goes through the cells, add()
 * picks a way of drawing by drawtype, and what is drawn ends in push(), directly or through
 * add_side(). pos_, cell_ and def_ hold the node at hand, so the methods that draw rely on run()
 * having set them. Neighbours are looked up in the world, not in the block, so a mesh also depends
 * on the cells just outside it.
 */
#include "web/mesh.h"

#include <algorithm>
#include <cmath>

#include "engine/world/boxes.h"
#include "engine/world/light.h"

namespace web {
namespace {

// Steps to a node in a Quad: half a node is 256, and an int16_t reaches to nearly 64 nodes.
constexpr double kUnit = 512;

/// A face of the unit cube as one looks at it from outside: where its lower left corner is, and its edges.
struct Face {
  Pos out;
  Vec3 at, right, up;
};
// The order counts: texture_of() takes the index as the tile's number, and plate() names sides by
// it. On all six, up × right gives out, so the quads turn the same way round.
constexpr Face kSides[6] = {
    {{0, 1, 0}, {-.5, .5, -.5}, {1, 0, 0}, {0, 0, 1}},    // top
    {{0, -1, 0}, {-.5, -.5, .5}, {1, 0, 0}, {0, 0, -1}},  // bottom
    {{1, 0, 0}, {.5, -.5, -.5}, {0, 0, 1}, {0, 1, 0}},    // +x
    {{-1, 0, 0}, {-.5, -.5, .5}, {0, 0, -1}, {0, 1, 0}},  // −x
    {{0, 0, 1}, {.5, -.5, .5}, {-1, 0, 0}, {0, 1, 0}},    // +z
    {{0, 0, -1}, {-.5, -.5, -.5}, {1, 0, 0}, {0, 1, 0}},  // −z
};

bool hides(DrawType type) { return type == DrawType::normal; }

class Mesher {
 public:
  Mesher(const World& world, Pos block, Pictures& pictures)
      : world_(world), content_(world.content), origin_(block_min(block)), pictures_(pictures) {}

  Mesh run(const MapBlock& block) {
    if (block.cells.are_open_air()) return {};
    for (int i = 0; i < 4096; ++i) {
      const Cell cell = block.cells[size_t(i)];
      if (cell.id == kAir || cell.id == kIgnore) continue;
      pos_ = cell_pos(block.pos, i), cell_ = cell, def_ = &content_.node(cell.id);
      add();
    }
    return std::move(mesh_);
  }

 private:
  void add() {
    switch (def_->drawtype) {
      case DrawType::airlike: return;
      case DrawType::normal:
      case DrawType::glasslike:
      case DrawType::glasslike_framed:
      case DrawType::allfaces:
      case DrawType::allfaces_optional: return cube();
      case DrawType::liquid:
      case DrawType::flowingliquid: return liquid();
      case DrawType::plantlike:
      case DrawType::plantlike_rooted:
      case DrawType::firelike: return plant();
      case DrawType::torchlike:
      case DrawType::signlike:
      case DrawType::raillike: return plate();
      case DrawType::nodebox:
      case DrawType::mesh: return boxes();
    }
  }

  void cube() {
    for (int side = 0; side < 6; ++side) {
      const Cell beside = world_.cell(pos_ + kSides[side].out);
      // Glass next to the same glass shows no face between them; allfaces_optional keeps it.
      if (beside.id == cell_.id && def_->drawtype != DrawType::allfaces_optional) continue;
      if (beside.id != kAir && (beside.id == kIgnore || hides(content_.node(beside.id).drawtype))) continue;
      add_side({}, side, true);
    }
  }
  void liquid() {
    const bool open = !content_.traits(world_.cell(up(pos_)).id).liquid;
    Box box;
    // Under more liquid the box keeps its full height, so that a column has no gaps. In the open,
    // a flowing one stands at its level: param2 of 3 gives -0.5 + 4/8 = 0, and 7 would give 0.5
    // but stops at 0.4, as high as DrawType::liquid.
    if (open) box.y2 = def_->drawtype == DrawType::liquid ? 0.4 : std::min(0.4, -0.5 + ((cell_.param2 & 7) + 1) / 8.0);
    for (int side = 0; side < 6; ++side) {
      const Cell beside = world_.cell(pos_ + kSides[side].out);
      const NodeTraits& traits = content_.traits(beside.id);
      if (beside.id == kIgnore || traits.liquid || (beside.id != kAir && hides(content_.node(beside.id).drawtype))) continue;
      add_side(box, side, false, true);
    }
  }
  void plant() {
    // Two upright quads cross on the diagonals. At a scale of 1 they go from -0.45 to 0.45 and are
    // 1 high, rising from the cell's floor.
    const double w = 0.5 * def_->visual_scale * 0.9, h = def_->visual_scale;
    const uint16_t texture = texture_of(0);
    const uint8_t light = light_of(world_.cell(pos_));
    for (const auto& [from, to] : {std::pair(Vec3{-w, -.5, -w}, Vec3{w, -.5, w}), std::pair(Vec3{-w, -.5, w}, Vec3{w, -.5, -w})})
      push(mesh_.thin, from, to - from, {0, h, 0}, texture, {0, 128, 128, 0}, {light, light, light, light});
  }
  void plate() {
    world_.content.node(cell_.id);
    node_boxes(world_, pos_, cell_, BoxUse::selection, boxes_);
    if (def_->drawtype == DrawType::torchlike) {
      const uint16_t texture = texture_of(0);
      const uint8_t light = light_of(world_.cell(pos_));
      push(mesh_.thin, {-.5, -.5, 0}, {1, 0, 0}, {0, 1, 0}, texture, {0, 128, 128, 0}, {light, light, light, light});
      push(mesh_.thin, {0, -.5, -.5}, {0, 0, 1}, {0, 1, 0}, texture, {0, 128, 128, 0}, {light, light, light, light});
      return;
    }
    for (const Box& b : boxes_) {
      const Box box = b.at(-Vec3(pos_));
      const double sizes[3] = {box.x2 - box.x1, box.y2 - box.y1, box.z2 - box.z1};
      const int thin = int(std::min_element(sizes, sizes + 3) - sizes);
      // For upright plates, the side that looks away from the wall: a box with x1 = -0.5 leans on
      // the −x wall and so shows its +x side, number 2.
      add_side(box, thin == 1 ? 0 : thin == 0 ? (box.x1 < -0.4 ? 2 : 3) : (box.z1 < -0.4 ? 4 : 5), false);
    }
  }
  void boxes() {
    node_boxes(world_, pos_, cell_, def_->drawtype == DrawType::nodebox ? BoxUse::looks : BoxUse::selection, boxes_);
    for (const Box& b : boxes_) {
      const Box box = b.at(-Vec3(pos_));
      for (int side = 0; side < 6; ++side) {
        const Pos out = kSides[side].out;
        // How far the box reaches from the middle of the cell towards this side. Only at 0.5, on
        // the border, can a neighbour cover it: the top of a slab with y2 = 0 is drawn even under
        // a normal node.
        const double reach = out.x > 0 ? box.x2 : out.x < 0 ? -box.x1 : out.y > 0 ? box.y2 : out.y < 0 ? -box.y1 : out.z > 0 ? box.z2 : -box.z1;
        if (std::abs(reach - 0.5) < 1e-6) {
          const Cell beside = world_.cell(pos_ + out);
          if (beside.id == kIgnore || (beside.id != kAir && hides(content_.node(beside.id).drawtype))) continue;
        }
        add_side(box, side, false);
      }
    }
  }

  /// A side of a box, with the part of the texture that lies there.
  void add_side(const Box& box, int side, bool smooth, bool clear = false) {
    const Face& face = kSides[side];
    const Vec3 size{box.x2 - box.x1, box.y2 - box.y1, box.z2 - box.z1}, middle{(box.x1 + box.x2) / 2, (box.y1 + box.y2) / 2, (box.z1 + box.z2) / 2};
    const auto scale = [&](Vec3 v) { return Vec3{v.x * size.x, v.y * size.y, v.z * size.z}; };
    const Vec3 at = middle + scale(face.at), right = scale(face.right), up = scale(face.up);
    // Where this side begins on the full face, counted from its lower left corner; the texture is
    // cut to match. An upright side of a slab from y = -0.5 to 0 has v = 0 and high = 0.5, which
    // gives uv {0, 128, 128, 64}: the lower half, as 128 is the whole texture and its rows count
    // from the top.
    const double u = dot(at - face.at, face.right), v = dot(at - face.at, face.up);
    const double wide = dot(right, face.right), high = dot(up, face.up);
    const auto part = [](double x) { return uint8_t(std::clamp(std::lround(x * 128), 0L, 255L)); };
    const std::array<uint8_t, 4> uv{part(u), part(1 - v), part(u + wide), part(1 - v - high)};
    std::array<uint8_t, 4> light;
    if (smooth) {
      // Bit 0 of the corner says right, bit 1 says up: lower left, lower right, upper left, upper
      // right.
      for (int corner = 0; corner < 4; ++corner) light[size_t(corner)] = corner_light(face, corner & 1 ? 1 : -1, corner & 2 ? 1 : -1);
    } else {
      const uint8_t own = light_of(cell_), out = light_of(world_.cell(pos_ + face.out));
      light.fill(uint8_t(std::max(own & 15, out & 15) | std::max(own >> 4, out >> 4) << 4));
    }
    push(clear ? mesh_.clear : mesh_.whole, at, right, up, texture_of(side), uv, light);
  }

  /// Of the four cells that meet at a corner of a face, in front of it: solid ones throw their shadow.
  uint8_t corner_light(const Face& face, int right, int up) const {
    const Pos front = pos_ + face.out;
    const auto whole = [](Vec3 v, int sign) { return Pos{int(v.x) * sign, int(v.y) * sign, int(v.z) * sign}; };
    const Pos a = whole(face.right, right), b = whole(face.up, up);
    int sun = 0, lamp = 0;
    // With three cells at 15 and a dark one, sun is 45 / 4 = 11. A mean of four-bit numbers fits
    // into four bits again.
    for (const Pos& at : {front, front + a, front + b, front + a + b}) {
      const uint8_t light = light_of(world_.cell(at));
      sun += light & 15, lamp += light >> 4;
    }
    return uint8_t(sun / 4 | lamp / 4 << 4);
  }
  // Sun in the low four bits, lamp in the high four. Without traits.light a node's param1 counts
  // for nothing, but its own light_source still does.
  uint8_t light_of(Cell cell) const {
    const NodeTraits& traits = content_.traits(cell.id);
    return uint8_t(std::max<int>(traits.light ? cell.param1 >> 4 : 0, traits.light_source) << 4 | (traits.light ? cell.param1 & 15 : 0));
  }

  uint16_t texture_of(int side) {
    const auto& tiles = (def_->drawtype == DrawType::flowingliquid || def_->drawtype == DrawType::liquid) && !def_->special_tiles.empty() && def_->tiles.empty() ? def_->special_tiles : def_->tiles;
    if (tiles.empty()) return pictures_.number("");
    // Turned nodes show the tile of the side that now looks there.
    if (def_->paramtype2 == ParamType2::facedir || def_->paramtype2 == ParamType2::fourdir || def_->paramtype2 == ParamType2::colorfacedir) {
      const int turn = def_->paramtype2 == ParamType2::fourdir ? cell_.param2 & 3 : cell_.param2 & 31;
      // Looks for the side that the turn brings to where we look. The break has to follow at once,
      // for the comparison reads side. With no match, side stays as it is.
      for (int from = 0; from < 6; ++from)
        if (turn_facedir(kSides[from].out, turn) == kSides[side].out) { side = from; break; }
    }
    // A list shorter than six repeats its last tile: of three, sides 2 to 5 take the third.
    return pictures_.number(tiles[std::min(size_t(side), tiles.size() - 1)].name);
  }

  void push(std::vector<Quad>& to, Vec3 at, Vec3 right, Vec3 up, uint16_t texture, std::array<uint8_t, 4> part, std::array<uint8_t, 4> light) {
    Quad quad;
    // Counted from the middle of the block's first cell: the top of a node at height 15 is 15.5 ×
    // 512 = 7936.
    const Vec3 from = Vec3(pos_ - origin_) + at;
    for (int axis = 0; axis < 3; ++axis) {
      quad.at[axis] = int16_t(std::lround(from[axis] * kUnit));
      quad.right[axis] = int16_t(std::lround(right[axis] * kUnit));
      quad.up[axis] = int16_t(std::lround(up[axis] * kUnit));
    }
    quad.picture = texture;
    std::copy(part.begin(), part.end(), quad.part);
    std::copy(light.begin(), light.end(), quad.light);
    to.push_back(quad);
  }

  const World& world_;
  const Content& content_;
  Pos origin_, pos_;
  Cell cell_;
  const ItemDef* def_ = nullptr;
  Pictures& pictures_;
  Mesh mesh_;
  std::vector<Box> boxes_;
};

}  // namespace

Mesh mesh_block(const World& world, const MapBlock& block, Pictures& pictures) {
  return Mesher(world, block.pos, pictures).run(block);
}

}  // namespace web
