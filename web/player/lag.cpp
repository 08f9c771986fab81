// What makes up for the time that messages take.
#include "web/player/lag.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/physics.h"
#include "engine/server/clicks.h"

namespace web {
namespace {

constexpr double kAhead = 2;   // nodes, farther than anybody gets before he hears of us again
constexpr double kSlow = 0.5;  // nodes a second: who is slower is hit where he is

}  // namespace

// The list starts with the pace. The loops then give west, south, east and north, in that order,
// which the page has to rely on.
json way_ahead(const Viewer& viewer) {
  const Object& object = *viewer.player.ref().record();
  json ahead{rounded(walking_pace(viewer.server.world, viewer.player), 100)};
  thread_local MoveResult met;
  for (const int side : {-1, 1})
    for (const int axis : {0, 2}) {
      Body body{.pos = object.pos,
                .box = object.box,
                .stepheight = object.stepheight,
                .collide_with_objects = object.collides,
                .self = &object};
      body.velocity[axis] = side * kAhead;
      move_body(viewer.server.world, &viewer.server.objects, body, 1, met);
      const double end = body.pos[axis];
      // A free way is the full 2 nodes, less a little for rounding. From 5, an end at 7 gives
      // null, while a wall that stops him at 6.3 gives 6.3.
      const bool is_free = std::abs(end - object.pos[axis]) > kAhead - 0.01;
      ahead.push_back(is_free ? json() : json(rounded(end, 1000)));
    }
  return ahead;
}

// What he points at now is the fallback. Objects that move are tried where they were, and the
// nearest one hit replaces it.
Pointed pointed_then(const Viewer& viewer, double late) {
  Player& player = viewer.player;
  Pointed at = viewer.server.pointed_by(player);
  if (at.is_object() || late <= 0) return at;
  const Vec3 eye = player.aim_pos(), look = player.look_dir();
  // A node in the way shortens the reach, so nobody is hit through a wall.
  double reach = at.is_node() ? distance(eye, at.point) : reach_of(viewer.server.content, player.wielded_item());
  const double far = reach + viewer.server.objects.selection_reach();
  viewer.server.objects.visit(eye - Vec3{far, far, far}, eye + Vec3{far, far, far}, [&](const Object& object) {
    // The same root means the player himself, his mount or whatever else hangs together with him.
    if (&root(object) == &root(*player.ref().record()) || length(object.velocity) < kSlow) return;
    const Vec3 since = object.velocity * late, from = object.pos - since - eye;
    const ObjectProperties& is = object.ref().properties();
    const Box box = is.selectionbox.value_or(is.collisionbox);
    const double size = std::max(length(box.min()), length(box.max())) * 1.5;
    // A cheap test before the ray: the old position must lie near the closest point of the line of
    // sight. At 4 nodes a second and 0.3 seconds, that position is 1.2 nodes back.
    if (distance(from, look * std::clamp(dot(from, look), 0.0, reach)) > size) return;
    // Instead of the body we move the line of sight.
    for (const RayHit& hit : viewer.server.cast_ray(eye + since, eye + since + look * reach, true, false))
      if (hit.pointed.is_object() && hit.pointed.ref == object.ref()) {
        at = hit.pointed;
        // Later objects must now be nearer than this one to be hit.
        reach = hit.distance;
      }
  });
  return at;
}

}  // namespace web
