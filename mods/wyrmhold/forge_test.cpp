// Draconic steel, from the empty forge to the tool that shatters.
#include "app/packages.h"
#include "engine/server/test_world.h"
#include "wyrmhold/wyrmhold.h"

using namespace engine;
using namespace wyrmhold;

namespace {

// Plays the making of draconic steel through the forge's form, its timer and its breath hook, and
// then the tools made of it. The fixture builds the walls around kForge, moves items as a client
// would, and breathes once a second, in step with the timer. The expected numbers rest on 5
// percent a tick: twenty ticks fill a bar and the next one uses it. contents(), progress() and
// standing() read the state back from the world.
constexpr Pos kForge{3, 3, 0};

class ForgeTest : public testing::Test {
 protected:
  /// All but the forge itself.
  void build(const std::string& of) {
    // This layout must agree with the plan the forge checks. A dot puts air, in the forge's own
    // cell too, so building again removes a forge that stands there.
    constexpr std::string_view layers[6][5] = {
        {"B...B", ".KKK.", ".KKK.", ".KKK.", "B...B"}, {"BKKKB", "KBBBK", "KBBBK", "KBBBK", "BKKKB"},
        {"BK.KB", "KB.BK", ".....", "KB.BK", "BK.KB"}, {"BKKKB", "KBBBK", "KB.BK", "KBBBK", "BKKKB"},
        {".....", ".BKB.", ".K.K.", ".BKB.", "....."}, {".....", ".BKB.", ".K.K.", ".BKB.", "....."}};
    // Counts x fastest, then z, then y: i = 62 is layer 2, row 2, column 2, which is the forge's
    // cell.
    for (int i = 0; i < 150; ++i) {
      const char cell = layers[i / 25][i / 5 % 5][size_t(i % 5)];
      const std::string name = cell == '.'   ? "air"
                               : cell == 'B' ? "wyrmhold:dragonstone_block_" + of
                                             : "wyrmhold:dragonstone_bricks_" + of;
      world.put(kForge + Pos{i % 5 - 2, i / 25 - 2, i / 5 % 5 - 2}, name);
    }
  }
  void build_forge(const std::string& of) {
    build(of);
    // The forge comes last, because it gets its slots when it is placed and only in a complete
    // building.
    world.put(kForge, "wyrmhold:draconic_forge_" + of);
  }
  Inventory& slots() { return world->world.meta(kForge).inventory(); }
  // Lists come in the order crucible, input, output. An empty slot shows as a dash, while a forge
  // without slots gives an empty string.
  std::string contents() {
    std::vector<std::string> stacks;
    for (const std::string& list : slots().lists()) {
      const ItemStack& stack = slots().get_stack(list, 1);
      stacks.push_back(
          stack.empty() ? "-" : stack.name().substr(stack.name().find(":") + 1) + " " + std::to_string(stack.count()));
    }
    return join(stacks, ", ");
  }
  /// Into a slot of the forge as a player drags it there; whether it went.
  bool put(const std::string& list, const ItemStack& stack) {
    // The stack replaces whatever was in the first slot, and the move goes through the form, so
    // the forge's own rules decide. A slot that is empty afterwards means that all of it was
    // taken.
    ann->inventory()->set_stack("main", 1, stack);
    ann.clients().show_node_form(*ann, kForge);
    ann.clients().move_items(*ann, "current_player", "main", 1, node_address(kForge), list, 1, stack.count());
    ann.clients().close(*ann);
    return ann->inventory()->get_stack("main", 1).empty();
  }
  void take(const std::string& list) {
    ann->inventory()->set_stack("main", 1, {});
    ann.clients().show_node_form(*ann, kForge);
    // Moves a single item, which is enough for a crucible but would leave the rest of a stack
    // behind.
    ann.clients().move_items(*ann, node_address(kForge), list, 1, "current_player", "main", 1, 1);
    ann.clients().close(*ann);
  }
  void breathe(const std::string& id, int seconds) {
    for (int i = 0; i < seconds; ++i) {
      forge_on_breath(*world, kForge, id);
      world.wait(1);
    }
  }
  std::string shown(const ItemStack& stack) { return strip_escapes(stack.description(world->content)); }
  size_t standing(const std::string& of) {
    const std::string names = "wyrmhold:dragonstone_block_" + of + " wyrmhold:dragonstone_bricks_" + of;
    // The box reaches two cells down and three up, as the six layers do. A whole building counts
    // 45 blocks and 49 bricks, 94 in all.
    return world->world.nodes_in_area(kForge - Pos{2, 2, 2}, kForge + Pos{2, 3, 2}, names).positions.size();
  }
  int progress(const char* key) { return int(world->world.meta(kForge).get_int(key)); }
  Dragon& dragon(const std::string& name, Vec3 pos) {
    Dragon& self = *world->objects.add_entity(pos, "wyrmhold:fire_dragon").entity<Dragon>();
    self.set_owner("ann");
    self.order = "stay";
    // The name that the signature on the steel is expected to show.
    self.nametag = name;
    return self;
  }

