/*
 * Holds a fixed table of characters and hands it to the characters library, which registers them
 * under this mod's name.
 */
#include "characters/characters.h"
#include "ninvar_mob/ninvar_mob.h"

namespace ninvar_mob {

// Each row gives a name and a label. Only the first sets the third member; the other rows leave it
// at its default.
constexpr characters::Character kCharacters[] = {
    {"naruto", "Spawn Naruto", true}, {"sasuke", "Spawn Sasuke"},       {"sakura", "Spawn Sakura"},
    {"kakashi", "Spawn Kakashi"},     {"hashirama", "Spawn Hashirama"}, {"tobirama", "Spawn Tobirama"},
    {"hiruzen", "Spawn Hiruzen"},     {"minato", "Spawn Minato"},       {"tsunade", "Spawn Tsunade"},
    {"pain", "Spawn Pain"},           {"itachi", "Spawn Itachi"},       {"kisame", "Spawn Kisame"},
    {"deidara", "Spawn Deidara"},     {"sasori", "Spawn Sasori"},       {"shikamaru", "Spawn Shikamaru"},
    {"rocklee", "Spawn Rocklee"},     {"neji", "Spawn Neji"},           {"hinata", "Spawn Hinata"},
    {"gaara", "Spawn Gaara"},
};

// The table has static storage, so it stays valid after this call returns.
void init(engine::Server& server) { characters::register_wanderers(server, "ninvar_mob", kCharacters); }

}  // namespace ninvar_mob
