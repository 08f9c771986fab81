/*
 * Declares what the animal sources of this package share: lists of names for the rows of their
 * tables, and the way from such a row to a registered creature. A source file keeps its animals in
 * a table of critterkit::Animal and passes it to add_all, or to add with a mob type of its own.
 * Both end in the same steps, which fill a mob from the row, trim its drops and register it under
 * the package's prefix. The register functions below are the entry points of those sources.
 */
#pragma once
// Wild animals and the termites, with all that they leave.
#include <cmath>
#include <span>
#include <string_view>

#include "critterkit/collection.h"
#include "default/default.h"

namespace beastmere {

// Lists that many animals share.
inline constexpr std::string_view
    kTurf = "group:grass group:normal_grass",
    kGrass =
        "default:grass_1 default:grass_2 default:grass_3 default:grass_4 default:grass_5 default:dry_grass_1 "
        "default:dry_grass_2 default:dry_grass_3 default:marram_grass_1 default:marram_grass_2 "
        "default:marram_grass_3 group:grass group:normal_grass",
    kMeat =
        "beastmere:chicken_raw beastmere:pork_raw beastmere:rabbit_raw beastmere:raw_athropod beastmere:rawfish "
        "beastmere:whalemeat_raw skytrove:largemammalraw skytrove:ornithischiaraw skytrove:sauropodraw "
        "skytrove:theropodraw critterkit:meat_raw critterkit:meatblock_raw",
    kInsects =
        "beastmere:ant beastmere:anteggs_raw beastmere:bugice beastmere:cockroach beastmere:fishfood "
        "beastmere:notoptera beastmere:termite beastmere:termitequeen",
    kHuntersAnywhere =
        "beastmere:bear beastmere:crocodile beastmere:tiger beastmere:spider beastmere:spidermale beastmere:shark "
        "beastmere:hyena beastmere:kobra beastmere:monitor beastmere:snowleopard beastmere:volverine "
        "skytrove:deinotherium skytrove:carnotaurus skytrove:lycaenops skytrove:smilodon skytrove:tyrannosaurus "
        "skytrove:velociraptor beastmere:divingbeetle beastmere:scorpion",
    kHuntersOfTheNorth = "beastmere:polarbear beastmere:leopardseal beastmere:stellerseagle",
    kOtherHunters = "beastmere:wolf beastmere:panda beastmere:stingray",
    kWater = "default:water_source default:river_water_source default:water_flowing default:river_water_flowing",
    kCalmWater = "default:water_source default:river_water_source default:water_flowing",
    kShrubs =
        "beastmere:beastmere_tundrashrub1 beastmere:beastmere_tundrashrub2 beastmere:beastmere_tundrashrub3 "
        "beastmere:beastmere_tundrashrub4",
    kAllShrubs =
        "beastmere:beastmere_tundrashrub5 beastmere:beastmere_tundrashrub1 beastmere:beastmere_tundrashrub2 "
        "beastmere:beastmere_tundrashrub3 beastmere:beastmere_tundrashrub4";
// Names joins several lists, each a text of names divided by spaces, so the groups need not be
// written out again. The first is for animals that run from hunters but bear people near them,
// such as the goose, and the second adds "player" for the shy ones, such as the robin.
inline constexpr engine::Names kHunters{kHuntersAnywhere, kHuntersOfTheNorth, kOtherHunters},
    kHuntersAndPlayers{kHuntersAnywhere, kHuntersOfTheNorth, kOtherHunters, "player"};
// Names no sound at all, for rows such as those of the puffin and the nandu.
inline constexpr critterkit::Sounds kSilent{};

// Gives the whole default package and not just its sounds. The reference points into the server's
// packages, so it must not be kept longer than the server.
inline const default_::Default& sounds(const engine::Server& server) {
  return server.packages.get<default_::Default>();
}

/// Registers an animal. Where trophies are off it leaves no body.
template <class T = critterkit::Mob>
void add(engine::Server& server, const critterkit::Animal& animal, T mob = {}) {
  // This has to come first, since the drops examined below are filled in from the row.
  critterkit::describe(server, mob, "beastmere", animal);
  // Looks at the last drop alone, so a row must put its corpse at the end of its drops. The owl
  // then keeps two of its three. Taking first() shortens the view and leaves the shared table as
  // it is.
  if (!server.settings.get_bool("beastmere.trophies", true) && !mob.drops.empty() &&
      mob.drops.back().name.ends_with("corpse"))
    mob.drops = mob.drops.first(mob.drops.size() - 1);
  // The mob is moved away here and must not be read afterwards, which is why settle gets the row
  // instead.
  critterkit::register_mob(server, "beastmere:" + std::string(animal.name), std::move(mob));
  critterkit::settle(server, "beastmere", animal);
}
// Each row starts from a fresh plain Mob. Kinds with behaviour of their own call add themselves,
// as the laying birds do with Layer.
inline void add_all(engine::Server& server, std::span<const critterkit::Animal> animals) {
  for (const critterkit::Animal& animal : animals) add(server, animal);
}
/// Something that animals shoot or throw: it strikes players and creatures, and leaves nothing.
void add_shot(engine::Server& server, std::string_view name, double damage, double velocity);

void init(engine::Server& server);

// The package's other files
void register_grazers(engine::Server& server);
void register_yak(engine::Server& server);
void register_mammals(engine::Server& server);
void register_birds(engine::Server& server);
// Also registers the raw birdmeat and the feathers that the rows in register_birds drop, so those
// birds depend on it.
void register_eggs(engine::Server& server);
void register_swimmers(engine::Server& server);
void register_insects(engine::Server& server);
void register_reptiles(engine::Server& server);
void register_termites(engine::Server& server);
void register_shrubs(engine::Server& server);
void register_trophies(engine::Server& server);

}  // namespace beastmere
