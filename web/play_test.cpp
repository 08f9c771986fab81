// The game as people have it: a real browser, whose keys, mouse and fingers play on the page.
#include <gtest/gtest.h>

#include <thread>

#include "app/packages.h"
#include "engine/server/clients.h"
#include "engine/world/database.h"
#include "web/screen.h"
#include "web/test_browser.h"

namespace web {
namespace {

using namespace engine;
using nlohmann::json;
using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

/// A stone plain at noon, and a browser that looks at it.
class StoryTest : public testing::Test {
 protected:
  StoryTest()
      : server({.memory = memory_database(),
                .seed = 5,
                .generator = "flat",
                .single_player = true,
                .packages = all_packages(),
                .only = {"base"},
                .settings = {{"loaded_block_range", "2"}, {"active_block_range", "1"}},
                .clock = scripted_clock(),
                .source_folder = source_folder()}) {
    // The process number picks the first port, so that tests that run side by side rarely begin at
    // the same one: process 41234 starts with 21234. A port that throws leads to the next. The
    // break skips the increment, so port_ is the one that the screen really got.
    for (port_ = 20'000 + getpid() % 20'000; !screen_ && port_ < 60'000; ++port_) try {
        screen_ = std::make_unique<Screen>(Screen::Options{.port = port_, .source_folder = source_folder()});
        break;
      } catch (const std::runtime_error&) {  // another test's
      }
    server.time.set_time_of_day(0.5);
  }
  ~StoryTest() override { screen_.reset(); }

  /// Plays until something has come about.
  bool until(const std::function<bool()>& done) {
    // The game moves only in here, on the test's own thread, so done may look at the server
    // freely. Each round serves the page five times with 0.02, as much as the one step of 0.1 that
    // follows, and the short sleeps leave the browser time to work. The 90 seconds are real ones.
    // done is first asked after a whole round, never before.
    const auto end = Clock::now() + std::chrono::seconds(90);
    while (Clock::now() < end) {
      for (int glance = 0; glance < 5; ++glance) {
        screen_->serve(&server, 0.02);
        std::this_thread::sleep_for(milliseconds(5));
      }
      server.step(0.1);
      if (done()) return true;
    }
    return false;
  }
  // The script must give a real true. A number or an element wouldn't equal it, which is why many
  // scripts begin with two exclamation marks.
  bool sees(TestBrowser& browser, const std::string& script) {
    return until([&] { return browser.look(script) == true; });
  }
  // Waits until the page knows where the player is and has nine blocks to draw. A failed ASSERT
  // leaves only this function, not the test that called it.
  void come_in(TestBrowser& browser) {
    browser.open("http://localhost:" + std::to_string(port_));
    ASSERT_TRUE(sees(browser, "!!game.me.pos && game.view.blocks.size >= 9"))
        << testing::PrintToString(browser.complaints);
  }
  // Expects the player to be in the game, so the tests call it only after come_in.
  Player& player() { return *server.get_player_by_name("singleplayer"); }
  std::string node(Pos pos) { return std::string(server.world.get_node(pos).name); }
  /// How bright the picture is there, from 0 to 1, with the colours that it has in all.
  static double bright(TestBrowser& browser, double x, double y) { return browser.look(picture(x, y) + "[0]"); }
  static int colours(TestBrowser& browser) { return browser.look(picture(0.5, 0.5) + "[1]"); }

  Server server;
  std::unique_ptr<Screen> screen_;
  // A test that makes a second screen takes the same port, after it has let the first one go.
  int port_ = 0;

