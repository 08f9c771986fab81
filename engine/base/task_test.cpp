/*
 * Pins down what a Task shows to the one who resumes it: when it waits, how it ends, and what
 * becomes of its stack when it is dropped, replaced or overflows. The tests resume by hand with
 * small step lengths and compare states and captured locals. The string that Trace writes to is
 * declared before the tasks, because unwinding a dropped task still appends to it.
 */
#include "engine/base/task.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

namespace engine {
namespace {

using State = Task::State;

// Appends its name when its scope ends, which makes the order of unwinding visible.
struct Trace {
  std::string& text;
  const char* name;
  ~Trace() { text += name; }
};

int wait_deep(int depth) {
  if (depth == 0) return next_step("deep down") > 0;
  const volatile int below = wait_deep(depth - 1);  // volatile: a real call
  return below + 1;
}

TEST(Task, WaitsAtAnyDepthAndEnds) {
  double time = 0;
  Task task([&] {
    time += next_step();
    wait_deep(50);
    time += 10;
  });
  EXPECT_EQ(task.resume(1), State::running);
  EXPECT_EQ(task.resume(2), State::paused);
  EXPECT_EQ(task.reason(), "deep down");
  // The first `resume(1)` just starts the work. `next_step` answers the length of the resume that
  // wakes it, here 2.
  EXPECT_EQ(time, 2);
  EXPECT_EQ(task.resume(4), State::finished);
  EXPECT_EQ(task.resume(4), State::finished);
  EXPECT_EQ(time, 12);
  EXPECT_EQ(Task().resume(1), State::finished);
  EXPECT_THROW(next_step(), std::logic_error);
}

TEST(Task, ErrorsAreCaptured) {
  Task task([] {
    next_step();
    throw std::runtime_error("no tree");
  });
  EXPECT_EQ(task.resume(1), State::running);
  EXPECT_EQ(task.resume(1), State::failed);
  EXPECT_EQ(task.reason(), "no tree");
  EXPECT_EQ(task.state(), State::failed);
}

// `never` isn't resumed, so its work doesn't run. `inner` lives on the stack of `outer` and was
// built after `last`, so it unwinds first. "caught " is missing because unwinding passes a handler
// for `std::exception`.
TEST(Task, DroppingUnwindsNestedTasksToo) {
  std::string trace;
  {
    Task never([&] { trace += "never"; });
    Task outer([&] {
      const Trace last{trace, "outer "};
      Task inner([&] {
        const Trace first{trace, "inner "};
        while (true) try {
            next_step();
          } catch (const std::exception&) {
            trace += "caught ";
          }
      });
      while (true) {
        inner.resume(1);
        next_step();
      }
    });
    for (int i = 0; i < 3; ++i) EXPECT_EQ(outer.resume(1), State::running);
    EXPECT_EQ(trace, "");
  }
  EXPECT_EQ(trace, "inner outer ");
}

TEST(Task, WorkMayReplaceOrDropItsOwnTask) {
  std::string trace;
  Task task;
  task = Task([&] {
    const Trace end{trace, "first ends "};
    task = Task([&] { trace += "second "; });
    trace += "replaced ";
    // The task that ran this work has been replaced, so this wait unwinds instead of returning.
    next_step();
    trace += "never ";
  });
  task.resume(1);
  EXPECT_EQ(trace, "replaced first ends ");
  EXPECT_EQ(task.resume(1), State::finished);
  EXPECT_EQ(trace, "replaced first ends second ");

  auto owner = std::make_unique<Task>();
  *owner = Task([&] { owner.reset(); });
  // The work destroys the Task whose `resume` is still running; the call must return its state all
  // the same.
  EXPECT_EQ(owner->resume(1), State::finished);
  EXPECT_FALSE(owner);
}

// Three tasks wait inside their handlers in turn, and `throw;` must find the task's own exception
// again. Task 2 waits three times and ends at its fourth resume, within the five steps.
TEST(Task, ExceptionsStayOnTheirStack) {
  std::vector<Task> tasks;
  int kept = 0;
  for (int i = 0; i < 3; ++i)
    tasks.emplace_back([&kept, i] {
      try {
        throw i;
      } catch (int) {
        for (int n = 0; n <= i; ++n) next_step();
        try {
          throw;
        } catch (int mine) {
          kept += mine == i;
        }
      }
    });
  for (int step = 0; step < 5; ++step)
    for (Task& task : tasks) task.resume(1);
  EXPECT_EQ(kept, 3);
  EXPECT_FALSE(std::current_exception());
}

TEST(TaskDeathTest, StackOverflowHitsTheGuard) {
  const auto overflow = [] {
    Task task([] { wait_deep(100'000'000); });
    task.resume(1);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_DEATH(overflow(), "");
}

}  // namespace
}  // namespace engine
