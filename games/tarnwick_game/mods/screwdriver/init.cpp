/*
 * Registers a tool that turns nodes by changing their param2, left-click for the face and
 * right-click for the axis. A click goes through the handler slot to turn_node, which checks
 * protection, finds the turning function for the node's paramtype2, and lets the node's own
 * callback refuse or take over. Only then is the node swapped and the tool worn. The turning
 * functions change just the facing bits and keep those above them.
 */
#include "default/default.h"
#include "screwdriver/screwdriver.h"

namespace screwdriver {
namespace {

using namespace engine;

constexpr int kUses = 200;

std::optional<int> turn_facedir(Pos, const Node& node, RotateMode mode) {
  const int colour = node.param2 & ~31, facing = node.param2 & 31;
  // Facings 24 to 31 are outside the range turned below, so they start again at 0 with the colour
  // kept.
  if (facing > 23) return colour;
  const int group = facing / 4 * 4;
  // The 24 facings form six groups of four. A face turn stays in its group, 7 going to 4; an axis
  // turn goes to the start of the next one, 22 going to 0.
  return colour + (mode == RotateMode::face ? group + (facing + 1) % 4 : (group + 4) % 24);
}

std::optional<int> turn_4dir(Pos, const Node& node, RotateMode mode) {
  // Four facings leave no axis to change, and the empty answer means no turn.
  if (mode != RotateMode::face) return {};
  return (node.param2 & ~3) + (node.param2 + 1) % 4;
}

bool can_hang(const Server& server, Pos pos, int wallmounted) {
  const ItemDef* const carrier = server.world.def(pos + wallmounted_dir(wallmounted));
  // A position without a definition counts as support.
  return !carrier || carrier->walkable;
}

std::optional<int> turn_wallmounted(const Server& server, Pos pos, const Node& node, RotateMode mode) {
  // Each entry is the facing that follows its index. Face turns swap 0 and 1 and cycle through 2,
  // 5, 3, 4; axis turns visit all six as 0, 3, 4, 2, 5, 1. Indexes 6 and 7 lead to 0.
  constexpr int kFaceNext[8] = {1, 0, 5, 4, 2, 3, 0, 0}, kAxisNext[8] = {3, 0, 5, 4, 2, 1, 0, 0};
  const auto& next = mode == RotateMode::face ? kFaceNext : kAxisNext;
  int facing = next[node.param2 & 7];
  if (server.content.group(node.name, "attached_node") != 0)
    for (int tries = 0; tries < 5 && !can_hang(server, pos, facing); ++tries) facing = next[facing];
  return (node.param2 & ~7) + facing;
}

std::optional<ItemStack> turn_node(Server& server, const Screwdriver& screwdriver, ItemStack stack, Actor* user,
                                   const Pointed& pointed, RotateMode mode, int uses) {
  if (!pointed.is_node()) return {};
  const Pos pos = pointed.under;
  const std::string name = default_::name_of(user);
  if (server.hooks.refuses(pos, name)) return {};
  const Node node = server.world.get_node(pos);
  const ItemDef* const def = server.world.def(pos);
  if (!def) return stack;
  const auto* const own = def->extensions.find<default_::RotateNode>();
  const auto turn = screwdriver.rotate.find(def->paramtype2);
  // With neither a turning function nor a callback of its own, the node stays and the tool isn't
  // worn.
  if (turn == screwdriver.rotate.end() && !(own && own->on_rotate)) return stack;

  int param2 = node.param2;
  if (turn != screwdriver.rotate.end()) {
    const auto turned = turn->second(pos, node, mode);
    if (!turned) return stack;
    param2 = *turned;
  }
  bool done = false;
  if (own) {
    // An extension without a callback forbids turning.
    if (!own->on_rotate || !user) return stack;
    // False refuses, true says that the callback has done the turning itself, and an empty answer
    // lets the swap below go ahead.
    const auto answer = own->on_rotate(pos, node, *user, mode, param2);
    if (answer == false) return stack;
    done = answer.has_value();
  } else if (def->can_dig && !def->can_dig(pos, user)) {
    // Without a rule of its own, a node that this user may not dig may not be turned by him
    // either.
    return stack;
  }
  if (!done && param2 != node.param2) {
    server.world.swap_node(pos, Node{node.name, node.param1, uint8_t(param2)});
    server.fall_around(pos);
  }
  if (!server.hooks.is_creative(name)) stack.add_wear_by_uses(server.content, uses);
  return stack;
}

}  // namespace

void init(Server& server) {
  auto& screwdriver = server.packages.add<Screwdriver>();
  screwdriver.disallow.on_rotate = [](Pos, const Node&, Actor&, RotateMode, int) { return std::optional(false); };
  screwdriver.rotate_simple.on_rotate = [](Pos, const Node&, Actor&, RotateMode mode, int) {
    // Empty lets a face turn go the normal way; false refuses the axis.
    return mode == RotateMode::face ? std::nullopt : std::optional(false);
  };
  // Supplies the server, which the table's common signature has no room for.
  const auto wallmounted = [&server](Pos pos, const Node& node, RotateMode mode) {
    return turn_wallmounted(server, pos, node, mode);
  };
  // Coloured kinds share the plain kinds' functions, since those keep the upper bits.
  screwdriver.rotate = {{ParamType2::facedir, turn_facedir},    {ParamType2::colorfacedir, turn_facedir},
                        {ParamType2::fourdir, turn_4dir},       {ParamType2::color4dir, turn_4dir},
                        {ParamType2::wallmounted, wallmounted}, {ParamType2::colorwallmounted, wallmounted}};
  screwdriver.handler = [&server, &screwdriver](ItemStack stack, Actor* user, const Pointed& pointed, RotateMode mode,
                                                int uses) {
    return turn_node(server, screwdriver, std::move(stack), user, pointed, mode, uses);
  };

  const Translator t("screwdriver");
  const auto use = [&screwdriver](RotateMode mode) {
    return [&screwdriver, mode](ItemStack stack, Actor* user, const Pointed& pointed) {
      // The slot is called at click time, so wraps around the handler apply to this tool as well.
      return screwdriver.handler(std::move(stack), user, pointed, mode, kUses);
    };
  };
  server.content.register_tool(
      "screwdriver:screwdriver",
      {.description = t("Screwdriver") + "\n" + t("(left-click rotates face, right-click rotates axis)"),
       .inventory_image = "screwdriver.png",
       .groups = "tool=1",
       .on_use = use(RotateMode::face),
       .on_place = use(RotateMode::axis)});
  server.hooks.register_craft(shaped("screwdriver:screwdriver", "default:steel_ingot / group:stick"));
  // The names ending in 1 to 4 all lead to the one tool.
  for (int i = 1; i <= 4; ++i)
    server.content.register_alias("screwdriver:screwdriver" + std::to_string(i), "screwdriver:screwdriver");
}

}  // namespace screwdriver
