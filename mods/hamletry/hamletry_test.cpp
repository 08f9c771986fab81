/*
 * Plays whole scenes in a simulated world: nodes are laid out, villagers hatch from a player's
 * egg, game time passes with wait(), and then nodes, packs, forms and messages are compared with
 * what should have come of it. The fixture holds the shared scenery and acts through ann, whose
 * clicks and form answers reach the mod as a player's do. Order matters within a scene, since
 * hatch() and begin_house() move ann and change what she holds. After a restart villagers are
 * looked up by name again. The last two tests need no world at all.
 */
#include "hamletry/hamletry.h"

#include <algorithm>

#include "building_sign/building_sign.h"
#include "default/test_game.h"
#include "hamletry/dialect.h"
#include "hamletry/neighbors.h"
#include "hamletry/state_machine.h"
#include "hamletry/surroundings.h"

using namespace engine;
using namespace hamletry;

namespace {

class HamletryTest : public default_::GameTest {
 protected:
  // Settings have to come in through the constructor, because init() reads them while the mod
  // loads; setting them in a test body would be too late. SelfEmployed and OwnersLand rely on
  // this.
  explicit HamletryTest(std::map<std::string, std::string> settings = {})
      : GameTest({"hamletry", "building_sign"}, std::move(settings)) {
    world->packages.source_folder = source_folder();
  }

