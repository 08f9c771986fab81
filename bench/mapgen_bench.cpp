#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cstring>

#include "bench/game.h"
#include "engine/engine.h"

using namespace engine;

namespace {

constexpr int kChunk = 80;

/// Takes what is packed and forgets it: what writing costs is the disk's affair.
class Nowhere final : public Database {
 public:
  std::optional<std::string> get(const RecordKey&) override { return {}; }
  std::vector<std::string> keys(Store, std::string_view) override { return {}; }
  void write(const std::map<RecordKey, std::optional<std::string>>&) override {}
};

/// New land as a server pays it: a strip eight chunks wide, made, cut into map blocks and packed for storage, while the
/// land behind is unloaded. The figure is nodes in a second of one core's time.
void new_land(benchmark::State& state, int low, int high) {
  Server server(
      {.memory = std::make_shared<Nowhere>(), .seed = 1, .packages = all_packages(), .clock = scripted_clock()});
  const Pos size{kChunk, (high - low + 1) * kChunk, 8 * kChunk};
  Pos from{-2000, low * kChunk - 32, -320};
  double spent = 0, nodes = 0;
  for (auto _ : state) {
    const double start = computed();
    server.world.generate_area(from, from + size - Pos{1, 1, 1});
    server.time.advance(15'000'000, 1);
    server.world.update_blocks({});
    server.world.storage->commit();
    if (from.x > -1600) {
      spent += computed() - start;
      nodes += double(size.x) * size.y * size.z;
    }
    from.x += kChunk;
  }
  state.counters["nodes"] = nodes / spent * 1e3;
}
BENCHMARK_CAPTURE(new_land, all_that_a_player_sees, -1, 1)->Unit(benchmark::kMillisecond)->Iterations(100);
BENCHMARK_CAPTURE(new_land, in_the_rock, -1, -1)->Unit(benchmark::kMillisecond)->Iterations(100);
BENCHMARK_CAPTURE(new_land, at_the_surface, 0, 0)->Unit(benchmark::kMillisecond)->Iterations(100);
BENCHMARK_CAPTURE(new_land, above_it, 1, 1)->Unit(benchmark::kMillisecond)->Iterations(100);
BENCHMARK_CAPTURE(new_land, first_islands, 13, 13)->Unit(benchmark::kMillisecond)->Iterations(100);

/// What memory allows: the nodes of 64 chunks copied.
void copy_nodes(benchmark::State& state) {
  const std::vector<Cell> from(size_t(64) * kChunk * kChunk * kChunk, Cell{1, 2, 3});
  std::vector<Cell> to = from;
  for (auto _ : state) {
    std::memcpy(to.data(), from.data(), from.size() * sizeof(Cell));
    benchmark::ClobberMemory();
  }
  state.counters["nodes"] =
      benchmark::Counter(double(from.size()) * double(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(copy_nodes)->Unit(benchmark::kMillisecond);

/// The land that a player keeps loaded, the land makers at rest.
void memory_a_block(benchmark::State& state) {
  Server server(
      {.memory = std::make_shared<Nowhere>(), .seed = 1, .packages = all_packages(), .clock = scripted_clock()});
  const auto heap = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
  const double before = heap();
  for (auto _ : state) server.world.generate_area({-112, -112, -112}, {127, 127, 127});
  server.world.storage->commit();
  server.world.storage->wait();
  std::this_thread::sleep_for(std::chrono::milliseconds(1500));
  state.counters["KiB"] = (heap() - before) / 1024 / double(server.world.blocks().size());
}
BENCHMARK(memory_a_block)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
