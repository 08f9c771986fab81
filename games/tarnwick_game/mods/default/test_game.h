#pragma once
// For this package's tests: a player on flat stone who has a click and a drag for everything.
#include "app/packages.h"
#include "default/default.h"
#include "engine/server/test_world.h"

namespace default_ {

class GameTest : public testing::Test {
 protected:
  /// With test:key, test:stew that leaves its test:bowl when cooked from test:raw, and test:oil that leaves its
  /// test:can when burnt.
  explicit GameTest(std::vector<std::string> packages = {"default"}, std::map<std::string, std::string> settings = {});

  engine::NodeMeta& meta(Pos pos) { return world->world.meta(pos); }
  std::string infotext(Pos pos);
  /// A list's stacks, without their metadata: `default:glass 3, -, -, -`.
  std::string list(Pos pos, const std::string& name);
  /// From the first slot of "main" into a node's list, or back.
  engine::Taken put(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count = 1);
  engine::Taken take(engine::TestPlayer& who, Pos pos, const std::string& name, int slot, int count = 1);
  std::string pick_up() { return world.pick_up(); }
  /// Action lines of the log since the last call.
  std::vector<std::string> logged();
  /// Sounds since the last call, a name each.
  std::vector<std::string> sounds();
  static std::string address(Pos pos);

  engine::TestWorld world;
  engine::TestPlayer ann = world.join("ann");
};

}  // namespace default_
