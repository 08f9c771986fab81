/*
 * Registers the stones and soils of the game from two tables. Both loops start from a common base
 * definition, add tiles and sounds, and register the node under the default: prefix. A last step
 * then overrides, by name, the few nodes that a row cannot describe, such as gravel with its
 * chance of flint or the thin layer of snow. That step must follow the loops, since it changes
 * nodes that they have registered. An ordinary new stone or soil needs just a row.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// Values left out mean the plain case: no drop of its own, a texture named after the node, no loss
// to TNT, not carved by caves. The initialisers in the table must keep the order of these fields.
struct StoneRow {
  std::string_view name, description, groups;
  std::string_view drop{};
  std::string_view tile{};  // "" = after the name
  // Zero leaves the TntLoss extension unset.
  double tnt_loss = 0;
  // True for the stones that caves may cut through, such as stone and sandstone; cobble, bricks
  // and blocks stay whole.
  bool ground_content = false;
  bool brick = false;  // turns, but is always placed upright
};

// clang-format off
constexpr StoneRow kStones[] = {
    {.name = "stone", .description = "Stone", .groups = "cracky=3 stone=1", .drop = "default:cobble",
     .ground_content = true},
    {.name = "cobble", .description = "Cobblestone", .groups = "cracky=3 stone=2", .tnt_loss = 4},
    {.name = "stonebrick", .description = "Stone Brick", .groups = "cracky=2 stone=1", .tile = "stone_brick",
     .brick = true},
    {.name = "stone_block", .description = "Stone Block", .groups = "cracky=2 stone=1"},
    {.name = "mossycobble", .description = "Mossy Cobblestone", .groups = "cracky=3 stone=1", .tnt_loss = 4},
    {.name = "desert_stone", .description = "Desert Stone", .groups = "cracky=3 stone=1",
     .drop = "default:desert_cobble", .ground_content = true},
    {.name = "desert_cobble", .description = "Desert Cobblestone", .groups = "cracky=3 stone=2", .tnt_loss = 4},
    {.name = "desert_stonebrick", .description = "Desert Stone Brick", .groups = "cracky=2 stone=1",
     .tile = "desert_stone_brick", .brick = true},
    {.name = "desert_stone_block", .description = "Desert Stone Block", .groups = "cracky=2 stone=1"},
    {.name = "sandstone", .description = "Sandstone", .groups = "crumbly=1 cracky=3", .ground_content = true},
    {.name = "sandstonebrick", .description = "Sandstone Brick", .groups = "cracky=2", .tile = "sandstone_brick",
     .brick = true},
    {.name = "sandstone_block", .description = "Sandstone Block", .groups = "cracky=2"},
    {.name = "desert_sandstone", .description = "Desert Sandstone", .groups = "crumbly=1 cracky=3",
     .ground_content = true},
    {.name = "desert_sandstone_brick", .description = "Desert Sandstone Brick", .groups = "cracky=2", .brick = true},
    {.name = "desert_sandstone_block", .description = "Desert Sandstone Block", .groups = "cracky=2"},
    {.name = "silver_sandstone", .description = "Silver Sandstone", .groups = "crumbly=1 cracky=3",
     .ground_content = true},
    {.name = "silver_sandstone_brick", .description = "Silver Sandstone Brick", .groups = "cracky=2", .brick = true},
    {.name = "silver_sandstone_block", .description = "Silver Sandstone Block", .groups = "cracky=2"},
    {.name = "obsidian", .description = "Obsidian", .groups = "cracky=1 level=2", .ground_content = true},
    {.name = "obsidianbrick", .description = "Obsidian Brick", .groups = "cracky=1 level=2", .tile = "obsidian_brick",
     .brick = true},
    {.name = "obsidian_block", .description = "Obsidian Block", .groups = "cracky=1 level=2"},
};
// clang-format on

using Sounds = Slot<NodeSounds(NodeSounds)> Default::*;
// These point to slots of Default rather than to functions, so the table can be constexpr though
// no Default exists yet. The slot is read when a row is registered, so the function it holds at
// that moment makes the sounds.
constexpr Sounds kDirt = &Default::node_sound_dirt_defaults, kGravel = &Default::node_sound_gravel_defaults,
                 kSand = &Default::node_sound_sand_defaults, kSnow = &Default::node_sound_snow_defaults,
                 kIce = &Default::node_sound_ice_defaults;

/// Covered ground shows a top, the ground itself, and its side: `cover` names the first and the last.
struct SoilRow {
  std::string_view name, description, groups;
  // Several rows may share a ground: snow and the snow block look alike, as do ice and cave ice.
  std::string_view ground;   // its texture
  std::string_view cover{};  // texture of the top; the side is GROUND^COVER_side
  std::string_view drop{};
  // The family of sounds, which need not follow the ground: permafrost with stones sounds like
  // gravel, plain permafrost like dirt.
  Sounds sounds = kDirt;
  std::string_view footstep{};
  // Belongs to footstep and is ignored when that is empty.
  double gain = 0;
  double tnt_loss = 0;
};

// clang-format off
constexpr SoilRow kSoils[] = {
    {.name = "dirt", .description = "Dirt", .groups = "crumbly=3 soil=1", .ground = "dirt", .tnt_loss = 3},
    {.name = "dirt_with_grass", .description = "Dirt with Grass", .groups = "crumbly=3 soil=1 spreading_dirt_type=1",
     .ground = "dirt", .cover = "grass", .drop = "default:dirt", .footstep = "default_grass_footstep", .gain = 0.25},
    {.name = "dirt_with_grass_footsteps", .description = "Dirt with Grass and Footsteps",
     .groups = "crumbly=3 soil=1 not_in_creative_inventory=1", .ground = "dirt", .cover = "grass",
     .drop = "default:dirt", .footstep = "default_grass_footstep", .gain = 0.25},
    {.name = "dirt_with_dry_grass", .description = "Dirt with Savanna Grass",
     .groups = "crumbly=3 soil=1 spreading_dirt_type=1", .ground = "dirt", .cover = "dry_grass", .drop = "default:dirt",
     .footstep = "default_grass_footstep", .gain = 0.4},
    {.name = "dirt_with_snow", .description = "Dirt with Snow",
     .groups = "crumbly=3 soil=1 spreading_dirt_type=1 snowy=1", .ground = "dirt", .cover = "snow",
     .drop = "default:dirt", .footstep = "default_snow_footstep", .gain = 0.2},
    {.name = "dirt_with_rainforest_litter", .description = "Dirt with Rainforest Litter",
     .groups = "crumbly=3 soil=1 spreading_dirt_type=1", .ground = "dirt", .cover = "rainforest_litter",
     .drop = "default:dirt", .footstep = "default_grass_footstep", .gain = 0.4},
    {.name = "dirt_with_coniferous_litter", .description = "Dirt with Coniferous Litter",
     .groups = "crumbly=3 soil=1 spreading_dirt_type=1", .ground = "dirt", .cover = "coniferous_litter",
     .drop = "default:dirt", .footstep = "default_grass_footstep", .gain = 0.4},
    {.name = "dry_dirt", .description = "Savanna Dirt", .groups = "crumbly=3 soil=1", .ground = "dry_dirt",
     .tnt_loss = 3},
    {.name = "dry_dirt_with_dry_grass", .description = "Savanna Dirt with Savanna Grass", .groups = "crumbly=3 soil=1",
     .ground = "dry_dirt", .cover = "dry_grass", .drop = "default:dry_dirt", .footstep = "default_grass_footstep",
     .gain = 0.4},
    {.name = "permafrost", .description = "Permafrost", .groups = "cracky=3", .ground = "permafrost"},
    {.name = "permafrost_with_stones", .description = "Permafrost with Stones", .groups = "cracky=3",
     .ground = "permafrost", .cover = "stones", .sounds = kGravel},
    {.name = "permafrost_with_moss", .description = "Permafrost with Moss", .groups = "cracky=3",
     .ground = "permafrost", .cover = "moss", .footstep = "default_grass_footstep", .gain = 0.25},
    {.name = "sand", .description = "Sand", .groups = "crumbly=3 falling_node=1 sand=1", .ground = "sand",
     .sounds = kSand, .tnt_loss = 2},
    {.name = "desert_sand", .description = "Desert Sand", .groups = "crumbly=3 falling_node=1 sand=1",
     .ground = "desert_sand", .sounds = kSand, .tnt_loss = 2},
    {.name = "silver_sand", .description = "Silver Sand", .groups = "crumbly=3 falling_node=1 sand=1",
     .ground = "silver_sand", .sounds = kSand, .tnt_loss = 2},
    {.name = "gravel", .description = "Gravel", .groups = "crumbly=2 falling_node=1", .ground = "gravel",
     .sounds = kGravel, .tnt_loss = 3},
    {.name = "clay", .description = "Clay", .groups = "crumbly=3", .ground = "clay", .drop = "default:clay_lump 4"},
    {.name = "snow", .description = "Snow", .groups = "crumbly=3 falling_node=1 snowy=1", .ground = "snow",
     .sounds = kSnow, .tnt_loss = 1},
    {.name = "snowblock", .description = "Snow Block", .groups = "crumbly=3 cools_lava=1 snowy=1", .ground = "snow",
     .sounds = kSnow},
    {.name = "ice", .description = "Ice", .groups = "cracky=3 cools_lava=1 slippery=3", .ground = "ice",
     .sounds = kIce},
    {.name = "cave_ice", .description = "Cave Ice",
     .groups = "cracky=3 cools_lava=1 slippery=3 not_in_creative_inventory=1", .ground = "ice", .drop = "default:ice",
     .sounds = kIce},
};
// clang-format on

ItemDef base_def(const Default& default_, std::string_view description, std::string_view groups, std::string_view drop,
                 double tnt_loss) {
  // Shared start of both tables. Tiles and sounds are still missing, and the callers must add them
  // before registering.
  ItemDef def{.description = default_.get_translator(description), .groups = groups};
  // An empty drop leaves the field unset, and a node without a drop of its own drops itself. A
  // count may follow the name, as in clay's "default:clay_lump 4".
  if (!drop.empty()) def.drop = std::string(drop);
  if (tnt_loss > 0) def.extensions.get<TntLoss>().tnt_loss = tnt_loss;
  return def;
}

// Tiles go in the engine's order of top, bottom, sides, and the last one given covers the faces
// that remain. Bare ground thus needs a single tile, and covered ground three. For dirt with grass
// these are the grass, the dirt, and the dirt with default_grass_side.png laid over it.
std::vector<engine::Tile> soil_tiles(const SoilRow& row) {
  const std::string ground = texture(row.ground);
  if (row.cover.empty()) return {ground};
  engine::Tile side(ground + "^default_" + std::string(row.cover) + "_side.png");
  // Just the stones may repeat vertically on the side; the other covers turn that off.
  side.tileable_vertical = row.cover == "stones";
  // Stones are laid over the ground, which shows between them, while any other cover replaces the
  // ground's texture on top.
  const std::string top = row.cover == "stones" ? ground + "^" + texture(row.cover) : texture(row.cover);
  return {top, ground, side};
}

/// Snow lies on the grass below it too.
void cover_with_snow(Server& server, Pos pos) {
  // Only default:dirt_with_grass changes. Dry grass, litter and bare dirt under the snow stay as
  // they are.
  if (server.world.get_node(down(pos)).name == "default:dirt_with_grass")
    server.world.set_node(down(pos), "default:dirt_with_snow");
}

// Each override sets a few fields and keeps the rest as the row gave them, so sounds, groups and
// the like are still changed in the table.
void shape_special_soils(Server& server) {
  auto& content = server.content;
  // Both snow nodes store a copy of this callback. It holds nothing but a reference to the server,
  // so it stays valid after this function has returned.
  const auto snows = [&server](Pos pos) { cover_with_snow(server, pos); };
  // The first tile is the top; bottom and sides stay those of ordinary grass.
  content.override_item("default:dirt_with_grass_footsteps",
                        [](ItemDef& def) { def.tiles[0] = "default_grass.png^default_footprint.png"; });
  content.override_item("default:gravel", [](ItemDef& def) {
    // The entries are tried in order and one item at most is dropped. Flint comes up once in 16
    // digs on average, and gravel, which has no rarity, fills the other 15. With gravel first,
    // flint would never drop.
    def.drop = engine::DropList{.max_items = 1,
                                .items = {{.items = {"default:flint"}, .rarity = 16}, {.items = {"default:gravel"}}}};
  });
  content.override_item("default:snow", [&](ItemDef& def) {
    def.inventory_image = def.wield_image = "default_snowball.png";
    def.drawtype = engine::DrawType::nodebox;
    // From -8 to -4 sixteenths, the layer is a quarter of a node high.
    def.node_box = engine::fixed_box(sixteenths(-8, -8, -8, 8, -4, 8));
    // The solid part ends at -6, half as high as what is seen, so players sink an eighth of a node
    // into the snow.
    def.collision_box = engine::fixed_box(sixteenths(-8, -8, -8, 8, -6, 8));
    def.paramtype = engine::ParamType::light;
    // Building into the snow replaces it, and flowing liquids wash it away.
    def.buildable_to = def.floodable = true;
    def.on_construct = snows;
  });
  // A full block whitens the grass beneath it just as the thin layer does.
  content.override_item("default:snowblock", [&](ItemDef& def) { def.on_construct = snows; });
  // With this paramtype the nodes store light in param1, which plain opaque ground does not need.
  for (const char* ice : {"default:ice", "default:cave_ice"})
    content.override_item(ice, [](ItemDef& def) { def.paramtype = engine::ParamType::light; });
  // Caves don't run through frozen seas; cave ice is the same in ground-content form.
  content.override_item("default:ice", [](ItemDef& def) { def.is_ground_content = false; });
}

}  // namespace

void register_stone_and_soil(Server& server, Default& default_) {
  for (const StoneRow& row : kStones) {
    ItemDef def = base_def(default_, row.description, row.groups, row.drop, row.tnt_loss);
    // stonebrick takes its texture from stone_brick, while stone_block names no tile and uses its
    // own name.
    def.tiles = {texture(row.tile.empty() ? row.name : row.tile)};
    def.is_ground_content = row.ground_content;
    if (row.brick) {
      // With facedir, param2 holds the rotation. The fixed value of 0 keeps placing from taking it
      // from the direction in which the player looks, though the brick can still be turned later.
      def.paramtype2 = engine::ParamType2::facedir;
      def.place_param2 = 0;
    }
    def.sounds = default_.node_sound_stone_defaults({});
    server.content.register_node("default:" + std::string(row.name), std::move(def));
  }
  for (const SoilRow& row : kSoils) {
    ItemDef def = base_def(default_, row.description, row.groups, row.drop, row.tnt_loss);
    def.tiles = soil_tiles(row);
    // Carries just what the row changes. Without a footstep it stays empty and the sound family
    // decides everything.
    NodeSounds own;
    if (!row.footstep.empty()) own.footstep = engine::Sound{std::string(row.footstep), row.gain};
    // Picks the row's slot out of this Default and calls it. For dirt with snow that is the dirt
    // family, given default_snow_footstep at a gain of 0.2.
    def.sounds = (default_.*row.sounds)(own);
    server.content.register_node("default:" + std::string(row.name), std::move(def));
  }
  // Needs every name it overrides to be registered, so it stays last.
  shape_special_soils(server);
}

}  // namespace default_
