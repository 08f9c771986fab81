/*
 * Tries out Content as packages meet it, and the choice of packages by itself. The fixture makes
 * garden the current package once Content has registered its own three items, so names without
 * that prefix need a leading colon. Its error helper turns a DefinitionError into text, which lets
 * one test go through many mistakes. Tests of aliases and numbers ask before and after the freeze,
 * since the look-ups take other paths then.
 */
#include "engine/content/content.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/content/packages.h"

namespace engine {
namespace {

struct ContentTest : testing::Test {
  ContentTest() { content.current_package = "garden"; }
  // An empty answer means that no DefinitionError came. Other exceptions pass through and fail the
  // test.
  std::string error(const std::function<void()>& call) {
    try {
      call();
    } catch (const DefinitionError& e) {
      return e.what();
    }
    return "";
  }
  std::vector<std::string> names() const {
    std::vector<std::string> names;
    for (const ItemDef& def : content.items()) names.push_back(def.name);
    return names;
  }
  // Stands before content, which keeps a reference to it: members are made in this order and
  // destroyed in reverse.
  Log log;
  Content content{log};
};

TEST_F(ContentTest, CallbacksRunAsTheirPackageAndFailAlone) {
  EXPECT_EQ(content.run("farm", "on_dig", [&] { return content.current_package; }), "farm");
  const auto fail = []() -> int { throw std::runtime_error("no hen"); };
  // Each failed call answers int(), so the sum is 0 + 0. The last argument of the second call is
  // what adds "of farm:fox" to its message.
  EXPECT_EQ(content.run("farm", "on_dig", fail) + content.run("farm", "on_step", fail, "farm:fox"), 0);
  // The earlier package is back even though two of the calls ended in an exception.
  EXPECT_EQ(content.current_package, "garden");
  const auto lines = log.take();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].text, "farm: error in on_dig: no hen");
  EXPECT_EQ(lines[1].text, "farm: error in on_step of farm:fox: no hen");
}

TEST_F(ContentTest, MistakesStopLoadingWithPackageNameAndField) {
  // The definition is captured by value, because the call runs later, from the loop over the
  // table.
  const auto node = [&](ItemDef def) { return [this, def] { content.register_node("garden:x", def); }; };
  const auto modifier = [&](double interval, double chance) {
    return [=, this] {
      content.register_block_modifier(
          {.label = "x", .interval = interval, .chance = chance, .action = [](auto&&...) {}});
    };
  };
  // The field is a piece of the expected message, in some rows with package and name before it.
  // The values lie just outside what is allowed: light 15 where 14 is the most, or a box up to 3.6
  // where the cell's edge at 0.5 plus a kBoxReach of 3 gives 3.5.
  const struct {
    std::string_view field;
    std::function<void()> call;
  } kMistakes[] = {
      {"garden: \"shed:x\": name", [&] { content.register_node("shed:x", {}); }},
      {"garden: \"garden:a b\": name", [&] { content.register_craft_item("garden:a b", {}); }},
      {"garden: \"garden:x\": light_source", node({.light_source = 15})},
      {"stack_max", node({.stack_max = 0})},
      {"liquid_viscosity", node({.liquid_viscosity = 8})},
      {"liquid_range", node({.liquid_range = 9})},
      {"range", node({.range = NAN})},
      {"groups soil", node({.groups = {{"soil", INFINITY}}})},
      {"selection_box: box upside down", node({.selection_box = fixed_box({-0.5, 0.5, -0.5, 0.5, -0.5, 0.5})})},
      {"node_box: box reaches", node({.node_box = fixed_box({-0.5, -0.5, -0.5, 3.6, 0.5, 0.5})})},
      {"collision_box: boxes without a type", node({.collision_box = {.fixed = {Box()}}})},
      {"connect_sides", node({.connect_sides = NameList("top under")})},
      {"drop rarity", node({.drop = DropList{.items = {{.rarity = NAN}}}})},
      {"dig_groups cracky times", node({.tool_capabilities = {{.dig_groups = {{"cracky", {.times = {{1, -1}}}}}}}})},
      {"interval", modifier(0, 1)},
      {"chance", modifier(1, NAN)},
      {"cells", [&] { content.register_schematic("x", {.size = {1, 2, 1}, .cells = {{}}}); }},
      {"override", [&] { content.override_item("garden:none", [](ItemDef&) {}); }},
      {"can't be removed", [&] { content.unregister_item("air"); }},
  };
  for (const auto& mistake : kMistakes) {
    const std::string message = error(mistake.call);
    EXPECT_TRUE(message.starts_with("garden: ") && message.find(mistake.field) != message.npos)
        << mistake.field << " / " << message;
  }
  // The failed registrations left nothing behind, as an item is checked before it is stored.
  EXPECT_EQ(names(), (std::vector<std::string>{"", "air", "ignore"}));
  // A box without any size is not upside down and passes. This also registers garden:x, which the
  // next step needs.
  EXPECT_EQ(error(node({.selection_box = fixed_box({0, 0, 0, 0, 0, 0})})), "");

  // What is changed in place is looked at when loading ends.
  content.edit("garden:x")->light_source = 99;
  // With another package current, the message can only name garden if the freeze takes the package
  // from the definition itself.
  content.current_package = "shed";
  EXPECT_EQ(error([&] { content.freeze(); }), "garden: \"garden:x\": light_source: 99 is not in 0 to 14");
}

