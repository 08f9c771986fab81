/*
 * Registers bush stems, leaves and saplings from two tables, and the blueberry bush with its cycle
 * of picking and regrowth. Digging leaves with berries puts plain leaves back and starts a timer;
 * when it runs out, grow_berries brings the berries back or, in poor light, waits again. The
 * tables are joined by leaf name, so register_bushes finds a bush's sapling through the leaves it
 * belongs to.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::ParamType;

/// A kind of bush: stem, leaves and what they drop. The blueberry bush has no stem.
struct BushRow {
  // Empty for the blueberry bush; register_bushes takes that as the sign to register the node with
  // berries instead of a stem.
  std::string_view stem, stem_description;
  std::string_view leaves, leaves_description, texture, sapling;
};
constexpr BushRow kBushes[] = {
    {"bush_stem", "Bush Stem", "bush_leaves", "Bush Leaves", "default_leaves_simple.png", "default:bush_sapling"},
    {"", "", "blueberry_bush_leaves", "Blueberry Bush Leaves", "default_blueberry_bush_leaves.png",
     "default:blueberry_bush_sapling"},
    {"acacia_bush_stem", "Acacia Bush Stem", "acacia_bush_leaves", "Acacia Bush Leaves",
     "default_acacia_leaves_simple.png", "default:acacia_bush_sapling"},
    {"pine_bush_stem", "Pine Bush Stem", "pine_bush_needles", "Pine Bush Needles", "default_pine_needles.png",
     "default:pine_bush_sapling"},
};

// Both reach from the floor of the node to 10 sixteenths; the wide one is 8 sixteenths across, the
// thin one 6.
constexpr engine::Box kWide = sixteenths(-4, -8, -4, 4, 2, 4), kThin = sixteenths(-3, -8, -3, 3, 2, 3);
// The first entry of a row must equal a `leaves` name in kBushes. A row that matches none is
// passed over without a message.
constexpr SaplingRow kSaplings[] = {
    {"bush_leaves",
     "default:bush_sapling",
     "Bush Sapling",
     "default_bush_sapling.png",
     2,
     kWide,
     {-1, 0, -1},
     {1, 1, 1},
     2},
    {"blueberry_bush_leaves",
     "default:blueberry_bush_sapling",
     "Blueberry Bush Sapling",
     "default_blueberry_bush_sapling.png",
     2,
     kWide,
     {-1, 0, -1},
     {1, 1, 1},
     2},
    {"acacia_bush_leaves",
     "default:acacia_bush_sapling",
     "Acacia Bush Sapling",
     "default_acacia_bush_sapling.png",
     2,
     kThin,
     {-1, 0, -1},
     {1, 1, 1},
     2},
    {"pine_bush_needles",
     "default:pine_bush_sapling",
     "Pine Bush Sapling",
     "default_pine_bush_sapling.png",
     2,
     kWide,
     {-1, 0, -1},
     {1, 1, 1},
     2},
};

// Shared by plain leaves and leaves with berries. It sets no drop, so each caller adds its own.
ItemDef leaves_def(const Default& default_, std::string_view description, std::string_view texture) {
  ItemDef def{.description = default_.get_translator(description), .groups = "snappy=3 flammable=2 leaves=1"};
  def.drawtype = DrawType::allfaces_optional;
  def.tiles = {std::string(texture)};
  def.paramtype = ParamType::light;
  def.sounds = default_.node_sound_leaves_defaults({});
  return def;
}

void register_berries(Server& server, Default& default_) {
  ItemDef berries = leaves_def(default_, "Blueberry Bush Leaves with Berries",
                               "default_blueberry_bush_leaves.png^default_blueberry_overlay.png");
  // Added to the inherited groups, so that berries can be picked by hand at once.
  berries.groups.set("dig_immediate", 3);
  berries.drop = "default:blueberries";
  berries.after_dig_node = [&server](Pos pos, const Node&, const engine::NodeTable&, Actor*) {
    // The bush isn't used up: leaves take the place of the dug node first, then the timer is
    // started on them, for 300 to 1500 seconds.
    server.world.set_node(pos, "default:blueberry_bush_leaves");
    server.world.timer(pos).start(double(server.random(300, 1500)));
  };
  server.content.register_node("default:blueberry_bush_leaves_with_berries", std::move(berries));
}

void grow_berries(Server& server, Pos pos) {
  // At light 10 the leaves stay and are looked at again after 200 seconds; at 11 the berries
  // appear.
  if (server.world.light_at(pos) < 11)
    server.world.timer(pos).start(200);
  else
    server.world.set_node(pos, "default:blueberry_bush_leaves_with_berries");
}

void register_stem(Server& server, Default& default_, const BushRow& row) {
  // For "bush_stem" this is "default_bush_stem.png", so a stem's texture must be named after its
  // node.
  const std::string texture = "default_" + std::string(row.stem) + ".png";
  ItemDef def{.description = default_.get_translator(row.stem_description),
              .inventory_image = texture,
              .wield_image = texture,
              .groups = "choppy=2 oddly_breakable_by_hand=1 flammable=2"};
  def.drawtype = DrawType::plantlike;
  def.tiles = {texture};
  def.visual_scale = 1.41;
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.selection_box = engine::fixed_box(sixteenths(-7, -8, -7, 7, 8, 7));
  def.sounds = default_.node_sound_wood_defaults({});
  server.content.register_node("default:" + std::string(row.stem), std::move(def));
}

void register_leaves(Server& server, Default& default_, const BushRow& row) {
  const std::string name = "default:" + std::string(row.leaves);
  ItemDef def = leaves_def(default_, row.leaves_description, row.texture);
  // One item at most, tried in order: the sapling comes in one of five cases, otherwise the leaves
  // themselves. The leaves have no rarity and would win each time if they stood first.
  def.drop = engine::DropList{.max_items = 1,
                              .items = {{.items = {std::string(row.sapling)}, .rarity = 5}, {.items = {name}}}};
  def.after_place_node = [&default_](Pos pos, Actor* placer, ItemStack& stack, const Pointed& pointed) {
    return default_.after_place_leaves(pos, placer, stack, pointed);
  };
  // The other leaves get no timer, since grow_berries would turn them into blueberry bushes.
  if (row.leaves == "blueberry_bush_leaves")
    def.on_timer = [&server](Pos pos, double) {
      grow_berries(server, pos);
      // False keeps the engine from repeating the old interval; if it is too dark, grow_berries
      // has set a new one of 200 seconds.
      return false;
    };
  server.content.register_node(name, std::move(def));
}

}  // namespace

void register_bushes(Server& server, Default& default_) {
  for (const BushRow& row : kBushes) {
    if (row.stem.empty())
      register_berries(server, default_);
    else
      register_stem(server, default_, row);
    register_leaves(server, default_, row);
    for (const SaplingRow& sapling : kSaplings)
      if (sapling.kind == row.leaves) register_sapling_node(server, default_, sapling);
  }
}

}  // namespace default_
