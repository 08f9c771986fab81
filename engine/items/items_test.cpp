/*
 * Checks stacks, metadata and inventories together on a few registered items. Random stacks go
 * through their item string and back, tools are worn until they break, and metadata overrides what
 * definitions say. The last test carries one inventory through a long chain of steps, ending with
 * a node's metadata. Its steps build on each other, so the expected counts depend on everything
 * before them.
 */
#include <gtest/gtest.h>

#include "engine/base/random.h"
#include "engine/items/inventory.h"
#include "engine/world/node.h"

namespace engine {
namespace {

struct ItemsTest : testing::Test {
  ItemsTest() {
    // The small limits of 10 and 3 make stacks overflow with few items. "mud" leads to clay, while
    // "dust" leads to nothing and makes its stacks vanish.
    content.register_craft_item("clay", {.description = "Clay\nWet", .stack_max = 10});
    content.register_craft_item("egg", {.stack_max = 3});
    content.register_tool("spade", {.tool_capabilities = ToolCapabilities{.full_punch_interval = 2}});
    content.register_alias("mud", "clay");
    content.register_alias("dust", "");
  }
  Log log;
  Content content{log};
};

TEST_F(ItemsTest, StacksReadBackEqual) {
  // The fixed seed gives the same sequence on each run, so a failure can be repeated.
  Random random(7);
  const auto text = [&] {
    std::string text;
    // Any byte may occur, including zero, quotes and line breaks, and the text may be empty.
    // Metadata has to survive the quoting whatever it holds.
    for (int64_t n = random(0, 12); n > 0; --n) text += char(random(0, 255));
    return text;
  };
  for (int i = 0; i < 2000; ++i) {
    ItemStack stack("clay", int(random(1, 3)), random.chance(2) ? 0 : int(random(0, 65535)));
    for (int64_t n = random(0, 3); n > 0; --n) stack.meta().set(text(), text());
    // Puts the stack's text into the metadata of a box, up to three deep, so that text already
    // quoted is quoted again.
    for (int64_t deep = random(0, 3); deep > 0; --deep) {
      ItemStack box("box", 1);
      box.meta().set("inside", stack.to_string());
      EXPECT_EQ(ItemStack(box.meta().get("inside")), stack);
      stack = box;
    }
    EXPECT_EQ(ItemStack(stack.to_string()), stack) << stack.to_string();
  }
  // These are the shortest forms, so reading and writing must give exactly the same text.
  for (const std::string_view same :
       {"", "clay", "clay 2", "clay 1 9", "clay 1 0 {a=\"b\"}", "clay 1 0 {[\"\"]=\"old\"}"})
    EXPECT_EQ(ItemStack(same).to_string(), same);
  for (const std::string_view wrong : {"clay x", "clay -1", "clay 0", "clay 2x", "clay 1 65536", "clay 1 -1",
                                       "clay 1 0 {", "clay 1 0 os()", "clay 1 0 {} {}", "clay 99999999999", " clay"})
    EXPECT_TRUE(ItemStack(wrong).empty()) << wrong;
}

TEST_F(ItemsTest, ToolsBreakOnTheirLastUse) {
  // At 65536 uses each one adds a single unit of wear, the smallest step there is. The loop ends
  // only when the tool has broken, so `used` counts the breaking use too.
  for (const int uses : {1, 2, 3, 7, 30, 500, 999, 65535, 65536}) {
    ItemStack spade("spade");
    int used = 0;
    for (; !spade.empty(); ++used) spade.add_wear_by_uses(content, uses);
    EXPECT_EQ(used, uses);
  }
  ItemStack clay("clay"), spade("spade 1 65535");
  // Clay isn't a tool and ignores the wear, and 0 uses add none, so a spade one unit short of
  // breaking stays whole.
  clay.add_wear(content, 70000);
  spade.add_wear_by_uses(content, 0);
  EXPECT_EQ(clay.to_string() + spade.to_string(), "clayspade 1 65535");
  // 65535 - 70000 is below zero and ends at 0.
  spade.add_wear(content, -70000);
  EXPECT_EQ(spade.wear(), 0);
}

TEST_F(ItemsTest, MetadataSpeaksForASingleItem) {
  ItemStack spade("spade"), clay("clay");
  // The spade has no description and shows its name; clay shows the first line of "Clay\nWet".
  EXPECT_EQ(spade.short_description(content) + clay.short_description(content), "spadeClay");
  spade.meta().set("description", "Digger\nof clay");
  EXPECT_EQ(spade.short_description(content), "Digger");
  ToolCapabilities own{.full_punch_interval = 0.1,
                       .dig_groups = {{"cracky", {.times = {{1, 0.3}, {3, 2}}, .uses = 5}}},
                       .damage_groups = {{"fleshy", -1.5}}};
  spade.set_tool_capabilities(own);
  // The capabilities pass through two layers of text here, their own and that of the item string
  // around it.
  EXPECT_EQ(ItemStack(spade.to_string()).tool_capabilities(content), own);
  spade.set_tool_capabilities({});
  EXPECT_EQ(spade.tool_capabilities(content)->full_punch_interval, 2);

  Metadata meta;
  meta.set_int("big", INT64_MIN);
  meta.set_float("real", 0.1);
  // As a double this number lies beyond the range of exact whole numbers, so the digits themselves
  // have to be read.
  EXPECT_EQ(meta.get_int("big"), INT64_MIN);
  EXPECT_EQ(meta.get_float("real"), 0.1);
  EXPECT_EQ(meta.get_int("real") + meta.get_int("none"), 0);
  meta.set_float("large", 1e17);
  // This one is stored with an exponent, as "1e+17", where reading the digits alone would give 1.
  EXPECT_EQ(meta.get_int("large"), 100'000'000'000'000'000);
  meta.set("word", "1e999");
  // Too large even for a double, so it counts as no number and not as the largest integer.
  EXPECT_EQ(meta.get_int("word"), 0);
}

TEST_F(ItemsTest, InventoriesLoseNothing) {
  Inventory inventory(content);
  ChangeMark changed;
  inventory.watcher.watch(&changed);
  inventory.set_size("main", 4);
  EXPECT_TRUE(changed);
  changed.clear();
  inventory.set_stack("main", 3, "clay 8");
  EXPECT_EQ(inventory.add("main", "mud 15"), ItemStack());  // into the like stack, then the first free slot
  EXPECT_EQ(inventory.get_stack("main", 1), ItemStack("clay 10"));
  EXPECT_EQ(inventory.get_stack("main", 2), ItemStack("clay 3"));
  EXPECT_TRUE(inventory.has_room("main", "clay 17"));
  EXPECT_FALSE(inventory.has_room("main", "clay 18"));
  EXPECT_TRUE(inventory.contains("main", "mud 23"));
  EXPECT_FALSE(inventory.contains("main", "clay 24"));
  // Only slot 4 is free and holds 3 eggs, so 2 come back.
  EXPECT_EQ(inventory.add("main", "egg 5"), ItemStack("egg 2"));
  EXPECT_EQ(inventory.add("none", "egg 5"), ItemStack("egg 5"));
  EXPECT_FALSE(inventory.set_stack("main", 5, "egg"));

  const auto revision = inventory.revision();
  const Inventory copy = inventory;
  EXPECT_EQ(inventory.remove("main", "clay 12"), ItemStack("clay 12"));
  // The slots held 10, 3 and 10. Taking 12 empties the first and leaves 1 in the second, so 1 + 10
  // = 11 remain for this call.
  EXPECT_EQ(inventory.remove("main", "clay 99"), ItemStack("clay 11"));
  EXPECT_EQ(inventory.set_size("main", 3), std::vector<ItemStack>{"egg 3"});
  inventory = copy;
  // Two removals and the cut make three changes, and the assignment is the fourth. The revision
  // must keep rising although the contents are those of an earlier state.
  EXPECT_GT(inventory.revision(), revision + 3);
  EXPECT_TRUE(changed);

  inventory.set_list("main", {"dust 3", "spade 1 9", "unknown:thing 7"});
  // Three stacks don't shrink a list of four; the last slot is emptied. "dust" leaves slot 1
  // empty, while the unknown item stays.
  EXPECT_EQ(inventory.size("main"), 4);
  EXPECT_TRUE(inventory.get_stack("main", 1).empty());
  ItemStack named("spade");
  named.meta().set("description", "Mine");
  inventory.set_stack("main", 4, named);
  EXPECT_EQ(inventory.remove("main", named), named);  // that one, not the first spade

  NodeMeta meta(content), read(content);
  meta.set("infotext", "Chest");
  meta.inventory() = inventory;
  read.from_table(meta.to_table());
  EXPECT_EQ(read.get("infotext"), "Chest");
  EXPECT_EQ(read.inventory().get_list("main"), inventory.get_list("main"));
  const NodeTable table = meta.copy();
  meta.clear();
  EXPECT_TRUE(meta.empty());
  meta.assign(table);
  // `read` was filled from the table made before the clear, so equal tables show that the copy
  // brought back both the fields and the inventory.
  EXPECT_EQ(meta.to_table(), read.to_table());
}

}  // namespace
}  // namespace engine
