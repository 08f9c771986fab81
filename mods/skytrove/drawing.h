#pragma once
#include <vector>

#include "engine/engine.h"

namespace skytrove {

using engine::Pos;

/// A tree or rock, drawn by code around the cell in which its foot stands: x and z count from there, y from the lowest
/// layer. What reaches too far is cut off.
class Drawing {
 public:
  enum Part : uint8_t { nothing, trunk, leaves, fruit, fungus };
  struct Nodes {
    std::string trunk, leaves{}, fruit{};
  };

  Drawing(int reach_x, int height, int reach_z)
      : reach_{reach_x, 0, reach_z}, size_{2 * reach_x + 1, height, 2 * reach_z + 1} {
    cells_.resize(size_t(size_.x * size_.y * size_.z));
    layer_chance_.resize(size_t(height), 1);
  }

  void put(Pos at, Part part, double chance = 1, uint8_t param2 = 0);
  /// Trunk from cell to cell, face to face; it lies where it goes further aside than up.
  void limb(Pos from, Pos to);
  /// One leaf, where there is room.
  void leaf(Pos at, double chance = 1);
  /// Leaves around a middle, loose at the rim: a flat layer, a cushion with a flat underside, a ball.
  void disc(Pos middle, double radius) { blob(middle, {radius, 0.4, radius}, 0); }
  void cushion(Pos middle, double radius, double height) { blob(middle, {radius, height, radius}, 0); }
  void ball(Pos middle, double radius, double height) { blob(middle, {radius, height, radius}, -1); }
  /// A bough that carries a cushion.
  void bough(Pos from, Pos to, double radius, double height) {
    limb(from, to);
    cushion(to, radius, height);
  }
  /// Fruit below some of the leaves that are sure to be there, from that height up.
  void hang(int from, double share, double chance);
  /// A fungus where wood ends, on the way from a cell within it.
  void fungus_beyond(Pos from, Pos way, double chance = 1);
  /// A rough round rock.
  void boulder(Pos middle, engine::Vec3 radius, Part part = trunk);
  /// Such layers of the bare trunk are left out half of the time.
  void may_lack(int layer) { layer_chance_[size_t(layer)] = 0.5; }

  /// Where its foot stands in the schematic.
  Pos foot() const { return reach_; }
  /// As it grows where people have built: over nothing.
  engine::Schematic grown(const Nodes& nodes) const { return schematic(nodes, size_.y); }
  /// As it stands in new land: trunks go over leaves and grass, but not where `rooted` layers lie in the ground.
  engine::Schematic in_new_land(const Nodes& nodes, int rooted) const { return schematic(nodes, rooted); }

 private:
  struct Cell {
    Part part = nothing;
    uint8_t param2 = 0;
    float chance = 1;
  };
  bool holds(Pos at) const {
    return std::abs(at.x) <= reach_.x && std::abs(at.z) <= reach_.z && 0 <= at.y && at.y < size_.y;
  }
  Cell& at(Pos at) { return cells_[size_t(at.x + reach_.x + size_.x * (at.y + size_.y * (at.z + reach_.z)))]; }
  void blob(Pos middle, engine::Vec3 radius, int lowest);
  engine::Schematic schematic(const Nodes& nodes, int unforced) const;

  Pos reach_, size_;
  std::vector<Cell> cells_;
  std::vector<double> layer_chance_;
};

}  // namespace skytrove