  TestWorld world{{.packages = all_packages(),
                   .settings = {{"active_block_range", "2"},
                                {"loaded_block_range", "2"},
                                {"critterkit_spawn", "false"}}}};  // nobody wanders in and kills the smith
  // Declared after the world it joins, so it is made later and destroyed earlier.
  TestPlayer ann = world.join("ann");
};

TEST_F(ForgeTest, ForgesSteelInADragonsBreath) {
  // They stand far from the forge; just their ids are used, as breathe() calls the hook directly.
  const std::string ash = dragon("Ash", {20, 0.5, 20}).dragon_id, ice = dragon("Rime", {24, 0.5, 20}).dragon_id;
  build_forge("fire");
  EXPECT_FALSE(put("input", "default:gold_ingot 2"));
  EXPECT_FALSE(put("crucible", "default:steel_ingot 2"));
  EXPECT_FALSE(put("output", "default:steel_ingot 2"));
  // One short of a batch, so thirty breaths melt nothing.
  ASSERT_TRUE(put("input", "default:steel_ingot 98"));
  ASSERT_TRUE(put("crucible", "wyrmhold:dragonstone_crucible"));
  breathe(ash, 30);
  EXPECT_EQ(contents(), "dragonstone_crucible 1, steel_ingot 98, -");
  ASSERT_TRUE(put("input", "default:steel_ingot"));
  // The twenty-first breath used up the full bar in vain, and the nine after it brought it from 5
  // to 50. Fading by 5 a second, that is gone after ten of these fifteen seconds.
  world.wait(15);
  EXPECT_EQ(progress("melt_perc"), 0) << "it has cooled";

  breathe(ash, 20);
  EXPECT_EQ(progress("melt_perc"), 100);
  breathe(ash, 1);
  EXPECT_EQ(contents(), "dragonstone_crucible_full 1, -, -");
  world.wait(20);
  EXPECT_EQ(progress("cool_perc"), 100);
  world.wait(1);
  EXPECT_EQ(contents(), "dragonstone_crucible 1, -, draconic_steel_ingot_fire 1");
  EXPECT_EQ(shown(slots().get_stack("output", 1)), "Fire-Forged Draconic Steel Ingot\n(Forged by Ash)");

  // Melted while an ingot waits, it is still hot when it comes into the other forge.
  put("input", "default:steel_ingot 99");
  // Twenty-one breaths melt the batch; the last four meet a full crucible and just make smoke.
  // With the output taken, nothing cools.
  breathe(ash, 25);
  EXPECT_EQ(contents(), "dragonstone_crucible_full 1, -, draconic_steel_ingot_fire 1");
  EXPECT_EQ(progress("cool_perc"), 0);
  take("crucible");
  const ItemStack full = ann->inventory()->get_stack("main", 1);
  ASSERT_EQ(full.meta().get("dragon_id"), ash);
  build_forge("ice");
  ASSERT_TRUE(put("crucible", full));
  // An ice forge doesn't cool by itself, so these seconds add nothing.
  world.wait(5);
  breathe(ice, 10);
  world.wait(4);
  // Ten breaths made 50, and four seconds without one took 20 away.
  EXPECT_EQ(progress("cool_perc"), 30);
  // Fourteen more add the missing 70, and the second after them turns the crucible into an ingot.
  breathe(ice, 14);
  world.wait(1);
  EXPECT_EQ(contents(), "dragonstone_crucible 1, draconic_steel_ingot_ice 1");
  EXPECT_EQ(shown(slots().get_stack("output", 1)), "Ice-Forged Draconic Steel Ingot\n(Forged by Rime)");
}

TEST_F(ForgeTest, ARiderBreathesAtItsWalls) {
  build_forge("fire");
  put("input", "default:steel_ingot 99");
  put("crucible", "wyrmhold:dragonstone_crucible");
  ann.hold({});
  attach_player(dragon("Ash", {3, 0.5, -20}), *ann);
  ann.clients().look(*ann, 0, -0.09);
  ann.clients().set_keys(*ann, {.dig = true});
  // Melting takes twenty-one breaths, which leaves two seconds for the fire to reach the forge.
  world.wait(23);
  EXPECT_EQ(contents(), "dragonstone_crucible_full 1, -, -");
  EXPECT_EQ(standing("fire"), 94u) << "its own fire doesn't harm it";
}

TEST_F(ForgeTest, WorksOnlyInsideItsBuilding) {
  // One cell of each sort: a brick of the wall, the open shaft right above the forge, and a blank
  // beside it that may hold anything.
  const Pos brick = kForge + Pos{1, -1, 2}, open = kForge + Pos{0, 1, 0}, free = kForge + Pos{1, 0, 0};
  build("fire");
  world.put(brick, "default:stone");
  world.put(kForge, "wyrmhold:draconic_forge_fire");
  // With one wrong brick the forge was placed without slots.
  EXPECT_EQ(contents(), "");
  build("fire");
  world.put(free, "default:stone");
  world.put(kForge, "wyrmhold:draconic_forge_fire");
  EXPECT_EQ(contents(), "-, -, -");
  put("input", "default:steel_ingot 99");
  put("crucible", "wyrmhold:dragonstone_crucible");
  // The shaft is looked at again with each breath, so blocking it later stops a forge that already
  // has its slots.
  world.put(open, "default:stone");
  breathe("1", 3);
  EXPECT_EQ(progress("melt_perc"), 0);
  // A torch can be walked through and leaves the shaft open: three breaths, 15 percent.
  world.put(open, "default:torch");
  breathe("1", 3);
  EXPECT_EQ(progress("melt_perc"), 15);
  EXPECT_FALSE(world->dig_node(kForge, &*ann)) << "with all that is in it";
}

TEST_F(ForgeTest, AnEmptyForgeGivesItsBuilding) {
  const auto dig = [&](bool sneaks) {
    ann->held.sneak = sneaks;
    EXPECT_TRUE(world->dig_node(kForge, &*ann));
    // Forges, blocks and bricks, in this order. The inventory is emptied afterwards, so the next
    // count starts from nothing.
    const std::string got = std::to_string(ann.count("wyrmhold:draconic_forge_ice")) + " " +
                            std::to_string(ann.count("wyrmhold:dragonstone_block_ice")) + " " +
                            std::to_string(ann.count("wyrmhold:dragonstone_bricks_ice"));
    ann->inventory()->set_list("main", {});
    return got;
  };
  build_forge("ice");
  EXPECT_EQ(dig(false), "1 0 0");

  // A new forge is enough, since the walls stayed up when the last one was dug.
  world.put(kForge, "wyrmhold:draconic_forge_ice");
  // Two slots stay free. The dug forge takes one, and blocks and bricks can't share the other.
  ann->inventory()->set_list("main",
                             std::vector<ItemStack>(size_t(ann->inventory()->size("main")) - 2, "default:dirt 99"));
  EXPECT_EQ(dig(true), "1 0 0") << "one slot for two stacks";

  world.put(kForge, "wyrmhold:draconic_forge_ice");
  bool neighbour = true;
  // The hook holds neighbour by reference, so setting it to false below lifts the protection
  // without another wrap.
  world->hooks.is_protected.wrap([&](const auto&, Pos pos, const std::string&) {
    return neighbour && pos == kForge + Pos{2, 1, 2};
  });
  EXPECT_EQ(dig(true), "1 0 0") << "one corner is the neighbour's";
  EXPECT_EQ(standing("ice"), 94u);

  neighbour = false;
  world.put(kForge, "wyrmhold:draconic_forge_ice");
  // With room and permission the whole building comes along: 45 blocks and 49 bricks.
  EXPECT_EQ(dig(true), "1 45 49");
  EXPECT_EQ(standing("ice"), 0u);
}

TEST_F(ForgeTest, ToolsAreBoundToTheirDragon) {
  const ObjectRef ash = dragon("Ash", {4, 0.5, 0}).object;
  const std::string id = ash.entity<Dragon>()->dragon_id;
  const auto ingot = [](const std::string& of) {
    ItemStack steel("wyrmhold:draconic_steel_ingot_fire");
    steel.meta().set("dragon_id", of);
    return steel;
  };
  const auto craft = [&](const std::string& other) {
    ann->inventory()->set_list("main", {});
    ann->inventory()->set_list(
        "craft",
        {ingot(id), ingot(id), ingot(other), {}, "wyrmhold:dragon_bone 3", {}, {}, "wyrmhold:dragon_bone", {}});
    // Taking the preview is what crafts, so the check of the ingots runs as it does for a player.
    ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 1, 1);
    return ann->inventory()->get_stack("main", 1);
  };
  EXPECT_TRUE(craft("another").empty());
  // The failed craft throws out one of each filled slot, three ingots and two bones, and the stack
  // of three bones is down to two.
  EXPECT_EQ(world->objects.entities(DROPPED_ITEM).size(), 5u);
  EXPECT_EQ(ann->inventory()->get_stack("craft", 5).count(), 2);
  const ItemStack pick = craft(id);
  EXPECT_EQ(pick.name(), "wyrmhold:pick_fire_draconic_steel");
  EXPECT_EQ(shown(pick), "Fire-Forged Draconic Steel Pickaxe\n(Forged by Ash)");

