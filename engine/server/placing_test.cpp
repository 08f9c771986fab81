/*
 * Tests placing, clicking and punching from the player's side. A TestPlayer holds an item and
 * clicks with `right` or `left`; the tests then read the world, the inventory slot, or what the
 * registered handlers wrote down. Handlers capture the test's local variables by reference, so
 * those are declared before the world. The `Placing` tests share one set of nodes and a player
 * named ann, while the others build worlds with their own handlers.
 */
#include <numbers>

#include "engine/server/test_world.h"

namespace engine {
namespace {

constexpr Pos kUp{0, 1, 0}, kDown{0, -1, 0}, kEast{1, 0, 0}, kWest{-1, 0, 0}, kNorth{0, 0, 1}, kSouth{0, 0, -1};

void register_placeable(Server& server) {
  Content& content = server.content;
  const auto node = [&](std::string_view name, ParamType2 type, Groups groups = {}) {
    content.register_node(name, {.groups = std::move(groups), .paramtype2 = type});
  };
  node("test:facing", ParamType2::facedir);
  node("test:oven", ParamType2::color4dir);
  node("test:plate", ParamType2::colorwallmounted);
  node("test:lamp", ParamType2::wallmounted, "attached_node=1");
  node("test:carpet", ParamType2::none, "attached_node=1");
  // The fixed param2 must win over whatever the direction would give.
  content.register_node("test:crop", {.paramtype2 = ParamType2::meshoptions, .place_param2 = 3});
  // Can be built over, so a click on it replaces it.
  content.register_node("test:grass", {.walkable = false, .buildable_to = true});
  const auto rotating = [&server](ItemStack stack, Actor* placer, const Pointed& at) -> std::optional<ItemStack> {
    return server.rotate_and_place(std::move(stack), placer, at).stack;
  };
  // A thin box and no full cube, so it may go where a player stands.
  content.register_node("test:ladder",
                        {.drawtype = DrawType::nodebox, .node_box = fixed_box({-0.5, -0.5, 0.4, 0.5, 0.5, 0.5})});
  // Its own `on_place` leads to `rotate_and_place` instead of the default.
  content.register_node("test:trunk", {.on_place = rotating, .paramtype2 = ParamType2::facedir});
}

struct Placing : testing::Test {
  // Must stay above `ann`: members are built in this order, and she joins this world.
  TestWorld world{register_placeable};
  TestPlayer ann = world.join();
  const Pos wall{2, 20, 2};

