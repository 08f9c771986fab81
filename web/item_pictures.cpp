/*
 * Paints items and textures as PNG files for the addresses a page asks for, and keeps the files in
 * memory. An address loses its query, is looked up among the kept files, then decoded and painted,
 * all under one lock that also guards the content and painter in use. An item becomes, in this
 * order, an animal before its thing, a flower in its pot, a single texture, or a view of its
 * boxes. That view follows one line of sight per point, sorts what it meets and blends it from
 * front to back.
 */
#include "web/item_pictures.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include "velmora/velmora.h"
#include "web/land/kinds.h"
#include "web/paint/sketch.h"

namespace web {
namespace {

constexpr size_t kMostBytes = 32 << 20;  // of files that are kept

std::string decoded(std::string_view text) {
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    uint8_t code = 0;
    const char* const digits = text.data() + i + 1;
    // The length is checked before two digits are read. from_chars must have used both: of %4x it
    // reads just the 4, so that % is kept as it stands.
    if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
      plain += char(code);
      i += 2;
    } else {
      plain += text[i];
    }
  }
  return plain;
}

// The brackets make the colour multiply the whole name, even one that lays textures over each
// other: a.png^b.png with #ff0000 gives (a.png^b.png)^[multiply:#ff0000. A colour of three
// characters or fewer is passed over.
std::string texture_of(const Tile& tile) {
  return tile.color.size() > 3 ? '(' + tile.name + ")^[multiply:" + tile.color : tile.name;
}
Picture of_tile(const Tile& tile, const Painter& painter) {
  return painter.paint(texture_of(tile), tile.animation ? 0 : -1);
}

bool is_flat(const ItemDef& def) {
  switch (def.drawtype) {
    case DrawType::plantlike:
    case DrawType::firelike:
    case DrawType::torchlike:
    case DrawType::signlike:
    case DrawType::raillike:
      return true;
    case DrawType::mesh:
      return def.mesh.find("torch") != def.mesh.npos;
    default:
      return false;
  }
}

/// Lays a small picture on a larger one.
void lay(const Picture& small, int to_x, int to_y, Picture& whole) {
  // Points with no opacity leave what lies beneath; others replace it, opacity included, without
  // blending. Nothing is clipped here, so the small picture must fit at its place.
  for (int y = 0; y < small.height; ++y)
    for (int x = 0; x < small.width; ++x)
      if (small.at(x, y)[3] > 0) std::copy_n(small.at(x, y), 4, whole.at(x + to_x, y + to_y));
}

/// Whoever is in a thing stands before it.
Picture before(const Picture& thing, const Picture& beast) {
  Picture whole = scaled(thing, 64, 64);
  return lay(scaled(beast, 32, 32), 16, 24, whole), whole;
}

/// A box that shows one tile on all sides, or the node's own ones.
struct Shown {
  Box box;
  std::optional<uint8_t> tile;
};

std::vector<Shown> boxes_of(const ItemDef& def) {
  std::vector<Shown> boxes;
  if (def.drawtype == DrawType::mesh)
    for (const Part& part : parts_of(def))
      if (part.how != Part::How::grows) boxes.push_back({part.box, part.tile});
  if (!boxes.empty() || (def.drawtype != DrawType::nodebox && def.drawtype != DrawType::mesh)) return boxes;
  const auto add = [&](const std::vector<Box>& all) {
    for (const Box& box : all) boxes.push_back({box, {}});
  };
  const NodeBox& box = def.node_box;
  add(box.fixed);
  // What joins its neighbours is a piece of a row; what hangs on walls is seen from its front.
  if (box.type == BoxType::connected) {
    add(box.connect_left);
    add(box.connect_right);
  }
  if (box.type == BoxType::wallmounted) {
    const Box& b = box.wall_side;
    // Turns the box from the side to the back: the new x is the old z, the new z is the old -x.
    // The x ends swap to keep the lower one first, so x from -0.5 to -0.4 gives z from 0.4 to 0.5.
    boxes.push_back({{b.z1, b.y1, -b.x2, b.z2, b.y2, -b.x1}, {}});
  }
  return boxes;
}

using Tiles = std::array<Picture, kExtra + 1>;

