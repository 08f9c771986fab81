/*
 * Makes a small picture from nothing but the name of a texture. Painter::paint cuts the name at
 * each '^', has a Brush paint the parts and lays these layers over one another. A Brush takes its
 * base colour from a word in the name, then goes over 16 by 16 points, where further words darken,
 * recolour or clear a point. Its random numbers start from a hash of the name, so the same name
 * gives the same picture. png packs a picture into the bytes of a PNG file.
 */
#include "web/painter.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include "engine/base/text.h"

namespace web {
namespace {

struct Rgb { int r, g, b; };
struct Colour { std::string_view word; Rgb rgb; };

// The first word that a name holds decides.
constexpr Colour kMaterials[] = {
    {"lava", {235, 90, 20}}, {"river_water", {50, 120, 200}}, {"water", {35, 85, 190}}, {"fire", {250, 150, 30}}, {"flame", {250, 150, 30}},
    {"acacia_leaves", {120, 140, 60}}, {"pine_needles", {30, 70, 45}}, {"jungleleaves", {30, 95, 25}}, {"leaves", {55, 110, 35}}, {"sapling", {80, 130, 50}},
    {"acacia_wood", {165, 80, 45}}, {"acacia_tree", {115, 105, 95}}, {"pine_wood", {215, 185, 125}}, {"pine_tree", {95, 70, 45}}, {"aspen_wood", {215, 205, 185}}, {"aspen_tree", {225, 225, 215}},
    {"junglewood", {90, 50, 25}}, {"jungletree", {80, 65, 40}}, {"tree_top", {150, 115, 70}}, {"tree", {95, 70, 45}}, {"wood", {150, 110, 65}}, {"chest", {140, 95, 45}}, {"bookshelf", {150, 110, 65}},
    {"grass_side", {110, 85, 55}}, {"dry_grass", {190, 165, 85}}, {"grass", {85, 140, 45}}, {"rainforest", {75, 95, 40}}, {"coniferous", {85, 75, 45}}, {"litter", {90, 85, 45}}, {"moss", {95, 120, 55}}, {"dry_dirt", {170, 135, 85}},
    {"dirt", {110, 80, 52}}, {"permafrost", {110, 95, 85}}, {"clay", {165, 170, 180}},
    {"desert_sandstone", {195, 140, 85}}, {"silver_sandstone", {195, 190, 180}}, {"sandstone", {215, 195, 140}}, {"desert_sand", {205, 150, 95}}, {"silver_sand", {200, 198, 190}}, {"sand", {220, 205, 150}}, {"gravel", {130, 125, 120}},
    {"desert_stone", {145, 85, 65}}, {"desert_cobble", {150, 90, 70}}, {"mossycobble", {105, 120, 90}}, {"obsidian", {20, 20, 32}}, {"stone_coal", {120, 120, 120}},
    {"snow", {240, 245, 250}}, {"ice", {165, 205, 235}}, {"glass", {215, 235, 240}},
    {"diamond", {120, 225, 235}}, {"mese", {230, 220, 50}}, {"gold", {245, 205, 60}}, {"steel", {205, 210, 215}}, {"iron", {195, 165, 145}}, {"copper", {215, 125, 65}}, {"bronze", {190, 120, 50}}, {"tin", {185, 195, 200}}, {"coal", {45, 45, 45}},
    {"white", {240, 240, 240}}, {"black", {30, 30, 30}}, {"red", {190, 35, 30}}, {"rose", {200, 40, 50}}, {"orange", {230, 125, 25}}, {"yellow", {240, 215, 50}}, {"green", {60, 150, 50}}, {"cyan", {30, 160, 170}}, {"blue", {50, 75, 180}}, {"violet", {115, 45, 160}}, {"magenta", {200, 50, 130}}, {"pink", {245, 150, 175}}, {"brown", {105, 65, 35}}, {"grey", {130, 130, 130}},
    {"brick", {155, 75, 60}}, {"cactus", {75, 130, 50}}, {"apple", {200, 40, 30}}, {"torch", {250, 200, 80}}, {"wheat", {210, 180, 80}}, {"cotton", {235, 235, 225}}, {"rail", {140, 130, 120}}, {"furnace", {120, 118, 115}}, {"stone", {128, 128, 128}}, {"cobble", {125, 125, 125}}, {"granite", {165, 115, 100}}, {"marble", {230, 228, 225}},
    {"cow", {110, 75, 50}}, {"sheep", {235, 230, 220}}, {"pig", {235, 165, 160}}, {"chicken", {240, 235, 225}}, {"horse", {130, 85, 50}}, {"wolf", {140, 140, 145}}, {"fire_dragon", {160, 40, 30}}, {"ice_dragon", {120, 180, 215}},
};

// FNV-1a in 32 bits, where overflow simply wraps. Unlike std::hash it is the same with every
// library, so a texture keeps its look. The cast keeps a negative char from flipping the upper
// bits.
uint32_t hash(std::string_view text) {
  uint32_t h = 2166136261u;
  for (const char c : text) h = (h ^ uint8_t(c)) * 16777619u;
  return h;
}

bool has(std::string_view text, std::string_view word) { return text.find(word) != text.npos; }

// Goes by the order of the table: a name with river_water is decided before the later word water
// is tried. A name that holds none of the words takes seven bits of its hash for each channel,
// which gives 90 to 217.
Rgb colour_of(std::string_view name) {
  for (const Colour& colour : kMaterials)
    if (has(name, colour.word)) return colour.rgb;
  const uint32_t h = hash(name);
  return {90 + int(h & 127), 90 + int(h >> 8 & 127), 90 + int(h >> 16 & 127)};
}

class Brush {
 public:
  explicit Brush(std::string_view name) : name_(name), random_(hash(name) | 1) {}

