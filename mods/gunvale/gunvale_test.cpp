/*
 * Plays the gun mod through simulated clicks in a small test world and checks what a player could
 * notice: the item in hand, the pack, dropped items, entities, damage and logged explosions. The
 * fixture fixes the random draws and offers helpers that place Ann, fill her pack, click, and turn
 * the outcome into short strings. A test usually arranges the scene, clicks, lets time pass with
 * wait and compares. Order matters, since reading the log also empties it and things left over
 * from one case would count in the next. The settings test builds a world of its own, because
 * settings are handed over when a world is made.
 */
#include "gunvale/gunvale.h"

#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

/// Takes many a shot.
struct Dummy : Entity {
  // The box reaches from 0.5 below its position to 1.5 above, so a dummy placed at a height of 1
  // stands on the ground. With 1000 points it outlives the shots, and the loss can be read off
  // exactly.
  Dummy() {
    properties.physical = true;
    properties.hp_max = 1000;
    properties.collisionbox = {-0.4, -0.5, -0.4, 0.4, 1.5, 0.4};
  }
};

// Fire is switched off whatever the caller passes. The boats are needed by the test in which the
// target sits in one.
TestSetup setup(std::map<std::string, std::string> settings = {}) {
  settings["enable_fire"] = "false";
  return {.more = [](Server& server) { server.content.register_entity("test:dummy", Dummy()); },
          .packages = all_packages(),
          .only = {"gunvale", "boats"},
          .settings = std::move(settings),
          .single_player = true};
}

/// Ann looks north; draws are high, so that nothing hits critically, goes through or teaches anything by chance.
class GunvaleTest : public testing::Test {
 protected:
  GunvaleTest() {
    world->random.set_mode(Random::Mode::high);
    stand({0, 0.5, 0});
  }
  // The yaw is reset each time, so a test that has moved her need not think of it. A positive
  // pitch looks up: the force gun is aimed at the ground with -1.5707.
  void stand(Vec3 pos, double pitch = 0) {
    ann->set_pos(pos);
    ann->set_look_yaw(0);
    ann->look_pitch = pitch;
  }
  // Replaces the whole main list, at most 32 items. The first one lands in the slot she holds, and
  // names are given without their prefix.
  void carry(const std::vector<std::string>& items) {
    std::vector<ItemStack> stacks(32);
    for (size_t i = 0; i < items.size(); ++i) stacks[i] = ItemStack("gunvale:" + items[i]);
    ann->inventory()->set_list("main", stacks);
  }
  /// Puts a loaded weapon into her hand.
  void arm(const std::string& weapon, const std::string& rounds) {
    carry({weapon, rounds});
    // The click starts loading, and the four seconds that follow let the gun run through its
    // loading states. A gun loaded singly receives just one round.
    right();
    world.wait(4);
  }
  void left() { ann.clients().left_click(*ann); }
  void right() { ann.clients().right_click(*ann); }
  ItemStack held() { return ann->wielded_item(); }
  int rounds() { return int(held().meta().get_int("GV_bullets")); }
  std::string pack() {
    std::vector<std::string> items;
    // Starts at slot 2 to leave out the weapon in hand. Cutting eight characters removes
    // "gunvale:", so this suits only items of this mod.
    for (int i = 2; i <= 32; ++i)
      if (const ItemStack& stack = ann->inventory()->get_stack("main", i); !stack.empty())
        items.push_back(fmt::format("{} {}", stack.name().substr(8), stack.count()));
    return join(items, ", ");
  }
  // Stacks of the same item are added up, and the map sorts them by name, so the text does not
  // depend on the order in which things fell.
  std::string lying() {
    std::map<std::string, int> items;
    for (ObjectRef object : world->objects.entities(DROPPED_ITEM)) {
      const ItemStack stack(object.entity<DroppedItem>()->itemstring);
      items[stack.name()] += stack.count();
    }
    std::vector<std::string> all;
    for (const auto& [name, count] : items) all.push_back(fmt::format("{} {}", name, count));
    return join(all, ", ");
  }
  // Removes dropped items, shots and dummies alike, so that a new case starts without them.
  void clear() {
    for (ObjectRef object : world->objects.entities()) object.remove();
  }
  // Taking the lines empties the log, so each call counts only what has exploded since the last
  // one. Tests that begin with a take() throw away older lines.
  int blasts() {
    int count = 0;
    for (const LogLine& line : world->log.take()) count += line.text.starts_with("TNT owned by ");
    return count;
  }

