/*
 * Shares the package's state: the list of flower definitions, and slots for spreading and
 * decorating that init fills.
 */
#pragma once
#include "default/default.h"

namespace flowers {

struct Flower {
  std::string name, description;
  engine::Box box;
  engine::Groups groups;
};

struct Flowers : engine::Package {
  std::vector<Flower> datas;
  engine::Slot<void(engine::Pos, const engine::Node&)> flower_spread, mushroom_spread;
  engine::Slot<void()> register_mgv6_decorations, register_decorations;
};

void init(engine::Server& server);

}  // namespace flowers