TEST_F(ContentTest, ReplacesInPlaceAndKeepsDefaults) {
  // Set before the nodes are registered, since it is copied into them at that point.
  content.defaults.on_dig = [](Pos, const Node&, Actor*) { return true; };
  content.register_node("garden:bed", {.description = "Bed"});
  content.register_tool("garden:spade", {.stack_max = 50});
  content.register_craft_item(":shed:key", {});
  content.current_package = "shed";
  // Another package takes over the name. The bed then keeps its place before the spade but belongs
  // to shed.
  content.register_node(":garden:bed", {.description = "Better bed"});
  content.override_item("garden:bed", [](ItemDef& bed) { bed.groups.set("soil", 1); });
  EXPECT_EQ(names(), (std::vector<std::string>{"", "air", "ignore", "garden:bed", "garden:spade", "shed:key"}));
  const ItemDef& bed = *content.find("garden:bed");
  EXPECT_EQ(bed.description + "/" + bed.package, "Better bed/shed");
  // The first entry doesn't match; the group that the override has just set does.
  EXPECT_TRUE(content.matches("garden:bed", "shed:key group:soil"));
  EXPECT_TRUE(bed.on_dig && bed.can_dig({}, nullptr));
  EXPECT_EQ(bed.allow_move({}, "a", 1, "b", 2, 7, nullptr), 7);
  EXPECT_EQ(content.find("garden:spade")->stack_max, 1);
  // The default for on_dig goes to nodes alone, and a spade is a tool.
  EXPECT_FALSE(content.find("garden:spade")->on_dig);
}

TEST_F(ContentTest, AliasesLeadToTheirEnd) {
  content.register_node("garden:pot", {.groups = "pot"});
  content.register_alias("old", "older");
  content.register_alias("older", "garden:pot");
  content.register_alias("gone", "");
  content.register_alias("lost", "garden:never");
  content.register_alias("garden:pot", "air");  // ignored with a warning
  EXPECT_EQ(log.take().size(), 1u);
  // "lost" already leads to garden:never, so an alias back to it would close a circle.
  EXPECT_NE(error([&] { content.register_alias("garden:never", "lost"); }), "");
  EXPECT_NE(error([&] { content.register_alias("self", "self"); }), "");
  // Numbers asked for by alias, as a stored world may do. They are followed to their ends once the
  // content is frozen.
  const ContentId stored[] = {content.id("old"), content.id("gone"), content.id("lost")};
  content.register_alias("new", "air");
  content.register_node(":new", {});  // takes the alias away
  content.register_node("garden:jar", {});
  // Removes the jar that was just registered, so that its name can lead to the pot.
  content.force_alias("garden:jar", "garden:pot");

  // The first round walks the aliases, the second reads the table made by the freeze; the answers
  // must not differ.
  for (const bool frozen : {false, true}) {
    if (frozen) content.freeze();
    EXPECT_EQ(content.find("old"), content.find("garden:pot"));
    EXPECT_EQ(content.find("garden:jar"), content.find("garden:pot"));
    EXPECT_EQ(content.find("new")->name, "new");
    // "gone" ends in "", yet it must not find the item of that name, which a direct look-up below
    // does find.
    EXPECT_EQ(content.find("gone"), nullptr);
    EXPECT_EQ(content.find("lost"), nullptr);
    EXPECT_EQ(content.find("")->wield_image, "wieldhand.png");
    EXPECT_EQ(content.resolve("old"), "garden:pot");
    EXPECT_EQ(content.resolve("gone"), "");
    EXPECT_EQ(content.resolve("lost"), "garden:never");
    EXPECT_EQ(content.group("old", "pot"), 1);
    EXPECT_TRUE(content.matches("garden:pot", "stone old"));
    EXPECT_TRUE(content.node_set("old").has(content.id("garden:pot")));
  }
  EXPECT_EQ(content.resolved_id(stored[0]), content.id("garden:pot"));
  // A name that is to vanish turns into air where its number was stored.
  EXPECT_EQ(content.resolved_id(stored[1]), kAir);
  // The end of an alias gets a number even though nothing was ever defined there.
  EXPECT_EQ(content.name(content.resolved_id(stored[2])), "garden:never");
}

