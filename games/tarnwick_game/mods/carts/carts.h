#pragma once
#include "engine/engine.h"

namespace carts {

class Cart;

struct RailParams {
  double acceleration = 0;  // along the cart's way, in place of friction
  engine::Slot<void(Cart&, double dtime)> on_step{};
};
/// The way that a cart takes next, and which key made it turn: none, 0 (never steered), 1 left, 2 right.
struct Way {
  engine::Pos dir{};
  std::optional<int> old_switch{};
};
struct Correction {
  engine::Vec3 pos;
  engine::Pos dir;
};

struct Carts : engine::Package {
  double speed_max = 7, punch_speed_max = 5;
  int path_distance_max = 3;
  std::map<std::string, RailParams, std::less<>> railparams;
  std::string modpath;
  engine::Translator get_translator{"carts"};

  engine::Slot<void(const std::string& name, engine::ItemDef, std::optional<RailParams>)> register_rail;
  engine::Slot<engine::Groups(const engine::Groups& additional)> get_rail_groups;
  /// Seats a player in an object, or takes them out when there is none.
  engine::Slot<void(engine::Player&, engine::ObjectRef)> manage_attachment;
};

int get_sign(double z);
engine::Pos velocity_to_dir(engine::Vec3 v);
/// `railtype` none: rails of any kind.
bool is_rail(engine::World& world, engine::Pos pos, std::optional<int> railtype);
std::optional<engine::Pos> check_front_up_down(engine::World& world, engine::Pos pos, engine::Pos dir, bool check_up,
                                               std::optional<int> railtype);
Way get_rail_direction(engine::World& world, engine::Vec3 pos, engine::Pos dir, const std::optional<engine::Keys>& ctrl,
                       std::optional<int> old_switch, std::optional<int> railtype);
/// None: the cart is where the rails lead.
std::optional<Correction> pathfinder(engine::World& world, const Carts& carts, engine::Vec3 pos, engine::Pos old_pos,
                                     engine::Pos old_dir, double distance, const std::optional<engine::Keys>& ctrl,
                                     std::optional<int> pf_switch, std::optional<int> railtype);

/// By how many radians a cart climbs or, below 0, goes down. 0 for everything else.
double slope_of(const engine::Object& object);

void init(engine::Server& server);

}  // namespace carts
