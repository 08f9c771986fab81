#include "app/route.h"

#include <algorithm>
#include <queue>
#include <unordered_map>

#include "app/words.h"

namespace console {
namespace {

constexpr double kJump = 1.2;     // how high the feet surely get
constexpr double kDeepest = 4;    // a fall that hurts nobody
constexpr size_t kMost = 10'000;  // places looked at for one way
// What is added to the length of a way: for a jump or a climb, for swimming, and for doing it under water.
constexpr double kClimb = 1, kSwim = 2, kDive = 8;
constexpr double kHaste = 1.2;  // so much longer than the shortest way may one be that is found sooner

constexpr Pos kSides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {1, 0, 1}, {1, 0, -1}, {-1, 0, 1}, {-1, 0, -1}};

bool same(double a, double b) { return std::abs(a - b) < 1e-6; }

/// The places that have been found, those first from which the goal may be the least far.
class Search {
 public:
  Search(const Place& start, Vec3 goal) : goal_(goal) { push({.place = start}); }

  void add(size_t from, const Place& place, double cost) {
    cost += seen_[from].cost;
    const auto known = known_.find(place.cell());
    if (known != known_.end() && seen_[known->second].cost <= cost) return;
    const bool drops = !place.floats && place.pos.y < seen_[from].place.pos.y - kJump;
    push({place, from, cost, seen_[from].returns && !drops});
  }
  /// The place to go on from; none when there are no more.
  std::optional<size_t> next() {
    while (!open_.empty()) {
      const size_t here = open_.top().second;
      open_.pop();
      if (known_.at(seen_[here].place.cell()) != here) continue;  // a shorter way there was found since
      if (left(here) < left(nearest) - 1e-6) nearest = here;
      if (left(here) < left(safest) - 1e-6 && seen_[here].returns) safest = here;
      return here;
    }
    return {};
  }
  const Place& place(size_t at) const { return seen_[at].place; }
  size_t size() const { return known_.size(); }
  std::vector<Place> way(size_t to) const {
    std::vector<Place> places{seen_[to].place};
    for (; to != 0; to = seen_[to].before) places.push_back(seen_[seen_[to].before].place);
    return {places.rbegin(), places.rend()};
  }

  size_t nearest = 0, safest = 0;  // to the goal; the second where nobody is caught

 private:
  struct Seen {
    Place place{};
    size_t before = 0;
    double cost = 0;
    bool returns = true;  // without a drop that one can't climb again
  };
  double left(size_t at) const { return distance(seen_[at].place.pos, goal_); }
  void push(const Seen& seen) {
    known_[seen.place.cell()] = seen_.size();
    seen_.push_back(seen);
    open_.emplace(-seen.cost - kHaste * left(seen_.size() - 1), seen_.size() - 1);
  }

  const Vec3 goal_;
  std::vector<Seen> seen_;
  std::unordered_map<Pos, size_t, PosHash> known_;  // the shortest way to each cell
  std::priority_queue<std::pair<double, size_t>> open_;
};

}  // namespace

Route::Route(Console& console, Player& player) : console_(console), world_(console.server().world), player_(player) {}

Body Route::body_at(Vec3 feet) const {
  const ObjectProperties& properties = player_.properties();
  return {
      .pos = feet, .box = properties.collisionbox, .stepheight = properties.stepheight, .self = player_.ref().record()};
}

/// Moves the body; false when something stops it on the way.
bool Route::go(Body& body, Vec3 way) {
  const Vec3 to = body.pos + way;
  body.velocity = way;
  move_body(world_, nullptr, body, 1, met_);
  return same(body.pos.x, to.x) && same(body.pos.z, to.z) && (way.y == 0 || same(body.pos.y, to.y));
}

void Route::load(Pos cell) {
  for (const Pos pos : {up(cell, 3), down(cell, int(kDeepest) + 1)})
    if (!world_.is_loaded(pos)) console_.load(pos, pos);
}
bool Route::holds(Pos cell) const {
  const NodeTraits& traits = world_.traits(cell);
  return traits.liquid || traits.climbable;
}
bool Route::hurts(Pos cell) const { return world_.content.node(world_.cell(cell).id).damage_per_second > 0; }

/// Where a body comes to rest that falls from here; none when that is too deep or hurts.
std::optional<Place> Route::land(Body body, double deepest) {
  const Pos from = Place{body.pos}.cell();
  const bool falls_on = go(body, {0, -deepest, 0});
  const Pos ground = Place{body.pos}.cell();
  for (Pos cell = from; cell.y >= ground.y; cell = down(cell)) {
    if (hurts(cell) || hurts(up(cell))) return {};
    if (holds(cell)) return Place{{body.pos.x, cell.y - 0.3, body.pos.z}, true};
  }
  if (falls_on) return {};
  return Place{body.pos};
}

/// Whether a body that stands on the floor of a cell simply walks on into the next: most of all ground is like that.
bool Route::level(Pos from, Pos side) const {
  const auto free = [&](Pos cell) {
    const NodeTraits& traits = world_.traits(cell);
    return !traits.walkable && !traits.liquid && !traits.climbable && !traits.harmful;
  };
  const auto room = [&](Pos cell) { return free(cell) && free(up(cell)); };
  const NodeTraits& ground = world_.traits(down(from + side));
  return ground.walkable && ground.full_cube && room(from + side) &&
         (!side.x || !side.z || (room(from + Pos{side.x, 0, 0}) && room(from + Pos{0, 0, side.z})));
}

