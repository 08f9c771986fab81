/*
 * Registers items that place a creature when used on a node, and builds their names, texts and
 * images from the creature's name and two colours. Both kinds share add_facing, which adds the
 * creature, makes room for it and turns it. Spawn items go through place, with its click-through,
 * antispam and on_spawn handling, while spawn eggs use a shorter routine of their own.
 */
#include <cctype>
#include <cmath>

#include "engine/objects/physics.h"
#include "velmora/velmora.h"

namespace velmora {

using namespace engine;

// Without a colon, find gives npos and adding 1 wraps to 0, so the whole name is used; item_name
// relies on the same wrap and then puts its prefix in front.
std::string correct_name(std::string_view name) { return title_case(name.substr(name.find(':') + 1)); }

std::string_view caught_in(const ItemStack& holder) {
  return holder.meta().has("staticdata") ? std::string_view(holder.meta().get("mob")) : "";
}

namespace {

// The prefix goes behind the colon: "velmora:fox" becomes "velmora:spawn_fox".
std::string item_name(std::string_view name) { return std::string(name).insert(name.find(':') + 1, "spawn_"); }

std::string crystal(std::string_view primary, std::string_view secondary) {
  const auto tinted = [](const char* part, std::string_view color) {
    // The parentheses keep each tint to its own layer; without them the second multiply would also
    // colour the first image. The colours are given without the leading "#".
    return "(velmora_spawning_crystal_" + std::string(part) + ".png^[multiply:#" + std::string(color) + ")";
  };
  return tinted("primary", primary) + "^" + tinted("secondary", secondary);
}

/// None when it couldn't be added.
ObjectRef add_facing(Server& server, const std::string& name, Vec3 pos, int64_t yaw) {
  ObjectRef creature = server.objects.add_entity(pos, name);
  make_room(server.world, creature);
  creature.set_yaw(double(yaw));
  // Brings last_yaw in line with the new yaw right away, before on_step first records it.
  if (Mob* const mob = creature.entity<Mob>()) mob->last_yaw = creature.yaw();
  return creature;
}

ItemStack place(Server& server, const std::string& name, const SpawnItem& item, ItemStack stack, Actor* placer,
                const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  // The clicked node has the first say; when it handles the click, its stack is the result and
  // nothing is placed.
  if (auto kept = server.click_through(stack, placer, pointed)) return *kept;
  const std::string by = placer ? placer->name() : "";
  const EntityDef* const kind = server.content.find_entity(name);
  if (!kind || server.hooks.refuses(pointed.above, by)) return stack;

  Vec3 pos = pointed.above;
  // The lower edge ends up 0.01 above the bottom of the cell: with y1 at -0.5 the position rises
  // by 0.01, with y1 at -1 by 0.51.
  pos.y += std::abs(kind->example->properties.collisionbox.y1) - 0.49;  // its feet on the node below
  // One creature of the same name this close stops the placing, and the stack is returned whole.
  if (item.antispam) {
    const Vec3 reach{0.51, 0.51, 0.51};
    for (const ObjectRef& object : server.objects.objects_in_box(pos - reach, pos + reach))
      if (object.entity_name() == name) return stack;
  }
  const ObjectRef creature = add_facing(server, name, pos, server.random(0, 6));
  if (!creature) return stack;
  if (Mob* const mob = creature.entity<Mob>()) item.on_spawn(*mob, placer);
  // Taken last, so an item is spent only once the creature exists.
  if (item.consume_in_creative || !server.hooks.is_creative(by)) stack.take();
  return stack;
}

}  // namespace

ItemDef& register_spawn_item(Server& server, std::string_view name, SpawnItem item) {
  ItemDef def{.description = item.description.empty() ? "Spawn " + correct_name(name) : item.description,
              .inventory_image = item.inventory_image};
  // A given image wins over the colours here; in register_spawn_egg the two colours replace it.
  if (def.inventory_image.empty() && !item.col1.empty() && !item.col2.empty())
    def.inventory_image = crystal(item.col1, item.col2);
  const std::string itemstring = item.itemstring.empty() ? item_name(name) : item.itemstring;
  // The item is moved into the handler, so its description, image and itemstring have to be read
  // before this. The server is held by reference and must outlive the definition.
  def.on_place = [&server, name = std::string(name), item = std::move(item)](
                     ItemStack stack, Actor* placer, const Pointed& pointed) -> std::optional<ItemStack> {
    return place(server, name, item, std::move(stack), placer, pointed);
  };
  return server.content.register_craft_item(itemstring, std::move(def));
}

ItemDef& register_spawn_egg(Server& server, std::string_view name, std::string_view col1, std::string_view col2,
                            std::string inventory_image) {
  ItemDef def{.description = "Spawn " + correct_name(name), .inventory_image = std::move(inventory_image)};
  if (!col1.empty() && !col2.empty()) def.inventory_image = crystal(col1, col2);
  def.on_place = [&server, name = std::string(name)](ItemStack stack, Actor* placer,
                                                     const Pointed& pointed) -> std::optional<ItemStack> {
    const EntityDef* const kind = server.content.find_entity(name);
    if (!kind || !pointed.is_node() || server.hooks.refuses(pointed.above, placer ? placer->name() : "")) return stack;
    Vec3 pos = pointed.above;
    // Leaves the feet 0.1 above the bottom of the cell, where place leaves 0.01: with y1 at -0.5
    // the position rises by 0.1.
    pos.y += std::abs(kind->example->properties.collisionbox.y1) - 0.4;
    if (add_facing(server, name, pos, server.random(1, 6)) && !server.hooks.is_creative("")) stack.take();
    return stack;
  };
  return server.content.register_craft_item(item_name(name), std::move(def));
}

}  // namespace velmora
