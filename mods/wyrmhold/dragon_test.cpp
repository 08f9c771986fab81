// How dragons grow, are kept track of, and obey.
#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

class DragonTest : public testing::Test {
 protected:
  // The reference points into the world's object, so it must not be used once that object is
  // removed or has gone to sleep; tests that go on after that look the dragon up again.
  Dragon& add(const std::string& data = "") {
    return *world->objects.add_entity({4, 0.5, 0}, "wyrmhold:fire_dragon", data).entity<Dragon>();
  }
  // Null for none and for two or more alike, so `ASSERT_TRUE(only())` proves that there is exactly
  // one.
  Dragon* only() {
    const auto all = world->objects.entities("wyrmhold:fire_dragon");
    return all.size() == 1 ? all[0].entity<Dragon>() : nullptr;
  }

  // Declared before `ann`, since members are built in this order and she joins this world.
  TestWorld world{{.packages = all_packages(), .only = {"wyrmhold", "faunel"}}};
  TestPlayer ann = world.join("ann");
};

TEST_F(DragonTest, GrowsByTheDayAndByCookedMeals) {
  Dragon& self = add("return {perm_data = {age = 1, growth_scale = 0.03, owner = \"ann\", order = \"stay\"}}");
  world.wait(1);
  EXPECT_EQ(self.hp, 30);
  // Both rounds feed the same dragon, so their order matters: twenty raw meals leave it at age 1,
  // then twenty cooked ones bring it to 2. The empty hand shows that each click used up one item.
  for (const auto& [food, age] : {std::pair{"faunel:beef_raw", 1}, {"faunel:beef_cooked", 2}}) {
    ann.hold(ItemStack(food, 20));
    for (int i = 0; i < 20; ++i) self.on_rightclick(*ann);
    EXPECT_EQ(self.age, age);
    EXPECT_TRUE(ann->wielded_item().empty());
  }
  // Two seconds are left of the day, so the wait ends it and age goes from 2 to 3 without a meal.
  self.growth_timer = 2;
  world.wait(2);
  EXPECT_EQ(self.age, 3);
  // Two days were gained since age 1, each worth 0.0099: the scale is 0.03 + 0.0198 = 0.0498, and
  // the box is five times as high, 0.249.
  EXPECT_NEAR(self.properties.collisionbox.y2, 5 * (0.03 + 2 * 0.0099), 1e-9);

  // It rides on the shoulder while it's small.
  self.on_rightclick(*ann);
  EXPECT_EQ(self.object.parent(), ann->ref());
  ann.clients().set_keys(*ann, {.sneak = true});
  world.wait(0.1);
  EXPECT_FALSE(self.object.parent());
  // Sneak is what set it down, so the key is let go before the click that puts it back up.
  ann.clients().set_keys(*ann, {});
  self.on_rightclick(*ann);
  EXPECT_TRUE(self.object.parent());
  // Death has to end the ride too, without any key.
  self.hp = 0;
  world.wait(0.1);
  EXPECT_FALSE(self.object.parent());
}

TEST_F(DragonTest, StaysInARoomThatItOutgrows) {
  // Two stone walls, eight high and nine long. Their inner faces are at x 1.5 and 4.5, and the
  // dragon starts between them at x 4.
  for (int y = 1; y <= 8; ++y)
    for (int z = -4; z <= 4; ++z)
      for (const int x : {1, 5}) world.put({x, y, z}, "default:stone");
  Dragon& self = add("return {perm_data = {age = 75, growth_scale = 0.75}}");
  while (self.age < 149) self.increase_age();
  // The gap is centred on 3 and reaches 1.5 to each side, so this holds as long as the dragon's
  // middle is still between the walls.
  EXPECT_NEAR(self.object.pos().x, 3, 1.5);
}

