// Dragons in the bag.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

class BinderTest : public testing::Test {
 protected:
  // Sets the fields that the descriptions below show, then lets the server run briefly before the
  // first click.
  Dragon& dragon(const std::string& owner = "ann") {
    Dragon& self = *world->objects.add_entity({3, 0.5, 0}, "wyrmhold:fire_dragon").entity<Dragon>();
    if (!owner.empty()) self.set_owner(owner);
    self.order = "stay";
    self.nametag = "Ash";
    self.texture_no = 4;
    self.age = 75.5;
    world.wait(0.1);
    return self;
  }
  /// A click of whoever holds a binder: into the air, on a dragon, or on the ground.
  ItemStack click(TestPlayer& who, const Pointed& at = {}) {
    // The item is read again after the click, because the handler may have replaced it.
    who.clients().right_click(*who, at);
    return who->wielded_item();
  }
  ItemStack click(TestPlayer& who, Creature& self) { return click(who, Pointed::object(self.object)); }
  // `above` is y 1, and the binder adds three to it, so a dragon let out here starts at (2, 4, 2).
  ItemStack release(TestPlayer& who) { return click(who, Pointed::node({2, 0, 2}, {2, 1, 2})); }
  // Without colour codes and line breaks, so a description can be compared as one line.
  std::string shown(const ItemStack& binder) {
    return replace_all(strip_escapes(binder.description(world->content)), "\n", " / ");
  }
  std::vector<ObjectRef> dragons() { return world->objects.entities("wyrmhold:fire_dragon"); }

