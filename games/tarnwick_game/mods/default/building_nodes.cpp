/*
 * Registers ladders, fences, fence rails, mese posts, glass, bricks, lamp and cloud, and ties
 * leaves to the trunks that keep them alive. What differs between woods stands in kWoods, and
 * register_building_nodes goes through that table once for each kind of node. Helpers such as
 * fence() and clear_block() fill in the properties that several nodes share; their callers add the
 * rest and hand the definition over for registration.
 */
#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::ParamType;

/// A wood and what is made of it: all are registered kind by kind, in this order.
struct WoodRow {
  // Names stand here without "default:", which full() adds. They are written out since they follow
  // no single pattern: the first wood's post is plain "mese_post_light", while the others carry
  // the wood's name.
  std::string_view planks;  // name and texture
  std::string_view fence, fence_description, fence_groups;
  std::string_view rail, rail_description, rail_groups;
  std::string_view post, post_description;
};
// Choppy and flammable are both 2 for one group and both 3 for the other. In these ratings a
// higher number means quicker to chop and quicker to burn.
constexpr std::string_view kHardwood = "choppy=2 oddly_breakable_by_hand=2 flammable=2",
                           kSoftwood = "choppy=3 oddly_breakable_by_hand=2 flammable=3";
// Aspen is the exception among the groups: its fence is kSoftwood, but its rail has flammable=2
// and so needs a string of its own.
constexpr WoodRow kWoods[] = {
    {"wood", "fence_wood", "Apple Wood Fence", kHardwood, "fence_rail_wood", "Apple Wood Fence Rail", kHardwood,
     "mese_post_light", "Apple Wood Mese Post Light"},
    {"acacia_wood", "fence_acacia_wood", "Acacia Wood Fence", kHardwood, "fence_rail_acacia_wood",
     "Acacia Wood Fence Rail", kHardwood, "mese_post_light_acacia_wood", "Acacia Wood Mese Post Light"},
    {"junglewood", "fence_junglewood", "Jungle Wood Fence", kHardwood, "fence_rail_junglewood",
     "Jungle Wood Fence Rail", kHardwood, "mese_post_light_junglewood", "Jungle Wood Mese Post Light"},
    {"pine_wood", "fence_pine_wood", "Pine Wood Fence", kSoftwood, "fence_rail_pine_wood", "Pine Wood Fence Rail",
     kSoftwood, "mese_post_light_pine_wood", "Pine Wood Mese Post Light"},
    {"aspen_wood", "fence_aspen_wood", "Aspen Wood Fence", kSoftwood, "fence_rail_aspen_wood", "Aspen Wood Fence Rail",
     "choppy=3 oddly_breakable_by_hand=2 flammable=2", "mese_post_light_aspen_wood", "Aspen Wood Mese Post Light"},
};

std::string full(std::string_view name) { return "default:" + std::string(name); }

/// Fences show their wood's planks, not their own texture, in the inventory.
FenceDef fence(Default& default_, std::string_view description, std::string_view groups, std::string_view name,
               std::string_view planks, const std::string& overlay) {
  // The planks lie between two layers of the overlay, and makealpha then turns the colour
  // 255,126,126 transparent. Planks stay visible where the overlay lets them through, so one
  // overlay gives the icon for all five woods.
  const std::string image = overlay + "^" + texture(planks) + "^" + overlay + "^[makealpha:255,126,126";
  // The node gets its own texture, while the material is the planks' full name: for "acacia_wood"
  // that is "default:acacia_wood".
  FenceDef def{.node = {.description = default_.get_translator(description),
                        .inventory_image = image,
                        .wield_image = image,
                        .groups = groups},
               .texture = texture(name),
               .material = full(planks)};
  def.node.sounds = default_.node_sound_wood_defaults({});
  return def;
}

void register_ladder(Server& server, Default& default_, const std::string& material, std::string_view description,
                     std::string_view groups, NodeSounds sounds) {
  // One picture serves as icon, as wielded item and as the flat face on the wall.
  const std::string image = texture("ladder_" + material);
  ItemDef def{.description = default_.get_translator(description),
              .inventory_image = image,
              .wield_image = image,
              .groups = groups};
  def.drawtype = DrawType::signlike;
  def.tiles = {image};
  def.paramtype = ParamType::light;
  def.paramtype2 = engine::ParamType2::wallmounted;
  def.sunlight_propagates = true;
  // Both are needed for climbing: a walkable ladder would stop the player in front of it instead
  // of letting them into the node that climbable works in.
  def.is_ground_content = def.walkable = false;
  def.climbable = true;
  def.sounds = std::move(sounds);
  server.content.register_node("default:ladder_" + material, std::move(def));
}

// The common base of both glasses and the lamp: light and sunlight pass through, and it sounds
// like glass. The caller sets alpha mode, light source or blast loss before registering.
ItemDef clear_block(Default& default_, std::string_view description, std::string_view groups, DrawType drawtype,
                    std::vector<engine::Tile> tiles) {
  ItemDef def{.description = default_.get_translator(description), .groups = groups};
  def.drawtype = drawtype;
  def.tiles = std::move(tiles);
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.is_ground_content = false;
  def.sounds = default_.node_sound_glass_defaults({});
  return def;
}

