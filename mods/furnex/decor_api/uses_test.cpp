/*
 * Plays out seats, joins, hangings, doors, books, pots and clocks in a simulated world and
 * compares what is left there. A test sets nodes directly with put() or has a player place them,
 * clicks as one or more players, lets time pass, then reads node names, param2, metadata,
 * positions and chat. Order matters within a test, since later steps build on the nodes that
 * earlier ones left. Several protection hooks are set halfway, so that only the steps after them
 * are refused.
 */
#include "furnex/decor_api/uses.h"

#include "beds/beds.h"
#include "furnex/test_furnex.h"

namespace furnex {
namespace {

class UsesTest : public FurnexTest {
 protected:
  /// Name, without `furnex:`, and param2.
  std::string at(Pos pos) {
    const Node node = world->world.get_node(pos);
    const std::string name(node.name);
    // Nodes of other packages keep their full name, as in "default:stone 0". Results joined with +
    // have no gap between them: "sofa 3sofa 0" is two sofas, facing 3 and 0.
    return name.substr(name.starts_with("furnex:") ? 7 : 0) + " " + std::to_string(node.param2);
  }
  // Sets the node without a player or an item, so nothing is used up and no placing rule of the
  // item is asked. Neighbours still join, which the table and sofa tests rely on.
  void put(Pos pos, const std::string& piece, int param2 = 0) { world.put(pos, "furnex:" + piece, uint8_t(param2)); }
  // Both halves count: somebody who is detached but still has a changed speed doesn't walk yet.
  static bool walks(TestPlayer& who) { return who->physics == engine::PhysicsOverride() && !who->ref().parent(); }
};

TEST_F(UsesTest, NineTablesMakeOneAndKeepTheirColours) {
  const std::string cloth = "kitchen_modern_wooden_table_with_cloth";
  // Three by three from {0, 1, 2}. The colour is in the upper three bits of param2 and the facing
  // in the lower five, so table 4, in the middle, starts as 4 * 32 = 128 and must end as 130: same
  // colour, facing 2. Table 8 wraps round to colour 0.
  for (int i = 0; i < 9; ++i) put({i % 3, 1, 2 + i / 3}, cloth, i % 8 * 32);
  EXPECT_EQ(at({1, 1, 3}), cloth + "_off_edge " + std::to_string(4 * 32 + 2));
  EXPECT_EQ(at({0, 1, 2}), cloth + "_corner 2");
  EXPECT_EQ(at({2, 1, 4}), cloth + "_corner 0");
  EXPECT_EQ(at({1, 1, 2}), cloth + "_edge_middle " + std::to_string(32 + 2));
  // Takes out the middle column, which leaves two rows of three along z. The former corner at {0,
  // 1, 2} is then the end of a row.
  for (const Pos pos : {Pos{1, 1, 2}, Pos{1, 1, 3}, Pos{1, 1, 4}}) world->dig_node(pos, &*ann);
  EXPECT_EQ(at({0, 1, 2}), cloth + "_edge 1");
  // Each shape drops the plain table, though an edge_middle and an off_edge were among those dug.
  EXPECT_EQ(ann.count("furnex:" + cloth), 3);
}

TEST_F(UsesTest, ASofaGrowsRoundACornerAndLetsWhoSitsThereGo) {
  ann->set_pos({-2, 0.5, 1});
  put({-1, 1, 1}, "sofa", 3);
  put({-1, 1, 2}, "sofa", 3);
  // The first click seats her and the second, on the top face, gets her up again.
  ann.right({-1, 1, 2}, {-1, 0, 0});
  ann.right({-1, 1, 2}, {0, 1, 0});
  EXPECT_EQ(ann->pos(), (Vec3{-1, 1, 2})) << "on it, not in it";
  ann->set_pos({-2, 0.5, 1});
  ann.right({-1, 1, 2}, {-1, 0, 0});
  EXPECT_FALSE(walks(ann));
  // The third sofa turns the one she sits on into a corner. Her seat changes under her, so she has
  // to be let go.
  put({0, 1, 2}, "sofa");
  EXPECT_EQ(at({-1, 1, 1}) + at({-1, 1, 2}) + at({0, 1, 2}), "sofa_left_side 3sofa_corner 0sofa_right_side 0");
  EXPECT_TRUE(walks(ann));
  world->dig_node({-1, 1, 2}, &*ann);
  EXPECT_EQ(at({-1, 1, 1}) + at({0, 1, 2}), "sofa 3sofa 0");
  // A facing of 20 is 5 * 4 + 0, the group of rotations whose top points down. Joining brings it
  // back to an upright 0, or the row would have one end on its head.
  for (int x = 5; x < 8; ++x) put({x, 1, 2}, "sofa", x == 7 ? 20 : 0);
  EXPECT_EQ(at({6, 1, 2}) + at({7, 1, 2}), "sofa_middle 0sofa_right_side 0") << "one that was set upside down";
}

TEST_F(UsesTest, WhoeverLosesTheSeatCanWalkAndTheSeatIsFree) {
  TestPlayer bob = come("bob");
  put(kHere, "armchair_with_wooden_legs");
  // A speed that isn't the default shows that getting up restores what she had before, not just
  // the standard physics.
  ann->physics.speed = 1.5;
  ann.right(kHere);
  bob.right(kHere);
  EXPECT_EQ(bob.heard(), std::vector<std::string>{"This seat is busy!"});
  ann.right(kHere);
  EXPECT_EQ(ann->physics.speed, 1.5);
  ann->physics.speed = 1;
  // Ways to lose a seat without clicking on it again. Each must restore her physics and clear both
  // the copy in her metadata and the name on the seat.
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"dug", [&] { world->dig_node(kHere, &*bob); }},
      {"written over", [&] { world->world.swap_node(kHere, Node{"default:stone"}); }},
      {"another seat",
       [&] {
         // Attaches her elsewhere behind the chair's back, so the chair has to notice by itself
         // that she has gone.
         ann->ref().attach(world->objects.add_entity({3, 1, 0}, "boats:boat"));
       }},
      {"a crash", [&] { world->save(), world.restart(true); }},
      {"death", [&] { ann->set_hp(0); }},
  };
  for (const auto& [what, end] : ends) {
    SCOPED_TRACE(what);
    put(kHere, "armchair_with_wooden_legs");
    ann.right(kHere);
    ASSERT_FALSE(walks(ann));
    EXPECT_EQ(world->world.meta(kHere).get("is_busy"), "ann");
    end();
    // The string is built to compare the text; two char pointers would compare addresses.
    if (what == std::string("a crash")) come("ann");
    world.wait(0.1);
    EXPECT_EQ(ann->physics, engine::PhysicsOverride());
    EXPECT_EQ(ann->meta().get("previous_player_data") + world->world.meta(kHere).get("is_busy"), "");
    // After "another seat" she still hangs on the boat and couldn't start the next round on foot.
    ann->ref().detach();
    put(kHere, "armchair_with_wooden_legs");
    // Named by the first letter of the case, so "after_d" and "after_a" each come twice. That is
    // why the player leaves at the end of the round.
    TestPlayer next = come(std::string("after_") + what[0]);
    next.right(kHere);
    EXPECT_TRUE(next->ref().parent());
    next.leave();
  }
}

