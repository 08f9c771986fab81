#pragma once
#include "engine/engine.h"

namespace boats {

/// Floats on water and carries one player.
class Boat : public engine::Entity {
 public:
  Boat();

  std::string driver;        // a player's name
  double v = saved(v, "v");  // speed along its heading; negative backwards
  bool removed = false;      // is being picked up
  bool auto_ = false;        // cruises

  void on_activate(const std::string& staticdata, double dtime_s) override;
  void on_step(double dtime, const engine::MoveResult&) override;
  bool on_unload() override { return !removed; }
  bool on_punch(const engine::Punch& punch) override;
  void on_rightclick(engine::Actor& clicker) override;
  void on_detach_child(const engine::ObjectRef& child) override;

 private:
  void steer(engine::Player& player, double dtime);
  void get_in(engine::Player& player);
  void get_out(engine::Player& player);
  engine::Vec3 heading(double vertical) const;
  void float_on();
};

void init(engine::Server& server);

}  // namespace boats