  // The world must stand before Ann, who is made by joining it; members are initialised in the
  // order of their declaration.
  TestWorld world{setup()};
  TestPlayer ann = world.join("ann");
};

// Each row gives the gun, what is in it and the pack, then what one right click should make of
// them. With 5 rounds in a glock17 and 20 in the pack, the 5 go back and 17 are loaded, which
// leaves 8. With 10 in the pack only those 10 are loaded and the old 5 stay behind, so the two are
// not combined. The rows with absurd metadata expect a count too high to be treated as 17, and one
// below zero as none.
TEST_F(GunvaleTest, TheFirstSlotThatFitsIsLoaded) {
  struct Case {
    std::string gun, loaded;
    std::vector<std::string> pack;
    std::string becomes, left;
    double bullets = 0;
  };
  for (const Case& c :
       std::initializer_list<Case>{{"m1991", "", {"45acp 20"}, "45acp 8", "45acp 12"},
                                   {"glock17", "gunvale:9mm", {"45acp 5", "10mm 30"}, "45acp 5", "10mm 30, 9mm 17", 17},
                                   {"glock17", "gunvale:9mm", {"9mm 20"}, "9mm 17", "9mm 8", 5},
                                   {"glock17", "gunvale:9mm", {"9mm 10"}, "9mm 10", "9mm 5", 5},
                                   {"glock17", "gunvale:9mm", {"shell 10"}, "9mm 5", "shell 10", 5},
                                   {"ak47", "", {"726mm 40"}, "762mm 30", "762mm 10"},
                                   {"spas12", "gunvale:shell", {"shell 5"}, "shell 3", "shell 4", 2},
                                   {"spas12", "gunvale:shell", {"shell 5"}, "shell 8", "shell 5", 8},
                                   // Metadata may say anything.
                                   {"glock17", "gunvale:lost", {"9mm 20"}, "9mm 17", "9mm 3", 5},
                                   {"glock17", "gunvale:9mm", {"9mm 17"}, "9mm 17", "9mm 17", 1e15},
                                   {"glock17", "gunvale:9mm", {"9mm 17"}, "9mm 17", "", -1e15}}) {
    SCOPED_TRACE(fmt::format("{} with {} {}", c.gun, c.bullets, c.loaded));
    std::vector<std::string> items = c.pack;
    // The gun goes in front, so the slots of the pack begin behind it.
    items.insert(items.begin(), c.gun);
    carry(items);
    ItemStack gun = held();
    gun.meta().set("GV_ammo_name", c.loaded);
    gun.meta().set_float("GV_bullets", c.bullets);
    // held() returns a copy, so the changed metadata has to be put back into her hand.
    ann.hold(gun);
    right();
    EXPECT_EQ(fmt::format("{} {}", held().meta().get("GV_ammo_name").substr(8), rounds()), c.becomes);
    EXPECT_EQ(pack(), c.left);
    world.wait(2);
    // Whatever states it went through, it must be the bare gun again after two seconds.
    EXPECT_EQ(held().name(), "gunvale:" + c.gun);
  }
}

// All 32 slots are taken. Loading 17 of the 40 rounds of 10mm leaves that slot occupied too, so
// the 17 rounds of 9mm that come out find no place and have to fall to the ground.
TEST_F(GunvaleTest, WhatFindsNoRoomIsNotLost) {
  std::vector<std::string> items(32, "44 150");
  items[0] = "glock17 1 0 {GV_ammo_name=\"gunvale:9mm\",GV_bullets=\"17\"}";
  items[31] = "10mm 40";
  carry(items);
  right();
  EXPECT_EQ(lying(), "gunvale:9mm 17");
  const Pos generator{2, 1, 0};
  world.put(generator, "gunvale:generator");
  world.wait(30);
  ann.left(generator);
  // The generator keeps its ten particles while the pack is full, and hands them over once there
  // is room.
  EXPECT_EQ(world->world.meta(generator).get_int("power_generated"), 10);
  carry({});
  ann.left(generator);
  EXPECT_EQ(ann.count("gunvale:power_particle"), 10);
}

