/*
 * Registers trunk, planks, leaves and saplings for each kind of tree, and the apple with its
 * marker. register_tree_nodes walks kTrees and picks the matching rows of kSaplings by the trunk's
 * name, so the two tables are tied together by that string. The rest happens later through
 * callbacks: a sapling starts a timer when it is set and asks Default to grow it when that runs
 * out. An apple that grew by itself leaves an invisible marker when dug, and the marker's timer
 * brings the apple back.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::ParamType;
using engine::ParamType2;

/// A kind of tree: trunk, planks, leaves and what its leaves drop.
struct TreeRow {
  // Trunk, planks and leaves are named without the "default:" that register_tree puts in front,
  // whereas the sapling is a full item name.
  std::string_view trunk, trunk_description;
  std::string_view planks, planks_description;
  std::string_view leaves, leaves_description;
  std::string_view simple_leaves;  // texture for plain drawing, or ""
  std::string_view sapling;
  // A higher value means faster work: in tools.cpp the steel axe has 1.40 seconds for rating 2 and
  // 1.00 for rating 3.
  double hardness;  // of `choppy`, and as `flammable`
};

// clang-format off
constexpr TreeRow kTrees[] = {
    {.trunk = "tree", .trunk_description = "Apple Tree", .planks = "wood", .planks_description = "Apple Wood Planks",
     .leaves = "leaves", .leaves_description = "Apple Tree Leaves", .simple_leaves = "default_leaves_simple.png",
     .sapling = "default:sapling", .hardness = 2},
    {.trunk = "jungletree", .trunk_description = "Jungle Tree", .planks = "junglewood",
     .planks_description = "Jungle Wood Planks", .leaves = "jungleleaves", .leaves_description = "Jungle Tree Leaves",
     .simple_leaves = "default_jungleleaves_simple.png", .sapling = "default:junglesapling", .hardness = 2},
    {.trunk = "pine_tree", .trunk_description = "Pine Tree", .planks = "pine_wood",
     .planks_description = "Pine Wood Planks", .leaves = "pine_needles", .leaves_description = "Pine Needles",
     .simple_leaves = "", .sapling = "default:pine_sapling", .hardness = 3},
    {.trunk = "acacia_tree", .trunk_description = "Acacia Tree", .planks = "acacia_wood",
     .planks_description = "Acacia Wood Planks", .leaves = "acacia_leaves", .leaves_description = "Acacia Tree Leaves",
     .simple_leaves = "default_acacia_leaves_simple.png", .sapling = "default:acacia_sapling", .hardness = 2},
    {.trunk = "aspen_tree", .trunk_description = "Aspen Tree", .planks = "aspen_wood",
     .planks_description = "Aspen Wood Planks", .leaves = "aspen_leaves", .leaves_description = "Aspen Tree Leaves",
     .simple_leaves = "", .sapling = "default:aspen_sapling", .hardness = 3},
};
// clang-format on

constexpr engine::Box kNarrow = sixteenths(-4, -8, -4, 4, 7, 4), kSlim = sixteenths(-3, -8, -3, 3, 8, 3);

// The first field must equal a trunk in kTrees, or the sapling is never registered. Two rows may
// share one, as with the jungle tree, though its leaves drop only the sapling named in kTrees. The
// x and z of each first corner equal those of the offset of the same tree's schematic in
// tree_shapes.cpp, so a schematic of another width needs a change in both places.
constexpr SaplingRow kSaplings[] = {
    {"tree", "default:sapling", "Apple Tree Sapling", "default_sapling.png", 2, kNarrow, {-3, 1, -3}, {3, 6, 3}, 4},
    {"jungletree",
     "default:junglesapling",
     "Jungle Tree Sapling",
     "default_junglesapling.png",
     2,
     kNarrow,
     {-2, 1, -2},
     {2, 15, 2},
     4},
    {"jungletree",
     "default:emergent_jungle_sapling",
     "Emergent Jungle Tree Sapling",
     "default_emergent_jungle_sapling.png",
     2,
     kNarrow,
     {-3, -5, -3},
     {3, 31, 3},
     4},
    {"pine_tree",
     "default:pine_sapling",
     "Pine Tree Sapling",
     "default_pine_sapling.png",
     3,
     kNarrow,
     {-2, 1, -2},
     {2, 14, 2},
     4},
    {"acacia_tree",
     "default:acacia_sapling",
     "Acacia Tree Sapling",
     "default_acacia_sapling.png",
     2,
     kNarrow,
     {-4, 1, -4},
     {4, 7, 4},
     4},
    {"aspen_tree",
     "default:aspen_sapling",
     "Aspen Tree Sapling",
     "default_aspen_sapling.png",
     3,
     kSlim,
     {-2, 1, -2},
     {2, 12, 2},
     4},
};

void register_tree(Server& server, Default& default_, const TreeRow& row) {
  const auto& t = default_.get_translator;
  const auto name = [](std::string_view short_name) { return "default:" + std::string(short_name); };
  // Fits place_turned to the signature of on_place, which has no server argument.
  const auto turn = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place_turned(server, std::move(stack), placer, pointed);
  };

  ItemDef trunk{.description = t(row.trunk_description), .groups = "tree=1 oddly_breakable_by_hand=1"};
  trunk.groups.set("choppy", row.hardness);
  trunk.groups.set("flammable", row.hardness);
  trunk.on_place = turn;
  // Top, bottom and sides; the last texture is used for the remaining faces.
  trunk.tiles = {texture(row.trunk, "_top"), texture(row.trunk, "_top"), texture(row.trunk)};
  trunk.paramtype2 = ParamType2::facedir;
  // Keeps cave generation from cutting through trunks.
  trunk.is_ground_content = false;
  trunk.sounds = default_.node_sound_wood_defaults({});
  server.content.register_node(name(row.trunk), std::move(trunk));

  ItemDef planks{.description = t(row.planks_description), .groups = "oddly_breakable_by_hand=2 wood=1"};
  planks.groups.set("choppy", row.hardness);
  planks.groups.set("flammable", row.hardness);
  planks.tiles = {texture(row.planks)};
  planks.paramtype2 = ParamType2::facedir;
  // Planks always go down in the same direction, whichever way the player looks, but facedir still
  // allows turning them afterwards.
  planks.place_param2 = 0;
  planks.is_ground_content = false;
  planks.sounds = default_.node_sound_wood_defaults({});
  server.content.register_node(name(row.planks), std::move(planks));

  // Leaves have fixed ratings and don't use the row's hardness, so all kinds dig and burn alike.
  ItemDef leaves{.description = t(row.leaves_description), .groups = "snappy=3 leafdecay=3 flammable=2 leaves=1"};
  leaves.drawtype = DrawType::allfaces_optional;
  leaves.tiles = {texture(row.leaves)};
  if (!row.simple_leaves.empty()) leaves.special_tiles = {std::string(row.simple_leaves)};
  leaves.waving = 1;
  leaves.paramtype = ParamType::light;
  leaves.is_ground_content = false;
  // At most one entry is given and they are tried in order: a sapling one time in twenty,
  // otherwise the leaves. The second entry has no rarity and so always succeeds, which means it
  // has to stay last.
  leaves.drop = engine::DropList{
      .max_items = 1, .items = {{.items = {std::string(row.sapling)}, .rarity = 20}, {.items = {name(row.leaves)}}}};
  leaves.sounds = default_.node_sound_leaves_defaults({});
  leaves.after_place_node = [&default_](Pos pos, Actor* placer, ItemStack& stack, const Pointed& pointed) {
    return default_.after_place_leaves(pos, placer, stack, pointed);
  };
  server.content.register_node(name(row.leaves), std::move(leaves));
}

// Without leaves in reach the tree is gone, and the marker with it. In light below 11 the marker
// stays and tries again after 200 seconds. The new apple is set without a param2, so it counts as
// grown and will leave a marker when dug in its turn.
void regrow_apple(Server& server, Pos pos) {
  if (!server.world.nearest_node(pos, 1, "default:leaves"))
    server.world.remove_node(pos);
  else if (server.world.light_at(pos) < 11)
    server.world.timer(pos).start(200);
  else
    server.world.set_node(pos, "default:apple");
}

void register_apple(Server& server, Default& default_) {
  constexpr int kPlaced = 1;  // param2 of an apple that didn't grow here
  ItemDef apple{.description = default_.get_translator("Apple"),
                .inventory_image = "default_apple.png",
                .groups = "fleshy=3 dig_immediate=3 flammable=2 leafdecay=3 leafdecay_drop=1 food_apple=1"};
  apple.on_use = server.eat(2);
  apple.drawtype = DrawType::plantlike;
  apple.tiles = {"default_apple.png"};
  apple.paramtype = ParamType::light;
  apple.sunlight_propagates = true;
  apple.walkable = false;
  apple.is_ground_content = false;
  apple.selection_box = engine::fixed_box(sixteenths(-3, -7, -3, 3, 4, 3));
  apple.sounds = default_.node_sound_leaves_defaults({});
  // Sets the node a second time to record in param2 that a player put it there. Returning false
  // lets the item be taken from the stack as usual.
  apple.after_place_node = [&server](Pos pos, Actor*, ItemStack&, const Pointed&) {
    server.world.set_node(pos, "default:apple", kPlaced);
    return false;
  };
  // Works on the node as it was before digging, since the cell is already empty. A placed apple
  // ends here; otherwise a player could start a source of apples by placing one next to leaves. A
  // grown one comes back after 300 to 1500 seconds at the earliest.
  apple.after_dig_node = [&server](Pos pos, const Node& node, const engine::NodeTable&, Actor*) {
    if (node.param2 != 0) return;
    server.world.set_node(pos, "default:apple_mark");
    server.world.timer(pos).start(double(server.random(300, 1500)));
  };
  server.content.register_node("default:apple", std::move(apple));

  ItemDef mark{.description = default_.get_translator("Apple Marker"),
               .inventory_image = "default_apple.png^default_invisible_node_overlay.png",
               .wield_image = "default_apple.png^default_invisible_node_overlay.png",
               .groups = "not_in_creative_inventory=1"};
  mark.drawtype = DrawType::airlike;
  mark.paramtype = ParamType::light;
  mark.sunlight_propagates = true;
  // The marker can't be seen, touched or dug, so to a player the cell looks empty.
  mark.walkable = mark.pointable = mark.diggable = false;
  // Lets players build into the cell as if it were air, which replaces the marker and ends the
  // regrowth there.
  mark.buildable_to = true;
  mark.drop = "";
  // False means that the timer isn't repeated. When it is too dark, regrow_apple has already
  // started a new one itself.
  mark.on_timer = [&server](Pos pos, double) {
    regrow_apple(server, pos);
    return false;
  };
  server.content.register_node("default:apple_mark", std::move(mark));
}

}  // namespace

// Keeps a reference to the row in on_place, so the row must live as long as the node definition.
// The rows of kSaplings do, being static; a temporary would not.
void register_sapling_node(Server& server, Default& default_, const SaplingRow& row) {
  const std::string texture(row.texture);
  ItemDef def{.description = default_.get_translator(row.description),
              .inventory_image = texture,
              .wield_image = texture,
              .groups = "snappy=2 dig_immediate=3 attached_node=1 sapling=1"};
  def.groups.set("flammable", row.flammable);
  def.drawtype = DrawType::plantlike;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.walkable = false;
  def.selection_box = engine::fixed_box(row.selection);
  def.sounds = default_.node_sound_leaves_defaults({});
  // Starts whenever the node is set, by a player or by code, and runs for 300 to 1500 seconds.
  def.on_construct = [&server](Pos pos) { server.world.timer(pos).start(double(server.random(300, 1500))); };
  // Whether the tree really grows is left to grow_sapling. The timer isn't repeated from here, so
  // any further attempt has to be started there.
  def.on_timer = [&default_](Pos pos, double) {
    default_.grow_sapling(pos);
    return false;
  };
  // Placing is left to Default, which gets the sapling's name together with the two corners and
  // the interval from its row.
  def.on_place = [&default_, &row](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return default_.sapling_on_place(std::move(stack), placer, pointed, std::string(row.name), row.from, row.to,
                                     row.interval);
  };
  server.content.register_node(row.name, std::move(def));
}

void register_tree_nodes(Server& server, Default& default_) {
  for (const TreeRow& row : kTrees) {
    register_tree(server, default_, row);
    for (const SaplingRow& sapling : kSaplings)
      if (sapling.kind == row.trunk) register_sapling_node(server, default_, sapling);
    // Comes after register_tree for the same row, which has registered the `default:leaves` that
    // regrow_apple looks for.
    if (row.trunk == "tree") register_apple(server, default_);
  }
}

}  // namespace default_
