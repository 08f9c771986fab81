/*
 * Plays the inventory screen as a player would: fields go in through a test client, then the form,
 * the lists, the HUD and the stored records are compared with what is expected. The screen tests
 * share a fixture that starts a fresh world with a player, "ann", and some made-up items. The
 * tests of stored records and progressive mode build their own worlds, and the rewriting of
 * modules needs none. Inside a test the steps build on each other, since filled slots, opened
 * pages and changed settings carry over. Where the form depends on what is carried or allowed, the
 * world must run on briefly before it is read.
 */
#include "beds/beds.h"
#include "tabrix/rewrite.h"
#include "tabrix/test_screen.h"

using namespace engine;

namespace tabrix {
namespace {

void add_odd_things(Server& server) {
  Content& content = server.content;
  // The descriptions have no capital, so the screen has to make "Oak" of "oak" itself.
  for (const char* const name : {"pulp", "oak", "elm", "tub", "board"})
    content.register_craft_item("test:" + std::string(name), {.description = name});
  // Oak and elm both answer to group:timber, so one thing can fit a cell by name and another by
  // group.
  content.edit("test:oak")->groups = content.edit("test:elm")->groups = "timber=1";
  content.edit("test:tub")->description = "";
  // At most one drop falls. Pulp comes one time in three, the heap itself is certain, and so the
  // oak behind it can never be reached.
  content.register_node(
      "test:heap",
      {.description = "Heap",
       .drop = DropList{
           .max_items = 1,
           .items = {{.items = {"test:pulp 2"}, .rarity = 3}, {.items = {"test:heap"}}, {.items = {"test:oak"}}}}});
  server.hooks.register_craft(shaped("test:board", "test:oak group:timber"));
  // Two elms and an oak are used up, but the one replacement gives back a single oak, not one for
  // each elm.
  CraftDef soaked = shaped("test:pulp 4", "test:elm test:elm / - test:oak");
  soaked.replacements = {{"test:elm", "test:oak"}};
  server.hooks.register_craft(soaked);
}

class InventoryScreen : public ScreenTest {
 protected:
  InventoryScreen() : ScreenTest({}, add_odd_things) {}
};

// ---- Recipes

TEST_F(InventoryScreen, QuickCraftingMakesWhatTheThingsAreEnoughFor) {
  // Of the 12 glass 10 become 20 bottles, though the slider asked for nine crafts; the 2 left are
  // too few for another.
  give(1, "default:glass 12");
  search("bottle");
  press("vessels:glass_bottle");
  press("crafting_rcp");
  EXPECT_TRUE(press("craft_rcp", {{"scrbar_rcp", "9"}}));  // the slider counts first
  press("craft_rcp");
  EXPECT_EQ(slot("main", 1) + ", " + slot("main", 2), "default:glass 2, vessels:glass_bottle 20");

  give(1, "default:glass 12");
  world.wait(0.1);
  press("crafting_rcp");
  // The glass goes after the panel was opened and without a wait, so crafting has to look at the
  // inventory again instead of trusting what the form was drawn for.
  give(1, {});
  press("craft_rcp");
  EXPECT_EQ(ann.count("vessels:glass_bottle"), 20) << "made of glass that isn't there any more";

  // forge() skips the check that a field is on the screen. None of this junk, not even an item
  // that exists, may change what is being looked at.
  forge({{"craft_rcp", "true"}, {"default:mese", "true"}, {"goto_page", "nan"}, {"", ""}, {"_", ":"}});
  EXPECT_EQ(data().query_item, "vessels:glass_bottle");
}

TEST_F(InventoryScreen, EachThingServesOneCellAndNamedOnesStay) {
  // A stack with a description of its own counts as named and must not be used up, though its item
  // fits the recipe.
  ItemStack named("test:oak 5");
  named.meta().set("description", "Grandfather's");
  give(1, named);
  give(2, "test:oak 1");
  search("test:board");
  press("test:board");
  // The single plain oak fills the cell that asks for oak and can't fill the timber cell as well,
  // so one timber is missing.
  EXPECT_EQ(tooltip("Missing"), "Missing materials for crafting:\n1× group:timber");
  give(3, "test:elm 4");
  give(4, "test:oak 2");
  world.wait(0.1);
  EXPECT_EQ(tooltip("Missing"), "") << "the form follows what is carried";
  press("crafting_rcp");
  // Plain oaks are now 1 + 2 = 3 and elms 4. Each board needs an oak by name and the elms serve as
  // timber, which makes three boards and leaves one elm.
  EXPECT_TRUE(shows("max=3"));
  press("scrbar_rcp", {{"scrbar_rcp", "CHG:3"}});
  // press() writes "true" into the field it is named after, so a value for that field has to be
  // submitted directly.
  ann.clients().submit(*ann, {{"scrbar_rcp", "CHG:3"}});
  press("craft_rcp");
  // Three checks in one text: the named oaks are untouched, the player is still ann, and there are
  // 3 boards.
  EXPECT_EQ(slot("main", 1) + ann.name() + std::to_string(ann.count("test:board")), "test:oak 5ann3");
  EXPECT_EQ(ann.count("test:elm"), 1);

  // One thing a craft leaves something, not each of its kind.
  ann->inventory()->set_list("main", std::vector<ItemStack>(36));
  give(1, "test:elm 2");
  give(2, "test:oak 1");
  search("test:pulp");
  press("test:pulp");
  press("crafting_rcp");
  press("craft_rcp");
  EXPECT_EQ(ann.count("test:pulp"), 4);
  // The oak that was put in is gone and this one came back for an elm. Had both elms left
  // something, there would be two.
  EXPECT_EQ(ann.count("test:oak"), 1);
}

TEST_F(InventoryScreen, TellsHowThingsAreMadeFoundAndBurnt) {
  // Each case opens an item and compares the tooltip of one button in its recipe. The flint's
  // 6.25% is 100 / 16, and the hoe's 2% is the share that one repair gives back.
  const struct {
    const char *item, *button, *tooltip;
  } kCases[] = {
      {"default:flint", "_default:flint", "Flint\n6.25% of chance to drop"},
      {"bucket:bucket_lava", "bucket:bucket_lava",
       "Lava Bucket\nBurning time: 60\nReplaced by Empty Bucket on burning"},
      {"beds:bed_bottom", "group!wood!default:wood", "Any wood planks\nBurning time: 7"},
      {"default:glass", "vessels:glass_fragments", "Glass Fragments\nCooking time: 3"},
      {"test:pulp", "test:elm", "Elm\nReplaced by Oak on crafting"},
      {"farming:hoe_stone", "_farming:hoe_stone", "Stone Hoe\nRepairable by step of 2%"},
  };
  for (const auto& [item, button, text] : kCases) {
    search(item);
    press(item);
    EXPECT_EQ(tooltip(button), text) << item;
  }
  // The heap's first sure drop ends its list, and it isn't told that it drops itself.
  const RecipeLists pulp = tabrix().get_recipes("test:pulp");
  // The craft and the heap. This is an ASSERT because the next line reads the second entry.
  ASSERT_EQ(pulp.recipes.size(), 2u);
  EXPECT_EQ(pulp.recipes[1].type + ' ' + pulp.recipes[1].output, "digging_chance test:pulp 2");
  // Neither the unreachable drop nor being left over from a craft counts as a way to get oak.
  EXPECT_TRUE(tabrix().get_recipes("test:oak").recipes.empty());
  EXPECT_EQ(tabrix().get_recipes("beds:bed").recipes.size(), 1u) << "by its older name";
  // By name in the pulp, and as group:timber in the board.
  EXPECT_EQ(tabrix().get_recipes("test:elm").usages.size(), 2u);
  EXPECT_EQ(tabrix().get_recipes("default:coal_lump").usages.back().burntime, 40);
}

// ---- The list

TEST_F(InventoryScreen, SearchesPagesAndFolds) {
  // items() parses the form anew on each call, so this tells of the page on show at that moment.
  const auto has = [&](const char* item) { return std::ranges::count(items(), item) > 0; };
  EXPECT_TRUE(has("default:axe_steel") && !has("default:axe_stone"));
  press("default:axe_steel");
  // An opened group shows its other members, and the item that stands for it appears once more
  // with "_" before its name, as the plain name is taken by the button that folds.
  EXPECT_TRUE(has("default:axe_stone") && has("_default:axe_steel"));
  press("default:axe_steel");
  EXPECT_FALSE(has("default:axe_stone"));

  const auto first = items();
  press("prev_page");
  EXPECT_NE(items(), first);
  press("next_page");
  EXPECT_EQ(items(), first);
  // A page of 0 here stands for the last one, whose number is known only when the test runs.
  // "-1e300" fits no int, so it has to be limited before it is converted.
  for (const auto& [text, page] : {std::pair{"99", 0}, {"0", 1}, {"-1e300", 1}, {"two", 1}}) {
    // This brings up the field for the page number, which submit() would refuse if it weren't on
    // the screen.
    press("pagenum");
    ann.clients().submit(*ann, {{"goto_page", text}});
    EXPECT_EQ(data().pagenum, page ? page : data().pagemax) << text;
  }

  // Words match in either case, and control characters are dropped. The literal with \x01 is split
  // because the "e" of "elm" would otherwise be read as a further hex digit. The last text is form
  // syntax and must be searched for as it stands.
  const struct {
    const char* text;
    std::vector<std::string> found;
  } kCases[] = {
      {"Pick STEEL", {"default:pick_steel"}},
      {"+groups=timber", {"test:elm", "test:oak"}},
      {"\x01"
       "elm +groups=timber",
       {"test:elm"}},
      {"elm +nogroup=timber", {}},
      {"];label[0,0;\\", {}},
  };
  for (const auto& [text, found] : kCases) {
    search(text);
    EXPECT_EQ(items(), found) << text;
    press("cancel");
  }
  EXPECT_EQ(items(), first);
  press("enable_search");
  ann.clients().submit(*ann, {{"filter", "test:elm"}});
  EXPECT_EQ(items(), (std::vector<std::string>{"test:elm"})) << "Enter sends it";
  press("cancel");
  press("itab_3");
  EXPECT_FALSE(has("default:apple"));
  EXPECT_TRUE(has("default:book"));
}

TEST_F(InventoryScreen, CreativePlayersTakeWhatTheyPress) {
  world->set_privileges("ann", {"interact", "creative"});
  world.wait(0.1);
  search("test:");
  press("test:elm");
  EXPECT_EQ(slot("main", 1), "test:elm 99");
  // Slot 2 has to stay empty through two tries: a forged field for the tub, and a press after
  // "interact" was taken away, with no wait for the form to notice.
  forge({{"test:tub", "true"}});
  world->set_privileges("ann", {"creative"});
  press("test:elm");
  EXPECT_EQ(slot("main", 2), "");
}

// ---- What is carried

TEST_F(InventoryScreen, SortsAndKeepsWhatNoLongerFits) {
  // The cobble adds up to 50 + 50 + 30 = 130, which sorting joins into 99 and 31; the apple goes
  // before it by name.
  for (const auto& [number, count] : {std::pair{3, 50}, {9, 50}, {30, 30}})
    give(number, ItemStack("default:cobble", count));
  give(20, "default:apple");
  press("sort");
  EXPECT_EQ(slot("main", 1) + ", " + slot("main", 2) + ", " + slot("main", 3) + slot("main", 4),
            "default:apple 1, default:cobble 99, default:cobble 31");
  press("settings");
  press("setting_sorting");
  press("cb_reverse_sorting");
  ann.clients().submit(*ann, {{"cb_reverse_sorting", "true"}});
  press("sort");
  EXPECT_EQ(slot("main", 3), "default:apple 1");

  // The older layout has 32 slots in place of 36, so four full stacks lose their place and must be
  // dropped, not deleted.
  for (int i = 1; i <= 36; ++i) give(i, "default:dirt 99");
  press("setting_style");
  ann.clients().submit(*ann, {{"cb_legacy_inventory", "true"}});
  EXPECT_EQ(ann.count("default:dirt"), 32 * 99);
  EXPECT_EQ(lying(), std::vector<std::string>(4, "default:dirt 99"));

  // The 900 is held at the highest step, 8, which the form writes as a font size of 24.
  ann.clients().submit(*ann, {{"sb_font_size", "CHG:900"}});
  EXPECT_EQ(data().font_size, 8);
  EXPECT_TRUE(shows("label,field;font_size=24"));
}

TEST_F(InventoryScreen, WhatIsBeingEatenIsSortedAfterwards) {
  press("settings");
  press("setting_sorting");
  for (const char* const name : {"cb_auto_sorting", "cb_reverse_sorting"}) ann.clients().submit(*ann, {{name, "true"}});
  ann->set_hp(10);
  ann.hold("default:apple 5");
  give(2, "default:mese 3");
  ann.clients().left_click(*ann);
  // Right after the bite the apples are still in the hand's slot. Sorting waits for the next step,
  // since moving stacks during the click could put the bitten one back in the wrong place.
  EXPECT_EQ(slot("main", 1) + slot("main", 2), "default:apple 4default:mese 3");
  world.wait(0.1);
  EXPECT_EQ(slot("main", 1) + slot("main", 2), "default:mese 3default:apple 4");
}

TEST_F(InventoryScreen, ABackpackKeepsItsContentWhereverItGoes) {
  give(1, "tabrix:bag_small");
  give(2, "default:diamond 10");
  give(3, "default:apple 3");
  give(4, "tabrix:bag_medium");
  const auto name = [&] { return ItemStack(data().bag).description(world->content); };
  drag("main", 1, "bag", 1);
  drag("main", 2, "content", 1, 4);
  drag("main", 3, "content", 2);
  // The eighth slot is the small bag's last; the drag to a ninth moves nothing, so 10 - 4 - 1 = 5
  // diamonds stay behind.
  drag("main", 2, "content", 8, 1);
  drag("main", 2, "content", 9, 1);
  // Three of eight slots are filled: 37.5%, rounded down.
  EXPECT_EQ(name(), "Small Backpack (37% full)");
  EXPECT_EQ(slot("content", 9) + slot("main", 2), "default:diamond 5");
  drag("main", 4, "bag", 1);
  EXPECT_EQ(told(), "[tabrix] There is already a bag");

  press("bag_rename");
  press("confirm_rename", {{"bag_newname", "\tann's <b>(all) " + std::string(60, 'z') + "é"}});
  // The tab and the round brackets go, and words get capitals. The name is cut at 64 letters only
  // after that: 13 before the first z and 51 of the 60.
  EXPECT_EQ(name(), "Ann's <B>All Z" + std::string(50, 'z') + " (37% full)");
  EXPECT_TRUE(shows("Ann's \\\\<B>All"));

  // After a clean stop and after a crash the diamonds must still be ten: 5 carried, 4 and 1
  // packed. If bag and inventory were saved at different moments, the crash could double or lose
  // five.
  for (const bool crash : {false, true}) {
    world->save();
    if (crash) drag("main", 2, "content", 3);  // and is undone with the rest
    world.restart(crash);
    world.join("ann");
    EXPECT_EQ(slot("main", 2) + ' ' + slot("content", 1) + ' ' + slot("content", 3) + ' ' + slot("content", 8),
              "default:diamond 5 default:diamond 4  default:diamond 1");
  }

  // Into another one only when it is empty, and never into itself.
  drag("bag", 1, "main", 1);
  EXPECT_EQ(slot("content", 1), "");
  drag("main", 4, "bag", 1);
  // The small bag still has its content, so the medium one refuses it.
  drag("main", 1, "content", 1);
  EXPECT_EQ(slot("content", 1), "");
  drag("bag", 1, "content", 1);
  EXPECT_EQ(slot("bag", 1) + slot("content", 1), "tabrix:bag_medium 1");
  drag("bag", 1, "main", 5);
  drag("main", 1, "bag", 1);
  ann->set_hp(0);
  // Of all that is carried only the bag falls on death. The next line reads the first entry, hence
  // ASSERT.
  ASSERT_EQ(lying().size(), 1u);
  EXPECT_EQ(ItemStack(lying()[0]).description(world->content).substr(0, 13), "Ann's <B>All ");
  // The slot, its content and the stored record must all be empty, or the bag would exist twice.
  EXPECT_EQ(slot("bag", 1) + slot("content", 1) + data().bag, "");
}

TEST_F(InventoryScreen, ABackpackThatIsSewnIntoAnotherGivesBackWhatIsInIt) {
  ItemStack packed("tabrix:bag_small");
  // A bag carries its content in its own meta, as a table from slot number to item text.
  packed.meta().set("content", serialize(Table{{3, "default:diamond 7"}}));
  Inventory& own = *ann->inventory();
  for (const int cell : {1, 3, 4, 6}) own.set_stack("craft", cell, "farming:string");
  own.set_stack("craft", 2, packed);
  own.set_stack("craft", 5, "tabrix:bag_small");
  // Taking the result out of the preview is what carries out the craft.
  ann.clients().move_items(*ann, "current_player", "craftpreview", 1, "current_player", "main", 1, 1);
  // The 7 diamonds from the used-up bag and the 1 new bag.
  EXPECT_EQ(ann.count("default:diamond") + ann.count("tabrix:bag_medium"), 8);

  // Two players whose names could be taken for each other's places.
  TestPlayer other = world.join("content_ann");
  give(3, packed);
  drag("main", 3, "bag", 1);
  other->inventory()->set_stack("main", 1, "tabrix:bag_small");
  other.clients().move_items(*other, "current_player", "main", 1, "detached:tabrix_bag_content_ann", "main", 1, 1);
  EXPECT_EQ(slot("content", 3), "default:diamond 7");
  // The end of "tabrix_content_ann" is also this player's whole name, but the place is ann's and
  // nothing may be taken from it.
  EXPECT_FALSE(
      other.clients().move_items(*other, "detached:tabrix_content_ann", "main", 3, "current_player", "main", 2, 1));
}

// ---- Waypoints and home

TEST_F(InventoryScreen, WaypointsLastAndLeadBack) {
  const auto marker = [&] {
    for (const auto& [id, element] : ann->huds())
      if (element.type == "waypoint") return element.name;
    return std::string();
  };
  world.put({2, 1, 0}, "default:goldblock");
  press("btn_waypoints");
  // The control character is dropped, while the form's and the markup's own signs are kept and
  // have to come through unharmed.
  press("waypoint_add", {{"waypoint_name", "\x02gold]; <b>"}});
  press("waypoint_add", {{"waypoint_name", "again"}});
  EXPECT_EQ(told(), "[tabrix] You already have set a waypoint at this position");
  ann->set_pos({300, 0.5, 0});
  world.wait(60);
  world.restart();
  world.join("ann");
  EXPECT_EQ(marker(), "gold]; <b>");
  press("btn_waypoints");
  press("waypoint_1_see");
  // Ann stands 300 nodes away after a restart, so the gold block can only come from stored land
  // that the preview loads.
  EXPECT_TRUE(shows("default_gold_block.png"));
  press("waypoint_1_hide");
  EXPECT_EQ(marker(), "");
  // The same button shows the marker again.
  press("waypoint_1_hide");

  // She has no teleport privilege yet and there is no ninth waypoint, so neither field may do
  // anything.
  forge({{"waypoint_1_teleport", "true"}, {"waypoint_9_delete", "true"}});
  EXPECT_EQ(ann->pos().x, 300);
  world->set_privileges("ann", {"interact", "teleport", "home"});
  // The button isn't on the page shown here and the press is refused, which is why there is no
  // home yet further down.
  press("set_home");
  world.wait(0.1);
  EXPECT_TRUE(shows("waypoint_1_teleport")) << "the form follows what one may do";
  const ObjectRef boat = world->objects.add_entity({300, 1, 2}, "boats:boat");
  ann.right(boat);
  EXPECT_TRUE(ann->ref().parent());
  press("btn_waypoints");
  press("waypoint_1_teleport");
  EXPECT_FALSE(ann->ref().parent());
  // Teleporting ends a quarter node above the stored place: y 0.5 becomes 0.75, which rounds to 1.
  EXPECT_EQ(round_pos(ann->pos()), (Pos{0, 1, 0}));
  press("home");
  EXPECT_EQ(told(), "[tabrix] No home set");
  press("settings");
  press("set_home");
  ann->set_pos({9, 0.5, 0});
  press("home");
  EXPECT_EQ(ann->pos().x, 0);

  // Whoever sleeps gets up first.
  world->time.set_time_of_day(0);
  world.put({9, 1, 1}, "beds:bed_bottom");
  world.put({9, 1, 2}, "beds:bed_top");
  ann->set_pos({9, 0.5, 0});
  ann.right({9, 1, 1});
  const auto& sleepers = world->packages.get<beds::Beds>().player;
  EXPECT_TRUE(sleepers.contains("ann"));
  forge({{"home", "true"}});
  EXPECT_FALSE(sleepers.contains("ann"));
  EXPECT_EQ(round_pos(ann->pos()), (Pos{0, 1, 0}));

  // Each place is another node, so only the limit can refuse one. The gold waypoint is already
  // there, so 29 are added and two refused.
  for (int i = 0; i < 31; ++i) {
    ann->set_pos({double(i + 1), 0.5, 3});
    press("waypoint_add");
  }
  EXPECT_EQ(data().waypoints.size(), 30u);
  press("waypoint_1_delete");
  // With the gold one gone, the first of those added without a name moves up.
  EXPECT_EQ(data().waypoints[0].name, "Waypoint");
}

TEST_F(InventoryScreen, NoticesRiseAndLeaveAndTheHandIsNamed) {
  const auto text = [&](std::string_view wanted) -> const HudElement* {
    for (const auto& [id, element] : ann->huds())
      if (strip_escapes(element.text) == wanted) return &element;
    return nullptr;
  };
  tabrix().hud_notif("ann", "first", "");
  tabrix().hud_notif("ann", "second", "a.png");
  world.wait(1.5);
  // Heights count downwards, so the older notice stands 125 above the newer one.
  EXPECT_NEAR(text("first")->offset_y, 40 - 250, 20);
  EXPECT_NEAR(text("second")->offset_y, 40 - 125, 20);
  world.wait(12);
  EXPECT_FALSE(text("first") || text("second"));

  ItemStack red("default:apple");
  red.meta().set("short_description", colorize("#f00", "Red"));
  give(2, red);
  press("settings");
  press("setting_style");
  ann.clients().submit(*ann, {{"cb_wielditem_hud", "true"}});
  ann->wield_slot = 2;
  world.wait(0.1);
  EXPECT_TRUE(text("Red"));
  world.wait(3);
  EXPECT_FALSE(text("Red"));
}

// ---- Who sees it, and what is kept

TEST_F(InventoryScreen, OldClientsAreSentAway) {
  world->clients().join("old", {}, 3);
  Player& old = *world->get_player_by_name("old");
  EXPECT_EQ(world->clients().form(old).name, "tabrix_outdated");
  old.set_hp(10);
  // Even after a change of health no inventory form is made for such a client.
  EXPECT_EQ(old.inventory_form, "");
  // Closing the notice is what sends the player away, after which `old` must not be used.
  world->clients().close(old);
  world->clients().send_kicked_away();
  EXPECT_FALSE(world->get_player_by_name("old"));
}

TEST(StoredRecords, WhatDoesntFitIsLeftOutAndWhatCantBeReadIsKept) {
  // Two worlds share one database. The first has no tabrix in it and only plants the text; its
  // block ends, and the world with it, before the second one reads.
  const auto open = [](const std::string& text) {
    const std::shared_ptr<Database> memory = memory_database();
    {
      TestWorld before{{.more =
                            [text](Server& server) {
                              server.on_packages_loaded([&server, text] {
                                // Storage belongs to the current package, so the text is written
                                // in tabrix's name.
                                const AsPackage as(server.content.current_package, "tabrix");
                                server.storage().set("data", text);
                              });
                            },
                        .packages = all_packages(),
                        .only = {"default"},
                        .memory = memory}};
    }
    return std::make_unique<TestWorld>(
        TestSetup{.packages = all_packages(), .only = {"tabrix", "default"}, .memory = memory});
  };
  // A number too high is limited to 8, values of the wrong kind fall back to their defaults, and
  // of the three waypoints only the one with a readable place stays.
  auto world = open(
      "return {ann={font_size=99,sort=\"x\",bag=7,collapse=false,waypoints={{name=\"a\",pos=\"(1,2,3)\"},{pos=4},5}}}");
  TestPlayer ann = world->join("ann");
  const PlayerData& data = (*world)->packages.get<Tabrix>().data["ann"];
  EXPECT_EQ(data.font_size, 8);
  EXPECT_EQ(data.sort, 1);
  EXPECT_FALSE(data.collapse);
  EXPECT_EQ(data.waypoints.size(), 1u);

  // This ends the former world, and `data` with it.
  world = open("return {ann={home=");
  EXPECT_EQ(world->take_errors().size(), 1u);
  world->join("ann");
  // The broken text must still be there after a player has joined, not overwritten by new records.
  EXPECT_EQ((*world)->read_world_file("tabrix.unreadable"), "return {ann={home=");
}

TEST(ProgressiveMode, RecipesComeToLightWithWhatIsHeld) {
  TestWorld world{
      {.packages = all_packages(), .only = {"tabrix", "default"}, .settings = {{"tabrix_progressive_mode", "yes"}}}};
  TestPlayer ann = world.join("ann");
  const auto notices = [&] {
    std::string text;
    for (const auto& [id, element] : ann->huds())
      if (element.text.find("unlocked") != std::string::npos) text += element.text;
    return text;
  };
  const auto recipes = [&](const std::string& item) {
    ann.clients().submit_raw(*ann, "", {{"exit", "true"}});
    ann.clients().submit(*ann, {{item, "true"}});
    const PlayerData& data = world->packages.get<Tabrix>().data["ann"];
    // If the item wasn't on the screen the query didn't change, and the former item's recipes must
    // not be counted.
    return data.query_item == item ? data.recipes.list.size() : 0;
  };
  world.wait(0.5);
  EXPECT_EQ(notices(), "");
  ann->inventory()->set_stack("main", 1, "default:mese_crystal_fragment");
  world.wait(0.3);
  EXPECT_EQ(notices(), "2 new recipes unlocked!");
  ann.clients().submit(*ann, {{"itab_2", "true"}});
  EXPECT_EQ(recipes("default:mese_crystal"), 1u);
  world.restart();
  world.join("ann");
  world.wait(0.5);
  // What was found is stored, so joining again is no news.
  EXPECT_EQ(notices(), "");

  // Any tree's wood will do for what takes any wood.
  ann->inventory()->set_stack("main", 1, "default:pine_wood");
  // The stick lies in the craft grid and counts as held too. There is no stone, so its pickaxe
  // stays hidden.
  ann->inventory()->set_stack("craft", 1, "default:stick");
  world.wait(0.3);
  ann.clients().submit(*ann, {{"itab_2", "true"}});
  EXPECT_EQ(recipes("default:pick_wood"), 1u);
  EXPECT_EQ(recipes("default:pick_stone"), 0u);
}

// ---- For other packages

TEST_F(InventoryScreen, PackagesAddRecipesAndTabs) {
  // Registers a recipe for the tub and reads the last one back as its width and then its cells,
  // "-" for an empty one.
  const auto recipe = [&](Table definition) {
    definition.set("output", "test:tub 2");
    tabrix().register_craft(definition);
    const RecipeLists lists = tabrix().get_recipes("test:tub");
    if (lists.recipes.empty()) return std::string();
    std::string text = number_text(lists.recipes.back().width);
    for (const std::string& item : lists.recipes.back().items) text += ' ' + (item.empty() ? "-" : item);
    return text;
  };
  // "é" takes more than one byte, so the grid has to be cut by letters. Its second row is shorter
  // and is filled up to the width of 3.
  const Table key{{"#", "test:elm"}, {"é", "test:oak 2"}};
  EXPECT_EQ(recipe({{"grid", Table{{1, "é#é"}, {2, "#"}}}, {"key", key}}),
            "3 test:oak 2 test:elm test:oak 2 test:elm - -");
  EXPECT_EQ(recipe({{"items", Table{{1, "test:elm, test:elm"}, {2, "test:oak,       , test:oak"}}}}),
            "3 test:elm test:elm - test:oak - test:oak");
  tabrix().register_craft(Table{{"items", Table{}}});
  // The inventory's own tab counts towards the limit of six, so the sixth name is one too many.
  for (const char* const name : {"a", "b", "c", "d", "e", "f"}) tabrix().new_tab(name, {.description = name});
  tabrix().set_tab(*ann, "z");
  EXPECT_EQ(world.take_errors(), (std::vector<std::string>{"tabrix.register_craft: output missing",
                                                           "tabrix.new_tab: cannot add 'f' tab. Limit reached (6).",
                                                           "tabrix.set_tab: tab name 'z' does not exist"}));
  tabrix().override_tab("b", {.description = "Secret", .access = [](Player&, PlayerData&) { return false; }});
  press("sort");
  forge({{"tab_b", "true"}});
  EXPECT_EQ(data().tab, 1);
  press("tab_c");
  // A tab without access keeps its number: the inventory is 1, and "c" stays 4.
  EXPECT_EQ(data().tab, 4);
  EXPECT_FALSE(shows("tab_b"));
}

TEST(Rewrite, ModulesBecomePlain) {
  // Operators inside comments and words like "--" after a line break have to be told from real
  // ones, and a function whose name merely contains an element's name is left alone.
  const std::pair<const char*, const char*> kCases[] = {
      {"IMPORT(\"min\", \"max\")", "local min, max = tabrix.get(\"min\", \"max\")"},
      {"a.b += 5", "a.b = a.b + 5"},
      {"t[k]/=n", "t[k] = t[k] / n"},
      {"X -= (P) + Q", "X = X - (P) + Q"},
      {"k++\nj", "k = k + 1\nj"},
      {"\ti--\nx -- y", "\ti = i - 1\nx -- y"},
      {"label(x, y)", "fs('label', x, y)"},
      {"get_image_button(1)", "get_image_button(1)"},
      {"a <<= 2", "a = lshift(a, 2)"},
      {"f(a & b, c|d)", "f(band(a, b), bor(c, d))"},
      {"x = y - 1 -- plain", "x = y - 1 -- plain"},
  };
  for (const auto& [text, plain] : kCases) EXPECT_EQ(rewrite(text), plain);
  EXPECT_TRUE(load_module("mods/tabrix", "../../README.md", [](auto&, auto&) { return std::nullopt; }));
}

}  // namespace
}  // namespace tabrix
