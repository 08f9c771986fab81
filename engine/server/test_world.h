#pragma once
// For tests: a small flat world in memory, with a set clock and players who go through the clients' door.
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "engine/server/clients.h"
#include "engine/world/database.h"

namespace engine {

struct TestSetup {
  Slot<void(Server&)> more;           // registers further things, as the package `test`
  std::vector<PackageInfo> packages;  // without any: the few nodes and tools of `register_test_items`
  std::vector<std::string> only;
  std::map<std::string, std::string> settings;
  std::string generator = "flat";  // ground up to y = 0
  bool single_player = false;
  uint64_t seed = 1;
  std::shared_ptr<Database> memory = memory_database();
};

/// test:stone and test:dirt (the ground is stone), test:chest with 8 slots in "main", test:water, test:sand which
/// falls, test:coal, and test:pick, which digs stone in 0.5 s.
void register_test_items(Server& server);

class TestPlayer;

/// Errors in the log that no test has taken are failures.
class TestWorld {
 public:
  TestWorld();
  explicit TestWorld(TestSetup setup);
  explicit TestWorld(Slot<void(Server&)> more);
  ~TestWorld();

  Server* operator->() { return server.get(); }
  Server& operator*() { return *server; }

  /// Steps of 0.1 s.
  void wait(double seconds);
  /// The same world again: as after a shutdown, or as it was last saved.
  void restart(bool crash = false);
  TestPlayer join(const std::string& name = "ann");
  void put(Pos pos, std::string_view node, uint8_t param2 = 0);
  std::string node(Pos pos);
  /// All items that lie about, and go: `default:apple 3, default:dirt`.
  std::string pick_up();
  std::vector<std::string> take_errors();

  std::unique_ptr<Server> server;
  std::vector<std::string> errors;

 private:
  void open();

  TestSetup setup_;
};

/// A player as a client drives one. Stays usable over a restart, once the player has joined again.
class TestPlayer {
 public:
  TestPlayer(TestWorld& world, std::string name);
  Player& operator*() const;
  Player* operator->() const { return &**this; }
  const std::string& name() const { return name_; }

  /// Puts the stack into the wielded slot.
  void hold(ItemStack stack);
  /// How many of an item lie in "main".
  int count(std::string_view item) const;
  /// One click at a node's face, its top unless said.
  Taken left(Pos under, Pos face = {0, 1, 0});
  Taken right(Pos under, Pos face = {0, 1, 0});
  Taken left(const ObjectRef& object);
  Taken right(const ObjectRef& object);
  /// Holds the button until the node breaks; the seconds that it took, or none.
  std::optional<double> dig(Pos pos);
  Taken say(std::string_view text);
  std::vector<std::string> heard();
  void leave();
  Clients& clients() const;

 private:
  TestWorld& world_;
  std::string name_;
};

}  // namespace engine
