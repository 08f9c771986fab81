#include "engine/objects/object_ref.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/objects.h"

namespace engine {
namespace {

/// An object's value, or an empty one when it has gone.
template <class T>
T read(const ObjectRef& ref, T Object::*member) {
  const Object* const object = ref.record();
  return object ? object->*member : T{};
}

}  // namespace

ObjectRef::ObjectRef() noexcept = default;
ObjectRef::ObjectRef(std::weak_ptr<Object> object) : object_(std::move(object)), address_(object_.lock().get()) {}
ObjectRef::ObjectRef(std::weak_ptr<Object> object, Object* address) : object_(std::move(object)), address_(address) {}
ObjectRef::ObjectRef(const ObjectRef&) noexcept = default;
ObjectRef::ObjectRef(ObjectRef&&) noexcept = default;
ObjectRef& ObjectRef::operator=(const ObjectRef&) noexcept = default;
ObjectRef& ObjectRef::operator=(ObjectRef&&) noexcept = default;
ObjectRef::~ObjectRef() = default;

bool ObjectRef::operator==(const ObjectRef& o) const {
  return !object_.owner_before(o.object_) && !o.object_.owner_before(object_);
}
bool ObjectRef::operator<(const ObjectRef& o) const { return object_.owner_before(o.object_); }
Object* ObjectRef::record() const { return object_.expired() ? nullptr : address_; }
ObjectRef::operator bool() const {
  const Object* const object = this->record();
  return object && !object->removed;
}

int ObjectRef::id() const { return read(*this, &Object::id); }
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
  if (!object || !finite(pos) || !object->parent.expired()) return;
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
  if (Object* const object = this->record(); object && finite(object->velocity + v)) object->velocity += v;
}
Vec3 ObjectRef::acceleration() const { return read(*this, &Object::acceleration); }
void ObjectRef::set_acceleration(Vec3 a) {
  if (Object* const object = this->record(); object && finite(a)) object->acceleration = a;
}

double ObjectRef::yaw() const { return rotation().y; }
void ObjectRef::set_yaw(double yaw) {
  Vec3 r = rotation();
  r.y = yaw;
  set_rotation(r);
}
Vec3 ObjectRef::rotation() const {
  Vec3 r = read(*this, &Object::rotation);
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
  if (Object* const object = this->record()) object->owner->detach(*object);
}
ObjectRef ObjectRef::parent() const {
  const Object* const object = this->record();
  return object ? ObjectRef(object->parent) : ObjectRef();
}
std::vector<ObjectRef> ObjectRef::children() const {
  std::vector<ObjectRef> all;
  if (const Object* const object = this->record())
    for (const auto& child : object->children) all.emplace_back(child);
  return all;
}
ObjectRef::AttachmentInfo ObjectRef::attachment() const { return read(*this, &Object::attachment); }

}  // namespace engine
