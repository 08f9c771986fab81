/*
 * Keeps a world's entities and players, finds them by place, kind, id or name, and moves them step
 * by step. A new object goes into the grid, an entity also into the list of its kind, and
 * `measure` copies its properties into plain fields that collision code reads. `step` measures
 * everyone first, walks the players for the time `walk_ahead` has not covered, then moves the
 * awake entities and runs their `on_step`. `take_out` ends the lookups at once, but an entity
 * stays in `entities` until `sweep`, so pointers to it hold through the step.
 */
#include "engine/objects/objects.h"

#include <array>
#include <numbers>
#include <span>

#include "engine/items/item_stack.h"
#include "engine/objects/impl.h"
#include "engine/objects/physics.h"

namespace engine {
namespace {

const auto kById = [](const auto& a, const auto& b) { return a->id < b->id; };

// Binary search, so the list must be in rising order of id; it takes lists of owning and of plain
// pointers. With ids 3, 7 and 9, a search for 8 stops at 9, sees another id and returns the end.
template <class List>
auto find_id(List& list, int id) {
  const auto at =
      std::lower_bound(list.begin(), list.end(), id, [](const auto& object, int i) { return object->id < i; });
  return at != list.end() && (*at)->id == id ? at : list.end();
}

/// Whose box goes farther than this from its position is a giant: looking for bodies that far away would cost all.
constexpr double kGiant = 4;

double farthest(const Box& b) { return std::max({-b.x1, -b.y1, -b.z1, b.x2, b.y2, b.z2}); }
Box around(const Box& a, const Box& b) {
  return {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::min(a.z1, b.z1),
          std::max(a.x2, b.x2), std::max(a.y2, b.y2), std::max(a.z2, b.z2)};
}

double selection_reach_of(Object& object) {
  const ObjectProperties& is = object.properties();
  return farthest(is.selectionbox ? *is.selectionbox : is.collisionbox);
}

/// In order of id, digit by digit: comparing takes longer.
std::vector<ObjectRef> sorted(std::span<const ObjectRef> found) {
  thread_local std::vector<ObjectRef> next;
  next.resize(found.size());
  std::vector<ObjectRef> all(found.begin(), found.end());
  int low = INT32_MAX, high = 0;
  for (const ObjectRef& ref : all) {
    low = std::min(low, ref.last_id());
    high = std::max(high, ref.last_id());
  }
  // One pass for every six bits of the range of ids, lowest digits first. Ids 130, 5 and 70 span
  // 125, so two passes are made: the first leaves 5, 70, 130, and the second keeps that order. The
  // test for empty is needed because `high - low` is negative then, and shifting it would not
  // bring it to 0.
  for (int shift = 0; !all.empty() && (high - low) >> shift; shift += 6) {
    const auto digit = [&](const ObjectRef& ref) { return size_t((ref.last_id() - low) >> shift & 63); };
    // Counts go one place higher than their digit, so that after summing `places[d]` is where
    // digit d starts. Filling in the order found keeps equal digits as the earlier passes left
    // them.
    std::array<uint32_t, 65> places{};
    for (const ObjectRef& ref : all) ++places[digit(ref) + 1];
    for (size_t i = 1; i < places.size(); ++i) places[i] += places[i - 1];
    for (const ObjectRef& ref : all) next[places[digit(ref)]++] = ref;
    all.swap(next);
  }
  return all;
}

}  // namespace

const Object& root(const Object& object) {
  // The chain of parents must not form a ring, or this would not end.
  const Object* top = &object;
  while (const Object* const parent = top->parent) top = parent;
  return *top;
}

Objects::Objects(Server& server, World& world) : server_(server), world_(world), impl_(std::make_unique<Impl>(world)) {}

Objects::~Objects() = default;

void Objects::end() {
  // While the rest still stands: entities may have work under way that ends with them, and looks around.
  const auto ending = std::exchange(impl_->entities, {});
  // All are marked and out of the grid and the kinds before `ending` destroys them on return, so
  // an entity that looks around while it ends finds none of the others there. `on_deactivate` is
  // not called on this way out.
  for (const auto& object : ending) object->removed = true;
  impl_->grid.clear();
  impl_->kinds.clear();
}

// ---- Adding and removing

Object& Objects::Impl::add(Objects& owner, Server& server, const EntityDef& def, Vec3 pos) {
  // Ids rise and new ones go to the end, which keeps this list and the one in `kinds` sorted for
  // `find_id`. The object lives on the heap, so the reference below survives growth of the list.
  entities.push_back(std::make_unique<Object>(owner, ++last_id, pos));
  Object& object = *entities.back();
  object.entity = def.copy(*def.example);
  // Definition, server and own reference have to be set before `wake` runs the first callback.
  object.entity->def = &def;
  object.entity->server = &server;
  object.entity->object = object.ref();
  object.hp = object.entity->properties.hp_max;
  kinds[&def].push_back(&object);
  enter_grid(object);
  arrived.push_back(&object);
  measure(object);
  return object;
}

bool Objects::Impl::wake(Object& object, double dtime_s) {
  const EntityDef& def = object.def();
  object.woken = run(def, "on_activate", [&] {
    // Stored data that reads as a table is loaded into the entity first; `on_activate` gets the
    // raw string as well, whether or not it could be read.
    if (auto data = deserialize(object.woken_with); data && data->table())
      object.entity->load(std::move(*data->table()));
    def.on_activate(*object.entity, object.woken_with, dtime_s);
  });
  // An entity whose activation failed stays in the world but gets no steps.
  object.asleep = !object.woken;
  // The callback may have changed the properties. One that removed itself must not be measured, as
  // that could put it back among the giants.
  if (!object.removed) measure(object);
  return !object.removed;
}

ObjectRef Objects::add_entity(Vec3 pos, std::string_view name, const std::string& staticdata) {
  const EntityDef* const def = world_.content.find_entity(name);
  if (!def || !finite(pos) || !world_.is_loaded(round_pos(pos))) return {};
  Object& object = impl_->add(*this, server_, *def, pos);
  object.woken_with = staticdata;
  // The string has to be in place before `wake` reads it. The result is empty only when the entity
  // removed itself; one whose activation failed is still returned.
  return impl_->wake(object, 0) ? object.ref() : ObjectRef();
}

ObjectRef Objects::add_item(Vec3 pos, const ItemStack& stack, Actor* dropper) {
  if (stack.empty() || !finite(pos)) return {};
  if (!world_.is_loaded(round_pos(pos))) world_.generate_area(pos, pos);  // or the item would be lost
  // The table travels as static data, and `wake` loads it into the new entity.
  Table data;
  data.set("itemstring", stack.to_string());
  if (dropper && !dropper->name().empty()) data.set("dropped_by", dropper->name());
  return add_entity(pos, DROPPED_ITEM, serialize(data));
}

void Objects::Impl::take_out(Object& object) {
  if (std::exchange(object.is_giant, false)) std::erase(giants, &object);
  // To be run once per object: a second time `find_id` would find nothing and `erase` would be
  // given the end of the list. `remove` checks `removed` for that reason.
  object.removed = any_removed = true;
  note_change(object);
  grid.leave(object);
  if (!object.entity) return;
  auto& kind = kinds[object.entity->def];
  kind.erase(find_id(kind, object.id));
}

void Objects::remove(Object& object) {
  if (object.removed || !object.entity) return;
  // Comes before the callback, so that an `on_deactivate` which calls `remove` again returns at
  // the check above. The entity itself still exists and can be used in the callback.
  impl_->take_out(object);
  impl_->let_go(*this, object);
  impl_->run(object.def(), "on_deactivate", [&] { object.def().on_deactivate(*object.entity, true); });
  removed(object);
}

void Objects::rightclick(Object& object, Actor& clicker) {
  if (!object.entity) return;
  const EntityDef& def = object.def();
  impl_->run(def, "on_rightclick", [&] { def.on_rightclick(*object.entity, clicker); });
}

// ---- Queries

void Objects::visit(Vec3 min, Vec3 max, const std::function<void(Object&)>& see) const {
  const Box box{min.x, min.y, min.z, max.x, max.y, max.z};
  impl_->grid.each_near(min, max, [&](const Placed& placed) {
    // The grid gives candidates from around the box; this test on the position, not on the body's
    // box, decides.
    if (box.contains(placed.pos)) see(*placed.object);
  });
}

/// Those in a box for whose position this holds, by id.
template <class Holds>
std::vector<ObjectRef> Objects::Impl::list(Vec3 min, Vec3 max, Holds holds) const {
  thread_local std::vector<ObjectRef> found;
  // Room for everyone, so that the unconditional write below stays inside. Removed entities have
  // left the grid but still count here.
  found.resize(entities.size() + players.size());
  size_t count = 0;
  grid.each_near(min, max, [&](const Placed& placed) {
    found[count] = placed.ref;  // written in any case: who is near can't be guessed
    count += holds(placed.pos);
  });
  return sorted({found.data(), count});
}

std::vector<ObjectRef> Objects::objects_near(Vec3 pos, double radius) const {
  const Vec3 corner{radius, radius, radius};
  // The box around the ball picks candidates, then squared distances decide, with the rim
  // included. For radius 5 an offset of (3, 4, 0) gives 25 and is in, while (4, 4, 0) gives 32 and
  // is out.
  return impl_->list(pos - corner, pos + corner, [&](Vec3 p) { return dot(p - pos, p - pos) <= radius * radius; });
}

std::vector<ObjectRef> Objects::objects_in_box(Vec3 min, Vec3 max) const {
  const Box box{min.x, min.y, min.z, max.x, max.y, max.z};
  return impl_->list(min, max, [&](Vec3 p) { return box.contains(p); });
}

std::vector<ObjectRef> Objects::entities(std::string_view name) const {
  std::vector<ObjectRef> found;
  if (name.empty()) {
    for (const auto& object : impl_->entities)
      if (!object->removed) found.push_back(object->ref());
  } else if (const auto kind = impl_->kinds.find(world_.content.find_entity(name)); kind != impl_->kinds.end()) {
    // No check for `removed` is needed: `take_out` has already struck those from their kind.
    for (const Object* object : kind->second) found.push_back(object->ref());
  }
  return found;
}

bool Objects::any_of(const EntityDef& def) const {
  const auto kind = impl_->kinds.find(&def);
  // A kind keeps its list when the last of it goes, so finding the list is not enough.
  return kind != impl_->kinds.end() && !kind->second.empty();
}

double Objects::selection_reach() const {
  if (!impl_->selection_reach) {
    double farthest = 0;
    for (const auto& guest : impl_->players) farthest = std::max(farthest, selection_reach_of(*guest.object));
    // Removed entities still in the list may count too, which can only make the reach larger.
    // Until `step` resets it, `measure` raises the stored value and never lowers it.
    for (const auto& object : impl_->entities) farthest = std::max(farthest, selection_reach_of(*object));
    impl_->selection_reach = farthest;
  }
  return *impl_->selection_reach;
}

int Objects::count_in_block(Pos block) const {
  const GridPiece* const here = impl_->grid.find(ObjectGrid::piece_of(block_min(block)));
  // The piece is looked up by the block's lowest corner, and its objects are then compared by
  // block, since others may share the piece. Players are counted too.
  const auto is_in = [block](const Placed& placed) { return placed.object->map_block == block; };
  return here ? int(std::count_if(here->all.begin(), here->all.end(), is_in)) : 0;
}

ObjectRef Objects::by_id(int id) const {
  // Entities and players draw ids from one counter, so an id can't belong to both. A removed
  // entity falls through to the empty answer.
  if (const auto at = find_id(impl_->entities, id); at != impl_->entities.end() && !(*at)->removed) return (*at)->ref();
  for (const auto& guest : impl_->players)
    if (guest.object->id == id) return guest.object->ref();
  return {};
}

void Objects::add_obstacles(const Box& region, const Body& body, std::vector<Obstacle>& out) const {
  if (!body.collide_with_objects && !body.hits_all) return;
  const Object* const shooter = body.self ? body.self->shooter.record() : nullptr;
  // With a shooter, everything in the same tree of attachments as him is passed over below;
  // without one, whatever hangs on the body itself.
  const Object* const own = shooter ? &root(*shooter) : body.self;
  const Box& widest = impl_->widest;
  // A body can touch the region only if its position is within its own reach of it. For a region
  // from 10 to 11 and a widest box from -0.3 to 0.3, positions from 9.7 to 11.3 are searched.
  const Vec3 min = region.min() - widest.max(), max = region.max() - widest.min();
  thread_local std::vector<Object*> near;
  near.resize(impl_->entities.size() + impl_->players.size() + impl_->giants.size());
  size_t count = 0;
  impl_->grid.each_near(min, max, [&](const Placed& placed) {
    const Vec3 p = placed.pos;
    near[count] = placed.object;  // written in any case: who is near can't be guessed
    count += (p.x >= min.x) & (p.x <= max.x) & (p.y >= min.y) & (p.y <= max.y) & (p.z >= min.z) & (p.z <= max.z);
  });
  for (Object* giant : impl_->giants) near[count++] = giant;  // some twice, which does no harm
  for (Object* const other : std::span(near.data(), count)) {
    // `hits_all` overrides the other's `collides`, but not its `is_obstacle`.
    if (other == body.self || !other->is_obstacle || !(body.hits_all || other->collides)) continue;
    // The search used the widest box of all, so the real one has to be tested now. Walking up to
    // the root is left for those that touch.
    const Box box = other->box.at(other->pos);
    if (touch(box, region) && &root(*other) != own) out.push_back({box, round_pos(other->pos), 1, other});
  }
}

// ---- Players

Player& Objects::add_player(std::string name, Vec3 pos) {
  auto object = std::make_unique<Object>(*this, ++impl_->last_id, pos);
  auto player = std::make_unique<Player>(server_, std::move(name), world_.content);
  object->player = player.get();
  // Filled in before `measure` below turns the properties into the fields used for collisions.
  ObjectProperties& properties = player->own_properties_;
  properties.hp_max = object->hp = 20;
  properties.physical = true;
  properties.collisionbox = {-0.3, 0, -0.3, 0.3, 1.7, 0.3};
  properties.stepheight = 0.6;
  player->object_ = object->ref();
  player->fall_from = pos.y;
  impl_->enter_grid(*object);
  impl_->measure(*object);
  impl_->players.push_back({std::move(object), std::move(player)});
  Player& added = *impl_->players.back().player;
  // The map points at players on the heap, so growth of the list doesn't disturb it. Names must be
  // unique: `emplace` leaves an existing entry as it is.
  impl_->by_name.emplace(added.name(), &added);
  return added;
}

void Objects::remove_player(Player& player) {
  // The player must be one of this list; the result is used without a check.
  const auto at = std::find_if(impl_->players.begin(), impl_->players.end(),
                               [&](const auto& guest) { return guest.player.get() == &player; });
  impl_->take_out(*at->object);
  impl_->let_go(*this, *at->object);  // from now on nobody can hold on to it again
  impl_->by_name.erase(player.name());
  // Destroys the player, so `player` dangles from here on. That is why the name was used before.
  impl_->players.erase(at);
}

Player* Objects::get_player_by_name(std::string_view name) const {
  const auto at = impl_->by_name.find(name);
  return at == impl_->by_name.end() ? nullptr : at->second;
}

std::vector<Player*> Objects::get_connected_players() const {
  std::vector<Player*> here;
  for (const auto& guest : impl_->players) here.push_back(guest.player.get());
  return here;
}

// ---- Steps

void Objects::place(Object& object, Vec3 pos) {
  object.pos = pos;
  // A removed object gets its new position but must not return to the grid.
  if (!object.removed) {
    impl_->grid.follow(object);
    if (const Pos now_in = block_at(pos); now_in != object.map_block) {
      // Called on both sides of the change, because it marks the block in `map_block`: first the
      // one left, then the one entered.
      impl_->note_change(object);
      object.map_block = now_in;
      impl_->note_change(object);
      if (object.entity) impl_->arrived.push_back(&object);
    }
  }
  // Children take the parent's very position; their attachment offset isn't added here.
  for (Object* child : object.children) place(*child, pos);
}

void Objects::Impl::measure(Object& object) {
  const ObjectProperties& is = object.properties();
  object.box = is.collisionbox;
  object.stepheight = is.stepheight;
  object.physical = is.physical;
  object.collides = is.collide_with_objects;
  object.hits_all = is.hits_all;
  object.turns = is.spin != 0 || is.face_movement;
  // The property alone is not enough: an entity must also be physical and have a solid box, while
  // a player needs no `physical`.
  object.is_obstacle = is.is_obstacle && (is.physical || object.player) && is_solid(object.box);
  if (std::exchange(object.is_saved, is.static_save) != is.static_save) note_change(object);  // he may stay where he is
  // A reach of exactly 4 is still ordinary, 4.5 is a giant. Giants stay out of `widest`, so that
  // one of them doesn't enlarge every search.
  const bool giant = object.is_obstacle && farthest(object.box) > kGiant;
  // The list is touched only when the state changes, so nobody is entered twice.
  if (giant != std::exchange(object.is_giant, giant)) {
    if (giant)
      giants.push_back(&object);
    else
      std::erase(giants, &object);
  }
  // Grows until the next `step` starts it afresh, so a box that shrinks meanwhile still counts at
  // its old size.
  if (object.is_obstacle && !giant) widest = around(widest, object.box);
  if (selection_reach) selection_reach = std::max(*selection_reach, selection_reach_of(object));
}

void move_object(World& world, Objects& objects, Object& object, Vec3 acceleration, double dtime) {
  // The move is worked out on a copy, and the object keeps its old position until `place` is
  // called. Without `physical` the box has no size.
  Body body{.pos = object.pos,
            .velocity = object.velocity,
            .acceleration = acceleration,
            .box = object.physical ? object.box : Box{0, 0, 0, 0, 0, 0},
            .stepheight = object.stepheight,
            .collide_with_objects = object.collides,
            .hits_all = object.hits_all,
            .self = &object};
  move_body(world, &objects, body, dtime, object.moved);
  object.velocity = body.velocity;
  // Through `place`, not by writing the field, so that grid, blocks and children follow.
  if (body.pos != object.pos) objects.place(object, body.pos);
}

namespace {

void turn(Object& entity, Vec3 way, double dtime) {
  const ObjectProperties& properties = entity.properties();
  double yaw = entity.rotation.y;
  // Without sideways movement there is no direction to face, so the old yaw stays. An extra turn
  // of 90 degrees adds about 1.571 radians.
  if (properties.face_movement && std::hypot(way.x, way.z) > 1e-6)
    yaw = dir_yaw(way) + *properties.face_movement * (std::numbers::pi / 180);
  yaw += properties.spin * dtime;
  // Properties are written freely by others; a yaw spoilt by them is dropped and the last good one
  // kept.
  if (std::isfinite(yaw)) entity.rotation.y = yaw;
}

/// Neither moves nor runs into anything, so that there is nothing to work out.
bool hangs_still(const Object& object) {
  // The marks of the last move have to be clear, too: a skipped object hands its old `moved` to
  // `on_step`, which would report the same hit again and again.
  return !object.physical && !object.turns && !object.parent && object.velocity == Vec3{} &&
         object.acceleration == Vec3{} && !object.moved.touching_ground && !object.moved.collides;
}

}  // namespace

void Objects::walk_ahead(double dtime) {
  for (size_t i = 0; i < impl_->players.size(); ++i) {
    impl_->measure(*impl_->players[i].object);  // since the last step somebody may have got off, and needs ground again
    walk(world_, *this, *impl_->players[i].player, dtime);
  }
  ahead_ += dtime;
}

void Objects::step(double dtime) {
  rest_strays();
  impl_->widest = {0, 0, 0, 0, 0, 0};
  impl_->selection_reach.reset();
  for (const auto& guest : impl_->players) impl_->measure(*guest.object);
  for (const auto& object : impl_->entities)
    if (!object->removed) impl_->measure(*object);

  // Players may already have walked part of this step. After 0.03 and 0.04 seconds ahead, a step
  // of 0.1 leaves 0.03; a remainder from rounding alone is ignored. Time walked beyond the step is
  // not carried over.
  const double rest = dtime - std::exchange(ahead_, 0.0);
  if (rest > 1e-9)
    for (size_t i = 0; i < impl_->players.size(); ++i) walk(world_, *this, *impl_->players[i].player, rest);
  // What is added meanwhile steps from the next step on.
  for (size_t i = 0, count = impl_->entities.size(); i < count; ++i) {
    // Callbacks may add entities and make the list move, but the object stays where it is. One
    // that is removed meanwhile also lives on until `sweep`.
    Object& object = *impl_->entities[i];
    if (object.removed || object.asleep) continue;
    if (hangs_still(object)) {
      // Doors, covers and the like: thousands of them cost next to nothing.
    } else if (!object.parent) {
      const Vec3 before = object.pos;
      move_object(world_, *this, object, object.acceleration, dtime);
      // Given the way really covered, not the velocity: what pushes against a wall without moving
      // doesn't turn.
      if (object.turns) turn(object, object.pos - before, dtime);
    } else {
      // Its parent's `place` moves it, so hits from before it was attached must not reach
      // `on_step`.
      object.moved = {};
    }
    const EntityDef& def = object.def();
    // An error puts the entity to sleep: it stays in the world, but the check above skips it from
    // the next step on.
    object.asleep = !impl_->run(def, "on_step", [&] { def.on_step(*object.entity, dtime, object.moved); });
  }
}

void Objects::sweep() {
  rest_strays();

  if (!std::exchange(impl_->any_removed, false)) return;
  // `arrived` holds plain pointers and isn't cleaned by `take_out`, so the removed ones must go
  // before they are destroyed.
  std::erase_if(impl_->arrived, [](const Object* object) { return object->removed; });
  // They end when the list is in order again: work under way in them may still look around.
  auto& entities = impl_->entities;
  // Stable, because `find_id` needs the order of ids: with 2 and 4 removed, 1 2 3 4 becomes 1 3
  // and then 2 4. Must not run inside the loop of `step`, which counts on the list not shrinking.
  const auto gone =
      std::stable_partition(entities.begin(), entities.end(), [](const auto& object) { return !object->removed; });
  const std::vector<std::unique_ptr<Object>> ending(std::make_move_iterator(gone),
                                                    std::make_move_iterator(entities.end()));
  entities.erase(gone, entities.end());
}

}  // namespace engine
