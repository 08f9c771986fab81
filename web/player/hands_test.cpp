// Plays as the page does: messages go in, and what a browser would be told comes out.
#include <filesystem>
#include <fstream>

#include "default/default.h"
#include "engine/server/test_world.h"
#include "web/player/seat.h"
#include "web/player/warnings.h"
#include "web/test_shared.h"

namespace web {
namespace {

// Four subjects share one player, ann, and one server. What say() and wait() make them tell is
// merged into news by name, so an older value stays there until a newer one replaces it or a test
// calls news.clear(). To show that something is not told, clear it first.
class HandsTest : public testing::Test {
 protected:
  // The engine gets its seat from seat_of(), which is also what tell_where() tells the page, so
  // both reckon with the same offset. Nodes reach half a node around their middle: feet at 0.5
  // stand on the ground node at height 0.
  HandsTest() {
    watch_harm(*world.server);
    world->objects.seat = [this](const Player& player) { return seat_of(shared, player).offset; };
    ann->set_pos({0, 0.5, 0});
  }
  Viewer viewer() {
    return {.server = *world.server, .player = *ann, .send = [this](const std::string& message, bool binary) {
              if (binary) return void(packets.push_back(message));
              const json told = json::parse(message);
              // Only the last sound would survive in news, so the names are also strung together
              // in heard, each with a space after it.
              for (const auto& [name, value] : told.items()) {
                if (name == "sound") heard += value["name"].get<std::string>() + ' ';
                news[name] = value;
              }
            }};
  }
  // No time passes here: a notice that a click causes is in news as soon as this returns, without
  // a wait().
  void say(const json& message) {
    for (const auto& subject : subjects) subject->take(viewer(), message);
  }
  // For each tenth of a second the subjects are shown five steps of 0.02 s before the world moves
  // on. The last show() of 0.1 s uses up what is left of kGlance, so that the final state is told
  // too. The subjects' clock thereby gains 0.1 s on the world with each call.
  void wait(double seconds) {
    // Ten times 0.1 adds up to a little less than 1 in doubles; without the margin wait(1) would
    // go round once more.
    for (double t = 0; t < seconds - 1e-6; t += 0.1) {
      for (int i = 0; i < 5; ++i)
        for (const auto& subject : subjects) subject->show(viewer(), 0.02);
      world.wait(0.1);
    }
    for (const auto& subject : subjects) subject->show(viewer(), 0.1);
  }

