#pragma once
#include "engine/engine.h"

namespace xpanes {

struct PaneDef {
  std::string description{};
  std::string face{}, edge{};  // textures
  std::string inventory_image{}, wield_image{};
  engine::NodeSounds sounds{};
  engine::Groups groups{};
  bool use_texture_alpha = false;
  std::string recipe{};  // rows as in engine::shaped, of sixteen panes
};

struct Xpanes : engine::Package {
  engine::Slot<void(const std::string& name, const PaneDef&)> register_pane;
};

void init(engine::Server& server);

}  // namespace xpanes
