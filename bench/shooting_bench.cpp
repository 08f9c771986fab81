/*
 * Times whole server steps under heavy gunfire, and a blast that runs through a cellar of barrels.
 * Both open the full game in memory on flat land, and both report a counter that shows whether the
 * load was really there: rays in flight, or barrels left over.
 */
#include <benchmark/benchmark.h>

#include "bench/game.h"
#include "default/contracts.h"

using namespace engine;

namespace {

/// Fifty players who hold down laser rifles, some 600 rays in the air: at most 1.5 times as long as
/// creatures_step/1000 in the same run.
void lasers_step(benchmark::State& state) {
  const auto server = open_game(memory_database(), "flat");
  server->settings.set("gunvale_gun_wear", "no");
  for (int i = 0; i < 50; ++i) {
    const std::string name = "player" + std::to_string(i);
    server->clients().join(name);
    Player& player = *server->get_player_by_name(name);
    // Argument 0 holds fire, 1 shoots upwards from a grid and 2 shoots at the ground from a row.
    // In the grid player 23 stands at x = 9, z = 6, and as the yaw is the player's number, the
    // shots go in many directions.
    const bool at_ground = state.range(0) == 2;  // 72 nodes away, from a row
    player.set_pos(at_ground ? Vec3{i * 1.5, 0.5, 0} : Vec3{i % 10 * 3.0, 0.5, i / 10 * 3.0});
    player.set_look_yaw(at_ground ? 0 : i);
    player.look_pitch = at_ground ? -0.02 : 0.2;
    std::vector<ItemStack> pack(32, ItemStack("gunvale:power_particle 10000"));
    pack[0] = ItemStack("gunvale:laser_rifle");
    player.inventory()->set_list("main", std::move(pack));
    player.held.dig = state.range(0) != 0;
  }
  // The shots need time to fill the air; without these steps the first timed ones would be cheaper
  // than the rest.
  for (int i = 0; i < 100; ++i) server->step();
  for (auto _ : state) server->step();
  state.counters["rays"] = double(server->objects.entities("gunvale:shot_bullet").size());
}
BENCHMARK(lasers_step)->ArgName("fire")->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

/// A cellar with a thousand barrels, of which one is shot.
void barrels(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    const auto server = open_game(memory_database(), "flat");
    server->clients().join("ann");
    server->get_player_by_name("ann")->set_pos({0, 0.5, 40});
    server->step();
    // The thousand barrels, 10 along each axis, are put into a buffer and reach the world only
    // with write().
    VoxelBuffer cellar(server->world, {-5, -20, -5}, {4, -11, 4});
    for (int z = -5; z < 5; ++z)
      for (int y = -20; y < -10; ++y)
        for (int x = -5; x < 5; ++x) cellar.ids[cellar.index({x, y, z})] = server->content.id("gunvale:barrel");
    cellar.write();
    // The blast handler of one barrel is called directly, with no shot fired; what follows from it
    // is spread over the timed steps.
    server->content.find("gunvale:barrel")->extensions.find<default_::BlastNode>()->on_blast({0, -15, 0}, 1);
    state.ResumeTiming();
    for (int i = 0; i < 50; ++i) server->step();
    state.PauseTiming();
    state.counters["left"] =
        double(server->world.nodes_in_area({-9, -25, -9}, {9, 0, 9}, "gunvale:barrel").positions.size());
    state.ResumeTiming();
  }
}
BENCHMARK(barrels)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
