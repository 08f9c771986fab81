/*
 * Turns the rows of the land tables into engine registrations: biomes, ground, small plants, and
 * the decorations that spread them. Short names get the mod's prefix on the way, while names of
 * other mods' nodes pass unchanged. Plants, ferns and nuts start from one common definition and
 * then override parts of it. Decorations come in two kinds: single nodes spread by noise, and
 * schematics, which are registered under a file name that the decoration then refers to.
 */
#include "skytrove/parts.h"

namespace skytrove {
namespace {

using engine::ParamType;

// The lower bound is for biomes only; decorations bring their own. A decoration tied to one of
// these biomes still cannot appear below 1000, as its biome does not reach there.
constexpr int kLowest = 1000, kHighest = 31000;
// Above this height the litter stays plain, because add_patches stops here while biomes and other
// decorations go on to kHighest.
constexpr int kHighestPatch = 3100;

// One spread serves all three axes, so patches are not stretched in any direction. Rows with equal
// values get the same noise and therefore thicken and thin out in the same places.
engine::NoiseSpec noise(const Density& d) {
  return {.offset = d.offset,
          .scale = d.scale,
          .spread = {d.spread, d.spread, d.spread},
          .seed = d.seed,
          .octaves = d.octaves,
          .persistence = d.persistence};
}

}  // namespace

// "puzzlegrass" becomes "skytrove:puzzlegrass", while "default:dirt" stays as it is. An empty name
// would become a bare "skytrove:", so optional names are tested before they come here.
std::string full_name(std::string_view name) {
  return name.find(':') == name.npos ? "skytrove:" + std::string(name) : std::string(name);
}

// Only the biome's name and its litter are completed with the prefix. Filler, riverbed and dungeon
// nodes are passed as written, so a row must give them in full. The litter is one node deep, which
// is why add_patches can change the ground by replacing a single node.
void register_biome(Server& server, const BiomeRow& row) {
  const auto text = [](std::string_view name) { return std::string(name); };
  server.content.register_biome({.name = full_name(row.name),
                                 .node_top = full_name(row.litter),
                                 .depth_top = 1,
                                 .node_filler = text(row.filler),
                                 .depth_filler = row.depth_filler,
                                 .node_riverbed = text(row.riverbed),
                                 .depth_riverbed = row.depth_riverbed,
                                 .node_dungeon = text(row.dungeon),
                                 .node_dungeon_alt = text(row.dungeon_alt),
                                 .node_dungeon_stair = text(row.dungeon_stair),
                                 .y_min = kLowest,
                                 .y_max = kHighest,
                                 .heat_point = row.heat,
                                 .humidity_point = row.humidity});
}

void register_litter(Server& server, const LitterRow& row) {
  // The soil's texture is derived from its node name: "default:dirt" gives "default_dirt.png".
  // This works only for soils whose texture follows that pattern.
  const std::string soil = engine::replace_all(std::string(row.soil), ":", "_") + ".png";
  ItemDef def{.description = translate(row.description), .groups = row.groups};
  // The litter's edge is laid over the soil's texture, so the side blends into the filler below.
  // As that edge belongs at the top, the side must not be tiled vertically.
  engine::Tile side(soil + "^" + picture(std::string(row.name) + "_side"));
  side.tileable_vertical = false;
  def.tiles = {picture(row.name), soil, side};
  // Without a drop the node yields itself, which is what a row gets by setting drops_soil to
  // false.
  if (row.drops_soil) def.drop = std::string(row.soil);
  def.sounds = base(server).node_sound_dirt_defaults({.footstep = engine::Sound{"default_grass_footstep", 0.25}});
  server.content.register_node(full_name(row.name), std::move(def));
}

void register_ground(Server& server, const GroundRow& row) {
  ItemDef def{.description = translate(row.description), .groups = "crumbly=3 soil=1"};
  def.tiles = {picture(row.texture.empty() ? row.name : row.texture)};
  // An empty drop is left unset, so that the ground drops itself.
  if (!row.drop.empty()) def.drop = full_name(row.drop);
  def.sounds = base(server).node_sound_dirt_defaults({});
  server.content.register_node(full_name(row.name), std::move(def));
}

// The common start for plants that let light through and can be walked through. It sets no groups,
// and a node without them cannot be dug in the usual way, so the caller has to add them. Whatever
// a caller changes, such as the drawtype, must be set after this call.
ItemDef small_plant(Server& server, std::string_view name, std::string_view description, engine::Box selection) {
  const std::string texture = picture(name);
  ItemDef def{.description = translate(description), .inventory_image = texture, .wield_image = texture};
  def.drawtype = engine::DrawType::plantlike;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.walkable = false;
  def.selection_box = engine::fixed_box(selection);
  def.sounds = base(server).node_sound_leaves_defaults({});
  return def;
}

void register_plant(Server& server, const PlantRow& row) {
  ItemDef def = small_plant(server, row.name, row.description, default_::sixteenths(-4, -8, -4, 4, 0, 4));
  def.groups = "snappy=3 flower=1 flora=1 attached_node=1 flammable=1 beautiflowers=1";
  def.waving = 1;
  def.visual_scale = row.scale;
  // Lets a player build straight into the plant's place without digging it first.
  def.buildable_to = true;
  server.content.register_node(full_name(row.name), std::move(def));
}

void register_fern(Server& server, const PlantRow& row) {
  ItemDef def = small_plant(server, row.name, row.description, default_::sixteenths(-6, -8, -6, 6, 4, 6));
  def.groups = "snappy=3 flammable=3 attached_node=1";
  def.waving = 1;
  def.visual_scale = row.scale;
  def.paramtype2 = engine::ParamType2::meshoptions;
  // Under meshoptions param2 selects the plant's mesh. This value matches the param2 in the fern
  // rows, so ferns placed by hand look like those that grew with the land.
  def.place_param2 = 4;
  def.buildable_to = true;
  server.content.register_node(full_name(row.name), std::move(def));
}

void register_nut(Server& server, const NutRow& row) {
  ItemDef def = small_plant(server, row.texture.empty() ? row.name : row.texture, row.description,
                            {-0.31, -0.5, -0.31, 0.31, 0.5, 0.31});
  // The text ends in a space so that the row's extra groups can follow directly; without it the
  // last group and the first extra one would run together.
  def.groups = "fleshy=3 dig_immediate=3 flammable=2 leafdecay=1 leafdecay_drop=1 " + std::string(row.more_groups);
  def.drawtype = engine::DrawType::torchlike;
  def.on_use = server.eat(2);
  def.after_place_node = stays_where_placed(server);
  server.content.register_node(full_name(row.name), std::move(def));
}

void scatter(Server& server, const ScatterRow& row) {
  engine::DecorationDef def{.name = full_name(row.plant),
                            .place_on = row.place_on,
                            .noise_params = noise(row.density),
                            .y_min = row.y_min,
                            .y_max = kHighest,
                            .decoration = full_name(row.plant),
                            .param2 = row.param2};
  // A row without biomes is bound by its ground alone and grows wherever that litter lies.
  if (!row.biomes.empty()) def.biomes = row.biomes;
  server.content.register_decoration(std::move(def));
}

// An offset of -1 moves the decoration from above the litter into the litter's own node. Placement
// must be forced, because otherwise a decoration does not replace solid ground.
void add_patches(Server& server, std::string_view ground, std::string_view litter, const Density& density) {
  server.content.register_decoration({.place_on = full_name(litter),
                                      .noise_params = noise(density),
                                      .y_min = 0,
                                      .y_max = kHighestPatch,
                                      .place_offset_y = -1,
                                      .force_placement = true,
                                      .decoration = full_name(ground)});
}

// Both horizontal axes are centred so that a random rotation turns the shape about its middle and
// not about a corner. The schematic must be registered under the same name with ".schem" added.
void place_stand(Server& server, const BiomeRow& land, const StandRow& row) {
  server.content.register_decoration({.name = full_name(row.name),
                                      .deco_type = engine::DecorationType::schematic,
                                      .place_on = full_name(land.litter),
                                      .fill_ratio = row.fill,
                                      .biomes = engine::NameList(full_name(land.name)),
                                      .y_min = row.y_min,
                                      .y_max = kHighest,
                                      .place_offset_y = row.offset,
                                      .place_center_x = true,
                                      .place_center_z = true,
                                      .schematic = std::string(row.schematic) + ".schem",
                                      .rotation = engine::Rotation::random});
}

void place_rocks(Server& server, const BiomeRow& land, const Drawing::Nodes& rock, std::span<const StandRow> rows) {
  for (const StandRow& row : rows) {
    // A row without a drawing reuses a schematic registered elsewhere under that name. Where there
    // is a drawing, it is registered before the stand that refers to it.
    if (row.draw)
      server.content.register_schematic(std::string(row.schematic) + ".schem", row.draw().in_new_land(rock, 0));
    place_stand(server, land, row);
  }
}

void place_clumps(Server& server, const BiomeRow& land, std::string_view name, engine::Schematic clump,
                  const Density& density) {
  // The file name takes the name as given, so it should come without a prefix; "puzzlegrass_patch"
  // gives "skytrove_puzzlegrass_patch.schem".
  const std::string file = "skytrove_" + std::string(name) + ".schem";
  server.content.register_schematic(file, std::move(clump));
  server.content.register_decoration({.name = full_name(name),
                                      .deco_type = engine::DecorationType::schematic,
                                      .place_on = full_name(land.litter),
                                      .noise_params = noise(density),
                                      .biomes = engine::NameList(full_name(land.name)),
                                      .y_min = 1,
                                      .y_max = kHighest,
                                      .schematic = file});
}

}  // namespace skytrove