  Picture run() {
    const Rgb base = colour_of(name_);
    const bool leafy = has(name_, "leaves") || has(name_, "needles");
    const bool plant = has(name_, "grass_") && !has(name_, "side") && (name_.find_first_of("12345") != name_.npos);
    const bool stalks = plant || has(name_, "sapling") || has(name_, "papyrus") || has(name_, "wheat") || has(name_, "shrub") || has(name_, "fern") || has(name_, "flower") || has(name_, "kelp") || has(name_, "cotton_");
    for (int y = 0; y < 16; ++y)
      for (int x = 0; x < 16; ++x) {
        double shade = 1 + (roll() - 0.5) * grain();
        Rgb c = base;
        int alpha = 255;
        if (has(name_, "grass_side") || has(name_, "_side.png^") ) {
          // Rows 0 to 2 always get the grass colour, row 3 in two of three points, row 4 in one of
          // three: a ragged edge.
          if (y < 3 + int(roll() * 3)) c = colour_of(has(name_, "dry") ? "dry_grass" : "grass");
        }
        // Boards four points high: rows 3, 7, 11 and 15 are gaps, and the upright joint is at x 12
        // and x 4 in turn.
        if ((has(name_, "wood") || has(name_, "planks")) && (y % 4 == 3 || (x == (y / 4 % 2 ? 4 : 12)))) shade *= 0.72;
        if (has(name_, "brick") && (y % 4 == 3 || (x + (y / 4 % 2) * 4) % 8 == 7)) shade *= 0.65;
        if (has(name_, "cobble") && cells(x, y)) shade *= 0.68;
        if (has(name_, "tree") && !has(name_, "top") && x % 4 == int(hash(name_) + unsigned(y / 5)) % 4) shade *= 0.8;
        if (has(name_, "tree_top") || has(name_, "_top") ) {
          const double r = std::max(std::abs(x - 7.5), std::abs(y - 7.5));
          if (has(name_, "tree") && int(r) % 2 == 0) shade *= 0.85;
        }
        if (leafy && roll() < 0.22) alpha = 0;
        // From here on each line that applies sets alpha anew, so the last one wins. Glass is a
        // rim and one slanting streak.
        if (has(name_, "glass")) alpha = x == 0 || y == 0 || x == 15 || y == 15 || (x + y == 12 && x > 2) ? 255 : 0;
        if (has(name_, "mineral") || has(name_, "default_mineral")) alpha = blobs(x, y) ? 255 : 0;
        if (stalks) alpha = stalk(x, y) ? 255 : 0;
        if (has(name_, "torch") && !has(name_, "wall")) alpha = std::abs(x - 7.5) < 1.1 && y > 5 ? 255 : 0, c = y < 8 ? Rgb{255, 220, 110} : Rgb{120, 85, 45};
        if (has(name_, "water")) alpha = 170;
        put(x, y, c, shade, alpha);
      }
    return picture_;
  }