  // The order of these members matters: the world's setup binds references to the counters, ann
  // joins the world, and the subjects are made from shared.
  int uses = 0, sown = 0, opened = 0;
  TestWorld world{[this](Server& server) {
    server.content.register_node("test:ladder", {.walkable = false, .climbable = true});
    server.content.register_node("test:torch", {.walkable = false, .pointable = false});
    server.content.register_node("test:carpet", {.groups = "attached_node=1",
                                                 .walkable = false,
                                                 .selection_box = fixed_box({-0.5, -0.5, -0.5, 0.5, -0.4, 0.5})});
    server.content.register_node("test:boards", {.sounds = {.footstep = Sound{"creak"}}});
    // The inner lambda refers to the counter itself and not to the parameter, so it remains valid
    // after counts() has returned.
    const auto counts = [](int& times) {
      return [&times](ItemStack, Actor*, const Pointed&) -> std::optional<ItemStack> {
        ++times;
        return {};
      };
    };
    server.content.register_craft_item("test:wand", {.on_use = counts(uses)});
    server.content.register_craft_item(
        "test:seed",
        {.on_use = counts(uses), .on_place = [this, &server](ItemStack stack, Actor* who, const Pointed& at) {
           auto kept = server.click_through(stack, who, at);
           sown += !kept;
           return kept;
         }});
    server.content.register_node("test:door", {.on_rightclick = [this](Pos, const Node&, Actor*, const ItemStack&,
                                                                       const Pointed&) -> std::optional<ItemStack> {
                                   ++opened;
                                   return {};
                                 }});
  }};
  TestPlayer ann = world.join("ann");
  // The process id keeps tests that run side by side out of each other's folder.
  std::string folder = std::filesystem::temp_directory_path() / ("sounds_" + std::to_string(getpid()));
  TestShared all{*world, {folder}};
  Shared& shared = all.shared;
  // Tests reach for ears as subjects[2], so the order of the makers has to stay. The inner vector
  // hides the member of the same name; shared is still the member.
  std::vector<std::unique_ptr<Subject>> subjects = [this] {
    std::vector<std::unique_ptr<Subject>> all;
    for (const auto make : {hands, see_hud, ears, see_sky}) all.push_back(make(shared));
    return all;
  }();
  json news;  // by name, as told last
  std::string heard;
  std::vector<std::string> packets;
};

// With 0.5 s for a stone and kRest between two, the second breaks after about 1.15 s and the third
// could not before 1.8 s. The button is let go after 1.3 s, which leaves two. The "n" between them
// checks that held() carries the pressed button over.
TEST_F(HandsTest, WhoHoldsTheButtonDigsOneNodeAfterTheOther) {
  ann.hold({"test:pick"});
  say({{"yaw", 0}, {"pitch", -1.5}});
  say({{"left", true}});
  say({{"keys", "n"}});  // another key lets nothing go
  wait(0.3);
  EXPECT_EQ(news["me"]["digs"], 0.5);
  EXPECT_EQ(news["me"]["boxes"], (json{{-0.5, -0.5, -0.5, 0.5, 0.5, 0.5}}));
  wait(1);
  EXPECT_EQ(ann.count("test:stone"), 2);
  say({{"left", false}});
  wait(1.5);
  EXPECT_EQ(ann.count("test:stone"), 2);
  EXPECT_EQ(news["what"][0], "Stone");
}

// The click itself places the first node, and place_next() the second after kPlace. Then the next
// place would be his own, so 0.6 s cost two of nine.
TEST_F(HandsTest, WhoHoldsTheOtherButtonGoesOnPlacing) {
  ann.hold({"test:dirt", 9});
  world.put({0, 2, 3}, "test:stone");
  say({{"yaw", 0}, {"pitch", 0}, {"right", true}});
  wait(0.6);
  say({{"right", false}});
  wait(1);
  EXPECT_EQ(ann.count("test:dirt"), 7) << "two fit between him and the stone";
  EXPECT_EQ(world.node({0, 2, 1}), "test:dirt");

  // After the one carpet nothing more is placed and he doesn't stand in the target, so builds_
  // goes false and the placing ends. place_next() explains that only to those who jump. As news
  // was not cleared, the check for notices covers the first half too.
  ann.hold({"test:carpet", 9});
  say({{"yaw", 3.14}, {"pitch", -0.7}, {"right", true}});
  wait(0.6);
  EXPECT_EQ(ann.count("test:carpet"), 8);
  EXPECT_FALSE(news.contains("notices")) << "no second one fits, nor was it meant";
}

// The first click fails because he stands in the target, yet builds_ stays true for just that
// case, and place_next() tries again every kPlace until a jump has cleared the space.
TEST_F(HandsTest, WhoJumpsBuildsBeneathHimself) {
  ann.hold({"test:dirt", 9});
  say({{"keys", "j"}, {"yaw", 0}, {"pitch", -1.55}, {"right", true}});
  wait(4);
  EXPECT_GT(ann->pos().y, 3);
  EXPECT_EQ(world.node({0, 2, 0}), "test:dirt");
  // He passes through a torch and can't point at it, but its place is taken. Now a try fails while
  // he is out of the way: builds_ ends, and since he holds jump he is told why.
  world.put({0, int(std::lround(ann->pos().y)) + 1, 0}, "test:torch");
  wait(4);
  EXPECT_EQ(news["notices"], (json{"It can't go there."}));
}

// There is no wait() here, so show() never runs and nothing is dug or placed by holding on: the
// notices come from the clicks alone. A repeated "left": true counts as a new press.
TEST_F(HandsTest, WhatCantBeDoneIsSaid) {
  ann.hold({"test:dirt", 9});
  for (const char* const click : {"right", "tap"}) {
    news.clear();
    say({{"yaw", 0}, {"pitch", -1.55}, {click, true}});
    EXPECT_EQ(news["notices"], (json{"You stand where it would go."})) << click;
  }
  const TestPlayer bob = world.join("bob");
  bob->set_pos({0.4, 0.5, 2.2});
  say({{"yaw", 0}, {"pitch", -0.7}, {"tap", true}});
  EXPECT_EQ(news["notices"], (json{"Somebody stands where it would go."}));
  bob->set_pos({9, 0.5, 9});
  say({{"yaw", 0}, {"pitch", -0.2}, {"tap", true}});
  EXPECT_EQ(news["notices"], (json{"That's out of reach."}));
  news.clear();
  ann.hold({"test:seed"});
  say({{"tap", true}});
  EXPECT_EQ(news["notices"], (json{"That's out of reach."})) << "a seed, a boat";
  news.clear();
  ann.hold({"test:dirt", 9});
  say({{"yaw", 0}, {"pitch", 0.2}, {"tap", true}});
  EXPECT_FALSE(news.contains("notices")) << "the sky";
  say({{"right", false}, {"yaw", 0}, {"pitch", -0.7}});
  say({{"left", true}});
  EXPECT_EQ(news["notices"], (json{"That takes another tool."})) << "stone, with a lump of dirt";
  news.clear();
  ann.hold({"test:pick"});
  say({{"left", true}});
  EXPECT_FALSE(news.contains("notices"));

  world->hooks.is_protected = [](Pos, const std::string&) { return true; };
  say({{"left", true}});
  EXPECT_EQ(news["notices"], (json{"This place is protected."}));
  news.clear();
  ann.hold({"test:dirt", 9});
  say({{"tap", true}});
  EXPECT_EQ(news["notices"], (json{"This place is protected."}));
  world.put({0, 0, 0}, "test:door");
  world->world.meta({0, 0, 0}).set("owner", "bob");
  world->packages.add<default_::Default>().can_interact_with_node = [](Actor*, Pos) { return false; };
  say({{"yaw", 0}, {"pitch", -1.5}, {"tap", true}});
  EXPECT_EQ(news["notices"], (json{"It isn't yours."}));
}

// This door only counts, so click_right() finds stack and node unchanged and asks for a reason all
// the same. That nothing is told rests on why_not_placed() having none.
TEST_F(HandsTest, WhoUsesTheWrongButtonHearsOfTheOther) {
  ann.hold({"test:wand"});
  say({{"yaw", 0}, {"pitch", -1.5}, {"right", true}});
  EXPECT_EQ(news["notices"], (json{"The left button uses it."}));
  world.put({0, 0, 0}, "test:door");
  news.clear();
  say({{"right", true}});
  EXPECT_FALSE(news.contains("notices")) << "the door opens";
}

// press() takes two ways: start_digging() for the ground, left_click() for the sky. Either must
// use the wand once, and go_on() must return early for a tool with on_use, or two seconds of
// holding would add more.
TEST_F(HandsTest, OnePressUsesAnItemOnce) {
  ann.hold({"test:wand"});
  for (const double pitch : {-1.5, 1.5}) {  // at the ground, and at the sky
    uses = 0;
    say({{"pitch", pitch}, {"yaw", 0}, {"left", true}});
    wait(2);
    say({{"left", false}});
    EXPECT_EQ(uses, 1) << pitch;
  }
}

// Only the first tap counts as a left click, so uses stays at 1. A door turns the wand's tap into
// a right click, and so does the seed's on_place, although it has on_use as well.
TEST_F(HandsTest, ATapOpensOrUsesOrPlaces) {
  const json tap{{"yaw", 0}, {"pitch", -1.5}, {"tap", true}};
  ann.hold({"test:wand"});
  say(tap);
  EXPECT_EQ(uses, 1) << "nothing here opens";
  world.put({0, 0, 0}, "test:door");
  say(tap);
  EXPECT_EQ(uses, 1);
  EXPECT_EQ(opened, 1);
  ann.hold({"test:seed"});
  say(tap);
  EXPECT_EQ(opened, 2);
  world.put({0, 0, 0}, "test:stone");
  say(tap);
  EXPECT_EQ(uses, 1) << "it has a use of its own, but is there to be sown";
  EXPECT_EQ(sown, 1);
}

// The stone's near face is at 1.5, and half his width takes 0.3 of that: 1.2 is left.
TEST_F(HandsTest, WhoIsFarAwayKnowsHowFarHeMayGoAhead) {
  world.put({0, 1, 2}, "test:stone");
  say({{"keys", "e"}, {"yaw", 0}, {"t", 5000}});
  wait(0.1);
  EXPECT_EQ(news["way"], (json{6, nullptr, nullptr, nullptr, 1.2})) << "fast, and up to the stone in the north";
  // The clock stands at 0.2 s here, so the page is 5.3 s ahead; one step of 0.02 s later that
  // makes 5520. Silence sets in at 0.2 + kSilence = 1.4 s: after wait(1) it is 1.32 s and he still
  // walks, after the next wait he stands.
  say({{"keys", "w"}, {"t", 5500}});
  news.clear();
  for (const auto& subject : subjects) subject->show(viewer(), 0.02);
  EXPECT_EQ(news["pos"], (json{0, 0.5, 0, 5520})) << "his keys have been heard until then";
  wait(1);
  EXPECT_TRUE(ann->held.up);
  wait(0.5);
  EXPECT_FALSE(ann->held.up) << "his page is silent, and he would walk on blindly";
  // stand_still() clears the keys at the server but not keys_, so any message sets him walking
  // again.
  say({{"t", 7000}});
  EXPECT_TRUE(ann->held.up);
}

// The game's turn wins over a yaw that was sent before the page knew of it: notice_turn() sees 2
// instead of 0.5, and take() then passes over the 0.6.
TEST_F(HandsTest, WhomTheGameTurnsSeesIt) {
  say({{"yaw", 0.5}, {"pitch", 0}});
  wait(0.1);
  EXPECT_FALSE(news.contains("look")) << "that he knows himself";
  ann->set_look_yaw(2);               // as a saddle does
  say({{"yaw", 0.6}, {"pitch", 0}});  // on its way meanwhile
  wait(0.1);
  EXPECT_EQ(news["look"], (json{2, 0}));
  EXPECT_EQ(ann->look_yaw, 2);
}

// Eye offsets count in tenths of a node, so 50 and -160 become 5 and -16. A wall draws the seat in
// along a straight line, and its height shrinks in proportion: 4 nodes back would leave 5 * 4 / 16
// = 1.25.
TEST_F(HandsTest, WhoRidesSeesFromAsFarAsThereIsRoomAndAimsFromThere) {
  ann->eye_offset_first = {0, 50, -160};
  wait(0.1);
  EXPECT_EQ(news["seat"], (json{0, 5, -16, 0}));
  say({{"yaw", 0}, {"pitch", -1}});
  EXPECT_GT(ann->aim_pos().y, 0.5) << "not in the ground that he sees behind himself";
  say({{"yaw", 0}, {"pitch", 0}});
  for (int y = 1; y < 9; ++y) world.put({0, y, -6}, "test:stone");
  wait(0.1);
  const double back = news["seat"][2];
  EXPECT_GT(back, -6);
  EXPECT_NEAR(ann->aim_pos().y, ann->eye_pos().y + 5 * back / -16, 0.01);
}

// meets_step() tries a rise of kStep, 1.05 nodes. That clears the first stone but not the wall,
// which stands two nodes above it. He stops at 3.2, the wall's face at 3.5 less half his width.
// With a ladder at his feet no such trial is made.
TEST_F(HandsTest, WhoWalksByFingerStepsUp) {
  for (const int z : {2, 3, 4}) world.put({0, 1, z}, "test:stone");
  world.put({0, 2, 4}, "test:stone");
  world.put({0, 3, 4}, "test:stone");
  say({{"keys", "w"}, {"yaw", 0}});
  wait(1);
  EXPECT_NEAR(ann->pos().y, 0.5, 0.01) << "by key he jumps when he wants to";
  say({{"keys", "wu"}});
  wait(2);
  EXPECT_NEAR(ann->pos().y, 1.5, 0.01) << "but not against a wall";
  EXPECT_NEAR(ann->pos().z, 3.2, 0.01);
  for (const int y : {2, 3}) world.put({0, y, 3}, "test:ladder");
  wait(3);
  EXPECT_GT(ann->pos().z, 4.5) << "unless a ladder leads over it";
}

// The finger gives a direction, not a place: {2, -1, 0} normalized has x = 0.89. take() sets it
// before press(), so the same message already aims by it.
TEST_F(HandsTest, AFingerPointsBesideTheWay) {
  world.put({2, 1, 0}, "test:stone");
  say({{"yaw", 0}, {"pitch", 0}, {"keys", "w"}});
  say({{"finger", {{"x", 2}, {"y", -1}, {"z", 0}}}, {"left", true}});
  wait(0.1);
  EXPECT_EQ(news["me"]["at"], (json{2, 1, 0})) << "in the east";
  EXPECT_EQ(news["what"][0], "Stone") << "and reads what is there";
  EXPECT_EQ(ann->look_yaw, 0) << "he walks north";
  EXPECT_GT(ann->look_dir().x, 0.8) << "and shoots on to the east";
  say({{"left", false}});
  ann->eye_offset_first = {0, 10, -20};  // he sees himself from behind
  world.put({2, 1, 4}, "test:stone");
  // The direction runs from where he sees, and that is the eye moved by the offset in nodes: {0,
  // 10, -20} becomes {0, 1, -2}.
  const Vec3 way = Vec3{2, 1, 4} - (ann->eye_pos() + Vec3{0, 1, -2});
  say({{"finger", {{"x", way.x}, {"y", way.y}, {"z", way.z}}}, {"left", true}});
  wait(0.1);
  EXPECT_EQ(news["me"]["at"], (json{2, 1, 4}));
}

// Bob covers two nodes in 0.5 s, so 0.25 s ago he was at x = 0, straight before her. "late" is
// heard only along with "t", and before the press that uses it.
TEST_F(HandsTest, OneHitsWhomOneSeesHoweverLateThatIs) {
  TestPlayer bob = world.join("bob");
  for (const double late : {0.0, 0.25}) {
    bob->set_pos({-1, 0.5, 2});
    bob->held.right = true;
    world.wait(0.5);
    EXPECT_NEAR(bob->pos().x, 1, 0.01);
    say({{"yaw", 0}, {"pitch", 0}, {"t", 1}, {"late", late}, {"left", true}});
    say({{"left", false}});
    EXPECT_EQ(bob->hp(), late > 0 ? 19 : 20) << "he was in front of her a moment ago";
  }
}

// Reading a missing key with [] gives null as well, so contains() has to show that the null was
// really sent.
TEST_F(HandsTest, APageThatComesBackHearsWhatIsNoLongerThere) {
  say({{"yaw", 0}, {"pitch", 1.5}});
  wait(0.1);
  for (const char* const veil : {"murk", "buried", "caught"})
    EXPECT_TRUE(news["sky"].contains(veil) && news["sky"][veil].is_null()) << veil;
  EXPECT_TRUE(news.contains("what") && news["what"].is_null());
}

// Once the stone is gone, the held button points at bob. digs_ remembers that this press began on
// a node, and go_on() then spares players; a new press on bob himself resets it.
TEST_F(HandsTest, WhoDigsHitsNobodyBehind) {
  TestPlayer bob = world.join("bob");
  bob->set_pos({0, 0.5, 3});
  world.put({0, 2, 2}, "test:stone");
  ann.hold({"test:pick"});
  say({{"yaw", 0}, {"pitch", 0}, {"left", true}});
  wait(2);
  EXPECT_EQ(world.node({0, 2, 2}), "air");
  EXPECT_EQ(bob->hp(), 20);
  say({{"left", false}});
  say({{"left", true}});
  EXPECT_LT(bob->hp(), 20) << "unless he means it";
}

// Each name meets null, a number far beyond int, bytes that aren't UTF-8, wrong types and a
// negative. Nothing may throw, and afterwards news must still flow.
TEST_F(HandsTest, NonsenseIsPassedOver) {
  for (const char* const name :
       {"yaw", "pitch", "keys", "t", "late", "select", "left", "right", "tap", "drop", "chat", "respawn", "map"})
    for (const json& value :
         {json(), json(1e300), json("x\xff"), json(json::array({1})), json(json::object()), json(-5)})
      say({{name, value}});
  wait(0.2);
  EXPECT_TRUE(news.contains("pos"));
}

TEST_F(HandsTest, TheDeadAreToldWhyAndBeginAgain) {
  wait(0.1);
  EXPECT_EQ(news["dead"], false);
  ann.hold("test:dirt 9");
  world->on_death([](Player& player, const HealthReason&) { player.inventory()->set_stack("main", 1, {}); });
  ann->set_pos({0, 40.5, 0});
  wait(5);
  EXPECT_EQ(news["hp"], 0);
  EXPECT_EQ(news["dead"], "You fell to your death. Your things lie where you died.");
  say({{"respawn", true}});
  wait(0.1);
  EXPECT_EQ(news["dead"], false);
  EXPECT_EQ(news["hp"], 20);
}

// The packet ends with the file's name and then its content. A name that leads out of the folder
// is still told as a sound, but no file goes with it.
TEST_F(HandsTest, SoundsComeWithTheirFilesOnce) {
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "/moo.ogg") << "OggS";
  for (int i = 0; i < 2; ++i) subjects[2]->sound(viewer(), {.name = "moo", .pos = Vec3{3, 0, 0}});
  subjects[2]->sound(viewer(), {.name = "../moo"});
  std::filesystem::remove_all(folder);
  ASSERT_EQ(packets.size(), 1u);
  EXPECT_TRUE(packets[0].ends_with("moo.oggOggS"));
  EXPECT_EQ(heard, "moo moo ../moo ");
  EXPECT_FALSE(news["sound"].contains("file"));
}

// Ann is first 60 nodes away, then 10, with 16 as the limit: a loop that began earlier must start
// when she comes near and fade when she leaves.
TEST_F(HandsTest, WhatGoesOnIsHeardWhereOneIsHoweverLateOneCame) {
  const auto fire = world->play_sound("fire", {.pos = Vec3{60, 0, 0}, .max_hear_distance = 16, .loop = true});
  wait(1.2);
  EXPECT_EQ(heard, "");
  ann->set_pos({50, 0.5, 0});
  wait(1.2);
  EXPECT_EQ(heard, "fire ");
  ann->set_pos({0, 0.5, 0});
  wait(1.2);
  EXPECT_EQ(news["fades"], (json{*fire, 0, 0}));
}

// "tweet " has six characters, so the length divided by six counts the sounds. All nine come
// without time passing in between.
TEST_F(HandsTest, OfAFlockAFewAreHeard) {
  for (const double away : {20, 4}) {  // and each one that is near
    heard.clear();
    for (int i = 0; i < 9; ++i) {
      const ObjectRef bird = world->objects.add_item({away, 1, double(i) / 3}, ItemStack("test:boards"));
      subjects[2]->sound(viewer(), {.name = "tweet", .object = bird});
    }
    EXPECT_EQ(heard.size() / 6, away > 8 ? 1u : 9u);
  }
}

// Bob stands first, then walks: only steps may creak, not standing on the boards.
TEST_F(HandsTest, OthersAreHeardWhereTheyWalk) {
  TestPlayer bob = world.join("bob");
  bob->set_pos({3, 0.5, 0});
  for (int z = 0; z < 9; ++z) world.put({3, 0, z}, "test:boards");
  wait(1);
  EXPECT_EQ(heard, "");
  bob.clients().set_keys(*bob, {.up = true});
  wait(1.5);
  EXPECT_TRUE(heard.starts_with("creak creak ")) << heard;
  EXPECT_TRUE(news["sound"].contains("pos"));
}

}  // namespace
}  // namespace web
