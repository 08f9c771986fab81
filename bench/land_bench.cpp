#include <benchmark/benchmark.h>

#include "bench/game.h"
#include "web/land/horizon.h"

using namespace engine;

namespace {

/// Somebody stands in a forest, and all around him is loaded.
std::unique_ptr<Server> in_the_forest() {
  auto server = open_game(memory_database(), "terrain", {}, 7);
  server->time.hold_time_of_day(true);
  server->clients().join("ann");
  for (int i = 0; i < 600; ++i) server->step();
  return server;
}

/// A block with something in it becomes what one sees of it.
void see_a_block(benchmark::State& state) {
  const auto server = in_the_forest();
  const web::Painter painter;
  web::Pictures pictures(painter);
  web::Mesher mesher(server->world, pictures);
  std::vector<web::Around> shown;
  size_t quads = 0, deep = 0;
  for (const auto& block : server->world.blocks()) {
    const auto around = web::blocks_around(server->world, block->pos);
    if (!around) continue;
    mesher.take(*around);
    const web::Mesh& mesh = mesher.mesh();
    if (mesh.empty()) continue;
    shown.push_back(*around);
    quads += mesh.whole.size() + mesh.thin.size() + mesh.clear.size();
    deep += block->pos.y < -1 ? mesh.whole.size() : 0;
  }
  size_t next = 0;
  for (auto _ : state) {
    mesher.take(shown[next++ % shown.size()]);
    benchmark::DoNotOptimize(&mesher.mesh());
  }
  state.counters["blocks"] = double(shown.size());
  state.counters["quads"] = double(quads) / double(shown.size());
  state.counters["megabytes"] = double(quads * sizeof(web::Quad)) / 1e6;
  state.counters["deep"] = double(deep) / double(quads);
}
BENCHMARK(see_a_block)->Unit(benchmark::kMicrosecond);

/// The same for all blocks around somebody who comes, as messages to his page.
void tell_all_land(benchmark::State& state) {
  const auto server = in_the_forest();
  const web::Painter painter;
  web::Pictures pictures(painter);
  size_t told = 0, bytes = 0;
  for (auto _ : state) {
    web::Land land(server->world, pictures);
    told = bytes = 0;
    for (const auto& block : server->world.blocks())
      if (const auto* const seen = land.see(block->pos); seen && seen->message) ++told, bytes += seen->message->size();
  }
  state.counters["blocks"] = double(told);
  state.counters["megabytes"] = double(bytes) / 1e6;
}
BENCHMARK(tell_all_land)->Unit(benchmark::kMillisecond);

/// What it costs a step that somebody looks at a world in which nothing changes.
void look_at_still_land(benchmark::State& state) {
  const auto server = in_the_forest();
  const web::Painter painter;
  web::Pictures pictures(painter);
  web::Land land(server->world, pictures);
  for (auto _ : state) {
    server->time.advance(1, 1200);
    land.look();
  }
  state.counters["blocks"] = double(server->world.blocks().size());
}
BENCHMARK(look_at_still_land)->Unit(benchmark::kMicrosecond);

/// Somebody comes to a new place: how long until all far land around it is there, and what his page is sent of it.
void see_afar(benchmark::State& state) {
  const auto server = open_game(memory_database(), "terrain", {}, 7);
  const web::Painter painter;
  web::Pictures pictures(painter);
  web::Land land(server->world, pictures);
  size_t squares = 0, bytes = 0;
  for (auto _ : state) {
    web::Horizon horizon(server->world, land, painter);
    squares = bytes = 0;
    std::vector<Pos> waits;
    for (int z = -480; z <= 480; z += web::kSquareSide)
      for (int x = -480; x <= 480; x += web::kSquareSide)
        if (std::hypot(x, z) < 520) waits.push_back(web::Horizon::square_of({x, 0, z}));
    std::ranges::sort(waits, {}, [](Pos at) { return std::hypot(at.x, at.z); });
    while (!waits.empty()) {
      horizon.look();
      std::erase_if(waits, [&](Pos at) {
        const auto* const seen = horizon.see(at);
        if (seen) ++squares, bytes += seen->forms[std::hypot(at.x, at.z) >= 240]->size();
        return seen != nullptr;
      });
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  }
  state.counters["squares"] = double(squares);
  state.counters["kilobytes"] = double(bytes) / 1e3;
}
BENCHMARK(see_afar)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

}  // namespace
