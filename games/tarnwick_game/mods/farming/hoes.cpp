/*
 * Makes hoes and does the tilling. Each hoe is registered as a tool whose use goes through the
 * package's `hoe_on_use` slot, filled here with `till`, which turns ground carrying a `Soil`
 * record into its dry form and wears the hoe. `add_hoes` fills both slots before it registers the
 * built-in table, since that loop calls `register_hoe` through its slot.
 */
#include "farming/parts.h"

namespace farming {
namespace {

using namespace engine;

struct HoeRow {
  std::string_view name, description, image, material;
  int max_uses;
  std::string_view groups;
};
// The last three can't be made any more: they keep old worlds' hoes working.
constexpr HoeRow kHoes[] = {
    {"farming:hoe_wood", "Wooden Hoe", "farming_tool_woodhoe.png", "group:wood", 30, "hoe=1 flammable=2"},
    {"farming:hoe_stone", "Stone Hoe", "farming_tool_stonehoe.png", "group:stone", 90, "hoe=1"},
    {"farming:hoe_steel", "Steel Hoe", "farming_tool_steelhoe.png", "default:steel_ingot", 500, "hoe=1"},
    {"farming:hoe_bronze", "Bronze Hoe", "farming_tool_bronzehoe.png", "", 220, "hoe=1 not_in_creative_inventory=1"},
    {"farming:hoe_mese", "Mese Hoe", "farming_tool_mesehoe.png", "", 350, "hoe=1 not_in_creative_inventory=1"},
    {"farming:hoe_diamond", "Diamond Hoe", "farming_tool_diamondhoe.png", "", 500, "hoe=1 not_in_creative_inventory=1"},
};

// An empty result means that nothing was tilled and the hoe took no wear.
std::optional<ItemStack> till(Server& server, ItemStack stack, Actor* user, const Pointed& pointed, int uses) {
  if (!pointed.is_node()) return {};
  const ItemDef* const ground = server.world.def(pointed.under);
  const Soil* const soil = ground ? ground->extensions.find<Soil>() : nullptr;
  // A rating of exactly 1 is needed, so ground that is tilled already, rated 2 or more, is
  // refused.
  if (!soil || soil->dry.empty() || soil->wet.empty() || ground->groups["soil"] != 1) return {};
  // The cell on top has to be air whichever side was clicked; grass in it is enough to refuse.
  if (server.world.get_node(up(pointed.under)).name != "air") return {};

  const std::string name = default_::name_of(user);
  for (const Pos pos : {pointed.under, pointed.above})
    if (server.hooks.refuses(pos, name)) return {};

  server.world.set_node(pointed.under, soil->dry);
  server.play_sound("default_dig_crumbly", {.pos = Vec3(pointed.under), .gain = 0.3}, true);
  if (server.hooks.is_creative(name)) return stack;
  // Looked up before the wear, since the last use empties the stack and its definition could not
  // be found from it.
  const ItemDef* const hoe = stack.definition(server.content);
  stack.add_wear_by_uses(server.content, uses);
  if (stack.empty() && hoe && hoe->sound.breaks)
    server.play_sound(hoe->sound.breaks->name, {.pos = Vec3(pointed.above), .gain = 0.5}, true);
  return stack;
}

void register_hoe(Server& server, Farming& farming, const std::string& name, HoeDef def) {
  const std::string plain = name.substr(name.starts_with(':') ? 1 : 0);
  ItemDef tool{.description = def.description.empty() ? farming.get_translator("Hoe") : def.description,
               .inventory_image = def.inventory_image.empty() ? "unknown_item.png" : def.inventory_image,
               .groups = def.groups};
  tool.sound.breaks = Sound{"default_tool_breaks"};
  // The slot is read at each use, so a package that replaces `hoe_on_use` changes hoes registered
  // before too.
  tool.on_use = [&farming, uses = def.max_uses](ItemStack stack, Actor* user, const Pointed& pointed) {
    return farming.hoe_on_use(std::move(stack), user, pointed, uses);
  };
  server.content.register_tool(":" + plain, std::move(tool));
  // A written recipe wins over `material`. `group:stone` as material gives two stones side by side
  // over a handle of two sticks; with neither given, as for the bronze hoe, there is no recipe.
  if (!def.recipe.empty())
    server.hooks.register_craft(shaped(plain, def.recipe));
  else if (!def.material.empty())
    server.hooks.register_craft(shaped(plain, def.material + " " + def.material + " / - group:stick / - group:stick"));
}

}  // namespace

void add_hoes(Server& server, Farming& farming) {
  farming.hoe_on_use = [&server](ItemStack stack, Actor* user, const Pointed& pointed, int uses) {
    return till(server, std::move(stack), user, pointed, uses);
  };
  farming.register_hoe = [&server, &farming](const std::string& name, HoeDef def) {
    register_hoe(server, farming, name, std::move(def));
  };
  for (const HoeRow& row : kHoes)
    farming.register_hoe(std::string(row.name), {.description = farming.get_translator(row.description),
                                                 .inventory_image = std::string(row.image),
                                                 .max_uses = row.max_uses,
                                                 .material = std::string(row.material),
                                                 .groups = row.groups});
}

}  // namespace farming
