#pragma once
#include <string>

#include "engine/objects/object_ref.h"

namespace engine {

struct Keys {
  bool up = false, down = false, left = false, right = false, jump = false, sneak = false, aux1 = false, zoom = false,
       dig = false, place = false;
  std::optional<Vec3> points{};  // the way to what is under his finger, if that isn't the middle of his picture
  bool operator==(const Keys&) const = default;
};

/// Whoever places, digs and uses: players, villagers, machines. Handlers take one, or none (nullptr), and keep no
/// pointer beyond the call.
class Actor {
 public:
  virtual ~Actor() = default;
  virtual std::string name() const { return ""; }  // a player's name
  virtual bool is_player() const { return false; }
  /// Nothing, true, or a text that names the kind of fake player.
  virtual Value is_fake_player() const { return {}; }
  virtual ObjectRef ref() const { return {}; }
  virtual Vec3 pos() const { return ref().pos(); }
  virtual Vec3 eye_pos() const { return pos() + Vec3{0, ref().properties().eye_height, 0}; }
  /// Where the line begins on which he aims, along `look_dir`.
  virtual Vec3 aim_pos() const { return eye_pos(); }
  /// Where something leaves him that does so at this height above his feet while he stands.
  Vec3 launch_pos(double height) const { return aim_pos() + Vec3{0, height - kEyeHeight, 0}; }
  virtual Vec3 look_dir() const { return yaw_dir(ref().yaw()); }
  virtual Keys keys() const { return {}; }
  virtual Inventory* inventory() { return nullptr; }
  virtual std::string wield_list() const { return "main"; }
  virtual int wield_index() const { return 1; }
  ItemStack wielded_item() {
    Inventory* const inv = inventory();
    return inv ? inv->get_stack(wield_list(), wield_index()) : ItemStack();
  }
  bool set_wielded_item(ItemStack stack) {
    Inventory* const inv = inventory();
    return inv && inv->set_stack(wield_list(), wield_index(), std::move(stack));
  }
};

/// The player behind an actor, or none.
Player* as_player(Actor* actor);

}  // namespace engine
