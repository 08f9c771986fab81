/*
 * Registers thin panes, each as two nodes: the base name is a post with arms that connect, and the
 * name ending in _flat is a straight sheet. The flat one is crafted and dropped, and update_pane
 * swaps a placed pane between the two according to its four neighbours. It runs after nodes are
 * placed or dug and when panes are loaded. Other packages add panes through the register_pane
 * slot, which init also uses for its own table; steel bar doors follow if the doors package is
 * there.
 */
#include "default/default.h"
#include "doors/doors.h"
#include "xpanes/xpanes.h"

namespace xpanes {
namespace {

using namespace engine;

constexpr double kHalf = 1.0 / 32;  // of a pane's thickness

/// Turns a pane into the form and orientation that its neighbours call for.
void update_pane(Server& server, Pos pos) {
  const Node node = server.world.get_node(pos);
  // update_around passes whatever stands beside the changed spot, so anything that isn't a pane
  // ends here.
  if (server.content.group(node.name, "pane") <= 0) return;
  const std::string base(node.name.ends_with("_flat") ? node.name.substr(0, node.name.size() - 5) : node.name);
  // Only the connected form has connects_to, so its definition is asked even when the node is
  // flat.
  const ItemDef* const connected = server.content.find(base);
  if (!connected) return;
  bool joined[4];
  int count = 0, last = node.param2;
  for (int k = 0; k < 4; ++k) {
    const Node beside = server.world.get_node(pos + facedir_dir(k));
    joined[k] =
        server.content.group(beside.name, "pane") > 0 || server.content.matches(beside.name, connected->connects_to);
    if (joined[k]) ++count, last = k;
  }
  // Without a joined neighbour this stands: the pane is flat and keeps the direction it was placed
  // in.
  std::string name = base + "_flat";
  int param2 = node.param2;
  // If two are joined and joined[0] equals joined[2], they lie opposite each other, so a straight
  // sheet will do. An unturned sheet runs along x while direction 0 points along z, hence the
  // added quarter turn: neighbours 1 and 3 leave last at 3, and (3 + 1) % 4 = 0 keeps it along x.
  if (count == 1 || (count == 2 && joined[0] == joined[2]))
    param2 = (last + 1) % 4;
  else if (count >= 2) {
    // A corner, a T or a cross needs the connected form, whose arms follow the neighbours without
    // being turned.
    name = base;
    param2 = 0;
  }
  // Writes to the map only if the form or the turn differs, and carries param1 over.
  if (node.name != name || node.param2 != param2) server.world.swap_node(pos, Node{name, node.param1, uint8_t(param2)});
}

void update_around(Server& server, Pos pos) {
  for (int k = 0; k < 4; ++k) update_pane(server, pos + facedir_dir(k));
}

void register_pane(Server& server, const std::string& name, const PaneDef& pane) {
  const std::string base = "xpanes:" + name, flat_name = base + "_flat";
  ItemDef def{.description = pane.description, .groups = pane.groups};
  def.groups.set("pane", 1);
  def.drawtype = DrawType::nodebox;
  def.use_texture_alpha = pane.use_texture_alpha ? "blend" : "clip";
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.is_ground_content = false;
  // Set before the copy is made, so both forms drop the flat one.
  def.drop = flat_name;
  def.sounds = pane.sounds;

  // The copy has to be taken here: the group that hides a node from the creative inventory and the
  // connects_to list below are for the connected form alone.
  ItemDef flat = def;
  flat.inventory_image = pane.inventory_image;
  flat.wield_image = pane.wield_image;
  // The last two tiles are the z sides, which are the broad faces of the sheet; the first four are
  // its thin edges.
  flat.tiles = {pane.edge, pane.edge, pane.edge, pane.edge, pane.face, pane.face};
  flat.paramtype2 = ParamType2::facedir;
  flat.node_box = flat.selection_box = fixed_box({-0.5, -0.5, -kHalf, 0.5, 0.5, kHalf});
  // Connected panes may reach for the sheet's narrow ends but not for its faces.
  flat.connect_sides = "left right";
  // The leading colon allows a name with this prefix to be registered while another package is
  // loading, as can happen through the slot.
  server.content.register_node(":" + flat_name, std::move(flat));

  def.groups.set("not_in_creative_inventory", 1);
  def.tiles = {pane.edge, pane.edge, pane.face};
  // The arms begin at the sides of the thin post and run to the block's edges, where they meet the
  // neighbour.
  def.node_box = {.type = BoxType::connected,
                  .fixed = {{-kHalf, -0.5, -kHalf, kHalf, 0.5, kHalf}},
                  .connect_front = {{-kHalf, -0.5, -0.5, kHalf, 0.5, -kHalf}},
                  .connect_left = {{-0.5, -0.5, -kHalf, -kHalf, 0.5, kHalf}},
                  .connect_back = {{-kHalf, -0.5, kHalf, kHalf, 0.5, 0.5}},
                  .connect_right = {{kHalf, -0.5, -kHalf, 0.5, 0.5, kHalf}}};
  def.connects_to = "group:pane group:stone group:glass group:wood group:tree";
  server.content.register_node(":" + base, std::move(def));

  // Numbered names, for example xpanes:pane_1 to xpanes:pane_15, all lead to the flat form.
  for (int i = 1; i <= 15; ++i) server.content.register_alias(base + "_" + std::to_string(i), flat_name);
  server.hooks.register_craft(shaped(flat_name + " 16", pane.recipe));
}

struct PaneRow {
  std::string_view name, description, face, edge, groups, material;
  // Points to a member of Default and not to finished sounds, because the table is constexpr and
  // the package object exists only at run time. init applies it to the object and calls the slot.
  Slot<NodeSounds(NodeSounds)> default_::Default::*sounds;
};
constexpr PaneRow kPanes[] = {
    {"pane", "Glass Pane", "default_glass.png", "xpanes_edge.png", "snappy=2 cracky=3 oddly_breakable_by_hand=3",
     "default:glass", &default_::Default::node_sound_glass_defaults},
    {"obsidian_pane", "Obsidian Glass Pane", "default_obsidian_glass.png", "xpanes_edge_obsidian.png",
     "snappy=2 cracky=3", "default:obsidian_glass", &default_::Default::node_sound_glass_defaults},
    {"bar", "Steel Bars", "xpanes_bar.png", "xpanes_bar_top.png", "cracky=2", "default:steel_ingot",
     &default_::Default::node_sound_metal_defaults},
};

void register_bar_doors(Server& server, const doors::Doors& doors, const Translator& t) {
  const NodeSounds metal = server.packages.get<default_::Default>().node_sound_metal_defaults({});
  // One crafting row of two flat bars. The door takes three such rows, six bars, and the trapdoor
  // two rows, four bars.
  const std::string open = "xpanes_steel_bar_door_open", close = "xpanes_steel_bar_door_close",
                    two = "xpanes:bar_flat xpanes:bar_flat";
  doors::DoorDef door{.node = {.description = t("Steel Bar Door"),
                               .inventory_image = "xpanes_item_steel_bar.png",
                               .groups = "node=1 cracky=1 level=2"},
                      .protected_ = true,
                      .sound_open = open,
                      .sound_close = close,
                      .gain_open = 0.15,
                      .gain_close = 0.13,
                      .recipe = two + " / " + two + " / " + two};
  door.node.tiles = {{"xpanes_door_steel_bar.png", true}};
  door.node.sounds = metal;
  doors.register_("xpanes:door_steel_bar", std::move(door));

  const std::string image = "xpanes_trapdoor_steel_bar.png";
  doors::TrapdoorDef trapdoor{.node = {.description = t("Steel Bar Trapdoor"),
                                       .inventory_image = image,
                                       .wield_image = image,
                                       .groups = "node=1 cracky=1 level=2 door=1"},
                              .tile_front = image,
                              .tile_side = "xpanes_trapdoor_steel_bar_side.png",
                              .protected_ = true,
                              .sound_open = open,
                              .sound_close = close,
                              .gain_open = 0.15,
                              .gain_close = 0.13};
  trapdoor.node.sounds = metal;
  doors.register_trapdoor("xpanes:trapdoor_steel_bar", std::move(trapdoor));
  server.hooks.register_craft(shaped("xpanes:trapdoor_steel_bar", two + " / " + two));
}

}  // namespace

void init(Server& server) {
  auto& xpanes = server.packages.add<Xpanes>();
  xpanes.register_pane = [&server](const std::string& name, const PaneDef& pane) { register_pane(server, name, pane); };
  const Translator t("xpanes");
  const auto& default_table = server.packages.get<default_::Default>();
  for (const PaneRow& row : kPanes) {
    // Three of the material make a row and the recipe has two rows, so six of them give 16 panes.
    const std::string material(row.material), image(row.face), rows = material + " " + material + " " + material;
    xpanes.register_pane(std::string(row.name), {.description = t(row.description),
                                                 .face = image,
                                                 .edge = std::string(row.edge),
                                                 .inventory_image = image,
                                                 .wield_image = image,
                                                 .sounds = (default_table.*row.sounds)({}),
                                                 .groups = row.groups,
                                                 .recipe = rows + " / " + rows});
  }
  // Runs for any placed node, since stone or wood beside a pane changes its shape too. Both forms
  // are in the pane group, so swapping one doesn't change what its neighbours join to, and the
  // update needn't spread further.
  server.on_node_placed([&server](Pos pos, const Node&, Actor*, const Node&, const ItemStack&, const Pointed&) {
    update_pane(server, pos);
    update_around(server, pos);
    return false;
  });
  // Only the neighbours are updated, as the dug node no longer needs a shape.
  server.on_node_dug([&server](Pos pos, const Node&, Actor*) { update_around(server, pos); });
  server.content.register_load_modifier({
      .label = "shape panes of old worlds",
      .name = "xpanes:gen2",
      .nodenames = "group:pane",
      .action =
          [&server](Pos pos, const Node&, double) {
            update_pane(server, pos);
            update_around(server, pos);
          },
  });
  // Uses find and a null check because the doors package may be absent; the panes and bars are
  // registered either way.
  if (const auto* const doors = server.packages.find<doors::Doors>()) register_bar_doors(server, *doors, t);
}

}  // namespace xpanes
