/*
 * Sets up a small world for tests: the constructor registers a few nodes, a test may add more
 * until start() freezes the content and generates the area, and step() then drives the world.
 */
#include "engine/world/test_map.h"

namespace engine {

TestMap::TestMap() {
  content.current_package = "test";
  node("stone", {});
  node("glass", {.paramtype = ParamType::light, .sunlight_propagates = true});
  node("leaves", {.paramtype = ParamType::light});
  node("torch", {.paramtype = ParamType::light, .sunlight_propagates = true, .light_source = 14});
  node("glowing_ore", {.light_source = 5});
}
TestMap::~TestMap() = default;

ItemDef& TestMap::node(std::string_view name, ItemDef def) {
  return content.register_node("test:" + std::string(name), std::move(def));
}

void TestMap::start(Pos min, Pos max) {
  content.freeze();
  world.storage = storage.get();
  world.generate_area(min, max);
}

void TestMap::step(double seconds, const std::vector<Vec3>& players) {
  // The clock moves first, so a timer that falls due within this step already runs in it.
  time.advance(int64_t(seconds * 1e6), 1200);
  world.update_blocks(players);
  world.run_timers();
}

}  // namespace engine