TEST_F(UsesTest, BedsJoinForTwoButNotOverABorder) {
  TestPlayer bob = come("bob");
  const auto place = [&](Pos ground) {
    ann.hold("furnex:wooden_bed_with_legs");
    ann.right(ground);
  };
  put({0, 1, 3}, "wooden_bed_with_legs");
  // Protects the cells left of x = 1. Ann may place at x = 1, but joining would rewrite the bed at
  // x = 0.
  world->hooks.is_protected = [](Pos pos, const std::string&) { return pos.x < 1; };
  place({1, 0, 3});
  EXPECT_EQ(at({1, 1, 3}), "wooden_bed_with_legs 0") << "the other one isn't hers";
  world->hooks.is_protected = {};
  world->dig_node({1, 1, 3}, &*ann);
  // Blocks the cell before the new bed, where its sleeper would lie.
  world.put({1, 1, 2}, "default:stone");
  place({1, 0, 3});
  EXPECT_EQ(at({0, 1, 3}), "wooden_bed_with_legs 0") << "one without room joins nothing";
  world.put({1, 1, 2}, "air");
  place({1, 0, 3});
  // The double stands in the left cell and reaches over the right one, which is therefore air.
  EXPECT_EQ(at({0, 1, 3}) + at({1, 1, 3}), "wooden_bed_with_legs_double 0air 0");

  world->time.set_time_of_day(0);
  TestPlayer eve = come("eve");
  // Two find a place, one node apart in x, and the third is turned away.
  for (TestPlayer* who : {&ann, &bob, &eve}) who->right({0, 1, 3});
  EXPECT_EQ(eve.heard(), std::vector<std::string>{"This bed is already occupied!"});
  EXPECT_EQ(ann->pos(), (Vec3{0, 1.07, 2.5}));
  EXPECT_EQ(bob->pos(), (Vec3{1, 1.07, 2.5}));
  auto& spawns = world->packages.get<beds::Beds>().spawn;
  EXPECT_EQ(spawns.size(), 2u);
  ann.right({0, 1, 3});
  EXPECT_EQ(ann->pos(), (Vec3{0, 0.5, 0}));
  // Digging the double leaves a single bed in the left cell. Ann slept in that half and keeps her
  // spawn; Bob's half is gone and his spawn with it.
  world->dig_node({0, 1, 3}, &*ann);
  world.wait(0.1);
  EXPECT_EQ(at({0, 1, 3}), "wooden_bed_with_legs 0");
  EXPECT_TRUE(spawns.contains("ann") && !spawns.contains("bob")) << "half of it has gone";
  // Removed without a digger, so the spawn has to be cleared by what happens to the node itself.
  world->world.remove_node({0, 1, 3});
  world.wait(0.1);
  EXPECT_TRUE(spawns.empty());
  EXPECT_EQ(bob->pos(), (Vec3{0, 0.5, 0})) << "nobody lies where no bed is";

  // What a dug pair leaves joins nothing over the border either.
  for (int x : {0, 1}) put({x, 1, 3}, "jungle_bed");
  put({-1, 1, 3}, "jungle_bed");
  // The leftover at x = 0 now has a neighbour of its kind at x = -1, in protected land, and must
  // stay single.
  world->hooks.is_protected = [](Pos pos, const std::string&) { return pos.x < 0; };
  world->dig_node({0, 1, 3}, &*ann);
  EXPECT_EQ(at({-1, 1, 3}) + at({0, 1, 3}), "jungle_bed 0jungle_bed 0");
}

