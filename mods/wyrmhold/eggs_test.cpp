// From the egg to the hatchling.
#include "default/test_game.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using wyrmhold::Dragon;

namespace {

// Runs a dragon egg through its stages in a game world: nine bone piles of its own element wake
// it, which turns the node into an entity, and about a thousand seconds of fire or ice then hatch
// that. lay() builds the bed and the egg, and find() and wait_for_hatching() look for the entity
// that comes of it. Everything depends on game time, so the order and length of the waits matter.
struct DragonEggTest : default_::GameTest {
  DragonEggTest() : GameTest({"wyrmhold"}) {}
  static constexpr Pos kNest{3, 2, 0};
  void lay(std::string_view egg, std::string_view pile, int piles = 9) {
    // The bed is the three by three cells under the nest, and stone takes over from index piles
    // on: with 8, just i = 8, the cell {4, 1, 1}, is stone.
    for (int i = 0; i < 9; ++i) world.put({2 + i % 3, 1, i / 3 - 1}, i < piles ? pile : "default:stone");
    world.put(kNest, egg);
  }
  ObjectRef find(std::string_view name) {
    const auto found = world->objects.entities(name);
    return found.empty() ? ObjectRef() : found[0];
  }
  /// The hatchling, the first time that there is one.
  std::optional<double> wait_for_hatching(std::string_view kind, double seconds) {
    // It looks before it waits, so a failed call lasts a second longer than asked: 499 looks 500
    // times and lets 500 seconds pass.
    for (double waited = 0; waited <= seconds; waited += 1) {
      if (find(kind)) return waited;
      world.wait(1);
    }
    return {};
  }
};

TEST_F(DragonEggTest, WakesOnNinePilesOfItsElement) {
  lay("wyrmhold:egg_fire_red", "wyrmhold:bone_pile_frozen");
  world.wait(13);
  EXPECT_EQ(world.node(kNest), "wyrmhold:egg_fire_red");
  lay("wyrmhold:egg_fire_red", "wyrmhold:bone_pile_scorched", 8);
  world.wait(13);
  EXPECT_EQ(world.node(kNest), "wyrmhold:egg_fire_red");
  world.put({4, 1, 1}, "wyrmhold:bone_pile_scorched");
  world.wait(6.1);
  EXPECT_EQ(world.node(kNest), "air");
  ASSERT_TRUE(find("wyrmhold:egg_fire_dragon_red"));

  ann.hold("default:dirt 99");
  ann.right(find("wyrmhold:egg_fire_dragon_red"));
  EXPECT_EQ(ann.count("wyrmhold:egg_fire_red"), 1);
  EXPECT_FALSE(find("wyrmhold:egg_fire_dragon_red"));
  lay("wyrmhold:egg_fire_red", "wyrmhold:bone_pile_scorched");
  world.wait(6.1);
  for (int slot = 1; slot <= 32; ++slot) ann->inventory()->set_stack("main", slot, "default:dirt 99");
  ann.right(find("wyrmhold:egg_fire_dragon_red"));
  EXPECT_EQ(pick_up(), "wyrmhold:egg_fire_red");
}

TEST_F(DragonEggTest, HatchesAfterAThousandSecondsOfFire) {
  lay("wyrmhold:egg_fire_red", "wyrmhold:bone_pile_scorched");
  world.wait(6.1);
  world.put(kNest, "fire:permanent_flame");
  world.wait(900);
  world.put(kNest, "air");
  world.wait(0.1);
  world.put(kNest, "fire:permanent_flame");
  // The moment of air sets the count back: the 900 seconds before it are lost, and these 500 and
  // the 500 of the failed wait below make the thousand.
  world.wait(500);
  world.restart();
  world.join("ann");
  EXPECT_FALSE(wait_for_hatching("wyrmhold:fire_dragon", 499));
  EXPECT_TRUE(wait_for_hatching("wyrmhold:fire_dragon", 3));
  const Dragon& hatchling = *find("wyrmhold:fire_dragon").entity<Dragon>();
  EXPECT_EQ(hatchling.texture_no, 4);
  EXPECT_EQ(hatchling.age, 1);
  EXPECT_EQ(hatchling.growth_scale, 0.03);
  EXPECT_EQ(hatchling.owner, "ann");
  EXPECT_EQ(world.node(kNest), "air");
  EXPECT_FALSE(find("wyrmhold:egg_fire_dragon_red"));
}

TEST_F(DragonEggTest, AnIceEggWantsFreshIce) {
  lay("wyrmhold:egg_ice_white", "wyrmhold:bone_pile_frozen");
  world.wait(6.1);
  // Far enough from the nest that the hatchling gets no owner.
  ann->set_pos({20, 0.5, 0});
  world.put(kNest, "default:ice");
  EXPECT_FALSE(wait_for_hatching("wyrmhold:ice_dragon", 1010));
  world.put(kNest, "default:water_source");
  world.wait(0.2);
  EXPECT_EQ(world.node(kNest), "default:ice");
  EXPECT_TRUE(wait_for_hatching("wyrmhold:ice_dragon", 1001));
  const Dragon& hatchling = *find("wyrmhold:ice_dragon").entity<Dragon>();
  EXPECT_EQ(hatchling.texture_no, 4);
  EXPECT_TRUE(hatchling.wild()) << "nobody stood by";
  EXPECT_EQ(world.node(kNest), "air");
}

}  // namespace