  Hamletry& hamletry() { return world->packages.get<Hamletry>(); }
  // The result of the lookup is dereferenced unchecked, so the villager with this number must
  // exist. Numbers start at 0 for the first one hatched.
  Villager& villager(int number = 0) {
    return *hamletry().get_villager("hamletry:villager_male_" + std::to_string(number));
  }
  /// Out of ann's egg, onto the ground there.
  Villager& hatch(Pos ground, const std::string& job = {}, std::initializer_list<const char*> items = {}) {
    // Ann is moved two nodes to the side of the ground she clicks, so a test that needs her
    // elsewhere must place her after hatching, not before.
    ann->set_pos(ground + Vec3{0, 0.5, -2});
    ann.hold("hamletry:villager_male_egg");
    EXPECT_TRUE(ann.left(ground));
    // The counter holds the next free number, so the newcomer has the one before it: after the
    // first egg it reads 1 and he is villager 0.
    Villager& hatched = villager(hamletry().manufacturing_data["hamletry:villager_male"] - 1);
    if (!job.empty()) hatched.new_job = "hamletry:job_" + job;
    for (const char* const item : items) hatched.pack().add("main", item);
    return hatched;
  }
  // Both corners are included, so {2, 0, 2} to {4, 0, 4} sets nine nodes. A minimum above its
  // maximum on some axis sets nothing. Later calls overwrite earlier ones, which the tests use to
  // hollow out walls.
  void fill(Pos min, Pos max, std::string_view node) {
    for (int x = min.x; x <= max.x; ++x)
      for (int y = min.y; y <= max.y; ++y)
        for (int z = min.z; z <= max.z; ++z) world.put({x, y, z}, node);
  }
  /// Around ann's place, with a gate to the east.
  void fence_in() {
    // Nine values of i with four posts each make a square ring at distance 4; the corners are
    // simply set twice. The gate has to come afterwards, as it replaces the post at {4, 1, 0}.
    for (int i = -4; i <= 4; ++i)
      for (const Pos post : {Pos{i, 1, -4}, {i, 1, 4}, {-4, 1, i}, {4, 1, i}}) world.put(post, "default:fence_wood");
    world.put({4, 1, 0}, "doors:gate_wood_closed", 1);
  }
  int count(Pos min, Pos max, const char* node) {
    return int(world->world.nodes_in_area(min, max, node).positions.size());
  }
  // Adds up the stacks of exactly this name in the pack and in the hand, because what he wields is
  // kept in a list of its own and would be missed in "main" alone.
  static int count(Villager& self, std::string_view item) {
    int sum = 0;
    for (const char* const list : {"main", "wield_item"})
      for (const ItemStack& stack : self.pack().get_list(list)) sum += stack.name() == item ? stack.count() : 0;
    return sum;
  }
  void submit(TestPlayer& who, const Fields& fields) { who.clients().submit(*who, fields); }
  // Gives an empty name when no form is open, so that a comparison fails with a readable message.
  std::string open_form(TestPlayer& who) { return who.clients().form_open(*who) ? who.clients().form(*who).name : ""; }
  /// Ann places a marker, and chooses and begins the first plan.
  void begin_house(Pos marker) {
    // Clicking the node below puts the marker on top of it, at the given position. Each answer
    // then needs a fresh click on the marker first, since each belongs to the next stage of its
    // form: choose a plan, start it, resume it. Only after the third is the state "begun", which
    // is what a builder looks for.
    ann->set_pos(marker + Vec3{-1, -0.5, 0});
    ann.hold("hamletry:building_marker");
    ann.right(down(marker));
    for (const Fields& answer :
         {Fields{{"schemlist", "CHG:1"}}, {{"build_start", "true"}}, {{"build_resume", "true"}}}) {
      ann.right(marker);
      submit(ann, answer);
    }
  }
};

// Nine ripe plants must all be sown again within 150 seconds, and yield at least one wheat each;
// more is allowed. The chest and the job position are set directly, without going through the
// form.
TEST_F(HamletryTest, AFarmerReapsSowsAndBringsTheHarvestToHisChestTheNextMorning) {
  fill({2, 0, 2}, {4, 0, 4}, "farming:soil_wet");
  fill({2, 1, 2}, {4, 1, 4}, "farming:wheat_8");
  world.put({-2, 1, 2}, "default:chest");
  Villager& otto = hatch({0, 0, 0}, "farmer");
  otto.pos_data.chest_pos = Vec3{-2, 1, 2};
  otto.pos_data.job_pos = Vec3{3, 1, 1};
  world.wait(150);
  EXPECT_EQ(count({2, 1, 2}, {4, 1, 4}, "farming:seed_wheat"), 9);
  EXPECT_GE(count(otto, "farming:wheat"), 9);

  // Time of day is a fraction of 24 hours: 0.9 is 21:36 and 0.25 is 6:00. The evening alone must
  // not fill the chest; the wheat arrives there only after morning has come, and then none is left
  // on him.
  world->time.set_time_of_day(0.9);
  world.wait(1);
  EXPECT_TRUE(list({-2, 1, 2}, "main").starts_with("-"));
  world->time.set_time_of_day(0.25);
  world.wait(20);
  EXPECT_TRUE(list({-2, 1, 2}, "main").starts_with("farming:wheat "));
  EXPECT_EQ(count(otto, "farming:wheat"), 0);
}

TEST_F(HamletryTest, AWoodcutterFellsAPineToItsTopAndLeavesAloneWhatHeCantReach) {
  // The trunk is eleven logs high and its top three are wrapped in needles on all eight sides, so
  // he has to get at logs well above his head and behind foliage. The count of 11 shows that none
  // was left hanging.
  fill({3, 1, 3}, {3, 11, 3}, "default:pine_tree");
  fill({2, 9, 2}, {4, 11, 2}, "default:pine_needles");
  fill({2, 9, 4}, {4, 11, 4}, "default:pine_needles");
  for (const int x : {2, 4}) fill({x, 9, 3}, {x, 11, 3}, "default:pine_needles");
  Villager& otto = hatch({0, 0, 0}, "woodcutter");
  world.wait(90);
  EXPECT_EQ(count(otto, "default:pine_tree"), 11);

  // He is put on the floor of a pit four nodes deep, with a log outside it at ground level. He
  // first tries for it, then has to give it up and say so.
  fill({10, -3, 10}, {14, 0, 14}, "air");
  world.put({12, 1, 7}, "default:tree");
  otto.object.set_pos({12, -3.5, 12});
  world.wait(25);
  EXPECT_EQ(otto.disp_action, "cutting a tree");
  world.wait(15);
  EXPECT_EQ(otto.disp_action, "looking at the unreachable log");
  // A second log, inside the pit, shows that giving up on one doesn't stop him from cutting
  // others. He ends with exactly one log while the first still stands.
  world.put({14, -3, 14}, "default:tree");
  world.wait(20);
  EXPECT_EQ(count(otto, "default:tree"), 1);
  EXPECT_EQ(world.node({12, 1, 7}), "default:tree");
}

TEST_F(HamletryTest, NobodyDigsWhatHeDidntComeFor) {
  world.put({2, 0, 2}, "farming:soil_wet");
  world.put({2, 1, 2}, "farming:wheat_8");
  Villager& otto = hatch({1, 0, 1}, "farmer");
  // Waits in small steps, up to 10 seconds, for the moment when his digging animation begins. Only
  // then is the plant swapped for a chest, so that the change falls between his decision to dig
  // and the end of the digging.
  for (int i = 0; i < 100 && otto.object.animation().from != MINE.first; ++i) world.wait(0.1);
  world.put({2, 1, 2}, "default:chest");
  meta({2, 1, 2}).inventory().set_stack("main", 1, "default:diamond");
  world.wait(10);
  // "default:diamond" is 15 characters long; the cut drops whatever the list text has after the
  // first item's name.
  EXPECT_EQ(list({2, 1, 2}, "main").substr(0, 15), "default:diamond");
}

TEST_F(HamletryTest, ABuilderNamesWhatHeLacksAndBuildsTheHutWithinADay) {
  // Obstacles of several kinds stand on the site before it is begun. Beginning it clears plain
  // nodes such as the stone, but leaves a chest with something in it, which is therefore taken
  // away by hand.
  fill({8, 1, 3}, {9, 2, 9}, "default:dirt");  // a bank in the way
  world.put({6, 1, 5}, "default:chest");
  meta({6, 1, 5}).inventory().set_stack("main", 1, "default:diamond");
  world.put({7, 1, 5}, "default:stone");
  begin_house({1, 1, 1});
  EXPECT_EQ(world.node({7, 1, 5}), "air");
  EXPECT_EQ(world.node({6, 1, 5}), "default:chest") << "it holds something";
  world->world.remove_node({6, 1, 5});
  fill({4, 2, 4}, {8, 4, 4}, "default:leaves");  // a tree spreads before he gets there
  world.put({5, 1, 4}, "default:sapling");

  Villager& bob = hatch({0, 0, 0}, "builder");
  // The messages so far are fetched and dropped, so that the next call has only what the builder
  // says. He must speak once and then pause, not repeat himself while he waits.
  ann.heard();
  world.wait(3);
  const auto heard = ann.heard();
  ASSERT_EQ(heard.size(), 1u);
  EXPECT_TRUE(heard[0].ends_with("doesn't have default:cobble")) << heard[0];
  EXPECT_TRUE(bob.pause);
  EXPECT_TRUE(bob.properties.infotext.ends_with("this villager is waiting for materials, [paused]"));

  // Only the item beds:bed and ordinary torches are handed over; upper bed halves and wall torches
  // he makes himself in make_material(). The click with the sceptre has to end his pause, or
  // nothing would be built.
  for (const char* const item : {"default:cobble 99", "default:wood 99", "default:tree 99", "default:glass 99",
                                 "default:torch 99", "doors:door_wood", "beds:bed", "default:chest"})
    bob.pack().add("main", item);
  ann.hold("hamletry:commanding_sceptre");
  ann->set_pos(bob.object.pos() + Vec3{0, 0, -2});
  ann.left(bob.object);
  const Pos door{6, 1, 4};
  // The loop takes off the time that it waits, and the remainder is waited for below. The builder
  // thus gets 680 seconds in all, whenever the door happens to go in.
  double daylight = 680;
  for (; world.node(door) != "doors:door_wood_a" && daylight > 0; daylight -= 0.1) world.wait(0.1);
  // The open door has another node name than the plan. The builder must carry on regardless, and
  // the closed one is put back before the parts are compared by name.
  world->world.swap_node(door, Node{"doors:door_wood_c"});  // somebody goes through it at once
  world.wait(daylight);
  world->world.swap_node(door, Node{"doors:door_wood_a"});
  EXPECT_EQ(meta({1, 1, 1}).get("state"), "built");
  EXPECT_EQ(meta({1, 1, 1}).get("house_label"), "house (1,1,1)");
  // Sites are found by their build position, not by the marker: the marker at {1, 1, 1} belongs to
  // the site at {3, 1, 3}.
  const Site& site = *hamletry().find_site({3, 1, 3});
  hatch({0, 0, 0}, "woodcutter");  // who leaves the trunks of the house alone
  world.wait(60);
  for (const Part& part : site.nodedata)
    EXPECT_TRUE(part.name == "air" || world.node(part.pos) == part.name) << pos_text(part.pos);
}

TEST_F(HamletryTest, AtNightHeLiesInHisBedBehindAShutDoor) {
  // The second fill hollows out the first and leaves walls three nodes high without a roof. The
  // door in the south wall is the only way in on foot.
  fill({4, 1, 4}, {8, 3, 8}, "default:cobble");
  fill({5, 1, 5}, {7, 3, 7}, "air");
  world.put({6, 1, 4}, "doors:door_wood_a");
  world.put({6, 2, 4}, "doors:hidden");
  world.put({5, 1, 6}, "beds:bed_bottom");
  world.put({5, 1, 7}, "beds:bed_top");
  ann->set_pos({2, 0.5, 2});
  ann.hold("hamletry:building_marker");
  ann.right({3, 0, 2});
  ann.right({3, 1, 2});
  submit(ann, {{"schemlist", "CHG:3"}});
  ann.right({3, 1, 2});
  // The door position given here is the spot two nodes outside the door at {6, 1, 4}, not the door
  // itself.
  submit(ann, {{"name", ""}, {"bed_pos", "5,1,6"}, {"door_pos", "6,1,2"}, {"assign_home", "true"}});
  Villager& otto = hatch({0, 0, 0}, "farmer");
  for (const char* const name : {"Otto", "Hans"}) {  // whatever else changes, his home stays his
    hamletry().show_form(otto, "hamletry:data_change", *ann);
    submit(ann, {{"set_data", "true"}, {"marker_pos", "3,1,2"}, {"job_pos", "-3,1,0"}, {"villager_name", name}});
  }

  // 0.78 is 18:43, when he is to be home but not yet in bed; 0.81 is 19:26, when he must lie down
  // within a second. The height of 1.06 tells lying on the bed from standing beside it.
  world->time.set_time_of_day(0.78);
  world.wait(20);
  EXPECT_EQ(otto.disp_action, "waiting for dusk");
  EXPECT_EQ(world.node({6, 1, 4}), "doors:door_wood_a");
  world->time.set_time_of_day(0.81);
  world.wait(1);
  EXPECT_EQ(otto.disp_action, "sleeping");
  EXPECT_NEAR(otto.object.pos().y, 1.06, 0.02);

  world.restart();
  world.join("ann");
  world.wait(1);  // he gets up, and is on his way to bed when somebody sleeps through the night
  world->time.set_time_of_day(0.25);
  bool at_work = false;
  // Being near the job position once is enough, as he may walk on afterwards; checking only at the
  // end could miss him. villager() is asked in each round, because otto belongs to the world
  // before the restart.
  for (int i = 0; i < 20; ++i) {
    world.wait(1);
    at_work |= distance(villager().object.pos(), {-3, 0.5, 0}) < 1.5;
  }
  EXPECT_TRUE(at_work);
  EXPECT_EQ(world.node({6, 1, 4}), "doors:door_wood_a");
}

TEST_F(HamletryTest, AFenceKeepsThoseWhoWorkAndHisPlayerKeepsAFollowerAtArmsLength) {
  fence_in();
  // The ripe wheat grows two nodes beyond the fence, near enough to tempt him. All three plants
  // must still be there after two minutes, and he himself must be inside the ring.
  fill({0, 0, 6}, {2, 0, 6}, "farming:soil_wet");
  fill({0, 1, 6}, {2, 1, 6}, "farming:wheat_8");
  const ObjectRef farmer = hatch({0, 0, 0}, "farmer").object;
  world.wait(120);
  EXPECT_EQ(count({0, 1, 6}, {2, 1, 6}, "farming:wheat_8"), 3);
  EXPECT_LT(std::max(std::abs(farmer.pos().x), std::abs(farmer.pos().z)), 4);

  const ObjectRef follower = hatch({10, 0, 0}, "folow_player").object;
  // Hatching left ann at z = -2, so moving her to z = 8 makes him walk. He stops around 5.3, some
  // 2.7 nodes short of her, and has to stand quite still there.
  ann->set_pos({10, 0.5, 8});
  world.wait(10);
  EXPECT_NEAR(follower.pos().z, 5.3, 0.4);
  EXPECT_EQ(follower.velocity(), Vec3());
}

TEST_F(HamletryTest, AFenceHoldsOnUnevenGroundToo) {
  fence_in();
  // The dirt replaces the ring's posts from z = 1 on and raises the ground by one. The next two
  // fills set the fence again on top of it, so it runs at height 1 on the low part and at height 2
  // on the high part.
  fill({-6, 1, 1}, {6, 1, 6}, "default:dirt");
  fill({-4, 2, 4}, {4, 2, 4}, "default:fence_wood");
  for (const int x : {-4, 4}) fill({x, 2, 1}, {x, 2, 4}, "default:fence_wood");
  fill({-6, 3, 3}, {6, 3, 6}, "default:apple");  // within sight on both sides
  std::vector<ObjectRef> inside;
  // Twelve villagers, three for each of four jobs, get ten minutes to find a gap. The limit of 4.3
  // lets them press against the posts at 4 but not stand beyond them.
  for (const char* const job : {"herbcollector", "farmer", "woodcutter", "snowclearer"})
    for (int i = 0; i < 3; ++i) inside.push_back(hatch({0, 0, -1}, job).object);
  world.wait(600);
  for (const ObjectRef& one : inside) EXPECT_LT(std::max(std::abs(one.pos().x), std::abs(one.pos().z)), 4.3);
}

TEST_F(HamletryTest, WhoFallsIntoAPondGetsOutAgain) {
  // The pond is four nodes deep, from -3 up to 0, and he starts at its bottom. A height above 0
  // means that he is out of the water's nodes.
  fill({-2, -3, -2}, {2, 0, 2}, "default:water_source");
  ObjectRef otto = hatch({6, 0, 0}, "farmer").object;
  otto.set_pos({0, -3, 0});
  world.wait(20);
  EXPECT_GT(otto.pos().y, 0);
}

TEST_F(HamletryTest, AGateLetsHimOutInTheEveningAndInAgainInTheMorning) {
  fence_in();
  Villager& otto = hatch({0, 0, 0}, "farmer");
  otto.pos_data.home_pos = Vec3{8, 1, 0};
  otto.pos_data.job_pos = Vec3{0, 1, 0};
  // The tolerance of 3.4 tells the two sides of the gate at x = 4 apart: going home he must reach
  // at least 4.6, and back at work at most 3.4. The gate must be shut behind him both times.
  for (const auto& [time, x] : {std::pair(0.9, 8), {0.25, 0}}) {
    world->time.set_time_of_day(time);
    world.wait(12);
    EXPECT_NEAR(otto.object.pos().x, x, 3.4);
    EXPECT_EQ(world.node({4, 1, 0}), "doors:gate_wood_closed");
  }
}

TEST_F(HamletryTest, ATorcherLightsTheWayUntilHeRunsOutOfTorches) {
  fill({-3, -4, -3}, {3, -2, 40}, "air");
  Villager& otto = hatch({0, -5, 0}, "torcher", {"default:torch 3"});
  ann->set_pos({0, -4.5, 5});
  // Ann moves on by a third of a node each second, from z = 5 to about 34.7, and stays within the
  // tunnel, which ends at 40. That is far enough to use up three torches, and the complaint about
  // it may come only once.
  for (int i = 0; i < 90; ++i) {
    ann->set_pos({0, -4.5, 5 + i / 3.0});
    world.wait(1);
  }
  EXPECT_EQ(count({-3, -4, -3}, {3, -2, 40}, "default:torch"), 3);
  EXPECT_EQ(otto.disp_action, "in need of torches");
  const auto heard = ann.heard();
  EXPECT_EQ(std::count(heard.begin(), heard.end(), "Hey wait, I don't have any more torches!"), 1);
}

TEST_F(HamletryTest, HisThingsAreHisAloneAndOutlastACrash) {
  Villager& otto = hatch({0, 0, 0}, "builder", {"default:diamond 7"});
  begin_house({1, 1, 1});
  hamletry().set_home(otto, {1, 1, 1});
  world->save();
  // This villager is hatched after the save and so right before the crash. Whatever becomes of his
  // number, the one who is villager 1 in the end must not hold what belongs to villager 0.
  hatch({0, 0, 3}, "", {"default:dirt"});
  world.restart(true);
  world.join("ann");
  world.wait(1);
  EXPECT_EQ(count(villager(0), "default:diamond"), 7);
  EXPECT_EQ(hamletry().get_home("hamletry:villager_male_0")->marker, (Pos{1, 1, 1}));
  EXPECT_EQ(hamletry().find_site({3, 1, 3})->nodedata.size(), 188u);
  hatch({0, 0, 3});
  EXPECT_EQ(count(villager(1), "default:diamond"), 0);

  // His inventory is registered under his name apart from his object, so it has to go when the
  // object does.
  villager(0).object.remove();
  EXPECT_EQ(world->detached("hamletry:villager_male_0"), nullptr);
}

TEST_F(HamletryTest, OnlyHisOwnerGivesHimOrders) {
  Villager& otto = hatch({0, 0, 0}, "empty");
  TestPlayer bob = world.join("bob");
  for (TestPlayer* const who : {&ann, &bob}) {
    (*who)->set_pos({0, 0.5, -2});
    who->hold("hamletry:commanding_sceptre");
    who->right(otto.object);
  }
  EXPECT_EQ(open_form(ann), "hamletry:inv_gui_hamletry:villager_male_0");
  EXPECT_EQ(open_form(bob), "hamletry:talking_menu_hamletry:villager_male_0");
  // The two players' answers are interleaved on purpose: ann opens another page between bob's step
  // forward and his step back. Each player needs a page history of his own for this to work.
  submit(bob, {{"to_page-hamletry:state", "true"}});
  submit(ann, {{"data", "true"}});
  submit(bob, {{"back", "true"}});
  EXPECT_EQ(open_form(bob), "hamletry:talking_menu_hamletry:villager_male_0") << "his own last page, not hers";

  // The line break is dropped and the name cut to 64 characters, which leaves "Otto" and 60 of the
  // 70 x. A position with a number out of range or not a number is refused as a whole, so job_pos
  // stays unset.
  submit(ann, {{"set_data", "true"}, {"villager_name", "Otto\n" + std::string(70, 'x')}, {"job_pos", "1e9,nan,0"}});
  EXPECT_EQ(otto.nametag, "Otto" + std::string(60, 'x'));
  EXPECT_FALSE(otto.pos_data.job_pos);
  submit(ann, {{"back", "true"}});
  submit(ann, {{"job", "true"}});

  // The list of jobs keeps each of them, and takes nothing else.
  const std::string jobs = "detached:hamletry:job_inv", pack = "detached:hamletry:villager_male_0";
  const auto move = [&](const std::string& from, const char* list, int slot, const std::string& to, const char* into) {
    return bool(ann.clients().move_items(*ann, from, list, slot, to, into, 1, 1));
  };
  ann->inventory()->set_stack("main", 2, "default:diamond");
  move("current_player", "main", 2, jobs, "main");
  EXPECT_EQ(ann.count("default:diamond"), 1);
  // The slots follow the order in which init() adds the jobs: empty, builder, follower, guard,
  // herb collector, farmer. Inserting a job before the farmer moves him away from slot 6.
  EXPECT_TRUE(move(jobs, "main", 6, pack, "job"));
  EXPECT_EQ(otto.get_job_name(), "hamletry:job_farmer");
  EXPECT_EQ(otto.state_info, "I started working as farmer (hamletry).");
  // Putting the job back onto an occupied slot ends the work, yet the list must still show the
  // empty job there.
  EXPECT_TRUE(move(pack, "job", 1, jobs, "main"));
  EXPECT_EQ(otto.get_job(), nullptr);
  EXPECT_EQ(world->detached("hamletry:job_inv")->get_stack("main", 1).name(), "hamletry:job_empty");
}

class SelfEmployed : public HamletryTest {
 protected:
  SelfEmployed() : HamletryTest({{"hamletry_enable_spawn", "true"}}) {}
};

TEST_F(SelfEmployed, AreFewAndStayInTheLandAroundPlayers) {
  // Mapblocks are 16 nodes wide, so a new one begins at x = 48, just beyond the strip of dirt.
  fill({46, 0, -1}, {47, 0, 1}, "default:dirt");
  world->world.generate_area({50, 0, 0}, {50, 1, 0});  // loaded, but not awake
  const auto& rules = world->content.block_modifiers();
  const auto rule = std::ranges::find(rules, "Spawn woodcutter", &BlockModifier::label);
  ASSERT_NE(rule, rules.end());
  // Calling the rule's action directly avoids waiting for chance. Twenty calls must stop at twelve
  // villagers.
  for (int i = 0; i < 20; ++i) rule->action.counting({46, 1, 0}, {"default:tree"}, 0, 0);
  EXPECT_EQ(hamletry().villagers.size(), 12u);
  // At 1.5 nodes a second they would get 7.5 nodes east in five seconds, past x = 48. None may be
  // lost at that border.
  for (const auto& [name, object] : hamletry().villagers) hamletry().get_villager(name)->walk({1.5, 0, 0});
  world.wait(5);
  EXPECT_EQ(hamletry().villagers.size(), 12u);
}

class OwnersLand : public HamletryTest {
 protected:
  OwnersLand() : HamletryTest({{"hamletry_owner_protection", "true"}}) {}
};

TEST_F(OwnersLand, AFarmerWorksWhereHisOwnerMay) {
  for (const int x : {2, 4}) {
    world.put({x, 0, 2}, "farming:soil_wet");
    world.put({x, 1, 2}, "farming:wheat_8");
  }
  // Land with x above 3 is ann's and the rest is bob's: the plant at x = 4 is open to her farmer,
  // the one at x = 2 isn't. Carl's farmer may touch neither and gets his turn first, while both
  // are still ripe.
  world->hooks.is_protected = [](Pos pos, const std::string& name) { return name != (pos.x > 3 ? "ann" : "bob"); };
  hatch({3, 0, 0}, "farmer").owner_name = "carl";  // who may reap neither
  world.wait(20);
  hatch({3, 0, 0}, "farmer");
  world.wait(40);
  EXPECT_EQ(world.node({4, 1, 2}), "farming:seed_wheat");
  EXPECT_EQ(world.node({2, 1, 2}), "farming:wheat_8");
}

TEST_F(HamletryTest, FindsItsWay) {
  const Ground ground(hamletry());
  // Counts the positions on the way, start not included, and gives -1 when there is no path at
  // all. A diagonal move counts as one.
  const auto steps = [&](Pos from, Pos to) {
    const auto way = find_path(ground, from, to);
    return way ? int(way->size()) : -1;
  };
  EXPECT_EQ(find_path(ground, {0, 1, 0}, {0, 1, 0}), (std::vector<Pos>{{0, 1, 0}}));
  // These pairs pin down how far the search goes: 47 steps straight ahead are found and 48 aren't;
  // diagonally it is 24 and 25.
  EXPECT_EQ(steps({-20, 1, 0}, {27, 1, 0}), 47);
  EXPECT_EQ(steps({-20, 1, 0}, {28, 1, 0}), -1);
  EXPECT_EQ(steps({0, 1, 0}, {24, 1, 24}), 24);
  EXPECT_EQ(steps({0, 1, 0}, {25, 1, 25}), -1);

  fill({-2, 1, -2}, {2, 2, 2}, "default:stone");
  fill({-1, 1, -1}, {1, 2, 1}, "air");
  // When walled in, the result isn't empty but holds the goal alone. The builder's get_to()
  // recognises this answer and climbs instead.
  EXPECT_EQ(find_path(ground, {0, 1, 0}, {0, 1, 5}), (std::vector<Pos>{{0, 1, 5}})) << "walled in";
  world.put({0, 1, 2}, "doors:door_wood_a");
  world.put({0, 2, 2}, "doors:hidden");
  EXPECT_EQ(steps({0, 1, 0}, {0, 1, 5}), 5) << "through the door";
  // Stone takes the place of the lower door half and the upper one is removed, which leaves a step
  // of one node. A stone over the spot before it then takes away the headroom for stepping up.
  world.put({0, 1, 2}, "default:stone");
  world->world.remove_node({0, 2, 2});
  EXPECT_EQ(steps({0, 1, 0}, {0, 1, 5}), 5) << "over a step";
  world.put({0, 3, 1}, "default:stone");
  EXPECT_EQ(steps({0, 1, 0}, {0, 1, 5}), 1) << "with his head against the ceiling";
}

TEST_F(HamletryTest, SitesAndHomesOfOlderWorldsStand) {
  world->write_world_file("hamletry_homes", "return {[\"hamletry:villager_male_4\"]={marker={x=3,y=1,z=2}}}");
  // In this form the name and parameters of a part sit in a nested "node" table. The second site
  // has no part list at all and must be kept nevertheless.
  world->write_world_file("hamletry_building_sites",
                          "return {[" + std::to_string(hash_pos({5, 1, 5})) +
                              "]={nodedata={{node={name=\"default:wood\",param1=0,param2=3},pos={x=5,y=1,z=-6}},"
                              "{node={name=\"air\",param1=15,param2=0},pos={x=6,y=1,z=-6}}}}, [" +
                              std::to_string(hash_pos({9, 1, 9})) + "]={}}");
  for (int i = 0; i < 2; ++i) {  // as they were written, then as they are written now
    world.restart();
    ASSERT_TRUE(hamletry().find_site({5, 1, 5}) && hamletry().find_site({9, 1, 9}));
    const auto& parts = hamletry().find_site({5, 1, 5})->nodedata;
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].name, "default:wood");
    EXPECT_EQ(parts[0].pos, (Pos{5, 1, -6}));
    EXPECT_EQ(parts[0].param2, 3);
    EXPECT_EQ(parts[1].param1, 15);
    ASSERT_TRUE(hamletry().get_home("hamletry:villager_male_4"));
    EXPECT_EQ(hamletry().get_home("hamletry:villager_male_4")->marker, (Pos{3, 1, 2}));
    // Marks both as changed so that the next restart writes them out; otherwise the second round
    // would read the same old text again.
    hamletry().sites_changed = hamletry().homes_changed = true;
  }
}