TEST_F(UsesTest, ABlastTellsThoseWhoUseAPiece) {
  // Calls the blast handler directly and joins the drops it returns into one string. The node at
  // that place must have such a handler.
  const auto blow_up = [&](Pos pos) {
    return join(world->world.def(pos)->extensions.find<default_::BlastNode>()->on_blast(pos, 1), ", ");
  };
  put(kHere, "wooden_bed_with_legs");
  put({1, 1, 2}, "wooden_bed_with_legs");
  EXPECT_EQ(blow_up(kHere), "furnex:wooden_bed_with_legs");
  EXPECT_EQ(at(kHere), "wooden_bed_with_legs 0") << "half of a pair has gone";
  put(kHere, "book");
  world->world.meta(kHere).set("text", "Day one");
  // The text has to travel in the dropped item, since the node's metadata goes with the node.
  EXPECT_NE(blow_up(kHere).find("Day one"), std::string::npos);
  put({0, 1, 2}, "bathroom_shower_base");
  put({0, 2, 2}, "shower_head");
  ann.right({0, 2, 2});
  EXPECT_EQ(world->packages.get<Furnex>().streams.size(), 1u);
  // Water that ran from the head must not outlive it: the list of streams goes from one to empty.
  blow_up({0, 2, 2});
  EXPECT_TRUE(world->packages.get<Furnex>().streams.empty());
}

