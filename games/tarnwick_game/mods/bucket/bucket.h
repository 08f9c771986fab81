#pragma once
#include "engine/engine.h"

namespace bucket {

struct Liquid {
  std::string source{}, flowing{};
  std::string itemname{};    // of the filled bucket; "" when it can't be taken
  bool force_renew = false;  // a scooped source stays while another lies next to it
};
struct LiquidDef : Liquid {
  std::string inventory_image{}, name{};
  engine::Groups groups{};
};

struct Bucket : engine::Package {
  std::map<std::string, Liquid, std::less<>> liquids;  // by source and by flowing node
  engine::Slot<void(const LiquidDef&)> register_liquid;
};

void init(engine::Server& server);

}  // namespace bucket