 private:
  // Builds a script that gives two numbers. The first is the mean of 16 by 16 points around the
  // place, 768 channel values in all, divided by 255. The second counts the colours among every
  // 101st point, as 404 bytes are 101 points. The place must be at least 8 points from each edge.
  // y counts from the top, but readPixels counts from the bottom, hence 1 - y.
  static std::string picture(double x, double y) {
    // Draws and reads in one go, since a browser may clear the canvas of WebGL once it has shown
    // it.
    return "(() => { const { view, me } = game, { gl, canvas } = view; view.draw(me, performance.now() / 1000);"
           "const w = canvas.width, h = canvas.height, all = new Uint8Array(w * h * 4);"
           "gl.readPixels(0, 0, w, h, gl.RGBA, gl.UNSIGNED_BYTE, all);"
           "const kinds = new Set(); for (let i = 0; i < all.length; i += 404) kinds.add(all[i] << 16 | all[i + 1] << "
           "8 | all[i + 2]);"
           "let sum = 0; const X = w * " +
           std::to_string(x) + " | 0, Y = h * " + std::to_string(1 - y) +
           " | 0; for (let dx = -8; dx < 8; dx++) for (let dy = -8; dy < 8; dy++) for (let c = 0; c < 3; c++)"
           "sum += all[((Y + dy) * w + X + dx) * 4 + c]; return [sum / 768 / 255, kinds.size] })()";
  }
};

TEST_F(StoryTest, WhoComesBackSeesTheWorldAsItIsNow) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  server.objects.add_item({0, 1, 3}, ItemStack("default:stone"));
  player().inventory()->set_stack("main", 1, ItemStack("default:stone"));
  // There must be something old to get rid of: a body in the world, a painted picture, and soon an
  // open window too.
  ASSERT_TRUE(sees(browser, "game.view.bodies.all.size === 1 && !!document.querySelector('#hotbar img')"));
  const std::string picture = browser.look("document.querySelector('#hotbar img').src");
  browser.key("KeyI", true);
  browser.key("KeyI", false);
  ASSERT_TRUE(sees(browser, "!document.getElementById('back').hidden"));
  player().wield_slot = 2;
  ASSERT_TRUE(sees(browser, "game.me.slot === 2"));

  screen_->let_go();  // as for another world
  // From here on the server and the page differ: slot 1 here and 2 there, no item here and one
  // body there. The page has to drop the body, but its slot has to win, so the server must come
  // back to 2.
  player().wield_slot = 1;
  server.objects.clear();
  EXPECT_TRUE(sees(browser, "document.getElementById('back').hidden && game.view.bodies.all.size === 0"));
  EXPECT_TRUE(sees(browser, "document.querySelector('#hotbar img').src !== '" + picture + "'"))
      << "painted for this one";
  EXPECT_TRUE(until([&] { return player().wield_slot == 2; })) << "he holds what he held";
  EXPECT_EQ(browser.complaints, std::vector<std::string>());
}

TEST_F(StoryTest, APageThatLostAFileBeginsAgain) {
  namespace fs = std::filesystem;
  // The process number keeps two runs from sharing a folder. The test breaks a copy, never the
  // source itself.
  const fs::path folder = fs::temp_directory_path() / ("page_" + std::to_string(getpid())), page = folder / "web/page";
  fs::create_directories(page);
  fs::copy(source_folder() + "/web/page", page, fs::copy_options::recursive);
  fs::rename(page / "me.js", page / "lost");
  // The old screen has to give up the port before the new one can take it.
  screen_.reset();
  screen_ = std::make_unique<Screen>(Screen::Options{.port = port_, .source_folder = folder});
  TestBrowser browser(400, 300, false);
  browser.open("http://localhost:" + std::to_string(port_));
  // The page itself has come, though one of its scripts hasn't. Only then is the file put back,
  // and nothing here loads the page again: it must do so by itself.
  EXPECT_TRUE(sees(browser, "document.readyState === 'complete' && !!document.getElementById('view')"));
  fs::rename(page / "lost", page / "me.js");
  EXPECT_TRUE(sees(browser, "!!window.game"));
  fs::remove_all(folder);
}

TEST_F(StoryTest, APictureThatGotNoAnswerComesLater) {
  TestBrowser browser(400, 300, false);
  come_in(browser);
  screen_->let_go();  // it has no pictures now
  // An element with an id can be reached as a global of that name, so the lines below just say
  // late.
  browser.look(
      "document.body.append(Object.assign(new Image(), { id: 'late', src: '/item/default%3Astone.png', onerror() { "
      "this.lost = true } }))");
  // A plain sleep, not until, which would serve the page and might bring the pictures back before
  // this one is lost. It gives up after 500 rounds, some ten seconds.
  for (int i = 0; i < 500 && browser.look("late.lost") != true; ++i) std::this_thread::sleep_for(milliseconds(20));
  EXPECT_EQ(browser.look("late.lost"), true);
  // Now the page is served again. A picture has a natural width only once it has been loaded and
  // decoded.
  EXPECT_TRUE(sees(browser, "late.naturalWidth > 0"));
}

TEST_F(StoryTest, OneWalksDigsBuildsDiesAndComesBack) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  EXPECT_GT(colours(browser), 20) << "all one colour";
  EXPECT_TRUE(until([&] { return screen_->waits(); })) << "he reads the keys";