// Three kinds of gun are followed: one with a magazine, one whose case is ejected by hand, and one
// that is empty after a shot.
TEST_F(GunvaleTest, GunsGoThroughTheirStates) {
  carry({"m1991", "45acp 20"});
  right();
  EXPECT_EQ(world->objects.entities("gunvale:mag").size(), 1u);
  // The rounds are in the metadata from the first step of loading on, but no click fires them.
  // Even the last state, the ready gun, still refuses because of the cooldown.
  for (const char* const state : {"_r", "_rr", "_rrr", ""}) {
    EXPECT_EQ(held().name(), "gunvale:m1991" + std::string(state));
    left();  // too early each time
    EXPECT_EQ(rounds(), 8);
    world.wait(0.3);
  }
  left();
  EXPECT_EQ(held().name(), "gunvale:m1991_rld");
  // 65535 divided by a durability near 1000, rounded down.
  EXPECT_EQ(held().wear(), 65);
  EXPECT_EQ(rounds(), 7);

  arm("spas12", "shell 8");
  left();
  world.wait(2);
  // Only one shell is loaded, and the first click has fired it. This second one meets the spent
  // gun, which merely clicks and stays as it is until a right click.
  left();
  EXPECT_EQ(held().name(), "gunvale:spas12_uld");
  right();
  EXPECT_EQ(held().name(), "gunvale:spas12_rld");
  world.wait(0.6);
  EXPECT_EQ(held().name(), "gunvale:spas12");

  arm("rpg", "rocket 1");
  // For this weapon the suffix marks the loaded state, and firing takes it away.
  EXPECT_EQ(held().name(), "gunvale:rpg_rld");
  left();
  EXPECT_EQ(held().name(), "gunvale:rpg");
}

TEST_F(GunvaleTest, AutomaticWeaponsFireForWhoeverMayClick) {
  arm("ak47", "762mm 30");
  ann->held.dig = true;
  world.wait(1);
  // Ten rounds a second, so 20 of the 30 are left.
  EXPECT_EQ(rounds(), 20);
  // The button is still held, but without this privilege no further round may leave the gun.
  ann->privileges.erase("interact");
  world.wait(1);
  EXPECT_EQ(rounds(), 20);
  ann->privileges.insert("interact");
  world.wait(3);
  EXPECT_EQ(rounds(), 0);
  carry({"laser_rifle", "power_particle 100"});
  // The dead do not fire either: with the button held for a second, all 100 particles remain.
  ann->set_hp(0);
  ann->held.dig = true;
  world.wait(1);
  EXPECT_EQ(pack(), "power_particle 100");
}

// A ray does 15 to the body and 26 if tilted by 0.02, which lifts it by 0.16 over the eight nodes
// to Bob. Leaves do not weaken it, while stone stops it.
TEST_F(GunvaleTest, RaysMeetWhatStandsInTheirWay) {
  struct Case {
    std::string_view between;
    int damage;
    double x = 0, pitch = 0;
    bool sits = false;
  };
  TestPlayer bob = world.join("bob");
  bob->properties().hp_max = 100;
  for (const Case& c : std::initializer_list<Case>{{"air", 15},
                                                   {"air", 26, 0, 0.02},
                                                   {"default:leaves", 15},
                                                   {"default:stone", 0},
                                                   {"default:leaves", 15, 0.45},  // stone beside them touches the ray
                                                   {"default:leaves", 0, 0.55},
                                                   {"air", 15, 0, 0, true}}) {
    SCOPED_TRACE(fmt::format("{} x={} pitch={}", c.between, c.x, c.pitch));
    clear();
    for (const int z : {3, 4}) world.put({0, 2, z}, c.between);
    // This stone begins at x = 0.5. A ray at 0.45 may brush it with its side and still does full
    // damage; one at 0.55 runs into it.
    world.put({1, 2, 4}, c.x > 0 ? "default:stone" : "air");
    bob->set_pos({c.x, 0.5, 8});
    // A target attached to a boat has to be hit like one that stands.
    if (c.sits) bob->ref().attach(world->objects.add_entity({0, 0.5, 8}, "boats:boat"));
    // Full health again for each row, so that the loss is that of a single shot.
    bob->set_hp(100);
    stand({c.x, 0.5, 0}, c.pitch);
    carry({"laser_blaster", "power_particle 10"});
    left();
    world.wait(0.5);
    EXPECT_EQ(100 - bob->hp(), c.damage);
  }
}

