/*
 * Tests doors, trapdoors and fence gates in a small test world through what players do: clicking,
 * digging, and using keys. The fixture supplies the world, two players and a fixed cell `pos`, and
 * the tests read back node names, param2 and metadata. Several tests run through a table of cases
 * in that same cell, so a case either overwrites what the one before left or clears it away at its
 * end.
 */
#include "doors/doors.h"

#include "app/packages.h"
#include "engine/server/dropped_item.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

// The old halves are no longer registered by the doors package, so they are added here for the
// conversion test to place. They need nothing but a name.
void add_old_doors(Server& server) {
  for (const char* half : {"_b_1", "_b_2"}) server.content.register_node(":doors:door_wood" + std::string(half), {});
}

class DoorsTest : public testing::Test {
 protected:
  /// `NAME PARAM2`, without the package.
  std::string look_at(Pos pos) {
    // A node "doors:door_wood_a" with param2 1 reads as "door_wood_a 1".
    const Node node = world->world.get_node(pos);
    return fmt::format("{} {}", node.name.substr(node.name.find(':') + 1), node.param2);
  }
  std::string state(Pos pos) { return world->world.meta(pos).get("state"); }
  void look(TestPlayer& who, Vec3 dir) { who.clients().look(*who, dir_yaw(dir), 0); }