std::optional<Place> Route::beside(const Place& from, Pos side, double& cost) {
  const Pos cell = from.cell(), to = cell + side;
  if (avoided_.contains(to)) return {};
  load(to);
  const Vec3 way{to.x - from.pos.x, 0, to.z - from.pos.z};
  cost = length(way);
  if (from.pos == cell - Vec3{0, 0.5, 0} && level(cell, side)) return Place{from.pos + way};
  Body body = body_at(from.pos);
  if (!go(body, way)) {
    if (side.x && side.z) return {};
    body = body_at(from.pos);
    go(body, {0, kJump, 0});
    if (!go(body, way)) return {};
    cost += kClimb;
  }
  const auto place = land(body, kDeepest);
  if (place && place->floats) cost += world_.traits(up(place->cell())).liquid ? kDive : kSwim;
  return place;
}

/// Up or down a ladder, or in the water.
std::optional<Place> Route::along(const Place& from, int up) {
  const Pos to = from.cell() + Pos{0, up, 0};
  Body body = body_at(from.pos);
  if (!holds(to) || hurts(to) || avoided_.contains(to) || !go(body, {0, double(up), 0})) return {};
  return Place{body.pos, true};
}

Place Route::start() {
  const Vec3 pos = player_.pos();
  return {pos, holds(Place{pos}.cell())};
}

Pos Route::surface(Pos cell) const {
  while (world_.traits(cell).liquid && world_.traits(up(cell)).liquid) cell = up(cell);
  return cell;
}

/// What is in the air means the ground below, what is inside the ground the place above, and what is under water the
/// surface. It will do to stand beside a trunk or a wall.
Route::Goal Route::goal(Pos to) {
  constexpr int kHighest = 64, kLowest = 192, kPiece = 16;
  console_.load(to, up(to, 3));
  const auto solid = [&](Pos cell) { return world_.traits(cell).walkable && world_.traits(cell).full_cube; };
  const auto open = [&](Pos side) { return !solid(to + side) && !solid(up(to + side)); };
  int rise = 0;
  while (rise <= kHighest && solid(up(to, rise))) {
    if (++rise == 3 && std::any_of(kSides, kSides + 4, open)) return {to, true};
    console_.load(up(to, rise), up(to, rise + 2));
  }
  const Pos top = up(to, rise);
  Body body = body_at(top + Vec3{0, 0.5, 0});
  for (int fallen = 0; fallen < kLowest; fallen += kPiece) {
    console_.load(down(top, fallen + kPiece), top);
    if (!go(body, {0, -kPiece, 0})) break;
  }
  for (Pos cell = top; cell.y > Place{body.pos}.cell().y; cell = down(cell))
    if (holds(cell)) return {surface(cell)};
  return {surface(Place{body.pos}.cell())};
}

Route::Way Route::find(Pos to) {
  const Goal goal = this->goal(to);
  const auto there = [&](Pos cell) {
    if (!goal.solid) return cell == goal.cell;
    const Pos off = cell - goal.cell;
    return std::abs(off.x) + std::abs(off.z) == 1 && std::abs(off.y) <= 1;
  };
  Search search(start(), goal.cell - Vec3{0, 0.5, 0});
  Way way;
  while (const auto here = search.next()) {
    const Place place = search.place(*here);
    way.arrives = there(place.cell());
    way.goes_on = search.size() > kMost;
    if (way.arrives || way.goes_on) {
      way.places = search.way(way.arrives ? *here : search.nearest);
      way.arrives = way.arrives && !goal.solid;
      return way;
    }
    for (const Pos side : kSides) {
      double cost = 0;
      if (const auto next = beside(place, side, cost)) search.add(*here, *next, cost);
    }
    for (const int up : {1, -1})
      if (const auto next = place.floats ? along(place, up) : std::nullopt) search.add(*here, *next, 1 + kClimb);
  }
  way.places = search.way(search.safest);
  return way;
}

std::string Route::what_stops(Vec3 from, Pos to) {
  const auto named = [&](Pos cell) {
    return std::string(world_.get_node(cell).name) + " at " + cell_text(cell) + " is in the way";
  };
  const Vec3 way{to.x - from.x, 0, to.z - from.z};
  Body body = body_at(from);
  body.velocity = way;
  move_body(world_, &console_.server().objects, body, 1, met_);
  for (const Collision& met : met_.collisions) {
    if (met.axis == 1) continue;
    if (met.node) return named(met.node_pos);
    return '#' + std::to_string(met.object.id()) + ' ' + object_name(met.object) + " is in the way";
  }
  if (round_pos(way) == Pos{})  // right below
    for (Pos cell = up(Place{from}.cell()); cell.y <= to.y; cell = up(cell))
      if (world_.traits(cell).walkable) return named(cell);
  if (world_.traits(to).walkable) return named(to);
  const Pos next = round_pos(from + normalize(way));
  for (int deep = 0; deep <= kDeepest; ++deep)
    if (hurts(down(next, deep))) return named(down(next, deep));
  return "there is no way on foot";
}

}  // namespace console
