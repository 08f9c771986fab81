/*
 * Checks falling nodes, attached nodes and dropped items by letting time run in a small world. The
 * tests put nodes or items in place, wait some seconds and compare what then stands or lies there.
 * Ann joins to keep the surroundings active, to dig and to pick things up. Several figures depend
 * on the ground's surface at 0.5 and on 99 as the largest stack of coal.
 */
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

namespace engine {
namespace {

// The item strings in the order the server lists the entities, each ended by a semicolon.
std::string lying(TestWorld& world) {
  std::string items;
  for (const ObjectRef& ref : world->objects.entities(DROPPED_ITEM))
    items += ref.entity<DroppedItem>()->itemstring + ";";
  return items;
}

TEST(Falling, AColumnComesDownWhole) {
  TestWorld world(TestSetup{.settings = {{"active_block_range", "4"}}});
  TestPlayer ann = world.join();
  ann->set_pos({4, 50, 4});
  world.put({0, 1, 0}, "test:stone");
  world.put({0, 2, 0}, "test:stone");
  // param2 records the height a node started from, so the order can be checked after the fall.
  for (int y = 3; y < 103; ++y) world.put({0, y, 0}, "test:sand", uint8_t(y));
  world->world.meta({0, 50, 0}).set("word", "hi");
  world->world.meta({0, 50, 0}).inventory().set_list("main", {"test:coal 3"});
  // Taken out directly and not dug, so nothing is asked to settle. The stone at 2 still carries
  // the sand, and a second empty cell waits below it.
  world->world.remove_node({0, 1, 0});
  world.wait(0.5);
  EXPECT_EQ(world.node({0, 3, 0}), "test:sand") << "nothing falls by itself";
  EXPECT_TRUE(world->dig_node({0, 2, 0}, &*ann));
  EXPECT_EQ(world->objects.entities(FALLING_NODE).size(), 100u);
  world.wait(3);
  // The column started at 3 and ends at 1, so the node at y carries y + 2; the one with metadata
  // goes from 50 to 48.
  for (int y = 1; y <= 100; ++y)
    EXPECT_EQ(world->world.get_node({0, y, 0}).param2, y + 2) << "in the same order, at " << y;
  EXPECT_EQ(world.node({0, 101, 0}), "air");
  EXPECT_EQ(world->world.meta({0, 48, 0}).get("word"), "hi");
  EXPECT_EQ(world->world.meta({0, 48, 0}).inventory().get_stack("main", 1), ItemStack("test:coal 3"));
  EXPECT_EQ(lying(world), "");
}

TEST(Falling, WhatHangsGoesWithItsCarrier) {
  TestWorld world([](Server& server) {
    server.content.register_node(
        "test:lamp",
        {.groups = "attached_node=1", .paramtype2 = ParamType2::wallmounted, .walkable = false, .drop = "test:coal"});
  });
  TestPlayer ann = world.join();
  ann->set_pos({4, 1, 4});
  world.put({0, 5, 0}, "test:sand");  // held by the stone below, carries a lamp, which stands in a column's way
  world.put({0, 4, 0}, "test:stone");
  // Here param2 names the carrier's side: 3 is the sand at x = 0, 1 the ground below, 2 the stone
  // at x = 3. Only the first lamp loses its carrier.
  world.put({1, 5, 0}, "test:lamp", 3);
  world.put({0, 1, 0}, "test:lamp", 1);
  world.put({2, 5, 0}, "test:lamp", 2);
  world.put({3, 5, 0}, "test:stone");
  world->dig_node({0, 4, 0}, &*ann);
  EXPECT_EQ(lying(world), "test:coal;");
  EXPECT_EQ(world.node({2, 5, 0}), "test:lamp") << "hangs elsewhere";
  world.wait(2);
  EXPECT_EQ(world.node({0, 1, 0}), "test:lamp");
  // The lamp isn't walkable, but it can't be built over and the sand doesn't crush it, so the sand
  // ends as an item.
  EXPECT_EQ(lying(world), "test:coal;test:sand;") << "no room beside the lamp for a node";
}

TEST(DroppedItems, FallMergeAndVanish) {
  TestWorld world(TestSetup{.settings = {{"item_lifetime", "20"}}});
  TestPlayer ann = world.join();
  ann->set_pos({4, 1, 4});
  const auto drop = [&](Vec3 pos, std::string_view item) { return world->objects.add_item(pos, ItemStack(item)); };
  const ObjectRef coal = drop({0, 5, 0}, "test:coal 60");
  drop({0.5, 3, 0}, "test:coal 30");
  drop({0, 3, 0.5}, "test:coal 30");  // too many for one stack
  drop({0, 4, 0}, "test:pick");
  drop({0, 4, 0}, "test:pick");
  drop({0, 2, 5}, "test:coal 1");  // too far away
  world.wait(4);
  // The 120 coal near the middle need two stacks. The two picks don't stack and the single coal
  // lies 5 away, which makes five entities.
  EXPECT_EQ(world->objects.entities(DROPPED_ITEM).size(), 5u) << lying(world);
  // The ground ends at 0.5 and the box reaches 0.2 below the item's middle.
  EXPECT_NEAR(coal.pos().y, 0.7, 1e-6) << "lies on the ground";

  const ObjectRef other = drop({-3, 1, 0}, "test:dirt");
  other.entity<DroppedItem>()->itemstring = "";
  world.wait(0.1);
  EXPECT_FALSE(other);
  const ObjectRef cart_load = drop({-3, 5, 0}, "test:dirt");
  cart_load.entity<DroppedItem>()->disable_physics();
  // The first items are now 20.1 s old and gone, while this one has aged 16 s. Without physics it
  // hasn't fallen either.
  world.wait(16);
  EXPECT_EQ(cart_load.pos(), (Vec3{-3, 5, 0}));
  EXPECT_EQ(lying(world), "test:dirt;") << "20 s and no longer";
}

TEST(DroppedItems, OfAPackageThatIsGoneAreKept) {
  TestWorld world;
  TestPlayer ann = world.join();
  ann.hold(ItemStack("gone:item 3"));
  world->clients().drop(*ann, 2);
  EXPECT_EQ(ann.count("gone:item"), 1);
  EXPECT_EQ(world.pick_up(), "gone:item 2");
}

TEST(DroppedItems, LeaveSolidCellsAndArePickedUpAsFits) {
  TestWorld world;
  TestPlayer ann = world.join();
  ann->set_pos({0, 1, 0});
  const ObjectRef coal = world->objects.add_item({2.2, 1, 2}, "test:coal 50");
  world.wait(0.5);
  world.put({2, 1, 2}, "test:stone");
  world.wait(1);
  // From 2.2 the side towards +x is 0.3 away. The one below is nearer, but solid ground.
  EXPECT_EQ(round_pos(coal.pos()), (Pos{3, 1, 2}));

  std::vector<ItemStack> full(32, "test:dirt 99");
  // The only room is for 39 coal in this slot, so 11 of the 50 stay on the ground.
  full[5] = "test:coal 60";
  ann->inventory()->set_list("main", full);
  ann.left(coal);
  EXPECT_EQ(ann.count("test:coal"), 99);
  EXPECT_EQ(coal.entity<DroppedItem>()->itemstring, "test:coal 11");
  ann->inventory()->set_stack("main", 1, {});
  ann.left(coal);
  EXPECT_FALSE(coal);

  ann->set_look_yaw(0);
  ann.clients().drop(*ann, 4);
  // 99 and the 11 picked up into the first slot make 110, less the 4 dropped.
  EXPECT_EQ(ann.count("test:coal"), 106);
  const auto dropped = world->objects.entities(DROPPED_ITEM);
  ASSERT_EQ(dropped.size(), 1u);
  EXPECT_EQ(dropped[0].velocity(), (Vec3{0, 0, 2}));
  EXPECT_EQ(dropped[0].entity<DroppedItem>()->dropped_by, "ann");
  world.restart();
  world.join();
  world.wait(0.1);
  // The item string has to survive saving and loading.
  EXPECT_EQ(lying(world), "test:coal 4;");
}

}  // namespace
}  // namespace engine
