/*
 * Registers doors, puts them into the world and converts old ones. A door is one tall node in the
 * lower cell, with an invisible `kHidden` node in the cell above. `register_door` makes a craft
 * item, whose `on_place` runs `place_door`, and the node variants, which `complete_variant` fills
 * in and whose right click leads to `door_toggle`. The metadata field "state" and the facedir in
 * param2 together say how a door stands, so placing, converting and toggling must agree on both.
 * The upper half follows the lower one through `on_destruct`.
 */
#include "doors/parts.h"

namespace doors {
namespace {

using namespace engine;

// A cell whose node has no definition counts as taken, so a door does not overwrite it.
bool free_for(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  return def && def->buildable_to;
}

/// The cell to the left of one who looks along a facedir.
Pos left_of(int facing) {
  // Indexed without a check, so `facing` must lie in 0 to 3. Facing 0 looks along +z and has -x on
  // its left; facing 1 looks along +x and has +z there.
  constexpr Pos kLeft[4] = {{-1, 0, 0}, {0, 0, 1}, {1, 0, 0}, {0, 0, -1}};
  return kLeft[facing];
}

ItemStack place_door(Server& server, const std::string& name, const std::string& description, bool locked,
                     const Sound& sound, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  // A clicked node that may be built over, such as grass, gives way to the door itself; otherwise
  // the door goes into the cell before the clicked face.
  const Pos pos = free_for(server, pointed.under) ? pointed.under : pointed.above;
  // Both cells are checked for room and protection before the first write, so a refusal cannot
  // leave half a door behind.
  if (!free_for(server, pos) || !free_for(server, up(pos))) return stack;
  const std::string player = default_::name_of(placer);
  if (server.hooks.is_protected(pos, player) || server.hooks.is_protected(up(pos), player)) return stack;

  const int facing = placer ? dir_facedir(placer->look_dir()) : 0;
  // Looks to the left alone: of a pair built from left to right the second is mirrored, while
  // built from right to left both come out as "_a".
  const bool beside_door = server.content.group(server.world.get_node(pos + left_of(facing)).name, "door") == 1;
  // Has to be read before the cell is written, because `node_placed` reports what stood there.
  const Node before = server.world.get_node(pos);
  server.world.set_node(pos, name + (beside_door ? "_b" : "_a"), uint8_t(facing));
  // Above a mirrored door the hidden node is turned back a quarter: facing 0 gives 3, facing 2
  // gives 1. Adding 3 instead of taking away 1 keeps the sum from going below zero.
  server.world.set_node(up(pos), kHidden, uint8_t(beside_door ? (facing + 3) % 4 : facing));
  server.world.meta(pos).set_int("state", beside_door ? 2 : 0);
  if (locked) own_node(server, pos, description, placer);

  if (!server.hooks.is_creative(player)) stack.take();
  server.play_sound(sound, {.pos = Vec3(pos)}, true);
  server.node_placed(pos, server.world.get_node(pos), placer, before, stack, pointed);
  return stack;
}

/// However the door goes, its upper half goes along, and what stood on that falls.
void remove_upper(Server& server, Pos pos) {
  // The name is checked so that some other node in the upper cell is spared.
  if (server.world.get_node(up(pos)).name != kHidden) return;
  server.world.remove_node(up(pos));
  server.fall_around(up(pos));
}

/// Doors of an older make stood in two halves; `right` says where they were hinged.
void convert_old_door(Server& server, const std::string& name, Pos pos, const Node& node) {
  const bool right = server.world.meta(pos).get_int("right") == 1, second = node.name.ends_with('2');
  // The first half ends in state 0 or 3 under "_a", the second in 1 or 2 under "_b". Name and
  // state may thus differ from the pairs that toggling makes, and the first toggle settles that:
  // "_a" with state 3 and param2 0 becomes "_b" with state 2 and param2 1.
  const int state = second ? (right ? 2 : 1) : (right ? 3 : 0);
  server.world.swap_node(pos, Node{name + (second ? "_b" : "_a"), node.param1, node.param2});
  server.world.meta(pos).set_int("state", state);
  const int hidden = state == 0 || state == 3 ? node.param2 : (node.param2 + 3) % 4;
  server.world.set_node(up(pos), kHidden, uint8_t(hidden));
}

void complete_variant(Server& server, const Doors& doors, ItemDef& def, const std::string& name, const DoorDef& door) {
  def.drawtype = DrawType::mesh;
  if (def.use_texture_alpha.empty()) def.use_texture_alpha = "clip";
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.sunlight_propagates = def.walkable = true;
  def.is_ground_content = def.buildable_to = false;
  // Reaches up to 1.5, so this one node also covers the cell above, where the hidden half cannot
  // be pointed at. The leaf is 2/16 thick, at the -z side.
  def.selection_box = def.collision_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 1.5, -6.0 / 16});
  def.drop = name;
  def.groups.set("not_in_creative_inventory", 1);
  // The group that `place_door` looks for in the cell to the left.
  def.groups.set("door", 1);
  def.extensions.get<DoorNode>() = {name, door.sound_close, door.sound_open, door.gain_close, door.gain_open};
  // A right click handler given by the caller stays, whereas `on_destruct` below is replaced.
  if (!def.on_rightclick)
    def.on_rightclick = [&doors](Pos pos, const Node&, Actor* clicker, ItemStack,
                                 const Pointed&) -> std::optional<ItemStack> {
      doors.door_toggle(pos, clicker);
      return {};
    };
  def.on_destruct = [&server](Pos pos) { remove_upper(server, pos); };
  def.extensions.get<default_::RotateNode>();  // never turned
  if (door.protected_) lock_node(server, doors, def, "door");
  // A locked door neither goes nor drops anything in a blast.
  def.extensions.get<default_::BlastNode>().on_blast = [&server, name, locked = door.protected_](Pos pos, double) {
    if (locked) return std::vector<std::string>();
    server.world.remove_node(pos);  // takes the upper half along
    return std::vector{name};
  };
}

