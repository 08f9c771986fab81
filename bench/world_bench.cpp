/*
 * Times the world store without a server: reading nodes, setting them with the light that changes,
 * and packing blocks to bytes and back. The benchmarks share a single Land, built on first use, so
 * those that change it must put it back as it was. Reads and writes stay within the generated area
 * of 128 nodes a side.
 */
#include <benchmark/benchmark.h>

#include "engine/world/block_codec.h"
#include "engine/world/world.h"

using namespace engine;

namespace {

/// Ground up to y = 0 around the origin, open sky above.
struct Land {
  Land() {
    content.current_package = "bench";
    content.register_node("bench:stone", {});
    content.register_node("bench:torch",
                          {.paramtype = ParamType::light, .sunlight_propagates = true, .light_source = 14});
    content.freeze();
    world.generate_area({-64, -64, -64}, {63, 63, 63});
    VoxelBuffer buffer(world, {-64, -64, -64}, {63, 63, 63});
    for (int z = -64; z < 64; ++z)
      for (int y = -64; y <= 0; ++y)
        for (int x = -64; x < 64; ++x) buffer.ids[buffer.index({x, y, z})] = content.id("bench:stone");
    buffer.write();
  }
  // The order of these fields is the order of construction: Content takes the log, and World takes
  // all the others.
  Log log;
  Settings settings;
  Random random{1};
  WorldTime time;
  Content content{log};
  World world{content, settings, random, time, log};
};
Land& land() {
  static Land land;
  return land;
}

void get_node_in_a_row(benchmark::State& state) {
  const World& world = land().world;
  // The mask keeps x within 0 to 63, so neighbouring reads mostly fall into the same block.
  int i = 0;
  for (auto _ : state) benchmark::DoNotOptimize(world.get_node({++i & 63, 0, 5}));
}
BENCHMARK(get_node_in_a_row);

void get_node_anywhere(benchmark::State& state) {
  const World& world = land().world;
  uint32_t r = 1;
  for (auto _ : state) {
    // A simple generator whose unsigned overflow wraps by definition. Its lowest bits repeat
    // quickly, so the coordinates come from three separate groups of six higher bits, each giving
    // -32 to 31.
    r = r * 1664525 + 1013904223;
    benchmark::DoNotOptimize(world.get_node({int(r >> 10 & 63) - 32, int(r >> 17 & 63) - 32, int(r >> 24 & 63) - 32}));
  }
}
BENCHMARK(get_node_anywhere);

/// A node set and taken away again; the figure is for both. Above 0 the ground beneath falls into shadow.
void set_node(benchmark::State& state, const char* name, int y) {
  World& world = land().world;
  int i = 0;
  for (auto _ : state) {
    // Walks over 32 x 32 columns: i = 70 gives x = 6, z = 2.
    const Pos pos{++i & 31, y, i >> 5 & 31};
    const Node before = world.get_node(pos);
    world.set_node(pos, name);
    // Putting the old node back keeps the shared land the same for later rounds and benchmarks.
    world.set_node(pos, before);
  }
}
BENCHMARK_CAPTURE(set_node, stone_on_the_ground, "bench:stone", 1);
BENCHMARK_CAPTURE(set_node, stone_up_in_the_air, "bench:stone", 10);
BENCHMARK_CAPTURE(set_node, hole_in_the_ground, "air", 0);
// Deep in the rock no daylight reaches the hole, unlike the one at y = 0.
BENCHMARK_CAPTURE(set_node, hole_in_the_rock, "air", -20);
BENCHMARK_CAPTURE(set_node, torch_on_the_ground, "bench:torch", 1);

void pack_block(benchmark::State& state) {
  const MapBlock& block = *land().world.find_block({0, 0, 0});
  for (auto _ : state) benchmark::DoNotOptimize(encode_block(block));
  state.counters["bytes"] = double(encode_block(block).size());
}
BENCHMARK(pack_block);

void unpack_block(benchmark::State& state) {
  const std::string packed = encode_block(*land().world.find_block({0, 0, 0}));
  for (auto _ : state) benchmark::DoNotOptimize(decode_block(packed, {0, 0, 0}, land().content));
}
BENCHMARK(unpack_block);

}  // namespace
