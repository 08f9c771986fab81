/*
 * Plays the package in a test world and checks the timing of the drops, where the dead return to,
 * and that block and pool stay as they should. Time passes through world.wait, so the tests can
 * stop just before and just after a full second.
 */
#include "soloquarry/soloquarry.h"

#include "app/packages.h"
#include "beds/beds.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class SoloquarryTest : public testing::Test {
 protected:
  // Reads the player's first HUD element, so there has to be one.
  std::string countdown(const TestPlayer& player) {
    return world->translations.translate("", player->huds().begin()->second.text);
  }
  // Players are objects too and are subtracted, which is right only while all of them stand within
  // 3 of the spot.
  int fallen() {
    return int(world->objects.objects_near({0, 1, 0}, 3).size()) - int(world->get_connected_players().size());
  }

  TestWorld world{{.packages = all_packages(), .only = {"soloquarry", "base"}}};
};

TEST_F(SoloquarryTest, ItemsFallOnTheBlockWhileSomebodyPlays) {
  // Nobody is here yet, so these 100 s must not count towards the first drop.
  world.wait(100);
  TestPlayer ann = world.join();
  EXPECT_EQ(ann->pos(), Vec3(0, 1, 0));
  world.wait(0.9);
  EXPECT_EQ(countdown(ann), "");
  world.wait(0.1);
  EXPECT_EQ(countdown(ann), "Next item in: 30 s");
  TestPlayer bob = world.join("bob");
  // This makes 30.9 s in all; the text was last renewed at 30 s.
  world.wait(29.9);
  EXPECT_EQ(countdown(bob), "Next item in: 1 s");
  EXPECT_EQ(fallen(), 0);
  world.wait(0.1);
  EXPECT_EQ(countdown(bob), "Next item in: 0 s");
  EXPECT_EQ(fallen(), 1);

  world.wait(20);
  ann.leave();
  bob.leave();
  world.wait(100);  // the clock stands
  world.join();
  // The 20 s before the break and these 10.9 s make 30.9 s, just short of the second drop.
  world.wait(10.9);
  EXPECT_EQ(fallen(), 1);
  world.wait(0.1);
  EXPECT_EQ(fallen(), 2);
}

TEST_F(SoloquarryTest, TheDeadComeBackToTheBlockOrTheirBed) {
  TestPlayer ann = world.join();
  auto& beds = world->packages.get<beds::Beds>();
  // The first round has no bed and ends on the block, the second sets a bed at the other place.
  for (const Vec3 home : {Vec3{0, 1, 0}, Vec3{4, 9, 4}}) {
    if (home.y > 1) beds.spawn["ann"] = home;
    ann->set_hp(0);
    EXPECT_TRUE(ann.clients().submit(*ann, {{"respawn", ""}}));
    EXPECT_EQ(ann->pos(), home);
  }
}

TEST_F(SoloquarryTest, TheBlockLastsAndWhatFallsIsWorthHaving) {
  TestPlayer ann = world.join();
  EXPECT_FALSE(ann.dig({0, 0, 0}));
  world->world.remove_node({0, 0, 0});
  // A chunk far from the block is enough to bring it back.
  world->world.generate_area({200, 0, 0}, {200, 0, 0});
  EXPECT_EQ(world.node({0, 0, 0}), "soloquarry:soloquarry");

  const auto& items = world->packages.get<soloquarry::Soloquarry>().items;
  EXPECT_GT(items.size(), 400u);
  for (const char* const never : {"", "air", "soloquarry:soloquarry", "farming:wheat_3", "default:chest_open"})
    EXPECT_EQ(std::count(items.begin(), items.end(), never), 0) << never;
}

}  // namespace
