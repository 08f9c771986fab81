/*
 * Registers the vessels mod: bottles and glasses from a table, a shelf that stores them, and glass
 * fragments for recycling. The shelf's window and hover text are kept in the node's metadata as
 * finished text, so they are built again whenever its inventory changes. What may be stored is
 * decided by the group "vessel", which the bottles and glasses get on registration. The default
 * mod supplies sounds, backgrounds and drops and has to be loaded first, while dungeon loot is
 * optional.
 */
#include "default/default.h"
#include "dungeon_loot/dungeon_loot.h"
#include "vessels/vessels.h"

namespace vessels {
namespace {

using namespace engine;

constexpr int kSlots = 16;

// In the recipe "M" stands for the material, which glass selects together with the sounds; count
// is how many vessels one craft yields.
struct VesselRow {
  std::string_view name, description, inventory_image, recipe;
  int count;
  bool glass = true;
};
constexpr VesselRow kVessels[] = {
    {"glass_bottle", "Empty Glass Bottle", "vessels_glass_bottle.png", "M - M / M - M / - M -", 10},
    {"drinking_glass", "Empty Drinking Glass", "vessels_drinking_glass_inv.png", "M - M / M - M / M M M", 14},
    {"steel_bottle", "Empty Heavy Steel Bottle", "vessels_steel_bottle.png", "M - M / M - M / - M -", 5, false},
};

// Writes a snapshot of the shelf, so it must run after every change to the inventory. Empty slots
// get a picture drawn over them.
void update_shelf(Server& server, const default_::Default& default_, Pos pos) {
  auto& meta = server.world.meta(pos);
  Form form;
  form.raw("size[8,7;]")
      .list("context", "vessels", 0, 0.3, 8, 2)
      .list("current_player", "main", 0, 2.85, 8, 1)
      .list("current_player", "main", 0, 4.08, 8, 3, 8)
      .listring("context", "vessels")
      .listring("current_player", "main")
      .add(default_.get_hotbar_bg(0, 2.85));
  int count = 0;
  // Slots count from 1, in two rows of eight: slot 9 gives column 0 at height 1.3. On a new shelf
  // this runs before the list has its size, so slots that do not exist yet have to read as empty.
  for (int slot = 1; slot <= kSlots; ++slot) {
    const ItemStack& stack = meta.inventory().get_stack("vessels", slot);
    if (stack.empty()) form.image((slot - 1) % 8, slot <= 8 ? 0.3 : 1.3, 1, 1, "vessels_shelf_slot.png");
    count += stack.count();
  }
  const Translator t("vessels");
  meta.set("form", form.text());
  meta.set("infotext", count == 0 ? t("Empty Vessels Shelf") : t("Vessels Shelf (@1 items)", count));
}

// The callbacks hold references to the server and to the default package, so both must outlive the
// registered node.
void register_shelf(Server& server, const default_::Default& default_) {
  const auto update = [&server, &default_](Pos pos) { update_shelf(server, default_, pos); };
  ItemDef def{.description = Translator("vessels")("Vessels Shelf"),
              .groups = "choppy=3 oddly_breakable_by_hand=2 flammable=3"};
  def.tiles = {"default_wood.png", "default_wood.png",  "default_wood.png",
               "default_wood.png", "vessels_shelf.png", "vessels_shelf.png"};
  def.paramtype2 = ParamType2::facedir;
  def.is_ground_content = false;
  def.sounds = default_.node_sound_wood_defaults({});
  def.on_construct = [&server, update](Pos pos) {
    update(pos);
    server.world.meta(pos).inventory().set_size("vessels", kSlots);
  };
  // A shelf that still holds something cannot be dug, so its contents are not lost that way.
  def.can_dig = [&server](Pos pos, Actor*) { return server.world.meta(pos).inventory().is_empty("vessels"); };
  // The return value is how many items may go in: the whole stack for a vessel, 0 for anything
  // else.
  def.allow_put = [&server](Pos, const std::string&, int, const ItemStack& stack, Actor*) {
    return server.content.group(stack.name(), "vessel") != 0 ? stack.count() : 0;
  };
  def.on_move = [update](Pos pos, const std::string&, int, const std::string&, int, int, Actor*) { update(pos); };
  def.on_put = def.on_take = [update](Pos pos, const std::string&, int, const ItemStack&, Actor*) { update(pos); };
  default_.set_inventory_action_loggers(def, "vessels shelf");
  // The contents are collected while the node and its inventory still exist. The callback removes
  // the node itself and returns the shelf along with what it held.
  def.extensions.get<default_::BlastNode>().on_blast = [&server, &default_](Pos pos, double) {
    std::vector<std::string> drops;
    default_.get_inventory_drops(pos, "vessels", drops);
    drops.push_back("vessels:shelf");
    server.world.remove_node(pos);
    return drops;
  };
  server.content.register_node("vessels:shelf", std::move(def));
  server.hooks.register_craft(shaped("vessels:shelf",
                                     "group:wood group:wood group:wood / group:vessel group:vessel group:vessel / "
                                     "group:wood group:wood group:wood"));
  server.hooks.register_craft(fuel("vessels:shelf", 30));
}

// The name yields both the node name and the texture for the world and the hand. The inventory
// image comes from the table because it can differ, as for the drinking glass.
void register_vessel(Server& server, const default_::Default& default_, const VesselRow& row) {
  const std::string name(row.name), texture = "vessels_" + name + ".png";
  ItemDef def{.description = Translator("vessels")(row.description),
              .inventory_image = std::string(row.inventory_image),
              .wield_image = texture,
              .groups = "vessel=1 dig_immediate=3 attached_node=1"};
  def.drawtype = DrawType::plantlike;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.is_ground_content = def.walkable = false;
  def.selection_box = fixed_box({-0.25, -0.5, -0.25, 0.25, 0.3, 0.25});
  def.sounds = row.glass ? default_.node_sound_glass_defaults({}) : default_.node_sound_defaults({});
  server.content.register_node("vessels:" + name, std::move(def));
  // For the glass bottle the output is "vessels:glass_bottle 10", and each M in the pattern
  // becomes "default:glass".
  server.hooks.register_craft(
      shaped("vessels:" + name + " " + std::to_string(row.count),
             replace_all(std::string(row.recipe), "M", row.glass ? "default:glass" : "default:steel_ingot")));
}

}  // namespace

void init(Server& server) {
  const auto& default_table = server.packages.get<default_::Default>();
  register_shelf(server, default_table);
  for (const VesselRow& row : kVessels) register_vessel(server, default_table, row);
  server.content.register_craft_item(
      "vessels:glass_fragments",
      {.description = Translator("vessels")("Glass Fragments"), .inventory_image = "vessels_glass_fragments.png"});
  // Two glass vessels of a kind make one lot of fragments, which is smelted into glass. A steel
  // bottle goes straight back to an ingot.
  const auto& register_craft = server.hooks.register_craft;
  register_craft(shapeless("vessels:glass_fragments", "vessels:glass_bottle vessels:glass_bottle"));
  register_craft(shapeless("vessels:glass_fragments", "vessels:drinking_glass vessels:drinking_glass"));
  register_craft(cooking("default:glass", "vessels:glass_fragments"));
  register_craft(cooking("default:steel_ingot", "vessels:steel_bottle"));
  // Without the dungeon loot mod, find gives null and this step is skipped.
  if (auto* loot = server.packages.find<dungeon_loot::DungeonLoot>())
    loot->register_({{.name = "vessels:glass_fragments", .chance = 0.35, .count = {{1, 4}}}});
}

}  // namespace vessels
