/*
 * Plays out deaths in small test worlds and checks where the belongings end up, who may reach them
 * and when that changes. The fixture's world has two players and one fixed place of death. Deaths
 * are set off by setting the hit points to 0, and a respawn form brings the player back before the
 * next one. Time passes only through step and wait, so the ages in the infotexts can be worked out
 * exactly.
 */
#include "bones/bones.h"

#include "app/packages.h"
#include "engine/server/test_world.h"

using namespace engine;

namespace {

class BonesTest : public testing::Test {
 protected:
  // Without its escapes, translated text compares equal to plain English.
  std::string infotext(Pos pos) { return strip_escapes(world->world.meta(pos).get("infotext")); }

  TestWorld world{{.packages = all_packages(), .only = {"bones", "creative", "bucket"}}};
  TestPlayer ann = world.join("ann"), bob = world.join("bob");
  const Pos grave{0, 1, 0};
};

// One world serves the whole table, so each round rebuilds the nodes, settings, privileges and
// main list it depends on.
TEST_F(BonesTest, WhereThingsGo) {
  struct Case {
    std::string_view name, mode, around, here;  // nodes around and at the place of death
    bool guarded, creative;
    int stones;
    std::string_view log, bones;  // where bones stand then
    std::string_view lying;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"as usual", "bones", "air", "air", false, false, 10, "Bones placed", "here", ""},
           {"unknown mode", "cake", "air", "default:grass_1", false, false, 10, "Bones placed", "here", ""},
           {"in water", "bones", "air", "default:water_source", false, false, 10, "Bones placed", "here", ""},
           {"in somebody's garden", "bones", "air", "default:grass_1", true, false, 10, "Bones placed", "beside", ""},
           {"in rock", "bones", "default:stone", "default:stone", false, false, 10, "Inventory dropped", "",
            "bones:bones, default:stone 10"},
           {"drop", "drop", "air", "air", false, false, 10, "Inventory dropped", "", "bones:bones, default:stone 10"},
           {"keep", "keep", "air", "air", false, false, 10, "No bones placed", "", ""},
           {"creative", "bones", "air", "air", false, true, 10, "No bones placed", "", ""},
           {"with nothing", "drop", "air", "air", false, false, 0, "No bones placed", "", ""}}) {
    SCOPED_TRACE(c.name);
    // Counts through a 3x3x3 cube around the grave, x fastest, then y, then z; i = 13 gives offset
    // (0,0,0), the grave itself.
    for (int i = 0; i < 27; ++i) {
      const Pos pos = grave + Pos{i % 3 - 1, i / 3 % 3 - 1, i / 9 - 1};
      world.put(pos, pos == grave ? c.here : c.around);
    }
    world->settings.set("bones_mode", std::string(c.mode));
    // Guards the air as well. Bones still land beside the grass, because air is accepted before
    // protection is looked at.
    world->hooks.is_protected = [&](Pos, const std::string&) { return c.guarded; };
    // A repeated "interact" stands for having no creative privilege.
    world->set_privileges("ann", {"interact", c.creative ? "creative" : "interact"});
    ann->inventory()->set_list("main", std::vector<ItemStack>(32));
    if (c.stones) ann->inventory()->add("main", ItemStack("default:stone", c.stones));
    ann->set_pos(grave);
    // Drops what was logged before, so that the text below comes from this death.
    world->log.take();
    ann->set_hp(0);
    EXPECT_EQ(world->log.take().back().text, "ann dies at (0,1,0). " + std::string(c.log));
    const auto placed = world->world.nodes_in_area(grave - Pos{1, 1, 1}, grave + Pos{1, 1, 1}, "bones:bones").positions;
    EXPECT_EQ(placed.size(), c.bones.empty() ? 0u : 1u);
    if (!placed.empty()) {
      // For "beside" it is enough that the bones are not on the grave itself; which neighbour gets
      // them is left open.
      EXPECT_EQ(placed[0] == grave, c.bones == "here");
      EXPECT_EQ(world->world.meta(placed[0]).inventory().get_stack("main", 1).to_string(), "default:stone 10");
    }
    // Kept belongings stay with the player; otherwise they have left the inventory, whether buried
    // or scattered.
    EXPECT_EQ(ann.count("default:stone"), c.log == "No bones placed" ? c.stones : 0);
    EXPECT_EQ(world.pick_up(), c.lying);
    ann.clients().submit(*ann, {{"respawn", "true"}});
  }
}

// Standing at y = -10.5 the player touches two cells: rounding away from zero gives -11, plain
// rounding -10. With a stone floor the bones must take -10, with water below they take -11, which
// is tried first.
TEST_F(BonesTest, TheDrownedLeaveThemBelowSeaLevelToo) {
  const Pos feet{0, -10, 0};
  for (const auto& [floor, place] : {std::pair{"default:stone", feet}, {"default:water_source", down(feet)}}) {
    // Here y runs from the feet to two nodes above. Refilling also replaces bones left at the feet
    // by the round before.
    for (int i = 0; i < 27; ++i) world.put(feet + Pos{i % 3 - 1, i / 3 % 3, i / 9 - 1}, "default:water_source");
    world.put(down(feet), floor);
    ann->set_pos(Vec3(feet) - Vec3{0, 0.5, 0});
    ann.hold("default:stone");
    ann->set_hp(0);
    EXPECT_EQ(world.node(place), "bones:bones") << floor;
    ann.clients().submit(*ann, {{"respawn", "true"}});
  }
}

