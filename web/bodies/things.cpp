// What isn't alive: carts, boats, doors, shots, what lies about and what is held.
#include <algorithm>
#include <cmath>

#include "furnex/furnex.h"
#include "web/bodies/models.h"
#include "web/item_pictures.h"
#include "web/land/kinds.h"
#include "web/paint/palette.h"

namespace web {
namespace {

// A plain search for a part, not for whole words: "red" is also found inside a longer word, and an
// empty part is found in any text.
bool has(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

/// Boxes of a node with its tiles: +y, -y, +x, -x, +z, -z.
void add_node_box(Sculptor& to, const Box& box, const ItemDef& def, Pictures& pictures) {
  // The last tile serves for the sides that have none of their own: with three tiles, sides 2 to 5
  // all show tile 2. There must be at least one tile, as the size less one would wrap around
  // otherwise.
  const auto tile = [&](size_t side) {
    const Tile& tile = def.tiles[std::min(side, def.tiles.size() - 1)];
    return Coat{.picture = pictures.number(tile.name, tile.animation.has_value())};
  };
  const Vec3 size = box.max() - box.min(), middle = (box.min() + box.max()) / 2;
  // A thin box for each pair of faces would cost three times as much: the faces are picked out of whole ones.
  const size_t first = to.model.back().quads.size();
  const bool whole = size == Vec3{1, 1, 1};
  to.block(middle, {size.x, 0, 0}, {0, size.y, 0}, {0, 0, size.z}, tile(0), whole);
  std::vector<Quad>& quads = to.model.back().quads;
  // Entry i is the tile for the block's face i: its first face looks to +x and takes tile 2, its
  // third looks up and takes tile 0.
  constexpr size_t kSides[] = {2, 3, 0, 1, 4, 5};  // as `block` makes them
  // The order holds only for a complete block. With fewer faces the places would not match, and
  // they all keep the first tile.
  if (quads.size() == first + 6)
    for (size_t i = 0; i < 6; ++i) quads[first + i].picture = tile(kSides[i]).picture;
}

// A point of a 16 by 16 picture is 32 wide, and the relief reaches 16 to each side of its middle,
// so it is as thick as one point.
constexpr int kPoint = 32, kDeep = 16;  // 512ths

/// A picture with some thickness.
Model relief(const std::string& texture, Pictures& pictures) {
  const uint16_t number = pictures.number(texture);
  const std::string& points = pictures.points(number);
  // Points lie row by row with four bytes each, the last being alpha: for x 2 and y 1 that is byte
  // 75. Anything outside the picture counts as empty, which gives points at the border their
  // edges. Without the cast, bytes above 127 could be negative.
  const auto solid = [&](int x, int y) {
    return x >= 0 && x < 16 && y >= 0 && y < 16 && uint8_t(points[size_t((y * 16 + x) * 4 + 3)]) >= 102;
  };
  Limb part{.role = Role::still};
  // Takes whole 512ths of a node for the place and both edges. The picture's part is told in
  // 128ths, eight to a point, so the whole of it still fits a byte.
  const auto add = [&](std::array<int, 3> at, std::array<int, 3> right, std::array<int, 3> up, std::array<int, 4> uv) {
    Quad quad{.picture = number, .light = {255, 255, 255, 255}};
    for (size_t i = 0; i < 3; ++i) {
      quad.at[i] = int16_t(at[i]);
      quad.right[i] = int16_t(right[i]);
      quad.up[i] = int16_t(up[i]);
    }
    for (size_t i = 0; i < 4; ++i) quad.part[i] = uint8_t(uv[i]);
    part.quads.push_back(quad);
  };
  // Both large faces show the whole picture. The second runs from right to left with its picture's
  // ends swapped too, so each point lies at the same x on both and the rims fit between them.
  add({-256, -256, -kDeep}, {512, 0, 0}, {0, 512, 0}, {0, 128, 128, 0});
  add({256, -256, kDeep}, {-512, 0, 0}, {0, 512, 0}, {128, 128, 0, 0});
  for (int line = 0; line < 16; ++line)
    for (const int side : {-1, 1})
      for (const bool upright : {true, false})
        for (int from = 0; from < 16;) {
          // A rim is needed where a solid point has an empty neighbour. When upright, line is a
          // column and i goes down it; otherwise line is a row and i goes along it.
          const auto edge = [&](int i) {
            return upright ? solid(line, i) && !solid(line + side, i) : solid(i, line) && !solid(i, line + side);
          };
          int to = from;
          while (to < 16 && edge(to)) ++to;
          // No edge begins here, so one point is skipped; without this step the loop would never
          // end.
          if (to == from) {
            ++from;
            continue;
          }
          // Neighbouring edges become one quad: from 3 to 7 gives a single one 128 long instead of
          // four.
          const int run = (to - from) * kPoint;
          if (upright) {
            // For the right side the rim lies at the far end of the point: in column 5 that is x
            // -64, against -96 for the left. Rows count downwards but y grows upwards, hence the
            // 256 less the row.
            const int x = (line + (side > 0)) * kPoint - 256;
            // Across, only the middle of the point is taken, 42 to 46 of 40 to 48 in column 5,
            // which keeps the colour off the empty neighbour.
            add({x, 256 - to * kPoint, side * -kDeep}, {0, 0, side * 2 * kDeep}, {0, run, 0},
                {line * 8 + 2, to * 8, line * 8 + 6, from * 8});
          } else {
            const int y = 256 - (line + (side > 0)) * kPoint;
            add({from * kPoint - 256, y, side * kDeep}, {run, 0, 0}, {0, 0, side * -2 * kDeep},
                {from * 8, line * 8 + 6, to * 8, line * 8 + 2});
          }
          from = to;
        }
  return {std::move(part)};
}

/// Whoever is caught in a thing, half as large: one sees him on both of its sides.
void add_captive(std::vector<Quad>& thing, const std::string& texture, Pictures& pictures) {
  // How far the thing reaches from its middle plane, judged by the starting corners of its quads.
  int deep = 0;
  for (const Quad& quad : thing) deep = std::max(deep, std::abs(quad.at[2]));
  const Model beast = relief(texture, pictures);
  for (Quad quad : beast[0].quads) {
    for (int16_t* const v : {quad.at, quad.right, quad.up}) {
      // Width and height are halved, but depth is stretched to 8 beyond the thing's own: for a
      // relief of 16 it becomes 24. Otherwise the captive would be hidden inside.
      v[0] /= 2;
      v[1] /= 2;
      v[2] = int16_t(v[2] * (deep + 8) / kDeep);
    }
    // Only the place is raised, by an eighth of a node; the edges are directions and must not be
    // moved.
    quad.at[1] += 64;
    thing.push_back(quad);
  }
}

// Draw types that are shown as a whole cube, whatever boxes the node may list.
bool is_solid(DrawType type) {
  return type == DrawType::normal || type == DrawType::glasslike || type == DrawType::glasslike_framed ||
         type == DrawType::allfaces || type == DrawType::allfaces_optional || type == DrawType::liquid ||
         type == DrawType::flowingliquid;
}

Model cart(Pictures& pictures) {
  Sculptor to(pictures, 0.8);
  const Coat iron = to.coat("hide", 0x7c828c, 0x5a6068), rim = to.coat("plain", 0x9aa0aa),
             wood = to.coat("fur", 0x8a6238), dark = to.coat("plain", 0x35322f);
  to.part(Role::still, {0, -0.5, 0});
  to.box({0, -0.28, 0}, {0.72, 0.08, 0.92}, wood);
  // The same sign serves both axes: it puts the long walls at either x and the short ones at
  // either z, and each side gets two wheels.
  to.pair([&](double side) {
    to.box({side * 0.38, -0.06, 0}, {0.07, 0.44, 0.98}, iron);
    to.box({side * 0.38, 0.17, 0}, {0.1, 0.06, 1.02}, rim);
    to.box({0, -0.06, side * 0.46}, {0.72, 0.44, 0.07}, iron);
    to.box({0, 0.17, side * 0.46}, {0.72, 0.06, 0.1}, rim);
    for (const double z : {0.28, -0.28}) to.box({side * 0.33, -0.39, z}, {0.07, 0.2, 0.2}, dark);
  });
  to.part(Role::seat, {0, -0.24, -0.26});
  return std::move(to.model);
}

Model boat(Pictures& pictures) {
  Sculptor to(pictures, 0.9);
  const Coat wood = to.coat("fur", 0xa87842), rim = to.coat("fur", 0x7d562c);
  to.part(Role::still, {});
  // The boards inside lie above the water.
  to.box({0, -0.1, -0.05}, {0.84, 0.3, 1.5}, wood);
  // Three ever narrower steps of floor fill the bow, where the sides run together from 0.43 to
  // 0.02.
  for (const auto& [ahead, wide] : {std::pair{0.76, 0.66}, {0.86, 0.4}, {0.95, 0.18}})
    to.box({0, -0.08, ahead - 0.05}, {wide, 0.26, 0.14}, wood);
  to.pair([&](double side) {
    to.box({side * 0.44, 0, -0.1}, {0.1, 0.5, 1.4}, wood);
    to.box({side * 0.44, 0.26, -0.1}, {0.14, 0.06, 1.44}, rim);
    to.beam({side * 0.43, 0.02, 0.56}, {side * 0.02, 0.06, 1.02}, 0.1, 0.46, wood);
    to.beam({side * 0.43, 0.28, 0.56}, {side * 0.01, 0.3, 1.04}, 0.14, 0.06, rim);
    to.beam({side * 0.4, 0.3, 0.1}, {side * 1.0, -0.06, -0.3}, 0.05, 0.05, rim);
    to.beam({side * 0.94, -0.02, -0.26}, {side * 1.16, -0.16, -0.4}, 0.16, 0.04, wood);
  });
  to.box({0, 0.08, 1.04}, {0.1, 0.6, 0.1}, rim);
  to.box({0, 0, -0.8}, {0.84, 0.5, 0.1}, wood);
  to.box({0, 0.14, -0.3}, {0.8, 0.05, 0.26}, rim);
  to.part(Role::seat, {0, 0.1, -0.2});
  return std::move(to.model);
}

/// A frame with glass in it.
void pane(const Box& box, double frame, Coat wood, Coat glass, Sculptor& to) {
  const Vec3 middle = (box.min() + box.max()) / 2, size = box.max() - box.min();
  to.pair([&](double side) {
    to.box(middle + Vec3{side * (size.x - frame) / 2, 0, 0}, {frame, size.y, size.z}, wood);
    // The rails are shorter by two posts so that they fit between them: in a pane 1 wide with a
    // frame of 0.08 they are 0.84.
    to.box(middle + Vec3{0, side * (size.y - frame) / 2, 0}, {size.x - 2 * frame, frame, size.z}, wood);
  });
  // One sheet over the full size, set a quarter of the depth behind the front; its rims disappear
  // in the frame.
  to.sheet({box.x1, box.y1, box.z2 - size.z / 4}, {size.x, 0, 0}, {0, size.y, 0}, glass);
}

/// A door on its way, as it looks at rest. One that swings is told from its hinges, with its front at +z.
Model leaf(const ItemDef& door, const Box& box, Pictures& pictures) {
  Model model = sculpt_piece(door, pictures);
  // The caller has made sure that there is a box at rest. An equal left edge tells a sliding door,
  // which keeps its shape as it is.
  const Box& rests = door.selection_box.fixed[0];
  if (box.x1 == rests.x1) return model;  // it slides
  // The middle of the door's depth, in 512ths: z from -0.5 to -0.375 gives -224. The half turn
  // below takes that to 224, and adding it again brings the door to 0, in line with its hinges.
  const auto deep = int16_t(std::lround((rests.z1 + rests.z2) * 256));
  for (Limb& part : model)
    for (Quad& quad : part.quads) {
      for (int16_t* const v : {quad.at, quad.right, quad.up}) {
        v[0] = int16_t(-v[0]);
        v[2] = int16_t(-v[2]);
      }
      // A door one node wide now runs from -512 to 0, with its hinges at x 0. Edges are turned but
      // not shifted.
      quad.at[0] -= 256;
      quad.at[2] += deep;
    }
  return model;
}

/// A drawer of a piece of furniture, told as shut with its front at +z.
Model drawer(const Box& box, const std::vector<std::string>& textures, Pictures& pictures) {
  Sculptor to(pictures, 1);
  to.part(Role::still, {});
  // At least one texture is needed; whoever calls this has already turned away things without any.
  const Coat wood{.picture = pictures.number(textures[0])}, inside{.picture = wood.picture, .tint = 0x9cf3};
  const Vec3 size = box.max() - box.min(), middle = (box.min() + box.max()) / 2;
  constexpr double kThick = 0.04;
  const double side = size.x / 2 - kThick;
  to.box({middle.x, middle.y, box.z2 - kThick / 2}, {size.x, size.y, kThick}, wood);
  to.box({middle.x, middle.y, box.z2 + 0.02}, {0.08, 0.06, 0.04}, to.coat("plain", 0xc8c2b4));
  to.box({middle.x, box.y1 + size.y * 0.2, middle.z}, {side * 2, kThick / 2, size.z - kThick}, inside);
  // The walls go from a tenth to seven tenths of the height, so they end below the top of the
  // front and leave the drawer open above.
  to.pair([&](double x) {
    to.box({middle.x + x * side, middle.y - size.y * 0.1, middle.z}, {kThick / 2, size.y * 0.6, size.z - kThick},
           inside);
  });
  to.box({middle.x, middle.y - size.y * 0.1, box.z1 + kThick / 2}, {side * 2, size.y * 0.6, kThick / 2}, inside);
  return std::move(to.model);
}

/// A door of a piece of furniture, and in front of the piece what one sees when it is open.
Model cupboard_door(const std::string& name, const Box& box, const std::vector<std::string>& textures, double deep,
                    Pictures& pictures) {
  Sculptor to(pictures, 1);
  const bool is_flap = has(name, "oven");
  const Vec3 size = box.max() - box.min(), middle = (box.min() + box.max()) / 2;
  // The wood is the first texture that is neither metal nor glass, or simply the first one if
  // there is no such texture.
  const auto body =
      std::ranges::find_if(textures, [](const std::string& t) { return !has(t, "metal") && !has(t, "glass"); });
  const Coat wood{.picture = pictures.number(body == textures.end() ? textures[0] : *body)},
      shade = to.coat("plain", 0x3a3230), shelf = to.coat("plain", 0x5c5048);
  to.part(Role::still, {});
  // It stands 0.005 out of the piece's front and covers the closed door pictured there. It has to
  // come before the hinged part, or it would swing along with the door.
  to.box({middle.x, middle.y, deep / 2}, {size.x * 0.94, size.y * 0.94, deep + 0.01}, shade);
  if (size.y > 0.5 && !is_flap) to.box({middle.x, middle.y, deep / 2}, {size.x * 0.94, 0.05, deep + 0.02}, shelf);
  to.part(Role::hinged, {0, is_flap ? box.y1 : 0, 0});
  // All doors of a kitchen have the same pictures, the wooden ones too.
  const auto glass = std::ranges::find_if(
      textures, [&](const std::string& t) { return has(t, "net") || (has(t, "glass") && has(name, "glass")); });
  // The door reaches 0.03 beyond the front of the piece, and so hides the dark box, which ends at
  // 0.005, while it is shut.
  deep += 0.03;
  if (glass == textures.end()) {
    to.box({middle.x, middle.y, deep / 2}, {size.x * 0.98, size.y * 0.98, deep}, wood);
    to.box({middle.x, middle.y, deep / 2 + 0.006}, {size.x * 0.7, size.y * 0.74, deep}, wood);
  } else {
    pane({box.x1 + 0.01, box.y1 + 0.01, 0, box.x2 - 0.01, box.y2 - 0.01, deep}, 0.08, wood,
         {.picture = pictures.number(*glass)}, to);
  }
  // Held where it is farthest from its hinges.
  const double far = std::abs(box.x1) > std::abs(box.x2) ? box.x1 + 0.07 : box.x2 - 0.07;
  const Coat metal = to.coat("plain", 0xc8c2b4);
  if (is_flap)
    to.box({middle.x, box.y2 - 0.07, deep + 0.025}, {size.x * 0.5, 0.035, 0.035}, metal);
  else
    to.box({far, middle.y, deep + 0.025}, {0.035, std::min(0.24, size.y / 3), 0.035}, metal);
  return std::move(to.model);
}

/// Where a clock shows the time, as soon as it goes; its node has a picture of that, for those who are far away.
Sculptor dial(Vec3 middle, Vec3 size, Pictures& pictures) {
  Sculptor to(pictures, 1);
  to.part(Role::still, {});
  to.box(middle, size, to.coat("plain", 0x201e2a));
  Coat lit = to.coat("plain", 0x9fe07a);
  lit.look = kGlows;
  const double wide = size.x * 0.15, high = size.x * 0.3, thick = wide * 0.28;
  // Each stroke is a part of its own, so that it can be shown or hidden alone. With a dial 0.01
  // thick it begins just at the dial's face.
  const auto piece = [&](double x, double y, double w, double h) {  // x grows to the left of who looks
    const Vec3 at = middle + Vec3{x, y, 0.01};
    to.part(Role::tells, at);
    to.box(at, {w, h, 0.01}, lit);
  };
  for (int digit = 0; digit < 4; ++digit) {
    // The first digit has the largest x, as it is the leftmost for the reader. The gap in the
    // middle is wider, 0.3 against 0.21, and holds the two dots.
    const double x = size.x * std::array{0.36, 0.15, -0.15, -0.36}[size_t(digit)];
    // The order is top, upper left, upper right, middle, lower left, lower right, bottom. With
    // four digits that makes parts 1 to 28, after the still dial at 0, and the dots follow;
    // whatever finds strokes by number depends on this order.
    for (int i = 0; i < 7; ++i)  // from the top down
      if (i % 3 == 0)
        piece(x, high * (0.5 - i / 6.0), wide, thick);
      else
        piece(x + (i % 3 == 1 ? 0.5 : -0.5) * wide, high * (i < 3 ? 0.25 : -0.25), thick, high / 2);
  }
  for (const double y : {0.2, -0.2}) piece(0, y * high, thick, thick);
  return to;
}
Model floor_clock(const std::string& texture, Pictures& pictures) {
  Sculptor to = dial({0, 1.53, 0.32}, {0.6, 0.54, 0.01}, pictures);
  const Coat gold{.picture = pictures.number(texture)};
  // The pendulum hangs from this point: its rod is 0.68 long with its middle at 0.72, so its upper
  // end is at 1.06.
  to.part(Role::swings, {0, 1.06, 0.22});
  to.box({0, 0.72, 0.22}, {0.05, 0.68, 0.03}, gold);
  to.box({0, 0.29, 0.22}, {0.22, 0.21, 0.04}, gold);
  return std::move(to.model);
}

Model egg(Pictures& pictures, std::string_view texture) {
  const Colour color = colour_of(texture);
  Sculptor to(pictures, 0.6);
  const Coat shell = to.coat("scales", uint32_t(color.r << 16 | color.g << 8 | color.b), 0x2a2624);
  to.part(Role::still, {});
  // Each row is the middle's height, the box's height and its width. Neighbours overlap by 0.01 or
  // 0.02, as 0.06 to 0.26 does with 0.24 to 0.44, so the shell has no gaps.
  const double sizes[][3] = {
      {0.04, 0.08, 0.3}, {0.16, 0.2, 0.46}, {0.34, 0.2, 0.5}, {0.5, 0.14, 0.4}, {0.61, 0.1, 0.24}};
  for (const auto& [up, high, wide] : sizes) to.box({0, up, 0}, {wide, high, wide}, shell);
  return std::move(to.model);
}

/// As large as a node, whatever it is really.
Model fitted(Model piece) {
  Vec3 low{1e9, 1e9, 1e9}, high = -low;
  std::vector<Quad>& quads = piece[0].quads;
  for (const Quad& quad : quads)
    for (size_t axis = 0; axis < 3; ++axis) {
      // Edges may run either way, so all four corners of the quad are compared.
      const double from = quad.at[axis], right = quad.right[axis], up = quad.up[axis];
      low[axis] = std::min({low[axis], from, from + right, from + up, from + right + up});
      high[axis] = std::max({high[axis], from, from + right, from + up, from + right + up});
    }
  const Vec3 middle = (low + high) / 2, size = high - low;
  // One scale for all axes keeps the proportions: 128 by 256 by 64 becomes 256 by 512 by 128.
  // There must be quads, or the limits would still be at their starting values.
  const double scale = 512 / std::max({size.x, size.y, size.z});
  for (Quad& quad : quads)
    for (size_t axis = 0; axis < 3; ++axis) {
      // Only the place is measured from the middle; both edges are merely scaled.
      quad.at[axis] = int16_t((quad.at[axis] - middle[axis]) * scale);
      quad.right[axis] = int16_t(quad.right[axis] * scale);
      quad.up[axis] = int16_t(quad.up[axis] * scale);
    }
  return piece;
}

Model sculpt_item(const ItemDef& def, Pictures& pictures) {
  const auto shows = [](const std::string& texture) {
    return !texture.empty() && !has(texture, "blank") && !has(texture, "invisible") && !has(texture, "transparen");
  };
  const bool is_node = def.kind == ItemKind::node && !def.tiles.empty();
  // Whole cubes are built from their tiles even if they have an inventory picture; node boxes only
  // if they have none that shows.
  if (is_node && (is_solid(def.drawtype) || (def.drawtype == DrawType::nodebox && !shows(def.inventory_image)))) {
    if (!shows(def.tiles[0].name)) return {};
    Sculptor to(pictures, 1);
    to.part(Role::still, {});
    const std::vector<Box>& boxes = def.node_box.fixed;
    if (is_solid(def.drawtype) || boxes.empty()) add_node_box(to, {}, def, pictures);
    for (const Box& box : boxes)
      if (!is_solid(def.drawtype)) add_node_box(to, box, def, pictures);
    return std::move(to.model);
  }
  std::string image = def.drawtype == DrawType::airlike ? def.inventory_image : image_of(def);
  // The wield image is the second choice. If neither shows, a node is still built from its tiles
  // below, and other items yield an empty model.
  if (!shows(image)) image = def.wield_image;
  if (shows(image)) return relief(image, pictures);
  if (!is_node || !shows(def.tiles[0].name)) return {};
  Model piece = sculpt_piece(def, pictures);
  // A shape that gave no quads falls back to its first tile as a relief. Otherwise it is enlarged
  // or shrunk to a node's size.
  return piece.empty() ? relief(def.tiles[0].name, pictures) : fitted(std::move(piece));
}

}  // namespace

Model sculpt_piece(const ItemDef& def, Pictures& pictures) {
  Sculptor to(pictures, 1);
  to.part(Role::still, {});
  // This reference holds only while no further part is begun, since that could move the parts in
  // memory.
  std::vector<Quad>& quads = to.model[0].quads;
  for (const auto& [box, tile, how] : parts_of(def)) {
    const Coat coat{.picture = pictures.number(def.tiles[std::min<size_t>(tile, def.tiles.size() - 1)].name)};
    const size_t first = quads.size();
    to.box((box.min() + box.max()) / 2, box.max() - box.min(), coat);
    // Just the quads of this box; the span is taken after they were added, as adding may move
    // them.
    for (Quad& quad : std::span(quads).subspan(first)) {
      std::array<double, 2> from{}, size{};
      for (int axis = 0; axis < 3; ++axis)
        for (size_t i = 0; i < 2; ++i)
          if (const double edge = (i == 0 ? quad.right : quad.up)[axis] / 512.0; edge != 0) {
            // Where the quad begins along its edge, from 0 to 1 across the node. For an edge that
            // runs backwards it is measured from the other end: at 128 with an edge of -256 gives
            // 0.25, and a size of 0.5.
            from[i] = std::copysign(1, edge) * quad.at[axis] / 512.0 + 0.5;
            size[i] = std::abs(edge);
          }
      cut_tile(quad, how, from, size);
    }
  }
  return quads.empty() ? Model() : std::move(to.model);
}

Model sculpt_item(std::string_view looks, const Content& content, Pictures& pictures) {
  if (looks.empty()) return {};
  // What follows a plus sign is the texture of a captive. Without the sign the whole text is the
  // name, and the sizes compared below are equal.
  const std::string_view name = looks.substr(0, looks.find('+'));
  const ItemDef* const def = content.find(name);
  if (!def) return relief(std::string(kUnknownItem), pictures);
  Model model = sculpt_item(*def, pictures);
  if (name.size() < looks.size() && !model.empty())
    add_captive(model[0].quads, std::string(looks.substr(name.size() + 1)), pictures);
  return model;
}

Model sculpt_arm(Pictures& pictures) {
  // The table of species must have a row for the player, as the result is used unchecked. Its main
  // colour makes the sleeve, its face colour the hand.
  const Species me = *find_species("player");
  Sculptor to(pictures, 1);
  to.part(Role::still, {});
  to.box({0, 0, -0.4}, {0.2, 0.2, 0.8}, to.coat("fur", me.color));
  to.box({0, 0, 0.11}, {0.18, 0.18, 0.22}, to.coat("plain", me.face));
  return std::move(to.model);
}

double front_of(const Object& part) {
  // In the world its box has been turned with it, and reaches to the front of its piece at least.
  const Box& box = *shown(part).selectionbox;
  const double yaw = furnex::shut_rotation(part).value_or(part.rotation).y, along = std::cos(yaw),
               across = -std::sin(yaw);
  // The yaw is taken to the nearest quarter turn, and the box's reach on that side is returned as
  // a distance: 0 gives z2, half a turn -z1, a quarter turn -x1, and a quarter the other way x2.
  return std::abs(along) > 0.7 ? (along > 0 ? box.z2 : -box.z1) : (across > 0 ? box.x2 : -box.x1);
}

/// Shots fly to their west.
Model sculpt_streak(std::string_view item, Pictures& pictures) {
  Sculptor to(pictures, 1);
  const bool is_ray = has(item, "_ray_");
  const double length = is_ray ? 4 : 1.2, thick = is_ray ? 0.09 : 0.03;
  Coat coat = to.coat("plain", has(item, "red") ? 0xff5040 : has(item, "blue") ? 0x60a8ff : 0xffd878);
  coat.look = kGlows;
  to.part(Role::still, {});
  // It begins at the shot itself and trails to the east of it, 4 nodes for a ray and 1.2 for
  // others.
  to.box({length / 2, 0, 0}, {length, thick, thick}, coat);
  return std::move(to.model);
}

Model sculpt_thing(const Object& object, const Content& content, Pictures& pictures) {
  const ObjectProperties& is = shown(object);
  // The first test that fits decides, so the order matters. Players have no name here, which
  // leaves them to the tests of mesh, texture and visual.
  const std::string name = object.player ? "" : object.def().name;
  const std::string texture = is.textures.empty() ? "" : is.textures[0];
  if (name == "carts:cart") return cart(pictures);
  if (name == "boats:boat") return boat(pictures);
  if (has(is.mesh, "_egg.")) return egg(pictures, texture);
  if (has(name, "balance_wheel")) return floor_clock(texture, pictures);
  if (has(name, "clock_dummy_wheel")) return dial({0, -0.25, 0.15}, {0.42, 0.3, 0.01}, pictures).model;
  // Comes after the shapes that are recognised by name or mesh, so those are built even if their
  // texture is blank. From here on there is at least one texture.
  if (texture.empty() || has(texture, "invisible") || has(texture, "transparen") || has(texture, "blank")) return {};
  Sculptor to(pictures, 1);
  if (has(name, "dragon_fire") || has(is.mesh, "_fire")) {
    to.part(Role::flickers, {});
    const Coat fire{.picture = pictures.number("fire_basic_flame_animated.png", true),
                    .look = kRuns | kFlickers | kGlows};
    // Two upright sheets that cross in the middle at a slant, so the fire has some width from
    // every side.
    to.sheet({-0.5, 0, -0.2}, {1, 0, 0.4}, {0, 1, 0}, fire);
    to.sheet({-0.2, 0, -0.5}, {0.4, 0, 1}, {0, 1, 0}, fire);
    return std::move(to.model);
  }
  if (has(name, "dragon_ice")) {
    to.part(Role::still, {});
    const Coat ice = to.coat("plain", 0xbfe4f4, 0x8fc4e0);
    // Seven spikes 0.9 radians apart go almost once around. They lean inwards, and their heights
    // repeat as 0.7, 0.95 and 1.2.
    for (int i = 0; i < 7; ++i) {
      const double a = i * 0.9;
      const Vec3 root{std::cos(a) * 0.4, 0, std::sin(a) * 0.4};
      to.beam(root, root * 0.7 + Vec3{0, 0.7 + i % 3 * 0.25, 0}, 0.16, 0.16, ice);
    }
    return std::move(to.model);
  }
  if (has(name, "lasso_entity")) {  // a rope, or where it is wound around a post
    const Coat rope = to.coat("bands", 0xb08a54, 0x8a6a3c);
    to.part(Role::still, {});
    if (is.visual == "mesh")
      to.box({0, 0, 0.5}, {0.04, 0.04, 1}, rope);
    else
      for (const double up : {-0.3, 0.0, 0.3}) to.box({0, up, 0}, {1, 0.2, 1}, rope);
    return std::move(to.model);
  }
  if (has(is.mesh, "blades")) {
    to.part(Role::spins, {0, -0.1, 0});
    for (int i = 0; i < 4; ++i) {
      const Vec3 out{std::cos(i * 1.5708), 0, std::sin(i * 1.5708)};
      to.beam(Vec3{0, -0.1, 0} + out * 0.08, Vec3{0, -0.1, 0} + out * 0.7, 0.16, 0.02, to.coat("fur", 0x8a5c34));
    }
    return std::move(to.model);
  }
  if (is.visual == "cube") {
    to.part(Role::still, {});
    // The textures are passed off as a node's tiles, so a cube with fewer than six repeats its
    // last one.
    add_node_box(to, {}, {.tiles = {is.textures.begin(), is.textures.end()}}, pictures);
    return std::move(to.model);
  }
  if (is.visual == "upright_sprite" || is.visual == "sprite") {
    const bool turns = is.visual == "sprite";
    to.part(turns ? Role::faces : Role::still, {});
    // Wallpaper is asked for under a name with a prefix, which makes it another picture than the
    // bare texture.
    const std::string_view where = has(texture, "wallpaper") ? kHung : "";
    to.sheet({-0.5, -0.5, 0}, {1, 0, 0}, {0, 1, 0}, {.picture = pictures.number(std::string(where) + texture)});
    return std::move(to.model);
  }
  // As it is told before it stands anywhere: its boxes in the world don't turn with it.
  const ObjectProperties& kind = object.def().example->properties;
  const Box box = kind.selectionbox.value_or(kind.collisionbox);
  // A box with next to no size would give nothing to see.
  if (length(box.max() - box.min()) < 0.01) return {};
  if (name.starts_with("modern:") && has(name, "drawer")) return drawer(box, is.textures, pictures);
  if (name.starts_with("modern:") && has(name, "_door"))
    return cupboard_door(name, box, is.textures, front_of(object), pictures);
  // Doors are known by an item of the same name. One without a selection box goes on to the plain
  // box below, as a leaf needs its place at rest.
  if (const ItemDef* const door = content.find(name); door && !door->selection_box.fixed.empty())
    return leaf(*door, box, pictures);
  to.part(Role::still, {});
  to.box((box.min() + box.max()) / 2, box.max() - box.min(), {.picture = pictures.number(texture)});
  return std::move(to.model);
}

}  // namespace web
