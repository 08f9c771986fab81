// Which items stand for others, and what groups are called.
#include "tabrix/parts.h"

namespace tabrix {
namespace {

using namespace engine;

// The item that is shown for a whole group. Groups are looked up by their exact name, so a
// combination such as `color_red,flower` needs a row of its own to be found.
constexpr std::pair<std::string_view, std::string_view> kStereotypes[] = {
    {"dye", "dye:white"},
    {"wool", "wool:white"},
    {"wood", "default:wood"},
    {"tree", "default:tree"},
    {"sand", "default:sand"},
    {"glass", "default:glass"},
    {"stick", "default:stick"},
    {"stone", "default:stone"},
    {"leaves", "default:leaves"},
    {"coal", "default:coal_lump"},
    {"fence", "default:fence_wood"},
    {"vessel", "vessels:glass_bottle"},
    {"flower", "flowers:dandelion_yellow"},
    {"water_bucket", "bucket:bucket_water"},
    {"mesecon_conductor_craftable", "mesecons:wire_00000000_off"},
};

/// By the names of the groups, sorted.
constexpr std::pair<std::string_view, std::string_view> kGroupNames[] = {
    {"dye", "Any dye"},
    {"coal", "Any coal"},
    {"sand", "Any sand"},
    {"tree", "Any tree"},
    {"wool", "Any wool"},
    {"glass", "Any glass"},
    {"stick", "Any stick"},
    {"stone", "Any stone"},
    {"fence", "Any fence"},
    {"carpet", "Any carpet"},
    {"flower", "Any flower"},
    {"leaves", "Any leaves"},
    {"vessel", "Any vessel"},
    {"wood", "Any wood planks"},
    {"mushroom", "Any mushroom"},
    {"color_red,flower", "Any red flower"},
    {"color_blue,flower", "Any blue flower"},
    {"color_black,flower", "Any black flower"},
    {"color_white,flower", "Any white flower"},
    {"color_green,flower", "Any green flower"},
    {"color_orange,flower", "Any orange flower"},
    {"color_yellow,flower", "Any yellow flower"},
    {"color_violet,flower", "Any violet flower"},
    {"color_red,dye", "Any red dye"},
    {"color_blue,dye", "Any blue dye"},
    {"color_grey,dye", "Any grey dye"},
    {"color_pink,dye", "Any pink dye"},
    {"color_cyan,dye", "Any cyan dye"},
    {"color_black,dye", "Any black dye"},
    {"color_white,dye", "Any white dye"},
    {"color_brown,dye", "Any brown dye"},
    {"color_green,dye", "Any green dye"},
    {"color_orange,dye", "Any orange dye"},
    {"color_yellow,dye", "Any yellow dye"},
    {"color_violet,dye", "Any violet dye"},
    {"color_magenta,dye", "Any magenta dye"},
    {"color_dark_grey,dye", "Any dark grey dye"},
    {"color_dark_green,dye", "Any dark green dye"},
};

// These lists are split at blanks. They leave out the word they replace, since the item with that
// word is the one that stands for the rest: no plain `wood` here, no `steel` among the tool
// materials and no `white` among the colors.
constexpr std::string_view kWoods = "acacia_wood aspen_wood junglewood pine_wood";
constexpr std::string_view kToolMaterials = "bronze diamond mese stone wood";
constexpr std::string_view kColors =
    "black blue brown cyan dark_green dark_grey green grey magenta orange pink red violet yellow";
// The pieces are joined into one text, so every line but the last must end in a blank, or two
// names would run together.
constexpr std::string_view kStairMaterials =
    "acacia_wood aspen_wood brick bronzeblock cobble copperblock desert_cobble desert_sandstone "
    "desert_sandstone_block desert_sandstone_brick desert_stone desert_stone_block desert_stonebrick glass "
    "goldblock ice junglewood mossycobble obsidian obsidian_block obsidian_glass obsidianbrick pine_wood "
    "sandstone sandstone_block sandstonebrick silver_sandstone silver_sandstone_block silver_sandstone_brick "
    "snowblock steelblock stone stone_block stonebrick straw tinblock";

/// On the item list one thing stands for all whose names have another word in place of `replace`.
struct CompressionRow {
  // `replace` is a part of the name in `item`, and `by` lists what may stand there instead. From
  // `default:axe_steel`, replacing `steel` by `bronze` gives `default:axe_bronze`.
  std::string_view item, replace, by;
};
// The post light's row replaces the name's whole second half, because the plain light has no word
// for its wood that could be exchanged. Hoes and walls bring short lists of their own instead of
// the shared ones.
constexpr CompressionRow kCompression[] = {
    {"default:wood", "wood", kWoods},
    {"default:fence_wood", "wood", kWoods},
    {"default:fence_rail_wood", "wood", kWoods},
    {"default:mese_post_light", "mese_post_light",
     "mese_post_light_acacia_wood mese_post_light_aspen_wood mese_post_light_junglewood mese_post_light_pine_wood"},
    {"doors:gate_wood_closed", "wood", kWoods},
    {"wool:white", "white", kColors},
    {"dye:white", "white", kColors},
    {"default:axe_steel", "steel", kToolMaterials},
    {"default:pick_steel", "steel", kToolMaterials},
    {"default:shovel_steel", "steel", kToolMaterials},
    {"default:sword_steel", "steel", kToolMaterials},
    {"farming:hoe_steel", "steel", "wood stone"},
    {"stairs:slab_wood", "wood", kStairMaterials},
    {"stairs:stair_wood", "wood", kStairMaterials},
    {"stairs:stair_inner_wood", "wood", kStairMaterials},
    {"stairs:stair_outer_wood", "wood", kStairMaterials},
    {"walls:cobble", "cobble", "desertcobble mossycobble"},
};

/// What looks better than the thing itself when it is turned about.
constexpr ModelAlias kModelAliases[] = {
    {"boats:boat", "boats:boat", true},
    {"carts:cart", "carts:cart", true, "0,0"},
    {"default:chest", "default:chest_open"},
    {"default:chest_locked", "default:chest_locked_open"},
    {"doors:door_wood", "doors:door_wood_a"},
    {"doors:door_glass", "doors:door_glass_a"},
    {"doors:door_obsidian_glass", "doors:door_obsidian_glass_a"},
    {"doors:door_steel", "doors:door_steel_a"},
    {"xpanes:door_steel_bar", "xpanes:door_steel_bar_a"},
};

}  // namespace

// The first match wins and an unlisted group gives an empty view. The views point at constants, so
// callers may keep them.
std::string_view stereotype(std::string_view group) {
  for (const auto& [name, item] : kStereotypes)
    if (name == group) return item;
  return {};
}

// Takes a copy because it sorts it: `flower` and `color_red` in either order become the key
// `color_red,flower`, which reads "Any red flower". A new row must therefore have its groups in
// alphabetical order, joined by commas without blanks, or it is never found. The order of the rows
// themselves doesn't matter.
std::string_view group_name(std::vector<std::string> groups) {
  std::sort(groups.begin(), groups.end());
  const std::string key = join(groups, ",");
  for (const auto& [names, text] : kGroupNames)
    if (names == key) return text;
  // Callers have to deal with an empty text for combinations that have no row.
  return {};
}

// The pointer leads into a constant table, so it stays valid and isn't to be freed; null means
// that the item has no alias.
const ModelAlias* model_alias(std::string_view item) {
  for (const ModelAlias& alias : kModelAliases)
    if (alias.item == item) return &alias;
  return nullptr;
}

// Hands the built-in rows to the package's `compress` slot instead of filling `compress_groups`
// itself, so the slot must have its function before this is called.
void add_compression(Tabrix& tabrix) {
  for (const CompressionRow& row : kCompression)
    tabrix.compress(std::string(row.item), std::string(row.replace), split(row.by, ' '));
}

}  // namespace tabrix