void register_glass_and_bricks(Server& server, Default& default_) {
  ItemDef glass = clear_block(default_, "Glass", "cracky=3 oddly_breakable_by_hand=3", DrawType::glasslike_framed,
                              {"default_glass.png", "default_glass_detail.png"});
  // With "clip" a pixel is either fully opaque or fully transparent, with no blending.
  glass.use_texture_alpha = "clip";
  // Plain glass alone sets this; obsidian glass keeps the default.
  glass.extensions.get<TntLoss>().tnt_loss = 2;
  server.content.register_node("default:glass", std::move(glass));

  ItemDef obsidian = clear_block(default_, "Obsidian Glass", "cracky=3", DrawType::glasslike_framed,
                                 {"default_obsidian_glass.png", "default_obsidian_glass_detail.png"});
  obsidian.use_texture_alpha = "clip";
  server.content.register_node("default:obsidian_glass", std::move(obsidian));

  ItemDef brick{.description = default_.get_translator("Brick Block"), .groups = "cracky=3"};
  // The first tile is the top, mirrored left to right; the second serves the five remaining faces,
  // as the last tile in a list is repeated.
  brick.tiles = {"default_brick.png^[transformFX", "default_brick.png"};
  brick.paramtype2 = engine::ParamType2::facedir;
  // The node can be turned, but this places it with rotation 0 whichever way the player looks, so
  // bricks in a wall line up.
  brick.place_param2 = 0;
  brick.is_ground_content = false;
  brick.sounds = default_.node_sound_stone_defaults({});
  server.content.register_node("default:brick", std::move(brick));

  ItemDef lamp = clear_block(default_, "Mese Lamp", "cracky=3 oddly_breakable_by_hand=3", DrawType::glasslike,
                             {"default_meselamp.png"});
  // The lamp shares the see-through base of glass but shines at the highest level.
  lamp.light_source = LIGHT_MAX;
  server.content.register_node("default:meselamp", std::move(lamp));
}

void register_cloud(Server& server, Default& default_) {
  // The one group hides the cloud from the creative inventory. With no digging group, tools that
  // dig by group have no hold on it.
  ItemDef def{.description = default_.get_translator("Cloud"), .groups = "not_in_creative_inventory=1"};
  def.tiles = {"default_cloud.png"};
  def.is_ground_content = false;
  def.sounds = default_.node_sound_defaults({});
  server.content.register_node("default:cloud", std::move(def));
}

void tie_leaves_to_trunks(Server& server, Default& default_) {
  const bool v6 = server.world_setting("mg_name") == "v6";  // its trees have other crowns
  // Each row gives trunks, the nodes that depend on them, and the distance at which a trunk still
  // counts. Apples stand beside the leaves so that they go when the tree does. With "v6" the apple
  // tree's distance is 2 instead of 3 and the jungle tree's 3 instead of 2; the other trees and
  // the bushes have the same values in both cases.
  const LeafDecay trees[] = {
      {{"default:tree"}, {"default:apple", "default:leaves"}, v6 ? 2 : 3},
      {{"default:jungletree"}, {"default:jungleleaves"}, v6 ? 3 : 2},
      {{"default:pine_tree"}, {"default:pine_needles"}, 3},
      {{"default:acacia_tree"}, {"default:acacia_leaves"}, 2},
      {{"default:aspen_tree"}, {"default:aspen_leaves"}, 3},
      {{"default:bush_stem"}, {"default:bush_leaves"}, 1},
      {{"default:acacia_bush_stem"}, {"default:acacia_bush_leaves"}, 1},
      {{"default:pine_bush_stem"}, {"default:pine_bush_needles"}, 1},
  };
  for (const LeafDecay& tree : trees) default_.register_leafdecay(tree);
}

}  // namespace

void register_building_nodes(Server& server, Default& default_) {
  // Metal ladders lack the flammable group, so just the wooden one burns.
  register_ladder(server, default_, "wood", "Wooden Ladder", "choppy=2 oddly_breakable_by_hand=3 flammable=2",
                  default_.node_sound_wood_defaults({}));
  register_ladder(server, default_, "steel", "Steel Ladder", "cracky=2", default_.node_sound_metal_defaults({}));
  // Each kind has its own loop, which puts all fences before all rails; a single loop over the
  // woods would mix the kinds and change the order of registration.
  for (const WoodRow& row : kWoods)
    default_.register_fence(full(row.fence), fence(default_, row.fence_description, row.fence_groups, row.fence,
                                                   row.planks, "default_fence_overlay.png"));
  for (const WoodRow& row : kWoods)
    default_.register_fence_rail(full(row.rail), fence(default_, row.rail_description, row.rail_groups, row.rail,
                                                       row.planks, "default_fence_rail_overlay.png"));
  register_glass_and_bricks(server, default_);
  // A post wears the texture of its wood's fence, not one of its own. The row's `post` gives just
  // the node name.
  for (const WoodRow& row : kWoods)
    default_.register_mesepost(full(row.post), {.node = {.description = default_.get_translator(row.post_description)},
                                                .texture = texture(row.fence),
                                                .material = full(row.planks)});
  register_cloud(server, default_);
  tie_leaves_to_trunks(server, default_);
}

}  // namespace default_
