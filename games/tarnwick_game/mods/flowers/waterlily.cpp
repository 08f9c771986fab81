/*
 * Registers the waterlily in a still and a waving variant and handles placing it on water. The
 * player holds the still item; place_waterlily picks the variant by the water beneath and returns
 * the stack that is left.
 */
#include "flowers/parts.h"

namespace flowers {
namespace {

using namespace engine;

constexpr int kLiquidWaves = 3;

// Each refusal returns the stack unchanged.
std::optional<ItemStack> place_waterlily(Server& server, ItemStack stack, Actor* placer, const Pointed& pointed) {
  if (!pointed.is_node()) return stack;
  // The clicked node goes first: if it handles the click, its result stands and no lily is placed.
  if (auto kept = server.click_node(stack, placer, pointed)) return kept;
  const ItemDef* const water = server.world.def(pointed.under);
  if (!water) return stack;
  if (water->liquidtype != LiquidType::source || !water->groups.has("water")) return stack;

  const Pos pos = pointed.above;
  const std::string name = default_::name_of(placer);
  if (server.hooks.refuses(pos, name)) {
    server.chat_to(name, "Node is protected");
    return stack;
  }
  // Liquids are refused separately, because they can be buildable_to as well.
  const ItemDef* const there = server.world.def(pos);
  if (!there || !there->buildable_to || there->is_liquid()) return stack;
  // The random 0 to 3 is the facedir, so lilies lie turned in different ways.
  server.world.set_node(pos, water->waving == kLiquidWaves ? "flowers:waterlily_waving" : "flowers:waterlily",
                        uint8_t(server.random(0, 3)));
  if (!server.hooks.is_creative(name)) stack.take();
  return stack;
}

}  // namespace

void register_waterlilies(Server& server, const default_::Default& default_) {
  ItemDef def{.description = Translator("flowers")("Waterlily"),
              .inventory_image = "flowers_waterlily.png",
              .wield_image = "flowers_waterlily.png",
              .groups = "snappy=3 flower=1 flammable=1",
              .liquids_pointable = true};
  def.on_place = [&server](ItemStack stack, Actor* placer, const Pointed& pointed) {
    return place_waterlily(server, std::move(stack), placer, pointed);
  };
  def.drawtype = DrawType::nodebox;
  def.tiles = {"flowers_waterlily.png", "flowers_waterlily_bottom.png"};
  def.use_texture_alpha = "clip";
  def.paramtype = ParamType::light;
  def.paramtype2 = ParamType2::facedir;
  def.walkable = false;
  def.buildable_to = def.floodable = true;
  // A sheet 1/64 thick, from -31/64 to -30/64, just above the bottom of the node.
  def.node_box = fixed_box({-0.5, -31.0 / 64, -0.5, 0.5, -15.0 / 32, 0.5});
  def.selection_box = fixed_box({-7.0 / 16, -0.5, -7.0 / 16, 7.0 / 16, -15.0 / 32, 7.0 / 16});
  def.sounds = default_.node_sound_leaves_defaults({});
  // Passes a copy, since def is altered below for the second variant.
  server.content.register_node("flowers:waterlily", def);

  def.waving = kLiquidWaves;
  // Digging gives back the still item, so the hidden variant doesn't pile up in inventories.
  def.drop = "flowers:waterlily";
  def.groups.set("not_in_creative_inventory", 1);
  server.content.register_node("flowers:waterlily_waving", std::move(def));
}

}  // namespace flowers