TEST_F(HamletryTest, DamagedFilesAndPlansDoNoHarm) {
  hatch({0, 0, 0}, "", {"default:diamond"});
  world->save();
  // The files are spoiled after the save, so the restart finds a villager in the world whose
  // counter is useless. The next one hatched must still not get his name.
  world->write_world_file("hamletry_data", "return {[\"hamletry:villager_male\"]=-1e300, [5]=\"x\"}");
  world->write_world_file("hamletry_homes", "return {a={marker={x=1e300,y=0,z=0}}, b=7}");
  world->write_world_file("hamletry_building_sites",
                          "return {[1]={nodedata={{pos=3},{pos={x=1,y=2,z=3},node={name=7}}}}}");
  world.restart();
  world.join("ann");
  EXPECT_TRUE(hamletry().homes.empty());
  EXPECT_TRUE(hamletry().building[1].nodedata.empty());
  EXPECT_EQ(count(villager(), "default:diamond"), 1);
  hatch({0, 0, 3});
  EXPECT_NE(hamletry().get_villager("hamletry:villager_male_1"), nullptr) << "a number of his own";

  // Every stored field has a wrong type or an absurd size. A pause given as text counts as paused;
  // he is then woken at night, so that the impossible home position comes into use.
  const ObjectRef odd = world->objects.add_entity(
      {0, 1, 0}, "hamletry:villager_female",
      "return {manufacturing_number=1e99, pause=\"resting\", job_data=5, pos_data={home_pos={x=1e300,y=0,z=0}}, "
      "inventory={job={\"hamletry:job_guard\"},main=7}}");
  ASSERT_TRUE(odd);
  EXPECT_TRUE(odd.entity<Villager>()->pause);
  odd.entity<Villager>()->set_pause(false);
  world->time.set_time_of_day(0.9);
  world.wait(5);
  EXPECT_TRUE(odd);
}

