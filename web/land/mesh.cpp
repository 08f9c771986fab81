/*
 * Turns one block of 16 × 16 × 16 nodes into lists of quads with light at their corners. `take`
 * comes first: unless nothing of the block can be seen, it copies the cells with a rim one cell
 * wide from the neighbours, and returns a number that tells whether they have changed. `run` then
 * works on that copy: light and flags for all cells, then `add` for each inner cell that may be
 * seen. `side` and `piece` append quads for the current cell, which `run` leaves in `i`, `cell`,
 * `kind` and `in_block`.
 */
#include <algorithm>
#include <cmath>
#include <cstring>

#include "web/land/mesh_impl.h"

namespace web {
namespace {

/// In the order of the tiles.
constexpr Face kSides[6] = {
    {{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},   {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}, {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},
    {{-1, 0, 0}, {0, 0, -1}, {0, 1, 0}}, {{0, 0, 1}, {-1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
};
/// Sums of the light of 1 to 4 cells, shared among them.
constexpr auto kMean = [] {
  // Rounded to the nearest, up to 15: three cells with a sum of 20 give (20 + 1) / 3 = 7. Four
  // cells of 15 make 60, so 64 places are enough.
  std::array<std::array<uint8_t, 64>, 5> mean{};
  for (int cells = 1; cells < 5; ++cells)
    for (int sum = 0; sum < 64; ++sum)
      mean[size_t(cells)][size_t(sum)] = uint8_t(std::min(15, (sum + cells / 2) / cells));
  return mean;
}();

}  // namespace

// Made once, at the first call. The first index is the turn, the second the side before turning,
// so a tile stays with its side wherever the turn takes it.
const std::array<Faces, 24>& turned_faces() {
  static const std::array<Faces, 24> all = [] {
    std::array<Faces, 24> all;
    for (int turn = 0; turn < 24; ++turn)
      for (size_t side = 0; side < 6; ++side) {
        Face& face = all[size_t(turn)][side];
        face.out = turn_facedir(kSides[side].out, turn);
        face.right = turn_facedir(kSides[side].right, turn);
        face.up = turn_facedir(kSides[side].up, turn);
        face.to_out = step_of(face.out);
        face.to_right = step_of(face.right);
        face.to_up = step_of(face.up);
        for (int axis = 0; axis < 3; ++axis) {
          // The corner where right and up begin, seen from the node's middle, with 512 to a node:
          // the unturned top begins at −256, 256, −256.
          face.quad.at[axis] = int16_t((face.out[axis] - face.right[axis] - face.up[axis]) * 256);
          face.quad.right[axis] = int16_t(face.right[axis] * 512);
          face.quad.up[axis] = int16_t(face.up[axis] * 512);
        }
        const uint8_t whole[4] = {0, 128, 128, 0};
        std::copy(whole, whole + 4, face.quad.part);
      }
    return all;
  }();
  return all;
}
int side_of(Pos out) {
  for (int side = 0; side < 6; ++side)
    if (kSides[side].out == out) return side;
  // A direction that is none of the six gives 0 too, the same as the top.
  return 0;
}
// `right` and `up` run from 0 to 1 between the corners; what sticks out of the node takes the
// light at its edge. With sun 4 and 8 below, 8 and 12 above, 0.25 right and 0.5 up: 5 and 9, so 7.
Corner between(const Corners& c, double right, double up) {
  if (c[0] == c[1] && c[0] == c[2] && c[0] == c[3]) return c[0];
  right = std::clamp(right, 0.0, 1.0);
  up = std::clamp(up, 0.0, 1.0);
  const auto mix = [&](auto part) {
    const double low = part(c[0]) * (1 - right) + part(c[1]) * right,
                 high = part(c[2]) * (1 - right) + part(c[3]) * right;
    return uint8_t(low * (1 - up) + high * up + 0.5);
  };
  return {mix([](Corner c) { return c.sun; }), mix([](Corner c) { return c.lamp; }),
          mix([](Corner c) { return c.shadow; })};
}

/// Most blocks are nothing but air, stone amid stone or water amid water.
bool Mesher::Impl::hidden(const MapBlock& block) {
  const auto all = [&](const MapBlock& in, uint8_t bit) {
    return std::ranges::all_of(in.holds, [&](ContentId id) { return kinds(id).bits & bit; });
  };
  const bool flows = block.holds.size() == 1 && all(block, Kinds::kFlows);
  // A mixed block is hidden only if nothing in it can be seen at all. Solid ones and those of one
  // liquid depend on their six neighbours.
  if (!flows && !all(block, Kinds::kHides)) return all(block, Kinds::kEmpty);
  for (int face = 0; face < 6; ++face) {
    if (all(*block.beside[size_t(face)], Kinds::kHides)) continue;
    // A cell's place is x | y << 4 | z << 8. A neighbour on a positive side touches with its layer
    // 0, one on a negative side with layer 15: for face 3, below, `near` is 15 << 4, its top
    // layer.
    const int out = 4 * (face / 2), right = (out + 4) % 12, up = (out + 8) % 12, near = face % 2 ? 15 << out : 0;
    ContentId last = block.holds[0];  // which hides it, too
    for (int at = 0; at < 256; ++at) {
      const ContentId id = block.beside[size_t(face)]->cells[size_t(near | (at & 15) << right | at >> 4 << up)].id;
      // A cell like the one before it has passed already, so a run of equal cells is looked up
      // once.
      if (id != std::exchange(last, id) && !(kinds(id).bits & Kinds::kHides) && !(flows && id == block.holds[0]))
        return false;
    }
  }
  return true;
}

uint64_t Mesher::Impl::take(const Around& blocks) {
  origin = block_min(blocks[13]->pos);
  is_hidden = hidden(*blocks[13]);
  // `cells` still holds an earlier block then; `run` stops at `is_hidden` before it reads them.
  if (is_hidden) return 0;
  Cell* to = cells.data();
  for (int z = -1; z <= 16; ++z)
    for (int y = -1; y <= 16; ++y, to += kSide) {
      // The division makes −1 to 0, 0 to 15 to 1, and 16 to 2: the place among the 3 × 3 × 3
      // blocks. `& 15` makes −1 the neighbour's last layer and 16 its first.
      const MapBlock* const* const row = &blocks[size_t(((z + 16) / 16) * 9 + ((y + 16) / 16) * 3)];
      const size_t first = size_t((y & 15) << 4 | (z & 15) << 8);
      to[0] = row[0]->cells[first + 15];
      std::memcpy(static_cast<void*>(to + 1), &row[1]->cells[first], 16 * sizeof(Cell));
      to[17] = row[2]->cells[first];
    }
  // Four sums side by side, as the processor likes it.
  uint64_t sums[4] = {1, 2, 3, 4}, words[4];
  // Otherwise the last step would read past the end of the array.
  static_assert(sizeof cells % sizeof words == 0);
  for (size_t at = 0; at < sizeof cells; at += sizeof words) {
    std::memcpy(words, reinterpret_cast<const char*>(cells.data()) + at, sizeof words);
    for (int lane = 0; lane < 4; ++lane) {
      sums[lane] = (sums[lane] ^ words[lane]) * 0x9E3779B97F4A7C15u;
      sums[lane] ^= sums[lane] >> 29;
    }
  }
  uint64_t sum = 5;
  for (const uint64_t lane : sums) {
    sum = (sum ^ lane) * 0xC2B2AE3D27D4EB4Fu;
    sum ^= sum >> 31;
  }
  // An odd number is never 0, which stands for a hidden block. While the number stays the same,
  // `Land::see` doesn't ask for the mesh again.
  return sum | 1;
}

/// What each cell holds of light, and whether it lets others be seen.
void Mesher::Impl::light_cells() {
  std::vector<int> dark;
  // The entry is kept while the id stays the same. The pointer holds only until the next call of
  // `kinds`, which may move the entries.
  ContentId id = kIgnore;
  const Kinds::Entry* entry = &kinds(id);
  for (int at = 0; at < kCells; ++at) {
    const Cell here = cells[size_t(at)];
    if (here.id != id) {
      id = here.id;
      entry = &kinds(id);
    }
    bits[size_t(at)] = entry->bits;
    // Sun in the low byte, lamp in the high one: param1 0x3f with a glow of 12 gives 0x0c0f.
    light[size_t(at)] = uint16_t((here.param1 & 15) | std::max<int>(here.param1 >> 4, entry->glow) << 8);
    if (entry->bits & (Kinds::kLit | Kinds::kHides)) continue;
    // Filled in below, once the flags of all cells are known. Only cells with `kLit` are read
    // there, so dark cells don't light each other and their order doesn't matter.
    light[size_t(at)] = 0;
    dark.push_back(at);
  }
  // Open nodes that hold no light are as bright as the air beside them.
  for (const int at : dark) {
    int sun = 0, lamp = 0;
    for (const Pos dir : kFaces) {
      const int beside = at + step_of(dir);
      if (beside < 0 || beside >= kCells || !(bits[size_t(beside)] & Kinds::kLit)) continue;
      sun = std::max(sun, light[size_t(beside)] & 255);
      lamp = std::max(lamp, light[size_t(beside)] >> 8);
    }
    light[size_t(at)] = uint16_t(sun | lamp << 8);
  }
}

const Mesh& Mesher::Impl::run() {
  mesh.whole.clear();
  mesh.thin.clear();
  mesh.clear.clear();
  mesh.shine.clear();
  mesh.inner.clear();
  if (is_hidden) return mesh;
  light_cells();
  for (int z = 0; z < 16; ++z)
    for (int y = 0; y < 16; ++y) {
      // One further along each axis, because of the rim.
      i = step_of({1, y + 1, z + 1});
      for (int x = 0; x < 16; ++x, ++i) {
        const uint8_t own = bits[size_t(i)];
        if (own & Kinds::kEmpty) continue;
        // The cell itself must be solid too: a torch walled in by stone is still drawn.
        if ((own & bits[size_t(i + kEast)] & bits[size_t(i - kEast)] & bits[size_t(i + kUp)] & bits[size_t(i - kUp)] &
             bits[size_t(i + kNorth)] & bits[size_t(i - kNorth)]) &
            Kinds::kHides)
          continue;
        cell = cells[size_t(i)];
        if (own & Kinds::kFlows &&
            std::ranges::all_of(kSides, [&](const Face& s) { return cells[size_t(i + step_of(s.out))].id == cell.id; }))
          continue;
        in_block = {x, y, z};
        kind = &kinds[cell.id];
        // The ground light kept for the last cell doesn't hold for this one.
        has_around = false;
        add();
      }
    }
  return mesh;
}

// ---- Light

/// Of the cells that meet at a corner in front of a face: the light of open ones, and how deep in a nook it is.
Corner Mesher::Impl::corner(int front, int right, int up) const {
  const size_t a = size_t(front + right), b = size_t(front + up), both = size_t(front + right + up);
  const uint8_t at_a = bits[a], at_b = bits[b], at_both = bits[both];
  // Sun and lamp are summed in one number. Four suns make at most 60, so nothing carries into the
  // lamp's byte: 0x0c0f + 0x000d = 0x0c1c, sun 28 and lamp 12, which for two cells gives 14 and 6.
  int cells = 1, sum = light[size_t(front)], shadow = (at_a & Kinds::kShades) + (at_b & Kinds::kShades);
  if (!(at_a & Kinds::kHides)) {
    sum += light[a];
    ++cells;
  }
  if (!(at_b & Kinds::kHides)) {
    sum += light[b];
    ++cells;
  }
  // Around a corner one sees only past one of the two.
  if (cells > 1 && !(at_both & Kinds::kHides)) {
    sum += light[both];
    ++cells;
  }
  // With both sides shading it is 3, whatever the diagonal holds; otherwise it counts those of the
  // three that shade, 0 to 2.
  shadow = shadow == 2 * Kinds::kShades ? 3 : (shadow + (at_both & Kinds::kShades)) / Kinds::kShades;
  const auto& mean = kMean[size_t(cells)];
  return {mean[size_t(sum & 255)], mean[size_t(sum >> 8)], uint8_t(shadow)};
}
// Bit 0 of a corner's number means right, bit 1 up. `between` and `piece` count on this order.
Corners Mesher::Impl::corners(int front, const Face& face) const {
  return {corner(front, -face.to_right, -face.to_up), corner(front, face.to_right, -face.to_up),
          corner(front, -face.to_right, face.to_up), corner(front, face.to_right, face.to_up)};
}
/// Around the cell, by x and z.
const Corners& Mesher::Impl::ground_light() {
  if (!has_around) {
    // The unturned top has x to the right and z up, but `i` in front is the cell itself, not the
    // one above. It is worked out once a cell, when the first piece asks.
    around = corners(i, turned_faces()[0][0]);
    has_around = true;
  }
  return around;
}

// ---- Pieces

void Mesher::Impl::lay(Quad& quad, Vec3 at, Vec3 right, Vec3 up) const {
  for (int axis = 0; axis < 3; ++axis) {
    quad.at[axis] = int16_t(std::lround((in_block[axis] + at[axis]) * kUnit));
    quad.right[axis] = int16_t(std::lround(right[axis] * kUnit));
    quad.up[axis] = int16_t(std::lround(up[axis] * kUnit));
  }
}
void Mesher::Impl::paint(Quad& quad, const Kind::Tile& tile) const {
  quad.picture = tile.picture;
  quad.look = tile.look;
  quad.tint = tile.tint;
  // The palette replaces the tile's own tint: with a shift of 2, a param2 of 40 gives 10, which
  // `dye_tint` wraps to 2.
  if (kind->palette_shift && tile.is_painted) quad.tint = dye_tint(cell.param2 >> kind->palette_shift);
}

// `face` must come from `turned_faces`: those in `kSides` have neither steps nor a quad filled in.
void Mesher::Impl::side(const Face& face, const Kind::Tile& tile, std::vector<Quad>& to) {
  Quad& quad = to.emplace_back(face.quad);
  for (int axis = 0; axis < 3; ++axis) quad.at[axis] = int16_t(quad.at[axis] + in_block[axis] * 512);
  paint(quad, tile);
  const Corners light = corners(i + face.to_out, face);
  for (int corner = 0; corner < 4; ++corner) put(quad, corner, light[size_t(corner)]);
}

Quad& Mesher::Impl::piece(std::vector<Quad>& to, Vec3 at, Vec3 right, Vec3 up, const Kind::Tile& tile, Part4 part) {
  Quad& quad = to.emplace_back();
  lay(quad, at, right, up);
  std::copy(part.begin(), part.end(), quad.part);
  paint(quad, tile);
  const Corners& ground = ground_light();
  for (int corner = 0; corner < 4; ++corner) {
    const Vec3 point = at + (corner & 1 ? right : Vec3()) + (corner & 2 ? up : Vec3());
    Corner c = between(ground, point.x + 0.5, point.z + 0.5);
    // Within a tenth of the floor at −0.5 a corner gets at least shadow 1; higher up it gets none.
    c.shadow = point.y < -0.4 ? std::max<uint8_t>(c.shadow, 1) : 0;
    put(quad, corner, c);
  }
  return quad;
}

std::optional<Around> blocks_around(const World& world, Pos block) {
  Around blocks;
  // x runs fastest, then y, then z, so the block itself is number 13. `take` relies on this order.
  size_t next = 0;
  for (int z = -1; z <= 1; ++z)
    for (int y = -1; y <= 1; ++y)
      for (int x = -1; x <= 1; ++x)
        if (!(blocks[next++] = world.find_block(block + Pos{x, y, z}))) return {};
  return blocks;
}

Mesher::Mesher(const World& world, Pictures& pictures) : impl_(std::make_unique<Impl>(world, pictures)) {}
Mesher::~Mesher() = default;
uint64_t Mesher::take(const Around& blocks) { return impl_->take(blocks); }
// Builds the mesh anew at each call, in the same lists, so an earlier result is overwritten.
const Mesh& Mesher::mesh() { return impl_->run(); }

}  // namespace web
