/*
 * Gives game code handles to objects that may go away before the handle does. A handle holds a
 * seat, the seat's use number and an id; `record` yields the object while the use numbers agree,
 * and null once `leave` has counted the seat's number up. Getters read through `record` and fall
 * back to an empty value. Plain setters write straight into the object, while moves, damage,
 * punches, clicks, removal and attaching go on to the owning `Objects`. The table of seats is
 * shared by the whole process and guarded by a mutex.
 */
#include "engine/objects/object_ref.h"

#include <cmath>
#include <deque>
#include <mutex>

#include "engine/objects/objects.h"

namespace engine {
namespace {

/// An object's value, or an empty one when it has gone.
template <class T>
T read(const ObjectRef& ref, T Object::*member) {
  // `record` still answers for a removed entity until its seat is left, so values stay readable
  // when `operator bool` already says no.
  const Object* const object = ref.record();
  return object ? object->*member : T{};
}

}  // namespace

struct ObjectRef::Seats {
  std::mutex mutex;  // servers on other threads have theirs here, too
  // A deque, since growing at the end leaves earlier seats at their addresses; references hold raw
  // pointers to them.
  std::deque<Seat> made;
  std::vector<Seat*> free;
};

ObjectRef::Seats& ObjectRef::seats() {
  static auto& seats = *new Seats;  // never destroyed: static objects may hold references
  return seats;
}

ObjectRef ObjectRef::seat(Object& object, int id) {
  Seats& all = seats();
  const std::lock_guard lock(all.mutex);
  // A new seat goes through the free list, so that both cases continue alike: the last free one is
  // taken.
  if (all.free.empty()) all.free.push_back(&all.made.emplace_back());
  Seat* const seat = all.free.back();
  all.free.pop_back();
  seat->object = &object;
  // The constructor copies the seat's current `use`, which ties the reference to this occupant and
  // not to a later one.
  return {seat, id};
}

void ObjectRef::leave() const {
  Seats& all = seats();
  const std::lock_guard lock(all.mutex);
  // A reference made at use 4 stops matching once this is 5, even after another object has taken
  // the seat. To be called once per object: a second call would list the seat as free twice, and
  // two objects would share it.
  ++seat_->use;
  seat_->object = nullptr;
  all.free.push_back(seat_);
}

ObjectRef::operator bool() const {
  const Object* const object = this->record();
  return object && !object->removed;
}

int ObjectRef::id() const { return record() ? id_ : 0; }
Player* ObjectRef::player() const { return read(*this, &Object::player); }
bool ObjectRef::is_player() const { return player(); }
std::string ObjectRef::player_name() const { return is_player() ? player()->name() : ""; }
std::string_view ObjectRef::entity_name() const { return entity() ? std::string_view(entity()->def->name) : ""; }
Entity* ObjectRef::entity() const { return record() ? record()->entity.get() : nullptr; }

// ---- Motion

Vec3 ObjectRef::pos() const { return read(*this, &Object::pos); }
void ObjectRef::set_pos(Vec3 pos) {
  Object* const object = this->record();
  // What hangs on another is where that one is.
  if (!object || !finite(pos) || object->parent) return;
  // `place` also takes along what hangs on the object and marks the blocks it leaves and enters.
  object->owner->place(*object, pos);
  if (!object->player) return;
  object->player->fall_from = pos.y;
  object->moved.touching_ground = false;
}

Vec3 ObjectRef::velocity() const { return read(*this, &Object::velocity); }
void ObjectRef::set_velocity(Vec3 v) {
  Object* const object = this->record();
  if (!object || !finite(v)) return;
  object->velocity = v;
  if (object->player) object->player->walking_ = {};
}
void ObjectRef::add_velocity(Vec3 v) {
  // The sum is checked, not just `v`: two finite speeds can add up to infinity, and then the old
  // velocity stays.
  if (Object* const object = this->record(); object && finite(object->velocity + v)) object->velocity += v;
}
Vec3 ObjectRef::acceleration() const { return read(*this, &Object::acceleration); }
void ObjectRef::set_acceleration(Vec3 a) {
  if (Object* const object = this->record(); object && finite(a)) object->acceleration = a;
}

double ObjectRef::yaw() const { return rotation().y; }
void ObjectRef::set_yaw(double yaw) {
  // Starting from the whole rotation keeps pitch and roll. A yaw that isn't finite is turned down
  // by `set_rotation`.
  Vec3 r = rotation();
  r.y = yaw;
  set_rotation(r);
}
Vec3 ObjectRef::rotation() const {
  Vec3 r = read(*this, &Object::rotation);
  // For a player `look_yaw` wins over the object's own field, which is why `set_rotation` writes
  // both.
  if (const Player* const player = this->player()) r.y = player->look_yaw;
  return r;
}
void ObjectRef::set_rotation(Vec3 r) {
  Object* const object = this->record();
  if (!object || !finite(r)) return;
  object->rotation = r;
  if (object->player) object->player->look_yaw = r.y;
}

// ---- Looks

ObjectProperties& ObjectRef::properties() const {
  static thread_local ObjectProperties nobody;
  Object* const object = this->record();
  // For something gone this hands out a scratch object, wiped at each such call, so that what was
  // written to it doesn't show up in the next answer.
  return object ? object->properties() : nobody = {};
}
std::string ObjectRef::texture_modifier() const { return read(*this, &Object::texture_modifier); }
void ObjectRef::set_texture_modifier(std::string_view modifier) {
  if (Object* const object = this->record()) object->texture_modifier = modifier;
}
ObjectAnimation ObjectRef::animation() const { return read(*this, &Object::animation); }
void ObjectRef::set_animation(ObjectAnimation animation) {
  if (Object* const object = this->record()) object->animation = animation;
}
BonePose ObjectRef::bone(std::string_view name) const {
  const Object* const object = this->record();
  if (!object) return {};
  const auto at = object->bones.find(name);
  return at == object->bones.end() ? BonePose{} : at->second;
}
void ObjectRef::set_bone(std::string_view name, BonePose pose) {
  if (Object* const object = this->record()) object->bones.insert_or_assign(std::string(name), pose);
}

// ---- Life

int ObjectRef::hp() const { return read(*this, &Object::hp); }
void ObjectRef::set_hp(double hp, std::string_view reason) {
  // Asks `*this` and not just `record()`: an entity that is removed but still readable takes no
  // more damage, and likewise no punches or clicks.
  if (*this) record()->owner->set_hp(*record(), hp, reason);
}
Groups ObjectRef::armor_groups() const { return read(*this, &Object::armor_groups); }
void ObjectRef::set_armor_groups(Groups groups) {
  if (Object* const object = this->record()) object->armor_groups = std::move(groups);
}
bool ObjectRef::punch(const Punch& punch) { return *this && record()->owner->punch(*record(), punch); }
void ObjectRef::rightclick(Actor& clicker) {
  if (*this) record()->owner->rightclick(*record(), clicker);
}
void ObjectRef::remove() {
  if (*this) record()->owner->remove(*record());
}

// ---- Attachment

void ObjectRef::attach(const ObjectRef& parent, std::string_view bone, Vec3 offset, Vec3 rotation) {
  if (*this && parent) record()->owner->attach(*record(), *parent.record(), {std::string(bone), offset, rotation});
}
void ObjectRef::detach() {
  // A record is enough here, so a removed object can still be detached, whereas `attach` wants
  // both sides present.
  if (Object* const object = this->record()) object->owner->detach(*object);
}
ObjectRef ObjectRef::parent() const {
  const Object* const object = this->record();
  return object && object->parent ? object->parent->ref() : ObjectRef();
}
// Direct children; what hangs on those in turn is not listed.
std::vector<ObjectRef> ObjectRef::children() const {
  std::vector<ObjectRef> all;
  if (const Object* const object = this->record())
    for (const Object* child : object->children) all.push_back(child->ref());
  return all;
}
ObjectRef::AttachmentInfo ObjectRef::attachment() const { return read(*this, &Object::attachment); }

ObjectRef ObjectRef::shooter() const { return read(*this, &Object::shooter); }
void ObjectRef::set_shooter(const ObjectRef& who) {
  // Held weakly: once the shooter is gone, `record` on this reference gives null and nothing needs
  // clearing here.
  if (Object* const object = this->record()) object->shooter = who;
}

}  // namespace engine
