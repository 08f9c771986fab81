#include "default/parts.h"

namespace default_ {
namespace {

using engine::DrawType;
using engine::ParamType;

constexpr std::pair<std::string_view, std::string_view> kStems[] = {
    {"bush_stem", "Bush Stem"},
    {"acacia_bush_stem", "Acacia Bush Stem"},
    {"pine_bush_stem", "Pine Bush Stem"},
};

struct LeavesRow {
  std::string_view name, description, texture, sapling;
};
constexpr LeavesRow kLeaves[] = {
    {"bush_leaves", "Bush Leaves", "default_leaves_simple.png", "default:bush_sapling"},
    {"blueberry_bush_leaves", "Blueberry Bush Leaves", "default_blueberry_bush_leaves.png", "default:blueberry_bush_sapling"},
    {"acacia_bush_leaves", "Acacia Bush Leaves", "default_acacia_leaves_simple.png", "default:acacia_bush_sapling"},
    {"pine_bush_needles", "Pine Bush Needles", "default_pine_needles.png", "default:pine_bush_sapling"},
};

constexpr engine::Box kWide = sixteenths(-4, -8, -4, 4, 2, 4), kThin = sixteenths(-3, -8, -3, 3, 2, 3);
constexpr SaplingRow kSaplings[] = {
    {"default:bush_sapling", "Bush Sapling", "default_bush_sapling.png", 2, kWide, {-1, 0, -1}, {1, 1, 1}, 2},
    {"default:blueberry_bush_sapling", "Blueberry Bush Sapling", "default_blueberry_bush_sapling.png", 2, kWide, {-1, 0, -1}, {1, 1, 1}, 2},
    {"default:acacia_bush_sapling", "Acacia Bush Sapling", "default_acacia_bush_sapling.png", 2, kThin, {-1, 0, -1}, {1, 1, 1}, 2},
    {"default:pine_bush_sapling", "Pine Bush Sapling", "default_pine_bush_sapling.png", 2, kWide, {-1, 0, -1}, {1, 1, 1}, 2},
};

ItemDef leaves_def(const Default& default_, std::string_view description, std::string_view texture) {
  ItemDef def{.description = default_.get_translator(description), .groups = "snappy=3 flammable=2 leaves=1"};
  def.drawtype = DrawType::allfaces_optional;
  def.tiles = {std::string(texture)};
  def.paramtype = ParamType::light;
  def.sounds = default_.node_sound_leaves_defaults({});
  return def;
}

void register_berries(Server& server, Default& default_) {
  ItemDef berries = leaves_def(default_, "Blueberry Bush Leaves with Berries",
                               "default_blueberry_bush_leaves.png^default_blueberry_overlay.png");
  berries.groups.set("dig_immediate", 3);
  berries.drop = "default:blueberries";
  berries.after_dig_node = [&server](Pos pos, const Node&, const engine::NodeTable&, Actor*) {
    server.world.set_node(pos, "default:blueberry_bush_leaves");
    server.world.timer(pos).start(double(server.random(300, 1500)));
  };
  server.content.register_node("default:blueberry_bush_leaves_with_berries", std::move(berries));
  server.content.override_item("default:blueberry_bush_leaves", [&](ItemDef& def) {
    def.on_timer = [&server](Pos pos, double) {
      if (server.world.light_at(pos) < 11)
        server.world.timer(pos).start(200);
      else
        server.world.set_node(pos, "default:blueberry_bush_leaves_with_berries");
      return false;
    };
  });
}

}  // namespace

void register_bushes(Server& server, Default& default_) {
  for (const auto& [name, description] : kStems) {
    const std::string texture = "default_" + std::string(name) + ".png";
    ItemDef def{.description = default_.get_translator(description),
                .inventory_image = texture,
                .wield_image = texture,
                .groups = "choppy=2 oddly_breakable_by_hand=1 flammable=2"};
    def.drawtype = DrawType::plantlike;
    def.tiles = {texture};
    def.visual_scale = 1.41;
    def.paramtype = ParamType::light;
    def.sunlight_propagates = true;
    def.selection_box = engine::fixed_box(sixteenths(-7, -8, -7, 7, 8, 7));
    def.sounds = default_.node_sound_wood_defaults({});
    server.content.register_node("default:" + std::string(name), std::move(def));
  }
  for (const LeavesRow& row : kLeaves) {
    const std::string name = "default:" + std::string(row.name);
    ItemDef def = leaves_def(default_, row.description, row.texture);
    def.drop = engine::DropList{.max_items = 1,
                                .items = {{.items = {std::string(row.sapling)}, .rarity = 5}, {.items = {name}}}};
    def.after_place_node = [&default_](Pos pos, Actor* placer, ItemStack& stack, const Pointed& pointed) {
      return default_.after_place_leaves(pos, placer, stack, pointed);
    };
    server.content.register_node(name, std::move(def));
  }
  for (const SaplingRow& row : kSaplings) register_sapling_node(server, default_, row);
  register_berries(server, default_);
}

}  // namespace default_
