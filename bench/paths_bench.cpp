// Path searches of creatures that give up at their limit: the goal is walled in.
#include <benchmark/benchmark.h>

#include "app/packages.h"
#include "velmora/velmora.h"

using namespace engine;

namespace {

// The search under test is a template argument, so both searches run against the same world and
// creature, and a path that is found counts as an error.
template <auto find>
void path_to_nowhere(benchmark::State& state) {
  ServerOptions options{.generator = "flat", .packages = all_packages(), .only = {"velmora", "default"}};
  options.packages.push_back(
      {.name = "bench",
       .init = [](Server& server) { server.content.register_entity("bench:mob", velmora::Mob()); },
       .needs = "velmora"});
  options.only.emplace_back("bench");
  // Both searches get a huge time setting, so that it is not the clock that ends them.
  options.settings = {{"velmora_a_star_alloted_time", "1e9"}, {"velmora_theta_star_alloted_time", "1e9"}};
  Server server(std::move(options));
  server.world.generate_area({-32, 0, -32}, {47, 16, 47});
  // Eight columns of stone, three nodes high, stand around x = 20, z = 0. The shaft in the middle
  // stays free, so the goal {20, 1, 0} is itself a free node, but a walker would have to get over
  // three nodes to reach it.
  for (int x = 19; x <= 21; ++x)
    for (int y = 1; y <= 3; ++y)
      for (int z = -1; z <= 1; ++z)
        if (x != 20 || z != 0) server.world.set_node({x, y, z}, "default:stone");
  server.step();
  const ObjectRef object = server.objects.add_entity({0, 0.5, 0}, "bench:mob");
  if (!object) return state.SkipWithError("no creature");
  velmora::Mob& mob = *object.entity<velmora::Mob>();
  for (auto _ : state)
    if (!find(mob, {0, 1, 0}, {20, 1, 0}, velmora::pathfinder::Gait::walk).empty()) state.SkipWithError("a path");
}
BENCHMARK(path_to_nowhere<velmora::pathfinder::find_path>)->Unit(benchmark::kMicrosecond);
BENCHMARK(path_to_nowhere<velmora::pathfinder::find_path_theta>)->Unit(benchmark::kMicrosecond);

}  // namespace
