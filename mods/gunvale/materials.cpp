// What guns are made of, broken glass, and the block that keeps the peace.
#include "default/default.h"
#include "gunvale/parts.h"

namespace gunvale {

using namespace engine;

namespace {

struct Material {
  std::string_view name, text;
  // Applies wherever an entry names no size; of the materials below, only power_particle does,
  // with 10000.
  int stack_max = 99;
};
constexpr Material kMaterials[] = {
    {"plastic_sheet", "Black plastic sheet\nUsed in guncraft"},
    {"gunsteel_ingot", "GunSteel ingot\nA strong, but light alloy, used in guncraft"},
    {"ultra_gunsteel_ingot", "Ultra-GunSteel ingot\nA even stronger alloy, for even stronger guns."},
    {"gun_power_core", "Gun Power Core\nA powerful core, for making the most powerful weapons"},
    {"power_particle",
     "Power Particle\nA power unit, that strangelly can be carryed arround with no vessel, used by power guns", 10000},
};

// One name yields both the item and its picture: "plastic_sheet" becomes "gunvale:plastic_sheet"
// and "gunvale_plastic_sheet.png", so renaming a material means renaming its image.
void register_material(Server& server, const Material& material) {
  const std::string name(material.name);
  server.content.register_craft_item("gunvale:" + name, {.description = describe(material.text),
                                                         .inventory_image = "gunvale_" + name + ".png",
                                                         .stack_max = material.stack_max});
}

}  // namespace

void register_materials(Server& server) {
  for (const Material& material : kMaterials) register_material(server, material);
  ItemDef block{.description = describe("Anti-gun block\nPrevents people from using guns, in 10 node radius to each "
                                        "side from this block"),
                .groups = "choppy=3 oddly_breakable_by_hand=3"};
  block.tiles = {"gunvale_antigun_block.png"};
  // The sounds are borrowed from the default package, which therefore has to be available when
  // this runs.
  block.sounds = server.packages.get<default_::Default>().node_sound_wood_defaults({});
  server.content.register_node("gunvale:antigun_block", std::move(block));
}

// The shards are registered here and not in kMaterials, so that switching off glass breaking
// leaves out the shards, their recipe and the broken glass together.
void register_glass(Server& server) {
  register_material(server,
                    {"glass_shards", "Glass shards\n3 of those, can be crafted into a file of glass fragments"});
  server.hooks.register_craft(
      shaped("vessels:glass_fragments", "gunvale:glass_shards gunvale:glass_shards gunvale:glass_shards"));

  constexpr const char* kName = "gunvale:broken_glass";
  ItemDef glass{.description = "Broken glass", .groups = "oddly_breakable_by_hand=3"};
  glass.drawtype = DrawType::glasslike;
  glass.tiles = {"gunvale_broken_glass.png"};
  glass.use_texture_alpha = "160";
  glass.paramtype = ParamType::light;
  glass.is_ground_content = false;
  // Without this a player would stand on top of the glass instead of passing into it, where the
  // damage is dealt.
  glass.walkable = false;
  glass.damage_per_second = 2;
  glass.liquidtype = LiquidType::source;  // one sinks into it
  // A liquid has to name its source and flowing forms; this node serves as both. With a range of 0
  // it does not spread, and not being renewable it forms no new sources, so the glass stays where
  // it was placed.
  glass.liquid_alternative_source = glass.liquid_alternative_flowing = kName;
  glass.liquid_viscosity = 7;
  glass.liquid_range = 0;
  glass.liquid_renewable = false;
  server.content.register_node(kName, std::move(glass));
}

}  // namespace gunvale