/// Killed, dismissed and sent away in the middle of whatever they do; an error in the log would tell.
TEST_F(HamletryTest, TheyGoAtAnyMoment) {
  fill({-8, 0, -8}, {8, 0, 8}, "farming:soil_wet");
  // Places repeat after 17 rounds, so the last 17 decide what stands there. For i = 1 it is a tree
  // at {-1, 1, -3}.
  for (int i = 0; i < 60; ++i)
    world.put({i * 7 % 17 - 8, 1, i * 5 % 17 - 8},
              std::array{"farming:wheat_8", "default:tree", "default:snow"}[i % 3]);
  begin_house({1, 1, 1});
  // The list is copied because the restart at i = 60 replaces the mod's instance while the loop
  // goes on.
  const std::vector<std::string> jobs = hamletry().job_order;
  for (int i = 0; i < 90; ++i) {
    if (i % 30 == 29) world->time.set_time_of_day(i % 60 == 29 ? 0.82 : 0.3);
    const ObjectRef one = world->objects.add_entity({double(i % 9 - 4), 2, 4}, "hamletry:villager_male");
    auto& villager = *one.entity<Villager>();
    villager.new_job = jobs[size_t(i) % jobs.size()];
    villager.pos_data.bed_pos = villager.pos_data.home_pos = villager.pos_data.chest_pos = Vec3{-3, 1, -3};
    for (const char* const item : {"default:torch 9", "default:cobble 99", "default:sapling 9"})
      villager.pack().add("main", item);
    world.wait(0.7);
    const auto all = world->objects.entities("hamletry:villager_male");
    // Picks a villager by a fixed formula rather than by chance, so that a failure can be
    // repeated. The three cases below remove him, take his job or send him away in turn.
    ObjectRef other = all[size_t(i * 31) % all.size()];
    if (i % 3 == 0) other.remove();
    if (i % 3 == 1) other.entity<Villager>()->pack().set_list("job", {ItemStack()});
    if (i % 3 == 2) other.set_pos({500, 1, 0});  // where nothing is loaded
    if (i == 60) {
      world.restart();
      world.join("ann");
    }
  }
  const auto errors = world.take_errors();
  // Messages with exactly this wording are let through; any other error fails the test.
  for (const std::string& error : errors) EXPECT_NE(error.find("cheston position"), std::string::npos) << error;
}

