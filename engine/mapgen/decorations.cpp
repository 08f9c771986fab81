/*
 * Scatters decorations, which are columns of one node or whole schematics, over the ground of a
 * piece. They are placed in the kit's order, each with random numbers of its own. The piece is cut
 * into squares, and noise or a fixed ratio says how many tries a square gets. A try looks for
 * ground in one column, checks biome and neighbours, then writes cells; those beyond the piece go
 * to its shares.
 */
#include <algorithm>
#include <cmath>

#include "engine/base/random.h"
#include "engine/mapgen/land.h"
#include "engine/world/schematics.h"

namespace engine {
namespace {

class Decorator {
 public:
  explicit Decorator(Piece& piece) : p_(piece) {}

  // The seed takes in the decoration's id, so the draws of one don't shift those of another.
  // sidelen must be above 0, or the loops would never advance.
  void place(const Decoration& deco) {
    const DecorationDef& def = *deco.def;
    Random random(step_seed(p_.seed, 5000 + uint64_t(deco.id)));
    for (int z = p_.min.z; z <= p_.max.z; z += def.sidelen)
      for (int x = p_.min.x; x <= p_.max.x; x += def.sidelen) {
        // The last squares are cut off at the edge of the piece, and the number of tries shrinks
        // with them.
        const int width = std::min(def.sidelen, p_.max.x - x + 1), depth = std::min(def.sidelen, p_.max.z - z + 1);
        const double value = deco.noise ? deco.noise->at(x + width / 2, z + depth / 2) : def.fill_ratio;
        // NaN ends here too, which `value <= 0` would let through.
        if (!(value > 0)) continue;
        if (value >= 1) {
          for (int i = 0; i < width * depth; ++i) place_in(deco, x + i % width, z + i / width, random);
          continue;
        }
        // The fraction is left to chance: 0.04 on 8 by 8 columns is 2.56, so there are two tries
        // and, in about 56 of 100 cases, a third. Tries may hit the same column twice.
        const double count = value * width * depth;
        for (int n = int(count) + (random() < count - std::floor(count)); n > 0; --n) {
          const int column = int(random.next() % uint32_t(width * depth));
          place_in(deco, x + column % width, z + column / width, random);
        }
      }
  }

 private:
  bool solid(Pos at) const { return p_.kit.traits[p_.look(at)].walkable; }

  /// The first node from the top that the decoration may stand on, with a non-solid one above it.
  std::optional<int> surface(const Decoration& deco, int x, int z) {
    const int y_min = p_.everywhere ? p_.min.y : std::max(p_.min.y, deco.y_min);
    int y = p_.top(x, z);
    if (y < y_min) return {};
    size_t at = p_.index({x, y, z});
    // A step down in y is a step of size.x back in the cells, so `at` and y must move together.
    for (bool covered = solid({x, y + 1, z}); y >= y_min; --y, at -= size_t(p_.size.x)) {
      const ContentId id = p_.cells[at].id;
      // The first fit decides. If it lies above y_max the column gives nothing, even when there is
      // suitable ground further down.
      if (!covered && deco.place_on.has(id)) return p_.everywhere || y <= deco.y_max ? std::optional(y) : std::nullopt;
      covered = p_.kit.traits[id].walkable;
    }
    return {};
  }

  // Counts the eight neighbours level with the ground, then the eight one higher, without adding
  // the two up: if 2 are wanted, one on each level isn't enough.
  bool has_company(const Decoration& deco, Pos at) const {
    const int wanted = deco.def->num_spawn_by;
    if (wanted == 0 || deco.def->spawn_by.empty()) return true;
    for (const int above : {0, 1}) {
      int count = 0;
      for (int z = -1; z <= 1; ++z)
        for (int x = -1; x <= 1; ++x)
          if ((x != 0 || z != 0) && deco.spawn_by.has(p_.look(at + Pos{x, above, z}))) ++count;
      if (count >= wanted) return true;
    }
    return false;
  }

  void place_in(const Decoration& deco, int x, int z, Random& random) {
    const std::optional<int> y = surface(deco, x, z);
    if (!y) return;
    const Pos ground{x, *y, z};
    if (!p_.everywhere && !deco.biomes.empty() && !deco.in(p_.biome(ground))) return;
    if (!has_company(deco, ground)) return;
    const bool placed = deco.def->deco_type == DecorationType::simple ? place_simple(deco, ground, random)
                                                                      : place_schematic(deco, ground, random);
    if (placed && deco.noticed) p_.notices[std::to_string(deco.id)].push_back(ground);
  }

  bool place_simple(const Decoration& deco, Pos ground, Random& random) {
    const DecorationDef& def = *deco.def;
    const ContentId id = deco.nodes[deco.nodes.size() > 1 ? random.next() % deco.nodes.size() : 0];
    const int height = def.height_max > def.height ? int(random(def.height, def.height_max)) : def.height;
    const int param2 = def.param2_max > def.param2 ? int(random(def.param2, def.param2_max)) : def.param2;
    // Ends at the first cell that can't be written. A column cut short still counts as placed, but
    // not one that failed at its first cell.
    for (int i = 0; i < height; ++i)
      if (!write(up(ground, 1 + def.place_offset_y + i), {id, 0, uint8_t(param2)}, def.force_placement)) return i > 0;
    return true;
  }

  bool place_schematic(const Decoration& deco, Pos ground, Random& random) {
    const DecorationDef& def = *deco.def;
    const size_t turn = def.rotation == Rotation::random ? random.next() & 3 : size_t(def.rotation);
    const Pos size = turned_size(deco.schematic->size, int(turn));
    // Centring rounds down: a schematic 7 wide begins 3 before the ground's column, one 6 wide 2
    // before it. It uses the turned size, as x and z may have changed places.
    const Pos from = up(ground, def.place_offset_y) -
                     Pos{def.place_center_x ? (size.x - 1) / 2 : 0, 0, def.place_center_z ? (size.z - 1) / 2 : 0};
    std::vector<int> levels;  // only when chance has a say in them
    if (!deco.schematic->layer_probability.empty()) levels = layer_levels(*deco.schematic, random);
    for (const Stamp& stamp : deco.stamps) {
      Pos at = turned(stamp.at, deco.schematic->size, int(turn));
      // A negative level means that the layer is left out this time.
      if (!levels.empty() && (at.y = levels[size_t(at.y)]) < 0) continue;
      if (stamp.probability < 1 && random() >= double(stamp.probability)) continue;
      write(from + at, {stamp.id, 0, stamp.param2[turn]}, stamp.force || def.force_placement);
    }
    return true;
  }

  // A cell outside the piece is not tested here: it counts as written and takes its force flag
  // along in the shares.
  bool write(Pos at, Cell cell, bool force) {
    if (!p_.contains(at)) {
      p_.shares.push_back({at, cell, force});
      return true;
    }
    return put_over(p_, at, cell, force);
  }

  Piece& p_;
};

}  // namespace

void place_decorations(Piece& piece) {
  for (const Decoration& deco : piece.kit.decorations) {
    // These tests are for the piece as a whole and spare a search through its columns. With
    // `everywhere` set, heights don't matter.
    if (!piece.everywhere && (deco.y_max < piece.min.y || deco.y_min > piece.max.y)) continue;
    if (!piece.given && !share_a_biome(deco.grounds, piece.possible)) continue;
    if (share_a_biome(deco.biomes, piece.possible)) Decorator(piece).place(deco);
  }
}

}  // namespace engine
