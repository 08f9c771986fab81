/*
 * Tests the furnace through a player's hands and the clock: a test puts a furnace into a game
 * world, feeds it, and compares slots, infotext, metadata or node, mostly after some time has
 * passed. The fixture does the feeding and turns the three lists into one line of text. The tests
 * cover cooking and its texts, catching up after the place was unloaded, items and fuel that must
 * not get lost, and what the slots accept from whom.
 */
#include "default/test_game.h"

namespace default_ {
namespace {

const Pos kFurnace{1, 1, 1};

class FurnaceTest : public GameTest {
 protected:
  /// Puts a stack into the furnace as a player does; how many went in.
  int feed(const std::string& list, const ItemStack& stack) {
    ann.hold(stack);
    ann.right(kFurnace);
    put(ann, kFurnace, list, 1, stack.count());
    ann.clients().close(*ann);
    // What is no longer in the hand went in, so a refused stack gives 0.
    return stack.count() - ann->wielded_item().count();
  }
  std::string contents() {
    return list(kFurnace, "src") + " | " + list(kFurnace, "fuel") + " | " + list(kFurnace, "dst");
  }
};

TEST_F(FurnaceTest, Cooks) {
  struct Case {
    const char *name, *src, *fuel;
    double seconds;
    const char *contents, *infotext;
  };
  // Sand takes 3 seconds and a coal lump burns for 40. After 4 seconds one glass is done, the next
  // sand has 1 of 3 seconds, shown as 33%, and 4 of 40 burnt leaves 90%.
  for (const Case& c : std::initializer_list<Case>{
           {"nothing", "", "", 1, "- | - | -, -, -, -", "Furnace inactive\n(Item: Empty; Fuel: Empty)"},
           {"only fuel", "", "default:coal_lump", 1, "- | default:coal_lump | -, -, -, -",
            "Furnace inactive\n(Item: Empty; Fuel: 0%)"},
           {"no food", "default:dirt", "default:coal_lump", 1, "default:dirt | default:coal_lump | -, -, -, -",
            "Furnace inactive\n(Item: Not cookable; Fuel: 0%)"},
           {"the first second counts", "default:sand 2", "default:coal_lump", 1, "default:sand 2 | - | -, -, -, -",
            "Furnace active\n(Item: 33%; Fuel: 98%)"},
           {"done", "default:sand 2", "default:coal_lump", 4, "default:sand | - | default:glass, -, -, -",
            "Furnace active\n(Item: 33%; Fuel: 90%)"},
           {"one fuel after the other", "default:sand 3", "default:stick 9", 9, "- | - | default:glass 3, -, -, -",
            "Furnace active\n(Item: 0%; Fuel: 0%)"},
           {"out of fuel half-way", "default:sand 2", "default:stick 4", 5, "default:sand | - | default:glass, -, -, -",
            "Furnace inactive\n(Item: 0%; Fuel: Empty)"},
           {"containers", "test:raw", "test:oil", 20, "test:raw | - | test:can, -, -, -",
            "Furnace inactive\n(Item: 0%; Fuel: Empty)"},
           {"containers of both", "test:raw 2", "test:oil 4", 20.5, "- | - | test:can 4, test:stew 2, test:bowl 2, -",
            "Furnace active\n(Item: 0%; Fuel: 0%)"},
       }) {
    SCOPED_TRACE(c.name);
    // The last argument is param2; the check at the end of the loop shows that changes between
    // idle and active keep it.
    world.put(kFurnace, "default:furnace", 2);
    if (*c.src) feed("src", c.src);
    if (*c.fuel) feed("fuel", c.fuel);
    world.wait(c.seconds);
    EXPECT_EQ(contents(), c.contents);
    EXPECT_EQ(infotext(kFurnace), c.infotext);
    EXPECT_EQ(world.node(kFurnace),
              infotext(kFurnace).starts_with("Furnace active") ? "default:furnace_active" : "default:furnace");
    EXPECT_EQ(world->world.get_node(kFurnace).param2, 2);
  }
}

TEST_F(FurnaceTest, GoesOnWhereNobodyIs) {
  world.put(kFurnace, "default:furnace");
  feed("src", "default:sand 99");
  // Taken after the sand and before the coal, since cooking starts with the fuel.
  const double start = world->game_time();
  feed("fuel", "default:coal_lump 9");
  world.wait(5.7);
  ann->set_pos({400, 0.5, 400});
  world.wait(31);
  EXPECT_FALSE(world->world.is_loaded(kFurnace));
  // 123 more seconds pass with the furnace unloaded, which it has to make up for once it is back.
  for (int i = 0; i < 123; ++i) world->step(1);
  ann->set_pos({0, 0.5, 0});
  world.wait(0.1);
  const double worked = world->game_time() - start;
  // At 159.8 seconds, say, 53 glass are done, and of 9 lumps 3 are burnt out and one is burning,
  // which leaves 5.
  EXPECT_EQ(list(kFurnace, "dst"), "default:glass " + std::to_string(int(worked / 3)) + ", -, -, -");
  EXPECT_NEAR(meta(kFurnace).get_float("src_time"), std::fmod(worked, 3), 0.001);
  EXPECT_EQ(list(kFurnace, "fuel"), "default:coal_lump " + std::to_string(8 - int(worked / 40)));
  EXPECT_NEAR(meta(kFurnace).get_float("fuel_time"), std::fmod(worked, 40), 0.001);
}

TEST_F(FurnaceTest, LosesNothing) {
  world.put(kFurnace, "default:furnace");
  // Another item that cooks faster is done at once, but gives no fuel back.
  feed("src", "test:raw");
  feed("fuel", "default:coal_lump");
  // Too short to finish test:raw, but longer than the 3 seconds that sand needs.
  world.wait(9);
  ann.hold({});
  ann.right(kFurnace);
  take(ann, kFurnace, "src", 1);
  feed("src", "default:sand 2");
  world.wait(1);
  EXPECT_EQ(contents(), "default:sand | - | default:glass, -, -, -");
  // 9 seconds went to the first item and 1 to the second sand; the sand finished at once took
  // none.
  EXPECT_NEAR(meta(kFurnace).get_float("fuel_time"), 10, 0.001);

  // A full furnace waits with what is done, and burns on only when there is room.
  meta(kFurnace).inventory().set_list("dst", {"default:dirt", "default:dirt", "default:dirt", "default:dirt"});
  world.wait(20);
  // The sand already had 1 second, so it is done after 2 of these 20. The fuel then stands at 12
  // of 40, which leaves 70%.
  EXPECT_EQ(infotext(kFurnace), "Furnace active\n(Item: 100% (output full); Fuel: 70%)");
  ann.hold({});
  ann.right(kFurnace);
  EXPECT_TRUE(take(ann, kFurnace, "dst", 2));
  world.wait(1);
  EXPECT_EQ(contents(), "- | - | default:dirt, default:glass, default:dirt, default:dirt");

  // What finds no room lies beside it.
  feed("src", "test:raw 5");
  world.wait(11);
  ann.hold({});
  ann.right(kFurnace);
  take(ann, kFurnace, "dst", 1);
  world.wait(1);
  EXPECT_EQ(contents(), "test:raw 4 | - | test:stew, default:glass, default:dirt, default:dirt");
  // The freed slot went to the stew, so the bowl found none and was dropped.
  EXPECT_EQ(pick_up(), "test:bowl");

  // Explosions leave its contents, even while it burns.
  EXPECT_EQ(world.node(kFurnace), "default:furnace_active");
  // Digging is refused while something is inside; the blast below works all the same.
  EXPECT_EQ(ann.dig(kFurnace), std::nullopt);
  EXPECT_EQ(engine::join(world->world.def(kFurnace)->extensions.find<BlastNode>()->on_blast(kFurnace, 1), ", "),
            "test:raw 4, test:stew, default:glass, default:dirt, default:dirt, default:furnace");
  EXPECT_EQ(world.node(kFurnace), "air");
}

TEST_F(FurnaceTest, TakesOnlyWhatBelongsThere) {
  world.put(kFurnace, "default:furnace");
  ann.hold("default:sand 3");
  EXPECT_FALSE(put(ann, kFurnace, "src", 1)) << "without its form";
  EXPECT_EQ(feed("fuel", "default:sand 3"), 0);
  EXPECT_EQ(feed("dst", "default:sand 3"), 0);
  EXPECT_EQ(feed("fuel", "default:coal_lump 3"), 3);
  EXPECT_EQ(infotext(kFurnace), "Furnace is empty");
  EXPECT_EQ(feed("src", "default:sand 3"), 3);
  const auto drag = [&](const char* from, const char* to) {
    ann.right(kFurnace);
    // Moves one item from the first slot of one list to the first slot of the other.
    ann.clients().move_items(*ann, address(kFurnace), from, 1, address(kFurnace), to, 1, 1);
    ann.clients().close(*ann);
  };
  drag("src", "dst");
  drag("src", "fuel");
  // From here on the furnace is protected against every name but bob, and so against ann.
  world->hooks.is_protected.wrap([](const auto&, Pos, const std::string& name) { return name != "bob"; });
  EXPECT_EQ(feed("fuel", "default:coal_lump"), 0);
  EXPECT_EQ(feed("src", "default:sand"), 0);
  ann.hold({});
  ann.right(kFurnace);
  take(ann, kFurnace, "src", 1);
  drag("fuel", "src");
  // The test does not wait, or a lump would be in the fire by now. The refused moves leave 3 and
  // 3.
  EXPECT_EQ(contents(), "default:sand 3 | default:coal_lump 3 | -, -, -, -");
}

}  // namespace
}  // namespace default_