  ItemStack shovel("wyrmhold:shovel_fire_draconic_steel");
  shovel.meta().set("dragon_id", id);
  ann.hold(shovel);
  const auto dig = [&] {
    // Fresh dirt each time, as the last dig took it away. A dig that fails gives -1 and misses the
    // expected time.
    world.put({0, 0, 0}, "default:dirt");
    return ann.dig({0, 0, 0}).value_or(-1);
  };
  const auto times = [&] { return world->dig_time(Node{"default:dirt"}, ann->wielded_item()).value_or(-1); };
  EXPECT_NEAR(dig(), 0.1, 0.01);
  EXPECT_EQ(ann->wielded_item(), shovel) << "not written anew";
  ItemStack sword("wyrmhold:sword_fire_draconic_steel");
  sword.meta().set("dragon_id", id);
  ann.hold(sword);
  Dragon& struck = dragon("Rime", {-4, 0.5, 0});
  ann.clients().left_click(*ann, Pointed::object(struck.object));
  EXPECT_LT(struck.hp, struck.max_health);
  EXPECT_EQ(ann->wielded_item(), sword) << "it never wears";
  ann.hold(shovel);
  ash.entity<Dragon>()->object.set_pos({0, 100, 0});
  // The dig brings the tool up to date, and times() then measures what it has become: slower with
  // the dragon far away, and slower still with it stored in an item.
  dig();
  EXPECT_NEAR(times(), 1.1 / 3, 0.01);
  Record& record = wyrmhold::wyrmhold(*world).dragons.at(id);
  record.stored_in_item = true;
  dig();
  EXPECT_NEAR(times(), 2.1 / 3, 0.01);

  record.stored_in_item = false;
  ObjectRef(ash).remove();
  world.wait(0.1);
  // The dragon goes first and its record after it. The reference record points to this entry and
  // must not be used from here on.
  wyrmhold::wyrmhold(*world).dragons.erase(id);
  dig();
  // With no record left of its dragon, the tool is gone after one more dig.
  EXPECT_TRUE(ann->wielded_item().empty());
}

}  // namespace