TEST_F(GunvaleTest, AScopeIsItsHoldersAlone) {
  TestPlayer bob = world.join("bob");
  ann->held.zoom = bob->held.zoom = true;
  const auto scoped = [](TestPlayer& player) {
    int scopes = 0;
    // The scope is found by its picture, whatever number it has among the first nine.
    for (int id = 1; id < 10; ++id)
      if (const HudElement* const hud = player->hud(id)) scopes += hud->text == "gunvale_scopehud.png";
    return scopes;
  };
  // In creative mode even an empty hand zooms, which the last row expects as 15.
  world->hooks.is_creative = [](const std::string&) { return true; };
  // The rifle comes twice, to see that the scope returns after the binoculars have taken it away.
  // Bob holds the zoom key all the while and must not see one.
  for (const auto& [item, zoom] :
       {std::pair("gunvale:awp", 7.5), {"binoculars:binoculars", 10.0}, {"gunvale:awp", 7.5}, {"", 15.0}}) {
    ann.hold(ItemStack(item));
    world.wait(0.1);
    EXPECT_EQ(ann->properties().zoom_fov, zoom) << item;
    EXPECT_EQ(scoped(ann), zoom == 7.5);
    EXPECT_EQ(scoped(bob), 0);
  }
}

TEST_F(GunvaleTest, WhoRunsIntoAShotIsHit) {
  ObjectRef dummy = world->objects.add_entity({0, 1, 20}, "test:dummy");
  carry({"steel_shuriken"});
  left();
  world.wait(0.1);
  // Puts the dummy around the shot in flight: 0.5 above the dummy's position is well inside its
  // box. It is hit although the shot did not move into it from outside.
  dummy.set_pos(world->objects.entities("gunvale:shot_bullet").at(0).pos() - Vec3{0, 0.5, 0});
  world.wait(0.1);
  // Six points once, and the shot is used up.
  EXPECT_EQ(dummy.hp(), 994);
  EXPECT_TRUE(world->objects.entities("gunvale:shot_bullet").empty());
}

TEST_F(GunvaleTest, RidersShootAndThrowFromWhereTheySee) {
  // The offset counts in tenths of a node, so 20 raises the eyes by 2. The three weapons launch
  // from 1.45, 1.6 and 1.5 above the feet, and each has to rise by the same 2.
  ann->eye_offset_first = {0, 20, 5};
  const auto height = [&](std::string_view shot) {
    left();
    return world->objects.entities(shot).at(0).pos().y - 0.5;
  };
  arm("makarov", "9mm 10");
  EXPECT_NEAR(height("gunvale:shot_bullet"), 1.45 + 2, 1e-9);
  carry({"hand_grenade_nopin"});
  EXPECT_NEAR(height("gunvale:grenade"), 1.6 + 2, 1e-9);
  carry({"forcegun", "power_particle 40"});
  EXPECT_NEAR(height("gunvale:forceblast"), 1.5 + 2, 1e-9);
}

TEST_F(GunvaleTest, LeavesMakeAShurikenThinForAMomentOnly) {
  world.put({0, 2, 2}, "default:leaves");
  carry({"steel_shuriken"});
  left();
  const auto thickness = [&] {
    // Each call lets a tenth of a second pass, so the two checks below see two moments of one
    // flight: in the leaves, then behind them.
    world.wait(0.1);
    return world->objects.entities("gunvale:shot_bullet").at(0).properties().collisionbox.x2;
  };
  EXPECT_LT(thickness(), 0.001);
  EXPECT_EQ(thickness(), 0.15);
}