TEST_F(UsesTest, CurtainsSlideAndFallTogether) {
  for (const int y : {3, 6})
    for (const int x : {0, 1}) put({x, y, 2}, "plastic_quadratic_cornice");
  put({0, 5, 2}, "bathroom_curtain_with_rings");  // upstairs
  // Points at the underside of the node above, as somebody who hangs things does. True means that
  // the item was used up; a refused one stays in the hand.
  const auto hang = [&](Pos pos, const char* curtain) {
    ann.hold(curtain);
    return world->place_node_item(ann->wielded_item(), &*ann, Pointed::node(up(pos), pos)).stack.empty();
  };
  // Only the kind with rings holds on to a cornice, and only the one without them holds on to
  // another curtain. The two are tried both ways round.
  EXPECT_FALSE(hang({0, 2, 2}, "furnex:bathroom_curtain"));
  EXPECT_TRUE(hang({0, 2, 2}, "furnex:bathroom_curtain_with_rings"));
  EXPECT_FALSE(hang({0, 1, 2}, "furnex:bathroom_curtain_with_rings"));
  EXPECT_TRUE(hang({0, 1, 2}, "furnex:bathroom_curtain"));
  // She looks towards +x, which is the way the curtain slides.
  ann.clients().look(*ann, dir_yaw({1, 0, 1}), 0);
  const auto pull = [&] {
    const ItemDef* const def = world->world.def({0, 1, 2});
    if (def->on_rightclick) def->on_rightclick({0, 1, 2}, world->world.get_node({0, 1, 2}), &*ann, {}, {});
  };
  // Stops the lower curtain alone: the upper one moves to x = 1 while the lower stays. The one
  // upstairs, above the next cornice, isn't part of this run.
  world.put({1, 1, 2}, "default:stone");
  pull();
  EXPECT_EQ(at({1, 2, 2}) + at({0, 1, 2}), "bathroom_curtain_with_rings 0bathroom_curtain 0");
  EXPECT_EQ(world.node({0, 5, 2}), "furnex:bathroom_curtain_with_rings");
  pull();
  EXPECT_EQ(world.node({0, 1, 2}), "furnex:bathroom_curtain") << "without its rings it stays";
  // Everybody but Ann is kept out below y = 3, even somebody without a name. The curtain can fall
  // only if that is done in the digger's name.
  world->hooks.is_protected = [](Pos pos, const std::string& name) { return name != "ann" && pos.y < 3; };
  world->dig_node({1, 3, 2}, &*ann);
  EXPECT_EQ(world.node({1, 2, 2}), "air");
  EXPECT_EQ(pick_up(), "furnex:bathroom_curtain_with_rings");
}

TEST_F(UsesTest, WhatHangsFindsItsPlaceInTheRunOrStaysInTheHand) {
  const auto hang = [&](Pos pos, const std::string& piece) {
    return world->place_node_item("furnex:" + piece, &*ann, Pointed::node(up(pos), pos)).stack.empty();
  };
  world.put({0, 5, 2}, "default:stone");
  // From the top down, since each hangs from the one before. The same item is used three times,
  // and the place in the run decides which part it becomes.
  for (int y = 4; y >= 2; --y) EXPECT_TRUE(hang({0, y, 2}, "silver_chain_tip"));
  EXPECT_EQ(at({0, 4, 2}) + at({0, 3, 2}) + at({0, 2, 2}), "silver_chain_tip 0silver_chain 0silver_chain 0");
  EXPECT_TRUE(hang({0, 1, 2}, "gold_chandelier_with_glass_candles_off"));
  // Makes room, so that the refusal comes from the chandelier above and not from the ground.
  world.put({0, 0, 2}, "air");
  EXPECT_FALSE(hang({0, 0, 2}, "silver_chain_tip"));
  EXPECT_EQ(at({0, 1, 2}), "gold_chandelier_with_glass_candles_off 0");

  world.put({2, 5, 2}, "default:stone");
  // This family has a bottom, so the last of three is louvers_bottom and the one between becomes
  // medium. A chain can't continue it, being of another family.
  for (int y = 4; y >= 2; --y) EXPECT_TRUE(hang({2, y, 2}, "louvers_top"));
  EXPECT_EQ(at({2, 4, 2}) + at({2, 3, 2}) + at({2, 2, 2}), "louvers_top 0louvers_medium 0louvers_bottom 0");
  EXPECT_FALSE(hang({2, 1, 2}, "silver_chain_tip"));
}

