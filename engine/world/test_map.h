#pragma once
#include <gtest/gtest.h>

#include "engine/world/world.h"

namespace engine {

/// For tests: a map of its own with a few nodes; air all over, or what a test's generator makes.
struct TestMap : testing::Test {
  TestMap();
  ~TestMap() override;
  ItemDef& node(std::string_view name, ItemDef def);
  /// Blocks around the origin.
  void start(Pos min = {-8, -8, -8}, Pos max = {8, 8, 8});
  /// Lets time pass, with players at these places.
  void step(double seconds, const std::vector<Vec3>& players = {});

  Log log;
  Settings settings;
  Random random{1};
  WorldTime time;
  Content content{log};
  std::unique_ptr<Storage> storage = Storage::open("", log);
  World world{content, settings, random, time, log};
};

}  // namespace engine
