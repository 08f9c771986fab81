#pragma once
#include "gunvale/parts.h"

namespace gunvale {

/// Every shot, throw and ray. It goes through or off what it meets, one thing after the other, until it stops.
class Bullet final : public engine::Entity {
 public:
  Bullet();
  void on_step(double dtime, const engine::MoveResult& moved) override;

  std::string owner;  // the shooter's name
  Hit hit;
  Missile missile;
  double skill = 1;
  double timer = 0;  // seconds of flight; fast ones begin with a little
  int wear = 0;      // of what was thrown
  Vec3 from;         // where this step's flight began

  // As the settings had them at the start.
  double lifetime = 10;
  bool impact_particles = true;

 private:
  enum class Outcome { stops, vanishes, passes, enters, bounces };
  void leave_trail();
  std::optional<engine::Collision> run_over() const;
  void fly_on(double left, engine::MoveResult moved);
  bool has_passed(const engine::Collision& met) const;
  Outcome meet(const engine::Collision& met);
  Outcome meet_node(const engine::Collision& met);
  Outcome meet_object(const engine::Collision& met);
  Outcome bounce(const engine::Collision& met);
  void show_impact(Pos pos);
  void ignite(Pos pos);
  void break_door(Pos pos);
  void break_glass(Pos pos);
  void shoot_away(Pos pos, std::string_view drop, std::string_view sound);
  void punch(ObjectRef victim);
  void bleed();
  void smoke();

  std::vector<engine::Collision> passed_;  // since it bounced last; it may still be inside of them
};

/// From a player's eyes, along the look.
struct Launch {
  Hit hit;
  Missile missile;
  int projectiles = 1;
  std::string_view sound;
  double skill = 1, smoke = 0;
  int wear = 0;
};
void launch(Server& server, Player& player, const Launch& shot);

}  // namespace gunvale
