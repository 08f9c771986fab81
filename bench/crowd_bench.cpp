// Servers with many players, and what players can heap up. "Time" is the game thread's own, of a step's 100 ms.
#include <benchmark/benchmark.h>

#include <cmath>

#include "bench/game.h"

using namespace engine;

namespace {

constexpr int kStepTime = 100;  // ms

/// Players in a row run abreast over land that nobody has seen: 33 ms are allowed for 50 who share none of it, 50 ms
/// for 200 who stand 64 nodes apart.
void players_run(benchmark::State& state) {
  const auto server = open_game(memory_database());
  const int count = int(state.range(0)), apart = int(state.range(1));
  std::vector<std::string> names;
  for (int i = 0; i < count; ++i) {
    names.push_back("runner" + std::to_string(i));
    server->clients().join(names.back());
    // They don't all come into another map block in the same step.
    const double x = std::fmod(i * 0.618, 1) * kBlock;
    Player& player = *server->get_player_by_name(names.back());
    player.physics.gravity = 0;
    player.set_pos({x, 30, double(i - count / 2) * apart});
    server->step();
  }
  for (int i = 0; i < 100; ++i) server->step();
  std::this_thread::sleep_for(std::chrono::seconds(2));  // the land makers have caught up with so many steps
  Timing timing;
  for (auto _ : state) {
    for (const std::string& name : names) {
      Player& player = *server->get_player_by_name(name);
      player.set_pos(player.pos() + Vec3{0.4, 0, 0});
    }
    state.SetIterationTime(timing.time([&] { server->step(); }, kStepTime) / 1e3);
  }
  timing.tell(state);
  state.counters["blocks"] = double(server->world.blocks().size());
}
BENCHMARK(players_run)
    ->ArgNames({"players", "apart"})
    ->Args({50, 300})
    ->Args({200, 64})
    ->Iterations(150)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// Thrown down in 2 s and left there for 20, saves included. No step may take over 50 ms.
void heap(benchmark::State& state, const ItemStack& item, int count, double width) {
  const auto server = open_game(memory_database(), "flat");
  server->clients().join("ann");
  for (int i = 0; i < 20; ++i) server->step();
  const auto drop = [&](int from, int to) {
    for (int i = from; i < to; ++i) {
      const double x = std::fmod(i * 0.618, 1) * width, z = std::fmod(i * 0.755, 1) * width;
      server->objects.add_item({x, 1.5, z}, item);
    }
  };
  Timing falling, lying;
  constexpr int kSteps = 20;
  for (int i = 0; i < kSteps; ++i)
    falling.time([&] {
      drop(count * i / kSteps, count * (i + 1) / kSteps);
      server->step();
    });
  for (auto _ : state) state.SetIterationTime(lying.time([&] { server->step(); }) / 1e3);
  lying.tell(state);
  state.counters["falling_longest_ms"] = falling.longest;
  state.counters["items"] = double(server->objects.entities(DROPPED_ITEM).size());
}
void heap_of_tools(benchmark::State& state) { heap(state, ItemStack("default:pick_wood"), int(state.range(0)), 8); }
BENCHMARK(heap_of_tools)->Arg(20000)->Iterations(200)->UseManualTime()->Unit(benchmark::kMillisecond);

void heap_of_books(benchmark::State& state) {
  ItemStack book("default:book_written");
  std::string text;
  while (text.size() < 10'000) text += "It was a dark and stormy night.\n";
  book.meta().set("title", "Nights");
  book.meta().set("text", text);
  heap(state, book, int(state.range(0)), 0);
}
BENCHMARK(heap_of_books)->Arg(400)->Iterations(200)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
