/*
 * Works out where a creature should head from the positions, yaws and velocities of its flock.
 * `get_boid_cached` keeps a list of mates in `movement.boids` and refills it when there is room,
 * and `get_boid_dir` turns that list into a unit direction. The older pair shares one list among
 * the members found and yields a yaw with a vertical speed instead. Both sum up their mates in
 * `Neighbors`, whose `average` must run once, after the last `add`.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

/// The mean direction of angles.
struct Angles {
  double sin = 0, cos = 0;
  // Summing unit vectors avoids the jump at a full turn: 0.1 and 2π - 0.1 average to 0, where
  // plain numbers would give π.
  void add(double angle) { sin += std::sin(angle), cos += std::cos(angle); }
  double mean() const { return std::atan2(sin, cos); }
};

double halfway(double a, double b) {
  Angles angles;
  angles.add(a);
  angles.add(b);
  return angles.mean();
}

/// What others of a flock do, on average.
struct Neighbors {
  int count = 0;
  Vec3 centre, nearest;
  double distance = 0, lift = 0;  // to the nearest; of unit velocities
  Angles yaws;

  void add(const ObjectRef& other, Vec3 own_pos) {
    const Vec3 pos = other.pos();
    const double far = engine::distance(pos, own_pos);
    if (count == 0 || far < distance) {
      nearest = pos;
      distance = far;
    }
    centre += pos;
    lift += normalize(other.velocity()).y;
    yaws.add(other.yaw());
    ++count;
  }
  // Needs a count above zero. The yaws need no division, since a common factor doesn't change the
  // angle that `atan2` returns.
  void average() {
    centre = centre / count;
    lift /= count;
  }
};

}  // namespace

const std::vector<ObjectRef>& get_boid_cached(Mob& self) {
  static const std::vector<ObjectRef> kNone;
  if (!self.object) return kNone;
  std::vector<ObjectRef>& boids = self.movement.boids;
  std::erase_if(boids, [](const ObjectRef& boid) { return !boid; });
  const size_t most = size_t(std::max(self.max_boids, 0)), kept = boids.size();
  // A full list is returned without a new look at the surroundings, so mates stay in it until
  // their objects are gone.
  if (kept >= most) return boids;

  const double radius = self.tracking_range / 2;
  const Vec3 pos = self.object.pos(), reach = Vec3{1, 1, 1} * radius;
  const auto see = [&](Object& other) {
    if (other.removed || !other.entity || other.entity.get() == &self || &other.def() != self.def) return;
    if (distance(other.pos, pos) > radius) return;
    const Mob& mate = static_cast<const Mob&>(*other.entity);  // of the same kind
    // A mate whose own list is full isn't taken on, which limits how many gather around one
    // another.
    if (!mate.is_alive() || mate.movement.boids.size() >= size_t(std::max(mate.max_boids, 0))) return;
    const ObjectRef ref = other.ref();
    // Only entries from before the visit are compared. The end of that range is worked out anew
    // each time because `push_back` may move the storage.
    if (std::find(boids.begin(), boids.begin() + long(kept), ref) == boids.begin() + long(kept)) boids.push_back(ref);
  };
  self.server->objects.visit(pos - reach, pos + reach, std::ref(see));
  // Only the newcomers are sorted, so the cut below spares the mates already kept and doesn't
  // depend on the order of the visit.
  std::sort(boids.begin() + long(kept), boids.end());
  if (boids.size() > most) boids.resize(most);
  return boids;
}

std::optional<Vec3> get_boid_dir(Mob& self) {
  const std::vector<ObjectRef>& boids = get_boid_cached(self);
  if (boids.size() < 2) return {};
  const Vec3 pos = self.object.pos();
  Neighbors others;
  for (const ObjectRef& boid : boids) others.add(boid, pos);
  others.average();

  // Closeness is 1 on the same spot and 0 at the radius. With a tracking range of 16 the radius is
  // 8, so a nearest mate less than 0.8 away exceeds 0.9 and is steered away from; otherwise the
  // creature heads for the centre.
  const double radius = self.tracking_range / 2, closeness = (radius - others.distance) / radius;
  const double alignment = others.yaws.mean();
  const double second =
      closeness > 0.9 ? halfway(alignment, dir_yaw(pos - others.nearest)) : dir_yaw(others.centre - pos);
  Vec3 dir = yaw_dir(halfway(alignment, second));
  dir.y = others.lift;
  return normalize(dir);
}

// ---- The older pair

std::vector<ObjectRef> get_boid_members(Server& server, Vec3 pos, double radius, std::string_view name) {
  std::vector<ObjectRef> members = server.objects.objects_near(pos, radius);
  std::erase_if(members,
                [&](const ObjectRef& object) { return object.entity_name() != name || !object.entity<Mob>(); });
  if (members.empty()) return {};
  const Mob& kind = static_cast<const Mob&>(*members[0].entity()->def->example);
  // One more than `max_boids`, because this list also holds the creature itself: a limit of 4
  // leaves up to five members.
  members.resize(std::min(members.size(), size_t(std::max(kind.max_boids, 0)) + 1));
  if (members.size() > 1)
    for (const ObjectRef& member : members) member.entity<Mob>()->movement.boids = members;
  return members;
}

std::optional<BoidAngle> get_boid_angle(Mob& self, std::optional<std::vector<ObjectRef>> boids, double radius) {
  if (!self.object) return {};
  const Vec3 pos = self.object.pos();
  if (!boids) boids = get_boid_members(*self.server, pos, radius, self.object.entity_name());
  if (boids->size() < 3) return {};
  Neighbors moving;
  for (const ObjectRef& boid : *boids) {
    const Vec3 v = boid.velocity();
    // Mates that hardly move sideways are left out, since their yaw says little about where the
    // flock is going. Three moving ones are needed below.
    if (boid && boid != self.object && (std::abs(v.x) > 0.1 || std::abs(v.z) > 0.1)) moving.add(boid, pos);
  }
  if (moving.count < 3) return {};
  moving.average();

  const double apart = self.boid_seperation.value_or(3 * self.width), yaw = self.object.yaw();
  const double alignment = moving.yaws.mean();
  // The centre is shifted along the common heading, so that whoever steers for it also keeps up.
  const Vec3 centre = moving.centre + yaw_dir(alignment);
  const Vec3 to_nearest = normalize(moving.nearest - pos), to_centre = normalize(centre - pos);
  const auto level_distance = [&](Vec3 to) { return std::hypot(to.x - pos.x, to.z - pos.z); };

  Angles yaws;
  yaws.add(alignment);
  // Too close, it mirrors the bearing of the nearest about its own yaw: at yaw 0 with a mate at
  // 0.4 it adds -0.4. Otherwise it turns to the centre only when far from it: with six boids and a
  // separation of 1.5, beyond 2.97 nodes.
  if (level_distance(moving.nearest) < apart)
    yaws.add(yaw - (dir_yaw(to_nearest) - yaw));
  else if (level_distance(centre) > 0.33 * double(boids->size()) * apart)
    yaws.add(dir_yaw(to_centre));

  // The height has three bands: under `apart` it moves away from the nearest, over 1.5 times that
  // it makes for the middle, and in between it just follows the mean lift.
  const double rise = std::abs(moving.nearest.y - pos.y), to_middle = self.speed * to_centre.y;
  double vertical = moving.lift;
  if (rise < apart)
    vertical = (vertical - self.speed * to_nearest.y) / 2;
  else if (rise > 1.5 * apart)
    vertical = (vertical + to_middle + (self.object.velocity().y - to_middle) * 0.1) / 2;
  return BoidAngle{yaws.mean(), vertical};
}

}  // namespace velmora
