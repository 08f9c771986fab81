/*
 * Registers trapdoors and fence gates, each as a pair of nodes, one closed and one open, that
 * share most of a definition. To open or shut one is to swap a node for its partner. A trapdoor
 * hands its right click to doors.trapdoor_toggle, while a gate keeps its partner's name in
 * GateNode and swing_gate goes by that, for clicks and for set_gate alike. The two registrar
 * functions fill the slots in Doors, so they have to run before a trapdoor or gate is registered
 * through them.
 */
#include "doors/parts.h"

namespace doors {
namespace {

using namespace engine;

void register_trapdoor(Server& server, Doors& doors, std::string name, TrapdoorDef trapdoor) {
  // A bare name gets the prefix: "hatch" becomes "doors:hatch", and its open form
  // "doors:hatch_open". A name with a colon stays as it is.
  if (name.find(':') == std::string::npos) name = "doors:" + name;
  ItemDef node = std::move(trapdoor.node);
  node.sounds = sounds_or_wood(server, node.sounds);
  if (node.use_texture_alpha.empty()) node.use_texture_alpha = "clip";
  node.drawtype = DrawType::nodebox;
  node.paramtype = ParamType::light;
  node.paramtype2 = ParamType2::facedir;
  node.is_ground_content = false;
  // The handler keeps a reference to doors, which must therefore outlive the registered nodes.
  node.on_rightclick = [&doors](Pos pos, const Node&, Actor* clicker, ItemStack,
                                const Pointed&) -> std::optional<ItemStack> {
    doors.trapdoor_toggle(pos, clicker);
    return {};
  };
  node.extensions.get<TrapdoorNode>() = {trapdoor.sound_open, trapdoor.sound_close, trapdoor.gain_open,
                                         trapdoor.gain_close};
  // Done before the copy into open below, so that both positions get the lock and the placement
  // callback.
  if (trapdoor.protected_) {
    lock_node(server, doors, node, "trapdoor");
    // The description is copied into the callback because node itself is moved away when it is
    // registered.
    node.after_place_node = [&server, description = node.description](Pos pos, Actor* placer, ItemStack&,
                                                                      const Pointed&) {
      own_node(server, pos, description, placer);
      return server.hooks.is_creative(default_::name_of(placer));
    };
  }
  // A protected trapdoor stays in place and yields nothing. Otherwise the node goes and the closed
  // name is returned, also when the open one was hit, since both copies share this callback.
  node.extensions.get<default_::BlastNode>().on_blast = [&server, name, locked = trapdoor.protected_](Pos pos, double) {
    if (locked) return std::vector<std::string>();
    server.world.remove_node(pos);
    return std::vector{name};
  };

  const std::string front = trapdoor.tile_front, side = trapdoor.tile_side;
  // Custom boxes count only as a pair. If one list is empty, both positions fall back to the plain
  // slabs; the selection boxes are the plain slabs in either case.
  const bool own_boxes = !trapdoor.nodebox_closed.empty() && !trapdoor.nodebox_opened.empty();
  // Both slabs are 2/16 thick: the lying one fills y from -0.5 to -0.375, the standing one z from
  // 0.375 to 0.5.
  const Box lying{-0.5, -0.5, -0.5, 0.5, -6.0 / 16, 0.5}, standing{-0.5, -0.5, 6.0 / 16, 0.5, 0.5, 0.5};

  ItemDef open = node;
  open.node_box = own_boxes ? fixed_boxes(trapdoor.nodebox_opened) : fixed_box(standing);
  open.selection_box = fixed_box(standing);
  // Upright, the front texture belongs on the last two faces of the list; lying down, it is on the
  // first two.
  open.tiles = {side,
                side + "^[transform2",
                side + "^[transform3",
                side + "^[transform1",
                front + "^[transform46",
                front + "^[transform6"};
  // An open trapdoor drops the closed item, and the open node is hidden from the creative
  // inventory, so players handle a single item.
  open.drop = name;
  open.groups.set("not_in_creative_inventory", 1);
  server.content.register_node(name + "_open", std::move(open));

  node.node_box = own_boxes ? fixed_boxes(trapdoor.nodebox_closed) : fixed_box(lying);
  node.selection_box = fixed_box(lying);
  node.tiles = {front, front + "^[transformFY", side, side, side, side};
  server.content.register_node(name, std::move(node));
  doors.registered_trapdoors.insert({name, name + "_open"});
}

/// A gate's other position, and the sound of going there.
struct GateNode {
  std::string gate, sound;
};

// Expects a node that carries GateNode, as neither lookup is checked: the click handler sits on
// gates alone, and set_gate tests first. Both params are carried over, so the gate keeps its
// facing.
std::optional<ItemStack> swing_gate(Server& server, Pos pos, const Node& node) {
  const GateNode& gate = *server.content.find(node.name)->extensions.find<GateNode>();
  server.world.swap_node(pos, Node{gate.gate, node.param1, node.param2});
  server.play_sound(gate.sound, {.pos = Vec3(pos), .gain = 0.15, .max_hear_distance = 8}, true);
  return {};
}

void register_fencegate(Server& server, const std::string& name, const FencegateDef& gate, double top) {
  // Without the leading colon the name can serve in drops, recipes and GateNode; registration puts
  // the colon back. ":farm:gate" gives the plain "farm:gate" and is registered as
  // ":farm:gate_closed".
  const std::string plain = name.substr(name.starts_with(':') ? 1 : 0);
  ItemDef def{.description = gate.description, .groups = gate.groups};
  def.groups.set("fence", 1);
  def.drawtype = DrawType::mesh;
  def.tiles = {gate.texture};
  def.tiles[0].backface_culling = gate.texture.backface_culling.value_or(true);
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.sunlight_propagates = true;
  def.is_ground_content = false;
  def.drop = plain + "_closed";
  def.connect_sides = "left right";
  def.selection_box = fixed_box({-0.5, -0.5, -0.25, 0.5, 0.5, 0.25});
  def.sounds = sounds_or_wood(server, gate.sounds);
  def.on_rightclick = [&server](Pos pos, const Node& node, Actor*, ItemStack, const Pointed&) {
    return swing_gate(server, pos, node);
  };

  // Copied before the changes for the open form, so the closed gate stays visible in the creative
  // inventory. After this, def becomes the open gate.
  ItemDef closed = def;
  closed.mesh = "doors_fencegate_closed.obj";
  closed.collision_box = fixed_box({-0.5, -0.5, -0.125, 0.5, top, 0.125});
  closed.extensions.get<GateNode>() = {plain + "_open", "doors_fencegate_open"};
  server.content.register_node(":" + plain + "_closed", std::move(closed));

  def.mesh = "doors_fencegate_open.obj";
  // A thin post at the left edge and the leaf swung out towards negative z. From x = -0.375 to 0.5
  // the way is free to walk through.
  def.collision_box = fixed_boxes({{-0.5, -0.5, -0.125, -0.375, top, 0.125}, {-0.5, -0.375, -0.5, -0.375, 0.375, 0}});
  def.groups.set("not_in_creative_inventory", 1);
  def.extensions.get<GateNode>() = {plain + "_closed", "doors_fencegate_close"};
  server.content.register_node(":" + plain + "_open", std::move(def));
  server.hooks.register_craft(shaped(plain + "_closed", "group:stick " + gate.material + " group:stick / group:stick " +
                                                            gate.material + " group:stick"));
}

}  // namespace

// Returns false when no gate is at pos or when it already stands as wanted. GateNode names the
// partner, so a closed gate holds a name ending in "_open": with open = true the two agree and it
// swings, with open = false nothing happens.
bool set_gate(Server& server, Pos pos, bool open) {
  const ItemDef* const def = server.world.def(pos);
  const GateNode* const gate = def ? def->extensions.find<GateNode>() : nullptr;
  if (!gate || gate->gate.ends_with("_open") != open) return false;
  swing_gate(server, pos, server.world.get_node(pos));
  return true;
}

void add_trapdoor_registrar(Server& server, Doors& doors) {
  doors.register_trapdoor = [&server, &doors](const std::string& name, TrapdoorDef trapdoor) {
    register_trapdoor(server, doors, name, std::move(trapdoor));
  };
}

void add_fencegate_registrar(Server& server, Doors& doors) {
  // Adds the partner's name and the sound to what can be asked about a node; for anything but a
  // gate the table is empty.
  server.content.about.push_back([&server](std::string_view name) {
    const ItemDef* const def = server.content.find(name);
    const GateNode* const gate = def ? def->extensions.find<GateNode>() : nullptr;
    return gate ? Table{{"_gate", gate->gate}, {"_gate_sound", gate->sound}} : Table();
  });
  // Read once, so a later change of the setting does not affect gates. The tall value puts the top
  // of the collision box 3/8 above the node's own top at 0.5.
  const double top = server.settings.get_bool("enable_fence_tall", false) ? 7.0 / 8 : 0.5;
  doors.register_fencegate = [&server, top](const std::string& name, const FencegateDef& gate) {
    register_fencegate(server, name, gate, top);
  };
}

}  // namespace doors
