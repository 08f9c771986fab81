// Guano makes plants grow, and travels in buckets.
#include "faunel/faunel.h"

namespace faunel {

using namespace engine;

namespace {

/// Every plant near by that has air above it, a stage further. Answers whether any grew.
bool fertilise(Server& server, Pos around, const std::string& by) {
  // Reaches five nodes from the middle along each axis, up and down included.
  const Vec3 reach{5, 5, 5};
  bool grown = false;
  // Protection is asked for plant by plant, so a protected field next door is left out without
  // stopping the rest. The |= calls grow_crop even after one has grown.
  for (const Pos pos :
       server.world.nodes_under_air(around - reach, around + reach, "group:grass group:plant group:flora group:crop"))
    if (!server.hooks.is_protected(pos, by)) grown |= !grow_crop(server, pos, 1).empty();
  return grown;
}

std::optional<ItemStack> empty_bucket(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  // A node that answers the click with a stack of its own comes first, and then nothing is poured.
  if (auto kept = server.click_node(stack, placer, pointed)) return kept;
  const std::string by = placer ? placer->name() : "";
  if (server.hooks.refuses(pointed.under, by)) return {};
  // Guano is laid down only where no plant grew. When it can't be laid either, the full bucket is
  // handed back unchanged.
  if (!fertilise(server, pointed.under, by)) {
    const ItemDef* const there = server.world.def(pointed.above);
    if (!there || !there->buildable_to || server.hooks.refuses(pointed.above, by)) return stack;
    server.world.set_node(pointed.above, "faunel:guano");
    server.fall_at(pointed.above);
  }
  // collect wrote down which bucket was filled. If that is missing, or names an item that isn't
  // registered, a plain empty bucket is given.
  const std::string bucket = stack.meta().get("original_item");
  return !bucket.empty() && server.content.find(bucket) ? ItemStack(bucket, 1) : ItemStack("bucket:bucket_empty");
}

void collect(Server& server, Pos pos, Actor* puncher) {
  Player* const player = as_player(puncher);
  if (!player) return;
  ItemStack bucket = player->wielded_item(), guano("faunel:bucket_guano");
  // Looks for a part of the name, so that empty buckets with other prefixes serve as well.
  if (bucket.name().find("bucket_empty") == std::string::npos) return;
  Inventory& inventory = *player->inventory();
  // Set before has_room is asked, so that room is sought for the very item that will be added.
  // Bucket, inventory and node change only after both checks have passed.
  guano.meta().set("original_item", bucket.name());
  if (!inventory.has_room("main", guano) || server.hooks.refuses(pos, player->name())) return;
  bucket.take();
  player->set_wielded_item(std::move(bucket));
  inventory.add("main", std::move(guano));
  server.world.remove_node(pos);
}

}  // namespace

void register_guano(Server& server) {
  server.content.register_craft_item("faunel:bucket_guano",
                                     {.description = "Bucket of Guano",
                                      .inventory_image = "faunel_guano_bucket.png",
                                      .groups = "flammable=3",
                                      .stack_max = 1,
                                      .on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) {
                                        return empty_bucket(server, std::move(stack), placer, pointed);
                                      }});
  server.content.register_node(
      "faunel:guano",
      {.description = "Guano",
       .groups = "crumbly=3 falling_node=1 not_in_creative_inventory=1",
       .drawtype = DrawType::nodebox,
       .tiles = {"faunel_guano.png"},
       .paramtype = ParamType::light,
       .walkable = false,
       .buildable_to = true,
       .floodable = true,
       .node_box = fixed_box({-0.5, -0.5, -0.5, 0.5, -0.25, 0.5}),
       .on_punch = [&server](Pos pos, const Node&, Actor* puncher, const Pointed&) { collect(server, pos, puncher); }});
}

}  // namespace faunel
