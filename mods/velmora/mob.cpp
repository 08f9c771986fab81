/*
 * Carries a creature from activation to unloading and handles its looks, animations and sounds.
 * `on_activate` restores the saved record first, then settles mesh and texture from it, and calls
 * the kind's `activate_func` last, when all is in place. Mesh and texture numbers count from 1,
 * and 0 stands for none chosen yet, which leads to a random pick. Properties are scaled from the
 * kind's example, not from the creature's current state.
 */
#include <cmath>

#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

namespace {

bool has_variant(int number, size_t count) { return number >= 1 && size_t(number) <= count; }

/// As it was saved; 0 for whatever can't be one.
int saved_variant(const Value& value) {
  const double number = value.number_or(0);
  // The upper bound keeps the conversion to `int` within range, and a value that is not a number
  // fails both comparisons. A fraction is cut off: 3.7 becomes 3.
  return number >= 1 && number <= 1e6 ? int(number) : 0;
}

int any_of(Random& random, size_t count) { return count ? int(random(1, int64_t(count))) : 0; }

}  // namespace

Mob::Mob() {
  properties.physical = true;
  properties.collide_with_objects = false;
  properties.visual = "mesh";
  properties.stepheight = 1.1;
  set_hitbox(0.5, 1);
}
Mob::Mob(const Mob&) = default;
Mob::~Mob() = default;

void Mob::set_hitbox(double width, double height) {
  // `width` is half the breadth: 0.5 gives a box one node across.
  properties.collisionbox = {-width, 0, -width, width, height, width};
}

// ---- Memory

std::string Mob::get_staticdata() const {
  return serialize(
      Table{{"perm_data", save(def->example.get())}, {"hp", hp}, {"texture_no", texture_no}, {"mesh_no", mesh_no}});
}

void Mob::on_activate(const std::string& staticdata, double dtime_s) {
  measure();
  last_yaw = object.yaw();
  const std::optional<Value> data = deserialize(staticdata);
  const Value record = data ? *data : Value();
  // The engine has read the record's own fields, which is all there is in data of another form.
  if (const Table* const memory = record["perm_data"].table()) load(*memory);
  const double health = record["hp"].number_or(max_health);
  // A saved health that is infinite or not a number would upset every later comparison, so it is
  // replaced by the full amount.
  hp = std::isfinite(health) ? health : max_health;
  texture_no = saved_variant(record["texture_no"]);
  mesh_no = saved_variant(record["mesh_no"]);

  // One saved while already despawning goes now, before `activate_func` can run on it.
  if (despawning && despawn_after > 0) return object.remove();
  if (!breath) breath = max_breath;
  // Must follow the reading of the saved numbers, or each activation would draw new looks.
  choose_looks();
  in_liquid = is_liquid(server->world, object.pos());
  Groups armor = armor_groups;
  armor.set("immortal", 1);  // all damage goes through `hurt`
  object.set_armor_groups(std::move(armor));
  activate_func(staticdata, dtime_s);
}

/// Left behind by players, it waits for them. Who despawns and leaves the land that is awake by itself goes at once:
/// asleep there it would never grow old, and others take its place without end.
bool Mob::on_unload() {
  const bool strays = !server->world.is_active(round_pos(object.pos()));
  return despawn_after <= 0 || !(strays || despawning);
}

void Mob::on_deactivate(bool removal) {
  action_.reset();
  deactivate_func(removal);
}

bool Mob::timer(double n) const {
  // True in the step that reaches a whole second divisible by `n`: from 4.95 with a `dtime` of 0.1
  // the second is 5, so `timer(5)` fires, and the next step from 5.05 doesn't. A step across
  // several seconds looks only at the last.
  const double second = std::floor(active_time + dtime);
  return second > active_time && std::fmod(second, n) == 0;
}

// ---- Looks

void Mob::measure() {
  width = properties.collisionbox.x2;
  height = properties.collisionbox.y2 - properties.collisionbox.y1;
}

void Mob::choose_looks() {
  // The mesh comes before the textures because it may bring a list of its own, which the texture
  // number is then checked against.
  if (!meshes.empty()) set_mesh(has_variant(mesh_no, meshes.size()) ? mesh_no : 0);
  if (textures.empty()) return;  // the kind chooses by itself
  if (!has_variant(texture_no, textures.size())) texture_no = any_of(server->random, textures.size());
  set_texture(texture_no);
}