TEST_F(UsesTest, BanistersStandAtTheEdgesAndEndWithTheStack) {
  for (int x = 0; x < 2; ++x) world.put({x, 3, 2}, "default:stone");
  const auto place = [&](const char* items) {
    return world->place_item(items, &*ann, Pointed::node({0, 3, 2}, {0, 4, 2})).stack.count();
  };
  // Of the four sides of {0, 3, 2}, the one at x = 1 has stone and needs no rail. Two items cover
  // two of the three open edges, and the third stays air because the stack has run out.
  EXPECT_EQ(place("furnex:metal_banister 2"), 0);
  EXPECT_EQ(at({-1, 4, 2}) + at({0, 4, 3}) + at({0, 4, 1}), "metal_banister 0metal_banister 1air 0");
  world.put({0, 3, 2}, "furnex:spiral_marble_stair_segment", 2);
  // A spiral stair takes one piece, set above it with the stair's own facing of 2, so one of two
  // is left.
  EXPECT_EQ(place("furnex:metal_banister 2"), 1);
  EXPECT_EQ(at({0, 4, 2}), "metal_banister_spiral 2");
}

TEST_F(UsesTest, DoorsSwingInPairsAndFinishAfterARestart) {
  for (int x = 0; x < 2; ++x) world->place_item("furnex:simple_pine_door", &*ann, Pointed::node({x, 0, 2}, {x, 1, 2}));
  // The second door is hung the other way by starting as the open shape, turned to 2.
  EXPECT_EQ(at(kHere) + at({1, 1, 2}), "simple_pine_door 0simple_pine_door_open 2");
  ann.right(kHere);
  ann.right({1, 1, 2});
  // A quarter turn at the default 120 degrees a second takes 90 / 120 = 0.75 s. At 0.7 s the cell
  // is still air and the door an entity; at 0.8 s it is a node again.
  world.wait(0.7);
  EXPECT_EQ(world.node(kHere), "air");
  world.wait(0.1);
  EXPECT_EQ(at(kHere) + at({1, 1, 2}), "simple_pine_door_open 3simple_pine_door 3");
  ann.right(kHere, {0, 0, -1});
  world.wait(0.3);
  // Restarts in mid-swing, so the entity has to keep enough to finish the turn and become the
  // right node.
  world.restart();
  come("ann");
  world.wait(1);
  EXPECT_EQ(at(kHere), "simple_pine_door 0");

  ann.right(kHere);
  world.put(kHere, "default:water_flowing");
  world.wait(1);
  EXPECT_EQ(at(kHere), "simple_pine_door_open 3") << "water gives way";
  ann.right(kHere, {0, 0, -1});
  world.wait(1);

  // What stands in its place by then, or data that makes no sense, costs nobody the door.
  ann.right(kHere);
  world.put(kHere, "default:stone");
  world.wait(2);
  EXPECT_EQ(world->objects.entities("furnex:simple_pine_door").size(), 1u);
  world.put(kHere, "air");
  world.wait(0.1);
  EXPECT_EQ(at(kHere), "simple_pine_door_open 3");
  // A wrong number, a missing value, one far out of range, one that isn't a number and a text. The
  // door must still settle as a node where it stands.
  world->objects.add_entity({5, 1, 2}, "furnex:simple_pine_door", "return {7, nil, 1e300, 0/0, \"fly\"}");
  world.wait(2);
  EXPECT_EQ(world.node({5, 1, 2}), "furnex:simple_pine_door");
  world->objects.add_entity({7, 1, 2}, "furnex:sliding_glass_door");
  world.wait(0.2);
  EXPECT_EQ(world.node({7, 1, 2}), "furnex:sliding_glass_door");
}

TEST_F(UsesTest, ASlidingDoorGoesOneNodeAtAnyStep) {
  for (const double step : {0.1, 0.11, 0.25}) {
    put(kHere, "sliding_slotted_door");
    world->world.meta(kHere).set("door_mode", "closed");
    ann.right(kHere);
    // The steps add up to more than a second but don't all divide it: 0.25 makes six of them, 1.5
    // s. The door must stop exactly one node on and not overshoot.
    for (double t = 0; t < 1.3; t += step) world->step(step);
    EXPECT_EQ(at({-1, 1, 2}) + at(kHere), "sliding_slotted_door 0air 0") << step;
    // The door is two nodes high, so a block in the upper cell of its goal is enough to refuse the
    // move.
    world.put({0, 2, 2}, "default:stone");
    // Empties what she has heard, so that the next check sees this message alone.
    ann.heard();
    ann.right({-1, 1, 2});
    EXPECT_EQ(ann.heard(), std::vector<std::string>{"Not enough free place to move the door!"});
    world.put({0, 2, 2}, "air");
    ann.right({-1, 1, 2});
    world->step(step);
    // The goal is filled only after the door has set off, which the check at the click can't
    // catch. It goes back to x = -1 and waits for the cell to clear.
    world.put(kHere, "default:stone");
    for (int i = 0; i < 20; ++i) world->step(step);
    EXPECT_NEAR(world->objects.entities("furnex:sliding_slotted_door").at(0).pos().x, -1, 0.01) << "it waits beside";
    world.put(kHere, "air");
    for (int i = 0; i < 20; ++i) world->step(step);
    EXPECT_EQ(world.node(kHere), "furnex:sliding_slotted_door");
  }
}