  const Vec3 before = player().pos();
  browser.key("KeyW", true);
  // Nothing steps the server in this loop, so what the page shows can only move by its own
  // reckoning. With until, the answer of the game would move it as well and the check would prove
  // nothing.
  for (int i = 0; i < 500 && browser.look("Math.hypot(game.me.shown[0], game.me.shown[2])") < 0.1; ++i)
    std::this_thread::sleep_for(milliseconds(20));
  EXPECT_GT(browser.look("Math.hypot(game.me.shown[0], game.me.shown[2])"), 0.1) << "he waits for the game's answer";
  EXPECT_TRUE(until([&] { return distance(player().pos(), before) > 2; }));
  EXPECT_FALSE(screen_->waits());
  browser.key("KeyW", false);
  // Waits for the release to arrive, or he would still walk while he looks down.
  EXPECT_TRUE(until([&] { return !player().held.up; }));

  browser.key("ArrowDown", true);
  EXPECT_TRUE(until([&] { return player().look_pitch < -0.9; }));
  browser.key("ArrowDown", false);
  browser.look("game.me.pitch = -1");  // a busy machine looks straight down by now, and would dig its own ground
  // The server reckons for itself what he points at, so it must know the pitch first. A double
  // holds -1 exactly, so == will do.
  ASSERT_TRUE(until([&] { return player().look_pitch == -1; }));
  // The first click is there to catch the mouse. Browsers grant that only after a real press, not
  // to a script alone.
  browser.mouse("mousePressed", 400, 300, "left");
  browser.mouse("mouseReleased", 400, 300, "left");
  ASSERT_TRUE(sees(browser, "document.pointerLockElement !== null")) << "the mouse isn't caught";

  player().inventory()->set_stack("main", 1, ItemStack("default:pick_steel"));
  player().inventory()->set_stack("main", 2, ItemStack("default:wood 5"));
  ASSERT_TRUE(until([&] { return server.pointed_by(player()).is_node(); }));
  // Kept before he digs, for once the node is gone he points at another one.
  const Pos under = server.pointed_by(player()).under;
  // The button stays down until the node is air, since digging takes time, even with a good pick.
  browser.mouse("mousePressed", 400, 300, "left");
  EXPECT_TRUE(until([&] { return node(under) == "air"; }));
  browser.mouse("mouseReleased", 400, 300, "left");
  EXPECT_TRUE(until([&] { return !player().held.dig; }));

  browser.key("Digit2", true);
  browser.key("Digit2", false);
  ASSERT_TRUE(until([&] { return player().wield_slot == 2; }));
  browser.mouse("mousePressed", 400, 300, "right");
  browser.mouse("mouseReleased", 400, 300, "right");
  // Fewer than five, not just four: it only matters that something was built.
  EXPECT_TRUE(until([&] { return player().inventory()->get_stack("main", 2).count() < 5; }));

  player().set_hp(7);
  EXPECT_TRUE(sees(browser, "game.me.hp === 7"));
  player().set_hp(0);
  ASSERT_TRUE(sees(browser, "!document.getElementById('dead').hidden"));
  browser.look("document.querySelector('#dead button').click()");
  EXPECT_TRUE(until([&] { return !player().dead; }));
  EXPECT_TRUE(sees(browser, "document.getElementById('dead').hidden && game.me.hp === 20"));
  EXPECT_EQ(browser.complaints, std::vector<std::string>());
}

