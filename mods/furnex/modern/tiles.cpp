#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

}  // namespace

ItemDef plate_of(std::string description, const std::string& texture) {
  ItemDef def{.description = std::move(description)};
  def.drawtype = DrawType::nodebox;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::wallmounted;
  def.node_box = def.selection_box = wallmounted_box(
      {-0.5, 0.4, -0.5, 0.5, 0.5, 0.5}, {-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}, {-0.5, -0.5, -0.5, -0.4, 0.5, 0.5});
  return def;
}

void register_tile(Server& server, std::string_view name, std::string_view description, const std::string& texture) {
  ItemDef def = plate_of(t(description), texture);
  def.groups = {{"cracky", 3.5}};
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  server.content.register_node("furnex:" + std::string(name), std::move(def));
}

void register_tiles_block(Server& server, std::string_view name, std::string_view description,
                          const std::string& texture, double scale) {
  ItemDef def{.description = t(description), .groups = {{"cracky", 2.5}}};
  def.tiles = {texture};
  def.visual_scale = scale;
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.sounds = server.packages.get<default_::Default>().node_sound_stone_defaults({});
  server.content.register_node("furnex:" + std::string(name), std::move(def));
}

}  // namespace furnex
