/*
 * Checks how placing, swapping and bulk writing of nodes treat callbacks, metadata and timers, and
 * when node timers fire. The callbacks of the registered nodes append text to a list, which the
 * tests compare with the exact lines and order expected. Nodes are registered before the map
 * starts, and the list is emptied before the part that counts. Timer tests advance time in chosen
 * steps, so elapsed times can be compared as text.
 */
#include "engine/world/world.h"

#include <fmt/format.h>

#include "engine/world/test_map.h"

namespace engine {
namespace {

using Lines = std::vector<std::string>;

struct NodesTest : TestMap {
  /// A node that notes each call, with what stands there at that moment.
  void noting(const std::string& name) {
    // The inner lambda copies `this` and `name` because it outlives this call. `call` stays a
    // view: it refers to a literal, or to `old.name`, which is used at once.
    const auto note = [this, name](std::string_view call) {
      return [this, name, call](Pos p) {
        calls.push_back(fmt::format("{} {}: {} {}", name, call, world.get_node(p).name, world.meta(p).get("owner")));
      };
    };
    // after_destruct notes two lines. The second has the old node's name where the callback's
    // would be, which shows what was handed over while the map already holds the new node.
    node(name, {.on_construct = note("on_construct"),
                .on_destruct = note("on_destruct"),
                .after_destruct = [note](Pos p, const Node& old) { note("after_destruct")(p), note(old.name)(p); }});
  }
  Lines calls;
  const Pos here{0, 0, 0};
};

TEST_F(NodesTest, SettingCallsInOrderAndSwappingCallsNobody) {
  noting("chest");
  noting("box");
  start();
  world.set_node(here, "test:chest", 3);
  NodeMeta& meta = world.meta(here);
  meta.set("owner", "bea");
  meta.inventory().set_size("main", 4);
  world.timer(here).start(5);
  calls.clear();

  EXPECT_TRUE(world.swap_node(here, {"test:box"}));
  EXPECT_EQ(calls, Lines{});
  EXPECT_EQ(world.meta(here).inventory().size("main"), 4);
  EXPECT_TRUE(world.timer(here).is_running());

  EXPECT_TRUE(world.set_node(here, "test:chest"));
  // on_destruct still sees the box and its owner "bea". By after_destruct the chest stands there
  // and the metadata is cleared, so those lines end in a bare space.
  EXPECT_EQ(calls, (Lines{"box on_destruct: test:box bea", "box after_destruct: test:chest ",
                          "box test:box: test:chest ", "chest on_construct: test:chest "}));
  EXPECT_TRUE(meta.inventory().empty());  // who still holds it has the new node's
  EXPECT_FALSE(world.timer(here).is_running());
  EXPECT_EQ(world.nodes_with_meta(here, here), std::vector<Pos>{});

  const Pos far{0, 500, 0};
  EXPECT_FALSE(world.set_node(far, "test:chest"));
  EXPECT_FALSE(world.swap_node(far, {"test:chest"}));
  EXPECT_EQ(world.get_node(far).name, "ignore");
  EXPECT_EQ(world.get_loaded_node(far), std::nullopt);
  world.meta(far).set("owner", "bob");
  EXPECT_EQ(world.meta(far).get("owner"), "");
}

TEST_F(NodesTest, CallbacksNestAndFailAlone) {
  node("vanishing", {.on_construct = [this](Pos p) { world.remove_node(p); }});
  node("stubborn", {.after_destruct = [this](Pos p, const Node&) { world.set_node(p, "test:stone"); }});
  node("faulty", {.on_construct = [](Pos) { throw std::runtime_error("no room"); },
                  .on_destruct = [](Pos) { throw std::runtime_error("no way"); }});
  start();
  EXPECT_TRUE(world.set_node(here, "test:vanishing"));
  EXPECT_EQ(world.get_node(here).name, "air");
  world.set_node(here, "test:stubborn");
  world.remove_node(here);
  // The stone set from within after_destruct survives, so the outer call must not write its air
  // after that callback.
  EXPECT_EQ(world.get_node(here).name, "test:stone");
  EXPECT_TRUE(log.take().empty());

  world.set_node(here, "test:faulty");
  // A throwing callback costs one log line and nothing else: the node still goes and the call
  // still reports success.
  EXPECT_TRUE(world.remove_node(here));
  EXPECT_EQ(world.get_node(here).name, "air");
  const auto lines = log.take();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].text, "test: error in on_construct: no room");
  EXPECT_EQ(lines[1].text, "test: error in on_destruct: no way");
}

