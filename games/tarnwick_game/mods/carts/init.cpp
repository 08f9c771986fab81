/*
 * Sets up the package: the rails, the cart entity with its item and recipe, and rails as dungeon
 * loot. The Carts package is added first, because the registrations fill its slots and carts look
 * it up while they run. Clicking with the item goes to place_cart, and a cart's changes of driver
 * go through manage_attachment to seat.
 */
#include "carts/cart.h"
#include "carts/parts.h"
#include "default/default.h"
#include "dungeon_loot/dungeon_loot.h"
#include "player_api/player_api.h"

namespace carts {
namespace {

using namespace engine;

void seat(Player& player, const ObjectRef& vehicle) {
  if (!vehicle) return player_api::get_off(player);
  const Vec3 eyes{0, -4, 0};
  player_api::get_on(player, vehicle, {.offset = {0, -4.5, 0}, .eyes_first = eyes, .eyes_third = eyes});
}

// The clicked node is preferred if it is a rail, then the one in front of it. A click that the
// node itself answers comes first. The sound is played and the item used up after the cart really
// exists, so a failed try costs nothing; in creative mode the stack stays whole.
std::optional<ItemStack> place_cart(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (auto kept = server.click_through(stack, placer, pointed)) return kept;
  if (!pointed.is_node()) return {};
  const bool under = is_rail(server.world, pointed.under, {});
  if (!under && !is_rail(server.world, pointed.above, {})) return {};
  if (!server.objects.add_entity(under ? pointed.under : pointed.above, "carts:cart")) return {};
  server.play_sound("default_place_node_metal", {.pos = Vec3(pointed.above), .gain = 0.5}, true);
  if (!server.hooks.is_creative(default_::name_of(placer))) stack.take();
  return stack;
}

}  // namespace

void register_cart(Server& server, Carts& carts) {
  const auto& t = carts.get_translator;
  carts.manage_attachment = seat;
  server.content.register_entity("carts:cart", Cart());
  server.content.register_craft_item(
      "carts:cart", {.description = t("Cart") + "\n" + t("(Sneak+Click to pick up)"),
                     .inventory_image = "[inventorycube{carts_cart_top.png{carts_cart_front.png{carts_cart_side.png",
                     .wield_image = "carts_cart_front.png",
                     .on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) {
                       return place_cart(server, std::move(stack), placer, pointed);
                     }});
  server.hooks.register_craft(shaped("carts:cart",
                                     "default:steel_ingot - default:steel_ingot / "
                                     "default:steel_ingot default:steel_ingot default:steel_ingot"));
}

void init(Server& server) {
  auto& carts = server.packages.add<Carts>();
  carts.modpath = server.packages.path("carts");
  register_rails(server, carts);
  register_cart(server, carts);
  // Dungeon loot is optional, so rails are offered as loot just when that package is there.
  if (auto* loot = server.packages.find<dungeon_loot::DungeonLoot>())
    loot->register_({{.name = "carts:rail", .chance = 0.35, .count = {{1, 6}}}});
}

}  // namespace carts
