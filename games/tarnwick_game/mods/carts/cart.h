/*
 * Declares the cart entity, whose engine callbacks feed a private chain of steps. The fields from
 * old_dir to railtype carry one rail decision over to the next; old_dir and railtype are also
 * saved.
 */
#pragma once
#include "carts/carts.h"

namespace carts {

/// Rolls along rails with a player and what lies about.
class Cart : public engine::Entity {
 public:
  Cart();

  std::string driver;                                          // a player's name
  bool punched = false;                                        // a push waits
  engine::Vec3 velocity;                                       // that push
  engine::Pos old_dir = saved(old_dir, "old_dir", {1, 0, 0});  // at the last decision
  // The node of the last decision. Empty until the cart has been on a rail, and then there is
  // nothing to go back to.
  std::optional<engine::Pos> old_pos;
  // As in Way: 0 at first, which forbids turning back at a dead end, while none allows it.
  std::optional<int> old_switch = 0;
  std::optional<int> railtype = saved(railtype, "railtype");
  std::vector<engine::ObjectRef> attached_items;
  std::optional<engine::SoundHandle> sound_handle;
  // Seconds until the sound is renewed; none before the first step.
  std::optional<double> sound_ttl;

  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult&) override;
  bool on_punch(const engine::Punch& punch) override;
  void on_rightclick(engine::Actor& clicker) override;
  void on_detach_child(const engine::ObjectRef& child) override;
  void on_deactivate(bool removal) override;

 private:
  Carts& carts() const;
  std::optional<engine::Keys> driver_keys() const;
  struct Course;
  void roll(double dtime);
  void come_to_rest(Course& to, bool wiggles);
  void follow_rail(Course& to, const std::optional<engine::Keys>& keys, double dtime);
  const RailParams* params_at(engine::Vec3 pos) const;
  void push(engine::Player& player, const engine::Punch& punch);
  void pick_up(engine::Player& player);
  void load_items(engine::Vec3 pos);
  void let_items_go();
  void renew_sound(double dtime);
  void turn_to(engine::Pos dir);
};

}  // namespace carts
