// A hundred browsers play through the real gate: they walk, look about, dig, build, open what they carry and chat.
// "Time" is what the game thread computes in a second; a step may take 50 ms of it, and nobody waits longer than 200 ms
// for an answer.
#include <benchmark/benchmark.h>

#include <atomic>
#include <mutex>

#include "bench/game.h"
#include "web/line/test_line.h"
#include "web/screen.h"

using namespace engine;

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr int kPort = 8137;

/// As the pages, on a thread of its own.
class Browsers {
 public:
  explicit Browsers(int count) {
    for (int i = 0; i < count; ++i) {
      all_.push_back({web::TestLine(kPort), "guest" + std::to_string(i), i});  // each is at something else
      all_.back().line.say(R"({"join":")" + all_.back().name + "\"}");
    }
    // Started last: all_ has its full size by then and doesn't grow again, so play() can hold
    // references into it without the lock.
    thread_ = std::thread([this] {
      while (!ends_)
        for (size_t i = 0; i < all_.size(); ++i) play(all_[i], int(i));
    });
  }
  // The thread uses the members, so it has to be joined before they go.
  ~Browsers() { ends_ = true, thread_.join(); }

  /// Milliseconds from a key to what the game says to it, since the last call.
  std::vector<double> take_answers() {
    const std::lock_guard lock(mutex_);
    return std::exchange(answers_, {});
  }
  std::atomic<int64_t> bytes = 0;

 private:
  struct One {
    web::TestLine line;
    std::string name;
    int turn = 0, slot = 1;
    // asked at its default, the clock's epoch, means that no answer is awaited.
    Clock::time_point next = Clock::now(), asked{};
  };
  void play(One& one, int number) {
    while (const auto message = one.line.hear(milliseconds(0))) {
      bytes += int64_t(message->text.size());
      if (message->binary || one.asked == Clock::time_point()) continue;
      if (message->text.find("\"slot\":" + std::to_string(one.slot)) == std::string::npos) continue;
      const std::lock_guard lock(mutex_);
      // The exchange closes the question, so a later message with the same slot isn't counted
      // again.
      answers_.push_back(
          std::chrono::duration<double, std::milli>(Clock::now() - std::exchange(one.asked, {})).count());
    }
    if (Clock::now() < one.next) return;
    // Counts from now and not from the last due time, so a late browser doesn't catch up in a
    // burst. At four turns a second a round of 20 lasts 5 s.
    one.next = Clock::now() + milliseconds(250);
    // turn / 20 divides whole numbers, so the direction holds for a round: number 2 at turn 45
    // looks to 1.4 + 2 * 1.3 = 4.
    const double yaw = number * 0.7 + one.turn / 20 * 1.3;
    one.line.say(R"({"pitch":-0.6,"yaw":)" + std::to_string(yaw) + "}");
    // These cases return before a slot is asked for, which leaves 12 of 20 turns for that. What
    // one sends holds until a later one takes it back, as left does from 12 to 17.
    switch (++one.turn % 20) {
      case 1:
        return one.line.say(R"({"keys":"wj"})");
      case 2:
        return one.line.say(R"({"near":20,"far":480})");
      case 9:
        return one.line.say(R"({"inventory":true})");
      case 11:
        return one.line.say(R"({"form":"","close":true})");
      case 12:
        return one.line.say(R"({"keys":"","left":true})");
      case 17:
        return one.line.say(R"({"left":false,"right":true})");
      case 18:
        return one.line.say(R"({"right":false})");
      case 19:
        return one.line.say(R"({"chat":"hello"})");
      default:
        break;
    }
    // Asks nothing new while an answer is due, so a long wait is measured whole.
    if (one.asked != Clock::time_point()) return;
    one.slot = one.slot % 8 + 1;
    one.asked = Clock::now();
    one.line.say("{\"select\":" + std::to_string(one.slot) + "}");
  }

  std::vector<One> all_;
  std::mutex mutex_;
  std::vector<double> answers_;
  std::atomic<bool> ends_ = false;
  std::thread thread_;
};

void browsers_play(benchmark::State& state) {
  const auto server = open_game(memory_database());
  auto screen = std::make_unique<web::Screen>(web::Screen::Options{.port = kPort, .source_folder = source_folder()});
  const int count = int(state.range(0)), apart = int(state.range(1));
  Timing steps, glances;
  const auto second = [&] {
    for (int i = 0; i < 50; ++i) {
      glances.time([&] { screen->serve(server.get(), 0.02); }, 20);
      // Five glances of 0.02 s are 0.1 s, so a second has 50 glances and 10 steps.
      if (i % 5 == 4) steps.time([&] { server->step(); });
    }
  };
  {
    Browsers browsers(count);
    while (int(server->get_connected_players().size()) < count) screen->serve(server.get(), 0.02);
    int number = 0;
    for (Player* const player : server->get_connected_players()) {
      // A grid ten wide: number 0 goes to -5,-5 and 99 to 4,4, times apart. With 200 players the
      // second hundred goes on along z.
      const int x = (number % 10 - 5) * apart, z = (number / 10 - 5) * apart;
      ++number;
      player->set_pos({double(x), server->mapgen.spawn_level(x, z).value_or(40) * 1.0, double(z)});
      player->inventory()->set_stack("main", 1, ItemStack("default:dirt 99"));
    }
    for (int i = 0; i < 20; ++i) second();  // the land has come
    steps = {};
    glances = {};
    browsers.take_answers();
    browsers.bytes = 0;
    double seconds = 0;  // more on a busy machine, and the browsers don't wait
    for (auto _ : state) {
      const Clock::time_point began = Clock::now();
      const double before = computed(CLOCK_THREAD_CPUTIME_ID);
      second();
      const std::chrono::duration<double> past = Clock::now() - began;
      // The clock is that of this thread, so the browsers' own work stays out. It is divided by
      // the real time of the round: 250 ms computed in 1.25 s count as 200 ms a second.
      state.SetIterationTime((computed(CLOCK_THREAD_CPUTIME_ID) - before) / 1e3 / past.count());
      seconds += past.count();
    }
    std::vector<double> answers = browsers.take_answers();
    std::sort(answers.begin(), answers.end());
    // Without browsers there are no answers, and back() needs at least one.
    if (!answers.empty()) {
      state.counters["answer_ms"] = answers[answers.size() / 2];
      state.counters["answer_95_ms"] = answers[answers.size() * 95 / 100];
      state.counters["answer_longest_ms"] = answers.back();
    }
    state.counters["KB_a_second_each"] = double(browsers.bytes) / 1e3 / seconds / std::max(1, count);
  }
  state.counters["step_ms"] = steps.mean;
  state.counters["step_longest_ms"] = steps.longest;
  state.counters["glance_ms"] = glances.mean;
  state.counters["glance_longest_ms"] = glances.longest;
  screen.reset();
}
// The run with 0 players shows what the server costs alone. UseManualTime reports what
// SetIterationTime was given and not the wall clock.
BENCHMARK(browsers_play)
    ->ArgNames({"players", "apart"})
    ->Args({100, 300})
    ->Args({100, 3})
    ->Args({200, 300})
    ->Args({0, 0})
    ->Iterations(20)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
