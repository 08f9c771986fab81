// 100 grown dragons, half of them in the air: half of what `creatures_step/1000` takes is allowed.
#include <benchmark/benchmark.h>

#include "bench/game.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;

namespace {

void dragons_step(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat");
  server->clients().join("ann");
  server->hooks.is_creative = [](const std::string&) { return true; };
  server->time.set_time_of_day(0.5);
  server->time.hold_time_of_day(true);
  for (int i = 0; i < 20; ++i) server->step();
  std::vector<ObjectRef> dragons;
  for (int i = 0; i < 100; ++i) {
    const Vec3 pos{server->random.between(-50, 50), 0.5, server->random.between(-50, 50)};
    dragons.push_back(server->objects.add_entity(pos, i % 2 ? "wyrmhold:fire_dragon" : "wyrmhold:ice_dragon"));
    auto& dragon = *dragons.back().entity<wyrmhold::Dragon>();
    dragon.set_owner("bob");
    dragon.fly_allowed = true;
  }
  for (int i = 0; i < 1200; ++i) server->step();  // by then as many fly as stand
  for (auto _ : state) server->objects.step(0.1);
  int flying = 0;
  for (const ObjectRef& dragon : dragons) flying += dragon.pos().y > 2;
  state.counters["flying"] = flying;
}
BENCHMARK(dragons_step)->Iterations(1000)->Unit(benchmark::kMillisecond);

}  // namespace
