#include <benchmark/benchmark.h>

#include <cstring>

#include "engine/engine.h"
#include "engine/mapgen/terrain.h"
#include "engine/world/database.h"
#include "games/packages.h"

using namespace engine;

namespace {

constexpr int kRow = 8;

/// The whole game's land.
struct Game {
  Server server{
      ServerOptions{.memory = memory_database(), .seed = 1, .packages = all_packages(), .clock = scripted_clock()}};
  std::shared_ptr<const Kit> kit = make_kit(server.content, server.log, 1, {});
  std::shared_ptr<const Ground> ground = std::make_shared<const Ground>(1);
};
Game& game() {
  static Game game;
  return game;
}

/// 8 x 8 neighbouring chunks at sea level, finished: caves, biomes, ores, decorations and light, borders included.
void make_land(benchmark::State& state) {
  const Chunks chunks{5};
  int64_t nodes = 0, place = 0;
  for (auto _ : state) {
    const auto generator = terrain_generator(chunks, game().kit, game().ground, size_t(state.range(0)));
    const Pos from{int(place++ % 5 - 2) * 1000, 0, int(state.range(0))};
    std::vector<Pos> all;
    for (int z = 0; z < kRow; ++z)
      for (int x = 0; x < kRow; ++x) all.push_back(from + Pos{x * chunks.edge(), 0, z * chunks.edge()});
    if (state.range(0) > 1)
      for (const Pos at : all) generator->request(at);
    for (const Pos at : all) nodes += int64_t(generator->take(at).cells.size());
  }
  state.counters["nodes"] = benchmark::Counter(double(nodes), benchmark::Counter::kIsRate);
}
BENCHMARK(make_land)->ArgName("cores")->Arg(1)->Arg(8)->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(5);

/// What memory allows: as many nodes copied.
void copy_nodes(benchmark::State& state) {
  const std::vector<Cell> from(80 * 80 * 80, Cell{1, 2, 3});
  std::vector<std::vector<Cell>> to(kRow * kRow, from);
  int64_t nodes = 0;
  for (auto _ : state)
    for (auto& copy : to) {
      std::memcpy(copy.data(), from.data(), from.size() * sizeof(Cell));
      benchmark::DoNotOptimize(copy.data());
      nodes += int64_t(copy.size());
    }
  state.counters["nodes"] = benchmark::Counter(double(nodes), benchmark::Counter::kIsRate);
}
BENCHMARK(copy_nodes)->Unit(benchmark::kMillisecond);

}  // namespace
