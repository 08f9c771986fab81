#pragma once
#include <span>

#include "default/default.h"
#include "skytrove/drawing.h"

// What the lands are made of. Names stand without "skytrove:", nodes of other packages with theirs.
namespace skytrove {

using engine::ItemDef;
using engine::Server;

std::string full_name(std::string_view name);  // "fern" → "skytrove:fern", others as they are
inline std::string picture(std::string_view name) { return "skytrove_" + std::string(name) + ".png"; }
inline std::string translate(std::string_view text) { return engine::Translator("skytrove")(text); }
inline default_::Default& base(Server& server) { return server.packages.get<default_::Default>(); }
/// What a player sets up himself never decays.
inline auto stays_where_placed(Server& server) {
  return [&table = base(server)](Pos pos, engine::Actor* placer, engine::ItemStack& stack,
                                 const engine::Pointed& pointed) {
    return table.after_place_leaves(pos, placer, stack, pointed);
  };
}
/// Wood lies or stands as it is pointed at.
inline auto turned_as_pointed(Server& server) {
  return [&server](engine::ItemStack stack, engine::Actor* placer,
                   const engine::Pointed& pointed) -> std::optional<engine::ItemStack> {
    return default_::place_turned(server, std::move(stack), placer, pointed);
  };
}
/// What leaves and fruit drop: a sapling now and then, else the other thing.
engine::DropList sapling_or(const std::string& sapling, int rarity, const std::string& other);

/// A land that lies on the islands alone.
struct BiomeRow {
  std::string_view name, litter, filler;
  int depth_filler;
  std::string_view riverbed;
  int depth_riverbed;
  double heat, humidity;
  std::string_view dungeon = "default:cobble", dungeon_alt = "default:mossycobble",
                   dungeon_stair = "stairs:stair_cobble";
};
void register_biome(Server& server, const BiomeRow& row);

/// The top of the land: a cover over `soil`, which is left when it is dug.
struct LitterRow {
  std::string_view name, description, soil;
  std::string_view groups = "crumbly=3 soil=1 spreading_dirt_type=1";
  bool drops_soil = true;
};
void register_litter(Server& server, const LitterRow& row);

/// Another ground that shows in the litter.
struct GroundRow {
  std::string_view name, description, texture{}, drop{};  // "" = its own
};
void register_ground(Server& server, const GroundRow& row);

/// What all small plants have in common.
ItemDef small_plant(Server& server, std::string_view name, std::string_view description, engine::Box selection);
/// Plants that spread as flowers do, and ferns, which don't.
struct PlantRow {
  std::string_view name, description;
  double scale = 1;
};
void register_plant(Server& server, const PlantRow& row);
void register_fern(Server& server, const PlantRow& row);

/// Food that hangs in a tree or grows in the ground, and can be set up anywhere.
struct NutRow {
  std::string_view name, description;
  std::string_view texture{};  // "" = its own
  std::string_view more_groups{};
};
void register_nut(Server& server, const NutRow& row);

struct Density {
  double offset, scale, spread;
  int seed, octaves;
  double persistence = 1;
};
/// Single plants on the ground.
struct ScatterRow {
  std::string_view plant, place_on;
  Density density;
  int y_min = 1;
  std::string_view biomes{};  // "" = wherever that ground is
  int param2 = 0;
};
void scatter(Server& server, const ScatterRow& row);
/// Another ground in the place of the litter.
void add_patches(Server& server, std::string_view ground, std::string_view litter, const Density& density);

/// A drawing, and how often it stands in a land. Its lowest layer lies `offset` above the litter.
struct StandRow {
  std::string_view name, schematic;  // the second without its ending
  Drawing (*draw)() = nullptr;       // none: drawn for another row
  double fill = 0;
  int offset = -1, y_min = 1;
};

void place_stand(Server& server, const BiomeRow& land, const StandRow& row);
void place_rocks(Server& server, const BiomeRow& land, const Drawing::Nodes& rock, std::span<const StandRow> rows);
/// Small schematics, unturned, in patches.
void place_clumps(Server& server, const BiomeRow& land, std::string_view name, engine::Schematic clump,
                  const Density& density);

/// A kind of tree with all that is made of its wood. Rows last as long as the game: saplings look them up.
struct TreeRow {
  std::string_view key, land, name;  // "pine", "coldsteppe", "Red Pine"
  std::string_view fruit{};
  int decay_radius = 0;
  std::string_view trunk_description{};  // "" = name and "Trunk"
  bool leaves_as_plants = false;
  double leaves_scale = 1;
  bool winleafdecay = true;
  int sapling_rarity = 50;
  Drawing (*grown)() = nullptr;  // from its sapling
};
void register_tree(Server& server, const TreeRow& row);
/// Once its fruit is registered too: lets its leaves decay, and sets it into the land.
void place_trees(Server& server, const BiomeRow& land, const TreeRow& tree, std::span<const StandRow> rows);

// The lands, each with all that belongs to it.
void register_coldsteppe(Server& server);
void register_paleodesert(Server& server);
void register_giantforests(Server& server);
void register_paleojungle(Server& server);

void register_animals(Server& server);
void register_dyes(Server& server);
void register_doors(Server& server);

}  // namespace skytrove