TEST_F(UsesTest, ALockedDoorIsItsOwnersAlone) {
  TestPlayer eve = come("eve");
  world->place_item("furnex:metallic_locked_door", &*ann, Pointed::node({0, 0, 2}, kHere));
  eve.right(kHere);
  EXPECT_EQ(eve.heard(), std::vector<std::string>{"This door has locked!"});
  EXPECT_FALSE(world->dig_node(kHere, &*eve));
  ann.right(kHere);
  world.wait(0.3);
  // Clicks the moving entity, which must keep to the same lock as the node did.
  eve.right(world->objects.entities("furnex:metallic_locked_door").at(0));
  EXPECT_EQ(eve.heard().size(), 1u);
  world.wait(2);
  // The owner has gone from node to entity and back; without it the door would belong to nobody.
  EXPECT_EQ(world->world.meta(kHere).get("owner"), "ann");
  EXPECT_TRUE(world->dig_node(kHere, &*ann));
}

TEST_F(UsesTest, ABookKeepsItsTextAndItsFormDiesWithIt) {
  ann.hold("furnex:book");
  ann.right({0, 0, 2});
  ann.left(kHere);
  ann.right(kHere);
  ann.clients().submit(*ann, {{"book_textarea", "Day one"}, {"book_save", "Save"}});
  ASSERT_TRUE(ann.dig(kHere));
  EXPECT_FALSE(ann.clients().form_open(*ann));
  EXPECT_EQ(ann->wielded_item().meta().get("text"), "Day one");
  ann.right({0, 0, 2});
  // No form is open for the book that was just placed, so fields sent under its name must change
  // nothing.
  ann.clients().submit_raw(*ann, "furnex:book_form", {{"book_textarea", "Lies"}, {"book_save", "Save"}});
  EXPECT_EQ(world->world.meta(kHere).get("text"), "Day one");
  ann.left(kHere);
  ann.right(kHere);
  // Longer text is cut to 10000 characters rather than refused.
  ann.clients().submit(*ann, {{"book_textarea", std::string(60000, 'a')}, {"book_save", "Save"}});
  EXPECT_EQ(world->world.meta(kHere).get("text").size(), 10000u);
}

TEST_F(UsesTest, AFlowerThatFindsNoRoomLiesByThePot) {
  put(kHere, "glass_vase_with_flower_rose");
  // Full stacks of something else in the 32 slots leave no room for the rose.
  for (int slot = 1; slot <= 32; ++slot) ann->inventory()->set_stack("main", slot, "default:stick 99");
  ann.right(kHere);
  world.wait(0.1);
  EXPECT_EQ(world.node(kHere), "furnex:glass_vase");
  EXPECT_EQ(pick_up(), "flowers:rose");
}

TEST_F(UsesTest, AClockTellsTheTimeWhileItGoes) {
  // 0.38 of a day is 9.12 hours, and 0.12 * 60 = 7.2 minutes. It is shown as 9:7, without a
  // leading zero.
  world->time.set_time_of_day(0.38);
  put(kHere, "alarm_clock");
  const auto shown = [&] { return strip_escapes(world->world.meta(kHere).get("infotext")); };
  world.wait(0.2);
  EXPECT_EQ(shown(), "");
  ann.right(kHere);
  world.wait(0.1);
  EXPECT_EQ(shown(), "Current time: 9:7");
  // Writes over the clock without digging it; its wheel has to notice and go.
  world.put(kHere, "air");
  world.wait(0.1);
  EXPECT_TRUE(world->objects.entities("modern:alarm_clock_dummy_wheel").empty());
}

}  // namespace
}  // namespace furnex