  void SetUp() override {
    ann->set_pos({0, 20, 0});
    ann->set_look_yaw(0);  // along +z
  }
  /// Places against a stone in the air; what came of it, by name and param2.
  std::string place(std::string_view item, Pos face) {
    // Clears the six sides, or a node left by the previous case would take up the cell.
    for (const Pos side : kFaces) world.put(wall + side, "air");
    world.put(wall, "test:stone");
    // Five in hand make a use visible: four left means that one was placed.
    ann.hold(ItemStack(std::string(item), 5));
    ann.right(wall, face);
    const Node node = world->world.get_node(wall + face);
    const bool taken = ann->wielded_item().count() == 4;
    // An item may go only if its node appeared, and must go if it did.
    EXPECT_EQ(taken, node.name == item);
    return taken ? std::to_string(node.param2) : std::string(node.name);
  }
};

TEST_F(Placing, Param2FollowsThePointedFaceOrThePlacer) {
  // Ann stands at (0,20,0) and the wall at (2,20,2). On the top face the cell is 2 away in both x
  // and z, hence the tie; on the east face it is 3 by 2, so x decides and gives 1.
  const struct {
    std::string_view item;
    Pos face;
    std::string param2;
  } cases[] = {{"test:stone", kEast, "0"},  {"test:crop", kUp, "3"},      {"test:facing", kUp, "0"},  // z on a tie
               {"test:facing", kEast, "1"}, {"test:oven", kNorth, "0"},   {"test:plate", kUp, "1"},
               {"test:plate", kDown, "0"},  {"test:plate", kEast, "3"},   {"test:plate", kWest, "2"},
               {"test:plate", kNorth, "5"}, {"test:plate", kSouth, "4"},  {"test:lamp", kEast, "3"},
               {"test:carpet", kUp, "0"},   {"test:carpet", kEast, "air"}};  // nothing below it
  for (const auto& c : cases) EXPECT_EQ(place(c.item, c.face), c.param2) << c.item << pos_text(c.face);

  // Trunks lie along the look at a side; sneaking turns that about.
  for (const auto& [face, plain, sneaking] : {std::tuple(kUp, "0", "4"), {kDown, "20", "4"}, {kEast, "4", "0"}}) {
    // Looking along +z, a trunk that lies gets 4. One that doesn't gets 0, or 20 below a ceiling.
    ann->held.sneak = false;
    EXPECT_EQ(place("test:trunk", face), plain);
    ann->held.sneak = true;
    EXPECT_EQ(place("test:trunk", face), sneaking);
  }
  ann->held.sneak = false;
  // Turns the look onto the x axis, so the same trunk now lies the other way.
  ann->set_look_yaw(std::numbers::pi / 2);
  EXPECT_EQ(place("test:trunk", kEast), "12");
}

TEST_F(Placing, NobodyIsWalledIn) {
  const Pos ground{0, 0, 0}, feet = up(ground);
  // Off centre, yet x and z round to 0 and y to 1, so the cell at `feet` is hers.
  ann->set_pos({0.2, 0.5, -0.2});
  ann.hold("test:stone 9");
  ann.right(ground);
  world.put(up(feet) + kEast, "test:stone");
  // The west face of that stone opens on the cell of her head, so both cells of her body get
  // tried.
  ann.right(up(feet) + kEast, kWest);
  EXPECT_EQ(world.node(feet) + world.node(up(feet)), "airair");
  EXPECT_EQ(ann->wielded_item().count(), 9);
  TestPlayer bob = world.join("bob");
  bob->set_pos({3, 0.5, 0});
  ann.right({3, 0, 0});
  EXPECT_EQ(world.node({3, 1, 0}), "air") << "nor does she wall in others";
  // The same click that was refused with stone works with a node that isn't a full cube.
  ann.hold("test:ladder");
  ann.right(ground);
  EXPECT_EQ(world.node(feet), "test:ladder") << "there is room for both";
  world.put(feet, "air");
  // `place_node` doesn't check for players, even with one passed as the placer.
  world->place_node(up(feet), {"test:stone"}, &*ann);
  EXPECT_EQ(world.node(up(feet)), "test:stone") << "packages may";
  // Frees the space above her again for the jump.
  world.put(up(feet), "air");

  // A pillar grows under who jumps.
  ann.hold("test:stone 9");
  // The click comes in mid-jump. Standing, her feet would round to the very cell to be filled and
  // placing would be refused; half a second up they are clear of it. She then lands on the new
  // stone, whose top is at height + 0.5.
  for (int height = 1; height <= 3; ++height) {
    ann->held.jump = true;
    world.wait(0.5);
    ann->held.jump = false;
    ann.right(up(ground, height - 1));
    world.wait(1);
    EXPECT_EQ(ann->pos().y, height + 0.5);
  }
}

TEST_F(Placing, GoesIntoWhatCanBeBuiltOver) {
  const Pos ground{1, 0, 1}, above = up(ground);
  world.put(above, "test:grass");
  ann->set_pos({0, 1, 0});
  ann.hold("test:plate 3");
  // The east face is clicked, but the plate takes the grass's own cell and so rests on the ground:
  // param2 is 1, not the 3 of an east face.
  EXPECT_TRUE(ann.right(above, kEast));
  // Param1 is copied from the world because it isn't under test here.
  EXPECT_EQ(world->world.get_node(above), (Node{"test:plate", world->world.get_node(above).param1, 1}));
  // The ground can't be built over and the cell above it now holds the plate, so the stack stays
  // at 2.
  EXPECT_TRUE(ann.right(ground)) << "full: no place";
  EXPECT_EQ(ann->wielded_item().count(), 2);

  std::string violations;
  world->on_violation([&](Pos pos, const std::string& name) { violations += name + pos_text(pos); });
  // Protects the one cell above the plate.
  world->hooks.is_protected = [&](Pos pos, const std::string&) { return pos == up(above); };
  ann.right(above);
  EXPECT_EQ(world.node(up(above)), "air");
  // One click reports one violation, with the player's name and the refused cell.
  EXPECT_EQ(violations, "ann(1,2,1)");
  EXPECT_FALSE(world->place_node(up(above), {"test:stone"}));
  // The neighbouring cell is free to build in, and param2 9 arrives as given instead of being
  // worked out.
  EXPECT_TRUE(world->place_node(up(above) + kEast, {"test:facing", 0, 9}));
  EXPECT_EQ(world->world.get_node(up(above) + kEast).param2, 9);
}

// Pins the order: the node's constructor, its own callback, then the server-wide ones in the order
// they were registered. The callbacks work on one stack, so a mark set in the first is read by the
// next.
TEST(PlacingCallbacks, RunInOrderWithTheLiveStack) {
  std::string calls;
  bool keep = false;
  TestWorld world([&](Server& server) {
    server.content.register_node("test:box", {.on_construct = [&](Pos) { calls += "construct "; },
                                              .after_place_node =
                                                  [&](Pos, Actor*, ItemStack& stack, const Pointed&) {
                                                    calls += "after " + stack.to_string() + " ";
                                                    stack.meta().set("used", "1");
                                                    return false;
                                                  }});
    server.on_node_placed([&](Pos, const Node& now, Actor*, const Node& old, const ItemStack& stack, const Pointed&) {
      calls += std::string(now.name) + " over " + std::string(old.name) + " " + stack.meta().get("used") + " ";
      return keep;
    });
    server.on_node_placed([&](Pos, const Node&, Actor*, const Node&, const ItemStack&, const Pointed&) {
      calls += "last";
      return false;
    });
  });
  TestPlayer ann = world.join();
  ann->set_pos({0, 1, 0});
  ann.hold("test:box 3");
  ann.right({1, 0, 1});
  // The count is still 3 in the callback, since the item is taken after all callbacks have run.
  EXPECT_EQ(calls, "construct after test:box 3 test:box over air 1 last");
  EXPECT_EQ(ann->wielded_item().count(), 2);
  // The mark set in the callback stays on the items left in the hand.
  EXPECT_EQ(ann->wielded_item().meta().get("used"), "1");
  keep = true;
  // The first server-wide callback now answers true, so this box costs nothing and the count stays
  // 2.
  ann.right({1, 0, 2});
  EXPECT_EQ(ann->wielded_item().count(), 2);
}

TEST(Clicks, AStackThatAHandlerAnswersGoesIntoTheClickedSlot) {
  std::string heard;
  TestWorld world([&](Server& server) {
    Content& content = server.content;
    // Each changes the slot itself; what it answers, if anything, is written over that.
    const auto use = [&](std::optional<ItemStack> answer) {
      return [answer](ItemStack, Actor* user, const Pointed&) {
        user->set_wielded_item("test:coal 7");
        as_player(user)->wield_slot = 3;
        return answer;
      };
    };
    // Answers nothing, so the coal that the handler put there has to stay.
    content.register_craft_item("test:silent", {.on_use = use({}), .on_place = use({}), .on_secondary_use = use({})});
    content.register_craft_item(
        "test:loud", {.on_use = use("test:dirt"), .on_place = use("test:dirt"), .on_secondary_use = use("test:dirt")});
    content.register_craft_item("test:bread", {.sound = {.eat = Sound{"munch"}}, .on_use = server.eat(2, "test:coal")});
    content.register_node("test:door",
                          {.on_punch = [&](Pos, const Node&, Actor*, const Pointed&) { heard += "knock "; },
                           .on_rightclick = [&](Pos, const Node&, Actor* who, ItemStack stack,
                                                const Pointed&) -> std::optional<ItemStack> {
                             heard += "open ";
                             // Shows which stack wins: an answer overwrites this coal, and no
                             // answer leaves it.
                             who->set_wielded_item("test:coal 2");
                             if (stack.name() == "test:stone") return {};
                             stack.take(1);
                             return stack;
                           }});
    server.on_node_punched(
        [&](Pos, const Node& node, Actor*, const Pointed&) { heard += std::string(node.name) + " "; });
  });
  TestPlayer ann = world.join();
  ann->set_pos({0, 1, 0});
  const Pos ground{1, 0, 1}, door{1, 1, 1};
  // Reads slot 1 by number, as the wielded slot may have moved.
  const auto slot = [&] { return ann->inventory()->get_stack("main", 1).to_string(); };
  const auto hold = [&](const char* item) {
    // Undoes the move to slot 3 made by an earlier handler.
    ann->wield_slot = 1;
    ann.hold(item);
  };
  for (const auto& [item, left] : {std::pair("test:silent", "test:coal 7"), {"test:loud", "test:dirt"}}) {
    hold(item);
    ann.left(ground);
    EXPECT_EQ(slot(), left);
    hold(item);
    ann.right(ground);
    EXPECT_EQ(slot(), left);
    // Tilts the look away, so that the next click goes to `on_secondary_use`.
    ann->look_pitch = 1;
    // at nothing
    hold(item);
    ann.clients().right_click(*ann);
    EXPECT_EQ(slot(), left);
  }
  EXPECT_EQ(heard, "") << "on_use replaces punching";

  world.put(door, "test:door");
  hold("test:dirt 5");
  // Dirt has no `on_use`, so the punch reaches the node: first its own handler, then the
  // server-wide one.
  ann.left(door);
  EXPECT_EQ(heard, "knock test:door ");
  heard.clear();
  ann.right(door);
  // The answer, 5 less 1, replaces the coal set by the handler.
  EXPECT_EQ(slot(), "test:dirt 4");
  hold("test:stone");
  ann.right(door);
  EXPECT_EQ(slot(), "test:coal 2") << "answered nothing: the slot is as the handler left it";
  ann->held.sneak = true;
  hold("test:stone");
  ann.right(door);
  EXPECT_EQ(world.node(up(door)), "test:stone");
  // Two entries for three right clicks: the sneaking one went past the door's handler and placed
  // the stone.
  EXPECT_EQ(heard, "open open ");

  ann->held.sneak = false;
  ann->set_hp(10);
  hold("test:bread 2");
  ann.left(ground);
  EXPECT_EQ(slot(), "test:bread");
  // The other bread still fills slot 1, so the leftover goes to the next free one.
  EXPECT_EQ(ann->inventory()->get_stack("main", 2).to_string(), "test:coal");
  ann.left(ground);
  EXPECT_EQ(slot(), "test:coal") << "the leftover takes the emptied slot";
  // Two meals of 2 on top of 10.
  EXPECT_EQ(ann->hp(), 14);
}

// Covers two things: how many punches a tool lasts, and how the pause between punches scales the
// damage.
TEST(Clicks, PunchesUseTheToolAndTheTimeBetweenThem) {
  struct Target : Entity {
    std::vector<int> damage;
    bool own_rules = false;
    // Plenty of health, so that hundreds of punches don't kill the target midway.
    Target() { properties.hp_max = 1'000'000; }
    // Notes the damage, then answers whether the entity deals with the punch itself.
    bool on_punch(const Punch& punch) override { return damage.push_back(punch.damage), own_rules; }
    // Marks a right click with a value that no punch here gives.
    void on_rightclick(Actor&) override { damage.push_back(-1); }
  };
  TestWorld world([&](Server& server) {
    server.content.register_entity("test:target", Target());
    // Without `hits`, the wear of a punch has to be worked out from the digging groups.
    const auto tool = [&](std::string_view name, std::optional<int> hits,
                          std::map<std::string, DigGroup, std::less<>> digs) {
      server.content.register_tool(name, {.tool_capabilities = ToolCapabilities{.full_punch_interval = 1,
                                                                                .dig_groups = std::move(digs),
                                                                                .damage_groups = {{"fleshy", 8}},
                                                                                .punch_attack_uses = hits}});
    };
    tool("test:sword", 3, {{"snappy", {.uses = 9}}});
    tool("test:axe", {}, {{"choppy", {.uses = 2, .maxlevel = 2}}, {"snappy", {.uses = 3}}});
    tool("test:whip", 0, {{"snappy", {.uses = 9}}});
    tool("test:stick", {}, {});
  });
  TestPlayer ann = world.join();
  ann->set_pos({0, 1, 0});
  ObjectRef ref = world->objects.add_entity({0, 2, 2}, "test:target");
  Target& target = *ref.entity<Target>();
  const auto hits_of = [&](std::string_view tool) {
    ann.hold(tool);
    int hits = 0;
    // Punches until the tool breaks. The limit ends the loop for tools that don't wear, so 50
    // means that it held.
    for (; !ann->wielded_item().empty() && hits < 50; ++hits) ann.left(ref);
    return hits;
  };
  EXPECT_EQ(hits_of("test:sword"), 3) << "as it says";
  // Each level triples the uses: choppy gives 2 * 3 * 3 = 18, which beats snappy's 3.
  EXPECT_EQ(hits_of("test:axe"), 2 * 9) << "as digs at level 0, with the group that lasts longest";
  // Zero uses means no wear at all, in spite of the digging group. The stick has nothing to work
  // out wear from and lasts as well.
  EXPECT_EQ(hits_of("test:whip"), 50);
  EXPECT_EQ(hits_of("test:stick"), 50);
  world->settings.set("creative_mode", "true");
  // In creative mode the sword that broke after 3 punches doesn't wear.
  EXPECT_EQ(hits_of("test:sword"), 50);
  world->settings.set("creative_mode", "false");
  // An entity that handles punches itself loses no health by them, and the tool isn't worn either.
  target.own_rules = true;
  const int health = ref.hp();
  EXPECT_EQ(hits_of("test:sword"), 50);
  EXPECT_EQ(ref.hp(), health);

  target.damage.clear();
  // Any speed left from the punches above would carry the target off during the waits.
  ref.set_velocity({});
  // The sword from the last count is still in hand. Its full interval is 1 second, so after 0.5
  // seconds it deals half of 8, while 5 seconds give no more than the full 8.
  for (const double pause : {5.0, 0.5, 5.0}) {
    world.wait(pause);
    ann.left(ref);
  }
  // A bare hand deals 1.
  ann.hold({});
  world.wait(5);
  ann.left(ref);
  ann.right(ref);
  EXPECT_EQ(target.damage, (std::vector{8, 4, 8, 1, -1}));
}

}  // namespace
}  // namespace engine
