// Who gets in, what becomes of broken lines, and how much one may say.
#include "web/line/gate.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <boost/asio.hpp>
#include <nlohmann/json.hpp>
#include <random>
#include <thread>

#include "engine/server/test_world.h"
#include "web/line/test_line.h"
#include "web/sessions.h"

namespace web {
namespace {

using std::chrono::milliseconds;

// The files most gates here serve. An empty pair means there is no such file, so "/none" ends as a
// 404, and "/slow" sleeps half a second before it says the same.
std::pair<std::string, std::string> page(std::string_view path) {
  if (path == "/slow") std::this_thread::sleep_for(milliseconds(500));
  return path == "/" ? std::pair<std::string, std::string>("text/html", "the page")
                     : std::pair<std::string, std::string>();
}

/// A free port: nobody else's test listens there.
std::pair<std::unique_ptr<Gate>, int> open_gate(bool is_public = false, const Gate::Files& files = page) {
  // The first port tried depends on the process, so tests running side by side seldom meet:
  // process 45123 starts at 20'000 + 5123 = 25123. A port that can't be had makes the constructor
  // throw, and the next one is tried.
  for (int port = 20'000 + getpid() % 20'000;; ++port) try {
      return {std::make_unique<Gate>(is_public, static_cast<unsigned short>(port), files), port};
    } catch (const std::runtime_error&) {
      // Without this the loop would go on for ever when the cause isn't a busy port.
      if (port > 60'000) throw;
    }
}

// Both ends of a line live in this process, so 950 lines take about 1900 descriptors, more than a
// common soft limit of 1024. The soft limit can't go above the hard one, hence the minimum. It
// returns void because ASSERT_EQ needs that.
void allow_many_files() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = std::min<rlim_t>(files.rlim_max, 10'000);
  ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &files), 0);
}
// Listens for up to 10 ms before it asks, so that a close still on its way can arrive. What was
// heard meanwhile is lost.
bool ended(TestLine& line) { return line.hear(milliseconds(10)), line.ended(); }

TEST(GateTest, OnlyThisComputerAndOurOwnPageGetIn) {
  const auto [gate, port] = open_gate();
  EXPECT_EQ(test_get(port, "/"), "200 the page");
  // Only the status is compared, so the wording of the refusal may change.
  EXPECT_EQ(test_get(port, "/none").substr(0, 4), "404 ");
  EXPECT_EQ(test_get(port, "/", "evil.example").substr(0, 4), "403 ");
  const std::string own = "localhost:" + std::to_string(port);
  EXPECT_NO_THROW(TestLine(port, "/", own, "http://" + own));
  EXPECT_ANY_THROW(TestLine(port, "/", own, "http://evil.example"));
  // The same name with another port is another origin, so a page served by some other program on
  // this computer is refused too.
  EXPECT_ANY_THROW(TestLine(port, "/", own, "http://localhost:1"));
  // Host and origin agree with each other here, so comparing the two isn't enough: the host itself
  // must be one that this gate answers to.
  EXPECT_ANY_THROW(TestLine(port, "/", "evil.example", "http://evil.example"));
  try {
    // The gate above still holds the port. The error must name the option that helps, since that
    // is what the user gets to read.
    Gate(false, static_cast<unsigned short>(port), {});
    FAIL() << "two on one port";
  } catch (const std::exception& e) {
    EXPECT_NE(std::string(e.what()).find("--port"), std::string::npos) << e.what();
  }
}

TEST(GateTest, OthersComeInByIPv6AsWell) {
  const auto [gate, port] = open_gate(true);
  boost::asio::io_context io;
  boost::system::error_code error;
  // Given an error code, connect reports failure there and doesn't throw. A refusal would mean
  // that nobody listens on the IPv6 loopback.
  boost::asio::ip::tcp::socket(io).connect({boost::asio::ip::address_v6::loopback(), uint16_t(port)}, error);
  EXPECT_NE(error, boost::asio::error::connection_refused) << "where there is no IPv6 it is another error";
}

TEST(GateTest, AProxySaysForWhomItAsks) {
  const auto [gate, port] = open_gate(true);
  // Opens a line with these forwarding entries and returns the address the gate believes in. Other
  // events are skipped, such as the closing of the line from the call before, which ended when
  // that call returned.
  const auto opened = [&](const std::vector<std::string>& asks_for) {
    const TestLine line(port, "/", {}, {}, asks_for);
    for (;;)
      for (const Event& event : gate->take())
        if (event.kind == Event::Kind::opened) return event.text + (event.is_here ? " here" : "");
  };
  EXPECT_EQ(opened({}), "127.0.0.1 here");
  // The last address counts, whether the proxy extends a list or, as in the next case, adds an
  // entry of its own.
  EXPECT_EQ(opened({"10.0.0.1, 10.0.0.2"}), "10.0.0.2");
  EXPECT_EQ(opened({"10.0.0.1", "10.0.0.2"}), "10.0.0.2") << "what a stranger wrote himself comes first";
  // Only the first four groups of an IPv6 address are kept: 2001:db8:0:0:1:2:3:4 becomes
  // 2001:db8:0:0, written 2001:db8::.
  EXPECT_EQ(opened({"2001:db8::1:2:3:4"}), "2001:db8::") << "one line has many of these";
  EXPECT_EQ(opened({"::ffff:10.0.0.2"}), "10.0.0.2");
  // An entry that can't be read leaves the address of the connection itself, but without "here":
  // something was forwarded, so the asker needn't sit at this computer.
  EXPECT_EQ(opened({"nobody"}), "127.0.0.1");
  std::vector<TestLine> lines;
  // The whole loop stands inside the macro: the first refused line ends it, and those opened
  // before stay open in the vector for the two checks below.
  EXPECT_ANY_THROW(for (int i = 0; i < 200; ++i)
                       lines.emplace_back(port, "/", "", "", std::vector{std::string("::7")}));
  EXPECT_GE(lines.size(), 90u);
  EXPECT_EQ(test_get(port, "/", "", "::7"), "200 the page") << "each of a class needs several connections for it";
}

TEST(GateTest, WhoeverDoesntPlayGivesWayWhenTooManyAreConnected) {
  allow_many_files();
  const auto [gate, port] = open_gate(true);
  // It must be the first to connect, since let_stay below takes the connection's number, which is
  // 1 for the first one.
  TestLine player(port);
  while (gate->take().empty()) std::this_thread::sleep_for(milliseconds(1));
  gate->let_stay(1);
  std::vector<TestLine> lines;
  for (int i = 0; i < 950; ++i) lines.emplace_back(port);
  EXPECT_EQ(test_get(port, "/"), "200 the page");
  EXPECT_FALSE(ended(player));
  // The oldest of those who weren't let stay goes first, and the newest stays. The player is older
  // than both and is spared.
  EXPECT_TRUE(ended(lines.front()));
  EXPECT_FALSE(ended(lines.back()));
}

TEST(GateTest, NobodyFillsAServerWithHisOwnPlayers) {
  allow_many_files();
  // Lets that many players in, each from 10.0. and what address makes of his number, asks for one
  // page more, and returns which of the players looked at have lost their line.
  const auto play = [](int players, auto address) {
    const auto [gate, port] = open_gate(true);
    std::vector<TestLine> lines;
    for (int i = 0; i < players; ++i) {
      lines.emplace_back(port, "/", "", "", std::vector{"10.0." + address(i)});
      // Connections are numbered from 1 in the order they open. Waiting for each before the next
      // keeps player i at connection i + 1.
      for (bool is_open = false; !is_open;)
        for (const Event& event : gate->take()) is_open |= event.connection == i + 1;
      gate->let_stay(i + 1);
    }
    EXPECT_EQ(test_get(port, "/"), "200 the page");
    std::vector<int> gone;
    // Looking at one may take 10 ms, so at 1000 players only each hundredth is looked at: ten of
    // them, not ten seconds of waiting.
    for (int i = 0; i < players; ++i)
      if (i % 100 == 0 && ended(lines[size_t(i)])) gone.push_back(i);
    return gone;
  };
  using Gone = std::vector<int>;
  EXPECT_EQ(play(1000, [](int i) { return (i % 100 ? "1." : "0.") + std::to_string(i / 100); }), Gone()) << "alone";
  EXPECT_EQ(play(801, [](int i) { return std::to_string(i / 100) + '.' + std::to_string(i % 100); }), Gone{800})
      << "when nobody has more than others, who comes last";
}

TEST(GateTest, NobodysGameWaitsForPictures) {
  const auto [gate, port] = open_gate();
  std::atomic<bool> painted = false;
  std::thread other([&, at = port] { test_get(at, "/slow"), painted = true; });
  // Long enough for the request to be under way, and far less than the 500 ms it sleeps. The line
  // opened next must be ready while the picture is still being made.
  std::this_thread::sleep_for(milliseconds(50));
  TestLine line(port);
  EXPECT_FALSE(painted);
  other.join();
}

TEST(GateTest, WhoeverAsksForSlowPicturesLetsOthersGoFirst) {
  std::atomic<int> painted = 0;
  // Takes the place of page to count the slow pictures; 20 ms each is enough for ten askers to
  // keep a queue standing.
  const auto [gate, port] = open_gate(true, [&](std::string_view path) {
    if (path == "/slow") {
      std::this_thread::sleep_for(milliseconds(20));
      ++painted;
    }
    return page("/");
  });
  std::atomic<bool> goes_on = true;
  std::vector<std::thread> others;
  for (int i = 0; i < 10; ++i)
    others.emplace_back([&, at = port, from = "10.0.0." + std::to_string(i)] {
      while (goes_on) test_get(at, "/slow", {}, from);
    });
  while (painted < 30) std::this_thread::sleep_for(milliseconds(1));
  // Ten quick requests follow. If each had to wait for one picture of each of the ten others,
  // about 100 would be painted meanwhile; fewer than 40 shows that it doesn't.
  const int before = painted;
  for (int i = 0; i < 10; ++i) test_get(port, "/");
  EXPECT_LT(painted - before, 40) << "not one for each of them each time";
  // Must come before the joins, since the threads ask on until they see it.
  goes_on = false;
  for (std::thread& other : others) other.join();
}

TEST(GateTest, WhoeverGaveWayWaitsForNoPicture) {
  allow_many_files();
  std::atomic<bool> is_stuck = true;
  std::atomic<int> painted = 0;
  // Holds up each request until the test lets go, so no page can be answered while the lines pile
  // up.
  const auto [gate, port] = open_gate(true, [&](std::string_view) {
    while (is_stuck) std::this_thread::sleep_for(milliseconds(1));
    ++painted;
    return page("/");
  });
  namespace asio = boost::asio;
  asio::io_context io;
  std::vector<asio::ip::tcp::socket> lines;
  for (int i = 0; i < 2000; ++i) {
    lines.emplace_back(io).connect({asio::ip::address_v4::loopback(), uint16_t(port)});
    asio::write(lines.back(), asio::buffer(std::string("GET / HTTP/1.1\r\nHost: localhost\r\n\r\n")));
  }
  char answer = 0;
  boost::system::error_code error;
  // This read blocks until something comes. As long as is_stuck is set no page can be ready, so it
  // can end only because the gate has dropped the line.
  lines[1090].read_some(asio::buffer(&answer, 1), error);
  EXPECT_TRUE(error) << "it gives way";
  // Must come before the next read, which would otherwise wait for ever.
  is_stuck = false;
  lines.back().read_some(asio::buffer(&answer, 1), error);
  EXPECT_FALSE(error);
  // Each of the 2000 has sent a whole request. The count stays low only if the requests of those
  // who were dropped are dropped as well.
  EXPECT_LT(painted, 1000);
}

TEST(GateTest, LongMessagesAreReadMoreSlowly) {
  const auto [gate, port] = open_gate(true);
  TestLine line(port);
  const auto begun = std::chrono::steady_clock::now();
  for (int i = 0; i < 40; ++i) line.say(std::string(2'000, 'x'));
  double heard = 0;
  for (int i = 0; i < 20; ++i) {
    std::this_thread::sleep_for(milliseconds(10));
    heard += double(gate->take().size());
  }
  const std::chrono::duration<double> past = std::chrono::steady_clock::now() - begun;
  EXPECT_GT(heard, 10);
  // The bound grows with the time that really passed, so a slow machine doesn't fail. After 0.2 s
  // it is 25 * 1.2 = 30, below the 41 events that full speed would bring: the opening and 40
  // messages.
  EXPECT_LT(heard, 25 * (1 + past.count()));
}

TEST(GateTest, ALineIsClosedInTheMiddleOfAMessage) {
  const auto [gate, port] = open_gate(true);
  // Where in a message the close falls is chance, so it is tried fifty times, each time with a new
  // line on the same gate.
  for (int i = 0; i < 50; ++i) {
    TestLine line(port);
    bool closes = false, closed = false;
    const auto until = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!closed && std::chrono::steady_clock::now() < until) {
      line.ended() ? std::this_thread::sleep_for(milliseconds(1)) : line.say(std::string(500, 'x'), 8);
      for (const Event& event : gate->take()) {
        closed |= event.kind == Event::Kind::closed;
        // Several messages may arrive before the close takes effect; the exchange sees to it that
        // close is called once for each line.
        if (event.kind == Event::Kind::message && !std::exchange(closes, true)) gate->close(event.connection);
      }
      line.hear(milliseconds(0));
    }
    ASSERT_TRUE(closed);
  }
}

TEST(GateTest, WhoeverReadsNothingIsCutOff) {
  const auto [gate, port] = open_gate(true);
  const TestLine line(port);
  size_t sent = 0;
  for (bool closed = false; !closed && sent < 2000; ++sent) {
    for (const Event& event : gate->take()) closed |= event.kind == Event::Kind::closed;
    // In the round that reports the close this still sends to connection 1, so sending to one that
    // has gone must do no harm. The limit below, 500 messages of 100'000 bytes, is 50 MB.
    gate->send(1, std::string(100'000, 'x'), true);
    std::this_thread::sleep_for(milliseconds(1));
  }
  EXPECT_LT(sent, 500u);
}

/// A world that browsers look at.
class SessionsTest : public testing::Test {
 protected:
  // Sessions are made here without the fourth argument, so names are let in without a password.
  // Tests that want passwords build them anew over the same gate.
  SessionsTest() : gate_(open_gate(true)) { sessions_.emplace(server, *gate_.first, painter_); }

  // Only sends the wish to join. Nothing answers it until the sessions are served, so a call of
  // hear has to follow.
  TestLine come_in(const std::string& name) {
    TestLine line(gate_.second);
    line.say(nlohmann::json{{"join", name}}.dump());
    return line;
  }
  /// Serves until a message has that member, and answers it.
  nlohmann::json hear(TestLine& line, const char* member) {
    const auto until = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (std::chrono::steady_clock::now() < until) {
      sessions_->serve(0.02);
      const auto message = line.hear(milliseconds(5));
      // Messages without the wanted member are dropped for good, so tests must ask for things in
      // the order in which they come.
      if (!message || message->binary) continue;
      const auto told = nlohmann::json::parse(message->text);
      if (told.contains(member)) return told[member];
    }
    // A null after 30 seconds, which callers tell from an answer by is_null or by its members.
    return {};
  }
  // Up to 3000 rounds of 0.02 s, a minute of the world's time. When done has come true it is asked
  // once more for the result, so it must hold twice in a row.
  bool serve_until(const std::function<bool()>& done) {
    for (int i = 0; i < 3000 && !done(); ++i) {
      sessions_->serve(0.02);
      std::this_thread::sleep_for(milliseconds(1));
    }
    return done();
  }
  bool is_here(const std::string& name) { return server.get_player_by_name(name) != nullptr; }

  // The order of these members matters: server refers into world_, and sessions_, made from the
  // server, the gate and the painter, comes last so that it is destroyed first.
  TestWorld world_;
  Server& server = *world_;
  std::pair<std::unique_ptr<Gate>, int> gate_;
  Painter painter_;
  std::optional<Sessions> sessions_;
};

TEST_F(SessionsTest, ABrokenLineLeavesThePlayerStandingForAWhile) {
  // Optional, so that reset can break the line in the middle of the test and emplace can bring the
  // player back.
  auto line = std::make_optional(come_in("ann"));
  ASSERT_FALSE(hear(*line, "welcome").is_null());
  line->say(R"({"keys":"w","left":true})");
  ASSERT_TRUE(serve_until([&] { return server.get_player_by_name("ann")->held.up; }));
  line.reset();
  ASSERT_TRUE(serve_until([&] { return !server.get_player_by_name("ann")->held.up; })) << "he runs on";
  EXPECT_FALSE(server.get_player_by_name("ann")->held.dig);
  for (int i = 0; i < 9; ++i) sessions_->serve(1);
  EXPECT_TRUE(is_here("ann"));
  line.emplace(come_in("ann"));
  ASSERT_FALSE(hear(*line, "welcome").is_null());
  // Far longer than the nine seconds above: coming back must have stopped the countdown, not
  // merely put it off.
  for (int i = 0; i < 20; ++i) sessions_->serve(1);
  EXPECT_TRUE(is_here("ann")) << "he is back";
  line.reset();
  // The condition itself serves a whole second each time it is asked, so the wait for his leaving
  // takes little real time.
  EXPECT_TRUE(serve_until([&] { return sessions_->serve(1), !is_here("ann"); }));
}

TEST_F(SessionsTest, TheLaterPageTakesOverAndWhoIsKickedSeesWhy) {
  TestLine first = come_in("ann");
  ASSERT_FALSE(hear(first, "welcome").is_null());
  TestLine second = come_in("ann");
  EXPECT_EQ(hear(first, "refused"), "You play on another page now.");
  ASSERT_FALSE(hear(second, "welcome").is_null());
  // What is still on its way is read first; only then does the line count as ended.
  EXPECT_TRUE(serve_until([&] { return !first.hear(milliseconds(1)) && first.ended(); }));
  // The end of the first line mustn't count as ann leaving, since the second page has her now.
  sessions_->serve(11);
  EXPECT_TRUE(is_here("ann"));
  server.kick("ann", "too loud");
  EXPECT_NE(hear(second, "refused").get<std::string>().find("too loud"), std::string::npos);
}

TEST_F(SessionsTest, NonsenseIsPassedOver) {
  TestLine line = come_in("ann");
  ASSERT_FALSE(hear(line, "welcome").is_null());
  for (const char* const text :
       {"", "{", "[]", "null", "7", R"({"join":7})", R"({"yaw":"x","pitch":[]})", R"({"keys":7,"left":"yes"})",
        R"({"select":-1e300,"drop":1e300})", R"({"chat":{"a":1}})", R"({"yaw":1e308,"pitch":-1e308})", "\x01\x02"})
    line.say(text);
  // Brackets 30'000 deep, which would exhaust the stack of a reader that calls itself for each. At
  // 60'006 characters it is still short enough to be let through, unlike the 70'000 below.
  line.say("{\"n\":" + std::string(30'000, '[') + std::string(30'000, ']') + '}');
  line.say(R"({"n":7})");
  EXPECT_EQ(hear(line, "drags").dump(), "[[7,false]]") << "only numbers are answered";
  line.say(R"({"chat":"still here"})");
  EXPECT_FALSE(hear(line, "chat").is_null());
  line.say(std::string(70'000, 'x'));
  EXPECT_TRUE(serve_until([&] { return !line.hear(milliseconds(1)) && line.ended(); })) << "it was too long";
}

/// Whatever members there are, with values of every kind; the sanitizers look on when they are built in.
TEST_F(SessionsTest, AnyMessageAtAllHarmsNobody) {
  TestLine line = come_in("ann");
  ASSERT_FALSE(hear(line, "welcome").is_null());
  // A fixed seed, so that a failure can be had again.
  std::mt19937 random(7);
  const std::vector<std::string> members{"join",     "yaw",     "pitch",     "keys", "select", "left",
                                         "right",    "tap",     "drop",      "chat", "map",    "form",
                                         "fields",   "respawn", "inventory", "move", "quit",   "pass",
                                         "password", "close",   "from",      "to",   "count",  "listen"};
  const std::vector<std::string> values{"null",
                                        "true",
                                        "false",
                                        "0",
                                        "-1",
                                        "1",
                                        "2.5",
                                        "1e308",
                                        "-1e308",
                                        "65536",
                                        "4294967296",
                                        "\"\"",
                                        "\"wasdjnez\"",
                                        "\"\\u0000\\u001b(T@x)\"",
                                        "\"main\"",
                                        "\"current_player\"",
                                        "[]",
                                        "{}",
                                        "[[[[]]]]",
                                        "[1,2,3]",
                                        "{\"a\":{\"b\":null}}",
                                        "[\"main\",1,\"craft\",2]",
                                        '"' + std::string(600, 'x') + '"'};
  for (int i = 0; i < 240; ++i) {
    std::string text = "{";
    for (int member = 0; member < 8; ++member)
      text += (member ? ",\"" : "\"") + members[random() % members.size()] + "\":" + values[random() % values.size()];
    // About one message in ten lacks its last brace and can't be parsed at all.
    line.say(text + (random() % 10 ? "}" : ""));
  }
  // Messages are handled in order, so once this one shows in the player's controls, the 240 before
  // it have been dealt with.
  line.say(R"({"keys":"w","left":false})");
  EXPECT_TRUE(serve_until([&] {
    // Reads the answers away, since a line that reads nothing is cut off.
    line.hear(milliseconds(0));
    const Player* const player = server.get_player_by_name("ann");
    // A missing player ends the wait too, and the check after it then reports him.
    return !player || (player->held.up && !player->held.left && !player->held.jump);
  }));
  EXPECT_TRUE(is_here("ann"));
  world_->step(0.1);
}

TEST_F(SessionsTest, APublicWorldAsksForPasswords) {
  sessions_.reset();
  sessions_.emplace(server, *gate_.first, painter_, true);
  const auto say = [&](TestLine& line, const std::string& name, const std::string& password) {
    line.say(nlohmann::json{{"join", name}, {"password", password}}.dump());
  };
  TestLine ann = come_in("ann");
  EXPECT_EQ(hear(ann, "who")["password"], true);
  EXPECT_FALSE(is_here("ann"));
  // Five characters, one fewer than kShortest. Passwords::ask refuses it before it is queued, so
  // it costs no waiting time.
  say(ann, "ann", "short");
  EXPECT_NE(hear(ann, "who")["why"], "");
  say(ann, "ann", "apple tree");
  const auto welcome = hear(ann, "welcome");
  ASSERT_TRUE(welcome.contains("pass"));

  TestLine other(gate_.second);
  say(other, "ann", "apple pie");
  EXPECT_EQ(hear(other, "who")["why"], "That isn't the password of ann.");
  say(other, "ann", "apple tree");
  // The wrong try made this address wait one second, and turn_away looks at that before the
  // password, so even the right one is put off.
  EXPECT_NE(hear(other, "who")["why"].get<std::string>().find("Wait"), std::string::npos) << "a wrong try costs time";
  EXPECT_TRUE(ann.hear(milliseconds(50)) || !ann.ended()) << "she isn't disturbed";
  std::this_thread::sleep_for(milliseconds(2100));
  say(other, "ANN", "apple tree");
  EXPECT_TRUE(hear(other, "welcome").is_object()) << "phones write the first letter large";
  // The name is looked up in small letters and then taken from the password file as first written,
  // so "ANN" comes in as "ann".
  EXPECT_FALSE(is_here("ANN"));
  TestLine third(gate_.second);
  say(third, "ann", "apple pie");
  EXPECT_FALSE(hear(third, "who").is_null());
  say(third, "ann", "apple pie");
  // A right password clears the wrong tries of the name but not those of the address. This was the
  // second from here, so the wait is two seconds.
  EXPECT_NE(hear(third, "who")["why"].get<std::string>().find("Wait 2 s"), std::string::npos)
      << "coming in between makes no new beginning";
  sessions_.reset();
  sessions_.emplace(server, *gate_.first, painter_, true);
  TestLine again(gate_.second), forger(gate_.second);
  again.say(nlohmann::json{{"pass", welcome["pass"]}}.dump());
  // A pass is made from the world's key and the password file, both kept with the world, so new
  // sessions still know it.
  EXPECT_TRUE(hear(again, "welcome").is_object()) << "coming back takes no password, even after a new start";
  std::string forged = welcome["pass"];
  // The file of "ANN" is that of "ann", so a pass is worked out, but it begins with the name as
  // kept. The lengths agree, the letters don't, and it is refused.
  forged.replace(0, 3, "ANN");
  forger.say(nlohmann::json{{"pass", forged}}.dump());
  EXPECT_TRUE(hear(forger, "who").is_object());

  server.settings.set("admin", "root");
  // Bob has played here but has no password, so his name is known to the world without being
  // secured.
  world_.join("Bob");
  server.clients().leave("Bob");
  for (const std::string name : {"Root", "bob", "singleplayer"}) {
    // The lengths 4, 3 and 12 give each name an address of its own, so no try has to wait for
    // another. None of them counts as this computer, which could set these passwords.
    TestLine stranger(gate_.second, "/", "game.example", "", {"10.0.0." + std::to_string(name.size())});
    say(stranger, name, "apple tree");
    EXPECT_NE(hear(stranger, "who")["why"].get<std::string>().find("belongs"), std::string::npos) << name;
  }
  EXPECT_EQ(server.read_world_file("password-ann").value_or("").find("apple"), std::string::npos);
}

TEST(PasswordsTest, FriendsComeInTogetherAndNobodyGuessesInBulk) {
  TestWorld world;
  Passwords passwords(*world);
  int connection = 0;
  // Sends the names all at once and gathers as many answers. Each try needs a new connection
  // number, because a second one from a connection still waiting is passed over in silence.
  const auto ask = [&](const std::string& address, const std::vector<std::string>& names, const char* password) {
    for (const std::string& name : names) EXPECT_EQ(passwords.ask({++connection, address}, name, password), "");
    std::vector<std::string> refusals;
    while (refusals.size() < names.size()) {
      for (const auto& answer : passwords.take()) refusals.push_back(answer.refusal);
      std::this_thread::sleep_for(milliseconds(1));
    }
    return refusals;
  };
  using Refusals = std::vector<std::string>;
  EXPECT_EQ(ask("10.0.0.1", {"ann", "bob", "cid"}, "apple tree"), Refusals(3)) << "they are new";
  EXPECT_EQ(ask("10.0.0.1", {"ann", "bob", "cid"}, "apple tree"), Refusals(3));
  const std::string wait = "Too many tries at once. Wait 1 s.";
  // Tries are judged one after the other. The wrong one for ann makes the address wait a second,
  // so bob and cid are turned away without their passwords being looked at.
  EXPECT_EQ(ask("10.0.0.2", {"ann", "bob", "cid"}, "apple pie"),
            (Refusals{"That isn't the password of ann.", wait, wait}));

  const auto begun = std::chrono::steady_clock::now();
  int checked = 0;
  for (int i = 0; i < 50; ++i) checked += ask("10.0.0.3", {"ann"}, "apple tree")[0].empty();
  const std::chrono::duration<double> past = std::chrono::steady_clock::now() - begun;
  // The bound follows from turn_away: each check adds two seconds of work to an address, which may
  // run 80 seconds ahead. That allows 41 checks at once and then one more every two seconds.
  EXPECT_LE(checked, 41 + past.count() / 2) << "each one is work";
}

TEST(PasswordsTest, NobodyFillsTheWorldWithNames) {
  TestWorld world;
  Passwords passwords(*world);
  const auto ask = [&](int connection, const std::string& address, const std::string& name) {
    EXPECT_EQ(passwords.ask({connection, address}, name, "apple tree"), "");
    for (;; std::this_thread::sleep_for(milliseconds(1)))
      for (const auto& answer : passwords.take()) return answer.refusal;
  };
  for (int i = 0; i < 40; ++i) EXPECT_EQ(ask(i, "10.0.0.1", "p" + std::to_string(i)), "") << "a school class";
  // Each new name adds 60 seconds, and 39 * 60 = 2340 may be outstanding. Forty names make 2400,
  // so the next has to wait about a minute.
  EXPECT_EQ(ask(40, "10.0.0.1", "p40").substr(0, 21), "Many new players have");
  // The refused try left no password behind, so the name is still free for somebody at another
  // address.
  EXPECT_EQ(ask(41, "10.0.0.2", "p40"), "");
}

TEST(PasswordsTest, ACrowdAtTheDoorKeepsNobodyOut) {
  TestWorld world;
  Passwords passwords(*world);
  int last = 0;
  for (const char* const address : {"10.0.0.1", "10.0.0.2", "10.0.0.3"})
    for (int i = 0; i < 20; ++i) ++last, passwords.ask({last, address}, "p" + std::to_string(last), "apple tree");
  // A try is queued by how many its address has waiting or checked. This one has none, so it goes
  // behind the first of each of the three addresses, in fourth place, and the last in the full
  // queue is pushed out.
  EXPECT_EQ(passwords.ask({++last, "10.0.0.4"}, "ann", "apple tree"), "");
  std::vector<int> answered, turned_away;
  while (!std::ranges::count(answered, last)) {
    for (const auto& answer : passwords.take())
      (answer.refusal.empty() ? answered : turned_away).push_back(answer.connection);
    std::this_thread::sleep_for(milliseconds(1));
  }
  EXPECT_LE(answered.size(), 4u) << "one of each address";
  EXPECT_FALSE(turned_away.empty()) << "the last of those who are many hear of it";
}

TEST_F(SessionsTest, GuessersDontKeepOutWhomANameBelongsTo) {
  sessions_.reset();
  sessions_.emplace(server, *gate_.first, painter_, true);
  // Comes in as ann from that address and returns why not. A welcome has no "why", so the words
  // given here stand for success.
  const auto answer = [&](const std::string& address, const std::string& password) {
    TestLine line(gate_.second, "/", "game.example", "", {address});
    line.say(nlohmann::json{{"join", "ann"}, {"password", password}}.dump());
    const auto told = hear(line, password == "apple tree" ? "welcome" : "who");
    return told.value("why", "she is in");
  };
  EXPECT_EQ(answer("10.0.0.1", "apple tree"), "she is in");
  EXPECT_EQ(answer("10.0.0.2", "apple pie"), "That isn't the password of ann.");
  std::this_thread::sleep_for(milliseconds(1050));
  EXPECT_EQ(answer("10.0.0.3", "apple pie"), "That isn't the password of ann.");
  std::this_thread::sleep_for(milliseconds(2050));
  // The name has two wrong tries, this address one of them. Since it has fewer than the name, its
  // one try adds five seconds to the name's two; a little over two have passed, and the rest
  // rounds up to 5.
  EXPECT_EQ(answer("10.0.0.2", "apple cake"), "Too many tries at once. Wait 5 s.");
  // This address has no wrong try, so nothing is added to the name's wait, which is over, and the
  // owner gets in from a place she never used before.
  EXPECT_EQ(answer("10.0.0.4", "apple tree"), "she is in");
}

}  // namespace
}  // namespace web
