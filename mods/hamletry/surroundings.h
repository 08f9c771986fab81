#pragma once
#include "hamletry/hamletry.h"

namespace hamletry {

/// Which cells stop a villager: doors don't, names without definition do.
class Ground {
 public:
  /// `over_fences`: whether there is a way over the top of a fence, too.
  explicit Ground(Hamletry& hamletry, bool over_fences = true);
  bool walkable(Pos pos) const { return !free_.has(world_.cell(pos).id); }
  /// Room for a villager.
  bool clear(Pos pos) const { return !walkable(pos) && !walkable(engine::up(pos)); }
  /// The cell to stand in of the column through `pos`, at most so far up or down.
  std::optional<Pos> at(Pos pos, int climb, int drop) const;
  std::optional<Pos> level(Pos pos) const { return at(pos, 200, 200); }

  /// A place to stand at or next to a cell, but not on a fence: from there he would step down beyond it.
  std::optional<Pos> find_adjacent_clear(Pos pos) const;
  std::optional<Pos> find_ground_below(Pos pos, int depth = 10) const;
  /// Also high up in the branches of a tree that spreads over it.
  bool is_above_fence(Pos pos) const;

 private:
  const engine::World& world_;
  const engine::NodeSet &free_, &fences_, &leaves_;
  bool over_fences_;
};

/// How far apart two columns are: 10 for a straight step, 14 for one across.
int octile(Pos a, Pos b);

struct Walker {
  int height = 2, fear_height = 2, jump_height = 1;
};
/// The cells from the first step to `to`. `to` alone when all that can be reached was looked at; none when it is too
/// far away.
std::optional<std::vector<Pos>> find_path(const Ground& ground, Pos from, Pos to, Walker walker = {});
/// The way to a place, planned backwards: from where he stands to the last cell before it.
std::optional<std::vector<Pos>> find_path_toward(Villager& self, Vec3 place);
/// Once more towards the ground below `to` when there is no way.
std::optional<std::vector<Pos>> get_reachable(Hamletry& hamletry, Pos from, Pos to);

/// The columns of a range, nearest first, until `see` answers true.
template <class See>
bool visit_columns(const Range& range, See see) {
  for (int i = 0; i <= std::max(range.x, range.z); ++i)
    for (int k = 0; k <= i; ++k) {
      if (k <= range.x && i <= range.z) {
        if (see(k, i) || (i > 0 && see(k, -i))) return true;
        if (k > 0 && (see(-k, i) || see(-k, -i))) return true;
      }
      if (k < i && i <= range.x && k <= range.z) {
        if (see(-i, k) || see(i, k)) return true;
        if (k > 0 && (see(-i, -k) || see(i, -k))) return true;
      }
    }
  return false;
}

/// Whether a box may hold one of these nodes.
bool may_hold(const engine::World& world, Pos min, Pos max, const engine::NodeSet& kinds);

/// Whether a fence stands between him and a place: what lies beyond is no work of his.
bool is_fenced_off(Villager& self, Pos place);

/// The nearest of these nodes for which `test` holds.
template <class Test>
std::optional<Pos> find_around(const engine::World& world, Pos center, const Range& range, const engine::NodeSet& kinds,
                               Test test) {
  const int low = center.y + range.lowest(), high = center.y + range.y;
  if (!may_hold(world, {center.x - range.x, low, center.z - range.z}, {center.x + range.x, high, center.z + range.z},
                kinds))
    return {};
  std::optional<Pos> found;
  visit_columns(range, [&](int x, int z) {
    for (Pos pos{center.x + x, low, center.z + z}; pos.y <= high; ++pos.y)
      if (kinds.has(world.cell(pos).id) && test(pos)) return found = pos, true;
    return false;
  });
  return found;
}
/// The same, of those with a place to stand next to them on his side of the fence, and without those where somebody
/// failed lately.
template <class Test>
std::optional<Pos> search_surrounding(Villager& self, const Range& range, const engine::NameList& kinds, Test test) {
  Server& server = *self.server;
  const Ground ground(self.hamletry());
  return find_around(server.world, round_pos(self.object.pos()), range, server.content.node_set(kinds), [&](Pos pos) {
    if (!test(pos) || self.hamletry().failed_pos_test(pos)) return false;
    const auto place = ground.find_adjacent_clear(pos);
    return place && !is_fenced_off(self, *place);
  });
}
/// The same, of those that he may take.
inline std::optional<Pos> search_surrounding(Villager& self, const Range& range, const engine::NameList& kinds) {
  return search_surrounding(self, range, kinds, [&](Pos pos) { return !self.is_protected(pos); });
}

bool is_chest(const Server& server, Pos pos);

}  // namespace hamletry
