#pragma once
#include <gtest/gtest.h>

#include "engine/world/world.h"

namespace engine {

/// A world of its own with a few nodes: air all over, or what a test's generator makes.
struct TestWorld : testing::Test {
  TestWorld() {
    content.current_package = "test";
    node("stone", {});
    node("glass", {.paramtype = ParamType::light, .sunlight_propagates = true});
    node("leaves", {.paramtype = ParamType::light});
    node("torch", {.paramtype = ParamType::light, .sunlight_propagates = true, .light_source = 14});
    node("glowing_ore", {.light_source = 5});
  }
  ItemDef& node(std::string_view name, ItemDef def) {
    return content.register_node("test:" + std::string(name), std::move(def));
  }
  /// Blocks around the origin.
  void start(Pos min = {-8, -8, -8}, Pos max = {8, 8, 8}) {
    content.freeze();
    world.storage = storage.get();
    world.generate_area(min, max);
  }
  /// Lets time pass, with players at these places.
  void step(double seconds, const std::vector<Vec3>& players = {}) {
    time.advance(int64_t(seconds * 1e6), 1200);
    world.update_blocks(players);
    world.run_timers();
  }

  Log log;
  Settings settings;
  Random random{1};
  WorldTime time;
  Content content{log};
  std::unique_ptr<Storage> storage = Storage::open("", log);
  World world{content, settings, random, time, log};
};

}  // namespace engine
