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
  Slot<void(Server&)> more;  // registers further things, as the package `test`
  std::vector<PackageInfo> packages;  // without any: the few nodes and tools below
  std::vector<std::string> only;
  std::map<std::string, std::string> settings;
  std::string generator = "flat";  // ground up to y = 0
  bool single_player = false;
  uint64_t seed = 1;
  std::shared_ptr<Database> memory = memory_database();
};

/// test:stone and test:dirt (the ground is stone), test:chest with 8 slots in "main", test:water, test:sand which
/// falls, test:coal, and test:pick, which digs stone in 0.5 s.
inline void register_test_items(Server& server) {
  Content& content = server.content;
  content.register_node("test:stone", {.description = "Stone", .groups = "cracky=3"});
  content.register_node("test:dirt", {.description = "Dirt", .groups = "crumbly=3"});
  content.register_node("test:sand", {.description = "Sand", .groups = "crumbly=3 falling_node=1"});
  content.register_node("test:water", {.description = "Water",
                                       .drawtype = DrawType::liquid,
                                       .paramtype = ParamType::light,
                                       .walkable = false,
                                       .pointable = false,
                                       .buildable_to = true,
                                       .drowning = 1,
                                       .liquidtype = LiquidType::source,
                                       .liquid_alternative_source = "test:water",
                                       .liquid_alternative_flowing = "test:water",
                                       .liquid_range = 0});
  content.register_node("test:chest",
                        {.description = "Chest", .groups = "cracky=3", .on_construct = [&server](Pos pos) {
                           NodeMeta& meta = server.world.meta(pos);
                           meta.inventory().set_size("main", 8);
                           meta.set("form", "size[8,5]list[context;main;0,0;8,1;]list[current_player;main;0,1;8,4;]");
                         }});
  content.register_craft_item("test:coal", {.description = "Coal"});
  content.register_tool(
      "test:pick", {.description = "Pick",
                    .tool_capabilities = ToolCapabilities{.dig_groups = {{"cracky", {.times = {{3, 0.5}}, .uses = 10}}},
                                                          .damage_groups = {{"fleshy", 3}}}});
  content.override_item("", [](ItemDef& hand) {
    hand.tool_capabilities = {.dig_groups = {{"crumbly", {.times = {{3, 0.5}}}}}, .damage_groups = {{"fleshy", 1}}};
  });
  content.register_alias("mapgen_stone", "test:stone");
}

class TestPlayer;

/// Errors in the log that no test has taken are failures.
class TestWorld {
 public:
  explicit TestWorld(TestSetup setup = {}) : setup_(std::move(setup)) {
    if (setup_.packages.empty()) setup_.packages.push_back({.name = "test", .init = register_test_items});
    if (setup_.more && setup_.packages.back().name == "test")
      setup_.packages.back().init = [more = setup_.more](Server& server) { register_test_items(server), more(server); };
    else if (setup_.more)
      setup_.packages.push_back({.name = "test", .init = setup_.more});
    if (setup_.more && !setup_.only.empty()) setup_.only.emplace_back("test");
    open();
  }
  explicit TestWorld(Slot<void(Server&)> more) : TestWorld(TestSetup{.more = std::move(more)}) {}
  ~TestWorld() {
    server.reset();
    for (const std::string& error : errors) ADD_FAILURE() << "in the log: " << error;
  }

  Server* operator->() { return server.get(); }
  Server& operator*() { return *server; }

  /// Steps of 0.1 s.
  void wait(double seconds) {
    for (int64_t steps = std::llround(seconds * 10); steps > 0; --steps) server->step();
  }
  /// The same world again: as after a shutdown, or as it was last saved.
  void restart(bool crash = false) {
    if (crash) server->crash();
    server.reset();
    open();
  }
  inline TestPlayer join(const std::string& name = "ann");
  void put(Pos pos, std::string_view node, uint8_t param2 = 0) {
    server->world.generate_area(pos, pos);
    EXPECT_TRUE(server->world.set_node(pos, node, param2));
  }
  std::string node(Pos pos) { return std::string(server->world.get_node(pos).name); }
  std::vector<std::string> take_errors() { return std::exchange(errors, {}); }

  std::unique_ptr<Server> server;
  std::vector<std::string> errors;

 private:
  void open() {
    // One chunk around the middle is quick to make, and large enough for most.
    setup_.settings.emplace("active_block_range", "2");
    setup_.settings.emplace("loaded_block_range", "2");
    ServerOptions options{.memory = setup_.memory,
                          .seed = setup_.seed,
                          .generator = setup_.generator,
                          .single_player = setup_.single_player,
                          .packages = setup_.packages,
                          .only = setup_.only,
                          .settings = setup_.settings,
                          .clock = scripted_clock()};
    options.log_sink = [this](const LogLine& line) {
      if (line.level == Level::error) errors.push_back(line.text);
    };
    server = std::make_unique<Server>(std::move(options));
  }

  TestSetup setup_;
};

/// A player as a client drives one. Stays usable over a restart, once the player has joined again.
class TestPlayer {
 public:
  TestPlayer(TestWorld& world, std::string name) : world_(world), name_(std::move(name)) {}
  Player& operator*() const { return *world_->get_player_by_name(name_); }
  Player* operator->() const { return world_->get_player_by_name(name_); }
  const std::string& name() const { return name_; }

  /// Puts the stack into the wielded slot.
  void hold(ItemStack stack) { (**this).set_wielded_item(std::move(stack)); }
  /// How many of an item lie in "main".
  int count(std::string_view item) const {
    int sum = 0;
    for (const ItemStack& stack : (**this).inventory()->get_list("main"))
      sum += stack.name() == item ? stack.count() : 0;
    return sum;
  }
  /// One click at a node's face, its top unless said.
  Taken left(Pos under, Pos face = {0, 1, 0}) {
    return clients().left_click(**this, Pointed::node(under, under + face));
  }
  Taken right(Pos under, Pos face = {0, 1, 0}) {
    return clients().right_click(**this, Pointed::node(under, under + face));
  }
  Taken left(const ObjectRef& object) { return clients().left_click(**this, Pointed::object(object)); }
  Taken right(const ObjectRef& object) { return clients().right_click(**this, Pointed::object(object)); }
  /// Holds the button until the node breaks; the seconds that it took, or none.
  std::optional<double> dig(Pos pos) {
    if (!clients().start_digging(**this, pos)) return {};
    const double start = world_->game_time();
    const std::string before = world_.node(pos);
    while (clients().digging(**this)) world_->step();
    if (world_.node(pos) == before) return {};
    return world_->game_time() - start;
  }
  Taken say(std::string_view text) { return clients().chat(**this, text); }
  std::vector<std::string> heard() { return clients().take_chat(name_); }
  void leave() { clients().leave(name_); }
  Clients& clients() const { return world_->clients(); }

 private:
  TestWorld& world_;
  std::string name_;
};

inline TestPlayer TestWorld::join(const std::string& name) {
  const Taken taken = server->clients().join(name);
  EXPECT_TRUE(taken) << taken.reason;
  return TestPlayer(*this, name);
}

}  // namespace engine
