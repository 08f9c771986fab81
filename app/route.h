#pragma once
#include <unordered_set>

#include "app/console.h"
#include "engine/objects/physics.h"

namespace console {

/// Where a walker comes by: the feet, in the middle of a column.
struct Place {
  Vec3 pos;
  bool floats = false;  // in a liquid or on a ladder, where `jump` goes up and `sneak` down
  Pos cell() const { return round_pos(pos + Vec3{0, 0.01, 0}); }
};

/// Searches ways for a player on foot, with the physics that will walk them: along the ground, up steps and jumps, down
/// what hurts nobody, and where there is no other way up ladders and through water.
class Route {
 public:
  Route(Console& console, Player& player);

  struct Way {
    std::vector<Place> places;  // the first is where the player is
    bool arrives = false;       // else it ends as near as one gets
    bool goes_on = false;       // it is too long to be searched at once
  };
  Way find(Pos to);
  /// Something that wasn't foreseen stands there.
  void avoid(Pos cell) { avoided_.insert(cell); }
  /// What a player meets who goes from there straight on.
  std::string what_stops(Vec3 from, Pos to);

 private:
  struct Goal {
    Pos cell;
    bool solid = false;  // it will do to stand beside it
  };
  Goal goal(Pos to);
  Pos surface(Pos cell) const;
  Place start();
  Body body_at(Vec3 feet) const;
  bool go(Body& body, Vec3 way);
  bool level(Pos from, Pos side) const;
  std::optional<Place> land(Body body, double deepest);
  std::optional<Place> beside(const Place& from, Pos side, double& cost);
  std::optional<Place> along(const Place& from, int up);
  void load(Pos cell);
  bool holds(Pos cell) const;
  bool hurts(Pos cell) const;

  Console& console_;
  World& world_;
  Player& player_;
  MoveResult met_;
  std::unordered_set<Pos, PosHash> avoided_;
};

}  // namespace console
