// What fire and ice leave behind, and what is built of dragons: scorched and frozen land, dragonstone, dragonhide.
#include "default/default.h"
#include "stairs/stairs.h"
#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

using Sounds = Slot<NodeSounds(NodeSounds)> default_::Default::*;
// Pointers to members, not functions: register_row follows them into the server's Default package
// and calls the slot found there with an empty NodeSounds.
constexpr Sounds kWood = &default_::Default::node_sound_wood_defaults;
constexpr Sounds kStone = &default_::Default::node_sound_stone_defaults;
constexpr Sounds kDirt = &default_::Default::node_sound_dirt_defaults;

// fixed leaves paramtype2 at its default, upright makes the node facedir but places it with param2
// 0, and turned is facedir with its direction left to default_::place_turned.
enum class Placing { fixed, upright, turned };

// Holds views and owns no text. The rows of kNodes point at literals; a row built from local
// strings must not outlive them.
struct NodeRow {
  std::string_view name, description;
  std::string_view texture;  // "": as its name
  std::string_view groups;
  Sounds sounds = kStone;
  Placing placing = Placing::upright;
  // has_stairs is read by register_stairs alone, and that walks kNodes, so it means nothing in a
  // row made elsewhere.
  bool has_top = false, has_stairs = true;
};
constexpr std::string_view kTimber = "tree=1 choppy=2 oddly_breakable_by_hand=1 flammable=2";
constexpr std::string_view kRock = "cracky=1 level=3", kDragonstone = "cracky=1 level=2", kSoil = "crumbly=3 soil=1";

// Filled by position, so a new field of NodeRow belongs at its end or each row here has to change.
// register_nodes and register_stairs both walk this table.
constexpr NodeRow kNodes[] = {
    {"log_scorched", "Scorched Log", "", kTimber, kWood, Placing::turned, true},
    {"log_frozen", "Frozen Log", "", kTimber, kWood, Placing::turned, true},
    {"stone_scorched", "Scorched Stone", "", kRock},
    {"stone_frozen", "Frozen Stone", "", kRock},
    {"soil_scorched", "Scorched Soil", "", kSoil, kDirt, Placing::fixed, false, false},
    {"soil_frozen", "Frozen Soil", "", kSoil, kDirt, Placing::fixed, false, false},
    {"wood_planks_scorched", "Scorched Wood Planks", "", kTimber, kWood, Placing::fixed},
    {"wood_planks_frozen", "Frozen Wood Planks", "", kTimber, kWood, Placing::fixed},
    {"dragonstone_bricks_fire", "Fire Dragonstone Bricks", "", kDragonstone},
    {"dragonstone_block_fire", "Fire Dragonstone Block", "", kDragonstone},
    {"dragonstone_bricks_ice", "Ice Dragonstone Bricks", "", kDragonstone},
    {"dragonstone_block_ice", "Ice Dragonstone Block", "", kDragonstone},
    {"stone_bricks_scorched", "Scorched Stone Brick", "stone_brick_scorched", kRock},
    {"stone_bricks_frozen", "Frozen Stone Brick", "stone_brick_frozen", kRock},
    {"bone_pile_scorched", "Scorched Bone Pile", "", "cracky=3 level=1 flammable=1", kWood, Placing::upright, false,
     false},
    {"bone_pile_frozen", "Frozen Bone Pile", "", "cracky=3 level=1 slippery=1", kWood, Placing::upright, false, false},
};

/// Old names and what they are now; "" is gone.
constexpr std::pair<std::string_view, std::string_view> kOldNames[] = {
    {"dracolily_ice", ""},
    {"dracolily_fire", ""},
    {"growth_essence_ice", ""},
    {"growth_essence_fire", ""},
    {"blood_ice_dragon", ""},
    {"blood_fire_dragon", ""},
    {"manuscript", ""},
    {"frozen_soil", "soil_frozen"},
    {"frozen_stone", "stone_frozen"},
    {"frozen_tree", "log_frozen"},
    {"frozen_wood", "wood_planks_frozen"},
    {"frozen_stone_brick", "stone_bricks_frozen"},
    {"frozen_stone_block", "stone_frozen"},
    {"draconic_steel_forge_ice", "draconic_forge_ice"},
    {"scorched_soil", "soil_scorched"},
    {"scorched_stone", "stone_scorched"},
    {"scorched_tree", "log_scorched"},
    {"scorched_wood", "wood_planks_scorched"},
    {"scorched_stone_brick", "stone_bricks_scorched"},
    {"scorched_stone_block", "stone_scorched"},
    {"draconic_steel_forge_fire", "draconic_forge_fire"},
};

std::string full_name(std::string_view name) { return "wyrmhold:" + std::string(name); }