/// A point of a box's side.
struct Hit {
  double near;
  const uint8_t* point;
  int light;
};
/// All that is seen where x + z = across and (x - z) / 2 - y = down, the nearest first; x - z tells how near.
void look_through(const std::vector<Shown>& boxes, const Tiles& tiles, double across, double down,
                  std::vector<Hit>& hits) {
  hits.clear();
  const auto hit = [&](double near, int tile, double u, double v, int light) {
    const Picture& picture = tiles[size_t(tile)];
    const auto at = [](double part, int points) {
      // Keeps the fraction, so a tile repeats beyond a node's edge: 1.25 on 16 points gives point
      // 4.
      return std::clamp(int((part - std::floor(part)) * points), 0, points - 1);
    };
    const uint8_t* const point = picture.at(at(u, picture.width), at(v, picture.height));
    if (point[3] > 0) hits.push_back({near, point, light});
  };
  const auto in = [](double at, double from, double to) { return at >= from && at < to; };
  for (const auto& [b, one] : boxes) {
    const auto tile = [one = one](int side) { return one ? int(*one) : side; };
    // How near the line of sight meets the three planes, as x - z: put y = y2, x = x2 or z = z1
    // into the two equations. For a whole cube with across 0 and down -0.25, top is 0.5, so x is
    // 0.25 and z is -0.25, within the box; the other two planes are met at y 0.75, above it.
    const double top = 2 * (down + b.y2), right = 2 * b.x2 - across, front = across - 2 * b.z1;
    if (const double px = (across + top) / 2, pz = (across - top) / 2; in(px, b.x1, b.x2) && in(pz, b.z1, b.z2))
      hit(top, tile(0), px + 0.5, 0.5 - pz, 100);
    if (const double pz = across - b.x2, py = right / 2 - down; in(pz, b.z1, b.z2) && in(py, b.y1, b.y2))
      hit(right, tile(2), pz + 0.5, 0.5 - py, 64);
    if (const double px = across - b.z1, py = front / 2 - down; in(px, b.x1, b.x2) && in(py, b.y1, b.y2))
      hit(front, tile(5), px + 0.5, 0.5 - py, 82);
  }
  std::sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.near > b.near; });
}
/// What they look like behind each other.
void blend(const std::vector<Hit>& hits, uint8_t* to) {
  // The share of light that still passes what has been met. A point of opacity 128 before a solid
  // one takes about half, the solid one takes the rest, and whatever lies behind adds nothing.
  // This needs the nearest first.
  double clear = 1, sums[3] = {};
  for (const Hit& each : hits) {
    const double part = clear * each.point[3] / 255;
    for (int i = 0; i < 3; ++i) sums[i] += part * each.point[i] * each.light / 100;
    clear -= part;
  }
  // Leaves the point as it was when almost nothing is met, which also keeps the next line from
  // dividing by zero.
  if (clear > 0.99) return;
  for (int i = 0; i < 3; ++i) to[i] = uint8_t(sums[i] / (1 - clear));
  to[3] = uint8_t(255 * (1 - clear));
}

/// A node's boxes as one sees them from above the corner between their front and their right side.
Picture of_boxes(const std::vector<Shown>& boxes, const Tiles& tiles) {
  // What is larger than a node or much smaller fills the picture as well.
  Vec3 low{9, 9, 9}, high{-9, -9, -9};
  for (const auto& [b, tile] : boxes) {
    low = {std::min(low.x, b.x1), std::min(low.y, b.y1), std::min(low.z, b.z1)};
    high = {std::max(high.x, b.x2), std::max(high.y, b.y2), std::max(high.z, b.z2)};
  }
  const Vec3 size = high - low, middle = 0.5 * (low + high);
  // Compares half the width with half the height that the boxes take up in the view: for a whole
  // cube both are 1, and so is the scale. A cube of 0.25 would grow four times but stops at 1.8;
  // 0.01 prevents a division by zero.
  const double scale = std::min(1.8, 1 / std::max({(size.x + size.z) / 2, size.y * 0.5 + (size.x + size.z) / 4, 0.01}));

  constexpr int kSide = 64;
  Picture to{kSide, kSide, std::vector<uint8_t>(kSide * kSide * 4)};
  std::vector<Hit> hits;
  for (int y = 0; y < kSide; ++y)
    for (int x = 0; x < kSide; ++x) {
      // Takes the middle of the point, and puts the boxes' middle in the picture's. At 29 points
      // to a unit a whole cube spans 58 of the 64, which leaves 3 at either edge.
      look_through(boxes, tiles, (x + 0.5 - kSide / 2) / 29 / scale + middle.x + middle.z,
                   (y + 0.5 - kSide / 2) / 29 / scale + (middle.x - middle.z) / 2 - middle.y, hits);
      blend(hits, to.at(x, y));
    }
  return to;
}

}  // namespace

std::string image_of(const ItemDef& def) {
  static constexpr std::pair<std::string_view, std::string_view> kMarks[] = {
      {"hamletry:job_folow_player", "^hamletry_follower.png"},    {"hamletry:job_guard", "^hamletry_guard.png"},
      {"hamletry:job_snowclearer", "^hamletry_snow_clearer.png"}, {"hamletry:building_marker", "^hamletry_builder.png"},
      {"building_sign:building_marker", "^hamletry_builder.png"},
  };
  for (const auto& [kind, mark] : kMarks)
    if (def.name == kind) return def.inventory_image + std::string(mark);
  if (!def.inventory_image.empty()) return def.inventory_image;
  if (!def.is_node() || def.tiles.empty()) return def.wield_image.empty() ? def.name : def.wield_image;
  // Drawing the furniture here just tests whether it can be drawn: the picture is dropped and the
  // name returned for the painter.
  if (def.drawtype == DrawType::mesh) {
    // Boxes say little of a teapot, and nothing of what is painted on a canvas.
    if (Picture own; draw_furniture(def.name, own)) return def.name;
    if (tells(def.name, "_painting_") && def.tiles.size() > 1) return texture_of(def.tiles[1]);
  }
  if (is_flat(def)) return texture_of(def.tiles[0]);
  return def.drawtype == DrawType::plantlike_rooted && !def.special_tiles.empty() ? texture_of(def.special_tiles[0])
                                                                                  : "";
}

