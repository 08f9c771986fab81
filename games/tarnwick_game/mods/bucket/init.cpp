/*
 * Provides the empty bucket, the filled ones and the slot through which other mods add liquids.
 * Registering a liquid files it under its source and flowing node, and creates an item that pours
 * it. The empty bucket's on_use goes to scoop, which looks up the pointed node there; a filled
 * bucket's on_place goes to pour, which gives the empty one back. Both ask refused before they
 * change the world, and return an empty optional when the stack stays as it was.
 */
#include "bucket/bucket.h"
#include "default/default.h"
#include "dungeon_loot/dungeon_loot.h"

namespace bucket {
namespace {

using namespace engine;

// Name for the log only; a user without a name shows up as "A mod".
std::string actor(const Actor* user) {
  const std::string name = default_::name_of(user);
  return name.empty() ? "A mod" : name;
}

/// Logs and records it when the place isn't the user's.
bool refused(Server& server, Pos pos, const Actor* user, const std::string& action) {
  const std::string name = default_::name_of(user);
  // The protection hook gets the plain name, which may be empty, not the "A mod" of the log.
  if (!server.hooks.is_protected(pos, name)) return false;
  server.log.action(actor(user) + " tried to " + action + " at protected position " + pos_text(pos) + " with a bucket");
  server.hooks.record_violation(pos, name);
  return true;
}

void log_done(Server& server, Pos pos, const Actor* user, const std::string& action) {
  server.log.action(actor(user) + " " + action + " at " + pos_text(pos) + " with a bucket");
}

// Takes a source into the bucket and returns the new wielded stack. With on_use set, ordinary
// punches of objects and nodes come through here too, so they are passed on.
std::optional<ItemStack> scoop(Server& server, const Bucket& bucket, ItemStack stack, Actor* user,
                               const Pointed& pointed) {
  if (pointed.is_object()) {
    ObjectRef(pointed.ref)
        .punch({.puncher = user ? user->ref() : ObjectRef(),
                .time_from_last_punch = 1,
                .tool_capabilities = {.full_punch_interval = 1}});
    return {};
  }
  if (!pointed.is_node()) return {};
  const Pos pos = pointed.under;
  const Node node = server.world.get_node(pos);
  const auto liquid = bucket.liquids.find(node.name);
  // Flowing nodes are in the map as well, so being found isn't enough: the node has to be the
  // source, and the liquid must have a bucket.
  if (liquid == bucket.liquids.end() || liquid->second.itemname.empty() || node.name != liquid->second.source) {
    if (const ItemDef* const def = server.world.def(pos)) def->on_punch(pos, node, user, pointed);
    return {};
  }
  if (refused(server, pos, user, "take " + std::string(node.name))) return {};

  ItemStack full(liquid->second.itemname, 1);
  // A stack can't be half filled: one bucket leaves it, and the full one goes to the inventory or
  // to the user's feet.
  if (stack.count() > 1) {
    Inventory* const inventory = user ? user->inventory() : nullptr;
    if (inventory && inventory->has_room("main", full)) {
      inventory->add("main", full);
    } else if (user) {
      Vec3 at = user->pos();
      // Rounds the height to the nearest whole node: 7.4 becomes 7, 7.5 becomes 8.
      at.y = std::floor(at.y + 0.5);
      server.objects.add_item(at, full);
    }
    stack.take();
  } else {
    // A single bucket is swapped in the hand, so no free slot is needed.
    stack = std::move(full);
  }
  const std::string action = "picked up " + liquid->second.source;
  // The scooped node is still there but doesn't count as its own neighbour; a lone source is
  // removed.
  if (liquid->second.force_renew && server.world.nearest_node(pos, 1, liquid->second.source)) {
    log_done(server, pos, user, action + " (force renewed)");
  } else {
    log_done(server, pos, user, action);
    server.world.remove_node(pos);
  }
  return stack;
}

// Empties a bucket into the pointed node if that can be replaced, otherwise into the one in front
// of it.
std::optional<ItemStack> pour(Server& server, const std::string& source, const ItemStack& stack, Actor* user,
                              const Pointed& pointed) {
  if (!pointed.is_node()) return {};
  // The clicked node goes first, so a chest opens instead of being flooded.
  if (auto kept = server.click_through(stack, user, pointed)) return kept;
  const auto open = [&](Pos pos) {
    const ItemDef* const def = server.world.def(pos);
    return def && def->buildable_to;
  };
  const Pos pos = open(pointed.under) ? pointed.under : pointed.above;
  // Protection is asked only for a place that could take the liquid, so clicking at a blocked one
  // records no violation.
  if (!open(pos) || refused(server, pos, user, "place " + source)) return {};
  server.world.set_node(pos, source);
  log_done(server, pos, user, "placed " + source);
  // Replaces the whole stack with one empty bucket, which fits because filled ones are registered
  // with a stack_max of 1.
  return ItemStack("bucket:bucket_empty", 1);
}

void register_liquid(Server& server, Bucket& bucket, const LiquidDef& def) {
  // Keeps only the Liquid part; image, name and groups are needed just for the item below.
  Liquid liquid = def;
  // ":ooze:bucket" is stored as "ooze:bucket", the name stacks carry, while registration below
  // still gets the colon.
  liquid.itemname = def.itemname.substr(def.itemname.starts_with(':') ? 1 : 0);
  bucket.liquids[def.source] = bucket.liquids[def.flowing] = liquid;
  // The liquid stays in the map without an item, so other code can find it but no bucket takes it.
  if (def.itemname.empty()) return;
  server.content.register_craft_item(
      def.itemname, {.description = def.name,
                     .inventory_image = def.inventory_image,
                     .groups = def.groups,
                     .stack_max = 1,
                     .liquids_pointable = true,
                     .on_place = [&server, source = def.source](ItemStack stack, Actor* user, const Pointed& pointed) {
                       return pour(server, source, stack, user, pointed);
                     }});
}

}  // namespace

void init(Server& server) {
  auto& bucket = server.packages.add<Bucket>();
  const Translator t("bucket");
  // Set before the calls below, which go through the same slot as other mods.
  bucket.register_liquid = [&server, &bucket](const LiquidDef& def) { register_liquid(server, bucket, def); };
  server.content.register_alias("bucket", "bucket:bucket_empty");
  server.content.register_alias("bucket_water", "bucket:bucket_water");
  server.content.register_alias("bucket_lava", "bucket:bucket_lava");
  server.hooks.register_craft(
      shaped("bucket:bucket_empty", "default:steel_ingot - default:steel_ingot / - default:steel_ingot -"));
  server.content.register_craft_item(
      "bucket:bucket_empty", {.description = t("Empty Bucket"),
                              .inventory_image = "bucket.png",
                              .groups = "tool=1",
                              .liquids_pointable = true,
                              .on_use = [&server, &bucket](ItemStack stack, Actor* user, const Pointed& pointed) {
                                return scoop(server, bucket, std::move(stack), user, pointed);
                              }});

  // Builds the names from one word: "lava" gives default:lava_source, default:lava_flowing and
  // bucket:bucket_lava.
  const auto full = [](const std::string& liquid, bool force_renew) {
    return Liquid{"default:" + liquid + "_source", "default:" + liquid + "_flowing", "bucket:bucket_" + liquid,
                  force_renew};
  };
  bucket.register_liquid({full("water", false), "bucket_water.png", t("Water Bucket"), "tool=1 water_bucket=1"});
  // River water doesn't renew itself; so buckets dig no holes into rivers.
  bucket.register_liquid(
      {full("river_water", true), "bucket_river_water.png", t("River Water Bucket"), "tool=1 water_bucket=1"});
  bucket.register_liquid({full("lava", false), "bucket_lava.png", t("Lava Bucket"), "tool=1"});

  CraftDef lava = fuel("bucket:bucket_lava", 60);
  // Without this the bucket would burn along with the lava.
  lava.replacements = {{"bucket:bucket_lava", "bucket:bucket_empty"}};
  server.hooks.register_craft(lava);

  // Dungeon loot is optional. In "normal" dungeons water buckets are limited to y = 0 and above,
  // lava buckets to below 0.
  if (auto* loot = server.packages.find<dungeon_loot::DungeonLoot>())
    loot->register_({{.name = "bucket:bucket_empty", .chance = 0.55},
                     {.name = "bucket:bucket_water", .chance = 0.45, .types = "sandstone desert ice"},
                     {.name = "bucket:bucket_water", .chance = 0.45, .y = {{0, 32768}}, .types = "normal"},
                     {.name = "bucket:bucket_lava", .chance = 0.45, .y = {{-32768, -1}}, .types = "normal"}});
}

}  // namespace bucket