TEST_F(StoryTest, ATorchShinesAndLightsItsRoom) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  // The room stands above the plain: its floor is one node higher than the place where he stands
  // now.
  const Pos middle = round_pos(player().pos()) + Pos{0, 3, 0};
  for (int x = -4; x <= 4; ++x)
    for (int y = -2; y <= 2; ++y)
      for (int z = -4; z <= 4; ++z) {
        // A shell of stone around 7 by 3 by 7 nodes of air. With a single gap daylight would come
        // in and spoil the check for darkness.
        const bool inside = std::abs(x) < 4 && std::abs(y) < 2 && std::abs(z) < 4;
        server.world.set_node(middle + Pos{x, y, z}, inside ? "air" : "default:stone");
      }
  // Nodes reach half a node around their middle, so the top of the floor at -2 is at -1.5, just
  // under his feet.
  player().set_pos(Vec3(middle) + Vec3{0, -1.5, -2});
  browser.look("game.me.yaw = game.me.pitch = 0");
  // It must be dark first, or the brightness below wouldn't prove that it comes from the torch.
  ASSERT_TRUE(until([&] { return bright(browser, 0.5, 0.5) < 0.1; })) << "no light comes in";

  const Pos torch = middle + Pos{0, 0, 3};
  server.world.set_node(torch, "default:torch_wall", 4);
  EXPECT_TRUE(until([&] { return bright(browser, 0.5, 0.48) > 0.5; }));
  const double beside = bright(browser, 0.4, 0.45), corner = bright(browser, 0.04, 0.04);
  EXPECT_GT(beside, 0.3) << "the wall by the torch";
  EXPECT_LT(corner, beside - 0.1) << "where the light hardly gets";
  EXPECT_GT(corner, 0.03);
}

TEST_F(StoryTest, OneSeesFarAndTheLandItselfWhereItIs) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  EXPECT_TRUE(sees(browser, "game.view.horizon.reach === 480 && !game.view.horizon.changed.size"));
  const std::string parts = "[...game.view.horizon.squares.values()].flatMap(s => [...s.hidden])";
  // Blocks above one another share x and z, so a set counts each column once: blocks at (1, 0, 2)
  // and (1, 1, 2) both give "1 2".
  const std::string columns = "new Set([...game.view.blocks.values()].map(b => b.x + ' ' + b.z)).size";
  EXPECT_TRUE(sees(browser, parts + ".reduce((a, b) => a + b) === " + columns)) << "both are shown, or neither";
  EXPECT_EQ(browser.complaints, std::vector<std::string>());
}

