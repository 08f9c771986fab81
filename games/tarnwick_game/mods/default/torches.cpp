/*
 * Registers the torch as three nodes, for floor, wall and ceiling, of which only the floor one
 * serves as the item in a player's hand. Placing picks the node by the side the carrier is on and
 * then gives the rest of the stack its usual name back. Digging or flooding any of the three
 * yields `default:torch` again. A load modifier applies the same choice of node to torches already
 * in the world.
 */
#include "default/parts.h"

namespace default_ {
namespace {

constexpr int kCeiling = 0, kFloor = 1;  // param2: where the carrier is

// Any value other than those for ceiling and floor means a wall.
std::string_view torch_for(int wallmounted) {
  return wallmounted == kCeiling ? "default:torch_ceiling"
         : wallmounted == kFloor ? "default:torch"
                                 : "default:torch_wall";
}

ItemStack place_torch(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  // The node pointed at gets the click first; if it uses it, its stack is returned and no torch is
  // placed.
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  if (!pointed.is_node()) return stack;
  // Points from the torch's cell to its carrier. On top of a stone, under is one below above, so
  // the difference is (0,-1,0) and gives kFloor.
  const int towards = engine::dir_wallmounted(pointed.under - pointed.above);
  // The name is changed only for placing, because it decides which node is set. Without the change
  // back below, the player would be left holding wall or ceiling torches.
  stack.set_name(torch_for(towards));
  ItemStack left = server.place_item(std::move(stack), placer, pointed, towards).stack;
  left.set_name("default:torch");
  return left;
}

// Igniting liquids such as lava take the torch without the hiss. Returning false lets the liquid
// have the cell.
bool wash_away(Server& server, Pos pos, const Node& liquid) {
  server.objects.add_item(pos, "default:torch");
  if (server.content.group(liquid.name, "igniter") <= 0)
    server.play_sound("default_cool_lava", {.pos = pos, .gain = 0.07, .max_hear_distance = 16}, true);
  return false;
}

// Holds what the three forms share. The caller adds the selection box, and for the floor form also
// the description, images and placing.
ItemDef torch_def(Server& server, Default& default_, const std::string& mesh) {
  ItemDef def{.groups = "choppy=2 dig_immediate=3 flammable=1 attached_node=1 torch=1"};
  def.drawtype = engine::DrawType::mesh;
  def.mesh = mesh;
  def.tiles = {{"default_torch_on_floor_animated.png", {}, engine::Animation2D{.length = 3.3}}};
  def.use_texture_alpha = "clip";
  def.paramtype = engine::ParamType::light;
  def.paramtype2 = engine::ParamType2::wallmounted;
  def.sunlight_propagates = true;
  def.walkable = false;
  // Without this, liquids would stop at the torch and on_flood would not run.
  def.floodable = true;
  def.light_source = 12;
  def.drop = "default:torch";
  def.sounds = default_.node_sound_wood_defaults({});
  def.on_flood = [&server](Pos pos, const Node&, const Node& liquid) { return wash_away(server, pos, liquid); };
  def.extensions.get<RotateNode>();  // an empty slot: never turned
  return def;
}

}  // namespace

void register_torches(Server& server, Default& default_) {
  ItemDef floor = torch_def(server, default_, "torch_floor.obj");
  floor.description = default_.get_translator("Torch");
  floor.inventory_image = floor.wield_image = "default_torch_on_floor.png";
  // The three arguments are the boxes for ceiling, floor and wall; each form fills in only its
  // own.
  floor.selection_box = engine::wallmounted_box({}, sixteenths(-2, -8, -2, 2, 2, 2), {});
  floor.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place_torch(server, std::move(stack), placer, pointed);
  };
  server.content.register_node("default:torch", std::move(floor));

  ItemDef wall = torch_def(server, default_, "torch_wall.obj");
  wall.groups.set("not_in_creative_inventory", 1);
  wall.selection_box = engine::wallmounted_box({}, {}, sixteenths(-8, -8, -2, -2, 2, 2));
  server.content.register_node("default:torch_wall", std::move(wall));

  ItemDef ceiling = torch_def(server, default_, "torch_ceiling.obj");
  ceiling.groups.set("not_in_creative_inventory", 1);
  ceiling.selection_box = engine::wallmounted_box(sixteenths(-2, -1, -5, 2, 8, 2), {}, {});
  server.content.register_node("default:torch_ceiling", std::move(ceiling));

  // Includes `default:torch` itself, as its param2 may belong to another form: 0 becomes the
  // ceiling node, 1 stays on the floor, 4 becomes a wall torch. The param2 is passed on, so the
  // torch keeps its direction.
  server.content.register_load_modifier({
      .label = "convert torches to floor, wall and ceiling nodes",
      .name = "default:3dtorch",
      .nodenames = "default:torch torches:floor torches:wall",
      .action = [&server](Pos pos, const Node& node,
                          double) { server.world.set_node(pos, torch_for(node.param2), node.param2); },
  });
  server.hooks.register_craft(engine::shaped("default:torch 4", "default:coal_lump / group:stick"));
  server.hooks.register_craft(engine::fuel("default:torch", 4));
}

}  // namespace default_