  // Must stay ahead of the players and `doors`, which are made from it in order of declaration.
  TestWorld world{
      {.more = add_old_doors, .packages = all_packages(), .only = {"doors", "keys", "creative", "screwdriver"}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  const doors::Doors& doors = world->packages.get<doors::Doors>();
  const Pos pos{2, 1, 0};
};

// Two clicks in a row open and close a door, or the other way round. Going from "_a" to "_c" adds
// 1 to param2 and going back adds 3, modulo 4, so a full round restores the angle; for "_b" and
// "_d" it is the reverse.
TEST_F(DoorsTest, DoorsSwingOnTheirHinge) {
  struct Case {
    std::string_view variant;
    int param2;
    std::string_view state, opened, opened_state, closed, closed_state;  // "" = refused
  };
  // Without a state the name decides, and just "_b" counts as hinged on the right. So "_d" at 3 is
  // taken for a closed left door and opens to "_c" at (3 + 1) % 4 = 0. The last two rows are
  // refused: param2 5 is no plain facedir, and "ajar" is no state.
  for (const Case& c :
       std::initializer_list<Case>{{"_a", 1, "0", "door_wood_c 2", "1", "door_wood_a 1", "0"},
                                   {"_b", 0, "2", "door_wood_d 3", "3", "door_wood_b 0", "2"},
                                   {"_b", 2, "", "door_wood_d 1", "3", "door_wood_b 2", "2"},  // set by a schematic
                                   {"_d", 3, "", "door_wood_c 0", "1", "door_wood_a 3", "0"},
                                   {"_a", 0, "3", "door_wood_b 1", "2", "door_wood_d 0", "3"},  // converted
                                   {"_a", 5, "0", "", "", "", ""},
                                   {"_a", 0, "ajar", "", "", "", ""}}) {
    SCOPED_TRACE(fmt::format("{} {} {}", c.variant, c.param2, c.state));
    world.put(pos, "doors:door_wood" + std::string(c.variant), uint8_t(c.param2));
    world->world.meta(pos).set("state", std::string(c.state));
    // Kept for the refused rows, where neither click may change the node or its state.
    const std::string before = look_at(pos);
    ann.right(pos);
    EXPECT_EQ(look_at(pos), c.opened.empty() ? before : c.opened);
    EXPECT_EQ(state(pos), c.opened.empty() ? c.state : c.opened_state);
    ann.right(pos);
    EXPECT_EQ(look_at(pos), c.closed.empty() ? before : c.closed);
    EXPECT_EQ(state(pos), c.closed.empty() ? c.state : c.closed_state);
  }
}

TEST_F(DoorsTest, ASecondDoorIsHingedOnTheOtherSide) {
  struct Case {
    Vec3 look;
    Pos left;  // seen from the builder
    int facing;
  };
  for (const Case& c : std::initializer_list<Case>{{{0, 0, 1}, {-1, 0, 0}, 0},
                                                   {{1, 0, 0}, {0, 0, 1}, 1},
                                                   {{0, 0, -1}, {1, 0, 0}, 2},
                                                   {{-1, 0, 0}, {0, 0, -1}, 3}}) {
    SCOPED_TRACE(c.facing);
    look(ann, c.look);
    ann.hold({"doors:door_wood", 3});
    // The middle door comes first, then the one on its right, which finds a door on its left and
    // is mirrored. The third goes to the far left, has nothing on its own left and is a plain
    // "_a", although a door stands on its right.
    ann.right(down(pos));
    ann.right(down(pos) - c.left);
    ann.right(down(pos) + c.left);
    EXPECT_EQ(ann->wielded_item().count(), 0);
    EXPECT_EQ(look_at(pos), fmt::format("door_wood_a {}", c.facing));
    EXPECT_EQ(look_at(pos + c.left), fmt::format("door_wood_a {}", c.facing));
    EXPECT_EQ(look_at(pos - c.left), fmt::format("door_wood_b {}", c.facing));
    EXPECT_EQ(look_at(up(pos)), fmt::format("hidden {}", c.facing));
    // Above the mirrored door the hidden half is a quarter back: for facing 0 it is 3.
    EXPECT_EQ(look_at(up(pos - c.left)), fmt::format("hidden {}", (c.facing + 3) % 4));
    EXPECT_EQ(state(pos - c.left), "2");
    // Clears the row for the next case and shows that taking the lower half away takes the upper
    // one too.
    for (const Pos at : {pos, pos + c.left, pos - c.left}) {
      world->world.remove_node(at);
      EXPECT_EQ(world.node(up(at)), "air");
    }
  }
}

TEST_F(DoorsTest, DoorsNeedRoomAndPermission) {
  struct Case {
    std::string_view at, above;
    Pos guarded;
    bool stands;
  };
  // Far from both door cells, so nothing is protected in these rows.
  const Pos nowhere{0, 99, 0};
  Pos guarded;
  // Holds `guarded` by reference, so each case changes the answer by assigning to it.
  world->hooks.is_protected = [&](Pos at, const std::string&) { return at == guarded; };
  // Grass gives way to the door, a stone above leaves no room, and protection of either cell alone
  // is enough to refuse.
  for (const Case& c : std::initializer_list<Case>{{"default:grass_1", "air", nowhere, true},
                                                   {"air", "default:stone", nowhere, false},
                                                   {"air", "air", pos, false},
                                                   {"air", "air", up(pos), false}}) {
    SCOPED_TRACE(fmt::format("{} {} {}", c.at, c.above, pos_text(c.guarded)));
    world.put(pos, c.at);
    world.put(up(pos), c.above);
    guarded = c.guarded;
    ann.hold({"doors:door_wood", 2});
    // With air at `pos` the ground below is clicked and the door goes on top; the grass is clicked
    // directly.
    ann.right(c.at == "air" ? down(pos) : pos);
    EXPECT_EQ(world.node(pos), c.stands ? "doors:door_wood_a" : c.at);
    EXPECT_EQ(ann->wielded_item().count(), c.stands ? 1 : 2);
    world->world.remove_node(pos);
  }
}

// Digging and plain removal must both take the upper half, so that sand resting on it comes down
// two cells to where the door stood. The screwdriver must leave the door as it is.
TEST_F(DoorsTest, ADoorGoesWhole) {
  for (const bool dug : {true, false}) {
    world.put(pos, "doors:door_wood_d", 3);
    world.put(up(pos), "doors:hidden");
    world.put(up(pos, 2), "default:sand");
    ann.hold("screwdriver:screwdriver");
    ann.left(pos);
    EXPECT_EQ(look_at(pos), "door_wood_d 3");
    ann.hold({});
    if (dug) {
      EXPECT_TRUE(ann.dig(pos));
      // The whole door gives a single item, as the upper half drops nothing.
      EXPECT_EQ(ann.count("doors:door_wood"), 1);
    } else {
      world->world.remove_node(pos);  // as fire does
    }
    world.wait(1);
    EXPECT_EQ(world.node(pos), "default:sand");
    EXPECT_EQ(world.node(up(pos)), "air");
  }
}

// One story for a locked door and a locked trapdoor: the owner gets in, a stranger and a call
// without a player do not, and a key cut by the owner lets the stranger in.
TEST_F(DoorsTest, LocksOpenForOwnersAndTheirKeys) {
  struct Case {
    std::string_view item, closed, open, refusal, key;
  };
  for (const Case& c :
       std::initializer_list<Case>{{"doors:door_steel", "doors:door_steel_a", "doors:door_steel_c",
                                    "You do not own this locked door.", "Key to ann's Steel Door"},
                                   {"doors:trapdoor_steel", "doors:trapdoor_steel", "doors:trapdoor_steel_open",
                                    "You do not own this trapdoor.", "Key to ann's Steel Trapdoor"}}) {
    SCOPED_TRACE(c.item);
    // Tells whether a right click opened it, and has the owner close it again, so that each check
    // starts from closed. This empties the owner's hand.
    const auto opens = [&](TestPlayer& who, bool sneak = false) {
      who->held.sneak = sneak;
      who.right(pos);
      who->held = {};
      const bool open = world.node(pos) == c.open;
      if (open) {
        ann.hold({});
        ann.right(pos);
      }
      EXPECT_EQ(world.node(pos), c.closed);
      return open;
    };
    look(ann, {0, 0, 1});
    ann.hold(ItemStack(c.item));
    ann.right(down(pos));
    EXPECT_TRUE(strip_escapes(world->world.meta(pos).get("infotext")).ends_with("\nOwned by ann"));
    EXPECT_TRUE(opens(ann));
    EXPECT_FALSE(opens(bob));
    EXPECT_FALSE(doors.get(pos)->toggle());

    bob.hold("keys:skeleton_key");
    // Drops earlier messages, so that the refusal is the sole one compared below.
    bob.heard();
    bob.left(pos);
    EXPECT_EQ(bob.heard(), std::vector{std::string(c.refusal)});
    EXPECT_EQ(bob->wielded_item().name(), "keys:skeleton_key");
    ann.hold({"keys:skeleton_key", 2});
    // From a stack of two the first key goes to the inventory, which makes two of them there with
    // the one in hand.
    ann.left(pos);
    ann.left(pos);  // the last one becomes the key
    const ItemStack key = ann->wielded_item();
    EXPECT_EQ(strip_escapes(key.meta().get("description")), c.key);
    EXPECT_EQ(key.meta().get("secret").size(), 16u);
    EXPECT_TRUE(ann->inventory()->contains("main", ItemStack(key.name(), 2)));

    // Same item with another secret: the secret has to match, not just the kind of key.
    ItemStack wrong = key;
    wrong.meta().set("secret", "0123456789abcdef");
    bob.hold(wrong);
    EXPECT_FALSE(opens(bob));
    EXPECT_FALSE(opens(bob, true));
    EXPECT_FALSE(bob.dig(pos));
    bob.hold(key);
    EXPECT_TRUE(opens(bob));
    EXPECT_TRUE(opens(bob, true));
    // Without an owner a call that names no player is let through. `open` on an open door returns
    // false, since nothing changed.
    world->world.meta(pos).set("owner", "");
    EXPECT_TRUE(doors.get(pos)->open());
    EXPECT_FALSE(doors.get(pos)->open());
    EXPECT_TRUE(doors.get(pos)->close());

    // The owner is now empty, so the stranger is kept out just because the old field is moved over
    // before the check.
    world->world.meta(pos).set("doors_owner", "ann");  // as older worlds had it
    bob.hold({});
    EXPECT_FALSE(opens(bob));
    EXPECT_EQ(world->world.meta(pos).get("owner"), "ann");
    EXPECT_EQ(world->world.meta(pos).get("doors_owner"), "");
    world->world.remove_node(pos);
    ann->inventory()->set_list("main", std::vector<ItemStack>(32));
  }
}

TEST_F(DoorsTest, TrapdoorsAndGates) {
  world.put(pos, "doors:trapdoor_open", 2);
  ann.right(pos);
  EXPECT_EQ(look_at(pos), "trapdoor 2");
  ann.right(pos);
  ann.dig(pos);
  EXPECT_EQ(ann.count("doors:trapdoor"), 1);

  world.put(pos, "doors:gate_wood_closed", 1);
  // Empties the list of effects, so that the last one afterwards comes from this click.
  world->take_effects();
  ann.right(pos);
  EXPECT_EQ(look_at(pos), "gate_wood_open 1");
  EXPECT_TRUE(world->take_effects().back().line.starts_with("sound doors_fencegate_open gain=0.15"));
  // Gates are in neither set of registered names, so they have no `DoorObject`.
  EXPECT_FALSE(doors.get(pos));
  ann.right(pos);
  EXPECT_EQ(look_at(pos), "gate_wood_closed 1");
}

TEST_F(DoorsTest, OldDoorsAreConverted) {
  struct Case {
    std::string_view node;
    int right;
    std::string_view becomes, state, above;
  };
  // With param2 1, the first half keeps 1 for its hidden node and the second gets (1 + 3) % 4 = 0.
  for (const Case& c : std::initializer_list<Case>{{"_b_1", 0, "door_wood_a 1", "0", "hidden 1"},
                                                   {"_b_1", 1, "door_wood_a 1", "3", "hidden 1"},
                                                   {"_b_2", 0, "door_wood_b 1", "1", "hidden 0"},
                                                   {"_b_2", 1, "door_wood_b 1", "2", "hidden 0"}}) {
    SCOPED_TRACE(fmt::format("{} {}", c.node, c.right));
    world.put(pos, "doors:door_wood" + std::string(c.node), 1);
    world->world.meta(pos).set_int("right", c.right);
    // Runs the conversion by hand on the node just placed, found by the name it was registered
    // under.
    for (const LoadModifier& modifier : world->content.load_modifiers())
      if (modifier.name == "doors:replace_doors_door_wood") modifier.action(pos, world->world.get_node(pos), 0);
    EXPECT_EQ(look_at(pos), c.becomes);
    EXPECT_EQ(state(pos), c.state);
    EXPECT_EQ(look_at(up(pos)), c.above);
  }
}

}  // namespace
