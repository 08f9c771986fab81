// Players on dragons and wyverns.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "player_api/player_api.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

// Each test gets its own world with two players on foot. The members depend on their order: world
// before the players who join it, and on_foot after ann, whose looks it records before any ride.
class RidingTest : public testing::Test {
 protected:
  template <class Kind>
  Kind& add(std::string_view name, Vec3 pos = {4, 0.5, 0}) {
    // The name must belong to an entity of this Kind, as the pointer is used at once.
    Kind& self = *world->objects.add_entity(pos, name).entity<Kind>();
    // rides_on throws off a rider who isn't the owner, so without this ann's rides would end in
    // their first step.
    self.set_owner("ann");
    world.wait(0.1);
    return self;
  }
  Dragon& dragon() { return add<Dragon>("wyrmhold:fire_dragon"); }
  // The keys stay held after the call until others are set; that is why the tests release them
  // with empty keys.
  void keys(const TestPlayer& who, Keys held, double seconds) {
    who.clients().set_keys(*who, held);
    world.wait(seconds);
  }
  /// All that a ride changes on a player.
  static std::string looks(const TestPlayer& who) {
    // One line of text, so a single comparison with on_foot shows whether anything of a ride is
    // left on the player.
    const ObjectProperties& is = who->properties();
    const auto wielded = who->hud_flags.find("wielditem");
    std::string text = is.textures.empty() ? "hidden" : is.textures[0];
    text += " " + pos_text(is.visual_size) + " " + number_text(is.collisionbox.y2) + " '" + is.nametag + "'";
    // Three HUD elements are taken off the count, which leaves the gauges.
    text += " eyes " + pos_text(who->eye_offset_first) + " gauges " + std::to_string(who->huds().size() - 3);
    // A missing flag counts as shown, as in take_seat.
    return text + (wielded == who->hud_flags.end() || wielded->second ? " wields" : "");
  }
  size_t visuals() { return world->objects.entities("wyrmhold:mounted_player_visual").size(); }