  // With ranges this short a dragon soon falls asleep when the players leave, and no wild
  // creatures join in.
  TestWorld world{
      {.packages = all_packages(),
       .settings = {{"active_block_range", "2"}, {"loaded_block_range", "2"}, {"critterkit_spawn", "false"}}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
};

TEST_F(BinderTest, CarriesADragonAndCallsIt) {
  const std::string id = dragon().dragon_id;
  ann.hold("wyrmhold:dragonbinder");
  bob.hold("wyrmhold:dragonbinder");
  Dragon& ash = *dragons()[0].entity<Dragon>();
  click(bob, ash);
  // Bob was refused as a stranger; with a rider on it even the owner is.
  ash.rider = bob->ref();
  click(ann, ash);
  EXPECT_EQ(dragons().size(), 1u) << "another's, or ridden";
  ash.rider = {};
  ann->held.sneak = true;
  EXPECT_EQ(click(ann).meta().get_int("stored_aging"), 1);
  // With sneak held, the next click would switch the aging back instead of taking the dragon in.
  ann->held.sneak = false;
  ItemStack full = click(ann, ash);
  EXPECT_EQ(shown(full), "Dragonbinder / Fire Dragon / Ash / 75 / Red");
  // The dragon was taken a moment ago but its object can still be clicked; Bob's binder must come
  // out of that untouched.
  EXPECT_EQ(click(bob, ash), ItemStack("wyrmhold:dragonbinder")) << "in the same moment";
  world.wait(1);
  ASSERT_EQ(dragons().size(), 0u);
  EXPECT_EQ(click(ann), full);

  // Out again, with half of the time that it was inside on its back.
  full.meta().set_int("timestamp", world->clock->wall_time() - 2400);
  ann.hold(full);
  EXPECT_EQ(shown(release(ann)), "Dragonbinder / Fire Dragon / Ash");
  ASSERT_EQ(dragons().size(), 1u);
  Dragon& out = *dragons()[0].entity<Dragon>();
  EXPECT_EQ(out.object.pos(), Vec3(2, 4, 2));
  EXPECT_EQ(out.dragon_id + " " + out.owner + " " + out.nametag, id + " ann Ash");
  // Half of 2400 seconds is 1200, about a whole day, so hardly anything is left on the timer.
  EXPECT_NEAR(out.growth_timer, 0, 5);

  // Whoever holds the binder calls it, from land where nobody is, too.
  bob.hold(ann->wielded_item());
  // Bob holds a copy of the linked binder and isn't the owner, yet the call works for him.
  bob->set_pos({-2, 0.5, -2});
  click(bob);
  EXPECT_EQ(out.object.pos(), bob->pos());
  // The last use of `out`: in the loop the dragon falls asleep and comes back as another object,
  // so it is looked up anew.
  out.age = 90;
  // Both players leave, first to x 300 and then back to 0, each time for long enough that the
  // dragon left behind falls asleep. The call then has to go through its record.
  for (const double x : {300, 0}) {
    ann->set_pos({x, 0.5, 0});
    bob->set_pos({x, 0.5, 0});
    world.wait(40);
    // Throws away earlier messages, so the one counted below is the answer to the call.
    bob.heard();
    click(bob);
    EXPECT_EQ(bob.heard().size(), 1u);
    world.wait(0.5);
    ASSERT_EQ(dragons().size(), 1u);
    EXPECT_LT(distance(dragons()[0].pos(), bob->pos()), 8);
  }
  const ItemStack again = click(bob, *dragons()[0].entity<Dragon>());
  // The timer was near 0 when the age was set to 90, so one day ended before it slept: 91.
  EXPECT_EQ(shown(again), "Dragonbinder / Fire Dragon / Ash / 91 / Red") << "as it fell asleep, with its day";
}

TEST_F(BinderTest, TwoBindersHoldOneDragon) {
  ann.hold("wyrmhold:dragonbinder");
  const ItemStack full = click(ann, dragon());
  const std::string id = full.meta().get("dragon_id");
  // A full copy, `staticdata` included, as if the item had been duplicated.
  bob.hold(full);
  release(ann);
  // Ann's binder has already let the dragon out, so Bob's only loses its content and becomes
  // linked.
  EXPECT_EQ(shown(release(bob)), "Dragonbinder / Fire Dragon / Ash");
  EXPECT_EQ(dragons().size(), 1u);

  // Where none can be added, all stays as it was.
  const ItemStack inside = click(ann, *dragons()[0].entity<Dragon>());
  world.wait(0.1);
  Record& record = *wyrmhold::wyrmhold(*world).record(id);
  // No entity has this kind, so adding it fails after the earlier checks have passed. The real
  // kind is put back below, before the next case.
  const std::string kind = std::exchange(record.kind, "wyrmhold:nobody");
  EXPECT_EQ(release(ann), inside);
  EXPECT_TRUE(wyrmhold::wyrmhold(*world).record(id)->stored_in_item);
  record.kind = kind;
  // Protects everything from Ann but nothing from Bob, so the same spot refuses one and serves the
  // other.
  world->hooks.is_protected.wrap([](const auto&, Pos, const std::string& name) { return name == "ann"; });
  EXPECT_EQ(release(ann), inside);
  bob.hold(inside);
  release(bob);
  // Time to fall from y 4 to the ground at 0.5.
  world.wait(2);
  ASSERT_EQ(dragons().size(), 1u);
  EXPECT_EQ(dragons()[0].pos(), Vec3(2, 0.5, 2)) << "it drops to its feet";
}

TEST_F(BinderTest, OddBindersHarmNobody) {
  dragon("");
  ObjectRef wyvern = world->objects.add_entity({-3, 0.5, 0}, "wyrmhold:jungle_wyvern");
  // Owned by Ann, so it is only its kind that keeps it out of the binder.
  wyvern.entity<Wyvern>()->set_owner("ann");
  ann.hold("wyrmhold:dragonbinder");
  click(ann, *dragons()[0].entity<Dragon>());
  click(ann, *wyvern.entity<Wyvern>());
  EXPECT_TRUE(ann->wielded_item().meta().empty()) << "a wild dragon, and no dragon at all";
  // None of these ids has a record, so whatever `staticdata` holds, the click on the ground must
  // empty the binder and not add anything.
  for (const char* const id : {"", "0", "no such one"})
    for (const char* const staticdata : {"", "return {}", "rubbish"}) {
      ItemStack odd("wyrmhold:dragonbinder");
      odd.meta().set("dragon_id", id);
      odd.meta().set("mob", "wyrmhold:jungle_wyvern");
      odd.meta().set("staticdata", staticdata);
      ann.hold(odd);
      click(ann);
      EXPECT_EQ(shown(release(ann)), "Dragonbinder");
      EXPECT_FALSE(ann->wielded_item().meta().has("staticdata"));
    }
  // Still the wild dragon from the beginning and no other.
  EXPECT_EQ(dragons().size(), 1u);
  // The chest takes the click before the binder does, and its form opens.
  world.put({2, 0, 2}, "default:chest");
  release(ann);
  world.wait(0.5);
  EXPECT_TRUE(ann.clients().form_open(*ann));
}

}  // namespace