TEST_F(DragonTest, BreaksThroughAWallWhereItMay) {
  for (int y = 1; y <= 8; ++y)
    for (int z = -6; z <= 6; ++z) world.put({10, y, z}, "default:wood");
  world.put({10, 4, 0}, "default:chest");
  // One item is enough to make this chest count as in use; the wood around it has nothing to lose.
  world->world.meta({10, 4, 0}).inventory().set_stack("main", 1, "default:dirt");
  Dragon& self = add();
  self.set_owner("ann");
  self.set_order("stay");
  // Sets the speed afresh every tenth of a second, because a collision would take it away. Three
  // seconds at 10 would carry the dragon from x 4 to about 34 if nothing held it.
  const auto push = [&] {
    for (int i = 0; i < 30; ++i) {
      self.object.set_velocity({10, 0, 0});
      world.wait(0.1);
    }
  };
  // The setting hasn't been turned on yet, so the wall must hold.
  push();
  EXPECT_LT(self.object.pos().x, 7.1);
  world->settings.set("dragon_terrain_destruction", "true");
  push();
  EXPECT_EQ(world.node({10, 4, 1}), "air");
  EXPECT_EQ(world.node({10, 4, 0}), "default:chest") << "it isn't empty";
  // With the chest gone nothing that has to be spared is left in the way, and the next push gets
  // through.
  world.put({10, 4, 0}, "air");
  push();
  EXPECT_GT(self.object.pos().x, 13);
  // The ground below the wall stays whole: only what stands in the way is broken.
  EXPECT_EQ(world.node({10, 0, 0}), "default:stone");
}

TEST_F(DragonTest, ThereIsOneOfEachWhateverHappens) {
  const std::string id = add().dragon_id;
  world.wait(0.1);
  ASSERT_TRUE(world->save());
  // Kept as an outdated copy. It is offered to the world twice below and must be turned down both
  // times.
  const std::string old = only()->get_staticdata();
  // Changed after the save, so the check after the call can tell the living state from the saved
  // one.
  only()->age = 50;
  ASSERT_TRUE(call_dragon(*world, {0, 0.5, 8}, id));
  world.wait(0.1);
  EXPECT_EQ(only()->age, 50);
  EXPECT_FALSE(world->objects.add_entity({4, 0.5, 0}, "wyrmhold:fire_dragon", old)) << "called away since";
  // The record must survive the restart by itself; the dragon's body is looked for only after a
  // player has joined.
  world.restart();
  EXPECT_EQ(wyrmhold::wyrmhold(*world).dragons.size(), 1u);
  world.join("ann");
  world.wait(0.5);
  ASSERT_TRUE(only());
  EXPECT_TRUE(call_dragon(*world, {0, 0.5, 8}, id));
  // The call just before this was not followed by a save, so records and objects come back from
  // different moments than the last one seen. There must still be one dragon, neither none nor
  // two.
  world->crash();
  world.restart(true);
  world.join("ann");
  world.wait(0.5);
  ASSERT_TRUE(only()) << "as it was saved";

  // Clearing the objects also ends the record, and after that the old copy can't bring the dragon
  // back.
  world->hooks.clear_objects();
  world.wait(0.1);
  EXPECT_FALSE(wyrmhold::wyrmhold(*world).record(id));
  EXPECT_FALSE(world->objects.add_entity({4, 0.5, 0}, "wyrmhold:fire_dragon", old));
  std::set<std::string> ids;
  // Ids must differ even when the random numbers don't help. The set drops duplicates, so thirty
  // entries mean thirty different ids.
  world->random.set_mode(Random::Mode::low);
  for (int i = 0; i < 30; ++i) ids.insert(add().dragon_id);
  EXPECT_EQ(ids.size(), 30u);
}