  TestWorld world{
      {.packages = all_packages(),
       .settings = {{"active_block_range", "4"}, {"loaded_block_range", "6"}, {"critterkit_spawn", "false"}}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  const std::string on_foot = looks(ann);
};

TEST_F(RidingTest, ADragonGoesWhereItsRiderLooks) {
  Dragon& self = dragon();
  attach_player(self, *ann);
  // The look of a rider just seated: no textures, no size, a blank name, the outer view and a
  // gauge for each entry of kGauges.
  EXPECT_EQ(looks(ann), "hidden (0,0,0) 0 ' ' eyes (0,50,-160) gauges 4");
  const auto speed = [&] { return self.object.velocity(); };
  ann.clients().look(*ann, 90, 0);
  // Three seconds, because the dragon turns towards the look bit by bit.
  keys(ann, {.up = true}, 3);
  EXPECT_NEAR(std::hypot(speed().x, speed().z), 12, 0.01);
  EXPECT_NEAR(distance(normalize(speed()), yaw_dir(ann->look_yaw)), 0, 0.05);
  EXPECT_TRUE(self.touching_ground);

  keys(ann, {.jump = true}, 1.5);
  EXPECT_FALSE(self.touching_ground);
  EXPECT_NEAR(speed().y, 12, 0.01);
  keys(ann, {.up = true}, 2);
  EXPECT_NEAR(std::hypot(speed().x, speed().z), 24, 0.01);
  // Exactly 0, since neither jump nor down is held and pitch_fly is off.
  EXPECT_EQ(speed().y, 0);
  keys(ann, {}, 0.5);
  EXPECT_EQ(speed(), Vec3());
  keys(ann, {.down = true}, 0.5);
  EXPECT_NEAR(speed().y, -12, 0.01);
  // Long enough to reach the ground, where holding down turns flight into landing.
  keys(ann, {.down = true}, 5);
  keys(ann, {}, 1);
  EXPECT_TRUE(self.touching_ground);
  EXPECT_EQ(self.anim, "stand");

  // One press, one change; the setting says of what.
  const Vec3 eyes = ann->eye_offset_first;
  // Held for many steps but counted once: from view 3 to view 1, whose eyes are 20 ahead.
  keys(ann, {.aux1 = true}, 1);
  EXPECT_NEAR(ann->eye_offset_first.z, 20, 1e-9);
  EXPECT_EQ(ann->hud_flags["wielditem"], true);
  keys(ann, {}, 0.2);
  keys(ann, {.aux1 = true}, 1);
  // Exact, because the easing of the eye height belongs to view 1.
  EXPECT_EQ(ann->eye_offset_first, Vec3(45, 80, -110));
  EXPECT_NE(ann->eye_offset_first, eyes);
  ann.say("/dragon_mount_settings");
  ann.clients().submit(*ann, {{"btn_pitch_toggle", ""}});
  // Released first, otherwise the latch would not see a new press.
  keys(ann, {}, 0.2);
  keys(ann, {.aux1 = true}, 1);
  EXPECT_TRUE(self.pitch_fly);
}

// Each way of ending a ride runs on a dragon of its own with both players seated, and afterwards
// both must look as they did on foot.
TEST_F(RidingTest, HoweverARideEndsThePlayerIsAsBefore) {
  const auto sneaks = [&](Dragon&) { keys(ann, {.sneak = true}, 0.2); };
  const auto is_sold = [&](Dragon& self) { self.set_owner("bob"); };
  const auto goes = [&](Dragon& self) { self.object.remove(); };
  const auto dies = [&](Dragon& self) { self.hp = 0; };
  const auto cleared = [&](Dragon&) { world->hooks.clear_objects(); };
  // ann moves straight from one creature to the other. bob stays on the dragon without her, so he
  // has to get off by himself.
  const auto sits_elsewhere = [&](Dragon&) {
    attach_player(add<Wyvern>("wyrmhold:jungle_wyvern", {8, 0.5, 0}), *ann);
    keys(bob, {.sneak = true}, 0.2);
  };
  const std::function<void(Dragon&)> ends[] = {sneaks, is_sold, goes, dies, cleared, sits_elsewhere};
  for (const auto& end : ends) {
    SCOPED_TRACE(&end - ends);
    Dragon& self = dragon();
    // Some endings remove the dragon, after which self must not be touched; the reference can
    // still be asked.
    const ObjectRef ref = self.object;
    attach_player(self, *ann);
    attach_passenger(self, *bob);
    world.wait(0.5);
    ASSERT_EQ(visuals(), 2u);
    ASSERT_NE(looks(bob), on_foot);
    end(self);
    world.wait(0.3);
    // Only in the last case does ann still ride, now on the wyvern, and has to be taken off before
    // the comparison.
    if (&end == std::end(ends) - 1) {
      EXPECT_TRUE(ann->ref().parent().entity<Wyvern>());
      detach_player(*ann);
    }
    // Releases sneak, which would end the next ride at its start.
    keys(ann, {}, 0.2);
    EXPECT_EQ(looks(ann), on_foot);
    EXPECT_EQ(looks(bob), on_foot);
    EXPECT_FALSE(ann->ref().parent() || bob->ref().parent());
    EXPECT_EQ(visuals(), 0u);
    EXPECT_FALSE(world->packages.get<player_api::PlayerApi>().player_attached["ann"]);
    // A dragon that outlived the ending must have both seats free, and is then cleared away for
    // the next turn.
    if (Dragon* const left = ref.entity<Dragon>()) {
      EXPECT_FALSE(left->rider || left->passenger);
      left->object.remove();
    }
    world.wait(0.1);
  }
}

TEST_F(RidingTest, APassengerRidesWhenTheRiderSaysYes) {
  Dragon& self = dragon();
  const auto ask = [&] { send_passenger_request(self, *bob); };
  const auto answer = [&](const char* button) { ann.clients().submit(*ann, {{button, ""}}); };
  ask();
  EXPECT_FALSE(ann.clients().form_open(*ann)) << "nobody to ask";
  attach_player(self, *ann);
  ask();
  answer("btn_decline_pssngr");
  EXPECT_FALSE(self.passenger);
  // Sent without a new request: the refusal has used up the old one, so accepting now does
  // nothing.
  ann.clients().submit_raw(*ann, "wyrmhold:passenger_request", {{"btn_accept_pssngr", ""}});
  EXPECT_FALSE(self.passenger);
  ask();
  answer("btn_accept_pssngr");
  EXPECT_EQ(self.passenger, bob->ref());
  EXPECT_EQ(looks(bob), looks(ann));

  keys(bob, {.sneak = true}, 0.2);
  EXPECT_EQ(looks(bob), on_foot);
  EXPECT_EQ(self.rider, ann->ref());
  keys(bob, {}, 0.1);
  ask();
  // The rider gets off while the form is open; answer_request then finds that he no longer rides
  // this dragon.
  detach_player(*ann);
  answer("btn_accept_pssngr");
  EXPECT_FALSE(bob->ref().parent()) << "nobody steers";

  attach_player(self, *ann);
  attach_passenger(self, *bob);
  ann.leave();
  world.wait(0.2);
  // Losing the rider clears his place alone; the passenger keeps his seat and can still get off
  // himself.
  EXPECT_EQ(self.passenger, bob->ref()) << "else he would fall";
  keys(bob, {.sneak = true}, 0.2);
  EXPECT_EQ(looks(bob), on_foot);
  world.join("ann");
  EXPECT_EQ(looks(ann), on_foot);
  attach_player(self, *ann);
  // Death frees the place at once, without a step of the world in between.
  ann->set_hp(0);
  EXPECT_FALSE(self.rider);
  world.restart();
}

TEST_F(RidingTest, WhoLeavesInTheAirComesBackOnTheGround) {
  // Of the two places tried below, the one at x 0 is above this stone, whose top is at 9.5; at the
  // other the ground is at 0.5.
  world.put({0, 9, 0}, "default:stone");  // a roof to come down on
  for (const bool crash : {false, true}) {
    for (const Vec3 pos : {Vec3{4, 50, 4}, Vec3{0, 50, 0}}) {
      auto& self = add<Dragon>("wyrmhold:fire_dragon", pos);
      attach_player(self, *ann);
      attach_passenger(self, *bob);
      ASSERT_GT(ann->pos().y, 40);
      // Saved in the middle of the ride, so the stored world has both players high in the air.
      world->save();
      world.restart(crash);
      for (const TestPlayer& one : {world.join("ann"), world.join("bob")}) {
        EXPECT_EQ(one->pos().y, pos.x == 0 ? 9.5 : 0.5) << one->name() << ", crash: " << crash;
        // Time enough for harm from a fall to show; full health means they were put down and
        // didn't drop.
        world.wait(1);
        EXPECT_EQ(one->hp(), 20);
      }
    }
  }
}

TEST_F(RidingTest, AWyvernDivesBitesAndIsBrokenIn) {
  Wyvern& self = add<Wyvern>("wyrmhold:jungle_wyvern");
  attach_player(self, *ann);
  ann.clients().look(*ann, 0, 0);
  keys(ann, {}, 0.5);
  const int health = ann->hp();
  // On the ground dig means a bite, and the rider sits well within its reach.
  keys(ann, {.dig = true}, 1.2);
  EXPECT_EQ(ann->hp(), health) << "never its rider";
  keys(ann, {.jump = true}, 1.5);
  ann.clients().look(*ann, 0, 45);
  // Eight seconds of climbing give the height the dive below needs.
  keys(ann, {.up = true}, 8);
  EXPECT_NEAR(length(self.object.velocity()), 32, 4);
  // Looking down at 45 degrees gives a y of about -0.71, well past the -0.33 from which momentum
  // gathers.
  ann.clients().look(*ann, 0, -45);
  keys(ann, {.up = true, .dig = true}, 1.5);
  EXPECT_EQ(self.anim, "dive");
  keys(ann, {.sneak = true}, 0.2);
  EXPECT_EQ(looks(ann), on_foot);
  self.object.remove();
  keys(ann, {}, 0.1);

  Wyvern& wild = add<Wyvern>("wyrmhold:jungle_wyvern");
  // add made ann the owner; this makes the wyvern wild again.
  wild.owner = "";
  ann->set_hp(20);
  ann->inventory()->set_stack("main", 1, "farming:bread 10");
  attach_player(wild, *ann);
  // Without meat a wild wyvern has thrown its rider off by now, and bread doesn't count.
  world.wait(10.5);
  EXPECT_FALSE(wild.rider) << "no meat";
  wild.order = "stay";
  ann->inventory()->set_stack("main", 1, "critterkit:meat 11");
  attach_player(wild, *ann);
  wild.target = ann->ref();
  // Still wild after 99 seconds and tame two seconds later. Ten of the eleven pieces of meat are
  // gone by then.
  world.wait(99);
  EXPECT_TRUE(wild.wild());
  world.wait(2);
  EXPECT_EQ(wild.owner, "ann");
  EXPECT_EQ(ann.count("critterkit:meat"), 1);
  // Once tame it no longer hunts the player it was after, and he stays in his seat.
  EXPECT_FALSE(wild.target);
  EXPECT_EQ(wild.rider, ann->ref());
}

}  // namespace