TEST_F(GunvaleTest, ARayHitsEachOfAHerdOnce) {
  // Low draws also make the hits critical, hence 30 points here where the same gun does 15
  // elsewhere.
  world->random.set_mode(Random::Mode::low);  // so that it goes through all of them
  // After two steps it is inside of all three.
  for (const double z : {12.8, 13.0, 13.2}) world->objects.add_entity({0, 1, z}, "test:dummy");
  carry({"laser_blaster", "power_particle 10"});
  left();
  world.wait(0.5);
  // The boxes are 0.8 wide and only 0.2 apart, so the ray is inside of several at once. A second
  // hit on one of them would leave 940.
  for (const ObjectRef& dummy : world->objects.entities("test:dummy")) EXPECT_EQ(dummy.hp(), 970);
}

// Beyond the 22 points that it starts with, the shot gains 6 on the way to the near dummy and 16
// on the way to the far one, about 0.17 and 0.46 seconds of flight at 35 a second.
TEST_F(GunvaleTest, SniperShotsGainOnTheirWay) {
  std::vector<int> damage;
  for (const int far : {5, 40}) {
    ObjectRef dummy = world->objects.add_entity({0, 1, double(far)}, "test:dummy");
    arm("awp", "762mm 10");
    left();
    world.wait(1);
    damage.push_back(1000 - dummy.hp());
    dummy.remove();
  }
  // 18 + 4, and 35 a second, in whole steps and with a little at the start.
  EXPECT_EQ(damage, (std::vector{28, 38}));
}

// One shell sends out nine pellets. An unguarded door must give its wood once and not once for
// each pellet that reaches it, and a guarded one must stay whole.
TEST_F(GunvaleTest, PelletsOpenADoorOnce) {
  const Pos door{0, 1, 4};
  for (const bool guarded : {true, false}) {
    world.put(door, "doors:door_wood_a");
    // The upper half is a node of its own and has to vanish together with the lower one.
    world.put(up(door), "doors:hidden");
    world->hooks.is_protected = [guarded](Pos, const std::string& name) { return guarded && name == "ann"; };
    arm("spas12", "shell 1");
    left();
    EXPECT_EQ(world->objects.entities("gunvale:shot_bullet").size(), 9u);
    world.wait(1.5);
    EXPECT_EQ(world.node(door), guarded ? "doors:door_wood_a" : "air");
    EXPECT_EQ(world.node(up(door)), guarded ? "doors:hidden" : "air");
    EXPECT_EQ(lying(), guarded ? "" : "default:wood 5");
  }
}

// Each kind of glass leaves something else behind: a broken node, shards or fragments. The sand
// above must not stay hanging in the air.
TEST_F(GunvaleTest, GlassBreaksAndWhatStoodOnItFalls) {
  struct Case {
    std::string_view node, becomes, leaves;
  };
  for (const Case& c : std::initializer_list<Case>{{"default:glass", "gunvale:broken_glass", ""},
                                                   {"xpanes:pane_flat", "air", "gunvale:glass_shards 1"},
                                                   {"doors:door_glass_a", "air", "vessels:glass_fragments 5"}}) {
    SCOPED_TRACE(c.node);
    clear();
    world.put({0, 2, 4}, c.node);
    world.put({0, 3, 4}, "default:sand");
    arm("m1991", "45acp 8");
    left();
    world.wait(1);
    EXPECT_EQ(world.node({0, 2, 4}), c.becomes);
    EXPECT_EQ(world.node({0, 3, 4}), "air");
    EXPECT_EQ(lying(), c.leaves);
    // Clears the places where the glass was or the sand may have come down, so that the next row
    // begins with empty nodes.
    world.put({0, 1, 4}, "air");
    world.put({0, 2, 4}, "air");
  }
  world.put({0, 2, 4}, "gunvale:broken_glass");
  // With an empty hand, to show that broken glass can be dug without a tool.
  carry({});
  EXPECT_TRUE(ann.dig({0, 2, 4}));
}

