/*
 * Registers coverings for walls and floors: thin plates and the blocks crafted from them. Each
 * register function fills an ItemDef with its shape and light settings, and register_covering then
 * adds what depends on the material and registers the node. A block's recipe follows its node.
 */
#include "furnex/parts.h"

namespace furnex {
namespace {

const Translator t("modern");

void register_covering(Server& server, std::string_view name, ItemDef def, double rating, bool wooden) {
  const auto& base = server.packages.get<default_::Default>();
  // Replaces the whole group set, so the extra wooden group has to be added after it.
  def.groups = {{wooden ? "snappy" : "cracky", rating}};
  if (wooden) def.groups.set("oddly_breakable_by_hand", 1);
  def.sounds = wooden ? base.node_sound_wood_defaults({}) : base.node_sound_stone_defaults({});
  server.content.register_node("furnex:" + std::string(name), std::move(def));
}

}  // namespace

void register_tile(Server& server, std::string_view name, std::string_view description, const std::string& texture,
                   bool wooden) {
  ItemDef def{.description = t(description)};
  def.drawtype = DrawType::nodebox;
  def.tiles = {texture};
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::wallmounted;
  // Boxes for ceiling, floor and wall, each 0.1 thick, as from 0.4 to 0.5 on y.
  def.node_box = def.selection_box = wallmounted_box(
      {-0.5, 0.4, -0.5, 0.5, 0.5, 0.5}, {-0.5, -0.5, -0.5, 0.5, -0.4, 0.5}, {-0.5, -0.5, -0.5, -0.4, 0.5, 0.5});
  register_covering(server, name, std::move(def), 3.5, wooden);
}

void register_tiles_block(Server& server, std::string_view name, std::string_view tile, std::string_view description,
                          const std::string& texture, double scale, bool wooden) {
  ItemDef def{.description = t(description)};
  def.tiles = {texture};
  def.visual_scale = scale;
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  register_covering(server, name, std::move(def), 2.5, wooden);
  // Six copies with spaces between, as in "a a a a a a"; the tile's name goes in as given, without
  // a "furnex:" prefix.
  const std::string six = join(std::vector<std::string>(6, std::string(tile)), " ");
  register_recipe(server, name, mix(six));
}

}  // namespace furnex