// Follows one grave from fresh to old with the default 1200 seconds, then checks bones placed by
// hand.
TEST_F(BonesTest, TheyAreTheDeadPlayersForAWhile) {
  // Moves things the way a client does: open the form with a right click, shift a stack into the
  // player's slot 9, close the form.
  const auto take = [&](TestPlayer who, int slot, int count) {
    who.right(grave);
    who.clients().move_items(*who, "nodemeta:0,1,0", "main", slot, "current_player", "main", 9, count);
    who.clients().close(*who);
  };
  ann.hold({"default:stone", 10});
  ann->inventory()->add("craft", "default:stick");
  ann->set_pos(grave);
  ann->set_hp(0);
  ann.clients().submit(*ann, {{"respawn", "true"}});
  EXPECT_EQ(infotext(grave), "ann's fresh bones");
  EXPECT_TRUE(ann->inventory()->is_empty("main") && ann->inventory()->is_empty("craft"));
  // After 1199 seconds the last tick of 10 was at 1190, so the bones are still fresh and bob gets
  // nothing by punch, form or digging.
  for (const int seconds : {0, 1199}) {
    for (int i = 0; i < seconds; ++i) world->step(1);
    bob.left(grave);
    take(bob, 1, 10);
    EXPECT_FALSE(bob.dig(grave));
    EXPECT_TRUE(bob->inventory()->is_empty("main"));
  }
  // 1199 + 11 = 1210 seconds, past the tick at 1200 that opens the bones to others.
  world.wait(11);
  EXPECT_EQ(infotext(grave), "ann's old bones");
  take(bob, 1, 10);
  EXPECT_EQ(bob.count("default:stone"), 10);
  // Slot 9 is where take puts things, so the stones have to go before the stick can come.
  bob->inventory()->set_stack("main", 9, {});
  // The stick came from the craft list, which is emptied after main, and so lies in slot 2. Taking
  // this last thing also hands over the bones and removes the node.
  take(bob, 2, 1);
  EXPECT_EQ(bob.count("default:stick"), 1);
  EXPECT_EQ(bob.count("bones:bones"), 1);
  EXPECT_EQ(world.node(grave), "air");
  world.wait(20);

  // Placed by hand they hold nothing, and break.
  bob->set_pos(grave + Pos{1, 0, 0});
  bob.hold("bones:bones");
  bob.right(down(grave));
  bob.hold({});
  // These bones have no owner, but a punch leaves them alone since they carry no infotext.
  bob.left(grave);
  EXPECT_EQ(world.node(grave), "bones:bones");
  EXPECT_TRUE(ann.dig(grave));
}

TEST_F(BonesTest, APunchCollectsWhatFits) {
  // The lists are read at the time of death, so one added after start counts too. Being last,
  // "bag" finds the 32 slots already filled by main.
  auto& lists = world->packages.get<bones::Bones>().player_inventory_lists;
  lists.push_back("bag");
  ann->inventory()->set_list("main", std::vector<ItemStack>(32, "default:pick_stone"));
  ann->inventory()->set_list("bag", {"default:dirt"});
  ann->set_pos(grave);
  ann->set_hp(0);
  EXPECT_EQ(world.pick_up(), "default:dirt");  // 33 things in 32 slots
  ann.clients().submit(*ann, {{"respawn", "true"}});

  // The stone blocks the last slot: 31 picks come back, and collecting stops at the 32nd, which
  // stays in the grave.
  ann->inventory()->set_stack("main", 32, "default:stone");
  ann.left(grave);
  EXPECT_EQ(ann.count("default:pick_stone"), 31);
  EXPECT_EQ(world->world.meta(grave).inventory().get_stack("main", 32).name(), "default:pick_stone");
  ann->inventory()->set_stack("main", 32, {});
  world.put(up(grave), "default:sand");
  ann.left(grave);
  EXPECT_EQ(ann.count("default:pick_stone"), 32);
  EXPECT_EQ(world.node(grave), "air");
  EXPECT_EQ(world.node(up(grave)), "air") << "what rested on them falls";
  // The 32 picks leave no slot for the bones item, so it lies on the ground.
  EXPECT_EQ(world.pick_up(), "bones:bones");
}

// By default, guarded ground starts the count at 1200 - 300 = 900, so 300 seconds are enough. An
// early time of 0 removes that head start, a share time of 0 keeps the bones the owner's, and
// "soon" is no number and falls back to 1200.
TEST_F(BonesTest, OthersWaitAsTheSettingsSay) {
  struct Case {
    std::map<std::string, std::string> settings;
    bool guarded;
    std::string_view after_290, after_300, after_1200;
  };
  for (const Case& c : std::initializer_list<Case>{
           {{}, true, "ann's fresh bones", "ann's old bones", "ann's old bones"},
           {{{"share_bones_time_early", "0"}}, true, "ann's fresh bones", "ann's fresh bones", "ann's old bones"},
           {{{"share_bones_time", "0"}}, false, "ann's bones", "ann's bones", "ann's bones"},
           {{{"share_bones_time", "soon"}}, false, "ann's fresh bones", "ann's fresh bones", "ann's old bones"}}) {
    // The times are read once when the mod starts, so each case needs a world of its own.
    TestWorld other{{.packages = all_packages(), .only = {"bones"}, .settings = c.settings}};
    other->hooks.is_protected = [&](Pos, const std::string&) { return c.guarded; };
    TestPlayer ann = other.join("ann");
    ann.hold("default:stone");
    ann->set_pos(grave);
    ann->set_hp(0);
    const auto infotext_after = [&](int steps) {
      while (steps-- > 0) other->step(10);
      return strip_escapes(other->world.meta(grave).get("infotext"));
    };
    // Steps add up over the three checks: 29, 30 and 120 steps of 10 seconds make 290, 300 and
    // 1200.
    EXPECT_EQ(infotext_after(29), c.after_290);
    EXPECT_EQ(infotext_after(1), c.after_300);
    EXPECT_EQ(infotext_after(90), c.after_1200);
  }
}

}  // namespace
