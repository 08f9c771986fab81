// What a dragon's nest costs, and the land of its chunk: a nest may take as long as one core needs for that.
#include <benchmark/benchmark.h>

#include <ctime>

#include "bench/game.h"

using namespace engine;

namespace {

struct Strip {
  double ms = 0;
  int chunks = 0, nests = 0;
};
/// The same strip of surface, with nests wherever one fits, or without any.
Strip make_land(bool nests) {
  ServerOptions options{.memory = memory_database(),
                        .seed = 1,
                        .packages = all_packages(),
                        .settings = {{"nest_spawn_rate", "1"}, {"nest_spawning", nests ? "true" : "false"}},
                        .clock = scripted_clock()};
  options.source_folder = source_folder();
  Server server(std::move(options));
  Strip strip;
  for (int x = -2032; x < 2000; x += 80) {
    const Pos min{x, -32, -352}, max{x + 79, 47, 367};
    const double start = computed();
    server.world.generate_area(min, max);
    strip.ms += computed() - start;
    strip.chunks += 9;
    strip.nests += int(server.world.nodes_in_area(min, max, "velmora:spawn_node").positions.size());
    server.time.advance(31'000'000, 1);
    server.world.update_blocks({});
  }
  return strip;
}

void nests(benchmark::State& state) {
  for (auto _ : state) {
    const Strip plain = make_land(false), nested = make_land(true);
    state.counters["nests"] = nested.nests;
    state.counters["land_ms"] = plain.ms / plain.chunks;
    state.counters["nest_ms"] = (nested.ms - plain.ms) / std::max(1, nested.nests);
  }
}
BENCHMARK(nests)->Unit(benchmark::kMillisecond)->Iterations(2);

}  // namespace
