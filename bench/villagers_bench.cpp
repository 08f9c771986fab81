// A village at work: a third of what `creatures_step/1000` takes is allowed for 100 villagers.
#include <benchmark/benchmark.h>

#include "bench/game.h"
#include "hamletry/hamletry.h"

using namespace engine;

namespace {

constexpr int kHalf = 40;

/// Trunks, fields, flowers and snow, and a villager of each trade in turn.
void villagers_step(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat");
  server->clients().join("ann");
  server->time.hold_time_of_day(true);
  server->time.set_time_of_day(0.5);
  server->step();
  World& world = server->world;
  world.generate_area({-kHalf, 0, -kHalf}, {kHalf, 20, kHalf});
  const char* const kThings[] = {"farming:wheat_8", "default:snow", "flowers:rose", "default:tree"};
  for (int x = -kHalf; x <= kHalf; ++x)
    for (int z = -kHalf; z <= kHalf; ++z) {
      world.set_node({x, 0, z}, "farming:soil_wet");
      // Every eleventh value of this sum gets a thing, and the quotient picks which: the corner x
      // = -40, z = -40 gives 0 and wheat, while z = -29 in the same row gives 33, so 33 / 11 % 4 =
      // 3, a trunk six nodes high.
      const int place = (x + kHalf) * 7 + (z + kHalf) * 3;
      if (place % 11 != 0) continue;
      const std::string_view thing = kThings[place / 11 % 4];
      for (int y = 1; y <= (thing == "default:tree" ? 6 : 1); ++y) world.set_node({x, y, z}, thing);
    }
  const auto& jobs = server->packages.get<hamletry::Hamletry>().job_order;
  for (int i = 0; i < int(state.range(0)); ++i) {
    // Ten villagers to a row, 7 nodes apart: number 23 stands at x = -11, z = -18. A hundred of
    // them reach 31, still inside the field.
    const Vec3 pos{double(i % 10 * 7 - 32), 1, double(i / 10 * 7 - 32)};
    auto* const villager = server->objects.add_entity(pos, "hamletry:villager_male").entity<hamletry::Villager>();
    villager->new_job = jobs[size_t(i) % jobs.size()];
    villager->pack().add("main", "default:torch 99");
  }
  // The villagers get these steps to take up their trades before timing begins.
  for (int i = 0; i < 300; ++i) server->step();
  Timing timing;
  for (auto _ : state) {
    // Only the step of the objects is timed, not the whole server step; the sweep after it stays
    // outside the figure.
    state.SetIterationTime(timing.time([&] { server->objects.step(0.1); }) / 1e3);
    server->objects.sweep();
  }
  timing.tell(state);
  int working = 0;
  for (const ObjectRef& one : server->objects.entities("hamletry:villager_male"))
    working += !one.entity<hamletry::Villager>()->pause;
  state.counters["working"] = working;
}
BENCHMARK(villagers_step)->Arg(100)->Iterations(1000)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
