// A step of the whole game on real land, with as many block modifiers as it will have.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "engine/server/clients.h"
#include "engine/world/database.h"
#include "games/packages.h"

using namespace engine;

namespace {

constexpr size_t kModifiers = 150;

/// Stands in for the creatures that are still to come: each kind has a rule that looks where it may appear.
void register_creatures(Server& server) {
  const NameList places[] = {"group:soil group:stone", "group:grass", "group:sand default:snowblock",
                             "default:water_source", "air"};
  for (size_t i = server.content.block_modifiers().size(); i < kModifiers; ++i)
    server.content.register_block_modifier({.label = "creature " + std::to_string(i),
                                            .nodenames = places[i % std::size(places)],
                                            .neighbors = "air",
                                            .interval = i % 2 ? 60.0 : 30.0,
                                            .chance = 5000,
                                            .catch_up = false,
                                            .action = [](Pos, const Node&, int, int) {}});
}

/// 9 x 9 x 9 active blocks: 100 s around one player.
void step_of_the_game(benchmark::State& state) {
  ServerOptions options{.memory = memory_database(), .seed = 5, .packages = all_packages(), .clock = scripted_clock()};
  options.packages.push_back({.name = "creatures", .init = register_creatures, .needs = "default"});
  options.source_folder = source_folder();
  Server server(std::move(options));
  server.clients().join("ann");
  for (int i = 0; i < 600; ++i) server.step();

  using Time = std::chrono::steady_clock;
  double longest = 0;
  for (auto _ : state) {
    const auto start = Time::now();
    server.step();
    longest = std::max(longest, std::chrono::duration<double, std::milli>(Time::now() - start).count());
  }
  state.counters["longest_ms"] = longest;
  state.counters["active_blocks"] = double(server.world.active_blocks().size());
}
BENCHMARK(step_of_the_game)->Iterations(1000)->Unit(benchmark::kMillisecond);

/// For comparison: the memory of those blocks, copied once.
void copy_active_blocks(benchmark::State& state) {
  const std::vector<Cell> from(9 * 9 * 9 * 4096);
  std::vector<Cell> to(from.size());
  for (auto _ : state) {
    std::memcpy(to.data(), from.data(), from.size() * sizeof(Cell));
    benchmark::ClobberMemory();
  }
}
BENCHMARK(copy_active_blocks)->Unit(benchmark::kMillisecond);

}  // namespace