TEST_F(StoryTest, FingersPlayAsWell) {
  TestBrowser browser(390, 844, true);
  come_in(browser);
  // Whatever goes to the loudspeaker goes to an analyser as well, in which the test can listen
  // later. It calls the old connect, so it doesn't call itself. It keeps the last 32768 samples,
  // the most that is allowed, some 0.7 seconds at 48 kHz.
  browser.look(
      "{ const { connect } = AudioNode.prototype; AudioNode.prototype.connect = function (to, ...more) {"
      "if (to === this.context.destination && this.context instanceof AudioContext)"
      "connect.call(this, window.ear = new AnalyserNode(this.context, { fftSize: 32768 }));"
      "return connect.call(this, to, ...more) } }");
  // The middle of the last element that fits, in points of the page.
  const auto middle = [&](const std::string& what) {
    return browser.look("(r => [r.x + r.width / 2, r.y + r.height / 2])([...document.querySelectorAll('" + what +
                        "')].at(-1).getBoundingClientRect())");
  };
  // With slides the finger goes that far to the left before it lifts, so it may leave what it
  // touched.
  const auto tap = [&](const std::string& what, double slides = 0) {
    const json at = middle(what);
    browser.flick({{at[0], at[1]}, {double(at[0]) - slides, at[1]}});
  };
  tap("#keys button");  // whoever is new reads what fingers do
  ASSERT_TRUE(sees(browser, "document.getElementById('keys').hidden"));

  const Vec3 before = player().pos();
  // The finger goes up by 40 points and stays there, which must make him walk until it lifts.
  browser.touch(90, 650);
  browser.touch(90, 610);
  EXPECT_TRUE(until([&] { return distance(player().pos(), before) > 2; }));
  browser.lift();
  EXPECT_TRUE(until([&] { return !player().held.up; }));

  browser.flick({{280, 500}, {280, 400}, {280, 300}});  // the land follows the finger
  EXPECT_TRUE(until([&] { return std::abs(player().look_pitch) > 1; })) << "all of it: the rest would turn him later";
  // One finger goes down at 500 and up at 300 with no move between them, all in one script. The
  // way between the two must count all the same.
  browser.look(
      "game.me.pitch = 0; for (const [kind, y] of [['down', 500], ['up', 300]]) document.getElementById('view')"
      ".dispatchEvent(new PointerEvent('pointer' + kind, { pointerType: 'touch', clientX: 280, clientY: y, bubbles: "
      "true }))");
  EXPECT_GT(browser.look("game.me.pitch"), 1) << "a busy browser leaves out what is between";
  browser.look("game.me.pitch = -1");
  ASSERT_TRUE(until([&] { return player().look_pitch == -1 && server.pointed_by(player()).is_node(); }));

  player().inventory()->set_stack("main", 1, ItemStack("default:pick_steel"));
  player().inventory()->set_stack("main", 2, ItemStack("default:wood 5"));
  const Pos under = server.pointed_by(player()).under;
  // The middle of a page of 390 by 844. The finger rests there until the node is dug.
  browser.touch(195, 422);
  EXPECT_TRUE(until([&] { return node(under) == "air"; }));
  EXPECT_TRUE(
      sees(browser, "(all => (ear.getFloatTimeDomainData(all), Math.max(...all) > 0.01))(new Float32Array(32768))"))
      << "nobody hears it";
  browser.lift();
  EXPECT_TRUE(until([&] { return !player().held.dig; }));
  const double yaw = player().look_yaw;
  browser.look("game.me.yaw += 2");  // a slow browser has dug a deep hole by now
  ASSERT_TRUE(until([&] { return player().look_yaw != yaw && server.pointed_by(player()).is_node(); }));

  tap("#hotbar > div:nth-child(2)");
  ASSERT_TRUE(until([&] { return player().wield_slot == 2; }));
  browser.flick({{195, 422}});
  EXPECT_TRUE(until([&] { return player().inventory()->get_stack("main", 2).count() < 5; }));

  // Slides off the button before it lifts, which must not count as a press. The mouse below does
  // the reverse: it is let go over the button but was pressed elsewhere.
  tap("#buttons [data-hold=n]", 100);
  const json sneak = middle("#buttons [data-hold=n]");
  browser.mouse("mousePressed", 195, 300, "left");  // a tablet may have one
  browser.mouse("mouseReleased", sneak[0], sneak[1], "left");
  // That he doesn't sneak would be true at once, even if the news were still on its way. So he
  // takes another slot and waits for that before the check.
  tap("#hotbar > div:nth-child(1)");
  ASSERT_TRUE(until([&] { return player().wield_slot == 1; }));
  EXPECT_FALSE(player().held.sneak) << "he only meant to look";

  // The phone's way back closes what is open, and nothing else.
  tap("#buttons [data-key=KeyI]");
  ASSERT_TRUE(sees(browser, "!document.getElementById('back').hidden"));
  browser.look("history.back()");
  EXPECT_TRUE(sees(browser, "!!window.game && document.getElementById('back').hidden"));

  // The keyboard comes for a field that stands where its button stood, not for one beside a button, nor by itself.
  const auto search = [&] {
    server.show_form(player(), "test:search",
                     Form().version(3).size(8, 5).field(1, 1, 4, 0.5, "word", "", "").set_focus("word", true));
  };
  server.on_form_submitted([&](Player&, const std::string&, const Fields&) { return search(), true; });
  // At 0 the form comes without a tap, at 1 the button stands where the field will be, at 1.5 just
  // below it. Only the second may bring the keyboard.
  for (const double top : {0.0, 1.0, 1.5}) {
    server.show_form(player(), "test:search", Form().version(3).size(8, 5).button(1, top, 0.5, 0.5, "open", "+"));
    ASSERT_TRUE(sees(browser, "!!document.querySelector('#form button')"));
    top ? tap("#form button") : search();
    ASSERT_TRUE(sees(browser, "!!document.querySelector('#form input')"));
    EXPECT_EQ(browser.look("document.activeElement.name === 'word'"), top == 1) << top;
  }
  EXPECT_EQ(browser.complaints, std::vector<std::string>());
}

