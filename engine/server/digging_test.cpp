/*
 * Checks how long digging takes, when tools wear out, which drops a node yields and in which order
 * the callbacks of a dig run. A test hands its TestWorld a set-up function that registers nodes
 * and tools, then compares what the server returns or records with fixed figures. The second and
 * fourth tests dig as a joined player; the third sets the random source to its low or high mode,
 * so that drops don't depend on chance.
 */
#include "engine/server/test_world.h"

namespace engine {
namespace {

ToolCapabilities digs(std::string group, DigGroup how) { return {.dig_groups = {{std::move(group), std::move(how)}}}; }

TEST(Digging, TimeDependsOnToolAndNode) {
  TestWorld world([](Server& server) {
    const auto node = [&](std::string_view name, Groups groups, bool diggable = true) {
      server.content.register_node(name, {.groups = std::move(groups), .diggable = diggable});
    };
    node("test:ore", "cracky=2 level=2");
    node("test:odd", "cracky=3.5");
    node("test:both", "cracky=1 crumbly=3");
    node("test:bedrock", "cracky=3", false);
    node("test:tnt", "dig_immediate=2");
    node("test:torch", "dig_immediate=3 cracky=3");
    node("test:cloud", {});
    // The expected seconds are the listed time divided by maxlevel less the node's level: test:ore
    // takes 3 / (4 - 2) = 1.5 for cracky 2 at level 2, test:both takes 4 / 4 = 1 for cracky 1. A
    // rating of 3.5 counts as 3, hence 2 / 4 = 0.5 for test:odd.
    server.content.register_tool(
        "test:drill",
        {.tool_capabilities = digs("cracky", {.times = {{1, 4}, {2, 3}, {3, 2}}, .uses = 5, .maxlevel = 4})});
  });
  // An empty tool name is an empty hand. The seconds are compared exactly, which works because
  // 0.5, 1 and 1.5 have exact binary forms.
  const struct {
    std::string_view tool, node;
    double seconds;  // −1 = can't
  } cases[] = {
      {"test:pick", "test:stone", 0.5}, {"test:drill", "test:stone", 0.5}, {"", "test:stone", -1},
      {"test:drill", "test:ore", 1.5},  {"test:pick", "test:ore", -1},     {"test:drill", "test:odd", 0.5},
      {"test:drill", "test:both", 1},   {"test:pick", "test:both", 0.5},   {"test:coal", "test:dirt", 0.5},
      {"test:drill", "test:tnt", 0.5},  {"test:pick", "test:torch", 0},    {"test:drill", "test:bedrock", -1},
      {"test:drill", "test:cloud", -1}, {"test:drill", "test:gone", -1},   {"", "air", -1},
  };
  for (const auto& c : cases)
    EXPECT_EQ(world->dig_time({c.node}, ItemStack(c.tool)).value_or(-1), c.seconds) << c.tool << " on " << c.node;
}

TEST(Digging, ToolsBreakOnTheirLastUse) {
  TestWorld world([](Server& server) {
    server.content.register_tool("test:chisel",
                                 {.tool_capabilities = digs("cracky", {.times = {{3, 1}}, .uses = 3, .maxlevel = 2}),
                                  .sound = {.breaks = Sound{"crack"}}});
    // The callback gets the stack by value, so the changed copy has to be returned for the new
    // count to reach the hand.
    server.content.register_tool("test:saw",
                                 {.after_use = [](ItemStack saw, Actor*, const Node&) -> std::optional<ItemStack> {
                                   saw.meta().set_int("cuts", saw.meta().get_int("cuts") + 1);
                                   return saw;
                                 }});
  });
  TestPlayer ann = world.join();
  // The dig before has removed the stone, so each one needs a fresh node.
  const auto dig = [&] {
    world.put({0, 1, 2}, "test:stone");
    return world->dig_node({0, 1, 2}, &*ann);
  };
  const auto uses_of = [&](ItemStack tool) {
    ann.hold(std::move(tool));
    int uses = 0;
    // The limit of 99 ends the loop for a tool that doesn't break, which then shows as a wrong
    // count.
    for (; !ann->wielded_item().empty() && uses < 99; ++uses) EXPECT_TRUE(dig());
    return uses;
  };
  EXPECT_EQ(uses_of("test:pick"), 10 * 4) << "level 0 is one below its highest";
  EXPECT_EQ(ann.count("test:stone"), 40);
  // Empties the record, so that the last effect read below stems from the chisel, whose final dig
  // has to end with the breaking sound.
  world->take_effects();
  EXPECT_EQ(uses_of("test:chisel"), 3 * 9) << "level 0 is two below its highest";
  EXPECT_NE(world->take_effects().back().line.find("crack"), std::string::npos);

  ann.hold("test:saw");
  dig();
  dig();
  EXPECT_EQ(ann->wielded_item().meta().get_int("cuts"), 2);
  world->settings.set("creative_mode", "true");
  ann.hold("test:pick");
  dig();
  EXPECT_EQ(ann->wielded_item().wear(), 0);
}

TEST(Digging, DropsFollowTheirList) {
  TestWorld world([](Server& server) {
    const auto node = [&](std::string_view name, Drop drop) {
      server.content.register_node(name, {.drop = std::move(drop)});
    };
    node("test:plain", {});
    node("test:nothing", "");
    // An unregistered item yields no stack, whether it is the whole drop or, as in the entries
    // below, one of several.
    node("test:lost", "gone:item");
    node("test:text", "test:coal 4");
    server.content.register_alias("test:old_coal", "test:coal");
    node("test:former", "test:old_coal 2");
    // The first entry depends on chance, the second on the tool, the third on nothing. With
    // max_items = 1 the first entry that applies is the only one, so their order decides.
    const std::vector<DropEntry> entries{{.items = {"test:coal 2", "gone:item"}, .rarity = 5},
                                         {.items = {"test:dirt"}, .tools = "test:pick"},
                                         {.items = {"test:sand"}}};
    node("test:first", DropList{.max_items = 1, .items = entries});
    node("test:all", DropList{.items = entries});
  });
  const auto drops = [&](std::string_view node, std::string_view tool = {}) {
    std::string text;
    for (const ItemStack& stack : world->node_drops({node}, tool)) text += stack.to_string() + ";";
    return text;
  };
  EXPECT_EQ(drops("test:plain"), "test:plain;");
  EXPECT_EQ(drops("test:nothing") + drops("test:lost") + drops("gone:node") + drops("air"), "");
  EXPECT_EQ(drops("test:text") + drops("test:former"), "test:coal 4;test:coal 2;");
  // In low mode the entry of rarity 5 comes up, in high mode it doesn't. test:first then falls
  // through to sand, or to dirt with the pick.
  world->random.set_mode(Random::Mode::low);
  EXPECT_EQ(drops("test:first"), "test:coal 2;");
  EXPECT_EQ(drops("test:all", "test:pick"), "test:coal 2;test:dirt;test:sand;");
  world->random.set_mode(Random::Mode::high);
  EXPECT_EQ(drops("test:first"), "test:sand;");
  EXPECT_EQ(drops("test:first", "test:pick"), "test:dirt;");
}

TEST(Digging, CallbacksRunInOrderAndWhatHasNoRoomLiesThere) {
  // Declared before the world because callbacks kept in the world append to it by reference.
  std::string calls;
  TestWorld world([&](Server& server) {
    // The callbacks copy this helper with [=], since it is a local of the set-up function, which
    // has returned by the time they run.
    const auto say = [&](std::string_view what) { calls += std::string(what) + " "; };
    server.content.register_node(
        "test:box",
        {.groups = "cracky=3",
         .on_destruct = [=, &server](Pos pos) { say("on_destruct:" + server.world.meta(pos).get("word")); },
         .after_destruct = [=](Pos, const Node&) { say("after_destruct"); },
         .can_dig = [&](Pos pos, Actor*) { return !server.world.meta(pos).has("locked"); },
         .preserve_metadata =
             [=](Pos, const Node&, const NodeTable& meta, std::vector<ItemStack>& drops) {
               say("preserve");
               drops[0].meta().set("word", meta.texts.get("word"));
             },
         .after_dig_node = [=](Pos, const Node& node, const NodeTable& meta,
                               Actor*) { say("after_dig:" + std::string(node.name) + meta.texts.get("word")); }});
    server.on_node_dug([=](Pos, const Node&, Actor* digger) { say("dug by " + (digger ? digger->name() : "nobody")); });
    // The wrapper has to pass the call on to the former function, or the drops would not reach the
    // player.
    server.hooks.give_drops.wrap([=](const auto& former, Pos pos, const std::vector<ItemStack>& drops, Actor* digger) {
      say("give");
      former(pos, drops, digger);
    });
  });
  TestPlayer ann = world.join();
  world.put({0, 1, 2}, "test:box");
  world->world.meta({0, 1, 2}).set("word", "hi");
  world->world.meta({0, 1, 2}).set("locked", "yes");
  // can_dig is asked before the other callbacks, so a refusal leaves the list of calls empty.
  EXPECT_FALSE(world->dig_node({0, 1, 2}, &*ann));
  world->world.meta({0, 1, 2}).remove("locked");
  EXPECT_EQ(calls, "");
  EXPECT_TRUE(world->dig_node({0, 1, 2}, &*ann));
  // preserve_metadata and on_destruct run while the node's metadata can still be read.
  // after_dig_node comes after the removal and gets the old metadata handed in.
  EXPECT_EQ(calls, "preserve on_destruct:hi after_destruct give after_dig:test:boxhi dug by ann ");
  EXPECT_EQ(ann->wielded_item().meta().get("word"), "hi");

  // Nobody's violation has no name; without a digger the drops lie where the node was.
  world.put({0, 1, 2}, "test:box");
  // Starts with a mark, so that an empty name afterwards proves that the handler ran.
  std::string violator = "?";
  world->on_violation([&](Pos, const std::string& name) { violator = name; });
  world->hooks.is_protected = [](Pos, const std::string& name) { return name.empty(); };
  EXPECT_FALSE(world->dig_node({0, 1, 2}));
  EXPECT_EQ(violator, "");
  world->hooks.is_protected = nullptr;
  EXPECT_TRUE(world->dig_node({0, 1, 2}));
  const auto lying = world->objects.entities(DROPPED_ITEM);
  ASSERT_EQ(lying.size(), 1u);
  // An offset of 0.25 along two axes makes a distance of about 0.354, just within the limit.
  EXPECT_LE(distance(lying[0].pos(), {0, 1, 2}), 0.36);

  ObjectRef box = lying[0];
  // The shot has to come first: the blow takes the item away and leaves nothing to punch.
  for (const bool shot : {true, false}) {
    box.punch({.puncher = ann->ref(), .shot = shot});
    EXPECT_EQ(bool(box), shot) << "only a blow picks it up";
  }
}

}  // namespace
}  // namespace engine