TEST_F(ContentTest, NumbersHoldAcrossTheFreeze) {
  // Both numbers are given before any definition exists, and the wall's must survive its
  // registration and the freeze.
  const ContentId stored = content.id("shed:gone");
  const ContentId wall = content.id("garden:wall");
  // Kept as a reference on purpose: the same set has to take in the wall and shed:later further
  // down.
  const NodeSet& soft = content.node_set("group:soft shed:gone shed:later");
  EXPECT_TRUE(soft.has(stored) && !soft.has(wall));
  content.register_node("garden:wall", {.groups = "soft=1", .drawtype = DrawType::nodebox});
  // Nothing else here mentions shed:seen, so its number after the freeze comes from this list.
  content.register_load_modifier({.name = "garden:x", .nodenames = "shed:seen", .action = [](auto&&...) {}});
  // Editing in place is enough, as the traits checked below are read after the freeze.
  content.edit("garden:wall")->light_source = 9;
  content.freeze();

  EXPECT_EQ(content.id("garden:wall"), wall);
  EXPECT_EQ(content.traits(wall).light_source, 9);
  // The drawtype alone doesn't make a node less than a full cube; no boxes are given here.
  EXPECT_TRUE(content.traits(wall).full_cube && content.traits(wall).defined);
  EXPECT_TRUE(soft.has(wall));
  EXPECT_TRUE(content.find_id("shed:seen"));
  EXPECT_TRUE(soft.has(content.id("shed:later")));  // a name first met during play

  // A name without definition is solid and can't be dug.
  const NodeTraits unknown = content.traits(stored);
  EXPECT_TRUE(unknown.walkable && !unknown.defined && !content.node(stored).diggable);
  EXPECT_EQ(content.name(kAir), "air");
  EXPECT_EQ(content.name(kIgnore), "ignore");
  EXPECT_TRUE(content.traits(kAir).buildable_to && content.traits(kAir).light && !content.traits(kIgnore).buildable_to);
  for (const auto& late : std::vector<std::function<void()>>{[&] { content.register_node("garden:late", {}); },
                                                             [&] { content.edit("garden:wall"); },
                                                             [&] { content.register_alias("a", "air"); }})
    EXPECT_NE(error(late).find("first step"), std::string::npos);

  while (content.id_count() < 65535) content.id("n" + std::to_string(content.id_count()));
  // The loop has used up the room for numbers, so a new name is refused, while a known one still
  // gets its old number.
  EXPECT_THROW(content.id("one too many"), std::length_error);
  EXPECT_EQ(content.id("garden:wall"), wall);
}

TEST(PackagesTest, ChoosesByNeedsAndOrder) {
  // Birds needs trees and trees needs ground, a chain that the cases pull in or break. Cave isn't
  // off itself but needs gems, which is.
  const std::vector<PackageInfo> all = {
      {.name = "birds", .needs = "trees"},
      {.name = "ground", .base = true},
      {.name = "trees", .needs = "ground", .base = true},
      {.name = "cave", .needs = "gems"},
      {.name = "gems", .off = true},
      {.name = "void", .off = true, .first = true},
  };
  // Some results show a rule each. Asking for cave brings in gems though it is off; leaving out
  // ground takes trees and birds with it; "base" stands for the packages marked so; void comes
  // first when asked for. In the last case birds falls out for lack of trees, while ground stays.
  const struct {
    std::vector<std::string> only, with, without;
    std::string_view loaded;
  } kCases[] = {
      {{}, {}, {}, "ground trees birds"},
      {{}, {"void"}, {}, "void ground trees birds"},
      {{}, {"cave"}, {"birds"}, "ground trees gems cave"},
      {{}, {}, {"ground"}, ""},
      {{"birds"}, {}, {}, "ground trees birds"},
      {{"base"}, {"gems"}, {}, "ground trees gems"},
      {{"birds", "gems"}, {}, {"trees"}, "ground gems"},
  };
  for (const auto& c : kCases) {
    // Made anew for each case, so that no choice carries over.
    Packages packages;
    packages.choose(all, c.only, c.with, c.without);
    std::string loaded;
    for (const PackageInfo& package : packages.chosen()) (loaded += loaded.empty() ? "" : " ") += package.name;
    EXPECT_EQ(loaded, c.loaded);
  }
  try {
    // Both misspelt names have to appear in one error, though they come from different lists.
    Packages().choose(all, {"bords"}, {}, {"tress"});
    FAIL();
  } catch (const std::invalid_argument& e) {
    EXPECT_TRUE(std::string_view(e.what()).find("bords") != std::string::npos);
    EXPECT_TRUE(std::string_view(e.what()).find("tress") != std::string::npos);
  }
  // Two packages that need each other have no valid order, so the choice must throw.
  EXPECT_THROW(Packages().choose({{.name = "a", .needs = "b"}, {.name = "b", .needs = "a"}}, {}, {}, {}),
               std::invalid_argument);
}

}  // namespace
}  // namespace engine
