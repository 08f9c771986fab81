#pragma once
#include "web/land/kinds.h"

namespace web {

using Form = Kind::Form;

// Cells lie in a row with a rim of one cell around the block, x fastest, then y, then z.
constexpr int kSide = 18, kEast = 1, kUp = kSide, kNorth = kSide * kSide, kCells = kSide * kSide * kSide;
constexpr int step_of(Pos dir) { return dir.x * kEast + dir.y * kUp + dir.z * kNorth; }
constexpr double kUnit = 512;

/// A side of a cell as one looks at it from outside.
struct Face {
  Pos out, right, up;
  int to_out = 0, to_right = 0, to_up = 0;  // the same in cells
  Quad quad{};                              // all of it, for the block's lowest cell
};
using Faces = std::array<Face, 6>;
/// By facedir: where the six tiles of a node that is turned so are to be seen, and how they lie there.
const std::array<Faces, 24>& turned_faces();
/// The tile whose side an upright node shows there.
int side_of(Pos out);

struct Corner {
  uint8_t sun = 0, lamp = 0, shadow = 0;
  bool operator==(const Corner&) const = default;
};
using Corners = std::array<Corner, 4>;
inline void put(Quad& quad, int corner, Corner c) {
  quad.light[corner] = uint8_t(c.sun | c.lamp << 4);
  quad.shadow |= uint8_t(c.shadow << corner * 2);
}
/// Between four corners.
Corner between(const Corners& c, double right, double up);

/// The block that was taken in last. Its cells and their light stand in mesh.cpp, the forms of nodes in node_forms.cpp.
struct Mesher::Impl {
  Impl(const World& world, Pictures& pictures) : world(world), kinds(world.content, pictures) {}

  uint64_t take(const Around& blocks);
  const Mesh& run();

 private:
  using Part4 = std::array<uint8_t, 4>;
  static constexpr Part4 kWhole{0, 128, 128, 0};

  bool hidden(const MapBlock& block);
  void light_cells();
  void add();
  void cube();
  void leaves();
  void glass();
  void framed();
  void liquid();
  std::array<double, 4> surface();
  void plant(Vec3 foot, double height, const Kind::Tile& tile, int shape);
  void rooted();
  void fire();
  void torch();
  void shine(Vec3 middle, double size);
  void plate();
  void rail();
  void boxes();
  void box(const Box& box, const Kind::Tile* tile, Part::How how = Part::How::cut);

  Corner corner(int front, int right, int up) const;
  Corners corners(int front, const Face& face) const;
  void side(const Face& face, const Kind::Tile& tile, std::vector<Quad>& to);
  /// A piece anywhere around the cell's middle; its light is that of the open air there.
  Quad& piece(std::vector<Quad>& to, Vec3 at, Vec3 right, Vec3 up, const Kind::Tile& tile, Part4 part = kWhole);
  /// Puts it there, told from the cell's middle.
  void lay(Quad& quad, Vec3 at, Vec3 right, Vec3 up) const;
  void paint(Quad& quad, const Kind::Tile& tile) const;
  const Corners& ground_light();
  /// Whether there is more of the same liquid, or a rail that joins this one.
  bool joined(int at) {
    const Kind& other = kinds[cells[size_t(at)].id];
    return other.form == kind->form && other.family == kind->family;
  }
  bool covered(int at) const { return bits[size_t(at)] & Kinds::kHides; }
  /// Whether this side has snow or the like on it.
  bool lain_on(const Face& face) {
    const size_t at = size_t(i + face.to_out);
    return face.to_out == kUp && bits[at] & Kinds::kLies && kinds[cells[at].id].turned(cells[at].param2) < 4;
  }
  std::vector<Quad>& list() { return kind->clear ? mesh.clear : mesh.whole; }

 public:
  const World& world;
  Kinds kinds;
  Pos origin;
  std::array<Cell, kCells> cells;
  std::array<uint16_t, kCells> light;  // the sun's part in the low byte, the lamps' in the high one
  std::array<uint8_t, kCells> bits;
  bool is_hidden = false;
  Mesh mesh;

  // The cell at hand.
  int i = 0;
  Pos in_block;
  Cell cell;
  const Kind* kind = nullptr;
  Corners around;  // what `ground_light` answers
  bool has_around = false;
  std::vector<Box> found;
};

}  // namespace web