TEST_F(HamletryTest, ASignKnowsTheBuildingThatItStandsIn) {
  const auto signs = [this]() -> building_sign::BuildingSign& {
    return world->packages.get<building_sign::BuildingSign>();
  };
  const building_sign::Building hall{.id = 7, .min = {0, 0, 0}, .max = {5, 5, 5}, .build_pos = Pos{2, 1, 2}};
  // The building is put both into the store by its id and into the index of areas. After the
  // restart the index must hold it once, neither lost nor doubled.
  signs().building_store["7"] = hall;
  signs().add_building(hall);
  world.put({1, 1, 1}, "building_sign:building_marker");
  EXPECT_EQ(meta({1, 1, 1}).get("build_pos"), "(2,1,2)");
  EXPECT_EQ(meta({1, 1, 1}).get("state"), "unplanned");
  world.restart();
  EXPECT_EQ(signs().areas.at({1, 1, 1}).size(), 1u);
  EXPECT_TRUE(signs().remove_building(hall));
  EXPECT_FALSE(signs().remove_building(hall));
}

TEST_F(HamletryTest, WhatIsStoredIsReadAgain) {
  EXPECT_TRUE(hamletry().get_stored_table("_well").empty());
  hamletry().set_stored_table("_well", {{"depth", 7}});
  EXPECT_EQ(hamletry().get_stored_table("_well"), (Table{{"depth", 7}}));
}

