#pragma once
// A building marker of its own, and an index of the ground that buildings stand on.
#include <string>
#include <vector>

#include "engine/engine.h"
#include "hamletry/hamletry.h"

namespace building_sign {

struct Building {
  int64_t id = 0;
  engine::Pos min, max;  // its ground
  std::optional<engine::Pos> build_pos{};
  std::vector<hamletry::Part> nodedata{};  // once it is planned
};

struct BuildingSign : engine::Package {
  hamletry::MarkerKind marker{.plans = {std::string(hamletry::kCustomHouse)}, .bed_caption = "bed position (bottom)"};
  void register_schematic(const std::string& file) { marker.plans.push_back(file); }

  std::map<std::string, Building> building_store;  // by the text of their areas
  engine::BoxIndex areas;
  bool areas_changed = false;
  void add_building(const Building& building);
  bool remove_building(const Building& building);
  /// The one that stands there; none where there are several.
  const Building* get_building(engine::Server& server, engine::Pos pos) const;
};

void init(engine::Server& server);

}  // namespace building_sign
