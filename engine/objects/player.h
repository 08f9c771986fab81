#pragma once
#include <array>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/objects/actor.h"

namespace engine {

struct PhysicsOverride {
  double speed = 1, jump = 1, gravity = 1;
  bool operator==(const PhysicsOverride&) const = default;
};
struct HudElement {
  std::string type = "text";  // text image waypoint image_waypoint
  double position_x = 0, position_y = 0, offset_x = 0, offset_y = 0, alignment_x = 0, alignment_y = 0;
  double scale_x = 0, scale_y = 0;
  std::string text, name;
  int64_t number = 0;
  Vec3 world_pos;
  int z_index = 0, style = 0;
};
struct LocalAnimation {
  std::array<std::pair<double, double>, 4> ranges{};  // stand, walk, dig, walk and dig
  double speed = 30;
  bool operator==(const LocalAnimation&) const = default;
};

/// A player who is here. Handlers may keep names, never pointers, over a step.
class Player final : public Actor {
 public:
  Player(Server& server, std::string name, const Content& content);
  ~Player() override;

  std::string name() const override { return name_; }
  bool is_player() const override { return true; }
  ObjectRef ref() const override { return object_; }
  Vec3 eye_pos() const override;
  Vec3 aim_pos() const override;
  /// From where he is shown the world.
  Vec3 view_pos() const;
  Vec3 look_dir() const override { return held.points ? *held.points : ahead(); }
  /// Where he looks, wherever his finger points.
  Vec3 ahead() const;
  Keys keys() const override { return held; }
  Inventory* inventory() override { return &inventory_; }
  int wield_index() const override { return wield_slot; }

  void set_pos(Vec3 pos) { object_.set_pos(pos); }
  Vec3 velocity() const { return object_.velocity(); }
  void add_velocity(Vec3 v) { object_.add_velocity(v); }
  ObjectProperties& properties() const { return object_.properties(); }
  int hp() const { return object_.hp(); }
  void set_hp(double hp, std::string_view reason = "set_hp") { object_.set_hp(hp, reason); }
  Metadata& meta() { return meta_; }
  Server& server() const { return server_; }

  // Look, in radians; pitch up is positive.
  double look_yaw = 0, look_pitch = 0;
  void set_look_yaw(double yaw);
  Keys held;
  // Tenths of a node to the right, up and ahead, by which he sees from elsewhere than from his head; the third
  // person's is only kept.
  Vec3 eye_offset_first, eye_offset_third;
  PhysicsOverride physics;
  int breath = 15;
  int wield_slot = 1;
  int hotbar_length = 8;
  std::string hotbar_image, hotbar_selected_image;
  LocalAnimation local_animation;
  Table clouds, lighting, sky;  // as set, partially
  std::string language;
  int form_version = 1;
  std::string form_prefix, inventory_form;
  std::set<std::string, std::less<>> privileges;
  Extensions extensions;

  int add_hud(HudElement element);
  HudElement* hud(int id);
  bool remove_hud(int id);
  const std::map<int, HudElement>& huds() const { return huds_; }
  std::map<std::string, bool, std::less<>> hud_flags;

  // Kept by the engine.
  bool dead = false;
  double last_punch = -1e9;  // game time
  double fall_from = 0;      // the highest point since ground, liquid or ladder
  double harm_clock = 0;
  int64_t last_login = 0;  // wall time

 private:
  friend class Objects;
  friend struct Object;
  friend class ObjectRef;
  friend class Walk;
  Server& server_;
  std::string name_;
  ObjectRef object_;
  ObjectProperties own_properties_;
  Inventory inventory_;
  Metadata meta_;
  std::map<int, HudElement> huds_;
  int last_hud_ = 0;
  Vec3 walking_;  // its own part of the velocity; the rest are pushes
};

}  // namespace engine
