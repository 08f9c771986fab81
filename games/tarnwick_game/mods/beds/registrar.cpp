/*
 * Turns a bed description into two nodes, a lower and an upper half, and keeps the pair together
 * when it is placed, turned, dug or blown up. Both halves carry the same param2, and from it and
 * the "bed" group each finds its partner. When one half is destroyed, its handler removes the
 * other, forgets the respawn points there and wakes the sleeper. Sleepers are recorded at the
 * lower half, so questions about them are asked with that position.
 */
#include "beds/parts.h"
#include "default/default.h"

namespace beds {
namespace {

using namespace engine;

// A position without a node definition counts as closed.
bool open_to_build(const Server& server, Pos pos) {
  const ItemDef* const def = server.world.def(pos);
  return def && def->buildable_to;
}

// Both places are checked before either is written, so a refusal leaves no half bed behind and
// returns the stack unchanged.
ItemStack place_bed(Server& server, const std::string& bed, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  if (!pointed.is_node()) return stack;
  const std::string name = default_::name_of(placer);
  const bool anywhere = server.has_privilege(name, "protection_bypass");
  // A node that may be built over is replaced; otherwise the foot goes on the side pointed at.
  const Pos foot = open_to_build(server, pointed.under) ? pointed.under : pointed.above;
  if ((!anywhere && server.hooks.refuses(foot, name)) || !open_to_build(server, foot)) return stack;
  const int facing = placer ? dir_facedir(placer->look_dir()) : 0;
  // The head lies one node further along the facing: with facing 0 a foot at (0, 0, 0) has its
  // head at (0, 0, 1).
  const Pos head = foot + facedir_dir(facing);
  if ((!anywhere && server.hooks.refuses(head, name)) || !open_to_build(server, head)) return stack;
  server.world.set_node(foot, bed + "_bottom", uint8_t(facing));
  server.world.set_node(head, bed + "_top", uint8_t(facing));
  if (!server.hooks.is_creative(name)) stack.take();
  return stack;
}

constexpr int kLower = 1;

// The lower half looks along its facing and the upper half against it. A neighbour counts only if
// it is a bed with the same param2, so a bed standing crosswise is not taken for the partner.
std::optional<Pos> other_half(const Server& server, Pos pos) {
  const Node node = server.world.get_node(pos);
  const Pos towards = facedir_dir(node.param2);
  const Pos other = server.content.group(node.name, "bed") == kLower ? pos + towards : pos - towards;
  const Node there = server.world.get_node(other);
  return there.param2 == node.param2 && server.content.group(there.name, "bed") != 0 ? std::optional(other)
                                                                                     : std::nullopt;
}

/// Without the half's own handler, which would look for this one.
void remove_quietly(Server& server, Pos pos) {
  // Once the node is air, removing it no longer runs the bed's on_destruct.
  server.world.swap_node(pos, Node{"air"});
  server.world.remove_node(pos);
  server.fall_around(pos);
}

/// It burns like any wood in an explosion, but the other half, its sleeper and who respawns there go along.
std::vector<std::string> blow_up(Server& server, Pos pos) {
  const std::string_view flame = "fire:basic_flame";
  // Setting the node runs on_destruct, which takes the other half along. Without a registered
  // flame the place becomes air.
  server.world.set_node(pos, server.content.find(flame) ? flame : "air");
  return {};
}

// The half must still be in the world when this runs, as its group and param2 are read from there.
void half_goes(Server& server, Beds& beds, Pos pos) {
  const bool lower = server.content.group(server.world.get_node(pos).name, "bed") == kLower;
  const auto other = other_half(server, pos);
  if (other) {
    remove_quietly(server, *other);
    beds.remove_spawns_at(*other);
  }
  // A sleeper lies on the border between the halves, so his respawn point may round to either one;
  // both are cleared.
  beds.remove_spawns_at(pos);
  if (lower)
    beds.kick_player_at(pos);
  else if (other)
    beds.kick_player_at(*other);
}

// The foot stays and the head swings round it. False means that nothing was changed.
bool turn_bed(Server& server, const std::string& bed, Pos pos, const Node& node, const std::string& user, int param2) {
  const Pos head = pos + facedir_dir(node.param2);
  const auto upper = server.world.get_loaded_node(head);
  if (!upper || server.content.group(upper->name, "bed") != 2 || upper->param2 != node.param2) return false;
  // The low five bits hold the rotation, and only 0 to 3 keep the bed upright: 3 passes, 4 is
  // refused.
  if (server.hooks.refuses(head, user) || param2 % 32 > 3) return false;
  const Pos new_head = pos + facedir_dir(param2);
  if (!open_to_build(server, new_head) || server.hooks.refuses(new_head, user)) return false;
  // The old head's own handler would take the foot along, so it goes quietly and before the foot
  // is set anew.
  remove_quietly(server, head);
  server.world.set_node(pos, bed + "_bottom", uint8_t(param2));
  server.world.set_node(new_head, bed + "_top", uint8_t(param2));
  return true;
}

// What both halves share is built once, copied for the lower and then moved into the upper, so the
// lower must come first.
void register_bed(Server& server, Beds& beds, const std::string& name, const BedDef& bed) {
  ItemDef half;
  half.drawtype = DrawType::nodebox;
  half.use_texture_alpha = "clip";
  half.paramtype = ParamType::light;
  half.paramtype2 = ParamType2::facedir;
  half.is_ground_content = false;
  half.sounds = bed.sounds ? *bed.sounds : server.packages.get<default_::Default>().node_sound_wood_defaults({});
  half.on_destruct = [&server, &beds](Pos pos) { half_goes(server, beds, pos); };
  half.extensions.get<default_::BlastNode>().on_blast = [&server](Pos pos, double) { return blow_up(server, pos); };

  ItemDef lower = half;
  lower.description = bed.description;
  lower.inventory_image = bed.inventory_image;
  lower.wield_image = bed.wield_image;
  lower.groups = "choppy=2 oddly_breakable_by_hand=2 flammable=3 bed=1";
  lower.stack_max = 1;
  lower.tiles = bed.tiles.bottom;
  lower.node_box = fixed_boxes(bed.nodebox.bottom);
  lower.selection_box = fixed_box(bed.selectionbox);
  lower.on_place = [&server, name](ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place_bed(server, name, std::move(stack), placer, pointed);
  };
  lower.on_rightclick = [&beds](Pos pos, const Node&, Actor* clicker, ItemStack,
                                const Pointed&) -> std::optional<ItemStack> {
    if (Player* const player = as_player(clicker)) beds.on_rightclick(pos, *player);
    return {};
  };
  lower.can_dig = [&beds](Pos pos, Actor*) { return beds.can_dig(pos); };
  lower.extensions.get<default_::RotateNode>().on_rotate = [&server, name](Pos pos, const Node& node, Actor& user,
                                                                           default_::RotateMode, int param2) {
    return std::optional(turn_bed(server, name, pos, node, user.name(), param2));
  };
  server.content.register_node(name + "_bottom", std::move(lower));

  ItemDef upper = std::move(half);
  upper.groups = "choppy=2 oddly_breakable_by_hand=2 flammable=3 bed=2 not_in_creative_inventory=1";
  upper.tiles = bed.tiles.top;
  upper.node_box = fixed_boxes(bed.nodebox.top);
  upper.selection_box = fixed_box({-0.3, -0.3, -0.3, 0.3, -0.1, 0.3});  // reached only when the lower half is gone
  // The lower half alone yields the item, or one bed would give two.
  upper.drop = "";
  // Asks on behalf of the lower half, where the sleeper is recorded. An upper half left alone can
  // be dug.
  upper.can_dig = [&server, &beds](Pos pos, Actor*) {
    const auto lower_half = other_half(server, pos);
    return !lower_half || beds.can_dig(*lower_half);
  };
  server.content.register_node(name + "_top", std::move(upper));

  server.content.register_alias(name, name + "_bottom");
  server.hooks.register_craft(shaped(name, bed.recipe));
}

}  // namespace

void add_registrar(Server& server, Beds& beds) {
  beds.register_bed = [&server, &beds](const std::string& name, const BedDef& bed) {
    register_bed(server, beds, name, bed);
  };
}

}  // namespace beds
