/*
 * Searches the map for nodes by kind and tests lines of sight. The area searches share
 * `each_wanted`, which walks a box in a fixed order and hands each match to a callback.
 * `nearest_node` goes block by block instead, as it can skip rows by distance. Both pass over
 * blocks without a wanted node and treat unloaded ones as filled with `kIgnore`.
 */
#include <algorithm>
#include <limits>

#include "engine/world/impl.h"

namespace engine {
namespace {

/// The wanted cells of a box, x fastest, then y, then z. Blocks that hold none are passed over whole.
template <class See>
void each_wanted(const World& world, Pos min, Pos max, const NodeSet& wanted, See see) {
  if (wanted.empty() || max.x < min.x || max.y < min.y || max.z < min.z) return;
  const bool unloaded_too = wanted.has(kIgnore);
  const Pos first = block_of(min), last = block_of(max);
  std::vector<const MapBlock*> row(size_t(last.x - first.x + 1));
  std::vector<char> skip(row.size());
  for (int z = min.z; z <= max.z; ++z) {
    for (int y = min.y; y <= max.y; ++y) {
      // The blocks along x change only when y enters another block, or when a new z starts again
      // at `min.y`. The mask and shift suit negative values too: y -1 has `y & 15` 15 and `y >> 4`
      // -1.
      const bool new_row = y == min.y || (y & 15) == 0;
      for (int bx = first.x; new_row && bx <= last.x; ++bx) {
        const auto i = size_t(bx - first.x);
        row[i] = world.find_block({bx, y >> 4, z >> 4});
        skip[i] = row[i] ? !holds_any(*row[i], wanted) : !unloaded_too;
      }
      for (int bx = first.x; bx <= last.x; ++bx) {
        const auto i = size_t(bx - first.x);
        if (skip[i]) continue;
        // Clips the block to the box: with `min.x` -3, block -1 spans -16 to -1 and is read from
        // -3.
        const int from = std::max(min.x, bx * kBlock), to = std::min(max.x, bx * kBlock + kBlock - 1);
        for (int x = from; x <= to; ++x) {
          const Pos pos{x, y, z};
          const ContentId id = row[i] ? row[i]->cells[size_t(cell_index(pos))].id : kIgnore;
          if (wanted.has(id)) see(pos, id);
        }
      }
    }
  }
}

std::pair<Pos, Pos> rounded(Vec3 a, Vec3 b) {
  // Sorting first lets callers give the two corners in either order.
  const Box box = sorted_box(a, b);
  return {round_pos(box.min()), round_pos(box.max())};
}

}  // namespace

std::optional<Pos> World::nearest_node(Pos pos, int radius, const NameList& names, bool with_center) const {
  const NodeSet& wanted = content.node_set(names);
  if (wanted.empty()) return {};
  // The search covers a cube, so a node in its corner counts although it is further away than
  // `radius`.
  const Pos min = pos - Pos{radius, radius, radius}, max = pos + Pos{radius, radius, radius};
  std::optional<Pos> best;
  int best_distance = std::numeric_limits<int>::max();
  const Pos first = block_of(min), last = block_of(max);
  for (int bz = first.z; bz <= last.z; ++bz)
    for (int by = first.y; by <= last.y; ++by)
      for (int bx = first.x; bx <= last.x; ++bx) {
        const Pos block_pos{bx, by, bz};
        const MapBlock* const block = find_block(block_pos);
        if (block ? !holds_any(*block, wanted) : !wanted.has(kIgnore)) continue;
        const Pos corner = block_min(block_pos);
        for (int z = std::max(min.z, corner.z); z <= std::min(max.z, corner.z + 15); ++z)
          for (int y = std::max(min.y, corner.y); y <= std::min(max.y, corner.y + 15); ++y) {
            const int dz = z - pos.z, dy = y - pos.y, row_distance = dz * dz + dy * dy;
            // Rows at exactly the best distance are still read, since a tie may go to a smaller
            // position.
            if (row_distance > best_distance) continue;
            for (int x = std::max(min.x, corner.x); x <= std::min(max.x, corner.x + 15); ++x) {
              const Pos here{x, y, z};
              const int dx = x - pos.x, distance = row_distance + dx * dx;
              if (distance > best_distance || (distance == 0 && !with_center)) continue;
              if (!wanted.has(block ? block->cells[size_t(cell_index(here))].id : kIgnore)) continue;
              // The smaller position wins a tie, so the result doesn't depend on the order of
              // blocks. `best` is set by the time it is compared.
              if (distance < best_distance || here < *best) {
                best = here;
                best_distance = distance;
              }
            }
          }
      }
  return best;
}

AreaNodes World::nodes_in_area(Vec3 min, Vec3 max, const NameList& names) const {
  AreaNodes found;
  // Counted by id, so that names are looked up once for each kind found and not for each cell.
  std::map<ContentId, int> counts;
  const auto [a, b] = rounded(min, max);
  each_wanted(*this, a, b, content.node_set(names), [&](Pos pos, ContentId id) {
    found.positions.push_back(pos);
    ++counts[id];
  });
  for (const auto& [id, count] : counts) found.counts.emplace(content.name(id), count);
  return found;
}

std::map<std::string, std::vector<Pos>, std::less<>> World::nodes_by_name(Vec3 min, Vec3 max,
                                                                          const NameList& names) const {
  std::map<ContentId, std::vector<Pos>> by_id;
  const auto [a, b] = rounded(min, max);
  each_wanted(*this, a, b, content.node_set(names), [&](Pos pos, ContentId id) { by_id[id].push_back(pos); });
  std::map<std::string, std::vector<Pos>, std::less<>> found;
  for (auto& [id, positions] : by_id) found.emplace(content.name(id), std::move(positions));
  return found;
}

std::vector<Pos> World::nodes_under_air(Vec3 min, Vec3 max, const NameList& names) const {
  std::vector<Pos> found;
  const auto [a, b] = rounded(min, max);
  each_wanted(*this, a, b, content.node_set(names), [&](Pos pos, ContentId) {
    // The cell above is read from the world, so it may lie outside the box.
    if (cell(up(pos)).id == kAir) found.push_back(pos);
  });
  return found;
}

Sight World::line_of_sight(Vec3 a, Vec3 b) const {
  // Without finite ends the walk would have no usable borders. The empty position tells this from
  // a blocked view.
  if (!finite(a) || !finite(b)) return {false, {}};
  Pos here = round_pos(a);
  const Pos end = round_pos(b);
  const Vec3 way = b - a;
  Pos step;
  Vec3 next, gap;  // share of the way at which the next border of each axis comes, and between two borders
  // Cells are centred on whole numbers, so borders lie at halves. From x 0 to 2, the first border
  // comes at 0.5 / 2 = 0.25 of the way and the next one 0.5 later. An axis without movement gets
  // infinity and isn't chosen.
  for (int axis = 0; axis < 3; ++axis) {
    step[axis] = way[axis] > 0 ? 1 : way[axis] < 0 ? -1 : 0;
    const double border = here[axis] + 0.5 * step[axis];
    next[axis] = step[axis] ? (border - a[axis]) / way[axis] : std::numeric_limits<double>::infinity();
    gap[axis] = step[axis] ? std::abs(1 / way[axis]) : std::numeric_limits<double>::infinity();
  }
  for (;;) {
    // Anything but air blocks the view, unloaded cells included. The test comes before the check
    // for the end, so the first and last cells count too.
    if (cell(here).id != kAir) return {false, here};
    const int axis = next.x <= next.y && next.x <= next.z ? 0 : next.y <= next.z ? 1 : 2;
    // The second condition ends the walk even if rounding makes it miss the end cell.
    if (here == end || next[axis] > 1) return {true, {}};
    here[axis] += step[axis];
    next[axis] += gap[axis];
  }
}

}  // namespace engine
