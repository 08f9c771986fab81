#include "app/packages.h"

#include <filesystem>

#include "beastmere/beastmere.h"
#include "beds/beds.h"
#include "binoculars/binoculars.h"
#include "boats/boats.h"
#include "bones/bones.h"
#include "bucket/bucket.h"
#include "building_sign/building_sign.h"
#include "butterflies/butterflies.h"
#include "capeforce_mob/capeforce_mob.h"
#include "carts/carts.h"
#include "creative/creative.h"
#include "critterkit/critterkit.h"
#include "default/default.h"
#include "doors/doors.h"
#include "dreadling_mob/dreadling_mob.h"
#include "dungeon_loot/dungeon_loot.h"
#include "dye/dye.h"
#include "env_sounds/env_sounds.h"
#include "farming/farming.h"
#include "faunel/faunel.h"
#include "fire/fire.h"
#include "fireflies/fireflies.h"
#include "flowers/flowers.h"
#include "furnex/furnex.h"
#include "game_commands/game_commands.h"
#include "gunvale/gunvale.h"
#include "hamletry/hamletry.h"
#include "inventory_pages/inventory_pages.h"
#include "keys/keys.h"
#include "map/map.h"
#include "ninvar_mob/ninvar_mob.h"
#include "player_api/player_api.h"
#include "screwdriver/screwdriver.h"
#include "sethome/sethome.h"
#include "skytrove/skytrove.h"
#include "soloquarry/soloquarry.h"
#include "spawn/spawn.h"
#include "stairs/stairs.h"
#include "tabrix/tabrix.h"
#include "tnt/tnt.h"
#include "velmora/velmora.h"
#include "vessels/vessels.h"
#include "vyr_craftguide/vyr_craftguide.h"
#include "walls/walls.h"
#include "weather/weather.h"
#include "wool/wool.h"
#include "wyrmhold/wyrmhold.h"
#include "xpanes/xpanes.h"

