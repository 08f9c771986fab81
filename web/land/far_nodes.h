#pragma once
#include <array>
#include <atomic>
#include <map>
#include <unordered_map>
#include <vector>

#include "engine/world/world.h"
#include "web/paint/painter.h"
#include "web/paint/palette.h"

namespace web {

using namespace engine;

/// Far land comes in squares. Those that hold the ground lie at y = 0, and over each of them there are others.
constexpr int kSquareSide = 80, kSquareHigh = 320;  // nodes
constexpr int kSquareBelow = 32;                    // that far they reach down below their place

/// What is to be seen of a node from far away.
struct FarLooks {
  bool known = false, seen = false;
  bool flows = false;
  bool is_thin = false;    // a layer, whose sides nobody sees
  bool is_leafy = false;   // light goes through
  bool is_ground = false;  // what trees and houses stand on
  bool is_leaf = false, is_trunk = false;
  Colour top, side;
};

/// The nodes of one square after another. x and z are told from its corner, y from its lowest node.
class FarNodes {
 public:
  using Loaded = std::unordered_map<Pos, BlockCells, PosHash>;

  FarNodes(const World& world, const Painter& painter) : world_(world), painter_(painter) {}

  /// Brings a square's: out of what is loaded, stored or still to be generated. Ends early when `stopping`.
  void bring(Pos square, const Loaded& loaded, Generator* generator, const std::atomic<bool>& stopping);

  const FarLooks& looks(ContentId id) { return id < looks_.size() && looks_[id].known ? looks_[id] : look_at(id); }
  ContentId id(int x, int y, int z) const {
    const Source& from = source(x, y, z);
    return from.cells ? from.cells[(x & 15) + (y & 15) * from.row + (z & 15) * from.slice].id : kAir;
  }
  /// Goes down a column and calls `each(y, id)` for what is to be seen there, until that answers true.
  template <class Each>
  void go_down(int x, int z, int from, int to, Each&& each) {
    for (int y = from; y >= to; --y) {
      if (!source(x, y, z).cells) {
        y &= ~15;
        continue;
      }
      if (const ContentId here = id(x, y, z); looks(here).seen && each(y, here)) return;
    }
  }

 private:
  struct Source {
    const Cell* cells = nullptr;  // of a block, the lowest first; none: open air
    int row = 0, slice = 0;
  };
  static constexpr int kAcross = kSquareSide / kBlock, kUp = kSquareHigh / kBlock;
  static size_t place(int x, int y, int z) { return size_t(x + kAcross * (z + kAcross * y)); }  // in blocks
  const Source& source(int x, int y, int z) const { return sources_[place(x >> 4, y >> 4, z >> 4)]; }
  const FarLooks& look_at(ContentId id);

  const World& world_;
  const Painter& painter_;
  std::vector<FarLooks> looks_;  // by node number
  std::vector<Source> sources_;
  std::vector<BlockCells> blocks_;  // what `sources_` point into
  std::vector<LandChunk> chunks_;
};

/// The colours of all kinds of nodes in a square: from above, from the side, and further down.
class FarColours {
 public:
  using Kind = std::array<ContentId, 3>;
  explicit FarColours(FarNodes& nodes) : nodes_(&nodes) {}
  int number(const Kind& kind);
  /// Of each three times red, green, blue, and whether it flows.
  using Shades = std::array<char, 12>;
  const std::vector<Shades>& all() const { return all_; }

 private:
  Shades shades_of(const Kind& kind) const;

  FarNodes* nodes_;
  std::map<Kind, int> numbers_;
  std::vector<Shades> all_;
};

}  // namespace web
