#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/server/clicks.h"
#include "engine/server/server.h"
#include "engine/world/boxes.h"
#include "engine/world/map_block.h"

namespace engine {
namespace {

struct Entry {
  double share = 0;  // of the way
  Pos normal;        // of the face; zero when the way begins inside
};

/// Where a way enters a box. Sliding along an upper face or touching an edge is no hit; a flat box can be hit.
std::optional<Entry> enter(const Box& box, Vec3 from, Vec3 way) {
  double in = -std::numeric_limits<double>::infinity(), out = std::numeric_limits<double>::infinity();
  Pos normal;
  bool flat = false;
  for (int axis = 0; axis < 3; ++axis) {
    const double low = box.min()[axis], high = box.max()[axis];
    flat |= low == high;
    if (way[axis] == 0) {
      if (from[axis] < low || from[axis] > high || (from[axis] == high && high > low)) return {};
      continue;
    }
    const double to_low = (low - from[axis]) / way[axis], to_high = (high - from[axis]) / way[axis];
    if (const double near = std::min(to_low, to_high); near > in) {
      in = near;
      normal = Pos{};
      normal[axis] = way[axis] > 0 ? -1 : 1;
    }
    out = std::min(out, std::max(to_low, to_high));
  }
  if (in > 1 || out < 0 || (flat ? in > out : in >= out || out == 0)) return {};
  if (in < 0) return Entry{};
  return Entry{in, normal};
}

double volume(const Box& b) { return (b.x2 - b.x1) * (b.y2 - b.y1) * (b.z2 - b.z1); }

struct Hit : RayHit {
  double size = 0;
};
/// By distance, the smaller box first when that is equal but for rounding.
bool before(const Hit& a, const Hit& b) {
  const auto steps = [](double distance) { return std::llround(distance * 1e7); };
  if (steps(a.distance) != steps(b.distance)) return a.distance < b.distance;
  if (a.size != b.size) return a.size < b.size;
  if (a.pointed.type != b.pointed.type) return a.pointed.type < b.pointed.type;
  if (a.pointed.is_object()) return a.pointed.ref.id() < b.pointed.ref.id();
  return a.pointed.under < b.pointed.under;
}

/// One line through the world that gathers what it meets.
class Ray {
 public:
  Ray(const World& world, Vec3 from, Vec3 to)
      : world_(world), from_(from), way_(to - from), length_(engine::length(way_)) {}

  bool liquids = false;
  const NodeSet* also = nullptr;  // nodes that can be pointed at although others can't
  ObjectRef without;              // whose line it is
  std::optional<Vec3> head;       // his; objects around it or around the line's beginning are met at its end
  std::vector<Hit> hits;

  /// Cell by cell. With `first_only` it ends where nothing nearer can come.
  void meet_nodes(bool first_only) {
    Pos here = round_pos(from_), step;
    for (int axis = 0; axis < 3; ++axis) step[axis] = way_[axis] > 0 ? 1 : way_[axis] < 0 ? -1 : 0;
    // Nodes whose boxes come as far as `here` stand between these.
    const BoxReach reach = reach_along(step);
    const Pos below{-reach.side, -reach.up, -reach.side}, above{reach.side, reach.down, reach.side};
    if (reach.any()) meet_wide(here + below, here + above);
    for (;;) {
      meet(here, world_.cell(here));
      const auto [axis, share] = next_border(here, step, from_, way_);
      if (share > 1 || (first_only && share * length_ > nearest_ + 1e-6)) return;
      here[axis] += step[axis];
      if (!reach.any()) continue;
      Pos low = here + below, high = here + above;
      (step[axis] > 0 ? low : high)[axis] = (step[axis] > 0 ? high : low)[axis];  // the layer that has come near
      meet_wide(low, high);
    }
  }

  void meet_objects(const Objects& objects) {
    const double far = objects.selection_reach();
    const Vec3 to = from_ + way_, margin{far, far, far};
    const Box around = sorted_box(from_, to);
    objects.visit(around.min() - margin, around.max() + margin, [&](Object& object) {
      const ObjectProperties& properties = object.properties();
      if (object.removed || !properties.pointable) return;
      const Box box = properties.selectionbox.value_or(properties.collisionbox).at(object.pos);
      auto entry = enter(box, from_, way_);
      if (!entry) return;
      if (head && (box.contains(*head) || box.contains(from_))) entry->share = 1;
      if (ObjectRef ref = object.ref(); ref != without) add(Pointed::object(std::move(ref)), *entry, volume(box));
    });
  }

 private:
  /// Where a way leaves a cell: on which axis, and at which share.
  static std::pair<int, double> next_border(Pos here, Pos step, Vec3 from, Vec3 way) {
    std::pair<int, double> next{0, 2};
    for (int axis = 0; axis < 3; ++axis) {
      if (!step[axis]) continue;
      const double share = (here[axis] + 0.5 * step[axis] - from[axis]) / way[axis];
      if (share < next.second) next = {axis, share};
    }
    return next;
  }

