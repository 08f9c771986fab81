#include "stairs/stairs.h"

#include "furnex/parts.h"

namespace furnex {

/// Those of plain stone take the place of the base game's, and look like the others.
void register_stairs(Server& server) {
  const Translator t("modern");
  const NodeSounds sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  for (const std::string name : {"stone", "marble", "granite"}) {
    stairs::StairSetDef set;
    set.subname = name;
    set.recipeitem = name == "stone" ? "default:stone" : "furnex:" + name + "_block";
    set.groups = "cracky=3";
    set.images = {"furnex_" + name + "_material.png^[sheet:2x2:0,0"};
    set.description = t(title_of(name) + " Stair");
    set.desc_slab = t(title_of(name) + " Slab");
    set.sounds = sounds;
    set.worldaligntex = true;
    server.packages.get<stairs::Stairs>().register_stair_and_slab(set);
  }
}

}  // namespace furnex