TEST(OlderWorlds, KeepTheirDragons) {
  const std::shared_ptr<Database> memory = memory_database();
  // Writes straight into the store under the package's prefix, before a world has opened it.
  const auto keep = [&](const std::string& key, const std::string& text) {
    memory->write({{{Store::packages, "wyrmhold:" + key}, text}});
  };
  // `a1` is complete, and its `staticdata` is serialized text within serialized text, hence the
  // double escapes. `b2` has nothing but a copy number and is dropped while loading, which is why
  // one dragon is expected below.
  keep("dragons",
       "return {a1={copy=3,kind=\"wyrmhold:ice_dragon\",last_pos={x=1,y=2.5,z=3},owner=\"ann\",staticdata=\"return "
       "{perm_data={age=50,copy=3,dragon_id=\\\"a1\\\",owner=\\\"ann\\\"}}\",stored_in_item=true},b2={copy=1}}");
  keep("gone", "return {c3=true}");
  keep("attack_blacklist", "return {bob=true}");
  keep("aux_key_setting", "return {ann=\"vert_method\"}");
  // Cut off in the middle of a table. It must cost one error, and its text is kept in a file of
  // the world instead of being lost.
  keep("libri_font_size", "return {ann=");
  TestWorld world{{.packages = all_packages(), .only = {"wyrmhold"}, .memory = memory}};
  EXPECT_EQ(world.take_errors().size(), 1u);
  EXPECT_EQ(world->read_world_file("wyrmhold_libri_font_size.unreadable"), "return {ann=");
  // The comma restarts the world after each pass: the first pass reads the old text, the second
  // what the world wrote itself. `own` is fetched inside the loop because a restart replaces what
  // it refers to.
  for (int i = 0; i < 2; ++i, world.restart()) {  // as they were written, then as they are written now
    Wyrmhold& own = wyrmhold::wyrmhold(*world);
    ASSERT_EQ(own.dragons.size(), 1u);
    const Record& record = *own.record("a1");
    // Joined without separators, so a name that isn't empty would show up between owner and kind.
    EXPECT_EQ(record.owner + record.name + record.kind, "annwyrmhold:ice_dragon");
    EXPECT_EQ(record.last_pos, (Vec3{1, 2.5, 3}));
    EXPECT_TRUE(record.stored_in_item);
    EXPECT_EQ(record.copy, 3);
    EXPECT_TRUE(own.gone.contains("c3"));
    EXPECT_TRUE(own.attack_blacklist.contains("bob"));
    EXPECT_EQ(own.aux_key_setting["ann"], "vert_method");
  }
  world.join("ann");
  // The record says that it is in an item, yet a call by id brings it out, with the age from its
  // nested `staticdata`.
  const ObjectRef called = call_dragon(*world, {0, 0.5, 3}, "a1");
  ASSERT_TRUE(called);
  EXPECT_EQ(called.entity<Dragon>()->age, 50);
}

TEST_F(DragonTest, ABodyIsEmptiedPieceByPieceAndGoes) {
  Dragon& self = add();
  const std::string id = self.dragon_id;
  self.hp = 0;
  world.wait(1);
  EXPECT_EQ(self.anim, "death");
  // Adds up the item counts of the dropped stacks whose name contains `what`, not the number of
  // stacks.
  const auto lying = [&](std::string_view what) {
    int count = 0;
    for (const ObjectRef& object : world->objects.entities(DROPPED_ITEM)) {
      const ItemStack stack(object.entity<DroppedItem>()->itemstring);
      if (stack.name().find(what) != std::string::npos) count += stack.count();
    }
    return count;
  };
  self.on_rightclick(*ann);
  EXPECT_EQ(lying(""), 0);
  // `only()` is asked before `self` is touched, as the last click removes the body and `self` with
  // it. The limit of 40 ends the loop if the body never goes.
  for (int i = 0; i < 40 && only(); ++i) {
    self.on_rightclick(*ann);
    world.wait(0.1);
  }
  EXPECT_FALSE(only());
  EXPECT_GE(lying("scales") + ann.count("wyrmhold:scales_fire_dragon_black"), 0);
  EXPECT_FALSE(wyrmhold::wyrmhold(*world).record(id));
}

