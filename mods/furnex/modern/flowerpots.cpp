/*
 * Registers three pots that take a flower by right-click, and one plastic pot that is an ordinary
 * piece. Each of the three becomes an empty node and one node per flower, so the node's name is
 * the only record of what a pot holds. A click swaps one node for another, and the flower that
 * comes out goes to the player or is dropped by the pot.
 */
#include <algorithm>

#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// The position in this list becomes the flower_in_pot group value, from 1 for rose to 8 for
// tulip_black, so reordering changes those values. Each name also forms an item name, a texture
// file name and a node name's ending.
constexpr std::string_view kFlowers[] = {"rose",     "tulip", "dandelion_yellow", "chrysanthemum_green",
                                         "geranium", "viola", "dandelion_white",  "tulip_black"};
std::string flower_item(std::string_view flower) { return "flowers:" + std::string(flower); }

/// The flower that a stack is, or none.
std::optional<std::string_view> flower_of(const Server& server, const ItemStack& stack) {
  // Something in the flower group that is missing from kFlowers still counts as none, because no
  // filled pot exists for it.
  if (server.content.group(stack.name(), "flower") == 0) return {};
  // The result views the table's literal, not the stack's name, and so stays valid once the stack
  // changes.
  for (const std::string_view flower : kFlowers)
    if (stack.name() == flower_item(flower)) return flower;
  return {};
}

/// Into the hands, or down by the pot.
void give_back(Server& server, Pos pos, Player* taker, const std::string& flower) {
  // What does not fit into the inventory comes back from add and is dropped at pos. With a null
  // taker the whole stack is dropped.
  ItemStack left(flower);
  if (taker) left = taker->inventory()->add("main", std::move(left));
  if (!left.empty()) server.objects.add_item(pos, left);
}

/// `held`: what is in the pot, "" for nothing.
std::optional<ItemStack> click_pot(Server& server, const std::string& pot, std::string_view held, Pos pos,
                                   const Node& node, Player& player, ItemStack stack) {
  // With a rose in the pot, a click with a tulip swaps the two and uses up one tulip. A click with
  // a rose, or with something that is no flower, empties the pot. An empty result means that
  // nothing was done.
  const auto flower = flower_of(server, stack);
  if ((held.empty() && !flower) || server.hooks.refuses(pos, player.name())) return {};
  // For an empty pot held is "", which differs from each flower, so this branch is always taken
  // there. The code after it therefore runs only when the pot holds something.
  if (flower && *flower != held) {
    // param2 is passed on so that the pot keeps its facing.
    server.world.set_node(pos, pot + "_with_flower_" + std::string(*flower), node.param2);
    stack.take();
    if (!held.empty()) give_back(server, pos, &player, flower_item(held));
    return stack;
  }
  // The returned stack replaces the wielded one after this call. A flower added now could land in
  // that very slot, as when the hand holds the same kind, and be overwritten. Hence the delay,
  // with the player looked up again by name, since the reference may no longer be valid by then.
  server.world.set_node(pos, pot, node.param2);
  // Once the hand has been put back as it was.
  server.after(0, [&server, pos, name = player.name(), flower = flower_item(held)] {
    give_back(server, pos, server.get_player_by_name(name), flower);
  });
  return stack;
}

struct Pot {
  std::string_view name;
  Box box;
  // Textures here are full file names, split at spaces into tiles, and get no prefix or extension
  // added.
  std::string_view textures, cells;
  CraftType type = CraftType::shaped;
};
constexpr Pot kPots[] = {
    {"terracotta_flowerpot",
     {-0.4, -0.5, -0.4, 0.4, 0.25, 0.4},
     "furnex_terracotta_material2.png^[multiply:brown furnex_terracotta_material.png^[multiply:brown "
     "default_dirt.png",
     "terracotta_fragment terracotta_fragment terracotta_fragment / terracotta_fragment default:dirt "
     "terracotta_fragment / dye:red - -"},
    {"green_small_flowerpot",
     {-0.3, -0.5, -0.3, 0.3, 0.05, 0.3},
     "furnex_terracotta_material.png^[multiply:palegreen default_dirt.png",
     "terracotta_fragment default:dirt dye:green / terracotta_fragment - -"},
    {"glass_vase",
     {-0.2, -0.5, -0.2, 0.2, 0.2, 0.2},
     "furnex_gloss.png^[opacity:120",
     "xpanes:pane_flat xpanes:pane_flat",
     CraftType::shapeless},
};