TEST_F(HamletryTest, JobsMadeOfStates) {
  // A world of its own is needed, since a job has to be registered while the server loads.
  TestWorld other({.more =
                       [](Server& server) {
                         State pick{
                             .func =
                                 [](Villager& self) {
                                   return self.server->world.remove_node({3, 1, 3});
                                 },
                             .to_state = [](Villager& self, auto to, auto) { self.go_to(*to); },
                             .search_condition =
                                 [&server](Pos pos) { return server.world.get_node(pos).name == "default:cactus"; }};
                         villager_state_machine_job(server, "job_picker", "picker", {{"PICK", pick}});
                       },
                   .packages = all_packages(),
                   .only = {"hamletry"}});
  other.join();
  other.put({3, 1, 3}, "default:cactus");
  const ObjectRef otto = other->objects.add_entity({0, 1, 0}, "hamletry:villager_male");
  otto.entity<Villager>()->new_job = "hamletry:job_picker";
  // Starts the job at once. With the cactus gone nothing matches the search condition, so he must
  // be back in SEARCH at the end.
  otto.entity<Villager>()->start_job();
  other.wait(10);
  EXPECT_EQ(other.node({3, 1, 3}), "air");
  EXPECT_EQ(otto.entity<Villager>()->job_state, "SEARCH");
}

