/*
 * Times the step of the objects alone in a flat world, where 400 pieces of furniture stand around
 * one player, and tells how many entities there are.
 */
#include <benchmark/benchmark.h>

#include "bench/game.h"

using namespace engine;

namespace {

/// 1,000 closed doors and drawers: a tenth of what `creatures_step/1000` takes is allowed.
void furniture_step(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat");
  server->clients().join("ann");
  server->get_player_by_name("ann")->set_pos({0, 0.5, 0});
  server->step();
  for (int i = 0; i < 200; ++i) {
    // Rows of 14, four nodes apart: i = 199 gives x = -16, z = 28. The second piece stands in the
    // gap.
    const Pos pos{i % 14 * 4 - 28, 1, i / 14 * 4 - 28};
    server->world.set_node(pos, i % 2 ? "furnex:modern_cupboard_with_glass_doors"
                                      : "furnex:kitchen_modern_marble_cabinet_three_floor_drws");
    server->world.set_node(pos + Pos{2, 0, 0}, i % 2 ? "furnex:microwave" : "furnex:kitchen_fridge");
  }
  for (auto _ : state) server->objects.step(0.1);
  state.counters["parts"] = double(server->objects.entities().size());
}
BENCHMARK(furniture_step)->Unit(benchmark::kMillisecond);

}  // namespace