// Builds one definition, copies it for each flower, and moves it into the empty pot's registration
// at the end.
void register_pot(Server& server, const Pot& row) {
  const std::string name = "furnex:" + std::string(row.name);
  const bool glass = row.name == "glass_vase";
  const auto& base = server.packages.get<default_::Default>();
  ItemDef def{.description = t(title_of(row.name) + " (right-click to place wielded flower)"),
              .groups = {{"cracky", 1.5}}};
  if (glass) def.inventory_image = def.wield_image = "furnex_glass_vase_inv.png";
  def.drawtype = DrawType::mesh;
  for (const std::string& texture : NameList(row.textures)) def.tiles.emplace_back(texture);
  def.visual_scale = 0.5;
  def.use_texture_alpha = "clip";
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.selection_box = def.collision_box = fixed_box(row.box);
  def.sounds = glass ? base.node_sound_glass_defaults({}) : base.node_sound_stone_defaults({});
  // Makes a handler for one content. The handler stores held as a view, so pass only strings that
  // live as long as the program, as kFlowers and "" do.
  const auto click = [&server, name](std::string_view held) {
    return [&server, name, held](Pos pos, const Node& node, Actor* clicker, ItemStack stack,
                                 const Pointed&) -> std::optional<ItemStack> {
      Player* const player = as_player(clicker);
      return player ? click_pot(server, name, held, pos, node, *player, std::move(stack)) : std::nullopt;
    };
  };
  int number = 0;
  for (const std::string_view flower : kFlowers) {
    ItemDef full = def;
    full.mesh = "furnex_" + std::string(row.name) + "_with_flower.b3d";
    // Appended after the pot's own tiles, so the flower is always the last one.
    full.tiles.emplace_back("flowers_" + std::string(flower) + ".png");
    // Digging a filled pot drops the empty one, while after_dig_node returns the flower; together
    // they give back both parts.
    full.drop = name;
    full.groups.set("not_in_creative_inventory", 1);
    full.groups.set("flower_in_pot", ++number);
    full.on_rightclick = click(flower);
    full.after_dig_node = [&server, flower](Pos pos, const Node&, const NodeTable&, Actor* digger) {
      give_back(server, pos, as_player(digger), flower_item(flower));
    };
    server.content.register_node(name + "_with_flower_" + std::string(flower), std::move(full));
  }
  def.mesh = "furnex_" + std::string(row.name) + ".b3d";
  def.on_rightclick = click("");
  server.content.register_node(name, std::move(def));
  // Only the empty pot gets a recipe here; filled ones come about by clicking.
  register_recipe(server, row.name, {row.type, row.cells});
}

constexpr PieceRow kPlasticPot = {
    "white_plastic_flowerpot",
    "White Plastic Flowerpot",
    "plastic",
    "white_plastic_pot",
    {Box()},
    grid("plastic_sheet plastic_sheet plastic_sheet / plastic_sheet default:dirt plastic_sheet / "
         "plastic_sheet plastic_sheet plastic_sheet")};

}  // namespace

void register_flowerpots(Server& server) {
  for (const Pot& row : kPots) register_pot(server, row);
  PieceDef pot = piece_of(kPlasticPot);
  // Added as a second tile by its full name, before the piece is moved away.
  pot.node.tiles.emplace_back("default_dirt.png");
  register_piece(server, std::move(pot));
}

}  // namespace furnex
