/*
 * Generates real land from a fixed seed and checks that biomes, decorations and ores come out as
 * they are defined. The fixture samples the surface on a coarse grid, and `search` uses those
 * samples to pick promising places instead of generating land at random. A listener on every
 * generated chunk counts the decorations in `found` and checks their ground, so the tests only
 * have to cause enough land to be made.
 */
#include <numeric>

#include "app/packages.h"
#include "default/default.h"
#include "engine/mapgen/chunks.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// A world with the base game's land, and what the generator says of its decorations.
class LandTest : public testing::Test {
 protected:
  LandTest() {
    // 49 by 49 samples, 100 nodes apart. Each is one below the spawn level, so a level of 10 gives
    // 9; where there is none, -5 stands in and gives -6.
    for (int x = -2400; x <= 2400; x += 100)
      for (int z = -2400; z <= 2400; z += 100)
        surface.push_back({x, world->mapgen.spawn_level(x, z).value_or(-5) - 1, z});
  }
  void want_everything(Server& server) {
    // Asks for notices of every decoration by its index, 0 up to the last. The list is fixed here,
    // so one registered later would not be reported.
    std::vector<int> ids(server.content.decorations().size());
    std::iota(ids.begin(), ids.end(), 0);
    server.mapgen.want_notices({}, ids);
    server.on_chunk_generated([this, &server](Pos, Pos, uint64_t) {
      for (const auto& [id, places] : server.mapgen.chunk_notices()) {
        const DecorationDef& def = server.content.decorations()[size_t(std::stoi(id))];
        for (const Pos pos : places) check(server, def, pos);
        // Counts by the definition's address, so the tests must look it up with references into
        // the same list.
        found[&def] += int(places.size());
      }
    });
  }
  /// The ground under a decoration; what came later may have taken its place.
  void check(Server& server, const DecorationDef& def, Pos pos) {
    const std::string ground(server.world.get_node(pos).name);
    // The decoration itself or a tree trunk counts as right ground too, since it may have replaced
    // what it was placed on.
    const bool belongs =
        def.place_on.contains(ground) || def.decoration.contains(ground) || server.content.group(ground, "tree") != 0;
    const bool in_biome = !def.biomes || def.biomes->contains(server.mapgen.biome_at(pos)->name);
    if (belongs && in_biome && def.y_min <= pos.y && pos.y <= def.y_max) return;
    ADD_FAILURE() << def.name << " on " << ground << " in " << server.mapgen.biome_at(pos)->name << " at "
                  << pos_text(pos);
  }
  /// Generates land in these biomes and heights until there is enough: where the noise, if any, is above 0, and first
  /// where the surface itself is nearest to them.
  void search(const std::optional<NameList>& biomes, int y_min, int y_max, const std::optional<NoiseSpec>& density,
              const std::function<bool(Pos)>& found_all) {
    // Without a density the noise is 1 everywhere, so no place is passed over.
    const Noise noise(density.value_or(NoiseSpec{.offset = 1, .scale = 0}), kSeed);
    std::vector<std::pair<int, Pos>> places;
    for (const Pos pos : surface) {
      // Moves the sample into the wanted heights: a surface at 9 and a range from 20 to 30 give y
      // = 20, with a distance of 11 to sort by.
      const Pos inside{pos.x, std::clamp(pos.y, y_min, y_max), pos.z};
      if (noise.at(pos.x, pos.z) <= 0) continue;
      if (!biomes || biomes->contains(world->mapgen.biome_at(inside)->name))
        places.emplace_back(std::abs(inside.y - pos.y), inside);
    }
    // Stable, so places equally near keep the order of the grid and each run tries the same ones.
    // At most 60 are tried, which bounds the time spent on something that is never found.
    std::stable_sort(places.begin(), places.end(), [](auto& a, auto& b) { return a.first < b.first; });
    places.resize(std::min(places.size(), size_t(60)));
    for (const auto& [distance, pos] : places) {
      world->world.generate_area(pos, pos);
      if (found_all(pos)) return;
    }
  }

  static constexpr uint64_t kSeed = 1;
  // Stands before `world` because the listener set up with the world writes to it; members are
  // made in this order and destroyed in reverse.
  std::map<const DecorationDef*, int> found;
  TestWorld world{{.more = [this](Server& server) { want_everything(server); },
                   .packages = all_packages(),
                   .only = {"default"},
                   .generator = "terrain",
                   .seed = kSeed}};
  std::vector<Pos> surface;
};

TEST_F(LandTest, EveryBiomeLaysItsLayers) {
  const Pos min{0, 708, 0}, max{15, 739, 15};
  world->world.generate_area(min, max);
  VoxelBuffer buffer(world->world, min, max);
  const auto id = [&](std::string_view name) { return world->content.id(name); };
  // The buffer is filled anew for each biome, as `dress` changes it: stone in layers 0 to 9, air
  // above.
  for (const BiomeDef& def : world->content.biomes()) {
    for (int y = min.y; y <= max.y; ++y)
      for (int z = min.z; z <= max.z; ++z)
        for (int x = min.x; x <= max.x; ++x)
          buffer.ids[buffer.index({x, y, z})] = id(y <= min.y + 9 ? "default:stone" : "air");
    ASSERT_TRUE(world->mapgen.dress(buffer, def.name, 1));
    const auto count = [&](int y, const std::string& name) {
      int found = 0;
      for (int z = min.z; z <= max.z; ++z)
        for (int x = min.x; x <= max.x; ++x) found += buffer.ids[buffer.index({x, min.y + y, z})] == id(name);
      return found;
    };
    // A layer has 256 cells and more than 100 must match, which leaves room for other nodes. Layer
    // 8 is just under the top one, where filler belongs, or stone if the biome has none; layer 1
    // must still be stone.
    EXPECT_GT(count(8, def.node_filler.value_or(def.node_stone.value_or("default:stone"))), 100) << def.name;
    EXPECT_GT(count(1, def.node_stone.value_or("default:stone")), 100) << def.name;
  }
}

TEST_F(LandTest, EveryDecorationIsFoundWhereItBelongs) {
  for (const DecorationDef& def : world->content.decorations()) {
    // Land made for earlier decorations may already have brought this one, and then no search is
    // needed.
    if (found[&def] == 0)
      search(def.biomes, def.y_min, def.y_max, def.noise_params, [&](Pos) { return found[&def] > 0; });
    EXPECT_GT(found[&def], 0) << def.name << " of " << def.place_on[0];
  }
}

TEST_F(LandTest, EveryOreIsFoundInItsHeights) {
  const auto& ores = world->content.ores();
  for (const OreDef& def : ores) {
    bool found = false;
    search(def.biomes, def.y_min, def.y_max, {}, [&](Pos pos) {
      const Pos min = Chunks().min(pos), max = Chunks().max(pos);
      for (const Pos ore : world->world.nodes_in_area(min, max, def.ore).positions) {
        // One node within this definition's heights is enough to end the search, but the whole
        // chunk is still checked.
        found |= def.y_min <= ore.y && ore.y <= def.y_max;
        // Several definitions can share one ore, so a scattered node may lie in the heights of any
        // of them. Other ore types are not held to their heights here.
        const bool belongs =
            def.ore_type != OreType::scatter || std::any_of(ores.begin(), ores.end(), [&](auto& other) {
              return other.ore == def.ore && other.y_min <= ore.y && ore.y <= other.y_max;
            });
        EXPECT_TRUE(belongs) << def.ore << " at " << pos_text(ore);
      }
      return found;
    });
    EXPECT_TRUE(found) << def.ore << " from " << def.y_min << " to " << def.y_max;
  }
}

}  // namespace
