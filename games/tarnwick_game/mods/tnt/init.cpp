/*
 * Sets up the TNT mod for a server. The shared Tnt package is added first and its enabled flag set
 * from the settings, because the steps after that receive the package and may read the flag. Items
 * come last, since they call tnt.register_tnt, a slot that must be filled by then. With TNT
 * disabled, gunpowder can still be crafted, but the recipes for sticks and blocks and the ignition
 * by fire and lava are left out.
 */
#include "tnt/parts.h"

namespace tnt {
namespace {

using namespace engine;

// A missing setting counts as "auto", which turns TNT on in single player alone.
bool is_enabled(const Server& server) {
  const std::string setting = server.settings.get("enable_tnt").value_or("auto");
  return setting == "auto" ? server.is_single_player() : is_yes(setting);
}

double tnt_radius(Server& server) {
  const auto setting = server.settings.get("tnt_radius");
  if (!setting) return 3;
  const auto radius = parse_number(*setting);
  // NaN fails this comparison as well, so it ends in the error and the 3 below.
  if (radius && *radius > 0) return *radius;
  server.log.error("[tnt] the setting tnt_radius is no radius: \"" + *setting + "\"; 3 is used");
  return 3;
}

}  // namespace

void register_tnt_items(Server& server, Tnt& tnt) {
  const Translator t("tnt");
  server.content.register_craft_item(
      "tnt:tnt_stick",
      {.description = t("TNT Stick"), .inventory_image = "tnt_tnt_stick.png", .groups = "flammable=5"});
  server.hooks.register_craft(shapeless("tnt:gunpowder 5", "default:coal_lump default:gravel"));
  const double radius = tnt_radius(server);
  TntDef block;
  block.radius = radius;
  block.name = "tnt:tnt";
  block.description = t("TNT");
  // Called before the enabled check, so the registrar also sees the block on servers without TNT.
  tnt.register_tnt(std::move(block));
  if (!tnt.enabled) return;

  server.hooks.register_craft(shaped("tnt:tnt_stick 2",
                                     "tnt:gunpowder - tnt:gunpowder / tnt:gunpowder default:paper tnt:gunpowder / "
                                     "tnt:gunpowder - tnt:gunpowder"));
  const std::string row = "tnt:tnt_stick tnt:tnt_stick tnt:tnt_stick";
  server.hooks.register_craft(shaped("tnt:tnt", row + " / " + row + " / " + row));
  server.content.register_block_modifier({
      .label = "TNT ignition",
      .nodenames = "group:tnt tnt:gunpowder",
      .neighbors = "fire:basic_flame default:lava_source default:lava_flowing",
      .interval = 4,
      .action = [&tnt](Pos pos, const Node& node) { tnt.burn(pos, std::string(node.name)); },
  });
}

void init(Server& server) {
  auto& tnt = server.packages.add<Tnt>();
  tnt.enabled = is_enabled(server);
  add_explosions(server, tnt);
  add_registrar(server, tnt);
  register_gunpowder(server, tnt);
  register_tnt_items(server, tnt);
}

}  // namespace tnt
