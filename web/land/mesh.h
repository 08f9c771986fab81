#pragma once
#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "engine/world/world.h"
#include "web/paint/pictures.h"

namespace web {

using namespace engine;

/// How a quad moves and shines, bits of `Quad::look`.
enum Look : uint8_t {
  kSwayPlant = 1,   // its upper edge in the wind
  kSwayLeaves = 2,  // all of it, a little
  kSwayLiquid = 3,  // up and down
  kRuns = 4,        // its picture is the first of `kFrames` that follow each other, as liquids do
  kFlickers = 8,    // the same, as fast as fire
  kGlows = 16,      // whatever the light
  kBent = 32,       // its last corner is higher by `tint` − 32768, in 512ths of a node; it has no tint then
  kEmbers = 64,     // its bright colours glow, and its greys don't
};

/// A flat four-cornered piece of what one sees: `at` and the two edges that leave it, in 512ths of a node from the
/// middle of the block's lowest cell (a body part's pivot), and the part of its picture, in 128ths. Its front looks to
/// where `right` × `up` does not, as in all left-handed worlds: seen from the front `right` leads right and `up` up.
struct Quad {
  int16_t at[3], right[3], up[3];
  uint16_t picture;
  uint8_t part[4];         // u and v at `at`, u and v at the opposite corner; v runs down
  uint8_t light[4];        // of the corners `at`, + right, + up, + both: the sun's part low, the lamps' high
  uint16_t tint = 0xffff;  // 5 6 5 bits of red, green and blue: multiplies the picture
  uint8_t look = 0;
  uint8_t shadow = 0;  // two bits a corner, in the order of the light: how deep in a nook it is
};
static_assert(sizeof(Quad) == 32);

struct Mesh {
  std::vector<Quad> whole, thin, clear;  // thin ones are seen from both sides, clear ones through, drawn last
  std::vector<Quad> shine;               // around flames and lamps: `at` is its middle, `right` its size
  std::vector<Quad> inner;               // whole ones that are only seen through the holes of leaves, from nearby
  std::array<const std::vector<Quad>*, 5> lists() const { return {&whole, &thin, &clear, &shine, &inner}; }
  bool empty() const {
    return std::ranges::all_of(lists(), [](auto* list) { return list->empty(); });
  }
};

/// A block with all that touch it, x fastest, then y, then z: the 14th is the block itself.
using Around = std::array<const MapBlock*, 27>;
/// None while one of them isn't loaded.
std::optional<Around> blocks_around(const World& world, Pos block);

/// Makes blocks into what one sees of them.
class Mesher {
 public:
  Mesher(const World& world, Pictures& pictures);
  ~Mesher();
  /// Takes in a block's cells and those that touch them. Answers a number that is another one when one of them is.
  uint64_t take(const Around& blocks);
  /// What one sees of the block that was taken in last. Holds until the next call.
  const Mesh& mesh();

 private:
  struct Impl;
  std::unique_ptr<Impl> impl_;
};

}  // namespace web