void register_door(Server& server, Doors& doors, std::string name, DoorDef door) {
  if (name.find(':') == std::string::npos) name = "doors:" + name;
  if (door.node.groups.empty()) throw DefinitionError(server.content.current_package, name, "groups", "are missing");
  ItemDef node = std::move(door.node);
  node.sounds = sounds_or_wood(server, node.sounds);
  // Copied before `complete_variant` adds its groups to the node, so the item is not hidden from
  // the creative inventory. The image moves to the item and leaves the node without one.
  ItemDef item{.description = node.description,
               .inventory_image = std::exchange(node.inventory_image, ""),
               .groups = node.groups};
  item.on_place = [&server, name, description = node.description, locked = door.protected_,
                   sound = node.sounds.place.value_or(Sound())](ItemStack stack, Actor* placer,
                                                                const Pointed& pointed) -> std::optional<ItemStack> {
    return place_door(server, name, description, locked, sound, std::move(stack), placer, pointed);
  };
  server.content.register_craft_item(":" + name, std::move(item));
  if (!door.recipe.empty()) server.hooks.register_craft(shaped(name, door.recipe));

  complete_variant(server, doors, node, name, door);
  for (const char* suffix : {"_a", "_b", "_c", "_d"}) {
    ItemDef variant = node;
    // Opening swaps the mesh as well as the angle: "_a" and its open form "_c" use different ones,
    // and so do "_b" and "_d".
    variant.mesh = suffix[1] == 'a' || suffix[1] == 'd' ? "door_a.b3d" : "door_b.b3d";
    server.content.register_node(":" + name + suffix, std::move(variant));
    doors.registered_doors.insert(name + suffix);
  }
  // For "doors:door_wood" this is named "doors:replace_doors_door_wood" and takes the nodes
  // "doors:door_wood_b_1" and "doors:door_wood_b_2".
  server.content.register_load_modifier({
      .label = "convert old " + name,
      .name = ":doors:replace_" + replace_all(name, ":", "_"),
      .nodenames = {name + "_b_1", name + "_b_2"},
      .action = [&server, name](Pos pos, const Node& node, double) { convert_old_door(server, name, pos, node); },
  });
}

/// The older way in: it knew fewer fields.
void register_old(Server& server, const Doors& doors, const std::string& name, DoorDef door) {
  door.protected_ = door.protected_ || door.only_placer_can_open;
  if (door.node.tiles.empty()) {
    server.log.warning(
        name.substr(0, name.find(':')) + " registered door \"" + name +
        "\" using deprecated API method \"doors.register_door()\" but did not provide the \"tiles\" parameter. "
        "A fallback tiledef will be used instead.");
    door.node.tiles = {{door.protected_ ? "doors_door_steel.png" : "doors_door_wood.png", true}};
  }
  doors.register_(name, std::move(door));
}

}  // namespace

void add_door_registrar(Server& server, Doors& doors) {
  doors.register_ = [&server, &doors](const std::string& name, DoorDef door) {
    register_door(server, doors, name, std::move(door));
  };
  doors.register_door = [&server, &doors](const std::string& name, DoorDef door) {
    register_old(server, doors, name, std::move(door));
  };
}

}  // namespace doors
