/*
 * Tests the clocks, settings, log and box index with small traced cases. Each test builds its own
 * objects and goes through them in order, so later checks depend on the state that earlier lines
 * left behind.
 */
#include "engine/base/clock.h"

#include <gtest/gtest.h>

#include "engine/base/box_index.h"
#include "engine/base/log.h"
#include "engine/base/settings.h"

namespace engine {
namespace {

TEST(WorldTime, MovesWithTheSteps) {
  WorldTime time;
  // 100000 steps of 0.09 s make 9000 s, which is 7.5 days of 1200 s. Starting at 0.25, the time of
  // day ends at 0.75.
  for (int i = 0; i < 100000; ++i) time.advance(90'000, 1200);
  EXPECT_EQ(time.game_time(), 9000);
  EXPECT_NEAR(time.time_of_day(), 0.75, 1e-9);
  time.hold_time_of_day(true);
  // Adding 1 to so small a negative number rounds to exactly 1, which has to come out as 0. It
  // also shows that a held time can still be set by hand.
  time.set_time_of_day(-1e-20);
  EXPECT_EQ(time.time_of_day(), 0);
  time.set_time_of_day(2.25);
  time.advance(90'000, 1200);
  EXPECT_EQ(time.time_of_day(), 0.25);

  const auto clock = scripted_clock();
  const int64_t start = clock->wall_time();
  // 25 steps of 0.09 s are 2.25 s, and the wall clock shows whole seconds, hence 2.
  for (int i = 0; i < 25; ++i) clock->stepped(90'000);
  EXPECT_EQ(clock->wall_time(), start + 2);
  const int64_t reading = clock->cpu_time();
  EXPECT_EQ(clock->cpu_time(), reading + 1);
  EXPECT_GE(real_clock()->wall_time(), start - 365 * 86400);
}

TEST(Settings, ReadsTheLatestValue) {
  Settings settings;
  EXPECT_EQ(settings.get_number("movement_gravity", 0), 9.81);
  EXPECT_FALSE(settings.get("static_spawnpoint"));
  EXPECT_FALSE(settings.get_bool("farm:rain"));
  EXPECT_TRUE(settings.get_bool("farm:rain", true));
  settings.set("farm:rain", "YES");
  EXPECT_TRUE(settings.get_bool("farm:rain", false));
  // A text that is neither yes nor a number reads as false even with a fallback of true, while
  // get_number does use its fallback.
  settings.set("farm:rain", "maybe");
  EXPECT_FALSE(settings.get_bool("farm:rain", true));
  EXPECT_EQ(settings.get_number("farm:rain", 7), 7);
  settings.remove("farm:rain");
  EXPECT_FALSE(settings.get("farm:rain"));
}

TEST(Log, RecordsUntilSomebodyReads) {
  Log log;
  int told = 0;
  // The sink logs from within itself. The level test ends the recursion, as the nested info line
  // calls the sink again.
  log.sink = [&](const LogLine& line) {
    if (line.level == Level::error) log.info("told " + std::to_string(++told));
  };
  log.error("no hen");
  const auto lines = log.take();
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].text, "no hen");
  for (int i = 0; i < 100000; ++i) log.verbose(std::to_string(i));
  const auto many = log.take();
  EXPECT_LE(many.size(), 20000u);
  EXPECT_EQ(many.back().text, "99999");
  EXPECT_TRUE(log.take().empty());
}

TEST(BoxIndex, FindsByPlaceAndReadsBack) {
  BoxIndex boxes;
  const int a = boxes.insert({5, 5, 5}, {0, 0, 0}, "a"), b = boxes.insert({5, 0, 0}, {9, 9, 9}, "b");
  const auto ids = [](const std::vector<BoxIndex::Entry>& entries) {
    std::vector<int> ids;
    for (const auto& e : entries) ids.push_back(e.id);
    return ids;
  };
  EXPECT_EQ(ids(boxes.at({5, 5, 5})), (std::vector{a, b}));
  EXPECT_EQ(ids(boxes.at({6, 5, 5})), (std::vector{b}));
  // The corners come unsorted and span (-3,5,5) to (4,9,9). Box a touches that at y = z = 5, while
  // b begins at x = 5, just beyond.
  EXPECT_EQ(ids(boxes.within({-3, 9, 9}, {4, 5, 5})), (std::vector{a}));
  EXPECT_TRUE(boxes.remove(b));
  EXPECT_FALSE(boxes.remove(b));

  BoxIndex read;
  ASSERT_TRUE(read.from_text(boxes.to_text()));
  EXPECT_EQ(read.get(a)->data, "a");
  EXPECT_EQ(read.get(a)->max, (Pos{5, 5, 5}));
  for (const char* bad : {"", "return {}", "return {boxes={},next_id=0}", "return {boxes={{data=\"x\"}},next_id=2}"})
    EXPECT_FALSE(read.from_text(bad)) << bad;
  // The text carries next_id 3, so the new box gets 3 although 2 is free.
  EXPECT_NE(read.insert({}, {}, "c"), b) << "ids of removed boxes aren't given again";
  EXPECT_TRUE(read.get(a));
}

}  // namespace
}  // namespace engine
