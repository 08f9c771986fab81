/*
 * Adds a boat that players craft, carry and set on water. Using the item runs place_boat, which
 * gives the pointed node the first say, insists on water, spawns the entity and hands back the
 * reduced stack. An empty optional means that nothing was placed.
 */
#include "boats/boats.h"
#include "default/default.h"

namespace boats {
namespace {

using namespace engine;

std::optional<ItemStack> place_boat(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (auto kept = server.click_through(stack, placer, pointed)) return kept;
  // Liquids are pointable for this item, so other liquids arrive here too and end without a boat.
  if (!pointed.is_node() || !server.world.in_group(pointed.under, "water")) return {};
  // Half a node up: water at y = 3 puts the boat at 3.5.
  ObjectRef boat = server.objects.add_entity(pointed.under + Vec3{0, 0.5, 0}, "boats:boat");
  // The item is taken only further down, so a failed spawn costs nothing.
  if (!boat) return {};
  if (placer) boat.set_yaw(dir_yaw(placer->look_dir()));
  if (!server.hooks.is_creative(default_::name_of(placer))) stack.take();
  return stack;
}

}  // namespace

void init(Server& server) {
  server.content.register_entity("boats:boat", Boat());
  server.content.register_craft_item("boats:boat",
                                     {.description = Translator("boats")("Boat"),
                                      .inventory_image = "boats_inventory.png",
                                      .wield_image = "boats_wield.png",
                                      .wield_scale = {2, 2, 1},
                                      .groups = "flammable=2",
                                      .liquids_pointable = true,
                                      .on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) {
                                        return place_boat(server, std::move(stack), placer, pointed);
                                      }});
  // Five wood in a U.
  server.hooks.register_craft(
      shaped("boats:boat", "- - - / group:wood - group:wood / group:wood group:wood group:wood"));
  server.hooks.register_craft(fuel("boats:boat", 20));
}

}  // namespace boats
