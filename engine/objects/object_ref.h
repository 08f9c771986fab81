#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/node.h"

namespace engine {

struct Object;
class Entity;
class Player;

/// From the feet to the eyes of somebody who stands.
inline constexpr double kEyeHeight = 1.47;

/// Properties of an object; set partially by writing single fields.
struct ObjectProperties {
  int hp_max = 10;
  bool physical = false;
  bool collide_with_objects = true;  // runs into others of whom that holds too
  bool hits_all = false;             // runs into all bodies: projectiles
  bool is_obstacle = true;           // false: nobody runs into it
  Box collisionbox;
  double stepheight = 0;
  double spin = 0;                      // radians a second
  std::optional<double> face_movement;  // turns to its way, and by so many degrees more
  std::optional<Box> selectionbox;      // as collisionbox
  bool pointable = true;
  std::string visual = "sprite";
  Vec3 visual_size{1, 1, 1};
  std::string mesh;
  std::vector<std::string> textures;
  bool is_visible = true, static_save = true, makes_footstep_sound = false;
  bool backface_culling = true;
  double glow = 0;
  bool use_texture_alpha = false;
  std::string nametag, nametag_color, infotext, damage_texture_modifier;
  std::optional<bool> show_on_minimap;
  double eye_height = kEyeHeight, zoom_fov = 0;  // players
  int breath_max = 15;
  std::string wield_item;
  bool operator==(const ObjectProperties&) const = default;
};

struct ObjectAnimation {
  double from = 0, to = 0, speed = 15, blend = 0;
  bool loop = true;
  bool operator==(const ObjectAnimation&) const = default;
};
struct BonePose {
  Vec3 position, rotation;  // degrees
};

struct Punch;

/// An object that may be gone: weak, copied like a number. Calls on something gone are harmless and answer nothing.
/// A removed entity's position and fields stay readable until the step ends.
class ObjectRef {
 public:
  ObjectRef() = default;
  /// Still there, and not removed.
  explicit operator bool() const;
  bool operator==(const ObjectRef& o) const { return seat_ == o.seat_ && use_ == o.use_; }
  /// By id, of those that are gone too.
  bool operator<(const ObjectRef& o) const { return id_ != o.id_ ? id_ < o.id_ : seat_ < o.seat_; }

  int id() const;                      // 0 when gone
  int last_id() const { return id_; }  // stays the same then
  bool is_player() const;
  std::string player_name() const;       // "" for entities
  std::string_view entity_name() const;  // "" for players
  Player* player() const;
  Entity* entity() const;
  template <class T>
  T* entity() const {
    return dynamic_cast<T*>(entity());
  }

  Vec3 pos() const;
  void set_pos(Vec3 pos);
  void move_to(Vec3 pos) { set_pos(pos); }
  Vec3 velocity() const;
  void set_velocity(Vec3 v);
  void add_velocity(Vec3 v);
  Vec3 acceleration() const;
  void set_acceleration(Vec3 a);
  double yaw() const;
  void set_yaw(double yaw);
  Vec3 rotation() const;  // x pitch, y yaw, z roll; reads back as set
  void set_rotation(Vec3 r);

  /// Live: what is written here holds from the next step on.
  ObjectProperties& properties() const;
  std::string texture_modifier() const;
  void set_texture_modifier(std::string_view modifier);
  ObjectAnimation animation() const;
  void set_animation(ObjectAnimation animation);
  BonePose bone(std::string_view name) const;
  void set_bone(std::string_view name, BonePose pose);

  int hp() const;
  /// Rounded half up, kept in 0..hp_max. At 0 an entity is removed, a player dies.
  void set_hp(double hp, std::string_view reason = "set_hp");
  Groups armor_groups() const;
  void set_armor_groups(Groups groups);
  /// No time = full strength. False when the entity has dealt with it by its own rules: then nothing is to wear.
  bool punch(const Punch& punch);
  void rightclick(Actor& clicker);

  void attach(const ObjectRef& parent, std::string_view bone = {}, Vec3 offset = {}, Vec3 rotation = {});
  void detach();
  ObjectRef parent() const;
  std::vector<ObjectRef> children() const;
  struct AttachmentInfo {
    std::string bone;
    Vec3 offset, rotation;
  };
  AttachmentInfo attachment() const;

  /// Who has shot or thrown it. Neither he nor what carries him nor who rides along is ever in its way.
  ObjectRef shooter() const;
  void set_shooter(const ObjectRef& who);

  /// Marks an entity as gone; players stay.
  void remove();
  /// The engine's own view.
  Object* record() const { return seat_ && seat_->use == use_ ? seat_->object : nullptr; }

 private:
  friend struct Object;
  /// Where an object is found. Seats are never freed, and taken again by others: `use` tells one from the next.
  struct Seat {
    Object* object = nullptr;
    uint32_t use = 0;
  };
  ObjectRef(Seat* seat, int id) : seat_(seat), use_(seat->use), id_(id) {}
  struct Seats;
  static Seats& seats();
  /// Seats an object, and frees its seat: nobody finds it from then on.
  static ObjectRef seat(Object& object, int id);
  void leave() const;

  Seat* seat_ = nullptr;
  uint32_t use_ = 0;
  int id_ = 0;
};

struct Punch {
  ObjectRef puncher;
  std::optional<double> time_from_last_punch;
  ToolCapabilities tool_capabilities;
  std::optional<Vec3> dir;
  int damage = 0;  // worked out by the engine before handlers see it
  /// From afar: nothing is picked up by it, and no tool in the hand wears.
  bool shot = false;
};

/// What a ray or a look met.
struct Pointed {
  enum class Type { nothing, node, object };
  Type type = Type::nothing;
  Pos under, above;  // node
  ObjectRef ref;     // object
  Vec3 point;        // where the line met it
  static Pointed node(Pos under, Pos above) {
    Pointed p;
    p.type = Type::node;
    p.under = under;
    p.above = above;
    p.point = (Vec3(under) + Vec3(above)) / 2;
    return p;
  }
  static Pointed object(ObjectRef ref) {
    Pointed p;
    p.type = Type::object;
    p.ref = std::move(ref);
    return p;
  }
  bool is_node() const { return type == Type::node; }
  bool is_object() const { return type == Type::object; }
};

/// What an object met on its way in one step, in order.
struct Collision {
  bool node = true;  // else an object
  int axis = 0;
  Pos node_pos;
  ObjectRef object;
  Vec3 pos;  // where the body was then
  Vec3 old_velocity;
};
struct MoveResult {
  bool touching_ground = false, collides = false;
  std::vector<Collision> collisions;
};

}  // namespace engine

template <>
struct std::hash<engine::ObjectRef> {
  size_t operator()(const engine::ObjectRef& ref) const { return size_t(ref.last_id()); }
};
