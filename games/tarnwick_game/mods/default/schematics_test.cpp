/*
 * Grows every kind of sapling high in an empty world and looks at the nodes that result. The
 * fixture wraps the protection hook to record the box of cells a sapling asks about when planted,
 * then grows the tree directly instead of waiting, and hands back all its nodes while clearing the
 * plot. The tests hold the grown shape against that box, against leaf decay, and against chests or
 * water already standing there.
 */
#include "app/packages.h"
#include "default/default.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// Saplings high up in the air, where nothing hides what their trees would fill.
class TreesTest : public testing::Test {
 protected:
  // The hook answers false everywhere, so planting is never refused and the hook merely widens the
  // recorded box. The sapling's own cell is skipped, as counting it would give a box even if
  // nothing else was asked.
  TreesTest() {
    world->world.generate_area(plot_min, plot_max);
    world->hooks.is_protected.wrap([this](const auto&, Pos pos, std::string_view) {
      if (pos == place) return false;
      for (int axis = 0; axis < 3; ++axis) {
        asked_min[axis] = std::min(asked_min[axis], pos[axis]);
        asked_max[axis] = std::max(asked_max[axis], pos[axis]);
      }
      return false;
    });
  }
  /// Places the sapling as players do; the box that must be free of protection, beside its own cell, is then known.
  void plant(const std::string& sapling) {
    // The box starts inside out, so the first question sets both ends: on x, a lone 1 gives min(8,
    // 1) and max(-8, 1), both 1. If nothing is asked it stays inside out and no node can lie in
    // it.
    asked_min = plot_max;
    asked_max = plot_min;
    world.put(place - Pos{0, 1, 0}, "default:dirt");
    world->content.find(sapling)->on_place(ItemStack(sapling), nullptr, Pointed::node(place - Pos{0, 1, 0}, place));
    ASSERT_EQ(world.node(place), sapling);
  }
  void grow(const std::string& sapling) {
    const auto& trees = world->packages.get<default_::Default>();
    // The cactus seedling has a growth function of its own; for the rest, at() throws if a sapling
    // has no growth definition.
    if (sapling == "default:large_cactus_seedling")
      trees.grow_large_cactus(place);
    else
      trees.sapling_growth_defs.at(sapling).grow(place);
  }
  /// Everything on the plot but air, and cleared away.
  std::map<Pos, std::string> take_tree() {
    // The dirt under the sapling is taken too, so plant() has to lay it anew each time.
    std::map<Pos, std::string> tree;
    for (int z = plot_min.z; z <= plot_max.z; ++z)
      for (int y = plot_min.y; y <= plot_max.y; ++y)
        for (int x = plot_min.x; x <= plot_max.x; ++x) {
          const Pos pos{x, y, z};
          if (const std::string node = world.node(pos); node != "air") tree[pos] = node;
        }
    for (const auto& [pos, node] : tree) world->world.remove_node(pos);
    return tree;
  }

  TestWorld world{{.packages = all_packages(), .only = {"default"}, .generator = "singlenode"}};
  const Pos place{0, 100, 0}, plot_min{-8, 92, -8}, plot_max{8, 134, 8};
  Pos asked_min, asked_max;
};

/// What is planted, and its trunk.
const std::pair<std::string, std::string> kKinds[] = {
    {"default:sapling", "default:tree"},
    {"default:aspen_sapling", "default:aspen_tree"},
    {"default:pine_sapling", "default:pine_tree"},
    {"default:acacia_sapling", "default:acacia_tree"},
    {"default:junglesapling", "default:jungletree"},
    {"default:emergent_jungle_sapling", "default:jungletree"},
    {"default:bush_sapling", "default:bush_stem"},
    {"default:acacia_bush_sapling", "default:acacia_bush_stem"},
    {"default:pine_bush_sapling", "default:pine_bush_stem"},
    {"default:blueberry_bush_sapling", "default:blueberry_bush_leaves"},
    {"default:large_cactus_seedling", "default:cactus"},
};

TEST_F(TreesTest, FillOnlyWhatTheirSaplingsAskForAndKeepTheirLeaves) {
  for (const auto& [sapling, trunk] : kKinds) {
    std::set<std::map<Pos, std::string>> shapes;
    for (int growth = 0; growth < 12; ++growth) {
      SCOPED_TRACE(sapling + ", growth " + std::to_string(growth));
      plant(sapling);
      const Pos ground = place - Pos{0, 1, 0};
      // The ground is swapped after planting, so the odd growths stand on snow though each sapling
      // was placed on plain dirt.
      world.put(ground, growth % 2 ? "default:dirt_with_snow" : "default:dirt");  // pines then grow snowed in
      world->random.set_mode(growth == 0 ? Random::Mode::low : Random::Mode::fair);
      grow(sapling);
      EXPECT_EQ(world.node(place), trunk);

      for (const Pos pos : world->world.nodes_in_area(plot_min, plot_max, "group:leaves default:apple").positions) {
        const ItemDef& leaves = *world->world.def(pos);
        // Calling the timer directly spares the wait for decay; a leaf that decays has turned to
        // air by the next line.
        if (leaves.on_timer) leaves.on_timer(pos, 0);  // decays when no trunk is near
        EXPECT_NE(world.node(pos), "air") << pos_text(pos) << " hangs too far from any trunk";
      }
      auto tree = take_tree();
      // Neither cell belongs to the recorded box: the dirt was laid by the test, and the hook
      // skips the sapling's cell.
      tree.erase(ground);
      tree.erase(place);
      for (const auto& [pos, node] : tree)
        for (int axis = 0; axis < 3; ++axis)
          EXPECT_TRUE(asked_min[axis] <= pos[axis] && pos[axis] <= asked_max[axis]) << node << " at " << pos_text(pos);
      // Equal trees fall together in the set, so its size counts distinct shapes among the twelve
      // growths.
      shapes.insert(std::move(tree));
    }
    EXPECT_GE(shapes.size(), 4u) << sapling << " always looks the same";
  }
}

// The chests fill 5 * 6 * 5 = 150 cells and the sapling takes the place of one, leaving 149. They
// are not put back between saplings, so one lost chest also fails the later rounds.
TEST_F(TreesTest, GrowRoundWhatStandsThere) {
  for (int z = -2; z <= 2; ++z)
    for (int y = 0; y <= 5; ++y)
      for (int x = -2; x <= 2; ++x) world.put(place + Pos{x, y, z}, "default:chest_locked");
  for (const auto& [sapling, trunk] : kKinds) {
    world.put(place, sapling);
    grow(sapling);
    EXPECT_EQ(world->world.nodes_in_area(plot_min, plot_max, "default:chest_locked").positions.size(), 5 * 6 * 5 - 1)
        << sapling;
  }
}

TEST_F(TreesTest, OfTheSwampStandInWater) {
  // The depth is how many cells of water stand above the ground. Papyrus has one, so its second
  // node must rise into the air, while both checked trunk nodes of the jungle tree replace water.
  for (const auto& [schematic, node, depth] : std::initializer_list<std::tuple<std::string, std::string, int>>{
           {"jungle_tree.schem", "default:jungletree", 2}, {"papyrus_on_dirt.schem", "default:papyrus", 1}}) {
    const Pos ground = place - Pos{0, 1, 0};
    for (int y = 0; y < depth; ++y) world.put(place + Pos{0, y, 0}, "default:water_source");
    world->world.place_schematic(ground, schematic, {.place_center_x = true, .place_center_z = true});
    for (int y = 0; y < 2; ++y) EXPECT_EQ(world.node(place + Pos{0, y, 0}), node);
    take_tree();
  }
}

}  // namespace
