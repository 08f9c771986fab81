// Whoever sits on something aims at what he sees from there, and gets off again.
#include "web/player/seat.h"

#include "app/packages.h"
#include "engine/server/test_world.h"
#include "web/test_shared.h"

namespace web {
namespace {

// One player, the page part that handles her hands, and a viewer that collects in news whatever
// that part tells. The members build on each other from the top down, so world has to stay first.
class SeatTest : public testing::Test {
 protected:
  SeatTest() {
    // The server has to aim with the same offset as the picture is drawn from; the tests for
    // horses depend on this.
    world->objects.seat = [this](const Player& player) { return seat_of(shared, player).offset; };
  }
  void look() {
    // What is left in news afterwards comes from this one show.
    news.clear();
    page->show(viewer, 0.1);
  }

  TestWorld world{{.more = [](Server& server) { server.content.register_tool("test:gun", {.range = 0}); },
                   .packages = all_packages(),
                   .only = {"beastmere", "boats", "carts", "faunel", "furnex"}}};
  TestPlayer ann = world.join("ann");
  TestShared all{*world};
  Shared& shared = all.shared;
  std::unique_ptr<Subject> page = hands(shared);
  json news = json::object();
  Viewer viewer{.server = *world, .player = *ann, .send = [this](const std::string& text, bool) {
                  news.update(json::parse(text));
                }};
};

TEST_F(SeatTest, AJumpLeavesChairsBoatsAndCarts) {
  world.put({0, 1, 2}, "furnex:armchair_with_wooden_legs", 1);
  look();
  ann.right({0, 1, 2});
  look();
  EXPECT_EQ(news["rides"], "seat");
  // The chair turns her view to its own yaw, and level.
  EXPECT_EQ(news["look"], (json{ann->ref().parent().yaw(), 0})) << "away from the back";
  page->take(viewer, {{"keys", "j"}});
  EXPECT_FALSE(ann->ref().parent());
  EXPECT_GT(ann->pos().y, 1) << "she would fall through it";

  for (const auto& [vehicle, ride] : {std::pair("boats:boat", "seat"), std::pair("carts:cart", "cart")}) {
    // The last jump is still held from before, so the key is let go before she gets on the next
    // thing.
    page->take(viewer, {{"keys", ""}});
    look();
    ann.hold({});
    ann.right(world->objects.add_entity({2, 1, 0}, vehicle));
    look();
    EXPECT_EQ(news["rides"], ride);
    // A tool with range 0 reaches nothing by itself, as guns do; the jump has to free her with it
    // in hand too.
    ann.hold("test:gun");
    page->take(viewer, {{"keys", "j"}});
    EXPECT_FALSE(ann->ref().parent()) << "whatever she holds";
  }
}

TEST_F(SeatTest, ACartRollsWhereItsDriverLooksAndStrikes) {
  for (int z = 0; z < 9; ++z) world.put({2, 1, z}, "carts:rail");
  const ObjectRef cart = world->objects.add_entity({2, 1, 0}, "carts:cart");
  ann.right(cart);
  // She looks north and down at the rail, with the left button held. The strike should drive the
  // cart, and the check at the end shows that it digs none of the nine rails.
  page->take(viewer, {{"yaw", 0}, {"pitch", -0.6}, {"left", true}});
  world.wait(1);
  EXPECT_GT(cart.pos().z, 1);
  for (int z = 0; z < 9; ++z) EXPECT_EQ(world.node({2, 1, z}), "carts:rail");
}

TEST_F(SeatTest, OnHorsebackOneAimsFromWhereOneSees) {
  ObjectRef horse = world->objects.add_entity({3, 0.5, 3}, "faunel:horse");
  // Taken as it is, this would lift her eye by 20 / 10 = 2 nodes. The limits below, 0.3 and 1.9,
  // show that the seat comes from the horse's back instead.
  ann->eye_offset_first = {0, 20, 5};  // above her own head
  ann->ref().attach(horse);
  look();
  EXPECT_EQ(news["rides"], "animal");
  // The height she aims from must match the one told to the page, or she would hit beside what she
  // sees.
  EXPECT_NEAR(ann->aim_pos().y - ann->eye_pos().y, news["seat"][1], 0.01);
  EXPECT_GT(news["seat"][1], 0.3);
  EXPECT_LT(news["seat"][1], 1.9);
  // On an animal the jump goes to the mount, so she stays on and has to be detached by hand below.
  page->take(viewer, {{"keys", "j"}});
  EXPECT_TRUE(ann->ref().parent()) << "it jumps";
  ann->ref().detach();
  look();
  EXPECT_EQ(news["rides"], "");
}

TEST_F(SeatTest, AHorseIsNotInItsRidersWay) {
  ObjectRef horse = world->objects.add_entity({3, 0.5, 3}, "faunel:horse");
  ann->ref().attach(horse);
  // Looking down past the horse, she must point at the ground and not at her own mount.
  ann.clients().look(*ann, 0, -0.6);
  EXPECT_TRUE(world->pointed_by(*ann).is_node()) << "she can dig before its feet";
  for (const auto& [egg, flying] : {std::pair("faunel:chicken_egg", "faunel:chicken_egg_entity"),
                                    std::pair("beastmere:egg", "beastmere:egg_entity")}) {
    ann.hold(egg);
    ann.clients().left_click(*ann, {});
    world.wait(0.1);
    // The egg must still be flying after 0.1 seconds; had it struck the horse on its way out, it
    // would not be there to count.
    EXPECT_EQ(world->objects.entities(flying).size(), 1u) << "over its ears";
  }
}

}  // namespace
}  // namespace web
