#pragma once
#include "default/default.h"

namespace stairs {

/// A building material's shaped variant. Without a recipe item nothing is crafted and nothing copied from it.
struct StairDef {
  std::string subname{}, recipeitem{};
  engine::Groups groups{};
  std::vector<engine::Tile> images{};
  std::string description{};
  std::optional<engine::NodeSounds> sounds{};  // as the recipe item
  bool worldaligntex = false;
  std::optional<std::string> full_description{};  // inner and outer stairs: in place of "Inner " + description
  std::optional<double> burntime{};               // of the recipe item; looked up unless given
};
/// All four variants at once; `description` is the stair's.
struct StairSetDef : StairDef {
  std::string desc_slab{};
  std::optional<std::string> desc_stair_inner{}, desc_stair_outer{};
};

struct Stairs : engine::Package {
  engine::Slot<void(const StairDef&)> register_stair, register_slab, register_stair_inner, register_stair_outer;
  engine::Slot<void(const StairSetDef&)> register_stair_and_slab;
};

void init(engine::Server& server);

}  // namespace stairs
