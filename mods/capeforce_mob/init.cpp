/*
 * Holds a table of names and egg labels and hands it whole to `characters::register_wanderers`,
 * which makes a walking creature and an egg of each row.
 */
#include "capeforce_mob/capeforce_mob.h"
#include "characters/characters.h"

namespace capeforce_mob {

// The name is also the stem of the image files: "batman" needs batman.png and batman_egg.png. A
// third value of true keeps the egg from being used up in creative mode.
constexpr characters::Character kCharacters[] = {
    {"batman", "Spawn Batman"},
    {"superman", "Spawn Superman"},
    {"wonder_woman", "Spawn Wonder woman"},
    {"flash", "Spawn Flash"},
    {"aquaman", "Spawn Aquaman"},
    {"green_lantern", "Spawn Green lantern"},
    {"cyborg", "Spawn Cyborg"},
    {"shazam", "Spawn Shazam"},
    {"nightwing", "Spawn Nightwing"},
    {"robin", "Spawn Robin"},
    {"ironman", "Spawn Ironman"},
    {"captain_america", "Spawn Captain america"},
    {"thor", "Spawn Thor"},
    {"hulk", "Spawn Hulk"},
    {"spiderman", "Spawn Spiderman"},
    {"black_panther", "Spawn Black Panther", true},
    {"doctor_strange", "Spawn Doctor strange"},
    {"scarlet_witch", "Spawn Scarlet witch"},
    {"captain_marvel", "Spawn Captain Marvel"},
    {"wolverine", "Spawn Wolverine"},
};

void init(engine::Server& server) { characters::register_wanderers(server, "capeforce_mob", kCharacters); }

}  // namespace capeforce_mob
