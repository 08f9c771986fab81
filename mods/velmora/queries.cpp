/*
 * Holds the shared questions about nodes, free space and nearby objects that movement, sensing and
 * spawning rest on. One rule for what counts as solid underlies the walkable, ground, body and ray
 * tests. The body tests come in two kinds, one probing cells and one casting upright rays, and
 * both walk the same grid of columns when the body is wide. The object queries drop the dead
 * through is_alive or the player's health, and default to a radius of tracking_range, at least 8.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

bool solid(const Content& content, ContentId id) {
  const NodeTraits& traits = content.traits(id);
  // Low boxes don't count as solid: a top at -0.4375 gives a height of 0.0625 and is passed over,
  // while a top at 0 gives 0.5 and blocks. Full cubes skip the height lookup.
  return traits.walkable && (traits.full_cube || get_node_height(content.node(id)) >= 0.26);
}

/// Calls `see` for every cell of a body's own grid until it answers true.
template <class See>
bool any_column(Vec3 pos, double width, See see) {
  // The grid advances by whole nodes from the low edge: a width of 0.6 reaches 0.8, which gives
  // offsets of -0.8 and 0.2 on each axis, so four columns.
  const double reach = width + 0.2;
  for (double x = pos.x - reach; x <= pos.x + reach; ++x)
    for (double z = pos.z - reach; z <= pos.z + reach; ++z)
      if (see(x, z)) return true;
  return false;
}

}  // namespace

// ---- Nodes

double get_node_height(const ItemDef& def) {
  const bool has_box = def.walkable && def.drawtype == DrawType::nodebox && def.node_box.type == BoxType::fixed;
  // Node boxes are measured from the node's centre, hence the 0.5. Only the first fixed box is
  // read, and whatever has no such box counts as a full node high.
  return has_box && !def.node_box.fixed.empty() ? 0.5 + def.node_box.fixed[0].y2 : 1;
}

bool is_walkable(const World& world, Pos pos) { return solid(world.content, world.cell(pos).id); }
bool is_liquid(const World& world, Vec3 pos) { return world.traits(round_pos(pos)).liquid; }

// Looks upward from a solid cell and downward from one without support. When no standing place
// turns up within the range, the last cell tried is returned: still solid after the way up, still
// in the air after the way down. Callers that need a free or supported cell must test the result.
Pos get_ground_level(const World& world, Vec3 pos, int range) {
  Pos at = round_pos(pos);
  const auto stands = [&](Pos p) { return !is_walkable(world, p) && is_walkable(world, down(p)); };
  if (stands(at)) return at;
  if (is_walkable(world, at))
    for (int i = 0; i < range; ++i)
      if (stands(at = up(at))) return at;
  if (!is_walkable(world, down(at)))
    for (int i = 0; i < range; ++i)
      if (stands(at = down(at))) return at;
  return at;
}

bool is_pos_moveable(const Server& server, Vec3 pos, double width, double height) {
  return !any_column(pos, width, [&](double x, double z) {
    return !fast_ray_sight(server, {x, pos.y, z}, {x, pos.y + height, z}).clear;
  });
}

bool is_blocked(const World& world, Vec3 pos, double width, double height) {
  const auto blocks = [&](Pos p) {
    const ContentId id = world.cell(p).id;
    // A kIgnore cell blocks a body whatever its traits say, which is_walkable by itself doesn't
    // ensure.
    return id == kIgnore || solid(world.content, id);
  };
  // A narrow body is tested in its own column of cells. The grid below adds 0.2 to the width, so
  // at 0.5 it would reach 0.7 from the centre and touch neighbouring cells.
  if (width <= 0.5) {
    const Pos feet = round_pos(pos);
    for (int i = 0; i < int(height); ++i)
      if (blocks(up(feet, i))) return true;
    return false;
  }
  return any_column(pos, width, [&](double x, double z) {
    for (double y = pos.y; y <= pos.y + height + 0.2; ++y)
      if (blocks(round_pos({x, y, z}))) return true;
    return false;
  });
}

Ray fast_ray_sight(const Server& server, Vec3 from, Vec3 to, bool water) {
  // Hits on nodes that aren't solid are passed over, so the ray goes on through low boxes and
  // plants to the first solid one.
  for (const RayHit& hit : server.cast_ray(from, to, false, water))
    if (is_walkable(server.world, hit.pointed.under))
      return {false, distance(from, hit.pointed.point), hit.pointed.point};
  return {true, distance(from, to), to};
}

double sensor_floor(const Mob& self, double range, bool water) {
  const Vec3 feet = self.object.pos();
  // With nothing solid in the way the distance is the range itself, so a full reading means that
  // no floor was met.
  return fast_ray_sight(*self.server, feet, feet - Vec3{0, range, 0}, water).distance;
}

double sensor_ceil(const Mob& self, double range, bool water) {
  const Vec3 head = self.object.pos() + Vec3{0, self.height, 0};
  return fast_ray_sight(*self.server, head, head + Vec3{0, range, 0}, water).distance;
}

// ---- Creatures and players

bool is_alive(const ObjectRef& object) {
  if (!object) return false;
  if (const Player* const player = object.player()) return player->hp() > 0;
  const Entity* const entity = object.entity();
  if (!entity) return false;
  if (const Mob* const mob = dynamic_cast<const Mob*>(entity)) return mob->is_alive();
  // Entities that aren't a Mob have their health kept by the Velmora package; without it they
  // count as dead.
  const Velmora* const velmora = entity->server->packages.find<Velmora>();
  return velmora && velmora->health_of(*entity) > 0;
}

std::vector<ObjectRef> Mob::nearby_objects(std::optional<double> radius) const {
  std::vector<ObjectRef> near =
      server->objects.objects_near(object.pos(), radius.value_or(std::max(8.0, tracking_range)));
  std::erase_if(near, [&](const ObjectRef& other) { return other == object || !velmora::is_alive(other); });
  return near;
}

std::vector<Player*> get_nearby_players(const Mob& self, std::optional<double> range) {
  const double radius = range.value_or(std::max(8.0, self.tracking_range));
  std::vector<Player*> players = self.server->get_connected_players();  // far fewer than there are objects around
  std::erase_if(players, [&](const Player* player) {
    return player->hp() <= 0 || distance(player->pos(), self.object.pos()) > radius;
  });
  return players;
}

Player* get_nearby_player(const Mob& self, std::optional<double> range) {
  const auto players = get_nearby_players(self, range);
  // The first one in the order of the connected players, which needn't be the nearest.
  return players.empty() ? nullptr : players[0];
}

std::vector<ObjectRef> get_nearby_objects(const Mob& self, const NameList& names, std::optional<double> range) {
  const double radius = range.value_or(std::max(8.0, self.tracking_range));
  const Vec3 pos = self.object.pos(), reach{radius, radius, radius};
  std::vector<ObjectRef> near;
  self.server->objects.visit(pos - reach, pos + reach, [&](Object& other) {
    // The visit covers a cube, so the distance test trims its corners to a sphere; objects without
    // an entity are left out here as well.
    if (other.removed || !other.entity || other.entity.get() == &self || distance(other.pos, pos) > radius) return;
    if (ObjectRef ref = other.ref(); names.contains(other.def().name) && is_alive(ref)) near.push_back(std::move(ref));
  });
  // Sorting by id makes the order independent of the visit, and with it the pick of
  // get_nearby_object, which takes the first and not the nearest.
  std::ranges::sort(near, {}, &ObjectRef::last_id);
  return near;
}

ObjectRef get_nearby_object(const Mob& self, const NameList& names, std::optional<double> range) {
  const auto near = get_nearby_objects(self, names, range);
  return near.empty() ? ObjectRef() : near[0];
}

}  // namespace velmora
