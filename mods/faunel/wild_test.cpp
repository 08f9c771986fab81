/*
 * Drives the animals through simulated players in a world whose clock the tests advance, then
 * checks positions, health, inventories and chat. WildTest adds the helpers its cases share, for
 * feeding, building a closed room and measuring a ride. What hangs on chance is awaited in bounded
 * loops that stop at the first result. Where restart() splits a case, animals are fetched again
 * with find() before they are used. PetTest builds a smaller world of its own.
 */
#include "faunel/test_animals.h"
#include "player_api/player_api.h"

namespace {

class WildTest : public AnimalTest {
 protected:
  // Clears trust_cooldown before each meal so that the wait between meals doesn't hold back the
  // next, and ends with an empty hand so a later use isn't another feeding.
  void feed(TestPlayer& player, Animal& animal, std::string_view meal, int times) {
    player.hold(ItemStack(std::string(meal), times));
    for (int i = 0; i < times; ++i) {
      animal.trust_cooldown = 0;  // a minute later
      use(player, animal);
    }
    player.hold({});
  }
  /// A cellar with air from 1 to `height`.
  void room(int size, int height, std::string_view wall) {
    // A solid block is filled and then hollowed, which leaves walls one node thick and a roof, but
    // no floor of its own. room(6, 2) has walls at -6 and 6, air between them at heights 1 and 2,
    // and its roof at 3.
    fill({-size, 1, -size}, {size, height + 1, size}, wall);
    fill({1 - size, 1, 1 - size}, {size - 1, height, size - 1}, "air");
  }
  /// A tame horse of speed 5 with ann on its back, heading north.
  Animal& mounted() {
    Animal& horse = add("faunel:horse", {0, 0.5, 0});
    // Setting the owner directly skips the taming, so the first use already mounts.
    horse.owner = "ann";
    horse.speed = 5;
    use(ann, horse);
    ann->set_look_yaw(0);
    horse.object.set_yaw(0);
    return horse;
  }
  // The first second brings the horse up to its pace and isn't measured. The result is the
  // straight distance, and the keys stay pressed afterwards.
  double ride(Animal& horse, Keys keys, double seconds) {
    ann->held = keys;
    world.wait(1);
    const Vec3 from = horse.object.pos();
    world.wait(seconds);
    return distance(horse.object.pos(), from);
  }
};

TEST_F(WildTest, WhoeverLooksWhereTheHorseHeadsOwnsIt) {
  Animal& horse = add("faunel:horse");
  use(ann, horse, "default:stick");
  EXPECT_EQ(ann.clients().take_chat("ann"), std::vector<std::string>{"That takes an empty hand."});
  ann.hold({});
  use(ann, horse);
  ASSERT_EQ(ann->ref().parent(), horse.object);
  // At most 60 steps of 0.1, so six seconds. Ann has to be turned at each step because the horse
  // may change its heading.
  for (int i = 0; i < 60 && horse.owner.empty(); ++i) {
    ann->set_look_yaw(horse.object.yaw());
    world.wait(0.1);
  }
  EXPECT_EQ(horse.owner, "ann");
  EXPECT_FALSE(ann->ref().parent());
  EXPECT_EQ(ann->properties().visual_size.x, 1);

  TestPlayer bob = world.join("bob");
  use(bob, horse);
  EXPECT_FALSE(bob->ref().parent());
  Animal& other = add("faunel:horse", {9, 0.5, 9});
  use(bob, other);
  double seconds = 0;
  for (; seconds < 20 && bob->ref().parent(); seconds += 0.1) {
    // Yaw is in radians, so 3 more is nearly the opposite way. Bob wins no trust like this and
    // comes off after about 10 seconds, with the horse still ownerless.
    bob->set_look_yaw(other.object.yaw() + 3);
    world.wait(0.1);
  }
  EXPECT_NEAR(seconds, 10, 1);
  EXPECT_EQ(other.owner, "");
}

TEST_F(WildTest, HorsesCarryTheirRiderWhereHeLooks) {
  Animal& horse = mounted();
  fill({-3, 1, 30}, {3, 1, 60}, "default:stone");
  // Speed 5 for 3 seconds makes 15. The 22 expected with aux1 is about 7.3 a second, nearly half
  // as fast again. Both rides and their run-ups carry the horse past z 30, where the stone step
  // begins.
  EXPECT_NEAR(ride(horse, {.up = true}, 3), 15, 1);
  EXPECT_NEAR(ride(horse, {.up = true, .aux1 = true}, 3), 22, 1.5);
  EXPECT_GT(horse.object.pos().y, 1.4);  // up the step
  ann->held = {.sneak = true};
  world.wait(0.3);
  EXPECT_FALSE(ann->ref().parent());
}

TEST_F(WildTest, RidersComeOffHoweverTheirHorseGoes) {
  // This flag is kept by player name, apart from the attachment itself, so both must be cleared,
  // whether the horse dies or its object is removed.
  auto& attached = world->packages.get<player_api::PlayerApi>().player_attached;
  for (const bool dies : {true, false}) {
    Animal& horse = mounted();
    ASSERT_TRUE(attached["ann"]);
    if (dies)
      horse.hurt(100);
    else
      horse.object.remove();
    world.wait(0.3);
    EXPECT_FALSE(attached["ann"]);
    EXPECT_FALSE(ann->ref().parent());
    world.wait(3);
  }
}

TEST_F(WildTest, ItsOwnersBlowUnsaddlesAHorseAndNoShotDoes) {
  Animal& horse = add("faunel:horse", {0, 0.5, 2});
  horse.owner = "ann";
  ann.hold("faunel:saddle");
  use(ann, horse);
  ann->held.sneak = true;
  // The shot has to come first, because the plain blow takes the saddle off and would leave
  // nothing to test.
  for (const bool shot : {true, false}) {
    ObjectRef(horse.object).punch({.puncher = ann->ref(), .shot = shot});
    EXPECT_EQ(world.pick_up(), shot ? "" : "faunel:saddle");
  }
}

TEST_F(WildTest, NobodyDrownsOnASwimmingHorse) {
  mounted();
  // Puts water in place of the ground once ann is mounted, so the horse has to swim with her for a
  // minute.
  fill({-4, -4, -4}, {4, 0, 4}, "default:water_source");
  world.wait(60);
  EXPECT_TRUE(ann->ref().parent());
  EXPECT_EQ(ann->hp(), 20);
}

TEST_F(WildTest, TenDiamondsInASaddleBagAreTen) {
  Animal& horse = add("faunel:horse");
  horse.owner = "ann";
  const auto open = [&](Animal& horse) {
    ann->held.sneak = true;
    use(ann, horse);
    ann->held.sneak = false;
  };
  ann.hold("default:diamond 10");
  open(horse);
  // Moves items between ann's wielded slot and a slot of the bag, a detached inventory with the
  // owner's name in its own. The flag only swaps the two ends.
  const auto move = [&](bool in, int slot, int count) {
    const char *bag = "detached:faunel:horse_ann", *own = "current_player";
    return ann.clients().move_items(*ann, in ? own : bag, "main", in ? ann->wield_slot : slot, in ? bag : own, "main",
                                    in ? slot : ann->wield_slot, count);
  };
  EXPECT_TRUE(move(true, 3, 10));
  EXPECT_EQ(ann.count("default:diamond"), 0);
  // Ten in and four out leave 6 in the bag, the number the later steps count on.
  EXPECT_TRUE(move(false, 3, 4));
  TestPlayer bob = world.join("bob");
  use(bob, horse, "faunel:net");  // while the bag is open
  EXPECT_FALSE(find("faunel:horse"));
  // The horse is in bob's net by now, so pulling from the bag must yield nothing. Ann keeps 4, and
  // the other 6 have to come back with the horse after its release and the restart.
  move(false, 3, 4);
  EXPECT_EQ(ann.count("default:diamond"), 4);
  bob.right({0, 0, 0});
  restart();
  ASSERT_TRUE(find("faunel:horse"));
  open(*find("faunel:horse"));
  EXPECT_TRUE(move(false, 3, 6));
  EXPECT_EQ(ann.count("default:diamond"), 10);
  EXPECT_FALSE(bool(move(false, 3, 1)) && ann.count("default:diamond") > 10);

  ItemStack heavy("default:book");
  // With 20000 characters of text in it, the book must be refused by the bag and stay with ann.
  heavy.meta().set("text", std::string(20000, 'x'));
  ann.hold(heavy);
  move(true, 1, 1);
  EXPECT_EQ(ann.count("default:book"), 1);
}

TEST_F(WildTest, FivePiecesOfMeatWinAWolf) {
  Animal& wolf = add("faunel:wolf");
  feed(ann, wolf, "faunel:mutton_raw", 5);
  EXPECT_EQ(wolf.owner, "ann");
  TestPlayer bob = world.join("bob");
  ann.heard();
  const auto order = [&](TestPlayer& player, Animal& wolf) {
    player->held.sneak = true;
    use(player, wolf);
    player->held.sneak = false;
  };
  // Bob isn't the owner, so his order changes nothing. Ann's go round from wander to follow to sit
  // and back to wander.
  order(bob, wolf);
  EXPECT_EQ(wolf.order, "wander");
  order(ann, wolf);
  EXPECT_EQ(ann.heard().back(), "Wolf is following");
  ann->set_pos({12, 0.5, 0});
  world.wait(8);
  EXPECT_LT(distance(wolf.object.pos(), ann->ref().pos()), 3);
  order(ann, wolf);
  EXPECT_EQ(ann.heard().back(), "Wolf is sitting");
  restart();
  Animal& same = *find("faunel:wolf");
  EXPECT_EQ(same.order, "sit");
  const Vec3 seat = same.object.pos();
  world.wait(20);
  EXPECT_LT(distance(same.object.pos(), seat), 1);
  order(ann, same);
  EXPECT_EQ(same.order, "wander");
  ann->set_pos(same.object.pos() + Vec3{2, 0, 0});
  ann.left(same.object);
  // Stops at the first bite, so 16 means a single one of 4.
  for (int i = 0; i < 50 && ann->hp() == 20; ++i) world.wait(0.1);
  EXPECT_EQ(ann->hp(), 16);
}

TEST(PetTest, AWolfMindsWhomItsOwnerStrikesAndWaitsWhileHeIsAway) {
  TestWorld world{{.packages = all_packages(), .only = {"faunel", "beastmere"}, .settings = {{"spawn_mobs", "false"}}}};
  TestPlayer bob = world.join("bob"), ann = world.join("ann");
  bob->set_pos({6, 0.5, 0});
  const ObjectRef wolf = world->objects.add_entity({2, 0.5, 0}, "faunel:wolf");
  Animal& pet = *wolf.entity<Animal>();
  ann.hold("faunel:mutton_raw 5");
  for (int i = 0; i < 5; ++i) ann.right(wolf);
  const ObjectRef moose = world->objects.add_entity({0, 0.5, 3}, "beastmere:moose");
  ann.left(moose);
  EXPECT_EQ(pet.owner_target, moose);

  ObjectRef(moose).remove();
  // With ann gone, wants_to_stay bids 0.5 for a following pet, against the 0.4 that
  // wants_to_follow gives for the meat in bob's hand.
  pet.order = "follow";
  ann.leave();
  bob.hold("faunel:mutton_raw");
  world.wait(3);
  const Vec3 pos = wolf.pos();
  world.wait(30);
  EXPECT_LT(distance(wolf.pos(), pos), 0.1);
}

TEST_F(WildTest, CatsObeyWhomTheyTrustAndBreakGlasses) {
  Animal& cat = add("faunel:cat");
  const auto order = [&] {
    ann->held.sneak = true;
    use(ann, cat);
    ann->held.sneak = false;
  };
  feed(ann, cat, "faunel:poultry_raw", 4);
  order();
  EXPECT_EQ(cat.order, "wander");
  feed(ann, cat, "faunel:poultry_raw", 1);
  EXPECT_EQ(cat.owner, "ann");
  order();
  EXPECT_EQ(cat.order, "follow");
  cat.object.remove();

  room(6, 2, "default:stone");
  Animal& other = add("faunel:cat", {0, 0.5, 0});
  // Protects negative x and leaves the rest to the former check, so of two like glasses only the
  // one at x 3 may be broken.
  world->hooks.is_protected.wrap(
      [](const auto& former, Pos pos, const std::string& name) { return pos.x < 0 || former(pos, name); });
  world.put({3, 1, 3}, "vessels:drinking_glass");
  world.put({-3, 1, 3}, "vessels:drinking_glass");
  for (int i = 0; i < 200 && world.node({3, 1, 3}) != "air"; ++i) world.wait(1);
  EXPECT_EQ(world.node({3, 1, 3}), "air");
  EXPECT_EQ(world.node({-3, 1, 3}), "vessels:drinking_glass");
  EXPECT_TRUE(other.object);
}

TEST_F(WildTest, RatsTakeFoodOutOfOpenChests) {
  room(5, 2, "default:stone");
  // The diamond lands in slot 1 and the bread in slot 2, which is why bread() reads slot 2.
  const auto fill_chest = [&](Pos pos, std::string_view chest) -> Inventory& {
    world.put(pos, chest);
    if (chest == "default:chest_locked") world->world.meta(pos).set("owner", "ann");
    Inventory& inventory = world->world.meta(pos).inventory();
    inventory.add("main", "default:diamond");
    inventory.add("main", "farming:bread 5");
    return inventory;
  };
  Inventory &open = fill_chest({3, 1, 0}, "default:chest"), &locked = fill_chest({-3, 1, 0}, "default:chest_locked");
  add("faunel:rat", {0, 0.5, 0});
  const auto bread = [](const Inventory& chest) { return chest.get_stack("main", 2).count(); };
  for (int i = 0; i < 300 && bread(open) == 5; ++i) world.wait(1);
  EXPECT_LT(bread(open), 5);
  EXPECT_EQ(open.get_stack("main", 1).name(), "default:diamond");
  EXPECT_EQ(bread(locked), 5);
}

TEST_F(WildTest, HuntersGetTheirPrey) {
  struct Case {
    const char *hunter, *prey;
    double height;
  };
  for (const Case& c : {Case{"faunel:fox", "faunel:chicken", 0.5}, {"faunel:owl", "faunel:rat", 8}}) {
    // Keeps ann well beyond a fox's tracking_range of 16, since threat_to would take a player near
    // by for a threat.
    ann->set_pos({30, 0.5, 0});
    room(8, 9, "default:glass");
    Animal& hunter = add(c.hunter, {0, c.height, 0});
    add(c.prey, {5, 0.5, 5});
    for (int i = 0; i < 120 && find(c.prey); ++i) world.wait(1);
    EXPECT_FALSE(find(c.prey)) << c.hunter;
    hunter.object.remove();
  }
}

TEST_F(WildTest, BearsBiteForSixAndLeaveCreativePlayersAlone) {
  Animal& bear = add("faunel:grizzly_bear", {4, 0.5, 0});
  // Stops at the first blow, so 20 less the bear's damage of 6 leaves 14.
  for (int i = 0; i < 100 && ann->hp() == 20; ++i) world.wait(0.1);
  EXPECT_EQ(ann->hp(), 14);
  ann->set_hp(20);
  world->set_privileges("ann", {"interact", "creative"});
  ann->set_pos(bear.object.pos() + Vec3{3, 0, 0});
  world.wait(15);
  EXPECT_EQ(ann->hp(), 20);
}

TEST_F(WildTest, BatsHangUnderTheRoofByDay) {
  room(6, 4, "default:stone");
  fill({-5, 1, -5}, {5, 1, 5}, "carts:rail");
  world->time.set_time_of_day(0.5);
  world.wait(11);
  Animal& bat = add("faunel:bat", {0, 2.5, 0});
  bat.protect_from_despawn();
  world.wait(20);
  EXPECT_GT(bat.object.pos().y, 3.9);
  const Vec3 roost = bat.object.pos();
  // Setting noon again after every 20 seconds keeps evening from coming while the bat must hold
  // its roost.
  for (int i = 0; i < 30; ++i) {
    world.wait(20);
    world->time.set_time_of_day(0.5);
    ASSERT_LT(distance(bat.object.pos(), roost), 0.1);
  }
  // The floor of 11 by 11 took 121 rails, and none may have given way to guano.
  EXPECT_EQ(world->world.nodes_in_area(Vec3{-5, 1, -5}, Vec3{5, 1, 5}, "carts:rail").positions.size(), 121u);
  fill({-5, 1, -5}, {5, 1, 5}, "air");
  for (int i = 0;
       i < 100 && world->world.nodes_in_area(Vec3{-5, 1, -5}, Vec3{5, 1, 5}, "faunel:guano").positions.empty(); ++i) {
    world.wait(20);
    world->time.set_time_of_day(0.5);
  }
  EXPECT_EQ(world->world.nodes_in_area(Vec3{-5, 1, -5}, Vec3{5, 1, 5}, "faunel:guano").positions.size(), 1u);
  world->time.set_time_of_day(0);
  world.wait(30);
  EXPECT_GT(distance(bat.object.pos(), roost), 0);
}

TEST_F(WildTest, OwlsSitInTheirTreesByDay) {
  fill({-2, 3, -2}, {2, 5, 2}, "default:leaves");
  world->time.set_time_of_day(0.5);
  world.wait(11);
  Animal& owl = add("faunel:owl", {3, 7, 0});
  world.wait(20);
  const Vec3 perch = owl.object.pos();
  // The topmost leaves are at 5 and reach half a node higher, to 5.5.
  EXPECT_NEAR(perch.y, 5.5, 0.1);
  world.wait(10);
  EXPECT_LT(distance(owl.object.pos(), perch), 0.1);
}

TEST_F(WildTest, FliersLeaveTheWaterByAir) {
  ann->set_pos({12, 0.5, 0});
  room(7, 5, "default:glass");
  fill({-6, -4, -6}, {6, 0, 6}, "default:water_source");
  for (const char* const kind : {"faunel:song_bird", "faunel:bat", "faunel:owl"}) {
    for (int i = 0; i < 4; ++i) add(kind, {0, -2, 0});
    world.wait(60);
    EXPECT_EQ(world->objects.entities(kind).size(), 4u) << kind;
  }
}

TEST_F(WildTest, DartFrogsArePoisonous) {
  Animal& frog = add("faunel:frog", {2, 0.5, 0});
  frog.set_mesh(3);
  world.wait(0.2);
  ann->set_pos(frog.object.pos() + Vec3{1.5, 0, 0});
  ann.left(frog.object);
  world.wait(6);
  EXPECT_EQ(ann->hp(), 17);
}

TEST_F(WildTest, TheBookRemembersWhomItsOwnerMet) {
  std::vector<std::string> names;
  for (const EntityDef& def : world->content.entities())
    if (def.is<Animal>()) names.push_back(def.name);
  ASSERT_EQ(names.size(), 18u);
  ann.hold("faunel:libri_faunel");
  for (const std::string& name : names) {
    Animal& animal = add(name);
    use(ann, animal);
    animal.object.remove();
  }
  const auto buttons = [&] {
    const std::string form = ann.clients().form(*ann).text;
    int count = 0;
    // Stepping on by one after a match keeps find from returning the same button forever.
    for (size_t at = 0; (at = form.find(";4,1;btn_", at)) != form.npos; ++at) ++count;
    return count;
  };
  const auto read = [&] {
    ann.right({0, 0, 0});
    std::vector<int> pages{buttons()};
    for (int i = 0; i < 2; ++i) {
      EXPECT_TRUE(ann.clients().submit(*ann, {{"btn_next", ""}}));
      pages.push_back(buttons());
    }
    return pages;
  };
  // 4 + 8 + 6 makes 18, one button for each animal met.
  EXPECT_EQ(read(), (std::vector{4, 8, 6}));
  EXPECT_EQ(ann.clients().form(*ann).text.find("btn_next"), std::string::npos) << "there is no fourth page";
  // The letter size follows the scale, 24 at first and 24 * 0.5 = 12 later. A scale sent along
  // with a button press must be ignored, and so must one that isn't a number.
  ann.clients().submit_raw(*ann, "faunel:libri_home_3", {{"btn_next", ""}, {"drp_font_scale", "0.25"}});
  ann.right({0, 0, 0});
  EXPECT_NE(ann.clients().form(*ann).text.find("size=24 "), std::string::npos) << "a press changes no letters";
  EXPECT_TRUE(ann.clients().submit(*ann, {{"drp_font_scale", "0.5"}}));
  ann.clients().submit_raw(*ann, "faunel:libri_home_3", {{"drp_font_scale", "many"}});
  ann.clients().close(*ann);

  Inventory& craft = *ann->inventory();
  craft.set_stack("craft", 4, ann->wielded_item());
  craft.set_stack("craft", 5, "default:book");
  // Empties the hand, so that the count of 2 below is the copy and the original given back from
  // the grid.
  ann.hold({});
  const Taken taken =
      ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 1, 1);
  EXPECT_TRUE(taken) << taken.reason;
  EXPECT_EQ(ann.count("faunel:libri_faunel"), 2);
  for (int slot = 1; slot <= 2; ++slot) {
    ann->wield_slot = slot;
    EXPECT_EQ(read(), (std::vector{4, 8, 6}));
    ann.clients().close(*ann);
  }
  restart();
  ann.right({0, 0, 0});
  EXPECT_NE(ann.clients().form(*ann).text.find("size=12 "), std::string::npos);
  world.wait(5);  // the pages turn
}

}  // namespace