TEST_F(GunvaleTest, RocketsExplodeWhereTheyHitAndBounceOffSteel) {
  const Pos wall{0, 2, 12};
  for (const std::string node : {"default:stone", "default:steelblock"}) {
    world.put(wall, node);
    arm("rpg", "rocket 1");
    world->log.take();
    left();
    // She steps aside, out of the way of the explosion and of a rocket that comes back.
    ann->set_pos({20, 0.5, 0});
    world.wait(0.4);
    const auto flying = world->objects.entities("gunvale:shot_bullet");
    EXPECT_EQ(blasts(), node == "default:stone");
    EXPECT_EQ(world.node(wall), node == "default:stone" ? "air" : node);
    ASSERT_EQ(flying.size(), node == "default:stone" ? 0u : 1u);
    // The rocket turns at 11.35, which is the wall's face at 11.5 less 0.15 for its own size.
    // After 18 nodes of flight in all it has to be at 22.7 - 18 = 4.7.
    for (const ObjectRef& rocket : flying) EXPECT_NEAR(rocket.pos().z, 2 * 11.35 - 18, 0.01);  // no way is lost
    stand({0, 0.5, 0});
  }
  clear();
  arm("rpg", "rocket 1");
  world.put(wall, "default:stone");
  world->log.take();
  left();
  // The shooter leaves while the rocket is in the air, and the explosion must not depend on her
  // being there. Bob joins so that the world has a player.
  ann.leave();
  TestPlayer bob = world.join("bob");
  world.wait(1);
  EXPECT_EQ(blasts(), 1) << "rockets of those who have left explode, too";
}

TEST_F(GunvaleTest, BarrelsSetEachOtherOffOnce) {
  // A block of five by five by five, 125 barrels.
  for (int x = -2; x <= 2; ++x)
    for (int y = 1; y <= 5; ++y)
      for (int z = 10; z <= 14; ++z) world.put({x, y, z}, "gunvale:barrel");
  arm("m1991", "45acp 8");
  world->log.take();
  // Where Ann may not build, her shot must not set off a single barrel.
  world->hooks.is_protected = [](Pos, const std::string& name) { return name == "ann"; };
  left();
  world.wait(1);
  EXPECT_EQ(blasts(), 0);
  world->hooks.is_protected = [](Pos, const std::string&) { return false; };
  left();
  world.wait(3);
  // Exactly one explosion for each barrel: a chain that reached one of them twice would log more.
  EXPECT_EQ(blasts(), 125);
  EXPECT_TRUE(world->world.nodes_in_area({-9, 0, 0}, {9, 9, 20}, "gunvale:barrel").positions.empty());

  // Far from the hole the barrels have left. TNT that is shot does not go off at once: nothing
  // happens for 2.9 seconds, and it explodes within the next half.
  stand({30, 0.5, 0});
  world.put({30, 1, 10}, "default:stone");
  world.put({30, 2, 10}, "tnt:tnt");
  left();
  world.wait(2.9);
  EXPECT_EQ(blasts(), 0);
  world.wait(0.5);
  EXPECT_EQ(blasts(), 1);
}

// The wear travels with the javelin, from the hand through the flight to the dropped item, and so
// adds up over the throws. It comes back 40 times and is gone after the 41st.
TEST_F(GunvaleTest, AJavelinComesBackFortyTimes) {
  world.put({0, 2, 8}, "default:stone");
  ItemStack javelin("gunvale:javelin");
  int throws = 0;
  // The limit of 50 ends the loop if the javelin should fail to wear out.
  for (; !javelin.empty() && throws < 50; ++throws) {
    // Leaves only the item of this throw to be found below.
    clear();
    ann.hold(javelin);
    right();
    EXPECT_TRUE(held().empty());
    world.wait(0.3);
    const auto back = world->objects.entities(DROPPED_ITEM);
    javelin = back.empty() ? ItemStack() : ItemStack(back[0].entity<DroppedItem>()->itemstring);
  }
  EXPECT_EQ(throws, 41);
}

