#pragma once
// For this package's tests: ann before a free place, and a short way to what pieces hold.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "furnex/decor_api/shelves.h"

namespace furnex {

class FurnexTest : public testing::Test {
 protected:
  explicit FurnexTest(Slot<void(Server&)> more = {}) : more_(std::move(more)) { ann->set_pos({0, 0.5, 0}); }

  /// Joined, and standing where everything is in reach.
  TestPlayer come(const std::string& name) {
    TestPlayer player = world.join(name);
    player->set_pos({0, 0.5, 0});
    return player;
  }
  std::vector<ShelfPart*> parts(int index = 1) { return Compartment(*world, kHere, index).parts(); }
  std::string held(int index = 1) {
    const auto* const stacks = Compartment(*world, kHere, index).contents();
    return stacks ? text(*stacks) : "unreadable";
  }
  /// Drags from the first slot of "main" into a compartment's, or back; with the names that its form shows.
  Taken put(TestPlayer& who, int count, int index = 1) {
    const Compartment here(*world, kHere, index);
    return who.clients().move_items(*who, "current_player", "main", 1, "detached:" + here.name("inv"),
                                    here.name("list"), 1, count);
  }
  Taken take(TestPlayer& who, int count, int index = 1) {
    const Compartment here(*world, kHere, index);
    return who.clients().move_items(*who, "detached:" + here.name("inv"), here.name("list"), 1, "current_player",
                                    "main", 1, count);
  }
  std::string pick_up() { return world.pick_up(); }
  static std::string text(const std::vector<ItemStack>& stacks) {
    std::vector<std::string> items;
    for (const ItemStack& stack : stacks)
      if (!stack.empty()) items.push_back(stack.to_string());
    return join(items, ", ");
  }

  static constexpr Pos kHere{0, 1, 2};

 private:
  Slot<void(Server&)> more_;

 protected:
  TestWorld world{
      TestSetup{.more = more_, .packages = all_packages(), .only = {"furnex", "tnt", "screwdriver", "boats"}}};
  TestPlayer ann = world.join("ann");
};

}  // namespace furnex