void Mob::set_mesh(int variant) {
  if (meshes.empty()) return;
  // An invalid number falls back to the present mesh, and if that is invalid too, to a random one.
  if (!has_variant(variant, meshes.size())) variant = mesh_no;
  if (!has_variant(variant, meshes.size())) variant = any_of(server->random, meshes.size());
  mesh_no = variant;
  const Mesh& mesh = meshes[size_t(variant) - 1];
  properties.mesh = mesh.file;
  if (mesh.textures.empty()) return;
  textures = mesh.textures;
  texture_no = any_of(server->random, textures.size());
  set_texture(texture_no);
}

bool Mob::set_texture(int variant, Textures from) {
  // Out of range, it changes nothing and says so.
  if (!has_variant(variant, from.size())) return false;
  properties.textures = NameList(from[size_t(variant) - 1]);
  return true;
}

void Mob::set_scale(double factor) {
  // Starting from the kind's own size keeps repeated calls from adding up: 0.5 twice is still half
  // size.
  const ObjectProperties& kind = def->example->properties;
  properties.visual_size = kind.visual_size * factor;
  const Box& box = kind.collisionbox;
  properties.collisionbox = {box.x1 * factor, box.y1 * factor, box.z1 * factor,
                             box.x2 * factor, box.y2 * factor, box.z2 * factor};
}

void Mob::fix_attached_scale(const ObjectRef& parent) {
  if (!parent) return;
  // Offsets the scale an attached object takes over from its parent: under a parent of size 2, a
  // size of 1 becomes 0.5. Each call divides again, and an axis of size zero is left alone.
  const Vec3 size = parent.properties().visual_size;
  for (int axis = 0; axis < 3; ++axis)
    if (size[axis] != 0) properties.visual_size[axis] /= size[axis];
}

// With a `transition`, `name` plays for its length and `transition` follows, provided the caller
// keeps asking for the same pair each step. Another pair, or none, drops the one under way. An
// unknown `name` changes nothing and returns an empty view.
std::string_view Mob::animate(std::string_view name, std::string_view transition) {
  const auto count = std::ranges::count(animations, name, &Animation::name);
  if (count == 0) return {};
  std::string_view shown = name;
  bool starts = !transition.empty() && !transition_;
  if (transition_ && transition_->parent == name && transition_->child == transition) {
    if (transition_->left <= 0) shown = transition;
    transition_->left -= dtime;
  } else {
    starts = !transition.empty();
    transition_.reset();
  }
  // What is already showing isn't started again, so calling this every step doesn't reset it to
  // its first frame.
  if (shown == anim && !starts) return anim;
  int pick = int(server->random(1, std::max<int64_t>(1, std::ranges::count(animations, shown, &Animation::name))));
  for (const Animation& animation : animations) {
    // `pick` counts down only on entries with the right name, which chooses evenly among several
    // animations that share it.
    if (animation.name != shown || --pick > 0) continue;
    object.set_animation({animation.from, animation.to, animation.speed, animation.blend, animation.loop});
    anim = animation.name;
    // The length in seconds is frames by speed: 0 to 30 at 15 lasts 2. The lower limit avoids
    // dividing by zero.
    if (starts) transition_ = {anim, transition, (animation.to - animation.from) / std::max(animation.speed, 0.001)};
    break;
  }
  return anim;
}

std::optional<SoundHandle> Mob::play_sound(std::string_view name) {
  static constexpr MobSound kHit{"hit", "velmora_hit", 0.5, 16};
  const auto found = std::ranges::find(sounds, name, &MobSound::name);
  // Only "hit" has a fallback; any other sound the kind lacks stays silent.
  if (found == sounds.end() && name != kHit.name) return {};
  const MobSound& sound = found == sounds.end() ? kHit : *found;
  // The pitch varies at random between 0.95 and 1.05, so repeated sounds differ a little.
  return server->play_sound(std::string(sound.file), {.object = object,
                                                      .gain = sound.gain,
                                                      .pitch = 1 - 0.005 * double(server->random(-10, 10)),
                                                      .fade = sound.fade,
                                                      .max_hear_distance = sound.distance});
}

}  // namespace velmora