// The description comes apart from the row, whose own is not read here: table rows pass theirs
// translated, dragonhide passes one put together from two lines.
void register_row(Server& server, const NodeRow& row, std::string description) {
  ItemDef def{.description = std::move(description), .groups = row.groups};
  // The picture may be named otherwise than the node: stone_bricks_scorched is drawn with
  // wyrmhold_stone_brick_scorched.png.
  const std::string texture = "wyrmhold_" + std::string(row.texture.empty() ? row.name : row.texture);
  def.tiles = {texture + ".png"};
  // Two copies go in front of the plain tile, so log_frozen ends with three:
  // wyrmhold_log_frozen_top.png twice, then wyrmhold_log_frozen.png.
  if (row.has_top) def.tiles.insert(def.tiles.begin(), 2, texture + "_top.png");
  // The choice of sounds decides this too: a row with kDirt becomes ground content, which in
  // kNodes are the two soils.
  def.is_ground_content = row.sounds == kDirt;
  def.sounds = (server.packages.get<default_::Default>().*row.sounds)({});
  if (row.placing != Placing::fixed) def.paramtype2 = ParamType2::facedir;
  if (row.placing == Placing::upright) def.place_param2 = 0;
  // The handler keeps a reference to the server, which therefore has to outlive the node's
  // definition.
  if (row.placing == Placing::turned)
    def.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
      return default_::place_turned(server, std::move(stack), placer, pointed);
    };
  server.content.register_node(full_name(row.name), std::move(def));
}

// One block for each colour of the element. The group named after the element lets other code ask
// for any block of that element without knowing its colours.
void register_dragonhide_blocks(Server& server, Element element, const Translator& t) {
  const std::string prefix = "dragonhide_block_" + std::string(word(element)) + "_";
  const std::string groups = std::string(kRock) + " " + std::string(word(element)) + "_dragonhide_block=1";
  for (const Color& color : colors(element)) {
    const std::string name = prefix + std::string(color.name);
    // The element is part of the node's name but not of the picture's, so the pictures are told
    // apart by colour alone.
    const std::string texture = "dragonhide_block_" + std::string(color.name);
    // name, texture and groups are merely viewed by the row; they live until this turn of the loop
    // ends, which is long enough for the call.
    register_row(server, {.name = name, .texture = texture, .groups = groups, .has_top = true},
                 t(correct_name(word(element)) + " Dragonhide Block") + "\n" + infotext(t(correct_name(color.name))));
  }
}

// Does nothing without the stairs package or with register_stairs switched off; when the setting
// is missing it counts as on. Dragonhide gets no stairs here, as it is not in kNodes.
void register_stairs(Server& server) {
  const auto* const stairs = server.packages.find<stairs::Stairs>();
  if (!stairs || !server.settings.get_bool("register_stairs", true)) return;
  for (const NodeRow& row : kNodes) {
    if (!row.has_stairs) continue;
    // The result of find is used unasked, so the rows must have been registered before. Groups,
    // tiles and sounds are then taken from the finished node and can't drift from it.
    const ItemDef& node = *server.content.find(full_name(row.name));
    stairs::StairSetDef set;
    set.subname = row.name;
    set.recipeitem = node.name;
    set.groups = node.groups;
    set.images = node.tiles;
    set.sounds = node.sounds;
    set.description = node.description + " Stairs";
    set.desc_slab = node.description + " Slab";
    set.desc_stair_inner = node.description + " Stairs Inner";
    set.desc_stair_outer = node.description + " Stairs Outer";
    stairs->register_stair_and_slab(set);
  }
}

}  // namespace

// The order matters: nodes first, then stairs, which look those nodes up. The aliases come last
// and lead old names to the new ones.
void register_nodes(Server& server) {
  const Translator t("wyrmhold");
  for (const NodeRow& row : kNodes) register_row(server, row, t(row.description));
  for (const Element element : {Element::fire, Element::ice}) register_dragonhide_blocks(server, element, t);
  register_stairs(server);

  // An empty target is passed on as it is, since full_name would turn it into "wyrmhold:".
  // Otherwise both sides get the prefix: frozen_tree becomes wyrmhold:log_frozen.
  for (const auto& [old, name] : kOldNames)
    server.content.force_alias(full_name(old), name.empty() ? "" : full_name(name));
  // Scale bricks once had a node for each colour; the colours of an element now all end in one
  // stone brick.
  for (const Color& color : kIceColors)
    server.content.force_alias(full_name("ice_scale_brick_") + std::string(color.name), "wyrmhold:stone_bricks_frozen");
  for (const Color& color : kFireColors)
    server.content.force_alias(full_name("fire_scale_brick_") + std::string(color.name),
                               "wyrmhold:stone_bricks_scorched");
}

}  // namespace wyrmhold