Picture item_picture(const ItemDef& def, const Painter& painter) {
  if (Picture beast; def.name.find(":spawn_") != def.name.npos && draw_animal(def.name, beast))
    return before(painter.paint(def.inventory_image), beast);
  if (Picture pot; tells(def.name, "_with_flower") && !def.tiles.empty() && draw_furniture(def.name, pot)) {
    Picture whole{32, 32, std::vector<uint8_t>(32 * 32 * 4)};
    return lay(of_tile(def.tiles.back(), painter), 8, 1, whole), lay(pot, 8, 16, whole), whole;
  }
  if (const std::string image = image_of(def); !image.empty())
    return painter.paint(image, def.inventory_image.empty() ? 0 : -1);
  Tiles tiles;
  if (def.drawtype == DrawType::mesh) tiles[kExtra] = painter.paint(extra_of(def));
  // With fewer than six tiles the last one serves the remaining sides: of three, tile 2 shows on
  // sides 2 to 5. Items without tiles have been answered by image_of with their wield image or
  // name.
  const size_t last = def.drawtype == DrawType::glasslike_framed ? 0 : def.tiles.size() - 1;  // the second is its pane
  for (size_t side = 0; side < 6; ++side) tiles[side] = of_tile(def.tiles[std::min(side, last)], painter);
  std::vector<Shown> boxes = boxes_of(def);
  if (boxes.empty()) boxes.push_back({{-0.5, -0.5, -0.5, 0.5, 0.5, 0.5}, {}});
  return of_boxes(boxes, tiles);
}

Picture item_picture(std::string_view looks, const Content& content, const Painter& painter) {
  const std::string_view name = looks.substr(0, looks.find('+'));
  const ItemDef* const def = content.find(name);
  const Picture thing = def ? item_picture(*def, painter) : painter.paint(kUnknownItem);
  return name.size() == looks.size() ? thing : before(thing, painter.paint(looks.substr(name.size() + 1)));
}

// With b:cow caught in a:net this gives a:net+b:spawn_cow. Without a colon find yields npos, which
// plus 1 is 0, so spawn_ goes to the front.
std::string looks_of(const ItemStack& stack) {
  std::string beast(velmora::caught_in(stack));
  return beast.empty() ? stack.name() : stack.name() + '+' + beast.insert(beast.find(':') + 1, "spawn_");
}
std::string looks_of(const std::string& item) {
  // Few hold somebody, and long books take long to read.
  return item.find("staticdata") == item.npos ? item.substr(0, item.find(' ')) : looks_of(ItemStack(item));
}

// Drops the kept files, since they were painted from the former content and painter. The content
// is borrowed, so it has to last until close.
void ItemPictures::open(const engine::Content& content, const Painter& painter) {
  const std::lock_guard lock(mutex_);
  content_ = &content;
  painter_ = painter;
  files_.clear();
  bytes_ = 0;
}
void ItemPictures::close() {
  const std::lock_guard lock(mutex_);
  content_ = nullptr;
  files_.clear();
  bytes_ = 0;
}

std::string ItemPictures::file(std::string_view address) {
  address = address.substr(0, address.find('?'));
  if (!address.ends_with(".png")) return {};
  const bool is_item = address.starts_with("/item/");
  if (!is_item && !address.starts_with("/texture/")) return {};

  const std::lock_guard lock(mutex_);
  if (const auto known = files_.find(std::string(address)); known != files_.end()) return known->second;
  // Cuts off the 6 or 9 characters in front and the 4 of .png. The front ends in a slash and the
  // end begins with a dot, so they can't overlap and the length can't fall below 0.
  const std::string text = decoded(address.substr(is_item ? 6 : 9, address.size() - (is_item ? 10 : 13)));
  Picture picture;
  if (is_item) {
    const std::string looks = ItemStack(text).name();
    if (!content_ || looks.empty()) return {};
    picture = item_picture(looks, *content_, painter_);
  } else {
    picture = painter_.paint(text);
  }
  std::string file = png(picture);
  // Anybody may ask for any texture, so there is an end to what is kept.
  if (bytes_ += address.size() + file.size(); bytes_ > kMostBytes) {
    files_.clear();
    bytes_ = address.size() + file.size();
  }
  return files_[std::string(address)] = std::move(file);
}

}  // namespace web
