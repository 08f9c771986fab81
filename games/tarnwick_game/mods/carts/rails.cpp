/*
 * Registers rails as nodes and keeps their effect on carts in railparams, by node name. The slots
 * get_rail_groups and register_rail are filled first, then the rails of the table go through them
 * like those of another package would.
 */
#include "carts/parts.h"
#include "default/default.h"

namespace carts {
namespace {

using namespace engine;

struct RailRow {
  std::string_view name, description, suffix, centre;
  // Stands in for friction while a cart is on the rail; 0 leaves friction as it is.
  double acceleration;
};
constexpr RailRow kRails[] = {
    {"carts:rail", "Rail", "", "-", 0},
    {"carts:powerrail", "Powered Rail", "_pwr", "default:mese_crystal", 5},
    {"carts:brakerail", "Brake Rail", "_brk", "default:coal_lump", -3},
};

void register_rail(Server& server, Carts& carts, const std::string& name, ItemDef def,
                   std::optional<RailParams> params) {
  // With neither image nor tiles there would be no first tile to fall back on below.
  if (def.inventory_image.empty() && def.tiles.empty())
    throw DefinitionError(server.content.current_package, name, "tiles", "are missing");
  if (def.inventory_image.empty()) def.inventory_image = def.wield_image = def.tiles[0].name;
  // From here to walkable the caller's values are overwritten, whereas a selection box or footstep
  // sound of their own is kept.
  def.drawtype = DrawType::raillike;
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.is_ground_content = def.walkable = false;
  if (def.selection_box.type == BoxType::unset)
    def.selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, -0.5 + 1.0 / 16, 0.5});
  if (!def.sounds.footstep) def.sounds = server.packages.get<default_::Default>().node_sound_metal_defaults(def.sounds);
  server.content.register_node(name, std::move(def));
  // A rail without params gets no entry, and carts roll on it with plain friction.
  if (params) carts.railparams.insert_or_assign(name, std::move(*params));
}

}  // namespace

void register_rails(Server& server, Carts& carts) {
  carts.get_rail_groups = [family = server.raillike_group("rail")](const Groups& additional) {
    Groups groups = "dig_immediate=2 attached_node=1 rail=1";
    groups.set("connect_to_raillike", family);
    // Set last, so the caller's ratings win over the common ones.
    for (const auto& [name, rating] : additional) groups.set(name, rating);
    return groups;
  };
  carts.register_rail = [&server, &carts](const std::string& name, ItemDef def, std::optional<RailParams> params) {
    register_rail(server, carts, name, std::move(def), std::move(params));
  };
  for (const RailRow& row : kRails) {
    ItemDef def{.description = carts.get_translator(row.description), .groups = carts.get_rail_groups({})};
    // The straight shape comes first because register_rail takes tiles[0] as the inventory image.
    // A powered rail gets carts_rail_straight_pwr.png.
    for (const char* shape : {"straight", "curved", "t_junction", "crossing"})
      def.tiles.emplace_back("carts_rail_" + std::string(shape) + std::string(row.suffix) + ".png");
    carts.register_rail(std::string(row.name), std::move(def), RailParams{.acceleration = row.acceleration});
    const std::string end = "default:steel_ingot group:wood default:steel_ingot";
    server.hooks.register_craft(
        shaped(std::string(row.name) + " 18",
               end + " / default:steel_ingot " + std::string(row.centre) + " default:steel_ingot / " + end));
  }
  server.content.register_alias("default:rail", "carts:rail");
}

}  // namespace carts
