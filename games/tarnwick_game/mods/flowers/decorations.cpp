/*
 * Describes where the map generator scatters flowers, mushrooms and waterlilies. Each plant starts
 * as a row of noise numbers that scatter turns into a decoration, and callers then add the limits
 * that differ, such as biomes or neighbours. Two registration routines are stored in slots of the
 * shared Flowers object, one for the v6 generator and one for the rest, and add_decorations runs
 * the one that fits the world. It is called from init before the plant nodes are registered, so
 * decorations refer to them by name.
 */
#include "flowers/parts.h"

namespace flowers {
namespace {

using namespace engine;

// Filled by position, so the order of the fields matters. The name identifies the decoration while
// the node is what gets placed; they differ for waterlilies.
struct ScatterRow {
  std::string_view name;  // of the decoration
  std::string_view node;
  double offset, scale, spread;
  int seed;
  double persistence;
};

// The one spread is used for all three axes, and y_min and y_max bound the height.
DecorationDef scatter(const ScatterRow& row, Names place_on, int y_min, int y_max) {
  return {.name = std::string(row.name),
          .place_on = place_on,
          .noise_params = NoiseSpec{.offset = row.offset,
                                    .scale = row.scale,
                                    .spread = {row.spread, row.spread, row.spread},
                                    .seed = row.seed,
                                    .persistence = row.persistence},
          .y_min = y_min,
          .y_max = y_max,
          .decoration = row.node};
}

// A seed of its own gives each flower its own noise pattern, so kinds don't all gather in the same
// patches. The names must match the nodes that init builds from kFlowers.
constexpr std::pair<std::string_view, int> kFlowerSeeds[] = {{"flowers:rose", 436},
                                                             {"flowers:tulip", 19822},
                                                             {"flowers:dandelion_yellow", 1220999},
                                                             {"flowers:chrysanthemum_green", 800081},
                                                             {"flowers:geranium", 36662},
                                                             {"flowers:viola", 1133},
                                                             {"flowers:dandelion_white", 73133},
                                                             {"flowers:tulip_black", 42}};

// Looks for dirt at height 0 exactly. The offset lifts the plant one node further than a plant
// standing on that dirt, and param2 up to 3 gives it one of four directions, the same range as for
// lilies placed by hand.
DecorationDef waterlily(std::string_view name, double spread) {
  DecorationDef def = scatter({name, "flowers:waterlily_waving", -0.12, 0.3, spread, 33, 0.7}, "default:dirt", 0, 0);
  def.place_offset_y = 1;
  def.param2_max = 3;
  return def;
}

}  // namespace

void add_decorations(Server& server, Flowers& flowers) {
  // Here the flowers share seed 436 and the same noise numbers, unlike in the other routine. The
  // lambda keeps a reference to the content, which has to outlive the slot.
  flowers.register_mgv6_decorations = [&content = server.content] {
    for (const std::string_view name : {"flowers:rose", "flowers:tulip", "flowers:dandelion_yellow", "flowers:geranium",
                                        "flowers:viola", "flowers:dandelion_white"})
      content.register_decoration(scatter({name, name, 0, 0.006, 100, 436, 0.6}, "default:dirt_with_grass", 1, 30));
    for (const std::string_view name : {"flowers:mushroom_brown", "flowers:mushroom_red"}) {
      DecorationDef def = scatter({name, name, 0, 0.04, 100, 7133, 0.6}, "default:dirt_with_grass", 1, 30);
      // This routine sets no biomes; a mushroom asks for at least one tree trunk next to it
      // instead.
      def.spawn_by = "default:tree";
      def.num_spawn_by = 1;
      content.register_decoration(std::move(def));
    }
    content.register_decoration(waterlily("flowers:waterlily", 100));
  };
  flowers.register_decorations = [&content = server.content] {
    for (const auto& [name, seed] : kFlowerSeeds) {
      DecorationDef def = scatter({name, name, -0.02, 0.04, 200, seed, 0.6}, "default:dirt_with_grass", 1, 31000);
      def.biomes = "grassland deciduous_forest";
      content.register_decoration(std::move(def));
    }
    // Both mushrooms use seed 2, so they follow the same noise pattern.
    for (const std::string_view name : {"flowers:mushroom_brown", "flowers:mushroom_red"}) {
      DecorationDef def = scatter({name, name, 0, 0.006, 250, 2, 0.66},
                                  "default:dirt_with_grass default:dirt_with_coniferous_litter", 1, 31000);
      def.biomes = "deciduous_forest coniferous_forest";
      content.register_decoration(std::move(def));
    }
    DecorationDef lily = waterlily("default:waterlily", 200);
    lily.biomes = "rainforest_swamp savanna_shore deciduous_forest_shore";
    content.register_decoration(std::move(lily));
  };
  // Calls go through the slots just filled. Any setting other than exactly "v6" takes the second
  // branch.
  if (server.world_setting("mg_name") == "v6")
    flowers.register_mgv6_decorations();
  else
    flowers.register_decorations();
}

}  // namespace flowers
