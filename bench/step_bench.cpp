// The whole game on real land, with as many block modifiers as it will have: its steps, its start, its memory.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <cstring>

#include "bench/game.h"
#include "velmora/velmora.h"

using namespace engine;

namespace {

constexpr size_t kModifiers = 150;

/// Stands in for the creatures that are still to come: each kind has a rule by which it appears.
struct Creature : velmora::Mob {
  Creature() { set_hitbox(0.4, 0.9); }
};
void register_creatures(Server& server) {
  const NameList places[] = {"group:soil group:stone", "group:grass", "group:sand default:snowblock",
                             "default:water_source", "air"};
  for (size_t i = server.content.block_modifiers().size(); i < kModifiers; ++i) {
    const std::string name = "creatures:kind" + std::to_string(i);
    server.content.register_entity(name, Creature());
    velmora::register_abm_spawn(server, name,
                                {.chance = 5000,
                                 .interval = i % 2 ? 60.0 : 30.0,
                                 .min_height = -64,
                                 .min_light = i % 3 ? 6 : 0,
                                 .max_light = i % 3 ? 15 : 7,
                                 .nodes = places[i % std::size(places)]});
  }
}
const PackageInfo kCreatures{.name = "creatures", .init = register_creatures, .needs = "default velmora"};

/// 9 x 9 x 9 active blocks: 100 s around one player who stands, or flies on over new land as fast as one runs.
void step_of_the_game(benchmark::State& state) {
  const auto server = open_game(memory_database(), "terrain", {kCreatures});
  const double heap = double(mallinfo2().uordblks + mallinfo2().hblkhd);
  server->clients().join("ann");
  for (int i = 0; i < 600; ++i) server->step();
  server->save();
  std::this_thread::sleep_for(std::chrono::milliseconds(1500));  // the land makers have come to rest
  const double used = double(mallinfo2().uordblks + mallinfo2().hblkhd) - heap;
  state.counters["KiB_a_block"] = used / 1024 / double(server->world.blocks().size());
  state.counters["active_blocks"] = double(server->world.active_blocks().size());

  Timing timing;
  constexpr int kPace = 20;  // ms: the land makers have a fifth of their time
  for (auto _ : state) {
    Player& ann = *server->get_player_by_name("ann");
    if (state.range(0)) ann.set_pos({ann.pos().x + 0.4, 30, ann.pos().z});
    state.SetIterationTime(timing.time([&] { server->step(); }, state.range(0) ? kPace : 0) / 1e3);
  }
  timing.tell(state);
  state.counters["creatures"] = double(server->objects.entities().size());
}
BENCHMARK(step_of_the_game)
    ->ArgName("moving")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1000)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// A savanna by day with all that lives there: at most a quarter of `copy_active_blocks`.
void step_on_savanna(benchmark::State& state) {
  const auto server = open_game(memory_database(), "terrain", {}, 0);
  server->time.hold_time_of_day(true);
  server->time.set_time_of_day(0.5);
  server->clients().join("ann");
  server->get_player_by_name("ann")->set_pos({-218, 22, 480});
  for (int i = 0; i < 3000; ++i) server->step();
  Timing timing;
  for (auto _ : state) state.SetIterationTime(timing.time([&] { server->step(); }) / 1e3);
  timing.tell(state);
  state.counters["creatures"] = double(server->objects.entities().size());
}
BENCHMARK(step_on_savanna)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Furnaces that were lit one after another and cook cobble with coal.
void burning_furnaces(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat", {kCreatures});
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
  Timing timing;
  for (auto _ : state) state.SetIterationTime(timing.time([&] { server->step(); }) / 1e3);
  timing.tell(state);
}
BENCHMARK(burning_furnaces)->Arg(0)->Arg(10000)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

/// For comparison: the memory of those blocks, copied once.
void copy_active_blocks(benchmark::State& state) {
  const std::vector<Cell> from(9 * 9 * 9 * 4096);
  std::vector<Cell> to(from.size());
  Timing timing;
  for (auto _ : state) {
    timing.time([&] { std::memcpy(to.data(), from.data(), from.size() * sizeof(Cell)); });
    benchmark::ClobberMemory();
  }
  timing.tell(state);
}
BENCHMARK(copy_active_blocks)->Iterations(1000)->Unit(benchmark::kMillisecond);

/// A world that exists, up to its first step.
void open_a_world(benchmark::State& state) {
  const std::shared_ptr<Database> memory = memory_database();
  open_game(memory, "terrain", {kCreatures})->clients().join("ann");
  for (auto _ : state) {
    auto server = open_game(memory, "terrain", {kCreatures});
    state.PauseTiming();
    server.reset();
    state.ResumeTiming();
  }
}
BENCHMARK(open_a_world)->Unit(benchmark::kMillisecond);

}  // namespace
