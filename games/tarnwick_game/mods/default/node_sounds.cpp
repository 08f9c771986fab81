/*
 * Gives each material a function that completes a set of node sounds. A sound is chosen in three
 * steps: what the caller passes in wins, then the material's entry, then the general default.
 * `add_node_sounds` fills these slots in `default_`, so it has to run before anything asks for
 * sounds.
 */
#include "default/parts.h"

namespace default_ {
namespace {

struct Entry {
  std::string_view name{};  // "": left to the base function
  double gain = 1;
};
struct Material {
  // Points to the member of `Default` that receives this material's function, so one loop can fill
  // them all.
  Slot<NodeSounds(NodeSounds)> Default::*sounds;
  Entry footstep{}, dig{}, dug{}, place{};
};

constexpr Material kMaterials[] = {
    {&Default::node_sound_stone_defaults, {"default_hard_footstep", 0.2}, {}, {"default_hard_footstep", 1.0}, {}},
    {&Default::node_sound_dirt_defaults,
     {"default_dirt_footstep", 0.25},
     {"default_dig_crumbly", 0.4},
     {"default_dirt_footstep", 1.0},
     {"default_place_node", 1.0}},
    {&Default::node_sound_sand_defaults,
     {"default_sand_footstep", 0.05},
     {},
     {"default_sand_footstep", 0.15},
     {"default_place_node", 1.0}},
    {&Default::node_sound_gravel_defaults,
     {"default_gravel_footstep", 0.25},
     {"default_gravel_dig", 0.35},
     {"default_gravel_dug", 1.0},
     {"default_place_node", 1.0}},
    {&Default::node_sound_wood_defaults,
     {"default_wood_footstep", 0.15},
     {"default_dig_choppy", 0.4},
     {"default_wood_footstep", 1.0},
     {}},
    {&Default::node_sound_leaves_defaults,
     {"default_grass_footstep", 0.45},
     {},
     {"default_grass_footstep", 0.7},
     {"default_place_node", 1.0}},
    {&Default::node_sound_glass_defaults,
     {"default_glass_footstep", 0.3},
     {"default_glass_footstep", 0.5},
     {"default_break_glass", 1.0},
     {}},
    {&Default::node_sound_ice_defaults,
     {"default_ice_footstep", 0.15},
     {"default_ice_dig", 0.5},
     {"default_ice_dug", 0.5},
     {}},
    {&Default::node_sound_metal_defaults,
     {"default_metal_footstep", 0.2},
     {"default_dig_metal", 0.5},
     {"default_dug_metal", 0.5},
     {"default_place_node_metal", 0.5}},
    {&Default::node_sound_water_defaults, {"default_water_footstep", 0.2}, {}, {}, {}},
    {&Default::node_sound_snow_defaults,
     {"default_snow_footstep", 0.2},
     {"default_snow_footstep", 0.3},
     {"default_snow_footstep", 0.3},
     {"default_place_node", 1.0}},
};

// Sets a sound only if it is still missing. This rule alone makes the order of the calls the order
// of precedence.
void fill(std::optional<engine::Sound>& sound, Entry entry) {
  if (!sound && !entry.name.empty()) sound = engine::Sound{std::string(entry.name), entry.gain};
}

}  // namespace

void add_node_sounds(Default& default_) {
  // Supplies no `dig` sound, which stays unset if neither caller nor material gave one.
  default_.node_sound_defaults = [](NodeSounds sounds) {
    if (!sounds.footstep) sounds.footstep = engine::Sound{"", 1};
    fill(sounds.dug, {"default_dug_node", 0.25});
    fill(sounds.place, {"default_place_node_hard", 1.0});
    return sounds;
  };
  // The functions keep references to `material`, which is fine because the table is static, and to
  // `default_`, which must outlive them.
  for (const Material& material : kMaterials)
    default_.*material.sounds = [&default_, &material](NodeSounds sounds) {
      fill(sounds.footstep, material.footstep);
      fill(sounds.dig, material.dig);
      fill(sounds.dug, material.dug);
      fill(sounds.place, material.place);
      // Comes last so that it fills just what is left. Stone called with an empty set gets its own
      // footstep and dug sounds, and `default_place_node_hard` from here. The base is looked up at
      // each call, so a later replacement of it takes effect.
      return default_.node_sound_defaults(std::move(sounds));
    };
}

}  // namespace default_
