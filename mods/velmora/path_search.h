#pragma once
// What the path searches have in common: cells that are considered one after the other, the most promising first.

#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

/// 10 for a straight step, 14 for a diagonal one; heights don't count.
inline double flat_cost(engine::Pos a, engine::Pos b) {
  const double dx = std::abs(double(a.x) - b.x), dz = std::abs(double(a.z) - b.z);
  return 10 * std::max(dx, dz) + 4 * std::min(dx, dz);
}
inline double step_cost(engine::Pos a, engine::Pos b) { return flat_cost(a, b) * (std::abs(double(a.y) - b.y) + 1); }
/// No solid node at points a node apart.
bool sight_line(const engine::World& world, engine::Pos from, engine::Pos to);

/// A search as far as it has come, over the steps. Its memory is one piece each for cells and their places.
struct PathSearch {
  struct Record {
    engine::Pos pos;
    int parent = -1;             // in `records`
    double cost = 0, total = 0;  // from the start; with what is left to the goal, as a guess
    bool closed = false;
  };
  std::vector<Record> records;  // in the order in which they were opened, the start first
  std::vector<int> open;

  PathSearch(engine::Pos start, engine::Pos goal) : places_(1024) {
    records.reserve(320);
    open.reserve(320);
    add({start, -1, 0, flat_cost(start, goal)});
  }
  void add(const Record& record) {
    place(record.pos) = int(records.size());
    open.push_back(int(records.size()));
    records.push_back(record);
  }
  /// Closes the open record with the lowest total; of equal ones, that which was opened first.
  int close_best() {
    size_t best = 0;
    for (size_t i = 1; i < open.size(); ++i) {
      const double a = records[size_t(open[i])].total, b = records[size_t(open[best])].total;
      if (a < b || (a == b && open[i] < open[best])) best = i;
    }
    const int index = open[best];
    open[best] = open.back();
    open.pop_back();
    records[size_t(index)].closed = true;
    return index;
  }
  /// Its record, or -1.
  int find(engine::Pos pos) const { return std::max(-1, places_[slot(pos)].value); }
  bool known(engine::Pos pos) const { return find(pos) >= 0; }
  /// Cells that were looked at, whatever came of it.
  bool looked_at(engine::Pos pos) const { return places_[slot(pos)].value != kUnseen; }
  void look_at(engine::Pos pos) {
    if (int& value = place(pos); value == kUnseen) value = kSeen;
  }
  Path path_to(int index) const {
    Path path;
    for (; index >= 0; index = records[size_t(index)].parent) path.push_back(records[size_t(index)].pos);
    std::reverse(path.begin(), path.end());
    return path;
  }

 private:
  static constexpr int kUnseen = -2, kSeen = -1;
  struct Place {
    engine::Pos pos;
    int value = kUnseen;
  };
  size_t slot(engine::Pos pos) const {
    size_t i = engine::PosHash()(pos) & (places_.size() - 1);
    while (places_[i].value != kUnseen && places_[i].pos != pos) i = (i + 1) & (places_.size() - 1);
    return i;
  }
  int& place(engine::Pos pos) {
    size_t i = slot(pos);
    if (places_[i].value == kUnseen) {
      if (2 * ++used_ > places_.size()) {
        std::vector<Place> before(places_.size() * 2);
        before.swap(places_);
        for (const Place& old : before)
          if (old.value != kUnseen) places_[slot(old.pos)] = old;
        i = slot(pos);
      }
      places_[i].pos = pos;
    }
    return places_[i].value;
  }
  std::vector<Place> places_;
  size_t used_ = 0;
};

/// The cells that a search may go on to from one.
struct Ways {
  std::array<engine::Pos, 10> cells;
  size_t count = 0;
  void add(engine::Pos pos) { cells[count++] = pos; }
};
inline constexpr engine::Pos kAround[] = {{1, 0, 0},   {1, 0, 1},  {0, 0, 1},  {-1, 0, 1}, {-1, 0, 0},
                                          {-1, 0, -1}, {0, 0, -1}, {1, 0, -1}, {0, 1, 0},  {0, -1, 0}};
inline constexpr engine::Pos kFaceSteps[] = {{1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {0, 1, 0}, {0, -1, 0}};

struct SearchLimits {
  bool theta = false;   // bends only where it must
  size_t opened = 0;    // cells in all, or
  size_t open = 0;      // at a time
  int clock_every = 1;  // cells: reading the clock takes as long as a few cheap ones
};

/// Goes on with a creature's search, or begins one, until the time for a call is over. `reached(cell)` says whether
/// it is there; `ways(search, cell, parent)` where it could go on, the parent being null at the start.
template <class Reached, class GoOn>
Path search_path(Mob& self, engine::Vec3 from, engine::Vec3 to, const SearchLimits& limits, Reached reached,
                 GoOn ways) {
  const auto& velmora = *self.server->packages.find<Velmora>();
  const double budget = limits.theta ? velmora.theta_star_alloted_time : velmora.a_star_alloted_time;
  engine::Clock& clock = *self.server->clock;
  const int64_t began = clock.cpu_time();
  const engine::World& world = self.server->world;
  // Whatever ends here is forgotten; only who runs out of time puts it back.
  std::shared_ptr<PathSearch> search = std::move(self.path_search);
  if (!engine::finite(from) || !engine::finite(to)) return {};
  const engine::Pos goal = engine::round_pos(to), start = search ? search->records[0].pos : engine::round_pos(from);
  if (start.x == goal.x && start.z == goal.z) return {};
  if (!search) search = std::make_shared<PathSearch>(start, goal);

  for (int looked = 0; !search->open.empty(); ++looked) {
    const int index = search->close_best();
    const PathSearch::Record current = search->records[size_t(index)];
    if (reached(current.pos)) return search->path_to(index);

    const int parent = current.parent;
    const engine::Pos parent_pos = search->records[size_t(std::max(parent, 0))].pos;
    const Ways found = ways(*search, current.pos, parent < 0 ? nullptr : &parent_pos);
    for (size_t i = 0; i < found.count; ++i) {
      const engine::Pos next = found.cells[i];
      const int known = search->find(next);
      if (known >= 0 && (limits.theta || search->records[size_t(known)].closed)) continue;
      PathSearch::Record record{next, index, current.cost + step_cost(current.pos, next)};
      if (limits.theta && sight_line(world, parent_pos, next)) {
        record.parent = std::max(parent, 0);
        record.cost = search->records[size_t(record.parent)].cost + step_cost(parent_pos, next);
      }
      record.total = record.cost + step_cost(next, goal);
      if (known < 0)
        search->add(record);
      else if (record.cost < search->records[size_t(known)].cost)
        search->records[size_t(known)] = record;
    }
    if (limits.opened && search->records.size() > limits.opened) return {};
    if (limits.open && search->open.size() > limits.open) return {};
    if (looked % limits.clock_every == 0 && double(clock.cpu_time() - began) > budget) {
      self.path_search = std::move(search);
      return {};
    }
  }
  return {};
}

}  // namespace velmora
