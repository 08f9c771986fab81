// The whole game on real land, with as many block modifiers as it will have: its steps, its start, its memory.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <cstring>
#include <ctime>
#include <thread>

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

std::unique_ptr<Server> open_game(std::shared_ptr<Database> memory, std::string generator = "terrain") {
  ServerOptions options{.memory = std::move(memory),
                        .seed = 5,
                        .generator = std::move(generator),
                        .packages = all_packages(),
                        .clock = scripted_clock()};
  options.packages.push_back({.name = "creatures", .init = register_creatures, .needs = "default"});
  options.source_folder = source_folder();
  return std::make_unique<Server>(std::move(options));
}

/// Times pieces of work by what this thread computes, so that a busy machine doesn't blur the longest one.
struct Longest {
  template <class Work>
  void time(Work&& work) {
    const double start = now();
    work();
    ms = std::max(ms, now() - start);
  }
  static double now() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
  }
  double ms = 0;
};

/// 9 x 9 x 9 active blocks: 100 s around one player who stands, or flies on over new land as fast as one runs.
void step_of_the_game(benchmark::State& state) {
  const auto server = open_game(memory_database());
  const double heap = double(mallinfo2().uordblks + mallinfo2().hblkhd);
  server->clients().join("ann");
  for (int i = 0; i < 600; ++i) server->step();
  server->save();
  std::this_thread::sleep_for(std::chrono::milliseconds(1500));  // the land makers have come to rest
  const double used = double(mallinfo2().uordblks + mallinfo2().hblkhd) - heap;
  state.counters["KiB_a_block"] = used / 1024 / double(server->world.blocks().size());
  state.counters["active_blocks"] = double(server->world.active_blocks().size());

  Longest longest;
  for (auto _ : state) {
    Player& ann = *server->get_player_by_name("ann");
    if (state.range(0)) ann.set_pos({ann.pos().x + 0.4, 30, ann.pos().z});
    longest.time([&] { server->step(); });
  }
  state.counters["longest_ms"] = longest.ms;
}
BENCHMARK(step_of_the_game)->ArgName("moving")->Arg(0)->Arg(1)->Iterations(1000)->Unit(benchmark::kMillisecond);

/// Furnaces that were lit one after another and cook cobble with coal.
void burning_furnaces(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat");
  server->clients().join("ann");
  for (int i = 0; i < 20; ++i) server->step();
  for (int i = 0; i < state.range(0); ++i) {
    const Pos pos{i % 50 - 25, 1 + i / 2500, i / 50 % 50 - 25};
    server->world.set_node(pos, "default:furnace");
    auto& inventory = server->world.meta(pos).inventory();
    inventory.set_stack("src", 1, ItemStack("default:cobble", 99));
    inventory.set_stack("fuel", 1, ItemStack("default:coal_lump", 99));
    server->world.timer(pos).start(1);
    if (i % std::max<int64_t>(1, state.range(0) / 10) == 0) server->step();
  }
  for (int i = 0; i < 100; ++i) server->step();
  Longest longest;
  for (auto _ : state) longest.time([&] { server->step(); });
  state.counters["longest_ms"] = longest.ms;
}
BENCHMARK(burning_furnaces)->Arg(0)->Arg(10000)->Iterations(300)->Unit(benchmark::kMillisecond);

/// For comparison: the memory of those blocks, copied once.
void copy_active_blocks(benchmark::State& state) {
  const std::vector<Cell> from(9 * 9 * 9 * 4096);
  std::vector<Cell> to(from.size());
  Longest longest;
  for (auto _ : state) {
    longest.time([&] { std::memcpy(to.data(), from.data(), from.size() * sizeof(Cell)); });
    benchmark::ClobberMemory();
  }
  state.counters["longest_ms"] = longest.ms;
}
BENCHMARK(copy_active_blocks)->Iterations(1000)->Unit(benchmark::kMillisecond);

/// A world that exists, up to its first step.
void open_a_world(benchmark::State& state) {
  const std::shared_ptr<Database> memory = memory_database();
  open_game(memory)->clients().join("ann");
  for (auto _ : state) {
    auto server = open_game(memory);
    state.PauseTiming();
    server.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(open_a_world)->Unit(benchmark::kMillisecond);

}  // namespace
