/*
 * Sets up the firefly and what belongs to it: the net that catches it, the bottle that holds it,
 * and the decorations that bring it into the world. The switching between visible and hidden is
 * left to register_insect, which gets the light limit from here. Generated fireflies start hidden
 * and are handed to wake_generated, while one let out of a bottle starts visible.
 */
#include "fireflies/fireflies.h"

namespace fireflies {
namespace {

using namespace engine;

// Moves the firefly one or two cells up and leaves an empty bottle behind. Everything is checked
// before the first set_node, so a refusal leaves the bottle full and no firefly is lost or
// doubled.
void let_out(Server& server, Pos pos, const std::string& player) {
  const Pos lower = up(pos), upper = up(pos, 2);
  const auto open = [&](Pos cell) {
    return server.world.get_node(cell).name == "air" && !server.hooks.is_protected(cell, player);
  };
  // The lower cell must be air because the firefly passes through it, but its protection matters
  // only if the firefly lands there. With the lower cell protected and the upper one open, it
  // flies to the upper.
  if (server.hooks.is_protected(pos, player) || server.world.get_node(lower).name != "air") return;
  const Pos to = open(upper) ? upper : lower;
  if (!open(to)) return;
  server.world.set_node(pos, "vessels:glass_bottle");
  server.world.set_node(to, "fireflies:firefly");
  // After a second the firefly looks at the light, so one let out by day is soon hidden.
  server.world.timer(to).start(1);
}

void register_bottle(Server& server, const Translator& t) {
  ItemDef def{.description = t("Firefly in a Bottle"),
              .inventory_image = "fireflies_bottle.png",
              .wield_image = "fireflies_bottle.png",
              .groups = "vessel=1 dig_immediate=3 attached_node=1"};
  def.drawtype = DrawType::plantlike;
  def.tiles = {{"fireflies_bottle_animated.png", {}, Animation2D{.length = 1.5}}};
  def.paramtype = ParamType::light;
  def.sunlight_propagates = true;
  def.light_source = 9;
  def.walkable = false;
  def.selection_box = fixed_box({-0.25, -0.5, -0.25, 0.25, 0.3, 0.25});
  def.sounds = server.packages.get<default_::Default>().node_sound_glass_defaults({});
  // The empty result hands back no changed stack: the bottle that opens is the one standing in the
  // world, not one in the hand.
  def.on_rightclick = [&server](Pos pos, const Node&, Actor* clicker, ItemStack,
                                const Pointed&) -> std::optional<ItemStack> {
    let_out(server, pos, default_::name_of(clicker));
    return {};
  };
  server.content.register_node("fireflies:firefly_bottle", std::move(def));
  server.hooks.register_craft(shaped("fireflies:firefly_bottle", "fireflies:firefly / vessels:glass_bottle"));
}

void register_net(Server& server, const Translator& t) {
  // Insects are not pointable, so can_point_at is what lets this tool reach them. They have
  // catchable=1, for which the time is 0, so they are caught at once.
  server.content.register_tool("fireflies:bug_net",
                               {.description = t("Bug Net"),
                                .inventory_image = "fireflies_bugnet.png",
                                .can_point_at = "group:catchable",
                                .tool_capabilities = ToolCapabilities{
                                    .dig_groups = {{"catchable", {.times = {{1, 0}, {2, 0}, {3, 0}}, .uses = 256}}}}});
  server.hooks.register_craft(
      shaped("fireflies:bug_net", "farming:string farming:string / farming:string farming:string / group:stick -"));
}

void register_decorations(Server& server) {
  const bool v6 = server.world_setting("mg_name") == "v6";
  // Two decorations at different offsets spread the fireflies over two heights above ground.
  for (const auto& [name, offset] : {std::pair("fireflies:firefly_low", 2), std::pair("fireflies:firefly_high", 3)}) {
    DecorationDef def{.name = name,
                      .sidelen = 80,
                      .y_min = v6 ? 1 : -1,
                      .place_offset_y = offset,
                      .decoration = "fireflies:hidden_firefly"};
    def.fill_ratio = v6 ? 0.0002 : 0.0005;
    def.place_on = "default:dirt_with_grass";
    // Outside v6 fireflies live on more kinds of ground but are limited to the listed forest
    // biomes.
    if (!v6) {
      def.place_on.add("default:dirt_with_coniferous_litter default:dirt_with_rainforest_litter default:dirt");
      def.biomes = "deciduous_forest coniferous_forest rainforest rainforest_swamp";
    }
    server.content.register_decoration(std::move(def));
  }
  // Must follow the registration, since wake_generated looks the decorations up by name. Each
  // height is the offset plus one, because notices report the ground itself: over ground at y 10,
  // offset 2 puts the insect at y 13, which is height 3.
  wake_generated(server, {{"fireflies:firefly_low", 3}, {"fireflies:firefly_high", 4}});
}

}  // namespace

void init(Server& server) {
  const Translator t("fireflies");
  // The hidden form may be built over, so players aren't stopped by a node they can't see.
  register_insect(server, {.name = "fireflies:firefly",
                           .hidden_name = "fireflies:hidden_firefly",
                           .description = t("Firefly"),
                           .hidden_description = t("Hidden Firefly"),
                           .texture = "fireflies_firefly",
                           .cycle = 1.5,
                           .light_source = 6,
                           .hidden_buildable_to = true,
                           .visible_at = [](int light) { return light <= 11; }});
  register_net(server, t);
  register_bottle(server, t);
  register_decorations(server);
}

}  // namespace fireflies