TEST_F(StoryTest, WhatOneTypesStaysUntilTheGameHasTakenIt) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  int shown = 0;
  std::string asks = "name";
  // The label counts the forms, so the test can tell the newest from one that looks the same.
  const auto show = [&] {
    server.show_form(player(), "test:names",
                     Form()
                         .size(8, 3)
                         .label(0, 0, std::to_string(++shown))
                         .field(1, 1, 5, 1, asks, "", "")
                         .button(1, 2, 2, 1, "add", "Add"));
  };
  server.on_form_submitted([&](Player&, const std::string&, const Fields&) { return show(), true; });
  // Waits for the newest form first, then reads the field once. Without the label it could read
  // the form before.
  const auto sees_text = [&](const std::string& text) {
    return sees(browser, "document.querySelector('#form .line')?.textContent === '" + std::to_string(shown) + "'") &&
           browser.look("document.querySelector('#form input').value") == text;
  };
  browser.key("KeyT", true);
  browser.key("KeyT", false);
  show();
  // Not a wait for anything, just six rounds in which the form could wrongly come up over the
  // chat.
  int steps = 0;
  until([&] { return ++steps > 5; });
  EXPECT_EQ(browser.look("document.activeElement.ariaLabel"), "Chat") << "the form waits";
  browser.key("Escape", true);
  browser.key("Escape", false);
  ASSERT_TRUE(sees_text(""));
  browser.look("document.querySelector('#form input').setRangeText('bob')");
  // setRangeText fires no event of its own, so the page has to be told as if somebody had typed.
  browser.look("document.querySelector('#form input').dispatchEvent(new Event('input'))");
  show();
  EXPECT_TRUE(sees_text("bob")) << "it was merely shown anew";
  browser.look("document.querySelector('#form button').click()");
  // The answer to the button is the third form. Its field is empty, as the game has taken "bob".
  ASSERT_TRUE(until([&] { return shown == 3; }));
  EXPECT_TRUE(sees_text(""));

  asks = "age";
  show();
  EXPECT_TRUE(sees_text(""));
  browser.look("document.querySelector('#form button').click()");
  EXPECT_TRUE(until([&] { return shown == 5; })) << "another field in the same place has its own name";
}

TEST_F(StoryTest, FormsThatHaveGoneLeaveNothingBehind) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  const auto turn_pages = [&](int from, int to) {
    for (int page = from; page < to; ++page) {
      Form form = Form().size(8, 3);
      for (const int one : {page, page + 1})  // the second one stays on the next page
        form.button(0, one % 2, 3, 1, "page", std::to_string(one));
      server.show_form(player(), "test:pages", form);
      EXPECT_TRUE(
          sees(browser, "document.querySelector('#form')?.textContent.includes(" + std::to_string(page + 1) + ")"));
    }
    return browser.nodes();
  };
  // The first five pages set the measure, with whatever is only made once. Forty more may add
  // fewer than 80 nodes, so even two left behind by each page would be too many.
  const int few = turn_pages(0, 5);
  EXPECT_LT(turn_pages(5, 45), few + 80);
}

TEST_F(StoryTest, ATextThatJustDoesntFitTakesSmallerLetters) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  std::string text = "<global size=24>";
  for (int i = 0; i < 50; ++i) text += "words ";
  server.show_form(player(), "test:text", Form().version(3).size(8, 5).hypertext(0, 0, 8, 4, "text", text));
  // The text overflows its box when it is higher than what the box shows.
  EXPECT_TRUE(sees(browser, "(box => box.scrollHeight <= box.clientHeight)(document.querySelector('#form .markup'))"));
}

