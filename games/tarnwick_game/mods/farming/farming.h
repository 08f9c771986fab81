#pragma once
#include "default/default.h"

namespace farming {

/// Ground that a hoe tills: what it was, and is tilled and watered.
struct Soil {
  std::string base, dry, wet;
};
/// What a seed or a plant's stage needs to grow, and what it becomes. The last stage has no `next_plant`.
/// Growth begins with `set_node`: a plant that an animal or a fertiliser sets to another stage goes on from there.
struct Growth {
  std::string next_plant{};
  int minlight = 1, maxlight = 14;
  std::optional<std::vector<std::string>> fertility{};  // seeds: groups of the ground below, one of which it takes
  std::optional<int> place_param2{};
  engine::Slot<bool(engine::Pos)> can_grow{};  // in place of the package's own test
};

struct PlantDef {
  std::string description{}, harvest_description{}, inventory_image{};
  int steps = 0;  // required
  int minlight = 1, maxlight = 14;
  std::vector<std::string> fertility{};
  std::optional<engine::Groups> groups{};  // of the harvest
  engine::ParamType2 paramtype2 = engine::ParamType2::none;
  std::optional<int> place_param2{};
};
struct HoeDef {
  std::string description{}, inventory_image{};
  int max_uses = 30;
  std::string recipe{};    // rows as in engine::shaped, or
  std::string material{};  // in the standard shape
  engine::Groups groups{};
};
struct PlantNames {
  std::string seed, harvest;
};

struct Farming : engine::Package {
  std::string path;
  engine::Translator get_translator{"farming"};
  std::map<std::string, PlantDef, std::less<>> registered_plants;  // by name without prefix

  engine::Slot<std::optional<engine::ItemStack>(engine::ItemStack, engine::Actor* user, const engine::Pointed&,
                                                int uses)>
      hoe_on_use;
  engine::Slot<void(const std::string& name, HoeDef)> register_hoe;
  engine::Slot<std::optional<engine::ItemStack>(engine::ItemStack, engine::Actor* placer, const engine::Pointed&,
                                                const std::string& plantname)>
      place_seed;
  engine::Slot<bool(engine::Pos)> can_grow;
  engine::Slot<void(engine::Pos, double elapsed)> grow_plant;
  engine::Slot<std::optional<PlantNames>(const std::string& name, PlantDef)> register_plant;
};

void init(engine::Server& server);

}  // namespace farming