 private:
  // The low bits of such a generator repeat after a few steps, so only the upper 24 count. The
  // result is at least 0 and below 1.
  double roll() { return double((random_ = random_ * 1664525u + 1013904223u) >> 8) / double(1 << 24); }
  double grain() const { return has(name_, "snow") || has(name_, "ice") ? 0.06 : has(name_, "leaves") ? 0.5 : has(name_, "water") ? 0.08 : 0.2; }
  // True on the seams, where the nearest and the second nearest centre are almost equally far. The
  // shifts by 16 count the neighbouring copies too, so that seams meet across the edges. Point (5,
  // 2) is 3 from (2, 2) and 2.24 from (7, 3): a seam.
  bool cells(int x, int y) const {
    static constexpr int kX[] = {2, 7, 12, 4, 10, 15, 1, 7, 13}, kY[] = {2, 3, 1, 8, 7, 9, 13, 13, 13};
    double first = 99, second = 99;
    for (int i = 0; i < 9; ++i)
      for (const int dx : {-16, 0, 16})
        for (const int dy : {-16, 0, 16}) {
          const double d = std::hypot(x - kX[i] - dx, y - kY[i] - dy);
          if (d < first) second = first, first = d;
          else if (d < second) second = d;
        }
    return second - first < 1;
  }
  bool blobs(int x, int y) const {
    static constexpr double kBlobs[][3] = {{4, 4, 2.2}, {11, 6, 2.0}, {6, 11, 2.0}, {13, 13, 1.6}, {2, 14, 1.2}};
    for (const auto& blob : kBlobs)
      if (std::hypot(x - blob[0], y - blob[1]) < blob[2]) return true;
    return false;
  }
  // The height comes from the name and x alone, so a stalk is unbroken from its top, in row 3 to
  // 11, down to the bottom. Columns 0, 1 and 15 stay empty.
  bool stalk(int x, int y) const {
    const uint32_t h = hash(name_) + uint32_t(x) * 2654435761u;
    const int top = 3 + int((h >> 20) % 9);
    return (x * 7 + int(h >> 28)) % 3 != 0 && y >= top && std::abs(x - 8) < 7;
  }
  void put(int x, int y, Rgb c, double shade, int alpha) {
    uint8_t* const at = picture_.at(x, y);
    // Without the clamp, 240 at a shade of 1.1 would be 264 and wrap round to 8.
    const auto byte = [&](int v) { return uint8_t(std::clamp(int(v * shade), 0, 255)); };
    at[0] = byte(c.r), at[1] = byte(c.g), at[2] = byte(c.b), at[3] = uint8_t(alpha);
  }

  std::string name_;
  uint32_t random_;
  Picture picture_;
};

}  // namespace

// For "default_stone.png^default_mineral_coal.png" the stone fills the picture, then the lumps of
// coal replace the points that they cover. Nothing is blended. The unnamed number has no effect on
// the picture.
Picture Painter::paint(std::string_view texture, int) const {
  Picture whole;
  bool first = true;
  for (size_t from = 0; from <= texture.size();) {
    const size_t to = std::min(texture.find('^', from), texture.size());
    std::string_view part = texture.substr(from, to - from);
    from = to + 1;
    while (part.starts_with('(')) part.remove_prefix(1);
    // The position has moved on already, so the loop still ends; and the next part that is painted
    // still counts as the first, which is copied with its holes.
    if (part.starts_with('[')) continue;
    const Picture layer = Brush(part).run();
    for (size_t i = 0; i < whole.points.size(); i += 4)
      if (first || layer.points[i + 3] > 0) std::copy_n(&layer.points[i], 4, &whole.points[i]);
    first = false;
  }
  return whole;
}

std::string png(const Picture& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION, image.width = png_uint_32(picture.width), image.height = png_uint_32(picture.height), image.format = PNG_FORMAT_RGBA;
  png_alloc_size_t size = 0;
  // This call only measures. The one below writes, and sets size to what it really used.
  png_image_write_get_memory_size(image, size, 0, picture.points.data(), 0, nullptr);
  std::string file(size, '\0');
  png_image_write_to_memory(&image, file.data(), &size, 0, picture.points.data(), 0, nullptr);
  file.resize(size);
  return file;
}

}  // namespace web