// The time runs from the pulling of the pin, whether the grenade is thrown at once, late or not at
// all. At 9 seconds it is still in her hand when it goes off, and only then does she die.
TEST_F(GunvaleTest, GrenadesGoOffThreeSecondsAfterTheirOwnPin) {
  for (const double thrown_after : {0.0, 1.0, 2.5, 9.0}) {
    SCOPED_TRACE(thrown_after);
    stand({0, 0.5, 0}, 0.5);
    ann->set_hp(20);
    carry({"hand_grenade", "hand_grenade"});
    right();
    world->log.take();
    const double pulled = world->game_time();
    // Waits at most 1.5 seconds here, so that the second pin is pulled while the first grenade is
    // still burning.
    world.wait(std::min(thrown_after, 1.5));
    ann->wield_slot = 2;
    right();  // another one changes nothing
    // The second grenade is taken away before it can add an explosion of its own.
    ann->inventory()->set_stack("main", 2, {});
    ann->wield_slot = 1;
    if (thrown_after < 3) {
      world.wait(std::max(0.0, thrown_after - 1.5));
      left();
      EXPECT_TRUE(held().empty());
    }
    while (world->game_time() < pulled + 2.85) world->step(0.1);
    // Nothing may have happened by 2.85 seconds, and a single step later there must be exactly one
    // explosion.
    EXPECT_EQ(blasts(), 0);
    world->step(0.1);
    EXPECT_EQ(blasts(), 1);
    EXPECT_EQ(ann->dead, thrown_after > 3);
    // Brings her back if she has died, for the next round.
    ann.clients().submit(*ann, {{"respawn", "true"}});
  }
}

TEST_F(GunvaleTest, TheAntiGunBlockKeepsThePeace) {
  // Tries a gun, a throw, a ray and the pin of a grenade, and counts how many worked. The pauses
  // between them let the cooldown run out, which would otherwise refuse as well.
  const auto all_do = [&] {
    int did = 0;
    arm("m1991", "45acp 8");
    left();
    did += rounds() == 7;
    carry({"steel_shuriken"});
    world.wait(1);
    left();
    did += held().empty();
    carry({"laser_blaster", "power_particle 10"});
    world.wait(1);
    left();
    did += pack().empty();
    carry({"hand_grenade"});
    right();
    did += held().name() == "gunvale:hand_grenade_nopin";
    // Takes the live grenade out of her hand before it goes off.
    carry({});
    return did;
  };
  // Ten nodes away on all three axes from her rounded position, a corner of the area that still
  // counts. The second place is eleven away on one axis and lies outside.
  world.put({10, 11, -10}, "gunvale:antigun_block");
  EXPECT_EQ(all_do(), 0);
  world.put({10, 11, -10}, "air");
  world.put({0, 1, -11}, "gunvale:antigun_block");
  EXPECT_EQ(all_do(), 4);
}

TEST_F(GunvaleTest, TheForceGunThrowsItsOwnerUp) {
  carry({"forcegun", "power_particle 40"});
  // Aimed straight down, so the blast hits the ground beneath her and pushes her up, its own
  // shooter included.
  stand({0, 2, 0}, -1.5707);
  left();
  EXPECT_EQ(pack(), "power_particle 15");
  // With 15 particles left the gun refuses, and it takes nothing for the attempt.
  left();
  EXPECT_EQ(pack(), "power_particle 15");
  world.wait(1);
  EXPECT_GT(ann->pos().y, 12);
}

TEST_F(GunvaleTest, AForceBlastPushesWhomItHits) {
  // The near dummy stands where the blast passes within its first step, just after its eyes have
  // opened; the far one is met in an ordinary step. Both have to be pushed alike.
  for (const int far : {5, 20}) {
    ObjectRef dummy = world->objects.add_entity({0, 1, double(far)}, "test:dummy");
    carry({"forcegun", "power_particle 40"});
    left();
    world.wait(0.5);
    EXPECT_EQ(dummy.velocity(), (Vec3{0, 5, 20})) << far;
    dummy.remove();
  }
}

