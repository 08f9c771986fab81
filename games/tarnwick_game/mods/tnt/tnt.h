#pragma once
#include <set>

#include "engine/engine.h"

namespace tnt {

struct ExplosionDef {
  double radius = 1;
  std::optional<double> damage_radius{};  // twice the radius
  bool explode_center = false;            // the centre counts as a TNT block
  bool ignore_protection = false, ignore_on_blast = false, disable_drops = false;
  std::string sound = "tnt_explode";
};
struct TntDef : ExplosionDef {
  TntDef() { radius = 0; }  // must be given
  std::string name{}, description{};
  struct {
    std::string top{}, bottom{}, side{}, burning{};
  } tiles{};
};

struct Tnt : engine::Package {
  bool enabled = false;
  std::set<std::string, std::less<>> kinds;  // nodes made by register_tnt, burning or not
  engine::Slot<void(engine::Vec3 pos, const ExplosionDef&)> boom;
  engine::Slot<void(TntDef)> register_tnt;
  /// Lights what stands there; `nodename` "" = look.
  engine::Slot<void(engine::Pos, const std::string& nodename)> burn;
};

void init(engine::Server& server);

}  // namespace tnt