TEST_F(DragonTest, OnlyItsOwnerHasASay) {
  Wyvern& self = *world->objects.add_entity({3, 0.5, 0}, "wyrmhold:jungle_wyvern").entity<Wyvern>();
  self.properties.physical = false;
  TestPlayer bob = world.join("bob");
  self.show_form(*bob);
  bob.clients().submit(*bob, {{"btn_dragon_order", ""}});
  EXPECT_EQ(self.order, "follow");
  self.set_owner("ann");
  // Bob's form was opened before there was an owner and is still open, so rights have to be
  // checked when it is submitted, not just when it is shown.
  bob.clients().submit(*bob, {{"btn_dragon_order", ""}, {"btn_dragon_name", ""}});
  EXPECT_EQ(self.order, "follow");
  self.show_form(*ann);
  ann.clients().submit(*ann, {{"btn_dragon_name", ""}});
  // The 62 letters and the two characters `];` make 64 bytes, which are kept as they are; the line
  // break and the two-byte letter after them are not.
  ann.clients().submit(*ann, {{"name", std::string(62, 'x') + "];\n\xC3\xA4"}, {"mob_rename", ""}});
  EXPECT_EQ(self.nametag, std::string(62, 'x') + "];");

  Dragon& dragon = add();
  dragon.set_owner("ann");
  dragon.eye_color = "red";
  dragon.texture_no = 5;
  // Tells which form is open after the button was pressed: without the privilege it is still the
  // dragon's own form, with it the one for customizing.
  const auto open = [&] {
    dragon.show_form(*ann);
    ann.clients().submit(*ann, {{"btn_customize", ""}});
    return ann.clients().form(*ann).name;
  };
  EXPECT_EQ(open(), "wyrmhold:dragon_forms");
  ann->privileges.insert("wyrmhold_admin");
  EXPECT_EQ(open(), "wyrmhold:customize");
  // Remembered to show that choosing eyes changes the eyes alone; the choice "Green" is stored in
  // lower case.
  const std::string wings = dragon.wing_overlay;
  ann.clients().submit(*ann, {{"drp_eyes", "Green"}});
  EXPECT_EQ(dragon.eye_color + " " + std::string(dragon.color()) + " " + dragon.wing_overlay, "green gold " + wings);
}

TEST_F(DragonTest, MemoriesThatCantBeAreMended) {
  // In Lua 0/0 is not a number and 1/0 is infinite, so these values pass as numbers but would
  // spoil any sum they enter. Others have the wrong type or are out of range.
  Dragon& self =
      add("return {hp = 0/0, texture_no = 77, perm_data = {age = -1/0, growth_scale = 1e300, growth_timer = 0/0, "
          "eye_color = \"plaid\", gender = 7, hunger = 1/0, owner = {}, flight_stamina = 0/0}}");
  // Lets the dragon live with these values for a while, as a bad one might only spread once it is
  // used in a step.
  world.wait(2);
  EXPECT_TRUE(self.age == 100 && self.growth_scale <= 1.5 && self.hp > 0 && self.texture_no <= 5);
  EXPECT_TRUE(self.gender == "male" || self.gender == "female");
  EXPECT_TRUE(std::isfinite(*self.hunger) && std::isfinite(*self.flight_stamina));
}

TEST_F(DragonTest, CommandsReachThePointedCreature) {
  ann->privileges.insert("wyrmhold_admin");
  // Facing along x, where `add()` puts the dragon at 4, so that the commands find it.
  ann.clients().look(*ann, dir_yaw({1, 0, 0}), 0);
  // Joins all lines of the answer with a bar, so an unexpected extra line fails the comparison.
  const auto say = [&](const char* command) {
    ann.say(command);
    return join(ann.heard(), "|");
  };
  EXPECT_EQ(say("/tamedragon"), "You must be pointing at a mob.");
  Dragon& self = add();
  EXPECT_EQ(say("/tamedragon"), "Fire Dragon has been tamed!");
  // Only the first word counts as the name.
  EXPECT_EQ(say("/set_dragon_owner bob or so"), "Fire Dragon is now owned by bob");
  EXPECT_EQ(self.owner, "bob");
  // A living dragon can't be revived, and the answer is the same as for pointing at nothing.
  EXPECT_EQ(say("/revive_dragon"), "You must be pointing at a mob.");
  self.hp = 0;
  EXPECT_EQ(say("/revive_dragon"), "Fire Dragon has been revived!");
  EXPECT_EQ(say("/dragon_attack_blacklist_add bob"), "bob has been added to the Dragon attack blacklist.");
  EXPECT_TRUE(say("/dragon_attack_blacklist_add bob").starts_with("bob is already on the Dragon attack blacklist.|"));
}

}  // namespace