TEST(Hamletry, NeighborsComeRingByRing) {
  // The centre comes first, then x, z and y neighbours. The sizes count all offsets within that
  // many steps along the axes: 1 + 6 = 7, then 18 more make 25, and 38 more make 63.
  EXPECT_EQ(get_eneigbor_offsets(1),
            (std::vector<Pos>{{}, {1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {0, 1, 0}, {0, -1, 0}}));
  EXPECT_EQ(get_eneigbor_offsets(2).size(), 25u);
  EXPECT_EQ(get_eneigbor_offsets(3).size(), 63u);
}

TEST(Hamletry, TranslatesTheDialect) {
  // Each case has the dialect, the expected Lua and the warnings. Spacing is compared exactly,
  // double blanks included. "--" is a decrement only at the end of a line, as it also begins a Lua
  // comment, and the braces of a table must not become a block.
  const std::tuple<const char*, const char*, const char*> kCases[] = {
      {"count++ // one more", "count = count + 1 -- one more", ""},
      {"n-- // c", "n-- // c", ""},
      {"self.n--", "self.n = self.n - 1", ""},
      {"-- a comment", "-- a comment", ""},
      {"x += 5", "x = x + 5", ""},
      {"s .= \"// fn\"", "s = s .. \"// fn\"", ""},
      {"if a == 1 { b() } else { c() }", "if a == 1  then  b()  else  c()   end", ""},
      {"if a {\n  b = {1}\n}\nc()", "if a  then \n  b = {1}\nend\nc()", ""},
      {"fn f(a, b) { return a }", "function f(a, b)  return a  end", ""},
      {"x = (a, b) => { return a }", "x = function(a, b)    return a  end", ""},
      {"foreach v in list { p(v) }", "for _, v in pairs(list ) do  p(v)   end", ""},
      {"call(a)\nb()", "call(a)\nb()", ""},
      {"\n++", "\n++", "empty increment in line 2"},
      {"}", "}", "closing curly bracket in line 1 could not be matched to an opening one"},
      {"while a {", "while a  do ", "not all curly brackets were closed"},
      {"for i = 1, 3 do print(i) end", "for i = 1, 3 do print(i)  end", ""},
  };
  for (const auto& [dialect, plain, warning] : kCases) {
    const Translated got = translate_dialect(dialect);
    EXPECT_EQ(got.text, plain);
    EXPECT_EQ(join(got.warnings, "; "), warning) << dialect;
  }
}

}  // namespace