TEST_F(GunvaleTest, AForceBlastIsStrongestAtItsOwnHeight) {
  world.put({0, 2, 10}, "default:stone");
  // The blast bursts at a height of 2, three nodes aside of the dummy. Level gives 0.5 * 2 = 1 and
  // a push of -30. Slightly lower counts as a node, tripled: 3.5 * 2 = 7, so -30 / 7. Slightly
  // higher gives -0.5 * 2 = -1, so 30 upwards.
  for (const auto& [y, falls] : {std::pair(2.0, -30.0), {1.9, -30 / 7.0}, {2.1, 30.0}}) {
    ObjectRef dummy = world->objects.add_entity({3, y, 9.25}, "test:dummy");
    carry({"forcegun", "power_particle 40"});
    left();
    world.wait(0.2);
    EXPECT_NEAR(dummy.velocity().x, 30, 0.01);
    EXPECT_NEAR(dummy.velocity().y, falls, 0.01) << y;
    dummy.remove();
  }
}

TEST_F(GunvaleTest, PracticeMakesBetterShots) {
  // Low draws make each shot teach something, so three shots raise the skill from 100 to 103.
  world->random.set_mode(Random::Mode::low);
  arm("makarov", "9mm 8");
  for (int shot = 0; shot < 3; ++shot) {
    left();
    world.wait(0.5);
  }
  EXPECT_EQ(ann->meta().get_int("handgun_skill"), 103);
  // One skill just above 40 and one at it: the first may lose a point, the second must not sink
  // further.
  ann->meta().set_int("handgun_skill", 41);
  ann->meta().set_int("mp_skill", 40);
  // Throws away what she has been told so far, so that only messages about lost skill are compared
  // below.
  ann.heard();
  world.wait(180);
  EXPECT_EQ(ann->meta().get_int("handgun_skill"), 40);
  EXPECT_EQ(ann->meta().get_int("mp_skill"), 40);
  EXPECT_LT(ann->meta().get_int("smg_skill"), 100);
  // She has never held a submachine gun, and isn't told of it.
  EXPECT_EQ(strip_escapes(join(ann.heard(), "|")), "Handgun skill degraded!");
}

// Numbers that are huge, negative or not numbers at all must neither crash the game nor leave
// anybody at an impossible place.
TEST(GunvaleSettings, AbsurdOnesDoNoHarm) {
  TestWorld world(setup({{"gunvale_bloodyness", "1e12"},
                         {"gunvale_mob_dmg_multiplier", "-3"},
                         {"gunvale_player_dmg_multiplier", "1e300"},
                         {"gunvale_bullet_lifetime", "soon"},
                         {"gunvale_max_gun_efficiency", "nan"},
                         {"gunvale_explosives", "no"}}));
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  ann->set_pos({0, 0.5, 0});
  ann->set_look_yaw(0);
  ann->look_pitch = 0;
  bob->set_pos({0, 0.5, 10});
  ObjectRef dummy = world->objects.add_entity({0, 1, 5}, "test:dummy");
  ann.hold(ItemStack("gunvale:spas12 1 0 {GV_ammo_name=\"gunvale:shell\",GV_bullets=\"8\"}"));
  ann.clients().left_click(*ann);
  world.wait(1);
  // A negative multiplier for mobs must not turn into damage.
  EXPECT_EQ(dummy.hp(), 1000);
  // The dummy stands between Ann and Bob and would catch the next shots.
  dummy.remove();
  ann.hold(ItemStack("gunvale:ak47 1 0 {GV_ammo_name=\"gunvale:762mm\",GV_bullets=\"1e300\"}"));
  ann->held.dig = true;
  world.wait(2);  // more than one of them kills
  EXPECT_TRUE(bob->dead);
  // An enormous multiplier may kill him, but the knockback must leave his position finite.
  EXPECT_TRUE(finite(bob->pos()));
  // With these settings none of the four items may be registered.
  for (const char* const name : {"gunvale:barrel", "gunvale:hand_grenade", "gunvale:rpg", "gunvale:minigun"})
    EXPECT_FALSE(world->content.find(name)) << name;
}

}  // namespace
