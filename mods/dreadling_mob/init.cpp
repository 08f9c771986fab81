/*
 * Hands a table of three characters and their spawn egg labels to `characters`, which registers
 * them under this mod's name.
 */
#include "characters/characters.h"
#include "dreadling_mob/dreadling_mob.h"

namespace dreadling_mob {

constexpr characters::Character kCharacters[] = {
    {"granny", "Granny Spawn Egg", true},
    {"mimicer", "Mimicer Spawn Egg", true},
    {"slenderman", "Slenderman Spawn Egg", true},
};

void init(engine::Server& server) { characters::register_stalkers(server, "dreadling_mob", kCharacters); }

}  // namespace dreadling_mob
