/*
 * Turns a TreeRow into a kind of tree that can be felled, built with, planted and found in the
 * land. register_tree registers the nodes first and then what is built of them; place_trees adds
 * the decay rule and sets the drawings into the land. Both make a Kind from the row, so that node
 * names and pictures agree everywhere. Later the sapling's timer calls grow, which puts the row's
 * drawing in its place. The callbacks keep references to the server and the row, so both must
 * outlive the nodes.
 */
#include "doors/doors.h"
#include "skytrove/parts.h"
#include "stairs/stairs.h"

namespace skytrove {
namespace {

using engine::Actor;
using engine::ItemStack;
using engine::Pointed;

/// Names, pictures and texts of one kind.
struct Kind {
  // Stays the first member: stem is initialised from it, and members are initialised in the order
  // of their declaration. The row is only borrowed and must outlive the Kind.
  const TreeRow& row;
  // "paleojungle" and "clubmoss" give "paleojungle_clubmoss", so node("trunk") is
  // "skytrove:paleojungle_clubmoss_trunk" and image("trunk") is
  // "skytrove_paleojungle_clubmoss_trunk.png".
  std::string stem = std::string(row.land) + "_" + std::string(row.key);
  std::string node(std::string_view part) const { return "skytrove:" + stem + "_" + std::string(part); }
  std::string image(std::string_view part) const { return picture(stem + "_" + std::string(part)); }
  std::string text(std::string_view what) const { return translate(std::string(row.name) + " " + std::string(what)); }
  // A kind without fruit keeps an empty name here, by which place_trees knows to leave it out of
  // the decay rule.
  Drawing::Nodes drawn() const {
    return {node("trunk"), node("leaves"), row.fruit.empty() ? "" : full_name(row.fruit)};
  }
};

/// Grows where there is soil and light, and else tries again later.
void grow(Server& server, Pos pos, const TreeRow& row) {
  // The next try comes after 4 to 10 minutes. The timer does not repeat by itself, so without this
  // start the sapling would stay small for good.
  if (!base(server).can_grow(pos)) return server.world.timer(pos).start(double(server.random(240, 600)));
  const Drawing tree = row.grown();
  server.world.remove_node(pos);
  // Taking the foot away from the position shifts the whole drawing, so that its foot stands where
  // the sapling was.
  server.world.place_schematic(pos - tree.foot(), tree.grown(Kind{row}.drawn()));
}

void register_nodes(Server& server, const Kind& kind) {
  const TreeRow& row = kind.row;
  const default_::Default& table = base(server);

  ItemDef trunk{.description = row.trunk_description.empty() ? kind.text("Trunk") : translate(row.trunk_description),
                .groups = "tree=1 choppy=2 oddly_breakable_by_hand=1 flammable=2"};
  trunk.on_place = turned_as_pointed(server);
  // Top, bottom and sides: the last picture serves all faces that have none of their own.
  trunk.tiles = {kind.image("trunk_top"), kind.image("trunk_top"), kind.image("trunk")};
  trunk.paramtype2 = engine::ParamType2::facedir;
  trunk.sounds = table.node_sound_wood_defaults({});
  server.content.register_node(kind.node("trunk"), std::move(trunk));

  ItemDef wood{.description = kind.text("Wood"), .groups = "wood=1 choppy=2 oddly_breakable_by_hand=1 flammable=3"};
  wood.tiles = {kind.image("wood")};
  wood.is_ground_content = false;
  wood.sounds = table.node_sound_wood_defaults({});
  server.content.register_node(kind.node("wood"), std::move(wood));
  server.hooks.register_craft(engine::shaped(kind.node("wood") + " 4", kind.node("trunk")));

  ItemDef leaves{.description = kind.text("Leaves"), .groups = "snappy=3 leafdecay=3 flammable=2 leaves=1"};
  if (row.winleafdecay) leaves.groups.set("winleafdecay", 3);
  leaves.drawtype = row.leaves_as_plants ? engine::DrawType::plantlike : engine::DrawType::allfaces_optional;
  leaves.tiles = leaves.special_tiles = {kind.image("leaves")};
  leaves.visual_scale = row.leaves_scale;
  leaves.waving = 1;
  leaves.paramtype = engine::ParamType::light;
  leaves.is_ground_content = false;
  // The leaves' own name is the other drop, so a leaf that yields no sapling yields itself.
  leaves.drop = sapling_or(kind.node("sapling"), row.sapling_rarity, kind.node("leaves"));
  leaves.sounds = table.node_sound_leaves_defaults({});
  leaves.after_place_node = stays_where_placed(server);
  server.content.register_node(kind.node("leaves"), std::move(leaves));

  // small_plant gives what plants share; groups, timer and placing are then set for a sapling,
  // before the node is registered.
  ItemDef sapling = small_plant(server, kind.stem + "_sapling", std::string(row.name) + " Sapling",
                                default_::sixteenths(-4, -8, -4, 4, 7, 4));
  sapling.groups = "snappy=2 dig_immediate=3 flammable=2 attached_node=1 sapling=1";
  // The first try comes 5 to 25 minutes after the sapling is set.
  sapling.on_construct = [&server](Pos pos) { server.world.timer(pos).start(double(server.random(300, 1500))); };
  sapling.on_timer = [&server, &row](Pos pos, double) {
    grow(server, pos, row);
    // False ends this run of the timer. If the sapling could not grow, grow has already started a
    // new one.
    return false;
  };
  // The name is copied because the Kind is gone once register_tree returns; the table belongs to a
  // package and is held by reference.
  sapling.on_place = [&table, name = kind.node("sapling")](ItemStack stack, Actor* placer,
                                                           const Pointed& pointed) -> std::optional<ItemStack> {
    return table.sapling_on_place(std::move(stack), placer, pointed, name, {-1, 0, -1}, {1, 1, 1}, 2);
  };
  server.content.register_node(kind.node("sapling"), std::move(sapling));
}

// Comes after register_nodes, since the trunk and wood nodes serve as material here.
void register_what_is_built(Server& server, const Kind& kind) {
  const default_::Default& table = base(server);
  const auto& stairs = server.packages.get<stairs::Stairs>();
  const engine::NodeSounds sounds = table.node_sound_wood_defaults({});
  const std::string key(kind.row.key), wood = kind.node("wood");

  stairs::StairSetDef set;
  set.groups = "choppy=2 oddly_breakable_by_hand=1 flammable=3";
  set.sounds = sounds;
  set.subname = "skytrove_" + kind.stem + "_wood";
  set.recipeitem = wood;
  set.images = {kind.image("wood")};
  set.description = kind.text("Stair");
  set.desc_slab = kind.text("Slab");
  stairs.register_stair_and_slab(set);
  // The same set is used again for the trunk. Groups and sounds carry over from the wood, and the
  // five fields that differ are all overwritten.
  set.subname = "skytrove_" + kind.stem + "_trunk";
  set.recipeitem = kind.node("trunk");
  set.images = {kind.image("trunk_top"), kind.image("trunk_top"), kind.image("trunk")};
  set.description = kind.text("Trunk Stair");
  set.desc_slab = kind.text("Trunk Slab");
  stairs.register_stair_and_slab(set);

  // Gates and fences are named by the key alone, without the land, as in
  // "skytrove:gate_clubmoss_wood". Two trees with the same key would therefore collide here, even
  // in different lands.
  server.packages.get<doors::Doors>().register_fencegate("skytrove:gate_" + key + "_wood",
                                                         {.description = kind.text("Wood Fence Gate"),
                                                          .material = wood,
                                                          .texture = kind.image("wood"),
                                                          .groups = "choppy=3 oddly_breakable_by_hand=2 flammable=3",
                                                          .sounds = sounds});
  for (const bool rail : {false, true}) {
    const std::string overlay = rail ? "default_fence_rail_overlay.png" : "default_fence_overlay.png";
    // The overlay lies under and over the wood, and makealpha then turns its marking colour
    // transparent, which cuts the shape of the fence out of the picture.
    const std::string image = overlay + "^" + kind.image("wood") + "^" + overlay + "^[makealpha:255,126,126";
    default_::FenceDef fence{.node = {.description = kind.text(rail ? "Fence Rail" : "Fence"),
                                      .inventory_image = image,
                                      .wield_image = image,
                                      .groups = "choppy=2 oddly_breakable_by_hand=2 flammable=2"},
                             .texture = kind.image("fencewood"),
                             .material = wood};
    fence.node.sounds = sounds;
    (rail ? table.register_fence_rail : table.register_fence)(
        "skytrove:fence_" + std::string(rail ? "rail_" : "") + key + "_wood", std::move(fence));
  }
}

}  // namespace

// The order counts: with at most one item, the sapling is tried first and the other thing is given
// only when it fails. A rarity of 4 gives a sapling about once in four times, and the other thing
// the rest.
engine::DropList sapling_or(const std::string& sapling, int rarity, const std::string& other) {
  return {.max_items = 1, .items = {{.items = {sapling}, .rarity = double(rarity)}, {.items = {other}}}};
}

void register_tree(Server& server, const TreeRow& row) {
  const Kind kind{row};
  register_nodes(server, kind);
  register_what_is_built(server, kind);
}

// Each row needs a draw function, as it is called without a test.
void place_trees(Server& server, const BiomeRow& land, const TreeRow& tree, std::span<const StandRow> rows) {
  const Drawing::Nodes parts = Kind{tree}.drawn();
  default_::LeafDecay decay{.trunks = {parts.trunk}, .leaves = {parts.leaves}, .radius = tree.decay_radius};
  // Fruit counts as leaves here, so it goes too when no trunk is left within the radius.
  if (!parts.fruit.empty()) decay.leaves.push_back(parts.fruit);
  base(server).register_leafdecay(decay);
  for (const StandRow& row : rows) {
    // The drawing is registered under a file name, and before place_stand is given the row that
    // names it. The second argument turns the offset round: -1 becomes 2 and 0 becomes 1.
    server.content.register_schematic(std::string(row.schematic) + ".schem",
                                      row.draw().in_new_land(parts, 1 - row.offset));
    place_stand(server, land, row);
  }
}

}  // namespace skytrove