TEST_F(StoryTest, ThingsGoIntoAChestAndAreSeenWhereTheyAre) {
  TestBrowser browser(800, 600, false);
  come_in(browser);
  const Pos chest = round_pos(player().pos()) + Pos{0, 0, 2};
  server.world.set_node(chest, "default:chest");
  // The hotbar shows only 9 of the 36 slots, yet the form must have all of them beside the 32 of
  // the chest.
  player().hotbar_length = 9;
  player().inventory()->set_size("main", 36);
  player().inventory()->set_stack("main", 1, ItemStack("default:stone 30"));
  const auto open = [&] {
    server.clients().right_click(player(), Pointed::node(chest, chest - Pos{0, 0, 1}));
    EXPECT_TRUE(sees(browser, "document.querySelectorAll('#form .slot').length === 32 + 36")) << "all that he carries";
  };
  // Finds a slot by its list and number, with true if it is the player's own: "main,1true" is his
  // first, "main,5false" the fifth of the chest.
  const auto hand = [&](const char* what, const std::string& place, const char* button = "none") {
    const json at = browser.look(
        "(r => [r.x + r.width / 2, r.y + r.height / 2])([...document.querySelectorAll('#form "
        ".slot')].find(b => '' + b.cell.place.slice(1) + (b.cell.place[0] === "
        "'current_player') === '" +
        place + "').getBoundingClientRect())");
    browser.mouse(what, at[0], at[1], button);
  };
  const auto in_chest = [&](int slot) {
    return server.world.meta(chest).inventory().get_stack("main", slot).to_string();
  };

  // The left button carries them all, the right one lays a single one down on the way.
  const auto sees_one = [&] {
    return sees(browser, "document.querySelectorAll('#form .slot img[src*=default]').length === 1");
  };
  open();
  ASSERT_TRUE(sees_one());
  hand("mousePressed", "main,1true", "left");
  hand("mouseMoved", "main,5false");
  // He holds 30 with the left button still down. The right one leaves 1 in slot 5, so 29 are left
  // for slot 6.
  hand("mousePressed", "main,5false", "right");
  hand("mouseReleased", "main,5false", "right");
  hand("mouseMoved", "main,6false");
  hand("mouseReleased", "main,6false", "left");
  EXPECT_TRUE(until([&] { return in_chest(6) == "default:stone 29"; })) << in_chest(6);
  EXPECT_EQ(in_chest(5), "default:stone");

  browser.key("Escape", true);
  browser.key("Escape", false);
  EXPECT_TRUE(sees(browser, "document.getElementById('back').hidden"));
  // Changed while the form is closed, so the page must not show what it remembers: only the one
  // stone in slot 5 is left.
  server.world.meta(chest).inventory().set_stack("main", 6, {});  // somebody else has been there
  open();
  EXPECT_TRUE(sees_one());

  // What one drags over two slots is shared between them, and the odd one stays.
  server.world.meta(chest).inventory().set_stack("main", 6, ItemStack("default:stone 9"));
  EXPECT_TRUE(sees(browser, "document.querySelectorAll('#form .slot img[src*=default]').length === 2"));
  // A click takes all 9 into the hand. Dragged over slots 7 and 8 they make 4 for each, and the
  // one left over is in slot 6 again.
  hand("mousePressed", "main,6false", "left");
  hand("mouseReleased", "main,6false", "left");
  hand("mousePressed", "main,7false", "left");
  hand("mouseMoved", "main,8false");
  hand("mouseReleased", "main,8false", "left");
  EXPECT_TRUE(until([&] { return in_chest(7) == "default:stone 4" && in_chest(8) == "default:stone 4"; }));
  EXPECT_EQ(in_chest(6), "default:stone");
  EXPECT_EQ(browser.complaints, std::vector<std::string>());
}

}  // namespace
}  // namespace web