TEST_F(NodesTest, BuffersWriteOnlyWhatChanged) {
  noting("chest");
  start({-8, -8, -8}, {40, 8, 8});
  world.set_node(here, "test:chest");
  world.meta(here).set("owner", "bea");
  world.timer(here).start(5);
  world.timer({1, 0, 0}).start(5);
  calls.clear();

  VoxelBuffer buffer(world, {0, 0, 0}, {40, 3, 60});
  EXPECT_EQ(buffer.min(), Pos());
  // The box grows to whole blocks of 16: x 40 lies in 32 to 47, y 3 in 0 to 15, z 60 in 48 to 63.
  EXPECT_EQ(buffer.max(), (Pos{47, 15, 63}));
  EXPECT_EQ(buffer.ids[buffer.index({0, 0, 60})], kIgnore);  // nothing is loaded there
  // The buffer still holds the former content of this cell. Writing back every cell, not just
  // those edited, would undo the stone.
  world.set_node({5, 5, 5}, "test:stone");                   // meanwhile
  buffer.ids[buffer.index(here)] = content.id("test:glass");
  buffer.ids[buffer.index({40, 3, 5})] = content.id("test:stone");
  buffer.ids[buffer.index({0, 0, 60})] = kAir;
  buffer.write();
  EXPECT_EQ(world.get_node(here).name, "test:glass");
  EXPECT_EQ(world.get_node({40, 3, 5}).name, "test:stone");
  EXPECT_EQ(world.get_node({5, 5, 5}).name, "test:stone");
  EXPECT_FALSE(world.is_loaded({0, 0, 60}));
  EXPECT_EQ(calls, Lines{});
  EXPECT_EQ(world.meta(here).get("owner"), "bea");
  // The timer goes with the node it belonged to, though metadata stays; the unedited neighbour
  // keeps its own.
  EXPECT_FALSE(world.timer(here).is_running());
  EXPECT_TRUE(world.timer({1, 0, 0}).is_running());
  EXPECT_EQ(world.light_at({40, 2, 5}), 14);  // under the stone
}

struct TimersTest : TestMap {
  TimersTest() {
    node("clock", {.on_timer = [this](Pos p, double elapsed) {
           // Without a handler the answer is false, and the timer is not started again.
           fired.push_back(fmt::format("{} after {}", p.x, elapsed));
           return handler && handler(p);
         }});
  }
  void begin() {
    start();
    for (int x = 0; x < 4; ++x) world.set_node({x, 0, 0}, "test:clock");
    // Makes the block active before any timer is started, so this 0.1 s counts for none of them.
    step(0.1, players);
  }
  Lines run(double seconds) {
    step(seconds, players);
    return std::exchange(fired, {});
  }
  const std::vector<Vec3> players{{0, 0, 0}};
  std::function<bool(Pos)> handler;
  Lines fired;
};

TEST_F(TimersTest, FireOnceEarliestFirst) {
  begin();
  world.timer({0, 0, 0}).start(3);
  world.timer({1, 0, 0}).start(1);
  world.timer({2, 0, 0}).start(2);
  world.timer({3, 0, 0}).start(1);
  world.timer({3, 0, 0}).stop();
  world.timer({2, 0, 0}).set(3, 0.5);
  EXPECT_EQ(run(0.5), Lines{});
  EXPECT_EQ(world.timer({2, 0, 0}).timeout(), 3);
  EXPECT_EQ(world.timer({2, 0, 0}).elapsed(), 1);
  // After 5.5 s in all, 1 was due at 1 s, 2 at 2.5 s (3 less the 0.5 it began with) and 0 at 3 s.
  // Each reports its full elapsed time, so 2 says 0.5 + 5.5 = 6.
  EXPECT_EQ(run(5), (Lines{"1 after 5.5", "2 after 6", "0 after 5.5"}));
  EXPECT_EQ(run(5), Lines{});
}

TEST_F(TimersTest, GoOnWhenTheHandlerSaysSo) {
  begin();
  handler = [this](Pos p) {
    if (p.x == 1) world.timer(p).start(0);
    if (p.x == 2) {
      world.set_node(p, "test:clock");
      world.timer(p).start(7);
    }
    return p.x == 0;
  };
  for (int x = 0; x < 4; ++x) world.timer({x, 0, 0}).start(2);
  EXPECT_EQ(run(2), (Lines{"0 after 2", "1 after 2", "2 after 2", "3 after 2"}));
  // A timer of 0 started in the handler waits for the next step; firing in the same one would
  // never end. The handler's false does not stop what it has started itself.
  EXPECT_EQ(run(1), (Lines{"1 after 1"}));
  EXPECT_EQ(world.timer({0, 0, 0}).timeout(), 2);
  EXPECT_EQ(world.timer({2, 0, 0}).timeout(), 7);
  EXPECT_FALSE(world.timer({3, 0, 0}).is_running());
}

TEST_F(TimersTest, CountTheTimeUnloaded) {
  begin();
  world.timer({0, 0, 0}).start(10);
  world.timer({1, 0, 0}).start(100);
  step(1, {{500, 0, 0}});
  step(50, {{500, 0, 0}});
  EXPECT_FALSE(world.is_loaded({0, 0, 0}));
  EXPECT_EQ(fired, Lines{});
  // 1 + 50 s away and 5 s back make 56. It was due after 10 s, but held back while its block was
  // not active.
  EXPECT_EQ(run(5), (Lines{"0 after 56"}));
  EXPECT_EQ(run(44), (Lines{"1 after 100"}));
}

}  // namespace
}  // namespace engine
