/*
 * Registers the built-in materials through the slots of the stairs package. Most come from a table
 * in which a row holds all that differs between them, and go in as a full set of four shapes with
 * one texture. The two kinds of glass need separate pictures for the sides of each shape, so their
 * tiles are built from short templates and the four slots are called one by one. The default
 * package must be ready first, because its sound functions are called here and the recipe items
 * carry its prefix.
 */
#include "stairs/parts.h"

namespace stairs {
namespace {

using namespace engine;
using Sounds = Slot<NodeSounds(NodeSounds)> default_::Default::*;

struct MaterialRow {
  // The subname serves twice: it ends the new node's name and, after "default:", names the recipe
  // item. The row for stone thus makes stairs:stair_stone from default:stone.
  std::string_view subname, groups, texture, description;  // "Wooden": stair and slab are named after it
  // A pointer to a member, not a finished set of sounds, so the table can be constant while the
  // function is fetched from the package at run time.
  Sounds sounds;
  // When true, tiles that have no align style of their own get "world". The wood and brick rows
  // leave it false.
  bool worldaligntex = false;
};
// A new row needs an existing item in the default package under the same subname, or its stairs
// miss the properties that are copied from that item.
constexpr MaterialRow kMaterials[] = {
    {"wood", "choppy=2 oddly_breakable_by_hand=2 flammable=2", "default_wood.png", "Wooden",
     &default_::Default::node_sound_wood_defaults},
    {"junglewood", "choppy=2 oddly_breakable_by_hand=2 flammable=2", "default_junglewood.png", "Jungle Wood",
     &default_::Default::node_sound_wood_defaults},
    {"pine_wood", "choppy=3 oddly_breakable_by_hand=2 flammable=3", "default_pine_wood.png", "Pine Wood",
     &default_::Default::node_sound_wood_defaults},
    {"acacia_wood", "choppy=2 oddly_breakable_by_hand=2 flammable=2", "default_acacia_wood.png", "Acacia Wood",
     &default_::Default::node_sound_wood_defaults},
    {"aspen_wood", "choppy=3 oddly_breakable_by_hand=2 flammable=3", "default_aspen_wood.png", "Aspen Wood",
     &default_::Default::node_sound_wood_defaults},
    {"stone", "cracky=3", "default_stone.png", "Stone", &default_::Default::node_sound_stone_defaults, true},
    {"cobble", "cracky=3", "default_cobble.png", "Cobblestone", &default_::Default::node_sound_stone_defaults, true},
    {"mossycobble", "cracky=3", "default_mossycobble.png", "Mossy Cobblestone",
     &default_::Default::node_sound_stone_defaults, true},
    {"stonebrick", "cracky=2", "default_stone_brick.png", "Stone Brick", &default_::Default::node_sound_stone_defaults},
    {"stone_block", "cracky=2", "default_stone_block.png", "Stone Block", &default_::Default::node_sound_stone_defaults,
     true},
    {"desert_stone", "cracky=3", "default_desert_stone.png", "Desert Stone",
     &default_::Default::node_sound_stone_defaults, true},
    {"desert_cobble", "cracky=3", "default_desert_cobble.png", "Desert Cobblestone",
     &default_::Default::node_sound_stone_defaults, true},
    {"desert_stonebrick", "cracky=2", "default_desert_stone_brick.png", "Desert Stone Brick",
     &default_::Default::node_sound_stone_defaults},
    {"desert_stone_block", "cracky=2", "default_desert_stone_block.png", "Desert Stone Block",
     &default_::Default::node_sound_stone_defaults, true},
    {"sandstone", "crumbly=1 cracky=3", "default_sandstone.png", "Sandstone",
     &default_::Default::node_sound_stone_defaults, true},
    {"sandstonebrick", "cracky=2", "default_sandstone_brick.png", "Sandstone Brick",
     &default_::Default::node_sound_stone_defaults},
    {"sandstone_block", "cracky=2", "default_sandstone_block.png", "Sandstone Block",
     &default_::Default::node_sound_stone_defaults, true},
    {"desert_sandstone", "crumbly=1 cracky=3", "default_desert_sandstone.png", "Desert Sandstone",
     &default_::Default::node_sound_stone_defaults, true},
    {"desert_sandstone_brick", "cracky=2", "default_desert_sandstone_brick.png", "Desert Sandstone Brick",
     &default_::Default::node_sound_stone_defaults},
    {"desert_sandstone_block", "cracky=2", "default_desert_sandstone_block.png", "Desert Sandstone Block",
     &default_::Default::node_sound_stone_defaults, true},
    {"silver_sandstone", "crumbly=1 cracky=3", "default_silver_sandstone.png", "Silver Sandstone",
     &default_::Default::node_sound_stone_defaults, true},
    {"silver_sandstone_brick", "cracky=2", "default_silver_sandstone_brick.png", "Silver Sandstone Brick",
     &default_::Default::node_sound_stone_defaults},
    {"silver_sandstone_block", "cracky=2", "default_silver_sandstone_block.png", "Silver Sandstone Block",
     &default_::Default::node_sound_stone_defaults, true},
    {"obsidian", "cracky=1 level=2", "default_obsidian.png", "Obsidian", &default_::Default::node_sound_stone_defaults,
     true},
    {"obsidianbrick", "cracky=1 level=2", "default_obsidian_brick.png", "Obsidian Brick",
     &default_::Default::node_sound_stone_defaults},
    {"obsidian_block", "cracky=1 level=2", "default_obsidian_block.png", "Obsidian Block",
     &default_::Default::node_sound_stone_defaults, true},
    {"brick", "cracky=3", "default_brick.png", "Brick", &default_::Default::node_sound_stone_defaults},
    {"steelblock", "cracky=1 level=2", "default_steel_block.png", "Steel Block",
     &default_::Default::node_sound_metal_defaults, true},
    {"tinblock", "cracky=1 level=2", "default_tin_block.png", "Tin Block",
     &default_::Default::node_sound_metal_defaults, true},
    {"copperblock", "cracky=1 level=2", "default_copper_block.png", "Copper Block",
     &default_::Default::node_sound_metal_defaults, true},
    {"bronzeblock", "cracky=1 level=2", "default_bronze_block.png", "Bronze Block",
     &default_::Default::node_sound_metal_defaults, true},
    {"goldblock", "cracky=1", "default_gold_block.png", "Gold Block", &default_::Default::node_sound_metal_defaults,
     true},
    {"ice", "cracky=3 cools_lava=1 slippery=3", "default_ice.png", "Ice", &default_::Default::node_sound_ice_defaults,
     true},
    {"snowblock", "crumbly=3 cools_lava=1 snowy=1", "default_snow.png", "Snow Block",
     &default_::Default::node_sound_snow_defaults, true},
};

/// Tiles of the glass variants, top bottom right left back front. S is the material's prefix, G its plain texture.
struct GlassRow {
  std::string_view stair, slab, inner, outer;
};
// Words are separated by single spaces, one for each tile. What follows ^ is a texture modifier
// that flips or turns the picture, which lets one side picture serve several faces. The slab names
// three tiles, the other shapes six.
constexpr GlassRow kGlassTiles{
    "S_split G S_stairside^[transformFX S_stairside G S_split",
    "G G S_split",
    "S_stairside^[transformR270 G S_stairside^[transformFX G G S_stairside",
    "S_stairside^[transformR90 G S_outer_stairside S_stairside S_stairside^[transformR90 S_outer_stairside",
};

// Turns one template row into tiles, in the order of its words. For glass, "G" becomes
// default_glass.png and "S_split" becomes stairs_glass_split.png.
std::vector<Tile> glass_tiles(std::string_view row, const std::string& material) {
  std::vector<Tile> tiles;
  for (const std::string& word : split(row, ' ')) {
    // Without a ^ find gives npos, which substr below would reject by throwing; the word's size
    // makes the modifier an empty text instead.
    const size_t end = std::min(word.find('^'), word.size());
    const std::string picture =
        word[0] == 'G' ? "default_" + material + ".png" : "stairs_" + material + word.substr(1, end - 1) + ".png";
    // The modifier goes behind the file ending: "S_stairside^[transformFX" is cut at 11 and gives
    // stairs_glass_stairside.png^[transformFX.
    tiles.emplace_back(picture + word.substr(end));
  }
  return tiles;
}

void register_glass(Stairs& stairs, const Translator& t, const std::string& material, const std::string& description,
                    std::string_view groups, const NodeSounds& sounds) {
  // No burn time is set, so it is looked up from the recipe item for each shape. The sounds given
  // here take the place of that item's own.
  StairDef def{.subname = material, .recipeitem = "default:" + material, .groups = groups, .sounds = sounds};
  // All four calls share one definition. Whatever differs between the shapes has to be set in
  // here, or the value from the call before would remain.
  const auto variant = [&](const auto& registrar, std::string_view tiles, const std::string& name) {
    def.images = glass_tiles(tiles, material);
    def.full_description = t(name);
    // Both texts are set because a stair or slab reads the short description, an inner or outer
    // stair the full one.
    def.description = *def.full_description;
    registrar(def);
  };
  // The words are joined before translation, so the translator gets whole names such as "Inner
  // Obsidian Glass Stair".
  variant(stairs.register_stair, kGlassTiles.stair, description + " Stair");
  variant(stairs.register_slab, kGlassTiles.slab, description + " Slab");
  variant(stairs.register_stair_inner, kGlassTiles.inner, "Inner " + description + " Stair");
  variant(stairs.register_stair_outer, kGlassTiles.outer, "Outer " + description + " Stair");
}

}  // namespace

// Called at the end of the package's setup, when the four single slots and the one for whole sets
// have been filled.
void register_materials(Server& server, Stairs& stairs) {
  const auto& default_table = server.packages.get<default_::Default>();
  const Translator t("stairs");
  for (const MaterialRow& row : kMaterials) {
    // For wood this gives "Wooden Stair", from which the inner and outer names are made by putting
    // a word in front. The slab's name is built separately from the description.
    const std::string stair = std::string(row.description) + " Stair";
    stairs.register_stair_and_slab({{.subname = std::string(row.subname),
                                     .recipeitem = "default:" + std::string(row.subname),
                                     .groups = row.groups,
                                     .images = {std::string(row.texture)},
                                     .description = t(stair),
                                     .sounds = (default_table.*row.sounds)({}),
                                     .worldaligntex = row.worldaligntex},
                                    t(std::string(row.description) + " Slab"),
                                    t("Inner " + stair),
                                    t("Outer " + stair)});
  }
  // Fetched once and handed to both kinds of glass.
  const NodeSounds sounds = default_table.node_sound_glass_defaults({});
  register_glass(stairs, t, "glass", "Glass", "cracky=3 oddly_breakable_by_hand=3", sounds);
  // The material name also selects the pictures, here default_obsidian_glass.png and those that
  // start with stairs_obsidian_glass.
  register_glass(stairs, t, "obsidian_glass", "Obsidian Glass", "cracky=3", sounds);
}

}  // namespace stairs