namespace {

#define BASE_GAME "games/tarnwick_game/mods/"

// clang-format off
const engine::PackageInfo kPackages[] = {
    {.name = "player_api", .init = player_api::init, .folder = BASE_GAME "player_api", .base = true},
    {.name = "default", .init = default_::init, .folder = BASE_GAME "default", .base = true},
    {.name = "dungeon_loot", .init = dungeon_loot::init, .needs = "default", .folder = BASE_GAME "dungeon_loot",
     .base = true},
    {.name = "stairs", .init = stairs::init, .needs = "default", .folder = BASE_GAME "stairs", .base = true},
    {.name = "farming", .init = farming::init, .needs = "default stairs", .folder = BASE_GAME "farming", .base = true},
    {.name = "flowers", .init = flowers::init, .needs = "default", .folder = BASE_GAME "flowers", .base = true},
    {.name = "dye", .init = dye::init, .folder = BASE_GAME "dye", .base = true},
    {.name = "wool", .init = wool::init, .needs = "default dye", .folder = BASE_GAME "wool", .base = true},
    {.name = "fireflies", .init = fireflies::init, .needs = "default vessels", .folder = BASE_GAME "fireflies",
     .base = true},
    {.name = "butterflies", .init = butterflies::init, .needs = "default flowers fireflies",
     .folder = BASE_GAME "butterflies", .base = true},
    {.name = "weather", .init = weather::init, .folder = BASE_GAME "weather", .base = true},
    {.name = "env_sounds", .init = env_sounds::init, .needs = "default", .folder = BASE_GAME "env_sounds",
     .base = true},
    {.name = "inventory_pages", .init = inventory_pages::init, .folder = BASE_GAME "inventory_pages", .base = true},
    {.name = "creative", .init = creative::init, .needs = "inventory_pages", .folder = BASE_GAME "creative",
     .base = true},
    {.name = "vessels", .init = vessels::init, .needs = "default", .folder = BASE_GAME "vessels", .base = true},
    {.name = "vyr_craftguide", .init = vyr_craftguide::init, .needs = "creative", .folder = BASE_GAME "vyr_craftguide",
     .base = true},
    {.name = "spawn", .init = spawn::init, .needs = "default", .folder = BASE_GAME "spawn", .base = true},
    {.name = "screwdriver", .init = screwdriver::init, .needs = "default", .folder = BASE_GAME "screwdriver",
     .base = true},
    {.name = "beds", .init = beds::init, .needs = "default player_api spawn", .folder = BASE_GAME "beds", .base = true},
    {.name = "bones", .init = bones::init, .needs = "default", .folder = BASE_GAME "bones", .base = true},
    {.name = "bucket", .init = bucket::init, .needs = "default", .folder = BASE_GAME "bucket", .base = true},
    {.name = "sethome", .init = sethome::init, .needs = "player_api", .folder = BASE_GAME "sethome", .base = true},
    {.name = "game_commands", .init = game_commands::init, .folder = BASE_GAME "game_commands", .base = true},
    {.name = "map", .init = map::init, .needs = "player_api", .folder = BASE_GAME "map", .base = true},
    {.name = "binoculars", .init = binoculars::init, .needs = "player_api", .folder = BASE_GAME "binoculars",
     .base = true},
    {.name = "doors", .init = doors::init, .needs = "default", .folder = BASE_GAME "doors", .base = true},
    {.name = "keys", .init = keys::init, .needs = "default", .folder = BASE_GAME "keys", .base = true},
    {.name = "walls", .init = walls::init, .needs = "default", .folder = BASE_GAME "walls", .base = true},
    {.name = "xpanes", .init = xpanes::init, .needs = "default", .folder = BASE_GAME "xpanes", .base = true},
    {.name = "fire", .init = fire::init, .needs = "default", .folder = BASE_GAME "fire", .base = true},
    {.name = "tnt", .init = tnt::init, .needs = "default fire", .folder = BASE_GAME "tnt", .base = true},
    {.name = "carts", .init = carts::init, .needs = "default player_api", .folder = BASE_GAME "carts", .base = true},
    {.name = "boats", .init = boats::init, .needs = "default player_api", .folder = BASE_GAME "boats", .base = true},
    {.name = "tabrix", .init = tabrix::init, .needs = "creative player_api", .folder = "mods/tabrix"},
    {.name = "velmora", .init = velmora::init, .folder = "mods/velmora"},
    {.name = "ninvar_mob", .init = ninvar_mob::init, .needs = "velmora", .folder = "mods/ninvar_mob"},
    {.name = "capeforce_mob", .init = capeforce_mob::init, .needs = "velmora", .folder = "mods/capeforce_mob"},
    {.name = "dreadling_mob", .init = dreadling_mob::init, .needs = "velmora", .folder = "mods/dreadling_mob"},
    {.name = "furnex", .init = furnex::init,
     .needs = "default player_api beds bucket doors dye flowers stairs vessels wool xpanes", .folder = "mods/furnex"},
    {.name = "critterkit", .init = critterkit::init, .needs = "default player_api", .folder = "mods/critterkit"},
    {.name = "hamletry", .init = hamletry::init, .needs = "default player_api doors beds farming flowers stairs",
     .folder = "mods/hamletry"},
    {.name = "building_sign", .init = building_sign::init, .needs = "hamletry", .folder = "mods/building_sign"},
    {.name = "gunvale", .init = gunvale::init, .needs = "default dye vessels binoculars doors xpanes tnt",
     .folder = "mods/gunvale"},
    {.name = "faunel", .init = faunel::init, .needs = "velmora default player_api bucket farming dye wool",
     .folder = "mods/faunel"},
    {.name = "beastmere", .init = beastmere::init,
     .needs = "critterkit default bucket dye farming flowers stairs vessels walls wool", .folder = "mods/beastmere"},
    {.name = "wyrmhold", .init = wyrmhold::init, .needs = "default player_api fire stairs velmora",
     .folder = "mods/wyrmhold"},
    {.name = "skytrove", .init = skytrove::init, .needs = "critterkit default doors dye farming stairs walls",
     .folder = "mods/skytrove"},
    {.name = "soloquarry", .init = soloquarry::init, .folder = "mods/soloquarry", .off = true, .first = true,
     .generator = "singlenode"},
};
// clang-format on

#undef BASE_GAME

/// For the menu: the game, and each package outside it.
// clang-format off
constexpr std::pair<std::string_view, PackageText> kTexts[] = {
    {"tarnwick_game", {"Tarnwick Game", "Dig, build, craft and farm, from the first tree to a house with a bed."}},
    {"tabrix", {"Tabrix", "One screen for all you carry, your backpack and waypoints, and how everything is made."}},
    {"velmora", {"Velmora", "The bodies and minds of creatures, which other packages bring."}},
    {"ninvar_mob", {"Ninvar Mob", "Nineteen anime figures hatch from eggs and walk the land without rest."}},
    {"capeforce_mob", {"Capeforce Mob", "Twenty superheroes hatch from eggs. Nothing brings them down."}},
    {"dreadling_mob", {"Dreadling Mob", "Three that hunt you. Hatch them only if you can run."}},
    {"furnex",
     {"Furnex", "A whole house: kitchens, baths, sofas, beds, lamps and doors, and drawers that keep your things."}},
    {"critterkit",
     {"Critterkit", "Creatures that graze, hunt and breed, and what it takes to win, catch and ride them."}},
    {"hamletry", {"Hamletry", "Villagers who cut wood, farm, build houses and go home at night."}},
    {"building_sign", {"Building Sign", "A sign that says whose house this is."}},
    {"gunvale", {"Gunvale", "Guns, lasers, rockets and grenades: make them, load them, and get better with them."}},
    {"faunel", {"Faunel", "Animals of farm and forest: feed, breed, ride and tame them, or run."}},
    {"beastmere",
     {"Beastmere", "Ninety wild animals, from the ant to the elephant, and what hunters make of them."}},
    {"wyrmhold",
     {"Wyrmhold", "Dragons that sleep until you wake them, and dragons that you raise, fly and fight with."}},
    {"skytrove", {"Skytrove", "Above the clouds lie lands with giant trees, where mammoths and dinosaurs live."}},
    {"soloquarry", {"Soloquarry", "You live on a single block in the air, and every half minute a thing falls on it."}},
};
// clang-format on

}  // namespace

const std::vector<engine::PackageInfo>& all_packages() {
  static const std::vector<engine::PackageInfo> packages(std::begin(kPackages), std::end(kPackages));
  return packages;
}

PackageText package_text(std::string_view name) {
  for (const auto& [package, text] : kTexts)
    if (package == name) return text;
  return {};
}

std::string source_folder() {
  namespace fs = std::filesystem;
  std::error_code error;
  for (fs::path at = fs::read_symlink("/proc/self/exe", error); at.has_relative_path(); at = at.parent_path())
    if (fs::exists(at / "app/packages.cpp", error)) return at;
  return {};
}
