// The forms of nodes, by how they are drawn.
#include <algorithm>
#include <cmath>

#include "engine/world/boxes.h"
#include "web/land/mesh_impl.h"

namespace web {
namespace {

/// The same for the same column, so that what grows in stacks stays in line.
uint32_t dice(Pos pos) {
  // y is left out on purpose. The unsigned casts let negative places wrap around in a defined way.
  uint32_t h = uint32_t(pos.x) * 0x9E3779B1u ^ uint32_t(pos.z) * 0x85EBCA77u;
  h = (h ^ h >> 15) * 0x2C1B3C6Du;
  return h ^ h >> 13;
}

}  // namespace

// Turns the cell at hand, as set in `i`, `in_block`, `cell` and `kind`, into quads of `mesh`. A
// glow around it comes first, then the one form its kind has. Those four have to belong together,
// for the forms read the neighbours through `i` and place their quads by `in_block`.
void Mesher::Impl::add() {
  // The size grows with the light: 14 gives a glow 2.8 nodes wide. Torches add their own, at the
  // flame and not at the cell's middle.
  if (kind->glow >= 9 && kind->form != Form::liquid && kind->form != Form::torch) shine({}, kind->glow / 5.0);
  if (kind->glow >= 5 && kind->glow < 9 && kind->form == Form::plant) shine({}, 0.8);
  switch (kind->form) {
    case Form::none:
      return;
    case Form::cube:
      return cube();
    case Form::leaves:
      return leaves();
    case Form::glass:
      return glass();
    case Form::framed:
      return framed();
    case Form::liquid:
      return liquid();
    case Form::plant: {
      // Fruit is drawn at half size, so a foot at −0.25 has it hang around the cell's middle, from
      // −0.25 to 0.25 at a scale of one.
      if (kind->is_fruit) return plant({0, -0.25, 0}, 1, kind->tiles[0], 0);
      const bool has_shape = kind->def->paramtype2 == ParamType2::meshoptions;
      const uint32_t thrown = dice(origin + in_block);
      // Rows of crops stay rows.
      const double off = has_shape && (cell.param2 & 7) == 3 ? 0 : 0.13;
      // One byte of the throw for x and the next for z, each brought to −1 to 1: 0 moves the plant
      // by −0.13 of a node, 255 by 0.13.
      return plant({((thrown & 255) / 127.5 - 1) * off, -0.5, ((thrown >> 8 & 255) / 127.5 - 1) * off}, 1,
                   kind->tiles[0], has_shape ? cell.param2 & 7 : 0);
    }
    case Form::rooted:
      return rooted();
    case Form::fire:
      return fire();
    case Form::hanging:
      return plant({0, -0.5, 0}, 1, kind->tiles[0], 0);
    case Form::torch:
      return torch();
    case Form::plate:
      return plate();
    case Form::rail:
      return rail();
    case Form::boxes:
      return boxes();
  }
}

// Each tile keeps its number and the turned faces say where it is seen, so pictures turn with the
// node. It is also the lower part of `rooted`.
void Mesher::Impl::cube() {
  const Faces& faces = turned_faces()[size_t(kind->turned(cell.param2))];
  for (size_t tile = 0; tile < 6; ++tile) {
    const int front = i + faces[tile].to_out;
    // Three reasons to leave a side out: the neighbour hides it, something lies flat on it, or a
    // see-through node goes on in its like, where the sides between would show.
    if (covered(front) || lain_on(faces[tile]) || (kind->clear && cells[size_t(front)].id == cell.id)) continue;
    side(faces[tile], kind->tiles[tile], list());
  }
}

/// Through the holes of the outer leaves one sees those behind them, and no farther.
void Mesher::Impl::leaves() {
  // Whether the leaves at `at` have a side in the open, that is, towards something that is neither
  // the same leaves nor hides what is behind it.
  const auto is_outer = [&](Pos at, int index) {
    for (const Pos dir : kFaces) {
      const Pos beside = at + dir;
      // The row holds cells −1 to 16 and `at` may be in the rim already. A step beyond that would
      // end in another row or outside the array, so what lies there is taken as closed.
      if (std::min({beside.x, beside.y, beside.z}) < -1 || std::max({beside.x, beside.y, beside.z}) > 16) continue;
      const int there = index + step_of(dir);
      if (cells[size_t(there)].id != cell.id && !covered(there)) return true;
    }
    return false;
  };
  const Faces& faces = turned_faces()[0];
  for (size_t tile = 0; tile < 6; ++tile) {
    const int front = i + faces[tile].to_out;
    const bool is_inner = cells[size_t(front)].id == cell.id;
    // A side between two like leaves is kept if the neighbour has an open side, as one may look
    // through its holes at this one. Deeper in the crown it is dropped.
    if (covered(front) || lain_on(faces[tile]) || (is_inner && !is_outer(in_block + faces[tile].out, front))) continue;
    // Inner sides get a list of their own, since they matter from nearby only. See-through leaves
    // stay in the clear list with their other sides.
    side(faces[tile], kind->tiles[tile], is_inner && !kind->clear ? mesh.inner : list());
  }
}

void Mesher::Impl::glass() {
  const Faces& faces = turned_faces()[size_t(kind->turned(cell.param2))];
  for (size_t tile = 0; tile < 6; ++tile) {
    const int front = i + faces[tile].to_out;
    if (covered(front) || cells[size_t(front)].id == cell.id) continue;
    // Both lists show a pane from behind as well, so the far side of a glass node is seen through
    // the near one.
    side(faces[tile], kind->tiles[tile], kind->clear ? mesh.clear : mesh.thin);
  }
}

/// Panes beside each other are one: only its rim has a frame, a sixteenth wide.
void Mesher::Impl::framed() {
  const Faces& faces = turned_faces()[0];
  std::vector<Quad>& to = kind->clear ? mesh.clear : mesh.thin;
  for (size_t tile = 0; tile < 6; ++tile) {
    const Face& face = faces[tile];
    const int front = i + face.to_out;
    if (covered(front) || cells[size_t(front)].id == cell.id) continue;
    const auto joins = [&](int step) {
      // The neighbour in the plane of this side has to be the same glass, and its own side has to
      // be open this way, too. Where glass stands out in front of it the pane ends, and the edge
      // gets its frame.
      return cells[size_t(i + step)].id == cell.id && cells[size_t(i + step + face.to_out)].id != cell.id;
    };
    const bool left = joins(-face.to_right), right = joins(face.to_right), below = joins(-face.to_up),
               above = joins(face.to_up);
    // A pane on its own has all four edges, which is what the whole tile shows.
    if (!left && !right && !below && !above) {
      side(face, kind->tiles[tile], to);
      continue;
    }
    // One cell in three gets the extra picture, by its place: 1, 1, 0 sums to 3 and has it, 2, 1,
    // 0 sums to 4 and hasn't.
    if (kind->has_extra && (in_block.x + 2 * in_block.y + in_block.z) % 3 == 0) side(face, kind->extra, to);
    const Corners light = corners(front, face);
    // Lays the whole side first, for its picture and tint, and then cuts it down to a strip, given
    // in parts of the side from its lower left corner.
    const auto strip = [&](double from_right, double from_up, double wide, double high) {
      side(face, kind->tiles[tile], to);
      Quad& quad = to.back();
      for (int axis = 0; axis < 3; ++axis) {
        // `at` has to move while the edges are still whole. The strip on the right starts 15/16
        // along: `at` moves by 480, then `right` shrinks to 32, and the picture's part runs from
        // 120 to 128.
        quad.at[axis] = int16_t(quad.at[axis] + quad.right[axis] * from_right + quad.up[axis] * from_up);
        quad.right[axis] = int16_t(quad.right[axis] * wide);
        quad.up[axis] = int16_t(quad.up[axis] * high);
      }
      const double part[4] = {from_right, 1 - from_up, from_right + wide, 1 - from_up - high};
      for (int i = 0; i < 4; ++i) quad.part[i] = uint8_t(part[i] * 128);
      // `put` adds its shadow bits to those that are there, so the ones from `side` have to go
      // first.
      quad.shadow = 0;
      for (int corner = 0; corner < 4; ++corner)
        put(quad, corner, between(light, from_right + (corner & 1 ? wide : 0), from_up + (corner & 2 ? high : 0)));
    };
    constexpr double kFrame = 1.0 / 16;
    if (!left) strip(0, 0, kFrame, 1);
    if (!right) strip(1 - kFrame, 0, kFrame, 1);
    if (!below) strip(0, 0, 1, kFrame);
    if (!above) strip(0, 1 - kFrame, 1, kFrame);
  }
}

/// Of a liquid, at the cell's four corners, from its middle: that of the highest source there, else between the levels
/// that meet.
std::array<double, 4> Mesher::Impl::surface() {
  constexpr double kFull = 0.4;  // a source's
  // In the order southwest, southeast, northwest, northeast: bit 0 is east and bit 1 north.
  // `liquid` relies on it.
  std::array<double, 4> tops;
  for (int corner = 0; corner < 4; ++corner) {
    const int east = corner & 1 ? kEast : -kEast, north = corner & 2 ? kNorth : -kNorth;
    double sum = 0, count = 0;
    double& top = tops[size_t(corner)] = -1;
    // All cells that share a corner look at the same four cells and so come to the same height,
    // which keeps the surface closed across cells and blocks.
    for (const int at : {i, i + east, i + north, i + east + north}) {
      if (joined(at)) {
        // With more of it above, the liquid fills its cell up to the top, whatever the others say.
        if (joined(at + kUp)) {
          top = 0.5;
          break;
        }
        const Cell there = cells[size_t(at)];
        if (kinds[there.id].def->drawtype == DrawType::liquid) top = std::max(top, kFull);
        // Level 7 reaches a source's 0.4, level 3 comes to −0.05 and level 0 to about −0.39.
        sum += -0.5 + ((there.param2 & 7) + 1) / 8.0 * (kFull + 0.5);
        ++count;
      } else if (!covered(at)) {
        // it runs out there
        sum += -0.49;
        ++count;
      }
    }
    // Still −1 means no source and nothing above. The cell itself is one of the four and joins
    // itself, so `count` is at least one. Level 3 with three open cells around gives (−0.05 − 3 ·
    // 0.49) / 4 = −0.38.
    if (top < 0) top = sum / count;
  }
  return tops;
}

void Mesher::Impl::liquid() {
  const std::array<double, 4> tops = surface();
  std::vector<Quad>& to = list();
  // Lifts the quad's last corner out of the plane of the other three. That takes the place of the
  // tint, so a flat quad is left as it is and keeps its own.
  const auto bend = [](Quad& quad, double by) {
    const long rise = std::lround(by * kUnit);
    if (rise != 0) {
      quad.look |= kBent;
      quad.tint = uint16_t(rise + 32768);
    }
  };
  const Faces& faces = turned_faces()[0];
  for (size_t tile = 0; tile < 6; ++tile) {
    const Face& face = faces[tile];
    const int front = i + face.to_out;
    if (joined(front) || covered(front)) continue;
    side(face, kind->tiles[tile], to);
    Quad& quad = to.back();
    // What stands in it has sides of its own there, which come first.
    if (tile > 0 && cells[size_t(front)].id != kAir)
      for (int axis = 0; axis < 3; ++axis) quad.at[axis] = int16_t(quad.at[axis] + face.out[axis] * 4);
    // The bottom stays the full square that `side` made.
    if (tile == 1) continue;
    if (tile == 0) {
      // The surface has its right edge to the east and its upper one to the north, so the first
      // three tops set `at` and the edges. Those put the last corner at tops 1 + 2 − 0, and `bend`
      // adds what is missing to top 3.
      quad.at[1] = int16_t(std::lround((in_block.y + tops[0]) * kUnit));
      quad.right[1] = int16_t(std::lround((tops[1] - tops[0]) * kUnit));
      quad.up[1] = int16_t(std::lround((tops[2] - tops[0]) * kUnit));
      bend(quad, tops[3] - tops[1] - tops[2] + tops[0]);
      continue;
    }
    // The two corners above that side, as seen from outside.
    const auto top_at = [&](int sign) {
      // Out and to one side leads to a corner of the cell, and the signs of x and z give its
      // number in `tops`. The half makes it a height above the cell's floor.
      const Pos at = face.out + face.right * sign;
      return tops[size_t((at.x > 0) + 2 * (at.z > 0))] + 0.5;
    };
    const double left = top_at(-1), right = top_at(1);
    // Where the liquid has run out on both corners, 0.01 each, there is no side to show. `quad` is
    // gone after this, hence the jump to the next one.
    if (left + right < 0.1) {
      to.pop_back();
      continue;
    }
    quad.look &= uint8_t(~3);  // the surface sways, the sides don't
    // `at` stays at the foot. With 0.9 on the left and 0.5 on the right, `up` is 461, the last
    // corner is bent by −205, and the picture is cut at 13 of 128, by the higher of the two.
    quad.up[1] = int16_t(std::lround(left * kUnit));
    quad.part[3] = uint8_t(std::lround(128 * (1 - std::min(1.0, std::max(left, right)))));
    bend(quad, right - left);
  }
}

/// Upright pictures that cross. The shape is that of `meshoptions`: crossed, straight, as a star, in rows, or leaning
/// out of the middle.
void Mesher::Impl::plant(Vec3 foot, double height, const Kind::Tile& tile, int shape) {
  const double scale = kind->def->visual_scale * (kind->is_fruit ? 0.5 : 1), half = 0.5 * scale;
  const Vec3 up{0, height * scale, 0};
  // One upright picture through `middle`, turned by `angle` around the vertical. `lean` moves its
  // upper edge alone.
  const auto stand = [&](Vec3 middle, double angle, Vec3 lean = {}) {
    const Vec3 right{std::cos(angle) * half, 0, std::sin(angle) * half};
    piece(mesh.thin, foot + middle - right, 2 * right, up + lean, tile);
  };
  constexpr double kPi = 3.14159265358979;
  switch (shape) {
    // Shape 0 and the numbers above 4 come here, and so does every plant without `meshoptions`.
    default:
      return stand({}, kPi / 4), stand({}, -kPi / 4);
    case 1:
      return stand({}, 0), stand({}, kPi / 2);
    case 2:
      return stand({}, 0), stand({}, kPi / 3), stand({}, -kPi / 3);
    case 3:
      // Two pairs of parallel pictures a quarter off the middle, which look like a # from above.
      for (const double off : {-0.25, 0.25}) {
        stand({0, 0, off * scale}, 0);
        stand({off * scale, 0, 0}, kPi / 2);
      }
      return;
    case 4:
      for (const double off : {-0.18, 0.18}) {
        // Both the foot and the lean go outwards: at 0.18 the foot is 0.072 off the middle and the
        // upper edge 0.36.
        const double lean = off * 1.6 * scale;
        stand({0, 0, off * scale * 0.4}, 0, {0, 0, lean});
        stand({off * scale * 0.4, 0, 0}, kPi / 2, {lean, 0, 0});
      }
      return;
  }
}

void Mesher::Impl::rooted() {
  cube();
  const int above = i + kUp;
  if (!kind->has_extra || covered(above)) return;
  // The plant takes its light from the cell it grows in, so `i` moves up for a while. The light
  // kept for the old cell has to be forgotten, here and on the way back. `in_block` stays, so
  // heights are still told from the lower cell, whose top is at 0.5.
  i = above;
  has_around = false;
  const bool tall = kind->def->paramtype2 == ParamType2::leveled;
  // Sixteen steps of `param2` to a node, and at least one: 48 is three high.
  const int high = tall ? std::max(1, cell.param2 / 16) : 1;
  for (int level = 0; level < high; ++level) plant({0, 0.5 + level, 0}, 1, kind->extra, 0);
  i = above - kUp;
  has_around = false;
}

/// Flames stand in the middle and lean in from the sides.
void Mesher::Impl::fire() {
  plant({0, -0.5, 0}, 1, kind->tiles[0], 0);
  // Four more pictures near the sides, whose upper edges come in by 0.6 of the way: from 0.48 to
  // 0.192.
  for (const double off : {-0.48, 0.48}) {
    piece(mesh.thin, {-0.5, -0.5, off}, {1, 0, 0}, {0, 1, -off * 0.6}, kind->tiles[0]);
    piece(mesh.thin, {off, -0.5, -0.5}, {0, 0, 1}, {-off * 0.6, 1, 0}, kind->tiles[0]);
  }
}

void Mesher::Impl::shine(Vec3 middle, double size) {
  constexpr uint16_t kOfFlames = 31 << 11 | 44 << 5 | 12, kOfFireflies = 24 << 11 | 56 << 5 | 9;
  // A glow has no upper edge. Its size travels in `right`, and `at` is the middle, not a corner.
  Quad& quad = piece(mesh.shine, middle, {size, 0, 0}, {}, kind->tiles[0]);
  if (quad.look & (kRuns | kFlickers)) quad.tint = kind->glow < 9 ? kOfFireflies : kOfFlames;
}

/// A stick two sixteenths thick, and the flame at its end; on a wall it leans away from it.
void Mesher::Impl::torch() {
  // From the torch to what carries it. The first values are those of one standing on the floor.
  const Pos carrier = wallmounted_dir(cell.param2);
  Vec3 up{0, 1, 0}, right{1, 0, 0}, foot{0, -0.5, 0};
  if (carrier.y > 0) {
    up = normalize({0, -0.85, -0.5});
    foot = {0, 0.5, 0.1};
  } else if (carrier.y == 0) {
    const Vec3 away = -Vec3(carrier);
    up = normalize(Vec3{0, 0.92, 0} + 0.4 * away);
    right = {away.z, 0, -away.x};
    // The foot is just short of the wall, by 0.03 of a node, and at the cell's floor.
    foot = Vec3{0, -0.5, 0} - 0.47 * away;
  }
  const Vec3 ahead = cross(right, up);  // no face looks that way, so it serves as the fourth edge
  constexpr double kHalf = 1.0 / 16, kHigh = 9.0 / 16;
  // The parts fit the sizes: the stick is 16 by 72 of 128, which is 2 by 9 sixteenths, and the
  // flame 80 by 64, which is 10 by 8. Changing one means changing the other.
  constexpr Part4 kStick{56, 128, 72, 56}, kFlame{24, 64, 104, 0};
  const Kind::Tile& tile = kind->tiles[0];
  const auto wall = [&](Vec3 right, Vec3 out) {
    // A torch's picture may run or glow, but its stick is wood: without `look` it stands still and
    // takes the light around it.
    piece(mesh.thin, foot + kHalf * out - kHalf * right, 2 * kHalf * right, kHigh * up, tile, kStick).look = 0;
  };
  wall(right, ahead);
  wall(right, -ahead);
  wall(ahead, right);
  wall(ahead, -right);
  // A sixteenth below the stick's end, at 8 of 16, just where the flame's part of the picture
  // begins.
  const Vec3 tip = foot + (kHigh - 1.0 / 16) * up;
  for (const double z : {-1, 1}) {
    const Vec3 across = 5.0 / 16 * Vec3{1, 0, z} / std::sqrt(2);
    // Flames go straight up, even from a stick that leans.
    piece(mesh.thin, tip - across, 2 * across, {0, 0.5, 0}, tile, kFlame);
  }
  shine(tip + Vec3{0, 0.15, 0}, 2);
}

/// Flat on what carries it.
void Mesher::Impl::plate() {
  const Pos carrier = kind->turn == Kind::Turn::wallmounted ? wallmounted_dir(cell.param2) : Pos{0, -1, 0};
  const Face& face = turned_faces()[0][size_t(side_of(-carrier))];
  // From the middle towards the carrier, but 0.03 short of it, so that the two surfaces don't fall
  // into one. Then back by half of both edges, as `at` is a corner.
  const Vec3 at = 0.47 * Vec3(carrier) - 0.5 * (Vec3(face.right) + face.up);
  piece(mesh.thin, at, face.right, face.up, kind->tiles[0]);
}

/// The four pictures: straight ahead, from below to the right, from below to both sides, crossing.
void Mesher::Impl::rail() {
  static constexpr Pos kWays[4] = {{0, 0, 1}, {1, 0, 0}, {0, 0, -1}, {-1, 0, 0}};  // clockwise from the north
  int ways = 0;
  for (int way = 0; way < 4; ++way) {
    const int beside = i + step_of(kWays[way]);
    // A rail one lower counts as well, since it climbs up to this one. One that is higher is found
    // by `climb_of`.
    if (joined(beside) || joined(beside - kUp)) ways |= 1 << way;
  }
  // Which picture, and which way its upper edge looks.
  struct Lie {
    uint8_t tile, up;
  };
  // By the ways that are joined: north 1, east 2, south 4, west 8. North and east make 3, a curve
  // with its upper edge to the west: then its lower edge is east and its right one north, the two
  // ends of that picture.
  static constexpr Lie kLies[16] = {{0, 0}, {0, 0}, {0, 1}, {1, 3}, {0, 0}, {0, 0}, {1, 0}, {2, 3},
                                    {0, 1}, {1, 2}, {0, 1}, {2, 2}, {1, 1}, {2, 1}, {2, 0}, {3, 0}};
  const Pos climb = climb_of(world, origin + in_block, *kind->def);
  const bool climbs = climb != Pos{};
  // A climb comes before all joins and is shown with the straight picture.
  const Lie lie = climbs ? Lie() : kLies[ways];
  const Vec3 up = climbs ? climb : kWays[lie.up], right{up.z, 0, -up.x};
  // The lower edge is placed before the climb is added, so it stays on the floor while the upper
  // one rises by a whole node.
  piece(mesh.thin, Vec3{0, -0.47, 0} - 0.5 * (up + right), right, up + Vec3{0, climbs ? 1.0 : 0.0, 0},
        kind->tiles[lie.tile]);
}

void Mesher::Impl::boxes() {
  // Kinds with parts are built from those. The rest ask the world for their boxes.
  if (!kind->parts.empty()) {
    const int turn = kind->turned(cell.param2);
    for (const Part& part : kind->parts) {
      const Box b = turn ? turn_facedir(part.box, turn) : part.box;
      const Kind::Tile& tile = part.tile == kExtra ? kind->extra : kind->tiles[part.tile];
      if (part.how != Part::How::grows) {
        // A door has other pictures on its front and back, so it goes by its sides. Other parts
        // wear one tile all over.
        box(b, kind->is_door ? nullptr : &tile, part.how);
        continue;
      }
      // Two upright pictures along the diagonals of the box: from z1 the edge runs to z2, and from
      // z2 back to z1.
      for (const double z : {b.z1, b.z2})
        piece(mesh.thin, {b.x1, b.y1, z}, {b.x2 - b.x1, 0, b.z1 + b.z2 - 2 * z}, {0, b.y2 - b.y1, 0}, tile);
    }
    for (const auto& [at, right, up, tile, part] : kind->pieces)
      piece(mesh.thin, turn_facedir(at, turn), turn_facedir(right, turn), turn_facedir(up, turn), tile, part);
    return;
  }
  const Pos pos = origin + in_block;
  node_boxes(world, pos, cell, kind->def->drawtype == DrawType::nodebox ? BoxUse::looks : BoxUse::selection, found);
  // The boxes come in places of the world and `box` wants them from the cell's middle, hence the
  // shift back.
  for (const Box& each : found)
    box(each.at(-Vec3(pos)), kind->def->drawtype == DrawType::mesh ? &kind->tiles[0] : nullptr);
}

/// With the part of each tile that lies there, or with one tile. A side longer than a node shows all of it.
void Mesher::Impl::box(const Box& b, const Kind::Tile* one, Part::How how) {
  const Vec3 middle{(b.x1 + b.x2) / 2, (b.y1 + b.y2) / 2, (b.z1 + b.z2) / 2};
  const Vec3 half{(b.x2 - b.x1) / 2, (b.y2 - b.y1) / 2, (b.z2 - b.z1) / 2};
  const auto along = [&](Pos dir) { return Vec3{dir.x * half.x, dir.y * half.y, dir.z * half.z}; };
  const Faces& faces = turned_faces()[size_t(kind->turned(cell.param2))];
  std::vector<Quad>& to = list();
  // Slabs in a row touch. Their sides there are never seen, but would show through as dark lines.
  const auto goes_on = [&](int beside, const Face& face) {
    const Cell other = cells[size_t(beside)];
    // The same node, turned the same way, has the same box. If that is centred along this axis and
    // reaches this edge, it reaches the opposite one as well, so the two sides meet.
    return other.id == cell.id && other.param2 == cell.param2 && std::abs(dot(middle, face.out)) < 0.001;
  };
  for (size_t tile = 0; tile < 6; ++tile) {
    const Face& face = faces[tile];
    const double reach = dot(middle + along(face.out), face.out);
    const bool at_edge = reach > 0.499;
    // Neighbours hide what lies right on the border. A side farther out, like the top of a door
    // 1.5 nodes high, stands beyond the next cell's border and is kept.
    if (at_edge && reach < 0.501 && (covered(i + face.to_out) || goes_on(i + face.to_out, face))) continue;
    const Vec3 right = along(face.right), up = along(face.up), at = middle + along(face.out) - right - up;
    const double wide = 2 * dot(right, face.right), high = 2 * dot(up, face.up);
    // Flat boxes have sides without any area.
    if (wide < 0.001 || high < 0.001) continue;

    Quad& quad = to.emplace_back();
    lay(quad, at, right * 2, up * 2);
    paint(quad, one ? *one : kind->tiles[tile]);

    // How far the side starts from the cell's lower left edge, as one looks at it. The same
    // numbers cut the tile and pick the light between the four corners.
    const double from_right = dot(at, face.right) + 0.5, from_up = dot(at, face.up) + 0.5;
    cut_tile(quad, how, {from_right, from_up}, {wide, high});

    // A side on the border is lit by the cell in front of it, one further in by its own cell. If
    // the cell in front is covered, its own has to do, too.
    const Corners light = corners(at_edge && !covered(i + face.to_out) ? i + face.to_out : i, face);
    for (int corner = 0; corner < 4; ++corner)
      put(quad, corner, between(light, from_right + (corner & 1 ? wide : 0), from_up + (corner & 2 ? high : 0)));
  }
}

// Both ways alike, right first and then up. For the side of a slab, up from 0 by 0.5, the
// picture's part runs from v 128 to 64.
void cut_tile(Quad& quad, Part::How how, std::array<double, 2> from, std::array<double, 2> size) {
  for (size_t i = 0; i < 2; ++i) {
    double first = from[i], length = size[i];
    if (how == Part::How::plain) {
      // A small patch from the picture's corner, at most 0.15 wide.
      first = 0;
      length = std::min(length / 2, 0.15);
    } else if (length > 1.01 || how == Part::How::whole) {
      first = 0;
      length = 1;
    }
    // Parts outside the cell start over with the picture: 1.25 becomes 0.25. The thousandth lets
    // 0.9995 count as the next start and not as the far edge.
    first -= std::floor(first + 0.001);
    // A part can't run over the picture's end, so it moves back: 0.5 from 0.75 on is taken from
    // 0.5.
    if (first + length > 1.001) first = 1 - length;
    quad.part[i] = uint8_t(std::lround(first * 128));
    quad.part[i + 2] = uint8_t(std::lround((first + length) * 128));
  }
  // Up to here it was measured upwards, but v runs down.
  quad.part[1] = uint8_t(128 - quad.part[1]);
  quad.part[3] = uint8_t(128 - quad.part[3]);
}

}  // namespace web