  /// How far boxes go out of their cells around the whole way, which is looked at block by block.
  BoxReach reach_along(Pos step) const {
    const Vec3 half{0.5, 0.5, 0.5}, from = (from_ + half) / kBlock - half, way = way_ / kBlock;
    Pos block = block_of(round_pos(from_));
    BoxReach reach;
    for (double share = 0; share < 1;) {
      const auto [axis, end] = next_border(block, step, from, way);
      const Box piece = sorted_box(from_ + way_ * share, from_ + way_ * std::min(end, 1.0));
      reach.widen(reach_around(world_, round_pos(piece.min()), round_pos(piece.max()), BoxUse::selection));
      block[axis] += step[axis];
      share = end;
    }
    return reach;
  }

  void meet_wide(Pos low, Pos high) {
    for (int z = low.z; z <= high.z; ++z)
      for (int y = low.y; y <= high.y; ++y)
        for (int x = low.x; x <= high.x; ++x) {
          const Cell cell = world_.cell({x, y, z});
          if (world_.content.traits(cell.id).selection_reach.any()) meet({x, y, z}, cell, true);
        }
  }

  bool stops(ContentId id) const {
    const NodeTraits& traits = world_.content.traits(id);
    return traits.pointable || (traits.liquid && liquids) || (also && also->has(id));
  }

  void meet(Pos pos, Cell cell, bool wide = false) {
    if (!stops(cell.id) || (!wide && world_.content.traits(cell.id).selection_reach.any())) return;
    node_boxes(world_, pos, cell, BoxUse::selection, boxes_);
    std::optional<Entry> best;
    double size = 0;
    for (const Box& box : boxes_) {
      const auto entry = enter(box, from_, way_);
      if (!entry || (best && entry->share >= best->share)) continue;
      best = entry;
      size = volume(box);
    }
    if (best) add(Pointed::node(pos, pos + best->normal), *best, size);
  }

  void add(Pointed pointed, const Entry& entry, double size) {
    pointed.point = from_ + way_ * entry.share;
    const double distance = entry.share * length_;
    nearest_ = std::min(nearest_, distance);
    hits.push_back({{std::move(pointed), distance}, size});
  }

  const World& world_;
  const Vec3 from_, way_;
  const double length_;
  double nearest_ = std::numeric_limits<double>::infinity();
  std::vector<Box> boxes_;
};

}  // namespace

double reach_of(const Content& content, const ItemStack& stack) {
  const ItemDef* const def = stack.definition(content);  // the hand's for an empty one
  if (def && def->range) return *def->range;
  const ItemDef* const hand = content.find("");
  return hand && hand->range ? *hand->range : 5;
}

bool points_at(const Content& content, const ItemStack& stack, ContentId id) {
  const ItemDef* const item = stack.definition(content);
  const NodeTraits& traits = content.traits(id);
  if (traits.pointable || (traits.liquid && item && item->liquids_pointable)) return true;
  return item && !item->can_point_at.empty() && content.node_set(item->can_point_at).has(id);
}

bool is_near(const Content& content, Actor& who, Pos pos) {
  const double range = std::max(reach_of(content, {}), reach_of(content, who.wielded_item()));
  return distance(who.aim_pos(), pos) <= range + 2;
}

std::vector<RayHit> Server::cast_ray(Vec3 a, Vec3 b, bool with_objects, bool liquids) const {
  if (!finite(a) || !finite(b)) return {};
  Ray ray(world, a, b);
  ray.liquids = liquids;
  ray.meet_nodes(false);
  if (with_objects) ray.meet_objects(objects);
  std::sort(ray.hits.begin(), ray.hits.end(), before);
  return {ray.hits.begin(), ray.hits.end()};
}

Pointed Server::pointed_by(Actor& actor) const {
  const ItemStack stack = actor.wielded_item();
  const double reach = reach_of(content, stack);
  const Vec3 eye = actor.aim_pos(), end = eye + normalize(actor.look_dir()) * reach;
  if (reach <= 0 || !finite(eye) || !finite(end)) return {};
  const ItemDef* const item = stack.definition(content);
  Ray ray(world, eye, end);
  ray.liquids = item && item->liquids_pointable;
  if (item && !item->can_point_at.empty()) ray.also = &content.node_set(item->can_point_at);
  ray.without = actor.ref();
  ray.head = actor.eye_pos();  // riders, and players who have come to the same place, see past each other
  ray.meet_nodes(true);
  ray.meet_objects(objects);
  const auto first = std::min_element(ray.hits.begin(), ray.hits.end(), before);
  return first == ray.hits.end() ? Pointed() : std::move(first->pointed);
}

Vec3 Server::face_point(Actor& player, const Pointed& pointed) const {
  if (!pointed.is_node()) return pointed.is_object() ? pointed.ref.pos() : Vec3();
  const Vec3 middle = (Vec3(pointed.under) + Vec3(pointed.above)) / 2;
  const Pos out = pointed.above - pointed.under;
  const int axis = out.x ? 0 : out.y ? 1 : 2;
  const Vec3 eye = player.aim_pos(), look = player.look_dir();
  const double way = (middle[axis] - eye[axis]) / look[axis];
  if (out == Pos{} || !std::isfinite(way) || way < 0) return middle;  // looks elsewhere
  Vec3 point = eye + look * way;
  point[axis] = middle[axis];
  return point;
}

}  // namespace engine
