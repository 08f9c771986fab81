/*
 * Times what a server does around one player: casting the look ray and a long ray, stepping with
 * items on the ground, and letting a column of sand fall. Each benchmark builds its own Scene, so
 * none sees what another has left behind. The Scene registers a handful of nodes, keeps its world
 * in memory and runs on a fixed seed and a scripted clock. Setup and settling steps stay outside
 * the timed part.
 */
#include <benchmark/benchmark.h>

#include "engine/server/clients.h"
#include "engine/world/database.h"

using namespace engine;

namespace {

void register_bench(Server& server) {
  server.content.register_node("bench:stone", {});
  server.content.register_node("bench:sand", {.groups = "falling_node=1"});
  // The box reaches to z = 1.5, one node beyond the bed's own cell, which ends at 0.5. A ray can
  // thus hit it in a neighbouring cell.
  server.content.register_node("bench:bed",
                               {.drawtype = DrawType::nodebox, .node_box = fixed_box({-0.5, -0.5, -0.5, 0.5, 0, 1.5})});
  server.content.register_craft_item("bench:coal", {});
  server.content.register_alias("mapgen_stone", "bench:stone");
}

/// Flat ground with one player on it, who looks at the floor some 4 nodes ahead.
struct Scene {
  Scene() {
    ServerOptions options{.memory = memory_database(), .seed = 1, .generator = "flat"};
    options.packages.push_back({.name = "bench", .init = register_bench});
    options.settings = {{"active_block_range", "2"}, {"loaded_block_range", "2"}, {"item_lifetime", "-1"}};
    options.clock = scripted_clock();
    server = std::make_unique<Server>(std::move(options));
    server->clients().join("ann");
    player = server->get_player_by_name("ann");
    player->set_pos({0, 0.5, 0});
    player->look_pitch = -0.4;
    // These steps let the land around the player load before a benchmark touches it.
    for (int i = 0; i < 20; ++i) server->step();
  }
  std::unique_ptr<Server> server;
  Player* player;
};

void point_at_the_ground(benchmark::State& state) {
  Scene scene;
  if (state.range(0)) scene.server->world.set_node({3, 1, 3}, "bench:bed");
  for (auto _ : state) benchmark::DoNotOptimize(scene.server->pointed_by(*scene.player));
}
BENCHMARK(point_at_the_ground)->ArgName("beds_near")->Arg(0)->Arg(1);

void ray_of_50_nodes(benchmark::State& state) {
  Scene scene;
  for (auto _ : state) benchmark::DoNotOptimize(scene.server->cast_ray({-20, 5, -15}, {20, 6, 15}));
}
BENCHMARK(ray_of_50_nodes);

/// 1000 stacks that lie on the ground and are too full to merge.
void step_with_items(benchmark::State& state) {
  Scene scene;
  // One stack for each node of a grid 32 wide: i / 32 is a whole-number division, so i = 33 lies
  // at x = -15, z = -15, and 1000 stacks fill 32 rows, the last one in part.
  for (int i = 0; i < state.range(0); ++i)
    scene.server->objects.add_item({i % 32 - 16.0, 1, i / 32 - 16.0}, ItemStack("bench:coal", 99));
  for (int i = 0; i < 20; ++i) scene.server->step();
  for (auto _ : state) scene.server->step();
}
BENCHMARK(step_with_items)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);

/// From digging below a column of sand until all of it has landed.
void column_of_30_falls(benchmark::State& state) {
  Scene scene;
  Server& server = *scene.server;
  for (auto _ : state) {
    state.PauseTiming();
    // Thirty nodes from y = 2 to 31, with y = 1 left empty below them. The fall is started by
    // fall_around, inside the timed part.
    for (int y = 2; y < 32; ++y) server.world.set_node({2, y, 2}, "bench:sand");
    state.ResumeTiming();
    server.fall_around({2, 1, 2});
    while (!server.objects.entities(FALLING_NODE).empty()) server.step();
    state.PauseTiming();
    // The sand has landed one node lower, at y = 1 to 30, so clearing starts at 1 to leave the
    // next round an empty column.
    for (int y = 1; y < 32; ++y) server.world.remove_node({2, y, 2});
    state.ResumeTiming();
  }
}
BENCHMARK(column_of_30_falls)->Unit(benchmark::kMicrosecond);

}  // namespace
