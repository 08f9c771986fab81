/*
 * Gives the bare hand its digging powers, then registers the tools, their crafting recipes and the
 * burn values of the wooden ones. A tool's name carries its design: the part before the underscore
 * selects a row of kKinds, the part after it names the material for texture and groups. The
 * recipes don't come from kTools but from crossing kKinds with kMaterials, so both sides meet only
 * through equal names such as `default:pick_wood`. A new material therefore needs a tool row for
 * each kind and one row in kMaterials.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// The name has to be a kind from kKinds, an underscore and a material, since register_tools cuts
// it apart at the first underscore.
struct ToolRow {
  std::string_view name, description;
  double interval;
  int drop_level;
  double times[3];  // by rating 1, 2, 3; 0 = can't
  int uses, maxlevel;
  double damage;
};

constexpr ToolRow kTools[] = {
    {"pick_wood", "Wooden Pickaxe", 1.2, 0, {0, 0, 1.60}, 10, 1, 2},
    {"pick_stone", "Stone Pickaxe", 1.3, 0, {0, 2.0, 1.00}, 20, 1, 3},
    {"pick_bronze", "Bronze Pickaxe", 1.0, 1, {4.50, 1.80, 0.90}, 20, 2, 4},
    {"pick_steel", "Steel Pickaxe", 1.0, 1, {4.00, 1.60, 0.80}, 20, 2, 4},
    {"pick_mese", "Mese Pickaxe", 0.9, 3, {2.4, 1.2, 0.60}, 20, 3, 5},
    {"pick_diamond", "Diamond Pickaxe", 0.9, 3, {2.0, 1.0, 0.50}, 30, 3, 5},
    {"shovel_wood", "Wooden Shovel", 1.2, 0, {3.00, 1.60, 0.60}, 10, 1, 2},
    {"shovel_stone", "Stone Shovel", 1.4, 0, {1.80, 1.20, 0.50}, 20, 1, 2},
    {"shovel_bronze", "Bronze Shovel", 1.1, 1, {1.65, 1.05, 0.45}, 25, 2, 3},
    {"shovel_steel", "Steel Shovel", 1.1, 1, {1.50, 0.90, 0.40}, 30, 2, 3},
    {"shovel_mese", "Mese Shovel", 1.0, 3, {1.20, 0.60, 0.30}, 20, 3, 4},
    {"shovel_diamond", "Diamond Shovel", 1.0, 1, {1.10, 0.50, 0.30}, 30, 3, 4},
    {"axe_wood", "Wooden Axe", 1.0, 0, {0, 3.00, 1.60}, 10, 1, 2},
    {"axe_stone", "Stone Axe", 1.2, 0, {3.00, 2.00, 1.30}, 20, 1, 3},
    {"axe_bronze", "Bronze Axe", 1.0, 1, {2.75, 1.70, 1.15}, 20, 2, 4},
    {"axe_steel", "Steel Axe", 1.0, 1, {2.50, 1.40, 1.00}, 20, 2, 4},
    {"axe_mese", "Mese Axe", 0.9, 1, {2.20, 1.00, 0.60}, 20, 3, 6},
    {"axe_diamond", "Diamond Axe", 0.9, 1, {2.10, 0.90, 0.50}, 30, 3, 7},
    {"sword_wood", "Wooden Sword", 1.0, 0, {0, 1.6, 0.40}, 10, 1, 2},
    {"sword_stone", "Stone Sword", 1.2, 0, {0, 1.4, 0.40}, 20, 1, 4},
    {"sword_bronze", "Bronze Sword", 0.8, 1, {2.75, 1.30, 0.375}, 25, 2, 6},
    {"sword_steel", "Steel Sword", 0.8, 1, {2.5, 1.20, 0.35}, 30, 2, 6},
    {"sword_mese", "Mese Sword", 0.7, 1, {2.0, 1.00, 0.35}, 30, 3, 7},
    {"sword_diamond", "Diamond Sword", 0.7, 1, {1.90, 0.90, 0.30}, 40, 3, 8},
};

struct KindRow {
  std::string_view kind, group, dig_group, recipe;  // M is the material
  double fuel;                                      // of the wooden one
};
constexpr KindRow kKinds[] = {
    {"pick", "pickaxe", "cracky", "M M M / - group:stick - / - group:stick -", 6},
    {"shovel", "shovel", "crumbly", "M / group:stick / group:stick", 4},
    {"axe", "axe", "choppy", "M M / M group:stick / - group:stick", 6},
    {"sword", "sword", "snappy", "M / M / group:stick", 5},
};

// The first half has to be spelled as in the tool names. A group as ingredient lets different
// nodes of that group be mixed in one recipe.
constexpr std::pair<std::string_view, std::string_view> kMaterials[] = {
    {"wood", "group:wood"},           {"stone", "group:stone"},
    {"steel", "default:steel_ingot"}, {"bronze", "default:bronze_ingot"},
    {"mese", "default:mese_crystal"}, {"diamond", "default:diamond"},
};

// Compares what stands before the underscore: "pick_wood" gives "pick". The result of the search
// is dereferenced as it is, so the kind must be in kKinds.
const KindRow& kind_of(std::string_view tool) {
  return *std::find_if(std::begin(kKinds), std::end(kKinds),
                       [&](const KindRow& row) { return tool.substr(0, tool.find('_')) == row.kind; });
}

// The item with the empty name is the hand. It has no `choppy` entry, but a trunk with
// oddly_breakable_by_hand=1 still yields to it in 3.50 seconds through the third group.
void give_the_hand_its_powers(Server& server) {
  server.content.override_item("", [](ItemDef& hand) {
    hand.wield_scale = {1, 1, 2.5};
    hand.tool_capabilities = engine::ToolCapabilities{
        .full_punch_interval = 0.9,
        .dig_groups = {{"crumbly", {.times = {{2, 3.00}, {3, 0.70}}}},
                       {"snappy", {.times = {{3, 0.40}}}},
                       {"oddly_breakable_by_hand", {.times = {{1, 3.50}, {2, 2.00}, {3, 0.70}}}}},
        .damage_groups = {{"fleshy", 1}}};
  });
}

}  // namespace

void register_tools(Server& server, Default& default_) {
  give_the_hand_its_powers(server);
  for (const ToolRow& row : kTools) {
    const KindRow& kind = kind_of(row.name);
    // "sword_diamond" gives "diamond".
    const std::string material(row.name.substr(row.name.find('_') + 1));
    engine::DigGroup digs{.uses = row.uses, .maxlevel = row.maxlevel};
    // A zero is left out rather than stored, because a rating without a time is one the tool can't
    // dig. The wooden pickaxe ends up with {3: 1.60} alone.
    for (int rating = 1; rating <= 3; ++rating)
      if (row.times[rating - 1] > 0) digs.times[rating] = row.times[rating - 1];
    // Textures name the material first: "pick_wood" is drawn with default_tool_woodpick.png.
    ItemDef def{.description = default_.get_translator(row.description),
                .inventory_image = "default_tool_" + material + std::string(kind.kind) + ".png"};
    // Needs inventory_image to be set already, as it appends a quarter turn to that texture.
    if (kind.kind == "shovel") def.wield_image = def.inventory_image + "^[transformR90";
    def.groups.set(kind.group, 1);
    if (material == "wood") def.groups.set("flammable", 2);
    def.tool_capabilities = engine::ToolCapabilities{.full_punch_interval = row.interval,
                                                     .max_drop_level = row.drop_level,
                                                     .dig_groups = {{std::string(kind.dig_group), digs}},
                                                     .damage_groups = {{"fleshy", row.damage}}};
    def.sound.breaks = engine::Sound{"default_tool_breaks"};
    server.content.register_tool("default:" + std::string(row.name), std::move(def));
  }
  // Every M becomes the ingredient, so a steel sword is "default:steel_ingot / default:steel_ingot
  // / group:stick". Slashes part the rows and a dash is an empty cell; no other text in the
  // recipes may hold a capital M.
  for (const auto& [material, ingredient] : kMaterials)
    for (const KindRow& kind : kKinds)
      server.hooks.register_craft(engine::shaped("default:" + std::string(kind.kind) + "_" + std::string(material),
                                                 engine::replace_all(std::string(kind.recipe), "M", ingredient)));
  // Only the wooden tool of each kind burns.
  for (const KindRow& kind : kKinds)
    server.hooks.register_craft(engine::fuel("default:" + std::string(kind.kind) + "_wood", kind.fuel));
}

}  // namespace default_
