/*
 * Holds the tables of packages that are built into the program, with the function that starts each
 * and what it builds on, and the texts the menu shows. The two tables are joined once, on first
 * use, into a list that adds what follows from a row's table: whether it belongs to the base game,
 * and its folder. A new package needs its include, a row in one of the tables and, outside the
 * base game, a text. Apart from that, the source tree is found by walking up from the running
 * program.
 */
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

// The third text names, separated by spaces, the packages that a row builds on. The rows are not
// sorted by that: `fireflies` names `vessels`, which stands further down, so their order must not
// be taken for an order of starting. Rows here name only others of this table, so the base game
// needs nothing from kOthers.
const engine::PackageInfo kBaseGame[] = {
    {"player_api", player_api::init},
    {"default", default_::init},
    {"dungeon_loot", dungeon_loot::init, "default"},
    {"stairs", stairs::init, "default"},
    {"farming", farming::init, "default stairs"},
    {"flowers", flowers::init, "default"},
    {"dye", dye::init},
    {"wool", wool::init, "default dye"},
    {"fireflies", fireflies::init, "default vessels"},
    {"butterflies", butterflies::init, "default flowers fireflies"},
    {"weather", weather::init},
    {"env_sounds", env_sounds::init, "default"},
    {"inventory_pages", inventory_pages::init},
    {"creative", creative::init, "inventory_pages"},
    {"vessels", vessels::init, "default"},
    {"vyr_craftguide", vyr_craftguide::init, "creative"},
    {"spawn", spawn::init, "default"},
    {"screwdriver", screwdriver::init, "default"},
    {"beds", beds::init, "default player_api spawn"},
    {"bones", bones::init, "default"},
    {"bucket", bucket::init, "default"},
    {"sethome", sethome::init, "player_api"},
    {"game_commands", game_commands::init},
    {"map", map::init, "player_api"},
    {"binoculars", binoculars::init, "player_api"},
    {"doors", doors::init, "default"},
    {"keys", keys::init, "default"},
    {"walls", walls::init, "default"},
    {"xpanes", xpanes::init, "default"},
    {"fire", fire::init, "default"},
    {"tnt", tnt::init, "default fire"},
    {"carts", carts::init, "default player_api"},
    {"boats", boats::init, "default player_api"},
};
// These build on the base game and on one another. The last row names its fields, as it sets some
// that the others leave at their defaults and skips the list of needed packages. Neither table
// gives `base`; all_packages fills it in.
const engine::PackageInfo kOthers[] = {
    {"tabrix", tabrix::init, "creative player_api"},
    {"velmora", velmora::init},
    {"ninvar_mob", ninvar_mob::init, "velmora"},
    {"capeforce_mob", capeforce_mob::init, "velmora"},
    {"dreadling_mob", dreadling_mob::init, "velmora"},
    {"furnex", furnex::init, "default player_api beds bucket doors dye flowers stairs vessels wool xpanes"},
    {"critterkit", critterkit::init, "default player_api"},
    {"hamletry", hamletry::init, "default player_api doors beds farming flowers stairs"},
    {"building_sign", building_sign::init, "hamletry"},
    {"gunvale", gunvale::init, "default dye vessels binoculars doors xpanes tnt"},
    {"faunel", faunel::init, "velmora default player_api bucket farming dye wool"},
    {"beastmere", beastmere::init, "critterkit default bucket dye farming flowers stairs vessels walls wool"},
    {"wyrmhold", wyrmhold::init, "default player_api fire stairs velmora"},
    {"skytrove", skytrove::init, "critterkit default doors dye farming stairs walls"},
    {.name = "soloquarry", .init = soloquarry::init, .off = true, .first = true, .generator = "singlenode"},
};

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

// The list is built on the first call and kept until the program ends, so the reference stays good
// and later calls build nothing.
const std::vector<engine::PackageInfo>& all_packages() {
  static const std::vector<engine::PackageInfo> packages = [] {
    std::vector<engine::PackageInfo> all(std::begin(kBaseGame), std::end(kBaseGame));
    // Runs before kOthers is appended, so that only the rows of the base game are marked. The
    // folder below depends on the mark.
    for (engine::PackageInfo& package : all) package.base = true;
    all.insert(all.end(), std::begin(kOthers), std::end(kOthers));
    // `default` gets `games/tarnwick_game/mods/default`, and `furnex` gets `mods/furnex`.
    for (engine::PackageInfo& package : all)
      package.folder =
          engine::SharedName((package.base ? "games/tarnwick_game/mods/" : "mods/") + std::string(package.name)).text();
    return all;
  }();
  return packages;
}

// `tarnwick_game` is a key for the game as a whole, while its single packages, such as `default`,
// have none and get an empty PackageText.
PackageText package_text(std::string_view name) {
  for (const auto& [package, text] : kTexts)
    if (package == name) return text;
  return {};
}

// Takes the path of the running program and goes up until a folder contains this very source file,
// so moving or renaming it would break the search. An empty string means that no such folder was
// found.
std::string source_folder() {
  namespace fs = std::filesystem;
  std::error_code error;
  // When the link can't be read, the path is empty and the loop doesn't start. From
  // /src/build/console it tries that path itself, then /src/build, then /src; the root has no
  // relative part and ends the loop untested.
  for (fs::path at = fs::read_symlink("/proc/self/exe", error); at.has_relative_path(); at = at.parent_path())
    if (fs::exists(at / "app/packages.cpp", error)) return at;
  return {};
}
