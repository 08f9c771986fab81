// What bathrooms and kitchens have in common.
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

// Common start of tile and block: texture, light, stone sounds and a single group. The caller
// still sets paramtype2 and, for a shape other than the default, drawtype, before it registers the
// result.
ItemDef ceramic(Server& server, std::string_view description, const std::string& texture, double cracky) {
  ItemDef def{.description = t(description), .groups = {{"cracky", cracky}}};
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  return def;
}

}  // namespace

void register_tile(Server& server, std::string_view name, std::string_view description, const std::string& texture) {
  ItemDef def = ceramic(server, description, texture, 3.5);
  def.drawtype = DrawType::nodebox;
  def.paramtype2 = ParamType2::wallmounted;
  // One assignment fills both boxes, so what a player points at matches the shape. Each box is 0.1
  // thick, as in 0.5 - 0.4.
  def.node_box = def.selection_box = wallmounted_box(
      {-0.5, 0.4, -0.5, 0.5, 0.5, 0.5}, {-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}, {-0.5, -0.5, -0.5, -0.4, 0.5, 0.5});
  server.content.register_node("furnex:" + std::string(name), std::move(def));
}

void register_tiles_block(Server& server, std::string_view name, std::string_view description,
                          const std::string& texture) {
  ItemDef def = ceramic(server, description, texture, 2.5);
  def.paramtype2 = ParamType2::facedir;
  server.content.register_node("furnex:" + std::string(name), std::move(def));
}

void register_bathroom(Server& server) {
  register_tile(server, "ceramic_tile", "Ceramic Tile", "default_clay.png");
  register_recipe(server, "ceramic_tile", mix("default:clay_lump default:clay_lump"));

  PieceDef tap;
  tap.name = "bathroom_tap_with_cap_flap";
  tap.material = "metal";
  tap.node.description = t("Bathroom Tap With Cap Flap");
  tap.node.mesh = "furnex_bathroom_tap_with_cap_flap.b3d";
  tap.node.tiles = {"furnex_metal_material.png"};
  // A single box, 0.3 by 0.3 across and 0.6 deep, from -0.1 to 0.5 on z.
  tap.boxes = {{-0.15, -0.15, -0.1, 0.15, 0.15, 0.5}};
  tap.craft = grid("steel_sheet metal_bar steel_sheet");
  // Comes before register_piece, which is given the piece by move, after which tap.node can't be
  // relied on. Equal minimum and maximum positions narrow the range to one point.
  add_tap(server, tap.node, {.min_pos = {0, -0.15, 0}, .max_pos = {0, -0.15, 0}});
  register_piece(server, std::move(tap));
}

}  // namespace furnex
