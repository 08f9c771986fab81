/*
 * Drives furniture compartments the way players do and checks that contents, locks and cooking
 * survive restarts, lost doors, explosions and vanished pieces. A test puts a piece at `kHere`,
 * clicks it or one of its doors to open the form, moves stacks with `put` and `take`, and compares
 * what `held` and `pick_up` give back. Forms, detached inventories and door entities come and go,
 * while the node's metadata stays the one record. Many checks therefore count items, so that a
 * stack that is lost or exists twice shows up.
 */
#include "furnex/test_furnex.h"

namespace furnex {
namespace {

using ShelvesTest = FurnexTest;

TEST_F(ShelvesTest, WhatLiesInAPieceIsThereOnceWhateverHappensToPlayerWorldAndDoors) {
  world.put(kHere, "furnex:modern_cupboard_with_glass_doors");
  ItemStack apples("default:apple", 40);
  apples.meta().set("description", "Ann's");
  ann.hold(apples);
  // The second compartment is used here, so a mix-up of indices would show as well. The
  // description travels in the stack's own metadata, and comparing the whole text of `held(2)`
  // later proves that it isn't dropped on the way.
  ann.right(parts(2)[0]->object);
  EXPECT_TRUE(put(ann, 40, 2));
  const std::string kept = held(2);
  EXPECT_NE(kept.find("Ann's"), kept.npos);

  ann.leave();
  world.restart();
  come("ann");
  EXPECT_EQ(held(2), kept);
  ASSERT_TRUE(world->save());
  world.restart(true);
  come("ann");
  // Clearing objects removes the door entities but not the node. The things behind them have to
  // outlast that, since they belong to the piece.
  world->hooks.clear_objects();
  EXPECT_EQ(parts(2).size(), 0u);
  // Hitting the piece brings missing doors back. The second hit must add none: the two
  // compartments have four parts together, and a repeated set would raise that number.
  ann.left(kHere);
  ann.left(kHere);
  EXPECT_EQ(parts(1).size() + parts(2).size(), 4u);
  // A piece that still holds something refuses to be dug. The apples are then taken out whole,
  // which shows that the attempt has cost nothing.
  EXPECT_FALSE(ann.dig(kHere));
  ann.right(parts(2)[0]->object);
  EXPECT_TRUE(take(ann, 40, 2));
  EXPECT_EQ(ann.count("default:apple"), 40);
  EXPECT_EQ(held(2), "");
}

TEST_F(ShelvesTest, DrawersAndDoorsCanBeHitFromTheFrontAndCloseExactly) {
  ann->set_pos({3, 0.5, 5});  // out of the way
  for (const char* const piece :
       {"furnex:kitchen_modern_marble_cabinet_three_floor_drw_door", "furnex:kitchen_fridge", "furnex:microwave"})
    for (uint8_t facing = 0; facing < 4; ++facing) {
      SCOPED_TRACE(piece + std::to_string(facing));
      world.put(kHere, piece, facing);
      // Indices count from 1, and a compartment converts to false once the piece has none of that
      // number, which ends the loop.
      for (int index = 1; Compartment(*world, kHere, index); ++index)
        for (ShelfPart* const part : parts(index)) {
          const Vec3 front = turn_facedir(Vec3{0, 0, 1}, front_turn(facing)), closed = part->object.pos(),
                     angle = part->object.rotation();
          const Box box = part->properties.selectionbox->at(closed);
          const Vec3 middle = (box.min() + box.max()) / 2;
          // The ray starts three nodes out on the side that the piece faces and aims at the middle
          // of the closed part's selection box. The part has to be the first thing hit, or players
          // would click the node or another part instead.
          EXPECT_EQ(world->cast_ray(middle + front * 3, middle)[0].pointed.ref, part->object);
          const Compartment here = part->compartment();
          here.swing(1);
          // After 0.4 seconds the part is still under way, and after a full second it has arrived
          // and `dir` is back at 0.
          world.wait(0.4);
          EXPECT_NE(part->dir, 0);
          world.wait(0.6);
          EXPECT_EQ(part->dir, 0);
          const bool drawer = here.shelf->opening == Opening::drawer;
          // A drawer of length 0.5 comes out by two thirds of it, 0.5 * 2 / 3 = 1/3. A door only
          // turns, so its position stays where it was.
          EXPECT_NEAR(distance(part->object.pos(), closed), drawer ? 1.0 / 3 : 0, 1e-9);
          here.swing(-1);
          world.wait(1);
          // Compared exactly, not nearly: a small remainder after each closing would add up over
          // many swings and let the part drift out of its piece.
          EXPECT_EQ(part->object.pos(), closed);
          EXPECT_EQ(part->object.rotation(), angle);
        }
    }
}

TEST_F(ShelvesTest, OnlyOwnerAndShareGroupGetInAndOnlyFromNearby) {
  world.put(kHere, "furnex:kitchen_fridge");
  TestPlayer bob = come("bob");
  const ObjectRef door = parts()[0]->object;
  // Closes whatever form the player still has before the click, so that one left open from earlier
  // isn't taken for a new one.
  const auto opens = [&](TestPlayer& who) {
    who.clients().close(*who);
    who.right(door);
    const bool open = who.clients().form_open(*who);
    who.clients().close(*who);
    return open;
  };
  const auto press = [&](TestPlayer& who, Fields fields) {
    who.right(door);
    who.clients().submit_raw(*who, who.clients().form(*who).name, fields);
  };
  const auto owner = [&] { return Compartment(*world, kHere, 1).lock()->owner; };

  // Who may not build there locks nothing.
  world->hooks.is_protected = [](Pos, const std::string& name) { return name == "bob"; };
  press(bob, {{"lock_button", "true"}});
  EXPECT_EQ(owner(), "");
  ann.hold("default:apple 9");
  ann.right(door);
  put(ann, 9);
  // Bob opens the form while the compartment is still free, so that he has it before Ann's lock
  // takes hold.
  bob.right(door);
  press(ann, {{"lock_button", "true"}});
  EXPECT_EQ(owner(), "ann");

  // Bob's form is still open.
  EXPECT_FALSE(take(bob, 1) && bob.count("default:apple"));
  // None of these buttons may work from a stale form either: the right to use them is decided when
  // they are pressed, not when the form was opened.
  for (const char* const button : {"unlock_button", "lock_button", "share_button", "share_close_button"})
    bob.clients().submit_raw(*bob, bob.clients().form(*bob).name, {{button, "true"}});
  bob.clients().submit_raw(*bob, bob.clients().form(*bob).name,
                           {{"share_add_button", "true"}, {"share_add_field", "bob"}});
  EXPECT_FALSE(opens(bob));

  // Only the last name gets into the group. A bracket, a line break, an empty name and one of 21
  // characters are turned away, which the exact comparison with a single "bob" proves.
  for (const char* const name : {"b]ob", "b\nob", "", "twenty-one-characters", "bob"})
    press(ann, {{"share_add_button", "true"}, {"share_add_field", name}});
  EXPECT_EQ(Compartment(*world, kHere, 1).lock()->share, std::vector<std::string>{"bob"});
  EXPECT_EQ(strip_escapes(parts()[0]->properties.infotext), "Owned by ann\nShare group:\n\tbob\n");
  bob.right(door);
  take(bob, 1);
  EXPECT_EQ(bob.count("default:apple"), 1);
  // Bob keeps his form open while he is removed from the group. His next take must bring nothing,
  // so his count stays at 1.
  press(ann, {{"share_remove_bob", "true"}});
  take(bob, 1);
  EXPECT_EQ(bob.count("default:apple"), 1);

  ann.right(door);
  // Even the owner is refused from 20 nodes away with the form open. Of the 9 apples only Bob's
  // one is gone, so 8 remain.
  ann->set_pos({0, 0.5, -20});
  take(ann, 1);
  EXPECT_EQ(ann.count("default:apple"), 0);
  EXPECT_EQ(held(), "default:apple 8");
}

TEST_F(ShelvesTest, APieceThatVanishesLeavesItsThingsThereAndNothingInOpenForms) {
  for (const bool told : {true, false}) {  // by a node set over it, and behind its back
    world.put(kHere, "furnex:kitchen_fridge");
    ann.hold("default:apple 9");
    ann.right(parts()[0]->object);
    put(ann, 9);
    if (told) {
      world.put(kHere, "air");
    } else {
      // Writes the node's id straight into the map, in contrast to the `put` above, so the piece's
      // things have to be saved without its being told.
      VoxelBuffer buffer(world->world, kHere, kHere);
      buffer.ids[buffer.index(kHere)] = kAir;
      buffer.write();
    }
    world.wait(0.1);
    EXPECT_EQ(pick_up(), "default:apple 9");
    EXPECT_TRUE(parts_of(*world, kHere).empty());
    // Names the inventory directly, as a form that is still open would. If this move worked, the
    // nine apples would exist both on the ground and in the player's hands.
    EXPECT_FALSE(ann.clients().move_items(*ann, "detached:furnex:kitchen_fridge_1_inv_0_1_2",
                                          "furnex:kitchen_fridge_1_list_0_1_2", 1, "current_player", "main", 1, 1));
    ann.clients().close(*ann);
  }
}

TEST_F(ShelvesTest, TwoPlayersTakeTheSameStackOnceFromAShelfThatHasSeenARestart) {
  world.put(kHere, "furnex:modern_wooden_closed_shelf");
  ann.hold("default:apple 9");
  ann.right(kHere);
  put(ann, 9);
  world.restart();
  come("ann");
  TestPlayer bob = come("bob");
  ann.right(kHere);
  bob.right(kHere);
  // Both forms show nine apples. Whoever comes second must find the slot empty: the sum has to be
  // 9, where a copy for each viewer would give 18.
  take(bob, 9);
  take(ann, 9);
  EXPECT_EQ(ann.count("default:apple") + bob.count("default:apple"), 9);
}

TEST_F(ShelvesTest, ABlastThrowsOutWhatIsOpenAndSparesWhatIsLockedOrUnreadable) {
  const auto blow = [&] {
    const auto& blast = world->content.find("furnex:kitchen_cooker_activated")->extensions.find<default_::BlastNode>();
    return join(blast->on_blast(kHere, 1), ", ");
  };
  world.put(kHere, "furnex:kitchen_cooker");
  Compartment here(*world, kHere, 1);
  here.set_contents({ItemStack("furnex:wolfram_lump", 5)});
  // No time passes, but the start alone turns the cooker into its lit node. `here` was made for
  // the dark one and is used on after the change.
  here.cook(0, true);
  EXPECT_EQ(world.node(kHere), "furnex:kitchen_cooker_activated");
  here.set_lock({.owner = "ann"});
  EXPECT_EQ(blow(), "");
  here.set_lock({});
  // `return {7` is a table cut short, so it can't be read. Blast, digging and click must all leave
  // the compartment alone, with one error for the three attempts, and the broken text must stay as
  // it is so that its contents can still be rescued.
  for (const char* const key : {"inv_list", "lock_info"}) {
    const std::string good = world->world.meta(kHere).get(key);
    world->world.meta(kHere).set(key, "return {7");
    EXPECT_EQ(blow(), "");
    EXPECT_FALSE(ann.dig(kHere));
    ann.right(parts()[0]->object);
    EXPECT_FALSE(ann.clients().form_open(*ann));
    EXPECT_EQ(world.take_errors().size(), 1u);
    EXPECT_EQ(world->world.meta(kHere).get(key), "return {7");
    world->world.meta(kHere).set(key, good);
  }
  // The lit cooker drops as the dark one, together with its contents. Both are handed back by the
  // blast, so nothing may lie on the ground besides.
  EXPECT_EQ(blow(), "furnex:kitchen_cooker, furnex:wolfram_lump 5");
  EXPECT_EQ(world.node(kHere), "air");
  EXPECT_EQ(pick_up(), "");
}

/// What doors of older worlds have kept moves into the piece, once for a pair.
TEST_F(ShelvesTest, ContentsThatDoorsBringAlongMoveIntoThePiece) {
  const std::string name = "furnex:modern_cupboard_with_glass_doors";
  // Builds a door's saved list in the order of the fields in `ShelfPart`: piece, `dir`, index,
  // contents, the two angles, mirrored, `rotate_x`, cooking, lock. The oldest form has one more
  // text in front, which shifts all the others by one place.
  const auto data = [&](Pos pos, bool second, bool oldest) {
    const std::string at = "{x=" + std::to_string(pos.x) + ",y=1,z=2}";
    return std::string("return {") + (oldest ? "\"5,5,5\"," : "") + "{name=\"" + name + "\",pos=" + at +
           "},0,1,{{name=\"default:apple\",count=7,wear=0},{name=\"\",count=0,wear=0}},0,1," +
           (second ? "true" : "false") + ",false,nil,{owner=\"ann\",share={\"bob\"}}}";
  };
  for (const bool oldest : {false, true}) {
    world.put(kHere, name);
    world->hooks.clear_objects();
    // Both doors of the pair carry the same seven apples, and the mirrored one wakes first. The
    // piece must end up with 7, not 14.
    for (const bool second : {true, false})
      world->objects.add_entity({0, 2, 2}, "modern:wardrobe_wooden_glass_door", data(kHere, second, oldest));
    EXPECT_EQ(held(), "default:apple 7");
    EXPECT_EQ(Compartment(*world, kHere, 1).lock()->share, std::vector<std::string>{"bob"});
    EXPECT_EQ(parts().size(), 2u);
    world.put(kHere, "air");
    EXPECT_EQ(pick_up(), "default:apple 7");
  }
  // One that wakes before its piece waits, and keeps all.
  const ObjectRef early =
      world->objects.add_entity({0, 2, 2}, "modern:wardrobe_wooden_glass_door", data({3000, 1, 2}, false, false));
  world.wait(0.5);
  ASSERT_TRUE(early);
  EXPECT_NE(early.entity()->get_staticdata().find("default:apple"), std::string::npos);
}

TEST_F(ShelvesTest, ContentsThatAnOlderWorldKeptAsATextAreThereToTake) {
  world.put(kHere, "furnex:kitchen_fridge");
  // The old format keeps the slots as one serialized list, with the description under `meta`. Both
  // count and description have to come through the move into slots: 5 of 9 are taken and 4 stay.
  world->world.meta(kHere).set("inv_list",
                               "return {{count=9,meta={description=\"Ann's\"},name=\"default:apple\",wear=0}}");
  world.restart();
  come("ann");
  ann.right(parts()[0]->object);
  EXPECT_TRUE(take(ann, 5));
  EXPECT_EQ(ann->inventory()->get_stack("main", 1).meta().get("description"), "Ann's");
  EXPECT_EQ(ItemStack(held()).count(), 4);
}

// Adds a recipe in which one pot cooks for 3 seconds, gives two soups and leaves a stick, then
// opens a microwave for Ann. The tests need a result larger than its input and a replacement to
// fill the slot beyond its limit.
class CookingTest : public FurnexTest {
 protected:
  CookingTest()
      : FurnexTest([](Server& server) {
          for (const char* name : {"test:soup", "test:pot"}) server.content.register_craft_item(name, {});
          CraftDef soup = cooking("test:soup 2", "test:pot", 3);
          soup.replacements = {{"test:pot", "default:stick"}};
          server.hooks.register_craft(soup);
        }) {
    world.put(kHere, "furnex:microwave");
    ann.right(parts()[0]->object);
  }
};

TEST_F(CookingTest, CooksWhatLiesInItAndKeepsTheTimeDone) {
  ann.hold("furnex:wolfram_lump 5");
  put(ann, 5);
  // A lump needs 8 seconds, so 6 make 75 percent. Taking four of the five away must not reset
  // that.
  world.wait(6);
  take(ann, 4);
  EXPECT_NEAR(Compartment(*world, kHere, 1).percent(), 75, 1e-6);
  world.restart();
  come("ann");
  // The restart keeps the 6 seconds: at 7.9 the lump is still raw, at 8 it is an ingot and the
  // microwave goes dark.
  world.wait(1.9);
  EXPECT_EQ(held(), "furnex:wolfram_lump");
  world.wait(0.1);
  EXPECT_EQ(held(), "furnex:wolfram_ingot");
  EXPECT_EQ(world.node(kHere), "furnex:microwave");
}

TEST_F(CookingTest, WhatHasNoRoomComesOutInFrontAndOtherThingsBeginAnew) {
  ann.hold("default:stick");
  put(ann, 1);
  EXPECT_EQ(held(), "");  // can't be cooked
  ann.hold("furnex:wolfram_lump");
  put(ann, 1);
  world.wait(5);
  ann.hold("test:pot 60");
  // The lump has cooked for 5 seconds by now. That time belongs to it and must not be credited to
  // the pots, so the percentage starts from 0.
  EXPECT_TRUE(put(ann, 60));  // they change places
  EXPECT_EQ(ann.count("furnex:wolfram_lump"), 1);
  EXPECT_EQ(Compartment(*world, kHere, 1).percent(), 0);
  // 60 pots at 3 seconds each take 180 and give 120 soups. The slot holds 99, so the other 21 come
  // out in front with the 60 sticks.
  world.wait(180);
  EXPECT_EQ(held(), "test:soup 99");
  EXPECT_EQ(pick_up(), "default:stick 60, test:soup 21");
}

}  // namespace
}  // namespace furnex
